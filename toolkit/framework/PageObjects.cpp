/*
 * Presents a document, its pages and their pictures to callers as COM objects. A call typically
 * starts at Document, goes through pageObject to a Page, from there to an Image, and by rendering
 * to a Dib that holds the pixels. The objects read the shared store records and leave changes such
 * as states, notes, pictures and undo to DocumentModel. Document, Page and Image enter their
 * address in the model or record they stand for and clear it when destroyed; that address doesn't
 * keep them alive, while they keep the model and record alive. A Page can outlive its place in the
 * document, and its methods then report failure.
 */
#include "toolkit/framework/PageObjects.h"

#include "platform/core/Text.h"
#include "toolkit/framework/Statistics.h"
#include "toolkit/framework/TextObjects.h"
#include "toolkit/framework/ZoneObjects.h"
#include "toolkit/store/KernelPages.h"
#include "toolkit/support/Calls.h"
#include "toolkit/support/Outputs.h"

#include <algorithm>

namespace HM {
namespace {

using toolkit::give;

// In pixels, for the longer side of the destination: a view of 512 by 300 still counts as small,
// one of 513 by 300 doesn't.
constexpr int largestReusedSide = 512;

// A picture rendered at a size, as drawing functions take it.
class Dib : public platform::Object<IDIB> {
public:
    // The height is entered as a positive number, which in a BITMAPINFOHEADER declares the rows to
    // run from the bottom up. GetBytes has to agree with that.
    explicit Dib(std::shared_ptr<const platform::Surface> pixels) : surface(std::move(pixels)) {
        info.bmiHeader.biSize = sizeof(BITMAPINFOHEADER);
        info.bmiHeader.biWidth = surface->width;
        info.bmiHeader.biHeight = surface->height;
        info.bmiHeader.biPlanes = 1;
        info.bmiHeader.biBitCount = 24;
        info.bmiHeader.biSizeImage = DWORD(surface->size());
    }

    HRESULT GetBytes(const void** bytes) override {
        TOOLKIT_CALL("HM::IDIB::GetBytes");
        // The address points into the surface, not to a copy, so it is good only while the surface
        // lives. This object holds a share in it for that reason.
        return give(bytes, surface->row(surface->height - 1)); // bottom-up
    }
    HRESULT GetBitmapInfo(const BITMAPINFO** target) override { return give(target, &info); }

private:
    const std::shared_ptr<const platform::Surface> surface;
    BITMAPINFO info{};
};

// Holds the picture for which it was made, so its token stays that of this picture even when the
// page has got another one since. Page::SetHPAGE tells the two apart by it.
class EnginePicture : public platform::Object<IEngPage> {
public:
    explicit EnginePicture(std::shared_ptr<store::Picture> picture) : picture(std::move(picture)) {}
    HRESULT GetHPAGE(HPAGE* page) override { return give(page, picture->token()); }

private:
    const std::shared_ptr<store::Picture> picture;
};

// The largest rectangle of the source's proportions in the middle of the destination.
RECT fittedInto(const RECT& destination, int width, int height) {
    // Tries the full width first and falls back to the full height. A source of 100 by 200 in a
    // destination of 200 by 100 would be 400 high, which is too much, so it becomes 50 wide and
    // 100 high, with left at (200 - 50) / 2 = 75. The source's width and height must not be 0, as
    // both serve as divisors; Image::render refuses such sources beforehand.
    const int roomX = destination.right - destination.left, roomY = destination.bottom - destination.top;
    // At least one pixel, or a very flat source would vanish: 1000 by 1 in a width of 100 rounds
    // to a height of 0.
    SIZE size{roomX, std::max(1, MulDiv(roomX, height, width))};
    if (size.cy > roomY)
        size = {std::max(1, MulDiv(roomY, width, height)), roomY};
    const int left = destination.left + (roomX - size.cx) / 2, top = destination.top + (roomY - size.cy) / 2;
    return {left, top, left + size.cx, top + size.cy};
}

// `source` stretched over `covered`, on a white surface of the size of `destination`. What isn't complete is
// made of what is at hand.
std::shared_ptr<const platform::Surface> render(const store::Picture& picture, const RECT& source,
                                                const RECT& destination, RECT covered, bool isComplete) {
    const SIZE size{destination.right - destination.left, destination.bottom - destination.top};
    const RECT whole{0, 0, picture.width(), picture.height()};
    // Small views of whole pages are asked for again with every paint.
    const bool reusable = EqualRect(&source, &whole) && std::max(size.cx, size.cy) <= largestReusedSide;
    // From the caller's coordinates to those of the surface, whose corner is at 0, 0. With a
    // destination that begins at 10, 20, a covered top of 45 becomes 25.
    OffsetRect(&covered, -destination.left, -destination.top);
    // Decided before reuse is considered, so that even a small view of the whole page is sketched
    // while its pixels are incomplete.
    if (!isComplete)
        return picture.sketched(size, covered, source);
    return reusable ? picture.renderedWhole(size, covered) : picture.rendered(size, covered, source);
}

// One picture of a page: the page itself, its black-and-white form or its thumbnail. It looks the
// picture up anew in each call, so an object that a caller has kept shows what the page has now,
// and fails if the page has none. The kind is also the index into the record's imageObjects, so it
// must have been checked before construction, as Page::GetImage does.
class Image : public platform::Object<IImage> {
public:
    Image(std::shared_ptr<DocumentModel> model, store::PageRef page, LONG kind)
        : model(std::move(model)), page(std::move(page)), kind(kind) {
        // The parameter of the same name has been moved from by now, hence this->page.
        this->page->imageObjects[kind] = this;
    }
    // Clears the entry without asking whose it is. That is right as long as there is at most one
    // object per page and kind, which Page::GetImage ensures by looking for a living one first.
    ~Image() override { page->imageObjects[kind] = nullptr; }

    HRESULT GetImageInfo(ImageInfo* info) override {
        TOOLKIT_CALL("HM::IImage::GetImageInfo");
        const auto shown = picture();
        if (!shown)
            return E_FAIL;
        return give(info, {shown->width(), shown->height(), shown->xDpi, shown->yDpi, 0, shown->typeCode()});
    }
    HRESULT GetType(LONG* type) override { return give(type, kind); }
    // Leads to the page's own picture whatever the kind, so the thumbnail's object gives the same
    // token as the page's.
    HRESULT GetHPAGE(IEngPage** object) override {
        if (!page->picture)
            return E_FAIL;
        return CComPtr<IEngPage>(new EnginePicture(page->picture)).CopyTo(object);
    }
    // Without a place for `complete` the view counts as complete, so it is rendered in full and
    // never sketched.
    HRESULT Render(RenderRequest request, IDIB** object) override { return render(request, object, nullptr); }
    HRESULT RenderSoFar(RenderRequest request, IDIB** object, BOOL* complete) override {
        return complete ? render(request, object, complete) : E_POINTER;
    }

private:
    HRESULT render(const RenderRequest& request, IDIB** object, BOOL* complete) const {
        TOOLKIT_CALL("HM::IImage::Render");
        const auto shown = picture();
        const RECT &from = request.source, &to = request.destination;
        if (!shown || from.right <= from.left || from.bottom <= from.top)
            return E_FAIL;
        const RECT covered =
            request.fit ? fittedInto(to, from.right - from.left, from.bottom - from.top) : to;
        // Only the page's own picture, and only for RenderSoFar, can turn out incomplete. The
        // order of the tests matters: an empty area is sorted out before levelFor would have to
        // find a level for it.
        const bool isComplete = !complete || kind != IMG_PAGE || IsRectEmpty(&covered) ||
                                model->hasPixels(page, shown->levelFor(covered, from));
        if (complete)
            *complete = isComplete;
        const auto pixels = HM::render(*shown, from, to, covered, isComplete);
        if (!pixels)
            return E_FAIL;
        // Still in the caller's coordinates, since HM::render shifted only its own copy.
        if (request.covered)
            *request.covered = covered;
        return CComPtr<IDIB>(new Dib(pixels)).CopyTo(object);
    }
    std::shared_ptr<store::Picture> picture() const {
        if (!page->picture)
            return nullptr;
        if (kind == IMG_BLACKWHITE)
            return page->picture->blackWhite();
        if (kind == IMG_PAGE)
            return page->picture;
        // The side is asked of the model each time, so a changed thumbnail size holds for existing
        // objects too.
        return page->picture->thumbnail(model->thumbnailSide());
    }

    const std::shared_ptr<DocumentModel> model;
    const store::PageRef page;
    const LONG kind;
};

// The object of one page record. The record and the model stay alive with it even after the page
// has left the document, so each method first asks gone() and can do so without risk to its own
// members.
class Page : public platform::Object<IPage> {
public:
    Page(std::shared_ptr<DocumentModel> model, store::PageRef page)
        : model(std::move(model)), page(std::move(page)) {
        // Lets pageObject find this object again. As in Image, the parameter is already empty
        // here.
        this->page->frameworkObject = this;
    }
    ~Page() override { page->frameworkObject = nullptr; }

    const std::shared_ptr<DocumentModel> model;
    const store::PageRef page;

    HRESULT GetIndex(LONG* index) override {
        if (gone())
            return E_FAIL;
        const int present = model->data.indexOf(*page);
        return give(index,
                    present >= 0 ? present : page->index); // until all handlers have been told of its removal
    }
    HRESULT GetState(LONG* state) override {
        if (gone())
            return E_FAIL;
        return give(state, page->state);
    }
    // Clears the bits in `mask`, then adds those in `set`. State 0101 with mask 0011 and set 0010
    // gives 0110. Bits of `set` outside the mask are turned on as well.
    HRESULT SetState(LONG set, LONG mask) override { return change((page->state & ~mask) | set); }
    HRESULT IsSelected(BOOL* selected) override {
        if (gone())
            return E_FAIL;
        return give(selected, (page->state & PS_SELECTED) != 0);
    }
    HRESULT Select() override { return change(page->state | PS_SELECTED); }
    HRESULT Unselect() override { return change(page->state & ~PS_SELECTED); }
    HRESULT GetNote(IDSVar** note) override {
        TOOLKIT_CALL("HM::IPage::GetNote");
        return gone() ? E_FAIL : makeValue(page->note).CopyTo(note);
    }
    HRESULT SetNote(const WCHAR* note) override {
        TOOLKIT_CALL("HM::IPage::SetNote");
        if (gone())
            return E_FAIL;
        // A null note empties it.
        model->setNote(*page, note ? note : u"");
        return S_OK;
    }
    HRESULT GetImage(LONG kind, IImage** image) override {
        TOOLKIT_CALL("HM::IPage::GetImage");
        // Besides refusing unknown kinds, this keeps the index into imageObjects within its range.
        if (kind < IMG_BLACKWHITE || kind > IMG_THUMBNAIL)
            return E_INVALIDARG;
        if (gone() || !page->picture)
            return E_FAIL;
        // Taking the entry into a CComPtr adds a reference, so a living object is shared. A new
        // one makes the entry itself in its constructor.
        CComPtr<IImage> object = page->imageObjects[kind];
        if (!object)
            object = new Image(model, page, kind);
        return object.CopyTo(image);
    }
    HRESULT PrepareThumbnail(BOOL* ready) override {
        return gone() || !page->picture ? E_FAIL : give(ready, BOOL(model->hasThumbnail(page)));
    }
    HRESULT GetOrgImgFileName(IDSVar** file, LONG* pictureInFile) override {
        if (gone())
            return E_FAIL;
        const HRESULT result = makeValue(page->sourceFile).CopyTo(file);
        // The number is optional and is written only once the file name has been handed over.
        if (SUCCEEDED(result) && pictureInFile)
            *pictureInFile = page->numberInFile;
        return result;
    }
    HRESULT GetTrainingGuid(GUID* guid) override { return gone() ? E_FAIL : give(guid, page->trainingGuid); }
    HRESULT SetTrainingGuid(REFGUID guid) override {
        if (gone())
            return E_FAIL;
        // Goes straight into the record, as `edited` does, and not through the model like the
        // state or the note.
        page->trainingGuid = guid;
        return S_OK;
    }
    HRESULT GetEdited(LONG* edited) override { return gone() ? E_FAIL : give(edited, page->edited); }
    HRESULT SetEdited(LONG edited) override {
        if (gone())
            return E_FAIL;
        page->edited = edited;
        return S_OK;
    }

    HRESULT GetUserZones(IUserZones** zones) override {
        return gone() ? E_FAIL : makeUserZones({model, page}, false).CopyTo(zones);
    }
    HRESULT GetRecommendedZones(IUserZones** zones) override {
        return gone() ? E_FAIL : makeUserZones({model, page}, true).CopyTo(zones);
    }
    HRESULT PrepareRecommendedZones(BOOL* ready) override {
        return gone() ? E_FAIL : give(ready, BOOL(model->hasRecommendedZones(page)));
    }
    HRESULT GetZoneEditor(IZoneEditor** editor) override {
        return gone() ? E_FAIL : makeZoneEditor({model, page}).CopyTo(editor);
    }

    BOOL Rotate(LONG code) override {
        // The model may fire events while it works, and a handler may let go of the last reference
        // to this object. Since the model and the page are reached through its members, it has to
        // last until the call returns. The other `kept` variables are there for the same reason.
        const CComPtr<IPage> kept = this;
        return !gone() && model->rotate(*page, code);
    }

    HRESULT GetStatistics(IStatistics** statistics) override {
        return gone() ? E_FAIL : makeStatistics(model, page).CopyTo(statistics);
    }
    HRESULT GetEnginePage(IEngineObject** object) override {
        return gone() || !page->text ? E_FAIL : makeEngineObject(page->id).CopyTo(object);
    }
    // Only the index counts, within the text of this page. E_FAIL means that there is no text at
    // all, E_INVALIDARG that the text has no such character.
    HRESULT GetCharacter(LONG, LONG, LONG, LONG index, IUnknown** object) override {
        if (gone() || !page->text)
            return E_FAIL;
        const auto character = makeCharacter(*page->text, index);
        return character ? character.CopyTo(object) : E_INVALIDARG;
    }

    // Edits of a picture that the page no longer has are refused: they would take back a turn or a redaction.
    HRESULT SetHPAGE(IEngPage* edited) override {
        // Takes nothing over: it only confirms that the token is still that of the page's picture.
        // The edits themselves come in through CommitImage.
        HPAGE token = nullptr;
        if (gone() || !page->picture)
            return E_FAIL;
        return edited && SUCCEEDED(edited->GetHPAGE(&token)) && token == page->picture->token()
                   ? S_OK
                   : E_INVALIDARG;
    }
    HRESULT CommitImage() override {
        if (gone() || !page->picture)
            return E_FAIL;
        const CComPtr<IPage> kept = this;
        const auto edited = store::takeEditedPicture(page->picture->token());
        // S_FALSE: no edited picture was waiting under this token, and the page stays as it is.
        if (!edited)
            return S_FALSE;
        model->setPicture(*page, edited);
        return S_OK;
    }

private:
    // The record exists as long as this object does, so it is its link to a document that tells
    // whether the page still belongs to one.
    bool gone() const { return !page->document; }
    HRESULT change(LONG state) {
        if (gone())
            return E_FAIL;
        const CComPtr<IPage> kept = this;
        model->setState(*page, state);
        return S_OK;
    }
};

// A list of pages as it was when asked for. Later changes to the document don't alter its count or
// order, so it may contain pages that have been removed since; their objects then answer with
// failure.
class PageSet : public platform::Object<IPageSet> {
public:
    PageSet(std::shared_ptr<DocumentModel> model, store::PageList pages)
        : model(std::move(model)), pages(std::move(pages)) {}

    HRESULT Count(LONG* count) override { return give(count, LONG(pages.size())); }
    HRESULT GetItem(LONG index, IPage** page, LONG) override {
        if (index < 0 || size_t(index) >= pages.size())
            return E_INVALIDARG;
        return pageObject(*model, pages[size_t(index)]).CopyTo(page);
    }

private:
    const std::shared_ptr<DocumentModel> model;
    const store::PageList pages;
};

// Marks pages that have text as laid out and reports progress through the model's events.
class PageProcessor : public platform::Object<IPageProcessor> {
public:
    explicit PageProcessor(std::shared_ptr<DocumentModel> model) : model(std::move(model)) {}

    HRESULT ProcessPages(LONG pageOrAll, IP<IUnknown>) override {
        const CComPtr<IPageProcessor> kept = this;
        // A copy, because handlers of the events fired below may change the document's own list
        // during the loop.
        store::PageList pages = model->data.pages;
        if (pageOrAll != -1) {
            if (!model->data.at(pageOrAll))
                return E_INVALIDARG;
            pages = {model->data.at(pageOrAll)};
        }
        // Leaves the pages with PS_TEXT but without PS_LAIDOUT. Those without text and those
        // already laid out drop out, so a second run over the same pages finds nothing to do.
        std::erase_if(pages,
                      [](const auto& page) { return (page->state & (PS_TEXT | PS_LAIDOUT)) != PS_TEXT; });
        // Returns before the first event, so that a beginning is announced only when progress and
        // an end will follow.
        if (pages.empty())
            return S_OK;
        model->fire(EN_BEGINPFPROGRESS);
        for (size_t i = 0; i < pages.size(); ++i) {
            model->setState(*pages[i], pages[i]->state | PS_LAIDOUT);
            // Multiplied before dividing, as whole numbers would otherwise give 0 until the last
            // page. Three pages report 33, 66 and 100.
            model->fire(EN_PFPROGRESS, {{EPN_PROGRESSVALUE, LONG((i + 1) * 100 / pages.size())}});
        }
        model->fire(EN_ENDPFPROGRESS);
        return S_OK;
    }

private:
    const std::shared_ptr<DocumentModel> model;
};

// One object serves as document, page list and undo manager. GetPages and GetUndoManager return
// further references to it, so holding any one of the three interfaces keeps all of them alive.
class Document : public platform::Object<IDocument, IPages, IUndoManager> {
public:
    explicit Document(std::shared_ptr<DocumentModel> given) : model(std::move(given)) {
        model->object = this;
    }
    ~Document() override { model->object = nullptr; }

    const std::shared_ptr<DocumentModel> model;

    // IDocument
    HRESULT GetPages(IPages** pages) override { return CComPtr<IPages>(this).CopyTo(pages); }
    HRESULT GetUndoManager(IUndoManager** manager) override {
        return CComPtr<IUndoManager>(this).CopyTo(manager);
    }
    HRESULT GetActivePageNum(LONG* index) override { return give(index, model->data.active); }
    HRESULT SetActivePageNum(LONG index, LONG force) override {
        return model->goTo(index, force != 0) ? S_OK : E_INVALIDARG;
    }
    HRESULT GetPageProcessor(IPageProcessor** processor) override {
        return CComPtr<IPageProcessor>(new PageProcessor(model)).CopyTo(processor);
    }
    // Sets the flag in the data only; nothing is saved or undone by it.
    HRESULT SetModified(BOOL modified) override {
        model->data.modified = modified != 0;
        return S_OK;
    }
    HRESULT GetFileName(IDSVar** path) override { return makeValue(model->data.file).CopyTo(path); }
    HRESULT RaiseEvent(const char* source, const char* event, IDSC_Map* parameters) override {
        return raise(source, event, parameters);
    }
    HRESULT GetStatistics(IStatistics** statistics) override {
        return makeStatistics(model, nullptr).CopyTo(statistics);
    }
    HRESULT GetEngineDocument(IEngineObject** document) override {
        return makeEngineObject({model->data.id, 0}).CopyTo(document);
    }

    // IPages
    HRESULT Count(LONG* count) override { return give(count, model->data.count()); }
    HRESULT GetItem(LONG index, IPage** page) override {
        const auto record = model->data.at(index);
        return record ? pageObject(*model, record).CopyTo(page) : E_INVALIDARG;
    }
    HRESULT GetPagesByState(LONG mask, IPageSet** pages) override { return having(mask, pages); }
    HRESULT GetSelected(IPageSet** pages) override { return having(PS_SELECTED, pages); }
    HRESULT SelectAll() override {
        model->selectAll(true);
        return S_OK;
    }
    HRESULT UnselectAll() override {
        model->selectAll(false);
        return S_OK;
    }
    // Both arguments are ignored: what goes is the selection. S_FALSE tells that nothing was
    // selected.
    HRESULT Remove(BOOL, LONG) override {
        if (model->selected().empty())
            return S_FALSE;
        const CComPtr<IDocument> kept = this;
        model->removeSelected();
        return S_OK;
    }

    // IUndoManager
    HRESULT CanUndo(BOOL* can, LONG) override { return give(can, model->canUndo()); }
    HRESULT CanRedo(BOOL* can, LONG) override { return give(can, model->canRedo()); }
    HRESULT Undo() override {
        const CComPtr<IDocument> kept = this;
        return model->undo() ? S_OK : E_FAIL;
    }
    HRESULT Redo() override {
        const CComPtr<IDocument> kept = this;
        return model->redo() ? S_OK : E_FAIL;
    }

private:
    // One common bit is enough: mask 0110 finds a page in state 0100. A mask of 0 finds none. The
    // pages keep the document's order.
    HRESULT having(LONG mask, IPageSet** pages) {
        store::PageList found;
        std::copy_if(model->data.pages.begin(), model->data.pages.end(), std::back_inserter(found),
                     [&](const auto& page) { return page->state & mask; });
        return CComPtr<IPageSet>(new PageSet(model, std::move(found))).CopyTo(pages);
    }

    HRESULT raise(const char* source, const char* name, IDSC_Map* parameters) {
        CComPtr<IEventSource> origin;
        CComPtr<_IEvent> event;
        if (const HRESULT result = createEvent(model->root, source, name, origin, event); FAILED(result))
            return result;
        // Stays 0 without a map, and the event is then fired with no parameters. Otherwise each
        // entry gets a parameter of the same name in the event, into which its value is copied
        // before firing.
        LONG count = 0;
        if (parameters)
            parameters->GetCount(&count);
        for (LONG i = 0; i < count; ++i) {
            const WCHAR* key = nullptr;
            CComPtr<IDSVar> value, target;
            parameters->GetEntry(i, &key, &value);
            event->CreateEventParam(platform::narrow(key).c_str(), &target);
            copyValue(*value, *target);
        }
        return origin->FireEvent(event, 0);
    }
};

} // namespace

// Returns the living object of the page or makes one, so that callers see the same object for the
// same page. Two at once would break this: the second would replace the first in the record, and
// the end of either would clear the entry. The model must be owned by a shared_ptr, as
// shared_from_this requires.
CComPtr<IPage> pageObject(DocumentModel& model, const store::PageRef& page) {
    if (page->frameworkObject)
        return page->frameworkObject;
    return CComPtr<IPage>(new Page(model.shared_from_this(), page));
}

// Unlike pageObject, it doesn't look for an existing object. The new one takes the place in
// model->object, so this is meant for a model that has none at the time.
CComPtr<IDocument> makeDocumentObject(std::shared_ptr<DocumentModel> model) {
    return new Document(std::move(model));
}

} // namespace HM
