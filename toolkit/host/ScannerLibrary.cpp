/*
 * Asks an optional shared object for its scanner library and hands that out. When the entry isn't
 * there, callers get a substitute that refuses to open a scanner, so they need no null check.
 */
#include "toolkit/host/ScannerLibrary.h"

#include "platform/core/Lasting.h"
#include "toolkit/support/OptionalLibrary.h"

namespace {

struct WithoutScanners final : ScannerLibrary {
    std::vector<FoundScanner> find() override { return {}; }
    HRESULT open(const FoundScanner&, std::unique_ptr<OpenScanner>&) override { return SCAN_E_NOANSWER; }
    void rest() override {}
};

} // namespace

ScannerLibrary& loadScannerLibrary() {
    static ScannerLibrary& none = platform::lasting<WithoutScanners>();
    const FARPROC entry = toolkit::entryOf(u"liblumeric-scanner.so", "GetScannerLibrary");
    return entry ? *reinterpret_cast<decltype(&GetScannerLibrary)>(entry)() : none;
}
