// Property sheets: a dialog with tabs, each showing a page that is a dialog of its own. Controls of the
// sheet: the tab control 12320, OK 1, Cancel 2, Apply 12321, Help 9.
#pragma once

#include "platform/core/Types.h"
#include "platform/dialogs/Dialog.h"
#include "platform/user/Message.h"

using HPROPSHEETPAGE = struct PROPSHEETPAGE__*;

inline constexpr int ID_APPLY_NOW = 12321, AFX_IDC_TAB_CONTROL = 12320;

inline constexpr DWORD PSP_DEFAULT = 0x00, PSP_DLGINDIRECT = 0x01, PSP_USETITLE = 0x08,
                       PSP_USECALLBACK = 0x80;
inline constexpr DWORD PSH_DEFAULT = 0x00, PSH_PROPTITLE = 0x01, PSH_PROPSHEETPAGE = 0x08,
                       PSH_NOAPPLYNOW = 0x80, PSH_HASHELP = 0x200;
inline constexpr UINT PSPCB_RELEASE = 1, PSPCB_CREATE = 2;

// Sent to a page as WM_NOTIFY; DWLP_MSGRESULT holds the result.
inline constexpr UINT PSN_SETACTIVE = UINT(-200), PSN_KILLACTIVE = UINT(-201), PSN_APPLY = UINT(-202),
                      PSN_RESET = UINT(-203), PSN_HELP = UINT(-205), PSN_QUERYCANCEL = UINT(-209);
inline constexpr LRESULT PSNRET_NOERROR = 0, PSNRET_INVALID = 1, PSNRET_INVALID_NOCHANGEPAGE = 2;

// To the sheet. Pages are named by index in wParam; those of PSM_CHANGED and PSM_UNCHANGED by their window.
inline constexpr UINT PSM_SETCURSEL = WM_USER + 101, PSM_CHANGED = WM_USER + 104,
                      PSM_UNCHANGED = WM_USER + 109, PSM_APPLY = WM_USER + 110,
                      PSM_PRESSBUTTON = WM_USER + 113, PSM_GETTABCONTROL = WM_USER + 116,
                      PSM_GETCURRENTPAGEHWND = WM_USER + 118, PSM_INDEXTOHWND = WM_USER + 125;
inline constexpr int PSBTN_OK = 3, PSBTN_APPLYNOW = 4, PSBTN_CANCEL = 5, PSBTN_HELP = 6;

struct PROPSHEETPAGEW {
    DWORD dwSize;
    DWORD dwFlags;
    HINSTANCE hInstance;
    LPCWSTR pszTemplate;
    const platform::DialogTemplate* pResource; // with PSP_DLGINDIRECT
    LPCWSTR pszTitle; // or a string's number; without PSP_USETITLE the template's title
    DLGPROC pfnDlgProc;
    LPARAM lParam;
    // Called before the page's window is created (0 refuses it) and when the page is released.
    UINT (*pfnCallback)(HWND, UINT message, PROPSHEETPAGEW* page);
};
using PROPSHEETPAGE = PROPSHEETPAGEW;

struct PROPSHEETHEADERW {
    DWORD dwSize;
    DWORD dwFlags;
    HWND hwndParent;
    HINSTANCE hInstance;
    LPCWSTR pszCaption; // or a string's number
    UINT nPages;
    UINT nStartPage;
    const PROPSHEETPAGEW* ppsp; // with PSH_PROPSHEETPAGE
    const HPROPSHEETPAGE* phpage;
};
using PROPSHEETHEADER = PROPSHEETHEADERW;

struct PSHNOTIFY {
    NMHDR hdr;
    LPARAM lParam; // of PSN_APPLY: 1 for OK, 0 for Apply; 0 otherwise
};

// Modal. Returns IDOK, IDCANCEL or what EndDialog was given; -1 without pages.
INT_PTR PropertySheetW(const PROPSHEETHEADERW* header);

namespace platform {
// As PropertySheetW, with the caller's own treatment of messages in the loop (see ModalDialog). The sheet's
// window is the first that the call creates.
INT_PTR runSheet(const PROPSHEETHEADERW& header, std::function<bool(MSG&)> translate);
} // namespace platform
