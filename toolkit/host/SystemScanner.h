// Scanning with a real scanner.
#pragma once

#include "toolkit/host/ScanBatch.h"
#include "toolkit/host/ScannerLibrary.h"

// Opens the scanner just for this question; `abilities` stays as it was when opening fails.
HRESULT askAbilities(ScannerLibrary& library, const FoundScanner& scanner, const ScanGoesOn& goesOn,
                     ScanAbilities& abilities);

// Opens nothing yet; the first `hasMore` or `scan` does. `library` must outlive the batch.
std::shared_ptr<ScanBatch> scanWith(ScannerLibrary& library, const FoundScanner& scanner,
                                    const ScanSettings& settings);
