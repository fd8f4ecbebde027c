// The state behind an LLEDocument: which page is open, its present text, the selection and the undo list. All
// changes go through edit(), which stores them, records them and sends the notifications.
//
// Layout and proofing are not told of changes. They compare tree().root(), selection() and the settings with
// what they saw last; unchanged paragraphs keep their addresses.
#pragma once

#include "toolkit/engine/LLEPages.h"
#include "toolkit/engine/editing/KeptUndoLists.h"

#include <array>
#include <set>

class LLEDocument;

namespace engine {

class PageView;
class PageObserver;
class SearchedPage;

enum class ViewFormat { Plain, Formatted, Faithful };

// What an edit means to the person.
enum class Effect {
    Content, // an undo step; the page is modified
    Marks,   // an undo step unless the list is empty; the page is not modified
    Quiet    // neither: marks that the engine renews by itself
};

// A passage that is being typed anew. Its first letter replaced something, and those typed on from there
// share in the places of that.
struct Retyping {
    LLERange range; // typed so far
    std::vector<LLELetter> replaced;
};

// A change in the making: the page's text, and what else a command may replace.
class Change : public PageEditor {
public:
    using PageEditor::PageEditor;

    std::optional<Selection> selection; // on the finished tree; unset: it follows the edits
    std::shared_ptr<const store::StyleSheet> styles;
    std::shared_ptr<store::Picture> picture;
    std::vector<OtherPage> otherPages;
    std::vector<OutsideAction> actions; // already done
    store::TextRef undone;              // what Undo brings back, if that isn't the text as it was
    bool joins = false;                 // with the step before it, if that has the same label
    std::shared_ptr<const Retyping> retyping;

    void placeCaret(int position);
};

class Session {
public:
    explicit Session(LLEDocument& owner);
    ~Session();

    LLEDocument& owner;

    // ---- settings ----
    LLEProperties properties;
    LLEGlobals globals;
    int globalsRevision = 0; // grows whenever `globals` is written
    LLEProgress progress;
    int sid = 0;
    bool selectionShown = true;
    std::set<LONG> hiddenZones; // their elements are neither laid out nor drawn

    bool has(DWORD property) const { return properties.flags & property; }
    ViewFormat format() const;
    bool reportProgress(int percent) const; // false: stop
    [[noreturn]] void fail(LLE_ERROR code) const;

    // ---- the document and its open page (Session.cpp) ----
    void openDocument(_LS_OBJID id, std::shared_ptr<store::Document> owned = nullptr);
    void closeDocument();
    void openPage(store::PageRef page);
    void closePage();
    void destroyPage();

    store::Document* document() const;                    // null when closed or gone
    const store::PageRef& page() const { return stored; } // stays after closePage; null after destroyPage
    bool isPageOpen() const { return pageOpen; }
    bool isEditable() const { return pageOpen && !has(LLE_PROPERTY_READONLY); }
    int pageIndex() const;
    std::shared_ptr<const store::StyleSheet> styles() const;
    int stylesRevision() const { return styleChanges; }
    // Every node has its own id, every box and cell a paragraph, and the body some text box or cell.
    const PageTree& tree() const { return current; }
    // The same for any page. `idsOfPage` then continues behind its highest number.
    PageTree preparedTextOf(const store::Page& page, NodeIds& idsOfPage) const;
    // The same page for one search after the other. The last one is kept until the open page changes.
    const SearchedPage& searched(const PageTree& tree, DWORD findFlags);
    // If somebody else has written the page, takes that text and empties the undo list.
    void followStore();

    // ---- the selection ----
    const Selection& selection() const { return selected; }
    void select(const Selection& selection);
    std::optional<int> typingFormat; // chosen at a caret for what is typed next; forgotten when it moves
    std::shared_ptr<const Retyping> retyping; // until the caret moves or something else is edited
    std::vector<LLERange*> ranges;            // that follow the edits

    // What FindReplaceText returned last for the open page, and where that text is now.
    LLERange matchReturned, matchNow;

    // ---- changing the page (SessionEdits.cpp) ----
    // False when no page is open, during a notification, or when `make` throws Refused. Read-only is the
    // caller's to check. Other exceptions pass; the page is unchanged then.
    bool edit(int label, const std::function<void(Change&)>& make, Effect effect = Effect::Content);
    // The same for a page that is not open: the step can be undone once it is.
    void editClosedPage(const store::PageRef& page, int label, const std::function<void(PageEditor&)>& make);
    // Until the end, the steps of all pages are one for the person: undoing or redoing one of them does the
    // same on every page where it is still the next one. The open page has such a step in any case.
    void beginJointAct();
    void endJointAct(int label);
    int pagesLeftOut() const { return leftOut; } // of the last undo or redo: they have been changed since
    // Tells what is typed now. After a pause, and between typing and erasing, a new undo step begins.
    void continueTyping(bool erases);
    void beginGroup(int label, bool keepsAction = false);
    bool endGroup();
    void endAllGroups();
    void undo(); // there must be a step, and no open group
    void redo();
    void forgetHistory(); // of all pages
    UndoList history;
    std::array<int, LLE_COUNT_SIZE> statistics{}; // as UpdatePageStatistics counted them last
    bool isNotifying() const { return notifying > 0; }

    // OnUpdateUI is sent once, and again only after updateRan. UpdateDocument and UpdateProofing call that.
    void requestUpdate();
    void updateRan() { updateRequested = false; }

    PageView& view(); // made when first asked for; body in layout/
    std::vector<PageObserver*> observers;

private:
    // What the owner has not been told yet.
    struct News {
        bool image = false, modified = false, update = false;
        std::vector<_LS_OBJID> otherPages;
        std::optional<int> formerSelectionType;
    };

    PageState state() const;
    int lineEndAtCaret() const; // or -1
    void show(PageTree tree);
    void takeStoredText();
    void recordMarksKept();
    void followPose();
    void setModified();
    void install(PageTree tree, const PageState& state, std::span<const Edit> edits);
    bool otherPagesNeedStylesBeyond(const store::StyleSheet& sheet) const;
    void replay(Step& step, bool forwards);
    void joinAct(Step& step, _LS_OBJID page, bool changesText);
    void replayOnOtherPages(JointAct& act, bool forwards);
    void setSelection(const Selection& selection);
    void notify();

    KeptUndoLists keptHistories;
    std::shared_ptr<JointAct> jointAct; // in progress
    int leftOut = 0;
    _LS_OBJID documentId{0, 0};
    std::shared_ptr<store::Document> ownDocument; // opened from a file
    store::PageRef stored;
    bool pageOpen = false;
    store::TextRef lastStoredText; // as we found or wrote it
    std::weak_ptr<store::Picture> lastStoredPicture;
    PageTree current;
    std::shared_ptr<const SearchedPage> lastSearched;
    int pose = 0; // of the picture, on which its places lie
    NodeIds ids;
    Selection selected;
    int styleChanges = 0;
    struct {
        DWORD time = 0;
        bool erases = false;
    } lastTyped;
    std::shared_ptr<const store::StyleSheet> lastStyles; // of the document, as we found or wrote them
    News news;
    int notifying = 0;
    bool updateRequested = false;
    std::shared_ptr<PageView> pageView;
};

} // namespace engine
