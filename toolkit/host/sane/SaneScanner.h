// An open scanner. What it offers is told by the names of its options and of their values; the words are
// those that the drivers use for people.
#pragma once

#include "toolkit/host/ScannerLibrary.h"
#include "toolkit/host/sane/SaneFrame.h"
#include "toolkit/host/sane/SaneOptions.h"

HRESULT answerTo(SANE_Status status);

class SaneScanner final : public OpenScanner {
public:
    SaneScanner(SANE_Handle handle, ScanGoesOn goesOn);
    ~SaneScanner() override;

    HRESULT tell(ScanAbilities& abilities) override;
    HRESULT set(ScanSettings& settings) override;
    HRESULT beginSide() override;
    HRESULT readSide(ScannedSide& side) override;

    // On any thread: drivers allow this alone while another call is at work, which then returns.
    static void cancelOpened();

private:
    HRESULT readFrame(SaneFrame& frame, int pass);
    void readPiece();

    void setSource(LONG source, bool duplex) const;
    void setMode(LONG colourMode) const;
    void setArea(const ScanSettings& settings) const;
    bool setLevel(const char* name, LONG level) const;
    bool hasDuplex() const;
    SIZE largestPaper() const; // from the present source, in 1/1200 inch
    double unitsPerInch(const char* name) const;
    const char* resolutionName() const;

    const SANE_Handle handle;
    const SaneOptions options;
    const ScanGoesOn goesOn;
    std::vector<uint8_t> piece; // what was read last
    size_t pieceLength = 0;
    SANE_Status pieceStatus = SANE_STATUS_GOOD;
};
