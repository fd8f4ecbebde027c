// The values of the simulated scanner, and the picture that they make of a sheet. Lengths are 1/1200 inch.
#pragma once

#include "toolkit/host/Scanner.h"
#include "toolkit/store/Picture.h"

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

// The sheet lies in the top left corner; beyond it, or without one, the white lid shows. Empty on failure.
store::Pixels scanPixels(const store::Picture* sheet, const ScanSettings& settings);
