// Frames: windows with bars along their edges and a view in the middle, to which commands are routed first.
#pragma once

#include "platform/mfc/Wnd.h"

#include <vector>

class CControlBar;
class CDockBar;
class CDockState;
class CMiniDockFrameWnd;
class CView;

// Ids of a frame's children. Bars lie between the first two, the pane in the middle is AFX_IDW_PANE_FIRST.
inline constexpr UINT AFX_IDW_CONTROLBAR_FIRST = 0xE800, AFX_IDW_CONTROLBAR_LAST = 0xE8FF,
                      AFX_IDW_TOOLBAR = 0xE800, AFX_IDW_STATUS_BAR = 0xE801, AFX_IDW_DOCKBAR_TOP = 0xE81B,
                      AFX_IDW_DOCKBAR_LEFT = 0xE81C, AFX_IDW_DOCKBAR_RIGHT = 0xE81D,
                      AFX_IDW_DOCKBAR_BOTTOM = 0xE81E, AFX_IDW_DOCKBAR_FLOAT = 0xE81F,
                      AFX_IDW_PANE_FIRST = 0xE900, AFX_IDW_PANE_LAST = 0xE9FF;
// The string resource that the message line shows when it has nothing else.
inline constexpr UINT AFX_IDS_IDLEMESSAGE = 0xE001;

// What a view is made from.
struct CCreateContext {
    CRuntimeClass* m_pNewViewClass = nullptr;
    CObject* m_pCurrentDoc = nullptr;
    CView* m_pLastView = nullptr;
    CFrameWnd* m_pCurrentFrame = nullptr;
};

// Passed with WM_SIZEPARENT: each bar takes its part of `rect`. Without `apply` nothing moves, the bars only
// measure.
struct AFX_SIZEPARENTPARAMS {
    RECT rect;
    BOOL apply;
};

// Frames delete themselves when their window is destroyed.
class CFrameWnd : public CWnd {
    DECLARE_DYNCREATE(CFrameWnd)
public:
    CFrameWnd() = default;
    ~CFrameWnd() override;
    static const CRect rectDefault; // the system chooses

    BOOL Create(LPCWSTR className, LPCWSTR title, DWORD style = WS_OVERLAPPEDWINDOW,
                const RECT& place = rectDefault, CWnd* parent = nullptr, LPCWSTR menuName = nullptr,
                DWORD exStyle = 0, CCreateContext* context = nullptr);
    CWnd* CreateView(CCreateContext* context, UINT id = AFX_IDW_PANE_FIRST);

    CView* GetActiveView() const { return m_pViewActive; }
    void SetActiveView(CView* view, BOOL notify = TRUE);

    // ---- bars ----
    void EnableDocking(DWORD sides); // CBRS_ALIGN_
    // A dock bar by its id, 0 for the one that matches the bar's alignment. Without a rectangle the bar gets
    // a row of its own, with one (on the screen) it goes into the row there.
    void DockControlBar(CControlBar* bar, UINT dockBarId = 0, LPCRECT rectangle = nullptr);
    void DockControlBar(CControlBar* bar, CDockBar* dockBar, LPCRECT rectangle = nullptr);
    void FloatControlBar(CControlBar* bar, CPoint point, DWORD style = 0x2000); // CBRS_ALIGN_TOP
    // A delayed change happens at the next layout or idle update.
    void ShowControlBar(CControlBar* bar, BOOL show, BOOL delay);
    CControlBar* GetControlBar(UINT id) const;                              // also one that floats
    const std::vector<CControlBar*>& controlBars() const { return m_bars; } // in the order of their creation
    virtual CMiniDockFrameWnd* CreateFloatingFrame(DWORD style);
    CRuntimeClass* m_pFloatingFrameClass = nullptr; // of CMiniDockFrameWnd's kind

    virtual void RecalcLayout(BOOL notify = TRUE);
    void DelayRecalcLayout(BOOL notify = TRUE);
    enum { reposDefault = 0, reposQuery = 1 };
    // Gives each bar with an id from `first` to `last` its edge, and the child `leftOver` the rest. With
    // reposQuery nothing moves, and `rest` gets what would be left.
    void RepositionBars(UINT first, UINT last, UINT leftOver, UINT flags = reposDefault,
                        LPRECT rest = nullptr);

    void GetDockState(CDockState& state) const;
    void SetDockState(const CDockState& state);

    // ---- commands and texts ----
    BOOL OnCmdMsg(UINT id, int code, void* extra, AFX_CMDHANDLERINFO* info) override;
    virtual void GetMessageString(UINT id, CString& text) const; // field 0 of the command's string
    void SetMessageText(LPCWSTR text) { SendMessage(WM_SETMESSAGESTRING, 0, reinterpret_cast<LPARAM>(text)); }
    void SetMessageText(UINT id) { SendMessage(WM_SETMESSAGESTRING, id); }
    HACCEL m_hAccelTable = nullptr;
    BOOL m_bAutoMenuEnable = TRUE; // items without a handler are greyed
    UINT m_nIDTracking = 0;        // the command that the menu or pointer is on
    UINT m_nIDLastMessage = 0;     // whose text was shown last
    CRect m_rectBorder;            // room around the pane in the middle

    BOOL PreCreateWindow(CREATESTRUCT& create) override;
    BOOL PreTranslateMessage(MSG* message) override;
    void PostNcDestroy() override;

protected:
    virtual BOOL OnCreateClient(LPCREATESTRUCT create, CCreateContext* context);
    virtual CWnd* GetMessageBar() { return nullptr; } // where texts about commands appear
    afx_msg int OnCreate(LPCREATESTRUCT create);
    afx_msg void OnDestroy();
    afx_msg void OnClose();
    afx_msg void OnSize(UINT type, int width, int height);
    afx_msg void OnSetFocus(CWnd* former);
    afx_msg void OnInitMenu(CMenu* menu);
    afx_msg void OnInitMenuPopup(CMenu* menu, UINT index, BOOL systemMenu);
    afx_msg void OnMenuSelect(UINT item, UINT flags, HMENU menu);
    afx_msg LRESULT OnSetMessageString(WPARAM id, LPARAM text);
    afx_msg LRESULT OnIdleUpdateCmdUI(WPARAM disable, LPARAM);
    afx_msg BOOL OnToolTipText(UINT id, NMHDR* request, LRESULT* result);
    afx_msg BOOL OnBarCheck(UINT id);
    afx_msg void OnUpdateControlBarMenu(CCmdUI* item);
    DECLARE_MESSAGE_MAP()

private:
    friend class CControlBar;
    friend class CDockContext;
    void addBar(CControlBar* bar);
    void removeBar(CControlBar* bar);
    CDockBar* dockBar(UINT id, const CControlBar* bar) const; // id 0: as the bar is aligned

    CView* m_pViewActive = nullptr;
    std::vector<CControlBar*> m_bars;
    bool m_ending = false;
    bool m_inLayout = false;
    bool m_layoutWanted = false;
};

// ---- small frames -----------------------------------------------------------------------------------------

inline constexpr DWORD MFS_SYNCACTIVE = 0x0100,      // looks active when its owner is
    MFS_4THICKFRAME = 0x0200,                        // a sizing frame that doesn't size
    MFS_THICKFRAME = 0x0400, MFS_MOVEFRAME = 0x0800, // its border moves it
    MFS_BLOCKSYSMENU = 0x1000;

// A tool window with a thin caption, for palettes and bars that float.
class CMiniFrameWnd : public CFrameWnd {
    DECLARE_DYNCREATE(CMiniFrameWnd)
public:
    BOOL Create(LPCWSTR className, LPCWSTR title, DWORD style, const RECT& place, CWnd* parent = nullptr,
                UINT id = 0);
    BOOL CreateEx(DWORD exStyle, LPCWSTR className, LPCWSTR title, DWORD style, const RECT& place,
                  CWnd* parent = nullptr, UINT id = 0);
    BOOL PreCreateWindow(CREATESTRUCT& create) override;
    void CalcWindowRect(LPRECT client, UINT type = 0) override;

protected:
    afx_msg LRESULT OnNcHitTest(CPoint point);
    afx_msg BOOL OnNcActivate(BOOL active);
    afx_msg void OnGetMinMaxInfo(MINMAXINFO* info);
    DECLARE_MESSAGE_MAP()
};
