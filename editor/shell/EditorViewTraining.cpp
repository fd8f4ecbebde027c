// The training data and the pages. Each page carries a stamp: the GUID of the data that was last applied to
// it. A page with another stamp is read again when it is first opened.
#include "editor/shell/EditorView.h"

#include "editor/dialogs/HLEDialog.h"
#include "editor/proofing/ResourceIds.h"
#include "editor/proofing/training/ApplyTrainingDlg.h"
#include "editor/proofing/training/TrainingEditDlg.h"
#include "editor/proofing/training/TrainingHandler.h"
#include "editor/shell/EditorViewIds.h"
#include "frame/control/ScopedValue.h"
#include "frame/pages/DocumentPages.h"
#include "platform/mfc/App.h"
#include "platform/mfc/Dialog.h"
#include "toolkit/kernel/RecognitionSettings.h"

constexpr LogChannel traceChannel = LogChannel::Editor;

// ---- the file ----

LPCWSTR CEditorView::GetTrainingFile() { return GetTrainingDataHandler()->GetName(); }

void CEditorView::SetTrainingFile(int nSID, BOOL bForce) {
    WCHAR szFile[KERNEL_PATH_ROOM] = {};
    if (KernelGetTrainingFile(nSID, szFile, KERNEL_PATH_ROOM) == 0)
        SetTrainingFile(szFile, bForce);
}

void CEditorView::SetTrainingFile(LPCWSTR pszFile, BOOL bForce) {
    LLETrainingDataHandler& training = *GetTrainingDataHandler();
    const CString strFile = pszFile ? pszFile : u"";
    const bool bSameFile = strFile.CompareNoCase(GetTrainingFile()) == 0;
    // Training that has no file yet has nothing to be read again from.
    if (bSameFile && (!bForce || !training.IsModified() || strFile.IsEmpty()))
        return NoteFileRead(IDS_UNREADABLE_TRAINING, strFile, true);

    if (m_bAskingToSaveTraining) // a page that opens behind the question
        return;

    const CLifeGuard guard(this);
    const bool bSecured = SecureChangedTraining();
    const bool bLoaded = bSecured && training.Load(ground::nativePath(LPCWSTR(strFile)).c_str());
    if (bSecured)
        NoteFileRead(IDS_UNREADABLE_TRAINING, strFile, bLoaded);
    if (!bLoaded)
        TRACE_MESSAGE(Error, "EditorView.SetTrainingFile: the training data stays; can't change to ",
                      strFile);
}

// Saving it is the host's decision, and else the person's. Returns whether it may be replaced now.
bool CEditorView::SecureChangedTraining() {
    const LLETrainingDataHandler& training = *GetTrainingDataHandler();
    if (training.IsModified())
        SendMessage(MSG_TRNFILECHANGE);
    const bool bWouldBeLost = training.IsModified() && (training.IsDataAvailable() || *GetTrainingFile());
    return !bWouldBeLost || AskToSaveTraining();
}

// Asks until it is saved, in its own file if it has one, or given up. False when the host allows no question.
bool CEditorView::AskToSaveTraining() {
    const CScopedValue asking(m_bAskingToSaveTraining, TRUE);
    CString strFile = GetTrainingFile();
    while (m_hWnd) {
        if (const int nAnswer = ShowEditorMessage(IDS_TRAINING_UNSAVED, MB_YESNO | MB_ICONQUESTION);
            nAnswer != IDYES)
            return nAnswer == IDNO;
        if (strFile.IsEmpty()) {
            CFileDialog dialog(FALSE, nullptr, nullptr, OFN_HIDEREADONLY | OFN_OVERWRITEPROMPT,
                               HLELoadString(IDS_FILTER_ALLFILES) + u"||", this);
            if (ShowModal([&] { return dialog.DoModal(); }) != IDOK)
                continue;
            strFile = dialog.GetPathName();
        }
        if (GetTrainingDataHandler()->Save(ground::nativePath(LPCWSTR(strFile)).c_str()))
            return true;
        ShowEditorMessage(IDS_DOCFILE_NOTSAVED, MB_ICONERROR, strFile);
        strFile.Empty();
    }
    return false;
}

// ---- stamps ----

bool CEditorView::HasNewerTraining(const CSmrtPage& page) const {
    return GetTrainingDataHandler()->IsDataAvailable() &&
           page.GetTrainingGuid() != GetTrainingDataHandler()->GetGuid();
}

void CEditorView::StampTraining(CSmrtPage page) {
    if (HasNewerTraining(page))
        page.SetTrainingGuid(GetTrainingDataHandler()->GetGuid());
}

// The page that the person is working on is never read again because of another file.
void CEditorView::OnNewTrainingDataFile(LPARAM view) {
    CEditorView& self = *reinterpret_cast<CEditorView*>(view);
    if (const CSmrtPage page(self.m_pIPage); self.IsOpenPage(page) && page.HasState(HM::PS_PROOFING))
        self.StampTraining(page);
}

// Before a page on which letters were trained is closed. TRUE when other pages are to be read again.
BOOL CEditorView::HandleApplyingTraining() {
    const CSmrtPage trained(m_pIPage);
    if (!IsOpenPage(trained) || !trained.HasState(HM::PS_PROOFING) || !HasNewerTraining(trained) ||
        GetPageCount() == 1)
        return FALSE;
    StampTraining(trained);
    if (m_wfHelper.IsStepActive(STEP_PROOFING) || (m_bWorkflowRunning && !m_bFollowingActivePage))
        return FALSE;
    const int nChoice = ShowModal([&] { return CApplyTrainingDlg(this).DoModal(); });
    if (nChoice <= 0)
        return FALSE;

    const LONG nTrained = trained.GetIndex();
    BOOL bApply = FALSE;
    ForEachPage(m_pQvIDocument, [&](const HM::IP<HM::IPage>& wfPage, int nPage) {
        CSmrtPage page(wfPage);
        if (nPage == nTrained || !page.HasState(HM::PS_PROOFING))
            return true;
        if (nChoice == IDC_APPLY_ALL || (nChoice == IDC_APPLY_FOLLOWING && nPage > nTrained)) {
            bApply = TRUE;
            if (HasNewerTraining(page))
                page.SetState(HM::PS_CHECKED, FALSE);
        } else {
            StampTraining(page);
        }
        return true;
    });
    return bApply;
}

// ---- commands ----

void CEditorView::OnToolsTrainChar() { m_pTrainingHandler->DoTraining(m_pQvIDocument); }

void CEditorView::OnUpdateToolsTrainChar(CCmdUI* pCmdUI) {
    pCmdUI->Enable(!IsZoneValidationMode() && m_pTrainingHandler->IsTrainingEnabled(m_pQvIDocument));
}

BOOL CEditorView::IsTrainingEditDlgEnabled() { return !IsZoneValidationMode(); }

BOOL CEditorView::ShowTrainingEditDlg(HWND hParent) {
    if (!IsTrainingEditDlgEnabled())
        return FALSE;
    ShowModal([&] { return CTrainingEditDlg(this, CWnd::FromHandle(hParent)).DoModal(); });
    return TRUE;
}
