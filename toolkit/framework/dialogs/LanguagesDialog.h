// Choosing the languages in which pages are read. Those whose data isn't installed are listed too, with the
// packages that bring it.
#pragma once

#include "platform/core/Types.h"

#include <optional>
#include <string>
#include <vector>

namespace HM {

// Nothing when the person cancels. Without `mayBeNone` at least one is chosen.
std::optional<std::vector<int>> chooseLanguages(HWND owner, const std::vector<int>& chosen, bool mayBeNone);

std::u16string namesOfLanguages(const std::vector<int>& languages); // "German, English"

} // namespace HM
