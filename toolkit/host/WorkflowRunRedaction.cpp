// Redacting what is marked, and what comes after every redaction: the pictures are read once more, since only
// they tell whether the right places are black.
#include "platform/core/Text.h"
#include "platform/core/Translation.h"
#include "toolkit/engine/LLEPages.h"
#include "toolkit/host/WorkflowRun.h"
#include "toolkit/support/AllCores.h"
#include "toolkit/support/OrNothing.h"

#include <algorithm>

using platform::tr;

using namespace HM;

namespace {

bool hasMarks(const store::Page& page) { return page.text && LLEHasRedactionMarks(*page.text); }

// So that a note is searched like a page.
store::PageText asPage(const std::u16string& text) {
    // Only the characters are filled in, one letter for each UTF-16 unit, in a single paragraph
    // within one box below a body node. An empty text still gives the whole tree, with no letters
    // in it.
    const auto paragraph = std::make_shared<store::Paragraph>();
    for (const char16_t unit : text)
        paragraph->letters.push_back({.unit = unit});
    const auto box = std::make_shared<store::TextNode>();
    box->paragraphs = {paragraph};
    const auto body = std::make_shared<store::TextNode>();
    body->kind = store::LayoutKind::Body;
    body->children = {box};
    return {.body = body};
}

} // namespace

// Without a list, or when it can't be had, count stays 0 and the result is empty. Items that fail
// or hold no text are left out, so that the callers never search for an empty string.
Texts WorkflowRun::textsToHide(const Activity& step) {
    CComPtr<IDSC_Vector> list;
    LONG count = 0;
    if (SUCCEEDED(step.parameters->GetList(AP_REDACTLIST, &list)) && list)
        list->GetCount(&count);
    Texts texts;
    for (LONG index = 0; index < count; ++index) {
        CComPtr<IDSVar> item;
        const WCHAR* text = nullptr;
        if (SUCCEEDED(list->GetItem(index, &item, 0)) && SUCCEEDED(item->GetWide(&text)) && text && *text)
            texts.emplace_back(text);
    }
    return texts;
}

WorkflowRun::Outcome WorkflowRun::hideText(const store::PageRef& page) {
    // The first page's turn creates the list and endRedaction() takes it away. That it exists,
    // even empty, is what endRedaction() relies on, so this stands before every way out.
    if (!redacted)
        redacted.emplace();
    if (activity().flag(AP_REDACTDOCUMENT))
        return redactMarked(page);
    // The old text is held here because markText() may give the page another one, or the page may
    // go. A text reference that is still the same means that nothing was redacted, and then there
    // is no picture to check later.
    const store::TextRef before = page->text;
    const Outcome outcome = markText(page);
    if (activity().flag(AP_REDACTTEXT) && has(page) && before && page->text && page->text != before)
        redacted->push_back({page, before, page->text});
    return outcome;
}

// ---- marked text ----

// At the first page's turn all are redacted, so that each picture is unpacked and packed only once. Whoever
// stops before that is done finds every mark as it was.
WorkflowRun::Outcome WorkflowRun::redactMarked(const store::PageRef& page) {
    // After the first turn a redacted page has no marks either, so the list has to be asked too.
    // Only a page that is missing from both is done without a report.
    if (!hasMarks(*page) && !std::ranges::count(*redacted, page, &LLERedactedPage::page)) {
        model.setState(*page, page->state & ~PS_REDACTIONS);
        return Outcome::Done;
    }
    beginItem(itemOf(*page));
    // The first page with marks finds false and starts the job for all pages; those after it find
    // true and only report what became of them.
    if (std::exchange(marksTreated, true))
        return reportRedacted(page);
    // Shared, because both functions below need it: prepare() works in the background, and store()
    // puts the result into the document once that is over.
    const auto all = std::make_shared<LLERedaction>(model.data, plan.pages);
    return inBackground(
        Job::Redaction,
        [=](const BackgroundJob::Progress& progress) { all->prepare(ReadAhead::mostReaders(), progress); },
        [=, this] {
            // Collected before store(), since an empty sourceFile would no longer tell afterwards
            // which pages had one. Their state is then announced unchanged.
            store::PageList named; // their files are forgotten
            std::ranges::copy_if(model.data.pages, std::back_inserter(named),
                                 [](const auto& other) { return !other->sourceFile.empty(); });
            *redacted = all->store(model.data);
            announceRedacted(*redacted);
            for (const auto& other : named)
                if (has(other))
                    model.stateChanged(*other, other->state);
            // Announcing may have stopped the run or removed this page, so both are asked before
            // anything is reported about it.
            return goesOn() && has(page) ? reportRedacted(page) : Outcome::Done;
        });
}

// The engine changes text and picture in the store, and fires nothing.
void WorkflowRun::announceRedacted(const std::vector<LLERedactedPage>& pages) {
    // Works on a copy, since callers pass the run's own list and whoever hears of a change may
    // alter it. For the same reason has(page) is asked before each step: the step before may have
    // cost the document this page.
    for (const LLERedactedPage& each : std::vector(pages)) {
        const store::PageRef& page = each.page;
        if (has(page))
            model.setPicture(*page, page->picture);
        if (has(page))
            model.setState(*page, (page->state | PS_MODIFIED) & ~(PS_SAVED | PS_REDACTIONS));
        if (has(page))
            model.updateStatistics(*page);
        if (has(page) && isAlive())
            fire(model.root, ESN_ACT_TEXTMARK, EN_TEXTMARK,
                 {{EPN_TM_PARAMS, CComPtr<IUnknown>(activity().parameters.p)},
                  {EPN_TM_PAGE, LONG(model.data.indexOf(*page))},
                  {EPN_TM_ACTION, TEXTMARK_RELOAD}});
    }
}

// Marks that are left have come since, or belong to a picture that cannot be made.
WorkflowRun::Outcome WorkflowRun::reportRedacted(const store::PageRef& page) {
    // The page is redacted by itself here. On success it joins the list with its text from before,
    // so that endRedaction() gets its words and checks its picture like those of the others.
    if (hasMarks(*page)) {
        const store::TextRef before = page->text;
        if (LLERedactPage(page->id)) {
            redacted->push_back({page, before, page->text});
            announceRedacted({redacted->back()});
        } else {
            fail(E_FAIL, tr(u"The marked text could not be redacted."));
        }
    }
    if (SUCCEEDED(stepFailure))
        return note(WFSEVERITY_INFO, tr(u"The marked text was redacted."));
    successes = 0; // no later step may write out what was to be hidden
    return Outcome::Done;
}

// ---- after the last page ----

WorkflowRun::Outcome WorkflowRun::endRedaction() {
    // Moves the pages out and leaves no list behind, so that the next hideText() begins a new one.
    // Together with marksTreated this makes the run ready for another redaction step; hideText()
    // must have run before.
    std::vector<LLERedactedPage> pages = *std::exchange(redacted, {});
    marksTreated = false;
    const bool ofMarks = activity().flag(AP_REDACTDOCUMENT);
    // An empty list is worth a warning only if neither a stop nor a failure accounts for it.
    if (ofMarks && pages.empty() && !stopping && SUCCEEDED(stepFailure))
        return note(WFSEVERITY_WARNING, tr(u"No text is marked for redaction."));
    // With marks, what was hidden is known only by comparing each page's text before and after. A
    // text that occurs on several pages is kept once, else a note that contains it would be
    // reported several times.
    Texts secrets = textsToHide(activity());
    if (ofMarks)
        for (const LLERedactedPage& page : pages)
            for (std::u16string& text : LLERedactedTexts(*page.before, *page.after))
                if (!std::ranges::count(secrets, text))
                    secrets.push_back(std::move(text));
    reportNotes(secrets);
    return pages.empty() ? Outcome::Done : checkPictures(std::move(pages));
}

// They are the person's own words, so they stay.
void WorkflowRun::reportNotes(const Texts& secrets) {
    // Texts that come from marks are searched as whole words even without that flag: a marked
    // "Ann" isn't reported for a note that says "Annual".
    const DWORD how =
        (activity().flag(AP_MATCHCASE) ? LLE_FIND_MATCHCASE : 0) |
        (activity().flag(AP_WHOLEWORD) || activity().flag(AP_REDACTDOCUMENT) ? LLE_FIND_WHOLEWORD : 0);
    // Goes through all the plan's pages, not just the redacted ones, as a note can name what
    // stands on another page.
    for (const store::PageRef& page : plan.pages) {
        if (!has(page) || page->note.empty())
            continue;
        const store::PageText text = asPage(page->note);
        for (const std::u16string& secret : secrets)
            if (!LLEFindOccurrences(text, secret.c_str(), how).ranges.empty()) {
                beginItem(itemOf(*page));
                note(WFSEVERITY_WARNING,
                     platform::format(tr(u"The page's note still contains \"%s\"."), {secret}));
            }
    }
    endItem();
}

// One page's check, filled by a background thread and read by reportMissed(). The failure starts
// as Stopped, so that a check whose turn never came counts as unread and not as one that found
// nothing.
struct WorkflowRun::PictureCheck {
    LLERedactedPage text;
    std::shared_ptr<store::Picture> picture;
    ReadingJob reading;
    ReadFailure failure = ReadFailure::Stopped;
    LLEMissedText missed = {};
    std::shared_ptr<store::Picture> mended = {}; // null also when it couldn't be made

    void carryOut(const std::function<bool(int)>& progress) {
        const ReadingResult shown = KernelReadPage(reading, progress);
        failure = shown.failure;
        if (shown.text && !toolkit::orNothing([&] { return compare(*shown.text); }))
            failure = ReadFailure::NoMemory;
    }
    // Blackens only where words were missed; mended stays null if there were none or if
    // blackened() gives nothing. The result is always true, so that carryOut() can tell a finished
    // comparison from one that orNothing() gave up, which it takes for a lack of memory.
    bool compare(const store::PageText& shown) {
        missed = LLEFindMissedText(*text.before, *text.after, shown, *picture);
        if (const auto black = missed.words.empty() ? nullptr : picture->blackened(missed.places))
            mended = black->withoutOriginal();
        return true;
    }
};

// Pages that have gone or have no picture are dropped. The page reference is copied first, because
// text is moved away before page->picture is read.
WorkflowRun::Outcome WorkflowRun::checkPictures(std::vector<LLERedactedPage> pages) {
    const auto checks = std::make_shared<std::vector<PictureCheck>>();
    for (LLERedactedPage& text : pages)
        if (const store::PageRef page = text.page; has(page) && page->picture)
            checks->push_back({std::move(text), page->picture,
                               ReadingJob(page->picture, {}, true, int(model.data.settingsId))});
    if (checks->empty())
        return Outcome::Done;
    return inBackground(
        Job::RedactionCheck,
        [=](const BackgroundJob::Progress& progress) {
            // The vector keeps its length while the job runs, and each call writes only to the
            // element of its own index.
            const auto work = [&](size_t index, const auto& goesOn) { (*checks)[index].carryOut(goesOn); };
            toolkit::onAllCores(checks->size(), ReadAhead::mostReaders(), work, progress);
        },
        [=, this] { return reportMissed(*checks); });
}

// A check ends in one of three ways: unread pages are counted, those whose picture was replaced
// meanwhile go into another round, and for the rest each missed word is reported. With several
// unread pages the message gives the number of all, but the reason of the last one only.
WorkflowRun::Outcome WorkflowRun::reportMissed(const std::vector<PictureCheck>& checks) {
    std::vector<LLERedactedPage> changed; // meanwhile, so they are looked at again
    int unread = 0;
    ReadFailure failure = ReadFailure::NoFailure;
    for (const PictureCheck& check : checks) {
        const store::PageRef& page = check.text.page;
        if (check.failure != ReadFailure::NoFailure) {
            ++unread;
            failure = check.failure;
        } else if (has(page) && page->picture != check.picture) {
            // What was found belongs to the old picture, so nothing of it is reported.
            // checkPictures() takes the page's present picture for the next round.
            changed.push_back(check.text);
        } else if (has(page) && !check.missed.words.empty()) {
            beginItem(itemOf(*page));
            for (const std::u16string& word : check.missed.words)
                if (check.mended)
                    note(WFSEVERITY_WARNING,
                         platform::format(tr(u"The picture still showed \"%s\", which is black now too."),
                                          {word}));
                else
                    fail(E_FAIL, platform::format(tr(u"The picture still shows \"%s\"."), {word}));
            if (check.mended) {
                LLEFinishRedaction(model.data, {page});
                model.setPicture(*page, check.mended);
                if (has(page))
                    model.setState(*page, (page->state | PS_MODIFIED) & ~PS_SAVED);
            }
        }
        if (!isAlive())
            return Outcome::Done;
    }
    endItem();
    if (unread > 0)
        note(WFSEVERITY_WARNING,
             platform::format(
                 tr(u"Redacted pages whose pictures were not read again, so that they may still show "
                    u"text that was missed: %d. %s"),
                 {unread, std::u16string(::reasonOf(failure))}));
    if (FAILED(stepFailure))
        successes = 0;
    // Further rounds follow until no picture has changed during one, but none once the run is
    // stopping.
    return changed.empty() || stopping ? Outcome::Done : checkPictures(std::move(changed));
}
