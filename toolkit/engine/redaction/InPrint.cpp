/*
 * Compares words by a common form in which look-alike signs have become bars, so that equal forms
 * mean equal looks. The wanted word is also tried in other capitals, while the read one keeps its
 * own.
 */
#include "toolkit/engine/redaction/InPrint.h"

#include "platform/core/Text.h"
#include "platform/core/Unicode.h"

#include <algorithm>

namespace engine {
namespace {

constexpr char16_t stroke = u'|';

// A figure stands for a letter only among several: "1vor", but not "A1" or "1. Craddock".
std::u16string printed(std::u16string_view word) {
    const bool hasLetters = std::ranges::count_if(word, platform::isLetter) > 1;
    std::u16string signs(word);
    for (char16_t& unit : signs)
        if (unit == u'I' || unit == u'l' || (unit == u'1' && hasLetters))
            unit = stroke;
    return signs;
}

} // namespace

bool isStroke(char16_t unit) { return std::u16string_view(u"iIl1|").find(unit) != std::u16string_view::npos; }

bool isSameInPrint(std::u16string_view read, std::u16string_view wanted, DWORD findFlags) {
    const std::u16string signs = printed(read);
    if (signs == printed(wanted))
        return true;
    // Only the wanted word changes case: "brand" also fits "Brand" and "BRAND", but "Brand"
    // doesn't fit "brand".
    const std::u16string small = platform::lower(wanted), capitals = platform::upper(wanted);
    if (findFlags & LLE_FIND_MATCHCASE || wanted.empty())
        return false;
    const bool hasOneCase = wanted == small || wanted == capitals; // "IoT" is never "lot"
    return signs == printed(capitals) ||
           (hasOneCase && signs == printed(capitals.substr(0, 1) + small.substr(1)));
}

bool isDistinctInPrint(std::u16string_view wanted) {
    // "Ill" becomes three bars and fails, while "Bill" keeps "B" and "i" beside two bars and
    // passes.
    constexpr ptrdiff_t leastLetters = 3, leastOthers = 2;
    const std::u16string signs = printed(wanted);
    return std::ssize(signs) >= leastLetters &&
           std::ssize(signs) - std::ranges::count(signs, stroke) >= leastOthers;
}

} // namespace engine
