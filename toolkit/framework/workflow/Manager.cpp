/*
 * Lets the user create and change workflow files in the assistant. The manager keeps the root, the
 * workflow folder and the known files from Initialize, and edit starts a Session with copies of
 * them for each run of the dialog. The session is the dialog's owner: it gets defaults and
 * permissions by firing events at the root, finds templates, and saves the workflow. After a
 * successful run the manager enters the workflow's name and path in the map that GetResults hands
 * out.
 */
#include "toolkit/framework/workflow/Manager.h"

#include "platform/core/Files.h"
#include "platform/core/Text.h"
#include "platform/core/Translation.h"
#include "toolkit/framework/workflow/AssistantDialog.h"
#include "toolkit/framework/workflow/Description.h"
#include "toolkit/framework/workflow/FileDialogs.h"
#include "toolkit/framework/workflow/RootProperties.h"
#include "toolkit/framework/workflow/TemplateDialogs.h"
#include "toolkit/framework/workflow/WorkflowFile.h"

#include <algorithm>

namespace HM {
namespace {

// A null list counts as empty, and items that aren't text are skipped, so the result can be
// shorter than the list.
Texts textsIn(IDSC_Vector* list) {
    Texts texts;
    LONG count = 0;
    if (list)
        list->GetCount(&count);
    for (LONG i = 0; i < count; ++i) {
        CComPtr<IDSVar> value;
        const WCHAR* text = nullptr;
        if (SUCCEEDED(list->GetItem(i, &value, 0)) && SUCCEEDED(value->GetWide(&text)))
            texts.push_back(text);
    }
    return texts;
}

// One run of the assistant.
class Session final : public AssistantDialog::Owner {
public:
    Session(IHollowmere* root, std::u16string folder, Texts known, std::u16string path)
        : path(std::move(path)), root(root), folder(std::move(folder)), known(std::move(known)) {}

    // save changes this after a successful write, and the manager reads it once the dialog has
    // closed.
    std::u16string path; // empty until a new workflow is saved

    // Asks the listeners about every offered type, with the workflow as it is before the dialog
    // opens.
    std::vector<const StepType*> allowedTypes(const WorkflowDefinition& workflow) const {
        const CComPtr<IUnknown> description = new Description(WFKIND_FILE, workflow, path);
        std::vector<const StepType*> types;
        for (const StepType& type : stepTypes())
            if (type.offered && isAllowed(type, description))
                types.push_back(&type);
        return types;
    }

    Texts resourceFiles(const StepType& type) override {
        CComPtr<IDSC_Vector> files;
        // A type without a source of defaults has no files to list. If the list can't be had,
        // `files` stays null, which textsIn accepts.
        if (type.defaults.source)
            defaultsOf(type)->GetList(type.defaults.list, &files);
        return textsIn(files);
    }

    // Lets the user pick or create a template, then reports it to the listeners. Cancelling
    // returns before any event, so they hear of completed choices alone.
    std::u16string chooseTemplate(HWND dialog, const StepType& type, bool create) override {
        const DefaultsRequest& events = type.defaults;
        const auto defaults = defaultsOf(type);
        const WCHAR* start = u"";
        defaults->GetString(events.folder, &start);
        // Any type other than WF_ZONE is treated as one for image enhancement.
        const std::u16string file = type.code == WF_ZONE
                                        ? (create ? createZoneTemplate(dialog, start, activePage(root))
                                                  : browseForZoneTemplate(dialog, start))
                                        : (create ? createEnhancementTemplate(dialog, start)
                                                  : browseForEnhancementTemplate(dialog, start));
        if (file.empty())
            return file;
        fire(root, events.source, events.folderEvent, {{events.folder, platform::splitPath(file).folder}});
        // A created template is announced under the name of the type's first setting, so the
        // template must come first among the settings of such a type.
        if (create)
            fire(root, events.source, events.fileEvent, {{type.settings[0].name, file}});
        // On a document's root, this is how the image viewer learns of it and tells its host.
        if (create && type.code == WF_PREPROCESS)
            fire(root, ESN_ACT_IMGPREPROC, EN_IMGPREPROCTEMPLATE, {{EPN_PERPROCTEMPLATENAME, file}});
        return file;
    }

    Saved save(HWND dialog, const WorkflowDefinition& workflow) override {
        // Checked before the user is asked for a file, so that a refused name costs no second
        // dialog.
        if (isNameTaken(workflow.name))
            return Saved::NameTaken;
        // A workflow that has a file already goes back to it, even under a new name. Otherwise the
        // file is named after the workflow, in the given folder, or where the user says if there
        // is none.
        std::u16string target = path;
        const std::u16string fileName = fileNameFor(workflow.name) + WORKFLOW_EXTENSION;
        if (target.empty() && !folder.empty()) {
            CreateDirectoryW(folder.c_str(), nullptr);
            target = platform::joinPath(folder, fileName);
            // Two names that pass the check above can still give one file name, because
            // fileNameFor replaces characters. The existing file is then kept and the name
            // refused.
            if (GetFileAttributesW(target.c_str()) != INVALID_FILE_ATTRIBUTES)
                return Saved::NameTaken;
        } else if (target.empty()) {
            target = askForWorkflowFile(
                {.owner = dialog, .saving = true, .title = platform::tr(u"Save Workflow"), .name = fileName});
            if (target.empty())
                return Saved::Cancelled;
        }
        if (FAILED(writeWorkflow(target, workflow)))
            return Saved::NotWritten;
        // Set after the write has succeeded; a failed attempt leaves the session as it was, and
        // the user can try again.
        path = target;
        return Saved::Done;
    }

private:
    // Fires an event that carries an empty set of parameters, which listeners fill in while it
    // runs. With no listener, the set comes back empty.
    CComPtr<IHMParams> defaultsOf(const StepType& type) const {
        const auto parameters = makeParams();
        fire(root, type.defaults.source, EN_GETDEFAULTPARAMS,
             {{type.defaults.parameter, CComPtr<IUnknown>(parameters.p)}});
        return parameters;
    }
    // Listeners get a trial step of this type and can set EPN_VALID to false. The answer starts as
    // true and stays so if no event or value comes back, so silence means consent.
    bool isAllowed(const StepType& type, const CComPtr<IUnknown>& description) const {
        const CComPtr<Activity> step = new Activity({&type});
        const auto event = fire(root, ESN_WORKFLOWASSISTANT, EN_VALIDATEWORKFLOW,
                                {{EPN_WFSTEP, CComPtr<IUnknown>(step->identity())},
                                 {EPN_WFDESC, description},
                                 {EPN_VALID, true}});
        CComPtr<IDSVar> answer;
        BYTE valid = TRUE;
        if (event && SUCCEEDED(event->GetEventParam(EPN_VALID, &answer)))
            answer->GetBool(&valid);
        return valid;
    }
    // A workflow may keep the name that it has, even when another has the same.
    bool isNameTaken(const std::u16string& name) const {
        // Reads the file anew each time. A file that can't be read has no name and so blocks none;
        // the same holds for the empty path of a new workflow.
        const auto hasName = [&](const std::u16string& file) {
            WorkflowDefinition other;
            return SUCCEEDED(readWorkflow(file, other)) && platform::sameText(other.name, name);
        };
        // If the file is "Mail" already, saving it as "Mail" passes even when another known file
        // has that name. Renaming it to "Letters" is refused if a known file is called that.
        return !hasName(path) && std::ranges::any_of(known, hasName);
    }

    const CComPtr<IHollowmere> root;
    const std::u16string folder;
    const Texts known;
};

// Initialize must succeed before CreateWorkflow and ModifyWorkflow, which return E_UNEXPECTED
// without a root, as they do again after Close. The results outlive Close.
class Manager : public platform::Object<IWFManager> {
public:
    HRESULT Initialize(IP<IHollowmere> given, const WCHAR* workflowFolder, IDSC_Vector* knownFiles,
                       LONG reserved) override {
        if (FAILED(given.query()))
            return E_INVALIDARG;
        root = given.get();
        folder = workflowFolder ? workflowFolder : u"";
        known = textsIn(knownFiles);
        // A new map, so that one handed out earlier keeps its contents.
        written = makeMap();
        return S_OK;
    }
    HRESULT CreateWorkflow(const WCHAR* path, IP<IUnknown> reserved1, LONG reserved2) override {
        const std::u16string file = path ? path : u"";
        // The new workflow has no steps and takes its first name from the file's. A given path is
        // where save will write, without asking.
        return root ? edit({platform::splitPath(file).name, {}}, file, EDIT_DENY_NONE, 0) : E_UNEXPECTED;
    }
    HRESULT ModifyWorkflow(const WCHAR* path, LONG reserved1, LONG reserved2, LONG editMode,
                           LONG firstStep) override {
        if (!root)
            return E_UNEXPECTED;
        // Without a path there is no file to change, so the workflow in use is shown for reading
        // only.
        if (!path || !*path)
            return edit(builtInWorkflow(), u"", editMode | AssistantDialog::readOnly, firstStep);
        WorkflowDefinition workflow;
        const HRESULT result = readWorkflow(path, workflow);
        if (SUCCEEDED(result))
            return edit(std::move(workflow), path, editMode, firstStep);
        // The user is told here, and the caller still gets the error.
        showUnreadableWorkflow(applicationWindow(root), path, result);
        return result;
    }
    HRESULT GetResults(IDSC_Map** pathsByName) override { return written.CopyTo(pathsByName); }
    // Needs no root, so it works without Initialize. The parameters contain nothing but the
    // workflow's name.
    HRESULT Open(const WCHAR* path, LONG reserved, IHMParams** parameters, IWFFile** file) override {
        if (!path || !parameters || !file)
            return E_POINTER;
        WorkflowDefinition workflow;
        if (const HRESULT result = readWorkflow(path, workflow); FAILED(result))
            return result;
        makeParams({{WFP_NAME, workflow.name}}).CopyTo(parameters);
        return makeWorkflowFile(workflow.name).CopyTo(file);
    }
    HRESULT Close() override {
        root = nullptr;
        return S_OK;
    }

private:
    HRESULT edit(WorkflowDefinition workflow, const std::u16string& path, LONG editMode, LONG firstStep) {
        // Keeps the manager alive while the dialog handles messages, in case the caller releases
        // it meanwhile.
        const CComPtr<IWFManager> kept = this;
        const HWND owner = applicationWindow(root);
        Session session(root, folder, known, path);
        AssistantDialog dialog(session, workflow, session.allowedTypes(workflow), editMode);
        // S_FALSE tells the caller that the user gave up; the results don't change.
        if (!dialog.show(owner, firstStep))
            return S_FALSE;
        // The path comes from the session because save may have chosen it during the dialog.
        return written->Insert(workflow.name.c_str(), makeValue(session.path), 1, 1);
    }

    // A private root hides the document's workflow; the usual three steps stand for it then.
    WorkflowDefinition builtInWorkflow() const {
        const auto current = Description::of(objectProperty<IWFDescription>(root, PROP_WORKFLOW));
        // A description without steps counts as none.
        if (current && !current->activities.empty())
            return current->definition;
        return {platform::tr(u"Built-in workflow"),
                {{findStepType(STEPTYPE_LoadFiles)},
                 {findStepType(STEPTYPE_Recognize)},
                 {findStepType(STEPTYPE_Save)}}};
    }

    CComPtr<IHollowmere> root;
    std::u16string folder;
    Texts known;
    // Made here as well, so that GetResults before Initialize gives an empty map.
    CComPtr<IDSC_Map> written = makeMap();
};

} // namespace

CComPtr<IWFManager> makeWorkflowManager() { return new Manager; }

} // namespace HM
