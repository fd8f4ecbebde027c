// The window itself: its messages, its life and its look.
#include "controls/docmanager/pagelist/DetailView.h"

#include "controls/docmanager/pagelist/ResourceIds.h"
#include "platform/mfc/App.h"

constexpr LogChannel traceChannel = LogChannel::DocumentManager;

// The reflected entries let the list handle notifications that it sends to its parent. The two
// range entries depend on the numeric order of the command ids: a new command must lie between
// ID_DMC_EDITNOTE and ID_DMC_PASTE to reach OnUpdateCommand.
BEGIN_MESSAGE_MAP(CDetailView, CListCtrl)
ON_WM_CREATE()
ON_WM_DESTROY()
ON_WM_MOUSEMOVE()
ON_WM_LBUTTONDOWN()
ON_WM_LBUTTONUP()
ON_WM_LBUTTONDBLCLK()
ON_WM_RBUTTONDOWN()
ON_WM_KEYDOWN()
ON_WM_SETFOCUS()
ON_WM_HELPINFO()
ON_WM_CONTEXTMENU()
ON_MESSAGE(WM_HSCROLL, &CDetailView::OnScroll)
ON_MESSAGE(WM_VSCROLL, &CDetailView::OnScroll)
ON_MESSAGE(WM_MOUSEWHEEL, &CDetailView::OnScroll)
ON_MESSAGE(WM_HELPHITTEST, &CDetailView::OnHelpHitTest)
ON_MESSAGE(WM_SETVIEWINGPAGE, &CDetailView::OnSetViewingPage)
ON_NOTIFY_REFLECT(LVN_GETDISPINFOW, &CDetailView::OnGetDispInfo)
ON_NOTIFY_REFLECT(NM_CUSTOMDRAW, &CDetailView::OnCustomDraw)
ON_NOTIFY_REFLECT(LVN_COLUMNCLICK, &CDetailView::OnColumnClick)
ON_NOTIFY_REFLECT(NM_CLICK, &CDetailView::OnClick)
ON_NOTIFY_REFLECT(NM_DBLCLK, &CDetailView::OnDoubleClick)
ON_NOTIFY_REFLECT(NM_RETURN, &CDetailView::OnReturn)
ON_NOTIFY_REFLECT(LVN_ITEMCHANGED, &CDetailView::OnItemchanged)
ON_NOTIFY_REFLECT(LVN_ODSTATECHANGED, &CDetailView::OnODStateChanged)
ON_NOTIFY_REFLECT(LVN_BEGINDRAG, &CDetailView::OnBegindrag)
ON_COMMAND(ID_DMC_EDITNOTE, &CDetailView::OnDetailEditNote)
ON_COMMAND(ID_DMC_CLEAR, &CDetailView::OnEditClear)
ON_COMMAND(ID_DMC_SELECTALL, &CDetailView::OnSelectAll)
ON_COMMAND(ID_DMC_GOTOPAGE, &CDetailView::OnGotoPage)
ON_COMMAND(ID_DMC_CUSTOMIZE, &CDetailView::OnCustomizeColumns)
ON_COMMAND_RANGE(ID_DMC_UNSELECTALL, ID_DMC_BOOKMARKREMOVE, &CDetailView::OnPageCommand)
ON_COMMAND(ID_DMC_COPY, &CDetailView::OnCopy)
ON_COMMAND(ID_DMC_PASTE, &CDetailView::OnPaste)
ON_UPDATE_COMMAND_UI_RANGE(ID_DMC_EDITNOTE, ID_DMC_PASTE, &CDetailView::OnUpdateCommand)
END_MESSAGE_MAP()

CDetailView::CDetailView()
    : CPagesView({"DetailView", traceChannel}, m_eventTable, {WM_DMC_ENTERMODAL, WM_DMC_LEAVEMODAL}) {}

BOOL CDetailView::PreCreateWindow(CREATESTRUCT& cs) {
    if (!CListCtrl::PreCreateWindow(cs))
        return FALSE;
    // The view type is a two-bit number, not a set of flags, so it is cleared first. Adding
    // LVS_REPORT (1) to LVS_LIST (3) would otherwise still give 3.
    cs.style &= ~LVS_TYPEMASK;
    // With LVS_OWNERDATA the control stores no cell texts and asks for them through
    // LVN_GETDISPINFO. LVS_SHAREIMAGELISTS keeps it from destroying the image list, which
    // m_pImageList owns.
    cs.style |=
        WS_CHILD | WS_CLIPCHILDREN | LVS_REPORT | LVS_OWNERDATA | LVS_SHOWSELALWAYS | LVS_SHAREIMAGELISTS;
    return TRUE;
}

int CDetailView::OnCreate(LPCREATESTRUCT lpCreateStruct) {
    AFX_MANAGE_STATE(AfxGetStaticModuleState())
    if (CListCtrl::OnCreate(lpCreateStruct) == -1)
        return -1;
    m_pEditNote->Create(*this);
    CreateImageList();
    // Besides the tips, this call sets the full-row selection style.
    SetEnableTooltips(TRUE);
    m_pTitleTip->Create(this);
    // The header has to be subclassed before the tips are attached to it, and the tips have to
    // exist before createColumns, which updates them.
    m_wndHeader.SubclassWindow(GetHeaderCtrl()->m_hWnd);
    m_headerTips.CreateToolTip(m_wndHeader);
    createColumns();
    m_dropTarget.SetDropTargetNotifier(this);
    m_dropTarget.Register(this);
    return 0;
}

void CDetailView::CreateImageList() {
    CreateStatusImages(*m_pImageList, IDB_DMC_BOOKMARK);
    SetImageList(m_pImageList.get(), LVSIL_SMALL);
}

void CDetailView::OnDestroy() {
    // The event handler is released while the document pointer is still held. Rows and helper
    // windows follow, and the base class comes last.
    ReleaseEventHandler("DetailView.OnDestroy");
    m_pEditNote->Close();
    m_pQvIDocument.Release();
    m_pQvPageOnLBDown.Release();
    m_arrItems.clear();
    m_dropMarker.Hide();
    m_pTitleTip->DestroyWindow();
    m_headerTips.DestroyToolTip();
    CListCtrl::OnDestroy();
}

// ---- set by the control -----------------------------------------------------------------------------------

void CDetailView::SetFireEventInterface(IFireDmcEvents* pFireEvents) {
    TRACE_MESSAGE(Detail, "DetailView.SetFireEventInterface.");
    // The pointer is stored without a reference, so the object behind it has to outlive its use by
    // the list.
    m_pFireEvents = pFireEvents;
}

void CDetailView::SetDMCInterface(IDmc* pDmc) {
    TRACE_MESSAGE(Detail, "DetailView.SetDMCInterface.");
    m_pDmc = pDmc;
}

void CDetailView::SetEnablePageDrag(BOOL bEnabled) {
    TRACE_MESSAGE(Detail, "DetailView.SetEnablePageDrag: <bEnabled = ", bEnabled, ">");
    m_bEnablePageDrag = bEnabled;
}

void CDetailView::SetEnablePageDropSameDoc(BOOL bEnabled) {
    TRACE_MESSAGE(Detail, "DetailView.SetEnablePageDropSameDoc: <bEnabled = ", bEnabled, ">");
    m_bEnablePageDropSameDoc = bEnabled;
}

void CDetailView::SetEnablePageDropOtherDoc(BOOL bEnabled) {
    TRACE_MESSAGE(Detail, "DetailView.SetEnablePageDropOtherDoc: <bEnabled = ", bEnabled, ">");
    m_bEnablePageDropOtherDoc = bEnabled;
}

void CDetailView::SetBackgroundColor(COLORREF clr) {
    TRACE_MESSAGE(Detail, "DetailView.SetBackgroundColor: <clr = ", clr, ">");
    SetBkColor(clr);
    // The list keeps one colour for its area and another for the ground behind texts. Both must be
    // set, or the cells would stand out from the rest, and neither call repaints by itself.
    SetTextBkColor(clr);
    Invalidate();
}

void CDetailView::SetColorText(COLORREF clr) {
    TRACE_MESSAGE(Detail, "DetailView.SetColorText: <clr = ", clr, ">");
    SetTextColor(clr);
    Invalidate();
}

void CDetailView::SetEnableTooltips(BOOL bEnabled) {
    TRACE_MESSAGE(Detail, "DetailView.SetEnableTooltips: <bEnabled = ", bEnabled, ">");
    m_bEnableTooltips = bEnabled;
    // SetExtendedStyle replaces all extended styles at once. Full-row selection therefore has to
    // be named in each call, or switching the tips would turn it off.
    SetExtendedStyle(LVS_EX_FULLROWSELECT | (bEnabled ? LVS_EX_INFOTIP : 0));
}
