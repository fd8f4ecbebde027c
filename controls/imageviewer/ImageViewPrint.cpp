// Printing: the active page, a range of pages, or those that are selected in the document.
#include "controls/imageviewer/ImageView.h"

#include "editor/shell/EditorViewIds.h"
#include "editor/shell/MainWindowLock.h"
#include "frame/control/DlgPrint.h"
#include "frame/control/Platform.h"
#include "frame/control/ResourceIds.h"
#include "frame/control/TraceScope.h"
#include "frame/pages/DocumentPages.h"
#include "frame/pages/PaperShape.h"
#include "frame/pages/SmrtPage.h"
#include "platform/gdi/Spooler.h"
#include "platform/mfc/App.h"

namespace {

// Settles printer and pages, then runs the print job page by page behind a progress window.
// PrintImage is the way in: OnPreparePrinting fills the CPrintInfo and obtains the printer
// context, a list of page numbers is made, and RunPrintJob sends each through PrintPage, which has
// OnPrint draw it. The CPrintInfo carries the settings, the job number, the current page and the
// sheet's rectangle from step to step. Its page numbers count from 1, those given to PrintImage
// from 0. Dialogs and the job handle messages meanwhile, so m_hWnd is tested again after them.
constexpr LogChannel traceChannel = LogChannel::ImageViewer;

// Standard texts of the application framework.
constexpr UINT IDS_PRINT_ON_PORT = 0xF040, IDS_PRINT_TO_FILE = 0xF049, IDS_PRINT_PAGE = 0xF043,
               IDS_PRINT_PAGE_DESCRIPTION = 0xF044, IDS_PRINT_EXTENSION = 0xF045,
               IDS_PRINT_FILE_NAME = 0xF046, IDS_PRINT_FILTER = 0xF047, IDS_PRINT_FILE_TITLE = 0xF048,
               IDS_PRINT_NOT_STARTED = 0xF106;

CString LoadText(UINT id) {
    CString text;
    text.LoadString(id);
    return text;
}

CString GetFileTitle(const CString& path) { return ground::fileName(path.GetString()).c_str(); }

CString GetDocumentTitle(const HM::IP<HM::IDocument>& document) {
    HM::IP<HM::IDSVar> path;
    // Stays null without a document or when the name can't be had; the title is then made from an
    // empty string.
    const WCHAR* text = nullptr;
    if (document && SUCCEEDED(document->GetFileName(path.Out())) && path)
        path->GetWide(&text);
    return GetFileTitle(text);
}

// From the first to the last one, also backwards; numbers beyond the document mean its ends.
std::vector<UINT> GetPageRange(const CPrintInfo& info, int from, int to) {
    // std::clamp needs least <= most. OnPreparePrinting sees to that with a minimum of 1 and a
    // maximum of at least 1.
    const int least = int(info.GetMinPage()), most = int(info.GetMaxPage());
    const int last = std::clamp(to, least, most);
    std::vector<UINT> pages;
    // The last page is added after the loop, so the list is never empty and equal ends give one
    // page. Example: from 5 to 2 in a document of 4 pages starts at 4 and gives 4, 3, 2.
    for (int page = std::clamp(from, least, most); page != last; page += page < last ? 1 : -1)
        pages.push_back(UINT(page));
    pages.push_back(UINT(last));
    return pages;
}

std::vector<UINT> GetSelectedNumbers(const HM::IP<HM::IDocument>& document) {
    std::vector<UINT> numbers;
    // The document counts its pages from 0, the print job from 1.
    for (const int index : GetSelectedPages(document))
        numbers.push_back(UINT(index + 1));
    return numbers;
}

// A page that couldn't be ended is no failure when the spooler begins the job again.
bool IsJobRestarting(const CPrintInfo& info) {
    HANDLE printer = nullptr;
    if (!OpenPrinter(info.m_pPD->GetDeviceName(), &printer, nullptr))
        return false;
    const DWORD job = DWORD(info.m_nJobNumber);
    DWORD size = 0;
    std::vector<BYTE> facts;
    // Asked without a buffer first, to learn the size: the call is expected to fail with
    // ERROR_INSUFFICIENT_BUFFER, and the second one fetches the facts. The job may be gone by
    // then, in which case known is false.
    bool known = GetJob(printer, job, 1, nullptr, 0, &size);
    if (!known && ::GetLastError() == ERROR_INSUFFICIENT_BUFFER) {
        facts.resize(size);
        known = GetJob(printer, job, 1, facts.data(), size, &size);
    }
    ClosePrinter(printer);
    return known && !facts.empty() &&
           reinterpret_cast<const JOB_INFO_1W*>(facts.data())->Status & JOB_STATUS_RESTART;
}

} // namespace

// Asked before the job, after each page and again in OnPrint, so a permission that is withdrawn on
// the way ends the job.
BOOL CImageView::IsPrintingEnabled() { return GetSecurityLevel(DOCLEVEL); }

// Drawing is in view pixels.
void CImageView::OnPrepareDC(CDC* pDC, CPrintInfo*) {
    // A printing context keeps its origin: the scroll position must not shift what goes on paper.
    if (!pDC->IsPrinting())
        pDC->SetViewportOrg(CPoint(GetViewOrigin()));
}

// ---- before the job ---------------------------------------------------------------------------------------

BOOL CImageView::OnPreparePrinting(CPrintInfo* pInfo) {
    AFX_MANAGE_STATE(AfxGetStaticModuleState());
    TRACE_MESSAGE(Detail, "ImageView.OnPreparePrinting.");
    if (!m_pQvIDocument || !m_pPage)
        return FALSE;
    CPrintDialog& dialog = *pInfo->m_pPD;
    PRINTDLG& settings = dialog.m_pd;
    // The dialog starts with the page range chosen. The choice of selected pages is offered first
    // and blocked again below if nothing is selected.
    settings.Flags = (settings.Flags & ~(PD_NOSELECTION | PD_SHOWHELP)) | PD_PAGENUMS;
    if (GetSelectedPages(m_pQvIDocument).empty())
        settings.Flags |= PD_NOSELECTION;
    pInfo->SetMinPage(1);
    pInfo->SetMaxPage(UINT(std::max(CountPages(m_pQvIDocument), 1)));
    // The active page is the preset range: index 4 gives 5 to 5. A direct job that shows no dialog
    // keeps it and so prints this page alone.
    settings.nFromPage = settings.nToPage = WORD(CSmrtPage(m_pPage).GetIndex() + 1);

    const auto ask = [&] { return ShowModal([&] { return dialog.DoModal(); }) == IDOK; };
    if (pInfo->m_bDirect || pInfo->m_bPreview) {
        // Without a default printer the user has to choose one, unless the job is silent.
        const bool silent = pInfo->m_lpUserData != nullptr;
        if (!settings.hDC && !dialog.GetDefaults() && (silent || !ask()))
            return FALSE;
        // The defaults may name a printer without supplying a context for it.
        if (!settings.hDC)
            dialog.CreatePrinterDC();
    } else if (!ask()) {
        return FALSE;
    }
    if (!settings.hDC)
        return FALSE;
    pInfo->m_strPageDesc.LoadString(IDS_PRINT_PAGE_DESCRIPTION);
    // For all pages or a selection the range fields span the whole document. PrintImage checks for
    // a selection before it uses them.
    if (!dialog.PrintRange()) {
        settings.nFromPage = settings.nMinPage;
        settings.nToPage = settings.nMaxPage;
    }
    return TRUE;
}

void CImageView::PrintImage(BOOL bForceRange, int nFromPage, int nToPage) {
    AFX_MANAGE_STATE(AfxGetStaticModuleState());
    TRACE_MESSAGE(Detail, "ImageView.PrintImage: <bForceRange = ", bForceRange, "> <nFromPage = ", nFromPage,
                  "> <nToPage = ", nToPage, ">");
    if (!IsPrintingEnabled())
        return;
    // The dialogs and the job handle messages that may close the view, and members are still read
    // afterwards.
    const CLifeGuard guard(this);
    CPrintInfo info;
    info.m_bDirect = bForceRange || !m_bPrintDialog;
    info.m_lpUserData = bForceRange ? this : nullptr; // marks a job that asks nothing
    if (!OnPreparePrinting(&info))
        return;

    CString file;
    if (info.m_pPD->m_pd.Flags & PD_PRINTTOFILE) {
        CFileDialog dialog(FALSE, LoadText(IDS_PRINT_EXTENSION), LoadText(IDS_PRINT_FILE_NAME),
                           OFN_HIDEREADONLY | OFN_OVERWRITEPROMPT, LoadText(IDS_PRINT_FILTER));
        // lpstrTitle is a bare pointer, so the text has to live until the dialog has closed.
        const CString title = LoadText(IDS_PRINT_FILE_TITLE);
        dialog.m_ofn.lpstrTitle = title;
        if (ShowModal([&] { return dialog.DoModal(); }) != IDOK)
            return;
        file = dialog.GetPathName();
    }

    // A forced range wins over what the settings say. It counts from 0: 0 to 2 becomes pages 1 to
    // 3. Otherwise a chosen selection comes before the range.
    const std::vector<UINT> pages = bForceRange ? GetPageRange(info, nFromPage + 1, nToPage + 1)
                                    : info.m_pPD->PrintSelection()
                                        ? GetSelectedNumbers(m_pQvIDocument)
                                        : GetPageRange(info, int(info.GetFromPage()), int(info.GetToPage()));
    // The view may have been closed while a dialog was open.
    if (!m_hWnd)
        return;
    if (const UINT failure = RunPrintJob(info, pages, file); failure && m_hWnd)
        AskUser(failure, MB_OK | MB_ICONEXCLAMATION);
}

// ---- the job ----------------------------------------------------------------------------------------------

// Returns the text that tells of a failure; 0 also when the person has cancelled the job.
UINT CImageView::RunPrintJob(CPrintInfo& info, const std::vector<UINT>& pages, const CString& file) {
    // Copied up front, since the document may be closed while the job runs.
    const CString title = GetDocumentTitle(m_pQvIDocument);
    CString port;
    if (file.IsEmpty())
        AfxFormatString1(port, IDS_PRINT_ON_PORT, info.m_pPD->GetPortName());
    else
        AfxFormatString1(port, IDS_PRINT_TO_FILE, GetFileTitle(file));

    CDC printer;
    // The context now belongs to printer, which deletes it. The null left behind keeps the
    // dialog's data from deleting it a second time.
    printer.Attach(std::exchange(info.m_pPD->m_pd.hDC, nullptr));
    // Attaching doesn't set this. OnPrepareDC relies on it to leave the origin alone.
    printer.m_bPrinting = TRUE;
    ::SetAbortProc(printer, PrintingAbortProc);
    OnBeginPrinting(&printer, &info);

    // The main window is enabled before the dialog is destroyed, or another program would be activated.
    CPrintingDialog progress(this);
    // Locals are destroyed in reverse order, so the lock has to be declared after the dialog to be
    // released before it.
    const CMainWindowLock lock(GetTopLevelParent()->GetSafeHwnd());
    progress.SetWindowText(title);
    progress.SetDlgItemText(IDC_PRINTING_DOCUMENT, title);
    progress.SetDlgItemText(IDC_PRINTING_PRINTER, GetPrinterTitle(info.m_pPD->GetDeviceName()));
    progress.SetDlgItemText(IDC_PRINTING_PORT, port);
    progress.ShowWindow(SW_SHOW);
    // Painted at once, as the first page may keep this thread busy for a while.
    progress.UpdateWindow();

    DOCINFO document{};
    document.cbSize = sizeof document;
    document.lpszDocName = title;
    // With null the output goes to the printer's port, otherwise into the file.
    document.lpszOutput = file.IsEmpty() ? nullptr : file.GetString();
    // A positive result is the spooler's job number, which IsJobRestarting needs later; 0 or less
    // means that no job was begun.
    info.m_nJobNumber = printer.StartDoc(&document);
    UINT failure = info.m_nJobNumber > 0 ? 0 : IDS_PRINT_NOT_STARTED;
    if (!failure) {
        const CString text = LoadText(IDS_PRINT_PAGE);
        bool good = true;
        for (const UINT page : pages) {
            info.m_nCurPage = page;
            OnPrepareDC(&printer, &info);
            // Leaves good as it is, so the job ends normally with the pages printed so far.
            if (!info.m_bContinuePrinting)
                break;
            CString number;
            number.Format(text, page);
            progress.SetDlgItemText(IDC_PRINTING_PAGE, number);
            // Messages are handled meanwhile, and may close the document.
            good = PrintPage(printer, info) && PrintingAbortProc(printer, 0) && m_hWnd && IsPrintingEnabled();
            if (!good)
                break;
        }
        // An aborted job is discarded as a whole. EndDoc can still fail after good pages, and that
        // counts as a failure too.
        if (!good)
            printer.AbortDoc();
        else
            good = printer.EndDoc() > 0;
        // Somebody who has cancelled, closed the view or withdrawn the permission needs no
        // message, so the result stays 0.
        const bool isGivenUp = g_bPrintUserAbort || !m_hWnd || !IsPrintingEnabled();
        if (!good && !isGivenUp)
            failure = IDS_PRINT_FAILED;
    }
    // Matches OnBeginPrinting on every way through, also when the job could not be started.
    OnEndPrinting(&printer, &info);
    return failure;
}

bool CImageView::PrintPage(CDC& printer, CPrintInfo& info) try {
    TurnPaper(printer, info, m_pQvIDocument);
    // Measured anew for each page, after TurnPaper. This is the full sheet including the margins
    // that the printer can't reach, first in device pixels, then converted to logical units.
    info.m_rectDraw =
        CRect(0, 0, printer.GetDeviceCaps(PHYSICALWIDTH), printer.GetDeviceCaps(PHYSICALHEIGHT));
    printer.DPtoLP(info.m_rectDraw);
    if (printer.StartPage() <= 0)
        return false;
    // Called again because StartPage may reset the attributes of the context.
    OnPrepareDC(&printer, &info);
    OnPrint(&printer, &info);
    const int ended = printer.EndPage();
    // Only SP_ERROR is looked into further; any other result of 0 or less makes RunPrintJob abort
    // the job.
    return ended > 0 || (ended == SP_ERROR && IsJobRestarting(info));
} catch (const std::bad_alloc&) { // a sheet is large
    return false;
}

// The renderer keeps its state for the screen separate from that for paper.
void CImageView::OnPrint(CDC* pDC, CPrintInfo* pInfo) {
    TRACE_MESSAGE(Detail, "ImageView.OnPrint.");
    // Without an image nothing is drawn, but PrintPage still ends the page, so an empty sheet
    // comes out and the job goes on.
    if (IsPrintingEnabled() && m_render.HasImage())
        m_render.Print(m_pQvIDocument, pDC, pInfo);
}
