// Turns the messages of the view's window into events for the host.
#include "controls/imageviewer/Ivc.h"
#include "toolkit/framework/Zones.h"

constexpr LogChannel traceChannel = LogChannel::ImageViewer;

// The view gets the message afterwards.
LRESULT CIvc::OnMouseMessage(UINT uMsg, WPARAM, LPARAM lParam, BOOL& bHandled) {
    // The numbers hosts get as MButton. They are the control's own, not the MK_ flags of the
    // message.
    constexpr LONG left = 1, right = 2;
    // ATL takes a message as dealt with unless the handler says otherwise. Without this line the
    // view would get no clicks or moves.
    bHandled = FALSE;
    switch (uMsg) {
    case WM_MOUSEMOVE:
        // The position stays packed in lParam as Windows sent it; the Fire_ function gets it
        // whole.
        Fire_MouseMovedTo(lParam);
        break;
    case WM_LBUTTONDOWN:
    case WM_RBUTTONDOWN:
        Fire_MouseButtonDown(uMsg == WM_LBUTTONDOWN ? left : right, lParam);
        break;
    case WM_LBUTTONUP:
    case WM_RBUTTONUP:
        Fire_MouseButtonUp(uMsg == WM_LBUTTONUP ? left : right, lParam);
        break;
    }
    return 0;
}

// ---- zones ------------------------------------------------------------------------------------------------

static LONG GetZoneChange(LONG changes) {
    // Translates the framework's change bits into those hosts know, one by one, so that the two
    // sets of numbers are independent. HM::ZC_TYPE with HM::ZC_SHAPE gives 4 | 16 = 20. A bit
    // without a row is dropped, and if none is left the result is IVC_ZC_UNKNOWN.
    static constexpr struct {
        LONG framework;
        IVCZONECHANGE host;
    } rows[] = {
        {HM::ZC_NEW, IVC_ZC_NEW},
        {HM::ZC_DELETED, IVC_ZC_DELETE},
        {HM::ZC_TYPE, IVC_ZC_TYPE},
        {HM::ZC_CONTENT, IVC_ZC_CONTENT_TYPE},
        {HM::ZC_SHAPE, IVC_ZC_SHAPE},
        {HM::ZC_FILLING, IVC_ZC_FILLING_METHOD},
        {HM::ZC_MODULE, IVC_ZC_RECOGNITION_MODULE},
        {HM::ZC_GRID, IVC_ZC_GRID},
    };
    LONG result = IVC_ZC_UNKNOWN;
    for (const auto& row : rows)
        if (changes & row.framework)
            result |= row.host;
    return result;
}

// The view sends its news as WM_NOTIFY codes. The longer structure behind the header is read only
// for the two codes that report a zone's position.
LRESULT CIvc::OnViewEvent(int, NMHDR* pNotification, BOOL&) {
    const auto& zone = *reinterpret_cast<const NMIVCZONE*>(pNotification);
    switch (pNotification->code) {
    case REORDERFINISHED:
        TRACE_MESSAGE(Info, "Ivc.OnViewEvent: REORDERFINISHED");
        Fire_ReorderingFinished();
        break;
    case ACTIVEZONECHANGED:
        TRACE_MESSAGE(Info, "Ivc.OnViewEvent: ACTIVEZONECHANGED");
        Fire_ActiveZoneChanged(zone.nPosition);
        break;
    case ZONECHANGING:
        TRACE_MESSAGE(Info, "Ivc.OnViewEvent: ZONECHANGING");
        Fire_BeforeZonesChanged();
        break;
    case ZONECHANGED:
        TRACE_MESSAGE(Info, "Ivc.OnViewEvent: ZONECHANGED");
        Fire_AfterZonesChanged(zone.nPosition, GetZoneChange(zone.nValue));
        break;
    }
    return 0;
}

// ---- drawing by the host ----------------------------------------------------------------------------------

static OLE_HANDLE GetHandle(HDC dc) { return OLE_HANDLE(reinterpret_cast<uintptr_t>(dc)); }

// Not 0: the view draws nothing itself.
LRESULT CIvc::FireCustomPaint(int, NMHDR* pNotification, BOOL&) {
    const auto& drawing = *reinterpret_cast<const NMIVCCUSTOMDRAW*>(pNotification);
    // An OLE_HANDLE has 32 bits. That is enough in a 64-bit process as well, because Windows uses
    // no more than 32 bits of a handle.
    const OLE_HANDLE dc = GetHandle(drawing.nmcd.hdc);
    switch (drawing.nmcd.dwDrawStage) {
    case CDDS_PREPAINT:
        // The listeners' answer goes back to the view as the result and decides whether it draws
        // the image.
        return Fire_BeforeCustomPaint(drawing.nmcd.rc, dc);
    case CDDS_POSTPAINT:
        Fire_AfterCustomPaint(drawing.nmcd.rc, dc);
        return 0;
    case CDDS_ITEMPREPAINT:
    case CDDS_ITEMPOSTPAINT:
        // Building the array of rectangles costs something for every zone drawn, so it is skipped
        // when nobody listens.
        return HasListeners() ? FireZoneDrawing(drawing) : 0;
    default:
        return 0;
    }
}

// Serves both stages of drawing a zone. Just the stage before it has a result that matters; the
// one after it returns 0.
LRESULT CIvc::FireZoneDrawing(const NMIVCCUSTOMDRAW& drawing) {
    const std::span shape(drawing.pRects, size_t(drawing.nRects));
    const CRecordArray<DORVRECT> array{ULONG(shape.size())};
    // Without the array there is no event, and 0 lets the view draw the zone as usual.
    if (!array.IsValid())
        return 0;
    // Edges become position and size, in the order of DORVRECT: left 10, top 20, right 110, bottom
    // 70 turns into {20, 10, 100, 50}.
    std::ranges::transform(shape, array.begin(), [](const RECT& rect) {
        return DORVRECT{rect.top, rect.left, rect.right - rect.left, rect.bottom - rect.top};
    });
    VARIANT rects{}; // the array stays ours
    // The VARIANT merely borrows the array. It must not be cleared, as VariantClear would destroy
    // the array along with it.
    rects.vt = VT_ARRAY | VT_RECORD;
    rects.parray = array;

    constexpr UINT selectedState = 1, activeState = 2;
    const UINT state = drawing.nmcd.uItemState;
    // The state is compared as a whole, not bit by bit. State 2 gives active and selected, 1 gives
    // selected alone and 0 neither.
    const VARIANT_BOOL active = state == activeState ? VARIANT_TRUE : VARIANT_FALSE;
    const VARIANT_BOOL selected = state == selectedState ? VARIANT_TRUE : active;
    const LONG zone = LONG(drawing.nmcd.dwItemSpec);
    const OLE_HANDLE dc = GetHandle(drawing.nmcd.hdc);
    if (drawing.nmcd.dwDrawStage == CDDS_ITEMPREPAINT)
        return Fire_BeforeZoneCustomDrawing(zone, rects, active, selected, dc);
    Fire_AfterZoneCustomDrawing(zone, rects, active, selected, dc);
    return 0;
}
