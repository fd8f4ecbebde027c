// Scanning with a real scanner. One thread calls the scanner library, for it takes long and one call must end
// before the next begins.
#pragma once

#include "platform/core/Thread.h"
#include "toolkit/host/ScanBatch.h"
#include "toolkit/host/ScannerLibrary.h"

class ScannerThread {
public:
    using Task = std::function<void(ScannerLibrary& library)>;

    explicit ScannerThread(ScannerLibrary& (*load)() = loadScannerLibrary);
    ~ScannerThread(); // waits for what has been asked for, unless a driver hangs
    ScannerThread(const ScannerThread&) = delete;
    ScannerThread& operator=(const ScannerThread&) = delete;

    // Returns when it is done. False: it takes longer, and must own what it uses.
    bool run(Task task, DWORD atMost = INFINITE) const;
    void runLater(Task task) const; // returns at once

private:
    bool call(Task task, platform::Moment until) const;
    static DWORD serve(void* object);

    ScannerLibrary& (*const load)();
    bool* const ending; // touched under a platform::Change; the thread's own
    std::shared_ptr<platform::Thread> thread;
    HANDLE handle = nullptr;
};

HRESULT askAbilities(ScannerLibrary& library, const FoundScanner& scanner, ScanAbilities& abilities);

// The thread must outlive it.
std::shared_ptr<ScanBatch> scanWith(const ScannerThread& thread, const FoundScanner& scanner,
                                    const ScanSettings& settings);
