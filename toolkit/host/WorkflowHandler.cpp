// Composing workflows and choosing what they work on. Running them is WorkflowRun's work.
#include "toolkit/host/WorkflowHandler.h"

#include "platform/com/Arrays.h"
#include "platform/core/Files.h"
#include "platform/core/Text.h"
#include "platform/core/Translation.h"
#include "toolkit/framework/DocumentFiles.h"
#include "toolkit/framework/ExportFormats.h"
#include "toolkit/framework/workflow/RootProperties.h"
#include "toolkit/framework/workflow/WorkflowFile.h"
#include "toolkit/host/Converter.h"
#include "toolkit/host/WorkflowRun.h"
#include "toolkit/kernel/RecognitionSettings.h"
#include "toolkit/support/Calls.h"
#include "toolkit/support/Outputs.h"

#include <algorithm>
#include <limits>
#include <optional>

namespace {

using namespace HM;
using toolkit::give;

// A step that names no languages, dictionary or training file of its own uses the document's.
void addDocumentSettings(Activity& activity, int settingsId) {
    // What the step names itself stays. Languages count as named when there are entries, the files
    // when their text isn't empty.
    if (activity.type.code == WF_RECOGNISE) {
        if (!activity.hasEntries(AP_LANGUAGES))
            activity.parameters->PutObject(AP_LANGUAGES, makeVector(KernelLanguagesOf(settingsId)));
        if (activity.text(AP_USERDICTIONARY).empty())
            activity.parameters->PutString(AP_USERDICTIONARY, KernelUserDictionaryOf(settingsId).c_str());
    } else if (activity.type.code == WF_PROOFREAD && activity.text(AP_TRAININGFILE).empty()) {
        activity.parameters->PutString(AP_TRAININGFILE, KernelTrainingFileOf(settingsId).c_str());
    }
}

// What SelectStep composes for each kind, in the order of the run. Some kinds have the same steps,
// such as STEP_RECOGNIZE_EXPORT and STEP_CONVERT. Every id must be known to `findStepType`, as
// SelectStep relies on its answer.
const struct BuiltIn {
    LONG kind;
    std::vector<GUID> steps;
} builtIns[] = {
    {STEP_LOAD, {STEPTYPE_LoadFiles}},
    {STEP_SCAN, {STEPTYPE_ScanImages}},
    {STEP_OPEN, {STEPTYPE_OpenKWY}},
    {STEP_SAVE, {STEPTYPE_SaveAsKWY}},
    {STEP_RECOGNIZE, {STEPTYPE_Recognize}},
    {STEP_PROOFREAD, {STEPTYPE_CorrectResult}},
    {STEP_EXPORT, {STEPTYPE_Save}},
    {STEP_PREPROCESS, {STEPTYPE_EnhanceImages}},
    {STEP_RECOGNIZE_EXPORT, {STEPTYPE_Recognize, STEPTYPE_Save}},
    {STEP_LOAD_RECOGNIZE_EXPORT, {STEPTYPE_LoadFiles, STEPTYPE_Recognize, STEPTYPE_Save}},
    {STEP_SCAN_RECOGNIZE_EXPORT, {STEPTYPE_ScanImages, STEPTYPE_Recognize, STEPTYPE_Save}},
    {STEP_CONVERT, {STEPTYPE_Recognize, STEPTYPE_Save}},
    {STEP_LOAD_CONVERT, {STEPTYPE_LoadFiles, STEPTYPE_Recognize, STEPTYPE_Save}},
    {STEP_SCAN_CONVERT, {STEPTYPE_ScanImages, STEPTYPE_Recognize, STEPTYPE_Save}},
    {STEP_REDACT, {STEPTYPE_MarkText}},
};

// `type`, or the link that takes its place; null when the text names no link of that direction.
const StepType* linkOr(const StepType* type, BSTR link, LONG code) {
    if (!link || !*link)
        return type;
    GUID id;
    // The text must be a GUID in its usual written form. One that can't be read, is unknown or
    // belongs to a link of the other direction gives null, and SelectStep then refuses the whole
    // call.
    const StepType* const found = SUCCEEDED(CLSIDFromString(link, &id)) ? findStepType(id) : nullptr;
    return found && found->code == code ? found : nullptr;
}

// A null BSTR counts as an empty text, and a string can't be made from a null pointer.
std::u16string textOf(BSTR text) { return text ? text : u""; }

// One text or an array of them; any other type gives an empty list. A single empty text is left
// out, while empty elements of an array are kept.
Texts textsOf(const VARIANT& value) {
    Texts texts;
    if (value.vt == VT_BSTR && !textOf(value.bstrVal).empty())
        texts.push_back(value.bstrVal);
    if (value.vt == (VT_ARRAY | VT_BSTR)) {
        // Both bounds are inclusive, and the lower one needn't be 0: bounds of 1 and 3 give three
        // texts. The starting values leave the loop empty if the bounds can't be read.
        LONG first = 0, last = -1;
        SafeArrayGetLBound(value.parray, 1, &first);
        SafeArrayGetUBound(value.parray, 1, &last);
        for (LONG i = first; i <= last; ++i) {
            CComBSTR text;
            SafeArrayGetElement(value.parray, &i, &text);
            texts.push_back(textOf(text));
        }
    }
    return texts;
}

std::optional<Setting> numbersOf(const VARIANT& value) {
    if (value.vt == (VT_ARRAY | VT_I4)) {
        const auto numbers = platform::elements<LONG>(value.parray);
        return Numbers(numbers.begin(), numbers.end());
    }
    // A single value becomes a list of one, also when it has to be converted: the text "5" gives
    // {5}.
    CComVariant number;
    return SUCCEEDED(VariantChangeType(&number, &value, 0, VT_I4)) ? std::optional(Numbers{number.lVal})
                                                                   : std::nullopt;
}

// As a value of the preset's type; none when it can't be one.
std::optional<Setting> settingOf(const VARIANT& value, const Setting& preset) {
    // Only the type of `preset` matters, not its value. Lists of texts can't fail, a text must
    // come as a BSTR and isn't converted from numbers, and the rest goes through a LONG.
    CComVariant converted;
    if (std::holds_alternative<Texts>(preset))
        return textsOf(value);
    if (std::holds_alternative<Numbers>(preset))
        return numbersOf(value);
    if (std::holds_alternative<std::u16string>(preset))
        return value.vt == VT_BSTR ? std::optional<Setting>(textOf(value.bstrVal)) : std::nullopt;
    if (FAILED(VariantChangeType(&converted, &value, 0, VT_I4)))
        return {};
    // VARIANT_TRUE arrives as -1, so anything but 0 is true.
    return std::holds_alternative<bool>(preset) ? Setting(converted.lVal != 0) : Setting(converted.lVal);
}

// Without any text, a built-in step redacts what is marked. That of a file does what the file says.
bool looksForTexts(const Step& step) {
    // A list that holds nothing but empty texts counts as no text.
    const auto isText = [](const std::u16string& text) { return !text.empty(); };
    return std::ranges::any_of(step.settings, [&](const auto& setting) {
        const auto* const list = std::get_if<Texts>(&setting.second);
        return list && std::ranges::any_of(*list, isText);
    });
}

// Leaves out pages that have been deleted or have moved to another document since they were
// chosen; the order stays.
store::PageList stillThere(const WeakPages& pages, const store::Document& document) {
    store::PageList found;
    for (const auto& weak : pages)
        if (const auto page = weak.lock(); page && page->document == &document)
            found.push_back(page);
    return found;
}

// Collects what the next run shall do and starts it. `workflow` and `file` hold the chosen steps,
// `parameters`, `plan` and `chosen` what callers add, and `parts->run` what the run and its
// observers share. SelectStep or Load should come before SelectPages and SetPage, because choosing
// a workflow drops the chosen pages. Execute then merges all of it into one description and one
// plan. Changes that would affect the choice are refused with E_ACCESSDENIED while a run is at
// work.
class WorkflowHandler : public platform::Object<IWFHandler> {
public:
    explicit WorkflowHandler(std::shared_ptr<HostParts> parts) : parts(std::move(parts)) {}

    HRESULT IsRunning(VARIANT_BOOL* running) override {
        TOOLKIT_CALL("IWFHandler::IsRunning");
        return give(running, truth(runs()));
    }
    HRESULT GetProcInfo(IWFProcInfo** info) override {
        TOOLKIT_CALL("IWFHandler::GetProcInfo");
        return procInfoOf(parts).CopyTo(info);
    }
    HRESULT GetWorkflow(IWFDescription** description) override {
        TOOLKIT_CALL("IWFHandler::GetWorkflow");
        // The description of the moment: SelectStep, Load and Execute each put a new one in its
        // place.
        return parts->run.workflow.QueryInterface(description);
    }
    HRESULT GetWorkflowFile(IWFFile** object) override {
        TOOLKIT_CALL("IWFHandler::GetWorkflowFile");
        return makeWorkflowFile(workflow.name).CopyTo(object);
    }

    HRESULT SetMode(LONG mode) override {
        return change("IWFHandler::SetMode", [&] { plan.mode = mode; });
    }
    HRESULT SetParam(BSTR name, VARIANT value, LONG reserved) override {
        // Kept for all later runs until ClearParams. The value reaches the steps when the next
        // workflow is chosen or executed; a name that no step knows has no effect.
        return change("IWFHandler::SetParam", [&] { parameters[platform::narrow(textOf(name))] = value; });
    }
    HRESULT ClearParams() override {
        TOOLKIT_CALL("IWFHandler::ClearParams");
        // Allowed during a run, too, since Execute has already copied the values into that run's
        // steps.
        parameters.clear();
        return S_OK;
    }
    HRESULT SelectStep(LONG kind, BSTR in, BSTR out) override {
        const auto found = std::ranges::find(builtIns, kind, &BuiltIn::kind);
        if (found == std::end(builtIns))
            return E_INVALIDARG;
        // Composed completely before anything is changed, so that a bad link leaves the earlier
        // choice as it was.
        WorkflowDefinition composed;
        for (const GUID& id : found->steps) {
            const StepType* type = findStepType(id);
            if (type->code == WF_LOAD)
                type = linkOr(type, in, WF_LINKIN);
            else if (type->code == WF_EXPORT)
                type = linkOr(type, out, WF_LINKOUT);
            if (!type)
                return E_INVALIDARG;
            composed.name += (composed.name.empty() ? u"" : u", ") + std::u16string(platform::tr(type->name));
            Step& step = composed.steps.emplace_back(Step{type});
            // The default is used only if such a format exists. A link that has taken the place of
            // the export has another code and gets no converter.
            if (const std::u16string converter = textProperty(parts->root, PROP_DEFAULTCONVERTER);
                type->code == WF_EXPORT && findExportFormat(converter))
                step.settings[SP_CONVERTER] = converter;
        }
        return change("IWFHandler::SelectStep", [&] { choose(std::move(composed), u""); });
    }
    HRESULT SelectPages(LONG set, LONG without) override {
        return change("IWFHandler::SelectPages", [&] {
            store::PageList pages = pagesOf(set, without);
            // A request to clean an image includes at least the one that is shown.
            const store::PageRef shown = parts->model->data.at(parts->model->data.active);
            // Only a workflow of a single step gets additional pages; in longer ones this is 0 and
            // both cases below are skipped.
            const LONG step = workflow.steps.size() == 1 ? workflow.steps[0].type->code : 0;
            if (step == WF_PREPROCESS && shown && !std::ranges::count(pages, shown))
                pages.push_back(shown);
            // One to redact includes marked pages that have no text now: the step tells what to do.
            if (step == WF_REDACT)
                for (const store::PageRef& page : parts->model->data.pages)
                    if (!page->markedInk.empty() && !std::ranges::count(pages, page))
                        pages.push_back(page);
            // An empty choice is a choice, too: the run then gets no pages instead of the whole
            // document.
            chosen.emplace(pages.begin(), pages.end());
            // The next SetPage begins a new list instead of adding to this one.
            chosenSingly = false;
        });
    }
    HRESULT SetPage(LONG index) override {
        const auto page = parts->model->data.at(index);
        const HRESULT result = change("IWFHandler::SetPage", [&] {
            if (!page)
                return noteMissingPage(index);
            // The first call after another way of choosing starts an empty list. SelectPages
            // followed by SetPage(2) and SetPage(4) leaves just these two pages.
            if (!std::exchange(chosenSingly, true))
                chosen.emplace();
            chosen->push_back(page);
        });
        // A missing page leaves the choice alone. While a run is at work, its refusal comes before
        // E_INVALIDARG.
        return page || FAILED(result) ? result : E_INVALIDARG;
    }
    HRESULT SetInput(VARIANT files, VARIANT document) override {
        return change("IWFHandler::SetInput", [&] {
            // Each call replaces all three. `files` is either paths or a data object, so one of
            // the first two becomes empty; a `document` that isn't a text clears the third.
            plan.files = textsOf(files);
            plan.data = CComQIPtr<IDataObject>(files.vt == VT_UNKNOWN ? files.punkVal : nullptr);
            plan.document = document.vt == VT_BSTR ? textOf(document.bstrVal) : u"";
        });
    }
    HRESULT SetOutput(BSTR path, BSTR converter) override {
        return change("IWFHandler::SetOutput", [&] {
            // Empty texts mean no wish: a stopped run that goes on keeps its own output and
            // converter then.
            plan.output = textOf(path);
            plan.converter = textOf(converter);
        });
    }
    HRESULT Load(BSTR path, LONG reserved) override {
        TOOLKIT_CALL("IWFHandler::Load");
        if (runs())
            return E_ACCESSDENIED;
        // Read into a local, so that a file that can't be read leaves the current workflow chosen.
        WorkflowDefinition loaded;
        const HRESULT result = read(textOf(path), loaded);
        if (SUCCEEDED(result))
            choose(std::move(loaded), path);
        return result;
    }
    HRESULT WriteWorkflow(BSTR path) override {
        TOOLKIT_CALL("IWFHandler::WriteWorkflow");
        // Writes the steps as they were chosen, without the values from SetParam or SetOutput.
        return writeWorkflow(textOf(path), workflow);
    }

    HRESULT Execute(LONG wait, LONG priority, LONG reserved) override {
        TOOLKIT_CALL("IWFHandler::Execute");
        if (runs())
            return E_ACCESSDENIED;
        // Before the plan is made, since both the steps and the progress of a stopped run may
        // change here.
        if (const HRESULT result = followFile(); FAILED(result))
            return result;
        WorkflowPlan taken = nextPlan();
        // The converter comes from the plan that was taken, as that may be the rest of a stopped
        // run with a converter of its own.
        WorkflowDefinition complete = withParameters(taken.converter);
        const bool waits = wait == EXECUTE_AND_WAIT;
        if (complete.steps.empty() || !parts->document)
            return E_FAIL;
        // A waiting caller would block the very answer that the step needs. The error goes to the
        // description that is shown now, as no run has been made for it.
        if (const auto step = std::ranges::find_if(complete.steps, WorkflowRun::needsUser);
            waits && step != complete.steps.end()) {
            parts->run.workflow->addResult(
                size_t(step - complete.steps.begin()), 0, WFSEVERITY_ERROR,
                platform::tr(u"This step needs a person, so nobody can wait for it."));
            return E_FAIL;
        }
        // From here on nothing refuses any more. Until now the choice was untouched, so a caller
        // can correct what was wrong and call again; now it is used up, and the next run starts
        // without it.
        plan = {};
        chosen.reset();
        chosenSingly = false;
        parts->run.stopped.reset();
        describe(std::move(complete)); // every run has fresh activities
        // The local reference keeps the run alive through the call, even if `parts` lets go of it
        // meanwhile.
        const auto run = parts->run.run = std::make_shared<WorkflowRun>(parts, std::move(taken));
        if (waits)
            return run->runToEnd();
        run->start();
        return S_OK;
    }
    HRESULT Stop() override {
        TOOLKIT_CALL("IWFHandler::Stop");
        if (const auto run = parts->run.run)
            run->stop();
        return S_OK;
    }
    HRESULT StopWorkflow(LONG reserved) override {
        TOOLKIT_CALL("IWFHandler::StopWorkflow");
        return Stop();
    }
    HRESULT SignalStep(LONG step, LONG result) override {
        TOOLKIT_CALL("IWFHandler::SignalStep");
        const auto run = parts->run.run;
        // An answer counts only for a step that is among the current tasks; a late one or one for
        // another step is refused.
        if (!run || !std::ranges::count(parts->run.tasks, step, &Run::Task::step))
            return E_FAIL;
        run->report(result);
        return S_OK;
    }

private:
    bool runs() const { return parts->run.state == RUN_RUNNING; }
    // Frame of the calls that prepare a run: `body` is executed only when none is at work, so it
    // needs no check of its own.
    template <class Body>
    HRESULT change(const char* name, Body body) {
        TOOLKIT_CALL(name);
        if (runs())
            return E_ACCESSDENIED;
        body();
        return S_OK;
    }

    void noteMissingPage(LONG index) {
        Description& description = *parts->run.workflow;
        // A result has to belong to a step, and the first one takes it.
        if (description.activities.empty())
            return;
        // People count from 1, so index 4 is reported as page 5. The sum is made in 64 bits and
        // capped, because the highest index plus 1 wouldn't fit into an int.
        const int number = int(std::min<int64_t>(int64_t(index) + 1, std::numeric_limits<int>::max()));
        const LONG item = description.addItem({WorkItem::Page, number});
        description.addResult(0, item, WFSEVERITY_ERROR, platform::tr(u"The document has no such page."));
    }

    HRESULT read(const std::u16string& path, WorkflowDefinition& definition) {
        // Taken before reading: if somebody writes the file during that, the stamp is already out
        // of date and `followFile` reads it again.
        const platform::FileStamp found = platform::stampOf(path);
        const HRESULT result = readWorkflow(path, definition);
        if (SUCCEEDED(result))
            stamp = found;
        else if (const HWND owner = applicationWindow(parts->root))
            showUnreadableWorkflow(owner, path, result);
        return result;
    }

    // Somebody may have changed the workflow since it was loaded. What was chosen for the next run stays.
    HRESULT followFile() {
        // Built-in workflows have no file to follow.
        if (file.empty() || platform::stampOf(file) == stamp)
            return S_OK;
        WorkflowDefinition changed;
        if (const HRESULT result = read(file, changed); FAILED(result))
            return result;
        // Needs the old steps beside the new ones to carry the progress over, so it comes before
        // `workflow` is replaced.
        if (auto& stopped = parts->run.stopped)
            stopped->plan.progress.follow(workflow.steps, changed.steps);
        workflow = std::move(changed);
        return S_OK;
    }

    // Makes a workflow the current one. Saving the document in between must not lose a stopped
    // run: a built-in workflow with just the save step puts it aside in `record.waiting`, and
    // choosing the same file again brings it back, fitted to the steps that the file has now.
    // Choosing a different file forgets it.
    void choose(WorkflowDefinition definition, std::u16string path) {
        Run& record = parts->run;
        // Both are taken out of the record first, so that whatever isn't put back below is
        // dropped.
        std::optional<WaitingRun> waiting = std::exchange(record.waiting, {});
        const auto stopped = std::exchange(record.stopped, {});
        if (path.empty() && definition.steps.size() == 1 && definition.steps[0].type->code == WF_SAVE) {
            // `file` and `workflow` are still those of the stopped run here. If none has stopped,
            // one that waits already goes on waiting, so saving twice does no harm.
            record.waiting = stopped ? WaitingRun{file, workflow.steps, *stopped} : std::move(waiting);
        } else if (waiting && waiting->file == path) {
            waiting->left.plan.progress.follow(waiting->steps, definition.steps);
            record.stopped = std::move(waiting->left);
        }
        workflow = std::move(definition);
        file = std::move(path);
        chosen.reset();
        chosenSingly = false;
        // Needs the new `workflow` and `file`, which decide about the added steps and the kind of
        // the description.
        describe(withParameters(plan.converter));
        record.state = file.empty() ? RUN_IDLE : record.stopped ? RUN_STOPPED : RUN_FILE;
    }

    WorkflowDefinition withParameters(const std::u16string& converter) const {
        // Returns a completed copy; `workflow` itself stays as chosen, so that cleared parameters
        // leave no trace in the next run.
        WorkflowDefinition complete{workflow.name, {}};
        const auto proofreadNext = parameters.find(SP_PROOFREADNEXT);
        // Only built-in workflows get a proofreading step after each recognition; a file already
        // says which steps it wants.
        const bool proofreads = file.empty() && proofreadNext != parameters.end() &&
                                settingOf(proofreadNext->second, false) == Setting(true);
        for (const Step& step : workflow.steps) {
            complete.steps.push_back(step);
            if (proofreads && step.type->code == WF_RECOGNISE)
                complete.steps.push_back({findStepType(STEPTYPE_CorrectResult)});
        }
        for (Step& step : complete.steps) {
            // A value goes to every step whose type knows its name. One that can't be converted to
            // the setting's type is passed over, and the step keeps what it had.
            for (const auto& [name, given] : parameters)
                if (const SettingType* setting = step.type->findSetting(name))
                    if (auto value = settingOf(given, setting->preset))
                        step.settings[name] = std::move(*value);
            // Comes after the parameters, so a converter from SetOutput wins over one from
            // SetParam.
            if (!converter.empty() && step.type->findSetting(SP_CONVERTER))
                step.settings[SP_CONVERTER] = converter;
        }
        // Only now is it certain whether the parameters have brought texts to look for. An
        // explicit value for the setting stays, even false, as `try_emplace` doesn't overwrite.
        for (Step& step : complete.steps)
            if (file.empty() && step.type->code == WF_REDACT && !looksForTexts(step))
                step.settings.try_emplace(SP_REDACTDOCUMENT, true);
        return complete;
    }

    // Publishes the steps as a new description, in the record and among the root's properties. The
    // kind depends on `file`, which must be up to date.
    void describe(WorkflowDefinition definition) {
        parts->run.workflow =
            new Description(file.empty() ? WFKIND_BUILTIN : WFKIND_FILE, std::move(definition), file);
        for (const auto& activity : parts->run.workflow->activities)
            addDocumentSettings(*activity, parts->model->data.settingsId);

        CComPtr<IPropertyStore> properties;
        if (FAILED(parts->root->GetPropertyStore(&properties)))
            return;
        properties->PutObject(PROP_WORKFLOW, parts->run.workflow);
        putLongProperty(parts->root, PROP_WORKFLOWFLAGS, file.empty() ? WFFLAG_BUILTIN : 0);
    }

    // Files, mode and pages are for one run. A workflow file that brings pages in works on those alone,
    // unless others were chosen.
    WorkflowPlan nextPlan() const {
        if (auto rest = restOfStoppedRun())
            return *std::move(rest);
        const store::Document& document = parts->model->data;
        // A step of the input stage whose code is 0 doesn't count as bringing pages.
        const bool bringsPages = std::ranges::any_of(workflow.steps, [](const Step& step) {
            return step.type->stage == Stage::Input && step.type->code;
        });
        WorkflowPlan next = plan;
        // With nothing chosen, a built-in workflow gets all pages of the document, and so does a
        // file without an input step; a file that loads or scans starts with none.
        if (chosen)
            next.pages = stillThere(*chosen, document);
        else if (file.empty() || !bringsPages)
            next.pages = document.pages;
        return next;
    }

    // Nothing when there is nothing left to go on with, or when other pages or files were chosen.
    std::optional<WorkflowPlan> restOfStoppedRun() const {
        const auto& stopped = parts->run.stopped;
        if (!stopped || chosen || plan.hasInput())
            return {};
        WorkflowPlan rest = stopped->plan;
        rest.pages = stillThere(stopped->pages, parts->model->data);
        // Without pages there may still be files or other input that the stopped run hasn't taken
        // in.
        if (rest.pages.empty() && !rest.hasInput())
            return {};
        // Modes add up, while an output or converter replaces the old one only if it was given
        // anew.
        rest.mode |= plan.mode;
        if (!plan.output.empty())
            rest.output = plan.output;
        if (!plan.converter.empty())
            rest.converter = plan.converter;
        return rest;
    }

    // `set` is either one of the named choices or a combination of state flags. `without` matters
    // only for flags.
    store::PageList pagesOf(LONG set, LONG without) const {
        const auto& document = parts->model->data;
        if (set == PAGES_ALL)
            return document.pages;
        store::PageList pages;
        if (set != PAGES_ACTIVE && set != PAGES_SELECTED && set != PAGES_SELECTEDORACTIVE) {
            std::ranges::copy_if(document.pages, std::back_inserter(pages), [&](const auto& page) {
                // A page needs all flags of `set` and none of `without`.
                return (page->state & set) == set && !(page->state & without);
            });
            return pages;
        }
        if (set != PAGES_ACTIVE)
            pages = parts->model->selected();
        // Not only for PAGES_ACTIVE: when no page is selected, the other two choices fall back on
        // the active page as well. The result is empty if there is no active page.
        if (pages.empty() && document.at(document.active))
            pages = {document.at(document.active)};
        return pages;
    }

    const std::shared_ptr<HostParts> parts;
    // As chosen, without parameters.
    WorkflowDefinition workflow;
    std::u16string file; // that it was loaded from
    // Of `file` when it was last read successfully.
    platform::FileStamp stamp;
    std::map<std::string, CComVariant> parameters;
    WorkflowPlan plan;
    // No value means that nobody has chosen, which is different from an empty list. The references
    // are weak, as pages may be deleted before the run.
    std::optional<WeakPages> chosen;
    bool chosenSingly = false; // by SetPage: further ones join
};

} // namespace

CComPtr<IWFHandler> makeWorkflowHandler(std::shared_ptr<HostParts> parts) {
    return new WorkflowHandler(std::move(parts));
}
