// The application's scanner: the one that a person has chosen among those of the system, or else the
// simulated one. It obeys every value that it accepts, and refuses those that it does not offer.
#pragma once

#include "toolkit/host/EventSource.h"
#include "toolkit/host/SimulatedScanner.h"
#include "toolkit/host/SystemScanner.h"
#include "toolkit/support/NoAutomation.h"

#include <optional>

struct IHApplication; // HostDocument.h

class ChosenScanner
    : public EventSource<IScannerEvents, toolkit::NoAutomation<
                                             platform::Object<IScanner, IScanSources, IScanSource,
                                                              IConnectionPointContainer, IConnectionPoint>>> {
public:
    ~ChosenScanner() override { library->rest(); }

    ScannerLibrary* library = &loadScannerLibrary(); // of the real ones
    PaperStack paper;                                // of the simulated scanner
    IUnknown* engine = nullptr; // holds no reference: the application clears it when it ends

    // What is set stays, as far as the new scanner offers it.
    void choose(const FoundScanner& scanner, const ScanAbilities& abilities);
    void chooseSimulated();
    const std::optional<FoundScanner>& device() const { return chosen; } // nothing: the simulated one
    std::shared_ptr<ScanBatch> newBatch();
    bool takesStack() const; // instead of the one sheet on its glass

    // The choice as a text, for the next start of the program. No scanner is asked.
    std::u16string choiceAsText() const;
    void restoreChoice(const std::u16string& text);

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

private:
    HRESULT chooseNamed(const std::string& name);
    ScanSettings settingsInForce() const;
    SIZE largestPaper(LONG source) const;
    void takePaper(SIZE size);
    void obeyAbilities();

    std::optional<FoundScanner> chosen;
    ScanAbilities abilities = simulatedAbilities();
    ScanSettings settings;
    bool initialised = false;
};

ChosenScanner& ScannerOf(IHApplication* application); // the built-in one
