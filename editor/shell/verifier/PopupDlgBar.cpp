/*
 * Fills a dialog bar with a CPopupVer child, tells MFC's docking layout its sizes and lets the
 * user drag the bottom edge while it is docked. A press on the splitter captures the mouse and
 * inverts a strip of the screen, moves shift the strip, and the release turns its position into
 * the new docked height. Inverting twice restores the screen, so each drawing of the strip must be
 * followed by one at the same position. OnDestroy keeps a copy of the state, from which GetState
 * answers once the window is gone.
 */
#include "editor/shell/verifier/PopupDlgBar.h"

#include "editor/shell/FrameResourceIds.h"
#include "frame/control/Platform.h"
#include "frame/control/TraceScope.h"
#include "frame/text/HLEGlobals.h"
#include "platform/user/System.h"
#include "toolkit/support/PixelUtils.h"

namespace {
constexpr LogChannel traceChannel = LogChannel::Editor;
using ground::onThisScreen;

int GetSplitterHeight() { return onThisScreen(8); }
int GetTrackerHeight() { return onThisScreen(4); }
int GetMinHeight() { return onThisScreen(30); } // of the bar, and of what it leaves of the frame
constexpr int WHOLE_EDGE = 32767;
} // namespace

IMPLEMENT_DYNAMIC(CPopupDlgBar, CDialogBar)

BEGIN_MESSAGE_MAP(CPopupDlgBar, CDialogBar)
ON_WM_DESTROY()
ON_WM_SIZE()
ON_WM_PAINT()
ON_WM_SETCURSOR()
ON_WM_LBUTTONDOWN()
ON_WM_MOUSEMOVE()
ON_WM_LBUTTONUP()
ON_WM_CAPTURECHANGED()
END_MESSAGE_MAP()

BOOL CPopupDlgBar::Create(CWnd* pParent, UINT nTemplateID, UINT nStyle, UINT nID) {
    if (!CDialogBar::Create(pParent, nTemplateID, nStyle, nID))
        return FALSE;
    CString title;
    title.LoadString(IDS_VERIFIERBAR_TITLE);
    SetWindowText(title);
    m_sizeDocked = m_sizeFloating = m_sizeDefault;

    auto* pVerifier = new CPopupVer;
    if (!pVerifier->Create(nullptr, _T(""), WS_CHILD | WS_VISIBLE | WS_BORDER, CRect(10, 10, 400, 100), this,
                           IDC_VERIFIER_DOCKED))
        return FALSE;
    // Set only after success: a verifier whose Create failed has already deleted itself in
    // PostNcDestroy.
    m_pPopupVer = pVerifier;
    m_pPopupVer->SetOwner(GetParentFrame()); // so that its commands reach the view, also while the bar floats
    return TRUE;
}

CPopupDlgBar::CState CPopupDlgBar::GetState() const {
    if (!m_pPopupVer || !m_pDockContext)
        return m_lastState;
    CRect place(m_pDockContext->m_ptMRUFloatPos, CSize(0, 0));
    // While floating, the position is that of the small frame around the bar, not of the bar
    // itself.
    if (IsFloating())
        GetParentFrame()->GetWindowRect(place);
    return {IsFloating() != FALSE, place.TopLeft(), m_pPopupVer->GetZoom(), m_pPopupVer->GetZoomDir()};
}

void CPopupDlgBar::OnDestroy() {
    // Must come before the pointer is cleared, since GetState reads the zoom from the verifier.
    // The verifier deletes itself with its own window.
    m_lastState = GetState();
    m_pPopupVer = nullptr;
    CDialogBar::OnDestroy();
}

void CPopupDlgBar::Show(int nShow) {
    CFrameWnd* pParentFrame = GetDockingFrame();
    TRACE_CHECK(pParentFrame != NULL);
    // Acts only on a change, so showing a visible bar causes no new layout.
    if (pParentFrame && nShow == (IsVisible() ? SW_HIDE : SW_SHOW))
        pParentFrame->ShowControlBar(this, nShow == SW_SHOW, FALSE);
}

void CPopupDlgBar::Update(const CVerifierText& text, int nZoom, HM::IP<HM::IImage> spImage) {
    Show(SW_SHOW);
    // The direction 0 is what makes the verifier keep a zoom it already has.
    if (m_pPopupVer)
        m_pPopupVer->Update(text, nZoom, 0, spImage);
}

CSize CPopupDlgBar::CalcDynamicLayout(int nLength, DWORD dwMode) {
    if (dwMode & (LM_HORZDOCK | LM_VERTDOCK)) {
        if (!(dwMode & LM_STRETCH))
            return m_sizeDocked;
        // A stretched bar asks for more length than any frame has and keeps its own size across
        // the edge.
        return dwMode & LM_HORZ ? CSize(WHOLE_EDGE, m_sizeDocked.cy) : CSize(m_sizeDocked.cx, WHOLE_EDGE);
    }
    // While the user sizes the floating frame, nLength is the new height with LM_LENGTHY and
    // otherwise the new width, which is remembered. A negative length, or a request for the last
    // used width, changes nothing.
    if (!(dwMode & LM_MRUWIDTH) && nLength >= 0)
        (dwMode & LM_LENGTHY ? m_sizeFloating.cy : m_sizeFloating.cx) = nLength;
    return m_sizeFloating;
}

void CPopupDlgBar::OnSize(UINT nType, int cx, int cy) {
    CDialogBar::OnSize(nType, cx, cy);
    // The size message also comes while the bar is being created, before there is a verifier.
    if (!m_pPopupVer)
        return;
    CRect rect(0, 0, cx, cy);
    // The lower margin holds the splitter.
    rect.DeflateRect(onThisScreen(10), onThisScreen(5), onThisScreen(4), GetSplitterHeight() + 1);
    // A very low or narrow bar would give negative sizes, which are raised to 0.
    m_pPopupVer->MoveWindow(rect.left, rect.top, std::max(rect.Width(), 0), std::max(rect.Height(), 0));
    Invalidate();
}

// ---- the splitter ----

void CPopupDlgBar::DoPaint(CDC* pDC) {
    // A floating bar is sized by its frame and has no splitter.
    if (IsFloating())
        return;
    CRect client;
    GetClientRect(client);
    const int nTop = client.bottom - GetSplitterHeight(), nShadow = onThisScreen(4);
    pDC->FillSolidRect(0, nTop, client.right, 1, ::GetSysColor(COLOR_BTNHIGHLIGHT));
    pDC->FillSolidRect(0, nTop + nShadow, client.right, 1, ::GetSysColor(COLOR_BTNSHADOW));
    pDC->FillSolidRect(0, nTop + nShadow + 1, client.right, 1, RGB(0, 0, 0));
}

BOOL CPopupDlgBar::CanTrackSplitter() const {
    CPoint point{LPARAM(::GetMessagePos())}; // since the press, the pointer may have moved on
    ScreenToClient(&point);
    CRect zone;
    GetClientRect(zone);
    zone.top = zone.bottom - GetSplitterHeight();
    return !IsFloating() && zone.PtInRect(point);
}

BOOL CPopupDlgBar::OnSetCursor(CWnd* pWnd, UINT nHitTest, UINT nMessage) {
    if (m_bTracking || !CanTrackSplitter())
        return CDialogBar::OnSetCursor(pWnd, nHitTest, nMessage);
    ::SetCursor(::LoadCursorW(nullptr, IDC_SIZENS));
    return TRUE;
}

void CPopupDlgBar::InvertTracker() {
    CRect bar;
    GetWindowRect(bar);
    // The screen's own DC, because the strip may be dragged beyond the bar, over other windows.
    CClientDC screen(nullptr);
    const CSaveClipRgn saved(&screen);
    screen.SelectObject(&HLEGlobals().m_brushHalftone);
    screen.PatBlt(bar.left, m_nTrackPos, bar.Width(), GetTrackerHeight(), PATINVERT);
}

void CPopupDlgBar::OnLButtonDown(UINT nFlags, CPoint point) {
    TRACE_CHECK(!m_bTracking);
    if (m_bTracking)
        return;
    if (!CanTrackSplitter())
        return CDialogBar::OnLButtonDown(nFlags, point);
    CRect bar, frame;
    GetWindowRect(bar);
    GetParentFrame()->GetWindowRect(frame);
    m_nTrackMax = frame.bottom - GetMinHeight();
    // Keeps the range valid for std::clamp, which needs the minimum not above the maximum. With a
    // minimum height of 30, a bar top at 100 and a frame bottom at 600, the range is 130 to 570;
    // with the bottom at 150 both ends are 120.
    m_nTrackMin = std::min(int(bar.top) + GetMinHeight(), m_nTrackMax);
    m_nTrackPos = bar.bottom - GetTrackerHeight();
    SetCapture();
    m_bTracking = TRUE;
    InvertTracker();
}

void CPopupDlgBar::OnMouseMove(UINT nFlags, CPoint point) {
    if (!m_bTracking)
        return CDialogBar::OnMouseMove(nFlags, point);
    // Removes the strip at the old position, so it has to run before m_nTrackPos changes.
    InvertTracker();
    ClientToScreen(&point);
    m_nTrackPos = std::clamp(int(point.y), m_nTrackMin, m_nTrackMax);
    InvertTracker();
}

void CPopupDlgBar::EndTracking() {
    // The flag is cleared at the first call, so a second call does not draw the strip again.
    if (std::exchange(m_bTracking, FALSE))
        InvertTracker();
}

void CPopupDlgBar::OnLButtonUp(UINT nFlags, CPoint point) {
    if (!m_bTracking)
        return CDialogBar::OnLButtonUp(nFlags, point);
    // Before ReleaseCapture, which sends WM_CAPTURECHANGED at once; OnCaptureChanged then finds
    // the tracking already over.
    EndTracking();
    ::ReleaseCapture();
    CRect bar;
    GetWindowRect(bar);
    // The middle of the strip becomes the bottom edge: position 250, strip height 4 and bar top
    // 100 give 152.
    m_sizeDocked.cy = m_nTrackPos + GetTrackerHeight() / 2 - bar.top;
    GetParentFrame()->RecalcLayout();
}

void CPopupDlgBar::OnCaptureChanged(CWnd* pWnd) {
    // Capture lost in any other way cancels the drag, and the docked height stays as it was.
    EndTracking();
    CDialogBar::OnCaptureChanged(pWnd);
}
