/*
 * Keeps one line description for each style it offers and lets three pickers edit the one at
 * m_nStyle. A choice in the style list switches to another description and loads the other two
 * pickers from it; a choice of width or colour is written into the current description. Attach has
 * to come before Fill, because it ties the pickers to their windows, and the owner must hand its
 * WM_COMMAND to OnCommand.
 */
#include "editor/dialogs/HLELineChooser.h"

#include "editor/dialogs/HLEDialog.h"

#include <algorithm>

static constexpr int onePoint = 20;
// In ascending order, because SelectWidthUpTo searches from the last row down.
static constexpr int widths[] = {5, 10, 15, 20, 30, 45, 60, 90, 120};

CHLELineChooser::CHLELineChooser(COLORREF color)
    : m_styles{{LLE_LINE_SINGLE, onePoint, color},
               {LLE_LINE_DOTTED, onePoint, color},
               {LLE_LINE_DASHED, onePoint, color},
               {LLE_LINE_DOUBLE, onePoint, color}} {}

void CHLELineChooser::Attach(CDataExchange* pDX, int nStyleID, int nColorID, int nWidthID) {
    DDX_Control(pDX, nStyleID, m_listStyle);
    DDX_Control(pDX, nColorID, m_comboColor);
    DDX_Control(pDX, nWidthID, m_comboWidth);
}

void CHLELineChooser::Fill(int nWidest) {
    // The rows point into m_styles, so this object must not move while the list is in use.
    // OnCommand takes the row as the array index, so the rows must also keep this order.
    for (CHLELineDesc& style : m_styles)
        m_listStyle.SetItemDataPtr(m_listStyle.AddString(u""), &style);
    for (const int nWidth : widths)
        if (nWidth <= nWidest)
            m_comboWidth.AddWidth(nWidth);
    m_comboWidth.SetExtendedUI();
    m_comboWidth.SetItemHeight(-1, UINT(m_comboWidth.GetItemHeight(0)));
    m_comboColor.Fill(TRUE, TRUE);
    HLEUsePlainHeight(m_comboColor);
    ShowStyle();
}

bool CHLELineChooser::SetLine(const LLELineDesc& line) {
    const auto style = std::ranges::find(m_styles, line.style, &LLELineDesc::style);
    if (style == std::end(m_styles))
        return false;
    *style = line;
    m_nStyle = int(style - m_styles);
    ShowStyle();
    return true;
}

// For 50 twips the search ends at the row of 45. The first row is taken even if it is wider, and
// an empty list gives -1, which selects nothing.
void CHLELineChooser::SelectWidthUpTo(int nTwips) {
    int nItem = m_comboWidth.GetCount() - 1;
    while (nItem > 0 && int(m_comboWidth.GetItemData(nItem)) > nTwips)
        --nItem;
    m_comboWidth.SetCurSel(nItem);
}

void CHLELineChooser::ShowStyle() {
    m_listStyle.SetCurSel(m_nStyle);
    m_comboWidth.m_pLine = &GetLine();
    if (m_comboWidth.SelectWidth(GetLine().width) < 0)
        SelectWidthUpTo(GetLine().width);
    m_comboColor.SetColor(GetLine().colour);
    RedrawSamples();
}

void CHLELineChooser::RedrawSamples() {
    m_listStyle.Invalidate(FALSE);
    m_comboWidth.Invalidate(FALSE);
}

bool CHLELineChooser::OnCommand(WPARAM wParam, LPARAM lParam) {
    const auto is = [&](const CWnd& picker, UINT nCode) {
        return lParam && HWND(lParam) == picker.m_hWnd && HIWORD(wParam) == nCode;
    };
    if (is(m_listStyle, LBN_SELCHANGE)) {
        // Without a selection GetCurSel gives -1, which must not become an index into m_styles.
        m_nStyle = std::max(m_listStyle.GetCurSel(), 0);
        ShowStyle();
        return true;
    }
    if (is(m_comboWidth, CBN_SELENDOK))
        m_styles[m_nStyle].width = GetComboSelItemData(m_comboWidth);
    else if (is(m_comboColor, CBN_SELENDOK))
        m_styles[m_nStyle].colour = COLORREF(GetComboSelItemData(m_comboColor));
    else
        return false;
    RedrawSamples();
    return true;
}
