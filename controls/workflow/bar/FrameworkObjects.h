// Short ways to the framework's objects and values. All accept a null root or an empty handle.
#pragma once

#include "frame/control/EventParameters.h"
#include "platform/core/Text.h"
#include "toolkit/framework/Ids.h"
#include "toolkit/framework/Workflow.h"

#include <vector>

// Gets objects and values out of the framework, and reports failure by a result code or an empty
// handle. CreateOnRoot asks the root for its factory and lets that make the object; MakeTextVector
// uses it twice, for the vector and for a value to fill it with. GetRootWorkflow reaches the
// workflow through the property store that GetProperties returns.
template <class T>
HRESULT CreateOnRoot(HM::IHollowmere* pRoot, REFCLSID clsid, HM::IP<T>& object, REFIID iid = __uuidof(T)) {
    HM::IP<HM::IDLMManager> factory;
    const HRESULT result = pRoot ? pRoot->GetDLMManager(factory.Out()) : E_FAIL;
    return FAILED(result) ? result
                          : factory->CreateInstance(clsid, iid, reinterpret_cast<void**>(object.Out()));
}

inline HM::IP<HM::IPropertyStore> GetProperties(HM::IHollowmere* pRoot) {
    HM::IP<HM::IPropertyStore> properties;
    if (pRoot)
        pRoot->GetPropertyStore(properties.Out());
    return properties;
}

inline HRESULT GetRootWorkflow(HM::IHollowmere* pRoot, HM::IP<HM::IWFDescription>& description) {
    const auto properties = GetProperties(pRoot);
    const HRESULT result =
        properties ? properties->GetObject(HM::PROP_WORKFLOW, description.Reset()) : E_FAIL;
    return FAILED(result) ? result : description.query();
}

inline std::vector<HM::IP<HM::IDSVar>> GetValues(const HM::IP<HM::IDSC_Vector>& vector) {
    std::vector<HM::IP<HM::IDSVar>> values;
    // The number of values found so far is the next index. With three items it asks for 0, 1 and
    // 2, and the failure at 3 ends the loop.
    for (HM::IP<HM::IDSVar> value; vector && SUCCEEDED(vector->GetItem(LONG(values.size()), value.Out(), 0));)
        values.push_back(value);
    return values;
}

inline CString GetText(const HM::IP<HM::IDSVar>& value) { // empty when it holds none
    const WCHAR* text = nullptr;
    if (value)
        value->GetWide(&text);
    return text;
}

inline HRESULT MakeTextVector(HM::IHollowmere* pRoot, const std::vector<CString>& texts,
                              HM::IP<HM::IDSC_Vector>& vector) {
    HM::IP<HM::IDSVar> value;
    HRESULT result = CreateOnRoot(pRoot, HM::CLSID_DataShop, vector);
    if (SUCCEEDED(result))
        result = CreateOnRoot(pRoot, HM::CLSID_DataShop, value);
    // One value object carries each text in turn. A text that it can't take is left out, and the
    // result doesn't change.
    for (const CString& text : texts)
        if (SUCCEEDED(result) && SUCCEEDED(value->SetAsWide(text)))
            vector->PushBack(value.get(), 1);
    return result;
}
