#include "platform/mfc/Wnd.h"

#include "platform/core/Lasting.h"
#include "platform/dialogs/MessageBox.h"
#include "platform/mfc/App.h"
#include "platform/mfc/Controls.h"
#include "platform/mfc/Dialog.h"
#include "platform/mfc/Frame.h"
#include "platform/mfc/Temporaries.h"
#include "platform/mfc/WindowBinding.h"
#include "platform/user/Queue.h"
#include "platform/user/ScreenPlace.h"
#include "platform/user/System.h"
#include "platform/user/Tracking.h"
#include "platform/user/WindowProperties.h"
#include "platform/user/WindowRecord.h"

IMPLEMENT_DYNCREATE(CWnd, CCmdTarget)

// Pseudo-windows that name places in the z-order. They are never destroyed.
const CWnd& CWnd::wndTop = *new CWnd(HWND_TOP);
const CWnd& CWnd::wndBottom = *new CWnd(HWND_BOTTOM);
const CWnd& CWnd::wndTopMost = *new CWnd(HWND_TOPMOST);
const CWnd& CWnd::wndNoTopMost = *new CWnd(HWND_NOTOPMOST);

// ---- life -------------------------------------------------------------------------------------------------

CWnd::~CWnd() {
    if (m_hWnd && FromHandlePermanent(m_hWnd) == this)
        CWnd::DestroyWindow();
    if (m_life)
        m_life->object = nullptr;
}

CWnd* CWnd::FromHandlePermanent(HWND window) {
    const auto record = platform::findWindow(window);
    return record ? static_cast<CWnd*>(record->frameworkObject) : nullptr;
}

namespace {

// Wraps a window without owning it.
struct NamedWindow : CWnd {
    void Attach(HWND window) { m_hWnd = window; }
};

} // namespace

CWnd* CWnd::FromHandle(HWND window) {
    if (CWnd* object = FromHandlePermanent(window))
        return object;
    return platform::temporary<NamedWindow>(window, [](HWND handle) { return ::IsWindow(handle) != 0; });
}

BOOL CWnd::Attach(HWND window) {
    const auto record = platform::findWindow(window);
    if (!record || record->frameworkObject)
        return FALSE;
    record->frameworkObject = this;
    m_hWnd = window;
    return TRUE;
}

HWND CWnd::Detach() {
    const auto record = platform::findWindow(m_hWnd);
    if (record && record->frameworkObject == this)
        record->frameworkObject = nullptr;
    return std::exchange(m_hWnd, nullptr);
}

BOOL CWnd::SubclassWindow(HWND window) { return take(window); }

BOOL CWnd::take(HWND window) {
    if (!Attach(window))
        return FALSE;
    if (m_life)
        m_life->object = nullptr;
    m_life = std::make_shared<platform::WindowBinding>();
    m_life->object = this;
    const DWORD thread = ::GetWindowThreadProcessId(window, nullptr);
    for (HWND at = ::GetParent(window); at && !m_life->holder; at = ::GetParent(at))
        if (const CWnd* around = FromHandlePermanent(at);
            around && ::GetWindowThreadProcessId(at, nullptr) == thread)
            m_life->holder = around->m_life;
    PreSubclassWindow();
    m_layer.enter(window, &CWnd::procedure, this);
    return TRUE;
}

BOOL CWnd::SubclassDlgItem(UINT id, CWnd* parent) { return SubclassWindow(::GetDlgItem(*parent, int(id))); }

HWND CWnd::UnsubclassWindow() {
    m_layer.leave();
    return Detach();
}

BOOL CWnd::PreCreateWindow(CREATESTRUCT& create) {
    if (!create.lpszClass)
        create.lpszClass =
            AfxRegisterWndClass(CS_DBLCLKS | CS_HREDRAW | CS_VREDRAW, ::LoadCursorW(nullptr, IDC_ARROW));
    return TRUE;
}

BOOL CWnd::Create(LPCWSTR className, LPCWSTR text, DWORD style, const RECT& place, CWnd* parent, UINT id,
                  CCreateContext* context) {
    return CreateEx(0, className, text, style | WS_CHILD, place, parent, id, context);
}

BOOL CWnd::CreateEx(DWORD exStyle, LPCWSTR className, LPCWSTR text, DWORD style, const RECT& place,
                    CWnd* parent, UINT id, LPVOID parameter) {
    const bool chosen = place.left != CW_USEDEFAULT;
    return CreateEx(exStyle, className, text, style, place.left, place.top,
                    chosen ? place.right - place.left : CW_USEDEFAULT,
                    chosen ? place.bottom - place.top : CW_USEDEFAULT, parent ? parent->m_hWnd : nullptr,
                    platform::handleFrom<HMENU>(id), parameter);
}

BOOL CWnd::CreateEx(DWORD exStyle, LPCWSTR className, LPCWSTR text, DWORD style, int x, int y, int width,
                    int height, HWND parent, HMENU menuOrId, LPVOID parameter) {
    CREATESTRUCT create{parameter, nullptr, menuOrId,    parent, height,    width,
                        y,         x,       LONG(style), text,   className, exStyle};
    if (!PreCreateWindow(create)) {
        PostNcDestroy();
        return FALSE;
    }
    return bindWindow([&] {
               return ::CreateWindowExW(create.dwExStyle, create.lpszClass, create.lpszName,
                                        DWORD(create.style), create.x, create.y, create.cx, create.cy,
                                        create.hwndParent, create.hMenu, create.hInstance,
                                        create.lpCreateParams);
           }) != nullptr;
}

BOOL CWnd::DestroyWindow() { return m_hWnd && ::DestroyWindow(m_hWnd); }

void CWnd::OnNcDestroy() {
    if (m_tips)
        ::DestroyWindow(std::exchange(m_tips, nullptr));
    Default();
    m_layer.leave();
    Detach();
    if (CWinThread* application = AfxGetThread(); application && application->m_pMainWnd == this) {
        application->m_pMainWnd = nullptr;
        if (AfxGetInstanceHandle() ==
            ::GetModuleHandleW(nullptr)) // a program quits with its main window, a library doesn't
            ::PostQuitMessage(0);
    }
    if (m_life)
        m_life->windowEnded = true; // the last guard calls PostNcDestroy; this message has one
}

// ---- relatives --------------------------------------------------------------------------------------------

CWnd* CWnd::GetOwner() const { return m_hWndOwner ? FromHandle(m_hWndOwner) : GetParent(); }

CWnd* CWnd::GetTopLevelParent() const { return FromHandle(::GetAncestor(m_hWnd, GA_ROOTOWNER)); }

CFrameWnd* CWnd::GetParentFrame() const {
    for (HWND at = ::GetParent(m_hWnd); at; at = ::GetParent(at))
        if (CFrameWnd* frame = DYNAMIC_DOWNCAST(CFrameWnd, FromHandlePermanent(at)))
            return frame;
    return nullptr;
}

CFrameWnd* CWnd::GetTopLevelFrame() const {
    CFrameWnd* frame = DYNAMIC_DOWNCAST(CFrameWnd, this);
    if (!frame)
        frame = GetParentFrame();
    while (frame)
        if (CFrameWnd* above = frame->GetParentFrame())
            frame = above;
        else
            break;
    return frame;
}

CWnd* CWnd::GetDescendantWindow(int id, BOOL onlyPermanent) const {
    if (const HWND child = ::GetDlgItem(m_hWnd, id)) {
        if (CWnd* object = onlyPermanent ? FromHandlePermanent(child) : FromHandle(child))
            return object;
    }
    for (HWND child = ::GetTopWindow(m_hWnd); child; child = ::GetWindow(child, GW_HWNDNEXT))
        if (CWnd* found = FromHandle(child)->GetDescendantWindow(id, onlyPermanent))
            return found;
    return nullptr;
}

void CWnd::SendMessageToDescendants(UINT message, WPARAM wParam, LPARAM lParam, BOOL deep,
                                    BOOL onlyPermanent) const {
    std::vector<HWND> children; // receivers may add or remove children
    for (HWND child = ::GetTopWindow(m_hWnd); child; child = ::GetWindow(child, GW_HWNDNEXT))
        children.push_back(child);
    for (const HWND child : children) {
        if (!onlyPermanent || FromHandlePermanent(child))
            ::SendMessageW(child, message, wParam, lParam);
        if (deep && ::IsWindow(child))
            FromHandle(child)->SendMessageToDescendants(message, wParam, lParam, deep, onlyPermanent);
    }
}

// ---- style, text, place -----------------------------------------------------------------------------------

BOOL CWnd::modify(int index, DWORD remove, DWORD add, UINT flags) {
    return platform::modifyStyle(m_hWnd, index, remove, add, flags);
}

void CWnd::GetWindowText(CString& text) const { text = platform::windowText(m_hWnd); }

int CWnd::GetDlgItemText(int id, CString& text) const {
    text.Empty();
    if (const HWND control = ::GetDlgItem(m_hWnd, id))
        FromHandle(control)->GetWindowText(text);
    return text.GetLength();
}

void CWnd::mapTo(const CWnd* to, LPRECT rectangle) const {
    ::MapWindowPoints(m_hWnd, to ? to->m_hWnd : nullptr, reinterpret_cast<POINT*>(rectangle), 2);
}

void CWnd::ScreenToClient(LPRECT rectangle) const {
    ::MapWindowPoints(nullptr, m_hWnd, reinterpret_cast<POINT*>(rectangle), 2);
}

void CWnd::CenterWindow(CWnd* over) { platform::centreWindow(m_hWnd, over ? over->m_hWnd : nullptr); }

void CWnd::CalcWindowRect(LPRECT client, UINT) {
    ::AdjustWindowRectEx(client, GetStyle(), FALSE, GetExStyle());
}

// ---- scroll bars ------------------------------------------------------------------------------------------

CScrollBar* CWnd::GetScrollBarCtrl(int) const { return nullptr; }

HWND CWnd::scrollTarget(int& bar) const {
    const CScrollBar* control = bar == SB_CTL ? nullptr : GetScrollBarCtrl(bar);
    if (!control)
        return m_hWnd;
    bar = SB_CTL;
    return control->m_hWnd;
}

int CWnd::GetScrollPos(int bar) const {
    const HWND target = scrollTarget(bar);
    return ::GetScrollPos(target, bar);
}
int CWnd::SetScrollPos(int bar, int position, BOOL redraw) {
    const HWND target = scrollTarget(bar);
    return ::SetScrollPos(target, bar, position, redraw);
}
void CWnd::SetScrollRange(int bar, int minimum, int maximum, BOOL redraw) {
    const HWND target = scrollTarget(bar);
    ::SetScrollRange(target, bar, minimum, maximum, redraw);
}
BOOL CWnd::GetScrollInfo(int bar, SCROLLINFO* info, UINT mask) {
    info->cbSize = sizeof(SCROLLINFO);
    info->fMask = mask;
    const HWND target = scrollTarget(bar);
    return ::GetScrollInfo(target, bar, info);
}
BOOL CWnd::SetScrollInfo(int bar, SCROLLINFO* info, BOOL redraw) {
    info->cbSize = sizeof(SCROLLINFO);
    const HWND target = scrollTarget(bar);
    ::SetScrollInfo(target, bar, info, redraw);
    return TRUE;
}
int CWnd::GetScrollLimit(int bar) {
    SCROLLINFO info{};
    GetScrollInfo(bar, &info, SIF_RANGE | SIF_PAGE);
    return info.nMax - std::max(int(info.nPage) - 1, 0);
}
void CWnd::ShowScrollBar(UINT bar, BOOL show) {
    if (bar == SB_BOTH) {
        ShowScrollBar(SB_HORZ, show);
        ShowScrollBar(SB_VERT, show);
        return;
    }
    int which = int(bar);
    const HWND target = scrollTarget(which);
    ::ShowScrollBar(target, which, show);
}
void CWnd::EnableScrollBarCtrl(int bar, BOOL enable) {
    if (bar == SB_BOTH) {
        EnableScrollBarCtrl(SB_HORZ, enable);
        EnableScrollBarCtrl(SB_VERT, enable);
    } else if (CScrollBar* control = GetScrollBarCtrl(bar)) {
        control->EnableWindow(enable);
    } else {
        ::ShowScrollBar(m_hWnd, bar, enable);
    }
}

// ---- controls ---------------------------------------------------------------------------------------------

int CWnd::GetCheckedRadioButton(int first, int last) const {
    for (int id = first; id <= last; ++id)
        if (IsDlgButtonChecked(id))
            return id;
    return 0;
}

CWnd* CWnd::GetNextDlgTabItem(CWnd* control, BOOL previous) const {
    return FromHandle(::GetNextDlgTabItem(m_hWnd, control ? control->m_hWnd : nullptr, previous));
}

void CWnd::UpdateDialogControls(CCmdTarget* target, BOOL disableWithoutHandler) {
    for (HWND child = ::GetTopWindow(m_hWnd); child; child = ::GetWindow(child, GW_HWNDNEXT)) {
        CCmdUI item;
        item.m_nID = UINT(::GetDlgCtrlID(child));
        item.m_pOther = FromHandle(child);
        if (CWnd::OnCmdMsg(item.m_nID, CN_UPDATE_COMMAND_UI, &item, nullptr))
            continue;
        // Only controls that look like commands are disabled when they have no handler.
        bool disable = disableWithoutHandler && (::SendMessageW(child, WM_GETDLGCODE, 0, 0) & DLGC_BUTTON);
        if (disable) {
            const DWORD kind = DWORD(::GetWindowLongW(child, GWL_STYLE)) & BS_TYPEMASK;
            disable = kind != BS_AUTOCHECKBOX && kind != BS_AUTO3STATE && kind != BS_AUTORADIOBUTTON &&
                      kind != BS_GROUPBOX;
        }
        item.DoUpdate(target, disable);
    }
}

int CWnd::MessageBox(LPCWSTR text, LPCWSTR caption, UINT type) {
    return ::MessageBoxW(m_hWnd, text, caption, type);
}

// ---- loops ------------------------------------------------------------------------------------------------

int CWnd::RunModalLoop(DWORD flags) {
    m_continueModal = true;
    if ((flags & MLF_SHOWONIDLE) && !(GetStyle() & WS_VISIBLE)) {
        ShowWindow(SW_SHOWNORMAL);
        UpdateWindow();
    }
    const HWND window = m_hWnd;
    platform::ModalLoop loop;
    loop.window = window;
    loop.translate = [window](MSG& message) { return AfxWalkPreTranslateTree(window, &message) != 0; };
    loop.ended = [this, window] { return !::IsWindow(window) || !ContinueModal(); };
    return platform::runLoop(loop) && ::IsWindow(window) ? m_modalResult : -1;
}

void CWnd::EndModalLoop(int result) {
    m_modalResult = result;
    if (m_continueModal) {
        m_continueModal = false;
        PostMessage(WM_NULL); // wakes the loop
    }
}

BOOL AfxWalkPreTranslateTree(HWND stop, MSG* message) {
    for (HWND at = message->hwnd; at; at = ::GetParent(at)) {
        CWnd* object = CWnd::FromHandlePermanent(at);
        if (object && object->PreTranslateMessage(message))
            return TRUE;
        if (at == stop)
            break;
    }
    return FALSE;
}

// ---- window classes ---------------------------------------------------------------------------------------

BOOL AfxRegisterClass(WNDCLASS* description) {
    WNDCLASS known;
    return ::GetClassInfoW(description->hInstance, description->lpszClassName, &known) ||
           ::RegisterClassW(description);
}

LPCWSTR AfxRegisterWndClass(UINT style, HCURSOR cursor, HBRUSH background, HICON icon) {
    static std::mutex lock;
    using Names = std::map<std::u16string, std::u16string>; // whose texts stay where they are
    static Names& names = platform::lasting<Names>();
    CString name;
    name.Format(u"Afx:%x:%x:%x:%x", style, platform::handleNumber(cursor), platform::handleNumber(background),
                platform::handleNumber(icon));
    WNDCLASS description{};
    description.style = style;
    description.lpfnWndProc = ::DefWindowProcW;
    description.hCursor = cursor;
    description.hbrBackground = background;
    description.hIcon = icon;
    std::lock_guard guard(lock);
    description.lpszClassName = names.emplace(name.text(), name.text()).first->second.c_str();
    if (!AfxRegisterClass(&description))
        AfxThrowResourceException();
    return description.lpszClassName;
}
