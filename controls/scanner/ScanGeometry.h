// The scan area in its three units: the scanner's 1/1200 inch on the paper, which is the truth; the pixels of
// the preview; and margins in whole percent.
#pragma once

#include "platform/mfc/Graphics.h"

#include <array>

enum Edge { EDGE_LEFT, EDGE_TOP, EDGE_RIGHT, EDGE_BOTTOM, EDGE_COUNT };
constexpr Edge Opposite(Edge edge) { return Edge((edge + 2) % EDGE_COUNT); }

// Where the paper lies in a preview: centred, with its proportions, at least 10 pixels from the border.
CRect FitPaper(CSize preview, CSize paper);
CRect AreaToPreview(const CRect& rcArea, CSize paper, const CRect& rcSource);
// The area after the person has dragged it to `rcDragged` in the preview. What was not dragged keeps its
// exact value: an edge that stayed, or the size after a move.
CRect AreaFromPreview(const CRect& rcDragged, const CRect& rcFormerArea, CSize paper, const CRect& rcSource);

std::array<int, EDGE_COUNT> MarginsOf(const CRect& rcArea, CSize paper);
CRect WithMargin(const CRect& rcArea, CSize paper, Edge edge, int nPercent);
