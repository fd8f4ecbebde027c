/*
 * Converts between twips and the text of a field. SetValue formats a length into the field, and
 * GetValue parses whatever the field holds now, without regard to m_nValue. The spin button
 * scrolls its buddy field back to the start after each click.
 */
#include "editor/view/controls/HLEUnitEdit.h"

#include "frame/control/ScopedValue.h"
#include "frame/text/HLEGlobals.h"
#include "frame/text/HLEMeasure.h"

int HLEDefaultUnit() { return HLEGlobals().m_bMetric ? HLE_CENTIMETERS : HLE_INCHES; }

int HLEReadMeasure(const CWnd& field, int nUnit, int& nTwips) {
    CString text;
    field.GetWindowText(text);
    // Set first, so that the caller gets 0 when the parser finds no length.
    nTwips = 0;
    return HLEParseMeasure(text, nUnit, &nTwips);
}

void CHLEUnitEdit::SetValue(int nTwips) {
    m_nValue = nTwips;
    // SetWindowText sends EN_CHANGE before it returns, so the flag is still set when the parent
    // handles it.
    const CScopedValue setting(m_bSettingText, TRUE);
    SetWindowText(nTwips != 0 || m_bShowZero ? HLEFormatMeasure(nTwips, m_nUnit, m_nDecimals) : CString());
}

int CHLEUnitEdit::GetValue(int& nTwips) const { return HLEReadMeasure(*this, m_nUnit, nTwips); }

BEGIN_MESSAGE_MAP(CHLEUnitSpinCtrl, CSpinButtonCtrl)
ON_WM_LBUTTONUP()
END_MESSAGE_MAP()

// In a narrow field the number stays in view, not the unit's name.
void CHLEUnitSpinCtrl::OnLButtonUp(UINT nFlags, CPoint point) {
    CSpinButtonCtrl::OnLButtonUp(nFlags, point);
    if (const CWnd* pBuddy = GetBuddy()) {
        pBuddy->SendMessage(EM_SETSEL, 0, 0);
        pBuddy->SendMessage(EM_SCROLLCARET);
    }
}
