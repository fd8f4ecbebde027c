#include "editor/proofing/charmap/Cell.h"

#include "editor/proofing/charmap/EditorKeys.h"
#include "editor/proofing/charmap/RecentView.h"
#include "editor/view/HLEView.h"
#include "editor/view/controls/HLEUnicodeEdit.h"
#include "frame/control/TraceScope.h"

constexpr LogChannel traceChannel = LogChannel::Editor;

namespace {

void TypeInto(CWnd& target, WCHAR ch) {
    if (auto* pView = DYNAMIC_DOWNCAST(CHLEView, &target))
        pView->InsertChar(ch, g_bOvertype ? LLE_KEYSTATE_OVERTYPE : 0);
    else if (target.IsKindOf(RUNTIME_CLASS(CHLEUnicodeEdit)))
        target.PostMessage(CHLEUnicodeEdit::MSG_UNICODECHAR, ch, 0);
    else
        target.PostMessage(WM_CHAR, ch, 1);
}

} // namespace

BEGIN_MESSAGE_MAP(CCharMapBar::CCell, CWnd)
ON_WM_PAINT()
ON_WM_MOUSEMOVE()
ON_WM_MOUSELEAVE()
ON_WM_MOUSEACTIVATE()
ON_MESSAGE(WM_MOUSEWHEEL, &CCell::OnMouseWheel)
ON_WM_SHOWWINDOW()
ON_WM_DESTROY()
END_MESSAGE_MAP()

BOOL CCharMapBar::CCell::Create() {
    return CreateEx(WS_EX_TOPMOST | WS_EX_TOOLWINDOW,
                    AfxRegisterWndClass(0, ::LoadCursorW(nullptr, IDC_ARROW)), nullptr, WS_POPUP, CRect(),
                    nullptr, 0);
}

void CCharMapBar::CCell::OnDestroy() {
    TRACE_MESSAGE(Detail, "CharMapBar::CCell.OnDestroy.");
    m_focus.UnSubClassWindow();
    CWnd::OnDestroy();
}

// ---- showing and hiding ----

bool CCharMapBar::CCell::FollowsMouse() const {
    return m_bar.IsTopParentFocused() && !m_bar.m_editor->IsChordHeld();
}

void CCharMapBar::CCell::ShowOver(CPoint ptCell) {
    const int nMargin = m_bar.m_nCellSize / 2;
    SetWindowPos(nullptr, ptCell.x - nMargin, ptCell.y - nMargin, 0, 0,
                 SWP_SHOWWINDOW | SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
}

void CCharMapBar::CCell::SetCapture(WCHAR wChar, BOOL bHideOnClick, CWnd* pView) {
    TRACE_MESSAGE(Detail, "CharMapBar::CCell.SetCapture: <wChar = ", int(wChar),
                  "> <bHideOnClick = ", bHideOnClick, ">");
    m_chChar = wChar;
    SetWindowText(CString(wChar));
    m_pView = pView;
    m_bHideOnClick = bHideOnClick;
    m_focus.UnSubClassWindow();
    RedrawWindow();
    if (m_bar.m_editor->IsChordHeld())
        return;

    if (m_bar.IsTopParentFocused())
        m_focus.SubClassWindow(::GetFocus());
    CPoint ptCursor;
    CRect rcWindow;
    ::GetCursorPos(&ptCursor);
    GetWindowRect(rcWindow);
    if (rcWindow.PtInRect(ptCursor))
        OnMouseMove(0, CPoint()); // the pointer may leave before the cell gets any mouse message
    else
        Hide();
}

void CCharMapBar::CCell::Hide() {
    if (m_hWnd)
        ShowWindow(SW_HIDE);
}

void CCharMapBar::CCell::OnShowWindow(BOOL bShow, UINT) {
    TRACE_MESSAGE(Detail, "CharMapBar::CCell.OnShowWindow: <bShow = ", bShow, ">");
    Default();
    if (!bShow)
        m_focus.UnSubClassWindow();
}

void CCharMapBar::CCell::OnPaint() {
    TRACE_MESSAGE(Detail, "CharMapBar::CCell.OnPaint.");
    CPaintDC dc(this);
    CRect rcClient;
    GetClientRect(rcClient);
    dc.FillSolidRect(rcClient, RGB(255, 255, 255));
    ::FrameRect(dc, rcClient, HBRUSH(::GetStockObject(BLACK_BRUSH)));
    dc.SetBkMode(TRANSPARENT);
    m_bar.DrawChar(dc, m_chChar, rcClient, charMapTextFormat, TRUE);
}

// ---- the mouse ----

void CCharMapBar::CCell::OnMouseMove(UINT, CPoint) {
    TRACE_MESSAGE(Detail, "CharMapBar::CCell.OnMouseMove.");
    TRACKMOUSEEVENT leave{sizeof(TRACKMOUSEEVENT), TME_LEAVE, m_hWnd, 0};
    ::TrackMouseEvent(&leave);
}

void CCharMapBar::CCell::OnMouseLeave() {
    TRACE_MESSAGE(Detail, "CharMapBar::CCell.OnMouseLeave.");
    CPoint ptCursor;
    ::GetCursorPos(&ptCursor);
    // The pointer may have left for another character, and the cell have followed it there.
    if (::WindowFromPoint(ptCursor) != m_hWnd && !m_bar.m_editor->IsChordHeld())
        Hide();
}

LRESULT CCharMapBar::CCell::OnMouseWheel(WPARAM wParam, LPARAM lParam) {
    TRACE_MESSAGE(Detail, "CharMapBar::CCell.OnMouseWheel.");
    if (m_bar.m_editor->IsChordHeld() || !m_pView || m_pView->SendMessage(WM_MOUSEWHEEL, wParam, lParam) != 0)
        return 1;
    Hide();
    return 0;
}

int CCharMapBar::CCell::OnMouseActivate(CWnd*, UINT, UINT nMessage) {
    TRACE_MESSAGE(Detail, "CharMapBar::CCell.OnMouseActivate.");
    if (nMessage == WM_LBUTTONDOWN) {
        InsertCharacter();
    } else if (nMessage == WM_RBUTTONDOWN) {
        CPoint ptCursor;
        ::GetCursorPos(&ptCursor);
        Hide();
        m_bar.PostMessage(WM_CONTEXTMENU, WPARAM(m_bar.m_hWnd), MAKELPARAM(ptCursor.x, ptCursor.y));
    }
    return MA_NOACTIVATEANDEAT;
}

// Typing comes last: it notifies the host, which may destroy the bar.
void CCharMapBar::CCell::InsertCharacter() {
    m_bar.m_wndRecent->InsertChar(m_chChar);
    m_bar.UpdateControls();
    if (m_bHideOnClick)
        Hide();
    if (CWnd* pTarget = m_bar.m_pEditor; pTarget && pTarget->IsWindowVisible() && pTarget->IsWindowEnabled())
        TypeInto(*pTarget, m_chChar);
}

// ---- the window with the focus ----

LRESULT CCharMapBar::CCell::CFocus::WindowProc(UINT nMessage, WPARAM wParam, LPARAM lParam) {
    if (nMessage == WM_MOUSEWHEEL)
        return m_cell.OnMouseWheel(wParam, lParam);
    const HWND hCell = m_cell.m_hWnd; // handling the message may destroy the bar
    const LRESULT result = PassOn(nMessage, wParam, lParam);
    if (nMessage == WM_KILLFOCUS)
        ::ShowWindow(hCell, SW_HIDE);
    return result;
}

LRESULT CCharMapBar::CCell::CFocus::OnDestroy(WPARAM wParam, LPARAM lParam) {
    const HWND hCell = m_cell.m_hWnd;
    const LRESULT result = CSubClass::OnDestroy(wParam, lParam);
    ::ShowWindow(hCell, SW_HIDE);
    return result;
}
