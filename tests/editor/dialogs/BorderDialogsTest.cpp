// The sheet as the overlay editors open it, with all its options, and the dialog for one line.
#include "editor/dialogs/HLEBordersAndShadingDlg.h"
#include "editor/dialogs/HLEFormatLineDlg.h"
#include "tests/editor/dialogs/DialogRig.h"

namespace {

constexpr LLELineDesc thin{LLE_LINE_SINGLE, 15, RGB(0, 0, 0)};

struct BorderDialogs : DialogTest {
    BorderDialogs() { openPage(); }

    // DoModal returns only when the sheet is closed, so the work is queued with the robot
    // beforehand. `work` has to leave the sheet open, because OK is clicked after it. The sheet
    // keeps pointers to the pages, which therefore live until the function ends.
    LLEBorderAttr edit(const LLEBorderAttr& border, std::function<void(Seen)> work) {
        CHLEBordersAndShadingDlg sheet(IDS_BORDERS_CAPTION, view);
        CHLEBordersPage borders(HLE_OPTIONS_SHOWN);
        CHLEShadingPage shading(HLE_OPTIONS_SHOWN);
        CHLEShadowPage shadow;
        // A single line gets no borders page, which makes shading its first page.
        if (border.scope != LLE_SCOPE_LINE)
            sheet.AddPage(&borders);
        sheet.AddPage(&shading);
        sheet.AddPage(&shadow);
        sheet.m_border = border;
        robot.next(Robot::Dialog, [&](Seen window) {
            work(window);
            click(window, IDOK);
        });
        EXPECT_EQ(sheet.DoModal(), IDOK);
        return sheet.m_border;
    }
};

TEST_F(BorderDialogs, LookingAtAllPagesChangesNothing) {
    // Values such as a shadow distance of 77 show whether a field is read back needlessly: 77 is
    // 0.053", and 0.05" would return as 72.
    const LLEBorderAttr records[] = {{.scope = LLE_SCOPE_FRAME,
                                      .lines = {thin, thin, {}, thin},
                                      .roundedCorners = 5,
                                      .radius = 101,
                                      .pattern = {0, RGB(1, 2, 3)}},
                                     {.scope = LLE_SCOPE_ROW,
                                      .lines = {{}, {}, {}, {}, thin},
                                      .fill = RGB(1, 2, 3),
                                      .shadowCorner = 2,
                                      .shadowDistance = 77},
                                     {.scope = LLE_SCOPE_LINE, .lines = {thin}}};
    for (const LLEBorderAttr& record : records)
        EXPECT_EQ(record, edit(record, [&](Seen) {
                      // Three turns go once round the three pages, and for a line, which has two,
                      // end on the second.
                      for (int turn = 0; turn < 3; ++turn)
                          robot.key(VK_TAB, {VK_CONTROL});
                  }));
}

TEST_F(BorderDialogs, CornersPatternAndShadow) {
    const LLEBorderAttr result =
        edit({.scope = LLE_SCOPE_FRAME, .lines = {thin, thin, thin, thin}}, [&](Seen sheet) {
            EXPECT_TRUE(sheet.item(IDC_BORDER_PRESET_FIRST + 1).checked());
            click(sheet, IDC_BORDER_ROUNDED);
            EXPECT_EQ(sheet.item(IDC_BORDER_RADIUS).text(), u"0.1\"");
            // Rounding starts with all four corners, 15, and this click in the preview takes the
            // top left one out.
            robot.click(sheet.item(IDC_BORDER_PREVIEW).at(4, 4));
            enter(sheet, IDC_BORDER_RADIUS, u"23");
            expectMessage(u"between 0\" and 22\"");
            // Leaving the page checks the radius, so the refusal keeps the sheet on the borders
            // page. The next line types without clicking and relies on the field having the focus
            // with its text selected: 0.25" is 360.
            turnTo(sheet, 1);
            robot.type(u"0.25");
            picture(sheet, "Rounded");
            turnTo(sheet, 1);
            // The colour can be chosen only once there is a pattern.
            EXPECT_FALSE(shownItem(sheet, IDC_SHADING_COLOR).enabled());
            robot.choose(shownItem(sheet, IDC_SHADING_PATTERN), u"Trellis");
            robot.choose(shownItem(sheet, IDC_SHADING_COLOR), u"Gold");
            picture(sheet, "Pattern");
            turnTo(sheet, 2);
            robot.choose(shownItem(sheet, IDC_SHADOW_CORNER), u"Bottom Right");
            spinUp(sheet, IDC_SHADOW_DISTANCE_SPIN);
            picture(sheet, "Shadow");
        });
    // The lines were not edited, so no flag for them may appear here.
    EXPECT_EQ(result.changed, LLE_BORDER_CORNERS | LLE_BORDER_PATTERN | LLE_BORDER_SHADOW);
    EXPECT_EQ(result.roundedCorners, 15 & ~LLE_CORNER_TOPLEFT);
    EXPECT_EQ(result.radius, 360);
    EXPECT_EQ(result.pattern, (_LS_PATTERN{19, RGB(255, 204, 0)}));
    EXPECT_EQ(std::pair(result.shadowCorner, result.shadowDistance),
              std::pair(int(LLE_CORNER_BOTTOMRIGHT), 288));
}

TEST_F(BorderDialogs, TheWholeTableHasBothInnerLines) {
    const LLEBorderAttr result =
        edit({.scope = LLE_SCOPE_ROW, .lines = {{}, {}, {}, {}, thin}}, [&](Seen sheet) {
            // A row has one inner line and the whole table has two, so the last side button
            // appears only after the scope is changed.
            EXPECT_FALSE(sheet.item(IDC_BORDER_SIDE_LAST).visible());
            robot.choose(sheet.item(IDC_BORDER_SCOPE), u"Whole table");
            EXPECT_TRUE(sheet.item(IDC_BORDER_SIDE_LAST).visible());
            SetFocus(sheet.item(IDC_BORDER_SIDE_FIRST + CHLEGridLineCtrl::Top));
            robot.key(VK_SPACE);
            picture(sheet, "Table");
        });
    EXPECT_EQ(result.scope, LLE_SCOPE_TABLE);
    // As a string, a failure shows at a glance which lines are there. The row's inner line, fifth
    // in the record, is expected sixth for the table, and the second is the top line that Space
    // put on.
    std::string present;
    for (const LLELineDesc& line : result.lines)
        present += line == thin ? 'x' : '.';
    EXPECT_EQ(present, ".x...x");
}

TEST_F(BorderDialogs, FromOneCellToTheWholeTableItsLinesComeAlong) {
    // `first` runs while the scope is still one cell, so its effect has to carry over when the
    // scope changes.
    const auto wholeTableAfter = [&](std::function<void(Seen)> first) {
        return edit({.scope = LLE_SCOPE_CELL, .lines = {thin, thin, thin, thin}},
                    [&](Seen sheet) {
                        first(sheet);
                        robot.choose(sheet.item(IDC_BORDER_SCOPE), u"Whole table");
                    })
            .lines;
    };
    // The cell has only its four outer lines, and the two inner ones of the table must take the
    // same line.
    EXPECT_EQ(wholeTableAfter([](Seen) {}), std::vector(6, thin));
    for (const LLELineDesc& line :
         wholeTableAfter([&](Seen sheet) { clickPicture(sheet, IDC_BORDER_PRESET_FIRST); }))
        EXPECT_LE(line.style, LLE_LINE_NONE);
}

TEST_F(BorderDialogs, ALineKeepsItsWidthUntilAnotherIsChosen) {
    CHLEFormatLineDlg dialog(view);
    dialog.m_border.lines = {{LLE_LINE_DASHED, 100, RGB(1, 2, 3)}};
    robot.next(Robot::Dialog, [&](Seen window) {
        EXPECT_EQ(window.item(IDC_RULE_WIDTH).selected(), 7);
        robot.choose(window.item(IDC_RULE_COLOR), u"Red");
        // Choosing a colour must not move the selected width. The result below has to be exactly
        // 100 again, with the dashes kept and only the colour changed.
        EXPECT_EQ(window.item(IDC_RULE_WIDTH).selected(), 7);
        picture(window, "Line");
        click(window, IDOK);
    });
    ASSERT_EQ(dialog.DoModal(), IDOK);
    EXPECT_EQ(dialog.m_border.lines, (std::vector<LLELineDesc>{{LLE_LINE_DASHED, 100, RGB(255, 0, 0)}}));
}

} // namespace
