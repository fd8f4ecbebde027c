// Everything that can be set on a scanner, exactly as the scanner reports and takes it.
#pragma once

#include "toolkit/host/Scanner.h"

#include <array>
#include <optional>

class CScannerValues {
public:
    // In the order of writing: a new paper size resets the scan area.
    enum Name {
        Brightness,
        Contrast,
        PaperSource,
        Feeder,
        PaperSize,
        Resolution,
        Orientation,
        Duplex,
        StartMode,
        ColorMode,
        DropoutColor,
        ScanArea,
        Count
    };
    // Most are one number. PaperSize: width, height. StartMode: mode, keep interface. ScanArea: x, y, width,
    // height.
    using Value = std::array<LONG, 4>;

    static CScannerValues Read(IScanner& scanner); // without those that the scanner fails to report
    void Write(IScanner& scanner) const;           // those that are there; a refusal stops nothing
    // Those that may be written for a while, since writing `backup` afterwards undoes them.
    CScannerValues RestorableBy(const CScannerValues& backup, IScanner& scanner) const;
    bool CanRestore(Name name, IScanner& scanner) const;

    std::optional<Value>& operator[](Name name) { return m_values[name]; }
    const std::optional<Value>& operator[](Name name) const { return m_values[name]; }
    bool operator==(const CScannerValues&) const = default;

private:
    std::array<std::optional<Value>, Count> m_values;
};
