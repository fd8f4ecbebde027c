// The undo lists of pages that have been left, until their document closes.
#pragma once

#include "toolkit/engine/editing/UndoList.h"

namespace engine {

class KeptUndoLists {
public:
    static constexpr size_t mostSteps = 10 * UndoList::levels; // of all pages; those left first give way

    // `text` and `picture` are what the steps have led to.
    void keep(const store::PageRef& page, store::TextRef text, const std::shared_ptr<store::Picture>& picture,
              UndoList list);
    // Empty if nothing was kept, or if somebody else has written the page since.
    UndoList take(const store::PageRef& page);
    void clear() { pages.clear(); }

private:
    struct Kept {
        std::weak_ptr<store::Page> page;
        store::TextRef text;
        std::weak_ptr<store::Picture> picture;
        std::shared_ptr<const store::StyleSheet> styles;
        UndoList list;
    };
    std::deque<Kept> pages; // in the order in which they were left
};

} // namespace engine
