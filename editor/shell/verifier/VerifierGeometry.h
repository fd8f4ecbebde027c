// Where the verifier's windows put which part of the page image. No window is needed here.
#pragma once

#include "platform/mfc/Graphics.h"
#include "toolkit/engine/LLERecords.h"

#include <vector>

// What a verifier is to show. Rectangles are pixels of the page image.
struct CVerifierText {
    CPoint ptAnchor;           // on the screen; the dynamic verifier stands above it
    BOOL bAnchorAtEnd = FALSE; // it is the end of the marked words that stands there, not their start
    std::vector<CRect> fragments;
    std::vector<CRect> words;                 // one for each fragment; an empty one marks nothing
    int nTextDir = LLE_DIRECTION_HORIZONTAL;  // on the image
    int nTextDir2 = LLE_DIRECTION_HORIZONTAL; // in the editor; where they differ the picture is turned

    bool IsTurned() const { return nTextDir != nTextDir2; }
};

// The composed picture, in its own pixels; its text runs as on the image.
struct CVerifierLayout {
    struct CPiece {
        CRect source; // on the image
        CRect place;
        std::vector<CRect> words;
    };
    CSize size;
    std::vector<CPiece> pieces;
    std::vector<CRect> separators;
    int nAnchor = 0; // along the text, from the picture's start to the anchored end of the marked words
};

// The fragments side by side, with room for a close button of this size.
CVerifierLayout LayOutDynamicVerifier(const CVerifierText& text, int nZoom, int nButtonSide);
CRect PlaceDynamicVerifier(const CVerifierText& text, const CVerifierLayout& layout, CSize border,
                           int cxScreen);

// The part of the image that a docked verifier shows: it stays at `ptFormer` while the word is in view.
CRect ChooseVerifierView(const CVerifierText& text, CPoint ptFormer, CSize client, int nZoom, CSize image);
CVerifierLayout LayOutDockedVerifier(const CVerifierText& text, const CRect& view, int nZoom);

// ---- the image fragment of the proofreading dialog ----

CRect TwipsToImagePixels(const RECT& twips, int nDpiX, int nDpiY);

struct CFragmentLayout {
    CRect source;      // the part of the image that fits into the area around the fragment
    CRect destination; // where it is drawn
    CRect fragment;    // in the middle of the area
};
CFragmentLayout CalcFragmentLayout(const CRect& image, const CRect& fragment, double dScale,
                                   const CRect& area);
