/*
 * Learns from one corrected word how other words may have been misread. The text as read is
 * aligned with the text as meant, and the stretches that differ become misreadings. One lesson
 * tries these replacements on the spelling until the word list accepts a result; the other looks
 * for the same shapes in the scan. Both lessons refer to the word list, and the second to the
 * picture as well, so these must outlive them.
 */
#include "toolkit/engine/proofing/Misreadings.h"

#include "toolkit/engine/proofing/LetterTrust.h"
#include "toolkit/engine/proofing/WordList.h"
#include "toolkit/learn/Alignment.h"
#include "toolkit/learn/Reading.h"

#include <algorithm>

namespace engine {

namespace {

// These letters were read where those stand. `first` counts from the word's first letter without punctuation.
struct Misreading {
    // Needed only to find the letters in the scan; replacing in other words goes by the text,
    // wherever it stands.
    size_t first;
    std::u16string read, meant;
};

// With "bum" read for "burn", one letter at 2 stands against two at 2, which gives {2, "m", "rn"}.
std::vector<Misreading> misreadingsIn(const std::u16string& read, std::u16string_view meant) {
    std::vector<Misreading> found;
    for (const auto& [first, count, otherFirst, otherCount] : learn::differences(read, meant))
        if (count > 0 && otherCount > 0) // a letter too many or too few is no shape that recurs
            found.push_back({size_t(first), read.substr(size_t(first), size_t(count)),
                             std::u16string(meant.substr(size_t(otherFirst), size_t(otherCount)))});
    return found;
}

// The known word that the fewest of these misreadings lead to.
std::optional<std::u16string> correctedAlike(const PageWord& word, std::span<const Misreading> misreadings,
                                             const WordList& words) {
    // Bounds the search, which need not end by itself: replacing "l" by "ll" yields ever longer
    // candidates. The limit is on the candidates that are expanded; the list may grow beyond it.
    constexpr size_t mostCandidates = 64;
    const WordParts parts(word.spelling());
    std::vector<std::u16string> candidates{parts.core};
    // New candidates go to the end, so those with one replacement are expanded before those with
    // two, and the first accepted word has the fewest. The loop goes by index because push_back
    // may move the list.
    for (size_t next = 0; next < candidates.size() && next < mostCandidates; ++next)
        for (const auto& [first, read, meant] : misreadings)
            for (std::u16string& core : withOneReplaced(std::u16string(candidates[next]), read, meant)) {
                // The word list sees the word with its punctuation, and that is also the form
                // returned.
                if (words.accepts(parts.with(core), word.language()))
                    return parts.with(core);
                candidates.push_back(std::move(core));
            }
    return std::nullopt;
}

learn::TrainingSet shapesOf(std::span<const Misreading> misreadings, const PageWord& corrected,
                            const store::Picture& picture, store::Picture& blackWhite) {
    const std::vector<LLELetter> letters = spelledLetters(corrected.letters);
    // Misreadings count from the first letter after the leading punctuation, so its length is
    // added: in "(bum" the "m" is 2 in the core and 1 + 2 = 3 in the word.
    const size_t coreStart = WordParts(corrected.spelling()).before.size();
    learn::TrainingSet shapes;
    for (const auto& [first, read, meant] : misreadings) {
        const Letters misread = Letters(letters).subspan(coreStart + first, read.size());
        const std::vector<learn::Trust> trust(misread.size());
        const auto place = learn::placeOf(learn::placed(misread, trust, picture));
        // Letters without a place on the scan have no ink to learn from.
        if (place && std::ranges::all_of(misread, &LLELetter::hasPlace))
            shapes.add(learn::glyphWithin(blackWhite.pixels(), *place, learn::usualReach(*place)), meant,
                       {blackWhite.xDpi, blackWhite.yDpi}, read);
    }
    return shapes;
}

// shapes must be declared before finder: members are initialised in that order, and the finder is
// built from the member, not from the argument.
struct LearnedInk {
    LearnedInk(learn::TrainingSet learned, const store::Picture& blackWhite)
        : shapes(std::move(learned)), finder(blackWhite, shapes) {}

    const learn::TrainingSet shapes;
    const learn::ShapeFinder finder;
};

} // namespace

// A word that is known as it stands is left alone: "rn" for "m" must not turn "modern" into "modem".
Lesson lessonOfSpelling(const PageWord& corrected, std::u16string_view meant, const WordList& words) {
    // The corrected word still has its letters as they were read, which is what makes the
    // comparison possible.
    const auto misreadings = misreadingsIn(WordParts(corrected.spelling()).core, meant);
    if (misreadings.empty())
        return {};
    return [=, &words](const PageWord& word) -> std::optional<std::vector<LLELetter>> {
        // The list is asked when the lesson is applied, so words added to it in the meantime
        // count.
        if (words.accepts(word.spelling(), word.language()))
            return std::nullopt;
        const auto better = correctedAlike(word, misreadings, words);
        return better ? std::optional(respelled(word.letters, *better, LETTER_TRAINED)) : std::nullopt;
    };
}

Lesson lessonOfInk(const PageWord& corrected, std::u16string_view meant, const store::Picture& picture,
                   const WordList& words) {
    const auto misreadings = misreadingsIn(WordParts(corrected.spelling()).core, meant);
    if (misreadings.empty())
        return {};
    const auto blackWhite = picture.blackWhite();
    const auto ink = std::make_shared<const LearnedInk>(
        shapesOf(misreadings, corrected, picture, *blackWhite), *blackWhite);
    // Without a single shape there is nothing to look for in the scan.
    if (ink->shapes.shapes().empty())
        return {};
    return [=, &picture, &words](const PageWord& word) -> std::optional<std::vector<LLELetter>> {
        std::vector<learn::Trust> trust = trustIn(word.letters, words);
        // Lowers the ratings by one step: a word rated Unsure and Doubtful becomes Certain and
        // Unsure, so its certain letters are protected.
        for (learn::Trust& letter : trust) // unsure: only for the same wrong text
            letter = letter == learn::Trust::Doubtful ? learn::Trust::Unsure : learn::Trust::Certain;
        // The new letters get at least the threshold as their doubt: with a highest doubt of 30
        // and a threshold of 50, 50 is passed on. The maximum needs a word that is not empty,
        // which PageWord promises.
        const int doubt = std::ranges::max(word.letters, {}, &LLELetter::doubt).doubt();
        auto letters =
            learn::reread(word.letters, trust, picture, ink->finder, std::max(doubt, suspectThreshold()));
        if (!letters || !words.accepts(spellingOf(*letters), word.language()))
            return std::nullopt;
        // The new spelling was just accepted, so the old mark no longer applies.
        for (LLELetter& letter : *letters)
            letter.flags &= ~LETTER_UNKNOWNWORD;
        return letters;
    };
}

} // namespace engine
