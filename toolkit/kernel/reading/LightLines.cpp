#include "toolkit/kernel/reading/LightLines.h"

#include "toolkit/kernel/reading/Letters.h"
#include "toolkit/kernel/reading/Measure.h"

#include <algorithm>

namespace reading {
namespace {

// Letters of a line stand on one base, are of about one height and have clear, dark ground around them. The
// light spots of a photograph aren't, nor is the paper between black letters.
bool isText(const LetterLine& line, const Pixels& strokes, const Pixels& dark) {
    constexpr size_t fewestLetters = 6;
    if (line.letters.size() < fewestLetters)
        return false;
    std::vector<int> heights, feet;
    int64_t light = 0;
    for (const RECT& letter : line.letters) {
        heights.push_back(heightOf(letter));
        feet.push_back(letter.bottom);
        light += strokes.countInk(letter);
    }
    const int height = median(heights), base = median(feet);
    const auto areMost = [&](const std::vector<int>& all, auto isUsual) {
        return 10 * std::ranges::count_if(all, isUsual) >= 7 * std::ssize(all);
    };
    const RECT around = common(grown(line.box, height / 2), strokes.bounds());
    return areMost(feet, [&](int foot) { return std::abs(foot - base) <= std::max(1, height / 8); }) &&
           areMost(heights, [&](int own) { return 3 * own >= 2 * height && 2 * own <= 3 * height; }) &&
           20 * light > 17 * strokes.countInk(around) && 2 * dark.countInk(around) > areaOf(around);
}

} // namespace

LightLines::LightLines(const Cutout& sheet) {
    const Pixels strokes = lightStrokesOn(sheet.grey, sheet.ink, sheet.dpi);
    if (!strokes)
        return;
    std::vector<RECT> letters = lettersOn(strokes, lowestLetter(sheet.dpi), highestPrint(sheet.dpi));
    std::erase_if(letters, [](const RECT& letter) { return widthOf(letter) > 3 * heightOf(letter); });
    for (const LetterLine& line : linesOf(std::move(letters)))
        if (isText(line, strokes, sheet.ink))
            places.push_back(grown(line.box, heightOf(line.box) / 2));
    if (!places.empty())
        ink = strokes.onlyWithin(places);
}

} // namespace reading
