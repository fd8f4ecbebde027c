/*
 * Finds the running headers and footers by comparing pages, and splits the content of a page
 * accordingly. The constructor turns each page into lines measured from one edge, notes where the
 * same words stand on other pages, and lets reachOfRunning decide how far the running lines go.
 * Numbers printed within that reach go to countPages. The results are kept by the address of each
 * page's text, where partsOf looks them up to sort the body's elements into header, text and
 * footer. The comparison uses the places where elements were read, so that later moves don't
 * disturb it.
 */
#include "toolkit/engine/formats/RunningLines.h"

#include "platform/core/Unicode.h"
#include "toolkit/engine/formats/Rows.h"
#include "toolkit/engine/layout/Rectangles.h"
#include "toolkit/engine/tree/Nodes.h"
#include "toolkit/engine/tree/ScannedLines.h"
#include "toolkit/support/Median.h"

#include <algorithm>
#include <limits>
#include <string>
#include <utility>

using namespace store;

namespace engine {

namespace {

// What tells a line from others: its letters, with one sign for each number. Dashes beside a page's number
// are often misread.
std::u16string wordsOf(std::span<const LLELetter> letters) {
    constexpr char16_t anyNumber = u'#';
    std::u16string words;
    bool isInNumber = false;
    for (const LLELetter& letter : letters) {
        const bool isDigit = platform::isDigit(letter.unit);
        // A digit adds a sign only where its number begins; spaces and dashes are dropped. "- 12
        // -" becomes "#", and "Page 3 of 10" becomes "Page#of#".
        if (isDigit ? !isInNumber : platform::isLetter(letter.unit))
            words += isDigit ? anyNumber : letter.unit;
        isInNumber = isDigit;
    }
    return words;
}

// In which most of the page is written.
int usualSize(const PageText& page) {
    // One entry for each letter, so that long text outweighs many short paragraphs.
    std::vector<int> sizes;
    for (const NodeRef& element : page.body->children)
        for (const ParagraphRef& paragraph : element->paragraphs)
            for (const LLELetter& letter : paragraph->letters)
                sizes.push_back(LLEFormatOf(letter.format).character.size);
    return toolkit::median(std::move(sizes));
}

// Tables, pictures and lines from elsewhere belong to no zone of the page, and are no running lines.
bool wasPasted(const TextNode& element) { return element.zone == 0 && element.source.GetRectCount() > 0; }

NodeRef whereItWasRead(const NodeRef& element) {
    const bool wasMoved = element->source.GetRectCount() > 0;
    // This also empties the source, so the result no longer counts as moved or pasted.
    return wasMoved ? changed(*element, [](TextNode& read) { read.shape = std::exchange(read.source, {}); })
                    : element;
}

// What lies below this, or beyond the paper, may have been pushed down. All else was moved by hand.
int topOfPasted(const TextNode& body) {
    // If nothing was pasted this stays the greatest number, and no element lies below it.
    int top = std::numeric_limits<int>::max();
    for (const NodeRef& element : body.children)
        if (wasPasted(*element))
            top = std::min(top, int(element->shape.bound.top));
    return top;
}

// A line of the page, or what else stands there, seen from one edge of the paper.
struct Line {
    int start, end; // distances from there
    bool isText;    // no picture, table or title
    std::u16string words;
    int number;             // that may be the page's
    bool saysNumberOfPages; // behind it

    int middle() const { return (start + end) / 2; }
    int height() const { return end - start; }
    // Nothing but one number is left of the line, or it also tells how many pages there are. A
    // number of 0 counts as none.
    bool isSurelyNumber() const { return number && (words.size() == 1 || saysNumberOfPages); }
};

// From that edge inwards. None if the page has a header or footer of its own there.
std::vector<Line> linesFrom(const PageText& page, bool top) {
    const NodeRef& own = top ? page.header : page.footer;
    if (!page.body || (own && !own->children.empty()))
        return {};
    std::vector<Line> lines;
    const auto add = [&](const RECT& place, bool isText, std::span<const LLELetter> letters = {}) {
        // Distances grow inwards from either edge, so what follows needs no case for footers: on
        // paper 1000 high, a line from 900 to 950 starts at 50 and ends at 100.
        lines.push_back({top ? place.top : page.size.cy - place.bottom,
                         top ? place.bottom : page.size.cy - place.top, isText, wordsOf(letters),
                         valueOf(pageNumberIn(letters)), !numberOfPagesIn(letters).empty()});
    };
    constexpr double titleSize = 1.2;
    const double largest = titleSize * usualSize(page);
    for (const NodeRef& shown : page.body->children) {
        const NodeRef element = whereItWasRead(shown);
        const size_t before = lines.size();
        for (const ParagraphRef& paragraph : element->paragraphs)
            for (const ScannedLine& line : scannedLinesOf(*element, *paragraph)) {
                const auto letters = std::span(paragraph->letters).subspan(line.first, line.end - line.first);
                const double size = LLEFormatOf(letters[0].format).character.size;
                add(line.place, isText(*element) && size <= largest, letters);
            }
        // What gave no scanned lines, such as a picture, still stands in the way as a line that
        // isn't text. The shown element is asked whether it was pasted, because whereItWasRead has
        // emptied the source of the other.
        if (lines.size() == before && element->kind != LayoutKind::RuleLine && !wasPasted(*shown))
            add(element->shape.bound, false);
    }
    std::ranges::stable_sort(lines, {}, &Line::middle);
    return lines;
}

// Whether a line's height of white parts the first `count` from the others.
bool hasGapAfter(const std::vector<Line>& lines, size_t count) {
    // The furthest end counts, as a tall line may reach beyond a later one. If the lines end at
    // 100 and the last is 20 high, the next must start at 120 or further. `count` must be at least
    // 1.
    int end = 0;
    for (size_t i = 0; i < count; ++i)
        end = std::max(end, lines[i].end);
    return count < lines.size() && lines[count].start - end >= lines[count - 1].height();
}

// How far from the edge the running lines reach; nothing without any. They end with the last that comes back
// on another page, if half of them do. Where the page goes on so it's a form, and close to the text a line
// may come back by chance, but not with a number that counts on.
std::optional<int> reachOfRunning(const std::vector<Line>& lines, auto comesBack, auto countsOn) {
    constexpr int deepest = 1300;
    const auto isNear = [&](const Line& line) { return line.end - lines[0].start <= deepest; };
    size_t end = 0, count = 0, i = 0;
    // Goes inwards until a line isn't text or lies too deep, or until a gap, which is crossed only
    // if the line behind it counts on. A gap is reported only if there is such a line, so i + 1
    // stays in range below.
    for (bool goesOn = true; goesOn && i < lines.size() && lines[i].isText && isNear(lines[i]); ++i) {
        const bool isLast = hasGapAfter(lines, i + 1);
        // Only a lone number at the edge, with white behind it, needs no other page to confirm it.
        if (comesBack(lines[i]) || (i == 0 && isLast && lines[i].isSurelyNumber())) {
            end = i + 1;
            ++count;
        }
        goesOn = !isLast || countsOn(lines[i + 1]);
    }
    // If the last line before the depth limit came back and the page runs on without a gap, there
    // is no telling where running lines would end.
    if (end == 0 || (end == i && i < lines.size() && !isNear(lines[i]) && !hasGapAfter(lines, i)))
        return {};
    const auto isBeside = [&](const Line& line) { return line.start < lines[end - 1].middle(); };
    const auto isUnreadNumber = [](const Line& line) { return line.words.empty(); };
    // Takes in lines that start before the middle of the last one, and lines without letters or
    // digits. They raise `end` but not `count`, and so weigh against the half that is asked for
    // below.
    while (end < lines.size() && lines[end].isText && (isBeside(lines[end]) || isUnreadNumber(lines[end])))
        ++end;
    const auto running = std::span(lines).first(end), others = std::span(lines).subspan(end);
    // Of four lines two must have come back, of five three. There is no reach either if nothing
    // else stands on the page, or if something other than text stands beside the last running
    // line.
    if (others.empty() || 2 * count < end ||
        std::ranges::any_of(others, [&](const Line& line) { return !line.isText && isBeside(line); }))
        return {};
    const bool isForm = end > 1 && comesBack(others[0]);
    if ((isForm || !hasGapAfter(lines, end)) && std::ranges::none_of(running, countsOn))
        return {};
    // Halfway between the middles of the last running line and the next: 120 and 300 give 210.
    return (running.back().middle() + others[0].middle()) / 2;
}

RECT placeOf(const TextNode& box, const std::vector<ScannedLine>& lines) {
    RECT place = lines.empty() ? box.shape.bound : lines[0].place;
    for (const ScannedLine& line : lines)
        place = spanning(place, line.place);
    return place;
}

} // namespace

RunningLines::RunningLines(const PageList& pages) {
    struct Seen {
        int page, distance, number;
    };
    const int pageCount = int(pages.size());
    std::vector<Place> found(pages.size());
    std::vector<std::vector<int>> printed(pages.size());
    for (const bool top : {true, false}) {
        // Both are made anew for each edge, so a header never matches a footer. All pages must be
        // read before the next loop, which looks at pages before and after its own.
        std::vector<std::vector<Line>> lines;
        std::map<std::u16string, std::vector<Seen>> seen;
        for (int page = 0; page < pageCount; ++page)
            for (const Line& line : lines.emplace_back(linesFrom(*pages[size_t(page)]->text, top)))
                seen[line.words].push_back({page, line.start, line.number});

        for (int page = 0; page < pageCount; ++page) {
            const auto isElsewhere = [&](const Line& line, auto suits) {
                constexpr int samePlace = 300;
                // Lines without words would all match each other. The page itself is left out, so
                // a line that is repeated on one page proves nothing.
                return !line.words.empty() && std::ranges::any_of(seen[line.words], [&](const Seen& other) {
                    return other.page != page && std::abs(other.distance - line.start) < samePlace &&
                           suits(other);
                });
            };
            const auto comesBack = [&](const Line& line) {
                return isElsewhere(line, [](const Seen&) { return true; });
            };
            const auto countsOn = [&](const Line& line) {
                return line.number && isElsewhere(line, [&](const Seen& other) {
                           // The numbers must differ by as much as the pages do: 7 on the fifth
                           // page and 9 on the seventh count on, but a year that is the same on
                           // both doesn't.
                           return other.number - line.number == other.page - page;
                       });
            };
            const std::vector<Line>& own = lines[size_t(page)];
            const std::optional<int> reach = reachOfRunning(own, comesBack, countsOn);
            (top ? found[size_t(page)].header : found[size_t(page)].footer) = reach;
            // A missing reach compares as less than any number, so then no line passes.
            for (const Line& line : own)
                if (line.number && line.middle() < reach)
                    printed[size_t(page)].push_back(line.number);
        }
    }
    // Needs the numbers from both edges, so it has to follow the loop.
    const std::vector<CountedPage> counted = countPages(printed);
    for (size_t page = 0; page < pages.size(); ++page) {
        found[page].count = counted[page];
        places[pages[page]->text.get()] = found[page];
    }
}

PageParts RunningLines::partsOf(const PageText& page) const {
    // A page that wasn't given to the constructor, even an equal copy, isn't found; without a
    // reach at either edge, all of it goes to the text.
    const auto found = places.find(&page);
    static const Place none;
    const Place& place = found == places.end() ? none : found->second;
    PageParts parts{.count = place.count};
    const auto partAt = [&](const RECT& at) {
        // The middle decides. On paper 10000 high with a footer reach of 800, a middle at 9400 is
        // 600 from the bottom and falls in the footer.
        const int middle = (at.top + at.bottom) / 2;
        return middle < place.header                  ? &parts.header
               : page.size.cy - middle < place.footer ? &parts.footer
                                                      : &parts.text;
    };
    if (!page.body)
        return parts;
    const int pasted = topOfPasted(*page.body);
    for (const NodeRef& element : page.body->children) {
        const RECT& shown = element->shape.bound;
        // What may have been pushed down goes back to where it was read, so that a footer is still
        // found below pasted content. All else keeps its present place.
        const NodeRef read = whereItWasRead(element),
                      placed = shown.top > pasted || shown.bottom > page.size.cy ? read : element;
        if (!isText(*element)) { // a line below a header stands above the text
            const bool isInFooter = element->kind == LayoutKind::RuleLine && !wasPasted(*element) &&
                                    partAt(read->shape.bound) == &parts.footer &&
                                    partAt(placed->shape.bound) == &parts.footer;
            if (isInFooter)
                parts.footer.push_back(placed);
            else
                parts.text.push_back(element);
            continue;
        }
        const auto partOf = [&](const TextNode& box, const Paragraph& paragraph) {
            const std::vector<ScannedLine> lines = scannedLinesOf(box, paragraph);
            // A paragraph that has no scanned lines, or whose first and last lines fall in
            // different parts, stays in the text.
            auto* const part = lines.empty() ? &parts.text : partAt(lines.front().place);
            return part == &parts.text || part == partAt(lines.back().place) ? part : &parts.text;
        };
        std::vector<ParagraphRef> text;
        std::vector<ScannedLine> textLines;
        for (const ParagraphRef& paragraph : element->paragraphs) {
            auto* const part = partOf(*read, *paragraph);
            // Where it was read and where it stands must agree, so a paragraph moved by hand into
            // the margin or out of it stays in the text.
            if (part != &parts.text && part == partOf(*placed, *paragraph)) {
                std::ranges::move(linesApart(*placed, *paragraph), std::back_inserter(*part));
            } else {
                text.push_back(paragraph);
                std::ranges::move(scannedLinesOf(*element, *paragraph), std::back_inserter(textLines));
            }
        }
        // The rest keeps the width of the box, but only the height of the lines that are left, so
        // that it doesn't cover the place of those taken out.
        const RECT lines = placeOf(*element, textLines),
                   rest{shown.left, lines.top, shown.right, lines.bottom};
        if (!text.empty())
            parts.text.push_back(text == element->paragraphs ? element : boxOf(*element, text, rest));
    }
    return parts;
}

} // namespace engine
