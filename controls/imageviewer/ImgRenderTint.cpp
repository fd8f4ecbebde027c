// Tints: how the colours of the page change under zones and their lines.
#include "controls/imageviewer/ImgRender.h"

#include "frame/control/TraceScope.h"
#include "platform/user/System.h"
#include "platform/widgets/Notify.h"

namespace {
// Colours the page by zone through a mask of 4-bit tint numbers that lies over the image.
// CreateMask writes the numbers zone by zone, then ApplyMask replaces the image bytes under them
// with entries of m_pTintTable. A tint number is at once an index into m_palette, an index into
// m_masks and the number of a 768-byte block in the table, so these must stay in step. SetMask
// rebuilds the block of a changed mask. Without a table ApplyMask leaves the image as it is.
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

// All different: drawing with colour k leaves the value k.
const std::array<COLORREF, 16> CImgRender::m_palette{
    RGB(0, 0, 0),       RGB(255, 255, 255), RGB(0, 0, 255),   RGB(0, 255, 0),
    RGB(255, 0, 0),     RGB(255, 0, 255),   RGB(255, 255, 0), RGB(0, 255, 255),
    RGB(128, 128, 128), RGB(0, 0, 128),     RGB(0, 128, 0),   RGB(128, 0, 0),
    RGB(0, 128, 128),   RGB(128, 128, 0),   RGB(128, 0, 128), RGB(192, 192, 192)};

void CImgRender::BuildTintTable(int iIndex) {
    const CMask& mask = m_masks[size_t(iIndex)];
    BYTE* entry = m_pTintTable.get() + iIndex * 256 * 3;
    // Blue, green and red follow each other as in the bytes of a pixel; ApplyMask relies on this
    // when it looks up value * 3 + channel.
    for (int value = 0; value < 256; ++value)
        for (const double colour : {mask.fBlue, mask.fGreen, mask.fRed}) {
            const double dark = value * colour * mask.fIntensity;
            *entry++ = BYTE(dark + (255 - dark) * 0.5 * mask.fLighten);
        }
}

void CImgRender::SetMask(int iIndex, COLORREF clr) {
    TRACE_MESSAGE(Detail, "ImgRender.SetMask: <iIndex = ", iIndex, "> <clr = ", clr, ">");
    // The cast turns a negative index into a huge one, so one comparison rejects both ends.
    if (size_t(iIndex) >= m_masks.size())
        return;
    CMask& mask = m_masks[size_t(iIndex)];
    mask.fBlue = GetBValue(clr) / 255.0;
    mask.fGreen = GetGValue(clr) / 255.0;
    mask.fRed = GetRValue(clr) / 255.0;
    // Intensity and lighten stay as they were. A table that exists would go on giving the old
    // colour if its block weren't rebuilt.
    if (m_pTintTable)
        BuildTintTable(iIndex);
}

COLORREF CImgRender::GetMask(int iIndex) const {
    TRACE_MESSAGE(Detail, "ImgRender.GetMask: <iIndex = ", iIndex, ">");
    if (size_t(iIndex) >= m_masks.size())
        return 0;
    const CMask& mask = m_masks[size_t(iIndex)];
    // Fractions are cut off: 0.3 comes back as 76, from 76.5.
    return RGB(BYTE(mask.fRed * 255), BYTE(mask.fGreen * 255), BYTE(mask.fBlue * 255));
}

// ---- which tint a zone gets -------------------------------------------------------------------------------

int CImgRender::GetZoneColor(int zoneType, int column) {
    // A selected picture zone gets tint 7 and its lines get 3. Only ignore zones have a tint when
    // not selected; the 0 of the others shows the page unchanged.
    static constexpr struct {
        LONG type;
        int tints[4]; // selected, normal; the lines of a selected and of a normal one
    } zones[] = {
        {HM::ZT_AUTO, {8, 0, 15, 15}},         {HM::ZT_IGNORE, {9, 4, 10, 10}},
        {HM::ZT_PICTURE, {7, 0, 3, 3}},        {HM::ZT_TEXT, {5, 0, 1, 1}},
        {HM::ZT_VERTICAL, {13, 0, 1, 1}},      {HM::ZT_LEFTVERTICAL, {14, 0, 1, 1}},
        {HM::ZT_RIGHTVERTICAL, {15, 0, 1, 1}}, {HM::ZT_TABLE, {6, 0, 2, 2}},
        {HM::ZT_FORM, {11, 0, 12, 12}},
    };
    static constexpr const char* names[] = {"ZPID_SELECTED", "ZPID_NORMAL", "ZPID_SELECTEDLINE",
                                            "ZPID_NORMALLINE"};
    // The subscripts column - 1 below need ZPID_SELECTED to be 1 and ZPID_NORMALLINE to be 4.
    if (column < ZPID_SELECTED || column > ZPID_NORMALLINE)
        return 0;
    for (const auto& zone : zones)
        if (zone.type == zoneType) {
            TRACE_MESSAGE(Detail, "ImgRender.GetZoneColor: ", names[column - 1]);
            return zone.tints[column - 1];
        }
    return 0;
}

// ---- the passes -------------------------------------------------------------------------------------------

void CImgRender::CreateMask(CCanvas& canvas, CWnd* pView) {
    TRACE_MESSAGE(Detail, "ImgRender.CreateMask.");
    constexpr int outside = 4;
    // 4 * 0x11 is 0x44, tint 4 for both pixels. It remains wherever nothing is painted over it.
    if (m_nFAZState != 1) // two pixels a byte
        std::fill_n(canvas.pMaskBits, canvas.GetMaskPitch() * canvas.rcPart.Height(), BYTE(outside * 0x11));

    // By index, because NotifyStage calls the host, which may change the list: the size is tested
    // again and the zone fetched anew after the call.
    for (size_t i = 0; i < m_listZones.size(); ++i) {
        if (const CRZone& zone = m_listZones[i]; !zone.bSkip && !zone.IsRecommended()) {
            const BOOL skip = NotifyStage(pView, canvas, CDDS_ITEMPREPAINT, &zone) != 0;
            if (i >= m_listZones.size()) // the host has taken the page away
                return;
            m_listZones[i].bSkip = skip;
        }
        const CRZone& zone = m_listZones[i];
        if (!IsDrawn(zone) || !m_bZonesVisible) // the recommended zone keeps its outline
            continue;
        // The user reads a recommended zone to decide on it, which the ignore zones' dark tint would
        // prevent.
        const int tint = zone.IsRecommended()
                             ? TINT_AUTO
                             : GetZoneColor(zone.nType, zone.nSelection ? ZPID_SELECTED : ZPID_NORMAL);
        // Tint 0 is painted too, since it has to wipe out the outside tint under an unselected
        // zone.
        for (int k = 0; k < zone.shape.GetRectCount(); ++k)
            canvas.dcMask.FillSolidRect(&zone.shape.GetRectArray()[k], m_palette[size_t(tint)]);
    }

    // Comes last and so covers the zones.
    if (!m_rcHighlight.IsRectEmpty())
        canvas.dcMask.FillSolidRect(ScaleFromImage(m_rcHighlight), ::GetSysColor(COLOR_HIGHLIGHT));
}

void CImgRender::ApplyMask(CCanvas& canvas) {
    TRACE_MESSAGE(Detail, "ImgRender.ApplyMask.");
    if (!m_pTintTable)
        return;
    const auto tintPixel = [&](BYTE* pixel, int tint) {
        if (tint == 0)
            return;
        // For tint 5, value 200 and channel 2 this reads byte 5 * 768 + 200 * 3 + 2 = 4442.
        const BYTE* table = m_pTintTable.get() + tint * 256 * 3;
        for (int channel = 0; channel < 3; ++channel)
            pixel[channel] = table[pixel[channel] * 3 + channel];
    };
    const int width = canvas.rcPart.Width();
    for (int y = 0; y < canvas.rcPart.Height(); ++y) {
        const BYTE* tints = canvas.pMaskBits + y * canvas.GetMaskPitch();
        BYTE* pixel = canvas.pImageBits + y * canvas.GetImagePitch();
        for (int x = 0; x < width; x += 2, ++tints, pixel += 6) {
            if (*tints == 0)
                continue;
            tintPixel(pixel, *tints >> 4);
            // With an odd width the low half of the last byte has no pixel: for width 5, x = 4
            // ends the row, and pixel + 3 would lie beyond it.
            if (x + 1 < width)
                tintPixel(pixel + 3, *tints & 0xF);
        }
    }
}
