// What is selected on one state of a page: two objects and what follows from them.
#pragma once

#include "toolkit/engine/tree/PageEditor.h"
#include "toolkit/engine/tree/Tables.h"

#include <optional>

namespace engine {

struct Selection {
    int type = LLE_SELECTION_NONE;
    LLEObject anchor, cursor; // of text: letters, or a picture or rule line with which it begins or ends
    LLERange range;           // in order; of cells: from the first to the last, with all between
    LONG node = 0;            // number of the picture or field, or of the table whose cells are selected
    CellBlock cells;
    std::vector<LONG> beside; // numbers of further elements that are selected with that one

    // None when one of the objects is gone.
    static std::optional<Selection> between(const PageTree& tree, LLEObject anchor, LLEObject cursor);
    static Selection ofText(const PageTree& tree, int anchor, int cursor);
    static Selection caretAt(const PageTree& tree, int position) { return ofText(tree, position, position); }

    Selection following(const PageTree& before, const PageTree& changed, std::span<const Edit> edits) const;

    bool hasText() const { return type & (LLE_SELECTION_TEXT | LLE_SELECTION_CARET | LLE_SELECTION_CELLS); }
    std::vector<LLERange> ranges(const PageTree& tree) const; // one, or one for each cell; none without text
    std::vector<LLELetter> letters(const PageTree& tree) const; // with tabs and paragraph ends between cells
    // Those that are selected as such, or the pictures, rule lines and whole tables that selected text runs
    // across; in reading order.
    std::vector<const NodePlace*> elements(const PageTree& tree) const;
    // What copying takes: LLE_SELECTION_ bits, which tell of elements what they hold, and the text.
    int copiedTypes(const PageTree& tree) const;
    std::vector<LLERange> copiedRanges(const PageTree& tree) const;
    // The touched paragraphs; text that ends at the start of a paragraph does not touch it.
    std::vector<LLERange> paragraphRanges(const PageTree& tree) const;
    // The table whose cells are selected, or one cell of which holds the caret or all that is selected; else
    // null. The next two are of that table, and there must be one.
    const store::TextNode* table(const PageTree& tree) const;
    const store::TextNode& cell(const PageTree& tree) const; // with the cursor
    CellBlock block(const PageTree& tree) const;
    LLERange link(const PageTree& tree) const; // the whole link that holds the caret or text; {-1, -1}
    bool isAllRedacted(const PageTree& tree) const;
    bool operator==(const Selection&) const = default;
};

} // namespace engine
