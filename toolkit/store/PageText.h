// The recognised text of a page: an immutable tree that everybody may hold. Whoever changes a text makes a
// new tree from the old one and puts it into the page. Lengths are twips of the page's picture.
#pragma once

#include "toolkit/store/LLEShape.h"
#include "toolkit/store/LLEText.h"

#include <memory>
#include <vector>

namespace store {

struct Paragraph {
    std::vector<LLELetter> letters;
};

enum class LayoutKind {
    Body,
    Header,
    Footer,
    TextBox,
    Picture,
    Table,
    Columns,
    Frame,
    Group,
    RuleLine,
    Unrecognised
};

// Has children or paragraphs; the children of a table are its cells, row by row.
struct TextNode {
    _LS_OBJID id{0, 0};
    LayoutKind kind = LayoutKind::TextBox;
    LLEShape shape;
    LONG zone = 0; // from which it was read
    struct Cell {
        int row = 0, column = 0, rows = 1, columns = 1;
    } cell;
    std::vector<std::shared_ptr<const TextNode>> children;
    std::vector<std::shared_ptr<const Paragraph>> paragraphs;
};

struct PageText {
    SIZE size{0, 0};
    std::shared_ptr<const TextNode> body; // null for an empty page
};

} // namespace store
