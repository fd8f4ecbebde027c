/*
 * Draws the items of both lists through DrawLineItem, as a frame for the selection, an optional
 * label and a sample line. The width box makes a line for each drawing from the item's twips and
 * the owner's style and colour, and labels it with the item's text. The style list uses the line
 * its item points to, without a label, so that line must live as long as the item.
 */
#include "editor/view/controls/HLELinePickers.h"

#include "editor/view/controls/EditorFonts.h"
#include "frame/control/Platform.h"
#include "toolkit/support/PixelUtils.h"

namespace {

constexpr int ITEM_HEIGHT = 23, LABEL_WIDTH = 35, TWIPS_PER_POINT = 20;
constexpr COLORREF SELECTION_COLOUR = RGB(0, 0, 255);

// A sample of the line, if there is one, behind the label, if there is one.
void DrawLineItem(const DRAWITEMSTRUCT& item, const CHLELineDesc* pLine, const CString& label) {
    CDC& dc = *CDC::FromHandle(item.hDC);
    const CSaveClipRgn saved(&dc);
    CRect rect(item.rcItem);
    dc.FillSolidRect(rect, ::GetSysColor(COLOR_WINDOW));
    dc.SetTextColor(::GetSysColor(COLOR_WINDOWTEXT));
    if (item.itemState & ODS_FOCUS)
        dc.DrawFocusRect(rect);
    rect.DeflateRect(1, 1);
    if (item.itemState & ODS_SELECTED)
        dc.Draw3dRect(rect, SELECTION_COLOUR, SELECTION_COLOUR);
    rect.DeflateRect(1, 2);

    if (!label.IsEmpty()) {
        // Static, so it is created at the first label and stays valid while a context has it
        // selected.
        static CScreenFont font(_T("Arial"), 8);
        dc.SelectObject(&font);
        dc.SetBkMode(TRANSPARENT);
        const int nWidth = ground::onThisScreen(LABEL_WIDTH);
        CRect labelRect(rect.left + 2, rect.top, rect.left + nWidth - 2, rect.bottom);
        dc.DrawText(label, labelRect, DT_RIGHT | DT_VCENTER | DT_SINGLELINE);
        // The label has a strip of fixed width, so the samples start at the same place whatever
        // its length.
        rect.left += nWidth;
    }
    if (pLine)
        HLEDrawLineCentered(pLine, TRUE, &dc, rect.left + 5, rect.top, rect.right - 5, rect.bottom);
}

} // namespace

int CHLELineSizeCombo::AddWidth(int nTwips) {
    constexpr LPCWSTR quarters[] = {u"", u" ¼", u" ½", u" ¾"};
    CString label;
    if (nTwips >= TWIPS_PER_POINT)
        label.Format(_T("%d"), nTwips / TWIPS_PER_POINT);
    // The rest is rounded down to quarters: 30 twips leave 10, and 10 * 4 / 20 picks the half, for
    // "1 ½ pt". 5 twips have no whole number and show the quarter alone.
    label += quarters[std::max(nTwips, 0) % TWIPS_PER_POINT * 4 / TWIPS_PER_POINT];
    const int nIndex = AddString(label + _T(" pt"));
    // AddString reports errors as negative numbers, CB_ERR or CB_ERRSPACE, and these are returned
    // as they are.
    return nIndex >= 0 && SetItemData(nIndex, DWORD_PTR(nTwips)) == CB_ERR ? CB_ERR : nIndex;
}

int CHLELineSizeCombo::SelectWidth(int nTwips) {
    // Needs the widths in ascending order: among 10, 20 and 40, a width of 25 selects 40.
    for (int nIndex = 0; nIndex < GetCount(); ++nIndex)
        if (int(GetItemData(nIndex)) >= nTwips)
            return SetCurSel(nIndex);
    return -1;
}

void CHLELineSizeCombo::DrawItem(LPDRAWITEMSTRUCT pItem) {
    // An index of -1 means that there is no item, so its data and text must not be read.
    if (!m_pLine || int(pItem->itemID) < 0)
        return;
    const CHLELineDesc line(m_pLine->style, int(pItem->itemData), m_pLine->colour);
    CString label;
    GetLBText(int(pItem->itemID), label);
    DrawLineItem(*pItem, &line, label);
}

void CHLELineSizeCombo::MeasureItem(LPMEASUREITEMSTRUCT pItem) {
    pItem->itemHeight = UINT(ground::onThisScreen(ITEM_HEIGHT));
}

void CHLELineStyleList::DrawItem(LPDRAWITEMSTRUCT pItem) {
    const bool bItem = int(pItem->itemID) >= 0;
    // An empty list is drawn too, with index -1, so that its background and focus frame appear;
    // its data is not used as a pointer then.
    DrawLineItem(*pItem, bItem ? reinterpret_cast<const CHLELineDesc*>(pItem->itemData) : nullptr, {});
}

void CHLELineStyleList::MeasureItem(LPMEASUREITEMSTRUCT pItem) {
    pItem->itemHeight = UINT(ground::onThisScreen(ITEM_HEIGHT));
}
