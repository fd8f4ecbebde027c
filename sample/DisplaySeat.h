// A person at a real display: an SDL window that shows the platform's screen and passes on mouse and
// keyboard.
#pragma once

#include "platform/core/Thread.h"

#include <SDL.h>

#include <functional>
#include <map>

class DisplaySeat : public platform::Seat {
public:
    DisplaySeat(); // throws std::runtime_error with SDL's reason when there is no display
    ~DisplaySeat() override;

    platform::Moment now() override;
    void rest(std::unique_lock<std::recursive_mutex>& lock, platform::Moment until) override;
    void wake() override;

    std::function<void()> resized; // the screen has another size now

private:
    void show();
    void showCursor();
    void take(const SDL_Event& event);
    void takeKey(const SDL_KeyboardEvent& event);
    void takeText(const char* text);
    void resize(int width, int height);

    SDL_Window* window = nullptr;
    std::map<HCURSOR, SDL_Cursor*> cursors;
    HCURSOR shownCursor = nullptr;

    const DWORD thread; // SDL may be used from this one only
    bool asleep = false;
    bool textFollows = false;            // the key just sent becomes its character on the way
    std::condition_variable_any changed; // for the other threads
};
