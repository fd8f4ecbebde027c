// A person at a real display: an SDL window that shows the platform's screen and passes on mouse and
// keyboard.
#pragma once

#include "desktop/Clipboard.h"
#include "desktop/Cursors.h"
#include "desktop/DragOut.h"
#include "desktop/Keyboard.h"
#include "platform/core/Thread.h"
#include "platform/user/ScreenMirror.h"
#include "platform/user/Typing.h"

#include <SDL.h>

#include <atomic>
#include <functional>
#include <stdexcept>
#include <vector>

namespace desktop {

class DisplaySeat : public platform::Seat, public platform::DelayedInput {
public:
    struct NoDisplay : std::runtime_error {
        using runtime_error::runtime_error;
    };

    explicit DisplaySeat(SIZE firstSize); // throws NoDisplay with SDL's reason
    ~DisplaySeat() override;

    HWND mainWindow = nullptr; // fills the screen and gets WM_CLOSE; nothing is shown before there is one

    void setTitle(const std::u16string& title);
    void hide();                              // until there is something new to see
    void leaveDisplay();                      // nobody touches it from now on, or answers a question
    void whenIdle(std::function<void()> act); // once what goes on now has ended; from any thread

    platform::Moment now() override;
    void rest(std::unique_lock<std::recursive_mutex>& lock, platform::Moment until) override;
    void wake() override;
    void missed() override;
    void catchUp() override;
    bool idling() override;

private:
    void show();
    void takeEvents(int patience); // waits that many milliseconds for the first one
    void take(const SDL_Event& event);
    void takeWindowEvent(const SDL_WindowEvent& event);
    void setScreen(SIZE size);

    SDL_Window* window = nullptr;
    platform::ScreenMirror mirror;
    bool visible = false;
    bool exposed = true; // the display needs the whole picture
    platform::Moment shownAt = 0;
    Cursors cursors;
    Keyboard keyboard;
    std::unique_ptr<Clipboard> clipboard;
    std::unique_ptr<DragOut> dragOut; // on X desktops

    std::vector<std::function<void()>> idleActs; // changed under a Change

    const DWORD thread; // SDL may be used from this one only
    std::atomic<bool> asleep = false;
    static inline std::atomic<bool> isOver = false;
    std::condition_variable_any changed; // for the other threads
};

} // namespace desktop
