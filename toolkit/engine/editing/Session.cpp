/*
 * Keeps the open page in step with the store and tells the owner what has changed. A stored text
 * becomes a prepared tree, which show() hands to the observers and on which the selection lies.
 * followStore compares text, picture and styles with those seen last and drops undo steps that no
 * longer fit. Changes gather in `news` until notify() sends them. The undo list of a page that is
 * left goes to keptHistories, and openPage fetches it from there.
 */
#include "toolkit/engine/editing/Session.h"

#include "toolkit/engine/LLECommands.h"
#include "toolkit/engine/LLEDocument.h"
#include "toolkit/engine/LLENodes.h"
#include "toolkit/engine/redaction/Occurrences.h"
#include "toolkit/engine/redaction/Redaction.h"
#include "toolkit/engine/tree/Preparation.h"

#include <utility>

using namespace store;

namespace engine {

namespace {

// Raises a counter for the length of a scope, also when a handler throws. While it is above zero,
// edit() refuses. It is a count and not a flag because a handler may select something and so cause
// a notification within the first.
class Counted {
public:
    explicit Counted(int& count) : count(++count) {}
    ~Counted() { --count; }

private:
    int& count;
};

} // namespace

Session::Session(LLEDocument& owner) : owner(owner) {}
Session::~Session() = default;

ViewFormat Session::format() const {
    if (!has(LLE_PROPERTY_ONEFLOW))
        return ViewFormat::Faithful;
    return has(LLE_PROPERTY_PLAIN) ? ViewFormat::Plain : ViewFormat::Formatted;
}

bool Session::reportProgress(int percent) const {
    return !progress.callback || progress.callback(percent, progress.context);
}

void Session::fail(LLE_ERROR code) const { throw new LLEException(code, globals.errorTexts[code]); }

// ---- the document and its open page ----

void Session::openDocument(_LS_OBJID id, std::shared_ptr<Document> owned) {
    closeDocument();
    // A page of the same document stays behind in `stored`, so opening it again finds its tree and
    // undo list in place.
    if (!stored || stored->id.first != id.first)
        destroyPage();
    documentId = {id.first, 0};
    ownDocument = std::move(owned);
}

void Session::closeDocument() {
    closePage();
    documentId = {};
    ownDocument.reset();
}

void Session::openPage(PageRef page) {
    closePage();
    if (page != stored) {
        destroyPage();
        stored = std::move(page);
        ids = {stored->id.second, 0};
        takeStoredText();
        // Must follow takeStoredText, which empties the history. When nothing was kept, the step
        // that recordMarksKept may have added stays.
        if (UndoList kept = keptHistories.take(stored); !kept.isEmpty())
            history = std::move(kept);
        // Otherwise followStore would see the styles of another document as a change and drop
        // steps from the list just fetched.
        lastStyles = styles();
    }
    pageOpen = true;
    followStore();
    setSelection(Selection::caretAt(current, 0));
    news.update = true;
    // The new page gets its OnUpdateUI even if the one sent for the last page has not been
    // answered by updateRan.
    updateRequested = false;
    notify();
}

void Session::closePage() {
    // Comes first, while the page still counts as open: ending a group sends what it held back,
    // and pageIndex() would give -1 afterwards.
    endAllGroups();
    history.seal(LLC_TYPE);
    pageOpen = false;
    selected = {};
    typingFormat.reset();
    retyping.reset();
    ranges.clear();
    matchReturned = matchNow = {};
}

void Session::destroyPage() {
    closePage();
    keptHistories.keep(stored, lastStoredText, lastStoredPicture.lock(), std::exchange(history, {}));
    stored.reset();
    lastStoredText.reset();
    hiddenZones.clear();
    show(PageTree());
}

Document* Session::document() const { return findDocument(documentId); }

int Session::pageIndex() const {
    Document* open = document();
    return open && pageOpen ? open->indexOf(*stored) : -1;
}

std::shared_ptr<const StyleSheet> Session::styles() const {
    const Document* open = document();
    return open ? open->styles : StyleSheet::standard();
}

const SearchedPage& Session::searched(const PageTree& tree, DWORD findFlags) {
    // Trees are compared by the address of their root. The reference returned holds until a search
    // with another tree or unsuited flags, or until show() drops it.
    if (!lastSearched || lastSearched->tree().root() != tree.root() || !lastSearched->suits(findFlags))
        lastSearched = std::make_shared<SearchedPage>(tree, findFlags);
    return *lastSearched;
}

void Session::followStore() {
    if (!pageOpen)
        return;
    // Has to run before the comparison below: it renews lastStoredText for a text that was only
    // turned, which would otherwise cost the undo list.
    followPose();
    if (stored->text != lastStoredText) {
        const LLERange old = selected.range;
        takeStoredText();
        for (LLERange* range : ranges)
            if (range->start >= 0)
                *range = current.clamped(*range);
        if (selected.type != LLE_SELECTION_NONE)
            setSelection(Selection::caretAt(current, old.start));
        news.update = true;
    } else if (stored->picture != lastStoredPicture.lock()) {
        // Undoing a redaction would bring back a picture that has been edited since.
        history.forgetUpTo(&Step::changesPicture);
    }
    lastStoredPicture = stored->picture;
    if (const auto now = styles(); now != lastStyles) {
        // Undoing a change of the styles would take away those that pages from elsewhere have brought along.
        history.forgetUpTo(&Step::changesStyles);
        lastStyles = now;
        ++styleChanges;
    }
    notify();
}

// A text that was only turned with its picture is the same text, and can still be undone.
void Session::followPose() {
    if (!stored->holdsText(lastStoredText))
        return;
    lastStoredText = stored->text;
    // since() gets the former pose while `pose` already takes the present one, so the same turn is
    // not applied twice.
    const Turn turn = stored->poses.since(std::exchange(pose, stored->poses.present()));
    if (turn.isNone())
        return;
    retyping.reset();
    show(PageTree(turn.of(current.root())));
    news.update = true;
}

PageTree Session::preparedTextOf(const Page& page, NodeIds& idsOfPage) const {
    LLEPageAttr blank = globals.defaultPage;
    if (page.picture) {
        blank.width = page.picture->sizeInTwips().cx;
        blank.height = page.picture->sizeInTwips().cy;
    }
    return prepared(page.text, blank, idsOfPage);
}

void Session::takeStoredText() {
    PageTree tree = preparedTextOf(*stored, ids);
    lastStoredText = stored->text;
    lastStoredPicture = stored->picture;
    pose = stored->poses.present();
    retyping.reset();
    history.clear();
    show(std::move(tree));
    // Needs the tree that show() has just set and the history already cleared, since it adds a
    // step to it.
    if (stored->text && stored->markedAnew.lock() == stored->text)
        recordMarksKept();
}

// The steps that had marked the former text are gone, and nothing else takes a mark away.
void Session::recordMarksKept() {
    // Builds the state before the marks by taking them off a copy of the present tree. Undoing the
    // step then removes them, with the caret at the first one.
    const std::vector<LLERange> marked = markedForRedaction(current);
    PageEditor unmarked(current, ids);
    for (const LLERange range : marked)
        unmarked.changeLetters(range, [](LLELetter& letter) { letter.flags &= ~LETTER_REDACTIONMARK; });
    unmarked.changePage([](PageText& page) { page.markedInk.clear(); });
    Step step{.label = LLC_MARK, .before = state(), .after = state(), .modifies = true};
    step.before.text = unmarked.tree().root();
    step.before.selection = step.after.selection =
        Selection::caretAt(current, marked.empty() ? 0 : marked.front().start);
    history.add(std::move(step), false);
}

void Session::show(PageTree tree) {
    current = std::move(tree);
    lastSearched.reset();
    for (PageObserver* observer : observers)
        observer->pageChanged();
}

// ---- the selection ----

void Session::select(const Selection& selection) {
    // Typing goes on in one undo step only while the caret stays where the last edit left it.
    // Edits themselves call setSelection and so do not end it.
    if (selection.range != selected.range || selection.type != selected.type) {
        history.seal(LLC_TYPE);
        retyping.reset();
    }
    setSelection(selection);
    notify();
}

void Session::setSelection(const Selection& selection) {
    const auto extent = [](const Selection& s) {
        // Anchor and cursor are left out: the same letters selected from the other end are no news
        // and keep the typing format.
        return std::tie(s.type, s.range, s.node, s.beside, s.cells);
    };
    if (extent(selection) != extent(selected)) {
        typingFormat.reset();
        // The first former type is kept until it is sent. Going from caret to text to cells before
        // one notify() is told as caret to cells.
        news.formerSelectionType = news.formerSelectionType.value_or(selected.type);
    }
    selected = selection;
}

// ---- notifications ----

void Session::requestUpdate() {
    news.update = true;
    notify();
}

// What a group has changed is reported when it ends; only the selection cannot wait.
void Session::notify() {
    const Counted counted(notifying);
    if (!history.inGroup()) {
        // Each piece of news is cleared before its handler is called, so a nested notify() does
        // not send it again.
        if (std::exchange(news.image, false))
            owner.OnImageModifiedFlagChanged(pageIndex(), TRUE);
        for (const _LS_OBJID id : std::exchange(news.otherPages, {}))
            if (const PageRef page = findPage(id))
                owner.OnPageModifiedFlagChanged(findDocument(id)->indexOf(*page), TRUE);
        if (std::exchange(news.modified, false))
            owner.OnModifiedFlagChanged(TRUE);
    }
    if (const auto formerType = std::exchange(news.formerSelectionType, {}))
        owner.OnSelectionChanged(*formerType, selected.type);
    // The order of the three conditions counts: within a group the update stays pending, and
    // otherwise it is cleared even if an earlier OnUpdateUI is still unanswered, since that one
    // covers it.
    if (!history.inGroup() && std::exchange(news.update, false) && !std::exchange(updateRequested, true))
        owner.OnUpdateUI();
}

} // namespace engine
