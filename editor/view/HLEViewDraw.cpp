// Where the page lies in the window, painting it, and the caret.
#include "editor/layout/HLEFormEditor.h"
#include "editor/layout/HLELayoutEditor.h"
#include "editor/view/HLEView.h"
#include "editor/view/InsertionBar.h"
#include "frame/text/HLEMeasure.h"

// ---- coordinates ----

void CHLEView::GetPageRect(RECT* pRect) {
    // Stays empty at (0, 0) if the page is destroyed, so GetOrigin then gives just the negated
    // scroll position.
    CRect page;
    Guarded(HLE_PROCESS_DISPLAY, [&] {
        if (m_document.IsPageDestroyed())
            return;
        page = m_document.GetDocumentRect();
        // In the text view the page is shifted so that its text, not its edge, begins at the text
        // margin. With a left page margin of 96 pixels and a text margin of 20, the page lies at
        // 20 - 96 = -76.
        if (IsTextView())
            page.MoveToX(GetTextMargin() -
                         TwipsToPixelsX(m_document.GetPageAttr().left, m_dpi.cx, m_dpi.cy, m_zoom.nFactor));
        else
            page.OffsetRect(GetPageMargin(), GetPageMargin());
    });
    *pRect = page;
}

// The window position of the document's zero point, on which all conversions here rest. A page at
// (10, 10) that is scrolled down by 300 gives (10, -290).
CPoint CHLEView::GetOrigin() {
    CRect page;
    GetPageRect(page);
    return CPoint(page.TopLeft() - GetScrollPosition());
}

void CHLEView::OnPrepareDC(CDC* pDC, CPrintInfo* pInfo) {
    CScrollView::OnPrepareDC(pDC, pInfo);
    // Replaces the origin that the base class has set, so that drawing uses the same document
    // coordinates as ClientToDoc. A printer's origin is left alone.
    if (!pDC->IsPrinting())
        pDC->SetViewportOrg(GetOrigin());
}

// With an origin of (10, -290), the client point (50, 20) becomes (40, 310) in the document.
void CHLEView::ClientToDoc(POINT* pPoints, int nCount) {
    const CPoint origin = GetOrigin();
    for (int i = 0; i < nCount; ++i)
        pPoints[i] = -origin + pPoints[i];
}

void CHLEView::DocToClient(POINT* pPoints, int nCount) {
    const CPoint origin = GetOrigin();
    for (int i = 0; i < nCount; ++i)
        pPoints[i] = origin + pPoints[i];
}

void CHLEView::ClientToDoc(RECT* pRect) { *pRect = CRect(*pRect) - GetOrigin(); }
void CHLEView::DocToClient(RECT* pRect) { *pRect = CRect(*pRect) + GetOrigin(); }

CRect CHLEView::GetViewRect() {
    CRect client;
    GetClientRect(client);
    return client - GetOrigin();
}

// The strip at the left, in client coordinates, that stays free of text when the text view is
// scrolled sideways. In other cases its width is 0, which callers see as an empty rectangle.
CRect CHLEView::GetFixedStrip() {
    CRect strip;
    GetClientRect(strip);
    strip.right = IsTextView() && GetScrollPos(SB_HORZ) > 0 ? GetTextMargin() : 0;
    return strip;
}

// ---- painting ----

BOOL CHLEView::OnEraseBkgnd(CDC* pDC) {
    // TRUE claims that the background is done, because DrawPage fills the surroundings itself and
    // erasing first would flicker.
    return (!m_document.IsPageDestroyed() && !IsPrinting()) || CScrollView::OnEraseBkgnd(pDC);
}

void CHLEView::OnDraw(CDC* pDC) {
    Guarded(HLE_PROCESS_DISPLAY, [&] {
        CRect clip;
        pDC->GetClipBox(clip);
        if (m_document.IsPageDestroyed() || IsPrinting()) {
            if (!DrawBackground(pDC, GetViewRect()))
                pDC->FillSolidRect(clip, ::GetSysColor(COLOR_BTNSHADOW));
            return;
        }
        m_document.SetViewRect(GetViewRect());

        // What the overlay editors draw over the page would flicker.
        CDC buffer;
        CBitmap bitmap;
        // If the buffer can't be made, the page is drawn directly, so low memory costs only the
        // smoothness.
        if (!m_pLayoutEditor || !buffer.CreateCompatibleDC(pDC) ||
            !bitmap.CreateCompatibleBitmap(pDC, clip.Width(), clip.Height()))
            return DrawPage(pDC, clip);
        CBitmap* pFormerBitmap = buffer.SelectObject(&bitmap);
        // The bitmap is only as large as the clip box. With a clip box at (100, 200), that
        // document point goes to pixel (0, 0), and drawing and BitBlt can use document coordinates
        // on both sides.
        buffer.SetViewportOrg(-clip.TopLeft());
        DrawPage(&buffer, clip);
        pDC->BitBlt(clip.left, clip.top, clip.Width(), clip.Height(), &buffer, clip.left, clip.top, SRCCOPY);
        // GDI doesn't delete a bitmap that is still selected into a device context, so it is taken
        // out before both are destroyed.
        buffer.SelectObject(pFormerBitmap);
    });
}

void CHLEView::DrawPage(CDC* pDC, CRect clip) {
    DrawSurroundings(pDC, clip);
    // The strip is painted first and then cut out of the clip region, so that neither the page nor
    // the overlay editors can draw over it.
    if (const CRect strip = GetFixedStrip() - GetOrigin(); !strip.IsRectEmpty() && !pDC->IsPrinting()) {
        pDC->FillSolidRect(strip, ::GetSysColor(COLOR_WINDOW));
        pDC->ExcludeClipRect(strip);
        clip.left = std::max(clip.left, strip.right);
    }
    {
        // Held only while the document draws; the overlay editors below draw without it.
        const CSingleLock lock(&m_lock, TRUE);
        m_document.Draw(*pDC, clip);
    }
    if (const auto pEditor = m_pLayoutEditor)
        pEditor->Draw(pDC);
    if (const auto pEditor = m_pFormEditor)
        pEditor->Draw(pDC);
}

void CHLEView::DrawSurroundings(CDC* pDC, const CRect& clip) {
    constexpr int SHADOW = 2;
    const CRect page = m_document.GetDocumentRect();
    // The page is excluded from the clip region below. Without restoring it, DrawPage could not
    // draw the page afterwards.
    const int nSaved = pDC->SaveDC();
    const BOOL bDrawn = !IsTextView() && DrawBackground(pDC, clip);
    pDC->ExcludeClipRect(page);
    if (!bDrawn)
        pDC->FillSolidRect(clip, ::GetSysColor(IsTextView() ? COLOR_WINDOW : COLOR_BTNSHADOW));
    if (!IsTextView()) { // the clip region leaves only the rims of these two
        CRect frame = page;
        frame.InflateRect(1, 1);
        // For a page that ends at x = 600 the frame ends at 601 and the shadow at 603.
        pDC->FillSolidRect(frame + CSize(SHADOW, SHADOW), ::GetSysColor(COLOR_WINDOWTEXT));
        pDC->FillSolidRect(frame, ::GetSysColor(COLOR_WINDOWTEXT));
    }
    pDC->RestoreDC(nSaved);
}

// ---- asking for a paint ----

void CHLEView::RefreshView() {
    if (!m_hWnd)
        return;
    if (IsPageReady())
        Guarded(HLE_PROCESS_DISPLAY, [&] {
            UpdateScrollSizes();
            UpdateSelectionContext();
            UpdateOverlayShapes();
            m_document.SetViewRect(GetViewRect());
            m_document.GetInvalidRect(); // painted with the rest, so the next key need not
        });
    // Also without a ready page, so that OnDraw can fill the window with the background.
    Invalidate(FALSE);
}

void CHLEView::RefreshAfterChange() {
    RefreshView();
    ShowCaret(TRUE);
    PostFrameUpdate();
}

void CHLEView::RepaintInvalidRect() {
    if (!IsPageReady() || IsPrinting())
        return;
    Guarded(HLE_PROCESS_DISPLAY, [&] {
        if (const CRect invalid = m_document.GetInvalidRect(); !invalid.IsRectEmpty()) {
            if (m_bShowReadingOrder && m_pLayoutEditor)
                Invalidate(FALSE); // the arrows to and from a box that grows reach far beyond it
            else
                InvalidateRect(invalid + GetOrigin(), FALSE);
            // Paints at once, instead of waiting until the message queue is empty.
            UpdateWindow();
        }
    });
}

// The order matters: scroll sizes must fit the changed document before anything is scrolled into
// view, and the caret comes last because its place depends on the scroll position.
void CHLEView::RedrawInvalidRect(BOOL bScroll) {
    if (!IsPageReady())
        return;
    UpdateScrollSizes();
    RepaintInvalidRect();
    if (bScroll)
        EnsureObjectVisible(m_pSelection->GetEndPos(FALSE));
    ShowCaret(TRUE);
}

// ---- caret and selection ----

void CHLEView::ShowCaret(BOOL bShow) {
    if (m_hWnd && ::HideCaret(m_hWnd)) // the thread's caret may be that of a dialog
        ::DestroyCaret();
    if (!IsPageReady() || ::GetFocus() != m_hWnd || IsPrinting())
        return;
    Guarded(HLE_PROCESS_NAVIGATION, [&] {
        const LLEObject cursor = m_pSelection->GetEndPos(FALSE);
        CRect rect;
        if (!m_document.GetObjectRect(cursor, rect))
            return;
        // The caret is placed in client coordinates, hence the origin is added to the document
        // rectangle.
        const CRect bar = GetInsertionBar(cursor, rect + GetOrigin(), GetTextDirection());
        CreateSolidCaret(bar.Width(), bar.Height());
        SetCaretPos(bar.TopLeft());
        // A new caret is hidden until it is shown, so it stays invisible with a selection or
        // behind the fixed strip.
        if (bShow && m_pSelection->GetType() == LLE_SELECTION_CARET && cursor.kind == LLE_OBJECT_LETTER &&
            !GetFixedStrip().PtInRect(bar.TopLeft()))
            CScrollView::ShowCaret();
    });
}

void CHLEView::ShowSelection(BOOL bShow, BOOL bRepaint) {
    if (!IsPageReady())
        return;
    // While an order mode is tracking or the view prints, a request to show becomes one to hide.
    bShow = bShow && !IsOverlayTracking() && !IsPrinting();
    m_pSelection->Show(bShow, TRUE);
    ShowCaret(bShow);
    if (bRepaint)
        RepaintInvalidRect();
}
