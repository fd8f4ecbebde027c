// The life of windows: which messages a call sends and in which order, and windows that end inside them.
#include "tests/platform/user/Watched.h"

#include "platform/gdi/Surface.h"
#include "platform/user/Input.h"
#include "platform/user/Paint.h"

#include <gtest/gtest.h>

namespace {

using Messages = std::vector<UINT>;

TEST(Window, SendsTheMessagesOfItsCreationInOrder) {
    Watched hidden;
    // No message about showing comes, because the default style lacks WS_VISIBLE.
    EXPECT_EQ(hidden.take(), (Messages{WM_NCCREATE, WM_NCCALCSIZE, WM_CREATE, WM_SIZE, WM_MOVE}));

    DWORD styleAtCreation = 0;
    Watched shown({.style = WS_CHILD | WS_VISIBLE, .parent = hidden.window},
                  [&](HWND window, UINT message, WPARAM, LPARAM) -> std::optional<LRESULT> {
                      if (message == WM_CREATE)
                          styleAtCreation = DWORD(GetWindowLong(window, GWL_STYLE));
                      return {};
                  });
    EXPECT_EQ(shown.take(), (Messages{WM_NCCREATE, WM_NCCALCSIZE, WM_CREATE, WM_SIZE, WM_MOVE, WM_SHOWWINDOW,
                                      WM_WINDOWPOSCHANGING, WM_WINDOWPOSCHANGED}));
    // WS_VISIBLE is held back during WM_CREATE and takes effect only with the WM_SHOWWINDOW that
    // follows.
    EXPECT_FALSE(styleAtCreation & WS_VISIBLE);
    // Being visible takes more than the window's own style: the parents have to be visible too.
    EXPECT_FALSE(IsWindowVisible(shown.window)) << "its parent is hidden";
}

TEST(Window, MayRefuseToBeMade) {
    for (const UINT refusal : {WM_NCCREATE, WM_CREATE}) {
        Watched refused({}, [&](HWND, UINT message, WPARAM, LPARAM) -> std::optional<LRESULT> {
            if (message == refusal)
                return refusal == WM_CREATE ? -1 : 0;
            return {};
        });
        EXPECT_EQ(refused.window, nullptr);
        EXPECT_EQ(refused.seen.back(), WM_NCDESTROY);
        // A window refused in WM_NCCREATE gets no WM_DESTROY, one refused in WM_CREATE gets
        // exactly one. WM_NCDESTROY comes last for both.
        EXPECT_EQ(std::count(refused.seen.begin(), refused.seen.end(), WM_DESTROY), refusal == WM_CREATE);
    }
    EXPECT_EQ(
        CreateWindow(u"Nobody registered this", nullptr, 0, 0, 0, 0, 0, nullptr, nullptr, nullptr, nullptr),
        nullptr);
}

TEST(Window, TellsEachChangeOfItsPlaceOnce) {
    Watched window;
    window.take();
    struct {
        const char* what;
        UINT flags;
        // Not used as corners: right and bottom hold the width and height given to SetWindowPos.
        RECT place;
        Messages messages;
    } const cases[] = {
        {"move", SWP_NOSIZE, {10, 20, 0, 0}, {WM_WINDOWPOSCHANGING, WM_WINDOWPOSCHANGED, WM_MOVE}},
        {"the same place", SWP_NOSIZE, {10, 20, 0, 0}, {WM_WINDOWPOSCHANGING}},
        {"size",
         SWP_NOMOVE,
         {0, 0, 50, 60},
         {WM_WINDOWPOSCHANGING, WM_NCCALCSIZE, WM_WINDOWPOSCHANGED, WM_SIZE}},
        {"both, unannounced",
         SWP_NOSENDCHANGING,
         {1, 2, 30, 40},
         {WM_NCCALCSIZE, WM_WINDOWPOSCHANGED, WM_MOVE, WM_SIZE}},
        {"show",
         SWP_NOMOVE | SWP_NOSIZE | SWP_SHOWWINDOW,
         {},
         {WM_WINDOWPOSCHANGING, WM_ERASEBKGND, WM_WINDOWPOSCHANGED}},
        {"hide", SWP_NOMOVE | SWP_NOSIZE | SWP_HIDEWINDOW, {}, {WM_WINDOWPOSCHANGING, WM_WINDOWPOSCHANGED}},
    };
    // The order of the cases matters, as each starts from where the last one left the window. "The
    // same place" is the same only because "move" has just put it there, and the window is merely
    // asked, with no change to report.
    for (const auto& each : cases) {
        SetWindowPos(window.window, nullptr, each.place.left, each.place.top, each.place.right,
                     each.place.bottom, each.flags | SWP_NOZORDER | SWP_NOACTIVATE);
        EXPECT_EQ(window.take(), each.messages) << each.what;
    }
}

TEST(Window, EndsFromTheTopDownAndThenFromTheLeavesUp) {
    std::vector<std::string> story;
    // Makes a handler that notes the end of one window under its name. "dead" would be added if
    // the handle were no longer valid inside the message. The expected story has none, so a handle
    // holds good through WM_NCDESTROY.
    const auto tell = [&](std::string name) {
        return [&story, name](HWND window, UINT message, WPARAM, LPARAM) -> std::optional<LRESULT> {
            if (message == WM_DESTROY || message == WM_NCDESTROY)
                story.push_back(name + (message == WM_DESTROY ? " destroy" : " end") +
                                (IsWindow(window) ? "" : " dead"));
            return {};
        };
    };
    // The popup has no WS_CHILD, so the window given as its parent becomes its owner. The other
    // two are real children, one inside the other.
    Watched owner({}, tell("owner")), popup({.parent = owner.window}, tell("popup")),
        child({.style = WS_CHILD, .parent = owner.window}, tell("child")),
        leaf({.style = WS_CHILD, .parent = child.window}, tell("leaf"));
    EXPECT_EQ(GetParent(popup.window), owner.window);
    DestroyWindow(owner.window);
    // The owned popup is gone completely before its owner hears anything. Then WM_DESTROY runs
    // down to the leaf, and WM_NCDESTROY comes back up from it.
    EXPECT_EQ(story, (std::vector<std::string>{"popup destroy", "popup end", "owner destroy", "child destroy",
                                               "leaf destroy", "leaf end", "child end", "owner end"}));
    for (const HWND window : {owner.window, popup.window, child.window, leaf.window})
        EXPECT_FALSE(IsWindow(window));
}

// Whatever a handler destroys, itself, its parent or its child, in whatever message, nothing is touched
// afterwards.
TEST(Window, MayBeDestroyedInsideAnyOfItsMessages) {
    enum Victim { Self, Parent, Child };
    // The calls below have to bring about each of these messages at least once; the check of done
    // at the end of the loop fails for one that never came.
    const UINT messages[] = {WM_NCCREATE,
                             WM_NCCALCSIZE,
                             WM_CREATE,
                             WM_SIZE,
                             WM_MOVE,
                             WM_SHOWWINDOW,
                             WM_SETFOCUS,
                             WM_KILLFOCUS,
                             WM_WINDOWPOSCHANGING,
                             WM_WINDOWPOSCHANGED,
                             WM_ERASEBKGND,
                             WM_PAINT,
                             WM_NCPAINT,
                             WM_DESTROY,
                             WM_NCDESTROY,
                             WM_ENABLE,
                             WM_STYLECHANGING,
                             WM_VSCROLL,
                             WM_CAPTURECHANGED,
                             WM_SETCURSOR,
                             WM_NCHITTEST,
                             WM_MOUSEACTIVATE,
                             WM_ACTIVATE,
                             WM_NCACTIVATE};
    for (const UINT fatal : messages) {
        for (const Victim victim : {Self, Parent, Child}) {
            SCOPED_TRACE(testing::Message() << "message " << fatal << ", victim " << victim);
            Watched parent({.style = WS_OVERLAPPEDWINDOW | WS_VISIBLE});
            // The handler refers to child and done, and destroying the window can still call it,
            // so both are declared before the window and outlive it.
            std::unique_ptr<Watched> child;
            bool done = false;
            Watched window({.style = WS_CHILD | WS_VISIBLE | WS_BORDER | WS_VSCROLL, .parent = parent.window},
                           [&](HWND handle, UINT message, WPARAM, LPARAM) -> std::optional<LRESULT> {
                               if (message != fatal || done)
                                   return {};
                               // Set before destroying, because that sends further messages. With
                               // WM_DESTROY as the fatal one the handler would otherwise start
                               // over inside itself.
                               done = true;
                               // Uses the handle passed in, as window.window is not set during
                               // creation. The child does not exist then either, so that case
                               // tries to destroy a null handle and the creation goes on.
                               DestroyWindow(victim == Self     ? handle
                                             : victim == Parent ? parent.window
                                             : child            ? child->window
                                                                : nullptr);
                               return {};
                           });
            // May be null or already dead from here on. The calls below are made regardless, since
            // they have to cope with both.
            const HWND handle = window.window;
            if (IsWindow(handle))
                child = std::make_unique<Watched>(
                    Watched::Options{.style = WS_CHILD | WS_VISIBLE | WS_BORDER, .parent = handle});
            SetFocus(handle);
            // Moving the focus to the window and away again brings both WM_SETFOCUS and
            // WM_KILLFOCUS.
            SetFocus(parent.window);
            RECT place{};
            GetWindowRect(handle, &place);
            // Asking what lies at the window's corner is what sends WM_NCHITTEST.
            WindowFromPoint({place.left, place.top});
            SetCapture(handle);
            ReleaseCapture();
            MoveWindow(handle, 3, 3, 70, 70, TRUE);
            SetWindowLong(handle, GWL_STYLE, WS_CHILD | WS_VISIBLE);
            // RDW_UPDATENOW has frame, background and contents painted inside the call, so a
            // window destroyed by one of these messages ends in the middle of it.
            RedrawWindow(handle, nullptr, nullptr, RDW_INVALIDATE | RDW_ERASE | RDW_FRAME | RDW_UPDATENOW);
            // Sent by hand, as they would otherwise need real input or activation.
            for (const UINT message :
                 {WM_VSCROLL, WM_SETCURSOR, WM_MOUSEACTIVATE, WM_ACTIVATE, WM_NCACTIVATE})
                SendMessage(handle, message, 0, 0);
            ShowWindow(handle, SW_HIDE);
            EnableWindow(handle, FALSE);
            ShowWindow(parent.window, SW_HIDE);
            // For a window still alive this brings WM_DESTROY and WM_NCDESTROY, the last chance
            // for the handler to act.
            DestroyWindow(handle);
            EXPECT_FALSE(IsWindow(handle));
            EXPECT_TRUE(done);
        }
    }
}

TEST(Window, KeepsPassingMessagesOnAfterAMiddleLayerHasLeft) {
    struct Layer {
        int calls = 0;
        WNDPROC below = nullptr;
    } lower, upper;
    Watched window;
    // Captures nothing, so its state comes in through the first argument. Only WM_APP is counted,
    // which keeps other messages from disturbing the numbers.
    const auto count = [](void* layer, HWND handle, UINT message, WPARAM wParam, LPARAM lParam) {
        Layer& self = *static_cast<Layer*>(layer);
        self.calls += message == WM_APP;
        return CallWindowProc(self.below, handle, message, wParam, lParam);
    };
    platform::ProcedureLayer first, second;
    first.enter(window.window, count, &lower);
    // The procedure below is known only after entering, so nothing may be sent to the window
    // between these two lines.
    lower.below = first.below();
    second.enter(window.window, count, &upper);
    upper.below = second.below();
    SendMessage(window.window, WM_APP, 0, 0);
    // The upper layer still holds the procedure it found on entering. Messages must therefore go
    // on through the place the first layer has left, down to the window, without counting there:
    // lower stays at 1 while upper reaches 2.
    first.leave(); // the second still calls it
    window.take();
    SendMessage(window.window, WM_APP, 0, 0);
    EXPECT_EQ(lower.calls, 1);
    EXPECT_EQ(upper.calls, 2);
    EXPECT_EQ(window.take(), Messages{WM_APP});
    EXPECT_TRUE(second.onTop());
}

TEST(Window, StandsBehindItsElderSiblingsAndBelowWhatItOwns) {
    Watched parent;
    Watched one({.style = WS_CHILD, .parent = parent.window}),
        two({.style = WS_CHILD, .parent = parent.window});
    // The child made first stands in front of later ones until the order is changed.
    EXPECT_EQ(GetWindow(parent.window, GW_CHILD), one.window);
    EXPECT_EQ(GetWindow(one.window, GW_HWNDNEXT), two.window);
    SetWindowPos(two.window, HWND_TOP, 0, 0, 0, 0, SWP_NOSIZE | SWP_NOMOVE);
    EXPECT_EQ(GetWindow(parent.window, GW_CHILD), two.window);

    Watched dialog({.parent = parent.window}), tip({.exStyle = WS_EX_TOPMOST});
    // Raising the owner takes the dialog along and keeps it in front, but both stay below the
    // topmost window. From the top this gives tip, dialog, parent.
    SetWindowPos(parent.window, HWND_TOP, 0, 0, 0, 0, SWP_NOSIZE | SWP_NOMOVE);
    EXPECT_EQ(GetTopWindow(nullptr), tip.window);
    EXPECT_EQ(GetWindow(tip.window, GW_HWNDNEXT), dialog.window);
    EXPECT_EQ(GetWindow(dialog.window, GW_HWNDNEXT), parent.window);
}

TEST(Window, StyleChangesWaitForTheNextFrame) {
    Watched window;
    RECT client;
    // The handler changes the new style in place before it is stored, so the border appears
    // although only WS_POPUP is asked for.
    window.answer = [](HWND, UINT message, WPARAM, LPARAM lParam) -> std::optional<LRESULT> {
        if (message == WM_STYLECHANGING)
            reinterpret_cast<STYLESTRUCT*>(lParam)->styleNew |= WS_BORDER;
        return {};
    };
    SetWindowLong(window.window, GWL_STYLE, LONG(WS_POPUP));
    EXPECT_TRUE(GetWindowLong(window.window, GWL_STYLE) & WS_BORDER);
    GetClientRect(window.window, &client);
    // The style is already stored, but the client area keeps its 200 pixels until a call with
    // SWP_FRAMECHANGED calculates the frame anew. Then the border takes one pixel on each side,
    // leaving 198.
    EXPECT_EQ(client.right, 200);
    SetWindowPos(window.window, nullptr, 0, 0, 0, 0,
                 SWP_NOSIZE | SWP_NOMOVE | SWP_NOZORDER | SWP_FRAMECHANGED);
    GetClientRect(window.window, &client);
    EXPECT_EQ(client.right, 198);
}

TEST(Window, LearnsOfNewSystemColoursThroughItsParent) {
    Watched top({.style = WS_POPUP | WS_VISIBLE}),
        child({.style = WS_CHILD | WS_VISIBLE, .parent = top.window});
    // Forgets the messages of the creation, so that the next look shows only what the change of
    // colours sends.
    child.take();
    platform::changeMachine([](platform::Machine& machine) { machine.colours[COLOR_WINDOW] = RGB(1, 2, 3); });
    EXPECT_EQ(child.take(), Messages{WM_SYSCOLORCHANGE});
    // Has something to paint only because the change made the child invalid. The class background
    // names a system colour and not a fixed one, so the new colour is used.
    UpdateWindow(child.window);
    EXPECT_EQ(platform::windowPicture(child.window)->pixel(5, 5), RGB(1, 2, 3));
}

} // namespace
