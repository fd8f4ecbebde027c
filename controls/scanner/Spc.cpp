#include "controls/scanner/Spc.h"

#include "controls/scanner/SPCCompleteDlg.h"
#include "controls/scanner/SPCPropertySheet.h"
#include "controls/scanner/ScannerTrace.h"
#include "frame/control/PropertyTable.h"
#include "frame/control/UIResource.h"
#include "toolkit/host/HostDocument.h"

#include <algorithm>

namespace {

const CSpcSwitch& SwitchOf(DISPID id) { return *std::ranges::find(g_SpcSwitches, id, &CSpcSwitch::id); }

template <class T>
HRESULT GetProperty(const char* name, const char* argument, const char* label, T value, T* pValue) {
    const CAccessorTrace trace({"Spc", traceChannel}, ".get_", name);
    trace.EnterGet(argument, pValue);
    if (!pValue) {
        trace.InvalidPointer(nullptr);
        return trace.Return(E_INVALIDARG);
    }
    *pValue = value;
    trace.Value(LogToken::Info, label, value);
    return trace.Return(S_OK);
}

// Null when the scanner has no engine.
CComPtr<HM::IHollowmere> RootOf(IScanner& scanner) {
    CComPtr<IUnknown> pEngine, pRoot;
    scanner.GetEngine(&pEngine);
    if (const CComQIPtr<IRootAccess> pAccess(pEngine); pAccess)
        pAccess->GetRoot(&pRoot);
    return CComQIPtr<HM::IHollowmere>(pRoot);
}

} // namespace

CSpc::CSpc() {
    TRACE_SCOPE("CSpc.CSpc");
    m_bWindowOnly = false;
}

CSpc::~CSpc() { TRACE_MESSAGE(Info, "CSpc.~CSpc Return ", 0); }

HRESULT CSpc::OnAmbientPropertyChange(DISPID id) {
    TRACE_MESSAGE(Detail, "Spc.OnAmbientPropertyChange.");
    if (id == DISPID_AMBIENT_BACKCOLOR)
        SetBackgroundColorFromAmbient();
    return S_OK;
}

// ---- the scanner ----

HRESULT CSpc::Attach(IUnknown* Scanner) {
    TRACE_SCOPE("Spc.Attach", "Scanner = 0x%x", Scanner);
    if (!Scanner) {
        TRACE_MESSAGE(Error, "Spc.Attach: invalid parameter!");
        return trace.LogReturn(E_INVALIDARG);
    }
    const CComQIPtr<IScanner> pScanner(Scanner);
    if (!pScanner) {
        TRACE_MESSAGE(Error, "Spc.Attach: QueryInterface(IID_IScanner) failed!");
        return trace.LogReturn(E_INVALIDARG);
    }
    const CComPtr<IUnknown> hold(GetUnknown());
    Detach();
    m_pScanner = pScanner;
    VARIANT_BOOL bInitialized = VARIANT_FALSE;
    pScanner->IsInitialized(&bInitialized);
    if (const HRESULT result = bInitialized ? S_OK : pScanner->Init(/*reserved*/ 0, CComBSTR(u""));
        FAILED(result)) {
        if (m_pScanner == pScanner) // else the host has attached another one meanwhile
            Detach();
        TRACE_MESSAGE(Error, "Spc.Attach: function Init failed! HRESULT = ", result);
        return trace.LogReturn(result);
    }
    return trace.LogReturn(S_OK);
}

HRESULT CSpc::Detach() {
    TRACE_SCOPE("Spc.Detach");
    m_pScanner.Release();
    return trace.LogReturn(S_OK);
}

// The host may detach or release the control while the window is open, so the call holds both.
HRESULT CSpc::ShowCtrl(LONG_PTR hParentHWND) {
    TRACE_SCOPE("Spc.ShowCtrl", "ParentHWND = 0x%x", DWORD(hParentHWND));
    AFX_MANAGE_STATE(AfxGetStaticModuleState())
    const CComPtr<IUnknown> hold(GetUnknown());
    const CComPtr<IScanner> pScanner = m_pScanner;
    if (!pScanner) {
        TRACE_MESSAGE(Error, "Spc.ShowCtrl: IScanner object is invalid!");
        return trace.LogReturn(E_FAIL);
    }
    if (!hParentHWND) {
        TRACE_MESSAGE(Error, "Spc.ShowCtrl: hParentHWND parameter is invalid!");
        return trace.LogReturn(E_INVALIDARG);
    }
    CScannerSettings settings(*pScanner, m_eUnit);
    settings.LoadSettings();
    FollowUILanguage(RootOf(*pScanner));

    pScanner->BeginSettingsUI();
    CWnd* const pParent = CWnd::FromHandle(reinterpret_cast<HWND>(hParentHWND));
    const INT_PTR nResult =
        m_bTabbed == VARIANT_TRUE
            ? CSPCPropertySheet(settings, IDS_SPC_CAPTION, pParent).DoModal(GetCtrlsMask())
            : CSPCCompleteDlg(settings, GetCtrlsMask(), pParent).DoModal();
    if (nResult != IDOK) // Cancel, or the window was destroyed from outside
        settings.RestoreOriginalSettings();
    pScanner->EndSettingsUI();
    return trace.LogReturn(nResult == IDOK ? S_OK : S_FALSE);
}

// ---- properties ----

DWORD CSpc::GetCtrlsMask() const {
    DWORD dwMask = 0;
    for (const CSpcSwitch& show : g_SpcSwitches)
        if (this->*show.pFlag)
            dwMask |= show.item;
    return dwMask;
}

HRESULT CSpc::PutShow(DISPID id, VARIANT_BOOL bShow) {
    const CAccessorTrace trace({"Spc", traceChannel}, ".put_", SwitchOf(id).name);
    trace.EnterPut("Show", bShow);
    if (std::exchange(this->*SwitchOf(id).pFlag, bShow) != bShow)
        NotifyChanged(id);
    return trace.Return(S_OK);
}

HRESULT CSpc::GetShow(DISPID id, VARIANT_BOOL* bShow) {
    return GetProperty(SwitchOf(id).name, "Show", "bShow", this->*SwitchOf(id).pFlag, bShow);
}

HRESULT CSpc::put_MultiPageInterface(VARIANT_BOOL bTabbed) {
    TRACE_SCOPE("Spc.put_MultiPageInterface", "Tabbed = %i", int(bTabbed));
    m_bTabbed = bTabbed;
    NotifyChanged(DISPID_SPC_MULTIPAGEINTERFACE);
    return trace.LogReturn(S_OK);
}

HRESULT CSpc::get_MultiPageInterface(VARIANT_BOOL* bTabbed) {
    return GetProperty("MultiPageInterface", "Tabbed", "bTabbed", m_bTabbed, bTabbed);
}

HRESULT CSpc::put_MeasurementUnits(eUnitType eUnit) {
    TRACE_SCOPE("Spc.put_MeasurementUnits", "eUnitType = %i", int(eUnit));
    if (eUnit == m_eUnit)
        return trace.LogReturn(S_OK);
    if (eUnit != UT_INCHES && eUnit != UT_CENTIMETERS) {
        TRACE_MESSAGE(Error, "Spc.put_MeasurementUnits: invalid parameter!");
        return trace.LogReturn(E_INVALIDARG);
    }
    m_eUnit = eUnit;
    NotifyChanged(DISPID_SPC_MEASUREMENTUNITS);
    return trace.LogReturn(S_OK);
}

HRESULT CSpc::get_MeasurementUnits(eUnitType* eUnit) {
    return GetProperty("MeasurementUnits", "Unit", "eUnitType", m_eUnit, eUnit);
}

HRESULT CSpc::IPersistStreamInit_Load(IStream* pStream, const ATL_PROPMAP_ENTRY* pMap) {
    TRACE_MESSAGE(Info, "Spc.IPersistStreamInit_Load.");
    const HRESULT result = IPersistStreamInitImpl<CSpc>::IPersistStreamInit_Load(pStream, pMap);
    if (FAILED(result)) {
        TRACE_MESSAGE(Error, "Spc.IPersistStreamInit_Load: failed! HRESULT = ", result);
        return E_FAIL;
    }
    const CComPtr<IUnknown> hold(GetUnknown());
    NotifyChanged(DISPID_SPC_MULTIPAGEINTERFACE);
    for (const CSpcSwitch& show : g_SpcSwitches)
        NotifyChanged(show.id);
    NotifyChanged(DISPID_SPC_MEASUREMENTUNITS);
    return result;
}
