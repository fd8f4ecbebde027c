// Controls: objects that a container places in one of its windows, activates there and draws. CComControlBase
// holds the state and does the work; the I…Impl templates only give its functions the interfaces' names, so a
// class can override any of them.
//
// Life cycle: create, InitNew or Load, client site, DoVerb (the window is made inside the site's rectangle),
// use, deactivate (the window is destroyed, the object lives on), release.
#pragma once

#include "platform/atl/Connection.h"
#include "platform/atl/Dispatch.h"
#include "platform/atl/Object.h"
#include "platform/atl/Persist.h"
#include "platform/atl/Window.h"
#include "platform/com/Ole.h"

struct ATL_DRAWINFO {
    UINT cbSize;
    DWORD dwDrawAspect;
    LONG lindex;
    HDC hicTargetDev;
    HDC hdcDraw;
    LPCRECT prcBounds; // where to draw, in pixels
    LPCRECT prcWBounds;
};

class CComControlBase {
public:
    explicit CComControlBase(HWND& window) : m_hWndCD(window) {}
    virtual ~CComControlBase() = default;
    CComControlBase(const CComControlBase&) = delete;
    CComControlBase& operator=(const CComControlBase&) = delete;

    // ---- for the class to override
    virtual HRESULT OnDraw(ATL_DRAWINFO&) { return S_OK; }
    virtual HWND CreateControlWindow(HWND parent, RECT& place) = 0;
    virtual HRESULT ControlQueryInterface(REFIID id, void** object) = 0;
    virtual BOOL PreTranslateAccelerator(MSG*, HRESULT&) { return FALSE; }

    // ---- state
    HWND& m_hWndCD;
    CComPtr<IOleClientSite> m_spClientSite;
    CComPtr<IOleInPlaceSite> m_spInPlaceSite;
    CComQIPtr<IDispatch> m_spAmbientDispatch;
    CComPtr<IAdviseSink> m_spAdviseSink; // of drawing
    CComDynamicUnkArray m_adviseSinks;   // of the object
    SIZE m_sizeExtent{5080, 5080};       // in 1/100 mm
    SIZE m_sizeNatural{5080, 5080};
    RECT m_rcPos{0, 0, 0, 0};
    bool m_bWindowOnly = false; // windowless activation is not supported
    bool m_bInPlaceActive = false;
    bool m_bUIActive = false;
    bool m_bRequiresSave = false;

    void SetDirty(BOOL dirty) { m_bRequiresSave = dirty != FALSE; }

    // ---- ambient properties
    HRESULT GetAmbientProperty(DISPID property, VARIANT& value);
    HRESULT GetAmbientUserMode(BOOL& userMode); // false while a form is designed
    HRESULT GetAmbientBackColor(OLE_COLOR& colour) {
        return GetAmbientNumber(DISPID_AMBIENT_BACKCOLOR, colour);
    }

    // ---- the implementation behind the interfaces
    HRESULT SetClientSite(IOleClientSite* site);
    HRESULT SetExtent(DWORD aspect, SIZEL* size);
    HRESULT GetExtent(DWORD aspect, SIZEL* size);
    HRESULT InPlaceActivate(LONG verb);
    HRESULT DoUnknownVerb(LONG verb);
    HRESULT InPlaceDeactivate();
    HRESULT UIDeactivate();
    HRESULT SetObjectRects(const RECT* place, const RECT* clip);
    HRESULT Close();
    HRESULT Hide();
    HRESULT ShowProperties(HWND parent);
    HRESULT Draw(DWORD aspect, LONG index, HDC target, HDC context, const RECT* bounds,
                 const RECT* windowBounds);
    HRESULT TranslateAccelerator(MSG* message);
    HRESULT QuickActivate(QACONTAINER* container, QACONTROL* control, REFCLSID clsid, const IID* events);
    HRESULT FireViewChange(); // draws again, wherever it is shown
    void SendOnClose();

    LRESULT OnPaint(UINT message, WPARAM wParam, LPARAM lParam, BOOL& handled);
    // Both leave the message unhandled.
    LRESULT OnSetFocus(UINT message, WPARAM wParam, LPARAM lParam, BOOL& handled);
    LRESULT OnKillFocus(UINT message, WPARAM wParam, LPARAM lParam, BOOL& handled);
    LRESULT OnMouseActivate(UINT message, WPARAM wParam, LPARAM lParam, BOOL& handled);

private:
    template <class Q>
    CComPtr<Q> query() {
        CComPtr<Q> found;
        ControlQueryInterface(__uuidof(Q), reinterpret_cast<void**>(&found));
        return found;
    }
    HRESULT GetAmbientNumber(DISPID property, DWORD& number);
    bool HasFocus() const;
    void UIActivate(IOleInPlaceFrame* frame, IOleInPlaceUIWindow* document);
};

namespace platform {
SIZE himetricFromPixels(SIZE pixels); // 1/100 mm
// What the registry says under the class's MiscStatus key.
HRESULT miscStatus(REFCLSID clsid, DWORD aspect, DWORD* status);
HRESULT userType(REFCLSID clsid, LPOLESTR* name);
} // namespace platform

template <class T, class WinBase = CWindowImpl<T>>
class CComControl : public CComControlBase, public WinBase {
public:
    CComControl() : CComControlBase(this->m_hWnd) {}

    HWND CreateControlWindow(HWND parent, RECT& place) override {
        return static_cast<T*>(this)->Create(parent, place);
    }
    HRESULT ControlQueryInterface(REFIID id, void** object) override {
        return static_cast<T*>(this)->_InternalQueryInterface(id, object);
    }
    IUnknown* GetMessageOwner() override {
        auto* self = static_cast<T*>(this);
        return self->IsAlive() ? self->GetUnknown() : nullptr;
    }

    using _ControlBase = CComControl;
    BEGIN_MSG_MAP(CComControl)
    MESSAGE_HANDLER(WM_PAINT, CComControlBase::OnPaint)
    MESSAGE_HANDLER(WM_SETFOCUS, CComControlBase::OnSetFocus)
    MESSAGE_HANDLER(WM_KILLFOCUS, CComControlBase::OnKillFocus)
    MESSAGE_HANDLER(WM_MOUSEACTIVATE, CComControlBase::OnMouseActivate)
    END_MSG_MAP()
};

// ---- interfaces -------------------------------------------------------------------------------------------

template <class T>
class IOleControlImpl : public IOleControl {
public:
    HRESULT OnAmbientPropertyChange(DISPID) override { return S_OK; }
};

template <class T>
class IOleObjectImpl : public IOleObject {
public:
    HRESULT SetClientSite(IOleClientSite* site) override {
        return self()->CComControlBase::SetClientSite(site);
    }
    HRESULT GetClientSite(IOleClientSite** site) override { return self()->m_spClientSite.CopyTo(site); }
    HRESULT Close(DWORD) override { return self()->CComControlBase::Close(); }
    HRESULT DoVerb(LONG verb, MSG*, IOleClientSite*, LONG index, HWND parent, const RECT*) override {
        if (index != 0 && index != -1)
            return DV_E_LINDEX;
        return platform::answer([&]() -> HRESULT {
            switch (verb) {
            case OLEIVERB_PRIMARY:
            case OLEIVERB_SHOW:
            case OLEIVERB_OPEN: // there is no other window to open it in
            case OLEIVERB_INPLACEACTIVATE:
            case OLEIVERB_UIACTIVATE:
                return self()->InPlaceActivate(verb);
            case OLEIVERB_HIDE:
                return self()->Hide();
            case OLEIVERB_PROPERTIES:
                return self()->ShowProperties(parent);
            case OLEIVERB_DISCARDUNDOSTATE:
                return S_OK;
            default:
                return self()->DoUnknownVerb(verb);
            }
        });
    }
    HRESULT GetUserClassID(CLSID* clsid) override {
        if (!clsid)
            return E_POINTER;
        *clsid = T::GetObjectCLSID();
        return S_OK;
    }
    HRESULT GetUserType(DWORD, LPOLESTR* name) override {
        return platform::userType(T::GetObjectCLSID(), name);
    }
    HRESULT SetExtent(DWORD aspect, SIZEL* size) override {
        return self()->CComControlBase::SetExtent(aspect, size);
    }
    HRESULT GetExtent(DWORD aspect, SIZEL* size) override {
        return self()->CComControlBase::GetExtent(aspect, size);
    }
    HRESULT Advise(IAdviseSink* sink, DWORD* connection) override {
        return platform::adviseSink(self()->m_adviseSinks, IID_IAdviseSink, sink, connection);
    }
    HRESULT Unadvise(DWORD connection) override {
        return self()->m_adviseSinks.Remove(connection) ? S_OK : CONNECT_E_NOCONNECTION;
    }
    HRESULT GetMiscStatus(DWORD aspect, DWORD* status) override {
        return platform::miscStatus(T::GetObjectCLSID(), aspect, status);
    }

private:
    T* self() { return static_cast<T*>(this); }
};

template <class T>
class IOleInPlaceObjectWindowlessImpl : public IOleInPlaceObjectWindowless {
public:
    HRESULT GetWindow(HWND* window) override {
        if (!window)
            return E_POINTER;
        *window = self()->m_hWndCD;
        return *window ? S_OK : E_FAIL;
    }
    HRESULT InPlaceDeactivate() override {
        return platform::answer([&] { return self()->IOleInPlaceObject_InPlaceDeactivate(); });
    }
    HRESULT UIDeactivate() override {
        return platform::answer([&] { return self()->IOleInPlaceObject_UIDeactivate(); });
    }
    HRESULT SetObjectRects(const RECT* place, const RECT* clip) override {
        return self()->CComControlBase::SetObjectRects(place, clip);
    }

    // For the class to override.
    HRESULT IOleInPlaceObject_InPlaceDeactivate() { return self()->CComControlBase::InPlaceDeactivate(); }
    HRESULT IOleInPlaceObject_UIDeactivate() { return self()->CComControlBase::UIDeactivate(); }

private:
    T* self() { return static_cast<T*>(this); }
};

template <class T>
class IOleInPlaceActiveObjectImpl : public IOleInPlaceActiveObject {
public:
    HRESULT GetWindow(HWND* window) override {
        if (!window)
            return E_POINTER;
        *window = static_cast<T*>(this)->m_hWndCD;
        return *window ? S_OK : E_FAIL;
    }
    HRESULT TranslateAccelerator(MSG* message) override {
        return static_cast<T*>(this)->CComControlBase::TranslateAccelerator(message);
    }
};

template <class T>
class IViewObjectExImpl : public IViewObjectEx {
public:
    HRESULT Draw(DWORD aspect, LONG index, void*, DVTARGETDEVICE*, HDC target, HDC context,
                 const RECT* bounds, const RECT* windowBounds, BOOL (*)(DWORD_PTR), DWORD_PTR) override {
        return platform::answer([&] {
            return self()->CComControlBase::Draw(aspect, index, target, context, bounds, windowBounds);
        });
    }
    HRESULT SetAdvise(DWORD, DWORD, IAdviseSink* sink) override {
        self()->m_spAdviseSink = sink;
        return S_OK;
    }
    HRESULT GetAdvise(DWORD* aspects, DWORD* flags, IAdviseSink** sink) override {
        if (aspects)
            *aspects = DVASPECT_CONTENT;
        if (flags)
            *flags = 0;
        return sink ? self()->m_spAdviseSink.CopyTo(sink) : S_OK;
    }
    HRESULT GetExtent(DWORD aspect, LONG, DVTARGETDEVICE*, SIZEL* size) override {
        return self()->CComControlBase::GetExtent(aspect, size);
    }
    HRESULT GetViewStatus(DWORD* status) override {
        if (!status)
            return E_POINTER;
        *status = VIEWSTATUS_OPAQUE;
        return S_OK;
    }
    HRESULT QueryHitPoint(DWORD aspect, const RECT* bounds, POINT point, LONG, DWORD* hit) override {
        if (!hit || !bounds)
            return E_POINTER;
        *hit = aspect == DVASPECT_CONTENT && PtInRect(bounds, point) ? HITRESULT_HIT : HITRESULT_OUTSIDE;
        return aspect == DVASPECT_CONTENT ? S_OK : E_FAIL;
    }
    HRESULT QueryHitRect(DWORD aspect, const RECT* bounds, const RECT* place, LONG, DWORD* hit) override {
        if (!hit || !bounds || !place)
            return E_POINTER;
        RECT common;
        *hit = aspect == DVASPECT_CONTENT && IntersectRect(&common, bounds, place) ? HITRESULT_HIT
                                                                                   : HITRESULT_OUTSIDE;
        return aspect == DVASPECT_CONTENT ? S_OK : E_FAIL;
    }
    HRESULT GetNaturalExtent(DWORD aspect, LONG, DVTARGETDEVICE*, HDC, DVEXTENTINFO*, SIZEL* size) override {
        if (!size)
            return E_POINTER;
        *size = self()->m_sizeNatural;
        return aspect == DVASPECT_CONTENT ? S_OK : E_FAIL;
    }

private:
    T* self() { return static_cast<T*>(this); }
};

namespace platform {
// The interface of the first dispatch events in the object's connection map; null without any.
template <class T>
const IID* defaultEvents() {
    for (const ConnectionRow* row = T::GetConnMap(); row->id; ++row)
        if (*row->id != IID_IPropertyNotifySink)
            return row->id;
    return nullptr;
}
} // namespace platform

template <class T>
class IQuickActivateImpl : public IQuickActivate {
public:
    HRESULT QuickActivate(QACONTAINER* container, QACONTROL* control) override {
        return static_cast<T*>(this)->CComControlBase::QuickActivate(container, control, T::GetObjectCLSID(),
                                                                     platform::defaultEvents<T>());
    }
    HRESULT SetContentExtent(SIZEL* size) override {
        return static_cast<T*>(this)->CComControlBase::SetExtent(DVASPECT_CONTENT, size);
    }
    HRESULT GetContentExtent(SIZEL* size) override {
        return static_cast<T*>(this)->CComControlBase::GetExtent(DVASPECT_CONTENT, size);
    }
};

// Controls implement the interface but offer no format.
template <class T>
class IDataObjectImpl : public IDataObject {
public:
    HRESULT GetData(FORMATETC*, STGMEDIUM*) override { return DV_E_FORMATETC; }
    HRESULT QueryGetData(FORMATETC*) override { return DV_E_FORMATETC; }
    HRESULT EnumFormatEtc(DWORD, IEnumFORMATETC** formats) override {
        return platform::answer([&] { return platform::makeFormatList({}).CopyTo(formats); });
    }
};
