/*
 * Turns the selection of a view into the fragments and marked words that a verifier shows. The
 * letters around the selection come from the document in twips, become image pixels with the text
 * running from left to right, and go through ChooseExcerpt; its rectangles are then turned back to
 * lie as on the image. The anchor is found separately, in screen pixels, and also tells how much
 * room a popup has on either side.
 */
#include "editor/shell/verifier/VerifierSelection.h"

#include "editor/shell/verifier/PopupVer.h"
#include "editor/shell/verifier/VerifierExcerpt.h"
#include "editor/view/HLEView.h"
#include "frame/text/HLEMeasure.h"
#include "toolkit/engine/LLEUtils.h"

#include <algorithm>

namespace {

constexpr int SCREEN_MARGIN = 50;

// The letters of the selected lines, and of the words that go on beyond them.
CExcerptRequest GetLettersAroundSelection(CHLEView& view, const HM::ImageInfo& image, int nDirection) {
    const LLESelection& selection = *view.GetSelection();
    LLEMoveTo& moveTo = *view.GetMoveTo();
    const LLEObject begin = selection.GetBeginPos(TRUE), end = selection.GetEndPos(TRUE);
    LLEObject first = begin, last = end;
    moveTo.FirstChar(first);
    moveTo.BeginOfWord(first, LLE_WORD_RECOGNISED);
    moveTo.LastChar(last);
    // Asked before the line's last letter, since the place behind it is the next word's.
    LLEObject wordEnd = last;
    wordEnd.side = LLE_BEFORE;
    moveTo.EndOfWord(wordEnd, LLE_WORD_RECOGNISED);
    // The word may go on past the line's last letter, so the later of the two ends counts.
    const int nEnd = std::max(selection.GetTextPosition(last), selection.GetTextPosition(wordEnd));
    const int nFirst = selection.GetTextPosition(first);
    LLELetterArray letters;
    view.GetLLEDocument().GetPageLetters(nFirst, nEnd - nFirst, letters);

    CExcerptRequest request{.nImageWidth = image.width};
    request.nFirstSelected = std::max(selection.GetTextPosition(begin) - nFirst, 0);
    // The end position lies behind the last selected letter, hence the 1. With nFirst 100, a
    // selection from 105 to 109 gives letters 5 to 8; for a caret at 105 the result 4 is raised to
    // 5, equal to the first.
    request.nLastSelected = std::max(selection.GetTextPosition(end) - nFirst - 1, request.nFirstSelected);
    for (INT_PTR i = 0; i < letters.GetSize(); ++i) {
        CRect rect = letters[i].place;
        ScaleTwipsRectToPixels(rect, image.xDpi, image.yDpi, 100);
        LLEUtils::ORIGINALtoHORIZONTAL(nDirection, rect);
        request.letters.push_back({rect, letters[i].unit == u' '});
    }
    // The index would otherwise point behind the last letter; an empty space gives it something to
    // stand on.
    if (request.nFirstSelected == int(request.letters.size())) // the caret is at the line's end
        request.letters.push_back({CRect(0, 0, 0, 0), true});
    return request;
}

// Whether the selection was made backwards: the popup then stands at its end.
bool IsAnchorAtEnd(const LLESelection& selection) {
    // The later end is compared with the end where the selecting stopped: dragged from 20 back to
    // 10, that is 10 < 20. A caret has both at one place and counts as forwards.
    return selection.GetTextPosition(selection.GetEndPos(FALSE)) <
           selection.GetTextPosition(selection.GetEndPos(TRUE));
}

} // namespace

CRect GetAnchorLetter(CHLEView& view) {
    const LLESelection& selection = *view.GetSelection();
    const bool bAtEnd = IsAnchorAtEnd(selection);
    LLEObject letter = bAtEnd ? selection.GetEndPos(TRUE) : selection.GetBeginPos(TRUE);
    if (letter.kind == LLE_OBJECT_LETTER) {
        // Steps from a position between letters to the letter itself: the one before the position
        // at the selection's end, the one behind it at its start.
        letter.index += letter.side - (bAtEnd ? 1 : 0);
        letter.side = bAtEnd ? LLE_AFTER : LLE_BEFORE;
    }
    CRect rect(0, 0, 0, 0);
    view.GetLLEDocument().GetObjectRect(letter, rect);
    view.DocToClient(rect);
    view.ClientToScreen(rect);
    return rect;
}

CVerifierText DescribeSelection(CHLEView& view, const HM::ImageInfo& image, const CVerifierRoom& room) {
    const LLESelection& selection = *view.GetSelection();
    CVerifierText text;
    text.bAnchorAtEnd = IsAnchorAtEnd(selection);
    if (const LLETextAttr* pAttr = selection.GetTextAttr()) {
        // Other directions on the image count as horizontal.
        if (pAttr->image == LLE_DIRECTION_DOWNWARDS || pAttr->image == LLE_DIRECTION_UPWARDS)
            text.nTextDir = pAttr->image;
        text.nTextDir2 = pAttr->shown;
    }

    // A turned popup and a docked verifier are placed as for horizontal text.
    const int nScreenDir = room.bDynamic && !text.IsTurned() ? text.nTextDir : LLE_DIRECTION_HORIZONTAL;
    CRect caret = GetAnchorLetter(view);
    CRect screen = HLEScreen();
    LLEUtils::ORIGINALtoHORIZONTAL(nScreenDir, caret);
    LLEUtils::ORIGINALtoHORIZONTAL(nScreenDir, screen);
    text.ptAnchor = {text.bAnchorAtEnd ? caret.right : caret.left, caret.top};
    LLEUtils::HORIZONTALtoORIGINAL(nScreenDir, text.ptAnchor);

    CExcerptRequest request = GetLettersAroundSelection(view, image, text.nTextDir);
    if (room.bDynamic && room.nSpan == VERIFIER_SPAN_LINE) {
        const auto onImage = [&](int nPixels) {
            // Screen pixels to image pixels: 650 up to the screen's edge leave 600 after the
            // margin, and at 50 % these show 1200 of the image.
            return MulDiv(std::max(nPixels - SCREEN_MARGIN, 0), 100, room.nZoom);
        };
        request.nLeftRoom = onImage(caret.left - screen.left);
        request.nRightRoom = onImage(screen.right - caret.right - CPopupVer::GetButtonSide());
    } else if (room.bDynamic) {
        // The span serves as the number of the gap to stop at: 1 keeps the word alone, 2 lets in
        // one neighbour on each side.
        request.nGapLimit = room.nSpan;
    }

    CExcerpt excerpt = ChooseExcerpt(std::move(request));
    for (auto* pRects : {&excerpt.fragments, &excerpt.words})
        for (CRect& rect : *pRects)
            LLEUtils::HORIZONTALtoORIGINAL(text.nTextDir, rect);
    text.fragments = std::move(excerpt.fragments);
    text.words = std::move(excerpt.words);
    return text;
}
