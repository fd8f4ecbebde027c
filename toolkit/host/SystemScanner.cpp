#include "toolkit/host/SystemScanner.h"

#include "platform/com/Unknown.h"
#include "platform/core/Lasting.h"

#include <atomic>
#include <csignal>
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
    sigset_t lostConnection; // a driver that still writes to a scanner that has gone would end the program
    sigemptyset(&lostConnection);
    sigaddset(&lostConnection, SIGPIPE);
    pthread_sigmask(SIG_BLOCK, &lostConnection, nullptr);
    platform::wait([&] { return *ending; });
    return 0;
}

bool ScannerThread::run(Task task, DWORD atMost) const {
    return call(std::move(task), platform::after(atMost));
}
void ScannerThread::runLater(Task task) const { call(std::move(task), 0); }

// Another application object of the same program has a thread of its own.
bool ScannerThread::call(Task task, platform::Moment until) const {
    const auto work = [task = std::move(task), load = load] {
        static std::mutex& lock = platform::lasting<std::mutex>();
        const std::lock_guard guard(lock);
        task(load());
    };
    return thread && platform::call(*thread, work, until, platform::Serve::Nothing);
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

// After a scan many scanners are busy for a while, and their lamps may have to warm up.
constexpr DWORD busyTime = 15000, warmingTime = 120000, askAgain = 250; // milliseconds
// Without a sign of life for so long, the scanner is given up. Calibrating takes some a minute.
constexpr DWORD heldUpTime = 20000, silentTime = 300000;

// What the scanner's thread works on. It lasts until the last task has ended.
struct DeviceWork {
    const FoundScanner scanner;
    ScanSettings settings; // after the first side, what is left to be done on the pictures
    std::unique_ptr<OpenScanner> open;
    HRESULT next = S_FALSE; // how the next side has begun; S_FALSE before that
    ScannedSide side;       // the last one
    int sides = 0;
    std::atomic<bool> cancelled = false, holdsSheet = false;
    std::atomic<int> percent = 0, signsOfLife = 0;

    int sidesOfSheet() const {
        return settings.source == SCAN_FEEDER && settings.duplex != SCAN_FRONTONLY ? 2 : 1;
    }
    bool wantsAnother() const {
        return settings.source == SCAN_FEEDER && (settings.feeder != SCAN_FEED_ONE || sides < sidesOfSheet());
    }

    // Only this tells whether there is another sheet. What else goes wrong is told when that is asked for.
    HRESULT begin(ScannerLibrary& library) {
        ++signsOfLife;
        if (next != S_FALSE)
            return next;
        next = sides ? S_OK : patiently([&] { return library.open(scanner, open); });
        if (SUCCEEDED(next) && !sides)
            set();
        holdsSheet = SUCCEEDED(next) && settings.source == SCAN_FEEDER;
        if (SUCCEEDED(next))
            next = patiently([&] { return open->beginSide(); });
        return next;
    }

    HRESULT scan(ScannerLibrary& library) {
        if (const HRESULT answer = cancelled ? E_ABORT : begin(library); FAILED(answer)) {
            next = SCAN_E_NOPAPER;
            return answer;
        }
        side = {};
        const HRESULT answer = open->readSide(side, [this](int now) {
            ++signsOfLife;
            percent = now;
            return !cancelled;
        });
        ++sides;
        if (SUCCEEDED(answer))
            holdsSheet = sides % sidesOfSheet() != 0;
        next = SUCCEEDED(answer) && wantsAnother() ? S_FALSE : SCAN_E_NOPAPER;
        return answer;
    }
    // Some scanners first bring their lamp back, so nobody should wait for it.
    void closeAtEnd() {
        if (FAILED(next))
            open.reset();
    }

private:
    HRESULT patiently(const std::function<HRESULT()>& ask) {
        for (const DWORD start = GetTickCount(); !cancelled; Sleep(askAgain)) {
            const HRESULT answer = ask();
            ++signsOfLife;
            const DWORD patience = answer == SCAN_E_BUSY        ? busyTime
                                   : answer == SCAN_E_WARMINGUP ? warmingTime
                                                                : 0;
            if (GetTickCount() - start >= patience)
                return answer;
        }
        return E_ABORT;
    }

    void set() {
        ScanSettings asked = settings;
        if (settings.colourMode != SCAN_COLOUR && settings.dropout != SCAN_DROPOUT_NONE)
            asked.colourMode = SCAN_COLOUR;
        else if (settings.colourMode == SCAN_BLACKWHITE && settings.brightness != ScanSettings::middleLevel)
            asked.colourMode = SCAN_GREY;
        open->set(asked);
        settings.brightness = asked.brightness;
        settings.contrast = asked.contrast;
    }
};

class DeviceBatch final : public ScanBatch {
public:
    DeviceBatch(const ScannerThread& thread, const FoundScanner& scanner, const ScanSettings& settings)
        : thread(thread), work(new DeviceWork{.scanner = scanner, .settings = settings}) {}
    ~DeviceBatch() override { cancel(); }

    bool hasMore() override {
        return FAILED(givenUp) || (work->next != SCAN_E_NOPAPER && ask(&DeviceWork::begin) != SCAN_E_NOPAPER);
    }
    int percent() const override { return work->percent; }
    void cancel() override {
        work->cancelled = true;
        thread.runLater([work = work](ScannerLibrary&) { work->open.reset(); });
    }
    bool holdsSheet() const override { return work->holdsSheet; }

private:
    HRESULT ask(HRESULT (DeviceWork::*task)(ScannerLibrary&)) {
        struct Answer {
            HRESULT result = E_FAIL;
            bool isThere = false; // touched under a platform::Change
        };
        if (FAILED(givenUp))
            return givenUp;
        const auto answer = std::make_shared<Answer>();
        const int before = work->signsOfLife;
        thread.runLater([=, work = work](ScannerLibrary& library) {
            answer->result = platform::answer([&] { return (*work.*task)(library); });
            {
                const platform::Change change;
                answer->isThere = true;
            }
            work->closeAtEnd();
        });
        const auto isThere = [&] { return answer->isThere; };
        DWORD silence = 0;
        int seen = before;
        while (!platform::wait(isThere, platform::after(patience), platform::Serve::Nothing)) {
            const int now = work->signsOfLife;
            silence = now == seen ? silence + patience : 0;
            seen = now;
            const bool isHeldUp = now == before && silence >= heldUpTime;
            if (isHeldUp || silence >= silentTime)
                givenUp = isHeldUp ? SCAN_E_HELDUP : SCAN_E_NOANSWER;
            if (work->cancelled)
                givenUp = E_ABORT;
            if (FAILED(givenUp)) {
                cancel();
                return givenUp;
            }
        }
        return answer->result;
    }

    HRESULT scan(Sheet& sheet) override {
        if (const HRESULT answer = ask(&DeviceWork::scan); FAILED(answer))
            return answer;
        const ScannedSide& side = work->side;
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
    HRESULT givenUp = S_OK;
};

} // namespace

std::shared_ptr<ScanBatch> scanWith(const ScannerThread& thread, const FoundScanner& scanner,
                                    const ScanSettings& settings) {
    return std::make_shared<DeviceBatch>(thread, scanner, settings);
}
