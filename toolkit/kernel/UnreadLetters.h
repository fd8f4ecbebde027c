// What a page shows and its text lacks.
#pragma once

#include "toolkit/store/Picture.h"

#include <functional>
#include <memory>
#include <string>
#include <vector>

// A page's print and the pens that have run through it. Finding them takes longer than any question about
// them. For any thread; throws std::bad_alloc.
struct PennedPrint;
std::shared_ptr<const PennedPrint> KernelFindPens(const store::Picture& picture);

struct UnreadLetters { // places in twips of the page
    std::vector<RECT> all;
    std::vector<RECT> lightLines; // on a dark ground, also where reading takes that for a photograph
    std::vector<RECT> pieces;     // of ink that hang together: a clear letter, or what a pen has joined
    std::vector<RECT> touched;    // of words that a pen has run through, where nothing was surely read
    std::vector<RECT> strokes;    // of pens
    std::vector<RECT> slanting;   // of stamps, also where reading has made other words of them
    bool hasBlackBars = false;    // of a redaction; words beside them may be misread
    std::shared_ptr<const PennedPrint> print = {}; // in which they were found
};

// `all` is the ink that looks like letters and that none of these words covers, neither the ones that were
// surely read nor the guesses. For any thread; throws std::bad_alloc.
UnreadLetters KernelFindUnreadLetters(const store::Picture& picture, const std::vector<RECT>& words,
                                      const std::vector<RECT>& guesses = {});

struct ReadWord {
    std::u16string signs;
    std::vector<RECT> places; // of each, in twips of the page
};
// Whether one of the names stands under a pen, all of it. What letters look like is learned from the words
// that were surely read. For any thread; throws std::bad_alloc. Stops, without one, when `goesOn` says no.
bool KernelHasNameUnderPen(const PennedPrint& print, std::vector<ReadWord> words,
                           const std::vector<std::u16string>& names, const std::function<bool()>& goesOn);
