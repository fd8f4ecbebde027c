// The numbers of a list's items as they are printed: "2.", "b)", "(iii)", "4.1".
#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace reading {

// What the next item may be numbered with: after "i." comes "j." or "ii.". Empty when `number` is none.
// Alone, "12." may also be part of a date, so only a series proves a list.
std::vector<std::u16string> numbersAfter(std::u16string_view number);

// The first item's, told by the second's; empty when that isn't one.
std::u16string firstNumberBefore(std::u16string_view second);

bool isItemNumber(std::u16string_view text);
bool areInSeries(std::u16string_view number, std::u16string_view next);

} // namespace reading
