#include "toolkit/host/sane/SaneScanner.h"

#include <algorithm>
#include <chrono>
#include <cmath>
#include <mutex>
#include <thread>

namespace {

using Clock = std::chrono::steady_clock;

constexpr double millimetresPerInch = 25.4;
constexpr SIZE usualPaper{10200, 16800}; // of scanners that don't tell
constexpr double usualResolution = 300;
constexpr const char *source = "source", *mode = "mode", *brightness = "brightness", *contrast = "contrast";

bool hasAny(const std::string& text, std::initializer_list<const char*> words) {
    std::string lower = text;
    std::ranges::transform(lower, lower.begin(),
                           [](char byte) { return byte >= 'A' && byte <= 'Z' ? char(byte + 32) : byte; });
    return std::ranges::any_of(words, [&](const char* word) { return lower.find(word) != lower.npos; });
}

// "Flatbed", "ADF Front", "Automatic Document Feeder(left aligned,Duplex)". 0 for what isn't offered.
LONG sourceOf(const std::string& name) {
    if (hasAny(name, {"card", "camera"}))
        return 0;
    if (hasAny(name, {"adf", "feed", "duplex"}))
        return hasAny(name, {"back", "rear"}) ? 0 : SCAN_FEEDER;
    return hasAny(name, {"auto", "transparen", "slide", "film", "negative", "positive", "tpu", "tma", "xpa"})
               ? 0
               : SCAN_FLATBED;
}

bool isDuplex(const std::string& name) { return hasAny(name, {"duplex"}); }

// "Lineart", "True Gray", "24bit Color". 0 for what isn't offered.
LONG colourModeOf(const std::string& name) {
    if (hasAny(name, {"halftone", "diffusion", "dither"}))
        return 0;
    if (hasAny(name, {"lineart", "line art", "black", "binary", "threshold", "monochrome"}))
        return SCAN_BLACKWHITE;
    return hasAny(name, {"gray", "grey"}) ? SCAN_GREY : hasAny(name, {"color", "colour"}) ? SCAN_COLOUR : 0;
}

} // namespace

HRESULT answerTo(SANE_Status status) {
    switch (int(status)) {
    case SANE_STATUS_GOOD:
        return S_OK;
    case SANE_STATUS_CANCELLED:
        return E_ABORT;
    case SANE_STATUS_DEVICE_BUSY:
        return SCAN_E_BUSY;
    case 12: // that the lamp is warming up, and the next one have no names yet
        return SCAN_E_WARMINGUP;
    case 13:
        return SCAN_E_LOCKED;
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

// ---- its end ----

static std::mutex opening;
static SANE_Handle opened = nullptr;

SaneScanner::SaneScanner(SANE_Handle handle, ScanGoesOn goesOn)
    : handle(handle), options(handle), goesOn(std::move(goesOn)) {
    const std::lock_guard guard(opening);
    opened = handle;
}

SaneScanner::~SaneScanner() {
    {
        const std::lock_guard guard(opening);
        opened = nullptr;
    }
    sane_cancel(handle);
    sane_close(handle);
}

void SaneScanner::cancelOpened() {
    const std::lock_guard guard(opening);
    if (opened)
        sane_cancel(opened);
}

// ---- what it offers ----

HRESULT SaneScanner::tell(ScanAbilities& abilities) {
    abilities = {};
    const std::vector<std::string> sources = options.texts(source);
    for (const std::string& name : sources)
        abilities.sources |= sourceOf(name);
    if (!abilities.sources)
        abilities.sources = SCAN_FLATBED;
    setSource(SCAN_FEEDER, false);
    const SIZE feeder = largestPaper();
    setSource(SCAN_FLATBED, false);
    const SIZE glass = largestPaper();
    abilities.feederWidth = feeder.cx;
    abilities.feederHeight = feeder.cy;
    abilities.glassWidth = glass.cx;
    abilities.glassHeight = glass.cy;
    if (abilities.sources & SCAN_FEEDER && hasDuplex())
        abilities.duplexModes |= SCAN_DUPLEXBOOK | SCAN_DUPLEXPAD;

    for (const std::string& name : options.texts(mode))
        abilities.colourModes |= colourModeOf(name);
    SaneOptions::Limits resolution = options.limits(resolutionName());
    if (resolution.highest <= 0)
        resolution = {usualResolution, usualResolution, 0, {}};
    abilities.lowestResolution = LONG(std::ceil(resolution.lowest));
    abilities.highestResolution = LONG(resolution.highest);
    for (const auto& [flag, dpi] : SCAN_RESOLUTIONS)
        if (resolution.nearest(dpi) == dpi)
            abilities.resolutions |= flag;
    if (!abilities.resolutions)
        abilities.resolutions = SCAN_RESOLUTION_CURRENT;
    abilities.hasBrightness = options.has(brightness);
    abilities.hasContrast = options.has(contrast);
    return S_OK;
}

bool SaneScanner::hasDuplex() const {
    return options.has("duplex") || std::ranges::any_of(options.texts(source), isDuplex) ||
           std::ranges::any_of(options.texts("adf-mode"), isDuplex);
}

const char* SaneScanner::resolutionName() const {
    return options.isActive("x-resolution") && !options.isActive("resolution") ? "x-resolution"
                                                                               : "resolution";
}

double SaneScanner::unitsPerInch(const char* name) const {
    return options.isInPixels(name) ? options.number(resolutionName()) : millimetresPerInch;
}

// Where the paper's size is set, the area to be scanned can't be larger than that is now.
SIZE SaneScanner::largestPaper() const {
    const auto longest = [&](const char* name) {
        const double highest = options.limits(name).highest, perInch = unitsPerInch(name);
        return perInch > 0 ? LONG(std::lround(highest / perInch * SCAN_UNITS_PER_INCH)) : 0;
    };
    const LONG width = std::max(longest("br-x"), longest("page-width")),
               height = std::max(longest("br-y"), longest("page-height"));
    return {width > 0 ? width : usualPaper.cx, height > 0 ? height : usualPaper.cy};
}

// ---- setting ----

HRESULT SaneScanner::set(ScanSettings& settings) {
    const bool duplex = settings.duplex != SCAN_FRONTONLY && settings.source == SCAN_FEEDER;
    setSource(settings.source, duplex);
    setMode(settings.colourMode);
    options.set("depth", options.limits("depth").nearest(8) < 8 ? 16 : 8); // else it would be ink alone
    options.set(resolutionName(), settings.resolution);
    options.set("y-resolution", settings.resolution);
    setArea(settings);
    if (settings.brightness != SCAN_AUTOBRIGHTNESS && setLevel(brightness, settings.brightness))
        settings.brightness = ScanSettings::middleLevel;
    if (setLevel(contrast, settings.contrast))
        settings.contrast = ScanSettings::middleLevel;
    return S_OK;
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
    setLength("br-x", settings.area.right); // first, as the corners must never change sides
    setLength("br-y", settings.area.bottom);
    setLength("tl-x", settings.area.left);
    setLength("tl-y", settings.area.top);
}

// The middle is what the scanner does by itself. False when it has no level between that and the wanted one.
bool SaneScanner::setLevel(const char* name, LONG level) const {
    constexpr double middle = ScanSettings::middleLevel;
    const double usual = options.number(name);
    const SaneOptions::Limits limits = options.limits(name);
    const double change =
        level < middle ? (level - middle) / middle * (usual - limits.lowest)
                       : (level - middle) / (ScanSettings::maxLevel - middle) * (limits.highest - usual);
    return level == middle || (limits.nearest(usual + change) != usual && options.set(name, usual + change));
}

// ---- scanning ----

// Some drivers notice only when they are to deliver something that the feeder is empty.
HRESULT SaneScanner::beginSide() {
    const SANE_Status status = sane_start(handle);
    if (status != SANE_STATUS_GOOD)
        return answerTo(status);
    readPiece();
    return pieceStatus == SANE_STATUS_EOF ? S_OK : answerTo(pieceStatus);
}

void SaneScanner::readPiece() {
    SANE_Int length = 0;
    piece.resize(0x10000);
    pieceStatus = sane_read(handle, piece.data(), SANE_Int(piece.size()), &length);
    pieceLength = size_t(std::clamp(length, 0, SANE_Int(piece.size())));
}

// Some scanners go over the sheet three times, for one colour each.
HRESULT SaneScanner::readSide(ScannedSide& side) {
    side = {};
    SaneFrame frame(side);
    for (int pass = 0;; ++pass) {
        if (const HRESULT answer = readFrame(frame, pass); FAILED(answer))
            return answer; // some drivers crash when a scanner that has gone is asked for anything else
        if (frame.isLast() || pass == 2)
            break;
        if (const HRESULT answer = beginSide(); FAILED(answer))
            return answer;
    }
    side.resolution = LONG(std::lround(options.number(resolutionName())));
    return S_OK;
}

// Many scanners know only at its end how long a sheet is, so what the format foretells may be too short, too
// long or missing. When a computer that shares its scanner goes, the driver delivers nothing for ever,
// without an error.
HRESULT SaneScanner::readFrame(SaneFrame& frame, int pass) {
    SANE_Parameters format;
    if (const SANE_Status status = sane_get_parameters(handle, &format); status != SANE_STATUS_GOOD)
        return answerTo(status);
    if (!frame.begin(format))
        return E_FAIL;
    constexpr std::chrono::seconds patience{60};
    constexpr std::chrono::milliseconds pause{20};
    auto latest = Clock::now();
    for (;; readPiece()) {
        if (!frame.add({piece.data(), pieceLength}))
            return E_OUTOFMEMORY;
        if (pieceStatus != SANE_STATUS_GOOD)
            break;
        if (!goesOn(frame.isOneColour() ? (100 * pass + frame.percent()) / 3 : frame.percent()))
            return E_ABORT;
        if (pieceLength > 0)
            latest = Clock::now();
        else if (Clock::now() - latest > patience)
            return SCAN_E_NOANSWER;
        else
            std::this_thread::sleep_for(pause);
    }
    if (pieceStatus != SANE_STATUS_EOF)
        return answerTo(pieceStatus);
    return frame.end() ? S_OK : E_FAIL;
}
