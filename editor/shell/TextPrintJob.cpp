/*
 * Prints a document's pages from the editor view, playing the part that the framework's own print
 * command has. Run prepares the job, lends the print dialog's device context to m_printer and
 * calls the view's printing methods in the framework's order. PrintDocument opens the spooler job
 * and sends the pages through PrintPage until one returns false. The view's window may vanish
 * during the dialogs or the job, so it is checked again before the view is used further.
 */
#include "editor/shell/TextPrintJob.h"

#include "editor/dialogs/HLEDialog.h"
#include "editor/shell/EditorView.h"
#include "editor/shell/EditorViewIds.h"
#include "editor/shell/MainWindowLock.h"
#include "frame/control/DlgPrint.h"
#include "frame/control/ResourceIds.h"
#include "frame/pages/DocumentPages.h"
#include "frame/pages/PaperShape.h"
#include "platform/gdi/Spooler.h"

#include <algorithm>

constexpr LogChannel traceChannel = LogChannel::Editor;

namespace {

// Strings of the application framework.
constexpr UINT IDS_PRINT_ON_PORT = 0xF040, IDS_PRINT_PAGE = 0xF043, IDS_PRINT_EXTENSION = 0xF045,
               IDS_PRINT_FILENAME = 0xF046, IDS_PRINT_FILTER = 0xF047, IDS_PRINT_CAPTION = 0xF048,
               IDS_PRINT_TO_FILE = 0xF049, IDS_PRINT_NOT_STARTED = 0xF106;

// Inside the toolkit's desktop application, its own PDF printers can't be printed to.
constexpr WCHAR DESKTOP_WINDOW_CLASS[] = u"Quorval17_MainWnd_Class";
// The names must be in lower case, since they are looked for in a text made lower case.
constexpr std::pair<LPCWSTR, UINT> refusedPrinters[] = {{u"halvero pdf printer", IDS_NO_PDF_PRINTER},
                                                        {u"halvero pagemint!", IDS_NO_PAGEMINT_PRINTER}};

} // namespace

void CTextPrintJob::Run(std::optional<CRange> range) {
    const CPrintInfo& printInfo = m_info;
    TRACE_CHECK(printInfo.m_pPD != NULL);
    // A given range goes straight to the printer, as does a view whose print dialog is switched
    // off.
    m_info.m_bDirect = range || !m_view.IsPrintDialogEnabled();
    if (!m_view.OnPreparePrinting(&m_info) || !m_view.m_hWnd)
        return;
    TRACE_CHECK(printInfo.m_pPD->m_pd.hDC != NULL);
    if (IsPrinterRefused() || !ChooseOutputFile())
        return;

    m_printer.Attach(m_info.m_pPD->m_pd.hDC);
    m_printer.m_bPrinting = TRUE;
    m_view.OnBeginPrinting(&m_printer, &m_info);
    // The pages are worked out after OnBeginPrinting, where a view may still set its first and
    // last page.
    const UINT nFailureID = PrintDocument(GetPages(range));
    if (m_view.m_hWnd)
        m_view.OnEndPrinting(&m_printer, &m_info);
    m_printer.Detach(); // it is the print dialog's
    if (nFailureID && m_view.m_hWnd)
        m_view.ShowEditorMessage(nFailureID, MB_ICONEXCLAMATION);
}

bool CTextPrintJob::IsPrinterRefused() {
    WCHAR szClass[32] = {};
    ::GetClassNameW(m_view.GetTopLevelParent()->m_hWnd, szClass, int(std::size(szClass)));
    if (CString(szClass).CompareNoCase(DESKTOP_WINDOW_CLASS) != 0)
        return false;
    const CPrintDialog& dialog = *m_info.m_pPD;
    // The three names are searched as one text, so a match in the driver or port name refuses a
    // renamed printer too.
    CString strPrinter = dialog.GetDeviceName() + dialog.GetDriverName() + dialog.GetPortName();
    strPrinter.MakeLower();
    for (const auto& [pszName, nTextID] : refusedPrinters)
        if (strPrinter.Find(pszName) >= 0) {
            const CString strText = HLELoadString(nTextID);
            m_view.ShowModal([&] { return m_view.MessageBox(strText, m_strAppName, MB_ICONINFORMATION); });
            return true;
        }
    return false;
}

// True also when none is needed.
bool CTextPrintJob::ChooseOutputFile() {
    if (!(m_info.m_pPD->m_pd.Flags & PD_PRINTTOFILE))
        return true;
    const CString strCaption = HLELoadString(IDS_PRINT_CAPTION);
    CFileDialog dialog(FALSE, HLELoadString(IDS_PRINT_EXTENSION), HLELoadString(IDS_PRINT_FILENAME),
                       OFN_HIDEREADONLY | OFN_OVERWRITEPROMPT, HLELoadString(IDS_PRINT_FILTER));
    // The dialog keeps only the pointer, so strCaption has to outlive DoModal.
    dialog.m_ofn.lpstrTitle = strCaption;
    if (m_view.ShowModal([&] { return dialog.DoModal(); }) != IDOK)
        return false;
    m_strOutputFile = dialog.GetPathName();
    return true;
}

// Empty when there is no document or its file name can't be had.
CString CTextPrintJob::GetTitle() const {
    HM::IP<HM::IDSVar> file;
    const WCHAR* pszPath = u"";
    if (const auto document = m_view.GetWFDocument();
        document && SUCCEEDED(document->GetFileName(file.Out())))
        file->GetWide(&pszPath);
    return ground::fileName(pszPath);
}

std::vector<UINT> CTextPrintJob::GetPages(std::optional<CRange> range) const {
    std::vector<UINT> pages;
    if (m_info.m_pPD->PrintSelection()) {
        // Selected pages are indices from 0, while printing counts from 1.
        for (const int nIndex : GetSelectedPages(m_view.GetWFDocument()))
            pages.push_back(UINT(nIndex) + 1);
        return pages;
    }
    const auto within = [&](UINT nPage) {
        return std::clamp(nPage, m_info.GetMinPage(), m_info.GetMaxPage());
    };
    const auto [nFirst, nLast] = range.value_or(CRange{m_info.GetFromPage(), m_info.GetToPage()});
    // Both ends are brought within the document, and a backward range is collected upwards, then
    // reversed. With pages 1 to 4, a range of 5 to 2 gives 2, 3, 4 and then 4, 3, 2. A range of 8
    // to 9 gives page 4 once.
    for (UINT nPage = within(std::min(nFirst, nLast)); nPage <= within(std::max(nFirst, nLast)); ++nPage)
        pages.push_back(nPage);
    if (nLast < nFirst)
        std::ranges::reverse(pages);
    return pages;
}

// Returns the text that tells of a failure; 0 also when the person has cancelled the job.
UINT CTextPrintJob::PrintDocument(const std::vector<UINT>& pages) {
    const CString strTitle = GetTitle();
    const bool bToFile = !m_strOutputFile.IsEmpty();
    CString strPort;
    AfxFormatString1(strPort, bToFile ? IDS_PRINT_TO_FILE : IDS_PRINT_ON_PORT,
                     bToFile ? CString(ground::fileName(LPCWSTR(m_strOutputFile)))
                             : m_info.m_pPD->GetPortName());

    CPrintingDialog progress(&m_view);
    const CMainWindowLock lock;
    progress.SetDlgItemText(IDC_PRINTING_DOCUMENT, strTitle);
    progress.SetDlgItemText(IDC_PRINTING_PRINTER, GetPrinterTitle(m_info.m_pPD->GetDeviceName()));
    progress.SetDlgItemText(IDC_PRINTING_PORT, strPort);
    progress.ShowWindow(SW_SHOW);
    progress.UpdateWindow();

    m_printer.SetAbortProc(PrintingAbortProc);
    DOCINFO document{sizeof document, strTitle, bToFile ? LPCWSTR(m_strOutputFile) : nullptr};
    // The job number is kept for IsJobRestarted. At 0 or below no job was opened, so there is none
    // to end or abort.
    m_info.m_nJobNumber = m_printer.StartDoc(&document);
    if (m_info.m_nJobNumber <= 0)
        return IDS_PRINT_NOT_STARTED;
    // The document the job began with. If the view gets another one or loses its window, the next
    // page isn't printed and the job is aborted.
    const auto printed = m_view.GetWFDocument();
    const auto print = [&](UINT nPage) {
        try {
            return m_view.m_hWnd && m_view.GetWFDocument().get() == printed.get() &&
                   PrintPage(nPage, progress);
        } catch (const std::bad_alloc&) { // a sheet is large
            // Caught here so that the job still reaches AbortDoc instead of being left open.
            return false;
        }
    };
    // Stops at the first page that returns false. An empty list counts as printed and goes to
    // EndDoc.
    if (std::ranges::all_of(pages, print))
        return m_printer.EndDoc() > 0 ? 0 : IDS_PRINT_FAILED;
    m_printer.AbortDoc();
    return g_bPrintUserAbort ? 0 : IDS_PRINT_FAILED;
}

// Returns whether the job goes on.
bool CTextPrintJob::PrintPage(UINT nPage, CWnd& progress) {
    m_info.m_nCurPage = nPage;
    // Set anew for each page, since OnPrepareDC clears it for one without text, and that must not
    // end the pages after it.
    m_info.m_bContinuePrinting = TRUE;
    TurnPaper(m_printer, m_info, m_view.GetWFDocument());
    m_view.OnPrepareDC(&m_printer, &m_info);
    // Decided before StartPage, so a skipped page leaves no blank sheet behind.
    if (!m_info.m_bContinuePrinting) // a page without text
        return true;

    CString strPage;
    strPage.Format(HLELoadString(IDS_PRINT_PAGE), nPage);
    progress.SetDlgItemText(IDC_PRINTING_PAGE, strPage);
    // The whole sheet with its unprintable margins, in pixels. DPtoLP turns it into the logical
    // units that the view's OnPrepareDC has set up, so it can't come before that call.
    m_info.m_rectDraw.SetRect(0, 0, m_printer.GetDeviceCaps(PHYSICALWIDTH),
                              m_printer.GetDeviceCaps(PHYSICALHEIGHT));
    m_printer.DPtoLP(m_info.m_rectDraw);
    if (m_printer.StartPage() <= 0)
        return false;
    m_view.OnPrepareDC(&m_printer, &m_info); // starting a page resets the context
    TRACE_CHECK_AS("printInfo.m_bContinuePrinting", m_info.m_bContinuePrinting);
    m_view.OnPrint(&m_printer, &m_info);
    // The order matters: if OnPrint has stopped the job, the page isn't ended, and the spooler is
    // asked about a restart only when EndPage fails. The abort procedure comes last, so a
    // cancelled job stops between pages.
    return m_info.m_bContinuePrinting && (m_printer.EndPage() > 0 || IsJobRestarted()) &&
           PrintingAbortProc(m_printer.m_hDC, 0);
}

// A page fails to end when somebody restarts the job in the spooler, which is no error.
bool CTextPrintJob::IsJobRestarted() const {
    HANDLE hPrinter = nullptr;
    if (!OpenPrinter(m_info.m_pPD->GetDeviceName(), &hPrinter, nullptr))
        return false;
    DWORD nSize = 0;
    // This call has no buffer and serves to learn the size; the second one fetches the record.
    GetJob(hPrinter, DWORD(m_info.m_nJobNumber), 1, nullptr, 0, &nSize);
    // Counted in whole records, which keeps the buffer aligned, and one more to cover the
    // remainder: 300 bytes with records of 96 give 3 + 1 = 4. If the size stays 0, there is still
    // one record, and the second call fails, which reads as not restarted.
    std::vector<JOB_INFO_1W> job(nSize / sizeof(JOB_INFO_1W) + 1); // its texts follow the record
    const bool bRestarted =
        GetJob(hPrinter, DWORD(m_info.m_nJobNumber), 1, reinterpret_cast<BYTE*>(job.data()), nSize, &nSize) &&
        (job[0].Status & JOB_STATUS_RESTART);
    ClosePrinter(hPrinter);
    return bRestarted;
}
