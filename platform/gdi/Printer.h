// Printing: a printer's context draws on pages that are surfaces in its resolution. Finished jobs can be read
// back, and the program decides what becomes of them.
#pragma once

#include "platform/gdi/Context.h"

#include <functional>
#include <string>

struct DOCINFOW {
    int cbSize;
    LPCWSTR lpszDocName;
    LPCWSTR lpszOutput;
    LPCWSTR lpszDatatype;
    DWORD fwType;
};
using DOCINFO = DOCINFOW;
using ABORTPROC = BOOL (*)(HDC, int);
inline constexpr int SP_ERROR = -1, SP_APPABORT = -2, SP_USERABORT = -3;

// `device` names the printer, or `driver` is "DISPLAY" for a context of the screen's kind. Null for any other
// name.
HDC CreateDCW(LPCWSTR driver, LPCWSTR device, LPCWSTR output, const void* settings);
inline HDC CreateDC(LPCWSTR driver, LPCWSTR device, LPCWSTR output, const void* settings) {
    return CreateDCW(driver, device, output, settings);
}

// All return a positive number, or SP_ERROR and the like.
int StartDocW(HDC context, const DOCINFOW* document); // the number of the job
inline int StartDoc(HDC context, const DOCINFOW* document) { return StartDocW(context, document); }
int StartPage(HDC context);
int EndPage(HDC context);
int EndDoc(HDC context);
int AbortDoc(HDC context);
// Driver-specific functions. There are none, so it returns 0, "not supported".
int Escape(HDC context, int function, int size, LPCSTR input, void* output);
int SetAbortProc(HDC context, ABORTPROC procedure); // asked at the end of each page; FALSE ends the job

namespace platform {

struct PrinterFact;                                       // platform/core/Machine.h
const PrinterFact* findPrinter(std::u16string_view name); // null: the machine has no such printer

struct PrintJob {
    enum class State { Open, Done, Aborted } state = State::Open;
    int number = 0;
    std::u16string printer;
    std::u16string document;
    std::u16string output; // the file it was to go to, if any
    std::vector<std::shared_ptr<Surface>> pages;
};
std::vector<std::shared_ptr<PrintJob>> printJobs(); // oldest first
void forgetPrintJobs();
// `finished` is called inside EndDoc, with the job that it ends.
void onPrintJob(std::function<void(const PrintJob&)> finished);

} // namespace platform
