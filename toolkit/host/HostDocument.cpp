/*
 * Puts COM objects over one shared document model, through which a host program selects, copies
 * and moves pages and changes the title, templates and training data. HostDocument owns the shared
 * HostParts; page objects hold the model themselves and may outlive the document, so its
 * destructor clears the callbacks that it put there. Requests for scanners, workflows and
 * converters go on to the application and fail once there is none. New titles are announced
 * through the application, new settings through the model. makeHostDocument builds a document
 * before entering it in the application, and StoreOf and RunOf lead from the interface back to the
 * records.
 */
#include "platform/core/Text.h"
#include "toolkit/framework/DocumentFiles.h"
#include "toolkit/framework/Ids.h"
#include "toolkit/framework/PageObjects.h"
#include "toolkit/framework/WorkingFile.h"
#include "toolkit/framework/workflow/WorkflowState.h"
#include "toolkit/host/Application.h"
#include "toolkit/host/HostObjects.h"
#include "toolkit/host/HostParts.h"
#include "toolkit/host/WorkflowRun.h"
#include "toolkit/kernel/RecognitionSettings.h"
#include "toolkit/support/Calls.h"
#include "toolkit/support/NoAutomation.h"
#include "toolkit/support/Outputs.h"

#include <algorithm>

namespace {

using toolkit::give;
using toolkit::giveText;

// In characters, with the terminating null; the size of the buffer in GetTrainingName.
constexpr int longestPath = 4096;

// COM treats a null BSTR as an empty string, but a std::u16string must not be built from a null
// pointer.
std::u16string textOf(BSTR text) { return text ? text : u""; }

HRESULT giveNameAndEmbedding(BSTR* name, VARIANT_BOOL* embedded, const std::u16string& text,
                             bool isEmbedded) {
    // Both pointers are checked before either is written, so a caller that gets E_POINTER finds
    // its variables unchanged.
    if (!name || !embedded)
        return E_POINTER;
    *embedded = truth(isEmbedded);
    return giveText(name, text);
}

// The file that was last chosen in a workflow bar; new documents start with it.
std::u16string defaultZoneTemplate() {
    KSETTING setting = nullptr;
    // Starts as empty text, so a read that leaves it alone means no template.
    const WCHAR* path = u"";
    KernelFindSetting(0, "DorvPlus.Document.ZoneTemplate", &setting, 0);
    KernelReadText(0, setting, &path);
    return path;
}

// Its pages are read with the layout that held when it was made, whatever is chosen for others later.
void keepLayout(int sid) {
    int mode = PROCESSING_AUTOMATIC;
    KernelGetProcessingMode(sid, &mode);
    KernelSetProcessingMode(sid, mode);
    KernelWriteInt(sid, KernelNumberSetting("Kernel.LegalPleading"), KernelIsLegalPleading(sid));
}

// A position given by a host program: missing, empty or negative means the end.
int positionOf(const VARIANT& value) {
    // An optional argument that was left out arrives as VT_ERROR. Other types are converted, so
    // the text "3" gives 3, while text that isn't a number means the end. Of negative numbers, -7
    // becomes -1, the one value that callers need to test for.
    CComVariant number;
    if (value.vt == VT_EMPTY || value.vt == VT_ERROR || FAILED(VariantChangeType(&number, &value, 0, VT_I4)))
        return -1;
    return std::max(-1, int(number.lVal));
}

// One page for the host. It keeps the record and the model alive, but the page may leave its
// document meanwhile; the record's `document` is then null and the calls fail with E_FAIL.
class HostPage : public platform::Object<IPage> {
public:
    HostPage(std::shared_ptr<HM::DocumentModel> model, store::PageRef page)
        : model(std::move(model)), page(std::move(page)) {
        // An uncounted pointer back, by which hostPage() finds this object again. The destructor
        // clears it, so the record never points to an object that has ended.
        this->page->hostObject = this;
    }
    ~HostPage() override { page->hostObject = nullptr; }

    HRESULT get_Selected(VARIANT_BOOL* selected) override { return flag(HM::PS_SELECTED, selected); }
    HRESULT put_Selected(VARIANT_BOOL selected) override {
        if (!page->document)
            return E_FAIL;
        // The new state is the old one with a single bit set or cleared; the page's other flags
        // must be passed along or they would be lost.
        model->setState(*page, selected ? page->state | HM::PS_SELECTED : page->state & ~HM::PS_SELECTED);
        return S_OK;
    }
    HRESULT get_Recognized(VARIANT_BOOL* recognised) override { return flag(HM::PS_RECOGNISED, recognised); }
    HRESULT get_Modified(VARIANT_BOOL* modified) override { return flag(HM::PS_MODIFIED, modified); }
    HRESULT CopyPage(IHDocument* target, VARIANT index) override { return transfer(target, index, true); }
    HRESULT MovePage(IHDocument* target, VARIANT index) override { return transfer(target, index, false); }

private:
    HRESULT flag(LONG bit, VARIANT_BOOL* value) {
        if (!page->document)
            return E_FAIL;
        return give(value, truth(page->state & bit));
    }
    // The page ends at `index`, also in its own document.
    HRESULT transfer(IHDocument* target, const VARIANT& index, bool copy) {
        const auto to = StoreOf(target);
        if (!to || !page->document)
            return E_FAIL;
        // The model inserts before a position that is counted with the page still in place. In A B
        // C D, moving B to index 2 gives position 2, which is behind B's own 1, so it becomes 3: B
        // goes before D, and A C B D has it at 2. Moves towards the front, copies and -1 need no
        // correction.
        int position = positionOf(index);
        if (to == model && !copy && position > model->data.indexOf(*page))
            ++position; // counted without the page itself
        model->transfer({page}, *to, position, copy);
        return S_OK;
    }

    const std::shared_ptr<HM::DocumentModel> model;
    const store::PageRef page;
};

// While the host holds an object for a page, it gets the same one again, so two pointers to one
// page compare equal. A new one is made only when the record has none.
CComPtr<IPage> hostPage(const std::shared_ptr<HM::DocumentModel>& model, const store::PageRef& page) {
    if (page->hostObject)
        return page->hostObject;
    return CComPtr<IPage>(new HostPage(model, page));
}

// Holds no list of its own: each call reads the model, so an index is valid only until pages are
// added, moved or removed.
class HostPages : public platform::Object<IPages> {
public:
    explicit HostPages(std::shared_ptr<HM::DocumentModel> model) : model(std::move(model)) {}

    HRESULT get_Item(LONG index, IPage** page) override {
        const auto record = model->data.at(index);
        // The temporary pointer gives up its reference after CopyTo has added the caller's, so a
        // page object that nobody takes ends at once.
        return record ? hostPage(model, record).CopyTo(page) : E_INVALIDARG;
    }
    HRESULT get_Count(LONG* count) override { return give(count, model->data.count()); }
    HRESULT SelectAll() override {
        model->selectAll(true);
        return S_OK;
    }
    HRESULT UnselectAll() override {
        model->selectAll(false);
        return S_OK;
    }
    HRESULT Move(VARIANT from, VARIANT to) override {
        TOOLKIT_CALL("IPages::Move");
        const auto page = model->data.at(positionOf(from));
        // There is no default for the source: a position without a page is refused, whereas a
        // missing target means the end.
        if (!page)
            return E_INVALIDARG;
        const int before = positionOf(to);
        model->move({page}, before < 0 ? model->data.count() : before);
        return S_OK;
    }
    HRESULT CopyPages(LONG run, IHDocument* target, VARIANT index) override {
        return transfer(run, target, index, true);
    }
    HRESULT MovePages(LONG run, IHDocument* target, VARIANT index) override {
        return transfer(run, target, index, false);
    }

private:
    // The first page ends at `index`, the rest behind it.
    HRESULT transfer(LONG run, IHDocument* target, const VARIANT& index, bool copy) {
        const auto to = StoreOf(target);
        if (!to)
            return E_INVALIDARG;
        // A copy of the list for either choice, so the transfer can change the model's own list
        // while it goes through this one. Any value but RUNPAGES_SELECTED means all pages.
        const store::PageList pages = run == RUNPAGES_SELECTED ? model->selected() : model->data.pages;
        int position = positionOf(index);
        if (to == model && !copy && position >= 0) {
            // `index` counts without the moved pages: find the page that will follow them.
            int staying = 0, before = 0;
            // Counts the pages that stay until `position` of them lie in front. In A B C D E with
            // B and D selected and position 2, A and C are counted and the loop stops at 3, before
            // D. The result is A C B D E, with the first moved page at 2. If all pages move, none
            // stays, and the loop runs to the end unless position is 0.
            for (; before < model->data.count() && staying < position; ++before)
                staying += run == RUNPAGES_SELECTED && !(model->data.at(before)->state & HM::PS_SELECTED);
            position = before;
        }
        model->transfer(pages, *to, position, copy);
        return S_OK;
    }

    const std::shared_ptr<HM::DocumentModel> model;
};

// Has its own copy of the size, so an object that was given out keeps its values when the
// document's thumbnails change.
class ThumbnailSettings : public platform::Object<IThumbnailSettings> {
public:
    explicit ThumbnailSettings(SIZE size) : size(size) {}
    HRESULT GetExtent(LONG side, LONG* pixels) override {
        // Any side but 0 is answered with the height.
        return give(pixels, side == 0 ? size.cx : size.cy);
    }

private:
    const SIZE size;
};

// The document's COM face. Its state is in `parts`, which handlers share and may keep after the
// document has ended; `parts->document` is therefore a plain pointer, and it is null from then on.
// A counted one would make a circle that keeps both alive.
class HostDocument
    : public toolkit::NoAutomation<platform::Object<IHDocument, IRootAccess, IEngine, IScanTarget>> {
public:
    explicit HostDocument(IHApplication* application) {
        parts->document = this;
        CComPtr<HM::IPropertyStore> properties, shared;
        parts->root->GetPropertyStore(&properties);
        CComQIPtr<IRootAccess> access(application);
        HM::IP<HM::IHollowmere> applicationRoot;
        // The application's properties become the parent of the document's own only if every step
        // succeeds. With a null application the query yields nothing, and the document has just
        // its own properties.
        if (access && SUCCEEDED(access->GetRoot(applicationRoot.Reset())) &&
            SUCCEEDED(applicationRoot.query()) && SUCCEEDED(applicationRoot->GetPropertyStore(&shared)))
            properties->SetParent(shared);
        properties->PutObject(HM::PROP_DOCUMENT, parts->framework);
        properties->PutObject(HM::PROP_WORKFLOW, parts->run.workflow);
        properties->PutObject(HM::PROP_RUNPROGRESS, procInfoOf(parts));
        data().settingsId = KernelCopySID(0); // its own, since opening a file sets them
        // Must follow the copying of the settings: it writes to the new set, whose id is published
        // further down.
        keepLayout(data().settingsId);
        properties->AddLong(HM::PROP_SETTINGSID, data().settingsId);
        data().zoneTemplate.name = defaultZoneTemplate();
        // Both functions capture the bare `this`. The model can live longer than the document, so
        // the destructor has to take them out again.
        parts->model->onRenamed = [this] { announceTitle(); };
        parts->model->isRunning = [this] { return parts->run.state == RUN_RUNNING; };
    }
    // Properties and handlers hold objects that hold the root.
    ~HostDocument() override {
        // First, so that whatever the following steps call finds the document gone.
        parts->document = nullptr;
        parts->model->onRenamed = nullptr;
        parts->model->isRunning = nullptr;
        // The pointer is cleared before leave() is called, so calls that come back during it find
        // no application and fire no events.
        if (Application* application = std::exchange(parts->application, nullptr))
            application->leave(*parts);
        if (const auto run = parts->run.run)
            run->finish();
        // Terminate comes after the run has been finished and before the settings are freed. Those
        // who still hold the parts see a settings id of 0 afterwards.
        parts->root->Terminate();
        HM::deleteWorkingFile(data());
        KernelFreeSID(std::exchange(data().settingsId, 0));
        // Last, since this may be the reference that keeps the application alive.
        parts->keptApplication.Release();
    }

    const std::shared_ptr<HostParts> parts = std::make_shared<HostParts>();

    HRESULT GetRoot(IUnknown** root) override { return GetHMPtr(root); }
    HRESULT GetHMPtr(IUnknown** root) override {
        TOOLKIT_CALL("IHDocument::GetHMPtr");
        return CComPtr<IUnknown>(parts->root.p).CopyTo(root);
    }
    HRESULT GetDocument(IUnknown** document) override {
        return CComPtr<IUnknown>(parts->framework.p).CopyTo(document);
    }
    // Without an application, before it is entered or after it has left, this and the other calls
    // that need one return E_FAIL.
    HRESULT GetOwner(IHApplication** owner) override {
        return parts->application ? parts->application->QueryInterface(owner) : E_FAIL;
    }
    HRESULT GetPages(IPages** pages) override {
        return CComPtr<IPages>(new HostPages(parts->model)).CopyTo(pages);
    }
    HRESULT GetCurrentPage(IPage** page) override {
        const auto active = parts->model->data.at(parts->model->data.active);
        return active ? hostPage(parts->model, active).CopyTo(page) : E_FAIL;
    }
    HRESULT GetWorkflowHost(IWFHandler** handler) override {
        TOOLKIT_CALL("IHDocument::GetWorkflowHost");
        // Made at the first request and then kept, so every caller gets the same handler. It is
        // given the parts, not the document, and so doesn't keep the document alive.
        if (!workflow)
            workflow = makeWorkflowHandler(parts);
        return workflow.CopyTo(handler);
    }
    HRESULT GetSettingsId(LONG* id) override { return give(id, parts->model->data.settingsId); }
    HRESULT GetEngine(IUnknown** engine) override {
        return parts->application ? parts->application->QueryInterface(engine) : E_FAIL;
    }
    HRESULT GetScanners(IScanSources** scanners) override {
        return parts->application ? parts->application->GetScanners(scanners) : E_FAIL;
    }
    HRESULT OpenWorkflow(BSTR path) override {
        return parts->application ? parts->application->OpenWorkflow(path) : E_FAIL;
    }
    HRESULT GetConverterFactory(IUnknown** factory) override {
        return parts->application ? parts->application->GetConverterFactory(factory) : E_FAIL;
    }
    HRESULT GetThumbnailSettings(IThumbnailSettings** settings, COLORREF* background) override {
        TOOLKIT_CALL("IHDocument::GetThumbnailSettings");
        if (!settings || !background)
            return E_POINTER;
        *background = parts->model->data.thumbnailColour;
        return CComPtr<IThumbnailSettings>(new ThumbnailSettings(parts->model->data.thumbnailSize))
            .CopyTo(settings);
    }
    HRESULT get_Title(BSTR* title) override { return giveText(title, parts->model->data.title); }
    HRESULT put_Title(BSTR title) override {
        data().title = textOf(title);
        // While there is no file, the title is also kept as the host's own. Once there is one, a
        // new title leaves hostTitle as it was.
        if (data().file.empty())
            data().hostTitle = data().title;
        announceTitle();
        return S_OK;
    }
    HRESULT get_WorkingFileName(BSTR* path) override {
        return HM::workingFileOf(data()).empty() ? E_FAIL : giveText(path, data().workingFile);
    }
    HRESULT get_Active(VARIANT_BOOL* active) override {
        TOOLKIT_CALL("IHDocument::get_Active");
        return give(active, truth(parts->active));
    }
    HRESULT put_Active(VARIANT_BOOL active) override {
        // Activating and looking again may run code of the host that drops its last reference;
        // this one keeps the object alive until the method returns.
        const CComPtr<IHDocument> kept = this;
        // Set before the application is told, so that anyone who asks get_Active during the call
        // gets the new answer.
        parts->active = active != VARIANT_FALSE;
        if (parts->active && parts->application)
            parts->application->activate(*parts);
        if (const auto run = parts->run.run) // its editor may be back
            run->lookAgain();
        return S_OK;
    }
    HRESULT Initialize() override { return S_OK; }
    HRESULT Close() override {
        TOOLKIT_CALL("IHDocument::Close");
        // The application's collection may hold the last other reference and lets go of it in
        // closed().
        const CComPtr<IHDocument> kept = this;
        if (const auto run = parts->run.run)
            run->stop();
        // The run is stopped first, so it isn't working on the pages as they are closed. If
        // closing fails, the application isn't told and the document stays in its collection.
        const HRESULT result = HM::closeDocument(*parts->model);
        if (SUCCEEDED(result) && parts->application)
            parts->application->closed(*parts);
        return result;
    }

    HRESULT GetZoneTemplate(BSTR* name, VARIANT_BOOL* embedded) override {
        return giveNameAndEmbedding(name, embedded, data().zoneTemplate.name, data().zoneTemplate.embedded);
    }
    HRESULT SetZoneTemplate(BSTR name, VARIANT_BOOL embedded) override {
        // An empty name means no template, so it is never marked as embedded, whatever the caller
        // passes.
        const store::Document::ZoneTemplate chosen{textOf(name), embedded && !textOf(name).empty()};
        // exchange stores the new choice and returns the old one. Choosing the same name and
        // embedding again thus neither marks the document as modified nor notifies anyone.
        if (std::exchange(data().zoneTemplate, chosen) != chosen)
            announceSettings(HM::CD_PROCESSING);
        return S_OK;
    }
    HRESULT GetEmbeddedCount(LONG kind, LONG* count) override {
        return give(count, LONG(HM::embeddedNames(data(), kind).size()));
    }
    HRESULT GetEmbeddedName(LONG kind, LONG index, BSTR* name) override {
        const auto names = HM::embeddedNames(data(), kind);
        // A negative index becomes a huge size_t, so the one comparison refuses it as well.
        return size_t(index) < names.size() ? giveText(name, names[size_t(index)]) : E_INVALIDARG;
    }
    HRESULT AddEmbedded(LONG kind, BSTR file, BSTR name) override {
        return HM::embedFile(data(), kind, textOf(file), textOf(name));
    }
    HRESULT GetTrainingName(BSTR* name, VARIANT_BOOL* embedded) override {
        WCHAR file[longestPath];
        if (KernelGetTrainingFile(data().settingsId, file, longestPath) != 0)
            return E_FAIL;
        // With an empty name, embeddedPath gives the start that the paths of embedded training
        // files share. A file under it is reported by the rest of its path, as embedded; any other
        // by its full path.
        const std::u16string path = file, storage = HM::embeddedPath(data(), HM::EMBEDDED_TRAINING, {});
        const bool inside = path.starts_with(storage);
        return giveNameAndEmbedding(name, embedded, path.substr(inside ? storage.size() : 0), inside);
    }
    HRESULT TakeTraining(LONG kind, BSTR name, BSTR path) override {
        TOOLKIT_CALL("IHDocument::TakeTraining");
        if (kind != HM::EMBEDDED_TRAINING)
            return E_INVALIDARG;
        // The file is embedded before the settings name it. If that fails, the training data in
        // use stays as it was and nothing is announced.
        if (const HRESULT result = HM::embedFile(data(), kind, textOf(path), textOf(name)); FAILED(result))
            return result;
        KernelSetTrainingFile(data().settingsId, HM::embeddedPath(data(), kind, name).c_str());
        announceSettings(HM::CD_TRAINING);
        return S_OK;
    }

private:
    store::Document& data() const { return parts->model->data; }
    void announceTitle() {
        if (parts->application)
            parts->application->fire(&IDocumentsEvents::DocumentRenamed, *parts,
                                     CComBSTR(data().title.c_str()).m_str);
    }
    void announceSettings(LONG changeType) {
        // Listeners may release the document while they are told.
        const CComPtr<IHDocument> kept = this;
        // Set before the news goes out, so listeners already find the document modified.
        data().modified = true;
        parts->model->settingsChanged(changeType);
    }

    CComPtr<IWFHandler> workflow;
};

} // namespace

CComPtr<IHDocument> makeHostDocument(Application* application, bool keptByApplication) {
    // A new object has no references yet. This one is taken before enter(), where a pointer that
    // is taken and dropped again would otherwise destroy the document.
    const CComPtr<HostDocument> document = new HostDocument(application);
    if (application)
        application->enter(document->parts, keptByApplication);
    return document.p;
}

std::shared_ptr<HM::DocumentModel> StoreOf(IHDocument* document) {
    // The cast gives null for a null pointer as well as for another implementation of the
    // interface.
    const auto* own = dynamic_cast<HostDocument*>(document);
    return own ? own->parts->model : nullptr;
}

// Takes only documents that were made here: a reference can't be null, so the cast throws
// std::bad_cast for a foreign one.
Run& RunOf(IHDocument* document) { return dynamic_cast<HostDocument&>(*document).parts->run; }
