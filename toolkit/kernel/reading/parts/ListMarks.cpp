/*
 * Finds the bullets, dashes and numbers that stand before the items of lists, and puts them back
 * before the items' lines. findListMarks knows signs by their shape, but leaves numbers without
 * words; takeWords fills these in from a reading, and settleNumbers then corrects them by their
 * neighbours and drops what fits no list. That order matters, since a number still without words
 * is dropped unless its column supplies it. withoutListMarks and putBeforeItems work on the marks
 * they are given, by the place in pixels that each keeps.
 */
#include "toolkit/kernel/reading/parts/ListMarks.h"

#include "toolkit/kernel/reading/ink/Letters.h"
#include "toolkit/kernel/reading/ink/Median.h"
#include "toolkit/kernel/reading/words/Confidence.h"
#include "toolkit/kernel/reading/words/ItemNumbers.h"
#include "toolkit/kernel/reading/words/ItemSeries.h"
#include "toolkit/kernel/reading/words/ReadingOrder.h"

#include <algorithm>
#include <span>

namespace reading {
namespace {

// The 0 ends the list, as in a string. Ring and circle are missing from it because both have
// become bullets before numbers are told from signs.
constexpr char16_t dash = u'–', hyphen = u'-', ring = u'◦', circle = u'○',
                   signs[] = {bulletSign, dash, hyphen, 0};

std::u16string textOf(const ListMark& mark) {
    std::u16string text;
    for (const Word& word : mark.words)
        text += word.text();
    return text;
}

bool beginsLine(const RECT& letter, const LineLetters& letters, int room) {
    // The search begins four letter heights further left than the room itself, so that a wide blob
    // reaching into it is found as well. Blobs higher than that, such as upright rules or
    // drawings, don't count.
    return std::ranges::none_of(letters.between(letter.left - room - 4 * letters.height, letter.left),
                                [&](const RECT& other) {
                                    return overlapDown(other, letter) && other.right > letter.left - room &&
                                           heightOf(other) <= 4 * letters.height;
                                });
}

// A letter with all that stands close to it; empty when that is more than a number.
RECT signFrom(const RECT& letter, const LineLetters& letters) {
    const int widest = 5 * letters.height;
    RECT sign = letter;
    // It looks one letter height beyond the widest sign, so that a longer word grows past the
    // limit and is given up rather than cut off. With letters 30 pixels high, parts less than 15
    // apart are joined, up to a width of 150.
    for (const RECT& next : letters.between(letter.left, letter.left + widest + letters.height))
        if (overlapDown(next, sign) && 2 * (next.left - sign.right) < letters.height)
            sign = united(sign, next);
    for (const RECT& dot : letters.between(sign.left, sign.right)) // of an i
        if (dot.bottom <= sign.top && 2 * (sign.top - dot.bottom) < letters.height &&
            2 * heightOf(dot) < letters.height)
            sign.top = dot.top;
    return widthOf(sign) <= widest ? sign : RECT{};
}

// A small circle or a letter o: the bullet of a list within a list in most word processors.
bool isRing(const RECT& sign, const Pixels& ink) {
    const int width = widthOf(sign), height = heightOf(sign);
    if (6 * std::abs(width - height) > std::max(width, height))
        return false;
    const POINT middle = centreOf(sign);
    const int across = width / 10, down = height / 10;
    // The middle must be blank, with ink on the way from it to each of the four sides. At a width
    // of 20 the hole is 5 pixels wide and each blank corner 2.
    const RECT hole{middle.x - across, middle.y - down, middle.x + across + 1, middle.y + down + 1},
        ways[] = {{sign.left, middle.y, middle.x, middle.y + 1},
                  {middle.x, middle.y, sign.right, middle.y + 1},
                  {middle.x, sign.top, middle.x + 1, middle.y},
                  {middle.x, middle.y, middle.x + 1, sign.bottom}};
    const auto isWhole = [&](const RECT& piece) { return widthOf(piece) == width; }; // unlike "(b)"
    const int corner = std::max(1, width / 10);
    const auto isRound = [&](LONG left, LONG top) { // unlike a "D"
        return ink.countInk({left, top, left + corner, top + corner}) == 0;
    };
    return ink.countInk(hole) == 0 && isRound(sign.left, sign.top) &&
           isRound(sign.left, sign.bottom - corner) &&
           std::ranges::all_of(ways, [&](const RECT& way) { return ink.countInk(way) > 0; }) &&
           std::ranges::any_of(blobsOf(ink.part(sign)), isWhole);
}

// A solid dot or stroke between the line's base and the top of its letters. A small bold B has as much ink.
char16_t shapeOf(const RECT& sign, const Cutout& sheet, int base, int height) {
    const int width = widthOf(sign), up = base - centreOf(sign).y;
    // A full disc fills about 0.79 of its square, so 0.68 leaves room for rough print.
    const double filled = double(sheet.ink.countInk(sign)) / double(std::max<int64_t>(1, areaOf(sign)));
    // The middle of the sign must lie between a fifth of the letter height and five quarters of it
    // above the base. That shuts out full stops and marks set high.
    if (5 * up < height || 4 * up > 5 * height)
        return 0;
    // With letters 30 pixels high a bullet is 9 to 36 wide and about as high. The solid square
    // within it tells it from a letter with much ink but holes.
    if (filled > 0.68 && 4 * std::abs(width - heightOf(sign)) <= std::max(width, heightOf(sign)) &&
        10 * width >= 3 * height && 5 * width <= 6 * height &&
        hasSolidSquare(sheet.ink.part(sign), std::max(1, 2 * std::min(width, heightOf(sign)) / 5)))
        return bulletSign;
    // Up to seven sixths of the letter height it is a ring, which counts as a bullet at once. A
    // larger one stays a circle until settleCircles has seen what stands above it.
    if (3 * heightOf(sign) >= height && 4 * heightOf(sign) <= 7 * height && isRing(sign, sheet.ink))
        return 6 * heightOf(sign) <= 7 * height ? ring : circle;
    // With letters 30 pixels high a stroke is 10 to 90 wide and at most 10 high; below 27 it is a
    // hyphen, from there on a dash.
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
    const int height = letters.height;
    const std::span<const RECT> parts = letters.between(sign.left, sign.right);
    // The stop lies near the base, and the bracket is tall, narrow and reaches below the base.
    // Either must begin to the right of the sign's own left edge, so an opening bracket alone
    // proves nothing.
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

bool isGoneOnBelow(const ListMark& mark, const LineLetters& letters) {
    const int height = letters.height;
    const auto isInNextLine = [&](const RECT& letter) {
        return letter.top >= mark.place.bottom && letter.top < mark.place.bottom + 3 * height &&
               2 * heightOf(letter) > height;
    };
    // The next line must begin where the item's text does and leave the space under the mark
    // blank. That is how wrapped text of an item looks, and the mark then needs no second one to
    // support it.
    const auto starts = letters.between(mark.item - height / 2, mark.item + height / 2);
    const auto below = std::ranges::find_if(starts, isInNextLine);
    return below != starts.end() && beginsLine(*below, letters, mark.item - mark.place.left);
}

// Either edge may agree, since numbers can be set flush right: "9." and "10." differ at the left
// but end at the same place.
bool areAligned(const ListMark& one, const ListMark& other, int height) {
    return 2 * std::abs(one.item - other.item) <= height &&
           2 * std::min(std::abs(one.place.left - other.place.left),
                        std::abs(one.place.right - other.place.right)) <=
               height;
}

// In the print of another mark.
void spell(ListMark& mark, const std::u16string& number, const ListMark& model, const Cutout& sheet) {
    // The letters share the width evenly: "12." on 30 pixels gets edges at 0, 10, 20 and 30.
    const auto edge = [&](size_t letter) {
        return mark.place.left + int(letter) * widthOf(mark.place) / int(number.size());
    };
    // Copied before the mark's words are replaced, because the model may be the mark itself.
    Word word = model.words.front();
    word.letters.clear();
    for (size_t i = 0; i < number.size(); ++i)
        word.letters.push_back(
            {number[i], certain, sheet.onPage({edge(i), mark.place.top, edge(i + 1), mark.place.bottom})});
    word.box = sheet.inTwips(mark.place);
    const auto leastSure = std::ranges::min_element(mark.words, {}, &Word::confidence);
    word.confidence = mark.words.empty() ? 0 : leastSure->confidence; // 0 when only the other marks tell
    mark.words = {std::move(word)};
}

struct Bracket {
    RECT sign;
    bool opens;
    int gap; // to the number in it
};

// Narrow signs that are taller than what stands close beside them.
std::vector<Bracket> bracketsAmong(const std::vector<RECT>& signs) {
    std::vector<Bracket> brackets;
    for (const RECT& sign : signs) {
        const int height = heightOf(sign), slack = height / 12;
        const auto gapTo = [&](const RECT& other) {
            return std::max(other.left - sign.right, sign.left - other.right);
        };
        // A bracket 40 pixels high needs a neighbour 14 to 35 high, less than 14 away and not
        // beyond its ends by more than 3. As the neighbour must be lower, a sign can't match
        // itself.
        const auto isEnclosed = [&](const RECT& other) {
            return 5 * widthOf(sign) < 2 * height && 3 * heightOf(other) > height &&
                   10 * heightOf(other) < 9 * height && sign.top <= other.top + slack &&
                   sign.bottom >= other.bottom - slack && 3 * std::abs(gapTo(other)) < height;
        };
        const auto other = std::ranges::find_if(signs, isEnclosed);
        // The side on which the neighbour stands tells an opening bracket from a closing one.
        // Where the two overlap, the gap counts as 0.
        if (other != signs.end())
            brackets.push_back({sign, other->left > sign.left, std::max(0, int(gapTo(*other)))});
    }
    return brackets;
}

// A large circle may also be there to be ticked, unless it stands in a list within a list.
void settleCircles(std::vector<ListMark>& marks, int height) {
    const std::u16string_view aCircle(&circle, 1), aBullet(&bulletSign, 1);
    std::vector<ListMark> settled;
    // From the top, so that the last mark kept is the one above the next circle.
    std::ranges::sort(marks, {}, [](const ListMark& mark) { return mark.place.top; });
    const auto isInnerItem = [&](const RECT& place) {
        if (settled.empty() || place.top - settled.back().place.bottom > 12 * height)
            return false;
        // Below another circle the place doesn't matter; below a bullet the circle must stand
        // further in by more than a letter height.
        const std::u16string above = textOf(settled.back());
        return above == aCircle || (above == aBullet && settled.back().place.right + height < place.left);
    };
    for (ListMark& mark : marks)
        if (textOf(mark) != aCircle || isInnerItem(mark.place))
            settled.push_back(std::move(mark));
    // Only now, because the loop before tells circles from bullets by their text.
    for (ListMark& mark : settled)
        if (textOf(mark) == aCircle)
            mark.words[0].letters[0].unit = bulletSign;
    marks = std::move(settled);
}

// Side by side, without specks.
std::vector<RECT> signsOf(const ListMark& mark, const Cutout& sheet) {
    std::vector<RECT> signs;
    std::vector<RECT> pieces = blobsOf(sheet.ink.part(mark.place));
    std::ranges::sort(pieces, {}, &RECT::left);
    // Specks are under 3 pixels at 300 dpi. A piece whose middle lies left of where the last sign
    // ends belongs to that sign.
    for (const RECT& piece : pieces)
        if (std::max(widthOf(piece), heightOf(piece)) < std::max(2, sheet.dpi / 100))
            continue;
        else if (!signs.empty() && centreOf(piece).x < signs.back().right) // the dot of an i
            signs.back() = united(signs.back(), piece);
        else
            signs.push_back(piece);
    return signs;
}

// With the brackets that its ink shows, even if they were read as a part of the number.
ReadNumber numberOf(const ListMark& mark, const Cutout& sheet) {
    ReadNumber number{textOf(mark), mark.words.empty() ? 0 : mark.words[0].confidence,
                      signsOf(mark, sheet).size()};
    for (const Bracket& bracket : bracketsAmong(blobsOf(sheet.ink.part(mark.place)))) {
        const char16_t sign = bracket.opens ? u'(' : u')';
        if (number.text.empty() || number.text.find(sign) != number.text.npos)
            continue;
        // A "3" read between two brackets in the ink becomes "(3)". That is no longer what was
        // read, so the confidence falls to 0.
        number.text.insert(bracket.opens ? 0 : number.text.size(), 1, sign);
        number.confidence = 0;
    }
    return number;
}

void correctNumbers(std::vector<ListMark>& column, const Cutout& sheet) {
    std::vector<ReadNumber> numbers;
    for (const ListMark& mark : column)
        numbers.push_back(numberOf(mark, sheet));
    correctBySeries(numbers);
    // A number that wasn't read has no print of its own and borrows that of the first mark that
    // has words.
    const auto model = std::ranges::find_if(column, [](const ListMark& mark) { return !mark.words.empty(); });
    // A number that was read right but in several words is spelled anew as well, which makes one
    // word of it.
    for (size_t i = 0; i < column.size(); ++i)
        if (isItemNumber(numbers[i].text) &&
            (numbers[i].text != textOf(column[i]) || column[i].words.size() > 1))
            spell(column[i], numbers[i].text, column[i].words.empty() ? *model : column[i], sheet);
}

size_t countInSeries(const std::vector<ListMark>& column) {
    // A mark counts when any other in the column comes before or after it in the series, wherever
    // that stands. In 1, 2, 7, 8 all four count, although the series breaks.
    return size_t(std::ranges::count_if(column, [&](const ListMark& mark) {
        return std::ranges::any_of(column, [&](const ListMark& other) {
            return areInSeries(textOf(mark), textOf(other)) || areInSeries(textOf(other), textOf(mark));
        });
    }));
}

// Nothing where no text stands behind the sign, or where it may be a part of that.
std::optional<ListMark> markFor(const RECT& sign, const LineLetters& letters, const Cutout& sheet) {
    const int height = letters.height;
    std::vector<int> bases;
    ListMark mark{sign, 0};
    // Letters within an inch behind the sign give the item's left edge and the base of its line.
    // Those of half the letter height or less, such as stops and accents, would spoil both.
    for (const RECT& other : letters.between(sign.right, sign.right + sheet.dpi))
        if (overlapDown(other, sign) && 2 * heightOf(other) > height) {
            mark.item = bases.empty() ? other.left : mark.item;
            bases.push_back(other.bottom);
        }
    const int gap = mark.item - sign.right, base = median(bases);
    // Fewer than three letters are no item, and at 300 dpi the text must begin within 180 pixels.
    if (IsRectEmpty(&sign) || bases.size() < 3 || 5 * gap > 3 * sheet.dpi)
        return std::nullopt;
    const char16_t shape = shapeOf(sign, sheet, base, height);
    // A dash or an o with an ordinary blank behind it may as well be part of a sentence.
    const bool mayBeText = shape && shape != bulletSign;
    // With letters 30 pixels high a bullet or number needs a gap of 12 pixels, a dash or ring one
    // of 27.
    if (10 * gap < (mayBeText ? 9 : 4) * height || (!shape && !mayBeNumber(sign, letters, base)))
        return std::nullopt;
    mark.hangsOut = isGoneOnBelow(mark, letters);
    // A number gets no words here and has an empty text until takeWords has run.
    if (shape)
        mark.words = {wordFor(shape == ring ? bulletSign : shape, sign, sheet)};
    return mark;
}

} // namespace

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
        if (std::optional<ListMark> mark = markFor(sign, letters, sheet))
            marks.push_back(std::move(*mark));
    }
    // A copy, because erase_if moves marks about while others are still being compared with them.
    const std::vector<ListMark> found = marks;
    const auto mayBeDirt = [&](const ListMark& mark) { // a small dot
        return 5 * widthOf(mark.place) < 2 * height && textOf(mark) == std::u16string{bulletSign};
    };
    // A mark whose item has no second line, or that is a tiny dot, needs another like it in the
    // same column; the count includes the mark itself. Numbers, whose text is still empty, support
    // one another.
    std::erase_if(marks, [&](const ListMark& mark) {
        return (!mark.hangsOut || mayBeDirt(mark)) &&
               std::ranges::count_if(found, [&](const ListMark& other) {
                   return areAligned(mark, other, height) && textOf(mark) == textOf(other);
               }) < 2;
    });
    settleCircles(marks, height);
    return marks;
}

// Moves brackets away from the number between them, so that the reader meets them as signs of
// their own. The result serves for reading only, as places in it no longer agree with the sheet.
Cutout withBracketsApart(const Cutout& marks) {
    const std::vector<Bracket> brackets = bracketsAmong(blobsOf(marks.ink));
    std::vector<RECT> places;
    for (const Bracket& bracket : brackets) {
        places.push_back(grown(bracket.sign, std::max(1, marks.dpi / 100))); // with its soft edges
        // Towards the number the place ends halfway across the gap, so that no digit is cut.
        if (bracket.opens)
            places.back().right = bracket.sign.right + bracket.gap / 2;
        else
            places.back().left = bracket.sign.left - bracket.gap / 2;
    }
    // All brackets are taken out before any is pasted, and the pieces come from the untouched
    // original. Otherwise clearing one place could wipe a bracket already moved there.
    Cutout apart = marks.without(places);
    for (size_t i = 0; i < places.size(); ++i) {
        // A bracket 36 pixels high moves outwards by 6.
        const int step = heightOf(brackets[i].sign) / 6;
        const POINT corner{places[i].left + (brackets[i].opens ? -step : step), places[i].top};
        apart.grey = apart.grey.with(marks.grey.part(places[i]), corner);
        apart.ink = apart.ink.with(marks.ink.part(places[i]), corner);
    }
    return apart;
}

void takeWords(std::vector<ListMark>& marks, const std::vector<Line>& read, const Cutout& sheet) {
    for (ListMark& mark : marks) {
        const RECT place = sheet.inTwips(mark.place);
        RECT around = place;
        // Widened by a quarter of its height on both sides, since a word's box can be off a
        // little. The middle of the word decides, so a neighbour that merely touches the place
        // isn't taken.
        InflateRect(&around, heightOf(place) / 4, 0);
        for (const Line& line : read)
            for (const Word& word : line.words)
                if (PtInRect(&around, centreOf(word.box)))
                    mark.words.push_back(word);
    }
}

void settleNumbers(std::vector<ListMark>& marks, const Cutout& sheet) {
    const int height = sheet.dpi / 12;
    // A mark without words counts as a number too, so that its column can still supply it.
    const auto isNumber = [](const ListMark& mark) {
        const std::u16string text = textOf(mark);
        return text.size() != 1 || !isOneOf(text[0], signs);
    };
    std::vector<std::vector<ListMark>> columns;
    std::vector<ListMark> settled;
    std::ranges::sort(marks, {}, [](const ListMark& mark) { return mark.place.top; });
    for (ListMark& mark : marks) {
        // Compared with the last mark of the column, the nearest above, so a column may drift
        // slowly on a slanted page.
        const auto isAligned = [&](const auto& column) { return areAligned(column.back(), mark, height); };
        if (const auto column = std::ranges::find_if(columns, isAligned); !isNumber(mark))
            settled.push_back(std::move(mark));
        else
            (column == columns.end() ? columns.emplace_back() : *column).push_back(std::move(mark));
    }
    for (std::vector<ListMark>& column : columns) {
        // Corrected before counting, because a repaired number can complete the series that the
        // column is judged by.
        correctNumbers(column, sheet);
        // A number on its own must have its text hang beside it. Of five in a column, three in
        // series keep it and two don't.
        if (column.size() == 1 ? !column[0].hangsOut : 2 * countInSeries(column) < column.size())
            continue;
        // What still isn't an item number is left out, even in a column that stays.
        std::ranges::copy_if(column, std::back_inserter(settled),
                             [](const ListMark& mark) { return isItemNumber(textOf(mark)); });
    }
    marks = std::move(settled);
}

Cutout withoutListMarks(const Cutout& sheet, const std::vector<ListMark>& marks) {
    // The grey rim of print reaches a little beyond its ink; 3 pixels are added at 300 dpi.
    const int softEdge = std::max(1, sheet.dpi / 100);
    std::vector<RECT> places;
    for (const ListMark& mark : marks)
        places.push_back(grown(mark.place, softEdge));
    return sheet.without(places);
}

std::vector<Line> putBeforeItems(std::vector<Element>& elements, const std::vector<ListMark>& marks,
                                 const Cutout& sheet) {
    constexpr int padding = 20; // twips
    std::vector<Line> alone;
    for (const ListMark& mark : marks) {
        const RECT place = sheet.inTwips(mark.place);
        Element* owner = nullptr;
        Line* item = nullptr;
        // Of the lines at the mark's height that begin behind it, the leftmost is its item, so a
        // second column of text further right doesn't get it.
        for (Element& element : elements)
            for (Line& line : element.lines)
                if (overlapDown(line.box, place) && line.box.left >= place.right &&
                    (!item || line.box.left < item->box.left)) {
                    owner = &element;
                    item = &line;
                }
        // Tried only when no line begins behind the mark. If this fails too, the mark becomes a
        // line of its own and is handed back to the caller.
        if (!item && putIntoLine(elements, mark.words)) // of the list beside it
            continue;
        if (!item) {
            constexpr double digitShare = 0.7; // of the font's size
            // Digits 140 twips high give a size of 200 twips, which is 10 points.
            alone.push_back({.words = mark.words,
                             .isMeasured = true,
                             .box = place,
                             .baseline = place.bottom,
                             .size = int(heightOf(place) / digitShare)});
            continue;
        }
        item->words.insert(item->words.begin(), mark.words.begin(), mark.words.end());
        item->box = united(item->box, place);
        // Counts how many words at the line's beginning belong to marks rather than to the text.
        item->markWords += mark.words.size();
        // The element must grow with its line, or the mark would lie outside its bounds. These are
        // measured on the page, while the line's box is in twips of the sheet.
        owner->shape = united(owner->shape.bound, grown(sheet.onPage(mark.place), padding));
    }
    return alone;
}

} // namespace reading
