// For builds without CUPS.
#include "desktop/Cups.h"

namespace desktop {

void findPrinters(const std::atomic<bool>&, const std::function<void(const FoundPrinters&)>&) {}
SpoolerAnswer sendToPrinter(const SpoolerJob&, const DocumentWriter&, const std::atomic<bool>&) { return {}; }

} // namespace desktop
