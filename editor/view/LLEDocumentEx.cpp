/*
 * Passes the engine's notifications on to the view through m_pView, and drops them while there is
 * none. A change of selection also clears a frame message about the former selection, then asks
 * for an idle update. Both of these are posted, so the engine's call returns before the frame or a
 * bar reacts.
 */
#include "editor/view/LLEDocumentEx.h"

#include "editor/view/HLEFrame.h"
#include "editor/view/HLEView.h"
#include "editor/view/ViewResourceIds.h"
#include "platform/mfc/App.h"

// Called here because virtual calls no longer reach this class's overrides once the base
// destructor runs.
LLEDocumentEx::~LLEDocumentEx() { DeleteHandlers(); }

void LLEDocumentEx::OnPageModifiedFlagChanged(int nPage, BOOL bModified) {
    // Makes this module's MFC state current until the function returns, so that the view's code
    // finds its resources whoever calls.
    AFX_MANAGE_STATE(AfxGetStaticModuleState())
    if (m_pView)
        m_pView->OnChangePageModifiedFlag(nPage, bModified);
}

void LLEDocumentEx::OnImageModifiedFlagChanged(int nPage, BOOL bModified) {
    AFX_MANAGE_STATE(AfxGetStaticModuleState())
    if (m_pView)
        m_pView->OnChangeImageModifiedFlag(nPage, bModified);
}

void LLEDocumentEx::OnModifiedFlagChanged(BOOL bModified) {
    AFX_MANAGE_STATE(AfxGetStaticModuleState())
    if (m_pView)
        m_pView->OnChangeModifiedFlag(bModified);
}

void LLEDocumentEx::OnSelectionChanged(int nOldType, int nNewType) {
    AFX_MANAGE_STATE(AfxGetStaticModuleState())
    if (m_pView)
        m_pView->OnSelectionChanged(nOldType, nNewType);
    if (CHLEFrame* pFrame = m_pView ? m_pView->GetFrame() : nullptr;
        pFrame && pFrame->m_nIDLastMessage == IDS_HLE_NO_PICTURE_MARKS)
        pFrame->PostMessage(WM_SETMESSAGESTRING, AFX_IDS_IDLEMESSAGE); // it was about the former selection
    OnUpdateUI(); // the idle update tells the bars, and the engine asks for one only after edits
}

void LLEDocumentEx::OnUpdateUI() {
    if (m_pView && m_pView->m_hWnd)
        m_pView->PostMessage(WM_IDLEUPDATECMDUI);
}

LLESelection* LLEDocumentEx::CreateSelection() { return new LLESelectionEx(this); }

void LLEDocumentEx::DeleteSelection(LLESelection* pSelection) { delete pSelection; }
