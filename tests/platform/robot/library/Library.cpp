// The library of the painter control.
#include "platform/atl/Control.h"
#include "platform/atl/Module.h"
#include "platform/com/Marshal.h"
#include "platform/com/TypeRows.h"
#include "platform/gdi/Draw.h"
#include "tests/platform/robot/Painter.h"

// The number 1 of Colour is also what put_Colour names in its change notification, so the two have
// to stay equal.
INTERFACE_TABLE(IPainter, "IPainter Interface") = {
    PROPERTY(1, Colour, "The colour it shows", VT_I4),
    METHOD(2, StrokeElsewhere, "Fires its event on another thread"),
};

// Keeps its sinks marshalled, so that every thread can call them.
template <class T>
class PainterEvents : public IConnectionPointImpl<T, &DIID__IPainterEvents> {
public:
    // m_vec holds the streams that Advise made, not the sinks. Detach gives up the reference the
    // query took, because AtlFreeMarshalStream releases the stream after dropping its marshal
    // data; the list still lets go of its own reference afterwards. Empty slots are skipped.
    ~PainterEvents() {
        for (const auto& stream : this->m_vec.copy())
            if (stream)
                AtlFreeMarshalStream(CComQIPtr<IStream>(stream).Detach());
    }
    // The stream takes the place of the sink in the list, so whoever reads m_vec must unmarshal
    // first, as fire does. The cookie is written only if marshalling worked.
    HRESULT Advise(IUnknown* sink, DWORD* cookie) override {
        CComPtr<IStream> stream;
        const HRESULT marshalled = AtlMarshalPtrInProc(sink, DIID__IPainterEvents, &stream);
        if (SUCCEEDED(marshalled))
            *cookie = this->m_vec.Add(stream);
        return marshalled;
    }
    // Unmarshals each sink on the calling thread, which gives a pointer that this thread may use.
    // The loop runs over a copy, so a sink that connects or disconnects during its call doesn't
    // disturb it. A sink that can't be unmarshalled is passed over, and the result of the call
    // isn't looked at.
    void fire(DISPID id, CComVariant argument) {
        for (const auto& stream : this->m_vec.copy()) {
            CComPtr<IDispatch> sink;
            if (stream && SUCCEEDED(AtlUnmarshalPtr(CComQIPtr<IStream>(stream), DIID__IPainterEvents,
                                                    reinterpret_cast<IUnknown**>(&sink))))
                platform::callMethod(sink, id, {argument});
        }
    }
};

class CPainter : public CComObjectRootEx<CComSingleThreadModel>,
                 public IDispatchImpl<IPainter>,
                 public IPersistStreamInitImpl<CPainter>,
                 public IOleControlImpl<CPainter>,
                 public IOleObjectImpl<CPainter>,
                 public IOleInPlaceActiveObjectImpl<CPainter>,
                 public IViewObjectExImpl<CPainter>,
                 public IOleInPlaceObjectWindowlessImpl<CPainter>,
                 public IConnectionPointContainerImpl<CPainter>,
                 public IPropertyNotifySinkCP<CPainter>,
                 public PainterEvents<CPainter>,
                 public IPersistStorageImpl<CPainter>,
                 public CComCoClass<CPainter, &CLSID_Painter>,
                 public CComControl<CPainter> {
public:
    // A COLORREF with red in the lowest byte, so this blue is 0xFF0000. The property map saves the
    // same four bytes as VT_UI4.
    LONG colour = LONG(RGB(0, 0, 255));

    DECLARE_REGISTRY_RESOURCEID(101)
    BEGIN_COM_MAP(CPainter)
    COM_INTERFACE_ENTRY(IPainter)
    COM_INTERFACE_ENTRY(IDispatch)
    COM_INTERFACE_ENTRY(IViewObjectEx)
    COM_INTERFACE_ENTRY(IOleInPlaceObjectWindowless)
    COM_INTERFACE_ENTRY(IOleInPlaceObject)
    COM_INTERFACE_ENTRY2(IOleWindow, IOleInPlaceObjectWindowless)
    COM_INTERFACE_ENTRY(IOleInPlaceActiveObject)
    COM_INTERFACE_ENTRY(IOleControl)
    COM_INTERFACE_ENTRY(IOleObject)
    COM_INTERFACE_ENTRY(IPersistStreamInit)
    COM_INTERFACE_ENTRY(IConnectionPointContainer)
    COM_INTERFACE_ENTRY(IPersistStorage)
    END_COM_MAP()
    BEGIN_PROP_MAP(CPainter)
    PROP_DATA_ENTRY("_cx", m_sizeExtent.cx, VT_UI4)
    PROP_DATA_ENTRY("_cy", m_sizeExtent.cy, VT_UI4)
    PROP_DATA_ENTRY("Colour", colour, VT_UI4)
    END_PROP_MAP()
    BEGIN_CONNECTION_POINT_MAP(CPainter)
    CONNECTION_POINT_ENTRY(DIID__IPainterEvents)
    CONNECTION_POINT_ENTRY(IID_IPropertyNotifySink)
    END_CONNECTION_POINT_MAP()
    BEGIN_MSG_MAP(CPainter)
    CHAIN_MSG_MAP(CComControl<CPainter>)
    DEFAULT_REFLECTION_HANDLER()
    END_MSG_MAP()

    HRESULT OnDraw(ATL_DRAWINFO& info) override {
        const HBRUSH brush = CreateSolidBrush(COLORREF(colour));
        FillRect(info.hdcDraw, info.prcBounds, brush);
        DeleteObject(brush);
        return S_OK;
    }
    // Stores the value before telling anyone, so a container that redraws or reads the property at
    // once gets the new one. Setting the same colour again notifies as well.
    HRESULT put_Colour(LONG value) override {
        colour = value;
        FireViewChange();
        return CFirePropNotifyEvent::FireOnChanged(GetUnknown(), 1);
    }
    HRESULT get_Colour(LONG* value) override {
        *value = colour;
        return S_OK;
    }
    HRESULT StrokeElsewhere() override {
        const auto stroke = [](void* self) -> DWORD {
            static_cast<CPainter*>(self)->fire(strokeEvent, CComVariant(ULONG(GetCurrentThreadId())));
            return 0;
        };
        // The thread gets a bare pointer and takes no reference, so the wait has to last until
        // fire has returned; otherwise the object could go away beneath it.
        const HANDLE thread = CreateThread(nullptr, 0, stroke, this, 0, nullptr);
        WaitForSingleObject(thread, INFINITE);
        CloseHandle(thread);
        return S_OK;
    }
};

// Class objects and registration go by this table, so another class of the library needs a row
// here.
BEGIN_OBJECT_MAP(objects)
OBJECT_ENTRY(CLSID_Painter, CPainter)
END_OBJECT_MAP()

class CPainterModule : public CAtlDllModuleT<CPainterModule> {
public:
    CPainterModule() : CAtlDllModuleT(objects) {}
} module;

extern "C" HRESULT DllGetClassObject(REFCLSID clsid, REFIID id, void** object) {
    return module.DllGetClassObject(clsid, id, object);
}
extern "C" HRESULT DllCanUnloadNow() { return module.DllCanUnloadNow(); }
extern "C" HRESULT DllRegisterServer() { return module.DllRegisterServer(); }
extern "C" HRESULT DllUnregisterServer() { return module.DllUnregisterServer(); }
