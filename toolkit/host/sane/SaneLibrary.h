// SANE's scanners, one of which can be open at a time. Only `lumeric-scanner` has them: this uses nothing of
// the ground.
#pragma once

#include "toolkit/host/ScannerLibrary.h"

#include <sane/sane.h>

#include <map>

class SaneLibrary final : public ScannerLibrary {
public:
    std::vector<FoundScanner> find(const ScanGoesOn& goesOn) override;
    HRESULT open(const FoundScanner& scanner, ScanGoesOn goesOn,
                 std::unique_ptr<OpenScanner>& opened) override;
    void rest() override;

private:
    bool start();
    HRESULT openNamed(const std::string& name, SANE_Handle& handle);
    void findAgain(const FoundScanner& scanner, std::string& name);

    std::map<std::string, std::string> presentNames; // by the first one
    bool started = false;
};
