/*
 * Holds the undo lists of pages that were left and hands each back once. keep stores beside a list
 * the text, picture and styles its steps ended in; take compares them with the page as it is now
 * and drops steps that no longer fit.
 */
#include "toolkit/engine/editing/KeptUndoLists.h"

#include <algorithm>

namespace engine {

namespace {

std::shared_ptr<const store::StyleSheet> stylesOf(const store::PageRef& page) {
    return page->document ? page->document->styles : nullptr;
}

} // namespace

void KeptUndoLists::keep(const store::PageRef& page, store::TextRef text,
                         const std::shared_ptr<store::Picture>& picture, UndoList list) {
    std::erase_if(pages, [](const Kept& kept) { return kept.page.expired(); });
    if (!page || list.isEmpty())
        return;
    list.letGoOfPictures();
    pages.push_back({page, std::move(text), picture, stylesOf(page), std::move(list)});

    size_t count = 0;
    for (const Kept& kept : pages)
        count += kept.list.stepCount();
    // Whole lists go, oldest first, until the total fits; a single list above the limit goes too.
    for (; count > mostSteps; pages.pop_front())
        count -= pages.front().list.stepCount();
}

UndoList KeptUndoLists::take(const store::PageRef& page) {
    const auto found = std::ranges::find(pages, page, [](const Kept& kept) { return kept.page.lock(); });
    if (found == pages.end())
        return UndoList();
    Kept kept = std::move(*found);
    // Removed before the checks, so a list that fails them is not offered again.
    pages.erase(found);
    if (!page->holdsText(kept.text))
        return UndoList();
    if (kept.picture.lock() != page->picture)
        kept.list.forgetUpTo(&Step::changesPicture);
    if (kept.styles != stylesOf(page)) // they belong to all pages, and another one has changed them
        kept.list.forgetUpTo(&Step::changesStyles);
    return std::move(kept.list);
}

} // namespace engine
