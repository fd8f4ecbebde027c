#include "toolkit/host/RedactionCheck.h"

#include "platform/core/Rectangles.h"
#include "toolkit/engine/LLEPages.h"
#include "toolkit/host/ReadAhead.h"
#include "toolkit/kernel/RecognitionSettings.h"
#include "toolkit/support/AllCores.h"
#include "toolkit/support/OrNothing.h"

#include <algorithm>

using namespace HM;

namespace {

void dropWithin(const std::vector<RECT>& places, std::vector<RECT>& letters) {
    std::erase_if(letters, [&](const RECT& letter) {
        return std::ranges::any_of(places, [&](const RECT& place) {
            return 2 * platform::areaOf(platform::common(letter, place)) > platform::areaOf(letter);
        });
    });
}

// What the picture shows and no reading surely has.
struct UnreadPrint {
    const Texts& names;
    UnreadLetters letters;
    std::vector<RECT> others = {}; // words that stay: their letters don't count as unread

    void dropOtherWords(const store::PageText& read) {
        if (!names.empty())
            std::ranges::copy(LLEFindOtherWords(names, read), std::back_inserter(others));
        dropWithin(others, letters.touched);
    }
    bool hasHalfOfAName(const store::TextRef& read) const {
        return read && LLEHasHalfOfAName(names, *read, letters.strokes);
    }
};

} // namespace

struct RedactionCheck::SecondReading {
    LLERedactedPage redacted;
    std::shared_ptr<store::Picture> picture;
    bool isUnchecked;
    bool isEdited; // so that the text doesn't tell all that must go
    ReadingJob job;
    ReadFailure failure = ReadFailure::Stopped;
    store::TextRef shown = {}; // null when there was nothing to read
    LLEMissedText missed = {};
    store::TextRef printed = {};   // the same of an edited page, in its picture as it was before,
    std::vector<RECT> listed = {}; // and where the list's texts stood there
    std::vector<LLEMisreadText::Doubt> doubts = {};
    std::shared_ptr<store::Picture> mended = {}; // null also when it couldn't be made
    bool isUnreadable = false;

    void carryOut(const Hidden& hidden, const std::function<bool(int)>& progress) {
        if (!progress(0))
            return;
        const auto done = toolkit::orNothing([&] {
            return hidden.isOnlyMarked ? lookBesideMarks(hidden, progress) : lookAgain(hidden, progress);
        });
        failure = done.value_or(ReadFailure::NoMemory);
    }

private:
    std::optional<ReadFailure> lookAgain(const Hidden& hidden, const std::function<bool(int)>& progress) {
        if (redacted.before == redacted.after && hidden.texts.empty())
            return ReadFailure::Stopped; // nobody knows any more what was marked
        UnreadPrint unread{hidden.texts, LLEFindUnreadLetters(*redacted.after, *picture)};
        unread.dropOtherWords(*redacted.after);
        const bool hadHalfOfAName = unread.hasHalfOfAName(redacted.before);
        if (isUnchecked || isEdited || hadHalfOfAName || LLELacksWords(*redacted.after, unread.letters)) {
            const ReadingResult result = KernelReadPage(job, progress);
            if (result.failure != ReadFailure::NoFailure)
                return result.failure;
            shown = result.text;
            compare(hidden);
        }
        if (const auto& former = redacted.picture; isEdited && former && former != picture)
            if (const ReadFailure failed = readAsBefore(hidden, former, *picture, progress);
                failed != ReadFailure::NoFailure)
                return failed;
        const auto goesOn = [&] { return progress(100); };
        readNearWordsAgain(hidden, goesOn);
        readRestsAgain(hidden, goesOn);
        mend();
        if (shown)
            dropShownWords(unread);
        isUnreadable = hadHalfOfAName || hasUnreadableWords(unread, goesOn);
        if (!shown && !(missed.words.empty() && doubts.empty()))
            shown = redacted.after;
        return goesOn() ? ReadFailure::NoFailure : ReadFailure::Stopped;
    }
    // Nothing is black there yet.
    ReadFailure lookBesideMarks(const Hidden& hidden, const std::function<bool(int)>& progress) {
        const store::TextRef& text = redacted.after;
        if (!isEdited && !LLELacksWords(*text, LLEFindUnreadLetters(*text, *picture)))
            return ReadFailure::NoFailure;
        const auto marked = LLEFindMarkedInk(store::Page{.picture = picture, .text = text});
        const auto black = marked.empty() ? picture : picture->blackened(marked);
        if (!black)
            return ReadFailure::NoMemory;
        const ReadFailure failed = readAsBefore(hidden, picture, *black, progress);
        if (failed == ReadFailure::NoFailure)
            shown =
                LLEWithoutTextAt(LLEWithoutHiddenText(printed, *picture, *black), missed.places, *printed);
        return failed;
    }
    void compare(const Hidden& hidden) {
        if (hidden.texts.empty())
            missed = LLEFindMissedPassages(redacted, *shown, *picture);
        else
            missed = LLEFindMissedTexts(hidden.texts, hidden.findFlags, *shown, *picture);
    }
    // Only there, names stand whole of which the text had a part. Beside black bars, others are misread.
    ReadFailure readAsBefore(const Hidden& hidden, const std::shared_ptr<store::Picture>& former,
                             const store::Picture& now, const std::function<bool(int)>& progress) {
        ReadingJob again = job;
        again.picture = former;
        const ReadingResult result = KernelReadPage(again, progress);
        if (result.failure != ReadFailure::NoFailure)
            return result.failure;
        printed = result.text;
        listed = LLEFindMissedTexts(hidden.texts, hidden.findFlags, *printed, *former).places;
        add(LLEFindMissedTexts(hidden.texts, hidden.findFlags, *printed, *former, &now));
        return ReadFailure::NoFailure;
    }
    void readNearWordsAgain(const Hidden& hidden, const std::function<bool()>& goesOn) {
        LLEMisreadText misread = LLEFindMisreadTexts(hidden.texts, hidden.findFlags, *redacted.after,
                                                     *picture, job.languages, goesOn);
        add(misread);
        doubts = std::move(misread.doubts);
    }
    void readRestsAgain(const Hidden& hidden, const std::function<bool()>& goesOn) {
        if (redacted.picture)
            add(LLEFindRestsOfNames(hidden.texts, hidden.findFlags, redacted, missed.places, job.languages,
                                    goesOn));
    }
    void add(const LLEMissedText& more) {
        for (const std::u16string& word : more.words)
            if (!std::ranges::count(missed.words, word))
                missed.words.push_back(word);
        std::ranges::copy(more.places, std::back_inserter(missed.places));
    }
    void mend() {
        if (const auto black = missed.words.empty() ? nullptr : picture->blackened(missed.places))
            mended = black->withoutOriginal();
    }
    void dropShownWords(UnreadPrint& unread) const {
        dropWithin(missed.places, unread.letters.touched);
        dropWithin(missed.places, unread.letters.slanting);
        LLEDropOtherLetters(unread.names, *shown, unread.letters.slanting);
        unread.dropOtherWords(*shown);
        LLEDropLettersWithoutRoom(unread.names, {redacted.after.get(), shown.get()}, *picture,
                                  unread.letters.touched);
    }
    bool hasUnreadableWords(const UnreadPrint& unread, const std::function<bool()>& goesOn) const {
        const store::PageText& text = *redacted.after;
        return LLEHasUnreadableWords(
                   text, shown.get(), unread.letters, *picture, unread.others,
                   LLEFindOtherWordsAgain(unread.names, text, *picture, job.languages, goesOn)) ||
               unread.hasHalfOfAName(shown) ||
               (!unread.letters.strokes.empty() &&
                LLEHasNameUnderPen(unread.names, text, mended ? *mended : *picture, goesOn));
    }
};

RedactionCheck::Outcome RedactionCheck::readAgain(std::vector<LLERedactedPage> pages, Hidden hidden,
                                                  std::function<Outcome()> then) {
    const auto readings = std::make_shared<std::vector<SecondReading>>();
    for (LLERedactedPage& each : pages)
        if (const store::PageRef page = each.page; run.has(page) && page->picture && each.after) {
            const bool isEdited = !hidden.texts.empty() && !LLEIsAsRead(*page, *each.before);
            ReadingJob job = jobToReadAgain(page->picture, *each.after, model);
            readings->push_back(
                {std::move(each), page->picture, unchecked.contains(page), isEdited, std::move(job)});
        }
    if (readings->empty())
        return then();
    std::vector<std::shared_ptr<store::Picture>> pictures;
    for (const SecondReading& reading : *readings)
        pictures.push_back(reading.picture);
    return readAllAgain(
        run, pictures, [=](size_t index, const auto& goesOn) { (*readings)[index].carryOut(hidden, goesOn); },
        [=, this] { return take(*readings, hidden, then); });
}

RedactionCheck::Outcome RedactionCheck::take(std::vector<SecondReading>& readings, const Hidden& hidden,
                                             const std::function<Outcome()>& then) {
    std::vector<LLERedactedPage> changed; // meanwhile, so they are looked at again
    for (SecondReading& reading : readings) {
        const store::PageRef& page = reading.redacted.page;
        if (reading.failure != ReadFailure::NoFailure) {
            unread.push_back(page);
            reason = reading.failure;
        } else if (run.has(page) && page->picture != reading.picture) {
            changed.push_back(reading.redacted);
        } else if (run.has(page)) {
            if (reading.missed.words.empty() || reading.mended)
                unchecked.erase(page);
            if (reading.mended || (!reading.listed.empty() && !hidden.isOnlyMarked))
                hide(reading);
            reading.redacted.picture = nullptr;
            checked.push_back({reading.redacted, reading.shown, std::move(reading.missed),
                               std::move(reading.doubts), reading.isEdited, bool(reading.mended),
                               reading.isUnreadable});
        }
        if (!run.isAlive())
            return Outcome::Done;
    }
    return run.goesOn() && !changed.empty() ? readAgain(std::move(changed), hidden, then) : then();
}

// The text loses what stands there, too: reading or a person may have made something else of it.
void RedactionCheck::hide(SecondReading& reading) {
    const store::PageRef& page = reading.redacted.page;
    std::vector<RECT> places = reading.listed;
    std::ranges::copy(reading.missed.places, std::back_inserter(places));
    const store::PageText& seen = reading.printed ? *reading.printed : *reading.shown;
    const store::TextRef text = page->text ? LLEWithoutTextAt(page->text, places, seen) : nullptr;
    if (!reading.mended && text == page->text)
        return;
    LLEFinishRedaction(model.data, {page});
    page->text = text;
    if (reading.mended)
        page->picture = reading.mended;
    reading.shown = LLEWithoutTextAt(reading.shown, places, *reading.shown);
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
            if (progress(0)) // not stopped before it begins
                toolkit::onAllCores(pictures.size(), ReadAhead::mostReaders(pictures), read, progress);
        },
        std::move(then));
}

void announceRedacted(StepContext& run, DocumentModel& model, const store::PageRef& page) {
    if (run.has(page))
        model.setPicture(*page, page->picture);
    const bool hasMarks = page->text && LLEHasRedactionMarks(*page->text);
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
