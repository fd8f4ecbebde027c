// The undo and redo lists of a document's pages. It records what changed rather than the whole order, so that
// adding a page costs the same in a document of any length. It only computes orders; DocumentModel applies
// them and fires the events.
#pragma once

#include "toolkit/store/Document.h"

#include <deque>

namespace HM {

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

    // Each index refers to the order as the previous change left it.
    void added(const store::PageRef& page, int index);
    void removed(const store::PageRef& page, int index);
    void moved(const store::PageRef& page, int from, int to);
    void reordered(store::PageList before, store::PageList after);
    void clear();

    bool canUndo() const { return !undoSteps.empty(); }
    bool canRedo() const { return !redoSteps.empty(); }
    // Return what the last step makes of the present order, and put that step on the other list.
    store::PageList undo(store::PageList order);
    store::PageList redo(store::PageList order);
    // Neither Undo nor Redo concerns the removal of these pages any more. Returns those that it knew of, the
    // last that left first: in this order each fits its former index.
    store::PageList forgetRemovals(const store::PageList& pages);

    int changes = 0;        // so far, by undo and redo too
    bool amending = false;  // changes join the last step, whatever caused it
    bool replaying = false; // changes are an undo or redo being applied, and are not recorded

private:
    enum class Kind { Added, Removed, Moved };
    // At `index`, the pages `before` were replaced by the pages `after`.
    struct Change {
        int index;
        store::PageList before, after;
    };
    struct Step {
        Kind kind;
        DWORD messageTime; // 0 outside of any message
        std::vector<Change> changes;
    };

    void record(Kind kind, Change change);

    std::deque<Step> undoSteps, redoSteps;
    int depth = 0;           // of nested operations
    bool stepIsOpen = false; // the running operation has its step already
};

} // namespace HM
