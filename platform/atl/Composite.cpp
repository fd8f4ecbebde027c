// Size and background colour of controls made from a dialog.
#include "platform/atl/Composite.h"
#include "platform/atl/Host.h"
#include "platform/core/Machine.h"
#include "platform/core/Modules.h"
#include "platform/user/Resource.h"

namespace platform {

SIZE extentOfDialog(int templateId) {
    HMODULE module = nullptr;
    findCurrentResource(ResourceType::Dialog, uint32_t(templateId), &module);
    const auto dialog = findDialog(module, uint32_t(templateId));
    if (!dialog)
        return {0, 0};
    RECT size{0, 0, dialog->width, dialog->height};
    MapDialogRect(nullptr, &size);
    return himetricFromPixels({size.right, size.bottom});
}

void passBackColour(HWND window, OLE_COLOR colour) {
    const auto tell = [](HWND child, LPARAM argument) -> BOOL {
        CComPtr<IUnknown> host;
        if (SUCCEEDED(AtlAxGetHost(child, &host)))
            if (const CComQIPtr<IAxWinAmbientDispatch> surroundings = host)
                surroundings->put_BackColor(OLE_COLOR(argument));
        return TRUE;
    };
    EnumChildWindows(window, tell, LPARAM(colour));
}

} // namespace platform
