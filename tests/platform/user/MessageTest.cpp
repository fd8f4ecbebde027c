// Sending, posting and taking messages, on one thread and between two.
#include "tests/platform/user/Watched.h"

#include "platform/core/Thread.h"
#include "platform/user/Hook.h"
#include "platform/user/Input.h"
#include "platform/user/Paint.h"
#include "platform/user/Queue.h"
#include "platform/user/Timer.h"

#include <gtest/gtest.h>

namespace {

constexpr UINT outer = WM_APP, inner = WM_APP + 1, question = WM_APP + 2;

// Empties the calling thread's queue without waiting and returns the message numbers in the order
// they were taken. WM_QUIT is listed like the others, because PeekMessage, unlike GetMessage, does
// not return zero for it.
std::vector<UINT> takeAll() {
    std::vector<UINT> taken;
    MSG message;
    while (PeekMessage(&message, nullptr, 0, 0, PM_REMOVE)) {
        taken.push_back(message.message);
        // Dispatching is needed for the loop to end: WM_PAINT keeps coming back until the window
        // has handled it and nothing is invalid any more.
        DispatchMessage(&message);
    }
    return taken;
}

TEST(Message, SentOnesNestAndCanBeReadBack) {
    std::vector<UINT> handled;
    Watched window({}, [&](HWND handle, UINT message, WPARAM wParam, LPARAM) -> std::optional<LRESULT> {
        if (message == outer) {
            // The inner send is answered before this line goes on: 20 becomes 21 on the way in,
            // comes back unchanged and is doubled to 42.
            const LRESULT answer = SendMessage(handle, inner, wParam + 1, 0);
            // By now the inner message has left the stack of messages being handled, so its top is
            // the outer one again.
            handled.push_back(platform::currentQueue().handling.back().message);
            return answer * 2;
        }
        if (message == inner)
            return LRESULT(wParam);
        return {};
    });
    EXPECT_EQ(SendMessage(window.window, outer, 20, 0), 42);
    EXPECT_EQ(handled, std::vector{outer});
    EXPECT_TRUE(platform::currentQueue().handling.empty());
}

TEST(Message, PostedOnesKeepTheirOrderAndComeBeforeEverythingElse) {
    Watched window, other;
    // Timer, paint and quit are all made ready before the posts, so arriving early cannot explain
    // their coming last.
    SetTimer(window.window, 1, 0, nullptr);
    Sleep(20);
    ShowWindow(window.window, SW_SHOWNA);
    PostQuitMessage(3);
    PostMessage(window.window, outer, 0, 0);
    PostMessage(other.window, question, 0, 0);
    PostMessage(window.window, inner, 0, 0);

    MSG message;
    ASSERT_TRUE(PeekMessage(&message, other.window, 0, 0, PM_REMOVE)) << "a filter skips what comes before";
    EXPECT_EQ(message.message, question);
    // PM_NOREMOVE leaves the message in its place, which is why inner still follows outer in the
    // full list below. The question is missing there because it was removed above.
    ASSERT_TRUE(PeekMessage(&message, nullptr, inner, inner, PM_NOREMOVE));
    EXPECT_EQ(message.message, inner);
    EXPECT_EQ(takeAll(), (std::vector{outer, inner, WM_QUIT, WM_PAINT, WM_TIMER}));
}

TEST(Message, SendsBetweenThreadsAreServedWhileTheReceiverWaitsForItsOwn) {
    // Both threads send to each other, and each is served inside the other's send.
    static HWND first;
    // These are static because CreateThread takes a plain function pointer, so the thread's lambda
    // can capture nothing.
    static HANDLE ready;
    ready = CreateEventW(nullptr, FALSE, FALSE, nullptr);
    static std::atomic<HWND> second;
    static std::atomic<DWORD> servedBy;
    Watched window({}, [&](HWND, UINT message, WPARAM wParam, LPARAM) -> std::optional<LRESULT> {
        if (message != question)
            return {};
        servedBy = GetCurrentThreadId();
        return LRESULT(wParam + 1);
    });
    first = window.window;
    // The handle in first is written before the thread starts and only read afterwards, so unlike
    // second it needs no atomic.
    const HANDLE thread = CreateThread(
        nullptr, 0,
        [](void*) -> DWORD {
            Watched own({}, [](HWND, UINT message, WPARAM wParam, LPARAM) -> std::optional<LRESULT> {
                if (message != outer)
                    return {};
                // For 10 this asks the first thread about 20, gets 21 and passes that back as the
                // answer to outer.
                return SendMessage(first, question, wParam * 2, 0);
            });
            second = own.window;
            // Set only after second holds the handle, as the first thread reads it as soon as its
            // wait ends.
            SetEvent(ready);
            MSG message;
            // GetMessage returns zero for WM_QUIT, and the wParam of that message becomes the
            // thread's exit code.
            while (GetMessage(&message, nullptr, 0, 0))
                DispatchMessage(&message);
            return DWORD(message.wParam);
        },
        nullptr, 0, nullptr);
    WaitForSingleObject(ready, INFINITE);
    EXPECT_EQ(SendMessage(second, outer, 10, 0), 21);
    EXPECT_EQ(servedBy, GetCurrentThreadId());

    // A blocking sender serves nobody, so its question runs into the time-out; it is handled later, once.
    DWORD_PTR answer = 7;
    // The 7 put into answer beforehand shows that a time-out overwrites it with 0.
    EXPECT_FALSE(SendMessageTimeout(second, outer, 10, 0, SMTO_BLOCK, 50, &answer));
    EXPECT_EQ(answer, 0u);
    // While waiting here this thread serves the question left over from the timed-out call as well
    // as the new one. The result is 1 * 2 + 1 = 3 and not the late 21.
    EXPECT_EQ(SendMessage(second, outer, 1, 0), 3);

    PostThreadMessage(GetWindowThreadProcessId(second, nullptr), WM_QUIT, 5, 0);
    // The thread must have ended before its exit code and the fate of its window can be checked.
    WaitForSingleObject(thread, INFINITE);
    DWORD code = 0;
    GetExitCodeThread(thread, &code);
    EXPECT_EQ(code, 5u);
    EXPECT_FALSE(IsWindow(second)) << "windows go with their thread";
    EXPECT_FALSE(SendMessage(second, outer, 1, 0));
    CloseHandle(thread);
    CloseHandle(ready);
}

TEST(Message, TimersWaitForEverythingElseAndNeverPileUp) {
    Watched window;
    SetTimer(window.window, 0, 100, nullptr); // long enough for a busy machine to take one before the next
    Sleep(250);
    // The period has passed twice, after 100 and 200 milliseconds, yet only one message is
    // waiting.
    EXPECT_EQ(takeAll(), std::vector{WM_TIMER});
    SetTimer(window.window, 0, 100000, nullptr); // the same timer anew
    Sleep(20);
    EXPECT_TRUE(takeAll().empty());
    EXPECT_TRUE(KillTimer(window.window, 0));
    EXPECT_FALSE(KillTimer(window.window, 0));
}

TEST(Message, HooksSeeWhatALoopTakesNewestFirstAndMayLeaveMeanwhile) {
    static std::vector<int> calls;
    static HHOOK newest;
    const auto older = SetWindowsHookEx(
        WH_GETMESSAGE,
        [](int code, WPARAM wParam, LPARAM lParam) {
            calls.push_back(1);
            // The hook gets the very message the loop is about to receive, so the change reaches
            // takeAll, which lists WM_NULL for both posts.
            reinterpret_cast<MSG*>(lParam)->message = WM_NULL;
            return CallNextHookEx(nullptr, code, wParam, lParam);
        },
        nullptr, GetCurrentThreadId());
    newest = SetWindowsHookEx(
        WH_GETMESSAGE,
        [](int code, WPARAM wParam, LPARAM lParam) {
            calls.push_back(2);
            // The hook removes itself while it runs, and passing the call on must still reach the
            // older one. So the first message gives 2, 1 and the second only 1.
            UnhookWindowsHookEx(newest);
            return CallNextHookEx(newest, code, wParam, lParam);
        },
        nullptr, GetCurrentThreadId());
    // Without a window the message goes to the calling thread's own queue, where the hooks still
    // see it.
    PostMessage(nullptr, outer, 0, 0);
    PostMessage(nullptr, inner, 0, 0);
    EXPECT_EQ(takeAll(), (std::vector{WM_NULL, WM_NULL}));
    EXPECT_EQ(calls, (std::vector{2, 1, 1}));
    EXPECT_TRUE(UnhookWindowsHookEx(older));
}

TEST(Message, NamedNumbersAreTheSameForEverybody) {
    const UINT number = RegisterWindowMessage(u"user.test.one");
    EXPECT_GE(number, 0xC000u);
    // Names are compared without regard to case.
    EXPECT_EQ(RegisterWindowMessage(u"USER.TEST.ONE"), number);
    EXPECT_NE(RegisterWindowMessage(u"user.test.two"), number);
}

} // namespace
