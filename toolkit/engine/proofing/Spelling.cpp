/*
 * Converts between a word's letters on the page and its plain spelling, which leaves out soft
 * hyphens and white space. A correction compares the old spelling with the new text, maps the
 * differences back to the letters, and keeps all letters outside them. Because the spelling can be
 * shorter than the word, a position in one must not be used in the other without that mapping.
 */
#include "toolkit/engine/proofing/Spelling.h"

#include "toolkit/kernel/Characters.h"
#include "toolkit/learn/Alignment.h"

#include <algorithm>

namespace engine {

namespace {

// Words hold no white space but what follows a hyphen at the end of a line.
bool isSpelled(const LLELetter& letter) { return !isSoftHyphen(letter) && !isSpace(letter.unit); }

// Control characters other than the tab become blanks. Of the model's flags only those in
// LETTER_MARKS pass on, so a line end is not copied here.
LLELetter typedLike(const LLELetter& model, char16_t unit, DWORD flags) {
    return {.unit = unit < u' ' && unit != u'\t' ? u' ' : unit,
            .flags = (model.flags & LETTER_MARKS) | flags,
            .format = model.format,
            .link = model.link};
}

} // namespace

std::u16string spellingOf(Letters word) {
    std::u16string text;
    for (const LLELetter& letter : word)
        if (isSpelled(letter))
            text += letter.unit;
    return text;
}

std::vector<LLELetter> spelledLetters(Letters word) {
    std::vector<LLELetter> letters;
    std::ranges::copy_if(word, std::back_inserter(letters), isSpelled);
    return letters;
}

WordParts::WordParts(std::u16string_view text) {
    const auto isCore = [](char16_t unit) { return !ChrUIsPunct(unit) && !ChrUIsMisc(unit); };
    const auto first = std::find_if(text.begin(), text.end(), isCore);
    // In "(word)," the core runs from 1 to 5. If all is punctuation, the backward search ends at
    // the beginning while `first` is at the end; `max` then makes the core empty instead of
    // reversing its range.
    const auto end = std::max(first, std::find_if(text.rbegin(), text.rend(), isCore).base());
    before.assign(text.begin(), first);
    core.assign(first, end);
    after.assign(end, text.end());
}

// Copies the unchanged stretches and puts new letters in the place of each difference. `word` must
// not be empty, since its last letter is read.
std::vector<LLELetter> respelled(Letters word, std::u16string_view text, DWORD newFlags) {
    std::vector<size_t> indexOf; // in `word`, of each letter of its spelling
    for (size_t i = 0; i < word.size(); ++i)
        if (isSpelled(word[i]))
            indexOf.push_back(i);
    // Lets a difference at the very end of the spelling map to the end of the word.
    indexOf.push_back(word.size());

    std::vector<LLELetter> result;
    size_t next = 0;
    for (const learn::Difference& difference : learn::differences(spellingOf(word), text)) {
        const size_t first = indexOf[size_t(difference.first)];
        result.insert(result.end(), word.begin() + ptrdiff_t(next), word.begin() + ptrdiff_t(first));
        // Text appended behind the word has no letter in its place, so it takes after the last
        // one.
        const LLELetter& model = word[std::min(first, word.size() - 1)];
        for (const char16_t unit : text.substr(size_t(difference.otherFirst), size_t(difference.otherCount)))
            result.push_back(typedLike(model, unit, newFlags));
        next = indexOf[size_t(difference.first + difference.count)];
        // A replaced stretch may include a soft hyphen, which stays if letters stand on both sides
        // of it. Anything else goes, but hands its line end to the letter before.
        for (const LLELetter& gone : word.subspan(first, next - first))
            if (!isSpelled(gone) && !result.empty() && next < word.size())
                result.push_back(gone);
            else if (!result.empty())
                result.back().flags |= gone.flags & LETTER_LINEEND;
    }
    result.insert(result.end(), word.begin() + ptrdiff_t(next), word.end());

    // Letters that were appended go before the line's end.
    if (word.back().flags & LETTER_LINEEND && !result.empty()) {
        // When "cat" becomes "cats", the kept "t" loses the line end here and the "s" receives it
        // below.
        for (LLELetter& letter : result)
            if (letter == word.back())
                letter.flags &= ~LETTER_LINEEND;
        result.back().flags |= LETTER_LINEEND;
    }
    // Done last, because kept letters still carry their old doubts.
    dropDoubts(result);
    return result;
}

void dropDoubts(std::span<LLELetter> word) {
    for (LLELetter& letter : word) {
        letter.confidence = 0;
        letter.flags &= ~(LETTER_SUSPECTWORD | LETTER_UNKNOWNWORD);
    }
}

} // namespace engine
