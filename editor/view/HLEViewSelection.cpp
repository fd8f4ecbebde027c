// Setting and moving the selection. It runs from its anchor to its cursor, which is the end that moves.
#include "editor/layout/HLEFormEditor.h"
#include "editor/layout/HLELayoutEditor.h"
#include "editor/view/HLEView.h"
#include "editor/view/HLEZoneManager.h"
#include "editor/view/InsertionBar.h"

// On the faithful page, elements and fields with handles are selected by the overlay editors. Those keep the
// engine's selection in line with theirs: it names one of them, or is text that may lie in one.
HLE_SELECTED CHLEView::GetSelected() const {
    const int nType = m_pSelection->GetType();
    if (nType == LLE_SELECTION_NONE)
        return HLE_SELECTED_NOTHING;
    if (!(nType & (LLE_SELECTION_PICTURE | LLE_SELECTION_FIELD)))
        return HLE_SELECTED_TEXT;
    // The anchor alone decides between fields and elements.
    return m_document.IsFormField(m_pSelection->GetBeginPos(FALSE)) ? HLE_SELECTED_FIELDS
                                                                    : HLE_SELECTED_ELEMENTS;
}

void CHLEView::SelectNothing() {
    // Unlike SetSelection, this sends no notification, and the flag is left FALSE to match.
    m_bSelectionAnnounced = FALSE;
    if (m_pSelection->SetRangeNone())
        ShowSelection(TRUE);
}

void CHLEView::GetSelectionTextRange(int& nBegin, int& nEnd) {
    // Both stay 0 without a selection, and also when Guarded stops the call.
    nBegin = nEnd = 0;
    if (m_pSelection->GetType() == LLE_SELECTION_NONE)
        return;
    Guarded(HLE_PROCESS_NAVIGATION, [&] {
        nBegin = m_pSelection->GetTextPosition(m_pSelection->GetBeginPos(TRUE), TRUE);
        nEnd = m_pSelection->GetTextPosition(m_pSelection->GetEndPos(TRUE), FALSE);
    });
}

BOOL CHLEView::GetSelectionRect(RECT* pRect) {
    return Guarded(HLE_PROCESS_NAVIGATION, [&] {
        const LLEObject last = m_pSelection->GetEndPos(TRUE);
        CRect begin, end;
        if (!m_document.GetObjectRect(m_pSelection->GetBeginPos(TRUE), begin) ||
            !m_document.GetObjectRect(last, end))
            return FALSE;
        const CRect view = GetViewRect();
        // A first line from 100 to 120 and a last one from 140 to 160 don't overlap, so the
        // rectangle takes the width of the view. Within one line it ends at the left edge of the
        // last position's insertion bar.
        const bool bLines = end.top >= begin.bottom; // several, which reach across the view
        *pRect = {bLines ? view.left : begin.left, begin.top,
                  bLines ? view.right : GetInsertionBar(last, end, GetTextDirection()).left, end.bottom};
        return TRUE;
    });
}

BOOL CHLEView::SetSelection(LLEObject begin, LLEObject end, BOOL bScroll,
                            const std::vector<_LS_OBJID>& beside) {
    // KeepInActiveZone gets its object by reference and may move it, so it works on the copies
    // that were passed by value.
    if (!IsPageReady() || !KeepInActiveZone(begin) || !KeepInActiveZone(end))
        return FALSE;
    const BOOL bSet =
        Guarded(HLE_PROCESS_NAVIGATION, [&] { return m_pSelection->SetRange(begin, end, beside); });
    if (bSet) {
        m_nColumn.reset();
        UpdateSelectionContext();
        RedrawInvalidRect(bScroll);
    }
    // The notification goes out even if SetRange has returned FALSE, but not if the page isn't
    // ready or an end can't be kept in the zone.
    m_bSelectionAnnounced = TRUE;
    HLENotify(m_hWnd, HLENotifySelectionChanged);
    return bSet;
}

BOOL CHLEView::SetSelectionByTextPos(int nBegin, int nEnd, BOOL bScroll) {
    // Tested ahead of SetSelection, since both positions are looked up before that call starts.
    return IsPageReady() &&
           SetSelection(m_pSelection->GetLLEObject(nBegin), m_pSelection->GetLLEObject(nEnd), bScroll);
}

// The click has chosen what has handles, which may be a line that lies over the text.
void CHLEView::SelectClicked(const LLEObject& begin, const LLEObject& end, BOOL bScroll) {
    // Set before the selection, so that PutHandlesRight finds no move and leaves the handles as
    // the click has put them.
    m_aroundCaret = m_document.GetNodesAround(begin);
    SetSelection(begin, end, bScroll);
}

// What has handles is the element with the caret, if it was clicked, or what is selected as a whole. This
// holds whatever has changed the selection: a key, a command, a search or a host.
void CHLEView::PutHandlesRight() {
    const auto pLayoutEditor = m_pLayoutEditor;
    const auto pFormEditor = m_pFormEditor;
    std::vector<_LS_OBJID> around;
    if (GetSelected() == HLE_SELECTED_TEXT)
        around = m_document.GetNodesAround(m_pSelection->GetBeginPos(FALSE));
    // The new nodes are stored even without editors, so that the next comparison starts from the
    // right place. A caret that moves within the same elements counts as no move, and one that
    // leaves them all gives an empty list; both leave the handles alone.
    const bool bMoved = std::exchange(m_aroundCaret, around) != around;
    if (!pLayoutEditor || !pFormEditor)
        return;
    if (GetSelected() == HLE_SELECTED_ELEMENTS) {
        pLayoutEditor->SelectElements(m_pSelection->GetElements());
    } else if (bMoved && !around.empty()) {
        pLayoutEditor->KeepSelected(around);
        pFormEditor->KeepSelected(around);
    }
}

// Zone validation hides the other zones: what nobody sees must not be selected, and so not be changed.
BOOL CHLEView::KeepInActiveZone(LLEObject& object) const {
    return !m_pZoneManager || m_pZoneManager->KeepInActiveZone(object);
}

BOOL CHLEView::SelectAll() {
    if (IsZoneValidationMode() && IsPageReady())
        return m_pZoneManager->SelectActiveZone();
    LLEObject first, last;
    return IsPageReady() && m_pMoveTo->FirstObject(first) && m_pMoveTo->LastObject(last) &&
           SetSelection(first, last, FALSE);
}

// ---- moves ----

BOOL CHLEView::IsInCell(const LLEObject& object) const {
    // A copy, because FirstCell moves what it gets; its success alone is the answer.
    LLEObject first = object;
    return m_pMoveTo->FirstCell(first);
}

int CHLEView::GetRememberedColumn(const LLEObject& cursor, int nDirection) {
    // Measured once and kept while the cursor goes up or down: from 400 through a short line that
    // ends at 250, the next long line is entered at 400 again. Vertical text remembers the top in
    // place of the left. Without a rectangle the result is 0.
    if (CRect rect; !m_nColumn && m_document.GetObjectRect(cursor, rect)) {
        const CRect bar = GetInsertionBar(cursor, rect, nDirection);
        m_nColumn =
            nDirection == LLE_DIRECTION_DOWNWARDS || nDirection == LLE_DIRECTION_UPWARDS ? bar.top : bar.left;
    }
    return m_nColumn.value_or(0);
}

// Moves the two ends in place and may leave them half moved when it returns FALSE, so the caller
// must then discard them, as MoveSelection does.
BOOL CHLEView::MoveCursor(int nMove, BOOL bExtend, LLEObject& anchor, LLEObject& cursor) {
    const LLEMoveTo& to = *m_pMoveTo;
    const auto toEndOfParagraph = [&] { return to.LastLine(cursor) && to.LastChar(cursor); };
    const auto position = [&](const LLEObject& object) { return m_pSelection->GetTextPosition(object); };
    // Without a further line an arrow still ends the selection, so that nothing is typed over by mistake.
    const auto toCaret = [&] {
        // Selected cells are turned into a place in the text by way of its number, so that a caret
        // results when MoveSelection sets the anchor to the cursor.
        if (m_pSelection->GetType() & LLE_SELECTION_CELLS)
            cursor = m_pSelection->GetLLEObject(position(cursor));
        return TRUE;
    };
    LLEObject edge = cursor; // of the cursor's row: selected cells grow no further

    switch (nMove) {
    case HLE_MOVE_PREVOBJECT:
        return to.PrevObject(cursor);
    case HLE_MOVE_NEXTOBJECT:
        return to.NextObject(cursor);
    case HLE_MOVE_LINEUP:
        return to.AboveObject(cursor, GetRememberedColumn(cursor, GetTextDirection())) ||
               (bExtend ? to.FirstChar(cursor) : toCaret());
    case HLE_MOVE_LINEDOWN:
        return to.BelowObject(cursor, GetRememberedColumn(cursor, GetTextDirection())) ||
               (bExtend ? toEndOfParagraph() : toCaret());
    case HLE_MOVE_PREVWORD:
        return to.PrevWord(cursor, LLE_WORD_USER) || to.FirstPara(cursor);
    case HLE_MOVE_NEXTWORD:
        return to.NextWord(cursor, LLE_WORD_USER) || toEndOfParagraph();
    case HLE_MOVE_PREVPARA: {
        // In a paragraph that starts at 40, the first move goes from 57 to 40. At 40 the position
        // doesn't change, so PrevPara is tried, and FirstPara if that fails.
        const int nFormer = m_pSelection->GetTextPosition(cursor);
        return (cursor.kind == LLE_OBJECT_LETTER && to.FirstLine(cursor) &&
                m_pSelection->GetTextPosition(cursor) != nFormer) ||
               to.PrevPara(cursor) || to.FirstPara(cursor);
    }
    case HLE_MOVE_NEXTPARA:
        return to.NextPara(cursor) || toEndOfParagraph();
    case HLE_MOVE_PREVSENTENCE:
        return to.PrevSentence(cursor) || to.FirstPara(cursor);
    case HLE_MOVE_NEXTSENTENCE:
        return to.NextSentence(cursor) || toEndOfParagraph();
    case HLE_MOVE_PAGEUP:
    case HLE_MOVE_PAGEDOWN: {
        // Negative for up: in a view 600 high, a cursor centred at 900 aims at 300. If no fitting
        // object lies there the cursor stays, but the view still scrolls.
        const int nDistance = (nMove == HLE_MOVE_PAGEUP ? -1 : 1) * GetViewRect().Height();
        CRect rect;
        m_document.GetObjectRect(cursor, rect);
        const CPoint target(GetRememberedColumn(cursor, LLE_DIRECTION_HORIZONTAL),
                            rect.CenterPoint().y + nDistance);
        LLEObjectList objects = m_document.ObjectFromPoint(target, FALSE);
        if (const LLEObject* pObject = objects.GetPrevObject(LLE_OBJECTS_CARET & ~LLE_OBJECTS_EDGES))
            cursor = *pObject;
        ScrollToPosition(GetScrollPos(SB_HORZ), GetScrollPos(SB_VERT) + nDistance);
        return TRUE;
    }
    case HLE_MOVE_TEXTSTART:
        return to.FirstPara(cursor);
    case HLE_MOVE_TEXTEND:
        return to.LastPara(cursor) && (toEndOfParagraph() || IsZoneValidationMode()); // it may be hidden
    case HLE_MOVE_LINESTART:
        // Puts the earlier end of the cells into cursor, while HLE_MOVE_LINEEND puts the later one
        // there, so each starts from the outermost selected cell on its side.
        if (m_pSelection->GetType() & LLE_SELECTION_CELLS)
            m_pSelection->GetRangeInOrder(cursor, anchor);
        return to.FirstChar(cursor);
    case HLE_MOVE_LINEEND:
        if (m_pSelection->GetType() & LLE_SELECTION_CELLS)
            m_pSelection->GetRangeInOrder(anchor, cursor);
        return to.LastChar(cursor);
    case HLE_MOVE_PREVCELL:
        // edge becomes the first cell of the row. If that is at position 30 and the previous cell
        // at 22, the move has left the row: extending is refused, while a plain move goes there.
        return to.FirstCell(edge) && to.PrevCell(cursor) && !(bExtend && position(cursor) < position(edge));
    case HLE_MOVE_NEXTCELL:
        return to.LastCell(edge) && to.NextCell(cursor) && !(bExtend && position(cursor) > position(edge));
    case HLE_MOVE_FIRSTCELL:
        return to.FirstCell(cursor);
    case HLE_MOVE_LASTCELL:
        return to.LastCell(cursor);
    case HLE_MOVE_TOPMOSTCELL:
        return to.TopmostCell(cursor);
    case HLE_MOVE_LOWESTCELL:
        return to.LowestCell(cursor);
    case HLE_MOVE_WHOLETABLE:
        // Sets both ends itself, which is why MoveSelection doesn't collapse this move onto the
        // cursor.
        anchor = cursor;
        return to.FirstCell(anchor) && to.TopmostCell(anchor) && to.LastCell(cursor) && to.LowestCell(cursor);
    default:
        return FALSE;
    }
}

BOOL CHLEView::MoveSelection(int nMove, BOOL bExtend) {
    if (!IsEditingAllowed())
        return FALSE;
    if (nMove != HLE_MOVE_LINEUP && nMove != HLE_MOVE_LINEDOWN && nMove != HLE_MOVE_PAGEUP &&
        nMove != HLE_MOVE_PAGEDOWN)
        m_nColumn.reset();

    return Guarded(HLE_PROCESS_NAVIGATION, [&] {
        const LLEObject formerAnchor = m_pSelection->GetBeginPos(FALSE),
                        formerCursor = m_pSelection->GetEndPos(FALSE);
        LLEObject anchor = formerAnchor, cursor = formerCursor;
        if (!MoveCursor(nMove, bExtend, anchor, cursor) || !KeepInActiveZone(cursor))
            return FALSE;
        // An extending move without an earlier selection has no anchor, so it starts from the
        // cursor too.
        if (!(bExtend || nMove == HLE_MOVE_WHOLETABLE) || anchor.kind == LLE_OBJECT_NONE)
            anchor = cursor;
        // A move that ends where it began returns FALSE, with no notification and nothing spoken.
        if (anchor == formerAnchor && cursor == formerCursor)
            return FALSE;

        // SetSelection clears the column, so it is kept here and put back after success; otherwise
        // moves up and down would drift to the ends of shorter lines.
        const std::optional<int> nColumn = m_nColumn;
        if (!SetSelection(anchor, cursor, TRUE))
            return FALSE;
        m_nColumn = nColumn;
        SpeakMovement(nMove, cursor, formerCursor, bExtend);
        return TRUE;
    });
}
