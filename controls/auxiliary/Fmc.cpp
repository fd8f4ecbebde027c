/*
 * Connects a host to the framework's font mapping dialog. Attach reduces the host's object to a
 * framework root, and ShowCtrl needs that root to create the dialog. The font names go into the
 * dialog before it runs and are replaced by its result, so a host sets the property, shows the
 * control and reads the property back. While the dialog runs, a relay turns help requests from its
 * windows into the control's own topic numbers.
 */
#include "controls/auxiliary/Fmc.h"

#include "toolkit/host/Engine.h"
#include "toolkit/host/HostDocument.h"
#include "toolkit/support/NotifyHandler.h"

constexpr LogChannel traceChannel = LogChannel::FontMapper;

namespace {

// The dialog's eight topics follow one another, and so do the control's.
constexpr DWORD firstDialogTopic = 5341, topicCount = 8;
// Dialog topic 5343 becomes 106 + 2 = 108, and the last one, 5348, becomes 113.
constexpr LONG firstControlTopic = 106, generalTopic = 10;

// Listens to the application's requests for help while the dialog runs.
class CHelpRelay {
public:
    CHelpRelay(CFmc& control, HM::IFontMapDlg& dialog) : m_control(control), m_dialog(dialog) {
        CNotifyHandler::GetInstance().Add(NotifyHandler, this);
    }
    ~CHelpRelay() { CNotifyHandler::GetInstance().Remove(NotifyHandler); }
    // A copy's destructor would remove the handler while the first relay still needs it.
    CHelpRelay(const CHelpRelay&) = delete;
    CHelpRelay& operator=(const CHelpRelay&) = delete;

private:
    static void NotifyHandler(int type, void* context, int code, HWND hWnd, UINT nCommand, DWORD_PTR data) {
        TRACE_MESSAGE(Detail, "Fmc.NotifyHandler.");
        if (context && type == NOTIFY_HELP && data)
            static_cast<CHelpRelay*>(context)->Relay(hWnd, nCommand, data);
    }

    void Relay(HWND hWnd, UINT nCommand, DWORD_PTR data) const {
        HWND hDialog = nullptr;
        // Requests can come from other windows of the application, so those outside this dialog
        // are dropped.
        if (FAILED(m_dialog.GetWindow(&hDialog)) || !hDialog || (hWnd != hDialog && !IsChild(hDialog, hWnd)))
            return;
        if (nCommand == HH_HELP_CONTEXT)
            return m_control.Fire_SetHelp(VARIANT_FALSE, generalTopic);
        if (nCommand != HH_TP_HELP_CONTEXTMENU && nCommand != HH_TP_HELP_WM_HELP)
            return;
        // The data is a list of pairs, control id and topic, ended by a zero id. The subtraction
        // is unsigned: topic 5340 wraps to a huge number and fails the same test that rejects
        // 5349.
        for (const DWORD* pair = reinterpret_cast<const DWORD*>(data); pair[0]; pair += 2)
            if (pair[0] == DWORD(GetDlgCtrlID(hWnd)) && pair[1] - firstDialogTopic < topicCount)
                return m_control.Fire_SetHelp(VARIANT_TRUE,
                                              firstControlTopic + LONG(pair[1] - firstDialogTopic));
    }

    CFmc& m_control;
    HM::IFontMapDlg& m_dialog;
};

// Tries the object as a document, then as an engine client, then as a direct source of the root.
// The first interface found decides: a failure there is returned without trying the next one. A
// null object ends with E_INVALIDARG.
HRESULT GetRootOf(IUnknown* pObject, IUnknown** ppRoot) {
    LONG lSettingsId = 0; // only read: a document that cannot tell it is refused
    if (const CComQIPtr<IHDocument> pDocument(pObject); pDocument) {
        const HRESULT result = pDocument->GetSettingsId(&lSettingsId);
        return FAILED(result) ? result : pDocument->GetHMPtr(ppRoot);
    }
    if (const CComQIPtr<IEngineClient> pClient(pObject); pClient) {
        CComPtr<IUnknown> pEngine;
        HRESULT result = pClient->GetEngine(&pEngine);
        if (SUCCEEDED(result))
            result = pClient->GetSettingsId(&lSettingsId);
        const CComQIPtr<IRootAccess> pAccess(pEngine);
        return FAILED(result) ? result : pAccess ? pAccess->GetRoot(ppRoot) : E_NOINTERFACE;
    }
    const CComQIPtr<IRootAccess> pAccess(pObject);
    return pAccess ? pAccess->GetRoot(ppRoot) : E_INVALIDARG;
}

} // namespace

CFmc::CFmc() : CDialogControl(u"FMC") { TRACE_SCOPE("CFmc.CFmc"); }

CFmc::~CFmc() { TRACE_MESSAGE(Info, "CFmc.~CFmc Return ", 0); }

HRESULT CFmc::Attach(IUnknown* Document) {
    TRACE_SCOPE("Fmc.Attach", "LPUNKNOWN = 0x%x", Document);
    const CComPtr<IUnknown> hold(GetUnknown());
    // The old root goes first, so a failed Attach leaves the control without one.
    m_pRoot.Release();
    CComPtr<IUnknown> pRoot;
    const HRESULT result = GetRootOf(Document, &pRoot);
    m_pRoot = pRoot;
    return trace.LogReturn(result);
}

HRESULT CFmc::Detach() {
    TRACE_SCOPE("Fmc.Detach");
    m_pRoot.Release();
    return trace.LogReturn(S_OK);
}

HRESULT CFmc::ShowCtrl(LONG_PTR ParentWndHandle) {
    TRACE_SCOPE("Fmc.ShowCtrl", "hWnd = 0x%x", DWORD(ParentWndHandle));
    const CComPtr<IUnknown> hold(GetUnknown());
    // A local pointer, because the host may call Detach while the dialog runs, and that clears
    // m_pRoot.
    const HM::IP<HM::IHollowmere> pRoot(m_pRoot.p);
    HM::IP<HM::IFontMapDlg> pDialog;
    if (FAILED(CreateStepsObject(pRoot.get(), pDialog)))
        return trace.LogReturn(S_OK);
    pDialog->Initialize(pRoot, reinterpret_cast<HWND>(ParentWndHandle));
    pDialog->SetNames(m_bstrFontNames);
    {
        // The relay refers to the control and the dialog, so its block ends right after Run, while
        // both still exist.
        const CHelpRelay relay(*this, *pDialog.get());
        pDialog->Run();
    }
    HM::IP<HM::IDSVar> pResult;
    const WCHAR* szNames = nullptr;
    if (SUCCEEDED(pDialog->GetResult(pResult.Out())) && pResult)
        pResult->GetWide(&szNames);
    m_bstrFontNames = szNames;
    return trace.LogReturn(S_OK);
}

HRESULT CFmc::get_OCRFontNames(BSTR* FontNames) {
    TRACE_SCOPE("Fmc.get_OCRFontNames", "FontNames = 0x%x", FontNames);
    return trace.LogReturn(FontNames ? m_bstrFontNames.CopyTo(FontNames) : E_POINTER);
}

HRESULT CFmc::put_OCRFontNames(BSTR FontNames) {
    TRACE_SCOPE("Fmc.put_OCRFontNames", "FontNames = %ws", FontNames);
    m_bstrFontNames = static_cast<LPCWSTR>(FontNames);
    return trace.LogReturn(S_OK);
}
