// Menus: their items, and the popup windows that the user picks one from.
#pragma once

#include "platform/core/Types.h"

inline constexpr UINT MF_BYCOMMAND = 0x0000, MF_BYPOSITION = 0x0400;
inline constexpr UINT MF_STRING = 0x0000, MF_ENABLED = 0x0000, MF_UNCHECKED = 0x0000, MF_GRAYED = 0x0001,
                      MF_DISABLED = 0x0002, MF_BITMAP = 0x0004, MF_CHECKED = 0x0008, MF_POPUP = 0x0010,
                      MF_MENUBARBREAK = 0x0020, MF_MENUBREAK = 0x0040, MF_HILITE = 0x0080,
                      MF_OWNERDRAW = 0x0100, MF_SEPARATOR = 0x0800, MF_DEFAULT = 0x1000, MF_SYSMENU = 0x2000,
                      MF_HELP = 0x4000, MF_MOUSESELECT = 0x8000;
inline constexpr UINT MFT_STRING = 0x0000, MFT_BITMAP = 0x0004, MFT_MENUBARBREAK = 0x0020,
                      MFT_MENUBREAK = 0x0040, MFT_OWNERDRAW = 0x0100, MFT_RADIOCHECK = 0x0200,
                      MFT_SEPARATOR = 0x0800, MFT_RIGHTJUSTIFY = 0x4000;
inline constexpr UINT MFS_ENABLED = 0x0000, MFS_UNCHECKED = 0x0000, MFS_GRAYED = 0x0003,
                      MFS_DISABLED = 0x0003, MFS_CHECKED = 0x0008, MFS_HILITE = 0x0080, MFS_DEFAULT = 0x1000;
inline constexpr UINT MIIM_STATE = 0x01, MIIM_ID = 0x02, MIIM_SUBMENU = 0x04, MIIM_CHECKMARKS = 0x08,
                      MIIM_TYPE = 0x10, MIIM_DATA = 0x20, MIIM_STRING = 0x40, MIIM_BITMAP = 0x80,
                      MIIM_FTYPE = 0x100;
inline constexpr UINT TPM_LEFTBUTTON = 0x0000, TPM_RIGHTBUTTON = 0x0002, TPM_LEFTALIGN = 0x0000,
                      TPM_CENTERALIGN = 0x0004, TPM_RIGHTALIGN = 0x0008, TPM_TOPALIGN = 0x0000,
                      TPM_VCENTERALIGN = 0x0010, TPM_BOTTOMALIGN = 0x0020, TPM_HORIZONTAL = 0x0000,
                      TPM_VERTICAL = 0x0040, TPM_NONOTIFY = 0x0080, TPM_RETURNCMD = 0x0100;
// To a menu's window: returns which menu it shows.
inline constexpr UINT MN_GETHMENU = 0x01E1;

struct tagMENUITEMINFOW {
    UINT cbSize;
    UINT fMask;
    UINT fType;
    UINT fState;
    UINT wID;
    HMENU hSubMenu;
    HBITMAP hbmpChecked;
    HBITMAP hbmpUnchecked;
    UINT_PTR dwItemData;
    LPWSTR dwTypeData;
    UINT cch;
    HBITMAP hbmpItem;
};
using MENUITEMINFOW = tagMENUITEMINFOW;
using MENUITEMINFO = MENUITEMINFOW;

struct tagTPMPARAMS {
    UINT cbSize;
    RECT rcExclude; // the popup goes beside it
};
using TPMPARAMS = tagTPMPARAMS;

HMENU CreatePopupMenu();
HMENU LoadMenuW(HINSTANCE module, LPCWSTR name);
BOOL DestroyMenu(HMENU menu); // with all below it
BOOL IsMenu(HMENU menu);
// The window's own copy of the system menu, its ids SC_x; `revert` restores the default and returns null.
HMENU GetSystemMenu(HWND window, BOOL revert);

// `item` is a position or an id, as `flags` says. An id is looked for in submenus too, and a popup item may
// have one.
BOOL AppendMenuW(HMENU menu, UINT flags, UINT_PTR id, LPCWSTR text);
BOOL InsertMenuW(HMENU menu, UINT item, UINT flags, UINT_PTR id, LPCWSTR text);
BOOL ModifyMenuW(HMENU menu, UINT item, UINT flags, UINT_PTR id, LPCWSTR text);
BOOL RemoveMenu(HMENU menu, UINT item, UINT flags); // a submenu lives on
BOOL DeleteMenu(HMENU menu, UINT item, UINT flags); // a submenu is destroyed
inline BOOL AppendMenu(HMENU menu, UINT flags, UINT_PTR id, LPCWSTR text) {
    return AppendMenuW(menu, flags, id, text);
}

BOOL GetMenuItemInfoW(HMENU menu, UINT item, BOOL byPosition, MENUITEMINFOW* info);
BOOL SetMenuItemInfoW(HMENU menu, UINT item, BOOL byPosition, const MENUITEMINFOW* info);

int GetMenuItemCount(HMENU menu);             // -1 for no menu
UINT GetMenuItemID(HMENU menu, int position); // 0xFFFFFFFF for a popup item
HMENU GetSubMenu(HMENU menu, int position);
UINT GetMenuState(HMENU menu, UINT item, UINT flags);                         // 0xFFFFFFFF when there is none
int GetMenuStringW(HMENU menu, UINT item, LPWSTR text, int size, UINT flags); // without a buffer: the length
DWORD CheckMenuItem(HMENU menu, UINT item, UINT flags); // the previous state, 0xFFFFFFFF when there is none
BOOL EnableMenuItem(HMENU menu, UINT item, UINT flags); // the previous state, -1 when there is none
BOOL SetMenuDefaultItem(HMENU menu, UINT item, UINT byPosition);

// Modal. The choice is posted to the owner as WM_COMMAND, so the menu may be gone when it arrives; with
// TPM_RETURNCMD it is returned instead.
BOOL TrackPopupMenu(HMENU menu, UINT flags, int x, int y, int reserved, HWND owner, const RECT* unused);
BOOL TrackPopupMenuEx(HMENU menu, UINT flags, int x, int y, HWND owner, const TPMPARAMS* parameters);
BOOL EndMenu(); // closes this thread's open menu without a choice
// On the screen, while the menu is open. The window is ignored for popups.
BOOL GetMenuItemRect(HWND window, HMENU menu, UINT position, RECT* rectangle);
