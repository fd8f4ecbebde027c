/*
 * Turns the horizontal rules of a page into tabs filled with a line, so that they can go along
 * with flowing text. Rules that lie on the baseline of a single line of text are taken first: they
 * are written into its paragraph, together with the words of other boxes on that line. What is
 * left is gathered into rows, which become low text boxes of their own if what follows allows it.
 * The order matters, because a rule that a line has claimed leaves the list and can't form a row
 * as well.
 */
#include "toolkit/engine/formats/WritingLines.h"

#include "toolkit/engine/formats/Rows.h"
#include "toolkit/engine/layout/Rectangles.h"
#include "toolkit/engine/tree/Nodes.h"
#include "toolkit/engine/tree/ScannedLines.h"

#include <algorithm>

using namespace store;

namespace engine {

namespace {

constexpr int narrowGap = 30, wideGap = 200; // less and more than a blank

// Parts of one line, from left to right: words, and lines to write on.
struct Part {
    RECT place;
    std::vector<LLELetter> letters; // none: a line
};

LLELetter tabLike(const LLELetter& letter) { return {.unit = u'\t', .format = letter.format}; }

// A line of text that is parted by tabs. `left` is that of its box.
Paragraph lineOf(std::vector<Part> parts, const Paragraph& like, int left) {
    std::ranges::sort(parts, {}, [](const Part& part) { return part.place.left; });
    Paragraph line = like;
    line.letters.clear();
    line.format.tabs.clear();
    line.format.alignment = LLE_ALIGN_LEFT;
    // The indent covers the way to the first part, so no tab is needed before it. Tab stops, too,
    // are measured from the box and not from this indent.
    line.format.left = std::max<int>(parts.front().place.left - left, 0);
    line.format.firstLine = 0;
    // New tabs and blanks take the format of the first letter, or that of the empty paragraph if
    // there is none.
    const LLELetter style =
        like.letters.empty() ? LLELetter{.format = like.emptyFormat} : like.letters.front();
    LONG end = 0;
    for (const Part& part : parts) {
        // Gaps of 25, 120 and 300 give nothing, a blank and a tab. In a box that starts at 100,
        // words that end at 1000 and a line from 1500 to 4000 give two stops: a plain one at 1400
        // and one at 3900 whose tab is filled with the line.
        if (!line.letters.empty() && part.place.left - end > wideGap) {
            line.letters.push_back(tabLike(style));
            line.format.tabs.push_back({part.place.left - left});
        } else if (!line.letters.empty() && part.place.left - end > narrowGap) {
            line.letters.push_back({.unit = u' ', .format = style.format});
        }
        line.letters.insert(line.letters.end(), part.letters.begin(), part.letters.end());
        if (part.letters.empty()) {
            line.letters.push_back(tabLike(style));
            line.format.tabs.push_back({part.place.right - left, LLE_TAB_LEFT, LLE_LEADER_LINE});
        }
        end = part.place.right;
    }
    return line;
}

// The words of a line, parted at its wide gaps.
std::vector<Part> wordsOf(const Paragraph& paragraph) {
    std::vector<Part> parts;
    const LLELetter* last = nullptr;
    bool blank = false;
    for (const LLELetter& letter : paragraph.letters) {
        // Blanks, tabs and breaks are just remembered. They come back as one blank if the next
        // letter joins the same part, and are dropped at a wide gap, where lineOf puts a tab.
        if (letter.unit <= u' ') {
            blank = true;
            continue;
        }
        // A letter without ink has no place on the scan to measure, so it joins the part before
        // it. `last` stays at the last letter with ink, from which the next gap is measured.
        if (last && !letter.hasInk()) { // typed
            if (blank)
                parts.back().letters.push_back({.unit = u' ', .format = letter.format});
            parts.back().letters.push_back(letter);
            blank = false;
            continue;
        }
        // More than 400 parts the words, which is also wide enough for lineOf to set a tab there.
        if (!last || letter.place.left - last->place.right > 2 * wideGap)
            parts.push_back({letter.place});
        else if (blank)
            parts.back().letters.push_back({.unit = u' ', .format = letter.format});
        parts.back().letters.push_back(letter);
        parts.back().place = spanning(parts.back().place, letter.place);
        last = &letter;
        blank = false;
    }
    return parts;
}

bool isHorizontalRule(const NodeRef& element) {
    const RECT& place = element->shape.bound;
    return element->kind == LayoutKind::RuleLine && widthOf(place) > 4 * heightOf(place);
}

// Whether it's the edge of a frame, which an upright line ends, with text beside it: text that flows can't
// keep it there.
bool isEdgeInText(const RECT& rule, const std::vector<NodeRef>& elements) {
    constexpr int touching = 60;
    // Looks for something other than a rule beside the upright line that reaches out past the ends
    // of the horizontal one. For a rule from 1000 to 3000, text from 1100 to 2900 is inside the
    // frame and doesn't count, but text from 3200 to 5000 does.
    const auto isBesideFrame = [&](const RECT& side) {
        return std::ranges::any_of(elements, [&](const NodeRef& element) {
            const RECT& place = element->shape.bound;
            return element->kind != LayoutKind::RuleLine && isBeside(place, side) &&
                   (place.left < rule.left - touching || place.right > rule.right + touching);
        });
    };
    return std::ranges::any_of(elements, [&](const NodeRef& element) {
        const RECT& side = element->shape.bound;
        // The upright line has to meet the rule at its left or right end, and also in height, each
        // within 60.
        return element->kind == LayoutKind::RuleLine && heightOf(side) > 4 * widthOf(side) &&
               (std::abs(side.left - rule.left) <= touching ||
                std::abs(side.right - rule.right) <= touching) &&
               side.top <= rule.bottom + touching && rule.top <= side.bottom + touching &&
               isBesideFrame(side);
    });
}

bool isBehind(const RECT& rule, const ScannedLine& line) {
    return std::abs((rule.top + rule.bottom) / 2 - line.baseline) <= heightOf(line.place) / 3;
}

// What of the rule has no words above it. One that begins below a word only underlines the line, and one that
// runs on below all words parts the rows of a table.
std::vector<Part> freePartsOf(const RECT& rule, const std::vector<Part>& words) {
    constexpr int shortest = 400, besideWord = 40;
    const auto isAbove = [&](const Part& word) {
        return word.place.left >= rule.left - besideWord && word.place.right <= rule.right + besideWord;
    };
    // If no word of the row stands outside the rule's span, the rule gives no line to write on.
    // Without any words this is skipped and the whole rule may count.
    if (!words.empty() && std::ranges::all_of(words, isAbove))
        return {};
    std::vector<Part> parts;
    // `left` is where the uncovered rest of the rule begins. It moves from word to word, so the
    // words must come sorted from left to right.
    LONG left = rule.left;
    const auto addUntil = [&](LONG right) {
        if (right - left >= shortest)
            parts.push_back({{left, rule.top, right, rule.bottom}});
    };
    for (const Part& word : words) {
        if (word.place.right <= left || word.place.left >= rule.right)
            continue;
        // With a rule from 1000 to 6000 and words at 0 to 800 and 3000 to 3500, the first word is
        // passed over and the parts are 1000 to 2960 and 3540 to 6000.
        addUntil(word.place.left - besideWord);
        // The stretch before the first word on the rule was shorter than 400, so the rule begins
        // below that word and is given up altogether.
        if (parts.empty())
            return {};
        left = word.place.right + besideWord;
    }
    addUntil(rule.right);
    return parts;
}

// A line of a text box that holds no other line in that paragraph.
struct TextLine {
    // Points into the vector of elements, which mustn't grow or shrink while these are in use. It
    // leads to null once the box has gone into another line, and then text() and isWholeBox()
    // mustn't be called.
    NodeRef* box;
    size_t paragraph;
    ScannedLine place;

    const Paragraph& text() const { return *(*box)->paragraphs[paragraph]; }
    bool isWholeBox() const { return (*box)->paragraphs.size() == 1; }
};

std::vector<TextLine> singleLinesOf(std::vector<NodeRef>& elements) {
    std::vector<TextLine> lines;
    for (NodeRef& element : elements)
        for (size_t i = 0; element->kind == LayoutKind::TextBox &&
                           element->direction == LLE_DIRECTION_HORIZONTAL && i < element->paragraphs.size();
             ++i)
            if (const auto found = scannedLinesOf(*element, *element->paragraphs[i]); found.size() == 1)
                lines.push_back({&element, i, found[0]});
    return lines;
}

// Writes the rules behind a line into it, with the boxes that stand on the same line.
void writeInto(TextLine& line, std::vector<TextLine>& lines, const std::vector<RECT>& rules) {
    // The line itself stays first, since the other boxes of the row are removed at the end. These
    // must hold a single paragraph, or their remaining text would go with them.
    std::vector<TextLine*> row{&line};
    for (TextLine& other : lines)
        if (other.box != line.box && *other.box && other.isWholeBox() &&
            std::abs(other.place.baseline - line.place.baseline) <= heightOf(line.place.place) / 2)
            row.push_back(&other);
    std::vector<Part> parts;
    for (const TextLine* each : row)
        std::ranges::move(wordsOf(each->text()), std::back_inserter(parts));
    // freePartsOf needs the words of all boxes in the row in order, or a word of a neighbouring
    // box would not cut the rule.
    std::ranges::sort(parts, {}, [](const Part& part) { return part.place.left; });
    std::vector<Part> free;
    for (const RECT& rule : rules)
        std::ranges::move(freePartsOf(rule, parts), std::back_inserter(free));
    // The boxes stay as they were. The caller has already taken the rules off its list, so they
    // don't appear on the page at all.
    if (free.empty())
        return;
    std::ranges::move(free, std::back_inserter(parts));
    // The box grows over all parts before its line is made, as the indent and tab stops are
    // measured from its new left edge.
    RECT place = (*line.box)->shape.bound;
    for (const Part& part : parts)
        place = spanning(place, part.place);
    *line.box = changed(**line.box, [&](TextNode& box) {
        box.shape = place;
        box.paragraphs[line.paragraph] = std::make_shared<Paragraph>(lineOf(parts, line.text(), place.left));
    });
    for (const TextLine* other : std::span(row).subspan(1))
        *other->box = nullptr;
}

// Low, so that the row takes no more room than there is between two texts, and stands beside neither, though
// the rules of a slanting scan reach into them.
NodeRef rowOf(const std::vector<RECT>& rules, LONG endOfTextAbove, LONG startOfTextBelow) {
    constexpr int size = 600, height = 120;
    LLELetterFormat format;
    format.character.size = size;
    Paragraph like;
    like.emptyFormat = LLEFormatNumber(format);
    std::vector<Part> parts;
    RECT place = rules.front();
    for (const RECT& rule : rules) {
        parts.push_back({rule});
        place = spanning(place, rule);
    }
    // The box begins where the text above ends, but at most 120 above the rules, and it doesn't
    // reach below them. For rules from 5000 to 5020 with text ending at 4500 and starting again at
    // 5300, it runs from 4880 to 5020; if the text above ends at 4950, it starts there.
    place.top = std::clamp(endOfTextAbove, place.top - height, place.bottom);
    place.bottom = std::clamp(startOfTextBelow, place.top, place.bottom);
    const auto box = newNode({}, LayoutKind::TextBox, place);
    box->paragraphs = {std::make_shared<Paragraph>(lineOf(parts, like, place.left))};
    return box;
}

} // namespace

std::vector<NodeRef> withWritingLines(const std::vector<NodeRef>& elements) {
    constexpr int sameRow = 60;
    std::vector<NodeRef> result;
    std::vector<RECT> rules;
    for (const NodeRef& element : elements)
        if (element->kind != LayoutKind::RuleLine)
            result.push_back(element);
        else if (isHorizontalRule(element) && !isEdgeInText(element->shape.bound, elements))
            rules.push_back(element->shape.bound);
    if (rules.empty())
        return result;

    std::vector<TextLine> lines = singleLinesOf(result);
    for (TextLine& line : lines) {
        std::vector<RECT> own;
        // A rule goes to the first line that it is behind, and leaves the list so that no later
        // line gets it too.
        std::erase_if(rules, [&](const RECT& rule) {
            const bool isOwn = *line.box && isBehind(rule, line.place);
            if (isOwn)
                own.push_back(rule);
            return isOwn;
        });
        if (!own.empty())
            writeInto(line, lines, own);
    }
    // Has to wait until the loop is done: `lines` points into `result`, and erasing moves its
    // elements.
    std::erase(result, nullptr);

    std::ranges::sort(rules, {}, &RECT::top);
    while (!rules.empty()) {
        // Measured from the topmost rule of the row, not from the one before: of the tops 1000,
        // 1050 and 1070, the first two make a row and the third begins another.
        const auto end = std::ranges::find_if(
            rules, [&](const RECT& rule) { return rule.top - rules.front().top > sameRow; });
        const std::vector<RECT> row(rules.begin(), end);
        rules.erase(rules.begin(), end);
        const auto isWithin = [&](const NodeRef& element) {
            const RECT& place = element->shape.bound;
            return element->kind == LayoutKind::TextBox && place.top + sameRow <= row.front().top &&
                   place.bottom > row.front().bottom + sameRow;
        };
        if (std::ranges::any_of(result, isWithin)) // text that flows can't keep it there
            continue;
        LONG endOfTextAbove = 0;
        for (const NodeRef& element : result)
            if (element->shape.bound.bottom < row.front().bottom + sameRow)
                endOfTextAbove = std::max(endOfTextAbove, element->shape.bound.bottom);
        // The row goes before the first element, in the order of the list, that ends below it and
        // starts no more than 60 above it. Rows inserted earlier are in the list by now and count
        // as text boxes here.
        const auto below = std::ranges::find_if(result, [&](const NodeRef& element) {
            return element->shape.bound.bottom > row.front().bottom &&
                   element->shape.bound.top + sameRow > row.front().top;
        });
        constexpr LONG longestToSign = 5700; // others may close a page, or be the shadow of its edge
        const bool isLast = below == result.end();
        // With nothing below, a single rule longer than 5700 drops the whole row. Otherwise the
        // row is kept only if a text box follows.
        if (isLast ? std::ranges::all_of(row, [](const RECT& rule) { return widthOf(rule) <= longestToSign; })
                   : (*below)->kind == LayoutKind::TextBox)
            result.insert(below, rowOf(row, endOfTextAbove, isLast ? farthest : (*below)->shape.bound.top));
    }
    return result;
}

} // namespace engine
