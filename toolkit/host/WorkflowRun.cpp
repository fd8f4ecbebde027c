/*
 * Carries out a workflow on a document in small pieces. Each call of advance() does one piece: it
 * begins or ends a step or page, does a page's work, or resumes what was waiting. A run started
 * with start() is driven by a message pump, while runToEnd() loops until advance() returns false.
 * Step methods return an Outcome, and what has to go on later is left as a function in
 * atWork.resume. Long work goes to a background job, whose end wakes the pump or is waited for in
 * a progress window. Stopping sets a flag and cancels jobs; later calls of advance() then close
 * the page, the step and the run.
 */
#include "toolkit/host/WorkflowRun.h"

#include "platform/core/Text.h"
#include "platform/core/Translation.h"
#include "platform/dialogs/MessageBox.h"
#include "platform/user/Typing.h"
#include "platform/user/Window.h"
#include "toolkit/framework/DocumentFiles.h"
#include "toolkit/framework/workflow/RootProperties.h"
#include "toolkit/host/Application.h"
#include "toolkit/host/TypingPause.h"

#include <algorithm>

using platform::tr;

using namespace HM;

namespace {

// Work that ends within this time costs no round through the message queue.
constexpr DWORD quickWork = 20; // milliseconds
// The editor closes its page for writing; an empty window for a moment would flicker.
constexpr DWORD quickWriting = 250;
constexpr DWORD frameTime = 15;     // between two looks at what is to be painted
// With 30 entries to report, the box has 25 lines and then "... and 5 more."
constexpr int mostErrorsShown = 25; // lines of one message box

} // namespace

// Each row gives the step code, the method that does the work, and whether that method is called
// once for each page or once for the whole step. The last three, where present, are the event that
// asks for an editor window and the parameter that carries the answer.
const WorkflowRun::StepKind WorkflowRun::kinds[] = {
    {WF_NOTINSTALLED, &WorkflowRun::passOver, false},
    {WF_LOAD, &WorkflowRun::loadFiles, false},
    {WF_LINKIN, &WorkflowRun::loadFromClipboard, false},
    {WF_SCAN, &WorkflowRun::scan, false},
    {WF_OPEN, &WorkflowRun::openDocument, false},
    {WF_PREPROCESS, &WorkflowRun::preprocess, true},
    {WF_ZONE, &WorkflowRun::zone, true},
    {WF_RECOGNISE, &WorkflowRun::recognise, true, ESN_ACT_RECIMG, EN_RECIMG_QUERYEDITOR,
     EPN_RECIMG_EDITORHWND},
    {WF_PROOFREAD, &WorkflowRun::proofread, true, ESN_ACT_PROOF, EN_PROOF_QUERYEDITOR, EPN_PROOF_EDITORHWND},
    {WF_REDACT, &WorkflowRun::hideText, true, ESN_ACT_TEXTMARK, EN_TM_QUERYEDITOR, EPN_TM_EDITORHWND},
    {WF_EXPORT, &WorkflowRun::exportText, false},
    {WF_LINKOUT, &WorkflowRun::copyText, false},
    {WF_SAVE, &WorkflowRun::saveDocument, false},
};

// The activity's code must have a row in the table, as the result of the search is dereferenced
// directly. A new step type needs its row before a workflow may contain it.
const WorkflowRun::StepKind& WorkflowRun::kindOf(const Activity& activity) {
    return *std::ranges::find(kinds, activity.type.code, &StepKind::code);
}

WorkflowRun::WorkflowRun(std::shared_ptr<HostParts> document, WorkflowPlan chosen)
    : parts(std::move(document)), model(*parts->model), record(parts->run), workflow(record.workflow),
      plan(std::move(chosen)), foundBefore(plan.progress.found) {
    // Entries of an earlier run keep their values; steps without an entry get a fresh one.
    plan.progress.steps.resize(workflow->activities.size());
    step = plan.progress.firstStep();
    for (size_t i = 0; i < workflow->activities.size(); ++i)
        if (plan.progress.steps[i].isDone)
            workflow->activities[i]->state = ACT_DONE;
    // A fresh run notes how often each page's text has changed so far. A run that goes on keeps
    // the counts noted before, so that changes made in between still show as a difference.
    if (!plan.progress.goesOn)
        for (const store::PageRef& page : plan.pages)
            plan.progress.texts[page] = page->textChanges;
}

// Proofreading needs a person in any case, other steps only if they have the manual zoning setting
// and it is on.
bool WorkflowRun::needsUser(const Step& step) {
    const SettingType* const byHand = step.type->findSetting(AP_MANUALZONING);
    return step.type->code == WF_PROOFREAD || (byHand && step.valueOf(*byHand) == Setting(true));
}

// Returns a failure as it is. S_OK becomes S_FALSE if the run was stopped or if one of its results
// lacks the information bit, so a caller can tell a partial success from a full one.
HRESULT WorkflowRun::runToEnd() {
    // finish() gives up the record's reference to the run, and the members are still used after
    // that.
    const auto kept = shared_from_this();
    window.emplace(dialogOwner(), workflow->definition.name, [this] { stop(); });
    begin();
    while (advance())
        ;
    window.reset();
    return result == S_OK && (stopping || !isComplete()) ? S_FALSE : result;
}

void WorkflowRun::start() {
    const auto kept = shared_from_this();
    // One piece for each request lets the message loop serve other messages in between. When
    // advance() returns false no request follows, and a job's end, an answer or lookAgain() has to
    // wake the pump.
    pump.emplace([this] {
        const auto run = shared_from_this();
        if (advance())
            pump->request();
    });
    begin();
    pump->request();
}

void WorkflowRun::begin() {
    record.state = RUN_RUNNING;
    fire(model.root, ESN_WFPROC, EN_WFPROCBEGIN, {{EPN_WFD, CComPtr<IUnknown>(workflow.p)}});
    // A handler of the first event may have ended the run.
    if (isAlive())
        fire(model.root, ESN_WFACTHOST, EN_WFA_INITDONE);
    for (const auto& each : workflow->activities)
        if (each->type.code == WF_REDACT && pump && parts->active)
            editorFollows = findsEditor(kindOf(*each));
}

// Returns whether the next piece can be done at once. False means that the run has ended, that it
// waits for something, or that this call came from inside another piece.
bool WorkflowRun::advance() {
    // A dialog or a handler inside the current piece may run a message loop. The piece goes on afterwards.
    if (!isAlive() || std::exchange(advancing, true))
        return false;
    Outcome outcome = Outcome::Done;
    if (atWork.inPage) {
        // Steps that don't go page by page get a null page.
        const store::PageRef page = kind().everyPage ? plan.pages[atWork.position] : nullptr;
        if (atWork.resume)
            outcome = std::exchange(atWork.resume, nullptr)();
        else if (!stopping && (!page || has(page)))
            outcome = (this->*kind().work)(page);
        // Any other outcome leaves the page open, so the next call comes back here and takes up
        // atWork.resume. If the run was stopped or the page removed before its work began, the
        // outcome is still Done, and the page gets its end event.
        if (outcome == Outcome::Done && isAlive())
            endPage();
    } else if (inStep) {
        // Pages may be removed from the document while the run lasts; they are passed over without
        // events.
        while (kind().everyPage && atWork.position < plan.pages.size() && !has(plan.pages[atWork.position]))
            ++atWork.position;
        // A step that isn't done page by page counts as one page: position 0 does the work,
        // position 1 is the end.
        const bool isOver = stopping || atWork.position >= (kind().everyPage ? plan.pages.size() : 1);
        // The resume comes first because the work after the pages may itself have had to wait.
        // That work is taken out before it is called, so the call after its end reaches endStep().
        if (atWork.resume)
            outcome = std::exchange(atWork.resume, nullptr)();
        else if (isOver && atWork.afterPages)
            outcome = std::exchange(atWork.afterPages, nullptr)();
        else if (isOver)
            endStep();
        else
            beginPage();
    } else if (stopping || FAILED(result) || step >= workflow->activities.size()) {
        finish();
    } else {
        beginStep();
    }
    advancing = false;
    // The answer or the job's end may have come while the piece was still running; then there is
    // nothing to wait for.
    const bool answered = atWork.userResult || (job && job->isDone());
    return isAlive() && (outcome != Outcome::Waits || answered);
}

void WorkflowRun::beginStep() {
    inStep = true;
    // Successes of an earlier, interrupted run of this step count on. If 3 pages went well then
    // and the only one left fails now, the step is still a partial success.
    atWork = {.successes = progress().successes};
    atWork.hasEditor = kind().queryEvent && findsEditor(kind());
    takeUpStep();
    if (kind().everyPage)
        activity().total = int(plan.pages.size());
    setActivity(ACT_WORKING);
    // Noted as a failure before any page is begun; with no success to set against it, endStep()
    // makes it the result of the run.
    if (isAlive() && activity().type.code == WF_RECOGNISE && model.data.pages.empty())
        fail(E_FAIL, tr(u"The document has no pages."));
}

// Single files or pages may fail; a step fails when nothing in it went well.
void WorkflowRun::endStep() {
    ahead.clear();
    if (window)
        window->close();
    reportUnread();
    if (atWork.redaction)
        endRedaction();
    // With one success among the failures the result is S_FALSE, which lets the next step begin.
    // With none it is the last failure noted, and the next advance() finishes the run.
    if (hasFailed()) // no later step may write out what was to be hidden, however well other pages went
        result = atWork.successes > 0 && !atWork.redaction ? S_FALSE : atWork.failure;
    // A stop that comes after the last page has not interrupted anything, unless pages are still
    // unchecked.
    const bool isAtEnd =
        !kind().everyPage || (atWork.position >= plan.pages.size() && progress().unchecked.empty());
    activity().interrupted |= FAILED(result) || (stopping && !isAtEnd);
    setActivity(ACT_DONE);
    // Sent before `step` moves on, since the event carries the index of the step that has ended.
    fireForStep(ESN_WFSTEPHOST, EN_WFS_OPE);
    inStep = false;
    progress().successes = atWork.successes;
    // Stored before firstStep() is asked for the next step. A step that was done before stays so
    // even if interrupted now, but not if the result is a failure.
    progress().isDone = SUCCEEDED(result) && (progress().isDone || !activity().interrupted);
    step = plan.progress.firstStep();
}

// The work itself waits for the next advance(), so a stop can still come between the begin event
// and the work.
void WorkflowRun::beginPage() {
    atWork.inPage = true;
    fireForStep(ESN_WFACTHOST, EN_WFA_OPB);
    if (stopping)
        activity().interrupted = true;
}

void WorkflowRun::endPage() {
    atWork.inPage = false;
    ++atWork.position;
    if (kind().everyPage && !activity().interrupted)
        activity().done = int(std::min(atWork.position, plan.pages.size()));
    endItem();
    fireForStep(ESN_WFACTHOST, EN_WFA_OPE);
}

// The new state is stored before the event is sent, so a handler that asks for it gets the new
// one.
void WorkflowRun::setActivity(LONG state, LONG reported) {
    const LONG former = std::exchange(activity().state, state);
    workflow->changed();
    fireForStep(ESN_WFACTHOST, EN_ACTSTATEXCHG,
                {{EPN_OLDSTATE, former}, {EPN_NEWSTATE, state}, {EPN_UTRES, reported}});
}

void WorkflowRun::fireForStep(const char* source, const char* event, std::vector<EventParameter> parameters) {
    parameters.push_back({EPN_ACTINDEX, LONG(step)});
    if (isAlive())
        fire(model.root, source, event, parameters);
}

void WorkflowRun::report(LONG reported) {
    // The first answer counts: a cancellation that comes after it, as from stop(), doesn't replace
    // it.
    if (record.tasks.empty() || atWork.userResult)
        return;
    atWork.userResult = reported;
    pump->request();
}

void WorkflowRun::lookAgain() {
    if (pump)
        pump->request();
}

// Returns before the run has ended. The flag makes the following calls of advance() close what is
// open, and the request wakes a run that waits.
void WorkflowRun::stop() {
    stopping = true;
    if (atWork.inPage)
        activity().interrupted = true;
    endJobs();
    report(UTRES_CANCELLED);
    lookAgain();
}

// Stops a scan and waits a limited time for the sheet in progress. Returns whether pages were
// added to the document by this.
bool WorkflowRun::endScanning() {
    // Milliseconds. Sessions give their programs 90 seconds, in which the pages have to be saved, too.
    constexpr DWORD patience = 30000;
    if (!atWork.scanner || !job)
        return false;
    const int before = model.data.count();
    stop();
    job->waitAtMost(patience);
    if (!job->isDone())
        takeUncompressedSheet();
    // A job of purpose Job::Scanning has its continuation called even while stopping, so this one
    // piece can take in what was scanned.
    advance();
    return model.data.count() > before;
}

void WorkflowRun::endJobs() {
    if (job)
        job->cancel();
    if (atWork.scanner)
        atWork.scanner->Cancel();
    ahead.stop();
}

void WorkflowRun::finish() {
    // Taking the reference out makes a second call return at once, and holding it here keeps the
    // object alive to the end of this method.
    const auto kept = std::move(record.run);
    if (!kept)
        return;
    endJobs();
    record.tasks.clear();
    record.stopped = whatIsLeft();
    // The state is set before the end event, so its handlers see the final one. Cancelled needs
    // both a stop and an empty document; a stopped run that has left pages gets one of the other
    // states.
    if (stopping && model.data.pages.empty())
        record.state = RUN_CANCELLED;
    else if (workflow->kind == WFKIND_FILE)
        record.state = record.stopped ? RUN_STOPPED : RUN_FILE;
    else
        record.state = RUN_IDLE;
    fire(model.root, ESN_WFPROC, EN_WFPROCEND);

    callPersonBack();
    if (pump && parts->document)
        showProblems();
}

void WorkflowRun::callPersonBack() const {
    if (pump && parts->application && !parts->active)
        parts->application->fire(&IDocumentsEvents::FlashDocument, *parts);
}

bool WorkflowRun::isComplete() const {
    // Without any results this is true.
    return std::ranges::all_of(workflow->results,
                               [](const WorkResult& entry) { return entry.severity & WFSEVERITY_INFO; });
}

// Warnings too: an export that left pages out must not look complete.
void WorkflowRun::showProblems() const {
    std::u16string text;
    int count = 0;
    // An entry is counted even when its line no longer fits, which gives the number for the last
    // line.
    for (const LONG severity : {WFSEVERITY_ERROR, WFSEVERITY_WARNING, WFSEVERITY_NOTICE}) // the worst first
        for (const WorkResult& entry : workflow->results)
            if (entry.severity == severity && ++count <= mostErrorsShown)
                text += (text.empty() ? u"" : u"\n") + (entry.object.empty() ? entry.action : entry.object) +
                        u": " + entry.message;
    if (count > mostErrorsShown)
        text += u"\n" + platform::format(tr(u"... and %d more."), {count - mostErrorsShown});
    const UINT icon = isComplete() ? MB_ICONINFORMATION : MB_ICONEXCLAMATION;
    // The box may come after the run is gone, so the function holds copies of all it needs and no
    // pointer to the run. The window may have closed by then, too, and is checked again.
    if (const HWND owner = dialogOwner(); owner && count > 0)
        whenTypingPauses(begun, [=, caption = workflow->definition.name] {
            if (IsWindow(owner))
                MessageBoxW(owner, text.c_str(), caption.c_str(), MB_OK | icon);
        });
}

bool WorkflowRun::stillHasToTreat(const store::PageRef& page) const {
    const size_t place = size_t(std::ranges::find(plan.pages, page) - plan.pages.begin());
    const size_t steps = workflow->activities.size();
    if (place == plan.pages.size() || step >= steps || stopping)
        return false;
    // While a later step exists, each planned page is still to come. In a last step done page by
    // page, at position 2, the pages at 0 and 1 are finished and those from 2 on are not.
    return step + 1 < steps || !inStep || !kind().everyPage || place >= atWork.position;
}

HWND WorkflowRun::dialogOwner() const { return applicationWindow(model.root); }

// ---- for the steps ----

bool WorkflowRun::findsEditor(const StepKind& query) const {
    // The question goes out with 0 as its answer, and a handler that has an editor puts its window
    // there. No event, or an answer left at 0, means no editor.
    const auto event = fire(model.root, query.querySource, query.queryEvent, {{query.queryAnswer, LONG(0)}});
    CComPtr<IDSVar> answer;
    LONG window = 0;
    if (event && SUCCEEDED(event->GetEventParam(query.queryAnswer, &answer)))
        answer->GetLong(&window);
    return window != 0;
}

// Some hosts have an editor for each document.
bool WorkflowRun::isEditorAway() const {
    return goesOn() && editorFollows && !parts->active && !findsEditor(kind());
}

WorkflowRun::Outcome WorkflowRun::awaitEditor(std::function<Outcome()> then) {
    // The editor is asked for again on each wake-up, whatever caused it, so `then` has to look at
    // hasEditor and may wait once more.
    atWork.resume = [=, this] {
        atWork.hasEditor = findsEditor(kind());
        return then();
    };
    callPersonBack();
    return Outcome::Waits;
}

WorkflowRun::Outcome WorkflowRun::inBackground(Job purpose, BackgroundJob::Work work,
                                               std::function<Outcome()> then) {
    // Called from the job's thread, so it must not touch the run itself. Without a pump there is
    // nobody to wake.
    const auto wake = pump ? pump->requestFromAnyThread() : [] {};
    job = std::make_unique<BackgroundJob>(std::move(work), wake, !goesOn());
    if (!pump) {
        const HRESULT failure = waitForJob(purpose);
        return endJob(purpose, failure, then);
    }
    // Short work is finished within this wait and goes on in the same piece.
    job->waitAtMost(purpose == Job::Writing ? quickWriting : quickWork);
    return awaitJob(purpose, std::move(then));
}

WorkflowRun::Outcome WorkflowRun::awaitJob(Job purpose, std::function<Outcome()> then) {
    // Asked before the percentages are taken: once the job is done no more can come, so none is
    // lost when it is deleted.
    const bool done = job->isDone();
    takeProgress(purpose);
    if (!done) {
        atWork.resume = [=, this] { return awaitJob(purpose, then); };
        return Outcome::Waits;
    }
    const HRESULT failure = job->failure();
    // Deleted before endJob(), because the continuation may start the next job in the same member.
    job.reset();
    return endJob(purpose, failure, then);
}

// The caller waits for the run, and the person sees it. Returns what the work has thrown, or S_OK.
HRESULT WorkflowRun::waitForJob(Job purpose) {
    for (bool done = false; !done;) {
        job->waitAtMost(frameTime);
        done = job->isDone();
        takeProgress(purpose);
        // Redacting and its check deal with the document as a whole, so their percentage stands
        // alone. Otherwise it is a share of all pages: on the second of 4 pages at 50 percent,
        // (100 + 50) / 4 shows 37.
        const bool isOfPage = kind().everyPage && purpose != Job::Redaction && purpose != Job::RedactionCheck;
        const int pages = isOfPage ? int(plan.pages.size()) : 1, before = isOfPage ? int(atWork.position) : 0;
        const char16_t* const task = purpose == Job::Redaction ? tr(u"Redacting the marked text")
                                     : purpose == Job::RedactionCheck
                                         ? tr(u"Reading the redacted pictures again")
                                         : tr(activity().type.name);
        window->serve(task, (100 * before + activity().percent) / pages);
    }
    const HRESULT failure = job->failure();
    job.reset();
    return failure;
}

void WorkflowRun::takeProgress(Job purpose) {
    // Percentages are fetched even after a stop, but no longer shown.
    for (const int percent : job->takePercents())
        if (goesOn())
            setProgress(purpose, percent);
}

// What must follow finds the failure in its own results.
WorkflowRun::Outcome WorkflowRun::endJob(Job purpose, HRESULT failure, const std::function<Outcome()>& then) {
    // These continuations run even after a stop or a failure. For other jobs a stop drops the
    // continuation, and a failure is noted in its place.
    const bool mustFollow =
        purpose == Job::Writing || purpose == Job::Scanning || purpose == Job::RedactionCheck;
    if (!isAlive() || (stopping && !mustFollow))
        return Outcome::Done;
    return FAILED(failure) && !mustFollow ? fail(failure, reasonOf(failure)) : then();
}

void WorkflowRun::setProgress(Job purpose, int percent) {
    activity().percent = percent;
    workflow->changed();
    if (purpose != Job::Recognition)
        return;
    const bool onPage = kind().everyPage && atWork.position < plan.pages.size();
    // The index is -1 when the progress belongs to no single page.
    const LONG index = onPage ? model.data.indexOf(*plan.pages[atWork.position]) : -1;
    fire(model.root, ESN_WFACTHOST, EN_WFA_OBJPROG, {{EPN_PROG, LONG(percent)}, {EPN_INDEX, index}});
}

WorkflowRun::Outcome WorkflowRun::continueWith(std::function<Outcome()> next) {
    // Unlike a wait, this asks for the next piece at once, but gives the message loop a turn in a
    // run with a pump. A stop in between drops the rest and closes the page.
    atWork.resume = [this, next = std::move(next)] { return goesOn() ? next() : Outcome::Done; };
    return Outcome::Continues;
}

// As whenTypingPauses does, but the run goes on with what `ask` returns.
WorkflowRun::Outcome WorkflowRun::onceNobodyTypes(DWORD since, std::function<Outcome()> ask) {
    if (!goesOn())
        return cancelOutput();
    if (!platform::isSomebodyTyping(since))
        return ask();
    // No job or answer will wake the run here, so it asks for a later look itself.
    atWork.resume = [=, this] { return onceNobodyTypes(since, ask); };
    pump->requestLater();
    return Outcome::Waits;
}

// The person has cancelled the step's dialog. Without any input the next run begins anew.
WorkflowRun::Outcome WorkflowRun::cancelInput() {
    // Set before stop() raises the flag, to tell a dialog the person has cancelled from one that
    // ended because the run was already stopping.
    cancelled = !stopping;
    return cancelOutput();
}

// All that was done before stays, and the next run opens the dialog again.
WorkflowRun::Outcome WorkflowRun::cancelOutput() {
    stop();
    return Outcome::Done;
}

void WorkflowRun::beginItem(const store::Page& page) { beginItem(itemOf(page)); }

void WorkflowRun::beginItem(WorkItem begun) {
    // At most one item is current; beginning the next one closes the former.
    endItem();
    begun.step = step;
    begun.atWork = true;
    atWork.item = workflow->addItem(std::move(begun));
}

void WorkflowRun::endItem() {
    // Items are kept by number and looked up again, and the number goes back to 0, so ending twice
    // does no harm.
    if (WorkItem* ended = workflow->findItem(std::exchange(atWork.item, 0)))
        ended->atWork = false;
    activity().percent = 0;
    workflow->changed();
}

void WorkflowRun::addChildItems(const store::PageList& pages) {
    for (const auto& page : pages) {
        WorkItem child = itemOf(*page);
        // Child items hang below the current item, so that one must have been begun before.
        child.parent = atWork.item;
        child.step = step;
        workflow->addItem(std::move(child));
    }
}

WorkItem WorkflowRun::itemOf(const store::Page& page) const {
    // Items number pages from 1, the document from 0.
    return {WorkItem::Page, model.data.indexOf(page) + 1, page.sourceFile};
}

WorkflowRun::Outcome WorkflowRun::note(LONG severity, const std::u16string& message) {
    // Only information counts as a success; endStep() weighs these against the failures.
    atWork.successes += severity == WFSEVERITY_INFO;
    workflow->addResult(step, atWork.item, severity, message);
    return Outcome::Done;
}

// Returns Done, not an error: the page ends as usual and the next one gets its turn. Of several
// failures in a step, the last code is kept, while each message stays in the results.
WorkflowRun::Outcome WorkflowRun::fail(HRESULT failure, const std::u16string& message) {
    atWork.failure = failure;
    return note(WFSEVERITY_ERROR, message);
}

std::u16string WorkflowRun::reasonOf(HRESULT failure) {
    switch (failure) {
    case HRESULT_FROM_WIN32(ERROR_FILE_NOT_FOUND):
        return tr(u"The file does not exist.");
    case HRESULT_FROM_WIN32(ERROR_PATH_NOT_FOUND):
        return tr(u"The folder does not exist.");
    case HRESULT_FROM_WIN32(ERROR_ACCESS_DENIED):
        return tr(u"Access is denied.");
    case HRESULT_FROM_WIN32(ERROR_FILE_READ_ONLY):
        return tr(u"The file is write-protected.");
    case HRESULT_FROM_WIN32(ERROR_WRITE_PROTECT):
        return tr(u"The disk is write-protected.");
    case HM_E_CHANGED:
        return tr(u"The file has changed since the document was opened or saved.");
    case HRESULT_FROM_WIN32(ERROR_DISK_FULL):
        return tr(u"The disk is full.");
    case HRESULT_FROM_WIN32(ERROR_WRITE_FAULT):
        return tr(u"Check that its folder exists and is not write-protected or full.");
    case HM_E_DAMAGED:
        return tr(u"The file is damaged, or it is not a document.");
    case E_OUTOFMEMORY:
        return tr(u"There is not enough memory.");
    }
    // Codes without a text of their own are shown as they are: E_FAIL gives "Error 0x80004005."
    return platform::format(tr(u"Error 0x%08X."), {failure});
}

// Some folders answer "not found" for a file that may not be created in them.
std::u16string WorkflowRun::reasonOfWriting(HRESULT failure) {
    return reasonOf(failure == HRESULT_FROM_WIN32(ERROR_FILE_NOT_FOUND)
                        ? HRESULT_FROM_WIN32(ERROR_WRITE_FAULT)
                        : failure);
}
