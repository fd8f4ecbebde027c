/*
 * Gives views their painting, activation, printing and scrolling. Painting and printing both
 * prepare the context in OnPrepareDC, where a scroll view also shifts the origin. A print job runs
 * from OnPreparePrinting and OnBeginPrinting through OnPrepareDC and OnPrint for each page to
 * OnEndPrinting. A scroll view keeps its position in the scroll bars and not in members. Bar
 * messages and the wheel become distances for OnScrollBy, which limits them and moves the
 * contents.
 */
#include "platform/mfc/View.h"

#include "platform/core/Translation.h"
#include "platform/mfc/App.h"
#include "platform/mfc/Controls.h"
#include "platform/mfc/Dialog.h"
#include "platform/mfc/Frame.h"
#include "platform/user/System.h"

IMPLEMENT_DYNAMIC(CView, CWnd)

BEGIN_MESSAGE_MAP(CView, CWnd)
ON_WM_DESTROY()
ON_WM_PAINT()
ON_WM_MOUSEACTIVATE()
ON_MESSAGE(WM_INITIALUPDATE, &CView::OnInitialUpdateMessage)
END_MESSAGE_MAP()

BOOL CView::PreCreateWindow(CREATESTRUCT& create) {
    // A class chosen by a derived view is kept. The default one repaints the whole view when its
    // size changes.
    if (!create.lpszClass)
        create.lpszClass = AfxRegisterWndClass(CS_DBLCLKS | CS_HREDRAW | CS_VREDRAW,
                                               ::LoadCursorW(nullptr, IDC_ARROW), HBRUSH(COLOR_WINDOW + 1));
    // The thin border is exchanged for a sunken edge.
    if (create.style & LONG(WS_BORDER)) {
        create.dwExStyle |= WS_EX_CLIENTEDGE;
        create.style &= ~LONG(WS_BORDER);
    }
    return TRUE;
}

void CView::OnDestroy() {
    CFrameWnd* frame = GetParentFrame();
    // The frame must not keep a pointer to a view whose window is going away.
    if (frame && frame->GetActiveView() == this)
        frame->SetActiveView(nullptr);
    CWnd::OnDestroy();
}

void CView::OnPaint() {
    CPaintDC context(this);
    OnPrepareDC(&context);
    OnDraw(&context);
}

void CView::OnActivateView(BOOL activate, CView*, CView*) {
    if (!activate)
        return;
    // Focus is taken only within the active top-level window, so that activating a view in the
    // background doesn't pull the focus over.
    const CWnd* top = GetTopLevelParent();
    if (top && top->m_hWnd == ::GetActiveWindow())
        SetFocus();
}

int CView::OnMouseActivate(CWnd* desktop, UINT hit, UINT message) {
    const int answer = CWnd::OnMouseActivate(desktop, hit, message);
    CFrameWnd* frame = GetParentFrame();
    if (answer == MA_NOACTIVATE || answer == MA_NOACTIVATEANDEAT || !frame)
        return answer;
    const HWND focus = ::GetFocus();
    // A view that is already active may have lost the focus, for example to a box in a bar. It
    // then only takes the focus back, unless one of its children has it.
    if (frame->GetActiveView() != this)
        frame->SetActiveView(this);
    else if (focus != m_hWnd && !::IsChild(m_hWnd, focus))
        OnActivateView(TRUE, this, this);
    return answer;
}

LRESULT CView::OnInitialUpdateMessage(WPARAM, LPARAM) {
    OnInitialUpdate();
    return 0;
}

// ---- printing ---------------------------------------------------------------------------------------------

// If the number of pages is unknown, one page is printed.
void CView::OnPrepareDC(CDC*, CPrintInfo* info) {
    // There is no info when painting. A derived view that finds its page count as it prints can
    // set the flag itself after this call.
    if (info)
        info->m_bContinuePrinting = info->GetMaxPage() != CPrintInfo::unknownMaxPage || info->m_nCurPage == 1;
}

BOOL CView::DoPreparePrinting(CPrintInfo* info) {
    CPrintDialog& dialog = *info->m_pPD;
    // The range must not be reversed, as OnFilePrint clamps page numbers between these two.
    if (info->GetMaxPage() < info->GetMinPage())
        info->SetMaxPage(info->GetMinPage());
    dialog.m_pd.nFromPage = WORD(info->GetMinPage());
    dialog.m_pd.nToPage = WORD(info->GetMaxPage());
    if (info->m_bDirect || info->m_bPreview) {
        // A context that is already there is used. Otherwise the default printer is looked up, and
        // a context is created if the lookup brought none.
        if (!dialog.m_pd.hDC && !(dialog.GetDefaults() && (dialog.m_pd.hDC || dialog.CreatePrinterDC())))
            return FALSE;
    } else if (dialog.DoModal() != IDOK) {
        return FALSE;
    }
    return dialog.m_pd.hDC != nullptr;
}

bool CView::beginPrinting(CDC& printer, CPrintInfo& info) {
    // On FALSE, OnBeginPrinting hasn't run, so the caller must leave without OnEndPrinting.
    if (!OnPreparePrinting(&info) || !info.m_pPD->m_pd.hDC)
        return false;
    // The context changes its owner: the dialog's handle is cleared so that only the printer
    // object holds it.
    printer.Attach(std::exchange(info.m_pPD->m_pd.hDC, nullptr));
    printer.m_bPrinting = TRUE;
    OnBeginPrinting(&printer, &info);
    return true;
}

void CView::OnFilePrint() {
    const CLifeGuard guard(this);
    CPrintInfo info;
    // Both print commands may end here; the id in the current message tells whether to skip the
    // dialog.
    const MSG* command = GetCurrentMessage();
    info.m_bDirect =
        command && command->message == WM_COMMAND && LOWORD(command->wParam) == ID_FILE_PRINT_DIRECT;
    CDC printer;
    if (!beginPrinting(printer, info))
        return;

    CString title;
    if (const CFrameWnd* frame = GetTopLevelFrame())
        frame->GetWindowText(title);
    DOCINFO document{};
    document.cbSize = sizeof(document);
    document.lpszDocName = title;
    bool failed = printer.StartDoc(&document) <= 0;
    if (!failed) {
        const auto within = [&](UINT page) { return std::clamp(page, info.GetMinPage(), info.GetMaxPage()); };
        const UINT last = within(info.GetToPage());
        // The range may run backwards: from 5 to 3 prints 5, 4, 3, since adding UINT(-1) wraps
        // round to one less. The test at the end of the loop leaves before the step could go past
        // the last page.
        for (UINT page = within(info.GetFromPage()); !failed; page += page < last ? 1 : UINT(-1)) {
            info.m_nCurPage = page;
            OnPrepareDC(&printer, &info);
            // Stopping here, before the page is started, is the normal end of a document, and
            // EndDoc still follows.
            if (!info.m_bContinuePrinting)
                break;
            // Set anew for each page, since OnPrint may change it, for instance to make room for a
            // header.
            info.m_rectDraw = {0, 0, printer.GetDeviceCaps(HORZRES), printer.GetDeviceCaps(VERTRES)};
            failed = printer.StartPage() <= 0;
            if (!failed) {
                OnPrint(&printer, &info);
                // Stopping within OnPrint, by contrast, counts as a failure and aborts the job.
                failed = !info.m_bContinuePrinting || printer.EndPage() <= 0;
            }
            if (page == last)
                break;
        }
        // A started document ends with EndDoc if all went well, and with AbortDoc otherwise, also
        // if EndDoc itself fails.
        failed = failed || printer.EndDoc() <= 0;
        if (failed)
            printer.AbortDoc();
    }
    // Pairs with OnBeginPrinting, so it runs after a failure too.
    OnEndPrinting(&printer, &info);
    if (failed && info.m_bContinuePrinting && m_hWnd) // a view that stops the job has given its own reason
        AfxMessageBox(platform::tr(u"The document could not be printed."), MB_ICONEXCLAMATION);
}

// ---- scrolling --------------------------------------------------------------------------------------------

IMPLEMENT_DYNAMIC(CScrollView, CView)

BEGIN_MESSAGE_MAP(CScrollView, CView)
ON_WM_SIZE()
ON_WM_HSCROLL()
ON_WM_VSCROLL()
ON_WM_MOUSEWHEEL()
END_MESSAGE_MAP()

const SIZE CScrollView::sizeDefault{0, 0};

void CScrollView::SetScrollSizes(int mapMode, SIZE total, const SIZE& page, const SIZE& line) {
    // A size of 0 asks for a default: a total of 2000 gives pages of 200, and these give lines of
    // 20. The pages must therefore be set before the lines.
    const auto orTenth = [](int size, int of) { return size ? size : of / 10; };
    m_nMapMode = mapMode;
    m_totalLog = m_totalDev = total;
    m_pageDev = {orTenth(page.cx, total.cx), orTenth(page.cy, total.cy)};
    m_lineDev = {orTenth(line.cx, m_pageDev.cx), orTenth(line.cy, m_pageDev.cy)};
    if (m_hWnd)
        UpdateBars();
}

void CScrollView::GetDeviceScrollSizes(int& mapMode, SIZE& total, SIZE& page, SIZE& line) const {
    mapMode = m_nMapMode;
    total = m_totalDev;
    page = m_pageDev;
    line = m_lineDev;
}

CPoint CScrollView::GetDeviceScrollPosition() const { return {GetScrollPos(SB_HORZ), GetScrollPos(SB_VERT)}; }

// A bar takes room, which may make the other one necessary.
CScrollView::Room CScrollView::roomWithin(CSize size) const {
    // A bar that is a separate control takes no room from the view, so its thickness counts as 0.
    const bool horizontalOwn = !GetScrollBarCtrl(SB_HORZ), verticalOwn = !GetScrollBarCtrl(SB_VERT);
    const int height = horizontalOwn ? ::GetSystemMetrics(SM_CYHSCROLL) : 0;
    const int width = verticalOwn ? ::GetSystemMetrics(SM_CXVSCROLL) : 0;
    Room room{size, m_totalDev.cx > size.cx, m_totalDev.cy > size.cy};
    if (size.cx <= width || size.cy <= height) // no place for bars
        return {size, false, false};
    if (room.horizontal || room.vertical) {
        // With bars 17 thick, contents of 195 by 250 in 200 by 200 need only the vertical bar at
        // first. It leaves 183 of the width, so the horizontal one is needed too, and the client
        // area becomes 183 by 183.
        room.vertical = m_totalDev.cy > size.cy - (room.horizontal ? height : 0);
        room.horizontal = m_totalDev.cx > size.cx - (room.vertical ? width : 0);
        room.vertical = m_totalDev.cy > size.cy - (room.horizontal ? height : 0);
    }
    room.client.cx -= room.vertical ? width : 0;
    room.client.cy -= room.horizontal ? height : 0;
    return room;
}

void CScrollView::UpdateBars() {
    // Nothing happens either until SetScrollSizes has set a mapping mode.
    if (m_bInsideUpdate || !m_nMapMode) // showing a bar changes the size, and so on
        return;
    m_bInsideUpdate = TRUE;
    CRect client;
    GetClientRect(client);
    // The client area excludes the bars now shown. Their thickness is added back, so that the
    // outcome doesn't depend on them.
    if (GetStyle() & WS_VSCROLL)
        client.right += ::GetSystemMetrics(SM_CXVSCROLL);
    if (GetStyle() & WS_HSCROLL)
        client.bottom += ::GetSystemMetrics(SM_CYHSCROLL);
    const Room room = roomWithin(client.Size());

    const CPoint former = GetDeviceScrollPosition();
    const auto update = [&](int bar, bool needed, int total, int page) {
        SCROLLINFO info{};
        info.fMask = SIF_RANGE | SIF_PAGE | (needed ? 0 : SIF_POS);
        // The range includes its end: a total of 500 with a page of 200 gives a last position of
        // 499 - 199 = 300. A bar that isn't needed gets an empty range and goes back to 0.
        info.nMax = needed ? total - 1 : 0;
        info.nPage = UINT(needed ? page : 1);
        SetScrollInfo(bar, &info);
        EnableScrollBarCtrl(bar, needed);
    };
    update(SB_HORZ, room.horizontal, m_totalDev.cx, room.client.cx);
    update(SB_VERT, room.vertical, m_totalDev.cy, room.client.cy);
    // The contents must follow by the same distance, or they would no longer match the position.
    const CSize by = former - GetDeviceScrollPosition(); // what the smaller range has pushed back
    if (by.cx || by.cy)
        ScrollWindow(by.cx, by.cy);
    m_bInsideUpdate = FALSE;
}

void CScrollView::ScrollToPosition(POINT position) {
    // A limit below 0 would make the bounds of clamp invalid, hence the max.
    ScrollToDevicePosition({std::clamp<LONG>(position.x, 0, std::max(GetScrollLimit(SB_HORZ), 0)),
                            std::clamp<LONG>(position.y, 0, std::max(GetScrollLimit(SB_VERT), 0))});
}

void CScrollView::ScrollToDevicePosition(POINT position) {
    const CPoint former = GetDeviceScrollPosition();
    SetScrollPos(SB_HORZ, position.x);
    SetScrollPos(SB_VERT, position.y);
    // The position is read back, since the bar may have limited it. Going from 0 to 40 gives -40,
    // which moves the contents up.
    const CSize by = former - GetDeviceScrollPosition();
    if (by.cx || by.cy)
        ScrollWindow(by.cx, by.cy);
}

bool CScrollView::usable(int bar) const {
    const CScrollBar* control = GetScrollBarCtrl(bar);
    // A separate control counts while it is enabled, a bar of the window while its style bit is
    // set.
    return control ? control->IsWindowEnabled() != 0
                   : (GetStyle() & (bar == SB_HORZ ? WS_HSCROLL : WS_VSCROLL)) != 0;
}

void CScrollView::CheckScrollBars(BOOL& horizontal, BOOL& vertical) const {
    horizontal = usable(SB_HORZ);
    vertical = usable(SB_VERT);
}

// What is smaller than the client area lies in its middle where that is wanted.
void CScrollView::OnPrepareDC(CDC* context, CPrintInfo* info) {
    context->SetMapMode(MM_TEXT);
    // A printed page isn't shifted by the scroll position.
    if (!context->IsPrinting()) {
        const CPoint position = GetDeviceScrollPosition();
        // At position 40 the origin is -40, so the point 40 of the contents falls on the upper or
        // left edge.
        CPoint origin(-position.x, -position.y);
        if (m_bCenter) {
            CRect client;
            // Contents 200 wide in a client area of 300 start at 50. Each direction is treated on
            // its own.
            GetClientRect(client);
            if (m_totalDev.cx < client.Width())
                origin.x = (client.Width() - m_totalDev.cx) / 2;
            if (m_totalDev.cy < client.Height())
                origin.y = (client.Height() - m_totalDev.cy) / 2;
        }
        context->SetViewportOrg(origin);
    }
    CView::OnPrepareDC(context, info);
}

int CScrollView::moved(int bar, int code, UINT position, int page, int line) {
    // The result may lie outside the range; OnScrollBy limits it.
    const int now = GetScrollPos(bar);
    switch (code) {
    case SB_TOP:
        return 0;
    case SB_BOTTOM:
        return std::max(GetScrollLimit(bar), 0);
    case SB_LINEUP:
        return now - line;
    case SB_LINEDOWN:
        return now + line;
    case SB_PAGEUP:
        return now - page;
    case SB_PAGEDOWN:
        return now + page;
    case SB_THUMBTRACK:
        return int(position);
    // Codes that move nothing end here, including the 0xFF that scrollFrom passes for the other
    // bar.
    default:
        return now;
    }
}

BOOL CScrollView::OnScroll(UINT codes, UINT position, BOOL doScroll) {
    // The low byte holds the code of the horizontal bar and the high byte that of the vertical
    // one.
    const CSize by(
        moved(SB_HORZ, LOBYTE(codes), position, m_pageDev.cx, m_lineDev.cx) - GetScrollPos(SB_HORZ),
        moved(SB_VERT, HIBYTE(codes), position, m_pageDev.cy, m_lineDev.cy) - GetScrollPos(SB_VERT));
    const BOOL changed = OnScrollBy(by, doScroll);
    // Painting the uncovered strip at once lets the picture keep up while the thumb is dragged.
    if (changed && doScroll)
        UpdateWindow();
    return changed;
}

BOOL CScrollView::OnScrollBy(CSize by, BOOL doScroll) {
    const auto target = [&](int bar, int change) {
        const int now = GetScrollPos(bar);
        // Without a usable bar that direction keeps its position.
        return usable(bar) ? std::clamp(now + change, 0, std::max(GetScrollLimit(bar), 0)) : now;
    };
    const CPoint former = GetDeviceScrollPosition();
    const CPoint position(target(SB_HORZ, by.cx), target(SB_VERT, by.cy));
    if (position == former)
        return FALSE;
    // With doScroll off, the call only tells whether there would be a move.
    if (doScroll)
        ScrollToDevicePosition(position);
    return TRUE;
}

void CScrollView::OnSize(UINT type, int width, int height) {
    CView::OnSize(type, width, height);
    // Showing or hiding a bar changes the size and leads back here; m_bInsideUpdate ends that
    // circle.
    UpdateBars();
}

// Messages from other scroll bars are ignored. The message has room for only 16 bits of the position.
void CScrollView::scrollFrom(int bar, UINT code, UINT position, CScrollBar* sender) {
    const CScrollBar* own = GetScrollBarCtrl(bar);
    // For the window's own bar there is neither a sender nor a control, and the two nulls match.
    if ((sender ? sender->m_hWnd : nullptr) != (own ? own->m_hWnd : nullptr))
        return;
    SCROLLINFO info{};
    // Position 70000 arrives as 4464. The full value is taken from the bar only if its low 16 bits
    // agree with the message, so both speak of the same place.
    if (code == SB_THUMBTRACK && GetScrollInfo(bar, &info, SIF_TRACKPOS) &&
        LOWORD(UINT(info.nTrackPos)) == position)
        position = UINT(info.nTrackPos);
    constexpr BYTE none = 0xFF;
    OnScroll(bar == SB_HORZ ? MAKEWORD(code, none) : MAKEWORD(none, code), position);
}
void CScrollView::OnHScroll(UINT code, UINT position, CScrollBar* bar) {
    scrollFrom(SB_HORZ, code, position, bar);
}
void CScrollView::OnVScroll(UINT code, UINT position, CScrollBar* bar) {
    scrollFrom(SB_VERT, code, position, bar);
}

BOOL CScrollView::OnMouseWheel(UINT flags, short delta, CPoint point) {
    if (flags & (MK_SHIFT | MK_CONTROL))
        return CView::OnMouseWheel(flags, delta, point);
    constexpr UINT wholePages = UINT32_MAX;
    // Stays at 3 if the system setting can't be read.
    UINT lines = 3;
    ::SystemParametersInfoW(SPI_GETWHEELSCROLLLINES, 0, &lines, 0);
    const auto distance = [&](int page, int line) {
        // A notch of 120 with 3 lines of 20 gives -60, towards the top. Multiplying before
        // dividing lets smaller turns count: 40 gives -20.
        return -delta * (lines == wholePages ? page : int(lines) * line) / WHEEL_DELTA;
    };
    // The wheel moves the view sideways only if it can't be scrolled vertically.
    const CSize by = usable(SB_VERT) ? CSize(0, distance(m_pageDev.cy, m_lineDev.cy))
                                     : CSize(distance(m_pageDev.cx, m_lineDev.cx), 0);
    if (OnScrollBy(by))
        UpdateWindow();
    return TRUE;
}
