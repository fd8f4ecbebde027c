// Numbers of which recognition was sure, and wrong: with one figure misread, a date is another date. Those
// that are nearly a listed one are read again, larger and one below the other, where no line or neighbour
// disturbs.
#include "platform/core/Unicode.h"
#include "toolkit/engine/LLERedaction.h"
#include "toolkit/engine/layout/Rectangles.h"
#include "toolkit/engine/proofing/PageWord.h"
#include "toolkit/engine/redaction/InkFinder.h"
#include "toolkit/engine/redaction/Occurrences.h"

#include <algorithm>

using namespace store;

namespace engine {
namespace {

// Nothing but letters and figures, as they are compared.
struct Signs {
    // Runs in step with positions: a letter that folds to two signs puts in two entries with the
    // same position, so a find in the text can be led back to the page.
    std::u16string text;
    std::vector<int> positions;
    std::vector<bool> isParted; // from the sign before; one more than signs

    // A redacted letter folds to nothing here and so parts its neighbours as a blank or a dot
    // does. Of "12.03.1990" the text becomes "12031990", parted before the signs 0, 2 and 4.
    void add(const LLELetter& letter, int position) {
        const std::u16string folded =
            letter.flags & LETTER_REDACTED ? std::u16string() : LLEFoldForRedaction({&letter.unit, 1});
        bool hasSign = false;
        for (const char16_t unit : folded)
            if (platform::isLetter(unit) || platform::isDigit(unit)) {
                text += unit;
                positions.push_back(position);
                // The mark is used up by the first sign after a gap; the signs that follow
                // directly aren't parted.
                isParted.push_back(std::exchange(parted, false));
                hasSign = true;
            }
        parted |= !hasSign;
    }
    // The end of the text is asked for first, as no sign stands there whose mark could be read.
    bool endsAt(size_t i) const { return i == text.size() || isParted[i]; }

private:
    // True at the start, so that a number may open its paragraph.
    bool parted = true;
};

// Goes through the same folding as the page, so that "12.03.1990" and "12 03 1990" compare as
// equal. Only the text is used, hence the position 0 for each sign.
std::u16string signsOf(const std::u16string& listed) {
    Signs signs;
    for (const char16_t unit : listed)
        signs.add({.unit = unit}, 0);
    return signs.text;
}

// Expects both to be equally long, as nearNumbers cuts them. Signs are compared place by place, so
// one left out or added isn't recognised as such. An equal number isn't near: "12031990" has 8
// signs and may differ in exactly one, from 9 signs on in one or two.
bool isNearly(std::u16string_view read, std::u16string_view number) {
    constexpr size_t longNumber = 9;
    size_t different = 0;
    for (size_t i = 0; i < read.size(); ++i)
        different += read[i] != number[i];
    return different > 0 && different <= (number.size() < longNumber ? 1 : 2);
}

// Each on one line.
std::vector<LLERange> nearNumbers(const PageTree& tree, const std::vector<std::u16string>& texts) {
    // With fewer signs, one that differs would leave too little in common.
    constexpr size_t fewestSigns = 5;
    std::vector<std::u16string> numbers;
    for (const std::u16string& text : texts)
        if (std::u16string signs = signsOf(text);
            signs.size() >= fewestSigns && std::ranges::any_of(signs, platform::isDigit))
            numbers.push_back(std::move(signs));
    std::vector<LLERange> found;
    for (const ParagraphPlace& place : tree.paragraphs()) {
        Signs signs;
        // Without a listed number no letters are gathered, and the loop below has nothing to do.
        for (int i = 0; i < int(place.paragraph->letters.size()) && !numbers.empty(); ++i)
            signs.add(place.paragraph->letters[size_t(i)], place.start + i);
        for (size_t first = 0; first < signs.text.size(); ++first)
            for (const std::u16string& number : numbers) {
                const size_t end = first + number.size();
                // Both ends must lie at a gap, or a piece out of a longer number would count. The
                // length is tested before isNearly, which needs as many signs as the number has.
                if (!signs.isParted[first] || end > signs.text.size() || !signs.endsAt(end) ||
                    !isNearly(std::u16string_view(signs.text).substr(first, number.size()), number))
                    continue;
                // Reaches from the first sign to behind the last, with the dots or blanks between
                // them.
                const LLERange range{signs.positions[first], signs.positions[end - 1] + 1};
                if (isOnLineOf(tree.letterAt(range.end - 1).place, tree.letterAt(range.start).place))
                    found.push_back(range);
                // One near number is enough for this beginning, since what is read again is
                // compared with all listed texts. So no two ranges start at the same position.
                break;
            }
    }
    return found;
}

constexpr int margin = 60; // twips

// Needs at least one place. The sheet is laid out by this height and rows are found again by it,
// so both must ask with the same places.
int heightOfRows(const std::vector<RECT>& places) {
    return heightOf(
               *std::ranges::max_element(places, {}, [](const RECT& place) { return heightOf(place); })) +
           4 * margin;
}

// A row for each place.
std::shared_ptr<Picture> sheetOf(const Picture& picture, const std::vector<RECT>& places, int larger) {
    // Resolution grows with the size, so that the sheet keeps the twips of the page, and places
    // read on it can be divided by the row's height.
    const int xDpi = larger * picture.xDpi, yDpi = larger * picture.yDpi, row = heightOfRows(places);
    const int widest =
        widthOf(*std::ranges::max_element(places, {}, [](const RECT& place) { return widthOf(place); }));
    const auto sheet = platform::Surface::create(toPixels(widest + 6 * margin, xDpi),
                                                 toPixels(row * int(places.size()) + 2 * margin, yDpi),
                                                 platform::PixelFormat::Rgb24, true);
    if (!sheet)
        return nullptr;
    for (int y = 0; y < sheet->height; ++y)
        std::fill_n(sheet->row(y), 3 * sheet->width, uint8_t(255));
    for (size_t i = 0; i < places.size(); ++i) {
        const RECT source = picture.inPixels(grown(places[i], margin / 2));
        // With a highest place of 240 twips a row has 480, and the second one is drawn from 600
        // on, well within 480 to 960.
        const int left = toPixels(3 * margin, xDpi), top = toPixels(row * int(i) + 2 * margin, yDpi);
        if (!picture.draw(*sheet,
                          {left, top, left + larger * widthOf(source), top + larger * heightOf(source)},
                          source))
            return nullptr;
    }
    return std::make_shared<Picture>(*sheet, xDpi, yDpi);
}

} // namespace
} // namespace engine

using namespace engine;

LLEMissedText LLEFindMisreadNumbers(const std::vector<std::u16string>& texts, DWORD findFlags,
                                    const PageText& text, const Picture& picture,
                                    const std::function<TextRef(std::shared_ptr<Picture>)>& read) {
    constexpr size_t mostRows = 50;
    const PageTree tree(text);
    const std::vector<LLERange> numbers = nearNumbers(tree, texts);
    LLEMissedText misread;
    std::vector<LLERange> found;
    // Sheets of at most 50 rows, so that a page full of near numbers doesn't make one huge
    // picture.
    for (size_t first = 0; first < numbers.size(); first += mostRows) {
        std::vector<RECT> places;
        for (size_t i = first; i < std::min(first + mostRows, numbers.size()); ++i)
            places.push_back(placeOf(tree.letters(numbers[i])));
        for (const int larger : {2, 3}) { // what one size spoils, the other may show
            const auto sheet = sheetOf(picture, places, larger);
            const PageTree rows(sheet ? read(sheet) : nullptr);
            for (const std::u16string& wanted : texts)
                for (const LLERange range :
                     occurrencesOf(rows, wanted, findFlags | LLE_FIND_TOREDACT).ranges) {
                    const RECT place = placeOf(rows.letters(range));
                    // The middle tells the row, as the edges may be read a little off: a middle at
                    // 750 with rows of 480 gives row 1.
                    const auto row = size_t((place.top + place.bottom) / 2 / heightOfRows(places));
                    if (row >= places.size())
                        continue;
                    // Rows count from the start of this sheet: row 3 of the second one is
                    // numbers[53].
                    found.push_back(numbers[first + row]);
                    if (!std::ranges::count(misread.words, wanted))
                        misread.words.push_back(wanted);
                }
        }
    }
    // Both sizes may find the same number, and std::unique only drops neighbours. Sorting by the
    // start suffices, because equal starts mean equal ranges.
    std::ranges::sort(found, {}, &LLERange::start);
    found.erase(std::unique(found.begin(), found.end()), found.end());
    if (!found.empty())
        misread.places = inkOf(tree, found, picture);
    return misread;
}
