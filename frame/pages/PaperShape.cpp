/*
 * Turns the printer's paper to landscape or portrait to suit the image of the page about to be
 * printed.
 */
#include "frame/pages/PaperShape.h"

#include "frame/pages/SmrtPage.h"
#include "platform/core/Files.h"
#include "platform/gdi/Printer.h"
#include "platform/mfc/Dialog.h"
#include "toolkit/framework/Image.h"

namespace {

bool HasUserChosen(HGLOBAL settings) {
    const auto* const chosen = static_cast<const DEVMODE*>(::GlobalLock(settings));
    const bool result = chosen && chosen->dmFields & DM_ORIENTATION;
    ::GlobalUnlock(settings);
    return result;
}

} // namespace

void TurnPaper(CDC& printer, const CPrintInfo& info, const HM::IP<HM::IDocument>& document) {
    // The print job counts pages from 1, the document from 0.
    const HM::IP<HM::IPage> page = CSmrtPage(document, LONG(info.m_nCurPage) - 1).GetPage();
    HM::IP<HM::IImage> image;
    HM::ImageInfo shape{};
    if (HasUserChosen(info.m_pPD->m_pd.hDevMode) || !page ||
        FAILED(page->GetImage(HM::IMG_PAGE, image.Out())) || !image || FAILED(image->GetImageInfo(&shape)))
        return;
    // Compares width / xDpi with height / yDpi, multiplied out to avoid division. 1728 x 1100 dots
    // at 204 x 98 dpi give 169344 against 224400: portrait, although more dots lie across.
    const bool across = int64_t(shape.width) * shape.yDpi > int64_t(shape.height) * shape.xDpi;
    const DEVMODE settings{.dmFields = DM_ORIENTATION,
                           .dmOrientation = across ? DMORIENT_LANDSCAPE : DMORIENT_PORTRAIT};
    ::ResetDC(printer, &settings);
}
