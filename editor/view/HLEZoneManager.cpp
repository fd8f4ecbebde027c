/*
 * Leads through the text zones of a page one by one, showing the active zone and hiding the
 * others. SetValidationMode starts and ends this, and LoadTree fetches the engine's tree, in which
 * MoveToZone, SetActiveZone and FollowSelection pick the zone that ShowZones then displays and
 * selects. The remaining methods read, replace or guard the active zone's range of text. The
 * pointers to tree and zone hold only until the page closes or the tree is loaded anew. A change
 * of selection can reach the host, which may end the mode and so destroy this object.
 */
#include "editor/view/HLEZoneManager.h"

#include "editor/view/CommandIds.h"
#include "editor/view/HLEFrame.h"
#include "editor/view/HLEView.h"
#include "platform/mfc/App.h"
#include "toolkit/engine/LLESelection.h"

#include <algorithm>

CHLEZoneManager::CHLEZoneManager(CHLEView* pView)
    : m_pView(pView), m_pEngineZones(pView->GetLLEDocument().GetZoneManager()) {}

CHLEZoneManager::~CHLEZoneManager() {
    // Ending the mode shows the zones again through the engine's zone manager, so it must come
    // before the release.
    SetValidationMode(FALSE);
    m_pView->GetLLEDocument().ReleaseZoneManager();
}

void CHLEZoneManager::LoadTree() {
    // An unmodified tree is kept, and the active zone with it. A new tree drops the active zone,
    // whose node belonged to the former one.
    if (m_pTree && !m_pEngineZones->IsModified())
        return;
    m_pTree = m_pEngineZones->GetZoneTree();
    m_pActiveZone = nullptr;
}

void CHLEZoneManager::SetValidationMode(BOOL bOn) {
    if (m_bValidating == (bOn != FALSE))
        return;
    m_bValidating = bOn != FALSE;
    LoadTree();
    if (CHLEFrame* pFrame = m_pView->GetFrame())
        pFrame->PostMessage(MSG_SHOW_ZONEVALIDATIONBAR, WPARAM(m_bValidating));

    CHLEView* const pView = m_pView;
    if (m_bValidating) {
        m_nFormerViewFormat = pView->GetViewFormat();
        // Only the facsimile view is exchanged; plain and formatted text stay as they are.
        if (m_nFormerViewFormat == HLE_VIEW_FACSIVIEW)
            pView->SetViewFormat(HLE_VIEW_FORMATTEDTEXT, FALSE);
        pView->GetLLEDocument().EmptyUndoRedoBuffer();
        // Stands last because selecting the zone may end the mode.
        MoveToZone(ID_TEC_ZONE_FIRST);
    } else {
        pView->SetViewFormat(m_nFormerViewFormat, FALSE);
        ShowZones(nullptr, TRUE);
    }
}

// With no tree, moving and showing do nothing, and the next LoadTree is sure to fetch a new one.
void CHLEZoneManager::OnPageClosing() { m_pTree = m_pActiveZone = nullptr; }

void CHLEZoneManager::OnPageOpened() {
    if (!m_bValidating)
        return;
    LoadTree();
    MoveToZone(ID_TEC_ZONE_FIRST);
}

// ---- from zone to zone ----

// The zone with text that the command leads to. Without an active zone, next is first and previous is last.
LLEZoneNode* CHLEZoneManager::FindZone(UINT nID) const {
    std::vector<LLEZoneNode*> zones;
    for (LLEZoneNode* pZone = m_pTree->First(); pZone; pZone = m_pTree->After(pZone))
        zones.push_back(pZone);
    // Reversed, the list lets one forward search serve all four commands. With zones A, B, C, of
    // which B has no text and C is active, going back searches C, B, A from behind C and finds A.
    if (nID == ID_TEC_ZONE_PREV || nID == ID_TEC_ZONE_LAST)
        std::ranges::reverse(zones);

    auto from = zones.begin();
    // The active zone must be in the present tree, as the step behind it relies on its being
    // found.
    if (m_pActiveZone && (nID == ID_TEC_ZONE_PREV || nID == ID_TEC_ZONE_NEXT))
        from = std::ranges::find(zones, m_pActiveZone) + 1;
    const auto found = std::ranges::find(from, zones.end(), LLEZoneNode::HasText, &LLEZoneNode::state);
    return found == zones.end() ? nullptr : *found;
}

BOOL CHLEZoneManager::MoveToZone(UINT nID) {
    if (!m_pTree || m_pTree->count == 0 || nID < ID_TEC_ZONE_FIRST || nID > ID_TEC_ZONE_LAST)
        return FALSE;
    LLEZoneNode* pZone = FindZone(nID);
    // At the last zone in a direction the active one stays. If there was none and no zone has
    // text, ShowZones gets null and hides them all.
    if (!pZone && m_pActiveZone)
        return FALSE;
    m_pActiveZone = pZone;
    return ShowZones(pZone, FALSE);
}

BOOL CHLEZoneManager::IsCommandEnabled(UINT nID) const {
    // FindZone needs the tree, so this is tested first. A modified tree disables the commands
    // until it is loaded again.
    if (!m_bValidating || !m_pTree || nID < ID_TEC_ZONE_FIRST || nID > ID_TEC_ZONE_LAST ||
        m_pEngineZones->IsModified())
        return FALSE;
    const LLEZoneNode* pZone = FindZone(nID);
    return pZone && pZone != m_pActiveZone;
}

// The host hears of the new selection last, since it may end the mode there.
BOOL CHLEZoneManager::ShowZones(LLEZoneNode* pZone, BOOL bAll) {
    if (!m_pTree)
        return FALSE;
    const CWaitCursor wait;
    for (LLEZoneNode* pChild = m_pTree->First(); pChild; pChild = m_pTree->After(pChild))
        m_pEngineZones->ShowObject(pChild, bAll || pChild == pZone);
    m_pView->GetLLEDocument().Invalidate(TRUE);
    m_pView->RefreshView();
    m_pView->ScrollToPosition(0, 0);

    if (bAll) {
        m_pView->MoveSelection(HLE_MOVE_TEXTSTART, FALSE);
    } else if (pZone && m_pEngineZones->SelectObject(pZone)) {
        // The engine has selected the zone by itself; its range is read back and set through the
        // view.
        LLEObject begin, end;
        m_pView->GetSelectionRange(begin, end);
        m_pView->SetSelection(begin, end, TRUE);
    } else {
        m_pView->GetSelection()->SetRangeNone(); // it would stay in a hidden zone
    }
    return TRUE;
}

// ---- the active zone ----

BOOL CHLEZoneManager::SetActiveZone(int nIndex) {
    // Any zone of the tree will do here, even one without text, which FindZone would pass over.
    LLEZoneNode* pZone = m_bValidating && m_pTree ? m_pTree->GetAt(nIndex) : nullptr;
    if (!pZone)
        return FALSE;
    m_pActiveZone = pZone;
    return ShowZones(pZone, FALSE);
}

int CHLEZoneManager::GetActiveZoneIndex() const {
    return m_bValidating && m_pActiveZone ? m_pTree->Find(m_pActiveZone) : -1;
}

LLERange CHLEZoneManager::GetActiveZoneRange() const {
    return m_bValidating && m_pActiveZone ? m_pEngineZones->GetTextRange(m_pActiveZone) : LLERange();
}

LLEString CHLEZoneManager::GetActiveZoneText() const {
    const LLERange range = GetActiveZoneRange();
    return range.length() > 0 ? m_pView->GetLLEDocument().GetPageText(range.start, range.length())
                              : LLEString();
}

BOOL CHLEZoneManager::SetActiveZoneText(LPCWSTR pszText) {
    const LLERange range = GetActiveZoneRange();
    // Held in a local because setting the selection may destroy this object before the text is
    // replaced.
    CHLEView* const pView = m_pView;
    return range.start >= 0 && range.end >= 0 && pView->SetSelectionByTextPos(range.start, range.end, TRUE) &&
           pView->ReplaceSelText(pszText, -1);
}

// ---- the hidden zones ----

BOOL CHLEZoneManager::SelectActiveZone() {
    const LLERange range = GetActiveZoneRange();
    return range.start >= 0 && m_pView->SetSelectionByTextPos(range.start, range.end, FALSE);
}

BOOL CHLEZoneManager::KeepInActiveZone(LLEObject& object) const {
    constexpr int WITHOUT_TEXT = LLE_OBJECT_PICTURE | LLE_OBJECT_FIELD;
    // Outside the mode, and for pictures and fields, the object passes unchanged.
    if (!m_bValidating || !m_pTree || m_pTree->count == 0 || object.kind & WITHOUT_TEXT)
        return TRUE;
    const LLERange range = GetActiveZoneRange();
    const LLESelection& selection = *m_pView->GetSelection();
    const int nPosition = selection.GetTextPosition(object);
    if (range.start < 0 || nPosition < 0)
        return FALSE;
    // With a zone from 20 to 35, position 50 becomes 35 and 10 becomes 20. A position already
    // inside keeps its object untouched.
    if (const int nInside = std::clamp(nPosition, range.start, range.end); nInside != nPosition)
        object = selection.GetLLEObject(nInside);
    return TRUE;
}

BOOL CHLEZoneManager::JoinsHiddenZone(UINT nKey) const {
    const LLERange range = GetActiveZoneRange();
    const LLESelection& selection = *m_pView->GetSelection();
    if (range.start < 0 || selection.GetType() != LLE_SELECTION_CARET)
        return FALSE;
    const int nCaret = selection.GetTextPosition(selection.GetEndPos(FALSE));
    // With a zone from 20 to 35, Backspace at 20 or Delete at 35 would reach into a neighbour that
    // can't be seen. Only a bare caret is concerned.
    return (nKey == VK_BACK && nCaret <= range.start) || (nKey == VK_DELETE && nCaret >= range.end);
}

void CHLEZoneManager::FollowSelection() {
    if (!m_bValidating || !m_pTree || m_pView->GetSelection()->GetType() == LLE_SELECTION_NONE)
        return;
    LLERange selected;
    m_pView->GetSelectionTextRange(selected.start, selected.end);
    const auto holdsIt = [&](const LLEZoneNode* pZone) {
        const LLERange range = m_pEngineZones->GetTextRange(pZone);
        // Both ends count as inside, so a caret behind the last letter still belongs to the zone.
        // The active zone is asked first and wins where two zones meet.
        return range.start >= 0 && range.start <= selected.start && selected.start <= range.end;
    };
    if (m_pActiveZone && holdsIt(m_pActiveZone))
        return;
    for (LLEZoneNode* pZone = m_pTree->First(); pZone; pZone = m_pTree->After(pZone))
        if (holdsIt(pZone)) {
            // ShowZones sets a selection of its own, so the one noted above is put back
            // afterwards. That goes through the local, and the return keeps the loop from touching
            // members, since this object may be gone by then.
            CHLEView* const pView = m_pView;
            m_pActiveZone = pZone;
            ShowZones(pZone, FALSE);
            pView->SetSelectionByTextPos(selected.start, selected.end, TRUE);
            return;
        }
}

// ---- the view's side ----

BOOL CHLEView::IsZoneValidationMode() const { return m_pZoneManager && m_pZoneManager->IsValidationMode(); }

void CHLEView::SetZoneValidationMode(BOOL bOn) {
    if (!bOn) {
        // The destructor ends the mode. By then reset has already cleared the pointer, so
        // IsZoneValidationMode says FALSE during that work.
        m_pZoneManager.reset();
    } else if (!m_pZoneManager) {
        m_pZoneManager = std::make_unique<CHLEZoneManager>(this);
        // Switched on only after the pointer is stored, so that calls coming back to the view
        // meanwhile find the manager.
        m_pZoneManager->SetValidationMode(TRUE);
    }
}
