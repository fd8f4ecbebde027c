// Which of the frame's bars are shown, and what is remembered of that.
#include "editor/shell/EditorFrame.h"

#include "editor/shell/EditorView.h"
#include "frame/control/Platform.h"
#include "platform/mfc/App.h"

namespace {

// Decides which bars are shown and carries that over the hiding of the frame and through the
// profile. Tear-off bars are switched by their own ShowBar, the others by the frame's
// ShowControlBar. m_hiddenBarIDs links the parts: CollectHiddenBars fills it when the frame is
// hidden, ShowHiddenBars empties it when the frame is shown, SaveBarState writes it and
// LoadBarState reads it back, so that the next showing of the frame brings back the noted bars.
constexpr LPCTSTR HIDDEN_BARS_ENTRY = _T("UserVisible");

// For "Editor" this gives "Editor\ToolBars". The list of hidden bars stays in the section itself,
// apart from the docking records.
CString DockSection(LPCTSTR pszSection) { return CString(pszSection) + _T("\\ToolBars"); }

// ID_TEC_GRP_FIRST + 2 becomes IDW_TEC_CUSTOMBAR_FIRST + 2, the id that CreateCustomBars gave to
// that group's bar.
UINT BarOfGroup(UINT nGroupID) { return nGroupID - ID_TEC_GRP_FIRST + IDW_TEC_CUSTOMBAR_FIRST; }

// Reads the bar's own style bit, which stays set while the frame around it is hidden.
bool HasVisibleStyle(const CTECToolbar& bar) { return bar.GetStyle() & WS_VISIBLE; }

} // namespace

// ---- showing and hiding ----

BOOL CEditorFrame::IsCharacterBarVisible() const { return m_wndCharMapBar.IsVisible(); }

void CEditorFrame::ShowCharacterBar(BOOL bShow) {
    if (m_wndCharMapBar.m_hWnd)
        ShowControlBar(&m_wndCharMapBar, bShow, FALSE);
}

BOOL CEditorFrame::IsProofBarVisible() const { return m_wndProofBar.IsVisible(); }

void CEditorFrame::ShowProofBar(BOOL bShow) {
    if (m_wndProofBar.m_hWnd)
        ShowControlBar(&m_wndProofBar, bShow, FALSE);
}

BOOL CEditorFrame::IsCustomToolbarVisible() const {
    return std::ranges::any_of(m_customBars, HasVisibleStyle);
}

void CEditorFrame::ShowCustomToolbar(BOOL bShow) {
    // The host may call in with its own MFC module state; resources and handle maps must be those
    // of this module.
    AFX_MANAGE_STATE(AfxGetStaticModuleState());
    // BOOL may hold any nonzero value, hence the casts. One visible custom bar already counts as
    // shown, and then a call to show does nothing.
    if (!m_hWnd || bool(bShow) == bool(IsCustomToolbarVisible()))
        return;
    // A drop-down can be shown only after the bar that holds it, whichever comes first here.
    for (bool bAgain = true; std::exchange(bAgain, false);)
        for (CTECToolbar& bar : m_customBars)
            if (bShow ? !bar.IsVisible() && bar.CanShowBar() : HasVisibleStyle(bar)) {
                bar.ShowBar(bShow);
                // Only a bar that has just appeared asks for another pass, and it is skipped from
                // then on, so the loop ends. If bar 1 is a drop-down on bar 4, the first pass
                // shows bar 4, the second bar 1, and the third finds nothing. Hiding takes one
                // pass.
                bAgain |= bShow && bar.IsVisible();
            }
}

// An empty bar is never shown.
BOOL CEditorFrame::OnBarCheck(UINT nID) {
    auto* pBar = DYNAMIC_DOWNCAST(CTearOffToolBar, GetControlBar(nID));
    if (!pBar)
        return CHLEFrame::OnBarCheck(nID);
    // A visible bar is hidden whether it is empty or not; HideUnusedBar relies on that.
    pBar->ShowBar(pBar->GetCount() > 0 && !pBar->IsVisible());
    return TRUE;
}

void CEditorFrame::OnUpdateControlBarMenu(CCmdUI* pCmdUI) {
    const auto* pBar = DYNAMIC_DOWNCAST(CTearOffToolBar, GetControlBar(pCmdUI->m_nID));
    if (!pBar)
        return CHLEFrame::OnUpdateControlBarMenu(pCmdUI);
    pCmdUI->SetCheck(pBar->IsVisible() ? 1 : 0);
    pCmdUI->Enable(pBar->CanShowBar());
}

BOOL CEditorFrame::OnBar(UINT nID) { return OnBarCheck(BarOfGroup(nID)); }

void CEditorFrame::OnUpdateBar(CCmdUI* pCmdUI) {
    // The base looks for a bar by the id in pCmdUI, so the group's id is swapped for the bar's and
    // put back afterwards, as the caller's object still stands for the group's command.
    const UINT nGroupID = std::exchange(pCmdUI->m_nID, BarOfGroup(pCmdUI->m_nID));
    OnUpdateControlBarMenu(pCmdUI);
    pCmdUI->m_nID = nGroupID;
}

// ---- floating bars come and go with the frame ----

std::vector<CControlBar*> CEditorFrame::GetFloatableBars() {
    std::vector<CControlBar*> bars = GetPermanentToolBars();
    bars.insert(bars.end(), {&m_wndCharMapBar, &m_wndVerifierBar, &m_wndProofBar});
    for (CTECToolbar& bar : m_customBars)
        bars.push_back(&bar);
    // Callers use the window of each bar without a test, so missing bars and those not yet created
    // are dropped here.
    std::erase_if(bars, [](const CControlBar* pBar) { return !pBar || !pBar->m_hWnd; });
    return bars;
}

void CEditorFrame::OnShowWindow(BOOL bShow, UINT nStatus) {
    // A floating bar has a top-level window of its own and would stay on the screen when the frame
    // is hidden.
    bShow ? ShowHiddenBars() : CollectHiddenBars();
    CHLEFrame::OnShowWindow(bShow, nStatus);
}

void CEditorFrame::CollectHiddenBars() {
    m_hiddenBarIDs.clear();
    for (CControlBar* pBar : GetFloatableBars())
        if (pBar->IsFloating() && pBar->IsVisible()) {
            // Ids and not pointers, because SaveBarState writes this list to the profile. Bars
            // that were already hidden are not noted and so don't come back.
            m_hiddenBarIDs.push_back(UINT(pBar->GetDlgCtrlID()));
            ShowControlBar(pBar, FALSE, FALSE);
        }
}

void CEditorFrame::ShowHiddenBars() {
    // The member is emptied before the first bar is shown, so no bar is brought back twice. Ids
    // that no longer have a bar are passed over.
    for (const UINT nID : std::exchange(m_hiddenBarIDs, {}))
        if (CControlBar* pBar = GetControlBar(nID))
            ShowControlBar(pBar, TRUE, FALSE);
}

// ---- the saved state ----

void CEditorFrame::SaveBarState(LPCTSTR pszSection) {
    m_wndCharMapBar.SaveState(pszSection);
    if (CWinApp* pApp = AfxGetApp()) {
        std::vector<BYTE> bytes;
        // Four bytes for each id, lowest first: 0x1234 is written as 34 12 00 00. LoadBarState
        // reads them in this order.
        for (const UINT nID : m_hiddenBarIDs)
            bytes.insert(bytes.end(), {BYTE(nID), BYTE(nID >> 8), BYTE(nID >> 16), BYTE(nID >> 24)});
        pApp->WriteProfileBinary(pszSection, HIDDEN_BARS_ENTRY, bytes.data(), UINT(bytes.size()));
    }
    CHLEFrame::SaveBarState(DockSection(pszSection));
}

void CEditorFrame::LoadBarState(LPCTSTR pszSection) {
    m_wndCharMapBar.LoadState(pszSection);
    CTearOffDockState state;
    state.LoadState(DockSection(pszSection));
    std::erase_if(state.m_arrBarInfo, [](const CControlBarInfo& bar) { // these are made when they are needed
        return bar.m_nBarID == IDW_TEC_LAYOUTREORDERBAR || bar.m_nBarID == IDW_TEC_FORMTABORDERBAR ||
               bar.m_nBarID == IDW_TEC_ZONEVALIDATIONBAR;
    });
    // A drop-down counts as visible while it has its button, which comes and goes with the bar around it.
    const auto isDropDown = [](const CControlBarInfo& bar) {
        return bar.m_nDockBarID >= IDW_TEC_CUSTOMBAR_FIRST && bar.m_nDockBarID <= IDW_TEC_CUSTOMBAR_LAST;
    };
    // The scroll bars and the drop-downs keep their saved visibility; the rest keep only their
    // place. This has to happen before SetDockState, which applies the records.
    for (CControlBarInfo& bar : state.m_arrBarInfo)
        if (bar.m_nBarID != IDW_TEC_HORZBAR && bar.m_nBarID != IDW_TEC_VERTBAR && !isDropDown(bar))
            bar.m_bVisible = FALSE;
    SetDockState(state);

    m_hiddenBarIDs.clear();
    BYTE* pBytes = nullptr;
    UINT nSize = 0;
    if (!AfxGetApp() || !AfxGetApp()->GetProfileBinary(pszSection, HIDDEN_BARS_ENTRY, &pBytes, &nSize))
        return;
    // GetProfileBinary allocates the buffer with new[] and leaves it to the caller.
    const std::unique_ptr<BYTE[]> bytes(pBytes);
    // An incomplete id at the end is ignored: of 10 bytes, those at 0 and 4 start an id and the
    // last two are dropped. An id of 0 is skipped.
    for (UINT nAt = 0; nAt + 4 <= nSize; nAt += 4)
        if (const UINT nID =
                MAKELONG(MAKEWORD(bytes[nAt], bytes[nAt + 1]), MAKEWORD(bytes[nAt + 2], bytes[nAt + 3])))
            m_hiddenBarIDs.push_back(nID);
}
