/*
 * Scans from a stack of pictures instead of a device. A batch walks through the stack when the
 * feeder is the source, and takes the first picture each time when it is the glass. `scanPixels`
 * turns a picture into what the settings ask for.
 */
#include "toolkit/host/SimulatedScanner.h"

namespace {

constexpr LONG lowestResolution = 50, highestResolution = 600;
constexpr SIZE glass{10200, 16800};

class PaperBatch final : public ScanBatch {
public:
    PaperBatch(const PaperStack& paper, const ScanSettings& settings) : paper(paper), settings(settings) {}

    bool hasMore() override {
        // With SCAN_FEED_ONE the batch ends after its sheet, however much paper is left.
        return settings.source == SCAN_FEEDER && settings.feeder != SCAN_FEED_ONE && next < paper.size();
    }

private:
    HRESULT scan(Sheet& sheet) override {
        const size_t place = settings.source == SCAN_FEEDER ? next++ : 0;
        if (settings.source == SCAN_FEEDER && place >= paper.size())
            return SCAN_E_NOPAPER;
        // Only the glass can get here with an empty stack; it is then scanned without a picture.
        sheet = {scanPixels(paper.empty() ? nullptr : paper[place].get(), settings), settings.resolution};
        return sheet.pixels ? S_OK : E_FAIL;
    }

    // An own list, so that the pictures stay alive and the order stays fixed while the batch runs.
    const PaperStack paper;
    const ScanSettings settings;
    size_t next = 0;
};

} // namespace

ScanAbilities simulatedAbilities() {
    ScanAbilities abilities{.sources = SCAN_FLATBED | SCAN_FEEDER,
                            .startModes = SCAN_START_DIRECT | SCAN_START_OWNSETTINGS,
                            .colourModes = SCAN_BLACKWHITE | SCAN_GREY | SCAN_COLOUR,
                            .lowestResolution = lowestResolution,
                            .highestResolution = highestResolution,
                            .hasBrightness = 1,
                            .hasContrast = 1,
                            .glassWidth = glass.cx,
                            .glassHeight = glass.cy,
                            .feederWidth = glass.cx,
                            .feederHeight = glass.cy};
    // Resolutions above 600 dpi are left out of the flags.
    for (const ScanResolution& row : SCAN_RESOLUTIONS)
        abilities.resolutions |= row.dpi <= highestResolution ? row.flag : 0;
    return abilities;
}

std::shared_ptr<ScanBatch> scanPaper(const PaperStack& paper, const ScanSettings& settings) {
    return std::make_shared<PaperBatch>(paper, settings);
}
