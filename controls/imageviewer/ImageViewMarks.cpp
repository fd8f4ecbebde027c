// Where the text editor works: its caret, or the rectangle of what is selected there. The marks invert the
// image under them, so that drawing one twice erases it.
#include "controls/imageviewer/ImageView.h"

#include "controls/imageviewer/ZoneHandler.h"
#include "frame/control/EventParameters.h"
#include "frame/control/TraceScope.h"

namespace {

constexpr LogChannel traceChannel = LogChannel::ImageViewer;

// Sets up a device context for marks and puts it back when it goes out of scope. XOR with white
// flips each bit of a colour: 0x3060A0 becomes 0xCF9F5F, and the second time 0x3060A0 again. The
// empty brush keeps Rectangle from flipping the area inside.
struct InvertingPen {
    explicit InvertingPen(CDC* pDC) : dc(*pDC), saved(pDC->SaveDC()), pen(PS_SOLID, 1, RGB(255, 255, 255)) {
        dc.SelectObject(&pen);
        dc.SelectStockObject(NULL_BRUSH);
        dc.SetROP2(R2_XORPEN);
    }
    // The body of the destructor runs before the members are destroyed, so the pen is out of the
    // device context before it is deleted.
    ~InvertingPen() { dc.RestoreDC(saved); }

    CDC& dc;
    const int saved;
    CPen pen;
};

CPoint EditorPoint(const HM::IP<HM::_IEvent>& event) {
    return {EventLong(event, HM::EPN_TEC_X, -1), EventLong(event, HM::EPN_TEC_Y, -1)};
}

} // namespace

void CImageView::OnTecDrawRect(const Event& event) {
    TRACE_MESSAGE(Detail, "ImageView.OnTecDrawRect.");
    if (!m_pPage)
        return;
    // A missing size becomes -1, which makes an empty rectangle. OnTecDrawRect then erases the
    // former mark and draws no new one.
    const CSize size(EventLong(event, HM::EPN_TEC_CX, -1), EventLong(event, HM::EPN_TEC_CY, -1));
    CClientDC dc(this);
    OnTecDrawRect(&dc, CRect(EditorPoint(event), size));
}

void CImageView::OnTecDrawPos(const Event& event) {
    TRACE_MESSAGE(Detail, "ImageView.OnTecDrawPos.");
    if (!m_pPage)
        return;
    CClientDC dc(this);
    OnTecDrawPos(&dc, EditorPoint(event));
}

void CImageView::OnTecDrawRect(CDC* pDC, const RECT& rcTwips) {
    if (!pDC)
        return;
    const InvertingPen pen(pDC);
    const CSize dpi = m_render.GetImageDPI();
    const auto invert = [&] {
        if (m_rcEditor.IsRectEmpty())
            return;
        CRect mark = m_rcEditor;
        // The member stays in twips and a copy is scaled for each drawing. Erasing works as long
        // as scale and scroll position are those the mark was drawn with.
        ZoneHandler::ScaleRectFromTwips(mark, dpi.cx, dpi.cy, m_render.GetScaleRatio().fScale);
        pDC->Rectangle(ViewLPToDP(mark));
    };
    // The function reads the member when it is called: the first call erases the old rectangle,
    // the second draws the new one.
    invert();
    m_rcEditor = rcTwips;
    invert();
}

void CImageView::OnTecDrawPos(CDC* pDC, const POINT& ptTwips) {
    if (!pDC)
        return;
    constexpr int arm = 5;
    const InvertingPen pen(pDC);
    const CSize dpi = m_render.GetImageDPI();
    const auto invert = [&] {
        // A coordinate of 0 or less means no caret. That covers both the -1 of a missing value and
        // the empty point set below.
        if (m_ptEditorCaret.x <= 0 || m_ptEditorCaret.y <= 0)
            return;
        CPoint mark = m_ptEditorCaret;
        ScalePointFromTwips(mark, dpi.cx, dpi.cy, m_render.GetScaleRatio().fScale);
        ViewLPToDP(mark);
        pDC->MoveTo(mark.x, mark.y - arm);
        pDC->LineTo(mark.x, mark.y + arm);
        pDC->MoveTo(mark.x - arm, mark.y);
        pDC->LineTo(mark.x + arm, mark.y);
    };
    // Must come before the member changes, as it needs the old position to erase the old cross.
    invert();
    // The editor takes the last mark of a drag away by sending its position again.
    m_ptEditorCaret = m_ptEditorCaret == ptTwips ? CPoint() : CPoint(ptTwips);
    invert();
}
