#include "frame/pages/DocumentBinding.h"

#include "frame/control/AttachedDocument.h"
#include "frame/control/EventParameters.h"
#include "frame/pages/DocumentPages.h"

HM::IP<HM::IWFDescription> GetWorkflow(const HM::IP<HM::IHollowmere>& root) {
    HM::IP<HM::IPropertyStore> properties;
    HM::IP<HM::IWFDescription> workflow;
    if (!root || FAILED(root->GetPropertyStore(properties.Out())) ||
        FAILED(properties->GetObject(HM::PROP_WORKFLOW, workflow.Reset())) || FAILED(workflow.query()))
        return {};
    return workflow;
}

HM::IP<HM::IWFActivity> GetActivity(const HM::IP<HM::IHollowmere>& root, LONG nIndex) {
    const HM::IP<HM::IWFDescription> workflow = GetWorkflow(root);
    HM::IP<HM::IWFActivity> activity;
    if (!workflow || FAILED(workflow->GetActivity(nIndex, activity.Reset())) || FAILED(activity.query()))
        return {};
    return activity;
}

bool IsWorkflowRunning(IHDocument* document) {
    const CComPtr<IHDocument> kept = document; // a view may be detached meanwhile
    CComPtr<IWFHandler> handler;
    VARIANT_BOOL running = VARIANT_FALSE;
    if (kept && SUCCEEDED(kept->GetWorkflowHost(&handler)) && handler)
        handler->IsRunning(&running);
    return running == VARIANT_TRUE;
}

// ---- the document -----------------------------------------------------------------------------------------

HRESULT CDocumentBinding::TakeRootOfHost() {
    m_pHollowmere.Release();
    return GetRootOfHost(m_pIHDocument, m_pHollowmere);
}

HRESULT CDocumentBinding::TakeDocumentOfRoot() {
    m_pQvIDocument.Release();
    return GetDocumentOfRoot(m_pHollowmere, m_pQvIDocument);
}

void CDocumentBinding::TakeDocument(const CFrameworkEvent& event) {
    if (const auto value = EventValue(event, HM::EPN_DOCUMENT))
        m_pQvIDocument = ObjectOf<HM::IDocument>(value);
}

CString CDocumentBinding::GetApplicationName() const {
    HM::IP<HM::IPropertyStore> properties;
    const WCHAR* name = u"";
    if (m_pHollowmere && SUCCEEDED(m_pHollowmere->GetPropertyStore(properties.Out())))
        properties->GetString(HM::PROP_APPNAME, &name);
    return name;
}

// ---- the workflow -----------------------------------------------------------------------------------------

HM::IP<HM::IWFActivity> CDocumentBinding::GetRunningActivity(const CFrameworkEvent& event) const {
    return GetActivity(m_pHollowmere, EventLong(event, HM::EPN_ACTINDEX, -1));
}

CComPtr<IWFHandler> CDocumentBinding::GetWFHandler() const {
    CComPtr<IWFHandler> handler;
    if (const CComPtr<IHDocument> document = m_pIHDocument)
        document->GetWorkflowHost(&handler);
    return handler;
}

CComPtr<IWFProcInfo> CDocumentBinding::GetWFProcInfo() const {
    CComPtr<IWFProcInfo> info;
    if (const auto handler = GetWFHandler())
        handler->GetProcInfo(&info);
    return info;
}

bool CDocumentBinding::IsWFRunning() const { return IsWorkflowRunning(m_pIHDocument); }

bool CDocumentBinding::IsWFActBusy(const CComBSTR& clsid, const CComBSTR& iid) const {
    VARIANT_BOOL busy = VARIANT_FALSE;
    if (const auto info = GetWFProcInfo())
        info->IsBusy(clsid, iid, 0, &busy);
    return busy == VARIANT_TRUE;
}

bool CDocumentBinding::IsWFActPageBusy(LONG nPageIndex) const {
    VARIANT_BOOL shown = VARIANT_FALSE;
    if (const auto info = GetWFProcInfo())
        info->IsPageInTask(nPageIndex, &shown);
    return shown == VARIANT_TRUE;
}

LONG CDocumentBinding::GetWFActState() const {
    LONG state = 0;
    if (const auto info = GetWFProcInfo())
        info->GetState(&state);
    return state;
}

// ---- the view's own events --------------------------------------------------------------------------------

void CDocumentBinding::ActivateEventSource(const char* source, const char* instanceFormat,
                                           std::initializer_list<const char*> events, const char* scope) {
    const LogChannel traceChannel = m_log.channel;
    HM::IP<HM::IEventManager> manager;
    HRESULT found = m_pHollowmere ? m_pHollowmere->GetEventManager(manager.Reset()) : E_FAIL;
    if (SUCCEEDED(found))
        found = manager.query();

    HRESULT result = found;
    for (const char* event : events)
        if (SUCCEEDED(result))
            result = manager->RegisterEventTemplate(source, event);
    if (FAILED(result))
        TRACE_MESSAGE(Error, scope, ": REGISTER_EVENT_TEMPLATE failed! HRESULT = ", result);

    result = FAILED(found) ? found
                           : manager->ActivateEventSource(source, EventBridge::NameFor(instanceFormat, this),
                                                          m_pEventSource.Out());
    if (FAILED(result))
        TRACE_MESSAGE(Error, scope, ": ACTIVATE_EVENT_SOURCE failed! HRESULT = ", result);
}

void CDocumentBinding::FireEvent(const char* name) {
    const HM::IP<HM::IEventSource> source = m_pEventSource; // a listener may attach another document
    CFrameworkEvent event;
    if (source && SUCCEEDED(source->CreateEvent(name, event.Out())))
        source->FireEvent(event.get(), 0);
}
