// What a scanner offers, the values that are set on it, and the picture that they make of a sheet. Lengths
// are 1/1200 inch, resolutions dots per inch, sets the flags of Scanner.h.
#pragma once

#include "toolkit/host/Scanner.h"

namespace store {
class Picture;
class Pixels;
} // namespace store

struct ScanSettings {
    static constexpr LONG maxLevel = 255, middleLevel = 128; // of brightness and contrast

    LONG source = SCAN_FLATBED;
    LONG feeder = SCAN_FEED_DEFAULT;
    LONG duplex = SCAN_FRONTONLY;
    LONG resolution = 300;
    LONG orientation = SCAN_UPRIGHT;
    LONG brightness = middleLevel;
    LONG contrast = middleLevel;
    LONG colourMode = SCAN_GREY;
    LONG dropout = SCAN_DROPOUT_NONE;
    LONG startMode = SCAN_START_DIRECT;
    VARIANT_BOOL keepInterface = VARIANT_FALSE;
    SIZE paperSize{9921, 14031}; // A4
    RECT area{0, 0, paperSize.cx, paperSize.cy};
};

// All are numbers, so that they can be kept as a text.
struct ScanAbilities {
    LONG sources = 0;
    LONG duplexModes = SCAN_FRONTONLY;
    LONG startModes = SCAN_START_DIRECT;
    LONG colourModes = SCAN_BLACKWHITE | SCAN_GREY;
    LONG resolutions = 0, lowestResolution = 0, highestResolution = 0;
    LONG hasBrightness = 0, hasContrast = 0;
    LONG glassWidth = 0, glassHeight = 0; // the largest paper
    LONG feederWidth = 0, feederHeight = 0;
};

// The sheet lies in the top left corner; beyond it, or without one, the white lid shows. Empty on failure.
store::Pixels scanPixels(const store::Picture* sheet, const ScanSettings& settings);
// Colours, brightness and orientation as they were set, for pixels that a scanner has delivered otherwise.
store::Pixels finishedScan(const store::Pixels& pixels, const ScanSettings& settings);
