// The window's life and painting.
#include "controls/imageviewer/ImageView.h"
#include "frame/TraceScope.h"
#include "platform/mfc/Frame.h"

namespace {
constexpr LogChannel traceChannel = LogChannel::ImageViewer;
}

void CImageView::UpdateCommandStates() {
    if (const HWND frame = ::GetParent(m_hWnd))
        ::SendMessageW(frame, WM_IDLEUPDATECMDUI, TRUE, 0);
}

void CImageView::InvalidateView(const RECT* rect, BOOL erase) {
    TRACE_MESSAGE(Detail, "ImageView.InvalidateView.");
    if (!m_hWnd)
        return;
    UpdateCommandStates();
    InvalidateRect(rect, erase);
}

BOOL CImageView::OnCmdMsg(UINT nID, int nCode, void* pExtra, AFX_CMDHANDLERINFO* pHandlerInfo) {
    const CStay stay(this);
    const BOOL handled = CScrollView::OnCmdMsg(nID, nCode, pExtra, pHandlerInfo);
    if (nCode == CN_COMMAND && !pHandlerInfo)
        if (const HWND frame = ::GetParent(m_hWnd))
            ::PostMessageW(frame, WM_IDLEUPDATECMDUI, TRUE, 0);
    return handled;
}

void CImageView::OnDraw(CDC* pDC) {
    TRACE_MESSAGE(Detail, "ImageView.OnDraw.");
    CRect client;
    GetClientRect(client);
    pDC->FillSolidRect(client, m_render.m_crBackColor);
}
