// The lines at the top and bottom of pages that belong to no text: page numbers, and what comes back on
// another page but for its number. A word processor's document has them in the headers and footers of its
// sections.
#pragma once

#include "toolkit/engine/formats/PageNumbers.h"
#include "toolkit/store/Document.h"

#include <map>
#include <optional>
#include <vector>

namespace engine {

struct PageParts {
    std::vector<store::NodeRef> header, text, footer; // header and footer are text boxes and rule lines
    CountedPage count;
};

class RunningLines {
public:
    explicit RunningLines(const store::PageList& pages);

    PageParts partsOf(const store::PageText& page) const;

private:
    struct Place {
        std::optional<int> header, footer; // how far they reach from the paper's edges
        CountedPage count;
    };
    std::map<const store::PageText*, Place> places;
};

} // namespace engine
