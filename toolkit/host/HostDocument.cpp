#include "platform/core/Text.h"
#include "toolkit/framework/Ids.h"
#include "toolkit/framework/PageObjects.h"
#include "toolkit/framework/WorkflowObjects.h"
#include "toolkit/host/HostObjects.h"
#include "toolkit/host/RunRecord.h"
#include "platform/core/Thread.h"
#include "toolkit/support/Calls.h"

#include <algorithm>

namespace {

constexpr VARIANT_BOOL truth(bool value) { return value ? VARIANT_TRUE : VARIANT_FALSE; }

// A position given by a host program: missing, empty or negative means the end.
int positionOf(const VARIANT& value) {
    CComVariant number;
    if (value.vt == VT_EMPTY || value.vt == VT_ERROR || FAILED(VariantChangeType(&number, &value, 0, VT_I4)))
        return -1;
    return std::max(-1, int(number.lVal));
}

class HostPage : public platform::Object<IPage> {
public:
    HostPage(std::shared_ptr<HM::DocumentModel> model, store::PageRef page)
        : model(std::move(model)), page(std::move(page)) {
        this->page->hostObject = this;
    }
    ~HostPage() override { page->hostObject = nullptr; }

    HRESULT get_Selected(VARIANT_BOOL* selected) override { return flag(HM::PS_SELECTED, selected); }
    HRESULT put_Selected(VARIANT_BOOL selected) override {
        TOOLKIT_CALL("IPage::put_Selected");
        if (!page->document)
            return E_FAIL;
        model->setState(*page, selected ? page->state | HM::PS_SELECTED : page->state & ~HM::PS_SELECTED);
        return S_OK;
    }
    HRESULT get_Recognized(VARIANT_BOOL* recognised) override { return flag(HM::PS_RECOGNISED, recognised); }
    HRESULT get_Modified(VARIANT_BOOL* modified) override { return flag(HM::PS_MODIFIED, modified); }
    HRESULT CopyPage(IHDocument* target, VARIANT index) override { return transfer(target, index, true); }
    HRESULT MovePage(IHDocument* target, VARIANT index) override { return transfer(target, index, false); }

private:
    HRESULT flag(LONG bit, VARIANT_BOOL* value) {
        TOOLKIT_CALL("IPage::GetFlag");
        if (!page->document)
            return E_FAIL;
        *value = truth(page->state & bit);
        return S_OK;
    }
    // The page ends at `index`, also in its own document.
    HRESULT transfer(IHDocument* target, const VARIANT& index, bool copy) {
        TOOLKIT_CALL(copy ? "IPage::CopyPage" : "IPage::MovePage");
        const auto to = StoreOf(target);
        if (!to || !page->document)
            return E_FAIL;
        int position = positionOf(index);
        if (to == model && !copy && position > model->data.indexOf(*page))
            ++position; // counted without the page itself
        return model->transfer({page}, *to, position, copy) ? S_OK : E_FAIL;
    }

    const std::shared_ptr<HM::DocumentModel> model;
    const store::PageRef page;
};

CComPtr<IPage> hostPage(const std::shared_ptr<HM::DocumentModel>& model, const store::PageRef& page) {
    if (page->hostObject)
        return page->hostObject;
    return CComPtr<IPage>(new HostPage(model, page));
}

class HostPages : public platform::Object<IPages> {
public:
    explicit HostPages(std::shared_ptr<HM::DocumentModel> model) : model(std::move(model)) {}

    HRESULT get_Item(LONG index, IPage** page) override {
        TOOLKIT_CALL("IPages::get_Item");
        const auto record = model->data.at(index);
        return record ? hostPage(model, record).CopyTo(page) : E_INVALIDARG;
    }
    HRESULT get_Count(LONG* count) override {
        TOOLKIT_CALL("IPages::get_Count");
        *count = model->data.count();
        return S_OK;
    }
    HRESULT SelectAll() override {
        TOOLKIT_CALL("IPages::SelectAll");
        model->selectAll(true);
        return S_OK;
    }
    HRESULT UnselectAll() override {
        TOOLKIT_CALL("IPages::UnselectAll");
        model->selectAll(false);
        return S_OK;
    }
    HRESULT Move(VARIANT from, VARIANT to) override {
        TOOLKIT_CALL("IPages::Move");
        const auto page = model->data.at(positionOf(from));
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
    HRESULT Remove(VARIANT index) override {
        TOOLKIT_CALL("IPages::Remove");
        const auto page = model->data.at(positionOf(index));
        if (!page)
            return E_INVALIDARG;
        model->remove({page});
        return S_OK;
    }

private:
    // The first page ends at `index`, the rest behind it.
    HRESULT transfer(LONG run, IHDocument* target, const VARIANT& index, bool copy) {
        TOOLKIT_CALL(copy ? "IPages::CopyPages" : "IPages::MovePages");
        const auto to = StoreOf(target);
        if (!to)
            return E_INVALIDARG;
        const store::PageList pages = run == 1 ? model->selected() : model->data.pages;
        int position = positionOf(index);
        if (to == model && !copy && position >= 0) {
            // `index` counts without the moved pages: find the page that will follow them.
            int staying = 0, before = 0;
            while (before < model->data.count() && staying < position)
                staying += std::find(pages.begin(), pages.end(), model->data.at(before++)) == pages.end();
            position = before;
        }
        return model->transfer(pages, *to, position, copy) ? S_OK : E_FAIL;
    }

    const std::shared_ptr<HM::DocumentModel> model;
};

class ThumbnailSettings : public platform::Object<IThumbnailSettings> {
public:
    explicit ThumbnailSettings(SIZE size) : size(size) {}
    HRESULT GetExtent(LONG side, LONG* pixels) override {
        TOOLKIT_CALL("IThumbnailSettings::GetExtent");
        *pixels = side == 0 ? size.cx : size.cy;
        return S_OK;
    }

private:
    const SIZE size;
};

// What a host document is made of besides its pages. Lives as long as the document or anybody who asks about
// its runs.
struct Parts {
    const CComPtr<HM::IHollowmere> root = HM::makeRoot();
    const std::shared_ptr<HM::DocumentModel> model = std::make_shared<HM::DocumentModel>(root);
    const CComPtr<HM::IDocument> framework = HM::makeDocumentObject(model);
    Run run{RUN_IDLE, HM::makeDescription(), {}};
};

class ProcInfo : public platform::Object<IWFProcInfo> {
public:
    explicit ProcInfo(std::shared_ptr<Parts> parts) : parts(std::move(parts)) {}

    HRESULT GetState(LONG* state) override {
        TOOLKIT_CALL("IWFProcInfo::GetState");
        *state = parts->run.state;
        return S_OK;
    }
    HRESULT IsBusy(BSTR activityClass, BSTR activityInterface, LONG, VARIANT_BOOL* busy) override {
        TOOLKIT_CALL("IWFProcInfo::IsBusy");
        GUID ids[2];
        if (FAILED(CLSIDFromString(activityClass, &ids[0])) ||
            FAILED(CLSIDFromString(activityInterface, &ids[1])))
            return E_INVALIDARG;
        CComPtr<HM::IDLMManager> factory;
        LONG code = 0;
        parts->root->GetDLMManager(&factory);
        const bool known = SUCCEEDED(factory->GetTypeCode(ids[0], ids[1], &code));
        *busy = truth(known && std::any_of(parts->run.tasks.begin(), parts->run.tasks.end(),
                                           [&](const Run::Task& task) { return task.code == code; }));
        return S_OK;
    }
    HRESULT IsPageInTask(LONG page, VARIANT_BOOL* shown) override {
        TOOLKIT_CALL("IWFProcInfo::IsPageInTask");
        *shown = truth(std::any_of(parts->run.tasks.begin(), parts->run.tasks.end(),
                                   [&](const Run::Task& task) { return task.shownPages.contains(page); }));
        return S_OK;
    }
    HRESULT GetPageState(LONG page, VARIANT* task, LONG* state) override {
        TOOLKIT_CALL("IWFProcInfo::GetPageState");
        const bool zoning =
            std::any_of(parts->run.tasks.begin(), parts->run.tasks.end(),
                        [&](const Run::Task& open) { return open.code == HM::WF_ZONE && open.page == page; });
        task->vt = VT_I4;
        task->lVal = *state = zoning ? 5 : 0;
        return S_OK;
    }
    HRESULT GetStepFlag(LONG, VARIANT_BOOL* waits) override {
        TOOLKIT_CALL("IWFProcInfo::GetStepFlag");
        *waits = truth(!parts->run.tasks.empty());
        return S_OK;
    }
    HRESULT GetWorkflow(HM::IWFDescription** description) override {
        TOOLKIT_CALL("IWFProcInfo::GetWorkflow");
        return parts->run.workflow.CopyTo(description);
    }

private:
    const std::shared_ptr<Parts> parts;
};

class WorkflowHandler : public platform::Object<IWFHandler> {
public:
    explicit WorkflowHandler(std::shared_ptr<Parts> parts) : parts(std::move(parts)) {}

    HRESULT IsRunning(VARIANT_BOOL* running) override {
        TOOLKIT_CALL("IWFHandler::IsRunning");
        *running = truth(parts->run.state == RUN_RUNNING);
        return S_OK;
    }
    HRESULT GetProcInfo(IWFProcInfo** info) override {
        TOOLKIT_CALL("IWFHandler::GetProcInfo");
        return CComPtr<IWFProcInfo>(new ProcInfo(parts)).CopyTo(info);
    }
    HRESULT GetWorkflow(HM::IWFDescription** description) override {
        TOOLKIT_CALL("IWFHandler::GetWorkflow");
        return parts->run.workflow.CopyTo(description);
    }
    // Composing and running workflows comes with the controls that do so.
    HRESULT SetMode(LONG) override { return E_NOTIMPL; }
    HRESULT SetParam(BSTR, VARIANT, LONG) override { return E_NOTIMPL; }
    HRESULT ClearParams() override { return E_NOTIMPL; }
    HRESULT SelectStep(LONG, BSTR, BSTR) override { return E_NOTIMPL; }
    HRESULT SelectPages(LONG, LONG) override { return E_NOTIMPL; }
    HRESULT SetPage(LONG) override { return E_NOTIMPL; }
    HRESULT SetInput(VARIANT, VARIANT) override { return E_NOTIMPL; }
    HRESULT SetOutput(BSTR, BSTR) override { return E_NOTIMPL; }
    HRESULT Load(BSTR, LONG) override { return E_NOTIMPL; }
    HRESULT WriteWorkflow(BSTR) override { return E_NOTIMPL; }
    HRESULT Execute(LONG, LONG, LONG) override { return E_NOTIMPL; }
    HRESULT Stop() override { return E_NOTIMPL; }
    HRESULT StopWorkflow(LONG) override { return E_NOTIMPL; }
    HRESULT SignalStep(LONG, LONG) override { return E_NOTIMPL; }

private:
    const std::shared_ptr<Parts> parts;
};

class HostDocument : public platform::Object<IHDocument, IRootAccess> {
public:
    explicit HostDocument(IHApplication* application) : application(application) {
        CComPtr<HM::IPropertyStore> properties, shared;
        parts->root->GetPropertyStore(&properties);
        CComQIPtr<IRootAccess> access(application);
        HM::IP<HM::IHollowmere> applicationRoot;
        if (access && SUCCEEDED(access->GetRoot(applicationRoot.Reset())) &&
            SUCCEEDED(applicationRoot.query()) && SUCCEEDED(applicationRoot->GetPropertyStore(&shared)))
            properties->SetParent(shared);
        properties->PutObject("wfdoc", parts->framework);
        properties->PutObject("wfd", parts->run.workflow);
    }
    // Properties and handlers hold objects that hold the root.
    ~HostDocument() override { parts->root->Terminate(); }

    const std::shared_ptr<Parts> parts = std::make_shared<Parts>();

    HRESULT GetRoot(IUnknown** root) override { return GetHMPtr(root); }
    HRESULT GetHMPtr(IUnknown** root) override {
        TOOLKIT_CALL("IHDocument::GetHMPtr");
        return CComPtr<IUnknown>(parts->root.p).CopyTo(root);
    }
    HRESULT GetDocument(IUnknown** document) override {
        TOOLKIT_CALL("IHDocument::GetDocument");
        return CComPtr<IUnknown>(parts->framework.p).CopyTo(document);
    }
    HRESULT GetOwner(IHApplication** owner) override {
        TOOLKIT_CALL("IHDocument::GetOwner");
        return application ? application.CopyTo(owner) : E_FAIL;
    }
    HRESULT GetPages(IPages** pages) override {
        TOOLKIT_CALL("IHDocument::GetPages");
        return CComPtr<IPages>(new HostPages(parts->model)).CopyTo(pages);
    }
    HRESULT GetCurrentPage(IPage** page) override {
        TOOLKIT_CALL("IHDocument::GetCurrentPage");
        const auto active = parts->model->data.at(parts->model->data.active);
        return active ? hostPage(parts->model, active).CopyTo(page) : E_FAIL;
    }
    HRESULT GetWorkflowHost(IWFHandler** handler) override {
        TOOLKIT_CALL("IHDocument::GetWorkflowHost");
        if (!workflow)
            workflow = new WorkflowHandler(parts);
        return workflow.CopyTo(handler);
    }
    HRESULT GetSettingsId(LONG* id) override {
        TOOLKIT_CALL("IHDocument::GetSettingsId");
        *id = parts->model->data.settingsId;
        return S_OK;
    }
    HRESULT GetEngine(IUnknown** engine) override {
        TOOLKIT_CALL("IHDocument::GetEngine");
        return application ? CComPtr<IUnknown>(application.p).CopyTo(engine) : E_FAIL;
    }
    HRESULT GetThumbnailSettings(IThumbnailSettings** settings, COLORREF* background) override {
        TOOLKIT_CALL("IHDocument::GetThumbnailSettings");
        *background = parts->model->data.thumbnailColour;
        return CComPtr<IThumbnailSettings>(new ThumbnailSettings(parts->model->data.thumbnailSize))
            .CopyTo(settings);
    }
    HRESULT get_Title(BSTR* title) override {
        TOOLKIT_CALL("IHDocument::get_Title");
        *title = SysAllocString(parts->model->data.title.c_str());
        return S_OK;
    }
    HRESULT put_Title(BSTR title) override {
        TOOLKIT_CALL("IHDocument::put_Title");
        parts->model->data.title = title ? title : u"";
        return S_OK;
    }
    HRESULT get_WorkingFileName(BSTR* path) override {
        TOOLKIT_CALL("IHDocument::get_WorkingFileName");
        *path = SysAllocString(parts->model->data.workingFile.c_str());
        return S_OK;
    }
    // The collection of documents comes with the document view.
    HRESULT get_Active(VARIANT_BOOL* active) override {
        *active = truth(isActive);
        return S_OK;
    }
    HRESULT put_Active(VARIANT_BOOL active) override {
        isActive = active != VARIANT_FALSE;
        return S_OK;
    }
    HRESULT Initialize() override { return S_OK; }
    HRESULT Close() override {
        TOOLKIT_CALL("IHDocument::Close");
        const CComPtr<IHDocument> kept = this;
        parts->model->close();
        return S_OK;
    }

    // Documents are called through their interface only.
    HRESULT GetTypeInfoCount(UINT* count) override {
        *count = 0;
        return S_OK;
    }
    HRESULT GetTypeInfo(UINT, LCID, ITypeInfo**) override { return E_NOTIMPL; }
    HRESULT GetIDsOfNames(REFIID, LPOLESTR*, UINT, LCID, DISPID*) override { return DISP_E_UNKNOWNNAME; }
    HRESULT Invoke(DISPID, REFIID, LCID, WORD, DISPPARAMS*, VARIANT*, EXCEPINFO*, UINT*) override {
        return DISP_E_MEMBERNOTFOUND;
    }

protected:
    void* find(REFIID iid) override { return iid == IID_IDispatch ? static_cast<IDispatch*>(this) : nullptr; }

private:
    const CComPtr<IHApplication> application;
    CComPtr<IWFHandler> workflow;
    bool isActive = false;
};

class Application : public platform::Object<IHApplication, IRootAccess> {
public:
    ~Application() override { root->Terminate(); }

    HRESULT GetProcessId(DWORD* id) override {
        TOOLKIT_CALL("IHApplication::GetProcessId");
        *id = GetCurrentProcessId();
        return S_OK;
    }
    HRESULT GetDocuments(IUnknown**) override { return E_NOTIMPL; } // comes with the document view
    HRESULT GetRoot(IUnknown** object) override {
        TOOLKIT_CALL("IRootAccess::GetRoot");
        return CComPtr<IUnknown>(root.p).CopyTo(object);
    }

private:
    const CComPtr<HM::IHollowmere> root = HM::makeRoot();
};

} // namespace

CComPtr<IHApplication> CreateHostApplication() { return new Application; }
CComPtr<IHDocument> CreateHostDocument(IHApplication* application) { return new HostDocument(application); }

std::shared_ptr<HM::DocumentModel> StoreOf(IHDocument* document) {
    const auto* own = dynamic_cast<HostDocument*>(document);
    return own ? own->parts->model : nullptr;
}

Run& RunOf(IHDocument* document) { return dynamic_cast<HostDocument&>(*document).parts->run; }
