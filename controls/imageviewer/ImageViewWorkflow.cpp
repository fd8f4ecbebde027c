// The view's part in workflows: the task in which the user works here, progress, and asking the control to
// recognise or preprocess the page.
#include "controls/imageviewer/ImageView.h"

#include "frame/control/EventParameters.h"
#include "frame/control/TraceScope.h"
#include "frame/pages/SmrtPage.h"
#include "platform/mfc/App.h"
#include "toolkit/framework/Ids.h"
#include "toolkit/framework/Root.h"

namespace {

// Workflow events reach the view here, and requests to recognise or preprocess a page leave it as
// window messages. Entering a suitable task stores it in m_pWFStep, through which the page and
// document reports go until the task or the workflow ends. Progress events either move a band kept
// in m_render or are turned into WM_SETCURSOR messages. The two requests to process a page ask
// first if its state says that this has been done already.
constexpr LogChannel traceChannel = LogChannel::ImageViewer;

// The page must not be null. If the call fails without writing a state, the result is 0 and the
// page counts as not yet processed.
LONG GetPageState(const HM::IP<HM::IPage>& page) {
    LONG state = 0;
    page->GetState(&state);
    return state;
}

} // namespace

// ---- the user's task ------------------------------------------------------------------------------------

void CImageView::OnUTEnter(const Event& event) {
    TRACE_MESSAGE(Detail, "ImageView.OnUTEnter.");
    HM::IP<HM::IDLMManager> factory;
    const HM::IP<HM::IWFActivity> activity = GetRunningActivity(event);
    LONG type = 0;
    GUID activityClass{};
    // The type is only a number, so the manager translates it into a class id that can be
    // compared. If a step fails or the class differs, m_pWFStep keeps its former value.
    if (activity && SUCCEEDED(m_pHollowmere->GetDLMManager(factory.Out())) &&
        SUCCEEDED(activity->GetType(&type, 0, 0)) && SUCCEEDED(factory->GetClassId(type, &activityClass)) &&
        activityClass == HM::CLSID_ZoneUIA)
        m_pWFStep = activity;
}

void CImageView::OnUTLeave(const Event&) {
    TRACE_MESSAGE(Detail, "ImageView.OnUTLeave.");
    m_pWFStep.Release();
}

void CImageView::OnPageReady() {
    TRACE_MESSAGE(Detail, "ImageView.OnPageReady.");
    // The local copy is what Report runs on, since OnUTLeave or OnWFEnd may release m_pWFStep
    // during the call.
    if (const auto task = m_pWFStep) // reporting may end it
        task->Report(HM::UTRES_PAGEDONE);
}

void CImageView::OnDocReady() {
    TRACE_MESSAGE(Detail, "ImageView.OnDocReady.");
    if (const auto task = m_pWFStep)
        task->Report(HM::UTRES_DOCUMENTDONE);
}

// ---- begin and end ----------------------------------------------------------------------------------------

void CImageView::OnWFBegin(const Event&) {
    TRACE_MESSAGE(Detail, "ImageView.OnWFBegin.");
    // An order that is still being clicked is handed over before the commands are updated for the
    // running workflow.
    if (m_nMode == TOOL_REORDER)
        FinishZoneOrder();
    UpdateCommandStates();
}

void CImageView::OnWFEnd(const Event&) {
    TRACE_MESSAGE(Detail, "ImageView.OnWFEnd.");
    m_render.m_bShowProgress = FALSE;
    InvalidateView();
    m_pWFStep.Release();
}

void CImageView::OnWFAOPBegin(const Event&) {
    TRACE_MESSAGE(Detail, "ImageView.OnWFAOPBegin.");
    UpdateCommandStates();
}

void CImageView::OnWFAOPEnd(const Event&) {
    TRACE_MESSAGE(Detail, "ImageView.OnWFAOPEnd.");
    UpdateCommandStates();
}

// ---- progress ---------------------------------------------------------------------------------------------

// Of recognition: a band that grows over the page from the top.
void CImageView::OnOCRProgress(const Event& event) {
    TRACE_MESSAGE(Detail, "ImageView.OnOCRProgress.");
    if (!m_bProgressVisible)
        return;
    // A report that names no page is about the one that is shown.
    if (const LONG shown = CSmrtPage(m_pPage).GetIndex(); EventLong(event, HM::EPN_INDEX, shown) != shown) {
        // The band belongs to the shown page, so a report on another page takes it away. The
        // exchange limits the redraw to the first such report.
        if (std::exchange(m_render.m_bShowProgress, FALSE))
            InvalidateView();
        return;
    }
    const int progress = EventLong(event, HM::EPN_PROG, 0);
    const int top = GetViewOrigin().cy, height = m_render.GetScaledImageSize().cy;
    CRect band;
    GetClientRect(band);
    // The band covers what was added since the last report. With top 10, height 800, a last
    // progress of 25 and a new one of 40, it reaches from 210 to 330.
    band.top = top + height * m_nLastProgress / 100;
    band.bottom = top + height * progress / 100;
    band.NormalizeRect(); // another page may have got further
    m_render.m_bShowProgress = TRUE;
    m_render.m_nProgress = m_nLastProgress = progress;
    InvalidateView(std::exchange(m_bFreshPage, FALSE) ? static_cast<const RECT*>(&band) : nullptr);
}

// The progress of laying out a page is shown by the cursor. OnSetCursor recognises this form of the message,
// which has a percentage and no window.
void CImageView::OnRTPFProgressBegin(const Event&) {
    TRACE_MESSAGE(Detail, "ImageView.OnRTPFProgressBegin.");
    SendMessage(WM_SETCURSOR, 0, MAKELPARAM(HTCLIENT, 0));
}

void CImageView::OnRTPFProgress(const Event& event) {
    TRACE_MESSAGE(Detail, "ImageView.OnRTPFProgress.");
    SendMessage(WM_SETCURSOR, 0, MAKELPARAM(HTCLIENT, EventLong(event, HM::EPN_PROGRESSVALUE, 0)));
}

void CImageView::OnRTPFProgressEnd(const Event&) {
    TRACE_MESSAGE(Detail, "ImageView.OnRTPFProgressEnd.");
    // Posted, not sent, so it is handled after this event. Without HTCLIENT in the low word it
    // differs from the progress form.
    PostMessage(WM_SETCURSOR, 0, 0);
    LONG count = 0;
    const HM::IP<HM::IUserZones> zones = GetUserZones(m_pPage);
    if (!zones || (SUCCEEDED(zones->Count(&count)) && count == 0))
        m_render.SetUpdateMode(HM::UPDATE_COLLECT, m_pPage);
}

// ---- asking the control -----------------------------------------------------------------------------------

void CImageView::OnIPPTemplate(const Event& event) {
    TRACE_MESSAGE(Detail, "ImageView.OnIPPTemplate.");
    const auto name = EventValue(event, HM::EPN_PERPROCTEMPLATENAME);
    const WCHAR* text = nullptr;
    // SendMessage returns after the text has been handled, so the pointer needs to last no longer
    // than name does.
    if (name && SUCCEEDED(name->GetWide(&text)) && text && *text)
        SendMessage(WM_IVC_TEMPLATEADDED, reinterpret_cast<WPARAM>(text));
}

int CImageView::AskUser(UINT nText, UINT nType) {
    CString caption;
    caption.LoadString(IDS_IVC_CAPTION);
    return ShowMessage(nText, caption, nType);
}

void CImageView::ExecuteRecognize() {
    AFX_MANAGE_STATE(AfxGetStaticModuleState());
    TRACE_MESSAGE(Detail, "ImageView.ExecuteRecognize.");
    bool wanted = bool(m_pPage);
    if (wanted && (GetPageState(m_pPage) & HM::PS_RECOGNISED)) {
        CString question, number;
        // The index counts from 0, but the user reads page numbers from 1.
        number.Format(u"%d", CSmrtPage(m_pPage).GetIndex() + 1);
        AfxFormatString1(question, IDS_IVC_RECOGNIZE_AGAIN, number);
        wanted = ShowModal([&] { return MessageBox(question, GetApplicationName(), MB_YESNO); }) == IDYES;
    }
    // The page is tested again because it may have gone while the question was open. A refusal by
    // the user, a missing page or an answer of 0 leads on to the update mode below.
    if (wanted && m_pPage && SendMessage(WM_IVC_EXECUTERECOGNIZE, WPARAM(CSmrtPage(m_pPage).GetIndex())))
        return;
    m_render.SetUpdateMode(HM::UPDATE_COLLECT, m_pPage);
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
    // A page not yet preprocessed goes ahead without a question. ExecutePreprocess tests m_pPage
    // once more, as the question may outlast the page.
    if (!(GetPageState(m_pPage) & HM::PS_PREPROCESSED) ||
        AskUser(IDS_IVC_PREPROCESS_AGAIN, MB_OKCANCEL | MB_ICONQUESTION) == IDOK)
        ExecutePreprocess();
}
