// The page list: a report with one row for each page of the attached document and, below them, one of totals.
// Pages, selection and active page live in the document. What the user selects is passed on to the pages, and
// rows change when the document reports a change.
//
// Row i shows the page with the index i. A document without pages has no rows at all.
#pragma once

#include "controls/docmanager/pagelist/DetailColumns.h"
#include "controls/docmanager/pagelist/DropMarker.h"
#include "controls/docmanager/pagelist/EditNote.h"
#include "controls/docmanager/pagelist/HeaderTips.h"
#include "controls/docmanager/pagelist/PageClipboard.h"
#include "frame/pages/PagesView.h"
#include "frame/pages/titletip.h"
#include "toolkit/docking/Skinned.h"

#include <map>
#include <memory>
#include <vector>

// The list sends these to its own window around a dialog; the control sees them first.
inline constexpr UINT WM_DMC_ENTERMODAL = 0x8064; // an answer other than 0 forbids the dialog
inline constexpr UINT WM_DMC_LEAVEMODAL = 0x8065;

// How the list asks the host about drags and drops.
class IFireDmcEvents {
public:
    virtual void DropDone() = 0;
    virtual bool QueryDragEnabled(bool bPageMove) = 0;
    virtual bool QueryDropEnabled(IUnknown* pSrcDocument, bool bPageMove, LONG nPageCount,
                                  LONG nDropIndex) = 0;

protected:
    ~IFireDmcEvents() = default;
};

class CDetailView : public CPagesView<CDetailView, CListCtrl> {
public:
    static constexpr const char* logCountMark = "."; // see CPageSelection

    CDetailView();

    // ---- set by the control; the two interfaces are not counted ----
    void SetFireEventInterface(IFireDmcEvents* pFireEvents);
    void SetDMCInterface(IDmc* pDmc);
    void SetEnablePageDrag(BOOL bEnabled);
    void SetEnablePageDropSameDoc(BOOL bEnabled);
    void SetEnablePageDropOtherDoc(BOOL bEnabled);
    void SetEnableTooltips(BOOL bEnabled);
    void SetBackgroundColor(COLORREF clr);
    void SetColorText(COLORREF clr);
    // These three take effect at the next RebuildAll. Widths and order are shared by all lists.
    void SetCheckedColumns(const CColumnInfos& infos);
    static void SetWidthColumns(const CColumnInfos& infos);
    static void SetOrderColumns(const CColumnInfos& infos);

    // Null detaches. After a failure the list is empty.
    bool SetIHDocument(IHDocument* pDocument);
    void RebuildAll(); // columns and rows
    void ChangeUI();   // after the language may have changed

    // ---- notifications that the control hands over ----
    afx_msg void OnGetDispInfo(NMHDR* pNMHDR, LRESULT* pResult);
    afx_msg void OnCustomDraw(NMHDR* pNMHDR, LRESULT* pResult);
    afx_msg void OnColumnClick(NMHDR* pNMHDR, LRESULT* pResult);

    // After the user has dragged or double-clicked a divider, until the new widths are taken.
    bool HasHeaderChanged() const { return m_bHeaderChanged; }
    std::vector<std::pair<DMLVCOLUMN, int>> TakeChangedWidths();

    // ---- CDropTargetNotifier, CDropSourceNotifier ----
    DROPEFFECT OnDragEnter(COleDataObject* pDataObject, DWORD dwKeyState, CPoint point) override;
    void OnDragLeave() override;
    DROPEFFECT OnDragOver(COleDataObject* pDataObject, DWORD dwKeyState, CPoint point) override;
    DROPEFFECT OnDropEx(COleDataObject* pDataObject, DROPEFFECT dropDefault, DROPEFFECT dropList,
                        CPoint point) override;
    BOOL OnDrop(COleDataObject* pDataObject, DROPEFFECT dropEffect, CPoint point) override;
    HRESULT DoPagesDragDrop(int eRunPages) override;
    HRESULT DoCopyOrCut(int eRunPages, BOOL bCopy) override;
    HRESULT DoPaste(int nPageIndexTo) override;
    void ChangeCursor(DROPEFFECT dropEffect) override { SetPageDragCursor(dropEffect, m_bMultiPageDrag); }

protected:
    BOOL PreCreateWindow(CREATESTRUCT& cs) override;
    BOOL OnNotify(WPARAM wParam, LPARAM lParam, LRESULT* pResult) override;
    DECLARE_MESSAGE_MAP()

private:
    // ---- the window ----
    afx_msg int OnCreate(LPCREATESTRUCT lpCreateStruct);
    afx_msg void OnDestroy();
    void CreateImageList();

    // ---- columns ----
    void createColumns();
    const CDetailColumn* GetDMLVColumn(int iSubItem) const; // null where there is none

    // ---- rows ----
    int GetVirtualItemCount() const { return m_arrItems.empty() ? 0 : 1; } // the totals row
    int GetPageRowCount() const { return int(m_arrItems.size()) - GetVirtualItemCount(); }
    int GetTotalItemIndex() const { return int(m_arrItems.size()) - 1; } // -1 without rows
    bool IsPageRow(int nIndex) const { return nIndex >= 0 && nIndex < GetPageRowCount(); }
    void CreateItem(int nIndex, LONG lItemFlag); // the totals row comes with the first page row
    void DeleteItem(int nIndex);                 // and goes with the last
    void DeleteAllItems();
    void RenumberFrom(int nIndex);
    void MatchRowsToPages();
    void MoveRow(int nFrom, int nTo);
    void UpdateItem(tagITEMINFO* pItem);
    void UpdateItem(int nIndex); // also its selection
    void UpdateTotalItem();
    void ShowPageSelection(int nIndex);
    void FocusCurrentRow();
    void DrawStateIcon(const NMLVCUSTOMDRAW& draw);

    // ---- events of the document ----
    static const __event_info_class<CDetailView> m_eventTable[];
    bool BindDocument();
    void OnNewDocument(const Event& event);
    void OnBeginLoadDocument(const Event& event);
    void OnEndLoadDocument(const Event& event);
    void OnCloseDocument(const Event& event);
    void OnBeginSaveDocument(const Event& event);
    void OnNewPage(const Event& event);
    void OnRemovePage(const Event& event);
    void OnRemovePages(const Event& event);
    void OnMovePages(const Event& event);
    void OnActPChanged(const Event& event);
    void OnPStateChanged(const Event& event);
    void OnPImageChanged(const Event& event);
    void OnImgPreProc(const Event& event);
    void OnPStatisticsChanged(const Event& event);
    void OnPagesPasted(const Event& event);
    void RemoveRows(std::vector<int> indexes);
    bool CanFollowPage(int nIndex);
    void RefreshPage(int nIndex);
    void ScrollToPage(int nNewActivePage);

    // ---- selection ----
    afx_msg void OnItemchanged(NMHDR* pNMHDR, LRESULT* pResult);
    afx_msg void OnODStateChanged(NMHDR* pNMHDR, LRESULT* pResult);
    void RowSelectionChanged(int nItem, UINT uOldState, UINT uNewState);
    bool SelectPage(int nIndex, bool bSelect); // false when there is no such page
    void SelectPagesLikeRows();
    int GetFirstSelectedPageIndex() const; // -1 without one
    int GetFocusedItem() const { return GetNextItem(-1, LVNI_FOCUSED); }

    // ---- mouse and keyboard ----
    afx_msg void OnLButtonDown(UINT nFlags, CPoint point);
    afx_msg void OnLButtonUp(UINT nFlags, CPoint point);
    afx_msg void OnLButtonDblClk(UINT nFlags, CPoint point);
    afx_msg void OnRButtonDown(UINT nFlags, CPoint point);
    afx_msg void OnMouseMove(UINT nFlags, CPoint point);
    afx_msg LRESULT OnScroll(WPARAM wParam, LPARAM lParam);
    afx_msg void OnKeyDown(UINT nChar, UINT nRepCnt, UINT nFlags);
    afx_msg void OnSetFocus(CWnd* pOldWnd);
    afx_msg void OnClick(NMHDR* pNMHDR, LRESULT* pResult);
    afx_msg void OnDoubleClick(NMHDR* pNMHDR, LRESULT* pResult);
    afx_msg void OnReturn(NMHDR* pNMHDR, LRESULT* pResult);
    afx_msg LRESULT OnSetViewingPage(WPARAM nViewingPage, LPARAM bForce);
    afx_msg LRESULT OnHelpHitTest(WPARAM wParam, LPARAM lParam);
    afx_msg BOOL OnHelpInfo(HELPINFO* pHelpInfo);
    void ApplyCollectedSelection();
    void DropCollectedSelection();
    bool OpenNoteEditor(int nItem, CPoint point);
    CRect RevealCell(int nItem, int nSubItem);
    void GotoPage(int nPageNum); // tells the host's main window

    // ---- commands ----
    bool IsEnableMenuItem(PageCommand command) const;
    bool IsEnableCommand(UINT nID) const;
    afx_msg void OnUpdateCommand(CCmdUI* pCmdUI);
    afx_msg void OnDetailEditNote();
    afx_msg void OnEditClear();
    afx_msg void OnSelectAll();
    afx_msg void OnGotoPage();
    afx_msg void OnCustomizeColumns();
    afx_msg void OnPageCommand(UINT nID);
    afx_msg void OnCopy();
    afx_msg void OnPaste();
    afx_msg void OnContextMenu(CWnd* pWnd, CPoint point);

    // ---- drag and drop ----
    afx_msg void OnBegindrag(NMHDR* pNMHDR, LRESULT* pResult);
    bool GetDropParams(CPoint* dropPnt, int* dropIdx) const;
    bool DropDraggedPages(COleDataObject* pDataObject, int nDropIndex);

    IFireDmcEvents* m_pFireEvents = nullptr;
    IDmc* m_pDmc = nullptr;
    BOOL m_bEnablePageDrag = TRUE;
    BOOL m_bEnablePageDropSameDoc = TRUE;
    BOOL m_bEnablePageDropOtherDoc = TRUE;
    BOOL m_bEnableTooltips = TRUE;

    CSkinnedHeaderCtrl m_wndHeader;
    CHeaderTips m_headerTips;
    BOOL m_bHeaderChanged = FALSE;
    std::array<BOOL, _DMListViewColumnCount> m_bColumnVisible{TRUE}; // by id
    std::vector<const CDetailColumn*> m_arrShownColumns;             // by sub-item

    std::vector<std::unique_ptr<tagITEMINFO>> m_arrItems;
    bool m_bOutOfStep = false; // the rows have missed a change, and must be matched to the pages
    const std::unique_ptr<CImageList> m_pImageList = std::make_unique<CImageList>();
    const std::unique_ptr<CEditNote> m_pEditNote = std::make_unique<CEditNote>();
    const std::unique_ptr<CTitleTip> m_pTitleTip = std::make_unique<CTitleTip>();

    bool m_bInSelChange = false; // the selection of rows is being passed on to the pages
    // During a press pages are not selected at once, since the list may take a change back.
    bool m_bCollectMode = false;
    std::map<int, bool> m_mapCollected; // whether each row is to be selected
    HM::IP<HM::IPage> m_pQvPageOnLBDown;

    CVisualDropTarget m_dropTarget;
    CDropMarker m_dropMarker;
    int m_nDropIndex = -1;      // pages would land before this one
    BOOL m_bDragSource = FALSE; // a drag that began in this list is running
    BOOL m_bMultiPageDrag = FALSE;
    CPageClipboard m_clipboard;
    bool m_bPasting = false;
};
