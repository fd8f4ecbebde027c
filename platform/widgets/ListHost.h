// How a combo box stands behind the list that drops down from it.
#pragma once

#include "platform/core/Types.h"

namespace platform {

// Given to the list's window as creation parameter. The list follows the mouse while it is open and tells how
// that ended.
class ListHost {
public:
    virtual HWND combo() const = 0;
    virtual void chosen(int row) = 0; // by a click
    virtual void dismissed() = 0;     // a click elsewhere, or somebody took the mouse away

protected:
    ~ListHost() = default;
};

inline constexpr LPCWSTR comboListClass = u"ComboLBox";

} // namespace platform
