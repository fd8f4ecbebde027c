// The editing view: shows the open page of one engine document and turns keys, mouse and commands into the
// engine's commands. It doesn't know where pages come from; a derived view tells it through the hooks.
// Each group of members names the file of its bodies.
//
// Dialogs, hooks and the message pump before some commands may destroy the window. Inside a message the
// object stays valid (CLifeGuard); callers from elsewhere make their own guard.
#pragma once

#include "editor/view/HLEViewTypes.h"
#include "editor/view/LLEDocumentEx.h"
#include "frame/control/ModalNotice.h"
#include "frame/control/RegisteredNames.h"
#include "frame/text/HLEGlobals.h"
#include "frame/tracking/HLEShapeTracker.h"
#include "platform/mfc/Sync.h"
#include "platform/mfc/View.h"

#include <memory>
#include <optional>
#include <vector>

class CHLEAltCode;
class CHLEDropTarget;
class CHLEFormEditor;
class CHLEFrame;
class CHLELayoutEditor;
class CHLEPrintJob;
class CHLESearch;
class CHLESpeech;
class CHLEUnicodeMenu;
class CHLEZoneManager;
class ITTSManager;

extern BOOL g_bOvertype; // of all views: typed characters replace those behind the caret

// Appends the items of the resource's first popup. FALSE without a menu or without that resource.
BOOL HLEAppendMenuResource(CMenu* pMenu, UINT nResourceID, BOOL bSeparator);

class CHLEView : public CScrollView, public CImgViewFollower {
    DECLARE_DYNCREATE(CHLEView)
public:
    class CReadOnlyStateHelper;
    class CSaveStateHelper;
    class CUndoGroup;

    CHLEView();
    ~CHLEView() override;

    // ---- hooks (HLEViewHooks.cpp, unless the default is the work of one of the groups below) ----

    virtual void SetShowNonprChars(BOOL bShow);
    virtual void SetShowMarkers(BOOL bShow);
    virtual void SetHeaderFooterVisible(BOOL bShow);
    virtual void SetWordWrap(BOOL bWrap);
    virtual void SetMarkNonDictWords(BOOL bMark);
    virtual void SetHiliteFormFields(BOOL bShow);
    virtual void SetReadOnly(BOOL bReadOnly);

    // With `bSave` the engine closes, and the last page can still be drawn; without, it destroys.
    virtual void CloseDocument(BOOL bSave);
    virtual BOOL OpenPage(HLEPAGE page, int nPageIndex);
    virtual BOOL OpenPage(int nEngineIndex);
    virtual void ClosePage(BOOL bSave);
    virtual HLEPAGE GetPage(int nPageIndex) { return nPageIndex; } // each needs its ReleasePage
    virtual void ReleasePage(HLEPAGE page) {}
    virtual _LS_OBJID GetPageID(HLEPAGE page);
    virtual int GetPageCount();
    virtual int GetViewingPageIndex() { return GetOpenedPageIndex(); }
    virtual void OnPageClosing();
    virtual BOOL CanSwitchPage() { return TRUE; }
    virtual void SwitchToPage(int nPageIndex);
    // Before a search or a print job leaves the open page. `nPage` -1: all. FALSE: cancelled.
    virtual BOOL FinishUnprocessedPages(int nPage, HLEProgressCallback pfnProgress, void* pContext) {
        return TRUE;
    }
    virtual void OnBookmarkPage(int nPage) {}

    virtual BOOL IsPrintingEnabled() { return IsPageReady(); }
    virtual BOOL Undo();
    virtual BOOL Redo();
    virtual BOOL IsFindReplaceEnabled() { return IsEditingAllowed(); }
    virtual BOOL EditPicture() { return FALSE; }
    virtual CString GetImageEditorName() { return {}; }

    virtual void OnStatisticsChanged() {} // may come under the view's lock
    virtual void OnChangePageModifiedFlag(int nPage, BOOL bModified) {}
    virtual void OnChangeImageModifiedFlag(int nPage, BOOL bModified) {}
    virtual void OnChangeModifiedFlag(BOOL bModified) {}
    virtual void OnSelectionChanged(int nOldType, int nNewType) { m_bSelectionChanged = TRUE; }
    virtual void OnWordSelected() {}
    virtual void OnEscapePressed();
    virtual void SpeakMovement(int nMove, const LLEObject& after, const LLEObject& before, BOOL bExtend);
    virtual void SpeakCharacter(WCHAR character);
    // For the editor's dialogs. `data`: a topic, or the address of a table of control ids and topics.
    virtual void OnHelpMsg(HWND hWnd, UINT nCommand, DWORD_PTR data) {}
    virtual BOOL IsHelpAvailable() { return TRUE; }
    virtual void OnDocLayerModified() {}
    virtual void OnSuspectWordCountChanged(int nCount) {} // may come under the view's lock
    virtual void OnWordsAccepted() {}                     // by the person, who will want to keep that
    virtual BOOL OnTrackPopupMenu(CMenu* pMenu, UINT nFlags, int x, int y, CWnd* pOwner, LPCRECT pRect);
    virtual void OnViewFormatChanged() {}
    virtual BOOL OpenHyperlink(LPCWSTR pszTarget);

    virtual BOOL IsAddToUserDictionaryEnabled() { return FALSE; }
    virtual BOOL AddToUserDictionary(LPCWSTR pszWord) { return FALSE; }
    virtual void OnWordNotAdded() {} // though the menu offered it
    virtual BOOL IsSkillgraftEnabled() { return FALSE; }
    virtual void OnTestToolCommand() {}
    virtual BOOL IsTestToolCommandEnabled() { return FALSE; }
    virtual BOOL IsTextToSpeechChangingEnabled() { return GetSpeechManager() != nullptr; }

    virtual void SetShowReadingOrder(BOOL bShow);
    virtual BOOL IsLayoutCommandEnabled(UINT nID);
    virtual BOOL IsFormCommandEnabled(UINT nID);
    // FollowPositionInImgView and SetSeletedobjInImgView are those of CImgViewFollower.
    virtual BOOL DrawBackground(CDC* pDC, const CRect& rect) { return FALSE; }
    virtual BOOL DoCommandV(int nCommand, va_list arguments);
    // The view deletes what these return.
    virtual CHLEProgressMeter* CreateFindReplaceProgressMeter() { return nullptr; }
    virtual CHLEProgressMeter* CreatePrintingProgressMeter() { return nullptr; }

    // ---- the engine, state and errors (HLEView.cpp) ----

    LLEDocument& GetLLEDocument() { return m_document; }
    LLESelection* GetSelection() const { return m_pSelection; }
    LLEMoveTo* GetMoveTo() const { return m_pMoveTo; }
    LLEProofing* GetProofing() { return m_document.GetProofingHandler(); }
    LLETrainingDataHandler* GetTrainingDataHandler() const { return m_pTrainingDataHandler; }
    const LLEContext& GetSelectionContext() const { return m_context; } // empty without a page
    void UpdateSelectionContext();
    CHLEFrame* GetFrame() const { return m_pFrame; } // null in a parent of another class

    BOOL IsPageReady() const {
        return m_hWnd && m_document.IsLogicalPageAvailable() && m_document.IsPageOpened();
    }
    BOOL IsEditingAllowed() const { return IsPageReady() && !IsOverlayTracking(); }
    BOOL HasProperty(DWORD dwBit) const { return (m_document.GetProperties().flags & dwBit) != 0; }
    BOOL IsPictureSelected() const { return m_pSelection->GetType() == LLE_SELECTION_PICTURE; }
    int GetTextDirection() const; // LLE_DIRECTION_, at the selection

    void LoadEngineStrings();
    void SetEngineColors(COLORREF clrText, COLORREF clrBackground);

    static int ReportError(int nProcess, LLEException* pException, HWND hOwner);
    // Runs `work`, which returns nothing or a truth value. An exception is reported and gives FALSE.
    template <class Work>
    BOOL Guarded(HLE_PROCESS nProcess, Work work);
    // Runs `show` between MSG_ENTERMODAL and MSG_LEAVEMODAL and returns its result; 0 when the host refuses
    // or the window is gone afterwards.
    template <class Show>
    int ShowModal(Show show);
    // Has all pages finished before a search or print job leaves the open one. Takes the meter over.
    BOOL FinishAllPages(CHLEProgressMeter* pMeter);
    // Passes the progress on to the meter of the CHLEView that `pView` points to.
    static BOOL ProgressCallback(int nPercent, void* pView);

    // ---- documents and pages (HLEViewPages.cpp) ----

    BOOL Open(LPCWSTR pszPath);
    BOOL Open(_LS_OBJID document);
    BOOL OpenPageAt(_LS_OBJID page, int nPageIndex);
    int GetOpenedPageIndex();    // -1: none
    _LS_OBJID GetOpenedPageID(); // tells the page from one that has taken its place; {0, 0}: none
    void ResetViewState(BOOL bSave);
    void OnDocumentOpened();
    void FollowStore(); // shows what another editor or the host has written into the page

    // ---- settings (HLEViewSettings.cpp) ----

    virtual void LoadSettings(LPCWSTR pszSection);
    virtual void SaveSettings(LPCWSTR pszSection);
    void GetDefaultPageGeometry(LLEPageAttr& page);

    // ---- format, zoom, unit (HLEViewFormat.cpp) ----

    int GetViewFormat() const { return m_nViewFormat; }
    void SetViewFormat(int nFormat, BOOL bForce);
    void GetZoom(HLEZoom* pZoom) const; // as the present format understands it
    void SetZoom(const HLEZoom* pZoom, BOOL bForce);
    int GetZoomFactor() const { return m_zoom.nFactor; }
    int GetMeasurementUnit() const { return m_nUnit; } // HLE_UNIT
    void SetMeasurementUnit(int nUnit) { m_nUnit = nUnit; }
    CHLELayoutEditor* GetLayoutEditor() const { return m_pLayoutEditor.get(); } // null in the text formats
    CHLEFormEditor* GetFormEditor() const { return m_pFormEditor.get(); }
    // An overlay editor "tracks" while it is in its order mode.
    BOOL IsLayoutTracking() const;
    BOOL IsFormTracking() const;
    BOOL IsOverlayTracking() const { return IsLayoutTracking() || IsFormTracking(); }

    // ---- drawing and caret (HLEViewDraw.cpp) ----

    void OnDraw(CDC* pDC) override;
    void OnPrepareDC(CDC* pDC, CPrintInfo* pInfo = nullptr) override;
    void GetPageRect(RECT* pRect); // within all that can be scrolled
    void ClientToDoc(POINT* pPoints, int nCount = 1);
    void DocToClient(POINT* pPoints, int nCount = 1);
    void ClientToDoc(RECT* pRect);
    void DocToClient(RECT* pRect);
    void RefreshView();        // after a change of the layout: scroll sizes, context, all of the window
    void RefreshAfterChange(); // the same, with the caret put right
    void RedrawInvalidRect(BOOL bScroll); // only what the engine says has changed, and at once
    void ShowCaret(BOOL bShow);
    void ShowSelection(BOOL bShow, BOOL bRepaint = TRUE);

    // ---- scrolling (HLEViewScroll.cpp) ----

    void UpdateScrollSizes();
    BOOL OnScrollBy(CSize by, BOOL bDoScroll = TRUE) override;
    void ScrollToPosition(int x, int y);
    void EnsureRectVisible(const CRect& rect); // in document coordinates
    void EnsureObjectVisible(const LLEObject& object);
    // From under something that covers a part of the view; both in document coordinates. FALSE: there is no
    // room.
    BOOL ScrollOutFrom(const CRect& rect, const CRect& cover);
    CScrollBar* GetScrollBarCtrl(int nBar) const override;

    // ---- the selection (HLEViewSelection.cpp) ----

    HLE_SELECTED GetSelected() const;
    void GetSelectionRange(LLEObject& begin, LLEObject& end) const { m_pSelection->GetRange(begin, end); }
    void GetSelectionTextRange(int& nBegin, int& nEnd);
    BOOL GetSelectionRect(RECT* pRect); // in document coordinates
    // `beside`: elements that are selected together with that one.
    BOOL SetSelection(LLEObject begin, LLEObject end, BOOL bScroll,
                      const std::vector<_LS_OBJID>& beside = {});
    BOOL SetSelectionByTextPos(int nBegin, int nEnd, BOOL bScroll);
    BOOL MoveSelection(int nMove, BOOL bExtend); // HLE_MOVE
    BOOL SelectAll();
    LLEString GetPageText(); // empty when the engine fails

    // ---- the engine's commands (HLEViewEdit.cpp) ----

    // The one entry for all changes; LLECommands.h has the arguments. It doesn't repaint.
    template <LLEArgument... Arguments>
    BOOL DoCommand(int nCommand, Arguments... arguments) {
        return DoCommandList(nCommand, arguments...);
    }
    // These ask whether the command is enabled, and repaint.
    BOOL SetFontAttr(const LLEFontAttr& font);
    BOOL SetCharFormat(const LLECharFormat& format);
    BOOL SetParaFormat(const LLEParaFormat& format);
    BOOL ApplyParaStyle(const LLEParaStyle& style);
    BOOL ApplyCharStyle(const LLECharStyle& style);
    BOOL SetBorderAttr(const LLEBorderAttr& border);
    BOOL SetRulerGeometry(const LLETableAttr& table);
    BOOL SetCellAlignment(int nAlignment);
    BOOL MergeCells();
    BOOL SplitCells();
    BOOL SetHyperlink(const LLECrossRefAttr& link);
    BOOL RemoveHyperlink();
    BOOL DeleteSelection();
    BOOL AddParaStyle(const LLEParaStyle& style);
    BOOL AddCharStyle(const LLECharStyle& style);
    BOOL ModifyParaStyle(int nStyleID, const LLEParaStyle& style);
    BOOL ModifyCharStyle(int nStyleID, const LLECharStyle& style);
    BOOL InsertChar(UINT nChar, UINT nKeyState);      // LLE_KEYSTATE_ bits
    BOOL ReplaceSelText(LPCWSTR pszText, int nCount); // -1: to its end
    BOOL ApplyMendquill(LPCWSTR pszText);
    BOOL ApplyMendquillToPage();
    BOOL MarkText(int nKind);                      // LLE_MARK_
    BOOL RedactMarkedText(int nWhat);              // LLE_REDACT_
    BOOL RedactMatch(const LLEFindReplace& match); // the selected one, as a whole

    // ---- the format of the selection (HLEViewFormatting.cpp) ----

    BOOL GetSelFontName(CString& strName) const;
    int GetSelFontSize() const; // points; -1: mixed
    BOOL GetSelBold() const;
    BOOL GetSelItalic() const;
    BOOL GetSelUnderline() const;
    BOOL GetSelStrikeThru() const;
    BOOL GetSelSuperscript() const;
    BOOL GetSelSubscript() const;
    COLORREF GetSelColor() const; // all bits set: mixed
    COLORREF GetSelBkColor() const;
    BOOL IsSelAlignment(int nAlignment); // LLE_ALIGN_
    BOOL GetSelBullet();
    BOOL GetSelNumbering();
    int GetSelLeftIndent() const; // twips
    int GetSelHangingIndent() const;
    int GetSelRightIndent() const;

    BOOL SetSelFontName(LPCSTR pszName);
    BOOL SetSelFontSize(int nPoints);
    BOOL SetSelBold(BOOL bOn);
    BOOL SetSelItalic(BOOL bOn);
    BOOL SetSelUnderline(BOOL bOn);
    BOOL SetSelStrikeThru(BOOL bOn);
    BOOL SetSelSuperscript(BOOL bOn);
    BOOL SetSelSubscript(BOOL bOn);
    BOOL SetSelColor(COLORREF color);
    BOOL SetSelBkColor(COLORREF color);
    BOOL SetSelAlignment(int nAlignment);
    BOOL SetSelBullet(BOOL bOn);
    BOOL SetSelNumbering(BOOL bOn);
    BOOL SetSelLeftIndent(int nTwips);
    BOOL SetSelHangingIndent(int nTwips);
    BOOL SetSelRightIndent(int nTwips);

    // From the boxes of the format bar; the view takes the focus back.
    BOOL OnFormatBarFont(const LLEFontAttr& font);
    BOOL OnFormatBarCharFormat(const LLECharFormat& format);
    BOOL OnFormatBarParaStyle(const LLEParaStyle& style);
    BOOL OnFormatBarCharStyle(const LLECharStyle& style);

    // ---- clipboard, drag and drop (HLEViewClipboard.cpp) ----

    BOOL SetClipboardData(UINT nDataID);
    BOOL Copy();
    BOOL Cut();
    BOOL Paste();
    BOOL CanCopy() const;
    BOOL CanCut() const;
    BOOL CanPaste();
    BOOL IsDragDropEnabled() const { return m_pDropTarget != nullptr; }
    void SetDragDropEnabled(BOOL bOn);
    DROPEFFECT OnDragEnter(COleDataObject* pData, DWORD dwKeys, CPoint point) override;
    DROPEFFECT OnDragOver(COleDataObject* pData, DWORD dwKeys, CPoint point) override;
    void OnDragLeave() override;
    BOOL OnDrop(COleDataObject* pData, DROPEFFECT effect, CPoint point) override;

    // ---- find and replace (HLESearch.cpp) ----

    BOOL InitFindReplace(const LLEFindReplace& search, BOOL bContinue);
    void ExitFindReplace();
    BOOL FindReplaceText(LLEFindReplace& search); // one step on one page
    BOOL FindReplace(LLEFindReplace& search);     // selects the next occurrence in the document
    BOOL ReplaceAll(LLEFindReplace& search);

    // ---- proofing (HLEViewProofing.cpp) ----

    BOOL IgnoreSuspectWord(LLERange range, BOOL bAll);
    BOOL AcceptSuspectWord(LLERange range, BOOL bAll); // the same as the person's own decision
    BOOL ChangeSuspectWord(LLERange range, LPCWSTR pszText, BOOL bTrain, BOOL bAll);
    void OnRecheckPage();

    // ---- dialogs (HLEViewDialogs.cpp) ----

    BOOL ShowFindDialog(LLEFindReplace& search, int* pnResult);
    BOOL ShowReplaceDialog(LLEFindReplace& search, int* pnResult);

    // ---- printing (HLEPrintJob.cpp) ----

    BOOL OnPreparePrinting(CPrintInfo* pInfo) override;
    void OnBeginPrinting(CDC* pDC, CPrintInfo* pInfo) override;
    void OnPrint(CDC* pDC, CPrintInfo* pInfo) override; // a failure clears pInfo->m_bContinuePrinting
    void OnEndPrinting(CDC* pDC, CPrintInfo* pInfo) override;
    BOOL IsPrinting() const { return m_pPrintJob != nullptr; }

    // ---- speech (HLEViewSpeech.cpp) ----

    ITTSManager* GetSpeechManager() const; // null without its library
    BOOL IsSpeechMode() const;
    void InitTextToSpeech(BOOL bOn);
    void SpeakText(LPCWSTR pszText, int nLength); // switches speech on
    void SpeakPage();
    void StopSpeaking();

    // ---- zone validation (HLEZoneManager.cpp) ----

    BOOL IsZoneValidationMode() const;
    void SetZoneValidationMode(BOOL bOn);
    CHLEZoneManager* GetZoneManager() const { return m_pZoneManager.get(); } // null outside that mode

    // ---- the window ----

    BOOL PreCreateWindow(CREATESTRUCT& create) override;
    void OnInitialUpdate() override;
    void OnActivateView(BOOL bActivate, CView* pActive, CView* pFormer) override;
    BOOL OnCmdMsg(UINT nID, int nCode, void* pExtra, AFX_CMDHANDLERINFO* pInfo) override;
    INT_PTR OnToolHitTest(CPoint point, TOOLINFO* pInfo) const override;
    void TakeFocus();

    // ---- values that owners and tools read and write ----

    CCriticalSection m_lock; // around the engine's opening, closing, drawing and updating
    UINT m_nSettingsMask = HLE_SETTINGS_ALL;
    CSize m_dpi;                      // of the screen; known once a document is open
    BOOL m_bShowReadingOrder = FALSE; // written by SetShowReadingOrder
    // A search asks at the document's ends and reports its result, as does undoing Replace All.
    BOOL m_bFindMessages = TRUE;
    int m_nUILanguage = 0; // chooses the first voice
    CRect m_rectOutline;   // where the outline dialog stood last
    CDC m_dcPrinter;       // what the engine measures with; empty without a printer
    std::unique_ptr<CHLEProgressMeter> m_pProgressMeter; // while FinishUnprocessedPages runs

protected:
    afx_msg int OnCreate(LPCREATESTRUCT pCreate);
    afx_msg void OnDestroy();
    afx_msg void OnSize(UINT nType, int cx, int cy);
    afx_msg BOOL OnEraseBkgnd(CDC* pDC);
    afx_msg BOOL OnSetCursor(CWnd* pWnd, UINT nHitTest, UINT nMessage);
    afx_msg UINT OnGetDlgCode();
    afx_msg void OnSetFocus(CWnd* pFormer);
    afx_msg void OnKillFocus(CWnd* pNext);
    afx_msg void OnKeyDown(UINT nKey, UINT nRepeat, UINT nFlags);
    afx_msg void OnKeyUp(UINT nKey, UINT nRepeat, UINT nFlags);
    afx_msg void OnSysKeyDown(UINT nKey, UINT nRepeat, UINT nFlags);
    afx_msg void OnChar(UINT nChar, UINT nRepeat, UINT nFlags);
    afx_msg void OnLButtonDown(UINT nFlags, CPoint point);
    afx_msg void OnLButtonDblClk(UINT nFlags, CPoint point);
    afx_msg void OnRButtonUp(UINT nFlags, CPoint point);
    afx_msg void OnMouseLeave();
    afx_msg void OnContextMenu(CWnd* pWnd, CPoint point);
    afx_msg LRESULT OnIdleUpdateCmdUI(WPARAM wParam, LPARAM lParam);
    afx_msg LRESULT OnDelayedUpdate(WPARAM nWhat, LPARAM lParam);
    afx_msg LRESULT OnShowMarkers(WPARAM bShow, LPARAM lParam);
    afx_msg LRESULT OnPrinterChanged(WPARAM wParam, LPARAM lParam);
    afx_msg LRESULT OnInputLanguageChanged(WPARAM nCharset, LPARAM layout);
    afx_msg LRESULT OnGetText(WPARAM nSize, LPARAM buffer);
    afx_msg LRESULT OnGetTextLength(WPARAM wParam, LPARAM lParam);
    afx_msg void OnFormatBarReturn(NMHDR* pHeader, LRESULT* pResult);
    // These two look the command up in the table of HLEViewCommands.cpp.
    afx_msg BOOL OnEditorCommand(UINT nID);
    afx_msg void OnUpdateEditorCommand(CCmdUI* pCmdUI);
    DECLARE_MESSAGE_MAP()

    LLEDocumentEx m_document;
    LLESelection* const m_pSelection;
    LLEMoveTo* const m_pMoveTo;
    LLETrainingDataHandler* const m_pTrainingDataHandler;
    LLEContext m_context;
    CHLEFrame* m_pFrame = nullptr;

    int m_nViewFormat = HLE_VIEW_DEFAULT;
    HLEZoom m_zoom;
    int m_nUnit;
    BOOL m_bActive = FALSE;
    BOOL m_bSelectionChanged = FALSE; // since the last idle update
    int m_nMarkMode = LLE_MARK_NONE;  // what the mouse marks with
    BOOL m_bRedrawView = TRUE;        // whether the window is drawing; nested redraw locks share it
    class CScrollBarLock;

private:
    friend class CHLEViewCommands;

    BOOL ReportCaughtException(HLE_PROCESS nProcess); // inside a catch block; returns FALSE
    void CheckSuspectWordCount();
    template <class Opener>
    BOOL OpenDocumentWith(Opener open);
    template <class Opener>
    BOOL OpenPageWith(Opener open);
    BOOL ChangeProperty(DWORD dwBit, BOOL bOn); // FALSE: it was so already
    void LoadForcedFont(LPCWSTR pszSection);
    int GetFitFactor(int nZoomType);
    void CreateOverlayEditors();
    void DropOverlayEditors();
    void UpdateOverlayShapes();
    void PostFrameUpdate();

    static int GetTextMargin(); // beside the text; on the left it doesn't scroll
    static int GetPageMargin(); // around the faithful page
    BOOL IsTextView() const { return m_nViewFormat != HLE_VIEW_FACSIVIEW; }
    CPoint GetOrigin();    // of the document, in client coordinates
    CRect GetViewRect();   // the client area in document coordinates
    CRect GetFixedStrip(); // in client coordinates; empty unless a text format is scrolled sideways
    void DrawPage(CDC* pDC, CRect clip);
    void DrawSurroundings(CDC* pDC, const CRect& clip);
    void RepaintInvalidRect();
    HCURSOR GetCursorAt(CPoint ptDoc);
    int GetTextViewWidth(const CRect& page, int nClientWidth);
    CPoint ClampScrollPosition(CPoint position);
    void ScrollContents(CPoint position);

    BOOL KeepInActiveZone(LLEObject& object) const;
    BOOL MoveCursor(int nMove, BOOL bExtend, LLEObject& anchor, LLEObject& cursor);
    int GetRememberedColumn(const LLEObject& cursor, int nDirection);
    BOOL IsInCell(const LLEObject& object) const;
    std::optional<int> GetMoveOfKey(UINT nKey, BOOL bShift, BOOL bControl) const;
    void SelectNothing();
    void SelectClicked(const LLEObject& begin, const LLEObject& end, BOOL bScroll);
    void PutHandlesRight();
    BOOL Erase();
    BOOL CanClear();
    void Clear();

    BOOL OfferDragToOverlays(CPoint ptDoc);
    BOOL OfferClickToOverlays(CPoint ptDoc, UINT nMessage);
    void DragTableBorder(const LLEObject& border);
    BOOL DragSelection(CPoint ptDoc);
    BOOL IsPictureMoved(DROPEFFECT effect) const;
    CSize GetDragOffset(CPoint point);
    LLEObject TrackSelection(const LLEObject& anchor, LLEObject cursor, CPoint point);
    void MarkAndCollapse(const LLEObject& onto);
    void FollowHyperlink();

    BOOL DoCommandList(int nCommand, ...);
    BOOL PumpAndCheck(int nCommand);
    template <class Redact>
    BOOL RedactInOneStep(Redact redact);
    template <class... Arguments>
    BOOL RunAndRefresh(int nCommand, Arguments... arguments);
    BOOL ShowTypedText();
    BOOL UndoOrRedo(int nCommand);
    void ReportPagesLeftOut() const;
    BOOL SetSelStyle(int nStyleBit, BOOL bOn);
    BOOL SetSelIndents(int nValue, void (*pfnChange)(LLEParaFormat&, int));
    BOOL DeleteSelectionAs(int nLabel);
    BOOL CanCopy(int nSelectionTypes) const;

    BOOL FillSuggestionMenu(CHLEUnicodeMenu& menu, CPoint ptDoc);
    void FillContextMenu(CMenu& menu, CPoint ptDoc);
    void OnSuggestionCommand(UINT nID);
    void AddSuspectWordToDictionary(LLERange range);
    void OnSpeechCommand(UINT nID);
    void SpeakBetween(const LLEObject& one, const LLEObject& other);
    void SpeakLine();
    void ShowSpeechSettings();

    BOOL m_bRedrawHorzBar = TRUE, m_bRedrawVertBar = TRUE; // as m_bRedrawView
    BOOL m_bWordWrap = TRUE;                               // the choice; plain text never wraps
    CString m_strPlainTextFont;                            // once one was chosen
    std::optional<int> m_nColumn;                          // kept while the caret moves up and down
    std::vector<_LS_OBJID> m_aroundCaret; // the text box and all that hold it, while text is selected
    CPoint m_ptLastPress;                 // in client coordinates
    BOOL m_bSelectionAnnounced = TRUE;    // the control knows of the present selection
    int m_nDocLayerModifyCount = 0;
    int m_nSuspectWordCount = 0;
    BOOL m_bFullProofingUpdate = FALSE;
    std::optional<CPoint> m_dragStart; // in document coordinates, while a drag that began here is running
    BOOL m_bDroppedHere = FALSE;

    const std::unique_ptr<CHLEAltCode> m_pAltCode;
    const std::unique_ptr<CHLESearch> m_pSearch;
    const std::unique_ptr<CHLESpeech> m_pSpeech;
    std::unique_ptr<CHLEDropTarget> m_pDropTarget;
    std::unique_ptr<CHLEPrintJob> m_pPrintJob;
    std::unique_ptr<CHLEZoneManager> m_pZoneManager;
    struct Suggestions {
        LLERange word;
        std::vector<CString> texts;
    };
    std::optional<Suggestions> m_suggestions; // of the last context menu
    // Only in the page-faithful format. Shared, so that an editor outlives a page that closes under its
    // dialog or drag.
    std::shared_ptr<CHLELayoutEditor> m_pLayoutEditor;
    std::shared_ptr<CHLEFormEditor> m_pFormEditor;
};

// Gives the view a read-only state to the end of the scope. Does nothing for null.
class CHLEView::CReadOnlyStateHelper {
public:
    CReadOnlyStateHelper(CHLEView* pView, BOOL bReadOnly);
    virtual ~CReadOnlyStateHelper();
    CReadOnlyStateHelper(const CReadOnlyStateHelper&) = delete;
    CReadOnlyStateHelper& operator=(const CReadOnlyStateHelper&) = delete;

private:
    CHLEView* const m_pView;
    const BOOL m_bFormer;
};

// Carries zoom and marks over the closing and reopening of pages; also the selection and the scroll
// position, if the same page is open at the end. Does nothing for null, or once the view's window is gone.
class CHLEView::CSaveStateHelper {
public:
    explicit CSaveStateHelper(CHLEView* pView);
    virtual ~CSaveStateHelper();
    CSaveStateHelper(const CSaveStateHelper&) = delete;
    CSaveStateHelper& operator=(const CSaveStateHelper&) = delete;

    int GetPageIndex() const { return m_nPageIndex; } // -1: no page was open

private:
    CHLEView* const m_pView;
    const HWND m_hView;
    int m_nPageIndex = -1;
    LLEObject m_begin, m_end;
    CPoint m_ptScroll;
    HLEZoom m_zoom;
    BOOL m_bNonprChars = FALSE, m_bMarkers = FALSE;
};

// Makes the commands within its scope one undo step. The group is closed however the scope is left.
class CHLEView::CUndoGroup {
public:
    CUndoGroup(CHLEView* pView, int nLabel, int nFlag = LLE_GROUP_PLAIN)
        : m_pView(pView), m_bOpen(pView->DoCommand(LLC_BEGIN, nLabel, nFlag)) {}
    ~CUndoGroup() { End(); }
    CUndoGroup(const CUndoGroup&) = delete;
    CUndoGroup& operator=(const CUndoGroup&) = delete;

    BOOL IsOpen() const { return m_bOpen; }
    BOOL End() { return std::exchange(m_bOpen, FALSE) && m_pView->DoCommand(LLC_END); }

private:
    CHLEView* const m_pView;
    BOOL m_bOpen;
};

template <class Work>
BOOL CHLEView::Guarded(HLE_PROCESS nProcess, Work work) {
    try {
        if constexpr (std::is_void_v<decltype(work())>)
            return work(), TRUE;
        else
            return work() != 0;
    } catch (...) {
        return ReportCaughtException(nProcess);
    }
}

template <class Show>
int CHLEView::ShowModal(Show show) {
    const CLifeGuard guard(this);
    int nResult = 0;
    if (const CModalNotice notice(m_hWnd, {MSG_ENTERMODAL, MSG_LEAVEMODAL}); notice.IsAllowed())
        nResult = int(show());
    return guard.IsAlive() ? nResult : 0;
}

// Both scroll bars are drawn once, at the end of the outermost of these scopes.
class CHLEView::CScrollBarLock {
public:
    explicit CScrollBarLock(CHLEView* pView);

private:
    const CHLERedrawLock m_horizontal, m_vertical;
};
