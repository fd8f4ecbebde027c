// A document's pages: order, selection, state, notes, undo. Pages, documents and their images are the same
// pointer as long as anybody holds them; callers compare pointers.
#pragma once

#include "toolkit/framework/Image.h"
#include "toolkit/framework/Values.h"
#include "toolkit/store/PageState.h"

struct _LS_OBJID; // toolkit/store/LLEText.h

namespace HM {

struct IUserZones; // Zones.h
struct IZoneEditor;

// The numbers of IStatistics, by index. Times are milliseconds.
inline constexpr int STAT_SUSPECTWORDS = 0, STAT_CHARACTERS = 1, STAT_WORDS = 2, STAT_RECOGNITIONTIME = 3,
                     STAT_REJECTED = 7, STAT_ACQUISITIONTIME = 8, STAT_SIZE = 12;
inline constexpr LONG STAT_ONLYTOTALS = -1; // EPN_INDEX of EN_PSTATISTICSCHANGED

INTERFACE_ID(IStatistics, "e6d02da7-2e97-4da1-8435-70a578d6a4a8")
struct IStatistics : IUnknown {
    virtual HRESULT GetData(LONG* twelve) = 0;
    virtual HRESULT Update(LONG reserved, LONG reserved2) = 0; // counts again and fires EN_PSTATISTICSCHANGED
};

INTERFACE_ID(IEngineObject, "0bb167a0-4f5d-4918-9003-21b5d82b567e")
struct IEngineObject : IUnknown {
    virtual HRESULT GetObjectID(const _LS_OBJID** id) = 0;
};

// IPage::Rotate: turns to the right; FLIP turns the picture upside down afterwards.
inline constexpr LONG ROTATE_RIGHT = 90, ROTATE_DOWN = 180, ROTATE_LEFT = 270, ROTATE_FLIP = 181,
                      ROTATE_RIGHT_FLIP = 182, ROTATE_LEFT_FLIP = 183, ROTATE_DOWN_FLIP = 184;

INTERFACE_ID(IPage, "b0646edc-caed-49f1-858e-d869376fdb88")
struct IPage : IUnknown {
    virtual HRESULT GetIndex(LONG* index) = 0;
    virtual HRESULT GetState(LONG* state) = 0;
    virtual HRESULT SetState(LONG set, LONG mask) = 0; // new = (old & ~mask) | set
    virtual HRESULT IsSelected(BOOL* selected) = 0;
    virtual HRESULT Select() = 0;
    virtual HRESULT Unselect() = 0;
    virtual HRESULT GetNote(IDSVar** note) = 0; // always a text, maybe empty
    virtual HRESULT SetNote(const WCHAR* note) = 0;
    virtual HRESULT GetImage(LONG kind, IImage** image) = 0;
    virtual HRESULT GetOrgImgFileName(IDSVar** file, LONG* pictureInFile) = 0; // the number may be null
    virtual HRESULT GetUserZones(IUserZones** zones) = 0;
    virtual HRESULT GetRecommendedZones(IUserZones** zones) = 0;
    virtual HRESULT GetZoneEditor(IZoneEditor** editor) = 0;
    // ROTATE_x; returns whether it was done. It drops the page's text for good, and asks nobody: ask first,
    // as the viewer's own command does.
    virtual BOOL Rotate(LONG code) = 0;
    virtual HRESULT GetStatistics(IStatistics** statistics) = 0;
    virtual HRESULT GetEnginePage(IEngineObject** page) = 0; // fails without text
    virtual HRESULT GetTrainingGuid(GUID* guid) = 0;
    virtual HRESULT SetTrainingGuid(REFGUID guid) = 0;
    virtual HRESULT GetEdited(LONG* edited) = 0;
    virtual HRESULT SetEdited(LONG edited) = 0;
    // After the picture's pixels were changed: renews its versions and tells the views.
    virtual HRESULT SetHPAGE(IEngPage* page) = 0;
    virtual HRESULT CommitImage() = 0;
    // The letter at a text position, as an ICharacterObject (Character.h). Callers pass 0, -1, -1 before it.
    virtual HRESULT GetCharacter(LONG reserved1, LONG reserved2, LONG reserved3, LONG index,
                                 IUnknown** character) = 0;
    // For painting, which must not wait for a scan to be unpacked. Not ready: the thumbnail is being made,
    // and PSChanged tells when it is there. GetImage makes it at once.
    virtual HRESULT PrepareThumbnail(BOOL* ready) = 0;
    // The same for the pointer and the recommended zones. GetRecommendedZones looks for them at once.
    virtual HRESULT PrepareRecommendedZones(BOOL* ready) = 0;
};

// All iterators are alike: First; while not IsDone: CurrentItem, Next.
template <class Item>
struct IIterator : IUnknown {
    virtual HRESULT First() = 0;
    virtual HRESULT Next() = 0;
    virtual HRESULT IsDone(BOOL* done) = 0;
    virtual HRESULT CurrentItem(Item** item) = 0;
};

// A snapshot in document order.
INTERFACE_ID(IPageSet, "8277513b-1c7a-4423-8620-3fb783444c45")
struct IPageSet : IUnknown {
    virtual HRESULT Count(LONG* count) = 0;
    virtual HRESULT GetItem(LONG index, IPage** page, LONG reserved) = 0;
};

INTERFACE_ID(IPages, "017c0b71-6eda-438e-9261-bf7176c37894")
struct IPages : IUnknown {
    virtual HRESULT Count(LONG* count) = 0;
    virtual HRESULT GetItem(LONG index, IPage** page) = 0;
    virtual HRESULT GetPagesByState(LONG mask, IPageSet** pages) = 0; // any bit of the mask
    virtual HRESULT GetSelected(IPageSet** pages) = 0;
    virtual HRESULT SelectAll() = 0;
    virtual HRESULT UnselectAll() = 0;
    virtual HRESULT Remove(BOOL selected,
                           LONG reserved) = 0; // the selected pages; S_FALSE when there are none
};

// Pages moved, removed, brought in. The same object as IPages.
INTERFACE_ID(IUndoManager, "6428ae87-24f5-44df-8e56-c6f4e8d5db15")
struct IUndoManager : IUnknown {
    virtual HRESULT CanUndo(BOOL* can, LONG reserved) = 0;
    virtual HRESULT CanRedo(BOOL* can, LONG reserved) = 0;
    virtual HRESULT Undo() = 0;
    virtual HRESULT Redo() = 0;
};

INTERFACE_ID(IPageProcessor, "0e6fc953-6304-4a80-99cc-f13ab6aa0a88")
struct IPageProcessor : IUnknown {
    virtual HRESULT ProcessPages(LONG pageOrAll, IP<IUnknown> unused) = 0; // lays out pages with text; -1 all
};

INTERFACE_ID(IDocument, "19619b6a-c863-472a-902a-ec8472dfed24")
struct IDocument : IUnknown {
    virtual HRESULT GetPages(IPages** pages) = 0;
    virtual HRESULT GetUndoManager(IUndoManager** manager) = 0;
    virtual HRESULT GetActivePageNum(LONG* index) = 0; // -1 when there is none
    virtual HRESULT SetActivePageNum(LONG index, LONG force) = 0;
    virtual HRESULT GetPageProcessor(IPageProcessor** processor) = 0;
    virtual HRESULT SetModified(BOOL modified) = 0;
    virtual HRESULT GetStatistics(IStatistics** statistics) = 0;
    virtual HRESULT GetFileName(IDSVar** path) = 0; // empty while the pages have none
    virtual HRESULT GetEngineDocument(IEngineObject** document) = 0;
    virtual HRESULT RaiseEvent(const char* source, const char* event, IDSC_Map* parameters) = 0;
};

} // namespace HM
