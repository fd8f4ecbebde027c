// Tints: how the colours of the page change under zones and their lines.
#include "controls/imageviewer/ImgRender.h"

#include "frame/TraceScope.h"

namespace {
constexpr LogChannel traceChannel = LogChannel::ImageViewer;
}

// The number of a tint says what it is for: see the table of zone colours.
const std::array<CImgRender::CMask, 16> CImgRender::m_defaultMasks{{
    {0, 0, 0, 0, 0}, // never applied
    {0, 0.3, 1, 0.4, 0.5},
    {1, 0.3, 0.3, 0.4, 0.5},
    {0.3, 1, 0.3, 0.4, 0.5},
    {1, 1, 1, 0.4, 0.5},
    {0.9, 1, 1, 0.6, 1},
    {1, 0.85, 0.85, 0.6, 1},
    {0.9, 1, 0.9, 0.55, 1},
    {1, 1, 1, 0.8, 0.8},
    {1, 1, 1, 0.5, 0.2},
    {1, 1, 1, 0, 0},
    {1, 0.88, 0.92, 0.55, 1},
    {1, 0.6, 0.8, 0.1, 0.7},
    {0.9, 1, 1, 0.6, 1},
    {0.9, 1, 1, 0.6, 1},
    {0.9, 1, 1, 0.6, 1},
}};

void CImgRender::BuildTintTable(int iIndex) {
    const CMask& mask = m_masks[size_t(iIndex)];
    BYTE* entry = m_pTintTable.get() + iIndex * 256 * 3;
    for (int value = 0; value < 256; ++value)
        for (const double colour : {mask.fBlue, mask.fGreen, mask.fRed}) {
            const double dark = value * colour * mask.fIntensity;
            *entry++ = BYTE(dark + (255 - dark) * 0.5 * mask.fLighten);
        }
}

void CImgRender::SetMask(int iIndex, COLORREF clr) {
    TRACE_MESSAGE(Detail, "ImgRender.SetMask: <iIndex = ", iIndex, "> <clr = ", clr, ">");
    if (size_t(iIndex) >= m_masks.size())
        return;
    CMask& mask = m_masks[size_t(iIndex)];
    mask.fBlue = GetBValue(clr) / 255.0;
    mask.fGreen = GetGValue(clr) / 255.0;
    mask.fRed = GetRValue(clr) / 255.0;
    if (m_pTintTable)
        BuildTintTable(iIndex);
}

COLORREF CImgRender::GetMask(int iIndex) const {
    TRACE_MESSAGE(Detail, "ImgRender.GetMask: <iIndex = ", iIndex, ">");
    if (size_t(iIndex) >= m_masks.size())
        return 0;
    const CMask& mask = m_masks[size_t(iIndex)];
    return RGB(BYTE(mask.fRed * 255), BYTE(mask.fGreen * 255), BYTE(mask.fBlue * 255));
}
