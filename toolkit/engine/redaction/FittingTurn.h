// Pages that an older version read and then straightened have the letters' places of the picture as it lay
// before. Nothing in the file tells, so their places are compared with the ink.
#pragma once

#include "toolkit/engine/tree/PageTree.h"
#include "toolkit/store/Picture.h"
#include "toolkit/store/Poses.h"

namespace engine {

// The small turn that brings the letters onto their ink: none where they lie on it. Nothing when no turn
// does, so that the page has to be read again.
std::optional<store::Turn> fittingTurn(const PageTree& tree, const store::Picture& picture);

} // namespace engine
