// Carries the engine's search, which knows one page at a time, over the whole document. It walks the pages
// through the view's hooks, asks before it passes an end of the document, and reports the result.
#pragma once

#include "toolkit/engine/LLERecords.h"

class CHLEView;

class CHLESearch {
public:
    explicit CHLESearch(CHLEView* pView) : m_pView(pView) {}

    void Restart();
    BOOL FindNext(LLEFindReplace& search);   // selects the match; without one `search` stays as it was
    BOOL StepOnPage(LLEFindReplace& search); // finds or replaces one match on the record's page
    BOOL ReplaceAll(LLEFindReplace& search);

private:
    class Walk;
    BOOL FindOnPage(LLEFindReplace& search) const;
    BOOL IsInActiveZone(const LLEFindReplace& match) const;
    BOOL HasComeRound(const LLEFindReplace& match) const;
    void Remember(const LLEFindReplace& match);
    CString GetFindResult() const;

    CHLEView* const m_pView;
    int m_nPagesPassed = 0; // how often the search has gone on to a next page, over all calls of FindNext
    BOOL m_bFoundOnce = FALSE;
    // The first match on the page where the search began: there the round ends. It follows the edits while
    // that page is open.
    _LS_OBJID m_firstPage{0, 0};
    LLERange m_firstMatch;
};
