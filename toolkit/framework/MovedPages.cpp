#include "toolkit/framework/MovedPages.h"

#include "toolkit/framework/DocumentModel.h"

#include <unordered_map>

namespace HM {

void MovedPages::add(const store::PageRef& copy, const store::PageRef& original,
                     const std::shared_ptr<DocumentModel>& source) {
    all.push_back({copy, original, source, PageWork(*original)});
}

bool MovedPages::Move::isIn(const store::Document& here) const {
    const store::PageRef page = copy.lock();
    return page && page->document == &here;
}

// The document may have been closed since.
bool MovedPages::Move::canBeUndone() const {
    const auto document = source.lock();
    const store::PageRef page = original.lock();
    return document && page && document->canTakeBack(page);
}

// It would take the original away.
bool MovedPages::Move::canBeRedone() const {
    const store::PageRef page = original.lock();
    return !page || !page->document || work.isStillThatOf(*page);
}

// The answer for a page that was moved here; any other may come and go.
std::function<bool(const store::PageRef&)> MovedPages::ifMoved(bool (Move::*allows)() const) const {
    std::unordered_map<store::PageRef, const Move*> moves;
    for (const Move& move : all)
        if (const store::PageRef page = move.copy.lock())
            moves[page] = &move;
    return [=](const store::PageRef& page) {
        const auto move = moves.find(page);
        return move == moves.end() || (move->second->*allows)();
    };
}

PageHistory::Limits MovedPages::undoLimits() const {
    return {.mayGo = ifMoved(&Move::canBeUndone), .mayCome = [](const auto&) { return true; }};
}

PageHistory::Limits MovedPages::redoLimits() const {
    return {.mayGo = [](const auto&) { return true; }, .mayCome = ifMoved(&Move::canBeRedone)};
}

MovedPages::Originals MovedPages::changedBy(const std::function<void()>& change, const store::Document& here,
                                            bool comes) const {
    std::vector<Move> concerned = all;
    std::erase_if(concerned, [&](const Move& move) { return move.isIn(here) == comes; });
    change();
    Originals originals;
    for (const Move& move : concerned) {
        const auto source = move.source.lock();
        const store::PageRef original = move.original.lock();
        if (source && original && move.isIn(here) == comes)
            originals[source].push_back(original);
    }
    return originals;
}

} // namespace HM
