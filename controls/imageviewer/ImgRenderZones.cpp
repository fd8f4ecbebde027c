// What lies over the tinted page: outlines and icons of the zones, and their numbers and arrows in reading
// order.
#include "controls/imageviewer/ImgRender.h"

#include "controls/imageviewer/QvZoneTracker.h"
#include "controls/imageviewer/ResourceIds.h"
#include "controls/imageviewer/ZoneHandler.h"
#include "frame/control/Platform.h"
#include "frame/control/TraceScope.h"
#include "platform/gdi/Gdiplus.h"
#include "platform/mfc/App.h"
#include "platform/user/System.h"
#include "platform/widgets/Notify.h"

#include <climits>
#include <cmath>
#include <map>
#include <set>

namespace {
// Keeps a list of the page's zones in screen pixels and paints from it in several passes.
// UpdateZoneList rebuilds m_listZones for the part being rendered, and the drawing methods then
// read only this list for shapes, flags and selection. Outlines go into the mask, so they must be
// drawn before ApplyMask runs; icons, numbers and arrows go straight onto the image and would be
// tinted if ApplyMask came after them. The bSkip of a zone, set here or by the host's answer in
// CreateMask, keeps it out of the passes that ask IsDrawn.
constexpr LogChannel traceChannel = LogChannel::ImageViewer;
}

// ---- which zones there are --------------------------------------------------------------------------------

void CImgRender::UpdateZoneList(HM::IP<HM::IUserZones> zones, HM::IP<HM::IZone> activeZone,
                                const std::vector<HM::IP<HM::IZone>>* pZoneOrder, const RECT* pHighlight) {
    TRACE_MESSAGE(Detail, "ImgRender.UpdateZoneList.");
    // The rectangle is copied, so pHighlight must not be null. Of the order only the pointer is
    // kept: the vector has to live until DrawZoneOrder is done, and may be null.
    m_rcHighlight = *pHighlight;
    m_pZoneOrder = pZoneOrder;
    m_listZones.clear();
    if (!zones)
        return;
    // The recommended zone goes in first, so that the page's own zones are painted over it. Index
    // -1 marks it as not belonging to the page's count.
    if (m_pRecommendedZone && m_bRecommendedZoneVisible)
        AddZone(m_pRecommendedZone, ZS_RECOMMENDED, -1, -1);
    int index = -1;
    ForEachZone(zones, [&, activeId = GetZoneId(activeZone)](const HM::IP<HM::IZone>& zone) {
        // The index is raised even for a zone that AddZone leaves out, so it stays the zone's
        // place in the collection.
        AddZone(zone, 0, ++index, activeId);
        return true;
    });
}

// One that can't be read is left out.
void CImgRender::AddZone(HM::IP<HM::IZone> zone, int moreFlags, int index, LONG activeId) {
    LONG state = 0, id = -1, type = 0;
    HM::IP<HM::IShape> shape;
    if (!zone || FAILED(zone->GetState(&state)) || FAILED(zone->GetUniqueId(&id)) ||
        FAILED(zone->GetShape(shape.Out())))
        return;
    // A type that can't be read doesn't keep the zone out, unlike its state, id or shape.
    zone->GetType(&type);
    CRZone added{zone, 0, int(state) | moreFlags, FALSE, index, int(type), {}};
    // Being active outranks being selected. The recommended zone never gets here, so the -1 passed
    // as its activeId isn't compared with anything.
    if (index >= 0)
        added.nSelection = id == activeId            ? CRZone::ACTIVE
                           : state & HM::ZS_SELECTED ? CRZone::SELECTED
                                                     : CRZone::PLAIN;
    ZoneHandler::ScaleShapeFromTwips(shape, m_sizeImageDPI, m_ratio.fScale, added.shape);
    CRect reach(m_rcRender); // of outlines and handles that are drawn into this part from beside it
    reach.InflateRect(GetHandleSize(), GetHandleSize());
    // A zone beyond the reach isn't painted, but it stays in the list while the order is visible.
    // DrawZoneNumbers counts through the list: if the first of three unclicked zones were dropped,
    // the others would become 1 and 2 instead of 2 and 3.
    added.bSkip = !added.shape.IsIntersect(reach);
    if (!added.bSkip || (index >= 0 && IsOrderVisible()))
        m_listZones.push_back(std::move(added));
}

BOOL CImgRender::IsDrawn(const CRZone& zone) const {
    // The recommended zone has two switches of its own and doesn't depend on m_bZonesVisible. Ask
    // only after CreateMask if the host's answer is to count.
    return !zone.bSkip &&
           (zone.IsRecommended() ? m_bShowRecommended && m_bRecommendedZoneVisible : m_bZonesVisible);
}

// ---- outlines ---------------------------------------------------------------------------------------------

// In the mask, so that they tint the page as well.
void CImgRender::DrawZonePolygons(CCanvas& canvas) {
    TRACE_MESSAGE(Detail, "ImgRender.DrawZonePolygons.");
    // These are tint numbers, not colours. What is drawn with them shows as whatever ApplyMask
    // makes of the page beneath.
    constexpr size_t unchanged = 0, inner = 8, grey = 9, black = 10;
    const int handleSize = GetHandleSize();
    for (const CRZone& zone : m_listZones) {
        if (!IsDrawn(zone))
            continue;
        // GetZoneColor has the same number in both line columns of each type, so at present a
        // selection shows in the fill and the handles, not in the line.
        const COLORREF line =
            m_palette[zone.IsRecommended()
                          ? grey
                          : size_t(GetZoneColor(zone.nType,
                                                zone.nSelection ? ZPID_SELECTEDLINE : ZPID_NORMALLINE))];
        CQvZoneTracker tracker;
        tracker.SetViewParams(m_ratio.fScale, m_sizeImageDPI, CSize());
        tracker.SetITrackedZone(zone.pZone);
        tracker.GetCellPen() = {CHLEShapeTracker::STYLE_PLAIN, 1, m_palette[grey], m_palette[unchanged]};
        tracker.GetTablePen() = {CHLEShapeTracker::STYLE_PLAIN, 1, m_palette[inner], m_palette[unchanged]};
        tracker.m_Border = {CHLEShapeTracker::STYLE_PLAIN, handleSize / 2, line, m_palette[unchanged]};
        // The hatched border takes its two colours the other way round from the plain one.
        if (zone.nFlags & HM::ZS_DOTTED)
            tracker.m_Border = {CHLEShapeTracker::STYLE_HATCHED, handleSize / 2, m_palette[unchanged], line};
        // Handles are off unless the zone is the active one; other selected zones get none.
        // AddZone widens its reach by a full handle, so those of a zone just beside this part are
        // drawn as well.
        tracker.m_Handles.nStyle = CHLEShapeTracker::STYLE_NONE;
        if (zone.nSelection == CRZone::ACTIVE)
            tracker.m_Handles = {CHLEShapeTracker::STYLE_PLAIN, handleSize, m_palette[black],
                                 m_palette[unchanged]};
        tracker.Draw(&canvas.dcMask);
    }
}

// ---- icons ------------------------------------------------------------------------------------------------

namespace {

// On a screen of 96 dpi.
constexpr SIZE ICON = {18, 23};
constexpr int ICON_MARGIN = 5;

UINT GetZoneIcon(LONG type, LONG state) { // 0: it has none
    switch (type) {
    case HM::ZT_AUTO:
        return IDB_IVC_ZONE_AUTO;
    case HM::ZT_IGNORE:
        return IDB_IVC_ZONE_IGNORE;
    case HM::ZT_PICTURE:
        return IDB_IVC_ZONE_PICTURE;
    case HM::ZT_TEXT:
        return IDB_IVC_ZONE_TEXT;
    case HM::ZT_TABLE:
        // The lock matters for the icon of a table only.
        return state & HM::ZS_LOCKED ? IDB_IVC_ZONE_LOCKEDTABLE : IDB_IVC_ZONE_TABLE;
    case HM::ZT_FORM:
        return IDB_IVC_ZONE_FORM;
    case HM::ZT_VERTICAL:
        return IDB_IVC_ZONE_VERTICAL;
    case HM::ZT_LEFTVERTICAL:
        return IDB_IVC_ZONE_LEFTVERTICAL;
    case HM::ZT_RIGHTVERTICAL:
        return IDB_IVC_ZONE_RIGHTVERTICAL;
    default:
        return 0;
    }
}

// In the corner of the outline that is nearest to the shape's upper left one and has room for it; else empty.
CRect FindIconPlace(const LLEPolyShape& shape) {
    // Tries places around every crossing of a node's column with a node's row. A rectangle has 2
    // columns and 2 rows, hence 4 crossings and 16 places; an L with six nodes has 9 crossings and
    // 36 places. Those outside the shape are sorted out by RectInShape.
    const CSize icon(ground::onThisScreen(ICON));
    const int margin = ground::onThisScreen(ICON_MARGIN);
    // Sets, because neighbouring nodes share an x or a y and would give the same places again.
    std::set<LONG> columns, rows;
    for (int i = 0; i < shape.GetNodeCount(); ++i) {
        columns.insert(shape.GetNodeArray()[i].x);
        rows.insert(shape.GetNodeArray()[i].y);
    }
    CRect best;
    int distance = INT_MAX;
    for (const LONG x : columns)
        for (const LONG y : rows) {
            const LONG right = x + margin, below = y + margin;
            // Each corner is the icon's upper left one, so to the left and above its size is taken
            // off as well: at 96 dpi, x = 100 gives 105 on the right and 77 on the left.
            const LONG left = x - margin - icon.cx, above = y - margin - icon.cy;
            for (const POINT corner :
                 {POINT{right, below}, POINT{left, below}, POINT{left, above}, POINT{right, above}}) {
                const double away = std::hypot(corner.x - shape.bound.left, corner.y - shape.bound.top);
                // The distance is compared first, which spares the shape test for places that
                // can't win. Of equally near ones the first stays.
                if (const CRect place(corner, icon); away < distance && shape.RectInShape(place)) {
                    best = place;
                    distance = int(away);
                }
            }
        }
    return best;
}

} // namespace

void CImgRender::DrawZoneIcons(CCanvas& canvas) {
    TRACE_MESSAGE(Detail, "ImgRender.DrawZoneIcons.");
    // The bitmaps are resources of this module; MFC would otherwise look for them in the module
    // that is current for the caller.
    AFX_MANAGE_STATE(AfxGetStaticModuleState())
    for (const CRZone& zone : m_listZones) {
        const UINT id = IsDrawn(zone) ? GetZoneIcon(zone.nType, zone.nFlags) : 0;
        if (!id)
            continue;
        const CRect place = FindIconPlace(zone.shape);
        // An empty place has no common part with rcPart, so a zone without room ends here before
        // anything is loaded. The list is created at the 96 dpi width, and ILD_DPISCALE enlarges
        // it when drawing.
        if (CImageList icon; !(place & canvas.rcPart).IsRectEmpty() && icon.Create(id, ICON.cx, 0, CLR_NONE))
            icon.Draw(&canvas.dcImage, 0, place.TopLeft(), ILD_NORMAL | ILD_DPISCALE);
    }
}

// ---- reading order ----------------------------------------------------------------------------------------

namespace {

// In the upper right corner of the highest of the rectangles with room for it; else an empty one there.
CRect FindLabelPlace(const LLEPolyShape& shape, CSize label, int margin) {
    // Of several rectangles with the same top only the first is kept. The shape must have at least
    // one, or begin() below has nothing to refer to; DrawZoneNumbers sees to that.
    std::map<LONG, CRect> rects; // by their top
    for (int i = 0; i < shape.GetRectCount(); ++i)
        rects.emplace(shape.GetRectArray()[i].top, shape.GetRectArray()[i]);
    // The margin is left at the top while the label touches the right edge. A label of 20 x 24
    // with margin 4 needs a rectangle of at least 24 x 28.
    for (const auto& [top, rect] : rects)
        if (rect.Height() - margin >= label.cy && rect.Width() - margin >= label.cx)
            return {CPoint(rect.right - label.cx, top + margin), label};
    const CRect& first = rects.begin()->second;
    return {CPoint(first.right, first.top + margin), CSize()};
}

void DrawArrow(Gdiplus::Graphics& graphics, const Gdiplus::Pen& pen, const CRect& from, const CRect& to) {
    // Joins the corners that face each other: if the target lies to the right and below, the line
    // runs from the lower right corner to the target's upper left one. Equal positions count as
    // left or up.
    const bool right = from.left < to.left, down = from.top < to.top;
    graphics.DrawLine(&pen, right ? from.right : from.left, down ? from.bottom : from.top,
                      right ? to.left : to.right, down ? to.top : to.bottom);
}

} // namespace

// The zones that the user has clicked come first; the others follow as they stand on the page. Until the
// order is complete, arrows join only the clicked ones.
std::map<int, CRect> CImgRender::DrawZoneNumbers(CDC& dc) {
    // Font, background mode and text colour are put back by RestoreDC at the end. The caller has
    // made sure that m_pZoneOrder isn't null.
    const int saved = dc.SaveDC();
    dc.SelectStockObject(DEFAULT_GUI_FONT);
    dc.SetBkMode(TRANSPARENT);
    dc.SetTextColor(RGB(0, 0, 0));
    constexpr UINT format = DT_SINGLELINE | DT_CENTER | DT_VCENTER;
    const int padding = ground::onThisScreen(4);
    const int clicked = int(m_pZoneOrder->size());
    // With two zones clicked, the others start at 3, even if a clicked one isn't in the list.
    int next = clicked + 1;
    std::map<int, CRect> places; // by number
    for (const CRZone& zone : m_listZones) {
        if (zone.IsRecommended() || zone.shape.GetRectCount() == 0)
            continue;
        // Zones are matched by interface pointer. One that isn't found gets position == clicked
        // and so counts as not clicked.
        const auto found = std::ranges::find(*m_pZoneOrder, zone.pZone.get(), &HM::IP<HM::IZone>::get);
        const int position = int(found - m_pZoneOrder->begin());
        const bool isClicked = position < clicked;
        const int number = isClicked ? position + 1 : next++;

        CString text;
        text.Format(u"%d", number);
        CRect extent;
        dc.DrawText(text, extent, format | DT_CALCRECT);
        CRect label =
            FindLabelPlace(zone.shape, extent.Size() + CSize(padding, padding), GetHandleSize() / 2);
        // Without room the number isn't painted, but its empty rectangle still goes into places as
        // a point for the arrows.
        if (!label.IsRectEmpty()) {
            dc.FillSolidRect(label, isClicked ? RGB(255, 0, 0) : ::GetSysColor(COLOR_BTNFACE));
            dc.DrawText(text, label, format);
        }
        if (isClicked || !m_bReorderMode)
            places.emplace(number, label);
    }
    dc.RestoreDC(saved);
    return places;
}

void CImgRender::DrawZoneOrder(CCanvas& canvas, CWnd* pView) {
    TRACE_MESSAGE(Detail, "ImgRender.DrawZoneOrder.");
    // The counterpart of the notification in CreateMask; a zone the host has declined there gets
    // none. The size is read anew on each round, as the host may empty the list meanwhile.
    for (size_t i = 0; i < m_listZones.size(); ++i)
        if (const CRZone& zone = m_listZones[i]; !zone.IsRecommended() && !zone.bSkip)
            NotifyStage(pView, canvas, CDDS_ITEMPOSTPAINT, &zone);
    if (!IsOrderVisible() || !m_pZoneOrder)
        return;

    // The numbers are painted first, so the arrows lie over them. The map is sorted by number,
    // which gives the arrows reading order whatever the order of the list.
    const std::map<int, CRect> places = DrawZoneNumbers(canvas.dcImage);
    Gdiplus::Graphics graphics(canvas.dcImage);
    graphics.SetSmoothingMode(Gdiplus::SmoothingModeAntiAlias);
    // Green until the first zone is clicked, red from then on.
    Gdiplus::Pen pen(m_pZoneOrder->empty() ? Gdiplus::Color(0, 255, 0) : Gdiplus::Color(255, 0, 0),
                     Gdiplus::REAL(ground::onThisScreen(2)));
    const Gdiplus::AdjustableArrowCap head(6, 4);
    pen.SetCustomEndCap(&head);
    const CRect* former = nullptr;
    for (const auto& [number, place] : places) {
        // The first place only serves as a start: places 1, 2 and 3 give the arrows 1 to 2 and 2
        // to 3.
        if (former)
            DrawArrow(graphics, pen, *former, place);
        former = &place;
    }
}
