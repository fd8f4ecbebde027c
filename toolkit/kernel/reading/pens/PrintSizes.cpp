/*
 * Tells in which sizes a page is printed by measuring its words against each other. The median
 * height of each sign over all words counts as 1, and a word's size is the median of its letters'
 * shares of that. The constructor has to fill `usual` before `findSizes` measures words with it.
 * The commonest size then picks the words of usual size.
 */
#include "toolkit/kernel/reading/pens/PrintSizes.h"

#include "toolkit/kernel/reading/ink/Ink.h"
#include "toolkit/kernel/reading/ink/Median.h"

#include <cmath>

namespace reading {
namespace {

bool areSame(double one, double other) { return std::abs(one / other - 1) < 0.05; }

} // namespace

PrintSizes::PrintSizes(const std::vector<ReadWord>& words) {
    std::map<char16_t, std::vector<int>> heights;
    for (const ReadWord& word : words)
        for (size_t i = 0; i < word.signs.size(); ++i)
            heights[word.signs[i]].push_back(heightOf(word.places[i]));
    for (auto& [sign, all] : heights)
        usual[sign] = std::max(1, median(std::move(all)));
    findSizes(words);
}

// `all` must hold a size if there are words, and their signs must have been among the
// constructor's, as `at` throws for others.
std::vector<ReadWord> PrintSizes::wordsOfUsualSize(const std::vector<ReadWord>& words) const {
    std::vector<ReadWord> found;
    std::ranges::copy_if(words, std::back_inserter(found),
                         [&](const ReadWord& word) { return areSame(sizeOf(word), all[0]); });
    return found;
}

double PrintSizes::sizeOf(const ReadWord& word) const {
    std::vector<double> sizes;
    for (size_t i = 0; i < word.signs.size(); ++i)
        sizes.push_back(double(heightOf(word.places[i])) / usual.at(word.signs[i]));
    return median(std::move(sizes));
}

void PrintSizes::findSizes(const std::vector<ReadWord>& words) {
    constexpr size_t longWord = 4, mostSizes = 4;
    constexpr double largest = 1.4;               // of a name below a signature
    std::vector<std::pair<size_t, double>> found; // with the number of letters
    for (const ReadWord& word : words) {
        const double size = sizeOf(word);
        const auto same =
            std::ranges::find_if(found, [&](const auto& other) { return areSame(size, other.second); });
        // A short word only adds to a size that a longer one has brought before it, as the median
        // of two or three letters errs easily.
        if (same != found.end())
            same->first += word.signs.size();
        else if (word.signs.size() >= longWord)
            found.emplace_back(word.signs.size(), size);
    }
    std::ranges::stable_sort(found, std::greater(), &std::pair<size_t, double>::first);
    // With 1 as the commonest size, those between about 0.71 and 1.4 are kept.
    for (const auto& [letters, size] : found)
        if (all.size() < mostSizes && size < largest * found[0].second && found[0].second < largest * size)
            all.push_back(size);
}

} // namespace reading
