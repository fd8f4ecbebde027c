// Putting what was found apart, such as a table or a person's zone, among the blocks that page analysis
// found.
#pragma once

#include "toolkit/kernel/reading/ink/Ink.h"
#include "toolkit/kernel/reading/words/Findings.h"

#include <algorithm>

namespace reading {

// Page analysis counts the running head and foot among the columns above and below which they stand. They go
// to the start and the end of the order; the headings and last lines of columns stay with their texts.
// `sheet` tells where its edges are.
void setRunningLinesApart(std::vector<Element>& elements, const RECT& sheet);

// Measured words go back into the line that was read beside them, or on both sides; false where there is
// none.
bool putIntoLine(std::vector<Element>& elements, const std::vector<Word>& words);

// Where something at `place` is read among the blocks: next to its nearest neighbour in the same column.
size_t positionAmong(std::span<const RECT> blocks, const RECT& place);

// `boundsOf` gives an item's place. The newcomers keep their own order.
template <class Item, class Bounds>
void insertInOrder(std::vector<Item>& flow, std::vector<Item> newcomers, Bounds boundsOf) {
    size_t earliest = 0;
    for (Item& item : newcomers) {
        std::vector<RECT> blocks;
        for (const Item& block : flow)
            blocks.push_back(boundsOf(block));
        earliest = std::max(earliest, positionAmong(blocks, boundsOf(item)));
        flow.insert(flow.begin() + ptrdiff_t(earliest++), std::move(item));
    }
}

} // namespace reading
