// The automation members other than the colours: most pass a call on to the view, four keep a property.
#include "controls/workflow/viewer/Wfvc.h"

constexpr LogChannel traceChannel = LogChannel::WorkflowViewer;

namespace {

bool IsGiven(const char* scope, const char* name, const void* place) {
    if (!place)
        TRACE_MESSAGE(Error, scope, ": ", name, " parameter is invalid!");
    return place != nullptr;
}

// Only the one bit changes; the rest of the word is written back as it was read. `bit` has to
// belong to the word that `which` names. With WS_EX_CLIENTEDGE, 0x200, a style of 0x100 becomes
// 0x300 when set, and 0x300 becomes 0x100 when cleared.
void SetStyleBit(HWND window, int which, DWORD bit, bool set) {
    const DWORD style = DWORD(GetWindowLong(window, which));
    SetWindowLong(window, which, LONG(set ? style | bit : style & ~bit));
}

} // namespace

// Has to be asked before a call through m_ipWFView, which may be empty; the members turn a false
// answer into E_FAIL. Callers that leave out `complaint` get the default text of the declaration.
bool CWfvc::HasView(const char* scope, const char* complaint) const {
    if (!m_ipWFView)
        TRACE_MESSAGE(Error, scope, ": ", complaint);
    return bool(m_ipWFView);
}

// The call to the view is written as the argument `result`, so it is over before this runs, and
// HasView must have been asked earlier still. `operation` serves the trace alone; `result` comes
// back unchanged.
HRESULT CWfvc::Checked(const char* scope, const char* operation, HRESULT result) {
    if (FAILED(result))
        TRACE_MESSAGE(Error, scope, ": function HM::IWFView::", operation, " failed! HRESULT = ", result);
    return result;
}

// ---- passed on to the view ----

HRESULT CWfvc::UpdateUILanguage() {
    TRACE_SCOPE("Wfvc.UpdateUILanguage");
    if (!HasView(trace.m_szName))
        return trace.LogReturn(E_FAIL);
    return trace.LogReturn(Checked(trace.m_szName, "UpdateLanguage", m_ipWFView->UpdateLanguage()));
}

HRESULT CWfvc::SetDefaultColors() {
    TRACE_SCOPE("Wfvc.SetDefaultColors");
    if (!HasView(trace.m_szName))
        return trace.LogReturn(E_FAIL);
    return trace.LogReturn(Checked(trace.m_szName, "SysColorChanged", m_ipWFView->SysColorChanged()));
}

// Any value but 0 counts as true for Partial, so both VARIANT_TRUE, which is -1, and a plain 1
// reach the view as true. The boolean setters below compare with VARIANT_TRUE instead.
HRESULT CWfvc::EnsureStationVisible(LONG StationIndex, VARIANT_BOOL Partial) {
    TRACE_SCOPE("Wfvc.EnsureStationVisible", "StationIndex = %i, Partial = %i", StationIndex, Partial);
    if (!HasView(trace.m_szName))
        return trace.LogReturn(E_FAIL);
    return trace.LogReturn(
        Checked(trace.m_szName, "EnsureStationVisible",
                m_ipWFView->EnsureStationVisible(StationIndex, Partial != VARIANT_FALSE, 0)));
}

HRESULT CWfvc::PopupToolTip(LONG lID) {
    TRACE_SCOPE("Wfvc.PopupToolTip", "lID = %i", lID);
    if (!HasView(trace.m_szName))
        return trace.LogReturn(E_FAIL);
    return trace.LogReturn(Checked(trace.m_szName, "PopupToolTip", m_ipWFView->PopupToolTip(lID)));
}

HRESULT CWfvc::ToggleNode(LONG lID) {
    TRACE_SCOPE("Wfvc.ToggleNode", "lID = %i", lID);
    if (!HasView(trace.m_szName))
        return trace.LogReturn(E_FAIL);
    return trace.LogReturn(Checked(trace.m_szName, "ToggleNode", m_ipWFView->ToggleNode(lID)));
}

HRESULT CWfvc::CollapseAllNodes() {
    TRACE_SCOPE("Wfvc.CollapseAllNodes");
    if (!HasView(trace.m_szName))
        return trace.LogReturn(E_FAIL);
    return trace.LogReturn(Checked(trace.m_szName, "CollapseAllNodes", m_ipWFView->CollapseAllNodes()));
}

HRESULT CWfvc::ExpandAllNodes() {
    TRACE_SCOPE("Wfvc.ExpandAllNodes");
    if (!HasView(trace.m_szName, "IWFView is empty!"))
        return trace.LogReturn(E_FAIL);
    return trace.LogReturn(Checked(trace.m_szName, "ExpandAllNodes", m_ipWFView->ExpandAllNodes()));
}

HRESULT CWfvc::Clear() {
    TRACE_SCOPE("Wfvc.Clear");
    if (!HasView(trace.m_szName))
        return trace.LogReturn(E_FAIL);
    return trace.LogReturn(Checked(trace.m_szName, "RemoveWFDesc", m_ipWFView->RemoveWFDesc()));
}

HRESULT CWfvc::Reload() {
    TRACE_SCOPE("Wfvc.Reload");
    return trace.LogReturn(HasView(trace.m_szName) ? UpdateWFDesc() : E_FAIL);
}

// Each of the three out pointers may be null, and the answer for it is then dropped.
HRESULT CWfvc::HitTest(LONG x, LONG y, EWFVHitTestResult* HitRes, UINT* ItemID, UINT* SubItemID) {
    TRACE_SCOPE("Wfvc.HitTest", "x = %i, y = %i", x, y);
    if (!HasView(trace.m_szName))
        return trace.LogReturn(E_FAIL);
    // The point goes in and the answer comes back in the same structure. The other fields start at
    // 0 and are copied out whatever `result` says, so a caller has to look at the HRESULT first.
    HM::WFVHitTest test{x, y, 0, 0, 0};
    const HRESULT result = m_ipWFView->HitTest(&test);
    if (HitRes)
        *HitRes = EWFVHitTestResult(test.result);
    if (ItemID)
        *ItemID = UINT(test.item);
    if (SubItemID)
        *SubItemID = UINT(test.subItem);
    return trace.LogReturn(result);
}

HRESULT CWfvc::QueryNodeInfo(LONG lID, EInfoType InfoType, BSTR* bstrInfoString) {
    TRACE_SCOPE("Wfvc.QueryNodeInfo", "lID = %i, InfoType = %i", lID, InfoType);
    if (!HasView(trace.m_szName, "IWFView is empty!"))
        return trace.LogReturn(E_FAIL);
    if (!IsGiven(trace.m_szName, "InfoString", bstrInfoString))
        return trace.LogReturn(E_INVALIDARG);
    return trace.LogReturn(
        Checked(trace.m_szName, "QueryNodeInfo", m_ipWFView->QueryNodeInfo(lID, InfoType, bstrInfoString)));
}

// One body for getters that read a LONG from the view: `get` is the method to call, and `name`
// builds the texts for the trace. "StationWidth" gives the scope "Wfvc.get_StationWidth" and the
// operation "GetStationWidth", so `name` has to fit `get`.
HRESULT CWfvc::GetMeasure(const char* name, HRESULT (HM::IWFView::*get)(LONG*), LONG* value) {
    const CStringA scope = CStringA("Wfvc.get_") + name;
    TRACE_SCOPE(scope, "pVal = 0x%x", value);
    if (!HasView(scope))
        return trace.LogReturn(E_FAIL);
    if (!IsGiven(scope, name, value))
        return trace.LogReturn(E_INVALIDARG);
    // Read into a local, so that *value keeps what the caller had when the view fails. Every
    // failure of the view becomes E_FAIL; the code it gave is only in the trace.
    LONG measure = 0;
    if (FAILED(Checked(scope, CStringA("Get") + name, (m_ipWFView.get()->*get)(&measure))))
        return trace.LogReturn(E_FAIL);
    *value = measure;
    return trace.LogReturn(S_OK);
}

HRESULT CWfvc::put_ProcessObjectEvents(VARIANT_BOOL bProcessObjEventsMode) {
    TRACE_SCOPE("Wfvc.put_ProcessObjectEvents", "bProcessObjEventsMode = %i", bProcessObjEventsMode);
    if (!HasView(trace.m_szName))
        return trace.LogReturn(E_FAIL);
    // VARIANT_TRUE is -1, and nothing else turns the mode on: a caller that passes 1 turns it off.
    const HRESULT result = m_ipWFView->SetProcessObjectEventsMode(bProcessObjEventsMode == VARIANT_TRUE);
    if (FAILED(result))
        TRACE_MESSAGE(
            Error,
            "Wfvc.put_ProcessObjectEvents: function SetProcessObjectEventsMode failed! HRESULT = ", result);
    return trace.LogReturn(FAILED(result) ? E_FAIL : S_OK);
}

HRESULT CWfvc::get_ProcessObjectEvents(VARIANT_BOOL* bProcessObjEventsMode) {
    TRACE_SCOPE("Wfvc.get_ProcessObjectEvents", "bProcessObjEventsMode = 0x%x", bProcessObjEventsMode);
    if (!HasView(trace.m_szName))
        return trace.LogReturn(E_FAIL);
    if (!IsGiven(trace.m_szName, "ProcessObjEventsMode", bProcessObjEventsMode))
        return trace.LogReturn(E_INVALIDARG);
    // The view answers with a BOOL of four bytes, while the caller gave room for a VARIANT_BOOL of
    // two. Handing the caller's pointer on would overwrite what lies behind it.
    BOOL process = TRUE;
    if (FAILED(Checked(trace.m_szName, "GetProcessObjectEventsMode",
                       m_ipWFView->GetProcessObjectEventsMode(&process))))
        return trace.LogReturn(E_FAIL);
    *bProcessObjEventsMode = ToVariantBool(process);
    return trace.LogReturn(S_OK);
}

// ---- kept in the control ----

HRESULT CWfvc::put_ViewerMode(EViewerMode eMode) {
    TRACE_SCOPE("Wfvc.put_ViewerMode", "eMode = %i", eMode);
    // Refused before anything is stored or told, so get_ViewerMode goes on giving the former mode.
    if (!m_bProcessObjectEvents) {
        TRACE_MESSAGE(Error, "Wfvc.put_ViewerMode: access to this object denied!");
        return trace.LogReturn(E_ACCESSDENIED);
    }
    const CComPtr<IUnknown> hold(GetUnknown()); // the view reports the change to the host
    // Stored before the view is told: a host that reads ViewerMode while the change is reported
    // gets the new mode. Without a view the mode is just kept, and UpdateColors can hand it on
    // later.
    m_eViewerMode = eMode;
    if (const HM::IP<HM::IWFView> view = m_ipWFView)
        view->SetViewerMode(HM::WFV_RESERVED, HM::WFV_RESERVED, eMode, HM::WFV_RESERVED);
    NotifyChange(DISPID_WFVC_VIEWERMODE);
    return trace.LogReturn(S_OK);
}

HRESULT CWfvc::get_ViewerMode(EViewerMode* eMode) {
    TRACE_SCOPE("Wfvc.get_ViewerMode", "eMode = 0x%x", eMode);
    if (!IsGiven(trace.m_szName, "ViewerMode", eMode))
        return trace.LogReturn(E_POINTER);
    *eMode = m_eViewerMode;
    return trace.LogReturn(S_OK);
}

HRESULT CWfvc::put_BorderVisible(VARIANT_BOOL Visible) {
    TRACE_SCOPE("Wfvc.put_BorderVisible", "Visible = %i", Visible);
    m_bBorderVisible = Visible;
    if (RECT place; m_hWnd && GetWindowRect(&place)) {
        SetStyleBit(m_hWnd, GWL_EXSTYLE, WS_EX_CLIENTEDGE, Visible == VARIANT_TRUE);
        // A change of size makes the window compute its frame anew.
        constexpr UINT sizeOnly = SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE;
        // Shrinks to 0 by 0 unpainted, then goes back to the size measured before: a window from
        // 100 to 500 across and 50 to 350 down is given 400 by 300. SWP_NOMOVE makes the zero
        // position count for nothing.
        SetWindowPos(nullptr, 0, 0, 0, 0, sizeOnly | SWP_NOREDRAW);
        SetWindowPos(nullptr, 0, 0, place.right - place.left, place.bottom - place.top, sizeOnly);
    }
    NotifyChange(DISPID_BORDERVISIBLE);
    return trace.LogReturn(S_OK);
}

HRESULT CWfvc::get_BorderVisible(VARIANT_BOOL* Visible) {
    TRACE_SCOPE("Wfvc.get_BorderVisible", "Visible = 0x%x", Visible);
    if (!IsGiven(trace.m_szName, "Visible", Visible))
        return trace.LogReturn(E_POINTER);
    // With a view the member is refreshed from the window's style, so a style changed by other
    // means is reported too. Without one the last value put is given back.
    if (m_ipWFView)
        m_bBorderVisible = ToVariantBool((GetExStyle() & WS_EX_CLIENTEDGE) != 0);
    *Visible = m_bBorderVisible;
    return trace.LogReturn(S_OK);
}

HRESULT CWfvc::put_TabStop(VARIANT_BOOL TabStop) {
    TRACE_SCOPE("Wfvc.put_TabStop", "TabStop = %i", TabStop);
    m_bTabStop = TabStop;
    if (m_ipWFView)
        SetStyleBit(m_hWnd, GWL_STYLE, WS_TABSTOP, TabStop == VARIANT_TRUE);
    NotifyChange(DISPID_TABSTOP);
    return trace.LogReturn(S_OK);
}

HRESULT CWfvc::get_TabStop(VARIANT_BOOL* TabStop) {
    TRACE_SCOPE("Wfvc.get_TabStop", "TabStop = 0x%x", TabStop);
    if (!IsGiven(trace.m_szName, "TabStop", TabStop))
        return trace.LogReturn(E_POINTER);
    if (m_ipWFView)
        m_bTabStop = ToVariantBool((GetStyle() & WS_TABSTOP) != 0);
    *TabStop = m_bTabStop;
    return trace.LogReturn(S_OK);
}

// The value is kept even when this fails, and reaches the view once there is one.
HRESULT CWfvc::put_ElasticStations(VARIANT_BOOL bElasticMode) {
    TRACE_SCOPE("Wfvc.put_ElasticStations", "bElasticMode = %i", bElasticMode);
    m_bElasticMode = bElasticMode;
    // The order matters: the call through m_ipWFView is made only after HasView has said yes.
    // Listeners are told only when the view took the mode.
    if (!HasView(trace.m_szName) || FAILED(Checked(trace.m_szName, "SetElasticMode",
                                                   m_ipWFView->SetElasticMode(bElasticMode == VARIANT_TRUE))))
        return trace.LogReturn(E_FAIL);
    NotifyChange(DISPID_WFVC_ELASTICSTATIONS);
    return trace.LogReturn(S_OK);
}

HRESULT CWfvc::get_ElasticStations(VARIANT_BOOL* bElasticMode) {
    TRACE_SCOPE("Wfvc.get_ElasticStations", "bElasticMode = 0x%x", bElasticMode);
    if (!IsGiven(trace.m_szName, "ElasticMode", bElasticMode))
        return trace.LogReturn(E_FAIL);
    *bElasticMode = m_bElasticMode;
    return trace.LogReturn(S_OK);
}

// ---- stored ----

HRESULT CWfvc::IPersistStreamInit_Save(IStream* pStream, BOOL fClearDirty, const ATL_PROPMAP_ENTRY* pMap) {
    // The records are what the base class stores, so they are filled from the colours first;
    // without this step the stream would get the records of an earlier save or load.
    std::ranges::transform(m_colors, m_colorRecords.begin(), &CCustomColor::ToRecord);
    return IPersistStreamInitImpl::IPersistStreamInit_Save(pStream, fClearDirty, pMap);
}

HRESULT CWfvc::IPersistStreamInit_Load(IStream* pStream, const ATL_PROPMAP_ENTRY* pMap) {
    TRACE_SCOPE("Wfvc.IPersistStreamInit_Load");
    std::ranges::transform(m_colors, m_colorRecords.begin(), &CCustomColor::ToRecord); // for a short stream
    const HRESULT result = IPersistStreamInitImpl::IPersistStreamInit_Load(pStream, pMap);
    // Done even after a failure, so that colours read before it are kept in m_colors.
    for (size_t i = 0; i < colorCount; ++i)
        m_colors[i].FromRecord(m_colorRecords[i]);
    if (FAILED(result)) {
        TRACE_MESSAGE(Error, "Wfvc.IPersistStreamInit_Load: failed! HRESULT = ", result);
        return trace.LogReturn(E_FAIL);
    }
    // Hands the loaded values to the window and the view and tells listeners. A failed load does
    // not get here, and so leaves the view as it was.
    UpdateColors();
    return trace.LogReturn(S_OK);
}
