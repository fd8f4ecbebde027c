/*
 * Rates recognised letters by two questions: what the word list makes of the word, and whether the
 * letter itself was in doubt. The first gives a pair of ratings for the word, the second picks one
 * of them for the letter. The training hook works the ratings out just before it has the letters
 * read again. Letters outside words remain Certain.
 */
#include "toolkit/engine/proofing/LetterTrust.h"

#include "platform/core/Unicode.h"
#include "toolkit/engine/LLEPages.h"
#include "toolkit/engine/proofing/PageWord.h"
#include "toolkit/engine/proofing/WordList.h"
#include "toolkit/learn/Reading.h"

#include <algorithm>

namespace engine {

namespace {

using learn::Trust;

struct WordTrust {
    Trust certainLetters, doubtfulLetters;
};

// "|" for "I": a sign that no sentence has beside its letters.
bool hasOddSign(std::u16string_view word) {
    // These signs are no reason for suspicion. A text without a single letter is not odd either,
    // whatever signs it has.
    constexpr std::u16string_view usual = u".,;:!?'\"()[]/&…„“”‚‘’«»‹›¿¡-–—";
    return std::ranges::any_of(word, platform::isLetter) && std::ranges::any_of(word, [&](char16_t unit) {
               return !isWordLetter(unit) && usual.find(unit) == usual.npos;
           });
}

WordTrust trustIn(const PageWord& word, const WordList& words) {
    const std::u16string text = word.spelling(), core = WordParts(text).core;
    // Every dictionary lists the letters of the alphabet, which says nothing about one that stands alone.
    const bool isMisspelled = hasOddSign(text) || text.find(LLE_REJECTED) != text.npos,
               canJudge = isMisspelled || (core.size() > 1 && words.canJudge(text, word.language())),
               isKnown = canJudge && !isMisspelled && !word.isUnknown(words, word.language());
    // isUnknown is also false for a word that can't be looked up because of a rejected letter.
    // That is why isMisspelled is tested apart; otherwise such a word would count as known.
    if (isKnown || word.has(LETTER_IGNORED | LETTER_REDACTED))
        return {Trust::Certain, Trust::Certain};
    const bool isMereSign = core.empty(); // "|" for "I"
    // A word that was judged wrong casts doubt on its certain letters too. One that can't be
    // judged, such as a single letter, leaves them Certain.
    return {canJudge || isMereSign ? Trust::Unsure : Trust::Certain, Trust::Doubtful};
}

} // namespace

std::vector<Trust> trustIn(Letters letters, const WordList& words) {
    std::vector<Trust> trust(letters.size(), Trust::Certain);
    for (const LLERange range : wordsOf(letters, WordKind::Recognised)) {
        const auto [certain, doubtful] = trustIn({range, lettersOf(letters, range)}, words);
        for (size_t i = size_t(range.start); i < size_t(range.end); ++i) {
            if (letters[i].flags & LETTER_TYPED) // the person knows better than any shape
                continue;
            // A doubt equal to the threshold already counts as doubtful.
            const bool isDoubtful =
                letters[i].unit == LLE_REJECTED || letters[i].doubt() >= suspectThreshold();
            trust[i] = isDoubtful ? doubtful : certain;
        }
    }
    return trust;
}

} // namespace engine

std::function<void(store::Picture&, std::vector<LLELetter>&)> LLETrainingHook(int sid,
                                                                              std::vector<int> languages) {
    const auto reread = LearnReadingHook(sid);
    if (!reread)
        return {};
    // Built once and shared by the copies of the returned function.
    const auto words = std::make_shared<engine::WordList>(engine::wordListOf(sid, std::move(languages)));
    return [=](store::Picture& blackWhite, std::vector<LLELetter>& letters) {
        reread(blackWhite, letters, engine::trustIn(letters, *words));
    };
}
