// The record in which hosts get to see one character of a page, and the type library that describes it.
#pragma once

#include "platform/com/TypeTable.h"

inline constexpr GUID LIBID_DocumentModel = platform::guidFromText("70c3e1b4-95da-4c27-8e06-b4f19a2d63c8");
inline constexpr WORD DOCUMENTMODEL_TYPELIB_MAJOR = 6, DOCUMENTMODEL_TYPELIB_MINOR = 0;

// Bits of Attributes.
inline constexpr LONG CHAR_BOLD = 0x2, CHAR_ITALIC = 0x8, CHAR_UNDERLINE = 0x20, CHAR_STRIKEOUT = 0x40,
                      CHAR_SUBSCRIPT = 0x80, CHAR_SUPERSCRIPT = 0x100, CHAR_SMALLCAPITALS = 0x200,
                      CHAR_LINK = 0x400, CHAR_STRIKEOUTMARK = 0x800, CHAR_HIGHLIGHTMARK = 0x1000,
                      CHAR_REDACTIONMARK = 0x2000, CHAR_REDACTED = 0x8000;
// Bits of State.
inline constexpr LONG CHAR_SUSPECT = 0x1, CHAR_REJECTED = 0x2, CHAR_SUSPECTWORD = 0x4, CHAR_TYPED = 0x8,
                      CHAR_TRAINED = 0x10, CHAR_NONDICTIONARY = 0x20;

// The edges are twips on the page's picture, the size is in 1/100 pt.
struct DORVCHARACTER {
    LONG Code;
    LONG Left, Top, Right, Size, Bottom;
    LONG Color, BkColor;
    LONG Attributes, State;
    LONG Confidence, Language, Line, Paragraph;
    VARIANT_BOOL EndOfLine;
};
static_assert(offsetof(DORVCHARACTER, Attributes) == 0x20 && offsetof(DORVCHARACTER, EndOfLine) == 0x38);
TYPE_ID(DORVCHARACTER, "e27b5f90-1c6a-48d3-b7a5-6d08c4f39e12")

namespace toolkit {
void registerDocumentModelTypes(); // done by each application object
}
