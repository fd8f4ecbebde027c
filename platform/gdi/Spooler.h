// The spooler's job status. Minimal: no queues, and one status for all jobs.
#pragma once

#include "platform/core/Files.h"

struct JOB_INFO_1W {
    DWORD JobId;
    LPWSTR pPrinterName, pMachineName, pUserName, pDocument, pDatatype, pStatus; // null
    DWORD Status;
    DWORD Priority, Position, TotalPages, PagesPrinted;
    SYSTEMTIME Submitted;
};
inline constexpr DWORD JOB_STATUS_RESTART = 0x800;

BOOL OpenPrinterW(LPCWSTR name, HANDLE* printer, void* defaults);
inline BOOL OpenPrinter(LPCWSTR name, HANDLE* printer, void* defaults) {
    return OpenPrinterW(name, printer, defaults);
}
BOOL ClosePrinter(HANDLE printer);
// What people see of a printer's name, which settings store as it is.
LPCWSTR GetPrinterTitle(LPCWSTR name);
// Only level 1. Without enough memory it fails with ERROR_INSUFFICIENT_BUFFER and says how much it needs.
BOOL GetJobW(HANDLE printer, DWORD job, DWORD level, BYTE* memory, DWORD size, DWORD* needed);
inline BOOL GetJob(HANDLE printer, DWORD job, DWORD level, BYTE* memory, DWORD size, DWORD* needed) {
    return GetJobW(printer, job, level, memory, size, needed);
}

namespace platform {
void setJobStatus(DWORD status); // JOB_STATUS_x, as the user may change it in the printer's window
}
