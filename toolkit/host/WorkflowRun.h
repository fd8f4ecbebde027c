// Running a workflow, with the events that tell the controls how far it is: either whole in one call, or
// piece by piece from the message queue. WorkflowRun.cpp has the order of steps, pages and events; what the
// steps do is in WorkflowRunInput.cpp, WorkflowRunPages.cpp and WorkflowRunOutput.cpp, and in RedactionStep.
#pragma once

#include "platform/core/Thread.h"
#include "toolkit/framework/DocumentFiles.h"
#include "toolkit/host/HostParts.h"
#include "toolkit/host/PictureLoader.h"
#include "toolkit/host/ReadAhead.h"
#include "toolkit/host/RunPump.h"
#include "toolkit/host/RunWindow.h"
#include "toolkit/host/Scanner.h"
#include "toolkit/host/StepAtWork.h"
#include "toolkit/store/PictureFile.h"

#include <optional>

class WorkflowRun final : public std::enable_shared_from_this<WorkflowRun>, public StepContext {
public:
    // Runs the description that the document's record holds.
    WorkflowRun(std::shared_ptr<HostParts> parts, WorkflowPlan plan);

    static bool needsUser(const HM::Step& step);
    // Everything up to the end, without handling messages. S_FALSE when some files or pages failed.
    HRESULT runToEnd();
    // The first events now, the rest from the message queue of this thread.
    void start();
    void stop(); // an open task ends; a page that is being read stays as it was
    // The program is about to end and takes no messages any more. A sheet that the scanner is done with still
    // becomes a page; returns whether there was one.
    bool endScanning();
    void lookAgain(); // whether what it waits for is there
    // The user is done with the open task. The run goes on from the message queue.
    void report(LONG userResult);
    void finish(); // also when its document ends before it
    bool stillHasToTreat(const store::PageRef& page) const;

private:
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
    const StepKind& kind() const { return kindOf(activity()); }
    static const StepKind& kindOf(const HM::Activity& activity);
    bool findsEditor(const StepKind& query) const;

    // WorkflowRun.cpp
    void begin();
    bool advance(); // the next piece; false at the end, and while it waits
    void beginStep();
    void endStep();
    void beginPage();
    void endPage();
    void endJobs(); // asks what runs beside this thread to give up
    void setActivity(LONG state, LONG userResult = 0);
    void fireForStep(const char* source, const char* event, std::vector<HM::EventParameter> parameters = {});
    bool isComplete() const;     // all that was reported is information
    void callPersonBack() const; // to a document that isn't active
    void showProblems() const;

    // WorkflowRunProgress.cpp
    StepProgress& progress() { return plan.progress.steps[step]; }
    const StepProgress& progress() const { return plan.progress.steps[step]; }
    void takeUpStep();
    void endRedaction();
    std::optional<StoppedRun> whatIsLeft() const;
    bool readsAgain(const store::Page& page) const;
    void endTurn(const store::PageRef& page, LONG userResult);
    void noteMissingDictionary();

    // What each step's work asks of the run
    bool isAlive() const override { return record.run.get() == this; }
    bool goesOn() const override { return isAlive() && !stopping; }
    bool has(const store::PageRef& page) const override { return page->document == &model.data; }
    const store::PageList& pages() const override { return plan.pages; }
    HM::Activity& activity() const override { return *workflow->activities[step]; }
    void beginItem(const store::Page& page) override;
    void endItem() override;
    Outcome note(LONG severity, const std::u16string& message) override;
    Outcome fail(HRESULT failure, const std::u16string& message) override;
    bool hasFailed() const override { return FAILED(atWork.failure); }
    bool isEditorAway() const override;
    Outcome awaitEditor(std::function<Outcome()> then) override;
    Outcome inBackground(Job purpose, BackgroundJob::Work work, std::function<Outcome()> then) override;

    Outcome awaitJob(Job purpose, std::function<Outcome()> then);
    HRESULT waitForJob(Job purpose);
    void takeProgress(Job purpose);
    Outcome endJob(Job purpose, HRESULT failure, const std::function<Outcome()>& then);
    void setProgress(Job purpose, int percent);
    Outcome continueWith(std::function<Outcome()> next);
    Outcome onceNobodyTypes(DWORD since, std::function<Outcome()> ask); // in a run that doesn't wait
    Outcome cancelInput();
    Outcome cancelOutput();
    void beginItem(HM::WorkItem item);
    void addChildItems(const store::PageList& pages);
    HM::WorkItem itemOf(const store::Page& page) const;
    static std::u16string reasonOf(HRESULT failure);
    static std::u16string reasonOfWriting(HRESULT failure);
    HWND dialogOwner() const;
    // Not while somebody waits for the run, nor without a display: the dialog would stay open for ever.
    bool canAsk() const { return pump && platform::hasInput(); }

    // WorkflowRunInput.cpp
    Outcome loadFiles(const store::PageRef& noPage);
    Outcome loadFromClipboard(const store::PageRef& noPage);
    Outcome loadData(IDataObject& data);
    Outcome loadEach(HM::Texts files);
    Outcome loadNext(std::shared_ptr<PictureLoader> loader, size_t index);
    Outcome scan(const store::PageRef& noPage);
    Outcome scanSheet(CComPtr<IScanDevice> device, DWORD startTime);
    void takeUncompressedSheet();
    Outcome takeNextSheet(CComPtr<IScanDevice> device);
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
    void readNextPages(const store::Page& current);
    Outcome recognise(const store::PageRef& page);
    Outcome takeRead(const store::PageRef& page, const PageReading& reading, const ReadingResult& read);
    void reportUnread();
    Outcome proofread(const store::PageRef& page);
    Outcome hideText(const store::PageRef& page);
    Outcome giveUserTheTurn(const store::PageRef& page);
    Outcome awaitUser(const store::PageRef& page);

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
    ReadAhead ahead;

    const HM::Texts foundBefore; // by the run that this one goes on with
    const DWORD begun = GetTickCount();
    size_t step = 0;
    bool inStep = false, advancing = false;
    StepAtWork atWork;
    HRESULT result = S_OK;
    bool stopping = false, cancelled = false;
    bool editorFollows = false;       // whoever goes to another document and comes back
    std::optional<int> ownPageChange; // the model's count when this run last changed pages
};
