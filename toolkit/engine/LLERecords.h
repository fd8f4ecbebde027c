// The values that the text engine and its callers exchange. Letters and formats, which are also stored, are
// in toolkit/store. Lengths are twips.
#pragma once

#include "platform/mfc/Object.h"
#include "toolkit/store/PageText.h"

#include <optional>
#include <vector>

class LLEString : public CString {
public:
    using CString::CString;
    using CString::operator=;
    LLEString() = default;
    LLEString(const CString& text) : CString(text) {}
    LLEString(const char* ansi, int length);

    CStringA GetAnsiString(int count = -1) const;
    std::vector<WCHAR> GetInternalString() const; // the kernel's codes, ended by 0
};

class LLELetterArray : public CArray<LLELetter> {
public:
    LLELetterArray() = default;
    LLELetterArray(const LLELetterArray& other) : CArray() { Copy(other); }
    LLELetterArray& operator=(const LLELetterArray& other) {
        Copy(other);
        return *this;
    }
};

// ---- places and things on a page ----

// Kinds of LLEObject, and what `index`, `side` and `node` mean for each. `node` is the second word of an id.
enum {
    LLE_OBJECT_NONE = 0,
    LLE_OBJECT_LETTER = 0x2,           // letter, LLE_BEFORE or LLE_AFTER
    LLE_OBJECT_PASTLINEEND = 0x4,      // only from DetermineTypes
    LLE_OBJECT_PICTURE = 0x8,          // 0, 0, picture
    LLE_OBJECT_CELL = 0x10,            // row, column, table
    LLE_OBJECT_FIELD = 0x20,           // 0, 0, form field or rule line
    LLE_OBJECT_CELLEDGE = 0x40,        // as a cell; selects that cell,
    LLE_OBJECT_COLUMNEDGE = 0x80,      // its column,
    LLE_OBJECT_ROWEDGE = 0x100,        // its row
    LLE_OBJECT_COLUMNBORDER = 0x200,   // 0, border, table
    LLE_OBJECT_ROWBORDER = 0x400,      // border, 0, table
    LLE_OBJECT_LINK = 0x800000,        // first letter
    LLE_OBJECT_SUSPECTWORD = 0x1000000 // first letter
};
inline constexpr int LLE_OBJECTS_EDGES = LLE_OBJECT_CELLEDGE | LLE_OBJECT_COLUMNEDGE | LLE_OBJECT_ROWEDGE;
inline constexpr int LLE_OBJECTS_BORDERS = LLE_OBJECT_COLUMNBORDER | LLE_OBJECT_ROWBORDER;
inline constexpr int LLE_OBJECTS_CARET = 0x11EA;    // what a click selects
inline constexpr int LLE_OBJECTS_CURSOR = 0x80102A; // what decides the mouse cursor
inline constexpr int LLE_OBJECTS_NOSCROLL = LLE_OBJECTS_EDGES | LLE_OBJECT_PASTLINEEND;
enum { LLE_BEFORE, LLE_AFTER };

struct LLEObject {
    int kind = LLE_OBJECT_NONE;
    int index = 0;
    int side = 0;
    int node = 0;
    int extra = 0;
    bool operator==(const LLEObject&) const = default;
};

// What lies under a point, outermost first. The pointers it returns live as long as the list.
class LLEObjectList {
public:
    void Add(const LLEObject& object) { objects.push_back(object); }
    void SetPastLineEnd() { pastLineEnd = true; }

    int DetermineTypes() const; // union of the kinds
    // The next object of one of these kinds, from the head or from the tail; null when there is no more.
    const LLEObject* GetNextObject(int mask);
    const LLEObject* GetPrevObject(int mask);

private:
    std::vector<LLEObject> objects;
    size_t takenFromHead = 0, takenFromTail = 0;
    bool pastLineEnd = false;
};

// ---- the selection ----

enum {
    LLE_SELECTION_NONE = 0,
    LLE_SELECTION_TEXT = 0x1,
    LLE_SELECTION_CARET = 0x2,
    LLE_SELECTION_CELLS = 0x4,
    LLE_SELECTION_PICTURE = 0x8,
    LLE_SELECTION_FIELD = 0x20,      // or rule line
    LLE_SELECTION_REDACTED = 0x2000, // only from GetTypeEx: nothing may leave the page
    LLE_SELECTION_ROWS = 0x8000      // with CELLS: whole rows
};

struct LLETextAttr {
    int image = LLE_DIRECTION_HORIZONTAL; // direction of the letters on the page's picture
    int shown = LLE_DIRECTION_HORIZONTAL; // as they are drawn now
};

struct LLETableAttr {
    int row = -1, column = -1; // of the cursor
    int left = 0, top = 0;     // distances from the edges of the frame
    std::vector<int> rowHeights, columnWidths;
    bool operator==(const LLETableAttr&) const = default;
};

enum { LLE_CONTEXT_NONE, LLE_CONTEXT_TEXT, LLE_CONTEXT_CELLS, LLE_CONTEXT_OBJECT };
enum { LLE_FRAME_COLUMN = 0x1, LLE_FRAME_TEXTBOX = 0x10, LLE_FRAME_FIELD = 0x20 };

// All that is known about the selection. A value that differs within it has its mask bit clear; a mixed font
// has no name; a mixed style is absent.
struct LLEContext {
    struct Frame {
        RECT rect; // on the page
        int kind;
    };
    struct Cell {
        int row, column, alignment;
    };
    struct Caret {
        int line, column; // from 0
    };

    int kind = LLE_CONTEXT_NONE;
    std::optional<Frame> frame;
    std::optional<LLETableAttr> table;
    std::optional<Cell> cell;
    std::optional<LLETextAttr> textAttr;
    std::optional<LLEFontAttr> font;
    std::optional<LLECharFormat> charFormat;
    std::optional<LLEParaFormat> paraFormat;
    std::optional<LLECharStyle> charStyle;
    std::optional<LLEParaStyle> paraStyle;
    std::optional<LLEBorderAttr> border;
    std::optional<LLECrossRefAttr> link;
    std::optional<Caret> caret;
};

// ---- searching ----

inline constexpr DWORD LLE_FIND = 0x1, LLE_FIND_STEP = 0x2, LLE_FIND_REPLACE = 0x4, LLE_FIND_REPLACEALL = 0x8,
                       LLE_FIND_OPERATIONS = 0xF, LLE_FIND_MATCHCASE = 0x10, LLE_FIND_WHOLEWORD = 0x20,
                       LLE_FIND_SIMILAR = 0x40, LLE_FIND_UP = 0x80, LLE_FIND_DOWN = 0x100;
// Also what only a reader recognises as that text, such as a word that is divided at the end of a column.
inline constexpr DWORD LLE_FIND_TOMARK = 0x200;
// Besides that one, to redact or to mark for it: rather too much than too little. Accents, apostrophes and
// hyphens may be missing, and in what has a figure and five signs or more, any blanks.
inline constexpr DWORD LLE_FIND_TOREDACT = 0x400;

struct LLEFindReplace {
    DWORD flags = 0;
    LLEString findText, replaceText;
    _LS_OBJID pageId{0, 0}; // none: the page is found by its index
    int pageIndex = -1;
    int start = -1, end = -1; // the last match; -1: none yet on this page
    int replacements = 0;
};

// ---- settings ----

inline constexpr DWORD LLE_PROPERTY_WORDWRAP = 0x1, LLE_PROPERTY_READONLY = 0x2,
                       LLE_PROPERTY_NONPRINTING = 0x4, LLE_PROPERTY_MARKERS = 0x8,
                       LLE_PROPERTY_ONEFLOW = 0x10, LLE_PROPERTY_PLAIN = 0x20,
                       LLE_PROPERTY_HEADERFOOTER = 0x800, LLE_PROPERTY_NONDICTIONARY = 0x1000,
                       LLE_PROPERTY_HIGHLIGHTFIELDS = 0x2000;

// Without ONEFLOW the page is shown faithfully; PLAIN counts only with it. Other bits are only stored.
struct LLEProperties {
    DWORD flags = LLE_PROPERTY_WORDWRAP | LLE_PROPERTY_ONEFLOW;
};

enum LLE_ERROR {
    LLE_ERROR_DOCUMENT,
    LLE_ERROR_PAGE,
    LLE_ERROR_DAMAGED,
    LLE_ERROR_MEMORY,
    LLE_ERROR_COMMAND,
    LLE_ERROR_STORING,
    LLE_ERROR_COUNT
};

struct LLEGlobals {
    COLORREF textColour = LLE_COLOUR_AUTO, background = LLE_COLOUR_NONE;
    LLEString picturePlaceholder, unrecognisedPlaceholder;
    LLEString errorTexts[LLE_ERROR_COUNT]; // empty: the engine's own
    LLEFontAttr forcedFont;                // of the plain format
    LLECharFormat forcedFormat;
    LLEPageAttr defaultPage; // of a page without text or picture
    COLORREF suspectCharColour = RGB(255, 255, 0), rejectedCharColour = RGB(255, 0, 0),
             learntCharColour = RGB(0, 0, 255), missingCharColour = RGB(255, 0, 255),
             suspectWordColour = RGB(0, 160, 0), nonDictionaryWordColour = RGB(255, 0, 0);
    WCHAR combCharacter = u'-';
};

// Called by long commands; returning 0 stops them without a change.
struct LLEProgress {
    int (*callback)(int percent, void* context) = nullptr;
    void* context = nullptr;
    int value = 0;
};

enum LLE_CLIPBOARDFORMAT : int {
    LLE_PAGESTREAM = 1,
    LLE_ANSI = 2,
    LLE_UTF16 = 4,
    LLE_RTF = 8,
    LLE_CSV = 16,
    LLE_DIB = 32
};
enum { LLE_DATA_FOR_COPY, LLE_DATA_FOR_DRAG };

// Thrown by pointer; whoever catches it deletes it.
class LLEException {
public:
    explicit LLEException(LLE_ERROR code, const CString& text = {}); // without a text: the engine's own
    explicit LLEException(CException* cause);                        // which stays the caller's
    virtual ~LLEException() = default;

    LLE_ERROR GetCode() const { return code; }
    LLEString GetErrorString() const { return text; }

private:
    LLE_ERROR code;
    LLEString text;
};
