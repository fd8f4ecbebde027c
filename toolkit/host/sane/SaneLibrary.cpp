// The scanner library. It uses nothing of the ground, which loads it.
#include "platform/core/Lasting.h"
#include "toolkit/host/sane/SaneScanner.h"

#include <algorithm>
#include <map>

namespace {

// Some drivers name themselves in the place of a maker.
std::string labelOf(const SANE_Device& device) {
    const std::string maker = device.vendor;
    const bool isMaker = maker != "Noname" && maker != "eSCL" && maker != "WSD";
    return isMaker ? maker + " " + device.model : device.model;
}

class SaneLibrary final : public ScannerLibrary {
public:
    std::vector<FoundScanner> find() override {
        rest(); // only a new start finds what was plugged in again
        const SANE_Device** devices = nullptr;
        std::vector<FoundScanner> found;
        if (start() && sane_get_devices(&devices, SANE_FALSE) == SANE_STATUS_GOOD)
            for (; *devices; ++devices)
                found.push_back({(*devices)->name, labelOf(**devices)});
        return found;
    }

    HRESULT open(const FoundScanner& scanner, std::unique_ptr<OpenScanner>& opened) override {
        SANE_Handle handle = nullptr;
        std::string& name = presentNames.try_emplace(scanner.name, scanner.name).first->second;
        HRESULT answer = start() ? openNamed(name, handle) : SCAN_E_NOANSWER;
        if (answer == SCAN_E_NOANSWER && findAgain(scanner, name))
            answer = openNamed(name, handle);
        if (FAILED(answer))
            return answer;
        ++openScanners;
        opened = std::make_unique<SaneScanner>(handle, [this] { --openScanners; });
        return S_OK;
    }

    void rest() override {
        if (started && !openScanners) {
            sane_exit();
            started = false;
        }
    }

private:
    bool start() {
        started = started || sane_init(nullptr, nullptr) == SANE_STATUS_GOOD;
        return started;
    }

    static HRESULT openNamed(const std::string& name, SANE_Handle& handle) {
        const SANE_Status status = sane_open(name.c_str(), &handle);
        return status == SANE_STATUS_INVAL ? SCAN_E_NOANSWER : answerTo(status); // there is no such scanner
    }

    // Many scanners get another name whenever they are plugged in.
    bool findAgain(const FoundScanner& scanner, std::string& name) {
        const std::vector<FoundScanner> all = find();
        const auto same = std::ranges::find(all, scanner.label, &FoundScanner::label);
        if (same == all.end())
            return false;
        name = same->name;
        return true;
    }

    std::map<std::string, std::string> presentNames; // by the first one
    bool started = false;
    int openScanners = 0;
};

} // namespace

ScannerLibrary* GetScannerLibrary() {
    static SaneLibrary& only = platform::lasting<SaneLibrary>();
    return &only;
}
