/*
 * Turns letter formats into measures for layout and painting, and letters into the signs that are
 * drawn for them. A style is built once for each format number and thread and then reused. For a
 * letter, signOf picks the character and its relative size, and advance turns that sign into a
 * width, so both have to be asked of the same style.
 */
#include "toolkit/engine/layout/LetterStyle.h"

#include "platform/core/Unicode.h"

#include <algorithm>
#include <cmath>
#include <unordered_map>

namespace engine {

namespace {

constexpr float scriptSize = 2.0f / 3, smallCapitalSize = 57.0f / 72;
constexpr float redactedWidth = 0.45f; // of an average letter, so that the lines stay as they were

bool isFirstHalf(char16_t unit) { return (unit & 0xFC00) == 0xD800; }
bool isSecondHalf(char16_t unit) { return (unit & 0xFC00) == 0xDC00; }
bool endsPair(std::span<const LLELetter> letters, size_t index) {
    return index > 0 && index < letters.size() && isSecondHalf(letters[index].unit) &&
           isFirstHalf(letters[index - 1].unit);
}

} // namespace

const LetterStyle& LetterStyle::of(int formatNumber) {
    // Styles are never removed, and an unordered_map keeps its elements in place when it grows, so
    // the returned references stay valid as long as the thread runs.
    thread_local std::unordered_map<int, LetterStyle> known;
    const auto found = known.find(formatNumber);
    return (found != known.end() ? found : known.emplace(formatNumber, LLEFormatOf(formatNumber)).first)
        ->second;
}

LetterStyle::LetterStyle(const LLELetterFormat& letter)
    : format(letter.character),
      face(platform::ScalableFace::find(letter.font.name.GetString(), letter.font.family,
                                        format.style & LLE_STYLE_BOLD, format.style & LLE_STYLE_ITALIC)),
      size(float(std::max(format.size, 100)) / 5), stretch(float(std::max(format.scale, 10)) / 1000),
      ascent(int(std::lround(size * face.ascent))), descent(int(std::lround(size * face.descent))),
      rise(int(format.position == LLE_POSITION_SUPERSCRIPT ? size / 3
               : format.position == LLE_POSITION_SUBSCRIPT ? -size / 7
                                                           : 0)) {
    // The reduction comes last, so that ascent, descent and rise are those of the full size. A
    // superscript of size 240 rises by 80 and is drawn at 160, but its line is as high as for 240.
    if (rise != 0)
        size *= scriptSize;
}

Sign LetterStyle::signOf(std::span<const LLELetter> letters, int index) const {
    const char16_t unit = letters[size_t(index)].unit;
    if (unit < u' ' || endsPair(letters, size_t(index)))
        return {};
    // The halves D83D and DE00 give 0x10000 + 0xF400 + 0x200 = 0x1F600.
    if (endsPair(letters, size_t(index) + 1))
        return {0x10000 + (char32_t(unit - 0xD800) << 10) +
                char32_t(letters[size_t(index) + 1].unit - 0xDC00)};
    if (format.smallCapitals && platform::upper(unit) != unit)
        return {platform::upper(unit), smallCapitalSize};
    return {unit};
}

float LetterStyle::advance(Sign sign) const {
    if (!sign.character)
        return 0;
    const float designed = sign.character == LLE_REDACTED ? redactedWidth : face.advance(sign.character);
    // However condensed, a letter keeps some width: places in a line must stay in order.
    const float width = designed * size * sign.size * stretch;
    // With a width of 100 and a spacing of -120 the letter still advances by 10. A sign for which
    // the face has no width gets no spacing either.
    return designed > 0 ? std::max(width + float(format.spacing), width / 10) : 0;
}

// An index at or behind the end counts as a beginning, so a caret may stand at the end of the
// text.
bool beginsCharacter(std::span<const LLELetter> letters, int index) {
    constexpr char16_t firstAccent = 0x300;
    if (index == 0 || size_t(index) >= letters.size() || letters[size_t(index)].unit < firstAccent)
        return true;
    return !endsPair(letters, size_t(index)) && !platform::isCombiningMark(letters[size_t(index)].unit);
}

} // namespace engine
