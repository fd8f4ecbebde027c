/*
 * Fills rectangles with two-coloured patterns, turns coordinates between the page and its text
 * direction, and writes the labels of lists. The conversions all go through the frame that belongs
 * to the direction: one way asks it to find, the other to place. A list's label is put together
 * from its number and the texts around it, while a bullet is returned along with a face to draw it
 * in. Nothing is kept between calls.
 */
#include "toolkit/engine/LLEUtils.h"

#include "platform/gdi/Bitmap.h"
#include "platform/gdi/Context.h"
#include "platform/gdi/Draw.h"
#include "platform/gdi/ScalableFace.h"
#include "platform/gdi/TextFrame.h"

#include <algorithm>
#include <array>
#include <string>
#include <utility>

namespace {

using Cell = std::array<uint8_t, 8>; // a row a byte, the highest bit on the left

// So many of the 64 pixels, spread as evenly as they go.
constexpr Cell dots(int count) {
    Cell cell{};
    for (int y = 0; y < 8; ++y)
        for (int x = 0; x < 8; ++x) {
            // Gives each pixel its own rank from 0 to 63 by interleaving the bits of x and y, the
            // lowest bits weighing most. Neighbours therefore get ranks far apart. Ranks 0, 1 and
            // 2 fall on (0,0), (4,4) and (4,0), which are the dots of dots(3); dots(32) is a
            // chequerboard. A larger count keeps all dots of a smaller one.
            int rank = 0;
            for (int bit = 0; bit < 3; ++bit) {
                const int across = x >> bit & 1, down = y >> bit & 1;
                rank = rank << 2 | (across ^ down) << 1 | down;
            }
            if (rank < count)
                cell[size_t(y)] |= uint8_t(0x80 >> x);
        }
    return cell;
}

// The order is the numbering: pattern 1 is the first entry, pattern 9 the half-filled dots(32).
// Moving an entry changes what existing numbers draw.
constexpr Cell cells[LLE_PATTERN_COUNT] = {
    dots(0),
    dots(64),
    dots(3),
    dots(6),
    dots(13),
    dots(16),
    dots(19),
    dots(26),
    dots(32),
    dots(38),
    dots(45),
    dots(51),
    dots(58),
    {0xFF, 0, 0, 0, 0xFF, 0, 0, 0},                   // horizontal lines
    {0x88, 0x88, 0x88, 0x88, 0x88, 0x88, 0x88, 0x88}, // vertical
    {0x88, 0x44, 0x22, 0x11, 0x88, 0x44, 0x22, 0x11}, // falling
    {0x11, 0x22, 0x44, 0x88, 0x11, 0x22, 0x44, 0x88}, // rising
    {0xFF, 0x88, 0x88, 0x88, 0xFF, 0x88, 0x88, 0x88}, // grid
    {0x99, 0x66, 0x66, 0x99, 0x99, 0x66, 0x66, 0x99}, // trellis
    {0xFF, 0xFF, 0, 0, 0xFF, 0xFF, 0, 0},             // thick horizontal
    {0xCC, 0xCC, 0xCC, 0xCC, 0xCC, 0xCC, 0xCC, 0xCC}, // thick vertical
};

// Any direction other than the two vertical ones gives an unturned frame.
platform::TextFrame frameOf(int direction) {
    return {.escapement = direction == LLE_DIRECTION_DOWNWARDS ? platform::TextFrame::downwards
                          : direction == LLE_DIRECTION_UPWARDS ? platform::TextFrame::upwards
                                                               : 0};
}

// Beyond these limits numbers are written in decimal. A hundred repeated letters reach up to 2600,
// written as 100 times z; 2601 is decimal.
constexpr int largestRoman = 3999, mostRepeatedLetters = 100, alphabetLength = 26;

std::u16string romanNumber(int number) {
    // The values must fall, since the largest that fits is taken each time. Pairs such as cm stand
    // in the table themselves, so 1994 becomes m, cm, xc, iv without a special case.
    static constexpr std::pair<int, const char16_t*> digits[] = {
        {1000, u"m"}, {900, u"cm"}, {500, u"d"}, {400, u"cd"}, {100, u"c"}, {90, u"xc"}, {50, u"l"},
        {40, u"xl"},  {10, u"x"},   {9, u"ix"},  {5, u"v"},    {4, u"iv"},  {1, u"i"}};
    std::u16string text;
    for (const auto& [value, digit] : digits)
        for (; number >= value; number -= value)
            text += digit;
    return text;
}

// Decimal where the kind has no way to write the number.
std::u16string numberIn(int kind, int number) {
    const bool roman = kind == LLE_LIST_SMALLROMAN || kind == LLE_LIST_CAPITALROMAN;
    const bool letters = kind == LLE_LIST_SMALLLETTERS || kind == LLE_LIST_CAPITALLETTERS;
    // After z the letter is doubled, then tripled: 28 gives 27 / 26 + 1 = 2 repeats and 27 % 26 =
    // 1, so "bb". This needs a number of at least 1, which GetNumberingString ensures.
    const int repeats = (number - 1) / alphabetLength + 1;
    const std::string decimal = std::to_string(number);
    const std::u16string text =
        roman && number <= largestRoman ? romanNumber(number)
        : letters && repeats <= mostRepeatedLetters
            ? std::u16string(size_t(repeats), char16_t(u'a' + (number - 1) % alphabetLength))
            : std::u16string(decimal.begin(), decimal.end());
    return kind == LLE_LIST_CAPITALROMAN || kind == LLE_LIST_CAPITALLETTERS ? platform::upper(text) : text;
}

// A text that fills all four units has no closing zero; the search then stops at the array's end.
std::u16string textOf(const WCHAR (&units)[4]) { return {units, std::ranges::find(units, 0)}; }

} // namespace

void LLEUtils::FillRect(HDC context, const RECT& rectangle, COLORREF ground, const _LS_PATTERN& pattern) {
    // An unknown number falls back to the first cell, which has no dots, so the rectangle is
    // filled with plain ground.
    const bool known = pattern.number >= 1 && pattern.number <= LLE_PATTERN_COUNT;
    const Cell& cell = cells[known ? pattern.number - 1 : 0];
    // A brush's bitmap has rows of two bytes.
    uint8_t rows[16] = {};
    for (size_t y = 0; y < 8; ++y)
        rows[y * 2] = cell[y];

    const HBITMAP bitmap = CreateBitmap(8, 8, 1, 1, rows);
    const HBRUSH brush = CreatePatternBrush(bitmap);
    // Saved because the two colours below belong to the caller's context and must come back after
    // the fill.
    const int saved = SaveDC(context);
    SetTextColor(context, ground); // of the 0 bits
    // The 1 bits take this colour, so the dots and lines of the cell appear in the pattern's
    // colour.
    SetBkColor(context, pattern.colour);
    ::FillRect(context, &rectangle, brush);
    RestoreDC(context, saved);
    DeleteObject(brush);
    DeleteObject(bitmap);
}

void LLEUtils::ORIGINALtoHORIZONTAL(int direction, RECT& rectangle) {
    rectangle = frameOf(direction).find(rectangle);
}
void LLEUtils::ORIGINALtoHORIZONTAL(int direction, POINT& point) { point = frameOf(direction).find(point); }
// A quarter turn swaps the two sides either way, so a size needs the same conversion in both
// directions.
void LLEUtils::ORIGINALtoHORIZONTAL(int direction, SIZE& size) { HORIZONTALtoORIGINAL(direction, size); }
void LLEUtils::HORIZONTALtoORIGINAL(int direction, RECT& rectangle) {
    rectangle = frameOf(direction).place(rectangle);
}
void LLEUtils::HORIZONTALtoORIGINAL(int direction, POINT& point) {
    point = frameOf(direction).place(point.x, point.y);
}
void LLEUtils::HORIZONTALtoORIGINAL(int direction, SIZE& size) {
    if (frameOf(direction).turned())
        std::swap(size.cx, size.cy);
}

LLEString LLEUtils::GetNumberingString(const _LS_BULLETS& list) {
    if (!list.IsNumbered())
        return {};
    // A start below 1 is raised to 1. With small roman numbers, "(" before and ")" after, a start
    // of 0 gives "(i)".
    return (textOf(list.before) + numberIn(list.kind, std::max(list.start, 1)) + textOf(list.after)).c_str();
}

WCHAR LLEUtils::GetBulletChar(const _LS_BULLETS& list, LLEString& face) {
    // The first face that has the character wins. White space, control characters and values above
    // 0xFFFF, which do not fit one unit, are refused. The face is set in every case and belongs to
    // the returned character, so use the two together.
    for (const WCHAR* name : {u"Arial", u"DejaVu Sans"})
        if (list.character > u' ' && list.character <= 0xFFFF &&
            platform::ScalableFace::find(name, 0, false, false).has(char32_t(list.character))) {
            face = name;
            return WCHAR(list.character);
        }
    face = u"Arial";
    return u'•';
}
