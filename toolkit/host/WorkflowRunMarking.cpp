// The step that has the editor mark given texts for redaction, highlighting or striking out, or redact them.
#include "platform/core/Text.h"
#include "platform/core/Translation.h"
#include "toolkit/engine/LLERedaction.h"
#include "toolkit/host/WorkflowRun.h"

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

} // namespace

// Finding texts is the editor's work.
WorkflowRun::Outcome WorkflowRun::markText(const store::PageRef& page) {
    const Texts secrets = textsToHide(activity());
    if (!hasEditor && !secrets.empty()) {
        successes = 0; // no later step may write out what was to be hidden
        position = plan.pages.size();
        return fail(E_FAIL, tr(u"Texts can't be redacted without the text editor."));
    }
    if (!hasEditor)
        return passOverWithoutEditor();
    if (!notFound)
        notFound = secrets;
    const bool hasText = page->state & PS_TEXT;
    if (!hasText && secrets.empty())
        return Outcome::Done;
    beginItem(itemOf(*page));
    if (!hasText)
        return note(WFSEVERITY_WARNING, tr(u"The page is not recognized and was left out."));
    const store::TextRef before = page->text;
    askEditor(model, activity(), *page, TEXTMARK_MARK);
    if (before && has(page) && page->text)
        reportHidden(secrets, *before, *page->text);
    note(WFSEVERITY_INFO, tr(u"The texts were looked for."));
    if (FAILED(stepFailure))
        successes = 0; // no later step may write out what was to be hidden, however well other pages went
    return Outcome::Done;
}

// Names what the user must look after. The step fails for texts that were found and are left, but goes on, so
// that all are hidden that can be.
void WorkflowRun::reportHidden(const Texts& secrets, const store::PageText& before,
                               const store::PageText& after) {
    const DWORD how = (activity().flag(AP_MATCHCASE) ? LLE_FIND_MATCHCASE : 0) |
                      (activity().flag(AP_WHOLEWORD) ? LLE_FIND_WHOLEWORD : 0);
    const DWORD hidden = activity().flag(AP_REDACTTEXT) ? LETTER_REDACTED : LETTER_REDACTIONMARK;
    Texts left;
    for (const std::u16string& secret : secrets) {
        const auto openParts = LLEFindOccurrences(before, secret.c_str(), how).openParts;
        for (const auto& [paragraph, part] : openParts)
            note(WFSEVERITY_WARNING,
                 platform::format(
                     tr(u"Paragraph %d ends in a divided word, \"%s\", which may be part of \"%s\"."),
                     {paragraph + 1, part, secret}));
        Texts lookalikes;
        if (LLEIsReadable(after, secret.c_str(), how, hidden))
            left.push_back(secret);
        else
            lookalikes = LLEFindLookalikes(after, secret.c_str(), how, hidden, int(model.data.settingsId));
        if (!lookalikes.empty())
            note(WFSEVERITY_WARNING, platform::format(tr(u"May be \"%s\" and can still be read: %s."),
                                                      {secret, quoted(lookalikes)}));
        if (!openParts.empty() || !lookalikes.empty() || LLEIsReadable(before, secret.c_str(), how, 0))
            std::erase(*notFound, secret);
    }
    if (!left.empty())
        fail(E_FAIL,
             platform::format(tr(u"Could not be redacted and can still be read: %s."), {quoted(left)}));
}

void WorkflowRun::reportNotFound() {
    for (const std::u16string& secret : std::exchange(notFound, {}).value_or(Texts()))
        note(WFSEVERITY_WARNING, platform::format(tr(u"\"%s\" was not found on any page."), {secret}));
}
