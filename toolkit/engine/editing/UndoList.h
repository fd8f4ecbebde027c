// The steps that can be undone and redone. Pages are immutable, so a step is the state before and the state
// after: no command needs code to take it back.
#pragma once

#include "toolkit/engine/editing/Selection.h"
#include "toolkit/engine/tree/PageEditor.h"
#include "toolkit/store/Document.h"

#include <deque>
#include <functional>

namespace engine {

struct Retyping;

struct PageState {
    store::TextRef text;
    std::shared_ptr<const store::StyleSheet> styles;
    std::shared_ptr<store::Picture> picture;
    Selection selection;
    int pose = 0; // of the page's picture, on which the text's places lie
    std::shared_ptr<const Retyping> retyping = nullptr; // in progress
};

// A page that is not open, changed along with a style.
struct OtherPage {
    _LS_OBJID id;
    store::TextRef before, after;
    int pose;
};

// One act of the person that has made a step on each of several pages. The steps share this record.
struct JointAct {
    struct Part {
        _LS_OBJID page;
        bool changesText;
        bool isDone = true; // not undone
    };
    std::vector<Part> parts;
};

// Something done outside the page; called with false to undo it and with true to do it again.
using OutsideAction = std::function<void(bool redo)>;

struct Step {
    int label = 0;
    PageState before, after;
    std::vector<Edit> edits;
    std::vector<OtherPage> otherPages;
    std::vector<OutsideAction> actions;
    std::shared_ptr<JointAct> joint; // or null
    bool modifies = false;           // more than proofing marks have changed

    bool changesPage() const;
    bool changesPicture() const { return before.picture != after.picture; }
    bool changesStyles() const { return before.styles != after.styles; }
    bool changesTextAlone() const { return !changesPicture() && !changesStyles() && actions.empty(); }
    void append(Step next);
};

class UndoList {
public:
    static constexpr size_t levels = 200;

    // A step that may be joined goes into the one before it, if that has its label and has not been sealed.
    void add(Step step, bool joins);
    void seal(int label); // the last step, if it has this label
    void clear();

    void beginGroup(int label, bool keepsAction);
    bool endGroup(); // false when none is open
    bool inGroup() const { return depth > 0; }
    int groupInProgress() const { return inGroup() ? groupLabel : 0; } // its label

    // Move a step to the other list and return it; there must be one.
    Step& undo();
    Step& redo();
    const std::deque<Step>& undoable() const { return done; } // the next step is the last
    const std::deque<Step>& redoable() const { return undone; }
    size_t stepCount() const { return done.size() + undone.size(); }
    bool isEmpty() const { return stepCount() == 0; }
    // Forgets the steps that can no longer be taken, and those that are reached only through them.
    void forgetUpTo(bool (Step::*isGone)() const);
    void letGoOfPictures(); // which the steps have not changed

private:
    void push(Step step);

    std::deque<Step> done, undone;
    bool isOpen = false;
    int depth = 0;
    int groupLabel = 0;
    bool groupKeepsAction = false;
    std::optional<Step> group;
};

} // namespace engine
