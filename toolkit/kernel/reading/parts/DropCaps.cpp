/*
 * Finds large capitals by the letters around them, reads each by itself and later joins it to the
 * text. The geometry works in pixels on the blobs of the sheet, with the median height of its
 * letters as the measure. A place counts only if one of the layouts reads it as a single capital.
 * Each result keeps its bounds twice: the pixels serve to take it off the sheet, the twips to find
 * its line among the elements.
 */
#include "toolkit/kernel/reading/parts/DropCaps.h"

#include "platform/core/Unicode.h"
#include "toolkit/kernel/reading/ink/Letters.h"
#include "toolkit/kernel/reading/ink/Median.h"

#include <algorithm>
#include <optional>

namespace reading {
namespace {

// Each row by its first letter, from the top.
std::vector<RECT> rowsBehind(const RECT& capital, const std::vector<RECT>& letters) {
    // A row may begin up to half the capital's height behind it, or reach under it by less than
    // half its width. Blobs of two thirds of its height or more are no letters of the text beside
    // it.
    std::vector<RECT> first;
    for (const RECT& letter : letters)
        if (const int gap = letter.left - capital.right;
            2 * gap < heightOf(capital) && letter.left > capital.left && 2 * gap > -widthOf(capital) &&
            overlapDown(letter, capital) && 3 * heightOf(letter) < 2 * heightOf(capital))
            first.push_back(letter);
    // With the highest bottom first, a letter opens a new row only when it lies wholly below the
    // last one taken, so further letters of the same row are passed over.
    std::ranges::sort(first, {}, &RECT::bottom);
    std::vector<RECT> rows;
    for (const RECT& letter : first)
        if (rows.empty() || letter.top >= rows.back().bottom)
            rows.push_back(letter);
    return rows;
}

// It begins with the first row and ends with the last one, or in the space below, unlike a sign.
bool isAsHighAs(const std::vector<RECT>& rows, const RECT& capital, int usual) {
    // Needs two rows or more, or the pitch would divide by zero; the caller checks that first.
    // With a pitch of 50 and a usual height of 20, the capital may end from 13 pixels above the
    // last row's bottom to 62 below it.
    const int below = capital.bottom - rows.back().bottom,
              pitch = (rows.back().bottom - rows.front().bottom) / int(rows.size() - 1);
    return std::abs(rows.front().top - capital.top) <= usual && 3 * below >= -2 * usual &&
           4 * below < 5 * pitch;
}

std::vector<RECT> placesOfCapitals(const Cutout& sheet) {
    const std::vector<RECT> letters = lettersOn(sheet.ink, lowestLetter(sheet.dpi), highestTitle(sheet.dpi));
    if (letters.empty())
        return {};
    std::vector<int> heights;
    std::ranges::transform(letters, std::back_inserter(heights), heightOf);
    // The median holds as long as most blobs are ordinary letters; a few titles or specks don't
    // move it.
    const int usual = median(heights);
    std::vector<RECT> text = letters; // without dots and accents
    std::erase_if(text, [&](const RECT& blob) { return 3 * heightOf(blob) < 2 * usual; });

    std::vector<RECT> found;
    for (const RECT& capital : letters) {
        const int height = heightOf(capital), width = widthOf(capital);
        if (height < 3 * usual || width > 2 * height || 5 * width < height)
            continue;
        // A letter close before it would make it part of a line in large print.
        const bool isFirst = std::ranges::none_of(text, [&](const RECT& letter) {
            return overlapDown(letter, capital) && letter.left < capital.left &&
                   capital.left - letter.right < height / 2;
        });
        // The text must return to the capital's left edge within three usual heights below it.
        const bool goesOnBelow = std::ranges::any_of(text, [&](const RECT& letter) {
            return std::abs(letter.left - capital.left) < usual && letter.top >= capital.bottom &&
                   letter.top - capital.bottom < 3 * usual;
        });
        const std::vector<RECT> rows = rowsBehind(capital, text);
        if (isFirst && goesOnBelow && rows.size() > 1 && isAsHighAs(rows, capital, usual))
            found.push_back(capital);
    }
    return found;
}

// Alone, a large letter is often read twice, in both sizes: "Pp". Or not in every layout.
std::optional<Line> readCapital(const Cutout& cutout, const TextReader& read) {
    using Layout = OpticalReader::Layout;
    // The first layout that gives one capital and nothing else wins.
    for (const Layout layout : {Layout::Line, Layout::Block, Layout::Column}) {
        std::vector<Line> lines = read(cutout, layout);
        std::vector<Letter> letters;
        for (const Line& line : lines)
            for (const Word& word : line.words)
                std::ranges::copy_if(word.letters, std::back_inserter(letters),
                                     [](const Letter& letter) { return !isOneOf(letter.unit, u".,'"); });
        if (letters.empty())
            continue;
        Letter capital = letters[0];
        // Small letters and the zero are folded before the comparison: "Pp" becomes twice P and
        // passes, while "Th" differs and leaves it to the next layout.
        for (Letter& letter : letters) {
            letter.unit = letter.unit == u'0' ? u'O' : platform::upper(letter.unit);
            capital.box = united(capital.box, letter.box);
        }
        capital.unit = letters[0].unit;
        if (!platform::isCapital(capital.unit) ||
            size_t(std::ranges::count(letters, capital.unit, &Letter::unit)) < letters.size())
            continue;
        // One line with one word and one letter is kept, which putBeforeItsWord relies on.
        lines.resize(1);
        lines[0].words.resize(1);
        lines[0].words[0].letters = {capital};
        return lines[0];
    }
    return std::nullopt;
}

} // namespace

std::vector<DropCap> findDropCaps(const Cutout& sheet, const TextReader& read) {
    std::vector<DropCap> capitals;
    for (const RECT& place : placesOfCapitals(sheet))
        if (auto letter = readCapital(sheet.within(grown(place, 2)), read))
            capitals.push_back({std::move(*letter), place, sheet.inTwips(place)});
    return capitals;
}

Cutout withoutDropCaps(const Cutout& sheet, const std::vector<DropCap>& capitals) {
    std::vector<RECT> places;
    for (const DropCap& capital : capitals)
        places.push_back(capital.pixels);
    return places.empty() ? sheet : sheet.without(blobsWith(sheet.ink, places));
}

bool putBeforeItsWord(std::vector<Element>& elements, const DropCap& capital,
                      const std::function<bool(const std::u16string& word)>& isKnown) {
    const RECT& place = capital.twips;
    const int height = heightOf(place);
    Element* owner = nullptr;
    Line* first = nullptr;
    // Of the lines that begin within half the capital's height of its right edge, the topmost
    // takes it. Both pointers stay valid because no element or line is added below.
    for (Element& element : elements)
        for (Line& line : element.lines)
            if (const int gap = line.box.left - place.right;
                !line.words.empty() && 2 * gap < height && 2 * gap > -height && line.box.top < place.bottom &&
                line.box.bottom > place.top && (!first || line.box.top < first->box.top)) {
                owner = &element;
                first = &line;
            }
    if (!first)
        return false;
    Word& next = first->words[0];
    const Letter& letter = capital.line.words[0].letters[0];
    std::u16string behind;
    for (const Letter& own : next.letters)
        if (platform::isLetter(own.unit))
            behind += own.unit;
    // Without its beginning, a word's "l" is often read as an "I".
    if (behind.size() > 1 && behind[0] == u'I' && next.letters[0].unit == u'I' &&
        !isKnown(letter.unit + behind) && isKnown(letter.unit + (u'l' + behind.substr(1))))
        next.letters[0].unit = behind[0] = u'l';
    // "boat" is known and "Aboat" isn't, so the A stays a word. "he" is known, but so is "The", so
    // the T is joined. When neither is known, it is joined too.
    if (isKnown(behind) && !isKnown(letter.unit + behind)) {
        Word own = capital.line.words[0];
        // The word gets the height of its row, not that of the capital, which spans several rows.
        own.box = {place.left, next.box.top, std::min(place.right, next.box.left), next.box.bottom};
        first->words.insert(first->words.begin(), std::move(own));
    } else {
        next.letters.insert(next.letters.begin(), letter);
    }
    first->startsParagraph = true;
    // The lines beside it begin where the others do.
    for (Line& line : owner->lines)
        if (line.box.top < place.bottom && line.box.bottom > place.top && line.box.left > place.left)
            line.box.left = place.left;
    return true;
}

} // namespace reading
