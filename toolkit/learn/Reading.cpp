/*
 * Puts learned text in place of letters that were misread. LearnReadingHook picks a training set
 * and returns a function that owns its copy; each call passes the letters to reread, which has
 * ShapeFinder compare them with the picture and splices its corrections in. LearnStateOf turns the
 * same choice of set into a string to compare.
 */
#include "toolkit/learn/Reading.h"

#include "platform/core/Files.h"
#include "platform/core/Text.h"
#include "toolkit/kernel/RecognitionSettings.h"

namespace learn {

std::vector<PlacedLetter> placed(std::span<const LLELetter> letters, std::span<const Trust> trust,
                                 const store::Picture& picture) {
    std::vector<PlacedLetter> result;
    for (size_t i = 0; i < letters.size(); ++i)
        result.push_back({letters[i].unit, picture.inPixels(letters[i].place), trust[i]});
    return result;
}

std::optional<std::vector<LLELetter>> reread(std::span<const LLELetter> letters, std::span<const Trust> trust,
                                             const store::Picture& picture, const ShapeFinder& finder,
                                             int doubt) {
    const std::vector<Correction> corrections = finder.recheck(placed(letters, trust, picture));
    if (corrections.empty())
        return std::nullopt;
    std::vector<LLELetter> result;
    auto next = letters.begin();
    for (const Correction& correction : corrections) {
        const auto former = letters.begin() + correction.first;
        // Corrections come in order and without overlaps, so `next` only moves forward: untouched
        // letters are copied up to the correction, then the replaced ones are skipped.
        result.insert(result.end(), next, former);
        next = former + correction.count;
        for (const auto& [unit, place, trust] : correction.letters) {
            LLELetter& letter = result.emplace_back(*former);
            letter.unit = unit;
            letter.place = picture.inTwips(place);
            letter.confidence = BYTE(doubt);
            letter.origin = LLE_ORIGIN_TRAINING;
            // Each new letter began as a copy of the first replaced one, whose line-end marks
            // would otherwise be repeated on all of them.
            letter.flags = (letter.flags & ~(LETTER_LINEEND | LETTER_HYPHEN)) | LETTER_TRAINED;
        }
        // When "rn" at the end of a line becomes "m", the mark was on the "n" and moves to the
        // last new letter.
        result.back().flags |= next[-1].flags & LETTER_LINEEND;
    }
    result.insert(result.end(), next, letters.end());
    return result;
}

} // namespace learn

namespace {

bool usesCurrentSet(const std::u16string& file) {
    return file.empty() || platform::samePath(file, learn::currentSet().name);
}

} // namespace

std::u16string LearnStateOf(int sid) {
    std::u16string state = KernelTrainingFileOf(sid);
    // Adding, removing or retexting a shape changes the string; for another file only its path
    // counts.
    if (usesCurrentSet(state))
        for (const learn::Shape& shape : learn::currentSet().shapes())
            state +=
                platform::format(u"|%d %s", {int(shape.handle), shape.text}); // handles are never used again
    return state;
}

std::function<void(store::Picture&, std::vector<LLELetter>&, std::span<const learn::Trust>)>
LearnReadingHook(int sid) {
    const std::u16string file = KernelTrainingFileOf(sid);
    auto set = usesCurrentSet(file) ? learn::currentSet() : learn::TrainingSet::load(file);
    if (!set || set->shapes().empty())
        return {};
    return [set = std::move(*set)](store::Picture& blackWhite, std::vector<LLELetter>& letters,
                                   std::span<const learn::Trust> trust) {
        if (auto corrected = learn::reread(letters, trust, blackWhite, learn::ShapeFinder(blackWhite, set)))
            letters = std::move(*corrected);
    };
}
