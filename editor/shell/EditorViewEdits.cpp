// What the framework must know of an edit: the state of the page, its statistics, a changed image. Most of
// this runs inside the engine's notifications, so the heavier work is posted.
#include "editor/shell/EditorView.h"

#include "editor/shell/DocumentFile.h"
#include "frame/control/ScopedValue.h"
#include "frame/pages/DocumentPages.h"

#include <algorithm>

namespace {

void CountAgain(const HM::IP<HM::IPage>& pPage) {
    HM::IP<HM::IStatistics> statistics;
    if (pPage && SUCCEEDED(pPage->GetStatistics(statistics.Out())))
        statistics->Update(0, 0);
}

// The files that they came from are forgotten when the document is redacted.
std::vector<HM::IP<HM::IPage>> PagesWithFile(const HM::IP<HM::IDocument>& pDocument) {
    std::vector<HM::IP<HM::IPage>> pages;
    ForEachPage(pDocument, [&](const HM::IP<HM::IPage>& page, int) {
        HM::IP<HM::IDSVar> file;
        const WCHAR* name = nullptr;
        if (SUCCEEDED(page->GetOrgImgFileName(file.Out(), nullptr)) && file &&
            SUCCEEDED(file->GetWide(&name)) && name && *name)
            pages.push_back(page);
        return true;
    });
    return pages;
}

template <class T>
HM::IP<T> MakeValue(const HM::IP<HM::IDLMManager>& factory) {
    HM::IP<T> value;
    if (factory)
        factory->CreateInstance(HM::CLSID_DataShop, __uuidof(T), reinterpret_cast<void**>(value.Out()));
    return value;
}

} // namespace

// ---- the page's flag for redaction marks: only pages that have it are redacted ----

BOOL CEditorView::DoCommandV(int nCmd, va_list pArgs) {
    bool bMarksForRedaction = false;
    if (nCmd == LLC_MARK) {
        va_list copy;
        va_copy(copy, pArgs);
        bMarksForRedaction = va_arg(copy, int) == LLE_MARK_REDACTION;
        va_end(copy);
    }
    const CLifeGuard guard(this);
    const auto named = nCmd == LLC_REDACT ? PagesWithFile(m_pQvIDocument) : std::vector<HM::IP<HM::IPage>>();
    const BOOL bDone = CHLEView::DoCommandV(nCmd, pArgs);
    if (bDone)
        std::ranges::for_each(named, CountAgain);        // which has the lists of pages show them anew
    if (bDone && (nCmd == LLC_UNDO || nCmd == LLC_REDO)) // any step may bring marks back, or take them away
        CSmrtPage(m_pIPage).SetRedactionMark(m_document.HasRedactionMarks());
    else if (bDone && (bMarksForRedaction ||
                       (nCmd == LLC_PAGESTREAM && m_document.HasRedactionMarks()))) // marks are pasted too
        CSmrtPage(m_pIPage).SetRedactionMark(TRUE);
    PostUpdateCmdUI();
    return bDone;
}

// ---- the engine's notifications ----

void CEditorView::MarkModified(CSmrtPage page) {
    if (!page.GetPage())
        return;
    page.SetModified(TRUE);
    page.SetState(HM::PS_SAVED, FALSE);
    if (LONG nEdited = 0; SUCCEEDED(page.GetPage()->GetEdited(&nEdited)) && !nEdited)
        page.GetPage()->SetEdited(TRUE);
}

void CEditorView::OnChangeModifiedFlag(BOOL) {
    m_bEditToAnnounce = TRUE;
    if (m_pDocFile)
        m_pDocFile->m_bModified = true;
    else if (m_document.IsPageOpened())
        MarkModified(CSmrtPage(m_pIPage));
}

void CEditorView::OnWordsAccepted() {
    if (m_pDocFile)
        m_pDocFile->m_bModified = true;
    else if (m_pQvIDocument)
        m_pQvIDocument->SetModified(TRUE);
}

void CEditorView::OnChangePageModifiedFlag(int nPage, BOOL) {
    if (m_pDocFile) {
        m_pDocFile->m_bModified = true;
        return;
    }
    CSmrtPage page = GetWFPage(nPage);
    const bool bUnseen = nPage != GetViewingPageIndex();
    MarkModified(page);
    if (bUnseen) {
        page.SetProofed(FALSE);
        CountAgain(page.GetPage());
    }
}

void CEditorView::OnChangeImageModifiedFlag(int nPage, BOOL) {
    if (!ShowsWFDocument())
        return;
    const auto document = m_pQvIDocument;
    const auto parameters = MakeValue<HM::IDSC_Map>(m_wfHelper.GetDLMMgr());
    const auto index = MakeValue<HM::IDSVar>(m_wfHelper.GetDLMMgr());
    if (!parameters || !index || FAILED(index->SetAsLong(nPage)) ||
        FAILED(parameters->Insert(CString(HM::EPN_INDEX), index.get(), 1, 1)))
        return;
    const CLifeGuard guard(this);
    const CScopedValue own(m_bOwnImageChange, TRUE);
    document->RaiseEvent(HM::ESN_DOCMAN, HM::EN_PIMAGECHANGED, parameters.get());
}

void CEditorView::OnSelectionChanged(int nOldType, int nNewType) {
    CHLEView::OnSelectionChanged(nOldType, nNewType);
    m_verifier.OnSelectionChanged();
    PostUpdateCmdUI();
}

// ---- statistics ----

void CEditorView::OnStatisticsChanged() {
    m_bEditToAnnounce = FALSE;
    if (m_hWnd)
        PostMessage(WM_STATISTICSCHANGED);
}

LRESULT CEditorView::OnStatisticsMessage(WPARAM, LPARAM) {
    CountAgain(m_pIPage);
    return 0;
}

void CEditorView::OnSuspectWordCountChanged(int nCount) {
    if (!m_pIPage || !m_document.IsPageOpened())
        return;
    OnStatisticsChanged();
    CSmrtPage(m_pIPage).SetProofed(nCount == 0);
}
