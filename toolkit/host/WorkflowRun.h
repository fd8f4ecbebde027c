// Running a workflow, with the events that tell the controls how far it is: either whole in one call, or
// piece by piece from the message queue. WorkflowRun.cpp has the order of steps, pages and events; what the
// steps do is in WorkflowRunInput.cpp, WorkflowRunPages.cpp, WorkflowRunMarking.cpp, WorkflowRunRedaction.cpp
// and WorkflowRunOutput.cpp.
//
// Every event and dialog may change the document, stop the run or end the document's life. So the steps ask
// `goesOn` or `has` again afterwards.
#pragma once

#include "toolkit/engine/LLERedaction.h"
#include "toolkit/framework/DocumentFiles.h"
#include "toolkit/host/BackgroundJob.h"
#include "toolkit/host/HostParts.h"
#include "toolkit/host/PictureLoader.h"
#include "toolkit/host/ReadAhead.h"
#include "toolkit/host/RunPump.h"
#include "toolkit/host/RunWindow.h"
#include "toolkit/host/Scanner.h"
#include "toolkit/store/PictureFile.h"

#include <optional>

class WorkflowRun : public std::enable_shared_from_this<WorkflowRun> {
public:
    // Runs the description that the document's record holds.
    WorkflowRun(std::shared_ptr<HostParts> parts, WorkflowPlan plan);

    static bool needsUser(const HM::Step& step);
    // Everything up to the end, without handling messages. S_FALSE when some files or pages failed.
    HRESULT runToEnd();
    // The first events now, the rest from the message queue of this thread.
    void start();
    void stop(); // an open task ends; a page that is being read stays as it was
    // The user is done with the open task. The run goes on from the message queue.
    void report(LONG userResult);
    void finish(); // also when its document ends before it
    bool stillHasToTreat(const store::PageRef& page) const;

private:
    // The result of the work on a page. `Continues` and `Waits` set `resume`, which is called from the
    // message queue: at once, or when the user or the background job reports.
    enum class Outcome { Done, Continues, Waits };
    using Work = Outcome (WorkflowRun::*)(const store::PageRef& page);
    struct StepKind {
        LONG code;
        Work work; // for each page, or once without any
        bool everyPage;
        // Asked for the editor's window before the step.
        const char* querySource = nullptr;
        const char* queryEvent = nullptr;
        const char* queryAnswer = nullptr;
    };
    static const StepKind kinds[];
    const StepKind& kind() const;

    // WorkflowRun.cpp
    void begin();
    bool advance(); // the next piece; false at the end, and while it waits
    void beginStep();
    void endStep();
    void beginPage();
    void endPage();
    void setActivity(LONG state, LONG userResult = 0);
    void fireForStep(const char* source, const char* event, std::vector<HM::EventParameter> parameters = {});
    void showProblems() const;

    // WorkflowRunProgress.cpp
    StepProgress& progress() { return plan.progress.steps[step]; }
    const StepProgress& progress() const { return plan.progress.steps[step]; }
    void takeUpStep();
    void keepFoundTexts();
    std::optional<StoppedRun> whatIsLeft() const;
    bool readsAgain(const store::Page& page) const;
    void endTurn(const store::PageRef& page, LONG userResult);
    void noteMissingDictionary();

    // Runs `work` on another thread and `then` on this one. After a stop, `then` is called only for writing,
    // whose begin has been announced and whose end must follow, for scanning, since the sheet has gone
    // through, and for the check after redaction, which says how far it came. Only the progress of
    // recognition is fired as events.
    enum class Job { Plain, Recognition, Writing, Scanning, Redaction, RedactionCheck };
    Outcome inBackground(Job purpose, BackgroundJob::Work work, std::function<Outcome()> then);
    Outcome awaitJob(Job purpose, std::function<Outcome()> then);
    HRESULT waitForJob(Job purpose);
    void takeProgress(Job purpose);
    Outcome endJob(Job purpose, HRESULT failure, const std::function<Outcome()>& then);
    void setProgress(Job purpose, int percent);
    Outcome continueWith(std::function<Outcome()> next);
    Outcome cancel();
    void beginItem(HM::WorkItem item);
    void endItem();
    void addChildItems(const store::PageList& pages);
    HM::WorkItem itemOf(const store::Page& page) const;
    // Adds a result for the current item, if there is one. An information counts as a success of the step.
    Outcome note(LONG severity, const std::u16string& message);
    Outcome fail(HRESULT failure, const std::u16string& message);
    static std::u16string reasonOf(HRESULT failure);
    static std::u16string reasonOfWriting(HRESULT failure);

    bool isAlive() const { return record.run.get() == this; }
    bool goesOn() const { return isAlive() && !stopping; }
    bool has(const store::PageRef& page) const { return page->document == &model.data; }
    HM::Activity& activity() const { return *workflow->activities[step]; }
    HWND dialogOwner() const;

    // WorkflowRunInput.cpp
    Outcome loadFiles(const store::PageRef& noPage);
    Outcome loadFromClipboard(const store::PageRef& noPage);
    Outcome loadData(IDataObject& data);
    Outcome loadEach(HM::Texts files);
    Outcome loadNext(std::shared_ptr<PictureLoader> loader, size_t index);
    Outcome scan(const store::PageRef& noPage);
    Outcome scanSheet(CComPtr<IScanDevice> device);
    Outcome openDocument(const store::PageRef& noPage);
    Outcome takeOpened(std::shared_ptr<HM::DocumentOpening> opening);
    Outcome addOpened(HM::DocumentOpening& opening);
    Outcome failOpening(HRESULT answer);
    Outcome reportOpened(const HM::DocumentOpening& opening, size_t count);
    bool addPictures(const store::LoadedPictures& loaded, const std::u16string& file, DWORD startTime);
    void changePages(const std::function<void()>& change);
    void takeInto(const store::PageList& added);

    // WorkflowRunPages.cpp
    Outcome passOver(const store::PageRef& noPage);
    Outcome passOverWithoutEditor();
    Outcome preprocess(const store::PageRef& page);
    Outcome takeCleaned(const store::PageRef& page, std::shared_ptr<store::Picture> cleaned, double turnedBy);
    Outcome zone(const store::PageRef& page);
    Outcome failTemplate(const std::u16string& path);
    std::u16string chosenZoneTemplate() const;
    bool isToBeRead(const store::PageRef& page) const;
    bool isReadingWanted(const store::Page& page) const;
    bool keepsText(const store::PageRef& page) const;
    bool isChangedByHand(const store::PageRef& page) const; // since the run began
    Outcome noteKeptText();
    PageReading::Origin originOf(const store::PageRef& page) const;
    std::vector<int> readingLanguages() const;
    void noteMissingLanguages();
    std::shared_ptr<PageReading>
    readingOf(const store::PageRef& page) const; // null without its zone template
    void readNextPages();
    Outcome recognise(const store::PageRef& page);
    Outcome noteTurned();
    void reportHardlyRead();
    Outcome proofread(const store::PageRef& page);
    Outcome giveUserTheTurn(const store::PageRef& page);
    Outcome awaitUser(const store::PageRef& page);

    // WorkflowRunMarking.cpp
    Outcome markText(const store::PageRef& page);
    void reportHidden(const HM::Texts& secrets, const store::PageText& before, const store::PageText& after);
    void reportNotFound();

    // WorkflowRunRedaction.cpp
    static HM::Texts textsToHide(const HM::Activity& step);
    Outcome hideText(const store::PageRef& page);
    Outcome redactMarked(const store::PageRef& page);
    void announceRedacted(const std::vector<LLERedactedPage>& pages);
    Outcome reportRedacted(const store::PageRef& page);
    Outcome endRedaction();
    void reportNotes(const HM::Texts& secrets);
    Outcome checkPictures(std::vector<LLERedactedPage> pages);
    struct PictureCheck;
    Outcome reportMissed(const std::vector<PictureCheck>& checks);

    // WorkflowRunOutput.cpp
    Outcome exportText(const store::PageRef& noPage);
    using ExportedPages =
        std::vector<std::pair<store::PageRef, store::TextRef>>; // with the text as it is written
    Outcome endExport(const ExportedPages& exported, HRESULT answer);
    Outcome saveTo(OutputFile output);
    Outcome askToReplace(const std::u16string& path);
    Outcome copyText(const store::PageRef& noPage);
    Outcome saveDocument(const store::PageRef& noPage);
    store::PageList pagesWithText();
    std::optional<OutputFile> givenOutput(const std::u16string& extension, const PageSet& pages);
    void rememberOutput(const OutputFile& output, const platform::FileStamp& stamp, const PageSet& pages);
    std::u16string proposedName() const;

    const std::shared_ptr<HostParts> parts;
    HM::DocumentModel& model;
    Run& record;
    const CComPtr<HM::Description> workflow;
    WorkflowPlan plan;
    std::optional<RunPump> pump;     // only in a run that doesn't wait
    std::optional<RunWindow> window; // only in one that does
    std::unique_ptr<BackgroundJob> job;
    std::function<Outcome()> resume;
    ReadAhead ahead;

    const HM::Texts foundBefore; // by the run that this one goes on with
    size_t step = 0, firstStep = 0;
    size_t position = 0; // among the plan's pages
    bool inStep = false, inPage = false, advancing = false;
    bool hasEditor = false;
    LONG item = 0;     // at work
    int successes = 0; // of this step
    bool languagesNoted = false;
    store::PageList hardlyRead; // pages of this step
    HRESULT stepFailure = S_OK;
    HRESULT result = S_OK;
    bool stopping = false, cancelled = false;
    std::optional<LONG> userResult;    // reported, not yet followed
    std::optional<int> ownPageChange;  // the model's count when this run last changed pages
    std::optional<HM::Texts> notFound; // so far, of the texts that this step is to hide
    std::optional<std::vector<LLERedactedPage>> redacted; // while a step hides texts
    bool marksTreated = false;                            // on all pages of that step
};
