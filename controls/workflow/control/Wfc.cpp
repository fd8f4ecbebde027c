// Attaching to the engine, and running the assistant.
#include "controls/workflow/control/Wfc.h"

#include "frame/control/Platform.h"
#include "toolkit/framework/Ids.h"
#include "toolkit/host/HostDocument.h"

constexpr LogChannel traceChannel = LogChannel::Workflow;

namespace {

// Makes a window the owner of the framework's dialogs for a while. Where there was no owner before, it stays.
// An inherited one is only covered: it may change meanwhile, and later.
class COwnerWindow {
public:
    COwnerWindow(HM::IHollowmere* root, LONG window) {
        // Without a window or a property store nothing is changed; both flags stay false and the
        // destructor does nothing.
        if (!window || FAILED(root->GetPropertyStore(m_ipStore.Out())))
            return;
        // The former value must be read before AddLong, which would otherwise hide it. Only S_OK
        // counts as found, not other success codes.
        m_bRestore = m_ipStore->GetLong(HM::PROP_APPWINDOW, &m_lFormer) == S_OK;
        m_bCovers = m_ipStore->AddLong(HM::PROP_APPWINDOW, window) == S_OK;
        if (!m_bCovers)
            m_ipStore->SetLong(HM::PROP_APPWINDOW, window);
    }
    ~COwnerWindow() {
        // Say the former owner was 500 and the new one is 700. If AddLong put 700 on top, removing
        // it uncovers 500, or whatever has replaced it since; if 700 was written by SetLong, 500
        // is written back.
        if (m_bRestore && m_bCovers)
            m_ipStore->PutObject(HM::PROP_APPWINDOW, nullptr); // removes it
        else if (m_bRestore)
            m_ipStore->SetLong(HM::PROP_APPWINDOW, m_lFormer);
    }
    // A copy would restore the owner a second time.
    COwnerWindow(const COwnerWindow&) = delete;
    COwnerWindow& operator=(const COwnerWindow&) = delete;

private:
    // Its own reference, so that the owner can be restored even if the control has been detached
    // meanwhile.
    HM::IP<HM::IPropertyStore> m_ipStore;
    LONG m_lFormer = 0;
    bool m_bRestore = false;
    bool m_bCovers = false;
};

} // namespace

// The event calls the method directly and needs no window, which is why Attach registers with a
// null one.
const __event_info_class<CWfc> CWfc::m_eventTable[] = {
    {HM::ESN_WORKFLOWASSISTANT, HM::EN_VALIDATEWORKFLOW, &CWfc::OnValidateWF, EventDelivery::Direct},
    {},
};

CWfc::CWfc() {
    TRACE_SCOPE("CWfc.CWfc");
    m_bShowStep.fill(VARIANT_TRUE);
}

CWfc::~CWfc() { TRACE_MESSAGE(Info, "CWfc.~CWfc Return ", 0); }

void CWfc::FinalRelease() {
    CBasicControl::FinalRelease();
    Detach();
}

HRESULT CWfc::Attach(IUnknown* Engine) {
    TRACE_SCOPE("Wfc.Attach", "Engine = 0x%x", Engine);
    // Both interfaces are fetched before Detach, which drops the control's own reference to what
    // may be the same engine. A null Engine thus detaches the control and returns E_FAIL.
    const CComQIPtr<IEngine> engine(Engine);
    const CComQIPtr<IRootAccess> access(Engine);
    // Keeps the control alive until the end, even if the host lets go of it during one of the
    // calls below.
    const CComPtr<IUnknown> hold(GetUnknown());
    Detach();
    // Set before GetRoot is called, so that a Detach, or an Attach to another engine, from within
    // that call shows up as a difference afterwards.
    m_spEngine = engine.p;
    HM::IP<HM::IHollowmere> root;
    const bool found = access && SUCCEEDED(access->GetRoot(root.Reset())) && SUCCEEDED(root.query());
    if (!found || m_spEngine.p != engine.p) { // the host may have detached the control inside the call
        TRACE_MESSAGE(Error, "Wfc.Attach: failed!");
        return trace.LogReturn(E_FAIL);
    }
    m_ipHollowmere = root;
    // The name contains this object's address, which keeps several controls in one process apart.
    m_events.Register(m_ipHollowmere.get(), this, nullptr, EventBridge::NameFor("EHN_WFC_%d", this),
                      "Wfc.Attach");
    return trace.LogReturn(CreateWFMgr());
}

HRESULT CWfc::Detach() {
    TRACE_SCOPE("Wfc.Detach");
    // The manager and the events go before the root that they were obtained through. Attach also
    // calls this on a control that was never attached, so it must work with nothing to release.
    m_ipWFManager.Release();
    m_events.Release("Wfc.Detach");
    m_ipHollowmere.Release();
    m_spEngine.Release();
    return trace.LogReturn(S_OK);
}

HRESULT CWfc::CreateWFMgr() {
    TRACE_SCOPE("Wfc.CreateWFMgr");
    if (!m_ipHollowmere) {
        TRACE_MESSAGE(Error, "Wfc.CreateWFMgr: failed!");
        return trace.LogReturn(E_FAIL);
    }
    HM::IP<HM::IDLMManager> factory;
    if (const HRESULT result = m_ipHollowmere->GetDLMManager(factory.Out()); FAILED(result)) {
        TRACE_MESSAGE(Error, "Wfc.CreateWFMgr: function GetDLMManager failed! HRESULT = ", result);
        return trace.LogReturn(result);
    }
    // A call may succeed and still hand back nothing; without this test the next call would go
    // through a null pointer. The manager is tested in the same way below.
    if (!factory) {
        TRACE_MESSAGE(Error, "Wfc.CreateWFMgr: IDLMManager object is empty!");
        return trace.LogReturn(E_FAIL);
    }
    const HRESULT result = factory->CreateInstance(HM::CLSID_WorkflowMgr, HM::IID_WFManager,
                                                   reinterpret_cast<void**>(m_ipWFManager.Out()));
    if (FAILED(result)) {
        TRACE_MESSAGE(
            Error,
            "Wfc.CreateWFMgr: CreateInstance(CLSID_WorkflowMgr, IID_WFManager) failed! HRESULT = ", result);
        return trace.LogReturn(result);
    }
    if (!m_ipWFManager) {
        TRACE_MESSAGE(Error, "Wfc.CreateWFMgr: IWFManager object is empty!");
        return trace.LogReturn(E_FAIL);
    }
    return trace.LogReturn(S_OK);
}

HRESULT CWfc::put_ParentWindowHandle(LONG* Handle) {
    TRACE_SCOPE("Wfc.put_ParentWindowHandle", "Handle = 0x%x", Handle);
    // The pointer is itself the window handle and is never read through. Windows handles fit in 32
    // bits, so nothing is lost. Null gives 0, and the framework's owner window is then left alone.
    m_lParentWindow = LONG(reinterpret_cast<LONG_PTR>(Handle));
    CFirePropNotifyEvent::FireOnChanged(GetUnknown(), DISPID_WFC_PARENTWINDOWHANDLE);
    return trace.LogReturn(S_OK);
}

HRESULT CWfc::CreateWorkflow(BSTR WFFile) {
    TRACE_SCOPE("Wfc.CreateWorkflow", "WFFile = %ws", WFFile);
    return trace.LogReturn(RunAssistant("Wfc.CreateWorkflow", WFFile, [&](HM::IWFManager& manager) {
        return manager.CreateWorkflow(WFFile, {}, 0);
    }));
}

HRESULT CWfc::ModifyWorkflow(BSTR WFFile) {
    TRACE_SCOPE("Wfc.ModifyWorkflow", "WFFile = %ws", WFFile);
    const HRESULT result = ModifyWorkflowEx(WFFile, 0);
    if (FAILED(result))
        TRACE_MESSAGE(Error, "Wfc.ModifyWorkflow: failed! HRESULT = ", result);
    return trace.LogReturn(result);
}

HRESULT CWfc::ModifyWorkflowEx(BSTR WFFile, LONG lFirstStepIndex) {
    TRACE_SCOPE("Wfc.ModifyWorkflowEx", "WFFile = %ws, lFirstStepIndex = %i", WFFile, lFirstStepIndex);
    return trace.LogReturn(RunAssistant("Wfc.ModifyWorkflowEx", WFFile, [&](HM::IWFManager& manager) {
        // The step index counts from 0, the value that ModifyWorkflow passes.
        return manager.ModifyWorkflow(WFFile, 1, 0, m_lEditMode, lFirstStepIndex);
    }));
}

HRESULT CWfc::RunAssistant(const char* scope, BSTR WFFile,
                           const std::function<HRESULT(HM::IWFManager&)>& run) {
    // A control that isn't attached answers E_FAIL even when the file name is null too. A null
    // name is refused, although COM usually treats it like an empty string; an empty one passes.
    if (!m_ipWFManager || !m_ipHollowmere) {
        TRACE_MESSAGE(Error, scope, ": failed!");
        return E_FAIL;
    }
    if (!WFFile) {
        TRACE_MESSAGE(Error, scope, ": WFFile parameter is NULL!");
        return E_INVALIDARG;
    }
    // The host may detach or release the control while the assistant is open.
    const CComPtr<IUnknown> hold(GetUnknown());
    // Detach releases the member, so the run keeps a reference of its own.
    const HM::IP<HM::IWFManager> manager = m_ipWFManager;
    // Lasts until the function returns, so the former owner comes back on failure as well.
    const COwnerWindow owner(m_ipHollowmere.get(), m_lParentWindow);
    // Initialize is called for each run, as it gets the folder of that run's file. If it fails,
    // the assistant isn't opened and its error is returned.
    HRESULT result =
        manager->Initialize(m_ipHollowmere, ground::splitPath(WFFile).folder.c_str(), nullptr, 0);
    if (SUCCEEDED(result))
        result = run(*manager.get());
    if (FAILED(result))
        TRACE_MESSAGE(Error, scope, ": failed! HRESULT = ", result);
    return result;
}
