/*
 * Turns failure codes into sentences for a person, and a failed write into a code that has a
 * fitting sentence. Codes without a case of their own, E_FAIL among them, get the general one at
 * the end.
 */
#include "toolkit/host/ScanFailures.h"

#include "platform/core/Translation.h"
#include "toolkit/host/Scanner.h"

using platform::tr;

std::u16string reasonOfScan(HRESULT failure) {
    switch (failure) {
    case SCAN_E_NOANSWER:
        return tr(u"The scanner does not answer. Is it switched on and connected?");
    case SCAN_E_NOPAPER:
        return tr(u"There is no paper in the feeder.");
    case SCAN_E_JAM:
        return tr(u"The paper is jammed in the scanner.");
    case SCAN_E_COVEROPEN:
        return tr(u"The cover of the scanner is open.");
    case SCAN_E_BUSY:
        return tr(u"The scanner is busy. Another program may be using it.");
    case SCAN_E_WARMINGUP:
        return tr(u"The lamp of the scanner is still warming up. Try again in a minute.");
    case SCAN_E_LOCKED:
        return tr(u"The scanner is locked for transport. Unlock it first.");
    case E_ACCESSDENIED:
        return tr(u"You have no permission to use the scanner.");
    case HRESULT_FROM_WIN32(ERROR_DISK_FULL):
        return tr(u"The disk is full.");
    case E_OUTOFMEMORY:
        return tr(u"There is not enough memory.");
    }
    return tr(u"The sheet could not be scanned.");
}

// Must be called right after the failed write, since other calls may replace the thread's last
// error. ERROR_DISK_FULL, 112, becomes 0x80070070, which `reasonOfScan` knows.
HRESULT failureOfSheetFile() {
    return GetLastError() == ERROR_DISK_FULL ? HRESULT_FROM_WIN32(ERROR_DISK_FULL) : E_FAIL;
}
