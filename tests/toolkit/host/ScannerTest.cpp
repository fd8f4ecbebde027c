// The simulated scanner obeys its values.
#include "toolkit/host/ChosenScanner.h"
#include "toolkit/host/HostObjects.h"

#include <gtest/gtest.h>

namespace {

// One inch square: a red left half and a dark grey right half.
std::shared_ptr<store::Picture> sheet() {
    const auto surface = platform::Surface::create(100, 100, platform::PixelFormat::Rgb32);
    for (int y = 0; y < 100; ++y)
        for (int x = 0; x < 100; ++x)
            surface->setPixel(x, y, x < 50 ? RGB(250, 0, 0) : RGB(100, 100, 100));
    return std::make_shared<store::Picture>(*surface, 100, 100);
}

constexpr COLORREF grey(int value) { return RGB(value, value, value); }

} // namespace

TEST(SimulatedScanner, EachValueShowsInThePicture) {
    // At 50 dots per inch the sheet fills 50 of the 100 columns: red up to 24, grey up to 49, then
    // the lid. Grey 100 becomes 100 + (178 - 128) = 150 when brighter and 128 + (100 - 128) * 64 /
    // 128 = 114 with less contrast. Turning right brings the left columns to the top, so (40, 10)
    // is red there.
    const struct {
        const char* what;
        ScanSettings settings;
        POINT at; // of 100 by 50 pixels, before turning
        COLORREF colour;
    } rows[] = {
        {"colour", {.colourMode = SCAN_COLOUR}, {10, 10}, RGB(250, 0, 0)},
        {"the lid beside the sheet", {}, {90, 10}, grey(255)},
        {"brighter", {.brightness = 178}, {40, 10}, grey(150)},
        {"less contrast", {.contrast = 64}, {40, 10}, grey(114)},
        {"black and white", {.colourMode = SCAN_BLACKWHITE}, {40, 10}, grey(0)},
        {"brightness moves the threshold",
         {.brightness = 178, .colourMode = SCAN_BLACKWHITE},
         {40, 10},
         grey(255)},
        {"red dropped", {.dropout = SCAN_DROPOUT_RED}, {10, 10}, grey(250)},
        {"turned right",
         {.orientation = SCAN_TURNRIGHT, .colourMode = SCAN_COLOUR},
         {40, 10},
         RGB(250, 0, 0)},
    };
    for (auto row : rows) {
        // The area counts 1200 units to the inch: 2400 by 1200 at 50 dots gives 100 by 50 pixels.
        row.settings.resolution = 50;
        row.settings.area = {0, 0, 2400, 1200};
        EXPECT_EQ(scanPixels(sheet().get(), row.settings).colourAt(row.at.x, row.at.y), row.colour)
            << row.what;
    }
}

TEST(SimulatedScanner, TheFeederGivesItsSheetsAndFailsWithoutAny) {
    const CComPtr<IHApplication> application = CreateHostApplication();
    ChosenScanner& scanner = ScannerOf(application);
    scanner.SetResolution(50);
    // Each call scans into a new document, so the count is that of one run; -1 stands for a run
    // that failed.
    const auto scannedPages = [&] {
        const CComPtr<IHDocument> document = CreateHostDocument(application);
        CComPtr<IWFHandler> workflow;
        document->GetWorkflowHost(&workflow);
        workflow->SelectStep(STEP_SCAN, nullptr, nullptr);
        return SUCCEEDED(workflow->Execute(EXECUTE_AND_WAIT)) ? StoreOf(document)->data.count() : -1;
    };
    EXPECT_EQ(scannedPages(), 1); // the empty glass
    scanner.SetPaperSource(SCAN_FEEDER);
    EXPECT_EQ(scannedPages(), -1);
    scanner.paper.assign(3, sheet());
    EXPECT_EQ(scannedPages(), 3);
    // The stack is not filled again, so a run leaves `paper` as it is; only this setting brings
    // the number from 3 to 1.
    scanner.SetFeeder(SCAN_FEED_ONE);
    EXPECT_EQ(scannedPages(), 1);

    // INT32_MAX added to 9000 does not fit into 32 bits; the call has to refuse such an area and
    // not wrap round.
    EXPECT_EQ(scanner.SetScanArea(9000, 0, INT32_MAX, 10), E_INVALIDARG);
    EXPECT_EQ(scanner.SetColorMode(SCAN_HALFTONE), E_INVALIDARG);
}

TEST(ChosenScanner, PaperThatFitsOnlyTheOtherWayIsTurned) {
    const CComPtr<IHApplication> application = CreateHostApplication();
    ChosenScanner& scanner = ScannerOf(application);
    ScanAbilities abilities = simulatedAbilities();
    // 14400 units are 12 inches, wide enough for 14031. The simulated glass is narrower, so
    // choosing it later swaps the sides to 9921 by 14031.
    abilities.glassWidth = 14400;
    scanner.choose({"large:0", "Large scanner"}, abilities);
    scanner.SetPaperSize(14031, 9921);
    scanner.chooseSimulated();
    SIZE paper{};
    scanner.GetPaperSize(&paper.cx, &paper.cy);
    EXPECT_EQ(std::pair(paper.cx, paper.cy), std::pair(9921, 14031));
}
