// In the page-faithful format a text that has outgrown its element hangs out below it. The elements that it
// would cover are shown lower. Their stored shapes stay, so they return when the text shrinks again.
#pragma once

#include "toolkit/store/PageText.h"

#include <span>
#include <vector>

namespace engine {

struct Occupant {
    const store::TextNode* node;
    int contentBottom; // where its text, rows or members end while it lies at its shape
    LONG left = node->shape.bound.left, right = node->shape.bound.right; // a heading's text may reach further
};

// How far each of these siblings is shown below its shape, in twips.
std::vector<int> shiftsToClearOverflow(std::span<const Occupant> siblings);

} // namespace engine
