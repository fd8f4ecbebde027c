// The robot's clock and hands, and what happens to a program that hangs.
#include "platform/atl/Window.h"
#include "platform/core/Thread.h"
#include "platform/robot/Robot.h"

#include <gtest/gtest.h>

#include <thread>

using namespace platform;

namespace {

// Notes what it is told, and when.
class Diary : public CWindowImpl<Diary, CWindow, CWinTraits<WS_POPUP | WS_VISIBLE>> {
public:
    // The robot is kept by reference, so a test must declare it before its Diary for it to be
    // destroyed after it. The window is visible as soon as the constructor is done.
    explicit Diary(Robot& robot) : robot(robot) {
        RECT place{0, 0, 100, 100};
        Create(nullptr, place);
    }
    ~Diary() override { DestroyWindow(); }
    // Plain conditions in the map note a message without marking it as handled, so it goes on to
    // the default processing.
    BEGIN_MSG_MAP(Diary)
    if (uMsg == WM_TIMER || uMsg == WM_LBUTTONDOWN || uMsg == WM_LBUTTONDBLCLK || uMsg == WM_LBUTTONUP ||
        uMsg == WM_CHAR || uMsg == WM_APP)
        entries.push_back({uMsg, wParam, robot.time() - start});
    // The entry is written first because atPress may run a loop of its own, whose messages must
    // come after the press.
    if (uMsg == WM_LBUTTONDOWN && atPress)
        atPress();
    END_MSG_MAP()

    struct Entry {
        UINT message;
        WPARAM wParam;
        Moment time;
        bool operator==(const Entry&) const = default;
    };
    Robot& robot;
    // Its initialiser reads the member `robot`, which therefore has to be declared above it. Times
    // in the entries count from here.
    const Moment start = robot.time();
    std::vector<Entry> entries;
    std::function<void()> atPress;
};

// googletest finds this by the type of the argument and uses it to show entries when a comparison
// fails.
void PrintTo(const Diary::Entry& entry, std::ostream* out) {
    *out << "{0x" << std::hex << entry.message << std::dec << ", " << entry.wParam << ", " << entry.time
         << "}";
}

// A tracker as controls have them: it takes the mouse until the button is released.
void track(HWND window) {
    // The capture is taken before the loop is announced, so whoever reacts to the loop already
    // finds the window holding the mouse.
    SetCapture(window);
    ModalLoop loop{ModalLoop::Kind::Capture, window};
    bool released = false;
    loop.ended = [&] { return released; };
    loop.translate = [&](MSG& message) {
        // Notes the release but returns false, so the message is still dispatched and reaches the
        // window that notes it.
        released |= message.message == WM_LBUTTONUP;
        return false;
    };
    // The loop counts as open for as long as this object lives, which is why it needs a name.
    const LoopScope open(loop);
    MSG message;
    while (!released && GetMessage(&message, nullptr, 0, 0))
        if (!loop.translate(message))
            DispatchMessage(&message);
    ReleaseCapture();
}

} // namespace

TEST(Clock, RunsTimersWithoutSleeping) {
    Robot robot;
    Diary diary(robot);
    diary.SetTimer(1, 40'000);
    diary.SetTimer(2, 25'000);
    const auto before = std::chrono::steady_clock::now();
    // 80 seconds pass on the robot's clock while the real one, checked below, may move less than
    // 10. Timers fall due at 25, 40, 50, 75 and 80 seconds; the one due exactly at the end still
    // has to come.
    robot.pass(80'000);
    EXPECT_LT(std::chrono::steady_clock::now() - before, std::chrono::seconds(10));
    const std::vector<Diary::Entry> expected{{WM_TIMER, 2, 25'000},
                                             {WM_TIMER, 1, 40'000},
                                             {WM_TIMER, 2, 50'000},
                                             {WM_TIMER, 2, 75'000},
                                             {WM_TIMER, 1, 80'000}};
    EXPECT_EQ(diary.entries, expected);
}

TEST(Clock, MovesForPollingLoopsAndSleepers) {
    Robot robot;
    const DWORD start = GetTickCount();
    MSG message;
    // Nothing here waits, so the clock has to advance when a program keeps asking for messages and
    // finds none. It must reach 300 without stepping over it.
    while (GetTickCount() - start < 300)
        while (PeekMessage(&message, nullptr, 0, 0, PM_REMOVE))
            DispatchMessage(&message);
    EXPECT_EQ(GetTickCount() - start, 300u);
    Sleep(5000);
    EXPECT_EQ(GetTickCount() - start, 5300u);
}

TEST(Clock, WaitsForTheThreadThatWorks) {
    Robot robot;
    // Static because the thread's function must be a lambda without captures to turn into a
    // function pointer.
    static DWORD woke;
    const DWORD start = GetTickCount();
    const auto sleeper = [](void*) -> DWORD {
        Sleep(200);
        woke = GetTickCount();
        Sleep(100);
        return 7;
    };
    const HANDLE thread = CreateThread(nullptr, 0, sleeper, nullptr, 0, nullptr);
    // At 250 ms the thread has woken once, at 200, and is asleep again until 300, so this wait
    // runs out. The second one then has 50 ms to go, which gives 300 in total.
    EXPECT_EQ(WaitForSingleObject(thread, 250), WAIT_TIMEOUT);
    EXPECT_EQ(woke - start, 200u);
    EXPECT_EQ(WaitForSingleObject(thread, INFINITE), WAIT_OBJECT_0);
    EXPECT_EQ(GetTickCount() - start, 300u);
    CloseHandle(thread);
}

TEST(Hands, ClicksAreApartAndDoubleClicksTogether) {
    Robot robot;
    Diary diary(robot);
    // Returns the messages noted so far and empties the diary, so that each comparison sees its
    // own clicks.
    const auto messages = [&] {
        std::vector<UINT> found;
        for (const auto& entry : diary.entries)
            found.push_back(entry.message);
        diary.entries.clear();
        return found;
    };
    robot.click(diary.m_hWnd);
    robot.click(diary.m_hWnd);
    EXPECT_EQ(messages(), (std::vector<UINT>{WM_LBUTTONDOWN, WM_LBUTTONUP, WM_LBUTTONDOWN, WM_LBUTTONUP}));
    robot.pass(1000);
    robot.doubleClick(diary.m_hWnd);
    EXPECT_EQ(messages(), (std::vector<UINT>{WM_LBUTTONDOWN, WM_LBUTTONUP, WM_LBUTTONDBLCLK, WM_LBUTTONUP}));
}

TEST(Hands, TypeWhatIsWritten) {
    Robot robot;
    Diary diary(robot);
    diary.SetFocus();
    const std::u16string text = u"Grüße, 12 Ж!";
    robot.type(text);
    std::u16string typed;
    // Typing leaves WM_CHAR entries, whose wParam is one UTF-16 unit each. The text mixes scripts,
    // so a mapping limited to one keyboard would fail.
    for (const auto& entry : diary.entries)
        typed += char16_t(entry.wParam);
    EXPECT_EQ(typed, text);
}

TEST(Hands, ALoopOpenedByThePressTakesTheRest) {
    Robot robot;
    Diary diary(robot);
    bool tracked = false;
    // The handler does not return until the button is up. The drag must therefore go on feeding
    // moves and the release to the inner loop while its own press is still being handled.
    diary.atPress = [&] {
        track(diary);
        tracked = true;
        EXPECT_EQ(robot.position().x, 300); // the pointer left the window, the mouse stayed captured
    };
    robot.drag({Seen(diary).at(10, 10), POINT{300, 200}});
    EXPECT_TRUE(tracked);
    EXPECT_FALSE(robot.capture().exists());
    EXPECT_EQ(diary.entries.back().message, WM_LBUTTONUP);
    EXPECT_GE(diary.entries.back().time - diary.entries.front().time, 200u);
}

TEST(Answers, RunInsideTheLoop) {
    Robot robot;
    Diary diary(robot);
    diary.atPress = [&] { track(diary); };
    // The answer is prepared first and runs once track() opens its loop. It has to let go of the
    // button there: press() alone would leave that loop waiting.
    robot.next(Robot::Capture, [&] {
        EXPECT_EQ(robot.capture(), diary.m_hWnd);
        robot.release();
        EXPECT_FALSE(robot.capture().exists() && diary.entries.back().message != WM_LBUTTONUP);
    });
    robot.press(diary.m_hWnd);
    EXPECT_FALSE(robot.capture().exists());
}

TEST(Answers, RunInALoopThatASentMessageOpens) {
    Robot robot;
    Diary diary(robot);
    diary.atPress = [&] { track(diary); };
    robot.next(Robot::Capture, [&] { diary.PostMessage(WM_LBUTTONUP); });
    // SendMessage from another thread blocks until this thread handles the message, hence the
    // calls of idle() below. The loop opens inside one of them, and the posted release ends it.
    // Joining before that would leave both threads waiting.
    std::thread sender([&] { diary.SendMessage(WM_LBUTTONDOWN); });
    while (diary.entries.empty())
        robot.idle();
    sender.join();
    EXPECT_EQ(diary.entries.back().message, WM_LBUTTONUP);
}

// A program that hangs ends the test, and says where.

TEST(StuckDeathTest, ALoopWithoutInputEndsTheTest) {
    // This style starts the test program anew for the child instead of merely forking, which
    // matters where threads may be running.
    testing::FLAGS_gtest_death_test_style = "threadsafe";
    const auto hang = [] {
        Robot robot;
        Diary diary(robot);
        diary.SetWindowText(u"Waiting room");
        track(diary);
    };
    // The dot does not match a line end, so (.|\n)* lets the report spread over several lines.
    EXPECT_EXIT(hang(), testing::ExitedWithCode(1),
                "nothing will ever happen(.|\n)*open tracker(.|\n)*Waiting room");
}

TEST(StuckDeathTest, SoDoTimersThatLeadNowhere) {
    testing::FLAGS_gtest_death_test_style = "threadsafe";
    const auto hang = [] {
        Robot robot;
        Diary diary(robot);
        // The timer would wake the loop for ever without bringing the release closer, so the
        // arrival of messages alone must not count as progress.
        diary.SetTimer(1, 100);
        track(diary);
    };
    EXPECT_EXIT(hang(), testing::ExitedWithCode(1), "nothing but timers");
}

TEST(StuckDeathTest, AnAnswerThatNobodyAskedFor) {
    testing::FLAGS_gtest_death_test_style = "threadsafe";
    const auto forget = [] {
        Robot robot;
        // The dialog does not open before the robot goes out of scope, and an answer still waiting
        // then ends the process with code 1.
        robot.next(Robot::Dialog, 100, [] {});
    };
    EXPECT_EXIT(forget(), testing::ExitedWithCode(1), "never came");
}
