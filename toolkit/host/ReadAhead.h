// Reading a stack on all cores: while a page is read, the next ones of the step are read too, from snapshots.
#pragma once

#include "toolkit/kernel/ReadPage.h"
#include "toolkit/store/Document.h"
#include "toolkit/support/AllCores.h"

#include <atomic>
#include <deque>
#include <future>

// A page being read, or about to be.
class PageReading {
public:
    using Progress = std::function<bool(int percent)>;

    // All that a reading depends on besides the job's own fixed choices. A result counts only while it is the
    // same.
    struct Origin {
        store::PageRef page;
        std::shared_ptr<store::Picture> picture;
        int zonesRevision;
        bool background;
        std::u16string zoneTemplate;
        int settingsRevision;
        std::u16string training; // see LearnStateOf
        bool operator==(const Origin&) const = default;
    };

    PageReading(Origin origin, ReadingJob job) : origin(std::move(origin)), job(std::move(job)) {}
    ~PageReading(); // stops it, which takes less than a second
    PageReading(const PageReading&) = delete;
    PageReading& operator=(const PageReading&) = delete;

    void begin(); // on a thread of its own
    void stop() { stopped = true; }
    // Waits for the result, or reads now on this thread if it hasn't begun. `progress` as for KernelReadPage.
    ReadingResult finish(const Progress& progress);
    DWORD duration() const { return milliseconds; } // of the reading itself
    bool isInZones() const { return !job.zones.empty(); }

    const Origin origin;

private:
    ReadingResult read(const Progress& progress);

    const ReadingJob job;
    std::atomic<int> percent = 0;
    std::atomic<bool> stopped = false;
    std::atomic<DWORD> milliseconds = 0;
    std::future<ReadingResult> result;
};

// For the application's thread.
class ReadAhead {
public:
    // How many of these may be read at once, by the cores and the memory that is free now. Without any, of
    // usual scans.
    static size_t mostReaders(const std::vector<std::shared_ptr<store::Picture>>& pictures = {});
    static size_t bytesFor(size_t width, size_t height); // the memory that reading such a picture takes

    bool hasRoomFor(const store::Page& next, const store::Page& current) const; // the one whose turn it is
    bool has(const store::PageRef& page) const;
    void add(std::shared_ptr<PageReading> reading); // begins it
    // The reading of that page, if it began with what is there now.
    std::shared_ptr<PageReading> take(const PageReading::Origin& origin);
    void forget(const store::PageRef& page); // it won't be read
    void stop();                             // all at once, without waiting
    void clear() { stop(), readings.clear(), outdated.clear(); }

private:
    static size_t bytesFor(const std::shared_ptr<store::Picture>& picture);

    const size_t most = mostReaders(), room = toolkit::availableMemory(); // before its own readers take it
    std::deque<std::shared_ptr<PageReading>> readings;
    std::vector<std::shared_ptr<PageReading>> outdated; // stopped, but nobody has to wait for their end
};
