#include "frame/control/MarshalledConnectionPoint.h"

#include "platform/com/Marshal.h"
#include "platform/core/Machine.h"

static HRESULT Marshal(REFIID iid, IUnknown* sink, CComPtr<IStream>& stream) {
    CComPtr<IUnknown> wanted;
    const HRESULT result = sink->QueryInterface(iid, reinterpret_cast<void**>(&wanted));
    return FAILED(result) ? result : AtlMarshalPtrInProc(sink, iid, &stream);
}

HRESULT AdviseMarshalled(CComDynamicUnkArray& sinks, REFIID iid, IUnknown* sink, DWORD* cookie) {
    if (cookie)
        *cookie = 0;
    if (!sink || !cookie)
        return E_POINTER;
    CComPtr<IStream> stream;
    const HRESULT result = Marshal(iid, sink, stream);
    if (FAILED(result))
        return result == E_NOINTERFACE ? CONNECT_E_CANNOTCONNECT : result;
    *cookie = sinks.Add(stream);
    if (*cookie)
        return S_OK;
    AtlFreeMarshalStream(stream.Detach());
    return CONNECT_E_ADVISELIMIT;
}

HRESULT UnadviseMarshalled(CComDynamicUnkArray& sinks, DWORD cookie) {
    if (cookie == 0 || cookie > DWORD(sinks.GetSize()))
        return CONNECT_E_NOCONNECTION;
    CComQIPtr<IStream> stream(sinks.GetAt(int(cookie - 1)));
    if (!sinks.Remove(cookie))
        return CONNECT_E_NOCONNECTION;
    AtlFreeMarshalStream(stream.Detach());
    return S_OK;
}

void FireMarshalled(const CComDynamicUnkArray& sinks, REFIID iid, DISPID id, DISPPARAMS* parameters,
                    VARIANT* result) {
    for (const auto& slot : sinks.copy()) {
        const CComQIPtr<IStream> stream(slot);
        CComPtr<IUnknown> sink;
        if (!stream || FAILED(AtlUnmarshalPtr(stream, iid, &sink)) || !sink)
            continue;
        // A sink overwrites the result without freeing it, so an earlier text or object is set aside.
        CComVariant earlier;
        if (result && (result->vt == VT_BSTR || result->vt == VT_UNKNOWN || result->vt == VT_DISPATCH))
            earlier.Attach(result);
        static_cast<IDispatch*>(sink.p)->Invoke(id, IID_NULL, LOCALE_USER_DEFAULT, DISPATCH_METHOD,
                                                parameters, result, nullptr, nullptr);
        if (result && result->vt == VT_EMPTY)
            earlier.Detach(result);
    }
}
