#include "sample/BarHost.h"

#include "platform/com/Arrays.h"
#include "platform/com/Connect.h"
#include "platform/core/Files.h"
#include "sample/MainWindow.h"
#include "sample/Settings.h"
#include "toolkit/framework/Assistant.h"
#include "toolkit/kernel/Settings.h"

#include <filesystem>

namespace {

// The bar's assistant writes into the folder that this setting names.
KSETTING workflowFolderSetting() {
    KSETTING setting = nullptr;
    KernelFindSetting(0, "DorvPlus.App.Folder.Workflows", &setting, 0);
    return setting;
}

std::set<std::u16string> workflowFiles() {
    const WCHAR* folder = u"";
    KernelReadText(0, workflowFolderSetting(), &folder);
    std::set<std::u16string> paths;
    std::error_code missing;
    for (const auto& entry : std::filesystem::directory_iterator(platform::nativePath(folder), missing))
        if (const std::u16string path = platform::fromUtf8(entry.path().string());
            path.ends_with(HM::WORKFLOW_EXTENSION))
            paths.insert(path);
    return paths;
}

class BarListener : public platform::Object<IWbcEvents, IResourceProvider> {
public:
    BarListener(MainWindow& window, IWbc* bar) : window(window), user(bar) {}

    HRESULT AdviseSize(LONG, LONG) override { return window.SendMessage(WM_SIZE), S_OK; }
    HRESULT QueryCloseDoc() override { return window.documents.Close(window.session.document), S_OK; }
    HRESULT QueryCloseApp() override { return window.PostMessage(WM_CLOSE), S_OK; }
    HRESULT QueryCloseMachine() override {
        window.Announce(u"The workflow has ended. This program does not shut the computer down.");
        return S_OK;
    }
    HRESULT QueryDocument() override { return S_OK; } // the session always has one

    HRESULT GetResources(RESOURCE_TYPE type, VARIANT* resources) override {
        if (type != RES_TYPE_WORKFLOW)
            return S_FALSE;
        const std::set<std::u16string> paths = workflowFiles();
        resources->vt = VT_ARRAY | VT_BSTR;
        resources->parray = SafeArrayCreateVector(VT_BSTR, 0, ULONG(paths.size()));
        for (LONG index = 0; const std::u16string& path : paths) {
            SafeArrayPutElement(resources->parray, &index, CComBSTR(path.c_str()).m_str);
            ++index;
        }
        return S_OK;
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
    if (const std::u16string folder = SettingsFolder(); !folder.empty())
        KernelWriteText(0, workflowFolderSetting(), platform::joinPath(folder, u"workflows").c_str());
    CAxWindow& pane = window.PaneAt(Place::WorkflowBar).window;
    container.SubclassWindow(pane);
    pane.QueryControl(&bar);
    const CComPtr<IWbcEvents> listener = new BarListener(window, bar);
    AtlAdvise(bar, listener, IID_IWbcEvents, &eventsCookie);
    AtlAdvise(bar, listener, IID_IResourceProvider, &resourcesCookie);
    bar->AttachEngine(window.session.application);
    bar->Attach(window.session.document);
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

void BarHost::WorkflowWritten(LPCWSTR path) {
    CComQIPtr<IResourceUser>(bar)->ResourceChanged(RES_TYPE_WORKFLOW, CComVariant(path));
}

void BarHost::SetMode(WBCMODE chosen) { bar->put_Mode(mode = chosen); }
