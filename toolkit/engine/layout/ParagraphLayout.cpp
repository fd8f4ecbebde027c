/*
 * Sets one paragraph into lines and answers where its letters stand. The constructor runs a
 * Typesetter once, which measures the letters, reserves room for drop cap and label, fills the
 * lines and sums up the extents. Lines end either where the scanned page ended them or where the
 * width runs out; the second way also takes over when the first doesn't fit. Each letter gets a
 * cell with its left and right edge, and one more cell stands for the paragraph's end. The queries
 * at the end of the code only read those lines and cells.
 */
#include "toolkit/engine/layout/ParagraphLayout.h"

#include "platform/core/Unicode.h"
#include "toolkit/engine/LLEUtils.h"
#include "toolkit/engine/layout/Rectangles.h"

#include <algorithm>
#include <cmath>

using namespace store;

namespace engine {

namespace {

constexpr float defaultTabStep = 720;
constexpr float defaultLabelWidth = 360, leastLabelGap = 90;
constexpr float leastRoom = 120; // whatever the indents say
constexpr float onePixel = 15;
constexpr float tolerance = 1;         // for rounding
constexpr float capitalHeight = 0.68f; // of the font size
// A line of the scanned page is kept while it needs no more condensing, and has lost no more width, than
// this.
constexpr float tightestSqueeze = 0.88f, leastShareOfScan = 0.7f;
constexpr float tightestBars = 0.75f; // of a redacted line, which nobody reads

bool isBlank(const LLELetter& letter) { return letter.unit == u' ' || letter.unit == u'\t'; }

// The plain format is static because a reference to it is handed out.
const LLEParaFormat& formatOf(const Paragraph& paragraph, const ParagraphSetting& setting) {
    static const LLEParaFormat plain;
    return setting.plainFormat ? plain : paragraph.format;
}

int spacedHeight(int natural, const LLELineSpacing& spacing) {
    switch (spacing.rule) {
    case LLE_SPACING_DOUBLE:
        return 2 * natural;
    case LLE_SPACING_ONEANDAHALF:
        return natural * 3 / 2;
    case LLE_SPACING_ATLEAST:
        return std::max(natural, spacing.amount);
    case LLE_SPACING_EXACTLY:
        return spacing.amount > 0 ? spacing.amount : natural;
    case LLE_SPACING_MULTIPLE:
        // With a natural height of 240, a multiple of 150 gives 360. A multiple of 10 would give
        // 24 and is held at a quarter, 60.
        return std::max(MulDiv(natural, spacing.multiple, 100), natural / 4);
    default:
        return natural;
    }
}

// Fills a layout: measures the letters, then sets them line by line.
class Typesetter {
public:
    explicit Typesetter(ParagraphLayout& result)
        : result(result), setting(result.setting), letters(result.paragraph->letters),
          length(result.length()), format(formatOf(*result.paragraph, setting)) {}

    // The order matters: the drop cap needs the measured widths, the label needs the drop cap's
    // indent, and the lines need both.
    void run() {
        measureLetters();
        placeDropCap();
        placeLabel();
        // Page lines that don't fit may leave some lines behind; setWrappedLines clears them and
        // starts again.
        if (setting.wrap == Wrap::AtWidth || !setPageLines())
            setWrappedLines();
        finish();
    }

private:
    struct Room {
        float left, right;
        float width() const { return right - left; }
    };

    const LLELetter& letter(int index) const { return letters[size_t(index)]; }
    ParagraphLayout::Cell& cell(int index) { return result.cells[size_t(index)]; }
    int firstLineHeight() const {
        return spacedHeight(result.styleAt(0).ascent + result.styleAt(0).descent, format.lineSpacing);
    }
    int nextTop() const { return result.lines.empty() ? format.before : result.lines.back().bottom(); }

    void measureLetters() {
        // The additional cell is for the end of the paragraph, where the caret can stand too.
        result.cells.resize(size_t(length) + 1);
        advances.resize(size_t(length));
        const LetterStyle* style = nullptr;
        for (int i = 0; i < length; ++i) {
            // The style is looked up only where the format changes, and the first letter always
            // sets it.
            if (i == 0 || letter(i).format != letter(i - 1).format)
                style = &result.styleAt(i);
            advances[size_t(i)] = !isSoftHyphen(letter(i))   ? style->advance(style->signOf(letters, i))
                                  : setting.showsSoftHyphens ? style->advance({u'¬'})
                                                             : 0;
            // The loan leaves the sum unchanged: a letter of 120 before a hidden hyphen becomes
            // 105, and the hyphen gets 15.
            if (const float lent = lentToHyphen(i); lent > 0) {
                advances[size_t(i) - 1] -= lent;
                advances[size_t(i)] = lent;
            }
        }
    }

    // A hidden hyphen takes the last pixel of the letter before it: it leaves no gap, yet the caret moves
    // when it passes one.
    float lentToHyphen(int index) const {
        const bool isHidden = index > 0 && isSoftHyphen(letter(index)) && !setting.showsSoftHyphens;
        return isHidden && advances[size_t(index) - 1] > onePixel ? onePixel : 0;
    }

    // As high as from the capitals of the first line to the base line of the last that it spans.
    void placeDropCap() {
        const LLEDropCap& wanted = format.dropCap;
        if (wanted.kind == LLE_DROPCAP_NONE || length == 0)
            return;
        ParagraphLayout::DropCap& cap = result.dropCap;
        // The early return for an empty paragraph keeps the upper bound from falling below the
        // lower one.
        cap.letters = std::clamp(wanted.letters, 1, length);
        // The cap grows until the next letter begins a character, so that no character is split
        // between cap and text.
        while (!beginsCharacter(letters, cap.letters))
            ++cap.letters;
        dropLines = std::max(wanted.lines, 1);
        const LetterStyle& style = result.styleAt(0);
        const int drop = (dropLines - 1) * firstLineHeight();
        // At size 240, three lines of 280 give a drop of 560. A capital is about 163 high, so the
        // factor is 1 + 560 / 163, about 4.4, and the enlarged capital measures 163 + 560. One
        // line gives the factor 1.
        cap.size = 1 + float(drop) / (capitalHeight * style.size);
        cap.baseLine = format.before + style.ascent + drop;

        float width = 0;
        for (int i = 0; i < cap.letters; ++i)
            width += advances[size_t(i)] * cap.size;
        const float taken = width + float(wanted.distance);
        // In the margin the text isn't indented and the cap starts to the left of it by all it
        // takes. Otherwise the text moves right by that amount and the cap starts at the left
        // indent.
        dropIndent = wanted.kind == LLE_DROPCAP_INMARGIN && setting.hasMargin ? 0 : taken;
        float x = roomAt(format.before).left + dropIndent - taken;
        for (int i = 0; i < cap.letters; ++i) {
            cell(i) = {x, x + advances[size_t(i)] * cap.size};
            x = cell(i).right;
        }
    }

    // The text follows at the left indent when the label hangs out far enough. Without a first-line indent
    // all lines stand behind the label.
    void placeLabel() {
        // Beside a drop cap the first-line indent is ignored.
        firstIndent = dropLines ? 0 : float(format.firstLine);
        // Taken from the paragraph itself, so a list keeps its label even where the plain format
        // replaces the rest.
        _LS_BULLETS list = result.paragraph->format.bullets;
        if (list.kind == LLE_LIST_NONE)
            return;
        list.start = setting.number;
        LLEString face;
        result.label.text = list.IsNumbered() ? std::u16string(LLEUtils::GetNumberingString(list).GetString())
                                              : std::u16string(1, LLEUtils::GetBulletChar(list, face));
        // Still without the alignment of the first line, which finish() adds once it is known.
        result.label.left = roomAt(format.before).left + dropIndent + firstIndent;
        float width = 0;
        for (const char16_t unit : result.label.text)
            width += result.styleAt(0).advance({unit});
        const float least = width + leastLabelGap;
        const float taken = std::max(least, list.distance > 0 ? float(list.distance) : defaultLabelWidth);
        // Must precede the next line, which overwrites firstIndent. With a label 200 wide and a
        // distance of 360, least is 290 and taken 360: a first-line indent of -360 puts the text
        // at the left indent, one of -200 puts it at 160, and one of 0 puts all lines at 360.
        laterIndent = firstIndent == 0 ? taken : 0;
        firstIndent = firstIndent + least <= 0 ? 0 : firstIndent + taken;
    }

    // Between the indents, within the widest part of the shape at that height, or its last part below it.
    Room roomAt(int top) const {
        Room room{0, float(setting.width)};
        const int middle = top + firstLineHeight() / 2;
        // Lower than any top, so the first part that applies replaces the full width although it
        // may be narrower.
        int bandTop = INT32_MIN;
        for (const ParagraphSetting::Room& part : setting.room)
            if (part.top <= middle && (part.top > bandTop || float(part.right - part.left) > room.width())) {
                room = {float(part.left), float(part.right)};
                bandTop = part.top;
            }
        return {room.left + float(leftIndent()), room.right - float(format.right)};
    }

    // Without a margin, what hangs out of the column could not be seen.
    int leftIndent() const {
        // With a left indent of 0 and a first-line indent of -360, the result is 360, so the first
        // line starts at 0 and not outside.
        return setting.hasMargin ? format.left : std::max(format.left, -std::min(format.firstLine, 0));
    }

    // Depends on the lines added so far, both for the height and for whether the drop cap still
    // stands beside the line, so it must be asked anew after each addLine.
    Room roomOfNextLine() const {
        Room room = roomAt(nextTop());
        room.left += result.lines.empty() ? firstIndent : laterIndent;
        if (int(result.lines.size()) < dropLines)
            room.left += dropIndent;
        // May reach beyond the right indent, but the width never falls to zero or below, which
        // squeeze and the fitting tests count on.
        room.right = std::max(room.right, room.left + leastRoom);
        return room;
    }

    LLETab tabStopAfter(float x) const {
        // The first match is taken, so the tabs must be in ascending order.
        const auto own = std::ranges::find_if(
            format.tabs, [&](const LLETab& tab) { return float(tab.position) > x + tolerance; });
        // In a hanging first line the left indent acts as a tab stop, unless one of the
        // paragraph's own comes before it.
        const bool hangs = float(leftIndent()) > x + tolerance;
        if (own != format.tabs.end() && !(hangs && leftIndent() < own->position))
            return *own;
        // From 800 the next default stop is 1440. From 719.5 it is 1440 as well, because 720 lies
        // within the tolerance.
        return {hangs ? leftIndent()
                      : int((std::floor((x + tolerance) / defaultTabStep) + 1) * defaultTabStep)};
    }

    // A tab at 1000 before 600 of text gets 3400 for a right stop at 5000 and 3700 for a centred
    // one. Half a space is the least, so a tab stays visible when the text is too long for its
    // stop.
    float tabWidth(int index, float x, int end, const Room& room) const {
        const LLETab stop = tabStopAfter(x);
        float following = 0;
        for (int i = index + 1; stop.type != LLE_TAB_LEFT && i < end && letter(i).unit != u'\t'; ++i) {
            // Only what stands before the decimal sign is pulled left of the stop.
            if (stop.type == LLE_TAB_DECIMAL && isDecimalSign(i, end))
                break;
            following += advances[size_t(i)];
        }
        // A right stop beyond the room is drawn in to its edge, or the text set against it would
        // overflow.
        const float position =
            stop.type == LLE_TAB_RIGHT ? std::min(float(stop.position), room.right) : float(stop.position);
        return std::max(position - x - (stop.type == LLE_TAB_CENTRE ? following / 2 : following),
                        result.styleAt(index).advance({u' '}) / 2);
    }

    // The last point or comma of a number, unless it only sets off thousands.
    bool isDecimalSign(int index, int end) const {
        if (letter(index).unit != u'.' && letter(index).unit != u',')
            return false;
        int next = index + 1;
        while (next < end && platform::isDigit(letter(next).unit))
            ++next;
        const bool goesOn = next + 1 < end && (letter(next).unit == u'.' || letter(next).unit == u',') &&
                            platform::isDigit(letter(next + 1).unit);
        // The comma in 1,234 has three digits behind it and is refused, while the one in 1,25
        // counts. In 1.234,5 the number goes on after the point, so the comma is the sign.
        return !goesOn && (letter(index).unit == u'.' || next - index != 4);
    }

    // Gives the letters their cells from the left of the room. Returns the first that crosses `limit`, or
    // `end`.
    int set(int start, int end, const Room& room, float limit) {
        // The letter that crosses the limit has its cell already, which breakBefore may read; the
        // next line gives it a new one.
        float x = room.left;
        for (int i = start; i < end; ++i) {
            const float width = letter(i).unit == u'\t' ? tabWidth(i, x, end, room) : advances[size_t(i)];
            cell(i) = {x, x + width};
            x += width;
            // Blanks may stand beyond the limit, and the first letter is always accepted, so each
            // line takes at least one.
            if (x > limit + tolerance && i > start && !isBlank(letter(i)) && beginsCharacter(letters, i))
                return i;
        }
        return end;
    }

    // The last place up to `overflow` at which a line may end; within the word when it is longer than the
    // line.
    int breakBefore(int start, int overflow, const Room& room) {
        // Found once for the whole paragraph, and only if a line overflows.
        if (breaks.empty()) {
            std::u16string text;
            for (const LLELetter& one : letters)
                text += isSoftHyphen(one) ? LLE_SOFT_HYPHEN : one.unit;
            breaks = platform::lineBreaks(text);
        }
        // Goes back from the last break at or before the overflow. A break after a soft hyphen
        // counts only if the visible hyphen still fits. With breaks at 6 and 12, a line from 6
        // that overflows at 10 finds none behind its start and is cut at 10.
        for (auto place = std::ranges::upper_bound(breaks, overflow);
             place != breaks.begin() && *--place > start;)
            if (!isSoftHyphen(letter(*place - 1)) ||
                cell(*place - 1).left + hyphenWidth(*place - 1) <= room.right + tolerance)
                return *place;
        return overflow;
    }

    float hyphenWidth(int index) const { return lentToHyphen(index) + result.styleAt(index).advance({u'-'}); }

    // Only spaces are dropped; a tab at the end still counts as part of the line.
    int withoutBlanks(int start, int end) const {
        while (end > start && letter(end - 1).unit == u' ')
            --end;
        return end;
    }

    void setWrappedLines() {
        result.lines.clear();
        result.leaders.clear();
        int start = result.dropCap.letters;
        // Runs at least once, so an empty paragraph has a line too, which the queries rely on.
        do {
            const Room room = roomOfNextLine();
            const int overflow = set(start, length, room, room.right);
            const int end = overflow == length ? length : breakBefore(start, overflow, room);
            addLine(start, end, room, false);
            start = end;
        } while (start < length);
    }

    // False when the page's lines had to fit and don't.
    bool setPageLines() {
        const bool mustFit = setting.wrap == Wrap::AsPageAllows;
        int start = result.dropCap.letters;
        do {
            int end = start;
            // Stops behind the letter that carries the line end, or at the end of the text if none
            // does.
            while (end < length && !(letter(end++).flags & LETTER_LINEEND)) {
            }
            // Spaces behind the line end stay with this line, so the next doesn't begin with them.
            while (end < length && (letter(end).unit == u' ' || !beginsCharacter(letters, end)))
                ++end;
            const Room room = roomOfNextLine();
            set(start, end, room, INFINITY);
            // Must come before the test of the fit, since it widens the line. Justified lines are
            // left out because their gaps are spread anyway.
            if (mustFit && !isJustified(end))
                keepWideGaps(start, withoutBlanks(start, end), end, room);
            if (mustFit && !isAsScanned(start, withoutBlanks(start, end), room))
                return false;
            addLine(start, end, room, mustFit);
            start = end;
        } while (start < length);
        return true;
    }

    // The last line of a justified paragraph isn't stretched.
    bool isJustified(int lineEnd) const {
        return format.alignment == LLE_ALIGN_JUSTIFIED && lineEnd < length;
    }

    // A blank that stands for a wide gap on the scan, as between the columns of a table without lines,
    // reaches to where the next word stood, as far as the line has room.
    void keepWideGaps(int start, int inkEnd, int end, const Room& room) {
        for (int i = start + 1; i < inkEnd && letter(start).hasPlace(); ++i) {
            const RECT& gap = letter(i).place;
            if (letter(i).unit != u' ' || float(widthOf(gap)) < result.styleAt(i).size)
                continue;
            // If the line began at 1000 on the scan and the gap ended at 4000, the next word
            // should start 3000 into the room. A blank that now ends at 1200 gets 1800 more, or
            // less if the rest of the line would leave the room.
            const float wanted = room.left + float(gap.right - letter(start).place.left) - cell(i).right;
            const float more = std::max(std::min(wanted, room.right - cell(inkEnd - 1).right), 0.0f);
            cell(i).right += more;
            shift(i + 1, end, more);
        }
    }

    // How much of the scanned line the letters still take: there is a hole where some were deleted. Those
    // that were typed have their present width.
    float filledOnScan(int start, int end, const RECT& scanned) const {
        // A scanned line that is higher than wide runs down or up the page, so its top and bottom
        // edges are measured instead.
        const bool isUpright = widthOf(scanned) >= heightOf(scanned);
        const auto edges = [&](const RECT& place) {
            return isUpright ? std::pair(place.left, place.right) : std::pair(place.top, place.bottom);
        };
        // Starts from the full length, adds what has no ink and takes off the holes. A line of
        // 5000 with two typed letters of 120 in a gap of 600 gives 5000 + 240 - 600 = 4640.
        float filled = float(edges(scanned).second - edges(scanned).first);
        int last = -1;
        for (int i = start; i < end; ++i) {
            if (!letter(i).hasInk()) {
                filled += advances[size_t(i)];
                continue;
            }
            if (last >= 0) {
                const auto [from, to] = edges(letter(i).place);
                const auto [lastFrom, lastTo] = edges(letter(last).place);
                // Taking the larger of both differences finds the gap whichever way the letters
                // run; overlapping letters give a negative one, which counts as none.
                const float gap = float(std::max(from - lastTo, lastFrom - to));
                if (last < i - 1 || gap > result.styleAt(i).size)
                    filled -= std::max(gap, 0.0f);
            }
            last = i;
        }
        return filled;
    }

    // Whether the letters still fill about what they filled on the scan, and fit the room.
    bool isAsScanned(int start, int end, const Room& room) {
        std::optional<RECT> scanned;
        for (int i = start; i < end; ++i)
            if (letter(i).hasPlace())
                scanned = spanning(scanned.value_or(letter(i).place), letter(i).place);
        const float width = end > start ? cell(end - 1).right - room.left : 0;
        // Without any place on the scan, a line is kept only if all of it is blackened. In a room
        // of 6000 it may then be up to 8000 wide.
        if (!scanned)
            return width > 0 && width * tightestBars <= room.width() &&
                   std::ranges::all_of(letters.subspan(size_t(start), size_t(end - start)), isBlackened);
        const bool isLast = withoutBlanks(end, length) == end;
        // What is left of a justified line would be stretched, and nobody would know why.
        if (!isLast && format.alignment == LLE_ALIGN_JUSTIFIED &&
            filledOnScan(start, end, *scanned) < room.width() - result.styleAt(start).size)
            return false;
        // In a room of 6000 a line may be about 6818 wide before condensing. One that took 5000 on
        // the scan must still fill 3500, unless only spaces follow it in the paragraph.
        return width * tightestSqueeze <= room.width() &&
               (isLast || width >= leastShareOfScan * float(std::max(widthOf(*scanned), heightOf(*scanned))));
    }

    void addLine(int start, int end, const Room& room, bool condenses) {
        // The first line starts at 0, not behind the drop cap, so the cap's letters belong to a
        // line as well.
        Line line{.start = result.lines.empty() ? 0 : start, .end = end, .top = nextTop()};
        const int inkEnd = withoutBlanks(start, end);
        // A soft hyphen becomes visible where the line breaks at it, and the blanks behind it move
        // by as much as its cell grows.
        if (inkEnd > start && isSoftHyphen(letter(inkEnd - 1)) &&
            (end < length || letter(inkEnd - 1).flags & LETTER_LINEEND)) {
            line.hyphen = inkEnd - 1;
            const float more = cell(line.hyphen).left + hyphenWidth(line.hyphen) - cell(line.hyphen).right;
            cell(line.hyphen).right += more;
            cell(line.hyphen).left += lentToHyphen(line.hyphen);
            shift(inkEnd, end, more);
        }
        // The stops are looked up before alignment moves the cells, as their positions hold only
        // for the cells as set.
        for (int i = start; i < end; ++i)
            if (letter(i).unit == u'\t')
                if (const int kind = tabStopAfter(cell(i).left).leader; kind != LLE_LEADER_NONE)
                    result.leaders.push_back({i, kind});

        // Blanks at the end don't count, or right-aligned and centred text would seem to stand too
        // far left.
        const float spare = room.right - (inkEnd > start ? cell(inkEnd - 1).right : room.left);
        const float offset = spare <= 0                             ? 0
                             : format.alignment == LLE_ALIGN_RIGHT  ? spare
                             : format.alignment == LLE_ALIGN_CENTRE ? spare / 2
                                                                    : 0;
        shift(start, end, offset);
        // An overlong line of 6000 in a room of 5400 has a spare of -600 and gets the factor 5400
        // / 6000 = 0.9. Wrapped lines aren't condensed.
        if (spare < 0 && condenses)
            squeeze(line, start, room, room.width() / (room.width() - spare));
        else if (spare > 0 && isJustified(end))
            justify(start, inkEnd, end, spare);
        // Kept from the first line only, so that the label moves along with it.
        if (result.lines.empty())
            labelOffset = offset;
        if (end == length) {
            const float x = end > start ? cell(end - 1).right : room.left + offset;
            cell(length) = {x, x + result.styleAt(length).advance({u'¶'})};
        }
        measureHeight(line);
        // Added last, because nextTop() and the tests for the first line look at the lines already
        // there.
        result.lines.push_back(line);
    }

    void shift(int start, int end, float by) {
        for (int i = start; by != 0 && i < end; ++i)
            cell(i) = {cell(i).left + by, cell(i).right + by};
    }

    // Scales around the left edge of the room, which stays put. An overlong line has no alignment
    // offset, so it starts there.
    void squeeze(Line& line, int start, const Room& room, float factor) {
        line.squeeze = factor;
        for (int i = start; i < line.end; ++i)
            cell(i) = {room.left + (cell(i).left - room.left) * factor,
                       room.left + (cell(i).right - room.left) * factor};
    }

    // The spaces behind the last tab share what is spare.
    void justify(int start, int inkEnd, int end, float spare) {
        // Counts back from the last inked letter to the last tab; what stands before that tab
        // keeps its place.
        int first = inkEnd, spaces = 0;
        for (; first > start && letter(first - 1).unit != u'\t'; --first)
            spaces += letter(first - 1).unit == u' ';
        float added = 0;
        // With 300 to spare and three spaces, each grows by 100 and the letters behind them move
        // by 100, 200 and 300. Blanks at the end move along but don't grow. Without a space
        // nothing is done, which also avoids dividing by zero.
        for (int i = first; spaces > 0 && i < end; ++i) {
            cell(i).left += added;
            if (i < inkEnd && letter(i).unit == u' ')
                added += spare / float(spaces);
            cell(i).right += added;
        }
    }

    // Extra spacing goes below the letters; tight spacing takes from above and below alike.
    void measureHeight(Line& line) {
        int ascent = 0, descent = 0;
        // An empty line is measured with the style at its start, so it is as high as a line with
        // text.
        for (int i = line.start; i < std::max(line.end, line.start + 1); ++i)
            if (i == line.start || letter(i).format != letter(i - 1).format) {
                ascent = std::max(ascent, result.styleAt(i).ascent);
                descent = std::max(descent, result.styleAt(i).descent);
            }
        const int natural = ascent + descent;
        line.height = std::max(spacedHeight(natural, format.lineSpacing), 1);
        // With ascent 180 and descent 60, a height of 200 puts the base line at 150, taking 30
        // from above and 10 from below. A height of 360 leaves it at 180 and puts the extra 120
        // below.
        line.baseLine = line.top + MulDiv(ascent, std::min(line.height, natural), natural);
        // Each line overwrites this, so the value of the last one remains.
        result.spaceBelow = std::max(line.height - natural, 0);
        // The largest over all lines: a natural height of 240 in a line of 200 gives 80 + 40 =
        // 120.
        result.spill = std::max(result.spill, natural / 3 + std::max(natural - line.height, 0));
    }

    void finish() {
        int bottom = nextTop();
        if (dropLines) {
            const LetterStyle& style = result.styleAt(0);
            const int capBottom = result.dropCap.baseLine + style.descent;
            // The cap may reach into the space below the last line or past it, so only what is
            // left under the cap counts.
            result.spaceBelow = std::max(std::min(result.spaceBelow, bottom - capBottom), 0);
            bottom = std::max(bottom, capBottom);
            result.spill += int(float(style.descent) * result.dropCap.size);
        }
        result.height = bottom + format.after;
        result.label.left += labelOffset;
        // A label hanging left of the column widens the extent; without one it starts at 0.
        result.left = result.label.text.empty() ? 0 : std::min(0, int(result.label.left));
        for (const Line& line : result.lines) {
            const RECT rect = result.rectOf(line);
            result.left = std::min(result.left, rect.left);
            result.right = std::max(result.right, rect.right);
        }
    }

    // References and the span point into the layout being filled and its paragraph, so a
    // Typesetter must not outlive them.
    ParagraphLayout& result;
    const ParagraphSetting& setting;
    const std::span<const LLELetter> letters;
    const int length;
    const LLEParaFormat& format;

    // The widths as measured. Tabs, justifying and squeezing change only the cells, so lines can
    // be set again from these.
    std::vector<float> advances;
    std::vector<int> breaks; // found when the first line overflows
    int dropLines = 0;
    float dropIndent = 0, firstIndent = 0, laterIndent = 0, labelOffset = 0;
};

const LetterStyle& styleOf(const Paragraph& paragraph, const ParagraphSetting& setting, int letter) {
    const auto& letters = paragraph.letters;
    // The paragraph's end takes the style of its last letter, and an empty paragraph has a format
    // of its own.
    return LetterStyle::of(setting.plainFormat ? *setting.plainFormat
                           : letters.empty()   ? paragraph.emptyFormat
                                             : letters[std::min(size_t(letter), letters.size() - 1)].format);
}

} // namespace

ParagraphLayout::ParagraphLayout(ParagraphRef source, ParagraphSetting given)
    : paragraph(std::move(source)), setting(std::move(given)) {
    // Reads paragraph and setting, which are initialized by now, and fills the remaining members.
    Typesetter(*this).run();
}

int ParagraphLayout::estimatedHeight(const Paragraph& paragraph, const ParagraphSetting& setting) {
    constexpr float averageWidth = 0.43f; // of the font size
    const LLEParaFormat& format = formatOf(paragraph, setting);
    const LetterStyle& style = styleOf(paragraph, setting, 0);
    // At least one font size, so that wide indents can't make the divisor zero or negative.
    const float room = std::max(float(setting.width - format.left - format.right), style.size);
    // 500 letters of size 240 in a room of 9000 come to 51600 / 9000, about 5.7, and so to 6
    // lines.
    const int lines = 1 + int(float(paragraph.letters.size()) * style.size * averageWidth / room);
    return format.before + lines * spacedHeight(style.ascent + style.descent, format.lineSpacing) +
           format.after;
}

const LetterStyle& ParagraphLayout::styleAt(int letter) const { return styleOf(*paragraph, setting, letter); }

int ParagraphLayout::lineIndexOf(int letter) const {
    // The line before the first one that starts behind the letter. The paragraph's end, which is
    // one past the last letter, falls into the last line.
    return std::max(int(std::ranges::upper_bound(lines, letter, {}, &Line::start) - lines.begin()) - 1, 0);
}

int ParagraphLayout::lineIndexAt(int y) const {
    // A height in the space before the first line gives that line, and one below the text gives
    // the last.
    return std::max(int(std::ranges::upper_bound(lines, y, {}, &Line::top) - lines.begin()) - 1, 0);
}

RECT ParagraphLayout::rectOf(int letter) const {
    const Line& line = lines[size_t(lineIndexOf(letter))];
    const Cell& cell = cells[size_t(letter)];
    return {LONG(std::lround(cell.left)), line.top, LONG(std::lround(cell.right)), line.bottom()};
}

RECT ParagraphLayout::rectOf(const Line& line) const {
    // The last line includes the cell of the paragraph's end; the others stop at their last
    // letter.
    return spanning(rectOf(line.start), rectOf(line.end == length() ? line.end : line.end - 1));
}

ParagraphLayout::Place ParagraphLayout::placeAt(const Line& line, int x) const {
    const std::span<const LLELetter> letters = paragraph->letters;
    for (int first = line.start, end = first; first < line.end; first = end) {
        // Steps over whole characters, so a place never falls inside one made of several letters.
        while (!beginsCharacter(letters, ++end)) {
        }
        const float left = cells[size_t(first)].left, right = cells[size_t(end - 1)].right;
        // For a character from 100 to 200, an x of 140 gives the place before it and 160 the one
        // behind it. Whatever lies right of the line is matched with its last character.
        if (float(x) < right || end >= line.end)
            return float(x) < (left + right) / 2 ? Place{first, false}
                   : end >= line.end             ? endOf(line)
                                                 : Place{end - 1, true};
    }
    return {line.start, false};
}

ParagraphLayout::Place ParagraphLayout::endOf(const Line& line) const {
    if (line.end == line.start)
        return {line.start, false};
    const int last = line.end - 1;
    // In a line that isn't the last, the place is behind the letter before the final space. Only
    // one space is passed over, and never the line's only letter.
    const bool passesBlank =
        line.end < length() && last > line.start && paragraph->letters[size_t(last)].unit == u' ';
    return {last - passesBlank, true};
}

} // namespace engine
