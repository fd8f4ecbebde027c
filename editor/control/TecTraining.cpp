// The shapes that the editor has learned from corrections.
#include "editor/control/Tec.h"
#include "editor/shell/EditorView.h"
#include "editor/view/CommandIds.h"
#include "frame/control/Platform.h"
#include "toolkit/engine/LLEProofing.h"
#include "toolkit/store/EmbeddedKinds.h"

constexpr LogChannel traceChannel = LogChannel::Editor;

namespace {

// The temporary UTF-8 string lives until the end of the full expression, so the pointer from c_str
// stays valid while Save runs.
bool SaveToFile(LLETrainingDataHandler& data, const CString& strPath) {
    return data.Save(ground::toUtf8(LPCWSTR(strPath)).c_str());
}

// The document takes training data from a file, so they are written to a temporary one first and
// handed over by its path.
bool SaveInDocument(LLETrainingDataHandler& data, IHDocument& document, BSTR name) {
    WCHAR folder[MAX_PATH], path[MAX_PATH];
    // GetTempPathW returns 0 on failure and the size it needs if the buffer is too small, so a
    // result of MAX_PATH or more means that folder holds no path. With 0 as its number,
    // GetTempFileNameW also creates the file.
    const DWORD nLength = GetTempPathW(MAX_PATH, folder);
    if (nLength == 0 || nLength >= MAX_PATH || !GetTempFileNameW(folder, u"trn", 0, path))
        return false;
    // Both are read before the save, which can change them; they are needed if a later step fails.
    const CString strFormerName = data.GetName();
    const BOOL bModified = data.IsModified();
    // The document is asked only if the file was written.
    const bool bSaved = SaveToFile(data, path) &&
                        SUCCEEDED(document.TakeTraining(HM::EMBEDDED_TRAINING, name, CComBSTR(path)));
    if (!bSaved) // the data must not count as saved
        data.SetOrigin(strFormerName, bModified);
    // Runs after success and failure alike, or the file would stay behind. The document can't
    // count on the file once TakeTraining has returned.
    DeleteFileW(path);
    return bSaved;
}

} // namespace

HRESULT CTec::StartTraining() { return SendViewCommand("Tec.StartTraining", ID_TEC_TRAINCHARDLG); }

HRESULT CTec::ShowTrainEditDialog(LONG HwndParent) {
    TRACE_SCOPE("Tec.ShowTrainEditDialog", "HwndParent = %i", HwndParent);
    const CEditorCall call(*this);
    // Window handles have 32 significant bits, so a LONG can carry one; going through LONG_PTR
    // widens it with its sign. 0, or a handle whose window is gone, becomes a null parent.
    const HWND hParent = reinterpret_cast<HWND>(LONG_PTR(HwndParent));
    if (m_pView)
        m_pView->ShowTrainingEditDlg(::IsWindow(hParent) ? hParent : nullptr);
    return trace.LogReturn(S_OK);
}

HRESULT CTec::IsTrainingDataModified(VARIANT_BOOL* Modified) {
    TRACE_SCOPE("Tec.IsTrainingDataModified", "Modified = 0x%x", Modified);
    // Without a view there are no data to ask, and the answer is VARIANT_FALSE.
    if (!Modified)
        return RefuseArgument(trace, E_POINTER, "Modified");
    *Modified = ToVariantBool(m_pView && m_pView->GetTrainingDataHandler()->IsModified());
    TRACE_MESSAGE(Detail, "Tec.IsTrainingDataModified: <bModified = ", *Modified, ">");
    return trace.LogReturn(S_OK);
}

HRESULT CTec::GetTrainingData(BSTR* FileName, VARIANT_BOOL* Embedded) {
    TRACE_SCOPE("Tec.GetTrainingData", "FileName = 0x%x, Embedded = 0x%x", FileName, Embedded);
    if (!FileName || !Embedded)
        return RefuseArgument(trace, E_POINTER);
    // Both results get a value before the first return, so a caller that gets S_FALSE can still
    // read and free them.
    const CEditorCall call(*this);
    *FileName = nullptr;
    *Embedded = VARIANT_FALSE;
    if (!m_document.GetDocument() || !m_pView)
        return trace.LogReturn(S_FALSE);
    // If the view shows the document's own data, the document knows their name and whether they
    // are embedded; otherwise the view's handler is asked.
    if (GetDocumentSID() == m_pView->GetSID())
        return trace.LogReturn(m_document.GetDocument()->GetTrainingName(FileName, Embedded));
    LLETrainingDataHandler& data = *m_pView->GetTrainingDataHandler(); // a workflow's own
    *FileName = CString(data.GetName()).AllocSysString();
    *Embedded = ToVariantBool(data.IsEmbedded());
    return trace.LogReturn(S_OK);
}

HRESULT CTec::SaveTrainingData(BSTR FileName, VARIANT_BOOL Embedded) {
    TRACE_SCOPE("Tec.SaveTrainingData", "FileName = %ws, Embedded = %i", FileName, Embedded);
    const CEditorCall call(*this);
    // Holds a reference, so the document outlives the save even if the control lets go of it
    // meanwhile.
    const CComPtr<IHDocument> pDocument = m_document.GetDocument();
    if (!pDocument || !m_pView)
        return trace.LogReturn(S_FALSE);
    LLETrainingDataHandler& data = *m_pView->GetTrainingDataHandler();
    // A failed save is logged and doesn't change the result; S_FALSE means that there was no
    // document or no view.
    if (!(Embedded ? SaveInDocument(data, *pDocument, FileName) : SaveToFile(data, FileName)))
        TRACE_MESSAGE(Error, "Tec.SaveTrainingData: failed!");
    PostUpdateCmdUI();
    return trace.LogReturn(S_OK);
}

HRESULT CTec::ClearTrainingData() {
    TRACE_SCOPE("Tec.ClearTrainingData");
    const CEditorCall call(*this);
    if (m_pView)
        m_pView->GetTrainingDataHandler()->Clear();
    // Posted with or without a view, as is the S_OK that follows.
    PostUpdateCmdUI();
    return trace.LogReturn(S_OK);
}
