// Drawing a new field. A command takes up the tool; the next press in a form uses it, and then the select
// tool is back.
#include "editor/layout/HLEFormEditor.h"
#include "editor/layout/RectangleDrag.h"
#include "editor/view/CommandIds.h"
#include "editor/view/HLEView.h"
#include "frame/text/HLEMeasure.h"

namespace {

using Node = LLEFormNode;

const CPoint NOWHERE(-1, -1);

// Combs and tables are drawn in whole cells of this size, in twips.
CSize GetCellSize(int nKind) {
    return nKind == Node::Comb ? CSize(360, 0) : nKind == Node::Table ? CSize(1440, 360) : CSize();
}

// Cuts the length down to whole cells; a shorter one is one cell.
int CountCells(LONG nStart, LONG& nEnd, int nCell) {
    // With cells of 360, a stretch from 100 to 1000 holds 900 / 360 = 2 cells, and nEnd moves back
    // to 820. A stretch of 200 counts as one cell and keeps its end.
    const int nCount = (nEnd - nStart) / nCell;
    if (nCount > 0)
        nEnd = nStart + nCount * nCell;
    return std::max(nCount, 1);
}

} // namespace

void CHLEFormEditor::FollowInImage(CPoint point) {
    // The call is left out when no position was shown and none is to be shown. What the view
    // returns is handed back to it as the former position next time.
    if (point != NOWHERE || m_ptFollowed != NOWHERE)
        m_ptFollowed = m_pView->FollowPositionInImgView(m_ptFollowed, point);
}

void CHLEFormEditor::CancelTool() {
    // The exchange puts the select tool back first, so a second call ends here. A detached editor
    // gives up the tool without touching the view.
    if (std::exchange(m_nTool, ID_TEC_FORMDRAW_SELECT) == ID_TEC_FORMDRAW_SELECT || m_bDetached)
        return;
    FollowInImage(NOWHERE);
    m_pView->PostMessage(MSG_UPDATECMDUI);
}

void CHLEFormEditor::ShowToolCursor(CPoint point) {
    ShowCursor(IsOnForm(point) ? HLEGlobals().m_hDrawFieldCursor : HLEGlobals().m_hPickNothingCursor);
    FollowInImage(point);
    // Windows sends one WM_MOUSELEAVE per request, so the request is made again each time the
    // cursor is set.
    TRACKMOUSEEVENT leaving{sizeof leaving, TME_LEAVE, m_pView->m_hWnd, 0};
    ::TrackMouseEvent(&leaving);
}

void CHLEFormEditor::OnMouseLeave() { FollowInImage(NOWHERE); }

void CHLEFormEditor::DrawNewField(CPoint point) {
    // The kind is found by its distance from Text, so the drawing commands and the kinds must run
    // in the same order.
    const int nKind = Node::Text + int(m_nTool - ID_TEC_FORMDRAW_TEXT);
    Node* pContainer = FindAncestor(FieldFromPoint(point, m_pTree), {Node::Form, Node::Cell});
    if (!pContainer)
        return CancelTool();
    // A cell takes a new field only while it is empty, and it takes no line, rectangle or table;
    // those go to the form.
    if (pContainer->count > 0 || nKind == Node::Line || nKind == Node::Rectangle || nKind == Node::Table)
        pContainer = FindAncestor(pContainer, {Node::Form});
    // The ID and the limits are copied before the drag, because RefreshFormTree may replace the
    // nodes after it.
    const _LS_OBJID container = pContainer->id;
    const CRect limits = m_pManager->GetOriginalShape(pContainer)->bound;

    CPoint cell(GetCellSize(nKind));
    ScaleTwipsToPixels(&cell, m_pView->m_dpi.cx, m_pView->m_dpi.cy, m_pView->GetZoomFactor(), 1);
    const CRectangleDrag drag{point, GetBounds(pContainer), CSize(cell),
                              [&](CPoint to) { FollowInImage(to); }};
    const std::optional<CRect> rect = drag.Run(*m_pView);
    // This comes before the checks, so that the tool is given up even when the drag yields
    // nothing.
    CancelTool();
    if (!rect || !RefreshFormTree())
        return;

    // DoCommand returns only success or failure, so the new field is recognised as the node whose
    // ID was not there before.
    std::vector<_LS_OBJID> formerIDs;
    for (const Node* pNode : GetDescendants(m_pTree))
        formerIDs.push_back(pNode->id);
    if (const CReplaceErrorHandler silence(m_pView);
        !ShowResult(CreateField(nKind, container, limits, *rect)))
        return;
    for (Node* pNode : GetDescendants(m_pTree))
        if (std::ranges::find(formerIDs, pNode->id) == formerIDs.end())
            return SelectAgain({pNode});
}

BOOL CHLEFormEditor::CreateField(int nKind, _LS_OBJID container, const CRect& limits, CRect rect) {
    const int nCommand = LLENewFieldCommand(nKind);
    const CSize cell = GetCellSize(nKind);
    ScalePixelRectToTwips(rect, m_pView->m_dpi.cx, m_pView->m_dpi.cy, m_pView->GetZoomFactor());
    // The last pixel may reach a little further than the form.
    rect.SetRect(std::max(rect.left, limits.left), std::max(rect.top, limits.top),
                 std::min(rect.right, limits.right), std::min(rect.bottom, limits.bottom));
    // CountCells shortens rect itself. The command sees the new edge through this pointer,
    // although the pointer stands earlier in the argument list.
    RECT* const pRect = &rect;
    switch (nKind) {
    case Node::Line: {
        // A drag 100 wide and 300 high gives an upright line along the left edge; equal sides give
        // a level line along the top.
        const bool bUpright = rect.Width() < rect.Height();
        return m_pView->DoCommand(nCommand, container, rect.left, rect.top, bUpright ? rect.left : rect.right,
                                  bUpright ? rect.bottom : rect.top);
    }
    case Node::FillText:
        return m_pView->DoCommand(nCommand, container, pRect, TRUE); // divided into lines
    case Node::Comb:
        return m_pView->DoCommand(nCommand, container, pRect, CountCells(rect.left, rect.right, cell.cx));
    case Node::Table:
        return m_pView->DoCommand(nCommand, container, pRect, CountCells(rect.top, rect.bottom, cell.cy),
                                  CountCells(rect.left, rect.right, cell.cx));
    default:
        return m_pView->DoCommand(nCommand, container, pRect);
    }
}
