/*
 * Compares two texts by trimming what they share at either end, filling a table of edit counts for
 * the middle parts from their ends backwards, and walking it forwards along a shortest path.
 * Neighbouring edits on that path merge into one difference. The call on cells first turns letters
 * into texts, and then writes the lengths found back into the cells.
 */
#include "toolkit/learn/Alignment.h"

#include <algorithm>
#include <string>
#include <utility>

namespace learn {

namespace {

// 4,194,304 cells: two middle parts of 2047 letters each just fit.
constexpr size_t largestTable = 4 << 20; // what is longer than this allows counts as one difference

} // namespace

std::vector<Difference> differences(std::u16string_view one, std::u16string_view other) {
    const auto common = [](auto first, auto last, auto otherFirst, auto otherLast) {
        return size_t(std::mismatch(first, last, otherFirst, otherLast).first - first);
    };
    const size_t head = common(one.begin(), one.end(), other.begin(), other.end());
    one.remove_prefix(head);
    other.remove_prefix(head);
    // Taken after the common start is gone, or "aa" against "a" would count the one letter at both
    // ends.
    const size_t tail = common(one.rbegin(), one.rend(), other.rbegin(), other.rend());
    one.remove_suffix(tail);
    other.remove_suffix(tail);
    const size_t rows = one.size(), columns = other.size();
    if ((rows + 1) * (columns + 1) > largestTable)
        return {{int(head), int(rows), int(head), int(columns)}};

    // The number of edits between the texts from these positions on.
    std::vector<int> table((rows + 1) * (columns + 1));
    const auto edits = [&](size_t i, size_t k) -> int& { return table[i * (columns + 1) + k]; };
    for (size_t i = rows + 1; i-- > 0;)
        for (size_t k = columns + 1; k-- > 0;)
            edits(i, k) = i == rows || k == columns ? int(rows - i + columns - k)
                          : one[i] == other[k]
                              ? edits(i + 1, k + 1)
                              : 1 + std::min({edits(i + 1, k + 1), edits(i + 1, k), edits(i, k + 1)});

    std::vector<Difference> found;
    bool isOpen = false;
    for (size_t i = 0, k = 0; i < rows || k < columns;) {
        const bool bothGoOn = i < rows && k < columns;
        if (bothGoOn && one[i] == other[k]) {
            isOpen = false;
            ++i, ++k;
            continue;
        }
        if (!std::exchange(isOpen, true))
            found.push_back({int(head + i), 0, int(head + k), 0});
        // Where the letters differ, a neighbouring cell is lower by one, and a step to it stays on
        // a shortest path. "burn" against "bum" leaves "rn" and "m": a substitution, then a
        // deletion, give {2, 2, 2, 1}.
        const bool substitutes = bothGoOn && edits(i + 1, k + 1) < edits(i, k);
        const bool deletes = !substitutes && i < rows && edits(i + 1, k) < edits(i, k);
        if (substitutes || deletes)
            ++i, ++found.back().count;
        if (!deletes)
            ++k, ++found.back().otherCount;
    }
    return found;
}

} // namespace learn

void LearnAlignLetters(LearnAlignCell* one, int oneLength, LearnAlignCell* other, int otherLength) {
    const auto takeText = [](LearnAlignCell* cells, int length) {
        std::u16string text;
        for (int i = 0; i < length; ++i) {
            text += char16_t(cells[i].let);
            cells[i].n = 0;
        }
        return text;
    };
    for (const auto& difference :
         learn::differences(takeText(one, oneLength), takeText(other, otherLength))) {
        // An empty stretch may start just past the last cell, so its side is not written.
        if (difference.count > 0)
            one[difference.first].n = WORD(difference.count);
        if (difference.otherCount > 0)
            other[difference.otherFirst].n = WORD(difference.otherCount);
    }
}
