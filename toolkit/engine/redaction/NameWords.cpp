/*
 * Measures how far words that were read differ from the words of names, and holds two alike when
 * the changes between them are fewer than half the letters of the longer one.
 */
#include "toolkit/engine/redaction/NameWords.h"

#include "platform/core/Unicode.h"
#include "toolkit/engine/LLERedaction.h"

#include <algorithm>
#include <numeric>

namespace engine {

size_t distanceBetween(std::u16string_view one, std::u16string_view other) {
    std::vector<size_t> distances(other.size() + 1); // from the beginning of `one` to those of `other`
    std::iota(distances.begin(), distances.end(), size_t(0));
    // One row of the edit table is enough: `before` keeps the value diagonally above, which the
    // assignment to distances[i + 1] overwrites.
    for (const char16_t unit : one) {
        size_t before = distances[0]++;
        for (size_t i = 0; i < other.size(); ++i) {
            const size_t changed = before + (unit == other[i] ? 0 : 1);
            before = distances[i + 1];
            distances[i + 1] = std::min({changed, before + 1, distances[i] + 1});
        }
    }
    return distances.back();
}

std::vector<std::u16string> partsOf(const std::u16string& name) {
    std::vector<std::u16string> parts(1);
    for (const char16_t unit : LLEFoldForRedaction(name))
        if (isSpace(unit))
            parts.emplace_back();
        else
            parts.back() += unit;
    return parts;
}

bool areAlike(const std::u16string& one, const std::u16string& other) {
    // "Sam" and "Sum" give 2 * 1 < 3 and are alike; two empty words give 0 < 0 and aren't.
    return 2 * distanceBetween(one, other) < std::max(one.size(), other.size());
}

bool isPieceOf(const std::u16string& name, const std::u16string& read) {
    for (size_t i = 0; i + read.size() <= name.size(); ++i)
        if (areAlike(name.substr(i, read.size()), read))
            return true;
    return areAlike(name, read);
}

bool isDoubtful(const LLELetter& letter) {
    constexpr int doubtfulLetter = 25;
    return letter.doubt() >= doubtfulLetter;
}

ptrdiff_t countDoubtful(Letters word) { return std::ranges::count_if(word, isDoubtful); }

bool isSurelyRead(Letters word) {
    // Of three letters one may be doubtful, and of five still only one.
    return std::ssize(word) > 2 && std::ssize(word) >= 3 * countDoubtful(word);
}

} // namespace engine
