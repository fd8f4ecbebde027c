#include "controls/scanner/ScannerValues.h"

namespace {

using Value = CScannerValues::Value;

struct Accessors {
    HRESULT (*get)(IScanner& scanner, Value& value);
    HRESULT (*set)(IScanner& scanner, const Value& value);
};

template <auto get, auto set>
constexpr Accessors number{[](IScanner& scanner, Value& value) { return (scanner.*get)(&value[0]); },
                           [](IScanner& scanner, const Value& value) { return (scanner.*set)(value[0]); }};

// Brightness and contrast are those of channel 0, which stands for all.
template <auto get, auto set>
constexpr Accessors level{[](IScanner& scanner, Value& value) { return (scanner.*get)(0, &value[0]); },
                          [](IScanner& scanner, const Value& value) { return (scanner.*set)(0, value[0]); }};

HRESULT GetStartMode(IScanner& scanner, Value& value) {
    VARIANT_BOOL bKeepUI = VARIANT_FALSE;
    const HRESULT result = scanner.GetStartMode(&bKeepUI, &value[0]);
    value[1] = bKeepUI;
    return result;
}

constexpr Accessors accessors[CScannerValues::Count] = {
    level<&IScanner::GetBrightness, &IScanner::SetBrightness>,
    level<&IScanner::GetContrast, &IScanner::SetContrast>,
    number<&IScanner::GetPaperSource, &IScanner::SetPaperSource>,
    number<&IScanner::GetFeeder, &IScanner::SetFeeder>,
    {[](IScanner& scanner, Value& size) { return scanner.GetPaperSize(&size[0], &size[1]); },
     [](IScanner& scanner, const Value& size) { return scanner.SetPaperSize(size[0], size[1]); }},
    number<&IScanner::GetResolution, &IScanner::SetResolution>,
    number<&IScanner::GetOrientation, &IScanner::SetOrientation>,
    number<&IScanner::GetDuplex, &IScanner::SetDuplex>,
    {GetStartMode, [](IScanner& scanner,
                      const Value& mode) { return scanner.SetStartMode(mode[0], VARIANT_BOOL(mode[1])); }},
    number<&IScanner::GetColorMode, &IScanner::SetColorMode>,
    number<&IScanner::GetDropoutColor, &IScanner::SetDropoutColor>,
    {[](IScanner& scanner, Value& area) {
         return scanner.GetScanArea(&area[0], &area[1], &area[2], &area[3]);
     },
     [](IScanner& scanner, const Value& area) {
         return scanner.SetScanArea(area[0], area[1], area[2], area[3]);
     }},
};

} // namespace

CScannerValues CScannerValues::Read(IScanner& scanner) {
    CScannerValues values;
    for (size_t i = 0; i < Count; ++i)
        if (Value value{}; SUCCEEDED(accessors[i].get(scanner, value)))
            values.m_values[i] = value;
    return values;
}

// Only what differs is written, since setting a value may reset others.
void CScannerValues::Write(IScanner& scanner) const {
    for (size_t i = 0; i < Count; ++i)
        if (Value present{};
            m_values[i] && (FAILED(accessors[i].get(scanner, present)) || present != *m_values[i]))
            accessors[i].set(scanner, *m_values[i]);
}

// A new paper size resets the scan area, so the scanner must also be willing to take an area.
bool CScannerValues::CanRestore(Name name, IScanner& scanner) const {
    if (name != PaperSize || !m_values[name])
        return m_values[name].has_value();
    Value area{};
    return m_values[ScanArea] && SUCCEEDED(accessors[ScanArea].get(scanner, area)) &&
           SUCCEEDED(accessors[ScanArea].set(scanner, area));
}

CScannerValues CScannerValues::RestorableBy(const CScannerValues& backup, IScanner& scanner) const {
    CScannerValues values;
    for (size_t i = 0; i < Count; ++i)
        if (backup.CanRestore(Name(i), scanner))
            values.m_values[i] = m_values[i];
    return values;
}
