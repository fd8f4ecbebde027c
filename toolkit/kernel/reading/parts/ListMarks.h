// The marks before the items of a list: bullets, dashes, and numbers such as "2.", "b)" or "4.1". The wide
// gap behind them misleads the recognition library about the blanks of the line, or makes a column of them.
// So they are taken out before reading, numbers are read apart, and then each is put before its item.
#pragma once

#include "toolkit/kernel/reading/ink/Cutout.h"
#include "toolkit/kernel/reading/words/Findings.h"

namespace reading {

// What hangs out before a text.
struct ListMark {
    RECT place;                   // in pixels
    LONG item;                    // where the text begins
    bool hangsOut = false;        // the text goes on below and begins there, too
    std::vector<Word> words = {}; // measured; none until it is read
};

// What looks like marks: two or more before texts that begin one below the other, or one that hangs out.
std::vector<ListMark> findListMarks(const Cutout& sheet);
// A cutout with nothing but marks. Close to its number, a bracket is read as a part of it: "(3)" as "8)".
Cutout withBracketsApart(const Cutout& marks);
// Takes the words that were read at their places, measured as on the sheet.
void takeWords(std::vector<ListMark>& marks, const std::vector<Line>& read, const Cutout& sheet);
// A series proves that numbers count items, or a single one that hangs out. Others are left out.
void settleNumbers(std::vector<ListMark>& marks, const Cutout& sheet);

Cutout withoutListMarks(const Cutout& sheet, const std::vector<ListMark>& marks);
// Returns those that found no text.
std::vector<Line> putBeforeItems(std::vector<Element>& elements, const std::vector<ListMark>& marks,
                                 const Cutout& sheet);

} // namespace reading
