// Making and changing single nodes that are not, or not yet, part of a shared tree.
#pragma once

#include "toolkit/store/PageText.h"

namespace engine {

inline constexpr int farthest = 200 * 1440; // no edge of a shape lies further from the page's corner

template <class Change>
store::NodeRef changed(const store::TextNode& node, Change change) {
    auto copy = std::make_shared<store::TextNode>(node);
    change(*copy);
    return copy;
}

store::ParagraphRef emptyParagraph(int letterFormat = 0);
// The numbers of the letter formats with which it begins and ends.
int firstFormat(const store::Paragraph& paragraph);
int lastFormat(const store::Paragraph& paragraph);
// Text boxes and text fields get an empty paragraph.
std::shared_ptr<store::TextNode> newNode(_LS_OBJID id, store::LayoutKind kind, const LLEShape& shape,
                                         store::FormKind field = store::FormKind::NoField);
bool holdsText(const store::TextNode& node);
bool isLine(const store::TextNode& node);               // a rule line or form line
bool isGroup(const store::TextNode& node);              // a frame, multi-column area or group
bool isElementWithoutText(const store::TextNode& node); // a picture, unrecognised or not, or rule line
bool isSame(const store::TextNode& one, const store::TextNode& other);

void setShape(store::TextNode& node, const LLEShape& shape); // remembers where it lay on the picture
void reshape(store::TextNode& node, const LLEShape& shape);  // and moves and stretches its children with it
void moveBy(store::TextNode& node, int dx, int dy);
RECT boundOf(const std::vector<store::NodeRef>& nodes);
RECT withinMargins(const store::PageText& page);
// The box of a heading or caption fits its scanned line closely, which says nothing about the column's width.
bool fitsItsLines(const store::TextNode& box);
// Its bounds, widened as far as nothing stands beside it, on the side to which its text grows. At the right
// margin that is the left one, unless the box is a column or others begin at the same place.
RECT roomToGrow(const store::TextNode& box, const std::vector<store::NodeRef>& siblings,
                const RECT& withinMargins);

inline constexpr LLELineDesc thinLine{LLE_LINE_SINGLE, 10, RGB(0, 0, 0)};
LLEBorderAttr frameOf(const LLELineDesc& line, int scope = LLE_SCOPE_FRAME);

} // namespace engine
