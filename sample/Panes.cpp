#include "sample/Panes.h"

#include "controls/docmanager/documentview/DvcTypes.h"
#include "controls/docmanager/pagelist/DmcTypes.h"
#include "controls/workflow/bar/WbcTypes.h"
#include "editor/control/TecTypes.h"
#include "platform/com/Connect.h"
#include "platform/com/Streams.h"
#include "sample/Settings.h"

namespace {

HRESULT attachToDocument(IUnknown* control, IHDocument* document) {
    const CComQIPtr<ICmnVisual> visual = control;
    return visual ? visual->Int_Attach(document) : E_NOINTERFACE;
}

// The document view shows all documents of the application, and knows by itself which is active.
HRESULT attachToApplication(IUnknown* control, IHDocument* document) {
    CComPtr<IHApplication> application;
    const HRESULT result = document->GetOwner(&application);
    return FAILED(result) ? result : CComQIPtr<IDvc>(control)->Attach(application);
}

// The figures of recognition and the note, wide enough for their titles. The states are in the first column.
void chooseColumns(IUnknown* control) {
    const CComQIPtr<IDmc> list = control;
    for (const auto show :
         {&IDmc::put_ShowWordsPerMinute, &IDmc::put_ShowAcquisitionTime, &IDmc::put_ShowImageResolution,
          &IDmc::put_ShowImageSize, &IDmc::put_ShowImageType, &IDmc::put_ShowRecognized,
          &IDmc::put_ShowModified, &IDmc::put_ShowProofed, &IDmc::put_ShowSaved, &IDmc::put_ShowPending})
        (list.p->*show)(VARIANT_FALSE);
    const std::pair<HRESULT (IDmc::*)(LONG), LONG> widths[] = {
        {&IDmc::put_WidthStatus, 90},
        {&IDmc::put_WidthCharacters, 76},
        {&IDmc::put_WidthSuspectWords, 96},
        {&IDmc::put_WidthRejectChar, 122},
        {&IDmc::put_WidthWords, 52},
        {&IDmc::put_WidthAccuracy, 66},
        {&IDmc::put_WidthRecognitionTime, 108},
        {&IDmc::put_WidthImageSource, 110},
        {&IDmc::put_WidthNote, 130},
        {&IDmc::put_WidthBookmarked, 84},
    };
    for (const auto& [put, width] : widths)
        (list.p->*put)(width);
    CComQIPtr<IHDmc>(control)->SetColumnFlags();
}

void widenButtons(IUnknown* control) { CComQIPtr<IWbc>(control)->AdviseSize(780, 0); }

// The editor doesn't keep these between sessions.
HRESULT attachEditor(IUnknown* control, IHDocument* document) {
    const CComQIPtr<ITec> editor = control;
    editor->put_EnableRedactDocumentDialog(VARIANT_TRUE);
    editor->put_EnableProofReadDoneDialog(VARIANT_TRUE);
    return editor->Attach(document);
}

void fitEditorToItsPlace(IUnknown* control) {
    const CComQIPtr<ITec> editor = control;
    editor->put_Zoom(TEC_ZOOM_PAGEWIDTH);
    editor->put_CharacterMapVisible(VARIANT_FALSE);
}

const PaneRow paneRows[] = {
    {Place::Documents, u"Lumeric.Dvc", u"Thumbnails", attachToApplication},
    {Place::Image, u"Lumeric.Ivc", u"Image Viewer", attachToDocument},
    {Place::Text, u"Lumeric.Tec", u"Text Editor", attachEditor, fitEditorToItsPlace},
    {Place::PageList, u"Lumeric.Dmc", u"Page List", attachToDocument, chooseColumns},
    {Place::WorkflowBar, u"Lumeric.Wbc", u"Workflow Bar", attachToDocument, widenButtons},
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
