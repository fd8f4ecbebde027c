// A window that holds a control: it gives the control its site, its place and its surroundings, and ends it
// with itself.
#pragma once

#include "platform/atl/Window.h"
#include "platform/com/Ole.h"

#define CAXWIN_CLASS u"AtlAxWin80"

// What the host tells its control about its surroundings.
INTERFACE_ID(IAxWinAmbientDispatch, "5f0d1a3c-7d0e-4b52-9c1e-2f1b8f5a6e10")
struct IAxWinAmbientDispatch : IDispatch {
    virtual HRESULT put_BackColor(OLE_COLOR colour) = 0;
    virtual HRESULT get_BackColor(OLE_COLOR* colour) = 0;
    virtual HRESULT put_ForeColor(OLE_COLOR colour) = 0;
    virtual HRESULT get_ForeColor(OLE_COLOR* colour) = 0;
    virtual HRESULT put_UserMode(VARIANT_BOOL userMode) = 0;
    virtual HRESULT get_UserMode(VARIANT_BOOL* userMode) = 0;
};

// Makes the window class known. A window of it whose text names a class makes that control by itself, which
// is how dialog templates hold controls.
BOOL AtlAxWinInit();

// `name` is a class id as text or a ProgID. The control is loaded from the stream, or starts anew without
// one; listens with `sink` to its events; and is active in the window when the call returns.
HRESULT AtlAxCreateControlEx(LPCOLESTR name, HWND window, IStream* stream, IUnknown** host,
                             IUnknown** control, REFIID events = IID_NULL, IUnknown* sink = nullptr);
HRESULT AtlAxAttachControl(IUnknown* control, HWND window, IUnknown** host);
HRESULT AtlAxGetControl(HWND window, IUnknown** control);
HRESULT AtlAxGetHost(HWND window, IUnknown** host);

template <class TBase = CWindow>
class CAxWindowT : public TBase {
public:
    CAxWindowT(HWND window = nullptr) : TBase(window) { AtlAxWinInit(); }
    using TBase::operator=;

    static LPCTSTR GetWndClassName() { return CAXWIN_CLASS; }
    HWND Create(HWND parent, _U_RECT rectangle = nullptr, LPCTSTR text = nullptr, DWORD style = 0,
                DWORD exStyle = 0, _U_MENUorID id = 0U, LPVOID parameter = nullptr) {
        return CWindow::Create(GetWndClassName(), parent, rectangle, text, style, exStyle, id, parameter);
    }

    HRESULT CreateControl(LPCOLESTR name, IStream* stream = nullptr, IUnknown** host = nullptr) {
        return CreateControlEx(name, stream, host);
    }
    HRESULT CreateControlEx(LPCOLESTR name, IStream* stream = nullptr, IUnknown** host = nullptr,
                            IUnknown** control = nullptr, REFIID events = IID_NULL,
                            IUnknown* sink = nullptr) {
        return AtlAxCreateControlEx(name, this->m_hWnd, stream, host, control, events, sink);
    }
    HRESULT AttachControl(IUnknown* control, IUnknown** host = nullptr) {
        return AtlAxAttachControl(control, this->m_hWnd, host);
    }
    HRESULT QueryControl(REFIID id, void** object) {
        CComPtr<IUnknown> control;
        const HRESULT found = AtlAxGetControl(this->m_hWnd, &control);
        return FAILED(found) ? found : control->QueryInterface(id, object);
    }
    template <class Q>
    HRESULT QueryControl(Q** object) {
        return QueryControl(__uuidof(Q), reinterpret_cast<void**>(object));
    }
    template <class Q>
    HRESULT QueryHost(Q** object) {
        CComPtr<IUnknown> host;
        const HRESULT found = AtlAxGetHost(this->m_hWnd, &host);
        return FAILED(found) ? found : host->QueryInterface(__uuidof(Q), reinterpret_cast<void**>(object));
    }
};
using CAxWindow = CAxWindowT<CWindow>;
