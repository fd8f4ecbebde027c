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

// As "Ann Marlowe" and "Marlowe" do: then half of a name may go by itself.
bool shareWords(const Texts& texts) {
    Texts all;
    std::ranges::transform(texts, std::back_inserter(all), LLEFoldForRedaction);
    return std::ranges::any_of(all, [&](const std::u16string& part) {
        return std::ranges::any_of(all, [&](const std::u16string& whole) {
            return part.size() < whole.size() && whole.find(part) != whole.npos;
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
    ReadingJob job;
    ReadFailure failure = ReadFailure::Stopped;
    store::TextRef shown = {}; // null when there was nothing to read
    LLEMissedText missed = {};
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
        if (isUnchecked || hadHalfOfAName || LLELacksWords(*redacted.after, unread.letters)) {
            const ReadingResult result = KernelReadPage(job, progress);
            if (result.failure != ReadFailure::NoFailure)
                return result.failure;
            shown = result.text;
            compare(hidden);
        }
        if (const auto& former = redacted.picture;
            former && former != picture && LLEIsEdited(*redacted.before) && shareWords(hidden.texts)) {
            ReadingJob again = job;
            again.picture = former;
            const ReadingResult result = KernelReadPage(again, progress);
            if (!result.text)
                return result.failure;
            add(LLEFindHalfHiddenTexts(hidden.texts, hidden.findFlags, *result.text, *former, *picture));
        }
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
    ReadFailure lookBesideMarks(const Hidden& hidden, const std::function<bool(int)>& progress) {
        const store::TextRef& text = redacted.after;
        if (!LLELacksWords(*text, LLEFindUnreadLetters(*text, *picture)))
            return ReadFailure::NoFailure;
        const ReadingResult result = KernelReadPage(job, progress);
        if (result.failure != ReadFailure::NoFailure || !result.text)
            return result.failure;
        std::vector<RECT> places = LLEFindMarkedInk(store::Page{.picture = picture, .text = text});
        const auto black = places.empty() ? picture : picture->blackened(places);
        if (!black)
            return ReadFailure::NoMemory;
        missed = LLEFindHalfHiddenTexts(hidden.texts, hidden.findFlags, *result.text, *picture, *black);
        std::ranges::copy(missed.places, std::back_inserter(places));
        shown = LLEWithoutTextAt(result.text, places, *result.text);
        return ReadFailure::NoFailure;
    }
    void compare(const Hidden& hidden) {
        if (hidden.texts.empty())
            missed = LLEFindMissedPassages(redacted, *shown, *picture);
        else
            missed = LLEFindMissedTexts(hidden.texts, hidden.findFlags, *shown, *picture);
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
            ReadingJob job = jobToReadAgain(page->picture, *each.after, model);
            readings->push_back({std::move(each), page->picture, unchecked.contains(page), std::move(job)});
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
            if (reading.mended)
                blacken(reading);
            reading.redacted.picture = nullptr;
            checked.push_back({reading.redacted, reading.shown, std::move(reading.missed),
                               std::move(reading.doubts), bool(reading.mended), reading.isUnreadable});
        }
        if (!run.isAlive())
            return Outcome::Done;
    }
    return run.goesOn() && !changed.empty() ? readAgain(std::move(changed), hidden, then) : then();
}

// Where reading had made something else of a word, the text would still say it.
void RedactionCheck::blacken(SecondReading& reading) {
    const store::PageRef& page = reading.redacted.page;
    LLEFinishRedaction(model.data, {page});
    if (page->text)
        page->text = LLEWithoutTextAt(page->text, reading.missed.places, *reading.shown);
    page->picture = reading.mended;
    reading.shown = LLEWithoutTextAt(reading.shown, reading.missed.places, *reading.shown);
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
