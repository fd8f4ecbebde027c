// The fonts in which recognised text may be written, when the user has limited them.
#pragma once

#include "toolkit/store/LLEFormats.h"
#include "toolkit/store/LLEText.h"

#include <map>
#include <span>
#include <string>
#include <vector>

class FontChoice {
public:
    explicit FontChoice(int sid); // the fonts of KernelSetFontNames that are installed

    // A letter in another font gets the first chosen one of its kind (serif, sans-serif or typewriter), or
    // else the first of all, in a size at which the text is no wider than before. An empty choice changes
    // nothing. For any thread.
    void applyTo(std::span<LLELetter> letters) const;

private:
    LLELetterFormat substituted(LLELetterFormat format) const;
    const std::u16string& substituteFor(const std::u16string& face) const;
    int kindOf(const std::u16string& face) const;

    std::vector<std::u16string> chosen;
    std::map<std::u16string, int> kinds; // FF_ROMAN and the like, of every installed font
};
