// The numbers of a list's items as they are printed: "2.", "b)", "(iii)", "4.1".
#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace reading {

// What the next item may be numbered with: after "i." comes "j." or "ii.". Empty when `number` is none.
// Alone, "12." may also be part of a date, so only a series proves a list.
std::vector<std::u16string> numbersAfter(std::u16string_view number);

// And the item before: before "j." comes "i.". Empty when none does.
std::vector<std::u16string> numbersBefore(std::u16string_view number);

bool isItemNumber(std::u16string_view text);
bool mayBeFirst(std::u16string_view number); // "1.", "(a)", "4.1", "I."
bool areInSeries(std::u16string_view number, std::u16string_view next);

} // namespace reading
