/*
 * Makes the picture that a scanner with given settings would deliver. The area is cut from the
 * sheet and brought to the scan's resolution; then dropout colour and tones are applied, the
 * colour mode is set, and the page is turned. Pixels from a real scanner enter at `finishedScan`
 * and take only the later steps.
 */
#include "toolkit/host/ScanSettings.h"

#include "toolkit/store/Picture.h"

#include <algorithm>
#include <array>

namespace {

// MulDiv rounds to the nearest: the A4 width of 9921 at 300 dpi is 2480.25 and gives 2480, the
// height of 14031 gives 3508.
int toPixels(LONG length, int dpi) { return MulDiv(length, dpi, SCAN_UNITS_PER_INCH); }

// What each value of a colour channel becomes.
std::array<uint8_t, 256> toneCurve(const ScanSettings& settings) {
    constexpr int middle = ScanSettings::middleLevel;
    // The automatic value is a marker far beyond the levels and must not enter the sum.
    const int shift = settings.brightness == SCAN_AUTOBRIGHTNESS ? 0 : settings.brightness - middle;
    const int contrast = settings.colourMode == SCAN_BLACKWHITE ? middle : settings.contrast;
    std::array<uint8_t, 256> curve;
    // Contrast spreads the values around the middle, then brightness shifts them. With contrast
    // 192 and brightness 138, 200 becomes 128 + 72 * 192 / 128 + 10 = 246. Both at 128 change
    // nothing.
    for (int value = 0; value < 256; ++value)
        curve[size_t(value)] =
            uint8_t(std::clamp(middle + (value - middle) * contrast / middle + shift, 0, 255));
    return curve;
}

// Under light of the dropout colour, ink of that colour looks like paper.
store::Pixels exposed(const store::Pixels& pixels, const ScanSettings& settings) {
    const bool drops = settings.colourMode != SCAN_COLOUR && settings.dropout != SCAN_DROPOUT_NONE;
    const store::Pixels seen = pixels.inDepth(drops || settings.colourMode == SCAN_COLOUR ? 32 : 8);
    const auto curve = toneCurve(settings);
    if (!seen || (!drops && curve == toneCurve({}))) // as mostly: the scanner has done it
        return seen;
    const size_t channels = seen.depth() == 8 ? 1 : 3, rowBytes = channels * size_t(seen.width());
    std::vector<uint8_t> rows(rowBytes * size_t(seen.height()));
    seen.toRows(rows.data(), rowBytes);
    if (drops) {
        // The channels lie in the order blue, green, red. Under red light a pixel of 30, 30, 240
        // becomes 240 in all three, nearly white.
        const size_t lit = settings.dropout == SCAN_DROPOUT_BLUE    ? 0
                           : settings.dropout == SCAN_DROPOUT_GREEN ? 1
                                                                    : 2;
        for (size_t at = 0; at < rows.size(); at += channels)
            std::fill_n(&rows[at], channels, uint8_t(rows[at + lit]));
    }
    for (uint8_t& value : rows)
        value = curve[value];
    return store::Pixels::fromRows(rows.data(), {seen.width(), seen.height()}, int(channels) * 8, rowBytes);
}

store::Pixels inColourMode(const store::Pixels& pixels, const ScanSettings& settings) {
    const bool automatic = settings.brightness == SCAN_AUTOBRIGHTNESS;
    if (settings.colourMode == SCAN_BLACKWHITE)
        return automatic ? pixels.blackWhite() : pixels.inDepth(1);
    if (settings.colourMode == SCAN_GREY)
        return automatic ? pixels.evenlyLit() : pixels.inDepth(8);
    return pixels;
}

} // namespace

store::Pixels scanPixels(const store::Picture* sheet, const ScanSettings& settings) {
    const RECT& area = settings.area;
    // Even an empty area gives one pixel, so that there is something to scale to.
    const SIZE size{std::max(1, toPixels(area.right - area.left, settings.resolution)),
                    std::max(1, toPixels(area.bottom - area.top, settings.resolution))};
    constexpr uint8_t lid = 255;
    store::Pixels pixels = store::Pixels::fromRows(&lid, {1, 1}, 8, 1).part({0, 0, size.cx, size.cy});
    if (sheet) {
        // The cut is measured in the sheet's own resolution, not the scan's: a left edge of 1200
        // is pixel 150 on a sheet of 150 dpi.
        const POINT corner{toPixels(area.left, sheet->xDpi), toPixels(area.top, sheet->yDpi)};
        pixels = sheet->pixels()
                     .part({corner.x, corner.y, std::max(corner.x + 1, toPixels(area.right, sheet->xDpi)),
                            std::max(corner.y + 1, toPixels(area.bottom, sheet->yDpi))})
                     .scaled(size);
    }
    return finishedScan(pixels, settings);
}

store::Pixels finishedScan(const store::Pixels& pixels, const ScanSettings& settings) {
    // Expects a single flag: SCAN_UPRIGHT, 1, gives 0 quarters, SCAN_TURNRIGHT, 2, gives 1 and
    // SCAN_TURNLEFT, 8, gives 3.
    const int quarters = std::countr_zero(unsigned(settings.orientation)); // the flags go round to the right
    // Tones come before the colour mode, because black and white pixels have no levels left to
    // shift.
    return inColourMode(exposed(pixels, settings), settings).turned(quarters, false);
}
