#include "toolkit/host/sane/SaneLibrary.h"

#include "toolkit/host/sane/SaneScanner.h"

#include <algorithm>

#include <strings.h>

namespace {

// Some drivers name themselves in the place of a maker, and some models begin with theirs.
std::string labelOf(const SANE_Device& device) {
    const std::string maker = device.vendor, model = device.model;
    const bool isMaker = maker != "Noname" && maker != "eSCL" && maker != "WSD" &&
                         strncasecmp(model.c_str(), maker.c_str(), maker.size()) != 0;
    return isMaker ? maker + " " + model : model;
}

bool isWebcam(const SANE_Device& device) { return std::string_view(device.name).starts_with("v4l:"); }

} // namespace

std::vector<FoundScanner> SaneLibrary::find(const ScanGoesOn&) {
    rest(); // only a new start finds what was plugged in again
    const SANE_Device** devices = nullptr;
    std::vector<FoundScanner> found;
    if (start() && sane_get_devices(&devices, SANE_FALSE) == SANE_STATUS_GOOD)
        for (; *devices; ++devices)
            if (!isWebcam(**devices))
                found.push_back({(*devices)->name, labelOf(**devices)});
    return found;
}

HRESULT SaneLibrary::open(const FoundScanner& scanner, ScanGoesOn goesOn,
                          std::unique_ptr<OpenScanner>& opened) {
    SANE_Handle handle = nullptr;
    std::string& name = presentNames.try_emplace(scanner.name, scanner.name).first->second;
    HRESULT answer = openNamed(name, handle);
    if (answer == SCAN_E_NOANSWER) { // a scanner that sleeps has woken up meanwhile
        findAgain(scanner, name);
        answer = openNamed(name, handle);
    }
    if (SUCCEEDED(answer))
        opened = std::make_unique<SaneScanner>(handle, std::move(goesOn));
    return answer;
}

void SaneLibrary::rest() {
    if (std::exchange(started, false))
        sane_exit();
}

bool SaneLibrary::start() {
    started = started || sane_init(nullptr, nullptr) == SANE_STATUS_GOOD;
    return started;
}

HRESULT SaneLibrary::openNamed(const std::string& name, SANE_Handle& handle) {
    const SANE_Status status = start() ? sane_open(name.c_str(), &handle) : SANE_STATUS_INVAL;
    return status == SANE_STATUS_INVAL ? SCAN_E_NOANSWER : answerTo(status); // there is no such scanner
}

// Many scanners get another name whenever they are plugged in.
void SaneLibrary::findAgain(const FoundScanner& scanner, std::string& name) {
    const std::vector<FoundScanner> all = find({});
    const auto same = std::ranges::find(all, scanner.label, &FoundScanner::label);
    if (same != all.end())
        name = same->name;
}
