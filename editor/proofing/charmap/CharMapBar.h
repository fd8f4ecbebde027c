// A dockable bar that offers the characters of several Unicode ranges as a map, remembers those used last,
// and puts the chosen one into a target window.
#pragma once

#include "platform/mfc/Bars.h"
#include "platform/mfc/Graphics.h"
#include "toolkit/docking/BmpButton.h"

#include <memory>
#include <string>
#include <vector>

class CCharMapBar : public CDialogBar {
    DECLARE_DYNAMIC(CCharMapBar)
public:
    enum : DWORD {
        NO_RECENT = 0x01,
        NO_SIZE_BUTTONS = 0x02,
        NO_MENU_BUTTON = 0x04,
        NO_MOUSE_DOCKING = 0x08,
        NO_MAP = 0x10,
        NO_RECENT_ONLY_ITEM = 0x20, // holds only while the map is shown
        EMBEDDED = NO_SIZE_BUTTONS | NO_MENU_BUTTON | NO_RECENT_ONLY_ITEM
    };
    class CSubClass;

    explicit CCharMapBar(DWORD dwFlags);
    ~CCharMapBar() override;

    void SetEditor(CWnd* pEditor); // the target; it is forgotten when its window goes
    void LoadState(LPCWSTR lpszSection);
    void SaveState(LPCWSTR lpszSection) const;
    HMENU GetCharMapMenu() const; // the caller owns it
    afx_msg void OnCommands(UINT nID);
    afx_msg void OnUpdateCommands(CCmdUI* pCmdUI);

    // In cells: lines when docked at a side and at top or bottom, columns and rows when floating.
    void AdviseSize(int nDockX, int nDockY, int nFloatX, int nFloatY);
    CSize CalcDynamicLayout(int nLength, DWORD nMode) override;
    void OnBarStyleChange(DWORD dwOldStyle, DWORD dwNewStyle) override { RequestLayout(); }

    int m_nDefaultSID = 0; // decides which characters are grey, unless the target is the editor's view
    BOOL m_bPlainBackground = TRUE;

protected:
    afx_msg int OnCreate(LPCREATESTRUCT pCreate);
    afx_msg void OnDestroy();
    afx_msg void OnRButtonDown(UINT nFlags, CPoint point);
    afx_msg void OnContextMenu(CWnd* pWnd, CPoint point);
    afx_msg void OnScrollButton(UINT nID);
    afx_msg void OnMenu();
    afx_msg void OnIncrease() { AddLines(1); }
    afx_msg void OnDecrease() { AddLines(-1); }
    afx_msg void OnUpdateControls(CCmdUI* pCmdUI);
    afx_msg LRESULT OnReadjustWindowSize(WPARAM wParam, LPARAM lParam);
    afx_msg LRESULT OnWindowPosChanging(WPARAM wParam, LPARAM pPosition);
    afx_msg void OnShowWindow(BOOL bShow, UINT nStatus);
    afx_msg LRESULT OnSetIcon(WPARAM wParam, LPARAM lParam);
    afx_msg BOOL OnEraseBkgnd(CDC* pDC);
    afx_msg void OnLButtonDown(UINT nFlags, CPoint point);
    afx_msg void OnLButtonDblClk(UINT nFlags, CPoint point);
    afx_msg LRESULT OnVScroll(WPARAM wParam, LPARAM lParam);
    DECLARE_MESSAGE_MAP()

private:
    class CRecentView;
    class CMapView;
    class CCell;
    class CEditor;
    template <class View>
    class CPane;

    struct SETDESC {
        UINT nCmdID; // also the string id of its name
        WCHAR chFirst, chLast;
        std::u16string pChars; // those of the range that the kernel can read
        BOOL bSelected = FALSE;
    };

    // Goes on sending its command while it is held.
    class CRepeaterButton : public CBmpButton {
    protected:
        afx_msg void OnLButtonDown(UINT nFlags, CPoint point);
        afx_msg void OnTimer(UINT_PTR nIDEvent);
        afx_msg void OnEnable(BOOL bEnable);
        afx_msg void OnDestroy();
        DECLARE_MESSAGE_MAP()
    };

    static constexpr UINT WM_READJUST = WM_APP + 100;
    static constexpr size_t MAX_RECENT = 36;
    static constexpr int MIN_FLOATING_CELLS = 4;
    static constexpr int MAX_CELLS = 200; // in either direction
    static std::u16string s_recentChars;  // of all bars, newest first

    static bool IsRecent(WCHAR ch) { return s_recentChars.find(ch) != std::u16string::npos; }
    void Initialize();
    bool LoadRecent(LPCWSTR pszSection); // returns whether a list was stored
    void LoadSets(LPCWSTR pszSection);
    BOOL CreateChildren();
    void OnFontChange();
    SETDESC* FindSet(UINT nCmdID);
    void UpdateControls() { UpdateDialogControls(this, TRUE); }
    BOOL IsTopParentFocused() const;
    int GetDrawingSID() const;
    int DrawChar(HDC hDC, WCHAR ch, RECT* pRect, UINT nFormat, BOOL bLarge) const;

    // ---- layout (CharMapBarLayout.cpp) ----
    int GetPitch() const { return m_nCellSize - 1; } // neighbours share a line of their frames
    bool IsHorz() const;
    int GetLines() const { return IsHorz() ? m_nDockY : m_nDockX; }
    CSize Along(int nAlong, int nAcross = 0) const; // x and y for a horizontal bar, else exchanged
    void AddLines(int nLines);
    void RecalcFrame() const;
    void RequestLayout();
    CSize CalcFloatingSize(int nLength, DWORD nMode);
    void FullRefresh();
    void CalcDockedLayout();
    int PlaceOwnButtons(const CRect& rcInside); // returns the length that they take
    void CalcFloatedLayout();
    void PlaceButton(CBmpButton& button, CPoint ptCell, UINT nBitmap) const;
    static void Place(CWnd& child, const CRect& rect);
    static void Hide(std::initializer_list<CWnd*> children);

    std::vector<SETDESC> m_aSets;
    int m_nCellSize = 16;
    int m_nDockX = 1, m_nDockY = 1, m_nFloatX = 4, m_nFloatY = 4;
    CSize m_sizeFloatTrack{4, 4}; // columns and rows while the floating frame is being resized
    CSize m_sizeFloating;         // in pixels, as last computed
    CFont m_fontNormal, m_fontLarge;
    CScrollBar m_wndScrollBar;
    CRepeaterButton m_btnMapLeft, m_btnMapRight;
    CBmpButton m_btnMapHome, m_btnMapEnd, m_btnRecentLeft, m_btnRecentRight;
    CBmpButton m_btnMenu, m_btnIncrease, m_btnDecrease;
    CStatic m_wndSep1, m_wndSep2; // after the size buttons, after the recent strip
    const std::unique_ptr<CRecentView> m_wndRecent;
    const std::unique_ptr<CMapView> m_wndMap;
    const std::unique_ptr<CCell> m_wndCell;
    const std::unique_ptr<CEditor> m_editor;
    CWnd* m_pEditor = nullptr;
    BOOL m_bShowRecent, m_bShowMap;
    const BOOL m_bNoRecentOnlyItem, m_bSizeButtons, m_bMenuButton, m_bMouseDocking;
};
