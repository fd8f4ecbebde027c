/*
 * Drags with a simulated pointer from one window to drop targets in two others, one inside the
 * other. Pressing the button in the source window starts DoDragDrop, which asks the source whether
 * to go on and tells the target under the pointer. Source and targets write down what they hear,
 * and the tests compare that record with the code and effect that the drag returned. These records
 * are shared by the whole file, because a window procedure can't reach the fixture.
 */
#include "platform/com/DragDrop.h"
#include "platform/core/Text.h"
#include "platform/robot/Robot.h"
#include "platform/user/Input.h"
#include "platform/user/Window.h"
#include "tests/platform/com/Data.h"

#include <gtest/gtest.h>

using namespace platform;

namespace {

std::vector<std::string> events;
// The same event again and again while the pointer rests or crosses a window counts once.
void note(const std::string& event) {
    if (events.empty() || events.back() != event)
        events.push_back(event);
}

// Gives the same effect to every call that asks for one. A test can change answer between drags to
// make the target refuse.
class Target final : public Object<IDropTarget> {
public:
    Target(std::string name, DWORD answer) : name(std::move(name)), answer(answer) {}
    HRESULT DragEnter(IDataObject*, DWORD, POINTL, DWORD* effect) override { return say("enter", effect); }
    HRESULT DragOver(DWORD, POINTL point, DWORD* effect) override {
        // Kept for Drop, which must come at the same point as the last DragOver.
        last = point;
        // Counted apart from the events, since note drops repetitions.
        overs++;
        return say("over", effect);
    }
    HRESULT DragLeave() override {
        note("leave " + name);
        return S_OK;
    }
    HRESULT Drop(IDataObject*, DWORD, POINTL point, DWORD* effect) override {
        EXPECT_EQ(point.x, last.x);
        EXPECT_EQ(GetCapture(), nullptr) << "a window that shows the progress can be clicked";
        return say("drop", effect);
    }

    const std::string name;
    DWORD answer;
    POINT last{0, 0};
    int overs = 0;

private:
    HRESULT say(const char* event, DWORD* effect) {
        // The inner parentheses make a string first; without them two plain character pointers
        // would be added.
        note(event + (" " + name));
        *effect = answer;
        return S_OK;
    }
};

class Source final : public Object<IDropSource> {
public:
    HRESULT QueryContinueDrag(BOOL escape, DWORD keys) override {
        // Escape comes first, even while the button is down. Otherwise the drag lasts as long as
        // the left button is held, and letting go means a drop.
        return escape ? DRAGDROP_S_CANCEL : keys & MK_LBUTTON ? S_OK : DRAGDROP_S_DROP;
    }
    HRESULT GiveFeedback(DWORD effect) override {
        feedback = effect;
        return DRAGDROP_S_USEDEFAULTCURSORS;
    }
    DWORD feedback = 0;
};

struct Result {
    // Starts as a failure, so a drag that never ran can't pass for one that ended well.
    HRESULT code = E_FAIL;
    DWORD effect = 0;
} result;
CComPtr<Source> source;

LRESULT dragOnPress(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_LBUTTONDOWN) {
        const auto data = make<TextData>(std::map<UINT, std::string>{{CF_TEXT, "t"}});
        // Returns only when the drag is over, so whoever sent the press also waits until then.
        result.code = DoDragDrop(data, source, DROPEFFECT_COPY | DROPEFFECT_MOVE, &result.effect);
    }
    return DefWindowProcW(window, message, wParam, lParam);
}

HWND makeWindow(LPCWSTR name, WNDPROC procedure, HWND parent, int x, int y, int width, int height) {
    WNDCLASSW description{};
    description.lpfnWndProc = procedure;
    description.lpszClassName = name;
    RegisterClassW(&description);
    return CreateWindowExW(0, name, name, WS_VISIBLE | (parent ? WS_CHILD : WS_POPUP), x, y, width, height,
                           parent, nullptr, nullptr, nullptr);
}

// On the screen, from covers 0 to 100 in both directions, and outer 200 to 400 across and 0 to 200
// down. Inner sits at 250 to 350 across and 50 to 150 down. The gap between from and outer belongs
// to no target.
class Drags : public testing::Test {
protected:
    Drags() {
        events.clear();
        source = make<Source>();
        from = makeWindow(u"From", dragOnPress, nullptr, 0, 0, 100, 100);
        outer = makeWindow(u"Outer", DefWindowProcW, nullptr, 200, 0, 200, 200);
        inner = makeWindow(u"Inner", DefWindowProcW, outer, 50, 50, 100, 100);
        EXPECT_EQ(RegisterDragDrop(outer, outerTarget), S_OK);
        EXPECT_EQ(RegisterDragDrop(inner, innerTarget), S_OK);
    }
    ~Drags() override {
        DestroyWindow(from);
        // Takes inner with it as its child, so the check below covers a window that was never
        // destroyed directly.
        DestroyWindow(outer);
        source.Release();
        EXPECT_FALSE(dropTarget(inner)) << "a registration ends with its window";
    }

    Robot robot;
    // The two targets answer with different effects, so the effect of a drag tells which one took
    // the drop.
    const CComPtr<Target> outerTarget = make<Target>("outer", DROPEFFECT_COPY);
    const CComPtr<Target> innerTarget = make<Target>("inner", DROPEFFECT_MOVE);
    HWND from, outer, inner;
};

using Events = std::vector<std::string>;

} // namespace

TEST_F(Drags, GoToTheInnermostTarget) {
    // The point 210, 10 is inside outer but outside inner, so outer is entered and left first. A
    // drop ends the visit by itself, which is why no "leave inner" follows.
    robot.drag({Spot(from), Spot(POINT{210, 10}), Spot(inner)});
    EXPECT_EQ(events, (Events{"enter outer", "over outer", "leave outer", "enter inner", "over inner",
                              "drop inner"}));
    EXPECT_EQ(result.code, DRAGDROP_S_DROP);
    EXPECT_EQ(result.effect, DROPEFFECT_MOVE);
    EXPECT_EQ(GetCapture(), nullptr);
}

TEST_F(Drags, LeaveWhereNothingCanBeDropped) {
    innerTarget->answer = DROPEFFECT_SCROLL; // it scrolls, but takes nothing
    robot.drag({Spot(from), Spot(inner)});
    EXPECT_EQ(events.back(), "leave inner");
    EXPECT_EQ(result.effect, DROPEFFECT_NONE);
    events.clear();
    // The source offers copy and move. Link has nothing in common with them, so nothing is left of
    // the effect: the target hears a leave instead of a drop, and the source is shown none.
    innerTarget->answer = DROPEFFECT_LINK; // more than the source allows
    robot.drag({Spot(from), Spot(inner)});
    EXPECT_EQ(events.back(), "leave inner");
    EXPECT_EQ(source->feedback, DROPEFFECT_NONE);
}

TEST_F(Drags, EndWithEscapeAndHearOfARestingPointer) {
    // Set up before the press, because press doesn't come back until the drag has ended; these
    // steps run in the middle of it.
    robot.next(Robot::Drag, [&] {
        robot.move(Spot(outer, POINT{5, 5}));
        const int before = outerTarget->overs;
        robot.pass(500);
        // The pointer hasn't moved since before, so the additional calls come from time passing
        // alone. A target needs them to scroll while the pointer rests.
        EXPECT_GT(outerTarget->overs, before + 5);
        robot.key(VK_ESCAPE);
    });
    robot.press(Spot(from));
    EXPECT_EQ(result.code, DRAGDROP_S_CANCEL);
    EXPECT_EQ(events, (Events{"enter outer", "over outer", "leave outer"}));
    // Escape ended the drag with the button still down.
    robot.release();
}

TEST_F(Drags, SurviveTheEndOfATargetsWindow) {
    robot.next(Robot::Drag, [&] {
        robot.move(Spot(inner));
        // The pointer stays where inner was. The drop then goes to outer, the window now under it,
        // and the ended window must not be used.
        DestroyWindow(inner);
        robot.release();
    });
    robot.press(Spot(from));
    EXPECT_EQ(events.back(), "drop outer");
    EXPECT_EQ(RegisterDragDrop(inner, innerTarget), DRAGDROP_E_INVALIDHWND);
    EXPECT_EQ(RegisterDragDrop(outer, innerTarget), DRAGDROP_E_ALREADYREGISTERED);
}
