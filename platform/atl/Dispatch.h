// IDispatch and class information for automation clients, implemented from the type tables.
#pragma once

#include "platform/com/Ole.h"
#include "platform/com/TypeTable.h"

template <class T, const IID* piid = &__uuidof(T), const GUID* plibid = &GUID_NULL, WORD major = 1,
          WORD minor = 0>
class IDispatchImpl : public T {
public:
    HRESULT GetTypeInfoCount(UINT* count) override {
        if (!count)
            return E_POINTER;
        *count = 1;
        return S_OK;
    }
    HRESULT GetTypeInfo(UINT index, LCID, ITypeInfo** info) override {
        if (!info)
            return E_POINTER;
        *info = index == 0 ? platform::typeInfo(*piid).Detach() : nullptr;
        return *info ? S_OK : index == 0 ? TYPE_E_ELEMENTNOTFOUND : DISP_E_BADINDEX;
    }
    HRESULT GetIDsOfNames(REFIID, LPOLESTR* names, UINT count, LCID, DISPID* ids) override {
        return platform::idsOfNames(platform::typeTable<T>(), names, count, ids);
    }
    HRESULT Invoke(DISPID id, REFIID, LCID, WORD flags, DISPPARAMS* arguments, VARIANT* result,
                   EXCEPINFO* exception, UINT* wrongArgument) override {
        return platform::answer([&] {
            return platform::invoke(platform::typeTable<T>(), static_cast<T*>(this), id, flags, arguments,
                                    result, exception, wrongArgument);
        });
    }
};

template <const CLSID* pclsid, const IID* psource, const GUID* plibid = &GUID_NULL, WORD major = 1,
          WORD minor = 0>
class IProvideClassInfo2Impl : public IProvideClassInfo2 {
public:
    HRESULT GetClassInfo(ITypeInfo** info) override {
        if (!info)
            return E_POINTER;
        *info = platform::typeInfo(*pclsid).Detach();
        return *info ? S_OK : TYPE_E_ELEMENTNOTFOUND;
    }
    HRESULT GetGUID(DWORD kind, GUID* guid) override {
        if (!guid)
            return E_POINTER;
        *guid = kind == GUIDKIND_DEFAULT_SOURCE_DISP_IID ? *psource : GUID_NULL;
        return kind == GUIDKIND_DEFAULT_SOURCE_DISP_IID ? S_OK : E_INVALIDARG;
    }
};

// Declares that one interface supports rich error information.
template <const IID* piid>
class ISupportErrorInfoImpl : public ISupportErrorInfo {
public:
    HRESULT InterfaceSupportsErrorInfo(REFIID id) override { return id == *piid ? S_OK : S_FALSE; }
};
