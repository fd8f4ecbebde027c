// What the control learns of its documents. It has no event handler of its own: it looks at the messages that
// the hosted thumbnails get.
#include "controls/docmanager/documentview/Dvc.h"

#include "controls/thumbnails/ThumbnailMessages.h"
#include "frame/control/EventBridge.h"
#include "frame/control/EventParameters.h"
#include "frame/control/ScopedValue.h"
#include "toolkit/framework/workflow/FileDialogs.h"
#include "toolkit/host/WorkflowHandler.h"

namespace {

constexpr LogChannel traceChannel = LogChannel::DocumentView;

// A document that was made to open a file in has no use once the user has cancelled that.
bool WasOpeningCancelled(IHDocument& document) {
    CComPtr<IWFHandler> handler;
    CComPtr<HM::IWFDescription> workflow;
    if (FAILED(document.GetWorkflowHost(&handler)) || !handler || FAILED(handler->GetWorkflow(&workflow)) ||
        !workflow)
        return false;
    LONG lKind = 0, lStepCount = 0, lStepID = -1, lStep = 0, lState = 0;
    CComBSTR type;
    CComPtr<IWFProcInfo> info;
    return SUCCEEDED(workflow->GetKind(&lKind)) && lKind == HM::WFKIND_BUILTIN &&
           SUCCEEDED(workflow->GetStepCount(&lStepCount)) && lStepCount == 1 &&
           SUCCEEDED(workflow->GetStep(0, &lStepID, &type, &lStep)) && lStep == HM::WF_OPEN &&
           SUCCEEDED(handler->GetProcInfo(&info)) && info && SUCCEEDED(info->GetState(&lState)) &&
           lState == RUN_CANCELLED;
}

} // namespace

CDvc::EntryRef CDvc::FindEntryOfView(HWND hView) {
    const ObjectLock lock(*this);
    for (const EntryRef& entry : m_lstEntries)
        if (entry->IsView(hView))
            return entry;
    return nullptr;
}

// FALSE leaves the message to the thumbnails.
BOOL CDvc::ProcessViewMessage(HWND hView, UINT uMsg, WPARAM wParam, LPARAM lParam, LRESULT& lResult) {
    const EntryRef entry = FindEntryOfView(hView);
    if (!entry)
        return FALSE;
    const CComPtr<IUnknown> hold(GetUnknown());
    const std::shared_ptr<CContainedWindow> view = entry->pView;
    lResult = 0;
    switch (uMsg) {
    case WM_TVC_ENDLOAD:
    case WM_TVC_ENDSAVE:
        lResult = view->DefWindowProc(uMsg, wParam, lParam);
        OnEndLoadSaveDoc(*entry, uMsg == WM_TVC_ENDLOAD);
        return TRUE;
    case WM_TVC_ENDCLOSEDOC:
        OnEndCloseDoc(*entry);
        return TRUE;
    case WM_TVC_SAVEKWYFILENAME: { // the thumbnails answer it with WM_TVC_SAVEDFILENAME
        LPCWSTR pszName = nullptr;
        const auto value = EventValue(EventBridge::EventBeingSent(wParam), HM::EP_SAVEKWY_FILENAME);
        if (value)
            value->GetWide(&pszName);
        const CScopedValue expected(entry->pszSavedName, pszName);
        lResult = view->DefWindowProc(uMsg, wParam, lParam);
        return TRUE;
    }
    case WM_TVC_SAVEDFILENAME:
        OnTitleChanged(*entry, wParam);
        return TRUE;
    case WM_TVC_WFPROCEND:
        OnWFEnd(hView);
        return TRUE;
    case WM_TIMER:
        if (wParam == DVCENTRY::nFlashTimer)
            OnTimer(*entry);
        return wParam == DVCENTRY::nFlashTimer;
    default:
        return FALSE;
    }
}

void CDvc::OnEndLoadSaveDoc(const DVCENTRY& entry, bool bLoaded) {
    TRACE_MESSAGE(Detail, "Dvc.OnEndLoadSaveDoc.");
    if (const CComBSTR title = entry.GetTitle(); title.Length() > 0)
        AnnounceTitle(entry, title);
    if (bLoaded && GetDocIndex(entry.spDocument) >= 0)
        Fire_RegisterDocument(*entry.spDocument);
}

void CDvc::OnEndCloseDoc(const DVCENTRY& entry) {
    TRACE_MESSAGE(Detail, "Dvc.OnEndCloseDoc.");
    Fire_UnregisterDocument(*entry.spDocument);
}

// Anybody can send a window any number; only the path of the event that is under way is read.
void CDvc::OnTitleChanged(const DVCENTRY& entry, WPARAM path) {
    TRACE_MESSAGE(Detail, "Dvc.OnTitleChanged.");
    if (!path || path != WPARAM(entry.pszSavedName))
        return;
    if (const std::u16string name = HM::documentTitle(entry.pszSavedName); !name.empty())
        put_Title(CComVariant(static_cast<IDispatch*>(entry.spDocument.p)), CComBSTR(name.c_str()));
}

void CDvc::OnTimer(DVCENTRY& entry) {
    entry.bFlash = !entry.bFlash;
    InvalidateHeader(GetDocIndex(entry.spDocument));
}

// The document can't be closed from within the workflow's own event.
void CDvc::OnWFEnd(HWND hView) {
    TRACE_MESSAGE(Detail, "Dvc.OnWFEnd.");
    PostMessage(WM_DVC_CLOSEDOC, WPARAM(hView));
}

LRESULT CDvc::OnCloseDoc(UINT uMsg, WPARAM hView, LPARAM lParam, BOOL& bHandled) {
    TRACE_MESSAGE(Detail, "Dvc.OnCloseDoc.");
    if (const EntryRef entry = FindEntryOfView(HWND(hView)); entry && WasOpeningCancelled(*entry->spDocument))
        Remove(GetDocIndex(entry->spDocument), true);
    return 0;
}

// ---- callbacks of the thumbnails, passed on to the host ---------------------------------------------------

HRESULT CDvc::SetMessageString(BSTR MessageString) {
    Fire_SetMessageString(MessageString);
    return S_OK;
}

HRESULT CDvc::SetHelp(VARIANT_BOOL Context, LONG ID) {
    Fire_SetHelp(Context, ID);
    return S_OK;
}

HRESULT CDvc::EnterModal(VARIANT_BOOL* Cancel) {
    Fire_EnterModal(Cancel);
    return S_OK;
}

HRESULT CDvc::LeaveModal() {
    Fire_LeaveModal();
    return S_OK;
}
