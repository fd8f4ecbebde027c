/*
 * Lends out processes and keeps at most one idle. take() empties the place of the idle one or
 * starts a new process; giveBack() fills it again. An opened scanner owns its process until it is
 * destroyed. The lock guards only that place, never a question to a driver, so several calls can
 * be at work at once.
 */
#include "toolkit/host/ScannerProcesses.h"

#include "platform/core/Lasting.h"

class ScannerProcesses::Opened final : public OpenScanner {
public:
    Opened(ScannerProcesses& library, Process process, ScanGoesOn goesOn)
        : library(library), process(std::move(process)), goesOn(std::move(goesOn)) {}
    ~Opened() override { library.giveBack(std::move(process)); }

    HRESULT tell(ScanAbilities& abilities) override { return ask(ScannerTask::Tell, abilities); }
    HRESULT set(ScanSettings& settings) override {
        // The settings are question and result in one: the answer overwrites them with what the
        // scanner took.
        return process->ask(ScannerMessage(ScannerTask::Set) << settings, goesOn, settings);
    }
    HRESULT beginSide() override { return ask(ScannerTask::BeginSide); }
    HRESULT readSide(ScannedSide& side) override { return ask(ScannerTask::ReadSide, side); }

private:
    template <class... Results>
    HRESULT ask(ScannerTask task, Results&... results) {
        return process->ask(ScannerMessage(task), goesOn, results...);
    }

    ScannerProcesses& library;
    Process process;
    const ScanGoesOn goesOn;
};

std::vector<FoundScanner> ScannerProcesses::find(const ScanGoesOn& goesOn) {
    std::vector<FoundScanner> found;
    Process process = take(goesOn);
    process->ask(ScannerMessage(ScannerTask::Find), goesOn, found);
    giveBack(std::move(process));
    return found;
}

HRESULT ScannerProcesses::open(const FoundScanner& scanner, ScanGoesOn goesOn,
                               std::unique_ptr<OpenScanner>& opened) {
    Process process = take(goesOn);
    const HRESULT answer = process->ask(ScannerMessage(ScannerTask::Open) << scanner, goesOn);
    if (SUCCEEDED(answer))
        opened = std::make_unique<Opened>(*this, std::move(process), std::move(goesOn));
    else
        giveBack(std::move(process));
    return answer;
}

void ScannerProcesses::rest() {
    const std::lock_guard guard(lock);
    resting.reset();
}

ScannerProcesses::Process ScannerProcesses::take(const ScanGoesOn& goesOn) {
    Process process;
    {
        const std::lock_guard guard(lock);
        process = std::move(resting);
    }
    // Waits for the answer to the LetGo that giveBack() has sent. If goesOn ends the wait, the
    // process still counts as ready, but ask() consults goesOn before it sends anything.
    if (!process || !process->isReadyAgain(goesOn))
        process = std::make_unique<ScannerProcess>(patience);
    return process;
}

void ScannerProcesses::giveBack(Process process) {
    // Must come before the process can be taken again, because take() waits for the answer to it.
    process->letGo();
    const std::lock_guard guard(lock);
    // If two were in use, the one that comes back later replaces the other.
    resting = std::move(process);
}

ScannerLibrary& loadScannerLibrary() {
    static ScannerProcesses& only = platform::lasting<ScannerProcesses>();
    return only;
}
