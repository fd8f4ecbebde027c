// What the workflow's objects keep in a root's properties.
#pragma once

#include "toolkit/framework/Root.h"
#include "toolkit/store/Document.h"

namespace HM {

inline constexpr char PROP_ACTIVEDOCUMENT[] = "actdoc"; // its id, on the application's root

// Empty when there is no root, no such entry or no such interface.
template <class Interface>
CComQIPtr<Interface> objectProperty(IHollowmere* root, const char* name) {
    CComPtr<IPropertyStore> properties;
    CComPtr<IUnknown> object;
    if (root && SUCCEEDED(root->GetPropertyStore(&properties)))
        properties->GetObject(name, &object);
    return object;
}

std::u16string textProperty(IHollowmere* root, const char* name); // empty when there is none

// The owner of dialogs and messages; null unless PROP_APPWINDOW names a window that exists.
HWND applicationWindow(IHollowmere* root);
store::PageRef activePage(IHollowmere* root); // of the active document; null when there is none

void putLongProperty(IHollowmere* root, const char* name, LONG value);

} // namespace HM
