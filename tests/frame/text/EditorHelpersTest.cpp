// Lengths as text and back, names of colours, border lines, and what else the parts of the text editor share.
#include "frame/control/ResourceIds.h"
#include "frame/text/HLEColors.h"
#include "frame/text/HLEGlobals.h"
#include "frame/text/HLELineDesc.h"
#include "frame/text/HLEMeasure.h"
#include "platform/com/DataObject.h"
#include "platform/core/Machine.h"
#include "tests/frame/Inside.h"

#include <climits>

using namespace platform;

namespace {

// Checks the small functions and globals that the parts of the text editor share, from converting
// lengths to firing callbacks. Several tests run a table of inputs through one function; those
// with windows read back pixels or logged messages. Much of the behaviour hangs on HLEGlobals(),
// so tests set its decimal sign or caption just before the call they check. The test of the
// globals themselves does without this fixture, because it has to change the machine before the
// library is loaded.
class EditorHelpers : public InsideLibrary {};

} // namespace

TEST_F(EditorHelpers, LengthsArePrinted) {
    // Zeros at the end are dropped: 850 twips are 1.499 cm, which two decimals make 1.50 and the
    // text shows as 1.5. A line counts as 100, so 150 gives 1.5, followed by a space but no unit.
    // The lowest int must survive the handling of its sign: -2147483648 / 20 is -107374182.4.
    const struct {
        int twips, unit, decimals;
        const char16_t *text, *withComma;
    } cases[] = {
        {1440, HLE_INCHES, 2, u"1\"", u"1\""},
        {12240, HLE_INCHES, 1, u"8.5\"", u"8,5\""},
        {850, HLE_CENTIMETERS, 2, u"1.5 cm", u"1,5 cm"},
        {-284, HLE_CENTIMETERS, 3, u"-0.501 cm", u"-0,501 cm"},
        {200, HLE_POINTS, 0, u"10 pt", u"10 pt"},
        {360, HLE_PICAS, 2, u"1.5 pi", u"1,5 pi"},
        {150, HLE_LINES, 1, u"1.5 ", u"1,5 "},
        {INT_MIN, HLE_POINTS, 6, u"-107374182.4 pt", u"-107374182,4 pt"},
    };
    for (const auto& c : cases) {
        // The sign is looked up at each call, so it may change between two of them.
        HLEGlobals().m_strDecimal = u".";
        EXPECT_EQ(HLEFormatMeasure(c.twips, c.unit, c.decimals), c.text);
        HLEGlobals().m_strDecimal = u",";
        EXPECT_EQ(HLEFormatMeasure(c.twips, c.unit, c.decimals), c.withComma);
    }
}

TEST_F(EditorHelpers, LengthsAreRead) {
    HLEGlobals().m_strDecimal = u",";
    // Result 0 means read, -1 nothing but blanks and -2 not understood; only 0 changes the twips.
    // A unit in the text beats the one passed in, so 2,5 cm is 1417 twips although inches are the
    // default. A point is accepted beside the comma of the globals. Blanks may follow a bare
    // number but not a unit, and inf, 0x10 and 1e5 are refused although strtod would take them.
    const struct {
        const char16_t* text;
        int unit, result, twips;
    } cases[] = {
        {u"2,5 cm", HLE_INCHES, 0, 1417},
        {u"2.5", HLE_INCHES, 0, 3600},
        {u" \t-1,5 ", HLE_POINTS, 0, -30},
        {u"+,5\"", HLE_POINTS, 0, 720},
        {u"12pt", HLE_INCHES, 0, 240},
        {u"cm", HLE_INCHES, 0, 0},
        {u"", HLE_INCHES, -1, 77},
        {u"  ", HLE_INCHES, -1, 77},
        {u"2 cm ", HLE_INCHES, -2, 77},
        {u"2 CM", HLE_INCHES, -2, 77},
        {u"2 1", HLE_INCHES, -2, 77},
        {u"inf", HLE_INCHES, -2, 77},
        {u"0x10", HLE_INCHES, -2, 77},
        {u"1e5", HLE_INCHES, -2, 77},
        {u"99999999999", HLE_INCHES, 0, INT_MAX},
        {u"-99999999999 cm", HLE_INCHES, 0, INT_MIN},
    };
    for (const auto& c : cases) {
        // No successful case yields 77, so finding it afterwards shows that a failed call left the
        // variable alone.
        int twips = 77;
        EXPECT_EQ(HLEParseMeasure(c.text, c.unit, &twips), c.result) << toUtf8(c.text);
        EXPECT_EQ(twips, c.twips) << toUtf8(c.text);
    }
    int twips = 0;
    // 400 nines are more than a double can hold, about 1.8e308, and must still end at the limit of
    // int.
    EXPECT_EQ(HLEParseMeasure(CString(u'9', 400), HLE_POINTS, &twips), 0);
    EXPECT_EQ(twips, INT_MAX);
}

TEST_F(EditorHelpers, SpinButtonsKeepToTheGrid) {
    // A value close to the grid counts as being on it: 305 is taken for 300, so down leads to 200,
    // and 195 for 200, so up leads to 300. One further away goes to its neighbours: 250 to 300 or
    // 200, -30 to 0 or -100. The limits still hold: 0 down stays 0, and 31670 up ends at 31680.
    const struct {
        int value, step, up, down;
    } cases[] = {{300, 100, 400, 200}, {250, 100, 300, 200}, {305, 100, 400, 200},      {195, 100, 300, 100},
                 {0, 144, 144, 0},     {-30, 100, 0, -100},  {31670, 144, 31680, 31536}};
    for (const auto& c : cases) {
        const int minimum = c.value < 0 ? -31680 : 0;
        EXPECT_EQ(HLESnapToGrid(c.value, minimum, 31680, c.step, TRUE), c.up) << c.value;
        EXPECT_EQ(HLESnapToGrid(c.value, minimum, 31680, c.step, FALSE), c.down) << c.value;
    }
}

TEST_F(EditorHelpers, TwipsBecomePixelsInTwoSteps) {
    // Twips become whole pixels at the given resolution first and are zoomed by per cent
    // afterwards: 1440 twips at 96 are 96 pixels, and 150 % of them 144. The vertical direction
    // uses the second resolution: 120 * 1.5 = 180.
    EXPECT_EQ(TwipsToPixelsX(1440, 96, 120, 150), 144);
    EXPECT_EQ(TwipsToPixelsY(1440, 96, 120, 150), 180);
    // 7 twips are 0.47 pixels and round to 0, which no zoom can bring back. Computed in one step
    // they would be 0.7 and give 1.
    EXPECT_EQ(TwipsToPixelsX(7, 96, 96, 150), 0); // less than half a pixel before the zoom
    RECT place{0, 1440, 2880, 4320};
    ScaleTwipsRectToPixels(&place, 96, 120, 50);
    EXPECT_EQ(CRect(place), CRect(0, 60, 96, 180));
    // The way back is exact only because nothing was rounded on the way there: 2880 twips are 192
    // pixels, halved 96.
    ScalePixelRectToTwips(&place, 96, 120, 50);
    EXPECT_EQ(CRect(place), CRect(0, 1440, 2880, 4320));
}

TEST_F(EditorHelpers, ColoursHaveNames) {
    // Both automatic colours share one name, and a colour without a name is shown by its parts,
    // red first.
    const struct {
        COLORREF colour;
        const char16_t* name;
    } cases[] = {{HLE_AUTO_TEXT, u"Automatic"},     {HLE_AUTO_BACKGROUND, u"Automatic"},
                 {RGB(255, 255, 255), u"White"},    {RGB(243, 243, 243), u"Gray 5%"},
                 {RGB(0, 0, 0), u"Black"},          {RGB(255, 255, 57), u"Light Yellow"},
                 {RGB(204, 153, 255), u"Lavender"}, {RGB(86, 52, 18), u"RGB(86,52,18)"}};
    for (const auto& c : cases)
        EXPECT_EQ(HLEGetColorName(c.colour), c.name);
    for (const UINT language : {1u, 0u}) {
        GetLumericModule().LoadUIResourceModule(language);
        // The names are strings of the loaded module, so one that is missing in either module
        // would come out empty; nameId says which.
        for (const HLENamedColor& named : g_HLENamedColors)
            EXPECT_FALSE(HLEGetColorName(named.color).IsEmpty()) << named.nameId;
    }
}

TEST_F(EditorHelpers, BorderLines) {
    const auto width = [](int style, int twips) {
        const CHLELineDesc line{style, twips, 0};
        return HLELineWidthToPixels(&line, TRUE);
    };
    // There is a least width: one twip is a fraction of a pixel, yet a single line gets 1 pixel
    // and a double one 3, for two lines and the gap between. Above that the twips decide: 90 at 15
    // to the pixel are 6.
    EXPECT_EQ(width(CHLELineDesc::Single, 1), 1);
    EXPECT_EQ(width(CHLELineDesc::Double, 1), 3);
    EXPECT_EQ(width(CHLELineDesc::Double, 90), 6);

    // A column through a horizontal line, or a row through a vertical one; "#" is the line.
    CWnd paper;
    paper.CreateEx(0, AfxRegisterWndClass(0), u"", WS_POPUP | WS_VISIBLE, CRect(0, 0, 20, 20), nullptr, 0);
    const auto drawn = [&](int style, BOOL horizontal, bool along) {
        CClientDC dc(&paper);
        // Wipes out the line that the previous call drew.
        dc.FillSolidRect(0, 0, 20, 20, RGB(255, 255, 255));
        const CHLELineDesc line{style, 45, RGB(1, 2, 3)}; // 3 pixels
        HLEDrawLineCentered(&line, horizontal, &dc, 0, 0, 20, 20);
        std::string text;
        for (int i = 0; i < 20; ++i) {
            // True if row 8 is read, false for column 8. A horizontal line followed along and a
            // vertical one crossed both need the row. Three pixels centred in 20 begin at (20 - 3)
            // / 2 = 8, so 8 lies on the line in either direction.
            const bool across = bool(horizontal) == along;
            text += Seen(paper).pixel(across ? i : 8, across ? 8 : i) == RGB(1, 2, 3) ? '#' : '.';
        }
        return text;
    };
    for (const BOOL horizontal : {TRUE, FALSE}) {
        EXPECT_EQ(drawn(CHLELineDesc::Single, horizontal, false), "........###.........");
        EXPECT_EQ(drawn(CHLELineDesc::Double, horizontal, false), "........#.#.........");
        EXPECT_EQ(drawn(CHLELineDesc::Single, horizontal, true), "####################");
        // Patterns grow with the width of 3 pixels: a dash takes 4 widths and its gap 2, a dot and
        // its gap 1 each.
        EXPECT_EQ(drawn(CHLELineDesc::Dashed, horizontal, true), "############......##");
        EXPECT_EQ(drawn(CHLELineDesc::Dotted, horizontal, true), "###...###...###...##");
        // 1 is none of the four styles above, so nothing is drawn.
        EXPECT_EQ(drawn(1, horizontal, false), "....................");
    }
}

TEST(EditorGlobals, ReadTheMachineWhenTheLibraryIsLoaded) {
    // The globals take over these values while the library is loaded, so the machine has to change
    // first.
    changeMachine([](Machine& machine) {
        machine.decimalSign = u',';
        machine.metric = false;
        machine.dpi = 120;
    });
    const LoadedLibrary library;
    // Switches MFC to the module state of the library until the test ends.
    const AFX_MAINTAIN_STATE2 inside(library.state());
    CHLEGlobalData& globals = HLEGlobals();
    EXPECT_EQ(globals.m_strDecimal, u",");
    EXPECT_FALSE(globals.m_bMetric);
    EXPECT_EQ(globals.m_nDpiX, 120);
    EXPECT_TRUE(globals.m_bNT5);

    EXPECT_TRUE(globals.Initialize());
    for (const HCURSOR cursor :
         {globals.m_hTextCursor, globals.m_hVerticalTextCursor, globals.m_hArrowCursor,
          globals.m_hSizeNSCursor, globals.m_hSizeWECursor, globals.m_hMarkerCursor,
          globals.m_hSelectCellCursor, globals.m_hPickCursor, globals.m_hPickNothingCursor,
          globals.m_hRowBorderCursor, globals.m_hColumnBorderCursor, globals.m_hSelectColumnCursor,
          globals.m_hSelectRowCursor, globals.m_hDrawFieldCursor})
        EXPECT_NE(cursor, nullptr);
    // Registering the same name again gives the same number, so the two can be compared.
    EXPECT_EQ(globals.m_cfRtf, RegisterClipboardFormat(u"Rich Text Format"));
}

TEST_F(EditorHelpers, MessageBoxesHaveTheEditorsTitle) {
    HLEGlobals().Initialize();
    HLEGlobals().m_strCaption = u"My Editor";
    // A message box blocks its caller, so what to do with it is arranged beforehand and runs while
    // HLEMessageBox waits.
    robot.next(Robot::MessageBox, [&](Seen box) {
        EXPECT_EQ(box.text(), u"My Editor");
        // The next box has to show this title, which proves that it is read anew for each box.
        HLEGlobals().m_strCaption = u"Renamed meanwhile";
        robot.click(box.item(IDNO));
    });
    EXPECT_EQ(HLEMessageBox(u"Go on?", MB_YESNO, 0), IDNO);
    robot.next(Robot::MessageBox, [&](Seen box) {
        EXPECT_EQ(box.text(), u"Renamed meanwhile");
        // 0xFFFF is the identifier that Windows gives to the text in a message box.
        EXPECT_TRUE(box.item(0xFFFF).text().starts_with(u"The next page"));
        robot.key(VK_RETURN);
    });
    EXPECT_EQ(HLEMessageBoxID(IDS_WAIT_PAGE, MB_OK, UINT(-1)), IDOK);
    // MFC takes the title of its boxes from this name, so the editor's caption must not stay
    // behind in it.
    EXPECT_EQ(AfxGetApp()->m_pszAppName, nullptr);
}

TEST_F(EditorHelpers, CallbacksHearOfTheEditor) {
    // Static, because the callbacks capture nothing.
    static std::vector<std::string> log;
    const HLECallback tells = [](UINT code, LPARAM userValue, va_list arguments) {
        log.push_back(std::to_string(userValue) + ":" + std::to_string(code) + ":" +
                      std::to_string(va_arg(arguments, int)));
    };
    const HLECallback alsoTells = [](UINT code, LPARAM userValue, va_list arguments) {
        log.push_back(std::to_string(userValue) + ":" + std::to_string(code) + ":" +
                      std::to_string(va_arg(arguments, int)) + "!");
    };
    const HLECallback ends = [](UINT, LPARAM, va_list) { HLEFreeCallbackMap(); };
    // Nothing is set yet, so nothing may be called; an entry from here would spoil the comparison
    // below.
    HLEFireCallbacks(HLEGetCallbackMap(), HLENotifyWindowShown, 5);
    HLESetCallback(HLEGetCallbackMap(), tells, 1);
    // Setting the same function again replaces its user value, so the log holds no entry with 1.
    HLESetCallback(HLEGetCallbackMap(), tells, 2);
    HLESetCallback(HLEGetCallbackMap(), alsoTells, 3);
    // Both callbacks have to read 5, so each must get the arguments from their beginning.
    HLEFireCallbacks(HLEGetCallbackMap(), HLENotifyWindowShown, 5);
    // The order of the calls is left open.
    std::ranges::sort(log);
    EXPECT_EQ(std::exchange(log, {}), (std::vector<std::string>{"2:3:5", "3:3:5!"}));

    HLESetCallback(HLEGetCallbackMap(), ends, 0);
    // The map is emptied while it is being walked. Up to two callbacks may have had their turn
    // before that, hence at most two entries.
    HLEFireCallbacks(HLEGetCallbackMap(), HLENotifyPageClosing, 0); // those behind it are not called any more
    EXPECT_LE(log.size(), 2u);
    EXPECT_TRUE(HLEGetCallbackMap()->IsEmpty());
}

TEST_F(EditorHelpers, ErrorsAreSilentInsideTheScope) {
    CWnd view;
    {
        const CReplaceErrorHandler none(nullptr);
        EXPECT_EQ(g_pfnErrorReport, nullptr);
        // The scopes end in reverse order: this one puts back the null of the outer one, which
        // then puts back what it found.
        const CReplaceErrorHandler silent(&view);
        ASSERT_NE(g_pfnErrorReport, nullptr);
        EXPECT_TRUE(g_pfnErrorReport(0, nullptr, nullptr));
    }
    EXPECT_EQ(g_pfnErrorReport, nullptr);
}

TEST_F(EditorHelpers, OnlyTheOutermostRedrawLockActs) {
    struct Window : CWnd {
        std::string log;
        LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override {
            if (message == WM_SETREDRAW)
                log += wParam ? "on " : "off ";
            return CWnd::WindowProc(message, wParam, lParam);
        }
    } window;
    window.CreateEx(0, AfxRegisterWndClass(0), u"", WS_POPUP | WS_VISIBLE, CRect(0, 0, 50, 50), nullptr, 0);
    // Shared by the nested locks: the outer one finds TRUE, clears it and has to restore it, while
    // the inner one finds FALSE and does nothing.
    BOOL redrawOn = TRUE;
    {
        const CHLERedrawLock outer(&window, &redrawOn);
        { const CHLERedrawLock inner(&window, &redrawOn); }
        EXPECT_EQ(window.log, "off ");
        EXPECT_FALSE(redrawOn);
    }
    EXPECT_EQ(window.log, "off on ");
    EXPECT_TRUE(redrawOn);
    { const CHLERedrawLock plain(&window), none(nullptr); }
    // Without a flag a lock acts on its own, and without a window it does nothing.
    EXPECT_EQ(window.log, "off on off on ");
}

TEST_F(EditorHelpers, PumpingLeavesTheRequestToQuit) {
    // Windows hands out WM_QUIT only when no posted message is left, so finding it first below
    // shows that this one was pumped.
    PostThreadMessage(GetCurrentThreadId(), WM_APP, 0, 0);
    PostQuitMessage(3);
    // Has to leave the request with its exit code for the main loop, which would otherwise go on
    // waiting.
    PumpWaitingMessages();
    MSG message;
    ASSERT_TRUE(PeekMessage(&message, nullptr, 0, 0, PM_REMOVE));
    EXPECT_EQ(message.message, WM_QUIT);
    EXPECT_EQ(message.wParam, 3u);
}
