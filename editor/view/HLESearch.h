// Carries the engine's search, which knows one page at a time, over the whole document. It walks the pages
// through the view's hooks, asks before it passes an end of the document, and reports the result.
#pragma once

#include "toolkit/engine/LLERecords.h"

class CHLEView;

class CHLESearch {
public:
    explicit CHLESearch(CHLEView* pView) : m_pView(pView) {}

    void Restart() { *this = CHLESearch(m_pView); }
    BOOL FindNext(LLEFindReplace& search); // selects the match; without one `search` stays as it was
    BOOL ReplaceAll(LLEFindReplace& search);

private:
    class Walk;
    BOOL FindOnPage(LLEFindReplace& search) const;
    CString GetFindResult() const;

    CHLEView* m_pView;
    int m_nPagesPassed = 0; // how often the search has gone on to a next page, over all calls of FindNext
    BOOL m_bFoundOnce = FALSE;
};
