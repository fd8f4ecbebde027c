/*
 * Joins two property pages with the handlers of their items and gives them a common way to report
 * and save changes. A page binds and fills its controls when it is first opened, then closes up
 * the rows that its mask leaves out. Commands go to the handler first; one that it takes marks the
 * shared settings as modified and enables the sheet's Apply button, and the rest go on to the base
 * class.
 */
#include "controls/scanner/SPCPropertyPage.h"

#include "controls/scanner/ItemLayout.h"
#include "controls/scanner/ResourceIds.h"
#include "controls/scanner/ScannerHelp.h"
#include "controls/scanner/ScannerTrace.h"

BEGIN_MESSAGE_MAP(CSPCPropertyPage, CPropertyPage)
ON_WM_HELPINFO()
ON_WM_CONTEXTMENU()
END_MESSAGE_MAP()

CSPCPropertyPage::CSPCPropertyPage(CScannerSettings& settings, const char* szName, UINT nTemplateID,
                                   UINT nCaptionID, const CDialogHelp& help)
    : CPropertyPage(nTemplateID, nCaptionID), m_szName(szName), m_settings(settings), m_help(help) {}

void CSPCPropertyPage::SetSettingsModified() {
    // The flag is set even without a window; telling the sheet about the change needs one.
    m_settings.m_bModified = true;
    if (m_hWnd)
        SetModified(TRUE);
}

BOOL CSPCPropertyPage::OnApply() {
    TRACE_MESSAGE(Detail, m_szName, ".OnApply.");
    // The sheet asks each opened page to apply, so with both open the same settings are saved
    // twice in a row.
    m_settings.SaveSettings();
    return CPropertyPage::OnApply();
}

// ---- the general page ----

BEGIN_MESSAGE_MAP(CSPCGeneralPage, CSPCPropertyPage)
ON_WM_HSCROLL()
END_MESSAGE_MAP()

CSPCGeneralPage::CSPCGeneralPage(CScannerSettings& settings)
    : CSPCPropertyPage(settings, "SPCGeneralPage", IDD_SPC_GENERAL, IDS_SPC_GENERAL, g_GeneralPageHelp),
      CBaseGeneralHandler(*this, settings) {}

BOOL CSPCGeneralPage::OnInitDialog() {
    TRACE_MESSAGE(Detail, "SPCGeneralPage.OnInitDialog.");
    // DoDataExchange runs inside this call, so the controls can be filled only afterwards.
    const BOOL bResult = CSPCPropertyPage::OnInitDialog();
    UpdateGenControls();
    RepositionGenItems(*this, m_dwCtrlsMask);
    return bResult;
}

BOOL CSPCGeneralPage::OnSetActive() {
    TRACE_MESSAGE(Detail, "SPCGeneralPage.OnSetActive.");
    // OnInitDialog runs once, but this runs at each switch to the page, so it catches modes
    // changed in the meantime.
    EnableGenControls(); // they follow the start mode and the colour mode of the other page
    return CSPCPropertyPage::OnSetActive();
}

BOOL CSPCGeneralPage::OnCommand(WPARAM wParam, LPARAM lParam) {
    if (!OnGenCommand(LOWORD(wParam), HIWORD(wParam)))
        return m_hWnd && CSPCPropertyPage::OnCommand(wParam, lParam);
    SetSettingsModified();
    return TRUE;
}

// A scroll bar that the handler does not recognize leaves the settings unmarked.
void CSPCGeneralPage::OnHScroll(UINT nSBCode, UINT nPos, CScrollBar* pScrollBar) {
    if (OnGenScroll(pScrollBar))
        SetSettingsModified();
}

// ---- the advanced page ----

CSPCAdvancedPage::CSPCAdvancedPage(CScannerSettings& settings)
    : CSPCPropertyPage(settings, "SPCAdvancedPage", IDD_SPC_ADVANCED, IDS_SPC_ADVANCED, g_AdvancedPageHelp),
      CBaseAdvHandler(*this, m_szName, settings) {}

BOOL CSPCAdvancedPage::OnInitDialog() {
    TRACE_MESSAGE(Detail, "SPCAdvancedPage.OnInitDialog.");
    const BOOL bResult = CSPCPropertyPage::OnInitDialog();
    UpdateAdvControls();
    RepositionAdvItems(*this, m_dwCtrlsMask);
    return bResult;
}

BOOL CSPCAdvancedPage::OnCommand(WPARAM wParam, LPARAM lParam) {
    if (!OnAdvCommand(LOWORD(wParam), HIWORD(wParam)))
        return m_hWnd && CSPCPropertyPage::OnCommand(wParam, lParam);
    // Unlike in the single dialog, the general items are not refreshed here: they are on the other
    // page, which does so when it becomes active.
    SetSettingsModified();
    return TRUE;
}
