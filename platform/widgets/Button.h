// Push buttons, check boxes, radio buttons and group boxes: class "Button".
#pragma once

#include "platform/widgets/Notify.h"

// Gives a program and a button the numbers they share: the class name, the style bits, the
// messages to it and the notifications and states that come back.
inline constexpr LPCWSTR WC_BUTTONW = u"Button", WC_BUTTON = WC_BUTTONW;

// The low four bits hold one kind and are compared under BS_TYPEMASK: BS_AUTOCHECKBOX (3) contains
// the bit of BS_DEFPUSHBUTTON (1).
inline constexpr DWORD BS_PUSHBUTTON = 0, BS_DEFPUSHBUTTON = 1, BS_CHECKBOX = 2, BS_AUTOCHECKBOX = 3,
                       BS_RADIOBUTTON = 4, BS_3STATE = 5, BS_AUTO3STATE = 6, BS_GROUPBOX = 7,
                       BS_USERBUTTON = 8, BS_AUTORADIOBUTTON = 9, BS_OWNERDRAW = 0xB, BS_TYPEMASK = 0xF,
                       BS_LEFTTEXT = 0x20, BS_ICON = 0x40, BS_BITMAP = 0x80, BS_LEFT = 0x100,
                       BS_RIGHT = 0x200, BS_CENTER = 0x300, BS_TOP = 0x400, BS_BOTTOM = 0x800,
                       BS_VCENTER = 0xC00, BS_PUSHLIKE = 0x1000, BS_MULTILINE = 0x2000, BS_NOTIFY = 0x4000,
                       BS_FLAT = 0x8000;

inline constexpr UINT BM_GETCHECK = 0xF0, BM_SETCHECK = 0xF1, BM_GETSTATE = 0xF2, BM_SETSTATE = 0xF3,
                      BM_SETSTYLE = 0xF4, BM_CLICK = 0xF5, BM_GETIMAGE = 0xF6, BM_SETIMAGE = 0xF7;

inline constexpr UINT BN_CLICKED = 0, BN_DOUBLECLICKED = 5, BN_SETFOCUS = 6, BN_KILLFOCUS = 7;
// The low two bits are a number, the others flags: checked with the focus is 1 + 8 = 9.
inline constexpr UINT BST_UNCHECKED = 0, BST_CHECKED = 1, BST_INDETERMINATE = 2, BST_PUSHED = 4,
                      BST_FOCUS = 8;
