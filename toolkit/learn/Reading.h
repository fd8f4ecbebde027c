// Training applied to the letters of a page's text.
#pragma once

#include "toolkit/learn/ShapeFinder.h"
#include "toolkit/store/LLEText.h"

#include <functional>

namespace learn {

// With their places in the picture's pixels. `trust` has a value for each letter.
std::vector<PlacedLetter> placed(std::span<const LLELetter> letters, std::span<const Trust> trust,
                                 const store::Picture& picture);

// The letters with the learned shapes in place of what was read; new letters are that much in doubt. Nothing
// when they stay as they are.
std::optional<std::vector<LLELetter>> reread(std::span<const LLELetter> letters, std::span<const Trust> trust,
                                             const store::Picture& picture, const ShapeFinder& finder,
                                             int doubt = 0);

} // namespace learn

// Corrects letters that have just been read. It holds a copy of the data and may run on any thread. The data
// is the set of the process, unless the settings name another training file. Empty when nothing has been
// learned or that file can't be read.
std::function<void(store::Picture& blackWhite, std::vector<LLELetter>& letters,
                   std::span<const learn::Trust> trust)>
LearnReadingHook(int sid);
// Another text whenever that function would correct in another way.
std::u16string LearnStateOf(int sid);
