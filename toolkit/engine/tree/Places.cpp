#include "toolkit/engine/tree/Places.h"

#include "toolkit/engine/tree/Words.h"
#include "toolkit/learn/Alignment.h"

#include <algorithm>
#include <map>
#include <optional>
#include <string>

namespace engine {

namespace {

using Words = std::span<const LLERange>;

// The indexes of the letters that these words print.
std::vector<size_t> printedIn(Letters letters, Words words) {
    std::vector<size_t> printed;
    for (const LLERange word : words)
        for (int i = word.start; i < word.end; ++i)
            if (const LLELetter& letter = letters[size_t(i)]; !isSpace(letter.unit) && !isSoftHyphen(letter))
                printed.push_back(size_t(i));
    return printed;
}

std::u16string spelling(Letters letters, const std::vector<size_t>& printed) {
    std::u16string text;
    for (const size_t i : printed)
        text += letters[i].unit;
    return text;
}

// A unit for each word, the same for equal ones. Should they run out, the last words count as equal.
class WordUnits {
public:
    std::u16string of(Letters letters, Words words) {
        std::u16string text;
        for (const LLERange& word : words) {
            const size_t next = std::min<size_t>(units.size(), 0xFFFF);
            text += units.try_emplace(spelling(letters, printedIn(letters, {&word, 1})), char16_t(next))
                        .first->second;
        }
        return text;
    }

private:
    std::map<std::u16string, char16_t> units;
};

// Letters that were moved here from elsewhere may stand side by side in the text only.
bool areBeside(const RECT& one, const RECT& other) {
    const int x = std::max(one.left, other.left) - std::min(one.right, other.right),
              y = std::max(one.top, other.top) - std::min(one.bottom, other.bottom);
    const int width = std::max(one.right - one.left, other.right - other.left),
              height = std::max(one.bottom - one.top, other.bottom - other.top);
    return (y < 0 && x < 3 * height) || (x < 0 && y < width / 2); // or in a line that runs up or down
}

// The place of some of the printed letters, if they stand in one line.
std::optional<RECT> placeOf(Letters letters, std::span<const size_t> printed) {
    std::optional<RECT> place, last;
    for (const size_t& i : printed) {
        const LLELetter& letter = letters[i];
        const bool endsLine = &i != &printed.back() &&
                              std::any_of(letters.begin() + ptrdiff_t(i),
                                          letters.begin() + ptrdiff_t((&i)[1]), [](const LLELetter& between) {
                                              return between.flags & LETTER_LINEEND || between.unit == u'\n';
                                          });
        if (endsLine || (last && letter.hasInk() && !areBeside(*last, letter.place)))
            return std::nullopt;
        if (!letter.hasInk())
            continue;
        last = letter.place;
        RECT all = place.value_or(letter.place);
        UnionRect(&all, &all, &letter.place);
        place = all;
    }
    return place;
}

void takeOver(std::span<LLELetter> letters, Words words, Letters replaced, Words replacedWords) {
    const std::vector<size_t> now = printedIn(letters, words), former = printedIn(replaced, replacedWords);
    std::vector<LLERange> shares(now.size(), {0, 0}); // of `former`, for each letter
    int next = 0, nextFormer = 0;
    const auto takeEqual = [&](int end) {
        for (; next < end; ++next, ++nextFormer)
            shares[size_t(next)] = {nextFormer, nextFormer + 1};
    };
    for (const auto& [first, count, otherFirst, otherCount] :
         learn::differences(spelling(replaced, former), spelling(letters, now))) {
        takeEqual(otherFirst);
        for (int i = 0; i < otherCount && count > 0; ++i) {
            const int start = first + int(int64_t(i) * count / otherCount);
            const int end = first + int(int64_t(i + 1) * count / otherCount);
            shares[size_t(otherFirst + i)] = {start, std::max(start + 1, end)};
        }
        // What has no counterpart goes to the letter beside it.
        if (otherCount == 0 && otherFirst > 0)
            shares[size_t(otherFirst - 1)].end = first + count;
        next = otherFirst + otherCount;
        nextFormer = first + count;
        if (otherCount == 0 && otherFirst == 0 && !now.empty()) {
            takeEqual(1);
            shares.front().start = first;
        }
    }
    takeEqual(int(now.size()));

    // A letter that replaces none is marked as those beside it in its paragraph or cell.
    const auto isApart = [&](size_t i) {
        return std::any_of(
            letters.begin() + ptrdiff_t(now[i - 1]), letters.begin() + ptrdiff_t(now[i]),
            [](const LLELetter& letter) { return letter.unit == u'\n' || letter.unit == u'\t'; });
    };
    DWORD marks = 0;
    for (size_t i = 0; i < now.size(); ++i) {
        LLELetter& letter = letters[now[i]];
        const auto share = std::span(former).subspan(size_t(shares[i].start), size_t(shares[i].length()));
        const auto isLetter = [&](size_t taken) { return isWordLetter(replaced[taken].unit); };
        if ((i > 0 && isApart(i)) || std::ranges::any_of(share, isLetter) ||
            (!share.empty() && !isWordLetter(letter.unit)))
            marks = 0;
        for (const size_t taken : share)
            marks |= replaced[taken].flags & LETTER_MARKS;
        if (letter.hasInk())
            continue;
        letter.flags |= marks;
        if (const auto place = placeOf(replaced, share)) {
            letter.place = *place;
            letter.flags |= LETTER_TYPED;
        }
    }
    for (size_t i = now.size(); i-- > 1;)
        if (LLELetter& letter = letters[now[i - 1]];
            shares[i - 1].length() == 0 && !letter.hasInk() && !isApart(i))
            letter.flags |= letters[now[i]].flags & LETTER_MARKS;
}

// Whether one may be the other with a letter or two corrected.
bool areAlike(const std::u16string& one, const std::u16string& other) {
    const size_t length = std::max(one.size(), other.size()), most = (length + 1) / 3;
    if (length - std::min(one.size(), other.size()) > most)
        return false;
    size_t changed = 0;
    for (const auto& [first, count, otherFirst, otherCount] : learn::differences(one, other))
        changed += size_t(std::max(count, otherCount));
    return changed <= most;
}

// A name that is marked for redaction stays so wherever the new text has it, also a second time. What is
// found is left out of `words` and `former` then, so that no other word takes a part in it. A name that was
// replaced alone also stands for what is typed beside it.
void followNames(std::span<LLELetter> letters, std::vector<LLERange>& words, Letters replaced,
                 std::vector<LLERange>& former, const std::vector<learn::Difference>& differences) {
    const auto isMarked = [&](size_t letter) { return replaced[letter].flags & LETTER_REDACTIONMARK; };
    for (int i = 0; i < int(former.size()); ++i) {
        LLERange& name = former[size_t(i)];
        const std::vector<size_t> printed = printedIn(replaced, {&name, 1});
        if (std::ranges::none_of(printed, isMarked))
            continue;
        const std::u16string text = spelling(replaced, printed);
        bool isGone = false, isFound = false;
        for (const auto& [first, count, otherFirst, otherCount] : differences) {
            const bool isHere = first <= i && i < first + count;
            isGone |= isHere;
            if (isHere && count == 1)
                continue;
            for (LLERange& word : std::span(words).subspan(size_t(otherFirst), size_t(otherCount)))
                if (areAlike(text, spelling(letters, printedIn(letters, {&word, 1})))) {
                    takeOver(letters, {&word, 1}, replaced, {&name, 1});
                    word.end = word.start;
                    isFound = true;
                }
        }
        if (isGone && isFound)
            name.end = name.start;
    }
}

} // namespace

void takeOverPlaces(std::span<LLELetter> letters, Letters replaced) {
    if (std::ranges::all_of(letters, &LLELetter::hasInk) ||
        std::ranges::none_of(
            replaced, [](const LLELetter& letter) { return letter.hasInk() || letter.flags & LETTER_MARKS; }))
        return;
    std::vector<LLERange> words = wordsOf(letters, WordKind::Recognised),
                          former = wordsOf(replaced, WordKind::Recognised);
    const auto part = [](const std::vector<LLERange>& all, int first, int count) {
        return Words(all).subspan(size_t(first), size_t(count));
    };
    WordUnits units;
    const std::vector<learn::Difference> differences =
        learn::differences(units.of(replaced, former), units.of(letters, words));
    followNames(letters, words, replaced, former, differences);
    int next = 0, nextFormer = 0;
    const auto takeEqual = [&](int end) {
        for (; next < end; ++next, ++nextFormer)
            takeOver(letters, part(words, next, 1), replaced, part(former, nextFormer, 1));
    };
    for (const auto& [first, count, otherFirst, otherCount] : differences) {
        takeEqual(otherFirst);
        takeOver(letters, part(words, otherFirst, otherCount), replaced, part(former, first, count));
        if (first == 0 && count == 0 && !former.empty()) // typed before a name, such as its first part
            for (const size_t i : printedIn(letters, part(words, 0, otherCount)))
                letters[i].flags |= replaced[size_t(former[0].start)].flags & LETTER_MARKS;
        next = otherFirst + otherCount;
        nextFormer = first + count;
    }
    takeEqual(int(words.size()));
}

void markWithWord(std::span<LLELetter> letters, const LLELetter& before, const LLELetter& after) {
    const auto spread = [](const LLELetter& neighbour, auto letter, auto end) {
        if (neighbour.flags & LETTER_REDACTIONMARK && isWordLetter(neighbour.unit))
            for (; letter != end && isWordLetter(letter->unit); ++letter)
                letter->flags |= LETTER_REDACTIONMARK;
    };
    spread(before, letters.begin(), letters.end());
    spread(after, letters.rbegin(), letters.rend());
}

} // namespace engine
