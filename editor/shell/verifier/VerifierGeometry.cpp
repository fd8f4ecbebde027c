/*
 * Works out where pieces of the page image go in the verifier's pictures, and where the popup
 * stands on the screen. For the popup, LayOutDynamicVerifier composes the picture first, and
 * PlaceDynamicVerifier then needs that layout's size and nAnchor. For a docked verifier,
 * ChooseVerifierView picks the part of the image and LayOutDockedVerifier places it. No state is
 * kept between calls.
 */
#include "editor/shell/verifier/VerifierGeometry.h"

#include "toolkit/engine/LLEUtils.h"
#include "toolkit/support/PixelUtils.h"

namespace {

constexpr int MARGIN = 2;        // around the picture, and between the window and its anchor
constexpr int FRAGMENT_GAP = 10; // with a line in its middle

// Takes the shape by value, because the LLEUtils function changes its argument in place; so the
// result can stand inside an expression.
template <class Shape>
Shape ToHorizontal(int nDirection, Shape shape) {
    LLEUtils::ORIGINALtoHORIZONTAL(nDirection, shape);
    return shape;
}

template <class Shape>
Shape ToOriginal(int nDirection, Shape shape) {
    LLEUtils::HORIZONTALtoORIGINAL(nDirection, shape);
    return shape;
}

// Each edge is scaled by itself and rounded to the nearest pixel, so rectangles that share an edge
// still share it afterwards. At 50 %, an edge at 101 goes to 51.
CRect Zoomed(const CRect& rect, int nZoom) {
    return {MulDiv(rect.left, nZoom, 100), MulDiv(rect.top, nZoom, 100), MulDiv(rect.right, nZoom, 100),
            MulDiv(rect.bottom, nZoom, 100)};
}

// Where `rect` lies in a picture of `source` whose corner is at `corner`.
CRect PlaceIn(const CRect& rect, const CRect& source, CPoint corner, int nZoom) {
    // The source's corner is taken off before scaling, so it lands exactly on `corner`.
    return Zoomed(rect - source.TopLeft(), nZoom) + corner;
}

int ToImagePixels(int nTwips, int nDpi, double dRounding) {
    return int(double(nTwips) * nDpi / 1440 + dRounding);
}

} // namespace

// All is laid out as if the text ran from left to right, and then turned as a whole.
CVerifierLayout LayOutDynamicVerifier(const CVerifierText& text, int nZoom, int nButtonSide) {
    const int nDirection = text.nTextDir;
    const int nButtonRoom = nButtonSide + MARGIN;
    // The button is in the window's upper right corner, where text that runs downwards begins.
    const bool bButtonFirst = nDirection == LLE_DIRECTION_DOWNWARDS && !text.IsTurned();

    CVerifierLayout layout;
    // x is where the next piece begins. At 50 %, a first source 200 wide takes it from 2 to 102;
    // the line then stands at 107 and the second piece begins at 112.
    int x = MARGIN + (bButtonFirst ? nButtonRoom : 0), nBottom = MARGIN;
    for (size_t i = 0; i < text.fragments.size(); ++i) {
        if (i > 0) {
            // The height stays 0 until the tallest fragment is known.
            layout.separators.emplace_back(x + FRAGMENT_GAP / 2, 0, x + FRAGMENT_GAP / 2 + 1, 0);
            x += FRAGMENT_GAP;
        }
        const CRect source = ToHorizontal(nDirection, text.fragments[i]);
        CVerifierLayout::CPiece piece{text.fragments[i], PlaceIn(source, source, {x, MARGIN}, nZoom)};
        if (i < text.words.size() && !text.words[i].IsRectEmpty())
            piece.words.push_back(
                PlaceIn(ToHorizontal(nDirection, text.words[i]), source, {x, MARGIN}, nZoom));
        x = piece.place.right;
        nBottom = std::max(nBottom, int(piece.place.bottom));
        layout.pieces.push_back(std::move(piece));
    }

    const CRect whole(0, 0, x + MARGIN + (bButtonFirst ? 0 : nButtonRoom), nBottom + MARGIN);
    const CRect turned = ToOriginal(nDirection, whole);
    // Turning may carry the picture away from the origin; taking off the corner of the turned
    // whole brings it back.
    const auto turn = [&](CRect& rect) { rect = ToOriginal(nDirection, rect) - turned.TopLeft(); };
    CRect marked;
    for (CVerifierLayout::CPiece& piece : layout.pieces) {
        turn(piece.place);
        for (CRect& word : piece.words) {
            // A mark covers the height of the tallest fragment. It joins `marked` before it is
            // turned, since nAnchor is measured along the text.
            word.top = MARGIN;
            word.bottom = nBottom;
            marked |= word;
            turn(word);
        }
    }
    for (CRect& separator : layout.separators) {
        separator.bottom = whole.bottom;
        turn(separator);
    }
    layout.size = turned.Size();
    layout.nAnchor = text.bAnchorAtEnd ? marked.right : marked.left;
    return layout;
}

CRect PlaceDynamicVerifier(const CVerifierText& text, const CVerifierLayout& layout, CSize border,
                           int cxScreen) {
    const int nDirection = text.IsTurned() ? int(LLE_DIRECTION_HORIZONTAL) : text.nTextDir;
    const CSize picture =
        text.IsTurned() ? CSize(layout.size.cy, layout.size.cx) : ToHorizontal(nDirection, layout.size);
    const CSize size = picture + border + border;
    const CPoint anchor = ToHorizontal(nDirection, text.ptAnchor);
    // The marked end comes to stand over the anchor, and the window ends MARGIN above it. With the
    // anchor at (500, 300), nAnchor 40, a border of 3 and a height of 30, the corner is (457,
    // 268).
    CRect window =
        ToOriginal(nDirection, CRect(anchor - CSize(layout.nAnchor + border.cx, size.cy + MARGIN), size));
    if (!text.IsTurned() && window.right > cxScreen)
        window.OffsetRect(cxScreen - window.right, 0);
    return window;
}

CRect ChooseVerifierView(const CVerifierText& text, CPoint ptFormer, CSize client, int nZoom, CSize image) {
    std::vector<CRect> words = text.words;
    std::erase_if(words, [](const CRect& word) { return word.right == 0; });
    // The client area in image pixels: 400 by 200 at 50 % shows 800 by 400.
    CRect view(ptFormer, CSize(MulDiv(client.cx, 100, nZoom), MulDiv(client.cy, 100, nZoom)));
    if (!words.empty()) {
        // The marked word at the end away from the anchor is the one to keep in view.
        const CRect& word = text.bAnchorAtEnd ? words.front() : words.back();
        if ((word & view) != word)
            view.MoveToXY(std::max<int>(word.CenterPoint().x - view.Width() / 2, 0),
                          std::max<int>(word.CenterPoint().y - view.Height() / 2, 0));
    }
    // At the right and lower edges of the image the view gets smaller; it isn't pushed back.
    return view & CRect(CPoint(), image);
}

CVerifierLayout LayOutDockedVerifier(const CVerifierText& text, const CRect& view, int nZoom) {
    const CPoint corner(MARGIN, MARGIN);
    CVerifierLayout::CPiece piece{view, PlaceIn(view, view, corner, nZoom)};
    for (const CRect& word : text.words)
        if (!word.IsRectEmpty())
            piece.words.push_back(PlaceIn(word, view, corner, nZoom));
    return {piece.place.Size() + CSize(2 * MARGIN, 2 * MARGIN), {piece}};
}

// Left and top are cut down and right and bottom rounded, so that little ink is lost: at 300 dpi,
// 100 twips are 20.83 pixels, which gives 20 as a left edge and 21 as a right one.
CRect TwipsToImagePixels(const RECT& twips, int nDpiX, int nDpiY) {
    return {ToImagePixels(twips.left, nDpiX, 0), ToImagePixels(twips.top, nDpiY, 0),
            ToImagePixels(twips.right, nDpiX, 0.5), ToImagePixels(twips.bottom, nDpiY, 0.5)};
}

CFragmentLayout CalcFragmentLayout(const CRect& image, const CRect& fragment, double dScale,
                                   const CRect& area) {
    const CRect scaledImage(image.left, image.top, int(image.right * dScale + 0.5),
                            int(image.bottom * dScale + 0.5));
    const CRect scaledFragment = MapRect(image, scaledImage, fragment);
    // The way from the scaled image to the area. The area is taken back by it, clipped to the
    // image and mapped to unscaled pixels for the source; the clipped part moved forward again is
    // the destination.
    const CSize toArea = area.CenterPoint() - scaledFragment.CenterPoint();
    const CRect shown = (area - toArea) & scaledImage;
    return {MapRect(scaledImage, image, shown), shown + toArea, scaledFragment + toArea};
}
