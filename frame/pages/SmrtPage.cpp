#include "frame/pages/SmrtPage.h"

CSmrtPage::CSmrtPage(HM::IP<HM::IDocument> document, LONG index) {
    HM::IP<HM::IPages> pages;
    if (document && SUCCEEDED(document->GetPages(pages.Out())) && pages)
        pages->GetItem(index, m_pPage.Out());
}

LONG CSmrtPage::GetState() const {
    LONG state = 0;
    return m_pPage && SUCCEEDED(m_pPage->GetState(&state)) ? state : 0;
}

int CSmrtPage::GetStatus() const {
    const LONG state = GetState();
    if (!(state & HM::PS_RECOGNISED))
        return state & HM::PS_PENDING ? 3 : 0;
    if (state & HM::PS_SAVED)
        return 4;
    if (state & HM::PS_PENDING)
        return 3;
    return state & HM::PS_MODIFIED ? 2 : 1;
}

BOOL CSmrtPage::IsSelected() const {
    BOOL selected = FALSE;
    return m_pPage && SUCCEEDED(m_pPage->IsSelected(&selected)) && selected;
}

LONG CSmrtPage::GetIndex() const {
    LONG index = -1;
    return m_pPage && SUCCEEDED(m_pPage->GetIndex(&index)) ? index : -1;
}
