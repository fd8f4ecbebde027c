// The scanners, each in a process of its own while it is open. That process stays for the next one, as some
// drivers take long to find their scanner again.
#pragma once

#include "toolkit/host/ScannerProcess.h"

#include <mutex>

class ScannerProcesses final : public ScannerLibrary {
public:
    explicit ScannerProcesses(const DriverPatience& patience = {}) : patience(patience) {}

    std::vector<FoundScanner> find(const ScanGoesOn& goesOn) override;
    HRESULT open(const FoundScanner& scanner, ScanGoesOn goesOn,
                 std::unique_ptr<OpenScanner>& opened) override;
    void rest() override;

private:
    class Opened;
    using Process = std::unique_ptr<ScannerProcess>;
    Process take(const ScanGoesOn& goesOn);
    void giveBack(Process process);

    const DriverPatience patience;
    std::mutex lock;
    Process resting;
};
