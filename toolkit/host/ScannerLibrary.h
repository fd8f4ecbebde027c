// The scanners that are plugged in or on the network. The scanner library reaches them, a shared object of
// its own, so that no host has to link SANE. All its calls take long, and one must end before the next
// begins.
#pragma once

#include "toolkit/host/ScanSettings.h"

#include <functional>
#include <memory>
#include <string>
#include <vector>

struct FoundScanner {
    std::string name;  // of the device, UTF-8; many get another one when they are plugged in again
    std::string label; // for people: maker and model
    bool operator==(const FoundScanner&) const = default;
};

// One side of a sheet, as the scanner has delivered it.
struct ScannedSide {
    SIZE size{};
    int bits = 0; // as store::Pixels::fromRows takes them
    size_t rowBytes = 0;
    LONG resolution = 0;
    std::vector<uint8_t> rows;
};

// Failures are those of Scanner.h.
class OpenScanner {
public:
    virtual ~OpenScanner() = default; // others may use the scanner again
    virtual ScanAbilities abilities() = 0;
    // Each value takes the nearest that the scanner has. Those of brightness and contrast that it does itself
    // are in the middle afterwards.
    virtual void set(ScanSettings& settings) = 0;
    virtual HRESULT beginSide() = 0;
    virtual HRESULT readSide(ScannedSide& side, const std::function<bool(int percent)>& goesOn) = 0;
};

class ScannerLibrary {
public:
    virtual std::vector<FoundScanner> find() = 0;
    virtual HRESULT open(const FoundScanner& scanner, std::unique_ptr<OpenScanner>& opened) = 0;
    virtual void rest() = 0; // ends what finding scanners has started, unless one is open

protected:
    ~ScannerLibrary() = default;
};

// Without the scanner library, or without SANE, it finds nothing.
ScannerLibrary& loadScannerLibrary();

// What the scanner library exports.
extern "C" ScannerLibrary* GetScannerLibrary();
