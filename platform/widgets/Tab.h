// A row of tabs above changing contents: class "SysTabControl32".
#pragma once

#include "platform/widgets/Notify.h"

// Names the class, its messages and notifications, and the record that carries one tab in or out.
inline constexpr LPCWSTR WC_TABCONTROLW = u"SysTabControl32", WC_TABCONTROL = WC_TABCONTROLW;

inline constexpr UINT TCM_FIRST = 0x1300, TCM_GETITEMCOUNT = TCM_FIRST + 4, TCM_GETITEMRECT = TCM_FIRST + 10,
                      TCM_GETCURSEL = TCM_FIRST + 11, TCM_SETCURSEL = TCM_FIRST + 12,
                      TCM_ADJUSTRECT = TCM_FIRST + 40, TCM_GETITEMW = TCM_FIRST + 60,
                      TCM_INSERTITEMW = TCM_FIRST + 62;
// Codes count downwards from a negative number held in an unsigned type; TCN_SELCHANGE is -551
// when read as signed.
inline constexpr UINT TCN_FIRST = UINT(-550), TCN_SELCHANGE = TCN_FIRST - 1, TCN_SELCHANGING = TCN_FIRST - 2;
inline constexpr UINT TCIF_TEXT = 1, TCIF_PARAM = 8;

// `mask` tells which fields count. `pszText` is the source when setting and the buffer,
// `cchTextMax` long, when getting.
struct TCITEMW {
    UINT mask;
    DWORD dwState;
    DWORD dwStateMask;
    LPWSTR pszText;
    int cchTextMax;
    int iImage;
    LPARAM lParam;
};
using TCITEM = TCITEMW;
