// What a run keeps for the next one, in case that it is stopped or a step fails, and what it takes over from
// the one before.
#include "platform/core/Files.h"
#include "platform/core/Text.h"
#include "platform/core/Translation.h"
#include "toolkit/host/WorkflowRun.h"

#include <algorithm>

using platform::tr;

using namespace HM;

void WorkflowRun::takeUpStep() {
    if (activity().type.code == WF_RECOGNISE)
        noteMissingDictionary();
    // Proofreading that is started alone works on all its pages; within a sequence, proofed ones are skipped.
    if (activity().type.code == WF_PROOFREAD && workflow->activities.size() == 1 && !plan.progress.goesOn)
        std::ranges::copy_if(plan.pages, std::inserter(progress().due, progress().due.end()),
                             [](const auto& page) { return page->state & PS_PROOFED; });
}

// Nothing when the workflow is to begin anew. However often a step fails, the next run goes on with it.
std::optional<StoppedRun> WorkflowRun::whatIsLeft() const {
    const bool hasPages = std::ranges::any_of(plan.pages, [&](const auto& page) { return has(page); });
    const bool failed = FAILED(result) && hasPages;
    if (workflow->kind != WFKIND_FILE || step >= workflow->activities.size() || cancelled ||
        (!stopping && !failed))
        return {};
    StoppedRun left{plan, WeakPages(plan.pages.begin(), plan.pages.end())};
    left.plan.pages.clear();
    left.plan.progress.goesOn = true;
    if (StepProgress& own = left.plan.progress.steps[step]; FAILED(result))
        own = {.unchecked = std::move(own.unchecked)}; // once more, for all its pages
    return left;
}

// A text that was redacted before a stop can't be found again.
void WorkflowRun::endRedaction() {
    Texts& found = plan.progress.found;
    for (const std::u16string& text : atWork.redaction->foundTexts())
        if (!std::ranges::count(found, text))
            found.push_back(text);
    if (!stopping && !hasFailed())
        atWork.redaction->reportNotFound();
}

void WorkflowRun::endTurn(const store::PageRef& page, LONG reported) {
    StepProgress& own = progress();
    own.turn.reset();
    own.finished.insert(page);
    own.due.erase(page);
    own.turnsOver = reported == UTRES_DOCUMENTDONE;
    if (own.turnsOver)
        own.due.clear();
}

// A page that was read before a stop is read again only if it has lost its text or got new zones since.
bool WorkflowRun::readsAgain(const store::Page& page) const {
    return activity().flag(SP_RECOGNISEAGAIN) && !progress().finished.contains(store::findPage(page.id));
}

void WorkflowRun::noteMissingDictionary() {
    const Step& current = workflow->definition.steps[step]; // the activity may have the document's
    const Setting named = current.valueOf(*current.type->findSetting(AP_USERDICTIONARY));
    const std::u16string& path = std::get<std::u16string>(named);
    if (!path.empty() && !platform::stampOf(path))
        workflow->addResult(step, 0, WFSEVERITY_WARNING,
                            platform::format(tr(u"The user dictionary %s no longer exists."), {path}));
}
