#include "frame/control/AttachedDocument.h"

#include "frame/control/EventBridge.h"
#include "frame/control/Platform.h"
#include "frame/control/UIResource.h"

namespace {

// Owns everything it uses, so it is safe if the framework keeps it longer than the control lives.
class SettingsHandler final : public ground::Object<HM::_IEventHandler> {
public:
    SettingsHandler(HWND window, UINT message) : m_hWnd(window), m_nMessage(message) {}

    HRESULT GetEntryCount(LONG* count) override {
        *count = 1;
        return S_OK;
    }
    HRESULT GetEntry(LONG, const char** source, const char** event, const void** row) override {
        *source = HM::ESN_DOCMAN;
        *event = HM::EN_DOCUMENTCDCHANGE;
        *row = this;
        return S_OK;
    }
    HRESULT Invoke(HM::IP<HM::_IEvent> event, const char*, const void*) override {
        if (SUCCEEDED(event.query()))
            EventBridge::Post(m_hWnd, m_nMessage, event.get());
        return S_OK;
    }

private:
    const HWND m_hWnd;
    const UINT m_nMessage;
};

} // namespace

HRESULT GetRootOfHost(const CComPtr<IHDocument>& held, HM::IP<HM::IHollowmere>& root) {
    const CComPtr<IHDocument> document = held;
    HM::IP<HM::IHollowmere> found;
    HRESULT result = document ? document->GetHMPtr(found.Reset()) : E_FAIL;
    if (SUCCEEDED(result))
        result = found.query();
    if (held.p != document.p)
        return E_ABORT;
    if (SUCCEEDED(result))
        root = found;
    return result;
}

CAttachedDocument::~CAttachedDocument() { SetWindow(nullptr, m_szHandlerName); }

HRESULT CAttachedDocument::Attach(IUnknown* object) {
    m_pHDocument.Release();
    m_pRoot.Release();
    const CComQIPtr<IHDocument> document(object);
    if (!document)
        return E_NOINTERFACE;
    m_pHDocument = document.p;
    return GetRootOfHost(m_pHDocument, m_pRoot);
}

HRESULT CAttachedDocument::AttachRoot(IUnknown* object) {
    m_pHDocument.Release();
    return object ? object->QueryInterface(m_pRoot.Out()) : E_NOINTERFACE;
}

HRESULT CAttachedDocument::Detach(const char* scope) {
    const HRESULT result = SetWindow(nullptr, scope);
    m_pHDocument.Release();
    m_pRoot.Release();
    return result;
}

HRESULT CAttachedDocument::SetWindow(HWND window, const char* scope) {
    HRESULT result = S_OK;
    if (m_hWnd) {
        result = EventBridge::Release(m_pRoot.get(), m_strRegisteredName, scope, m_channel);
        EventBridge::DropPostedEvents(m_hWnd, m_nMessage, m_nMessage);
        m_strRegisteredName.Empty();
    }
    m_hWnd = m_pRoot ? window : nullptr;
    if (!m_hWnd)
        return result;
    const HM::IP<HM::_IEventHandler> handler(new SettingsHandler(m_hWnd, m_nMessage));
    m_strRegisteredName =
        EventBridge::Register(m_pRoot.get(), handler.get(), m_szHandlerName, scope, m_channel, &result);
    return result;
}

bool CAttachedDocument::TakeLanguageChange(WPARAM event) {
    return IsUILangChange(EventBridge::TakeHeldEvent(event).get());
}
