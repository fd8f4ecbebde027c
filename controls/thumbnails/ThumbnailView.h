// The window that fills the thumbnail control: a tile for each page of the attached document, which the user
// selects, drags, copies, marks and goes to. Pages, selection and viewing page live in the document; the view
// asks it to change and repaints on its events.
//
// Page numbers count from 1, with 0 for none; page indexes, in lists and in the framework, count from 0.
// Points and rectangles of the layout are in content coordinates: see ToContent.
#pragma once

#include "controls/thumbnails/PropertyNotifier.h"
#include "controls/thumbnails/Scrlwnd.h"
#include "controls/thumbnails/ThumbnailMessages.h"
#include "frame/control/CmnVisual.h"
#include "frame/pages/PagesView.h"
#include "frame/pages/SmrtPage.h"
#include "toolkit/host/HostDocument.h"

#include <memory>

class CImageToolTip;
class CTileDrawer;
class CTileLayoutMan;

class CThumbnailView : public CPagesView<CThumbnailView, CTVScrlWnd> {
public:
    static constexpr const char* logCountMark = ":"; // see CPageSelection

    explicit CThumbnailView(CPropertyNotifier* pNotifier);
    ~CThumbnailView() override;

    BOOL Create(LPCWSTR className, LPCWSTR text, DWORD style, const RECT& place, CWnd* parent, UINT id,
                CCreateContext* context = nullptr) override;
    // Null detaches. A view gets its document again whenever its window is made.
    bool SetIHDocument(IHDocument* pDocument);
    void PutEnableMulticolumn(VARIANT_BOOL newVal);
    void GotoPage(int nPage, bool bForce);

    // Set by the control: the sink for drag and drop events, and the source of its properties.
    IFireTvcEvents* m_pFireEvents = nullptr;
    BOOL m_bEnableAlphaBlend = TRUE;
    BOOL m_bEnableToolTips = TRUE;
    eUnitType m_nMeasurementUnits = UT_POINTS;
    COLORREF m_clrBackground;
    BOOL m_bEnableMulticolumn = TRUE;
    BOOL m_bEnablePageDrag = TRUE;
    BOOL m_bEnablePageDropFromSameDocument = TRUE;
    BOOL m_bEnablePageDropFromOtherDocument = TRUE;

    // ---- CDropTargetNotifier ----
    DROPEFFECT OnDragEnter(COleDataObject* data, DWORD keys, CPoint point) override;
    void OnDragLeave() override;
    DROPEFFECT OnDragOver(COleDataObject* data, DWORD keys, CPoint point) override;
    DROPEFFECT OnDropEx(COleDataObject* data, DROPEFFECT effect, DROPEFFECT effects, CPoint point) override;
    BOOL OnDrop(COleDataObject* data, DROPEFFECT effect, CPoint point) override;
    HRESULT DoPagesDragDrop(int eRunPages) override;
    HRESULT DoCopyOrCut(int eRunPages, BOOL bCopy) override;
    HRESULT DoPaste(int nPageIndexTo) override;

    // ---- CDropSourceNotifier ----
    void ChangeCursor(DROPEFFECT effect) override;

protected:
    DECLARE_MESSAGE_MAP()

    // ---- CTVScrlWnd: painting and scrolling ----
    BOOL OnEraseBackground(CDC* pDC) override;
    void OnDraw(CDC* pDC) override;
    virtual void SetScrollSizes(SIZE sizeTotal, const SIZE& sizePage, const SIZE& sizeLine);

private:
    void UpdateScrollBar(); // after every change of the layout
    void UpdateMultiColumn();
    void ScrollIntoView(int nPageNum);
    void ScrollImage(int nVInc);
    void SetCaret();
    void RedrawPage(int nPageIndex);
    void RedrawFocus();
    void RedrawPages(const CDWordArray& pages);
    void RedrawPagesFrom(int nPageIndex); // that page and all after it, immediately
    void InvalidatePagesDDMarking(int nDropPageNumber, bool bRedrawWindow);
    // Tiles are laid out in a plane that scrolls under the window.
    CPoint ToContent(CPoint client) { return {client.x, client.y + GetScrollPos(SB_VERT)}; }
    CRect ToClient(const CRect& content) const { return content - CSize(0, GetScrollPos(SB_VERT)); }
    CRect GetViewRect() const; // the part under the window
    void PaintBackground(CDC& dc, const CRect& rect, UINT nState) const;
    void DrawTiles(CDC& dc, const CRect& rcClip);
    void DrawTile(CDC& dc, int i, const CRect& rcTile, bool bOverlayOnly);
    void SetDropMarker(int nIndex);
    CRect GetMarkerBeyondRow(int nDropPageNumber);

    // ---- life of the window ----
    afx_msg int OnCreate(LPCREATESTRUCT create);
    afx_msg void OnDestroy();
    afx_msg void OnSize(UINT nType, int cx, int cy);
    afx_msg void OnSysColorChange();
    afx_msg void OnSetFocus(CWnd* pOldWnd);
    afx_msg void OnKillFocus(CWnd* pNewWnd);
    afx_msg int OnMouseActivate(CWnd* pDesktopWnd, UINT nHitTest, UINT message);

    // ---- events of the document ----
    static const __event_info_class<CThumbnailView> m_eventTable[];

    void OnNewDocument(const Event& event);
    void OnBeginLoadDocument(const Event& event);
    void OnEndLoadDocument(const Event& event);
    void OnCloseDocument(const Event& event);
    void OnNewPage(const Event& event);
    void OnRemovePage(const Event& event);
    void OnRemovePages(const Event& event);
    void OnMovePages(const Event& event);
    void OnActPChanged(const Event& event);
    void OnPStateChanged(const Event& event);
    void OnPImageChanged(const Event& event);
    void OnImgPreProc(const Event& event);
    void OnThumbImgChanged(const Event& event);
    void OnSaveKWYFileName(const Event& event);
    void OnWfaOpBegin(const Event& event); // on the thread that fires
    void OnPagesPasted(const Event& event);
    void OnEndSaveDocument(const Event& event);
    afx_msg LRESULT OnSetWindowHandle(WPARAM wParam, LPARAM lParam);
    int GetPageCount() const;
    void ResetGrid();
    void UpdateTileCount();
    void PagesTakenOutOrMoved(const Event& event);

    // ---- pages ----
    int GetViewingPageNum_imp() const;
    int GetPageNumber_imp(const HM::IP<HM::IPage>& page) const;
    int GetPageNumberFromPoint(const CPoint& content);
    HM::IP<HM::IPage> GetPageFromPoint(const CPoint& content);
    void SetThumbnailImgSize(LONG width, LONG height);
    afx_msg LRESULT OnSetViewingPage(WPARAM nViewingPage, LPARAM bForce);
    afx_msg void OnGotoPage();

    // ---- selection ----
    CDWordArray GetSelection() const;
    void SetPageSelectionStatus(const CDWordArray& list, BOOL bSelect);
    void ChangeSelection(const CDWordArray& to); // touches only the pages that differ
    static void MergeSelections(const CDWordArray& dwSelecteds, const CDWordArray& dwNewSelecteds,
                                CDWordArray& dwRemoveSelection, CDWordArray& dwAddSelection);
    CDWordArray PageRange(int nPage, int nOtherPage) const; // numbers, both included
    void SetFocusToPage(int nNewFocusedPageNumber);
    void StartFocusAt(int nPage); // Shift ranges begin there too
    void FollowFocusedPage();     // after the pages have changed
    void HandleKeyboardSelChange(int nNewPageIndex, BOOL bCtrl, BOOL bShift);

    // ---- mouse and keyboard ----
    afx_msg void OnLButtonDown(UINT nFlags, CPoint point);
    afx_msg void OnLButtonUp(UINT nFlags, CPoint point);
    afx_msg void OnRButtonDown(UINT nFlags, CPoint point);
    afx_msg void OnMouseMove(UINT nFlags, CPoint point);
    afx_msg BOOL OnMouseWheel(UINT nFlags, short zDelta, CPoint pt);
    afx_msg void OnCaptureChanged(CWnd* pWnd);
    afx_msg void OnKeyDown(UINT nChar, UINT nRepCnt, UINT nFlags);
    int HitPage(const CPoint& content); // 0 also for the margin of a tile
    void DecideDelayedSelChange(bool bCtrl);
    int GetKeyTarget(UINT nChar);               // index of the page that a key leads to, -1 for none
    bool IsUnsteadyClick(const CPoint& client); // if a drag ends there
    void SetSupportIntellimouse();
    void DoKey(UINT nChar, bool bCtrl, bool bShift, bool bAlt);

    // ---- commands ----
    bool IsEnableMenuItem(PageCommand command);
    bool IsEnableSelectAll();
    bool IsEnableGotoPage();
    bool IsEnableUndo();
    bool IsEnableRedo();
    afx_msg void OnUpdateCommand(CCmdUI* pCmdUI);
    afx_msg void OnSelectAll();
    afx_msg void OnEditClear();
    afx_msg void OnPageCommand(UINT nID);
    afx_msg void OnCopy();
    afx_msg void OnPaste();
    afx_msg void OnUndo();
    afx_msg void OnRedo();
    afx_msg void OnContextMenu(CWnd* pWnd, CPoint point);
    afx_msg void OnMenuSelect(UINT nItemID, UINT nFlags, HMENU hSysMenu);
    afx_msg LRESULT OnHelpHitTest(WPARAM wParam, LPARAM lParam);
    afx_msg BOOL OnHelpInfo(HELPINFO* pHelpInfo);

    // ---- drag, drop and clipboard ----
    bool IsDropAllowed(IUnknown* pSource, bool bSameDocument) const;
    void ShowViewingPage(); // after pages have arrived
    void CalcDropPageNumber(const CPoint& client);
    void MoveDropMarker(const CPoint& client);
    void EndDragOver();
    void Fire_PagesPasted();

    // ---- page tips ----
    void StartTooltipTimer(CPoint content);
    void KillTooltipTimer();
    void HideTooltip();
    void HideStaleTooltip(); // when its page is no longer under the pointer
    afx_msg void OnTimer(UINT_PTR nIDEvent);
    bool GetTooltipText(const HM::IP<HM::IPage>& page, CString& strText) const;

    CPropertyNotifier* const m_pNotifier;
    HWND m_hWndActionTarget = nullptr;

    CVisualDropTarget m_DropTarget;
    BOOL m_bShowDropMarker = TRUE; // a page drag is above the view
    BOOL m_bDragStarted = FALSE;   // the view's own drag is running, or the host is asked to allow it
    BOOL m_bDragFromSelf =
        FALSE; // all its pages are being moved over the view itself: a drop would change nothing
    BOOL m_bDragSeveralPages = FALSE;
    int m_nDropPageNumber = -1; // pages would land before this index; -1 nowhere
    bool m_bPasting = false;

    BOOL m_bLButtonDown = FALSE;
    HM::IP<HM::IPage> m_pPageOnLBDown;
    CPoint m_ptOnLBDown;              // in content coordinates
    BOOL m_bDelayedSelChange = FALSE; // the press selects on release, unless it becomes a drag
    bool m_bDragWasClick = false;     // it has ended where it began

    bool m_bHasFocus = false;
    int m_nFocusedPageNumber = 0;
    HM::IP<HM::IPage> m_pFocusedPage; // the number changes when other pages come, go or move
    int m_nAnchorPageNumber = 0;      // where ranges begin
    bool m_bSupportIntellimouse = false;

    std::unique_ptr<CImageToolTip> m_pImageToolTip;
    UINT_PTR m_nTooltipTimer = 0;
    CPoint m_ptTooltip; // the pointer's position at the last timer tick, in content coordinates
    HM::IP<HM::IPage> m_pTooltipPage;

    const std::unique_ptr<CTileLayoutMan> m_pTLM;
    const std::unique_ptr<CTileDrawer> m_pTileDrawer;
    CBitmap m_bmpPaint; // back buffer; cached, since clearing a new one takes a quarter of a paint
};
