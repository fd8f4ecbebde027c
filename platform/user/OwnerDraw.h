// What a menu or control hands to its owner when the owner measures, draws or compares the items.
#pragma once

#include "platform/core/Types.h"

// Constants and plain records for owner-drawn items, without any code. CtlType takes an ODT_ value
// and tells the owner what kind of control is asking.
inline constexpr UINT ODT_MENU = 1, ODT_LISTBOX = 2, ODT_COMBOBOX = 3, ODT_BUTTON = 4, ODT_STATIC = 5,
                      ODT_HEADER = 100, ODT_TAB = 101, ODT_LISTVIEW = 102;
// Single bits for itemAction: the reason for the drawing.
inline constexpr UINT ODA_DRAWENTIRE = 1, ODA_SELECT = 2, ODA_FOCUS = 4;
// These are bits that combine in itemState: a selected item with the focus has 0x0011.
inline constexpr UINT ODS_SELECTED = 0x0001, ODS_GRAYED = 0x0002, ODS_DISABLED = 0x0004, ODS_CHECKED = 0x0008,
                      ODS_FOCUS = 0x0010, ODS_DEFAULT = 0x0020, ODS_HOTLIGHT = 0x0040, ODS_INACTIVE = 0x0080,
                      ODS_NOACCEL = 0x0100, ODS_NOFOCUSRECT = 0x0200, ODS_COMBOBOXEDIT = 0x1000;

// Travels both ways: the owner fills in itemWidth and itemHeight, and the sender reads them back.
struct tagMEASUREITEMSTRUCT {
    UINT CtlType;
    UINT CtlID;
    UINT itemID;
    UINT itemWidth;
    UINT itemHeight;
    UINT_PTR itemData;
};
using MEASUREITEMSTRUCT = tagMEASUREITEMSTRUCT;
using LPMEASUREITEMSTRUCT = MEASUREITEMSTRUCT*;

// The owner paints into hDC within rcItem, choosing the look by itemState.
struct tagDRAWITEMSTRUCT {
    UINT CtlType;
    UINT CtlID;
    UINT itemID;
    UINT itemAction;
    UINT itemState;
    HWND hwndItem; // of a menu: its handle
    HDC hDC;
    RECT rcItem;
    UINT_PTR itemData;
};
using DRAWITEMSTRUCT = tagDRAWITEMSTRUCT;
using LPDRAWITEMSTRUCT = DRAWITEMSTRUCT*;

struct tagDELETEITEMSTRUCT {
    UINT CtlType;
    UINT CtlID;
    UINT itemID;
    HWND hwndItem;
    UINT_PTR itemData;
};
using DELETEITEMSTRUCT = tagDELETEITEMSTRUCT;
using LPDELETEITEMSTRUCT = DELETEITEMSTRUCT*;

// Carries two items at once; the owner's return value tells which sorts first.
struct tagCOMPAREITEMSTRUCT {
    UINT CtlType;
    UINT CtlID;
    HWND hwndItem;
    UINT itemID1;
    UINT_PTR itemData1;
    UINT itemID2;
    UINT_PTR itemData2;
    DWORD dwLocaleId;
};
using COMPAREITEMSTRUCT = tagCOMPAREITEMSTRUCT;
using LPCOMPAREITEMSTRUCT = COMPAREITEMSTRUCT*;
