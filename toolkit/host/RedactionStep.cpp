#include "toolkit/host/RedactionStep.h"

#include "platform/core/Text.h"
#include "platform/core/Translation.h"
#include "toolkit/engine/LLEPages.h"
#include "toolkit/host/ReadAhead.h"

#include <algorithm>

using platform::tr;

using namespace HM;

namespace {

std::u16string quoted(const Texts& texts) {
    std::u16string list;
    for (const std::u16string& text : texts)
        list += (list.empty() ? u"\"" : u", \"") + text + u"\"";
    return list;
}

// The result keeps the editor from reporting a failure itself. What it says isn't asked for: the text tells.
void askEditor(DocumentModel& model, const Activity& step, const store::Page& page, LONG action) {
    fire(model.root, ESN_ACT_TEXTMARK, EN_TEXTMARK,
         {{EPN_TM_PARAMS, CComPtr<IUnknown>(step.parameters.p)},
          {EPN_TM_PAGE, LONG(model.data.indexOf(page))},
          {EPN_TM_ACTION, action},
          {EPN_TM_RESULT, LONG(E_FAIL)}});
}

bool hasMarks(const store::Page& page) { return page.text && LLEHasRedactionMarks(*page.text); }

// So that a note is searched like a page.
store::PageText asPage(const std::u16string& text) {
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

bool RedactionStep::isOfMarks() const { return run.activity().flag(AP_REDACTDOCUMENT); }

Texts RedactionStep::textsToHide() const {
    CComPtr<IDSC_Vector> list;
    LONG count = 0;
    if (SUCCEEDED(run.activity().parameters->GetList(AP_REDACTLIST, &list)) && list)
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

DWORD RedactionStep::findFlags() const {
    return (run.activity().flag(AP_MATCHCASE) ? LLE_FIND_MATCHCASE : 0) |
           (run.activity().flag(AP_WHOLEWORD) || isOfMarks() ? LLE_FIND_WHOLEWORD : 0);
}

RedactionStep::Outcome RedactionStep::treat(const store::PageRef& page) {
    if (isOfMarks())
        return redactMarked(page);
    const store::TextRef before = page->text;
    const Outcome outcome = markText(page);
    if (run.activity().flag(AP_REDACTTEXT) && run.has(page) && before && page->text && page->text != before)
        redacted.push_back({page, before, page->text});
    return outcome;
}

// ---- given texts ----

// Finding texts is the editor's work.
RedactionStep::Outcome RedactionStep::markText(const store::PageRef& page) {
    const Texts secrets = textsToHide();
    if (!notFound)
        notFound = secrets;
    const bool hasText = page->state & PS_TEXT;
    if (!hasText && secrets.empty())
        return Outcome::Done;
    run.beginItem(*page);
    if (!hasText)
        return run.note(WFSEVERITY_WARNING, tr(u"The page is not recognized and was left out."));
    const store::TextRef before = page->text;
    askEditor(model, run.activity(), *page, TEXTMARK_MARK);
    if (before && run.has(page) && page->text)
        reportHidden(secrets, *before, *page->text);
    return run.note(WFSEVERITY_INFO, tr(u"The texts were looked for."));
}

// Names what the user must look after. The step fails for texts that were found and are left, but goes on, so
// that all are hidden that can be.
void RedactionStep::reportHidden(const Texts& secrets, const store::PageText& before,
                                 const store::PageText& after) {
    const DWORD how = findFlags();
    const DWORD hidden = run.activity().flag(AP_REDACTTEXT) ? LETTER_REDACTED : LETTER_REDACTIONMARK;
    Texts left;
    for (const std::u16string& secret : secrets) {
        const auto openParts = LLEFindOccurrences(before, secret.c_str(), how).openParts;
        for (const auto& [paragraph, part] : openParts)
            run.note(WFSEVERITY_WARNING,
                     platform::format(
                         tr(u"Paragraph %d ends in a divided word, \"%s\", which may be part of \"%s\"."),
                         {paragraph + 1, part, secret}));
        Texts lookalikes;
        if (LLEIsReadable(after, secret.c_str(), how, hidden))
            left.push_back(secret);
        else
            lookalikes = LLEFindLookalikes(after, secret.c_str(), how, hidden, int(model.data.settingsId));
        if (!lookalikes.empty())
            run.note(WFSEVERITY_WARNING, platform::format(tr(u"May be \"%s\" and can still be read: %s."),
                                                          {secret, quoted(lookalikes)}));
        if (!openParts.empty() || !lookalikes.empty() || LLEIsReadable(before, secret.c_str(), how, 0))
            std::erase(*notFound, secret);
    }
    if (!left.empty())
        run.fail(E_FAIL,
                 platform::format(tr(u"Could not be redacted and can still be read: %s."), {quoted(left)}));
}

Texts RedactionStep::foundTexts() const {
    Texts texts = notFound ? textsToHide() : Texts();
    std::erase_if(texts, [&](const auto& text) { return std::ranges::count(*notFound, text) > 0; });
    return texts;
}

void RedactionStep::reportNotFound(const Texts& foundBefore) const {
    for (const std::u16string& secret : notFound.value_or(Texts()))
        if (!std::ranges::count(foundBefore, secret))
            run.note(WFSEVERITY_WARNING,
                     platform::format(tr(u"\"%s\" was not found on any page."), {secret}));
}

// ---- marked text ----

// At the first page's turn all are redacted, so that each picture is unpacked and packed only once. Whoever
// stops before that is done finds every mark as it was.
RedactionStep::Outcome RedactionStep::redactMarked(const store::PageRef& page) {
    if (!hasMarks(*page) && !std::ranges::count(redacted, page, &LLERedactedPage::page)) {
        model.setState(*page, page->state & ~PS_REDACTIONS);
        return Outcome::Done;
    }
    run.beginItem(*page);
    if (std::exchange(marksTreated, true))
        return reportRedacted(page);
    const auto all = std::make_shared<LLERedaction>(model.data, run.pages());
    return run.inBackground(
        StepContext::Job::Redaction,
        [=](const BackgroundJob::Progress& progress) { all->prepare(ReadAhead::mostReaders(), progress); },
        [=, this] {
            store::PageList named; // their files are forgotten
            std::ranges::copy_if(model.data.pages, std::back_inserter(named),
                                 [](const auto& other) { return !other->sourceFile.empty(); });
            redacted = all->store(model.data);
            announceRedacted(redacted);
            for (const auto& other : named)
                if (run.has(other))
                    model.stateChanged(*other, other->state);
            return run.goesOn() && run.has(page) ? reportRedacted(page) : Outcome::Done;
        });
}

// The engine changes text and picture in the store, and fires nothing.
void RedactionStep::announceRedacted(const std::vector<LLERedactedPage>& pages) {
    for (const LLERedactedPage& each : std::vector(pages)) {
        const store::PageRef& page = each.page;
        if (run.has(page))
            model.setPicture(*page, page->picture);
        if (run.has(page))
            model.setState(*page, (page->state | PS_MODIFIED) & ~(PS_SAVED | PS_REDACTIONS));
        if (run.has(page))
            model.updateStatistics(*page);
        if (run.has(page) && run.isAlive())
            fire(model.root, ESN_ACT_TEXTMARK, EN_TEXTMARK,
                 {{EPN_TM_PARAMS, CComPtr<IUnknown>(run.activity().parameters.p)},
                  {EPN_TM_PAGE, LONG(model.data.indexOf(*page))},
                  {EPN_TM_ACTION, TEXTMARK_RELOAD}});
    }
}

// Marks that are left have come since, or belong to a picture that cannot be made.
RedactionStep::Outcome RedactionStep::reportRedacted(const store::PageRef& page) {
    if (hasMarks(*page)) {
        const store::TextRef before = page->text;
        if (LLERedactPage(page->id)) {
            redacted.push_back({page, before, page->text});
            announceRedacted({redacted.back()});
        } else {
            run.fail(E_FAIL, tr(u"The marked text could not be redacted."));
        }
    }
    return run.hasFailed() ? Outcome::Done : run.note(WFSEVERITY_INFO, tr(u"The marked text was redacted."));
}

// ---- after the last page ----

RedactionStep::Outcome RedactionStep::endPages() {
    addUnchecked();
    if (isOfMarks() && redacted.empty() && run.goesOn() && !run.hasFailed())
        return run.note(WFSEVERITY_WARNING, tr(u"No text is marked for redaction."));
    Texts secrets = textsToHide();
    if (isOfMarks())
        for (const LLERedactedPage& page : redacted)
            for (std::u16string& text : LLERedactedTexts(*page.before, *page.after))
                if (!std::ranges::count(secrets, text))
                    secrets.push_back(std::move(text));
    reportNotes(secrets);
    return check.readAgain(std::move(redacted), {textsToHide(), findFlags()});
}

// Those that were redacted before a stop. What they said then isn't kept.
void RedactionStep::addUnchecked() {
    for (const store::PageRef& page : run.pages())
        if (unchecked.contains(page) && page->text &&
            !std::ranges::count(redacted, page, &LLERedactedPage::page))
            redacted.push_back({page, page->text, page->text});
    unchecked.clear();
    for (const LLERedactedPage& each : redacted)
        if (each.page->picture)
            unchecked.insert(each.page);
}

// They are the person's own words, so they stay.
void RedactionStep::reportNotes(const Texts& secrets) {
    for (const store::PageRef& page : run.pages()) {
        if (!run.has(page) || page->note.empty())
            continue;
        const store::PageText text = asPage(page->note);
        for (const std::u16string& secret : secrets)
            if (!LLEFindOccurrences(text, secret.c_str(), findFlags()).ranges.empty()) {
                run.beginItem(*page);
                run.note(WFSEVERITY_WARNING,
                         platform::format(tr(u"The page's note still contains \"%s\"."), {secret}));
            }
    }
    run.endItem();
}
