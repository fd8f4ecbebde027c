#include "desktop/DisplaySeat.h"

#include "desktop/Display.h"
#include "desktop/Resolution.h"
#include "desktop/RichClipboard.h"
#include "desktop/SessionEnd.h"
#include "platform/core/Machine.h"
#include "platform/core/Text.h"
#include "platform/user/Input.h"
#include "platform/user/Message.h"
#include "platform/user/Queue.h"

#include <algorithm>
#include <chrono>
#include <clocale>
#include <utility>

#include <X11/Xlib.h>
#include <langinfo.h>

namespace desktop {

using platform::InputEvent;
using platform::Moment;

namespace {

constexpr SIZE leastSize{480, 360};
constexpr SIZE decoration{16, 56}; // room for the window manager's frame and title, which grow with the texts
constexpr Moment frameTime = 15, longestRest = 60'000;

SIZE onScreenOf(int dpi, SIZE size) {
    const int usualDpi = platform::machine().dpi;
    return {MulDiv(size.cx, dpi, usualDpi), MulDiv(size.cy, dpi, usualDpi)};
}

// No larger than the desktop allows.
SIZE fitting(SIZE size, SIZE frame) {
    SDL_Rect usable{0, 0, size.cx, size.cy};
    SDL_GetDisplayUsableBounds(0, &usable);
    return {std::max(leastSize.cx, std::min(size.cx, usable.w - frame.cx)),
            std::max(leastSize.cy, std::min(size.cy, usable.h - frame.cy))};
}

// As the person's locale writes numbers.
std::u16string decimalSign() {
    const locale_t locale = newlocale(LC_NUMERIC_MASK, "", nullptr);
    if (!locale)
        return u".";
    std::u16string sign = platform::fromUtf8(nl_langinfo_l(RADIXCHAR, locale));
    freelocale(locale);
    return sign;
}

// Texts, and what must be as large as they are. Pictures grow when they are drawn; lines keep their pixels.
void setResolution(platform::Machine& facts, int dpi) {
    using platform::Machine;
    for (int Machine::*size : {&Machine::scrollBar, &Machine::caption, &Machine::smallCaption,
                               &Machine::menuHeight, &Machine::menuCheck})
        facts.*size = MulDiv(facts.*size, dpi, facts.dpi);
    facts.dpi = dpi;
}

void addMouse(InputEvent input) {
    input.due = platform::seat().now();
    platform::addInput(input);
}

int (*endByX)(::Display*) = nullptr; // ends the program, with its static objects

} // namespace

DisplaySeat::DisplaySeat(SIZE firstSize) : thread(GetCurrentThreadId()) {
    std::setlocale(LC_CTYPE, "C.UTF-8");           // or X11 refuses titles beyond Latin-1
    SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1"); // see SessionEnd
    SDL_SetHint(SDL_HINT_QUIT_ON_LAST_WINDOW_CLOSE, "0");
    SDL_SetHint(SDL_HINT_MOUSE_FOCUS_CLICKTHROUGH, "1");
    SDL_SetHint(SDL_HINT_VIDEO_ALLOW_SCREENSAVER, "1");
    SDL_SetHint(SDL_HINT_VIDEO_X11_NET_WM_BYPASS_COMPOSITOR, "0");
    // Rich text passes through X only, which newer versions of SDL don't prefer. A person's SDL_VIDEODRIVER
    // still counts.
    SDL_SetHint(SDL_HINT_VIDEODRIVER, "x11,wayland,offscreen");
    if (SDL_Init(SDL_INIT_VIDEO) != 0)
        throw NoDisplay(SDL_GetError());
    for (const Uint32 drop : {SDL_DROPFILE, SDL_DROPTEXT}) // or the window would seem to take them
        SDL_EventState(drop, SDL_DISABLE);
    const std::string_view driver = SDL_GetCurrentVideoDriver();
    if (driver == "offscreen") // SDL's last resort, which nobody would see
        throw NoDisplay("neither DISPLAY nor WAYLAND_DISPLAY names one");
    if (driver == "x11") {
        SDL_SetHint(SDL_HINT_FRAMEBUFFER_ACCELERATION, "0"); // a texture would be presented whole each time
        clipboard = std::make_unique<RichClipboard>();
        if (!endByX)
            endByX = XSetIOErrorHandler([](::Display* display) { return isOver = true, endByX(display); });
    } else {
        clipboard = std::make_unique<TextClipboard>();
    }
    const int dpi = Resolution();
    const SIZE size = fitting(onScreenOf(dpi, firstSize), onScreenOf(dpi, decoration));
    window = SDL_CreateWindow("Lumeric", SDL_WINDOWPOS_UNDEFINED, SDL_WINDOWPOS_UNDEFINED, size.cx, size.cy,
                              SDL_WINDOW_RESIZABLE | SDL_WINDOW_HIDDEN);
    if (!window)
        throw NoDisplay(SDL_GetError());
    if (driver == "x11")
        dragOut = std::make_unique<DragOut>(window);
    SDL_SetWindowMinimumSize(window, leastSize.cx, leastSize.cy);
    SDL_StartTextInput();
    setScreen(size);
    platform::changeMachine([=](platform::Machine& facts) {
        facts.decimalSign = decimalSign();
        setResolution(facts, dpi);
    });
    platform::setSeat(this);
}

DisplaySeat::~DisplaySeat() {
    platform::setSeat(nullptr);
    if (!isOver)    // or it would wait for X for ever
        SDL_Quit(); // with the window and the cursors
}

void DisplaySeat::setTitle(const std::u16string& title) {
    SDL_SetWindowTitle(window, platform::toUtf8(title).c_str());
}

void DisplaySeat::leaveDisplay() {
    isOver = true;
    platform::setSeat(nullptr);
}

void DisplaySeat::hide() {
    SDL_HideWindow(window);
    visible = false;
}

// ---- time ----

Moment DisplaySeat::now() {
    using namespace std::chrono;
    return Moment(duration_cast<milliseconds>(steady_clock::now().time_since_epoch()).count());
}

void DisplaySeat::rest(std::unique_lock<std::recursive_mutex>& lock, Moment until) {
    const auto lengthUntil = [this](Moment end) {
        const Moment start = now();
        return int(std::clamp(end, start, start + longestRest) - start);
    };
    if (GetCurrentThreadId() != thread || isOver) {
        changed.wait_for(lock, std::chrono::milliseconds(lengthUntil(until)));
        return;
    }
    asleep = true;
    lock.unlock();
    until = std::min(until, mirror.nextBlink());
    show();
    takeEvents(lengthUntil(until));
    lock.lock();
    asleep = false;
}

void DisplaySeat::wake() {
    changed.notify_all();
    if (!asleep || isOver || GetCurrentThreadId() == thread)
        return;
    asleep = false;
    SDL_Event event{};
    event.type = SDL_USEREVENT;
    SDL_PushEvent(&event);
}

// Loops that only poll, such as that of a print job, never rest.
void DisplaySeat::missed() {
    if (GetCurrentThreadId() != thread || isOver || now() < shownAt + frameTime)
        return;
    show();
    takeEvents(0);
}

void DisplaySeat::catchUp() {
    if (GetCurrentThreadId() == thread && !isOver)
        takeEvents(0);
}

bool DisplaySeat::idling() {
    if (GetCurrentThreadId() != thread)
        return false;
    clipboard->Give();
    const auto acts = [this] {
        const platform::Change change;
        return std::exchange(idleActs, {});
    }();
    for (const auto& act : acts)
        act();
    return !acts.empty();
}

void DisplaySeat::whenIdle(std::function<void()> act) {
    const platform::Change change;
    idleActs.push_back(std::move(act));
}

// ---- output ----

void DisplaySeat::show() {
    if (!mainWindow) // there is nothing to see yet
        return;
    if (!std::exchange(visible, true)) // once, or it would undo the person's minimising
        SDL_ShowWindow(window);
    shownAt = now();
    cursors.Show(GetCursor());
    const platform::Region changes = mirror.update();
    platform::Surface& picture = mirror.picture();
    std::vector<SDL_Rect> parts;
    if (std::exchange(exposed, false))
        parts.push_back({0, 0, picture.width, picture.height});
    else
        for (const RECT& part : changes.rectangles())
            parts.push_back({part.left, part.top, part.right - part.left, part.bottom - part.top});
    SDL_Surface* const display = parts.empty() ? nullptr : SDL_GetWindowSurface(window);
    if (!display)
        return;
    const SharedPixels pixels = SharePixels(picture, SDL_PIXELFORMAT_RGB888);
    for (SDL_Rect& part : parts) {
        const SDL_Rect source = part;
        SDL_BlitSurface(pixels.get(), &source, display, &part);
    }
    SDL_UpdateWindowSurfaceRects(window, parts.data(), int(parts.size()));
}

void DisplaySeat::setScreen(SIZE size) {
    platform::changeMachine([&](platform::Machine& machine) {
        machine.screen = size;
        machine.workArea = {0, 0, size.cx, size.cy};
    });
    exposed = true;
    if (!mainWindow)
        return;
    whenIdle([this] { FillScreen(mainWindow); });
    PostMessageW(mainWindow, WM_SETTINGCHANGE, 0, 0); // also ends the rest
}

// ---- input ----

void DisplaySeat::takeEvents(int patience) {
    SDL_Event event;
    for (bool more = SDL_WaitEventTimeout(&event, patience); more; more = SDL_PollEvent(&event))
        take(event);
    keyboard.Flush();
}

void DisplaySeat::take(const SDL_Event& event) {
    if (event.type != SDL_TEXTINPUT)
        keyboard.Flush();
    switch (event.type) {
    case SDL_QUIT: // Wayland has gone; a closed window is an event of its own
        return SessionEnd::EndWithoutDisplay();
    case SDL_WINDOWEVENT:
        return takeWindowEvent(event.window);
    case SDL_USEREVENT:
        return SessionEnd::Take(event.user);
    case SDL_CLIPBOARDUPDATE:
        return clipboard->Take();
    case SDL_MOUSEMOTION:
        return addMouse({.kind = InputEvent::Kind::Move, .point = {event.motion.x, event.motion.y}});
    case SDL_MOUSEBUTTONDOWN:
    case SDL_MOUSEBUTTONUP: {
        static constexpr Uint8 buttons[] = {SDL_BUTTON_LEFT, SDL_BUTTON_RIGHT, SDL_BUTTON_MIDDLE};
        if (const auto button = std::ranges::find(buttons, event.button.button); button != std::end(buttons))
            addMouse({.kind = InputEvent::Kind::Button,
                      .point = {event.button.x, event.button.y},
                      .button = int(button - buttons),
                      .down = event.type == SDL_MOUSEBUTTONDOWN});
        return;
    }
    case SDL_MOUSEWHEEL:
        if (POINT point; event.wheel.y && GetCursorPos(&point))
            addMouse({.kind = InputEvent::Kind::Wheel, .point = point, .wheel = event.wheel.y * WHEEL_DELTA});
        return;
    case SDL_KEYDOWN:
        if (IsPasteKey(event.key.keysym)) // not every desktop announces new contents
            clipboard->Take();
        [[fallthrough]];
    case SDL_KEYUP:
        return keyboard.TakeKey(event.key);
    case SDL_TEXTINPUT:
        return keyboard.TakeText(event.text.text);
    }
}

void DisplaySeat::takeWindowEvent(const SDL_WindowEvent& event) {
    switch (event.event) {
    case SDL_WINDOWEVENT_SIZE_CHANGED:
        return setScreen({event.data1, event.data2});
    case SDL_WINDOWEVENT_EXPOSED:
        exposed = true;
        return;
    case SDL_WINDOWEVENT_FOCUS_GAINED:
        return clipboard->Take();
    case SDL_WINDOWEVENT_CLOSE: { // Alt+F4, when the window manager takes it, means the window under the keys
        const HWND active = SDL_GetModState() & KMOD_ALT ? GetActiveWindow() : nullptr;
        PostMessageW(active ? active : mainWindow, WM_CLOSE, 0, 0);
        return;
    }
    case SDL_WINDOWEVENT_LEAVE: // a drag goes on outside: SDL holds the mouse while a button is down
        if (!SDL_GetMouseState(nullptr, nullptr))
            addMouse({.kind = InputEvent::Kind::Move, .point = {-1, -1}});
        return;
    }
}

} // namespace desktop
