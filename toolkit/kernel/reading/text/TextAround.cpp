/*
 * Cuts a step out of a text box where a picture overlaps it, and widens the lines beside such a
 * step so that they can be compared with the full ones. leaveRoomForPictures changes the shapes in
 * place. linesWithoutStep works on a copy of the lines and reads the step back from the rectangles
 * of the shape, so it has to run after the cut.
 */
#include "toolkit/kernel/reading/text/TextAround.h"

#include "toolkit/kernel/reading/ink/Ink.h"

#include <algorithm>

namespace reading {
namespace {

constexpr int gap = 60; // twips between a line and the step

// The part of the text's box that the picture and the white paper around it take; empty when no line stands
// beside the picture, or when all do.
RECT stepFor(const RECT& picture, const Element& text) {
    const RECT& box = text.shape.bound;
    const bool isAtLeft = centreOf(picture).x < centreOf(box).x;
    RECT beside{};
    LONG top = box.top, bottom = box.bottom; // of the step: where the lines above and below end it
    for (const Line& line : text.lines) {
        const RECT place = line.place();
        // Reaches one line height beyond the picture, so that a line just above or below its edge
        // still counts as beside it.
        const RECT around{picture.left, picture.top - heightOf(place), picture.right,
                          picture.bottom + heightOf(place)};
        const bool isBeside = (isAtLeft ? place.left >= picture.right : place.right <= picture.left) &&
                              place.top < around.bottom && place.bottom > around.top;
        if (isBeside)
            beside = united(beside, place);
        else if (place.bottom <= centreOf(picture).y)
            top = std::max(top, place.bottom);
        else
            bottom = std::min(bottom, place.top);
    }
    // The last two tests give up where lines above or below reach more than `gap` into those
    // beside the picture, since no level edge would part them.
    if (IsRectEmpty(&beside) || (top == box.top && bottom == box.bottom) || top > beside.top + gap ||
        bottom < beside.bottom - gap)
        return {};
    // The edge lies halfway between the lines: 1050 when the line above ends at 1000 and the first
    // one beside begins at 1100. Without a line above, the step starts at the top of the box.
    top = top == box.top ? top : (top + beside.top) / 2;
    bottom = bottom == box.bottom ? bottom : (bottom + beside.bottom) / 2;
    return isAtLeft ? RECT{box.left, top, beside.left - gap, bottom}
                    : RECT{std::max(beside.right, picture.left - 2 * gap), top, box.right, bottom};
}

} // namespace

void leaveRoomForPictures(std::vector<Element>& elements) {
    for (Element& text : elements)
        for (const Element& picture : elements)
            if (text.kind == store::LayoutKind::TextBox && text.zone == 0 && !text.lines.empty() &&
                picture.kind == store::LayoutKind::Picture &&
                areaOf(common(text.shape.bound, picture.shape.bound)) > 0)
                if (const RECT step = stepFor(picture.shape.bound, text); !IsRectEmpty(&step))
                    text.shape.Subtract(step);
}

std::vector<Line> linesWithoutStep(const Element& text) {
    std::vector<Line> lines = text.lines;
    if (!text.shape.IsIrregular())
        return lines;
    const std::span parts(text.shape.GetRectArray(), size_t(text.shape.GetRectCount()));
    for (Line& line : lines) {
        const int middle = centreOf(line.place()).y;
        for (const RECT& part : parts)
            if (part.top <= middle && middle < part.bottom) {
                // The part at the height of the line's middle tells what the step took. If it
                // begins 3000 to the right of the box, the line's left edge moves 3000 to the
                // left.
                line.box.left -= part.left - text.shape.bound.left;
                line.box.right += text.shape.bound.right - part.right;
                break;
            }
    }
    return lines;
}

} // namespace reading
