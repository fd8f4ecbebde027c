// The robot's input: every gesture becomes steps in the input queue, ten milliseconds apart, with their due
// times. So a loop that the first step opens (a menu, a tracker, a drag) takes the rest itself.
#include "platform/core/Machine.h"
#include "platform/robot/Robot.h"
#include "platform/user/Input.h"
#include "platform/user/Window.h"
#include "platform/widgets/ComboBox.h"

#include <algorithm>
#include <cstdlib>

namespace platform {
namespace {

constexpr Moment stepLength = 10;
constexpr int stepsOfADrag = 25; // a drag that lasts less than 200 ms counts as a slip of the hand

// The key that types a character on the machine's keyboard, 0 without one; `shift` whether it takes the shift
// key.
UINT keyOf(char16_t character, bool& shift) {
    shift = character >= u'A' && character <= u'Z';
    if (character >= u'a' && character <= u'z')
        return UINT(character - u'a' + u'A');
    if (shift || (character >= u'0' && character <= u'9') || character == u' ' || character == u'\t' ||
        character == u'\r' || character == u'\b')
        return character;
    return character == u'\n' ? UINT(VK_RETURN) : 0;
}

} // namespace

void Robot::add(InputEvent event) {
    lastStep = std::max(lastStep, time()) + stepLength;
    event.due = lastStep;
    event.point = pointer;
    patience = std::max<Moment>(patience, lastStep + 60'000);
    addInput(event);
}

void Robot::addMove(POINT to) {
    pointer = to;
    add({.kind = InputEvent::Kind::Move});
}

void Robot::addButton(Button button, bool down) {
    if (down) {
        lastPress = std::max(lastStep, time());
        pressedAt = pointer;
    }
    add({.kind = InputEvent::Kind::Button, .button = int(button), .down = down});
}

void Robot::addKey(UINT key, bool down) { add({.kind = InputEvent::Kind::Key, .down = down, .key = key}); }

void Robot::hold(Keys keys, const std::function<void()>& steps) {
    for (const UINT key : keys)
        addKey(key, true);
    steps();
    for (auto key = std::rbegin(keys); key != std::rend(keys); ++key)
        addKey(*key, false);
    settle();
}

void Robot::move(Spot where) {
    addMove(where);
    settle();
}

void Robot::press(Spot where, Button button) {
    addMove(where);
    addButton(button, true);
    settle();
}

void Robot::release(Spot where, Button button) {
    addMove(where);
    addButton(button, false);
    settle();
}

void Robot::click(Spot where, Keys held, Button button) {
    // Two separate clicks on one place must not make a double click, so the second one waits.
    const POINT at = where;
    if (std::abs(at.x - pressedAt.x) <= 4 && std::abs(at.y - pressedAt.y) <= 4)
        lastStep = std::max<Moment>(lastStep, lastPress + machine().doubleClickTime + stepLength);
    hold(held, [&] {
        addMove(at);
        addButton(button, true);
        addButton(button, false);
    });
}

void Robot::doubleClick(Spot where, Keys held) {
    hold(held, [&] {
        addMove(where);
        for (const bool down : {true, false, true, false})
            addButton(Left, down);
    });
}

void Robot::drag(const std::vector<Spot>& points, Keys held, Button button) {
    hold(held, [&] {
        addMove(points.front());
        addButton(button, true);
        for (size_t leg = 1; leg < points.size(); ++leg) {
            const POINT from = points[leg - 1], to = points[leg];
            for (int step = 1; step <= stepsOfADrag; ++step)
                addMove({from.x + MulDiv(to.x - from.x, step, stepsOfADrag),
                         from.y + MulDiv(to.y - from.y, step, stepsOfADrag)});
        }
        addButton(button, false);
    });
}

void Robot::wheel(Spot where, int notches, Keys held) {
    hold(held, [&] {
        addMove(where);
        for (int notch = 0; notch < std::abs(notches); ++notch)
            add({.kind = InputEvent::Kind::Wheel, .wheel = notches > 0 ? WHEEL_DELTA : -WHEEL_DELTA});
    });
}

void Robot::key(UINT key, Keys held) {
    hold(held, [&] {
        addKey(key, true);
        addKey(key, false);
    });
}

void Robot::keyDown(UINT key) {
    addKey(key, true);
    settle();
}

void Robot::keyUp(UINT key) {
    addKey(key, false);
    settle();
}

void Robot::type(std::u16string_view text) {
    for (const char16_t character : text) {
        bool shift = false;
        const UINT key = keyOf(character, shift);
        if (shift)
            addKey(VK_SHIFT, true);
        if (key) {
            addKey(key, true);
            addKey(key, false);
        } else {
            add({.kind = InputEvent::Kind::Character, .character = character});
        }
        if (shift)
            addKey(VK_SHIFT, false);
    }
    settle();
}

void Robot::choose(Seen comboBox, std::u16string_view entry) {
    COMBOBOXINFO info{.cbSize = sizeof info};
    if (!GetComboBoxInfo(comboBox, &info))
        fail("that is no combo box");
    click(Spot(comboBox, info.rcButton));
    click(Seen(info.hwndList).row(entry));
}

} // namespace platform
