// The active zone and the selection, and the changes of zones that come from mouse and keys.
#include "controls/imageviewer/ImageView.h"

#include "controls/imageviewer/QvZoneTracker.h"
#include "controls/imageviewer/ZoneHandler.h"
#include "frame/control/TraceScope.h"
#include "platform/dialogs/MessageBox.h"
#include "toolkit/framework/Ids.h"

#include <map>

namespace {

// Selection, hit testing and edits made by mouse or keys come together here. The active zone is
// held in m_pActiveZone and reported to the parent when it is set, while selection is a state bit
// on the zones themselves, so the methods have to keep the two in step. Shapes arrive in view
// pixels, are converted to twips and go to the page's editor through EditZones. A new reading
// order is collected in m_vecZoneOrder and handed over at once by FinishZoneOrder.
constexpr LogChannel traceChannel = LogChannel::ImageViewer;
constexpr int SMALLEST_ZONE = 3; // view pixels

// The screen resolves edges only to the pixel. An edge that falls on the same pixel as an existing one is
// taken to be that edge: otherwise untouched sides would drift, and neighbours would overlap slightly.
class CKnownEdges {
public:
    CKnownEdges(CSize dpi, double zoom) : m_dpi(dpi), m_dZoom(zoom) {}

    // Inserting into a map doesn't replace an entry, so the order of the calls sets the priority.
    // The zone being changed has to be added before its neighbours if its own edges are to win.
    void Add(const HM::IP<HM::IZone>& zone) { // the first one on a pixel counts
        HM::IP<HM::IShape> shape;
        LONG count = 0;
        const RECT* rects = nullptr;
        if (!zone || FAILED(zone->GetShape(shape.Out())) || FAILED(shape->GetRectangles(&count, &rects)))
            return;
        for (const RECT& rect : std::span(rects, size_t(count))) {
            const CRect pixels = ToPixels(rect);
            m_across.insert({{pixels.left, rect.left}, {pixels.right, rect.right}});
            m_down.insert({{pixels.top, rect.top}, {pixels.bottom, rect.bottom}});
        }
    }
    // At 96 dpi and zoom 1 a pixel is 15 twips. If a known edge lies at 1503, a new edge at 1500
    // falls on the same pixel, 100, and becomes 1503. An edge on a pixel without an entry keeps
    // its value.
    RECT Match(const RECT& rect) const {
        const CRect pixels = ToPixels(rect);
        const auto match = [](const std::map<LONG, LONG>& edges, LONG pixel, LONG twips) {
            const auto edge = edges.find(pixel);
            return edge == edges.end() ? twips : edge->second;
        };
        return {match(m_across, pixels.left, rect.left), match(m_down, pixels.top, rect.top),
                match(m_across, pixels.right, rect.right), match(m_down, pixels.bottom, rect.bottom)};
    }

private:
    CRect ToPixels(CRect rect) const {
        ZoneHandler::ScaleRectFromTwips(rect, m_dpi.cx, m_dpi.cy, m_dZoom);
        return rect;
    }

    const CSize m_dpi;
    const double m_dZoom;
    // Left and right edges are kept apart from top and bottom ones, so a side can't snap to an
    // edge of the other direction.
    std::map<LONG, LONG> m_across, m_down; // twips by view pixels
};

// A missing shape or a failed call gives an empty shape.
LLEShape GetLLEShape(const HM::IP<HM::IShape>& shape) {
    _LS_SHAPE record{};
    return shape && SUCCEEDED(shape->GetShape(&record)) ? LLEShape(record) : LLEShape();
}

// The rectangles must agree in number and in order, not just cover the same area.
bool IsSame(const LLEShape& one, const LLEShape& other) {
    return std::ranges::equal(std::span(one.GetRectArray(), size_t(one.GetRectCount())),
                              std::span(other.GetRectArray(), size_t(other.GetRectCount())),
                              [](const RECT& a, const RECT& b) { return ::EqualRect(&a, &b); });
}

} // namespace

// ---- the active zone and the selection --------------------------------------------------------------------

void CImageView::SetCurrentZone(Zone zone) {
    // Clearing what is already empty sends no notification. Other calls do, even if the zone is
    // the same as before. The ZS_SELECTED bit isn't touched here.
    if (!m_pActiveZone && !zone)
        return;
    m_pActiveZone = std::move(zone);
    FireNotify(GetZoneId(m_pActiveZone), ACTIVEZONECHANGED, 0);
}

void CImageView::SetCurrentZone(LONG lID) {
    TRACE_MESSAGE(Detail, "ImageView.SetCurrentZone: <lID = ", lID, ">");
    Zone zone;
    // lID goes to GetItem, not to a search by unique id.
    if (const auto zones = GetUserZones(m_pPage))
        zones->GetItem(lID, zone.Out());
    RemoveSelection();
    // With an empty zone this still clears the active one if RemoveSelection gave up early, for
    // example because there are no zones. AddZoneToSelection then does nothing.
    SetCurrentZone(zone);
    AddZoneToSelection(zone);
}

// The first argument of ModifyState sets bits, the second removes them. If that fails the active
// zone stays, so it doesn't part from a selection that still exists.
void CImageView::RemoveSelection() {
    const HM::IP<HM::IUserZones> zones = GetUserZones(m_pPage);
    if (!zones || FAILED(zones->ModifyState(0, HM::ZS_SELECTED)))
        return;
    SetCurrentZone(Zone());
    InvalidateView();
}

void CImageView::AddZoneToSelection(Zone zone) {
    if (!zone)
        return;
    // Remembered for the decision about redrawing, since the next line clears the member. Zones
    // that are already selected stay so.
    const Zone former = m_pActiveZone;
    // Cleared first, so that no zone is active if reading or changing the state fails below.
    SetCurrentZone(Zone());
    LONG state = 0;
    if (FAILED(zone->GetState(&state)))
        return;
    const bool selected = state & HM::ZS_SELECTED;
    if (!selected && FAILED(zone->ModifyState(HM::ZS_SELECTED, 0)))
        return;
    SetCurrentZone(zone);
    // A zone that was both selected and active looks the same as before and needs no redraw.
    if (!selected || former.get() != zone.get())
        InvalidateView();
}

void CImageView::RemoveZoneFromSelection(Zone zone) {
    LONG state = 0;
    if (!zone || FAILED(zone->GetState(&state)))
        return;
    const bool selected = state & HM::ZS_SELECTED, active = zone.get() == m_pActiveZone.get();
    if (selected && FAILED(zone->ModifyState(0, HM::ZS_SELECTED)))
        return;
    // No other zone moves up: the rest of the selection stays, but without an active zone.
    if (active)
        SetCurrentZone(Zone());
    if (selected || active)
        InvalidateView();
}

void CImageView::SetHighlightRect(RECT rcHighLight) {
    TRACE_MESSAGE(Detail, "ImageView.SetHighlightRect: <rcHighLight.left = ", rcHighLight.left,
                  "> <rcHighLight.top = ", rcHighLight.top, "> <rcHighLight.right = ", rcHighLight.right,
                  "> <rcHighLight.bottom = ", rcHighLight.bottom, ">");
    if (!m_pPage)
        return;
    m_rcHighlight = rcHighLight;
    InvalidateView();
    CRect place = m_render.ScaleFromImage(rcHighLight);
    ViewLPToDP(place);
    CRect client;
    GetClientRect(client);
    // In client coordinates the corner is also its distance from the client's origin, so scrolling
    // by it brings the corner to the top left as far as the range allows. A corner at (300, 900)
    // in a client of 800 by 600 scrolls by 300 and 900. PtInRect counts the right and bottom edges
    // as outside.
    if (!client.PtInRect(place.TopLeft()) || !client.PtInRect(place.BottomRight()))
        OnScrollBy(CSize(place.TopLeft()));
}

// ---- under the pointer ------------------------------------------------------------------------------------

CImageView::Zone CImageView::HitTest(CPoint point, LONG* state, int* handle) {
    TRACE_MESSAGE(Detail, "ImageView.HitTest.");
    *state = 0;
    // Takes the handle for callers that pass none, so the code below needs no further test.
    int noHandle;
    int& hit = handle ? *handle : noHandle;
    hit = CQvZoneTracker::HIT_NOTHING;
    if (!m_pPage)
        return {};
    ViewDPToLP(point);
    // Where the active zone touches another one, its handles come first: they are what the person sees.
    if (m_pActiveZone) {
        CQvZoneTracker tracker;
        SetUpTracker(tracker, m_pActiveZone);
        const int grabbed = tracker.HitTest(point.x, point.y);
        // Only node and edge handles give the active zone priority. A hit on its inside falls
        // through to the ordinary search, where the first zone hit wins.
        if (tracker.IsNodeHandle(grabbed) || tracker.IsEdgeHandle(grabbed)) {
            hit = grabbed;
            m_pActiveZone->GetState(state);
            return m_pActiveZone;
        }
    }
    Zone found;
    // The state is written only for a zone that is hit, with mark added to it. Zones whose state
    // can't be read are passed over.
    const auto search = [&](const HM::IP<HM::IUserZones>& zones, LONG mark) {
        ForEachZone(zones, [&](const Zone& zone) {
            LONG its = 0;
            if (!zone || FAILED(zone->GetState(&its)))
                return true;
            CQvZoneTracker tracker;
            SetUpTracker(tracker, zone);
            hit = tracker.HitTest(point.x, point.y);
            if (hit == CQvZoneTracker::HIT_NOTHING)
                return true;
            found = zone;
            *state = its | mark;
            return false;
        });
    };
    // The user's zones come before recommended ones, which are searched only if nothing was found.
    // ZS_RECOMMENDED tells the caller which kind it got.
    search(GetUserZones(m_pPage), 0);
    if (!found)
        search(GetRecommendedZones(m_pPage), ZS_RECOMMENDED);
    return found;
}

// ---- changes ----------------------------------------------------------------------------------------------

void CImageView::ChangeZoneShape(CRect* rect, LONG eNewType, BOOL bAutoDetectCells) {
    TRACE_SCOPE("ImageView.ChangeZoneShape", "CRect = 0x%x, eNewType = 0x%x, bAutoDetectCells = %i", rect,
                eNewType, bAutoDetectCells);
    const CSize image = m_render.GetScaledImageSize();
    // The rectangle is clipped in view pixels before it is scaled. In an image 1000 pixels wide,
    // 997 to 1010 becomes 997 to 999; that width of 2 is below SMALLEST_ZONE and nothing is
    // created.
    CRect place(std::max<LONG>(rect->left, 0), std::max<LONG>(rect->top, 0),
                std::min<LONG>(rect->right, image.cx - 1), std::min<LONG>(rect->bottom, image.cy - 1));
    if (place.Width() < SMALLEST_ZONE || place.Height() < SMALLEST_ZONE)
        return;
    const CSize dpi = m_render.GetImageDPI();
    ZoneHandler::ScaleRectToTwips(place, dpi.cx, dpi.cy, m_render.GetScaleRatio().fScale);
    // A type of 0 means that the current tool decides.
    trace.LogReturn(CreateZone(place, eNewType ? eNewType : GetToolZoneType(m_nMode), bAutoDetectCells));
}

HRESULT CImageView::CreateZone(const RECT& rcTwips, LONG lType, BOOL bAutoDetectCells) {
    const HRESULT result = EditZones([&](auto& editor) {
        return editor->Create(rcTwips.left, rcTwips.top, rcTwips.right, rcTwips.bottom, lType, {},
                              bAutoDetectCells);
    });
    // The message doesn't consume the result: the caller still receives the refusal.
    if (IsRefused(result))
        AskUser(IDS_IVC_ZONE_REFUSED, MB_ICONSTOP);
    return result;
}

void CImageView::ChangeZoneShape(Zone zone, const LLEShape& shape) {
    TRACE_SCOPE("ImageView.ChangeZoneShape", "HM::IZone = 0x%x, LLEShape = 0x%x", zone.get(), &shape);
    const CSize dpi = m_render.GetImageDPI();
    const double zoom = m_render.GetScaleRatio().fScale;
    HM::IP<HM::IShape> scaled, former;
    ZoneHandler::ScaleShapeToTwips(shape, dpi, zoom, scaled, m_pHollowmere);
    if (!scaled || FAILED(zone->GetShape(former.Out())))
        return;

    CKnownEdges edges(dpi, zoom);
    // First, so that its own edges take precedence over a neighbour's on the same pixel. The loop
    // meets this zone again without effect.
    edges.Add(zone);
    ForEachZone(GetUserZones(m_pPage), [&](const Zone& neighbour) {
        edges.Add(neighbour);
        return true;
    });
    LLEShape exact = GetLLEShape(scaled);
    for (RECT& rect : std::span(exact.GetRectArray(), size_t(exact.GetRectCount())))
        rect = edges.Match(rect);
    // The rectangles were changed directly in the array, so the shape has to be brought into order
    // again before it is compared and handed on.
    exact.Normalize();
    exact.Update();
    // A drag that ends on the same pixels snaps back to the old edges and causes no edit.
    if (IsSame(exact, GetLLEShape(former)))
        return;
    // The editor receives this object, so the matched edges must be written back into it.
    scaled->SetShape(exact.GetRecord());
    if (IsRefused(trace.LogReturn(EditZones([&](auto& editor) { return editor->SetShape(zone, scaled); }))))
        AskUser(IDS_IVC_ZONE_REFUSED, MB_ICONSTOP);
}

// The params pass unchanged to the editor, as they do when a line is moved or deleted; the result
// goes to the log alone.
void CImageView::NewTableLine(Zone zone, HM::GridModParams* params) {
    TRACE_SCOPE("ImageView.NewTableLine", "pZone = 0x%x, GridModParams = 0x%x", zone.get(), params);
    trace.LogReturn(EditZones([&](auto& editor) { return editor->InsertLine(zone, params); }));
}

void CImageView::MoveTableLine(Zone zone, HM::GridModParams* params) {
    TRACE_SCOPE("ImageView.MoveTableLine", "pZone = 0x%x, GridModParams = 0x%x", zone.get(), params);
    trace.LogReturn(EditZones([&](auto& editor) { return editor->MoveLine(zone, params); }));
}

void CImageView::DeleteTableLine(Zone zone, HM::GridModParams* params) {
    TRACE_SCOPE("ImageView.DeleteTableLine", "pZone = 0x%x, GridModParams = 0x%x", zone.get(), params);
    trace.LogReturn(EditZones([&](auto& editor) { return editor->DeleteLine(zone, params); }));
}

void CImageView::DeleteAllTableLine(Zone zone) {
    TRACE_SCOPE("ImageView.DeleteAllTableLine", "pZone = 0x%x", zone.get());
    trace.LogReturn(EditZones([&](auto& editor) { return editor->DeleteAllLines(zone); }));
}

void CImageView::OnZoneDelete() {
    TRACE_MESSAGE(Detail, "ImageView.OnZoneDelete.");
    EditZones([](auto& editor) { return editor->DeleteSelected({}, 1); });
    // Done whatever the result of the edit, so that m_pActiveZone doesn't go on referring to a
    // deleted zone.
    RemoveSelection();
}

void CImageView::OnUpdateZoneDelete(CCmdUI* pCmdUI) {
    TRACE_MESSAGE(Detail, "ImageView.OnUpdateZoneDelete.");
    // The type is 0 when no zone is selected, which disables the command.
    pCmdUI->Enable(m_bEnableCreate && GetSecurityLevel(ZONELEVEL) && GetZoneProperties({}).lType);
}

// ---- reading order ----------------------------------------------------------------------------------------

// The ids of zones, as the page's editor takes them. Empty, with a line in the log, when that fails.
static HM::IP<HM::IDSC_Vector> MakeIdVector(const HM::IP<HM::IHollowmere>& root,
                                            const std::vector<HM::IP<HM::IZone>>& zones) {
    const auto failed = [](const char* reason) {
        TRACE_MESSAGE(Error, "ImageView.FinishZoneOrder: ", reason);
        return HM::IP<HM::IDSC_Vector>();
    };
    if (!root)
        return failed("HM::IHollowmere object is empty!");
    const auto create = [&](REFIID type, auto& object) {
        HM::IP<HM::IDLMManager> factory;
        return SUCCEEDED(root->GetDLMManager(factory.Out())) &&
               SUCCEEDED(
                   factory->CreateInstance(HM::CLSID_DataShop, type, reinterpret_cast<void**>(object.Out())));
    };
    HM::IP<HM::IDSC_Vector> ids;
    HM::IP<HM::IDSVar> id;
    if (!create(HM::IID_IDSC_Vector, ids))
        return failed("CreateInstance(__uuidof(HM::_IDSClassFactory ), __uuidof(HM::_IDSC_Vector)) failed!");
    if (!create(HM::IID_IDSVar, id))
        return failed("CreateInstance(__uuidof(HM::_IDSClassFactory ), __uuidof(HM::_IDSVar)) failed!");
    // One IDSVar carries the ids in turn, and their order is the reading order. A single failure
    // gives up the whole vector, so a partial order never reaches the editor.
    for (const HM::IP<HM::IZone>& zone : zones) {
        LONG number = 0;
        if (FAILED(zone->GetUniqueId(&number)))
            return failed("function HM::IZone::GetUniqueId failed!");
        if (FAILED(id->SetAsLong(number)))
            return failed("function HM::IDSVar::SetAsLong failed!");
        if (FAILED(ids->PushBack(id.get(), 1)))
            return failed("function HM::IDSC_Vector::PushBack failed!");
    }
    return ids;
}

void CImageView::FinishZoneOrder() {
    TRACE_MESSAGE(Detail, "ImageView.FinishZoneOrder.");
    // The display leaves reorder mode even if no zone was clicked or the order may not be changed.
    m_render.m_bReorderMode = FALSE;
    InvalidateView();
    if (m_vecZoneOrder.empty() || !GetSecurityLevel(DOCLEVEL))
        return;

    // The zones that weren't clicked come after those that were.
    std::vector<Zone> order = m_vecZoneOrder;
    // With the zones A, B, C and D on the page and clicks on C and then A, the order becomes C, A,
    // B, D. Zones are compared by pointer. If the walk fails, nothing is changed and the clicks
    // are kept.
    if (!ForEachZone(GetUserZones(m_pPage), [&](const Zone& zone) {
            if (zone && std::ranges::find(order, zone.get(), &Zone::get) == order.end())
                order.push_back(zone);
            return true;
        }))
        return;

    const HM::IP<HM::IDSC_Vector> ids = MakeIdVector(m_pHollowmere, order);
    if (!ids)
        return;
    m_vecZoneOrder.clear(); // first, since a recognition that starts now re-enters here
    EditZones([&](auto& editor) { return editor->SetZoneOrder(ids.get()); });
    // The mode is read again because the edit may have let other handlers run. The parent is told
    // only if reordering is still the current mode; -1 names no zone.
    if (m_nMode == TOOL_REORDER)
        FireNotify(-1, REORDERFINISHED, 0);
}
