/*
 * Drives each control of the main window through a table row of function pointers, so that Pane
 * needs no knowledge of a particular control. Create loads the saved properties or else applies
 * the row's first settings, Open attaches a document and then runs what has to follow that, and
 * Close saves the properties and lets the control go. The calls have to come in this order, as the
 * row's functions use the control without testing it. Column widths are converted in Open and back
 * in Close, so that the saved ones hold for the usual screen.
 */
#include "sample/Panes.h"

#include "controls/docmanager/documentview/DvcTypes.h"
#include "controls/docmanager/pagelist/DmcTypes.h"
#include "controls/imageviewer/IvcTypes.h"
#include "controls/workflow/bar/WbcTypes.h"
#include "editor/control/RestoreEditor.h"
#include "editor/control/TecTypes.h"
#include "platform/com/Connect.h"
#include "platform/core/Machine.h"
#include "platform/core/Translation.h"
#include "platform/user/Window.h"
#include "platform/widgets/Header.h"
#include "platform/widgets/ListView.h"
#include "sample/Dialogs.h"
#include "sample/Settings.h"

using platform::translatable;

namespace {

// A control without ICmnVisual gives E_NOINTERFACE, which Pane::Open reports as a failure.
HRESULT attachToDocument(IUnknown* control, IHDocument* document) {
    const CComQIPtr<ICmnVisual> visual = control;
    return visual ? visual->Int_Attach(document) : E_NOINTERFACE;
}

// ---- the widths of the page list's columns, which are kept as on the usual screen ----

void changeWidths(IUnknown* control, int (*change)(int pixels)) {
    const CComQIPtr<IDmc> list = control;
    // The width properties have consecutive ids, so the loop reaches the optional columns without
    // naming them. It converts whatever is there at the moment, so the two directions have to
    // alternate: where onThisScreen doubles, 76 becomes 152, and a second call without the way
    // back would make it 304.
    for (DISPID id = DISPID_DMC_WIDTH; id < DISPID_DMC_WIDTH + DMC_OPTIONALCOLUMNS; ++id) {
        CComVariant width;
        platform::getProperty(list, id, &width);
        platform::putProperty(list, id, CComVariant(LONG(change(width.lVal))));
    }
}

// The width of the Page column is no property of the list.
constexpr LPCWSTR pageColumnSetting = u"PageColumnWidth";

// Takes the first child of the control's window for the list view. The result is null when the
// control can't name its window.
HWND listIn(IUnknown* control) {
    HWND window = nullptr;
    return SUCCEEDED(CComQIPtr<IOleInPlaceObject>(control)->GetWindow(&window)) ? GetWindow(window, GW_CHILD)
                                                                                : nullptr;
}

void restoreColumns(IUnknown* control) {
    changeWidths(control, platform::onThisScreen);
    CComQIPtr<IHDmc>(control)->SetColumnFlags();
    // As if a person had dragged it: the list then keeps it for all documents.
    constexpr int usualWidth = 100;
    const HWND list = listIn(control);
    SendMessageW(list, LVM_SETCOLUMNWIDTH, 0,
                 platform::onThisScreen(ReadSetting(pageColumnSetting, usualWidth)));
    // This is the message that the header itself sends when a drag ends. The fields that aren't
    // filled stay zero, so the item is column 0, the Page column whose width was set just before.
    NMHEADERW dragged{};
    dragged.hdr.hwndFrom = reinterpret_cast<HWND>(SendMessageW(list, LVM_GETHEADER, 0, 0));
    dragged.hdr.code = HDN_ENDTRACKW;
    SendMessageW(list, WM_NOTIFY, 0, reinterpret_cast<LPARAM>(&dragged));
}

void keepColumns(IUnknown* control) {
    // Converts the live properties, so it has to run before they are saved; afterwards the control
    // is only fit for closing.
    changeWidths(control, platform::onUsualScreen);
    // A width of 0 is also what a failed message returns. The setting then keeps its former value.
    if (const LRESULT width = SendMessageW(listIn(control), LVM_GETCOLUMNWIDTH, 0, 0))
        WriteSetting(pageColumnSetting, platform::onUsualScreen(int(width)));
}

// The document view shows all documents of the application, and knows by itself which is active.
HRESULT attachToApplication(IUnknown* control, IHDocument* document) {
    CComPtr<IHApplication> application;
    const HRESULT result = document->GetOwner(&application);
    return FAILED(result) ? result : CComQIPtr<IDvc>(control)->Attach(application);
}

// The figures of recognition and the note; the states are in the first column. Every column is wide enough
// for its title in all languages, on the usual screen.
void chooseColumns(IUnknown* control) {
    const CComQIPtr<IDmc> list = control;
    for (const auto show :
         {&IDmc::put_ShowWordsPerMinute, &IDmc::put_ShowRecognitionTime, &IDmc::put_ShowAcquisitionTime,
          &IDmc::put_ShowImageResolution, &IDmc::put_ShowImageSize, &IDmc::put_ShowImageType,
          &IDmc::put_ShowRecognized, &IDmc::put_ShowModified, &IDmc::put_ShowProofed, &IDmc::put_ShowSaved,
          &IDmc::put_ShowPending})
        (list.p->*show)(VARIANT_FALSE);
    // Hidden columns get a width, too, so that they fit once somebody shows them. The numbers are
    // for the usual screen: this runs in Create, and restoreColumns converts them in Open just
    // like saved ones.
    const std::pair<HRESULT (IDmc::*)(LONG), LONG> widths[] = {
        {&IDmc::put_WidthStatus, 150},         {&IDmc::put_WidthCharacters, 76},
        {&IDmc::put_WidthSuspectWords, 110},   {&IDmc::put_WidthRejectChar, 126},
        {&IDmc::put_WidthWords, 56},           {&IDmc::put_WidthAccuracy, 90},
        {&IDmc::put_WidthWordsPerMinute, 110}, {&IDmc::put_WidthRecognitionTime, 138},
        {&IDmc::put_WidthImageSource, 130},    {&IDmc::put_WidthAcquisitionTime, 118},
        {&IDmc::put_WidthImageResolution, 74}, {&IDmc::put_WidthImageSize, 120},
        {&IDmc::put_WidthImageType, 100},      {&IDmc::put_WidthNote, 130},
        {&IDmc::put_WidthRecognized, 76},      {&IDmc::put_WidthModified, 64},
        {&IDmc::put_WidthProofed, 68},         {&IDmc::put_WidthSaved, 72},
        {&IDmc::put_WidthPending, 72},         {&IDmc::put_WidthBookmarked, 84},
    };
    for (const auto& [put, width] : widths)
        (list.p->*put)(width);
}

// For the longest label of all languages.
void widenButtons(IUnknown* control) { CComQIPtr<IWbc>(control)->AdviseSize(platform::onThisScreen(880), 0); }

// The editor doesn't keep these between sessions.
HRESULT attachEditor(IUnknown* control, IHDocument* document) {
    const CComQIPtr<ITec> editor = control;
    editor->put_EnableRedactDocumentDialog(VARIANT_TRUE);
    editor->put_EnableProofReadDoneDialog(VARIANT_TRUE);
    return editor->Attach(document);
}

// Like the editor's counterpart below, this is used as a first setting only, so a zoom that was
// saved isn't overridden at the next start.
void fitViewerToItsPlace(IUnknown* control) {
    const CComQIPtr<IIvc> viewer = control;
    viewer->put_Zoom(IVC_FIT_HORZ);
}

void fitEditorToItsPlace(IUnknown* control) {
    const CComQIPtr<ITec> editor = control;
    editor->put_Zoom(TEC_ZOOM_PAGEWIDTH);
    editor->put_CharacterMapVisible(VARIANT_FALSE);
}

void restoreEditor(IUnknown* control) {
    // Asks for the saved properties once more, as createFromSettings has already given its stream
    // to CreateControlEx. Without any, the editor stays as it is.
    if (const CComPtr<IStream> saved = SavedProperties(u"Lumeric.Tec"))
        RestoreEditor(CComQIPtr<ITec>(control), saved);
}

// The function pointers are given by position: attach, firstSettings, restore, opened, closing.
// The page list therefore needs a nullptr for restore, and the workflow bar names widenButtons
// twice so that it runs with and without saved properties.
const PaneRow paneRows[] = {
    {Place::Documents, u"Lumeric.Dvc", translatable(u"Thumbnails"), attachToApplication},
    {Place::Image, u"Lumeric.Ivc", translatable(u"Image Viewer"), attachToDocument, fitViewerToItsPlace},
    {Place::Text, u"Lumeric.Tec", translatable(u"Text Editor"), attachEditor, fitEditorToItsPlace,
     restoreEditor},
    {Place::PageList, u"Lumeric.Dmc", translatable(u"Page List"), attachToDocument, chooseColumns, nullptr,
     restoreColumns, keepColumns},
    {Place::WorkflowBar, u"Lumeric.Wbc", translatable(u"Workflow Bar"), attachToDocument, widenButtons,
     widenButtons},
};

// Passes on what the control has to say about its commands.
class StatusListener : public platform::Object<ICmnVisualUIHelperCallback> {
public:
    explicit StatusListener(Pane::StatusLine show) : show(std::move(show)) {}
    // A null BSTR is COM's other form of an empty string; `show` gets a valid pointer in both
    // cases.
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

// False both when nothing was saved and when the control couldn't be created from it. Create then
// treats the two alike.
bool Pane::createFromSettings() {
    const CComPtr<IStream> saved = SavedProperties(row.className);
    return saved && SUCCEEDED(window.CreateControlEx(row.className, saved, nullptr, &control));
}

bool Pane::Create(HWND parent, StatusLine showStatus) {
    window.Create(parent, nullptr, nullptr, WS_CHILD | WS_VISIBLE | WS_CLIPCHILDREN | WS_CLIPSIBLINGS);
    if (createFromSettings()) {
        if (row.restore)
            row.restore(control);
    } else {
        // Second attempt, without a stream, so that unusable saved properties cost the person the
        // settings but not the control. The first settings follow as on a first start.
        if (FAILED(window.CreateControlEx(row.className, nullptr, nullptr, &control)))
            return false;
        if (row.firstSettings)
            row.firstSettings(control);
    }
    commands = control.p;
    // The connection holds its own reference, so the listener lives on after this pointer is gone,
    // until Close ends the connection. Where there is none, the cookie stays 0 and Close skips
    // that step.
    const CComPtr<IUnknown> listener = new StatusListener(std::move(showStatus));
    // Fails for a control that has no status texts.
    AtlAdvise(control, listener, __uuidof(ICmnVisualUIHelperCallback), &listenerCookie);
    return true;
}

// `opened` runs here and not in Attach, which is called for later documents. Otherwise each change
// of document would convert the column widths again.
bool Pane::Open(IHDocument* document) {
    const bool attached = SUCCEEDED(row.attach(control, document));
    if (attached && row.opened)
        row.opened(control);
    return attached;
}

// The order matters. `closing` first brings the properties into the form in which they are kept;
// if they were saved before it, widths for this screen would be converted once more at the next
// start. Then the listener is disconnected while the control still exists, and both references are
// released before the window goes.
void Pane::Close() {
    if (row.closing)
        row.closing(control);
    SaveControl(row.className, control);
    if (listenerCookie)
        AtlUnadvise(control, __uuidof(ICmnVisualUIHelperCallback), std::exchange(listenerCookie, 0));
    commands.Release();
    control.Release();
    window.DestroyWindow();
}

void Pane::ShowProperties() {
    ShowPropertyPages(window.GetTopLevelWindow(), platform::tr(row.title), control);
}
