// What all property pages share: texts and size from resources, the edited objects, the keyboard.
#include "platform/atl/Page.h"
#include "platform/core/Modules.h"
#include "platform/user/Resource.h"

namespace platform {
namespace {

// From the current resource module, else the library's own; null for a missing text.
LPOLESTR loadText(UINT id) {
    HMODULE module = nullptr;
    findCurrentResource(ResourceType::String, id, &module);
    const std::u16string text = id ? findText(module, id) : std::u16string();
    if (text.empty())
        return nullptr;
    const auto copy = static_cast<LPOLESTR>(CoTaskMemAlloc((text.size() + 1) * sizeof(OLECHAR)));
    if (copy)
        std::copy_n(text.c_str(), text.size() + 1, copy);
    return copy;
}

} // namespace

HRESULT PropertyPageState::describe(int templateId, PROPPAGEINFO* info) {
    if (!info)
        return E_POINTER;
    HMODULE module = nullptr;
    findCurrentResource(ResourceType::Dialog, uint32_t(templateId), &module);
    const auto dialog = findDialog(module, uint32_t(templateId));
    if (!dialog)
        return E_UNEXPECTED;
    RECT size{0, 0, dialog->width, dialog->height};
    MapDialogRect(nullptr, &size);
    m_size = {size.right, size.bottom};
    *info = {sizeof(PROPPAGEINFO),      loadText(m_dwTitleID),    m_size,
             loadText(m_dwDocStringID), loadText(m_dwHelpFileID), m_dwHelpContext};
    return S_OK;
}

HRESULT PropertyPageState::keepObjects(ULONG count, IUnknown** given) {
    if (count && !given)
        return E_POINTER;
    std::vector<CComPtr<IUnknown>> kept(given, given + count);
    objects.swap(kept);
    pointers.assign(objects.begin(), objects.end());
    m_ppUnk = pointers.empty() ? nullptr : pointers.data();
    m_nObjects = count;
    return S_OK;
}

HRESULT PropertyPageState::translate(HWND page, MSG* message) {
    if (!message)
        return E_POINTER;
    const bool input = (message->message >= WM_KEYFIRST && message->message <= WM_KEYLAST) ||
                       (message->message >= WM_MOUSEFIRST && message->message <= WM_MOUSELAST);
    return input && page && IsDialogMessageW(page, message) ? S_OK : S_FALSE;
}

} // namespace platform
