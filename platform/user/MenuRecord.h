// What a menu is made of. For the menus' own files.
#pragma once

#include "platform/core/Types.h"
#include "platform/user/Menu.h"

#include <memory>
#include <string>
#include <vector>

namespace platform {

struct MenuItem {
    UINT id = 0;
    UINT type = 0;  // MFT_
    UINT state = 0; // MFS_
    HMENU submenu = nullptr;
    std::u16string text; // a tab precedes the keyboard shortcut
    HBITMAP picture = nullptr;
    HBITMAP checked = nullptr;
    HBITMAP unchecked = nullptr;
    UINT_PTR data = 0;

    bool separator() const { return type & MFT_SEPARATOR; }
    bool enabled() const { return !(state & MFS_DISABLED); }
};

struct Menu {
    std::vector<MenuItem> items;
};

std::shared_ptr<Menu> findMenuRecord(HMENU menu);

inline constexpr LPCWSTR menuClass = u"#32768";
LRESULT menuProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam);

} // namespace platform
