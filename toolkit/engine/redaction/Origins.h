// What leads from a redacted document back to its scans: the files' names, also within pictures, and the
// shapes of letters in the embedded training data. LLEFinishRedaction, whose body is here too, forgets them.
#pragma once

#include "toolkit/store/Picture.h"

namespace engine {

// The picture itself unless it names its file. For any thread.
std::shared_ptr<store::Picture> withoutFileName(std::shared_ptr<store::Picture> picture,
                                                const std::u16string& file);

// How many of these may be unpacked and packed again at once, by the cores and the memory that is free now.
size_t threadsToRepack(const std::vector<std::shared_ptr<store::Picture>>& pictures);

} // namespace engine
