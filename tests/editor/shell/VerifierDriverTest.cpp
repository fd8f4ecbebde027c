/*
 * Drives the verifier, the window that shows the scanned picture of the text at the caret, and
 * checks when it is visible, where it stands and how wide its red marks are. It comes in two
 * kinds, a popup beside the word and a bar that docks or floats, chosen through VerifierDynamic.
 * The tests act through robot, tec and model, let robot.idle() work off what is pending, and then
 * read the window's picture or rectangle. Marked widths are compared with the letter places of the
 * recognised text, so text and picture are checked against one another.
 */
#include "tests/editor/shell/ShellRig.h"

#include "editor/shell/verifier/PopupVer.h"
#include "toolkit/engine/LLEPages.h"

#include <climits>

namespace {

struct VerifierDriver : ShellTest {
    VerifierDriver() {
        // Offsets in the tests count from this sentence: 5 letters from 4 are "quick", 5 from 10
        // "brown", 3 from 16 "fox". It becomes page 0, and the page added below becomes page 1.
        open({u"The quick brown fox jumps over the lazy dog and runs far away into the dark wood"});
        addUnrecognisedPage();
    }

    Seen verifier() const { return tec.editorView().GetVerifier()->m_hWnd; }
    bool isOn() const { return tec.editorView().IsVerifierVisible(); }
    // The columns in which the verifier shows red ink, which is that of the marked letters.
    int markedWidth() const {
        const auto picture = verifier().picture();
        // Grey ink has equal channels and so never passes the test for red below. Without any red
        // the difference is 0 - INT_MAX, which max() turns into a width of 0.
        int left = INT_MAX, right = 0;
        for (int y = 0; y < picture->height; ++y)
            for (int x = 0; x < picture->width; ++x)
                if (const COLORREF colour = picture->pixel(x, y); GetRValue(colour) > GetGValue(colour) + 120)
                    left = std::min(left, x), right = std::max(right, x + 1);
        return std::max(right - left, 0);
    }
    // A square page, composed with a level line and then turned.
    void addVerticalPage(int direction) {
        // Places are in twips, 1440 to the inch, so 4800 of them at 150 dpi give exactly 500
        // pixels.
        constexpr int side = 4800, dpi = 150, pixels = side * dpi / 1440;
        // Turns a rectangle by a quarter within a square of the given size, in twips or pixels,
        // and keeps left below right. At 4800 the box {200, 2000, 4600, 2600} becomes {2200, 200,
        // 2800, 4600} downwards and {2000, 200, 2600, 4600} upwards.
        const auto turned = [&](RECT r, int size) {
            return direction == LLE_DIRECTION_DOWNWARDS
                       ? RECT{size - r.bottom, r.left, size - r.top, r.right}
                       : RECT{r.top, size - r.right, r.bottom, size - r.left};
        };
        PageDraft draft({side, side});
        draft.text({200, 2000, 4600, 2600}, u"Written along the edge of the page", {12});
        std::shared_ptr<store::Picture> level;
        const auto text = std::make_shared<store::PageText>(*KernelComposePage(*draft.finish(), dpi, level));
        const auto from = level->rendered({pixels, pixels}, {0, 0, pixels, pixels}, {0, 0, pixels, pixels});
        const auto to = platform::Surface::create(pixels, pixels, platform::PixelFormat::Rgb32);
        for (int y = 0; y < pixels; ++y)
            for (int x = 0; x < pixels; ++x) {
                // A pixel is turned as a box of one by one, so that it stays inside the picture:
                // (0, 0) goes to (499, 0) downwards, where the bare point would give 500.
                const RECT dot = turned({x, y, x + 1, y + 1}, pixels);
                to->setPixel(dot.left, dot.top, from->pixel(x, y));
            }
        // The nodes to be changed are copied, and the copies are linked together again below. Just
        // the first box and its first paragraph are carried over, so the text must fit on one
        // line.
        const auto body = std::make_shared<store::TextNode>(*text->body);
        const auto box = std::make_shared<store::TextNode>(*body->children.front());
        const auto line = std::make_shared<store::Paragraph>(*box->paragraphs.front());
        // Letters, box and direction have to turn with the picture, or the marks would miss the
        // ink.
        for (LLELetter& letter : line->letters)
            letter.place = turned(letter.place, side);
        box->paragraphs = {line};
        box->shape = turned(box->shape.bound, side);
        box->direction = direction;
        body->children = {box};
        text->body = body;
        const store::PageRef page = model.newPage(std::make_shared<store::Picture>(*to, dpi, dpi));
        model.insert(-1, {page});
        model.setText(*page, text, page->zones->revision);
    }
    int inkWidth(size_t first, size_t count) const { // on the scan
        const auto letters = LLEGetLetters(*document[0].text);
        // Twips become pixels at 100 dpi, the scale the verifier has before its zoom is changed.
        // The letters must stand on one line, since the width runs from the left edge of the first
        // to the right edge of the last.
        return MulDiv(letters[first + count - 1].place.right - letters[first].place.left, 100, 1440);
    }
};

TEST_F(VerifierDriver, ThePopupShowsTheInkOfTheSelectionAboveIt) {
    robot.key(VK_F9);
    tec.select(10, 5);
    robot.idle();
    ASSERT_TRUE(verifier().visible());
    snapshot("verifier-popup");
    EXPECT_NEAR(markedWidth(), inkWidth(10, 5), 5);
    CRect word;
    tec.editorView().GetSelectionRect(word);
    tec.editorView().DocToClient(word);
    tec.editorView().ClientToScreen(word);
    EXPECT_NEAR(verifier().rectangle().bottom, word.top, 12);

    LONG former = verifier().size().cx;
    for (int step = 0; step < 2; ++step) { // three words, one word
        command(ID_TEC_VERIFIER_NEXTDISPLAYMODE);
        // exchange() hands back the previous width while it stores the present one, so each step
        // must be narrower than the one before.
        EXPECT_LT(verifier().size().cx, std::exchange(former, verifier().size().cx));
    }
    command(ID_TEC_VERIFIER_ZOOM_200);
    robot.idle();
    EXPECT_NEAR(markedWidth(), 2 * inkWidth(10, 5), 10);

    robot.key(VK_ESCAPE);
    EXPECT_FALSE(verifier().visible() || isOn());
}

TEST_F(VerifierDriver, ThePopupStaysOnAScreenThatHasShrunk) {
    const SIZE screen = platform::machine().screen;
    const auto resize = [](SIZE size) {
        platform::changeMachine([&](platform::Machine& machine) { machine.screen = size; });
    };
    robot.key(VK_F9);
    tec.select(10, 5);
    robot.idle();
    const LONG right = verifier().rectangle().right;
    // The screen now ends 40 pixels to the left of the popup's right edge, so the popup cannot
    // stay where it was.
    resize({right - 40, screen.cy});
    // Going to another word and back makes the popup choose its place anew.
    tec.select(4, 5);
    tec.select(10, 5);
    robot.idle();
    EXPECT_LE(verifier().rectangle().right, right - 40);
    // The machine outlives this test, so its screen is put back. A failing EXPECT above does not
    // leave the test, which keeps this line in reach.
    resize(screen);
}

TEST_F(VerifierDriver, ThePopupStaysWithItsWordWhenTheTextMoves) {
    std::u16string lines;
    for (int line = 0; line < 40; ++line)
        lines += u"The quick brown fox\n";
    // A line has 19 characters and a line break, so 8 * 20 + 4 is the "q" in the ninth line. The
    // page follows the fixture's two and has index 2.
    document.add(lines);
    model.goTo(2, false);
    tec.control->put_VerifierVisible(VARIANT_TRUE);
    tec.select(8 * 20 + 4, 5);
    robot.idle();
    // The gap on the screen between the word and the popup. It stays the same when both move
    // alike.
    const auto distance = [&] {
        robot.idle();
        return POINT(tec.letter(8 * 20 + 4)).y - verifier().rectangle().bottom;
    };
    const Spot middle = tec.view().at(300, 300);
    // distance() has to come first, because it lets the popup settle before its bottom is read.
    const LONG above = distance(), former = verifier().rectangle().bottom;
    robot.wheel(middle, -1);
    EXPECT_EQ(distance(), above);
    EXPECT_LT(verifier().rectangle().bottom, former);
    tec.control->put_Zoom(150);
    EXPECT_NEAR(distance(), above, 8);
    EXPECT_TRUE(verifier().visible());
    robot.wheel(middle, -20);
    robot.idle();
    EXPECT_FALSE(verifier().visible()) << "out of sight";
    robot.wheel(middle, 20);
    robot.idle();
    EXPECT_TRUE(verifier().visible()) << "back in sight";
    robot.wheel(middle, -20);
    robot.idle();
    tec.put(u"MarkTextToolbarVisible", true); // the view gets another size
    robot.wheel(middle, 20);
    robot.idle();
    EXPECT_TRUE(verifier().visible()) << "back in sight, although the view was resized meanwhile";
    robot.wheel(middle, -20);
    robot.idle();
    // The focus goes while the word is out of sight, so bringing the word back must not bring back
    // the popup.
    SetFocus(nullptr);
    tec.editorView().ScrollToPosition(0, 0); // the wheel would take the focus back
    robot.idle();
    EXPECT_FALSE(verifier().visible()) << "the person is elsewhere by now";
}

TEST_F(VerifierDriver, VerticalTextIsShownAsItRunsInTheEditor) {
    for (const int direction : {LLE_DIRECTION_UPWARDS, LLE_DIRECTION_DOWNWARDS}) {
        addVerticalPage(direction);
        model.goTo(model.data.count() - 1, false);
        tec.control->put_VerifierVisible(VARIANT_TRUE);
        for (const TECFORMATS format : {TEC_FMT_FACSIVIEW, TEC_FMT_PLAINTEXT}) {
            tec.control->put_Format(format);
            // Moving to the first letter makes the next selection a real change. In the second
            // format the word would otherwise still be selected from the first.
            tec.select(0);
            robot.idle();
            // These letters are "along", and letter 10, used below, is its middle one.
            tec.select(8, 5);
            robot.idle();
            snapshot("verifier-vertical-" + std::to_string(direction) + "-" + std::to_string(format));
            ASSERT_TRUE(verifier().visible());
            const CRect popup = verifier().rectangle();
            // The popup is taller than wide just where the editor shows the vertical line as it
            // stands on the page; as plain text it runs level.
            EXPECT_EQ(popup.Height() > popup.Width(), format == TEC_FMT_FACSIVIEW);
            EXPECT_GT(markedWidth(), 10);
            CRect around = popup;
            around.InflateRect(20, 20);
            EXPECT_TRUE(around.PtInRect(tec.letter(10)) && !popup.PtInRect(tec.letter(10)))
                << "beside the word";
        }
    }
}

TEST_F(VerifierDriver, TheDockedOneFollowsCaretAndPage) {
    // VerifierVisible is not set here, so choosing the docked kind must itself switch the verifier
    // on.
    tec.control->put_VerifierDynamic(VARIANT_FALSE);
    tec.select(4, 5);
    robot.idle();
    ASSERT_TRUE(verifier().visible() && isOn());
    snapshot("verifier-docked");
    EXPECT_NEAR(markedWidth(), inkWidth(4, 5), 5);
    tec.select(16, 3);
    robot.idle();
    EXPECT_NEAR(markedWidth(), inkWidth(16, 3), 5);

    model.goTo(1, false);
    robot.idle();
    EXPECT_TRUE(verifier().visible());
    // This page has no recognised text, so the bar stays but has nothing to mark.
    EXPECT_EQ(markedWidth(), 0);
    model.goTo(0, false);
    robot.idle();
    EXPECT_NEAR(markedWidth(), inkWidth(0, 1), 5);
}

TEST_F(VerifierDriver, AtTheEndOfALineItShowsThatLine) {
    for (const VARIANT_BOOL dynamic : {VARIANT_TRUE, VARIANT_FALSE}) {
        tec.control->put_VerifierDynamic(dynamic);
        tec.control->put_VerifierVisible(VARIANT_TRUE);
        tec.select(0);
        robot.idle();
        EXPECT_GT(markedWidth(), 0);
        robot.key(VK_END);
        robot.idle();
        EXPECT_TRUE(verifier().visible());
        EXPECT_EQ(markedWidth(), 0) << "no letter is marked behind the last one";
    }
}

TEST_F(VerifierDriver, ThePopupReturnsWithTheFocusAndAfterAResize) {
    robot.key(VK_F9);
    SetFocus(nullptr);
    // There is no idle() in between: the popup has to go at once with the focus.
    EXPECT_FALSE(verifier().visible());
    SetFocus(tec.view());
    robot.idle();
    EXPECT_TRUE(verifier().visible());

    const CRect place = verifier().rectangle();
    tec.put(u"MarkTextToolbarVisible", true);
    robot.idle();
    EXPECT_TRUE(verifier().visible());
    EXPECT_GT(verifier().rectangle().top, place.top) << "beside the word, which is lower now";

    tec.put(u"MarkTextToolbarVisible", false);
    // The focus leaves before idle() has run, so the work that is pending after the resize must
    // not show the popup again.
    SetFocus(nullptr);
    robot.idle();
    EXPECT_FALSE(verifier().visible()) << "the person went on elsewhere";
}

TEST_F(VerifierDriver, F8ReversesItWhileItIsHeld) {
    for (const VARIANT_BOOL dynamic : {VARIANT_TRUE, VARIANT_FALSE}) {
        tec.control->put_VerifierDynamic(dynamic);
        for (const bool on : {true, false}) {
            tec.control->put_VerifierVisible(on ? VARIANT_TRUE : VARIANT_FALSE);
            robot.idle();
            robot.keyDown(VK_F8);
            // A held key repeats its key-down message, and the repeat must not reverse the
            // verifier a second time.
            robot.keyDown(VK_F8);
            EXPECT_EQ(verifier().visible(), !on) << dynamic;
            robot.keyUp(VK_F8);
            EXPECT_EQ(verifier().visible(), on) << dynamic;
            EXPECT_EQ(isOn(), on) << dynamic;
        }
    }
}

TEST_F(VerifierDriver, ADoubleClickShowsOneWordWithoutSwitchingItOn) {
    robot.doubleClick(tec.letter(5));
    EXPECT_TRUE(verifier().visible());
    // The window is visible although the verifier is off, so this is a passing display that the
    // next caret movement ends.
    EXPECT_FALSE(isOn());
    robot.key(VK_RIGHT);
    EXPECT_FALSE(verifier().visible());
}

TEST_F(VerifierDriver, AFloatingBarComesBackInItsPlace) {
    tec.control->put_VerifierDynamic(VARIANT_FALSE);
    tec.editorFrame().FloatControlBar(&tec.editorFrame().GetVerifierBar(), {300, 400});
    robot.idle();
    const CRect place = verifier().rectangle();
    // The next editor is a new object, so it can learn the place of the bar from stored state
    // alone.
    tec.window.DestroyWindow();

    const HostedTec next;
    robot.idle();
    EXPECT_TRUE(next.editorFrame().GetVerifierBar().IsFloating());
    EXPECT_EQ(CRect(Seen(next.editorView().GetVerifier()->m_hWnd).rectangle()), place);
}

TEST_F(VerifierDriver, AFloatingBarStaysClosedButOutlastsAHiddenEditor) {
    tec.control->put_VerifierDynamic(VARIANT_FALSE);
    CPopupDlgBar& bar = tec.editorFrame().GetVerifierBar();
    tec.editorFrame().FloatControlBar(&bar, {300, 400});
    robot.idle();
    const auto moveCaret = [&] {
        robot.key(VK_RIGHT);
        robot.idle();
    };
    ShowWindow(tec.own(), SW_HIDE);
    // The selection changes while the editor is hidden, and that must not count as closing the
    // bar.
    tec.select(4, 5);
    robot.idle();
    ShowWindow(tec.own(), SW_SHOW);
    SetFocus(tec.view());
    moveCaret();
    EXPECT_TRUE(isOn() && verifier().visible());

    // A floating bar sits in a frame of its own, and this is what the close box of that frame
    // sends. It must switch the verifier off, or the next caret movement would show it again.
    bar.GetParentFrame()->SendMessage(WM_SYSCOMMAND, SC_CLOSE);
    robot.idle();
    EXPECT_FALSE(isOn());
    moveCaret();
    EXPECT_FALSE(isOn() || verifier().visible());
}

TEST_F(VerifierDriver, ItsStateComesBackInTheNextEditor) {
    tec.control->put_VerifierDynamic(VARIANT_FALSE);
    robot.idle();
    command(ID_TEC_VERIFIER_ZOOM_150);
    tec.editorView().EnableVoiceControl(5);
    tec.window.DestroyWindow();

    const HostedTec next;
    EXPECT_TRUE(next.editorView().IsVerifierVisible() && !next.editorView().IsVerifierDynamic());
    EXPECT_EQ(next.editorView().GetVerifier()->GetZoom(), 150);
    EXPECT_EQ(next.editorView().IsVoiceControlEnabled(), 5);
}

} // namespace
