// What the image view shows of a page: its size and place, the tints of zones, and what a host adds.
#include "tests/controls/imageviewer/ImageViewRig.h"

#include "controls/imageviewer/ZoneHandler.h"
#include "platform/core/Machine.h"
#include "platform/user/System.h"

namespace {

constexpr COLORREF white = RGB(255, 255, 255), red = RGB(255, 0, 0);

// There is no frame in the fixture: the tests need clients of different sizes, so each makes its
// own after the pages or the machine are set up.
struct ImgRenderTest : ImageViewTest {
    // Setting the factor alone moves nothing. UpdateScaling works out the size and the place from
    // it, and idle() lets the view paint before pixels are read.
    void show(ViewFrame& frame, int factor) {
        frame.view->m_render.SetScaleFactor(factor);
        frame.view->UpdateScaling();
        frame.view->InvalidateView();
        robot.idle();
    }
    // A pixel of the page, by its place on the scaled image.
    COLORREF at(const ViewFrame& frame, int x, int y) {
        // Pending painting is finished first, so a test may read right after an edit. The
        // conversion adds the page's offset and scrolling; points outside the page, such as -1,
        // are allowed.
        robot.idle();
        CPoint point(x, y);
        frame.view->ViewLPToDP(point);
        return Seen(*frame.view).pixel(point.x, point.y);
    }
};

TEST_F(ImgRenderTest, ScaledSizeAndPlace) {
    // Every case keeps a margin of 5 pixels on each side, so the room for the page is the client
    // less 10.
    const struct {
        SIZE image, client;
        int factor;
        // The first case: 510 - 10 = 500 pixels for a height of 2000 give 0.25. In the last one a
        // width of 90 would make the page 95 high, too much for 95 with margins, so a bar of 17
        // pixels appears: 100 - 17 - 10 = 73 gives 0.73.
        double scale;
        // Fractions are cut off: 20 x 0.28 = 5.6 becomes 5, and 106 x 0.73 = 77.38 becomes 77.
        SIZE size;
        // The page is centred in the room that scroll bars leave: (510 - 250) / 2 = 130. At full
        // size the third case has a horizontal bar, so (200 - 17 - 20) / 2 gives 81 and not 90.
        POINT offset;
    } cases[] = {
        {{1000, 2000}, {510, 510}, IVC_FIT_IN_WINDOW, 0.25, {250, 500}, {130, 5}},
        {{100, 20}, {39, 200}, IVC_FIT_HORZ, 0.28, {28, 5}, {5, 97}}, // never rounded up
        {{100, 20}, {39, 200}, IVC_FIT_100, 1, {100, 20}, {5, 81}},   // less high by a scroll bar
        {{400, 400}, {510, 510}, IVC_FIT_75, 0.75, {300, 300}, {105, 105}},
        {{400, 400}, {510, 510}, IVC_FIT_25, 0.25, {100, 100}, {205, 205}},
        {{100, 200}, {410, 410}, IVC_FIT_VERT, 2, {200, 400}, {105, 5}},
        {{100, 100}, {8, 100}, IVC_FIT_HORZ, 1, {100, 100}, {5, 5}}, // no room to fit it into
        // It would fit without the bar that it needs: it stays as small as beside the bar.
        {{100, 106}, {100, 95}, IVC_FIT_HORZ, 0.73, {73, 77}, {5, 9}},
    };
    for (const auto& c : cases) {
        Pages one;
        one.add(c.image.cx, c.image.cy);
        ViewFrame frame(c.client);
        frame.attach(one);
        show(frame, c.factor);
        const CImgRender& render = frame.view->m_render;
        const std::string what = std::to_string(c.image.cx) + ", factor " + std::to_string(c.factor);
        EXPECT_EQ(render.GetScaleRatio().fScale, c.scale) << what;
        EXPECT_TRUE(render.GetScaledImageSize() == c.size)
            << what << ": " << render.GetScaledImageSize().cx << " x " << render.GetScaledImageSize().cy;
        EXPECT_TRUE(render.GetImgOffset() == c.offset)
            << what << ": " << render.GetImgOffset().x << ", " << render.GetImgOffset().y;
    }
}

TEST_F(ImgRenderTest, TwipsAndPixels) {
    CRect rect(0, 0, 1440, 1440);
    ZoneHandler::ScaleRectFromTwips(rect, 300, 300, 0.33);
    // An inch is 1440 twips: 300 dots x 0.33 = 99 pixels.
    EXPECT_TRUE(rect == CRect(0, 0, 99, 99));
    rect = CRect(0, 0, 150, 150);
    ZoneHandler::ScaleRectToTwips(rect, 300, 300, 0.5);
    // The other way: 150 pixels at half size are 300 of the image, one inch.
    EXPECT_TRUE(rect == CRect(0, 0, 1440, 1440));
    // A resolution or scale of 0 can't be divided by; the rectangle comes back empty instead of
    // keeping its old value.
    ZoneHandler::ScaleRectToTwips(rect, 300, 0, 0);
    EXPECT_TRUE(rect == CRect());
    CPoint point(1000, -1000);
    CImageView::ScalePointFromTwips(point, 200, 200, 1);
    // 1000 x 200 / 1440 is 138.9. Adding a half and cutting off gives 139, but -138 on the
    // negative side, so the two are not mirror images.
    EXPECT_TRUE(point == CPoint(139, -138));
}

TEST_F(ImgRenderTest, ZonesTintThePage) {
    pages.add(300, 300);
    ViewFrame frame({400, 400});
    frame.attach(pages);
    show(frame, IVC_FIT_100);
    EXPECT_EQ(at(frame, 20, 290), white);
    EXPECT_EQ(at(frame, -1, 100), RGB(0, 0, 0)); // the line around it

    // Covers the pixels 200 to 250 by 50 to 150. It is drawn before the text zone so that the
    // latter ends up selected; the gap from 150 to 200 stays plain paper.
    pages.draw({2880, 720, 3600, 2160}, HM::ZT_IGNORE);
    pages.draw({720, 720, 2160, 2160}, HM::ZT_TEXT); // 50 to 150 pixels; selected, as the last change
    EXPECT_EQ(at(frame, 100, 120), RGB(255, 255, 237));
    EXPECT_EQ(at(frame, 225, 120), RGB(153, 153, 153)); // ignored
    EXPECT_EQ(at(frame, 70, 50), RGB(153, 81, 51));     // the outline of text
    EXPECT_EQ(at(frame, 180, 120), white);

    // Number 5 is the tint of a selected text zone. A new mask doesn't repaint by itself, so the
    // view is invalidated.
    frame.view->m_render.SetMask(5, RGB(255, 0, 0));
    EXPECT_EQ(frame.view->m_render.GetMask(5), RGB(255, 0, 0));
    frame.view->InvalidateView();
    EXPECT_EQ(at(frame, 100, 120), RGB(255, 76, 76));

    pages.editor()->SetBackground(0, 1); // nothing outside the zones is processed: it turns grey
    robot.idle();
    EXPECT_EQ(at(frame, 20, 290), RGB(153, 153, 153));

    frame.view->m_render.m_bZonesVisible = FALSE;
    frame.view->InvalidateView();
    // This was on the outline of the text zone. With zones hidden the outline is gone, and the
    // grey of the background covers their places as well.
    EXPECT_EQ(at(frame, 100, 50), RGB(153, 153, 153));
    frame.view->SetHighlightRect(CRect(20, 200, 40, 220)); // of a host that points at something
    EXPECT_NE(at(frame, 30, 210), RGB(153, 153, 153));
    // The right edge, 40, is outside the highlight, so 41 keeps the grey.
    EXPECT_EQ(at(frame, 41, 210), RGB(153, 153, 153));
}

TEST_F(ImgRenderTest, TintTables) {
    // The tables need neither a window nor a document.
    CImgRender render;
    EXPECT_EQ(render.GetMask(5), RGB(255, 255, 229));
    // A number without a tint gives 0; the call below writes at -1, which must do no harm.
    EXPECT_EQ(render.GetMask(16), COLORREF(0));
    render.SetMask(-1, red);
    // Maps the kind of a zone and a column to a number for GetMask. A kind or a column that has no
    // entry, such as 3 or column 5, gives 0.
    const struct {
        int type, column, tint;
    } cases[] = {{HM::ZT_TABLE, ZPID_NORMALLINE, 2},
                 {HM::ZT_TEXT, ZPID_SELECTED, 5},
                 {3, ZPID_SELECTED, 0},
                 {HM::ZT_TEXT, 0, 0},
                 {HM::ZT_TEXT, 5, 0},
                 {HM::ZT_IGNORE, ZPID_NORMAL, 4}};
    for (const auto& c : cases)
        EXPECT_EQ(CImgRender::GetZoneColor(c.type, c.column), c.tint) << c.type << " " << c.column;
}

// A part that is painted alone looks as it does within the whole, at every size: nothing jumps while a person
// works on it.
TEST_F(ImgRenderTest, PartsMatchTheWhole) {
    // Less than 8 apart in each colour counts as the same.
    const auto alike = [](COLORREF one, COLORREF other) { // but for the rounding of its arithmetic
        return std::abs(GetRValue(one) - GetRValue(other)) < 8 &&
               std::abs(GetGValue(one) - GetGValue(other)) < 8 &&
               std::abs(GetBValue(one) - GetBValue(other)) < 8;
    };
    // Both directions are covered: large pages are reduced and the tiny ones enlarged.
    const struct {
        SIZE image;
        int factor;
    } cases[] = {{{900, 1100}, IVC_FIT_IN_WINDOW}, {{900, 1100}, IVC_FIT_HORZ}, {{900, 1100}, IVC_FIT_75},
                 {{37, 51}, IVC_FIT_HORZ},         {{23, 20}, IVC_FIT_VERT},    {{1000, 700}, IVC_FIT_25}};
    for (const auto& c : cases) {
        const auto surface = platform::Surface::create(c.image.cx, c.image.cy, platform::PixelFormat::Rgb32);
        // A picture that shows the smallest shift. One pixel changes red by just 7, which alike()
        // would accept, but blue flips between 0 and 255 every three pixels, and that stands out.
        for (int y = 0; y < c.image.cy; ++y)
            for (int x = 0; x < c.image.cx; ++x)
                surface->setPixel(x, y, RGB(x * 7 % 256, y * 5 % 256, (x / 3 + y / 3) % 2 * 255));
        Pages one;
        one.model().insert(-1, {one.model().newPage(std::make_shared<store::Picture>(*surface, 100, 100))});
        ViewFrame frame({340, 420});
        frame.attach(one);
        show(frame, c.factor);
        // Pages higher than the window are also tested away from their top.
        frame.view->SendMessage(WM_VSCROLL, SB_LINEDOWN);
        robot.idle();
        const auto whole = Seen(*frame.view).picture();
        // A block in the middle, a column one pixel wide, and a strip along the top that takes in
        // the margin.
        for (const CRect part : {CRect(101, 77, 190, 130), CRect(33, 201, 34, 300), CRect(0, 0, 340, 9)}) {
            // The image is scaled anew for this part alone.
            frame.view->m_render.InitImgRendering(HM::IP<HM::IDocument>(one.model().object), 0);
            frame.view->UpdateScaling();
            // Drops whatever the steps above have invalidated; otherwise the whole window would be
            // painted again and the part would not be tested alone.
            frame.view->ValidateRect(nullptr);
            frame.view->InvalidateRect(part);
            robot.idle();
            const auto now = Seen(*frame.view).picture();
            int different = 0;
            // The whole window is compared, so the surroundings of the part must be untouched too.
            for (int y = 0; y < now->height; ++y)
                for (int x = 0; x < now->width; ++x)
                    different += !alike(now->pixel(x, y), whole->pixel(x, y));
            EXPECT_EQ(different, 0) << c.image.cx << " x " << c.image.cy << ", factor " << c.factor;
        }
    }
}

// ---- the host takes part ----

TEST_F(ImgRenderTest, HostDrawsZonesItself) {
    pages.add(300, 300);
    pages.draw({720, 720, 2160, 2160});
    pages.draw({2880, 720, 3600, 2160});
    ViewFrame frame({400, 400});
    frame.attach(pages);
    // Without this the host gets no drawing notices.
    frame.view->m_render.m_bCustomDraw = TRUE;
    std::string stages;
    frame.customDraw = [&](const NMIVCCUSTOMDRAW& notice) -> LRESULT {
        const int item = int(notice.nmcd.dwItemSpec);
        // The low word tells before (1) from after (2), for the page and for zones alike. The item
        // is -1 for the page as a whole, else the position of the zone.
        stages += std::to_string(notice.nmcd.dwDrawStage & 0xFFFF) + ":" + std::to_string(item) + " ";
        // 0 leaves the drawing to the view.
        if (notice.nmcd.dwDrawStage != CDDS_ITEMPREPAINT || item != 0)
            return 0;
        // A zone without corners cut out is one rectangle, so pRects can be used as a single RECT.
        EXPECT_EQ(notice.nRects, 1);
        CDC::FromHandle(notice.nmcd.hdc)->FillSolidRect(notice.pRects, red);
        return 1;
    };
    show(frame, IVC_FIT_100);
    // Zone 0 gets no "2:0": the host answered 1 for it, which skips the view's drawing and the
    // notice after it. Zone 1 gets both.
    EXPECT_EQ(stages, "1:-1 1:0 1:1 2:1 2:-1 ");
    EXPECT_EQ(at(frame, 100, 120), red);
    EXPECT_EQ(at(frame, 50, 120), red); // no outline either

    // Nothing of ours.
    frame.customDraw = [&](const NMIVCCUSTOMDRAW& notice) -> LRESULT {
        // The host fills the area once, before anything else, and answers 1 throughout. The blue
        // that remains inside zone 1 shows that the view adds nothing on top.
        if (notice.nmcd.dwDrawStage == CDDS_PREPAINT)
            CDC::FromHandle(notice.nmcd.hdc)->FillSolidRect(&notice.nmcd.rc, RGB(0, 0, 255));
        return 1;
    };
    frame.view->InvalidateView();
    EXPECT_EQ(at(frame, 225, 120), RGB(0, 0, 255));
}

// A host may do anything while it draws.
TEST_F(ImgRenderTest, HostTakesThePageAway) {
    pages.add(300, 300);
    pages.draw({720, 720, 2160, 2160});
    pages.draw({2880, 720, 3600, 2160});
    // Detaching the document, destroying the window, changing the scale and painting again, each
    // from within the view's own painting. To get through without a crash is the main demand.
    const std::function<void(ViewFrame&)> deeds[] = {
        [](ViewFrame& frame) { frame.view->SetHollowmere({}); },
        [](ViewFrame& frame) { frame.DestroyWindow(); },
        [](ViewFrame& frame) {
            frame.view->m_render.SetScaleFactor(IVC_FIT_25);
            frame.view->UpdateScaling();
        },
        [](ViewFrame& frame) { frame.view->RedrawWindow(nullptr, nullptr, RDW_INVALIDATE | RDW_UPDATENOW); },
    };
    for (const auto& deed : deeds)
        for (const DWORD stage : {CDDS_PREPAINT, CDDS_ITEMPREPAINT, CDDS_ITEMPOSTPAINT, CDDS_POSTPAINT}) {
            // A new frame for each pair of deed and stage, because a deed may have ended the
            // window. The pages are shared, as no deed changes them.
            ViewFrame frame({400, 400});
            frame.attach(pages);
            frame.view->m_render.m_bCustomDraw = TRUE;
            bool done = false;
            frame.customDraw = [&](const NMIVCCUSTOMDRAW& notice) -> LRESULT {
                // The flag is set before the deed runs. Painting again comes back to this stage,
                // and without the flag it would nest without end.
                if (notice.nmcd.dwDrawStage == stage && !std::exchange(done, true))
                    deed(frame);
                return 0;
            };
            robot.idle();
            // Shows that the stage was reached at all, so no pair passes by doing nothing.
            EXPECT_TRUE(done);
        }
}

TEST_F(ImgRenderTest, TheIconOfAZoneGrowsOnAFineScreen) {
    pages.add(300, 300);
    pages.draw({720, 720, 2880, 2880}, HM::ZT_PICTURE); // 50 to 200 pixels
    // The size at 96 dpi grows with the screen: at 144 dpi 18 x 1.5 = 27 and 23 x 1.5 = 34.5,
    // which becomes 35.
    const struct {
        int dpi;
        SIZE icon;
    } screens[] = {{96, {18, 23}}, {144, {27, 35}}, {192, {36, 46}}};
    for (const auto& [dpi, icon] : screens) {
        // Set before the frame exists, so the view is created on a screen of this resolution.
        platform::changeMachine([dpi = dpi](platform::Machine& facts) { facts.dpi = dpi; });
        ViewFrame frame({400, 400});
        frame.attach(pages);
        show(frame, IVC_FIT_100);
        const Seen window(*frame.view);
        const auto picture = window.picture();
        CPoint page;
        // Takes the page's origin from the view to the client area, to the screen and then to the
        // window's corner, so that the picture, taken once, can be indexed by page pixels.
        frame.view->ViewLPToDP(page);
        frame.view->ClientToScreen(&page);
        page -= CRect(window.rectangle()).TopLeft();
        // The colour of the zone is read once, at a point inside it but outside the searched area.
        const auto isZone = [&, zone = at(frame, 180, 180)](int x, int y) {
            return picture->pixel(page.x + x, page.y + y) == zone;
        };
        CRect seen;
        for (int y = 54; y < 150; ++y) // without outline and handles
            for (int x = 54; x < 120; ++x)
                if (!isZone(x, y))
                    seen |= CRect(x, y, x + 1, y + 1);
        // The union of all pixels that differ from the zone is the box around the icon.
        EXPECT_TRUE(seen.Size() == icon) << dpi << ": " << seen.Width() << " x " << seen.Height();
    }
}

// ---- reading order and progress ----

TEST_F(ImgRenderTest, NumbersInReadingOrder) {
    pages.add(400, 300);
    // Each zone is 100 pixels wide with 25 between neighbours, room for an arrow to be seen.
    for (int i = 0; i < 3; ++i)
        pages.draw({720 + i * 1800, 720, 2160 + i * 1800, 2160}); // 50 to 150, 175 to 275, 300 to 400
    ViewFrame frame({500, 400});
    frame.attach(pages);
    show(frame, IVC_FIT_100);
    // The person has clicked the last zone, then the first; zone 1 was left out.
    const std::vector<HM::IP<HM::IZone>> clicked{pages.zone(2), pages.zone(0)};
    // Column 162 lies in the middle of the gap. Row 100 is plain paper there, so any other colour
    // higher up belongs to an arrow.
    const auto between = [](const platform::Surface& surface) { // the first two zones
        for (int y = 45; y < 75; ++y)
            if (surface.pixel(162, y) != surface.pixel(162, 100))
                return true;
        return false;
    };
    const auto ink = [](const platform::Surface& surface, const CRect& where) {
        int count = 0;
        for (int y = where.top; y < where.bottom; ++y)
            for (int x = where.left; x < where.right; ++x)
                count += GetRValue(surface.pixel(x, y)) < 128;
        return count;
    };
    // Renders into a bitmap of its own rather than the window, so the page starts at 0, 0 and the
    // zones have the pixels given above.
    const auto labels = [&](bool arrows, bool reorder, const std::vector<HM::IP<HM::IZone>>& order) {
        CClientDC like(frame.view);
        CDC dc;
        CBitmap bitmap;
        dc.CreateCompatibleDC(&like);
        // Made from the window's context: a new memory context holds a monochrome bitmap, and one
        // made to match it would have no colours.
        bitmap.CreateCompatibleBitmap(&like, 400, 300);
        CBitmap* former = dc.SelectObject(&bitmap);
        CImgRender& render = frame.view->m_render;
        render.m_bArrowsVisible = arrows;
        render.m_bReorderMode = reorder;
        const CRect none;
        render.SetRenderArea(CRect(0, 0, 400, 300));
        render.UpdateZoneList(GetUserZones(frame.view->GetActivePage()), {}, &order, none);
        render.Render(&dc, nullptr);
        const auto surface = platform::surfaceOf(bitmap);
        std::string seen; // of each zone: the colour beside its number
        // The right edges of the zones. Two pixels inside, at row 56, is the background of the
        // label: red for a clicked zone, grey for another, anything else for no label.
        for (const int right : {150, 275, 400}) {
            const COLORREF colour = surface->pixel(right - 2, 56);
            seen += colour == red ? 'r' : colour == ::GetSysColor(COLOR_BTNFACE) ? 'g' : '-';
        }
        seen += between(*surface) ? " arrow" : "";
        if (arrows) { // the numbers begin at 1
            dc.SelectStockObject(DEFAULT_GUI_FONT);
            // Draws a "1" for comparison on a free part of the page below the zones. The same
            // number of dark pixels as in the label of the first zone means the same digit.
            dc.FillSolidRect(0, 200, 100, 50, ::GetSysColor(COLOR_BTNFACE));
            dc.SetTextColor(RGB(0, 0, 0));
            dc.DrawText(u"1", CRect(0, 200, 100, 250), DT_SINGLELINE | DT_CENTER | DT_VCENTER);
            EXPECT_EQ(ink(*surface, {125, 52, 150, 75}),
                      ink(*platform::surfaceOf(bitmap), {0, 200, 100, 250}));
        }
        // The bitmap must not be selected any more when it is destroyed at the end of the lambda.
        dc.SelectObject(former);
        return seen;
    };
    EXPECT_EQ(labels(false, false, clicked), "---");
    EXPECT_EQ(labels(true, false, {}), "ggg arrow");
    // The arrow from zone 2 back to zone 0 crosses the gap that is looked at; zone 1 keeps a grey
    // number.
    EXPECT_EQ(labels(false, true, clicked), "rgr arrow");
    EXPECT_EQ(labels(false, true, {pages.zone(2)}), "ggr"); // arrows join only the clicked ones
}

TEST_F(ImgRenderTest, ProgressTurnsThePageYellow) {
    pages.add(300, 300);
    ViewFrame frame({400, 400});
    frame.attach(pages);
    show(frame, IVC_FIT_100);
    // Set directly on the renderer, which doesn't repaint, hence the call to InvalidateView.
    frame.view->m_render.m_bShowProgress = TRUE;
    frame.view->m_render.m_nProgress = 50;
    frame.view->InvalidateView();
    // Half of 300 rows are yellow: row 149 is the last of them and row 150 the first that is still
    // white.
    EXPECT_EQ(at(frame, 100, 149), RGB(254, 254, 158));
    EXPECT_EQ(at(frame, 100, 150), white);
}

TEST_F(ImgRenderTest, AZoomScalesThePictureAnew) {
    const auto surface = platform::Surface::create(200, 200, platform::PixelFormat::Rgb32);
    // White on the left half, red on the right.
    for (int i = 0; i < 200 * 200; ++i)
        surface->setPixel(i % 200, i / 200, i % 200 < 100 ? white : red);
    pages.model().insert(-1, {pages.model().newPage(std::make_shared<store::Picture>(*surface, 100, 100))});
    ViewFrame frame({300, 300});
    frame.attach(pages);
    show(frame, IVC_FIT_100);
    EXPECT_EQ(at(frame, 75, 20), white);
    show(frame, IVC_FIT_50);
    // At half size pixel 75 shows column 150 of the image, which is red. A picture kept from full
    // size would still give white here.
    EXPECT_EQ(at(frame, 75, 20), red);
}

TEST_F(ImgRenderTest, TheRecommendedZoneIsFilledOnlyWhileZonesAreVisible) {
    pages.add(300, 300);
    pages.draw({720, 720, 2880, 2880});
    const HM::IP<HM::IZone> zone = pages.zone(0);
    // The view shows an empty page while the recommended zone comes from another document, so any
    // colour at 120, 120 is due to the recommendation and not to a zone of the page.
    Pages blank;
    blank.add(300, 300);
    ViewFrame frame({400, 400});
    frame.attach(blank);
    CImgRender& render = frame.view->m_render;
    render.SetRecommendedZone(zone);
    render.m_bShowRecommended = TRUE;
    for (const BOOL visible : {TRUE, FALSE}) {
        render.m_bZonesVisible = visible;
        show(frame, IVC_FIT_100);
        // The zone covers the pixels 50 to 200. Hiding the zones hides the recommendation too,
        // although m_bShowRecommended stays on.
        EXPECT_EQ(at(frame, 120, 120) != white, bool(visible));
        EXPECT_GT(GetGValue(at(frame, 120, 120)), 200) << "the paper stays light enough to read on";
    }
}

} // namespace
