/*
 * Lets one tool bar be opened from a button of another. The two are linked both ways: the button's
 * dwData holds the address of the bar it opens, and that bar's m_pHolder points back at the tool
 * bar with the button. A press goes through PressItem to RunPopup, which floats the bar and runs a
 * loop of its own; OnChildNotify stores the chosen command there, and it is sent once the popup
 * has closed. Dragging goes through CTearOffDockContext, which either returns the bar to its
 * button or marks it as torn off. Where a bar lies is read from m_pHolder, m_bTornOff and m_bPopup
 * together, so these must change in step with the docking calls.
 */
#include "toolkit/docking/TearOffToolBar.h"

#include "platform/user/Drawing.h"
#include "platform/user/Queue.h"
#include "platform/user/System.h"
#include "platform/user/Tracking.h"

IMPLEMENT_DYNAMIC(CTearOffToolBar, CSkinnedToolBar)

BEGIN_MESSAGE_MAP(CTearOffToolBar, CSkinnedToolBar)
ON_WM_DESTROY()
ON_WM_LBUTTONDOWN()
ON_WM_LBUTTONDBLCLK()
ON_WM_PAINT()
ON_UPDATE_COMMAND_UI_RANGE(0, 0xFFFF, &CTearOffToolBar::OnUpdateButton)
END_MESSAGE_MAP()

// ---- dragging ---------------------------------------------------------------------------------------------

// Besides the edges of the frame, the tool bar with its button accepts a bar.
class CTearOffDockContext : public CDockContext {
public:
    explicit CTearOffDockContext(CTearOffToolBar* bar) : CDockContext(bar), m_pToolBar(bar) {}

    // ReturnToButton stores the holder's control id as the last dock id. A floating bar that still
    // has this id goes back into its button; any other id is left to the base class, which looks
    // for a dock bar at an edge.
    void ToggleDocking() override {
        CTearOffToolBar* holder = m_pToolBar->m_pHolder;
        if (holder && m_pToolBar->IsFloating() && m_uMRUDockID == UINT(holder->GetDlgCtrlID()))
            holder->DockControlBar(m_pToolBar, m_rectMRUDockPos);
        else
            CDockContext::ToggleDocking();
    }

protected:
    // With Ctrl held down, or while the holder is hidden, `place` stays empty and contains no
    // point, so the button is no target and the base class decides.
    Target follow(CPoint point, CSize hold) override {
        const CTearOffToolBar* holder = m_pToolBar->m_pHolder;
        CRect place;
        if (holder && holder->IsWindowVisible() && ::GetKeyState(VK_CONTROL) >= 0)
            holder->GetWindowRect(place);
        // Kept for drop, which has to act on the same decision as the last outline shown.
        m_overHolder = place.PtInRect(point);
        if (m_overHolder)
            return {holder->ItemOnScreen(holder->ItemOf(m_pToolBar)), true};
        return CDockContext::follow(point, hold);
    }

    void drop(const Target& last) override {
        if (m_overHolder) {
            m_pToolBar->m_pHolder->DockControlBar(m_pToolBar, last.place);
        } else if (m_edge) {
            // Both flags are set before the base class docks the bar, so that IsInButton is
            // already false by then. Clearing m_bPopup also ends the loop in RunPopup, and the
            // closing call after that loop then leaves the bar at its edge.
            m_pToolBar->m_bTornOff = true;
            m_pToolBar->m_bPopup = false;
            CDockContext::drop(last);
        } else {
            m_pToolBar->FloatControlBar(last.place.TopLeft(), m_dwMRUFloatStyle);
        }
    }

private:
    CTearOffToolBar* const m_pToolBar;
    bool m_overHolder = false;
};

void CTearOffToolBar::EnableDocking(DWORD sides) {
    // This has to come before the base call, because MFC's EnableDocking makes a plain
    // CDockContext only for a bar that has none.
    if (!m_pDockContext)
        m_pDockContext = new CTearOffDockContext(this);
    CSkinnedToolBar::EnableDocking(sides);
}

// ---- its button -------------------------------------------------------------------------------------------

void CTearOffToolBar::DockControlBar(CTearOffToolBar* bar, int index) {
    TBBUTTON button{};
    button.iBitmap = -1; // see OnPaint
    button.idCommand = int(bar->GetButtonID());
    button.fsState = TBSTATE_ENABLED | (bar->m_bButtonHidden ? TBSTATE_HIDDEN : 0);
    button.fsStyle = TBSTYLE_BUTTON;
    // BarOf reads this back. It is a bare pointer, so the button must go, through
    // UndockControlBar, before the bar does.
    button.dwData = reinterpret_cast<DWORD_PTR>(bar);
    button.iString = -1;
    SendMessage(TB_INSERTBUTTONW, WPARAM(index), reinterpret_cast<LPARAM>(&button));
    // Has to be set before ReturnToButton, which reads the holder's control id.
    bar->m_pHolder = this;
    if (!bar->m_bTornOff)
        bar->ReturnToButton();
}

void CTearOffToolBar::UndockControlBar() {
    // An open popup is closed while m_pHolder is still set, since ReturnToButton uses it. The
    // inner loop below looks the bar up afresh after each deletion, because the items behind a
    // deleted one move down by one; it ends when ItemOf gives -1.
    ShowPopup(CPoint(), FALSE);
    if (m_pHolder && m_pDockSite)
        for (CControlBar* other : m_pDockSite->controlBars()) // a bar may have several buttons
            if (auto* holder = DYNAMIC_DOWNCAST(CTearOffToolBar, other))
                for (int item; (item = holder->ItemOf(this)) >= 0;)
                    holder->SendMessage(TB_DELETEBUTTON, WPARAM(item));
    m_pHolder = nullptr;
}

void CTearOffToolBar::OnDestroy() {
    // With the flag clear, ShowPopup in UndockControlBar does nothing, so a bar that is being
    // destroyed is not docked back into its button.
    m_bPopup = false; // its frame goes too
    UndockControlBar();
    // Bars that open from here outlive this window, so their way back is cut. It happens before
    // the base call, while the control can still answer BarOf.
    for (int item = GetCount(); item-- > 0;)
        if (CTearOffToolBar* bar = BarOf(item))
            bar->m_pHolder = nullptr;
    CSkinnedToolBar::OnDestroy();
}

void CTearOffToolBar::ReturnToButton() {
    m_bTornOff = m_bPopup = false;
    // Read before the removal, on which the answer depends. The frame is laid out again only for a
    // bar that took up room at an edge; a floating one took none.
    const bool atEdge = m_pDockBar && !IsFloating();
    if (m_pDockBar)
        m_pDockBar->RemoveControlBar(this);
    if (m_pDockContext)
        m_pDockContext->m_uMRUDockID = UINT(m_pHolder->GetDlgCtrlID());
    if (atEdge)
        m_pDockSite->RecalcLayout();
}

void CTearOffToolBar::DockControlBar(CTearOffToolBar* bar, RECT) {
    if (bar->m_pHolder == this)
        bar->ReturnToButton();
}

void CTearOffToolBar::FloatControlBar(CPoint point, DWORD style) {
    // A bar without a holder merely floats: it has no button to be torn from. Clearing m_bPopup
    // ends a running RunPopup without sending the bar back.
    m_bTornOff = m_pHolder != nullptr;
    m_bPopup = false;
    m_pDockSite->FloatControlBar(this, point, style);
}

// ---- showing and hiding -----------------------------------------------------------------------------------

bool CTearOffToolBar::IsButtonShown() const {
    // Needs a holder; IsVisible makes sure of that by asking IsInButton first.
    return !(m_pHolder->GetButtonStyle(m_pHolder->ItemOf(this)) & TBBS_HIDDEN);
}

BOOL CTearOffToolBar::IsVisible() const {
    // This also applies while the bar is open as a popup, since m_bTornOff is false then: the
    // answer is about the button, not the window. RunPopup therefore asks the base class instead.
    return IsInButton() ? IsButtonShown() && m_pHolder->IsVisible() : CSkinnedToolBar::IsVisible();
}

BOOL CTearOffToolBar::CanShowBar() const {
    return GetCount() > 0 && (!IsInButton() || m_pHolder->IsVisible());
}

void CTearOffToolBar::ShowBar(BOOL show) {
    if (!m_pDockSite)
        return;
    if (!IsInButton()) {
        m_pDockSite->ShowControlBar(this, show, FALSE);
        return;
    }
    // Remembered here as well as in the button, so that DockControlBar can give a recreated button
    // the same state.
    m_bButtonHidden = !show;
    const int item = m_pHolder->ItemOf(this);
    const UINT style = m_pHolder->GetButtonStyle(item);
    m_pHolder->SetButtonStyle(item, show ? style & ~TBBS_HIDDEN : style | TBBS_HIDDEN);
    m_pHolder->GetDockingFrame()->RecalcLayout();
}

// ---- the buttons of this bar ------------------------------------------------------------------------------

CTearOffToolBar* CTearOffToolBar::BarOf(int item) const {
    // Zeroed so that an index without an item, such as the negative one ItemAt may return, yields
    // null when TB_GETBUTTON fails.
    TBBUTTON button{};
    SendMessage(TB_GETBUTTON, WPARAM(item), reinterpret_cast<LPARAM>(&button));
    return reinterpret_cast<CTearOffToolBar*>(button.dwData);
}

int CTearOffToolBar::ItemOf(const CTearOffToolBar* bar) const {
    for (int item = 0; item < GetCount(); ++item)
        if (BarOf(item) == bar)
            return item;
    return -1;
}

int CTearOffToolBar::ItemAt(CPoint point) const {
    // Negative for a separator or a point beside the buttons.
    return int(SendMessage(TB_HITTEST, 0, reinterpret_cast<LPARAM>(&point)));
}

CRect CTearOffToolBar::ItemOnScreen(int item) const {
    CRect place;
    GetItemRect(item, place);
    ClientToScreen(place);
    return place;
}

bool CTearOffToolBar::PressItem(CPoint point) {
    const int item = ItemAt(point);
    CTearOffToolBar* bar = item >= 0 ? BarOf(item) : nullptr;
    if (!bar)
        return false;
    // The press counts as handled, so the control never sees a click on a disabled button that
    // opens a bar.
    if (GetButtonStyle(item) & TBBS_DISABLED)
        return true;
    if (bar->m_bTornOff)
        bar->ShowBar(!bar->IsVisible());
    else
        bar->RunPopup(ItemOnScreen(item));
    return true;
}

void CTearOffToolBar::OnLButtonDown(UINT flags, CPoint point) {
    if (!PressItem(point))
        CSkinnedToolBar::OnLButtonDown(flags, point);
}

// The second of two quick clicks arrives as this message instead of a button-down; without it the
// control itself would handle that click.
void CTearOffToolBar::OnLButtonDblClk(UINT flags, CPoint point) {
    if (!PressItem(point))
        CSkinnedToolBar::OnLButtonDblClk(flags, point);
}

// A button that opens a bar is enabled while one of the bar's commands is, and looks like the one that is on.
void CTearOffToolBar::OnUpdateButton(CCmdUI* item) {
    // Buttons that open a bar stop here, so no command handler is sought for them and they aren't
    // disabled for want of one. ShowStateOf sets their state.
    if (!BarOf(int(item->m_nIndex)))
        item->ContinueRouting();
}

void CTearOffToolBar::OnUpdateCmdUI(CFrameWnd* target, BOOL disableWithoutHandler) {
    CSkinnedToolBar::OnUpdateCmdUI(target, disableWithoutHandler);
    // Runs after the base call, which brings the checked styles up to date. If several buttons are
    // checked, the last of them remains the last command.
    for (int item = 0; item < GetCount(); ++item)
        if (GetButtonStyle(item) & TBBS_CHECKED)
            SetLastCommand(GetItemID(item));
    if (m_pHolder)
        m_pHolder->ShowStateOf(this);
}

void CTearOffToolBar::ShowStateOf(const CTearOffToolBar* bar) {
    UINT state = TBBS_DISABLED;
    for (int item = 0; item < bar->GetCount(); ++item) {
        const UINT style = bar->GetButtonStyle(item);
        if (style & TBBS_SEPARATOR)
            continue;
        state |= style & TBBS_CHECKED;
        // The mask is all ones for a disabled item and lacks only the disabled bit for an enabled
        // one, so a single enabled item clears the bit for good. A disabled item followed by an
        // enabled, checked one takes `state` from disabled to disabled to checked. A bar with
        // nothing but separators stays disabled.
        state &= ~TBBS_DISABLED | style;
    }
    const int item = ItemOf(bar);
    // Only these two bits are replaced; others, such as TBBS_HIDDEN, keep their value.
    SetButtonStyle(item, (GetButtonStyle(item) & ~(TBBS_CHECKED | TBBS_DISABLED)) | state);
}

void CTearOffToolBar::SetLastCommand(UINT id) {
    // The holder's button shows this command's picture, so it is repainted, but only on a real
    // change, as this runs at every update of the buttons.
    if (std::exchange(m_nLastCommand, id) != id && m_pHolder)
        m_pHolder->Invalidate(FALSE);
}

CTearOffToolBar::Face CTearOffToolBar::GetFace() const {
    // A command that isn't on the bar gives -1 and so becomes item 0; if that is a separator, item
    // 1 supplies the picture. An item that itself opens a bar passes the question on to that bar.
    int item = std::max(CommandToIndex(m_nLastCommand), 0);
    while (item < GetCount() && (GetButtonStyle(item) & TBBS_SEPARATOR))
        ++item;
    if (const CTearOffToolBar* bar = BarOf(item))
        return bar->GetFace();
    UINT id, style;
    int image;
    GetButtonInfo(item, id, style, image);
    return {GetPictures(), image};
}

// The pictures of other bars' commands come over what the control paints, with a mark in the corner.
void CTearOffToolBar::OnPaint() {
    Invalidate(FALSE); // all of it, for pictures with soft edges must not be painted twice
    // The control does its whole BeginPaint and EndPaint in here, which is why the rest is drawn
    // through a client context.
    Default();
    CClientDC context(this);
    for (int item = 0; item < GetCount(); ++item) {
        const CTearOffToolBar* bar = BarOf(item);
        const UINT style = GetButtonStyle(item);
        if (!bar || (style & TBBS_HIDDEN))
            continue;
        CRect place;
        GetItemRect(item, place);
        const Face face = bar->GetFace();
        const SIZE size = platform::iconSize(face.images);
        IMAGELISTDRAWPARAMS picture{};
        picture.cbSize = sizeof picture;
        picture.himl = face.images;
        picture.i = face.index;
        picture.hdcDst = context;
        // Centred: between 10 and 34, a picture 16 wide starts at (10 + 34 - 16) / 2 = 14, with 4
        // to spare on either side.
        picture.x = (place.left + place.right - size.cx) / 2;
        picture.y = (place.top + place.bottom - size.cy) / 2;
        picture.rgbBk = CLR_NONE;
        picture.fStyle = ILD_TRANSPARENT | ILD_DPISCALE;
        picture.fState = style & TBBS_DISABLED ? ILS_SATURATE : ILS_NORMAL;
        ::ImageList_DrawIndirect(&picture);

        const COLORREF colour = ::GetSysColor(style & TBBS_DISABLED ? COLOR_GRAYTEXT : COLOR_BTNTEXT);
        const int mark = platform::onThisScreen(3);
        // Draws a triangle whose rows share their right end. With a mark of 3 they are 1, 2 and 3
        // pixels wide, the lowest lying 3 above place.bottom.
        for (int line = 0; line < mark; ++line)
            context.FillSolidRect(place.right - 3 - line, place.bottom - 2 - mark + line, line + 1, 1,
                                  colour);
    }
}

// ---- popups -----------------------------------------------------------------------------------------------

void CTearOffToolBar::ShowPopup(CPoint point, BOOL show) {
    // Closing acts only while m_bPopup is set, so it may be asked for repeatedly, and a bar torn
    // off in the meantime isn't pulled back.
    if (show) {
        // Put back after floating, so that the place where the user last left the bar outlasts the
        // popup.
        const CPoint floated = m_pDockContext->m_ptMRUFloatPos;
        DelayShow(TRUE);
        m_pDockSite->FloatControlBar(this, point, CBRS_ALIGN_TOP);
        m_pDockContext->m_ptMRUFloatPos = floated;
        m_bPopup = true;
    } else if (m_bPopup) {
        const CPoint floated = m_pDockContext->m_ptMRUFloatPos;
        ReturnToButton();
        m_pDockContext->m_ptMRUFloatPos = floated; // a popup's position is not remembered
    }
}

// Runs until a command is chosen, the bar is torn off, Escape is pressed, or the user clicks outside.
void CTearOffToolBar::RunPopup(const CRect& button) {
    // Copied because the bar may be destroyed while the loop runs; afterwards only these locals
    // can be used to find that out.
    const HWND window = m_hWnd;
    CTearOffToolBar* const holder = m_pHolder;
    const bool below = holder->m_dwStyle & CBRS_ORIENT_HORZ;
    ShowPopup(below ? CPoint(button.left, button.bottom) : CPoint(button.right, button.top), TRUE);
    if (CFrameWnd* frame = GetParentFrame()) {
        CRect place;
        frame->GetWindowRect(place);
        const int right = ::GetSystemMetrics(SM_CXSCREEN), bottom = ::GetSystemMetrics(SM_CYSCREEN);
        // Shifts the popup onto the screen: 300 wide at 1800 on a screen of 1920, it moves to
        // 1620. The outer max wins for one larger than the screen, which then starts at 0.
        frame->SetWindowPos(nullptr, std::max<LONG>(0, std::min<LONG>(place.left, right - place.Width())),
                            std::max<LONG>(0, std::min<LONG>(place.top, bottom - place.Height())), 0, 0,
                            SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
    }

    platform::ModalLoop loop;
    loop.window = ::GetAncestor(window, GA_ROOT);
    loop.translate = [this](MSG& message) { return FollowPopup(message); };
    // The object is deleted with its window.
    loop.ended = [this, window] {
        // IsWindow has to come first, since the other tests read members.
        return !::IsWindow(window) || !m_bPopup || m_nChosen || !CSkinnedToolBar::IsVisible();
    };
    platform::runLoop(loop);
    if (!::IsWindow(window))
        return;
    // Cleared as it is read, or the next popup would end at once.
    const UINT command = std::exchange(m_nChosen, 0);
    ShowPopup(CPoint(), FALSE);
    // For a popup opened from another popup, the command moves outwards: it ends the holder's
    // loop, which hands it on in turn. The first bar whose holder is no popup sends it to its
    // owner, when the whole chain has closed.
    if (command && holder->m_bPopup)
        holder->m_nChosen = command;
    else if (command)
        GetOwner()->SendMessage(WM_COMMAND, command, reinterpret_cast<LPARAM>(window));
}

bool CTearOffToolBar::FollowPopup(const MSG& message) {
    switch (message.message) {
    case WM_KEYDOWN:
        if (message.wParam != WPARAM(VK_ESCAPE))
            return false;
        ShowPopup(CPoint(), FALSE);
        return true;
    case WM_LBUTTONDOWN:
    case WM_RBUTTONDOWN:
    case WM_MBUTTONDOWN:
    case WM_NCLBUTTONDOWN:
    case WM_NCRBUTTONDOWN:
    case WM_NCMBUTTONDOWN: {
        const CTearOffToolBar* holder = m_pHolder;
        // Let through, this click would reach PressItem and open the popup again.
        const bool again =
            message.hwnd == holder->m_hWnd && holder->BarOf(holder->ItemAt(CPoint(message.lParam))) == this;
        // Goes outwards from the innermost popup and stops at the one whose frame was clicked. If
        // B was opened from A, a click in A closes only B, and a click in the document closes
        // both.
        for (CTearOffToolBar* bar = this; bar && bar->m_bPopup; bar = bar->m_pHolder) {
            if (::GetAncestor(message.hwnd, GA_ROOT) == ::GetAncestor(bar->m_hWnd, GA_ROOT))
                break;
            bar->ShowPopup(CPoint(), FALSE);
        }
        return again; // on the button that opened it: it only closes
    }
    default:
        return false;
    }
}

BOOL CTearOffToolBar::OnChildNotify(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result) {
    // Recorded for a bar in any place, as the button's picture depends on it. In a popup the
    // command goes no further for now; TRUE marks it as handled.
    if (message == WM_COMMAND)
        SetLastCommand(LOWORD(wParam));
    if (message != WM_COMMAND || !m_bPopup)
        return CSkinnedToolBar::OnChildNotify(message, wParam, lParam, result);
    m_nChosen = LOWORD(wParam); // carried out when the popup has gone
    return TRUE;
}
