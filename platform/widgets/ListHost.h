// The interface through which a drop-down list reports to its combo box.
#pragma once

#include "platform/core/Types.h"

namespace platform {

// Passed to the list's window as its creation parameter. The list tracks the mouse while it is open and
// reports how that ended.
class ListHost {
public:
    virtual HWND combo() const = 0;
    virtual void chosen(int row) = 0; // by a click
    virtual void dismissed() = 0;     // a click elsewhere, or the capture was lost

protected:
    ~ListHost() = default;
};

inline constexpr LPCWSTR comboListClass = u"ComboLBox";

} // namespace platform
