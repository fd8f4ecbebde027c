/*
 * Shows the settings as a sheet with up to two tabs. The pages belong to the sheet and work on the
 * same settings object, so a change on one is visible to the other. DoModal passes on the mask and
 * picks the pages, OnInitDialog adds a button for the defaults beside the standard ones, and
 * OnDefault reloads the settings and refreshes the pages that already have a window.
 */
#include "controls/scanner/SPCPropertySheet.h"

#include "controls/scanner/ItemLayout.h"
#include "controls/scanner/ResourceIds.h"
#include "controls/scanner/ScannerHelp.h"
#include "controls/scanner/ScannerLists.h"
#include "controls/scanner/ScannerTrace.h"
#include "controls/scanner/SpcTypes.h"
#include "frame/control/Platform.h"

#include <algorithm>

BEGIN_MESSAGE_MAP(CSPCPropertySheet, CPropertySheet)
ON_BN_CLICKED(IDC_SPC_DEFAULT, &CSPCPropertySheet::OnDefault)
ON_WM_HELPINFO()
ON_WM_CONTEXTMENU()
END_MESSAGE_MAP()

CSPCPropertySheet::CSPCPropertySheet(CScannerSettings& settings, UINT nCaptionID, CWnd* pParent)
    : CPropertySheet(nCaptionID, pParent), m_settings(settings), m_pageGeneral(settings),
      m_pageAdvanced(settings) {}

CSPCPropertySheet::~CSPCPropertySheet() {
    TRACE_MESSAGE(Info, "CSPCPropertySheet.~CSPCPropertySheet Return ", 0);
}

INT_PTR CSPCPropertySheet::DoModal(DWORD dwCtrlsMask) {
    TRACE_SCOPE("SPCPropertySheet.DoModal");
    // Must be set before the sheet runs, since a page reads its mask as it opens.
    m_pageGeneral.m_dwCtrlsMask = m_pageAdvanced.m_dwCtrlsMask = dwCtrlsMask;
    // The group bit decides about the whole page: without it, the bits of single general items
    // have no effect.
    if (dwCtrlsMask & SPC_CTRL_GEN)
        AddPage(&m_pageGeneral);
    if (dwCtrlsMask & SPC_CTRL_ADV)
        AddPage(&m_pageAdvanced);
    return trace.LogReturn(CPropertySheet::DoModal());
}

BOOL CSPCPropertySheet::OnInitDialog() {
    TRACE_SCOPE("SPCPropertySheet.OnInitDialog");
    const int gap = ground::onThisScreen(10);
    // OK exists only after this call, and its font and place are needed below.
    const BOOL bResult = CPropertySheet::OnInitDialog();
    CFont* const pFont = GetDlgItem(IDOK)->GetFont();
    const CString strDefault = LoadText(IDS_SPC_DEFAULT);
    CClientDC dc(this);
    // Measured in the font that the button will get; otherwise the width would fit another font.
    CFont* const pFormerFont = dc.SelectObject(pFont);
    CRect rcDefault = GetItemRect(*this, IDOK);
    // At least as wide as OK. With OK at 75 and a gap of 10, a text of 80 gives 100, and a text of
    // 40 gives 75.
    const int nWidth = std::max<int>(rcDefault.Width(), dc.GetTextExtent(strDefault).cx + 2 * gap);
    dc.SelectObject(pFormerFont);
    // Top and bottom stay those of OK. With OK starting at 200, a gap of 10 and a width of 75, the
    // button spans 115 to 190.
    rcDefault.right = rcDefault.left - gap;
    rcDefault.left = rcDefault.right - nWidth;
    m_btnDefault.Create(strDefault, WS_CHILD | WS_VISIBLE | WS_TABSTOP | BS_PUSHBUTTON, rcDefault, this,
                        IDC_SPC_DEFAULT);
    // A newly created button starts with the system font.
    m_btnDefault.SetFont(pFont);
    // Before OK in the tab order.
    m_btnDefault.SetWindowPos(GetDlgItem(IDOK)->GetWindow(GW_HWNDPREV), 0, 0, 0, 0,
                              SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE);
    // Puts the question mark in the title bar, which lets the user ask for help on a control.
    ModifyStyleEx(0, WS_EX_CONTEXTHELP);
    return trace.LogReturn(bResult);
}

// A page that has not been opened yet fills itself when it is.
void CSPCPropertySheet::OnDefault() {
    TRACE_CALL("SPCPropertySheet.OnDefault");
    m_settings.LoadDefaults();
    if (m_pageGeneral.m_hWnd)
        m_pageGeneral.UpdateGenControls();
    if (m_pageAdvanced.m_hWnd)
        m_pageAdvanced.UpdateAdvControls();
}

BOOL CSPCPropertySheet::OnHelpInfo(HELPINFO* pInfo) {
    // For the tab control this reports the request as handled without showing help.
    return pInfo->iCtrlId == AFX_IDC_TAB_CONTROL || g_SheetHelp.OnHelpInfo(*this, *pInfo);
}

void CSPCPropertySheet::OnContextMenu(CWnd* pWnd, CPoint point) {
    // Right-clicks on the tab control are ignored; a null window still goes to the help.
    if (!pWnd || pWnd->GetDlgCtrlID() != AFX_IDC_TAB_CONTROL)
        g_SheetHelp.OnContextMenu(*this, pWnd);
}
