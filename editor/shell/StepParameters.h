// Reading the parameters of a workflow step. What is absent reads as false or empty.
#pragma once

#include "platform/core/Text.h"
#include "toolkit/framework/Values.h"

#include <vector>

// When GetBool fails, the flag keeps its 0. Any other value comes out as 1, so callers can compare
// the result with another BOOL by !=.
inline BOOL StepFlag(HM::IHMParams& parameters, const char* name) {
    BYTE flag = 0;
    parameters.GetBool(name, &flag);
    return flag != 0;
}

inline CString StepText(HM::IHMParams& parameters, const char* name) {
    const WCHAR* text = u"";
    parameters.GetString(name, &text);
    return text;
}

// A null list gives no items. One that can't be fetched is left out, so an index in the result
// need not be the index in the list.
inline std::vector<HM::IP<HM::IDSVar>> ItemsOf(const HM::IP<HM::IDSC_Vector>& list) {
    std::vector<HM::IP<HM::IDSVar>> items;
    LONG count = 0;
    if (list)
        list->GetCount(&count);
    for (LONG index = 0; index < count; ++index)
        if (HM::IP<HM::IDSVar> item; SUCCEEDED(list->GetItem(index, item.Out(), 0)))
            items.push_back(item);
    return items;
}

inline std::vector<HM::IP<HM::IDSVar>> StepList(HM::IHMParams& parameters, const char* name) {
    HM::IP<HM::IDSC_Vector> list;
    parameters.GetList(name, list.Out());
    return ItemsOf(list);
}

inline std::vector<CString> StepTexts(HM::IHMParams& parameters, const char* name) { // without empty ones
    std::vector<CString> texts;
    // Items whose text can't be read are dropped like the empty ones, so the result may be shorter
    // than the list.
    for (const auto& item : StepList(parameters, name))
        if (const WCHAR* text = nullptr; SUCCEEDED(item->GetWide(&text)) && text && *text)
            texts.emplace_back(text);
    return texts;
}
