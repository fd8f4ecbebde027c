// What the selection, or one place of the open page, looks like.
#pragma once

#include "toolkit/engine/editing/Session.h"

namespace engine {

LLEContext contextOf(Session& session);
// As callers know it: an item that counts on has no start number.
LLEParaFormat reportedFormat(const ParagraphPlace& place);

// Format, link and marks that text gets when it is typed in place of the range.
LLELetter modelLetter(const PageTree& tree, LLERange range);
// The rectangle within which the rulers measure a box, table or picture, in twips of the page.
LLEContext::Frame frameAround(Session& session, const store::TextNode& node);
LLETableAttr tableAttrOf(Session& session, const store::TextNode& table); // without a current cell
const LLETextAttr* textAttrAt(const Session& session, int position);
LLECrossRefAttr linkOf(const PageTree& tree, LLERange run);

} // namespace engine
