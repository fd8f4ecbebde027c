/*
 * Reads and writes single entries in a root's property store for the workflow's objects. The
 * readers treat a missing root or store as a missing entry and return a zero, empty or null result
 * instead of an error.
 */
#include "toolkit/framework/workflow/RootProperties.h"

#include "platform/core/Handle.h"
#include "platform/user/Window.h"

namespace HM {
namespace {

LONG longProperty(IHollowmere* root, const char* name) {
    CComPtr<IPropertyStore> properties;
    LONG value = 0;
    if (root && SUCCEEDED(root->GetPropertyStore(&properties)))
        properties->GetLong(name, &value);
    return value;
}

} // namespace

std::u16string textProperty(IHollowmere* root, const char* name) {
    CComPtr<IPropertyStore> properties;
    const WCHAR* text = u"";
    if (root && SUCCEEDED(root->GetPropertyStore(&properties)))
        properties->GetString(name, &text);
    return text;
}

HWND applicationWindow(IHollowmere* root) {
    // The cast to uint32_t keeps a LONG with its top bit set from being sign-extended on the way
    // to a handle.
    const HWND window = platform::handleFrom<HWND>(uint32_t(longProperty(root, PROP_APPWINDOW)));
    return IsWindow(window) ? window : nullptr;
}

store::PageRef activePage(IHollowmere* root) {
    const store::Document* const document = store::findDocument({longProperty(root, PROP_ACTIVEDOCUMENT), 0});
    return document ? document->at(document->active) : nullptr;
}

// Needs a root that is not null, unlike the readers.
void putLongProperty(IHollowmere* root, const char* name, LONG value) {
    CComPtr<IPropertyStore> properties;
    // SetLong runs only when AddLong fails, so one call serves both a new entry and one that
    // AddLong refuses.
    if (SUCCEEDED(root->GetPropertyStore(&properties)) && FAILED(properties->AddLong(name, value)))
        properties->SetLong(name, value);
}

} // namespace HM
