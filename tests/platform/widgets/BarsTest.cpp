// Tool bar, tool tips, tabs, and what slides and counts.
#include "platform/core/Machine.h"
#include "platform/gdi/ImageList.h"
#include "platform/gdi/Surface.h"
#include "platform/widgets/ProgressBar.h"
#include "platform/widgets/ScrollBar.h"
#include "platform/widgets/StatusBar.h"
#include "platform/widgets/Tab.h"
#include "platform/widgets/ToolBar.h"
#include "platform/widgets/ToolTips.h"
#include "platform/widgets/TrackBar.h"
#include "platform/widgets/UpDown.h"
#include "tests/platform/widgets/Panel.h"

#include <gtest/gtest.h>

namespace {

using Codes = Panel::Codes;

// Drives the common controls through their window messages and through a robot that moves the
// mouse and presses keys, then compares the state, text, pixels and parent notifications with
// fixed values. A test first builds a panel as the parent window and adds the control to it. Codes
// the parent hears pile up until told() hands them over and empties the list, so a check sees only
// what came since the last one. This helper turns a record's address into a message parameter; it
// takes an lvalue, and the record must live until SendMessage returns.
template <class T>
LPARAM pass(T& record) {
    return reinterpret_cast<LPARAM>(&record);
}

TEST(ToolBar, LaysOutButtonsAndSeparators) {
    Panel panel;
    const Seen bar = panel.add(TOOLBARCLASSNAME, u"", TBSTYLE_FLAT | CCS_NORESIZE, {0, 0, 300, 60});
    // A plain button is 23 by 22. The separator takes its width from the image field, so it runs
    // from 23 to 23 + 6 = 29, and the next button from 29 to 52. That button carries the wrap
    // flag, which puts the last one at the start of a second row, at 0, 22.
    const struct {
        int command;
        BYTE style, state;
        int image;
        RECT place;
    } buttons[] = {
        {10, TBSTYLE_BUTTON, TBSTATE_ENABLED, 0, {0, 0, 23, 22}},
        {0, TBSTYLE_SEP, TBSTATE_ENABLED, 6, {23, 0, 29, 22}}, // as wide as its image says
        {11, TBSTYLE_CHECK, TBSTATE_ENABLED | TBSTATE_WRAP, 1, {29, 0, 52, 22}},
        {12, TBSTYLE_BUTTON, 0, 2, {0, 22, 23, 44}},
    };
    for (const auto& each : buttons) {
        TBBUTTON button{};
        button.idCommand = each.command;
        button.fsStyle = each.style;
        button.fsState = each.state;
        button.iBitmap = each.image;
        // -1 means no text; 0 would be taken as the index of a string.
        button.iString = -1;
        EXPECT_TRUE(SendMessage(bar, TB_ADDBUTTONSA, 1, pass(button)));
    }
    ASSERT_EQ(SendMessage(bar, TB_BUTTONCOUNT, 0, 0), 4);
    for (WPARAM i = 0; i < 4; ++i) {
        RECT place{};
        EXPECT_TRUE(SendMessage(bar, TB_GETITEMRECT, i, pass(place)));
        EXPECT_TRUE(EqualRect(&place, &buttons[i].place)) << i << ": " << place.left << ' ' << place.top;
    }
    // The point 40, 10 lies in the check button, which spans 29 to 52. The later click at 10, 30
    // meets the button in the second row, whose state lacks TBSTATE_ENABLED, so one command in all
    // reaches the parent.
    panel.robot.click(bar.at(40, 10));
    EXPECT_EQ(SendMessage(bar, TB_ISBUTTONCHECKED, 11, 0), 1);
    panel.robot.click(bar.at(10, 30)); // disabled
    EXPECT_EQ(panel.told().size(), 1u);
    // 25 falls within the separator, 23 to 29, and a hit test answers with a negative number for
    // anything that is no button.
    POINT point{25, 5};
    EXPECT_LT(SendMessage(bar, TB_HITTEST, 0, pass(point)), 0);
    // Deleting index 0 moves the others down; the loop ends because the message fails once the bar
    // is empty.
    while (SendMessage(bar, TB_DELETEBUTTON, 0, 0)) {
    }
    EXPECT_EQ(SendMessage(bar, TB_BUTTONCOUNT, 0, 0), 0);
}

// A panel with a tool tip window and a static control to point at. The last tool registered stays
// in a member, so that a test can use the same record to name the tool again when deleting it.
struct Tips : Panel {
    Tips() {
        tips = CreateWindowEx(0, TOOLTIPS_CLASS, nullptr, WS_POPUP | TTS_ALWAYSTIP, 0, 0, 0, 0, window,
                              nullptr, nullptr, nullptr);
        target = add(u"Static", u"", 0x100, {10, 10, 110, 40}); // takes the mouse
    }
    // With these default flags the id is a window handle, and the tip window watches that window's
    // mouse messages itself, so no test has to relay them.
    void addTool(LPCWSTR text, UINT flags = TTF_SUBCLASS | TTF_IDISHWND) {
        // The size is given one LPARAM short of the full structure, so the control has to accept a
        // record without its last field.
        tool.cbSize = sizeof tool - sizeof(LPARAM); // of an older caller
        tool.uFlags = flags;
        tool.hwnd = window;
        tool.uId = reinterpret_cast<UINT_PTR>(target);
        tool.lpszText = const_cast<LPWSTR>(text);
        SendMessage(tips, TTM_ADDTOOLW, 0, pass(tool));
    }
    HWND tips, target;
    TOOLINFO tool{};
};

TEST(ToolBar, PicturesGrowOnAFineScreenWhereTheButtonsDo) {
    // The resolution is changed before the panel exists, so that the windows are created under it.
    // 192 is twice the usual 96.
    platform::changeMachine([](platform::Machine& facts) { facts.dpi = 192; });
    Panel panel;
    const Seen bar = panel.add(TOOLBARCLASSNAME, u"", TBSTYLE_FLAT | CCS_NORESIZE, {0, 0, 300, 60});
    constexpr int side = 16;
    const HIMAGELIST images = ImageList_Create(side, side, ILC_COLOR24, 0, 1);
    const HBITMAP black = CreateBitmap(side, side, 1, 24, nullptr);
    ImageList_AddMasked(images, black, CLR_NONE);
    SendMessage(bar, TB_SETIMAGELIST, 0, reinterpret_cast<LPARAM>(images));
    TBBUTTON button{.idCommand = 10, .fsState = TBSTATE_ENABLED, .fsStyle = TBSTYLE_BUTTON, .iString = -1};
    SendMessage(bar, TB_ADDBUTTONSW, 1, pass(button));
    // The 16 pixel picture is shown at 32 only while the button has the doubled size, 46 by 44.
    // Back at 23 by 22 it has to return to 16, although the resolution is still 192.
    for (const auto& [width, height, shown] : {std::tuple{46, 44, 2 * side}, {23, 22, side}}) {
        SendMessage(bar, TB_SETBUTTONSIZE, 0, MAKELPARAM(width, height));
        panel.robot.idle();
        const auto picture = bar.picture();
        // Counts the black pixels along the middle row and the middle column of the button, which
        // gives the width and height of the black picture as drawn.
        int wide = 0, high = 0;
        for (int x = 0; x < width; ++x)
            wide += picture->pixel(x, height / 2) == RGB(0, 0, 0);
        for (int y = 0; y < height; ++y)
            high += picture->pixel(width / 2, y) == RGB(0, 0, 0);
        EXPECT_EQ(wide, shown);
        EXPECT_EQ(high, shown);
    }
    // The image list holds its own copy of the bitmap, and a tool bar does not own the list it is
    // given, so both are released here.
    DeleteObject(black);
    ImageList_Destroy(images);
}

TEST(ToolTips, AppearBesideWhatTheMouseRestsOn) {
    Tips tips;
    tips.addTool(u"Hello");
    tips.robot.move(tips.target);
    EXPECT_EQ(tips.robot.tip(), u"");
    // The tip stays away right after the move and comes only once the mouse has rested for a
    // while.
    tips.robot.pass(600);
    EXPECT_EQ(tips.robot.tip(), u"Hello");
    // 300, 200 is well outside the target, which ends at 110, 40, so the tip has to vanish.
    tips.robot.move(platform::Spot(tips.window, POINT{300, 200}));
    tips.robot.pass(200);
    EXPECT_EQ(tips.robot.tip(), u"");
    tips.robot.move(tips.target);
    tips.robot.click(tips.target); // whoever clicks needs no tip
    tips.robot.pass(1000);
    EXPECT_EQ(tips.robot.tip(), u"");
}

TEST(ToolTips, AskForTheirTextOneWayOrTheOther) {
    // The parent answers just one of the two text requests in each round, so the tip finds its
    // text only if the control asks in both the wide and the narrow form.
    for (const bool wide : {true, false}) {
        Tips tips;
        tips.answer = [&](UINT message, WPARAM, LPARAM lParam) -> std::optional<LRESULT> {
            if (message != WM_NOTIFY)
                return {};
            const UINT code = reinterpret_cast<const NMHDR*>(lParam)->code;
            // copy() writes no terminating zero, so the expected text comes out only if the
            // control hands over a zeroed buffer. The limit of 80 is the length of szText.
            if (wide && code == TTN_NEEDTEXTW)
                std::u16string_view(u"wide").copy(reinterpret_cast<NMTTDISPINFOW*>(lParam)->szText, 80);
            if (!wide && code == TTN_NEEDTEXTA)
                std::string_view("narrow").copy(reinterpret_cast<NMTTDISPINFOA*>(lParam)->szText, 80);
            return {};
        };
        // -1 is the value of LPSTR_TEXTCALLBACK: the tool has no text of its own and the parent is
        // asked for it.
        tips.addTool(reinterpret_cast<LPCWSTR>(intptr_t(-1)));
        tips.robot.move(tips.target);
        tips.robot.pass(600);
        EXPECT_EQ(tips.robot.tip(), wide ? u"wide" : u"narrow");
    }
}

TEST(ToolTips, ForgetEqualToolsOneByOne) {
    Tips tips;
    // Both tools have the same window and id and differ only in text, yet they count as two.
    tips.addTool(u"one");
    tips.addTool(u"two");
    EXPECT_EQ(SendMessage(tips.tips, TTM_GETTOOLCOUNT, 0, 0), 2);
    // The record still holds "two", but a tool is found by window and id. The first match goes,
    // and "two" is the text that remains.
    SendMessage(tips.tips, TTM_DELTOOLW, 0, pass(tips.tool));
    EXPECT_EQ(SendMessage(tips.tips, TTM_GETTOOLCOUNT, 0, 0), 1);
    tips.robot.move(tips.target);
    tips.robot.pass(600);
    EXPECT_EQ(tips.robot.tip(), u"two");
}

TEST(Tab, TellsOnlyWhatAPersonDoes) {
    Panel panel;
    const Seen tab = panel.add(WC_TABCONTROL, u"", WS_TABSTOP, {10, 10, 310, 110});
    for (const auto text : {u"one", u"two", u"three"}) {
        TCITEM item{};
        item.mask = TCIF_TEXT;
        item.pszText = const_cast<LPWSTR>(text);
        // An index beyond the end appends, so 99 keeps the tabs in the order of the loop.
        SendMessage(tab, TCM_INSERTITEMW, 99, pass(item));
    }
    EXPECT_EQ(tab.selected(), 0);
    // Selecting by message sends the parent neither of the two notifications that the click below
    // causes.
    SendMessage(tab, TCM_SETCURSEL, 2, 0);
    EXPECT_EQ(panel.told(), Codes{});
    panel.robot.click(tab.row(u"two"));
    EXPECT_EQ(panel.told(), (Codes{int(TCN_SELCHANGING), int(TCN_SELCHANGE)}));
    // TRUE in answer to TCN_SELCHANGING forbids the change; for other messages the empty result
    // leaves the handling to the panel.
    panel.answer = [](UINT message, WPARAM, LPARAM lParam) -> std::optional<LRESULT> {
        return message == WM_NOTIFY && reinterpret_cast<const NMHDR*>(lParam)->code == TCN_SELCHANGING
                   ? std::optional<LRESULT>(TRUE)
                   : std::nullopt;
    };
    panel.robot.click(tab.row(u"one"));
    EXPECT_EQ(tab.selected(), 1); // forbidden
    // FALSE turns the outer rectangle into the display area and TRUE turns it back, so the two
    // together must give 0, 0, 100, 100 again.
    RECT whole{0, 0, 100, 100}, inside = whole;
    SendMessage(tab, TCM_ADJUSTRECT, FALSE, pass(inside));
    SendMessage(tab, TCM_ADJUSTRECT, TRUE, pass(inside));
    EXPECT_TRUE(EqualRect(&inside, &whole));
}

// Scroll codes that came to the parent, with the control they name.
struct Scrolled : Panel {
    Scrolled() {
        // Records only messages with a control handle in lParam, since a window's own scroll bars
        // send zero there. The low word of wParam is the code; the high word can carry a position.
        // A test that sets another answer would stop the recording.
        answer = [this](UINT message, WPARAM wParam, LPARAM lParam) -> std::optional<LRESULT> {
            if ((message == WM_HSCROLL || message == WM_VSCROLL) && lParam)
                scrolls.push_back(LOWORD(wParam));
            return {};
        };
    }
    // Empties the list while returning it, so the next check starts from nothing.
    std::vector<int> take() { return std::exchange(scrolls, {}); }
    std::vector<int> scrolls;
};

TEST(TrackBar, MovesByHandAndSilentlyByProgram) {
    Scrolled panel;
    const Seen bar = panel.add(TRACKBAR_CLASS, u"", WS_TABSTOP, {10, 10, 226, 40}); // a channel of 200 pixels
    SendMessage(bar, TBM_SETRANGE, TRUE, MAKELPARAM(0, 20));
    // 50 lies above the range of 0 to 20 and is cut to 20.
    SendMessage(bar, TBM_SETPOS, TRUE, 50);
    EXPECT_EQ(SendMessage(bar, TBM_GETPOS, 0, 0), 20);
    EXPECT_EQ(panel.take(), std::vector<int>{});
    SetFocus(bar);
    panel.robot.key(VK_LEFT);
    EXPECT_EQ(panel.take(), (std::vector{TB_LINEUP, TB_ENDTRACK}));
    panel.robot.key(VK_SPACE);
    EXPECT_EQ(panel.take(), std::vector<int>{}); // or Tab would count as a change of what it leads to
    // 200 pixels for 20 steps make 10 pixels a step, starting 8 pixels in. The arrow key left the
    // thumb at 19, which is 190; dropping it at 50 gives position 5.
    panel.robot.drag({bar.at(8 + 190, 10), bar.at(8 + 50, 10)});
    EXPECT_EQ(SendMessage(bar, TBM_GETPOS, 0, 0), 5);
    EXPECT_EQ(panel.scrolls.front(), TB_THUMBTRACK);
    EXPECT_EQ(panel.scrolls.back(), TB_ENDTRACK);
}

TEST(ScrollBar, NamesItselfInItsMessages) {
    Scrolled panel;
    const Seen bar = panel.add(WC_SCROLLBAR, u"", SBS_HORZ | WS_TABSTOP, {10, 10, 210, 27});
    SCROLLINFO info{sizeof info, SIF_RANGE | SIF_PAGE, 0, 99, 10, 0, 0};
    SetScrollInfo(bar, SB_CTL, &info, TRUE);
    // 195 of a width of 200 is on the right arrow. As the recorder skips messages without a
    // handle, a full list also proves that the bar put one in. The click also leaves the keyboard
    // with the bar for the next step.
    panel.robot.click(bar.at(195, 8));
    EXPECT_EQ(panel.take(), (std::vector{SB_LINERIGHT, SB_ENDSCROLL}));
    panel.robot.key(VK_NEXT);
    EXPECT_EQ(panel.take(), (std::vector{SB_PAGERIGHT, SB_ENDSCROLL}));
}

TEST(UpDown, CountsForItsBuddy) {
    Panel panel;
    // The edit field has to be created first, because UDS_AUTOBUDDY picks the window that precedes
    // the arrows.
    const Seen edit = panel.add(u"Edit", u"9", 0, {10, 10, 80, 33});
    const Seen arrows = panel.add(
        UPDOWN_CLASS, u"", UDS_SETBUDDYINT | UDS_ALIGNRIGHT | UDS_ARROWKEYS | UDS_AUTOBUDDY, {0, 0, 0, 0});
    // The low word is the upper end and the high word the lower one, so this counts from 0 to 10.
    SendMessage(arrows, UDM_SETRANGE, 0, MAKELPARAM(10, 0));
    panel.robot.click(arrows.at(5, 5));
    EXPECT_EQ(edit.text(), u"10");
    panel.robot.key(VK_UP); // at the end
    EXPECT_EQ(edit.text(), u"10");
    // The parent may change the step before it is applied: one down becomes four, so 10 turns into
    // 6. The empty result lets the control go on with the changed step.
    panel.answer = [](UINT message, WPARAM, LPARAM lParam) -> std::optional<LRESULT> {
        if (message == WM_NOTIFY)
            reinterpret_cast<NMUPDOWN*>(lParam)->iDelta *= 4;
        return {};
    };
    panel.robot.key(VK_DOWN);
    EXPECT_EQ(edit.text(), u"6");
    SendMessage(arrows, UDM_SETPOS, 0, 3);
    EXPECT_EQ(edit.text(), u"3");
}

TEST(ProgressBar, StaysWithinItsRange) {
    Panel panel;
    const Seen bar = panel.add(PROGRESS_CLASS, u"", 0, {10, 10, 110, 26});
    SendMessage(bar, PBM_SETRANGE, 0, MAKELPARAM(10, 50));
    // The position starts at 0 and is lifted to the new lower end, 10; 99 is later cut to 50.
    EXPECT_EQ(SendMessage(bar, PBM_GETPOS, 0, 0), 10);
    SendMessage(bar, PBM_SETPOS, 99, 0);
    EXPECT_EQ(SendMessage(bar, PBM_GETPOS, 0, 0), 50);
}

TEST(StatusBar, LiesAlongTheLowerEdgeWithItsPanes) {
    Panel panel;
    // The empty rectangle does not matter, because the bar places itself along the parent's lower
    // edge.
    const Seen bar = panel.add(STATUSCLASSNAME, u"Ready", 0, {0, 0, 0, 0});
    const RECT frame = Seen(panel.window).rectangle(), place = bar.rectangle();
    EXPECT_EQ(place.bottom, frame.bottom);
    EXPECT_EQ(place.right, frame.right);
    // Right edges of the panes; -1 lets the last one reach to the end of the bar.
    const int edges[] = {100, -1};
    SendMessage(bar, SB_SETPARTS, 2, pass(edges));
    SendMessage(bar, SB_SETTEXTW, 1, reinterpret_cast<LPARAM>(u"Page 1"));
    WCHAR text[20];
    // The message carries no buffer length, so the buffer must be large enough beforehand: "Page
    // 1" needs 7 characters with its zero.
    SendMessage(bar, SB_GETTEXTW, 1, pass(text));
    EXPECT_EQ(std::u16string(text), u"Page 1");
    // The window text belongs to the first pane and survives both the division and the text set in
    // the second.
    EXPECT_EQ(bar.text(), u"Ready");
}

} // namespace
