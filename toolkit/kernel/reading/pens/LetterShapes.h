// What the letters of a page look like, so that the same letter is found again where a pen has run through
// it. Lengths are pixels.
#pragma once

#include "toolkit/kernel/reading/ink/Cutout.h"

#include <algorithm>
#include <bit>
#include <optional>
#include <utility>

namespace reading {

constexpr int rowBits = 64; // the widest letter

inline uint64_t firstBits(int count) { return ~uint64_t(0) << (rowBits - count); }

// Ink whose rows can be compared 64 pixels at once, the leftmost in the highest bit.
class InkRows {
public:
    explicit InkRows(const Pixels& ink);

    uint64_t from(int x, int y) const {
        if (y < 0 || y >= size.cy || x < 0 || x >= size.cx)
            return 0;
        const uint64_t* const word = &words[size_t(y) * size_t(perRow) + size_t(x / rowBits)];
        const int shift = x % rowBits;
        return shift ? word[0] << shift | word[1] >> (rowBits - shift) : word[0];
    }
    template <class Visit>
    void eachPixel(const Visit& visit) const {
        for (size_t i = 0; i < words.size(); ++i)
            for (uint64_t rest = words[i]; rest; rest &= rest - 1)
                visit(POINT{LONG(i % size_t(perRow)) * rowBits + rowBits - 1 - std::countr_zero(rest),
                            LONG(i / size_t(perRow))});
    }

private:
    SIZE size;
    int perRow;
    std::vector<uint64_t> words;
};

// A letter with the paper along its strokes. The strokes of a pen are thicker.
struct LetterShape {
    LetterShape(const InkRows& page, const RECT& letter, int baseline, int margin);

    bool isDistinct() const; // no bar or blot
    bool isSame(const LetterShape& other) const;

    // Where it would stand if its anchor were that pixel.
    POINT cornerAt(POINT pixel) const { return {pixel.x - anchor.x, pixel.y - anchor.y}; }
    int baselineAt(POINT corner) const { return int(corner.y) + int(size.cy) - below; }

    struct Flaws {   // numbers of pixels
        int lost;    // ink that isn't there, nor beside it: edges differ from letter to letter
        int covered; // paper that isn't blank
    };
    // Nothing where there are more of either.
    std::optional<Flaws> flawsAt(const InkRows& page, POINT corner, Flaws most) const {
        Flaws flaws{};
        uint64_t above = page.from(corner.x, corner.y - 1), row = page.from(corner.x, corner.y);
        for (int y = 0; y < size.cy; ++y) {
            const uint64_t next = page.from(corner.x, corner.y + y + 1);
            flaws.lost += std::popcount(ink[size_t(y)] & ~(above | row | row << 1 | row >> 1 | next));
            flaws.covered += std::popcount(paper[size_t(y)] & row);
            if (flaws.lost > most.lost || flaws.covered > most.covered)
                return {};
            above = std::exchange(row, next);
        }
        return flaws;
    }
    // From 0 to 1, as the parts of its ink and its paper that are there rise within these ranges.
    struct Range {
        double from, to;
    };
    double likeness(Flaws flaws, Range ofInk, Range ofPaper) const {
        const auto within = [](double part, Range range) {
            return std::clamp((part - range.from) / (range.to - range.from), 0.0, 1.0);
        };
        return within(1 - double(flaws.lost) / inked, ofInk) *
               within(1 - double(flaws.covered) / blank, ofPaper);
    }

    SIZE size;
    int below, inked, blank, count = 1;
    std::vector<uint64_t> ink, paper;
    uint64_t top, foot; // rows of its ink
    POINT anchor;       // has ink
};

// Counts one that is there already.
void add(std::vector<LetterShape>& shapes, LetterShape shape);

} // namespace reading
