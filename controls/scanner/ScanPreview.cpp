/*
 * Draws the paper with the last test scan and the scan area on it, and lets the mouse change that
 * area. The tracker holds the area, and painting, hit testing and loading read it from there. A
 * loaded picture is scaled once into a bitmap of its own with a fixed place, so later drags move
 * only the frame. After a drag that changed the area the parent gets a WM_COMMAND and can fetch
 * the new rectangle. Until Reset has supplied a paper rectangle, only the background is painted.
 */
#include "controls/scanner/ScanPreview.h"

#include "controls/scanner/ScannerTrace.h"
#include "frame/control/Platform.h"
#include "platform/gdi/BmpFile.h"
#include "platform/user/System.h"

#include <algorithm>
#include <cmath>

namespace {

// A memory context with a bitmap selected.
class CBitmapDC : public CDC {
public:
    CBitmapDC(CDC& like, CBitmap& bitmap) {
        CreateCompatibleDC(&like);
        m_pFormer = SelectObject(&bitmap);
    }
    // Runs before the base class deletes the context, so the bitmap is no longer selected when its
    // owner wants to use or delete it.
    ~CBitmapDC() override { SelectObject(m_pFormer); }

private:
    CBitmap* m_pFormer;
};

// Empty when the bitmap cannot be queried.
CRect GetBitmapRect(CBitmap& bitmap) {
    BITMAP info{};
    return bitmap.GetBitmap(&info) ? CRect(0, 0, info.bmWidth, info.bmHeight) : CRect();
}

// The largest rectangle with the bitmap's proportions in the top left corner of `rcFitInto`.
CRect GetZoomedBitmapRect(const CRect& rcBitmap, const CRect& rcFitInto) {
    // The smaller scale makes both sides fit: 800 x 1000 into 200 x 200 gives 0.25 and 0.2, hence
    // 160 x 200. The division needs a bitmap that is not empty, which ZoomBitmap checks first.
    const double scale = std::min(double(rcFitInto.Width()) / rcBitmap.Width(),
                                  double(rcFitInto.Height()) / rcBitmap.Height());
    const auto scaled = [&](int extent) { return std::max(1, int(std::lround(extent * scale))); };
    return {rcFitInto.TopLeft(), CSize(scaled(rcBitmap.Width()), scaled(rcBitmap.Height()))};
}

} // namespace

BEGIN_MESSAGE_MAP(CScanPreview, CStatic)
ON_WM_PAINT()
ON_WM_SETCURSOR()
ON_WM_LBUTTONDOWN()
END_MESSAGE_MAP()

void CScanPreview::Reset(const CRect& rcPaper) {
    TRACE_CALL("ScanPreview.Reset", "bGraphicalUpdate = %i", TRUE);
    m_zoomed.DeleteObject();
    m_rcScanSource = rcPaper;
    SetScanArea(rcPaper);
}

void CScanPreview::SetScanArea(const CRect& rcArea) {
    m_tracker.SetShapeRect(rcArea);
    Invalidate();
}

bool CScanPreview::LoadBmpFile(LPCWSTR strPath) {
    TRACE_SCOPE("ScanPreview.LoadBmpFile", "strPath = 0x%x", strPath);
    // Dropped before loading, so a failure leaves the paper blank instead of showing an outdated
    // scan, and m_zoomed is free for the bitmap that ZoomBitmap creates.
    m_zoomed.DeleteObject();
    Invalidate();
    TRACE_MESSAGE(Detail, "ScanPreview.LoadBmpFile: LoadImage...");
    CBitmap loaded;
    if (!loaded.Attach(
            HBITMAP(LoadImage(nullptr, strPath, IMAGE_BITMAP, 0, 0, LR_LOADFROMFILE | LR_CREATEDIBSECTION))))
        return trace.LogReturn(false);
    TRACE_MESSAGE(Detail, "ScanPreview.LoadBmpFile: ZoomBitmap...");
    return trace.LogReturn(ZoomBitmap(loaded));
}

bool CScanPreview::ZoomBitmap(CBitmap& bitmap) {
    const CRect rcBitmap = GetBitmapRect(bitmap);
    if (rcBitmap.IsRectEmpty())
        return false;
    // Taken from the area as it is now and kept, because the area may be dragged afterwards while
    // the picture has to stay where it was scanned.
    m_rcZoomed = GetZoomedBitmapRect(rcBitmap, GetScanArea());
    const CSize size = m_rcZoomed.Size();

    CClientDC dc(this);
    if (!m_zoomed.CreateCompatibleBitmap(&dc, size.cx, size.cy))
        return false;
    // A bitmap can be selected into only one context at a time. Both of these end with the
    // function, which frees m_zoomed for OnPaint.
    CBitmapDC source(dc, bitmap), target(dc, m_zoomed);
    target.SetStretchBltMode(HALFTONE);
    return target.StretchBlt(0, 0, size.cx, size.cy, &source, 0, 0, rcBitmap.Width(), rcBitmap.Height(),
                             SRCCOPY);
}

void CScanPreview::OnPaint() {
    TRACE_MESSAGE(Detail, "ScanPreview.OnPaint.");
    CPaintDC dc(this);
    CRect rcClient;
    GetClientRect(&rcClient);
    dc.FillSolidRect(rcClient, GetSysColor(COLOR_BTNFACE));
    if (m_rcScanSource.IsRectEmpty())
        return;
    // Drawn from back to front: paper, picture, then the tracker's frame, which must stay visible
    // on top of the scan.
    dc.FillSolidRect(m_rcScanSource, GetSysColor(COLOR_BTNSHADOW));
    dc.Draw3dRect(m_rcScanSource, GetSysColor(COLOR_HIGHLIGHT), GetSysColor(COLOR_HIGHLIGHT));
    if (m_zoomed.GetSafeHandle()) {
        CBitmapDC picture(dc, m_zoomed);
        dc.BitBlt(m_rcZoomed.left, m_rcZoomed.top, m_rcZoomed.Width(), m_rcZoomed.Height(), &picture, 0, 0,
                  SRCCOPY);
    }
    dc.SetBkColor(GetSysColor(COLOR_WINDOW)); // between the dashes
    m_tracker.Draw(dc);
}

BOOL CScanPreview::OnSetCursor(CWnd* pWnd, UINT nHitTest, UINT message) {
    if (nHitTest != HTCLIENT)
        return FALSE;
    CPoint point;
    // WM_SETCURSOR carries no position, so it is asked for and converted from screen to client
    // pixels.
    GetCursorPos(&point);
    ScreenToClient(&point);
    // For the first four handles, and for those opposite them.
    const LPCWSTR ofHandles[] = {IDC_SIZENWSE, IDC_SIZENS, IDC_SIZENESW, IDC_SIZEWE};
    // Opposite handles are four apart and share a cursor: handle 6 takes entry 2, just as handle 2
    // does.
    const CTracker::Handle handle = m_tracker.HitHandle(point);
    const LPCWSTR elsewhere = GetScanArea().PtInRect(point) ? IDC_SIZEALL : IDC_ARROW;
    ::SetCursor(LoadCursor(nullptr, handle == CTracker::NoHandle ? elsewhere : ofHandles[handle % 4]));
    return TRUE;
}

void CScanPreview::OnLButtonDown(UINT nFlags, CPoint point) {
    TRACE_MESSAGE(Detail, "ScanPreview.OnLButtonDown.");
    const CRect rcBefore = GetScanArea();
    const bool bDragged = Track(point);
    // The window may have been destroyed by the time Track returns, and everything below needs its
    // handle.
    if (!m_hWnd)
        return;
    Invalidate();
    // A plain click, or a drag that ends where it began, is not reported.
    if (bDragged && GetScanArea() != rcBefore)
        GetParent()->SendMessage(WM_COMMAND, MAKEWPARAM(GetDlgCtrlID(), areaChanged), LPARAM(m_hWnd));
}

// Tries the corners first, then a band along each border, and last the inside, which moves the
// whole area. Each case sets the tracker's bounds before it starts the drag. The result is false
// when the point lies outside the band.
bool CScanPreview::Track(CPoint point) {
    const int cornerGap = ground::onThisScreen(3), band = ground::onThisScreen(2);
    const CRect area = GetScanArea(), &paper = m_rcScanSource;
    const CTracker::Handle handle = m_tracker.HitHandle(point);
    // Even handles are the corners. The odd ones, in the middle of the sides, fall through to the
    // border bands below.
    if (handle != CTracker::NoHandle && handle % 2 == 0) {
        const bool bLeft = handle == CTracker::TopLeft || handle == CTracker::BottomLeft;
        const bool bTop = handle == CTracker::TopLeft || handle == CTracker::TopRight;
        // A corner may go out to the paper's edge but must stay cornerGap away from the opposite
        // sides: with a gap of 3 and a right side at 200, a left corner gets no further than 197.
        m_tracker.SetBounds(
            {bLeft ? paper.left : area.left + cornerGap, bTop ? paper.top : area.top + cornerGap,
             bLeft ? area.right - cornerGap : paper.right, bTop ? area.bottom - cornerGap : paper.bottom});
        return m_tracker.TrackNode(m_hWnd, point, handle);
    }

    CRect outer = area, inner = area;
    outer.InflateRect(band, band);
    inner.DeflateRect(band, band);
    if (!outer.PtInRect(point))
        return false;
    // Each border may travel from the paper's edge to just short of the opposite border, by the
    // width of the band.
    const struct {
        bool bHit;
        CTracker::Border border;
        CRect rcBounds;
    } borders[] = {
        {point.x < inner.left, CTracker::LeftBorder, {paper.left, outer.top, inner.right, outer.bottom}},
        {point.y < inner.top, CTracker::TopBorder, {outer.left, paper.top, outer.right, inner.bottom}},
        {point.x >= inner.right, CTracker::RightBorder, {inner.left, outer.top, paper.right, outer.bottom}},
        {point.y >= inner.bottom, CTracker::BottomBorder, {outer.left, inner.top, outer.right, paper.bottom}},
    };
    // The first hit wins, so a point in both the left and the top band, but on no corner handle,
    // drags the left border.
    for (const auto& row : borders) {
        if (row.bHit) {
            m_tracker.SetBounds(row.rcBounds);
            return m_tracker.TrackBorder(m_hWnd, point, row.border);
        }
    }
    m_tracker.SetBounds(paper);
    return m_tracker.DragMove(m_hWnd, point);
}
