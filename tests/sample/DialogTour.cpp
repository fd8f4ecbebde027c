/*
 * Walks through dialogs by clicking what they offer, and checks every state it reaches. The robot
 * hands over modal loops that have no other answer; each dialog is explored and then dismissed.
 * After each action, look() lets the window paint, which makes the text watch call measure(), and
 * then compares places and mnemonics. A click that opens another dialog re-enters answer() before
 * it returns, so the members are shared by all nested levels: sets of what is explored or reported
 * keep the tour finite and its messages unique, while menuLines is saved and restored.
 */
#include "tests/sample/DialogTour.h"

#include "platform/dialogs/Dialog.h"
#include "platform/dialogs/DialogOrigin.h"
#include "platform/robot/Rows.h"
#include "platform/user/Input.h"
#include "platform/user/Menu.h"
#include "platform/user/MenuRecord.h"
#include "platform/widgets/ComboBox.h"
#include "platform/widgets/Edit.h"
#include "platform/widgets/Tab.h"
#include "tests/resources/CutTexts.h"

using namespace platform;

namespace {

constexpr int longList = 35; // rows: colours, languages, commands

// Parents come before their children.
std::vector<Seen> shownIn(Seen window) {
    // A hidden child is left out together with everything below it.
    std::vector<Seen> shown;
    for (const Seen child : childrenOf(window))
        if (child.visible()) {
            shown.push_back(child);
            std::ranges::copy(shownIn(child), std::back_inserter(shown));
        }
    return shown;
}

LRESULT kindOf(Seen control) { return SendMessageW(control, WM_GETDLGCODE, 0, 0); }
// The type is a number in the low bits and not a set of flags, so it has to be masked and compared
// as a whole.
DWORD buttonTypeOf(Seen button) { return DWORD(GetWindowLongW(button, GWL_STYLE)) & BS_TYPEMASK; }
bool isUsable(Seen control) { return control.visible() && control.enabled(); }
bool isGroupBox(Seen control) {
    return isOfClass(control, WC_BUTTONW) && buttonTypeOf(control) == BS_GROUPBOX;
}

// Push buttons report one of these two codes, default or not. What remains are check boxes and
// radio buttons.
bool isOption(Seen control) {
    return isOfClass(control, WC_BUTTONW) && !isGroupBox(control) &&
           !(kindOf(control) & (DLGC_DEFPUSHBUTTON | DLGC_UNDEFPUSHBUTTON));
}

bool opensDialog(Seen control) {
    return isOfClass(control, WC_BUTTONW) && !isOption(control) && control.text().ends_with(u"...");
}

// Group boxes, tabs and empty labels are meant to lie under other controls.
bool needsItsPlace(Seen control) {
    return control.visible() && !isGroupBox(control) &&
           (!labelOf(control).empty() || isOfClass(control, WC_EDITW) || isOfClass(control, WC_COMBOBOXW));
}

// The same for pages that have the same options and buttons, whatever their title and contents.
std::u16string signatureOf(Seen window) {
    // The enabled state is part of the signature, so a page is explored again when an option has
    // enabled or disabled something on it.
    std::u16string signature = format(u"%u", {templateIdOf(window)});
    for (const Seen control : shownIn(window))
        signature +=
            format(u" %u %d %d", {templateIdOf(control), GetDlgCtrlID(control), int(control.enabled())}) +
            labelOf(control);
    return signature;
}

// The same for the many boxes that offer the colours or the fonts.
std::u16string entriesOf(Seen box) {
    // The width belongs to the key, because entries that fit a wide box may be cut off in a narrow
    // one.
    std::u16string entries = format(u"%d", {box.size().cx});
    for (const std::u16string& row : box.rows())
        entries += u'|' + row;
    return entries;
}

bool listsFolders(Seen box) { return !box.rows().empty() && box.rows().front().starts_with(u'/'); }

} // namespace

DialogTour::DialogTour(Robot& robot, std::string name) : robot(robot), name(std::move(name)) {
    robot.otherwise = [this](const ModalLoop& loop) { answer(loop); };
}

// The handler refers to this object and must not outlive it.
DialogTour::~DialogTour() { robot.otherwise = nullptr; }

// ---- going through a dialog ----

void DialogTour::answer(const ModalLoop& loop) {
    if (loop.kind == Robot::Menu)
        return chooseFromMenu(loop.window);
    if (!loop.window || !isOfClass(loop.window, WC_DIALOG)) // an open list or palette
        return robot.key(VK_ESCAPE);
    const Seen dialog = loop.window;
    explore(dialog);
    dismiss(dialog);
}

void DialogTour::dismiss(Seen dialog) {
    // Exploring may already have closed the dialog, for instance by a click on one of its
    // controls.
    if (!dialog.visible())
        return;
    // The first button that exists is taken. A box with Yes and No gets No; OK is pressed if none
    // of the others is there.
    for (const int harmless : {IDCANCEL, IDNO, IDIGNORE, IDOK})
        if (const HWND button = GetDlgItem(dialog, harmless))
            return robot.click(Seen(button));
    PostMessageW(dialog, WM_SYSCOMMAND, SC_CLOSE, 0);
    robot.idle();
}

void DialogTour::explore(Seen window) {
    look(window);
    const auto controls = shownIn(window);
    const auto tabs =
        std::ranges::find_if(controls, [](Seen each) { return isOfClass(each, WC_TABCONTROLW); });
    if (tabs == controls.end())
        return explorePage(window);
    // The rows are counted anew in each round, and the loop ends if a click has hidden the tabs.
    for (int tab = 0; tabs->visible() && tab < int(tabs->rows().size()); ++tab) {
        robot.click(tabs->row(tab));
        EXPECT_EQ(tabs->selected(), tab) << stop << ": " << inQuotes(window.text());
        look(window);
        explorePage(window);
    }
}

// Options may show further controls, so it goes on until none is left untried.
void DialogTour::explorePage(Seen window) {
    if (!explored.insert(signatureOf(window)).second)
        return;
    savePicture(window);
    std::set<HWND> tried;
    // Repeats until a pass adds nothing. If the first pass tries 3 controls, the comparisons are
    // SIZE_MAX with 0, 0 with 3, and, if the second finds nothing new, 3 with 3, which ends it.
    // The window is listed again in each pass, and the checks are made again for each control,
    // since an earlier one may have hidden or disabled it.
    for (size_t before = SIZE_MAX; std::exchange(before, tried.size()) != tried.size();)
        for (const Seen control : shownIn(window))
            if (control.visible() && (control.enabled() || isOfClass(control, WC_COMBOBOXW)) &&
                tried.insert(control).second)
                tryControl(window, control);
}

void DialogTour::tryControl(Seen window, Seen control) {
    if (isOption(control)) {
        const bool wasChecked = control.checked();
        robot.click(control);
        look(window);
        // A check box that was ticked is now clear and gets ticked again. A radio button stays
        // checked after the click, so it is not clicked twice.
        if (wasChecked && isUsable(control) && !control.checked()) // what it enables is still to be tried
            robot.click(control);
    } else if (opensDialog(control)) {
        openDialogsBehind(control);
    } else if (isOfClass(control, WC_COMBOBOXW)) {
        tryEntries(window, control);
    } else if (const auto rows = rowsOf(control); rows && !isOfClass(control, WC_TABCONTROLW)) {
        // Tabs do not come here, as explore() goes through them.
        tryRows(window, control, rows->count());
    }
}

// A long list is scrolled through in steps that leave no row unseen.
void DialogTour::tryRows(Seen window, Seen list, int count) {
    constexpr int rowsAlwaysShown = 5;
    const int step = count > longList ? rowsAlwaysShown : 1;
    // The start is chosen so that the last row is always hit: 40 rows give step 5 and start 39 % 5
    // = 4, so rows 4, 9 and so on up to 39. Up to 35 rows the step is 1 and the start 0. An empty
    // list runs no round.
    for (int row = (count - 1) % step; isUsable(list) && row >= 0 && row < count; row += step) {
        robot.click(list.row(row));
        look(window);
    }
}

// Each entry as the closed box shows it, which has less room than the open list.
void DialogTour::tryEntries(Seen window, Seen box) {
    // A long list is tried once for each width and set of entries; a short one is tried every
    // time, as its entries may change the page.
    if (listsFolders(box) || (std::ssize(box.rows()) > longList && !explored.insert(entriesOf(box)).second))
        return;
    const auto choose = [&](LRESULT entry) {
        // CB_SETCURSEL does not notify the parent, so the notifications that a user's choice would
        // cause are sent by hand. The box is checked before each, because the handler of the first
        // may disable it. A disabled box still shows each entry, but its parent hears nothing.
        SendMessageW(box, CB_SETCURSEL, WPARAM(entry), 0);
        for (const UINT code : {CBN_SELENDOK, CBN_SELCHANGE})
            if (box.enabled())
                SendMessageW(GetParent(box), WM_COMMAND, MAKEWPARAM(GetDlgCtrlID(box), code),
                             LPARAM(HWND(box)));
        look(window);
    };
    const LRESULT former = SendMessageW(box, CB_GETCURSEL, 0, 0);
    // The count is asked for in each round, since the parent may refill the box when an entry is
    // chosen.
    for (LRESULT entry = 0; entry < SendMessageW(box, CB_GETCOUNT, 0, 0); ++entry)
        choose(entry);
    // With no former selection the value is CB_ERR, which is negative, and the last entry stays
    // chosen.
    if (former >= 0)
        choose(former);
}

// A button with a menu is pressed once for each line.
void DialogTour::openDialogsBehind(Seen button) {
    // The click may open a dialog that has such buttons itself, so the outer button's position is
    // put aside and restored afterwards.
    const auto outer = std::exchange(menuLines, {});
    do
        robot.click(button);
    while (isUsable(button) && ++menuLines.next < menuLines.count);
    menuLines = outer;
}

void DialogTour::chooseFromMenu(Seen menu) {
    const auto lines = reinterpret_cast<HMENU>(SendMessageW(menu, MN_GETHMENU, 0, 0));
    menuLines.count = GetMenuItemCount(lines);
    // A grey line or a separator cannot be chosen, so the menu is closed, and the next press goes
    // on with the following line.
    if (GetMenuState(lines, UINT(menuLines.next), MF_BYPOSITION) & (MF_GRAYED | MF_SEPARATOR))
        robot.key(VK_ESCAPE);
    else
        robot.click(menu.row(menuLines.next));
}

// ---- measuring ----

// What has changed is painted, and so measured.
void DialogTour::look(Seen window) {
    robot.idle();
    if (!window.visible())
        return;
    ++windowsSeen;
    templatesSeen.insert(templateIdOf(window));
    checkPlaces(window);
    std::map<char16_t, std::u16string> mnemonics;
    for (const Seen control : shownIn(window)) {
        templatesSeen.insert(templateIdOf(control));
        if (isOfClass(control, WC_DIALOG))
            checkPlaces(control);
        const std::u16string label = labelOf(control);
        if (const char16_t letter = mnemonicIn(label); letter && !mnemonics.emplace(letter, label).second)
            fail(control, inQuotes(label) + " has the mnemonic of " + inQuotes(mnemonics[letter]));
        // The field of a combo box scrolls, but an entry should not need that.
        if (isOfClass(control, WC_EDITW) && isOfClass(GetParent(control), WC_COMBOBOXW)) {
            // A text 130 pixels wide in a field of 100 counts as 30 missing. It goes through
            // measure(), so mayBeCut can excuse it too.
            const Measure context(control, reinterpret_cast<HFONT>(SendMessageW(control, WM_GETFONT, 0, 0)));
            const std::u16string text = control.text();
            measure({control, text, std::max(0, textWidth(context, text) - int(control.size().cx)), 0});
        }
    }
}

void DialogTour::measure(const DrawnText& drawn) {
    for (HWND window = drawn.window; window; window = GetParent(window)) // some are gone before anybody looks
        templatesSeen.insert(templateIdOf(window));
    if (const int missing = missingPixels(drawn); missing && !(mayBeCut && mayBeCut(drawn)))
        fail(drawn.window, inQuotes(drawn.text) + " lacks " + std::to_string(missing) + " pixels");
}

void DialogTour::checkPlaces(Seen parent) {
    constexpr int touching = 2;
    RECT inside{0, 0, parent.size().cx, parent.size().cy};
    // Two points are mapped in one call, so that left and right stay in order if the window is
    // mirrored for a right-to-left language.
    MapWindowPoints(parent, nullptr, reinterpret_cast<POINT*>(&inside), 2);
    std::vector<std::pair<Seen, RECT>> others;
    for (const Seen control : childrenOf(parent)) {
        if (!needsItsPlace(control))
            continue;
        // Each place is shrunk by 2 pixels on every side, so neighbours whose edges overlap by 3
        // pixels still pass. The unshrunk rectangle is used for sticking out.
        const RECT whole = control.rectangle(), place = inflated(whole, -touching, -touching);
        RECT common;
        if (IntersectRect(&common, &whole, &inside); !IsRectEmpty(&whole) && !EqualRect(&common, &whole))
            fail(control, inQuotes(control.text()) + " sticks out of its dialog");
        for (const auto& [other, itsPlace] : others)
            if (IntersectRect(&common, &place, &itsPlace))
                fail(control, inQuotes(control.text()) + " overlaps " + inQuotes(other.text()));
        // Added after the comparison, so no control meets itself and each pair is compared once.
        others.emplace_back(control, place);
    }
}

void DialogTour::fail(Seen control, const std::string& what) {
    // Climbs to the nearest window made from a template, which for a control on a page is the page
    // and not the dialog round it.
    HWND dialog = control;
    while (dialog && !templateIdOf(dialog))
        dialog = GetParent(dialog);
    const std::string message = "dialog " + std::to_string(templateIdOf(dialog)) + ", " +
                                toUtf8(control.className()) + " " + std::to_string(GetDlgCtrlID(control)) +
                                ": " + what;
    // The stop and the title are not part of the key, so a page that is reached in several ways
    // reports a fault once.
    if (failures.insert(message).second)
        ADD_FAILURE() << stop << ", " << inQuotes(Seen(GetAncestor(control, GA_ROOT)).text()) << ", "
                      << message;
}

void DialogTour::savePicture(Seen window) {
    Robot::save(*window.picture(), name + toUtf8(format(u"-%03d", {++pictures})));
}
