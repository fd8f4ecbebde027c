// Patterns for file names, as filters have them.
#pragma once

#include <string_view>

namespace platform {

// '*' stands for any characters, '?' for one; "*.*" for every name.
bool matches(std::u16string_view name, std::u16string_view pattern);

} // namespace platform
