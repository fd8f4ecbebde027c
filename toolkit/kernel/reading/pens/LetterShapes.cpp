/*
 * Packs the ink of a page into 64-bit rows and cuts letters out of them as two masks, one of the
 * ink and one of the blank paper near it. The list of a letter's shapes grows only by distinct
 * ones that aren't there yet; the others raise a count.
 */
#include "toolkit/kernel/reading/pens/LetterShapes.h"

namespace reading {
namespace {

int countOf(const std::vector<uint64_t>& rows) {
    int count = 0;
    for (const uint64_t row : rows)
        count += std::popcount(row);
    return count;
}

// With a pixel more on all sides.
std::vector<uint64_t> thickened(const std::vector<uint64_t>& rows) {
    std::vector<uint64_t> result;
    for (size_t y = 0; y < rows.size(); ++y) {
        const uint64_t near = rows[y] | (y > 0 ? rows[y - 1] : 0) | (y + 1 < rows.size() ? rows[y + 1] : 0);
        result.push_back(near | near << 1 | near >> 1);
    }
    return result;
}

} // namespace

// The spare words let from() read the word after the one it starts in, even at the last column.
InkRows::InkRows(const Pixels& ink) : size{ink.width(), ink.height()}, perRow(size.cx / rowBits + 2) {
    const size_t bytes = size_t(size.cx + 7) / 8;
    std::vector<uint8_t> rows(bytes * size_t(size.cy));
    ink.toRows(rows.data(), bytes);
    words.resize(size_t(perRow) * size_t(size.cy));
    // The first byte goes into the highest bits. Byte 9 of a row lands in its second word, shifted
    // by 48.
    for (size_t i = 0; i < rows.size(); ++i)
        words[i / bytes * size_t(perRow) + i % bytes / 8] |= uint64_t(rows[i]) << (56 - i % bytes % 8 * 8);
}

LetterShape::LetterShape(const InkRows& page, const RECT& letter, int baseline, int margin)
    : size{widthOf(letter) + 2 * margin, heightOf(letter) + 2 * margin},
      below(letter.bottom + margin - baseline) {
    std::vector<uint64_t> all;
    for (int y = 0; y < size.cy; ++y) {
        all.push_back(page.from(letter.left - margin, letter.top - margin + y) & firstBits(size.cx));
        const bool isIn = y >= margin && y < size.cy - margin;
        ink.push_back(isIn ? all.back() & firstBits(size.cx - margin) & ~firstBits(margin) : 0);
    }
    // Made from all ink in the frame, so that neighbouring letters and soft edges don't count as
    // paper.
    const std::vector<uint64_t> soft = thickened(all);
    paper = ink;
    // With a margin of 2, paper is what lies 2 or 3 pixels from the ink.
    for (int i = 0; i <= margin; ++i)
        paper = thickened(paper);
    for (size_t y = 0; y < paper.size(); ++y)
        paper[y] &= ~soft[y] & firstBits(size.cx);
    inked = countOf(ink);
    blank = countOf(paper);
    top = ink[size_t(margin)];
    foot = ink[ink.size() - 1 - size_t(margin)];
    const uint64_t middle = ink[ink.size() / 2];
    // An empty middle row gives 64 here, which isDistinct refuses.
    anchor = {std::countl_zero(middle), LONG(ink.size() / 2)};
}

bool LetterShape::isDistinct() const {
    // Ink and blank paper must both exist, since likeness divides by their numbers.
    return 100 * inked < 55 * size.cx * size.cy && blank > 0 && anchor.x < rowBits;
}

bool LetterShape::isSame(const LetterShape& other) const {
    if (std::abs(size.cx - other.size.cx) > 1 || std::abs(size.cy - other.size.cy) > 1)
        return false;
    int differing = 0;
    for (size_t y = 0; y < std::min(ink.size(), other.ink.size()); ++y)
        differing += std::popcount(ink[y] ^ other.ink[y]);
    // A shape with 100 pixels of ink may differ in 24 at most.
    return 4 * differing < inked;
}

void add(std::vector<LetterShape>& shapes, LetterShape shape) {
    const auto same =
        std::ranges::find_if(shapes, [&](const LetterShape& each) { return each.isSame(shape); });
    if (same != shapes.end())
        ++same->count;
    else if (shape.isDistinct())
        shapes.push_back(std::move(shape));
}

} // namespace reading
