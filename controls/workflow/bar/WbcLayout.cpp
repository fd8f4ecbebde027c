// Where the bar's parts lie: the workflow button with its box, the pager, and the button for the compact
// form.
#include "controls/workflow/bar/Wbc.h"

#include <algorithm>

constexpr LogChannel traceChannel = LogChannel::WorkflowBar;

// Does nothing before the window exists. Afterwards it hands the width in m_nButtonWidth to the
// workflow box and button, the host and the view. OnSize comes last because it measures the
// pager's child, which these calls may have resized.
void CWbc::SetButtonWidth() {
    TRACE_MESSAGE(Detail, "Wbc.SetButtonWidth.");
    if (!m_hWnd)
        return;
    m_boxWorkflow.PlaceWith(m_btnWorkflow, 0, m_nButtonWidth, IsCompact(), m_eMode);
    m_host.SetButtonWidth(m_nButtonWidth, IsCompact(), m_eMode);
    SetViewSize();
    m_btnCompact.SetButtonStyle(CBarButton::arrowButton |
                                (IsCompact() ? CBarButton::arrowDown : CBarButton::arrowUp));
    OnSize();
}

// Includes the gap before the button, so callers add none of their own. OnSize also takes zero as
// the sign to hide the button.
int CWbc::GetCompactButtonRoom() const { return m_eMode == WBC_MODE_123 ? barGap + GetBarArrowWidth() : 0; }

LRESULT CWbc::OnSize() {
    CRect client;
    GetClientRect(&client);
    const CRect child = GetRectInParent(m_pager.GetChild());
    const int left = m_nButtonWidth + barGap, room = GetCompactButtonRoom();
    // The pager gets the child's full width or what the client area leaves, whichever is less, and
    // never a negative width. With a gap of 4, buttons 93 wide and an arrow of 12, left is 97 and
    // room 16, so a client area of 300 leaves 187 for a child of 287.
    const int width = std::max(0, std::min(child.Width(), client.Width() - left - room));
    m_pager.MoveWindow(left, 0, width, child.Height());
    m_pager.Arrange();
    m_btnCompact.SetWindowPos(nullptr, left + width + barGap, 0, GetBarArrowWidth(), child.Height(),
                              SWP_NOZORDER | SWP_NOACTIVATE | (room ? SWP_SHOWWINDOW : SWP_HIDEWINDOW));
    return 0;
}

void CWbc::AnnounceSize() {
    OnSize();
    LONG width = 0, height = 0;
    GetIdealSize(&width, &height);
    Fire_AdviseSize(width, height);
}

HRESULT CWbc::GetIdealSize(LONG* Width, LONG* Height) {
    TRACE_SCOPE("Wbc.GetIdealSize");
    if (!Width || !Height) {
        TRACE_MESSAGE(Error, "Wbc.GetIdealSize: invalid parameter!");
        return trace.LogReturn(E_POINTER);
    }
    // Measures the child in full and ignores the current client width, so a bar that is too narrow
    // still reports what it would need.
    const CRect child = GetRectInParent(m_pager.GetChild());
    *Width = m_nButtonWidth + barGap + child.Width() + GetCompactButtonRoom();
    *Height = child.Height();
    return trace.LogReturn(S_OK);
}

HRESULT CWbc::AdviseSize(LONG Width, LONG Height) {
    TRACE_SCOPE("Wbc.AdviseSize", "lWidth = %i, lHeight = %i", Width, Height);
    if (!m_hWnd) {
        TRACE_MESSAGE(Error, "Wbc.AdviseSize: failed!");
        return trace.LogReturn(E_FAIL);
    }
    const LONG buttons = m_eMode == WBC_MODE_123 ? 3 : 2;
    const LONG steps = m_pager.GetChild().m_hWnd == m_host ? buttons : GetViewStepCount();
    // One gap always stands between the workflow button and the pager, even when the view has no
    // steps.
    const LONG between = GetCompactButtonRoom() + barGap * std::max(steps, 1);
    // The workflow button and the steps share what the gaps leave. With three steps, a gap of 4
    // and an arrow of 12, between is 28, and a width of 400 gives (400 - 28) / 4 = 93. A width
    // below between gives 0.
    m_nButtonWidth = std::min((std::max(Width, between) - between) / (steps + 1), widestBarButton);
    SetButtonWidth();
    return trace.LogReturn(S_OK);
}

// Buttons that are shown already stay where they were scrolled to.
void CWbc::ShowButtons() {
    m_host.SetChild(nullptr, 0);
    if (m_pager.GetChild().m_hWnd != m_host)
        m_pager.SetChild(m_host);
}

void CWbc::ShowView() {
    m_host.SetChild(nullptr, 0);
    // The view is sized before the pager takes it, and announced last, since AnnounceSize measures
    // whatever child the pager holds.
    SetViewSize();
    m_pager.SetChild(m_wndView);
    AnnounceSize();
}

// Null for the buttons, whose messages come the same way.
CItemBox* CWbc::FindBox(HWND hCombo) {
    for (UINT id = IDC_WORKFLOWBOX; id <= IDC_TARGETBOX; ++id)
        if (GetBox(id).GetCombo() == hCombo)
            return &GetBox(id);
    return nullptr;
}

LRESULT CWbc::OnComboPressed(HWND hCombo, BOOL& bHandled) {
    if (CItemBox* const pBox = FindBox(hCombo))
        pBox->OnPressed();
    // Lets the message go on to its normal handling; the box has only looked on.
    bHandled = FALSE;
    return 0;
}

LRESULT CWbc::OnDropDown(WORD wNotifyCode, WORD wID, HWND hCombo, BOOL& bHandled) {
    TRACE_MESSAGE(Detail, "Wbc.OnDropDown.");
    if (CItemBox* const pBox = FindBox(hCombo))
        pBox->FitList(m_nButtonWidth);
    return 0;
}

LRESULT CWbc::OnCloseUp(WORD wNotifyCode, WORD wID, HWND hCombo, BOOL& bHandled) {
    if (CItemBox* const pBox = FindBox(hCombo))
        pBox->OnListClosed();
    bHandled = FALSE;
    return 0;
}
