// What the events of the document do to the view, and what the control hears of its zones.
#include "controls/imageviewer/ImageView.h"

#include "controls/imageviewer/MiniImageFrame.h"
#include "frame/control/EventParameters.h"
#include "frame/control/TraceScope.h"
#include "frame/pages/SmrtPage.h"

namespace {

constexpr LogChannel traceChannel = LogChannel::ImageViewer;

template <class Visit>
void ForEachValue(const HM::IP<HM::IDSC_Vector>& values, Visit visit) {
    LONG count = 0;
    if (values)
        values->GetCount(&count);
    for (LONG k = 0; k < count; ++k) {
        HM::IP<HM::IDSVar> value;
        if (SUCCEEDED(values->GetItem(k, value.Out(), 0)))
            visit(value);
    }
}

} // namespace

const __event_info_class<CImageView> CImageView::m_eventTable[] = {
    {HM::ESN_WFACTHOST, HM::EN_WFA_UTLEAVE, nullptr, WM_IVC_UTLEAVE},
    {HM::ESN_WFACTHOST, HM::EN_WFA_UTENTER, nullptr, WM_IVC_UTENTER},
    {HM::ESN_DOCMAN, HM::EN_REMOVEPAGE, nullptr, WM_IVC_REMOVEPAGE},
    {HM::ESN_DOCMAN, HM::EN_REMOVEPAGES, nullptr, WM_IVC_REMOVEPAGES},
    {HM::ESN_DOCMAN, HM::EN_NEWDOC, nullptr, WM_IVC_NEWDOC},
    {HM::ESN_DOCMAN, HM::EN_ENDLOAD, nullptr, WM_IVC_ENDLOAD},
    {HM::ESN_DOCMAN, HM::EN_BEGINCLOSEDOC, nullptr, WM_IVC_BEGINCLOSEDOC},
    {HM::ESN_DOCMAN, HM::EN_ACTPCHANGED, nullptr, WM_IVC_ACTPCHANGED},
    {HM::ESN_DOCMAN, HM::EN_NEWPAGE, nullptr, WM_IVC_NEWPAGE},
    {HM::ESN_DOCMAN, HM::EN_PSCHANGED, nullptr, WM_IVC_PSCHANGED},
    {HM::ESN_DOCMAN, HM::EN_PIMAGECHANGED, nullptr, WM_IVC_PIMAGECHANGED},
    {HM::ESN_ACT_IMGPREPROC, HM::EN_IMGPREPROC, nullptr, WM_IVC_IMGPREPROC},
    {HM::ESN_DOCMAN, HM::EN_PFPROGRESS, nullptr, WM_IVC_PFPROGRESS},
    {HM::ESN_DOCMAN, HM::EN_BEGINPFPROGRESS, nullptr, WM_IVC_BEGINPFPROGRESS},
    {HM::ESN_DOCMAN, HM::EN_ENDPFPROGRESS, nullptr, WM_IVC_ENDPFPROGRESS},
    {HM::ESN_DOCMAN, HM::EN_ZONESCHANGED, nullptr, WM_IVC_ZONESCHANGED},
    {HM::ESN_DOCMAN, HM::EN_PREPAREZONESCHANGED, nullptr, WM_IVC_PREPAREZONESCHANGED},
    {HM::ESN_WFACTHOST, HM::EN_WFA_OBJPROG, nullptr, WM_IVC_OBJPROG, 0, 100},
    {HM::ESN_WFACTHOST, HM::EN_WFA_OPB, nullptr, WM_IVC_OPB},
    {HM::ESN_WFACTHOST, HM::EN_WFA_OPE, nullptr, WM_IVC_OPE},
    {HM::ESN_WFPROC, HM::EN_WFPROCBEGIN, nullptr, WM_IVC_WFPROCBEGIN},
    {HM::ESN_WFPROC, HM::EN_WFPROCEND, nullptr, WM_IVC_WFPROCEND},
    {HM::ESN_ACT_IMGPREPROC, HM::EN_IMGPREPROCTEMPLATE, nullptr, WM_IVC_IMGPREPROCTEMPLATE},
    {"ESN_ACT_ZONING", "EN_MANUALZONE", nullptr, WM_IVC_MANUALZONE},
    {HM::ESN_TEC, HM::EN_TEC_DRAWRECT, nullptr, WM_IVC_TECDRAWRECT},
    {HM::ESN_TEC, HM::EN_TEC_DRAWPOS, nullptr, WM_IVC_TECDRAWPOS},
    {},
};

void CImageView::RegisterEvents() {
    if (!m_pHollowmere)
        return;
    CStringA name; // several views may show one document
    name.Format("EHN_ImageView_%p", static_cast<const void*>(this));
    const CComPtr<HM::_IEventHandler> handler =
        new __event_handler_class<CImageView>(this, m_hWnd, m_eventTable);
    m_strHandlerName =
        EventBridge::Register(m_pHollowmere.get(), handler, name, "ImageView.RegisterEvents", traceChannel);
}

void CImageView::ReleaseEvents() {
    if (m_pHollowmere)
        EventBridge::Release(m_pHollowmere.get(), std::exchange(m_strHandlerName, CStringA()),
                             "ImageView.RegisterEvents", traceChannel);
}

// ---- the document as a whole ------------------------------------------------------------------------------

void CImageView::TakeDocument(const Event& event) {
    if (EventValue(event, HM::EPN_DOCUMENT))
        m_pDocument = EventObject<HM::IDocument>(event, HM::EPN_DOCUMENT);
}

LRESULT CImageView::OnNewDocument(Event event, LPARAM) {
    TRACE_MESSAGE(Detail, "ImageView.OnNewDocument.");
    TakeDocument(event);
    ShowPage({}, -1);
    return 0;
}

LRESULT CImageView::OnLoadDocument(Event event, LPARAM) {
    TRACE_MESSAGE(Detail, "ImageView.OnLoadDocument.");
    TakeDocument(event);
    ShowPage({}, -1);
    return 0;
}

LRESULT CImageView::OnCloseDocument(Event, LPARAM) {
    TRACE_MESSAGE(Detail, "ImageView.OnCloseDocument.");
    m_pDocument.Release();
    m_pWFStep.Release();
    m_render.ExitImgRendering();
    ShowPage({}, -1);
    return 0;
}

LRESULT CImageView::OnNewPage(Event event, LPARAM) {
    TRACE_MESSAGE(Detail, "ImageView.OnNewPage.");
    TakeDocument(event); // the page is shown once it is the active one
    return 0;
}

// ---- pages ------------------------------------------------------------------------------------------------

LRESULT CImageView::OnRemovePage(Event event, LPARAM) {
    TRACE_MESSAGE(Detail, "ImageView.OnRemovePage.");
    if (m_pPage && EventObject<HM::IPage>(event, HM::EPN_PAGE).get() == m_pPage.get())
        ShowPage({}, -1);
    return 0;
}

LRESULT CImageView::OnRemovePages(Event event, LPARAM) {
    TRACE_MESSAGE(Detail, "ImageView.OnRemovePages.");
    ForEachValue(EventObject<HM::IDSC_Vector>(event, HM::EPN_PAGEVECTOR),
                 [&](const HM::IP<HM::IDSVar>& value) {
                     if (m_pPage && ObjectOf<HM::IPage>(value).get() == m_pPage.get())
                         ShowPage({}, -1);
                 });
    return 0;
}

// Each page keeps its zoom and its scroll position.
LRESULT CImageView::OnActPChanged(Event event, LPARAM) {
    TRACE_MESSAGE(Detail, "ImageView.OnActPChanged.");
    if (m_nMode == TOOL_REORDER)
        FinishZoneOrder(); // of the page that was shown
    const LONG former = EventLong(event, HM::EPN_OLDINDEX, -1), now = EventLong(event, HM::EPN_NEWINDEX, -1);
    TakeDocument(event);
    if (m_pPage)
        m_render.StoreRenderParams(this, former);
    ShowPage(CSmrtPage(m_pDocument, now).GetPage(), now);
    return 0;
}

LRESULT CImageView::OnPStateChanged(Event event, LPARAM) {
    TRACE_MESSAGE(Detail, "ImageView.OnPStateChanged.");
    const LONG index = EventLong(event, HM::EPN_INDEX, 0);
    if (!m_pDocument || !m_pPage || CSmrtPage(m_pPage).GetIndex() != index)
        return 0;
    const LONG now = EventLong(event, HM::EPN_NEWSTATE, 0), former = EventLong(event, HM::EPN_OLDSTATE, 0);
    const LONG set = now & ~former;
    if (set & HM::PS_TEXT)
        m_render.m_bShowProgress = FALSE;
    if (set & HM::PS_IMAGE)
        ReloadImage(index);
    if ((set & (HM::PS_TEXT | HM::PS_IMAGE | HM::PS_PREPROCESSED)) || ((now ^ former) & HM::PS_BACKGROUND)) {
        UpdateScaling();
        InvalidateView();
    }
    return 0;
}

LRESULT CImageView::OnPImageChanged(Event event, LPARAM) {
    TRACE_MESSAGE(Detail, "ImageView.OnPImageChanged.");
    const LONG index = EventLong(event, HM::EPN_INDEX, -1);
    if (!m_pDocument || (m_pPage && CSmrtPage(m_pPage).GetIndex() != index))
        return 0;
    m_rcHighlight.SetRectEmpty();
    if (m_pOverview)
        m_pOverview->SetImage(m_pPage);
    ReloadImage(index);
    InvalidateView();
    return 0;
}

LRESULT CImageView::OnImgPreProc(Event event, LPARAM) {
    TRACE_MESSAGE(Detail, "ImageView.OnImgPreProc.");
    const auto processed = EventObject<HM::IPage>(event, HM::EPN_PROCESSEDPAGE);
    if (!m_pDocument || !m_pPage || !processed)
        return 0;
    const LONG index = CSmrtPage(m_pPage).GetIndex();
    if (CSmrtPage(processed).GetIndex() != index)
        return 0;
    if (m_pOverview)
        m_pOverview->SetImage(m_pPage);
    ReloadImage(index);
    InvalidateView();
    return 0;
}

// ---- zones ------------------------------------------------------------------------------------------------

LRESULT CImageView::OnZonesChanging(Event, LPARAM) {
    TRACE_MESSAGE(Detail, "ImageView.OnZonesChanging.");
    FireNotify(-1, ZONECHANGING, 0);
    return 0;
}

// What has changed is selected afterwards.
LRESULT CImageView::OnZonesChanged(Event event, LPARAM) {
    TRACE_MESSAGE(Detail, "ImageView.OnZonesChanged.");
    if (!m_pPage || EventObject<HM::IPage>(event, HM::EPN_PAGE).get() != m_pPage.get())
        return 0;
    RemoveSelection();
    LONG id = -1, changes = 0;
    if (const auto records = EventObject<HM::IDSC_Vector>(event, HM::EPN_MODZONEVECTOR)) {
        LONG count = 0;
        records->GetCount(&count);
        ForEachValue(records, [&](const HM::IP<HM::IDSVar>& value) {
            const auto record = ObjectOf<HM::IModZone>(value);
            if (!record)
                return;
            if (Zone zone; SUCCEEDED(record->GetZone(zone.Out())) && zone) {
                AddZoneToSelection(zone);
                id = GetZoneId(zone);
            }
            LONG flags = 0;
            if (SUCCEEDED(record->GetFlags(&flags)))
                changes |= flags;
        });
        LONG state = 0;
        if (count != 1 && m_pActiveZone)
            m_pActiveZone->GetState(&state);
        if (count != 1 && !(state & HM::ZS_SELECTED)) {
            id = -1;
            SetCurrentZone(Zone());
        }
    }
    FireNotify(id, ZONECHANGED, changes);
    return 0;
}

void CImageView::FireNotify(LONG zoneId, UINT code, LONG value) {
    TRACE_MESSAGE(Detail, "ImageView.FireNotify.");
    NMIVCZONE news{{m_hWnd, 0, code}, GetZonePosition(zoneId), value};
    SendMessage(WM_NOTIFY, 0, reinterpret_cast<LPARAM>(&news));
}
