// A small host program: it shows the library's controls at work on a document of its own pages, or on the
// pictures that are named. With `--picture FILE` it writes what its window would show.
#include "platform/core/Modules.h"
#include "platform/gdi/Surface.h"
#include "platform/user/Message.h"
#include "platform/user/Paint.h"
#include "sample/DisplaySeat.h"
#include "sample/MainWindow.h"
#include "sample/SampleDocument.h"

#include <cstdio>
#include <cstring>
#include <optional>
#include <stdexcept>

namespace {

// The controls are created by class, so the library has to be registered, as an installation would do it.
bool registerLibrary() {
    const HMODULE library = LoadLibraryW(u"Lumeric.dll");
    const auto entry = reinterpret_cast<HRESULT (*)()>(GetProcAddress(library, "DllRegisterServer"));
    const bool done = entry && SUCCEEDED(entry());
    FreeLibrary(library);
    return done;
}

// Until the window is closed, or, without a person, until there is nothing more to do.
void runMessages(HWND window, bool untilIdle) {
    MSG message;
    while (untilIdle ? PeekMessageW(&message, nullptr, 0, 0, PM_REMOVE)
                     : GetMessageW(&message, nullptr, 0, 0) > 0) {
        // The control under the keys may have a use for them before they become characters.
        const HWND host = GetParent(message.hwnd);
        if (host && host != window &&
            SendMessageW(host, WM_FORWARDMSG, 0, reinterpret_cast<LPARAM>(&message)))
            continue;
        TranslateMessage(&message);
        DispatchMessageW(&message);
    }
}

int complain(const char* text, const char* detail) {
    std::fprintf(stderr, "%s: %s\n", text, detail);
    return 1;
}

} // namespace

int main(int count, char** arguments) {
    const char* pictureFile = nullptr;
    std::vector<std::string> files;
    for (int i = 1; i < count; ++i) {
        if (std::strcmp(arguments[i], "--picture") == 0 && i + 1 < count)
            pictureFile = arguments[++i];
        else
            files.push_back(arguments[i]);
    }

    std::optional<DisplaySeat> seat;
    try {
        if (!pictureFile)
            seat.emplace();
    } catch (const std::runtime_error& error) {
        return complain("No display", error.what());
    }
    if (!registerLibrary())
        return complain("Can't load", "Lumeric.dll");

    const CComPtr<IHApplication> application = CreateHostApplication();
    const CComPtr<IHDocument> document = CreateHostDocument(application);
    StoreOf(document)->setThumbnails({150, 190}, RGB(255, 255, 255));
    if (files.empty())
        OpenSamplePages(document);
    else if (const std::string wrong = OpenPictures(document, files); !wrong.empty())
        return complain("No picture", wrong.c_str());

    MainWindow window(document);
    if (!window.Create(nullptr, nullptr, u"Lumeric"))
        return complain("Can't create", "the window");
    window.FillScreen();
    window.ShowWindow(SW_SHOW);
    if (seat)
        seat->resized = [&] { window.FillScreen(); };
    runMessages(window, pictureFile != nullptr);
    const bool written = !pictureFile || platform::savePng(*platform::screenPicture(), pictureFile);
    if (window.m_hWnd)
        window.DestroyWindow();
    return written ? 0 : complain("Can't write", pictureFile);
}
