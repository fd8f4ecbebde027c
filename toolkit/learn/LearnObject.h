// The library's own view of a learn object: what the block holds, checked and unpacked.
#pragma once

#include "toolkit/learn/Glyph.h"
#include "toolkit/learn/Learn.h"

#include <optional>

namespace learn {

struct LearnObject {
    std::vector<ARTChar> source, result;
    Glyph letter;

    // Nothing for an unknown handle, or a block whose offsets and counts don't fit its size.
    static std::optional<LearnObject> read(HLEARNOBJECT handle);
    // Into a new block, which takes the place of the previous one.
    void write(HLEARNOBJECT& handle) const;
};

} // namespace learn
