#include "editor/view/rulers/RulerScale.h"

#include "frame/text/HLEMeasure.h"

namespace {
constexpr int TWIPS_PER_INCH_AT_100 = 1440 * 100;
// Pixels on a screen of 96 dpi.
constexpr int SMALL_TICK = 2, MIDDLE_TICK = 5; // their lengths
constexpr int MIN_SMALL_STEP = 6, MIN_MIDDLE_STEP = 11, MIN_LABEL_STEP = 21;
} // namespace

int CRulerScale::ToPixels(int nTwips) const { return MulDiv(nTwips, nZoom * nDpi, TWIPS_PER_INCH_AT_100); }

int CRulerScale::ToTwips(int nClient) const {
    return MulDiv(nClient - ToClient(0), TWIPS_PER_INCH_AT_100, nZoom * nDpi);
}

std::vector<CRulerTick> CalcRulerTicks(const CRulerScale& scale, int nOrigin, int nSkip) {
    const HLEMeasureUnit& unit = HLEUnitTable[scale.nUnit];
    std::vector<CRulerTick> ticks;
    const auto add = [&](int nStep, int nLength) {
        if (nStep <= 0)
            return;
        for (const int nSigned : {nStep, -nStep})
            for (int nPosition = nOrigin + nSigned; nPosition >= 0 && nPosition < scale.nPageLength;
                 nPosition += nSigned) {
                const int nDistance = std::abs(nPosition - nOrigin);
                if (nPosition != nSkip && (nLength == 0 || nDistance % unit.labelStep != 0))
                    ticks.push_back({nPosition, nLength, nDistance / unit.dialogUnit});
            }
    };
    const CRulerScale usual{.nZoom = scale.nZoom}; // on a fine screen the numbers are larger, too
    if (usual.ToPixels(unit.smallTick) >= MIN_SMALL_STEP)
        add(unit.smallTick, SMALL_TICK);
    if (usual.ToPixels(unit.middleTick) >= MIN_MIDDLE_STEP)
        add(unit.middleTick, MIDDLE_TICK);
    add(usual.ToPixels(unit.labelStep) >= MIN_LABEL_STEP ? unit.labelStep : 2 * unit.labelStep, 0);
    return ticks;
}

int SnapToStep(int nPosition, int nOrigin, int nStep) {
    const int nRest = (nPosition - nOrigin) % nStep;
    return nRest <= nStep / 2 ? nPosition - nRest : nPosition + nStep - nRest;
}

CRulerLimits CalcBorderLimits(const std::vector<int>& borders, size_t nIndex, CRulerLimits bounds,
                              int nMinCell, bool bMoveFollowing) {
    CRulerLimits limits{std::max({bounds.nLower, 0, borders[nIndex - 1] + nMinCell}), bounds.nUpper};
    if (bMoveFollowing)
        limits.nUpper -= borders.back() - borders[nIndex];
    else if (nIndex + 1 < borders.size())
        limits.nUpper = std::min(limits.nUpper, borders[nIndex + 1] - nMinCell);
    // A table that is beyond its limits already does not jump when a border is touched.
    return {std::min(limits.nLower, borders[nIndex]), std::max(limits.nUpper, borders[nIndex])};
}
