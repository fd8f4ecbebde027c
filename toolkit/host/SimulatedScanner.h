// The application's scanner: a flatbed with a feeder that holds pictures as its paper. It obeys every value
// that it accepts, and refuses those that it does not offer. The first sheet also lies on the glass, and the
// feeder starts each batch with it.
#pragma once

#include "toolkit/host/EventSource.h"
#include "toolkit/host/ScanSettings.h"
#include "toolkit/host/Scanner.h"
#include "toolkit/support/NoAutomation.h"

#include <mutex>

struct IHApplication; // HostDocument.h

class SimulatedScanner
    : public EventSource<
          IScannerEvents,
          toolkit::NoAutomation<platform::Object<IScanner, IScanSources, IScanSource, IScanDevice,
                                                 IConnectionPointContainer, IConnectionPoint>>> {
public:
    std::vector<std::shared_ptr<store::Picture>> paper;
    IUnknown* engine = nullptr; // holds no reference: the application clears it when it ends

    // ---- IScanner ----
    HRESULT GetModel(BSTR* model) override;
    HRESULT GetDriver(BSTR* driver) override;
    HRESULT IsInitialized(VARIANT_BOOL* initialised) override;
    HRESULT GetSupportedStartModes(LONG* flags) override;
    HRESULT GetSupportedPaperSources(LONG* flags) override;
    HRESULT GetPaperSource(LONG* value) override;
    HRESULT SetPaperSource(LONG value) override;
    HRESULT GetSupportedFeeders(LONG* flags) override;
    HRESULT GetFeeder(LONG* value) override;
    HRESULT SetFeeder(LONG value) override;
    HRESULT GetSupportedDuplexModes(LONG* flags) override;
    HRESULT GetDuplex(LONG* value) override;
    HRESULT SetDuplex(LONG value) override;
    HRESULT GetSupportedResolutions(LONG* flags) override;
    HRESULT GetResolution(LONG* value) override;
    HRESULT SetResolution(LONG value) override;
    HRESULT GetSupportedOrientations(LONG* flags) override;
    HRESULT GetOrientation(LONG* value) override;
    HRESULT SetOrientation(LONG value) override;
    HRESULT IsAutoBrightnessSupported(VARIANT_BOOL* supported) override;
    HRESULT GetMaxBrightness(LONG* value) override;
    HRESULT GetDefaultBrightness(LONG* value) override;
    HRESULT GetBrightness(LONG index, LONG* value) override;
    HRESULT SetBrightness(LONG index, LONG value) override;
    HRESULT GetMaxContrast(LONG* value) override;
    HRESULT GetDefaultContrast(LONG* value) override;
    HRESULT GetContrast(LONG index, LONG* value) override;
    HRESULT SetContrast(LONG index, LONG value) override;
    HRESULT GetSupportedColorModes(LONG* flags) override;
    HRESULT GetColorMode(LONG* value) override;
    HRESULT SetColorMode(LONG value) override;
    HRESULT GetSupportedDropoutColors(LONG* flags) override;
    HRESULT GetDropoutColor(LONG* value) override;
    HRESULT SetDropoutColor(LONG value) override;
    HRESULT GetEngine(IUnknown** engine) override;
    HRESULT Init(LONG reserved, BSTR name) override;
    HRESULT Reset() override;
    HRESULT BeginSettingsUI() override;
    HRESULT EndSettingsUI() override;
    HRESULT GetStartMode(VARIANT_BOOL* keepUI, LONG* mode) override;
    HRESULT SetStartMode(LONG mode, VARIANT_BOOL keepUI) override;
    HRESULT GetMaxPaperSize(LONG* width, LONG* height) override;
    HRESULT IsPaperSupported(LONG paper, VARIANT_BOOL portrait, LONG source,
                             VARIANT_BOOL* supported) override;
    HRESULT SetPaperSize(LONG width, LONG height) override;
    HRESULT GetPaperSize(LONG* width, LONG* height) override;
    HRESULT SetScanArea(LONG x, LONG y, LONG width, LONG height) override;
    HRESULT GetScanArea(LONG* x, LONG* y, LONG* width, LONG* height) override;
    HRESULT ScanPages(BSTR path, LONG format, LONG reserved1, LONG reserved2) override;

    // ---- for workflows ----
    HRESULT GetItem(LONG index, IScanSource** source) override;
    HRESULT RunWizard(BSTR name, HWND owner) override;
    HRESULT SetTarget(IScanTarget* target) override;
    HRESULT GetDevice(IScanTarget* target, IScanDevice** device) override;
    HRESULT GetCapabilities(LONG* colourModes) override { return GetSupportedColorModes(colourModes); }
    HRESULT Update() override;
    HRESULT Prepare() override;
    HRESULT GetName(BSTR* name) override; // the same in every language
    HRESULT ScanSheet(BSTR path, VARIANT_BOOL* more) override;

private:
    // What was set, and the paper that lay ready, when the first sheet went in.
    struct Batch {
        ScanSettings settings;
        std::vector<std::shared_ptr<store::Picture>> paper;
        size_t next = 0;

        bool hasMore() const;
        HRESULT scanNext(const std::u16string& path);
    };
    Batch newBatch() const;

    ScanSettings settings;
    bool initialised = false;
    std::mutex batchLock; // a run scans on a thread of its own
    Batch batch;          // of the run
};

SimulatedScanner& ScannerOf(IHApplication* application); // the built-in one
