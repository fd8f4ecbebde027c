/*
 * Reads, steps and checks the lengths in unit fields, which are twips in the code and the field's
 * own unit on screen. Stepping and validating both read through HLEReadUnitEdit, so an untouched
 * field does not lose precision to its rounded text. What fails a check goes to HLERefuseField,
 * whose overloads end in the one that shows the message and then selects the field.
 */
#include "editor/dialogs/UnitChecks.h"

#include "editor/dialogs/HLEDialog.h"
#include "editor/dialogs/ResourceIds.h"
#include "frame/text/HLEGlobals.h"
#include "frame/text/HLEMeasure.h"
#include "platform/dialogs/MessageBox.h"

static CString FormatLike(const CHLEUnitEdit& edit, int nTwips) {
    return HLEFormatMeasure(nTwips, edit.m_nUnit, edit.m_nDecimals);
}

void HLESetEditUnit(CHLEUnitEdit& edit, int nUnit) {
    edit.m_nUnit = nUnit;
    edit.m_nDecimals = 2;
}

bool HLEIsBlank(const CWnd& field) { return HLEGetText(field).Trim().IsEmpty(); }

int HLEReadUnitEdit(CHLEUnitEdit& edit, int& nTwips) {
    // Typing sets the modify flag, but text put in by code does not, hence the comparison with
    // what m_nValue would show.
    if (edit.GetModify() || HLEGetText(edit) != FormatLike(edit, edit.m_nValue))
        return edit.GetValue(nTwips);
    nTwips = edit.m_nValue;
    return 0;
}

// The spin buttons keep their default range, in which the upper arrow counts down.
bool HLEIsSpinUp(const NMHDR* pSpin) { return reinterpret_cast<const NMUPDOWN*>(pSpin)->iDelta < 0; }

int HLESpinUnitEdit(CHLEUnitEdit& edit, const NMHDR* pSpin, int nLower, int nUpper, int nStep) {
    int nTwips = 0;
    HLEReadUnitEdit(edit, nTwips);
    // Typed text can hold a length of any size, so it is brought within 22 inches either way
    // before the step is worked out.
    nTwips = HLESnapToGrid(std::clamp(nTwips, -HLE_MAX_LENGTH, HLE_MAX_LENGTH), nLower, nUpper,
                           nStep ? nStep : HLEUnitTable[edit.m_nUnit].spinStep, HLEIsSpinUp(pSpin));
    edit.SetValue(nTwips);
    return nTwips;
}

BOOL HLEValidateUnitEdit(CHLEUnitEdit& edit, int nLower, int nUpper, int& nTwips) {
    int nRead = 0;
    if (HLEReadUnitEdit(edit, nRead) == HLE_READ_INVALID)
        return HLERefuseField(edit, IDS_MSG_NOT_A_LENGTH);
    if (nRead < nLower || nRead > nUpper)
        return HLERefuseField(edit, IDS_MSG_OUT_OF_RANGE, FormatLike(edit, nLower), FormatLike(edit, nUpper));
    // Written only on success; a refused field leaves the caller's value as it was.
    nTwips = nRead;
    return TRUE;
}

BOOL HLERefuseField(CWnd& field, UINT nMessageID) { return HLERefuseField(field, nMessageID, u"", u""); }

BOOL HLERefuseField(CWnd& field, UINT nMessageID, const CString& strLower, const CString& strUpper) {
    CString strMessage;
    AfxFormatString2(strMessage, nMessageID, strLower, strUpper);
    HLEMessageBox(strMessage, MB_ICONEXCLAMATION, 0);
    // Comes after the message box, which takes the focus while it is open.
    HLESelectField(field);
    return FALSE;
}

BOOL HLERefuseField(CWnd& field, UINT nMessageID, int nLower, int nUpper) {
    CString strLower, strUpper;
    strLower.Format(u"%d", nLower);
    strUpper.Format(u"%d", nUpper);
    return HLERefuseField(field, nMessageID, strLower, strUpper);
}

void HLESelectField(CWnd& field) {
    if (!field.m_hWnd)
        return;
    field.SetFocus();
    // The text of a combo box is in a child window, which EM_SETSEL sent to the combo box itself
    // would not reach.
    if (auto* pCombo = dynamic_cast<CComboBox*>(&field)) {
        pCombo->SetEditSel(0, -1);
    } else {
        field.SendMessage(EM_SETSEL, 0, -1);
        field.SendMessage(EM_SCROLLCARET);
    }
}
