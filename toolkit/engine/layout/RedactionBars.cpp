#include "toolkit/engine/layout/RedactionBars.h"

#include "toolkit/engine/layout/Rectangles.h"

#include <cmath>

namespace engine {

namespace {

// A bar gives way to letters that stand wholly above the first or below the second of these heights, and to
// no others. They count from its base line, as parts of the font size.
constexpr float upperHeight = 0.5f, lowerHeight = 0.2f;
constexpr float gap = 0.1f; // between a bar and the letters beside it, of their font size

bool isBarred(const LLELetter& letter) { return isBlackened(letter) || letter.flags & LETTER_REDACTIONMARK; }
bool isDrawn(const LLELetter& letter) {
    return letter.unit > u' ' && letter.unit != LLE_REDACTED && !isSoftHyphen(letter);
}

// A letter's place in its paragraph, from its highest to its lowest ink.
RECT inkOf(const ParagraphLayout& layout, const Line& line, int index) {
    const LetterStyle& style = layout.styleAt(index);
    const Sign sign = style.signOf(layout.paragraph->letters, index);
    const bool isDropped = index < layout.dropCap.letters;
    const float size = style.size * sign.size * (isDropped ? layout.dropCap.size : 1);
    const int base = (isDropped ? layout.dropCap.baseLine : line.baseLine) - style.rise;
    const auto [above, below] = style.face.ink(sign.character);
    const ParagraphLayout::Cell& cell = layout.cells[size_t(index)];
    return {LONG(std::lround(cell.left)), base - int(above * size), LONG(std::lround(cell.right)),
            base + int(below * size)};
}

// Calls `visit(ink, size)` for the letters that stay readable, of all lines that may reach into that part.
template <class Visit>
void forLettersNear(const PageLayout& page, const RECT& part, const Visit& visit) {
    for (const TextBlock& block : page.blocks) {
        const RECT near = grown(part, block.spill), inFrame = block.frame.find(near);
        if (!meet(block.extent, near))
            continue;
        for (int i = page.paragraphAt(block, inFrame.top); i <= page.paragraphAt(block, inFrame.bottom);
             ++i) {
            const ShownParagraph& shown = page.paragraph(i);
            if (!shown.layout)
                continue;
            const ParagraphLayout& layout = *shown.layout;
            const int first = layout.lineIndexAt(inFrame.top - shown.top),
                      last = layout.lineIndexAt(inFrame.bottom - shown.top);
            for (const Line& line : std::span(layout.lines).subspan(size_t(first), size_t(last - first + 1)))
                for (int letter = line.start; letter < line.end; ++letter)
                    if (const LLELetter& own = layout.paragraph->letters[size_t(letter)];
                        isDrawn(own) && !isBarred(own))
                        visit(page.onPage(i, inkOf(layout, line, letter)), layout.styleAt(letter).size);
        }
    }
}

} // namespace

Line barOver(const PageLayout& page, int paragraph, Line line, int first, int end) {
    const ParagraphLayout& layout = *page.paragraph(paragraph).layout;
    const POINT toParagraph{0, -page.paragraph(paragraph).top};
    const RECT bar = spanning(layout.rectOf(first), layout.rectOf(end - 1));
    const float size = layout.styleAt(first).size;
    const int upper = line.baseLine - int(upperHeight * size),
              lower = line.baseLine - int(lowerHeight * size);
    // Marked letters are still there, and their mark covers all of them.
    int highest = upper, lowest = lower, descent = 0;
    for (int i = first; i < end; ++i) {
        descent = std::max(descent, layout.styleAt(i).descent);
        if (isDrawn(layout.paragraph->letters[size_t(i)])) {
            const RECT ink = inkOf(layout, line, i);
            highest = std::min(highest, int(ink.top));
            lowest = std::max(lowest, int(ink.bottom));
        }
    }

    // Wide spacing lies below the letters. A drop cap goes on there.
    const bool hasDropCap = first < layout.dropCap.letters;
    int top = line.top,
        bottom = hasDropCap ? line.bottom() : std::min(line.bottom(), line.baseLine + descent);
    forLettersNear(page, page.onPage(paragraph, bar), [&](const RECT& onPage, float otherSize) {
        const RECT ink = moved(page.blockOf(paragraph).frame.find(onPage), toParagraph);
        if (!platform::overlap(ink, bar))
            return;
        if (ink.top >= lower)
            bottom = std::min(bottom, std::max(int(ink.top - gap * otherSize), lowest));
        else if (ink.bottom <= upper)
            top = std::max(top, std::min(int(ink.bottom + gap * otherSize), highest));
    });
    line.top = top;
    line.height = bottom - top;
    return line;
}

RECT withTouchedBars(const PageLayout& page, const RECT& changed) {
    RECT all = changed;
    for (int i = 0; i < int(page.paragraphs.size()); ++i)
        if (const auto& layout = page.paragraph(i).layout;
            layout && platform::overlap(page.reachOf(i), changed) &&
            std::ranges::any_of(layout->paragraph->letters, isBarred))
            all = platform::united(all, page.reachOf(i));
    return all;
}

} // namespace engine
