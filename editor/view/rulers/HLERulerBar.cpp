// The ruler's window, its layout and its painting. Dragging is in HLERulerBarDrag.cpp.
#include "editor/view/rulers/HLERulerBar.h"

#include "editor/view/HLEView.h"
#include "editor/view/controls/EditorFonts.h"
#include "editor/view/controls/WindowClass.h"
#include "frame/control/Platform.h"
#include "toolkit/support/PixelUtils.h"
#include "toolkit/support/Skin.h"

namespace {
constexpr LPCTSTR CLASS_NAME = _T("HLERulerBar");
// The length is larger than any frame's edge, so that the bar takes all the room along it.
constexpr int THIN_THICKNESS = 3, WHOLE_EDGE = 32767;
constexpr int GAP = 3; // between a dark and a light band, in pixels on a screen of 96 dpi
} // namespace

IMPLEMENT_DYNAMIC(CHLERulerBar, CControlBar)

BEGIN_MESSAGE_MAP(CHLERulerBar, CControlBar)
ON_WM_PAINT()
ON_MESSAGE(WM_PRINTCLIENT, &CHLERulerBar::OnPrintClient)
ON_WM_ERASEBKGND()
ON_WM_SYSCOLORCHANGE()
ON_WM_SETCURSOR()
ON_WM_WINDOWPOSCHANGED()
ON_WM_LBUTTONDOWN()
ON_MESSAGE(WM_IDLEUPDATECMDUI, &CHLERulerBar::OnIdleUpdateCmdUI)
END_MESSAGE_MAP()

int CHLERulerBar::GetBandStart() { return ground::onThisScreen(5); }
int CHLERulerBar::GetBandWidth() { return ground::onThisScreen(13); }

// ---- the window ----

BOOL CHLERulerBar::Create(CWnd* pParent, DWORD dwStyle, WORD wFlags, UINT nID) {
    // The CBRS bits are kept for CControlBar and taken out of the style given to Windows, which
    // would read them as window styles. The rectangle is empty because the frame's layout sets the
    // size.
    m_dwStyle = dwStyle & CBRS_ALL;
    m_wFlags = wFlags;
    return CWnd::Create(nullptr, nullptr, dwStyle & ~CBRS_ALL, CRect(), pParent, nID);
}

BOOL CHLERulerBar::PreCreateWindow(CREATESTRUCT& cs) {
    cs.style &= ~LONG(WS_BORDER);
    cs.lpszClass = CLASS_NAME;
    // The class must exist before the window is created, and a failed registration cancels the
    // creation. Adding 1 to a system colour is the form in which a window class takes it as its
    // brush.
    return RegisterEditorClass(CLASS_NAME, 0, HBRUSH(COLOR_BTNFACE + 1)) && CControlBar::PreCreateWindow(cs);
}

// Keeps the handle, not the pointer: once the view's window is destroyed, GetView finds nothing
// and returns null. Callers must therefore check its result each time.
void CHLERulerBar::SetView(CHLEView* pView) { m_hView = pView ? pView->m_hWnd : nullptr; }
CHLEView* CHLERulerBar::GetView() const { return static_cast<CHLEView*>(FromHandlePermanent(m_hView)); }

void CHLERulerBar::SetRulerFlags(WORD wFlags) {
    // The exclusive or leaves the bits that differ. Only a change of THIN alters the bar's size
    // and needs a new layout of the frame; for the others a repaint is enough.
    const int nChanged = std::exchange(m_wFlags, wFlags) ^ wFlags;
    if (m_hWnd && (nChanged & THIN))
        GetParentFrame()->RecalcLayout(FALSE);
    else if (m_hWnd && nChanged)
        Invalidate();
}

CSize CHLERulerBar::CalcFixedLayout(BOOL, BOOL) {
    return MakeRect(0, WHOLE_EDGE, 0, m_wFlags & THIN ? THIN_THICKNESS : m_axis.nThickness).Size();
}

// Lets layout and painting be written once for both rulers. Along 10 to 50 and across 5 to 18
// gives (10, 5, 50, 18) on a horizontal ruler and (5, 10, 18, 50) on a vertical one.
CRect CHLERulerBar::MakeRect(int nAlongStart, int nAlongEnd, int nAcrossStart, int nAcrossEnd) const {
    return m_axis.bHorizontal ? CRect(nAlongStart, nAcrossStart, nAlongEnd, nAcrossEnd)
                              : CRect(nAcrossStart, nAlongStart, nAcrossEnd, nAlongEnd);
}

CRect CHLERulerBar::GetContentRect() const {
    CRect client;
    GetClientRect(client);
    return MakeRect(m_axis.nInsetStart, Along(client.BottomRight()) - m_axis.nInsetEnd, 0, m_axis.nThickness);
}

// ---- following the view ----

CRulerScale CHLERulerBar::MeasureScale(CHLEView& view) const {
    // The view's origin, taken to the screen and back into the ruler's coordinates, gives the
    // distance between the two windows along the ruler.
    CPoint corner;
    view.ClientToScreen(&corner);
    ScreenToClient(&corner);
    CRect page;
    view.GetPageRect(page);
    const LLEPageAttr attributes = view.GetLLEDocument().GetPageAttr();
    return {.nScroll = Along(view.GetScrollPosition()),
            .nViewOffset = Along(corner),
            .nPageOrigin = Along(page.TopLeft()),
            .nPageLength = Along({attributes.width, attributes.height}),
            .nZoom = view.GetZoomFactor(),
            .nDpi = Along({HLEGlobals().m_nDpiX, HLEGlobals().m_nDpiY}),
            .nUnit = view.GetMeasurementUnit()};
}

// Chooses what the ruler shows, in this order: the borders of the selected table, the edges of the
// frame in the faithful view, the page's margins. Each case gives at least two marks, in twips
// from the start of the page, and UpdateLayout and DrawBands rely on there being a first and a
// last one.
std::vector<CHLERulerBar::CItem> CHLERulerBar::MakeMarks(CHLEView& view, const LLEContext& context) const {
    const bool bFaithful = view.GetViewFormat() == HLE_VIEW_FACSIVIEW;
    const CRect frame = context.frame ? context.frame->rect : RECT{};
    if (context.frame && context.table) {
        const LLETableAttr& table = *context.table;
        // Borders are running sums of the sizes: a table at 1000 with columns of 2000 and 3000 has
        // borders at 1000, 3000 and 6000. The first is visible only in the faithful view.
        int nPosition = Along(frame.TopLeft()) + Along({table.left, table.top});
        std::vector<CItem> borders{{m_axis.nBorderKind, nPosition, bFaithful}};
        for (const int nSize : m_axis.bHorizontal ? table.columnWidths : table.rowHeights)
            borders.push_back({m_axis.nBorderKind, nPosition += nSize, true});
        // A table without columns or rows has just its starting border, which bounds nothing, so
        // the next cases are tried.
        if (borders.size() > 1)
            return borders;
    }
    if (context.frame && bFaithful)
        return {{m_axis.nFrameKind, Along(frame.TopLeft())},
                {m_axis.nFrameKind + 1, Along(frame.BottomRight())}};
    const LLEPageAttr page = view.GetLLEDocument().GetPageAttr();
    // The second margin is stored as a distance from the far edge: on a page 12000 wide, a right
    // margin of 1000 gives a mark at 11000.
    return {{m_axis.nMarginKind, Along({page.left, page.top})},
            {m_axis.nMarginKind + 1, Along({page.width - page.right, page.height - page.bottom})}};
}

// Brings scale, marks and paragraph up to date with the view, and returns TRUE only when something
// changed and a repaint was requested. During a drag it does nothing, so the marks being dragged
// are not replaced.
BOOL CHLERulerBar::UpdateLayout() {
    CHLEView* pView = GetView();
    if (!m_hWnd || !pView || m_bTracking || pView->GetLLEDocument().IsPageDestroyed())
        return FALSE;
    // Taken before the selection's context is fetched, because `context` is a reference that is
    // used until the end.
    const CSingleLock lock(&pView->m_lock, TRUE);
    const LLEContext& context = pView->GetSelectionContext();
    const CRulerScale scale = MeasureScale(*pView);
    std::vector<CItem> marks = MakeMarks(*pView, context);
    bool bChanged = scale != m_scale || marks != m_marks;
    m_scale = scale;
    m_marks = std::move(marks);
    m_nCurrentCell = -1;
    // Marks of the border kind come only from a context with a table, so context.table is not null
    // here. Four borders enclose three cells, so the highest cell index is 4 - 2 = 2.
    if (m_marks[0].nKind == m_axis.nBorderKind)
        m_nCurrentCell =
            std::min(Along({context.table->column, context.table->row}), int(m_marks.size()) - 2);
    // Unlike ||, this calls UpdateParagraph even when a change has already been found.
    bChanged |= UpdateParagraph(context);
    m_bLaidOut = true;
    if (bChanged)
        Invalidate(FALSE);
    return bChanged;
}

LRESULT CHLERulerBar::OnIdleUpdateCmdUI(WPARAM wParam, LPARAM lParam) {
    CControlBar::OnIdleUpdateCmdUI(wParam, lParam);
    // The ruler gets no notice of a changed selection here but compares at idle time; without a
    // change this costs no repaint.
    UpdateLayout();
    return 0;
}

void CHLERulerBar::OnWindowPosChanged(WINDOWPOS* pPos) {
    CControlBar::OnWindowPosChanged(pPos);
    // UpdateLayout has asked for the repaint itself if it returns TRUE. Otherwise the new size or
    // place still needs one.
    if (!UpdateLayout())
        Invalidate();
}

// ---- the mouse ----

// The first border of a table is never dragged.
CHLERulerBar::CItem* CHLERulerBar::HitBorder(CPoint point, const std::function<CRect(const CItem&)>& rectOf) {
    // A point before the start inset hits nothing. The pointer returned leads into m_marks and is
    // valid only until UpdateLayout replaces them.
    for (size_t nIndex = 1; nIndex < m_marks.size() && Along(point) >= m_axis.nInsetStart; ++nIndex)
        if (m_marks[nIndex].bVisible && rectOf(m_marks[nIndex]).PtInRect(point))
            return &m_marks[nIndex];
    return nullptr;
}

INT_PTR CHLERulerBar::DescribeTool(const CItem* pMark, TOOLINFO* pInfo) const {
    // -1 tells MFC that there is no tool at this point.
    if (!pMark)
        return -1;
    // Each kind of mark has its own tip id, so the tip changes between marks although all of them
    // give the whole client area as their rectangle. The text is asked for later, through the
    // callback.
    const UINT nID = m_axis.nFirstTipID + UINT(pMark->nKind);
    if (pInfo) {
        pInfo->hwnd = m_hWnd;
        pInfo->uId = nID;
        pInfo->lpszText = LPSTR_TEXTCALLBACKW;
        GetClientRect(&pInfo->rect);
    }
    return nID;
}

BOOL CHLERulerBar::OnSetCursor(CWnd*, UINT, UINT) {
    CPoint point;
    ::GetCursorPos(&point);
    ScreenToClient(&point);
    const CItem* pMark = HitTest(point);
    const CHLEGlobalData& globals = HLEGlobals();
    const HCURSOR hResize = m_axis.bHorizontal ? globals.m_hSizeWECursor : globals.m_hSizeNSCursor;
    ::SetCursor(pMark && pMark->nKind >= m_axis.nBorderKind ? hResize : globals.m_hArrowCursor);
    // TRUE ends the handling of the message, so the class's arrow does not replace the cursor just
    // set.
    return TRUE;
}

void CHLERulerBar::OnLButtonDown(UINT nFlags, CPoint point) {
    if (!m_bLaidOut || !GetView())
        return;
    // Moving the focus runs other handlers, which may close the view, so it is looked up anew
    // below.
    GetView()->TakeFocus();
    // The marks must be those of the present text, also while an idle update is still waiting in the queue.
    if (CHLEView* pView = GetView(); pView && pView->IsPageReady()) {
        UpdateLayout();
        OnClick(nFlags, point);
    }
}

// ---- painting ----

BOOL CHLERulerBar::OnEraseBkgnd(CDC* pDC) { return m_bLaidOut || CControlBar::OnEraseBkgnd(pDC); }

void CHLERulerBar::OnSysColorChange() {
    CControlBar::OnSysColorChange();
    Invalidate();
}

void CHLERulerBar::DoPaint(CDC* pDC) {
    if (!m_bLaidOut)
        return;
    CRect clip;
    pDC->GetClipBox(clip);
    // Declared before the buffer so that it is destroyed after it: a bitmap can't be deleted while
    // a device context has it selected.
    CBitmap bitmap;
    CDC buffer;
    // Without a buffer the ruler is painted straight to the screen, which may flicker but shows
    // the same.
    if ((m_wFlags & PAINT_DIRECTLY) || !buffer.CreateCompatibleDC(pDC) ||
        !bitmap.CreateCompatibleBitmap(pDC, clip.Width(), clip.Height()))
        return PaintAll(*pDC);
    const CSaveClipRgn saved(&buffer);
    buffer.SelectObject(&bitmap);
    // The bitmap is only as large as the clip box. With a box starting at 100, the ruler's pixel
    // 100 lands on the bitmap's pixel 0, and BitBlt can use the ruler's coordinates on both sides.
    buffer.SetViewportOrg(-clip.TopLeft());
    PaintAll(buffer);
    pDC->BitBlt(clip.left, clip.top, clip.Width(), clip.Height(), &buffer, clip.left, clip.top, SRCCOPY);
}

LRESULT CHLERulerBar::OnPrintClient(WPARAM hDC, LPARAM) {
    if (hDC)
        PaintAll(*CDC::FromHandle(HDC(hDC)));
    return 0;
}

void CHLERulerBar::PaintAll(CDC& dc) {
    const CSaveClipRgn saved(&dc);
    CRect client;
    GetClientRect(client);
    // The plain button colour stands in when the skin draws nothing. The background is needed even
    // before the first layout, when there are no marks to draw.
    if (!CSkinnedTEC::m_manifest.Draw(dc, client, 0, 0, nullptr))
        dc.FillSolidRect(client, ::GetSysColor(COLOR_BTNFACE));
    if (m_bLaidOut)
        Draw(dc);
}

// Light between the first and the last mark, dark on the rest of the page and around a table's borders.
void CHLERulerBar::DrawBands(CDC& dc, int nGapAtBorder) const {
    const int nGap = ground::onThisScreen(GAP);
    const auto fill = [&](int nStart, int nEnd, int nColour) {
        // Skips empty and reversed ranges, as when the margins of a narrow page cross.
        if (nStart < nEnd)
            dc.FillSolidRect(MakeRect(nStart, nEnd, GetBandStart(), GetBandStart() + GetBandWidth()),
                             ::GetSysColor(nColour));
    };
    // The order matters: the light band goes over the dark page, and the gaps and borders go over
    // both.
    fill(TwipsToClient(0), TwipsToClient(m_scale.nPageLength), COLOR_BTNSHADOW);
    fill(TwipsToClient(m_marks.front().nPosition), TwipsToClient(m_marks.back().nPosition), COLOR_WINDOW);
    for (const CItem& mark : m_marks) {
        const int nPixel = TwipsToClient(mark.nPosition);
        if (mark.nKind != m_axis.nBorderKind || nGapAtBorder == 0) {
            // A gap of 3 at pixel 100 covers 99 to 101; subtracting first and then adding the
            // whole width keeps odd sizes exact.
            fill(nPixel - nGap / 2, nPixel - nGap / 2 + nGap, COLOR_BTNFACE);
            continue;
        }
        // A border of 5 at pixel 100 covers 98 to 102, with gaps of 3 before and after it. The
        // outer sides of the first and last border get none, since the band there is dark as well.
        const int nStart = nPixel - nGapAtBorder / 2, nEnd = nStart + nGapAtBorder;
        fill(nStart, nEnd, COLOR_BTNSHADOW);
        if (&mark != &m_marks.front())
            fill(nStart - nGap, nStart, COLOR_BTNFACE);
        if (&mark != &m_marks.back())
            fill(nEnd, nEnd + nGap, COLOR_BTNFACE);
    }
}

void CHLERulerBar::DrawScale(CDC& dc, int nOrigin, int nSkip) const {
    // Static, so the fonts are made once and shared by all rulers.
    static CScreenFont upright(_T("Tahoma"), 7), turned(_T("Tahoma"), 7, 900);
    const COLORREF colour = ::GetSysColor(COLOR_WINDOWTEXT);
    const CSaveClipRgn saved(&dc); // a number may stand at the very end of the page
    dc.IntersectClipRect(MakeRect(TwipsToClient(0), TwipsToClient(m_scale.nPageLength), GetBandStart(),
                                  GetBandStart() + GetBandWidth()));
    dc.SelectObject(m_axis.bHorizontal ? &upright : &turned);
    dc.SetTextColor(colour);
    dc.SetBkMode(TRANSPARENT);
    // Centres across the band: with a start of 5 and a width of 13, something 9 high starts at 5 +
    // 2 = 7.
    const auto centred = [](int nSize) { return GetBandStart() + (GetBandWidth() - nSize) / 2; };
    for (const CRulerTick& tick : CalcRulerTicks(m_scale, nOrigin, nSkip)) {
        const int nPixel = TwipsToClient(tick.nPosition);
        // A tick with a length is a line one pixel wide; the others stand for a number.
        if (tick.nLength > 0) {
            const int nLength = ground::onThisScreen(tick.nLength), nStart = centred(nLength);
            dc.FillSolidRect(MakeRect(nPixel, nPixel + 1, nStart, nStart + nLength), colour);
            continue;
        }
        CString number;
        number.Format(_T("%d"), tick.nNumber);
        const CSize size = dc.GetTextExtent(number);
        // Turned text runs upwards from its starting point. A number 12 wide at pixel 200
        // therefore starts at 194 on a horizontal ruler, but at 206 on a vertical one.
        if (m_axis.bHorizontal)
            dc.TextOut(nPixel - size.cx / 2, centred(size.cy), number);
        else
            dc.TextOut(centred(size.cy), nPixel + size.cx / 2, number);
    }
}
