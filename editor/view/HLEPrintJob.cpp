/*
 * Prints through the view itself: a page is opened there and drawn to the printer in slices of one
 * sheet, and at the end the former page is opened again. MFC calls OnPreparePrinting,
 * OnBeginPrinting, OnPrint for a page at a time and OnEndPrinting, in this order. The job made in
 * OnBeginPrinting carries the state from page to page.
 */
#include "editor/view/HLEPrintJob.h"

#include "platform/mfc/App.h"
#include "platform/mfc/Dialog.h"

#include <algorithm>

BOOL CHLEPrintJob::Open(int nPageIndex) {
    if (m_pView->IsPageReady() && m_pView->GetOpenedPageIndex() == nPageIndex)
        return TRUE;
    m_pView->ClosePage(FALSE);
    // The flag is set before the call, so the remaining pages are finished at most once per job,
    // and a cancelled attempt is not repeated.
    if (!std::exchange(m_bPagesFinished, TRUE) &&
        !m_pView->FinishAllPages(m_pView->CreatePrintingProgressMeter()))
        return FALSE;
    const HLEPAGE page = m_pView->GetPage(nPageIndex);
    const BOOL bOpened = m_pView->OpenPage(page, nPageIndex);
    m_pView->ReleasePage(page);
    return bOpened;
}

void CHLEPrintJob::ReopenFormerPage() {
    // With the flag raised, Open does not start finishing pages after the run.
    m_bPagesFinished = TRUE;
    if (m_state.GetPageIndex() >= 0)
        Open(m_state.GetPageIndex());
}

// The caller starts the first sheet and ends the last.
BOOL CHLEPrintJob::PrintPage(CDC& printer, CPrintInfo& info) {
    if (!Open(int(info.m_nCurPage) - 1))
        return FALSE;
    LLEDocument& document = m_pView->GetLLEDocument();
    document.SetAttribDC(printer, TRUE);
    m_pView->SetEngineColors(RGB(0, 0, 0), RGB(255, 255, 255));

    const CSize sheet(printer.GetDeviceCaps(HORZRES), printer.GetDeviceCaps(VERTRES));
    CDWordArray sliceEnds;
    if (m_pView->GetViewFormat() == HLE_VIEW_FACSIVIEW)
        sliceEnds.Add(DWORD(sheet.cy));
    else if (!document.CalculatePageLength(&info, sliceEnds))
        return FALSE;

    // With slice ends of 3000 and 5800, the second slice runs from 3000 to 5800, and the viewport
    // origin of -3000 puts its top at the upper edge of a new sheet.
    for (int nSlice = 0, nTop = 0; nSlice < sliceEnds.GetSize(); nTop = int(sliceEnds[nSlice++])) {
        if (nSlice > 0 && (printer.EndPage() <= 0 || printer.StartPage() <= 0))
            break; // the caller cannot end this sheet either, and reports it
        printer.SetViewportOrg(0, -nTop);
        document.SetViewRect({0, nTop, sheet.cx, int(sliceEnds[nSlice])});
        info.m_rectDraw = {CPoint(0, nTop), sheet};
        CRect clip;
        // This is read after the origin has moved, so the clip box is in the page's coordinates,
        // like the view rectangle.
        printer.GetClipBox(clip);
        document.Draw(printer, clip);
        printer.SetViewportOrg(0, 0);
    }
    return TRUE;
}

// ---- the view's side ----

BOOL CHLEView::OnPreparePrinting(CPrintInfo* pInfo) {
    PRINTDLG& request = pInfo->m_pPD->m_pd;
    request.Flags = (request.Flags & ~(PD_SELECTION | PD_SHOWHELP)) | PD_PAGENUMS;
    pInfo->SetMinPage(1);
    pInfo->SetMaxPage(UINT(std::max(GetPageCount(), 1)));

    const bool bHasDefault = (pInfo->m_bDirect || pInfo->m_bPreview) && DoPreparePrinting(pInfo);
    // For direct printing and preview, DoPreparePrinting sets the range to the whole document, so
    // the viewed page is entered after it: index 4 gives 5 to 5.
    request.nFromPage = request.nToPage = WORD(std::max(GetViewingPageIndex(), 0) + 1);
    if (!bHasDefault &&
        (ShowModal([&] { return pInfo->m_pPD->DoModal(); }) != IDOK || !request.hDC || !m_hWnd))
        return FALSE;
    // Without PD_PAGENUMS the person chose the whole document, but the fields may still hold the
    // viewed page.
    if (!(request.Flags & PD_PAGENUMS)) {
        request.nFromPage = request.nMinPage;
        request.nToPage = request.nMaxPage;
    }
    return TRUE;
}

void CHLEView::OnBeginPrinting(CDC* pDC, CPrintInfo* pInfo) {
    // The job is made first, because its m_state must record zoom and selection before they change
    // below.
    m_pPrintJob = std::make_unique<CHLEPrintJob>(this);
    ChangeProperty(LLE_PROPERTY_NONPRINTING, FALSE);
    ChangeProperty(LLE_PROPERTY_MARKERS, FALSE);
    const HLEZoom actualSize;
    SetZoom(&actualSize, FALSE);
    ShowSelection(FALSE);
    CScrollView::OnBeginPrinting(pDC, pInfo);
}

void CHLEView::OnPrint(CDC* pDC, CPrintInfo* pInfo) {
    if (!m_pPrintJob || !Guarded(HLE_PROCESS_PRINT, [&] { return m_pPrintJob->PrintPage(*pDC, *pInfo); }))
        pInfo->m_bContinuePrinting = FALSE;
}

void CHLEView::OnEndPrinting(CDC*, CPrintInfo*) {
    const std::unique_ptr<CHLEPrintJob> pJob = std::move(m_pPrintJob); // its end restores zoom and selection
    if (!m_hWnd)
        return;
    Guarded(HLE_PROCESS_PRINT, [&] {
        m_document.SetAttribDC(CClientDC(this), FALSE);
        SetEngineColors(::GetSysColor(COLOR_WINDOWTEXT), ::GetSysColor(COLOR_WINDOW));
        if (pJob)
            pJob->ReopenFormerPage();
        RefreshView();
        ShowSelection(TRUE);
    });
}

LRESULT CHLEView::OnPrinterChanged(WPARAM, LPARAM) {
    // CreatePrinterDC attaches the new handle to this same object, which must have none by then.
    m_dcPrinter.DeleteDC();
    AfxGetApp()->CreatePrinterDC(m_dcPrinter);
    m_document.SetMetricDC(m_dcPrinter);
    return 0;
}
