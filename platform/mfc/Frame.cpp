/*
 * Runs a frame window: it creates the view, routes commands, shows texts for menus and tools, and
 * arranges bars around the pane that is left over. Ordinary bars and the dock bars at the edges
 * share one list, m_bars, which does not own them. Layout happens in RecalcLayout, guarded against
 * calling itself, or is put off until the idle message. EnableDocking has to come before docking,
 * since it creates the edges that are searched later. A floating bar sits in the dock bar of a
 * small frame of its own.
 */
#include "platform/mfc/Frame.h"

#include "platform/core/Handle.h"
#include "platform/mfc/App.h"
#include "platform/mfc/Bars.h"
#include "platform/mfc/Tips.h"
#include "platform/mfc/View.h"
#include "platform/user/Accelerator.h"
#include "platform/user/Resource.h"
#include "platform/user/System.h"

IMPLEMENT_DYNCREATE(CFrameWnd, CWnd)

BEGIN_MESSAGE_MAP(CFrameWnd, CWnd)
ON_WM_CREATE()
ON_WM_DESTROY()
ON_WM_CLOSE()
ON_WM_SIZE()
ON_WM_SETFOCUS()
ON_WM_INITMENU()
ON_WM_INITMENUPOPUP()
ON_WM_MENUSELECT()
ON_MESSAGE(WM_SETMESSAGESTRING, &CFrameWnd::OnSetMessageString)
ON_MESSAGE(WM_IDLEUPDATECMDUI, &CFrameWnd::OnIdleUpdateCmdUI)
ON_NOTIFY_EX_RANGE(TTN_NEEDTEXTW, 0, 0xFFFF, &CFrameWnd::OnToolTipText)
ON_NOTIFY_EX_RANGE(TTN_NEEDTEXTA, 0, 0xFFFF, &CFrameWnd::OnToolTipText)
ON_COMMAND_EX_RANGE(AFX_IDW_CONTROLBAR_FIRST, AFX_IDW_CONTROLBAR_LAST, &CFrameWnd::OnBarCheck)
ON_UPDATE_COMMAND_UI_RANGE(AFX_IDW_CONTROLBAR_FIRST, AFX_IDW_CONTROLBAR_LAST,
                           &CFrameWnd::OnUpdateControlBarMenu)
END_MESSAGE_MAP()

const CRect CFrameWnd::rectDefault(CW_USEDEFAULT, CW_USEDEFAULT, 0, 0);

// ---- life -------------------------------------------------------------------------------------------------

CFrameWnd::~CFrameWnd() {
    // Destroying the window leads to PostNcDestroy, which would otherwise delete this object a
    // second time.
    m_ending = true;
    if (m_hWnd)
        DestroyWindow();
    // Bars that outlive the frame must not keep a pointer to it.
    for (CControlBar* bar : m_bars)
        bar->m_pDockSite = nullptr;
}

// The object goes with its window, so a frame whose window may be closed by the user has to come
// from new.
void CFrameWnd::PostNcDestroy() {
    if (!m_ending)
        delete this;
}

BOOL CFrameWnd::PreCreateWindow(CREATESTRUCT& create) {
    if (!create.lpszClass)
        create.lpszClass =
            AfxRegisterWndClass(CS_DBLCLKS, ::LoadCursorW(nullptr, IDC_ARROW), HBRUSH(COLOR_3DFACE + 1));
    create.style |= LONG(WS_CLIPCHILDREN);
    return TRUE;
}

BOOL CFrameWnd::Create(LPCWSTR className, LPCWSTR title, DWORD style, const RECT& place, CWnd* parent,
                       LPCWSTR menuName, DWORD exStyle, CCreateContext* context) {
    HMENU menu = nullptr;
    if (menuName && !(menu = ::LoadMenuW(AfxFindResourceHandle(menuName, RT_MENU), menuName))) {
        // No window was made, so no message will clean up. The frame deletes itself here, and the
        // caller must not touch it after FALSE.
        PostNcDestroy();
        return FALSE;
    }
    // A window that is no child takes its menu in the parameter that otherwise holds the id.
    const UINT menuOrId = platform::handleNumber(menu);
    return CreateEx(exStyle, className, title, style, place, parent, menuOrId, context);
}

int CFrameWnd::OnCreate(LPCREATESTRUCT create) {
    if (CWnd::OnCreate(create) == -1 ||
        !OnCreateClient(create, static_cast<CCreateContext*>(create->lpCreateParams)))
        return -1;
    // The view exists by now and gets its real size here; it was created with an empty rectangle.
    RecalcLayout();
    return 0;
}

BOOL CFrameWnd::OnCreateClient(LPCREATESTRUCT, CCreateContext* context) {
    // Having no view class to create counts as success.
    return !context || !context->m_pNewViewClass || CreateView(context) != nullptr;
}

CWnd* CFrameWnd::CreateView(CCreateContext* context, UINT id) {
    CWnd* view = DYNAMIC_DOWNCAST(CWnd, context->m_pNewViewClass->CreateObject());
    // A view that can't be made has deleted itself.
    if (!view ||
        !view->Create(nullptr, nullptr, WS_CHILD | WS_VISIBLE | WS_BORDER, CRect(), this, id, context))
        return nullptr;
    return view;
}

void CFrameWnd::OnDestroy() {
    // Exchanged for null, so that no later key message is translated with a destroyed table.
    if (m_hAccelTable)
        ::DestroyAcceleratorTable(std::exchange(m_hAccelTable, nullptr));
    // Bars that float are no children of this window. Each frame takes its bars out of the list.
    for (;;) {
        // Searched from the start each time, because destroying a frame changes the list and would
        // spoil an iterator.
        const auto floating =
            std::find_if(m_bars.begin(), m_bars.end(), [](CControlBar* bar) { return bar->IsFloating(); });
        // A frame that can't be destroyed ends the loop; otherwise the same bar would be found
        // again for ever.
        if (floating == m_bars.end() || !(*floating)->GetParentFrame()->DestroyWindow())
            break;
    }
    CWnd::OnDestroy();
}

void CFrameWnd::OnClose() { DestroyWindow(); }

void CFrameWnd::OnSetFocus(CWnd* former) {
    if (m_pViewActive)
        m_pViewActive->SetFocus();
    else
        CWnd::OnSetFocus(former);
}

void CFrameWnd::SetActiveView(CView* view, BOOL notify) {
    if (view == m_pViewActive)
        return;
    // There is no active view while the former one is told. If its handler activates another, the
    // check below sees that and leaves the newer choice alone.
    CView* former = std::exchange(m_pViewActive, nullptr);
    if (former)
        former->OnActivateView(FALSE, view, former);
    if (m_pViewActive) // somebody has chosen another one meanwhile
        return;
    m_pViewActive = view;
    // The notify flag concerns only the new view; the former one has been told in any case.
    if (view && notify)
        view->OnActivateView(TRUE, view, former);
}

// ---- commands and texts -----------------------------------------------------------------------------------

BOOL CFrameWnd::OnCmdMsg(UINT id, int code, void* extra, AFX_CMDHANDLERINFO* info) {
    // The active view comes first, then the frame, then the application. The first to handle the
    // command ends the search.
    if (m_pViewActive && m_pViewActive->OnCmdMsg(id, code, extra, info))
        return TRUE;
    if (CWnd::OnCmdMsg(id, code, extra, info))
        return TRUE;
    CWinApp* application = AfxGetApp();
    return application && application->OnCmdMsg(id, code, extra, info);
}

BOOL CFrameWnd::PreTranslateMessage(MSG* message) {
    if (CWnd::PreTranslateMessage(message))
        return TRUE;
    // Tried only after the base class has declined, and only for keys, as other messages can't
    // match an accelerator.
    return isKeyMessage(message->message) && m_hAccelTable &&
           ::TranslateAcceleratorW(m_hWnd, m_hAccelTable, message);
}

void CFrameWnd::OnInitMenu(CMenu* menu) { CWnd::OnInitMenu(menu); }

void CFrameWnd::OnInitMenuPopup(CMenu* menu, UINT, BOOL systemMenu) {
    // Ids from here on belong to system commands and are not greyed for want of a handler.
    constexpr UINT firstSystemCommand = SC_SIZE;
    if (systemMenu)
        return;
    CCmdUI item;
    item.m_pMenu = menu;
    for (item.m_nIndex = 0; item.m_nIndex < menu->GetMenuItemCount(); ++item.m_nIndex) {
        item.m_nIndexMax = menu->GetMenuItemCount(); // handlers may add and remove items
        item.m_nID = menu->GetMenuItemID(int(item.m_nIndex));
        item.m_pSubMenu = menu->GetSubMenu(int(item.m_nIndex));
        if (item.m_pSubMenu) // a popup is identified by its first item
            item.m_nID = item.m_pSubMenu->GetMenuItemID(0);
        // Popups are never disabled automatically, since the id they borrow from their first item
        // says nothing about the others.
        item.DoUpdate(this, m_bAutoMenuEnable && !item.m_pSubMenu && item.m_nID < firstSystemCommand);
    }
}

void CFrameWnd::OnMenuSelect(UINT item, UINT flags, HMENU) {
    if (flags == 0xFFFF) // the menu has closed
        m_nIDTracking = AFX_IDS_IDLEMESSAGE;
    else
        m_nIDTracking = flags & (MF_SEPARATOR | MF_POPUP | MF_MENUBREAK | MF_MENUBARBREAK) ? 0 : item;
    // Posted only on a change, so that moving within the same item does not write the text again.
    if (m_nIDTracking != m_nIDLastMessage)
        PostMessage(WM_SETMESSAGESTRING, m_nIDTracking);
}

// One string resource holds two texts parted by a line break: from "Open a file\nOpen" this takes
// the first, and OnToolTipText the second.
void CFrameWnd::GetMessageString(UINT id, CString& text) const {
    CString all;
    all.LoadString(id);
    AfxExtractSubString(text, all, 0);
}

LRESULT CFrameWnd::OnSetMessageString(WPARAM id, LPARAM given) {
    // The former id is the answer to the message, so a sender can put it back later.
    const UINT former = std::exchange(m_nIDLastMessage, UINT(id));
    m_nIDTracking = UINT(id);
    if (CWnd* bar = GetMessageBar()) {
        // The text passed along counts only for id 0; any other id replaces it with its resource
        // string.
        CString text(reinterpret_cast<LPCWSTR>(given));
        if (id)
            GetMessageString(UINT(id), text);
        bar->SetWindowText(text);
    }
    return former;
}

BOOL CFrameWnd::OnToolTipText(UINT, NMHDR* request, LRESULT* result) {
    CString all, text;
    const UINT command = platform::toolCommand(request);
    // FALSE leaves the request to others when the tool has no command or the command no string.
    if (!command || !all.LoadString(command))
        return FALSE;
    AfxExtractSubString(text, all, 1);
    platform::answerToolText(request, text);
    *result = 0;
    ::SetWindowPos(request->hwndFrom, HWND_TOP, 0, 0, 0, 0,
                   SWP_NOACTIVATE | SWP_NOSIZE | SWP_NOMOVE | SWP_NOOWNERZORDER);
    return TRUE;
}

LRESULT CFrameWnd::OnIdleUpdateCmdUI(WPARAM disable, LPARAM) {
    // Carries out what DelayRecalcLayout has put off; many requests in between cost one layout.
    if (m_layoutWanted)
        RecalcLayout();
    // The loop runs over a copy, since handlers may add or remove bars.
    for (CControlBar* bar :
         std::vector(m_bars)) // they are not descendants of this window, so nothing else notifies them
        if (bar->IsFloating())
            bar->SendMessage(WM_IDLEUPDATECMDUI, disable);
    return 0;
}

// The command id is the id of the bar itself, so one handler toggles every bar in the range.
BOOL CFrameWnd::OnBarCheck(UINT id) {
    CControlBar* bar = GetControlBar(id);
    if (!bar)
        return FALSE;
    ShowControlBar(bar, !bar->IsVisible(), FALSE);
    return TRUE;
}

void CFrameWnd::OnUpdateControlBarMenu(CCmdUI* item) {
    // An id in the range without a bar may still belong to somebody else, so the search goes on.
    if (const CControlBar* bar = GetControlBar(item->m_nID))
        item->SetCheck(bar->IsVisible() ? 1 : 0);
    else
        item->ContinueRouting();
}

// ---- layout -----------------------------------------------------------------------------------------------

void CFrameWnd::OnSize(UINT type, int width, int height) {
    CWnd::OnSize(type, width, height);
    // A minimized window has no useful client area, and a layout would squeeze everything to
    // nothing.
    if (type != SIZE_MINIMIZED)
        RecalcLayout();
}

void CFrameWnd::DelayRecalcLayout(BOOL) { m_layoutWanted = true; }

void CFrameWnd::RecalcLayout(BOOL) {
    if (m_inLayout) // bars that move may ask for it
        return;
    m_inLayout = true;
    // Cleared before the work, so that a delayed request made during it survives until the next
    // idle message.
    m_layoutWanted = false;
    RepositionBars(0, 0xFFFF, AFX_IDW_PANE_FIRST);
    m_inLayout = false;
}

// All bars receive the same structure one after another, and each cuts its share from the
// rectangle. If a toolbar takes 30 from the top of 800 by 600, the pane gets 800 by 570. The order
// of the children decides who comes first.
void CFrameWnd::RepositionBars(UINT first, UINT last, UINT leftOver, UINT flags, LPRECT rest) {
    AFX_SIZEPARENTPARAMS layout{};
    // A query only measures: the bars are told not to move, the pane stays, and the caller reads
    // the result from rest.
    layout.apply = flags != reposQuery;
    GetClientRect(&layout.rect);
    HWND pane = nullptr;
    std::vector<HWND> children; // a bar may add or remove children
    for (HWND child = ::GetTopWindow(m_hWnd); child; child = ::GetWindow(child, GW_HWNDNEXT))
        children.push_back(child);
    for (const HWND child : children) {
        const UINT id = UINT(::GetDlgCtrlID(child));
        // Only remembered here, because its size is known after all the bars have taken theirs.
        if (id == leftOver)
            pane = child;
        else if (id >= first && id <= last && FromHandlePermanent(child))
            ::SendMessageW(child, WM_SIZEPARENT, 0, reinterpret_cast<LPARAM>(&layout));
    }
    CRect left(layout.rect);
    left.DeflateRect(m_rectBorder);
    // The border may be wider than what is left. With a width of 4 and borders of 3, left is 3 and
    // right 1; right becomes 3, so the width is 0 and not negative.
    left.right = std::max(left.left, left.right);
    left.bottom = std::max(left.top, left.bottom);
    if (rest)
        *rest = left;
    if (pane && layout.apply)
        ::SetWindowPos(pane, nullptr, left.left, left.top, left.Width(), left.Height(),
                       SWP_NOACTIVATE | SWP_NOZORDER);
}

// ---- bars -------------------------------------------------------------------------------------------------

void CFrameWnd::addBar(CControlBar* bar) { m_bars.push_back(bar); }
void CFrameWnd::removeBar(CControlBar* bar) { std::erase(m_bars, bar); }

CControlBar* CFrameWnd::GetControlBar(UINT id) const {
    // An id of 0 matches nothing, and bars without a window are skipped, as they have no id to ask
    // for.
    for (CControlBar* bar : m_bars)
        if (id && bar->m_hWnd && UINT(bar->GetDlgCtrlID()) == id)
            return bar;
    return nullptr;
}

void CFrameWnd::EnableDocking(DWORD sides) {
    constexpr std::pair<UINT, DWORD> edges[] = {{AFX_IDW_DOCKBAR_TOP, CBRS_ALIGN_TOP},
                                                {AFX_IDW_DOCKBAR_BOTTOM, CBRS_ALIGN_BOTTOM},
                                                {AFX_IDW_DOCKBAR_LEFT, CBRS_ALIGN_LEFT},
                                                {AFX_IDW_DOCKBAR_RIGHT, CBRS_ALIGN_RIGHT}};
    // A class chosen beforehand is kept.
    if (!m_pFloatingFrameClass)
        m_pFloatingFrameClass = RUNTIME_CLASS(CMiniDockFrameWnd);
    // Edges that exist already are passed over, so this may be called again to add further sides.
    for (const auto& [id, side] : edges)
        if ((sides & side) && !GetControlBar(id)) {
            CDockBar* dockBar = new CDockBar;
            dockBar->m_bAutoDelete = TRUE;
            if (!dockBar->Create(this, side, id))
                AfxThrowResourceException();
        }
}

// With an id, the edge of exactly that id; with 0, the first one whose side the style of the bar
// names. The bar is read only in the second case.
CDockBar* CFrameWnd::dockBar(UINT id, const CControlBar* bar) const {
    for (CControlBar* candidate : m_bars)
        if (candidate->IsDockBar() && (id ? UINT(candidate->GetDlgCtrlID()) == id
                                          : (candidate->m_dwStyle & bar->m_dwStyle & CBRS_ALIGN_ANY) != 0))
            return static_cast<CDockBar*>(candidate);
    return nullptr;
}

void CFrameWnd::DockControlBar(CControlBar* bar, UINT dockBarId, LPCRECT rectangle) {
    DockControlBar(bar, dockBar(dockBarId, bar), rectangle);
}

void CFrameWnd::DockControlBar(CControlBar* bar, CDockBar* target, LPCRECT rectangle) {
    // Null means that the caller leaves the choice to the style of the bar.
    if (!target)
        target = dockBar(0, bar);
    if (!target) // this frame has no place for it
        return;
    target->DockControlBar(bar, rectangle);
    RecalcLayout();
}

CMiniDockFrameWnd* CFrameWnd::CreateFloatingFrame(DWORD style) {
    CRuntimeClass* description =
        m_pFloatingFrameClass ? m_pFloatingFrameClass : RUNTIME_CLASS(CMiniDockFrameWnd);
    auto* frame = static_cast<CMiniDockFrameWnd*>(description->CreateObject());
    return frame->Create(this, style) ? frame : nullptr;
}

void CFrameWnd::FloatControlBar(CControlBar* bar, CPoint point, DWORD style) {
    CDockBar* const former = bar->m_pDockBar;
    // Already alone in a floating frame, so that frame is moved and no second one is made.
    if (former && former->m_bFloating && former->GetDockedCount() == 1) {
        ::SetWindowPos(::GetParent(*former), nullptr, point.x, point.y, 0, 0,
                       SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
        return;
    }
    // The frame that the bar belongs to creates the new one, even when the call comes through
    // another.
    CFrameWnd* site = bar->m_pDockSite ? bar->m_pDockSite : this;
    CMiniDockFrameWnd* frame = site->CreateFloatingFrame(style);
    if (!frame)
        return;
    frame->SetOwner(bar);
    // Placed before it is shown, so that it does not jump.
    frame->SetWindowPos(nullptr, point.x, point.y, 0, 0, SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
    frame->m_wndDockBar.DockControlBar(bar);
    frame->RecalcLayout();
    // The frame of a hidden bar stays hidden too. SW_SHOWNA leaves the activation where it was.
    if (bar->IsVisible()) {
        frame->ShowWindow(SW_SHOWNA);
        frame->UpdateWindow();
    }
    // Closes the gap that the bar has left at its edge.
    site->RecalcLayout();
}

void CFrameWnd::ShowControlBar(CControlBar* bar, BOOL show, BOOL delay) {
    bar->DelayShow(show);
    CFrameWnd* frame = bar->GetDockingFrame();
    // With delay the wish is only noted and a later layout asked for, so several bars can change
    // together.
    if (delay) {
        if (frame)
            frame->DelayRecalcLayout();
        return;
    }
    bar->applyDelayed();
    // A bar without a docking frame still changes, but there is nothing to lay out.
    if (frame)
        frame->RecalcLayout();
}
