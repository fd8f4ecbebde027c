#include "toolkit/host/sane/SaneFrame.h"

#include <algorithm>
#include <bit>

bool SaneFrame::isOneColour() const {
    return format.format == SANE_FRAME_RED || format.format == SANE_FRAME_GREEN ||
           format.format == SANE_FRAME_BLUE;
}

bool SaneFrame::addTo(ScannedSide& side) const {
    if (format.format > SANE_FRAME_BLUE || format.pixels_per_line <= 0 || format.bytes_per_line <= 0)
        return false;
    const bool isGrey = format.format == SANE_FRAME_GRAY, isInk = isGrey && format.depth == 1;
    if (!isInk && format.depth != 8 && format.depth != 16)
        return false;

    const size_t width = size_t(format.pixels_per_line), rowBytes = size_t(format.bytes_per_line),
                 height = rows.size() / rowBytes, sampleBytes = size_t(format.depth) / 8,
                 samples = format.format == SANE_FRAME_RGB ? 3 : 1, channels = isGrey ? 1 : 3,
                 usedBytes = isInk ? (width + 7) / 8 : width * samples * sampleBytes;
    if (usedBytes > rowBytes || height == 0)
        return false;
    if (side.rows.empty())
        side = {.size = {LONG(width), LONG(height)},
                .bits = isInk ? 1 : int(channels) * 8,
                .rowBytes = isInk ? usedBytes : width * channels,
                .rows = std::vector<uint8_t>((isInk ? usedBytes : width * channels) * height)};
    if (side.size.cx != LONG(width)) // of the colours before
        return false;
    side.size.cy = std::min(side.size.cy, LONG(height));

    // Blue comes first there. Of two bytes, the upper one is enough.
    const size_t place = isGrey || format.format == SANE_FRAME_BLUE ? 0
                         : format.format == SANE_FRAME_GREEN        ? 1
                                                                    : 2,
                 upper = sampleBytes == 2 && std::endian::native == std::endian::little ? 1 : 0;
    for (size_t y = 0; y < size_t(side.size.cy); ++y) {
        const uint8_t* from = &rows[y * rowBytes + upper];
        uint8_t* const to = &side.rows[y * side.rowBytes];
        if (isInk)
            std::copy_n(from, usedBytes, to);
        else
            for (size_t x = 0; x < width; ++x)
                for (size_t sample = 0; sample < samples; ++sample, from += sampleBytes)
                    to[x * channels + place - sample] = *from;
    }
    return true;
}
