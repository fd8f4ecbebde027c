#include "toolkit/kernel/reading/cutouts/Entries.h"

#include "platform/core/Unicode.h"
#include "toolkit/kernel/reading/cutouts/ClosedRow.h"
#include "toolkit/kernel/reading/cutouts/Figures.h"
#include "toolkit/kernel/reading/cutouts/LoneDashes.h"
#include "toolkit/kernel/reading/ink/Letters.h"
#include "toolkit/kernel/reading/words/BetterReading.h"
#include "toolkit/kernel/reading/words/Confidence.h"

#include <algorithm>
#include <utility>

namespace reading {
namespace {

// Above the baseline, or it is an underline.
Entry dashAt(const RECT& place, const Line& line, const Cutout& cutout) {
    const int height = heightOf(line.box);
    const RECT dash = loneDashAt(place, cutout.ink, cutout.dpi);
    const bool isDash =
        !IsRectEmpty(&dash) && widthOf(dash) <= 2 * height && 16 * (line.baseline - dash.bottom) > height;
    return isDash ? Entry{{{{u'-', certain, dash}}, certain, dash}} : Entry();
}

// What isn't sure now stays as doubtful as it was.
Entry asDoubtful(Entry entry, float doubt) {
    for (Word& word : entry)
        if (word.confidence < certainEntry)
            word.confidence = std::min(word.confidence, doubt);
    return entry;
}

// Empty where the first reading may as well be right.
Entry readAlone(const Entry& former, const RECT& place, const ClosedRow& row, const Cutout& cutout,
                OpticalReader& reader) {
    const std::u16string text = textOf(former);
    Entry best = row.read(cutout.ink, reader);
    bool isConfirmed = false;
    if (confidenceOf(best) < certainEntry && textOf(best) != text) {
        Entry other = row.read(cutout.grey, reader);
        isConfirmed = textOf(best) == textOf(other);
        if (textOf(other) == text || confidenceOf(other) > confidenceOf(best))
            best = std::move(other);
    }
    return isBetterEntry(best, isConfirmed, former, place, cutout.ink)
               ? asDoubtful(std::move(best), confidenceOf(former))
               : Entry();
}

// Read together with the entry behind it, which must come out the same, and so from ink as from grey. Like
// any word, a short one is read best among others.
Entry readInRow(const Entry& former, const RECT& place, const Entry& next, const ClosedRow& both,
                const Cutout& cutout, OpticalReader& reader) {
    constexpr float leastConfidence = 80;
    Entry found;
    for (const Pixels* pixels : {&cutout.ink, &cutout.grey}) {
        Entry words = both.read(*pixels, reader);
        const auto rest = std::ranges::find_if(
            words, [&](const Word& word) { return word.box.right > next.front().box.left; });
        const Entry behind(rest, words.end());
        words.erase(rest, words.end());
        if (textOf(behind) != textOf(next) || confidenceOf(words) < leastConfidence ||
            (!found.empty() && textOf(found) != textOf(words)))
            return {};
        found = std::move(words);
    }
    const std::u16string text = textOf(found), other = textOf(former);
    // Beside words the 1 of old-style figures passes for a dotless i, and a figure alone for a letter.
    const bool losesFigure = (platform::digitsOf(text).empty() && !platform::digitsOf(other).empty()) ||
                             (text.find(u'ı') != text.npos && other.find(u'ı') == other.npos);
    if (losesFigure || bareTextOf(found).size() < bareTextOf(former).size() ||
        isWorseEntry(found, former, place, cutout.ink))
        return {};
    return asDoubtful(std::move(found), confidenceOf(former));
}

// Above the baseline, where no underline counts.
bool hasInk(LONG x, LONG top, const Line& line, const Pixels& ink) {
    while (top < line.baseline && !ink.isInk(x, top))
        ++top;
    return top < line.baseline;
}

// The library may place a word without its first or last letter. That one stands in the gap beside it, but
// closer to it than to the next entry.
RECT wholeEntry(const Line& line, size_t first, size_t last, const Pixels& ink) {
    const std::vector<Word>& words = line.words;
    const LONG start = first > 0 ? words[first - 1].box.right : line.box.left,
               end = last + 1 < words.size() ? words[last + 1].box.left : line.box.right;
    const int widestBlank = heightOf(line.box);
    RECT whole = wholeWord(line, first, last, ink);
    for (LONG x = whole.left - 1; x >= start && whole.left - x <= widestBlank; --x)
        whole.left = hasInk(x, whole.top, line, ink) ? x : whole.left;
    for (LONG x = whole.right; x < end && x - whole.right < widestBlank; ++x)
        whole.right = hasInk(x, whole.top, line, ink) ? x + 1 : whole.right;
    return whole;
}

// The entry that begins at `first`; `next` is the one behind it. Empty where the first reading stays.
Entry readAgain(const Line& line, size_t first, const Entry& former, const Entry& next, const Cutout& cutout,
                OpticalReader& reader) {
    const int widestBlank = heightOf(line.box);
    const size_t end = first + former.size();
    const RECT place = wholeEntry(line, first, end - 1, cutout.ink);
    Entry entry = dashAt(place, line, cutout);
    if (entry.empty())
        entry = readAlone(former, place, {place, cutout, widestBlank}, cutout, reader);
    if (confidenceOf(entry) >= certainEntry || next.empty())
        return entry;
    const RECT both = wholeEntry(line, first, end + next.size() - 1, cutout.ink);
    Entry better =
        readInRow(entry.empty() ? former : entry, place, next, {both, cutout, widestBlank}, cutout, reader);
    return better.empty() ? entry : better;
}

// In the gap before a word, where a letter of it, or of the one before, may stand outside of its box.
int widestBlankBefore(size_t index, const Line& line, const Pixels& ink) {
    const RECT &before = line.words[index - 1].box, &box = line.words[index].box;
    int widest = 0, blank = 0;
    for (LONG x = before.right; x < box.left; ++x) {
        blank = hasInk(x, std::max(before.top, box.top), line, ink) ? 0 : blank + 1;
        widest = std::max(widest, blank);
    }
    return widest;
}

// The library sees signs in wide gaps that hold nothing.
void eraseSignsInGaps(Line& line, const Pixels& ink, int widestBlank) {
    std::vector<Word>& words = line.words;
    for (size_t i = 1; i + 1 < words.size(); ++i) {
        const RECT gap{words[i - 1].box.right, line.box.top, words[i + 1].box.left, line.box.bottom};
        if (!hasLetters(words[i].text()) && widthOf(gap) > widestBlank && ink.countInk(gap) == 0)
            words.erase(words.begin() + ptrdiff_t(i--));
    }
}

} // namespace

void readEntriesAgain(Line& line, const Cutout& cutout, OpticalReader& reader) {
    constexpr size_t longest = 20;
    std::vector<Word>& words = line.words;
    const int widestBlank = heightOf(line.box);
    if (widestBlank > highestPrint(cutout.dpi)) // a title or a drop cap
        return;
    eraseSignsInGaps(line, cutout.ink, widestBlank);
    const auto beginsEntry = [&](size_t i) {
        return i == 0 || widestBlankBefore(i, line, cutout.ink) > widestBlank;
    };
    Entry next; // as it is now
    for (size_t end = words.size(), first = end; end > 0; end = first) {
        do
            --first;
        while (!beginsEntry(first));
        const Entry former(words.begin() + ptrdiff_t(first), words.begin() + ptrdiff_t(end));
        const Entry behind = std::exchange(next, former);
        if (confidenceOf(former) >= sureEntry || textOf(former).size() > longest)
            continue;
        Entry entry = readAgain(line, first, former, behind, cutout, reader);
        if (entry.empty())
            continue;
        next = entry;
        words.erase(words.begin() + ptrdiff_t(first), words.begin() + ptrdiff_t(end));
        words.insert(words.begin() + ptrdiff_t(first), std::move_iterator(entry.begin()),
                     std::move_iterator(entry.end()));
    }
}

} // namespace reading
