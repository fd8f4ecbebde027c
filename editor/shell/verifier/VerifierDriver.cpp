/*
 * Fills the verifier with the ink for the selected text and decides whether the popup or the bar
 * shows it. Most view events only change flags, above all m_bVerifierUpdatePending. OnIdle then
 * fills through UpdatePopupVerifier, hides through DestroyVerifier, or lets FollowText check
 * whether the text has moved. Tool bar commands, OnWordSelected and F8 fill at once instead.
 * GetVerifier and DestroyVerifier act on the form that m_bVerifierDynamic names at that moment, so
 * the order of hiding and flipping that flag matters. While m_bVerifierOnRequest is set,
 * DestroyVerifier does nothing.
 */
#include "editor/shell/verifier/VerifierDriver.h"

#include "editor/shell/EditorFrame.h"
#include "editor/shell/EditorView.h"
#include "editor/shell/FrameResourceIds.h"
#include "frame/control/Platform.h"

#include <algorithm>

constexpr LogChannel traceChannel = LogChannel::Editor;

namespace {

constexpr int MIN_VIEW_SIZE = 11;
// Indexed by the distance of a command from ID_TEC_VERIFIERDYNAMIC_DISPLAYMODE_LINE, so the order
// here must match the order of the command IDs. NextSpan cycles in the same order.
constexpr int SPAN_OF_COMMAND[] = {VERIFIER_SPAN_LINE, VERIFIER_SPAN_THREEWORDS, VERIFIER_SPAN_WORD};

// The subtraction is unsigned: an ID below the first one wraps to a huge number, so one comparison
// checks both ends of the range. IsSpanCommand relies on the same.
bool IsZoomCommand(UINT nID) { return nID - ID_TEC_VERIFIER_ZOOM_25 < std::size(CPopupVer::ZOOM_STEPS); }
bool IsSpanCommand(UINT nID) {
    return nID - ID_TEC_VERIFIERDYNAMIC_DISPLAYMODE_LINE < std::size(SPAN_OF_COMMAND);
}
// Goes from line to three words to one word, and from there back to line.
int NextSpan(int nSpan) {
    const auto pNext = std::ranges::find(SPAN_OF_COMMAND, nSpan) + 1;
    return pNext < std::end(SPAN_OF_COMMAND) ? *pNext : VERIFIER_SPAN_LINE;
}

// GetKeyState sets the high bit while the key is down, which makes the result negative.
bool IsF8Down() { return GetKeyState(VK_F8) < 0; }
bool IsShown(const CWnd* pWnd) { return pWnd && ::IsWindowVisible(pWnd->m_hWnd); }
bool IsInText(const LLESelection& selection) {
    return selection.GetType() & (LLE_SELECTION_TEXT | LLE_SELECTION_CARET);
}

bool IsOnScreen(const CWnd& view) {
    CRect client;
    view.GetClientRect(client);
    return view.IsWindowVisible() && client.Width() >= MIN_VIEW_SIZE && client.Height() >= MIN_VIEW_SIZE;
}

// The letter must be in screen coordinates, as the client area is converted to them. Partly
// visible is enough. Sideways, touching the edge counts too, but vertically the two must really
// overlap: with the client top at 100, a letter whose bottom is 100 is out of sight.
bool IsInSight(const CWnd& view, const CRect& letter) {
    CRect client;
    view.GetClientRect(client);
    view.ClientToScreen(client);
    return letter.right >= client.left && letter.left <= client.right && letter.bottom > client.top &&
           letter.top < client.bottom;
}

// Shows the ink about as large as the editor shows its letters.
int DefaultZoom(int nViewZoom, int nImageDpi) {
    // A 300 dpi image in a view at 100 gives 50 * 1 = 50; a 200 dpi image in a view at 200 gives
    // 100 * 2 = 200. The possible results 50, 100 and 200 are all among CPopupVer::ZOOM_STEPS.
    return (nImageDpi <= 200 ? 100 : 50) * (nViewZoom <= 150 ? 1 : 2);
}

} // namespace

// ---- the windows ----

bool CVerifierDriver::CreateVerifier() {
    CString strTitle;
    strTitle.LoadString(IDS_VERIFIERBAR_TITLE);
    CPopupVer* const pPopup = new CPopupVer;
    // No delete on failure: the object has already deleted itself by then.
    if (!pPopup->Create(nullptr, strTitle, WS_POPUP | WS_BORDER, CRect(0, 0, 10, 10), &m_view, 0)) {
        TRACE_MESSAGE(Error, "EditorView.OnCreate: can't create popup verifier!");
        return false;
    }
    CWnd* const pFrame = m_view.GetEditorFrame();
    pPopup->SetOwner(pFrame ? pFrame : &m_view);
    // The handle is kept rather than the pointer, because the object can go without notice;
    // GetPopupVerifier looks it up afresh for each use.
    m_hPopupVerWnd = pPopup->m_hWnd;
    return true;
}

void CVerifierDriver::FinalDestroyVerifier() {
    if (CPopupVer* const pPopup = GetPopupVerifier()) {
        // Must come before DestroyWindow, after which pPopup no longer points to a live object.
        pPopup->Uninitialize();
        pPopup->DestroyWindow();
    }
    m_hPopupVerWnd = nullptr;
}

// The popup belongs to the top-level window, and may go with that before the view does.
CPopupVer* CVerifierDriver::GetPopupVerifier() const {
    // Gives null once the window is gone, since its handle then has no entry in the permanent map.
    return static_cast<CPopupVer*>(CWnd::FromHandlePermanent(m_hPopupVerWnd));
}

CPopupDlgBar* CVerifierDriver::GetVerifierBar() const {
    // The frame is asked for only while the view has a window. A bar without a verifier inside
    // counts as no bar, so callers may use m_pPopupVer unchecked.
    CEditorFrame* const pFrame = m_view.m_hWnd ? m_view.GetEditorFrame() : nullptr;
    return pFrame && pFrame->GetVerifierBar().m_pPopupVer ? &pFrame->GetVerifierBar() : nullptr;
}

CPopupVer* CVerifierDriver::GetVerifier() const {
    if (m_bVerifierDynamic)
        return GetPopupVerifier();
    return GetVerifierBar() ? GetVerifierBar()->m_pPopupVer : nullptr;
}

void CVerifierDriver::ShowVerifierBarWindow(int nShow) {
    if (CPopupDlgBar* const pBar = GetVerifierBar())
        pBar->Show(nShow); // which lays the frame out
}

void CVerifierDriver::SetVerifierHasPage(BOOL bHasPage) {
    if (CPopupDlgBar* const pBar = GetVerifierBar()) {
        pBar->m_pPopupVer->EnableContent(bHasPage);
        pBar->m_pPopupVer->Invalidate(FALSE);
    }
}

// The windows survive this; only FinalDestroyVerifier destroys the popup. With FALSE a docked
// verifier stays on the screen as it is, while a popup is hidden but remains switched on, so that
// a later update can bring it back.
void CVerifierDriver::DestroyVerifier(BOOL bDisableVerifier) {
    if (m_bVerifierOnRequest)
        return;
    // Also ends the wait for a word out of sight; a caller that wants that wait must set the flag
    // after this call.
    m_bWordOutOfSight = FALSE;
    if (bDisableVerifier)
        m_bVerifierEnabled = FALSE;
    if (!m_bVerifierDynamic) {
        if (bDisableVerifier)
            ShowVerifierBarWindow(SW_HIDE);
    } else if (CPopupVer* const pPopup = GetPopupVerifier()) {
        pPopup->Uninitialize();
        pPopup->ShowWindow(SW_HIDE);
    }
}

void CVerifierDriver::MakeVerifierDockable() {
    // Has to run while the flag still says dynamic, or the popup would be left standing beside the
    // bar.
    if (m_bVerifierDynamic)
        DestroyVerifier(FALSE);
    m_bVerifierDynamic = FALSE;
    ShowVerifierBarWindow(SW_SHOW);
}

void CVerifierDriver::MakeVerifierDynamic() { // the next filling shows the popup
    m_bVerifierDynamic = TRUE;
    ShowVerifierBarWindow(SW_HIDE);
}

// ---- on and off ----

bool CVerifierDriver::CanToggle() const {
    // The bar can be switched without a page, the popup only when the page is ready.
    return m_bVerifierAllowed && (!m_bVerifierDynamic || m_view.IsPageReady());
}

void CVerifierDriver::Toggle() {
    if (!m_bVerifierAllowed || IsF8Down())
        return;
    m_view.PostUpdateCmdUI();
    if (m_bVerifierEnabled)
        return DestroyVerifier(TRUE);
    // The bar appears at once below; its content, and the popup altogether, wait for OnIdle to see
    // the pending flag.
    m_bVerifierEnabled = m_bVerifierUpdatePending = TRUE;
    if (!m_bVerifierDynamic)
        ShowVerifierBarWindow(SW_SHOW);
}

void CVerifierDriver::Close() {
    if (!IsF8Down())
        DestroyVerifier(TRUE);
    m_view.PostUpdateCmdUI();
}

void CVerifierDriver::ShowVerifier(BOOL bShow) {
    // The negations reduce both BOOLs to 0 or 1, so it toggles only when the wanted state differs
    // from the present one.
    if (CanToggle() && !m_bVerifierEnabled != !bShow)
        Toggle();
}

void CVerifierDriver::EnableVerifier(BOOL bEnable) {
    // Switching off comes first, since Toggle does nothing once the verifier is not allowed.
    if (!bEnable && m_bVerifierEnabled)
        Toggle();
    m_bVerifierAllowed = bEnable;
}

void CVerifierDriver::ShowVerifierBar(BOOL bShow) {
    if (!m_bVerifierAllowed || !IsVerifierBarShown() == !bShow)
        return;
    // Leaves the verifier off, so that Toggle below switches it on again, now as the bar.
    if (bShow && m_bVerifierDynamic)
        DestroyVerifier(TRUE);
    // Toggle must act on the bar in both directions. Once the bar has been hidden, the form goes
    // back to dynamic for the next time.
    m_bVerifierDynamic = FALSE;
    Toggle();
    m_bVerifierDynamic = !bShow;
}

void CVerifierDriver::ShowOrHideVerifier(BOOL bShow) {
    // A key held down repeats its message; the flag lets only the first one through.
    if (bShow && (m_bVerifierOnRequest || !IsInText(*m_view.GetSelection())))
        return;
    // Set before the window is touched. Press and release then run the same swap: a verifier found
    // hidden is filled, one found visible is hidden. On release the flag is already clear, so
    // DestroyVerifier works again inside UpdatePopupVerifier.
    m_bVerifierOnRequest = bShow;
    if (!IsShown(GetVerifier()))
        UpdatePopupVerifier();
    else if (m_bVerifierDynamic)
        GetVerifier()->ShowWindow(SW_HIDE);
    else
        ShowVerifierBarWindow(SW_HIDE);
    if (!bShow && m_bVerifierEnabled && !m_bVerifierDynamic) // also where there is no ink to show
        ShowVerifierBarWindow(SW_SHOW);
}

// ---- the commands of its tool bar ----

void CVerifierDriver::RunCommand(UINT nID) {
    CPopupVer* const pVerifier = GetVerifier();
    if (!pVerifier)
        return;
    // Turned into the concrete command for the other form, so that the chain below handles just
    // two cases.
    if (nID == ID_TEC_TOGGLE_VERIFIERDYNAMIC)
        nID = m_bVerifierDynamic ? ID_TEC_VERIFIER_DOCKED : ID_TEC_VERIFIER_DYNAMIC;

    if (IsZoomCommand(nID))
        pVerifier->Zoom(CPopupVer::ZOOM_STEPS[nID - ID_TEC_VERIFIER_ZOOM_25]);
    else if (IsSpanCommand(nID))
        m_nVerifierSpan = SPAN_OF_COMMAND[nID - ID_TEC_VERIFIERDYNAMIC_DISPLAYMODE_LINE];
    else if (nID == ID_TEC_VERIFIER_NEXTDISPLAYMODE)
        m_nVerifierSpan = NextSpan(m_nVerifierSpan);
    else if (nID == ID_TEC_VERIFIER_ZOOMIN)
        pVerifier->ZoomIn();
    else if (nID == ID_TEC_VERIFIER_ZOOMOUT)
        pVerifier->ZoomOut();
    else if (nID == ID_TEC_VERIFIER_DOCKED)
        MakeVerifierDockable();
    else if (nID == ID_TEC_VERIFIER_DYNAMIC)
        MakeVerifierDynamic();
    // Fills again, looking the verifier up anew, because the command may have changed zoom, span
    // or form.
    UpdatePopupVerifier();
    m_view.PostUpdateCmdUI();
}

CVerifierDriver::CCommandState CVerifierDriver::QueryUpdatePopupVerifierCommands(UINT nID) const {
    const CPopupVer* const pVerifier = GetVerifier();
    if (!pVerifier)
        return {};
    const bool bUsable = IsShown(pVerifier) && CSmrtPage(m_view.GetOpenedPage()).HasState(HM::PS_PROOFING);
    if (IsZoomCommand(nID))
        return {bUsable, pVerifier->GetZoom() == CPopupVer::ZOOM_STEPS[nID - ID_TEC_VERIFIER_ZOOM_25]};
    // The span can be chosen only for the popup, though its check mark is reported for the bar as
    // well.
    if (IsSpanCommand(nID))
        return {bUsable && IsDynamic(),
                m_nVerifierSpan == SPAN_OF_COMMAND[nID - ID_TEC_VERIFIERDYNAMIC_DISPLAYMODE_LINE]};
    switch (nID) {
    case ID_TEC_VERIFIER_ZOOMIN:
        return {bUsable && pVerifier->CanZoomIn()};
    case ID_TEC_VERIFIER_ZOOMOUT:
        return {bUsable && pVerifier->CanZoomOut()};
    case ID_TEC_VERIFIER_NEXTDISPLAYMODE:
        return {bUsable && IsDynamic()};
    case ID_TEC_VERIFIER_DOCKED:
        return {bUsable, !IsDynamic()};
    case ID_TEC_VERIFIER_DYNAMIC:
    case ID_TEC_TOGGLE_VERIFIERDYNAMIC:
        return {bUsable, IsDynamic()};
    }
    return {};
}

// ---- what happens in the view ----

void CVerifierDriver::OnPageOpened() {
    SetVerifierHasPage(TRUE);
    m_bVerifierUpdatePending = TRUE;
}

void CVerifierDriver::OnPageClosed() {
    if (!m_bVerifierDynamic)
        SetVerifierHasPage(FALSE);
    // TRUE only for a bar that is switched off but may still show a single word: it is hidden. A
    // bar that is on stays, blank, and a popup is hidden but stays on for the next page.
    DestroyVerifier(!m_bVerifierDynamic && !m_bVerifierEnabled);
}

// A verifier that is off shows this one word, until the selection changes.
void CVerifierDriver::OnWordSelected() {
    if (m_bVerifierEnabled || !m_bVerifierAllowed)
        return;
    UpdatePopupVerifier();
    // Otherwise the next idle pass would find an update pending with the verifier off, and hide
    // the word at once. A later change of the selection sets the flag again, and that is what ends
    // the display.
    m_bVerifierUpdatePending = FALSE;
}

void CVerifierDriver::OnEscapePressed() {
    if (m_bVerifierEnabled || IsShown(GetVerifier())) {
        DestroyVerifier(TRUE);
        m_view.PostUpdateCmdUI();
    }
}

// The popup has gone with the focus.
void CVerifierDriver::OnSetFocus() {
    if (!m_bVerifierEnabled || !m_bVerifierDynamic)
        return;
    m_bVerifierUpdatePending = TRUE;
    m_view.PostUpdateCmdUI();
}

void CVerifierDriver::OnKillFocus(const CWnd* pNewWnd) {
    if (m_bVerifierOnRequest) // the key's release will go elsewhere
        ShowOrHideVerifier(FALSE);
    const CPopupVer* const pPopup = GetPopupVerifier();
    // Focus going to a window owned by the popup leaves the popup open.
    if (!m_bVerifierDynamic || (pNewWnd && pNewWnd->GetOwner() == pPopup))
        return;
    m_bVerifierUpdatePending = FALSE; // until the focus comes back
    // A popup waiting for its word is included, because this clears the wait; FollowText could
    // otherwise bring it back without the focus.
    if (IsShown(pPopup) || m_bWordOutOfSight)
        DestroyVerifier(FALSE);
}

// The popup comes back at the idle update, beside its word, or once that is in sight again.
void CVerifierDriver::OnViewMoved() {
    if (!m_bVerifierEnabled || !m_bVerifierDynamic)
        return;
    // Both conditions must be read before DestroyVerifier below, which hides the popup and clears
    // the wait.
    if (IsShown(GetPopupVerifier()) || m_bWordOutOfSight) {
        m_bVerifierUpdatePending = TRUE;
        m_view.PostUpdateCmdUI();
    }
    DestroyVerifier(FALSE);
}

void CVerifierDriver::OnIdle() {
    if (m_bVerifierOnRequest)
        return;
    // A floating bar is also hidden while the editor is.
    const CPopupDlgBar* const pBar = GetVerifierBar();
    // The bar should be showing and the view is visible, yet the bar is not. The view's own
    // visibility rules out the case where both are hidden together.
    if (IsVerifierBarShown() && pBar && !pBar->IsVisible() && m_view.IsWindowVisible())
        m_bVerifierEnabled = FALSE; // the person has closed it
    if (!m_bVerifierUpdatePending)
        return FollowText();
    if (!m_bVerifierEnabled)
        return DestroyVerifier(TRUE);
    m_bVerifierUpdatePending = FALSE;
    UpdatePopupVerifier();
}

// The text may have been scrolled or zoomed under the popup.
void CVerifierDriver::FollowText() {
    // Compares the letter's place with the one stored at the last filling, so an idle pass over
    // unmoved text costs no redraw.
    if (m_bVerifierDynamic && (IsShown(GetVerifier()) || m_bWordOutOfSight) &&
        GetAnchorLetter(m_view) != m_rcAnchorLetter)
        UpdatePopupVerifier();
}

// ---- filling it ----

void CVerifierDriver::UpdatePopupVerifier() {
    if (!m_view.GetWFDocument()) {
        TRACE_MESSAGE(Error, "EditorView.UpdatePopupVerifier: HM::IDocument object is empty!");
        return;
    }
    CPopupVer* const pVerifier = GetVerifier();
    const auto page = m_view.GetOpenedPage();
    HM::IP<HM::IImage> image;
    HM::ImageInfo info{};
    if (!pVerifier || !page || !IsInText(*m_view.GetSelection()) || !IsOnScreen(m_view) ||
        FAILED(page->GetImage(HM::IMG_PAGE, image.Out())) || FAILED(image->GetImageInfo(&info)))
        return DestroyVerifier(FALSE);

    // A zoom the verifier already has wins; the default serves only until there is one.
    const int nZoom = pVerifier->GetZoom() != CPopupVer::NO_ZOOM
                          ? pVerifier->GetZoom()
                          : DefaultZoom(m_view.GetZoomFactor(), info.xDpi);
    // Stored before the test for sight, so that FollowText tries again only when the letter has
    // moved further, not at each idle pass.
    m_rcAnchorLetter = GetAnchorLetter(m_view);
    if (m_bVerifierDynamic && !IsInSight(m_view, m_rcAnchorLetter)) {
        DestroyVerifier(FALSE);
        // After DestroyVerifier, which would clear it.
        m_bWordOutOfSight = TRUE;
        return;
    }
    m_bWordOutOfSight = FALSE;
    const CVerifierText text =
        DescribeSelection(m_view, info, {IsDynamic(), m_nVerifierSpan, ground::onThisScreen(nZoom)});
    if (text.fragments.empty()) {
        DestroyVerifier(FALSE);
    } else if (m_bVerifierDynamic) {
        pVerifier->Update(text, nZoom, 0, image);
        HLENotify(m_view.m_hWnd, HLENotifyPopupRect);
    } else {
        GetVerifierBar()->Update(text, nZoom, image);
    }
}
