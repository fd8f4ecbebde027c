/*
 * Gives a bar its life in a frame window: it registers with the frame, takes an edge of the
 * frame's area, draws its own lines and gripper, and passes its controls' notifications to its
 * owner. The frame lays out its bars by sending WM_SIZEPARENT with a shared rectangle, from which
 * each visible, aligned bar cuts its part. Showing and hiding can be put off until the next layout
 * or idle update. Mouse moves lead to tips and to status texts, and a record of the thread
 * remembers which bar showed the last text. The dialog bar builds on this with a window made from
 * a template, whose size becomes its fixed size.
 */
#include "platform/mfc/Bars.h"

#include "platform/core/Machine.h"
#include "platform/mfc/App.h"
#include "platform/mfc/Tips.h"
#include "platform/user/Resource.h"
#include "platform/user/System.h"

namespace {
constexpr UINT_PTR leaveTimer = 0xE001;
constexpr UINT leaveInterval = 200; // milliseconds
} // namespace

IMPLEMENT_DYNAMIC(CControlBar, CWnd)

BEGIN_MESSAGE_MAP(CControlBar, CWnd)
ON_WM_CREATE()
ON_WM_DESTROY()
ON_WM_NCCALCSIZE()
ON_WM_NCPAINT()
ON_WM_NCHITTEST()
ON_WM_LBUTTONDOWN()
ON_WM_LBUTTONDBLCLK()
ON_WM_MOUSEMOVE()
ON_WM_SETCURSOR()
ON_WM_MOUSELEAVE()
ON_WM_TIMER()
ON_WM_MOUSEACTIVATE()
ON_MESSAGE(WM_SIZEPARENT, &CControlBar::OnSizeParent)
ON_MESSAGE(WM_HELPHITTEST, &CControlBar::OnHelpHitTest)
ON_MESSAGE(WM_IDLEUPDATECMDUI, &CControlBar::OnIdleUpdateCmdUI)
END_MESSAGE_MAP()

// ---- life -------------------------------------------------------------------------------------------------

CControlBar::~CControlBar() {
    // The window must go while this is still a CControlBar, so that OnDestroy runs and takes the
    // bar off its site. The lines below serve a bar that has a site but no window.
    DestroyWindow();
    if (m_pDockSite)
        m_pDockSite->removeBar(this);
    delete m_pDockContext;
}

BOOL CControlBar::PreCreateWindow(CREATESTRUCT& create) {
    if (!create.lpszClass)
        create.lpszClass =
            AfxRegisterWndClass(CS_DBLCLKS, ::LoadCursorW(nullptr, IDC_ARROW), HBRUSH(COLOR_3DFACE + 1));
    create.style |= LONG(WS_CLIPSIBLINGS);
    return TRUE;
}

int CControlBar::OnCreate(LPCREATESTRUCT create) {
    if (CWnd::OnCreate(create) == -1)
        return -1;
    EnableToolTips((m_dwStyle & CBRS_TOOLTIPS) != 0);
    if (!m_hWndOwner)
        m_hWndOwner = ::GetParent(m_hWnd); // wherever the bar goes
    // Only a frame can be a dock site; under any other parent the bar starts without one.
    if (CFrameWnd* frame = DYNAMIC_DOWNCAST(CFrameWnd, FromHandlePermanent(::GetParent(m_hWnd)))) {
        m_pDockSite = frame;
        frame->addBar(this);
    }
    return 0;
}

void CControlBar::OnDestroy() {
    if (CFrameWnd* site = std::exchange(m_pDockSite, nullptr)) {
        // Dock bars other than the present one may still remember a place for this bar, and would
        // keep a dangling pointer. The bar leaves the site's list after the loop, not while it is
        // being walked.
        for (CControlBar* bar : site->controlBars())
            if (bar->IsDockBar() && bar != this)
                static_cast<CDockBar*>(bar)->forget(this);
        site->removeBar(this);
    }
    if (CDockBar* place = std::exchange(m_pDockBar, nullptr))
        place->forget(this);
    CWnd::OnDestroy();
}

void CControlBar::PostNcDestroy() {
    // Only for bars made with `new`. Nothing may touch the object after this.
    if (m_bAutoDelete)
        delete this;
}

// ---- state ------------------------------------------------------------------------------------------------

void CControlBar::SetBarStyle(DWORD style) {
    const DWORD former = std::exchange(m_dwStyle, style);
    if (former == style)
        return;
    EnableToolTips((style & CBRS_TOOLTIPS) != 0);
    OnBarStyleChange(former, style);
    // SWP_FRAMECHANGED makes the window ask for its client area again, which brings OnNcCalcSize
    // to the new style.
    if (m_hWnd) // borders and gripper follow from it
        SetWindowPos(nullptr, 0, 0, 0, 0,
                     SWP_NOSIZE | SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE | SWP_FRAMECHANGED);
}

void CControlBar::EnableDocking(DWORD sides) {
    m_dwDockStyle = sides;
    if (!m_pDockContext)
        m_pDockContext = new CDockContext(this);
}

BOOL CControlBar::IsFloating() const { return m_pDockBar && m_pDockBar->m_bFloating; }

BOOL CControlBar::IsVisible() const {
    // A change that is put off counts as done: a hidden bar that waits to be shown is visible
    // here, so a layout already makes room for it.
    return m_delayed == Delayed::No ? (GetStyle() & WS_VISIBLE) != 0 : m_delayed == Delayed::Show;
}

CFrameWnd* CControlBar::GetDockingFrame() const {
    CFrameWnd* frame = GetParentFrame();
    return frame ? frame : m_pDockSite;
}

void CControlBar::DelayShow(BOOL show) {
    const bool shown = GetStyle() & WS_VISIBLE;
    // Compared with the real window, so opposite requests cancel out: on a visible bar
    // DelayShow(FALSE) gives Hide, and a DelayShow(TRUE) after it gives No.
    m_delayed = shown == (show != FALSE) ? Delayed::No : show ? Delayed::Show : Delayed::Hide;
}

bool CControlBar::applyDelayed() {
    const Delayed change = std::exchange(m_delayed, Delayed::No);
    if (change == Delayed::No)
        return false;
    SetWindowPos(nullptr, 0, 0, 0, 0,
                 SWP_NOSIZE | SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE |
                     (change == Delayed::Show ? SWP_SHOWWINDOW : SWP_HIDEWINDOW));
    return true;
}

LRESULT CControlBar::OnIdleUpdateCmdUI(WPARAM disable, LPARAM) {
    // The frame is laid out again only when the bar really appeared or vanished; idle updates come
    // too often to do it each time.
    if (applyDelayed())
        if (CFrameWnd* frame = GetDockingFrame())
            frame->RecalcLayout();
    CFrameWnd* target = DYNAMIC_DOWNCAST(CFrameWnd, GetOwner());
    if (!target)
        target = GetParentFrame();
    if (target)
        OnUpdateCmdUI(target, BOOL(disable));
    return 0;
}

// ---- messages ---------------------------------------------------------------------------------------------

// The notifications of the bar's controls go to its owner, wherever the bar is docked.
LRESULT CControlBar::WindowProc(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case WM_COMMAND:
    case WM_NOTIFY:
    case WM_DRAWITEM:
    case WM_MEASUREITEM:
    case WM_DELETEITEM:
    case WM_COMPAREITEM: {
        LRESULT result = 0;
        if (OnWndMsg(message, wParam, lParam, &result))
            return result;
        // The bar's own handlers had the first chance. A bar that is its own owner must not send
        // the message to itself, which would never end.
        const CWnd* owner = GetOwner();
        return owner && owner->m_hWnd != m_hWnd ? owner->SendMessage(message, wParam, lParam) : 0;
    }
    default:
        return CWnd::WindowProc(message, wParam, lParam);
    }
}

// The frames' accelerators come before the keys of a dialog, which knows nothing of them.
BOOL CControlBar::PreTranslateMessage(MSG* message) {
    if (CWnd::PreTranslateMessage(message))
        return TRUE;
    if (message->message == WM_MOUSEMOVE && message->hwnd != m_hWnd) { // over a control of the bar
        CPoint point = message->pt;
        ScreenToClient(&point);
        hover(point);
    }
    if (message->message == WM_MOUSELEAVE && message->hwnd != m_hWnd)
        clearStatusText();
    const bool key = isKeyMessage(message->message);
    // Mouse messages were only looked at above and go on to their control. IsDialogMessageW is of
    // use only for keys, and only when the bar has child windows.
    if (!key || !::GetTopWindow(m_hWnd))
        return FALSE;
    for (CWnd* owner = GetOwner(); owner; owner = owner->GetParentFrame())
        if (owner->PreTranslateMessage(message))
            return TRUE;
    return ::IsDialogMessageW(m_hWnd, message);
}

LRESULT CControlBar::OnHelpHitTest(WPARAM, LPARAM packed) {
    constexpr LRESULT commands = 0x10000, controls = 0x50000; // numbers of help topics begin here
    const INT_PTR hit = OnToolHitTest(CPoint(packed), nullptr);
    // Command 100 gives 0x10064; a bar with the number 0xE800, hit beside its tools, gives
    // 0x5E800.
    if (hit != -1)
        return commands + hit;
    const int id = GetDlgCtrlID();
    return id ? controls + id : 0;
}

// ---- mouse ------------------------------------------------------------------------------------------------

// Borders and gripper take the mouse as the bar itself does.
LRESULT CControlBar::OnNcHitTest(CPoint) { return HTCLIENT; }

int CControlBar::OnMouseActivate(CWnd* desktop, UINT hit, UINT message) {
    // For a floating bar the top window of its dock site is activated in its stead. MA_NOACTIVATE
    // still lets the click through, so the tool works.
    if (!IsFloating())
        return CWnd::OnMouseActivate(desktop, hit, message);
    ::SetActiveWindow(::GetAncestor(*m_pDockSite, GA_ROOT)); // a floating bar leaves the focus where it is
    return MA_NOACTIVATE;
}

void CControlBar::OnLButtonDown(UINT flags, CPoint point) {
    // A drag needs docking to be enabled, a dock bar around the bar, and a point beside the tools.
    // Clicks on the gripper arrive here as well, since OnNcHitTest calls it client area; their
    // point lies outside the client rectangle.
    if (m_pDockContext && m_pDockBar && OnToolHitTest(point, nullptr) == -1) {
        ClientToScreen(&point);
        m_pDockContext->StartDrag(point);
    } else {
        CWnd::OnLButtonDown(flags, point);
    }
}

void CControlBar::OnLButtonDblClk(UINT flags, CPoint point) {
    if (m_pDockContext && m_pDockBar && OnToolHitTest(point, nullptr) == -1)
        m_pDockContext->ToggleDocking();
    else
        CWnd::OnLButtonDblClk(flags, point);
}

void CControlBar::OnMouseMove(UINT flags, CPoint point) {
    showTips(flags, point);
    hover(point);
    CWnd::OnMouseMove(flags, point);
}

// All that a bar hears of a pointer that moves over one of its controls.
BOOL CControlBar::OnSetCursor(CWnd* under, UINT hit, UINT message) {
    if (message == WM_MOUSEMOVE && under != this) {
        CPoint pointer;
        ::GetCursorPos(&pointer);
        ScreenToClient(&pointer);
        showTips(0, pointer);
        hover(pointer);
        // Each further move sets the same timer anew, so it fires 200 ms after the last one.
        // OnTimer lets it run while the pointer rests on a control.
        if (m_dwStyle & CBRS_FLYBY)
            SetTimer(leaveTimer, leaveInterval, nullptr); // it doesn't hear of the pointer's leaving, either
    }
    return CWnd::OnSetCursor(under, hit, message);
}

void CControlBar::OnTimer(UINT_PTR id) {
    if (id != leaveTimer)
        return CWnd::OnTimer(id);
    CPoint pointer;
    ::GetCursorPos(&pointer);
    const HWND under = ::WindowFromPoint(pointer);
    if (::IsChild(m_hWnd, under))
        return;
    KillTimer(leaveTimer);
    if (under != m_hWnd) // else the bar has the mouse itself
        clearStatusText();
}

// Whatever loop the host runs.
void CControlBar::showTips(UINT flags, CPoint point) {
    // Makes up the mouse move that the tips otherwise get from PreTranslateMessage, which a host's
    // own loop may not call. `lParam` takes client coordinates, `pt` screen coordinates.
    MSG message;
    message.hwnd = m_hWnd;
    message.message = WM_MOUSEMOVE;
    message.wParam = flags;
    message.lParam = MAKELPARAM(uint64_t(point.x), uint64_t(point.y));
    message.pt = point;
    ::ClientToScreen(m_hWnd, &message.pt);
    FilterToolTipMessage(&message);
}

void CControlBar::hover(CPoint point) {
    if (!(m_dwStyle & CBRS_FLYBY))
        return;
    AFX_MODULE_THREAD_STATE& last = *AfxGetModuleThreadState();
    const INT_PTR hit = OnToolHitTest(point, nullptr);
    // The same number on two bars needs care: moving from command 100 of one bar to command 100 of
    // another leaves `hit` unchanged, so the change of bar has to send the text again. Coming from
    // another bar to an empty spot sends nothing if no text was showing.
    const bool otherBar = std::exchange(last.m_hLastStatus, m_hWnd) != m_hWnd; // the previous may have ended
    if (std::exchange(last.m_nLastStatus, hit) != hit || (otherBar && hit != -1))
        SetStatusText(int(hit));
    ::ClientToScreen(m_hWnd, &point);
    const HWND over = ::WindowFromPoint(point); // a control of the bar passes the message on
    // A request ends with the one WM_MOUSELEAVE it brings, so it is made again at each move.
    TRACKMOUSEEVENT leave{sizeof(TRACKMOUSEEVENT), TME_LEAVE, ::IsChild(m_hWnd, over) ? over : m_hWnd, 0};
    ::TrackMouseEvent(&leave);
}

void CControlBar::OnMouseLeave() {
    clearStatusText();
    Default();
}

// The pointer has left the bar or one of its controls. The next control may have shown its text already.
void CControlBar::clearStatusText() {
    AFX_MODULE_THREAD_STATE& last = *AfxGetModuleThreadState();
    // Only the bar that showed the last text may clear it, or it would wipe out the text of
    // another bar.
    if (last.m_hLastStatus != m_hWnd || last.m_nLastStatus == -1)
        return;
    CPoint pointer;
    ::GetCursorPos(&pointer);
    const bool onControl = ::IsChild(m_hWnd, ::WindowFromPoint(pointer));
    ScreenToClient(&pointer);
    // When the pointer passes from one control to the next, the new text may be there before the
    // old control reports the leaving. The tool under the pointer is then the one last shown, and
    // its text stays.
    if (onControl && OnToolHitTest(pointer, nullptr) == last.m_nLastStatus)
        return;
    last.m_nLastStatus = -1;
    SetStatusText(-1);
}

BOOL CControlBar::SetStatusText(int hit) {
    if (const CWnd* owner = GetOwner())
        owner->SendMessage(WM_SETMESSAGESTRING, WPARAM(hit == -1 ? int(AFX_IDS_IDLEMESSAGE) : hit));
    return TRUE;
}

// ---- place and look ---------------------------------------------------------------------------------------

namespace {
// One dark and one light line; the offsets in DrawBorders rely on these two pixels.
constexpr int borderWidth = 2;
}

// Lines separate a fixed bar from its neighbours. A movable bar needs none.
DWORD CControlBar::borders() const { return m_pDockBar ? 0 : m_dwStyle & CBRS_BORDER_ANY; }

// The margins rotate with the bar: the left one of a horizontal bar is the top one of a vertical bar.
void CControlBar::CalcInsideRect(CRect& r, BOOL horizontal) const {
    const DWORD lines = borders();
    r.DeflateRect(lines & CBRS_BORDER_LEFT ? borderWidth : 0, lines & CBRS_BORDER_TOP ? borderWidth : 0,
                  lines & CBRS_BORDER_RIGHT ? borderWidth : 0, lines & CBRS_BORDER_BOTTOM ? borderWidth : 0);
    // Both flags are tested together: a floating bar has no gripper even if its style asks for
    // one.
    const int gripper =
        (m_dwStyle & (CBRS_GRIPPER | CBRS_FLOATING)) == CBRS_GRIPPER ? platform::onThisScreen(7) : 0;
    // With margins of 6 left and right and 1 above and below, a horizontal bar loses 6 at its left
    // and 1 at its top, a vertical one 1 at its left and 6 at its top. The gripper adds to the
    // left or the top.
    if (horizontal)
        r.DeflateRect(m_borders.left + gripper, m_borders.top, m_borders.right, m_borders.bottom);
    else
        r.DeflateRect(m_borders.top, m_borders.left + gripper, m_borders.bottom, m_borders.right);
}

CSize CControlBar::withBorders(CSize inside, bool horizontal) const {
    // Measures the margins on a trial rectangle, so that they are worked out in CalcInsideRect
    // alone. If 996 of the 1000 remain in width, the margins take 4, and 4 is added to
    // `inside.cx`.
    CRect whole(0, 0, 1000, 1000);
    CalcInsideRect(whole, horizontal);
    return {inside.cx + 1000 - whole.Width(), inside.cy + 1000 - whole.Height()};
}

void CControlBar::OnNcCalcSize(BOOL, NCCALCSIZE_PARAMS* sizes) {
    CRect inside(sizes->rgrc[0]);
    CalcInsideRect(inside, isHorizontal());
    // A bar smaller than its margins would get a negative size: 5 wide with 6 off each side gives
    // left 6 and right -1, which becomes 6, an empty area.
    inside.right = std::max(inside.left, inside.right);
    inside.bottom = std::max(inside.top, inside.bottom);
    sizes->rgrc[0] = inside;
}

void CControlBar::OnPaint() {
    CPaintDC context(this);
    DoPaint(&context);
}

void CControlBar::OnNcPaint() {
    CRect whole, inside;
    GetWindowRect(whole);
    GetClientRect(inside);
    ClientToScreen(inside);
    // A window context counts from the window's corner, so both rectangles are moved there;
    // `inside` goes first, while `whole` still holds the screen position. The client area is then
    // cut out to keep the fill off the controls. DrawBorders shrinks `whole`, which puts the
    // gripper inside the lines.
    inside -= whole.TopLeft();
    whole -= whole.TopLeft();
    CWindowDC context(this);
    context.ExcludeClipRect(inside);
    context.FillSolidRect(whole, ::GetSysColor(COLOR_3DFACE));
    DrawBorders(&context, whole);
    DrawGripper(&context, whole);
}

void CControlBar::DrawBorders(CDC* context, CRect& r) {
    const COLORREF dark = ::GetSysColor(COLOR_3DSHADOW), light = ::GetSysColor(COLOR_3DHILIGHT);
    const DWORD lines = borders();
    if (lines & CBRS_BORDER_TOP) {
        context->FillSolidRect(r.left, r.top, r.Width(), 1, dark);
        context->FillSolidRect(r.left, r.top + 1, r.Width(), 1, light);
        r.top += borderWidth;
    }
    if (lines & CBRS_BORDER_BOTTOM) {
        context->FillSolidRect(r.left, r.bottom - 2, r.Width(), 1, dark);
        context->FillSolidRect(r.left, r.bottom - 1, r.Width(), 1, light);
        r.bottom -= borderWidth;
    }
    if (lines & CBRS_BORDER_LEFT) {
        context->FillSolidRect(r.left, r.top, 1, r.Height(), dark);
        context->FillSolidRect(r.left + 1, r.top, 1, r.Height(), light);
        r.left += borderWidth;
    }
    if (lines & CBRS_BORDER_RIGHT) {
        context->FillSolidRect(r.right - 2, r.top, 1, r.Height(), dark);
        context->FillSolidRect(r.right - 1, r.top, 1, r.Height(), light);
        r.right -= borderWidth;
    }
}

void CControlBar::DrawGripper(CDC* context, const CRect& r) {
    if ((m_dwStyle & (CBRS_GRIPPER | CBRS_FLOATING)) != CBRS_GRIPPER)
        return;
    const COLORREF colour = ::GetSysColor(COLOR_3DSHADOW);
    const bool horizontal = isHorizontal();
    const int length = horizontal ? r.Height() : r.Width();
    const int margin = platform::onThisScreen(4), dot = platform::onThisScreen(2), gap = dot;
    // With a margin of 4 and dots and gaps of 2, a length of 20 gets dots at 4, 8 and 12; one at
    // 16 would end at 18, inside the lower margin.
    for (int at = margin; at + dot <= length - margin; at += dot + gap)
        context->FillSolidRect(horizontal ? r.left + dot : r.left + at, horizontal ? r.top + at : r.top + dot,
                               dot, dot, colour);
}

CSize CControlBar::CalcFixedLayout(BOOL stretch, BOOL horizontal) {
    // 32767 means as long as there is room; takeEdge cuts it down. The thickness is 0 until a
    // derived bar gives its own.
    return {stretch && horizontal ? 32767 : 0, stretch && !horizontal ? 32767 : 0};
}

CSize CControlBar::CalcDynamicLayout(int, DWORD mode) {
    return CalcFixedLayout((mode & LM_STRETCH) != 0, (mode & LM_HORZ) != 0);
}

LRESULT CControlBar::OnSizeParent(WPARAM, LPARAM parameter) {
    auto& layout = *reinterpret_cast<AFX_SIZEPARENTPARAMS*>(parameter);
    // A pass that merely measures must not show or hide anything; IsVisible already counts the
    // pending change there.
    if (layout.apply)
        applyDelayed();
    if (!IsVisible() || !(m_dwStyle & CBRS_ALIGN_ANY))
        return 0;
    const bool horizontal = isHorizontal();
    takeEdge(layout, CalcDynamicLayout(-1, LM_STRETCH | (horizontal ? LM_HORZ | LM_HORZDOCK : LM_VERTDOCK)));
    return 0;
}

// Takes the bar's part from the rectangle that is left, and moves there.
void CControlBar::takeEdge(AFX_SIZEPARENTPARAMS& layout, CSize size) {
    // In a rectangle of 400 by 300, a top bar of 32767 by 30 is cut to 400 by 30 and leaves the
    // top at 30 for the next bar; at the bottom it would start at 270. The rectangle shrinks in a
    // measuring pass too, though the window stays. With none of the three flags tested here, the
    // bar goes to the right.
    CRect place(layout.rect);
    size.cx = std::min(size.cx, LONG(place.Width()));
    size.cy = std::min(size.cy, LONG(place.Height()));
    if (m_dwStyle & CBRS_ALIGN_TOP)
        layout.rect.top += size.cy;
    else if (m_dwStyle & CBRS_ALIGN_BOTTOM)
        place.top = layout.rect.bottom -= size.cy;
    else if (m_dwStyle & CBRS_ALIGN_LEFT)
        layout.rect.left += size.cx;
    else
        place.left = layout.rect.right -= size.cx;
    if (layout.apply)
        ::SetWindowPos(m_hWnd, nullptr, place.left, place.top, size.cx, size.cy,
                       SWP_NOACTIVATE | SWP_NOZORDER);
}

// ---- dialog bars ------------------------------------------------------------------------------------------

IMPLEMENT_DYNAMIC(CDialogBar, CControlBar)

namespace {
// 0 tells the dialog that nothing was handled, so its default handling goes on.
INT_PTR noProcedure(HWND, UINT, WPARAM, LPARAM) { return 0; }
} // namespace

BOOL CDialogBar::Create(CWnd* parent, LPCWSTR templateName, UINT style, UINT id) {
    m_dwStyle = style & CBRS_ALL;
    CREATESTRUCT create{};
    create.style = LONG(style | WS_CHILD);
    create.hwndParent = *parent;
    // Here only a refusal counts: the dialog is made from its template, not from `create`.
    if (!PreCreateWindow(create))
        return FALSE;
    const HWND window = bindWindow([&] {
        return ::CreateDialogParamW(AfxFindResourceHandle(templateName, RT_DIALOG), templateName, *parent,
                                    &noProcedure, 0);
    });
    if (!window)
        return FALSE;
    SetDlgCtrlID(int(id));
    CRect place;
    GetWindowRect(place);
    // Must be read before the SetWindowPos below, which sets the size to 0 by 0 because it lacks
    // SWP_NOSIZE. CalcFixedLayout builds on this size.
    m_sizeDefault = place.Size();
    ModifyStyle(0, WS_CLIPSIBLINGS);
    SetWindowPos(nullptr, 0, 0, 0, 0,
                 SWP_NOZORDER | SWP_NOACTIVATE | SWP_SHOWWINDOW); // its place comes later
    return OnInitDialogBar();
}

CSize CDialogBar::CalcFixedLayout(BOOL stretch, BOOL horizontal) {
    CSize size = withBorders(m_sizeDefault, horizontal);
    // Stretching changes the length alone; the thickness stays that of the template plus the
    // margins.
    if (stretch)
        (horizontal ? size.cx : size.cy) = 32767;
    return size;
}

void CDialogBar::OnUpdateCmdUI(CFrameWnd* target, BOOL disableWithoutHandler) {
    UpdateDialogControls(target, disableWithoutHandler);
}
