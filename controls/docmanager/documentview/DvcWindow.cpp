// The control's window: its life, where headers and pane lie, and how the headers look.
#include "controls/docmanager/documentview/Dvc.h"

#include "frame/control/Platform.h"
#include "platform/user/System.h"
#include "toolkit/support/NotifyHandler.h"

#include <algorithm>

namespace {

constexpr LogChannel traceChannel = LogChannel::DocumentView;
constexpr int buttonWidth = 20, titleInset = 2; // on a screen of 96 dpi
constexpr int helpTopic = 1300;
constexpr DWORD slideTime = 200;

// An empty title returns before any font is made. Otherwise the stock GUI font is copied, its
// weight is raised for a bold title, and the DC gets its former font and background mode back at
// the end.
void DrawTitle(HDC hdc, CRect rect, const CComBSTR& title, bool bBold) {
    if (title.Length() == 0)
        return;
    LOGFONTW description{};
    GetObjectW(GetStockObject(DEFAULT_GUI_FONT), sizeof description, &description);
    if (bBold)
        description.lfWeight = FW_SEMIBOLD;
    CFont font;
    font.CreateFontIndirect(&description);
    const HGDIOBJ hFormerFont = SelectObject(hdc, font.m_hObject);
    const int nFormerMode = SetBkMode(hdc, TRANSPARENT);
    const int nInset = ground::onThisScreen(titleInset);
    rect.DeflateRect(nInset, nInset);
    // DT_VCENTER works only together with DT_SINGLELINE, and DT_NOPREFIX keeps an ampersand in a
    // title from becoming an underline.
    DrawTextW(hdc, title, -1, &rect, DT_LEFT | DT_VCENTER | DT_SINGLELINE | DT_END_ELLIPSIS | DT_NOPREFIX);
    SetBkMode(hdc, nFormerMode);
    // The font has to leave the DC before its destructor deletes it at the end of the function.
    SelectObject(hdc, hFormerFont);
}

} // namespace

// ---- life -------------------------------------------------------------------------------------------------

LRESULT CDvc::OnCreate(UINT uMsg, WPARAM wParam, LPARAM lParam, BOOL& bHandled) {
    TRACE_MESSAGE(Detail, "Dvc.OnCreate.");
    if (DefWindowProc(uMsg, wParam, lParam) == -1)
        return -1;
    RegisterDragDrop(m_hWnd, this);
    CreateToolTip();
    for (const EntryRef& entry : GetEntries())
        entry->CreateControl(m_hWnd, this, this);
    // This comes last because CalcRects places only those panes that already have a window.
    CalcRects();
    return 0;
}

// The entries stay, and get new thumbnails with the next window.
LRESULT CDvc::OnDestroy(UINT uMsg, WPARAM wParam, LPARAM lParam, BOOL& bHandled) {
    TRACE_MESSAGE(Detail, "Dvc.OnDestroy.");
    ::DestroyWindow(m_wndToolTip.Detach());
    // OLE keeps a reference to the drop target from RegisterDragDrop in OnCreate until this call.
    RevokeDragDrop(m_hWnd);
    for (const EntryRef& entry : GetEntries())
        entry->DestroyControl();
    m_hitHot = m_hitPressed = {};
    bHandled = FALSE;
    return 0;
}

LRESULT CDvc::OnSize(UINT uMsg, WPARAM wParam, LPARAM lParam, BOOL& bHandled) {
    DefWindowProc(uMsg, wParam, lParam);
    CalcRects();
    return 0;
}

LRESULT CDvc::OnSetFocus(UINT uMsg, WPARAM wParam, LPARAM lParam, BOOL& bHandled) {
    const EntryRef shown = GetEntry(m_lShown);
    // Without a pane to take the focus, the message counts as unhandled and gets its default
    // processing.
    bHandled = shown && shown->pHost.m_hWnd;
    if (bHandled)
        shown->pHost.SetFocus();
    return 0;
}

LRESULT CDvc::OnHelp(UINT uMsg, WPARAM wParam, LPARAM lParam, BOOL& bHandled) {
    CNotifyHandler::GetInstance().Notify(NOTIFY_HELP, HELPCODE_THUMBNAILS, m_hWnd, HH_HELP_CONTEXT,
                                         helpTopic);
    return TRUE;
}

// ---- layout -----------------------------------------------------------------------------------------------

// The only document has no header, and its pages are always to be seen.
void CDvc::CalcRects() {
    if (!m_hWnd)
        return;
    CRect client;
    GetClientRect(&client);
    const std::vector<EntryRef> entries = GetEntries();
    const LONG lCount = LONG(entries.size());
    // A height of 0 leaves title and button rectangles empty, so HitTest finds no header and
    // DrawHeader draws none.
    const int nHeader = lCount > 1 ? ground::onThisScreen(m_nHeaderHeight) : 0;
    const int nButton = ground::onThisScreen(buttonWidth);
    // With three documents, a client height of 500 and headers of 24, the pane gets 500 - 72 =
    // 428. It gets 0 once the headers alone fill the window.
    const int nPane = std::max(client.Height() - lCount * nHeader, 0);
    int y = 0;
    // Headers are stacked from the top, and the pane lies directly below the header of its own
    // entry. In the example above with m_lShown = 1, the headers start at 0, 24 and 476, and the
    // pane covers 48 to 476. If m_lShown is -1 and there are several entries, no pane is shown.
    for (LONG i = 0; i < lCount; ++i) {
        DVCENTRY& entry = *entries[size_t(i)];
        const bool bShown = i == m_lShown || lCount == 1;
        const bool bHasButton = !bShown || i == m_lSelected;
        // An entry without a button gets a button rectangle of width 0, and its title takes the
        // full width. The minimum keeps the left edge from going negative in a very narrow window.
        const int nButtonLeft = client.Width() - (bHasButton ? std::min(nButton, client.Width()) : 0);
        entry.rcTitle.SetRect(0, y, nButtonLeft, y + nHeader);
        entry.rcButton.SetRect(nButtonLeft, y, client.right, y + nHeader);
        y += nHeader;
        if (entry.pHost.m_hWnd && bShown)
            entry.pHost.SetWindowPos(nullptr, 0, y, client.right, nPane, SWP_NOZORDER | SWP_SHOWWINDOW);
        else if (entry.pHost.m_hWnd)
            entry.pHost.ShowWindow(SW_HIDE);
        y += bShown ? nPane : 0;
    }
    // Placing and hiding the panes sends messages, so the handle is tested again. Erasing isn't
    // requested, since OnDraw fills the background itself.
    if (m_hWnd)
        Invalidate(FALSE);
}

void CDvc::Activate(LONG lIndex) {
    const EntryRef entry = GetEntry(lIndex);
    if (!entry)
        lIndex = -1;
    if (lIndex == m_lShown)
        return;
    // Only the assignment is made under the lock. The layout and the animation send window
    // messages and run outside it.
    Lock();
    m_lShown = lIndex;
    Unlock();
    // This has to be asked before CalcRects hides the former pane, which may be the one with the
    // focus.
    const bool bHadFocus = ContainsFocus();
    CalcRects();
    if (!entry || !entry->pHost.m_hWnd)
        return;
    // CalcRects has already placed and shown the pane. It is hidden again because AnimateWindow
    // can slide in only a window that isn't visible.
    entry->pHost.ShowWindow(SW_HIDE);
    AnimateWindow(entry->pHost, slideTime, AW_SLIDE | AW_ACTIVATE | AW_VER_POSITIVE);
    if (bHadFocus && entry->pHost.m_hWnd)
        entry->pHost.SetFocus();
}

DVCHITINFO CDvc::HitTest(POINT pt) {
    // The walk ends at the first index without an entry. A point on the pane lies in no header
    // rectangle and gives the default result.
    for (LONG i = 0; const EntryRef entry = GetEntry(i); ++i) {
        if (entry->rcTitle.PtInRect(pt))
            return {i, DVC_IS_SELECT};
        if (entry->rcButton.PtInRect(pt))
            return {i, GetButtonPart(i)};
    }
    return {};
}

CRect CDvc::GetRects(const DVCHITINFO& hit) {
    const EntryRef entry = GetEntry(hit.lIndex);
    if (!entry)
        return {0, 0, 0, 0};
    // Any part other than DVC_IS_SELECT yields the button's rectangle.
    return hit.nPart == DVC_IS_SELECT ? entry->rcTitle : entry->rcButton;
}

void CDvc::InvalidateHeader(LONG lIndex) {
    if (const EntryRef entry = GetEntry(lIndex); entry && m_hWnd) {
        InvalidateRect(&entry->rcTitle, FALSE);
        InvalidateRect(&entry->rcButton, FALSE);
    }
}

// ---- drawing ----------------------------------------------------------------------------------------------

LRESULT CDvc::OnPrintClient(UINT uMsg, WPARAM hdc, LPARAM lParam, BOOL& bHandled) {
    RECT client;
    GetClientRect(&client);
    // WPARAM carries the DC to print into. Wrapping it in a draw info lets printing share OnDraw
    // with normal painting.
    ATL_DRAWINFO di{.cbSize = sizeof di,
                    .dwDrawAspect = DVASPECT_CONTENT,
                    .lindex = -1,
                    .hdcDraw = HDC(hdc),
                    .prcBounds = &client};
    OnDraw(di);
    return 0;
}

HRESULT CDvc::OnDraw(ATL_DRAWINFO& di) {
    // DrawBackground sends notifications to the parent, whose handler might release the control.
    // This reference keeps it alive until drawing is done.
    const CComPtr<IUnknown> hold(GetUnknown());
    const CRect bounds(*di.prcBounds);
    const std::vector<EntryRef> entries = GetEntries();
    if (entries.empty()) {
        DrawBackground(di.hdcDraw, bounds, DVC_IS_PANE, CDIS_DEFAULT);
        return S_OK;
    }
    // Where no thumbnails cover the window, nothing else would erase it.
    FillRect(di.hdcDraw, &bounds, GetSysColorBrush(COLOR_BTNFACE));
    for (const EntryRef& entry : entries)
        if (const LONG lIndex = GetDocIndex(entry->spDocument); lIndex >= 0)
            DrawHeader(di.hdcDraw, bounds, *entry, lIndex);
    return S_OK;
}

void CDvc::DrawHeader(HDC hdc, const CRect& bounds, const DVCENTRY& entry, LONG lIndex) {
    POINT cursor;
    GetCursorPos(&cursor);
    ScreenToClient(&cursor);
    const DVCHITINFO hit = m_hWnd ? HitTest(cursor) : DVCHITINFO();
    const bool bTracking = m_hWnd && GetCapture() == m_hWnd && GetKeyState(VK_LBUTTON) < 0;
    const bool bOnTitle = hit == DVCHITINFO{lIndex, DVC_IS_SELECT},
               bOnButton = hit.lIndex == lIndex && !bOnTitle;
    // A part looks pressed only while the cursor is over the same part on which the press began.
    const bool bPressed = bTracking && hit.lIndex == lIndex && hit == m_hitPressed;
    const bool bSelected = lIndex == m_lSelected;
    // A press goes before flashing, and flashing before the hot look. While the button is held
    // with the mouse captured, nothing is drawn hot.
    const auto stateOf = [&](bool bDown, bool bUnderCursor, UINT nOtherwise) -> UINT {
        if (bDown)
            return CDIS_CHECKED;
        if (entry.bFlash)
            return CDIS_FOCUS;
        return bUnderCursor && !bTracking ? CDIS_HOT : nOtherwise;
    };

    if (!(entry.rcTitle & bounds).IsRectEmpty()) {
        // The title's background also runs beneath the button, so the button has to be drawn
        // afterwards. A press on the title shows both as CDIS_CHECKED, a press on the button only
        // the button.
        DrawBackground(hdc, entry.rcTitle | entry.rcButton, DVC_IS_SELECT,
                       stateOf(bPressed && bOnTitle, bOnTitle, bSelected ? CDIS_SELECTED : CDIS_DEFAULT));
        DrawTitle(hdc, entry.rcTitle, entry.GetTitle(), bSelected);
    }
    if (!(entry.rcButton & bounds).IsRectEmpty())
        DrawBackground(hdc, entry.rcButton, GetButtonPart(lIndex),
                       stateOf(bPressed, bOnButton, CDIS_DEFAULT));
}

void CDvc::DrawBackground(HDC hdc, const CRect& rect, DVCITEMSPEC part, UINT nState) {
    if (const HWND hParent = m_hWnd ? ::GetParent(m_hWnd) : nullptr) {
        NMCUSTOMDRAW draw{.hdr = {m_hWnd, UINT_PTR(GetDlgCtrlID()), NM_CUSTOMDRAW},
                          .dwDrawStage = CDDS_ITEMPREPAINT,
                          .hdc = hdc,
                          .rc = rect,
                          .dwItemSpec = DWORD_PTR(part),
                          .uItemState = nState};
        // The parent may paint the part itself and say so with CDRF_SKIPDEFAULT. With any other
        // answer, or without a parent, the plain fill below is used.
        if (::SendMessageW(hParent, WM_NOTIFY, draw.hdr.idFrom, LPARAM(&draw)) == CDRF_SKIPDEFAULT)
            return;
    }
    FillRect(hdc, &rect, GetSysColorBrush(COLOR_BTNFACE));
}
