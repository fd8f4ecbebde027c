#include "sample/OpenDocuments.h"

#include "platform/com/Connect.h"
#include "platform/com/Streams.h"
#include "platform/dialogs/MessageBox.h"
#include "platform/gdi/Draw.h"
#include "platform/user/Drawing.h"
#include "platform/user/System.h"
#include "sample/Panes.h"
#include "sample/Settings.h"

namespace {

constexpr LPCWSTR thumbnailsSetting = u"Lumeric.Tvc";

bool hasUnsavedWork(IHDocument* document) {
    const store::Document& data = StoreOf(document)->data;
    return data.modified && data.count() > 0;
}

// How much of the highlight colour a header has, in percent.
int tintOf(UINT state) {
    switch (state) {
    case CDIS_CHECKED:
        return 45;
    case CDIS_FOCUS: // flashing
        return 60;
    case CDIS_SELECTED:
        return 28;
    case CDIS_HOT:
        return 15;
    default:
        return 0;
    }
}

void drawGlyph(HDC context, const RECT& button, bool closes) {
    const int x = (button.left + button.right) / 2, y = (button.top + button.bottom) / 2;
    for (int i = -3; i <= 3; ++i) {
        const auto dot = [&](int down) {
            platform::fill(context, {x + i - 1, y + down, x + i + 1, y + down + 1},
                           GetSysColor(COLOR_BTNTEXT));
        };
        if (closes)
            dot(i), dot(-i);
        else
            dot(1 - std::abs(i));
    }
}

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
    HRESULT DocumentTitleChanged(LONG index, IDispatch* document, BSTR title) override { return S_OK; }
    HRESULT RegisterDocument(BSTR workingFile) override { return S_OK; }
    HRESULT UnregisterDocument(BSTR workingFile) override { return S_OK; }

private:
    OpenDocuments& owner;
};

void OpenDocuments::Connect(CAxWindow host, std::function<void()> activated) {
    onActivated = std::move(activated);
    host.QueryControl(&control);
    window.SubclassWindow(host);
    AtlAdvise(control, CComPtr<IUnknown>(new Listener(*this)), IID_IDvcEvents, &listenerCookie);
    loadThumbnailProperties();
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
        return session.NewDocument();
    loadThumbnailProperties();
    if (active == session.document)
        return;
    session.Follow(active);
    onActivated();
}

// ---- opening and closing ----

// The document view closes the empty document again if the person cancels.
void OpenDocuments::Open() {
    if (session.HasPages())
        session.NewDocument();
    session.Run(STEP_OPEN, PAGES_ALL);
}

void OpenDocuments::Close(IHDocument* document) {
    const CComPtr<IHDocument> closing(document);
    if (mayDrop({closing}, u"Close without saving?"))
        control->Remove(CComVariant(static_cast<IDispatch*>(closing.p)), VARIANT_TRUE);
}

bool OpenDocuments::MayQuit() { return mayDrop(session.Documents(), u"Quit without saving?"); }

bool OpenDocuments::mayDrop(const std::vector<CComPtr<IHDocument>>& documents, LPCWSTR question) {
    std::u16string titles;
    for (const auto& document : documents)
        if (hasUnsavedWork(document))
            titles += u"    " + StoreOf(document)->data.title + u"\n";
    const std::u16string text = u"There are unsaved changes in:\n\n" + titles + u"\n" + question;
    if (!titles.empty() && MessageBoxW(window.GetTopLevelWindow(), text.c_str(), u"Lumeric",
                                       MB_YESNO | MB_ICONEXCLAMATION | MB_DEFBUTTON2) != IDYES)
        return false;
    for (const auto& document : documents) {
        if (CComPtr<IWFHandler> workflow; SUCCEEDED(document->GetWorkflowHost(&workflow)))
            workflow->Stop();
        StoreOf(document)->data.modified = false; // or the pages would be kept in the working file
    }
    return true;
}

// ---- the thumbnails of each document ----

void OpenDocuments::loadThumbnailProperties() {
    const std::vector<uint8_t> saved = ReadBytesSetting(thumbnailsSetting);
    if (CComPtr<ITvc> thumbnails; !saved.empty() && SUCCEEDED(control->get_ThumbnailView(&thumbnails)))
        CComQIPtr<IPersistStreamInit>(thumbnails)->Load(platform::makeStream(saved));
}

void OpenDocuments::ShowThumbnailProperties() {
    CComPtr<ITvc> thumbnails;
    if (FAILED(control->get_ThumbnailView(&thumbnails)))
        return;
    ShowPropertyPages(window.GetTopLevelWindow(), u"Thumbnails", thumbnails);
    const CComPtr<IStream> stream = platform::makeStream();
    if (SUCCEEDED(CComQIPtr<IPersistStreamInit>(thumbnails)->Save(stream, TRUE)))
        WriteBytesSetting(thumbnailsSetting, platform::contents(stream));
}

// ---- headers ----

LRESULT OpenDocuments::OnCustomDraw(int, NMHDR* notification, BOOL&) {
    const NMCUSTOMDRAW& draw = *reinterpret_cast<const NMCUSTOMDRAW*>(notification);
    if (draw.dwItemSpec == DVC_IS_PANE)
        return CDRF_DODEFAULT;
    const bool isTitle = draw.dwItemSpec == DVC_IS_SELECT;
    RECT face = draw.rc;
    --face.bottom;
    if (isTitle || draw.uItemState != CDIS_DEFAULT) // a button at rest lies on its header
        platform::fill(draw.hdc, face,
                       platform::mixed(GetSysColor(COLOR_BTNFACE), GetSysColor(COLOR_HIGHLIGHT),
                                       tintOf(draw.uItemState)));
    platform::fill(draw.hdc, {face.left, face.bottom, face.right, draw.rc.bottom},
                   GetSysColor(COLOR_BTNSHADOW));
    if (!isTitle)
        drawGlyph(draw.hdc, face, draw.dwItemSpec == DVC_IS_CLOSE);
    return CDRF_SKIPDEFAULT;
}
