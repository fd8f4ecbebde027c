// Page analysis may cut the heading, the last row or every row off a list without lines. Which columns it has
// shows only in the whole list, so the pieces get the tabs that they would have in one text.
#pragma once

#include "toolkit/kernel/reading/words/Findings.h"

namespace reading {

void findTabsOfCutLists(std::vector<Element>& elements);

} // namespace reading
