// Outlines whose branches open and close: class "SysTreeView32". Item handles are never reused.
#pragma once

#include "platform/widgets/Notify.h"

inline constexpr LPCWSTR WC_TREEVIEWW = u"SysTreeView32", WC_TREEVIEW = WC_TREEVIEWW;

using HTREEITEM = struct TREEITEM__*;
inline const HTREEITEM TVI_ROOT = reinterpret_cast<HTREEITEM>(intptr_t(-0x10000));
inline const HTREEITEM TVI_FIRST = reinterpret_cast<HTREEITEM>(intptr_t(-0xFFFF));
inline const HTREEITEM TVI_LAST = reinterpret_cast<HTREEITEM>(intptr_t(-0xFFFE));
inline const HTREEITEM TVI_SORT = reinterpret_cast<HTREEITEM>(intptr_t(-0xFFFD));

inline constexpr DWORD TVS_HASBUTTONS = 1, TVS_HASLINES = 2, TVS_LINESATROOT = 4, TVS_EDITLABELS = 8,
                       TVS_DISABLEDRAGDROP = 0x10, TVS_SHOWSELALWAYS = 0x20, TVS_NOTOOLTIPS = 0x80,
                       TVS_CHECKBOXES = 0x100, TVS_FULLROWSELECT = 0x1000, TVS_NOHSCROLL = 0x8000;

inline constexpr UINT TV_FIRST = 0x1100, TVM_DELETEITEM = TV_FIRST + 1, TVM_EXPAND = TV_FIRST + 2,
                      TVM_GETITEMRECT = TV_FIRST + 4, TVM_GETCOUNT = TV_FIRST + 5,
                      TVM_GETIMAGELIST = TV_FIRST + 8, TVM_SETIMAGELIST = TV_FIRST + 9,
                      TVM_GETNEXTITEM = TV_FIRST + 10, TVM_SELECTITEM = TV_FIRST + 11,
                      TVM_HITTEST = TV_FIRST + 17, TVM_ENSUREVISIBLE = TV_FIRST + 20,
                      TVM_GETITEMSTATE = TV_FIRST + 39, TVM_INSERTITEMW = TV_FIRST + 50,
                      TVM_GETITEMW = TV_FIRST + 62, TVM_SETITEMW = TV_FIRST + 63;

inline constexpr UINT TVIF_TEXT = 1, TVIF_IMAGE = 2, TVIF_PARAM = 4, TVIF_STATE = 8, TVIF_HANDLE = 0x10,
                      TVIF_SELECTEDIMAGE = 0x20, TVIF_CHILDREN = 0x40;
inline constexpr UINT TVIS_SELECTED = 2, TVIS_CUT = 4, TVIS_DROPHILITED = 8, TVIS_BOLD = 0x10,
                      TVIS_EXPANDED = 0x20, TVIS_EXPANDEDONCE = 0x40, TVIS_STATEIMAGEMASK = 0xF000;
inline constexpr UINT TVE_COLLAPSE = 1, TVE_EXPAND = 2, TVE_TOGGLE = 3;
inline constexpr UINT TVGN_ROOT = 0, TVGN_NEXT = 1, TVGN_PREVIOUS = 2, TVGN_PARENT = 3, TVGN_CHILD = 4,
                      TVGN_FIRSTVISIBLE = 5, TVGN_DROPHILITE = 8, TVGN_CARET = 9;
inline constexpr UINT TVHT_NOWHERE = 1, TVHT_ONITEMICON = 2, TVHT_ONITEMLABEL = 4, TVHT_ONITEMINDENT = 8,
                      TVHT_ONITEMBUTTON = 0x10, TVHT_ONITEMRIGHT = 0x20, TVHT_ONITEMSTATEICON = 0x40,
                      TVHT_ONITEM = 0x46;
inline constexpr int TVSIL_NORMAL = 0;
inline constexpr UINT TVC_UNKNOWN = 0, TVC_BYMOUSE = 1, TVC_BYKEYBOARD = 2;

struct TVITEMW {
    UINT mask;
    HTREEITEM hItem;
    UINT state;
    UINT stateMask;
    LPWSTR pszText;
    int cchTextMax;
    int iImage;
    int iSelectedImage;
    int cChildren;
    LPARAM lParam;
};
struct TVINSERTSTRUCTW {
    HTREEITEM hParent;
    HTREEITEM hInsertAfter;
    TVITEMW item;
};
struct TVHITTESTINFO {
    POINT pt;
    UINT flags;
    HTREEITEM hItem;
};
using TVITEM = TVITEMW;
using TVINSERTSTRUCT = TVINSERTSTRUCTW;
struct NMTREEVIEWW {
    NMHDR hdr;
    UINT action;
    TVITEMW itemOld;
    TVITEMW itemNew;
    POINT ptDrag;
};
using NMTREEVIEW = NMTREEVIEWW;
using NM_TREEVIEW = NMTREEVIEWW;
struct NMTVDISPINFOW {
    NMHDR hdr;
    TVITEMW item;
};
struct NMTVKEYDOWN {
    NMHDR hdr;
    WORD wVKey;
    UINT flags;
};
struct NMTVCUSTOMDRAW {
    NMCUSTOMDRAW nmcd;
    COLORREF clrText;
    COLORREF clrTextBk;
    int iLevel;
};

inline constexpr UINT TVN_FIRST = UINT(-400), TVN_KEYDOWN = TVN_FIRST - 12, TVN_SELCHANGINGW = TVN_FIRST - 50,
                      TVN_SELCHANGEDW = TVN_FIRST - 51, TVN_GETDISPINFOW = TVN_FIRST - 52,
                      TVN_ITEMEXPANDINGW = TVN_FIRST - 54, TVN_ITEMEXPANDEDW = TVN_FIRST - 55,
                      TVN_BEGINDRAGW = TVN_FIRST - 56, TVN_DELETEITEMW = TVN_FIRST - 58,
                      TVN_BEGINLABELEDITW = TVN_FIRST - 59, TVN_ENDLABELEDITW = TVN_FIRST - 60,
                      TVN_SELCHANGED = TVN_SELCHANGEDW, TVN_BEGINDRAG = TVN_BEGINDRAGW;
