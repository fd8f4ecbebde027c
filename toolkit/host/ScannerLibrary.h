// The scanners that are plugged in or on the network. Their drivers run in a program of its own: whatever one
// of them does wrong, the host's program lives on, and nobody has to wait for one that hangs.
#pragma once

#include "toolkit/host/ScanSettings.h"
#include "toolkit/host/SheetMemory.h"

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
    LONG resolution = 0;
    SheetMemory rows; // from the top, each beginning with a whole byte

    size_t rowBytes() const { return (size_t(size.cx) * size_t(bits) + 7) / 8; }
};

// Asked several times a second while a call is at work. False: the call is given up and returns E_ABORT,
// whatever the driver does.
using ScanGoesOn = std::function<bool(int percent)>; // of the side that is read

// Its calls take long. Failures are those of Scanner.h.
class OpenScanner {
public:
    virtual ~OpenScanner() = default; // returns at once; others may use the scanner soon
    virtual HRESULT tell(ScanAbilities& abilities) = 0;
    // Each value takes the nearest that the scanner has. Those of brightness and contrast that it does itself
    // are in the middle afterwards.
    virtual HRESULT set(ScanSettings& settings) = 0;
    virtual HRESULT beginSide() = 0;
    virtual HRESULT readSide(ScannedSide& side) = 0;
};

// Any thread may call it, also while another one does.
class ScannerLibrary {
public:
    virtual std::vector<FoundScanner> find(const ScanGoesOn& goesOn) = 0;
    // `goesOn` is asked during all calls of the opened scanner.
    virtual HRESULT open(const FoundScanner& scanner, ScanGoesOn goesOn,
                         std::unique_ptr<OpenScanner>& opened) = 0;
    virtual void rest() = 0; // ends what finding and opening scanners has started, unless it is at work

protected:
    ~ScannerLibrary() = default;
};

// Finds nothing without that program, or without SANE.
ScannerLibrary& loadScannerLibrary();
