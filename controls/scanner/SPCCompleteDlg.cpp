/*
 * Runs the single settings dialog by passing its messages to two inherited handlers, one for the
 * general and one for the advanced items, which both work on this window and the same settings. On
 * opening, the controls are bound, then filled, and then the unwanted ones are removed and the
 * window is fitted to the rest. A change that a handler reports marks the settings as modified and
 * enables Apply; OK and Apply save them.
 */
#include "controls/scanner/SPCCompleteDlg.h"

#include "controls/scanner/ItemLayout.h"
#include "controls/scanner/ResourceIds.h"
#include "controls/scanner/ScannerHelp.h"
#include "controls/scanner/ScannerTrace.h"
#include "controls/scanner/SpcTypes.h"
#include "frame/control/Platform.h"

#include <algorithm>

BEGIN_MESSAGE_MAP(CSPCCompleteDlg, CDialog)
ON_WM_HSCROLL()
ON_BN_CLICKED(IDOK, &CSPCCompleteDlg::OnBnOKClicked)
ON_BN_CLICKED(IDC_SPC_APPLY, &CSPCCompleteDlg::OnBnApplyClicked)
ON_BN_CLICKED(IDC_SPC_DEFAULT, &CSPCCompleteDlg::OnBnDefaultClicked)
ON_WM_HELPINFO()
ON_WM_CONTEXTMENU()
END_MESSAGE_MAP()

CSPCCompleteDlg::CSPCCompleteDlg(CScannerSettings& settings, DWORD dwCtrlsMask, CWnd* pParent)
    : CDialog(IDD_SPC_COMPLETE, pParent), CBaseAdvHandler(*this, "SPCCompleteDlg", settings),
      CBaseGeneralHandler(*this, settings), m_settings(settings), m_dwCtrlsMask(dwCtrlsMask) {
    TRACE_SCOPE("CSPCCompleteDlg.CSPCCompleteDlg");
}

CSPCCompleteDlg::~CSPCCompleteDlg() { TRACE_MESSAGE(Info, "CSPCCompleteDlg.~CSPCCompleteDlg Return ", 0); }

void CSPCCompleteDlg::DoDataExchange(CDataExchange* pDX) {
    BindGenControls(pDX);
    BindAdvControls(pDX);
}

BOOL CSPCCompleteDlg::OnInitDialog() {
    TRACE_MESSAGE(Detail, "SPCCompleteDlg.OnInitDialog.");
    // The base call runs DoDataExchange, which binds the controls that the next two calls fill.
    CDialog::OnInitDialog();
    UpdateGenControls();
    UpdateAdvControls();
    RepositionItems();
    return TRUE;
}

// Closes up the left column first, because the frame, the buttons and the window are all placed by
// where that column ends.
void CSPCCompleteDlg::RepositionItems() {
    TRACE_MESSAGE(Detail, "SPCCompleteDlg.RepositionItems.");
    const CRect rcHeading = GetItemRect(*this, IDC_SPC_GENERAL_HEADING);
    // In this one window the hidden general rows pull the advanced ones up as well; the second
    // call starts from those new positions.
    RepositionGenItems(*this, m_dwCtrlsMask);
    RepositionAdvItems(*this, m_dwCtrlsMask);

    CRect rcColumn = GetShownBounds(*this, IDC_SPC_AREA_FRAME);
    rcColumn.UnionRect(CRect(rcColumn), GetItemRect(*this, IDC_SPC_DROPOUT)); // its row keeps its place
    const CRect rcFrame = GetItemRect(*this, IDC_SPC_AREA_FRAME), rcApply = GetItemRect(*this, IDC_SPC_APPLY);
    CSize offset;
    if (m_dwCtrlsMask & SPC_CTRL_SCANAREA) {
        // The frame ends with the left column, unless its contents need more.
        offset.cy = std::max(0, rcColumn.bottom - rcFrame.bottom);
        GetDlgItem(IDC_SPC_AREA_FRAME)
            ->SetWindowPos(nullptr, 0, 0, rcFrame.Width(), rcFrame.Height() + offset.cy,
                           SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
    } else {
        // Without the scan area the right-hand column goes away, and the buttons move beneath the
        // left one.
        const int gap = ground::onThisScreen(16);
        for (const int nID :
             {IDC_SPC_AREA_FRAME, IDC_SPC_MARGINS_LABEL, IDC_SPC_LEFT_LABEL, IDC_SPC_LEFT, IDC_SPC_TOP_LABEL,
              IDC_SPC_TOP, IDC_SPC_RIGHT_LABEL, IDC_SPC_RIGHT, IDC_SPC_BOTTOM_LABEL, IDC_SPC_BOTTOM})
            HideItem(*this, nID);
        // Aligns the right edge of Apply with that of the dropout list. With edges at 600 and 280,
        // all buttons go 320 to the left.
        offset = CSize(GetItemRect(*this, IDC_SPC_DROPOUT).right - rcApply.right,
                       rcColumn.bottom + gap - rcApply.top);
    }
    // One offset for all four, so the spaces between them stay as they are.
    for (const int nID : {IDC_SPC_DEFAULT, IDOK, IDCANCEL, IDC_SPC_APPLY})
        MoveItem(*this, nID, offset);

    // rcApply was taken before the move, hence the added offset.
    CRect rcWindow(0, 0, rcApply.right + offset.cx + rcHeading.left,
                   rcApply.bottom + offset.cy + rcHeading.left);
    // Turns the client size into a window size with caption and borders. This can make left and
    // top negative, so only width and height are used below.
    AdjustWindowRectEx(&rcWindow, GetStyle(), FALSE, GetExStyle());
    SetWindowPos(nullptr, 0, 0, rcWindow.Width(), rcWindow.Height(),
                 SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
    // Comes last, as centring depends on the final size.
    CenterWindow();
}

// The handlers are asked first, and what they take does not reach the message map. OK, Apply and
// the default button get to their methods through the base call, which is skipped while there is
// no window.
BOOL CSPCCompleteDlg::OnCommand(WPARAM wParam, LPARAM lParam) {
    const UINT nID = LOWORD(wParam), nCode = HIWORD(wParam);
    if (OnAdvCommand(nID, nCode))
        EnableGenControls(); // they follow the start mode and the colour mode
    else if (!OnGenCommand(nID, nCode))
        return m_hWnd && CDialog::OnCommand(wParam, lParam);
    SetModified();
    return TRUE;
}

void CSPCCompleteDlg::OnHScroll(UINT nSBCode, UINT nPos, CScrollBar* pScrollBar) {
    if (OnGenScroll(pScrollBar))
        SetModified();
}

void CSPCCompleteDlg::SetModified() {
    // The plain API calls below merely fail without a window, so the flag is set in any case.
    m_settings.m_bModified = true;
    ::EnableWindow(::GetDlgItem(m_hWnd, IDC_SPC_APPLY), TRUE);
}

void CSPCCompleteDlg::OnBnOKClicked() {
    TRACE_MESSAGE(Detail, "SPCCompleteDlg.OnBnOKClicked.");
    m_settings.SaveSettings();
    EndDialog(IDOK);
}

void CSPCCompleteDlg::OnBnApplyClicked() {
    TRACE_MESSAGE(Detail, "SPCCompleteDlg.OnBnApplyClicked.");
    // The focus has to leave Apply before it is disabled, or the keyboard would be left on a
    // control that takes no input.
    GotoDlgCtrl(GetDlgItem(IDOK));
    GetDlgItem(IDC_SPC_APPLY)->EnableWindow(FALSE);
    m_settings.SaveSettings();
}

void CSPCCompleteDlg::OnBnDefaultClicked() {
    TRACE_MESSAGE(Detail, "SPCCompleteDlg.OnBnDefaultClicked.");
    // The controls do not follow the settings by themselves, so both handlers are told to show the
    // new values.
    m_settings.LoadDefaults();
    UpdateGenControls();
    UpdateAdvControls();
}

BOOL CSPCCompleteDlg::OnHelpInfo(HELPINFO* pInfo) { return g_CompleteDlgHelp.OnHelpInfo(*this, *pInfo); }

void CSPCCompleteDlg::OnContextMenu(CWnd* pWnd, CPoint point) {
    g_CompleteDlgHelp.OnContextMenu(*this, pWnd);
}
