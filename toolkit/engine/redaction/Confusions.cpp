/*
 * Compares two spellings by dropping their common beginning, spending one misread letter where
 * they part and calling itself with the rests. The table of confused spellings is built on first
 * use and looked up by the first letter of `one`. Pairs for letters that the language of reading
 * lacks are added in one direction, as read and meant, so the order of the arguments matters:
 * `one` is the side that was read.
 */
#include "toolkit/engine/redaction/Confusions.h"

#include "platform/core/Lasting.h"
#include "toolkit/engine/redaction/Occurrences.h"
#include "toolkit/kernel/Characters.h"

#include <algorithm>
#include <map>
#include <string>
#include <utility>
#include <vector>

namespace engine {

using Confusion = std::pair<std::u16string, std::u16string>;

struct Confusions {
    std::map<char16_t, std::vector<Confusion>> byLetter; // the first one; in both directions
    size_t longest = 1;

    void add(std::u16string read, std::u16string meant) {
        // The sizes are taken before the strings are moved away. `read` must not be empty, as its
        // first letter is the key.
        longest = std::max({longest, read.size(), meant.size()});
        byLetter[read[0]].emplace_back(std::move(read), std::move(meant));
    }
};

static const Confusions& confusions() {
    static auto& all = platform::lasting<Confusions>([] {
        Confusions both;
        for (const auto& [one, other] : ChrConfusions()) {
            both.add(comparable(one, 0), comparable(other, 0));
            both.add(comparable(other, 0), comparable(one, 0));
        }
        both.add(u"q", u"o"); // capitals
        both.add(u"o", u"q");
        // Letters that the language of reading doesn't have.
        for (const auto& [read, meant] :
             {Confusion(u"fi", u"n"), Confusion(u"ji", u"n"), Confusion(u"jfi", u"n"), // of "ñ"
              Confusion(u"ti", u"u"), Confusion(u"ii", u"u"),                          // of "ü"
              Confusion(u"ae", u"æ"), Confusion(u"ee", u"æ"), Confusion(u"ze", u"æ")})
            both.add(read, meant);
        return both;
    }());
    return all;
}

bool isMisread(std::u16string_view one, std::u16string_view other, size_t misread,
               const MayDiffer& mayDiffer) {
    while (!one.empty() && !other.empty() && one[0] == other[0]) {
        one.remove_prefix(1);
        other.remove_prefix(1);
    }
    if (one.empty() && other.empty())
        return true;
    // `longest` bounds what one confused spelling can take from either side. If both rests are
    // longer, their last letters lie beyond the last misread one and have to agree, which saves
    // the search.
    const auto& [byLetter, longest] = confusions();
    // After the last misread letter, the rest must be the same. Most words differ at their ends already.
    if (misread == 0 ||
        (misread == 1 && std::min(one.size(), other.size()) > longest && one.back() != other.back()))
        return false;
    const auto goesOn = [&](size_t ofOne, size_t ofOther) {
        // The bounds come before substr(), which throws past the end. At least one misread letter
        // is left here, so the subtraction can't wrap.
        return ofOne <= one.size() && ofOther <= other.size() &&
               isMisread(one.substr(ofOne), other.substr(ofOther), misread - 1, mayDiffer);
    };
    const auto isConfused = [&](const Confusion& spellings) {
        return one.starts_with(spellings.first) && other.starts_with(spellings.second) &&
               goesOn(spellings.first.size(), spellings.second.size());
    };
    const auto known = one.empty() ? byLetter.end() : byLetter.find(one[0]);
    // A confused spelling costs one misread letter, however long it is. Otherwise (1, 1) exchanges
    // a letter, (1, 0) skips one that `one` has too many and (0, 1) one that it lacks.
    return (known != byLetter.end() && std::ranges::any_of(known->second, isConfused)) ||
           (mayDiffer(one, other) && (goesOn(1, 1) || goesOn(1, 0) || goesOn(0, 1)));
}

bool isMisread(std::u16string_view one, std::u16string_view other, size_t misread, bool onlyConfused) {
    return isMisread(one, other, misread, [=](auto, auto) { return !onlyConfused; });
}

} // namespace engine
