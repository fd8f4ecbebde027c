/*
 * Finds the areas of a page that are charts or empty frames and puts one picture in place of the
 * elements there. Candidates are nets of rules and large blobs of ink; the labels, strokes, other
 * text and zones in them decide. The list of elements changes from drawing to drawing, so what one
 * has taken is gone for the next. Places in pixels of the cutout are turned into places on the
 * page before they are compared with elements.
 */
#include "toolkit/kernel/reading/parts/Drawings.h"

#include "toolkit/kernel/reading/ink/Letters.h"
#include "toolkit/kernel/reading/words/Confidence.h"
#include "toolkit/kernel/reading/words/ReadingOrder.h"
#include "toolkit/kernel/reading/words/WordRows.h"

namespace reading {
namespace {

using store::LayoutKind;

RECT boundsOf(const Element& element) { return element.shape.bound; }

// The words of a sentence or title stand close together and can be read.
bool hasWordsTogether(const Element& text) {
    // A word counts when it was read well enough and stands less than the line's size from a
    // neighbour. Half of the words suffice. A box without lines passes too, and so can't become a
    // label.
    size_t words = 0, running = 0;
    for (const Line& line : text.lines)
        for (size_t i = 0; i < line.words.size(); ++i, ++words) {
            const auto isClose = [&](size_t left, size_t right) {
                return line.words[right].box.left - line.words[left].box.right < line.size;
            };
            running += line.words[i].confidence >= readableWord &&
                       ((i > 0 && isClose(i - 1, i)) || (i + 1 < line.words.size() && isClose(i, i + 1)));
        }
    return text.lines.empty() || 2 * running >= words;
}

// "1.5 kg" has three such characters of five and passes, "5 kg" has one of three and doesn't.
bool isMostlyNumbers(const Element& text) {
    size_t letters = 0, digits = 0;
    for (const Line& line : text.lines)
        for (const Word& word : line.words) {
            letters += word.letters.size();
            digits += size_t(std::ranges::count_if(
                word.letters, [](const Letter& letter) { return isOneOf(letter.unit, u"0123456789.,%"); }));
        }
    return 2 * digits > letters;
}

size_t countWords(const Element& text) {
    size_t words = 0;
    for (const Line& line : text.lines)
        words += line.words.size();
    return words;
}

// What is larger than letters within the area, but not at its edges, where a mere frame has its lines.
bool holdsDrawing(const Pixels& largeInk, const RECT& area, int dpi) {
    // At 300 dpi the area loses 37 pixels on each side and must still hold more than 600 pixels of
    // ink.
    return largeInk.countInk(common(grown(area, -dpi / 8), largeInk.bounds())) > 2 * dpi;
}

struct Drawing {
    RECT bounds;
    bool isFrame; // made of rules alone
};

std::vector<Drawing> drawingsOn(const Cutout& level, const RuleLines& lines) {
    std::vector<Drawing> drawings;
    for (const RECT& net : blobsOf(lines.mask))
        drawings.push_back({net, true});
    for (const RECT& blob : blobsOf(level.ink))
        drawings.push_back({blob, false});
    // A drawing measures at least an inch both ways and covers at most half of the cutout.
    std::erase_if(drawings, [&](const Drawing& drawing) {
        const RECT& area = drawing.bounds;
        return std::min(widthOf(area), heightOf(area)) < level.dpi || 2 * areaOf(area) > areaOf(level.frame);
    });
    return drawings;
}

} // namespace

void makeDrawingsPictures(std::vector<Element>& elements, const Cutout& level, const RuleLines& lines,
                          const std::vector<RECT>& zones) {
    constexpr size_t fewestLabels = 5; // a word or two belong to a photograph, and stay text
    const std::vector<Drawing> drawings = drawingsOn(level, lines);
    if (drawings.empty())
        return;
    std::vector<RECT> letters = blobsOf(level.ink);
    std::erase_if(letters, [&](const RECT& blob) {
        return std::max(widthOf(blob), heightOf(blob)) > highestPrint(level.dpi);
    });
    // Only the small blobs are left in the list by now, so whitening them leaves the strokes,
    // curves and areas.
    const Pixels largeInk = level.ink.whitened(letters), unruled = largeInk.whitened(lines.mask);
    const double slope = slopeOf(level);
    const int beside = 300; // twips
    for (const Drawing& drawing : drawings) {
        const RECT frame = level.onPage(drawing.bounds);
        // Numbers may also stand outside, like those along an axis, if they come within 300 twips
        // of the frame.
        const auto isLabel = [&](const Element& element) {
            const POINT centre = centreOf(boundsOf(element));
            return element.kind == LayoutKind::TextBox && !hasWordsTogether(element) &&
                   (PtInRect(&frame, centre) ||
                    (isMostlyNumbers(element) &&
                     areaOf(common(grown(frame, beside), boundsOf(element))) > 0));
        };
        int64_t text = 0;
        size_t labels = 0;
        std::vector<RECT> words; // in the drawing
        for (const Element& element : elements)
            if (isLabel(element)) {
                labels += countWords(element);
                std::ranges::copy_if(placesOfWords(element), std::back_inserter(words),
                                     [&](const RECT& word) { return PtInRect(&frame, centreOf(word)); });
            } else if (element.kind == LayoutKind::TextBox || element.kind == LayoutKind::Table)
                text += areaOf(common(frame, boundsOf(element)));
        const bool isChart = labels >= fewestLabels && holdsDrawing(largeInk, drawing.bounds, level.dpi);
        const bool holdsZone =
            std::ranges::any_of(zones, [&](const RECT& zone) { return PtInRect(&frame, centreOf(zone)); });
        // Large ink besides the rules makes a drawing likelier, so it takes a third column to
        // speak against it.
        const size_t fewestColumns = holdsDrawing(unruled, drawing.bounds, level.dpi) ? 3 : 2;
        // Other text on more than a tenth of the frame rules a drawing out. What isn't a chart
        // passes only as a net of rules without labels and zones.
        if (10 * text > areaOf(frame) || (!isChart && (labels > 0 || holdsZone || !drawing.isFrame)) ||
            standInRows(std::move(words), slope, fewestColumns))
            continue;
        RECT bounds = frame;
        // A picture made for an earlier drawing is taken in as well if it touches this one, so the
        // two become one.
        std::erase_if(elements, [&](const Element& element) {
            const bool isDrawn = element.kind == LayoutKind::RuleLine || element.kind == LayoutKind::Picture;
            const bool belongs =
                (isDrawn && areaOf(common(grown(frame, 20), boundsOf(element))) > 0) || isLabel(element);
            // A rule may run far beyond the drawing, so it is removed without widening the
            // picture.
            if (belongs && element.kind != LayoutKind::RuleLine)
                bounds = united(bounds, boundsOf(element));
            return belongs;
        });
        insertInOrder(elements, {{LayoutKind::Picture, bounds}}, boundsOf);
    }
}

} // namespace reading
