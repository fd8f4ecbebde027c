// System metrics and colours, all read from the machine record.
#pragma once

#include "platform/core/Machine.h"
#include "platform/core/Types.h"
#include "platform/gdi/Font.h"

inline constexpr int SM_CXSCREEN = 0, SM_CYSCREEN = 1, SM_CXVSCROLL = 2, SM_CYHSCROLL = 3, SM_CYCAPTION = 4,
                     SM_CXBORDER = 5, SM_CYBORDER = 6, SM_CXDLGFRAME = 7, SM_CYDLGFRAME = 8,
                     SM_CXFIXEDFRAME = 7, SM_CYFIXEDFRAME = 8, SM_CXICON = 11, SM_CYICON = 12,
                     SM_CXCURSOR = 13, SM_CYCURSOR = 14, SM_CYMENU = 15, SM_CYVSCROLL = 20, SM_CXHSCROLL = 21,
                     SM_CXMIN = 28, SM_CYMIN = 29, SM_CXSIZE = 30, SM_CYSIZE = 31, SM_CXFRAME = 32,
                     SM_CYFRAME = 33, SM_CXSIZEFRAME = 32, SM_CYSIZEFRAME = 33, SM_CXMINTRACK = 34,
                     SM_CYMINTRACK = 35, SM_CXDOUBLECLK = 36, SM_CYDOUBLECLK = 37, SM_DBCSENABLED = 42,
                     SM_CXEDGE = 45, SM_CYEDGE = 46, SM_CXSMICON = 49, SM_CYSMICON = 50, SM_CYSMCAPTION = 51,
                     SM_CXSMSIZE = 52, SM_CYSMSIZE = 53, SM_CXDRAG = 68, SM_CYDRAG = 69, SM_CXMENUCHECK = 71,
                     SM_CYMENUCHECK = 72, SM_XVIRTUALSCREEN = 76, SM_YVIRTUALSCREEN = 77,
                     SM_CXVIRTUALSCREEN = 78, SM_CYVIRTUALSCREEN = 79;
int GetSystemMetrics(int index);

COLORREF GetSysColor(int index);
HBRUSH GetSysColorBrush(int index); // the system's own: never deleted, follows changes of the colour

struct tagNONCLIENTMETRICSW {
    UINT cbSize;
    int iBorderWidth;
    int iScrollWidth;
    int iScrollHeight;
    int iCaptionWidth;
    int iCaptionHeight;
    LOGFONTW lfCaptionFont;
    int iSmCaptionWidth;
    int iSmCaptionHeight;
    LOGFONTW lfSmCaptionFont;
    int iMenuWidth;
    int iMenuHeight;
    LOGFONTW lfMenuFont;
    LOGFONTW lfStatusFont;
    LOGFONTW lfMessageFont;
};
using NONCLIENTMETRICSW = tagNONCLIENTMETRICSW;
using NONCLIENTMETRICS = NONCLIENTMETRICSW;

inline constexpr UINT SPI_GETNONCLIENTMETRICS = 41, SPI_GETWORKAREA = 48, SPI_GETWHEELSCROLLLINES = 104;
BOOL SystemParametersInfoW(UINT action, UINT parameter, void* value, UINT flags);
inline BOOL SystemParametersInfo(UINT action, UINT parameter, void* value, UINT flags) {
    return SystemParametersInfoW(action, parameter, value, flags);
}
