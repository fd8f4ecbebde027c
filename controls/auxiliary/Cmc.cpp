/*
 * Runs two dialogs on the attached converter: one edits its options, the other lets the user
 * choose a converter and makes a new one. Both first call `Prepare`, which collects the options,
 * the converter factory, the framework's root and a language object in a `CRequest` and creates
 * the dialog last. If anything is lacking there, an attached converter included, both methods
 * return S_FALSE, the same answer as for a cancelled dialog.
 */
#include "controls/auxiliary/Cmc.h"

#include "toolkit/host/Engine.h"
#include "toolkit/host/HostDocument.h"

constexpr LogChannel traceChannel = LogChannel::Converter;

// Holds everything while the dialog runs, since the host may detach or release the control meanwhile.
struct CCmc::CRequest {
    CComPtr<IConverter> pConverter;
    // The window the caller gave, or the container's when that was 0.
    HWND hParent = nullptr;
    HM::IP<HM::IExportOptions> pOptions;
    CComQIPtr<IConverterFactory> pFactory;
    HM::IP<HM::IHollowmere> pRoot;
    HM::IP<HM::ILanguageUser> pLanguage;
    HM::IP<HM::_IAdvConvOptionsDlg> pDialog;
};

namespace {

// The dialogs look for it in the root's properties.
bool ProvideExportManager(HM::IPropertyStore& properties, IUnknown* pFactory) {
    // An export manager already in the properties is used as it is. Otherwise the converter
    // factory supplies one, which is stored there so that the dialog, and later calls, find it.
    HM::IP<HM::IExportManager> pManager;
    // The object arrives without its type, and `query` then asks it for the wanted interface. Both
    // must succeed.
    if (SUCCEEDED(properties.GetObject(HM::PROP_EXPORTMANAGER, pManager.Reset())) &&
        SUCCEEDED(pManager.query()))
        return true;
    const CComQIPtr<IExportAccess> pAccess(pFactory);
    if (!pAccess || FAILED(pAccess->GetExportManager(pManager.Reset())) || FAILED(pManager.query()))
        return false;
    properties.PutObject(HM::PROP_EXPORTMANAGER, pManager.get());
    return true;
}

} // namespace

CCmc::CCmc() : CDialogControl(u"CMC") { TRACE_SCOPE("CCmc.CCmc"); }

CCmc::~CCmc() { TRACE_MESSAGE(Info, "CCmc.~CCmc Return ", 0); }

HRESULT CCmc::Attach(IUnknown* Converter) {
    TRACE_SCOPE("Cmc.Attach", "LPUNKNOWN = 0x%x", Converter);
    if (!Converter) {
        // Null lets go of the earlier converter although the call fails, while an object of the
        // wrong kind, below, leaves it in place.
        m_pConverter.Release();
        TRACE_MESSAGE(Error, "Cmc.Attach: Converter parameter is invalid!");
        return trace.LogReturn(E_POINTER);
    }
    const CComQIPtr<IConverter> pConverter(Converter);
    if (!pConverter) {
        TRACE_MESSAGE(Error, "Cmc.Attach: failed!");
        return trace.LogReturn(E_NOINTERFACE);
    }
    m_pConverter = pConverter;
    return trace.LogReturn(S_OK);
}

HRESULT CCmc::Detach() {
    TRACE_SCOPE("Cmc.Detach");
    m_pConverter.Release();
    return trace.LogReturn(S_OK);
}

bool CCmc::Prepare(const char* scope, LONG_PTR ParentWndHandle, CRequest& request) {
    // From here on only the copy in the request is used, since `Detach` may clear the member while
    // the dialog runs.
    request.pConverter = m_pConverter;
    request.hParent = reinterpret_cast<HWND>(ParentWndHandle);
    // The container is asked only when the caller gave no window. With neither, `hParent` stays
    // null and the next test fails.
    if (const CComQIPtr<IOleWindow> pSite(m_spClientSite); pSite && !request.hParent)
        pSite->GetWindow(&request.hParent);
    // Without an attached converter `pOwner` is null, so this test also protects the call through
    // `pConverter` further down.
    const CComQIPtr<IConverterOptions> pOwner(request.pConverter);
    if (!pOwner || !request.hParent || FAILED(pOwner->GetOptions(request.pOptions.Reset())) ||
        FAILED(request.pOptions.query()))
        return false;

    CComPtr<IUnknown> pEngineObject, pFactory;
    request.pConverter->GetEngine(&pEngineObject);
    // The engine is asked for two interfaces: one leads to the framework's root, the other to the
    // converter factory.
    const CComQIPtr<IRootAccess> pAccess(pEngineObject);
    const CComQIPtr<IEngine> pEngine(pEngineObject);
    if (!pAccess || !pEngine || FAILED(pEngine->GetConverterFactory(&pFactory)))
        return false;
    request.pFactory = pFactory;

    HM::IP<HM::IPropertyStore> pProperties;
    // The order matters, since each test relies on what earlier ones fetched: the root gives the
    // property store, the store is needed for the export manager, and the root again for the
    // language object. The chain stops at the first failure, before a null pointer is used.
    if (!request.pFactory || FAILED(pAccess->GetRoot(request.pRoot.Reset())) ||
        FAILED(request.pRoot.query()) || FAILED(request.pRoot->GetPropertyStore(pProperties.Out())) ||
        !ProvideExportManager(*pProperties.get(), pFactory) ||
        FAILED(CreateStepsObject(request.pRoot.get(), request.pLanguage)))
        return false;
    // Only an exact S_OK sets the language. On any other answer the language object stays as it
    // was created.
    if (LONG lLanguage = 0; pProperties->GetLong(HM::PROP_UILANGUAGE, &lLanguage) == S_OK)
        request.pLanguage->SetLanguage(lLanguage);

    // Of all failures in this method only this one is logged, with `scope` to tell the two callers
    // apart.
    const HRESULT result = CreateStepsObject(request.pRoot.get(), request.pDialog);
    if (FAILED(result))
        TRACE_MESSAGE(
            Error, scope,
            ": CreateInstance(__uuidof(HM::_IQVSteps_ClassFactory),__uuidof(HM::_IAdvConvOptionsDlg)) "
            "failed! HRESULT = ",
            result);
    return SUCCEEDED(result);
}

HRESULT CCmc::ShowCtrl(LONG_PTR ParentWndHandle) {
    TRACE_SCOPE("Cmc.ShowCtrl", "Wnd = 0x%x", DWORD(ParentWndHandle));
    const CComPtr<IUnknown> hold(GetUnknown());
    CRequest request;
    if (!Prepare("Cmc.ShowCtrl", ParentWndHandle, request))
        return trace.LogReturn(S_FALSE);
    LONG lDialogValue = 0, lButton = 0;
    HRESULT result = request.pConverter->GetDialogValue(&lDialogValue);
    if (SUCCEEDED(result))
        result = request.pDialog->ShowAttached(lDialogValue, request.pRoot, request.pOptions,
                                               request.pLanguage, request.hParent, /*reserved*/ 1, &lButton);
    // A cancelled dialog is still a successful call, so the button decides: IDCANCEL becomes
    // S_FALSE. Failures go back unchanged.
    return trace.LogReturn(SUCCEEDED(result) && lButton == IDCANCEL ? S_FALSE : result);
}

HRESULT CCmc::CreateConverter(LONG_PTR ParentWndHandle, IUnknown** NewConverter) {
    TRACE_SCOPE("Cmc.CreateConverter", "Wnd = 0x%x, ppNewConverter = 0x%x", DWORD(ParentWndHandle),
                NewConverter);
    // The caller's pointer must be null on entry; otherwise the reference it holds would be
    // overwritten and never released.
    if (!NewConverter || *NewConverter) {
        TRACE_MESSAGE(Error, "Cmc.CreateConverter: NewConverter parameter is invalid!");
        return trace.LogReturn(E_POINTER);
    }
    const CComPtr<IUnknown> hold(GetUnknown());
    CRequest request;
    if (!Prepare("Cmc.CreateConverter", ParentWndHandle, request))
        return trace.LogReturn(S_FALSE);
    // Stricter than `ShowCtrl`: anything but S_OK ends the call, and a failure of the dialog is
    // returned as S_FALSE like a cancel. The real result appears only in the log.
    if (const HRESULT result = request.pDialog->ShowNew(request.pOptions, request.pLanguage, request.hParent);
        result != S_OK) {
        TRACE_MESSAGE(Error, "Cmc.CreateConverter: failed! HRESULT = ", result);
        return trace.LogReturn(S_FALSE);
    }
    HM::IP<HM::IExportOptions> pChosen;
    HM::IP<HM::IConverterDescription> pDescription;
    CComBSTR name;
    // Leads from the chosen options to their description and on to its name, which the factory
    // takes. A call that succeeds but yields no description or name counts as failed too.
    if (FAILED(request.pDialog->GetOptions(pChosen.Reset())) || FAILED(pChosen.query()) ||
        FAILED(pChosen->GetDescription(pDescription.Out())) || !pDescription ||
        FAILED(pDescription->GetName(&name)) || !name)
        return trace.LogReturn(S_FALSE);
    // The factory's result goes back as it is, so from here on a failure is no longer turned into
    // S_FALSE.
    return trace.LogReturn(request.pFactory->Create(CComVariant(name), NewConverter));
}
