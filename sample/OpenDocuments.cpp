#include "sample/OpenDocuments.h"

#include "platform/com/Connect.h"
#include "platform/core/Translation.h"
#include "platform/dialogs/CommonDialog.h"
#include "sample/Dialogs.h"
#include "sample/Saving.h"
#include "sample/Settings.h"
#include "toolkit/framework/workflow/FileDialogs.h"

#include <algorithm>

namespace {

constexpr LPCWSTR thumbnailsSetting = u"Lumeric.Tvc";

} // namespace

class OpenDocuments::Listener : public platform::Object<IDvcEvents> {
public:
    explicit Listener(OpenDocuments& owner) : owner(owner) {}

    HRESULT ActiveDocumentChanged(LONG index, IDispatch* document) override {
        return owner.activated(document), S_OK;
    }
    HRESULT CloseDocument(LONG index, IDispatch* document) override {
        return owner.Close(CComQIPtr<IHDocument>(document)), S_OK;
    }
    HRESULT DocumentTitleChanged(LONG index, IDispatch* document, BSTR title) override {
        return owner.onRenamed(), S_OK;
    }
    HRESULT RegisterDocument(BSTR workingFile) override { return S_OK; }
    HRESULT UnregisterDocument(BSTR workingFile) override { return S_OK; }

private:
    OpenDocuments& owner;
};

void OpenDocuments::Connect(CAxWindow host, std::function<void()> activated, std::function<void()> renamed) {
    onRenamed = std::move(renamed);
    onActivated = std::move(activated);
    host.QueryControl(&control);
    window.SubclassWindow(host);
    AtlAdvise(control, CComPtr<IUnknown>(new Listener(*this)), IID_IDvcEvents, &listenerCookie);
    LoadControl(thumbnailsSetting, thumbnails());
}

void OpenDocuments::Disconnect() {
    if (!control)
        return;
    AtlUnadvise(control, IID_IDvcEvents, listenerCookie);
    window.UnsubclassWindow();
    std::exchange(control, nullptr)->Detach(VARIANT_FALSE);
}

void OpenDocuments::activated(IDispatch* document) {
    const CComQIPtr<IHDocument> active(document);
    if (!active)
        return New();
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
                                        std::u16string(u"|*.kwy;*.png;*.jpg;*.jpeg;*.tif;*.tiff;*.bmp|"),
                              .flags = OFN_ALLOWMULTISELECT};
    const std::vector<std::u16string> paths = HM::askForFiles(question);
    if (paths.empty())
        return;
    for (const auto& document : session.Documents())
        if (paths == std::vector{StoreOf(document)->data.file}) {
            document->put_Active(VARIANT_TRUE);
            return;
        }
    if (session.HasPages() || session.IsRunning())
        New();
    session.Load(paths, EXECUTE);
}

void OpenDocuments::Close(IHDocument* document) {
    const CComPtr<IHDocument> closing(document);
    if (!MayDrop(window.GetTopLevelWindow(), closing))
        return;
    GiveUp(closing);
    control->Remove(CComVariant(static_cast<IDispatch*>(closing.p)), VARIANT_TRUE);
}

// No document is given up before all are decided, since the person may still cancel.
bool OpenDocuments::MayQuit() {
    const auto documents = session.Documents();
    const auto mayDrop = [&](IHDocument* document) { return MayDrop(window.GetTopLevelWindow(), document); };
    if (!std::ranges::all_of(documents, mayDrop))
        return false;
    std::ranges::for_each(documents, GiveUp);
    return true;
}

// ---- the thumbnails of each document ----

CComPtr<ITvc> OpenDocuments::thumbnails() const {
    CComPtr<ITvc> active;
    control->get_ThumbnailView(&active);
    return active;
}

void OpenDocuments::ShowThumbnailProperties() {
    ShowPropertyPages(window.GetTopLevelWindow(), platform::tr(u"Thumbnails"), thumbnails());
    SaveControl(thumbnailsSetting, thumbnails());
}
