#include "controls/workflow/bar/BarButtonHost.h"

#include "frame/control/TraceScope.h"

constexpr LogChannel traceChannel = LogChannel::WorkflowBar;

namespace {
constexpr UINT stepButtons[] = {IDC_SOURCEBUTTON, IDC_PROCESSBUTTON, IDC_TARGETBUTTON};
}

LRESULT CBarButtonHost::OnCreate(UINT uMsg, WPARAM wParam, LPARAM lParam, BOOL& bHandled) {
    RECT place{};
    for (const UINT id : stepButtons)
        if (!GetButton(id).Create(m_hWnd, place, nullptr, WS_CHILD | WS_VISIBLE, 0, id) ||
            !GetBox(id + boxIdOffset).Create(m_hWnd, id + boxIdOffset))
            return -1;
    return 0;
}

LRESULT CBarButtonHost::OnPaint(UINT uMsg, WPARAM context, LPARAM lParam, BOOL& bHandled) {
    PaintWindow(*this, context, [&](HDC hdc, const CRect& invalid) {
        CRect client;
        GetClientRect(&client);
        PaintCustom({{m_hWnd, IDC_BUTTONHOST, NM_CUSTOMDRAW},
                     CDDS_PREPAINT,
                     hdc,
                     client,
                     WBC_IS_BACKGROUND,
                     CDIS_DEFAULT,
                     0},
                    [&](NMCUSTOMDRAW& request) {
                        return SendMessage(WM_NOTIFY, IDC_BUTTONHOST, reinterpret_cast<LPARAM>(&request));
                    });
    });
    return 0;
}

void CBarButtonHost::SetButtonWidth(LONG lWidth, BOOL bCompact, WBCMODE eMode) {
    TRACE_MESSAGE(Detail, "CWbc::CBarButtonHost.SetButtonWidth: <lWidth = ", lWidth,
                  "> <bCompact = ", bCompact, "> <eMode = ", eMode, ">");
    m_eMode = eMode;
    int left = 0;
    for (const UINT id : stepButtons) {
        GetBox(id + boxIdOffset).PlaceWith(GetButton(id), left, lWidth, bCompact, eMode);
        if (HasStep(id))
            left += lWidth + barGap;
    }
    ShowChildren();
    SetWindowPos(nullptr, 0, 0, left - barGap, GetRectInParent(GetBox(IDC_TARGETBOX)).bottom,
                 SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
}

void CBarButtonHost::SetChild(HWND hWnd, UINT iPos) {
    TRACE_MESSAGE(Detail, "CWbc::CBarButtonHost.SetChild: <hWnd = ", LONG(LONG_PTR(hWnd)), "> <iPos = ", iPos,
                  ">");
    m_wndSubstitute.ShowWindow(SW_HIDE);
    const bool replaces = hWnd && iPos >= IDC_SOURCEBUTTON && iPos <= IDC_TARGETBUTTON && HasStep(iPos);
    m_wndSubstitute = replaces ? hWnd : nullptr;
    m_nReplaced = replaces ? iPos : 0;
    if (replaces)
        m_wndSubstitute.SetParent(m_hWnd);
    ShowChildren();
}

void CBarButtonHost::ShowChildren() {
    for (const UINT id : stepButtons) {
        const int command = HasStep(id) && id != m_nReplaced ? SW_SHOWNA : SW_HIDE;
        GetButton(id).ShowWindow(command);
        GetBox(id + boxIdOffset).ShowWindow(command);
    }
    if (m_nReplaced)
        m_wndSubstitute.SetWindowPos(nullptr, GetRectInParent(GetButton(m_nReplaced)).left, 0, 0, 0,
                                     SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE | SWP_SHOWWINDOW);
}
