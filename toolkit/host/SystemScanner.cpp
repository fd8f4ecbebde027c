#include "toolkit/host/SystemScanner.h"

#include "platform/com/Unknown.h"
#include "platform/core/Lasting.h"

#include <atomic>
#include <mutex>

// ---- the thread ----

// Nobody can interrupt a driver. What it works on lasts until it returns, but people don't wait so long.
static constexpr DWORD patience = 2000; // milliseconds

ScannerThread::ScannerThread(ScannerLibrary& (*load)()) : load(load), ending(new bool(false)) {
    DWORD id = 0;
    handle = CreateThread(nullptr, 0, serve, ending, 0, &id);
    thread = platform::findThread(id);
}

ScannerThread::~ScannerThread() {
    runLater([](ScannerLibrary& library) { library.rest(); });
    {
        platform::Change change;
        *ending = true;
    }
    WaitForSingleObject(handle, patience);
    CloseHandle(handle);
}

DWORD ScannerThread::serve(void* object) {
    const std::unique_ptr<bool> ending(static_cast<bool*>(object));
    platform::wait([&] { return *ending; });
    return 0;
}

void ScannerThread::run(Task task) const { call(std::move(task), platform::never); }
void ScannerThread::runLater(Task task) const { call(std::move(task), 0); }

// Another application object of the same program has a thread of its own.
void ScannerThread::call(Task task, platform::Moment until) const {
    const auto work = [task = std::move(task), load = load] {
        static std::mutex& lock = platform::lasting<std::mutex>();
        const std::lock_guard guard(lock);
        task(load());
    };
    if (thread)
        platform::call(*thread, work, until, platform::Serve::Nothing);
}

HRESULT askAbilities(ScannerLibrary& library, const FoundScanner& scanner, ScanAbilities& abilities) {
    std::unique_ptr<OpenScanner> open;
    const HRESULT answer = library.open(scanner, open);
    if (SUCCEEDED(answer))
        abilities = open->abilities();
    return answer;
}

// ---- a batch ----

namespace {

// What the scanner's thread works on. It lasts until the last task has ended.
struct DeviceWork {
    const FoundScanner scanner;
    ScanSettings settings; // after the first side, what is left to be done on the pictures
    std::unique_ptr<OpenScanner> open;
    HRESULT begun = S_OK; // the side that comes next
    int sides = 0;
    std::atomic<bool> cancelled = false;
    std::atomic<int> percent = 0;

    int sidesOfSheet() const {
        return settings.source == SCAN_FEEDER && settings.duplex != SCAN_FRONTONLY ? 2 : 1;
    }
    bool wantsAnother() const {
        return settings.source == SCAN_FEEDER && (settings.feeder != SCAN_FEED_ONE || sides < sidesOfSheet());
    }

    HRESULT begin(ScannerLibrary& library) {
        if (const HRESULT answer = library.open(scanner, open); FAILED(answer))
            return answer;
        ScanSettings asked = settings;
        if (settings.colourMode != SCAN_COLOUR && settings.dropout != SCAN_DROPOUT_NONE)
            asked.colourMode = SCAN_COLOUR;
        else if (settings.colourMode == SCAN_BLACKWHITE && settings.brightness != ScanSettings::middleLevel)
            asked.colourMode = SCAN_GREY;
        open->set(asked);
        settings.brightness = asked.brightness;
        settings.contrast = asked.contrast;
        return open->beginSide();
    }

    // Only beginning the next side tells whether there is one. What else goes wrong there is told when that
    // side is asked for, so that this one isn't lost.
    HRESULT scan(ScannerLibrary& library, ScannedSide& side) {
        if (!sides++ && !cancelled)
            begun = begin(library);
        HRESULT answer = cancelled ? E_ABORT : begun;
        if (SUCCEEDED(answer))
            answer = open->readSide(side, [this](int now) {
                percent = now;
                return !cancelled;
            });
        begun = SUCCEEDED(answer) && wantsAnother() ? open->beginSide() : SCAN_E_NOPAPER;
        if (FAILED(begun))
            open.reset();
        return answer;
    }
};

class DeviceBatch final : public ScanBatch {
public:
    DeviceBatch(const ScannerThread& thread, const FoundScanner& scanner, const ScanSettings& settings)
        : thread(thread), work(new DeviceWork{.scanner = scanner, .settings = settings}) {}
    ~DeviceBatch() override { cancel(); }

    bool hasMore() const override { return work->begun != SCAN_E_NOPAPER; }
    int percent() const override { return work->percent; }
    void cancel() override {
        work->cancelled = true;
        thread.runLater([work = work](ScannerLibrary&) { work->open.reset(); });
    }

private:
    struct Answer {
        HRESULT result = E_FAIL;
        ScannedSide side;
        bool isThere = false; // touched under a platform::Change
    };

    std::shared_ptr<Answer> askForSide() const {
        const auto answer = std::make_shared<Answer>();
        thread.runLater([=, work = work](ScannerLibrary& library) {
            answer->result = platform::answer([&] { return work->scan(library, answer->side); });
            const platform::Change change;
            answer->isThere = true;
        });
        const auto isThere = [&] { return answer->isThere; };
        while (!platform::wait(isThere, platform::after(patience), platform::Serve::Nothing))
            if (work->cancelled)
                return std::make_shared<Answer>(Answer{.result = E_ABORT});
        return answer;
    }

    HRESULT scan(Sheet& sheet) override {
        const std::shared_ptr<Answer> answer = askForSide();
        if (FAILED(answer->result))
            return answer->result;
        const ScannedSide& side = answer->side;
        const ScanSettings& settings = work->settings;
        const bool isBack = work->sidesOfSheet() == 2 && work->sides % 2 == 0;
        const int quarters = isBack && settings.duplex == SCAN_DUPLEXPAD ? 2 : 0;
        sheet.pixels =
            finishedScan(store::Pixels::fromRows(side.rows.data(), side.size, side.bits, side.rowBytes),
                         settings)
                .turned(quarters, false);
        sheet.resolution = side.resolution > 0 ? side.resolution : settings.resolution;
        return sheet.pixels ? S_OK : E_OUTOFMEMORY;
    }

    const ScannerThread& thread;
    const std::shared_ptr<DeviceWork> work;
};

} // namespace

std::shared_ptr<ScanBatch> scanWith(const ScannerThread& thread, const FoundScanner& scanner,
                                    const ScanSettings& settings) {
    return std::make_shared<DeviceBatch>(thread, scanner, settings);
}
