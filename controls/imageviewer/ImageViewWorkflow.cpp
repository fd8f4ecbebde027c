// The view's part in workflows: the task in which the person works here, progress, and asking the control to
// recognise or preprocess the page.
#include "controls/imageviewer/ImageView.h"

#include "frame/control/EventParameters.h"
#include "frame/control/TraceScope.h"
#include "frame/pages/SmrtPage.h"
#include "platform/mfc/App.h"
#include "toolkit/framework/Ids.h"
#include "toolkit/framework/Root.h"

namespace {

constexpr LogChannel traceChannel = LogChannel::ImageViewer;

constexpr LONG PAGE_DONE = 1, DOCUMENT_DONE = 3; // results of the person's task

LONG GetPageState(const HM::IP<HM::IPage>& page) {
    LONG state = 0;
    page->GetState(&state);
    return state;
}

} // namespace

// ---- the person's task ------------------------------------------------------------------------------------

LRESULT CImageView::OnUTEnter(Event event, LPARAM) {
    TRACE_MESSAGE(Detail, "ImageView.OnUTEnter.");
    HM::IP<HM::IDLMManager> factory;
    HM::IP<HM::IPropertyStore> properties;
    HM::IP<HM::IWFDescription> workflow;
    HM::IP<HM::IWFActivity> activity;
    LONG type = 0;
    GUID activityClass{};
    if (SUCCEEDED(m_pHollowmere->GetDLMManager(factory.Out())) &&
        SUCCEEDED(m_pHollowmere->GetPropertyStore(properties.Out())) &&
        SUCCEEDED(properties->GetObject(HM::PROP_WORKFLOW, workflow.Reset())) &&
        SUCCEEDED(workflow.query()) &&
        SUCCEEDED(workflow->GetActivity(EventLong(event, HM::EPN_ACTINDEX, -1), activity.Reset())) &&
        SUCCEEDED(activity.query()) && SUCCEEDED(activity->GetType(&type, 0, 0)) &&
        SUCCEEDED(factory->GetClassId(type, &activityClass)) && activityClass == HM::CLSID_ZoneUIA)
        m_pWFStep = activity;
    return 0;
}

LRESULT CImageView::OnUTLeave(Event, LPARAM) {
    TRACE_MESSAGE(Detail, "ImageView.OnUTLeave.");
    m_pWFStep.Release();
    return 0;
}

void CImageView::OnPageReady() {
    TRACE_MESSAGE(Detail, "ImageView.OnPageReady.");
    if (const auto task = m_pWFStep) // reporting may end it
        task->Report(PAGE_DONE);
}

void CImageView::OnDocReady() {
    TRACE_MESSAGE(Detail, "ImageView.OnDocReady.");
    if (const auto task = m_pWFStep)
        task->Report(DOCUMENT_DONE);
}

// ---- begin and end ----------------------------------------------------------------------------------------

LRESULT CImageView::OnWFBegin(Event, LPARAM) {
    TRACE_MESSAGE(Detail, "ImageView.OnWFBegin.");
    if (m_nMode == TOOL_REORDER)
        FinishZoneOrder();
    UpdateCommandStates();
    return 0;
}

LRESULT CImageView::OnWFEnd(Event, LPARAM) {
    TRACE_MESSAGE(Detail, "ImageView.OnWFEnd.");
    m_render.m_bShowProgress = FALSE;
    InvalidateView();
    m_pWFStep.Release();
    return 0;
}

LRESULT CImageView::OnWFAOPBegin(Event, LPARAM) {
    TRACE_MESSAGE(Detail, "ImageView.OnWFAOPBegin.");
    UpdateCommandStates();
    return 0;
}

LRESULT CImageView::OnWFAOPEnd(Event, LPARAM) {
    TRACE_MESSAGE(Detail, "ImageView.OnWFAOPEnd.");
    UpdateCommandStates();
    return 0;
}

// ---- progress ---------------------------------------------------------------------------------------------

// Of recognition: a band that grows over the page from the top.
LRESULT CImageView::OnOCRProgress(Event event, LPARAM) {
    TRACE_MESSAGE(Detail, "ImageView.OnOCRProgress.");
    if (!m_bProgressVisible)
        return 0;
    const int progress = EventLong(event, HM::EPN_PROG, 0);
    const int top = GetViewOrigin().cy, height = m_render.GetScaledImageSize().cy;
    CRect band;
    GetClientRect(band);
    band.top = top + height * m_nLastProgress / 100;
    band.bottom = top + height * progress / 100;
    band.NormalizeRect(); // another page may have got further
    m_render.m_bShowProgress = TRUE;
    m_render.m_nProgress = m_nLastProgress = progress;
    InvalidateView(std::exchange(m_bFreshPage, FALSE) ? static_cast<const RECT*>(&band) : nullptr);
    return 0;
}

// Of laying out a page: the pointer shows it. OnSetCursor knows this form of the message, without a window,
// by its per cents.
LRESULT CImageView::OnRTPFProgressBegin(Event, LPARAM) {
    TRACE_MESSAGE(Detail, "ImageView.OnRTPFProgressBegin.");
    SendMessage(WM_SETCURSOR, 0, MAKELPARAM(HTCLIENT, 0));
    return 0;
}

LRESULT CImageView::OnRTPFProgress(Event event, LPARAM) {
    TRACE_MESSAGE(Detail, "ImageView.OnRTPFProgress.");
    SendMessage(WM_SETCURSOR, 0, MAKELPARAM(HTCLIENT, EventLong(event, HM::EPN_PROGRESSVALUE, 0)));
    return 0;
}

LRESULT CImageView::OnRTPFProgressEnd(Event, LPARAM) {
    TRACE_MESSAGE(Detail, "ImageView.OnRTPFProgressEnd.");
    PostMessage(WM_SETCURSOR, 0, 0);
    LONG count = 0;
    const HM::IP<HM::IUserZones> zones = GetUserZones(m_pPage);
    if (!zones || (SUCCEEDED(zones->Count(&count)) && count == 0))
        m_render.SetUpdateMode(1, m_pPage);
    return 0;
}

// ---- asking the control -----------------------------------------------------------------------------------

LRESULT CImageView::OnIPPTemplate(WPARAM wParam, LPARAM) {
    TRACE_MESSAGE(Detail, "ImageView.OnIPPTemplate.");
    const auto name = EventValue(EventBridge::SentEvent(wParam), HM::EPN_PERPROCTEMPLATENAME);
    const WCHAR* text = nullptr;
    if (name && SUCCEEDED(name->GetWide(&text)) && text && *text)
        SendMessage(WM_IVC_TEMPLATEADDED, reinterpret_cast<WPARAM>(text));
    return 0;
}

int CImageView::AskUser(UINT nText, LPCWSTR caption, UINT nType) {
    CString text;
    text.LoadString(nText);
    return ShowModal([&] { return MessageBox(text, caption, nType); });
}

int CImageView::AskUser(UINT nText, UINT nType) {
    CString caption;
    caption.LoadString(IDS_IVC_CAPTION);
    return AskUser(nText, caption, nType);
}

void CImageView::ExecuteRecognize() {
    AFX_MANAGE_STATE(AfxGetStaticModuleState());
    TRACE_MESSAGE(Detail, "ImageView.ExecuteRecognize.");
    bool wanted = bool(m_pPage);
    if (wanted && (GetPageState(m_pPage) & HM::PS_RECOGNISED)) {
        HM::IP<HM::IPropertyStore> properties;
        const WCHAR* application = nullptr;
        if (m_pHollowmere && SUCCEEDED(m_pHollowmere->GetPropertyStore(properties.Out())))
            properties->GetString(HM::PROP_APPNAME, &application);
        wanted = AskUser(IDS_IVC_RECOGNIZE_AGAIN, CString(application), MB_YESNO) == IDYES;
    }
    if (wanted && m_pPage && SendMessage(WM_IVC_EXECUTERECOGNIZE, WPARAM(CSmrtPage(m_pPage).GetIndex())))
        return;
    m_render.SetUpdateMode(1, m_pPage);
}

void CImageView::ExecutePreprocess() {
    TRACE_MESSAGE(Detail, "ImageView.ExecutePreprocess.");
    if (m_pPage)
        SendMessage(WM_IVC_EXECUTEPREPROCESS, WPARAM(CSmrtPage(m_pPage).GetIndex()));
}

void CImageView::OnImagePreprocess() {
    AFX_MANAGE_STATE(AfxGetStaticModuleState());
    TRACE_MESSAGE(Detail, "ImageView.OnImagePreprocess.");
    if (!m_pPage)
        return;
    if (!(GetPageState(m_pPage) & HM::PS_PREPROCESSED) ||
        AskUser(IDS_IVC_PREPROCESS_AGAIN, MB_OKCANCEL | MB_ICONQUESTION) == IDOK)
        ExecutePreprocess();
}
