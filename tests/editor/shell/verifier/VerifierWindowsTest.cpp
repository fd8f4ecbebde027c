/*
 * Works the verifier's windows with the mouse: the zoom by clicks, the tools that appear over the
 * popup, the splitter and close button of the docked bar, and the image fragment with its twin.
 * Most checks count reddish pixels or compare sizes after the robot's input, which goes through
 * the same queue as platform::addInput().
 */
#include "editor/shell/FrameResourceIds.h"
#include "editor/shell/verifier/ImageFragment.h"
#include "tests/editor/HostedTec.h"

namespace {

using InputKind = platform::InputEvent::Kind;

struct VerifierWindows : TecTest {
    void show(VARIANT_BOOL dynamic) {
        open({u"The first line\nThe *qnick brown fox jumps over the lazy dog"});
        tec.control->put_VerifierDynamic(dynamic);
        tec.control->put_VerifierVisible(VARIANT_TRUE);
        // Letter 27 lies in "brown" on the second line, so the verifier has a word to show.
        robot.click(tec.letter(27));
    }
    CPopupVer& verifier() { return *tec.editorView().GetVerifier(); }
    Seen window() { return verifier().m_hWnd; }
    static int redPixels(Seen seen) {
        int count = 0;
        const auto picture = seen.picture();
        for (int y = 0; y < picture->height; ++y)
            for (int x = 0; x < picture->width; ++x)
                count += GetRValue(picture->pixel(x, y)) > 200 && GetGValue(picture->pixel(x, y)) < 220 &&
                         GetRValue(picture->pixel(x, y)) > GetGValue(picture->pixel(x, y)) + 30;
        return count;
    }
};

TEST_F(VerifierWindows, ClicksWalkTheZoomUpAndDown) {
    show(VARIANT_TRUE);
    EXPECT_GT(redPixels(window()), 5);
    verifier().Zoom(100);
    std::vector<int> zooms;
    for (int click = 0; click < 8; ++click) {
        robot.click(window().at(20, 6));
        zooms.push_back(verifier().GetZoom());
    }
    // The steps turn round at both ends, at 200 and at 25.
    EXPECT_EQ(zooms, (std::vector{150, 200, 150, 100, 75, 50, 25, 50}));
    EXPECT_TRUE(tec.view().focused());

    verifier().RestoreZoom(0, 5); // as from damaged settings
    // Moving to another word makes the verifier show itself with the restored value, which must
    // have been brought into range by then.
    robot.click(tec.letter(33));
    EXPECT_GE(verifier().GetZoom(), 25);
}

TEST_F(VerifierWindows, TheToolsComeWhenTheMouseRestsAndGoWhenItLeaves) {
    show(VARIANT_TRUE);
    // The tools are a window of their own, so their coming and going shows in the number of
    // windows.
    const size_t windows = robot.windows().size();
    const auto rest = [&] {
        robot.move(window().at(10, 6));
        robot.pass(800);
    };
    rest();
    ASSERT_EQ(robot.windows().size(), windows + 1);
    Robot::save(*robot.picture(), "verifier-dynamic");
    robot.move(tec.view().at(600, 400));
    robot.pass(300);
    EXPECT_EQ(robot.windows().size(), windows);

    rest();
    robot.click(robot.windows()[0].item(IDR_VERIFIER_TOOLS).button(ID_TEC_VERIFIER_DOCKED));
    EXPECT_TRUE(tec.frame().item(IDC_VERIFIER_DOCKED).visible());
}

TEST_F(VerifierWindows, TheDockedOneHasASplitterAndACloseButton) {
    show(VARIANT_FALSE);
    EXPECT_GT(redPixels(window()), 5);
    const Seen bar = tec.frame().item(IDW_TEC_VERIFIERBAR);
    const int height = bar.size().cy;
    // The splitter is the lower edge. It is gripped 2 pixels inside, and the way from there to
    // height + 48 is 50.
    robot.drag({bar.at(100, height - 2), bar.at(100, height + 48)});
    EXPECT_NEAR(bar.size().cy, height + 50, 2);

    const int dragged = bar.size().cy;
    robot.press(bar.at(100, dragged - 2));
    // With the capture gone the drag is over, so the release far up at 40 must not resize the bar.
    ReleaseCapture();
    robot.release(bar.at(100, 40));
    EXPECT_EQ(bar.size().cy, dragged) << "a drag ends with its capture";

    robot.pass(1000); // no double click
    const POINT press = bar.at(100, dragged - 2), next = bar.at(100, dragged + 28);
    // Press and move are queued for the same time, so the move is already waiting when the press
    // is handled. The drag must count from the point of the press: from -2 to 28 makes 30.
    platform::addInput({.kind = InputKind::Button, .due = robot.time(), .point = press, .down = true});
    platform::addInput({.kind = InputKind::Move, .due = robot.time(), .point = next});
    robot.idle();
    robot.release(next);
    EXPECT_NEAR(bar.size().cy, dragged + 30, 2) << "the pointer has moved on before the press is handled";

    robot.click(bar.item(IDC_VERIFIER_CLOSE));
    EXPECT_FALSE(bar.visible());
}

TEST_F(VerifierWindows, TheImageFragmentTintsItsWordAndZoomsWithItsTwin) {
    open({u"The quick brown fox"});
    auto *fragment = new CImageFragment, *twin = new CImageFragment;
    fragment->Create(WS_CHILD | WS_VISIBLE, {50, 150, 350, 250}, &tec.editorView(), 1);
    twin->Create(WS_CHILD, {}, &tec.editorView(), 2);
    fragment->m_pTwin = twin;
    const Seen seen = fragment->m_hWnd;

    std::vector<double> scales;
    for (int click = 0; click < 7; ++click) {
        // The clicks are 20 pixels apart so that no two of them make a double click. The scale is
        // read from the twin, which is never clicked itself.
        robot.click(seen.at(20 * click + 10, 10));
        scales.push_back(twin->GetViewScale());
    }
    EXPECT_EQ(scales, (std::vector{1.5, 2.0, 1.5, 1.0, 0.5, 0.25, 0.5}));

    HM::IP<HM::IImage> image;
    tec.editorView().GetOpenedPage()->GetImage(HM::IMG_PAGE, image.Out());
    const auto& letters = document[0].text->body->children[0]->paragraphs[0]->letters;
    // Letters 4 to 8 are "quick"; the fragment shows the whole word, but just letter 5, the "u",
    // is passed as marked.
    const CRect word = CRect(letters[4].place) | letters[8].place;
    for (const double scale : {0.5, 2.0, 0.0}) {
        fragment->SetViewScale(scale);
        fragment->SetImageFragment(image, word, {letters[5].place}, RGB(255, 0, 0), RGB(255, 255, 0));
        robot.idle();
        EXPECT_GT(redPixels(seen), 0) << scale;
        Robot::save(*seen.picture(), "fragment-" + std::to_string(int(scale * 10)));
    }
    fragment->SetImageFragment(image, word + CPoint(0, 100000), {}, RGB(255, 0, 0), RGB(255, 255, 0));
    robot.idle();
    EXPECT_EQ(redPixels(seen), 0) << "outside the image";
}

} // namespace
