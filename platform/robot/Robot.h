// A simulated user at keyboard and mouse, for tests and scripts. While it exists it is the seat: its clock
// advances only when every thread is idle, so nothing ever sleeps, and a loop that would wait for ever ends
// the process with an error that names the open loops and windows.
//
//     Robot robot;
//     robot.next(Robot::Dialog, [&](Seen dialog) {
//         robot.click(dialog.item(IDC_NAME));
//         robot.type(u"Letter");
//         robot.click(dialog.item(IDOK));
//     });
//     robot.click(frame.button(ID_FILE_NEW));
#pragma once

#include "platform/core/Thread.h"
#include "platform/robot/Seen.h"
#include "platform/user/Queue.h"

#include <atomic>
#include <condition_variable>
#include <functional>
#include <initializer_list>
#include <list>
#include <string>
#include <type_traits>
#include <vector>

namespace platform {

class Robot : private Seat {
public:
    Robot();
    ~Robot() override;
    Robot(const Robot&) = delete;
    Robot& operator=(const Robot&) = delete;

    // Input. Each function returns when the windows have handled the input and its immediate consequences or,
    // inside an answer, when that dialog or menu has closed. `held` are keys (VK_CONTROL) kept down
    // meanwhile.
    enum Button { Left, Right, Middle };
    using Keys = std::initializer_list<UINT>;
    void move(Spot where);
    void press(Spot where, Button button = Left);
    void release(Spot where, Button button = Left);
    void press(Button button = Left) { press(pointer, button); }
    void release(Button button = Left) { release(pointer, button); }
    void click(Spot where, Keys held = {}, Button button = Left);
    void rightClick(Spot where, Keys held = {}) { click(where, held, Right); }
    void doubleClick(Spot where, Keys held = {});
    void drag(const std::vector<Spot>& points, Keys held = {}, Button button = Left);
    void wheel(Spot where, int notches, Keys held = {}); // positive: away from the person
    void key(UINT key, Keys held = {});
    void keyDown(UINT key);
    void keyUp(UINT key);
    void type(std::u16string_view text);
    void choose(Seen comboBox, std::u16string_view entry); // opens it and clicks the entry

    // Answers: `lines` run once the next dialog, message box, menu … of that kind is open and has nothing
    // left to do, with its window if they want it. `id` is the dialog's template, 0 any. An answer that is
    // still unused at the end fails the test.
    using Kind = ModalLoop::Kind; // g++ 12 crashes on `using enum` when a template names the constants
    static constexpr Kind Dialog = Kind::Dialog, MessageBox = Kind::MessageBox, File = Kind::File,
                          Colour = Kind::Colour, Print = Kind::Print, Menu = Kind::Menu, Drag = Kind::Drag,
                          Window = Kind::Window, Capture = Kind::Capture;
    template <class Lines>
    void next(ModalLoop::Kind kind, int id, Lines lines) {
        if constexpr (std::is_invocable_v<Lines, Seen>)
            addAnswer(kind, id, std::move(lines));
        else
            addAnswer(kind, id, [lines = std::move(lines)](Seen) mutable { lines(); });
    }
    template <class Lines>
    void next(ModalLoop::Kind kind, Lines lines) {
        next(kind, 0, std::move(lines));
    }
    // Answers every loop for which `next` has prepared nothing. Optional.
    std::function<void(const ModalLoop&)> otherwise;

    // The message filter of the program's own loop, called before dispatching; true: handled. Dialogs and
    // menus use their own loops' filters.
    std::function<bool(MSG&)> translate;

    // Time. `idle` lets all windows of this thread do what is due now, at most that many messages.
    void idle(int messages = 1000);
    void pass(Moment milliseconds);
    Moment time() { return now(); }

    // Observing the screen as a whole; for single windows see Seen.
    std::vector<Seen> windows() const; // the visible top-level ones, top first
    Seen window(std::u16string_view title) const;
    Seen focus() const;
    Seen active() const;
    Seen capture() const;
    int cursor() const; // resource id of the cursor shown, 0 for none
    POINT position() const { return pointer; }
    CaretState caret() const;
    std::u16string tip() const;                            // the text of the tool tip on the screen
    std::vector<MSG> waiting(HWND window = nullptr) const; // posted and not yet retrieved
    std::shared_ptr<Surface> picture() const;              // the whole screen
    // Writes a picture for people to look at, where the variable LUMERIC_PICTURES names a folder.
    static void save(const Surface& picture, const std::string& name);

    // Ends the process with an error.
    [[noreturn]] static void fail(const std::string& text);

private:
    struct Answer {
        ModalLoop::Kind kind;
        int id;
        std::function<void(Seen)> lines;
    };

    Moment now() override { return clock; }
    void rest(std::unique_lock<std::recursive_mutex>& lock, Moment until) override;
    void wake() override { changed.notify_all(); }
    void missed() override;
    bool idling() override;

    void addAnswer(ModalLoop::Kind kind, int id, std::function<void(Seen)> lines);
    void add(InputEvent event);
    void addMove(POINT to);
    void addButton(Button button, bool down);
    void addKey(UINT key, bool down);
    void hold(Keys keys, const std::function<void()>& steps); // then settles
    void settle(); // until the input is used up and what followed is handled
    bool handleOne();
    void handle(MSG& message);

    Seat* former;
    std::condition_variable_any changed;
    std::atomic<int> resting = 0; // threads inside `rest`
    std::atomic<Moment> clock = 1'000'000;
    std::atomic<Moment> patience = 0; // the deadline for a wait in which only timers fire
    Moment lastStep = 0;
    Moment lastPress = 0;
    POINT pressedAt{0, 0};
    POINT pointer{0, 0};
    std::list<Answer> answers; // touched under a Change
};

} // namespace platform
