// One run of the printer. The view opens each page in turn at 100 %, without marks and selection; at the end
// it shows again what it showed before.
#pragma once

#include "editor/view/HLEView.h"

class CHLEPrintJob {
public:
    explicit CHLEPrintJob(CHLEView* pView) : m_pView(pView), m_state(pView) {}

    BOOL PrintPage(CDC& printer, CPrintInfo& info); // a page of text may take several sheets
    void ReopenFormerPage();

private:
    BOOL Open(int nPageIndex);

    CHLEView* const m_pView;
    const CHLEView::CSaveStateHelper m_state;
    BOOL m_bPagesFinished = FALSE;
};
