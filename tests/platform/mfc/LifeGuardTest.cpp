// Windows that are destroyed, and handlers that throw, in the middle of a message.
#include "platform/mfc/Wnd.h"
#include "platform/robot/Robot.h"

#include <gtest/gtest.h>

#include <functional>

namespace {

// Runs handlers that destroy windows or throw while a window procedure is still on the stack.
// Outer holds Handling by value and deletes itself in PostNcDestroy, so destroying the outer
// window also ends the object whose message is being handled. A test puts a lambda into handler,
// sends WM_APP and reads the fixture's flag, which outlives Outer. Each test must destroy the
// outer window itself, because nothing else frees that object.
struct Handling : CWnd {
    std::function<void()> handler;

    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override {
        if (message != WM_APP)
            return CWnd::WindowProc(message, wParam, lParam);
        handler();
        return 1;
    }
};

// Deletes itself, and with it the object of its child.
struct Outer : CWnd {
    explicit Outer(bool& deleted) : deleted(deleted) {
        CreateEx(0, AfxRegisterWndClass(0), u"", WS_POPUP, CRect(0, 0, 50, 50), nullptr, 0);
        member.Create(nullptr, u"", 0, CRect(0, 0, 10, 10), this, 1);
    }
    ~Outer() override { deleted = true; }
    void PostNcDestroy() override { delete this; }

    bool& deleted;
    Handling member;
};

struct LifeGuard : testing::Test {
    platform::Robot robot;
    // Must stay above outer, whose constructor takes a reference to it.
    bool deleted = false;
    Outer* const outer = new Outer(deleted);
};

TEST_F(LifeGuard, AMessageOfAMemberKeepsTheObjectAroundIt) {
    outer->member.handler = [&] {
        outer->DestroyWindow();
        EXPECT_FALSE(deleted);
        // Reading the member is valid only because the deletion is put off until its message is
        // done.
        EXPECT_FALSE(outer->member.m_hWnd);
    };
    EXPECT_EQ(SendMessageW(outer->member, WM_APP, 0, 0), 1);
    EXPECT_TRUE(deleted);
}

TEST_F(LifeGuard, TheLastGuardDeletes) {
    {
        const CLifeGuard first(outer);
        {
            const CLifeGuard second(outer);
            EXPECT_TRUE(second.IsAlive());
            outer->DestroyWindow();
        }
        // The inner guard is gone, but the outer one still holds the object back.
        EXPECT_FALSE(first.IsAlive() || deleted);
    }
    EXPECT_TRUE(deleted);
}

TEST_F(LifeGuard, AnOwnerMayDeleteAGuardedObject) {
    auto owned = std::make_unique<CWnd>();
    owned->Create(nullptr, u"", 0, CRect(), outer, 2);
    const CLifeGuard guard(owned.get());
    // Here the owner deletes directly, so the guard has to learn of it rather than prevent it.
    owned.reset();
    EXPECT_FALSE(guard.IsAlive());
    outer->DestroyWindow();
}

TEST_F(LifeGuard, NoExceptionLeavesAWindowProcedure) {
    // A pointer to a local type matches no handler for a known exception class. It is static so
    // that the pointer outlives the unwinding.
    static struct Foreign {
    } foreign;
    outer->member.handler = [&] {
        outer->DestroyWindow();
        throw &foreign;
    };
    EXPECT_EQ(SendMessageW(outer->member, WM_APP, 0, 0), 0);
    EXPECT_TRUE(deleted);

    // No window object is involved, so the call itself has to stop the exception.
    const WNDPROC plain = [](HWND, UINT, WPARAM, LPARAM) -> LRESULT { throw 7; };
    EXPECT_EQ(CallWindowProcW(plain, nullptr, WM_APP, 0, 0), 0);
}

} // namespace
