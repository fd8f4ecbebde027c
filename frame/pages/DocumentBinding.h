// The references that a view holds to its document, and the queries that all views make. Views inherit it
// through CDocumentView.
#pragma once

#include "frame/control/EventBridge.h"
#include "toolkit/framework/Document.h"
#include "toolkit/framework/Workflow.h"
#include "toolkit/host/HostDocument.h"
#include "toolkit/host/WorkflowHandler.h"

#include <initializer_list>

// The workflow of a root, and one of its activities; empty when there is none.
HM::IP<HM::IWFDescription> GetWorkflow(const HM::IP<HM::IHollowmere>& root);
HM::IP<HM::IWFActivity> GetActivity(const HM::IP<HM::IHollowmere>& root, LONG nIndex);
bool IsWorkflowRunning(IHDocument* document); // false without one

class CDocumentBinding {
protected:
    explicit CDocumentBinding(CLogName log) : m_log(log) {}
    ~CDocumentBinding() = default;

    // ---- the document ----
    HRESULT TakeRootOfHost();     // m_pHollowmere from m_pIHDocument; E_ABORT when that has changed meanwhile
    HRESULT TakeDocumentOfRoot(); // m_pQvIDocument from m_pHollowmere
    void TakeDocument(const CFrameworkEvent& event); // switches to the document that the event names, if any
    CString GetApplicationName() const;              // the caption of message boxes

    // ---- the workflow ----
    HM::IP<HM::IWFActivity> GetRunningActivity(const CFrameworkEvent& event) const; // that the event is about
    // These ask the host document; without one nothing runs.
    CComPtr<IWFHandler> GetWFHandler() const;
    CComPtr<IWFProcInfo> GetWFProcInfo() const;
    bool IsWFRunning() const;
    bool IsWFActBusy(const CComBSTR& clsid, const CComBSTR& iid) const; // a task of that kind is open
    bool IsWFActPageBusy(LONG nPageIndex) const;                        // the open task may show the page
    LONG GetWFActState() const;                                         // RUN_x, 0 when it can't be read

    // ---- the view's own events ----
    // Failures are logged under `scope`; the view then fires nothing.
    void ActivateEventSource(const char* source, const char* instanceFormat,
                             std::initializer_list<const char*> events, const char* scope);
    void FireEvent(const char* name); // without parameters

    const CLogName m_log;
    CComPtr<IHDocument> m_pIHDocument;     // null for views that are given the root alone
    HM::IP<HM::IHollowmere> m_pHollowmere; // the root of the document's framework, while attached
    HM::IP<HM::IDocument> m_pQvIDocument;
    HM::IP<HM::IEventSource> m_pEventSource;
};
