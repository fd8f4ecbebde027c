#include "toolkit/framework/PageHistory.h"

#include "platform/user/Message.h"

#include <algorithm>
#include <unordered_set>

namespace HM {
namespace {

constexpr size_t mostSteps = 100;

// An event handler may have changed the pages during an earlier undo, which is not recorded. The pages are
// then not where the history expects them, and are looked for.
void replace(store::PageList& order, int index, const store::PageList& gone, const store::PageList& come) {
    const auto place = [&] { return order.begin() + std::min<ptrdiff_t>(index, std::ssize(order)); };
    if (std::mismatch(gone.begin(), gone.end(), place(), order.end()).first == gone.end()) {
        order.erase(place(), place() + std::ssize(gone));
    } else {
        const std::unordered_set unwanted(gone.begin(), gone.end());
        std::erase_if(order, [&](const store::PageRef& page) { return unwanted.contains(page); });
    }
    order.insert(place(), come.begin(), come.end());
}

store::PageList withoutRepeats(store::PageList order) {
    std::unordered_set<const store::Page*> seen;
    std::erase_if(order, [&](const store::PageRef& page) { return !seen.insert(page.get()).second; });
    return order;
}

} // namespace

void PageHistory::added(const store::PageRef& page, int index) { record(Kind::Added, {index, {}, {page}}); }

void PageHistory::removed(const store::PageRef& page, int index) {
    record(Kind::Removed, {index, {page}, {}});
}

void PageHistory::moved(const store::PageRef& page, int from, int to) {
    const Operation operation(*this);
    record(Kind::Moved, {from, {page}, {}});
    record(Kind::Moved, {to, {}, {page}});
}

void PageHistory::reordered(store::PageList before, store::PageList after) {
    record(Kind::Moved, {0, std::move(before), std::move(after)});
}

void PageHistory::record(Kind kind, Change change) {
    ++changes;
    if (replaying)
        return;
    const DWORD time = DWORD(GetMessageTime());
    const auto hasSameCause = [&](const Step& last) {
        return time != 0 && last.messageTime == time && last.kind == kind;
    };
    if (!canUndo() || !(stepIsOpen || amending || hasSameCause(undoSteps.back())))
        undoSteps.push_back({kind, time, {}});
    undoSteps.back().changes.push_back(std::move(change));
    stepIsOpen = depth > 0;
    redoSteps.clear();
    if (undoSteps.size() > mostSteps)
        undoSteps.pop_front();
}

void PageHistory::clear() {
    undoSteps.clear();
    redoSteps.clear();
}

store::PageList PageHistory::undo(store::PageList order) {
    const Step& step = redoSteps.emplace_back(std::move(undoSteps.back()));
    undoSteps.pop_back();
    stepIsOpen = false;
    for (auto change = step.changes.rbegin(); change != step.changes.rend(); ++change)
        replace(order, change->index, change->after, change->before);
    return withoutRepeats(std::move(order));
}

store::PageList PageHistory::redo(store::PageList order) {
    const Step& step = undoSteps.emplace_back(std::move(redoSteps.back()));
    redoSteps.pop_back();
    stepIsOpen = false;
    for (const Change& change : step.changes)
        replace(order, change.index, change.before, change.after);
    return withoutRepeats(std::move(order));
}

store::PageList PageHistory::forgetRemovals(const store::PageList& pages) {
    store::PageList known;
    for (auto* steps : {&undoSteps, &redoSteps}) {
        for (auto step = steps->rbegin(); step != steps->rend(); ++step) {
            std::unordered_set wanted(pages.begin(), pages.end()); // that no later change concerns
            std::vector<Change> others;
            for (auto change = step->changes.rbegin(); change != step->changes.rend(); ++change) {
                const bool removes = change->after.empty() && wanted.contains(change->before.front());
                for (const auto* concerned : {&change->before, &change->after})
                    for (const store::PageRef& page : *concerned)
                        wanted.erase(page);
                if (!removes)
                    others.push_back(std::move(*change));
                else if (!std::ranges::count(known, change->before.front()))
                    known.push_back(change->before.front());
            }
            step->changes.assign(std::move_iterator(others.rbegin()), std::move_iterator(others.rend()));
        }
        std::erase_if(*steps, [](const Step& step) { return step.changes.empty(); });
    }
    stepIsOpen = false;
    return known;
}

} // namespace HM
