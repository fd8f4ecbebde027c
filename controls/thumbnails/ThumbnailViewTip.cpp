// The tip that shows a page's file, size and resolution when the pointer hovers over it.
#include "controls/thumbnails/ThumbnailView.h"

#include "controls/thumbnails/ResourceIds.h"
#include "controls/thumbnails/TileLayoutMan.h"
#include "frame/pages/titletip.h"
#include "frame/text/HLEMeasure.h"
#include "platform/mfc/App.h"

// Shows the tip by looking at the pointer on each tick of a timer. StartTooltipTimer notes a point
// and starts the ticks; OnTimer waits until the pointer has rested on one point, gets the text
// from GetTooltipText, shows it and stops the timer. m_ptTooltip holds the last point seen and
// m_pTooltipPage the page last dealt with, so the same tip is not built twice. HideStaleTooltip
// forgets that page once the pointer is no longer over it.
constexpr LogChannel traceChannel = LogChannel::Thumbnails;

namespace {

constexpr UINT_PTR QVTHTOOLTIPTIMER = 5;
constexpr UINT nTick = 500;

int UnitOf(eUnitType nMeasurementUnits) {
    switch (nMeasurementUnits) {
    case UT_INCHES:
        return HLE_INCHES;
    case UT_CENTIMETERS:
        return HLE_CENTIMETERS;
    default:
        return HLE_POINTS;
    }
}

CString Length(LONG nPixels, LONG nDpi, int nUnit) {
    // Pixels divided by the resolution give inches, which are passed on in 1440ths: 850 pixels at
    // 100 dpi are 8.5 inches and give 12240. A resolution of 0 or less gives 0 instead of a
    // division by it.
    return HLEFormatMeasure(nDpi > 0 ? int(double(nPixels) / nDpi * 1440) : 0, nUnit, 1);
}

CString Text(UINT nID) {
    CString str;
    str.LoadString(nID);
    return str;
}

} // namespace

void CThumbnailView::StartTooltipTimer(CPoint content) {
    TRACE_MESSAGE(Detail, "ThumbnailView.StartTooltipTimer.");
    // A point equal to m_ptTooltip starts nothing, so mouse messages without a movement don't
    // bring the timer back after a tip was shown.
    if (!m_bEnableToolTips || m_nTooltipTimer || content == m_ptTooltip)
        return;
    m_ptTooltip = content;
    m_nTooltipTimer = SetTimer(QVTHTOOLTIPTIMER, nTick);
}

void CThumbnailView::KillTooltipTimer() {
    TRACE_MESSAGE(Detail, "ThumbnailView.KillTooltipTimer.");
    if (!m_nTooltipTimer)
        return;
    m_nTooltipTimer = 0;
    KillTimer(QVTHTOOLTIPTIMER);
}

void CThumbnailView::HideTooltip() {
    if (m_pImageToolTip && m_pImageToolTip->m_hWnd)
        m_pImageToolTip->HideTooltip();
}

void CThumbnailView::HideStaleTooltip() {
    if (!m_pImageToolTip || !m_pImageToolTip->IsWindowVisible())
        return;
    CPoint pointer;
    GetCursorPos(&pointer);
    ScreenToClient(&pointer);
    if (GetPageFromPoint(ToContent(pointer)).get() == m_pTooltipPage.get())
        return;
    // Forgetting the page lets its tip appear again when the pointer comes back to it.
    m_pTooltipPage.Release();
    HideTooltip();
}

void CThumbnailView::OnTimer(UINT_PTR nIDEvent) {
    // Text loads its strings through the current module state, so that of the control has to be
    // set first.
    AFX_MANAGE_STATE(AfxGetStaticModuleState())
    if (nIDEvent != QVTHTOOLTIPTIMER) {
        CTVScrlWnd::OnTimer(nIDEvent);
        return;
    }
    TRACE_MESSAGE(Detail, "ThumbnailView.OnTimer: nIDEvent == QVTHTOOLTIPTIMER");
    CPoint ptScreen;
    GetCursorPos(&ptScreen);
    CPoint ptClient = ptScreen;
    ScreenToClient(&ptClient);
    const CPoint pt = ToContent(ptClient);
    // With the button down, a tip would lie in the way of pages that are dragged here from any view.
    const bool bOverView = GetKeyState(VK_LBUTTON) >= 0 && ::WindowFromPoint(ptScreen) == m_hWnd;
    const HM::IP<HM::IPage> page = bOverView ? GetPageFromPoint(pt) : HM::IP<HM::IPage>();
    // Away from the pages the ticks end, and StartTooltipTimer has to start them again.
    if (!page) {
        KillTooltipTimer();
        return;
    }
    // The pointer is still moving, or the tip is shown already: the timer keeps running.
    if (pt != m_ptTooltip || page.get() == m_pTooltipPage.get()) {
        m_ptTooltip = pt;
        return;
    }
    // Noted before the text is asked for: if that fails, the next ticks find the same page and
    // don't try again.
    m_pTooltipPage = page;
    CString strText;
    if (!GetTooltipText(page, strText))
        return;
    if (m_pImageToolTip && !m_pImageToolTip->m_hWnd)
        m_pImageToolTip->Create(this);
    HideTooltip(); // one that is shown keeps its text
    if (m_pImageToolTip && m_pImageToolTip->m_hWnd)
        m_pImageToolTip->ShowText(ptClient, strText);
    KillTooltipTimer();
}

bool CThumbnailView::GetTooltipText(const HM::IP<HM::IPage>& page, CString& strText) const {
    HM::IP<HM::IImage> image;
    // The page image is asked and not the thumbnail, since the tip tells the size of the page
    // itself.
    if (FAILED(page->GetImage(HM::IMG_PAGE, image.Out())) || !image) {
        TRACE_MESSAGE(Error, "ThumbnailView.OnTimer: function HM::IPage::GetImage failed!");
        return false;
    }
    HM::ImageInfo info{};
    if (FAILED(image->GetImageInfo(&info))) {
        TRACE_MESSAGE(Error, "ThumbnailView.OnTimer: function HM::IImage::GetImageInfo failed!");
        return false;
    }
    HM::IP<HM::IDSVar> file;
    if (FAILED(page->GetOrgImgFileName(file.Out(), nullptr))) {
        TRACE_MESSAGE(Error, "ThumbnailView.OnTimer: function HM::IPage::GetOrgImgFileName failed!");
        return false;
    }
    const WCHAR* szFile = nullptr;
    // Without a file name the tip shows an empty one between the quotes.
    if (file)
        file->GetWide(&szFile);

    const int nUnit = UnitOf(m_nMeasurementUnits);
    const CString strPixels = Text(IDS_TVC_TIPPIXELS);
    strText.Format(u" %s: \n \"%s\" \n %s: %s (%d %s) \n %s: %s (%d %s) \n %s: %dx%d %s ",
                   Text(IDS_TVC_TIPFILE), szFile ? szFile : u"", Text(IDS_TVC_TIPWIDTH),
                   Length(info.width, info.xDpi, nUnit), info.width, strPixels, Text(IDS_TVC_TIPHEIGHT),
                   Length(info.height, info.yDpi, nUnit), info.height, strPixels, Text(IDS_TVC_TIPRESOLUTION),
                   info.xDpi, info.yDpi, Text(IDS_TVC_TIPDPI));
    return true;
}
