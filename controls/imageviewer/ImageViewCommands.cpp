// Commands on the page as a whole: going to another one, zoom, rotation, overview, all zones, undo, printing.
#include "controls/imageviewer/ImageView.h"

#include "controls/imageviewer/MiniImageFrame.h"
#include "frame/control/TraceScope.h"
#include "frame/pages/DocumentPages.h"
#include "frame/pages/SmrtPage.h"
#include "platform/mfc/App.h"

namespace {
constexpr LogChannel traceChannel = LogChannel::ImageViewer;
} // namespace

// ---- pages ------------------------------------------------------------------------------------------------

// The view follows the document, which reports its new active page.
void CImageView::OnGoto(UINT iCmd) {
    TRACE_MESSAGE(Detail, "ImageView.OnGoto: <iCmd = ", iCmd, ">");
    const int count = CountPages(m_pQvIDocument);
    // Without a page the index is -1, so the test below leaves before the document is asked for
    // anything; a document without pages ends there too.
    const LONG index = m_pPage ? CSmrtPage(m_pPage).GetIndex() : -1;
    if (index < 0 || count == 0)
        return;
    // Ids other than the first three fall through to index + 1. With 5 pages and index 2 the
    // commands ask for 0, 4, 1 and 3. The ends are kept by OnUpdateGoto, which disables going back
    // on the first page and going on from the last. Nothing is shown here: that happens in
    // OnActPChanged, when the document reports the change.
    m_pQvIDocument->SetActivePageNum(iCmd == ID_IVC_GOTO_FIRST_PAGE  ? 0
                                     : iCmd == ID_IVC_GOTO_LAST_PAGE ? count - 1
                                     : iCmd == ID_IVC_GOTO_PREV_PAGE ? index - 1
                                                                     : index + 1,
                                     1);
}

// Going back needs a page before the shown one, going on needs one behind it. Of 3 pages, index 0
// enables next and last, index 2 enables first and previous, and index 1 enables both directions.
// Without a page the index of -1 disables the command whatever its direction.
void CImageView::OnUpdateGoto(CCmdUI* pCmdUI) {
    TRACE_MESSAGE(Detail, "ImageView.OnUpdateGoto.");
    const int count = CountPages(m_pQvIDocument);
    const LONG index = m_pPage ? CSmrtPage(m_pPage).GetIndex() : -1;
    const bool back = pCmdUI->m_nID == ID_IVC_GOTO_FIRST_PAGE || pCmdUI->m_nID == ID_IVC_GOTO_PREV_PAGE;
    pCmdUI->Enable(GetSecurityLevel(WORKFLOWLEVEL) && index >= 0 && (back ? index > 0 : index < count - 1));
}

// ---- zoom -------------------------------------------------------------------------------------------------

void CImageView::OnZoom(UINT iCmd) {
    TRACE_MESSAGE(Detail, "ImageView.OnZoom: <iCmd = ", iCmd, ">");
    // ZOOM_COMMANDS pairs command ids with scale factors and is searched from either side: by id
    // here, by factor in OnZoomInOut. An id that isn't in the table changes nothing.
    const auto* command = std::ranges::find(ZOOM_COMMANDS, iCmd, &CZoomCommand::nID);
    if (command == std::end(ZOOM_COMMANDS))
        return;
    // The new factor has to be in m_render before UpdateScaling, and the repaint comes last so
    // that it shows the result of both.
    m_render.SetScaleFactor(command->nScaleFactor);
    UpdateScaling();
    InvalidateView();
}

void CImageView::OnUpdateZoom(CCmdUI* pCmdUI) {
    TRACE_MESSAGE(Detail, "ImageView.OnUpdateZoom.");
    const BOOL possible = GetSecurityLevel(ZONELEVEL);
    // Without the security level the item is merely disabled and its check mark is left alone.
    if (possible) {
        const auto* command = std::ranges::find(ZOOM_COMMANDS, pCmdUI->m_nID, &CZoomCommand::nID);
        pCmdUI->SetCheck(command->nScaleFactor == m_render.GetScaleFactor());
    }
    pCmdUI->Enable(possible);
}

// The steps are the heights that the page has with all factors.
int CImageView::GetScale(BOOL bUp) {
    TRACE_MESSAGE(Detail, "ImageView.GetScale: <bUp = ", bUp, ">");
    std::map<int, int> steps; // of two factors with the same height the smaller one
    // The loop counts through the factors, so the constants from IVC_FIT_HORZ to IVC_FIT_25 must
    // stay consecutive. emplace leaves an entry that is already there, which is why the order of
    // the loop decides between factors of equal height.
    for (int factor = IVC_FIT_HORZ; factor <= IVC_FIT_25; ++factor)
        steps.emplace(GetHeightWith(factor), factor);
    const int height = m_render.GetScaledImageSize().cy;
    // Take the heights 300, 600 and 1200. At 600, larger stands on 1200 and notSmaller on 600, so
    // zooming in gives the factor of 1200 and zooming out, one step before notSmaller, that of
    // 300. At 700, a height between the steps, both stand on 1200, and zooming out gives the
    // factor of 600.
    const auto larger = steps.upper_bound(height), notSmaller = steps.lower_bound(height);
    if (bUp)
        return larger == steps.end() ? 0 : larger->second;
    // 0 means that there is no further step in this direction, so no real factor may have that
    // value. OnUpdateZoomInOut disables the command on it.
    return notSmaller == steps.begin() ? 0 : std::prev(notSmaller)->second;
}

// Translates the next step into the command that has its factor and runs OnZoom with it, so that
// stepping and choosing a zoom change the same state and OnUpdateZoom shows the right check mark.
// If no command has the factor, the zoom stays.
void CImageView::OnZoomInOut(UINT iCmd) {
    TRACE_MESSAGE(Detail, "ImageView.OnZoomInOut: <iCmd = ", iCmd, ">");
    const auto* command =
        std::ranges::find(ZOOM_COMMANDS, GetScale(iCmd == ID_IVC_ZOOMIN), &CZoomCommand::nScaleFactor);
    if (command != std::end(ZOOM_COMMANDS))
        OnZoom(command->nID);
}

void CImageView::OnUpdateZoomInOut(CCmdUI* pCmdUI) {
    TRACE_MESSAGE(Detail, "ImageView.OnUpdateZoomInOut.");
    // The same search as in OnZoomInOut decides, so the command is grey exactly when GetScale
    // finds no larger or no smaller height.
    pCmdUI->Enable(GetSecurityLevel(DOCLEVEL) && GetScale(pCmdUI->m_nID == ID_IVC_ZOOMIN));
}

// ---- rotation ---------------------------------------------------------------------------------------------

void CImageView::OnRotate(UINT iCmd) {
    // MFC looks for resources in the current module state. This switches to the state of this
    // module until the function returns.
    AFX_MANAGE_STATE(AfxGetStaticModuleState());
    TRACE_MESSAGE(Detail, "ImageView.OnRotate: <iCmd = ", iCmd, ">");
    // In the order of the commands.
    constexpr LONG codes[] = {HM::ROTATE_RIGHT,    HM::ROTATE_DOWN,       HM::ROTATE_LEFT,
                              HM::ROTATE_FLIP,     HM::ROTATE_RIGHT_FLIP, HM::ROTATE_DOWN_FLIP,
                              HM::ROTATE_LEFT_FLIP};
    if (!m_pPage)
        return;
    // Starts at 0, so that a state that can't be read counts as a page without text and is rotated
    // without a question.
    LONG state = 0;
    m_pPage->GetState(&state);
    if ((state & HM::PS_TEXT) && AskUser(IDS_IVC_ROTATE_WITH_TEXT, MB_OKCANCEL | MB_ICONQUESTION) != IDOK)
        return;
    const CWaitCursor wait;
    // The member is read again because the page may have been closed or changed while the question
    // was open. The command ids must be consecutive from ID_IVC_ROTATE_RIGHT: that id gives index
    // 0 and ROTATE_RIGHT, the id two above it gives index 2 and ROTATE_LEFT. The view is repainted
    // only if Rotate reports success.
    if (const auto page = m_pPage; page && page->Rotate(codes[iCmd - ID_IVC_ROTATE_RIGHT]))
        InvalidateView();
}

void CImageView::OnUpdateRotate(CCmdUI* pCmdUI) {
    TRACE_MESSAGE(Detail, "ImageView.OnUpdateRotate.");
    pCmdUI->Enable(GetSecurityLevel(ZONELEVEL));
}

void CImageView::OnUpdateImagePreprocess(CCmdUI* pCmdUI) {
    TRACE_MESSAGE(Detail, "ImageView.OnUpdateImagePreprocess.");
    pCmdUI->Enable(GetSecurityLevel(WORKFLOWLEVEL));
}

// ---- overview ---------------------------------------------------------------------------------------------

void CImageView::OnOverview() {
    TRACE_MESSAGE(Detail, "ImageView.OnOverview.");
    // The choice is kept in the member even while there is no overview window. The check mark in
    // OnUpdateOverview shows this choice, not the state of the window.
    m_bOverviewVisible = !m_bOverviewVisible;
    if (m_pOverview)
        m_pOverview->SetVisible(m_bOverviewVisible);
}

void CImageView::OnUpdateOverview(CCmdUI* pCmdUI) {
    TRACE_MESSAGE(Detail, "ImageView.OnUpdateOverview.");
    pCmdUI->SetCheck(m_bOverviewVisible);
    pCmdUI->Enable(GetSecurityLevel(DOCLEVEL));
}

// ---- changes of zones at once, or collected ---------------------------------------------------------------

void CImageView::OnProcessCommands() {
    TRACE_MESSAGE(Detail, "ImageView.OnProcessCommands.");
    m_render.SetUpdateMode(HM::UPDATE_PROCESS, m_pPage);
    // The mode is read back, and the editor's Check runs only if the switch has really taken
    // place.
    if (m_render.GetUpdateMode() == HM::UPDATE_PROCESS)
        EditZones([](auto& editor) { return editor->Check(0); });
}

void CImageView::OnUpdateProcessCommands(CCmdUI* pCmdUI) {
    TRACE_MESSAGE(Detail, "ImageView.OnUpdateProcessCommands.");
    pCmdUI->SetCheck(m_render.GetUpdateMode() == HM::UPDATE_PROCESS);
    pCmdUI->Enable(GetSecurityLevel(WORKFLOWLEVEL));
}

void CImageView::OnCollectCommands() {
    TRACE_MESSAGE(Detail, "ImageView.OnCollectCommands.");
    // Unlike the change to UPDATE_PROCESS, this one needs no call of the editor afterwards.
    m_render.SetUpdateMode(HM::UPDATE_COLLECT, m_pPage);
}

void CImageView::OnUpdateCollectCommands(CCmdUI* pCmdUI) {
    TRACE_MESSAGE(Detail, "ImageView.OnUpdateCollectCommands.");
    pCmdUI->SetCheck(m_render.GetUpdateMode() == HM::UPDATE_COLLECT);
    pCmdUI->Enable(GetSecurityLevel(DOCLEVEL));
}

// ---- all zones --------------------------------------------------------------------------------------------

void CImageView::OnZoneSelAll() {
    TRACE_MESSAGE(Detail, "ImageView.OnZoneSelAll.");
    // Kept so that this zone can be made the current one again after the walk, whatever the
    // additions below have made current.
    const Zone active = m_pActiveZone;
    const bool walked = ForEachZone(GetUserZones(m_pPage), [this](const Zone& zone) {
        AddZoneToSelection(zone);
        return true;
    });
    // If the walk broke off or the page has gone meanwhile, the remembered zone isn't made current
    // again and nothing is repainted.
    if (!walked || !m_pPage)
        return;
    SetCurrentZone(active);
    InvalidateView();
}

// Whether there is a zone that isn't selected.
void CImageView::OnUpdateZoneSelAll(CCmdUI* pCmdUI) {
    TRACE_MESSAGE(Detail, "ImageView.OnUpdateZoneSelAll.");
    bool found = false;
    if (GetSecurityLevel(DOCLEVEL))
        ForEachZone(GetUserZones(m_pPage), [&](const Zone& zone) {
            LONG state = 0;
            const bool known = zone && SUCCEEDED(zone->GetState(&state));
            // The walk goes on while zones are selected and ends at the first one that isn't, with
            // found true. A zone whose state can't be read also ends it, with found false. If the
            // third of five zones is the first unselected one, the last two aren't looked at.
            found = known && !(state & HM::ZS_SELECTED);
            return known && !found;
        });
    pCmdUI->Enable(found);
}

void CImageView::OnZoneDeleteAll() {
    TRACE_MESSAGE(Detail, "ImageView.OnZoneDeleteAll.");
    // The zones are selected inside the edit, directly before DeleteSelected, which works on the
    // selection. So the selection grows only when EditZones really calls the function with an
    // editor.
    EditZones([this](auto& editor) {
        OnZoneSelAll();
        return editor->DeleteSelected({}, 1);
    });
    RemoveSelection();
}

void CImageView::OnUpdateZoneDeleteAll(CCmdUI* pCmdUI) {
    TRACE_MESSAGE(Detail, "ImageView.OnUpdateZoneDeleteAll.");
    bool found = false;
    if (m_bEnableCreate && GetSecurityLevel(ZONELEVEL))
        ForEachZone(GetUserZones(m_pPage), [&](const Zone& zone) {
            LONG state = 0;
            found = zone && SUCCEEDED(zone->GetState(&state));
            // One zone is enough to know that there is something to delete, so the walk ends at
            // the first one. On a page without zones the function isn't called and found stays
            // false.
            return false;
        });
    pCmdUI->Enable(found);
}

// ---- undo -------------------------------------------------------------------------------------------------

void CImageView::OnEditUndo() {
    TRACE_MESSAGE(Detail, "ImageView.OnEditUndo.");
    // After undoing, the selection is dropped before the repaint; OnEditRedo leaves the selection
    // as it is.
    EditZones([](auto& editor) { return editor->Undo(); });
    RemoveSelection();
    InvalidateView();
}

void CImageView::OnEditRedo() {
    TRACE_MESSAGE(Detail, "ImageView.OnEditRedo.");
    EditZones([](auto& editor) { return editor->Redo(); });
    InvalidateView();
}

// Shared by undo and redo. getState points to the editor's method that is asked, and redo picks
// the matching text. Both must be given for the same direction, as the two callers below do.
void CImageView::UpdateUndo(CCmdUI* pCmdUI, HRESULT (HM::IZoneEditor::*getState)(BOOL*, LONG*), bool redo) {
    AFX_MANAGE_STATE(AfxGetStaticModuleState());
    static constexpr UINT texts[] = {
        // of undoing, from the kind 4 on; the next string is that of redoing
        IDS_IVC_UNDO_PICTURE, IDS_IVC_UNDO_DELETE,     IDS_IVC_UNDO_OTHER,  IDS_IVC_UNDO_LINES,
        IDS_IVC_UNDO_LINES,   IDS_IVC_UNDO_LINES,      IDS_IVC_UNDO_LINES,  IDS_IVC_UNDO_CREATE,
        IDS_IVC_UNDO_CREATE,  IDS_IVC_UNDO_SHAPE,      IDS_IVC_UNDO_TYPE,   IDS_IVC_UNDO_CONTENT,
        IDS_IVC_UNDO_GRID,    IDS_IVC_UNDO_BORDER,     IDS_IVC_UNDO_MODULE, IDS_IVC_UNDO_FILLING,
        IDS_IVC_UNDO_ORDER,   IDS_IVC_UNDO_BACKGROUND,
    };
    constexpr LONG firstKind = 4;
    BOOL can = FALSE;
    LONG kind = 0;
    HM::IP<HM::IZoneEditor> editor;
    // The order counts: the state is asked only of an editor that was obtained. can is set back to
    // FALSE on each failure, because a failed call may have written to it already.
    if (!GetSecurityLevel(ZONELEVEL) || FAILED(m_pPage->GetZoneEditor(editor.Out())) ||
        FAILED((editor.get()->*getState)(&can, &kind)))
        can = FALSE;
    // The 18 texts cover the kinds 4 to 21. For another kind the command is still enabled, but the
    // item keeps the text it has.
    if (can && kind >= firstKind && kind < firstKind + LONG(std::size(texts))) {
        CString text;
        // redo counts as 0 or 1, so the string ids must stay in pairs. Kind 5 is index 1: undoing
        // loads IDS_IVC_UNDO_DELETE, redoing the id after it.
        text.LoadString(texts[kind - firstKind] + redo);
        pCmdUI->SetText(text);
    }
    pCmdUI->Enable(can);
}

void CImageView::OnUpdateEditUndo(CCmdUI* pCmdUI) {
    TRACE_MESSAGE(Detail, "ImageView.OnUpdateEditUndo.");
    UpdateUndo(pCmdUI, &HM::IZoneEditor::GetUndoState, false);
}
void CImageView::OnUpdateEditRedo(CCmdUI* pCmdUI) {
    TRACE_MESSAGE(Detail, "ImageView.OnUpdateEditRedo.");
    UpdateUndo(pCmdUI, &HM::IZoneEditor::GetRedoState, true);
}

// ---- printing ---------------------------------------------------------------------------------------------

void CImageView::OnFilePrint() {
    TRACE_MESSAGE(Detail, "ImageView.OnFilePrint.");
    PrintImage(FALSE, 0, 0);
}

// The command brings the pages along.
void CImageView::OnFilePrintRange() {
    TRACE_MESSAGE(Detail, "ImageView.OnFilePrintRange.");
    // The handler has no parameters, so the pages are taken from the message that is being
    // handled. The low word is passed first and the high word second: 0x00050002 gives 2 and 5.
    // Each number has 16 bits and can't go beyond 65535.
    const LPARAM pages = GetCurrentMessage()->lParam;
    PrintImage(TRUE, LOWORD(pages), HIWORD(pages));
}

void CImageView::OnUpdateFilePrint(CCmdUI* pCmdUI) {
    TRACE_MESSAGE(Detail, "ImageView.OnUpdateFilePrint.");
    pCmdUI->Enable(IsPrintingEnabled());
}

// ---- the user's task in a workflow ----------------------------------------------------------------------

void CImageView::OnUpdatePageReady(CCmdUI* pCmdUI) {
    TRACE_MESSAGE(Detail, "ImageView.OnUpdatePageReady.");
    // The view holds a workflow step only while there is a task to finish. OnCloseDocument
    // releases it, which disables this command and that of OnUpdateDocReady.
    pCmdUI->Enable(bool(m_pWFStep));
}
void CImageView::OnUpdateDocReady(CCmdUI* pCmdUI) {
    TRACE_MESSAGE(Detail, "ImageView.OnUpdateDocReady.");
    pCmdUI->Enable(bool(m_pWFStep));
}
