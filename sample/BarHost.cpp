#include "sample/BarHost.h"

#include "platform/com/Connect.h"
#include "platform/core/Translation.h"
#include "sample/MainWindow.h"
#include "sample/ResourceFolders.h"
#include "sample/Saving.h"
#include "sample/Settings.h"
#include "toolkit/host/Hosting.h"

#include <algorithm>

namespace {

constexpr LPCWSTR modeSetting = u"WorkflowBarMode";

class BarListener : public platform::Object<IWbcEvents, IResourceProvider> {
public:
    BarListener(MainWindow& window, IWbc* bar) : window(window), user(bar) {}

    // Also comes with each new choice of workflow, of which the viewer hears only when it is run.
    HRESULT AdviseSize(LONG width, LONG height) override {
        window.SendMessage(WM_SIZE);
        window.workflows.ReloadViewer();
        return S_OK;
    }
    // A person who isn't there must find what went wrong, and the pages with it.
    HRESULT QueryCloseDoc() override {
        if (EndedWell(*WorkflowOf(window.session.document)))
            window.documents.Close(window.session.document);
        return S_OK;
    }
    HRESULT QueryCloseApp() override {
        if (EndedWell(*WorkflowOf(window.session.document)))
            window.PostMessage(WM_CLOSE);
        return S_OK;
    }
    HRESULT QueryCloseMachine() override {
        window.Announce(
            platform::tr(u"The workflow has ended. This program does not shut the computer down."));
        return S_OK;
    }
    // The session always has one, so its pages are about to be replaced. Whoever only wants their text, and
    // has it in a file, isn't asked at each paper.
    HRESULT QueryDocument() override {
        const CComPtr<IHDocument> document = window.session.document;
        const store::Document& data = StoreOf(document)->data;
        const bool isConverted = data.file.empty() && std::ranges::all_of(data.pages, [](const auto& page) {
                                     return page->state & HM::PS_SAVED;
                                 });
        return isConverted || MayDrop(window, document) ? S_OK : E_ABORT;
    }

    HRESULT GetResources(RESOURCE_TYPE type, VARIANT* resources) override {
        return PathList(ResourceFiles(type)).Detach(resources);
    }
    // The bar lists a file only once its host has taken it on.
    HRESULT ResourceCreated(RESOURCE_TYPE type, VARIANT resource) override {
        return user->ResourceAdded(type, resource);
    }
    HRESULT ResourceChanged(RESOURCE_TYPE type, VARIANT resource) override {
        return user->ResourceChanged(type, resource);
    }

private:
    MainWindow& window;
    const CComQIPtr<IResourceUser> user;
};

} // namespace

void BarHost::Open() {
    OpenResourceFolders();
    CAxWindow& pane = window.PaneAt(Place::WorkflowBar).window;
    container.SubclassWindow(pane);
    pane.QueryControl(&bar);
    const CComPtr<IWbcEvents> listener = new BarListener(window, bar);
    AtlAdvise(bar, listener, IID_IWbcEvents, &eventsCookie);
    AtlAdvise(bar, listener, IID_IResourceProvider, &resourcesCookie);
    bar->put_Mode(Mode());
    bar->AttachEngine(window.session.application);
}

void BarHost::Close() {
    if (!bar)
        return;
    AtlUnadvise(bar, IID_IWbcEvents, eventsCookie);
    AtlUnadvise(bar, IID_IResourceProvider, resourcesCookie);
    bar.Release();
}

int BarHost::Height() const {
    LONG width = 0, height = 0;
    if (bar)
        bar->GetIdealSize(&width, &height);
    return height;
}

void BarHost::FileWritten(RESOURCE_TYPE type, LPCWSTR path) {
    CComQIPtr<IResourceUser>(bar)->ResourceAdded(type, CComVariant(path));
}

// Unlike the other controls, the bar reads the language only when it is attached. It then forgets what it was
// to close after the run.
void BarHost::FollowLanguage() {
    const CComQIPtr<ICmnVisualUIHelper> commands(bar);
    std::vector<LONG> requests;
    for (const LONG request : {WBC_CMD_QUERYCLOSEDOC, WBC_CMD_QUERYCLOSEAPP, WBC_CMD_QUERYCLOSEMACHINE})
        if (VARIANT_BOOL enabled, checked;
            commands->GetCommandState(request, &enabled, &checked) == S_OK && checked)
            requests.push_back(request);
    bar->Attach(window.session.document);
    for (const LONG request : requests)
        commands->ExecuteCommand(request);
}

void BarHost::ScannerChanged() {
    CComQIPtr<IResourceUser>(bar)->ResourceChanged(RES_TYPE_SCANNER, CComVariant(u""));
}

WBCMODE BarHost::Mode() const {
    return ReadSetting(modeSetting, WBC_MODE_123) == WBC_MODE_1_23 ? WBC_MODE_1_23 : WBC_MODE_123;
}

void BarHost::SetMode(WBCMODE chosen) {
    WriteSetting(modeSetting, chosen);
    bar->put_Mode(chosen);
}
