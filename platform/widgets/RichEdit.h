// Text fields whose characters have formats: class "RichEdit20A". They handle the messages of plain text
// fields too, EM_POSFROMCHAR with the position in wParam. The module "RICHED20.DLL" tells the version.
#pragma once

#include "platform/widgets/Edit.h"

inline constexpr LPCWSTR RICHEDIT_CLASS = u"RichEdit20A", RICHEDIT_CLASS10 = u"RICHEDIT";

inline constexpr DWORD ES_SAVESEL = 0x8000; // the Tab key doesn't select everything

inline constexpr UINT EM_EXGETSEL = 0x434, EM_EXLIMITTEXT = 0x435, EM_EXSETSEL = 0x437,
                      EM_GETCHARFORMAT = 0x43A, EM_GETEVENTMASK = 0x43B, EM_GETSELTEXT = 0x43E,
                      EM_SELECTIONTYPE = 0x442, EM_SETBKGNDCOLOR = 0x443, EM_SETCHARFORMAT = 0x444,
                      EM_SETEVENTMASK = 0x445, EM_SETOPTIONS = 0x44D, EM_GETTEXTEX = 0x45E,
                      EM_SETTEXTEX = 0x461;

// The event mask: the notifications that the parent wants. Initially empty.
inline constexpr DWORD ENM_NONE = 0, ENM_CHANGE = 1, ENM_UPDATE = 2, ENM_KEYEVENTS = 0x10000,
                       ENM_PROTECTED = 0x200000;
// WM_NOTIFY codes. Any result but 0 drops the key, or refuses the change.
inline constexpr UINT EN_MSGFILTER = 0x700, EN_PROTECTED = 0x704;

inline constexpr WPARAM ECOOP_SET = 1, ECOOP_OR = 2, ECOOP_AND = 3, ECOOP_XOR = 4;
inline constexpr DWORD ECO_AUTOVSCROLL = ES_AUTOVSCROLL, ECO_AUTOHSCROLL = ES_AUTOHSCROLL,
                       ECO_NOHIDESEL = ES_NOHIDESEL, ECO_READONLY = ES_READONLY,
                       ECO_WANTRETURN = ES_WANTRETURN, ECO_SAVESEL = ES_SAVESEL;

inline constexpr LRESULT SEL_EMPTY = 0, SEL_TEXT = 1, SEL_MULTICHAR = 4;
inline constexpr WPARAM SCF_DEFAULT = 0, SCF_SELECTION = 1, SCF_ALL = 4;
inline constexpr DWORD CFM_BOLD = 1, CFM_PROTECTED = 0x10, CFM_HIDDEN = 0x100, CFM_BACKCOLOR = 0x04000000,
                       CFM_CHARSET = 0x08000000, CFM_COLOR = 0x40000000;
inline constexpr DWORD CFE_BOLD = CFM_BOLD, CFE_PROTECTED = CFM_PROTECTED, CFE_HIDDEN = CFM_HIDDEN,
                       CFE_AUTOBACKCOLOR = CFM_BACKCOLOR, CFE_AUTOCOLOR = CFM_COLOR;

struct CHARRANGE {
    LONG cpMin;
    LONG cpMax; // outside; -1: the end of the text
};

// When it is read, the mask names what all selected characters have in common.
struct CHARFORMAT {
    UINT cbSize;
    DWORD dwMask;
    DWORD dwEffects;
    LONG yHeight;
    LONG yOffset;
    COLORREF crTextColor;
    BYTE bCharSet;
    BYTE bPitchAndFamily;
    WCHAR szFaceName[32];
    WORD wPadding;
};
struct CHARFORMAT2 : CHARFORMAT {
    COLORREF crBackColor;
    DWORD dwReserved[5]; // formats that these fields don't have
};
static_assert(sizeof(CHARFORMAT) == 92 && sizeof(CHARFORMAT2) == 116);

inline constexpr UINT CP_UTF16 = 1200;
inline constexpr DWORD ST_DEFAULT = 0, ST_SELECTION = 2, GT_DEFAULT = 0, GT_SELECTION = 2;
struct SETTEXTEX {
    DWORD flags;
    UINT codepage;
};
struct GETTEXTEX {
    DWORD cb; // of the buffer, in bytes
    DWORD flags;
    UINT codepage; // CP_UTF16 only
    LPCSTR lpDefaultChar;
    BOOL* lpUsedDefChar;
};

struct MSGFILTER {
    NMHDR nmhdr;
    UINT msg;
    WPARAM wParam;
    LPARAM lParam;
};
struct ENPROTECTED : MSGFILTER { // with the message that causes the change
    CHARRANGE chrg;
};
