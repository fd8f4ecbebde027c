// Bars along the edges of a frame: fixed ones, and those that the user drags from edge to edge or lets float.
#pragma once

#include "platform/mfc/Frame.h"
#include "platform/widgets/ToolBar.h"

class CDockContext;

// Styles of bars, together with those of windows in one number.
inline constexpr DWORD CBRS_ALIGN_LEFT = 0x1000, CBRS_ALIGN_TOP = 0x2000, CBRS_ALIGN_RIGHT = 0x4000,
                       CBRS_ALIGN_BOTTOM = 0x8000, CBRS_ALIGN_ANY = 0xF000, CBRS_NOALIGN = 0,
                       CBRS_BORDER_LEFT = 0x0100, CBRS_BORDER_TOP = 0x0200, CBRS_BORDER_RIGHT = 0x0400,
                       CBRS_BORDER_BOTTOM = 0x0800, CBRS_BORDER_ANY = 0x0F00, CBRS_TOOLTIPS = 0x0010,
                       CBRS_FLYBY = 0x0020, // shows the prompt of the tool under the pointer
    CBRS_FLOAT_MULTI = 0x0040, CBRS_BORDER_3D = 0x0080, CBRS_HIDE_INPLACE = 0x0008,
                       CBRS_SIZE_DYNAMIC = 0x0004, // can be resized while it floats
    CBRS_SIZE_FIXED = 0x0002, CBRS_FLOATING = 0x0001, CBRS_GRIPPER = 0x00400000,
                       CBRS_ORIENT_HORZ = CBRS_ALIGN_TOP | CBRS_ALIGN_BOTTOM,
                       CBRS_ORIENT_VERT = CBRS_ALIGN_LEFT | CBRS_ALIGN_RIGHT,
                       CBRS_ORIENT_ANY = CBRS_ALIGN_ANY, CBRS_ALL = 0x0040FFFF,
                       CBRS_LEFT = CBRS_ALIGN_LEFT | CBRS_BORDER_RIGHT,
                       CBRS_TOP = CBRS_ALIGN_TOP | CBRS_BORDER_BOTTOM,
                       CBRS_RIGHT = CBRS_ALIGN_RIGHT | CBRS_BORDER_LEFT,
                       CBRS_BOTTOM = CBRS_ALIGN_BOTTOM | CBRS_BORDER_TOP;

// Flags for asking a bar for its size. With a length other than -1 it is a trial, unless LM_COMMIT is set.
inline constexpr DWORD LM_STRETCH = 0x01, // over the whole edge
    LM_HORZ = 0x02, LM_MRUWIDTH = 0x04,   // as wide as it was when it floated last
    LM_HORZDOCK = 0x08, LM_VERTDOCK = 0x10,
                       LM_LENGTHY = 0x20, // the length is the height
    LM_COMMIT = 0x40;                     // remember it as the size to float with

class CControlBar : public CWnd {
    DECLARE_DYNAMIC(CControlBar)
public:
    CControlBar() = default;
    ~CControlBar() override;

    DWORD m_dwStyle = 0;     // CBRS_
    DWORD m_dwDockStyle = 0; // where it may dock; 0: it is fixed
    BOOL m_bAutoDelete = FALSE;
    int m_nMRUWidth = 32767;                // while floating
    CFrameWnd* m_pDockSite = nullptr;       // the frame it belongs to, wherever it is
    CDockBar* m_pDockBar = nullptr;         // where it lies now
    CDockContext* m_pDockContext = nullptr; // owned; may be replaced by one that drags differently

    DWORD GetBarStyle() const { return m_dwStyle; }
    void SetBarStyle(DWORD style);
    void SetBorders(LPCRECT borders) { m_borders = CRect(borders); }
    void SetBorders(int left = 0, int top = 0, int right = 0, int bottom = 0) {
        m_borders = {left, top, right, bottom};
    }
    CRect GetBorders() const { return m_borders; }
    void EnableDocking(DWORD sides); // CBRS_ALIGN_; with 0 it only floats
    BOOL IsFloating() const;
    BOOL IsVisible() const; // counts a delayed show or hide as done
    CFrameWnd* GetDockingFrame() const;
    virtual BOOL IsDockBar() const { return FALSE; }

    // The size with borders. By default the dynamic layout is the fixed one, which is 0 across and, for a
    // stretching bar, the whole length of the edge.
    virtual CSize CalcFixedLayout(BOOL stretch, BOOL horizontal);
    virtual CSize CalcDynamicLayout(int length, DWORD mode);
    // Updates the state of each item. `target` is the frame, which routes each query.
    virtual void OnUpdateCmdUI(CFrameWnd* target, BOOL disableWithoutHandler) = 0;
    virtual void OnBarStyleChange(DWORD, DWORD) {}
    // Shows the prompt of a tool in the frame's message line, -1 the idle text.
    virtual BOOL SetStatusText(int hit);

    virtual void DelayShow(BOOL show);
    // Shrinks a rectangle by borders and gripper.
    virtual void CalcInsideRect(CRect& rectangle, BOOL horizontal) const;

    using CWnd::Create;
    BOOL PreCreateWindow(CREATESTRUCT& create) override;
    void PostNcDestroy() override;
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;
    BOOL PreTranslateMessage(MSG* message) override;

protected:
    // For bars that draw their inside themselves: they add ON_WM_PAINT() to their map and override DoPaint.
    virtual void DoPaint(CDC* context) {}
    afx_msg void OnPaint();
    virtual void DrawBorders(CDC* context, CRect& rectangle); // shrinks the rectangle by the borders
    virtual void DrawGripper(CDC* context, const CRect& rectangle);
    CSize withBorders(CSize inside, bool horizontal) const;
    void takeEdge(AFX_SIZEPARENTPARAMS& layout, CSize size);
    int m_room = 32767; // along the edge where it is docked
    bool isHorizontal() const { return !(m_dwStyle & CBRS_ORIENT_VERT); }

    afx_msg int OnCreate(LPCREATESTRUCT create);
    afx_msg void OnDestroy();
    afx_msg void OnNcCalcSize(BOOL valid, NCCALCSIZE_PARAMS* sizes);
    afx_msg void OnNcPaint();
    afx_msg LRESULT OnNcHitTest(CPoint point);
    afx_msg void OnLButtonDown(UINT flags, CPoint point);
    afx_msg void OnLButtonDblClk(UINT flags, CPoint point);
    afx_msg void OnMouseMove(UINT flags, CPoint point);
    afx_msg BOOL OnSetCursor(CWnd* under, UINT hit, UINT message);
    afx_msg void OnMouseLeave();
    afx_msg void OnTimer(UINT_PTR id);
    afx_msg int OnMouseActivate(CWnd* desktop, UINT hit, UINT message);
    afx_msg LRESULT OnSizeParent(WPARAM, LPARAM layout);
    afx_msg LRESULT OnHelpHitTest(WPARAM, LPARAM point);
    afx_msg LRESULT OnIdleUpdateCmdUI(WPARAM disable, LPARAM);
    DECLARE_MESSAGE_MAP()

private:
    friend class CFrameWnd;
    friend class CDockBar;
    friend class CMiniDockFrameWnd;
    enum class Delayed { No, Show, Hide };
    bool applyDelayed(); // whether the layout changes
    DWORD borders() const;
    void showTips(UINT flags, CPoint point);
    void hover(CPoint point);
    void clearStatusText();

    CRect m_borders;
    Delayed m_delayed = Delayed::No;
};

// ---- tool bars --------------------------------------------------------------------------------------------

// Styles of buttons, with their states in the high word.
inline constexpr UINT TBBS_BUTTON = 0, TBBS_SEPARATOR = 1, TBBS_CHECKBOX = 2, TBBS_GROUP = 4,
                      TBBS_CHECKGROUP = 6, TBBS_CHECKED = 0x10000, TBBS_PRESSED = 0x20000,
                      TBBS_DISABLED = 0x40000, TBBS_HIDDEN = 0x80000, TBBS_INDETERMINATE = 0x100000,
                      TBBS_WRAPPED = 0x200000;

class CToolBar : public CControlBar {
    DECLARE_DYNAMIC(CToolBar)
public:
    CToolBar() { SetBorders(0, 1, 0, 1); }

    BOOL CreateEx(CWnd* parent, DWORD controlStyle = TBSTYLE_FLAT,
                  DWORD style = WS_CHILD | WS_VISIBLE | CBRS_ALIGN_TOP, CRect borders = CRect(0, 0, 0, 0),
                  UINT id = AFX_IDW_TOOLBAR);
    BOOL LoadToolBar(UINT id); // buttons, and the bitmap of the same number
    BOOL LoadBitmap(UINT id);
    BOOL SetButtons(const UINT* ids, int count); // 0 is a separator; each button gets the next picture
    void SetSizes(SIZE button, SIZE image);

    int GetCount() const { return int(SendMessage(TB_BUTTONCOUNT)); }
    int CommandToIndex(UINT id) const { return int(SendMessage(TB_COMMANDTOINDEX, id)); }
    UINT GetItemID(int index) const;
    virtual void GetItemRect(int index, LPRECT rectangle) const; // empty for a missing one
    UINT GetButtonStyle(int index) const;
    void SetButtonStyle(int index, UINT style); // TBBS_
    // The image of a separator is its width.
    void GetButtonInfo(int index, UINT& id, UINT& style, int& image) const;
    void SetButtonInfo(int index, UINT id, UINT style, int image);

    CSize CalcFixedLayout(BOOL stretch, BOOL horizontal) override;
    CSize CalcDynamicLayout(int length, DWORD mode) override;
    void OnUpdateCmdUI(CFrameWnd* target, BOOL disableWithoutHandler) override;
    INT_PTR OnToolHitTest(CPoint point, TOOLINFO* info) const override;

private:
    CSize layout(int length, DWORD mode);
    TBBUTTON button(int index) const;

    CImageList m_images;
    int m_height = 0; // 0: as high as the buttons ask
    CSize m_button{23, 22};
    CSize m_image{16, 15};
};

namespace platform {

// How a row of buttons breaks into lines that are at most `limit` wide.
struct ButtonFlow {
    struct Button {
        int width;
        bool separator;
    };
    std::vector<bool> breaks; // a new line begins after this one
    CSize size;
};
ButtonFlow flowButtons(const std::vector<ButtonFlow::Button>& buttons, int limit, int lineHeight);

} // namespace platform

// ---- status bars ------------------------------------------------------------------------------------------

inline constexpr UINT SBPS_NORMAL = 0, SBPS_NOBORDERS = 0x100, SBPS_DISABLED = 0x04000000, // shows no text
    SBPS_STRETCH = 0x08000000;

// The frame's message line, and indicators whose texts come from the update handlers of their ids.
class CStatusBar : public CControlBar {
    DECLARE_DYNAMIC(CStatusBar)
public:
    BOOL Create(CWnd* parent, DWORD style = WS_CHILD | WS_VISIBLE | CBRS_BOTTOM,
                UINT id = AFX_IDW_STATUS_BAR);
    // An indicator starts with the string of its id and is as wide as that. ID_SEPARATOR as the first one is
    // the message line, which stretches.
    BOOL SetIndicators(const UINT* ids, int count);

    int CommandToIndex(UINT id) const; // -1 without such a pane
    void GetItemRect(int index, LPRECT rectangle) const;
    BOOL SetPaneText(int index, LPCWSTR text, BOOL update = TRUE);
    UINT GetPaneStyle(int index) const { return m_panes.at(size_t(index)).style; }
    void SetPaneStyle(int index, UINT style);
    void SetPaneInfo(int index, UINT id, UINT style, int width); // the width of its text

    CSize CalcFixedLayout(BOOL stretch, BOOL horizontal) override;
    void OnUpdateCmdUI(CFrameWnd* target, BOOL disableWithoutHandler) override;

protected:
    afx_msg void OnSize(UINT type, int width, int height);
    afx_msg LRESULT OnSetText(WPARAM, LPARAM text);
    DECLARE_MESSAGE_MAP()

private:
    struct Pane {
        UINT id;
        UINT style;
        int width;
        CString text;
    };
    void showPane(int index);
    void placePanes();

    std::vector<Pane> m_panes;
};

// ---- dialog bars ------------------------------------------------------------------------------------------

// Controls of a dialog template in a bar.
class CDialogBar : public CControlBar {
    DECLARE_DYNAMIC(CDialogBar)
public:
    using CWnd::Create;
    BOOL Create(CWnd* parent, UINT templateId, UINT style, UINT id) {
        return Create(parent, MAKEINTRESOURCE(int(templateId)), style, id);
    }
    virtual BOOL Create(CWnd* parent, LPCWSTR templateName, UINT style, UINT id);
    CSize m_sizeDefault; // of the template, in pixels

    CSize CalcFixedLayout(BOOL stretch, BOOL horizontal) override;
    void OnUpdateCmdUI(CFrameWnd* target, BOOL disableWithoutHandler) override;

protected:
    virtual BOOL OnInitDialogBar() { return TRUE; }
};

// ---- where bars dock --------------------------------------------------------------------------------------

// One edge of a frame, or the inside of a floating frame. Bars lie in rows along it, each at its chosen
// position as long as there is room. A row that doesn't fit wraps, and is joined again when it does. The
// position of a floating bar is remembered.
class CDockBar : public CControlBar {
    DECLARE_DYNAMIC(CDockBar)
public:
    explicit CDockBar(BOOL floating = FALSE) : m_bFloating(floating) {}
    const BOOL m_bFloating;

    BOOL Create(CWnd* parent, DWORD style, UINT id);
    // Into a row of its own, or into the one where the rectangle (on the screen) lies.
    void DockControlBar(CControlBar* bar, LPCRECT rectangle = nullptr);
    // Its place is forgotten. The bar stays with its frame, hidden, until it docks or floats again.
    void RemoveControlBar(CControlBar* bar);
    bool returnBar(CControlBar* bar);       // to the place it left, if that is known
    std::vector<CControlBar*> bars() const; // those that are here
    int GetDockedCount() const { return int(bars().size()); }
    int GetDockedVisibleCount() const;

    // For saved states. Rows count from 0, also those whose bars float.
    struct Place {
        CControlBar* bar;
        int offset; // wanted distance from the row's beginning
        bool here;
    };
    using Rows = std::vector<std::vector<Place>>;
    const Rows& rows() const { return m_rows; }
    void setRows(Rows rows);

    BOOL IsDockBar() const override { return TRUE; }
    CSize CalcFixedLayout(BOOL stretch, BOOL horizontal) override;
    void OnUpdateCmdUI(CFrameWnd*, BOOL) override {}

protected:
    afx_msg LRESULT OnSizeParent(WPARAM, LPARAM layout);
    DECLARE_MESSAGE_MAP()

private:
    friend class CFrameWnd;
    friend class CControlBar;
    friend class CMiniDockFrameWnd;
    CSize arrange(int length, bool horizontal, bool move);
    void adopt(CControlBar* bar);
    void
    release(CControlBar* bar); // its place is remembered; a floating frame is destroyed with its last bar
    void forget(CControlBar* bar);
    Place* find(const CControlBar* bar);

    Rows m_rows;
    std::vector<int> m_ends; // where each row ended across at the last layout
};

// The frame around a floating bar.
class CMiniDockFrameWnd : public CMiniFrameWnd {
    DECLARE_DYNCREATE(CMiniDockFrameWnd)
public:
    CMiniDockFrameWnd() : m_wndDockBar(TRUE) {}
    CDockBar m_wndDockBar;

    virtual BOOL Create(CWnd* parent, DWORD barStyle);
    void RecalcLayout(BOOL notify = TRUE) override;

protected:
    afx_msg void OnClose();
    afx_msg int OnMouseActivate(CWnd* desktop, UINT hit, UINT message);
    afx_msg void OnNcLButtonDown(UINT hit, CPoint point);
    afx_msg void OnNcLButtonDblClk(UINT hit, CPoint point);
    DECLARE_MESSAGE_MAP()

private:
    CControlBar* onlyBar() const;
};

// Drags a bar, and remembers the positions that it returns to.
class CDockContext {
public:
    explicit CDockContext(CControlBar* bar) : m_pBar(bar), m_pDockSite(bar->m_pDockSite) {}
    virtual ~CDockContext() = default;

    CControlBar* m_pBar;
    CFrameWnd* m_pDockSite;
    UINT m_uMRUDockID = 0;  // where it returns to if that dock bar doesn't remember its place:
    CRect m_rectMRUDockPos; // this one, on the dock bar
    DWORD m_dwMRUFloatStyle = CBRS_ALIGN_TOP;
    CPoint m_ptMRUFloatPos{CW_USEDEFAULT, 0}; // where it floated last, on the screen

    // Points on the screen. Both last until the button is released or Escape is pressed. Ctrl keeps a bar
    // from docking.
    virtual void StartDrag(CPoint point);
    virtual void StartResize(int hit, CPoint point);
    virtual void ToggleDocking();

protected:
    // Where the bar would lie on the screen if it were dropped at this point, and whether it would dock.
    struct Target {
        CRect place;
        bool docks;
    };
    virtual Target follow(CPoint point, CSize hold);
    virtual void drop(const Target& last); // at the point that was followed last
    CDockBar* m_edge = nullptr;            // there, if it would dock

    CDockBar* edgeAt(CPoint point) const; // where a bar dropped there would dock
    // Where it would lie on the screen when the pointer holds it `hold` from its corner.
    CRect dockedRect(const CDockBar& edge, CPoint point, CSize hold) const;
    CRect floatingRect(CPoint point, CSize hold) const;
};

// ---- saved states -----------------------------------------------------------------------------------------

struct CControlBarInfo {
    int m_nBarID = 0;
    int m_bVisible = 0;
    int m_bFloating = 0;
    int m_nDockBarID = 0; // where it lies, or lay before it floated; 0: it doesn't dock
    int m_nRow = 0;
    int m_nOffset = 0;
    int m_nMRUWidth = 32767;
    int m_nFloatStyle = 0;
    int m_nFloatX = 0; // of its frame, on the screen
    int m_nFloatY = 0;
};

class CDockState {
public:
    std::vector<CControlBarInfo> m_arrBarInfo;
    void LoadState(LPCWSTR profileName);
    void SaveState(LPCWSTR profileName) const;
    void Clear() { m_arrBarInfo.clear(); }
};
