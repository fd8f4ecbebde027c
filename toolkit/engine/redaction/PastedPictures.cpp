/*
 * Finds the nodes of a page that show the scan or have pixels of their own, and exchanges such
 * pixels.
 */
#include "toolkit/engine/LLERedaction.h"
#include "toolkit/engine/tree/PageEditor.h"

using namespace store;
using namespace engine;

bool LLEShowsScan(const PageText& text) {
    return std::ranges::any_of(PageTree(text).nodes(), [](const NodePlace& place) {
        const TextNode& node = *place.node;
        return (node.kind == LayoutKind::Picture || node.kind == LayoutKind::Unrecognised) && !node.pixels;
    });
}

// A picture that several nodes share is listed once for each of them.
std::vector<std::shared_ptr<Picture>> LLEPastedPictures(const PageText& text) {
    std::vector<std::shared_ptr<Picture>> pictures;
    const PageTree tree(text);
    for (const NodePlace& place : tree.nodes())
        if (place.node->pixels)
            pictures.push_back(place.node->pixels);
    return pictures;
}

// Nodes are compared by pointer, so all that share `former` get `next`. `former` must not be null,
// or nodes without pixels would match.
TextRef LLEWithPicture(const TextRef& text, const std::shared_ptr<Picture>& former,
                       const std::shared_ptr<Picture>& next) {
    NodeIds ids;
    const PageTree before(text);
    PageEditor editor(before, ids);
    for (const NodePlace& place : before.nodes())
        if (place.node->pixels == former)
            editor.changeNode(place.node->id, [&](TextNode& node) { node.pixels = next; });
    return editor.tree().root();
}
