// The window itself: its messages, its life, size and focus.
#include "controls/thumbnails/ThumbnailView.h"

#include "controls/thumbnails/ResourceIds.h"
#include "controls/thumbnails/TileDrawer.h"
#include "controls/thumbnails/TileLayoutMan.h"
#include "frame/control/LumericModule.h"
#include "frame/pages/DocumentPages.h"
#include "frame/pages/titletip.h"
#include "platform/core/Machine.h"
#include "platform/user/System.h"

namespace {

constexpr LogChannel traceChannel = LogChannel::Thumbnails;

constexpr SIZE firstTileSize{100, 120};
constexpr int caretSize = 10;

// The constructor calls this before the view has a window, so the DC is that of the whole screen.
// The drawer keeps working with the layout it is given: m_pTLM is declared before m_pTileDrawer,
// hence made before it and destroyed after it, and that order of the members must stay.
std::unique_ptr<CTileDrawer> MakeTileDrawer(CTileLayoutMan& layout, CPropertyNotifier* notifier) {
    CClientDC screen(nullptr);
    const CSize tile = layout.GetTileSize();
    return std::make_unique<CTileDrawer>(&screen, tile.cx, tile.cy, &layout, notifier);
}

} // namespace

// An entry here is found before one for the same message in CTVScrlWnd, so the handler there runs
// only if the one here calls it. The update range needs the ids from ID_TVC_SELECTALL to
// ID_TVC_REDO to be consecutive.
BEGIN_MESSAGE_MAP(CThumbnailView, CTVScrlWnd)
ON_WM_SETFOCUS()
ON_WM_KILLFOCUS()
ON_WM_MOUSEACTIVATE()
ON_WM_LBUTTONDOWN()
ON_WM_LBUTTONUP()
ON_WM_RBUTTONDOWN()
ON_WM_MOUSEMOVE()
ON_WM_MOUSEWHEEL()
ON_WM_CAPTURECHANGED()
ON_WM_SIZE()
ON_WM_TIMER()
ON_WM_KEYDOWN()
ON_WM_HELPINFO()
ON_WM_CONTEXTMENU()
ON_WM_MENUSELECT()
ON_WM_SYSCOLORCHANGE()
ON_WM_CREATE()
ON_WM_DESTROY()
ON_COMMAND(ID_TVC_SELECTALL, &CThumbnailView::OnSelectAll)
ON_COMMAND(ID_TVC_CLEAR, &CThumbnailView::OnEditClear)
ON_COMMAND_RANGE(ID_TVC_UNSELECTALL, ID_TVC_BOOKMARKREMOVE, &CThumbnailView::OnPageCommand)
ON_COMMAND(ID_TVC_COPY, &CThumbnailView::OnCopy)
ON_COMMAND(ID_TVC_PASTE, &CThumbnailView::OnPaste)
ON_COMMAND(ID_TVC_GOTOPAGE, &CThumbnailView::OnGotoPage)
ON_COMMAND(ID_TVC_UNDO, &CThumbnailView::OnUndo)
ON_COMMAND(ID_TVC_REDO, &CThumbnailView::OnRedo)
ON_UPDATE_COMMAND_UI_RANGE(ID_TVC_SELECTALL, ID_TVC_REDO, &CThumbnailView::OnUpdateCommand)
ON_MESSAGE(WM_SETVIEWINGPAGE, &CThumbnailView::OnSetViewingPage)
ON_MESSAGE(WM_HELPHITTEST, &CThumbnailView::OnHelpHitTest)
ON_MESSAGE(WM_TVC_SETWINDOWHANDLE, &CThumbnailView::OnSetWindowHandle)
END_MESSAGE_MAP()

CThumbnailView::CThumbnailView(CPropertyNotifier* pNotifier)
    : CPagesView({"ThumbnailView", traceChannel}, m_eventTable, {WM_TVC_ENTERMODAL, WM_TVC_LEAVEMODAL, true}),
      m_clrBackground(GetSysColor(COLOR_BTNSHADOW)), m_pNotifier(pNotifier),
      m_pTLM(std::make_unique<CTileLayoutMan>(firstTileSize.cx, firstTileSize.cy, pNotifier)),
      m_pTileDrawer(MakeTileDrawer(*m_pTLM, pNotifier)) {
    TRACE_SCOPE("CThumbnailView.CThumbnailView", "pNotifier = 0x%x", pNotifier);
    SetSupportIntellimouse();
}

CThumbnailView::~CThumbnailView() {
    // OnDestroy does this too; the call here covers a view that goes away without its window
    // having been destroyed.
    ReleaseEventHandler("CThumbnailView.~CThumbnailView");
    TRACE_MESSAGE(Info, "CThumbnailView.~CThumbnailView Return ", 0);
}

// Windows 95 and NT before 4 have no wheel.
void CThumbnailView::SetSupportIntellimouse() {
    OSVERSIONINFOW version{};
    version.dwOSVersionInfoSize = sizeof version;
    GetVersionExW(&version);
    // Windows 95 is 4.0 on its platform and gives false, Windows 98 is 4.10 and gives true; NT
    // 3.51 gives false, NT 4 true. Another platform value counts as having a wheel, as does the
    // zero left in the structure if the call fails.
    m_bSupportIntellimouse =
        version.dwPlatformId == VER_PLATFORM_WIN32_WINDOWS
            ? version.dwMinorVersion > 0
            : version.dwPlatformId != VER_PLATFORM_WIN32_NT || version.dwMajorVersion >= 4;
}

// The caller chooses name and position; class and style are fixed.
BOOL CThumbnailView::Create(LPCWSTR, LPCWSTR text, DWORD, const RECT& place, CWnd* parent, UINT id,
                            CCreateContext* context) {
    AFX_MANAGE_STATE(AfxGetStaticModuleState());
    TRACE_SCOPE("ThumbnailView.Create");
    const LPCWSTR className =
        AfxRegisterWndClass(0, LoadCursorW(nullptr, IDC_ARROW), HBRUSH(GetStockObject(GRAY_BRUSH)));
    const BOOL created =
        CTVScrlWnd::Create(className, text, WS_CHILD | WS_VISIBLE, place, parent, id, context);
    // The order of the test matters, since the member may be read only after created has proved
    // true. OnDestroy destroys the window of the tip but keeps the object, so a second Create
    // finds it and makes no other.
    if (created && !m_pImageToolTip) // without a window it has deleted itself
        m_pImageToolTip = std::make_unique<CImageToolTip>();
    return trace.LogReturn(created);
}

int CThumbnailView::OnCreate(LPCREATESTRUCT create) {
    if (CTVScrlWnd::OnCreate(create) == -1)
        return -1;
    // The notifier is set before Register, so that no drag can arrive without a receiver. Register
    // needs the window handle, which exists by now.
    m_DropTarget.SetDropTargetNotifier(this);
    m_DropTarget.Register(this);
    return 0;
}

// The object can outlive its window and get another one, so whatever belongs to the document or to
// a mouse press is dropped here and not left to the destructor. The event handler goes first,
// before the document and pages that its events concern.
void CThumbnailView::OnDestroy() {
    if (m_pImageToolTip)
        m_pImageToolTip->DestroyWindow();
    KillTooltipTimer();
    ReleaseEventHandler("ThumbnailView.OnDestroy");
    m_pQvIDocument.Release();
    m_pPageOnLBDown.Release();
    m_pFocusedPage.Release();
    m_pTooltipPage.Release();
    m_bLButtonDown = FALSE;
    CTVScrlWnd::OnDestroy();
}

void CThumbnailView::OnSysColorChange() {
    CTVScrlWnd::OnSysColorChange();
    m_pTileDrawer->DoBaseColorChange();
}

void CThumbnailView::OnSize(UINT nType, int cx, int cy) {
    TRACE_MESSAGE(Detail, "ThumbnailView.OnSize: <nType = ", nType, "> <cx = ", cx, "> <cy = ", cy, ">");
    CRect window;
    GetWindowRect(&window);
    // The layout learns the new width before UpdateScrollBar, which has to follow every change of
    // the layout.
    m_pTLM->SetAvailableWidth(cx);
    CTVScrlWnd::OnSize(nType, cx, cy);
    VARIANT_BOOL multicolumn = VARIANT_FALSE;
    m_pNotifier->get_EnableMulticolumn(&multicolumn);
    // The window's width includes borders and a vertical bar, the client width cx does not. A
    // window of 200 with a bar of 17 has cx 183 and gets its columns updated; with neither bar nor
    // borders both are 200 and this is skipped.
    if (cx != window.Width() && multicolumn == VARIANT_TRUE)
        UpdateMultiColumn();
    UpdateScrollBar();

    // A window that has outgrown the pages keeps its offset and bars, and then ignores them.
    CSize content;
    GetScrollSize(content);
    // Both directions must fit. Content of 300 x 500 in a client area of 320 x 480 keeps its
    // offset; at 320 x 500 it goes back to 0, 0.
    if (content.cx <= cx && content.cy <= cy) {
        SetScrollOffset(0, 0, TRUE);
        SetScrollSize(content, TRUE);
        UpdateScrollBar();
    }
    if (m_nFocusedPageNumber > 0)
        SetFocusToPage(m_nFocusedPageNumber);
    Invalidate(FALSE); // the tiles may stand in other rows now
}

void CThumbnailView::PutEnableMulticolumn(VARIANT_BOOL newVal) {
    TRACE_SCOPE("ThumbnailView.PutEnableMulticolumn", "newVal = %i", int(newVal));
    // Only VARIANT_TRUE, which is -1, turns columns on; a plain 1 counts as off.
    m_bEnableMulticolumn = newVal == VARIANT_TRUE;
    UpdateMultiColumn();
    UpdateScrollBar();
    if (m_nFocusedPageNumber > 0)
        SetFocusToPage(m_nFocusedPageNumber);
    // The property can be set before the window is made, and then there is nothing to repaint.
    if (m_hWnd)
        Invalidate();
}

void CThumbnailView::OnSetFocus(CWnd* pOldWnd) {
    TRACE_MESSAGE(Detail, "ThumbnailView.OnSetFocus.");
    CTVScrlWnd::OnSetFocus(pOldWnd);
    // Set before RedrawFocus, so that the repainted tiles find the new state; OnKillFocus clears
    // it before its own redraw for the same reason.
    m_bHasFocus = true;
    CreateSolidCaret(caretSize, caretSize);
    if (m_pQvIDocument) {
        TRACE_CHECK_AS("m_pTLM->GetNormalTileCount() == nPageCount",
                       m_pTLM->GetNormalTileCount() == CountPages(m_pQvIDocument));
        if (m_nFocusedPageNumber > 0) {
            SetFocusToPage(m_nFocusedPageNumber);
            // A Shift range made after the focus returns begins at the focused page, not at an
            // anchor from before.
            m_nAnchorPageNumber = m_nFocusedPageNumber;
        }
        RedrawFocus();
    }
    SetCaret();
}

void CThumbnailView::OnKillFocus(CWnd* pNewWnd) {
    CTVScrlWnd::OnKillFocus(pNewWnd);
    // Windows keeps one caret for each message queue, so the view owns one only between gaining
    // and losing the focus.
    DestroyCaret();
    KillTooltipTimer();
    HideTooltip();
    m_bHasFocus = false;
    if (m_pQvIDocument)
        RedrawFocus();
}

// The tiles that look different while the window has the focus.
void CThumbnailView::RedrawFocus() {
    RedrawPages(GetSelection());
    // The focused page need not be selected, so it is redrawn separately. Number 0, for no page,
    // becomes index -1 and is put to IsValidTile first.
    if (m_pTLM->IsValidTile(m_nFocusedPageNumber - 1))
        RedrawPage(m_nFocusedPageNumber - 1);
}

// Gaining the focus scrolls the focused page into view, which must not move the pages away from under the
// pointer.
int CThumbnailView::OnMouseActivate(CWnd* pDesktopWnd, UINT nHitTest, UINT message) {
    CPoint offset;
    GetScrollOffset(offset);
    const int answer = CTVScrlWnd::OnMouseActivate(pDesktopWnd, nHitTest, message);
    if (!m_bHasFocus) // the control around the view may have taken it for both
        SetFocus();
    // SetFocus returns only after OnSetFocus has run, so the scrolling is over and can be undone
    // here. With an offset of 400 and the focused page at the top, the view may jump to 0 and is
    // put back to 400 before the click itself is handled.
    SetScrollOffset(offset, TRUE);
    return answer;
}
