// The pictures of steps and of their objects. The toolkit has no resources, so they are drawn from tables of
// shapes, smoothly and at any size.
#pragma once

#include "platform/gdi/Surface.h"

namespace HM {

enum class Icon {
    Folder,
    Camera,
    Scanner,
    OpenDocument,
    Enhance,
    Zones,
    Recognise,
    Proofread,
    Marker,
    Export,
    Disk,
    Clipboard,
    Missing,
    Page,
    PictureFile,
    Done,
    Warning,
    Error,
};

// 32 bits, the fourth byte being the opacity. The picture is square, in the middle of `size`.
std::shared_ptr<platform::Surface> renderIcon(Icon icon, SIZE size);
HICON sharedIcon(Icon icon, int size); // cached; never destroyed

} // namespace HM
