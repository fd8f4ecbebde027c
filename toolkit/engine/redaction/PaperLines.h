// The lines of a page as they stand on paper. Page analysis may have torn them, or taken a table for columns:
// then the text has their pieces in different places, and a name that runs over a tear in none.
#pragma once

#include "toolkit/engine/tree/PageTree.h"

#include <vector>

namespace engine {

class PaperLines {
public:
    // What may stand between two pieces of a line: no more than between words, or anything, as between
    // columns.
    enum class Gaps { OfWords, Any };
    PaperLines(const PageTree& tree, Gaps gaps);

    bool areWhole() const { return parts.empty(); }
    // The paragraphs that have torn lines, with all that stands in these. `tree` may also be another state of
    // the page, as long as its letters have the same positions.
    store::TextRef textOf(const PageTree& tree) const;
    // Where a passage of that text stands in the page's own: in several places, if it runs over a tear.
    std::vector<LLERange> rangesOf(LLERange passage) const;

private:
    enum class End { Nothing, Blank, Line, Paragraph };
    struct Part {
        LLERange range; // in the page's text
        int start;      // in that of the lines
        End end;
        bool goesOn; // in the page's text, too, from the part before
    };
    std::vector<Part> parts;
};

} // namespace engine
