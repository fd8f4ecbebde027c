// The attached document, and how the editor follows its settings and its language.
#include "editor/control/ResourceIds.h"
#include "editor/control/Tec.h"
#include "editor/shell/EditorFrame.h"
#include "editor/shell/EditorView.h"
#include "editor/shell/UpdateCmdUIHelper.h"
#include "frame/control/EventBridge.h"
#include "frame/control/EventParameters.h"
#include "toolkit/host/WorkflowHandler.h"
#include "toolkit/kernel/RecognitionSettings.h"

#include <string_view>

// Connects a document to the control, disconnects it, and passes its later changes on to the view.
// A new document is first tried aside, then the view is asked whether it can leave its file, and
// only then is the old document replaced and the new root given to the view. Changes arrive as
// held events or as resource notices, and both are weighed against a running workflow, which has
// settings of its own. Since several of these steps can reach the host, the view pointer is tested
// again after them.
constexpr LogChannel traceChannel = LogChannel::Editor;

namespace {

// `pObject` is a host document, or the framework's root itself.
bool TakeRoot(CAttachedDocument& document, IUnknown* pObject) {
    // A null object also fails this query and so goes to AttachRoot, where it has to be turned
    // down.
    const bool bHostDocument = CComQIPtr<IHDocument>(pObject) != nullptr;
    // Success alone is not enough: a document that attaches but yields no root counts as a failure
    // too.
    return SUCCEEDED(bHostDocument ? document.Attach(pObject) : document.AttachRoot(pObject)) &&
           document.GetRoot();
}

bool IsFromDocument(const CFrameworkEvent& event) {
    const auto sender = EventValue(event, HM::EPN_SENDERNAME);
    const char* name = nullptr;
    // The order of the terms matters: the value has to exist before it is asked, and the name is
    // read only after GetString succeeded, because a string_view must not be built from a null
    // pointer.
    return sender && SUCCEEDED(sender->GetString(&name)) && std::string_view(name) == HM::SENDER_DOCUMENT;
}

void CopyUserDictionary(int nFromSID, int nToSID) {
    WCHAR file[KERNEL_PATH_ROOM] = {};
    char section[16] = {};
    // Here 0 means success. With any other result the target keeps the dictionary it had.
    if (KernelGetUserDictionaryName(nFromSID, file, KERNEL_PATH_ROOM, section, sizeof section) == 0)
        KernelSetUserDictionary(nToSID, file, section);
}

} // namespace

// ---- attaching ----

HRESULT CTec::Int_Attach(IUnknown* Document) {
    TRACE_SCOPE("Tec.Int_Attach", "Document = 0x%x", Document);
    const CEditorCall call(*this);
    // Tried aside, so that a failure leaves the former document attached. It also holds the new one while
    // the host hears of the detaching.
    CAttachedDocument trial("", 0, logChannel);
    if (!TakeRoot(trial, Document)) {
        TRACE_MESSAGE(Error, "Tec.Int_Attach: IHollowmere object object is empty!");
        return trace.LogReturn(E_INVALIDARG);
    }
    // Asked while the former document is still attached, so a refusal leaves everything as it was.
    if (m_pView && !m_pView->CanLeaveDocumentFile()) {
        TRACE_MESSAGE(Error, "Tec.Int_Attach: the changes of the open document file can't be written!");
        return trace.LogReturn(E_ACCESSDENIED);
    }
    Int_Detach();
    // The trial has no document if the caller passed the root itself, and then the root is handed
    // on. TakeRoot so chooses the same way for m_document as it did for the trial.
    TakeRoot(m_document, trial.GetDocument() ? static_cast<IUnknown*>(trial.GetDocument()) : trial.GetRoot());
    AttachView();
    return trace.LogReturn(S_OK);
}

// Opening the page reaches the host, which may detach or close the control.
void CTec::AttachView() {
    const CEditorCall call(*this);
    m_document.SetWindow(m_hWnd, "Tec.Int_Attach");
    if (m_pView) {
        m_pFrame->GetCharMapBar().SetEditor(m_pView);
        m_pView->GetTrainingDataHandler()->SetFriendlyNameCallBack(GetTrainingDataFriendlyName,
                                                                   reinterpret_cast<LPARAM>(this));
        // Comes after the bar and the callback are set, because it opens the page, which may
        // already need them.
        m_pView->SetHollowmere(m_document.GetRoot());
    }
    // Ends here if the host has detached the document while the page was opening.
    if (!m_document.GetRoot())
        return;
    if (m_pView)
        m_pView->UpdateProofingSettings();
    PostUpdateCmdUI();
    OnUILangChange();
}

HRESULT CTec::Int_Detach() {
    TRACE_SCOPE("Tec.Int_Detach");
    const CEditorCall call(*this);
    const CComPtr<IHDocument> pFormer = m_document.GetDocument(); // until the view has closed its page
    // The control lets go first, so whatever the host asks while the view closes its page already
    // finds no document attached.
    m_document.Detach("Tec.Int_Detach");
    if (m_pView) {
        m_pFrame->GetCharMapBar().SetEditor(nullptr);
        // The callback holds a bare pointer to this control, so it must not outlast the
        // attachment.
        m_pView->GetTrainingDataHandler()->SetFriendlyNameCallBack(nullptr, 0);
        m_pView->SetHollowmere({});
    }
    PostUpdateCmdUI();
    return trace.LogReturn(S_OK);
}

bool CTec::IsWorkflowRunning() const {
    CComPtr<IWFHandler> pHandler;
    VARIANT_BOOL bRunning = VARIANT_FALSE;
    // Without a document or a workflow host bRunning keeps its initial value, so the answer is
    // that nothing runs.
    if (m_document.GetDocument() && SUCCEEDED(m_document.GetDocument()->GetWorkflowHost(&pHandler)))
        pHandler->IsRunning(&bRunning);
    return bRunning != VARIANT_FALSE;
}

LONG CTec::GetDocumentSID() const {
    LONG lSID = 0;
    if (m_document.GetDocument())
        m_document.GetDocument()->GetSettingsId(&lSID);
    return lSID;
}

CString CTec::GetTrainingDataFriendlyName(LPARAM control) {
    TRACE_MESSAGE(Detail, "Tec.GetTrainingDataFriendlyName.");
    CComBSTR name;
    VARIANT_BOOL bEmbedded = VARIANT_FALSE;
    if (const auto* pControl = reinterpret_cast<CTec*>(control);
        pControl && pControl->m_document.GetDocument())
        pControl->m_document.GetDocument()->GetTrainingName(&name, &bEmbedded);
    // If no name was obtained m_str is null, which CString turns into an empty string.
    return name.m_str;
}

// ---- settings ----

// During a workflow the view proofreads with the workflow's settings. These take over nothing but the user
// dictionary that the host has just been asked for.
LRESULT CTec::OnDocumentCDChange(UINT, WPARAM wParam, LPARAM, BOOL&) {
    TRACE_MESSAGE(Detail, "Tec.OnDocumentCDChange.");
    const CEditorCall call(*this);
    const CFrameworkEvent event = EventBridge::TakeHeldEvent(wParam);
    if (!m_document.GetDocument() || !m_pView || !IsFromDocument(event))
        return 0;
    const LONG lChange = EventLong(event, HM::EPN_CHANGETYPE, -1);
    const LONG lSID = GetDocumentSID();
    const int nViewSID = m_pView->GetSID();
    if (lChange == HM::CD_UILANGUAGE) { // also in a run, such as proofreading: it is no setting of a run
        OnUILangChange();
    } else if (!IsWorkflowRunning()) {
        // The view may be working with other settings than the document's. A change then does not
        // concern it.
        if (nViewSID == lSID)
            FollowSettings(lChange, lSID);
    } else if (m_bUserDictRequired && lChange == HM::CD_USERDICTIONARY && nViewSID != lSID) {
        // With document settings 3 and run settings 7, the dictionary goes from 3 to 7 and the
        // document's own stay as they are.
        CopyUserDictionary(lSID, nViewSID);
    }
    return 0;
}

void CTec::FollowSettings(LONG lChange, LONG lSID) {
    switch (lChange) {
    case HM::CD_USERDICTIONARY:
        return m_pView->SetUserDictionary(lSID);
    case HM::CD_PROFDICTIONARIES:
        return m_pView->SetProfDictionary(lSID);
    case HM::CD_TRAINING:
        return m_pView->SetTrainingFile(lSID, FALSE);
    case HM::CD_LANGUAGE:
    case HM::CD_LANGUAGES:
        return m_pView->SetLangDictionary(lSID);
    case HM::CD_DISPLAY:
    case HM::CD_DISPLAY2:
        return RepaintText();
    }
}

void CTec::RepaintText() {
    if (!m_pView)
        return;
    m_pView->GetLLEDocument().Invalidate(TRUE);
    m_pView->Invalidate(FALSE);
}

HRESULT CTec::ResourceChanged(RESOURCE_TYPE Type, VARIANT) {
    if (Type != RES_TYPE_UNKNOWN)
        return S_OK;
    TRACE_MESSAGE(Detail, "Tec.ResourceChanged: <RESOURCE_TYPE = ", Type, ">");
    const CEditorCall call(*this);
    if (m_document.GetDocument() && m_pView && !IsWorkflowRunning()) {
        m_pView->UpdateProofingSettings();
        RepaintText();
    }
    return S_OK;
}

// ---- language ----

void CTec::OnUILangChange() {
    TRACE_MESSAGE(Detail, "Tec.OnUILangChange.");
    const LONG lLanguage = FollowUILanguage(m_document.GetRoot());
    CUpdateCmdUIHelper& updater = CUpdateCmdUIHelper::GetInstance();
    if (m_pView) {
        m_pView->m_nUILanguage = lLanguage;
        m_pFrame->UnRegisterBars(&updater); // a bar may get a new window
        m_pFrame->OnUILangChanged();
    }
    // Tested anew, because the window may have gone during the language change. If it is still
    // there, the bars are registered with whatever windows they have now.
    if (m_pView)
        m_pFrame->RegisterBars(&updater);
    ChangeAppNameForMessageBoxes();
    updater.DoUpdate();
}

void CTec::ChangeAppNameForMessageBoxes() {
    TRACE_MESSAGE(Detail, "Tec.ChangeAppNameForMessageBoxes.");
    CComVariant name;
    CString& strCaption = HLEGlobals().m_strCaption;
    // The type is checked before bstrVal is read, since the union holds a string only for VT_BSTR.
    // A host that gives no name, an empty one or a null string, whose length counts as 0, gets the
    // control's own name from the resources.
    if (SUCCEEDED(GetAmbientProperty(DISPID_AMBIENT_DISPLAYNAME, name)) && name.vt == VT_BSTR &&
        SysStringLen(name.bstrVal) > 0)
        strCaption = name.bstrVal;
    else
        strCaption.LoadString(IDS_TEC_NAME);
}
