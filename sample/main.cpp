// A small host program: it shows the library at work in a window, or, with `--picture FILE`, writes what the
// window would show.
#include "platform/gdi/Surface.h"
#include "platform/user/Dialog.h"
#include "platform/user/Message.h"
#include "platform/user/Paint.h"
#include "platform/user/Window.h"
#include "sample/ControlsDialog.h"
#include "sample/DisplaySeat.h"

#include <cstdio>
#include <cstring>
#include <optional>
#include <stdexcept>

namespace {

// Until the window is closed, or, without a person, until there is nothing more to do.
void runMessages(HWND window, bool untilIdle) {
    MSG message;
    while (untilIdle ? PeekMessageW(&message, nullptr, 0, 0, PM_REMOVE)
                     : GetMessageW(&message, nullptr, 0, 0) > 0) {
        if (IsWindow(window) && IsDialogMessageW(window, &message))
            continue;
        TranslateMessage(&message);
        DispatchMessageW(&message);
    }
}

} // namespace

int main(int count, char** arguments) {
    const char* pictureFile = nullptr;
    for (int i = 1; i < count; ++i)
        if (std::strcmp(arguments[i], "--picture") == 0 && i + 1 < count)
            pictureFile = arguments[++i];

    std::optional<DisplaySeat> seat;
    try {
        if (!pictureFile)
            seat.emplace();
    } catch (const std::runtime_error& error) {
        std::fprintf(stderr, "No display: %s\n", error.what());
        return 1;
    }
    const HWND window = CreateControlsDialog();
    runMessages(window, pictureFile != nullptr);
    const bool written = !pictureFile || platform::savePng(*platform::screenPicture(), pictureFile);
    if (!written)
        std::fprintf(stderr, "Can't write %s\n", pictureFile);
    if (IsWindow(window))
        DestroyWindow(window);
    return written ? 0 : 1;
}
