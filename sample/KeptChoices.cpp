/*
 * Copies choices between the stored settings and the two places where they are in force: the
 * kernel's settings for new documents, and the application's scanner. Tables of names drive both
 * directions, so that what is kept under a name is also restored from it. Keeping skips what can't
 * be read. Restoring first looks at one stored number for the bar and one for the scanner, and
 * where that is 0 or absent it leaves the present values alone.
 */
#include "sample/KeptChoices.h"

#include "platform/core/Text.h"
#include "sample/Settings.h"
#include "toolkit/host/ChosenScanner.h"
#include "toolkit/host/Hosting.h"
#include "toolkit/kernel/RecognitionSettings.h"

namespace {

// The workflow bar keeps its choices in the kernel's settings; those of set 0 hold for new documents.
constexpr int newDocuments = 0;
constexpr char version[] = "DorvPlus.Document.WFBCS.Version",
               zoneTemplate[] = "DorvPlus.Document.ZoneTemplate";
// The version is kept like the other numbers, but restoreBar also reads it by itself, as the sign
// that a bar was ever kept.
constexpr const char* barNumbers[] = {version,
                                      "DorvPlus.Document.WFBCS.Start.Type",
                                      "DorvPlus.Document.WFBCS.Source.Type",
                                      "DorvPlus.Document.WFBCS.Target.Type",
                                      "DorvPlus.Document.CustomLayout",
                                      "Kernel.LegalPleading"};
constexpr const char* barTexts[] = {"DorvPlus.Document.WFBCS.Start.ID", "DorvPlus.Document.WFBCS.Source.ID",
                                    "DorvPlus.Document.WFBCS.Target.ID", zoneTemplate};
constexpr LPCWSTR layoutSetting = u"Layout";

// The kernel's names for its settings serve as names in the store, too.
std::u16string registryName(const char* name) { return platform::widen(name); }

void keepBar() {
    // Set beforehand, so that the automatic mode is stored if the kernel hands out none.
    int layout = PROCESSING_AUTOMATIC;
    KernelGetProcessingMode(newDocuments, &layout);
    WriteSetting(layoutSetting, layout);
    // A negative result means that the kernel gave no value; the store then keeps what it had
    // under this name.
    for (const char* name : barNumbers)
        if (int value = 0; KernelReadInt(newDocuments, KernelNumberSetting(name), &value) >= 0)
            WriteSetting(registryName(name).c_str(), value);
    for (const char* name : barTexts)
        if (const WCHAR* text = u""; KernelReadText(newDocuments, KernelTextSetting(name), &text) >= 0)
            WriteTextSetting(registryName(name).c_str(), text);
}

void restoreBar() {
    if (!ReadSetting(registryName(version).c_str(), 0))
        return; // nothing was chosen yet
    KernelSetProcessingMode(newDocuments, ReadSetting(layoutSetting, PROCESSING_AUTOMATIC));
    for (const char* name : barNumbers)
        KernelWriteInt(newDocuments, KernelNumberSetting(name), ReadSetting(registryName(name).c_str(), 0));
    for (const char* name : barTexts) {
        const std::u16string text = ReadTextSetting(registryName(name).c_str());
        // The zone template is a path, and its file may have gone since the last start. New
        // documents then begin without a template. An empty path has no attributes either and ends
        // as the same empty text.
        const bool hasVanished =
            name == zoneTemplate && GetFileAttributesW(text.c_str()) == INVALID_FILE_ATTRIBUTES;
        KernelWriteText(newDocuments, KernelTextSetting(name), hasVanished ? u"" : text.c_str());
    }
}

// Each row ties a stored name to its getter and setter, so one loop keeps all values and another
// restores them; a further value needs only a row. The first row has a second duty: restoreScanner
// takes a 0 under its name to mean that no values were kept, so the order matters.
const struct {
    LPCWSTR name;
    HRESULT (IScanner::*get)(LONG* value);
    HRESULT (IScanner::*set)(LONG value);
} scannerValues[] = {
    {u"ScannerSource", &IScanner::GetPaperSource, &IScanner::SetPaperSource},
    {u"ScannerFeeder", &IScanner::GetFeeder, &IScanner::SetFeeder},
    {u"ScannerDuplex", &IScanner::GetDuplex, &IScanner::SetDuplex},
    {u"ScannerResolution", &IScanner::GetResolution, &IScanner::SetResolution},
    {u"ScannerOrientation", &IScanner::GetOrientation, &IScanner::SetOrientation},
    {u"ScannerColourMode", &IScanner::GetColorMode, &IScanner::SetColorMode},
    {u"ScannerDropout", &IScanner::GetDropoutColor, &IScanner::SetDropoutColor},
};
// These take an index besides.
const struct {
    LPCWSTR name;
    HRESULT (IScanner::*get)(LONG index, LONG* value);
    HRESULT (IScanner::*set)(LONG index, LONG value);
} scannerLevels[] = {
    {u"ScannerBrightness", &IScanner::GetBrightness, &IScanner::SetBrightness},
    {u"ScannerContrast", &IScanner::GetContrast, &IScanner::SetContrast},
};
constexpr LPCWSTR scannerSetting = u"Scanner", startSetting = u"ScannerStart",
                  ownWindowSetting = u"ScannerKeepsWindow", widthSetting = u"ScannerPaperWidth",
                  heightSetting = u"ScannerPaperHeight",
                  areaSettings[] = {u"ScannerAreaLeft", u"ScannerAreaTop", u"ScannerAreaWidth",
                                    u"ScannerAreaHeight"};

void keepScanner(ChosenScanner& scanner) {
    WriteTextSetting(scannerSetting, scanner.choiceAsText().c_str());
    LONG value = 0;
    for (const auto& [name, get, set] : scannerValues)
        if (SUCCEEDED((scanner.*get)(&value)))
            WriteSetting(name, value);
    // Only the level at index 0 is kept, and restored to the same index.
    for (const auto& [name, get, set] : scannerLevels)
        if (SUCCEEDED((scanner.*get)(0, &value)))
            WriteSetting(name, value);
    // The getter gives the flag first and the mode second, while SetStartMode takes them the other
    // way round. VARIANT_TRUE is stored as -1, and the cast in restoreScanner turns it back.
    if (VARIANT_BOOL keepsWindow; SUCCEEDED(scanner.GetStartMode(&keepsWindow, &value))) {
        WriteSetting(startSetting, value);
        WriteSetting(ownWindowSetting, keepsWindow);
    }
    if (SIZE paper; SUCCEEDED(scanner.GetPaperSize(&paper.cx, &paper.cy))) {
        WriteSetting(widthSetting, paper.cx);
        WriteSetting(heightSetting, paper.cy);
    }
    if (LONG area[4]; SUCCEEDED(scanner.GetScanArea(&area[0], &area[1], &area[2], &area[3])))
        for (size_t i = 0; i < std::size(area); ++i)
            WriteSetting(areaSettings[i], area[i]);
}

// The scanner refuses what it doesn't offer, and keeps its own value then.
void restoreScanner(ChosenScanner& scanner) {
    // The choice of the scanner comes first, because the values after it are meant for that
    // scanner.
    scanner.restoreChoice(ReadTextSetting(scannerSetting));
    if (!ReadSetting(scannerValues[0].name, 0))
        return;
    for (const auto& [name, get, set] : scannerValues)
        (scanner.*set)(ReadSetting(name, 0));
    for (const auto& [name, get, set] : scannerLevels)
        (scanner.*set)(0, ReadSetting(name, 0));
    scanner.SetStartMode(ReadSetting(startSetting, 0), VARIANT_BOOL(ReadSetting(ownWindowSetting, 0)));
    scanner.SetPaperSize(ReadSetting(widthSetting, 0), ReadSetting(heightSetting, 0));
    scanner.SetScanArea(ReadSetting(areaSettings[0], 0), ReadSetting(areaSettings[1], 0),
                        ReadSetting(areaSettings[2], 0), ReadSetting(areaSettings[3], 0));
}

} // namespace

void KeepChoices(IHApplication* application) {
    keepBar();
    keepScanner(ScannerOf(application));
}

void RestoreChoices(IHApplication* application) {
    restoreBar();
    restoreScanner(ScannerOf(application));
}
