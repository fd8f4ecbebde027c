// Lists with columns: class "SysListView32". With LVS_OWNERDATA the parent owns the rows and is asked for
// each text and image. Outside the report view the items are tiles, which fill one line after the other;
// LVM_SETCOLUMNWIDTH or LVM_SETICONSPACING says how large they are.
#pragma once

#include "platform/widgets/Notify.h"

// Holds the vocabulary that a program and the list view share: styles, messages, the records sent
// with them and the notifications that come back. A program sends an LVM_ message with an LVITEMW,
// LVCOLUMNW or LVHITTESTINFO, often with a mask that says which fields count. The list view
// answers in the same record or reports to its parent with an LVN_ code and a record that begins
// with NMHDR.
inline constexpr LPCWSTR WC_LISTVIEWW = u"SysListView32", WC_LISTVIEW = WC_LISTVIEWW;

// The lowest two bits are one number, not flags: LVS_LIST is 3 and contains the bit of LVS_REPORT.
// Mask with LVS_TYPEMASK and compare; the other styles can be tested bit by bit.
inline constexpr DWORD LVS_ICON = 0, LVS_REPORT = 1, LVS_SMALLICON = 2, LVS_LIST = 3, LVS_TYPEMASK = 3,
                       LVS_SINGLESEL = 4, LVS_SHOWSELALWAYS = 8, LVS_SORTASCENDING = 0x10,
                       LVS_SORTDESCENDING = 0x20, LVS_SHAREIMAGELISTS = 0x40, LVS_NOLABELWRAP = 0x80,
                       LVS_AUTOARRANGE = 0x100, LVS_EDITLABELS = 0x200, LVS_OWNERDRAWFIXED = 0x400,
                       LVS_OWNERDATA = 0x1000, LVS_NOSCROLL = 0x2000, LVS_NOCOLUMNHEADER = 0x4000,
                       LVS_NOSORTHEADER = 0x8000;
// These are kept apart from the window style and their numbers overlap with it: 4 is
// LVS_EX_CHECKBOXES here but LVS_SINGLESEL there. They are set with LVM_SETEXTENDEDLISTVIEWSTYLE.
inline constexpr DWORD LVS_EX_GRIDLINES = 1, LVS_EX_SUBITEMIMAGES = 2, LVS_EX_CHECKBOXES = 4,
                       LVS_EX_TRACKSELECT = 8, LVS_EX_HEADERDRAGDROP = 0x10, LVS_EX_FULLROWSELECT = 0x20,
                       LVS_EX_ONECLICKACTIVATE = 0x40, LVS_EX_INFOTIP = 0x400, LVS_EX_LABELTIP = 0x4000,
                       LVS_EX_DOUBLEBUFFER = 0x10000;

// ListView::handle passes on only numbers below LVM_FIRST + 0x100, so a new message has to stay
// under that limit.
inline constexpr UINT LVM_FIRST = 0x1000, LVM_SETBKCOLOR = LVM_FIRST + 1, LVM_SETIMAGELIST = LVM_FIRST + 3,
                      LVM_GETITEMCOUNT = LVM_FIRST + 4, LVM_DELETEITEM = LVM_FIRST + 8,
                      LVM_DELETEALLITEMS = LVM_FIRST + 9, LVM_GETNEXTITEM = LVM_FIRST + 12,
                      LVM_GETITEMRECT = LVM_FIRST + 14, LVM_HITTEST = LVM_FIRST + 18,
                      LVM_ENSUREVISIBLE = LVM_FIRST + 19, LVM_REDRAWITEMS = LVM_FIRST + 21,
                      LVM_GETEDITCONTROL = LVM_FIRST + 24, LVM_DELETECOLUMN = LVM_FIRST + 28,
                      LVM_GETCOLUMNWIDTH = LVM_FIRST + 29, LVM_SETCOLUMNWIDTH = LVM_FIRST + 30,
                      LVM_GETHEADER = LVM_FIRST + 31, LVM_SETTEXTCOLOR = LVM_FIRST + 36,
                      LVM_SETTEXTBKCOLOR = LVM_FIRST + 38, LVM_GETTOPINDEX = LVM_FIRST + 39,
                      LVM_GETCOUNTPERPAGE = LVM_FIRST + 40, LVM_UPDATE = LVM_FIRST + 42,
                      LVM_SETITEMSTATE = LVM_FIRST + 43, LVM_GETITEMSTATE = LVM_FIRST + 44,
                      LVM_GETSELECTEDCOUNT = LVM_FIRST + 50, LVM_SETEXTENDEDLISTVIEWSTYLE = LVM_FIRST + 54,
                      LVM_GETEXTENDEDLISTVIEWSTYLE = LVM_FIRST + 55, LVM_GETSUBITEMRECT = LVM_FIRST + 56,
                      LVM_SUBITEMHITTEST = LVM_FIRST + 57, LVM_SETCOLUMNORDERARRAY = LVM_FIRST + 58,
                      LVM_SETICONSPACING = LVM_FIRST + 53, LVM_SETSELECTIONMARK = LVM_FIRST + 67,
                      LVM_GETITEMW = LVM_FIRST + 75, LVM_SETITEMW = LVM_FIRST + 76,
                      LVM_INSERTITEMW = LVM_FIRST + 77, LVM_GETSTRINGWIDTHW = LVM_FIRST + 87,
                      LVM_GETCOLUMNW = LVM_FIRST + 95, LVM_SETCOLUMNW = LVM_FIRST + 96,
                      LVM_INSERTCOLUMNW = LVM_FIRST + 97, LVM_GETITEMTEXTW = LVM_FIRST + 115,
                      LVM_SETITEMTEXTW = LVM_FIRST + 116, LVM_EDITLABELW = LVM_FIRST + 118;

inline constexpr UINT LVIF_TEXT = 1, LVIF_IMAGE = 2, LVIF_PARAM = 4, LVIF_STATE = 8, LVIF_INDENT = 0x10;
// The low bits are single flags, but LVIS_STATEIMAGEMASK covers a number from 0 to 15, which must
// be compared as a whole.
inline constexpr UINT LVIS_FOCUSED = 1, LVIS_SELECTED = 2, LVIS_CUT = 4, LVIS_DROPHILITED = 8,
                      LVIS_OVERLAYMASK = 0xF00, LVIS_STATEIMAGEMASK = 0xF000;
// Index 2 gives 0x2000, and 0 means no state image. An index above 15 would leave the mask: 16
// gives 0x10000.
constexpr UINT INDEXTOSTATEIMAGEMASK(UINT index) { return index << 12; }
inline constexpr UINT LVCF_FMT = 1, LVCF_WIDTH = 2, LVCF_TEXT = 4, LVCF_SUBITEM = 8, LVCF_IMAGE = 0x10,
                      LVCF_ORDER = 0x20;
// The alignment is a number in the two lowest bits; columnOfFiles lies far above them and can be
// combined with each.
inline constexpr int LVCFMT_LEFT = 0, LVCFMT_RIGHT = 1, LVCFMT_CENTER = 2;
namespace platform {
// Besides one of these: a column of files, which are told apart by their names. Of a whole path the column
// shows the last part, and the tip everything.
inline constexpr int columnOfFiles = 0x100000;
} // namespace platform
// Both are negative, so they can't be mistaken for a width in pixels.
inline constexpr int LVSCW_AUTOSIZE = -1, LVSCW_AUTOSIZE_USEHEADER = -2;
// The four state bits have the same numbers as their LVIS_ counterparts; the directions lie above
// them.
inline constexpr UINT LVNI_ALL = 0, LVNI_FOCUSED = 1, LVNI_SELECTED = 2, LVNI_CUT = 4, LVNI_DROPHILITED = 8,
                      LVNI_ABOVE = 0x100, LVNI_BELOW = 0x200;
inline constexpr int LVIR_BOUNDS = 0, LVIR_ICON = 1, LVIR_LABEL = 2;
// These are also the indexes of the list view's image lists, and LVM_SETIMAGELIST rejects 3 and
// above.
inline constexpr int LVSIL_NORMAL = 0, LVSIL_SMALL = 1, LVSIL_STATE = 2;
// LVHT_ONITEM is the sum of the three item parts, 2 + 4 + 8. LVHT_ABOVE is 8 as well, so that bit
// is clear only together with iItem, which is negative where no row was hit.
inline constexpr UINT LVHT_NOWHERE = 1, LVHT_ONITEMICON = 2, LVHT_ONITEMLABEL = 4, LVHT_ONITEMSTATEICON = 8,
                      LVHT_ONITEM = 0xE, LVHT_ABOVE = 8, LVHT_BELOW = 0x10, LVHT_TORIGHT = 0x20,
                      LVHT_TOLEFT = 0x40;

struct LVITEMW {
    UINT mask;
    int iItem;
    int iSubItem;
    UINT state;
    // Says which bits of `state` count, both when setting and when getting.
    UINT stateMask;
    // Text to be set, LPSTR_TEXTCALLBACKW to have the parent asked each time, or, when getting,
    // the buffer to fill; cchTextMax is then its size with the terminator.
    LPWSTR pszText;
    int cchTextMax;
    int iImage;
    LPARAM lParam;
    int iIndent;
};
struct LVCOLUMNW {
    UINT mask;
    int fmt;
    int cx;
    LPWSTR pszText;
    int cchTextMax;
    int iSubItem;
    int iImage;
    // The place on the screen, which may differ from the column's index after the columns have
    // been rearranged.
    int iOrder;
};
// The sender fills `pt`; the other fields are the answer.
struct LVHITTESTINFO {
    POINT pt;
    UINT flags;
    int iItem;
    int iSubItem;
};
using LVITEM = LVITEMW;
using LVCOLUMN = LVCOLUMNW;

struct NMLISTVIEW {
    NMHDR hdr;
    int iItem;
    int iSubItem;
    UINT uNewState;
    UINT uOldState;
    UINT uChanged;
    POINT ptAction;
    LPARAM lParam;
};
using NM_LISTVIEW = NMLISTVIEW;
using LPNMLISTVIEW = NMLISTVIEW*;
// Goes both ways: the list view names the row, column and wanted fields in `item`, and the parent
// writes its answer there.
struct NMLVDISPINFOW {
    NMHDR hdr;
    LVITEMW item;
};
using NMLVDISPINFO = NMLVDISPINFOW;
using LV_DISPINFO = NMLVDISPINFOW;
struct NMLVCUSTOMDRAW {
    NMCUSTOMDRAW nmcd;
    COLORREF clrText;
    COLORREF clrTextBk;
    int iSubItem;
};
using LPNMLVCUSTOMDRAW = NMLVCUSTOMDRAW*;
// Begins with the same fields in the same order as NMLISTVIEW and adds the keys at the end; keep
// the two in step.
struct NMITEMACTIVATE {
    NMHDR hdr;
    int iItem;
    int iSubItem;
    UINT uNewState;
    UINT uOldState;
    UINT uChanged;
    POINT ptAction;
    LPARAM lParam;
    UINT uKeyFlags;
};
// Reports one change shared by all rows from iFrom to iTo, both included.
struct NMLVODSTATECHANGE {
    NMHDR hdr;
    int iFrom;
    int iTo;
    UINT uNewState;
    UINT uOldState;
};
struct NMLVKEYDOWN {
    NMHDR hdr;
    WORD wVKey;
    UINT flags;
};

// The codes count down from -100 as unsigned numbers, so LVN_COLUMNCLICK is UINT(-108).
inline constexpr UINT LVN_FIRST = UINT(-100), LVN_ITEMCHANGING = LVN_FIRST, LVN_ITEMCHANGED = LVN_FIRST - 1,
                      LVN_INSERTITEM = LVN_FIRST - 2, LVN_DELETEITEM = LVN_FIRST - 3,
                      LVN_DELETEALLITEMS = LVN_FIRST - 4, LVN_COLUMNCLICK = LVN_FIRST - 8,
                      LVN_BEGINDRAG = LVN_FIRST - 9, LVN_BEGINRDRAG = LVN_FIRST - 11,
                      LVN_ITEMACTIVATE = LVN_FIRST - 14, LVN_ODSTATECHANGED = LVN_FIRST - 15,
                      LVN_KEYDOWN = LVN_FIRST - 55, LVN_BEGINLABELEDITW = LVN_FIRST - 75,
                      LVN_ENDLABELEDITW = LVN_FIRST - 76, LVN_GETDISPINFOW = LVN_FIRST - 77,
                      LVN_BEGINLABELEDIT = LVN_BEGINLABELEDITW, LVN_ENDLABELEDIT = LVN_ENDLABELEDITW,
                      LVN_GETDISPINFO = LVN_GETDISPINFOW;
