// Proofreading and redacting the whole document are steps of its workflow, which the view asks the control to
// start.
#include "editor/control/ResourceIds.h"
#include "editor/control/TECRedactDocumentDlg.h"
#include "editor/control/Tec.h"
#include "editor/shell/EditorView.h"
#include "toolkit/framework/StepNames.h"
#include "toolkit/host/Documents.h"
#include "toolkit/host/Hosting.h"
#include "toolkit/host/WorkflowHandler.h"

#include <algorithm>

constexpr LogChannel traceChannel = LogChannel::Editor;

namespace {

HRESULT GetTitles(IDocuments& documents, std::vector<CString>& titles) {
    LONG lCount = 0;
    HRESULT result = documents.get_Count(&lCount);
    for (LONG i = 0; SUCCEEDED(result) && i < lCount; ++i) {
        CComPtr<IDispatch> pItem;
        CComBSTR title;
        result = documents.get_Item(i, &pItem);
        if (const CComQIPtr<IHDocument> pDocument(pItem); SUCCEEDED(result))
            result = pDocument ? pDocument->get_Title(&title) : E_NOINTERFACE;
        titles.emplace_back(title.m_str);
    }
    return result;
}

// "Letter - Unredacted 2": numbered after the copies and unnamed documents that are open, and unlike any of
// them.
CString MakeCopyTitle(const CString& strOriginal, const std::vector<CString>& titles) {
    CString strWord, strTitle;
    strWord.LoadString(IDS_TEC_REDACT_COPYNAME);
    const CString strPrefix = strOriginal + u" - " + strWord;
    int nNumber = int(std::ranges::count_if(titles, [&](const CString& title) {
        return title.IsEmpty() || title.Left(strPrefix.GetLength()).CompareNoCase(strPrefix) == 0;
    }));
    do
        strTitle.Format(u"%s %d", LPCWSTR(strPrefix), ++nNumber);
    while (std::ranges::any_of(titles,
                               [&](const CString& title) { return title.CompareNoCase(strTitle) == 0; }));
    return strTitle;
}

// An empty document beside the original, with the name of its next copy.
HRESULT AddDocumentForCopy(IHDocument& original, CComQIPtr<IHDocument>& pCopy) {
    CComBSTR title;
    CComPtr<IHApplication> pApplication;
    CComPtr<IDocuments> pDocuments;
    CComPtr<IDispatch> pAdded;
    std::vector<CString> titles;
    original.get_Title(&title);
    HRESULT result = original.GetOwner(&pApplication);
    if (SUCCEEDED(result))
        result = pApplication->GetDocuments(&pDocuments);
    if (SUCCEEDED(result))
        result = GetTitles(*pDocuments, titles);
    if (SUCCEEDED(result))
        result = pDocuments->Add(&pAdded);
    if (FAILED(result))
        return result;
    pCopy = pAdded;
    return pCopy ? pCopy->put_Title(CComBSTR(MakeCopyTitle(title.m_str, titles))) : E_NOINTERFACE;
}

// A host that follows new documents turns to the copy, and may attach the editor to it. The person is to see
// the original being redacted.
HRESULT KeepCopy(IHDocument& original) {
    VARIANT_BOOL bWasActive = VARIANT_FALSE;
    original.get_Active(&bWasActive);
    CComQIPtr<IHDocument> pCopy;
    CComPtr<IPages> pPages;
    HRESULT result = AddDocumentForCopy(original, pCopy);
    if (SUCCEEDED(result))
        result = original.GetPages(&pPages);
    if (SUCCEEDED(result))
        result = pPages->CopyPages(RUNPAGES_ALL, pCopy, CComVariant());
    if (bWasActive)
        original.put_Active(VARIANT_TRUE);
    return result;
}

// The remarks are what somebody must look after, whether it has failed or not.
HRESULT RedactMarkedText(IWFHandler& handler, CString& strRemarks) {
    HRESULT result = handler.SelectStep(STEP_REDACT, nullptr, nullptr);
    if (SUCCEEDED(result))
        result =
            handler.SetParam(CComBSTR(CString(HM::SP_REDACTDOCUMENT)), CComVariant(VARIANT_TRUE, VT_BOOL), 0);
    if (SUCCEEDED(result))
        result = handler.SelectPages(HM::PS_REDACTIONS | HM::PS_PROOFING, 0);
    if (FAILED(result))
        return result;
    result = handler.Execute(EXECUTE_AND_WAIT);
    strRemarks = ErrorsOf(handler).c_str();
    return result;
}

HRESULT Redact(IHDocument& document, CString& strRemarks) {
    CComPtr<IWFHandler> pHandler;
    if (const HRESULT result = document.GetWorkflowHost(&pHandler); FAILED(result))
        return result;
    const HRESULT result = RedactMarkedText(*pHandler, strRemarks);
    pHandler->ClearParams(); // the next step of this document may be to hide given texts
    return result;
}

} // namespace

LRESULT CTec::OnExecProofing(UINT, WPARAM, LPARAM, BOOL&) {
    TRACE_MESSAGE(Detail, "Tec.OnExecProofing.");
    const CComPtr<IHDocument> pDocument = m_document.GetDocument();
    CComPtr<IWFHandler> pHandler;
    if (pDocument && SUCCEEDED(pDocument->GetWorkflowHost(&pHandler)) &&
        SUCCEEDED(pHandler->SelectStep(STEP_PROOFREAD, nullptr, nullptr)) &&
        SUCCEEDED(pHandler->SelectPages(HM::PS_PROOFING, HM::PS_PROOFED)))
        pHandler->Execute(EXECUTE);
    return 1;
}

// Returns 0 when it has failed. The host may detach while the dialog is open. Once the person has agreed, the
// document is redacted whatever the editor shows by then.
LRESULT CTec::OnExecRedacting(UINT, WPARAM, LPARAM, BOOL&) {
    TRACE_MESSAGE(Detail, "Tec.OnExecRedacting.");
    const CEditorCall call(*this);
    const CComPtr<IHDocument> pDocument = m_document.GetDocument();
    const auto isAttached = [&] { return m_pView && pDocument && m_document.GetDocument() == pDocument; };
    if (!isAttached())
        return 1;

    int nChoice = IDC_TEC_REDACT_NOCOPY;
    if (m_bEnableRedactDocumentDialog)
        nChoice = m_pView->ShowModal([&] { return CTECRedactDocumentDlg(m_pView).DoModal(); });
    if ((nChoice != IDC_TEC_REDACT_COPY && nChoice != IDC_TEC_REDACT_NOCOPY) || !isAttached())
        return 1;

    CString strRemarks;
    HRESULT result = nChoice == IDC_TEC_REDACT_COPY ? KeepCopy(*pDocument) : S_OK;
    if (SUCCEEDED(result))
        result = Redact(*pDocument, strRemarks);
    if (SUCCEEDED(result)) {
        if (m_pView && !strRemarks.IsEmpty())
            m_pView->ShowResult(IDS_TEC_REDACT_REMARKS,
                                MB_OK | (result == S_OK ? MB_ICONINFORMATION : MB_ICONWARNING), strRemarks);
        return 1;
    }

    // Nobody must believe that the document is clean.
    TRACE_MESSAGE(Error, "Tec.OnExecRedacting: failed! HRESULT = ", result);
    if (m_pView)
        m_pView->ShowResult(IDS_TEC_REDACT_FAILED, MB_OK | MB_ICONERROR,
                            strRemarks.IsEmpty() ? strRemarks : u"\n\n" + strRemarks);
    return 0;
}
