// What tells letters from other ink that reading takes for them.
#pragma once

#include "toolkit/store/Picture.h"

#include <vector>

namespace engine {

// Whether a black bar stands in the word or beside it. Reading makes letters of such bars.
bool touchesBar(const RECT& word, const store::Picture& picture, const store::Pixels& ink);

// Whether it stands on the lines of sheet music. Those of forms and tables aren't as close.
bool isOnStaff(const RECT& place, const store::Picture& picture, const store::Pixels& ink);

// Whether as many letters as a name has stand close to it on one baseline. A pen writes less evenly, and the
// bars of a barcode are all slim.
bool isInWord(const RECT& letter, const std::vector<RECT>& letters);

// Whether these pieces of ink, some of the page's `letters`, are print, which stands on lines, also on a page
// that lies on its side. Hatched drawings and the grain of wood don't.
bool arePrint(const std::vector<RECT>& pieces, const std::vector<RECT>& letters);

} // namespace engine
