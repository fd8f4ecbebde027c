// For objects whose interface derives from IDispatch, but which offer nothing by name.
#pragma once

#include "platform/com/TypeTable.h"
#include "toolkit/support/Outputs.h"

namespace toolkit {

template <class Base>
class NoAutomation : public Base {
public:
    HRESULT GetTypeInfoCount(UINT* count) override { return give(count, 0); }
    HRESULT GetTypeInfo(UINT, LCID, ITypeInfo**) override { return DISP_E_BADINDEX; }
    HRESULT GetIDsOfNames(REFIID, LPOLESTR*, UINT, LCID, DISPID*) override { return DISP_E_UNKNOWNNAME; }
    HRESULT Invoke(DISPID, REFIID, LCID, WORD, DISPPARAMS*, VARIANT*, EXCEPINFO*, UINT*) override {
        return DISP_E_MEMBERNOTFOUND;
    }

protected:
    void* find(REFIID iid) override { return iid == IID_IDispatch ? static_cast<IDispatch*>(this) : nullptr; }
};

} // namespace toolkit
