// The one drag loop of both rulers, and the dragging of table borders.
#include "editor/view/rulers/HLERulerBar.h"

#include "editor/view/HLEView.h"
#include "frame/control/Platform.h"
#include "frame/control/ScopedValue.h"
#include "frame/text/HLEMeasure.h"
#include "toolkit/support/PixelUtils.h"

namespace {
constexpr UINT_PTR SCROLL_TIMER = 1;
// In milliseconds, so a mouse resting beyond the edge scrolls at most 20 times a second.
constexpr UINT SCROLL_PERIOD = 50;
constexpr int FINE_STEP = 2; // twips
} // namespace

// The dotted line across the view. It is inverted, so drawing it again takes it away.
class CHLERulerBar::CTrackLine {
public:
    explicit CTrackLine(const CHLERulerBar& ruler) : m_ruler(ruler) {}
    ~CTrackLine() { Hide(); }

    void Hide() { MoveTo(std::nullopt); }
    void Show(const CItem& mark) { mark.bVisible ? MoveTo(m_ruler.m_scale.ToView(mark.nPosition)) : Hide(); }

private:
    // Takes the old line away, then draws the new one. Without a position Invert does nothing,
    // which covers the first showing and the last hiding. An unchanged position returns early, as
    // two inversions would only flicker.
    void MoveTo(std::optional<int> position) {
        if (position == m_position)
            return;
        Invert();
        m_position = position;
        Invert();
    }

    void Invert() const {
        CHLEView* pView = m_ruler.GetView();
        if (!m_position || !pView)
            return;
        pView->UpdateWindow(); // painting later would wipe out part of the line
        CRect client;
        pView->GetClientRect(client);
        const CRect line =
            m_ruler.MakeRect(*m_position, *m_position + 1, 0, std::max(client.right, client.bottom));
        CClientDC dc(pView);
        const CSaveClipRgn saved(&dc);
        // The same brush origin each time lets the second inversion meet the dots of the first and
        // cancel them. It is set before SelectObject because GDI applies it to the brush selected
        // next.
        dc.SetBrushOrg(0, 1);
        CHLEGlobalData& globals = HLEGlobals();
        dc.SelectObject(m_ruler.m_axis.bHorizontal ? &globals.m_brushVerticalTrack
                                                   : &globals.m_brushHorizontalTrack);
        dc.PatBlt(line.left, line.top, line.Width(), line.Height(), PATINVERT);
    }

    const CHLERulerBar& m_ruler;
    std::optional<int> m_position; // in the view's client pixels
};

// The right button held during the drag, or Alt, asks for steps of FINE_STEP in place of the
// unit's own.
bool CHLERulerBar::IsFineDrag(UINT nFlags) { return (nFlags & MK_RBUTTON) || ::GetKeyState(VK_MENU) < 0; }

int CHLERulerBar::Snap(int nPosition, int nOrigin, bool bFine) const {
    return SnapToStep(nPosition, nOrigin, bFine ? FINE_STEP : HLEUnitTable[m_scale.nUnit].rulerSnap);
}

// How far the view must scroll to show this place of the ruler.
int CHLERulerBar::GetAutoScroll(int nClient) const {
    CHLEView& view = *GetView();
    CRect client;
    view.GetClientRect(client);
    const int nShown = Along(client.BottomRight());
    int nStart = m_scale.nViewOffset, nEnd = nStart + nShown;
    if (IsWindowVisible()) {
        nStart = std::max(nStart, Along(GetContentRect().TopLeft()));
        nEnd = std::min(nEnd, Along(GetContentRect().BottomRight()));
    }
    // What is left to scroll towards the end, in pixels. With 1000 in total, 300 scrolled and 600
    // shown it is 100, so a place 150 past the end scrolls by 100 only.
    const int nLeft = std::max(Along(CPoint(view.GetTotalSize())) - m_scale.nScroll - nShown, 0);
    if (nClient < nStart)
        return std::max(nClient - nStart, -m_scale.nScroll);
    return nClient >= nEnd ? std::min(nClient - nEnd + 1, nLeft) : 0;
}

// Returns whether the view was scrolled.
bool CHLERulerBar::FollowMouse(const CDrag& drag, int nStart, CPoint point, UINT nFlags, CTrackLine& line) {
    // Clamped twice, as snapping can carry the position past a limit again. A mouse exactly at the
    // start is not snapped, so a mark that stood off the grid can be put back there.
    int nPosition = drag.limits.Clamp(ClientToTwips(Along(point)));
    if (nPosition != nStart)
        nPosition = drag.limits.Clamp(Snap(nPosition, m_marks[0].nPosition, IsFineDrag(nFlags)));

    // Asks for the mark's place, not the mouse's, so scrolling ends once the mark has reached its
    // limit.
    const int nScroll = GetAutoScroll(TwipsToClient(nPosition));
    if (nScroll != 0) {
        // Scrolling moves the view's pixels, and a line moved with them could no longer be
        // inverted away at its old place.
        line.Hide();
        CHLEView& view = *GetView();
        const CPoint target = view.GetScrollPosition() + MakeRect(0, nScroll, 0, 0).Size();
        view.ScrollToPosition(target.x, target.y);
        view.UpdateWindow();
        // Layout is held off during a drag, so the scale learns the new scroll position here. The
        // next conversion from mouse to twips depends on it.
        m_scale.nScroll = Along(view.GetScrollPosition());
    }

    CItem& leader = *drag.marks[0];
    const int nDistance = nPosition - leader.nPosition;
    for (CItem* pMark : drag.marks)
        pMark->nPosition += nDistance;
    if (drag.isKept)
        leader.bVisible = drag.isKept(point);
    Invalidate(FALSE);
    line.Show(leader);
    return nScroll != 0;
}

// The marks stay where they were dropped until the next layout.
CHLERulerBar::DragResult CHLERulerBar::RunDrag(const CDrag& drag) {
    if (::GetCapture())
        return DragResult::Cancelled;
    const CLifeGuard guard(this);
    const CScopedValue tracking(m_bTracking, true);
    // Messages dispatched below can run other code, even closing the ruler, the view or the page,
    // so this is asked at every message and again after the loop.
    const auto isUsable = [&] { return guard.IsAlive() && GetView() && GetView()->IsPageReady(); };
    const _LS_OBJID page = GetView()->GetOpenedPageID();
    CItem& leader = *drag.marks[0];
    const int nStart = leader.nPosition;
    leader.bPressed = true;
    RedrawWindow(nullptr, nullptr, RDW_INVALIDATE | RDW_UPDATENOW);
    CTrackLine line(*this);
    line.Show(leader);
    SetTimer(SCROLL_TIMER, SCROLL_PERIOD);

    bool bAccepted = false, bScrolling = false;
    ground::track(m_hWnd, [&](MSG& message) {
        if (!isUsable())
            return false;
        if (message.message == WM_MOUSEMOVE) {
            bScrolling = FollowMouse(drag, nStart, CPoint(message.lParam), UINT(message.wParam), line);
        } else if (message.message == WM_TIMER && message.hwnd == m_hWnd) {
            CPoint point;
            ::GetCursorPos(&point);
            ScreenToClient(&point);
            // The timer only carries on a scroll that a mouse move began, and rests once a step no
            // longer scrolls.
            bScrolling = bScrolling && FollowMouse(drag, nStart, point, 0, line);
        } else if (message.message == WM_LBUTTONUP) {
            bAccepted = true;
        } else if (message.message == WM_KEYDOWN) {
            // Escape ends the loop unaccepted, while other keys are swallowed. The next test drops
            // the right button's messages too, as here that button only selects fine steps.
            return message.wParam != VK_ESCAPE;
        } else if (message.message != WM_RBUTTONDOWN && message.message != WM_RBUTTONUP) {
            ::DispatchMessageW(&message);
        }
        return !bAccepted;
    });
    if (!guard.IsAlive())
        return DragResult::Destroyed;
    KillTimer(SCROLL_TIMER);
    leader.bPressed = false;
    Invalidate(FALSE);
    // Another page may have been opened meanwhile, and positions measured on the former one must
    // not be applied to it.
    const bool bSamePage = isUsable() && GetView()->GetOpenedPageID() == page;
    return bAccepted && bSamePage ? DragResult::Accepted : DragResult::Cancelled;
}

// In the text formats the engine counts from the table's corner.
CRulerLimits CHLERulerBar::GetTableBounds() const {
    CHLEView& view = *GetView();
    CRulerLimits bounds{0, 0};
    int nUnused = 0;
    view.GetSelection()->CalculateLineBounds(Along({LLE_BOUND_LEFT, LLE_BOUND_TOP}), bounds.nLower, nUnused);
    view.GetSelection()->CalculateLineBounds(Along({LLE_BOUND_RIGHT, LLE_BOUND_BOTTOM}), nUnused,
                                             bounds.nUpper);
    const bool bOneFlow = view.HasProperty(LLE_PROPERTY_ONEFLOW);
    const int nOrigin = bOneFlow ? m_marks[0].nPosition : 0;
    bounds.nLower += nOrigin;
    bounds.nUpper += nOrigin;
    if (m_axis.bHorizontal || !bOneFlow) // a flow of text is as long as it needs to be
        bounds.nUpper = std::min(bounds.nUpper, m_scale.nPageLength);
    return bounds;
}

void CHLERulerBar::TrackBorder(size_t nIndex, bool bMoveFollowing) {
    CHLEView* pView = GetView();
    // Mark 0 is the table's near edge, with no row or column before it to resize, so dragging
    // starts at 1.
    if (!pView || !pView->GetSelectionContext().table || nIndex < 1 || nIndex >= m_marks.size() ||
        m_marks[nIndex].nKind != m_axis.nBorderKind)
        return;
    LLETableAttr table = *pView->GetSelectionContext().table;
    std::vector<int> borders;
    for (const CItem& mark : m_marks)
        borders.push_back(mark.nPosition);

    CDrag drag{{&m_marks[nIndex]},
               CalcBorderLimits(borders, nIndex, GetTableBounds(), m_axis.nMinCell, bMoveFollowing)};
    // Alone, a border trades space between its two neighbours; with the following ones, only the
    // cell before it changes size. From borders 0, 1000, 2000, 3000, moving the second by 200
    // gives sizes 1200, 800, 1000 or 1200, 1000, 1000.
    if (bMoveFollowing) {
        for (size_t nNext = nIndex + 1; nNext < m_marks.size(); ++nNext)
            drag.marks.push_back(&m_marks[nNext]);
        std::ranges::copy(GetMarksFollowingBorder(nIndex), std::back_inserter(drag.marks));
    }
    const CLifeGuard guard(this);
    if (RunDrag(drag) == DragResult::Accepted && m_marks[nIndex].nPosition != borders[nIndex]) {
        std::vector<int>& sizes = m_axis.bHorizontal ? table.columnWidths : table.rowHeights;
        sizes.clear();
        for (size_t nNext = 1; nNext < m_marks.size(); ++nNext)
            sizes.push_back(m_marks[nNext].nPosition - m_marks[nNext - 1].nPosition);
        pView->SetRulerGeometry(table);
    }
    UpdateLayout();
}
