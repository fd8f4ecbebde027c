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

    void carryOut(const Hidden& hidden, const std::function<bool(int)>& progress) {
        if (text.before == text.after && hidden.texts.empty())
            return; // nobody knows any more what was marked
        const ReadingResult shown = KernelReadPage(job, progress);
        failure = shown.failure;
        if (shown.text && !toolkit::orNothing([&] { return compare(hidden, *shown.text); }))
            failure = ReadFailure::NoMemory;
    }
    bool compare(const Hidden& hidden, const store::PageText& shown) {
        if (text.before != text.after)
            missed = LLEFindMissedText(*text.before, *text.after, shown, *picture);
        else
            missed = LLEFindMissedTexts(hidden.texts, hidden.findFlags, shown, *picture);
        if (const auto black = missed.words.empty() ? nullptr : picture->blackened(missed.places))
            mended = black->withoutOriginal();
        return true;
    }
};

RedactionCheck::Outcome RedactionCheck::readAgain(std::vector<LLERedactedPage> pages, const Hidden& hidden) {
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
            const auto work = [&](size_t index, const auto& goesOn) {
                (*readings)[index].carryOut(hidden, goesOn);
            };
            if (progress(0)) // not stopped before it begins
                toolkit::onAllCores(readings->size(), ReadAhead::mostReaders(), work, progress);
        },
        [=, this] { return report(*readings, hidden); });
}

RedactionCheck::Outcome RedactionCheck::report(const std::vector<SecondReading>& readings,
                                               const Hidden& hidden) {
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
        } else if (reading.missed.words.empty()) {
            unchecked.erase(page);
        } else if (run.has(page)) {
            run.beginItem(*page);
            for (const std::u16string& word : reading.missed.words)
                if (reading.mended)
                    run.note(WFSEVERITY_WARNING,
                             platform::format(tr(u"The picture still showed \"%s\", which is black now too."),
                                              {word}));
                else
                    run.fail(E_FAIL, platform::format(tr(u"The picture still shows \"%s\"."), {word}));
            if (reading.mended) {
                unchecked.erase(page);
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
    return run.goesOn() ? readAgain(std::move(changed), hidden) : Outcome::Done;
}
