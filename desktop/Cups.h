// The desktop's printers, through its print service, CUPS. It may be slow to answer, so no window's thread
// may ask it.
#pragma once

#include "platform/core/Machine.h"

#include <atomic>
#include <functional>
#include <string>
#include <vector>

namespace desktop {

struct FoundPrinters {
    std::vector<platform::PrinterFact> all;
    std::u16string defaultPrinter; // empty: none of them
};
// Ends early when nobody waits any more.
FoundPrinters findPrinters(const std::atomic<bool>& isWanted);

struct SpoolerJob {
    std::u16string printer, title;
    int copies = 1;
    bool collated = false;
};
// `write` hands the document, a PDF file, to the function that it gets, until that returns false. Returns why
// the job wasn't taken; empty when it was.
using DocumentWriter = std::function<bool(const std::function<bool(const std::string& piece)>& take)>;
std::u16string sendToPrinter(const SpoolerJob& job, const DocumentWriter& write);

} // namespace desktop
