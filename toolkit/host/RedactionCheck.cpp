#include "toolkit/host/RedactionCheck.h"

#include "platform/core/Text.h"
#include "platform/core/Translation.h"
#include "toolkit/host/ReadAhead.h"
#include "toolkit/support/AllCores.h"
#include "toolkit/support/OrNothing.h"

#include <algorithm>

using platform::tr;

using namespace HM;

struct RedactionCheck::SecondReading {
    LLERedactedPage text;
    std::shared_ptr<store::Picture> picture;
    ReadingJob job;
    ReadFailure failure = ReadFailure::Stopped;
    LLEMissedText missed = {};
    std::shared_ptr<store::Picture> mended = {}; // null also when it couldn't be made

    void carryOut(const std::function<bool(int)>& progress) {
        const ReadingResult shown = KernelReadPage(job, progress);
        failure = shown.failure;
        if (shown.text && !toolkit::orNothing([&] { return compare(*shown.text); }))
            failure = ReadFailure::NoMemory;
    }
    bool compare(const store::PageText& shown) {
        missed = LLEFindMissedText(*text.before, *text.after, shown, *picture);
        if (const auto black = missed.words.empty() ? nullptr : picture->blackened(missed.places))
            mended = black->withoutOriginal();
        return true;
    }
};

RedactionCheck::Outcome RedactionCheck::readAgain(std::vector<LLERedactedPage> pages) {
    const auto readings = std::make_shared<std::vector<SecondReading>>();
    for (LLERedactedPage& text : pages)
        if (const store::PageRef page = text.page; run.has(page) && page->picture)
            readings->push_back({std::move(text), page->picture,
                                 ReadingJob(page->picture, {}, true, int(model.data.settingsId))});
    if (readings->empty())
        return Outcome::Done;
    return run.inBackground(
        StepContext::Job::RedactionCheck,
        [=](const BackgroundJob::Progress& progress) {
            const auto work = [&](size_t index, const auto& goesOn) { (*readings)[index].carryOut(goesOn); };
            toolkit::onAllCores(readings->size(), ReadAhead::mostReaders(), work, progress);
        },
        [=, this] { return report(*readings); });
}

RedactionCheck::Outcome RedactionCheck::report(const std::vector<SecondReading>& readings) {
    std::vector<LLERedactedPage> changed; // meanwhile, so they are looked at again
    int unread = 0;
    ReadFailure failure = ReadFailure::NoFailure;
    for (const SecondReading& reading : readings) {
        const store::PageRef& page = reading.text.page;
        if (reading.failure != ReadFailure::NoFailure) {
            ++unread;
            failure = reading.failure;
        } else if (run.has(page) && page->picture != reading.picture) {
            changed.push_back(reading.text);
        } else if (run.has(page) && !reading.missed.words.empty()) {
            run.beginItem(*page);
            for (const std::u16string& word : reading.missed.words)
                if (reading.mended)
                    run.note(WFSEVERITY_WARNING,
                             platform::format(tr(u"The picture still showed \"%s\", which is black now too."),
                                              {word}));
                else
                    run.fail(E_FAIL, platform::format(tr(u"The picture still shows \"%s\"."), {word}));
            if (reading.mended) {
                LLEFinishRedaction(model.data, {page});
                model.setPicture(*page, reading.mended);
                if (run.has(page))
                    model.setState(*page, (page->state | PS_MODIFIED) & ~PS_SAVED);
            }
        }
        if (!run.isAlive())
            return Outcome::Done;
    }
    run.endItem();
    if (unread > 0)
        run.note(WFSEVERITY_WARNING,
                 platform::format(
                     tr(u"Redacted pages whose pictures were not read again, so that they may still show "
                        u"text that was missed: %d. %s"),
                     {unread, std::u16string(::reasonOf(failure))}));
    return run.goesOn() ? readAgain(std::move(changed)) : Outcome::Done;
}
