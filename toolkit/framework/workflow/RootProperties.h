// What the workflow's objects read from a root's properties.
#pragma once

#include "toolkit/framework/Root.h"

namespace HM {

// Empty when there is no root, no such entry or no such interface.
template <class Interface>
CComQIPtr<Interface> objectProperty(IHollowmere* root, const char* name) {
    CComPtr<IPropertyStore> properties;
    CComPtr<IUnknown> object;
    if (root && SUCCEEDED(root->GetPropertyStore(&properties)))
        properties->GetObject(name, &object);
    return object;
}

// The owner of dialogs and messages; null unless PROP_APPWINDOW names a window that exists.
HWND applicationWindow(IHollowmere* root);

} // namespace HM
