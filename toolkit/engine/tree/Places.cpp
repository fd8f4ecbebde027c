#include "toolkit/engine/tree/Places.h"

#include "platform/core/Unicode.h"
#include "toolkit/engine/tree/Words.h"
#include "toolkit/learn/Alignment.h"

#include <algorithm>
#include <bit>
#include <map>
#include <numeric>
#include <optional>
#include <string>

namespace engine {

namespace {

struct Word {
    LLERange range;
    std::vector<size_t> letters; // the indexes of those that it prints
    std::u16string text;         // as printed
};

std::vector<Word> wordsIn(Letters letters) {
    std::vector<Word> words;
    for (const LLERange range : wordsOf(letters, WordKind::Recognised)) {
        Word& word = words.emplace_back(Word{range});
        for (int i = range.start; i < range.end; ++i)
            if (const LLELetter& letter = letters[size_t(i)];
                !isSpace(letter.unit) && !isSoftHyphen(letter)) {
                word.letters.push_back(size_t(i));
                word.text += letter.unit;
            }
    }
    return words;
}

DWORD marksOf(Letters letters, const Word& word) {
    DWORD marks = 0;
    for (const size_t letter : word.letters)
        marks |= letters[letter].flags & LETTER_MARKS;
    return marks;
}

bool isSecret(Letters letters, const Word& word) { return marksOf(letters, word) & LETTER_REDACTIONMARK; }

// ---- words that were there before ----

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

// The words that were replaced. Equal ones have the same number, from 1 on; should these run out, the last
// words count as equal.
class FormerWords {
public:
    FormerWords(Letters letters, const std::vector<Word>& words) {
        for (const Word& word : words) {
            const auto next = char16_t(std::min<size_t>(known.size() + 1, 0xFFFF));
            const char16_t number = known.try_emplace(word.text, next).first->second;
            numbers += number;
            numbersOfNames += isSecret(letters, word) ? number : u'\0';
            if (isSecret(letters, word))
                names.emplace(word.text, number);
        }
    }

    const std::u16string& inOrder() const { return numbers; }

    // For each of the new words the number of the former one that it equals or corrects, most of all if that
    // is a marked name; 0 for none. The parts of a name whose blanks had not been read are that name.
    std::u16string recognisedIn(std::span<const Word> words) const {
        std::u16string found;
        while (found.size() < words.size()) {
            const std::span<const Word> rest = words.subspan(found.size());
            if (const auto equal = known.find(rest[0].text); equal != known.end())
                found += equal->second;
            else if (const auto [name, parts] = nameAtStartOf(rest); name)
                found.append(parts, name);
            else
                found += alikeAmong(known, rest[0].text);
        }
        return found;
    }

    // The one with that number in its place, or else a marked name: that stays so wherever the new text has
    // it, also a second time.
    std::optional<size_t> find(char16_t number, LLERange place) const {
        if (place.length() > 0 && numbers[size_t(place.start)] == number)
            return size_t(place.start);
        const size_t name = number ? numbersOfNames.find(number) : numbers.npos;
        return name != numbers.npos ? std::optional(name) : std::nullopt;
    }

private:
    using Numbers = std::map<std::u16string, char16_t>;

    static char16_t alikeAmong(const Numbers& known, const std::u16string& word) {
        const auto found =
            std::ranges::find_if(known, [&](const auto& each) { return areAlike(each.first, word); });
        return found != known.end() ? found->second : 0;
    }
    // With how many of the words it is written.
    std::pair<char16_t, size_t> nameAtStartOf(std::span<const Word> words) const {
        std::u16string joined;
        for (size_t parts = 1; parts <= words.size(); ++parts) {
            const std::u16string& next = words[parts - 1].text;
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

    Numbers known, names;
    std::u16string numbers, numbersOfNames; // in order; 0 for what isn't marked for redaction
};

// ---- shares in what was there ----

// Of the former words or letters, for each of the new ones: its equal, or a part of what was in its place. If
// more have come than were there, all further ones share the last.
std::vector<LLERange> sharesOf(const std::vector<learn::Difference>& differences, size_t all) {
    std::vector<LLERange> shares;
    int next = 0;
    const auto takeEqual = [&](size_t end) {
        for (; shares.size() < end; ++next)
            shares.push_back({next, next + 1});
    };
    for (const auto& [first, count, otherFirst, otherCount] : differences) {
        takeEqual(size_t(otherFirst));
        for (int i = 0; i < otherCount; ++i)
            if (count > otherCount) {
                shares.push_back({first + int(int64_t(i) * count / otherCount),
                                  first + int(int64_t(i + 1) * count / otherCount)});
            } else {
                const int start = first + std::min(i, std::max(count - 1, 0));
                shares.push_back({start, start + (count > 0)});
            }
        next = first + count;
    }
    takeEqual(all);
    return shares;
}

// ---- the letters of a word ----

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

// The word takes the places of the former letters, and those of their marks that are named.
void takeOver(std::span<LLELetter> letters, const Word& word, Letters replaced, const Word& former,
              DWORD marks) {
    const std::vector<size_t>& now = word.letters;
    const std::vector<LLERange> shares = sharesOf(learn::differences(former.text, word.text), now.size());
    const auto isAdded = [&](size_t i) { return shares[i].length() == 0; };
    for (size_t i = 0; i < now.size(); ++i) {
        LLELetter& letter = letters[now[i]];
        if (letter.hasInk())
            continue;
        LLERange share = shares[i];
        if (!isAdded(i)) // what was left out goes to the letter beside it
            share = {i == 0 ? 0 : share.start,
                     std::max(share.end, i + 1 < now.size() ? shares[i + 1].start : int(former.text.size()))};
        const auto taken = std::span(former.letters).subspan(size_t(share.start), size_t(share.length()));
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

// ---- how far a name goes ----

// As in "de la Cruz" and "van 't Hoff", or "Prof. Lee".
constexpr std::u16string_view smallWords[] = {u"'t",  u"af",  u"al",  u"av",    u"ben", u"bin", u"bint",
                                              u"da",  u"das", u"de",  u"degli", u"dei", u"del", u"della",
                                              u"den", u"der", u"des", u"di",    u"do",  u"dos", u"du",
                                              u"e",   u"el",  u"het", u"ibn",   u"la",  u"las", u"le",
                                              u"lo",  u"los", u"op",  u"te",    u"ten", u"ter", u"van",
                                              u"vom", u"von", u"y",   u"zu",    u"zum", u"zur"},
                              longTitles[] = {u"Avv", u"Capt", u"Col", u"Dipl", u"Dott", u"Dra",  u"Drs",
                                              u"Gen", u"Hon",  u"Ing", u"Mag",  u"Mgr",  u"Mlle", u"Mme",
                                              u"Mrs", u"Prof", u"Rev", u"Sgt",  u"Sig",  u"Sra",  u"Srta"};

bool isSmallWord(const Word& word) { return std::ranges::count(smallWords, word.text) > 0; }

bool hasCapitalOrDigit(const Word& word) {
    return std::ranges::any_of(
        word.text, [](char16_t unit) { return platform::isCapital(unit) || platform::isDigit(unit); });
}

// The point of "Dr.", "J.R." or "12. März" doesn't.
bool endsSentence(const Word& word) {
    const std::u16string_view text = word.text, body = text.substr(0, text.size() - 1);
    const bool isShortForm =
        body.size() <= 2 || platform::isCapital(body.back()) || std::ranges::count(longTitles, body) > 0;
    return text.ends_with(u'!') || text.ends_with(u'?') || (text.ends_with(u'.') && !isShortForm);
}

// ---- all together ----

class Takeover {
public:
    Takeover(std::span<LLELetter> letters, Letters replaced)
        : letters(letters), replaced(replaced), words(wordsIn(letters)), former(wordsIn(replaced)) {}

    void perform() {
        findFormerWords();
        handOnMarks();
        markWholeNames();
        handOnPlaces();
    }

private:
    void findFormerWords() {
        const FormerWords known(replaced, former);
        const std::u16string numbers = known.recognisedIn(words);
        shares = sharesOf(learn::differences(known.inOrder(), numbers), words.size());
        std::vector<size_t> found;
        for (size_t word = 0; word < words.size(); ++word)
            if (const auto itself = known.find(numbers[word], shares[word])) {
                takeOver(letters, words[word], replaced, former[*itself], LETTER_MARKS);
                found.push_back(*itself);
            } else {
                newWords.push_back(word);
            }
        for (const size_t word : found)
            former[word] = {}; // no other word takes a part in it
    }

    // To one word each: what is typed on after as many words as there were is new text.
    void handOnMarks() {
        for (const size_t word : newWords)
            if (word == 0 || shares[word] != shares[word - 1])
                for (const Word& each : shareOf(word))
                    mark(words[word], marksOf(replaced, each));
    }

    // Its further words are marked as the first, and so are those that were added before it.
    void markWholeNames() {
        for (const size_t word : newWords)
            if (word > 0 && goesOnWithName(word))
                mark(words[word], marksOf(letters, words[word - 1]));
        for (size_t behind = words.size(); behind-- > 1;) {
            const Word& word = words[behind - 1];
            const bool isAdded = shares[behind - 1].length() == 0;
            if (isAdded && isInSentence(behind) && (hasCapitalOrDigit(word) || isSmallWord(word)))
                mark(word, marksOf(letters, words[behind]));
        }
    }
    bool goesOnWithName(size_t word) const {
        return word < words.size() && isInSentence(word) &&
               (hasCapitalOrDigit(words[word]) || (isSmallWord(words[word]) && goesOnWithName(word + 1)));
    }
    // With the word before it.
    bool isInSentence(size_t word) const {
        const LLERange before = words[word - 1].range, range = words[word].range;
        const auto between = letters.subspan(size_t(before.end), size_t(range.start - before.end));
        return !endsSentence(words[word - 1]) && std::ranges::none_of(between, [](const LLELetter& letter) {
            return letter.unit == u'\t' || letter.unit == u'\n';
        });
    }

    // What is secret only takes secret places.
    void handOnPlaces() {
        for (const size_t word : newWords) {
            Word taken;
            for (const Word& each : shareOf(word))
                if (isSecret(replaced, each) || !isSecret(letters, words[word])) {
                    std::ranges::copy(each.letters, std::back_inserter(taken.letters));
                    taken.text += each.text;
                }
            takeOver(letters, words[word], replaced, taken, 0);
        }
    }

    std::span<const Word> shareOf(size_t word) const {
        return std::span(former).subspan(size_t(shares[word].start), size_t(shares[word].length()));
    }
    void mark(const Word& word, DWORD marks) {
        for (const size_t letter : word.letters)
            letters[letter].flags |= letters[letter].hasInk() ? 0 : marks;
    }

    const std::span<LLELetter> letters;
    const Letters replaced;
    const std::vector<Word> words;
    std::vector<Word> former;
    std::vector<LLERange> shares; // of the former words, for each of the words
    std::vector<size_t> newWords; // that are none of the former ones
};

} // namespace

void takeOverPlaces(std::span<LLELetter> letters, Letters replaced) {
    const auto hasSomething = [](const LLELetter& letter) {
        return letter.hasInk() || letter.flags & LETTER_MARKS;
    };
    if (!std::ranges::all_of(letters, &LLELetter::hasInk) && std::ranges::any_of(replaced, hasSomething))
        Takeover(letters, replaced).perform();
}

DWORD marksAround(const LLELetter& before, Letters replaced, const LLELetter& after) {
    DWORD marks = before.flags & after.flags & LETTER_MARKS;
    for (const LLELetter& letter : replaced)
        marks &= letter.flags;
    return marks;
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
