/*
 * Draws small pictures of a list format, for the buttons and for the preview. SetSlot of the
 * sample turns a format into three lines of text and a font, and tells its owner whether anything
 * changed, so that the owner repaints only then. When Windows asks for painting, the owner works
 * out a layout from its own size and hands it to the sample's Draw, which sets the lines beside
 * bars that stand for text. The names of the offered bullets come from a table that is searched by
 * character.
 */
#include "editor/dialogs/BulletSamples.h"

#include "editor/dialogs/HLEDialog.h"
#include "editor/dialogs/ResourceIds.h"
#include "frame/control/Platform.h"
#include "frame/text/HLEGlobals.h"
#include "frame/text/PaintBuffer.h"
#include "platform/user/System.h"
#include "toolkit/engine/LLEUtils.h"
#include "toolkit/support/PixelUtils.h"

#include <algorithm>

using ground::onThisScreen;

const HLENamedBullet g_HLEBullets[16] = {{u'•', 27921}, {u'o', 27922}, {u'▪', 27924}, {u'❑', 27925},
                                         {u'❖', 27926}, {u'➢', 27927}, {u'✓', 27928}, {u'♦', 27929},
                                         {u'⇒', 27930}, {u'◊', 27931}, {u'*', 27932}, {u'-', 27933},
                                         {u'·', 27934}, {u'■', 27935}, {u'►', 27936}, {u'O', 27923}};

CString HLEGetBulletName(int nCharacter) {
    const auto bullet = std::ranges::find(g_HLEBullets, nCharacter, &HLENamedBullet::character);
    return bullet == std::end(g_HLEBullets) ? CString() : HLELoadString(bullet->nNameID);
}

// ---- the sample ----

bool CHLEListSample::SetSlot(const CHLEBulletSlot& slot, int nNumberPoints) {
    constexpr int lineCount = 3, bulletPoints = 10;
    // A sample that was never set equals a default slot, so setting that one reports no change and
    // leaves the lines empty.
    if (slot == m_slot)
        return false;
    m_slot = slot;
    m_lines.clear();
    // Numbered lists keep Arial, since only GetBulletChar is handed the face.
    LLEString strFace(u"Arial");
    if (slot.kind == LLE_LIST_BULLET)
        m_lines.assign(lineCount, CString(LLEUtils::GetBulletChar(slot, strFace)));
    // Counts on a copy, so m_slot keeps its start. A start of 5 gives 5, 6, 7; a start of 0 is
    // followed by 2 and 3, as if it had been 1.
    for (_LS_BULLETS list = slot; list.IsNumbered() && m_lines.size() < lineCount;
         list.start = std::max(list.start, 1) + 1)
        m_lines.push_back(LLEUtils::GetNumberingString(list));
    // CreatePointFont needs an object without a font, so the old one goes first. It takes tenths
    // of a point, hence the factor 10.
    m_font.DeleteObject();
    m_font.CreatePointFont(10 * (slot.IsNumbered() ? nNumberPoints : bulletPoints), strFace);
    return true;
}

// 1440 twips are an inch. At 96 dpi, 360 twips are 24 pixels, and three quarters of that are 18.
int CHLEListSample::ToPixels(int nTwips) { return nTwips * HLEGlobals().m_nDpiX / 1440 * 3 / 4; }

void CHLEListSample::DrawBar(CDC& dc, int left, int right, int y) {
    if (right > left)
        dc.FillSolidRect(left, y, right - left, onThisScreen(2), GetSysColor(COLOR_BTNSHADOW));
}

void CHLEListSample::Draw(CDC& dc, const Layout& layout) {
    const CSaveClipRgn saved(&dc);
    dc.SelectObject(&m_font);
    dc.SetTextColor(GetSysColor(COLOR_WINDOWTEXT));
    dc.SetBkMode(TRANSPARENT);
    const int xNumber = layout.left + ToPixels(m_slot.position);
    const int xText = layout.left + ToPixels(m_slot.position + m_slot.distance);
    int y = layout.top;
    for (const CString& strLine : m_lines) {
        const CSize size = dc.GetTextExtent(strLine);
        // Centres the text on the bar, whose middle lies half its thickness below y.
        dc.TextOut(xNumber, y + onThisScreen(1) - size.cy / 2, strLine);
        // The bar starts at the text position, or behind the number if that is so wide that it
        // reaches further.
        DrawBar(dc, std::max<int>(xNumber + size.cx + onThisScreen(2), xText), layout.right, y);
        DrawBar(dc, layout.left + ToPixels(m_slot.left), layout.right, y + layout.lineStep);
        y += layout.paragraphStep;
    }
}

// ---- the button ----

void CHLEBulletRadioButton::SetSlot(const CHLEBulletSlot& slot) {
    // The slot is stored even before the window exists; only the repainting needs a window.
    if (m_sample.SetSlot(slot, 9) && m_hWnd)
        Invalidate(FALSE);
}

// The window's text is for screen readers; the sample takes its place.
void CHLEBulletRadioButton::DrawCaption(CDC& dc, CRect) {
    // The last of the six bars is at 2 * 28 + 12 = 68 and is 2 thick, which makes the height 70.
    const int margin = onThisScreen(13), height = onThisScreen(70);
    CRect client;
    GetClientRect(client);
    CRect clip = client;
    clip.DeflateRect(onThisScreen(10), onThisScreen(6));
    dc.IntersectClipRect(clip);
    const CHLEBulletSlot& slot = GetSlot();
    if (slot.kind == LLE_LIST_NONE) {
        CFont font;
        font.CreatePointFont(120, u"Arial");
        const CSaveClipRgn saved(&dc);
        dc.SelectObject(&font);
        dc.DrawText(HLELoadString(IDS_BULNUM_NONE), clip, DT_SINGLELINE | DT_CENTER | DT_VCENTER);
        return;
    }
    // Shifts the sample so that the leftmost indent falls on the margin. Otherwise a deeply
    // indented list would leave the button.
    m_sample.Draw(dc, {.left = margin - CHLEListSample::ToPixels(std::min(slot.position, slot.left)),
                       .right = client.right - margin,
                       .top = (client.Height() - height) / 2,
                       .lineStep = onThisScreen(12),
                       .paragraphStep = onThisScreen(28)});
}

// ---- the preview ----

void CHLEBulNumPreview::SetSlot(const CHLEBulletSlot& slot) {
    if (m_sample.SetSlot(slot, 10))
        Invalidate(FALSE);
}

// The list stands between two plain paragraphs of two lines.
void CHLEBulNumPreview::DrawItem(LPDRAWITEMSTRUCT pItem) {
    // Ten rows, the last at 9 * 10 = 90 and 2 thick, make 92.
    const int margin = onThisScreen(10), step = onThisScreen(10), height = onThisScreen(92);
    CRect area(pItem->rcItem);
    CPaintBuffer dc(*CDC::FromHandle(pItem->hDC), area.Size());
    const CSaveClipRgn saved(&dc);
    dc.FillSolidRect(area, GetSysColor(COLOR_WINDOW));
    dc.Draw3dRect(area, GetSysColor(COLOR_BTNSHADOW), GetSysColor(COLOR_BTNSHADOW));
    const int top = (area.Height() - height) / 2, right = area.right - margin;
    area.DeflateRect(2, 2);
    dc.IntersectClipRect(area);
    // Rows 2 to 7 are left free for the list: three paragraphs of two rows each.
    for (const int nRow : {0, 1, 8, 9})
        CHLEListSample::DrawBar(dc, margin, right, top + nRow * step);
    m_sample.Draw(
        dc,
        {.left = margin, .right = right, .top = top + 2 * step, .lineStep = step, .paragraphStep = 2 * step});
}
