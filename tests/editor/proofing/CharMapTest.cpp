// The character map in a frame, with the editing view as its target.
#include "editor/proofing/charmap/CharMapBarDlg.h"
#include "editor/proofing/charmap/ResourceIds.h"
#include "platform/mfc/App.h"
#include "tests/editor/view/ViewRig.h"

#include <variant>

namespace {

// Width and height of a map cell in pixels; adding 8 to a multiple of it gives the middle of a
// cell, such as 23 for column 1.
constexpr int pitch = 15;

// Sets up a frame with the bar docked at its top and the view as the target for characters.
class CharMap : public ViewTest {
protected:
    void SetUp() override {
        open(u"a|");
        showBar();
    }
    // Docking has to be enabled on the frame and the bar before the bar is docked. A test that
    // opens another page calls this again, so that the bar belongs to the new frame and view.
    void showBar() {
        frame->EnableDocking(CBRS_ALIGN_ANY);
        bar.Create(frame, IDD_CHARMAPBAR, WS_CHILD | CBRS_GRIPPER | CBRS_TOP | CBRS_SIZE_DYNAMIC,
                   IDD_CHARMAPBAR);
        bar.EnableDocking(CBRS_ALIGN_ANY);
        frame->DockControlBar(&bar, AFX_IDW_DOCKBAR_TOP);
        bar.LoadState(u"Nothing saved");
        bar.SetEditor(view);
        robot.idle();
    }

    Seen item(int id) const { return Seen(bar.m_hWnd).item(id); }
    // Moves before it clicks, because the pointer's arrival brings up the magnified cell, and the
    // click should meet it as it would under a hand.
    void pick(int viewId, int column, int row = 0) {
        const Spot spot = item(viewId).at(column * pitch + 8, row * pitch + 8);
        robot.move(spot);
        robot.click(spot);
    }
    // Ctrl and Tab stay down while the other keys are pressed: the magnified character shows for
    // that long, and the keys go to the map instead of the text.
    void withChord(std::initializer_list<UINT> keys) {
        robot.keyDown(VK_CONTROL);
        robot.keyDown(VK_TAB);
        for (const UINT key : keys)
            robot.key(key);
        robot.keyUp(VK_TAB);
        robot.keyUp(VK_CONTROL);
    }

    CCharMapBar bar{0};
};

TEST_F(CharMap, InsertsByMouseAndKeysWhereverItLies) {
    const struct {
        UINT side;
        int lines;
        const char* name;
    } places[] = {{AFX_IDW_DOCKBAR_TOP, 1, "top"},
                  {AFX_IDW_DOCKBAR_BOTTOM, 2, "bottom"},
                  {AFX_IDW_DOCKBAR_LEFT, 1, "left"},
                  {AFX_IDW_DOCKBAR_RIGHT, 4, "right"},
                  {AFX_IDW_DOCKBAR_FLOAT, 4, "floating"}};
    std::string expected = "a";
    for (const auto& [side, lines, name] : places) {
        SCOPED_TRACE(name);
        // Asks for the number of lines before docking, so the bar is laid out with it at its new
        // place.
        bar.AdviseSize(lines, lines, 0, 0);
        if (side == AFX_IDW_DOCKBAR_FLOAT)
            frame->FloatControlBar(&bar, {400, 300});
        else
            frame->DockControlBar(&bar, side);
        view->SetFocus();
        robot.idle();

        // At the left side the map runs downwards, so its second character is in row 1 of column 0
        // instead of column 1 of row 0.
        const bool column = side == AFX_IDW_DOCKBAR_LEFT;
        pick(IDC_CHARMAP_MAP, column ? 0 : 1, column ? 1 : 0);
        Robot::save(*robot.picture(), std::string("charmap-") + name);
        // The text grows from place to place, so `expected` is extended along with it.
        EXPECT_EQ(text(0), expected += "!");
        EXPECT_EQ(robot.focus(), view->m_hWnd);

        // Takes the pointer off the map, so that the keys alone choose the character.
        robot.move(Seen(view->m_hWnd).at(200, 20));
        // End and Return insert the last character, ÿ; Home, Right and Return insert the second
        // one, the exclamation mark.
        withChord({VK_END, VK_RETURN, VK_HOME, VK_RIGHT, VK_RETURN});
        EXPECT_EQ(text(0), expected += "ÿ!");
        // A floating bar has a window of its own, hence two; one more would be the magnified cell.
        EXPECT_EQ(robot.windows().size(), side == AFX_IDW_DOCKBAR_FLOAT ? 2u : 1u) << "the cell has gone";
    }
}

TEST_F(CharMap, RecentCharactersKeepTheirPlacesAndAreReachedByAnotherTab) {
    // The second ! does not move to the front of the recent characters: # stays first and !
    // second, so picking place 0 adds #.
    for (const int column : {1, 3, 1})
        pick(IDC_CHARMAP_MAP, column);
    pick(IDC_CHARMAP_RECENT, 0);
    EXPECT_EQ(text(0), "a!#!#");

    // The first Tab leads into the map and the one in withChord, with Ctrl still held, on to the
    // recent characters. Right goes from # to !.
    robot.keyDown(VK_CONTROL);
    robot.key(VK_TAB);
    withChord({VK_RIGHT, VK_RETURN});
    EXPECT_EQ(text(0), "a!#!#!");
}

TEST_F(CharMap, InATableTheKeysTypeNoTabWhileACharacterShows) {
    PageDraft draft;
    draft.table({1000, 3000, 7000, 4500}, {{u"a", u"b"}}, {});
    open({draft.finish()});
    showBar();
    view->SetSelectionByTextPos(1, 1, TRUE);
    withChord({VK_RIGHT, VK_RETURN});
    EXPECT_EQ(shown(), "a!|\tb");
    // Two Tabs again reach the recent characters, whose first is the ! just inserted.
    robot.keyDown(VK_CONTROL);
    robot.key(VK_TAB);
    withChord({VK_RETURN}); // from the recent characters
    EXPECT_EQ(shown(), "a!!|\tb");
    // With the bar hidden, Ctrl+Tab gets its usual meaning back and types a tab into the cell.
    frame->ShowControlBar(&bar, FALSE, FALSE);
    robot.key(VK_TAB, {VK_CONTROL});
    EXPECT_EQ(shown(), "a!!\t|\tb");
}

TEST_F(CharMap, WhoeverOnlyLooksAtTheMagnifiedCharacterTypesOnInTheText) {
    open(u"a|", HLE_VIEW_FACSIVIEW);
    showBar();
    // Shows the magnified character and lets it go without choosing, so the focus has to be back
    // in the text.
    withChord({});
    robot.type(u"b");
    EXPECT_EQ(text(0), "ab");
}

TEST_F(CharMap, AHeldButtonRepeatsUpToTheEndAndTheWheelStepsBack) {
    EXPECT_FALSE(item(IDC_CHARMAP_MAPLEFT).enabled());
    robot.press(item(IDC_CHARMAP_MAPRIGHT));
    // Simulated time, long enough for the repeats to reach the end. The button then disables
    // itself and gives up the capture although it is still held down.
    robot.pass(30'000);
    EXPECT_FALSE(item(IDC_CHARMAP_MAPRIGHT).enabled());
    EXPECT_EQ(robot.capture(), nullptr);
    robot.release();

    // The last whole column shows ÿ at the end of the map. One notch of the wheel goes back a
    // column, so the column before it shows ý and no longer þ.
    const int last = item(IDC_CHARMAP_MAP).size().cx / pitch - 1;
    pick(IDC_CHARMAP_MAP, last);
    robot.wheel(robot.position(), 1);
    pick(IDC_CHARMAP_MAP, last - 1);
    EXPECT_EQ(text(0), "aÿý");
}

TEST_F(CharMap, SetsLinesAndRecentCharactersAreRemembered) {
    // Column 5 is the percent sign, which becomes the first recent character.
    pick(IDC_CHARMAP_MAP, 5);
    // These commands toggle, so both sets that are on by default go off and Cyrillic alone is
    // left, stored as 8.
    for (const UINT id : {ID_TEC_CHARMAP_CHARSET_BASICLATIN, ID_TEC_CHARMAP_CHARSET_LATIN1})
        bar.OnCommands(id);
    robot.next(Robot::Menu, [&](Seen menu) {
        robot.click(menu.row(u"Character Sets"));
        robot.click(robot.windows().front().row(u"Cyrillic"));
    });
    robot.click(item(IDC_CHARMAP_MENU));
    robot.click(item(IDC_CHARMAP_INCREASE));
    const LONG height = Seen(bar.m_hWnd).size().cy;
    bar.SaveState(u"Saved");
    EXPECT_EQ(AfxGetApp()->GetProfileString(u"Saved\\CharMap", u"CharSets"), u"8 ");

    bar.OnCommands(ID_TEC_CHARMAP_CHARSET_BASICLATIN);
    // Other states are loaded in between, so what is checked below must come from the saved one.
    bar.LoadState(u"Nothing saved");
    bar.LoadState(u"Saved");
    robot.idle();
    EXPECT_EQ(Seen(bar.m_hWnd).size().cy, height);
    pick(IDC_CHARMAP_RECENT, 0);
    pick(IDC_CHARMAP_MAP, 20);
    // One percent sign is from the first pick and one from the recent characters; \xD0 is the
    // first UTF-8 byte of a Cyrillic letter.
    EXPECT_TRUE(text(0).starts_with("a%%\xD0")) << text(0);
}

TEST_F(CharMap, StoredValuesThatMakeNoSenseAreIgnored) {
    CWinApp& app = *AfxGetApp();
    // Saves the bar's state under `section` and reads it back as text: the character sets, then
    // the four sizes after slashes.
    const auto state = [&](const CString& section) {
        bar.SaveState(section);
        const CString own = section + u"\\CharMap";
        CString all = app.GetProfileString(own, u"CharSets");
        for (const LPCWSTR entry : {u"DockX", u"DockY", u"FloatX", u"FloatY"})
            all.AppendFormat(u"/%d", app.GetProfileInt(own, entry, 0));
        return all.text();
    };
    const struct {
        LPCWSTR entry;
        std::variant<int, LPCWSTR> value;
        LPCWSTR loaded;
    } damages[] = {{u"DockX", 0, u"0 1 /2/3/5/6"},
                   {u"DockY", -7, u"0 1 /2/3/5/6"},
                   {u"FloatX", 3, u"0 1 /2/3/5/6"},
                   {u"FloatY", 100000, u"0 1 /2/3/5/6"},
                   {u"CharSets", u"0 1 99 -3 8 x 5", u"0 1 8 /2/3/5/6"},
                   {u"RecentChars", u"abc", u"0 1 /2/3/5/6"}};
    for (const auto& [entry, value, loaded] : damages) {
        bar.LoadState(u"Nothing saved");
        bar.AdviseSize(2, 3, 5, 6);
        // Also writes a sound state to the section, in which the next lines damage a single entry.
        ASSERT_EQ(state(u"Saved"), u"0 1 /2/3/5/6");
        if (const int* number = std::get_if<int>(&value))
            app.WriteProfileInt(u"Saved\\CharMap", entry, *number);
        else
            app.WriteProfileString(u"Saved\\CharMap", entry, std::get<LPCWSTR>(value));
        bar.LoadState(u"Saved");
        EXPECT_EQ(state(u"Loaded"), loaded) << platform::toUtf8(entry);
        // Puts the sets back to 0 and 1, or the 8 taken over from a damaged list would fail the
        // check of the next round.
        app.WriteProfileString(u"Saved\\CharMap", u"CharSets", u"0 1 ");
        bar.LoadState(u"Saved");
    }

    // 51 characters of two bytes and one odd byte at the end, more than the bar keeps. It keeps
    // the first 36, the 72 bytes checked below, so ! is still in place 0.
    std::vector<BYTE> tooMany{'!', 0};
    for (int i = 0; i < 50; ++i)
        tooMany.insert(tooMany.end(), {BYTE('A' + i), 0});
    tooMany.push_back('x');
    app.WriteProfileBinary(u"Saved\\CharMap", u"RecentChars", tooMany.data(), UINT(tooMany.size()));
    bar.LoadState(u"Saved");
    robot.idle();
    pick(IDC_CHARMAP_RECENT, 0);
    EXPECT_EQ(text(0), "a!");
    UINT size = 0;
    BYTE* bytes = nullptr;
    state(u"Loaded");
    app.GetProfileBinary(u"Loaded\\CharMap", u"RecentChars", &bytes, &size);
    // GetProfileBinary allocates the buffer and leaves it to the caller to delete.
    delete[] bytes;
    EXPECT_EQ(size, 72u);
}

TEST_F(CharMap, AFloatingBarFollowsADraggedEdgeByWholeCells) {
    bar.AdviseSize(0, 0, 5, 5);
    // Five cells of 15 pixels and 8 for the border make 83; a sixth cell makes 98.
    EXPECT_EQ(bar.CalcDynamicLayout(0, LM_HORZ), CSize(83, 84));
    // 60 and 20 both give 70, so the bar does not get narrower than that.
    for (const auto& [length, width] : {std::pair{120, 98}, {100, 98}, {78, 83}, {60, 70}, {20, 70}})
        EXPECT_EQ(bar.CalcDynamicLayout(length, LM_HORZ).cx, width) << length;
    // None of the calls passed LM_COMMIT, so they just tried out sizes and the bar still has five
    // columns.
    EXPECT_EQ(bar.CalcDynamicLayout(0, LM_HORZ).cx, 83) << "not committed";
}

TEST_F(CharMap, ForgetsATargetThatIsDestroyedUnderTheMagnifiedCell) {
    auto edit = std::make_unique<CEdit>();
    edit->Create(WS_CHILD | WS_VISIBLE, {0, 100, 100, 120}, view, 1);
    edit->SetFocus();
    bar.SetEditor(edit.get());
    pick(IDC_CHARMAP_MAP, 1);
    EXPECT_EQ(Seen(edit->m_hWnd).text(), u"!");

    // Destroys the target while the magnified cell is showing; the cell has to go too, which
    // leaves the frame as the only window.
    edit.reset();
    EXPECT_EQ(robot.windows().size(), 1u);
    view->SetFocus();
    pick(IDC_CHARMAP_MAP, 2);
    // The bar has no target now and must not fall back on the view, although the view has the
    // focus.
    EXPECT_EQ(text(0), "a");
}

TEST_F(CharMap, ATargetThatComesUnderTheMagnifiedCellHearsTheKeys) {
    view->SetFocus();
    // The cell comes up while there is no target, and the view becomes one afterwards; the keys
    // have to reach the map all the same.
    bar.SetEditor(nullptr);
    robot.move(item(IDC_CHARMAP_MAP).at(8, 8));
    bar.SetEditor(view);
    robot.move(item(IDC_CHARMAP_MAP).at(pitch + 8, 8));
    robot.move(Seen(view->m_hWnd).at(200, 20));
    withChord({VK_RETURN});
    EXPECT_EQ(text(0), "a!");
}

TEST_F(CharMap, TheMagnifiedCharacterGoesWithTheMap) {
    // The pointer leaves the map first, so that its return counts as an arrival and brings up one
    // more window.
    const auto magnify = [&] {
        robot.idle();
        robot.move(Seen(view->m_hWnd).at(200, 20));
        const size_t before = robot.windows().size();
        robot.move(item(IDC_CHARMAP_MAP).at(pitch + 8, 8));
        EXPECT_EQ(robot.windows().size(), before + 1);
    };
    const auto cellIsShown = [&] {
        for (const Seen window : robot.windows())
            if (window.text() == u"!")
                return true;
        return false;
    };
    view->SetFocus();
    magnify();
    EXPECT_TRUE(cellIsShown());
    frame->ShowControlBar(&bar, FALSE, FALSE);
    EXPECT_FALSE(cellIsShown());
    frame->ShowControlBar(&bar, TRUE, FALSE);
    magnify();
    bar.OnCommands(ID_TEC_CHARMAP_RECENTONLY);
    EXPECT_FALSE(cellIsShown());
    // Toggles the map back on, as the next step needs it.
    bar.OnCommands(ID_TEC_CHARMAP_RECENTONLY);
    frame->FloatControlBar(&bar, {400, 300});
    magnify();
    frame->ShowControlBar(&bar, FALSE, FALSE);
    EXPECT_FALSE(cellIsShown());
}

TEST_F(CharMap, TheDialogComposesALearnableTextOfLimitedLength) {
    CCharMapBarDlg dialog(view, view);
    dialog.m_strLabel = u"&Correct text:";
    dialog.m_nMaxLength = 3;
    dialog.m_bAllowRepeats = FALSE;
    robot.next(Robot::Dialog, [&](Seen seen) {
        // Repeats are not allowed, so the second x is refused. The percent sign and y then fill
        // the three places, and z no longer fits: x%y.
        robot.type(u"xx");
        const Spot percent = seen.item(IDC_CHARMAP_MAP).at(5 * pitch + 8, 8);
        robot.move(percent);
        robot.click(percent);
        robot.type(u"yz");
        Robot::save(*robot.picture(), "charmap-dialog");
        robot.click(seen.item(IDOK));
    });
    EXPECT_EQ(dialog.DoModal(), IDOK);
    EXPECT_EQ(dialog.m_strText, u"x%y");
}

} // namespace
