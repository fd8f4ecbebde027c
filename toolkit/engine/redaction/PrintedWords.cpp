/*
 * Rates the doubt about each recognised word and returns an entry for each line that a part of it
 * stands on. Two measures are kept apart: `doubt` counts only where most letters are flagged as
 * suspect, while `isGuess` rests on the average alone. `isDoubtful` asks for more: that no
 * dictionary lists the word and, below muchDoubt, that its print isn't clear.
 */
#include "toolkit/engine/redaction/PrintedWords.h"

#include "platform/core/Text.h"
#include "platform/core/Unicode.h"
#include "toolkit/engine/layout/Rectangles.h"
#include "toolkit/engine/proofing/PageWord.h"
#include "toolkit/engine/proofing/WordList.h"

#include <algorithm>

using namespace store;

namespace engine {
namespace {

// Only where most letters are doubtful.
int doubtOf(Letters word) {
    const auto doubtful = std::ranges::count_if(
        word, [](const LLELetter& letter) { return (letter.flags & LETTER_SUSPECTWORD) != 0; });
    // Of 4 letters 3 must be flagged; with 2 the doubt is 0.
    return 2 * doubtful > std::ssize(word) ? averageDoubt(word) : 0;
}

bool mayBeAddress(const std::u16string& word) { // or a part of one
    return isAddress(word) || word.find(u'.') != word.npos;
}

// Below muchDoubt, a word with a full stop in it passes as part of an address. Rejected letters
// count towards the least number, so that a badly read word isn't taken for a short one.
bool isWordOfNoDictionary(Letters word, int doubt) {
    constexpr ptrdiff_t leastLetters = 4;
    const std::u16string core = WordParts(spellingOf(word)).core;
    const WordList dictionaries({});
    const int language = LLEFormatOf(word.front().format).character.language;
    return (doubt >= muchDoubt || !mayBeAddress(core)) &&
           std::ranges::count_if(
               core, [](char16_t unit) { return platform::isLetter(unit) || unit == LLE_REJECTED; }) >=
               leastLetters &&
           !dictionaries.isListed(core, language) &&
           !dictionaries.isListed(platform::upper(core), language); // small capitals are read as a mixture
}

// Whether the letters stand apart. What a pen has struck out or written hangs together.
bool isClearPrint(const RECT& word, const std::vector<RECT>& pieces) {
    // Without pieces nothing shows that the print is clear. For a word 30 high, a single piece
    // that shares more than 40 of its width and more than 15 of its height speaks against it.
    return !pieces.empty() && std::ranges::none_of(pieces, [&](const RECT& piece) {
        const RECT both = platform::common(piece, word);
        return 3 * widthOf(both) > 4 * heightOf(word) && 2 * heightOf(both) > heightOf(word);
    });
}

} // namespace

// One letter with any of these flags settles the whole word. The word must not be empty, as its
// length is the divisor.
int averageDoubt(Letters word) {
    ptrdiff_t doubt = 0;
    for (const LLELetter& letter : word) {
        if (letter.flags & (LETTER_IGNORED | LETTER_TYPED | LETTER_TRAINED | LETTER_REDACTED))
            return 0;
        doubt += letter.doubt();
    }
    return int(doubt / std::ssize(word));
}

std::vector<PrintedWord> printedWords(const PageText& text, const std::vector<RECT>& pieces) {
    const PageTree tree(text);
    std::vector<PrintedWord> words;
    for (const ParagraphPlace& place : tree.paragraphs())
        for (const LLERange range : wordsOf(place.paragraph->letters, WordKind::Recognised)) {
            const Letters letters = lettersOf(place.paragraph->letters, range);
            const int doubt = doubtOf(letters);
            const bool isGuess = averageDoubt(letters) >= someDoubt;
            const bool isUnsure = doubt >= someDoubt && isWordOfNoDictionary(letters, doubt);
            RECT part{};
            // The parts of a divided word share its doubt, but each is checked for clear print in
            // its own place.
            const auto add = [&] {
                if (!IsRectEmpty(&part))
                    words.push_back({part, doubt,
                                     isUnsure && (doubt >= muchDoubt || !isClearPrint(part, pieces)),
                                     isGuess});
            };
            for (const LLELetter& letter : letters) {
                if (!letter.hasInk())
                    continue;
                if (!IsRectEmpty(&part) && !isOnLineOf(letter.place, part)) { // the word is divided
                    add();
                    part = {};
                }
                UnionRect(&part, &part, &letter.place);
            }
            add();
        }
    return words;
}

} // namespace engine
