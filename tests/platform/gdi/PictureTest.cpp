/*
 * Checks the picture side of the GDI layer by calling the public functions and then reading the
 * results back as pixels, handles or recorded print jobs. Most drawing goes to a small Canvas,
 * whose rows() gives one letter per pixel, so the expected picture can be written out as strings.
 * Some tests alter the machine's facts, such as its dpi or its printers, through changeMachine
 * before the calls that depend on them. The drag image and the list of print jobs are held outside
 * the tests and are read through dragImage() and printJobs(), so the order of calls within those
 * tests matters.
 */
#include "platform/gdi/ImageList.h"
#include "platform/gdi/Printer.h"

#include "platform/core/Machine.h"
#include "platform/core/Modules.h"
#include "platform/gdi/Gdiplus.h"
#include "platform/gdi/SolidFill.h"
#include "tests/platform/gdi/Canvas.h"

#include <gtest/gtest.h>

using namespace platform;

using Rows = std::vector<std::string>;

TEST(Png, KeepsEveryDepth) {
    // Width 33 goes one pixel past 32, so in a format with less than a byte per pixel the row ends
    // inside a byte, as it does for 1 and 7.
    for (PixelFormat format : allFormats)
        for (int width : {1, 7, 33}) {
            const auto surface = Surface::create(width, 3, format);
            // RGB keeps only the low byte of each product, so the colours wrap: for i = 9 red is
            // 279 - 256 = 23.
            for (int i = 0; i < width * 3; ++i)
                surface->setPixel(i % width, i / width, RGB(i * 31, i * 57, i * 91));
            const auto file = encodePng(*surface);
            const auto read = loadPng(file.data(), file.size(), true);
            ASSERT_TRUE(read);
            // An Rgb32 surface comes back as Rgb24; any other format must survive the round trip.
            EXPECT_EQ(read->format, format == PixelFormat::Rgb32 ? PixelFormat::Rgb24 : format);
            // The comparison is with what the surface holds, not with the colour passed to
            // setPixel, so a format that can't hold that colour exactly still has to match.
            for (int i = 0; i < width * 3; ++i)
                ASSERT_EQ(read->pixel(i % width, i / width), surface->pixel(i % width, i / width))
                    << int(format);
        }
}

TEST(Png, DamagedFilesAreRefused) {
    Canvas canvas(20, 20);
    const auto file = encodePng(*canvas.surface);
    // Every shorter length is tried, from no bytes at all to one byte too few.
    for (size_t size = 0; size < file.size(); ++size)
        EXPECT_FALSE(loadPng(file.data(), size)) << size << " bytes of " << file.size();
    for (size_t i = 0; i < file.size(); ++i) {
        auto changed = file;
        // One flipped bit is enough: each PNG chunk carries a checksum over its type and data, so
        // even a change that leaves the compressed data readable has to be noticed.
        changed[i] ^= 0x10;
        EXPECT_FALSE(loadPng(changed.data(), changed.size())) << "byte " << i;
    }
    EXPECT_FALSE(loadPng("/nowhere/picture.png"));
}

namespace {

// Picture 0 gets red at its top left and green at its bottom right, picture 1 only blue at its top
// left. The caller owns the list and has to destroy it.
HIMAGELIST twoPictures() {
    Canvas strip(4, 2); // two pictures of 2 x 2; white is to be transparent
    for (const auto& [x, y, colour] :
         {std::tuple{0, 0, RGB(255, 0, 0)}, {1, 1, RGB(0, 255, 0)}, {2, 0, RGB(0, 0, 255)}})
        strip.surface->setPixel(x, y, colour);
    const HIMAGELIST images = ImageList_Create(2, 2, ILC_COLOR24 | ILC_MASK, 0, 3);
    // The result is the index of the first picture added. The strip is 4 wide and a picture 2, so
    // one call adds two, with indexes 0 and 1.
    EXPECT_EQ(ImageList_AddMasked(images, strip.bitmap, RGB(255, 255, 255)), 0);
    return images;
}

} // namespace

TEST(ImageList, DrawsWhatTheMaskShows) {
    const HIMAGELIST images = twoPictures();
    EXPECT_EQ(ImageList_GetImageCount(images), 2);
    Canvas canvas(5, 2);
    // On black the two ways of drawing can be told apart: where the mask hides the picture,
    // ILD_TRANSPARENT leaves the black and a given background colour replaces it.
    PatBlt(canvas.context, 0, 0, 5, 2, BLACKNESS);
    EXPECT_TRUE(ImageList_Draw(images, 0, canvas.context, 0, 0, ILD_TRANSPARENT));
    // A width and height of 0 mean the whole picture. ILD_NORMAL with white as background fills
    // the masked pixels, hence the '.' beside and below the blue one.
    EXPECT_TRUE(
        ImageList_DrawEx(images, 1, canvas.context, 3, 0, 0, 0, RGB(255, 255, 255), CLR_NONE, ILD_NORMAL));
    EXPECT_EQ(canvas.rows(), (Rows{"r##b.", "#g#.."}));
    // With two pictures, index 2 is the first one out of range.
    EXPECT_FALSE(ImageList_Draw(images, 2, canvas.context, 0, 0, ILD_NORMAL));

    IMAGELISTDRAWPARAMS part{};
    part.himl = images;
    part.hdcDst = canvas.context;
    part.x = 2;
    part.y = 0;
    // Drawing starts at pixel (1, 1) of picture 0, the green one, and puts it at (2, 0). Only one
    // pixel of the picture is left from there, so the blue neighbour at (3, 0) has to stay.
    part.xBitmap = part.yBitmap = 1;
    // The zeros from the initialisation would mean black here, not "no colour".
    part.rgbBk = part.rgbFg = CLR_NONE;
    EXPECT_TRUE(ImageList_DrawIndirect(&part));
    EXPECT_EQ(canvas.rows(), (Rows{"r#gb.", "#g#.."}));

    const HIMAGELIST copy = ImageList_Duplicate(images);
    EXPECT_TRUE(ImageList_Destroy(images));
    // A handle already destroyed must be refused, while the duplicate below lives on with both
    // pictures.
    EXPECT_FALSE(ImageList_Destroy(images));
    EXPECT_EQ(ImageList_GetImageCount(copy), 2);
    ImageList_Destroy(copy);
}

TEST(ImageList, PicturesGrowOnAFineScreen) {
    constexpr int side = 8;
    Canvas strip(side, side); // black, with a transparent margin of 2 pixels
    PatBlt(strip.context, 2, 2, 4, 4, BLACKNESS);
    const HIMAGELIST images = ImageList_Create(side, side, ILC_COLOR24 | ILC_MASK, 0, 1);
    ImageList_AddMasked(images, strip.bitmap, RGB(255, 255, 255));
    for (const int dpi : {96, 120, 144, 192}) {
        changeMachine([=](Machine& facts) { facts.dpi = dpi; });
        int width = 0, height = 0;
        ImageList_GetIconSize(images, &width, &height);
        EXPECT_EQ(width, side) << "the number stays";

        // The picture is 8, 10, 12 and 16 pixels wide at the four settings, so the canvas of 16
        // just holds the largest.
        const int grown = side * dpi / 96;
        Canvas canvas(2 * side, 2 * side);
        const RECT whole{0, 0, 2 * side, 2 * side};
        FillRect(canvas.context, &whole, HBRUSH(GetStockObject(GRAY_BRUSH)));
        // The grey is read back so that the checks below don't depend on the exact shade of the
        // stock brush.
        const COLORREF ground = canvas.surface->pixel(0, 0);
        EXPECT_TRUE(ImageList_Draw(images, 0, canvas.context, 0, 0, ILD_TRANSPARENT | ILD_DPISCALE));
        EXPECT_EQ(canvas.surface->pixel(grown / 2, grown / 2), RGB(0, 0, 0)) << dpi;
        // This point is black only if the picture really grew. At 120 dpi it is 10 * 5 / 8 = 6,
        // and the black of the unscaled picture ends at pixel 5.
        EXPECT_EQ(canvas.surface->pixel(grown * 5 / 8, grown * 5 / 8), RGB(0, 0, 0)) << dpi;
        EXPECT_EQ(canvas.surface->pixel(grown - 1, grown - 1), ground) << dpi;
        // Black on grey can only darken. A pixel brighter than the ground would mean that the
        // white of the transparent margin was mixed in while scaling.
        for (int i = 0; i < 4 * side * side; ++i)
            EXPECT_LE(GetRValue(canvas.surface->pixel(i % (2 * side), i / (2 * side))), GetRValue(ground))
                << dpi << ": the mask's white shows at the edge";
    }
    ImageList_Destroy(images);
}

TEST(ImageList, AFineScreenShowsTheLargerOriginal) {
    const auto usual = Surface::create(2, 2, PixelFormat::Rgb32),
               larger = Surface::create(4, 4, PixelFormat::Rgb32);
    // Whole words are written so that the top byte, the alpha, is opaque too. Every third pixel is
    // blue: in row 1 that is i = 6, giving "rrbr".
    for (int i = 0; i < 16; ++i)
        reinterpret_cast<uint32_t*>(larger->row(i / 4))[i % 4] = i % 3 ? 0xFFFF0000 : 0xFF0000FF;
    // No pattern is painted into the usual picture, so the rows expected below can come only from
    // the larger one.
    const HICON icon = addIcon(std::make_shared<Icon>(Icon{.picture = usual, .larger = larger}));
    const HIMAGELIST images = ImageList_Create(2, 2, ILC_COLOR32, 0, 1);
    ImageList_AddIcon(images, icon);
    changeMachine([](Machine& facts) { facts.dpi = 192; });
    const Rows drawn{"brrb", "rrbr", "rbrr", "brrb"};
    Canvas listed(4, 4), alone(4, 4);
    // At 192 dpi the 2 x 2 entry is drawn 4 x 4, exactly the size of the larger picture, so its
    // pixels must appear unscaled. DrawIconEx gets the same choice by asking for 4 x 4 outright.
    ImageList_Draw(images, 0, listed.context, 0, 0, ILD_TRANSPARENT | ILD_DPISCALE);
    EXPECT_EQ(listed.rows(), drawn);
    DrawIconEx(alone.context, 0, 0, icon, 4, 4, 0, nullptr, DI_NORMAL);
    EXPECT_EQ(alone.rows(), drawn);
    ImageList_Destroy(images);
    DestroyIcon(icon);
}

TEST(ImageList, ACursorWithoutAPictureIsNotTaken) {
    const HIMAGELIST images = twoPictures();
    const HICON cursor = addIcon(std::make_shared<Icon>(Icon{.cursor = true})); // as the system's
    // A refusal is -1, and the count must not have moved.
    EXPECT_EQ(ImageList_AddIcon(images, cursor), -1);
    EXPECT_EQ(ImageList_GetImageCount(images), 2);
    EXPECT_FALSE(DrawIconEx(Canvas(4, 4).context, 0, 0, cursor, 4, 4, 0, nullptr, DI_NORMAL));
    ImageList_Destroy(images);
    DestroyIcon(cursor);
}

TEST(ImageList, DragImageCanBeRead) {
    const HIMAGELIST images = twoPictures();
    // Moving needs a drag in progress, so this fails before ImageList_BeginDrag.
    EXPECT_FALSE(ImageList_DragMove(1, 1));
    ASSERT_TRUE(ImageList_BeginDrag(images, 1, 3, 4));
    EXPECT_FALSE(ImageList_BeginDrag(images, 1, 0, 0)) << "one at a time";
    ImageList_Destroy(images); // the drag has its own
    EXPECT_FALSE(dragImage().visible);
    // The image is shown only between DragEnter and DragLeave. A null window makes the positions
    // relative to the screen.
    ImageList_DragEnter(nullptr, 10, 20);
    ImageList_DragMove(11, 22);
    EXPECT_TRUE(dragImage().visible);
    POINT position, hotSpot;
    // The list handed out still has both pictures, though the original is destroyed and only
    // picture 1 is dragged. It belongs to the drag and isn't destroyed here.
    EXPECT_EQ(ImageList_GetImageCount(ImageList_GetDragImage(&position, &hotSpot)), 2);
    EXPECT_TRUE(position.x == 11 && position.y == 22 && hotSpot.x == 3 && hotSpot.y == 4);
    ImageList_DragLeave(nullptr);
    EXPECT_FALSE(dragImage().visible);
    // Only one drag can exist at a time, so it has to be ended before another test can begin one.
    ImageList_EndDrag();
    EXPECT_EQ(dragImage().images, nullptr);
}

TEST(Printer, PagesCanBeReadBack) {
    const HDC printer = CreateDC(nullptr, machine().defaultPrinter.c_str(), nullptr, nullptr);
    ASSERT_TRUE(printer);
    const DOCINFO document{sizeof document, u"Letter", nullptr, nullptr, 0};
    EXPECT_EQ(StartPage(printer), SP_ERROR) << "before the document";
    ASSERT_GT(StartDoc(printer, &document), 0);
    ASSERT_GT(StartPage(printer), 0);
    PatBlt(printer, 0, 0, 1, 1, BLACKNESS);
    EXPECT_GT(EndPage(printer), 0);
    EXPECT_GT(EndDoc(printer), 0);
    // The indexes 0 here and 1 below suppose that the list of jobs is empty when the test starts.
    const auto job = printJobs().at(0);
    EXPECT_EQ(job->state, PrintJob::State::Done);
    EXPECT_EQ(job->document, u"Letter");
    ASSERT_EQ(job->pages.size(), 1u);
    EXPECT_EQ(job->pages[0]->width, GetDeviceCaps(printer, PHYSICALWIDTH));
    // A page is recorded at its full physical size, but the context's origin is the corner of the
    // printable area. The pixel drawn at (0, 0) is therefore found at the offset, and the one to
    // its left is still paper.
    const int x = GetDeviceCaps(printer, PHYSICALOFFSETX), y = GetDeviceCaps(printer, PHYSICALOFFSETY);
    EXPECT_EQ(job->pages[0]->pixel(x, y), RGB(0, 0, 0));
    EXPECT_EQ(job->pages[0]->pixel(x - 1, y), RGB(255, 255, 255));

    changeMachine([](Machine& facts) { facts.printers[0].failure = PrinterFact::Failure::EndPage; });
    EXPECT_GT(StartDoc(printer, &document), 0);
    EXPECT_GT(StartPage(printer), 0);
    EXPECT_EQ(EndPage(printer), SP_ERROR);
    // The second document never reaches EndDoc. Deleting its context has to close the job as
    // aborted.
    DeleteDC(printer);
    EXPECT_EQ(printJobs().at(1)->state, PrintJob::State::Aborted);
    changeMachine([](Machine& facts) { facts.printers.clear(); });
    EXPECT_EQ(CreateDC(nullptr, u"Printer", nullptr, nullptr), nullptr);
}

TEST(Gdiplus, ArrowPointsAtItsEnd) {
    Canvas canvas(60, 21);
    Gdiplus::Pen pen(Gdiplus::Color(255, 255, 0, 0), 2);
    // The cap is 6 long and 4 wide in units of the pen's width. With a pen of 2 that is 12 by 8
    // pixels, so the head runs from x = 38 to its point at 50.
    const Gdiplus::AdjustableArrowCap cap(6, 4);
    pen.SetCustomEndCap(&cap);
    Gdiplus::Graphics graphics(canvas.context);
    // Drawing before GdiplusStartup must report the error, and the same pen and graphics must work
    // once it has been called.
    EXPECT_EQ(graphics.DrawLine(&pen, 5, 10, 50, 10), Gdiplus::GdiplusNotInitialized);
    ULONG_PTR token;
    const Gdiplus::GdiplusStartupInput input;
    ASSERT_EQ(Gdiplus::GdiplusStartup(&token, &input, nullptr), Gdiplus::Ok);
    graphics.SetSmoothingMode(Gdiplus::SmoothingModeAntiAlias);
    EXPECT_EQ(graphics.DrawLine(&pen, 5, 10, 50, 10), Gdiplus::Ok);
    // Counts the pixels of a column that aren't white, so the faint ones from smoothing count in
    // full.
    const auto thickness = [&](int x) {
        int count = 0;
        for (int y = 0; y < 21; ++y)
            count += canvas.surface->pixel(x, y) != RGB(255, 255, 255);
        return count;
    };
    EXPECT_EQ(canvas.surface->pixel(20, 10), RGB(255, 0, 0));
    EXPECT_LE(thickness(20), 3);
    // One pixel into the head its width is 8 * 11 / 12, about 7.3. At 42 it is about 5.3 and at 48
    // about 1.3, which the next check relies on.
    EXPECT_GE(thickness(39), 7) << "the head is 8 wide where it begins, 12 before its point";
    EXPECT_LT(thickness(48), thickness(42));
    EXPECT_EQ(thickness(51), 0);
    Gdiplus::GdiplusShutdown(token);
}

TEST(LoadImage, KeepsDepthAndMapsTheColoursOfAButton) {
    const HMODULE module = LoadLibrary(u"pictures.res.dll");
    ASSERT_TRUE(module);
    const auto load = [&](UINT flags) {
        return static_cast<HBITMAP>(LoadImage(module, MAKEINTRESOURCE(10), IMAGE_BITMAP, 0, 0, flags));
    };
    // The same bitmap is loaded in three ways: as stored, with the greys replaced by system
    // colours, and through CreateMappedBitmap, whose default map replaces black and white as well.
    // Red is in neither map and must stay.
    const HBITMAP plain = load(0), mapped = load(LR_LOADMAP3DCOLORS),
                  button = CreateMappedBitmap(module, 10, 0, nullptr, 0);
    BITMAP facts;
    EXPECT_EQ(GetObject(plain, sizeof facts, &facts), int(sizeof facts));
    // Without flags the bitmap keeps the 4 bits per pixel of the resource.
    EXPECT_TRUE(facts.bmWidth == 5 && facts.bmHeight == 1 && facts.bmBitsPixel == 4);
    const auto colours = [](HBITMAP bitmap) {
        std::vector<COLORREF> result;
        for (int x = 0; x < 5; ++x)
            result.push_back(surfaceOf(bitmap)->pixel(x, 0));
        return result;
    };
    const COLORREF black = 0, white = RGB(255, 255, 255), red = RGB(255, 0, 0);
    const auto& system = machine().colours;
    EXPECT_EQ(colours(plain), (std::vector{black, RGB(128, 128, 128), RGB(192, 192, 192), white, red}));
    EXPECT_EQ(colours(mapped),
              (std::vector{black, system[COLOR_BTNSHADOW], system[COLOR_BTNFACE], white, red}));
    EXPECT_EQ(colours(button), (std::vector{system[COLOR_BTNTEXT], system[COLOR_BTNSHADOW],
                                            system[COLOR_BTNFACE], system[COLOR_BTNHIGHLIGHT], red}));
    for (HBITMAP bitmap : {plain, mapped, button})
        DeleteObject(bitmap);
    EXPECT_EQ(LoadImage(module, MAKEINTRESOURCE(99), IMAGE_BITMAP, 0, 0, 0), nullptr);

    const auto cursor = static_cast<HCURSOR>(LoadImage(module, MAKEINTRESOURCE(11), IMAGE_CURSOR, 0, 0, 0));
    ASSERT_TRUE(cursor);
    EXPECT_TRUE(findIcon(cursor)->cursor && findIcon(cursor)->hotSpot.x == 1 &&
                findIcon(cursor)->resourceId == 11);
    Canvas canvas(4, 1);
    // With a size of 0 and no DI_DEFAULTSIZE the cursor is drawn in its own size.
    DrawIconEx(canvas.context, 0, 0, cursor, 0, 0, 0, nullptr, DI_NORMAL);
    // The '?' stands for a grey that has no letter, so the next line checks its value.
    EXPECT_EQ(canvas.rows(), Rows{"r?.."});
    EXPECT_EQ(canvas.surface->pixel(1, 0), RGB(127, 127, 127));
    EXPECT_TRUE(DestroyIcon(cursor));
    EXPECT_FALSE(DestroyIcon(cursor));
    FreeLibrary(module);
}

TEST(AlphaBlend, IsFoundByName) {
    const HMODULE library = LoadLibrary(u"msimg32.dll");
    ASSERT_TRUE(library);
    // The address found by name must be that of the function linked in directly.
    EXPECT_EQ(reinterpret_cast<void*>(GetProcAddress(library, "AlphaBlend")),
              reinterpret_cast<void*>(&AlphaBlend));
    FreeLibrary(library);
}

// Rows are widened and filled in blocks, with other code for short and for long ones.
TEST(Surface, RowsOfEveryLengthAreWidenedAndFilledExactly) {
    for (int width = 1; width <= 60; ++width) {
        const auto narrow = Surface::create(width, 1, PixelFormat::Rgb24);
        // The three channels stay 70 apart and end at 199 for x = 59, so nothing wraps, and a
        // swapped channel or a pixel read from the wrong place gives another colour.
        for (int x = 0; x < width; ++x)
            narrow->setPixel(x, 0, RGB(x, x + 70, x + 140));
        const auto wide = converted(*narrow, PixelFormat::Rgb32);
        for (int x = 0; x < width; ++x)
            ASSERT_EQ(wide->pixel(x, 0), RGB(x, x + 70, x + 140)) << width;

        Canvas canvas(width + 2, 3);
        PatBlt(canvas.context, 0, 0, width + 2, 3, WHITENESS);
        // Right and bottom are exclusive. One white pixel is left at each end of the filled rows
        // and a white row above, so a block written too far shows up.
        fillSolid(canvas.context, {1, 1, width + 1, 3}, RGB(255, 0, 0));
        const std::string filled = '.' + std::string(size_t(width), 'r') + '.';
        ASSERT_EQ(canvas.rows(), (Rows{std::string(size_t(width) + 2, '.'), filled, filled}));
    }
}
