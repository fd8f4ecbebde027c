/*
 * Gives out handles that stand for printer names and answers questions about print jobs.
 * OpenPrinterW enters a name in the handle table, GetJobW looks for a job with that name and
 * number, and ClosePrinter takes the entry out. The job status is a single value beside the table,
 * set by setJobStatus.
 */
#include "platform/gdi/Spooler.h"

#include "platform/core/Handle.h"
#include "platform/core/Lasting.h"
#include "platform/core/Translation.h"
#include "platform/gdi/Printer.h"

#include <algorithm>
#include <atomic>

namespace {

using Printers = platform::HandleTable<std::u16string>; // open ones, by name
Printers& printers() {
    static Printers& only = platform::lasting<Printers>(platform::printerHandles);
    return only;
}

// Atomic, so that one thread may set it while another asks.
std::atomic<DWORD> jobStatus = 0;

BOOL fail(DWORD error) {
    SetLastError(error);
    return FALSE;
}

} // namespace

void platform::setJobStatus(DWORD status) { jobStatus = status; }

BOOL OpenPrinterW(LPCWSTR name, HANDLE* printer, void*) {
    const std::u16string wanted = name ? name : u"";
    if (!printer || !platform::findPrinter(wanted))
        return fail(ERROR_INVALID_PARAMETER);
    *printer = platform::handleFrom<HANDLE>(printers().add(std::make_shared<std::u16string>(wanted)));
    return TRUE;
}

BOOL ClosePrinter(HANDLE printer) { return printers().remove(platform::handleNumber(printer)) != nullptr; }

LPCWSTR GetPrinterTitle(LPCWSTR name) { return platform::tr(name); }

BOOL GetJobW(HANDLE printer, DWORD job, DWORD level, BYTE* memory, DWORD size, DWORD* needed) {
    const auto name = printers().find(printer);
    const auto jobs = platform::printJobs();
    const auto found = std::find_if(jobs.begin(), jobs.end(), [&](const auto& each) {
        // An unknown handle gives no name and so matches no job; the test must come before the
        // name is read.
        return name && each->printer == *name && DWORD(each->number) == job;
    });
    if (found == jobs.end() || level != 1 || !needed)
        return fail(ERROR_INVALID_PARAMETER);
    *needed = sizeof(JOB_INFO_1W);
    // The size is already reported here, so a caller can ask with null memory first and come back
    // with enough.
    if (!memory || size < *needed)
        return fail(ERROR_INSUFFICIENT_BUFFER);
    // Starts zeroed, so what isn't set below reads as null or 0. The memory must be aligned for
    // the record.
    auto& info = *new (memory) JOB_INFO_1W{};
    info.JobId = job;
    info.Status = jobStatus;
    info.PagesPrinted = DWORD((*found)->pages.size());
    return TRUE;
}
