// For builds without CUPS.
#include "desktop/Cups.h"

namespace desktop {

FoundPrinters findPrinters(const std::atomic<bool>&) { return {}; }
std::u16string sendToPrinter(const SpoolerJob&, const DocumentWriter&) { return {}; }

} // namespace desktop
