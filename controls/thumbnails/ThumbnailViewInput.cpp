// Mouse and keyboard: what a press, a release, a drag and a key mean for selection, focus and viewing page.
#include "controls/thumbnails/ThumbnailView.h"

#include "controls/thumbnails/ResourceIds.h"
#include "controls/thumbnails/TileLayoutMan.h"
#include "frame/pages/DocumentPages.h"

#include <algorithm>
#include <cstdlib>

namespace {

// Turns presses, moves and keys into changes of selection, focus and viewing page. A press
// remembers its page and point and either selects at once or postpones that until it is clear
// whether a click or a drag follows. Moving far enough starts the drag, and the release settles a
// postponed selection and may go to the page. m_bLButtonDown marks a press in progress and keeps
// keys and right clicks out meanwhile. Keys first look for a page to move to and otherwise run a
// command.
constexpr LogChannel traceChannel = LogChannel::Thumbnails;

// Moving 4 pixels along both axes is still a click; 5 along either one starts a drag.
constexpr int dragDistance = 5; // in pixels, along either axis
// A drag of this view that is dropped less than this from the press counts as a click after all:
// 19 pixels do, 20 do not.
constexpr int clickDistance = 20;

bool IsDown(int key) { return GetKeyState(key) < 0; }

} // namespace

// ---- mouse ------------------------------------------------------------------------------------------------

int CThumbnailView::HitPage(const CPoint& content) {
    // The page number counts from 1, and 0 stands for no page. A point in a tile but outside its
    // sensitive rectangle gives 0 too.
    const int nPage = GetPageNumberFromPoint(content);
    return nPage > 0 && m_pTLM->GetTileSensitiveRect(content).PtInRect(content) ? nPage : 0;
}

void CThumbnailView::OnLButtonDown(UINT nFlags, CPoint point) {
    TRACE_MESSAGE(Detail, "ThumbnailView.OnLButtonDown.");
    if (!m_pQvIDocument) {
        TRACE_MESSAGE(Error, "ThumbnailView.OnLButtonDown: HM::IDocument object is empty!");
        return;
    }
    if (IsInputBlocked()) {
        TRACE_MESSAGE(Info, "ThumbnailView.OnLButtonDown: WFAct is Busy!");
        return;
    }
    const bool bCtrl = nFlags & MK_CONTROL, bShift = nFlags & MK_SHIFT;
    if ((bCtrl && bShift) || m_bLButtonDown)
        return;
    // While a workflow runs, a plain press still goes to a page, but the selection must not
    // change.
    const bool bOnlyGoto = IsWFRunning();
    if (bOnlyGoto && (bCtrl || bShift))
        return;

    m_bDelayedSelChange = m_bDragStarted = FALSE;
    // Kept in content coordinates, so scrolling during the press counts as movement.
    m_ptOnLBDown = ToContent(point);
    const int nPage = HitPage(m_ptOnLBDown);
    m_pPageOnLBDown = CSmrtPage(m_pQvIDocument, nPage - 1).GetPage();
    // A press beside the pages ends here as well, because nPage is 0 then and the index -1 names
    // no page.
    if (!m_pPageOnLBDown)
        return;
    if (bOnlyGoto) {
        GotoPage(nPage, false);
        return;
    }

    const CDWordArray selection = GetSelection();
    // The search relies on the selection being in ascending order. It holds indexes from 0, hence
    // nPage - 1.
    const bool bOnSelected = std::binary_search(selection.begin(), selection.end(), DWORD(nPage - 1));
    // Shift selects from the focused page to the pressed one, which may lie on either side of it.
    if (bShift)
        ChangeSelection(PageRange(nPage, m_nFocusedPageNumber));
    else if (bCtrl || (bOnSelected && selection.GetSize() > 1))
        m_bDelayedSelChange = TRUE; // the press may begin a drag of all selected pages
    else
        ChangeSelection(PageRange(nPage, nPage));
    // Set only for a press that can become a click or a drag; the capture brings its release here
    // even from outside the window.
    m_bLButtonDown = TRUE;
    SetCapture();
}

// The press was a click after all, not the start of a drag.
void CThumbnailView::DecideDelayedSelChange(bool bCtrl) {
    m_bDelayedSelChange = FALSE;
    // The number is looked up anew, since pages may have moved since the press.
    const int nPage = GetPageNumber_imp(m_pPageOnLBDown);
    const CDWordArray page = PageRange(nPage, nPage);
    // A plain click reduces the selection to this page. With Ctrl the click toggles the page,
    // except that the last selected page stays selected.
    if (!bCtrl)
        ChangeSelection(page);
    else if (!CSmrtPage(m_pPageOnLBDown).IsSelected())
        SetPageSelectionStatus(page, TRUE);
    else if (GetSelection().GetSize() > 1)
        SetPageSelectionStatus(page, FALSE);
}

void CThumbnailView::OnLButtonUp(UINT nFlags, CPoint) {
    TRACE_MESSAGE(Detail, "ThumbnailView.OnLButtonUp.");
    // The flag has to be read before the capture is released, because ReleaseCapture leads to
    // OnCaptureChanged, which clears it.
    const BOOL bWasDown = std::exchange(m_bLButtonDown, FALSE);
    if (GetCapture() == this) // even if the document has gone since the press
        ReleaseCapture();
    if (!m_pQvIDocument) {
        TRACE_MESSAGE(Error, "ThumbnailView.OnLButtonUp: HM::IDocument object is empty!");
        return;
    }
    if (!bWasDown)
        return;
    SetCursor(LoadCursorW(nullptr, IDC_ARROW));
    // Gives 0 if the pressed page has left the document since.
    const int nPage = GetPageNumber_imp(m_pPageOnLBDown);
    if (nPage == 0) {
        TRACE_MESSAGE(Error, "ThumbnailView.OnLButtonUp: HM::IPage object is empty!");
        return;
    }
    if (m_bDelayedSelChange)
        DecideDelayedSelChange(nFlags & MK_CONTROL);
    TRACE_CHECK((m_bDragStarted == FALSE) && (m_bDelayedSelChange == FALSE));
    // Only a click that leaves this page as the sole selected one goes to it; extending a
    // selection does not change the viewing page.
    const CDWordArray selection = GetSelection();
    if (selection.GetSize() == 1 && int(selection[0]) == nPage - 1)
        GotoPage(nPage, false);
}

// Dialogs and drags take the capture away; the button's release then goes elsewhere.
void CThumbnailView::OnCaptureChanged(CWnd* pWnd) {
    if (pWnd != this)
        m_bLButtonDown = FALSE;
    CTVScrlWnd::OnCaptureChanged(pWnd);
}

void CThumbnailView::OnMouseMove(UINT, CPoint point) {
    const CPoint pt = ToContent(point);
    if (!m_bLButtonDown) {
        if (!GetPageFromPoint(pt)) {
            m_pTooltipPage.Release();
            KillTooltipTimer();
        } else if (!IsProofing()) {
            StartTooltipTimer(pt);
        }
        return;
    }
    const CSize distance = pt - m_ptOnLBDown;
    if (m_bDragStarted || !m_pPageOnLBDown || !m_pQvIDocument ||
        (std::abs(distance.cx) < dragDistance && std::abs(distance.cy) < dragDistance))
        return;
    // The pressed page is always part of the drag.
    const BOOL bWasDelayed = std::exchange(m_bDelayedSelChange, FALSE);
    const BOOL bWasSelected = CSmrtPage(m_pPageOnLBDown).IsSelected();
    // Ctrl on an unselected page postponed its selection; it is made up for now, or the drag would
    // leave out the page under the pointer.
    if (bWasDelayed && !bWasSelected)
        m_pPageOnLBDown->Select();
    const int nSelectedPageCount = int(GetSelection().GetSize()), nPageCount = CountPages(m_pQvIDocument);
    TRACE_CHECK(nSelectedPageCount > 0);
    TRACE_CHECK(nSelectedPageCount <= nPageCount);
    // With 3 of 8 pages selected this is RUN_SELECTED, with all 8 it is RUN_ALL, by which the drop
    // recognises a whole document moved onto itself.
    DoPagesDragDrop(nSelectedPageCount < nPageCount ? RUN_SELECTED : RUN_ALL);
    // DoPagesDragDrop clears the flag after a real drag. It is still set if the drag was refused
    // early or ended as a click.
    if (!m_bLButtonDown)
        return;
    // A page selected just above is not postponed again, or the release with Ctrl would deselect
    // it at once.
    m_bDelayedSelChange = bWasDelayed && bWasSelected; // the drag was refused, and the press is still a click
    // The drag has swallowed the button's release, so it is made up for here.
    if (!IsDown(VK_LBUTTON))                           // or it was one that ended after a few pixels
        OnLButtonUp(IsDown(VK_CONTROL) ? MK_CONTROL : 0, point);
}

// Hands move a little while they click. Nobody drags pages to where they are.
bool CThumbnailView::IsUnsteadyClick(const CPoint& client) {
    const CSize distance = ToContent(client) - m_ptOnLBDown;
    // The larger of the two distances counts. Drags from elsewhere have no press in this view and
    // are not clicks.
    return m_bDragStarted && std::max(std::abs(distance.cx), std::abs(distance.cy)) < clickDistance;
}

// A right click selects what the menu that follows will act on.
void CThumbnailView::OnRButtonDown(UINT nFlags, CPoint point) {
    TRACE_MESSAGE(Detail, "ThumbnailView.OnRButtonDown.");
    if (GetViewingPageNum_imp() <= 0 || m_bLButtonDown)
        return;
    if (IsProofing()) {
        TRACE_MESSAGE(Info, "ThumbnailView.OnRButtonDown: WFAct is Busy!");
        return;
    }
    if (IsWFRunning()) {
        TRACE_MESSAGE(Info, "ThumbnailView.OnRButtonDown: WF is not active!");
        return;
    }
    // With Shift, the right click leaves the selection as it is.
    const int nPage = nFlags & MK_SHIFT ? 0 : HitPage(ToContent(point));
    // A page that is selected already keeps the others selected with it, so the menu acts on all
    // of them.
    if (nPage > 0 && !CSmrtPage(m_pQvIDocument, nPage - 1).IsSelected())
        ChangeSelection(PageRange(nPage, nPage));
}

BOOL CThumbnailView::OnMouseWheel(UINT, short zDelta, CPoint) {
    if (!m_bSupportIntellimouse)
        return FALSE;
    TRACE_MESSAGE(Detail, "ThumbnailView.OnMouseWheel.");
    // One line for each message, whatever the size of zDelta; only its sign matters.
    SendMessage(WM_VSCROLL, zDelta < 0 ? SB_LINEDOWN : SB_LINEUP);
    // The pointer is above another page now.
    CPoint pointer;
    GetCursorPos(&pointer);
    ScreenToClient(&pointer);
    // Posted rather than sent, so it is handled after this method has hidden the tooltip of the
    // former page.
    PostMessage(WM_MOUSEMOVE, 0, MAKELPARAM(pointer.x, pointer.y));
    KillTooltipTimer();
    HideTooltip();
    return TRUE;
}

// ---- keyboard ---------------------------------------------------------------------------------------------

void CThumbnailView::OnKeyDown(UINT nChar, UINT nRepCnt, UINT nFlags) {
    TRACE_SCOPE("ThumbnailView.OnKeyDown", "nChar = %i, nRepCnt = %i, nFlags = %i", nChar, nRepCnt, nFlags);
    if (m_bLButtonDown)
        return;
    if (!m_pQvIDocument) {
        TRACE_MESSAGE(Error, "ThumbnailView.OnKeyDown: HM::IDocument object is empty!");
        return;
    }
    if (IsInputBlocked()) {
        TRACE_MESSAGE(Info, "ThumbnailView.OnKeyDown: WFAct is Busy!");
        return;
    }
    const bool bCtrl = IsDown(VK_CONTROL), bShift = IsDown(VK_SHIFT);
    // The target is an index from 0, and -1 sends the key on to DoKey.
    if (const int nTarget = GetKeyTarget(nChar); nTarget >= 0)
        HandleKeyboardSelChange(nTarget, bCtrl, bShift);
    else
        DoKey(nChar, bCtrl, bShift, IsDown(VK_MENU));
    // Without Ctrl and Shift the anchor follows the focus; with them it stays, so that a range can
    // grow from it. A command may have ended the window.
    if (m_hWnd && !bCtrl && !bShift)
        m_nAnchorPageNumber = m_nFocusedPageNumber;
}

// Returns the index of the page a navigation key leads to, or -1 if there is none or it is another
// key. As the focus counts from 1, its own index is nFocused - 1, the page before it nFocused - 2
// and the one behind it nFocused.
int CThumbnailView::GetKeyTarget(UINT nChar) {
    const int nFocused = m_nFocusedPageNumber, nPageCount = CountPages(m_pQvIDocument);
    // A page step is the distance between the first and last visible tile, at least 1. With tiles
    // 4 to 9 visible it is 5, so Page Up from page 11 gives index 10 - 5 = 5.
    const auto pageStep = [&] {
        const CRect visible = GetViewRect();
        return std::max(m_pTLM->FindTileIntersectingRect(visible, false) -
                            m_pTLM->FindTileIntersectingRect(visible, true),
                        1);
    };
    // Where no tile lies directly above or below, the key goes to the previous or next page
    // instead.
    const auto neighbour = [](int nTile, int nOtherwise) { return nTile >= 0 ? nTile : nOtherwise; };
    if (nFocused > 1) // there are pages before it
        switch (nChar) {
        case VK_HOME:
            return 0;
        case VK_LEFT:
            return nFocused - 2;
        case VK_UP:
            return neighbour(m_pTLM->GetUpperTile(nFocused - 1), nFocused - 2);
        case VK_PRIOR:
            return std::max(nFocused - 1 - pageStep(), 0);
        }
    // With the focus at 0, Right, Down and Home lead to the first page. Page Down stops at the
    // end: from page 8 of 10 with a step of 5, 7 + 5 is cut to 9.
    if (nFocused < nPageCount) // there are pages behind it
        switch (nChar) {
        case VK_END:
            return nPageCount - 1;
        case VK_RIGHT:
            return nFocused;
        case VK_DOWN:
            return nFocused ? neighbour(m_pTLM->GetLowerTile(nFocused - 1), nFocused) : 0;
        case VK_NEXT:
            return std::min(std::max(nFocused - 1, 0) + pageStep(), nPageCount - 1);
        case VK_HOME:
            return nFocused ? -1 : 0;
        }
    return -1;
}

// Each command checks for itself whether it is possible now.
void CThumbnailView::DoKey(UINT nChar, bool bCtrl, bool bShift, bool bAlt) {
    const int nFocused = m_nFocusedPageNumber;
    const auto run = [this](UINT nCommand) { SendMessage(WM_COMMAND, nCommand); };
    switch (nChar) {
    case VK_RETURN:
        if (nFocused > 0 && nFocused != GetViewingPageNum_imp())
            GotoPage(nFocused, false);
        break;
    case VK_SPACE:
        // Shift selects from the anchor to the focus, while Ctrl toggles the focused page alone.
        if (bShift && nFocused > 0)
            ChangeSelection(PageRange(nFocused, m_nAnchorPageNumber));
        else if (bCtrl && nFocused > 0)
            SetPageSelectionStatus(PageRange(nFocused, nFocused),
                                   !CSmrtPage(m_pQvIDocument, nFocused - 1).IsSelected());
        break;
    case VK_DELETE:
        if (!bCtrl && !bShift && !bAlt)
            ClearByKey(ID_TVC_CLEAR);
        break;
    case 'C':
        if (bCtrl)
            run(ID_TVC_COPY);
        break;
    case 'X':
        // Cut calls its method directly instead of sending a command, so it has to test here
        // whether copying is enabled.
        if (bCtrl && IsEnableMenuItem(PageCommand::Copy))
            DoCopyOrCut(RUN_SELECTED, FALSE);
        break;
    case 'V':
        if (bCtrl)
            run(ID_TVC_PASTE);
        break;
    // Navigation keys without a target are swallowed here and do not reach the default handling.
    case VK_HOME:
    case VK_END:
    case VK_LEFT:
    case VK_RIGHT:
    case VK_UP:
    case VK_DOWN:
    case VK_PRIOR:
    case VK_NEXT: // at the end already
    case VK_TAB:
        break;
    default:
        Default();
    }
}
