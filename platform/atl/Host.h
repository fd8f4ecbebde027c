// A window that hosts a control: it provides the control's site, position and ambient properties, and closes
// the control when it is destroyed.
#pragma once

#include "platform/atl/Window.h"
#include "platform/com/Ole.h"

#define CAXWIN_CLASS u"AtlAxWin80"

// The ambient properties that the host gives its control.
INTERFACE_ID(IAxWinAmbientDispatch, "5f0d1a3c-7d0e-4b52-9c1e-2f1b8f5a6e10")
struct IAxWinAmbientDispatch : IDispatch {
    virtual HRESULT put_BackColor(OLE_COLOR colour) = 0;
    virtual HRESULT put_UserMode(VARIANT_BOOL userMode) = 0;
};

// Registers the window class. A window of that class whose text names a control class creates the control
// itself, which is how dialog templates hold controls.
BOOL AtlAxWinInit();

// `name` is a class id as text or a ProgID. The control is loaded from the stream, or initialised as new
// without one. `sink` is connected to its events, and it is active in the window when the call returns.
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
