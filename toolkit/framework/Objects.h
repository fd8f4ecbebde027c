// Creating the framework's own objects, for the other parts of the toolkit. All other code gets them from the
// root's factory or from an operation.
#pragma once

#include "toolkit/framework/Events.h"
#include "toolkit/framework/Root.h"

#include <initializer_list>
#include <string>
#include <variant>
#include <vector>

namespace HM {

using Content = std::variant<std::monostate, LONG, bool, std::u16string, CComPtr<IUnknown>>;

CComPtr<IDSVar> makeValue(Content content = {});
void copyValue(IDSVar& from, IDSVar& to);
CComPtr<IDSC_Vector> makeVector();
CComPtr<IDSC_Vector> makeVector(const std::vector<LONG>& numbers);
CComPtr<IDSC_Map> makeMap();
CComPtr<IHMParams> makeParams(std::initializer_list<std::pair<const char*, Content>> entries = {});
CComPtr<IHollowmere> makeRoot();

// An event of a source that exists on every root, to be filled and fired by that source.
HRESULT createEvent(IHollowmere* root, const char* source, const char* event, CComPtr<IEventSource>& origin,
                    CComPtr<_IEvent>& object);

struct EventParameter {
    const char* name;
    Content content;
};
// Fires such an event and returns it, since handlers may have written its parameters.
CComPtr<_IEvent> fire(IHollowmere* root, const char* source, const char* event,
                      const std::vector<EventParameter>& parameters = {});

} // namespace HM
