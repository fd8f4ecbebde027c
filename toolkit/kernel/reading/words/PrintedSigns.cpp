/*
 * Weighs readings of a place against the ink that is printed there. Blobs that overlap from left
 * to right are joined into signs, and in plain numbers each sign is given a coarse kind by its
 * height, width and position. A reading is turned into the same kinds, so that the two can be
 * counted against each other. Blanks leave no ink and are dropped before a reading is compared.
 */
#include "toolkit/kernel/reading/words/PrintedSigns.h"

#include "platform/core/Unicode.h"
#include "toolkit/kernel/reading/words/Findings.h"

#include <algorithm>

namespace reading {
namespace {

constexpr char16_t point = u'.', colon = u':', dash = u'-', raised = u'\'', figure = u'0';

char16_t kindOf(char16_t unit) {
    return isOneOf(unit, u".,") ? point : isOneOf(unit, u"-–—") ? dash : unit == colon ? colon : figure;
}

class PrintedNumber {
public:
    PrintedNumber(const RECT& place, const Pixels& ink) : signs(signsIn(place, ink)), ink(ink) {
        for (const RECT& sign : signs) {
            line = united(line, sign);
            highest = std::max(highest, heightOf(sign));
        }
        // A second pass, because the kind of a sign depends on the highest of them and on the
        // bounds of the whole line.
        for (const RECT& sign : signs)
            kinds += kindOf(sign);
    }

    int leftOutOf(const std::u16string& text) const {
        return std::max(0, int(signs.size()) - int(text.size()));
    }

    // A dash may touch the figure beside it.
    int errorsIn(const std::u16string& number) const {
        std::u16string read;
        std::ranges::transform(number, std::back_inserter(read),
                               [](char16_t unit) { return reading::kindOf(unit); });
        const auto lacking = [&](char16_t kind) {
            return int(std::ranges::count(kinds, kind) - std::ranges::count(read, kind));
        };
        // Points and colons count whether lacking or surplus, but a dash only where the reading
        // lacks it. Where "1.5" is printed, "15" leaves out one sign and lacks one point, which
        // makes 2.
        int errors = leftOutOf(number) + std::abs(lacking(point)) + std::abs(lacking(colon)) +
                     std::max(0, lacking(dash));
        // Only with equal numbers does the letter at i belong to the sign at i.
        for (size_t i = 0; i < number.size() && number.size() == signs.size(); ++i)
            errors += hasOtherShape(number[i], i);
        return errors;
    }

private:
    char16_t kindOf(const RECT& sign) const {
        const int middle = centreOf(sign).y;
        // Has to come before the height is judged, since a colon may be more than half as high as
        // a figure.
        if (ink.countInk({sign.left, middle, sign.right, middle + 1}) == 0)
            return colon;
        if (2 * heightOf(sign) >= highest)
            return figure;
        if (2 * widthOf(sign) > 3 * heightOf(sign))
            return dash;
        return 2 * middle > line.top + line.bottom ? point : raised;
    }

    // A 1 that is nearly as wide as high is two that touch, no comma is square, and no point much higher.
    bool hasOtherShape(char16_t unit, size_t index) const {
        const int width = widthOf(signs[index]), height = heightOf(signs[index]);
        // A 1 that is 17 wide and 20 high is too wide, as 85 is more than 80.
        return (unit == u'1' && 5 * width > 4 * height) ||
               (kinds[index] == point &&
                ((unit == u',' && height <= width) || (unit == u'.' && 2 * height > 3 * width)));
    }

    const std::vector<RECT> signs;
    const Pixels& ink;
    RECT line{};
    int highest = 0;
    std::u16string kinds;
};

} // namespace

std::u16string withoutBlanks(std::u16string text) {
    std::erase(text, u' ');
    return text;
}

std::vector<RECT> signsIn(const RECT& place, const Pixels& ink, int highestFoot) {
    const RECT area = common(place, ink.bounds());
    std::vector<RECT> pieces = blobsIn(ink, area), signs;
    std::erase_if(pieces, [&](const RECT& piece) { return piece.bottom - area.top < highestFoot; });
    std::ranges::sort(pieces, {}, &RECT::left);
    // Right edges are exclusive: after a sign from 10 to 14, a piece that starts at 13 joins it,
    // and one that starts at 14 is the next sign.
    for (const RECT& piece : pieces)
        if (!signs.empty() && piece.left < signs.back().right)
            signs.back() = united(signs.back(), piece);
        else
            signs.push_back(piece);
    return signs;
}

bool isPlainNumber(const std::u16string& text) {
    return !platform::digitsOf(text).empty() &&
           text.find_first_not_of(u" 0123456789.,:-–—/()$£€") == text.npos;
}

bool fitsExactly(const std::u16string& text, const std::u16string& other, const RECT& place,
                 const Pixels& ink) {
    const size_t signs = signsIn(place, ink).size();
    return withoutBlanks(text).size() == signs && withoutBlanks(other).size() != signs;
}

bool fitsLess(const std::u16string& second, const std::u16string& first, const RECT& place,
              const Pixels& ink) {
    const PrintedNumber printed(place, ink);
    const std::u16string text = withoutBlanks(second), former = withoutBlanks(first);
    const bool hasRings = std::ranges::count(text + former, u'%') > 0; // which may stand apart
    // Surplus letters count as nothing left out, and a tie doesn't speak against the second
    // reading.
    return (!hasRings && printed.leftOutOf(text) > printed.leftOutOf(former)) ||
           (isPlainNumber(text) && isPlainNumber(former) &&
            printed.errorsIn(text) > printed.errorsIn(former));
}

} // namespace reading
