/*
 * Keeps control bars in rows along an edge of a frame or inside a small floating frame, and moves
 * them between the two. The rows hold places, and a place can outlast its bar's stay, marked as
 * not here, so that the bar can come back to it. Docking changes the rows and then adopts the bar,
 * which detaches it from its former dock bar and gives it a new parent and style. The layout, run
 * by the parent's sizing message or by the floating frame, turns rows into window positions and
 * records where each row ends; docking by rectangle relies on these ends.
 */
#include "platform/mfc/Bars.h"

IMPLEMENT_DYNAMIC(CDockBar, CControlBar)

BEGIN_MESSAGE_MAP(CDockBar, CControlBar)
ON_MESSAGE(WM_SIZEPARENT, &CDockBar::OnSizeParent)
END_MESSAGE_MAP()

BOOL CDockBar::Create(CWnd* parent, DWORD style, UINT id) {
    // Other style bits are dropped. The window starts with an empty rectangle and gets its size
    // from the layout.
    m_dwStyle = style & (CBRS_ALIGN_ANY | CBRS_FLOAT_MULTI);
    return CWnd::Create(nullptr, nullptr, WS_CHILD | WS_VISIBLE | WS_CLIPCHILDREN, CRect(), parent, id);
}

// ---- who lies where ---------------------------------------------------------------------------------------

std::vector<CControlBar*> CDockBar::bars() const {
    // A separate list of the bars present, row by row, so callers can go through it while the rows
    // change.
    std::vector<CControlBar*> result;
    for (const auto& row : m_rows)
        for (const Place& place : row)
            if (place.here)
                result.push_back(place.bar);
    return result;
}

int CDockBar::GetDockedVisibleCount() const {
    const auto docked = bars();
    return int(
        std::count_if(docked.begin(), docked.end(), [](CControlBar* bar) { return bar->IsVisible() != 0; }));
}

// Also finds places whose bar is away. The pointer holds only until the rows are next changed.
CDockBar::Place* CDockBar::find(const CControlBar* bar) {
    for (auto& row : m_rows)
        for (Place& place : row)
            if (place.bar == bar)
                return &place;
    return nullptr;
}

void CDockBar::forget(CControlBar* bar) {
    for (auto& row : m_rows)
        std::erase_if(row, [&](const Place& place) { return place.bar == bar; });
    // Rows that became empty go too, which shifts the indices of those behind them.
    std::erase_if(m_rows, [](const auto& row) { return row.empty(); });
}

// Notes in the bar's context where it was, for a later return. An edge keeps the place and marks
// it as left, while a floating dock bar drops it. Parent and m_pDockBar are left to the caller.
void CDockBar::release(CControlBar* bar) {
    CDockContext* context = bar->m_pDockContext;
    if (!m_bFloating) {
        if (Place* place = find(bar))
            place->here = false;
        if (context)
            context->m_uMRUDockID = UINT(GetDlgCtrlID());
        return;
    }
    CFrameWnd* frame = GetParentFrame();
    CRect place;
    frame->GetWindowRect(place);
    if (context)
        context->m_ptMRUFloatPos = place.TopLeft();
    forget(bar);
}

void CDockBar::adopt(CControlBar* bar) {
    CDockBar* former = bar->m_pDockBar;
    if (former != this) {
        // Must come before the bar changes its parent, while the former dock bar and its frame
        // still exist and the frame's position can be read.
        if (former)
            former->release(bar);
        bar->SetParent(this);
        bar->m_pDockBar = this;
        // The emptied frame goes only after SetParent, since destroying a window destroys its
        // children, and the bar was among them.
        if (former && former->m_bFloating && former->GetDockedCount() == 0)
            former->GetParentFrame()->DestroyWindow();
    }
    // Done even when the bar stays on the same dock bar; the old side and the floating mark are
    // replaced by those valid here.
    const DWORD side = m_dwStyle & CBRS_ALIGN_ANY;
    bar->SetBarStyle((bar->m_dwStyle & ~(CBRS_ALIGN_ANY | CBRS_FLOATING)) | side |
                     (m_bFloating ? CBRS_FLOATING : 0));
}

void CDockBar::DockControlBar(CControlBar* bar, LPCRECT rectangle) {
    forget(bar);
    // Docking at an edge makes remembered places at other edges obsolete. The bar's present dock
    // bar is spared, as `adopt` still releases it there. Floating skips this, so the bar can
    // return to its edge.
    if (bar->m_pDockSite && !m_bFloating) // it has a new place now
        for (CControlBar* other : bar->m_pDockSite->controlBars())
            if (other->IsDockBar() && other != this && other != bar->m_pDockBar)
                static_cast<CDockBar*>(other)->forget(bar);

    if (!rectangle) {
        // Without a rectangle the bar gets a row of its own behind the others.
        m_rows.push_back({{bar, 0, true}});
    } else {
        CRect wanted(rectangle);
        ScreenToClient(wanted);
        const bool horizontal = isHorizontal();
        // A bar dropped partly before the start of the edge is placed at 0.
        const int offset = std::max<int>(horizontal ? wanted.left : wanted.top, 0);
        const int middle = horizontal ? wanted.CenterPoint().y : wanted.CenterPoint().x;
        // Before the first row, behind the last one, or into the row where its middle lies.
        size_t row = 0;
        // With ends at 26 and 52, a middle of 30 passes the first and stops in row 1, while 60
        // passes both and asks for a new row 2. Both sizes are checked because m_ends dates from
        // the last layout and may differ in length from m_rows.
        while (row < m_rows.size() && row < m_ends.size() && middle >= m_ends[row])
            ++row;
        if (middle < 0 || row >= m_rows.size()) {
            m_rows.insert(m_rows.begin() + ptrdiff_t(row), {{bar, offset, true}});
        } else {
            // Goes before the first place with a greater offset, and so behind equal ones, which
            // keeps the row sorted as `spread` needs it.
            const auto before = std::find_if(m_rows[row].begin(), m_rows[row].end(),
                                             [&](const Place& place) { return place.offset > offset; });
            m_rows[row].insert(before, {bar, offset, true});
        }
    }
    adopt(bar);
}

void CDockBar::RemoveControlBar(CControlBar* bar) {
    if (bar->m_pDockBar != this)
        return;
    // Hides the bar at once instead of at the next layout.
    bar->DelayShow(FALSE);
    bar->applyDelayed();
    // `release` records the position for the context but keeps an edge place, so `forget` has to
    // follow it.
    release(bar);
    forget(bar);
    bar->SetParent(bar->m_pDockSite);
    bar->m_pDockBar = nullptr;
    bar->SetBarStyle(bar->m_dwStyle & ~CBRS_FLOATING);
    // Comes last because this dock bar is itself a child of the frame being destroyed.
    if (m_bFloating && GetDockedCount() == 0)
        GetParentFrame()->DestroyWindow();
}

// False means that no place is remembered here and nothing was changed.
bool CDockBar::returnBar(CControlBar* bar) {
    Place* place = find(bar);
    if (!place)
        return false;
    place->here = true;
    adopt(bar);
    return true;
}

void CDockBar::setRows(Rows rows) {
    m_rows = std::move(rows);
    // The layout expects ascending offsets; places with equal offsets keep their given order.
    for (auto& row : m_rows)
        std::stable_sort(row.begin(), row.end(),
                         [](const Place& one, const Place& other) { return one.offset < other.offset; });
    // Only bars marked as here are adopted; the other places just wait for a return.
    for (CControlBar* bar : bars())
        adopt(bar);
}

// ---- layout -----------------------------------------------------------------------------------------------

namespace {

// A bar in one line of its edge.
struct Item {
    CControlBar* bar;
    int along, across;
    int position; // along; first where it wants to be
};

// Positions the bars so that none overlaps its neighbours and all are within the length.
void spread(std::vector<Item>& line, int length) {
    // The first pass pushes bars forward past their predecessors. With length 100, two bars of 40
    // that want 50 and 70 get 50 and 90.
    int end = 0;
    for (Item& item : line) {
        item.position = std::max(end, item.position);
        end = item.position + item.along;
    }
    // The second pass pushes them back from the end: 90 becomes 60 and 50 becomes 20, so the bars
    // fill 20 to 100. A bar longer than the whole line stays at 0 and sticks out.
    int limit = length;
    for (auto item = line.rbegin(); item != line.rend(); ++item) {
        item->position = std::max(0, std::min(item->position, limit - item->along));
        limit = item->position;
    }
}

} // namespace

// Returns the size along and across, as x and y.
CSize CDockBar::arrange(int length, bool horizontal, bool move) {
    // Throughout, `whole` counts cx along the edge and cy across it, whichever way the edge runs.
    // Without `move` the bars are only measured and keep their positions.
    const DWORD mode = m_bFloating ? LM_HORZ | LM_MRUWIDTH : horizontal ? LM_HORZ | LM_HORZDOCK : LM_VERTDOCK;
    CSize whole;
    std::vector<int> ends;
    for (auto& row : m_rows) {
        std::vector<std::vector<Item>> lines(1);
        int filled = 0;
        for (Place& place : row) {
            if (!place.here || !place.bar->IsVisible())
                continue;
            place.bar->m_room = length;
            const CSize size = place.bar->CalcDynamicLayout(-1, mode);
            const int along = horizontal ? size.cx : size.cy, across = horizontal ? size.cy : size.cx;
            // A row breaks when the next bar doesn't fit: at length 300, bars of 120 and 150 share
            // a line and one of 80 starts the next. The check of `filled` keeps a bar that is too
            // long from leaving an empty line before it.
            if (filled && filled + along > length) {
                lines.emplace_back();
                filled = 0;
            }
            // Floating bars ignore their offsets and lie close together from 0.
            lines.back().push_back({place.bar, along, across, m_bFloating ? 0 : place.offset});
            filled += along;
        }
        for (auto& line : lines) {
            spread(line, length);
            int thickness = 0;
            for (const Item& item : line) {
                thickness = std::max(thickness, item.across);
                whole.cx = std::max(whole.cx, LONG(item.position + item.along));
                if (!move)
                    continue;
                // `whole.cy` doesn't include this line yet, so it is the line's near side.
                const CPoint corner =
                    horizontal ? CPoint(item.position, whole.cy) : CPoint(whole.cy, item.position);
                const CSize size =
                    horizontal ? CSize(item.along, item.across) : CSize(item.across, item.along);
                item.bar->SetWindowPos(nullptr, corner.x, corner.y, size.cx, size.cy,
                                       SWP_NOZORDER | SWP_NOACTIVATE);
            }
            whole.cy += thickness;
        }
        // One entry for each row, even if it took several lines or shows no bar, so that the
        // indices match those of m_rows.
        ends.push_back(whole.cy);
    }
    // Measuring must not change the ends, which describe the rows as they were last positioned.
    if (move)
        m_ends = ends;
    return whole;
}

CSize CDockBar::CalcFixedLayout(BOOL, BOOL horizontal) {
    // The great length leaves practically every row in one line; the result is turned back into
    // width and height.
    const CSize size = arrange(32767, horizontal, false);
    return horizontal ? size : CSize(size.cy, size.cx);
}

LRESULT CDockBar::OnSizeParent(WPARAM, LPARAM parameter) {
    auto& layout = *reinterpret_cast<AFX_SIZEPARENTPARAMS*>(parameter);
    const bool horizontal = isHorizontal();
    const CRect room(layout.rect);
    // Pending changes of visibility come first, because `arrange` skips hidden bars. A pass that
    // only measures leaves them pending.
    if (layout.apply)
        for (CControlBar* bar : bars())
            bar->applyDelayed();
    const CSize size = arrange(horizontal ? room.Width() : room.Height(), horizontal, layout.apply);
    // Claims the full length of the edge but only the needed depth: in a room of 800 by 600, a
    // horizontal bar 26 deep takes 800 by 26.
    takeEdge(layout, horizontal ? CSize(room.Width(), size.cy) : CSize(size.cy, room.Height()));
    return 0;
}

// ---- floating frames --------------------------------------------------------------------------------------

IMPLEMENT_DYNCREATE(CMiniDockFrameWnd, CMiniFrameWnd)

BEGIN_MESSAGE_MAP(CMiniDockFrameWnd, CMiniFrameWnd)
ON_WM_CLOSE()
ON_WM_MOUSEACTIVATE()
ON_WM_NCLBUTTONDOWN()
ON_WM_NCLBUTTONDBLCLK()
END_MESSAGE_MAP()

BOOL CMiniDockFrameWnd::Create(CWnd* parent, DWORD barStyle) {
    constexpr DWORD style = WS_POPUP | WS_CAPTION | WS_SYSMENU | MFS_MOVEFRAME | MFS_4THICKFRAME |
                            MFS_SYNCACTIVE | MFS_BLOCKSYSMENU;
    if (!CMiniFrameWnd::Create(nullptr, u"", style, CRect(), parent))
        return FALSE;
    const DWORD side = barStyle & CBRS_ORIENT_VERT ? CBRS_ALIGN_LEFT : CBRS_ALIGN_TOP;
    // A frame without its dock bar is of no use, so its window is destroyed again.
    if (!m_wndDockBar.Create(this, side | (barStyle & CBRS_FLOAT_MULTI), AFX_IDW_DOCKBAR_FLOAT)) {
        DestroyWindow();
        return FALSE;
    }
    m_wndDockBar.SetOwner(parent); // receives the bars' commands
    return TRUE;
}

// Null for none as well as for several; title, border and dragging follow a bar only when it is
// alone.
CControlBar* CMiniDockFrameWnd::onlyBar() const {
    const auto bars = m_wndDockBar.bars();
    return bars.size() == 1 ? bars.front() : nullptr;
}

// As large as its bars, and gone when none of them shows.
void CMiniDockFrameWnd::RecalcLayout(BOOL) {
    // Has to precede the count below, which asks which bars are visible.
    for (CControlBar* bar : m_wndDockBar.bars())
        bar->applyDelayed();
    const bool visible = m_wndDockBar.GetDockedVisibleCount() > 0;
    if (!visible)
        ShowWindow(SW_HIDE);
    if (const CControlBar* bar = onlyBar()) {
        CString title;
        bar->GetWindowText(title);
        SetWindowText(title);
        // Only a bar that can change its shape gives the frame a border for sizing.
        const bool sizes = bar->m_dwStyle & CBRS_SIZE_DYNAMIC;
        ModifyStyle(sizes ? 0 : MFS_THICKFRAME, sizes ? MFS_THICKFRAME : 0);
    }
    const CSize size = m_wndDockBar.arrange(32767, true, true);
    m_wndDockBar.SetWindowPos(nullptr, 0, 0, size.cx, size.cy, SWP_NOZORDER | SWP_NOACTIVATE);
    // Enlarges the client size by caption and borders; the frame's position on the screen stays as
    // it is.
    CRect place(CPoint(), size);
    CalcWindowRect(place);
    SetWindowPos(nullptr, 0, 0, place.Width(), place.Height(), SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
    // Shown only after it has its new size, and without being activated.
    if (visible && !(GetStyle() & WS_VISIBLE))
        ShowWindow(SW_SHOWNA);
}

void CMiniDockFrameWnd::OnClose() {
    // Closing hides the bars instead of destroying the window, so they can be shown again later.
    for (CControlBar* bar : m_wndDockBar.bars())
        ShowControlBar(bar, FALSE, FALSE);
}

// The window below keeps the focus.
int CMiniDockFrameWnd::OnMouseActivate(CWnd*, UINT, UINT) {
    ::SetActiveWindow(::GetAncestor(*m_wndDockBar.GetOwner(), GA_ROOT));
    // The click itself isn't swallowed and still reaches the bar.
    return MA_NOACTIVATE;
}

void CMiniDockFrameWnd::OnNcLButtonDown(UINT hit, CPoint point) {
    CControlBar* bar = onlyBar();
    // A drag by the caption or a border is handed to the context of a lone bar. The hit codes from
    // HTLEFT to HTBOTTOMRIGHT are consecutive and cover all sides and corners.
    if (bar && bar->m_pDockContext && hit == HTCAPTION)
        bar->m_pDockContext->StartDrag(point);
    else if (bar && bar->m_pDockContext && hit >= HTLEFT && hit <= HTBOTTOMRIGHT)
        bar->m_pDockContext->StartResize(int(hit), point);
    else
        CMiniFrameWnd::OnNcLButtonDown(hit, point);
}

void CMiniDockFrameWnd::OnNcLButtonDblClk(UINT hit, CPoint point) {
    // Fetched before the toggle, after which no member of this frame may be touched.
    CControlBar* bar = onlyBar();
    if (bar && bar->m_pDockContext && hit == HTCAPTION)
        bar->m_pDockContext->ToggleDocking(); // destroys this frame
    else
        CMiniFrameWnd::OnNcLButtonDblClk(hit, point);
}
