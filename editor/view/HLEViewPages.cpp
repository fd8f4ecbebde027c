// Opening and closing the engine's document and its pages. The lock is held around the engine's calls only.
#include "editor/view/HLEOleDataSource.h"
#include "editor/view/HLESpeech.h"
#include "editor/view/HLEView.h"
#include "editor/view/HLEZoneManager.h"
#include "platform/mfc/Ole.h"
#include "toolkit/engine/LLEProofing.h"

// open runs with the lock held. A document that is still open is closed unsaved first. If open
// returns FALSE, the view isn't refreshed; if it throws, what was opened is closed and the
// exception goes on to Guarded.
template <class Opener>
BOOL CHLEView::OpenDocumentWith(Opener open) {
    return Guarded(HLE_PROCESS_OPEN, [&] {
        if (m_document.IsOpened())
            CloseDocument(FALSE);
        CClientDC dc(this);
        m_dpi = {dc.GetDeviceCaps(LOGPIXELSX), dc.GetDeviceCaps(LOGPIXELSY)};
        m_document.SetAttribDC(dc, FALSE);
        SetEngineColors(::GetSysColor(COLOR_WINDOWTEXT), ::GetSysColor(COLOR_WINDOW));
        try {
            const CSingleLock lock(&m_lock, TRUE);
            if (!open())
                return FALSE;
            m_nDocLayerModifyCount = m_document.GetDocLayerModifyCount();
        } catch (...) {
            // The lock has been released by now, since its scope ended with the try block;
            // CloseDocument takes it again itself.
            CloseDocument(FALSE);
            throw;
        }
        OnDocumentOpened();
        return TRUE;
    });
}

template <class Opener>
BOOL CHLEView::OpenPageWith(Opener open) {
    return Guarded(HLE_PROCESS_OPEN, [&] {
        // The lock lives until the end of the if statement, so OnDocumentOpened runs without it.
        if (const CSingleLock lock(&m_lock, TRUE); !open())
            return FALSE;
        OnDocumentOpened();
        m_nSuspectWordCount = GetProofing()->GetSuspectWordCount();
        return TRUE;
    });
}

BOOL CHLEView::Open(LPCWSTR pszPath) {
    return OpenDocumentWith([&] { return m_document.Open(pszPath); });
}

BOOL CHLEView::Open(_LS_OBJID document) {
    return OpenDocumentWith([&] { return m_document.Open(document); });
}

BOOL CHLEView::OpenPage(int nEngineIndex) {
    return OpenPageWith([&] { return m_document.OpenPage(nEngineIndex); });
}

BOOL CHLEView::OpenPageAt(_LS_OBJID page, int nPageIndex) {
    return OpenPageWith([&] { return m_document.OpenPage(page, nPageIndex); });
}

BOOL CHLEView::OpenPage(HLEPAGE page, int nPageIndex) {
    return OpenPageAt(m_document.GetPageID(int(page)), nPageIndex);
}

// Serves documents and pages alike, and does nothing without a window. The scroll sizes are
// emptied first, so that the last page's extent doesn't bear on the new format and zoom. The
// notification goes out last, when the view is in order.
void CHLEView::OnDocumentOpened() {
    if (!m_hWnd)
        return;
    const CScrollBarLock barLock(this);
    SetScrollSizes(MM_TEXT, CSize());
    SetViewFormat(m_nViewFormat, TRUE);
    SetZoom(&m_zoom, TRUE);
    ChangeProperty(LLE_PROPERTY_HEADERFOOTER, FALSE);
    if (m_pZoneManager)
        m_pZoneManager->OnPageOpened();
    RefreshView();
    ShowSelection(TRUE);
    PostMessage(MSG_DELAYED_UPDATE, HLE_DELAYED_STYLELISTS);
    m_bSelectionAnnounced = TRUE;
    HLENotify(m_hWnd, HLENotifySelectionChanged);
}

void CHLEView::FollowStore() {
    // RefreshAfterChange runs only if the engine reports that it has taken something in.
    if (IsPageReady() && Guarded(HLE_PROCESS_DISPLAY, [&] { return m_document.FollowStore(); }))
        RefreshAfterChange();
}

// A derived view that overrides the two hooks switches pages in its own way.
void CHLEView::SwitchToPage(int nPageIndex) {
    if (!CanSwitchPage())
        return;
    // Naming the class makes these calls non-virtual, so an override in a derived view isn't
    // entered. With FALSE the page goes through DestroyPage.
    CHLEView::ClosePage(FALSE);
    CHLEView::OpenPage(nPageIndex);
}

void CHLEView::ClosePage(BOOL bSave) {
    Guarded(HLE_PROCESS_CLOSE, [&] {
        OnPageClosing();
        // The editor's data needs the page. Pages that another view has copied must stay pasteable.
        if (DYNAMIC_DOWNCAST(CHLEOleDataSource, COleDataSource::GetClipboardOwner()))
            COleDataSource::FlushClipboard();
        // These name words of the page; once they are gone, a late menu command finds nothing to
        // act on in OnSuggestionCommand.
        m_suggestions.reset();
        ResetViewState(bSave);
        {
            const CSingleLock lock(&m_lock, TRUE);
            bSave ? m_document.ClosePage() : m_document.DestroyPage();
        }
        if (!m_hWnd)
            return;
        if (!bSave)
            Invalidate();
        PostMessage(MSG_DELAYED_UPDATE, HLE_DELAYED_RULERS);
        HLENotify(m_hWnd, HLENotifySelectionChanged);
    });
}

void CHLEView::CloseDocument(BOOL bSave) {
    Guarded(HLE_PROCESS_CLOSE, [&] {
        // Also needed when no page is open, as ClosePage, which does the same, is then skipped.
        ResetViewState(bSave);
        if (m_document.IsPageOpened())
            ClosePage(bSave);
        const CSingleLock lock(&m_lock, TRUE);
        bSave ? m_document.Close() : m_document.Destroy();
    });
}

// Both callers run this before the engine lets go of the page, while the document can still be
// asked for its language. Only a close without saving also tells the zone manager and empties the
// scroll sizes.
void CHLEView::ResetViewState(BOOL bSave) {
    DropOverlayEditors();
    ShowSelection(FALSE, bSave); // a page that goes isn't painted once more, which may take long
    m_nColumn.reset();
    {
        const CSingleLock lock(&m_lock, TRUE);
        m_context = {};
    }
    if (!bSave && m_pZoneManager)
        m_pZoneManager->OnPageClosing();
    if (!bSave && m_hWnd) {
        PostMessage(MSG_DELAYED_UPDATE, HLE_DELAYED_STYLELISTS);
        const CScrollBarLock barLock(this);
        SetScrollSizes(MM_TEXT, CSize());
        Invalidate(FALSE);
    }
    if (m_pSpeech->IsOn())
        m_pSpeech->OnPageClosing(m_document.GetLanguage());
}

_LS_OBJID CHLEView::GetPageID(HLEPAGE page) { return m_document.GetPageID(int(page)); }

int CHLEView::GetPageCount() { return m_document.GetPageCount(); }

_LS_OBJID CHLEView::GetOpenedPageID() { return m_document.GetPageID(GetOpenedPageIndex()); }

int CHLEView::GetOpenedPageIndex() {
    // -1 remains if Guarded stops the call.
    int nIndex = -1;
    Guarded(HLE_PROCESS_GENERAL, [&] { nIndex = m_document.GetOpenedPageIndex(); });
    return nIndex;
}
