// A person at a real display: an SDL window that shows the platform's screen and passes on mouse and
// keyboard.
#pragma once

#include "platform/core/Thread.h"
#include "platform/user/ScreenMirror.h"
#include "sample/desktop/Cursors.h"
#include "sample/desktop/DesktopClipboard.h"
#include "sample/desktop/DesktopKeyboard.h"

#include <SDL.h>

#include <stdexcept>

class DisplaySeat : public platform::Seat {
public:
    struct NoDisplay : std::runtime_error {
        using runtime_error::runtime_error;
    };

    DisplaySeat(); // throws NoDisplay with SDL's reason
    ~DisplaySeat() override;

    HWND mainWindow = nullptr; // gets WM_CLOSE, and WM_SETTINGCHANGE when the screen has another size

    void setTitle(const std::u16string& title);

    platform::Moment now() override;
    void rest(std::unique_lock<std::recursive_mutex>& lock, platform::Moment until) override;
    void wake() override;
    void missed() override;
    bool idling() override;

private:
    void show();
    void takeEvents(int patience); // waits that many milliseconds for the first one
    void take(const SDL_Event& event);
    void takeWindowEvent(const SDL_WindowEvent& event);
    void setScreen(SIZE size);

    SDL_Window* window = nullptr;
    platform::ScreenMirror mirror;
    bool exposed = true; // the display needs the whole picture
    platform::Moment shownAt = 0;
    Cursors cursors;
    DesktopKeyboard keyboard;
    DesktopClipboard clipboard;

    const DWORD thread; // SDL may be used from this one only
    bool asleep = false;
    std::condition_variable_any changed; // for the other threads
};
