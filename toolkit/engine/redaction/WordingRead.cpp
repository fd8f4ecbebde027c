// Telling whether a text is still what its whole picture says, whatever was done to one of the two.
#include "toolkit/engine/LLERedaction.h"
#include "toolkit/engine/tree/PageTree.h"

#include <algorithm>
#include <functional>

using namespace store;

// Also without a picture that was there, nobody expects the words on it any more.
static size_t wordingOf(const PageText& text) {
    const engine::PageTree tree(text);
    const auto isPicture = [](const engine::NodePlace& place) {
        return place.node->kind == LayoutKind::Picture;
    };
    const auto pictures = size_t(std::ranges::count_if(tree.nodes(), isPicture));
    return std::hash<std::u16string>()(tree.string({0, tree.length()}) + std::u16string(pictures, u'\n'));
}

static Page::Reading readingOf(const Page& page, const PageText& text) {
    return {wordingOf(text), page.picture->scan()};
}

bool LLEIsAsRead(const Page& page, const PageText& text) {
    return page.picture && page.wholeRead == readingOf(page, text);
}

void LLERememberAsRead(Page& page, const PageText& read) { page.wholeRead = readingOf(page, read); }
