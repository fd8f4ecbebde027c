// The column headings of a list: class "SysHeader32".
#pragma once

#include "platform/widgets/Notify.h"

// Gives the class name, styles, message numbers and records that a header control and the windows
// around it use to talk to each other.
inline constexpr LPCWSTR WC_HEADERW = u"SysHeader32", WC_HEADER = WC_HEADERW;

inline constexpr DWORD HDS_HORZ = 0, HDS_BUTTONS = 2, HDS_HIDDEN = 8, HDS_DRAGDROP = 0x40,
                       HDS_FULLDRAG = 0x80;

inline constexpr UINT HDM_FIRST = 0x1200, HDM_GETITEMCOUNT = HDM_FIRST, HDM_DELETEITEM = HDM_FIRST + 2,
                      HDM_HITTEST = HDM_FIRST + 6, HDM_GETITEMRECT = HDM_FIRST + 7,
                      HDM_INSERTITEMW = HDM_FIRST + 10, HDM_GETITEMW = HDM_FIRST + 11,
                      HDM_SETITEMW = HDM_FIRST + 12, HDM_SETORDERARRAY = HDM_FIRST + 18;
inline constexpr UINT HDI_WIDTH = 1, HDI_TEXT = 2, HDI_FORMAT = 4, HDI_LPARAM = 8, HDI_IMAGE = 0x20,
                      HDI_ORDER = 0x80;
inline constexpr int HDF_LEFT = 0, HDF_RIGHT = 1, HDF_CENTER = 2, HDF_OWNERDRAW = 0x8000, HDF_STRING = 0x4000;

inline constexpr UINT HHT_NOWHERE = 1, HHT_ONHEADER = 2, HHT_ONDIVIDER = 4;

// `mask` holds HDI_ bits that say which of the other fields count in a call. When text is asked
// for, pszText is the caller's buffer and cchTextMax its size in characters.
struct HDITEMW {
    UINT mask;
    int cxy;
    LPWSTR pszText;
    HBITMAP hbm;
    int cchTextMax;
    int fmt;
    LPARAM lParam;
    int iImage;
    int iOrder;
};
using HDITEM = HDITEMW;
// `hdr` has to stay first: WM_NOTIFY delivers a pointer to an NMHDR, which the receiver casts to
// this type.
struct NMHEADERW {
    NMHDR hdr;
    int iItem;
    int iButton;
    HDITEMW* pitem;
};
struct HDHITTESTINFO {
    POINT pt;
    UINT flags;
    int iItem;
};

// The codes count down from -300 in unsigned arithmetic: HDN_ITEMCHANGINGW is UINT(-320), or
// 4294966976.
inline constexpr UINT HDN_FIRST = UINT(-300), HDN_ITEMCHANGINGW = HDN_FIRST - 20,
                      HDN_ITEMCHANGEDW = HDN_FIRST - 21, HDN_ITEMCLICKW = HDN_FIRST - 22,
                      HDN_ITEMDBLCLICKW = HDN_FIRST - 23, HDN_DIVIDERDBLCLICKW = HDN_FIRST - 25,
                      HDN_BEGINTRACKW = HDN_FIRST - 26, HDN_ENDTRACKW = HDN_FIRST - 27,
                      HDN_ENDTRACK = HDN_ENDTRACKW;
using NMHEADER = NMHEADERW;
