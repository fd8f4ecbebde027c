// What a thread that uses windows keeps: its messages, timers and input state, and the messages it is
// handling. For the files of platform/ only.
#pragma once

#include "platform/core/Thread.h"
#include "platform/core/Types.h"
#include "platform/user/Message.h"

#include <deque>
#include <functional>
#include <memory>
#include <optional>
#include <vector>

namespace platform {

// User input that no loop has retrieved yet. Its target window is determined on retrieval.
struct InputEvent {
    enum class Kind { Move, Button, Wheel, Key, Character } kind = Kind::Move;
    Moment due = 0;
    POINT point{0, 0}; // on the screen
    int button = 0;    // 0 left, 1 right, 2 middle
    bool down = false;
    int wheel = 0; // 120 a notch, positive away from the user
    UINT key = 0;  // virtual key code
    char16_t character = 0;
    bool repeated = false;
    // What the key writes on the user's keyboard layout, 0 for nothing. None: as with English labels.
    std::optional<char16_t> typed;
};

struct Timer {
    HWND window = nullptr;
    UINT_PTR id = 0;
    UINT period = 0;
    Moment due = 0;
    void (*procedure)(HWND, UINT, UINT_PTR, DWORD) = nullptr;
};

struct CaretState {
    HWND window = nullptr;
    POINT place{0, 0};
    SIZE size{0, 0};
    int hidden = 0;
    Moment since = 0; // it blinks from here on
};

// A modal loop on this thread: a dialog, a message box, a menu, a drag, a tracker. The robot's answers run
// inside it.
struct ModalLoop {
    enum class Kind {
        Dialog,
        MessageBox,
        File,
        Colour,
        Print,
        Menu,
        Drag,
        Window,
        Capture
    } kind = Kind::Window;
    HWND window = nullptr;
    int templateId = 0;
    std::function<bool(MSG&)> translate; // true: the loop has dealt with the message
    std::function<bool()> ended;
    bool answered = false;
};

struct Queue {
    std::deque<MSG> posted;       // changed under a Change
    std::deque<InputEvent> input; // changed under a Change; sorted by `due`
    size_t inputTaken = 0;
    std::vector<Timer> timers; // changed under a Change
    bool paintWanted = false;  // some window may have to be painted
    bool quit = false;
    int quitCode = 0;

    HWND focus = nullptr;
    HWND active = nullptr;
    HWND capture = nullptr;
    HWND mouseOver = nullptr; // the window that asked for WM_MOUSELEAVE
    HCURSOR cursor = nullptr;
    CaretState caret;
    struct Click {
        HWND window = nullptr;
        int button = -1;
        POINT point{0, 0};
        Moment when = 0;
    } lastClick;                        // a second one nearby makes a double click
    uint8_t keys[256] = {};             // as of the last input message taken: 0x80 down, 0x01 toggled
    std::optional<char16_t> typed[256]; // by each key at its latest press
    POINT lastPoint{0, 0};
    DWORD lastTime = 0;

    std::vector<MSG> handling; // innermost last
    std::vector<ModalLoop*> loops;
};

Queue& currentQueue(); // of this thread, made at first use
// Whether a loop of this thread would get a message now (posted, quit, input or timer that is due, paint),
// and when the next input or timer is due, `never` without any.
bool messageWaits();
Moment nextDue();
Queue& queueOf(Thread& thread);

// Marks a loop as open for the lifetime of this object.
class LoopScope {
public:
    explicit LoopScope(ModalLoop& loop);
    ~LoopScope();
    LoopScope(const LoopScope&) = delete;
    LoopScope& operator=(const LoopScope&) = delete;

private:
    ModalLoop& loop;
};

// Captures the mouse and passes mouse, key and windowless timer messages to `follow` until it returns false
// or the capture is lost. All other messages are dispatched, so the window may be gone afterwards.
void trackMouse(HWND window, const std::function<bool(const MSG&)>& follow);

// Input comes from a seat and goes to the thread whose window is concerned; with none, to the thread that
// last had the focus.
void addInput(const InputEvent& event);

} // namespace platform
