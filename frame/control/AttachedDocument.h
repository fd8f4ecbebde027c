// The document that a host has attached to a control: the host's own object, the root of the framework behind
// it, and news of its settings. It stays while the control's windows come and go.
//
// In the control: Attach and SetWindow when it is attached, SetWindow in WM_CREATE and (with none) in
// WM_DESTROY, Detach at the end. Each change of settings, from whatever thread, is posted to the window as
// the control's own message, whose handler passes wParam to TakeLanguageChange.
#pragma once

#include "frame/control/TraceScope.h"
#include "toolkit/framework/Root.h"
#include "toolkit/host/HostDocument.h"

class CAttachedDocument {
public:
    // `handlerName` is what the framework calls the control: "EHN_Tvc".
    CAttachedDocument(const char* handlerName, UINT message, LogChannel channel)
        : m_szHandlerName(handlerName), m_nMessage(message), m_channel(channel) {}
    ~CAttachedDocument();
    CAttachedDocument(const CAttachedDocument&) = delete;
    CAttachedDocument& operator=(const CAttachedDocument&) = delete;

    // E_NOINTERFACE when the object is no host document. After any other failure the document is there, but
    // not its root.
    HRESULT Attach(IUnknown* object);
    // For controls that also take the framework's root itself; then there is no host document.
    HRESULT AttachRoot(IUnknown* object);
    HRESULT Detach(const char* scope); // everything goes, also when the framework refuses to end its news
    // The window that gets the news, null for none. `scope` is the caller as it stands in the log.
    HRESULT SetWindow(HWND window, const char* scope);

    IHDocument* GetDocument() const { return m_pHDocument; }
    HM::IHollowmere* GetRoot() const { return m_pRoot.get(); }

    // Ends the posted event; true when it tells of another language.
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
