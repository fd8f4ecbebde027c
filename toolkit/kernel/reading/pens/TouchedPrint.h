// Print that a pen has run through: a name below a signature, a word that was struck out or stamped over.
// Reading makes nothing of it, or something else, and most of its letters hang together with the strokes. But
// each still has all its ink, and looks like the same letter elsewhere on the page.
#pragma once

#include "toolkit/kernel/reading/pens/Pens.h"

namespace reading {

// What letters look like is learned from the words that were surely read, and nothing is looked for there.
// Beside a guessed or a redacted word a few letters tell enough.
struct TouchedPrint {
    TouchedPrint(const Cutout& sheet, const Pens& pens, const std::vector<RECT>& redacted,
                 const std::vector<RECT>& read, const std::vector<RECT>& guessed);
    std::vector<RECT> letters; // of such words
    std::vector<RECT> strokes; // of pens
};

} // namespace reading
