// Which letters around the caret the verifier shows, and where they lie on the page image. No window or
// engine is needed here. All rectangles are image pixels, turned so that the text runs from left to right.
#pragma once

#include "platform/mfc/Graphics.h"

#include <climits>
#include <vector>

struct CExcerptLetter {
    CRect rect; // empty for a letter that was typed
    bool bSpace = false;
};

struct CExcerptRequest {
    std::vector<CExcerptLetter> letters;
    int nFirstSelected = 0, nLastSelected = 0;     // equal for a caret
    int nLeftRoom = INT_MAX, nRightRoom = INT_MAX; // on either side of the first selected letter
    int nGapLimit = INT_MAX;                       // each side ends at this gap between words
    int nImageWidth = INT_MAX;
};

struct CExcerpt {
    std::vector<CRect> fragments; // one for each line; none when there is no ink to show
    std::vector<CRect> words;     // the selected part of each fragment, or empty
};

CExcerpt ChooseExcerpt(CExcerptRequest request);

// Whether they overlap by more than 60 % of the smaller one. The order of their corners doesn't matter.
bool DoMostlyOverlap(CRect one, CRect other);
