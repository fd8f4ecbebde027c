#include "toolkit/host/sane/SaneScanner.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr double millimetresPerInch = 25.4;
constexpr SIZE usualPaper{10200, 16800}; // of scanners that don't tell
constexpr const char *source = "source", *mode = "mode", *brightness = "brightness", *contrast = "contrast";

bool hasAny(const std::string& text, std::initializer_list<const char*> words) {
    std::string lower = text;
    std::ranges::transform(lower, lower.begin(),
                           [](char byte) { return byte >= 'A' && byte <= 'Z' ? char(byte + 32) : byte; });
    return std::ranges::any_of(words, [&](const char* word) { return lower.find(word) != lower.npos; });
}

// "Flatbed", "ADF Front", "Automatic Document Feeder(left aligned,Duplex)". 0 for what isn't offered.
LONG sourceOf(const std::string& name) {
    if (hasAny(name, {"adf", "feeder", "duplex"}))
        return hasAny(name, {"back"}) ? 0 : SCAN_FEEDER;
    return hasAny(name, {"auto", "transparen", "slide", "film", "negative", "positive", "tpu"})
               ? 0
               : SCAN_FLATBED;
}

bool isDuplex(const std::string& name) { return hasAny(name, {"duplex"}); }

// "Lineart", "True Gray", "24bit Color". 0 for what isn't offered.
LONG colourModeOf(const std::string& name) {
    if (hasAny(name, {"halftone", "diffusion", "dither"}))
        return 0;
    if (hasAny(name, {"lineart", "black", "binary", "threshold", "monochrome"}))
        return SCAN_BLACKWHITE;
    return hasAny(name, {"gray", "grey"}) ? SCAN_GREY : hasAny(name, {"color", "colour"}) ? SCAN_COLOUR : 0;
}

} // namespace

HRESULT answerTo(SANE_Status status) {
    switch (status) {
    case SANE_STATUS_GOOD:
        return S_OK;
    case SANE_STATUS_CANCELLED:
        return E_ABORT;
    case SANE_STATUS_DEVICE_BUSY:
        return SCAN_E_BUSY;
    case SANE_STATUS_JAMMED:
        return SCAN_E_JAM;
    case SANE_STATUS_NO_DOCS:
        return SCAN_E_NOPAPER;
    case SANE_STATUS_COVER_OPEN:
        return SCAN_E_COVEROPEN;
    case SANE_STATUS_NO_MEM:
        return E_OUTOFMEMORY;
    case SANE_STATUS_ACCESS_DENIED:
        return E_ACCESSDENIED;
    case SANE_STATUS_IO_ERROR:
        return SCAN_E_NOANSWER;
    default:
        return E_FAIL;
    }
}

SaneScanner::SaneScanner(SANE_Handle handle, std::function<void()> closed)
    : handle(handle), options(handle), closed(std::move(closed)) {}

SaneScanner::~SaneScanner() {
    sane_cancel(handle);
    sane_close(handle);
    closed();
}

// ---- what it offers ----

ScanAbilities SaneScanner::abilities() {
    ScanAbilities abilities;
    const std::vector<std::string> sources = options.texts(source);
    for (const std::string& name : sources)
        abilities.sources |= sourceOf(name);
    if (!abilities.sources)
        abilities.sources = SCAN_FLATBED;
    setSource(SCAN_FEEDER, false);
    abilities.feederWidth = longest("br-x", usualPaper.cx);
    abilities.feederHeight = longest("br-y", usualPaper.cy);
    setSource(SCAN_FLATBED, false);
    abilities.glassWidth = longest("br-x", usualPaper.cx);
    abilities.glassHeight = longest("br-y", usualPaper.cy);
    if (abilities.sources & SCAN_FEEDER && hasDuplex())
        abilities.duplexModes |= SCAN_DUPLEXBOOK | SCAN_DUPLEXPAD;

    for (const std::string& name : options.texts(mode))
        abilities.colourModes |= colourModeOf(name);
    const SaneOptions::Limits resolution = options.limits(resolutionName());
    abilities.lowestResolution = LONG(std::ceil(resolution.lowest));
    abilities.highestResolution = LONG(resolution.highest);
    for (const auto& [flag, dpi] : SCAN_RESOLUTIONS)
        if (resolution.nearest(dpi) == dpi)
            abilities.resolutions |= flag;
    if (!abilities.resolutions)
        abilities.resolutions = SCAN_RESOLUTION_CURRENT;
    abilities.hasBrightness = options.has(brightness);
    abilities.hasContrast = options.has(contrast);
    return abilities;
}

bool SaneScanner::hasDuplex() const {
    return options.has("duplex") || std::ranges::any_of(options.texts(source), isDuplex) ||
           std::ranges::any_of(options.texts("adf-mode"), isDuplex);
}

const char* SaneScanner::resolutionName() const {
    return options.has("resolution") ? "resolution" : "x-resolution";
}

double SaneScanner::unitsPerInch(const char* name) const {
    return options.isInPixels(name) ? options.number(resolutionName()) : millimetresPerInch;
}

LONG SaneScanner::longest(const char* name, LONG otherwise) const {
    const double highest = options.limits(name).highest, perInch = unitsPerInch(name);
    return highest > 0 && perInch > 0 ? LONG(std::lround(highest / perInch * SCAN_UNITS_PER_INCH))
                                      : otherwise;
}

// ---- setting ----

void SaneScanner::set(ScanSettings& settings) {
    const bool duplex = settings.duplex != SCAN_FRONTONLY && settings.source == SCAN_FEEDER;
    setSource(settings.source, duplex);
    setMode(settings.colourMode);
    options.set("depth", 8);
    options.set(resolutionName(), settings.resolution);
    options.set("y-resolution", settings.resolution);
    setArea(settings);
    if (settings.brightness != SCAN_AUTOBRIGHTNESS && setLevel(brightness, settings.brightness))
        settings.brightness = ScanSettings::middleLevel;
    if (setLevel(contrast, settings.contrast))
        settings.contrast = ScanSettings::middleLevel;
}

void SaneScanner::setSource(LONG wanted, bool duplex) const {
    const auto isWanted = [&](const std::string& name) { return sourceOf(name) == wanted; };
    const auto isExactly = [&](const std::string& name) {
        return isWanted(name) && isDuplex(name) == duplex;
    };
    const std::vector<std::string> names = options.texts(source);
    auto name = std::ranges::find_if(names, isExactly);
    if (name == names.end()) // then another option tells how many sides there are
        name = std::ranges::find_if(names, isWanted);
    if (name != names.end())
        options.set(source, *name);
    options.set("duplex", duplex);
    for (const std::string& each : options.texts("adf-mode"))
        if (isDuplex(each) == duplex)
            options.set("adf-mode", each);
}

// Without that mode, the next one that holds all it needs.
void SaneScanner::setMode(LONG wanted) const {
    for (const LONG each : {SCAN_BLACKWHITE, SCAN_GREY, SCAN_COLOUR})
        for (const std::string& name : options.texts(mode))
            if (each >= wanted && colourModeOf(name) == each && options.set(mode, name))
                return;
}

void SaneScanner::setArea(const ScanSettings& settings) const {
    const auto setLength = [&](const char* name, LONG length) {
        options.set(name, double(length) * unitsPerInch(name) / SCAN_UNITS_PER_INCH);
    };
    setLength("page-width", settings.paperSize.cx); // where feeders centre the paper
    setLength("page-height", settings.paperSize.cy);
    setLength("tl-x", settings.area.left);
    setLength("tl-y", settings.area.top);
    setLength("br-x", settings.area.right);
    setLength("br-y", settings.area.bottom);
}

// The middle is what the scanner does by itself.
bool SaneScanner::setLevel(const char* name, LONG level) const {
    constexpr double middle = ScanSettings::middleLevel;
    const double usual = options.number(name);
    const SaneOptions::Limits limits = options.limits(name);
    const double change =
        level < middle ? (level - middle) / middle * (usual - limits.lowest)
                       : (level - middle) / (ScanSettings::maxLevel - middle) * (limits.highest - usual);
    return level == middle || options.set(name, usual + change);
}

// ---- scanning ----

HRESULT SaneScanner::beginSide() { return answerTo(sane_start(handle)); }

HRESULT SaneScanner::readSide(ScannedSide& side, const std::function<bool(int percent)>& goesOn) {
    constexpr size_t pieceBytes = 0x10000;
    SANE_Parameters format{};
    if (const SANE_Status status = sane_get_parameters(handle, &format); status != SANE_STATUS_GOOD)
        return answerTo(status);
    const int bits = format.format == SANE_FRAME_RGB ? 3 * format.depth : format.depth;
    if ((bits != 24 && (format.format != SANE_FRAME_GRAY || (bits != 1 && bits != 8))) ||
        format.pixels_per_line <= 0 ||
        (int64_t(format.pixels_per_line) * bits + 7) / 8 > format.bytes_per_line)
        return E_FAIL;

    const size_t rowBytes = size_t(format.bytes_per_line),
                 expected = rowBytes * size_t(std::max(format.lines, 0));
    std::vector<uint8_t>& rows = side.rows;
    rows.reserve(expected + pieceBytes);
    for (SANE_Status status = SANE_STATUS_GOOD; status == SANE_STATUS_GOOD;) {
        if (!goesOn(expected ? int(std::min<size_t>(100, rows.size() * 100 / expected)) : 0))
            return E_ABORT;
        const size_t before = rows.size();
        SANE_Int length = 0;
        rows.resize(before + pieceBytes);
        status = sane_read(handle, &rows[before], pieceBytes, &length);
        rows.resize(before + size_t(std::max(length, 0)));
        if (status != SANE_STATUS_GOOD && status != SANE_STATUS_EOF)
            return answerTo(status);
    }
    side.size = {format.pixels_per_line, LONG(rows.size() / rowBytes)}; // feeders may end with the paper
    side.rowBytes = rowBytes;
    side.bits = bits;
    for (size_t row = 0; bits == 24 && row + rowBytes <= rows.size(); row += rowBytes)
        for (size_t x = 0; x < size_t(format.pixels_per_line); ++x)
            std::swap(rows[row + 3 * x], rows[row + 3 * x + 2]); // blue comes first
    side.resolution = LONG(std::lround(options.number(resolutionName())));
    return side.size.cy > 0 ? S_OK : E_FAIL;
}
