/*
 * Collects the commonest shapes of each sign from words that have been read, and turns a name into
 * steps: what to look for, and how far from the letter before. The constructor settles gap and
 * shapes from all the words, and stepsOf only reads them.
 */
#include "toolkit/kernel/reading/pens/Alphabet.h"

#include "toolkit/kernel/reading/ink/Letters.h"
#include "toolkit/kernel/reading/ink/Median.h"

namespace reading {

Alphabet::Alphabet(const Pixels& ink, const std::vector<ReadWord>& words, int height)
    : height(height), margin(std::max(2, height / 8)) {
    constexpr size_t mostShapes = 3; // of one letter
    const InkRows page(ink);
    std::vector<int> gaps;
    for (const ReadWord& word : words) {
        for (size_t i = 1; i < word.places.size(); ++i)
            gaps.push_back(word.places[i].left - word.places[i - 1].right);
        addLetters(page, word);
    }
    gap = median(std::move(gaps));
    for (auto& [sign, all] : shapes) {
        // stepsOf takes the width of a letter from the first shape, so the most frequent must
        // lead.
        std::ranges::stable_sort(all, std::greater(), &LetterShape::count);
        all.erase(all.begin() + ptrdiff_t(std::min(all.size(), mostShapes)), all.end());
    }
}

void Alphabet::addLetters(const InkRows& page, const ReadWord& word) {
    const int baseline = baselineOf(word.places);
    // A shape with its margins has to fit into one 64-bit row.
    for (size_t i = 0; i < word.places.size(); ++i)
        if (const RECT& place = word.places[i];
            !IsRectEmpty(&place) && widthOf(place) + 2 * margin <= rowBits)
            add(shapes[word.signs[i]], LetterShape(page, place, baseline, margin));
}

std::vector<Alphabet::Step> Alphabet::stepsOf(const std::u16string& name) const {
    std::vector<Step> steps;
    int advance = 0, slack = 0;
    for (const char16_t sign : name) {
        if (sign == u' ') {
            // A space makes no step but moves the next letter on: at height 20 by 12 pixels, with
            // 5 more of slack.
            advance += 3 * height / 5;
            slack += height / 4;
            continue;
        }
        const auto found = shapes.find(sign);
        const bool isKnown = found != shapes.end() && !found->second.empty();
        steps.push_back(
            {isKnown ? std::span<const LetterShape>(found->second) : std::span<const LetterShape>(), sign,
             advance, slack + (isKnown ? 0 : height / 3)});
        // The shape's size includes both margins, which aren't part of the advance. An unknown
        // letter counts as wide as the height, with more slack.
        advance = gap + (isKnown ? int(found->second[0].size.cx) - 2 * margin : height);
        slack = std::max(1, height / 8) + (isKnown ? 0 : height / 3);
    }
    return steps;
}

} // namespace reading
