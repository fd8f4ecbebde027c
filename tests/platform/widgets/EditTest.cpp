// The text field: its text alone, what it tells, how it is used.
#include "platform/widgets/Edit.h"
#include "platform/widgets/TextModel.h"
#include "tests/platform/widgets/Panel.h"

#include <gtest/gtest.h>

namespace {

using Codes = Panel::Codes;
using platform::TextModel;
using platform::TextRange;

// ---- the text alone -------------------------------------------------------------------------------------

TEST(TextModel, KnowsWordsAndCharacters) {
    // Positions count UTF-16 units. In "one  two" the next word from 0 starts at 5, behind both
    // blanks. A line break is one character, so 1 steps to 3 and back, and so is a surrogate pair:
    // the emoji takes up 1 and 2. In "a.b c" the full stop is a word by itself, from 1 to 2.
    const struct {
        std::u16string text;
        int from, next, previous, nextWord, previousWord;
    } cases[] = {
        {u"one  two", 0, 1, 0, 5, 0}, {u"one  two", 6, 7, 5, 8, 5}, {u"a.b c", 1, 2, 0, 2, 0},
        {u"a\r\nb", 1, 3, 0, 3, 0},   {u"a\r\nb", 3, 4, 1, 4, 0},   {u"x\U0001F600y", 1, 3, 0, 4, 0},
    };
    for (const auto& each : cases) {
        TextModel model;
        model.assign(each.text);
        EXPECT_EQ(model.next(each.from), each.next) << each.from;
        EXPECT_EQ(model.previous(each.from), each.previous) << each.from;
        EXPECT_EQ(model.nextWord(each.from), each.nextWord) << each.from;
        EXPECT_EQ(model.previousWord(each.from), each.previousWord) << each.from;
    }
    TextModel model;
    model.assign(u"one  two");
    EXPECT_EQ(model.wordAt(6), (TextRange{5, 8}));
    // 8 is the end of the text, behind the last letter, and still belongs to the word from 5 to 8.
    EXPECT_EQ(model.wordAt(8), (TextRange{5, 8}));
}

TEST(TextModel, UndoesWhatWasTypedTogether) {
    TextModel model;
    model.assign(u"red car");
    model.select(0, 3);
    // Letters come one at a time, as from a keyboard. The first replaces the selected "red" and
    // the others follow it directly, so they form a single step.
    for (const char16_t letter : std::u16string_view(u"blue"))
        model.replace(std::u16string(1, letter));
    EXPECT_EQ(model.text(), u"blue car");
    model.undo();
    EXPECT_EQ(model.text(), u"red car");
    // There is one step only, and undoing twice brings it back: the second undo restores "blue
    // car".
    model.undo();
    EXPECT_EQ(model.text(), u"blue car");
    model.select(0, 0); // elsewhere: a step of its own
    model.replace(u"a");
    model.undo();
    EXPECT_EQ(model.text(), u"blue car");
}

TEST(TextModel, IsDividedIntoLines) {
    // Width 0 divides at line breaks alone. Otherwise a line breaks after a blank, which may
    // exceed the width: "one " has 4 letters at width 3. A word that is too long is cut, so
    // "abcdefgh ij" gives abc, def, "gh " and ij. Empty text still has one line.
    const struct {
        std::u16string text;
        int width;
        std::vector<std::u16string> lines;
    } cases[] = {
        {u"", 10, {u""}},
        {u"one\r\n\r\ntwo", 0, {u"one", u"", u"two"}},
        {u"one two three", 8, {u"one two ", u"three"}},
        {u"one two", 3, {u"one ", u"two"}}, // the blank may stand over
        {u"abcdefgh ij", 3, {u"abc", u"def", u"gh ", u"ij"}},
        {u"end\n", 0, {u"end", u""}},
    };
    // Tells how many characters fit into a width. Here each is one unit wide, so the cases need no
    // font.
    const auto letters = [](std::u16string_view text, int width) {
        return std::min(int(text.size()), width);
    };
    for (const auto& each : cases) {
        std::vector<std::u16string> lines;
        // The range ends before last, and the line break itself is in no line, while trailing
        // blanks are.
        for (const platform::TextLine& line : platform::divideIntoLines(each.text, each.width, letters))
            lines.push_back(each.text.substr(size_t(line.first), size_t(line.last - line.first)));
        EXPECT_EQ(lines, each.lines);
    }
}

// ---- the field ------------------------------------------------------------------------------------------

struct Field : Panel {
    // A field of several lines is 70 pixels high, any other 23.
    explicit Field(DWORD style = ES_AUTOHSCROLL, LPCWSTR text = u"")
        : edit(add(WC_EDIT, text, style | WS_TABSTOP, {10, 10, 210, style & ES_MULTILINE ? 80 : 33},
                   WS_EX_CLIENTEDGE)) {}
    // Fetches both ends through pointers, because the packed result of EM_GETSEL has only 16 bits
    // for each.
    TextRange selection() const {
        DWORD first = 0, last = 0;
        SendMessage(edit, EM_GETSEL, reinterpret_cast<WPARAM>(&first), reinterpret_cast<LPARAM>(&last));
        return {int(first), int(last)};
    }
    Seen edit;
};

TEST(Edit, TellsOfEveryChangeOnce) {
    const Codes change{EN_UPDATE, EN_CHANGE};
    // A field of one line tells of a text set by program, even if it is the same text. One of
    // several lines keeps silent about SetWindowText but tells of a replaced selection.
    const struct {
        const char* name;
        DWORD style;
        void (*change)(HWND);
        Codes told;
    } cases[] = {
        {"set by program", 0, [](HWND edit) { SetWindowText(edit, u"x"); }, change},
        {"the same text again", 0, [](HWND edit) { SetWindowText(edit, u"one"); }, change},
        {"several lines, set by program", ES_MULTILINE, [](HWND edit) { SetWindowText(edit, u"x"); }, {}},
        {"replaced selection", ES_MULTILINE,
         [](HWND edit) { SendMessage(edit, EM_REPLACESEL, 0, reinterpret_cast<LPARAM>(u"x")); }, change},
        {"selection alone", 0, [](HWND edit) { SendMessage(edit, EM_SETSEL, 0, -1); }, {}},
    };
    for (const auto& each : cases) {
        Field field(each.style, u"one");
        each.change(field.edit);
        EXPECT_EQ(field.told(), each.told) << each.name;
    }
}

// Guards in programs count on it: the inner change is over before the outer one goes on.
TEST(Edit, MayBeChangedByWhoHearsOfTheChange) {
    Field field;
    // "too long" has 8 letters, so the first EN_UPDATE sets "cut" from within. That inner change
    // sends its own pair, and its 3 letters do not trigger the handler again. Only then does the
    // outer EN_CHANGE follow, which makes update, update, change, change.
    field.answer = [&](UINT message, WPARAM wParam, LPARAM) -> std::optional<LRESULT> {
        if (message == WM_COMMAND && HIWORD(wParam) == EN_UPDATE && field.edit.text().size() > 3)
            SetWindowText(field.edit, u"cut");
        return {};
    };
    SetWindowText(field.edit, u"too long");
    EXPECT_EQ(field.told(), (Codes{EN_UPDATE, EN_UPDATE, EN_CHANGE, EN_CHANGE}));
    EXPECT_EQ(field.edit.text(), u"cut");
}

TEST(Edit, IsUsedByKeyboard) {
    struct Key {
        UINT key;
        std::vector<UINT> held;
    };
    // The keys come first, then the typed text. For cut and paste, Home and Ctrl+Shift+Right
    // select "one " with its blank, the cut leaves "two", and pasting at the end gives "twoone ".
    // For backspace, one letter goes first, then the rest of the word, and "one " remains.
    const struct {
        const char* name;
        std::vector<Key> keys;
        std::u16string typed;
        std::u16string text;
    } cases[] = {
        {"at the end", {{VK_END}}, u"!", u"one two!"},
        {"home and delete", {{VK_HOME}, {VK_DELETE}}, u"", u"ne two"},
        {"a word back", {{VK_END}, {VK_LEFT, {VK_CONTROL}}}, u"x", u"one xtwo"},
        {"over a selected word", {{VK_HOME}, {VK_RIGHT, {VK_SHIFT, VK_CONTROL}}}, u"x", u"xtwo"},
        {"left out of a selection", {{VK_HOME}, {VK_END, {VK_SHIFT}}, {VK_LEFT}}, u"x", u"xone two"},
        {"all", {{'A', {VK_CONTROL}}}, u"new", u"new"},
        {"backspace", {{VK_END}, {VK_BACK}, {VK_BACK, {VK_CONTROL}}}, u"", u"one "},
        {"undo", {{'A', {VK_CONTROL}}, {VK_DELETE}, {'Z', {VK_CONTROL}}}, u"", u"one two"},
        {"cut and paste",
         {{VK_HOME}, {VK_RIGHT, {VK_SHIFT, VK_CONTROL}}, {'X', {VK_CONTROL}}, {VK_END}, {'V', {VK_CONTROL}}},
         u"",
         u"twoone "},
    };
    for (const auto& each : cases) {
        Field field(ES_AUTOHSCROLL, u"one two");
        SetFocus(field.edit);
        for (const Key& key : each.keys) {
            // Modifiers go down before the key and come up after it; one left down would alter the
            // keys that follow.
            for (const UINT held : key.held)
                field.robot.keyDown(held);
            field.robot.key(key.key);
            for (const UINT held : key.held)
                field.robot.keyUp(held);
        }
        field.robot.type(each.typed);
        EXPECT_EQ(field.edit.text(), each.text) << each.name;
    }
}

TEST(Edit, IsUsedByMouse) {
    Field field(ES_AUTOHSCROLL, u"one two three");
    // Finds the spot of a character by asking the field, so the test depends on no font widths. 3
    // pixels are added to get from the upper edge into the line.
    const auto at = [&](int position) {
        const LRESULT place = SendMessage(field.edit, EM_POSFROMCHAR, WPARAM(position), 0);
        return field.edit.at(GET_X_LPARAM(place), GET_Y_LPARAM(place) + 3);
    };
    field.robot.click(at(4));
    EXPECT_EQ(field.selection(), (TextRange{4, 4}));
    // Shift keeps the anchor at 4, where the click before it set the caret, and moves only the
    // other end.
    field.robot.click(at(7), {VK_SHIFT});
    EXPECT_EQ(field.selection(), (TextRange{4, 7}));
    // Dragged backwards, from 9 to 2, and still reported with the smaller end first.
    field.robot.drag({at(9), at(2)});
    EXPECT_EQ(field.selection(), (TextRange{2, 9}));
    // 5 lies within "two", which goes from 4 to 7; the blank behind it stays out.
    field.robot.doubleClick(at(5));
    EXPECT_EQ(field.selection(), (TextRange{4, 7}));
}

TEST(Edit, HasAMenuUnlessItsDialogAnswersTheRightClick) {
    Field field(ES_AUTOHSCROLL, u"one two");
    // The reaction to the menu is set up before the right click, as an open menu keeps control
    // until it is closed.
    const auto choose = [&](const char16_t* command) {
        field.robot.next(Robot::Menu, [&](Seen menu) { field.robot.click(menu.row(command)); });
        field.robot.rightClick(field.edit);
    };
    // Selects "one " with its blank. After the cut the caret stands at 0, so pasting restores the
    // text.
    SendMessage(field.edit, EM_SETSEL, 0, 4);
    choose(u"Cut");
    EXPECT_EQ(field.edit.text(), u"two");
    choose(u"Paste");
    EXPECT_EQ(field.edit.text(), u"one two");
    choose(u"Select All");
    choose(u"Delete");
    EXPECT_EQ(field.edit.text(), u"");
    choose(u"Undo");
    EXPECT_EQ(field.edit.text(), u"one two");

    bool asked = false;
    // The parent answers the request for a menu itself, so the field must not open its own. No
    // reaction to a menu is prepared for this click.
    field.answer = [&](UINT message, WPARAM, LPARAM) -> std::optional<LRESULT> {
        if (message != WM_CONTEXTMENU)
            return std::nullopt;
        asked = true;
        return 0;
    };
    field.robot.rightClick(field.edit); // and no menu
    EXPECT_TRUE(asked);
}

TEST(Edit, RefusesWhatItsStyleForbids) {
    const struct {
        const char* name;
        DWORD style;
        int limit;
        std::u16string typed;
        std::u16string text;
        Codes last; // what it told in the end
    } cases[] = {
        {"digits only", ES_NUMBER, 0, u"1a2.3", u"123", {EN_UPDATE, EN_CHANGE}},
        {"a limit", 0, 2, u"abc", u"ab", {EN_CHANGE, EN_MAXTEXT}},
        {"read only", ES_READONLY, 0, u"abc", u"", {}},
        {"capitals", ES_UPPERCASE, 0, u"aB", u"AB", {EN_UPDATE, EN_CHANGE}},
    };
    for (const auto& each : cases) {
        Field field(each.style);
        SendMessage(field.edit, EM_SETLIMITTEXT, WPARAM(each.limit), 0);
        SetFocus(field.edit);
        // Throws away the code that taking the focus caused.
        field.told();
        field.robot.type(each.typed);
        EXPECT_EQ(field.edit.text(), each.text) << each.name;
        Codes told = field.told();
        // Keeps only as many codes from the end as the case names; min() covers a field that told
        // fewer. With a limit of 2, "abc" brings two pairs of update and change and then
        // EN_MAXTEXT, of which the last two remain.
        told.erase(told.begin(), told.end() - std::ptrdiff_t(std::min(told.size(), each.last.size())));
        EXPECT_EQ(told, each.last) << each.name;
    }
}

TEST(Edit, ScrollsToItsCaret) {
    Field field(ES_MULTILINE | ES_AUTOVSCROLL | ES_WANTRETURN | WS_VSCROLL);
    SetFocus(field.edit);
    // Eight line breaks make nine lines, more than the field can show, so it has to scroll to keep
    // the caret in sight.
    for (int i = 0; i < 8; ++i)
        field.robot.key(VK_RETURN);
    field.robot.type(u"end");
    EXPECT_EQ(SendMessage(field.edit, EM_GETLINECOUNT, 0, 0), 9);
    EXPECT_GT(SendMessage(field.edit, EM_GETFIRSTVISIBLELINE, 0, 0), 0);
    field.robot.key(VK_HOME, {VK_CONTROL});
    EXPECT_EQ(SendMessage(field.edit, EM_GETFIRSTVISIBLELINE, 0, 0), 0);
    // One notch towards the user moves the text by 3 lines, from 0 to 3.
    field.robot.wheel(field.edit, -1);
    EXPECT_EQ(SendMessage(field.edit, EM_GETFIRSTVISIBLELINE, 0, 0), 3);
}

} // namespace
