// The proofreading dialog's sizes and forms. Extra height goes to the word's image; from a certain width on a
// preview of the page appears between the line and the buttons.
#include "editor/proofing/dialog/DlgProof.h"

#include "editor/proofing/ResourceIds.h"
#include "editor/proofing/ToolHelpers.h"
#include "editor/shell/EditorView.h"
#include "editor/shell/verifier/ImageFragment.h"
#include "frame/control/Platform.h"
#include "platform/mfc/Frame.h"
#include "platform/user/System.h"
#include "toolkit/engine/LLEUtils.h"
#include "toolkit/support/PixelUtils.h"

#include <algorithm>

namespace {

// Keeps the dialog's controls in step with its window and paints the preview of the page.
// MeasureLimits records the client size and the widths of the two forms; OnSize hands the
// difference from the last size to MoveControls, which shifts the controls from where they stand,
// so a lost difference would leave them displaced. SwitchForm picks the form by the client width,
// so OnMore and OnLess merely resize the window and let OnSize do the rest. OnDrawItem fits the
// page image into the preview and marks on it the rectangles that GetImageRect gathers from the
// word's letters.
constexpr int LEAST_FRAGMENT_HEIGHT = 16, MAXIMIZED_SIZE = 800, LARGEST_SIZE = 1600, TWIPS_PER_INCH = 1440;

// Equal dxLeft and dxRight move the control; 0 and dx keep its left edge and stretch it.
void Shift(CWnd& control, int dxLeft, int dxRight, int dy) {
    const CRect rect = GetChildRect(control);
    control.MoveWindow(CRect(rect.left + dxLeft, rect.top + dy, rect.right + dxRight, rect.bottom + dy));
}

// The largest rectangle of the image's proportions, centred in `room`.
CRect FitImage(CSize image, CSize room) {
    // Cross products compare the proportions without dividing. An image of 1000 by 2000 in a room
    // of 300 by 400 gives 600000 against 400000, so the height decides: 200 by 400, placed 50 from
    // the left.
    const CSize size = room.cx * image.cy >= room.cy * image.cx
                           ? CSize(image.cx * room.cy / image.cy, room.cy)
                           : CSize(room.cx, image.cy * room.cx / image.cx);
    return {CPoint((room.cx - size.cx) / 2, (room.cy - size.cy) / 2), size};
}

// The image is rendered for the target's size, so the copy below is one to one. If a step fails,
// nothing is drawn and the background stays.
void DrawImage(CDC& dc, HM::IP<HM::IImage> image, const CRect& rcImage, const CRect& rcTarget) {
    HM::IP<HM::IDIB> picture;
    const void* pBytes = nullptr;
    const BITMAPINFO* pInfo = nullptr;
    const HM::RenderRequest request{.source = rcImage, .destination = rcTarget, .scale = 1.0, .fit = 1};
    if (SUCCEEDED(image->Render(request, picture.Out())) && picture &&
        SUCCEEDED(picture->GetBytes(&pBytes)) && SUCCEEDED(picture->GetBitmapInfo(&pInfo)))
        StretchDIBits(dc, rcTarget.left, rcTarget.top, rcTarget.Width(), rcTarget.Height(), 0, 0,
                      rcTarget.Width(), rcTarget.Height(), pBytes, pInfo, DIB_RGB_COLORS, SRCCOPY);
}

} // namespace

// ---- sizes ----

// The height of the map's two lines depends on the font, so the controls below it and the dialog follow it.
void CProofDlg::CreateCharMap() {
    CWnd& placeholder = *GetDlgItem(IDC_PROOF_CHARMAP_PLACE);
    const CRect rcPlace = GetChildRect(placeholder);
    if (!m_wndCharMapFrame.Create(this, rcPlace, m_wndCharMap, CBRS_BORDER_TOP))
        return;
    placeholder.ShowWindow(SW_HIDE);
    m_wndCharMap.SetEditor(&m_edtContext);
    m_wndCharMap.AdviseSize(2, 2, 0, 0);

    // Negative when the bar is lower than its placeholder; the controls below then move up and the
    // dialog shrinks.
    const int dy = m_wndCharMapFrame.ShrinkToBar().Height() - rcPlace.Height();
    for (CWnd* pControl : std::initializer_list<CWnd*>{&m_stcFullWidth, &m_btnMore, &m_btnLess,
                                                       &m_btnPageDone, &m_btnDocDone, &m_btnClose})
        Shift(*pControl, 0, 0, dy);
    CRect rcWindow;
    GetWindowRect(rcWindow);
    SetWindowPos(nullptr, 0, 0, rcWindow.Width(), rcWindow.Height() + dy,
                 SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
}

void CProofDlg::MeasureLimits() {
    CRect rcWindow, rcClient;
    GetWindowRect(rcWindow);
    GetClientRect(rcClient);
    m_cxClient = rcClient.Width();
    m_cyClient = rcClient.Height();
    m_cxReduced = rcWindow.Width();
    m_cyMin = m_cyClient - GetChildRect(m_stcImagePlace).Height() + LEAST_FRAGMENT_HEIGHT +
              GetSystemMetrics(SM_CYCAPTION) + GetSystemMetrics(SM_CYSIZEFRAME);
    // One more gap comes with the preview: a client width of 500, a preview of 200 and a gap of 10
    // give 710.
    m_cxExpanded = m_cxClient + GetChildRect(m_stcPagePreview).Width() + GetChildRect(m_btnIgnore).left -
                   GetChildRect(m_edtContext).right;
}

void CProofDlg::OnGetMinMaxInfo(MINMAXINFO* pMMI) {
    CHLEDialog::OnGetMinMaxInfo(pMMI);
    if (!pMMI)
        return;
    const int nMaximized = ground::onThisScreen(MAXIMIZED_SIZE),
              nLargest = ground::onThisScreen(LARGEST_SIZE);
    pMMI->ptMaxSize = {nMaximized, nMaximized};
    pMMI->ptMinTrackSize = {m_cxReduced, m_cyMin};
    pMMI->ptMaxTrackSize = {nLargest, nLargest};
}

void CProofDlg::OnSize(UINT, int cx, int cy) {
    // The new size is stored even while the fragments don't exist yet, so the next difference
    // starts from the true size.
    const int dx = cx - std::exchange(m_cxClient, cx), dy = cy - std::exchange(m_cyClient, cy);
    if (!m_pFragment) // the dialog is still being set up
        return;
    if (dx || dy)
        MoveControls(dx, dy);
    Invalidate();
}

void CProofDlg::MoveControls(int dx, int dy) {
    PlaceFragments(dy);
    const int sx = SwitchForm(dx);
    for (CWnd* pControl : std::initializer_list<CWnd*>{
             &m_btnIgnore, &m_btnIgnoreAll, &m_btnAddToUserDict, &m_btnChange, &m_btnChangeAll, &m_btnMore,
             &m_btnLess, &m_stcPagePreview, &m_stcProgress, &m_btnClose, &m_btnDocDone, &m_btnPageDone})
        Shift(*pControl, dx, dx, dy);
    Shift(m_stcFullWidth, 0, dx, dy);
    for (CWnd* pLabel : {&m_stcKind, &m_stcListLabel, &m_stcUserDictLabel})
        Shift(*pLabel, 0, 0, dy);
    for (CWnd* pField : std::initializer_list<CWnd*>{&m_edtContext, &m_lstSuggestions, &m_stcUserDict})
        Shift(*pField, 0, sx, dy);
    if (m_wndCharMapFrame.m_hWnd) {
        Shift(m_wndCharMapFrame, 0, sx, dy);
        PostMessage(WM_UPDATEMAP);
    }
}

// Call it before the controls move. Returns how far the right edge of the fields moves.
int CProofDlg::SwitchForm(int dx) {
    const int nGap = GetChildRect(m_btnIgnore).left - GetChildRect(m_edtContext).right;
    const int nPreview = GetChildRect(m_stcPagePreview).Width();
    const bool bExpanded = m_cxClient >= m_cxExpanded;
    // The visible button tells the present form. The style is read because IsWindowVisible would
    // say no while the dialog itself is hidden.
    if (bExpanded == bool(m_btnLess.GetStyle() & WS_VISIBLE))
        return dx;
    CButton &hidden = bExpanded ? m_btnMore : m_btnLess, &shown = bExpanded ? m_btnLess : m_btnMore;
    shown.ShowWindow(SW_SHOW);
    // The focus moves before the old button is hidden, or it would stay on a control that can't be
    // seen.
    if (GetFocus() == &hidden)
        GotoDlgCtrl(&shown);
    hidden.ShowWindow(SW_HIDE);
    m_stcPagePreview.ShowWindow(bExpanded ? SW_SHOW : SW_HIDE);
    m_stcProgress.ShowWindow(bExpanded ? SW_SHOW : SW_HIDE);
    // With a preview of 200 and a gap of 10, growing from 500 to 710 gives 210 - 200 - 10 = 0, so
    // the fields keep their width. On the way back nGap is 220, and -210 + 200 + 10 is 0 again.
    return bExpanded ? dx - nPreview - nGap : dx + nPreview + (nGap - nPreview) / 2;
}

// Two fragments share the width; one has it alone.
void CProofDlg::PlaceFragments(int dyBottom) {
    const bool bTwo = m_pFragment2->GetStyle() & WS_VISIBLE;
    const CRect rect = GetChildRect(*m_pFragment);
    // With a client width of 600 and a left margin of 10, two fragments get 290 each and end at
    // 590; a single one gets 580.
    const int nWidth = (bTwo ? m_cxClient / 2 : m_cxClient - rect.left) - rect.left;
    const int nHeight = rect.Height() + dyBottom;
    constexpr UINT nFlags = SWP_NOZORDER | SWP_NOACTIVATE | SWP_NOCOPYBITS;
    m_pFragment->SetWindowPos(nullptr, rect.left, rect.top, nWidth, nHeight, nFlags);
    if (bTwo)
        m_pFragment2->SetWindowPos(nullptr, rect.left + nWidth, rect.top, nWidth, nHeight, nFlags);
}

void CProofDlg::OnMore() {
    CRect rcWindow, rcNeeded(0, 0, m_cxExpanded, m_cyClient), rcDesktop;
    GetWindowRect(rcWindow);
    CalcWindowRect(rcNeeded);
    GetDesktopWindow()->GetWindowRect(rcDesktop);
    rcWindow.right = rcWindow.left + rcNeeded.Width();
    // Moves left by what would pass the desktop's right edge, and not at all if the window fits.
    rcWindow.OffsetRect(std::min(rcDesktop.right - rcWindow.right, 0), 0);
    MoveKeepingSelection(rcWindow);
}

void CProofDlg::OnLess() {
    CRect rcWindow;
    GetWindowRect(rcWindow);
    rcWindow.right = rcWindow.left + m_cxReduced;
    MoveKeepingSelection(rcWindow);
}

void CProofDlg::MoveKeepingSelection(const CRect& rcWindow) {
    CHARRANGE selection{};
    m_edtContext.GetSel(selection);
    MoveWindow(rcWindow);
    if (m_wndCharMapFrame.m_hWnd)
        m_wndCharMapFrame.RedrawWindow();
    m_edtContext.SetSel(selection);
}

// ---- drawing ----

LRESULT CProofDlg::OnUpdateMap(WPARAM, LPARAM) {
    if (m_wndCharMapFrame.m_hWnd)
        m_wndCharMapFrame.RedrawWindow(nullptr, nullptr, RDW_INVALIDATE | RDW_ERASE | RDW_ALLCHILDREN);
    return 0;
}

// These children paint all of their area; erasing under them would flicker.
BOOL CProofDlg::OnEraseBkgnd(CDC* pDC) {
    const CSaveClipRgn clip(pDC);
    for (const CWnd* pChild : std::initializer_list<CWnd*>{m_pFragment, m_pFragment2, &m_wndCharMapFrame})
        if (pChild && pChild->m_hWnd && pChild->IsWindowVisible())
            pDC->ExcludeClipRect(GetChildRect(*pChild));
    return CHLEDialog::OnEraseBkgnd(pDC);
}

void CProofDlg::OnDrawItem(int nIDCtl, LPDRAWITEMSTRUCT lpDIS) {
    if (nIDCtl != IDC_PROOF_PREVIEW)
        return;
    CDC& dc = *CDC::FromHandle(lpDIS->hDC);
    dc.FillSolidRect(&lpDIS->rcItem, GetSysColor(COLOR_3DFACE));
    HM::ImageInfo info{};
    // ClearWord empties m_ipImage, so the preview is then a plain background.
    if (!m_ipImage || FAILED(m_ipImage->GetImageInfo(&info)) || info.width == 0 || info.height == 0)
        return;
    const CRect rcImage(0, 0, info.width, info.height);
    const CRect rcFitted = FitImage(rcImage.Size(), CRect(lpDIS->rcItem).Size());
    DrawImage(dc, m_ipImage, rcImage, rcFitted);

    // Twips become image pixels, then pixels of the fitted picture: 2880 twips at 300 dpi are
    // pixel 600, which in an image 2400 wide shown at 200 is 50 from the picture's left edge.
    const auto toDrawing = [&](int x, int y) {
        return CPoint(x * info.xDpi / TWIPS_PER_INCH * rcFitted.Width() / info.width + rcFitted.left,
                      y * info.yDpi / TWIPS_PER_INCH * rcFitted.Height() / info.height + rcFitted.top);
    };
    CArray<RECT, RECT&> rects;
    GetImageRect(m_arrWordLetters, rects);
    CBrush brush(GetKindColor());
    CBrush* const pFormer = dc.SelectObject(&brush);
    for (const RECT& rect : rects) {
        CRect rcMark(toDrawing(rect.left, rect.top), toDrawing(rect.right, rect.bottom));
        rcMark.InflateRect(1, 1);
        DrawCopyRect(&dc, rcMark & rcFitted);
    }
    // GDI can't delete a brush that is still selected, and this one is destroyed at the end of the
    // method.
    dc.SelectObject(pFormer);
}

// Appends one rectangle, in twips, for each line of the scan on which the letters stand.
void CProofDlg::GetImageRect(const LLELetterArray& letters, CArray<RECT, RECT&>& rects) const {
    CRect rcLine, rcPrevious;
    const auto endLine = [&] {
        LLEUtils::HORIZONTALtoORIGINAL(m_nTextDirection, rcLine);
        rects.Add(rcLine);
        rcLine.SetRectEmpty();
    };
    for (const LLELetter& letter : letters) {
        CRect rect = letter.place;
        LLEUtils::ORIGINALtoHORIZONTAL(m_nTextDirection, rect);
        if (rect.IsRectEmpty())
            continue;
        // A dot or an accent that leans back starts no line.
        const bool bBeside = rect.top < rcLine.bottom && rect.bottom > rcLine.top &&
                             rect.right > rcPrevious.left - rcLine.Height();
        // A step back to the left is not enough for a new line. With a line height of 30 and the
        // previous letter at 500, a letter that overlaps the line's height and ends at 503 is
        // still beside it, since 503 > 470; one that ends at 80 is not.
        if (!rcLine.IsRectEmpty() && rect.left < rcPrevious.left && !bBeside &&
            !CEditorView::IsCharsInSameLine(rect, rcPrevious))
            endLine();
        rcLine |= rect;
        rcPrevious = rect;
    }
    // If none of the letters has a place on the scan, the one rectangle added comes from an empty
    // one, which is why ShowWordImage tests for empty rectangles.
    if (!letters.IsEmpty())
        endLine();
}
