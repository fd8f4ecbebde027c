// The recognised text of a page: an immutable tree that can be shared freely. To change a text, build a new
// tree from the old one and put it into the page. Lengths are twips of the page's picture.
//
//   page → body, header, footer → elements, possibly grouped → paragraphs → letters
//                                 table → cells → paragraphs
//                                 form → fields → comb elements, lines, or cells → text fields
#pragma once

#include "toolkit/store/LLEFormats.h"
#include "toolkit/store/LLEShape.h"
#include "toolkit/store/LLEText.h"

#include <array>
#include <memory>
#include <vector>

// Directions of text.
enum { LLE_DIRECTION_HORIZONTAL = 1, LLE_DIRECTION_DOWNWARDS = 5, LLE_DIRECTION_UPWARDS = 6 };
// Where the text of a cell stands.
enum { LLE_CELL_TOP, LLE_CELL_MIDDLE, LLE_CELL_BOTTOM };

namespace store {

inline constexpr SIZE cellPadding{80, 15}; // twips between the edges of a cell and its text

class Picture;

struct Paragraph {
    std::vector<LLELetter> letters; // without the paragraph's end
    LLEParaFormat format;
    int style = 0;       // id of the paragraph style
    int emptyFormat = 0; // number of the letter format that counts while there is no letter
    bool operator==(const Paragraph&) const = default;
};
using ParagraphRef = std::shared_ptr<const Paragraph>;

enum class LayoutKind {
    Body,
    Header,
    Footer,
    TextBox, // also the cells of a table
    Picture,
    Table,
    Columns,
    Frame,
    Group,
    RuleLine,
    Unrecognised,
    Form // a form and everything in it; FormKind says what
};

enum class FormKind {
    NoField,
    Form = 3,
    Text, // the field that holds paragraphs
    Line,
    Rectangle,
    Graphic,
    FillText, // children: FillTextLine
    Comb,     // children: CombElement
    CheckBox,
    CircleText,
    Table, // children: Cell, each with a Text
    Data,
    Cell,
    CombElement,
    FillTextLine
};

struct TextNode;
using NodeRef = std::shared_ptr<const TextNode>;

// Has children or paragraphs; the children of a table are its cells, row by row, and their shapes are its
// grid.
struct TextNode {
    _LS_OBJID id{0, 0}; // the second word is unique in the page; the engine numbers what is not
    LayoutKind kind = LayoutKind::TextBox;
    LLEShape shape; // of a form line: from end to end, without thickness
    LONG zone = 0;  // from which it was read; 0: as its parent
    struct Cell {
        int row = 0, column = 0, rows = 1, columns = 1;
        int alignment = LLE_CELL_TOP;
        bool operator==(const Cell&) const = default;
    } cell;
    std::vector<NodeRef> children;
    std::vector<ParagraphRef> paragraphs;

    int direction = LLE_DIRECTION_HORIZONTAL;
    // Four sides, or the one line of a rule or form line. Each cell has its own; the table has none.
    LLEBorderAttr border;
    LLEShape source;                 // where it lay on the page's picture, once it has been moved
    std::shared_ptr<Picture> pixels; // of a picture that came from elsewhere; else the page's picture shows

    FormKind field = FormKind::NoField;
    LLEFormData formData;
    LLEInputLineAttr inputLine;

    const LLEShape& placeOnPicture() const { return source.GetRectCount() ? source : shape; }
};

struct PageText {
    SIZE size{0, 0};
    NodeRef body; // null for an empty page
    NodeRef header, footer;
    RECT margins{0, 0, 0, 0};   // distances from the four edges
    std::vector<LONG> tabOrder; // second words of field ids; fields that are not named follow in tree order
    _LS_OBJID origin{0, 0};     // of a piece on the clipboard: the page on whose picture its places lie
    std::shared_ptr<const StyleSheet> styles; // of such a piece: those of its document
    int pose = 0;                             // of that picture, in which they were taken
    // On the page's picture: the ink of text that was marked for redaction and has been deleted since. It
    // still has to go.
    std::vector<RECT> markedInk;
    std::vector<RECT> unmarkedInk; // of letters that were deleted without that mark: it stays

    // In the order of text positions; any may be null.
    std::array<const NodeRef*, 3> parts() const { return {&body, &header, &footer}; }
    std::array<NodeRef*, 3> parts() { return {&body, &header, &footer}; }
};
using TextRef = std::shared_ptr<const PageText>;

} // namespace store
