// Ink that may be print and of which reading has surely made nothing.
#include "platform/core/Unicode.h"
#include "toolkit/engine/LLERedaction.h"
#include "toolkit/engine/layout/Rectangles.h"
#include "toolkit/engine/proofing/PageWord.h"
#include "toolkit/engine/proofing/WordList.h"
#include "toolkit/engine/redaction/PrintedWords.h"

#include <algorithm>

using namespace store;

namespace engine {
namespace {

int longerSideOf(const RECT& place) { return std::max(widthOf(place), heightOf(place)); }

// Its parts where it is divided, whichever way its lines run.
void addPlacesOf(Letters word, std::vector<RECT>& places) {
    RECT part{};
    for (const LLELetter& letter : word) {
        if (!letter.hasInk())
            continue;
        if (!IsRectEmpty(&part) &&
            !platform::overlap(grown(part, std::min(widthOf(part), heightOf(part))), letter.place)) {
            places.push_back(part);
            part = {};
        }
        UnionRect(&part, &part, &letter.place);
    }
    if (!IsRectEmpty(&part))
        places.push_back(part);
}

// Of print that lies sideways, reading makes single letters, some of them sure. Elsewhere such words stand
// beside others. Print that lies upside down may surely say "suado", which no dictionary knows.
std::vector<RECT> sureWordsOn(const PageText& text) {
    constexpr ptrdiff_t shortestAlone = 3;
    std::vector<RECT> words, shortWords;
    const WordList dictionaries({});
    for (const PageWord& word : wordsOf(PageTree(text))) {
        if (averageDoubt(word.letters) >= someDoubt || word.isUnknown(dictionaries, word.language()))
            continue;
        const auto letters = std::ranges::count_if(word.letters, [](const LLELetter& letter) {
            return platform::isLetter(letter.unit) || platform::isDigit(letter.unit);
        });
        addPlacesOf(word.letters, letters < shortestAlone ? shortWords : words);
    }
    const std::vector<RECT> longWords = words;
    std::ranges::copy_if(shortWords, std::back_inserter(words), [&](const RECT& word) {
        const RECT around = grown(word, 3 * longerSideOf(word) / 2);
        return std::ranges::any_of(longWords,
                                   [&](const RECT& other) { return platform::overlap(around, other); });
    });
    return words;
}

} // namespace
} // namespace engine

using namespace engine;

std::vector<RECT> LLEFindUnsurePieces(const PageText& text, const UnreadLetters& letters) {
    const std::vector<RECT> words = sureWordsOn(text);
    std::vector<RECT> unsure;
    std::ranges::copy_if(letters.pieces, std::back_inserter(unsure), [&](const RECT& piece) {
        return std::ranges::none_of(words, [&](const RECT& word) {
            return 2 * platform::areaOf(platform::common(word, piece)) > platform::areaOf(piece);
        });
    });
    return unsure;
}
