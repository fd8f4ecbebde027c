/*
 * Tests the list of programs that open files, the pixel helpers and the counting of library
 * starts. The programs come from desktop entries written to scratch folders, the pixels are read
 * back from a bitmap in memory, and the start test makes one library fail on purpose.
 */
#include "platform/gdi/Surface.h"
#include "tests/ScratchFolder.h"
#include "toolkit/support/AppUtils.h"
#include "toolkit/support/Calls.h"
#include "toolkit/support/PixelUtils.h"
#include "toolkit/support/StartUp.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>
#include <fstream>

namespace {

TEST(AppUtils, OffersAProgramThatWasInstalledMeanwhile) {
    const ScratchFolder home;
    const auto isOffered = [] {
        CStringArray paths;
        CAppUtils::GetFullAppExeNameList(paths);
        return std::count(paths.GetData(), paths.GetData() + paths.GetSize(), u"/bin/cat") > 0;
    };
    setenv("XDG_DATA_HOME", home.path().c_str(), 1);
    // Asked once before the entry exists, so the second answer shows that the first list was not
    // simply kept.
    EXPECT_FALSE(isOffered());
    std::filesystem::create_directory(home.path() + "/applications");
    std::ofstream(home.path() + "/applications/paint.desktop")
        << "[Desktop Entry]\nName=Paint\nExec=/bin/cat %f";
    EXPECT_TRUE(isOffered());
    unsetenv("XDG_DATA_HOME");
}

TEST(AppUtils, OffersTheDesktopsProgramsThatOpenFiles) {
    const ScratchFolder folder;
    const auto entry = [&](const char* name, const char* keys) {
        std::ofstream(folder.path() + "/" + name + ".desktop") << "[Desktop Entry]\n" << keys;
    };
    // Only c and d are to be offered: a wants a terminal, b's program does not exist, and 0 starts
    // its program through another.
    entry("a", "Name=Terminal editor\nExec=/bin/ls %F\nTerminal=true\nMimeType=image/bmp;");
    entry("b", "Name=Not installed\nExec=/nowhere/paint %F\nMimeType=image/bmp;");
    entry("c", "Name=Writer\nExec=/bin/cp %U\nMimeType=text/plain;");
    entry("d", "Name=Paint\nExec=\"/bin/cat\" %f\nMimeType=image/png;image/bmp;\n[Desktop Action]\nName=New");
    entry("0", "Name=In a sandbox\nExec=/bin/env --ignore-environment cat @@ %f @@\nMimeType=image/bmp;");
    toolkit::setPrograms(toolkit::readDesktopEntries(folder.path()));

    CStringArray paths;
    CAppUtils::GetFullAppExeNameList(paths);
    EXPECT_EQ(paths.GetSize(), 2);
    // The case of the extension does not matter, and the quotes and the %f in d's Exec are not
    // part of the path.
    EXPECT_TRUE(CAppUtils::GetTargetAppFromExtension(u".BMP") == u"/bin/cat");
    EXPECT_TRUE(CAppUtils::GetTargetAppFromExtension(u".tif").IsEmpty());
    EXPECT_TRUE(CAppUtils::GetFriendlyAppName(u"/bin/cat") == u"Paint");
    EXPECT_TRUE(CAppUtils::GetFriendlyAppName(u"/bin/ls") == u"ls");
    EXPECT_TRUE(CAppUtils::GetFriendlyAppName(u"/nowhere/paint").IsEmpty());
}

TEST(PixelUtils, MapsRectanglesAndSizesRows) {
    // Widths halve and heights double: x 30 lies 20 from the left edge and becomes 10, y 10
    // becomes 100 + 20 = 120.
    EXPECT_EQ(MapRect({10, 0, 110, 50}, {0, 100, 50, 200}, {30, 10, 110, 25}), CRect(10, 120, 50, 150));
    EXPECT_EQ(CalcRowBytes(32, 1, 4), 4);
    // 33 pixels of 1 bit need 5 bytes, rounded up to a multiple of 4; 9 pixels of 4 bits also need
    // 5, rounded up to a multiple of 2.
    EXPECT_EQ(CalcRowBytes(33, 1, 4), 8);
    EXPECT_EQ(CalcRowBytes(9, 4, 2), 6);
}

TEST(PixelUtils, AReducedPartIsDrawnAsGreyInkAndCanBeTinted) {
    // Two rows to be left out, then blocks of 2 x 2: full, half, empty, empty.
    const BYTE image[] = {0xFF, 0, 0, 0, 0xFF, 0, 0, 0, 0xE0, 0, 0, 0, 0xD0, 0, 0, 0};
    BYTE grey[8] = {};
    int rowBytes = 4;
    const auto reduce = [&](int top, int height) {
        return scale_tofit_to4bit(0, top, 8, height, image, 8, 4, 4, nullptr, grey, 4, height / 2, &rowBytes,
                                  nullptr);
    };
    EXPECT_NE(reduce(3, 2), 0);
    ASSERT_EQ(reduce(0, 4), 0);
    // Byte 4 starts the second row of blocks. The full block gives F; the half one has 2 of its 4
    // pixels set, 7.5 of 15, which rounds up to 8.
    EXPECT_EQ(grey[4], 0xF8);

    CDC context;
    CBitmap bitmap;
    context.CreateCompatibleDC(nullptr);
    bitmap.CreateBitmap(4, 1, 1, 32, nullptr);
    CBitmap* const former = context.SelectObject(&bitmap);
    // Draws the second row alone. Ink F comes out black and 0 white, so 8 becomes 255 - 8 * 17 =
    // 119.
    CBinaryDIB({0, 0, 4, 2}, grey, 4, CBinaryDIB::WhiteToBlack).Draw(&context, {0, 1, 4, 2}, {0, 0, 4, 1});
    const auto shown = platform::surfaceOf(bitmap);
    CBrush yellow(RGB(255, 255, 0));
    {
        const CSaveClipRgn saved(&context);
        context.SelectObject(&yellow);
        // The clip ends before column 3, which therefore stays white, while yellow takes the blue
        // out of the columns before it.
        context.IntersectClipRect(0, 0, 3, 1);
        DrawCopyRect(&context, {0, 0, 4, 1});
    }
    EXPECT_EQ(shown->pixel(0, 0), RGB(0, 0, 0));
    EXPECT_EQ(shown->pixel(1, 0), RGB(119, 119, 0));
    EXPECT_EQ(shown->pixel(2, 0), RGB(255, 255, 0));
    EXPECT_EQ(shown->pixel(3, 0), RGB(255, 255, 255));
    // The bitmap is destroyed before the context, so it must no longer be selected there.
    context.SelectObject(former);
}

TEST(StartUp, AFailedStartIsNotCountedAndItsStopIsHarmless) {
    void* locations = CreateDefaultLocationId();
    EXPECT_TRUE(SetDefaultLocationW(u"/lib/VESKO.INI", LOCATION_IMAGEBLOCK_INI, locations, false));
    EXPECT_TRUE(toolkit::defaultLocation(LOCATION_IMAGEBLOCK_INI) == u"/lib/VESKO.INI");
    toolkit::failCall("InitFormatter", E_OUTOFMEMORY);
    EXPECT_EQ(L_InitVesko(locations), 0);
    EXPECT_EQ(InitFormatter(), E_OUTOFMEMORY);
    EXPECT_EQ(toolkit::startedLibraries(), (toolkit::StartedLibraries{1, 1, 0}));

    FreeDefaultLocationId(locations);
    // This start failed, so its stop must leave the count at 0 and not take it lower.
    QuitFormatter();
    L_QuitVesko();
    EXPECT_EQ(toolkit::startedLibraries(), toolkit::StartedLibraries{});
    // The freed id is passed on purpose and must be refused.
    EXPECT_FALSE(SetDefaultLocationW(u"x", LOCATION_IMAGEBLOCK_INI, locations, false));
    toolkit::forgetCalls();
}

} // namespace
