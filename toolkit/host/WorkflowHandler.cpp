// Composing workflows and asking how far they are. What a step does is in WorkflowRun.
#include "toolkit/host/WorkflowHandler.h"

#include "platform/com/Arrays.h"
#include "platform/core/Text.h"
#include "toolkit/host/HostParts.h"
#include "toolkit/host/WorkflowRun.h"
#include "toolkit/support/Calls.h"
#include "toolkit/support/Outputs.h"

#include <algorithm>
#include <fstream>
#include <optional>

namespace {

using namespace HM;
using toolkit::give;

// The built-in workflows by their number.
const struct {
    LONG kind;
    std::vector<LONG> steps;
} builtIn[] = {
    {1, {WF_LOAD}},
    {2, {WF_SCAN}},
    {3, {WF_OPEN}},
    {4, {WF_SAVE}},
    {5, {WF_RECOGNISE}},
    {6, {WF_PROOFREAD}},
    {7, {WF_EXPORT}},
    {8, {WF_PREPROCESS}},
    {9, {WF_RECOGNISE, WF_EXPORT}},
    {10, {WF_LOAD, WF_RECOGNISE, WF_EXPORT}},
    {11, {WF_SCAN, WF_RECOGNISE, WF_EXPORT}},
    {14, {WF_EXPORT}},
    {15, {WF_LOAD, WF_RECOGNISE, WF_EXPORT}},
    {16, {WF_SCAN, WF_RECOGNISE, WF_EXPORT}},
    {17, {WF_REDACT}},
};

// A workflow file: this line, then the name of a step a line.
const std::string fileMark = "workflow 1";
const struct {
    LONG code;
    const char* name;
} stepNames[] = {{WF_LOAD, "load"},
                 {WF_OPEN, "open"},
                 {WF_SCAN, "scan"},
                 {WF_EXPORT, "export"},
                 {WF_SAVE, "save"},
                 {WF_RECOGNISE, "recognise"},
                 {WF_PREPROCESS, "preprocess"},
                 {WF_PROOFREAD, "proofread"},
                 {WF_ZONE, "zone"},
                 {WF_REDACT, "redact"}};

constexpr LONG builtInProofing = 0x20; // proofing takes its settings from the document's
constexpr LONG activePage = 0x40000, selectedPages = 0x20000, selectedOrActive = 0x60000;

class ProcInfo : public platform::Object<IWFProcInfo> {
public:
    explicit ProcInfo(std::shared_ptr<HostParts> parts) : parts(std::move(parts)) {}

    HRESULT GetState(LONG* state) override {
        TOOLKIT_CALL("IWFProcInfo::GetState");
        return give(state, parts->run.state);
    }
    HRESULT IsBusy(BSTR activityClass, BSTR activityInterface, LONG, VARIANT_BOOL* busy) override {
        TOOLKIT_CALL("IWFProcInfo::IsBusy");
        GUID ids[2];
        if (FAILED(CLSIDFromString(activityClass, &ids[0])) ||
            FAILED(CLSIDFromString(activityInterface, &ids[1])))
            return E_INVALIDARG;
        CComPtr<IDLMManager> factory;
        LONG code = 0;
        const bool known = SUCCEEDED(parts->root->GetDLMManager(&factory)) &&
                           SUCCEEDED(factory->GetTypeCode(ids[0], ids[1], &code));
        return give(busy, truth(known && anyTask([&](const Run::Task& task) { return task.code == code; })));
    }
    HRESULT IsPageInTask(LONG page, VARIANT_BOOL* shown) override {
        TOOLKIT_CALL("IWFProcInfo::IsPageInTask");
        const auto record = parts->model->data.at(page);
        return give(shown, truth(record && anyTask([&](const Run::Task& task) {
                                     return task.page == record || (record->state & PS_RECOGNISED);
                                 })));
    }
    HRESULT GetPageState(LONG page, VARIANT* task, LONG* state) override {
        TOOLKIT_CALL("IWFProcInfo::GetPageState");
        const auto record = parts->model->data.at(page);
        const bool zoning = record && anyTask([&](const Run::Task& open) {
                                return open.code == WF_ZONE && open.page == record;
                            });
        if (!task || !state)
            return E_POINTER;
        task->vt = VT_I4;
        task->lVal = *state = zoning ? 5 : 0;
        return S_OK;
    }
    HRESULT GetStepFlag(LONG stepOrAny, VARIANT_BOOL* waits) override {
        TOOLKIT_CALL("IWFProcInfo::GetStepFlag");
        return give(waits, truth(anyTask([&](const Run::Task& task) {
                        return stepOrAny == -1 || task.step == stepOrAny;
                    })));
    }
    HRESULT GetWorkflow(IWFDescription** description) override {
        TOOLKIT_CALL("IWFProcInfo::GetWorkflow");
        return parts->run.workflow.CopyTo(description);
    }

private:
    template <class Test>
    bool anyTask(Test test) const {
        return std::any_of(parts->run.tasks.begin(), parts->run.tasks.end(), test);
    }

    const std::shared_ptr<HostParts> parts;
};

std::vector<std::u16string> textsOf(const VARIANT& value) {
    std::vector<std::u16string> texts;
    if (value.vt == VT_BSTR && value.bstrVal)
        texts.push_back(value.bstrVal);
    if (value.vt == (VT_ARRAY | VT_BSTR)) {
        LONG first = 0, last = -1;
        SafeArrayGetLBound(value.parray, 1, &first);
        SafeArrayGetUBound(value.parray, 1, &last);
        for (LONG i = first; i <= last; ++i) {
            CComBSTR text;
            SafeArrayGetElement(value.parray, &i, &text);
            texts.push_back(text.m_str ? text.m_str : u"");
        }
    }
    return texts;
}

Content contentOf(const VARIANT& value) {
    if (value.vt == VT_BSTR)
        return std::u16string(value.bstrVal ? value.bstrVal : u"");
    if (value.vt == VT_BOOL)
        return value.boolVal != VARIANT_FALSE;
    CComVariant number;
    return SUCCEEDED(VariantChangeType(&number, &value, 0, VT_I4)) ? Content(number.lVal) : Content();
}

class WorkflowHandler : public platform::Object<IWFHandler> {
public:
    explicit WorkflowHandler(std::shared_ptr<HostParts> parts) : parts(std::move(parts)) {}

    HRESULT IsRunning(VARIANT_BOOL* running) override {
        TOOLKIT_CALL("IWFHandler::IsRunning");
        return give(running, truth(runs()));
    }
    HRESULT GetProcInfo(IWFProcInfo** info) override {
        TOOLKIT_CALL("IWFHandler::GetProcInfo");
        return CComPtr<IWFProcInfo>(new ProcInfo(parts)).CopyTo(info);
    }
    HRESULT GetWorkflow(IWFDescription** description) override {
        TOOLKIT_CALL("IWFHandler::GetWorkflow");
        return parts->run.workflow.CopyTo(description);
    }

    HRESULT SetMode(LONG mode) override {
        return change("IWFHandler::SetMode", [&] { plan.mode = mode; });
    }
    HRESULT SetParam(BSTR name, VARIANT value, LONG) override {
        return change("IWFHandler::SetParam",
                      [&] { plan.parameters[platform::narrow(name)] = contentOf(value); });
    }
    HRESULT ClearParams() override {
        TOOLKIT_CALL("IWFHandler::ClearParams");
        plan.parameters.clear();
        return S_OK;
    }
    HRESULT SelectStep(LONG kind, BSTR, BSTR) override {
        const auto found = std::find_if(std::begin(builtIn), std::end(builtIn),
                                        [&](const auto& row) { return row.kind == kind; });
        if (found == std::end(builtIn))
            return E_INVALIDARG;
        return change("IWFHandler::SelectStep", [&] {
            choosePages({});
            compose(found->steps, u"");
            parts->run.state = RUN_IDLE;
        });
    }
    HRESULT SelectPages(LONG set, LONG without) override {
        return change("IWFHandler::SelectPages", [&] {
            store::PageList pages = pagesOf(set, without);
            // Whoever wants an image cleaned means at least the one that he sees.
            const store::PageRef shown = parts->model->data.at(parts->model->data.active);
            if (plan.steps == std::vector<LONG>{WF_PREPROCESS} && shown &&
                std::ranges::find(pages, shown) == pages.end())
                pages.push_back(shown);
            choosePages(pages);
        });
    }
    HRESULT SetPage(LONG index) override {
        const auto page = parts->model->data.at(index);
        if (!page)
            return E_INVALIDARG;
        return change("IWFHandler::SetPage", [&] {
            if (!std::exchange(chosenSingly, true))
                chosen.emplace();
            chosen->push_back(page);
        });
    }
    HRESULT SetInput(VARIANT files, VARIANT) override {
        return change("IWFHandler::SetInput", [&] { plan.input = textsOf(files); });
    }
    HRESULT SetOutput(BSTR path, BSTR converter) override {
        return change("IWFHandler::SetOutput", [&] {
            plan.output = path ? path : u"";
            if (converter && *converter)
                plan.parameters["sxpConvName"] = std::u16string(converter);
        });
    }
    HRESULT Load(BSTR path, LONG) override {
        std::ifstream file(platform::toUtf8(path ? path : u""));
        std::string line;
        std::vector<LONG> steps;
        if (!std::getline(file, line) || line != fileMark)
            return E_FAIL;
        while (std::getline(file, line)) {
            const auto found = std::find_if(std::begin(stepNames), std::end(stepNames),
                                            [&](const auto& row) { return line == row.name; });
            if (found == std::end(stepNames))
                return E_FAIL;
            steps.push_back(found->code);
        }
        return change("IWFHandler::Load", [&] {
            choosePages({});
            compose(std::move(steps), path);
            parts->run.state = RUN_FILE;
        });
    }
    HRESULT WriteWorkflow(BSTR path) override {
        TOOLKIT_CALL("IWFHandler::WriteWorkflow");
        std::ofstream file(platform::toUtf8(path ? path : u""));
        file << fileMark << '\n';
        for (const LONG step : plan.steps)
            for (const auto& row : stepNames)
                if (row.code == step)
                    file << row.name << '\n';
        file.close();
        return file.good() ? S_OK : E_FAIL;
    }

    HRESULT Execute(LONG wait, LONG, LONG) override {
        TOOLKIT_CALL("IWFHandler::Execute");
        if (runs())
            return E_ACCESSDENIED;
        if (plan.steps.empty())
            return E_FAIL;
        WorkflowPlan taken = plan;
        taken.pages = chosenPages();
        const auto run = std::make_shared<WorkflowRun>(parts->model, std::shared_ptr<Run>(parts, &parts->run),
                                                       std::move(taken));
        if (wait == -1 && run->hasUserTurn())
            return E_FAIL;              // nobody could take it
        compose(plan.steps, plan.file); // every run has fresh activities
        chosenSingly = false;
        parts->run.run = run;
        if (wait == -1)
            return run->runToEnd();
        run->start();
        return S_OK;
    }
    HRESULT Stop() override {
        TOOLKIT_CALL("IWFHandler::Stop");
        if (const auto run = parts->run.run)
            run->stopAfterPage();
        return S_OK;
    }
    HRESULT StopWorkflow(LONG) override { return Stop(); }
    HRESULT SignalStep(LONG step, LONG result) override {
        TOOLKIT_CALL("IWFHandler::SignalStep");
        const auto& tasks = parts->run.tasks;
        const auto run = parts->run.run;
        if (!run ||
            std::none_of(tasks.begin(), tasks.end(), [&](const auto& task) { return task.step == step; }))
            return E_FAIL;
        run->report(result);
        return S_OK;
    }

private:
    bool runs() const { return parts->run.state == RUN_RUNNING; }
    template <class Body>
    HRESULT change(const char* name, Body body) {
        TOOLKIT_CALL(name);
        if (runs())
            return E_ACCESSDENIED;
        body();
        return S_OK;
    }

    void compose(std::vector<LONG> steps, std::u16string file) {
        std::vector<WorkflowStep> described;
        for (const LONG code : steps) {
            WorkflowStep step{code};
            if (code == WF_ZONE)
                step.parameters = makeParams({{"atmMANZONE", true}});
            if (code == WF_PREPROCESS)
                step.parameters = makeParams({{"aipMANUAL", parameterIs("sipMANUAL")}});
            described.push_back(std::move(step));
        }
        plan.steps = std::move(steps);
        plan.file = file;
        parts->run.workflow = makeDescription(file.empty() ? 2 : 1, std::move(described), file);
        CComPtr<IPropertyStore> properties;
        if (FAILED(parts->root->GetPropertyStore(&properties)))
            return;
        properties->PutObject(HM::PROP_WORKFLOW, parts->run.workflow);
        const LONG proofingFlags = file.empty() ? builtInProofing : 0;
        if (FAILED(properties->AddLong(HM::PROP_WORKFLOWFLAGS, proofingFlags)))
            properties->SetLong(HM::PROP_WORKFLOWFLAGS, proofingFlags);
    }
    bool parameterIs(const char* name) const {
        const auto found = plan.parameters.find(name);
        return found != plan.parameters.end() && found->second == Content(true);
    }

    store::PageList pagesOf(LONG set, LONG without) const {
        const auto& document = parts->model->data;
        if (set == -1)
            return document.pages;
        store::PageList pages;
        if (set == selectedPages || set == selectedOrActive)
            pages = parts->model->selected();
        else if (set != activePage)
            std::copy_if(
                document.pages.begin(), document.pages.end(), std::back_inserter(pages),
                [&](const auto& page) { return (page->state & set) == set && !(page->state & without); });
        const bool orActive = set == activePage || set == selectedPages || set == selectedOrActive;
        if (pages.empty() && orActive && document.at(document.active))
            pages = {document.at(document.active)};
        return pages;
    }

    void choosePages(const std::optional<store::PageList>& pages) {
        chosen.reset();
        if (pages)
            chosen.emplace(pages->begin(), pages->end());
        chosenSingly = false;
    }
    store::PageList chosenPages() const {
        if (!chosen)
            return parts->model->data.pages;
        store::PageList pages;
        for (const auto& choice : *chosen)
            if (const auto page = choice.lock(); page && page->document)
                pages.push_back(page);
        return pages;
    }

    const std::shared_ptr<HostParts> parts;
    WorkflowPlan plan; // its pages are only known when it runs
    // None: all. Whatever is chosen here may end with its document.
    std::optional<std::vector<std::weak_ptr<store::Page>>> chosen;
    bool chosenSingly = false; // by SetPage: further ones join
};

} // namespace

CComPtr<IWFHandler> makeWorkflowHandler(std::shared_ptr<HostParts> parts) {
    return new WorkflowHandler(std::move(parts));
}
