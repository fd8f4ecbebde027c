/*
 * Opens, closes and switches documents, and keeps the session on the one that the control shows as
 * active. The control's events reach the Listener, which hands them to activated, Close or the
 * rename callback. Files are loaded into the active document if it is empty and idle, otherwise
 * into a new one; when that one's workflow ends, a posted message brings OnOpened to drop it if it
 * got no pages. Connect has to come before all of this, and Disconnect ends the events while the
 * object is still there.
 */
#include "sample/OpenDocuments.h"

#include "platform/com/Connect.h"
#include "platform/core/Translation.h"
#include "platform/dialogs/CommonDialog.h"
#include "sample/Dialogs.h"
#include "sample/DocumentEvents.h"
#include "sample/Saving.h"
#include "sample/Settings.h"
#include "toolkit/framework/workflow/FileDialogs.h"
#include "toolkit/host/Documents.h"
#include "toolkit/host/Hosting.h"

#include <algorithm>
#include <set>

namespace {

constexpr LPCWSTR thumbnailsSetting = u"Lumeric.Tvc";
constexpr char openingName[] = "OpenDocuments"; // of what listens to the document

} // namespace

// One object hears both the control and the application's documents. It refers to its owner
// without keeping it alive, so both connections must be ended before the owner goes.
class OpenDocuments::Listener : public platform::Object<IDvcEvents, IDocumentsEvents> {
public:
    explicit Listener(OpenDocuments& owner) : owner(owner) {}

    HRESULT ActiveDocumentChanged(LONG index, IDispatch* document) override {
        return owner.activated(document), S_OK;
    }
    // The event is taken as a request: the document stays if the person cancels in Close.
    HRESULT CloseDocument(LONG index, IDispatch* document) override {
        return owner.Close(CComQIPtr<IHDocument>(document)), S_OK;
    }
    HRESULT DocumentTitleChanged(LONG index, IDispatch* document, BSTR title) override {
        return owner.onRenamed(), S_OK;
    }
    HRESULT RegisterDocument(BSTR workingFile) override { return S_OK; }
    HRESULT UnregisterDocument(BSTR workingFile) override { return S_OK; }

    HRESULT DocumentAdded(IDispatch* document) override { return S_OK; }
    HRESULT DocumentClosed(IDispatch* document) override { return S_OK; }
    HRESULT FlashDocument(IDispatch* document) override { return S_OK; }
    HRESULT DocumentRenamed(IDispatch* document, BSTR title) override { return owner.onRenamed(), S_OK; }
    HRESULT DocumentDeactivated(IDispatch* document) override { return S_OK; }
    HRESULT DocumentActivated(IDispatch* document) override { return S_OK; }

private:
    OpenDocuments& owner;
};

void OpenDocuments::Connect(CAxWindow host, std::function<void()> activated, std::function<void()> renamed) {
    // The callbacks are set before the connections are made, since an event may need them from
    // then on.
    onRenamed = std::move(renamed);
    onActivated = std::move(activated);
    host.QueryControl(&control);
    // Messages to the control's window now pass through this object, which is how the posted
    // openedMessage gets to OnOpened.
    window.SubclassWindow(host);
    // The listener has two interfaces, so the way to IUnknown has to be named; it goes through
    // IDvcEvents.
    const CComPtr<IUnknown> listener = CComPtr<IDvcEvents>(new Listener(*this)).p;
    AtlAdvise(control, listener, IID_IDvcEvents, &listenerCookie);
    AtlAdvise(session.application, listener, IID_IDocumentsEvents, &renamesCookie);
    LoadControl(thumbnailsSetting, thumbnails());
}

void OpenDocuments::Disconnect() {
    // Nothing was connected, or it has been disconnected already, so a second call does no harm.
    if (!control)
        return;
    AtlUnadvise(control, IID_IDvcEvents, listenerCookie);
    AtlUnadvise(session.application, IID_IDocumentsEvents, renamesCookie);
    window.UnsubclassWindow();
    std::exchange(control, nullptr)->Detach(VARIANT_FALSE);
}

void OpenDocuments::activated(IDispatch* document) {
    const CComQIPtr<IHDocument> active(document);
    // No document is active any more, for instance after the last was closed; a new one takes its
    // place.
    if (!active)
        return New();
    // This comes before the comparison, so the thumbnails also get their settings when the session
    // already has this document.
    LoadControl(thumbnailsSetting, thumbnails());
    if (active == session.document)
        return;
    session.Follow(active);
    onActivated();
}

// ---- opening and closing ----

void OpenDocuments::New() {
    session.NewDocument();
    onRenamed();
}

void OpenDocuments::Open() {
    HM::FileQuestion question{.owner = window.GetTopLevelWindow(),
                              .title = platform::tr(u"Open Document"),
                              .filter = platform::tr(u"Documents and pictures") +
                                        std::u16string(u"|*.kwy;*.png;*.jpg;*.jpeg;*.tif;*.tiff;*.bmp|") +
                                        platform::tr(u"Documents (*.kwy)|*.kwy|All files|*|"),
                              .extension = HM::DOCUMENT_EXTENSION + 1,
                              .flags = OFN_ALLOWMULTISELECT};
    if (const std::vector<std::u16string> paths = HM::askForFiles(question); !paths.empty())
        Open(paths);
}

void OpenDocuments::Open(std::vector<std::u16string> paths) {
    // Each document file is opened by itself, while all pictures go into one document together, in
    // their given order. From b.png, a.kwy and c.tif, a.kwy is opened first, then b.png with
    // c.tif.
    const auto pictures = std::stable_partition(paths.begin(), paths.end(), IsDocumentFile);
    for (auto document = paths.begin(); document != pictures; ++document)
        openAsOne({*document});
    if (pictures != paths.end())
        openAsOne({pictures, paths.end()});
}

void OpenDocuments::openAsOne(const std::vector<std::u16string>& paths) {
    // Only a single path can match, as a document has one file. It is then shown and not loaded
    // twice.
    for (const auto& document : session.Documents())
        if (paths == std::vector{StoreOf(document)->data.file}) {
            document->put_Active(VARIANT_TRUE);
            if (StoreOf(document)->data.count() > 0)
                return;
        } // without pages, since they were deleted, it is filled from its file again
    // An empty, idle document is filled in place. It is not watched, so it stays even if nothing
    // could be loaded.
    if (session.HasPages() || session.IsRunning()) {
        const CComPtr<IHDocument> former = session.document;
        New();
        watchOpening(former);
    }
    session.Load(paths, EXECUTE);
}

// The active document was made to open files in.
void OpenDocuments::watchOpening(IHDocument* former) {
    const auto model = StoreOf(session.document);
    // The entry and the listener are made before Load is called, so the end of the workflow can't
    // be missed. The listener copies the handle and the id and only posts, so the document is not
    // removed in the middle of its own notification.
    openings[model->data.id] = former;
    Listen(*model, openingName, HM::ESN_WFPROC, HM::EN_WFPROCEND,
           [window = HWND(window), id = model->data.id] { PostMessageW(window, openedMessage, 0, id); });
}

// Without any page it has no use, and the person goes on with the former one.
LRESULT OpenDocuments::OnOpened(UINT, WPARAM, LPARAM id, BOOL&) {
    const CComPtr<IHDocument> former = std::exchange(openings[LONG(id)], nullptr);
    openings.erase(LONG(id));
    // The document is looked up by its id because it may have been closed before the message
    // arrived.
    const auto documents = session.Documents();
    const auto made = std::ranges::find(documents, LONG(id),
                                        [](const auto& document) { return StoreOf(document)->data.id; });
    if (made == documents.end())
        return 0;
    StopListening(*StoreOf(*made), openingName);
    if (StoreOf(*made)->data.count() > 0)
        return 0;
    // The former document is shown only if it is still open and the person has not gone to another
    // one meanwhile.
    if (*made == session.document && std::ranges::count(documents, former) > 0)
        former->put_Active(VARIANT_TRUE);
    control->Remove(CComVariant(static_cast<IDispatch*>(made->p)), VARIANT_TRUE);
    return 0;
}

void OpenDocuments::Close(IHDocument* document) {
    // The caller may pass the session's own pointer, which can change during the questions or the
    // removal. This reference keeps the document until the end.
    const CComPtr<IHDocument> closing(document);
    if (!MayDrop(window.GetTopLevelWindow(), closing))
        return;
    GiveUp(window.GetTopLevelWindow(), closing);
    control->Remove(CComVariant(static_cast<IDispatch*>(closing.p)), VARIANT_TRUE);
}

// No document is given up before all are decided, since the person may still cancel. While one is asked
// about, a scan may bring pages into another that had nothing to save.
bool OpenDocuments::MayQuit() {
    const HWND owner = window.GetTopLevelWindow();
    const auto documents = session.Documents();
    std::set<IHDocument*> dropped;
    const auto isDecided = [&](IHDocument* document) {
        return dropped.contains(document) || !HasUnsavedChanges(document);
    };
    // Given B without changes and then A with some, B passes and A is asked about. If a scan fills
    // B meanwhile, the check at the end fails, and the second round asks about B only. A document
    // that was saved is not put in the set, so later changes are asked about again.
    do
        for (const auto& document : documents) {
            if (!dropped.contains(document) && !MayDrop(owner, document))
                return false;
            if (HasUnsavedChanges(document))
                dropped.insert(document);
        }
    while (!std::ranges::all_of(documents, isDecided));
    for (const auto& document : documents)
        GiveUp(owner, document);
    return true;
}

// ---- the thumbnails of each document ----

CComPtr<ITvc> OpenDocuments::thumbnails() const {
    CComPtr<ITvc> active;
    // Asked for each time, since another document's thumbnails may be active by now.
    control->get_ThumbnailView(&active);
    return active;
}

void OpenDocuments::ShowThumbnailProperties() {
    ShowPropertyPages(window.GetTopLevelWindow(), platform::tr(u"Thumbnails"), thumbnails());
    // Saved under the name that activated loads from, so the next document that is shown takes
    // over these properties.
    SaveControl(thumbnailsSetting, thumbnails());
}
