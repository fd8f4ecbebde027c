/*
 * Paints the text blocks of a laid-out page in two passes. paintGrounds fills what lies behind the
 * letters, such as bars, highlights and the selection; paintLetters draws the letters and the
 * strokes, leaders and signs that go with them. The grounds must come first, or they would cover
 * the ink. Both passes go through forEachParagraph, which makes a short-lived ParagraphPainter for
 * each paragraph that has a layout and may touch the clip. paintCaption stands apart and draws a
 * single line of text into a rectangle without any page layout.
 */
#include "toolkit/engine/layout/TextPainter.h"

#include "platform/gdi/SmoothLine.h"
#include "toolkit/engine/layout/Rectangles.h"
#include "toolkit/engine/layout/RedactionBars.h"
#include "toolkit/engine/tree/Words.h"

#include <cmath>
#include <functional>
#include <optional>

using namespace store;
using platform::PlacedLetter;
using platform::TextFrame;

namespace engine {

namespace {

constexpr COLORREF highlightColour = RGB(170, 255, 150), redactionMarkColour = RGB(190, 190, 190),
                   strikeOutMarkColour = RGB(220, 0, 0), linkColour = RGB(0, 70, 200),
                   redactedColour = RGB(0, 0, 0);

// Calls `paint(first, end, value)` for each run of letters for which `valueOf` gives the same value.
template <class ValueOf, class Paint>
void forEachRun(int start, int end, const ValueOf& valueOf, const Paint& paint) {
    // Letters without a value end a run and are not painted. If the values are A, A, none, B, the
    // calls are (0, 2, A) and (3, 4, B). An empty range gives no call.
    while (start < end) {
        const auto value = valueOf(start);
        const int first = start;
        while (++start < end && valueOf(start) == value) {
        }
        if (value)
            paint(first, start, *value);
    }
}

// Works in pixels that are turned with the text: x along the lines, y down from line to line.
class ParagraphPainter {
public:
    // The paragraph must have a layout, as it is dereferenced here. The members are initialised in
    // the order of their declaration, and many use the ones before them, so that order must not
    // change. For turned text the two resolutions are swapped, because x then runs down or up the
    // screen.
    ParagraphPainter(const Canvas& canvas, const TextOptions& options, const PageTree& tree,
                     const PageLayout& page, int index)
        : canvas(canvas), options(options), page(page), paragraph(index),
          place(tree.paragraphs()[size_t(index)]), layout(*page.paragraph(index).layout),
          letters(layout.paragraph->letters), turn{{0, 0}, page.blockOf(index).frame.escapement},
          scale(turn.turned() ? canvas.scale.turned() : canvas.scale),
          origin(turn.find(page.blockOf(index).frame.place(0, page.paragraph(index).top))) {
        // The clip is turned like the text. Letters may reach beyond their line by the spill, so
        // lines that lie just outside the clip are included.
        const RECT clip = turn.find(canvas.scale.toTwips(canvas.clip));
        const int first = layout.lineIndexAt(clip.top - origin.y - layout.spill),
                  last = layout.lineIndexAt(clip.bottom - origin.y + layout.spill);
        lines = std::span(layout.lines).subspan(size_t(first), size_t(last - first + 1));
    }

    void paintGround() const {
        // Comes before the lines, whose own grounds cover the rest of the dropped letters.
        paintGroundOfDropCap();
        for (const Line& line : lines) {
            forEachRun(
                line.start, line.end, [&](int i) { return groundOf(i); },
                [&](int first, int end, COLORREF colour) {
                    // The colours of bars differ from one another, but a run has one colour, so
                    // its first letter tells for all. A bar may be lower than its line; other
                    // grounds fill the full height.
                    const bool isBar = barColourOf(first).has_value();
                    canvas.fill(boxOf(isBar ? barOver(page, paragraph, line, first, end) : line, first, end),
                                colour);
                });
            // The selection counts through the whole text and is brought to the start of this
            // paragraph: from 95 to 104 with a start at 100 it covers the letters 0 to 3 here.
            const int first = std::max(options.selected.start - place.start, line.start);
            // The last line has one place more, for the end of the paragraph. With 10 letters the
            // selection may go up to 11, and cell 10 is that of the mark.
            const int end =
                std::min(options.selected.end - place.start, line.end + (line.end == layout.length()));
            if (first < end)
                canvas.tint(boxOf(line, first, end), options.selectionColour, selectionOpacity);
        }
    }

    void paintInk() const {
        const int dropped = layout.dropCap.letters;
        // The dropped letters have a base line and a size of their own, so they get a line that is
        // made up for them.
        paintLetters({.baseLine = layout.dropCap.baseLine}, 0, dropped, layout.dropCap.size);
        paintLabel();
        for (const Line& line : lines) {
            // Dropped letters belong to the first lines too, and without this they would be
            // painted and underlined twice.
            const int start = std::max(line.start, dropped);
            paintLetters(line, start, line.end, 1);
            paintStrokes(line, start);
            paintLeaders(line);
            if (options.nonPrinting)
                paintNonPrinting(line);
        }
        // The waves come last and lie over the letters.
        if (options.markers)
            paintSuspectWords();
    }

private:
    const LLELetter& letter(int index) const { return letters[size_t(index)]; }
    const ParagraphLayout::Cell& cell(int index) const { return layout.cells[size_t(index)]; }
    // Letters stand at fractions of a pixel, so that their distances stay even; boxes and strokes
    // are rounded to whole pixels.
    float exactX(float twips) const { return scale.exactX(float(origin.x) + twips); }
    int x(float twips) const { return scale.x(origin.x + int(std::lround(twips))); }
    int y(int twips) const { return scale.y(origin.y + twips); }
    // About an eighteenth of the letter size, but at least one pixel, or strokes would vanish at a
    // small zoom. A size of 720 gives 40 twips, which are 3 pixels at 96 dpi and full size.
    int strokeWidth(const LetterStyle& style) const { return std::max(scale.y(int(style.size / 18)), 1); }

    // `end` is one behind the last letter, and the range must not be empty, since the cell before
    // `end` is read.
    RECT boxOf(const Line& line, int first, int end) const {
        return turn.place(RECT{x(cell(first).left), y(line.top), x(cell(end - 1).right), y(line.bottom())});
    }
    void stroke(float left, float right, int top, int thickness, COLORREF colour) const {
        canvas.fill(turn.place(RECT{x(left), top, x(right), top + thickness}), colour);
    }

    // The part below the first line.
    void paintGroundOfDropCap() const {
        // Without dropped letters the ranges below are empty and nothing is painted.
        const int top = layout.lines.front().bottom(), letters = layout.dropCap.letters;
        const Line line{.top = top, .height = layout.dropCap.baseLine - top};
        forEachRun(
            0, letters, [&](int i) { return groundOf(i); },
            [&](int first, int end, COLORREF colour) {
                // The ground reaches below the base line by the descent of the letters, whereas
                // the selection further down ends at the base line.
                Line ground = line;
                ground.height += layout.styleAt(first).descent;
                canvas.fill(boxOf(ground, first, end), colour);
            });
        const int first = std::max(options.selected.start - place.start, 0),
                  end = std::min(options.selected.end - place.start, letters);
        if (first < end)
            canvas.tint(boxOf(line, first, end), options.selectionColour, selectionOpacity);
    }

    // ---- colours ----

    std::optional<COLORREF> barColourOf(int index) const {
        // A letter that is already blackened shows its bar, even if it still has the mark.
        const LLELetter& own = letter(index);
        if (isBlackened(own))
            return redactedColour;
        return own.flags & LETTER_REDACTIONMARK ? std::optional(redactionMarkColour) : std::nullopt;
    }

    std::optional<COLORREF> groundOf(int index) const {
        const LLELetter& own = letter(index);
        // The order sets what wins when several apply: bars, highlights, doubtful letters, and
        // last the background of the format. Doubtful letters show up only with the markers on,
        // and not if they are spaces or were set to be ignored.
        if (const auto bar = barColourOf(index))
            return bar;
        if (own.flags & LETTER_HIGHLIGHT)
            return highlightColour;
        if (options.markers && own.doubt() >= threshold && !(own.flags & LETTER_IGNORED) &&
            !isSpace(own.unit))
            return resolved(options.globals.suspectCharColour, canvas.paper);
        const COLORREF background = COLORREF(layout.styleAt(index).format.background);
        if (background == LLE_COLOUR_NONE || background == LLE_COLOUR_AUTO)
            return {};
        return resolved(background, canvas.paper);
    }

    COLORREF ownColourOf(int index, const LetterStyle& style) const {
        return resolved(COLORREF(style.format.textColour), letter(index).link ? linkColour : canvas.ink);
    }

    COLORREF colourOf(int index, const LetterStyle& style, Sign sign) const {
        const LLEGlobals& globals = options.globals;
        // A rejected letter has precedence over a trained one, and that over one that the font
        // lacks. The font is asked only for signs beyond the tilde. Without markers the letter has
        // its own colour.
        if (options.markers && sign.character == LLE_REJECTED)
            return canvas.colour(globals.rejectedCharColour);
        if (options.markers && letter(index).flags & LETTER_TRAINED)
            return canvas.colour(globals.learntCharColour);
        if (options.markers && sign.character > u'~' && !style.face.canDraw(sign.character))
            return canvas.colour(globals.missingCharColour);
        return ownColourOf(index, style);
    }

    // ---- letters ----

    struct Pen {
        // Letters with equal pens are drawn in one call. Styles are compared by address, not by
        // content.
        const LetterStyle* style;
        float size;
        COLORREF colour;
        bool operator==(const Pen&) const = default;
    };

    void write(const Line& line, const Pen& pen, std::span<const PlacedLetter> signs) const {
        // In steps, so that condensed lines share their rendered letters.
        const float squeeze = std::round(line.squeeze * 50) / 50, size = pen.style->size * pen.size;
        // A raised style has a positive rise, and y grows downwards, so the rise is taken off. The
        // squeeze above goes in steps of 0.02: 0.873 becomes 0.88. It narrows the letters and
        // leaves their height alone.
        pen.style->face.draw(canvas.context, turn, y(line.baseLine - pen.style->rise),
                             {scale.exactX(size * pen.style->stretch * squeeze), scale.exactY(size)}, signs,
                             pen.colour);
    }

    void paintLetters(const Line& line, int start, int end, float size) const {
        std::vector<PlacedLetter> run;
        Pen pen{};
        const LetterStyle* style = nullptr;
        for (int i = start; i < end; ++i) {
            // The style is looked up only where the format changes.
            if (i == start || letter(i).format != letter(i - 1).format)
                style = &layout.styleAt(i);
            // A soft hyphen is seen only where the line breaks at it.
            const Sign sign =
                !isSoftHyphen(letter(i)) ? style->signOf(letters, i) : Sign{i == line.hyphen ? U'-' : 0};
            // Blanks, control signs and redacted letters have no ink. Skipping them does not end
            // the run, because each letter has its place from its own cell and not from the ones
            // before it.
            if (sign.character <= u' ' || sign.character == LLE_REDACTED)
                continue;
            // A change of style, size or colour writes what has been collected so far. The first
            // letter differs from the initial pen, which has no style, and finds the run still
            // empty.
            if (const Pen next{style, sign.size * size, colourOf(i, *style, sign)}; next != pen) {
                if (!run.empty())
                    write(line, pen, run);
                run.clear();
                pen = next;
            }
            run.push_back({sign.character, exactX(cell(i).left)});
        }
        // The last run has no change of pen behind it that would write it.
        if (!run.empty())
            write(line, pen, run);
    }

    void paintLabel() const {
        if (layout.label.text.empty())
            return;
        const LetterStyle& style = layout.styleAt(0);
        std::vector<PlacedLetter> signs;
        // The label has no cells, so its places are summed up from the widths of its letters, in
        // the style of the first letter of the text.
        float left = layout.label.left;
        for (const char16_t unit : layout.label.text) {
            signs.push_back({unit, exactX(left)});
            left += style.advance({unit});
        }
        // Takes the first line of the whole layout and not of `lines`, which may begin further
        // down when the clip does.
        write(layout.lines.front(), {&style, 1, canvas.colour(COLORREF(style.format.textColour))}, signs);
    }

    // ---- lines under and through letters ----

    void paintStrokes(const Line& line, int start) const {
        // Spaces at which a line was broken get no stroke, while those at the end of the paragraph
        // keep theirs.
        int end = line.end;
        while (end > start && letter(end - 1).unit == u' ' && line.end < layout.length())
            --end;
        forEachRun(
            start, end,
            [&](int i) {
                // The value is present for every letter, so no run is skipped; it only parts the
                // letters where format, link or strike-out mark change.
                return std::optional(
                    std::tuple(letter(i).format, letter(i).link != 0, letter(i).flags & LETTER_STRIKEOUT));
            },
            [&](int first, int stop, auto) {
                const LetterStyle& style = layout.styleAt(first);
                const float left = cell(first).left, right = cell(stop - 1).right;
                const int thickness = strokeWidth(style), base = y(line.baseLine);
                // A link is underlined at least once, whatever its format says.
                const int underlines = std::max(style.format.underline, letter(first).link ? 1 : 0);
                // Each underline has a free space of its own thickness above it: with a base of
                // 100 and a thickness of 2 they lie at 102 and 106.
                for (int i = 0; i < underlines; ++i)
                    stroke(left, right, base + (1 + 2 * i) * thickness, thickness, ownColourOf(first, style));
                const bool marked = letter(first).flags & LETTER_STRIKEOUT;
                // One stroke serves for both, and the mark sets the colour if the letter has it as
                // well as the format. It follows the rise of raised letters, at 28 per cent of the
                // size above their base line.
                if (marked || style.format.strikeOut)
                    stroke(left, right, y(line.baseLine - style.rise - int(style.size * 0.28f)), thickness,
                           marked ? strikeOutMarkColour : ownColourOf(first, style));
            });
    }

    // Dots and dashes stand on one grid, so that those of all lines are aligned.
    void paintLeaders(const Line& line) const {
        for (const auto& [index, kind] : layout.leaders) {
            // The leaders are listed for the whole paragraph, so those of other lines are passed
            // over.
            if (index < line.start || index >= line.end)
                continue;
            const LetterStyle& style = layout.styleAt(index);
            const Pen pen{&style, 1, ownColourOf(index, style)};
            const auto [left, right] = cell(index);
            if (kind == LLE_LEADER_LINE || kind == LLE_LEADER_THICKLINE) {
                stroke(left, right, y(line.baseLine), strokeWidth(style) * (kind == LLE_LEADER_LINE ? 1 : 2),
                       pen.colour);
                continue;
            }
            const char32_t sign = kind == LLE_LEADER_DOTS ? U'.' : U'-';
            // The lower limit keeps the loop from standing still or drawing countless signs when
            // the sign has hardly any width.
            const float step = std::max(style.advance({sign}), 15.0f);
            std::vector<PlacedLetter> signs;
            // With a step of 60 and a cell from 130 to 320 the signs stand at 180 and 240; the
            // next one, at 300, would reach beyond the cell.
            for (float at = std::ceil(left / step) * step; at + step <= right; at += step)
                signs.push_back({sign, exactX(at)});
            write(line, pen, signs);
        }
    }

    // ---- what is not printed ----

    char32_t symbolOf(const Line& line, int index) const {
        // Must be asked first: behind the last letter there is a cell but no letter to read.
        if (index == layout.length())
            return place.table && place.endsBox() ? U'¤' : U'¶';
        if (isSoftHyphen(letter(index)))
            return index == line.hyphen ? 0 : U'¬';
        const char16_t unit = letter(index).unit;
        return unit == u' ' ? U'·' : unit == u'\t' ? U'→' : unit == u'\u00A0' ? U'°' : 0;
    }

    void paintNonPrinting(const Line& line) const {
        // The last line goes one place further, to the mark of the paragraph.
        for (int i = line.start; i < line.end + (line.end == layout.length()); ++i)
            if (const char32_t symbol = symbolOf(line, i)) {
                const LetterStyle& style = layout.styleAt(i);
                // Centred in its cell: between 100 and 200 a symbol 40 wide begins at (300 - 40) /
                // 2 = 130.
                const PlacedLetter sign{symbol,
                                        exactX((cell(i).left + cell(i).right - style.advance({symbol})) / 2)};
                write(line, {&style, 1, canvas.faint(50)}, {&sign, 1});
            }
    }

    void paintSuspectWords() const {
        for (int next = lines.front().start; next < lines.back().end; ++next) {
            if (isSpace(letter(next).unit))
                continue;
            // The word is sought in all letters of the paragraph and may begin or end outside the
            // lines in the clip; it is still judged as a whole.
            const LLERange word = wordAt(letters, next, WordKind::Recognised);
            next = word.end;
            const DWORD kinds = suspectKinds(letters.subspan(size_t(word.start), size_t(word.length())));
            // A word that only the dictionary does not know is passed over unless the option asks
            // for such words. With the option, their colour has precedence over that for other
            // doubts.
            const bool unknown = options.nonDictionary && kinds & LLE_SUSPECT_NONDICTIONARY;
            if (!unknown && !(kinds & ~LLE_SUSPECT_NONDICTIONARY))
                continue;
            const COLORREF colour = canvas.colour(unknown ? options.globals.nonDictionaryWordColour
                                                          : options.globals.suspectWordColour);
            // A word that is broken over two lines gets a wave in each, and lines out of the clip
            // get none.
            for (const Line& line : lines)
                if (const int first = std::max(word.start, line.start), end = std::min(word.end, line.end);
                    first < end)
                    paintWave(x(cell(first).left), x(cell(end - 1).right), y(line.baseLine),
                              strokeWidth(layout.styleAt(first)), colour);
        }
    }

    void paintWave(int left, int right, int baseLine, int thickness, COLORREF colour) const {
        // The corners lie alternately higher and lower by one step: with a thickness of 1 they are
        // 2 pixels apart and stand 1 and 3 pixels below the base line.
        const int step = 1 + thickness;
        std::vector<platform::Point> corners;
        for (int at = left, count = 0; at <= right; at += step, ++count) {
            const int down = baseLine + thickness + count % 2 * step;
            // A whole pixel is turned and its centre taken afterwards. Turned as a mere point, the
            // corner could end up at the edge of a neighbouring pixel.
            const RECT pixel = turn.place(RECT{at, down, at + 1, down + 1});
            corners.push_back({float(pixel.left) + 0.5f, float(pixel.top) + 0.5f});
        }
        platform::drawSmoothLine(canvas.context, corners, std::max(float(thickness) * 0.7f, 0.9f), colour);
    }

    // The painter holds references to what it is given, so it must not outlive the call that made
    // it.
    const Canvas& canvas;
    const TextOptions& options;
    const PageLayout& page;
    const int paragraph; // index
    const ParagraphPlace& place;
    const ParagraphLayout& layout;
    const std::span<const LLELetter> letters;
    const TextFrame turn;
    const Scale scale;
    const POINT origin; // of the paragraph, in turned twips
    // Fetched once, as it is compared with every letter.
    const int threshold = suspectThreshold();
    std::span<const Line> lines; // that may touch the clip
};

// Calls `paint` for each paragraph of the block that reaches into the clip.
template <class Paint>
void forEachParagraph(const Canvas& canvas, const TextOptions& options, const PageTree& tree,
                      const PageLayout& page, const TextBlock& block, const Paint& paint) {
    // Two pixels make up for rounding between pixels and twips, and the spill for letters that
    // reach out of their lines, so that a neighbour just outside the clip is repainted too.
    const RECT clip = grown(canvas.scale.toTwips(grown(canvas.clip, 2)), block.spill);
    if (!meet(block.extent, clip))
        return;
    const RECT inFrame = block.frame.find(clip);
    // Both ends are included. A paragraph of which only the height is estimated has no layout to
    // paint and is left out.
    for (int index = page.paragraphAt(block, inFrame.top); index <= page.paragraphAt(block, inFrame.bottom);
         ++index)
        if (page.paragraph(index).layout)
            paint(ParagraphPainter(canvas, options, tree, page, index));
}

} // namespace

void paintGrounds(const Canvas& canvas, const TextOptions& options, const PageTree& tree,
                  const PageLayout& page, const TextBlock& block) {
    // Paints the grounds of all paragraphs of the block that may touch the clip, with the
    // selection tinted over them.
    forEachParagraph(canvas, options, tree, page, block, std::mem_fn(&ParagraphPainter::paintGround));
}

void paintLetters(const Canvas& canvas, const TextOptions& options, const PageTree& tree,
                  const PageLayout& page, const TextBlock& block) {
    // Expects the grounds of the block to be painted already.
    forEachParagraph(canvas, options, tree, page, block, std::mem_fn(&ParagraphPainter::paintInk));
}

void paintCaption(const Canvas& canvas, const RECT& rect, std::u16string_view text, const LetterStyle& style,
                  COLORREF colour, bool centred) {
    const Scale& scale = canvas.scale;
    std::vector<PlacedLetter> signs;
    float width = 0;
    for (const char16_t unit : text) {
        // Widths are summed in pixels here, so the places need no further scaling.
        signs.push_back({unit, width});
        width += scale.exactX(style.advance({unit}));
    }
    // Text that is too wide begins at the left edge even when it should be centred, so that its
    // start can be read. The base line is half of ascent less descent below the middle: in a
    // rectangle from 10 to 30, with 12 and 4 pixels, it is at 24, and the text goes from 12 to 28.
    const POINT origin{rect.left + (centred ? std::max(widthOf(rect) - int(width), 0) / 2 : 0),
                       (rect.top + rect.bottom + scale.y(style.ascent - style.descent)) / 2};
    // Must stay a named object until the letters are drawn; as a temporary it would be gone before
    // them.
    const Clipped clipped(canvas.context, platform::Region(rect));
    style.face.draw(canvas.context, {origin}, 0,
                    {scale.exactX(style.size * style.stretch), scale.exactY(style.size)}, signs, colour);
}

} // namespace engine
