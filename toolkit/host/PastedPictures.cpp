/*
 * Reads the pictures inside the pages' texts again and looks for hidden texts in them. read()
 * makes one Reading per picture, the readings are carried out through readAllAgain, and take()
 * then puts their results into the lists and, if a black picture was made, into the page's text.
 */
#include "toolkit/host/PastedPictures.h"

#include "toolkit/host/RedactionCheck.h"
#include "toolkit/support/OrNothing.h"

struct PastedPictures::Reading {
    store::PageRef page;
    ReadingJob job;
    // Holds for a reading that never began, so its page is listed as unread.
    ReadFailure failure = ReadFailure::Stopped;
    HM::Texts words = {};
    std::shared_ptr<store::Picture> black = {}; // null also when it couldn't be made

    void carryOut(const Hidden& hidden, const std::function<bool(int)>& goesOn) {
        failure = toolkit::orNothing([&] { return lookFor(hidden, goesOn); }).value_or(ReadFailure::NoMemory);
    }

private:
    std::optional<ReadFailure> lookFor(const Hidden& hidden, const std::function<bool(int)>& goesOn) {
        const ReadingResult read = KernelReadPage(job, goesOn);
        if (!read.text)
            return read.failure;
        const LLEMissedText shown =
            LLEFindMissedTexts(hidden.texts, hidden.findFlags, *read.text, *job.picture);
        // Stored before the blackening: if memory runs out there, the words are still reported,
        // though the picture isn't black.
        words = shown.words;
        if (hidden.turnsBlack && !words.empty())
            if (const auto covered = job.picture->blackened(shown.places))
                black = covered->withoutOriginal();
        return ReadFailure::NoFailure;
    }
};

PastedPictures::Outcome PastedPictures::read(const store::PageList& pages, Hidden hidden,
                                             std::function<Outcome()> then) {
    const auto readings = std::make_shared<std::vector<Reading>>();
    std::vector<std::shared_ptr<store::Picture>> pictures;
    for (const store::PageRef& page : pages)
        if (run.has(page) && page->text && !hidden.texts.empty())
            for (const auto& picture : LLEPastedPictures(*page->text)) {
                // Both lists grow together, as the index of a picture is also that of its reading.
                pictures.push_back(picture);
                readings->push_back({page, jobToReadAgain(picture, *page->text, model)});
            }
    if (readings->empty())
        return then();
    return readAllAgain(
        run, pictures, [=](size_t index, const auto& goesOn) { (*readings)[index].carryOut(hidden, goesOn); },
        [=, this] {
            // Asked before each one, since the run may end while results are taken over.
            for (const Reading& reading : *readings)
                if (run.isAlive())
                    take(reading);
            return run.isAlive() ? then() : Outcome::Done;
        });
}

void PastedPictures::take(const Reading& reading) {
    const store::PageRef& page = reading.page;
    // No return here, because a reading that failed late may still have found words.
    if (reading.failure != ReadFailure::NoFailure) {
        unread.push_back(page);
        reason = reading.failure;
    }
    if (reading.words.empty() || !run.has(page) || !page->text)
        return;
    found.push_back({page, reading.words, bool(reading.black)});
    if (reading.black) {
        LLEFinishRedaction(model.data, {page});
        // Exchanges one picture in the text as it is now, so several pictures of a page can be
        // replaced one after another.
        page->text = LLEWithPicture(page->text, reading.job.picture, reading.black);
        announceRedacted(run, model, page);
    }
}
