/*
 * Shows the platform's screen in an SDL window and feeds the person's input back to the platform.
 * The platform calls rest when it has nothing to do: on the seat's own thread this paints the
 * picture, sets the cursor and takes SDL events, while other threads wait on a condition variable.
 * Wake ends either kind of wait. Take translates events into InputEvents, with keys and text
 * handled apart so that no character arrives twice. The seat must be created on the thread that is
 * to handle the window.
 */
#include "sample/DisplaySeat.h"

#include "platform/core/Machine.h"
#include "platform/core/Text.h"
#include "platform/gdi/Bitmap.h"
#include "platform/gdi/Surface.h"
#include "platform/user/Input.h"
#include "platform/user/Message.h"
#include "platform/user/Paint.h"
#include "platform/user/Queue.h"
#include "platform/user/Window.h"

#include <chrono>
#include <stdexcept>
#include <utility>

using platform::InputEvent;
using platform::Moment;

namespace {

const std::map<SDL_Keycode, int> keys = {
    {SDLK_BACKSPACE, VK_BACK},    {SDLK_TAB, VK_TAB},          {SDLK_RETURN, VK_RETURN},
    {SDLK_KP_ENTER, VK_RETURN},   {SDLK_ESCAPE, VK_ESCAPE},    {SDLK_SPACE, VK_SPACE},
    {SDLK_PAGEUP, VK_PRIOR},      {SDLK_PAGEDOWN, VK_NEXT},    {SDLK_END, VK_END},
    {SDLK_HOME, VK_HOME},         {SDLK_LEFT, VK_LEFT},        {SDLK_UP, VK_UP},
    {SDLK_RIGHT, VK_RIGHT},       {SDLK_DOWN, VK_DOWN},        {SDLK_INSERT, VK_INSERT},
    {SDLK_DELETE, VK_DELETE},     {SDLK_LSHIFT, VK_SHIFT},     {SDLK_RSHIFT, VK_SHIFT},
    {SDLK_LCTRL, VK_CONTROL},     {SDLK_RCTRL, VK_CONTROL},    {SDLK_LALT, VK_MENU},
    {SDLK_MENU, VK_APPS},         {SDLK_APPLICATION, VK_APPS}, {SDLK_KP_PLUS, VK_ADD},
    {SDLK_KP_MINUS, VK_SUBTRACT},
};

// Zero for keys that only make characters.
int keyOf(SDL_Keycode code) {
    if (const auto found = keys.find(code); found != keys.end())
        return found->second;
    // SDL's codes for letters are lower-case characters, the virtual keys upper-case ones: c is
    // two past a and becomes 'A' + 2, 'C'.
    if (code >= SDLK_a && code <= SDLK_z)
        return 'A' + int(code - SDLK_a);
    if (code >= SDLK_0 && code <= SDLK_9)
        return '0' + int(code - SDLK_0);
    if (code >= SDLK_F1 && code <= SDLK_F12)
        return VK_F1 + int(code - SDLK_F1);
    return 0;
}

SDL_SystemCursor systemCursor(int id) {
    switch (id) {
    case 32513:
        return SDL_SYSTEM_CURSOR_IBEAM;
    case 32514:
        return SDL_SYSTEM_CURSOR_WAIT;
    case 32515:
        return SDL_SYSTEM_CURSOR_CROSSHAIR;
    case 32642:
        return SDL_SYSTEM_CURSOR_SIZENWSE;
    case 32643:
        return SDL_SYSTEM_CURSOR_SIZENESW;
    case 32644:
        return SDL_SYSTEM_CURSOR_SIZEWE;
    case 32645:
        return SDL_SYSTEM_CURSOR_SIZENS;
    case 32646:
        return SDL_SYSTEM_CURSOR_SIZEALL;
    case 32648:
        return SDL_SYSTEM_CURSOR_NO;
    case 32649:
        return SDL_SYSTEM_CURSOR_HAND;
    case 32650:
        return SDL_SYSTEM_CURSOR_WAITARROW;
    }
    return SDL_SYSTEM_CURSOR_ARROW;
}

// On the same memory.
SDL_Surface* surfaceOn(platform::Surface& picture, uint32_t format) {
    // The surface borrows the pixels, so the picture must outlive it; freeing the surface leaves
    // them alone. In a bottom-up picture the next row lies lower in memory, hence the negative
    // pitch.
    return SDL_CreateRGBSurfaceWithFormatFrom(
        picture.row(0), picture.width, picture.height, 32,
        picture.bottomUp ? -int(picture.stride()) : int(picture.stride()), format);
}

SDL_Cursor* makeCursor(const platform::Icon& icon) {
    if (!icon.picture)
        return SDL_CreateSystemCursor(systemCursor(icon.resourceId));
    SDL_Surface* const pixels = surfaceOn(*icon.picture, SDL_PIXELFORMAT_ARGB8888);
    SDL_Cursor* const cursor = SDL_CreateColorCursor(pixels, icon.hotSpot.x, icon.hotSpot.y);
    // The colour cursor has its own copy of the pixels by now.
    SDL_FreeSurface(pixels);
    return cursor;
}

} // namespace

DisplaySeat::DisplaySeat() : thread(GetCurrentThreadId()) {
    const SIZE screen = platform::machine().screen;
    // The window is tried only after SDL has started, and either failure throws SDL's message.
    if (SDL_Init(SDL_INIT_VIDEO) != 0 ||
        !(window = SDL_CreateWindow("Lumeric", SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, screen.cx,
                                    screen.cy, SDL_WINDOW_RESIZABLE)))
        throw std::runtime_error(SDL_GetError());
    SDL_StartTextInput();
    // Last, so that the platform meets a seat whose window exists.
    platform::setSeat(this);
}

DisplaySeat::~DisplaySeat() {
    // The platform lets go of the seat first; the cursors and the window must go before SDL itself
    // ends.
    platform::setSeat(nullptr);
    for (const auto& [handle, cursor] : cursors)
        SDL_FreeCursor(cursor);
    SDL_DestroyWindow(window);
    SDL_Quit();
}

Moment DisplaySeat::now() {
    using namespace std::chrono;
    // The steady clock does not jump when the time of day is changed.
    return Moment(duration_cast<milliseconds>(steady_clock::now().time_since_epoch()).count());
}

// The caller holds the lock and has it again on return.
void DisplaySeat::rest(std::unique_lock<std::recursive_mutex>& lock, Moment until) {
    const Moment start = now();
    // Zero when the moment has passed, and at most a minute, so a return does not mean that the
    // moment has come.
    const Moment length = until > start ? std::min<Moment>(until - start, 60'000) : 0;
    if (GetCurrentThreadId() != thread) {
        changed.wait_for(lock, std::chrono::milliseconds(length));
        return;
    }
    // Set while the lock is still held. A wake that comes before SDL starts to wait leaves its
    // event in the queue, and the wait then ends at once.
    asleep = true;
    lock.unlock();
    show();
    showCursor();
    SDL_Event event;
    // Waits for one event, then empties the queue, so that a burst of input is taken before the
    // next painting.
    if (SDL_WaitEventTimeout(&event, int(length)))
        do
            take(event);
        while (SDL_PollEvent(&event));
    lock.lock();
    asleep = false;
}

void DisplaySeat::wake() {
    changed.notify_all();
    // The seat's own thread is not waiting while it handles events, although asleep is still set
    // then, and needs no event.
    if (!asleep || GetCurrentThreadId() == thread)
        return;
    // One event is enough for each sleep; take ignores it.
    asleep = false;
    SDL_Event event{};
    event.type = SDL_USEREVENT;
    SDL_PushEvent(&event);
}

void DisplaySeat::show() {
    const auto picture = platform::screenPicture();
    SDL_Surface* const pixels = surfaceOn(*picture, SDL_PIXELFORMAT_RGB888);
    // The format has no alpha, so the pixels are copied without blending. The window's surface is
    // fetched each time because a change of size makes the old one invalid.
    SDL_BlitSurface(pixels, nullptr, SDL_GetWindowSurface(window), nullptr);
    SDL_FreeSurface(pixels);
    SDL_UpdateWindowSurface(window);
}

void DisplaySeat::showCursor() {
    const HCURSOR wanted = GetCursor();
    if (wanted == shownCursor)
        return;
    shownCursor = wanted;
    const auto icon = platform::findIcon(wanted);
    SDL_ShowCursor(icon ? SDL_ENABLE : SDL_DISABLE);
    if (!icon)
        return;
    // One SDL cursor is made for each handle and kept until the destructor frees it.
    SDL_Cursor*& cursor = cursors[wanted];
    if (!cursor)
        cursor = makeCursor(*icon);
    SDL_SetCursor(cursor);
}

void DisplaySeat::take(const SDL_Event& event) {
    InputEvent input;
    input.due = now();
    switch (event.type) {
    case SDL_QUIT:
        // The active window is asked to close, so that it can still react; without one, the
        // message loop is ended.
        if (const HWND active = GetActiveWindow())
            PostMessageW(active, WM_CLOSE, 0, 0);
        else
            PostQuitMessage(0);
        return;
    case SDL_WINDOWEVENT:
        if (event.window.event == SDL_WINDOWEVENT_SIZE_CHANGED)
            resize(event.window.data1, event.window.data2);
        return;
    case SDL_MOUSEMOTION:
        input.kind = InputEvent::Kind::Move;
        input.point = {event.motion.x, event.motion.y};
        break;
    case SDL_MOUSEBUTTONDOWN:
    case SDL_MOUSEBUTTONUP:
        input.kind = InputEvent::Kind::Button;
        input.point = {event.button.x, event.button.y};
        // Buttons other than right and middle count as the left one.
        input.button = event.button.button == SDL_BUTTON_RIGHT    ? 1
                       : event.button.button == SDL_BUTTON_MIDDLE ? 2
                                                                  : 0;
        input.down = event.type == SDL_MOUSEBUTTONDOWN;
        // A drag goes on outside the window.
        SDL_CaptureMouse(input.down ? SDL_TRUE : SDL_FALSE);
        break;
    case SDL_MOUSEWHEEL:
        input.kind = InputEvent::Kind::Wheel;
        SDL_GetMouseState(&input.point.x, &input.point.y);
        // Two notches away from the person give 2 * 120 = 240.
        input.wheel = event.wheel.y * WHEEL_DELTA;
        break;
    case SDL_KEYDOWN:
    case SDL_KEYUP:
        takeKey(event.key);
        return;
    case SDL_TEXTINPUT:
        takeText(event.text.text);
        return;
    default:
        return;
    }
    platform::addInput(input);
}

// Letters, digits and editing keys become characters inside the platform. What the person's own keyboard
// layout makes of the other keys comes as text.
void DisplaySeat::takeKey(const SDL_KeyboardEvent& event) {
    const SDL_Keymod modifiers = SDL_Keymod(event.keysym.mod);
    // AltGr is left out, since some systems report it together with Ctrl though it makes
    // characters.
    const bool command = (modifiers & (KMOD_CTRL | KMOD_LALT)) && !(modifiers & (KMOD_RALT | KMOD_MODE));
    const bool otherLevel =
        (modifiers & (KMOD_RALT | KMOD_MODE | KMOD_CAPS)) ||
        ((modifiers & KMOD_SHIFT) && event.keysym.sym >= SDLK_0 && event.keysym.sym <= SDLK_9);
    const bool makesText = event.keysym.sym >= SDLK_SPACE && event.keysym.sym < SDLK_DELETE;
    const int key = keyOf(event.keysym.sym);
    // Cleared at every key event, so that a key whose text never came cannot swallow a later one.
    textFollows = false;
    // Shift+2 ends here and its character arrives through takeText, as the layout decides.
    // Ctrl+Shift+2 is a command and goes on as a key.
    if (key == 0 || (makesText && otherLevel && !command))
        return;
    // The platform makes the character of this key itself, so the text that SDL sends next must be
    // dropped.
    textFollows = event.type == SDL_KEYDOWN && makesText;
    InputEvent input;
    input.kind = InputEvent::Kind::Key;
    input.due = now();
    input.key = UINT(key);
    input.down = event.type == SDL_KEYDOWN;
    input.repeated = event.repeat != 0;
    SDL_GetMouseState(&input.point.x, &input.point.y);
    platform::addInput(input);
}

void DisplaySeat::takeText(const char* text) {
    if (std::exchange(textFollows, false))
        return;
    // One event for each UTF-16 unit, so a character outside the basic plane arrives as two.
    for (const char16_t character : platform::fromUtf8(text)) {
        InputEvent input;
        input.kind = InputEvent::Kind::Character;
        input.due = now();
        input.character = character;
        SDL_GetMouseState(&input.point.x, &input.point.y);
        platform::addInput(input);
    }
}

void DisplaySeat::resize(int width, int height) {
    // The platform gets the new size before the callback runs, so the callback can lay out windows
    // by it.
    platform::changeMachine([&](platform::Machine& machine) {
        machine.screen = {width, height};
        machine.workArea = {0, 0, width, height};
    });
    if (resized)
        resized();
}
