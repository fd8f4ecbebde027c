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
// `take` gets all of them at once, and again when those in the network that have no queue here have said what
// paper they have. Ends early when nobody waits any more.
void findPrinters(const std::atomic<bool>& isWanted, const std::function<void(const FoundPrinters&)>& take);

struct SpoolerJob {
    std::u16string printer, title;
    int copies = 1;
    bool collated = false;
};
struct SpoolerAnswer {
    bool isTaken = false;
    std::u16string obstacle; // for the person; also that a job which was taken has to wait. Empty: none
};
// `write` hands the document, a PDF file, to the function that it gets, until that returns false. What the
// printer makes of the job is looked at for a moment, as long as somebody wants to know.
using DocumentWriter = std::function<bool(const std::function<bool(const std::string& piece)>& take)>;
SpoolerAnswer sendToPrinter(const SpoolerJob& job, const DocumentWriter& write,
                            const std::atomic<bool>& isWanted);

} // namespace desktop
