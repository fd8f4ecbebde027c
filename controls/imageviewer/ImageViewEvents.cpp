// The handlers of the document's events, and the notifications about zones that go to the control.
#include "controls/imageviewer/ImageView.h"

#include "controls/imageviewer/MiniImageFrame.h"
#include "frame/control/EventParameters.h"
#include "frame/control/TraceScope.h"
#include "frame/pages/SmrtPage.h"

namespace {

constexpr LogChannel traceChannel = LogChannel::ImageViewer;

constexpr UINT PROGRESS_TIMEOUT = 100; // in milliseconds: recognition does not wait for a busy window

// Calls visit for the values of the vector in their order. An empty pointer leaves the count at 0,
// so nothing is visited; a value that can't be fetched is skipped and the walk goes on.
template <class Visit>
void ForEachValue(const HM::IP<HM::IDSC_Vector>& values, Visit visit) {
    LONG count = 0;
    if (values)
        values->GetCount(&count);
    for (LONG k = 0; k < count; ++k) {
        // Declared inside the loop so that each round hands an empty pointer to GetItem.
        HM::IP<HM::IDSVar> value;
        if (SUCCEEDED(values->GetItem(k, value.Out(), 0)))
            visit(value);
    }
}

} // namespace

// Each row joins a source and one of its events to a handler. Rows that name no delivery use the
// default one; the rows with EventDelivery::Sent add a window message or a timeout. EN_MANUALZONE
// has no handler and gives just the message WM_IVC_MANUALZONE. New rows belong before the empty
// one that closes the table.
const __event_info_class<CImageView> CImageView::m_eventTable[] = {
    {HM::ESN_WFACTHOST, HM::EN_WFA_UTLEAVE, &CImageView::OnUTLeave},
    {HM::ESN_WFACTHOST, HM::EN_WFA_UTENTER, &CImageView::OnUTEnter},
    {HM::ESN_DOCMAN, HM::EN_REMOVEPAGE, &CImageView::OnRemovePage},
    {HM::ESN_DOCMAN, HM::EN_REMOVEPAGES, &CImageView::OnRemovePages},
    {HM::ESN_DOCMAN, HM::EN_NEWDOC, &CImageView::OnNewDocument},
    {HM::ESN_DOCMAN, HM::EN_ENDLOAD, &CImageView::OnLoadDocument},
    {HM::ESN_DOCMAN, HM::EN_BEGINCLOSEDOC, &CImageView::OnCloseDocument},
    {HM::ESN_DOCMAN, HM::EN_ACTPCHANGED, &CImageView::OnActPChanged},
    {HM::ESN_DOCMAN, HM::EN_NEWPAGE, &CImageView::OnNewPage},
    {HM::ESN_DOCMAN, HM::EN_PSCHANGED, &CImageView::OnPStateChanged},
    {HM::ESN_DOCMAN, HM::EN_PIMAGECHANGED, &CImageView::OnPImageChanged},
    {HM::ESN_ACT_IMGPREPROC, HM::EN_IMGPREPROC, &CImageView::OnImgPreProc},
    {HM::ESN_DOCMAN, HM::EN_PFPROGRESS, &CImageView::OnRTPFProgress},
    {HM::ESN_DOCMAN, HM::EN_BEGINPFPROGRESS, &CImageView::OnRTPFProgressBegin},
    {HM::ESN_DOCMAN, HM::EN_ENDPFPROGRESS, &CImageView::OnRTPFProgressEnd},
    {HM::ESN_DOCMAN, HM::EN_ZONESCHANGED, &CImageView::OnZonesChanged},
    {HM::ESN_DOCMAN, HM::EN_PREPAREZONESCHANGED, &CImageView::OnZonesChanging},
    {HM::ESN_WFACTHOST, HM::EN_WFA_OBJPROG, &CImageView::OnOCRProgress, EventDelivery::Sent, 0,
     PROGRESS_TIMEOUT},
    {HM::ESN_WFACTHOST, HM::EN_WFA_OPB, &CImageView::OnWFAOPBegin},
    {HM::ESN_WFACTHOST, HM::EN_WFA_OPE, &CImageView::OnWFAOPEnd},
    {HM::ESN_WFPROC, HM::EN_WFPROCBEGIN, &CImageView::OnWFBegin},
    {HM::ESN_WFPROC, HM::EN_WFPROCEND, &CImageView::OnWFEnd},
    {HM::ESN_ACT_IMGPREPROC, HM::EN_IMGPREPROCTEMPLATE, &CImageView::OnIPPTemplate},
    {HM::ESN_ACT_ZONING, HM::EN_MANUALZONE, nullptr, EventDelivery::Sent, WM_IVC_MANUALZONE},
    {HM::ESN_TEC, HM::EN_TEC_DRAWRECT, &CImageView::OnTecDrawRect, EventDelivery::Sent, WM_IVC_TECDRAWRECT},
    {HM::ESN_TEC, HM::EN_TEC_DRAWPOS, &CImageView::OnTecDrawPos, EventDelivery::Sent, WM_IVC_TECDRAWPOS},
    {},
};

// ---- the document as a whole ------------------------------------------------------------------------------

void CImageView::OnNewDocument(const Event& event) {
    TRACE_MESSAGE(Detail, "ImageView.OnNewDocument.");
    // The view takes over the document from the event and then shows no page. The first one
    // appears when the document reports its active page to OnActPChanged.
    TakeDocument(event);
    ShowPage({}, -1);
}

void CImageView::OnLoadDocument(const Event& event) {
    TRACE_MESSAGE(Detail, "ImageView.OnLoadDocument.");
    TakeDocument(event);
    ShowPage({}, -1);
}

void CImageView::OnCloseDocument(const Event&) {
    TRACE_MESSAGE(Detail, "ImageView.OnCloseDocument.");
    // Document, workflow step and rendering are given up before the page is taken away, so nothing
    // that ShowPage sets off can find the closing document in the view.
    m_pQvIDocument.Release();
    m_pWFStep.Release();
    m_render.ExitImgRendering();
    ShowPage({}, -1);
}

void CImageView::OnNewPage(const Event& event) {
    TRACE_MESSAGE(Detail, "ImageView.OnNewPage.");
    TakeDocument(event); // the page is shown once it is the active one
}

// ---- pages ------------------------------------------------------------------------------------------------

void CImageView::OnRemovePage(const Event& event) {
    TRACE_MESSAGE(Detail, "ImageView.OnRemovePage.");
    // The objects themselves are compared, not the indexes. Removing another page doesn't touch
    // the view.
    if (m_pPage && EventObject<HM::IPage>(event, HM::EPN_PAGE).get() == m_pPage.get())
        ShowPage({}, -1);
}

void CImageView::OnRemovePages(const Event& event) {
    TRACE_MESSAGE(Detail, "ImageView.OnRemovePages.");
    ForEachValue(EventObject<HM::IDSC_Vector>(event, HM::EPN_PAGEVECTOR),
                 [&](const HM::IP<HM::IDSVar>& value) {
                     // m_pPage is tested in each round, because ShowPage may have emptied it for
                     // an earlier value of the same vector.
                     if (m_pPage && ObjectOf<HM::IPage>(value).get() == m_pPage.get())
                         ShowPage({}, -1);
                 });
}

// Each page keeps its zoom and its scroll position.
void CImageView::OnActPChanged(const Event& event) {
    TRACE_MESSAGE(Detail, "ImageView.OnActPChanged.");
    if (m_nMode == TOOL_REORDER)
        FinishZoneOrder(); // of the page that was shown
    // If the event has no index, -1 is passed on, which stands for no page elsewhere in this
    // class.
    const LONG now = EventLong(event, HM::EPN_NEWINDEX, -1);
    TakeDocument(event);
    // Zoom and scroll position have to be stored while m_pPage is still the page being left. After
    // ShowPage they would be put down for the wrong page.
    m_render.StoreRenderParams(this, m_pPage);
    ShowPage(CSmrtPage(m_pQvIDocument, now).GetPage(), now);
}

void CImageView::OnPStateChanged(const Event& event) {
    TRACE_MESSAGE(Detail, "ImageView.OnPStateChanged.");
    const LONG index = EventLong(event, HM::EPN_INDEX, 0);
    // Events about other pages end here. The rest of the handler may rely on a document and a
    // page.
    if (!m_pQvIDocument || !m_pPage || CSmrtPage(m_pPage).GetIndex() != index)
        return;
    const LONG now = EventLong(event, HM::EPN_NEWSTATE, 0), former = EventLong(event, HM::EPN_OLDSTATE, 0);
    // The bits that have newly come on. A former state of binary 0101 and a new one of 0110 give
    // 0010; the bit that went off shows up only in now ^ former.
    const LONG set = now & ~former;
    if (now == former) { // something else has come, such as the recommended zones or the image's pixels
        if (m_bCoarse)
            InvalidateRect(nullptr, FALSE);
        // An overview that got no usable picture before is given the page again, now that more of
        // it may be there. One that is ready isn't disturbed.
        if (m_pOverview && !m_pOverview->IsReady()) {
            m_pOverview->SetImage(m_pPage);
            UpdateOverview();
        }
        // Repeats a double click that came before the recommendations did, and looks anew at what
        // lies under a resting pointer.
        LookAgain();
    }
    if (set & HM::PS_TEXT)
        m_render.m_bShowProgress = FALSE;
    // The image is loaded before UpdateScaling below, which has to work with the size of the new
    // image.
    if (set & HM::PS_IMAGE)
        ReloadImage(index);
    // PS_BACKGROUND counts when it comes and when it goes, hence the exclusive or. The other three
    // bits matter only when they come on.
    if ((set & (HM::PS_TEXT | HM::PS_IMAGE | HM::PS_PREPROCESSED)) || ((now ^ former) & HM::PS_BACKGROUND)) {
        UpdateScaling();
        InvalidateView();
    }
}

void CImageView::OnPImageChanged(const Event& event) {
    TRACE_MESSAGE(Detail, "ImageView.OnPImageChanged.");
    const LONG index = EventLong(event, HM::EPN_INDEX, -1);
    // With no page shown the index isn't compared, and the image named by the event is loaded.
    // With a page shown, only its own image counts.
    if (!m_pQvIDocument || (m_pPage && CSmrtPage(m_pPage).GetIndex() != index))
        return;
    // The highlight and the zone under the pointer belong to the former image, so they go before
    // the new one is loaded.
    m_rcHighlight.SetRectEmpty();
    SetHoverZone({});
    if (m_pOverview)
        m_pOverview->SetImage(m_pPage);
    ReloadImage(index);
    InvalidateView();
}

void CImageView::OnImgPreProc(const Event& event) {
    TRACE_MESSAGE(Detail, "ImageView.OnImgPreProc.");
    // The event brings the page object instead of an index, so the index of the processed page is
    // compared with that of the shown one.
    const auto processed = EventObject<HM::IPage>(event, HM::EPN_PROCESSEDPAGE);
    if (!m_pQvIDocument || !m_pPage || !processed)
        return;
    const LONG index = CSmrtPage(m_pPage).GetIndex();
    if (CSmrtPage(processed).GetIndex() != index)
        return;
    if (m_pOverview)
        m_pOverview->SetImage(m_pPage);
    ReloadImage(index);
    InvalidateView();
}

// ---- zones ------------------------------------------------------------------------------------------------

void CImageView::OnZonesChanging(const Event&) {
    TRACE_MESSAGE(Detail, "ImageView.OnZonesChanging.");
    // Sent before the change, when no particular zone is known yet: -1 stands for the zone and 0
    // for the kinds of change.
    FireNotify(-1, ZONECHANGING, 0);
}

// What has changed is selected afterwards.
void CImageView::OnZonesChanged(const Event& event) {
    TRACE_MESSAGE(Detail, "ImageView.OnZonesChanged.");
    if (!m_pPage || EventObject<HM::IPage>(event, HM::EPN_PAGE).get() != m_pPage.get())
        return;
    RemoveSelection();
    // Without a vector of records these values go out as they are: no particular zone and no kind
    // of change.
    LONG id = -1, changes = 0;
    if (const auto records = EventObject<HM::IDSC_Vector>(event, HM::EPN_MODZONEVECTOR)) {
        LONG count = 0;
        records->GetCount(&count);
        // Each zone joins the selection, and id ends up as that of the last one. The flags are
        // gathered over all records: 1 from one and 4 from another give 5. A record without a zone
        // still adds its flags.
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
        // A single record reports its own zone. With none or several, the active zone decides: if
        // it is selected, the id of the last changed zone stays. If it isn't, or there is none,
        // state lacks ZS_SELECTED, the notification names no zone and the current zone is cleared.
        if (count != 1 && m_pActiveZone)
            m_pActiveZone->GetState(&state);
        if (count != 1 && !(state & HM::ZS_SELECTED)) {
            id = -1;
            SetCurrentZone(Zone());
        }
    }
    FireNotify(id, ZONECHANGED, changes);
}

void CImageView::FireNotify(LONG zoneId, UINT code, LONG value) {
    TRACE_MESSAGE(Detail, "ImageView.FireNotify.");
    // The receiver gets the position of the zone, not its id. The structure may live on the stack
    // because SendMessage returns only after the message has been handled.
    NMIVCZONE news{{m_hWnd, 0, code}, GetZonePosition(zoneId), value};
    SendMessage(WM_NOTIFY, 0, reinterpret_cast<LPARAM>(&news));
}
