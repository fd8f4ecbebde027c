/*
 * Builds an outline of the page body: pictures, tables and text boxes stand side by side under the
 * root, and each box holds its paragraphs with the beginning of their text. The tree is made anew
 * from the session's page at each call. Nothing here tracks later changes, so a caller has to ask
 * again after an edit.
 */
#include "toolkit/engine/LLEDocument.h"
#include "toolkit/engine/LLENodes.h"
#include "toolkit/engine/editing/Session.h"

using namespace engine;
using store::LayoutKind;

LLEOutlineManager::LLEOutlineManager(LLEDocument* document) : session(document->session()) {}

// The body's elements in reading order, without their groups. A paragraph has the id of its box.
LLEOutlineNode* LLEOutlineManager::GetOutlineTree() {
    constexpr int longestText = 200;
    const PageTree& page = session.tree();
    LLEOutlineNode* root = tree.reset();
    std::map<int, int> counts;
    const auto add = [&](LLEOutlineNode* parent, const NodePlace& place, int kind) {
        LLEOutlineNode* node = tree.add(parent, place.node->id, kind);
        // Each kind is counted on its own through the whole page: a picture between two boxes is
        // Picture 1, and the boxes are Element 1 and 2.
        node->number = ++counts[kind];
        return node;
    };
    for (const NodePlace& place : page.nodes()) {
        if (place.part != LayoutKind::Body || !place.parent || place.parent->kind == LayoutKind::Table)
            continue;
        if (place.node->kind == LayoutKind::Picture)
            add(root, place, LLEOutlineNode::Picture);
        if (place.node->kind == LayoutKind::Table)
            add(root, place, LLEOutlineNode::Table);
        if (place.node->kind != LayoutKind::TextBox || place.node->paragraphs.empty())
            continue;
        LLEOutlineNode* element = add(root, place, LLEOutlineNode::Element);
        for (const ParagraphPlace& paragraph : page.paragraphsIn(page.rangeOf(*place.node))) {
            CString& text = add(element, place, LLEOutlineNode::Paragraph)->text;
            text = page.string({paragraph.start, std::min(paragraph.end(), paragraph.start + longestText)});
            // Soft hyphens go after the cut, so a clipped text can be shorter than 200 characters.
            text.Remove(LLE_SOFT_HYPHEN);
        }
    }
    return session.page() ? root : nullptr;
}
