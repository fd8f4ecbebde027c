// Single tiles of 100 x 120 pixels, looked at pixel by pixel.
#include "controls/thumbnails/TileDrawer.h"
#include "controls/thumbnails/TileLayoutMan.h"
#include "frame/pages/StatusImages.h"
#include "platform/core/Machine.h"
#include "platform/user/System.h"
#include "tests/controls/thumbnails/ThumbnailRig.h"

namespace {

constexpr COLORREF ground = RGB(10, 20, 30), paper = RGB(240, 240, 240), red = RGB(200, 0, 0);

// Draws one tile into the middle third of a 300 x 120 bitmap and reads the pixels back. Six tiles
// in a width of 300 make three columns, which decides where the marks of a drop lie.
struct Tile : testing::Test {
    Robot robot;
    LoadedLibrary library;
    Frame frame;
    CTileLayoutMan layout{100, 120, &frame};
    Pages pages{""};
    CDC dc;
    CBitmap bitmap;

    Tile() {
        dc.CreateCompatibleDC(nullptr);
        bitmap.CreateBitmap(300, 120, 1, 32, nullptr);
        dc.SelectObject(&bitmap);
        layout.SetAvailableWidth(300);
        layout.SetTileCount(6, 0);
    }
    // A red thumbnail, obtained by way of a document: the picture is appended as a new page, and
    // the image is fetched through the framework's side of the same document. Each call adds a
    // page, so the last index is the new one.
    HM::IP<HM::IImage> image(int width, int height) {
        const auto surface = platform::Surface::create(width, height, platform::PixelFormat::Rgb32);
        for (int y = 0; y < height; ++y)
            for (int x = 0; x < width; ++x)
                surface->setPixel(x, y, red);
        pages.model().insert(-1,
                             {pages.model().newPage(std::make_shared<store::Picture>(*surface, 100, 100))});
        HM::IP<HM::IDocument> document;
        GetFrameworkDocument(pages.host, document);
        HM::IP<HM::IImage> result;
        CSmrtPage(document, pages.model().data.count() - 1)
            .GetPage()
            ->GetImage(HM::IMG_THUMBNAIL, result.Out());
        return result;
    }
    // In the middle of the bitmap, on a plain ground.
    void draw(CTileDrawer& drawer, const HM::IP<HM::IImage>& image, bool active = true,
              bool overlayOnly = false) {
        // The ground is painted anew, so pixels of an earlier tile can't count for this one.
        dc.FillSolidRect(0, 0, 300, 120, ground);
        drawer.DrawTileToDC(image, &dc, CRect(100, 0, 200, 120), active, overlayOnly, false, 0);
    }
    // x and y count from the corner of the tile, which begins at 100 in the bitmap.
    COLORREF at(int x, int y) const { return platform::surfaceOf(bitmap)->pixel(100 + x, y); }
    // Mixes each channel and rounds to the nearest: `ground` under `red` with alpha 192 gives a
    // green of (0 * 192 + 20 * 63 + 127) / 255 = 5, where cutting off would give 4.
    static COLORREF blended(COLORREF below, COLORREF above, int alpha) {
        const auto mix = [&](int one, int other) {
            return (other * alpha + one * (255 - alpha) + 127) / 255;
        };
        return RGB(mix(GetRValue(below), GetRValue(above)), mix(GetGValue(below), GetGValue(above)),
                   mix(GetBValue(below), GetBValue(above)));
    }
    // The smallest rectangle with all pixels of a colour.
    CRect area(COLORREF colour) const {
        // Starts empty and stays so without a match. As a bounding box it doesn't tell whether
        // pixels inside it have other colours.
        CRect result;
        for (int y = 0; y < 120; ++y)
            for (int x = 0; x < 100; ++x)
                if (at(x, y) == colour)
                    result |= CRect(x, y, x + 1, y + 1);
        return result;
    }
};

TEST_F(Tile, PlacesOfItsParts) {
    CTileDrawer drawer(&dc, 100, 120, &layout, &frame);
    drawer.SetPageProperties(8);
    draw(drawer, image(200, 100));
    // The picture fits a square of 76, from 7 to 83. At 2:1 it becomes 76 x 38, and (76 - 38) / 2
    // = 19 pixels stay free above it, so it begins at 26.
    EXPECT_TRUE(area(red) == CRect(7, 26, 83, 64));
    EXPECT_EQ(at(5, 5), paper);
    EXPECT_EQ(at(84, 104), paper);
    // The paper ends at 84 across and 104 down. Its shadow lies 5 pixels further right and down,
    // and ends at 89 and 109.
    EXPECT_EQ(at(85, 50), GetSysColor(COLOR_3DDKSHADOW));
    EXPECT_EQ(at(89, 109), GetSysColor(COLOR_3DDKSHADOW));
    EXPECT_EQ(at(85, 9), ground);
    EXPECT_EQ(at(90, 110), ground);

    draw(drawer, image(100, 200));
    EXPECT_TRUE(area(red) == CRect(26, 7, 64, 83));

    drawer.SetDisplayProperties(false, false, true); // the page being viewed lies low
    draw(drawer, image(100, 200));
    // The tile moves by 5 pixels onto the place of its shadow: 26 becomes 31, and 7 becomes 12.
    EXPECT_TRUE(area(red) == CRect(31, 12, 69, 88));
    EXPECT_TRUE(area(GetSysColor(COLOR_3DDKSHADOW)).IsRectEmpty());
    EXPECT_EQ(at(9, 9), ground);

    draw(drawer, {});
    EXPECT_TRUE(area(ground) == CRect(0, 0, 100, 120));
}

// The frame and the box of the number are in the highlight colour when active and grey when not.
// The picture is tinted with the highlight colour in both cases, less strongly when inactive, and
// keeps its own colour without blending.
TEST_F(Tile, SelectionAndFocus) {
    const COLORREF blue = GetSysColor(COLOR_HIGHLIGHT), grey = GetSysColor(COLOR_BTNSHADOW);
    const struct {
        VARIANT_BOOL blending;
        bool active;
        COLORREF frame, picture;
    } cases[] = {
        {VARIANT_TRUE, true, blue, blended(red, blue, 79)},
        {VARIANT_TRUE, false, grey, blended(red, blue, 63)},
        {VARIANT_FALSE, true, blue, red},
    };
    CTileDrawer drawer(&dc, 100, 120, &layout, &frame);
    for (const auto& c : cases) {
        // The drawer exists already, so the test also demands that it doesn't hold on to the value
        // it found when it was made.
        frame.alphaBlend = c.blending;
        drawer.ResetTileProperties();
        // Focus, selection and viewing, in this order.
        drawer.SetDisplayProperties(true, true, false);
        drawer.SetPageProperties(1);
        draw(drawer, image(200, 100), c.active);
        EXPECT_EQ(at(5, 5), c.frame);
        EXPECT_EQ(at(60, 90), c.frame); // the box of the number
        EXPECT_EQ(at(40, 40), c.picture);
        EXPECT_EQ(at(6, 86), c.active ? grey : paper); // the focus
    }
}

TEST_F(Tile, AnIconForEachState) {
    CTileDrawer drawer(&dc, 100, 120, &layout, &frame);
    const auto picture = image(200, 100);
    // Maps the pixels of an icon to the first name it was seen under. Equal icons must have equal
    // names, and the count at the end rules out a name with two icons.
    std::map<std::vector<COLORREF>, std::string> seen;
    for (const bool viewed : {false, true})
        for (int status = 0; status <= 4; ++status)
            for (const bool proofed : {false, true}) {
                drawer.ResetTileProperties();
                drawer.SetDisplayProperties(false, false, viewed);
                drawer.SetStatusProperties(status, proofed, false);
                draw(drawer, picture);
                std::vector<COLORREF> icon;
                // A viewed tile lies 5 pixels further right and down, and its icon with it.
                for (int i = 0; i < STATUSIMAGE_WIDTH * 16; ++i)
                    icon.push_back(at((viewed ? 12 : 7) + i % STATUSIMAGE_WIDTH,
                                      (viewed ? 92 : 87) + i / STATUSIMAGE_WIDTH));
                // Proofing shows with status 1 and 2 and makes no difference with 0, 3 and 4. That
                // makes 3 + 2 * 2 = 7 icons, and 14 with those of viewed pages.
                const bool counts = status == 1 || status == 2;
                const std::string name =
                    std::to_string(status) + (proofed && counts ? "p" : "") + (viewed ? "v" : "");
                const auto [place, fresh] = seen.emplace(icon, name);
                EXPECT_EQ(place->second, name);
            }
    EXPECT_EQ(seen.size(), 14u);

    drawer.ResetTileProperties();
    draw(drawer, picture);
    // Kept now, because the next drawing replaces the tile. The reset has taken the status away,
    // so the place is still bare.
    const COLORREF without = at(46, 92);
    drawer.SetStatusProperties(1, false, true);
    draw(drawer, picture);
    EXPECT_EQ(without, paper);
    EXPECT_NE(at(46, 92), paper); // the bookmark, beside the state
}

TEST_F(Tile, MarksADrop) {
    CTileDrawer drawer(&dc, 100, 120, &layout, &frame);
    const COLORREF line = GetSysColor(COLOR_INFOBK), shade = blended(ground, red, 192);
    const auto picture = image(200, 100);
    // Marks are asked for at both ends of the tile.
    drawer.SetDDProperties(true, true);
    draw(drawer, picture); // nothing is being dragged: mere lines
    EXPECT_EQ(at(0, 60), line);
    EXPECT_EQ(at(99, 60), line);
    EXPECT_EQ(at(2, 60), ground);

    drawer.GenerateDDOverlay(image(100, 100)); // 96 pixels wide: 48 at either side
    draw(drawer, picture);
    // The line lies below the dragged picture and shows through it.
    EXPECT_EQ(at(0, 60), blended(line, red, 192));
    EXPECT_EQ(at(2, 60), shade);
    EXPECT_EQ(at(97, 60), shade);
    // 96 pixels in a height of 120 leave 12 above and below, so the shade runs from 12 to 107.
    EXPECT_EQ(at(2, 11), ground);
    EXPECT_EQ(at(2, 12), shade);
    EXPECT_EQ(at(2, 107), shade);
    EXPECT_EQ(at(2, 108), ground);

    draw(drawer, picture, true, true);
    // With the overlay alone there is no line beneath, so the shade begins at column 0 and covers
    // the leading 48 pixels.
    EXPECT_TRUE(area(shade) == CRect(0, 12, 48, 108));

    // One column now: the marks go to the top and bottom edges, and the 96 pixels lie across the
    // tile, from 2 to 98.
    layout.SetAvailableWidth(100);
    draw(drawer, picture);
    EXPECT_EQ(at(50, 2), shade);
    EXPECT_EQ(at(50, 118), shade);
    EXPECT_EQ(at(50, 119), line);
    draw(drawer, picture, true, true);
    EXPECT_TRUE(area(shade) == CRect(2, 0, 98, 48));
}

TEST_F(Tile, Progress) {
    CTileDrawer drawer(&dc, 100, 120, &layout, &frame);
    drawer.DrawTileToDC(image(100, 200), &dc, CRect(100, 0, 200, 120), true, false, true, 50);
    // At 50 percent, 38 of the 76 rows are tinted. The tint ends at 7 + 38 = 45, and the plain
    // picture goes on from there.
    EXPECT_TRUE(area(blended(red, RGB(255, 255, 68), 111)) == CRect(26, 7, 64, 45));
    EXPECT_TRUE(area(red) == CRect(26, 45, 64, 83));
}

// Whatever the system offers of it, the rest of the tile is drawn.
TEST_F(Tile, BlendingMayBeMissing) {
    // Loaded just to find its entry, which is kept for the end, since the loop changes the list of
    // modules that other tests rely on.
    const HMODULE loaded = LoadLibrary(u"msimg32.dll");
    const auto whole = platform::findModule(loaded);
    FreeLibrary(loaded);
    for (const bool installed : {false, true}) {
        // First the module is absent, then it is there by name alone.
        platform::removeModule(u"msimg32.dll");
        if (installed) {
            platform::Module module;
            module.name = u"msimg32.dll";
            platform::registerModule(std::move(module));
        }
        frame.alphaBlend = VARIANT_TRUE;
        // Made after the change, as the constructor is where the drawer finds out. A module that
        // is a mere name makes it switch the property off; with no module the property stays on,
        // and the picture is still left untinted.
        CTileDrawer drawer(&dc, 100, 120, &layout, &frame);
        EXPECT_EQ(frame.alphaBlend, installed ? VARIANT_FALSE : VARIANT_TRUE);
        drawer.SetDisplayProperties(false, true, false);
        draw(drawer, image(200, 100));
        EXPECT_EQ(at(5, 5), GetSysColor(COLOR_HIGHLIGHT));
        EXPECT_EQ(at(40, 40), red);
    }
    platform::registerModule(*whole); // other tests blend
}

TEST_F(Tile, PictureAndNumberToThePixel) {
    CTileDrawer drawer(&dc, 100, 120, &layout, &frame);
    const auto picture = image(92, 100);
    // Reads a strip of 4 x 16 pixels at the right end of the number's place. Were numbers aligned
    // at the left, the last 8 of 22228 would lie elsewhere than a single 8.
    const auto lastDigit = [&](int number) {
        drawer.SetPageProperties(number);
        draw(drawer, picture);
        std::vector<COLORREF> pixels;
        for (int i = 0; i < 4 * 16; ++i)
            pixels.push_back(at(79 + i % 4, 87 + i / 4));
        return pixels;
    };
    EXPECT_EQ(lastDigit(8), lastDigit(22228)); // both end at the right edge
    EXPECT_EQ(area(red).Width(), 70);          // 76 * 76 / 82, where 82.6 would give 69
}

} // namespace
