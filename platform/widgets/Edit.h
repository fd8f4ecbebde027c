// Plain text fields of one or many lines: class "Edit".
#pragma once

#include "platform/widgets/Notify.h"

// Names the class, styles, messages and notification codes with which a program creates a text
// field, drives it and hears from it.
inline constexpr LPCWSTR WC_EDITW = u"Edit", WC_EDIT = WC_EDITW;

// ES_LEFT is 0 and can't be tested as a bit: text is left-aligned when neither ES_CENTER nor
// ES_RIGHT is set.
inline constexpr DWORD ES_LEFT = 0, ES_CENTER = 1, ES_RIGHT = 2, ES_MULTILINE = 4, ES_UPPERCASE = 8,
                       ES_LOWERCASE = 0x10, ES_PASSWORD = 0x20, ES_AUTOVSCROLL = 0x40, ES_AUTOHSCROLL = 0x80,
                       ES_NOHIDESEL = 0x100, ES_READONLY = 0x800, ES_WANTRETURN = 0x1000, ES_NUMBER = 0x2000;

// EM_LIMITTEXT and EM_SETLIMITTEXT are one number, so a switch can list only one of them.
inline constexpr UINT EM_GETSEL = 0xB0, EM_SETSEL = 0xB1, EM_SCROLLCARET = 0xB7, EM_GETMODIFY = 0xB8,
                      EM_GETLINECOUNT = 0xBA, EM_REPLACESEL = 0xC2, EM_SETLIMITTEXT = 0xC5,
                      EM_LIMITTEXT = 0xC5, EM_UNDO = 0xC7, EM_EMPTYUNDOBUFFER = 0xCD,
                      EM_GETFIRSTVISIBLELINE = 0xCE, EM_SETREADONLY = 0xCF, EM_GETLIMITTEXT = 0xD5,
                      EM_POSFROMCHAR = 0xD6;
inline constexpr UINT EN_SETFOCUS = 0x100, EN_KILLFOCUS = 0x200, EN_CHANGE = 0x300, EN_UPDATE = 0x400,
                      EN_MAXTEXT = 0x501, EN_HSCROLL = 0x601, EN_VSCROLL = 0x602;
