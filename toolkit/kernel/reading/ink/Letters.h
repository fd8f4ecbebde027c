// How large a letter may be, and which pieces of ink have that size. Lengths are pixels.
#pragma once

#include "toolkit/kernel/reading/ink/Cutout.h"

#include <algorithm>
#include <optional>

namespace reading {

inline int lowestLetter(int dpi) { return dpi / 30; } // of fine print, without dots and accents
inline int highestPrint(int dpi) { return dpi / 3; }  // of running text and its headings
inline int highestTitle(int dpi) { return 3 * dpi; }

// Whether they stand in one line: they share most of the lower one's height.
inline bool areLevel(const RECT& one, const RECT& other) {
    const int shared = std::min(one.bottom, other.bottom) - std::max(one.top, other.top);
    return 2 * shared > std::min(heightOf(one), heightOf(other));
}

// Those of running text, without dots and accents.
bool hasLetterSize(const RECT& piece, int dpi);
size_t countLetters(const Pixels& ink, int dpi);
// At which ordinary print would have letters of that height; nothing without text.
std::optional<int> dpiByLetters(const Pixels& ink);

std::vector<RECT> lettersOn(const Pixels& ink, int lowest, int highest); // by their heights

int baselineOf(const std::vector<RECT>& letters); // of one word or line
int usualHeightOf(const std::vector<RECT>& letters);
// As those of a line do, and are of about one height. The light spots of a photograph don't.
bool standOnOneBase(const std::vector<RECT>& letters);

struct LetterLine {
    RECT box;
    std::vector<RECT> letters; // from left to right
};
std::vector<LetterLine> linesOf(std::vector<RECT> letters);

// All signs of printed lines, to be asked what stands beside a place.
struct LineLetters {
    explicit LineLetters(const Cutout& sheet);

    // Those that begin from `left` up to `right`.
    std::span<const RECT> between(LONG left, LONG right) const;

    std::vector<RECT> all; // from left to right, with dots and accents
    int height = 0;        // the usual one, of most small letters
};

} // namespace reading
