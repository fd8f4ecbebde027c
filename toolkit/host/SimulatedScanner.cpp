#include "toolkit/host/SimulatedScanner.h"

#include "platform/core/Files.h"
#include "platform/core/Text.h"
#include "platform/core/Translation.h"
#include "platform/dialogs/MessageBox.h"
#include "toolkit/host/ScanFailures.h"
#include "toolkit/support/Calls.h"

#include <algorithm>
#include <bit>

using toolkit::give;

namespace {

constexpr const WCHAR* model = platform::translatable(u"Simulated flatbed with feeder");
constexpr SIZE glassSize{10200, 16800};
constexpr LONG highestResolution = 600;
constexpr LONG sources = SCAN_FLATBED | SCAN_FEEDER, feeders = SCAN_FEED_ONE | SCAN_FEED_ALL,
               duplexModes = SCAN_FRONTONLY, startModes = SCAN_START_DIRECT | SCAN_START_OWNSETTINGS,
               orientations = SCAN_UPRIGHT | SCAN_TURNRIGHT | SCAN_TURNOVER | SCAN_TURNLEFT,
               colourModes = SCAN_BLACKWHITE | SCAN_GREY | SCAN_COLOUR,
               dropouts = SCAN_DROPOUT_NONE | SCAN_DROPOUT_RED | SCAN_DROPOUT_GREEN | SCAN_DROPOUT_BLUE;

// The formats that the scanner knows, by their ids, and whether they also fit across the glass.
constexpr struct {
    LONG id;
    bool landscape;
} formats[] = {{4, false},  {5, true},   {6, true},   {14, false}, {36, false}, {41, true},
               {42, false}, {43, false}, {45, false}, {58, true},  {60, true}};

HRESULT setIf(bool valid, LONG& setting, LONG value) {
    if (valid)
        setting = value;
    return valid ? S_OK : E_INVALIDARG;
}

bool isOneOf(LONG value, LONG flags) { return std::has_single_bit(unsigned(value)) && value & flags; }
bool isLevel(LONG value) { return value >= 0 && value <= ScanSettings::maxLevel; }

HRESULT giveSize(LONG* width, LONG* height, SIZE size) {
    if (!width || !height)
        return E_POINTER;
    *width = size.cx;
    *height = size.cy;
    return S_OK;
}

LONG resolutionFlags() {
    LONG flags = 0;
    for (const ScanResolution& row : SCAN_RESOLUTIONS)
        flags |= row.dpi <= highestResolution ? row.flag : 0;
    return flags;
}

} // namespace

// ---- values ----

// An operation that is one expression.
#define OPERATION(Name, parameters, result)                                                                  \
    HRESULT SimulatedScanner::Name parameters {                                                              \
        TOOLKIT_CALL("IScanner::" #Name);                                                                    \
        return result;                                                                                       \
    }

// clang-format off
OPERATION(GetModel, (BSTR* text), toolkit::giveText(text, platform::tr(model)))
OPERATION(GetDriver, (BSTR* text), toolkit::giveText(text, platform::tr(u"Built in", u"driver")))
OPERATION(GetEngine, (IUnknown** object), engine ? CComPtr<IUnknown>(engine).CopyTo(object) : E_FAIL)
OPERATION(IsInitialized, (VARIANT_BOOL* done), give(done, initialised ? VARIANT_TRUE : VARIANT_FALSE))
OPERATION(BeginSettingsUI, (), S_OK)
OPERATION(EndSettingsUI, (), S_OK)

OPERATION(GetSupportedPaperSources, (LONG* flags), give(flags, sources))
OPERATION(GetSupportedFeeders, (LONG* flags), give(flags, feeders))
OPERATION(GetSupportedDuplexModes, (LONG* flags), give(flags, duplexModes))
OPERATION(GetSupportedResolutions, (LONG* flags), give(flags, resolutionFlags()))
OPERATION(GetSupportedOrientations, (LONG* flags), give(flags, orientations))
OPERATION(GetSupportedColorModes, (LONG* flags), give(flags, colourModes))
OPERATION(GetSupportedDropoutColors, (LONG* flags), give(flags, dropouts))
OPERATION(GetSupportedStartModes, (LONG* flags), give(flags, startModes))
OPERATION(IsAutoBrightnessSupported, (VARIANT_BOOL* supported), give(supported, VARIANT_TRUE))
OPERATION(GetMaxBrightness, (LONG* value), give(value, ScanSettings::maxLevel))
OPERATION(GetMaxContrast, (LONG* value), give(value, ScanSettings::maxLevel))
OPERATION(GetDefaultBrightness, (LONG* value), give(value, ScanSettings::middleLevel))
OPERATION(GetDefaultContrast, (LONG* value), give(value, ScanSettings::middleLevel))
OPERATION(GetMaxPaperSize, (LONG* width, LONG* height), giveSize(width, height, glassSize))

OPERATION(GetPaperSource, (LONG* value), give(value, settings.source))
OPERATION(GetFeeder, (LONG* value), give(value, settings.feeder))
OPERATION(GetDuplex, (LONG* value), give(value, settings.duplex))
OPERATION(GetResolution, (LONG* value), give(value, settings.resolution))
OPERATION(GetOrientation, (LONG* value), give(value, settings.orientation))
OPERATION(GetBrightness, (LONG index, LONG* value), give(value, settings.brightness))
OPERATION(GetContrast, (LONG index, LONG* value), give(value, settings.contrast))
OPERATION(GetColorMode, (LONG* value), give(value, settings.colourMode))
OPERATION(GetDropoutColor, (LONG* value), give(value, settings.dropout))
OPERATION(GetPaperSize, (LONG* width, LONG* height), giveSize(width, height, settings.paperSize))

OPERATION(SetPaperSource, (LONG value), setIf(isOneOf(value, sources), settings.source, value))
OPERATION(SetFeeder, (LONG value), setIf(!value || isOneOf(value, feeders), settings.feeder, value))
OPERATION(SetDuplex, (LONG value), setIf(isOneOf(value, duplexModes), settings.duplex, value))
OPERATION(SetResolution, (LONG value), setIf(value >= 50 && value <= highestResolution, settings.resolution, value))
OPERATION(SetOrientation, (LONG value), setIf(isOneOf(value, orientations), settings.orientation, value))
OPERATION(SetBrightness, (LONG index, LONG value), setIf(isLevel(value) || value == SCAN_AUTOBRIGHTNESS, settings.brightness, value))
OPERATION(SetContrast, (LONG index, LONG value), setIf(isLevel(value), settings.contrast, value))
OPERATION(SetColorMode, (LONG value), setIf(isOneOf(value, colourModes), settings.colourMode, value))
OPERATION(SetDropoutColor, (LONG value), setIf(isOneOf(value, dropouts), settings.dropout, value))
// clang-format on

HRESULT SimulatedScanner::Init(LONG reserved, BSTR name) {
    TOOLKIT_CALL("IScanner::Init");
    initialised = true;
    return S_OK;
}

HRESULT SimulatedScanner::Reset() {
    TOOLKIT_CALL("IScanner::Reset");
    settings = {};
    return S_OK;
}

HRESULT SimulatedScanner::GetStartMode(VARIANT_BOOL* keepUI, LONG* mode) {
    TOOLKIT_CALL("IScanner::GetStartMode");
    return mode && SUCCEEDED(give(keepUI, settings.keepInterface)) ? give(mode, settings.startMode)
                                                                   : E_POINTER;
}

HRESULT SimulatedScanner::SetStartMode(LONG mode, VARIANT_BOOL keepUI) {
    TOOLKIT_CALL("IScanner::SetStartMode");
    if (!isOneOf(mode, startModes))
        return E_INVALIDARG;
    settings.startMode = mode;
    settings.keepInterface = keepUI;
    return S_OK;
}

HRESULT SimulatedScanner::IsPaperSupported(LONG id, VARIANT_BOOL portrait, LONG source,
                                           VARIANT_BOOL* supported) {
    TOOLKIT_CALL("IScanner::IsPaperSupported");
    const bool fits = std::ranges::any_of(formats, [&](const auto& format) {
        return format.id == id && (portrait || (format.landscape && source == SCAN_FLATBED));
    });
    return give(supported, fits ? VARIANT_TRUE : VARIANT_FALSE);
}

HRESULT SimulatedScanner::SetPaperSize(LONG width, LONG height) {
    TOOLKIT_CALL("IScanner::SetPaperSize");
    if (width <= 0 || height <= 0 || width > glassSize.cx || height > glassSize.cy)
        return E_INVALIDARG;
    settings.paperSize = {width, height};
    settings.area = {0, 0, width, height};
    return S_OK;
}

HRESULT SimulatedScanner::SetScanArea(LONG x, LONG y, LONG width, LONG height) {
    TOOLKIT_CALL("IScanner::SetScanArea");
    if (x < 0 || y < 0 || width <= 0 || height <= 0 || width > settings.paperSize.cx - x ||
        height > settings.paperSize.cy - y)
        return E_INVALIDARG;
    settings.area = {x, y, x + width, y + height};
    return S_OK;
}

HRESULT SimulatedScanner::GetScanArea(LONG* x, LONG* y, LONG* width, LONG* height) {
    TOOLKIT_CALL("IScanner::GetScanArea");
    const RECT& area = settings.area;
    return width && height && SUCCEEDED(giveSize(x, y, {area.left, area.top}))
               ? giveSize(width, height, {area.right - area.left, area.bottom - area.top})
               : E_POINTER;
}

// ---- scanning ----

SimulatedScanner::Batch SimulatedScanner::newBatch() const {
    const bool direct = settings.startMode == SCAN_START_DIRECT; // else its own settings are in force
    return {.settings = direct ? settings : ScanSettings(), .paper = paper};
}

bool SimulatedScanner::Batch::hasMore() const {
    return settings.source == SCAN_FEEDER && settings.feeder != SCAN_FEED_ONE && next < paper.size();
}

HRESULT SimulatedScanner::Batch::scanNext(const std::u16string& path) {
    const size_t sheet = settings.source == SCAN_FEEDER ? next++ : 0;
    if (settings.source == SCAN_FEEDER && sheet >= paper.size())
        return SCAN_E_NOPAPER;
    const std::vector<std::byte> file = scanPixels(paper.empty() ? nullptr : paper[sheet].get(), settings)
                                            .toBmp({settings.resolution, settings.resolution});
    return !file.empty() && platform::replaceFile(path, file) ? S_OK : E_FAIL;
}

HRESULT SimulatedScanner::ScanPages(BSTR path, LONG format, LONG reserved1, LONG reserved2) {
    TOOLKIT_CALL("IScanner::ScanPages");
    if (!path || format != SCAN_FORMAT_BMP)
        return E_INVALIDARG;
    const CComPtr<IScanner> kept = this;
    const auto fire = [&](auto event, auto... arguments) {
        for (const auto& sink : sinks.copy())
            if (const CComQIPtr<IScannerEvents> listener(sink); listener)
                (listener.p->*event)(this, arguments...);
    };
    const platform::PathParts parts = platform::splitPath(path);
    HRESULT result = S_OK;
    LONG pages = 0;
    VARIANT_BOOL goOn = VARIANT_TRUE;
    Batch test = newBatch();
    const bool feeds = test.settings.source == SCAN_FEEDER;
    fire(&IScannerEvents::ScanStarted, test.settings.source, path);
    do {
        const std::u16string number = feeds ? platform::format(u"%04d", {pages + 1}) : u"";
        result = test.scanNext(parts.folder + parts.name + number + parts.extension);
        if (SUCCEEDED(result))
            fire(&IScannerEvents::PageScanned, ++pages, &goOn);
    } while (SUCCEEDED(result) && goOn && test.hasMore());
    if (FAILED(result))
        fire(&IScannerEvents::StatusChanged, result, 0, CComBSTR(reasonOfScan(result).c_str()).m_str);
    fire(&IScannerEvents::ScanFinished, pages, result);
    return result;
}

// ---- for workflows ----

HRESULT SimulatedScanner::GetItem(LONG index, IScanSource** source) {
    return index == 0 ? QueryInterface(source) : E_INVALIDARG;
}

HRESULT SimulatedScanner::RunWizard(BSTR name, HWND owner) {
    MessageBoxW(owner, platform::tr(u"The simulated scanner is the only one, and it is ready."),
                platform::tr(u"Scanner Setup"), MB_OK | MB_ICONINFORMATION);
    return S_OK;
}

HRESULT SimulatedScanner::SetTarget(IScanTarget* target) {
    return target ? S_OK : E_POINTER; // the values are the same for every document
}

HRESULT SimulatedScanner::GetDevice(IScanTarget* target, IScanDevice** device) {
    return QueryInterface(device);
}

HRESULT SimulatedScanner::Update() {
    return S_OK; // every value holds as soon as it is set
}

HRESULT SimulatedScanner::Prepare() {
    const std::lock_guard guard(batchLock);
    batch = newBatch();
    return S_OK;
}

HRESULT SimulatedScanner::GetName(BSTR* name) { return toolkit::giveText(name, model); }

HRESULT SimulatedScanner::ScanSheet(BSTR path, VARIANT_BOOL* more) {
    if (!path)
        return E_POINTER;
    Batch current;
    {
        const std::lock_guard guard(batchLock);
        current = batch;
        ++batch.next;
    }
    const HRESULT result = current.scanNext(path);
    return FAILED(result) ? result : give(more, current.hasMore() ? VARIANT_TRUE : VARIANT_FALSE);
}
