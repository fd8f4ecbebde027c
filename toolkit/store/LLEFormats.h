// Formats of letters, paragraphs, borders and links, and the named styles of a document. Lengths are twips.
// A record with a mask holds a value only where its bit is set: a clear bit means "mixed" when the record is
// read from a selection and "leave it" when it is applied.
#pragma once

#include "platform/core/Text.h"

#include <algorithm>
#include <memory>
#include <vector>

// Colours that are resolved when they are drawn; so are system colours, whose high byte is 0x80.
inline constexpr COLORREF LLE_COLOUR_AUTO = 0x80000000, LLE_COLOUR_NONE = 0xFF000002;

// ---- letters ----

struct LLEFontAttr {
    CString name = _T("Times New Roman");
    int family = 0;
    int pitch = 0;
    bool operator==(const LLEFontAttr&) const = default;
};

inline constexpr DWORD LLE_CHAR_SIZE = 0x1, LLE_CHAR_STYLE = 0x2, LLE_CHAR_UNDERLINE = 0x4,
                       LLE_CHAR_STRIKEOUT = 0x8, LLE_CHAR_POSITION = 0x10, LLE_CHAR_TEXTCOLOUR = 0x20,
                       LLE_CHAR_BACKGROUND = 0x40, LLE_CHAR_LANGUAGE = 0x80, LLE_CHAR_SPACING = 0x100,
                       LLE_CHAR_SCALE = 0x200, LLE_CHAR_SMALLCAPITALS = 0x800, LLE_CHAR_ALL = 0xFFF;
enum { LLE_STYLE_BOLD = 1, LLE_STYLE_ITALIC = 2 };
enum { LLE_UNDERLINE_NONE, LLE_UNDERLINE_SINGLE, LLE_UNDERLINE_DOUBLE };
enum { LLE_POSITION_NORMAL = 1, LLE_POSITION_SUBSCRIPT, LLE_POSITION_SUPERSCRIPT };
inline constexpr int LLE_NO_LANGUAGE = -1;

// Complete when constructed; to change one thing, write {.mask = LLE_CHAR_SIZE, .size = 1200}.
struct LLECharFormat {
    DWORD mask = LLE_CHAR_ALL;
    int size = 1000; // 1/100 pt
    int style = 0;   // LLE_STYLE_ bits
    int underline = LLE_UNDERLINE_NONE;
    int strikeOut = 0;
    int position = LLE_POSITION_NORMAL;
    int textColour = int(LLE_COLOUR_AUTO);
    int background = int(LLE_COLOUR_NONE);
    int language = LLE_NO_LANGUAGE;
    int spacing = 0;
    int scale = 1000; // 1/10 %
    int unused = 0;
    int smallCapitals = 0;

    void CopyEx(const LLECharFormat& source,
                DWORD except = 0);                       // copies the values that are valid in the source
    DWORD Differences(const LLECharFormat& other) const; // mask of the values that differ
    bool IsValid() const;                                // every masked value is in its range
    bool operator==(const LLECharFormat&) const = default;
};

struct LLELetterFormat {
    LLEFontAttr font;
    LLECharFormat character;
    int style = 0; // id of the character style
    bool operator==(const LLELetterFormat&) const = default;
};

// Equal formats have equal numbers in the whole process, so a letter carries its format wherever it goes.
int LLEFormatNumber(const LLELetterFormat& format);
const LLELetterFormat& LLEFormatOf(int number); // the default format, number 0, for an unknown number

// ---- links ----

enum { LLE_CROSSREF_LINK = 2, LLE_CROSSREF_NONE = 0xFFFF };

struct LLECrossRefAttr {
    int type = LLE_CROSSREF_NONE;
    CString text; // the letters that carry the link
    CString address;
    int identifier = 0;
    bool operator==(const LLECrossRefAttr& other) const {
        return type == other.type && text == other.text && address == other.address;
    }
};

// Addresses are numbered like formats. 0 is the empty address: no link.
int LLELinkNumber(const CString& address);
const CString& LLELinkOf(int number);

// ---- paragraphs ----

inline constexpr DWORD LLE_PARA_ALIGNMENT = 0x1, LLE_PARA_FIRSTLINE = 0x2, LLE_PARA_LEFT = 0x4,
                       LLE_PARA_RIGHT = 0x8, LLE_PARA_BEFORE = 0x10, LLE_PARA_AFTER = 0x20,
                       LLE_PARA_LINESPACING = 0x40, LLE_PARA_BULLETS = 0x80, LLE_PARA_DROPCAP = 0x200,
                       LLE_PARA_TABS = 0x400, LLE_PARA_ALL = 0x6FF;
inline constexpr DWORD LLE_PARA_NUMBERED = 0x80000000; // only from LLESelection::GetNumberingInfo
// Only when applied: the text keeps its left edge, so each paragraph's left indent follows from its own
// indents and the new first line.
inline constexpr DWORD LLE_PARA_KEEPEDGE = 0x40000000;
enum { LLE_ALIGN_LEFT = 1, LLE_ALIGN_CENTRE, LLE_ALIGN_RIGHT, LLE_ALIGN_JUSTIFIED };
enum {
    LLE_SPACING_SINGLE,
    LLE_SPACING_DOUBLE,
    LLE_SPACING_ONEANDAHALF,
    LLE_SPACING_ATLEAST,
    LLE_SPACING_EXACTLY,
    LLE_SPACING_MULTIPLE
};
enum {
    LLE_LIST_NONE,
    LLE_LIST_BULLET,
    LLE_LIST_DECIMAL,
    LLE_LIST_SMALLROMAN,
    LLE_LIST_CAPITALROMAN,
    LLE_LIST_SMALLLETTERS,
    LLE_LIST_CAPITALLETTERS
};
enum { LLE_DROPCAP_NONE, LLE_DROPCAP_INTEXT, LLE_DROPCAP_INMARGIN };
enum { LLE_TAB_LEFT = 1, LLE_TAB_CENTRE, LLE_TAB_RIGHT, LLE_TAB_DECIMAL = 5 };
enum { LLE_LEADER_NONE, LLE_LEADER_DOTS, LLE_LEADER_DASHES, LLE_LEADER_LINE, LLE_LEADER_THICKLINE };

// Kept byte for byte in the user's settings. "No list" is all zero.
struct _LS_BULLETS {
    int character = 0; // the bullet; below 0 the id of a numbered list on its page, which callers never see
    int kind = LLE_LIST_NONE;
    WCHAR before[4] = {}, after[4] = {}; // around the number; ended by 0
    int reserved[4] = {};                // carried along, as are the unused ones
    int start = 0;                       // 0 continues the last list of the same kind and texts
    int unused[4] = {};
    int distance = 0; // from the number to the text

    bool IsNumbered() const { return kind > LLE_LIST_BULLET; }
    bool operator==(const _LS_BULLETS& other) const {
        return character == other.character && kind == other.kind &&
               std::ranges::equal(before, other.before) && std::ranges::equal(after, other.after) &&
               start == other.start && distance == other.distance;
    }
};
static_assert(sizeof(_LS_BULLETS) == 64);

struct LLELineSpacing {
    int rule = LLE_SPACING_SINGLE;
    int amount = 0;
    int multiple = 100; // 1/100
    bool operator==(const LLELineSpacing&) const = default;
};

struct LLEDropCap {
    int kind = LLE_DROPCAP_NONE;
    int lines = 0;
    int distance = 0;
    int letters = 0;
    int reserved = 0;
    bool operator==(const LLEDropCap&) const = default;
};

struct LLETab {
    int position = 0;
    int type = LLE_TAB_LEFT;
    int leader = LLE_LEADER_NONE;
    bool operator==(const LLETab&) const = default;
};

// Complete when constructed, like LLECharFormat.
struct LLEParaFormat {
    DWORD mask = LLE_PARA_ALL;
    int alignment = LLE_ALIGN_LEFT;
    int firstLine = 0; // from the left indent; negative: hanging
    int left = 0;
    int right = 0;
    int before = 0;
    int after = 0;
    LLELineSpacing lineSpacing;
    _LS_BULLETS bullets;
    LLEDropCap dropCap;
    std::vector<LLETab> tabs; // by position

    void CopyEx(const LLEParaFormat& source, DWORD except = 0);
    DWORD Differences(const LLEParaFormat& other) const;
    bool IsValid() const;
    BOOL IsDropCapChanged(const LLEParaFormat& other) const { return dropCap != other.dropCap; }
    bool operator==(const LLEParaFormat&) const = default;
};

// ---- styles ----

struct LLECharStyle {
    int id = 0;
    CString name;
    LLECharFormat format;
    LLEFontAttr font;
    bool operator==(const LLECharStyle&) const = default;
};

struct LLEParaStyle {
    int id = 0;
    CString name;
    LLEParaFormat format;
    LLECharStyle character;
    bool operator==(const LLEParaStyle&) const = default;
};

namespace store {

// The styles of a document; immutable like its texts. Text holds its formats itself and only remembers the id
// of its style, so it can be drawn without the sheet. Style 0 of each kind always exists.
struct StyleSheet {
    std::vector<LLECharStyle> characters;
    std::vector<LLEParaStyle> paragraphs;

    const LLECharStyle* character(int id) const;
    const LLEParaStyle* paragraph(int id) const;
    static std::shared_ptr<const StyleSheet> standard(); // of a new document
    bool operator==(const StyleSheet&) const = default;
};

} // namespace store

// ---- borders and shading ----

// 1 none, 2 solid, 3 to 13 dots of 5, 10, 20, 25, 30, 40, 50, 60, 70, 80 and 90 per cent, 14 horizontal, 15
// vertical, 16 falling, 17 rising lines, 18 grid, 19 trellis, 20 thick horizontal, 21 thick vertical lines.
struct _LS_PATTERN {
    int number;
    COLORREF colour;
    bool operator==(const _LS_PATTERN&) const = default;
};
inline constexpr int LLE_PATTERN_NONE = 1, LLE_PATTERN_SOLID = 2, LLE_PATTERN_COUNT = 21;

enum { LLE_LINE_NONE = 2, LLE_LINE_SINGLE, LLE_LINE_DOUBLE, LLE_LINE_DASHED, LLE_LINE_DOTTED };

struct LLELineDesc {
    int style = LLE_LINE_NONE;
    int width = 0;
    COLORREF colour = 0;
    bool operator==(const LLELineDesc&) const = default;
};

enum {
    LLE_SCOPE_NONE,
    LLE_SCOPE_LINE, // a rule line or form line: one line
    LLE_SCOPE_FRAME,
    LLE_SCOPE_CELL,
    LLE_SCOPE_COLUMN, // the four sides, then the inner horizontal line
    LLE_SCOPE_ROW,    // the four sides, then the inner vertical line
    LLE_SCOPE_BLOCK,  // the four sides, inner horizontal, inner vertical
    LLE_SCOPE_TABLE   // as a block
};
enum { LLE_SIDE_LEFT, LLE_SIDE_TOP, LLE_SIDE_RIGHT, LLE_SIDE_BOTTOM, LLE_SIDE_COUNT };
inline constexpr BYTE LLE_BORDER_LINES = 1, LLE_BORDER_FILL = 2, LLE_BORDER_CORNERS = 4,
                      LLE_BORDER_SHADOW = 8, LLE_BORDER_PATTERN = 16, LLE_BORDER_ALL = 31;
enum {
    LLE_CORNER_TOPLEFT = 1,
    LLE_CORNER_TOPRIGHT = 2,
    LLE_CORNER_BOTTOMLEFT = 4,
    LLE_CORNER_BOTTOMRIGHT = 8
};

struct LLEBorderAttr {
    int scope = LLE_SCOPE_NONE;
    BYTE changed = 0; // LLE_BORDER_ bits: what a command is to take over; 0 in a page
    std::vector<LLELineDesc> lines;
    COLORREF fill = LLE_COLOUR_NONE;
    int roundedCorners = 0; // LLE_CORNER_ bits
    int radius = 0;
    int shadowCorner = 0; // 0 or one LLE_CORNER_
    int shadowDistance = 0;
    _LS_PATTERN pattern{LLE_PATTERN_NONE, LLE_COLOUR_AUTO};

    // No line where the record has none.
    LLELineDesc Line(int index) const {
        return size_t(index) < lines.size() ? lines[size_t(index)] : LLELineDesc();
    }
    bool IsValid() const;
    bool operator==(const LLEBorderAttr&) const = default;
};

// ---- pages and forms ----

struct LLEPageAttr {
    int width = 11906, height = 16838;
    int left = 1440, top = 1440, right = 1440, bottom = 1440; // margins
    bool operator==(const LLEPageAttr&) const = default;
};

struct LLEFormData {
    CString text; // name of the field, or of the group of a check box or circle text
    bool operator==(const LLEFormData&) const = default;
};

// Of a comb element or a line of a fill-text field.
struct LLEInputLineAttr {
    int value = 0; // not 0: the text is printed in it
    CString text;
    bool operator==(const LLEInputLineAttr&) const = default;
};
