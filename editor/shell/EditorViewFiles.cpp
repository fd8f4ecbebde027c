// The commands for a document file that the editor opens by itself. However it is closed, its changes are
// written back first.
#include "editor/shell/EditorView.h"

#include "editor/shell/DocumentFile.h"
#include "editor/shell/EditorViewIds.h"
#include "frame/control/ScopedValue.h"
#include "platform/mfc/App.h"
#include "platform/mfc/Dialog.h"

constexpr LogChannel traceChannel = LogChannel::Editor;

void CEditorView::OnUpdateFileOpen(CCmdUI* pCmdUI) { pCmdUI->Enable(!m_pDocFile && !m_document.IsOpened()); }
void CEditorView::OnUpdateOpenFile(CCmdUI* pCmdUI) { pCmdUI->Enable(m_pDocFile != nullptr); }

// Empty when the person or the host says no.
CString CEditorView::AskForDocumentFile(BOOL bOpen) {
    CFileDialog dialog(bOpen, u"kwy", bOpen ? u"*.kwy" : LPCWSTR(m_pDocFile->m_strPath),
                       OFN_HIDEREADONLY | (bOpen ? OFN_FILEMUSTEXIST : OFN_OVERWRITEPROMPT),
                       u"Quorval Document (*.kwy)|*.kwy|All Files (*.*)|*.*||", GetParent());
    return ShowModal([&] { return dialog.DoModal(); }) == IDOK ? dialog.GetPathName() : CString();
}

void CEditorView::OnFileOpen() {
    const CString strPath = AskForDocumentFile(TRUE);
    if (strPath.IsEmpty() || m_pDocFile || m_document.IsOpened())
        return;
    const auto pFile = std::make_shared<CDocumentFile>(strPath); // opening tells the host, which may detach
    m_pDocFile = pFile;
    if (pFile->OpenIn(*this)) {
        UpdateProofingSettings();
    } else if (m_pDocFile == pFile) {
        ReleaseDocumentFile();
        ShowEditorMessage(IDS_DOCFILE_NOTOPENED, MB_ICONERROR, strPath);
    }
    PostUpdateCmdUI();
}

// `bChosen`: the person has chosen the path, and agreed to replace what stands there.
bool CEditorView::SaveDocumentFile(CString strPath, bool bChosen) {
    if (!CDocumentFile::IsPathAllowed(strPath)) {
        ShowEditorMessage(IDS_DOCFILE_BADNAME, MB_ICONERROR);
        return false;
    }
    if (!WriteDocumentFile(strPath, bChosen)) {
        ShowEditorMessage(IDS_DOCFILE_NOTSAVED, MB_ICONERROR, strPath);
        return false;
    }
    return true;
}

bool CEditorView::WriteDocumentFile(const CString& strPath, bool bChosen) {
    CArray<LLEString> lost;
    if (!m_document.Save(strPath, bChosen, &lost))
        return false;
    m_pDocFile->m_strPath = strPath;
    m_pDocFile->m_bModified = false;
    for (INT_PTR i = 0; i < lost.GetSize(); ++i)
        ShowEditorMessage(IDS_DOCFILE_PARTLOST, MB_ICONEXCLAMATION, lost[i]);
    return true;
}

// Writes the changes back. False when that fails and the host lets nobody be asked where else they may go.
bool CEditorView::CanLeaveDocumentFile() {
    return !m_pDocFile || !m_pDocFile->m_bModified || WriteDocumentFile(m_pDocFile->m_strPath, false) ||
           ShowModal([] { return IDOK; }) == IDOK;
}

void CEditorView::OnFileSave() {
    if (m_pDocFile)
        SaveDocumentFile(m_pDocFile->m_strPath, false);
}

void CEditorView::OnFileSaveAs() {
    if (const CString strPath = m_pDocFile ? AskForDocumentFile(FALSE) : CString();
        m_pDocFile && !strPath.IsEmpty())
        SaveDocumentFile(strPath, true);
}

// A file that can't be written stays open, so that it can be saved elsewhere.
void CEditorView::OnFileClose() {
    if (m_pDocFile && (!m_pDocFile->m_bModified || SaveDocumentFile(m_pDocFile->m_strPath, false)))
        ReleaseDocumentFile();
    PostUpdateCmdUI();
}

void CEditorView::ReleaseDocumentFile() {
    if (!m_pDocFile)
        return;
    const CScopedValue releasing(m_bReleasingDocFile, TRUE);
    bool bKept = !m_pDocFile->m_bModified || WriteDocumentFile(m_pDocFile->m_strPath, false);
    while (!bKept && m_hWnd &&
           ShowEditorMessage(IDS_DOCFILE_SAVEOTHER, MB_YESNO | MB_ICONERROR, m_pDocFile->m_strPath) == IDYES)
        if (const CString strPath = AskForDocumentFile(FALSE); !strPath.IsEmpty())
            bKept = SaveDocumentFile(strPath, true);
    if (!bKept)
        TRACE_MESSAGE(Error,
                      "EditorView.ReleaseDocumentFile: the changes are given up: ", m_pDocFile->m_strPath);
    m_pDocFile.reset();
    CloseDocument(FALSE);
}
