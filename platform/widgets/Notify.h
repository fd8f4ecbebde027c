// What all controls tell their parents: notifications, owner draw and custom draw.
#pragma once

#include "platform/core/Types.h"
#include "platform/user/Message.h"
#include "platform/user/OwnerDraw.h"

inline constexpr UINT NM_FIRST = 0, NM_OUTOFMEMORY = NM_FIRST - 1, NM_CLICK = NM_FIRST - 2,
                      NM_DBLCLK = NM_FIRST - 3, NM_RETURN = NM_FIRST - 4, NM_RCLICK = NM_FIRST - 5,
                      NM_RDBLCLK = NM_FIRST - 6, NM_SETFOCUS = NM_FIRST - 7, NM_KILLFOCUS = NM_FIRST - 8,
                      NM_CUSTOMDRAW = NM_FIRST - 12, NM_HOVER = NM_FIRST - 13,
                      NM_RELEASEDCAPTURE = NM_FIRST - 16;

// In place of a text: the parent gives it when it is needed.
inline const LPWSTR LPSTR_TEXTCALLBACKW = reinterpret_cast<LPWSTR>(intptr_t(-1));
inline const LPWSTR LPSTR_TEXTCALLBACK = LPSTR_TEXTCALLBACKW;
inline constexpr int I_IMAGECALLBACK = -1;

// Custom draw: each result says which further stages the parent wants to see.
inline constexpr DWORD CDDS_PREPAINT = 1, CDDS_POSTPAINT = 2, CDDS_PREERASE = 3, CDDS_POSTERASE = 4,
                       CDDS_ITEM = 0x10000, CDDS_SUBITEM = 0x20000,
                       CDDS_ITEMPREPAINT = CDDS_ITEM | CDDS_PREPAINT,
                       CDDS_ITEMPOSTPAINT = CDDS_ITEM | CDDS_POSTPAINT;
inline constexpr LRESULT CDRF_DODEFAULT = 0, CDRF_NEWFONT = 2, CDRF_SKIPDEFAULT = 4,
                         CDRF_NOTIFYPOSTPAINT = 0x10, CDRF_NOTIFYITEMDRAW = 0x20,
                         CDRF_NOTIFYSUBITEMDRAW = 0x20;
inline constexpr UINT CDIS_SELECTED = 1, CDIS_GRAYED = 2, CDIS_DISABLED = 4, CDIS_CHECKED = 8,
                      CDIS_FOCUS = 0x10, CDIS_DEFAULT = 0x20, CDIS_HOT = 0x40;

struct NMCUSTOMDRAW {
    NMHDR hdr;
    DWORD dwDrawStage;
    HDC hdc;
    RECT rc;
    DWORD_PTR dwItemSpec;
    UINT uItemState;
    LPARAM lItemlParam;
};
using LPNMCUSTOMDRAW = NMCUSTOMDRAW*;

inline constexpr UINT CCM_FIRST = 0x2000, CCM_SETUNICODEFORMAT = CCM_FIRST + 5,
                      CCM_GETUNICODEFORMAT = CCM_FIRST + 6;
inline constexpr DWORD CCS_TOP = 1, CCS_NOMOVEY = 2, CCS_BOTTOM = 3, CCS_NORESIZE = 4, CCS_NOPARENTALIGN = 8,
                       CCS_ADJUSTABLE = 0x20, CCS_NODIVIDER = 0x40, CCS_VERT = 0x80;

struct INITCOMMONCONTROLSEX {
    DWORD dwSize;
    DWORD dwICC;
};
inline constexpr DWORD ICC_WIN95_CLASSES = 0xFF, ICC_USEREX_CLASSES = 0x200;
// The controls' window classes are always registered, so this does nothing.
BOOL InitCommonControlsEx(const INITCOMMONCONTROLSEX* classes);
