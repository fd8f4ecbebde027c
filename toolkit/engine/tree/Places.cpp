#include "toolkit/engine/tree/Places.h"

#include "platform/core/Unicode.h"
#include "toolkit/engine/tree/Words.h"
#include "toolkit/learn/Alignment.h"

#include <algorithm>
#include <bit>
#include <map>
#include <numeric>
#include <optional>
#include <set>
#include <string>

namespace engine {

namespace {

using Words = std::span<const LLERange>;

// The indexes of the letters that a word prints.
std::vector<size_t> printedIn(Letters letters, LLERange word) {
    std::vector<size_t> printed;
    for (int i = word.start; i < word.end; ++i)
        if (const LLELetter& letter = letters[size_t(i)]; !isSpace(letter.unit) && !isSoftHyphen(letter))
            printed.push_back(size_t(i));
    return printed;
}

DWORD marksOf(Letters letters, LLERange word) {
    DWORD marks = 0;
    for (const size_t letter : printedIn(letters, word))
        marks |= letters[letter].flags & LETTER_MARKS;
    return marks;
}

std::u16string spelling(Letters letters, const std::vector<size_t>& printed) {
    std::u16string text;
    for (const size_t i : printed)
        text += letters[i].unit;
    return text;
}

// Whether one may be the other with a letter or two corrected.
bool areAlike(const std::u16string& one, const std::u16string& other) {
    const size_t length = std::max(one.size(), other.size()), most = (length + 1) / 3;
    if (length - std::min(one.size(), other.size()) > most)
        return false;
    const auto lettersOf = [](const std::u16string& word) { // each change adds or takes two at most
        return std::accumulate(word.begin(), word.end(), 0u,
                               [](unsigned all, char16_t unit) { return all | 1u << (unit & 31); });
    };
    if (size_t(std::popcount(lettersOf(one) ^ lettersOf(other))) > 2 * most)
        return false;
    size_t changed = 0;
    for (const auto& [first, count, otherFirst, otherCount] : learn::differences(one, other))
        changed += size_t(std::max(count, otherCount));
    return changed <= most;
}

// A unit from 1 on for each word, the same for equal ones. Should they run out, the last words count as
// equal.
class WordUnits {
public:
    std::u16string of(Letters letters, Words words) {
        std::u16string text;
        for (const LLERange& word : words)
            text += units.try_emplace(spelling(letters, printedIn(letters, word)), next()).first->second;
        return text;
    }
    // A word that was only corrected counts as the same, most of all if that is one of these names. So do the
    // parts of a name whose blanks had not been read.
    std::u16string ofCorrected(Letters letters, Words words, std::u16string_view names) {
        const Units former = units;
        Units formerNames;
        const std::set<char16_t> unitsOfNames(names.begin(), names.end());
        for (const auto& each : former)
            if (unitsOfNames.contains(each.second))
                formerNames.insert(each);
        std::vector<std::u16string> spelt;
        for (const LLERange& word : words)
            spelt.push_back(spelling(letters, printedIn(letters, word)));
        std::u16string text;
        while (text.size() < spelt.size()) {
            const std::span<const std::u16string> rest = std::span(spelt).subspan(text.size());
            if (const auto known = former.find(rest[0]); known != former.end())
                text += known->second;
            else if (const auto [name, parts] = nameIn(rest, formerNames); name)
                text.append(parts, name);
            else if (const char16_t corrected = alikeAmong(former, rest[0]))
                text += corrected;
            else
                text += units.try_emplace(rest[0], next()).first->second;
        }
        return text;
    }

private:
    using Units = std::map<std::u16string, char16_t>;

    static char16_t alikeAmong(const Units& known, const std::u16string& word) {
        const auto found =
            std::ranges::find_if(known, [&](const auto& each) { return areAlike(each.first, word); });
        return found != known.end() ? found->second : 0;
    }
    // With which the words begin, and how many of them it takes.
    static std::pair<char16_t, size_t> nameIn(std::span<const std::u16string> words, const Units& names) {
        std::u16string joined;
        for (size_t parts = 1; parts <= words.size(); ++parts) {
            const std::u16string& next = words[parts - 1];
            const bool mayGoOn = std::ranges::any_of(
                names, [&](const auto& name) { return name.first.size() > joined.size(); });
            if (!mayGoOn || (parts > 1 && alikeAmong(names, next)))
                break;
            joined += next;
            if (const char16_t name = alikeAmong(names, joined))
                return {name, parts};
        }
        return {};
    }
    char16_t next() const { return char16_t(std::min<size_t>(units.size() + 1, 0xFFFF)); }
    Units units;
};

// Which of the former words or letters each of the new ones stands for: its equal, or a part of what was
// in its place.
std::vector<LLERange> sharesOf(const std::vector<learn::Difference>& differences, size_t all) {
    std::vector<LLERange> shares;
    int next = 0;
    const auto takeEqual = [&](size_t end) {
        for (; shares.size() < end; ++next)
            shares.push_back({next, next + 1});
    };
    for (const auto& [first, count, otherFirst, otherCount] : differences) {
        takeEqual(size_t(otherFirst));
        for (int i = 0; i < otherCount; ++i) {
            const int start = first + int(int64_t(i) * count / otherCount),
                      end = first + int(int64_t(i + 1) * count / otherCount);
            shares.push_back({start, std::max(end, start + (count > 0))});
        }
        next = first + count;
    }
    takeEqual(all);
    return shares;
}

// The former words whose marks each new one takes that is none of them itself: the next one in its place, and
// for the last one all that are left there. What is typed on after as many words is new text.
std::vector<LLERange> turnsOf(const std::vector<learn::Difference>& differences, size_t all) {
    std::vector<LLERange> turns(all, {0, 0});
    for (const auto& [first, count, otherFirst, otherCount] : differences)
        for (int i = 0; i < std::min(count, otherCount); ++i)
            turns[size_t(otherFirst + i)] = {first + i, first + (i + 1 < otherCount ? i + 1 : count)};
    return turns;
}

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

void takeOver(std::span<LLELetter> letters, LLERange word, Letters replaced, Words replacedWords,
              DWORD marks) {
    const std::vector<size_t> now = printedIn(letters, word);
    std::vector<size_t> former;
    for (const LLERange each : replacedWords)
        std::ranges::copy(printedIn(replaced, each), std::back_inserter(former));
    std::vector<LLERange> shares =
        sharesOf(learn::differences(spelling(replaced, former), spelling(letters, now)), now.size());
    const auto isAdded = [&](size_t i) { return shares[i].length() == 0; };
    for (size_t i = 0; i < now.size(); ++i) {
        LLELetter& letter = letters[now[i]];
        if (letter.hasInk())
            continue;
        LLERange share = shares[i];
        if (!isAdded(i)) // what was left out goes to the letter beside it
            share = {i == 0 ? 0 : share.start,
                     std::max(share.end, i + 1 < now.size() ? shares[i + 1].start : int(former.size()))};
        const auto taken = std::span(former).subspan(size_t(share.start), size_t(share.length()));
        for (const size_t each : taken)
            letter.flags |= replaced[each].flags & marks;
        if (const auto place = placeOf(replaced, taken)) {
            letter.place = *place;
            letter.flags |= LETTER_TYPED;
        }
    }
    // A letter that was added is marked as those beside it.
    const auto join = [&](size_t i, size_t beside) {
        LLELetter &letter = letters[now[i]], &neighbour = letters[now[beside]];
        if (isAdded(i) && !letter.hasInk() && isWordLetter(letter.unit) && isWordLetter(neighbour.unit))
            letter.flags |= neighbour.flags & marks;
    };
    for (size_t i = 1; i < now.size(); ++i)
        join(i, i - 1);
    for (size_t i = now.size(); i-- > 1;)
        join(i - 1, i);
}

// Whether a word may belong to the name or number that the one before it begins: "Dr. Anna Smith" may come in
// the place of one word that was misread.
bool goesOnWithName(Letters letters, LLERange before, LLERange word) {
    constexpr int longestTitle = 5; // with its full stop; behind a longer word, that one ends a sentence
    const std::vector<size_t> printed = printedIn(letters, word);
    const auto first = std::ranges::find_if(printed, [&](size_t i) { return isWordLetter(letters[i].unit); });
    const bool isEnd = before.length() > longestTitle && letters[size_t(before.end) - 1].unit == u'.';
    return marksOf(letters, before) & LETTER_REDACTIONMARK && !isEnd && word.start == before.end + 1 &&
           letters[size_t(before.end)].unit == u' ' && first != printed.end() &&
           (platform::isCapital(letters[*first].unit) || platform::isDigit(letters[*first].unit));
}

// For a word that is none of the former ones. `marks` are those that it has in any case.
void takeTurn(std::span<LLELetter> letters, LLERange word, Letters replaced, Words inTurn, Words share,
              DWORD marks) {
    std::vector<LLERange> secret;
    for (const LLERange each : inTurn) {
        marks |= marksOf(replaced, each);
        if (marksOf(replaced, each) & LETTER_REDACTIONMARK)
            secret.push_back(each);
    }
    for (const size_t i : printedIn(letters, word))
        letters[i].flags |= letters[i].hasInk() ? 0 : marks;
    takeOver(letters, word, replaced, secret.empty() ? share : secret, 0);
}

} // namespace

void takeOverPlaces(std::span<LLELetter> letters, Letters replaced) {
    if (std::ranges::all_of(letters, &LLELetter::hasInk) ||
        std::ranges::none_of(
            replaced, [](const LLELetter& letter) { return letter.hasInk() || letter.flags & LETTER_MARKS; }))
        return;
    const std::vector<LLERange> words = wordsOf(letters, WordKind::Recognised);
    std::vector<LLERange> former = wordsOf(replaced, WordKind::Recognised);
    WordUnits units;
    const std::u16string formerUnits = units.of(replaced, former);
    std::u16string names = formerUnits; // 0 for what isn't marked for redaction
    for (size_t i = 0; i < former.size(); ++i)
        if (!(marksOf(replaced, former[i]) & LETTER_REDACTIONMARK))
            names[i] = 0;
    const std::u16string wordUnits = units.ofCorrected(letters, words, names);
    const std::vector<learn::Difference> differences = learn::differences(formerUnits, wordUnits);
    const std::vector<LLERange> shares = sharesOf(differences, words.size()),
                                turns = turnsOf(differences, words.size());
    // The word that it was, if it is one of those. A marked name stays so wherever the new text has it, also
    // a second time.
    const auto formerOf = [&](size_t word) -> std::optional<size_t> {
        const char16_t unit = wordUnits[word];
        if (const LLERange share = shares[word];
            share.length() > 0 && formerUnits[size_t(share.start)] == unit)
            return size_t(share.start);
        const size_t name = names.find(unit);
        return name != names.npos ? std::optional(name) : std::nullopt;
    };
    std::vector<size_t> found, others;
    for (size_t word = 0; word < words.size(); ++word)
        if (const auto name = formerOf(word)) {
            takeOver(letters, words[word], replaced, {&former[*name], 1}, LETTER_MARKS);
            found.push_back(*name);
        } else {
            others.push_back(word);
        }
    for (const size_t name : found)
        former[name].end = former[name].start; // no other word takes a part in it
    const auto wordsIn = [&](LLERange range) {
        return Words(former).subspan(size_t(range.start), size_t(range.length()));
    };
    for (const size_t word : others) {
        // A further word of a name is as secret, but nothing was printed for it.
        if (word > 0 && turns[word].length() == 0 && goesOnWithName(letters, words[word - 1], words[word]))
            takeTurn(letters, words[word], replaced, {}, {}, LETTER_REDACTIONMARK);
        else
            takeTurn(letters, words[word], replaced, wordsIn(turns[word]), wordsIn(shares[word]), 0);
        if (word == 0 && shares[0].end == 0 && !former.empty()) // typed before a name, such as its first part
            for (const size_t i : printedIn(letters, words[0]))
                letters[i].flags |= replaced[size_t(former[0].start)].flags & LETTER_MARKS;
    }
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
