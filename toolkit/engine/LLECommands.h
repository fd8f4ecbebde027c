// The commands of the text engine and the numbers that their arguments take.
//
// Numbers are passed as int, _LS_OBJID by value, everything else by address. "ids" stands for
// `const _LS_OBJID*, int count`. A label is never run: it only names an undo step.
#pragma once

#include "toolkit/engine/LLECommandCodes.h"

// `formKind`: from text (4) to data field (13).
constexpr LLE_COMMAND LLENewFieldCommand(int formKind) { return LLE_COMMAND(LLC_NEWFIELD + formKind - 4); }
constexpr LLE_COMMAND LLEPropertiesLabel(int formKind) { return LLE_COMMAND(LLC_PROPERTIES + formKind - 4); }

// A group in which the page did not change is dropped, unless it is kept for an action outside the page.
enum { LLE_GROUP_PLAIN, LLE_GROUP_KEEPS_ACTION };

enum {
    LLE_KEYSTATE_KEY = 0x1, // the code is an LLE_KEY_, not a character
    LLE_KEYSTATE_SHIFT = 0x2,
    LLE_KEYSTATE_CONTROL = 0x4,
    LLE_KEYSTATE_ALT = 0x8,
    LLE_KEYSTATE_OVERTYPE = 0x10
};
enum { LLE_KEY_BACKSPACE = 8, LLE_KEY_ENTER = 13, LLE_KEY_SOFTHYPHEN = 45, LLE_KEY_DELETE = 46 };

enum { LLE_CONVERT_TEXT, LLE_CONVERT_PICTURE, LLE_CONVERT_TABLE };
enum { LLE_PART_BODY = 4, LLE_PART_HEADER, LLE_PART_FOOTER };
enum {
    LLE_FIELDS_LEFT,
    LLE_FIELDS_TOP,
    LLE_FIELDS_RIGHT,
    LLE_FIELDS_BOTTOM,
    LLE_FIELDS_MIDDLEACROSS,
    LLE_FIELDS_MIDDLEDOWN
};
enum { LLE_ORDER_FRONT, LLE_ORDER_BACK };
enum { LLE_MARK_NONE, LLE_MARK_HIGHLIGHT, LLE_MARK_STRIKEOUT, LLE_MARK_REDACTION };
enum {
    LLE_REDACT_MARKED,
    LLE_REDACT_SELECTION,
    LLE_REDACT_LISTED // the selection, which Undo brings back marked, since nobody has looked at it
};
inline constexpr int LLE_SHARE_ROOM = -1;

// Called with `add` set; undoing calls it with `add` clear.
using LLEAddWordCallback = int (*)(int add, const char16_t* word, void* context);
