#include "toolkit/kernel/reading/Entries.h"

#include "platform/core/Unicode.h"
#include "toolkit/kernel/reading/ClosedRow.h"
#include "toolkit/kernel/reading/Figures.h"
#include "toolkit/kernel/reading/Letters.h"
#include "toolkit/kernel/reading/LoneDashes.h"

#include <algorithm>

namespace reading {
namespace {

using Entry = std::vector<Word>;

constexpr float sure = 88, certain = 95;

std::u16string textOf(const Entry& entry) {
    std::u16string text;
    for (const Word& word : entry)
        text += (text.empty() ? u"" : u" ") + word.text();
    return text;
}

float confidenceOf(const Entry& entry) {
    return entry.empty() ? 0 : std::ranges::min_element(entry, {}, &Word::confidence)->confidence;
}

bool hasLetters(const std::u16string& text) {
    return std::ranges::any_of(
        text, [](char16_t unit) { return platform::isLetter(unit) || platform::isDigit(unit); });
}

// Without the signs that the library sees in gaps and dirt.
std::u16string bareTextOf(const Entry& entry) {
    constexpr const char16_t* dirt = u".,:;°=~'\"";
    std::u16string bare;
    for (const Word& word : entry) {
        const std::u16string text = word.text();
        if (const size_t first = text.find_first_not_of(dirt); first != text.npos)
            bare += (bare.empty() ? u"" : u" ") + text.substr(first, text.find_last_not_of(dirt) + 1 - first);
    }
    return bare;
}

bool isShorter(const Entry& entry, const Entry& former) {
    return platform::decomposed(bareTextOf(entry), false).size() <
           platform::decomposed(bareTextOf(former), false).size();
}

// Points, accents and blanks are rather lost than made up.
bool hasSeenLess(const Entry& entry, const Entry& former) {
    std::u16string text = platform::decomposed(bareTextOf(entry), false),
                   other = platform::decomposed(bareTextOf(former), false);
    const auto isSign = [](char16_t unit) { return !platform::isLetter(unit) && !platform::isDigit(unit); };
    std::erase_if(text, isSign);
    std::erase_if(other, isSign);
    return isShorter(entry, former) && text == other;
}

bool isStroke(char16_t unit) { return isOneOf(unit, u"Il1|![]"); }

// Which of them a stroke is, its shape and its word tell better (UprightStrokes.h).
bool differInStrokesOnly(std::u16string text, std::u16string other) {
    std::ranges::replace_if(text, isStroke, u'l');
    std::ranges::replace_if(other, isStroke, u'l');
    return text == other;
}

// A stroke alone, or a number that becomes a word.
bool mustBeCertain(const std::u16string& text, const std::u16string& former) {
    return std::ranges::all_of(text, isStroke) ||
           (!platform::digitsOf(former).empty() && std::ranges::none_of(former, platform::isLetter) &&
            std::ranges::any_of(text, platform::isLetter));
}

bool holdsAllSureWords(const Entry& entry, const Entry& former) {
    return std::ranges::all_of(former, [&](const Word& word) {
        const std::u16string text = word.text();
        return word.confidence < sure || !hasLetters(text) ||
               std::ranges::any_of(entry, [&](const Word& other) { return other.text() == text; });
    });
}

// Above the baseline, or it is an underline.
Entry dashAt(const RECT& place, const Line& line, const Cutout& cutout) {
    constexpr float certain = 100;
    const int height = heightOf(line.box);
    const RECT dash = loneDashAt(place, cutout.ink, cutout.dpi);
    const bool isDash =
        !IsRectEmpty(&dash) && widthOf(dash) <= 2 * height && 8 * (line.baseline - dash.bottom) > height;
    return isDash ? Entry{{{{u'-', certain, dash}}, certain, dash}} : Entry();
}

// What isn't sure now stays as doubtful as it was.
Entry asDoubtful(Entry entry, float doubt) {
    for (Word& word : entry)
        if (word.confidence < certain)
            word.confidence = std::min(word.confidence, doubt);
    return entry;
}

// Empty where the first reading may as well be right.
Entry readAlone(const Entry& former, const ClosedRow& place, const Cutout& cutout, OpticalReader& reader) {
    constexpr float clearlyMore = 8;
    const std::u16string text = textOf(former);
    Entry best = place.read(cutout.ink, reader);
    bool areAlike = false;
    if (confidenceOf(best) < certain && textOf(best) != text) {
        Entry other = place.read(cutout.grey, reader);
        areAlike = textOf(best) == textOf(other);
        if (textOf(other) == text || confidenceOf(other) > confidenceOf(best))
            best = std::move(other);
    }
    const float confidence = confidenceOf(best), doubt = confidenceOf(former);
    if (differInStrokesOnly(textOf(best), text) || hasSeenLess(best, former) ||
        !holdsAllSureWords(best, former) ||
        (confidence < certain &&
         (mustBeCertain(textOf(best), text) || (!areAlike && confidence < doubt + clearlyMore))))
        return {};
    return asDoubtful(std::move(best), doubt);
}

// Read together with the entry behind it, which must come out the same, and so from ink as from grey. Like
// any word, a short one is read best among others.
Entry readInRow(const Entry& former, const Entry& next, const ClosedRow& both, const Cutout& cutout,
                OpticalReader& reader) {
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
    if (bareTextOf(found) == bareTextOf(former) || losesFigure || differInStrokesOnly(text, other) ||
        isShorter(found, former) || !holdsAllSureWords(found, former))
        return {};
    return asDoubtful(std::move(found), confidenceOf(former));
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
        return i == 0 || words[i].box.left - words[i - 1].box.right > widestBlank;
    };
    const auto rowOf = [&](size_t first, size_t end) {
        return ClosedRow(wholeWord(line, first, end - 1, cutout.ink), cutout, widestBlank);
    };
    Entry next; // as it is now
    for (size_t end = words.size(), first = end; end > 0; end = first) {
        do
            --first;
        while (!beginsEntry(first));
        const Entry former(words.begin() + ptrdiff_t(first), words.begin() + ptrdiff_t(end));
        const Entry behind = std::exchange(next, former);
        if (confidenceOf(former) >= sure || textOf(former).size() > longest)
            continue;
        Entry entry = dashAt(wholeWord(line, first, end - 1, cutout.ink), line, cutout);
        if (entry.empty())
            entry = readAlone(former, rowOf(first, end), cutout, reader);
        if (confidenceOf(entry) < certain && !behind.empty())
            if (Entry better = readInRow(entry.empty() ? former : entry, behind,
                                         rowOf(first, end + behind.size()), cutout, reader);
                !better.empty())
                entry = std::move(better);
        if (entry.empty())
            continue;
        next = entry;
        words.erase(words.begin() + ptrdiff_t(first), words.begin() + ptrdiff_t(end));
        words.insert(words.begin() + ptrdiff_t(first), std::move_iterator(entry.begin()),
                     std::move_iterator(entry.end()));
    }
}

} // namespace reading
