// A field with a list that drops down: class "ComboBox".
#pragma once

#include "platform/widgets/Notify.h"

// Gives the class name, styles, messages, results and notification codes by which a combo box is
// created and driven, and the record that GetComboBoxInfo fills with its parts.
inline constexpr LPCWSTR WC_COMBOBOXW = u"ComboBox", WC_COMBOBOX = WC_COMBOBOXW;

// The kind of box is a number in the two lowest bits, not a flag: 3 is 1 | 2, so a plain test for
// CBS_DROPDOWN also matches CBS_DROPDOWNLIST. Mask with 3 and compare.
inline constexpr DWORD CBS_SIMPLE = 1, CBS_DROPDOWN = 2, CBS_DROPDOWNLIST = 3, CBS_OWNERDRAWFIXED = 0x10,
                       CBS_OWNERDRAWVARIABLE = 0x20, CBS_AUTOHSCROLL = 0x40, CBS_SORT = 0x100,
                       CBS_HASSTRINGS = 0x200, CBS_NOINTEGRALHEIGHT = 0x400, CBS_DISABLENOSCROLL = 0x800;

// ComboBoxEx::ask forwards the whole range from CB_GETEDITSEL to CB_GETCOMBOBOXINFO; a message
// numbered outside it would not reach the inner box.
inline constexpr UINT CB_GETEDITSEL = 0x140, CB_LIMITTEXT = 0x141, CB_SETEDITSEL = 0x142,
                      CB_ADDSTRING = 0x143, CB_DELETESTRING = 0x144, CB_GETCOUNT = 0x146,
                      CB_GETCURSEL = 0x147, CB_GETLBTEXT = 0x148, CB_GETLBTEXTLEN = 0x149,
                      CB_INSERTSTRING = 0x14A, CB_RESETCONTENT = 0x14B, CB_FINDSTRING = 0x14C,
                      CB_SETCURSEL = 0x14E, CB_SHOWDROPDOWN = 0x14F, CB_GETITEMDATA = 0x150,
                      CB_SETITEMDATA = 0x151, CB_GETDROPPEDCONTROLRECT = 0x152, CB_SETITEMHEIGHT = 0x153,
                      CB_GETITEMHEIGHT = 0x154, CB_SETEXTENDEDUI = 0x155, CB_GETDROPPEDSTATE = 0x157,
                      CB_FINDSTRINGEXACT = 0x158, CB_GETTOPINDEX = 0x15B, CB_SETTOPINDEX = 0x15C,
                      CB_GETDROPPEDWIDTH = 0x15F, CB_SETDROPPEDWIDTH = 0x160, CB_GETCOMBOBOXINFO = 0x164;
// CB_ERR is also the row that CB_GETCURSEL gives when nothing is selected.
inline constexpr LRESULT CB_OKAY = 0, CB_ERR = -1, CB_ERRSPACE = -2;
inline constexpr UINT CBN_SELCHANGE = 1, CBN_SETFOCUS = 3, CBN_KILLFOCUS = 4, CBN_EDITCHANGE = 5,
                      CBN_EDITUPDATE = 6, CBN_DROPDOWN = 7, CBN_CLOSEUP = 8, CBN_SELENDOK = 9,
                      CBN_SELENDCANCEL = 10;

struct COMBOBOXINFO {
    DWORD cbSize;
    RECT rcItem;
    RECT rcButton;
    DWORD stateButton;
    HWND hwndCombo;
    HWND hwndItem; // the edit field, where there is one
    HWND hwndList;
};
BOOL GetComboBoxInfo(HWND combo, COMBOBOXINFO* info);
