// A piece is text on its way into or out of a page: a PageText whose body holds nothing but text boxes,
// tables and pictures, one after the other, and rule lines on the way to another page of ours. Frames,
// columns and forms have given up their paragraphs, check boxes are signs before their labels, and pictures
// carry their own pixels. All writers of foreign formats write pieces.
#pragma once

#include "toolkit/engine/tree/PageTree.h"
#include "toolkit/engine/tree/Tables.h"

namespace engine {

class PieceBuilder {
public:
    void add(store::ParagraphRef paragraph); // joins the text box before it
    void add(store::NodeRef tableOrPicture);
    store::PageText finish();

private:
    void endTextBox();

    std::vector<store::NodeRef> blocks;
    std::vector<store::ParagraphRef> paragraphs;
};

// `picture` is the page's. Without it, pictures that have no pixels of their own are left out.
// A range within one cell gives text; one that reaches further gives the rows that it touches.
store::PageText pieceOfRange(const PageTree& tree, LLERange range, const store::Picture* picture);
// The same with just these pictures, and with these rule lines.
store::PageText pieceOfRange(const PageTree& tree, LLERange range, const store::Picture* picture,
                             const std::vector<const NodePlace*>& elements);
store::PageText pieceOfCells(const store::TextNode& table, const CellBlock& cells);
// A part of a page, or a single picture.
store::PageText pieceOfNode(const store::NodeRef& node, const store::Picture* picture);

// The number or bullet before a paragraph; empty outside a list.
std::u16string listLabelOf(const ParagraphPlace& place);

} // namespace engine
