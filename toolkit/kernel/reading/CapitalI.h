// A capital I looks like a small l in faces without serifs, and the recognition library guesses. Dictionaries
// lack most names ("lvor"), but the letters behind it tell as well: hardly any word begins with "lv".
#pragma once

#include "toolkit/kernel/reading/Findings.h"

#include <functional>

namespace reading {

// `languages` are those that the page was read in, as the recognition library names them. Nothing changes
// where one of them has such words.
void restoreCapitalI(std::vector<Element>& elements, const std::vector<std::string>& languages,
                     const std::function<bool(const std::u16string& word)>& isKnown);

} // namespace reading
