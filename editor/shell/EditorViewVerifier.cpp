// Drives the verifier, which shows the scan of the text at the caret: as a popup above the caret ("dynamic"),
// or in a bar of the frame. A change of the selection only asks for an update; the idle pass does it.
#include "editor/shell/EditorView.h"

#include "editor/shell/EditorFrame.h"
#include "editor/shell/FrameResourceIds.h"
#include "editor/shell/verifier/VerifierExcerpt.h"
#include "frame/text/HLEMeasure.h"
#include "toolkit/engine/LLEUtils.h"

#include <algorithm>

constexpr LogChannel traceChannel = LogChannel::Editor;

namespace {

constexpr int MIN_VIEW_SIZE = 11, SCREEN_MARGIN = 50;
constexpr int ZOOM_OF_COMMAND[] = {25, 50, 75, 100, 150, 200}; // from ID_TEC_VERIFIER_ZOOM_25 on
constexpr int SPAN_OF_COMMAND[] = {VERIFIER_SPAN_LINE, VERIFIER_SPAN_THREEWORDS, VERIFIER_SPAN_WORD};

bool IsZoomCommand(UINT nID) { return nID - ID_TEC_VERIFIER_ZOOM_25 < std::size(ZOOM_OF_COMMAND); }
bool IsSpanCommand(UINT nID) {
    return nID - ID_TEC_VERIFIERDYNAMIC_DISPLAYMODE_LINE < std::size(SPAN_OF_COMMAND);
}
bool IsF8Down() { return GetKeyState(VK_F8) < 0; }
bool IsShown(const CWnd* pWnd) { return pWnd && ::IsWindowVisible(pWnd->m_hWnd); }
bool IsInText(const LLESelection& selection) {
    return selection.GetType() & (LLE_SELECTION_TEXT | LLE_SELECTION_CARET);
}

// Shows the ink about as large as the editor shows its letters.
int DefaultZoom(int nViewZoom, int nImageDpi) {
    return (nImageDpi <= 200 ? 100 : 50) * (nViewZoom <= 150 ? 1 : 2);
}

} // namespace

// ---- the windows ----

bool CEditorView::CreateVerifier() {
    CString strTitle;
    strTitle.LoadString(IDS_VERIFIERBAR_TITLE);
    CPopupVer* const pPopup = new CPopupVer;
    if (!pPopup->Create(nullptr, strTitle, WS_POPUP | WS_BORDER, CRect(0, 0, 10, 10), this, 0)) {
        TRACE_MESSAGE(Error, "EditorView.OnCreate: can't create popup verifier!");
        return false;
    }
    pPopup->SetOwner(m_pFrame ? static_cast<CWnd*>(m_pFrame) : this);
    m_hPopupVerWnd = pPopup->m_hWnd;
    return true;
}

void CEditorView::FinalDestroyVerifier() {
    if (CPopupVer* const pPopup = GetPopupVerifier()) {
        pPopup->Uninitialize();
        pPopup->DestroyWindow();
    }
    m_hPopupVerWnd = nullptr;
}

// The popup belongs to the top-level window, and may go with that before the view does.
CPopupVer* CEditorView::GetPopupVerifier() const {
    return static_cast<CPopupVer*>(FromHandlePermanent(m_hPopupVerWnd));
}

CPopupDlgBar* CEditorView::GetVerifierBar() const {
    CEditorFrame* const pFrame = m_hWnd ? GetEditorFrame() : nullptr;
    return pFrame && pFrame->GetVerifierBar().m_pPopupVer ? &pFrame->GetVerifierBar() : nullptr;
}

CPopupVer* CEditorView::GetVerifier() const {
    if (m_bVerifierDynamic)
        return GetPopupVerifier();
    return GetVerifierBar() ? GetVerifierBar()->m_pPopupVer : nullptr;
}

void CEditorView::ShowVerifierBarWindow(int nShow) {
    if (CPopupDlgBar* const pBar = GetVerifierBar())
        pBar->Show(nShow); // which lays the frame out
}

void CEditorView::SetVerifierHasPage(BOOL bHasPage) {
    if (CPopupDlgBar* const pBar = GetVerifierBar()) {
        pBar->m_pPopupVer->SetHasPage(bHasPage);
        pBar->m_pPopupVer->Invalidate(FALSE);
    }
}

void CEditorView::DestroyVerifier(BOOL bDisableVerifier) {
    if (m_bVerifierOnRequest)
        return;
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

void CEditorView::MakeVerifierDockable() {
    if (m_bVerifierDynamic)
        DestroyVerifier(FALSE);
    m_bVerifierDynamic = FALSE;
    ShowVerifierBarWindow(SW_SHOW);
}

void CEditorView::MakeVerifierDynamic() { // the next filling shows the popup
    m_bVerifierDynamic = TRUE;
    ShowVerifierBarWindow(SW_HIDE);
}

// ---- on and off ----

bool CEditorView::CanToggleVerifier() const {
    return m_bVerifierAllowed && (!m_bVerifierDynamic || IsPageReady());
}

void CEditorView::OnToolsVerifier() {
    if (!m_bVerifierAllowed || IsF8Down())
        return;
    PostUpdateCmdUI();
    if (m_bVerifierEnabled)
        return DestroyVerifier(TRUE);
    m_bVerifierEnabled = m_bVerifierUpdatePending = TRUE;
    if (!m_bVerifierDynamic)
        ShowVerifierBarWindow(SW_SHOW);
}

void CEditorView::OnUpdateToolsVerifier(CCmdUI* pCmdUI) {
    pCmdUI->Enable(CanToggleVerifier());
    pCmdUI->SetCheck(m_bVerifierEnabled);
}

void CEditorView::OnToolsVerifierClose() {
    if (!IsF8Down())
        DestroyVerifier(TRUE);
    PostUpdateCmdUI();
}

void CEditorView::ShowVerifier(BOOL bShow) {
    if (CanToggleVerifier() && !m_bVerifierEnabled != !bShow)
        OnToolsVerifier();
}

void CEditorView::EnableVerifier(BOOL bEnable) {
    if (!bEnable && m_bVerifierEnabled)
        OnToolsVerifier();
    m_bVerifierAllowed = bEnable;
}

void CEditorView::ShowVerifierBar(BOOL bShow) {
    if (!m_bVerifierAllowed || !IsVerifierBarShown() == !bShow)
        return;
    if (bShow && m_bVerifierDynamic)
        DestroyVerifier(TRUE);
    m_bVerifierDynamic = FALSE;
    OnToolsVerifier();
    m_bVerifierDynamic = !bShow;
}

// F8, while it is held, hides a verifier that is shown and shows one that is not.
void CEditorView::ShowOrHideVerifier(BOOL bShow) {
    if (bShow && (m_bVerifierOnRequest || !IsInText(*m_pSelection)))
        return;
    m_bVerifierOnRequest = bShow;
    if (!IsShown(GetVerifier()))
        RefillVerifier();
    else if (m_bVerifierDynamic)
        GetVerifier()->ShowWindow(SW_HIDE);
    else
        ShowVerifierBarWindow(SW_HIDE);
    if (!bShow && m_bVerifierEnabled && !m_bVerifierDynamic) // also where there is no ink to show
        ShowVerifierBarWindow(SW_SHOW);
}

// ---- the verifier's own commands ----

void CEditorView::OnUpdateVerifier(UINT nID) {
    CPopupVer* const pVerifier = GetVerifier();
    if (!pVerifier)
        return;
    if (nID == ID_TEC_TOGGLE_VERIFIERDYNAMIC)
        nID = m_bVerifierDynamic ? ID_TEC_VERIFIER_DOCKED : ID_TEC_VERIFIER_DYNAMIC;

    if (IsZoomCommand(nID))
        pVerifier->Zoom(ZOOM_OF_COMMAND[nID - ID_TEC_VERIFIER_ZOOM_25]);
    else if (IsSpanCommand(nID))
        m_nVerifierSpan = SPAN_OF_COMMAND[nID - ID_TEC_VERIFIERDYNAMIC_DISPLAYMODE_LINE];
    else if (nID == ID_TEC_VERIFIER_NEXTDISPLAYMODE)
        m_nVerifierSpan = m_nVerifierSpan == VERIFIER_SPAN_LINE         ? VERIFIER_SPAN_THREEWORDS
                          : m_nVerifierSpan == VERIFIER_SPAN_THREEWORDS ? VERIFIER_SPAN_WORD
                                                                        : VERIFIER_SPAN_LINE;
    else if (nID == ID_TEC_VERIFIER_ZOOMIN)
        pVerifier->ZoomIn();
    else if (nID == ID_TEC_VERIFIER_ZOOMOUT)
        pVerifier->ZoomOut();
    else if (nID == ID_TEC_VERIFIER_DOCKED)
        MakeVerifierDockable();
    else if (nID == ID_TEC_VERIFIER_DYNAMIC)
        MakeVerifierDynamic();
    RefillVerifier();
    PostUpdateCmdUI();
}

void CEditorView::OnUpdatePopupVerifierCommands(CCmdUI* pCmdUI) {
    const UINT nID = pCmdUI->m_nID;
    const CPopupVer* const pVerifier = GetVerifier();
    if (!pVerifier)
        return pCmdUI->Enable(FALSE);

    BOOL bPossible = TRUE;
    if (IsZoomCommand(nID))
        pCmdUI->SetCheck(pVerifier->GetZoom() == ZOOM_OF_COMMAND[nID - ID_TEC_VERIFIER_ZOOM_25]);
    else if (IsSpanCommand(nID))
        pCmdUI->SetCheck(m_nVerifierSpan == SPAN_OF_COMMAND[nID - ID_TEC_VERIFIERDYNAMIC_DISPLAYMODE_LINE]);
    else if (nID == ID_TEC_VERIFIER_ZOOMIN)
        bPossible = pVerifier->CanZoomIn();
    else if (nID == ID_TEC_VERIFIER_ZOOMOUT)
        bPossible = pVerifier->CanZoomOut();
    else if (nID != ID_TEC_VERIFIER_NEXTDISPLAYMODE)
        pCmdUI->SetCheck(!m_bVerifierDynamic == (nID == ID_TEC_VERIFIER_DOCKED));
    if (IsSpanCommand(nID) || nID == ID_TEC_VERIFIER_NEXTDISPLAYMODE)
        bPossible = m_bVerifierDynamic;
    pCmdUI->Enable(bPossible && IsShown(pVerifier) &&
                   GetWFPage(GetActivePageNum()).HasState(HM::PS_PROOFING));
}

// ---- what moves or hides it ----

LRESULT CEditorView::OnIdleUpdateCmdUI(WPARAM wParam, LPARAM lParam) {
    const LRESULT result = CHLEView::OnIdleUpdateCmdUI(wParam, lParam);
    if (!m_hWnd || m_bVerifierOnRequest)
        return result;
    if (!m_bVerifierUpdatePending) {
        if (!m_bVerifierDynamic && GetVerifierBar() &&
            !GetVerifierBar()->IsVisible()) // the person has closed it
            m_bVerifierEnabled = FALSE;
    } else if (m_bVerifierEnabled) {
        const CSingleLock lock(&m_lock, TRUE);
        m_bVerifierUpdatePending = FALSE;
        UpdatePopupVerifier();
    } else {
        DestroyVerifier(TRUE);
    }
    return result;
}

// A verifier that is off shows this one word, until the selection changes.
void CEditorView::OnWordSelected() {
    if (m_bVerifierEnabled || !m_bVerifierAllowed)
        return;
    RefillVerifier();
    m_bVerifierUpdatePending = FALSE;
}

void CEditorView::OnEscapePressed() {
    if (m_bVerifierEnabled || IsShown(GetVerifier())) {
        DestroyVerifier(TRUE);
        PostUpdateCmdUI();
    }
    CHLEView::OnEscapePressed();
}

void CEditorView::OnKillFocus(CWnd* pNewWnd) {
    CHLEView::OnKillFocus(pNewWnd);
    if (m_bVerifierOnRequest) // the key's release will go elsewhere
        ShowOrHideVerifier(FALSE);
    const CPopupVer* const pPopup = GetPopupVerifier();
    if (m_bVerifierDynamic && IsShown(pPopup) && !(pNewWnd && pNewWnd->GetOwner() == pPopup))
        DestroyVerifier(FALSE);
}

void CEditorView::OnSize(UINT nType, int cx, int cy) {
    if (m_bVerifierEnabled)
        DestroyVerifier(FALSE);
    CHLEView::OnSize(nType, cx, cy);
}

void CEditorView::OnMove(int, int) {
    if (m_bVerifierEnabled)
        DestroyVerifier(FALSE);
    Default();
}

// ---- filling it ----

BOOL CEditorView::IsCharsInSameLine(const RECT* pOne, const RECT* pOther) {
    return DoMostlyOverlap(*pOne, *pOther);
}

BOOL CEditorView::UpdatePopupVerifier() {
    const CLifeGuard guard(this);
    if (!RefillVerifier())
        return FALSE;
    return m_bVerifierEnabled = TRUE;
}

// Neither switches it on nor off.
bool CEditorView::RefillVerifier() {
    if (!m_pQvIDocument) {
        TRACE_MESSAGE(Error, "EditorView.UpdatePopupVerifier: HM::IDocument object is empty!");
        return false;
    }
    CRect client;
    GetClientRect(client);
    HM::IP<HM::IImage> image;
    HM::ImageInfo info{};
    CVerifierText text;
    if (GetVerifier() && m_pIPage && IsInText(*m_pSelection) && IsWindowVisible() &&
        client.Width() >= MIN_VIEW_SIZE && client.Height() >= MIN_VIEW_SIZE &&
        SUCCEEDED(m_pIPage->GetImage(HM::IMG_PAGE, image.Out())) && SUCCEEDED(image->GetImageInfo(&info)))
        text = DescribeSelection(info);
    if (text.fragments.empty()) {
        DestroyVerifier(FALSE);
        return false;
    }

    const int nZoom = DefaultZoom(GetZoomFactor(), info.xDpi);
    if (m_bVerifierDynamic) {
        GetVerifier()->Update(text, nZoom, 0, image);
        HLENotify(m_hWnd, HLE_VERIFIER_MOVED);
    } else {
        GetVerifierBar()->Update(text, nZoom, image);
    }
    return true;
}

// The letters of the selected lines, and of the words that go on beyond them.
CExcerptRequest CEditorView::GetLettersAroundSelection(const HM::ImageInfo& image, int nDirection) {
    const LLEObject begin = m_pSelection->GetBeginPos(TRUE), end = m_pSelection->GetEndPos(TRUE);
    LLEObject first = begin, last = end;
    m_pMoveTo->FirstChar(first);
    m_pMoveTo->BeginOfWord(first, LLE_WORD_RECOGNISED);
    m_pMoveTo->LastChar(last);
    LLEObject wordEnd =
        last; // asked before the line's last letter, since the place behind it is the next word's
    wordEnd.side = LLE_BEFORE;
    m_pMoveTo->EndOfWord(wordEnd, LLE_WORD_RECOGNISED);
    const int nEnd = std::max(m_pSelection->GetTextPosition(last), m_pSelection->GetTextPosition(wordEnd));
    const int nFirst = m_pSelection->GetTextPosition(first);
    LLELetterArray letters;
    m_document.GetPageLetters(nFirst, nEnd - nFirst, letters);

    CExcerptRequest request{.nImageWidth = image.width};
    request.nFirstSelected = std::max(m_pSelection->GetTextPosition(begin) - nFirst, 0);
    request.nLastSelected = std::max(m_pSelection->GetTextPosition(end) - nFirst - 1, request.nFirstSelected);
    for (INT_PTR i = 0; i < letters.GetSize(); ++i) {
        CRect rect = letters[i].place;
        ScaleTwipsRectToPixels(rect, image.xDpi, image.yDpi, 100);
        LLEUtils::ORIGINALtoHORIZONTAL(nDirection, rect);
        request.letters.push_back({rect, letters[i].unit == u' '});
    }
    return request;
}

// Of the letter at which the popup stands, on the screen.
CRect CEditorView::GetVerifierCaretRect(bool bAtEnd) {
    LLEObject letter = bAtEnd ? m_pSelection->GetEndPos(TRUE) : m_pSelection->GetBeginPos(TRUE);
    if (letter.kind == LLE_OBJECT_LETTER) {
        letter.index += letter.side - (bAtEnd ? 1 : 0);
        letter.side = bAtEnd ? LLE_AFTER : LLE_BEFORE;
    }
    CRect rect(0, 0, 0, 0);
    m_document.GetObjectRect(letter, rect);
    DocToClient(rect);
    ClientToScreen(rect);
    return rect;
}

CVerifierText CEditorView::DescribeSelection(const HM::ImageInfo& image) {
    CVerifierText text;
    const auto positionOf = [&](BOOL bOrdered) {
        return m_pSelection->GetTextPosition(m_pSelection->GetEndPos(bOrdered));
    };
    text.bAnchorAtEnd = positionOf(FALSE) < positionOf(TRUE);
    if (const LLETextAttr* pAttr = m_pSelection->GetTextAttr()) {
        if (pAttr->image == LLE_DIRECTION_DOWNWARDS || pAttr->image == LLE_DIRECTION_UPWARDS)
            text.nTextDir = pAttr->image;
        text.nTextDir2 = pAttr->shown;
    }

    const int nScreenDir = m_bVerifierDynamic && !text.IsTurned() ? text.nTextDir : LLE_DIRECTION_HORIZONTAL;
    CRect caret = GetVerifierCaretRect(text.bAnchorAtEnd);
    CRect screen(0, 0, HLEGlobals().m_cxVirtualScreen, HLEGlobals().m_cyVirtualScreen);
    LLEUtils::ORIGINALtoHORIZONTAL(nScreenDir, caret);
    LLEUtils::ORIGINALtoHORIZONTAL(nScreenDir, screen);
    text.ptAnchor = {text.bAnchorAtEnd ? caret.right : caret.left, caret.top};
    LLEUtils::HORIZONTALtoORIGINAL(nScreenDir, text.ptAnchor);

    CExcerptRequest request = GetLettersAroundSelection(image, text.nTextDir);
    if (m_bVerifierDynamic && m_nVerifierSpan == VERIFIER_SPAN_LINE) {
        const int nChosen = GetVerifier()->GetZoom();
        const int nZoom = nChosen == CPopupVer::NO_ZOOM ? DefaultZoom(GetZoomFactor(), image.xDpi) : nChosen;
        const auto room = [&](int nPixels) {
            return MulDiv(std::max(nPixels - SCREEN_MARGIN, 0), 100, nZoom);
        };
        request.nLeftRoom = room(caret.left - screen.left);
        request.nRightRoom = room(screen.right - caret.right - CPopupVer::GetButtonSide());
    } else if (m_bVerifierDynamic) {
        request.nGapLimit = m_nVerifierSpan;
    }

    CExcerpt excerpt = ChooseExcerpt(std::move(request));
    for (auto* pRects : {&excerpt.fragments, &excerpt.words})
        for (CRect& rect : *pRects)
            LLEUtils::HORIZONTALtoORIGINAL(text.nTextDir, rect);
    text.fragments = std::move(excerpt.fragments);
    text.words = std::move(excerpt.words);
    return text;
}
