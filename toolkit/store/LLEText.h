// Identifiers, letters and ranges of recognised text, as the whole toolkit passes them.
#pragma once

#include "platform/core/Types.h"

// Of a document {document, 0}, of a page {document, page}. Unique in the process, never reused. All zero:
// none.
struct _LS_OBJID {
    LONG first;
    LONG second;
    bool operator==(const _LS_OBJID&) const = default;
};

inline constexpr DWORD LETTER_SUSPECTWORD = 0x1, LETTER_UNKNOWNWORD = 0x2, LETTER_IGNORED = 0x4,
                       LETTER_HIGHLIGHT = 0x8, LETTER_STRIKEOUT = 0x10, LETTER_REDACTIONMARK = 0x20,
                       LETTER_HYPHEN = 0x40, // ends a line of the page; drawn only there
    LETTER_LINEEND = 0x80,                   // the last of its line on the page
    LETTER_REDACTED = 0x100, LETTER_TRAINED = 0x10000;

struct LLELetter {
    RECT place{0, 0, 0, 0}; // on the page's picture, in twips; all 0 when it was typed
    char16_t unit = 0;      // U+FFFD: not readable
    BYTE confidence = 127;  // low 7 bits; the high bit means doubtful
    DWORD flags = 0;
    BYTE origin = 0;
    int reserved = 0;
    int format = 0; // a number of LLEFormats.h
    int link = 0;
    int unused[3] = {};
};
static_assert(sizeof(LLELetter) == 52);

// Text positions; -1: none.
struct LLERange {
    int start = -1;
    int end = -1;
    bool operator==(const LLERange&) const = default;
};
