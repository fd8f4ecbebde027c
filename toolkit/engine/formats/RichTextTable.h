// Collects the rows of a rich text table and makes a grid of them. In rich text every row has its own cell
// edges, and a merged cell is a run of flagged ones; our tables have one grid, in which cells span.
#pragma once

#include "toolkit/engine/formats/RichTextDefinitions.h"
#include "toolkit/store/PageText.h"

namespace engine::rtf {

class TableCollector {
public:
    // The words that define a row. They hold for the following rows too. False for any other word.
    bool apply(const Item& word, const Definitions& definitions);
    void addParagraph(store::ParagraphRef paragraph);
    void endCell();
    void endRow();

    bool isInRow() const { return !contents.empty() || !paragraphs.empty(); }
    bool isEmpty() const { return rows.empty() && !isInRow(); }
    // The table of the rows so far, which are then forgotten. Throws Damaged for one that is too large.
    store::NodeRef finish();

private:
    struct CellFormat {
        int right = 0;
        bool joinsLeft = false, joinsAbove = false;
        std::optional<int> padding[2]; // left and right, where the cell has its own
        int alignment = LLE_CELL_TOP, direction = LLE_DIRECTION_HORIZONTAL;
        LLEBorderAttr border{.scope = LLE_SCOPE_CELL, .lines = std::vector<LLELineDesc>(LLE_SIDE_COUNT)};
    };
    struct Cell {
        CellFormat format;
        std::vector<store::ParagraphRef> paragraphs;
    };
    struct Row {
        int height;
        int padding; // the least of its cells, on both sides together
        std::vector<Cell> cells;
    };

    bool applyToPadding(const Item& word);
    bool applyToLine(const Item& word, const Definitions& definitions);
    bool applyToShading(const Item& word, const Definitions& definitions);
    std::vector<int> columnEdges() const;

    // The definition of a row.
    int left = 0, height = 0;
    int padding[2] = {}; // left and right, of cells without their own
    std::vector<CellFormat> formats;
    CellFormat next;
    std::optional<int> side; // of `next`, which the line words describe

    std::vector<store::ParagraphRef> paragraphs;            // of the open cell
    std::vector<std::vector<store::ParagraphRef>> contents; // of the open row
    std::vector<Row> rows;
};

} // namespace engine::rtf
