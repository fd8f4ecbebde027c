/*
 * Answers questions about a document's workflow through two pointers. The root gives the factory,
 * the workflow description and the properties; the state object, which Initialize creates,
 * activates and ties to that description, answers for the run. Each query tests its pointer first,
 * so it may be called before Initialize and after UnInitialize.
 */
#include "editor/shell/MyWFHelper.h"

#include "frame/pages/DocumentBinding.h"

constexpr LogChannel traceChannel = LogChannel::Editor;

namespace {

constexpr LONG CURRENT_POSITION = -2; // for IWFDescription::FindActivity

// The property holds a handle as a LONG. INT_PTR extends the sign, so in a 64-bit process
// 0x80001234 becomes 0xFFFFFFFF80001234. A missing property gives a null window.
HWND AsWindow(std::optional<LONG> handle) { return reinterpret_cast<HWND>(INT_PTR(handle.value_or(0))); }

} // namespace

// May be called again for another root. The parameter is a pointer of its own, so UnInitialize can
// release the same root without ending it here.
BOOL CMyWFHelper::Initialize(HM::IP<HM::IHollowmere> pIHollowmere) {
    UnInitialize();
    m_pIHollowmere = std::move(pIHollowmere);
    const auto factory = GetDLMMgr();
    if (!factory)
        return FALSE;

    // Each step needs the one before, and the chain stops at the first failure. The root is kept
    // even then, so the questions that need only the root still work.
    const char* failure = nullptr;
    if (FAILED(factory->CreateInstance(HM::CLSID_QVSteps, HM::IID_QVWFState,
                                       reinterpret_cast<void**>(m_pIQVWFState.Out()))))
        failure = "CreateInstance(CLSID_QVSteps, IID_QVWFState)";
    else if (FAILED(m_pIQVWFState->Activate(m_pIHollowmere)))
        failure = "function HM::IQVWFState::Activate";
    else if (FAILED(m_pIQVWFState->SetCurrentWFD(GetWFDesc())))
        failure = "function HM::IQVWFState::SetCurrentWFD";
    if (failure)
        TRACE_MESSAGE(Error, "MyWFHelper.Initialize: ", failure, " failed");
    return !failure;
}

void CMyWFHelper::UnInitialize() {
    // Deactivate has to come while the state object is still held, and before the root is let go.
    if (m_pIQVWFState)
        m_pIQVWFState->Deactivate();
    m_pIQVWFState.Release();
    m_pIHollowmere.Release();
}

// ---- the root ----

HM::IP<HM::IDLMManager> CMyWFHelper::GetDLMMgr() const {
    HM::IP<HM::IDLMManager> factory;
    if (m_pIHollowmere)
        m_pIHollowmere->GetDLMManager(factory.Out());
    return factory;
}

HM::IP<HM::IWFDescription> CMyWFHelper::GetWFDesc() const { return GetWorkflow(m_pIHollowmere); }

std::optional<LONG> CMyWFHelper::GetProperty(const char* name) const {
    HM::IP<HM::IPropertyStore> properties;
    LONG value = 0;
    if (m_pIHollowmere && m_pIHollowmere->GetPropertyStore(properties.Out()) == S_OK &&
        properties->GetLong(name, &value) == S_OK)
        return value;
    return std::nullopt;
}

HWND CMyWFHelper::GetAppWindow() const { return AsWindow(GetProperty(HM::PROP_APPWINDOW)); }
HWND CMyWFHelper::GetOleWindow() const { return AsWindow(GetProperty(HM::PROP_OLEWINDOW)); }

// ---- the run ----

BOOL CMyWFHelper::IsBusy() const {
    BYTE busy = 0;
    return m_pIQVWFState && SUCCEEDED(m_pIQVWFState->IsBusy(&busy)) && busy;
}

LONG CMyWFHelper::QueryState() const {
    LONG state = 0;
    if (m_pIQVWFState)
        m_pIQVWFState->GetState(&state, nullptr);
    return state;
}

BOOL CMyWFHelper::IsStepActive(const CStepKind& kind) const {
    BYTE active = 0;
    return m_pIQVWFState &&
           SUCCEEDED(m_pIQVWFState->IsStepActive(kind.activityClass, kind.activityInterface, &active)) &&
           active;
}

BOOL CMyWFHelper::IsPagePending(LONG nPage) const {
    BYTE pending = 0;
    return m_pIQVWFState && SUCCEEDED(m_pIQVWFState->QueryPage(nPage, &pending)) && pending;
}

// The factory translates the two GUIDs into a type code, and the description is searched for that
// code. The root is enough for this; the state object is not asked.
HM::IP<HM::IWFActivity> CMyWFHelper::GetStep(const CStepKind& kind) const {
    const auto workflow = GetWFDesc();
    const auto factory = workflow ? GetDLMMgr() : nullptr;
    LONG code = 0;
    HM::IP<HM::IWFActivity> activity;
    if (!factory || FAILED(factory->GetTypeCode(kind.activityClass, kind.activityInterface, &code)) ||
        workflow->FindActivity(CURRENT_POSITION, code, activity.Reset()) != S_OK || FAILED(activity.query()))
        return {};
    return activity;
}

LONG CMyWFHelper::GetStepState(const CStepKind& kind) const {
    LONG state = 0;
    if (const auto activity = GetStep(kind))
        activity->GetState(&state);
    return state;
}
