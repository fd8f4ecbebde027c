// The undo and redo lists of a document's pages. It records what changed rather than the whole order, so that
// adding a page costs the same in a document of any length. It only computes orders; DocumentModel applies
// them and fires the events.
#pragma once

#include "toolkit/store/Document.h"

#include <algorithm>
#include <deque>
#include <functional>
#include <optional>

namespace HM {

class DocumentModel;

// What persons and readers have put into a page, as it is at one moment.
class PageWork {
public:
    explicit PageWork(const store::Page& page);
    bool isStillThatOf(const store::Page& page) const;
    bool isRedactedSince(const store::Page& page) const { return *page.redacted != redacted; }

private:
    int textChanges, zonesRevision;
    std::weak_ptr<store::Picture> picture;
    std::u16string note;
    bool redacted;
};

// A page was moved between two documents. Each has a step for it, in which its own page is `here`.
struct Move {
    store::PageRef here, there;
    std::weak_ptr<DocumentModel*> other; // until that document is closed
    PageWork work;                       // on the page there, when it was moved

    std::shared_ptr<DocumentModel> document() const; // the other one; null once closed
    bool isUntouched() const { return work.isStillThatOf(*there); }
};
using Moves = std::vector<Move>;

class PageHistory {
public:
    // All changes within the outermost one are one step. Operations of one kind that are caused by the same
    // input message, as when several pages are dropped one by one, share a step too.
    class Operation {
    public:
        explicit Operation(PageHistory& history) : history(history) { ++history.depth; }
        ~Operation() { history.stepIsOpen &= --history.depth > 0; }
        Operation(const Operation&) = delete;
        Operation& operator=(const Operation&) = delete;

    private:
        PageHistory& history;
    };

    // How changes are recorded. The later of two that hold at once counts.
    enum class Recording {
        AsSteps,
        InLastStep, // whatever caused them
        Off         // they are an undo or redo being applied
    };
    class RecordingScope {
    public:
        RecordingScope(PageHistory& history, Recording recording)
            : history(history), outer(history.recording) {
            history.recording = std::max(outer, recording);
        }
        ~RecordingScope() { history.recording = outer; }
        RecordingScope(const RecordingScope&) = delete;
        RecordingScope& operator=(const RecordingScope&) = delete;

    private:
        PageHistory& history;
        const Recording outer;
    };

    // Each index refers to the order as the previous change left it.
    void added(const store::PageRef& page, int index);
    void removed(const store::PageRef& page, int index);
    void moved(const store::PageRef& page, int from, int to);
    void reordered(store::PageList before, store::PageList after);
    // The pages that come next begin another document. Whoever undoes or redoes the step exchanges the names.
    void renamed(store::DocumentName former);
    void clear();

    // What brought or took its page last was this move.
    void markMoved(Move move);
    // How the page left; null if it was deleted, or never left.
    const Move* departureOf(const store::PageRef& page) const;

    // What to undo or redo: a step, and the order of pages to which it leads.
    struct Next {
        size_t step;
        store::PageList order;
        Moves moves; // that are part of it
    };
    // What the documents allow besides.
    struct Limits {
        std::function<bool(const Move& move)> mayGo;
        std::function<bool(const store::PageRef& page, const Move* move)> mayCome; // null: it wasn't moved
    };
    // What the last step makes of the present order. A step that would take away a page that was worked on
    // since it came takes none, and a page that was redacted since it went stays away. A step that has
    // nothing left to do is passed over; those before it only bring pages back. None: there is nothing to do.
    std::optional<Next> nextUndo(const store::PageList& present, const Limits& limits) const;
    std::optional<Next> nextRedo(const store::PageList& present, const Limits& limits) const;
    // Put the step on the other list. Return the document's name on the step's other side, if it differs.
    std::optional<store::DocumentName>& markUndone(const Next& next);
    std::optional<store::DocumentName>& markRedone(const Next& next);
    bool knowsRemovalOf(const store::PageRef& page) const;
    // Neither Undo nor Redo concerns the removal of these pages any more, and all other steps find them in
    // their places. Returns those that it knew of, each with the index at which it now belongs: in this order
    // they fit.
    std::vector<std::pair<store::PageRef, int>> forgetRemovals(const store::PageList& pages);
    // As if the page, which stands at `index`, had never come. Returns the name that the document had until
    // then, if it began with this page.
    std::optional<store::DocumentName> forget(const store::PageRef& page, int index);

    int changes = 0; // so far, by undo and redo too

private:
    enum class Kind { Added, Removed, Moved };
    // At `index`, the pages `before` were replaced by the pages `after`.
    struct Change {
        int index;
        store::PageList before, after;
        std::optional<PageWork> work = {}; // of a page that came or went
        std::optional<Move> move = {};     // by which it did
    };
    struct Step {
        Kind kind;
        DWORD messageTime; // 0 outside of any message
        std::vector<Change> changes;
        std::optional<store::DocumentName> otherName = {};
    };

    using Steps = std::deque<Step>;

    template <class StepList>
    static auto lastChangeOf(StepList& steps, const store::PageRef& page);
    void record(Kind kind, Change change);
    Step& stepFor(Kind kind);
    static std::optional<Next> next(const Steps& steps, bool forwards, const store::PageList& present,
                                    const Limits& limits);
    static Step& move(Steps& from, Steps& to, size_t step);
    static void makeRoom(const store::PageRef& page, int& index, Change& later);
    static void closeGap(const store::PageRef& page, int& place, Change& change, bool forwards);
    std::optional<store::DocumentName> dropIdleSteps();

    Steps undoSteps, redoSteps;
    Recording recording = Recording::AsSteps;
    int depth = 0;           // of nested operations
    bool stepIsOpen = false; // the running operation has its step already
};

} // namespace HM
