#include "toolkit/framework/workflow/RootProperties.h"

#include "platform/core/Handle.h"
#include "platform/user/Window.h"

namespace HM {

HWND applicationWindow(IHollowmere* root) {
    CComPtr<IPropertyStore> properties;
    LONG number = 0;
    if (root && SUCCEEDED(root->GetPropertyStore(&properties)))
        properties->GetLong(PROP_APPWINDOW, &number);
    const HWND window = platform::handleFrom<HWND>(uint32_t(number));
    return IsWindow(window) ? window : nullptr;
}

} // namespace HM
