/*
 * Runs print jobs on contexts whose pages are surfaces in memory. StartDocW opens a job, StartPage
 * gives the context a white page as its only target, EndPage closes that page or hands it over,
 * and EndDoc works out the sheets for all copies. A context's `job` tells whether a document is
 * open and its `targets` whether a page is, and the functions refuse calls that come out of order
 * by these two. Every job ends through `PrinterContext::end`, which reports it, while a shared
 * list keeps it readable afterwards.
 */
#include "platform/gdi/Printer.h"

#include "platform/core/Files.h"
#include "platform/core/Lasting.h"
#include "platform/core/Machine.h"
#include "platform/gdi/Surface.h"

#include <algorithm>
#include <mutex>
#include <new>
#include <utility>

using namespace platform;

namespace {

using Failure = PrinterFact::Failure;

struct Jobs {
    // Guards the list and the last number. The functions below are called without holding it, so
    // they may call `printJobs` themselves; under the lock that would hang.
    std::mutex lock;
    std::vector<std::shared_ptr<PrintJob>> all;
    int lastNumber = 0;
    std::function<void(const PrintJob&)> finished;
    PageTaker takePage;
    std::function<void()> search;
};
Jobs& jobs() {
    static Jobs& only = lasting<Jobs>();
    return only;
}

struct PrinterContext : Context {
    std::u16string printer;
    std::shared_ptr<PrintJob> job; // while one is open
    ABORTPROC abortProcedure = nullptr;
    POINT margin{0, 0};
    SIZE paper{0, 0};
    DEVMODEW settings{0, DMORIENT_PORTRAIT, 1, 0};

    // Fields that `wanted` doesn't name keep their values from earlier calls, so changes add up
    // over several ResetDCW calls. Everything below is then derived anew from the printer and the
    // merged settings.
    void take(const PrinterFact& fact, const DEVMODEW& wanted) {
        if (wanted.dmFields & DM_ORIENTATION)
            settings.dmOrientation = wanted.dmOrientation;
        if (wanted.dmFields & DM_COPIES)
            settings.dmCopies = wanted.dmCopies;
        if (wanted.dmFields & DM_COLLATE)
            settings.dmCollate = wanted.dmCollate;
        const bool across = settings.dmOrientation == DMORIENT_LANDSCAPE;
        // Paper and margin are given upright, so landscape swaps their axes.
        margin = across ? POINT{fact.margin.y, fact.margin.x} : fact.margin;
        paper = across ? SIZE{fact.paper.cy, fact.paper.cx} : fact.paper;
        // The printable area starts at 0, 0 and lacks the margin on both sides: paper 2480 wide
        // with a margin of 50 leaves 2380.
        device = {0, 0, paper.cx - 2 * margin.x, paper.cy - 2 * margin.y};
        const std::pair<int, int> facts[] = {
            {DRIVERVERSION, 0x4000},
            {TECHNOLOGY, DT_RASPRINTER},
            {HORZSIZE, MulDiv(device.right, 254, fact.dpi * 10)},
            {VERTSIZE, MulDiv(device.bottom, 254, fact.dpi * 10)},
            {HORZRES, device.right},
            {VERTRES, device.bottom},
            {BITSPIXEL, fact.colour ? 24 : 1},
            {PLANES, 1},
            {NUMCOLORS, fact.colour ? -1 : 2},
            {RASTERCAPS, RC_BITBLT | RC_DIBTODEV | RC_STRETCHBLT | RC_STRETCHDIB},
            {LOGPIXELSX, fact.dpi},
            {LOGPIXELSY, fact.dpi},
            {PHYSICALWIDTH, paper.cx},
            {PHYSICALHEIGHT, paper.cy},
            {PHYSICALOFFSETX, margin.x},
            {PHYSICALOFFSETY, margin.y}};
        for (const auto& [index, value] : facts)
            capabilities[index] = value;
    }

    // The page number for each sheet. Three pages in two copies give 0 1 2 0 1 2 when collated,
    // otherwise 0 0 1 1 2 2. Less than one copy counts as one.
    std::vector<size_t> orderOf(size_t pages) const {
        const size_t count = size_t(std::max<int>(settings.dmCopies, 1));
        std::vector<size_t> order;
        for (size_t i = 0; i < pages * count; ++i)
            order.push_back(settings.dmCollate ? i % pages : i / count);
        return order;
    }

    // A context deleted with a document still open aborts it, so `finished` hears of that job too.
    ~PrinterContext() override { end(PrintJob::State::Aborted); }

    void end(PrintJob::State state) {
        targets.clear();
        // The job is detached before anything is reported, so a second call, such as the
        // destructor's after EndDoc, finds none and does nothing.
        const auto ended = std::exchange(job, nullptr);
        if (!ended)
            return;
        ended->state = state;
        if (jobs().finished)
            jobs().finished(*ended);
    }
    // The printer may go away or fail at any time.
    bool fails(Failure step) const {
        // Looked up by name at each step, so a printer that has gone makes every further step
        // fail.
        const PrinterFact* fact = findPrinter(printer);
        return !fact || fact->failure == step;
    }
};

// Null for contexts of another kind as well, so printing calls on a screen context fail.
std::shared_ptr<PrinterContext> find(HDC handle) {
    return std::dynamic_pointer_cast<PrinterContext>(findContext(handle));
}

} // namespace

DEVMODEW platform::printerSettings(HGLOBAL memory) {
    const auto* const given = static_cast<const DEVMODEW*>(GlobalLock(memory));
    // Copied while locked, as the pointer must not be used after the unlock. Without memory
    // `dmFields` is 0, so `take` changes nothing.
    const DEVMODEW settings = given ? *given : DEVMODEW{};
    if (given)
        GlobalUnlock(memory);
    return settings;
}

// The result points into the machine's list, so don't keep it; contexts keep the name.
const PrinterFact* platform::findPrinter(std::u16string_view name) {
    const auto& printers = machine().printers;
    const auto found = std::find_if(printers.begin(), printers.end(),
                                    [&](const PrinterFact& printer) { return printer.name == name; });
    return found == printers.end() ? nullptr : &*found;
}

HDC CreateDCW(LPCWSTR driver, LPCWSTR device, LPCWSTR, const DEVMODEW* settings) {
    if (driver && std::u16string_view(driver) == u"DISPLAY")
        return addContext(std::make_shared<Context>());
    const PrinterFact* fact = device ? findPrinter(device) : nullptr;
    if (!fact || fact->failure == Failure::Context)
        return nullptr;
    auto context = std::make_shared<PrinterContext>();
    context->printer = fact->name;
    context->take(*fact, settings ? *settings : DEVMODEW{});
    return addContext(std::move(context));
}

HDC ResetDCW(HDC handle, const DEVMODEW* settings) {
    const auto context = find(handle);
    // Refused while a page is open, as that page's surface, margin and clip were made with the old
    // settings.
    const PrinterFact* fact = context && context->targets.empty() ? findPrinter(context->printer) : nullptr;
    if (!fact || !settings)
        return nullptr;
    context->take(*fact, *settings);
    return handle;
}

int StartDocW(HDC handle, const DOCINFOW* document) {
    const auto context = find(handle);
    if (!context || !document || context->job || context->fails(Failure::StartDocument))
        return SP_ERROR;
    auto job = std::make_shared<PrintJob>();
    job->printer = context->printer;
    job->document = document->lpszDocName ? document->lpszDocName : u"";
    job->output = document->lpszOutput ? document->lpszOutput : u"";
    const std::lock_guard guard(jobs().lock);
    // Counts on even after `forgetPrintJobs`, so numbers are not reused, and starts at 1, which
    // keeps them apart from the error codes.
    job->number = ++jobs().lastNumber;
    // Listed from the start, so `printJobs` also shows jobs that are still open.
    jobs().all.push_back(job);
    context->job = std::move(job);
    return context->job->number;
}

int StartPage(HDC handle) try {
    const auto context = find(handle);
    if (!context || !context->job || !context->targets.empty() || context->fails(Failure::StartPage))
        return SP_ERROR;
    const auto page = Surface::create(context->paper.cx, context->paper.cy, PixelFormat::Rgb24);
    if (!page)
        return SP_ERROR;
    // White paper: all bytes 0xFF.
    std::fill_n(page->memory(), page->size(), uint8_t(0xFF));
    context->job->pages.push_back(page);
    context->job->dpi = context->capabilities[LOGPIXELSX];
    // The surface is the whole sheet. The margin as offset puts the context's point 0, 0 at the
    // printable corner, and the region keeps drawing inside the printable area.
    context->targets = {{page, context->margin, Region(context->device)}};
    return 1;
} catch (const std::bad_alloc&) {
    return SP_ERROR;
}

// The page leaves the job and is counted before the function sees it, so its memory is freed on
// return, even after a failure. Needs a page in the job, which StartPage has put there.
static bool handOver(PrintJob& job) try {
    const auto page = std::move(job.pages.back());
    job.pages.pop_back();
    ++job.pagesTaken;
    return jobs().takePage(job, *page);
} catch (const std::bad_alloc&) {
    return false;
}

int EndPage(HDC handle) {
    const auto context = find(handle);
    if (!context || context->targets.empty() || context->fails(Failure::EndPage))
        return SP_ERROR;
    // The page closes before it is handed over. If that fails, the job stays open and the caller
    // still has to end it.
    context->targets.clear();
    if (jobs().takePage && !handOver(*context->job))
        return SP_ERROR;
    if (context->abortProcedure && !context->abortProcedure(handle, 0)) {
        context->end(PrintJob::State::Aborted);
        return SP_APPABORT;
    }
    return 1;
}

int EndDoc(HDC handle) {
    const auto context = find(handle);
    if (!context || !context->job || context->fails(Failure::EndDocument))
        return SP_ERROR;
    const auto job = context->job;
    // Pages that were taken count too, so `order` covers the whole document even when the job
    // holds none of them.
    job->order = context->orderOf(job->pages.size() + size_t(job->pagesTaken));
    job->settings = context->settings;
    // Copies share one surface: pages A and B with order 0 0 1 1 become A A B B. This and the
    // settings must be in place before `end`, which shows the job to `finished`.
    if (const auto pages = std::exchange(job->pages, {}); !pages.empty())
        for (const size_t number : job->order)
            job->pages.push_back(pages[number]);
    context->end(PrintJob::State::Done);
    return 1;
}

// Replaces both functions; an empty `takePage` lets jobs keep their pages.
void platform::onPrintJob(std::function<void(const PrintJob&)> finished, PageTaker takePage) {
    jobs().finished = std::move(finished);
    jobs().takePage = std::move(takePage);
}

void platform::onPrinterChoice(std::function<void()> search) { jobs().search = std::move(search); }

void platform::tellPrinterChoice() {
    if (jobs().search)
        jobs().search();
}

int AbortDoc(HDC handle) {
    const auto context = find(handle);
    if (!context || !context->job)
        return SP_ERROR;
    // Pages drawn so far stay in the job, once each, and `order` stays empty.
    context->end(PrintJob::State::Aborted);
    return 1;
}

int SetAbortProc(HDC handle, ABORTPROC procedure) {
    const auto context = find(handle);
    if (!context)
        return SP_ERROR;
    // Belongs to the context and not to a job, so it stays for later documents; null removes it.
    context->abortProcedure = procedure;
    return 1;
}

int Escape(HDC, int, int, LPCSTR, void*) { return 0; }

std::vector<std::shared_ptr<PrintJob>> platform::printJobs() {
    const std::lock_guard guard(jobs().lock);
    // The list is a copy but the jobs are shared, so an open one goes on changing.
    return jobs().all;
}

void platform::forgetPrintJobs() {
    const std::lock_guard guard(jobs().lock);
    // A context holds its own share of an open job, which therefore goes on and is still reported.
    jobs().all.clear();
}
