/*
 * Offers the desktop's printers and a PDF printer to the machine, and carries out the jobs sent to
 * them. A detached thread looks for printers, at the start and whenever a printer is to be chosen.
 * Pages are packed as they arrive and collected by job number; finish() then writes them to a file
 * at once or passes them to a background task, one chain of tasks per printer. The search shares
 * only the Search object with this class, while the sending tasks use the class itself and must
 * end before it does.
 */
#include "desktop/Printers.h"

#include "desktop/Cups.h"
#include "platform/core/FileParts.h"
#include "platform/core/Machine.h"
#include "platform/core/Text.h"
#include "platform/core/Translation.h"

#include <algorithm>
#include <atomic>
#include <chrono>
#include <cstdlib>
#include <filesystem>
#include <mutex>
#include <numeric>
#include <thread>
#include <utility>

namespace desktop {

namespace {

const platform::PrinterFact pdfPrinter{
    .name = platform::translatable(u"PDF file"), .port = u"PDF:", .margin = {0, 0}};

void offer(const FoundPrinters& found) {
    platform::changeMachine([&](platform::Machine& facts) {
        facts.printers = found.all;
        facts.printers.push_back(pdfPrinter);
        // Without a default from the desktop, or before the search has found anything, the PDF
        // printer takes that place.
        facts.defaultPrinter = found.defaultPrinter.empty() ? pdfPrinter.name : found.defaultPrinter;
    });
}

bool isRunning(const std::future<void>& work) {
    return work.valid() && work.wait_for(std::chrono::seconds(0)) != std::future_status::ready;
}

std::u16string unusedFile() {
    namespace fs = std::filesystem;
    std::error_code ignored;
    const char* home = std::getenv("HOME");
    fs::path folder = home ? fs::path(home) : fs::current_path(ignored);
    if (fs::is_directory(folder / "Documents", ignored))
        folder /= "Documents";
    for (int number = 1;; ++number)
        if (const fs::path file = folder / ("Lumeric print " + std::to_string(number) + ".pdf");
            !fs::exists(file, ignored))
            return platform::fromNativePath(file.string());
}

} // namespace

// It may outlive the printers, as nobody waits for what doesn't answer.
struct Printers::Search {
    std::atomic<bool> isWanted = true, isRunning = false;
    // Held while printers are offered and while isWanted is cleared, so that no offer can follow
    // the end of Printers.
    std::mutex offering;
};

Printers::Printers(std::function<void(std::u16string)> report)
    : report(std::move(report)), searching(std::make_shared<Search>()) {
    offer({});
    search();
    platform::onPrinterChoice([this] { search(); });
    platform::onPrintJob([this](const platform::PrintJob& job) { finish(job); },
                         [this](const platform::PrintJob& job, const platform::Surface& page) {
                             packed[job.number].push_back(pack(page, job.dpi));
                             return true;
                         });
}

Printers::~Printers() {
    // The callbacks use this object, so they go first; no new job or search can then start through
    // them.
    platform::onPrintJob({});
    platform::onPrinterChoice({});
    const std::lock_guard guard(searching->offering);
    // Tells the search and the sending tasks that they are no longer wanted. Afterwards the
    // members are destroyed, the last declared first: the futures in sending come from std::async
    // and wait for their tasks, which still need report and searching.
    searching->isWanted = false;
}

bool Printers::areSending() const {
    return std::ranges::any_of(sending, [](const auto& job) { return isRunning(job.second); });
}

// In the background, as the network may be slow.
void Printers::search() {
    // Sets the flag and learns its former value in one step, so two calls can't both start a
    // thread.
    if (searching->isRunning.exchange(true))
        return;
    std::thread([search = searching] {
        findPrinters(search->isWanted, [&](const FoundPrinters& found) {
            const std::lock_guard guard(search->offering);
            if (search->isWanted)
                offer(found);
        });
        search->isRunning = false;
    }).detach();
}

void Printers::finish(const platform::PrintJob& job) {
    const auto pages = packed.extract(job.number);
    if (!job.order.empty()) {
        // A job with an output path becomes a PDF file even if it names a real printer.
        if (job.output.empty() && job.printer != pdfPrinter.name)
            send(job, std::move(pages.mapped()));
        else
            writeFile(job, pages.mapped());
    }
    platform::forgetPrintJobs();
}

void Printers::writeFile(const platform::PrintJob& job, const Pages& pages) {
    const std::u16string path = job.output.empty() ? unusedFile() : job.output;
    platform::FileReplacement file(path);
    const auto take = [&](const std::string& piece) { return file.write(std::as_bytes(std::span(piece))); };
    // The order matters: the file is completed only after the whole document was accepted.
    const bool written = file && writePdf(take, pages, job.order) && file.finish();
    report(platform::format(written ? platform::tr(u"The pages have been printed to\n%s")
                                    : platform::tr(u"The printed pages could not be written to\n%s"),
                            {path.c_str()}));
}

// A printer gets its jobs in their order, and no other waits for one that doesn't answer.
void Printers::send(const platform::PrintJob& job, Pages pages) {
    const SpoolerJob order{job.printer, job.document, std::max<int>(job.settings.dmCopies, 1),
                           job.settings.dmCollate != 0};
    std::future<void>& last = sending[job.printer];
    // The new task takes over the former future before last is assigned. Otherwise the assignment
    // would wait here for the former job, as futures from std::async do when they are replaced.
    last = std::async(std::launch::async, [=, this, former = std::move(last), pages = std::move(pages)] {
        if (former.valid())
            former.wait();
        // Three pages give {0, 1, 2}, whatever job.order repeats; the number of copies travels in
        // the SpoolerJob.
        std::vector<size_t> once(pages.size()); // the printer makes the copies
        std::iota(once.begin(), once.end(), 0);
        const auto write = [&](const auto& take) { return writePdf(take, pages, once); };
        const SpoolerAnswer answer = sendToPrinter(order, write, searching->isWanted);
        if (!answer.obstacle.empty())
            report(platform::format(answer.isTaken
                                        ? platform::tr(u"The pages wait to be printed on %s:\n%s")
                                        : platform::tr(u"The pages could not be printed on %s:\n%s"),
                                    {order.printer.c_str(), answer.obstacle.c_str()}));
    });
}

} // namespace desktop
