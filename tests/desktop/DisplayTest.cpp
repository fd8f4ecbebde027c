// A host's window in that of the desktop.
#include "desktop/Display.h"

#include "platform/core/Files.h"
#include "platform/core/Machine.h"
#include "platform/core/Registry.h"
#include "platform/core/Thread.h"
#include "platform/dialogs/Dialog.h"
#include "platform/dialogs/MessageBox.h"
#include "platform/user/Timer.h"
#include "platform/user/Typing.h"
#include "platform/user/Window.h"
#include "tests/desktop/Server.h"

#include <SDL.h>
#include <gtest/gtest.h>

#include <chrono>
#include <csignal>
#include <memory>
#include <string_view>
#include <thread>

namespace {

// The host's window that the tests hand to Display::Run, which ends once it is destroyed. It
// starts at 10 by 10 pixels, so a larger size later shows that Display has changed it.
HWND makeWindow() {
    return CreateWindowEx(0, u"Static", u"", WS_POPUP | WS_VISIBLE, 0, 0, 10, 10, nullptr, nullptr, nullptr,
                          nullptr);
}

TEST(Display, TheHostsWindowFillsTheDesktopsAndEndsWithIt) {
    setenv("SDL_VIDEODRIVER", "dummy", 1);
    desktop::Display display(u"Test", {640, 480});
    // An empty text means that nothing is missing and the desktop's window is there.
    ASSERT_EQ(display.Missing(), "");
    EXPECT_EQ(platform::machine().screen.cx, 640);
    {
        const desktop::Display second; // takes and ends nothing
        EXPECT_NE(second.Missing(), "");
    }
    const HWND window = makeWindow();
    // SDL numbers its windows from 1, which is how these tests reach the one that Display has
    // made. The new size stands for a person pulling at the frame.
    SDL_SetWindowSize(SDL_GetWindowFromID(1), 700, 500);
    SetTimer(window, 1, 50, nullptr);
    RECT place{};
    int ticks = 0;
    // The callback sees each message first. True means that it has been dealt with, false leaves
    // it to the usual handling.
    const int result = display.Run(window, [&](MSG& message) {
        if (message.message != WM_TIMER)
            return false;
        GetWindowRect(window, &place);
        if (place.right != 700 && ++ticks < 100) // it follows when nothing else is to be done
            return true;
        // Pushed once the size has arrived or after 100 ticks of 50 ms, about five seconds. If the
        // size never came, the test thus fails below instead of hanging.
        SDL_Event close{.window = {.type = SDL_WINDOWEVENT, .event = SDL_WINDOWEVENT_CLOSE}};
        SDL_PushEvent(&close);
        return true;
    });
    EXPECT_EQ(result, 0);
    EXPECT_EQ(place.right, 700);
    EXPECT_EQ(place.bottom, 500);
    // Closing the desktop's window has to destroy the host's window too.
    EXPECT_FALSE(IsWindow(window));
}

TEST(Display, NamesTheBrowserUnlessTheHostHas) {
    setenv("SDL_VIDEODRIVER", "dummy", 1);
    const auto named = [](LPCWSTR byHost) {
        // Starts without an entry, so that neither the call before nor an earlier run decides the
        // result.
        RegDeleteTreeW(HKEY_CLASSES_ROOT, u"http");
        CRegKey key;
        // The host's entry has to be there before Display is constructed, since it is the
        // constructor that may add one.
        if (byHost && key.Create(HKEY_CLASSES_ROOT, u"http\\shell\\open\\command") == 0)
            key.SetStringValue(nullptr, byHost);
        const desktop::Display display(u"Test", {640, 480});
        WCHAR path[100] = {};
        // Goes in as the room in the buffer, in characters. Without an entry the buffer stays as
        // it is, and the result is empty.
        ULONG length = 100;
        if (key.Open(HKEY_CLASSES_ROOT, u"http\\shell\\open\\command") == 0)
            key.QueryStringValue(nullptr, path, &length);
        return std::u16string(path);
    };
    constexpr LPCWSTR installed = u"/usr/bin/x-www-browser";
    // Depends on the machine: a browser that isn't installed mustn't be registered.
    EXPECT_EQ(named(nullptr), GetFileAttributes(installed) == INVALID_FILE_ATTRIBUTES ? u"" : installed);
    EXPECT_EQ(named(u"/opt/browser"), u"/opt/browser");
}

// A window manager hides it when the person minimises it.
TEST(Display, AHiddenWindowStaysHidden) {
    setenv("SDL_VIDEODRIVER", "dummy", 1);
    desktop::Display display;
    const HWND window = makeWindow();
    SDL_Window* const onDesktop = SDL_GetWindowFromID(1);
    SetTimer(window, 1, 20, nullptr);
    // Stays 0 until SDL shows the window, then counts the ticks. The first hides the window, the
    // next three give Run time to show it again by mistake, and the fifth ends the loop.
    int ticksSince = 0;
    display.Run(window, [&](MSG& message) {
        if (message.message != WM_TIMER)
            return false;
        if (ticksSince || SDL_GetWindowFlags(onDesktop) & SDL_WINDOW_SHOWN)
            ++ticksSince;
        if (ticksSince == 1)
            SDL_HideWindow(onDesktop);
        else if (ticksSince == 5)
            DestroyWindow(window);
        return true;
    });
    EXPECT_TRUE(SDL_GetWindowFlags(onDesktop) & SDL_WINDOW_HIDDEN);
}

// Else a dialog would open in the middle of a word, after any step that has kept the window busy for a
// second.
TEST(Display, KeysThatWaitedForALongStepCountAsTyping) {
    setenv("SDL_VIDEODRIVER", "dummy", 1);
    desktop::Display display;
    const HWND window = makeWindow();
    const DWORD begun = GetTickCount();
    SetTimer(window, 1, 20, nullptr);
    // Both start as the opposite of what is expected, so the test fails if the timer never gets
    // through.
    bool typed = true, types = false;
    display.Run(window, [&](MSG& message) {
        if (message.message != WM_TIMER)
            return false;
        typed = platform::isSomebodyTyping(begun);
        // The key gets no further than SDL's queue, because Run is still inside this callback. The
        // second question must find it there, though the first one found nothing.
        SDL_Event key{.key = {.type = SDL_KEYDOWN, .keysym = {.scancode = SDL_SCANCODE_A, .sym = SDLK_a}}};
        SDL_PushEvent(&key);
        types = platform::isSomebodyTyping(begun);
        DestroyWindow(window);
        return true;
    });
    EXPECT_FALSE(typed);
    EXPECT_TRUE(types);
}

// Speaks up when the session really ends; a WM_ENDSESSION with zero means that the end was called
// off. It writes to stderr, where a death test looks for its text.
LRESULT sayWhenTheSessionEnds(HWND window, UINT message, WPARAM ends, LPARAM data) {
    if (message == WM_ENDSESSION && ends)
        std::fputs("told ", stderr);
    return DefWindowProcW(window, message, ends, data);
}

TEST(Display, UnsavedWorkIsKeptWhenASignalEndsTheProgram) {
    const auto receive = [](int signal) {
        std::signal(signal, SIG_DFL); // a shell may have switched it off
        setenv("SDL_VIDEODRIVER", "dummy", 1);
        desktop::Display display;
        const HWND window = makeWindow();
        SetTimer(window, 1, 20, nullptr);
        // Raised from within Run, when its handlers are in place.
        const auto raiseIt = [&](MSG& message) { return message.message == WM_TIMER && raise(signal) == 0; };
        // A second window, to show that others than the one given to Run are told as well.
        SetWindowLongPtr(makeWindow(), GWLP_WNDPROC, reinterpret_cast<LONG_PTR>(sayWhenTheSessionEnds));
        alarm(60); // a message box would wait for an answer
        // The box's text is expected on stderr, so with the session ending it must be written
        // there and not wait for a click.
        display.Run(window, raiseIt, [] { MessageBox(nullptr, u"kept", nullptr, MB_OK); });
    };
    // The process must die of the very signal and not exit normally, so that its parent sees the
    // true cause. The windows are told before the work is kept.
    for (const int signal : {SIGTERM, SIGINT})
        EXPECT_EXIT(receive(signal), testing::KilledBySignal(signal), "told kept");
}

TEST(Display, TheHostGetsItsSignalHandlersBack) {
    setenv("SDL_VIDEODRIVER", "dummy", 1);
    desktop::Display display;
    const HWND window = makeWindow();
    void (*const own)(int) = [](int) {};
    // Set after Display is constructed and before Run, so it is Run that has to put it back.
    const auto former = std::signal(SIGINT, own);
    // Already waiting when Run starts, so that the loop ends at once.
    PostMessage(window, WM_CLOSE, 0, 0);
    display.Run(window, desktop::ForwardToControl, [] {});
    // signal returns the handler it replaces, so this line both checks the host's handler and
    // restores the one from before the test.
    EXPECT_EQ(std::signal(SIGINT, former), own);
}

// SDL says so with its event for quitting.
TEST(Display, UnsavedWorkIsKeptWhenWaylandEnds) {
    const auto loseDisplay = [] {
        setenv("SDL_VIDEODRIVER", "dummy", 1);
        desktop::Display display;
        SDL_Event end{.type = SDL_QUIT};
        // Queued before Run, which must call the handler and then end the process with a failure.
        SDL_PushEvent(&end);
        display.Run(makeWindow(), desktop::ForwardToControl, [] { std::fputs("kept", stderr); });
    };
    EXPECT_EXIT(loseDisplay(), testing::ExitedWithCode(EXIT_FAILURE), "kept");
}

// Runs until the X server ends while nothing happens.
void loseServer(desktop::Display& display, std::unique_ptr<Server>& server,
                const std::function<void()>& sessionEnds = {}) {
    alarm(60); // it may hang
    // Another thread, as Run keeps this one busy; the delay lets it reach its loop. Nobody joins
    // the thread, because the process is expected to end inside Run.
    std::thread([&] {
        std::this_thread::sleep_for(std::chrono::milliseconds(300));
        server.reset();
    }).detach();
    display.Run(makeWindow(), desktop::ForwardToControl, sessionEnds);
}

TEST(Display, UnsavedWorkIsKeptWhenXEnds) {
    const auto lose = [] {
        // Has to run before Display is constructed, which connects to it.
        auto server = std::make_unique<Server>();
        setenv("SDL_VIDEODRIVER", "x11", 1);
        desktop::Display display;
        loseServer(display, server, [] {
            // The condition never holds, so this waits the full 200 ms. The handler must be able
            // to do so with the display already gone.
            platform::wait([] { return false; }, platform::after(200)); // as for a thread that writes
            std::fputs("kept", stderr);
        });
    };
    EXPECT_EXIT(lose(), testing::ExitedWithCode(EXIT_FAILURE), "kept");
}

TEST(Display, AStaticOneEndsTheProgramWithX) {
    const auto lose = [] {
        static auto server = std::make_unique<Server>();
        setenv("SDL_VIDEODRIVER", "x11", 1);
        // A static object is destroyed while the program exits, here after its server has gone.
        // That mustn't hang or change the exit code.
        static desktop::Display display;
        loseServer(display, server);
    };
    EXPECT_EXIT(lose(), testing::ExitedWithCode(EXIT_FAILURE), "");
}

TEST(Display, TextsKeepTheirSizeOnAFineScreen) {
    const Server server(192);
    setenv("SDL_VIDEODRIVER", "x11", 1);
    const desktop::Display display;
    ASSERT_EQ(display.Missing(), "");
    EXPECT_EQ(platform::machine().dpi, 192);
    // Four by eight dialog units are one average character of the dialog font. At 192 dpi it has
    // 12 by 26 pixels, twice the 6 by 13 of 96 dpi.
    RECT units{0, 0, 4, 8};
    MapDialogRect(nullptr, &units);
    EXPECT_EQ(units.right, 12);
    EXPECT_EQ(units.bottom, 26);
    EXPECT_LE(platform::machine().screen.cy, 1024 - 2 * 50); // the desktop's title bar is as large
}

TEST(Display, WhereADesktopOffersBothXComesBeforeWayland) {
    const Server server;
    // Other tests set this variable, and with it the choice wouldn't be left to Display.
    unsetenv("SDL_VIDEODRIVER");
    const desktop::Display display;
    ASSERT_EQ(display.Missing(), "");
    EXPECT_STREQ(SDL_GetCurrentVideoDriver(), "x11");
    const char* const order = SDL_GetHint(SDL_HINT_VIDEODRIVER); // older versions of SDL need none
    ASSERT_NE(order, nullptr);
    // The server here offers X alone, so the order is read from the hint. Without "wayland" in it,
    // find gives the largest number and the check holds; without "x11" it fails.
    EXPECT_LT(std::string_view(order).find("x11"), std::string_view(order).find("wayland"));
}

TEST(Display, WithoutOneTheHostRunsOn) {
    // SDL fails to start with an unknown driver, and Missing then has something to tell.
    setenv("SDL_VIDEODRIVER", "no such driver", 1);
    desktop::Display display;
    EXPECT_NE(display.Missing(), "");
    const HWND window = makeWindow();
    // Returns at once and leaves the window alone, so the test has to destroy it.
    EXPECT_EQ(display.Run(window), 0);
    EXPECT_TRUE(IsWindow(window));
    DestroyWindow(window);
}

} // namespace
