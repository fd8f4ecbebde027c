// What real scanners do differently from SANE's virtual one.
#include "tests/toolkit/host/sane/FakeSane.h"
#include "toolkit/host/sane/SaneLibrary.h"

#include <gtest/gtest.h>

namespace {

using Option = FakeSane::Option;

constexpr SANE_Unit millimetres = SANE_UNIT_MM, pixels = SANE_UNIT_PIXEL;

std::unique_ptr<OpenScanner> openScanner(const ScanGoesOn& goesOn = [](int) { return true; }) {
    std::unique_ptr<OpenScanner> scanner;
    // The library is a temporary, so the scanner it opens has to work after the library is gone.
    // If opening fails, the pointer returned may be null.
    SaneLibrary().open({"fake:1", "Acme Scan 3"}, goesOn, scanner);
    return scanner;
}
ScanAbilities abilitiesOf(OpenScanner& scanner) {
    ScanAbilities abilities;
    EXPECT_EQ(scanner.tell(abilities), S_OK);
    return abilities;
}

Option texts(const char* name, std::vector<std::string> texts) { return {.name = name, .texts = texts}; }
// The lowest value and the step stay 0. Millimetres are fixed numbers, as 215.9 would otherwise
// lose its fraction; pixels are whole ones.
Option range(const char* name, SANE_Unit unit, double highest, double number) {
    return {.name = name, .unit = unit, .isFixed = unit == millimetres, .highest = highest, .number = number};
}

} // namespace

TEST(SaneLibrary, ListsScannersOnlyAndNamesTheMakerOnce) {
    // The maker is ACME and the model Acme Scan 3, so the maker's name is left out although the
    // case differs. The webcam is missing altogether.
    EXPECT_EQ(SaneLibrary().find({}), std::vector<FoundScanner>({{"fake:1", "Acme Scan 3"}}));
}

// The area ends with the paper, which is Letter before anybody has set it.
TEST(SaneScanner, AFeederTakesPaperUpToWhatItsSizeCanBeSetTo) {
    // The limits of br-x and br-y are those of the Letter sheet that is set, while page-width and
    // page-height go further. What the feeder can take must come from the latter.
    FakeSane sane({texts("source", {"ADF Front", "ADF Back", "ADF Duplex", "Card Front"}),
                   texts("mode", {"Color", "Line Art", "Grayscale", "Halftone"}),
                   {.name = "resolution", .lowest = 50, .highest = 600, .step = 1, .number = 600},
                   range("page-width", millimetres, 224, 215.9),
                   range("page-height", millimetres, 863, 279.4),
                   range("br-x", millimetres, 215.9, 215.9),
                   range("br-y", millimetres, 279.4, 279.4),
                   range("tl-x", millimetres, 215.9, 0),
                   range("tl-y", millimetres, 279.4, 0)});
    // The area can't go beyond the page height that is set. To reach 297 the scanner must raise
    // page-height first and then look at the limit of br-y again, which was 279.4.
    sane.changed = [&] { sane.option("br-y").highest = sane.option("page-height").number; };
    const auto scanner = openScanner();
    const ScanAbilities abilities = abilitiesOf(*scanner);
    // There is no flatbed among the names, and the card slot must not be taken for one.
    EXPECT_EQ(abilities.sources, SCAN_FEEDER);
    EXPECT_EQ(abilities.duplexModes, SCAN_FRONTONLY | SCAN_DUPLEXBOOK | SCAN_DUPLEXPAD);
    EXPECT_EQ(abilities.colourModes, SCAN_BLACKWHITE | SCAN_GREY | SCAN_COLOUR);
    // Sizes are in 1200ths of an inch: 224 mm / 25.4 * 1200 is 10583 when rounded, and 863 mm
    // gives 40772. The limit of br-x, 215.9 mm, would have given just 10200.
    EXPECT_EQ(abilities.feederWidth, 10583);
    EXPECT_EQ(abilities.feederHeight, 40772);

    ScanSettings settings{.source = SCAN_FEEDER, .duplex = SCAN_DUPLEXBOOK, .colourMode = SCAN_BLACKWHITE};
    scanner->set(settings);
    EXPECT_EQ(sane.option("source").text, "ADF Duplex");
    EXPECT_EQ(sane.option("mode").text, "Line Art");
    EXPECT_NEAR(sane.option("br-y").number, 297, 0.1); // A4
}

// It counts in pixels of the resolution, which is a list that depends on the source.
TEST(SaneScanner, ValuesFollowWhatAnotherOneHasChanged) {
    FakeSane sane({texts("source", {"Flatbed", "Automatic Document Feeder"}),
                   texts("mode", {"Gray", "Color"}),
                   {.name = "depth", .listed = {1, 16}, .number = 16},
                   {.name = "resolution", .isFixed = true, .listed = {75, 150, 300, 1200}, .number = 75},
                   range("tl-x", pixels, 637, 0),
                   range("tl-y", pixels, 877, 0),
                   range("br-x", pixels, 637, 637),
                   range("br-y", pixels, 877, 877),
                   {.name = "brightness", .lowest = -100, .highest = 100, .isActive = false},
                   {.name = "contrast", .lowest = 0, .highest = 100}});
    // At 75 dpi the width is 8.5 * 75 = 637.5, told as 637 pixels, and it grows with the
    // resolution. Choosing the feeder also replaces the list of resolutions, so the source has to
    // be set before the resolution, and the resolution before the area.
    sane.changed = [&] {
        const double dpi = sane.option("resolution").number;
        sane.option("br-x").highest = 8.5 * dpi;
        sane.option("br-y").highest = 11.7 * dpi;
        if (sane.option("source").text == "Automatic Document Feeder")
            sane.option("resolution").listed = {150, 200};
    };
    const auto scanner = openScanner();
    // 637 pixels at 75 dpi are 637 / 75 * 1200 = 10192.
    EXPECT_EQ(abilitiesOf(*scanner).glassWidth, 10192);
    ScanSettings settings{.source = SCAN_FEEDER, .resolution = 600, .brightness = 200, .contrast = 50};
    settings.area = {1200, 1200, 2400, 3600};
    scanner->set(settings);
    // The feeder's list has only 150 and 200, and 200 is the nearest to the 600 asked for.
    EXPECT_EQ(sane.option("resolution").number, 200);
    // The list offers 1 and 16 and no 8, so 16 has to stay.
    EXPECT_EQ(sane.option("depth").number, 16);
    // The area is given in 1200ths of an inch and set in pixels of the new resolution: 1200 / 1200
    // * 200 = 200 for the left edge, 3600 / 1200 * 200 = 600 for the lower one.
    EXPECT_EQ(sane.option("tl-x").number, 200);
    EXPECT_EQ(sane.option("br-y").number, 600);
    EXPECT_EQ(settings.brightness, 200) << "is left to be done on the picture, as it has no effect here";
    EXPECT_EQ(settings.contrast, 50) << "the scanner has no less than it usually has";
}

TEST(SaneScanner, EveryKindOfFrameBecomesASide) {
    // Each frame is two pixels wide. The bytes of a row may be more than these need, and -1 lines
    // means that the height isn't known beforehand.
    const auto format = [](SANE_Frame kind, int depth, int rowBytes, int lines, bool isLast = true) {
        return SANE_Parameters{kind, isLast, rowBytes, 2, lines, depth};
    };
    // Samples of 16 bits are laid out in the byte order of this machine, so the reader must treat
    // them as numbers and not pick a fixed byte.
    const auto samples = [](std::vector<uint16_t> values) {
        std::vector<uint8_t> bytes(2 * values.size());
        memcpy(bytes.data(), values.data(), bytes.size());
        return bytes;
    };
    using Bytes = std::vector<uint8_t>;
    // The expected rows are without padding: 1, 2, 0, 3, 4, 0 with three bytes a row leaves 1, 2,
    // 3, 4. Of 16 bits the upper eight stay, 0x1234 giving 0x12, and colours are turned from red,
    // green, blue to blue, green, red. In the last case the blue pass has a single row, so the
    // second rows of the others, the nines, are dropped.
    const struct {
        const char* what;
        std::vector<FakeSane::Frame> frames;
        int bits;
        Bytes rows;
    } rows[] = {
        {"ink", {{format(SANE_FRAME_GRAY, 1, 1, 2), {0x80, 0x40}}}, 1, {0x80, 0x40}},
        {"longer than foretold", {{format(SANE_FRAME_GRAY, 8, 2, 1), {1, 2, 3, 4}}}, 8, {1, 2, 3, 4}},
        {"of unknown length, padded",
         {{format(SANE_FRAME_GRAY, 8, 3, -1), {1, 2, 0, 3, 4, 0}}},
         8,
         {1, 2, 3, 4}},
        {"16 bits", {{format(SANE_FRAME_GRAY, 16, 4, 1), samples({0x1234, 0xFF00})}}, 8, {0x12, 0xFF}},
        {"colours", {{format(SANE_FRAME_RGB, 8, 6, 1), {1, 2, 3, 4, 5, 6}}}, 24, {3, 2, 1, 6, 5, 4}},
        {"16 bits a colour",
         {{format(SANE_FRAME_RGB, 16, 12, 1), samples({0x100, 0x200, 0x300, 0x400, 0x500, 0x600})}},
         24,
         {3, 2, 1, 6, 5, 4}},
        {"three passes, the last one shorter",
         {{format(SANE_FRAME_GREEN, 8, 2, 2, false), {2, 5, 9, 9}},
          {format(SANE_FRAME_RED, 8, 2, 2, false), {1, 4, 9, 9}},
          {format(SANE_FRAME_BLUE, 8, 2, 2), {3, 6}}},
         24,
         {3, 2, 1, 6, 5, 4}},
    };
    for (const auto& row : rows) {
        // A scanner without any options must open and deliver, too.
        FakeSane sane({});
        sane.frames.assign(row.frames.begin(), row.frames.end());
        const auto scanner = openScanner();
        ScannedSide side;
        EXPECT_EQ(scanner->beginSide(), S_OK) << row.what;
        EXPECT_EQ(scanner->readSide(side), S_OK) << row.what;
        EXPECT_EQ(side.bits, row.bits) << row.what;
        // The buffer has the size that the side itself tells, so a wrong width or height shows up
        // in the comparison.
        Bytes read(side.rowBytes() * size_t(side.size.cy));
        EXPECT_TRUE(side.rows.read(0, read)) << row.what;
        EXPECT_EQ(read, row.rows) << row.what;

        // The next start drops the frame that was read and succeeds with this empty one. Only
        // sane_read then answers that there is no paper, so beginSide has to read something before
        // it can promise a side.
        sane.frames.push_back({format(SANE_FRAME_GRAY, 8, 2, 1), {}});
        EXPECT_EQ(scanner->beginSide(), SCAN_E_NOPAPER) << "some drivers say so only when they are read";
    }
}

// Such as one that another computer shares, when that is switched off. Its driver crashes when it is asked.
TEST(SaneScanner, IsAskedForNothingElseWhenItHasGone) {
    FakeSane sane({{.name = "resolution", .lowest = 75, .highest = 600, .number = 300}});
    // 100 rows of two bytes are promised and just one is there, so the side can't be complete when
    // the scanner goes.
    sane.frames.push_back({{SANE_FRAME_GRAY, true, 2, 2, 100, 8}, {1, 2}});
    int signs = 0;
    // The first two questions are answered with yes, and from the third on with no.
    const auto scanner = openScanner([&](int) { return ++signs < 3; });
    ASSERT_EQ(scanner->beginSide(), S_OK);
    // From here reading gives success without bytes, and any use of an option fails the test. That
    // includes closing: the scanner is declared after the fake and destroyed before it.
    sane.isGone = true;
    ScannedSide side;
    EXPECT_EQ(scanner->readSide(side), E_ABORT);
}
