// Identifiers, letters and ranges of recognised text, as the whole toolkit passes them.
#pragma once

#include "platform/core/Types.h"

// Of a document {document, 0}, of a page {document, page}: unique in the process, never reused. Of a node
// {page, number}. All zero: none.
struct _LS_OBJID {
    LONG first;
    LONG second;
    bool operator==(const _LS_OBJID&) const = default;
};

inline constexpr DWORD LETTER_SUSPECTWORD = 0x1; // its word is suspect to the recogniser
inline constexpr DWORD LETTER_UNKNOWNWORD = 0x2; // its word is in no dictionary
inline constexpr DWORD LETTER_IGNORED = 0x4;     // the proofreader has accepted its word
inline constexpr DWORD LETTER_HIGHLIGHT = 0x8, LETTER_STRIKEOUT = 0x10, LETTER_REDACTIONMARK = 0x20;
inline constexpr DWORD LETTER_HYPHEN = 0x40;  // a soft hyphen: drawn only where it ends a line
inline constexpr DWORD LETTER_LINEEND = 0x80; // the last of its line on the page
inline constexpr DWORD LETTER_REDACTED = 0x100, LETTER_TRAINED = 0x10000;
inline constexpr DWORD LETTER_TYPED = 0x200; // `place` is that of the letters that it replaced
inline constexpr DWORD LETTER_MARKS = LETTER_HIGHLIGHT | LETTER_STRIKEOUT | LETTER_REDACTIONMARK;

inline constexpr char16_t LLE_REJECTED = 0xFFFD, LLE_REDACTED = 0x2588, LLE_SOFT_HYPHEN = 0xAD;
inline constexpr char16_t LLE_BOX = u'☐', LLE_TICKEDBOX = u'☒'; // of a form
inline constexpr BYTE LLE_ORIGIN_TRAINING = 0x40;
inline constexpr int LLE_DOUBT_MOST = 127;

struct LLELetter {
    RECT place{0, 0, 0, 0}; // on the page's picture, in twips; all 0: none
    char16_t unit = 0;      // LLE_REJECTED: not readable
    BYTE confidence = 0;    // the low 7 bits are the doubt: 0 certain, 127 a guess
    DWORD flags = 0;
    BYTE origin = 0;
    int reserved = 0;
    int format = 0; // see LLEFormatOf
    int link = 0;   // see LLELinkOf
    int unused[3] = {};

    int doubt() const { return confidence & LLE_DOUBT_MOST; }
    bool hasInk() const { return place.left || place.top || place.right || place.bottom; }
    bool hasPlace() const { return hasInk() && !(flags & LETTER_TYPED); } // at which it was read
    bool operator==(const LLELetter& other) const {
        return unit == other.unit && format == other.format && flags == other.flags && link == other.link &&
               confidence == other.confidence && origin == other.origin && EqualRect(&place, &other.place);
    }
};
static_assert(sizeof(LLELetter) == 52);

// Text positions; -1: none.
struct LLERange {
    int start = -1;
    int end = -1;
    int length() const { return end - start; }
    bool operator==(const LLERange&) const = default;
};
