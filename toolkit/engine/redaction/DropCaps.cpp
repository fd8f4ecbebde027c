#include "toolkit/engine/redaction/DropCaps.h"

#include "platform/core/Unicode.h"
#include "toolkit/engine/layout/Rectangles.h"

#include <algorithm>

namespace engine {

// As high as two lines or more, and beside the letters. Their widths tell: beside a drop cap, recognition
// makes all letters of the line that high.
bool isDropCapOf(const LLELetter& capital, Letters letters) {
    const RECT &high = capital.place, &first = letters.front().place;
    const int height = high.bottom - high.top;
    if (!platform::isCapital(capital.unit) || IsRectEmpty(&first) || high.top >= first.bottom ||
        first.top >= high.bottom || first.left <= high.left || first.left >= high.right + height)
        return false;
    int width = 0, count = 0;
    for (const LLELetter& letter : letters) {
        if (!isWordLetter(letter.unit))
            break;
        width += letter.place.right - letter.place.left;
        ++count;
    }
    return count > 0 && 10 * width < 3 * height * count;
}

bool isDropCapAmong(const RECT& letter, std::span<const RECT> others) {
    const int height = heightOf(letter), middle = (letter.left + letter.right) / 2;
    int top = INT32_MAX, bottom = INT32_MIN; // of the highest line's end, and of the lowest one's start
    for (const RECT& beside : others) {
        const int x = (beside.left + beside.right) / 2, y = (beside.top + beside.bottom) / 2;
        if (y < letter.top || y >= letter.bottom || 2 * heightOf(beside) > height)
            continue;
        if (letter.left <= x && x < letter.right)
            return false; // a small one, whose place was read too large
        if (beside.left >= middle && beside.left < letter.right + height) {
            top = std::min(top, int(beside.bottom));
            bottom = std::max(bottom, int(beside.top));
        }
    }
    return top <= bottom;
}

} // namespace engine
