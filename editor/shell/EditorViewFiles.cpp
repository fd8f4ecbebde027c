// The commands for a document file that the editor opens by itself. However it is closed, its changes are
// written back first.
#include "editor/shell/EditorView.h"

#include "editor/shell/DocumentFile.h"
#include "editor/shell/EditorViewIds.h"
#include "platform/mfc/App.h"
#include "platform/mfc/Dialog.h"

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

bool CEditorView::SaveDocumentFile(CString strPath) {
    if (!m_document.Save(strPath)) {
        ShowEditorMessage(IDS_DOCFILE_NOTSAVED, MB_ICONERROR, strPath);
        return false;
    }
    m_pDocFile->m_strPath = strPath;
    m_pDocFile->m_bModified = false;
    return true;
}

void CEditorView::OnFileSave() {
    if (m_pDocFile)
        SaveDocumentFile(m_pDocFile->m_strPath);
}

void CEditorView::OnFileSaveAs() {
    if (const CString strPath = m_pDocFile ? AskForDocumentFile(FALSE) : CString();
        m_pDocFile && !strPath.IsEmpty())
        SaveDocumentFile(strPath);
}

// A file that can't be written stays open, so that it can be saved elsewhere.
void CEditorView::OnFileClose() {
    if (m_pDocFile && (!m_pDocFile->m_bModified || SaveDocumentFile(m_pDocFile->m_strPath)))
        ReleaseDocumentFile();
    PostUpdateCmdUI();
}

void CEditorView::ReleaseDocumentFile() {
    const auto pFile = std::exchange(m_pDocFile, nullptr);
    if (!pFile)
        return;
    const bool bLost = pFile->m_bModified && !m_document.Save(pFile->m_strPath);
    CloseDocument(FALSE);
    if (bLost)
        ShowEditorMessage(IDS_DOCFILE_NOTSAVED, MB_ICONERROR, pFile->m_strPath);
}
