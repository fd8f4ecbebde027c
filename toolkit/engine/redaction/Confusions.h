// Letters that recognition takes for each other, alone or several together: "rn" and "m".
#pragma once

#include <functional>
#include <string_view>

namespace engine {

// Whether so many misread letters make one of the other. Spellings that recognition confuses are one letter.
// With `onlyConfused` no others count: most numbers differ by a figure or two.
bool isMisread(std::u16string_view one, std::u16string_view other, size_t misread, bool onlyConfused);
// The same where other letters count, too, if they stand where `mayDiffer`: it gets the rest of both.
using MayDiffer = std::function<bool(std::u16string_view one, std::u16string_view other)>;
bool isMisread(std::u16string_view one, std::u16string_view other, size_t misread,
               const MayDiffer& mayDiffer);

} // namespace engine
