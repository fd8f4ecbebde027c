#include "platform/core/Text.h"
#include "platform/core/Thread.h"
#include "toolkit/framework/Ids.h"
#include "toolkit/framework/PageObjects.h"
#include "toolkit/framework/WorkflowObjects.h"
#include "toolkit/host/HostObjects.h"
#include "toolkit/host/HostParts.h"
#include "toolkit/host/WorkflowRun.h"
#include "toolkit/support/Calls.h"
#include "toolkit/support/Outputs.h"

#include <algorithm>

namespace {

using toolkit::give;
using toolkit::giveText;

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

    HRESULT get_Selected(VARIANT_BOOL* selected) override {
        return flag("IPage::get_Selected", HM::PS_SELECTED, selected);
    }
    HRESULT put_Selected(VARIANT_BOOL selected) override {
        TOOLKIT_CALL("IPage::put_Selected");
        if (!page->document)
            return E_FAIL;
        model->setState(*page, selected ? page->state | HM::PS_SELECTED : page->state & ~HM::PS_SELECTED);
        return S_OK;
    }
    HRESULT get_Recognized(VARIANT_BOOL* recognised) override {
        return flag("IPage::get_Recognized", HM::PS_RECOGNISED, recognised);
    }
    HRESULT get_Modified(VARIANT_BOOL* modified) override {
        return flag("IPage::get_Modified", HM::PS_MODIFIED, modified);
    }
    HRESULT CopyPage(IHDocument* target, VARIANT index) override { return transfer(target, index, true); }
    HRESULT MovePage(IHDocument* target, VARIANT index) override { return transfer(target, index, false); }

private:
    HRESULT flag(const char* name, LONG bit, VARIANT_BOOL* value) {
        TOOLKIT_CALL(name);
        if (!page->document)
            return E_FAIL;
        return give(value, truth(page->state & bit));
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
        model->transfer({page}, *to, position, copy);
        return S_OK;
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
        return give(count, model->data.count());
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
            for (; before < model->data.count() && staying < position; ++before)
                staying += run == 1 && !(model->data.at(before)->state & HM::PS_SELECTED);
            position = before;
        }
        model->transfer(pages, *to, position, copy);
        return S_OK;
    }

    const std::shared_ptr<HM::DocumentModel> model;
};

class ThumbnailSettings : public platform::Object<IThumbnailSettings> {
public:
    explicit ThumbnailSettings(SIZE size) : size(size) {}
    HRESULT GetExtent(LONG side, LONG* pixels) override {
        TOOLKIT_CALL("IThumbnailSettings::GetExtent");
        return give(pixels, side == 0 ? size.cx : size.cy);
    }

private:
    const SIZE size;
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
        properties->PutObject(HM::PROP_DOCUMENT, parts->framework);
        properties->PutObject(HM::PROP_WORKFLOW, parts->run.workflow);
    }
    // Properties and handlers hold objects that hold the root.
    ~HostDocument() override {
        if (const auto run = parts->run.run)
            run->finish();
        parts->root->Terminate();
    }

    const std::shared_ptr<HostParts> parts = std::make_shared<HostParts>();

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
            workflow = makeWorkflowHandler(parts);
        return workflow.CopyTo(handler);
    }
    HRESULT GetSettingsId(LONG* id) override {
        TOOLKIT_CALL("IHDocument::GetSettingsId");
        return give(id, parts->model->data.settingsId);
    }
    HRESULT GetEngine(IUnknown** engine) override {
        TOOLKIT_CALL("IHDocument::GetEngine");
        return application ? CComPtr<IUnknown>(application.p).CopyTo(engine) : E_FAIL;
    }
    HRESULT GetThumbnailSettings(IThumbnailSettings** settings, COLORREF* background) override {
        TOOLKIT_CALL("IHDocument::GetThumbnailSettings");
        if (!settings || !background)
            return E_POINTER;
        *background = parts->model->data.thumbnailColour;
        return CComPtr<IThumbnailSettings>(new ThumbnailSettings(parts->model->data.thumbnailSize))
            .CopyTo(settings);
    }
    HRESULT get_Title(BSTR* title) override {
        TOOLKIT_CALL("IHDocument::get_Title");
        return giveText(title, parts->model->data.title);
    }
    HRESULT put_Title(BSTR title) override {
        TOOLKIT_CALL("IHDocument::put_Title");
        parts->model->data.title = title ? title : u"";
        return S_OK;
    }
    HRESULT get_WorkingFileName(BSTR* path) override {
        TOOLKIT_CALL("IHDocument::get_WorkingFileName");
        return giveText(path, parts->model->data.workingFile);
    }
    // The collection of documents comes with the document view.
    HRESULT get_Active(VARIANT_BOOL* active) override {
        TOOLKIT_CALL("IHDocument::get_Active");
        return give(active, truth(isActive));
    }
    HRESULT put_Active(VARIANT_BOOL active) override {
        TOOLKIT_CALL("IHDocument::put_Active");
        isActive = active != VARIANT_FALSE;
        return S_OK;
    }
    HRESULT Initialize() override { return S_OK; }
    HRESULT Close() override {
        TOOLKIT_CALL("IHDocument::Close");
        const CComPtr<IHDocument> kept = this;
        if (const auto run = parts->run.run)
            run->stopAfterPage();
        parts->model->close();
        return S_OK;
    }

    // Documents are called through their interface only.
    HRESULT GetTypeInfoCount(UINT* count) override { return give(count, 0); }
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
        return give(id, GetCurrentProcessId());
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
