/*
 * Finds a page by its index and boils its state flags down to one status. An empty handle answers
 * with no flags, index -1 and a null GUID.
 */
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
    // Until a page is recognised only the pending flag counts. After that saved outranks pending,
    // and pending outranks modified: a page with all three is STATUS_SAVED.
    if (!(state & HM::PS_RECOGNISED))
        return state & HM::PS_PENDING ? STATUS_PENDING : STATUS_UNRECOGNISED;
    if (state & HM::PS_SAVED)
        return STATUS_SAVED;
    if (state & HM::PS_PENDING)
        return STATUS_PENDING;
    return state & HM::PS_MODIFIED ? STATUS_MODIFIED : STATUS_RECOGNISED;
}

BOOL CSmrtPage::IsSelected() const {
    BOOL selected = FALSE;
    return m_pPage && SUCCEEDED(m_pPage->IsSelected(&selected)) && selected;
}

LONG CSmrtPage::GetIndex() const {
    LONG index = -1;
    return m_pPage && SUCCEEDED(m_pPage->GetIndex(&index)) ? index : -1;
}

void CSmrtPage::SetState(LONG flag, BOOL on) {
    constexpr LONG allBits = -1;
    LONG state = 0;
    // Writes only if a bit of the flag has to change; the other bits go back as they were just
    // read.
    if (m_pPage && SUCCEEDED(m_pPage->GetState(&state)) && (state & flag) != (on ? flag : 0))
        m_pPage->SetState(on ? state | flag : state & ~flag, allBits);
}

GUID CSmrtPage::GetTrainingGuid() const {
    GUID guid = GUID_NULL;
    if (m_pPage)
        m_pPage->GetTrainingGuid(&guid);
    return guid;
}

void CSmrtPage::SetTrainingGuid(REFGUID guid) {
    if (m_pPage)
        m_pPage->SetTrainingGuid(guid);
}
