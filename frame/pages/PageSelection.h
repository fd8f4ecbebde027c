// What the selection commands of the page views read and change. The selection is a flag of each page, so all
// views of a document show the same one and follow it by the document's events.
#pragma once

#include "frame/control/TraceScope.h"
#include "platform/mfc/Object.h"
#include "toolkit/framework/Document.h"

// The commands that all views of pages have. Their menu ids follow this order from UnselectAll to Paste.
enum class PageCommand {
    UnselectAll,
    SelectBookmarked,
    SelectRecognized,
    SelectModified,
    SelectSaved,
    SelectProofed,
    SelectNoted,
    SelectOdd,
    SelectEven,
    SelectInvert,
    BookmarkPlace,
    BookmarkRemove,
    Copy,
    Paste,
    Clear,
    SelectAll,
};
const char* GetPageCommandName(PageCommand command); // as the log has it

// Made for one command. It holds the document, since a listener may detach the view at any change. Without a
// document there are no pages.
class CPageSelection {
public:
    // `countMark` is what the view's log has between the name of a count and its value.
    CPageSelection(HM::IP<HM::IDocument> document, CLogName log, const char* countMark)
        : m_pDocument(std::move(document)), m_szView(log.name), m_szCountMark(countMark),
          traceChannel(log.channel) {}

    // As far as pages and clipboard decide it; what the workflow allows is each view's own rule.
    bool IsEnabled(PageCommand command) const;
    void Run(PageCommand command) const; // from UnselectAll to BookmarkRemove

    // ---- predicates of SelectPages and AnyPage ----
    using Predicate = bool (CPageSelection::*)(DWORD mask, HM::IPage& page) const;
    static constexpr DWORD EVEN_PAGES = 0, ODD_PAGES = 1;
    bool ByMask(DWORD mask, HM::IPage& page) const;   // it has one of these states
    bool ByParity(DWORD mask, HM::IPage& page) const; // of its number
    bool ByNotedFlag(DWORD mask, HM::IPage& page) const;
    bool ByInversion(DWORD mask, HM::IPage& page) const; // inverts the page itself and returns false

    // ---- questions ----
    int CountByState(DWORD mask) const;
    bool AnyPage(DWORD mask, Predicate predicate) const;
    bool AnySelectedPage(DWORD mask, bool bHasState) const;
    void GetPageIndexesBySelectionStatus(BOOL bSelected, CDWordArray& indexes) const; // ascending
    int GetSelectionPageCount(BOOL bSelected) const;
    int GetRunPageCount(int nRunKind) const; // of eRunPages
    // Looks behind the page at `nActive` first, then from the start, ignoring case. S_FALSE: there is none.
    HRESULT FindPageByNote(CString text, int nActive, int& nFound) const;

    // ---- changes ----
    void DoUnselectAll() const;
    void SelectPages(DWORD mask, Predicate predicate) const; // adds to the selection
    void SetBookmarks(bool bPlace) const;                    // of the selected pages

private:
    const HM::IP<HM::IDocument> m_pDocument;
    const char* const m_szView;
    const char* const m_szCountMark;
    const LogChannel traceChannel;
};
