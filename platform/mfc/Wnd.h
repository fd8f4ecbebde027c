// A window's wrapper object. It joins the window's chain of procedures, dispatches messages to its map,
// commands to `OnCommand` and notifications to `OnNotify`, and reflects notifications to the controls that
// sent them.
#pragma once

#include "platform/dialogs/Dialog.h"
#include "platform/mfc/Command.h"
#include "platform/mfc/Graphics.h"
#include "platform/mfc/LifeGuard.h"
#include "platform/user/Input.h"
#include "platform/user/Keyboard.h"
#include "platform/user/OwnerDraw.h"
#include "platform/user/ScrollBar.h"
#include "platform/user/Timer.h"
#include "platform/user/Window.h"
#include "platform/widgets/ToolTips.h"

class CDataExchange;
class CFrameWnd;
class CScrollBar;
struct CCreateContext;

// For RunModalLoop.
inline constexpr DWORD MLF_NOIDLEMSG = 1, MLF_NOKICKIDLE = 2, MLF_SHOWONIDLE = 4;

class CWnd : public CCmdTarget {
    DECLARE_DYNCREATE(CWnd)
public:
    CWnd() = default;
    explicit CWnd(HWND window) : m_hWnd(window) {}
    CWnd(const CWnd&) = delete;
    CWnd& operator=(const CWnd&) = delete;
    ~CWnd() override; // destroys its window

    HWND m_hWnd = nullptr;
    operator HWND() const { return m_hWnd; }
    HWND GetSafeHwnd() const { return m_hWnd; }

    // The object that is attached to the window, or else a temporary wrapper that lives as long as the
    // window.
    static CWnd* FromHandle(HWND window);
    // Null where no object is attached, for any number.
    static CWnd* FromHandlePermanent(HWND window);

    // ---- life ----
    BOOL Attach(HWND window); // only associates object and handle; does not subclass
    HWND Detach();
    BOOL SubclassWindow(HWND window); // also receives the window's messages
    BOOL SubclassDlgItem(UINT id, CWnd* parent);
    HWND UnsubclassWindow();
    virtual BOOL Create(LPCWSTR className, LPCWSTR text, DWORD style, const RECT& place, CWnd* parent,
                        UINT id, CCreateContext* context = nullptr);
    BOOL CreateEx(DWORD exStyle, LPCWSTR className, LPCWSTR text, DWORD style, int x, int y, int width,
                  int height, HWND parent, HMENU menuOrId, LPVOID parameter = nullptr);
    BOOL CreateEx(DWORD exStyle, LPCWSTR className, LPCWSTR text, DWORD style, const RECT& place,
                  CWnd* parent, UINT id, LPVOID parameter = nullptr);
    virtual BOOL DestroyWindow();

    // ---- messages ----
    LRESULT SendMessage(UINT message, WPARAM wParam = 0, LPARAM lParam = 0) const {
        return ::SendMessageW(m_hWnd, message, wParam, lParam);
    }
    BOOL PostMessage(UINT message, WPARAM wParam = 0, LPARAM lParam = 0) const {
        return ::PostMessageW(m_hWnd, message, wParam, lParam);
    }
    void SendMessageToDescendants(UINT message, WPARAM wParam = 0, LPARAM lParam = 0, BOOL deep = TRUE,
                                  BOOL onlyPermanent = FALSE) const;
    static const MSG* GetCurrentMessage(); // the one that this thread's innermost object is handling
    virtual BOOL PreTranslateMessage(MSG* message);
    int RunModalLoop(DWORD flags = 0);
    virtual BOOL ContinueModal() { return m_continueModal; }
    virtual void EndModalLoop(int result);

    // ---- relatives ----
    CWnd* GetParent() const { return FromHandle(::GetParent(m_hWnd)); }
    CWnd* SetParent(CWnd* parent) {
        return FromHandle(::SetParent(m_hWnd, parent ? parent->m_hWnd : nullptr));
    }
    CWnd* GetOwner() const; // receives the notifications of bars and controls; by default the parent
    void SetOwner(CWnd* owner) { m_hWndOwner = owner ? owner->m_hWnd : nullptr; }
    CWnd* GetTopLevelParent() const;
    CFrameWnd* GetParentFrame() const;
    CFrameWnd* GetTopLevelFrame() const;
    CWnd* GetWindow(UINT which) const { return FromHandle(::GetWindow(m_hWnd, which)); }
    CWnd* GetDescendantWindow(int id, BOOL onlyPermanent = FALSE) const;
    static CWnd* GetDesktopWindow() { return FromHandle(::GetDesktopWindow()); }

    // ---- style, text, font ----
    DWORD GetStyle() const { return DWORD(::GetWindowLongW(m_hWnd, GWL_STYLE)); }
    DWORD GetExStyle() const { return DWORD(::GetWindowLongW(m_hWnd, GWL_EXSTYLE)); }
    // With `flags` the frame is recomputed at once. FALSE when nothing changed.
    BOOL ModifyStyle(DWORD remove, DWORD add, UINT flags = 0) {
        return modify(GWL_STYLE, remove, add, flags);
    }
    BOOL ModifyStyleEx(DWORD remove, DWORD add, UINT flags = 0) {
        return modify(GWL_EXSTYLE, remove, add, flags);
    }
    void SetWindowText(LPCWSTR text) { ::SetWindowTextW(m_hWnd, text); }
    void GetWindowText(CString& text) const;
    int GetWindowTextLength() const { return ::GetWindowTextLengthW(m_hWnd); }
    void SetFont(CFont* font, BOOL redraw = TRUE) {
        SendMessage(WM_SETFONT, WPARAM(font ? font->m_hObject : nullptr), redraw);
    }
    CFont* GetFont() const { return CFont::FromHandle(HFONT(SendMessage(WM_GETFONT))); }
    HICON SetIcon(HICON icon, BOOL big) { return HICON(SendMessage(WM_SETICON, WPARAM(big), LPARAM(icon))); }
    CMenu* GetSystemMenu(BOOL revert) const { return CMenu::FromHandle(::GetSystemMenu(m_hWnd, revert)); }
    int GetDlgCtrlID() const { return ::GetDlgCtrlID(m_hWnd); }
    int SetDlgCtrlID(int id) { return int(::SetWindowLongPtrW(m_hWnd, GWLP_ID, id)); }

    // ---- place and state ----
    BOOL ShowWindow(int command) { return ::ShowWindow(m_hWnd, command); }
    BOOL IsWindowVisible() const { return ::IsWindowVisible(m_hWnd); }
    BOOL EnableWindow(BOOL enable = TRUE) { return ::EnableWindow(m_hWnd, enable); }
    BOOL IsWindowEnabled() const { return ::IsWindowEnabled(m_hWnd); }
    void MoveWindow(int x, int y, int width, int height, BOOL repaint = TRUE) {
        ::MoveWindow(m_hWnd, x, y, width, height, repaint);
    }
    void MoveWindow(LPCRECT r, BOOL repaint = TRUE) {
        MoveWindow(r->left, r->top, r->right - r->left, r->bottom - r->top, repaint);
    }
    BOOL SetWindowPos(const CWnd* after, int x, int y, int width, int height, UINT flags) {
        return ::SetWindowPos(m_hWnd, after ? after->m_hWnd : nullptr, x, y, width, height, flags);
    }
    static const CWnd &wndTop, &wndBottom, &wndTopMost, &wndNoTopMost;
    void GetWindowRect(LPRECT rectangle) const { ::GetWindowRect(m_hWnd, rectangle); }
    void GetClientRect(LPRECT rectangle) const { ::GetClientRect(m_hWnd, rectangle); }
    void ClientToScreen(LPPOINT point) const { ::ClientToScreen(m_hWnd, point); }
    void ClientToScreen(LPRECT rectangle) const { mapTo(nullptr, rectangle); }
    void ScreenToClient(LPPOINT point) const { ::ScreenToClient(m_hWnd, point); }
    void ScreenToClient(LPRECT rectangle) const;
    void MapWindowPoints(CWnd* to, LPPOINT points, UINT count) const {
        ::MapWindowPoints(m_hWnd, to ? to->m_hWnd : nullptr, points, count);
    }
    void CenterWindow(CWnd* over = nullptr); // over its owner or parent, within the screen
    // The window rectangle that a client area of this size needs.
    virtual void CalcWindowRect(LPRECT client, UINT type = 0);

    // ---- painting ----
    void Invalidate(BOOL erase = TRUE) { ::InvalidateRect(m_hWnd, nullptr, erase); }
    void InvalidateRect(LPCRECT rectangle, BOOL erase = TRUE) { ::InvalidateRect(m_hWnd, rectangle, erase); }
    void ValidateRect(LPCRECT rectangle) { ::ValidateRect(m_hWnd, rectangle); }
    void UpdateWindow() { ::UpdateWindow(m_hWnd); }
    BOOL RedrawWindow(LPCRECT rectangle = nullptr, CRgn* region = nullptr,
                      UINT flags = RDW_INVALIDATE | RDW_UPDATENOW | RDW_ERASE) {
        return ::RedrawWindow(m_hWnd, rectangle, region ? HRGN(*region) : nullptr, flags);
    }
    void SetRedraw(BOOL redraw = TRUE) { SendMessage(WM_SETREDRAW, WPARAM(redraw)); }

    // ---- scroll bars: the window's own, or those that GetScrollBarCtrl gives ----
    virtual CScrollBar* GetScrollBarCtrl(int bar) const;
    int GetScrollPos(int bar) const;
    int SetScrollPos(int bar, int position, BOOL redraw = TRUE);
    void SetScrollRange(int bar, int minimum, int maximum, BOOL redraw = TRUE);
    BOOL GetScrollInfo(int bar, SCROLLINFO* info, UINT mask = SIF_ALL);
    BOOL SetScrollInfo(int bar, SCROLLINFO* info, BOOL redraw = TRUE);
    int GetScrollLimit(int bar);
    void ShowScrollBar(UINT bar, BOOL show = TRUE);
    void EnableScrollBarCtrl(int bar,
                             BOOL enable = TRUE); // a bar of the window itself is shown or hidden instead
    void ScrollWindow(int dx, int dy, LPCRECT rectangle = nullptr, LPCRECT clip = nullptr) {
        ::ScrollWindow(m_hWnd, dx, dy, rectangle, clip);
    }

    // ---- input ----
    CWnd* SetFocus() { return FromHandle(::SetFocus(m_hWnd)); }
    static CWnd* GetFocus() { return FromHandle(::GetFocus()); }
    CWnd* SetCapture() { return FromHandle(::SetCapture(m_hWnd)); }
    static CWnd* GetCapture() { return FromHandle(::GetCapture()); }
    CWnd* SetActiveWindow() { return FromHandle(::SetActiveWindow(m_hWnd)); }
    UINT_PTR SetTimer(UINT_PTR id, UINT milliseconds, TIMERPROC procedure = nullptr) {
        return ::SetTimer(m_hWnd, id, milliseconds, procedure);
    }
    BOOL KillTimer(UINT_PTR id) { return ::KillTimer(m_hWnd, id); }
    void CreateSolidCaret(int width, int height) { ::CreateCaret(m_hWnd, nullptr, width, height); }
    void ShowCaret() { ::ShowCaret(m_hWnd); }
    static void SetCaretPos(POINT point) { ::SetCaretPos(point.x, point.y); }
    static CPoint GetCaretPos() {
        CPoint point;
        ::GetCaretPos(&point);
        return point;
    }

    // ---- controls ----
    CWnd* GetDlgItem(int id) const { return FromHandle(::GetDlgItem(m_hWnd, id)); }
    void SetDlgItemText(int id, LPCWSTR text) { ::SetDlgItemTextW(m_hWnd, id, text); }
    int GetDlgItemText(int id, CString& text) const;
    void SetDlgItemInt(int id, UINT value, BOOL isSigned = TRUE) {
        ::SetDlgItemInt(m_hWnd, id, value, isSigned);
    }
    UINT GetDlgItemInt(int id, BOOL* translated = nullptr, BOOL isSigned = TRUE) const {
        return ::GetDlgItemInt(m_hWnd, id, translated, isSigned);
    }
    LRESULT SendDlgItemMessage(int id, UINT message, WPARAM wParam = 0, LPARAM lParam = 0) {
        return ::SendDlgItemMessageW(m_hWnd, id, message, wParam, lParam);
    }
    void CheckDlgButton(int id, UINT check) { ::CheckDlgButton(m_hWnd, id, check); }
    UINT IsDlgButtonChecked(int id) const { return ::IsDlgButtonChecked(m_hWnd, id); }
    void CheckRadioButton(int first, int last, int checked) {
        ::CheckRadioButton(m_hWnd, first, last, checked);
    }
    int GetCheckedRadioButton(int first, int last) const;
    CWnd* GetNextDlgTabItem(CWnd* control, BOOL previous = FALSE) const;
    BOOL UpdateData(BOOL saveAndValidate = TRUE);
    // Asks `target` for the state of each button and of every control that takes commands.
    void UpdateDialogControls(CCmdTarget* target, BOOL disableWithoutHandler);
    int MessageBox(LPCWSTR text, LPCWSTR caption = nullptr, UINT type = 0);

    // ---- tips: see Tips.h ----
    BOOL EnableToolTips(BOOL enable = TRUE) { return m_tipsWanted = enable; }
    void FilterToolTipMessage(MSG* message);
    // The tool at a client point: its id, or -1. The text it gives in `info` is for the caller to free.
    virtual INT_PTR OnToolHitTest(CPoint point, TOOLINFO* info) const;

    // ---- for derived classes to override ----
    virtual void PreSubclassWindow() {} // the object is attached, no message has passed it yet
    virtual BOOL PreCreateWindow(CREATESTRUCT& create);
    // The very last call, when no CLifeGuard is left: objects that delete themselves do it here.
    virtual void PostNcDestroy() {}
    virtual LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam);
    virtual LRESULT DefWindowProc(UINT message, WPARAM wParam,
                                  LPARAM lParam); // the procedure below this object
    virtual BOOL OnWndMsg(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result);
    virtual BOOL OnCommand(WPARAM wParam, LPARAM lParam);
    virtual BOOL OnNotify(WPARAM wParam, LPARAM lParam, LRESULT* result);
    // A notification of this control, before its parent sees it. TRUE keeps it from the parent.
    virtual BOOL OnChildNotify(UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result);
    virtual void DoDataExchange(CDataExchange*) {}

    // ---- message handlers; each does what the window would do without the object ----
    afx_msg int OnCreate(LPCREATESTRUCT) { return int(Default()); }
    afx_msg void OnDestroy() { Default(); }
    afx_msg void OnNcDestroy();
    afx_msg void OnSize(UINT, int, int) { Default(); }
    afx_msg void OnActivate(UINT, CWnd*, BOOL) { Default(); }
    afx_msg void OnEnable(BOOL) { Default(); }
    afx_msg void OnShowWindow(BOOL, UINT) { Default(); }
    afx_msg void OnGetMinMaxInfo(MINMAXINFO*) { Default(); }
    afx_msg void OnWindowPosChanged(WINDOWPOS*) { Default(); }
    afx_msg BOOL OnEraseBkgnd(CDC*) { return BOOL(Default()); }
    afx_msg void OnSysColorChange() { Default(); }
    afx_msg HBRUSH OnCtlColor(CDC* context, CWnd* control, UINT type);
    afx_msg void OnSetFocus(CWnd*) { Default(); }
    afx_msg void OnKillFocus(CWnd*) { Default(); }
    afx_msg void OnCaptureChanged(CWnd*) { Default(); }
    afx_msg BOOL OnSetCursor(CWnd*, UINT, UINT) { return BOOL(Default()); }
    afx_msg int OnMouseActivate(CWnd*, UINT, UINT) { return int(Default()); }
    afx_msg void OnMouseMove(UINT, CPoint) { Default(); }
    afx_msg BOOL OnMouseWheel(UINT, short, CPoint) { return BOOL(Default()); }
    afx_msg void OnLButtonDown(UINT, CPoint) { Default(); }
    afx_msg void OnLButtonUp(UINT, CPoint) { Default(); }
    afx_msg void OnLButtonDblClk(UINT, CPoint) { Default(); }
    afx_msg void OnRButtonDown(UINT, CPoint) { Default(); }
    afx_msg void OnRButtonUp(UINT, CPoint) { Default(); }
    afx_msg LRESULT OnNcHitTest(CPoint) { return Default(); }
    afx_msg void OnNcLButtonDown(UINT, CPoint) { Default(); }
    afx_msg void OnNcLButtonDblClk(UINT, CPoint) { Default(); }
    afx_msg void OnKeyDown(UINT, UINT, UINT) { Default(); }
    afx_msg void OnKeyUp(UINT, UINT, UINT) { Default(); }
    afx_msg void OnChar(UINT, UINT, UINT) { Default(); }
    afx_msg void OnSysKeyDown(UINT, UINT, UINT) { Default(); }
    afx_msg UINT OnGetDlgCode() { return UINT(Default()); }
    afx_msg void OnSysCommand(UINT, LPARAM) { Default(); }
    afx_msg void OnTimer(UINT_PTR) { Default(); }
    afx_msg void OnHScroll(UINT code, UINT position, CScrollBar* bar);
    afx_msg void OnVScroll(UINT code, UINT position, CScrollBar* bar);
    afx_msg void OnInitMenu(CMenu*) { Default(); }
    afx_msg void OnDrawItem(int id, LPDRAWITEMSTRUCT item);
    afx_msg void OnMeasureItem(int id, LPMEASUREITEMSTRUCT item);
    afx_msg void OnDeleteItem(int id, LPDELETEITEMSTRUCT item);
    afx_msg int OnCompareItem(int id, LPCOMPAREITEMSTRUCT item);

protected:
    // Passes the current message, unchanged, to the next window procedure.
    LRESULT Default();
    // Reflects the current message to the control that sent it; TRUE when the control handled it.
    BOOL ReflectLastMsg(HWND control, LRESULT* result = nullptr);

    HWND m_hWndOwner = nullptr;
    DECLARE_MESSAGE_MAP()

private:
    friend class CLifeGuard;
    friend class CDialog;
    friend class CPropertySheet;
    friend class CPropertyPage;
    friend class CDialogBar;
    static LRESULT procedure(void* object, HWND window, UINT message, WPARAM wParam, LPARAM lParam);
    BOOL modify(int index, DWORD remove, DWORD add, UINT flags);
    void mapTo(const CWnd* to, LPRECT rectangle) const;
    HWND scrollTarget(int& bar) const;
    BOOL reflect(HWND control, UINT message, WPARAM wParam, LPARAM lParam, LRESULT* result);
    BOOL runRow(UINT message, UINT registered, platform::MessageCall& call);
    BOOL take(HWND window); // attaches, calls PreSubclassWindow and subclasses the window
    // Calls `create`, and binds this object to the first window that it creates. If that fails, this object
    // may be deleted afterwards.
    template <class Maker>
    auto bindWindow(Maker create);

    platform::ProcedureLayer m_layer;
    std::shared_ptr<platform::WindowLife> m_life;
    HWND m_tips = nullptr; // made at the first tip
    bool m_tipsWanted = false;
    bool m_continueModal = false;
    int m_modalResult = 0;
};

template <class Maker>
auto CWnd::bindWindow(Maker create) {
    bool bound = false;
    platform::atNextCreation([&](HWND window) {
        bound = true;
        take(window);
    });
    const auto result = create();
    if (!bound) {
        platform::atNextCreation({});
        PostNcDestroy();
    }
    return result;
}

// A window class with these traits; the same traits give the same name. Lives until the process ends.
LPCWSTR AfxRegisterWndClass(UINT style, HCURSOR cursor = nullptr, HBRUSH background = nullptr,
                            HICON icon = nullptr);
BOOL AfxRegisterClass(WNDCLASS* description);
// Asks PreTranslateMessage of the message's window and of its parents, up to `stop`.
BOOL AfxWalkPreTranslateTree(HWND stop, MSG* message);
// Temporary objects live as long as their windows, so nothing needs the lock.
inline BOOL AfxLockTempMaps() { return TRUE; }
inline BOOL AfxUnlockTempMaps(BOOL = TRUE) { return FALSE; }

#include "platform/mfc/MessageRows.h" // the ON_WM_ rows: they hand over objects of this class
