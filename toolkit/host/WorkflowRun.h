// Running a workflow: a script of steps that really load, clean, recognise and export, page by page, with the
// events that tell the controls how far it is. Either whole in one call, or piece by piece from the message
// queue.
#pragma once

#include "toolkit/framework/DocumentModel.h"
#include "toolkit/framework/WorkflowObjects.h"
#include "toolkit/host/RunRecord.h"

#include <functional>
#include <map>
#include <optional>

// What is chosen before a run; the run takes it with it.
struct WorkflowPlan {
    std::vector<LONG> steps; // activity codes
    std::u16string file;     // of a workflow that was loaded
    store::PageList pages;
    std::vector<std::u16string> input;
    std::u16string output;
    std::map<std::string, HM::Content> parameters; // of the steps
    LONG mode = 0;
};

class WorkflowRun : public std::enable_shared_from_this<WorkflowRun> {
public:
    WorkflowRun(std::shared_ptr<HM::DocumentModel> model, std::shared_ptr<Run> record, WorkflowPlan plan);
    ~WorkflowRun();

    bool hasUserTurn() const;
    // Everything up to the end, without handling messages.
    HRESULT runToEnd();
    // The first events now, the rest from the message queue of this thread.
    void start();
    void stopAfterPage(); // an open task ends with it
    // The user is done with the open task: 1 this page, 3 all pages, 4 the whole run. The run goes on from
    // the message queue.
    void report(LONG result);
    void finish(); // also when its document ends before it

private:
    using Work = HRESULT (WorkflowRun::*)(const store::PageRef& page);
    struct StepKind {
        LONG code;
        Work work; // a page, or once without any
        bool everyPage;
        bool userTurn;
    };
    static const StepKind kinds[];
    static const StepKind* kindOf(LONG code);

    void begin();
    bool advance(); // the next piece; false at the end or while the user has the turn
    void beginStep();
    void endStep();
    void endTask(LONG userResult);
    void continueLater();
    static LRESULT continueNow(HWND window, UINT message, WPARAM wParam, LPARAM lParam);
    void setActivity(LONG from, LONG to, LONG userResult = 0);
    void fire(const char* source, const char* event, std::vector<HM::EventParameter> parameters = {});
    template <class T>
    T parameter(const char* name, T preset) const;

    HRESULT loadFiles(const store::PageRef&);
    HRESULT preprocess(const store::PageRef& page);
    HRESULT recognise(const store::PageRef& page);
    HRESULT exportPages(const store::PageRef&);

    const std::shared_ptr<HM::DocumentModel> model;
    const std::shared_ptr<Run> record;
    WorkflowPlan plan;
    size_t step = 0, page = 0;
    bool inStep = false, stopping = false, cancelled = false;
    std::optional<LONG> userResult; // reported, not yet followed
    HWND queue = nullptr;           // its messages carry the run on
    HRESULT result = S_OK;
};
