// The scope objects that put a state of the view back.
#include "editor/view/HLEView.h"
#include "platform/mfc/Controls.h"

// The locks are given the addresses of the view's two redraw flags, so the view must outlive this
// object.
CHLEView::CScrollBarLock::CScrollBarLock(CHLEView* pView)
    : m_horizontal(pView->GetScrollBarCtrl(SB_HORZ), &pView->m_bRedrawHorzBar),
      m_vertical(pView->GetScrollBarCtrl(SB_VERT), &pView->m_bRedrawVertBar) {}

CHLEView::CReadOnlyStateHelper::CReadOnlyStateHelper(CHLEView* pView, BOOL bReadOnly)
    : m_pView(pView), m_bFormer(pView && pView->HasProperty(LLE_PROPERTY_READONLY)) {
    // bReadOnly is reduced to true or false, since a BOOL of 2 would otherwise differ from a
    // former state of 1.
    if (m_pView && m_bFormer != (bReadOnly != FALSE))
        m_pView->SetReadOnly(bReadOnly);
}

CHLEView::CReadOnlyStateHelper::~CReadOnlyStateHelper() {
    // Compared with the state now, not with the one set at the start, so a change made in between
    // is undone too.
    if (m_pView && m_pView->HasProperty(LLE_PROPERTY_READONLY) != m_bFormer)
        m_pView->SetReadOnly(m_bFormer);
}

CHLEView::CSaveStateHelper::CSaveStateHelper(CHLEView* pView)
    : m_pView(pView), m_hView(pView ? pView->m_hWnd : nullptr) {
    if (!m_pView)
        return;
    m_pView->GetZoom(&m_zoom);
    m_bNonprChars = m_pView->HasProperty(LLE_PROPERTY_NONPRINTING);
    m_bMarkers = m_pView->HasProperty(LLE_PROPERTY_MARKERS);
    if (m_pView->m_document.IsPageOpened()) {
        m_nPageIndex = m_pView->GetViewingPageIndex();
        m_pView->GetSelectionRange(m_begin, m_end);
        m_ptScroll = m_pView->GetScrollPosition();
    }
}

CHLEView::CSaveStateHelper::~CSaveStateHelper() {
    // The handle is tested before m_pView is touched, as the view may be gone. A null view has a
    // null handle and ends here too.
    if (!::IsWindow(m_hView))
        return;
    const CLifeGuard guard(m_pView);
    if (HLEZoom zoom; m_pView->GetZoom(&zoom), zoom != m_zoom)
        m_pView->SetZoom(&m_zoom, TRUE);
    if (m_pView->HasProperty(LLE_PROPERTY_NONPRINTING) != m_bNonprChars)
        m_pView->SetShowNonprChars(m_bNonprChars);
    if (m_pView->HasProperty(LLE_PROPERTY_MARKERS) != m_bMarkers)
        m_pView->SetShowMarkers(m_bMarkers);
    if (!m_pView->IsPageReady() || m_pView->GetViewingPageIndex() != m_nPageIndex)
        return;

    // Runs after the zoom is back, since the position is in pixels of that zoom. SetSelection may
    // then scroll on from here.
    m_pView->ScrollToPosition(m_ptScroll.x, m_ptScroll.y);
    if (m_end.kind != LLE_OBJECT_NONE &&
        !m_pView->SetSelection(m_begin, m_end, TRUE)) { // the text has changed
        m_pView->ScrollToPosition(0, 0);
        m_pView->MoveSelection(HLE_MOVE_TEXTSTART, FALSE);
    }
}
