/*
 * Remembers which page here stands for which page of another document, and tells whether an undo
 * or redo may carry it across and which foreign pages must follow. Moves in force are in `all`,
 * and shift passes them to `forgotten` and back. The records hold weak pointers, so they keep no
 * page or document alive and every lock has to be checked.
 */
#include "toolkit/framework/MovedPages.h"

#include "toolkit/framework/DocumentModel.h"

#include <unordered_map>

namespace HM {

void MovedPages::add(const store::PageRef& here, const store::PageRef& there,
                     const std::shared_ptr<DocumentModel>& other) {
    all.push_back({here, there, other, PageWork(*there)});
}

void MovedPages::forgetReturned(const store::PageList& pages) { shift(pages, false, all, forgotten); }

void MovedPages::remember(const store::PageList& pages) { shift(pages, true, forgotten, all); }

// The moves of these pages to documents in which they are, or no longer are.
void MovedPages::shift(const store::PageList& pages, bool areThere, std::vector<Move>& from,
                       std::vector<Move>& to) {
    // The predicate also copies the move, which relies on erase_if asking once for each element.
    std::erase_if(from, [&](const Move& move) {
        const store::PageRef page = move.there.lock();
        // A page that no longer exists counts as not being there.
        const bool goes =
            (page && page->document) == areThere && std::ranges::count(pages, move.here.lock()) > 0;
        if (goes)
            to.push_back(move);
        return goes;
    });
}

// The document may have been closed since.
bool MovedPages::Move::canReturn() const {
    const auto document = other.lock();
    const store::PageRef page = there.lock();
    return document && page && document->canTakeBack(page);
}

// It takes the original away. Until that one's document is gone, it may be back in a third one.
bool MovedPages::Move::canComeAgain() const {
    const store::PageRef page = there.lock();
    // With the other document gone there is nothing to take away. Otherwise its page must be in a
    // document and unchanged, or later work would be lost.
    return other.expired() || (page && page->document && work.isStillThatOf(*page));
}

bool MovedPages::Move::canGoAgain() const {
    const auto document = other.lock();
    const store::PageRef page = there.lock();
    return document && page && (page->document || document->canTakeAgain(page));
}

// The answer for a page that was moved; any other may come and go.
std::function<bool(const store::PageRef&)> MovedPages::ifMoved(bool (Move::*allows)() const) const {
    // The returned function points into `all`, so it mustn't be used after moves were added,
    // shifted or cleared. Of several moves of a page, the last counts.
    std::unordered_map<store::PageRef, const Move*> moves;
    for (const Move& move : all)
        if (const store::PageRef page = move.here.lock())
            moves[page] = &move;
    return [=](const store::PageRef& page) {
        const auto move = moves.find(page);
        return move == moves.end() || (move->second->*allows)();
    };
}

MovedPages::Others MovedPages::othersOf(const store::PageList& pages, bool onlyUntouched) const {
    Others others;
    for (const Move& move : all) {
        const auto document = move.other.lock();
        const store::PageRef page = move.there.lock();
        if (document && page && std::ranges::count(pages, move.here.lock()) > 0 &&
            (!onlyUntouched || move.work.isStillThatOf(*page)))
            others[document].push_back(page);
    }
    return others;
}

// Collects the pages on the side they would leave, runs the change, and drops those that haven't
// crossed.
MovedPages::Others MovedPages::changedBy(const std::function<void()>& change, const store::Document& here,
                                         bool comes) const {
    store::PageList changed;
    for (const Move& move : all)
        if (const store::PageRef page = move.here.lock(); page && (page->document == &here) != comes)
            changed.push_back(page);
    change();
    std::erase_if(changed, [&](const auto& page) { return (page->document == &here) != comes; });
    return othersOf(changed, comes);
}

} // namespace HM
