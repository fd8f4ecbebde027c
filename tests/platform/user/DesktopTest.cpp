// What a seat at a real display needs: characters of foreign keyboards, and only the pixels that have
// changed.
#include "platform/robot/Robot.h"
#include "platform/user/Drawing.h"
#include "platform/user/Input.h"
#include "platform/user/Keyboard.h"
#include "platform/user/ScreenMirror.h"
#include "platform/user/Window.h"

#include <gtest/gtest.h>

using namespace platform;

namespace {

HWND makeField(const RECT& place) {
    return CreateWindowEx(0, u"Edit", u"", WS_POPUP | WS_VISIBLE, place.left, place.top, width(place),
                          height(place), nullptr, nullptr, nullptr, nullptr);
}

TEST(Keyboard, AKeyWritesWhatTheSeatSays) {
    Robot robot;
    const Seen field = makeField({0, 0, 100, 30});
    SetFocus(field);
    // A given character is written whatever the key is, a zero writes nothing, and without a value
    // the keyboard layout decides, which makes a small a of the key. Three presses therefore leave
    // two characters.
    for (const std::optional<char16_t> typed : {std::optional(u'\u0444'), {u'\0'}, {}})
        addInput({.kind = InputEvent::Kind::Key, .down = true, .key = 'A', .typed = typed});
    robot.idle();
    EXPECT_EQ(field.text(), u"\u0444a");

    robot.keyDown(VK_SHIFT);
    BYTE keys[256];
    WCHAR character = 0;
    GetKeyboardState(keys);
    EXPECT_EQ(ToUnicode('2', MapVirtualKey('2', MAPVK_VK_TO_VSC), keys, &character, 1, 0), 1);
    EXPECT_EQ(character, u'@');
    EXPECT_EQ(MapVirtualKey(VK_OEM_2, MAPVK_VK_TO_VSC), 0x35u);
    DestroyWindow(field);
}

TEST(ScreenMirror, FollowsTheScreenWithSmallChanges) {
    Robot robot;
    ScreenMirror mirror;
    // Returns the area of the rectangle around all changes. It also compares the mirror with the
    // whole screen each time, so a change reported too small fails here.
    const auto changedBy = [&](auto action) {
        action();
        robot.idle();
        const RECT changed = mirror.update().bounds();
        const auto whole = screenPicture();
        EXPECT_EQ(memcmp(mirror.picture().memory(), whole->memory(), whole->size()), 0);
        return width(changed) * height(changed);
    };
    const HWND back = makeField({10, 10, 210, 110}), front = makeField({50, 50, 100, 80});
    // Takes in the first full picture, whose size doesn't matter; only after it can an idle step
    // count as 0.
    changedBy([&] { SetFocus(front); });
    EXPECT_EQ(changedBy([] {}), 0);
    // The caret is one pixel wide, so its area equals its height.
    EXPECT_EQ(changedBy([&] { robot.pass(mirror.nextBlink() - robot.time()); }), robot.caret().size.cy);
    EXPECT_EQ(changedBy([&] { robot.type(u"a"); }), 50 * 30);
    // The field goes from 50..100 to 60..110, so old and new place together are 60 wide.
    EXPECT_EQ(changedBy([&] { MoveWindow(front, 60, 50, 50, 30, TRUE); }), 60 * 30);
    changedBy([&] { SetFocus(back); });
    changedBy([&] { DestroyWindow(back); });
    DestroyWindow(front);
}

} // namespace
