// Sheets that go through a scanner one after the other, or the one on its glass, with the values that held
// when the first went in.
#pragma once

#include "toolkit/store/Pixels.h"

#include <string>

class ScanBatch {
public:
    virtual ~ScanBatch() = default;
    // The next sheet, or side of it, into a bitmap file at exactly that path. Failures are those of
    // Scanner.h.
    HRESULT scanTo(const std::u16string& path);
    virtual bool hasMore() = 0; // a feeder takes the next sheet in

    // On any thread; these return at once.
    virtual int percent() const { return 0; } // of the sheet at work
    virtual void cancel() {}
    virtual bool holdsSheet() const { return false; } // from the feeder, that isn't scanned on all its sides

protected:
    struct Sheet {
        store::Pixels pixels;
        LONG resolution = 0;
    };
    virtual HRESULT scan(Sheet& sheet) = 0;
};
