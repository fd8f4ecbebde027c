// One process of lumeric-scanner, the program that holds the scanners' drivers.
#pragma once

#include "toolkit/host/ScannerMessages.h"

// After so many milliseconds a driver counts as hanging, and its process is ended.
struct DriverPatience {
    DWORD silence = 300000; // calibrating takes some scanners a minute
    DWORD stopping = 10000; // asked between two pieces of a sheet
    // Many bring their lamp back before they close, and a scanner that is cut off on the way may not scan
    // again. From outside, that looks like hanging. Meanwhile nobody can use the scanner, nor would a search
    // find it, so the next scan waits for as long as this, unless the person stops it.
    DWORD closing = 60000;
};

class ScannerProcess {
public:
    explicit ScannerProcess(const DriverPatience& patience);

    // SCAN_E_NOANSWER also when the driver has crashed or hangs; the process is gone then.
    template <class... Results>
    HRESULT ask(const ScannerMessage& question, const ScanGoesOn& goesOn, Results&... results) {
        ScannerMessage answer;
        if (!goesOn(0))
            return E_ABORT;
        if (!connection.send(question))
            return SCAN_E_NOANSWER;
        if (const HRESULT failure = awaitAnswer(question.task, goesOn, answer); FAILED(failure))
            return failure;
        ((answer >> results), ...);
        return answer.wasWhole() ? S_OK : SCAN_E_NOANSWER;
    }

    // Gives up what is at work and closes the scanner, without being waited for. The process would end in the
    // same way without its connection.
    void letGo() const;
    bool isReadyAgain(const ScanGoesOn& goesOn) const; // waits for it; false when the process has ended

private:
    HRESULT awaitAnswer(ScannerTask task, const ScanGoesOn& goesOn, ScannerMessage& answer) const;
    void signal(int number) const;

    const DWORD silence;
    ScannerConnection connection;
    toolkit::Descriptor process;
};
