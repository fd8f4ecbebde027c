#include "desktop/Display.h"

#include "desktop/DisplaySeat.h"
#include "desktop/Printers.h"
#include "desktop/SessionEnd.h"
#include "desktop/SoundDevice.h"
#include "platform/core/Files.h"
#include "platform/core/Machine.h"
#include "platform/core/Registry.h"
#include "platform/dialogs/MessageBox.h"
#include "platform/gdi/InstalledFonts.h"
#include "platform/user/Drawing.h"
#include "platform/user/ScreenPlace.h"
#include "platform/user/Window.h"

namespace desktop {

bool ForwardToControl(MSG& message) {
    if (!isKeyMessage(message.message))
        return false;
    for (HWND window = message.hwnd; IsWindow(window); window = GetAncestor(window, GA_PARENT))
        if (SendMessageW(window, WM_FORWARDMSG, 0, reinterpret_cast<LPARAM>(&message)))
            return true;
    return false;
}

void FillScreen(HWND window) {
    const RECT area = platform::machine().workArea;
    MoveWindow(window, area.left, area.top, platform::width(area), platform::height(area), TRUE);
    for (HWND other = GetWindow(window, GW_HWNDFIRST); other; other = GetWindow(other, GW_HWNDNEXT)) {
        RECT place;
        GetWindowRect(other, &place);
        const POINT corner =
            platform::onScreen({place.left, place.top}, {platform::width(place), platform::height(place)});
        SetWindowPos(other, nullptr, corner.x, corner.y, 0, 0, SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
    }
}

// Where the library looks up the program for the web, unless the host has named one.
static void nameBrowser() {
    constexpr LPCWSTR entry = u"http\\shell\\open\\command";
    constexpr LPCWSTR browser = u"/usr/bin/x-www-browser"; // Debian's name for the one that is chosen
    CRegKey key;
    if (GetFileAttributes(browser) != INVALID_FILE_ATTRIBUTES &&
        key.Open(HKEY_CLASSES_ROOT, entry, KEY_READ) != LSTATUS(ERROR_SUCCESS) &&
        key.Create(HKEY_CLASSES_ROOT, entry) == LSTATUS(ERROR_SUCCESS))
        key.SetStringValue(nullptr, browser);
}

// So that an open dialog can hand over what has been typed into it. Not from the thread that misses the
// display first: the windows' own may be waiting for it.
static void tellWindowsOfSessionEnd(HWND window) {
    if (GetWindowThreadProcessId(window, nullptr) != GetCurrentThreadId())
        return;
    for (HWND each = GetWindow(window, GW_HWNDFIRST); each; each = GetWindow(each, GW_HWNDNEXT))
        SendMessageW(each, WM_ENDSESSION, TRUE, 0);
}

static bool inUse = false;

Display::Display(std::u16string program, SIZE firstSize) : program(std::move(program)) {
    if (inUse) {
        missing = "another part of the program shows its windows there";
        return;
    }
    try {
        seat = std::make_unique<DisplaySeat>(firstSize);
    } catch (const DisplaySeat::NoDisplay& error) {
        missing = error.what();
        SDL_Quit(); // it may have started
        return;
    }
    inUse = true;
    SetTitle(this->program);
    platform::offerInstalledFonts();
    nameBrowser();
}

Display::~Display() {
    if (seat)
        inUse = false;
}

void Display::SetTitle(const std::u16string& title) {
    if (seat)
        seat->setTitle(title);
}

int Display::Run(HWND window, const std::function<bool(MSG&)>& translate,
                 const std::function<void()>& sessionEnds) {
    if (!seat)
        return 0;
    const SessionEnd end(sessionEnds ? [&] {
        seat->leaveDisplay();
        tellWindowsOfSessionEnd(window);
        sessionEnds();
    } : std::function<void()>());
    const SoundDevice sound;
    const Printers printers([&](std::u16string report) {
        seat->whenIdle(
            [=, this] { MessageBoxW(window, report.c_str(), program.c_str(), MB_OK | MB_ICONINFORMATION); });
        PostMessageW(window, WM_NULL, 0, 0); // it may be resting
    });
    seat->mainWindow = window;
    FillScreen(window);
    MSG message{};
    while (IsWindow(window) && GetMessageW(&message, nullptr, 0, 0) > 0)
        if (!translate(message)) {
            TranslateMessage(&message);
            DispatchMessageW(&message);
        }
    if (printers.areSending()) // a printer may be slow, and the person has left
        seat->hide();
    return message.message == WM_QUIT ? int(message.wParam) : 0;
}

} // namespace desktop
