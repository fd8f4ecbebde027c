#include "toolkit/engine/editing/KeptUndoLists.h"

#include "toolkit/engine/LLECommands.h"

#include <algorithm>

namespace engine {

namespace {

bool turnsPages(const Step& step) {
    return step.label == LLC_REPLACE || (step.label >= LLC_CHANGEWORD && step.label <= LLC_ADDWORD);
}

// Styles belong to all pages and may change while this one is closed. A redaction is meant to be final.
bool endsWithThePage(const Step& step) {
    return step.before.styles != step.after.styles || !step.otherPages.empty() ||
           step.before.picture != step.after.picture || step.label == LLC_REDACT;
}

} // namespace

void KeptUndoLists::keep(const store::PageRef& page, store::TextRef text, const UndoList& list) {
    const std::deque<Step>& steps = list.undoable();
    const auto lasting = std::find_if(steps.rbegin(), steps.rend(), endsWithThePage).base();
    const auto first = std::find_if(lasting, steps.end(), turnsPages);
    if (first == steps.end())
        return;
    std::deque<Step> keptSteps(first, steps.end());
    for (Step& step : keptSteps) // the picture must not outlive its page
        step.before.picture = step.after.picture = nullptr;
    pages.push_back({page, std::move(text), UndoList(std::move(keptSteps))});

    size_t count = 0;
    for (const Kept& kept : pages)
        count += kept.list.undoable().size();
    for (; count > mostSteps; pages.pop_front())
        count -= pages.front().list.undoable().size();
}

UndoList KeptUndoLists::take(const store::PageRef& page) {
    const auto found = std::ranges::find(pages, page, [](const Kept& kept) { return kept.page.lock(); });
    if (found == pages.end())
        return UndoList();
    Kept kept = std::move(*found);
    pages.erase(found);
    return kept.text == page->text ? std::move(kept.list) : UndoList();
}

} // namespace engine
