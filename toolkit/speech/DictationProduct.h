// Stands in for a dictation product: while this object exists, the product's classes are registered.
#pragma once

#include "platform/core/Types.h"

#include <map>
#include <string>

namespace toolkit {

class DictationProduct {
public:
    explicit DictationProduct(WORD majorVersion = 8);
    ~DictationProduct();
    DictationProduct(const DictationProduct&) = delete;
    DictationProduct& operator=(const DictationProduct&) = delete;

    // Reaches the application as a command when the active menu has it, else as dictated text.
    void say(const std::u16string& text);

    std::multimap<DWORD, std::u16string> commands() const; // of the active menu, by number
    int liveObjects() const;
};

} // namespace toolkit
