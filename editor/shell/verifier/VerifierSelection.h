// From the selection of a view to the parts of the page image that a verifier shows for it.
#pragma once

#include "editor/shell/verifier/VerifierGeometry.h"
#include "toolkit/framework/Image.h"

class CHLEView;

// How much text the popup shows.
inline constexpr int VERIFIER_SPAN_WORD = 1, VERIFIER_SPAN_THREEWORDS = 2, VERIFIER_SPAN_LINE = 0x7FFFFFFF;

struct CVerifierRoom {
    bool bDynamic; // a docked verifier takes the selected lines whole
    int nSpan;
    int nZoom;
};

// Without fragments when the selection has no ink.
CVerifierText DescribeSelection(CHLEView& view, const HM::ImageInfo& image, const CVerifierRoom& room);

// The letter above which the popup stands, on the screen.
CRect GetAnchorLetter(CHLEView& view);
