// A person at keyboard and mouse, for tests and scripts. As long as it stands it is the seat: its clock moves
// only when every thread has done all it can, so nothing ever sleeps, and a loop that would wait for ever
// ends the process with an error that names the open loops and windows.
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

    // Hands. Each returns when the windows have taken what was done and handled what followed at once; or
    // when the dialog or menu in whose answer it was used has closed. `held` are keys (VK_CONTROL) kept down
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
    // left to do, with its window if they want it. `id` is the dialog's template, 0 any. An answer that
    // nobody asked for until the end fails the test.
    using enum ModalLoop::Kind;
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

    // What the program's own loop does with a message before it is dispatched; true: it is dealt with. Inside
    // dialogs and menus their loops' own way holds.
    std::function<bool(MSG&)> translate;

    // Time. `idle` lets all windows of this thread do what is due now, at most that many messages.
    void idle(int messages = 1000);
    void pass(Moment milliseconds);
    Moment time() { return now(); }

    // Eyes, beyond single windows (see Seen).
    std::vector<Seen> windows() const; // the visible top-level ones, top first
    Seen window(std::u16string_view title) const;
    Seen focus() const;
    Seen active() const;
    Seen capture() const;
    int cursor() const; // resource id of the cursor shown, 0 for none
    POINT position() const { return pointer; }
    CaretState caret() const;
    std::u16string tip() const;                            // the text of the tool tip on the screen
    std::vector<MSG> waiting(HWND window = nullptr) const; // posted and not yet taken
    std::shared_ptr<Surface> picture() const;              // the whole screen
    // Writes a picture for people to look at; answers its path.
    static std::string save(const Surface& picture, const std::string& name);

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
    std::atomic<Moment> patience = 0; // when mere timers have lasted too long
    Moment lastStep = 0;
    Moment lastPress = 0;
    POINT pressedAt{0, 0};
    POINT pointer{0, 0};
    std::list<Answer> answers; // touched under a Change
};

} // namespace platform
