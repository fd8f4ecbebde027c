/*
 * Looks for a narrow upright strip of ink in the left third of the sheet and has it read. The
 * first strip from the left that reads as a column of numbers gives the margin; without one there
 * is no result.
 */
#include "toolkit/kernel/reading/parts/LineNumbers.h"

#include <algorithm>

namespace reading {
namespace {

// The runs of ink in the left third that have blank paper on both sides and are no wider than a line number.
std::vector<RECT> narrowStripsOf(const Cutout& sheet) {
    // At 300 dpi a strip is at most 150 pixels wide, 20 blank pixels part it from the next, and
    // blobs lower than 15 are ignored as specks.
    const int widest = sheet.dpi / 2, leastGap = sheet.dpi / 15, lowestDigit = sheet.dpi / 20;
    std::vector<RECT> blobs = blobsOf(sheet.ink), strips;
    std::erase_if(blobs, [&](const RECT& blob) { return heightOf(blob) < lowestDigit; });
    std::ranges::sort(blobs, {}, &RECT::left);
    for (const RECT& blob : blobs) {
        if (strips.empty() || blob.left - strips.back().right >= leastGap)
            strips.emplace_back();
        strips.back() = united(strips.back(), blob);
    }
    std::erase_if(strips, [&](const RECT& strip) {
        return widthOf(strip) > widest || strip.right > sheet.frame.left + widthOf(sheet.frame) / 3;
    });
    // Half the least gap on each side gives the reader some blank paper without touching the
    // neighbouring strip's ink.
    for (RECT& strip : strips)
        strip = grown(strip, leastGap / 2);
    return strips;
}

// Misread lines are tolerated: of 28 lines, 15 must be pure numbers, and never fewer than five.
bool areNumbers(const std::vector<Line>& lines) {
    constexpr size_t fewestLines = 5;
    const auto isDigit = [](const Letter& letter) { return letter.unit >= u'0' && letter.unit <= u'9'; };
    const size_t numbers = size_t(std::ranges::count_if(lines, [&](const Line& line) {
        return line.words.size() == 1 && std::ranges::all_of(line.words[0].letters, isDigit);
    }));
    return numbers >= fewestLines && 2 * numbers > lines.size();
}

} // namespace

std::optional<RECT> findLineNumbers(const Cutout& withoutLines, const TextReader& read) {
    for (const RECT& strip : narrowStripsOf(withoutLines))
        if (areNumbers(read(withoutLines.within(strip), OpticalReader::Layout::Block)))
            return RECT{withoutLines.frame.left, strip.top, strip.right, strip.bottom};
    return std::nullopt;
}

} // namespace reading
