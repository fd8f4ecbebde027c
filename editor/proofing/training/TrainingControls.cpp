/*
 * Draws the dialogs' pictures as owner-drawn buttons. DrawItem selects the bitmap, leaves the
 * scaling to DrawPicture of the derived class and adds the frame. SetBitmap stores only a pointer,
 * so the bitmap must outlive its use here; in two of the classes it also resizes the button to
 * suit the picture.
 */
#include "editor/proofing/training/TrainingControls.h"

#include "editor/proofing/ToolHelpers.h"
#include "editor/proofing/training/PageArea.h"
#include "frame/control/Platform.h"
#include "frame/control/RegisteredNames.h"
#include "frame/control/TraceScope.h"
#include "platform/user/System.h"

#include <algorithm>

constexpr LogChannel traceChannel = LogChannel::Editor;

BEGIN_MESSAGE_MAP(CPictureButton, CButton)
ON_WM_ERASEBKGND()
END_MESSAGE_MAP()

void CPictureButton::SetBitmap(CBitmap* pBmp) {
    TRACE_CHECK(pBmp != NULL);
    m_pBmp = pBmp;
}

CSize CPictureButton::GetClientSize() const {
    CRect rect;
    GetClientRect(rect);
    return rect.Size();
}

void CPictureButton::DrawItem(LPDRAWITEMSTRUCT lpDIS) {
    // Focus and press changes alter nothing in the look, so only full drawing counts.
    if (!(lpDIS->itemAction & ODA_DRAWENTIRE) || !m_pBmp)
        return;
    CDC& dc = *CDC::FromHandle(lpDIS->hDC);
    CBitmapDC picture(*m_pBmp);
    DrawPicture(dc, picture, GetBitmapSize(*m_pBmp));
    CRect rect = lpDIS->rcItem;
    // Drawn after the picture, over its edge: two rings of one pixel each, which make up FRAME.
    dc.Draw3dRect(rect, GetSysColor(COLOR_BTNSHADOW), GetSysColor(COLOR_BTNHIGHLIGHT));
    rect.DeflateRect(1, 1);
    dc.Draw3dRect(rect, GetSysColor(COLOR_3DDKSHADOW), GetSysColor(COLOR_BTNFACE));
}

// ---- CBtnZoom ----

BEGIN_MESSAGE_MAP(CBtnZoom, CPictureButton)
ON_WM_LBUTTONDOWN()
END_MESSAGE_MAP()

CRect CBtnZoom::GetRoom() {
    // Measured once, before SetBitmap first moves the button; later the window has the size of a
    // picture, not of its place.
    if (m_rcOriginal.IsRectNull())
        m_rcOriginal = GetChildRect(*this);
    return m_rcOriginal;
}

void CBtnZoom::SetBitmap(CBitmap* pBmp) {
    CPictureButton::SetBitmap(pBmp);
    const CSize size = pBmp ? GetBitmapSize(*pBmp) : CSize();
    // Zero marks the lack of a usable picture and keeps OnLButtonDown from dividing by it.
    m_nZoom = 0;
    if (size.cx <= 0 || size.cy <= 0)
        return;
    const CRect room = GetRoom();
    // A 40 x 30 picture in a room of 300 x 200 gives 750 and 666; the smaller, cut to 600, makes
    // 240 x 180, centred at 30, 10. Below 100 the percentage stays as it is, since cutting it
    // would give 0.
    m_nZoom = std::min(room.Width() * 100 / size.cx, room.Height() * 100 / size.cy);
    if (m_nZoom > 100)
        m_nZoom -= m_nZoom % 100;
    const int sw = m_nZoom * size.cx / 100, sh = m_nZoom * size.cy / 100;
    MoveWindow(room.left + (room.Width() - sw) / 2, room.top + (room.Height() - sh) / 2, sw, sh);
}

void CBtnZoom::DrawPicture(CDC& dc, CDC& picture, CSize size) {
    const auto [sw, sh] = SIZE(GetClientSize());
    dc.StretchBlt(0, 0, sw, sh, &picture, 0, 0, size.cx, size.cy, SRCCOPY);
    // At a factor of 2 or less, grid lines would hide half the picture or more.
    if (m_nZoom <= 200)
        return;
    const int nStep = m_nZoom / 100;
    CBrush* const pGrid = CBrush::FromHandle(static_cast<HBRUSH>(GetStockObject(LTGRAY_BRUSH)));
    for (int x = nStep; x < sw - FRAME; x += nStep)
        dc.FillRect(CRect(x, FRAME, x + 1, sh - FRAME), pGrid);
    for (int y = nStep; y < sh - FRAME; y += nStep)
        dc.FillRect(CRect(FRAME, y, sw - FRAME, y + 1), pGrid);
}

void CBtnZoom::OnLButtonDown(UINT nFlags, CPoint point) {
    // At 600 percent a click at x = 125 means pixel 20. Posting lets the button finish its own
    // handling first.
    if (m_nZoom > 0)
        GetParent()->PostMessage(MSG_ZOOMCLICKED, 0,
                                 MAKELPARAM(point.x * 100 / m_nZoom, point.y * 100 / m_nZoom));
    CPictureButton::OnLButtonDown(nFlags, point);
}

// ---- CBtnEnv ----

void CBtnEnv::SetBitmap(CBitmap* pBmp) {
    CPictureButton::SetBitmap(pBmp);
    if (!pBmp)
        return;
    CRect rect = GetChildRect(*this);
    // The same scaled width is used in DrawPicture, so the picture fills the button exactly.
    rect.right = rect.left + ground::onThisScreen(GetBitmapSize(*pBmp).cx);
    MoveWindow(rect);
}

void CBtnEnv::DrawPicture(CDC& dc, CDC& picture, CSize size) {
    dc.StretchBlt(0, 0, ground::onThisScreen(size.cx), GetClientSize().cy, &picture, 0, 0, size.cx, size.cy,
                  SRCCOPY);
}

// ---- CBtnWordBitmap ----

void CBtnWordBitmap::DrawPicture(CDC& dc, CDC& picture, CSize) {
    const CSize client = GetClientSize();
    // Copies from the top left corner; what does not fit inside the frame is cut off.
    dc.BitBlt(FRAME, FRAME, client.cx - 2 * FRAME, client.cy - 2 * FRAME, &picture, 0, 0, SRCCOPY);
}
