#include "toolkit/engine/redaction/Confusions.h"

#include "platform/core/Lasting.h"
#include "toolkit/engine/redaction/Occurrences.h"
#include "toolkit/kernel/Characters.h"

#include <algorithm>
#include <string>
#include <utility>
#include <vector>

namespace engine {

using Confusion = std::pair<std::u16string, std::u16string>;

// In both directions.
static const std::vector<Confusion>& confusions() {
    static auto& all = platform::lasting<std::vector<Confusion>>([] {
        std::vector<Confusion> both;
        for (const auto& [one, other] : ChrConfusions()) {
            both.emplace_back(comparable(one, 0), comparable(other, 0));
            both.emplace_back(comparable(other, 0), comparable(one, 0));
        }
        both.insert(both.end(), {{u"q", u"o"}, {u"o", u"q"}}); // capitals
        // Letters that the language of reading doesn't have.
        for (const auto& [read, meant] :
             {Confusion(u"fi", u"n"), Confusion(u"ji", u"n"), Confusion(u"jfi", u"n"), // of "ñ"
              Confusion(u"ti", u"u"), Confusion(u"ii", u"u"),                          // of "ü"
              Confusion(u"ae", u"æ"), Confusion(u"ee", u"æ"), Confusion(u"ze", u"æ")})
            both.emplace_back(read, meant);
        return both;
    }());
    return all;
}

bool isMisread(std::u16string_view one, std::u16string_view other, size_t misread, bool onlyConfused) {
    while (!one.empty() && !other.empty() && one[0] == other[0]) {
        one.remove_prefix(1);
        other.remove_prefix(1);
    }
    if (one.empty() && other.empty())
        return true;
    if (misread == 0)
        return false;
    const auto goesOn = [&](size_t ofOne, size_t ofOther) {
        return ofOne <= one.size() && ofOther <= other.size() &&
               isMisread(one.substr(ofOne), other.substr(ofOther), misread - 1, onlyConfused);
    };
    const auto isConfused = [&](const Confusion& spellings) {
        return one.starts_with(spellings.first) && other.starts_with(spellings.second) &&
               goesOn(spellings.first.size(), spellings.second.size());
    };
    return std::ranges::any_of(confusions(), isConfused) ||
           (!onlyConfused && (goesOn(1, 1) || goesOn(1, 0) || goesOn(0, 1)));
}

} // namespace engine
