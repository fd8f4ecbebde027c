// What all property pages share: texts and size from resources, the edited objects, the keyboard.
#include "platform/atl/Page.h"
#include "platform/com/Texts.h"
#include "platform/core/Modules.h"
#include "platform/core/Templates.h"

namespace platform {
namespace {

// From the current resource module, else the library's own; null for a missing text.
LPOLESTR loadText(UINT id) {
    CString text;
    return id && text.LoadString(id) && !text.IsEmpty() ? taskText(text.view()) : nullptr;
}

} // namespace

HRESULT PropertyPageState::describe(int templateId, PROPPAGEINFO* info) {
    if (!info)
        return E_POINTER;
    const auto dialog =
        readTemplate<DialogTemplate>(findCurrentResource(ResourceType::Dialog, uint32_t(templateId)));
    if (!dialog)
        return E_UNEXPECTED;
    m_size = dialogPixels(dialog->width, dialog->height);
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
    const bool input = isKeyMessage(message->message) || isMouseMessage(message->message);
    return input && page && IsDialogMessageW(page, message) ? S_OK : S_FALSE;
}

} // namespace platform
