/*
 * Finds the bullets, dashes and numbers that stand apart before the items of a list, and puts them
 * back as words before the text of those items. findListMarks goes by the ink alone: signs get
 * their word from their shape, while numbers stay without words until takeWords brings what was
 * read in their place. settleNumbers must follow, since it corrects and drops numbers by their
 * text. withoutListMarks clears the places from the sheet, and putBeforeItems joins the marks to
 * the lines. Places are in pixels of the sheet, the boxes of words and lines in twips.
 */
#include "toolkit/kernel/reading/ListMarks.h"

#include "platform/core/Unicode.h"
#include "toolkit/kernel/reading/ItemNumbers.h"
#include "toolkit/kernel/reading/Letters.h"
#include "toolkit/kernel/reading/Measure.h"

#include <algorithm>
#include <span>

namespace reading {
namespace {

// For letters that come from a shape or a series instead of from reading.
constexpr float certain = 100; // per cent
// The ring is missing from the signs because findListMarks turns it into a bullet. The 0 ends them
// as a string.
constexpr char16_t dash = u'–', hyphen = u'-', ring = u'◦', signs[] = {bulletSign, dash, hyphen, 0};

std::u16string textOf(const ListMark& mark) {
    std::u16string text;
    for (const Word& word : mark.words)
        for (const Letter& letter : word.letters)
            text += letter.unit;
    return text;
}

// Whether the room to the left of the letter is empty at its height. The search begins four letter
// heights farther out, to meet wide pieces that reach into the room. Anything taller than that,
// such as an upright rule, doesn't count.
bool beginsLine(const RECT& letter, const LineLetters& letters, int room) {
    return std::ranges::none_of(letters.between(letter.left - room - 4 * letters.height, letter.left),
                                [&](const RECT& other) {
                                    return overlapDown(other, letter) && other.right > letter.left - room &&
                                           heightOf(other) <= 4 * letters.height;
                                });
}

// A letter with all that stands close to it; empty when that is more than a number.
RECT signFrom(const RECT& letter, const LineLetters& letters) {
    // With letters 20 pixels high a sign may be 100 wide, and parts less than 10 apart belong
    // together. The search goes 20 pixels beyond the widest sign, so that a longer word is found
    // too wide and refused, not cut off.
    const int widest = 5 * letters.height;
    RECT sign = letter;
    for (const RECT& next : letters.between(letter.left, letter.left + widest + letters.height))
        if (overlapDown(next, sign) && 2 * (next.left - sign.right) < letters.height)
            sign = united(sign, next);
    // Such a dot doesn't overlap the sign in height, so the loop above passes it over. The sign
    // must include it, or findListMarks would take the dot for a mark of its own.
    for (const RECT& dot : letters.between(sign.left, sign.right)) // of an i
        if (dot.bottom <= sign.top && 2 * (sign.top - dot.bottom) < letters.height &&
            2 * heightOf(dot) < letters.height)
            sign.top = dot.top;
    return widthOf(sign) <= widest ? sign : RECT{};
}

// A small circle or a letter o: the bullet of a list within a list in most word processors.
bool isRing(const RECT& sign, const Pixels& ink, int letterHeight) {
    const int width = widthOf(sign), height = heightOf(sign);
    // Nearly as wide as high: 12 by 10 pixels will do, 12 by 9 won't.
    if (6 * std::abs(width - height) > std::max(width, height) || 3 * height < letterHeight ||
        6 * height > 7 * letterHeight)
        return false;
    const POINT middle = centreOf(sign);
    const int across = width / 10, down = height / 10;
    // The middle must be empty, yet a line from there to each of the four sides must meet ink. A
    // "c" fails to the right, a "u" at the top.
    const RECT hole{middle.x - across, middle.y - down, middle.x + across + 1, middle.y + down + 1},
        ways[] = {{sign.left, middle.y, middle.x, middle.y + 1},
                  {middle.x, middle.y, sign.right, middle.y + 1},
                  {middle.x, sign.top, middle.x + 1, middle.y},
                  {middle.x, middle.y, middle.x + 1, sign.bottom}};
    return ink.countInk(hole) == 0 &&
           std::ranges::all_of(ways, [&](const RECT& way) { return ink.countInk(way) > 0; });
}

// A solid dot or stroke between the line's base and the top of its letters. A small bold B has as much ink.
char16_t shapeOf(const RECT& sign, const Cutout& sheet, int base, int height) {
    const int width = widthOf(sign), up = base - centreOf(sign).y;
    const double filled = double(sheet.ink.countInk(sign)) / double(std::max<int64_t>(1, areaOf(sign)));
    // The middle of the sign must lie between a fifth and five quarters of the letter height above
    // the base. With letters of 20 pixels, a full stop 4 pixels high has its middle at 2 and is
    // refused, since 4 is the least.
    if (5 * up < height || 4 * up > 5 * height)
        return 0;
    // A round dot fills about 0.79 of its box, so 0.68 leaves room for ragged edges. The solid
    // square, two fifths of the shorter side, keeps out letters with holes.
    if (filled > 0.68 && 4 * std::abs(width - heightOf(sign)) <= std::max(width, heightOf(sign)) &&
        5 * width >= 2 * height && 5 * width <= 6 * height &&
        hasSolidSquare(sheet.ink.part(sign), std::max(1, 2 * std::min(width, heightOf(sign)) / 5)))
        return bulletSign;
    if (isRing(sign, sheet.ink, height))
        return ring;
    // With letters of 20 pixels, a stroke is 7 to 60 wide and at most 6 high; up to 17 it is a
    // hyphen, from 18 a dash.
    if (filled > 0.75 && width >= 2 * heightOf(sign) && 3 * heightOf(sign) <= height && 3 * width >= height &&
        width <= 3 * height)
        return 10 * width < 9 * height ? hyphen : dash;
    return 0;
}

Word wordFor(char16_t sign, const RECT& place, const Cutout& sheet) {
    return {{{sign, certain, sheet.onPage(place)}},
            certain,
            sheet.inTwips(place),
            double(sheet.inTwips(std::min(widthOf(place), heightOf(place))))};
}

// With a full stop or a bracket.
bool mayBeNumber(const RECT& sign, const LineLetters& letters, int base) {
    // A stop is small and ends near the base; a bracket is tall, narrow and reaches below the
    // base. Either must begin to the right of the sign's left edge, so an opening bracket alone
    // proves nothing: "2)" passes, "(2" doesn't.
    const int height = letters.height;
    const std::span<const RECT> parts = letters.between(sign.left, sign.right);
    const auto endsIt = [&](const RECT& part) {
        const bool isStop =
            2 * std::max(widthOf(part), heightOf(part)) < height && 4 * std::abs(part.bottom - base) < height;
        const bool isBracket = 4 * heightOf(part) > 5 * height && 5 * widthOf(part) < 2 * heightOf(part) &&
                               6 * (part.bottom - base) > height;
        return part.left > sign.left && overlapDown(part, sign) && (isStop || isBracket);
    };
    return 5 * heightOf(sign) >= 4 * height && heightOf(sign) <= 3 * height &&
           std::ranges::any_of(parts, endsIt);
}

// Whether the next line begins under the text of the item and leaves the room under the mark
// empty. In an ordinary paragraph that happens to begin with a number, the next line returns to
// the margin.
bool isGoneOnBelow(const ListMark& mark, const LineLetters& letters) {
    const int height = letters.height;
    const auto isInNextLine = [&](const RECT& letter) {
        return letter.top >= mark.place.bottom && letter.top < mark.place.bottom + 3 * height &&
               2 * heightOf(letter) > height;
    };
    const auto starts = letters.between(mark.item - height / 2, mark.item + height / 2);
    const auto below = std::ranges::find_if(starts, isInNextLine);
    return below != starts.end() && beginsLine(*below, letters, mark.item - mark.place.left);
}

// One edge of the marks is enough, as "9." and "10." may be flush right. The texts of the items
// must begin at the same place in either case.
bool areAligned(const ListMark& one, const ListMark& other, int height) {
    return 2 * std::abs(one.item - other.item) <= height &&
           2 * std::min(std::abs(one.place.left - other.place.left),
                        std::abs(one.place.right - other.place.right)) <=
               height;
}

// In the print of another mark.
void spell(ListMark& mark, const std::u16string& number, const ListMark& model, const Cutout& sheet) {
    // Shares the width evenly, as the real edges of the letters are unknown: "12." in a place from
    // 100 to 130 gets edges at 100, 110, 120 and 130.
    const auto edge = [&](size_t letter) {
        return mark.place.left + int(letter) * widthOf(mark.place) / int(number.size());
    };
    Word word = model.words.front();
    word.letters.clear();
    for (size_t i = 0; i < number.size(); ++i)
        word.letters.push_back(
            {number[i], certain, sheet.onPage({edge(i), mark.place.top, edge(i + 1), mark.place.bottom})});
    word.box = sheet.inTwips(mark.place);
    mark.words = {std::move(word)};
}

// "I)" is of another kind than "i)" or "1)".
bool differInKind(std::u16string_view one, std::u16string_view other) {
    // An opening bracket is skipped, so "(b)" and "b)" are alike. Empty text is of kind 0 and thus
    // differs from every number.
    const auto kindOf = [](std::u16string_view number) {
        const size_t first = number.find_first_not_of(u'(');
        const char16_t unit = first < number.size() ? number[first] : u' ';
        return platform::isDigit(unit) ? 1 : platform::isCapital(unit) ? 2 : platform::isLetter(unit) ? 3 : 0;
    };
    return kindOf(one) != kindOf(other);
}

// Whether the marks below go on with the series. Some of them may be misread or unread, too.
bool leadsOn(std::u16string_view number, std::span<const ListMark> below) {
    // A mark of another kind is passed over as if it held the expected number: for "b)" above "8)"
    // and "d)", the "8)" counts as "c)" and the "d)" proves it. A wrong number of the same kind
    // ends the search, as does the end of the column.
    return !below.empty() && std::ranges::any_of(numbersAfter(number), [&](const std::u16string& next) {
        const std::u16string read = textOf(below[0]);
        return read == next || (differInKind(read, next) && leadsOn(next, below.subspan(1)));
    });
}

// But "4A." is no misread "4.", nor is a word, and "(b)" may stand between others that have lost their
// bracket.
bool mayBeMisread(const std::u16string& read, const std::u16string& number) {
    // One letter too many is allowed unless a figure comes first: "Cc)" may be "c)", but "4A." is
    // too long for "4.". Unread marks pass, too.
    const size_t spare = read.empty() || !platform::isDigit(read[0]);
    return read != number && read != u'(' + number && read.size() <= number.size() + spare &&
           (read.empty() || !platform::isLetter(read.back()));
}

// The series tells what a mark is: "4.9" between "4.4" and "4.6", "Cc)" between "b)" and "d)". The first and
// the last have only one neighbour, so they must be in doubt: "f." before "2.", but not "A." behind it.
void correctBySeries(std::vector<ListMark>& column, const Cutout& sheet) {
    constexpr float sure = 75;
    // From top to bottom, so that each mark is judged by the one above as already corrected. The
    // first is judged by the second as it was read.
    for (size_t i = 0; column.size() > 1 && i < column.size(); ++i) {
        const std::u16string read = textOf(column[i]);
        const bool isUnsure = !read.empty() && column[i].words[0].confidence < sure;
        const size_t neighbour = i > 0 ? i - 1 : 1;
        const std::vector<std::u16string> expected =
            i > 0 ? numbersAfter(textOf(column[neighbour]))
                  : std::vector{firstNumberBefore(textOf(column[neighbour]))};
        const auto isProven = [&](const std::u16string& number) {
            // The test for doubt comes first because it also rules out empty text, which has no
            // last letter. A "1)" or "a)" stays, however doubtful.
            if (i + 1 == column.size()) // it may also begin another list
                return isUnsure && expected.size() == 1 && read.back() == number.back() &&
                       read.find_first_of(u"1aAiI") == read.npos;
            // Between two neighbours the series outweighs even a sure reading. The first mark
            // needs doubt, or a third mark in the column and a number of another kind; when unread
            // it stays so.
            return leadsOn(number, std::span(column).subspan(i + 1)) &&
                   (i > 0 || isUnsure || (!read.empty() && column.size() > 2 && differInKind(read, number)));
        };
        const auto number = std::ranges::find_if(expected, [&](const std::u16string& number) {
            return !number.empty() && mayBeMisread(read, number) && isProven(number);
        });
        if (number != expected.end())
            spell(column[i], *number, column[neighbour], sheet);
    }
}

size_t countInSeries(const std::vector<ListMark>& column) {
    return size_t(std::ranges::count_if(column, [&](const ListMark& mark) {
        return std::ranges::any_of(column, [&](const ListMark& other) {
            return areInSeries(textOf(mark), textOf(other)) || areInSeries(textOf(other), textOf(mark));
        });
    }));
}

} // namespace

// Each letter with a free gutter to its left may begin a mark. It becomes one if text follows at a
// fitting distance and it has the shape of a sign or the outline of a number.
std::vector<ListMark> findListMarks(const Cutout& sheet) {
    const LineLetters letters(sheet);
    const int height = letters.height, gutter = 5 * height / 2;
    std::vector<ListMark> marks;
    for (const RECT& letter : letters.all) {
        if (height == 0 || !beginsLine(letter, letters, gutter))
            continue;
        const RECT sign = signFrom(letter, letters);
        const auto isPart = [&](const ListMark& mark) { return areaOf(common(mark.place, sign)) > 0; };
        if (std::ranges::any_of(marks, isPart))
            continue; // the dot of an i begins a line, too
        // The feet of the tall letters within an inch behind the sign. Their median is the base of
        // the line, which a few descenders don't shift; the first letter tells where the item
        // begins.
        std::vector<int> bases;
        ListMark mark{sign, 0};
        for (const RECT& other : letters.between(sign.right, sign.right + sheet.dpi))
            if (overlapDown(other, sign) && 2 * heightOf(other) > height) {
                mark.item = bases.empty() ? other.left : mark.item;
                bases.push_back(other.bottom);
            }
        const int gap = mark.item - sign.right, base = median(bases);
        // At least three letters must follow, and at 300 dpi the gap may be 180 pixels at most.
        if (IsRectEmpty(&sign) || bases.size() < 3 || 5 * gap > 3 * sheet.dpi)
            continue;
        const char16_t shape = shapeOf(sign, sheet, base, height);
        // A dash or an o with an ordinary blank behind it may as well be part of a sentence.
        const bool mayBeText = shape && shape != bulletSign;
        // With letters of 20 pixels, a bullet or number needs a gap of 8, a dash or ring one of
        // 18.
        if (10 * gap < (mayBeText ? 9 : 4) * height || (!shape && !mayBeNumber(sign, letters, base)))
            continue;
        mark.hangsOut = isGoneOnBelow(mark, letters);
        if (shape)
            mark.words = {wordFor(shape == ring ? bulletSign : shape, sign, sheet)};
        marks.push_back(std::move(mark));
    }
    // A copy, since the marks move while they are being erased and the count needs them all. Each
    // mark counts itself, so 2 means one more like it. Numbers have no text yet and therefore all
    // count as alike.
    const std::vector<ListMark> found = marks;
    std::erase_if(marks, [&](const ListMark& mark) {
        return !mark.hangsOut && std::ranges::count_if(found, [&](const ListMark& other) {
                                     return areAligned(mark, other, height) && textOf(mark) == textOf(other);
                                 }) < 2;
    });
    return marks;
}

// A word belongs to the mark that holds its middle, so a box that juts out a little does no harm.
// A number for which nothing was read stays empty and may still be filled from its series.
void takeWords(std::vector<ListMark>& marks, const std::vector<Line>& read, const Cutout& sheet) {
    for (ListMark& mark : marks) {
        const RECT place = sheet.inTwips(mark.place);
        for (const Line& line : read)
            for (const Word& word : line.words)
                if (PtInRect(&place, centreOf(word.box)))
                    mark.words.push_back(word);
    }
}

void settleNumbers(std::vector<ListMark>& marks, const Cutout& sheet) {
    // Stands in for the letter height as the measure of alignment: 25 pixels at 300 dpi, which
    // lets edges differ by 12.
    const int height = sheet.dpi / 12;
    const auto isNumber = [](const ListMark& mark) {
        const std::u16string text = textOf(mark);
        // Empty text counts as a number, so that unread marks keep their place in the series.
        return text.size() != 1 || !isOneOf(text[0], signs);
    };
    std::vector<std::vector<ListMark>> columns;
    std::vector<ListMark> settled;
    // Columns grow at their end and series run downwards, so the marks must come in this order.
    // Comparing with the last mark of a column also lets it drift on a slanting page.
    std::ranges::sort(marks, {}, [](const ListMark& mark) { return mark.place.top; });
    for (ListMark& mark : marks) {
        const auto isAligned = [&](const auto& column) { return areAligned(column.back(), mark, height); };
        if (const auto column = std::ranges::find_if(columns, isAligned); !isNumber(mark))
            settled.push_back(std::move(mark));
        else
            (column == columns.end() ? columns.emplace_back() : *column).push_back(std::move(mark));
    }
    for (std::vector<ListMark>& column : columns) {
        correctBySeries(column, sheet);
        // A single number has no series and must hang out. Of several, half must be in series: of
        // five, three are enough and two are not.
        if (column.size() == 1 ? !column[0].hangsOut : 2 * countInSeries(column) < column.size())
            continue;
        std::ranges::copy_if(column, std::back_inserter(settled),
                             [](const ListMark& mark) { return isItemNumber(textOf(mark)); });
    }
    // The signs now come first, then the numbers column by column, no longer from top to bottom.
    marks = std::move(settled);
}

Cutout withoutListMarks(const Cutout& sheet, const std::vector<ListMark>& marks) {
    // 3 pixels at 300 dpi and never less than one, so that the rim of the print goes, too.
    const int softEdge = std::max(1, sheet.dpi / 100);
    std::vector<RECT> places;
    for (const ListMark& mark : marks)
        places.push_back(grown(mark.place, softEdge));
    return sheet.without(places);
}

// Gives each mark to the leftmost line that overlaps it in height and begins to its right. Marks
// without such a line are returned as measured lines of their own.
std::vector<Line> putBeforeItems(std::vector<Element>& elements, const std::vector<ListMark>& marks,
                                 const Cutout& sheet) {
    constexpr int padding = 20; // twips
    std::vector<Line> alone;
    for (const ListMark& mark : marks) {
        const RECT place = sheet.inTwips(mark.place);
        Element* owner = nullptr;
        Line* item = nullptr;
        for (Element& element : elements)
            for (Line& line : element.lines)
                if (overlapDown(line.box, place) && line.box.left >= place.right &&
                    (!item || line.box.left < item->box.left)) {
                    owner = &element;
                    item = &line;
                }
        if (!item) {
            constexpr double digitShare = 0.7; // of the font's size
            // The height of the mark is taken for that of a figure: 140 twips make a font size of
            // 200, or 10 points.
            alone.push_back({.words = mark.words,
                             .isMeasured = true,
                             .box = place,
                             .baseline = place.bottom,
                             .size = int(heightOf(place) / digitShare)});
            continue;
        }
        // The words of marks stay at the front of the line, where markWords counts them. The box
        // grows with them, so another mark can join this line only from farther left.
        item->words.insert(item->words.begin(), mark.words.begin(), mark.words.end());
        item->box = united(item->box, place);
        item->markWords += mark.words.size();
        owner->shape = united(owner->shape.bound, grown(sheet.onPage(mark.place), padding));
    }
    return alone;
}

} // namespace reading
