#include "sample/Panes.h"

#include "controls/thumbnails/TvcTypes.h"
#include "platform/com/Connect.h"
#include "platform/com/Streams.h"
#include "sample/Settings.h"

namespace {

HRESULT attachToDocument(IUnknown* control, IHDocument* document) {
    const CComQIPtr<ICmnVisual> visual = control;
    return visual ? visual->Int_Attach(document) : E_NOINTERFACE;
}

void useSeveralColumns(IUnknown* control) { CComQIPtr<ITvc>(control)->put_EnableMulticolumn(VARIANT_TRUE); }

const PaneRow paneRows[] = {
    {Place::Documents, u"Lumeric.Tvc", u"Thumbnails", attachToDocument, useSeveralColumns},
    {Place::Image, u"Lumeric.Ivc", u"Image Viewer", attachToDocument},
};

// Passes on what the control has to say about its commands.
class StatusListener : public platform::Object<ICmnVisualUIHelperCallback> {
public:
    explicit StatusListener(Pane::StatusLine show) : show(std::move(show)) {}
    HRESULT SetMessageString(BSTR text) override {
        show(text ? text : u"");
        return S_OK;
    }
    HRESULT SetHelp(VARIANT_BOOL context, LONG id) override { return S_OK; }
    HRESULT SetToolTip(LONG id, BSTR* tip) override { return S_OK; }
    HRESULT EnterModal(VARIANT_BOOL* cancel) override { return S_OK; }
    HRESULT LeaveModal() override { return S_OK; }

private:
    const Pane::StatusLine show;
};

} // namespace

std::span<const PaneRow> PaneRows() { return paneRows; }

bool Pane::createFromSettings() {
    const std::vector<uint8_t> saved = ReadBytesSetting(row.className);
    return !saved.empty() &&
           SUCCEEDED(window.CreateControlEx(row.className, platform::makeStream(saved), nullptr, &control));
}

bool Pane::Open(HWND parent, IHDocument* document, StatusLine showStatus) {
    window.Create(parent, nullptr, nullptr, WS_CHILD | WS_VISIBLE | WS_CLIPCHILDREN);
    if (!createFromSettings()) {
        if (FAILED(window.CreateControlEx(row.className, nullptr, nullptr, &control)))
            return false;
        if (row.firstSettings)
            row.firstSettings(control);
    }
    commands = control.p;
    const CComPtr<IUnknown> listener = new StatusListener(std::move(showStatus));
    AtlAdvise(control, listener, __uuidof(ICmnVisualUIHelperCallback),
              &listenerCookie); // not every control has them
    return SUCCEEDED(row.attach(control, document));
}

void SaveControl(LPCWSTR setting, IUnknown* control) {
    const CComPtr<IStream> stream = platform::makeStream();
    if (const CComQIPtr<IPersistStreamInit> properties = control;
        properties && SUCCEEDED(properties->Save(stream, TRUE)))
        WriteBytesSetting(setting, platform::contents(stream));
}

void Pane::Close() {
    SaveControl(row.className, control);
    if (listenerCookie)
        AtlUnadvise(control, __uuidof(ICmnVisualUIHelperCallback), std::exchange(listenerCookie, 0));
    commands.Release();
    control.Release();
    window.DestroyWindow();
}

void Pane::ShowProperties() { ShowPropertyPages(window.GetTopLevelWindow(), row.title, control); }

void ShowPropertyPages(HWND owner, LPCWSTR title, IUnknown* control) {
    const CComQIPtr<ISpecifyPropertyPages> source = control;
    CAUUID pages{};
    if (!source || FAILED(source->GetPages(&pages)))
        return;
    OleCreatePropertyFrame(owner, 0, 0, title, 1, &control, pages.cElems, pages.pElems, 0, 0, nullptr);
    CoTaskMemFree(pages.pElems);
}
