/*
 * Carries the general scanner items, from brightness to paper and feeding, between the dialog and
 * the settings. UpdateGenControls fills the bound controls from the settings; afterwards
 * OnGenCommand and OnGenScroll turn notifications into changes of the settings. Brightness and
 * contrast share one helper type whose references lead straight into the settings. A change of
 * paper source or size ends in UpdateOrientationButtons, which may turn the paper and then
 * refreshes what is enabled. m_bFilling marks changes made by the code itself, so that they are
 * not taken for input.
 */
#include "controls/scanner/BaseGeneralHandler.h"

#include "controls/scanner/CustomPSDlg.h"
#include "controls/scanner/ResourceIds.h"
#include "controls/scanner/ScannerLists.h"
#include "controls/scanner/ScannerTrace.h"
#include "frame/control/ScopedValue.h"

// Has to run before the other methods touch the controls. Slider, field and button go into one
// group for each level, while the automatic box stays separate because contrast has none.
void CBaseGeneralHandler::BindGenControls(CDataExchange* pDX) {
    DDX_Control(pDX, IDC_SPC_BRIGHTNESS, m_brightness.slider);
    DDX_Control(pDX, IDC_SPC_BRIGHTNESS_EDIT, m_brightness.edit);
    DDX_Control(pDX, IDC_SPC_DEFBRIGHTNESS, m_brightness.buttonDefault);
    DDX_Control(pDX, IDC_SPC_AUTOBRIGHTNESS, m_checkAutoBrightness);
    DDX_Control(pDX, IDC_SPC_CONTRAST, m_contrast.slider);
    DDX_Control(pDX, IDC_SPC_CONTRAST_EDIT, m_contrast.edit);
    DDX_Control(pDX, IDC_SPC_DEFCONTRAST, m_contrast.buttonDefault);
    DDX_Control(pDX, IDC_SPC_PAPERSOURCE, m_comboPaperSource);
    DDX_Control(pDX, IDC_SPC_PAPERSIZE, m_comboPaperSize);
    DDX_Control(pDX, IDC_SPC_PORTRAIT, m_radioPortrait);
    DDX_Control(pDX, IDC_SPC_LANDSCAPE, m_radioLandscape);
    DDX_Control(pDX, IDC_SPC_RESOLUTION, m_comboResolution);
    DDX_Control(pDX, IDC_SPC_ORIENTATION, m_comboOrientation);
    DDX_Control(pDX, IDC_SPC_ADF, m_comboADF);
}

void CBaseGeneralHandler::UpdateGenControls() {
    TRACE_CALL("BaseGeneralHandler.UpdateGenControls");
    // Filling the number fields raises EN_CHANGE. Without the flag, the default shown during
    // automatic brightness would be read back as a typed number and replace SCAN_AUTOBRIGHTNESS in
    // the settings.
    const CScopedValue filling(m_bFilling, true);
    m_owner.SetDlgItemText(IDC_SPC_MODEL, m_settings.m_strScannerText1);
    m_owner.SetDlgItemText(IDC_SPC_DRIVER, m_settings.m_strScannerText2);
    m_brightness.Fill();
    m_checkAutoBrightness.SetCheck(m_settings.m_nBrightness == SCAN_AUTOBRIGHTNESS);
    m_contrast.Fill();
    m_settings.LoadGenCombos(m_comboPaperSource, m_comboResolution, m_comboOrientation, m_comboADF);
    m_settings.LoadPaperSize(m_comboPaperSize);
    for (CComboBox* pCombo :
         {&m_comboPaperSource, &m_comboResolution, &m_comboOrientation, &m_comboPaperSize})
        SizeComboBox(*pCombo);
    m_radioPortrait.SetCheck(m_settings.m_bPortrait);
    m_radioLandscape.SetCheck(!m_settings.m_bPortrait);
    // Needs the loaded list, as it may select its first row.
    UpdateADFCombo();
    // Comes last because it depends on the number of entries in the lists and on the settings
    // corrected above.
    EnableGenControls();
}

void CBaseGeneralHandler::EnableGenControls() {
    TRACE_CALL("BaseGeneralHandler.EnableGenControls");
    const bool bFree = !m_settings.IsLocked();
    // The manual controls rest while brightness is automatic; the box below stays available to
    // switch that off.
    m_brightness.Enable(bFree && m_settings.m_nBrightness != SCAN_AUTOBRIGHTNESS);
    m_checkAutoBrightness.EnableWindow(bFree && !m_settings.m_bNoBrightness &&
                                       m_settings.m_bAutoBrightnessSupported);
    // The colour mode is not edited in this class, so whoever changes it has to call this method
    // again.
    m_contrast.Enable(bFree && m_settings.m_nColorMode != SCAN_BLACKWHITE);
    // A list with one entry offers no choice and is greyed.
    for (CComboBox* pCombo :
         {&m_comboPaperSource, &m_comboPaperSize, &m_comboResolution, &m_comboOrientation})
        pCombo->EnableWindow(bFree && pCombo->GetCount() > 1);
    m_comboADF.EnableWindow(bFree && HasFeeder() && m_comboADF.GetCount() > 0);
    const PAPERORIENTATION allowed = m_settings.GetSupportOrientation();
    m_radioPortrait.EnableWindow(bFree && allowed.bPortrait);
    m_radioLandscape.EnableWindow(bFree && allowed.bLandscape);
}

// Runs the handler whose row matches both the control and the code. Nothing runs while m_bFilling
// is set.
bool CBaseGeneralHandler::OnGenCommand(UINT nID, UINT nCode) {
    static constexpr struct {
        UINT nID;
        UINT nCode;
        void (CBaseGeneralHandler::*handle)();
    } rows[] = {
        {IDC_SPC_DEFBRIGHTNESS, BN_CLICKED, &CBaseGeneralHandler::OnBnClickedSpcButtonDefBrightness},
        {IDC_SPC_DEFCONTRAST, BN_CLICKED, &CBaseGeneralHandler::OnBnClickedSpcButtonDefContrast},
        {IDC_SPC_AUTOBRIGHTNESS, BN_CLICKED, &CBaseGeneralHandler::OnBnClickedButtonAutoBrightness},
        {IDC_SPC_BRIGHTNESS_EDIT, EN_CHANGE, &CBaseGeneralHandler::OnBrightnessEditChange},
        {IDC_SPC_CONTRAST_EDIT, EN_CHANGE, &CBaseGeneralHandler::OnContrastEditChange},
        {IDC_SPC_PAPERSOURCE, CBN_SELCHANGE, &CBaseGeneralHandler::OnChangePaperSource},
        {IDC_SPC_PAPERSIZE, CBN_SELCHANGE, &CBaseGeneralHandler::OnChangePaperSize},
        {IDC_SPC_RESOLUTION, CBN_SELCHANGE, &CBaseGeneralHandler::OnChangeResolution},
        {IDC_SPC_ORIENTATION, CBN_SELCHANGE, &CBaseGeneralHandler::OnChangeOrientation},
        {IDC_SPC_ADF, CBN_SELCHANGE, &CBaseGeneralHandler::OnChangeADF},
        {IDC_SPC_PORTRAIT, BN_CLICKED, &CBaseGeneralHandler::OnBnClickedRadioPortrait},
        {IDC_SPC_LANDSCAPE, BN_CLICKED, &CBaseGeneralHandler::OnBnClickedRadioLandscape},
    };
    for (const auto& row : rows) {
        if (row.nID != nID || row.nCode != nCode || m_bFilling)
            continue;
        // Handlers rewrite fields that notify in turn. The flag makes those nested calls return
        // false, also while the dialog for a custom size is open.
        const CScopedValue filling(m_bFilling, true);
        (this->*row.handle)();
        return true;
    }
    return false;
}

// ---- brightness and contrast ----

void CBaseGeneralHandler::CLevelControls::Fill() {
    // The largest LONG, 2147483647, has ten digits.
    constexpr int longestNumber = 10;
    // The range has to be set before Show, because a slider clips its position to the range it has
    // at that moment.
    slider.SetRange(0, nMax);
    edit.SetLimitText(longestNumber);
    Show();
}

void CBaseGeneralHandler::CLevelControls::Show() {
    // Only the display falls back to the default; nValue stays automatic.
    slider.SetPos(nValue == SCAN_AUTOBRIGHTNESS ? nDefault : nValue);
    CString text;
    // The text comes from the slider, not from nValue, so both show the same clipped number. With
    // a maximum of 100, a value of 120 appears as 100 in each, while nValue remains 120.
    text.Format(u"%i", slider.GetPos());
    edit.SetWindowText(text);
}

void CBaseGeneralHandler::CLevelControls::Enable(bool bEnable) {
    // The list type is spelled out because pointers to three different classes have no common type
    // to deduce. bNotOffered is a reference, so the current setting counts at every call.
    for (CWnd* pControl : std::initializer_list<CWnd*>{&slider, &buttonDefault, &edit})
        pControl->EnableWindow(bEnable && !bNotOffered);
}

void CBaseGeneralHandler::CLevelControls::OnEditChange() {
    CString text;
    edit.GetWindowText(text);
    // An empty field gives 0 and is accepted as such. An accepted number is not written back, so
    // the caret stays where it is.
    if (const int nTyped = _wtoi(text); nTyped >= 0 && nTyped <= nMax) {
        nValue = nTyped;
        slider.SetPos(nTyped);
    } else {
        // With a maximum of 100, typing 1, 5, 0 stores 1, then 15, and refuses 150. Show then
        // brings back 15, selected so that the next key replaces it. This relies on the flag set
        // in OnGenCommand.
        Show();
        edit.SetSel(0, -1);
    }
}

// Recognises the slider by its address; another sender, or null, gives false. The flag is needed
// because Show rewrites the number field.
bool CBaseGeneralHandler::OnGenScroll(const CWnd* pSender) {
    TRACE_MESSAGE(Detail, "BaseGeneralHandler.OnHScroll.");
    const CScopedValue filling(m_bFilling, true);
    for (CLevelControls* pControls : {&m_brightness, &m_contrast}) {
        if (pSender != &pControls->slider)
            continue;
        pControls->nValue = pControls->slider.GetPos();
        pControls->Show();
        return true;
    }
    return false;
}

void CBaseGeneralHandler::OnBrightnessEditChange() {
    TRACE_CALL("BaseGeneralHandler.OnBrightnessEditChange");
    m_brightness.OnEditChange();
}

void CBaseGeneralHandler::OnContrastEditChange() {
    TRACE_CALL("BaseGeneralHandler.OnContrastEditChange");
    m_contrast.OnEditChange();
}

void CBaseGeneralHandler::OnBnClickedSpcButtonDefBrightness() {
    TRACE_CALL("BaseGeneralHandler.OnBnClickedSpcButtonDefBrightness");
    // The group's nValue refers to this setting, so Show picks up the new value without being
    // told.
    m_settings.m_nBrightness = m_settings.m_nDefBrightness;
    m_brightness.Show();
    TRACE_MESSAGE(Detail, "BaseGeneralHandler.OnBnClickedSpcButtonDefBrightness: DefBrightness = ",
                  m_brightness.slider.GetPos());
}

void CBaseGeneralHandler::OnBnClickedSpcButtonDefContrast() {
    TRACE_CALL("BaseGeneralHandler.OnBnClickedSpcButtonDefContrast");
    m_settings.m_nContrast = m_settings.m_nDefContrast;
    m_contrast.Show();
    TRACE_MESSAGE(
        Detail, "BaseGeneralHandler.OnBnClickedSpcButtonDefContrast: DefContrast = ", m_settings.m_nContrast);
}

void CBaseGeneralHandler::OnBnClickedButtonAutoBrightness() {
    TRACE_CALL("BaseGeneralHandler.OnBnClickedButtonAutoBrightness");
    // Switching to automatic leaves the slider where it is, so switching back restores that
    // position: from 60 to automatic and back gives 60 again.
    m_settings.m_nBrightness =
        m_checkAutoBrightness.GetCheck() ? SCAN_AUTOBRIGHTNESS : m_brightness.slider.GetPos();
    EnableGenControls();
}

// ---- paper ----

void CBaseGeneralHandler::OnChangePaperSource() {
    TRACE_CALL("BaseGeneralHandler.OnChangePaperSource");
    // The source comes first, since the sizes, the feeding mode and the allowed orientations are
    // worked out again for it.
    m_settings.SetPaperSource(SelectedData(m_comboPaperSource));
    m_settings.LoadPaperSize(m_comboPaperSize);
    UpdateADFCombo();
    UpdateOrientationButtons();
}

void CBaseGeneralHandler::OnChangePaperSize() {
    TRACE_CALL("BaseGeneralHandler.OnChangePaperSize");
    // A false result means that the owner's window is gone, so no control may be touched any more.
    if (SelectedData(m_comboPaperSize) == PAPER_CUSTOM && !AskForCustomSize())
        return;
    // The selection is read again because a cancelled dialog has moved it to another size.
    m_settings.m_nPaperSize = SelectedData(m_comboPaperSize);
    m_settings.SetPaperSize();
    UpdateOrientationButtons();
}

bool CBaseGeneralHandler::AskForCustomSize() {
    CCustomPSDlg dialog(&m_owner);
    dialog.SetValues({m_settings.m_nCustomWidth, m_settings.m_nCustomHeight},
                     {m_settings.m_nMaxWidth, m_settings.m_nMaxHeight}, m_settings.m_eUnit);
    const bool bChosen = dialog.DoModal() == IDOK;
    // The owner can be destroyed while the modal dialog runs its message loop, so this test
    // precedes any use of the list.
    if (!m_owner.m_hWnd)
        return false;
    if (bChosen) {
        m_settings.m_nCustomWidth = dialog.GetValues().cx;
        m_settings.m_nCustomHeight = dialog.GetValues().cy;
        // A combo box cannot change the text of an entry in place, so the row is removed and
        // inserted anew at the same position.
        m_comboPaperSize.DeleteString(PAPER_CUSTOM_ROW); // its text shows the size
        m_settings.InsertPaperFormat(m_comboPaperSize, PAPER_CUSTOM_ROW, PAPER_CUSTOM_ROW);
    }
    // Deleting the selected row clears the selection, so it is set again. After a cancel the first
    // valid size is taken, not the one chosen before.
    m_comboPaperSize.SetCurSel(bChosen ? PAPER_CUSTOM_ROW
                                       : m_settings.GetFirstValidPSFromCombo(m_comboPaperSize));
    return true;
}

// Turns the paper where its format allows only the other way.
void CBaseGeneralHandler::UpdateOrientationButtons() {
    const PAPERORIENTATION allowed = m_settings.GetSupportOrientation();
    // If portrait is set but only landscape is allowed, allowed.bPortrait is false and the paper
    // turns to landscape; the opposite case works the same way. If neither is allowed, the result
    // is landscape with both buttons grey.
    if (!(m_settings.m_bPortrait ? allowed.bPortrait : allowed.bLandscape)) {
        m_settings.m_bPortrait = allowed.bPortrait;
        m_settings.ChangeOrientation(m_comboPaperSize);
    }
    m_radioPortrait.SetCheck(m_settings.m_bPortrait);
    m_radioLandscape.SetCheck(!m_settings.m_bPortrait);
    // Follows ChangeOrientation, which is handed this list and may alter its entries.
    SizeComboBox(m_comboPaperSize);
    EnableGenControls();
}

void CBaseGeneralHandler::OnBnClickedRadioPortrait() {
    TRACE_CALL("BaseGeneralHandler.OnBnClickedRadioPortrait");
    TurnPaper(true);
}

void CBaseGeneralHandler::OnBnClickedRadioLandscape() {
    TRACE_CALL("BaseGeneralHandler.OnBnClickedRadioLandscape");
    TurnPaper(false);
}

// The wish is applied first and then checked: UpdateOrientationButtons turns the paper back if the
// format does not allow it.
void CBaseGeneralHandler::TurnPaper(bool bPortrait) {
    m_settings.m_bPortrait = bPortrait;
    m_settings.ChangeOrientation(m_comboPaperSize);
    UpdateOrientationButtons();
}

// ---- the other lists ----

bool CBaseGeneralHandler::HasFeeder() const {
    // Defined by exclusion, so a source of any other kind counts as having a feeder.
    return m_settings.m_nPaperSource != SCAN_FLATBED && m_settings.m_nPaperSource != SCAN_TRANSPARENCY;
}

// Without a feeder the mode returns to the default. Enabling the list is left to
// EnableGenControls, which the callers reach afterwards.
void CBaseGeneralHandler::UpdateADFCombo() {
    TRACE_MESSAGE(Detail, "BaseGeneralHandler.UpdateADFCombo.");
    if (HasFeeder())
        return;
    // SetCurSel sends no CBN_SELCHANGE, so the setting is written by hand.
    m_comboADF.SetCurSel(0);
    m_settings.m_nADFMode = SCAN_FEED_DEFAULT;
}

void CBaseGeneralHandler::OnChangeResolution() {
    TRACE_CALL("BaseGeneralHandler.OnChangeResolution");
    // Goes through a method of the settings, whereas the two handlers below store their value
    // directly.
    m_settings.SetResolution(SelectedData(m_comboResolution));
}

void CBaseGeneralHandler::OnChangeOrientation() {
    TRACE_CALL("BaseGeneralHandler.OnChangeOrientation");
    m_settings.m_nOrientation = SelectedData(m_comboOrientation);
}

void CBaseGeneralHandler::OnChangeADF() {
    TRACE_CALL("BaseGeneralHandler.OnChangeADF");
    m_settings.m_nADFMode = SelectedData(m_comboADF);
}
