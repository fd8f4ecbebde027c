// The window's life and painting. Everything is put together off the screen, nothing is erased first.
#include "controls/imageviewer/ImageView.h"

#include "controls/imageviewer/MiniImageFrame.h"
#include "controls/imageviewer/PageZones.h"
#include "frame/control/TraceScope.h"
#include "platform/mfc/App.h"
#include "platform/mfc/Frame.h"
#include "platform/user/System.h"
#include "toolkit/support/NotifyHandler.h"
#include "toolkit/support/Skin.h"

namespace {

// Creates and tears down the overview window that goes with the view, keeps scale and command
// states current, and draws the view. OnPaint and OnPrintClient both lead to OnDraw, which settles
// the area to draw and calls DrawBackground and DrawPage; a printing context gets the page only.
// DrawPage hands m_render the area, the page state and the zones before it lets it render.
// m_bCoarse carries over from one paint to the next whether the image was still incomplete, so
// that a later paint can ask for the whole view again.
constexpr LogChannel traceChannel = LogChannel::ImageViewer;
constexpr int HELP_HIT = 438;
constexpr DWORD_PTR HELP_TOPIC = 1200;

} // namespace

// ---- life -------------------------------------------------------------------------------------------------

int CImageView::OnCreate(LPCREATESTRUCT pCreate) {
    TRACE_MESSAGE(Detail, "ImageView.OnCreate.");
    AFX_MANAGE_STATE(AfxGetStaticModuleState())
    if (CScrollView::OnCreate(pCreate) == -1)
        return -1;
    // A return of -1 makes the creation of the view's window fail, so a view that exists has its
    // overview window from the start.
    m_pOverview = static_cast<CMiniImageFrame*>(CMiniImageFrame::CreateObject());
    if (!m_pOverview || !m_pOverview->Create(GetTopLevelParent()))
        return -1;
    m_pOverview->SetVisible(m_bOverviewVisible);
    m_pOverview->m_pView = this;
    return 0;
}

void CImageView::OnDestroy() {
    TRACE_MESSAGE(Detail, "ImageView.OnDestroy.");
    AFX_MANAGE_STATE(AfxGetStaticModuleState())
    if (m_pOverview)
        m_pOverview->DestroyWindow(); // clears the pointer
    // Done before the base class handles the message, while m_hWnd is still valid.
    SetHollowmere({});
    CScrollView::OnDestroy();
}

void CImageView::OnSize(UINT, int cx, int cy) {
    TRACE_MESSAGE(Detail, "ImageView.OnSize.");
    // A minimized window reports a size of 0 x 0. Fitting the image into that would lose the scale
    // and the scroll position.
    if (cx <= 0 || cy <= 0)
        return; // it will be shown again, at the same place
    UpdateScaling();
    UpdateOverview();
    InvalidateView();
}

// The pointer has stopped. The zone that the page recommends there is shown until the pointer leaves the
// view.
void CImageView::OnTimer(UINT_PTR) {
    TRACE_MESSAGE(Detail, "ImageView.OnTimer.");
    AFX_MANAGE_STATE(AfxGetStaticModuleState())
    CPoint pointer;
    ::GetCursorPos(&pointer);
    // Without a document this is FALSE wherever the pointer is, so the timer ends then too.
    const BOOL bInside = m_pQvIDocument && ::WindowFromPoint(pointer) == m_hWnd;
    // While the pointer stays inside, the timer keeps running, and each tick serves as the check
    // whether it has left.
    if (!bInside) {
        KillTimer(HOVER_TIMER);
        m_render.SetRecommendedZone({});
    }
    // The exchange yields the former value, so the view is repainted when the display switches on
    // or off and not on every tick.
    if (std::exchange(m_render.m_bShowRecommended, bInside) != bInside)
        InvalidateView();
}

void CImageView::OnSetFocus(CWnd* pOldWnd) {
    TRACE_MESSAGE(Detail, "ImageView.OnSetFocus.");
    CScrollView::OnSetFocus(pOldWnd);
}

void CImageView::OnKillFocus(CWnd*) {
    TRACE_MESSAGE(Detail, "ImageView.OnKillFocus.");
    Default();
}

// ---- commands and help ------------------------------------------------------------------------------------

void CImageView::UpdateCommandStates() {
    // Sent, not posted: the frame has updated its buttons and menus when this returns. OnCmdMsg
    // posts the same message instead, so that the update waits until the command has been dealt
    // with.
    if (const HWND frame = ::GetParent(m_hWnd))
        ::SendMessageW(frame, WM_IDLEUPDATECMDUI, TRUE, 0);
}

void CImageView::InvalidateView(const RECT* rect, BOOL erase) {
    TRACE_MESSAGE(Detail, "ImageView.InvalidateView.");
    // May be called before the window is created or after it is destroyed; there is nothing to
    // repaint then.
    if (!m_hWnd)
        return;
    UpdateCommandStates();
    InvalidateRect(rect, erase);
}

BOOL CImageView::OnCmdMsg(UINT nID, int nCode, void* pExtra, AFX_CMDHANDLERINFO* pHandlerInfo) {
    // m_hWnd is read after the command has run, and a command may close the view. The guard
    // therefore has to span the whole method.
    const CLifeGuard guard(this);
    const BOOL handled = CScrollView::OnCmdMsg(nID, nCode, pExtra, pHandlerInfo);
    // With pHandlerInfo set, the framework only asks who would handle the command, and nothing has
    // been carried out. Other codes, such as the one for updating a button, must not post either,
    // or each update would call for the next.
    if (nCode == CN_COMMAND && !pHandlerInfo)
        if (const HWND frame = ::GetParent(m_hWnd))
            ::PostMessageW(frame, WM_IDLEUPDATECMDUI, TRUE, 0);
    return handled;
}

LRESULT CImageView::OnHelpHitTest(WPARAM, LPARAM) {
    TRACE_MESSAGE(Detail, "ImageView.OnHelpHitTest.");
    return HELP_HIT;
}

BOOL CImageView::OnHelpInfo(HELPINFO*) {
    TRACE_MESSAGE(Detail, "ImageView.OnHelpInfo.");
    // GetKeyState is negative while a key is down, so F1 counts only without Shift. TRUE is
    // returned in either case, which keeps the request from going on to the parent.
    if (::GetKeyState(VK_F1) < 0 && ::GetKeyState(VK_SHIFT) >= 0)
        CNotifyHandler::GetInstance().Notify(NOTIFY_HELP, HELPCODE_IMAGEVIEWER, m_hWnd, HH_HELP_CONTEXT,
                                             HELP_TOPIC);
    return TRUE;
}

// ---- painting ---------------------------------------------------------------------------------------------

BOOL CImageView::OnEraseBkgnd(CDC*) { return TRUE; }

void CImageView::OnPaint() {
    TRACE_MESSAGE(Detail, "ImageView.OnPaint.");
    CPaintDC dc(this);
    // Taken before OnDraw, as the comparison at the end needs the style from before the host's
    // events.
    const DWORD dwExStyle = GetExStyle();
    OnDraw(&dc);
    CRect client;
    GetClientRect(client);
    // Example: the first paint of an 800 x 600 view is incomplete, which sets m_bCoarse. If the
    // next one covers just 100 x 100 and is complete, the other pixels are still the old ones, so
    // all is invalidated. When the paint covered the whole client area, nothing is left to redo.
    const BOOL bWasCoarse = std::exchange(m_bCoarse, !m_render.IsComplete());
    if (m_hWnd && bWasCoarse && !m_bCoarse && client != dc.m_ps.rcPaint)
        InvalidateRect(nullptr, FALSE); // the rest is still coarse
    // If the host has switched the border in a custom-paint event, the context has painted the former area.
    if (m_hWnd && GetExStyle() != dwExStyle)
        RedrawWindow(nullptr, nullptr, RDW_INVALIDATE | RDW_FRAME);
}

LRESULT CImageView::OnPrintClient(WPARAM wParam, LPARAM) {
    TRACE_MESSAGE(Detail, "ImageView.OnPrintClient.");
    if (const HDC dc = HDC(wParam))
        OnDraw(CDC::FromHandle(dc));
    return 0;
}

void CImageView::DrawBackground(CDC* pDC, const CRect& part) {
    CRect client;
    GetClientRect(client);
    // The skin is drawn to the size of the whole client area even for a small part, so that a
    // partial repaint fits what surrounds it. The plain colour is the fallback when the skin draws
    // nothing.
    if (!CSkinnedIVC::m_manifest.Draw(*pDC, client, m_pQvIDocument ? 0 : 1, 0, nullptr))
        pDC->FillSolidRect(part, m_render.m_crBackColor);
}

// `part` is in view pixels, as the context's coordinates are.
void CImageView::DrawPage(CDC* pDC, const CRect& part) {
    if (!GetSecurityLevel(DOCLEVEL) || part.IsRectEmpty())
        return;
    // Stays 0 if the call fails; the page then counts as one without PS_BACKGROUND.
    LONG state = 0;
    m_pPage->GetState(&state);
    m_render.SetRenderArea(part);
    m_render.SetFAZState((state & HM::PS_BACKGROUND) != 0);
    m_render.UpdateZoneList(GetUserZones(m_pPage), m_pActiveZone, &m_vecZoneOrder, &m_rcHighlight);
    m_render.Render(pDC, this);
}

void CImageView::OnDraw(CDC* pDC) {
    TRACE_MESSAGE(Detail, "ImageView.OnDraw.");
    AFX_MANAGE_STATE(AfxGetStaticModuleState())
    CRect part;
    GetClientRect(part);
    // Only a paint context knows which part is invalid. For any other, such as the one from
    // OnPrintClient, the whole client area is drawn, and the renderer is told to wait for the
    // image, because no later paint would improve the result.
    const auto* pPaintDC = dynamic_cast<const CPaintDC*>(pDC);
    if (pPaintDC)
        part = pPaintDC->m_ps.rcPaint;
    m_render.m_bWaitForImage = !pPaintDC;
    if (part.IsRectEmpty())
        return;
    if (!m_pPage) {
        DrawBackground(pDC, part);
        return;
    }
    if (pDC->IsPrinting()) {
        // The two shifts cancel out: with an edge of (50, 40) the origin moves by +50 and +40,
        // while the part begins at (-50, -40), and so still at device pixel (0, 0).
        const CPoint edge(pDC->GetDeviceCaps(PHYSICALOFFSETX), pDC->GetDeviceCaps(PHYSICALOFFSETY));
        pDC->OffsetViewportOrg(edge.x, edge.y);
        DrawPage(pDC, part - edge);
    } else {
        CBitmap bitmap; // outlives the context
        CDC dcMemory;
        bitmap.CreateCompatibleBitmap(pDC, part.Width(), part.Height());
        dcMemory.CreateCompatibleDC(pDC);
        dcMemory.SelectObject(&bitmap);
        // The bitmap is only as large as the part. For a part from (100, 50) to (300, 150) it has
        // 200 x 100 pixels, and this origin puts client point (100, 50) on its pixel (0, 0).
        dcMemory.SetViewportOrg(-part.TopLeft());
        DrawBackground(&dcMemory, part);
        const CSize origin = GetViewOrigin();
        // The page is drawn in view pixels. With a view origin of (10, -200) and the part above,
        // the viewport origin becomes (-90, -250) and the part begins at (90, 250), which again
        // falls on pixel (0, 0).
        dcMemory.SetViewportOrg(-part.TopLeft() + origin);
        DrawPage(&dcMemory, part - origin);
        // Back to client coordinates, since BitBlt reads its source position through this origin.
        // Otherwise the copy would be off by the view origin.
        dcMemory.SetViewportOrg(-part.TopLeft());
        pDC->BitBlt(part.left, part.top, part.Width(), part.Height(), &dcMemory, part.left, part.top,
                    SRCCOPY);
    }
    // The marks of the text editor are gone from this part.
    OnTecDrawRect(pDC, std::exchange(m_rcEditor, CRect()));
    // The member is reset before the call begins, so a value stored during the call is kept.
    // OnScrollBy moves pixels instead of repainting only while this point is (0, 0) and m_rcEditor
    // is null.
    OnTecDrawPos(pDC, std::exchange(m_ptEditorCaret, CPoint()));
}
