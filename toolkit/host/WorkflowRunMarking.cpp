// The step that marks given texts for redaction, highlighting or striking out, or redacts what is marked.
#include "platform/core/Text.h"
#include "platform/core/Translation.h"
#include "toolkit/engine/LLEPages.h"
#include "toolkit/host/WorkflowRun.h"

#include <algorithm>

using platform::tr;

using namespace HM;

namespace {

// The engine changes text and picture in the store, and fires nothing. False when marked text is left.
bool redact(DocumentModel& model, store::Page& page) {
    const auto picture = page.picture;
    store::PageList named; // their files are forgotten
    std::ranges::copy_if(model.data.pages, std::back_inserter(named),
                         [](const auto& other) { return !other->sourceFile.empty(); });
    if (!LLERedactPage(page.id)) {
        const bool marksLeft = page.text && LLEHasRedactionMarks(*page.text);
        if (!marksLeft)
            model.setState(page, page.state & ~PS_REDACTIONS);
        return !marksLeft;
    }
    if (page.picture != picture)
        model.setPicture(page, page.picture);
    model.setState(page, (page.state | PS_MODIFIED) & ~(PS_SAVED | PS_REDACTIONS));
    model.updateStatistics(page);
    for (const auto& other : named)
        model.stateChanged(*other, other->state);
    return true;
}

Texts textsToHide(const Activity& step) {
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

// Returns whether an editor has answered that it missed nothing that was to be redacted.
bool askEditor(DocumentModel& model, const Activity& step, const store::Page& page, LONG action) {
    const auto event = fire(model.root, ESN_ACT_TEXTMARK, EN_TEXTMARK,
                            {{EPN_TM_PARAMS, CComPtr<IUnknown>(step.parameters.p)},
                             {EPN_TM_PAGE, LONG(model.data.indexOf(page))},
                             {EPN_TM_ACTION, action},
                             {EPN_TM_RESULT, LONG(E_FAIL)}});
    CComPtr<IDSVar> answer;
    LONG result = E_FAIL;
    if (event && SUCCEEDED(event->GetEventParam(EPN_TM_RESULT, &answer)))
        answer->GetLong(&result);
    return result == S_OK;
}

} // namespace

// Redacting the marks is done in the store; finding texts is the editor's work.
WorkflowRun::Outcome WorkflowRun::markText(const store::PageRef& page) {
    const auto failRun = [this](const std::u16string& message) {
        successes = 0; // no later step may write out what was to be hidden
        position = plan.pages.size();
        return fail(E_FAIL, message);
    };
    const bool redacts = activity().flag(AP_REDACTDOCUMENT);
    const Texts secrets = redacts ? Texts() : textsToHide(activity());
    if (!redacts && !hasEditor) {
        if (!secrets.empty())
            return failRun(tr(u"Texts can't be redacted without the text editor."));
        return passOverWithoutEditor();
    }
    if (!notFound)
        notFound = secrets;
    const bool hasText = page->state & PS_TEXT;
    if (redacts ? !(page->state & PS_REDACTIONS) : !hasText && secrets.empty())
        return Outcome::Done;
    beginItem(itemOf(*page));
    if (!redacts && !hasText)
        return note(WFSEVERITY_WARNING, tr(u"The page is not recognized and was left out."));
    if (redacts) {
        const bool redacted = redact(model, *page);
        if (has(page))
            askEditor(model, activity(), *page, TEXTMARK_RELOAD);
        return redacted ? note(WFSEVERITY_INFO, tr(u"The marked text was redacted."))
                        : failRun(tr(u"The marked text could not be redacted."));
    }
    const store::TextRef before = page->text;
    if (!askEditor(model, activity(), *page, TEXTMARK_MARK) && !secrets.empty())
        return failRun(tr(u"A text could not be redacted and can still be read."));
    for (const std::u16string& secret : secrets)
        if (has(page) && page->text)
            reportHidden(secret, *before, *page->text);
    return note(WFSEVERITY_INFO, tr(u"The texts were looked for."));
}

// What the user must look after, although all that was found has been hidden.
void WorkflowRun::reportHidden(const std::u16string& secret, const store::PageText& before,
                               const store::PageText& after) {
    const DWORD how = (activity().flag(AP_MATCHCASE) ? LLE_FIND_MATCHCASE : 0) |
                      (activity().flag(AP_WHOLEWORD) ? LLE_FIND_WHOLEWORD : 0);
    const LLEOccurrences found = LLEFindOccurrences(before, secret.c_str(), how);
    for (const auto& [paragraph, part] : found.openParts)
        note(
            WFSEVERITY_WARNING,
            platform::format(tr(u"Paragraph %d ends in a divided word, \"%s\", which may be part of \"%s\"."),
                             {paragraph + 1, part, secret}));
    const DWORD hidden = activity().flag(AP_REDACTTEXT) ? LETTER_REDACTED : LETTER_REDACTIONMARK;
    const bool isDoubtful = LLEGetLegibility(after, secret.c_str(), how, hidden) != LLELegibility::Illegible;
    if (isDoubtful)
        note(WFSEVERITY_WARNING,
             platform::format(tr(u"\"%s\" may still be readable, divided in another way."), {secret}));
    if (isDoubtful || !found.ranges.empty() || !found.openParts.empty())
        std::erase(*notFound, secret);
}

void WorkflowRun::reportNotFound() {
    for (const std::u16string& secret : std::exchange(notFound, {}).value_or(Texts()))
        note(WFSEVERITY_WARNING, platform::format(tr(u"\"%s\" was not found on any page."), {secret}));
}
