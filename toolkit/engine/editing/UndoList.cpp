/*
 * Keeps two stacks of steps, done and undone, and moves a step between them when it is undone or
 * redone. New steps enter through add(), which collects them into one while a group is open,
 * merges them into an open last step with the same label, or pushes them. While isOpen is true,
 * done has a step and undone is empty.
 */
#include "toolkit/engine/editing/UndoList.h"

#include <algorithm>
#include <functional>

namespace engine {

namespace {

template <class T>
void appendTo(std::vector<T>& list, std::vector<T>& more) {
    std::ranges::move(more, std::back_inserter(list));
}

Step& moveLast(std::deque<Step>& from, std::deque<Step>& to) {
    to.push_back(std::move(from.back()));
    from.pop_back();
    return to.back();
}

} // namespace

bool Step::changesPage() const { return before.text != after.text || changesStyles() || changesPicture(); }

void Step::append(Step next) {
    // before and label stay those of the first step, so undoing the merged step goes back to the
    // state ahead of both.
    after = std::move(next.after);
    appendTo(edits, next.edits);
    appendTo(otherPages, next.otherPages);
    appendTo(actions, next.actions);
    if (next.joint)
        joint = std::move(next.joint);
    modifies |= next.modifies;
}

void UndoList::add(Step step, bool joins) {
    if (inGroup()) {
        if (group)
            group->append(std::move(step));
        else
            group = std::move(step);
    } else if (joins && isOpen && done.back().label == step.label) {
        done.back().append(std::move(step));
    } else {
        push(std::move(step));
        isOpen = joins;
    }
}

void UndoList::push(Step step) {
    undone.clear();
    done.push_back(std::move(step));
    if (done.size() > levels)
        done.pop_front();
    isOpen = false;
}

void UndoList::seal(int label) { isOpen = isOpen && done.back().label != label; }

void UndoList::clear() {
    done.clear();
    undone.clear();
    group.reset();
    isOpen = false;
}

void UndoList::beginGroup(int label, bool keepsAction) {
    if (depth++ == 0) {
        groupLabel = label;
        groupKeepsAction = false;
    }
    groupKeepsAction |= keepsAction;
}

bool UndoList::endGroup() {
    if (!inGroup())
        return false;
    if (--depth == 0 && group) {
        group->label = groupLabel;
        // Steps that cancelled each other out leave no entry unless the group keeps its action,
        // and what was undone can still be redone.
        if (group->changesPage() || groupKeepsAction)
            push(std::move(*group));
        group.reset();
    }
    return true;
}

Step& UndoList::undo() {
    isOpen = false;
    return moveLast(done, undone);
}

Step& UndoList::redo() { return moveLast(undone, done); }

void UndoList::forgetUpTo(bool (Step::*isGone)() const) {
    // The last match and all steps ahead of it go: if b is gone, a b c becomes c. Without a match
    // base() is begin(), and nothing is erased.
    for (std::deque<Step>* steps : {&done, &undone})
        steps->erase(steps->begin(),
                     std::find_if(steps->rbegin(), steps->rend(), std::mem_fn(isGone)).base());
    if (group && (*group.*isGone)())
        group.reset();
    isOpen = isOpen && !done.empty();
}

void UndoList::letGoOfPictures() {
    for (std::deque<Step>* steps : {&done, &undone})
        for (Step& step : *steps)
            if (!step.changesPicture())
                step.before.picture = step.after.picture = nullptr;
}

} // namespace engine
