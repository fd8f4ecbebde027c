// The robot's clock advances only when every thread is blocked, straight to the earliest deadline of any of
// them. When there is none, or nothing but timers for a minute, the program hangs, and the process ends with
// a list of what is open.
#include "platform/core/Handle.h"
#include "platform/core/Text.h"
#include "platform/robot/Robot.h"
#include "platform/user/Message.h"
#include "platform/user/Window.h"
#include "platform/user/WindowRecord.h"

#include <cstdio>
#include <cstdlib>
#include <exception>
#include <thread>

namespace platform {
namespace {

constexpr Moment patienceLength = 60'000;

// The robot itself is polling this thread's queue: an empty result then does not mean a polling loop. But
// what it finds there may open further loops.
thread_local size_t loopsWhenLooking = SIZE_MAX;
bool isLooking() { return loopsWhenLooking == currentQueue().loops.size(); }

const char* const kindNames[] = {"dialog", "message box", "file dialog", "colour dialog", "print dialog",
                                 "menu",   "drag",        "window loop", "tracker"};

// Under a Change, or where `rest` and `wait` hold the lock already.
bool inputWaits() {
    for (const auto& thread : allThreads())
        if (thread->queue && !thread->queue->input.empty())
            return true;
    return false;
}

bool inputLeft() {
    Change change;
    return inputWaits();
}

std::string describe(const Window& window) {
    std::string text = std::to_string(handleNumber(window.handle)) + " " +
                       (window.windowClass ? toUtf8(window.windowClass->name) : "") + " \"" +
                       toUtf8(window.text) + "\"";
    return text;
}

std::string describeOpenThings() {
    std::string text;
    for (const auto& thread : allThreads()) {
        if (!thread->queue)
            continue;
        for (const ModalLoop* loop : thread->queue->loops) {
            text += "\n  open " + std::string(kindNames[int(loop->kind)]);
            if (loop->templateId)
                text += " " + std::to_string(loop->templateId);
            if (const auto window = findWindow(loop->window))
                text += ": window " + describe(*window);
            text += loop->answered ? ", answered but not closed" : ", without an answer";
        }
    }
    for (const auto& window : desktop().children)
        if (window->style & WS_VISIBLE)
            text += "\n  window " + describe(*window);
    return text;
}

} // namespace

Robot::Robot() : former(setSeat(this)) { patience = clock + patienceLength; }

Robot::~Robot() {
    setSeat(former);
    while (resting > 0) { // they go on waiting in the other seat
        Change change;
        changed.notify_all();
        std::this_thread::yield();
    }
    if (!answers.empty() && !std::uncaught_exceptions())
        fail("an answer was prepared for a " + std::string(kindNames[int(answers.front().kind)]) +
             " that never came");
}

void Robot::fail(const std::string& text) {
    std::fflush(stdout);
    std::fprintf(stderr, "\nRobot: %s\n", text.c_str());
    std::fflush(stderr);
    std::_Exit(1);
}

void Robot::rest(std::unique_lock<std::recursive_mutex>& lock, Moment until) {
    if (until <= clock)
        return;
    const Moment next = everyThreadRests() ? earliestWait() : 0;
    if (next == never)
        fail("every thread waits, and nothing will ever happen." + describeOpenThings());
    if (next > patience && !inputWaits())
        fail("nothing but timers for a minute." + describeOpenThings());
    if (next > clock) {
        clock = next;
        changed.notify_all();
        return;
    }
    // Somebody is busy, or about to wake.
    ++resting;
    changed.wait(lock);
    --resting;
}

// A loop that polls sees time pass, a millisecond per poll.
void Robot::missed() {
    if (!isLooking() && !idling())
        wait([] { return false; }, clock + 1);
}

void Robot::idle(int messages) {
    while (messages-- > 0 && handleOne())
        ;
}

void Robot::pass(Moment milliseconds) {
    const Moment end = clock + milliseconds;
    patience = end + patienceLength;
    for (;;) {
        idle();
        if (clock >= end || currentQueue().quit)
            return;
        wait(messageWaits, std::min(end, nextDue()));
    }
}

void Robot::settle() {
    Queue& queue = currentQueue();
    const ModalLoop* loop = queue.loops.empty() ? nullptr : queue.loops.back();
    int followers = 1000; // some windows post to themselves for ever
    while (!queue.quit && !(loop && loop->ended && loop->ended())) {
        const bool left = inputLeft();
        if (handleOne()) {
            if (!left && --followers == 0)
                return;
        } else if (!left) {
            return;
        } else {
            wait([] { return messageWaits() || !inputWaits(); }, nextDue());
        }
    }
}

bool Robot::handleOne() {
    MSG message;
    const size_t former = std::exchange(loopsWhenLooking, currentQueue().loops.size());
    const bool found = !currentQueue().quit && PeekMessageW(&message, nullptr, 0, 0, PM_REMOVE);
    loopsWhenLooking = former;
    if (!found)
        return false;
    if (message.message == WM_QUIT) { // belongs to the program's own loop
        PostQuitMessage(int(message.wParam));
        return false;
    }
    handle(message);
    return true;
}

void Robot::handle(MSG& message) {
    const auto& loops = currentQueue().loops;
    const auto& way = !loops.empty() && loops.back()->translate ? loops.back()->translate : translate;
    if (way && way(message))
        return;
    TranslateMessage(&message);
    DispatchMessageW(&message);
}

// ---- answers ----------------------------------------------------------------------------------------------

void Robot::addAnswer(ModalLoop::Kind kind, int id, std::function<void(Seen)> lines) {
    Change change;
    answers.push_back({kind, id, std::move(lines)});
}

// Called by a message loop that has nothing to do now: the time for the answer to what it shows.
bool Robot::idling() {
    Queue& queue = currentQueue();
    if (isLooking() || queue.loops.empty() || inputLeft())
        return false;
    ModalLoop& loop = *queue.loops.back();
    if (loop.answered || (loop.ended && loop.ended()))
        return false;
    std::function<void(Seen)> lines;
    {
        Change change;
        const auto fits = [&](const Answer& answer) {
            return answer.kind == loop.kind && (answer.id == 0 || answer.id == loop.templateId);
        };
        const auto found = std::find_if(answers.begin(), answers.end(), fits);
        if (found != answers.end()) {
            lines = std::move(found->lines);
            answers.erase(found);
        } else if (otherwise) {
            lines = [&](Seen) { otherwise(loop); };
        } else {
            return false;
        }
    }
    loop.answered = true;
    patience = clock + patienceLength;
    lines(Seen(loop.window));
    if (loop.ended && loop.ended())
        PostMessageW(nullptr, WM_NULL, 0, 0); // so that the loop's GetMessage returns and it can see that
    return true;
}

} // namespace platform
