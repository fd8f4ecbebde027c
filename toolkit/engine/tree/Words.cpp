/*
 * Divides a paragraph's letters into words and sentences and finds what makes a word suspect.
 * classOf gives a letter its class by its neighbours and the WordKind; a word is a run of one
 * class other than Space, which wordAt grows from an offset and wordsOf collects from the start.
 * sentenceStarts builds on those words. The doubt from which letters are suspect is one atomic
 * value, shared by all callers.
 */
#include "toolkit/engine/tree/Words.h"

#include "platform/core/Unicode.h"

#include <algorithm>
#include <atomic>

namespace engine {

namespace {

std::atomic<int> threshold = 64;

enum class Class { Space, Word, Punctuation };

Class classOf(Letters letters, int index, WordKind kind) {
    const auto holdsWordLetter = [&](int i) {
        return size_t(i) < letters.size() && isWordLetter(letters[size_t(i)].unit);
    };
    // A negative index turns into a huge one here, so both ends count as space and the loops in
    // wordAt stop there.
    if (size_t(index) >= letters.size())
        return Class::Space;
    const LLELetter& letter = letters[size_t(index)];
    if (isSpace(letter.unit)) {
        // Keeps a word together that a hyphen divides at a line's end: the blank between "exam-"
        // and "ple" belongs to it.
        const bool followsLineEndHyphen = index > 0 && letters[size_t(index - 1)].flags & LETTER_HYPHEN &&
                                          letter.flags & LETTER_LINEEND && holdsWordLetter(index + 1);
        return followsLineEndHyphen ? Class::Word : Class::Space;
    }
    if (kind == WordKind::Recognised || isWordLetter(letter.unit) || isSoftHyphen(letter))
        return Class::Word;
    const auto holdsDigit = [&](int i) {
        return size_t(i) < letters.size() && platform::isDigit(letters[size_t(i)].unit);
    };
    const bool isApostrophe = letter.unit == u'\'' || letter.unit == u'’';
    // "3.14" is one word for Edited but three for User; the point in "3." has no digit behind it
    // and is punctuation for both.
    const bool isInNumber = kind == WordKind::Edited && (letter.unit == u'.' || letter.unit == u',') &&
                            holdsDigit(index - 1) && holdsDigit(index + 1);
    return isInNumber || (isApostrophe && holdsWordLetter(index - 1) && holdsWordLetter(index + 1))
               ? Class::Word
               : Class::Punctuation;
}

} // namespace

bool isSpace(char16_t unit) { return platform::isWhiteSpace(unit); }

bool isSoftHyphen(const LLELetter& letter) {
    return letter.flags & LETTER_HYPHEN || letter.unit == LLE_SOFT_HYPHEN;
}

bool isBlackened(const LLELetter& letter) {
    return letter.flags & LETTER_REDACTED || letter.unit == LLE_REDACTED;
}

bool isWordLetter(char16_t unit) {
    // Takes in both halves of a surrogate pair, so that no word ends between them.
    const bool isSurrogate = (unit & 0xF800) == 0xD800;
    return platform::isLetter(unit) || platform::isDigit(unit) || platform::isCombiningMark(unit) ||
           isSurrogate || unit == LLE_SOFT_HYPHEN || unit == LLE_REJECTED;
}

char16_t plainSign(char16_t unit) {
    constexpr std::pair<char16_t, std::u16string_view> signs[] = {
        {u'\'', u"‘’‚‛‹›ʹʻʼʽ′‵`´＇"}, {u'"', u"“”„‟«»″‶＂"}, {u'-', u"‐‑‒–—―⁃−﹘﹣－"}};
    // The backtick is the one ASCII sign among those to replace; a tab returns here as it is.
    if (unit < 0x80 && unit != u'`')
        return unit;
    for (const auto& [plain, typographic] : signs)
        if (typographic.find(unit) != typographic.npos)
            return plain;
    return isSpace(unit) ? u' ' : unit;
}

LLERange wordAt(Letters letters, int offset, WordKind kind) {
    // In "ab cd" offset 2 is the blank, so the word before it, {0, 2}, is taken.
    if (classOf(letters, offset, kind) == Class::Space)
        --offset;
    const Class own = classOf(letters, offset, kind);
    if (own == Class::Space)
        return {};
    LLERange word{offset, offset + 1};
    while (classOf(letters, word.start - 1, kind) == own)
        --word.start;
    while (classOf(letters, word.end, kind) == own)
        ++word.end;
    return word;
}

std::vector<LLERange> wordsOf(Letters letters, WordKind kind) {
    std::vector<LLERange> words;
    Class former = Class::Space;
    for (int i = 0; i < int(letters.size()); ++i) {
        const Class own = classOf(letters, i, kind);
        // A change of class starts a word even without a blank: for User, "ab,c" gives {0, 2}, {2,
        // 3} and {3, 4}.
        if (own != Class::Space && own != former)
            words.push_back({i, i});
        if (own != Class::Space)
            ++words.back().end;
        former = own;
    }
    return words;
}

std::vector<int> sentenceStarts(Letters letters) {
    std::vector<int> starts{0};
    bool ended = false;
    for (const LLERange word : wordsOf(letters, WordKind::Recognised)) {
        // A start waits for the next word: "Hi. Go" gives 0 and 4, and a point at the very end
        // adds none.
        if (ended)
            starts.push_back(word.start);
        const char16_t last = letters[size_t(word.end - 1)].unit;
        ended = last == u'.' || last == u'!' || last == u'?';
    }
    return starts;
}

int suspectThreshold() { return threshold; }
void setSuspectThreshold(int value) { threshold = std::clamp(value, 0, LLE_DOUBT_MOST); }

DWORD suspectKinds(Letters word) {
    // Read once, so that a change meanwhile can't measure the letters of one word differently.
    const int suspectFrom = threshold;
    DWORD kinds = 0;
    for (const LLELetter& letter : word) {
        // Discards the bits that earlier letters have set, too.
        if (letter.flags & LETTER_IGNORED)
            return 0;
        if (letter.flags & LETTER_REDACTED)
            continue;
        kinds |= (letter.flags & LETTER_SUSPECTWORD ? LLE_SUSPECT_WORD : 0) |
                 (letter.doubt() >= suspectFrom ? LLE_SUSPECT_CHAR : 0) |
                 (letter.unit == LLE_REJECTED ? LLE_SUSPECT_REJECTED : 0) |
                 (letter.flags & LETTER_UNKNOWNWORD ? LLE_SUSPECT_NONDICTIONARY : 0);
    }
    return kinds;
}

} // namespace engine
