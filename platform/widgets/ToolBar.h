// A row of buttons: class "ToolbarWindow32".
#pragma once

#include "platform/widgets/Notify.h"

// Declares what a program and a toolbar window exchange: style and state bits, message numbers,
// and the records passed by pointer. The program describes buttons with TBBUTTON, or selected
// properties of one button with TBBUTTONINFOW, whose mask says which members count. The window
// reports back through notification codes with NMTOOLBARW. The file holds declarations only, so
// numeric values and member order form the whole contract.
inline constexpr LPCWSTR TOOLBARCLASSNAMEW = u"ToolbarWindow32", TOOLBARCLASSNAME = TOOLBARCLASSNAMEW;

inline constexpr DWORD TBSTYLE_TOOLTIPS = 0x100, TBSTYLE_WRAPABLE = 0x200, TBSTYLE_ALTDRAG = 0x400,
                       TBSTYLE_FLAT = 0x800, TBSTYLE_LIST = 0x1000, TBSTYLE_CUSTOMERASE = 0x2000,
                       TBSTYLE_TRANSPARENT = 0x8000;
// Styles of a single button, kept within eight bits to fit `fsStyle`. TBSTYLE_CHECKGROUP is
// TBSTYLE_CHECK and TBSTYLE_GROUP together: 2 | 4 = 6.
inline constexpr BYTE TBSTYLE_BUTTON = 0, TBSTYLE_SEP = 1, TBSTYLE_CHECK = 2, TBSTYLE_GROUP = 4,
                      TBSTYLE_CHECKGROUP = 6, TBSTYLE_DROPDOWN = 8, TBSTYLE_AUTOSIZE = 0x10;
inline constexpr BYTE TBSTATE_CHECKED = 1, TBSTATE_PRESSED = 2, TBSTATE_ENABLED = 4, TBSTATE_HIDDEN = 8,
                      TBSTATE_INDETERMINATE = 0x10, TBSTATE_WRAP = 0x20;

struct TBBUTTON {
    int iBitmap;
    int idCommand;
    BYTE fsState;
    BYTE fsStyle;
    // Fills the record up to offset 16 (4 + 4 + 1 + 1 + 6), where the pointer-sized `dwData` is
    // aligned on a 64-bit platform.
    BYTE bReserved[6];
    DWORD_PTR dwData;
    INT_PTR iString;
};
struct TBBUTTONINFOW {
    UINT cbSize;
    DWORD dwMask;
    int idCommand;
    int iImage;
    BYTE fsState;
    BYTE fsStyle;
    WORD cx;
    DWORD_PTR lParam;
    LPWSTR pszText;
    int cchText;
};
inline constexpr DWORD TBIF_IMAGE = 1, TBIF_TEXT = 2, TBIF_STATE = 4, TBIF_STYLE = 8, TBIF_LPARAM = 0x10,
                       TBIF_COMMAND = 0x20, TBIF_SIZE = 0x40, TBIF_BYINDEX = 0x80000000;

inline constexpr UINT TB_ENABLEBUTTON = 0x401, TB_CHECKBUTTON = 0x402, TB_PRESSBUTTON = 0x403,
                      TB_HIDEBUTTON = 0x404, TB_ISBUTTONENABLED = 0x409, TB_ISBUTTONCHECKED = 0x40A,
                      TB_ISBUTTONPRESSED = 0x40B, TB_ISBUTTONHIDDEN = 0x40C, TB_GETSTATE = 0x412,
                      TB_ADDBUTTONSA = 0x414, TB_DELETEBUTTON = 0x416, TB_GETBUTTON = 0x417,
                      TB_BUTTONCOUNT = 0x418, TB_COMMANDTOINDEX = 0x419, TB_GETITEMRECT = 0x41D,
                      TB_BUTTONSTRUCTSIZE = 0x41E, TB_SETBUTTONSIZE = 0x41F, TB_SETBITMAPSIZE = 0x420,
                      TB_SETIMAGELIST = 0x430, TB_GETRECT = 0x433, TB_SETBUTTONINFOW = 0x440,
                      TB_INSERTBUTTONW = 0x443, TB_ADDBUTTONSW = 0x444, TB_HITTEST = 0x445,
                      TB_ADDBUTTONS = TB_ADDBUTTONSW;
// Notification codes are negative numbers kept in an unsigned type, so they count downwards:
// TBN_DROPDOWN is UINT(-710).
inline constexpr UINT TBN_FIRST = UINT(-700), TBN_DROPDOWN = TBN_FIRST - 10;

struct NMTOOLBARW {
    // Has to stay first, because WM_NOTIFY passes the record's address and receivers read it as an
    // NMHDR before they know the full type.
    NMHDR hdr;
    int iItem;
    TBBUTTON tbButton;
    int cchText;
    LPWSTR pszText;
    RECT rcButton;
};
