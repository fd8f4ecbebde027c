// The arithmetic of a ruler, without a window. Positions are twips from the page's left or top edge.
#pragma once

#include "platform/core/Types.h"

#include <algorithm>
#include <vector>

// Where the page lies along a ruler.
struct CRulerScale {
    int nScroll = 0;     // of the view, in pixels
    int nViewOffset = 0; // from the ruler's window to the view's
    int nPageOrigin = 0; // in the view's unscrolled pixels
    int nPageLength = 0;
    int nZoom = 1; // per cent
    int nDpi = 96;
    int nUnit = 0;

    int ToPixels(int nTwips) const;
    int ToView(int nTwips) const { return nPageOrigin - nScroll + ToPixels(nTwips); }
    int ToClient(int nTwips) const { return ToView(nTwips) + nViewOffset; }
    int ToTwips(int nClient) const;
    bool operator==(const CRulerScale&) const = default;
};

struct CRulerTick {
    int nPosition;
    int nLength; // in pixels on a screen of 96 dpi; 0 for a number
    int nNumber;
};
// Ticks and numbers on both sides of `nOrigin`, as dense as the zoom allows; none at `nSkip`.
std::vector<CRulerTick> CalcRulerTicks(const CRulerScale& scale, int nOrigin, int nSkip);

int SnapToStep(int nPosition, int nOrigin, int nStep);

struct CRulerLimits {
    int nLower, nUpper;
    int Clamp(int nPosition) const { return std::max(nLower, std::min(nPosition, nUpper)); }
};
// How far a table's border can go. The table stays within `bounds`, and the cell before the border keeps
// `nMinCell`. The borders behind it either move along, or the next one also keeps that distance.
CRulerLimits CalcBorderLimits(const std::vector<int>& borders, size_t nIndex, CRulerLimits bounds,
                              int nMinCell, bool bMoveFollowing);
