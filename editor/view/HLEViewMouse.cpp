// The mouse. A press goes to the first that wants it: the overlay editors, a table's border, a drag of the
// selection, and last the selecting of text.
#include "editor/layout/HLEFormEditor.h"
#include "editor/layout/HLELayoutEditor.h"
#include "editor/view/HLEFrame.h"
#include "editor/view/HLEView.h"
#include "editor/view/rulers/HLERulerLeft.h"
#include "editor/view/rulers/HLERulerTop.h"
#include "frame/control/Platform.h"

namespace {

// What lies under a point, as far as a click cares.
struct Hit {
    // Must stay declared ahead of nTypes: members are initialised in the order of their
    // declaration, and nTypes is computed from this list.
    LLEObjectList objects;
    int nTypes;
    std::optional<LLEObject> object; // that a click selects

    Hit(LLEDocument& document, CPoint ptDoc, BOOL bExact = FALSE, int nKinds = LLE_OBJECTS_CARET)
        : objects(document.ObjectFromPoint(ptDoc, bExact)), nTypes(objects.DetermineTypes()) {
        if (const LLEObject* pObject = objects.GetPrevObject(nKinds))
            object = *pObject;
    }

    bool IsPastLineEnd() const { return nTypes & LLE_OBJECT_PASTLINEEND; }
    // A press with Ctrl selects elements, unless it opens a link or drags selected text to copy it.
    bool TakesCtrl(const LLESelection& selection) const {
        return nTypes & LLE_OBJECT_LINK ||
               (object && object->kind == LLE_OBJECT_LETTER && selection.IsObjectIncluded(*object));
    }
    bool MayScroll() const { return !(nTypes & LLE_OBJECTS_NOSCROLL); }
    // Callers must have tested object first, as it is dereferenced unchecked. Past the end of a
    // line LastChar moves the copy on, so the hit itself stays as it was found.
    LLEObject GetPosition(const LLEMoveTo& moveTo) const {
        LLEObject position = *object;
        if (IsPastLineEnd() && position.kind == LLE_OBJECT_LETTER)
            moveTo.LastChar(position);
        return position;
    }
};

// The range runs from nFirst up to, but not including, nEnd. With 10 and 490, a pointer at 5 gives
// SB_LINEUP, one at 490 gives SB_LINEDOWN, and one at 100 gives 0xFF, which is no scroll code, so
// that direction stays put.
BYTE ScrollCodeTowards(int nAt, int nFirst, int nEnd) {
    constexpr BYTE NO_SCROLL = 0xFF;
    return nAt < nFirst ? SB_LINEUP : nAt >= nEnd ? SB_LINEDOWN : NO_SCROLL;
}

} // namespace

// ---- the left button ----

void CHLEView::OnLButtonDown(UINT nFlags, CPoint point) {
    if (!IsPageReady())
        return CScrollView::OnLButtonDown(nFlags, point);
    TakeFocus();
    FollowStore();
    // Kept in client coordinates for OnLButtonDblClk, which converts it afresh and uses it in
    // place of its own point.
    m_ptLastPress = point;
    CPoint ptDoc = point;
    ClientToDoc(&ptDoc);

    Guarded(HLE_PROCESS_NAVIGATION, [&] {
        // With Ctrl on a link or on selected text, the overlay editors aren't offered the click,
        // though their handles still come first. This Hit answers that question alone; another is
        // taken once the editors have run.
        const bool bForText = nFlags & MK_CONTROL && Hit(m_document, ptDoc).TakesCtrl(*m_pSelection);
        if (OfferDragToOverlays(ptDoc) || (!bForText && OfferClickToOverlays(ptDoc, WM_LBUTTONDOWN)) ||
            !IsPageReady())
            return;
        Hit hit(m_document, ptDoc);
        if (hit.nTypes & LLE_OBJECTS_BORDERS && m_nViewFormat != HLE_VIEW_PLAINTEXT)
            return DragTableBorder(*hit.objects.GetNextObject(LLE_OBJECTS_BORDERS));
        if (!hit.object) {
            if (GetSelected() != HLE_SELECTED_TEXT)
                SelectNothing();
            return;
        }

        // The lines and fields of a form come behind its text: to one of them, a selection would run on to
        // the end.
        const bool bExtend = nFlags & MK_SHIFT && m_pSelection->GetType() != LLE_SELECTION_NONE &&
                             !m_document.IsFormField(m_pSelection->GetBeginPos(FALSE)) &&
                             !m_document.IsFormField(*hit.object);
        // A press into the selection may start a drag of it. If DragSelection returns FALSE, the
        // press goes on as a click that sets the cursor, but the return after SelectClicked then
        // keeps it from being tracked, marked or followed as a link.
        const bool bOffersDrag = IsDragDropEnabled() && !hit.IsPastLineEnd() &&
                                 hit.object->kind & (LLE_OBJECT_LETTER | LLE_OBJECT_PICTURE) &&
                                 m_pSelection->IsObjectIncluded(*hit.object);
        if (bOffersDrag && DragSelection(ptDoc))
            return;
        const bool bWhole = hit.object->kind & (LLE_OBJECT_PICTURE | LLE_OBJECT_FIELD);
        if (bWhole && nFlags & MK_CONTROL && m_pLayoutEditor && m_pLayoutEditor->GetSelectedNodes().empty())
            return SelectNothing(); // the click has taken it out of the selection
        const LLEObject cursor = hit.GetPosition(*m_pMoveTo);
        const LLEObject anchor = bExtend ? m_pSelection->GetBeginPos(FALSE) : cursor;
        SelectClicked(anchor, cursor, hit.MayScroll());
        if (bOffersDrag || !IsPageReady())
            return;

        SpeakLine();
        const LLEObject last = TrackSelection(anchor, cursor, point);
        if (!IsPageReady())
            return;
        // A link is followed after the release, and only if the selection is still a caret: a
        // press that was dragged on across a link has selected text instead.
        if (m_pSelection->GetType() == LLE_SELECTION_CARET && hit.nTypes & LLE_OBJECT_LINK)
            FollowHyperlink();
        else
            MarkAndCollapse(last);
    });
}

// The handles of a selected element lie over all else, also over a form.
BOOL CHLEView::OfferDragToOverlays(CPoint ptDoc) {
    const auto pFormEditor = m_pFormEditor;
    const auto pLayoutEditor = m_pLayoutEditor;
    // The two editors are taken to exist together, so only the form editor is tested. The local
    // copies keep the same pair in use for the whole call, whatever happens to the members
    // meanwhile.
    return pFormEditor && !IsOverlayTracking() &&
           (pFormEditor->OnLButtonDown(ptDoc) || pLayoutEditor->TrackShape(ptDoc));
}

// FALSE when the click is also for the text.
BOOL CHLEView::OfferClickToOverlays(CPoint ptDoc, UINT nMessage) {
    const auto pFormEditor = m_pFormEditor;
    const auto pLayoutEditor = m_pLayoutEditor;
    if (!pFormEditor)
        return FALSE;
    if (!IsLayoutTracking()) {
        LLEFormNode* pField = nullptr;
        // A click that the form editor takes clears the layout editor's selection. The result is
        // still FALSE, so that the text gets the click too, if the field lets presses through and
        // no ordering is going on.
        if (pFormEditor->TrackSelection(ptDoc, nMessage, pField)) {
            pLayoutEditor->ClearSelection();
            return pFormEditor->IsOrdering() || !pFormEditor->LetsPressThrough(pField);
        }
        if (pFormEditor->IsOrdering())
            return TRUE;
    }
    return pLayoutEditor->OnButtonDown(ptDoc, nMessage);
}

// The ruler does the dragging. It shows the table of the selection, so the border is selected meanwhile, out
// of sight.
void CHLEView::DragTableBorder(const LLEObject& border) {
    if (!m_pFrame)
        return;
    // The command update is sent and not posted, so the frame has handled it before the ruler's
    // drag starts. A range that SetRange refuses leaves no selection.
    const auto select = [&](const LLEObject& anchor, const LLEObject& cursor) {
        if (!m_pSelection->SetRange(anchor, cursor))
            m_pSelection->SetRangeNone();
        UpdateSelectionContext();
        m_pFrame->SendMessage(WM_IDLEUPDATECMDUI, TRUE);
    };
    LLEObject anchor, cursor;
    GetSelectionRange(anchor, cursor);
    ShowSelection(FALSE);
    select(border, border);
    if (border.kind == LLE_OBJECT_COLUMNBORDER)
        m_pFrame->GetTopRuler()->TrackColumnBorder(border.side);
    else
        m_pFrame->GetLeftRuler()->TrackRowBorder(border.index);
    // The page or the frame may have gone during the drag; then there is nothing to put the
    // selection back into.
    if (IsPageReady() && m_pFrame) {
        select(anchor, cursor);
        ShowSelection(TRUE);
        RedrawInvalidRect(FALSE);
    }
}

// Extends the selection until the button goes up. Returns the last position under the pointer.
LLEObject CHLEView::TrackSelection(const LLEObject& anchor, LLEObject cursor, CPoint point) {
    constexpr UINT_PTR SCROLL_TIMER = 100;
    constexpr UINT SCROLL_INTERVAL = 10, SCROLL_DELAY = 1000;
    constexpr int SCROLL_INSET = 10;
    // GetKeyState is negative while the key is down, so 0 or more means the button is already up.
    // The loop below ends on WM_LBUTTONUP, and that message would have gone by.
    if (m_document.IsFormField(anchor) ||
        ::GetKeyState(VK_LBUTTON) >= 0) // released while a host or an editor had the press
        return cursor;

    // The point comes in client coordinates and is converted on each call, so a pointer that rests
    // in one place reaches further text once the view has scrolled. While the position stays the
    // same nothing is set, and so nobody is notified.
    const auto extendTo = [&](CPoint ptDoc) {
        ClientToDoc(&ptDoc);
        const Hit hit(m_document, ptDoc);
        if (hit.object && !m_document.IsFormField(*hit.object) && hit.GetPosition(*m_pMoveTo) != cursor) {
            cursor = hit.GetPosition(*m_pMoveTo);
            SetSelection(anchor, cursor, hit.MayScroll());
        }
    };
    CRect inner;
    GetClientRect(inner);
    inner.DeflateRect(SCROLL_INSET, SCROLL_INSET);
    // The difference of two tick counts is unsigned and stays right when the counter wraps:
    // pressed at 0xFFFFFF00 and now at 0x300, it is 0x400, or 1024 ms, which is past the delay.
    const DWORD dwPressed = ::GetTickCount();
    // Dispatched messages may open another page, where the anchor would mean nothing. The
    // identifier lets the loop notice that and end.
    const _LS_OBJID page = GetOpenedPageID();
    // Kept because the window may be destroyed during the loop, and KillTimer must still name the
    // window that had the timer.
    const HWND hWnd = m_hWnd;

    SetTimer(SCROLL_TIMER, SCROLL_INTERVAL);
    ground::track(hWnd, [&](MSG& message) {
        if (message.message == WM_LBUTTONUP)
            return false;
        if (message.message == WM_MOUSEMOVE) {
            point = CPoint(message.lParam);
            extendTo(point);
        } else if (message.message != WM_TIMER || message.hwnd != hWnd || message.wParam != SCROLL_TIMER) {
            ::DispatchMessageW(&message);
        } else if (!inner.PtInRect(point) && ::GetTickCount() - dwPressed > SCROLL_DELAY &&
                   OnScroll(MAKEWORD(ScrollCodeTowards(point.x, inner.left, inner.right),
                                     ScrollCodeTowards(point.y, inner.top, inner.bottom)),
                            0)) {
            extendTo(point);
        }
        return IsPageReady() && GetOpenedPageID() == page;
    });
    ::KillTimer(hWnd, SCROLL_TIMER);
    return cursor;
}

void CHLEView::MarkAndCollapse(const LLEObject& onto) {
    if (m_pSelection->GetType() & LLE_SELECTION_TEXT && MarkText(m_nMarkMode))
        SetSelection(onto, onto, TRUE);
}

void CHLEView::FollowHyperlink() {
    // The context was brought up to date when the click set the selection. The address is copied,
    // since m_context is emptied when a page closes.
    if (m_context.link)
        OpenHyperlink(CString(m_context.link->address));
}

void CHLEView::OnLButtonDblClk(UINT nFlags, CPoint point) {
    if (IsEditingAllowed() && m_bActive)
        Guarded(HLE_PROCESS_NAVIGATION, [&] {
            // The point of the last press counts, not that of this message: if the pointer has
            // shifted in between, the word is still the one that was pressed on.
            CPoint ptDoc = m_ptLastPress;
            ClientToDoc(&ptDoc);
            if (OfferClickToOverlays(ptDoc, WM_LBUTTONDBLCLK))
                return;
            const Hit hit(m_document, ptDoc, TRUE);
            if (!hit.object)
                return;
            if (hit.object->kind == LLE_OBJECT_PICTURE) {
                EditPicture();
                return;
            }
            LLEObject begin = *hit.object, end = *hit.object;
            if (m_pMoveTo->BeginOfWord(begin, LLE_WORD_USER) && m_pMoveTo->EndOfWord(end, LLE_WORD_USER) &&
                SetSelection(begin, end, TRUE) && IsPageReady()) {
                OnWordSelected();
                MarkAndCollapse(end);
            }
        });
    CScrollView::OnLButtonDblClk(nFlags, point);
}

// ---- the right button ----

// The menu that follows is about what was clicked, or about the selection that was clicked into.
void CHLEView::OnRButtonUp(UINT nFlags, CPoint point) {
    FollowStore();
    if (IsEditingAllowed() && m_bActive)
        Guarded(HLE_PROCESS_NAVIGATION, [&] {
            CPoint ptDoc = point;
            ClientToDoc(&ptDoc);
            const BOOL bTaken = OfferClickToOverlays(ptDoc, WM_RBUTTONUP);
            if (const Hit hit(m_document, ptDoc);
                !bTaken && hit.object && !m_pSelection->IsObjectIncluded(*hit.object))
                SelectClicked(hit.GetPosition(*m_pMoveTo), hit.GetPosition(*m_pMoveTo), hit.MayScroll());
            UpdateSelectionContext();
            PostFrameUpdate();
        });
    // Comes last: the default handling of WM_RBUTTONUP sends WM_CONTEXTMENU, and the menu needs
    // the context updated above.
    CScrollView::OnRButtonUp(nFlags, point);
}

// ---- the pointer and its tip ----

HCURSOR CHLEView::GetCursorAt(CPoint ptDoc) {
    // A bit for this method alone, kept in one int with the LLE_OBJECT types, so it must differ
    // from each of theirs.
    constexpr int VERTICAL_TEXT = 0x2000000;
    using Globals = CHLEGlobalData;
    // The order is the precedence, since the first match wins: a column border over a link shows
    // the border's cursor, and a link in vertical text shows the link's.
    static constexpr std::pair<int, HCURSOR Globals::*> CURSORS[] = {
        {LLE_OBJECT_COLUMNBORDER, &Globals::m_hColumnBorderCursor},
        {LLE_OBJECT_ROWBORDER, &Globals::m_hRowBorderCursor},
        {LLE_OBJECT_CELLEDGE, &Globals::m_hSelectCellCursor},
        {LLE_OBJECT_COLUMNEDGE, &Globals::m_hSelectColumnCursor},
        {LLE_OBJECT_ROWEDGE, &Globals::m_hSelectRowCursor},
        {LLE_OBJECT_LINK, &Globals::m_hPickCursor},
        {VERTICAL_TEXT, &Globals::m_hVerticalTextCursor}};
    const Globals& globals = HLEGlobals();

    const Hit hit(m_document, ptDoc, FALSE, LLE_OBJECTS_CURSOR);
    int nTypes = hit.nTypes & ~(m_nViewFormat == HLE_VIEW_PLAINTEXT ? LLE_OBJECTS_BORDERS : 0);
    // Over selected content the arrow stands for the drag that a press may start. Cell edges,
    // borders and the space past a line's end are left out, because a press there starts no such
    // drag.
    if (hit.object && !(nTypes & (LLE_OBJECT_CELLEDGE | LLE_OBJECT_PASTLINEEND | LLE_OBJECTS_BORDERS)) &&
        m_pSelection->IsObjectIncluded(*hit.object))
        return globals.m_hArrowCursor;
    if (const LLETextAttr* pText = hit.object ? m_document.GetTextAttr(*hit.object) : nullptr)
        nTypes |= pText->shown == LLE_DIRECTION_HORIZONTAL ? 0 : VERTICAL_TEXT;
    for (const auto& [nType, pCursor] : CURSORS)
        if (nTypes & nType)
            return globals.*pCursor;
    if (nTypes & LLE_OBJECT_LETTER)
        return m_nMarkMode == LLE_MARK_NONE ? globals.m_hTextCursor : globals.m_hMarkerCursor;
    return globals.m_hArrowCursor;
}

BOOL CHLEView::OnSetCursor(CWnd*, UINT nHitTest, UINT) {
    HCURSOR hCursor = HLEGlobals().m_hArrowCursor;
    if (nHitTest == HTCLIENT && IsPageReady() && m_bActive) {
        CPoint point;
        ::GetCursorPos(&point);
        ScreenToClient(&point);
        ClientToDoc(&point);
        if (m_pFormEditor && ((!IsLayoutTracking() && m_pFormEditor->OnSetCursor(point)) ||
                              m_pLayoutEditor->OnSetCursor(point)))
            return TRUE;
        Guarded(HLE_PROCESS_NAVIGATION, [&] { hCursor = GetCursorAt(point); });
    }
    if (::GetCursor() != hCursor)
        ::SetCursor(hCursor);
    // TRUE in each case keeps Windows from going on to set the cursor of the window class.
    return TRUE;
}

void CHLEView::OnMouseLeave() {
    if (const auto pFormEditor = m_pFormEditor)
        pFormEditor->OnMouseLeave();
    Default();
}

INT_PTR CHLEView::OnToolHitTest(CPoint point, TOOLINFO* pInfo) const {
    CHLEView& view = const_cast<CHLEView&>(*this); // a hit test may have to lay text out
    if (!IsPageReady() || !m_bActive)
        return -1;
    view.ClientToDoc(&point);
    const Hit hit(view.m_document, point, FALSE, LLE_OBJECT_LINK);
    LLECrossRefAttr link;
    if (!hit.object || !m_document.GetCrossRefAttr(*hit.object, link) || link.address.IsEmpty())
        return -1;
    if (pInfo) {
        pInfo->hwnd = m_hWnd;
        pInfo->uId = UINT_PTR(link.identifier);
        GetClientRect(&pInfo->rect);
        // MFC releases this text with free, so it must come from the C heap, where _wcsdup
        // allocates it.
        pInfo->lpszText = _wcsdup(link.address);
    }
    return link.identifier;
}
