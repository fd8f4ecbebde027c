// The site that the host window gives its control: client, in-place and control site, frame and ambient
// properties.
#include "platform/atl/Host.h"
#include "platform/atl/Control.h"
#include "platform/com/Connect.h"
#include "platform/core/Machine.h"
#include "platform/core/Thread.h"
#include "platform/user/System.h"

namespace platform {
namespace {

// The container's frame. It remembers the active object, to pass keys to it.
class HostFrame final : public Object<IOleInPlaceFrame> {
public:
    explicit HostFrame(HWND window) : window(window) {}
    void* find(REFIID id) override {
        return id == IID_IOleInPlaceUIWindow || id == IID_IOleWindow ? static_cast<IOleInPlaceFrame*>(this)
                                                                     : nullptr;
    }

    HRESULT GetWindow(HWND* result) override { return result ? (*result = window, S_OK) : E_POINTER; }
    HRESULT SetActiveObject(IOleInPlaceActiveObject* object, LPCOLESTR) override {
        active = object;
        return S_OK;
    }

    CComPtr<IOleInPlaceActiveObject> active;

private:
    const HWND window;
};

class ControlHost final
    : public Object<IOleClientSite, IOleInPlaceSite, IOleControlSite, IAxWinAmbientDispatch> {
public:
    explicit ControlHost(HWND window) : window(window), frame(make<HostFrame>(window)) {}
    void* find(REFIID id) override {
        if (id == IID_IOleWindow)
            return static_cast<IOleInPlaceSite*>(this);
        return id == IID_IDispatch ? static_cast<IAxWinAmbientDispatch*>(this) : nullptr;
    }

    // ---- what the window does
    HRESULT attach(IUnknown* object, IStream* stream) {
        const CComPtr<IUnknown> hold(static_cast<IOleClientSite*>(this));
        detach();
        control = object;
        const CComQIPtr<IPersistStreamInit> persist = control;
        HRESULT done = !persist ? S_OK : stream ? persist->Load(stream) : persist->InitNew();
        const CComQIPtr<IOleObject> ole = control;
        if (FAILED(done) || !ole) {
            control.Release();
            return FAILED(done) ? done : E_NOINTERFACE;
        }
        ole->SetClientSite(this);
        SIZE extent = himetricFromPixels(clientSize());
        ole->SetExtent(DVASPECT_CONTENT, &extent);
        RECT place = clientRectangle();
        done = ole->DoVerb(OLEIVERB_INPLACEACTIVATE, nullptr, this, 0, window, &place);
        if (FAILED(done))
            detach();
        return done;
    }
    void detach() {
        const CComPtr<IUnknown> hold(static_cast<IOleClientSite*>(this));
        const CComQIPtr<IOleObject> ole = CComPtr<IUnknown>(std::move(control));
        frame->active.Release();
        if (ole) {
            ole->Close(OLECLOSE_NOSAVE);
            ole->SetClientSite(nullptr);
        }
    }
    void resize() {
        const CComQIPtr<IOleObject> ole = control;
        const CComQIPtr<IOleInPlaceObject> inPlace = control;
        SIZE extent = himetricFromPixels(clientSize());
        if (ole)
            ole->SetExtent(DVASPECT_CONTENT, &extent);
        const RECT place = clientRectangle();
        if (inPlace)
            inPlace->SetObjectRects(&place, &place);
    }
    void takeFocus() {
        // Hiding a control that has the focus passes the focus here, which must not show the control again.
        if (const HWND child = ::GetWindow(window, GW_CHILD);
            child && !(GetWindowLongPtrW(child, GWL_STYLE) & WS_VISIBLE))
            return;
        const CComQIPtr<IOleObject> ole = control;
        RECT place = clientRectangle();
        if (ole)
            ole->DoVerb(OLEIVERB_UIACTIVATE, nullptr, this, 0, window, &place);
    }
    // A click on a bar or button inside a control moves the focus there without activating the control.
    bool translate(MSG* message) {
        CComPtr<IOleInPlaceActiveObject> active = frame->active;
        if (!active && control && IsChild(window, message->hwnd))
            control.QueryInterface(&active);
        return active && active->TranslateAccelerator(message) == S_OK;
    }

    CComPtr<IUnknown> control;

    // ---- client site
    HRESULT ShowObject() override { return S_OK; }
    HRESULT OnShowWindow(BOOL) override { return S_OK; }

    // ---- in-place site
    HRESULT GetWindow(HWND* result) override { return result ? (*result = window, S_OK) : E_POINTER; }
    HRESULT CanInPlaceActivate() override { return S_OK; }
    HRESULT OnInPlaceActivate() override { return S_OK; }
    HRESULT OnUIActivate() override { return S_OK; }
    HRESULT GetWindowContext(IOleInPlaceFrame** frameResult, IOleInPlaceUIWindow** document, RECT* place,
                             RECT* clip, OLEINPLACEFRAMEINFO* info) override {
        if (!frameResult || !document || !place || !clip || !info)
            return E_POINTER;
        *document = nullptr;
        frame->QueryInterface(frameResult);
        *place = *clip = clientRectangle();
        info->fMDIApp = FALSE;
        info->hwndFrame = GetAncestor(window, GA_ROOT);
        info->haccel = nullptr;
        info->cAccelEntries = 0;
        return S_OK;
    }
    HRESULT OnUIDeactivate(BOOL) override { return S_OK; }
    HRESULT OnInPlaceDeactivate() override { return S_OK; }

    // ---- control site
    HRESULT TranslateAccelerator(MSG*, DWORD) override { return S_FALSE; }
    HRESULT OnFocus(BOOL) override { return S_OK; }

    // ---- ambient properties
    HRESULT GetTypeInfoCount(UINT* count) override { return count ? (*count = 0, S_OK) : E_POINTER; }
    HRESULT GetTypeInfo(UINT, LCID, ITypeInfo**) override { return DISP_E_BADINDEX; }
    HRESULT GetIDsOfNames(REFIID, LPOLESTR*, UINT, LCID, DISPID*) override { return DISP_E_UNKNOWNNAME; }
    HRESULT Invoke(DISPID id, REFIID, LCID, WORD flags, DISPPARAMS*, VARIANT* result, EXCEPINFO*,
                   UINT*) override {
        if (!(flags & DISPATCH_PROPERTYGET))
            return DISP_E_MEMBERNOTFOUND;
        if (!result)
            return E_POINTER;
        CComVariant value;
        switch (id) {
        case DISPID_AMBIENT_BACKCOLOR:
            value = ULONG(backColour);
            break;
        case DISPID_AMBIENT_FORECOLOR:
            value = ULONG(GetSysColor(COLOR_WINDOWTEXT));
            break;
        case DISPID_AMBIENT_LOCALEID:
            value = ULONG(GetUserDefaultLCID());
            break;
        case DISPID_AMBIENT_USERMODE:
            value = userMode != VARIANT_FALSE;
            break;
        case DISPID_AMBIENT_UIDEAD:
        case DISPID_AMBIENT_SHOWGRABHANDLES:
        case DISPID_AMBIENT_SHOWHATCHING:
        case DISPID_AMBIENT_MESSAGEREFLECT:
            value = false;
            break;
        default:
            return DISP_E_MEMBERNOTFOUND;
        }
        return value.Detach(result);
    }
    HRESULT put_BackColor(OLE_COLOR colour) override {
        return change(backColour, colour, DISPID_AMBIENT_BACKCOLOR);
    }
    HRESULT put_UserMode(VARIANT_BOOL mode) override {
        return change(userMode, mode, DISPID_AMBIENT_USERMODE);
    }

private:
    template <class Value>
    HRESULT change(Value& value, Value replacement, DISPID id) {
        value = replacement;
        if (const CComQIPtr<IOleControl> listener = control)
            listener->OnAmbientPropertyChange(id);
        return S_OK;
    }
    RECT clientRectangle() const {
        RECT client{};
        GetClientRect(window, &client);
        return client;
    }
    SIZE clientSize() const { return {clientRectangle().right, clientRectangle().bottom}; }

    const HWND window;
    const CComPtr<HostFrame> frame;
    OLE_COLOR backColour = GetSysColor(COLOR_BTNFACE);
    VARIANT_BOOL userMode = VARIANT_TRUE;
};

// The window keeps its host in its extra bytes, with a reference.
CComPtr<ControlHost> hostOf(HWND window) {
    WCHAR name[32] = {};
    if (!GetClassNameW(window, name, 32) || std::u16string_view(name) != CAXWIN_CLASS)
        return {};
    return reinterpret_cast<ControlHost*>(GetWindowLongPtrW(window, 0));
}

LRESULT hostProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_NCCREATE)
        SetWindowLongPtrW(window, 0, reinterpret_cast<LONG_PTR>(make<ControlHost>(window).Detach()));
    const CComPtr<ControlHost> host = hostOf(window);
    if (!host)
        return DefWindowProcW(window, message, wParam, lParam);
    switch (message) {
    case WM_CREATE: {
        const auto* creation = reinterpret_cast<const CREATESTRUCTW*>(lParam);
        if (creation->lpszName && *creation->lpszName &&
            FAILED(AtlAxCreateControlEx(creation->lpszName, window, nullptr, nullptr, nullptr)))
            return -1;
        return 0;
    }
    case WM_SIZE:
        host->resize();
        return 0;
    case WM_SETFOCUS:
        host->takeFocus();
        return 0;
    case WM_FORWARDMSG:
        return host->translate(reinterpret_cast<MSG*>(lParam));
    case WM_DESTROY:
        host->detach();
        return 0;
    case WM_NCDESTROY:
        SetWindowLongPtrW(window, 0, 0);
        host->Release();
        return DefWindowProcW(window, message, wParam, lParam);
    default:
        return DefWindowProcW(window, message, wParam, lParam);
    }
}

} // namespace
} // namespace platform

BOOL AtlAxWinInit() {
    WNDCLASSW description{};
    if (GetClassInfoW(nullptr, CAXWIN_CLASS, &description))
        return TRUE;
    description.style = CS_DBLCLKS;
    description.lpfnWndProc = platform::hostProcedure;
    description.cbWndExtra = sizeof(void*);
    description.hCursor = LoadCursorW(nullptr, IDC_ARROW);
    description.hbrBackground = reinterpret_cast<HBRUSH>(uintptr_t(COLOR_BTNFACE + 1));
    description.lpszClassName = CAXWIN_CLASS;
    return RegisterClassW(&description) != 0;
}

HRESULT AtlAxCreateControlEx(LPCOLESTR name, HWND window, IStream* stream, IUnknown** host,
                             IUnknown** control, REFIID events, IUnknown* sink) {
    if (host)
        *host = nullptr;
    if (control)
        *control = nullptr;
    if (!name)
        return E_INVALIDARG;
    return platform::answer([&] {
        const CComPtr<platform::ControlHost> container = platform::hostOf(window);
        CLSID clsid;
        HRESULT done = container ? CLSIDFromString(name, &clsid) : E_INVALIDARG;
        CComPtr<IUnknown> made;
        if (SUCCEEDED(done))
            done = made.CoCreateInstance(clsid);
        if (SUCCEEDED(done))
            done = container->attach(made, stream);
        DWORD cookie = 0;
        if (SUCCEEDED(done) && sink)
            done = AtlAdvise(made, sink, events, &cookie);
        if (FAILED(done))
            return done;
        if (host)
            container->QueryInterface(host);
        if (control)
            made.CopyTo(control);
        return S_OK;
    });
}

HRESULT AtlAxAttachControl(IUnknown* control, HWND window, IUnknown** host) {
    if (!control)
        return E_INVALIDARG;
    return platform::answer([&] {
        const CComPtr<platform::ControlHost> container = platform::hostOf(window);
        if (!container)
            return E_INVALIDARG;
        const HRESULT done = container->attach(control, nullptr);
        if (SUCCEEDED(done) && host)
            container->QueryInterface(host);
        return done;
    });
}

HRESULT AtlAxGetControl(HWND window, IUnknown** control) {
    if (!control)
        return E_POINTER;
    const CComPtr<platform::ControlHost> container = platform::hostOf(window);
    *control = nullptr;
    if (!container || !container->control)
        return E_FAIL;
    return container->control.CopyTo(control);
}

HRESULT AtlAxGetHost(HWND window, IUnknown** host) {
    if (!host)
        return E_POINTER;
    const CComPtr<platform::ControlHost> container = platform::hostOf(window);
    *host = nullptr;
    return container ? container->QueryInterface(host) : E_FAIL;
}
