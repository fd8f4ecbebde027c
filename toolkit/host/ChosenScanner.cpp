/*
 * Keeps one scanner choice, its abilities and the host's settings, and turns them into scans.
 * Setters test a value against the abilities and refuse it with E_INVALIDARG, while a change of
 * scanner or source, or a reset, bends the settings to the abilities through obeyAbilities(). A
 * scan starts from newBatch(), which hands the settings in force to the real or the simulated
 * scanner. ScanPages drives a batch itself and reports to the event sinks; workflows get a
 * ScanDevice instead, on which Prepare must come before ScanSheet.
 */
#include "toolkit/host/ChosenScanner.h"

#include "platform/core/Files.h"
#include "platform/core/Text.h"
#include "platform/core/Thread.h"
#include "platform/core/Translation.h"
#include "platform/user/Input.h"
#include "toolkit/host/BackgroundJob.h"
#include "toolkit/host/RunWindow.h"
#include "toolkit/host/ScanFailures.h"
#include "toolkit/host/ScannerSetup.h"
#include "toolkit/support/Calls.h"

#include <algorithm>
#include <array>
#include <atomic>
#include <bit>
#include <sstream>

using platform::tr;
using toolkit::give;

namespace {

// Each mask is a set of offered bits; a setting holds one bit of its set, except that the feeder
// may also be 0.
constexpr LONG feeders = SCAN_FEED_ONE | SCAN_FEED_ALL,
               orientations = SCAN_UPRIGHT | SCAN_TURNRIGHT | SCAN_TURNOVER | SCAN_TURNLEFT,
               dropouts = SCAN_DROPOUT_NONE | SCAN_DROPOUT_RED | SCAN_DROPOUT_GREEN | SCAN_DROPOUT_BLUE;

// The formats that scanners are asked for, by their ids.
constexpr struct {
    LONG id;
    SIZE size;
} formats[] = {{3, {14028, 19848}},  {4, {9921, 14031}},   {5, {6996, 9924}},    {6, {4956, 6996}},
               {14, {8316, 11808}},  {36, {10200, 13200}}, {41, {6600, 10200}},  {42, {8700, 12600}},
               {43, {10200, 13200}}, {45, {10200, 16800}}, {46, {13200, 20400}}, {58, {2592, 4296}},
               {60, {3600, 6000}}};

// Many scanners lack a hair of the format that they are made for.
constexpr LONG hair = SCAN_UNITS_PER_INCH / 12;

// Each side may exceed the largest by up to hair, so accepted paper can be slightly bigger than
// the size that the scanner reports.
bool fits(SIZE paper, SIZE largest) { return paper.cx <= largest.cx + hair && paper.cy <= largest.cy + hair; }

// A refused value leaves the setting as it was.
HRESULT setIf(bool valid, LONG& setting, LONG value) {
    if (valid)
        setting = value;
    return valid ? S_OK : E_INVALIDARG;
}

// Exactly one bit, and an offered one: with flags 0x6, 0x2 passes while 0x1, 0x6 and 0 fail. The
// cast is needed because has_single_bit takes unsigned types only.
bool isOneOf(LONG value, LONG flags) { return std::has_single_bit(unsigned(value)) && value & flags; }
bool isLevel(LONG value) { return value >= 0 && value <= ScanSettings::maxLevel; }
// Falls back to the lowest offered bit: flags & -flags makes 0x2 of 0x6. With no flags at all the
// value becomes 0.
void keepWithin(LONG flags, LONG& value) { value = isOneOf(value, flags) ? value : flags & -flags; }

// Tests both pointers before writing either, so a failure leaves the caller's values alone.
// GetScanArea uses it for a position too.
HRESULT giveSize(LONG* width, LONG* height, SIZE size) {
    if (!width || !height)
        return E_POINTER;
    *width = size.cx;
    *height = size.cy;
    return S_OK;
}

// E_NOTIMPL tells the host that the scanner lacks this control, as opposed to a maximum of 0.
HRESULT giveIf(LONG offered, LONG* value, LONG level) { return offered ? give(value, level) : E_NOTIMPL; }

// The thread that runs a workflow's step asks it for its sheets.
class ScanDevice final : public platform::Object<IScanDevice> {
public:
    // The reference held in scanner keeps the ChosenScanner alive as long as a workflow holds the
    // device.
    explicit ScanDevice(ChosenScanner& scanner) : scanner(&scanner) {}

    // The batch gets the settings in force at this moment; later changes to the scanner's settings
    // wait for the next Prepare. A feeder is taken to have a stack without being asked.
    HRESULT Prepare() override {
        batch = scanner->newBatch();
        hasStack = scanner->takesStack();
        return S_OK;
    }
    HRESULT GetName(BSTR* name) override { // the same in every language
        return toolkit::giveText(name, scanner->device() ? platform::fromUtf8(scanner->device()->label)
                                                         : simulatedModel);
    }
    // Does not move on by itself: more repeats what is assumed of the stack, and TakeNextSheet has
    // to find out whether another sheet is really there.
    HRESULT ScanSheet(BSTR path, VARIANT_BOOL* more) override {
        if (!path || !batch)
            return E_POINTER;
        const HRESULT answer = batch->scanTo(path);
        return FAILED(answer) ? answer : give(more, hasStack ? VARIANT_TRUE : VARIANT_FALSE);
    }
    // Before Prepare there is nothing to stop, which counts as success. S_FALSE says that the
    // batch still holds a sheet of a stack.
    HRESULT Cancel() override {
        if (!batch)
            return S_OK;
        batch->cancel();
        return hasStack && batch->holdsSheet() ? S_FALSE : S_OK;
    }
    // The batch's answer replaces the assumption made in Prepare. Once it is false, ScanSheet
    // reports no more sheets and Cancel no longer returns S_FALSE.
    HRESULT TakeNextSheet() override {
        hasStack = batch && batch->hasMore();
        return hasStack ? S_OK : S_FALSE;
    }

private:
    const CComPtr<ChosenScanner> scanner;
    std::shared_ptr<ScanBatch> batch;
    std::atomic<bool> hasStack = false; // of which not all has been scanned, as far as is known
};

// S_FALSE when there is no other sheet. Nothing looks for one before it is wanted: a real feeder takes it in.
HRESULT scanNext(ScanBatch& batch, const std::u16string& path, bool isFirst) {
    // The first sheet is scanned without asking hasMore(), so a missing first sheet is left for
    // scanTo to report.
    return isFirst || batch.hasMore() ? batch.scanTo(path) : S_FALSE;
}

// Meanwhile the program's windows are painted, and after a moment the person can stop it.
HRESULT scanWhileWaiting(ScanBatch& batch, const std::u16string& path, bool isFirst) {
    constexpr DWORD frameTime = 15; // milliseconds
    // Stays E_FAIL if the work throws before scanNext returns, since the job catches the exception
    // and nothing here reads failure().
    HRESULT answer = E_FAIL;
    // Declared after answer, so that its destructor waits for the thread while the captured
    // variables still exist. The work ignores progress, so the window stops it through
    // batch.cancel() and not through the job's flag. The wake is empty because the loop below
    // polls.
    const BackgroundJob job([&](const auto& progress) { answer = scanNext(batch, path, isFirst); }, [] {});
    RunWindow window(GetActiveWindow(), tr(u"Scan"), [&] { batch.cancel(); });
    // Each wait ends after 15 ms or as soon as the job is done, so the window is served often
    // without delaying the return.
    for (; !job.isDone(); job.waitAtMost(frameTime))
        window.serve(tr(u"Scan"), batch.percent());
    return answer;
}

} // namespace

// ---- the choice ----

void ChosenScanner::choose(const FoundScanner& scanner, const ScanAbilities& offered) {
    // Both are stored before obeyAbilities(), which measures the old settings against the new
    // abilities.
    chosen = scanner;
    abilities = offered;
    obeyAbilities();
}

HRESULT ChosenScanner::chooseNamed(const std::string& name) {
    constexpr DWORD patience = 120000; // milliseconds
    // One limit for the search and all questions together. The unsigned difference survives the
    // wrap of the tick count: from 0xFFFFFFF0 to 0x10 it is 32 ms.
    const auto goesOn = [start = GetTickCount()](int) { return GetTickCount() - start < patience; };
    HRESULT answer = SCAN_E_NOANSWER;
    for (const FoundScanner& found : library->find(goesOn)) {
        ScanAbilities offered;
        // The host may give either the label or the name. If a match fails to answer, the loop
        // goes on to the next one, and the choice changes only on success.
        if (found.label != name && found.name != name)
            continue;
        answer = askAbilities(*library, found, goesOn, offered);
        if (SUCCEEDED(answer)) {
            choose(found, offered);
            break;
        }
    }
    // Running out of patience looks to the host like a name that no scanner bears.
    return answer == E_ABORT ? SCAN_E_NOANSWER : answer;
}

void ChosenScanner::chooseSimulated() {
    // An empty chosen stands for the simulated scanner throughout this class.
    chosen.reset();
    abilities = simulatedAbilities();
    obeyAbilities();
}

// Restores the rule that the settings are ones the scanner offers. The source has to come first,
// because the largest paper depends on it.
void ChosenScanner::obeyAbilities() {
    keepWithin(abilities.sources, settings.source);
    keepWithin(abilities.duplexModes, settings.duplex);
    keepWithin(abilities.startModes, settings.startMode);
    // Unlike the settings above, an unoffered colour mode becomes grey and not the lowest offered
    // bit.
    if (!isOneOf(settings.colourMode, abilities.colourModes))
        settings.colourMode = SCAN_GREY;
    if (!(abilities.colourModes & SCAN_COLOUR))
        settings.dropout = SCAN_DROPOUT_NONE;
    // Between 150 and 600, a wish for 1200 becomes 600 and one for 75 becomes 150.
    settings.resolution =
        std::min(std::max(settings.resolution, abilities.lowestResolution), abilities.highestResolution);
    if (!abilities.hasBrightness)
        settings.brightness = ScanSettings::middleLevel;
    if (!abilities.hasContrast)
        settings.contrast = ScanSettings::middleLevel;
    const SIZE largest = largestPaper(settings.source), paper = settings.paperSize;
    // Paper that still fits keeps its scan area as well.
    if (fits(paper, largest))
        return;
    // Turning is tried before cutting, as it keeps the whole sheet: paper of 16800 by 10200 that
    // is too wide for 10200 by 16800 is taken upright. Otherwise each side is cut to the largest.
    if (const SIZE turned{paper.cy, paper.cx}; fits(turned, largest))
        takePaper(turned);
    else
        takePaper({std::min(paper.cx, largest.cx), std::min(paper.cy, largest.cy)});
}

SIZE ChosenScanner::largestPaper(LONG source) const {
    // Any source other than the feeder is measured as the glass.
    return source == SCAN_FEEDER ? SIZE{abilities.feederWidth, abilities.feederHeight}
                                 : SIZE{abilities.glassWidth, abilities.glassHeight};
}

void ChosenScanner::takePaper(SIZE size) {
    // The area always starts again as the whole sheet, since the old one could reach beyond the
    // new paper.
    settings.paperSize = size;
    settings.area = {0, 0, size.cx, size.cy};
}

using AbilityNumbers = std::array<LONG, sizeof(ScanAbilities) / sizeof(LONG)>;

std::u16string ChosenScanner::choiceAsText() const {
    if (!chosen)
        return u"";
    std::string text;
    // Writes the abilities as plain numbers, each followed by a space, then name, tab and label.
    // The bit_cast compiles only while ScanAbilities fills a whole number of LONGs. The order of
    // its members is thus part of the saved text, and restoreChoice must read it the same way.
    for (const LONG number : std::bit_cast<AbilityNumbers>(abilities))
        text += std::to_string(number) + ' ';
    return platform::fromUtf8(text + chosen->name + '\t' + chosen->label);
}

void ChosenScanner::restoreChoice(const std::u16string& text) {
    std::istringstream parts(platform::toUtf8(text));
    AbilityNumbers numbers;
    // A part that is no number puts the stream in a failed state, so all later reads fail too and
    // the present choice stays.
    for (LONG& number : numbers)
        parts >> number;
    FoundScanner scanner;
    // ignore() drops the space after the last number, which would otherwise begin the name. The
    // name ends at the tab and may contain spaces.
    std::getline(parts.ignore(), scanner.name, '\t');
    if (std::getline(parts, scanner.label))
        choose(scanner, std::bit_cast<ScanAbilities>(numbers));
}

// ---- values ----

// An operation that is one expression.
#define OPERATION(Name, parameters, result)                                                                  \
    HRESULT ChosenScanner::Name parameters {                                                                 \
        TOOLKIT_CALL("IScanner::" #Name);                                                                    \
        return result;                                                                                       \
    }

// clang-format off
OPERATION(GetModel, (BSTR* text), toolkit::giveText(text, chosen ? platform::fromUtf8(chosen->label) : tr(simulatedModel)))
OPERATION(GetDriver, (BSTR* text), toolkit::giveText(text, chosen ? platform::fromUtf8(chosen->name) : tr(u"Built in", u"driver")))
OPERATION(GetEngine, (IUnknown** object), engine ? CComPtr<IUnknown>(engine).CopyTo(object) : E_FAIL)
OPERATION(IsInitialized, (VARIANT_BOOL* done), give(done, initialised ? VARIANT_TRUE : VARIANT_FALSE))
OPERATION(BeginSettingsUI, (), S_OK)
OPERATION(EndSettingsUI, (), S_OK)

OPERATION(GetSupportedPaperSources, (LONG* flags), give(flags, abilities.sources))
OPERATION(GetSupportedFeeders, (LONG* flags), give(flags, abilities.sources & SCAN_FEEDER ? feeders : 0))
OPERATION(GetSupportedDuplexModes, (LONG* flags), give(flags, abilities.duplexModes))
OPERATION(GetSupportedResolutions, (LONG* flags), give(flags, abilities.resolutions))
OPERATION(GetSupportedOrientations, (LONG* flags), give(flags, orientations))
OPERATION(GetSupportedColorModes, (LONG* flags), give(flags, abilities.colourModes))
OPERATION(GetSupportedDropoutColors, (LONG* flags), give(flags, abilities.colourModes & SCAN_COLOUR ? dropouts : SCAN_DROPOUT_NONE))
OPERATION(GetSupportedStartModes, (LONG* flags), give(flags, abilities.startModes))
OPERATION(IsAutoBrightnessSupported, (VARIANT_BOOL* supported), give(supported, VARIANT_TRUE))
OPERATION(GetMaxBrightness, (LONG* value), giveIf(abilities.hasBrightness, value, ScanSettings::maxLevel))
OPERATION(GetMaxContrast, (LONG* value), giveIf(abilities.hasContrast, value, ScanSettings::maxLevel))
OPERATION(GetDefaultBrightness, (LONG* value), give(value, ScanSettings::middleLevel))
OPERATION(GetDefaultContrast, (LONG* value), give(value, ScanSettings::middleLevel))
OPERATION(GetMaxPaperSize, (LONG* width, LONG* height), giveSize(width, height, largestPaper(settings.source)))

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

OPERATION(SetFeeder, (LONG value), setIf(!value || isOneOf(value, feeders), settings.feeder, value))
OPERATION(SetDuplex, (LONG value), setIf(isOneOf(value, abilities.duplexModes), settings.duplex, value))
OPERATION(SetResolution, (LONG value), setIf(value >= abilities.lowestResolution && value <= abilities.highestResolution, settings.resolution, value))
OPERATION(SetOrientation, (LONG value), setIf(isOneOf(value, orientations), settings.orientation, value))
OPERATION(SetBrightness, (LONG index, LONG value), setIf(abilities.hasBrightness && (isLevel(value) || value == SCAN_AUTOBRIGHTNESS), settings.brightness, value))
OPERATION(SetContrast, (LONG index, LONG value), setIf(abilities.hasContrast && isLevel(value), settings.contrast, value))
OPERATION(SetColorMode, (LONG value), setIf(isOneOf(value, abilities.colourModes), settings.colourMode, value))
OPERATION(SetDropoutColor, (LONG value), setIf(isOneOf(value, dropouts), settings.dropout, value))
// clang-format on

HRESULT ChosenScanner::SetPaperSource(LONG value) {
    TOOLKIT_CALL("IScanner::SetPaperSource");
    if (!isOneOf(value, abilities.sources))
        return E_INVALIDARG;
    settings.source = value;
    // If the paper is turned or cut here, the scan area is reset too, so a host should set the
    // source before the area.
    obeyAbilities(); // the other source may take smaller paper
    return S_OK;
}

HRESULT ChosenScanner::Init(LONG reserved, BSTR name) {
    TOOLKIT_CALL("IScanner::Init");
    // A null or empty name keeps the present scanner and succeeds.
    const HRESULT answer = name && *name ? chooseNamed(platform::toUtf8(name)) : S_OK;
    // Stays set once an Init has succeeded, even if a later one fails.
    initialised |= SUCCEEDED(answer);
    return answer;
}

HRESULT ChosenScanner::Reset() {
    TOOLKIT_CALL("IScanner::Reset");
    // The scanner stays chosen; the defaults are then fitted to it, as it may not offer them.
    settings = {};
    obeyAbilities();
    return S_OK;
}

HRESULT ChosenScanner::GetStartMode(VARIANT_BOOL* keepUI, LONG* mode) {
    TOOLKIT_CALL("IScanner::GetStartMode");
    // mode is tested first, so that keepUI isn't written when the call is going to fail.
    return mode && SUCCEEDED(give(keepUI, settings.keepInterface)) ? give(mode, settings.startMode)
                                                                   : E_POINTER;
}

HRESULT ChosenScanner::SetStartMode(LONG mode, VARIANT_BOOL keepUI) {
    TOOLKIT_CALL("IScanner::SetStartMode");
    if (!isOneOf(mode, abilities.startModes))
        return E_INVALIDARG;
    settings.startMode = mode;
    settings.keepInterface = keepUI;
    return S_OK;
}

HRESULT ChosenScanner::IsPaperSupported(LONG id, VARIANT_BOOL portrait, LONG source,
                                        VARIANT_BOOL* supported) {
    TOOLKIT_CALL("IScanner::IsPaperSupported");
    const SIZE largest = largestPaper(source);
    // An unknown id gives VARIANT_FALSE and no error. Landscape swaps the sides and is granted on
    // the glass alone: format 41 then needs room for 10200 by 6600.
    const bool isTaken = std::ranges::any_of(formats, [&](const auto& format) {
        const auto [width, height] = format.size;
        return format.id == id && (portrait ? fits({width, height}, largest)
                                            : source == SCAN_FLATBED && fits({height, width}, largest));
    });
    return give(supported, isTaken ? VARIANT_TRUE : VARIANT_FALSE);
}

HRESULT ChosenScanner::SetPaperSize(LONG width, LONG height) {
    TOOLKIT_CALL("IScanner::SetPaperSize");
    if (width <= 0 || height <= 0 || !fits({width, height}, largestPaper(settings.source)))
        return E_INVALIDARG;
    // An accepted size also resets the scan area, so the area has to be set afterwards.
    takePaper({width, height});
    return S_OK;
}

HRESULT ChosenScanner::SetScanArea(LONG x, LONG y, LONG width, LONG height) {
    TOOLKIT_CALL("IScanner::SetScanArea");
    // Subtracting from the paper avoids the overflow that x + width could have; x and y are known
    // not to be negative by then. On paper 10200 wide, x = 200 allows a width of up to 10000.
    if (x < 0 || y < 0 || width <= 0 || height <= 0 || width > settings.paperSize.cx - x ||
        height > settings.paperSize.cy - y)
        return E_INVALIDARG;
    // Kept as edges, which GetScanArea turns back into a width and height.
    settings.area = {x, y, x + width, y + height};
    return S_OK;
}

HRESULT ChosenScanner::GetScanArea(LONG* x, LONG* y, LONG* width, LONG* height) {
    TOOLKIT_CALL("IScanner::GetScanArea");
    const RECT& area = settings.area;
    // width and height are tested before giveSize writes x and y, so one null pointer among the
    // four leaves all of them unwritten.
    return width && height && SUCCEEDED(giveSize(x, y, {area.left, area.top}))
               ? giveSize(width, height, {area.right - area.left, area.bottom - area.top})
               : E_POINTER;
}

// ---- scanning ----

ScanSettings ChosenScanner::settingsInForce() const {
    // What the host has set reaches a batch only with SCAN_START_DIRECT. In other modes
    // takesStack() and ScanPages go by the default source too, whatever GetPaperSource says.
    return settings.startMode == SCAN_START_DIRECT ? settings : ScanSettings(); // else the scanner's own
}

bool ChosenScanner::takesStack() const { return settingsInForce().source == SCAN_FEEDER; }

std::shared_ptr<ScanBatch> ChosenScanner::newBatch() {
    return chosen ? scanWith(*library, *chosen, settingsInForce()) : scanPaper(paper, settingsInForce());
}

HRESULT ChosenScanner::ScanPages(BSTR path, LONG format, LONG reserved1, LONG reserved2) {
    TOOLKIT_CALL("IScanner::ScanPages");
    if (!path || format != SCAN_FORMAT_BMP)
        return E_INVALIDARG;
    // A listener may release the last outside reference during an event, and members are still
    // used after it.
    const CComPtr<IScanner> kept = this;
    const auto fire = [&](auto event, auto... arguments) {
        // Goes through a copy, so that listeners can come or go during an event. Sinks without
        // IScannerEvents are passed over.
        for (const auto& sink : sinks.copy())
            if (const CComQIPtr<IScannerEvents> listener(sink); listener)
                (listener.p->*event)(this, arguments...);
    };
    const platform::PathParts parts = platform::splitPath(path);
    HRESULT result = S_OK;
    LONG pages = 0;
    VARIANT_BOOL goOn = VARIANT_TRUE;
    // Made once, as is the source below, so a listener that changes settings during the run
    // doesn't affect its remaining pages.
    const std::shared_ptr<ScanBatch> batch = newBatch();
    const LONG source = settingsInForce().source;
    fire(&IScannerEvents::ScanStarted, source, path);
    do {
        // From a feeder, scan.bmp becomes scan0001.bmp, scan0002.bmp and so on; the glass keeps
        // the given name.
        const std::u16string number = source == SCAN_FEEDER ? platform::format(u"%04d", {pages + 1}) : u"";
        const std::u16string file = parts.folder + parts.name + number + parts.extension;
        // A real scanner works on a thread behind a window with a way to stop; the simulated one
        // runs right here.
        result = (chosen ? scanWhileWaiting : scanNext)(*batch, file, pages == 0);
        // Counted before the event, so the first page is reported as 1. All listeners share goOn,
        // and the last to write it decides. It is heeded before the next look for a sheet, so
        // stopping takes in no further one.
        if (result == S_OK)
            fire(&IScannerEvents::PageScanned, ++pages, &goOn);
    } while (result == S_OK && goOn);
    // S_FALSE is the ordinary end of a stack, which the host sees as success.
    if (result == S_FALSE)
        result = S_OK;
    // Comes before ScanFinished, which follows a failed run as well as a good one. The temporary
    // CComBSTR lives until fire returns, so a listener that keeps the text must copy it.
    if (FAILED(result))
        fire(&IScannerEvents::StatusChanged, result, 0, CComBSTR(reasonOfScan(result).c_str()).m_str);
    fire(&IScannerEvents::ScanFinished, pages, result);
    return result;
}

// ---- for workflows ----

HRESULT ChosenScanner::GetItem(LONG index, IScanSource** source) {
    // The scanner is its own single source, so index 0 gives another interface of this object.
    return index == 0 ? QueryInterface(source) : E_INVALIDARG;
}

HRESULT ChosenScanner::RunWizard(BSTR name, HWND owner) { return setUpScanner(*this, owner); }

HRESULT ChosenScanner::SetTarget(IScanTarget* target) {
    return target ? S_OK : E_POINTER; // the values are the same for every document
}

HRESULT ChosenScanner::GetDevice(IScanTarget* target, IScanDevice** device) {
    // The pointer holds the new object until CopyTo has given the caller a reference. No batch
    // exists until the workflow calls Prepare.
    const CComPtr<IScanDevice> object = new ScanDevice(*this);
    return object.CopyTo(device);
}

HRESULT ChosenScanner::Update() {
    return S_OK; // every value holds as soon as it is set
}
