/*
 * Marks the words that stand behind column gaps and cuts a run of lines into paragraphs. findTabs
 * sets afterTab, which splitIntoParagraphs reads through hasTabs, so tabs must be found first if
 * they are to part lines. The paragraphs are views into the caller's lines and last only as long
 * as those stay in place. Tests on single lines take the first or last word and letter directly,
 * so neither lines nor words may be empty.
 */
#include "toolkit/kernel/reading/Paragraphs.h"

#include "platform/core/Unicode.h"
#include "toolkit/kernel/reading/EmptyColumns.h"
#include "toolkit/kernel/reading/Measure.h"

namespace reading {
namespace {

constexpr size_t longLine = 8; // words

int gapBefore(const Line& line, size_t word) {
    return line.words[word].box.left - line.words[word - 1].box.right;
}

// All gaps of a justified line are wide when one is.
bool isStretched(const Line& line, int size) {
    // With size 10, gaps of 12, 13, 12, 14 and 13 count as stretched. Were one of them 40, it
    // would exceed twice the median, 26, and could still mark a column.
    std::vector<int> gaps;
    for (size_t i = 1; i < line.words.size(); ++i)
        gaps.push_back(gapBefore(line, i));
    return gaps.size() > 4 && median(gaps) > size && std::ranges::max(gaps) < 2 * median(gaps) &&
           std::ranges::max(gaps) < 3 * size;
}

bool differInSize(const Line& one, const Line& other) {
    constexpr double noticeable = 0.15;
    return std::abs(one.size - other.size) > noticeable * std::max(one.size, other.size);
}

// However short the line above is. A few words may be an entry of a list.
bool goesOnMidSentence(const Line& above, const Line& line) {
    constexpr size_t fewestWords = 4;
    return above.words.size() >= fewestWords && startsSmall(line) &&
           !isOneOf(above.words.back().letters.back().unit, u".:!?") &&
           std::abs(above.box.left - line.box.left) <= line.size / 3;
}

// A new paragraph is indented after the end of a sentence, and its second line is not.
bool isIndentedStart(Lines lines, size_t index) {
    const Line &above = lines[index - 1], &line = lines[index];
    const auto isLeftOfIt = [&](const Line& other) {
        return other.box.left + line.size * 0.6 < line.box.left;
    };
    // Text wrapped under a bullet stands to the right of it and would pass for an indent, hence
    // the bullet tests. The last line never passes, as no line follows it.
    return isOneOf(above.words.back().letters.back().unit, u".:!?") && isLeftOfIt(above) &&
           index + 1 < lines.size() && isLeftOfIt(lines[index + 1]) && !startsWithBullet(above) &&
           !startsWithBullet(lines[index + 1]);
}

} // namespace

int sizeOf(Lines lines) {
    std::vector<int> sizes;
    for (const Line& line : lines)
        sizes.insert(sizes.end(), line.words.size(), line.size);
    return median(sizes);
}

int pitchOf(Lines lines) {
    std::vector<int> pitches;
    for (size_t i = 1; i < lines.size(); ++i)
        pitches.push_back(lines[i].baseline - lines[i - 1].baseline);
    std::ranges::sort(pitches);
    // Steps of 12, 12, 20, 20 and 20 give index 4 / 3 = 1 and so 12, where the median would be 20.
    return pitches.empty() ? 0 : pitches[(pitches.size() - 1) / 3]; // the wide ones part paragraphs
}

RECT boundsOf(Lines lines) {
    RECT bounds{};
    for (const Line& line : lines)
        bounds = united(bounds, line.box);
    return bounds;
}

bool endsWithHyphen(const Line& line) {
    const std::vector<Letter>& letters = line.words.back().letters;
    return letters.size() > 1 && letters.back().unit == u'-' &&
           platform::isLetter(letters[letters.size() - 2].unit);
}

bool startsSmall(const Line& line) {
    const char16_t unit = line.words.front().letters.front().unit;
    return platform::isLetter(unit) && !platform::isCapital(unit);
}

bool startsWithBullet(const Line& line) {
    const std::vector<Letter>& first = line.words.front().letters;
    return line.words.size() > 1 && first.size() == 1 && first[0].unit == bulletSign;
}

bool startsWithBox(const Line& line) {
    const std::vector<Letter>& first = line.words.front().letters;
    return first.size() == 1 && (first[0].unit == boxSign || first[0].unit == tickedBoxSign);
}

bool hasTabs(const Line& line) { return std::ranges::any_of(line.words, &Word::afterTab); }

bool isAddress(Lines lines, const RECT& frame) {
    // Counts the lines that had no room left for the next line's first word; one is tolerated. An
    // empty frame leaves the count at 0, so that only the lines themselves decide.
    size_t full = 0;
    for (size_t i = 0; i < lines.size(); ++i) {
        if (lines[i].words.size() >= longLine || (i > 0 && startsSmall(lines[i])))
            return false;
        full += i + 1 < lines.size() && !IsRectEmpty(&frame) &&
                lines[i].box.right + widthOf(lines[i + 1].words.front().box) + lines[i].size > frame.right;
    }
    return lines.size() > 2 && full < 2;
}

void findTabs(std::vector<Line>& lines) {
    const int size = sizeOf(lines);
    // Collected from all lines before any word is marked, so that later lines count for earlier
    // ones. With size 10, a gap of 25 records a column; a gap of 12 elsewhere then suffices if its
    // word overlaps that column sideways.
    std::vector<RECT> columns;
    for (const Line& line : lines)
        for (size_t i = 1; i < line.words.size(); ++i)
            if (gapBefore(line, i) > 2 * size && !isStretched(line, size))
                columns.push_back(line.words[i].box);
    // A narrower gap counts where other lines have a column.
    for (Line& line : lines)
        for (size_t i = 1 + startsWithBullet(line); i < line.words.size(); ++i) {
            const RECT& box = line.words[i].box;
            const auto isItsColumn = [&](const RECT& column) {
                return column.left < box.right && box.left < column.right;
            };
            line.words[i].afterTab = line.words[i].afterLeader ||
                                     (gapBefore(line, i) > size &&
                                      std::ranges::any_of(columns, isItsColumn) && !isStretched(line, size));
        }
    findEmptyColumns(lines);
}

std::vector<Lines> splitIntoParagraphs(Lines lines, bool shortLinesStandAlone) {
    const int pitch = pitchOf(lines), right = boundsOf(lines).right;
    const auto startsParagraph = [&](size_t index) {
        const Line &above = lines[index - 1], &line = lines[index];
        // Tested before everything else, so that a divided word stays together even across a wide
        // step or a change of size.
        if (endsWithHyphen(above) && startsSmall(line))
            return false;
        // With pitch 14 and size 10, a step above 18.2 parts the lines. Where wide steps raise the
        // pitch to 24, the size caps the limit at 26 instead of 31.2.
        const bool apart =
            line.baseline - above.baseline > std::min(1.3 * pitch, 2.6 * std::max(above.size, line.size));
        const bool isCode = above.words.size() < longLine && above.typeface == Typeface::Typewriter &&
                            line.typeface == Typeface::Typewriter;
        if (apart || isCode || above.standsAlone || line.standsAlone || differInSize(above, line) ||
            startsWithBullet(line) || startsWithBox(line) || hasTabs(line) || hasTabs(above) ||
            (shortLinesStandAlone && above.words.size() < longLine))
            return true;
        // True if the next line's first word would have fitted: at size 10, 400 + 50 + 20 < 500.
        const bool endedEarly = above.box.right + widthOf(line.words.front().box) + 2 * above.size < right;
        // A sentence that runs on overrules only these weaker signs, not those tested above.
        return !goesOnMidSentence(above, line) &&
               (line.startsParagraph || endedEarly || isIndentedStart(lines, index));
    };
    std::vector<Lines> paragraphs;
    size_t first = 0;
    // Goes one past the last line to close the last paragraph; that case is tested first because
    // startsParagraph reads lines[i].
    for (size_t i = 1; i <= lines.size(); ++i)
        if (i == lines.size() || startsParagraph(i)) {
            paragraphs.push_back(lines.subspan(first, i - first));
            first = i;
        }
    return paragraphs;
}

} // namespace reading
