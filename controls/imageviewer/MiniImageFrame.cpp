/*
 * Shows a small picture of the whole page in a floating frame, with a red rectangle around the
 * part the image view displays. SetImage takes the page's thumbnail and fits the frame to its
 * proportions. Notify maps the view's visible part to the rectangle, and dragging the rectangle
 * does the reverse and scrolls the view. The mouse capture marks a drag, during which Notify does
 * nothing. The view and the frame point to each other, so OnDestroy clears the view's pointer.
 */
#include "controls/imageviewer/MiniImageFrame.h"

#include "controls/imageviewer/ImageView.h"
#include "frame/control/Platform.h"
#include "frame/control/TraceScope.h"
#include "platform/mfc/App.h"
#include "platform/user/System.h"

namespace {
constexpr LogChannel traceChannel = LogChannel::ImageViewer;
constexpr int LONGER_SIDE = 100;   // of the client area, on a screen of 96 dpi
constexpr UINT IDS_CLOSE = 0xF011; // of the framework: what small frames call closing

// Scales by part / whole and drops the fraction: Share(100, 250, 1000) is 25. The product is
// formed in 64 bits, as two pixel counts of large pages could overflow an int. Callers make sure
// that whole isn't 0.
int Share(int length, int part, int whole) { return int(int64_t(length) * part / whole); }
} // namespace

IMPLEMENT_DYNCREATE(CMiniImageFrame, CMiniFrameWnd)

BEGIN_MESSAGE_MAP(CMiniImageFrame, CMiniFrameWnd)
ON_WM_PAINT()
ON_WM_ERASEBKGND()
ON_WM_MOUSEACTIVATE()
ON_WM_NCHITTEST()
ON_WM_SETCURSOR()
ON_WM_LBUTTONDOWN()
ON_WM_MOUSEMOVE()
ON_WM_LBUTTONUP()
ON_WM_SYSCOMMAND()
ON_WM_DESTROY()
END_MESSAGE_MAP()

BOOL CMiniImageFrame::Create(CWnd* pParent) {
    TRACE_MESSAGE(Detail, "MiniImageFrame.Create.");
    // WS_VISIBLE is left out, so the frame stays hidden until Show has given it a place.
    constexpr DWORD style = WS_POPUP | WS_CAPTION | WS_SYSMENU | MFS_SYNCACTIVE | MFS_4THICKFRAME |
                            MFS_MOVEFRAME | MFS_BLOCKSYSMENU;
    if (!CMiniFrameWnd::Create(nullptr, u"", style, rectDefault, pParent, 0))
        return FALSE;
    // The frame's size follows from the image, so the commands that would change it are taken off
    // the menu. Closing and moving remain.
    if (CMenu* pMenu = GetSystemMenu(FALSE))
        for (const UINT command : {SC_SIZE, SC_MINIMIZE, SC_MAXIMIZE, SC_RESTORE})
            pMenu->DeleteMenu(command, MF_BYCOMMAND);
    LoadTexts();
    return TRUE;
}

void CMiniImageFrame::LoadTexts() {
    // Switches to this module's resources; otherwise the texts would be looked up in those of the
    // host.
    AFX_MANAGE_STATE(AfxGetStaticModuleState())
    CString strCaption, strClose;
    strCaption.LoadString(IDS_IVC_OVERVIEW);
    SetWindowText(strCaption);
    // This runs again with each SetImage, hence the old item is deleted before the new one is
    // appended, or there would be two. The text is loaded first: if that fails, the existing item
    // stays.
    if (CMenu* pMenu = GetSystemMenu(FALSE); pMenu && strClose.LoadString(IDS_CLOSE)) {
        pMenu->DeleteMenu(SC_CLOSE, MF_BYCOMMAND);
        pMenu->AppendMenu(MF_STRING, SC_CLOSE, strClose);
    }
}

void CMiniImageFrame::SetVisible(BOOL bShow) {
    TRACE_MESSAGE(Detail, "MiniImageFrame.SetVisible: <bShow = ", bShow, ">");
    // Remembers the wish even if there is no image yet. SetImage looks at it later and shows the
    // frame then.
    m_bVisible = bShow;
    if (!bShow)
        ShowWindow(SW_HIDE);
    else if (m_pImage)
        Show();
}

// At first it lies at the lower right corner of its owner, which may have had no place yet when it was
// created. It always lies on the screen.
void CMiniImageFrame::Show() {
    const int overlap = ground::onThisScreen(20);
    CRect window, owner;
    GetWindowRect(window);
    // The exchange makes this happen on the first call only; afterwards the frame stays where the
    // user has moved it. Its upper left corner goes a little inside the owner's lower right one,
    // so that the two overlap.
    if (!std::exchange(m_bPlaced, true) && ::GetWindowRect(::GetWindow(m_hWnd, GW_OWNER), owner))
        window.MoveToXY(owner.right - overlap, owner.bottom - overlap);
    // The virtual screen spans all monitors, and its left and top can be negative.
    const CRect screen(CPoint(::GetSystemMetrics(SM_XVIRTUALSCREEN), ::GetSystemMetrics(SM_YVIRTUALSCREEN)),
                       CSize(::GetSystemMetrics(SM_CXVIRTUALSCREEN), ::GetSystemMetrics(SM_CYVIRTUALSCREEN)));
    // On a screen from 0 to 1920, a frame 120 wide at 1900 is moved to 1800. The upper left edge
    // is applied last, so that a frame larger than the screen still shows its caption.
    SetWindowPos(nullptr, std::max(screen.left, std::min(window.left, screen.right - window.Width())),
                 std::max(screen.top, std::min(window.top, screen.bottom - window.Height())), 0, 0,
                 SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE | SWP_SHOWWINDOW);
}

void CMiniImageFrame::SetImage(HM::IP<HM::IPage> page) {
    TRACE_MESSAGE(Detail, "MiniImageFrame.SetImage.");
    AFX_MANAGE_STATE(AfxGetStaticModuleState())
    LoadTexts();
    m_pImage.Release();
    m_rcImage.SetRectEmpty();
    m_rcView.SetRectEmpty();

    HM::IP<HM::IImage> image;
    HM::ImageInfo info{};
    CRect window;
    const int nSide = ground::onThisScreen(LONGER_SIDE);
    // The call writes to m_bReady, which is read again as the last condition, so both the call and
    // the flag have to agree. Without a thumbnail the page's own image is taken below, for its
    // proportions; OnPaint leaves the area white.
    m_bReady = page && SUCCEEDED(page->PrepareThumbnail(&m_bReady)) && m_bReady;
    if (page && SUCCEEDED(page->GetImage(m_bReady ? HM::IMG_THUMBNAIL : HM::IMG_PAGE, image.Out())) &&
        image && SUCCEEDED(image->GetImageInfo(&info)) && info.width > 0 && info.height > 0)
        window = info.height > info.width ? CRect(0, 0, info.width * nSide / info.height, nSide)
                                          : CRect(0, 0, nSide, info.height * nSide / info.width);
    // Also true for an extremely narrow image: with a side of 100, a size of 1 x 1000 gives a
    // width of 1 * 100 / 1000 = 0. m_pImage stays null then, which keeps SetVisible and Notify
    // from doing anything with it.
    if (window.IsRectEmpty()) {
        ShowWindow(SW_HIDE);
        return;
    }
    m_pImage = std::move(image);
    m_rcImage = CRect(0, 0, info.width, info.height);
    // Up to here the size was that of the client area; this adds the caption and borders. It can
    // move the corner as well, so only width and height are used.
    CalcWindowRect(window);
    SetWindowPos(nullptr, 0, 0, window.Width(), window.Height(), SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
    Invalidate();
    if (m_bVisible)
        Show();
}

void CMiniImageFrame::Notify() {
    TRACE_MESSAGE(Detail, "MiniImageFrame.Notify.");
    // During a drag the rectangle follows the mouse, and news from the scrolling view mustn't pull
    // it elsewhere.
    if (!m_pView || !m_pImage || GetCapture() == this)
        return;
    m_rcView.SetRectEmpty();
    const CSize page = m_pView->m_render.GetScaledImageSize();
    if (page.cx > 0 && page.cy > 0) {
        CRect client, shown;
        GetClientRect(client);
        // The visible part is converted to the scaled page's coordinates and then reduced to the
        // frame. If the view shows 200 to 700 of a page 1000 wide, the rectangle in a client area
        // 100 wide goes from 20 to 70.
        m_pView->GetClientRect(shown);
        m_pView->ViewDPToLP(shown);
        m_rcView =
            CRect(Share(client.Width(), shown.left, page.cx), Share(client.Height(), shown.top, page.cy),
                  Share(client.Width(), shown.right, page.cx), Share(client.Height(), shown.bottom, page.cy));
    }
    Invalidate();
}

// ---- painting ---------------------------------------------------------------------------------------------

BOOL CMiniImageFrame::OnEraseBkgnd(CDC*) { return TRUE; }

void CMiniImageFrame::OnPaint() {
    TRACE_MESSAGE(Detail, "MiniImageFrame.OnPaint.");
    CPaintDC dc(this);
    CRect client;
    GetClientRect(client);
    // White stands for a page whose thumbnail isn't ready. The button color appears if there is no
    // image or it can't be rendered. In each case the whole area is filled, which is why erasing
    // the background can be skipped.
    if (m_pImage && !m_bReady)
        dc.FillSolidRect(client, RGB(255, 255, 255));
    else if (!m_pImage || !CImgRender::Render(m_pImage, {m_rcImage, client, 0, 0, 1.0, 1, nullptr}, &dc))
        dc.FillSolidRect(client, ::GetSysColor(COLOR_BTNFACE));
    constexpr COLORREF red = RGB(255, 0, 0);
    // Cut to the client area, since the view can show more than the page and the rectangle would
    // then have edges outside.
    if (const CRect shown = client & m_rcView; m_pImage && !shown.IsRectEmpty())
        dc.Draw3dRect(shown, red, red);
}

// ---- dragging the rectangle -------------------------------------------------------------------------------

// The keyboard stays with the host's window.
int CMiniImageFrame::OnMouseActivate(CWnd*, UINT, UINT) {
    if (m_pView)
        ::SetActiveWindow(::GetAncestor(*m_pView, GA_ROOT));
    // Keeps the frame inactive but lets the click through, so that OnLButtonDown still gets it.
    return MA_NOACTIVATE;
}

// Beside the rectangle there is nothing to click at.
LRESULT CMiniImageFrame::OnNcHitTest(CPoint point) {
    const LRESULT hit = CMiniFrameWnd::OnNcHitTest(point);
    if (hit != HTCLIENT)
        return hit;
    // Hit tests come in screen coordinates, the rectangle is in those of the client area. An empty
    // rectangle contains no point, so without one nothing in the picture can be clicked.
    ScreenToClient(&point);
    return m_rcView.PtInRect(point) ? HTCLIENT : HTNOWHERE;
}

BOOL CMiniImageFrame::OnSetCursor(CWnd* pWnd, UINT nHitTest, UINT message) {
    if (nHitTest != HTCLIENT)
        return CMiniFrameWnd::OnSetCursor(pWnd, nHitTest, message);
    ::SetCursor(::LoadCursor(nullptr, IDC_SIZEALL));
    return TRUE;
}

void CMiniImageFrame::OnLButtonDown(UINT, CPoint point) {
    TRACE_MESSAGE(Detail, "MiniImageFrame.OnLButtonDown.");
    if (!m_pView || !m_pImage || !m_rcView.PtInRect(point))
        return;
    m_ptDrag = point;
    // The capture keeps the moves coming when the mouse leaves the frame, and it is also the only
    // sign that a drag is going on.
    SetCapture();
}

// A step that would leave the page is dropped, each direction by itself.
void CMiniImageFrame::OnMouseMove(UINT, CPoint point) {
    TRACE_MESSAGE(Detail, "MiniImageFrame.OnMouseMove.");
    if (GetCapture() != this || !m_pView || point == m_ptDrag)
        return;
    CRect client;
    GetClientRect(client);
    CSize by = point - m_ptDrag;
    // Only the edge in the direction of the move is tested, so a rectangle that already sticks out
    // can be moved back in. With a client area 100 wide and the right edge at 95, a step of 10
    // would reach 105 and is dropped.
    if ((by.cx < 0 && m_rcView.left + by.cx < 0) || (by.cx > 0 && m_rcView.right + by.cx > client.right))
        by.cx = 0;
    if ((by.cy < 0 && m_rcView.top + by.cy < 0) || (by.cy > 0 && m_rcView.bottom + by.cy > client.bottom))
        by.cy = 0;
    m_rcView += by;
    m_ptDrag = point;

    // Share divides by the client area's size, which mustn't be 0.
    if (!client.IsRectEmpty()) {
        const CSize page = m_pView->m_render.GetScaledImageSize();
        // The reverse of what Notify does: a left edge at 20 of 100 means 200 on a page 1000 wide.
        // The converted point is relative to the present scroll position, which is therefore
        // added.
        CPoint corner(Share(page.cx, m_rcView.left, client.right),
                      Share(page.cy, m_rcView.top, client.bottom));
        m_pView->ViewLPToDP(corner);
        m_pView->ScrollToPosition(corner + m_pView->GetScrollPosition());
    }
    Invalidate();
}

void CMiniImageFrame::OnLButtonUp(UINT, CPoint) {
    TRACE_MESSAGE(Detail, "MiniImageFrame.OnLButtonUp.");
    // The capture has to go first, because Notify returns at once while this window holds it.
    if (GetCapture() == this)
        ::ReleaseCapture();
    Notify(); // the view may not have gone as far
}

// ---- its end ----------------------------------------------------------------------------------------------

void CMiniImageFrame::OnSysCommand(UINT nID, LPARAM lParam) {
    TRACE_MESSAGE(Detail, "MiniImageFrame.OnSysCommand.");
    // Windows uses the lowest four bits of the command for itself, so they are masked out before
    // comparing.
    if ((nID & 0xFFF0) != SC_CLOSE) {
        CMiniFrameWnd::OnSysCommand(nID, lParam);
        return;
    }
    // Closing merely hides the frame, and the view is told to switch its overview off. The window
    // itself is not destroyed.
    ShowWindow(SW_HIDE);
    if (m_pView)
        m_pView->EnableOverview(FALSE);
}

void CMiniImageFrame::OnDestroy() {
    TRACE_MESSAGE(Detail, "MiniImageFrame.OnDestroy.");
    // The view must not keep a pointer to a window that is going away.
    if (m_pView)
        m_pView->m_pOverview = nullptr;
    m_pImage.Release();
    CMiniFrameWnd::OnDestroy();
}
