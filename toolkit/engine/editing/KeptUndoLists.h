// The undo lists of pages that have been left. Leaving a page normally ends its list. But the proofreader and
// Replace All go on to other pages by themselves, so what they did there can still be undone on coming back.
#pragma once

#include "toolkit/engine/editing/UndoList.h"

namespace engine {

class KeptUndoLists {
public:
    static constexpr size_t mostSteps = 10 * UndoList::levels; // of all pages; those left first give way

    // `text` is the state of the page to which the steps have led.
    void keep(const store::PageRef& page, store::TextRef text, const UndoList& list);
    // Empty if nothing was kept, or if somebody else has written the page since.
    UndoList take(const store::PageRef& page);
    void clear() { pages.clear(); }

private:
    struct Kept {
        std::weak_ptr<store::Page> page;
        store::TextRef text;
        UndoList list;
    };
    std::deque<Kept> pages; // in the order in which they were left
};

} // namespace engine
