// The print preview of a view: a dialog that shows one sheet at a time. The view prints one page into a job
// that is never finished, so what is shown is exactly what the printer would get.
#include "platform/core/Machine.h"
#include "platform/core/Translation.h"
#include "platform/dialogs/SharedDialog.h"
#include "platform/gdi/Bitmap.h"
#include "platform/gdi/Printer.h"
#include "platform/gdi/Surface.h"
#include "platform/mfc/App.h"
#include "platform/mfc/Dialog.h"
#include "platform/mfc/LifeGuard.h"
#include "platform/mfc/View.h"
#include "platform/user/System.h"
#include "platform/widgets/Button.h"
#include "platform/widgets/Static.h"

#include <algorithm>

namespace platform {
namespace {

using Sheets = std::vector<std::shared_ptr<Surface>>;

// Prints the current page and takes the sheets it gave; empty if the job cannot start. The view
// gets the same info for each page, so fields it may have changed are set anew.
Sheets printToMemory(CView& view, CDC& printer, CPrintInfo& info) {
    DOCINFO document{.cbSize = sizeof document};
    if (printer.StartDoc(&document) <= 0)
        return {};
    // The job that StartDoc has just added at the end of the list. Holding it here keeps its pages
    // past AbortDoc.
    const std::shared_ptr<PrintJob> job = printJobs().back();
    info.m_bContinuePrinting = TRUE;
    info.m_rectDraw = {0, 0, printer.GetDeviceCaps(HORZRES), printer.GetDeviceCaps(VERTRES)};
    view.OnPrepareDC(&printer, &info);
    if (printer.StartPage() > 0)
        view.OnPrint(&printer, &info);
    printer.AbortDoc();
    return std::move(job->pages);
}

// The sheet on a grey ground, as large as fits.
void drawSheet(CBitmap& picture, CSize size, const std::shared_ptr<Surface>& sheet) {
    constexpr int margin = 8;
    // The screen's DC gives the bitmap its colours: a new memory DC holds a monochrome bitmap, and
    // one made compatible with it would be monochrome too.
    CClientDC screen(nullptr);
    CDC target, source;
    CBitmap paper;
    target.CreateCompatibleDC(&screen);
    source.CreateCompatibleDC(&screen);
    picture.CreateCompatibleBitmap(&screen, size.cx, size.cy);
    CBitmap* const formerPicture = target.SelectObject(&picture);
    target.FillSolidRect(CRect({0, 0}, size), GetSysColor(COLOR_BTNSHADOW));
    if (sheet && paper.Attach(addBitmap(sheet))) {
        // The smaller of two limits: the full width, or the width at which the sheet's height
        // fits. In a room of 346 by 346, a sheet of 2100 by 2970 gives 330 and 233, so the width
        // is 233, the height 330 and the corner (56, 8).
        const int width =
            std::min(size.cx - 2 * margin, MulDiv(size.cy - 2 * margin, sheet->width, sheet->height));
        const int height = MulDiv(width, sheet->height, sheet->width);
        CBitmap* const formerPaper = source.SelectObject(&paper);
        target.SetStretchBltMode(HALFTONE);
        target.StretchBlt((size.cx - width) / 2, (size.cy - height) / 2, width, height, &source, 0, 0,
                          sheet->width, sheet->height, SRCCOPY);
        // The paper is destroyed before the DCs, and a bitmap still selected into a DC cannot be
        // deleted.
        source.SelectObject(formerPaper);
    }
    target.SelectObject(formerPicture);
}

// The position is a page, kept in info.m_nCurPage, and a sheet of it, since one page may give
// several. openPage changes the first and showSheet the second, so showSheet must follow openPage.
class PrintPreview : public SharedDialog {
public:
    PrintPreview(CView& view, CDC& printer, CPrintInfo& info) : view(view), printer(printer), info(info) {}

    // True when the person wants to print.
    bool run() {
        return SharedDialog::run(view.m_hWnd, ModalLoop::Kind::Dialog, description()) == printButton;
    }

private:
    enum : int { previousButton = 100, nextButton, printButton, pageLabel, sheetPicture };

    static Description description() {
        return {tr(u"Print Preview"),
                360,
                380,
                {
                    {previousButton, WC_BUTTONW, tr(u"Pre&vious"), WS_TABSTOP, 7, 7, 62, 14},
                    {nextButton, WC_BUTTONW, tr(u"&Next"), WS_TABSTOP, 73, 7, 62, 14},
                    {pageLabel, WC_STATICW, u"", SS_CENTER, 137, 10, 86, 8},
                    {printButton, WC_BUTTONW, tr(u"&Print..."), WS_TABSTOP, 225, 7, 62, 14},
                    {IDCANCEL, WC_BUTTONW, tr(u"Close"), BS_DEFPUSHBUTTON | WS_TABSTOP, 291, 7, 62, 14},
                    {sheetPicture, WC_STATICW, u"", SS_BITMAP | SS_CENTERIMAGE, 7, 27, 346, 346},
                }};
    }

    HWND begin() override {
        openPage(std::clamp(info.GetFromPage(), info.GetMinPage(), info.GetMaxPage()));
        showSheet(0);
        return item(IDCANCEL);
    }

    // Steps through the sheets of a page before changing the page; backwards it lands on the last
    // sheet of the page before. The page limits are not tested here: showSheet disables the
    // buttons at both ends.
    void command(int id, UINT) override {
        if (id == nextButton && sheet + 1 < sheets.size()) {
            showSheet(sheet + 1);
        } else if (id == nextButton) {
            openPage(info.m_nCurPage + 1);
            showSheet(0);
        } else if (id == previousButton && sheet > 0) {
            showSheet(sheet - 1);
        } else if (id == previousButton) {
            openPage(info.m_nCurPage - 1);
            showSheet(sheets.size() - 1);
        } else if (id == printButton || id == IDCANCEL) {
            end(id);
        }
    }

    // A page that cannot be printed gets one sheet without paper.
    void openPage(UINT page) {
        info.m_nCurPage = page;
        sheets = view.m_hWnd ? printToMemory(view, printer, info) : Sheets();
        // At least one entry, perhaps null, makes index 0 and size() - 1 valid. For null,
        // drawSheet leaves the ground bare.
        sheets.resize(std::max<size_t>(sheets.size(), 1));
    }

    void showSheet(size_t index) {
        sheet = index;
        CRect room;
        GetClientRect(item(sheetPicture), room);
        // The picture box only borrows the bitmap, which belongs to this member, so the old one
        // goes before drawSheet creates another in it.
        picture.DeleteObject();
        drawSheet(picture, room.Size(), sheets[sheet]);
        send(sheetPicture, STM_SETIMAGE, IMAGE_BITMAP, LPARAM(picture.m_hObject));

        CString label;
        label.Format(tr(u"Page %d of %d"), int(info.m_nCurPage), int(info.GetMaxPage()));
        setText(pageLabel, label.GetString());
        enable(previousButton, sheet > 0 || info.m_nCurPage > info.GetMinPage());
        enable(nextButton, sheet + 1 < sheets.size() || info.m_nCurPage < info.GetMaxPage());
        // A button that is disabled while it has the focus, as Next is at the last sheet, would
        // leave the keyboard without effect.
        if (!IsWindowEnabled(GetFocus()))
            goTo(IDCANCEL);
    }

    CView& view;
    CDC& printer;
    CPrintInfo& info;
    Sheets sheets; // of the page that is shown
    size_t sheet = 0;
    CBitmap picture;
};

} // namespace
} // namespace platform

void CView::OnFilePrintPreview() {
    // The view can be destroyed while the dialog runs, so the guard is asked before OnFilePrint.
    const CLifeGuard guard(this);
    CPrintInfo info;
    info.m_bPreview = TRUE;
    CDC printer;
    if (!beginPrinting(printer, info))
        return;
    const bool prints = platform::PrintPreview(*this, printer, info).run();
    OnEndPrinting(&printer, &info);
    if (prints && guard.IsAlive())
        OnFilePrint();
}
