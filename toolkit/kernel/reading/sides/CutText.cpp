/*
 * Puts text boxes together again that page analysis has cut between two lines of one paragraph.
 * The usual distance of lines is learned from all elements first, and then each element is
 * compared with the next that is no rule. They become one if the second begins one line below the
 * first, nothing else lies within their common bounds, and splitting the joined lines into
 * paragraphs would not part them there.
 */
#include "toolkit/kernel/reading/sides/CutText.h"

#include "toolkit/kernel/reading/ink/Ink.h"
#include "toolkit/kernel/reading/ink/Median.h"
#include "toolkit/kernel/reading/text/Paragraphs.h"

namespace reading {
namespace {

bool isText(const Element& element) {
    return element.kind == store::LayoutKind::TextBox && element.direction == LLE_DIRECTION_HORIZONTAL &&
           !element.lines.empty();
}

// From baseline to baseline, as a share of the type size. Only sentences that go on in the next line tell,
// which may have been made an element of its own.
double usualPitchOf(const std::vector<Element>& elements) {
    std::vector<double> pitches;
    const auto add = [&](const Line& above, const Line& line) {
        // Baselines 30 apart at a size of 24 give 1.25, which can be compared between texts of
        // different sizes.
        pitches.push_back(double(line.baseline - above.baseline) / std::max(1, line.size));
    };
    for (size_t i = 0; i < elements.size(); ++i) {
        const std::vector<Line>& lines = elements[i].lines;
        for (size_t k = 1; isRunningText(lines) && k < lines.size(); ++k)
            add(lines[k - 1], lines[k]);
        // The second baseline must be lower, as text that goes on at the top of another column
        // tells nothing about the pitch.
        if (i > 0 && isText(elements[i - 1]) && isText(elements[i]))
            if (const Line pair[] = {elements[i - 1].lines.back(), lines[0]};
                isWrapped(pair) && pair[0].baseline < pair[1].baseline)
                add(pair[0], pair[1]);
    }
    return median(std::move(pitches));
}

// The last line above may be the first of a paragraph, and indented.
bool isOneLineBelow(const Line& line, const Element& text, int pitch) {
    const Line& last = text.lines.back();
    const auto isFlushWith = [&](LONG left) { return std::abs(left - line.box.left) <= line.size / 3; };
    // Words of a list mark are skipped, as the lines below an item are flush with its text and not
    // with its mark.
    const int textLeft = last.words[last.markWords].box.left, indent = last.box.left - line.box.left;
    // At a pitch of 40 the distance may be 35 to 45. An indent counts only below a single line,
    // since with more lines the left edge of the whole text is known.
    return std::abs(line.baseline - last.baseline - pitch) <= pitch / 8 &&
           (isFlushWith(textLeft) || isFlushWith(boundsOf(text.lines).left) ||
            (text.lines.size() == 1 && indent > 0 && indent <= 4 * line.size));
}

bool goesOnIn(const Element& text, const Element& next, double usualPitch) {
    if (!isText(text) || !isText(next) || text.lines.back().standsAlone || next.lines[0].standsAlone)
        return false;
    // A text with a single line may have no pitch of its own, so the other text's or the page's
    // may fit instead. Zero means that there is none.
    const int pitches[] = {isRunningText(text.lines) ? pitchOf(text.lines) : 0,
                           isRunningText(next.lines) ? pitchOf(next.lines) : 0,
                           int(usualPitch * sizeOf(text.lines))};
    if (std::ranges::none_of(
            pitches, [&](int pitch) { return pitch > 0 && isOneLineBelow(next.lines[0], text, pitch); }))
        return false;
    std::vector<Line> lines = text.lines;
    lines.insert(lines.end(), next.lines.begin(), next.lines.end());
    // The seam is tried on a copy, without its old mark, so that the lines themselves decide
    // whether a paragraph begins there.
    lines[text.lines.size()].startsParagraph = false;
    findItems(lines);
    findTabs(lines);
    // Paragraphs are compared by address, so `lines` must not grow from here on.
    const Line* const seam = &lines[text.lines.size()];
    return std::ranges::none_of(splitIntoParagraphs(lines, {}, false),
                                [&](Lines paragraph) { return &paragraph.front() == seam; });
}

} // namespace

void joinCutText(std::vector<Element>& elements, std::span<const RECT> obstacles) {
    const double usualPitch = usualPitchOf(elements);
    const auto isNoRule = [](const Element& element) { return element.kind != store::LayoutKind::RuleLine; };
    for (auto text = elements.begin(); text != elements.end();) {
        const auto next = std::find_if(text + 1, elements.end(), isNoRule);
        if (next == elements.end())
            break;
        const RECT whole = united(text->shape.bound, next->shape.bound);
        const auto isCovered = [&](const RECT& place) { return areaOf(common(place, whole)) > 0; };
        const bool coversOthers =
            std::ranges::any_of(obstacles, isCovered) ||
            std::ranges::any_of(elements, [&](const Element& other) {
                return &other != &*text && &other != &*next && isCovered(other.shape.bound);
            });
        // The elements may come in the wrong order. If the later one's text runs into the earlier
        // one's, they change places, and are then tested as usual.
        if (!coversOthers && goesOnIn(*next, *text, usualPitch))
            std::swap(*text, *next);
        if (coversOthers || !goesOnIn(*text, *next, usualPitch)) {
            text = next;
            continue;
        }
        next->lines[0].startsParagraph = false;
        std::ranges::move(next->lines, std::back_inserter(text->lines));
        text->shape = whole;
        // `text` stays where it is, in front of the erased element and still valid, so that the
        // joined text can take in the one after it as well.
        elements.erase(next);
    }
}

} // namespace reading
