/*
 * Records changes to a document's list of pages as steps, and works out the order that an undo or
 * redo leads to. Each change passes through record to stepFor, which extends the last step or
 * starts one and empties the redo list. nextUndo and nextRedo only compute; their result goes to
 * markUndone or markRedone before the steps change again, as it holds an index into them. The
 * remaining methods rewrite the past so that the positions in all other changes still fit.
 */
#include "toolkit/framework/PageHistory.h"

#include "platform/user/Message.h"

#include <algorithm>
#include <unordered_map>
#include <unordered_set>

namespace HM {
namespace {

constexpr size_t mostSteps = 100;

// An event handler may have changed the pages during an earlier undo, which is not recorded. The pages are
// then not where the history expects them, and are looked for.
void replace(store::PageList& order, int index, const store::PageList& gone, const store::PageList& come) {
    // Computed anew for each use, since erasing invalidates iterators and shortens the list. An
    // index beyond the end means the end.
    const auto place = [&] { return order.begin() + std::min<ptrdiff_t>(index, std::ssize(order)); };
    // The usual case, where `gone` stands at `index` as one run. In A B C D, replacing C at 2 by X
    // gives A B X D. An empty `gone` matches as well and erases nothing.
    if (std::mismatch(gone.begin(), gone.end(), place(), order.end()).first == gone.end()) {
        order.erase(place(), place() + std::ssize(gone));
    } else {
        const std::unordered_set unwanted(gone.begin(), gone.end());
        std::erase_if(order, [&](const store::PageRef& page) { return unwanted.contains(page); });
    }
    order.insert(place(), come.begin(), come.end());
}

// The first occurrence stays. A page can come in twice when a change puts back one that is already
// in the order.
store::PageList withoutRepeats(store::PageList order) {
    std::unordered_set<const store::Page*> seen;
    std::erase_if(order, [&](const store::PageRef& page) { return !seen.insert(page.get()).second; });
    return order;
}

// Puts back what `order` lacks of the present pages, each before the page that follows it now.
store::PageList withAllOf(const store::PageList& present, const store::PageList& order) {
    // For the present pages A X B Y and the order B A, X is noted as missing before B and Y as
    // missing at the end, which gives X B A Y.
    const std::unordered_set there(order.begin(), order.end());
    std::unordered_map<store::PageRef, store::PageList> missingBefore; // null: at the end
    store::PageList missing;
    for (const store::PageRef& page : present)
        if (!there.contains(page))
            missing.push_back(page);
        else if (!missing.empty())
            missingBefore[page] = std::exchange(missing, {});
    store::PageList all;
    for (const store::PageRef& page : order) {
        if (const auto found = missingBefore.find(page); found != missingBefore.end())
            all.insert(all.end(), found->second.begin(), found->second.end());
        all.push_back(page);
    }
    all.insert(all.end(), missing.begin(), missing.end());
    return all;
}

} // namespace

PageWork::PageWork(const store::Page& page)
    : textChanges(page.textChanges), zonesRevision(page.zones->revision), picture(page.picture),
      note(page.note), redacted(*page.redacted) {}

// The picture is held weakly: one that is gone yields null and so differs from any picture that
// the page has now.
bool PageWork::isStillThatOf(const store::Page& page) const {
    return textChanges == page.textChanges && zonesRevision == page.zones->revision &&
           picture.lock() == page.picture && note == page.note && !isRedactedSince(page);
}

// An empty `before` means that the page comes, an empty `after` that it goes. Only these two kinds
// carry a PageWork, by which `next` tells them from moves.
void PageHistory::added(const store::PageRef& page, int index) {
    record(Kind::Added, {index, {}, {page}, PageWork(*page)});
}

void PageHistory::removed(const store::PageRef& page, int index) {
    record(Kind::Removed, {index, {page}, {}, PageWork(*page)});
}

// Both halves belong in one step, since undoing one alone would lose or double the page. `to`
// counts without the page: moving A in A B C from 0 to 2 gives B C, then B C A.
void PageHistory::moved(const store::PageRef& page, int from, int to) {
    const Operation operation(*this);
    record(Kind::Moved, {from, {page}, {}});
    record(Kind::Moved, {to, {}, {page}});
}

void PageHistory::reordered(store::PageList before, store::PageList after) {
    record(Kind::Moved, {0, std::move(before), std::move(after)});
}

// Only the first former name of a step is kept, so that undoing it leads back to the name before
// all of its renames.
void PageHistory::renamed(store::DocumentName former) {
    if (recording == Recording::Off)
        return;
    if (Step& step = stepFor(Kind::Added); !step.otherName)
        step.otherName = std::move(former);
}

void PageHistory::record(Kind kind, Change change) {
    // Counted even when nothing is recorded.
    ++changes;
    if (recording != Recording::Off)
        stepFor(kind).changes.push_back(std::move(change));
}

// The one that a change belongs to.
PageHistory::Step& PageHistory::stepFor(Kind kind) {
    // The time of the message that this thread retrieved last. Changes of one kind with the same
    // time stem from one message and share a step; a time of 0 joins nothing.
    const DWORD time = DWORD(GetMessageTime());
    const auto hasSameCause = [&](const Step& last) {
        return time != 0 && last.messageTime == time && last.kind == kind;
    };
    // With an empty history there is no last step to extend, so one is started in any case.
    if (undoSteps.empty() ||
        !(stepIsOpen || recording == Recording::InLastStep || hasSameCause(undoSteps.back())))
        undoSteps.push_back({kind, time, {}});
    stepIsOpen = depth > 0;
    // The undone steps count positions from a state that this change has just replaced.
    redoSteps.clear();
    if (undoSteps.size() > mostSteps)
        undoSteps.pop_front();
    return undoSteps.back();
}

void PageHistory::clear() {
    undoSteps.clear();
    redoSteps.clear();
}

// Null if nothing has happened to the page.
template <class StepList>
auto PageHistory::lastChangeOf(StepList& steps, const store::PageRef& page) {
    // From the newest step to the oldest, and within a step from its last change to its first.
    for (auto step = steps.rbegin(); step != steps.rend(); ++step)
        for (auto change = step->changes.rbegin(); change != step->changes.rend(); ++change)
            if (std::ranges::count(change->before, page) + std::ranges::count(change->after, page) > 0)
                return &*change;
    // Not evaluated, so an empty list does no harm. It gives null the same type as the other
    // return, const or not, as deduction needs.
    return decltype(&steps.front().changes.front())(nullptr);
}

// Only an addition or a removal can be marked. If the page was last moved within the document,
// nothing happens.
void PageHistory::markMoved(Move move) {
    if (Change* const change = lastChangeOf(undoSteps, move.here); change && change->work)
        change->move = std::move(move);
}

// Null also when the page has come back since, as its last change is then no removal. The pointer
// leads into the history and is good only until that changes.
const Move* PageHistory::departureOf(const store::PageRef& page) const {
    const Change* const change = lastChangeOf(undoSteps, page);
    return change && change->after.empty() && change->move ? &*change->move : nullptr;
}

// Looks from the newest step backwards for the first that would alter the present pages. Steps
// passed over usually still take part in `order`, so that the positions in older ones fit.
std::optional<PageHistory::Next> PageHistory::next(const Steps& steps, bool forwards,
                                                   const store::PageList& present, const Limits& limits) {
    store::PageList order = present; // as if all were undone that is passed over
    const std::unordered_set isHere(present.begin(), present.end());
    std::unordered_set<store::PageRef> comes; // all others stay away
    bool keepsPages = false;
    // Once a step has been passed over, `keepsPages` is set for all older ones: they may bring
    // pages back, but take none away.
    for (size_t i = steps.size(); i-- > 0; keepsPages = true) {
        const std::vector<Change>& changes = steps[i].changes;
        const bool isLast = i + 1 == steps.size();
        // A pure move is offered only as the newest step.
        if (!isLast && steps[i].kind == Kind::Moved)
            continue;
        bool onlyTakesAway = true;
        for (size_t k = 0; k < changes.size(); ++k) {
            // An undo takes the changes of a step in reverse, a redo in their own order, so that
            // each index meets the list it was recorded for.
            const Change& change = changes[forwards ? k : changes.size() - 1 - k];
            const store::PageList &gone = forwards ? change.before : change.after,
                                  &come = forwards ? change.after : change.before;
            replace(order, change.index, gone, come);
            onlyTakesAway &= come.empty();
            if (!change.work)
                continue;
            // A page that would go stays if it has been worked on since, or if its move may not be
            // repeated in this direction. One that is in no document any more holds nothing up.
            if (come.empty())
                keepsPages |= gone[0]->document && (!change.work->isStillThatOf(*gone[0]) ||
                                                    (change.move && !limits.mayGo(*change.move)));
            else if (!change.work->isRedactedSince(*come[0]) &&
                     limits.mayCome(come[0], change.move ? &*change.move : nullptr))
                comes.insert(come[0]);
            else
                comes.erase(come[0]);
        }
        // Such a step could do nothing but remove pages that have to stay.
        if (keepsPages && onlyTakesAway)
            continue;
        order = withoutRepeats(std::move(order));
        store::PageList result = order;
        // Replayed steps may have put pages into the order that are neither here nor allowed to
        // come.
        std::erase_if(result,
                      [&](const auto& page) { return !isHere.contains(page) && !comes.contains(page); });
        if (keepsPages)
            result = withAllOf(present, result);
        // The step would have no effect, so an older one is tried.
        if (result == present)
            continue;
        Next found{i, std::move(result)};
        for (const Change& change : changes)
            if (change.move)
                found.moves.push_back(*change.move);
        return found;
    }
    return std::nullopt;
}

std::optional<PageHistory::Next> PageHistory::nextUndo(const store::PageList& present,
                                                       const Limits& limits) const {
    return next(undoSteps, false, present, limits);
}

std::optional<PageHistory::Next> PageHistory::nextRedo(const store::PageList& present,
                                                       const Limits& limits) const {
    return next(redoSteps, true, present, limits);
}

// The step needn't be the newest of its list. Those that were passed over stay where they are.
PageHistory::Step& PageHistory::move(Steps& from, Steps& to, size_t step) {
    to.push_back(std::move(from[step]));
    from.erase(from.begin() + ptrdiff_t(step));
    return to.back();
}

// Returned by reference, so that the caller can also change the name that the step holds. The step
// is closed, or the next change would be added to an older one.
std::optional<store::DocumentName>& PageHistory::markUndone(const Next& next) {
    stepIsOpen = false;
    return move(undoSteps, redoSteps, next.step).otherName;
}

std::optional<store::DocumentName>& PageHistory::markRedone(const Next& next) {
    stepIsOpen = false;
    return move(redoSteps, undoSteps, next.step).otherName;
}

bool PageHistory::knowsRemovalOf(const store::PageRef& page) const {
    const auto concerns = [&](const Change& change) {
        return std::ranges::count(change.before, page) + std::ranges::count(change.after, page) > 0;
    };
    const auto removes = [&](const Step& step) {
        // The last change of the page within a step decides, so the first half of a move isn't
        // taken for a removal.
        const auto last = std::ranges::find_if(step.changes.rbegin(), step.changes.rend(), concerns);
        return last != step.changes.rend() && last->after.empty();
    };
    return std::ranges::any_of(undoSteps, removes) || std::ranges::any_of(redoSteps, removes);
}

// For a page that stood at `index` and is to have been there also when `later` happened.
void PageHistory::makeRoom(const store::PageRef& page, int& index, Change& later) {
    // For a page at 2, a later removal at 2 shifts to 3, because the page now stands before it. An
    // addition at 1 leaves the change alone and puts the page at 3; a removal at 1 puts it at 1.
    if (later.before.size() + later.after.size() > 1) { // the whole order
        for (store::PageList* order : {&later.before, &later.after})
            order->insert(order->begin() + std::min<ptrdiff_t>(index, std::ssize(*order)), page);
    } else if (later.index > index || (later.index == index && later.after.empty())) {
        ++later.index;
    } else {
        index += later.after.empty() ? -1 : 1;
    }
}

// Rewrites the history as if these pages had never been removed, and returns the place that each
// has after the changes in force. Changes are gathered from the latest to the earliest, so those
// after a removal are already in `later`.
std::vector<std::pair<store::PageRef, int>> PageHistory::forgetRemovals(const store::PageList& pages) {
    std::vector<std::pair<store::PageRef, int>> known;
    std::vector<Change*> later; // the last first
    size_t undone = 0;          // how many of them are no longer in force
    const auto forgetIn = [&](Step& step) {
        // Leaves out the first half of a move, whose second half concerns the same page later in
        // the step.
        std::unordered_set wanted(pages.begin(), pages.end()); // that no later change of the step concerns
        for (auto change = step.changes.rbegin(); change != step.changes.rend(); ++change) {
            const bool removes = change->after.empty() && wanted.contains(change->before.front());
            for (const auto* concerned : {&change->before, &change->after})
                for (const store::PageRef& page : *concerned)
                    wanted.erase(page);
            if (!removes) {
                later.push_back(&*change);
                continue;
            }
            const store::PageRef page = std::exchange(change->before, {}).front();
            int index = change->index;
            size_t i = later.size();
            while (i > undone)
                makeRoom(page, index, *later[--i]);
            known.emplace_back(page, index);
            // The undone changes come after the present state. They need room for the page too,
            // but its present place has been noted by now.
            while (i > 0)
                makeRoom(page, index, *later[--i]);
        }
    };
    std::ranges::for_each(redoSteps, forgetIn);
    undone = later.size();
    std::for_each(undoSteps.rbegin(), undoSteps.rend(), forgetIn);
    // Emptied changes mustn't remain, since the loop above takes the front of `before` wherever
    // `after` is empty.
    dropIdleSteps();
    return known;
}

// For a page that is to have been absent when `change` happened, or was undone. Until then it was at `place`,
// or nowhere (-1).
void PageHistory::closeGap(const store::PageRef& page, int& place, Change& change, bool forwards) {
    store::PageList &gone = forwards ? change.before : change.after,
                    &come = forwards ? change.after : change.before;
    if (gone.size() + come.size() > 1) { // the whole order
        // Read before the page is erased from the list in which it is looked up.
        if (place >= 0)
            place = int(std::ranges::find(come, page) - come.begin());
        std::erase(gone, page);
        std::erase(come, page);
    } else if (std::ranges::count(come, page) + std::ranges::count(gone, page) > 0) {
        // The change is the page's own coming or going: beyond it the page is nowhere, or at the
        // place that was recorded.
        place = come.empty() ? -1 : change.index;
        gone.clear();
        come.clear();
    } else if (place >= 0) {
        // With the page at 1, a change at 3 moves to 2. Undoing an addition at 0 puts the page at
        // 0, undoing a removal there puts it at 2.
        if (change.index > place)
            --change.index;
        else
            place += come.empty() ? -1 : 1;
    }
}

// `index` is the page's present place. From there one walk goes back through the undo steps and
// another forwards through the redo steps, each starting anew from it.
std::optional<store::DocumentName> PageHistory::forget(const store::PageRef& page, int index) {
    int place = index;
    for (auto step = undoSteps.rbegin(); step != undoSteps.rend(); ++step)
        for (auto change = step->changes.rbegin(); change != step->changes.rend(); ++change)
            closeGap(page, place, *change, false);
    place = index;
    for (auto step = redoSteps.rbegin(); step != redoSteps.rend(); ++step)
        for (Change& change : step->changes)
            closeGap(page, place, change, true);
    return dropIdleSteps();
}

// Steps that change nothing any more would only be in the way of those before them. Returns the name to which
// one of them led back.
std::optional<store::DocumentName> PageHistory::dropIdleSteps() {
    std::optional<store::DocumentName> name;
    for (Steps* steps : {&undoSteps, &redoSteps}) {
        for (Step& step : *steps) {
            std::vector<Change>& changes = step.changes;
            // Forgetting a page can make a move idle. If A B became B A by moving A from 0 to 1,
            // then without B both halves have the index 0 and cancel out.
            for (size_t i = 1; i < changes.size(); ++i) // from a place to the same
                if (changes[i - 1].index == changes[i].index && changes[i - 1].before == changes[i].after &&
                    changes[i - 1].after.empty() && changes[i].before.empty())
                    changes[i - 1].before = changes[i].after = {};
            std::erase_if(changes, [](const Change& change) { return change.before == change.after; });
            // Goes from the oldest step to the newest, so of several idle steps the newest one's
            // name is returned.
            if (steps == &undoSteps && changes.empty() && step.otherName)
                name = std::move(step.otherName);
        }
        // A step that holds only a name goes as well, which is why the name was taken out first.
        std::erase_if(*steps, [](const Step& step) { return step.changes.empty(); });
    }
    stepIsOpen = false;
    return name;
}

} // namespace HM
