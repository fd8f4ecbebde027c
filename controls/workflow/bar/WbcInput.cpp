// Preparing what a run's source step reads: files, the host's own input, or the scanner.
#include "controls/workflow/bar/Wbc.h"

#include "frame/control/LumericModule.h"

#include <algorithm>

constexpr LogChannel traceChannel = LogChannel::WorkflowBar;

HRESULT CWbc::ComposeWithSource(LONG loadKind, LONG scanKind, BSTR target) {
    if (GetShown(IDC_SOURCEBUTTON).type == ItemType::Scan && !EnsureScanner())
        return E_ABORT;
    const Choice source = GetShown(IDC_SOURCEBUTTON); // a new scanner brings entries of its own
    if (IsScan(source.type)) {
        const HRESULT result = SetScanner();
        return FAILED(result) ? result : Compose(scanKind, nullptr, target);
    }
    const HRESULT result = source.type == ItemType::Camera ? SetParameter(HM::SP_DIGITALCAMERA, true) : S_OK;
    return FAILED(result) ? result : Compose(loadKind, CComBSTR(source.key), target);
}

// An input that the handler refuses stays for the next attempt.
HRESULT CWbc::SetInput() {
    if (m_eMode != WBC_MODE_1_23 || m_varSelectedInput.vt == VT_EMPTY)
        return S_OK;
    const HRESULT result = CallHandler(&IWFHandler::SetInput, m_varSelectedInput, CComVariant());
    if (SUCCEEDED(result))
        m_varSelectedInput.Clear();
    return result;
}

// In the short mode, new pages replace the old ones. The run removes these itself, when its first page has
// arrived: a cancelled or failed run loses nothing, and one Undo brings them back.
HRESULT CWbc::DeleteInput(LONG& mode) {
    if (m_eMode != WBC_MODE_1_23)
        return S_OK;
    if (!m_spWFHandler) {
        TRACE_MESSAGE(Error, "Wbc.DeleteInput: IWFHandler or IDocument object is NULL!");
        return E_FAIL;
    }
    mode |= MODE_REPLACEDOCUMENT;
    HRESULT result = SetParameter(HM::SP_SINGLESELECT, true);
    if (SUCCEEDED(result))
        result = SetParameter(HM::SP_ADVANCED, false);
    if (FAILED(result))
        TRACE_MESSAGE(Error, "Wbc.DeleteInput: failed!");
    return result;
}

// ---- scanner ----

CComPtr<IScanSource> CWbc::InitScanner() const {
    TRACE_MESSAGE(Detail, "Wbc.InitScanner.");
    CComPtr<IScanSources> scanners;
    CComPtr<IScanSource> scanner;
    if (SUCCEEDED(CallHost(m_spEngine, &IEngine::GetScanners, &scanners)) && scanners)
        scanners->GetItem(0, &scanner);
    return scanner;
}

HRESULT CWbc::SetScanner() {
    const auto isReplaced = WatchAttachment();
    const CComQIPtr<IScanTarget> target(m_spDocument);
    const CComPtr<IScanSource> scanner = InitScanner();
    if (!target || !scanner)
        return E_NOINTERFACE;
    CComPtr<IScanDevice> device;
    CComBSTR name;
    HRESULT result = scanner->SetTarget(target);
    if (SUCCEEDED(result))
        result = scanner->GetDevice(target, &device);
    if (SUCCEEDED(result))
        result = device->Prepare();
    if (SUCCEEDED(result))
        result = device->GetName(&name);
    if (isReplaced())
        return E_ABORT;
    return FAILED(result) ? result : SetParameter(HM::SP_SCANNERNAME, name, 1);
}

// False when the host has changed the document while the user set up a scanner.
bool CWbc::EnsureScanner() {
    const CComPtr<IWFHandler> handler = m_spWFHandler;
    if (!InitScanner())
        RunScannerWizard();
    return handler == m_spWFHandler;
}

void CWbc::RunScannerWizard() {
    TRACE_MESSAGE(Detail, "Wbc.RunScannerWizard.");
    CComPtr<IUnknown> object;
    CallHost(m_spDocument, &IHDocument::GetEngine, &object);
    const CComQIPtr<IEngine> engine(object);
    CComPtr<IScanSources> scanners;
    if (!engine || FAILED(engine->GetScanners(&scanners)) || !scanners ||
        !RunModal(Refusal::OnlyTrue, [&] { scanners->RunWizard(nullptr, m_hWnd); }))
        return;
    if (const CComPtr<IScanSource> scanner = InitScanner())
        scanner->Update();
    Fire_ResourceChanged(RES_TYPE_SCANNER, CComVariant(u""));
}

HRESULT CWbc::CheckScan() {
    if (!m_spWFHandler) {
        TRACE_MESSAGE(Error, "Wbc.CheckScan: IWFHandler object is NULL!");
        return E_FAIL;
    }
    const CString scanType = GuidText(HM::STEPTYPE_ScanImages);
    const auto scans = [&](const CHandlerState::Step& step) {
        return step.activity == HM::WF_SCAN || step.type == scanType;
    };
    if (std::ranges::none_of(CHandlerState(m_spWFHandler).GetSteps(), scans))
        return S_OK;
    return EnsureScanner() ? SetScanner() : E_ABORT;
}
