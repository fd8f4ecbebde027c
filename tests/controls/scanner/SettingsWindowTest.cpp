// A person in the scanner's settings window, with tabs and without.
#include "controls/scanner/ScanGeometry.h"
#include "platform/core/Files.h"
#include "tests/controls/scanner/SpcRig.h"
#include "toolkit/support/NotifyHandler.h"

using namespace platform;
using enum CScannerValues::Name;
using Value = CScannerValues::Value;

namespace {

// The parameter is true for the window with tabs and false for the single dialog. Each TEST_P
// below runs once with either, so a test must use only what both layouts offer, or ask GetParam().
class SettingsWindow : public SpcRig, public testing::WithParamInterface<bool> {
protected:
    // The layout has to be set before show() opens the window.
    SettingsWindow() { host.control->put_MultiPageInterface(GetParam() ? VARIANT_TRUE : VARIANT_FALSE); }

    int applyButton() const { return GetParam() ? ID_APPLY_NOW : IDC_SPC_APPLY; }
    // Left, top, right and bottom in whole percents of the paper, in that order, as the edit
    // fields show them.
    std::u16string margins() const {
        return item(IDC_SPC_LEFT).text() + u" " + item(IDC_SPC_TOP).text() + u" " +
               item(IDC_SPC_RIGHT).text() + u" " + item(IDC_SPC_BOTTOM).text();
    }
    // A place on the A4 paper in the preview, in percent.
    Spot onPaper(int x, int y) const {
        // Repeats the fitting with FitPaper for the current size of the preview. The paper is
        // fixed to upright A4, so the percentages are right only while that size is chosen.
        const SIZE size = item(IDC_SPC_PREVIEW).size();
        const CRect paper = FitPaper(size, {9921, 14031});
        return item(IDC_SPC_PREVIEW)
            .at(paper.left + MulDiv(paper.Width(), x, 100), paper.top + MulDiv(paper.Height(), y, 100));
    }
    // onPaper() gives a place on the screen for the mouse, so it is turned into client coordinates
    // before the pixel is read.
    COLORREF previewAt(int x, int y) const {
        POINT point = onPaper(x, y);
        ScreenToClient(item(IDC_SPC_PREVIEW), &point);
        return item(IDC_SPC_PREVIEW).pixel(point.x, point.y);
    }
    // Must start on the General page and ends on the Advanced one. Applied to A5, 6996 x 9924
    // units, the top margin of 20 percent makes the scan area 0, 1985, 6996, 7939.
    void changeMuch() {
        robot.choose(item(IDC_SPC_RESOLUTION), u"100 dpi");
        robot.choose(item(IDC_SPC_PAPERSIZE), u"A5 (14.81 x 21.01 cm)");
        type(IDC_SPC_BRIGHTNESS_EDIT, u"90");
        openTab(u"Advanced");
        type(IDC_SPC_TOP, u"20");
    }
};

} // namespace

INSTANTIATE_TEST_SUITE_P(Tabs, SettingsWindow, testing::Bool());

TEST_P(SettingsWindow, TheNextScanHasTheAreaResolutionAndColoursChosen) {
    EXPECT_EQ(show(IDOK,
                   [&] {
                       // Nothing has been changed yet, so there is nothing to apply.
                       EXPECT_FALSE(item(applyButton()).enabled());
                       robot.choose(item(IDC_SPC_RESOLUTION), u"100 dpi");
                       Robot::save(*window.picture(),
                                   GetParam() ? "scanner-general" : "scanner-dialog-first");
                       openTab(u"Advanced");
                       robot.choose(item(IDC_SPC_COLORMODE), u"Color");
                       robot.click(item(IDC_SPC_TESTSCAN));
                       // The sheet in the simulated scanner is red on its left half and white on
                       // its right; the page scanned at the end is checked against the same
                       // halves.
                       EXPECT_EQ(previewAt(25, 50), RGB(255, 0, 0));
                       EXPECT_EQ(previewAt(75, 50), RGB(255, 255, 255));
                       EXPECT_EQ(value(Resolution), Value{75}); // only for the test scan
                       type(IDC_SPC_LEFT, u"25");
                       type(IDC_SPC_BOTTOM, u"50");
                       Robot::save(*window.picture(), GetParam() ? "scanner-advanced" : "scanner-dialog");
                   }),
              S_OK);
    // The area is left, top, width and height in 1/1200 inch. A left margin of 25 percent of 9921
    // is 2480, which leaves a width of 7441; half of 14031 leaves a height of 7015.
    EXPECT_EQ(value(ScanArea), (Value{2480, 0, 7441, 7015}));

    const CComPtr<IHDocument> document = CreateHostDocument(application);
    CComPtr<IWFHandler> workflow;
    document->GetWorkflowHost(&workflow);
    // Scans through the workflow of a new document, to show that the values left by the window are
    // those a real scan uses.
    workflow->SelectStep(STEP_SCAN, nullptr, nullptr);
    ASSERT_EQ(workflow->Execute(EXECUTE_AND_WAIT), S_OK);
    const store::Picture& page = *StoreOf(document)->data.pages.at(0)->picture;
    // At 100 dpi a pixel is 12 units: 7441 / 12 gives 620 and 7015 / 12 gives 585. The 100 also
    // shows that the 75 dpi of the test scan did not stay.
    EXPECT_EQ(std::tuple(page.width(), page.height(), page.xDpi, page.depth()),
              std::tuple(620, 585, 100, 32));
    // The middle of the sheet lies about 207 pixels from the left of the page, because the area
    // starts at 25 percent. 150 is therefore still red and 250 already white.
    EXPECT_EQ(page.pixels().colourAt(150, 300), RGB(255, 0, 0));
    EXPECT_EQ(page.pixels().colourAt(250, 300), RGB(255, 255, 255));
}

TEST_P(SettingsWindow, DraggingAndTypingFollowEachOther) {
    show(IDOK, [&] {
        openTab(u"Advanced");
        // A drag from a corner of the area moves the two edges that meet there and leaves the
        // other two margins alone.
        robot.drag({onPaper(0, 0), onPaper(10, 10)});
        EXPECT_EQ(margins(), u"10 10 0 0");
        robot.drag({onPaper(100, 100), onPaper(90, 95)});
        EXPECT_EQ(margins(), u"10 10 10 5");
        EXPECT_TRUE(item(applyButton()).enabled());
        // Leaves an area from 10 to 30 percent, 20 wide. Dragging its inside by 75 would end at
        // 105, so it stops at the paper's edge with its width kept: left 80, right 0.
        type(IDC_SPC_RIGHT, u"70");
        robot.drag({onPaper(20, 50), onPaper(95, 50)}); // against the right edge, and past the former one
        EXPECT_EQ(margins(), u"80 10 0 5");
        // With 80 on the left, 21 on the right would make 101 percent. The field takes the 2 and
        // refuses the 1 that would go too far.
        type(IDC_SPC_RIGHT, u"21");
        EXPECT_EQ(item(IDC_SPC_RIGHT).text(), u"2");
        type(IDC_SPC_RIGHT, u"0");
        // Takes hold of the left edge alone, so the small move down from 30 to 31 must not change
        // top or bottom. The result may be off by one percent, since the mouse moves in whole
        // pixels.
        robot.drag({onPaper(80, 30), onPaper(50, 31)});
        const std::u16string dragged = margins();
        EXPECT_NEAR(_wtoi(dragged.c_str()), 50, 1);

        // Arranged before the press, because it runs while the mouse is captured. Escape in the
        // middle of a drag has to bring back the margins from before it.
        robot.next(Robot::Capture, [&] {
            robot.pass(200);
            robot.move(onPaper(30, 50));
            robot.key(VK_ESCAPE);
        });
        robot.press(onPaper(70, 50));
        robot.release();
        EXPECT_EQ(margins(), dragged);
    });
    EXPECT_NEAR(value(ScanArea)[0], 9921 / 2, 150);
    // Left and width add up to the whole paper exactly, although the left edge was set by pixels:
    // the right margin of 0 is not affected by the drag.
    EXPECT_EQ(value(ScanArea)[0] + value(ScanArea)[2], 9921);
}

TEST_P(SettingsWindow, CancelAndAnIdleOkLeaveEveryValue) {
    scanner.SetPaperSize(9924, 6996); // A5 across
    // Values that do not survive a trip through the window's whole percents: 101 of 9924 shows as
    // 1 percent, which would come back as 99.
    scanner.SetScanArea(101, 203, 4005, 3007);
    scanner.SetResolution(77);
    scanner.SetFeeder(SCAN_FEED_ONE);
    const CScannerValues before = values();
    const auto testScan = [&] {
        openTab(u"Advanced");
        robot.click(item(IDC_SPC_TESTSCAN));
    };
    EXPECT_EQ(show(IDOK, [] {}), S_OK);
    EXPECT_EQ(values(), before);
    // A test scan sets its own resolution and area for a moment, so this also shows that they are
    // put back before OK.
    EXPECT_EQ(show(IDOK, testScan), S_OK);
    EXPECT_EQ(values(), before);
    EXPECT_EQ(show(IDCANCEL,
                   [&] {
                       // The paper is wider than high, so the window has to open with landscape
                       // chosen.
                       EXPECT_TRUE(item(IDC_SPC_LANDSCAPE).checked());
                       robot.click(item(IDC_SPC_PORTRAIT));
                       changeMuch();
                       testScan();
                   }),
              S_FALSE);
    EXPECT_EQ(values(), before);

    show(IDOK, [&] { type(IDC_SPC_CONTRAST_EDIT, u"99"); }); // the area is not rounded on the way
    EXPECT_EQ(value(Contrast), Value{99});
    EXPECT_EQ(value(ScanArea), before[ScanArea]);
}

// Cancel goes back to the last values applied, not to those from when the window opened. What is
// changed after Apply, here the top margin of 40 and A6, is lost.
TEST_P(SettingsWindow, ApplyAndDefaultMoveWhatCancelRestores) {
    show(IDCANCEL, [&] {
        changeMuch();
        robot.click(item(applyButton()));
        EXPECT_FALSE(item(applyButton()).enabled());
        type(IDC_SPC_TOP, u"40");
        openTab(u"General");
        robot.choose(item(IDC_SPC_PAPERSIZE), u"A6 (10.49 x 14.81 cm)");
    });
    EXPECT_EQ(value(Brightness), Value{90});
    EXPECT_EQ(value(ScanArea), (Value{0, 1985, 6996, 7939}));

    show(IDCANCEL, [&] {
        robot.click(item(IDC_SPC_DEFAULT));
        EXPECT_EQ(item(IDC_SPC_BRIGHTNESS_EDIT).text(), u"128");
        // Default hands its values to the scanner at once, so nothing is left to apply, and the
        // cancel that follows keeps them.
        EXPECT_FALSE(item(applyButton()).enabled());
    });
    EXPECT_EQ(value(Resolution), Value{300});
    EXPECT_EQ(value(ScanArea), (Value{0, 0, 9921, 14031}));
}

TEST_P(SettingsWindow, CustomAndMaximumSizesSurviveATestScan) {
    show(IDOK, [&] {
        robot.next(Robot::Dialog, IDD_SPC_CUSTOMSIZE, [&](Seen dialog) {
            // item() and type() look in window, so it points to the inner dialog meanwhile. It is
            // set back before the last click, which is why that click names the dialog itself.
            const Seen outer = std::exchange(window, dialog);
            type(IDC_SPC_WIDTH, u"22");
            // 22 cm is wider than the scanner's 21.59, so OK brings a message and leaves the
            // dialog open for another try.
            robot.next(Robot::MessageBox, [&](Seen box) { robot.click(box.item(IDOK)); });
            robot.click(item(IDOK));
            type(IDC_SPC_WIDTH, u"21.59");
            robot.choose(item(IDC_SPC_UNIT), u"Inches");
            EXPECT_EQ(item(IDC_SPC_WIDTH).text(), u"8.50");
            robot.choose(item(IDC_SPC_UNIT), u"Centimeters");
            // Changing the unit converts the typed size and not the rounded text. 21 cm shows as
            // 8.27 inches, and those would come back as 21.01.
            type(IDC_SPC_HEIGHT, u"21");
            robot.choose(item(IDC_SPC_UNIT), u"Inches");
            robot.choose(item(IDC_SPC_UNIT), u"Centimeters");
            EXPECT_EQ(item(IDC_SPC_HEIGHT).text(), u"21.00"); // and not 8.27 inches
            robot.choose(item(IDC_SPC_UNIT), u"Inches");
            type(IDC_SPC_HEIGHT, u"3");
            window = outer;
            robot.click(dialog.item(IDOK));
        });
        // The entry still bears the empty size, as none has been entered. Choosing it opens the
        // dialog prepared above; 3 inches of height then read 7.62 cm.
        robot.choose(item(IDC_SPC_PAPERSIZE), u"Custom (0.00 x 0.00 cm)");
        EXPECT_EQ(item(IDC_SPC_PAPERSIZE).text(), u"Custom (21.59 x 7.62 cm)");
        EXPECT_FALSE(item(IDC_SPC_LANDSCAPE).enabled());
        openTab(u"Advanced");
        robot.click(item(IDC_SPC_TESTSCAN));
    });
    EXPECT_EQ(value(PaperSize), (Value{10200, 3600}));
    show(IDOK, [&] { robot.choose(item(IDC_SPC_PAPERSIZE), u"Maximum (21.59 x 35.56 cm)"); });
    // 35.56 cm are 14 inches, or 16800 units.
    EXPECT_EQ(value(PaperSize), (Value{10200, 16800}));
}

TEST_P(SettingsWindow, ACustomSizeThatIsNotTouchedIsNotRounded) {
    // 9001 units also read 19.05 cm, or 7.50 inches. Taking the size from the text would turn them
    // into 9000, even with no more done than a change of unit and OK.
    scanner.SetPaperSize(9000, 9001);
    show(IDOK, [&] {
        robot.choose(item(IDC_SPC_PAPERSIZE), u"A5 (14.81 x 21.01 cm)");
        robot.next(Robot::Dialog, IDD_SPC_CUSTOMSIZE, [&](Seen dialog) {
            robot.choose(dialog.item(IDC_SPC_UNIT), u"Inches");
            robot.click(dialog.item(IDOK));
        });
        robot.choose(item(IDC_SPC_PAPERSIZE), u"Custom (19.05 x 19.05 cm)");
    });
    EXPECT_EQ(value(PaperSize), (Value{9000, 9001}));
}

TEST_P(SettingsWindow, TheMaximumIsThatOfThePaperSource) {
    ScanAbilities abilities = simulatedAbilities();
    // 14400 units are 12 inches, 30.48 cm, and 18000 are 15 inches, 38.10 cm. The paper is set to
    // the maximum of the glass.
    abilities.glassHeight = 14400;
    abilities.feederHeight = 18000;
    scanner.choose({"office:0", "Office scanner"}, abilities);
    scanner.SetPaperSize(10200, 14400);
    const CScannerValues before = values();
    const auto takeFeeder = [&] {
        EXPECT_EQ(item(IDC_SPC_PAPERSIZE).text(), u"Maximum (21.59 x 30.48 cm)");
        // "Maximum" is kept as a choice and not as a size, so it grows with the source, and the
        // scan area grows with it to the whole sheet.
        robot.choose(item(IDC_SPC_PAPERSOURCE), u"Document feeder");
        EXPECT_EQ(item(IDC_SPC_PAPERSIZE).text(), u"Maximum (21.59 x 38.10 cm)");
    };
    show(IDCANCEL, takeFeeder);
    EXPECT_EQ(values(), before);
    show(IDOK, takeFeeder);
    EXPECT_EQ(value(PaperSize), (Value{10200, 18000}));
    EXPECT_EQ(value(ScanArea), (Value{0, 0, 10200, 18000}));
}

TEST_P(SettingsWindow, AnotherSourceForTheSamePaperKeepsTheScanArea) {
    ScanAbilities abilities = simulatedAbilities();
    // Glass and feeder have the same maximum, so changing the source never changes the size of the
    // paper, and the area has no reason to be reset.
    abilities.glassHeight = abilities.feederHeight = 14400;
    scanner.choose({"office:0", "Office scanner"}, abilities);
    for (const LONG height : {13200, 14400}) { // a format, and the maximum
        // The round before ended with OK on the feeder, so the source is put back first.
        scanner.SetPaperSource(SCAN_FLATBED);
        scanner.SetPaperSize(10200, height);
        scanner.SetScanArea(100, 200, 3000, 4000);
        show(IDOK, [&] { robot.choose(item(IDC_SPC_PAPERSOURCE), u"Document feeder"); });
        EXPECT_EQ(value(ScanArea), (Value{100, 200, 3000, 4000}));
    }
}

TEST_P(SettingsWindow, ASizeKnownByOneOfItsNamesOnlyIsKept) {
    // Offers A4 and format 43 only. 10200 x 13200 is format 36 when sizes are shown in
    // centimeters, as here, and this scanner does not know 36. The window has to find the other
    // format of the same size, or the paper would be lost.
    struct American : ChosenScanner {
        HRESULT IsPaperSupported(LONG id, VARIANT_BOOL, LONG, VARIANT_BOOL* supported) override {
            constexpr LONG a4 = 4, letter = 43;
            *supported = id == a4 || id == letter ? VARIANT_TRUE : VARIANT_FALSE;
            return S_OK;
        }
    };
    const CComPtr<American> american = make<American>();
    american->SetPaperSize(10200, 13200);
    host.control->Attach(american->identity());
    show(IDOK, [&] {
        EXPECT_EQ(item(IDC_SPC_PAPERSIZE).text(), u"Letter (21.59 x 27.94 cm)");
        // Changes something else, so that OK has a reason to write while the paper size must stay
        // as it was.
        robot.choose(item(IDC_SPC_RESOLUTION), u"100 dpi");
    });
    EXPECT_EQ(CScannerValues::Read(*american)[PaperSize], (Value{10200, 13200}));
}

TEST_P(SettingsWindow, ADamagedPictureIsReportedAndRemoved) {
    struct Damaging : ChosenScanner {
        std::function<void(std::vector<std::byte>&)> damage;
        // Lets the simulated scan write a good file, then spoils it before the window gets to read
        // it. The file must exist at that point, as the result of readFile is used unchecked.
        HRESULT ScanPages(BSTR path, LONG format, LONG reserved1, LONG reserved2) override {
            ChosenScanner::ScanPages(path, format, reserved1, reserved2);
            std::vector<std::byte> file = *readFile(path);
            damage(file);
            return replaceFile(path, file) ? S_OK : E_FAIL;
        }
    };
    constexpr size_t pixelOffset = 10, width = 18; // places in the file's headers
    // An empty file, half a file, and two header fields made huge: their last byte is the highest
    // one, so 0x7F there gives a number above two thousand million.
    const decltype(Damaging::damage) damages[] = {
        [](auto& file) { file.clear(); },
        [](auto& file) { file.resize(file.size() / 2); },
        [](auto& file) { file[pixelOffset + 3] = std::byte{0x7F}; },
        [](auto& file) { file[width + 3] = std::byte{0x7F}; },
    };
    const CComPtr<Damaging> damaging = make<Damaging>();
    // Differs from the 75 dpi chosen below, so a value that leaks from the window or from a failed
    // test scan into the scanner is noticed.
    damaging->SetResolution(50);
    host.control->Attach(damaging->identity());
    const CScannerValues before = CScannerValues::Read(*damaging);
    show(IDCANCEL, [&] {
        robot.choose(item(IDC_SPC_RESOLUTION), u"75 dpi");
        openTab(u"Advanced");
        // The colour of the empty paper, taken before any scan. After each damaged picture the
        // preview must show it again.
        const COLORREF bare = previewAt(50, 50);
        for (const auto& damage : damages) {
            damaging->damage = damage;
            robot.next(Robot::MessageBox, [&](Seen box) { robot.click(box.item(IDOK)); });
            robot.click(item(IDC_SPC_TESTSCAN));
            EXPECT_EQ(previewAt(50, 50), bare);
            EXPECT_EQ(CScannerValues::Read(*damaging), before);
        }
    });
}

TEST_P(SettingsWindow, ATestScanShowsTheSheetAsItLiesInTheScanner) {
    show(IDOK, [&] {
        robot.choose(item(IDC_SPC_ORIENTATION), u"Turn upside down");
        openTab(u"Advanced");
        robot.click(item(IDC_SPC_TESTSCAN));
        // Turned by 180 degrees, the coloured half would be on the right. It stays on the left:
        // the orientation is stored for real scans but not applied to the preview.
        EXPECT_NE(previewAt(25, 50), RGB(255, 255, 255));
        EXPECT_EQ(previewAt(75, 50), RGB(255, 255, 255));
    });
    EXPECT_EQ(value(Orientation), Value{SCAN_TURNOVER});
}

TEST_P(SettingsWindow, SaysWhyATestScanHasFailed) {
    scanner.paper.clear();
    // Empty paper matters only for the feeder, so that source is set before the window opens.
    scanner.SetPaperSource(SCAN_FEEDER);
    show(IDCANCEL, [&] {
        openTab(u"Advanced");
        robot.next(Robot::MessageBox, [&](Seen box) {
            EXPECT_EQ(box.child(u"Static", 1).text(), u"There is no paper in the feeder.");
            robot.click(box.item(IDOK));
        });
        robot.click(item(IDC_SPC_TESTSCAN));
    });
}

TEST_P(SettingsWindow, TabGoesFromDefaultToOk) {
    show(IDCANCEL, [&] {
        // The focus is set directly, so that a single Tab shows the step from Default to OK in
        // both layouts.
        SetFocus(item(IDC_SPC_DEFAULT));
        robot.key(VK_TAB);
        EXPECT_EQ(GetDlgCtrlID(GetFocus()), IDOK);
    });
}

TEST_P(SettingsWindow, ModesLockTheItemsThatTheyOverrule) {
    show(IDOK, [&] {
        // The window opens on the flatbed, where the feeder's choice of sheets has no meaning;
        // choosing the feeder unlocks it.
        EXPECT_FALSE(item(IDC_SPC_ADF).enabled());
        robot.choose(item(IDC_SPC_PAPERSOURCE), u"Document feeder");
        EXPECT_EQ(item(IDC_SPC_ADF).text(), u"Default");
        robot.choose(item(IDC_SPC_ADF), u"All sheets");
        robot.click(item(IDC_SPC_AUTOBRIGHTNESS));
        EXPECT_FALSE(item(IDC_SPC_BRIGHTNESS).enabled());
        openTab(u"Advanced");
        robot.choose(item(IDC_SPC_DROPOUT), u"Red");
        robot.choose(item(IDC_SPC_COLORMODE), u"Black and white");
        // Has to come before the start mode is changed, since that locks the test scan. With red
        // dropped out, the left half comes out white.
        robot.click(item(IDC_SPC_TESTSCAN)); // from the feeder, without its red
        EXPECT_EQ(previewAt(25, 50), RGB(255, 255, 255));
        openTab(u"General");
        // Black and white locks the contrast but leaves the resolution free. The scanner's own
        // settings, further down, lock that as well.
        EXPECT_FALSE(item(IDC_SPC_CONTRAST).enabled());
        EXPECT_TRUE(item(IDC_SPC_RESOLUTION).enabled());
        openTab(u"Advanced");
        robot.choose(item(IDC_SPC_STARTMODE), u"With the scanner's own settings");
        robot.click(item(IDC_SPC_KEEPUI));
        EXPECT_FALSE(item(IDC_SPC_TESTSCAN).enabled());
        openTab(u"General");
        EXPECT_FALSE(item(IDC_SPC_RESOLUTION).enabled());
    });
    // Automatic brightness is stored as a special value of the brightness itself and not as a
    // value of its own.
    EXPECT_EQ(value(Brightness), Value{SCAN_AUTOBRIGHTNESS});
    EXPECT_EQ(value(Feeder), Value{SCAN_FEED_ALL});
    EXPECT_EQ(value(StartMode), (Value{SCAN_START_OWNSETTINGS, VARIANT_TRUE}));
}

// Only the row of the dropout colour keeps its place.
TEST_P(SettingsWindow, HiddenItemsLeaveNeitherGapsNorOverlaps) {
    for (const DWORD hidden : {0x2, 0x4 | 0x10, 0x8 | 0x20 | 0x100, 0xC0 | 0x400 | 0x1000, 0x1FC, 0x2000,
                               0x2000 | 0x1010, 0x1E00, 0x3A00, 0x1FE | 0x200, 0x3E00}) {
        // Sets every switch in each round, to yes as well as to no, so that nothing stays hidden
        // from the round before.
        for (const CSpcSwitch& show : g_SpcSwitches)
            putProperty(host.control, show.id, show.item & hidden ? no : yes);
        // Hiding the dropout colour leaves its row empty, so a wider gap is allowed in that case
        // only.
        const int gap = hidden & SPC_CTRL_DROPOUTCOLOR ? 50 : 20;
        show(IDCANCEL, [&] {
            // Sorts the visible children by their top and goes down through them once. "reached"
            // is the lowest bottom so far, so items side by side give a negative distance and only
            // a truly empty strip counts as a gap.
            const auto check = [&](HWND parent) {
                std::vector<CRect> places;
                for (HWND child = GetWindow(parent, GW_CHILD); child; child = GetWindow(child, GW_HWNDNEXT))
                    if (IsWindowVisible(child) && GetDlgCtrlID(child) != IDC_SPC_AREA_FRAME)
                        places.push_back(Seen(child).rectangle());
                const CRect whole = Seen(parent).rectangle();
                int reached = whole.top;
                std::ranges::sort(places, {}, &CRect::top);
                for (const CRect& place : places) {
                    // Each place meets itself, so exactly 1 means that it overlaps nothing else.
                    EXPECT_EQ(
                        std::ranges::count_if(
                            places, [&](const CRect& other) { return CRect().IntersectRect(place, other); }),
                        1)
                        << hidden;
                    EXPECT_TRUE(place.right <= whole.right && place.bottom <= whole.bottom) << hidden;
                    // The first row may lie up to 36 pixels below the top of the window; later
                    // rows are held to the gap.
                    EXPECT_LE(place.top - reached, reached == whole.top ? 36 : gap) << hidden;
                    reached = std::max(reached, place.bottom);
                }
            };
            Robot::save(*window.picture(),
                        "scanner-hidden-" + std::to_string(GetParam()) + "-" + std::to_string(hidden));
            if (!GetParam())
                return check(window);
            // True while at least one bit of the page's mask is not hidden. Otherwise the page is
            // not looked for, and the same goes for the Advanced tab below.
            if (~hidden & SPC_CTRL_GEN)
                check(GetParent(item(IDC_SPC_MODEL)));
            if (~hidden & SPC_CTRL_ADV) {
                openTab(u"Advanced");
                check(GetParent(item(IDC_SPC_LEFT)));
            }
        });
    }
}

TEST_P(SettingsWindow, HelpGoesToTheApplication) {
    show(IDCANCEL, [&] {
        robot.click(item(IDC_SPC_CONTRAST_EDIT));
        robot.key(VK_F1);
        // value() throws if no notification has come, so a missing help request fails the test
        // too. The number depends on the layout.
        EXPECT_EQ(CNotifyHandler::GetInstance().takeLast().value().data, GetParam() ? 1610u : 1600u);
        robot.rightClick(item(IDC_SPC_DEFAULT));
        EXPECT_EQ(CNotifyHandler::GetInstance().takeLast().value().command, HH_TP_HELP_CONTEXTMENU);
    });
}

TEST_P(SettingsWindow, AWindowDestroyedFromOutsideCountsAsCancelled) {
    const CScannerValues before = values();
    // Does without show(), because the window and its host disappear while ShowCtrl is still
    // running. The handler takes the window over itself.
    robot.next(Robot::Dialog, [&](Seen opened) {
        window = opened;
        changeMuch();
        // The control has let go of the scanner before its window dies, and the values from before
        // the changes must still get back to it.
        host.control->Detach();
        host.window.DestroyWindow();
    });
    EXPECT_EQ(host.control->ShowCtrl(LONG_PTR(host.window.m_hWnd)), S_FALSE);
    EXPECT_EQ(values(), before);
}

TEST_F(SpcRig, AScannerThatFailsInAnyOneOperationGetsItsValuesBack) {
    host.control->put_MultiPageInterface(VARIANT_FALSE);
    scanner.SetColorMode(SCAN_COLOUR);
    scanner.SetScanArea(100, 100, 2000, 2000);
    const CScannerValues before = values();
    // Empty for the first session, which runs without a failure. The session sees later changes,
    // as it captures this by reference.
    std::string failing;
    const auto session = [&] {
        return show(IDCANCEL, [&] {
            // Only a failing scan brings up a message. It is prepared at the start because the
            // session would otherwise wait for an answer.
            if (failing == "IScanner::ScanPages")
                robot.next(Robot::MessageBox, [&](Seen box) { robot.click(box.item(IDOK)); });
            robot.click(item(IDC_SPC_AUTOBRIGHTNESS));
            // The failure of some operations may leave this item locked, and the session must
            // still run to its end.
            if (item(IDC_SPC_PAPERSOURCE).enabled())
                robot.choose(item(IDC_SPC_PAPERSOURCE), u"Document feeder");
            robot.choose(item(IDC_SPC_PAPERSIZE), u"A5 (14.81 x 21.01 cm)");
            robot.click(item(IDC_SPC_TESTSCAN));
        });
    };
    // Throws away the calls made so far, so that the second take holds only those of one
    // undisturbed session.
    toolkit::takeJournal();
    session();
    const auto journal = toolkit::takeJournal();
    // The set names each operation once, however often the session called it, and so gives one
    // round for each.
    for (const std::string& operation : std::set(journal.begin(), journal.end())) {
        if (!operation.starts_with("IScanner::"))
            continue;
        toolkit::failCall(failing = operation, E_FAIL);
        EXPECT_EQ(session(), S_FALSE) << operation;
        // Comes before values(), which reads from the same scanner and would run into the failure
        // itself.
        toolkit::forgetCalls();
        // Stops at the first difference, since every later round starts from the values that this
        // one leaves.
        ASSERT_EQ(values(), before) << operation;
    }
}
