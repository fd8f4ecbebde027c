/*
 * Makes a button repeat its command for as long as it is held down. A press starts a timer whose
 * first wait is the double-click time, and each tick that still finds the button held sends the
 * parent another command. The first tick that finds it released stops the timer.
 */
#include "editor/proofing/charmap/CharMapBar.h"
#include "frame/control/TraceScope.h"
#include "platform/user/System.h"

constexpr LogChannel traceChannel = LogChannel::Editor;

namespace {

constexpr UINT_PTR repeatTimer = 666;
constexpr UINT repeatPeriod = 100;

} // namespace

BEGIN_MESSAGE_MAP(CCharMapBar::CRepeaterButton, CBmpButton)
ON_WM_LBUTTONDOWN()
ON_WM_TIMER()
ON_WM_ENABLE()
ON_WM_DESTROY()
END_MESSAGE_MAP()

void CCharMapBar::CRepeaterButton::OnLButtonDown(UINT nFlags, CPoint point) {
    TRACE_MESSAGE(Detail, "CharMapBar::CRepeaterButton.OnLButtonDown.");
    SetTimer(repeatTimer, ::GetDoubleClickTime(), nullptr);
    CBmpButton::OnLButtonDown(nFlags, point);
}

void CCharMapBar::CRepeaterButton::OnTimer(UINT_PTR nIDEvent) {
    TRACE_MESSAGE(Detail, "CharMapBar::CRepeaterButton.OnTimer.");
    if (nIDEvent != repeatTimer)
        return;
    if (GetButtonState() != HELD) {
        KillTimer(repeatTimer);
        return;
    }
    // Setting a timer again under the same id replaces its period. With a double-click time of 500
    // ms the commands go out after 500, 600 and 700 ms.
    SetTimer(repeatTimer, repeatPeriod, nullptr);
    // The zero is BN_CLICKED, so the parent handles a repeat like a click.
    GetParent()->SendMessage(WM_COMMAND, MAKEWPARAM(GetDlgCtrlID(), 0));
}

// At the end of the strip the button is disabled while it is held, and would never get the button-up message.
void CCharMapBar::CRepeaterButton::OnEnable(BOOL bEnable) {
    if (!bEnable && GetButtonState() == HELD) {
        SetState(FALSE);
        ::ReleaseCapture();
    }
    Default();
}

void CCharMapBar::CRepeaterButton::OnDestroy() {
    TRACE_MESSAGE(Detail, "CharMapBar::CRepeaterButton.OnDestroy.");
    KillTimer(repeatTimer);
    CBmpButton::OnDestroy();
}
