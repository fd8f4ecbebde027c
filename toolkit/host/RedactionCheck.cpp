/*
 * Reads the pictures of redacted pages once more and blackens what is still legible on them.
 * readAgain makes a look for each page, readAllAgain carries the looks out in the background, and
 * take brings their results into the model. A page whose picture was exchanged during the reading
 * goes back to readAgain, so the two call each other until no picture has changed or the run
 * stops. Pages that could not be read are kept apart, with the reason of the last one.
 */
#include "toolkit/host/RedactionCheck.h"

#include "toolkit/engine/LLEPages.h"
#include "toolkit/host/ReadAhead.h"
#include "toolkit/kernel/RecognitionSettings.h"
#include "toolkit/support/AllCores.h"

#include <new>

using namespace HM;

struct RedactionCheck::Look {
    RedactedPicture at;
    // A look that never begins keeps this value, so take counts its page as unread because of a
    // stop.
    ReadFailure failure = ReadFailure::Stopped;
    SecondLook found = {};

    // Runs on another thread, so it writes to its own look only and keeps a failure as a value for
    // take to read later.
    void carryOut(const HiddenTexts& hidden, const std::function<bool(int)>& progress) {
        if (!progress(0))
            return;
        try {
            found = SecondLook::at(at, hidden, progress);
            failure = ReadFailure::NoFailure;
        } catch (ReadFailure reason) {
            failure = reason;
        } catch (const std::bad_alloc&) {
            failure = ReadFailure::NoMemory;
        }
    }
};

RedactionCheck::Outcome RedactionCheck::readAgain(std::vector<LLERedactedPage> pages, HiddenTexts hidden,
                                                  std::function<Outcome()> then) {
    const auto looks = std::make_shared<std::vector<Look>>();
    std::vector<std::shared_ptr<store::Picture>> pictures;
    for (LLERedactedPage& each : pages) {
        // A copy, since `each` is moved into the look below before the unchecked pages are asked
        // for this one.
        const store::PageRef page = each.page;
        if (!run.has(page) || !page->picture)
            continue;
        if (!page->text) { // turned meanwhile, so that nothing tells where its words are now
            unread.push_back(page);
            reason = ReadFailure::Stopped;
            continue;
        }
        const bool isEdited = !hidden.texts.empty() && !LLEIsAsRead(*page, *each.before);
        ReadingJob job = jobToReadAgain(page->picture, *each.after, model);
        // Pictures and looks grow together, so that an index given to the reader means the same
        // page in both.
        pictures.push_back(page->picture);
        looks->push_back({{std::move(each), std::move(job), unchecked.contains(page), isEdited}});
    }
    if (looks->empty())
        return then();
    return readAllAgain(
        run, pictures, [=](size_t index, const auto& goesOn) { (*looks)[index].carryOut(hidden, goesOn); },
        [=, this] { return take(*looks, hidden, then); });
}

RedactionCheck::Outcome RedactionCheck::take(std::vector<Look>& looks, const HiddenTexts& hidden,
                                             const std::function<Outcome()>& then) {
    std::vector<LLERedactedPage> changed; // meanwhile, so they are looked at again
    for (Look& look : looks) {
        const store::PageRef& page = look.at.redacted.page;
        if (look.failure != ReadFailure::NoFailure) {
            unread.push_back(page);
            reason = look.failure;
        } else if (run.has(page) && page->picture != look.at.job.picture) {
            // What was found belongs to the picture that was read, not to the one that the page
            // has now.
            changed.push_back(look.at.redacted);
        } else if (run.has(page)) {
            if (look.found.missed.words.empty() || look.found.mended)
                unchecked.erase(page);
            // Must come before the push below, which moves the findings out of the look.
            if (!hidden.isOnlyMarked && !look.found.black.empty())
                hide(page, look.found);
            const bool isBlack = look.found.mended && !hidden.isOnlyMarked;
            checked.push_back({page, std::move(look.found), look.at.isEdited, isBlack});
        }
        // Hiding fires to the window. Once the run isn't alive, not even `then` is called.
        if (!run.isAlive())
            return Outcome::Done;
    }
    return run.goesOn() && !changed.empty() ? readAgain(std::move(changed), hidden, then) : then();
}

// The text loses what stands there, too: reading or a person may have made something else of it.
void RedactionCheck::hide(const store::PageRef& page, const SecondLook& found) {
    const store::TextRef text =
        page->text ? LLEWithoutTextAt(page->text, found.black, *found.blackRead) : nullptr;
    // Without a mended picture the text alone can change. If it is the same object as before,
    // nothing is announced.
    if (!found.mended && text == page->text)
        return;
    LLEFinishRedaction(model.data, {page});
    page->text = text;
    if (found.mended)
        page->picture = found.mended;
    announceRedacted(run, model, page);
}

ReadingJob jobToReadAgain(std::shared_ptr<store::Picture> picture, const store::PageText& text,
                          const DocumentModel& model) {
    ReadingJob job(std::move(picture), {}, true, int(model.data.settingsId));
    job.expected.textOnPictures = true;
    // The step that read the text may have had languages of its own.
    if (const auto languages = LLELanguagesOf(text); !languages.empty())
        job.languages = KernelReadingLanguages(languages);
    return job;
}

StepContext::Outcome
readAllAgain(StepContext& run, const std::vector<std::shared_ptr<store::Picture>>& pictures,
             std::function<void(size_t index, const std::function<bool(int)>& goesOn)> read,
             std::function<StepContext::Outcome()> then) {
    return run.inBackground(
        StepContext::Job::RedactionCheck,
        [=](const BackgroundJob::Progress& progress) {
            // After a stop at this point no look is carried out, and all of them keep their first
            // failure, Stopped.
            if (progress(0)) // not stopped before it begins
                toolkit::onAllCores(pictures.size(), ReadAhead::mostReaders(pictures), read, progress);
        },
        std::move(then));
}

void announceRedacted(StepContext& run, DocumentModel& model, const store::PageRef& page) {
    // The page may go during a call into the model, so the run is asked again before each of them.
    if (run.has(page))
        model.setPicture(*page, page->picture);
    const bool hasMarks = page->text && LLEHasRedactionMarks(*page->text);
    // A saved page with redactions ends up modified and no longer saved. It keeps PS_REDACTIONS
    // only while its text still has marks.
    if (run.has(page))
        model.setState(*page, (page->state | PS_MODIFIED) & ~(PS_SAVED | (hasMarks ? 0 : PS_REDACTIONS)));
    if (run.has(page))
        model.updateStatistics(*page);
    if (run.has(page) && run.isAlive())
        fire(model.root, ESN_ACT_TEXTMARK, EN_TEXTMARK,
             {{EPN_TM_PARAMS, CComPtr<IUnknown>(run.activity().parameters.p)},
              {EPN_TM_PAGE, LONG(model.data.indexOf(*page))},
              {EPN_TM_ACTION, TEXTMARK_RELOAD}});
}
