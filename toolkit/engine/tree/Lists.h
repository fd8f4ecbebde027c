// Numbered lists. All items of one carry its id and its start number, so any of them can go, come or change
// places without a look at the others.
#pragma once

#include "toolkit/store/PageText.h"

#include <span>

namespace engine {

bool looksAlike(const _LS_BULLETS& one, const _LS_BULLETS& other);
bool isSameList(const _LS_BULLETS& one, const _LS_BULLETS& other);
void joinList(_LS_BULLETS& item, const _LS_BULLETS& list);

// Where paragraphs are put: into `there`, which may go, so that they come between `above` and `below`. Null
// stands for none.
struct Landing {
    const store::Paragraph *there, *above, *below;
};
// Items stay in their list if that is there, else they go on with one that looks like it.
void joinLists(std::span<store::Paragraph> pieces, const Landing& place);

} // namespace engine
