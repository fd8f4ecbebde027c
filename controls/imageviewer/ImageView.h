// The image of the document's active page with its zones, in the middle of the image frame. The user scrolls,
// zooms, and works on the zones with the tools of ImageTools.h. Pages, zones and what is selected live in the
// document; the view asks it to change and repaints on its events.
//
// Three kinds of coordinates: client pixels of the window; view pixels, those of the scaled image; and twips
// of the image, in which the document keeps its zones.
#pragma once

#include "controls/imageviewer/ImageCommands.h"
#include "controls/imageviewer/ImageMessages.h"
#include "controls/imageviewer/ImageTools.h"
#include "controls/imageviewer/ImgRender.h"
#include "frame/pages/DocumentView.h"
#include "toolkit/framework/Workflow.h"

class CMiniImageFrame;
class CQvZoneTracker;

class CImageView : public CDocumentView<CImageView, CScrollView> {
    DECLARE_DYNCREATE(CImageView)
public:
    CImageView();
    ~CImageView() override;

    // ---- ImageView.cpp, ImageViewEvents.cpp: the document ----
    virtual void SetHollowmere(HM::IP<HM::IHollowmere> pHollowmere); // attaches; an empty handle detaches
    HM::IP<HM::IPage> GetActivePage() const { return m_pPage; }      // the one that is shown, or empty

    // ---- ImageView.cpp: switches of the control ----
    BOOL m_bMenuVisible = TRUE; // whether there is a context menu
    BOOL m_bPrintDialog = TRUE;
    void EnableChange(BOOL bEnable); // of zones; FALSE ends work on table lines and on the reading order
    void EnableCreate(BOOL bEnable); // drawing and deleting zones; FALSE deselects a drawing tool
    void EnableProgress(BOOL bEnable);
    void EnableOverview(BOOL bEnable);
    BOOL IsChangeEnabled() const { return m_bEnableChange; }
    BOOL IsCreateEnabled() const { return m_bEnableCreate; }
    BOOL IsProgressEnabled() const { return m_bProgressVisible; }
    BOOL IsOverviewEnabled() const { return m_bOverviewVisible; }

    // ---- ImageViewMenu.cpp ----
    // What a group holds in the context menu. FALSE when `iGroup` is no group.
    BOOL SetMenuGroup(int iGroup, const CCommandItems& items);

    // ---- ImageViewScroll.cpp: coordinates and scrolling ----
    CRect& ViewDPToLP(CRect& rect) const; // client to view pixels, in place
    CPoint& ViewDPToLP(CPoint& point) const;
    CRect& ViewLPToDP(CRect& rect) const; // and back
    CPoint& ViewLPToDP(CPoint& point) const;
    static void ScalePointFromTwips(CPoint& point, int dpiX, int dpiY, double zoom); // see ZoneHandler.h
    void GetScrollRange(int bar, int* min, int* max);
    // `total` is the size of the scaled image. A direction that the zoom fits never scrolls.
    void SetScrollSizes(int mapMode, SIZE total, const SIZE& page = sizeDefault,
                        const SIZE& line = sizeDefault);
    BOOL OnScrollBy(CSize amount, BOOL doScroll = TRUE) override;
    void MovePixels(CSize by); // what stays in sight; the rest will be painted
    void UpdateScaling();      // after a change of factor, image or size, with the scroll bars
    void ReloadTexts();        // after the language has changed
    void UpdateOverview();     // after the view shows another part

    // ---- ImageViewPaint.cpp ----
    // Also tells the frame that the states of commands may have changed. Null means the whole view.
    void InvalidateView(const RECT* rect = nullptr, BOOL erase = TRUE);
    void OnDraw(CDC* pDC) override;

    // ---- ImageViewPrint.cpp ----
    BOOL IsPrintingEnabled();
    // With `bForceRange` those pages, counted from 0 and also backwards, without the dialog.
    void PrintImage(BOOL bForceRange, int nFromPage, int nToPage);
    void OnPrepareDC(CDC* pDC, CPrintInfo* pInfo = nullptr) override;
    BOOL OnPreparePrinting(CPrintInfo* pInfo) override;
    void OnPrint(CDC* pDC, CPrintInfo* pInfo) override;

    // ---- ImageViewZones.cpp: the active zone and the selection ----
    void SetCurrentZone(LONG lID);           // by its position on the page; it alone is selected then
    void SetHighlightRect(RECT rcHighLight); // in pixels of the image; scrolls there

    // ---- ImageViewZoneProps.cpp ----
    LONG GetCurrentZone(); // position of the active zone on the page, -1 without one
    enum {
        DOCLEVEL,      // what only needs an image
        WORKFLOWLEVEL, // what starts or continues a workflow
        ZONELEVEL      // changes of zones and image
    };
    // Whether the actions of that level are allowed now.
    BOOL GetSecurityLevel(int eLevel);

    CImgRender m_render;

    // ---- ImageView.cpp, ImageViewPaint.cpp: the window ----
    BOOL OnCmdMsg(UINT nID, int nCode, void* pExtra, AFX_CMDHANDLERINFO* pHandlerInfo) override;
    BOOL Create(LPCWSTR className, LPCWSTR windowName, DWORD style, const RECT& rect, CWnd* parent, UINT id,
                CCreateContext* context = nullptr) override;

protected:
    DECLARE_MESSAGE_MAP()

private:
    friend class CMiniImageFrame; // clears m_pOverview at its end

    using Zone = HM::IP<HM::IZone>;

    // ---- ImageViewPaint.cpp: life of the window, painting, help ----
    afx_msg int OnCreate(LPCREATESTRUCT pCreate);
    afx_msg void OnDestroy();
    afx_msg void OnSize(UINT nType, int cx, int cy);
    afx_msg void OnTimer(UINT_PTR nIDEvent);
    afx_msg void OnSetFocus(CWnd* pOldWnd);
    afx_msg void OnKillFocus(CWnd* pNewWnd);
    afx_msg void OnPaint();
    afx_msg LRESULT OnPrintClient(WPARAM wParam, LPARAM lParam);
    afx_msg BOOL OnEraseBkgnd(CDC* pDC);
    void UpdateCommandStates(); // of menus and tool bars
    void DrawBackground(CDC* pDC, const CRect& part);
    void DrawPage(CDC* pDC, const CRect& part);
    afx_msg LRESULT OnHelpHitTest(WPARAM wParam, LPARAM lParam);
    afx_msg BOOL OnHelpInfo(HELPINFO* pHelpInfo);

    // ---- ImageViewScroll.cpp ----
    CSize GetViewOrigin() const; // where the image's corner lies in client coordinates
    bool CanScroll(int bar) const;
    int GetScrollEnd(int bar);
    double GetScrollPlace(int bar); // from 0, the beginning, to 1
    void SetScrollPlace(int bar, double place);
    int GetHeightWith(int nScaleFactor) const; // of the scaled image

    // ---- ImageView.cpp: what is shown ----
    void RegisterEvents();
    void ReleaseEvents();
    void ShowPage(HM::IP<HM::IPage> page, int nIndex);
    void ReloadImage(int nIndex);

    // ---- ImageViewEvents.cpp ----
    static const __event_info_class<CImageView> m_eventTable[];
    void OnNewDocument(const Event& event);
    void OnLoadDocument(const Event& event);
    void OnCloseDocument(const Event& event);
    void OnNewPage(const Event& event);
    void OnRemovePage(const Event& event);
    void OnRemovePages(const Event& event);
    void OnActPChanged(const Event& event);
    void OnPStateChanged(const Event& event);
    void OnPImageChanged(const Event& event);
    void OnImgPreProc(const Event& event);
    void OnZonesChanging(const Event& event);
    void OnZonesChanged(const Event& event);
    // Tells the control. `zoneId` is the zone's own id, -1 for none; `code` and `value` see ImageMessages.h.
    void FireNotify(LONG zoneId, UINT code, LONG value);

    // ---- ImageViewMarks.cpp: where the text editor works, inverted on the image ----
    void OnTecDrawRect(const Event& event);
    void OnTecDrawPos(const Event& event);
    // Both erase the previous mark; an empty one draws nothing.
    void OnTecDrawRect(CDC* pDC, const RECT& rcTwips);
    void OnTecDrawPos(CDC* pDC, const POINT& ptTwips);

    // ---- ImageViewWorkflow.cpp ----
    void OnUTEnter(const Event& event);
    void OnUTLeave(const Event& event);
    void OnWFBegin(const Event& event);
    void OnWFEnd(const Event& event);
    void OnWFAOPBegin(const Event& event);
    void OnWFAOPEnd(const Event& event);
    void OnOCRProgress(const Event& event);
    void OnRTPFProgressBegin(const Event& event);
    void OnRTPFProgress(const Event& event);
    void OnRTPFProgressEnd(const Event& event);
    void OnIPPTemplate(const Event& event);
    afx_msg void OnPageReady();
    afx_msg void OnDocReady();
    afx_msg void OnImagePreprocess();
    void ExecuteRecognize(); // asks first when the page has been recognised already
    void ExecutePreprocess();

    int AskUser(UINT nText, UINT nType); // a message box with the viewer's own caption

    // ---- ImageViewPrint.cpp ---- Pages count from 1. FALSE when the job couldn't start; one that ends early
    // is not reported.
    UINT RunPrintJob(CPrintInfo& info, const std::vector<UINT>& pages, const CString& file);
    bool PrintPage(CDC& printer, CPrintInfo& info);

    // ---- ImageViewZones.cpp ----
    void SetCurrentZone(Zone zone); // the active one
    void RemoveSelection();
    void AddZoneToSelection(Zone zone);
    void RemoveZoneFromSelection(Zone zone);
    // What lies under a client point: the zone's state, with ZS_RECOMMENDED for a recommended one, and what
    // there is to grab, as in CHLEShapeTracker::HitTest.
    Zone HitTest(CPoint point, LONG* state, int* handle = nullptr);
    // Both in view pixels. A type of 0 is that of the tool.
    void ChangeZoneShape(CRect* rect, LONG eNewType, BOOL bAutoDetectCells);
    HRESULT CreateZone(const RECT& rcTwips, LONG lType, BOOL bAutoDetectCells);
    void ChangeZoneShape(Zone zone, const LLEShape& shape);
    void NewTableLine(Zone zone, HM::GridModParams* params);
    void MoveTableLine(Zone zone, HM::GridModParams* params);
    void DeleteTableLine(Zone zone, HM::GridModParams* params);
    void DeleteAllTableLine(Zone zone);
    afx_msg void OnZoneDelete();
    afx_msg void OnUpdateZoneDelete(CCmdUI* pCmdUI);
    void FinishZoneOrder(); // gives the page the order that was clicked

    // All changes of zones go through here: `edit(editor)` returns an HRESULT, which is passed on. If it says
    // that the page now needs recognition, the control is asked to start that. E_FAIL without a page.
    template <class Edit>
    HRESULT EditZones(Edit edit) {
        HM::IP<HM::IZoneEditor> editor;
        if (!m_pPage || FAILED(m_pPage->GetZoneEditor(editor.Out())))
            return E_FAIL;
        const HRESULT result = edit(editor);
        if (NeedsRecognition(result))
            ExecuteRecognize();
        return result;
    }
    static bool NeedsRecognition(HRESULT result) {
        return LOWORD(result) == LOWORD(HM::HM_E_PAGENOTRECOGNISED);
    }
    static bool IsRefused(HRESULT result) { return LOWORD(result) == LOWORD(HM::HM_E_ZONEREFUSED); }

    // ---- ImageViewMouse.cpp ----
    struct CPressed { // what lies under the pointer; recommended zones don't count as zones
        Zone zone;
        LONG lType = 0, lState = 0;
        int nHandle = -1;       // see HitTest; also of a recommended zone
        bool bOnHandle = false; // one that changes the shape
        bool IsTable() const { return lType == HM::ZT_TABLE; }
        bool IsLockedTable() const { return IsTable() && (lState & HM::ZS_LOCKED); }
    };
    CPressed LookAt(CPoint point);
    void ActivateZoneAt(CPoint ptScreen);
    void SetUpTracker(CQvZoneTracker& tracker, const Zone& zone = {}) const;
    void SetUpReshaping(CQvZoneTracker& tracker,
                        const Zone& zone) const;              // it snaps and keeps off other zones
    bool SelectPressed(const CPressed& pressed, bool bShift); // false: the press did nothing else
    void WorkWithTool(const CPressed& pressed, UINT nFlags, CPoint point);
    void ReshapeZone(const CPressed& pressed);
    void MoveZone(const Zone& zone);
    void WorkOnTable(const CPressed& pressed, UINT nFlags, CPoint point);
    void SelectInRectangle(CPoint point);
    void DrawZone(CPoint point);
    static constexpr UINT_PTR HOVER_TIMER = 7; // fires when the pointer has stopped moving
    bool CanPan() const;
    void Pan(CPoint point);
    void HoverOver(const Zone& zone, LONG lState); // as HitTest has found it
    void SetHoverZone(Zone zone);
    void LookAgain();
    afx_msg void OnLButtonDown(UINT nFlags, CPoint point);
    afx_msg void OnLButtonUp(UINT nFlags, CPoint point);
    afx_msg void OnLButtonDblClk(UINT nFlags, CPoint point);
    afx_msg void OnMouseMove(UINT nFlags, CPoint point);
    afx_msg BOOL OnSetCursor(CWnd* pWnd, UINT nHitTest, UINT message);
    afx_msg void OnKeyDown(UINT nChar, UINT nRepCnt, UINT nFlags);
    afx_msg void OnKeyUp(UINT nChar, UINT nRepCnt, UINT nFlags);
    BOOL IsMousePointUnderImgView();
    afx_msg void OnDrw(UINT iCmd); // chooses a tool

    // ---- ImageViewZoneProps.cpp: commands on the kind and the properties of zones ----
    struct ZoneProperties { // bits of HM::ZT_…, ZS_… and so on
        LONG lType = 0, lState = 0, lContent = 0, lBorder = 0, lGrid = 0, lFilling = 0, lRecmodule = 0;
    };
    // Of that zone. With an empty handle all that the selected zones have together.
    ZoneProperties GetZoneProperties(const Zone& zone) const;
    LONG GetZonePosition(LONG zoneId) const; // on the page; -1: it isn't there
    bool CanChangeZones() { return m_bEnableChange && GetSecurityLevel(ZONELEVEL); }
    bool CanBecomeTables() const; // the selected zones
    afx_msg void OnZoneType(UINT iCmd);
    afx_msg void OnZoneCnt(UINT iCmd);
    afx_msg void OnFillingMethod(UINT iCmd);
    afx_msg void OnRecModule(UINT iCmd);
    afx_msg void OnTGrid(UINT iCmd);
    afx_msg void OnTBorder(UINT iCmd);
    afx_msg void OnTbl(UINT iCmd);
    afx_msg void OnFAZ(UINT iCmd);
    afx_msg void OnUpdateZoneType(CCmdUI* pCmdUI);
    afx_msg void OnUpdateZoneCnt(CCmdUI* pCmdUI);
    afx_msg void OnUpdateFillingMethod(CCmdUI* pCmdUI);
    afx_msg void OnUpdateRecModule(CCmdUI* pCmdUI);
    afx_msg void OnUpdateTGrid(CCmdUI* pCmdUI);
    afx_msg void OnUpdateTBorder(CCmdUI* pCmdUI);
    void UpdateTableLines(CCmdUI* pCmdUI, LONG ZoneProperties::*style);
    afx_msg void OnUpdateTbl(CCmdUI* pCmdUI);
    afx_msg void OnUpdateFAZ(CCmdUI* pCmdUI);
    afx_msg void OnUpdateDrw(CCmdUI* pCmdUI);

    // ---- ImageViewCommands.cpp: commands on the page as a whole, with their states ----
    afx_msg void OnGoto(UINT iCmd);
    afx_msg void OnZoom(UINT iCmd);
    afx_msg void OnZoomInOut(UINT iCmd);
    int GetScale(BOOL bUp); // the factor of the next zoom step, 0 when there is none
    afx_msg void OnRotate(UINT iCmd);
    afx_msg void OnOverview();
    afx_msg void OnProcessCommands();
    afx_msg void OnCollectCommands();
    afx_msg void OnZoneSelAll();
    afx_msg void OnZoneDeleteAll();
    afx_msg void OnEditUndo();
    afx_msg void OnEditRedo();
    afx_msg void OnFilePrint();
    afx_msg void OnFilePrintRange();
    afx_msg void OnUpdateGoto(CCmdUI* pCmdUI);
    afx_msg void OnUpdateZoom(CCmdUI* pCmdUI);
    afx_msg void OnUpdateZoomInOut(CCmdUI* pCmdUI);
    afx_msg void OnUpdateRotate(CCmdUI* pCmdUI);
    afx_msg void OnUpdateOverview(CCmdUI* pCmdUI);
    afx_msg void OnUpdateProcessCommands(CCmdUI* pCmdUI);
    afx_msg void OnUpdateCollectCommands(CCmdUI* pCmdUI);
    afx_msg void OnUpdateZoneDeleteAll(CCmdUI* pCmdUI);
    afx_msg void OnUpdateZoneSelAll(CCmdUI* pCmdUI);
    // The item says what would be undone or redone.
    void UpdateUndo(CCmdUI* pCmdUI, HRESULT (HM::IZoneEditor::*getState)(BOOL*, LONG*), bool redo);
    afx_msg void OnUpdateEditUndo(CCmdUI* pCmdUI);
    afx_msg void OnUpdateEditRedo(CCmdUI* pCmdUI);
    afx_msg void OnUpdateFilePrint(CCmdUI* pCmdUI);
    afx_msg void OnUpdateImagePreprocess(CCmdUI* pCmdUI);
    afx_msg void OnUpdatePageReady(CCmdUI* pCmdUI);
    afx_msg void OnUpdateDocReady(CCmdUI* pCmdUI);

    // ---- ImageViewMenu.cpp ----
    afx_msg void OnContextMenu(CWnd* pWnd, CPoint point);

    HM::IP<HM::IPage> m_pPage;
    HM::IP<HM::IWFActivity> m_pWFStep; // of the workflow's task in which the user works here

    CRect m_rcHighlight; // in pixels of the image
    Zone m_pActiveZone;
    std::vector<Zone> m_vecZoneOrder; // clicked with the tool for the reading order
    int m_nMode = TOOL_SELECT;
    int m_nTableTool = GRID_DELETE;     // for TOOL_GRID
    CPoint m_ptLButtonDown;             // in client pixels
    bool m_bDeselect = false;           // the release deselects the active zone, unless it was dragged
    std::optional<CPoint> m_ptDblClick; // in view pixels; waits for the zones that the page recommends
    BOOL m_bEnableChange = TRUE;
    BOOL m_bEnableCreate = TRUE;

    CMiniImageFrame* m_pOverview = nullptr; // lives as long as the window
    BOOL m_bOverviewVisible = FALSE;
    BOOL m_bCoarse = FALSE; // the image in the window, until its pixels are unpacked

    BOOL m_bProgressVisible = TRUE;
    int m_nLastProgress = 0;   // in per cent
    BOOL m_bFreshPage = FALSE; // the next step of progress repaints only what it adds

    CPoint m_ptEditorCaret; // the marks of the text editor that are drawn now, in twips
    CRect m_rcEditor;

    bool m_bScaling = false; // scroll bars appear and disappear while the scaling is computed

    CCommandGroups m_menuGroups{ID_IVC_GRP_FIRST, IMAGE_GROUP_COUNT};
};
