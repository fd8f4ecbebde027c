// The lines at the top and bottom of pages that belong to no text: page numbers, and what comes back on
// another page but for its number. A word processor's document has them in the headers and footers of its
// sections.
#pragma once

#include "toolkit/engine/formats/PageNumbers.h"
#include "toolkit/store/Document.h"

#include <map>
#include <string>
#include <vector>

namespace engine {

class RunningLines {
public:
    explicit RunningLines(const store::PageList& pages);

    // The boxes of such a line of the page, from left to right; most pages have none.
    std::vector<store::NodeRef> atTop(const store::PageText& page) const { return find(page, true); }
    std::vector<store::NodeRef> atBottom(const store::PageText& page) const { return find(page, false); }
    CountedPage countOf(const store::PageText& page) const;

private:
    std::vector<store::NodeRef> find(const store::PageText& page, bool top) const;

    struct Seen {
        const store::PageText* page;
        std::u16string text; // with a sign for each number
        int distance;        // from that edge of the paper
        bool top;
    };
    std::vector<Seen> seen;
    std::map<const store::PageText*, CountedPage> counts;
};

} // namespace engine
