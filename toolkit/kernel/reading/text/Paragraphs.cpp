/*
 * Judges lines by their geometry and by their first and last letters, to find list marks and tab
 * columns and to cut the lines into paragraphs. findItems and findTabs write what they find into
 * the lines, as markWords and afterTab, and splitIntoParagraphs reads both. findTabs needs
 * markWords too, so the order is items, tabs, paragraphs. The tests read the first or last word of
 * a line without asking, so a line needs a word and a word a letter. The paragraphs are spans into
 * the caller's lines and last only as long as those.
 */
#include "toolkit/kernel/reading/text/Paragraphs.h"

#include "platform/core/Unicode.h"
#include "toolkit/kernel/reading/ink/Ink.h"
#include "toolkit/kernel/reading/ink/Median.h"
#include "toolkit/kernel/reading/text/EmptyColumns.h"
#include "toolkit/kernel/reading/words/ItemNumbers.h"

namespace reading {
namespace {

constexpr size_t longLine = 8; // words

// `word` must be at least 1, as the word before it is read. With that one ending at 500, this one
// beginning at 620 and a barBefore of 30, the gap is 90.
int gapBefore(const Line& line, size_t word) {
    return line.words[word].box.left - line.words[word].barBefore - line.words[word - 1].box.right;
}

// Beside a drop cap a line begins before its first word.
int textLeftOf(const Line& line) {
    // markWords is the index of the first word behind the mark, so it must stay below the number
    // of words.
    return line.markWords ? line.words[line.markWords].box.left : line.box.left;
}

bool endsSentence(const Line& line) { return isOneOf(line.words.back().letters.back().unit, u".:!?"); }

// Such as www.harbour.example, or one for mail, whose "@" may have been misread.
bool isWebAddress(const Word& word) {
    constexpr std::ptrdiff_t shortestPart = 2; // a.m.
    const auto isSmall = [](const Letter& letter) {
        return platform::isLetter(letter.unit) && !platform::isCapital(letter.unit);
    };
    const auto dot = std::ranges::find(word.letters, u'.', &Letter::unit);
    return std::ranges::find(word.letters, u'@', &Letter::unit) != word.letters.end() ||
           (dot - word.letters.begin() >= shortestPart && word.letters.end() - dot > shortestPart &&
            std::all_of(dot + 1, dot + 1 + shortestPart, isSmall));
}

// Whether the next line's first word would have had room.
bool endsEarly(const Line& line, const Line& next, int right) {
    // Two sizes of slack are added to the word. At size 200 a line that ends at 3000, before a
    // word 500 wide, ends early if `right` is beyond 3900.
    return line.box.right + line.barBehind + widthOf(next.words.front().box) + 2 * line.size < right;
}

// All gaps of a justified line are wide when one is.
bool isStretched(const Line& line, int size) {
    std::vector<int> gaps;
    for (size_t i = 1; i < line.words.size(); ++i)
        gaps.push_back(gapBefore(line, i));
    // At least five gaps are needed. At size 200 the gaps 240, 250, 260, 270 and 300 are
    // stretched: their median 260 is above 200, and the widest is below 520 and 600. One gap of
    // 700 among them would be a column instead.
    return gaps.size() > 4 && median(gaps) > size && std::ranges::max(gaps) < 2 * median(gaps) &&
           std::ranges::max(gaps) < 3 * size;
}

// The end of a sentence may have too few letters to be measured: "it."
bool differInSize(const Line& above, const Line& line) {
    constexpr double noticeable = 0.15;
    constexpr size_t shortestMeasured = 4;
    const bool isEnd = line.words.size() == 1 && line.words[0].letters.size() < shortestMeasured;
    // Sizes 200 and 240 differ, as 40 is more than 15 % of 240, which is 36; 200 and 230 do not.
    return std::abs(above.size - line.size) > noticeable * std::max(above.size, line.size) &&
           !(isEnd && startsSmall(line));
}

// However short the line above is. A few words may be an entry of a list.
bool goesOnMidSentence(const Line& above, const Line& line) {
    constexpr size_t fewestWords = 4;
    // The left edge of `above` is taken behind its mark, so that the line below is compared with
    // the text and not with a drop cap or number.
    return above.words.size() >= fewestWords && startsSmall(line) && !endsSentence(above) &&
           std::abs(textLeftOf(above) - line.box.left) <= line.size / 3;
}

bool hasFigures(const Line& line) {
    return std::ranges::any_of(line.words, [](const Word& word) {
        return std::ranges::any_of(word.letters, platform::isDigit, &Letter::unit);
    });
}

// Like "Dear Anna," or "Saturday until 1 p.m.", where the next word would have had room between the ends of
// the lines around it.
bool isEndedOnPurpose(Lines lines, size_t index) {
    // `index + 1` must be a line. The ends of the neighbours stand for the edge of the column; for
    // the first line the next one does so alone.
    const Line &line = lines[index], &next = lines[index + 1];
    const bool isGreeting = line.words.back().letters.back().unit == u',';
    const int right = std::max(next.box.right, index > 0 ? lines[index - 1].box.right : next.box.right);
    return (isGreeting || hasFigures(line)) && line.words.size() < longLine &&
           line.box.right + widthOf(next.words.front().box) + line.size < right;
}

// A hyphen is enough here, whatever the number of words or the left edges; without one the
// stricter test decides.
bool passesOn(const Line& above, const Line& line) {
    return startsSmall(line) && (endsWithHyphen(above) || goesOnMidSentence(above, line));
}

// "Date: 14 March"
bool startsWithLabel(const Line& line) {
    constexpr ptrdiff_t longestLabel = 5; // words, with a colon that stands apart
    // The first word that ends in one of these signs decides. A full stop before the colon means
    // there is no label, and neither is there one when nothing follows the colon.
    const auto last = std::ranges::find_if(
        line.words, [](const Word& word) { return isOneOf(word.letters.back().unit, u":.!?"); });
    return last != line.words.end() && last + 1 != line.words.end() && last->letters.back().unit == u':' &&
           last - line.words.begin() < longestLabel;
}

// A new paragraph is indented after the end of a sentence, and its second line is not.
bool isIndentedStart(Lines lines, size_t index) {
    // `index` must be at least 1, and the last line never counts, as the one below it has to
    // confirm the indent. At size 200 the left edges 1000, 1150, 1000 pass, because 150 is more
    // than 120.
    const Line &above = lines[index - 1], &line = lines[index];
    const auto isLeftOfIt = [&](const Line& other) {
        return other.box.left + line.size * 0.6 < line.box.left;
    };
    return endsSentence(above) && isLeftOfIt(above) && index + 1 < lines.size() &&
           isLeftOfIt(lines[index + 1]) && !above.markWords && !lines[index + 1].markWords;
}

} // namespace

int sizeOf(Lines lines) {
    std::vector<int> sizes;
    // Each word votes with the size of its line: nine words at 200 outvote two at 240.
    for (const Line& line : lines)
        sizes.insert(sizes.end(), line.words.size(), line.size);
    return median(sizes);
}

int pitchOf(Lines lines) {
    std::vector<int> pitches;
    for (size_t i = 1; i < lines.size(); ++i)
        pitches.push_back(lines[i].baseline - lines[i - 1].baseline);
    std::ranges::sort(pitches);
    // The pitches 240, 240, 240 and 360 give index 1, so 240. Of two pitches the smaller is taken.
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
    // The letter before it is required, so a dash that stands alone or a hyphen behind a digit
    // doesn't count.
    return letters.size() > 1 && letters.back().unit == u'-' &&
           platform::isLetter(letters[letters.size() - 2].unit);
}

bool startsSmall(const Line& line) {
    const Word& first = line.words.front();
    const char16_t unit = first.letters.front().unit;
    // A web address is small wherever it stands, so it doesn't show that a sentence goes on.
    return platform::isLetter(unit) && !platform::isCapital(unit) && !isWebAddress(first);
}

bool startsWithBullet(const Line& line) {
    const std::vector<Letter>& first = line.words.front().letters;
    // A word has to follow the bullet, which lets findItems set markWords to 1 and still have a
    // word at that index.
    return line.words.size() > 1 && first.size() == 1 && first[0].unit == bulletSign;
}

bool startsWithBox(const Line& line) {
    const std::vector<Letter>& first = line.words.front().letters;
    return first.size() == 1 && (first[0].unit == boxSign || first[0].unit == tickedBoxSign);
}

bool hasTabs(const Line& line) {
    // The first word behind a mark is skipped too, since findTabs sets its afterTab for the gap
    // behind the mark.
    return std::ranges::any_of(line.words.begin() + ptrdiff_t(line.markWords ? line.markWords + 1 : 0),
                               line.words.end(), &Word::afterTab);
}

bool hasLongLine(Lines lines) {
    return std::ranges::any_of(lines, [](const Line& line) { return line.words.size() >= longLine; });
}

bool isRunningText(Lines lines) {
    for (size_t i = 1; i < lines.size(); ++i)
        if (passesOn(lines[i - 1], lines[i]))
            return true;
    return false;
}

bool isWrapped(Lines lines) {
    for (size_t i = 1; i < lines.size(); ++i)
        if (passesOn(lines[i - 1], lines[i]) &&
            (endsWithHyphen(lines[i - 1]) || !isEndedOnPurpose(lines, i - 1)))
            return true;
    return false;
}

bool isAddress(Lines lines, const RECT& frame) {
    size_t full = 0;
    for (size_t i = 0; i < lines.size(); ++i) {
        if (lines[i].words.size() >= longLine || (i > 0 && startsSmall(lines[i])))
            return false;
        // Counts lines that left no room for the next word; one such line is tolerated. The last
        // line has no next word, and with an empty frame none is counted.
        full += i + 1 < lines.size() && !IsRectEmpty(&frame) &&
                lines[i].box.right + widthOf(lines[i + 1].words.front().box) + lines[i].size > frame.right;
    }
    return lines.size() > 2 && full < 2;
}

void findItems(std::vector<Line>& lines) {
    const int right = boundsOf(lines).right;
    std::vector<std::u16string> marks;
    for (const Line& line : lines)
        marks.push_back(line.words.size() > 1 ? line.words[0].text() : std::u16string());
    // The next line must begin below the text behind the mark. At size 210 the slack is 70: with
    // the mark at 1000, the text at 1300 and the next line at 1320, the item hangs out, as 20 is
    // within 70 and 300 is more than 140.
    const auto hangsOut = [&](size_t i) {
        const int left = lines[i].words[1].box.left, slack = lines[i].size / 3;
        return i + 1 < lines.size() && std::abs(lines[i + 1].box.left - left) <= slack &&
               left - lines[i].box.left > 2 * slack;
    };
    // Looks for a partner at the same left edge: a neighbouring number, or for a dash the same
    // dash. Even then the line above must have ended a sentence or ended early, or else a number
    // that merely wrapped to the start of a line would become an item.
    const auto isInSeries = [&](size_t i) {
        for (size_t k = 0; k < lines.size(); ++k)
            if (k != i && std::abs(lines[k].box.left - lines[i].box.left) <= lines[i].size / 3 &&
                (isItemNumber(marks[i]) ? areInSeries(marks[i], marks[k]) || areInSeries(marks[k], marks[i])
                                        : marks[k] == marks[i]))
                return i == 0 || endsSentence(lines[i - 1]) || endsEarly(lines[i - 1], lines[i], right);
        return false;
    };
    // Lines that come with markWords keep them. Elsewhere a dash or number needs one of the two
    // proofs, while a bullet needs none.
    for (size_t i = 0; i < lines.size(); ++i)
        if (lines[i].markWords)
            continue;
        else if (startsWithBullet(lines[i]))
            lines[i].markWords = 1;
        else if (const bool isDash = marks[i].size() == 1 && isOneOf(marks[i][0], u"-–—");
                 (isDash || isItemNumber(marks[i])) && (hangsOut(i) || isInSeries(i)))
            lines[i].markWords = 1;
}

void findTabs(std::vector<Line>& lines) {
    const int size = sizeOf(lines);
    std::vector<RECT> columns;
    for (const Line& line : lines)
        for (size_t i = 1; i < line.words.size(); ++i)
            if (gapBefore(line, i) > 2 * size && !isStretched(line, size))
                columns.push_back(line.words[i].box);
    // A narrower gap counts where other lines have a column.
    for (Line& line : lines)
        for (size_t i = 1 + line.markWords; i < line.words.size(); ++i) {
            const RECT& box = line.words[i].box;
            const auto isItsColumn = [&](const RECT& column) {
                return column.left < box.right && box.left < column.right;
            };
            // At size 200 a gap of 250 becomes a tab if the word overlaps a column found above; a
            // gap of 180 does so only behind a leader.
            line.words[i].afterTab = line.words[i].afterLeader ||
                                     (gapBefore(line, i) > size &&
                                      std::ranges::any_of(columns, isItsColumn) && !isStretched(line, size));
        }
    findEmptyColumns(lines);
    for (Line& line : lines)
        if (line.markWords && !startsWithBullet(line))
            line.words[line.markWords].afterTab = 2 * gapBefore(line, line.markWords) > line.size;
}

std::vector<Lines> splitIntoParagraphs(Lines lines, const Setting& setting, bool shortLinesStandAlone) {
    // The smaller pitch wins, so that short lines set far apart are measured by what is usual on
    // the page and not by their own wide pitch.
    const int right = boundsOf(lines).right + setting.room,
              pitch = setting.pitch ? std::min(pitchOf(lines), setting.pitch) : pitchOf(lines);
    const bool isProse = isRunningText(lines), areShort = !hasLongLine(lines);
    size_t first = 0; // line of the paragraph
    const auto startsParagraph = [&](size_t index) {
        const Line &above = lines[index - 1], &line = lines[index];
        if (line.markWords)
            return true;
        // Comes before the tests for distance, size and tabs, so that none of them can part a
        // hyphenated word.
        if (endsWithHyphen(above) && startsSmall(line))
            return false;
        // With a pitch of 240 and a size of 200 lines are apart beyond 312. With a pitch of 480
        // the size sets the limit, at 520 instead of 624.
        const bool apart =
            line.baseline - above.baseline > std::min(1.3 * pitch, 2.6 * std::max(above.size, line.size));
        const bool isCode = above.words.size() < longLine && above.typeface == Typeface::Typewriter &&
                            line.typeface == Typeface::Typewriter;
        const bool isEntry = !isProse && startsWithLabel(line) && (areShort || startsWithLabel(above));
        if (apart || isCode || isEntry || above.standsAlone || line.standsAlone ||
            differInSize(above, line) || startsWithBox(line) || hasTabs(line) || hasTabs(above) ||
            (shortLinesStandAlone && above.words.size() < longLine))
            return true;
        // Only the first line of a paragraph can be ended on purpose here, as a greeting is;
        // farther down a sentence that goes on holds the lines together. `first` is read by
        // reference and so follows the loop below.
        const bool goesOn =
            goesOnMidSentence(above, line) && (index - 1 != first || !isEndedOnPurpose(lines, index - 1));
        return !goesOn &&
               (line.startsParagraph || endsEarly(above, line, right) || isIndentedStart(lines, index));
    };
    std::vector<Lines> paragraphs;
    // Runs one past the last line to close the last paragraph; startsParagraph isn't asked there,
    // as it would read beyond the end. No lines give no paragraphs.
    for (size_t i = 1; i <= lines.size(); ++i)
        if (i == lines.size() || startsParagraph(i)) {
            paragraphs.push_back(lines.subspan(first, i - first));
            first = i;
        }
    return paragraphs;
}

} // namespace reading
