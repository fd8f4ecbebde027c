/*
 * Changes a document's pages and tells the views by events, while page order, indexes, active
 * page, totals and undo history are kept in step. Changes of the page list come down to placing,
 * taking out, shifting or arranging pages, and the history records them unless a recording scope
 * says otherwise. Handlers run in the middle of this and may change the document themselves, so
 * methods hold the model alive and look again after firing. A page moved between documents exists
 * as a twin in each, and undo and redo work on both documents so that one twin at most is present.
 */
#include "toolkit/framework/DocumentModel.h"

#include "toolkit/engine/LLERedaction.h"
#include "toolkit/engine/tree/StyleTransfer.h"
#include "toolkit/framework/Document.h"
#include "toolkit/framework/PageObjects.h"
#include "toolkit/framework/Statistics.h"
#include "toolkit/framework/ZoneModel.h"

#include <algorithm>
#include <map>
#include <unordered_set>

namespace HM {
namespace {

// For questions about many pages at once.
struct PageSet : std::unordered_set<store::PageRef> {
    explicit PageSet(const store::PageList& pages) : unordered_set(pages.begin(), pages.end()) {}
};

// Swaps the page along neighbour by neighbour, so that just the pages between the two places are
// touched. From 1 to 3, A B C D E becomes A C B D E and then A C D B E. Both indexes must be
// valid.
void shiftWithin(store::PageList& pages, int from, int to) {
    const int step = to > from ? 1 : -1;
    for (store::PageRef* page = &pages[size_t(from)]; from != to; from += step, page += step)
        page[0].swap(page[step]);
}

// Copies the zones of a page, without their undo history.
std::shared_ptr<store::Zones> copyOf(const store::Zones& zones) {
    // The zones are new objects, so that editing them in one document doesn't reach the other.
    // `lastId` comes along, so that a zone added later doesn't repeat an id.
    auto copy = std::make_shared<store::Zones>();
    copy->lastId = zones.lastId;
    copy->revision = copy->lastRevision = zones.revision;
    copy->recognisedRevision = zones.recognisedRevision;
    for (const auto& zone : zones.order) {
        auto twin = std::make_shared<store::Zone>();
        twin->id = zone->id;
        twin->state = zone->state;
        twin->data = zone->data;
        copy->order.push_back(std::move(twin));
    }
    return copy;
}

// Which stands for this one now, here or in another document.
store::PageRef presentTwin(const store::Page& page) {
    // A page belongs to a document exactly while its `document` is set, so twins that were
    // removed, or are gone altogether, are passed over.
    if (page.twins)
        for (const std::weak_ptr<store::Page>& each : *page.twins)
            if (store::PageRef twin = each.lock(); twin && twin.get() != &page && twin->document)
                return twin;
    return nullptr;
}

using PagesByDocument = std::map<std::shared_ptr<DocumentModel>, store::PageList>;

// Groups the far ends of the moves by document, so that each document is called once with its
// pages together. Moves whose document was closed drop out here.
PagesByDocument otherPagesOf(const Moves& moves) {
    PagesByDocument pages;
    for (const Move& move : moves)
        if (auto document = move.document())
            pages[std::move(document)].push_back(move.there);
    return pages;
}

Moves untouched(Moves moves) {
    std::erase_if(moves, [](const Move& move) { return !move.isUntouched(); });
    return moves;
}

LONG stateOfMarks(const store::Page& page) { return page.markedInk.empty() ? 0 : PS_REDACTIONS; }

} // namespace

// The link leads to one opening of the document, not to the document itself. `close` replaces
// `opening`, so older moves find null here even while the model lives on.
std::shared_ptr<DocumentModel> Move::document() const {
    const auto present = other.lock();
    return present ? (*present)->shared_from_this() : nullptr;
}

DocumentModel::DocumentModel(IHollowmere* root) : root(root) {}

CComPtr<_IEvent> DocumentModel::fire(const char* event, std::initializer_list<EventParameter> parameters) {
    std::vector<EventParameter> all(parameters);
    all.push_back({EPN_DOCUMENT, CComPtr<IUnknown>(object)});
    return HM::fire(root, ESN_DOCMAN, event, all);
}

// A page that isn't in the document has no index to report, so nothing is fired for it. Callers
// may therefore change the state of a removed page without asking first.
void DocumentModel::firePage(const char* event, const store::Page& page,
                             std::initializer_list<EventParameter> parameters) {
    const int index = data.indexOf(page);
    if (index < 0)
        return;
    std::vector<EventParameter> all{{EPN_INDEX, LONG(index)}, {EPN_DOCUMENT, CComPtr<IUnknown>(object)}};
    all.insert(all.end(), parameters.begin(), parameters.end());
    HM::fire(root, ESN_DOCMAN, event, all);
}

// An empty document has no active page and stays silent. Callers pass -1 as the old index when the
// former active page is gone or there was none.
void DocumentModel::fireActive(int old, bool force) {
    if (data.active >= 0)
        fire(EN_ACTPCHANGED,
             {{EPN_OLDINDEX, LONG(old)}, {EPN_NEWINDEX, LONG(data.active)}, {EPN_FORCEFLAG, force}});
}

store::PageRef DocumentModel::newPage(std::shared_ptr<store::Picture> picture) {
    auto page = std::make_shared<store::Page>();
    page->id = {data.id, ++data.lastPageId};
    page->picture = std::move(picture);
    return page;
}

store::PageList DocumentModel::selected() const {
    store::PageList result;
    std::copy_if(data.pages.begin(), data.pages.end(), std::back_inserter(result),
                 [](const auto& page) { return page->state & PS_SELECTED; });
    return result;
}

// Puts one page in, with the index clamped to the range from 0 to the count. A page added at the
// end leaves the other indexes valid, so the order is declared changed only for places before it.
// With page 2 active, inserting at 2 makes 3 the active index, so that the same page stays active.
void DocumentModel::place(const store::PageRef& page, int index) {
    const bool first = data.pages.empty();
    index = std::clamp(index, 0, data.count());
    page->document = &data;
    page->index = index;
    data.pages.insert(data.pages.begin() + index, page);
    if (index + 1 < data.count())
        data.orderChanged();
    page->state &= ~PS_SELECTED;
    if (first) {
        page->state |= PS_SELECTED; // the first active page is the selected one
        data.active = 0;
    } else if (data.active >= index) {
        ++data.active;
    }
    data.modified = true;
    addToTotals(data, *page);
    history.added(page, index);
    // Fired when list, totals and history agree, as a handler may at once move or remove the page.
    fire(EN_NEWPAGE, {{EPN_INDEX, LONG(index)}});
    if (first)
        fireActive(-1);
}

// Swaps file, title and whatever else belongs to the name with `other`, which then holds the
// former name for the history. Counting a closing keeps a save under way from giving its path to
// the document under its new name.
void DocumentModel::exchangeName(store::DocumentName& other) {
    std::swap<store::DocumentName>(data, other);
    if (data.file.empty() && !data.hostTitle.empty())
        data.title = data.hostTitle;
    ++data.closings;
    if (onRenamed && data.title != other.title)
        onRenamed();
}

// The file stays that of the pages that were there.
void DocumentModel::beginAnew() {
    // Just the title is taken over, so the document has no file and saving can't replace the old
    // one by mistake. The former name goes to the history, from where undo brings it back.
    store::DocumentName name{.title = data.title};
    exchangeName(name);
    history.renamed(std::move(name));
}

// After an undo or redo that leads to these pages. One that stays, since it was worked on, keeps its
// document.
void DocumentModel::goBackTo(std::optional<store::DocumentName>& name, const store::PageList& pages) {
    // Has to run before the pages are arranged, because it compares those still present with those
    // to come. A single page in both is enough to keep the present name.
    const PageSet wanted(pages);
    if (name && std::ranges::none_of(data.pages, [&](const auto& page) { return wanted.contains(page); }))
        exchangeName(*name);
}

void DocumentModel::insert(int index, store::PageList pages) {
    const auto kept = shared_from_this();
    // Gathers the placings into one step, so that one undo takes back the whole insertion.
    const PageHistory::Operation operation(history);
    if (data.pages.empty() && !pages.empty())
        beginAnew();
    // A negative index means the end.
    if (index < 0)
        index = data.count();
    for (const auto& page : pages) {
        place(page, index);
        if (const int placed = data.indexOf(*page); placed >= 0) // a handler may have moved or removed it
            index = placed + 1;
    }
}

void DocumentModel::fireRemoval(const char* one, const char* several, const store::PageList& pages,
                                const std::vector<LONG>& indexes) {
    if (pages.size() == 1) {
        fire(one, {{EPN_INDEX, indexes[0]}, {EPN_PAGE, CComPtr<IUnknown>(pageObject(*this, pages[0]).p)}});
        return;
    }
    const auto objects = makeVector();
    for (const auto& page : pages)
        objects->PushBack(makeValue(CComPtr<IUnknown>(pageObject(*this, page).p)), 1);
    fire(several, {{EPN_INDEXVECTOR, CComPtr<IUnknown>(makeVector(indexes).p)},
                   {EPN_PAGEVECTOR, CComPtr<IUnknown>(objects.p)}});
}

// Removes those pages of the list that are present, in document order whatever the order of the
// list. Strangers in the list do no harm, and with no page left to remove nothing is changed or
// recorded.
void DocumentModel::takeOut(const store::PageList& list) {
    const PageSet wanted(list);
    const auto present = [&] {
        store::PageList pages;
        std::copy_if(data.pages.begin(), data.pages.end(), std::back_inserter(pages),
                     [&](const auto& page) { return wanted.contains(page); });
        return pages;
    };
    const auto indexesOf = [&](const store::PageList& pages) {
        std::vector<LONG> indexes;
        for (const auto& page : pages)
            indexes.push_back(data.indexOf(*page));
        return indexes;
    };
    store::PageList pages = present();
    if (pages.empty())
        return;
    fireRemoval(EN_BEGINREMOVEPAGE, EN_BEGINREMOVEPAGES, pages, indexesOf(pages));
    pages = present(); // handlers may have removed some
    if (pages.empty())
        return;

    // Taken again, since the handlers may have shifted the remaining pages too.
    const std::vector<LONG> indexes = indexesOf(pages);
    const store::PageRef active = data.at(data.active);
    // With five pages, 3 active, and 1 and 3 removed, one page before the active one goes: min(3 -
    // 1, 3 - 1) is 2, where the former page 4 now stands. If no page is left, the result is -1.
    const int goneBefore =
        int(std::count_if(indexes.begin(), indexes.end(), [&](LONG i) { return i < data.active; }));
    const bool activeGoes = wanted.contains(active);
    std::erase_if(data.pages, [&](const auto& page) { return wanted.contains(page); });
    data.orderChanged();
    data.active = std::min(data.active - goneBefore, data.count() - 1);
    data.modified = true;
    for (const auto& page : pages)
        subtractFromTotals(data, *page);
    for (size_t i = pages.size(); i-- > 0;) // from the end, so that the indexes stay valid
        history.removed(pages[i], indexes[i]);

    // The pages keep their `document` during this event, so that handlers can still ask them about
    // it.
    fireRemoval(EN_REMOVEPAGE, EN_REMOVEPAGES, pages, indexes);
    for (const auto& page : pages)
        if (data.indexOf(*page) < 0) // a handler may have undone the removal
            page->document = nullptr;
    if (activeGoes)
        fireActive(-1);
}

void DocumentModel::remove(const store::PageList& pages) {
    const auto kept = shared_from_this();
    const PageHistory::Operation operation(history);
    takeOut(pages);
}

void DocumentModel::removeSelected() { remove(selected()); }

void DocumentModel::shift(int from, int to) {
    if (from == to)
        return;
    const store::PageRef page = data.at(from);
    shiftWithin(data.pages, from, to);
    // Numbering all pages again after each of a thousand moves would take most of their time.
    for (int i = std::min(from, to); i <= std::max(from, to); ++i)
        data.pages[size_t(i)]->index = i;
    // The index follows the page that was active. With 2 active, a move from 4 to 1 passes it from
    // behind and makes it 3; a move from 0 to 3 makes it 1. Moves entirely on one side leave it
    // alone.
    if (data.active == from)
        data.active = to;
    else
        data.active += (from > data.active && to <= data.active) - (from < data.active && to >= data.active);
    data.modified = true;
    history.moved(page, from, to);
    fire(EN_MOVEPAGES, {{EPN_OLDINDEX, LONG(from)}, {EPN_NEWINDEX, LONG(to)}});
}

void DocumentModel::move(const store::PageList& pages, int before) {
    const auto kept = shared_from_this();
    // A single page takes the quick way. `before` counts with the page still in its old place, so
    // moving page 1 before 4 means the final index 3.
    if (const int from = pages.size() == 1 ? data.indexOf(*pages[0]) : -1; from >= 0) {
        before = before < 0 ? data.count() : std::min(before, data.count());
        return shift(from, before > from ? before - 1 : before);
    }
    const PageHistory::Operation operation(history);
    const PageSet moved(pages);
    // The first page at or behind the place that stays where it is.
    while (before < data.count() && moved.contains(data.at(before)))
        ++before;
    const store::PageRef mark = data.at(before);
    // The order is built aside and then applied at once. In A B C D E, moving B and D before index
    // 3 makes E the mark, as D moves itself, and gives A C B D E. The moved pages stand in the
    // order of the list.
    store::PageList order = data.pages;
    std::erase_if(order, [&](const auto& page) { return moved.contains(page); });
    order.insert(mark ? std::find(order.begin(), order.end(), mark) : order.end(), pages.begin(),
                 pages.end());
    arrange(order);
}

// Brings the document to this order and set of pages, and fires the events for each change.
void DocumentModel::arrange(const store::PageList& order) {
    const PageSet wanted(order);
    store::PageList gone;
    std::copy_if(data.pages.begin(), data.pages.end(), std::back_inserter(gone),
                 [&](const auto& page) { return !wanted.contains(page); });
    takeOut(gone);
    // Missing pages go straight to their final index from front to back, so that the places before
    // them are filled already. The first test is a shortcut that saves the search for pages that
    // are in place.
    for (size_t i = 0; i < order.size(); ++i)
        if (data.at(int(i)) != order[i] && data.indexOf(*order[i]) < 0)
            place(order[i], int(i));
    // Different sizes mean that a handler has added or removed pages. Putting in the planned order
    // would then lose some or bring some back, so the list stays as it is.
    if (data.pages == order || data.pages.size() != order.size())
        return;
    const store::PageRef active = data.at(data.active);
    // The exchange puts in the new order and hands the old one to the history in the same step.
    history.reordered(std::exchange(data.pages, order), order);
    data.orderChanged();
    // The active page is found by its pointer, as its index may have changed with the order.
    data.active = active ? data.indexOf(*active) : -1;
    data.modified = true;
    fire(EN_MOVEPAGES);
}

// Moves or copies pages into another document by inserting copies first and removing the originals
// afterwards. In that order a page that doesn't arrive still has its original. Within one
// document, a move needs no copies and keeps the pages' pointers.
void DocumentModel::transfer(const store::PageList& pages, DocumentModel& target, int index,
                             bool keepOriginals) {
    const auto kept = shared_from_this();
    if (&target == this && !keepOriginals) {
        move(pages, index < 0 ? data.count() : index);
        return;
    }
    engine::StyleTransfer styles(data.styles, target.data.styles);
    store::PageList copies;
    for (const auto& page : pages) {
        // The copy starts out sharing what the original points to. What belongs to one document is
        // then replaced: id, zones and the objects handed out to callers, which would otherwise
        // lead back to the original. The picture stays shared.
        auto copy = std::make_shared<store::Page>(*page);
        copy->id = {target.data.id, ++target.data.lastPageId};
        copy->state &= ~(PS_SELECTED | PS_SAVED);
        copy->document = nullptr;
        copy->zones = copyOf(*page->zones);
        copy->frameworkObject = nullptr;
        copy->hostObject = nullptr;
        std::fill(std::begin(copy->imageObjects), std::end(copy->imageObjects), nullptr);
        copy->text = styles.adopted(page->text);
        copy->textChanges = 0;
        // After a move, original and copy hold the same flag, so that setting it through one shows
        // in the other. A copy beside its original gets a flag of its own.
        if (keepOriginals || *page->redacted)
            copy->redacted = std::make_shared<bool>(false);
        if (keepOriginals) {
            copy->twins = nullptr;
        } else {
            page->redacted = copy->redacted;
            // The first move starts a list with the original in it, and later ones find it already
            // shared by the copy. After a page has gone from one document to a second and a third,
            // the one list knows all three twins.
            if (!page->twins)
                copy->twins = page->twins = std::make_shared<store::Twins>(1, page);
            std::erase_if(*page->twins, [](const auto& twin) { return twin.expired(); });
            page->twins->push_back(copy);
        }
        copies.push_back(std::move(copy));
    }
    // Set before the insertion, because its events may lead handlers to look at the new pages with
    // their styles.
    target.data.styles = styles.sheet();
    target.insert(index, copies);
    if (keepOriginals)
        return;
    store::PageList arrived; // the others would be lost
    for (size_t i = 0; i < pages.size(); ++i)
        if (copies[i]->document) {
            arrived.push_back(pages[i]);
            // Both documents note the move, each once its own step is done: the target here, after
            // the insertion, and this one below, after the removal.
            target.recordMove(copies[i], *this, pages[i]);
        }
    remove(arrived);
    for (size_t i = 0; i < pages.size(); ++i)
        if (copies[i]->document)
            recordMove(pages[i], target, copies[i]);
}

// False means that there is no such page. Going to the active page succeeds without an event, and
// `force` is just passed on to the handlers.
bool DocumentModel::goTo(int index, bool force) {
    if (!data.at(index))
        return false;
    const auto kept = shared_from_this();
    const int old = std::exchange(data.active, index);
    if (old != index)
        fireActive(old, force);
    return true;
}

// An unchanged state fires nothing, which lets callers set bits without asking whether they are
// set.
void DocumentModel::setState(store::Page& page, LONG state) {
    const LONG old = std::exchange(page.state, state);
    if (old != state)
        stateChanged(page, old);
}

void DocumentModel::stateChanged(store::Page& page, LONG old) {
    firePage(EN_PSCHANGED, page, {{EPN_OLDSTATE, old}, {EPN_NEWSTATE, page.state}});
}

void DocumentModel::selectAll(bool selected) {
    const auto kept = shared_from_this();
    // Goes through a copy of the list, since the handlers may change the pages while the loop
    // runs.
    for (const auto& page : store::PageList(data.pages))
        setState(*page, selected ? page->state | PS_SELECTED : page->state & ~PS_SELECTED);
}

void DocumentModel::setNote(store::Page& page, const std::u16string& note) {
    if (page.note == note)
        return;
    page.note = note;
    data.modified = true;
    // Called directly with equal old and new state, because `setState` would stay silent and the
    // views wouldn't hear of the note.
    stateChanged(page, page.state);
}

// The order matters: handlers of ClearPage still see the text, and the marked ink is looked up
// from the page before the text goes. If ink was found, PS_REDACTIONS survives the clearing of the
// other text bits, so that the marks can go over to the next text.
void DocumentModel::dropText(store::Page& page) {
    constexpr LONG withText = PS_RECOGNISED | PS_TEXT | PS_LAIDOUT | PS_SAVED | PS_PROOFING | PS_MODIFIED |
                              PS_PROOFED | PS_CHECKED | PS_MUSTPROOF | PS_REDACTIONS;
    if (!page.text)
        return;
    firePage(EN_CLEARPAGE, page);
    page.markedInk = LLEFindMarkedInk(page);
    page.text = nullptr;
    recount(page);
    data.modified = true;
    setState(page, (page.state & ~(withText | PS_PENDING)) | stateOfMarks(page));
}

// Replaces the text and carries the marked ink of the old one over. Ink left by an earlier
// `dropText` is used as well, since that does nothing on a page without text. `zonesRevision` is
// the revision of the zones the text was made from.
void DocumentModel::setText(store::Page& page, std::shared_ptr<const store::PageText> text,
                            int zonesRevision) {
    const auto kept = shared_from_this();
    dropText(page);
    const LONG marks = stateOfMarks(page);
    page.text = LLEWithInkMarked(text, std::exchange(page.markedInk, {}));
    if (marks)
        page.markedAnew = page.text;
    recount(page);
    ++page.textChanges;
    page.zones->recognisedRevision = zonesRevision;
    data.modified = true;
    // If the text was made from revision 4 and the zones have reached 5 meanwhile, it is out of
    // date on arrival and the page stays pending.
    const LONG pending = page.zones->revision == zonesRevision ? 0 : PS_PENDING;
    setState(page, (page.state & ~(PS_PENDING | PS_SAVED)) | PS_RECOGNISED | PS_TEXT | PS_PROOFING | pending |
                       marks);
    firePage(EN_PSTATISTICSCHANGED, page);
}

void DocumentModel::updateStatistics(store::Page& page) {
    recount(page);
    firePage(EN_PSTATISTICSCHANGED, page);
}

void DocumentModel::setPicture(store::Page& page, std::shared_ptr<store::Picture> picture) {
    page.picture = std::move(picture);
    // Recommended zones were found in the old picture, so they have to be looked for again.
    page.zones->recommendedKnown = false;
    data.modified = true;
    firePage(EN_PIMAGECHANGED, page);
}

bool DocumentModel::rotate(store::Page& page, LONG code) {
    // Quarter turns to the right, then upside down.
    const struct {
        LONG code;
        int turns;
        bool flipped;
    } codes[] = {{90, 1, false}, {180, 2, false}, {270, 3, false}, {181, 0, true},
                 {182, 1, true}, {184, 2, true},  {183, 3, true}};
    const auto found =
        std::find_if(std::begin(codes), std::end(codes), [&](const auto& row) { return row.code == code; });
    // Makes a shared pointer of the reference, which also keeps the page alive through the events
    // below. It is null for a page that isn't in this document.
    const store::PageRef record = data.at(data.indexOf(page));
    if (found == std::end(codes) || !record || !record->picture)
        return false;
    const auto kept = shared_from_this();
    dropText(page);
    if (!page.document) // a handler removed it
        return false;
    // The zones are turned with the old picture at hand while the page holds the new one.
    // `setPicture` then gets the picture that is already there, for its flags and its event, which
    // is fired once picture and zones fit together.
    const auto old = page.picture;
    page.picture = old->turned(found->turns, found->flipped);
    ZoneModel(kept, record).turn(*old, found->turns, found->flipped);
    setPicture(page, page.picture);
    firePage(EN_PSTATISTICSCHANGED, page);
    return true;
}

void DocumentModel::setThumbnails(SIZE size, COLORREF background) {
    data.thumbnailSize = size;
    data.thumbnailColour = background;
    fire(EN_THUMBIMGCHANGED, {{EPN_THUMBIMGWIDTH, size.cx},
                              {EPN_THUMBIMGHEIGHT, size.cy},
                              {EPN_THUMBIMGBGCOLOR, LONG(background)}});
}

// The longer side counts, but at least the smallest size there is.
int DocumentModel::thumbnailSide() const {
    return std::max({data.thumbnailSize.cx, data.thumbnailSize.cy, LONG(store::smallestThumbnail)});
}

// True means that the caller may ask for the thumbnail now, either because it exists or because
// making it is quick. 800 by 600 is 480,000 pixels and passes; 2480 by 3508 is about 8.7 million
// and is requested. Without a callback nobody would make it later, so the answer is true as well.
// The page must have a picture.
bool DocumentModel::hasThumbnail(const store::PageRef& page) const {
    constexpr int64_t fewPixels = 1'000'000;
    const store::Picture& picture = *page->picture;
    if (!onThumbnailWanted || int64_t(picture.width()) * picture.height() <= fewPixels ||
        picture.hasThumbnail(thumbnailSide()))
        return true;
    onThumbnailWanted(page);
    return false;
}

// A page without a picture has nothing to look for, so it counts as ready and isn't requested
// again and again.
bool DocumentModel::hasRecommendedZones(const store::PageRef& page) const {
    if (!onZonesWanted || page->zones->recommendedKnown || !page->picture)
        return true;
    onZonesWanted(page);
    return false;
}

// Unlike the zones above, this needs a page with a picture.
bool DocumentModel::hasPixels(const store::PageRef& page, int level) const {
    if (!onPixelsWanted || page->picture->isAtHand(level))
        return true;
    onPixelsWanted(page, level);
    return false;
}

void DocumentModel::settingsChanged(LONG changeType) {
    fire(EN_DOCUMENTCDCHANGE,
         {{EPN_SENDERNAME, std::u16string(u"DORVDocument")}, {EPN_CHANGETYPE, changeType}});
}

// The move holds the other document's present opening and the work on the page there as it is now,
// against which later work can show.
void DocumentModel::recordMove(const store::PageRef& here, const DocumentModel& other,
                               const store::PageRef& there) {
    history.markMoved({here, there, other.opening, PageWork(*there)});
}

// Null also while its pages have to stay.
static std::shared_ptr<DocumentModel> partnerIn(const Move& move) {
    const auto document = move.document();
    return document && document->isRunning && document->isRunning() ? nullptr : document;
}

// Of all that a page has been in several documents, one is present at most. What leaves by an undo or redo
// goes where it came from, or stays. What comes is taken from where it is now, or stays there: if somebody
// has worked on it since, or if the way to it leads through a document that was closed.
std::optional<PageHistory::Next> DocumentModel::nextUndo() const {
    // On undo a page may leave only if the other document still knows that it removed it, since
    // `takeBack` gets the place from that entry.
    const auto mayGo = [](const Move& move) {
        const auto document = partnerIn(move);
        return document && document->history.knowsRemovalOf(move.there);
    };
    // A page without a present twin may simply come back. One whose twin is in this same document
    // may not, or it would be there twice. Otherwise the moves are followed to the twin: if a page
    // went from A to B and on to C, undo in A goes through B's departure to C, and each link must
    // be untouched.
    const auto mayCome = [this](const store::PageRef& page, const Move* move) {
        const store::PageRef twin = presentTwin(*page);
        if (!twin || twin->document == &data)
            return !twin;
        while (move && move->isUntouched() && move->there != twin) {
            const auto document = move->document();
            move = document ? document->history.departureOf(move->there) : nullptr;
        }
        return move && move->isUntouched() && partnerIn(*move);
    };
    return history.nextUndo(data.pages, {mayGo, mayCome});
}

// Stricter than undo: a page comes again only straight from the twin that this move names, and not
// through further documents. It leaves again only if nobody has worked on the twin there.
std::optional<PageHistory::Next> DocumentModel::nextRedo() const {
    const auto mayGo = [](const Move& move) { return partnerIn(move) && move.isUntouched(); };
    const auto mayCome = [&](const store::PageRef& page, const Move* move) {
        if (const store::PageRef twin = presentTwin(*page))
            return move && move->there == twin && mayGo(*move);
        return !move || !move->document(); // otherwise it was removed there
    };
    return history.nextRedo(data.pages, {mayGo, mayCome});
}

// Arranges this document first and then has the others follow: pages that left here are taken back
// there, and those that returned here are let go there. Neither leaves a step of its own in the
// other history.
bool DocumentModel::undo() {
    const auto next = nextUndo();
    if (!next)
        return false;
    const auto kept = shared_from_this();
    goBackTo(history.markUndone(*next), next->order);
    const MovedPages moved = arrangeUnrecorded(*next);
    for (const auto& [document, pages] : otherPagesOf(moved.away))
        document->takeBack(pages);
    for (const auto& [document, pages] : otherPagesOf(untouched(moved.here)))
        document->letGo(pages);
    return true;
}

// Here the other documents do record their part, by `takeAgain` and `remove`. Their new steps know
// nothing of the partner yet, so the moves are recorded there afresh at the end.
bool DocumentModel::redo() {
    const auto next = nextRedo();
    if (!next)
        return false;
    const auto kept = shared_from_this();
    goBackTo(history.markRedone(*next), next->order);
    const MovedPages moved = arrangeUnrecorded(*next);
    for (const auto& [document, pages] : otherPagesOf(moved.away))
        document->takeAgain(pages);
    for (const auto& [document, pages] : otherPagesOf(moved.here))
        document->remove(pages);
    for (const Moves* moves : {&moved.away, &moved.here})
        for (const Move& move : *moves)
            if (const auto document = move.document())
                document->recordMove(move.there, *this, move.here);
    return true;
}

// Recording is off because the history has already been marked as undone or redone, and a new step
// would come on top. The answer holds the moves that really took place: a page that a handler kept
// from coming or going is in neither list.
DocumentModel::MovedPages DocumentModel::arrangeUnrecorded(const PageHistory::Next& next) {
    const PageSet before(data.pages);
    {
        const PageHistory::RecordingScope scope(history, PageHistory::Recording::Off);
        arrange(next.order);
    }
    MovedPages moved;
    for (const Move& move : next.moves)
        if (const bool isHere = move.here->document; isHere != before.contains(move.here))
            (isHere ? moved.here : moved.away).push_back(move);
    return moved;
}

void DocumentModel::takeBack(const store::PageList& pages) {
    // A step of its own could be undone, and then they would be in neither document.
    const PageHistory::RecordingScope scope(history, PageHistory::Recording::Off);
    // Striking out the removals also yields the places where the pages stood. A page that is
    // present already isn't placed again.
    for (const auto& [page, index] : history.forgetRemovals(pages))
        if (data.indexOf(*page) < 0)
            place(page, index);
}

// The counterpart of `takeBack`: the pages leave, and their arrival is struck from the history as
// if it hadn't happened.
void DocumentModel::letGo(const store::PageList& pages) {
    const auto kept = shared_from_this();
    const PageHistory::RecordingScope scope(history, PageHistory::Recording::Off);
    const auto place = [this](const store::PageRef& page) { return data.indexOf(*page); };
    store::PageList fromTheEnd = pages; // so that the indexes stay valid
    std::ranges::sort(fromTheEnd, std::greater(), place);
    std::optional<store::DocumentName> former;
    Moves onwards;
    for (const store::PageRef& page : fromTheEnd) {
        // Copied before `forget` changes the history that the pointer leads into.
        if (const Move* departure = history.departureOf(page))
            onwards.push_back(*departure);
        if (auto name = history.forget(page, place(page)))
            former = std::move(name);
    }
    // Pages that have already gone on to another document are skipped here, and the loop below
    // follows them there.
    takeOut(pages);
    // If the arrival of these pages had given the empty document a new name, the old one returns
    // with the emptiness.
    if (data.pages.empty() && former)
        exchangeName(*former);
    for (const auto& [document, theirs] : otherPagesOf(untouched(onwards)))
        document->letGo(theirs);
}

void DocumentModel::takeAgain(store::PageList pages) {
    const auto kept = shared_from_this();
    const PageHistory::Operation operation(history);
    // Removed pages still carry their last index. Inserting from the front makes these fit: 1 and
    // then 3 end at 1 and 3, while 3 and then 1 would push the first to 4.
    std::ranges::stable_sort(pages, {}, [](const store::PageRef& page) { return page->index; });
    for (const store::PageRef& page : pages)
        insert(page->index, {page});
}

// What `change` does to the pages joins the step before it, so that a single undo takes back both.
void DocumentModel::amendLastStep(const std::function<void()>& change) {
    const auto kept = shared_from_this();
    const PageHistory::RecordingScope scope(history, PageHistory::Recording::InLastStep);
    change();
}

// Empties the list without events or history, which are left to the caller. Pages that somebody
// still holds learn that they belong to no document.
static void dropPages(store::Document& document) {
    for (const auto& page : document.pages)
        page->document = nullptr;
    document.pages.clear();
    document.totals = {};
    document.orderChanged();
}

// Drops the pages without asking about unsaved changes; `closeDocument` writes them first. The
// history goes too, so closing can't be undone, and the new `opening` cuts the links that other
// documents hold to these pages.
void DocumentModel::close() {
    const auto kept = shared_from_this();
    const store::PageList announced = data.pages;
    fire(EN_BEGINCLOSEDOC);
    if (data.pages != announced) // a handler has brought in pages, which the views now show
        fire(EN_BEGINCLOSEDOC);
    dropPages(data);
    data.active = -1;
    data.modified = false;
    history.clear();
    opening = std::make_shared<DocumentModel*>(this);
    fire(EN_ENDCLOSEDOC);
}

// Fills the document with pages that are put in directly and not by `insert`, so opening leaves no
// step to undo and fires no event for single pages. `whenEmpty` runs between closing and the
// events of opening, when the old pages are gone and nobody has seen the new names.
void DocumentModel::open(const std::u16string& file, store::PageList pages, int active,
                         const std::function<void()>& whenEmpty) {
    const auto kept = shared_from_this();
    close();
    if (whenEmpty)
        whenEmpty();
    data.file = file;
    fire(EN_NEWDOC);
    fire(EN_BEGINLOAD);
    dropPages(data); // any that a handler has brought in
    data.pages = std::move(pages);
    for (const auto& page : data.pages) {
        page->document = &data;
        page->state &= ~PS_SELECTED;
        addToTotals(data, *page);
    }
    // An index outside the list falls back to the first page, or to -1 for an empty document.
    data.active = data.at(active) ? active : data.pages.empty() ? -1 : 0;
    if (data.active >= 0)
        data.at(data.active)->state |= PS_SELECTED;
    fire(EN_ENDLOAD);
    fireActive(-1);
}

} // namespace HM
