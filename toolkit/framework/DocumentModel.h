// The operations on a document's pages: insert, remove, move, select, mark, go to, undo. The framework's and
// the host's objects both call these operations, and each fires the events that belong to it, in the same
// order for every caller.
#pragma once

#include "toolkit/framework/Objects.h"
#include "toolkit/framework/PageHistory.h"
#include "toolkit/store/Document.h"

#include <functional>

namespace HM {

struct IDocument;

class DocumentModel : public std::enable_shared_from_this<DocumentModel> {
public:
    explicit DocumentModel(IHollowmere* root);

    store::Document data;
    const CComPtr<IHollowmere> root;
    IDocument* object = nullptr; // the one IDocument for life; carried by every event

    // New pages come in one by one, the first ending at `index` (beyond the end: at the end).
    void insert(int index, store::PageList pages);
    void remove(const store::PageList& pages);
    void removeSelected();
    // The pages, in the given order, land before the one that is at `before` now.
    void move(const store::PageList& pages, int before);
    // Copies arrive first, then the originals go.
    void transfer(const store::PageList& pages, DocumentModel& target, int index, bool keepOriginals);

    bool goTo(int index, bool force);
    void setState(store::Page& page, LONG state);
    void stateChanged(store::Page& page, LONG old); // announces it
    void selectAll(bool selected);
    void setNote(store::Page& page, const std::u16string& note);
    // Replaces the page's text: first the old one is removed, with its flags, then the new one is set, as
    // read from that revision of the zones.
    void setText(store::Page& page, std::shared_ptr<const store::PageText> text, int zonesRevision);
    void updateStatistics(store::Page& page); // counts again and announces it
    void setPicture(store::Page& page, std::shared_ptr<store::Picture> picture);
    // In steps to the right, as IPage::Rotate; false for an unknown code.
    bool rotate(store::Page& page, LONG code);
    void setThumbnails(SIZE size, COLORREF background);
    int thumbnailSide() const; // of the pictures that views scale down to that size
    // False while it would take long: somebody makes it then, and PSChanged tells when it is there.
    bool hasThumbnail(const store::PageRef& page) const;
    std::function<void(const store::PageRef& page)> onThumbnailWanted; // without it, the caller makes it
    // The same for the zones that the page recommends.
    bool hasRecommendedZones(const store::PageRef& page) const;
    std::function<void(const store::PageRef& page)> onZonesWanted;
    // The same for pixels of its picture (Picture::levelFor).
    bool hasPixels(const store::PageRef& page, int level) const;
    std::function<void(const store::PageRef& page, int level)> onPixelsWanted;
    std::function<void()> onRenamed;       // by pages that came into the empty document, or by undo and redo
    std::function<bool()> isRunning;       // a workflow; undo and redo elsewhere leave the pages alone then
    void settingsChanged(LONG changeType); // CD_ of EventNames.h

    // Nothing is undone that would lose somebody's work on a page.
    bool canUndo() const { return nextUndo().has_value(); }
    bool canRedo() const { return nextRedo().has_value(); }
    // False when there is nothing to undo. A page that had been moved here goes back to its document, and one
    // that had been moved to another comes back from there.
    bool undo();
    bool redo();
    // What `change` does to the pages is undone together with the last step.
    void amendLastStep(const std::function<void()>& change);
    int pageChanges() const { return history.changes; } // grows whenever pages come, go or move

    // Empties the document and fills it, as opening a file does. `whenEmpty` runs in between.
    void open(const std::u16string& file, store::PageList pages, int active,
              const std::function<void()>& whenEmpty = {});
    void close();

    store::PageRef newPage(std::shared_ptr<store::Picture> picture);
    store::PageList selected() const;
    CComPtr<_IEvent> fire(const char* event, std::initializer_list<EventParameter> parameters = {});

private:
    void beginAnew();
    void exchangeName(store::DocumentName& other);
    void goBackTo(std::optional<store::DocumentName>& name, const store::PageList& pages);
    void place(const store::PageRef& page, int index);
    void shift(int from, int to);
    void takeOut(const store::PageList& pages);
    void arrange(const store::PageList& order);
    std::optional<PageHistory::Next> nextUndo() const;
    std::optional<PageHistory::Next> nextRedo() const;
    struct MovedPages {
        Moves away, here;
    };
    // Applies the step without recording it, and returns those of its moves that it has undone or redone.
    MovedPages arrangeUnrecorded(const PageHistory::Next& next);
    // What the other document does then. Pages that were moved from it are back as if they had never gone;
    // those that were moved to it, and maybe on from there, go as if they had never come; or they come again.
    void takeBack(const store::PageList& pages);
    void letGo(const store::PageList& pages);
    void takeAgain(store::PageList pages);
    void recordMove(const store::PageRef& here, const DocumentModel& other, const store::PageRef& there);
    void dropText(store::Page& page);
    // The event carries the page's index; nothing is fired for pages that are gone.
    void firePage(const char* event, const store::Page& page,
                  std::initializer_list<EventParameter> parameters = {});
    void fireActive(int old, bool force = false); // fires nothing when no page is left
    void fireRemoval(const char* one, const char* several, const store::PageList& pages,
                     const std::vector<LONG>& indexes);

    PageHistory history;
    // Another one after each closing.
    std::shared_ptr<DocumentModel*> opening = std::make_shared<DocumentModel*>(this);
};

} // namespace HM
