// Scanners, as the scanner control sees them (IScanner) and as the workflow does (IScanSources). Supported
// sets are flags, resolutions dots per inch, sizes and positions 1/1200 inch.
#pragma once

#include "platform/com/TypeTable.h"

inline constexpr LONG SCAN_UNITS_PER_INCH = 1200;
inline constexpr LONG SCAN_AUTOBRIGHTNESS = 0x7FFFFFFF;
inline constexpr LONG SCAN_FORMAT_BMP = 10;

// Why a sheet could not be scanned, besides E_ACCESSDENIED, E_OUTOFMEMORY and, after a stop, E_ABORT.
inline constexpr HRESULT SCAN_E_NOANSWER = HRESULT(0x80040830); // switched off, unplugged, or no scanner
inline constexpr HRESULT SCAN_E_NOPAPER = HRESULT(0x80040831);  // not at the end of a stack, which is none
inline constexpr HRESULT SCAN_E_JAM = HRESULT(0x80040832);
inline constexpr HRESULT SCAN_E_COVEROPEN = HRESULT(0x80040833);
inline constexpr HRESULT SCAN_E_BUSY = HRESULT(0x80040834);
inline constexpr HRESULT SCAN_E_WARMINGUP = HRESULT(0x80040835);
inline constexpr HRESULT SCAN_E_LOCKED = HRESULT(0x80040836); // for transport

// Paper sources, and how many sheets a feeder takes in.
inline constexpr LONG SCAN_FLATBED = 0x1, SCAN_TRANSPARENCY = 0x2, SCAN_FEEDER = 0x4, SCAN_HANDFED = 0x10,
                      SCAN_ANYSOURCE = 0x20;
inline constexpr LONG SCAN_FEED_DEFAULT = 0, SCAN_FEED_ONE = 0x100, SCAN_FEED_ALL = 0x200;
// Orientations and duplex modes.
inline constexpr LONG SCAN_UPRIGHT = 0x1, SCAN_TURNRIGHT = 0x2, SCAN_TURNOVER = 0x4, SCAN_TURNLEFT = 0x8,
                      SCAN_TURNASNEEDED = 0x10;
inline constexpr LONG SCAN_FRONTONLY = 0x1, SCAN_DUPLEXBOOK = 0x2, SCAN_DUPLEXPAD = 0x4;
// Start modes. Only a direct start obeys the values that were set.
inline constexpr LONG SCAN_START_OWNWINDOW = 0x10, SCAN_START_DIRECT = 0x20, SCAN_START_OWNSETTINGS = 0x40;
// Colour modes, and the colour that a scan without colours leaves out.
inline constexpr LONG SCAN_BLACKWHITE = 0x1, SCAN_HALFTONE = 0x2, SCAN_GREY16 = 0x4, SCAN_GREY = 0x8,
                      SCAN_COLOUR = 0x80;
inline constexpr LONG SCAN_DROPOUT_NONE = 0x1, SCAN_DROPOUT_RED = 0x2, SCAN_DROPOUT_GREEN = 0x4,
                      SCAN_DROPOUT_BLUE = 0x8, SCAN_DROPOUT_CYAN = 0x10, SCAN_DROPOUT_MAGENTA = 0x20,
                      SCAN_DROPOUT_YELLOW = 0x40;

// The flags of GetSupportedResolutions.
struct ScanResolution {
    LONG flag;
    LONG dpi;
};
inline constexpr ScanResolution SCAN_RESOLUTIONS[] = {
    {0x1, 75},    {0x2, 100},   {0x4, 150},    {0x8, 200},    {0x10, 240},    {0x20, 300},    {0x40, 400},
    {0x100, 600}, {0x200, 800}, {0x400, 1200}, {0x800, 1600}, {0x1000, 2400}, {0x2000, 3200}, {0x4000, 4800}};
inline constexpr LONG SCAN_RESOLUTION_HIGHEST = 0x8000, SCAN_RESOLUTION_CURRENT = 0x10000;

// A connection point container, for IScannerEvents.
INTERFACE_ID(IScanner, "2a403115-b275-47c1-a3b0-f788ff3818c6")
struct IScanner : IDispatch {
    virtual HRESULT GetModel(BSTR* model) = 0;
    virtual HRESULT GetDriver(BSTR* driver) = 0;
    virtual HRESULT IsInitialized(VARIANT_BOOL* initialised) = 0;
    virtual HRESULT GetSupportedStartModes(LONG* flags) = 0;
    virtual HRESULT GetSupportedPaperSources(LONG* flags) = 0;
    virtual HRESULT GetPaperSource(LONG* value) = 0;
    virtual HRESULT SetPaperSource(LONG value) = 0;
    virtual HRESULT GetSupportedFeeders(LONG* flags) = 0;
    virtual HRESULT GetFeeder(LONG* value) = 0;
    virtual HRESULT SetFeeder(LONG value) = 0;
    virtual HRESULT GetSupportedDuplexModes(LONG* flags) = 0;
    virtual HRESULT GetDuplex(LONG* value) = 0;
    virtual HRESULT SetDuplex(LONG value) = 0;
    virtual HRESULT GetSupportedResolutions(LONG* flags) = 0;
    virtual HRESULT GetResolution(LONG* value) = 0;
    virtual HRESULT SetResolution(LONG value) = 0;
    virtual HRESULT GetSupportedOrientations(LONG* flags) = 0;
    virtual HRESULT GetOrientation(LONG* value) = 0;
    virtual HRESULT SetOrientation(LONG value) = 0;
    virtual HRESULT IsAutoBrightnessSupported(VARIANT_BOOL* supported) = 0;
    virtual HRESULT GetMaxBrightness(LONG* value) = 0;
    virtual HRESULT GetDefaultBrightness(LONG* value) = 0;
    virtual HRESULT GetBrightness(LONG index, LONG* value) = 0;
    virtual HRESULT SetBrightness(LONG index, LONG value) = 0;
    virtual HRESULT GetMaxContrast(LONG* value) = 0;
    virtual HRESULT GetDefaultContrast(LONG* value) = 0;
    virtual HRESULT GetContrast(LONG index, LONG* value) = 0;
    virtual HRESULT SetContrast(LONG index, LONG value) = 0;
    virtual HRESULT GetSupportedColorModes(LONG* flags) = 0;
    virtual HRESULT GetColorMode(LONG* value) = 0;
    virtual HRESULT SetColorMode(LONG value) = 0;
    virtual HRESULT GetSupportedDropoutColors(LONG* flags) = 0;
    virtual HRESULT GetDropoutColor(LONG* value) = 0;
    virtual HRESULT SetDropoutColor(LONG value) = 0;
    virtual HRESULT GetEngine(IUnknown** engine) = 0;
    // With a name, as GetModel or GetDriver tells it, that scanner takes the place of this one. Looking for
    // it takes many seconds.
    virtual HRESULT Init(LONG reserved, BSTR name) = 0;
    virtual HRESULT Reset() = 0;
    virtual HRESULT BeginSettingsUI() = 0;
    virtual HRESULT EndSettingsUI() = 0;
    virtual HRESULT GetStartMode(VARIANT_BOOL* keepUI, LONG* mode) = 0;
    virtual HRESULT SetStartMode(LONG mode, VARIANT_BOOL keepUI) = 0;
    virtual HRESULT GetMaxPaperSize(LONG* width, LONG* height) = 0;
    virtual HRESULT IsPaperSupported(LONG paper, VARIANT_BOOL portrait, LONG source,
                                     VARIANT_BOOL* supported) = 0;
    virtual HRESULT SetPaperSize(LONG width, LONG height) = 0;
    virtual HRESULT GetPaperSize(LONG* width, LONG* height) = 0;
    virtual HRESULT SetScanArea(LONG x, LONG y, LONG width, LONG height) = 0;
    virtual HRESULT GetScanArea(LONG* x, LONG* y, LONG* width, LONG* height) = 0;
    // Writes a bitmap file; from a feeder its name carries the sheet's number ("0001") before the extension.
    virtual HRESULT ScanPages(BSTR path, LONG format, LONG reserved1, LONG reserved2) = 0;
};

INTERFACE_ID(IScannerEvents, "75b731ce-a03e-4e35-a439-684059e1407c")
struct IScannerEvents : IUnknown {
    virtual HRESULT ScanStarted(IScanner* scanner, LONG source, BSTR path) = 0;
    virtual HRESULT ScanFinished(IScanner* scanner, LONG pages, HRESULT result) = 0;
    virtual HRESULT PageScanned(IScanner* scanner, LONG page, VARIANT_BOOL* goOn) = 0;
    virtual HRESULT StatusChanged(IScanner* scanner, LONG status, LONG percent, BSTR text) = 0;
};

// What pages are scanned for: every document is one.
INTERFACE_ID(IScanTarget, "e1256572-7a68-4f49-8acf-f21a38a61d30")
struct IScanTarget : IUnknown {
    virtual HRESULT GetSettingsId(LONG* id) = 0;
};

INTERFACE_ID(IScanDevice, "ca28eb88-7179-4514-869c-7f0cb367a2c3")
struct IScanDevice : IUnknown {
    virtual HRESULT Prepare() = 0; // before the name is read, and before each batch of sheets
    virtual HRESULT GetName(BSTR* name) = 0;
    // Scans one sheet into a picture file at exactly that path; `more` tells whether the feeder holds
    // another. Called on a thread of the run's own, as it may take long.
    virtual HRESULT ScanSheet(BSTR path, VARIANT_BOOL* more) = 0;
    // No other sheet is wanted, and the one at work is given up soon. Returns at once: S_FALSE when a sheet
    // may have left the feeder that is in no picture, or not on both sides.
    virtual HRESULT Cancel() { return S_OK; }
    // Called like ScanSheet when that has told of more: S_FALSE when there is no other sheet after all. Some
    // feeders find out only by taking it in, and the last one is a page of the document by then.
    virtual HRESULT TakeNextSheet() { return S_OK; }
};

INTERFACE_ID(IScanSource, "1d3c30bb-a0f5-45ed-8081-0dff57dfde43")
struct IScanSource : IUnknown {
    virtual HRESULT SetTarget(IScanTarget* target) = 0;
    virtual HRESULT GetDevice(IScanTarget* target, IScanDevice** device) = 0;
    virtual HRESULT GetCapabilities(LONG* colourModes) = 0;
    virtual HRESULT GetColorMode(LONG* mode) = 0;
    virtual HRESULT SetColorMode(LONG mode) = 0;
    virtual HRESULT Update() = 0;
};

INTERFACE_ID(IScanSources, "7467b8d8-2054-4dbb-a2d4-ac3b73528227")
struct IScanSources : IUnknown {
    virtual HRESULT GetItem(LONG index, IScanSource** source) = 0; // 0 is the one in use; none: fails
    virtual HRESULT RunWizard(BSTR name, HWND owner) = 0;          // a person chooses the one in use
};
