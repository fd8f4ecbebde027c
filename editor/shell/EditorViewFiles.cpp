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

bool CEditorView::SaveDocumentFile(CString strPath) {
    if (!CDocumentFile::IsPathAllowed(strPath)) {
        ShowEditorMessage(IDS_DOCFILE_BADNAME, MB_ICONERROR);
        return false;
    }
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
    if (!m_pDocFile)
        return;
    const CScopedValue releasing(m_bReleasingDocFile, TRUE);
    bool bKept = !m_pDocFile->m_bModified || m_document.Save(m_pDocFile->m_strPath);
    while (!bKept && m_hWnd &&
           ShowEditorMessage(IDS_DOCFILE_SAVEOTHER, MB_YESNO | MB_ICONERROR, m_pDocFile->m_strPath) == IDYES)
        if (const CString strPath = AskForDocumentFile(FALSE); !strPath.IsEmpty())
            bKept = SaveDocumentFile(strPath);
    if (!bKept)
        TRACE_MESSAGE(Error,
                      "EditorView.ReleaseDocumentFile: the changes are given up: ", m_pDocFile->m_strPath);
    m_pDocFile.reset();
    CloseDocument(FALSE);
}
