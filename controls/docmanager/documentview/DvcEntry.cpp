/*
 * Builds and tears down the ActiveX host, the thumbnail control and the message hook of one
 * document. CreateControl hands the document to the control, connects the callback and then
 * subclasses the innermost window; DestroyControl empties the members first, then undoes the
 * connections and destroys the host. Flashing is a timer on the subclassed window, so it does
 * nothing until that window exists.
 */
#include "controls/docmanager/documentview/DvcEntry.h"

#include "frame/control/LumericModule.h"
#include "frame/control/TraceScope.h"
#include "platform/com/Connect.h"

constexpr LogChannel traceChannel = LogChannel::DocumentView;
// Each tick flips the phase, so bright and dark together take 1000 ms.
constexpr UINT flashPeriod = 500; // milliseconds

void DVCENTRY::CreateControl(HWND hParent, CMessageMap* pOwner, ICmnVisualUIHelperCallback* pCallback) {
    if (!hParent || pHost.m_hWnd)
        return;
    HRESULT result = pHost.Create(hParent, nullptr, nullptr, WS_CHILD) ? S_OK : E_FAIL;
    if (SUCCEEDED(result))
        result = pHost.CreateControl(GuidText(CLSID_Tvc));
    if (FAILED(result)) {
        TRACE_MESSAGE(Error, "Dvc.CreateControl: failed! HRESULT = ", result);
        return DestroyControl();
    }
    if (CComPtr<ITvc> thumbnails; SUCCEEDED(pHost.QueryControl(&thumbnails))) {
        const HWND hHost = pHost;
        thumbnails->Attach(spDocument);
        if (pHost.m_hWnd != hHost) // destroyed by the host, which was asked for the document's content
            return;
        AtlAdvise(thumbnails, pCallback, IID_ICmnVisualUIHelperCallback, &dwCallbackCookie);
    }
    // Following the first child down ends at the deepest window, or at the host itself if it has
    // no child.
    HWND hInnermost = pHost;
    while (const HWND hChild = GetWindow(hInnermost, GW_CHILD))
        hInnermost = hChild;
    pView = std::make_shared<CContainedWindow>(pOwner, nViewMap);
    pView->SubclassWindow(hInnermost);
}

void DVCENTRY::DestroyControl() {
    // Must come before pView is emptied, because the timer is killed through it.
    StopFlashing();
    if (const auto view = std::exchange(pView, nullptr); view && view->m_hWnd)
        view->UnsubclassWindow();
    // With the handle detached first, a nested call finds no window and returns, and CreateControl
    // notices the change if Attach led here.
    CAxWindow host(pHost.Detach());
    const DWORD dwCookie = std::exchange(dwCallbackCookie, 0);
    if (!host.IsWindow())
        return;
    if (CComPtr<ITvc> thumbnails; SUCCEEDED(host.QueryControl(&thumbnails))) {
        thumbnails->Detach();
        AtlUnadvise(thumbnails, IID_ICmnVisualUIHelperCallback, dwCookie);
    }
    host.DestroyWindow();
}

void DVCENTRY::StartFlashing() {
    if (pView && pView->m_hWnd)
        pView->SetTimer(nFlashTimer, flashPeriod);
}

void DVCENTRY::StopFlashing() {
    bFlash = false;
    if (pView && pView->m_hWnd)
        pView->KillTimer(nFlashTimer);
}

CComBSTR DVCENTRY::GetTitle() const {
    CComBSTR title;
    spDocument->get_Title(&title);
    return title;
}
