// The document that a host has attached to a control: the host's own object, the framework root behind it,
// and the subscription to changes of its settings. It outlives the control's windows.
//
// The control calls Attach and SetWindow when it is attached, SetWindow in WM_CREATE and (with null) in
// WM_DESTROY, and Detach at the end. Each change of settings, from any thread, is posted to the window as the
// control's own message, whose handler passes wParam to TakeLanguageChange.
#pragma once

#include "frame/control/TraceScope.h"
#include "toolkit/framework/Root.h"
#include "toolkit/host/HostDocument.h"

// The root behind the host's document that a control holds. E_ABORT: the control has got another one, or
// none, while this one was asked.
HRESULT GetRootOfHost(const CComPtr<IHDocument>& held, HM::IP<HM::IHollowmere>& root);

class CAttachedDocument {
public:
    // `handlerName` is what the framework calls the control: "EHN_Tvc".
    CAttachedDocument(const char* handlerName, UINT message, LogChannel channel)
        : m_szHandlerName(handlerName), m_nMessage(message), m_channel(channel) {}
    ~CAttachedDocument();
    CAttachedDocument(const CAttachedDocument&) = delete;
    CAttachedDocument& operator=(const CAttachedDocument&) = delete;

    // Returns E_NOINTERFACE when the object is not a host document. After any other failure the document is
    // attached, but has no root. E_ABORT as for GetRootOfHost: what the host has attached meanwhile stays.
    // The caller keeps the control alive.
    HRESULT Attach(IUnknown* object);
    // For controls that also take the framework's root itself; then there is no host document.
    HRESULT AttachRoot(IUnknown* object);
    HRESULT Detach(const char* scope); // releases everything, even if the framework refuses to unsubscribe
    // Sets the window that is notified, null for none. `scope` is the caller's name in the log.
    HRESULT SetWindow(HWND window, const char* scope);

    IHDocument* GetDocument() const { return m_pHDocument; }
    HM::IHollowmere* GetRoot() const { return m_pRoot.get(); }

    // Releases the posted event. Returns true when it reports a change of language.
    static bool TakeLanguageChange(WPARAM event);

private:
    const char* const m_szHandlerName;
    const UINT m_nMessage;
    const LogChannel m_channel;

    CComPtr<IHDocument> m_pHDocument;
    HM::IP<HM::IHollowmere> m_pRoot;
    HWND m_hWnd = nullptr;
    CStringA m_strRegisteredName;
};
