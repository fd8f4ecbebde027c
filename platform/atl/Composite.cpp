// Size and background colour of controls made from a dialog.
#include "platform/atl/Composite.h"
#include "platform/atl/Host.h"
#include "platform/core/Modules.h"
#include "platform/core/Templates.h"

namespace platform {

SIZE extentOfDialog(int templateId) {
    const auto dialog =
        readTemplate<DialogTemplate>(findCurrentResource(ResourceType::Dialog, uint32_t(templateId)));
    return dialog ? himetricFromPixels(dialogPixels(dialog->width, dialog->height)) : SIZE{0, 0};
}

void passBackColour(HWND window, OLE_COLOR colour) {
    const auto tell = [](HWND child, LPARAM argument) -> BOOL {
        CComPtr<IUnknown> host;
        if (SUCCEEDED(AtlAxGetHost(child, &host)))
            if (const CComQIPtr<IAxWinAmbientDispatch> surroundings = host)
                surroundings->put_BackColor(OLE_COLOR(argument));
        return TRUE;
    };
    if (window) // null would mean all windows, the container's too
        EnumChildWindows(window, tell, LPARAM(colour));
}

} // namespace platform
