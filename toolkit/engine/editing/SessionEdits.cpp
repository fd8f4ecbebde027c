// The way of every change: a new state is made beside the present one, installed in the store, recorded as a
// step and announced. Undo and redo install a recorded state in the same way.
#include "toolkit/engine/editing/Session.h"

#include "platform/core/Thread.h"
#include "toolkit/engine/LLECommands.h"
#include "toolkit/engine/redaction/MarkedInk.h"
#include "toolkit/engine/redaction/Redaction.h"
#include "toolkit/engine/tree/Preparation.h"
#include "toolkit/engine/tree/StyleTransfer.h"
#include "toolkit/engine/tree/Words.h"

#include <algorithm>

using namespace store;

namespace engine {

namespace {

// What somebody else has written since stays.
bool exchangeText(const OtherPage& other, bool forwards) {
    const PageRef page = findPage(other.id);
    // Going forwards the page must still hold the text from before the step, going back the one
    // from after it. Otherwise nothing is written, and false keeps the caller from reporting the
    // page.
    if (!page || !page->holdsText(forwards ? other.before : other.after))
        return false;
    page->setText(forwards ? other.after : other.before, other.pose);
    ++page->textChanges;
    return true;
}

// A listed text that Undo has brought back stays marked for redaction, although the steps before don't know
// that mark. `recorded` is the text that this step has left, `present` what it has become.
TextRef withMarksSince(const TextRef& recorded, const TextRef& present, const TextRef& target,
                       std::span<const Edit> edits) {
    // The same text object means that no mark was added since, and the target can be used as it
    // is.
    if (recorded == present)
        return target;
    const PageTree before(recorded), now(present), after(target);
    std::vector<LLERange> added;
    for (const LLERange range : markedForRedaction(now))
        for (int position = range.start; position < range.end; ++position) {
            // Compares the two texts position by position, which relies on both having the same
            // letters in the same places.
            if (before.letterAt(position).flags & LETTER_REDACTIONMARK)
                continue;
            // Joins neighbouring letters to one range: new marks at 4, 5 and 9 give {4, 6} and {9,
            // 10}.
            if (added.empty() || added.back().end != position)
                added.push_back({position, position});
            ++added.back().end;
        }
    for (LLERange& range : added) {
        // Where followBox finds the new place, the edits must not be applied on top of it.
        if (const auto moved = followBox(range, now, after)) {
            range = *moved;
            continue;
        }
        for (const Edit& edit : edits) {
            // What is inserted right before the marked text must not become marked. If three
            // letters come in at 5 and follow() makes {5, 11} of {5, 8}, the start moves on to 8.
            // This is asked before `range` changes.
            const bool comesBefore = edit.removed == 0 && edit.position == range.start;
            range = edit.follow(range);
            range.start += comesBefore ? edit.inserted : 0;
        }
    }
    return markedText(after, added);
}

std::vector<Edit> editsOf(const Step& step, bool forwards) {
    std::vector<Edit> edits = step.edits;
    // Each edit counts positions in the text that the one before it left, so the way back starts
    // with the last edit, and each is turned round.
    if (!forwards) {
        std::ranges::reverse(edits);
        std::ranges::transform(edits, edits.begin(), &Edit::reversed);
    }
    return edits;
}

// As replay does on the open page.
void exchangeText(Page& page, Step& step, bool forwards) {
    if (!step.changesPage())
        return;
    PageState &from = forwards ? step.before : step.after, &target = forwards ? step.after : step.before;
    // The side being left takes the page's present text, so that the way back leads to it with the
    // marks set since.
    const TextRef recorded = std::exchange(from.text, page.text);
    from.pose = page.poses.present();
    if (!forwards)
        target.text = withMarksSince(recorded, from.text, target.text, editsOf(step, forwards));
    page.setText(target.text, target.pose);
    // Read back from the page, so that the step holds the very object that is stored. Later
    // comparisons go by address.
    target.text = page.text;
    target.pose = from.pose;
    ++page.textChanges;
    page.document->modified = true;
}

} // namespace

void Change::placeCaret(int position) {
    // The end of one line and the start of the next are the same position. If the caret stood at a
    // line's end before the edit, it is tied to the letter before it: for position 10, to the far
    // side of letter 9. So it stays on the upper line.
    const LLEObject behind{LLE_OBJECT_LETTER, position - 1, LLE_AFTER};
    selection = lineEnd >= 0 && tree().letterAt(position - 1).flags & LETTER_LINEEND
                    ? Selection::between(tree(), behind, behind)
                    : Selection::caretAt(tree(), position);
}

// The blank at a line's end already stands for the way to the next one.
int Session::lineEndAtCaret() const {
    // A caret at 12, set behind letter 11, gives 12 if that letter ends its line and is no blank,
    // else -1.
    const LLELetter before = current.letterAt(selected.range.start - 1);
    const bool isBehind = selected.type == LLE_SELECTION_CARET && selected.cursor.side == LLE_AFTER;
    return isBehind && before.flags & LETTER_LINEEND && !isSpace(before.unit) ? selected.range.start : -1;
}

PageState Session::state() const {
    // Reads the picture from `stored`, so there must be a page.
    return {current.root(), styles(), stored->picture, selected, pose, retyping};
}

bool Session::edit(int label, const std::function<void(Change&)>& make, Effect effect) {
    // A handler that is being notified cannot edit, so the text does not change while news of the
    // last change is still being sent.
    if (!pageOpen || isNotifying())
        return false;
    // Brings in what others have written first, so that both `before` and the change start from
    // the stored text.
    followStore();
    Step step{.label = label, .before = state(), .modifies = effect == Effect::Content};
    Change change(current, ids);
    change.inOneFlow = format() != ViewFormat::Faithful;
    change.hiddenZones = hiddenZones;
    change.lineEnd = lineEndAtCaret();
    try {
        make(change);
    } catch (const Refused&) {
        return false;
    }
    // A progress callback may have taken messages, and those may have closed or changed the page.
    if (!pageOpen || current.root() != step.before.text)
        return false;
    keepPlaceForCaret(change);
    identifyLists(change);
    const auto rangeOf = [](const auto& passage) { return passage ? passage->range : LLERange{0, 0}; };
    if (label != LLC_REDACT)
        keepDeletedInk(change, current, *stored, rangeOf(retyping), rangeOf(change.retyping));
    // Only after the check above, which needs `before` to hold the text that was current when the
    // command began.
    if (change.undone)
        step.before.text = change.undone;

    // A content edit that sets no passage ends the running one, while marks leave it alone. It has
    // to be set before `after` is made, which records it.
    if (step.modifies)
        retyping = std::move(change.retyping);
    step.edits = change.edits();
    // What the command did not replace is taken over from `before`. A selection that it did not
    // choose follows the edits.
    step.after = {change.tree().root(),
                  change.styles ? change.styles : step.before.styles,
                  change.picture ? change.picture : step.before.picture,
                  change.selection ? *change.selection
                                   : selected.following(current, change.tree(), step.edits),
                  pose,
                  retyping};
    step.actions = std::move(change.actions);
    // A page whose text is no longer the expected one drops out of the step here, so undoing will
    // not touch it either.
    for (const OtherPage& other : change.otherPages)
        if (exchangeText(other, true)) {
            step.otherPages.push_back(other);
            news.otherPages.push_back(other.id);
        }

    if (step.modifies && step.changesPage())
        joinAct(step, stored->id, true);
    if (step.modifies && step.changesPage()) {
        setModified();
        stored->textChanges += label != LLC_CORRECTPAGE; // what training corrects is nobody's work
    }
    news.update |= effect != Effect::Quiet && step.changesPage();
    // Must come before the step is moved into the history, as it reads the state and the edits
    // from it.
    install(change.tree(), step.after, step.edits);
    // Outside actions have already been done, so they get a step whatever the effect. Marks on a
    // page with an empty undo list change the text without one, unless a group is open.
    const bool isRecorded = effect == Effect::Content || !step.actions.empty() ||
                            (effect == Effect::Marks && (history.inGroup() || !history.undoable().empty()));
    if (isRecorded && (step.changesPage() || !step.actions.empty()))
        history.add(std::move(step), change.joins);
    notify();
    // True also when `make` ran but changed nothing.
    return true;
}

void Session::editClosedPage(const PageRef& page, int label, const std::function<void(PageEditor&)>& make) {
    NodeIds idsOfPage{page->id.second, 0};
    // The step starts from the prepared text, not the stored one, because its edits count
    // positions in that tree.
    const PageTree before = preparedTextOf(*page, idsOfPage);
    PageEditor editor(before, idsOfPage);
    make(editor);
    keepDeletedInk(editor, before, *page);
    const PageTree& after = editor.tree();
    const int present = page->poses.present();
    // Both states have no picture, so replay finds no difference there and keeps the one in the
    // store.
    Step step{.label = label,
              .before = {before.root(), styles(), nullptr, Selection::caretAt(before, 0), present},
              .after = {after.root(), styles(), nullptr, Selection::caretAt(after, 0), present},
              .edits = editor.edits(),
              .modifies = true};
    joinAct(step, page->id, true);
    // Taken before the page gets its new text and kept again together with that text, so that list
    // and text stay a pair.
    UndoList list = keptHistories.take(page);
    list.add(std::move(step), false);
    page->text = after.root();
    ++page->textChanges;
    page->document->modified = true;
    if (page != stored) // else its own list ends, since followStore finds another text
        keptHistories.keep(page, page->text, page->picture, std::move(list));
}

void Session::beginJointAct() { jointAct = std::make_shared<JointAct>(); }

void Session::joinAct(Step& step, _LS_OBJID page, bool changesText) {
    // Outside a joint act this does nothing, so callers need not ask.
    if (!jointAct)
        return;
    step.joint = jointAct;
    jointAct->parts.push_back({page, changesText});
}

void Session::endJointAct(int label) {
    // If the open page took no part, it gets a step without changes through which Undo reaches the
    // other pages. Its part is entered as not changing text, so it never counts as left out. An
    // act without parts leaves no step.
    if (jointAct && !jointAct->parts.empty() && pageOpen &&
        std::ranges::count(jointAct->parts, stored->id, &JointAct::Part::page) == 0) {
        Step step{.label = label, .before = state(), .after = state()};
        joinAct(step, stored->id, false);
        history.add(std::move(step), false);
    }
    jointAct.reset();
}

void Session::setModified() {
    news.modified = true;
    if (stored->document)
        stored->document->modified = true;
}

void Session::install(PageTree tree, const PageState& next, std::span<const Edit> edits) {
    // The styles, picture and text seen last are set together with the store. Otherwise
    // followStore would take our own change for somebody else's and drop undo steps.
    if (Document* open = document(); open && open->styles != next.styles) {
        open->styles = lastStyles = next.styles;
        ++styleChanges;
    }
    if (stored->picture != next.picture) {
        lastStoredPicture = stored->picture = next.picture;
        news.image = true;
    }
    const auto followed = [&](LLERange range) {
        // Compares the tree still shown with the new one, so all ranges must be moved before
        // show() replaces `current`.
        return followBox(range, current, tree).value_or(follow(range, edits));
    };
    for (LLERange* range : ranges)
        *range = followed(*range);
    matchNow = followed(matchNow);
    // Set before show(), so that observers find the new selection along with the new tree.
    setSelection(next.selection);
    if (tree.root() != current.root()) {
        lastStoredText = stored->text = tree.root();
        show(std::move(tree));
    }
}

void Session::continueTyping(bool erases) {
    constexpr DWORD pause = 2000; // milliseconds
    const DWORD now = GetTickCount();
    // The pause is measured from the last key, not from the start of the step. Keys at 0, 1500 and
    // 3600 ms make two steps, as only the second gap reaches 2000. The unsigned difference stays
    // right when the tick count wraps round.
    if (erases != lastTyped.erases || now - lastTyped.time >= pause)
        history.seal(LLC_TYPE);
    lastTyped = {now, erases};
}

// ---- groups ----

void Session::beginGroup(int label, bool keepsAction) { history.beginGroup(label, keepsAction); }

bool Session::endGroup() {
    const bool wasOpen = history.endGroup();
    // Sends what the group held back, unless an outer group is still open.
    notify();
    return wasOpen;
}

void Session::endAllGroups() {
    while (history.inGroup())
        endGroup();
}

// ---- undo and redo ----

void Session::undo() { replay(history.undo(), false); }
void Session::redo() { replay(history.redo(), true); }

void Session::forgetHistory() {
    history.clear();
    keptHistories.clear();
}

bool Session::otherPagesNeedStylesBeyond(const StyleSheet& sheet) const {
    const Document* open = document();
    // The open page is left out because replay exchanges its text together with the styles.
    return open && std::ranges::any_of(open->pages, [&](const PageRef& page) {
               return page != stored && page->text && losesStyle(*page->text, *open->styles, sheet);
           });
}

void Session::replay(Step& step, bool forwards) {
    // `from` refers to the step itself, but `target` is a copy. What is adapted below to the
    // present pose, picture and styles does not alter the recorded target.
    PageState &from = forwards ? step.before : step.after, target = forwards ? step.after : step.before;
    const TextRef recorded = std::exchange(from.text, current.root()); // with all marks that were set since
    const std::vector<Edit> edits = editsOf(step, forwards);
    from.pose = pose;
    if (!forwards)
        target.text = withMarksSince(recorded, from.text, target.text, edits);
    // The recorded text is turned from the pose it was taken in to the present one. The next line
    // still needs the recorded pose, so that is overwritten last.
    target.text = stored->poses.since(target.pose).of(target.text);
    retyping = target.pose == pose ? target.retyping : nullptr;
    target.pose = pose;
    // Only what the step itself changed is exchanged.
    if (from.picture == target.picture)
        target.picture = stored->picture;
    // The present styles also stay if the recorded sheet lacks one that another page uses.
    if (from.styles == target.styles || otherPagesNeedStylesBeyond(*target.styles))
        target.styles = styles();

    // Copies, since undoing reverses the order and the step must keep its own for a later redo.
    std::vector<OtherPage> others = step.otherPages;
    std::vector<OutsideAction> actions = step.actions;
    leftOut = 0;
    if (const auto act = step.joint)
        replayOnOtherPages(*act, forwards);
    if (!forwards) {
        std::ranges::reverse(others);
        std::ranges::reverse(actions);
    }
    for (const OtherPage& other : others)
        if (exchangeText(other, forwards))
            news.otherPages.push_back(other.id);

    // Has to be asked before install(), after which the target and the present state no longer
    // differ.
    if (step.modifies && (target.text != current.root() || target.styles != styles())) {
        setModified();
        ++stored->textChanges;
    }
    news.update = true;
    typingFormat.reset();
    install(PageTree(target.text), target, edits);
    // The actions run once the page is in its new state, the last one first when undoing.
    for (const OutsideAction& action : actions)
        action(forwards);
    notify();
}

// A page that was changed since has another step before this one, or none at all, and stays as it is.
void Session::replayOnOtherPages(JointAct& act, bool forwards) {
    for (auto& [id, changesText, isDone] : act.parts) {
        // A part that already stands on the wanted side is skipped. The open page only gets its
        // flag set here, as replay exchanges its text itself.
        if (std::exchange(isDone, forwards) == forwards || id == stored->id)
            continue;
        const PageRef page = findPage(id);
        if (!page)
            continue;
        UndoList list = keptHistories.take(page);
        const auto& steps = forwards ? list.redoable() : list.undoable();
        // The act's step must be the next one in that direction and change nothing but text,
        // because only the text is exchanged here.
        if (!steps.empty() && steps.back().joint.get() == &act && steps.back().changesTextAlone()) {
            exchangeText(*page, forwards ? list.redo() : list.undo(), forwards);
            if (changesText)
                news.otherPages.push_back(id);
        } else {
            // Takes back the flag set above: after an undo that left this page out, its part still
            // counts as done. Only pages whose text the act had changed are counted.
            isDone = !forwards;
            leftOut += changesText;
        }
        // The list goes back in either case, with the text that the page has now.
        keptHistories.keep(page, page->text, page->picture, std::move(list));
    }
}

} // namespace engine
