/*
 * Shows the scan of a piece of text with its words tinted and framed, either in a pop-up of its
 * own or as a child docked in a bar. Update stores text, image and zoom; Refresh lays the pieces
 * out, composes them in a bitmap and, for the pop-up, moves the window; OnPaint merely copies that
 * bitmap. Zooming goes through Refresh as well. One timer opens the small tool frame when the
 * mouse rests here, and another polls the mouse and closes the frame once the pointer has left
 * both windows.
 */
#include "editor/shell/verifier/PopupVer.h"

#include "editor/shell/FrameResourceIds.h"
#include "editor/shell/verifier/InkColours.h"
#include "editor/shell/verifier/PopupToolsFrame.h"
#include "editor/view/CommandIds.h"
#include "editor/view/controls/EditorFonts.h"
#include "frame/control/Platform.h"
#include "frame/control/TraceScope.h"
#include "frame/text/HLEGlobals.h"
#include "platform/mfc/App.h"
#include "toolkit/support/PixelUtils.h"

namespace {

constexpr LogChannel traceChannel = LogChannel::Editor;

constexpr int DEFAULT_ZOOM = 100;
constexpr COLORREF WORD_COLOUR = RGB(222, 0, 0), WORD_FRAME_COLOUR = RGB(128, 128, 128);
constexpr int MARGIN = 2;

enum : UINT_PTR { IDTIMER_POPUPTOOLBAR_CREATE_DELAY = 1, IDTIMER_POPUPTOOLBAR_POLL_MOUSEPOS };
constexpr UINT TOOLS_DELAY = 750, POLL_PERIOD = 250;

COLORREF GetPaperColour() {
    const COLORREF colour = ::GetSysColor(COLOR_INFOBK);
    // Zero is black, and also what GetSysColor gives on failure. Black paper would swallow the
    // ink, so white takes its place.
    return colour ? colour : RGB(255, 255, 255);
}

bool IsValidZoom(int nZoom) { return nZoom >= CPopupVer::MIN_ZOOM && nZoom <= CPopupVer::MAX_ZOOM; }

// A zoom between the steps, or at their end, stays.
int GetNextZoom(int nZoom, int nDirection) {
    // Both odd cases end up past the table. A zoom that is not found has the index one past the
    // end, and going down from index 0 wraps to the largest size_t; the test of the larger index
    // catches either.
    const size_t nStep = size_t(std::ranges::find(CPopupVer::ZOOM_STEPS, nZoom) - CPopupVer::ZOOM_STEPS),
                 nNext = nStep + size_t(nDirection);
    return std::max(nStep, nNext) < std::size(CPopupVer::ZOOM_STEPS) ? CPopupVer::ZOOM_STEPS[nNext] : nZoom;
}

} // namespace

BEGIN_MESSAGE_MAP(CPopupVer, CWnd)
ON_WM_DESTROY()
ON_WM_PAINT()
ON_WM_SIZE()
ON_WM_MOUSEMOVE()
ON_WM_LBUTTONDOWN()
ON_WM_MOUSEACTIVATE()
ON_WM_SETCURSOR()
ON_WM_TIMER()
ON_COMMAND(IDC_VERIFIER_CLOSE, &CPopupVer::OnCloseVerifier)
END_MESSAGE_MAP()

// ---- the window ----

int CPopupVer::GetButtonSide() {
    const int nSide = GetSystemFonts().iSmCaptionHeight;
    // Stands in when the system reports no caption height.
    return nSide > 0 ? nSide : 14;
}

BOOL CPopupVer::Create(LPCTSTR, LPCTSTR pszTitle, DWORD dwStyle, const RECT& rect, CWnd* pParent, UINT nID,
                       CCreateContext* pContext) {
    // Set before the window exists, because messages during creation, such as WM_SIZE, already
    // read it.
    m_bDynamic = (dwStyle & WS_POPUP) != 0;
    const LPCTSTR pszClass = AfxRegisterWndClass(CS_HREDRAW | CS_VREDRAW, ::LoadCursorW(nullptr, IDC_ARROW));
    if (!CreateEx(0, pszClass, pszTitle, dwStyle | WS_CLIPCHILDREN, rect, pParent, nID, pContext)) {
        TRACE_MESSAGE(Error, "PopupVer.Create: can't create PopupVer window!");
        return FALSE;
    }
    const CRect button(0, 0, GetButtonSide(), GetButtonSide());
    if (!m_btnClose.Create(_T(""), WS_CHILD | WS_VISIBLE | BS_OWNERDRAW, button, this, IDC_VERIFIER_CLOSE)) {
        TRACE_MESSAGE(Error, "PopupVer.Create: can't create BmpButton window!");
        // Ends in PostNcDestroy, which deletes this object, so no member may be touched
        // afterwards.
        DestroyWindow();
        return FALSE;
    }
    m_btnClose.UseXPStyle();
    m_btnClose.KickBackFocus(nullptr);
    m_btnClose.SetBmpButtonType(CBmpButton::CLOSE_BUTTON);
    return TRUE;
}

void CPopupVer::OnDestroy() {
    // The tools are a window of their own and have to be closed here, along with their polling
    // timer.
    SaveDynamicZoom();
    CloseTools();
    CWnd::OnDestroy();
}

void CPopupVer::PostNcDestroy() { delete this; }

// Until Update brings another image, Refresh does no more than close the tools.
void CPopupVer::Uninitialize() {
    m_spImage = {};
    CloseTools();
}

// Without a page Update does nothing either. Switching back on restores no picture; the next
// Update has to bring it.
void CPopupVer::EnableContent(BOOL bHasPage) {
    m_bHasPage = bHasPage;
    if (!bHasPage) {
        m_spImage = {};
        m_bmpContent.DeleteObject();
    }
}

// A floating bar has a close box of its own.
BOOL CPopupVer::ShowHideCloseButton() {
    // OnSize may call this before the button has been created.
    if (!m_btnClose.m_hWnd)
        return FALSE;
    const auto* pBar = m_bDynamic ? nullptr : DYNAMIC_DOWNCAST(CControlBar, GetParent());
    const bool bShow = !pBar || !pBar->IsFloating();
    // Runs at each painting, so ShowWindow is called only for a real change.
    if (bShow != bool(m_btnClose.GetStyle() & WS_VISIBLE))
        m_btnClose.ShowWindow(bShow ? SW_SHOWNA : SW_HIDE);
    return bShow;
}

void CPopupVer::OnCloseVerifier() {
    // Posted, so that the button's click is finished before the command can destroy this window.
    if (const CWnd* pOwner = GetOwner())
        pOwner->PostMessage(WM_COMMAND, ID_TEC_VERIFIER_CLOSE);
}

void CPopupVer::OnSize(UINT nType, int cx, int cy) {
    CWnd::OnSize(nType, cx, cy);
    ShowHideCloseButton();
    // A low window shrinks the button: with a height of 12 it gets at most 12 - 4 = 8 pixels, and
    // with a height of 3 none.
    const int nSide = std::clamp(cy - 2 * MARGIN, 0, GetButtonSide());
    if (m_btnClose.m_hWnd)
        m_btnClose.MoveWindow(cx - nSide - MARGIN, MARGIN, nSide, nSide);
    // Only the docked picture is fitted to the window. The pop-up is sized by Refresh itself,
    // whose MoveWindow leads back here, so refreshing it would recurse.
    if (!m_bDynamic && HasPicture())
        Refresh();
}

int CPopupVer::OnMouseActivate(CWnd* pDesktop, UINT nHitTest, UINT nMessage) {
    // The pop-up never becomes active by a click, so the keyboard stays with the editor.
    return m_bDynamic ? MA_NOACTIVATE : CWnd::OnMouseActivate(pDesktop, nHitTest, nMessage);
}

// ---- the picture ----

void CPopupVer::Update(const CVerifierText& text, int nZoom, int nZoomDir, HM::IP<HM::IImage> spImage) {
    if (!m_bHasPage)
        return;
    m_text = text;
    m_spImage = spImage;
    if (nZoomDir != 0)
        m_nZoomDir = nZoomDir;
    // With a direction the caller's zoom is imposed; with 0 it only serves a verifier that has
    // none yet. An invalid zoom becomes 100.
    if (nZoomDir != 0 || m_nZoom == NO_ZOOM)
        m_nZoom = IsValidZoom(nZoom) ? nZoom : DEFAULT_ZOOM;
    Refresh();
}

void CPopupVer::Refresh() {
    // Comes first, even if there is nothing to show, since the tools were placed for the old
    // window and picture.
    CloseTools();
    if (!m_bHasPage || !m_spImage || !IsValidZoom(m_nZoom))
        return;
    const CVerifierLayout layout = LayOut();
    Compose(layout);
    if (m_bDynamic) {
        const CSize border(::GetSystemMetrics(SM_CXBORDER), ::GetSystemMetrics(SM_CYBORDER));
        MoveWindow(PlaceDynamicVerifier(m_text, layout, border, HLEScreen().right));
    }
    if (!(GetStyle() & WS_VISIBLE))
        ShowWindow(SW_SHOWNA);
    // Without erasing, as OnPaint covers the whole client area itself.
    Invalidate(FALSE);
}

CVerifierLayout CPopupVer::LayOut() {
    const int nScale = ground::onThisScreen(m_nZoom); // the scan grows with the text that it is compared with
    // The pop-up takes its size from the content, so no client area enters into it.
    if (m_bDynamic)
        return LayOutDynamicVerifier(m_text, nScale, GetButtonSide());
    HM::ImageInfo image{};
    m_spImage->GetImageInfo(&image);
    CRect client;
    GetClientRect(client);
    const CRect view =
        ChooseVerifierView(m_text, m_ptViewOrg, client.Size(), nScale, {image.width, image.height});
    // Kept for the next call, which chooses its view starting from this one.
    m_ptViewOrg = view.TopLeft();
    return LayOutDockedVerifier(m_text, view, nScale);
}

void CPopupVer::Compose(const CVerifierLayout& layout) {
    CClientDC screen(this);
    CDC dc;
    m_sizeBmp = layout.size;
    // The former bitmap has another size and must be deleted before a new one can be created in
    // the same object.
    m_bmpContent.DeleteObject();
    if (!dc.CreateCompatibleDC(&screen) ||
        !m_bmpContent.CreateCompatibleBitmap(&screen, m_sizeBmp.cx, m_sizeBmp.cy))
        return;
    const CSaveClipRgn saved(&dc);
    // The DC ends with this method, which frees the bitmap for OnPaint; GDI allows a bitmap in
    // only one DC at a time.
    dc.SelectObject(&m_bmpContent);
    dc.FillSolidRect(CRect(CPoint(), m_sizeBmp), GetPaperColour());
    for (const CVerifierLayout::CPiece& piece : layout.pieces)
        DrawPiece(dc, piece);
    for (const CRect& separator : layout.separators)
        dc.FillSolidRect(separator, RGB(0, 0, 0));
}

void CPopupVer::DrawPiece(CDC& dc, const CVerifierLayout::CPiece& piece) {
    constexpr LONG BEST_QUALITY = 2;
    const CRect& place = piece.place;
    CComPtr<HM::IDIB> spPicture;
    const void* pBits = nullptr;
    const BITMAPINFO* pInfo = nullptr;
    // Each step needs the one before it, so the chain stops at the first failure. The place then
    // keeps the plain paper colour, and the words are still framed.
    if (SUCCEEDED(m_spImage->Render({piece.source, place, BEST_QUALITY, 0, 1.0}, &spPicture)) && spPicture &&
        SUCCEEDED(spPicture->GetBytes(&pBits)) && SUCCEEDED(spPicture->GetBitmapInfo(&pInfo))) {
        ::StretchDIBits(dc, place.left, place.top, place.Width(), place.Height(), 0, 0, place.Width(),
                        place.Height(), pBits, pInfo, DIB_RGB_COLORS, SRCCOPY);
        TintPaper(dc, place, GetPaperColour());
    }
    for (const CRect& word : piece.words) {
        // On paper of (255, 255, 225) black ink becomes (222, 0, 0), while the paper stays as it
        // is, because the OR adds no bits to it.
        TintInk(dc, word, WORD_COLOUR);
        dc.Draw3dRect(word, WORD_FRAME_COLOUR, WORD_FRAME_COLOUR);
    }
}

void CPopupVer::OnPaint() {
    // Before the paint DC is made, so that a button shown or hidden now is already reflected in
    // the clipping of this painting.
    const BOOL bButton = ShowHideCloseButton();
    CPaintDC dc(this);
    if (CDC source; HasPicture() && source.CreateCompatibleDC(&dc)) {
        const CSaveClipRgn saved(&source);
        source.SelectObject(&m_bmpContent);
        const int w = m_sizeBmp.cx, h = m_sizeBmp.cy;
        const bool bTurned = m_bDynamic && m_text.IsTurned();
        if (bTurned) {
            // The points say where the top left, top right and bottom left corners go. A bitmap of
            // 20 by 100 turned clockwise has them at (100, 0), (100, 20) and (0, 0), and so covers
            // 100 by 20.
            const POINT clockwise[] = {{h, 0}, {h, w}, {0, 0}}, counterclockwise[] = {{0, w}, {0, 0}, {h, w}};
            // A bitmap object without a handle gives PlgBlt a null mask, and all pixels are
            // copied.
            CBitmap noMask;
            dc.PlgBlt(m_text.nTextDir == LLE_DIRECTION_UPWARDS ? clockwise : counterclockwise, &source, 0, 0,
                      w, h, noMask, 0, 0);
        } else {
            dc.BitBlt(0, 0, w, h, &source, 0, 0, SRCCOPY);
        }
        if (bButton) {
            CRect frame;
            m_btnClose.GetWindowRect(frame);
            ScreenToClient(frame);
            frame.InflateRect(1, 1);
            dc.FillSolidRect(frame, ::GetSysColor(COLOR_BTNSHADOW));
            // What is finished is taken out of the clipping, first the button's frame and then the
            // picture. The last fill therefore touches only the rest and nothing flickers; without
            // a picture it fills the whole window.
            dc.ExcludeClipRect(frame);
        }
        dc.ExcludeClipRect(0, 0, bTurned ? h : w, bTurned ? w : h);
    }
    CRect client;
    GetClientRect(client);
    dc.FillSolidRect(client, ::GetSysColor(COLOR_BTNFACE));
}

// ---- zoom ----

void CPopupVer::Zoom(int iZoomFactor) {
    // Also catches a step at the end of the table, where GetNextZoom returns the present zoom.
    if (iZoomFactor == m_nZoom || !IsValidZoom(iZoomFactor))
        return;
    m_nZoomDir = iZoomFactor > m_nZoom ? 1 : -1;
    m_nZoom = iZoomFactor;
    Refresh();
}

void CPopupVer::ZoomIn() { Zoom(GetNextZoom(m_nZoom, 1)); }
void CPopupVer::ZoomOut() { Zoom(GetNextZoom(m_nZoom, -1)); }

// Clicks walk to the end of the steps and turn there.
int CPopupVer::GetZoomDir() const {
    if (m_nZoomDir < 0)
        return CanZoomOut() ? -1 : 1;
    // A stored direction of 0 counts as zooming in.
    return CanZoomIn() ? 1 : -1;
}

void CPopupVer::RestoreZoom(int nZoom, int nZoomDir) {
    // Only stores the values. An invalid zoom leaves none, so the next Update may bring its own.
    m_nZoom = IsValidZoom(nZoom) ? nZoom : NO_ZOOM;
    m_nZoomDir = std::clamp(nZoomDir, -1, 1);
}

void CPopupVer::SaveDynamicZoom() const {
    constexpr LPCTSTR SECTION = _T("Lumeric.TEC\\Verifier");
    if (CWinApp* pApp = AfxGetApp(); pApp && m_bDynamic) {
        pApp->WriteProfileInt(SECTION, _T("ZoomDynamic"), m_nZoom);
        // Saves the direction the next click would take, so one that has come to its end is stored
        // already turned.
        pApp->WriteProfileInt(SECTION, _T("ZoomDynamicDir"), GetZoomDir());
    }
}

void CPopupVer::OnLButtonDown(UINT, CPoint) {
    if (!HasPicture())
        return;
    // Zooming can move the window under a resting pointer, for which Windows sends a mouse move.
    // The flag swallows one such move, so that it does not count as the user's.
    m_bIgnoreMove = TRUE;
    GetZoomDir() > 0 ? ZoomIn() : ZoomOut();
    // The zooming has closed the tools, so the wait for them starts anew.
    SetTimer(IDTIMER_POPUPTOOLBAR_CREATE_DELAY, TOOLS_DELAY);
}

BOOL CPopupVer::OnSetCursor(CWnd* pWnd, UINT, UINT) {
    const int nCursorID = GetZoomDir() > 0 ? IDC_VERIFIER_ZOOMIN : IDC_VERIFIER_ZOOMOUT;
    // The close button's messages arrive here too, with another pWnd, and get the arrow.
    const bool bZooms = HasPicture() && pWnd == this;
    ::SetCursor(bZooms ? ::LoadCursorW(AfxGetResourceHandle(), MAKEINTRESOURCE(nCursorID))
                       : ::LoadCursorW(nullptr, IDC_ARROW));
    return TRUE;
}

// ---- the tools ----

void CPopupVer::OnMouseMove(UINT nFlags, CPoint point) {
    // Setting a running timer again restarts it, so the tools come only after 750 ms without a
    // move. The flag is exchanged first, so that it is cleared even while the tools are open.
    if (!std::exchange(m_bIgnoreMove, FALSE) && !m_hToolsFrame && HasPicture())
        SetTimer(IDTIMER_POPUPTOOLBAR_CREATE_DELAY, TOOLS_DELAY);
    CWnd::OnMouseMove(nFlags, point);
}

void CPopupVer::OnTimer(UINT_PTR nTimerID) {
    CPoint ptCursor;
    ::GetCursorPos(&ptCursor);
    const bool bOverVerifier = ::WindowFromPoint(ptCursor) == m_hWnd;
    if (nTimerID == IDTIMER_POPUPTOOLBAR_CREATE_DELAY) {
        // A timer repeats until it is killed, and this one is meant to fire once.
        KillTimer(nTimerID);
        const CWnd* const m_pwndToolbarFrame = FromHandlePermanent(m_hToolsFrame);
        TRACE_CHECK(m_pwndToolbarFrame == NULL);
        if (!m_pwndToolbarFrame && bOverVerifier && HasPicture())
            ShowTools(ptCursor);
        return;
    }
    CRect tools;
    ::GetWindowRect(m_hToolsFrame, tools);
    // The tools stay as long as the pointer is over either window, so the user can move from one
    // to the other.
    if (bOverVerifier || tools.PtInRect(ptCursor))
        return;
    // Must precede CloseTools, since it hands out the handle of the tool bar that is destroyed
    // there.
    HLENotify(nullptr, HLENotifyWindowHidden, ::GetDlgItem(m_hToolsFrame, IDR_VERIFIER_TOOLS));
    CloseTools();
}

// In the verifier's corner if the mouse is there, else above and to the left of the mouse.
void CPopupVer::ShowTools(CPoint ptCursor) {
    auto* pFrame = new CPopupToolsFrame;
    if (!pFrame->Create(nullptr, _T(""), WS_POPUP | WS_DLGFRAME, CRect(0, 0, 200, 40), GetParent()))
        return; // it has deleted itself
    // A handle and not a pointer is kept, because the frame deletes itself; looking up a stale
    // handle then gives null.
    m_hToolsFrame = pFrame->m_hWnd;
    pFrame->SetOwner(this);
    // CPopupToolsFrame posts its commands to this owner, so they reach the verifier's owner and
    // not the verifier.
    pFrame->m_wndToolBar.SetOwner(GetOwner());

    CPoint corner(MARGIN, MARGIN);
    ClientToScreen(&corner);
    CRect rect;
    pFrame->GetWindowRect(rect);
    rect.MoveToXY(corner);
    // With the pointer at (500, 300) and tools of 200 by 40 the frame goes to (284, 252), which
    // leaves the pointer 16 pixels to the right of it and 8 below.
    if (!rect.PtInRect(ptCursor))
        rect.MoveToXY(ptCursor - rect.Size() - CSize(16, 8));
    pFrame->SetWindowPos(&wndTop, rect.left, rect.top, 0, 0, SWP_NOSIZE | SWP_NOACTIVATE | SWP_SHOWWINDOW);
    SetTimer(IDTIMER_POPUPTOOLBAR_POLL_MOUSEPOS, POLL_PERIOD);
    HLENotify(nullptr, HLENotifyWindowShown, pFrame->m_wndToolBar);
}

void CPopupVer::CloseTools() {
    // The handle is cleared before the window is destroyed, so a call that comes in meanwhile
    // returns here.
    if (!m_hToolsFrame)
        return;
    KillTimer(IDTIMER_POPUPTOOLBAR_POLL_MOUSEPOS);
    ::DestroyWindow(std::exchange(m_hToolsFrame, nullptr));
}
