/*
 * Turns a ReadingJob, which holds the picture, the zones and the session's settings, into text or
 * a ReadFailure. A picture drawn from known text is answered from that text; any other is
 * recognised on a detached thread, while the calling thread polls it, reports progress and passes
 * on a wish to stop. Fonts, tabs and the final text are then worked out on the calling thread.
 * Failures travel as exceptions, also between the threads, and KernelReadPage turns them into
 * results.
 */
#include "toolkit/kernel/ReadPage.h"

#include "platform/core/Translation.h"
#include "toolkit/kernel/RecognitionSettings.h"
#include "toolkit/kernel/reading/SecondTry.h"
#include "toolkit/kernel/reading/text/CutLists.h"
#include "toolkit/kernel/reading/text/Fonts.h"
#include "toolkit/kernel/reading/text/TextTree.h"
#include "toolkit/store/ZoneContent.h"
#include "toolkit/support/ProgramEnd.h"

#include <atomic>
#include <chrono>
#include <future>
#include <system_error>
#include <thread>

using platform::tr;

using namespace std::chrono_literals;
using reading::PageFindings;

namespace {

// Both threads hold it through a shared_ptr, because after a stop the worker may go on using it
// when the caller has left.
struct Progress {
    std::atomic<int> percent = 0;
    std::atomic<bool> stopped = false;
};

ReadingJob::Expected expectedLayout(int sid) {
    using Expected = ReadingJob::Expected;
    int mode = PROCESSING_AUTOMATIC;
    KernelGetProcessingMode(sid, &mode);
    if (mode == PROCESSING_FORM)
        return {.flow = Expected::Rows, .pictures = false};
    const bool pleading = KernelIsLegalPleading(sid);
    // A legal pleading wins over the mode: its text is one column even where columns are to be
    // found.
    return {.flow = (mode & PROCESSING_FINDCOLUMNS) && !pleading ? Expected::Columns : Expected::OneColumn,
            .tables = (mode & (PROCESSING_ONETABLE | PROCESSING_FINDTABLES)) != 0,
            .pictures = (mode & PROCESSING_FINDPICTURES) != 0,
            .lists = mode == PROCESSING_SPREADSHEET ? Expected::OneTable
                     : mode == PROCESSING_TABLE     ? Expected::AsTables
                                                    : Expected::AsText,
            .lineNumbers = pleading};
}

// The recognition library reads print and nothing else. Of the ways in which a zone may be filled it can obey
// those that leave out text or letters.
store::ZoneData withFillingObeyed(store::ZoneData zone) {
    // An ignored zone stays ignored instead of turning into a picture.
    if (zone.filling == HM::ZFILL_NOOCR && zone.type != HM::ZT_IGNORE)
        zone.type = HM::ZT_PICTURE;
    // A zone with a content filter of its own keeps it.
    if (zone.content == 0 && (zone.filling == HM::ZFILL_DOTDIGIT || zone.filling == HM::ZFILL_DASHDIGIT))
        zone.content = HM::ZFILTER_DIGIT | HM::ZFILTER_PLUS;
    return zone;
}

// Page analysis can't be interrupted and may take seconds, so the library gets a thread of its own. After a
// stop only the program's end waits for it.
std::future<PageFindings> startReading(const ReadingJob& job, const std::shared_ptr<Progress>& progress) {
    // A copy, since the thread may outlast the caller's job.
    ReadingJob reading = job;
    reading.applyTraining = nullptr; // belongs to the calling thread
    std::packaged_task<PageFindings()> task([job = std::move(reading), progress] {
        // What is thrown here is stored in the future and thrown again by get() in readInk.
        if (!job.picture->pixels())
            throw job.picture->isDamaged() ? ReadFailure::DamagedPicture : ReadFailure::NoMemory;
        const auto report = [&](int percent) {
            // Keeps progress from going back: 30 after 40 stays 40.
            progress->percent = std::max<int>(progress->percent, percent);
            return !progress->stopped;
        };
        return reading::readPage(job, report);
    });
    // Must be taken before the task is moved into the thread.
    std::future<PageFindings> result = task.get_future();
    std::thread([task = std::move(task), beforeEnd = std::make_unique<toolkit::BeforeEnd>()]() mutable {
        // Locals are destroyed in reverse order, so the task, with its job and picture, is gone
        // before the object that the program's end waits for.
        const auto last = std::move(beforeEnd);
        auto first = std::move(task); // goes with all that it holds
        first();
    }).detach();
    return result;
}

// Throws ReadFailure.
ReadingResult readInk(const ReadingJob& job, const std::function<bool(int)>& report) {
    if (job.languages.empty())
        throw ReadFailure::NoLanguageData;
    const auto progress = std::make_shared<Progress>();
    std::future<PageFindings> reading = startReading(job, progress);
    while (reading.wait_for(50ms) != std::future_status::ready)
        if (!report(progress->percent)) {
            progress->stopped = true;
            // The future of a packaged_task doesn't block when it is destroyed, so the throw
            // leaves a slow worker to finish alone.
            reading.wait_for(400ms); // most give up at once
            throw ReadFailure::Stopped;
        }
    PageFindings found = reading.get();
    reading::settleFonts(found.elements);
    reading::findTabsOfCutLists(found.elements);
    ReadingJob asRead = job;
    // The text is built against the picture as it was read: first the straightened one, if there
    // is one, then turned round if the page was upside down.
    if (found.straight.picture)
        asRead.picture = found.straight.picture;
    if (found.isUpsideDown)
        asRead.picture = asRead.picture->turned(2, false);
    return {.text = reading::textOf(found.elements, asRead),
            .isUpsideDown = found.isUpsideDown,
            .isDoubtful = found.isDoubtful,
            .hasNoText = found.hasNoText,
            .straight = std::move(found.straight)};
}

} // namespace

ReadingJob::ReadingJob(std::shared_ptr<store::Picture> picture, const store::ZoneOrder& order,
                       bool background, int sid)
    : picture(std::move(picture)), background(background), expected(expectedLayout(sid)),
      languages(KernelReadingLanguages(sid)), fonts(sid) {
    // The zones are copied in their order, with the filling already applied, so the reading sees
    // just type and content to obey.
    for (const store::ZoneRef& zone : order)
        zones.push_back({zone->id, withFillingObeyed(zone->data)});
}

ReadingResult KernelReadPage(const ReadingJob& job, const std::function<bool(int)>& progress) {
    if (!job.picture)
        return {nullptr, ReadFailure::DamagedPicture};
    try {
        if (!progress(0))
            return {nullptr, ReadFailure::Stopped};
        // Known text needs no language data; readInk makes that check for itself.
        const ReadingResult result =
            job.picture->drawnFrom ? ReadingResult{reading::knownText(job)} : readInk(job, progress);
        // A refusal at 100 drops the finished text too.
        return progress(100) ? result : ReadingResult{nullptr, ReadFailure::Stopped};
    } catch (ReadFailure failure) {
        return {nullptr, failure};
    } catch (const std::bad_alloc&) {
        return {nullptr, ReadFailure::NoMemory};
    } catch (const std::system_error&) { // no room for the thread
        return {nullptr, ReadFailure::NoMemory};
    }
}

const char16_t* reasonOf(ReadFailure failure) {
    switch (failure) {
    // Leaves for the empty string at the end. Without a default, compilers can warn of a failure
    // that has no text here.
    case ReadFailure::NoFailure:
        break;
    case ReadFailure::Stopped:
        return tr(u"Recognition was stopped.");
    case ReadFailure::NoLanguageData:
        return tr(u"No recognition data is installed for the chosen languages.");
    case ReadFailure::DamagedPicture:
        return tr(u"The picture of the page is damaged.");
    case ReadFailure::NoMemory:
        return tr(u"There is not enough memory.");
    }
    return u"";
}
