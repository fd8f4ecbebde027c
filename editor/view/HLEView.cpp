// The life of the view and of its window, its messages, and how it reports errors.
#include "editor/view/HLEView.h"

#include "editor/layout/HLEFormEditor.h"
#include "editor/view/CommandIds.h"
#include "editor/view/HLEAltCode.h"
#include "editor/view/HLEDropTarget.h"
#include "editor/view/HLEFrame.h"
#include "editor/view/HLEOleDataSource.h"
#include "editor/view/HLEPrintJob.h"
#include "editor/view/HLESearch.h"
#include "editor/view/HLESpeech.h"
#include "editor/view/HLEZoneManager.h"
#include "editor/view/ViewResourceIds.h"
#include "editor/view/controls/HLEUnitEdit.h"
#include "platform/mfc/App.h"
#include "toolkit/engine/LLEProofing.h"

#include <algorithm>

IMPLEMENT_DYNCREATE(CHLEView, CScrollView)

BEGIN_MESSAGE_MAP(CHLEView, CScrollView)
ON_WM_CREATE()
ON_WM_DESTROY()
ON_WM_SIZE()
ON_WM_ERASEBKGND()
ON_WM_SETCURSOR()
ON_WM_GETDLGCODE()
ON_WM_SETFOCUS()
ON_WM_KILLFOCUS()
ON_WM_KEYDOWN()
ON_WM_KEYUP()
ON_WM_SYSKEYDOWN()
ON_WM_CHAR()
ON_WM_LBUTTONDOWN()
ON_WM_LBUTTONDBLCLK()
ON_WM_RBUTTONUP()
ON_WM_MOUSELEAVE()
ON_WM_CONTEXTMENU()
ON_MESSAGE(WM_IDLEUPDATECMDUI, &CHLEView::OnIdleUpdateCmdUI)
ON_MESSAGE(WM_INPUTLANGCHANGE, &CHLEView::OnInputLanguageChanged)
ON_MESSAGE(WM_GETTEXT, &CHLEView::OnGetText)
ON_MESSAGE(WM_GETTEXTLENGTH, &CHLEView::OnGetTextLength)
ON_REGISTERED_MESSAGE(MSG_DELAYED_UPDATE, &CHLEView::OnDelayedUpdate)
ON_REGISTERED_MESSAGE(HLE_SHOWMARKERS, &CHLEView::OnShowMarkers)
ON_REGISTERED_MESSAGE(HLE_PRINTERCHANGED, &CHLEView::OnPrinterChanged)
ON_NOTIFY(NM_RETURN, IDW_TEC_FORMATBAR, &CHLEView::OnFormatBarReturn)
END_MESSAGE_MAP()

CHLEView::CHLEView()
    : m_pSelection(m_document.GetSelectionHandler()), m_pMoveTo(m_document.GetMoveToHandler()),
      m_pTrainingDataHandler(m_document.GetTrainingDataHandler()), m_nUnit(HLEDefaultUnit()),
      m_pAltCode(std::make_unique<CHLEAltCode>()), m_pSearch(std::make_unique<CHLESearch>(this)),
      m_pSpeech(std::make_unique<CHLESpeech>()) {
    HLEGlobals().Initialize();
    LoadEngineStrings();
    m_document.m_pView = this;
}

// The members are destroyed after this body, so the document has let go of the view before its own
// destructor runs.
CHLEView::~CHLEView() { m_document.m_pView = nullptr; }

// ---- the window ----

BOOL CHLEView::PreCreateWindow(CREATESTRUCT& create) {
    // A class of its own, because without CS_DBLCLKS the window would get no double clicks.
    // Registering the same name again for a further view succeeds.
    WNDCLASS windowClass{};
    windowClass.style = CS_DBLCLKS;
    windowClass.lpfnWndProc = ::DefWindowProcW;
    windowClass.hInstance = AfxGetInstanceHandle();
    windowClass.hbrBackground = HBRUSH(COLOR_BTNSHADOW + 1);
    windowClass.lpszClassName = _T("HLEView");
    create.lpszClass = windowClass.lpszClassName;
    create.style &= ~LONG(WS_BORDER | WS_HSCROLL | WS_VSCROLL); // the scroll bars are the frame's
    return AfxRegisterClass(&windowClass) && CScrollView::PreCreateWindow(create);
}

int CHLEView::OnCreate(LPCREATESTRUCT pCreate) {
    if (CScrollView::OnCreate(pCreate) == -1)
        return -1;
    // Needs the window, so it can't be done in the constructor.
    SetDragDropEnabled(TRUE);
    m_pFrame = DYNAMIC_DOWNCAST(CHLEFrame, GetParentFrame());
    return 0;
}

void CHLEView::OnInitialUpdate() {
    SetScrollSizes(MM_TEXT, CSize());
    m_pAltCode->FollowKeyboardLayout();
    EnableToolTips();
}

void CHLEView::OnDestroy() {
    // Data offered by the editor is rendered now, while the window and the document still exist;
    // afterwards nobody could supply it.
    if (DYNAMIC_DOWNCAST(CHLEOleDataSource, COleDataSource::GetClipboardOwner()))
        COleDataSource::FlushClipboard();
    // The drop target has to be withdrawn while the window handle is still valid.
    SetDragDropEnabled(FALSE);
    m_pZoneManager.reset();
    DropOverlayEditors();
    // Takes back the updates that are still waiting for this window. A quit message is posted
    // again with its exit code, and the loop must end there, or it would fetch that message for
    // ever.
    for (MSG message; ::PeekMessageW(&message, m_hWnd, MSG_DELAYED_UPDATE, MSG_DELAYED_UPDATE, PM_REMOVE);)
        if (message.message == WM_QUIT) { // it passes every filter
            ::PostQuitMessage(int(message.wParam));
            break;
        }
    CScrollView::OnDestroy();
    m_pFrame = nullptr;
}

LRESULT CHLEView::OnGetText(WPARAM nSize, LPARAM buffer) {
    if (!buffer || nSize < 2 || !m_document.IsPageOpened())
        return 0;
    const LLEString text = GetPageText();
    // The size includes the terminating zero: with room for 10 and a text of 25 characters, 9 are
    // copied, the zero goes to index 9 and 9 is returned.
    const size_t nCount = std::min(size_t(nSize - 1), text.view().size());
    if (nCount > 0)
        *std::copy_n(text.view().begin(), nCount, reinterpret_cast<LPWSTR>(buffer)) = 0;
    return LRESULT(nCount);
}

LRESULT CHLEView::OnGetTextLength(WPARAM, LPARAM) {
    // Measures the same text that OnGetText copies, so a buffer of this length plus one holds all
    // of it.
    return m_document.IsPageOpened() ? GetPageText().GetLength() : 0;
}

// Enter in a box of the format bar goes no further.
void CHLEView::OnFormatBarReturn(NMHDR*, LRESULT*) {}

// ---- focus and activation ----

void CHLEView::TakeFocus() {
    if (m_hWnd && ::GetFocus() != m_hWnd)
        SetFocus();
}

// In a dialog, Tab, Enter, Escape and the arrow keys would otherwise be used up for moving between
// the controls.
UINT CHLEView::OnGetDlgCode() { return CScrollView::OnGetDlgCode() | DLGC_WANTALLKEYS; }

void CHLEView::OnSetFocus(CWnd* pFormer) {
    CScrollView::OnSetFocus(pFormer);
    m_document.SetFocus();
    // The page may have been changed from elsewhere in the meantime; the view catches up before it
    // shows the selection.
    FollowStore();
    ShowSelection(TRUE);
}

void CHLEView::OnKillFocus(CWnd* pNext) {
    CScrollView::OnKillFocus(pNext);
    if (m_pFormEditor)
        m_pFormEditor->CancelTool();
    m_document.KillFocus();
    ShowCaret(FALSE);
    RepaintInvalidRect();
}

void CHLEView::OnActivateView(BOOL bActivate, CView* pActive, CView* pFormer) {
    CScrollView::OnActivateView(bActivate, pActive, pFormer);
    // The framework may report the same state repeatedly; only a real change touches the
    // selection.
    if (std::exchange(m_bActive, bActivate) != bActivate)
        ShowSelection(bActivate);
}

// ---- the engine ----

void CHLEView::UpdateSelectionContext() {
    CSingleLock lock(&m_lock, TRUE);
    // If the engine throws here, m_context keeps its former value; without a page it becomes
    // empty.
    Guarded(HLE_PROCESS_NAVIGATION,
            [&] { m_context = m_document.IsPageOpened() ? m_pSelection->GetContext() : LLEContext(); });
    lock.Unlock();
    // Runs after the lock is released and under a guard of its own, so a failure above doesn't
    // keep the handles from being put right.
    Guarded(HLE_PROCESS_NAVIGATION, [&] { PutHandlesRight(); });
}

int CHLEView::GetTextDirection() const {
    // Without text attributes, as when no page is open, the direction counts as horizontal.
    return m_context.textAttr ? m_context.textAttr->shown : LLE_DIRECTION_HORIZONTAL;
}

LLEString CHLEView::GetPageText() {
    LLEString text;
    Guarded(HLE_PROCESS_GENERAL, [&] { text = m_document.GetPageText(); });
    return text;
}

void CHLEView::LoadEngineStrings() {
    // A string missing from the resources leaves the engine's present text in place.
    const auto load = [](LLEString& field, UINT nID) {
        if (CString text; text.LoadString(nID))
            field = text;
    };
    LLEGlobals globals = m_document.GetGlobals();
    load(globals.picturePlaceholder, IDS_HLE_PICTURE);
    load(globals.unrecognisedPlaceholder, IDS_HLE_UNRECOGNISED);
    // The string ids must follow one another in the order of the engine's error numbers: error 3
    // takes IDS_HLE_ERROR_FIRST + 3.
    for (UINT nError = 0; nError < LLE_ERROR_COUNT; ++nError)
        load(globals.errorTexts[nError], IDS_HLE_ERROR_FIRST + nError);
    m_document.SetGlobals(globals);
}

void CHLEView::SetEngineColors(COLORREF clrText, COLORREF clrBackground) {
    // Starts from the present globals, so the strings set by LoadEngineStrings survive a change of
    // colours.
    LLEGlobals globals = m_document.GetGlobals();
    globals.textColour = clrText;
    globals.background = clrBackground;
    m_document.SetGlobals(globals);
}

void CHLEView::CheckSuspectWordCount() {
    const int nCount = GetProofing()->GetSuspectWordCount();
    // The new count is stored before the hook runs, so a hook that leads back here doesn't report
    // it twice.
    if (std::exchange(m_nSuspectWordCount, nCount) != nCount)
        OnSuspectWordCountChanged(nCount);
}

BOOL CHLEView::FinishAllPages(CHLEProgressMeter* pMeter) {
    // The view owns the meter from here on and keeps it in a member, where ProgressCallback finds
    // it through the view pointer. Null is allowed.
    m_pProgressMeter.reset(pMeter);
    const BOOL bFinished = FinishUnprocessedPages(-1, &ProgressCallback, this);
    m_pProgressMeter.reset();
    // The window may have been destroyed while the pages were being finished; the caller must then
    // not go on.
    return bFinished && m_hWnd;
}

BOOL CHLEView::ProgressCallback(int nPercent, void* pView) {
    CHLEProgressMeter* pMeter = pView ? static_cast<CHLEView*>(pView)->m_pProgressMeter.get() : nullptr;
    // The meter's answer goes back to whoever reports the progress; without a meter the work goes
    // on.
    return !pMeter || pMeter->SetProgress(nPercent);
}

// ---- updates that wait until the keys have been handled ----

LRESULT CHLEView::OnIdleUpdateCmdUI(WPARAM, LPARAM) {
    CSingleLock lock(&m_lock, TRUE);
    const BOOL bLaidOut = m_document.IsUpdateDocumentRequired() && m_document.UpdateDocument();
    const BOOL bProofed = GetProofing()->IsUpdateProofingRequired();
    // The wish for a full update is used up only when an update really runs; until then it stays
    // set.
    const BOOL bMarked =
        bProofed && GetProofing()->UpdateProofing(std::exchange(m_bFullProofingUpdate, FALSE));
    if ((bLaidOut || bProofed) && m_document.UpdatePageStatistics())
        OnStatisticsChanged();
    CheckSuspectWordCount();
    // Repainting and telling the frame and the control happen without the lock.
    lock.Unlock();

    // A new layout needs the full refresh, caret included. New proofing marks alone only need the
    // changed areas painted.
    if (bLaidOut)
        RefreshAfterChange();
    else if (bMarked)
        RepaintInvalidRect();
    // The flag is cleared before the work, so a selection changed during it is handled at the next
    // idle update. The window is tested because the steps above may have closed it.
    if (std::exchange(m_bSelectionChanged, FALSE) && m_hWnd) {
        UpdateSelectionContext();
        PostFrameUpdate();
        if (!std::exchange(m_bSelectionAnnounced, TRUE))
            HLENotify(m_hWnd, HLENotifySelectionChanged);
    }
    return 0;
}

void CHLEView::PostFrameUpdate() {
    // Posted and not sent, so the frame brings its commands up to date after the present message
    // is done.
    if (m_pFrame)
        m_pFrame->PostMessage(WM_IDLEUPDATECMDUI, TRUE);
}

LRESULT CHLEView::OnDelayedUpdate(WPARAM nWhat, LPARAM) {
    if (m_pFrame && nWhat & HLE_DELAYED_RULERS) {
        // The rulers take their room from the client area, so comparing it before and after tells
        // whether the view has to be drawn again.
        CRect before, after;
        GetClientRect(before);
        m_pFrame->ShowRulers(m_pFrame->AreRulersOn());
        GetClientRect(after);
        if (before != after) // a zoom that fits the window has scrolled to the top
            RedrawInvalidRect(TRUE);
    }
    if (m_pFrame && nWhat & HLE_DELAYED_STYLELISTS)
        m_pFrame->SendMessageToDescendants(HLE_UPDATESTYLELIST);
    return 0;
}

// ---- errors ----

int CHLEView::ReportError(int nProcess, LLEException* pException, HWND hOwner) {
    // Indexed by the process number. A null entry, as for 4 and 5, suppresses the message box; an
    // empty one, as for 7, shows it without a process name.
    static constexpr LPCWSTR processNames[] = {_T("General Process"),
                                               _T("Open Process"),
                                               _T("Save Process"),
                                               _T("Close Process"),
                                               nullptr,
                                               nullptr,
                                               _T("Edit Process"),
                                               _T(""),
                                               _T("Print Process")};
    // A reporter set by the host replaces the message box. Its own exceptions end here, because
    // this may already be running inside a catch block.
    if (g_pfnErrorReport) {
        try {
            return g_pfnErrorReport(nProcess, pException, hOwner);
        } catch (...) {
            return TRUE;
        }
    }
    // The cast makes a negative number huge, so it falls outside the table like one that is too
    // large and gets the empty name.
    if (const LPCWSTR pszProcess =
            size_t(nProcess) < std::size(processNames) ? processNames[nProcess] : _T("")) {
        const CString strError =
            pException ? CString(pException->GetErrorString()) : CString(_T("Internal Error"));
        ::MessageBoxW(hOwner, CString(pszProcess) + _T("\n") + strError, _T("Editor Exception"), MB_ICONHAND);
    }
    return TRUE;
}

// Sorts the exception in flight by throwing it again, so it must be called inside a catch block;
// elsewhere the bare throw would end the program.
BOOL CHLEView::ReportCaughtException(HLE_PROCESS nProcess) {
    std::unique_ptr<LLEException> pException;
    try {
        throw;
    } catch (LLEException* pEngineException) {
        // Engine exceptions are thrown as pointers, and whoever catches one owns it. This type is
        // tried first, so it is reported as it is and not wrapped.
        pException.reset(pEngineException);
    } catch (CException* pCause) {
        pException = std::make_unique<LLEException>(pCause);
        // Framework exceptions must go through Delete, since not each of them lives on the heap.
        pCause->Delete();
    } catch (...) { // reported as an internal error
    }
    // For an exception of unknown type the pointer is still null, which ReportError shows as an
    // internal error.
    ReportError(nProcess, pException.get(), m_hWnd);
    return FALSE;
}
