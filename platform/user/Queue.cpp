/*
 * Finds the next message for the current thread and waits until there may be one. takeMessage
 * tries the sources in a fixed order: posted messages, quit, input, painting, timers. Paint and
 * timer messages are not stored but made up on request from invalid windows and due timers.
 * messageWaits checks the same sources without taking anything, and nextDue tells waitForMessage
 * when time alone may bring a message.
 */
#include "platform/user/Queue.h"

#include "platform/user/InputState.h"
#include "platform/user/Painting.h"
#include "platform/user/QueueTaking.h"

namespace platform {

namespace {

bool takePosted(MSG& message, const MessageFilter& filter, bool remove) {
    Change change;
    Queue& queue = currentQueue();
    for (auto each = queue.posted.begin(); each != queue.posted.end(); ++each) {
        if (!filter.takes(*each))
            continue;
        message = *each;
        // This ends the validity of `each`, so the loop must not go on.
        if (remove)
            queue.posted.erase(each);
        return true;
    }
    return false;
}

// No filter is asked, so quitting gets through to loops that wait for one window only.
bool takeQuit(MSG& message, bool remove) {
    Queue& queue = currentQueue();
    if (!queue.quit)
        return false;
    message = {nullptr, WM_QUIT, WPARAM(queue.quitCode), 0, DWORD(seat().now()), queue.lastPoint};
    queue.quit = !remove;
    return true;
}

bool takePaint(MSG& message, const MessageFilter& filter) {
    if (!filter.takes(WM_PAINT))
        return false;
    // Frames are painted right here and never become a message. The search then starts afresh, as
    // the handler may have changed the windows. WM_PAINT is returned again and again until its
    // window is valid.
    while (const auto window = nextToPaint(filter.window)) {
        if (window->frameInvalid) {
            paintFrameNow(*window);
            continue;
        }
        message = {window->handle, WM_PAINT, 0, 0, DWORD(seat().now()), currentQueue().lastPoint};
        return true;
    }
    return false;
}

bool takeTimer(MSG& message, const MessageFilter& filter, bool remove) {
    if (!filter.takes(WM_TIMER))
        return false;
    Change change;
    const Moment now = seat().now();
    Timer* first = nullptr;
    // The timer that has been due longest wins; among equals, the first in the list.
    for (Timer& timer : currentQueue().timers)
        if (timer.due <= now && filter.takes(timer.window) && (!first || timer.due < first->due))
            first = &timer;
    if (!first)
        return false;
    message = {first->window, WM_TIMER,
               first->id,     reinterpret_cast<LPARAM>(first->procedure),
               DWORD(now),    currentQueue().lastPoint};
    // Counted from now, so missed periods are dropped: due at 100 with period 50 and taken at 270,
    // it is next due at 320.
    if (remove)
        first->due = now + first->period;
    return true;
}

size_t inputDue(const Queue& queue) {
    const Moment now = seat().now();
    size_t count = 0;
    // Stops at the first entry that isn't due yet, so the count is also the index that nextDue
    // looks at.
    while (count < queue.input.size() && queue.input[count].due <= now)
        ++count;
    return count;
}

} // namespace

bool MessageFilter::takes(HWND target) const {
    if (!window || target == window)
        return true;
    // Windows inside the filter's window are taken too.
    const auto ancestor = findWindow(window), found = findWindow(target);
    return ancestor && found && isInside(found.get(), *ancestor);
}

Queue& queueOf(Thread& thread) {
    if (!thread.queue) {
        Change change;
        // Checked again under Change, as another thread may have made the queue meanwhile.
        if (!thread.queue)
            thread.queue = std::make_shared<Queue>();
    }
    return *thread.queue;
}

Queue& currentQueue() { return queueOf(currentThread()); }

bool takeMessage(MSG& message, const MessageFilter& filter, bool remove) {
    if (!takePosted(message, filter, remove) && !takeQuit(message, remove) &&
        !takeInput(message, filter, remove) && !takePaint(message, filter) &&
        !takeTimer(message, filter, remove))
        return false;
    // A message that was only looked at leaves time and point as they were.
    if (remove) {
        currentQueue().lastTime = message.time;
        currentQueue().lastPoint = message.pt;
    }
    return true;
}

bool messageWaits(const MessageFilter& filter, size_t inputSeen) {
    Change change;
    const Queue& queue = currentQueue();
    for (const MSG& message : queue.posted)
        if (filter.takes(message))
            return true;
    // Input is compared by count alone, not by the filter.
    if (queue.quit || inputDue(queue) > inputSeen)
        return true;
    if (filter.takes(WM_PAINT) && nextToPaint(filter.window))
        return true;
    for (const Timer& timer : queue.timers)
        if (timer.due <= seat().now() && filter.takes(WM_TIMER) && filter.takes(timer.window))
            return true;
    return false;
}

Moment nextDue(const MessageFilter& filter) {
    Change change;
    const Queue& queue = currentQueue();
    const size_t due = inputDue(queue);
    Moment next = due < queue.input.size() ? queue.input[due].due : never;
    for (const Timer& timer : queue.timers)
        if (filter.takes(WM_TIMER) && filter.takes(timer.window))
            next = std::min(next, timer.due);
    return next;
}

void waitForMessage(const MessageFilter& filter) {
    size_t seen;
    {
        Change change;
        // With two unwanted inputs due, `seen` is 2 and only a third ends the wait; counting from
        // 0 would end it at once, over and over.
        seen = filter.takesAll() ? 0 : inputDue(currentQueue()); // what is left of it isn't wanted
    }
    wait([&] { return messageWaits(filter, seen); }, nextDue(filter));
}

bool messageWaits() { return messageWaits({}, 0); }
Moment nextDue() { return nextDue({}); }

LoopScope::LoopScope(ModalLoop& loop) : loop(loop) { currentQueue().loops.push_back(&loop); }
// Removed by address, not by position.
LoopScope::~LoopScope() { std::erase(currentQueue().loops, &loop); }

} // namespace platform
