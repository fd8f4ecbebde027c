/*
 * Runs a batch on a real scanner, side by side. `hasMore` begins the next side and `scan` reads
 * it, or begins it first if nobody has asked; `next` remembers which of these has happened. Both
 * work under one lock, while `cancel` may come from another thread without waiting for it.
 * Settings that the scanner doesn't carry out are applied to the pixels afterwards.
 */
#include "toolkit/host/SystemScanner.h"

#include "platform/core/Thread.h"

#include <atomic>
#include <mutex>

HRESULT askAbilities(ScannerLibrary& library, const FoundScanner& scanner, const ScanGoesOn& goesOn,
                     ScanAbilities& abilities) {
    // Lets the scanner go again on return, so that a batch can open it.
    std::unique_ptr<OpenScanner> open;
    const HRESULT answer = library.open(scanner, goesOn, open);
    return FAILED(answer) ? answer : open->tell(abilities);
}

namespace {

// After a scan many scanners are busy for a while, and their lamps may have to warm up.
constexpr DWORD busyTime = 15000, warmingTime = 120000, askAgain = 250; // milliseconds

// What the driver's process tells may be anything.
store::Pixels pixelsOf(ScannedSide side) {
    const auto [width, height] = side.size;
    // Checked before the size in bytes is worked out from them; `firstBytes` then refuses a sheet
    // whose memory holds fewer rows than it claims.
    if (width <= 0 || height <= 0 || (side.bits != 1 && side.bits != 8 && side.bits != 24))
        return {};
    const auto rows = side.rows.firstBytes(side.rowBytes() * size_t(height));
    return rows ? store::Pixels::fromRows(rows.get(), side.size, side.bits, side.rowBytes())
                : store::Pixels();
}

class DeviceBatch final : public ScanBatch {
public:
    DeviceBatch(ScannerLibrary& library, const FoundScanner& scanner, const ScanSettings& settings)
        : library(library), scanner(scanner), settings(settings) {}

    bool hasMore() override {
        // Any failure but SCAN_E_NOPAPER counts as more, so that the following `scan` is called
        // and reports it.
        return next != SCAN_E_NOPAPER && atWork([&] { return begin(); }) != SCAN_E_NOPAPER;
    }
    int percent() const override { return done; }
    void cancel() override {
        // Set before the lock is tried: if a call holds the lock, it sees this after its work and
        // lets the scanner go itself.
        cancelled = true;
        letGo();
    }
    bool holdsSheet() const override { return isHolding; }

private:
    int sidesOfSheet() const {
        return settings.source == SCAN_FEEDER && settings.duplex != SCAN_FRONTONLY ? 2 : 1;
    }
    // With SCAN_FEED_ONE and both sides wanted, the first side asks for another (1 < 2) and the
    // second doesn't.
    bool wantsAnother() const {
        return settings.source == SCAN_FEEDER && (settings.feeder != SCAN_FEED_ONE || sides < sidesOfSheet());
    }

    // The scanner is let go by whoever comes last: the call at work, or the one that cancels it.
    template <class Task>
    HRESULT atWork(Task task) {
        HRESULT answer = E_ABORT;
        {
            const std::lock_guard guard(lock);
            if (!cancelled)
                answer = task();
            // After the last side, too, since `next` is SCAN_E_NOPAPER then.
            if (FAILED(next))
                open.reset();
        }
        // Only after the guard has gone, as `letGo` takes the same lock.
        if (cancelled)
            letGo();
        return answer;
    }
    void letGo() {
        if (const std::unique_lock guard(lock, std::try_to_lock); guard)
            open.reset();
    }

    // Only this tells whether there is another sheet. What else goes wrong is told when that is asked for.
    HRESULT begin() {
        // The side has been begun already, or can't be; asking twice must not feed a second sheet.
        if (next != S_FALSE)
            return next;
        next = open ? S_OK : patiently([&] { return openScanner(); });
        isHolding = SUCCEEDED(next) && settings.source == SCAN_FEEDER;
        if (SUCCEEDED(next))
            next = patiently([&] { return open->beginSide(); });
        return next;
    }

    HRESULT read(ScannedSide& side) {
        if (const HRESULT answer = begin(); FAILED(answer)) {
            // The failure is told once; after that the batch has ended.
            next = SCAN_E_NOPAPER;
            return answer;
        }
        const HRESULT answer = open->readSide(side);
        ++sides;
        // With two sides per sheet it is still held after side 1 (1 % 2) and free after side 2;
        // with one side it is free after each.
        if (SUCCEEDED(answer))
            isHolding = sides % sidesOfSheet() != 0;
        next = SUCCEEDED(answer) && wantsAnother() ? S_FALSE : SCAN_E_NOPAPER;
        return answer;
    }

    HRESULT patiently(const std::function<HRESULT()>& ask) const {
        // Time counts from the first question, and the latest answer sets the limit. A scanner
        // that warmed up for 20 seconds and is busy then is given up at once, as 20000 exceeds
        // 15000. Other answers have no patience and return immediately. The unsigned difference
        // stays right when the tick count wraps.
        for (const DWORD start = GetTickCount(); !cancelled; Sleep(askAgain)) {
            const HRESULT answer = ask();
            const DWORD patience = answer == SCAN_E_BUSY        ? busyTime
                                   : answer == SCAN_E_WARMINGUP ? warmingTime
                                                                : 0;
            if (GetTickCount() - start >= patience)
                return answer;
        }
        return E_ABORT;
    }

    HRESULT openScanner() {
        const auto goesOn = [this](int percent) {
            done = percent;
            return !cancelled;
        };
        const HRESULT answer = library.open(scanner, goesOn, open);
        return FAILED(answer) ? answer : set();
    }
    HRESULT set() {
        // Dropping out a colour needs a colour scan, and brightening black and white needs grey
        // levels. `settings` keeps the mode that was wanted, for `finishedScan`.
        ScanSettings asked = settings;
        if (settings.colourMode != SCAN_COLOUR && settings.dropout != SCAN_DROPOUT_NONE)
            asked.colourMode = SCAN_COLOUR;
        else if (settings.colourMode == SCAN_BLACKWHITE && settings.brightness != ScanSettings::middleLevel)
            asked.colourMode = SCAN_GREY;
        const HRESULT answer = open->set(asked);
        // Takes over what the scanner's `set` has left in `asked`, so that `finishedScan` goes by
        // these levels.
        settings.brightness = asked.brightness;
        settings.contrast = asked.contrast;
        return answer;
    }

    HRESULT scan(Sheet& sheet) override {
        ScannedSide side;
        if (const HRESULT answer = atWork([&] { return read(side); }); FAILED(answer))
            return answer;
        // `read` has counted this side already, so backs have even numbers. With SCAN_DUPLEXPAD
        // they are turned by two quarters, which is upside down.
        const bool isBack = sidesOfSheet() == 2 && sides % 2 == 0;
        const int quarters = isBack && settings.duplex == SCAN_DUPLEXPAD ? 2 : 0;
        sheet.resolution = side.resolution > 0 ? side.resolution : settings.resolution;
        const store::Pixels pixels = pixelsOf(std::move(side)); // whose memory is free then
        sheet.pixels = finishedScan(pixels, settings).turned(quarters, false);
        return sheet.pixels ? S_OK : E_OUTOFMEMORY;
    }

    ScannerLibrary& library;
    const FoundScanner scanner;
    ScanSettings settings; // once the scanner is open, what is left to be done on the pictures
    std::mutex lock;
    std::unique_ptr<OpenScanner> open;
    HRESULT next = S_FALSE; // how the next side has begun; S_FALSE before that
    int sides = 0;
    std::atomic<bool> cancelled = false, isHolding = false;
    std::atomic<int> done = 0;
};

} // namespace

std::shared_ptr<ScanBatch> scanWith(ScannerLibrary& library, const FoundScanner& scanner,
                                    const ScanSettings& settings) {
    return std::make_shared<DeviceBatch>(library, scanner, settings);
}
