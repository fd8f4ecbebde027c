/*
 * Answers whether a page command is available, and carries out those that change the selection or
 * the bookmarks. A table indexed by PageCommand gives a command its state mask and, where pages
 * are chosen by a rule, its predicate. IsEnabled turns the mask into a question to the document,
 * and Run passes mask and predicate to SelectPages, which tries the predicate on page after page.
 * Nothing is cached between calls: states, notes and counts are read anew, so an answer holds
 * until the document next changes.
 */
#include "frame/pages/PageSelection.h"

#include "frame/pages/DocumentPages.h"
#include "frame/pages/PageTransfer.h"
#include "frame/pages/PagesDataSource.h"
#include "frame/pages/SmrtPage.h"

namespace {

// With several bits in `mask` one of them is enough. A page whose state can't be read counts as
// having none.
bool HasState(HM::IPage& page, DWORD mask) {
    LONG state = 0;
    return SUCCEEDED(page.GetState(&state)) && (DWORD(state) & mask);
}

// Ends at the first hit, where the lambda returns false to stop the walk. Going on would overwrite
// `found` with the answer for the next page.
template <class Test>
bool FindPage(const HM::IP<HM::IDocument>& document, Test test) {
    bool found = false;
    ForEachPage(document, [&](const HM::IP<HM::IPage>& page, int) { return !(found = test(*page.get())); });
    return found;
}

// A row is found by position alone, so a new PageCommand needs its row at the same place.
// Otherwise the commands behind it would run with a neighbour's mask and predicate.
struct CommandRow {
    const char* name; // as the log has it
    DWORD mask = 0;   // page state that the command needs, or argument of the predicate
    CPageSelection::Predicate selects = nullptr;
};

// In the order of PageCommand.
constexpr CommandRow commands[] = {
    {"UnselectAll", HM::PS_SELECTED},
    {"SelectBookmarked", HM::PS_BOOKMARKED, &CPageSelection::ByMask},
    {"SelectRecognized", HM::PS_RECOGNISED, &CPageSelection::ByMask},
    {"SelectModified", HM::PS_MODIFIED, &CPageSelection::ByMask},
    {"SelectSaved", HM::PS_SAVED, &CPageSelection::ByMask},
    {"SelectProofed", HM::PS_PROOFED, &CPageSelection::ByMask},
    {"SelectNoted", 0, &CPageSelection::ByNotedFlag},
    {"SelectOdd", CPageSelection::ODD_PAGES, &CPageSelection::ByParity},
    {"SelectEven", CPageSelection::EVEN_PAGES, &CPageSelection::ByParity},
    {"SelectInvert", 0, &CPageSelection::ByInversion},
    {"BookmarkPlace", HM::PS_BOOKMARKED},
    {"BookmarkRemove", HM::PS_BOOKMARKED},
    {"Copy", HM::PS_SELECTED},
    {"Paste"},
    {"EditClear", HM::PS_SELECTED},
    {"SelectAll", HM::PS_SELECTED},
};

} // namespace

// ---- commands ---------------------------------------------------------------------------------------------

const char* GetPageCommandName(PageCommand command) { return commands[size_t(command)].name; }

bool CPageSelection::IsEnabled(PageCommand command) const {
    const DWORD mask = commands[size_t(command)].mask;
    switch (command) {
    case PageCommand::SelectAll:
        // With 5 pages, 3 of them selected, 5 > 3 leaves something to select. With all 5 selected,
        // or without pages, the command is off.
        return CountPages(m_pDocument) > CountByState(mask);
    case PageCommand::SelectNoted:
        return AnyPage(mask, &CPageSelection::ByNotedFlag);
    case PageCommand::SelectOdd:
    case PageCommand::SelectInvert:
        return true;
    case PageCommand::SelectEven:
        // The first even page number is 2, so one page isn't enough.
        return CountPages(m_pDocument) > 1;
    case PageCommand::BookmarkPlace:
        // Placing needs a selected page without a bookmark, removing needs one with it, so a mixed
        // selection enables both.
        return AnySelectedPage(mask, false);
    case PageCommand::BookmarkRemove:
        return AnySelectedPage(mask, true);
    case PageCommand::Paste:
        return CanPastePages();
    default:
        // At least one page must have the state in the row: a saved page for SelectSaved, a
        // selected one for Copy and Clear.
        return CountByState(mask) > 0;
    }
}

void CPageSelection::Run(PageCommand command) const {
    const CommandRow& row = commands[size_t(command)];
    TRACE_MESSAGE(Detail, m_szView, ".On", row.name, ".");
    // Bookmarks go to the selected pages, so this has to return before the selection is cleared
    // below.
    if (command == PageCommand::BookmarkPlace || command == PageCommand::BookmarkRemove)
        return SetBookmarks(command == PageCommand::BookmarkPlace);
    // The other select commands replace the selection. Inversion reads the old flags; after
    // clearing them it would simply select all pages.
    if (command != PageCommand::SelectInvert)
        DoUnselectAll();
    // UnselectAll has no predicate and is finished by now.
    if (row.selects)
        SelectPages(row.mask, row.selects);
}

// ---- predicates -------------------------------------------------------------------------------------------

bool CPageSelection::ByMask(DWORD mask, HM::IPage& page) const {
    TRACE_MESSAGE(Detail, m_szView, ".ByMask: <mask = ", mask, ">");
    return HasState(page, mask);
}

bool CPageSelection::ByParity(DWORD mask, HM::IPage& page) const {
    TRACE_MESSAGE(Detail, m_szView, ".ByParity: <mask = ", mask, ">");
    LONG index = 0;
    // The index counts from 0, the page number from 1. Index 0 is page 1, and 1 % 2 matches
    // ODD_PAGES; index 3 is page 4, and 4 % 2 matches EVEN_PAGES.
    return SUCCEEDED(page.GetIndex(&index)) && DWORD(index + 1) % 2 == mask % 2;
}

// The mask is there to fit Predicate. A note that can't be read counts as none here, whereas
// FindPageByNote gives up on it.
bool CPageSelection::ByNotedFlag(DWORD, HM::IPage& page) const {
    CString note;
    return SUCCEEDED(GetPageNote(page, note)) && !note.IsEmpty();
}

bool CPageSelection::ByInversion(DWORD, HM::IPage& page) const {
    BOOL selected = FALSE;
    if (SUCCEEDED(page.IsSelected(&selected)))
        selected ? page.Unselect() : page.Select();
    // True would make SelectPages select the page afterwards and so undo the Unselect above.
    return false;
}

// ---- questions --------------------------------------------------------------------------------------------

int CPageSelection::CountByState(DWORD mask) const {
    // Asks the document for the set of pages with this state instead of walking them. Without a
    // document or a set the count is 0, which turns off the commands that need such a page.
    const HM::IP<HM::IPages> pages = PagesOf(m_pDocument);
    HM::IP<HM::IPageSet> set;
    LONG count = 0;
    if (pages && SUCCEEDED(pages->GetPagesByState(LONG(mask), set.Out())))
        set->Count(&count);
    return int(count);
}

bool CPageSelection::AnyPage(DWORD mask, Predicate predicate) const {
    return FindPage(m_pDocument, [&](HM::IPage& page) { return (this->*predicate)(mask, page); });
}

bool CPageSelection::AnySelectedPage(DWORD mask, bool bHasState) const {
    return FindPage(m_pDocument, [&](HM::IPage& page) {
        return HasState(page, HM::PS_SELECTED) && HasState(page, mask) == bHasState;
    });
}

void CPageSelection::GetPageIndexesBySelectionStatus(BOOL bSelected, CDWordArray& indexes) const {
    TRACE_MESSAGE(Detail, m_szView, ".GetPageIndexesBySelectionStatus.");
    indexes.RemoveAll();
    ForEachPage(m_pDocument, [&](const HM::IP<HM::IPage>& page, int index) {
        // The negations reduce both sides to true or false, since a BOOL may hold a nonzero value
        // other than 1.
        if (!CSmrtPage(page).IsSelected() == !bSelected)
            indexes.Add(DWORD(index));
        return true;
    });
}

int CPageSelection::GetSelectionPageCount(BOOL bSelected) const {
    const HM::IP<HM::IDocument>& pIDoc = m_pDocument; // as the log names it
    TRACE_CHECK(!pIDoc.empty());
    const int nSelected = CountByState(HM::PS_SELECTED);
    // Unselected pages are counted as the rest: 10 pages with 3 selected give 7.
    const int nCount = bSelected ? nSelected : CountPages(pIDoc) - nSelected;
    TRACE_MESSAGE(Detail, m_szView, ".GetSelectionPageCount", m_szCountMark, " <nCount = ", nCount, ">");
    return nCount;
}

int CPageSelection::GetRunPageCount(int nRunKind) const {
    const HM::IP<HM::IDocument>& pIDoc = m_pDocument;
    TRACE_CHECK(!pIDoc.empty());
    // Without this, RUN_ONE would count a page that doesn't exist.
    if (!pIDoc)
        return 0;
    const int nPageCount = CountPages(pIDoc);
    int nCount = nRunKind == RUN_ALL ? nPageCount : 1;
    // With 10 pages and 3 selected, RUN_ALL gives 10, RUN_ONE 1 and RUN_SELECTED 3. An unknown
    // kind is counted like the selection.
    if (nRunKind != RUN_ALL && nRunKind != RUN_ONE) {
        nCount = GetSelectionPageCount(TRUE);
        TRACE_CHECK(nCount > 0);
        TRACE_CHECK(nCount <= nPageCount);
    }
    TRACE_MESSAGE(Detail, m_szView, ".GetRunPageCount", m_szCountMark, " <nCount = ", nCount, ">");
    return nCount;
}

HRESULT CPageSelection::FindPageByNote(CString text, int nActive, int& nFound) const {
    text.MakeLower();
    const int nPageCount = CountPages(m_pDocument);
    for (int i = 1; i <= nPageCount; ++i) {
        // The active page comes last: from 2 in 5 pages the order is 3, 4, 0, 1, 2. With -1, when
        // no page is active, it is 0 to 4. Without pages the loop doesn't run, so nothing is
        // divided by zero.
        const int nIndex = (nActive + i) % nPageCount;
        const HM::IP<HM::IPage> page = CSmrtPage(m_pDocument, nIndex).GetPage();
        CString note;
        // A page that can't be read ends the search with its error. `nFound` then keeps the
        // caller's value, as it does for S_FALSE.
        if (const HRESULT result = page ? GetPageNote(*page.get(), note) : E_FAIL; FAILED(result)) {
            TRACE_MESSAGE(Error, m_szView,
                          ".OnGotoPage: HM::IPage::GetNote object is empty! HRESULT = ", result);
            return result;
        }
        if (note.MakeLower().Find(text) >= 0) {
            nFound = nIndex;
            return S_OK;
        }
    }
    return S_FALSE;
}

// ---- changes ----------------------------------------------------------------------------------------------

void CPageSelection::DoUnselectAll() const {
    if (const auto pages = PagesOf(m_pDocument))
        pages->UnselectAll();
}

void CPageSelection::SelectPages(DWORD mask, Predicate predicate) const {
    TRACE_MESSAGE(Detail, m_szView, ".SelectPages: <mask = ", mask, ">");
    ForEachPage(m_pDocument, [&](const HM::IP<HM::IPage>& page, int) {
        // A page that the predicate rejects is passed over. A failed Select returns false to end
        // the walk, and the pages selected so far stay selected.
        return !(this->*predicate)(mask, *page.get()) || SUCCEEDED(page->Select());
    });
}

void CPageSelection::SetBookmarks(bool bPlace) const {
    const HM::IP<HM::IPages> pages = PagesOf(m_pDocument);
    HM::IP<HM::IPageSet> selected;
    LONG nCount = 0;
    if (!pages || FAILED(pages->GetSelected(selected.Out())) || FAILED(selected->Count(&nCount)))
        return;
    HM::IP<HM::IPage> page;
    // Pages that already are as wanted are skipped, so their state isn't set again.
    for (LONG i = 0; i < nCount; ++i)
        if (SUCCEEDED(selected->GetItem(i, page.Out(), 0)) &&
            HasState(*page.get(), HM::PS_BOOKMARKED) != bPlace)
            page->SetState(bPlace ? HM::PS_BOOKMARKED : 0, HM::PS_BOOKMARKED);
    // This depends on the number of selected pages, not on how many of them were changed.
    if (nCount > 0)
        m_pDocument->SetModified(TRUE);
}
