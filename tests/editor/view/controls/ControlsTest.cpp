/*
 * Works the editor's edit, combo and list controls with keys, mouse and direct calls, and checks
 * what they hold or show. Each test creates its control inside the one parent window of the
 * fixture and reads the result from the control or, as a person sees it, through `Seen`. Keys need
 * the right window in focus, so the order of focus, selection and key matters. Lengths go in as
 * twips, 20 to a point, and are compared with text in points or centimetres.
 */
#include "editor/view/controls/HLELinePickers.h"
#include "editor/view/controls/HLEStyleListBox.h"
#include "editor/view/controls/HLETabsComboBox.h"
#include "editor/view/controls/HLEUnicodeComboBox.h"
#include "frame/text/HLEMeasure.h"
#include "platform/core/Machine.h"
#include "platform/user/System.h"
#include "tests/frame/Inside.h"

using platform::Seen;

namespace {

class EditorControls : public InsideLibrary {
protected:
    EditorControls() {
        parent.CreateEx(0, AfxRegisterWndClass(0), u"Parent", WS_POPUP | WS_VISIBLE, CRect(0, 0, 400, 300),
                        nullptr, 0);
    }
    static constexpr DWORD shown = WS_CHILD | WS_VISIBLE;
    const CRect place{10, 10, 200, 34}, tall{10, 10, 200, 200};
    CWnd parent;
};

TEST_F(EditorControls, TheUnicodeEditCutsAndPastesWithinItsLimit) {
    CHLEUnicodeEdit edit;
    ASSERT_TRUE(edit.Create(shown | ES_AUTOHSCROLL, place, &parent, 1));
    edit.SetFocus();
    edit.SetText(u"αβγδεζηθ");
    edit.SetSel(0, -1);
    // Room for four letters and the closing null, so only half of the selected eight are copied.
    WCHAR buffer[5];
    EXPECT_EQ(edit.GetSelText(buffer, 5), 4);
    EXPECT_EQ(CString(buffer), u"αβγδ");
    robot.key('X', {VK_CONTROL});
    EXPECT_EQ(edit.GetText(), u"");

    edit.SetText(u"12345678");
    // Replacing two of the eight digits leaves six, so only four of the eight letters cut above
    // fit within ten.
    edit.LimitText(10);
    edit.SetSel(0, 2);
    robot.key('V', {VK_CONTROL});
    EXPECT_EQ(edit.GetText(), u"αβγδ345678");
    edit.SetSel(0, 4);
    // The character replaces the selection, as a typed one would.
    edit.SendMessage(CHLEUnicodeEdit::MSG_UNICODECHAR, u'Ж');
    EXPECT_EQ(edit.GetText(), u"Ж345678");
}

TEST_F(EditorControls, AFieldOfOneLineTakesNoLineEndFromTheClipboard) {
    CHLEUnicodeEdit list, field;
    ASSERT_TRUE(list.Create(shown | ES_MULTILINE, tall, &parent, 1) &&
                field.Create(shown, place, &parent, 2));
    list.SetText(u"\r\nИванов\r\nПетров");
    // Ten characters: a line end, the six letters of the first name and another line end. The
    // field must drop both line ends and keep the name.
    list.SetSel(0, 10);
    list.SetFocus();
    robot.key('C', {VK_CONTROL});
    field.SetFocus();
    robot.key('V', {VK_CONTROL});
    EXPECT_EQ(field.GetText(), u"Иванов");
}

TEST_F(EditorControls, TheUnicodeComboTakesAnItemByMouseOrKeys) {
    CHLEUnicodeComboBox combo;
    ASSERT_TRUE(combo.Create(0, shown, place, &parent, 1));
    CHLEUnicodeListBox& list = combo.GetListBox();
    for (const LPCWSTR text : {u"один", u"два", u"три"})
        list.AddString(text);

    robot.click(combo.GetButton().m_hWnd);
    // Rows count from 0, so this is the second item.
    robot.click(Seen(list).row(1));
    EXPECT_EQ(combo.GetEdit().GetText(), u"два");
    EXPECT_FALSE(list.IsWindowVisible());

    // Ctrl+Down opens the list from the keyboard; End and Return then take the last item.
    robot.key(VK_DOWN, {VK_CONTROL});
    robot.key(VK_END);
    robot.key(VK_RETURN);
    EXPECT_EQ(combo.GetEdit().GetText(), u"три");

    robot.key(VK_DOWN, {VK_CONTROL});
    robot.type(u"xy");
    EXPECT_EQ(combo.GetEdit().GetText(), u"xy") << "typing closes the list and replaces the text";

    // With editing off, the same keys must leave the list closed.
    combo.SetEditMode(FALSE);
    robot.key(VK_DOWN, {VK_CONTROL});
    EXPECT_FALSE(list.IsWindowVisible());
}

TEST_F(EditorControls, TheUnicodeComboOpensUpwardsAtTheBottomOfTheScreen) {
    // The combo's lower edge is at 34 in a parent that starts 60 above the bottom of the screen,
    // so only 26 dots remain below it.
    parent.MoveWindow(0, GetSystemMetrics(SM_CYSCREEN) - 60, 400, 60);
    CHLEUnicodeComboBox combo;
    ASSERT_TRUE(combo.Create(0, shown, place, &parent, 1));
    for (int count = 0; count < 30; ++count)
        combo.GetListBox().AddString(u"item");
    combo.ShowDropDown(TRUE);
    const CRect popup = Seen(GetParent(combo.GetListBox())).rectangle();
    EXPECT_EQ(popup.bottom, Seen(combo).rectangle().top);
    // The popup's height is limited: thirty rows would need far more.
    EXPECT_EQ(popup.Height(), 102);
}

TEST_F(EditorControls, TheUnitEditReadsOtherUnitsAndReportsWhatIsNoLength) {
    CHLEUnitEdit edit;
    edit.Create(shown, place, &parent, 1);
    edit.m_nUnit = HLE_CENTIMETERS;
    // A centimetre is about 567 twips, so 850 shows as 1.5 cm. The unit also applies to a bare
    // number: "2" reads as 1134, while "12 pt" names its own and gives 240.
    edit.SetValue(850);
    EXPECT_EQ(Seen(edit).text(), u"1.5 cm");
    const struct {
        LPCWSTR text;
        int status, twips;
    } cases[] = {{u"2", 0, 1134}, {u"12 pt", 0, 240}, {u" ", -1, 0}, {u"3 miles", -2, 0}};
    for (const auto& [text, status, twips] : cases) {
        // Starts at a value no case expects, which shows that GetValue writes 0 even when it
        // reports blank text (-1) or an unknown unit (-2).
        int read = 99;
        edit.SetWindowText(text);
        EXPECT_EQ(edit.GetValue(read), status);
        EXPECT_EQ(read, twips);
    }
}

TEST_F(EditorControls, TabStopsAreListedByPosition) {
    CHLETabsComboBox combo;
    combo.Create(shown | CBS_SIMPLE, tall, &parent, 1);
    combo.m_nUnit = HLE_POINTS;
    combo.FillTabs({{40}, {2000}});
    // The new stop belongs between the other two. Sorted as text, "10 pt" would come before "2
    // pt".
    combo.SetTab(200, LLE_TAB_RIGHT, LLE_LEADER_DOTS);
    EXPECT_EQ(Seen(combo).rows(), (std::vector<std::u16string>{u"2 pt", u"10 pt", u"100 pt"}));
    EXPECT_TRUE(combo.ClearTab(2000));
    // The stop set last is still the selected one after another has been cleared.
    LLETab selected;
    EXPECT_TRUE(combo.GetSelectedTab(selected));
    EXPECT_EQ(selected, (LLETab{200, LLE_TAB_RIGHT, LLE_LEADER_DOTS}));
}

TEST_F(EditorControls, StylesDifferByKindAndExactName) {
    CHLEStyleListBox list;
    list.Create(shown | LBS_SORT | LBS_HASSTRINGS | LBS_OWNERDRAWFIXED, tall, &parent, 1);
    // One name may serve a paragraph style and a character style, but not two of the same kind.
    EXPECT_TRUE(list.AddParaStyle({.name = u"Body"}));
    EXPECT_TRUE(list.AddCharStyle({.name = u"Body"}));
    EXPECT_FALSE(list.AddParaStyle({.name = u"Body"}));
    EXPECT_FALSE(list.FindStyle(u"Bod", TRUE, FALSE) || list.FindStyle(u"body", TRUE, FALSE));

    // The last argument also makes the found row current, and the replacement below relies on
    // that. The renamed style sorts to the top and must remain the current row.
    ASSERT_TRUE(list.FindStyle(u"Body", TRUE, TRUE));
    list.ReplaceParaStyle(list.GetCurSel(), {.id = 7, .name = u"Abstract"});
    EXPECT_EQ(Seen(list).rows(), (std::vector<std::u16string>{u"Abstract", u"Body"}));
    EXPECT_EQ(list.GetItemStyle(list.GetCurSel())->m_pParaStyle->id, 7);
}

TEST_F(EditorControls, TheSignOfAStyleGrowsWithItsTextOnAFineScreen) {
    CHLEStyleListBox list;
    // The list itself stays hidden, so the parent's picture shows only what is drawn straight onto
    // it.
    list.Create(WS_CHILD | LBS_HASSTRINGS | LBS_OWNERDRAWFIXED, tall, &parent, 1);
    list.AddParaStyle({.name = u"Body"});
    CSize usual;
    for (const int scale : {1, 2}) {
        platform::changeMachine([=](platform::Machine& facts) { facts.dpi = 96 * scale; });
        CClientDC dc(&parent);
        DrawStyleItem({.hDC = dc, .rcItem = {0, 0, 200, 50}}, list.GetItemStyle(0), true);
        const auto picture = Seen(parent).picture();
        CRect sign;
        for (int y = 0; y < 50; ++y)
            for (int x = 0; x < 16 * scale; ++x) // the text follows
                if (GetGValue(picture->pixel(x, y)) < 128)
                    sign |= CRect(x, y, x + 1, y + 1);
        // The first pass sets the size that the second must double, give or take a dot. The
        // minimum height keeps an empty picture from passing as 0 against 0.
        if (scale == 1)
            usual = sign.Size();
        EXPECT_GT(usual.cy, 8);
        EXPECT_NEAR(sign.Width(), scale * usual.cx, 1);
        EXPECT_NEAR(sign.Height(), scale * usual.cy, 1);
    }
}

TEST_F(EditorControls, AStyleIsDescribedByWhatIsUnusual) {
    // A value left out of `mask` isn't described, even if it is set. The left indent is given
    // where the first line starts: 720 - 360 = 360 twips, or 18 pt. Multiple spacing counts in
    // hundredths, so 250 is 2.5.
    const std::pair<LLEParaFormat, std::u16string> cases[] = {
        {{}, u""},
        {{.mask = 0, .left = 720}, u""},
        {{.firstLine = -360, .left = 720}, u"Indent: Left 18 pt Hanging 18 pt"},
        {{.alignment = LLE_ALIGN_CENTRE, .after = 120}, u"Centered, Space after 6 pt"},
        {{.lineSpacing = {LLE_SPACING_MULTIPLE, 0, 250}}, u"Line spacing multiple 2.5"},
        {{.tabs = {{200}, {400, LLE_TAB_RIGHT, LLE_LEADER_DOTS}}}, u"Tabs: 10 pt, 20 pt right ..."},
    };
    for (const auto& [format, expected] : cases) {
        CString text;
        HLEDescribeStyle({.format = format}, HLE_POINTS, text);
        EXPECT_EQ(text.text(), expected);
    }
}

TEST_F(EditorControls, LineWidthsAreNamedInQuarterPoints) {
    CHLELineSizeCombo combo;
    combo.Create(shown | CBS_DROPDOWNLIST | CBS_HASSTRINGS | CBS_OWNERDRAWFIXED, tall, &parent, 1);
    // A quarter point is 5 twips and names round down: 24 holds four whole quarters and reads "1
    // pt".
    for (const int twips : {5, 24, 30, 45})
        combo.AddWidth(twips);
    EXPECT_EQ(Seen(combo).rows(), (std::vector<std::u16string>{u" ¼ pt", u"1 pt", u"1 ½ pt", u"2 ¼ pt"}));
    // 25 takes the next wider entry, 30, although 24 is nearer. Nothing is as wide as 100, so that
    // call fails and leaves the selection alone.
    EXPECT_EQ(combo.SelectWidth(25), 2);
    EXPECT_EQ(combo.SelectWidth(100), -1);
    EXPECT_EQ(combo.GetCurSel(), 2);
}

} // namespace
