/*
 * Works the host's windows with random mouse, keyboard and speech input, drawing each choice from
 * the dice and noting it in the journal. Most acts pick an area, then a point or a suitable window
 * in it, and pass that to the robot. `answer` deals with a modal loop: it goes on acting inside
 * the loop and then makes sure that it ends. The stack `loops` holds the loops being answered; it
 * draws the acts towards the open dialog and limits how deep they nest. Draws and journal entries
 * have to keep their order for a seed to repeat a run.
 */
#include "tests/random/RandomPerson.h"

#include "platform/robot/Rows.h"
#include "platform/user/Input.h"
#include "platform/widgets/ComboBox.h"
#include "platform/widgets/ToolBar.h"
#include "tests/random/RandomCall.h"

using platform::ModalLoop;
using platform::Robot;
using platform::Seen;

namespace {

// A loop nested deeper than `deepestLoop` is closed at once, without any acts in it.
constexpr size_t deepestLoop = 4, rememberedPoints = 8;
// Indexed by `loop.kind`, so the order must match that of the kinds in `Robot`.
constexpr const char* loopNames[] = {"dialog", "message box", "file dialog", "colour dialog", "print dialog",
                                     "menu",   "drag",        "window loop", "tracker"};

// A loop that brings its own test is asked; any other has ended when its window is gone.
bool hasEnded(const ModalLoop& loop) { return loop.ended ? loop.ended() : !IsWindow(loop.window); }

// The window and those in it, as far as they can be seen and used.
void collect(HWND window, std::vector<HWND>& windows) {
    RECT place{};
    GetWindowRect(window, &place);
    // A window that fails here hides its children too, as the walk does not go below it. The test
    // for an empty rectangle also keeps `choosePoint` from drawing from a width or height of zero.
    if (!IsWindowVisible(window) || !IsWindowEnabled(window) || IsRectEmpty(&place))
        return;
    windows.push_back(window);
    for (HWND child = GetWindow(window, GW_CHILD); child; child = GetWindow(child, GW_HWNDNEXT))
        collect(child, windows);
}

// The area itself comes first, followed by its descendants. The list is empty if the area cannot
// be used.
std::vector<HWND> usableIn(HWND area) {
    std::vector<HWND> windows;
    collect(area, windows);
    return windows;
}

} // namespace

RandomPerson::RandomPerson(Robot& robot, Dice& dice, Journal& journal, RandomHost& host)
    : robot(robot), dice(dice), journal(journal), host(host) {
    // A microphone in 30% of the runs, dictation in 40% of the other 70%, which is 28%, and
    // neither in 42%. There are never both.
    if (dice.percent(30))
        microphone.emplace();
    else if (dice.percent(40))
        dictation.emplace();
}

// ---- where ----

// A dropped list or floating window, else the open dialog, else a control.
HWND RandomPerson::chooseArea() {
    std::vector<Seen> others = robot.windows();
    // A modal dialog usually disables its owner, so disabled windows are left out.
    std::erase_if(others, [&](Seen window) { return window == host.m_hWnd || !window.enabled(); });
    // With a loop open nearly all acts go to the other windows, or few would reach the dialog. The
    // remaining 5% try what the host does meanwhile.
    if (!others.empty() && dice.percent(loops.empty() ? 40 : 95)) {
        const Seen window = dice.percent(80) ? others.front() : dice.among(others);
        journal.detail(u'"' + window.text() + u'"');
        return window;
    }
    return host.windowOfAControl();
}

POINT RandomPerson::choosePoint(HWND area) {
    const auto pointIn = [&](HWND window) {
        RECT place{};
        GetWindowRect(window, &place);
        if (dice.percent(25)) // the middle, where a page is
            InflateRect(&place, (place.left - place.right) / 4, (place.top - place.bottom) / 3);
        // The negative amounts shrink the rectangle by a quarter of its width and a third of its
        // height on each side. Of 400 by 300 pixels the middle 200 by 100 remain. Integer division
        // rounds towards zero, so even a tiny rectangle does not become empty.
        return POINT{place.left + dice.below(size_t(place.right - place.left)),
                     place.top + dice.below(size_t(place.bottom - place.top))};
    };
    const std::vector<HWND> windows = usableIn(area);
    POINT point = pointIn(windows.empty() || dice.percent(35) ? area : dice.among(windows));
    // Going back to an earlier point lets acts build on each other, such as a click on what was
    // just dragged. The point counts only if a child of this area lies under it now, since windows
    // may have moved or closed.
    if (!recentPoints.empty() && dice.percent(25))
        if (const POINT recent = dice.among(recentPoints); IsChild(area, WindowFromPoint(recent)))
            point = recent;
    recentPoints.push_back(point);
    if (recentPoints.size() > rememberedPoints)
        recentPoints.erase(recentPoints.begin());
    // Names the window really under the point, which may be another than the one drawn if
    // something covers it.
    if (const HWND under = WindowFromPoint(point))
        journal.detail(Seen(under).className() +
                       platform::format(u"#%d@%d,%d", {GetDlgCtrlID(under), point.x, point.y}));
    return point;
}

// 40% stay within 90 pixels of the start, 45% go anywhere in the same area, and 15% to an area
// drawn anew, which allows drags from one window to another.
POINT RandomPerson::chooseTarget(HWND area, POINT from) {
    return dice.percent(40) ? POINT{from.x + dice.between(-90, 90), from.y + dice.between(-90, 90)}
                            : choosePoint(dice.percent(75) ? area : chooseArea());
}

// Null when the area has none that suits.
HWND RandomPerson::chooseWindow(const std::function<bool(Seen)>& suits) {
    std::vector<HWND> windows = usableIn(chooseArea());
    // `suits` may draw from the dice itself, as in `pressButton`, so it is asked just once for
    // each window.
    std::erase_if(windows, std::not_fn(suits));
    if (windows.empty())
        return nullptr;
    const Seen window = dice.among(windows);
    journal.detail(window.className() + platform::format(u"#%d", {GetDlgCtrlID(window)}));
    return window;
}

const Robot::Keys& RandomPerson::chooseModifiers() {
    static const Robot::Keys none, shift{VK_SHIFT}, control{VK_CONTROL}, both{VK_CONTROL, VK_SHIFT};
    // Repeated entries serve as weights: no key in 70%, Shift and Ctrl in 12% each, both in 6%.
    // The sets are static, so the returned reference stays valid.
    const Robot::Keys* keys =
        dice.percent(70) ? &none : dice.oneOf({&shift, &shift, &control, &control, &both});
    for (const UINT key : *keys)
        journal.detail(key == VK_SHIFT ? "Shift" : "Ctrl");
    return *keys;
}

// ---- mouse ----

void RandomPerson::click() {
    // Drawn in a statement of its own, because C++ does not fix the order in which arguments are
    // evaluated, and both draws use the dice and the journal.
    const POINT point = choosePoint();
    robot.click(point, chooseModifiers());
}

void RandomPerson::doubleClick() { robot.doubleClick(choosePoint()); }
void RandomPerson::rightClick() { robot.rightClick(choosePoint()); }

// Random points seldom hit a button, a tool or a row, and it is these that lead further.
void RandomPerson::pressButton() {
    const Seen button = chooseWindow([&](Seen window) {
        const int id = GetDlgCtrlID(window);
        // Cancel is never pressed here and OK passes one time in four, as they would end most
        // dialogs before much has happened in them.
        return window.className() == u"Button" && id != IDCANCEL && (id != IDOK || dice.percent(25));
    });
    if (!button.exists())
        return click();
    journal.detail(button.text());
    robot.click(button);
}

void RandomPerson::pressTool() {
    const HWND bar = chooseWindow([](Seen window) { return window.className() == TOOLBARCLASSNAMEW; });
    if (!bar)
        return click();
    RECT tool{};
    const int index = dice.below(size_t(SendMessageW(bar, TB_BUTTONCOUNT, 0, 0)));
    SendMessageW(bar, TB_GETITEMRECT, WPARAM(index), reinterpret_cast<LPARAM>(&tool));
    journal.detail(index);
    // Three pixels in from the right edge at half the height, where a tool with a menu has its
    // arrow. A tool from 20 to 60 across and 0 to 22 down gives (57, 11).
    const POINT dropArrow{tool.right - 3, (tool.top + tool.bottom) / 2};
    robot.click(dice.percent(80) ? platform::Spot(bar, tool) : platform::Spot(bar, dropArrow));
}

// Of a list, a tree, a combo box or tabs.
void RandomPerson::pickRow() {
    const HWND list = chooseWindow([](Seen window) { return platform::rowsOf(window) != nullptr; });
    if (!list)
        return click();
    // `GetComboBoxInfo` needs the size filled in. It fails for a window that is not a combo box,
    // whose rows are then clicked directly.
    COMBOBOXINFO box{.cbSize = sizeof box};
    if (!GetComboBoxInfo(list, &box))
        return clickRow(list);
    // The click on the button drops the list, which is a window of its own. If it does not show,
    // `clickRow` does nothing.
    robot.click(platform::Spot(list, box.rcButton));
    clickRow(box.hwndList);
}

void RandomPerson::clickRow(Seen list) {
    const auto rows = list.visible() ? platform::rowsOf(list) : nullptr;
    if (!rows || rows->count() == 0)
        return;
    const int row = dice.below(size_t(rows->count()));
    journal.detail(row);
    dice.percent(85) ? robot.click(list.row(row)) : robot.doubleClick(list.row(row));
}

void RandomPerson::dragFrom(HWND area, POINT from) {
    const POINT to = chooseTarget(area, from);
    const Robot::Keys keys = chooseModifiers();
    robot.drag({from, to}, keys, dice.percent(92) ? Robot::Left : Robot::Right);
}

void RandomPerson::drag() {
    const HWND area = chooseArea();
    dragFrom(area, choosePoint(area));
}

// A word, a zone or a page has to be selected before it can be dragged.
void RandomPerson::dragWhatIsClicked() {
    const HWND area = chooseArea();
    const POINT point = choosePoint(area);
    dice.percent(50) ? robot.click(point) : robot.doubleClick(point);
    robot.pass(600); // or the press would make a double click
    dragFrom(area, point);
}

// Edges, dividers and handles are a few pixels wide. A person finds them by the shape of the pointer.
void RandomPerson::dragAHandle() {
    const HWND area = chooseArea();
    POINT point = choosePoint(area);
    // A click may select something and bring out its handles; a mere move leaves all as it is. The
    // shape to compare with is read only after this.
    dice.percent(50) ? robot.click(point) : robot.move(point);
    const SIZE step = dice.oneOf<SIZE>({{3, 0}, {-3, 0}, {0, 3}, {0, -3}});
    const int shape = robot.cursor();
    // Up to 40 steps of 3 pixels, 120 in all, small enough not to jump over a narrow edge. If the
    // pointer keeps its shape, the drag starts where the walk ended.
    for (int left = 40; left > 0 && robot.cursor() == shape; --left)
        robot.move(point = {point.x + step.cx, point.y + step.cy});
    dragFrom(area, point);
}

void RandomPerson::dragWithAKey() {
    const HWND area = chooseArea();
    // Both points are drawn before the button goes down, so only the key can disturb the drag.
    const POINT from = choosePoint(area), to = chooseTarget(area, from);
    robot.press(from);
    robot.move(POINT{(from.x + to.x) / 2, (from.y + to.y) / 2});
    robot.pass(300); // time to scroll
    // Escape in 40%, another key or a shortcut in 30% each. The button is released afterwards even
    // if the key has ended the drag, so that it does not stay down for the next act.
    dice.percent(40) ? robot.key(VK_ESCAPE) : dice.percent(50) ? pressKey() : pressShortcut();
    robot.release(to);
}

void RandomPerson::wheel() {
    const POINT point = choosePoint();
    const int notches = dice.between(-3, 3);
    robot.wheel(point, notches, chooseModifiers());
}

void RandomPerson::hover() {
    robot.move(choosePoint());
    robot.pass(800); // until a tip shows
}

// ---- keyboard ----

// A changed path could lead out of the test's folder.
bool RandomPerson::mayType() {
    // Without a focus nothing is typed either. The callers note their key or text first, so the
    // journal also names input that was held back.
    const Seen focus = robot.focus();
    return focus.exists() && focus.text().find(u'/') == std::u16string::npos;
}

void RandomPerson::pressKey() {
    // Down stands twice and is twice as likely as its neighbours. The last entry gives F1 to F12,
    // so F1 has two ways to come up.
    const UINT key = dice.oneOf<UINT>(
        {VK_LEFT,   VK_RIGHT,  VK_UP,   VK_DOWN,   VK_DOWN,     VK_HOME,  VK_END,
         VK_PRIOR,  VK_NEXT,   VK_TAB,  VK_RETURN, VK_ESCAPE,   VK_SPACE, VK_BACK,
         VK_DELETE, VK_INSERT, VK_APPS, VK_ADD,    VK_SUBTRACT, VK_F1,    UINT(VK_F1 + dice.below(12))});
    journal.detail(int(key));
    if (mayType())
        robot.key(key, chooseModifiers());
}

void RandomPerson::pressShortcut() {
    const char letter =
        dice.percent(60) ? dice.oneOf({'A', 'C', 'V', 'X', 'Y', 'Z'}) : char('A' + dice.below(26));
    const UINT modifier = dice.percent(80) ? VK_CONTROL : VK_MENU;
    journal.detail(std::string(modifier == VK_MENU ? "Alt+" : "Ctrl+") + letter);
    // For the letters A to Z the virtual key code equals the capital's character code, so no table
    // is needed.
    if (mayType())
        robot.key(UINT(letter), {modifier});
}

void RandomPerson::type() {
    const std::u16string text =
        dice.oneOf({u"e", u"the ", u"0", u"1", u"3", u"-7", u"2.5", u"99999999999", u"é中", u"Two words\n"});
    // Cut at the line break to keep the entry on one line. Without a break `find` returns `npos`
    // and the whole text is noted.
    journal.detail(text.substr(0, text.find(u'\n')));
    if (mayType())
        robot.type(text);
}

void RandomPerson::fillIn() {
    const Seen field = chooseWindow([](Seen window) { return window.className() == u"Edit"; });
    // A double click in an edit field selects the word there, so the typed text replaces it. With
    // no field found, the text goes to whatever has the focus.
    if (field.exists())
        robot.doubleClick(field.at(4, 4));
    type();
    if (dice.percent(50))
        robot.key(VK_TAB);
}

// Only the proofreading dialog listens.
void RandomPerson::speak() {
    const std::u16string words =
        dice.oneOf({u"ignore", u"ignore all", u"change", u"change all", u"suggestion 1", u"add", u"more",
                    u"resume", u"close", u"mumble"});
    journal.detail(words);
    if (microphone)
        microphone->say(words);
    if (dictation)
        dictation->say(words);
    robot.pass(100);
}

void RandomPerson::wait() { robot.pass(dice.oneOf({50, 600, 2000})); }

// ---- dialogs and menus ----

void RandomPerson::answer(const ModalLoop& loop, const std::function<void()>& act) {
    const Journal::Entry entry(journal, std::string("in a ") + loopNames[int(loop.kind)]);
    if (IsWindow(loop.window))
        journal.detail(Seen(loop.window).text());
    // Pushed before any act, because `chooseArea` looks at the stack, and a loop opened by one of
    // these acts comes back to `answer` one level deeper.
    loops.push_back(&loop);
    if (loops.size() <= deepestLoop)
        use(loop, act);
    // Needed even if the acts have ended the loop, since only this check proves it; `close` then
    // does nothing.
    close(loop);
    loops.pop_back();
}

void RandomPerson::use(const ModalLoop& loop, const std::function<void()>& act) {
    if (loop.kind == Robot::File)
        return chooseFile();
    if (loop.kind == Robot::Menu)
        return chooseFromMenu(loop);
    // At most 2 acts in a message box and 29 elsewhere. The loop is tested before each one, as any
    // act may have ended it.
    for (int left = dice.below(loop.kind == Robot::MessageBox ? 3 : 30); left > 0 && !hasEnded(loop); --left)
        act();
}

void RandomPerson::chooseFromMenu(const ModalLoop& menu) {
    robot.pass(dice.below(300)); // time for the host's timer
    for (int tries = 0; tries < 6 && !hasEnded(menu); ++tries) {
        // Looked up anew each time, since a click may have opened a submenu. If there are no rows
        // to read, `close` ends the menu.
        const Seen popup = robot.windows().front();
        const auto rows = platform::rowsOf(popup);
        if (!rows || rows->count() == 0)
            return;
        const int row = dice.below(size_t(rows->count()));
        journal.detail(u'"' + rows->text(row) + u'"');
        robot.click(popup.row(row));
    }
}

// By name only: browsing would lead out of the test's folder.
void RandomPerson::chooseFile() {
    const LPCWSTR name =
        dice.oneOf<LPCWSTR>({files::document, files::picture, files::workflow, files::zones, u"new"});
    journal.detail(name);
    robot.type(name);
    robot.key(VK_RETURN);
}

void RandomPerson::close(const ModalLoop& loop) {
    // In a menu Return could run a command, and a file dialog has had its answer, so both begin
    // with Escape.
    const bool accepts = loop.kind != Robot::File && loop.kind != Robot::Menu && dice.percent(60);
    for (int tries = 0; !hasEnded(loop); ++tries) {
        if (tries == 20)
            Robot::fail(std::string("this ") + loopNames[int(loop.kind)] + " cannot be closed");
        // The first try follows the draw; after that every fourth one confirms (tries 3, 7, 11 and
        // so on) and the others cancel. That gets out of dialogs that refuse one of the two.
        const bool confirms = tries == 0 ? accepts : tries % 4 == 3;
        const Journal::Entry entry(journal, confirms ? "confirm" : "cancel");
        // A drag or a capture waits for the mouse, so a click where the pointer stands can end it
        // without moving anything further.
        if (loop.kind == Robot::Drag || loop.kind == Robot::Capture)
            robot.click(robot.position());
        else if (tries >= 4 && IsWindow(loop.window)) // the keys have gone to another window
            SetActiveWindow(loop.window);
        // Tested again before each step: a key sent after the end would go to the window behind,
        // where Return or Escape could close another dialog.
        if (!hasEnded(loop))
            robot.key(confirms ? VK_RETURN : VK_ESCAPE);
        if (!hasEnded(loop))
            robot.pass(200);
    }
}
