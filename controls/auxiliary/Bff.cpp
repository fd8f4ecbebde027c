/*
 * Lets the user choose a folder and returns its path. `Attach` takes the framework's root object
 * from an engine or a document, and `ShowCtrl` has `RunBrowser` make and run a browser on that
 * root, then reads the path from it. `SetFilters` only stores its text, which the next browser
 * receives before it runs.
 */
#include "controls/auxiliary/Bff.h"

#include "toolkit/host/HostDocument.h"

constexpr LogChannel traceChannel = LogChannel::Common;

namespace {

constexpr LONG noOption = 0;

// A root keeps its separator: "/" or "C:\".
CString PathRemoveBackslash(CString path) {
    // Only one separator goes: "/scans/" becomes "/scans" and "C:\Scans\" becomes "C:\Scans".
    // "C:\" has length 3 with a colon at index 1 and stays whole, because "C:" alone would mean
    // the current folder of that drive.
    const int nLength = path.GetLength();
    const bool bRoot = nLength == 1 || (nLength == 3 && path[1] == u':');
    if (nLength > 0 && !bRoot && (path[nLength - 1] == u'/' || path[nLength - 1] == u'\\'))
        return path.Left(nLength - 1);
    return path;
}

} // namespace

CBff::CBff() : CDialogControl(u"BFF") { TRACE_SCOPE("CBff.CBff"); }

CBff::~CBff() { TRACE_MESSAGE(Info, "CBff.~CBff Return ", 0); }

HRESULT CBff::Attach(IUnknown* Engine) {
    TRACE_SCOPE("Bff.Attach", "LPUNKNOWN = 0x%x", Engine);
    const CComQIPtr<IRootAccess> pAccess(Engine);
    const CComQIPtr<IHDocument> pDocument(Engine);
    const CComPtr<IUnknown> hold(GetUnknown());
    CComPtr<IUnknown> pRoot;
    if (pAccess)
        pAccess->GetRoot(&pRoot);
    else if (pDocument)
        pDocument->GetHMPtr(&pRoot);
    // An engine or a document replaces the earlier root even if it yields none. Any other object
    // leaves the root as it was.
    if (pAccess || pDocument)
        m_pRoot = pRoot;
    if (!m_pRoot)
        TRACE_MESSAGE(Error, "Bff.Attach: failed");
    return trace.LogReturn(m_pRoot ? S_OK : E_FAIL);
}

HRESULT CBff::Detach() {
    TRACE_SCOPE("Bff.Detach");
    m_pRoot.Release();
    return trace.LogReturn(S_OK);
}

HRESULT CBff::SetFilters(BSTR Filters) {
    TRACE_SCOPE("Bff.SetFilters", "Filters = %ws", Filters);
    m_bstrFilters = static_cast<LPCWSTR>(Filters);
    return trace.LogReturn(S_OK);
}

HRESULT CBff::RunBrowser(HWND hParent, HM::IP<HM::IFolderDlg>& pBrowser) const {
    const HM::IP<HM::IHollowmere> pRoot(m_pRoot.p);
    HRESULT result = CreateStepsObject(pRoot.get(), pBrowser);
    if (SUCCEEDED(result))
        result = pBrowser->Initialize(pRoot, hParent);
    if (SUCCEEDED(result))
        result = pBrowser->SetFilters(m_bstrFilters);
    if (SUCCEEDED(result))
        result = pBrowser->SetOption(noOption);
    // Each step runs only if the one before succeeded. The result of `Run` goes back unchanged, so
    // S_FALSE still reaches `ShowCtrl`.
    return FAILED(result) ? result : pBrowser->Run();
}

HRESULT CBff::ShowCtrl(LONG_PTR ParentWndHandle, BSTR* Folder) {
    TRACE_SCOPE("Bff.ShowCtrl", "hWnd = 0x%x, pstrFolder = 0x%x", DWORD(ParentWndHandle), Folder);
    if (!Folder) {
        TRACE_MESSAGE(Error, "Bff.ShowCtrl: Folder parameter is invalid");
        return trace.LogReturn(E_POINTER);
    }
    // A window is required here; 0 isn't replaced by the container's window.
    if (!ParentWndHandle) {
        TRACE_MESSAGE(Error, "Bff.ShowCtrl: hWnd parameter is invalid");
        return trace.LogReturn(E_FAIL);
    }
    // The dialog runs a message loop in which the host may release the control, so this reference
    // keeps it alive until the return.
    const CComPtr<IUnknown> hold(GetUnknown());
    HM::IP<HM::IFolderDlg> pBrowser;
    HRESULT result = RunBrowser(reinterpret_cast<HWND>(ParentWndHandle), pBrowser);
    // This has to come before the SUCCEEDED tests: S_FALSE counts as success, and the code would
    // go on to fetch a result after a cancelled dialog.
    if (result == S_FALSE) {
        TRACE_MESSAGE(Error, "Bff.ShowCtrl: failed! HRESULT = ", result);
        return trace.LogReturn(result);
    }
    HM::IP<HM::IDSVar> pResult;
    const WCHAR* szPath = nullptr;
    if (SUCCEEDED(result))
        result = pBrowser->GetResult(pResult.Out());
    if (SUCCEEDED(result))
        result = pResult ? pResult->GetWide(&szPath) : E_FAIL;
    // The caller owns the string and frees it with SysFreeString. On failure or cancelling,
    // `Folder` is left untouched.
    if (SUCCEEDED(result))
        *Folder = SysAllocString(PathRemoveBackslash(szPath));
    return trace.LogReturn(result);
}
