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

// How a printer is to print. It prints upright, and once, unless `dmFields` says that the field counts.
struct DEVMODEW {
    DWORD dmFields; // DM_
    int16_t dmOrientation;
    int16_t dmCopies;
    int16_t dmCollate; // not 0: all pages once, then all again
};
using DEVMODE = DEVMODEW;
inline constexpr DWORD DM_ORIENTATION = 0x1, DM_COPIES = 0x100, DM_COLLATE = 0x8000;
inline constexpr int16_t DMORIENT_PORTRAIT = 1, DMORIENT_LANDSCAPE = 2;

// `device` names the printer, or `driver` is "DISPLAY" for a context of the screen's kind. Null for any other
// name.
HDC CreateDCW(LPCWSTR driver, LPCWSTR device, LPCWSTR output, const DEVMODEW* settings);
inline HDC CreateDC(LPCWSTR driver, LPCWSTR device, LPCWSTR output, const DEVMODEW* settings) {
    return CreateDCW(driver, device, output, settings);
}

// Between pages: changes the named fields for those that follow. Returns the context, or null.
HDC ResetDCW(HDC context, const DEVMODEW* settings);
inline HDC ResetDC(HDC context, const DEVMODEW* settings) { return ResetDCW(context, settings); }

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

DEVMODEW printerSettings(HGLOBAL memory); // as print dialogs keep them; without any the printer's own
struct PrinterFact;                       // platform/core/Machine.h
const PrinterFact* findPrinter(std::u16string_view name); // null: the machine has no such printer

struct PrintJob {
    enum class State { Open, Done, Aborted } state = State::Open;
    int number = 0;
    std::u16string printer;
    std::u16string document;
    std::u16string output;                       // the file it was to go to, if any
    int dpi = 0;                                 // of the latest page
    std::vector<std::shared_ptr<Surface>> pages; // once EndDoc has come, with all copies
    int pagesTaken = 0;                          // by the function below, in place of being kept
    std::vector<size_t> order; // once EndDoc has come: the number of each sheet's page, copies included
    DEVMODEW settings{};       // likewise: how it is to be printed
};
std::vector<std::shared_ptr<PrintJob>> printJobs(); // oldest first
void forgetPrintJobs();
// `finished` is called with each job as it ends, done or aborted. With `takePage` the job keeps no page: a
// sheet takes some 25 MB. That function gets each one inside EndPage, which fails when it returns false.
using PageTaker = std::function<bool(const PrintJob& job, const Surface& page)>;
void onPrintJob(std::function<void(const PrintJob&)> finished, PageTaker takePage = {});

// Printers come and go. `search` is called whenever a person is about to choose one, and returns at once:
// what it finds is in the list when that opens.
void onPrinterChoice(std::function<void()> search);
void tellPrinterChoice();

} // namespace platform
