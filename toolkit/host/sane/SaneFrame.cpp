/*
 * Puts the rows of one scanned frame into a ScannedSide. begin() checks the format, add() gathers
 * bytes until a row is whole and has addRow() convert and write it, and end() settles the height.
 * Frames of a single colour share the side: each later one reads the stored rows back and fills in
 * its own channel.
 */
#include "toolkit/host/sane/SaneFrame.h"

#include <algorithm>
#include <bit>

bool SaneFrame::isOneColour() const {
    return format.format == SANE_FRAME_RED || format.format == SANE_FRAME_GREEN ||
           format.format == SANE_FRAME_BLUE;
}

// Counted in 64 bits, as rows times 100 could overflow. More rows than foretold stay at 100.
int SaneFrame::percent() const {
    return format.lines > 0 ? int(std::min<int64_t>(100, int64_t(rows) * 100 / format.lines)) : 0;
}

bool SaneFrame::begin(const SANE_Parameters& next) {
    format = next;
    rows = 0;
    row.clear();
    if (format.format > SANE_FRAME_BLUE || format.pixels_per_line <= 0 || format.bytes_per_line <= 0)
        return false;
    const bool isGrey = format.format == SANE_FRAME_GRAY, isInk = isGrey && format.depth == 1;
    if (!isInk && format.depth != 8 && format.depth != 16)
        return false;
    // A side without bits is still untouched, so this frame decides its size and depth; later
    // colours must match its width.
    isFirst = side.bits == 0;
    if (isFirst)
        side = {.size = {format.pixels_per_line, 0}, .bits = isInk ? 1 : isGrey ? 8 : 24};
    finished.resize(side.rowBytes());
    const size_t samples = format.format == SANE_FRAME_RGB ? 3 : 1,
                 usedBits = size_t(format.pixels_per_line) * samples * size_t(format.depth);
    // Lines may be padded but not too short, or addRow() would read past the row: 100 pixels of
    // RGB with 16 bits need 600 bytes.
    return (usedBits + 7) / 8 <= size_t(format.bytes_per_line) && side.size.cx == format.pixels_per_line;
}

bool SaneFrame::add(std::span<const uint8_t> bytes) {
    while (!bytes.empty()) {
        const size_t rowBytes = size_t(format.bytes_per_line),
                     taken = std::min(bytes.size(), rowBytes - row.size());
        row.insert(row.end(), bytes.begin(), bytes.begin() + std::ptrdiff_t(taken));
        bytes = bytes.subspan(taken);
        if (row.size() < rowBytes)
            break;
        if (!addRow())
            return false;
        row.clear();
    }
    return true;
}

bool SaneFrame::addRow() {
    const size_t place = size_t(rows++) * finished.size();
    if (!isFirst && !side.rows.read(place, finished))
        return true; // the colours before were shorter
    if (side.bits == 1) {
        std::copy_n(row.begin(), finished.size(), finished.begin());
    } else {
        // Blue comes first there. Of two bytes, the upper one is enough.
        const size_t channels = size_t(side.bits) / 8, samples = format.format == SANE_FRAME_RGB ? 3 : 1,
                     sampleBytes = size_t(format.depth) / 8,
                     upper = sampleBytes == 2 && std::endian::native == std::endian::little ? 1 : 0,
                     first = channels == 1 || format.format == SANE_FRAME_BLUE ? 0
                             : format.format == SANE_FRAME_GREEN               ? 1
                                                                               : 2;
        const uint8_t* from = &row[upper];
        for (size_t pixel = 0; pixel < finished.size(); pixel += channels)
            for (size_t sample = 0; sample < samples; ++sample, from += sampleBytes)
                finished[pixel + first - sample] = *from;
    }
    return side.rows.write(place, finished);
}

bool SaneFrame::end() {
    // Only rows that have all colours count: 1000, 998 and 1000 rows give 998.
    side.size.cy = isFirst ? rows : std::min(side.size.cy, rows);
    return rows > 0;
}
