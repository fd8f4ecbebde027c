// The two tips of page lists: they appear beside the pointer, hand the mouse on and go by themselves.
#include "frame/pages/titletip.h"

#include "platform/core/Machine.h"
#include "platform/user/System.h"
#include "tests/frame/Inside.h"
#include "toolkit/host/HostObjects.h"
#include "toolkit/support/Calls.h"

using namespace platform;

namespace {

// A list that notes the mouse and keyboard messages it gets.
struct List : CWnd {
    std::vector<std::string> log;
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override {
        // The point is in client coordinates for WM_LBUTTONDOWN but in screen coordinates for
        // WM_NCLBUTTONDOWN. For other messages it means nothing and is not logged.
        const CPoint point(lParam);
        const auto at = std::to_string(point.x) + "," + std::to_string(point.y);
        if (message == WM_LBUTTONDOWN)
            log.push_back("press " + at);
        if (message == WM_NCLBUTTONDOWN) // without the dragging that it begins
            return log.push_back("press frame " + std::to_string(wParam) + " " + at), 0;
        if (message == WM_KEYDOWN)
            log.push_back("key " + std::to_string(wParam));
        return CWnd::WindowProc(message, wParam, lParam);
    }
};

// Gives the tests a visible list with a caption and the focus, and a document whose pages they add
// themselves. The model and the document are two ways to the same host: pages go in through the
// model, and the tips read them through the document.
class Tips : public InsideLibrary {
protected:
    Tips() {
        list.CreateEx(0, AfxRegisterWndClass(0, nullptr, reinterpret_cast<HBRUSH>(COLOR_WINDOW + 1)), u"",
                      WS_POPUP | WS_VISIBLE | WS_CAPTION, CRect(100, 100, 500, 400), nullptr, 0);
        list.SetFocus();
        // Runs messages through PreTranslateMessage of the target window and its parents, as the
        // loop of an MFC program does. One test takes this away again.
        robot.translate = [](MSG& message) { return AfxWalkPreTranslateTree(nullptr, &message) != 0; };
    }
    void addPage(int width, int height) {
        const auto pixels = Surface::create(width, height, PixelFormat::Rgb32);
        // Red and green are the same everywhere and only blue grows from left to right, so a test
        // can recognise the picture at any x by its two lower bytes.
        for (int y = 0; y < height; ++y)
            for (int x = 0; x < width; ++x)
                pixels->setPixel(x, y, RGB(255, 128, x * 255 / width));
        model->insert(-1, {model->newPage(std::make_shared<store::Picture>(*pixels, 100, 100))});
    }
    CRect rectangle(const CWnd& window) { return CRect(Seen(window.m_hWnd).rectangle()); }
    CPoint inList(int x, int y) { return Seen(list).at(x, y).onScreen(); }

    List list;
    const CComPtr<IHDocument> host = CreateHostDocument(nullptr);
    const std::shared_ptr<HM::DocumentModel> model = StoreOf(host);
    // Members are initialised in the order of their declaration, so host has to stay above model
    // and document, which are both taken from it.
    HM::IP<HM::IDocument> document = [this] {
        HM::IP<HM::IDocument> found;
        host->GetDocument(found.Reset());
        found.query();
        return found;
    }();
};

} // namespace

TEST_F(Tips, PictureFitsThePage) {
    // Thumbnails have at most 100 pixels a side here.
    const struct {
        // A page is scaled down to fit 100 by 100 but not scaled up, and the tip is 3 pixels lower
        // than that picture: 400 by 200 becomes 100 by 50 and the tip 100 by 47, while 60 by 90
        // stays and gives 60 by 87.
        SIZE page, tip;
    } cases[] = {{{400, 200}, {100, 47}}, {{60, 90}, {60, 87}}, {{80, 60}, {80, 57}}, {{50, 50}, {50, 47}}};
    CTitleTip tip;
    ASSERT_TRUE(tip.Create(&list));
    EXPECT_FALSE(tip.IsWindowVisible());
    for (int i = 0; i < int(std::size(cases)); ++i) {
        addPage(cases[i].page.cx, cases[i].page.cy);
        robot.move(inList(60, 45));
        tip.ShowImage(document, CRect(50, 40, 90, 60), i);
        EXPECT_TRUE(tip.IsWindowVisible());
        // The tip begins 18 pixels to the right of and below the corner of the title: (50, 40)
        // gives (68, 58).
        EXPECT_EQ(rectangle(tip), CRect(inList(68, 58), cases[i].tip)) << i;
        // Showing the tip must not take the focus from the list, or the keys would stop going
        // there.
        EXPECT_EQ(tip.GetFocus(), &list);
        robot.idle();
        if (i == 0)
            Robot::save(*robot.picture(), "title-tip");
        // The mask keeps red and green and drops blue, which depends on the column.
        EXPECT_EQ(Seen(tip).pixel(10, 10) & 0xFFFF, RGB(255, 128, 0)) << i; // drawn once, and still there

        robot.move(inList(85, 55));
        EXPECT_TRUE(tip.IsWindowVisible()); // still on the title
        robot.move(inList(200, 200));
        EXPECT_FALSE(tip.IsWindowVisible());
        // A capture that outlived the tip would keep the mouse away from the list.
        EXPECT_EQ(tip.GetCapture(), nullptr);
    }
}

TEST_F(Tips, OnAFineScreenThePictureIsLargerAndLeavesTheTitleFree) {
    changeMachine([](Machine& facts) { facts.dpi = 192; });
    // With 200 pixels a side the page becomes 200 by 100, less the same 3 rows. The distance from
    // the title doubles with the resolution from 18 to 36, so the tip begins at 76, just below the
    // title that ends at 75.
    model->setThumbnails({200, 200}, 0);
    addPage(400, 200);
    CTitleTip tip;
    tip.Create(&list);
    tip.ShowImage(document, CRect(50, 40, 90, 75), 0);
    EXPECT_EQ(rectangle(tip), CRect(inList(50 + 36, 40 + 36), CSize(200, 97)));
}

TEST_F(Tips, TitleTipHandsClicksAndKeysOn) {
    addPage(90, 90);
    CTitleTip tip;
    tip.Create(&list);
    // Puts the pointer inside the title before the tip appears, and empties the log last, so that
    // it holds just what the list hears while the tip is up.
    const auto show = [&](int y = 40) {
        robot.move(inList(60, y + 5));
        tip.ShowImage(document, CRect(50, y, 90, y + 20), 0);
        ASSERT_TRUE(tip.IsWindowVisible());
        list.log.clear();
    };
    // The log must hold exactly one entry: a press that is lost and a press that is handed on
    // twice both fail here.
    const auto expectGone = [&](const char* heard) {
        EXPECT_FALSE(tip.IsWindowVisible());
        EXPECT_EQ(tip.GetCapture(), nullptr);
        EXPECT_EQ(list.log, std::vector<std::string>{heard});
    };
    show();
    robot.press();
    expectGone("press 60,45");
    robot.release();

    // The title now reaches from -15 to 5 and the pointer is at -10, above the client area. The
    // list must therefore get a frame press with the hit code for the caption and with screen
    // coordinates.
    show(-15); // on the caption
    robot.press();
    const CPoint caption = inList(60, -10);
    expectGone(("press frame " + std::to_string(HTCAPTION) + " " + std::to_string(caption.x) + "," +
                std::to_string(caption.y))
                   .c_str());
    robot.release();

    show();
    robot.translate = {}; // a host whose loop asks nobody
    // PreTranslateMessage is not called now, so the press has to be handed on from the tip's own
    // window procedure, with the same result.
    robot.press();
    expectGone("press 60,45");
    robot.release();

    show();
    // The focus stays with the list, so a key addressed to the tip is made by hand. TRUE means
    // that the tip has dealt with the message; the list has its copy once the waiting messages
    // have run.
    MSG key;
    key.hwnd = tip;
    key.message = WM_KEYDOWN;
    key.wParam = WPARAM(VK_DOWN);
    EXPECT_TRUE(tip.PreTranslateMessage(&key));
    robot.idle();
    expectGone("key 40");

    show();
    list.SetCapture(); // somebody else needs the mouse
    EXPECT_FALSE(tip.IsWindowVisible());
    ReleaseCapture();

    // Without a focus window the tip does not appear at all, even with a valid page and title.
    SetFocus(nullptr);
    tip.ShowImage(document, CRect(50, 40, 90, 60), 0);
    EXPECT_FALSE(tip.IsWindowVisible());
}

TEST_F(Tips, PictureStaysOnTheScreen) {
    addPage(60, 90);
    CTitleTip tip;
    tip.Create(&list);
    RECT work;
    SystemParametersInfoW(SPI_GETWORKAREA, 0, &work, 0);
    const CPoint corner = inList(0, 0);
    // The title is placed 40 pixels from the right and 16 from the lower edge of the work area.
    // Subtracting the corner turns screen positions into those of the list.
    const CRect title(CPoint(work.right - corner.x - 40, work.bottom - corner.y - 16), CSize(16, 16));
    robot.move(inList(title.CenterPoint().x, title.CenterPoint().y));
    tip.ShowImage(document, title, 0);
    // At its usual distance of 18 the tip would have 22 pixels of width left and begin 2 below the
    // edge. It is moved left until its 60 pixels fit, and stands above the title, with its lower
    // edge on the title's upper one.
    EXPECT_EQ(rectangle(tip), CRect(CPoint(work.right - 60, work.bottom - 16 - 87), CSize(60, 87)));
    robot.move(inList(title.left + 2, title.top + 2));
    EXPECT_TRUE(tip.IsWindowVisible());
    robot.move(inList(title.left - 2, title.top + 2));
    EXPECT_FALSE(tip.IsWindowVisible());
}

TEST_F(Tips, NoEmptyPictureIsShown) {
    addPage(90, 90);
    CTitleTip tip;
    tip.Create(&list);
    // The document has one page, so index 7 finds none.
    tip.ShowImage(document, CRect(50, 40, 90, 60), 7);
    EXPECT_FALSE(tip.IsWindowVisible());
    for (const char* const step :
         {"HM::IPage::GetImage", "HM::IImage::GetImageInfo", "HM::IImage::Render", "HM::IDIB::GetBytes"}) {
        // One call at a time is made to fail on the way from the page to its pixels. The failure
        // is taken back before the next round, so that each step is tested alone.
        toolkit::failCall(step, E_FAIL);
        tip.ShowImage(document, CRect(50, 40, 90, 60), 0);
        toolkit::forgetCalls();
        EXPECT_FALSE(tip.IsWindowVisible()) << step;
        EXPECT_EQ(tip.GetCapture(), nullptr);
    }
}

TEST_F(Tips, TextStandsBesideThePointAndStaysOnTheScreen) {
    CImageToolTip tip;
    ASSERT_TRUE(tip.Create(&list));
    const auto show = [&](CPoint point) {
        robot.move(inList(point.x, point.y));
        tip.ShowText(point, u" File: \n \"Contract.png\" \n Width: 8.5\" (2550 pixels) ");
        ASSERT_TRUE(tip.IsWindowVisible());
        robot.idle();
    };
    show(CPoint(100, 80));
    // The text begins 12 pixels to the right of and 22 below the given point.
    EXPECT_EQ(rectangle(tip).TopLeft(), inList(112, 102));
    Robot::save(*robot.picture(), "text-tip");
    const SIZE size = Seen(tip).size();
    int ink = 0;
    for (int y = 0; y < size.cy; ++y)
        for (int x = 0; x < size.cx; ++x)
            ink += Seen(tip).pixel(x, y) != GetSysColor(COLOR_INFOBK);
    // Counts pixels that differ from the tip's background, since an empty tip would have the right
    // place and size too.
    EXPECT_GT(ink, 100);
    const CRect first = rectangle(tip);
    // While a text is up, another call changes nothing; the tip has to be hidden first, which is
    // why widthOf hides it after each measurement.
    tip.ShowText(CPoint(0, 0), u"Other");
    EXPECT_EQ(rectangle(tip), first);
    tip.HideTooltip();

    const auto widthOf = [&](LPCWSTR text) {
        tip.ShowText(CPoint(100, 80), text);
        const int width = rectangle(tip).Width();
        tip.HideTooltip();
        return width;
    };
    // If the ampersand were taken as the mark of an access key, it would not be drawn and both
    // names would be equally wide.
    EXPECT_GT(widthOf(u"R&D.png"), widthOf(u"RD.png")); // names are shown as they are

    // The work area ends one row too early for the tip below the point. It therefore goes above,
    // with its lower edge at 80, and begins at the point's own x of 100 instead of 112, so its
    // right edge is 12 further left.
    changeMachine([&](Machine& machine) { machine.workArea = {0, 0, first.right, first.bottom - 1}; });
    show(CPoint(100, 80));
    EXPECT_EQ(rectangle(tip).right, first.right - 12);
    EXPECT_EQ(rectangle(tip).bottom, inList(0, 80).y);
}

TEST_F(Tips, TextGoesWithThePointerOrWithTime) {
    CImageToolTip tip;
    tip.Create(&list);
    // Looks every 50 units whether the tip is gone, so the result may be up to one step too long,
    // which the tolerance of 60 allows for. The limit of 10000 ends the loop if the tip stays.
    const auto shownFor = [&] {
        const Moment start = robot.time();
        while (tip.IsWindowVisible() && robot.time() < start + 10000)
            robot.pass(50);
        return robot.time() - start;
    };
    robot.move(inList(100, 80));
    tip.ShowText(CPoint(100, 80), u"Text");
    EXPECT_NEAR(double(shownFor()), 6500, 60);

    tip.ShowText(CPoint(100, 80), u"Text");
    robot.pass(1000);
    EXPECT_TRUE(tip.IsWindowVisible());
    robot.move(inList(300, 200));
    // The tip need not vanish in the moment the pointer leaves, but must be gone within 250.
    EXPECT_LE(shownFor(), 250u);

    robot.move(inList(100, 80));
    tip.ShowText(CPoint(100, 80), u"Text");
    list.log.clear();
    // Unlike the title tip, this one keeps the click to itself: it closes and the list hears
    // nothing.
    robot.click(Seen(tip)); // on the tip itself
    EXPECT_FALSE(tip.IsWindowVisible());
    EXPECT_TRUE(list.log.empty());
}
