// The editing view, bound to a framework document: it shows the active page, reports every edit to the
// framework, and adds what needs the document or its workflow: proofreading, the verifier, marking and
// redaction, printing, document files, picture editing. Each group of members names the file of its bodies.
//
// Every edit is in the document's store at once, so no way of closing a page loses text. Anything that sends
// a message to the control, fires an event or pumps messages can reach the host, which may detach or destroy
// the view: callers that are no message handlers hold a CLifeGuard.
#pragma once

#include "editor/proofing/UnreadableFiles.h"
#include "editor/shell/MyWFHelper.h"
#include "editor/shell/ProofingSettingsHandler.h"
#include "editor/shell/verifier/VerifierDriver.h"
#include "editor/view/HLEView.h"
#include "frame/customise/CommandGroups.h"
#include "frame/pages/DocumentView.h"
#include "frame/pages/SmrtPage.h"
#include "toolkit/engine/LLEProofing.h"

#include <memory>

class CDocumentFile;
class CEditorFrame;
class CImageEdit;
class CProofDlg;
class CTrainingHandler;

// The view's private messages.
inline constexpr UINT WM_PROOFSTART = WM_USER + 100, WM_REPLACEPROOFINGSETTINGS = WM_USER + 101,
                      WM_RESTOREPROOFINGSETTINGS = WM_USER + 102, WM_STATISTICSCHANGED = WM_USER + 103,
                      WM_LATEUPDATECONTENT = WM_USER + 104, WM_UNREADABLEFILE = WM_USER + 110;

inline constexpr int KERNEL_PATH_ROOM = 4096; // the kernel fails rather than cut a file name off

// How the proofreading dialog has ended: CEditorView::OnProofDone.
enum { PROOFDONE_PAGE, PROOFDONE_DOCUMENT, PROOFDONE_CANCELLED };

class CEditorView : public CDocumentView<CEditorView, CHLEView> {
    DECLARE_DYNCREATE(CEditorView)
public:
    // ---- the object (EditorView.cpp) ----
    CEditorView();
    ~CEditorView() override;

    using CHLEView::ShowModal;
    // With the editor's caption, unless the host refuses. `pszDetail` takes the place of "%1" in the text.
    // Returns the button, or 0.
    int ShowEditorMessage(UINT nTextID, UINT nType, LPCWSTR pszDetail = u"", HWND hOwner = nullptr);
    // After a time in which the window took no input: what was typed and clicked then doesn't answer the
    // message.
    void ShowResult(UINT nTextID, UINT nType, LPCWSTR pszDetail = u"", HWND hOwner = nullptr);
    void PostUpdateCmdUI();
    CEditorFrame* GetEditorFrame() const;

    // The switches keep any number as it is.
    virtual BOOL IsPrintDialogEnabled() { return m_bPrintDialog; }
    virtual void EnablePrintDialog(BOOL bEnable) { m_bPrintDialog = bEnable; }
    virtual BOOL IsProofReadDoneDialogEnabled() { return m_bProofDoneDialog; }
    virtual void EnableProofReadDoneDialog(BOOL bEnable) { m_bProofDoneDialog = bEnable; }
    BOOL IsSkillgraftEnabled() override { return m_bSkillgraftEnabled; }
    virtual void SetSkillgraftEnabled(BOOL bEnable) { m_bSkillgraftEnabled = bEnable; }
    virtual BOOL IsVoiceControlEnabled() { return m_bVoiceControl; }
    virtual void EnableVoiceControl(BOOL bEnable) { m_bVoiceControl = bEnable; }

    void OnHelpMsg(HWND hWnd, UINT nCommand, DWORD_PTR dwData) override;
    BOOL IsHelpAvailable() override;
    BOOL IsFindReplaceEnabled() override;
    BOOL DrawBackground(CDC* pDC, const CRect& rect) override;
    BOOL OnScrollBy(CSize sizeScroll, BOOL bDoScroll = TRUE) override;
    DROPEFFECT OnDragEnter(COleDataObject* pDataObject, DWORD dwKeyState, CPoint point) override;
    DROPEFFECT OnDragOver(COleDataObject* pDataObject, DWORD dwKeyState, CPoint point) override;
    BOOL OnDrop(COleDataObject* pDataObject, DROPEFFECT dropEffect, CPoint point) override;

    // ---- settings and context menu (EditorViewSettings.cpp, EditorViewMenu.cpp) ----
    enum : UINT { SETTING_SKILLGRAFT = 0x1, SETTING_VOICECONTROL = 0x2 };
    UINT m_nEditorSettingsMask = 0xFFFF; // the editing view has a mask of its own
    void LoadSettings(LPCTSTR lpszSection) override;
    void SaveSettings(LPCTSTR lpszSection) override;

    BOOL m_bDefaultMenu = TRUE;
    BOOL m_bCustomMenu = FALSE;
    BOOL SetCustomMenuGroup(int iGroup, const CCommandItems& items); // FALSE: no such group
    BOOL OnTrackPopupMenu(CMenu* pMenu, UINT nFlags, int x, int y, CWnd* pWnd, LPCRECT lpRect) override;

    // ---- attaching and the framework's events (EditorViewEvents.cpp) ----
    void SetHollowmere(HM::IP<HM::IHollowmere> pIHollowmere); // empty detaches
    HM::IP<HM::IDocument> GetWFDocument() const { return m_pQvIDocument; }
    HM::IP<HM::IPage> GetOpenedPage() const { return m_pIPage; }
    const CMyWFHelper& GetWFHelper() const { return m_wfHelper; }
    CPoint FollowPositionInImgView(const CPoint& last, const CPoint& next) override;
    void SetSeletedobjInImgView(CRect rect) override;

    // ---- opening and closing pages (EditorViewPages.cpp) ----
    enum CloseFlags : UINT {
        CLOSE_ASKTRAINING = 0x1, // offers to apply new training to the other pages
        CLOSE_MARKSOFF = 0x2,    // see EndMarksForProof
        CLOSE_VERIFIER = 0x4,
        CLOSE_WORDLISTS = 0x8, // empties the change-all and ignore-all lists
        CLOSE_KEEP = 0x10,     // the page stays on screen until the next one opens
    };
    BOOL DoOpen(LONG nPage);
    void OpenActivePage();
    void DoClose(UINT nFlags);
    bool CanLeaveDocumentFile(); // that the editor has opened by itself
    void EndMarksForProof();     // switches off the marks that proofreading has switched on for one page
    using CHLEView::Open;
    using CHLEView::OpenPage;
    BOOL Open(HM::IP<HM::IDocument> pIDocument);
    virtual BOOL OpenPage(HM::IP<HM::IPage> pIPage);
    BOOL OpenPage(HLEPAGE page, int nPage) override; // a page value is the page's index
    void ClosePage(BOOL bSave) override;
    _LS_OBJID GetPageID(HLEPAGE page) override;
    int GetPageCount() override;
    int GetViewingPageIndex() override;
    BOOL CanSwitchPage() override { return !m_bWorkflowRunning; }
    void SwitchToPage(int nPage) override;
    BOOL FinishUnprocessedPages(int nPage, HLEProgressCallback callback, void* context) override;

    // ---- what edits mean to the framework (EditorViewEdits.cpp) ----
    BOOL DoCommandV(int nCmd, va_list pArgs) override;
    void OnChangePageModifiedFlag(int nPage, BOOL bModified) override;
    void OnChangeImageModifiedFlag(int nPage, BOOL bModified) override;
    void OnChangeModifiedFlag(BOOL bModified) override;
    void OnSelectionChanged(int nOldType, int nNewType) override;
    void OnStatisticsChanged() override;
    void OnSuspectWordCountChanged(int nCount) override;
    void OnWordsAccepted() override;

    // ---- dictionaries and languages (EditorViewDictionaries.cpp) ----
    int GetSID(); // of the kernel settings that proofing follows now
    void UpdateProofingSettings();
    void SetUserDictionary(int nSID);
    void SetUserDictionary(LPCWSTR pszFile);
    void SetProfDictionary(int nSID);
    void SetProfDictionary(LPCWSTR pszDictionaries); // "A;B;"
    void SetLangDictionary(int nSID);
    void SetLangDictionary(const tagLANGUAGES* pLanguages, UINT nCount);
    CLanguageSet GetLangDictionarySet();
    void SetLangDictionarySet(const CLanguageSet& languages);
    BOOL IsUserDictionaryAvailable();
    BOOL IsAddToUserDictionaryEnabled() override;
    BOOL AddToUserDictionary(LPCWSTR pszWord) override;
    void OnWordNotAdded() override;
    void SetSuspectCharThreshold(int nThreshold);

    // ---- training (EditorViewTraining.cpp) ----
    LPCWSTR GetTrainingFile();
    void SetTrainingFile(int nSID, BOOL bForce);
    void SetTrainingFile(LPCWSTR pszFile, BOOL bForce); // bForce: also the same file, when its data changed
    BOOL IsTrainingEditDlgEnabled();
    BOOL ShowTrainingEditDlg(HWND hParent);

    // ---- proofreading (EditorViewProofing.cpp, EditorViewProofWalk.cpp) ----
    // The kinds of word at which the search for the next suspect word stops.
    UINT m_nProofStopMask =
        LLE_SUSPECT_WORD | LLE_SUSPECT_CHAR | LLE_SUSPECT_REJECTED | LLE_SUSPECT_NONDICTIONARY;
    BOOL StartProofing(BOOL bModal, CWnd* pParent);
    void InitProofing();
    void EndProofing();
    void ReloadProofDlgTexts();    // after the language has changed
    void OnProofDone(int nResult); // PROOFDONE_
    BOOL IsProofreadTextEnabled();
    void ProofreadText();
    BOOL IsProofFindNextEnabled();
    BOOL ProofFindNext(UINT nKinds, LLERange* pFound); // on all pages; selects the word

    // ---- the verifier (EditorViewVerifier.cpp) ----
    BOOL IsVerifierVisible() const { return m_verifier.IsOn(); }
    BOOL IsVerifierEnabled() const { return m_verifier.IsAllowed(); }
    BOOL IsVerifierDynamic() const { return m_verifier.IsDynamic(); }
    CPopupVer* GetVerifier() const { return m_verifier.GetVerifier(); }
    void ShowVerifier(BOOL bShow) { m_verifier.ShowVerifier(bShow); }
    void EnableVerifier(BOOL bEnable) { m_verifier.EnableVerifier(bEnable); }
    void SetVerifierDynamic(BOOL bDynamic) { m_verifier.ShowVerifierBar(!bDynamic); }
    void OnWordSelected() override { m_verifier.OnWordSelected(); }
    void OnEscapePressed() override;
    // Whether they overlap by more than 60 % of the smaller one.
    static BOOL IsCharsInSameLine(const RECT* pOne, const RECT* pOther);

    // ---- marking and redaction (EditorViewMarking.cpp) ----
    // On the open page. TRUE when something was marked or redacted.
    using CHLEView::MarkText;
    BOOL MarkText(const LLEFindReplace& what, int nKind);
    BOOL RedactText(const LLEFindReplace& what);
    BOOL RedactPage();
    BOOL IsRedactTextEnabled();
    void RedactText(); // has the control redact the whole document
    void OnBookmarkPage(int nPage) override;

    // ---- printing and speaking (EditorViewOutput.cpp); pages count from 0 ----
    BOOL IsPrintingEnabled() override;
    void PrintText(BOOL bForceRange, UINT nFromPage, UINT nToPage);
    BOOL OnPreparePrinting(CPrintInfo* pInfo) override;
    void OnPrepareDC(CDC* pDC, CPrintInfo* pInfo = nullptr) override; // says whether to print the page
    BOOL IsTextToSpeechChangingEnabled() override;
    using CHLEView::SpeakText;
    void SpeakText(int nFromPage, int nToPage);

    // ---- editing a picture in another program (EditorViewPicture.cpp) ----
    BOOL EditPicture() override; // returns as soon as the program has been started
    CString GetImageEditorName() override { return m_strImageEditorName; }
    // The kernel has new pixels for the picture: the page takes them, and the view shows them.
    void TakeEditedPicture(HM::IP<HM::IPage> pIPage, const LLEObject& picture);

protected:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;
    DECLARE_MESSAGE_MAP()

private:
    // ---- EditorView.cpp ----
    afx_msg int OnCreate(LPCREATESTRUCT pCreate);
    afx_msg void OnDestroy();
    afx_msg void OnSetFocus(CWnd* pFormer);
    afx_msg void OnKeyDown(UINT nChar, UINT nRepCnt, UINT nFlags);
    afx_msg void OnKeyUp(UINT nChar, UINT nRepCnt, UINT nFlags);
    afx_msg void OnSysKeyDown(UINT nChar, UINT nRepCnt, UINT nFlags);
    afx_msg void OnMouseMove(UINT nFlags, CPoint point);
    afx_msg void OnMButtonDown(UINT nFlags, CPoint point) { Default(); }
    afx_msg BOOL OnHelpInfo(HELPINFO* pInfo);
    afx_msg LRESULT OnHelpHitTest(WPARAM, LPARAM point);
    afx_msg LRESULT OnPrintClient(WPARAM hDC, LPARAM);
    bool OfferKeyToFrame();

    // ---- EditorViewMenu.cpp ----
    afx_msg void OnCustomMenu() { m_bCustomMenu = !m_bCustomMenu; }
    afx_msg void OnUpdateCustomMenu(CCmdUI* pCmdUI);

    // ---- EditorViewEvents.cpp ----
    void RegisterEvents();
    void UnRegisterEvents();
    void OpenAttachedDocument();
    void OnWFNewDocument(const Event& event);
    void OnWFLoadDocument(const Event& event);
    void OnWFCloseDocument(const Event& event);
    void OnWFSaveDocumentBegin(const Event& event);
    void OnWFSaveDocumentEnd(const Event& event);
    void OnWFExportDocumentBegin(const Event& event);
    void OnWFExportDocumentEnd(const Event& event);
    void OnWFActPageChanged(const Event& event);
    void OnWFPageStateChanged(const Event& event);
    void OnWFPageImageChanged(const Event& event);
    void OnWFPageStatisticsChanged(const Event& event);
    void OnWFImgPreProc(const Event& event);
    void OnWFClearPage(const Event& event);
    void OnWFRemovePage(const Event& event);
    void OnWFAInitDone(const Event& event);
    void OnProofQueryEditor(const Event& event);
    void OnRecogQueryEditor(const Event& event);
    void OnTextMarkQueryEditor(const Event& event);
    afx_msg LRESULT OnLateUpdateContent(WPARAM, LPARAM);
    void SuspendPage(UINT nCloseFlags); // closes it and remembers caret and scroll position
    void ReopenForNewImage(LONG nPage);
    void FireEditorEvent(const char* name, std::initializer_list<std::pair<const char*, LONG>> parameters);
    static const __event_info_class<CEditorView> m_eventTable[];

    // ---- EditorViewPages.cpp ----
    bool ShowsWFDocument() const { return m_pQvIDocument && !m_pDocFile; }
    LONG GetActivePageNum() const; // of the framework document; -1: none
    CSmrtPage GetWFPage(LONG nPage) const { return {m_pQvIDocument, nPage}; }
    bool HasText(int nPage);
    bool IsOpenPage(const CSmrtPage& page) const;
    void FollowActivePage();
    void ProcessPages(LONG nPage);
    void PrepareOpenedPage(CSmrtPage& page);
    bool CheckOpenPage(CSmrtPage& page);
    void FinishChecks(CSmrtPage& page, bool bRedraw);
    void ShowMarkersForProof();
    void TrainUncheckedPages();
    void UpdateStatistics();
    afx_msg void OnRecheckPage();

    // ---- EditorViewEdits.cpp ----
    static void MarkModified(CSmrtPage page);
    afx_msg LRESULT OnStatisticsMessage(WPARAM, LPARAM);

    // ---- EditorViewDictionaries.cpp ----
    bool RequireUserDictionary();
    static BOOL OnAddToUserDictionary(BOOL bAdd, LPCWSTR pszWord, void* pView);

    // ---- EditorViewTraining.cpp ----
    bool SecureChangedTraining();
    bool AskToSaveTraining();
    bool HasNewerTraining(const CSmrtPage& page) const; // than was last applied to that page
    void StampTraining(CSmrtPage page);
    BOOL HandleApplyingTraining();
    static void OnNewTrainingDataFile(LPARAM view);
    afx_msg void OnToolsTrainChar();
    afx_msg void OnUpdateToolsTrainChar(CCmdUI* pCmdUI);
    afx_msg void OnTrainingEditDlg() { ShowTrainingEditDlg(m_hWnd); }

    // ---- EditorViewProofing.cpp ----
    void OnWFBegin(const Event& event);
    void OnWFEnd(const Event& event);
    void OnWFAUserTaskEnter(const Event& event);
    void OnWFAUserTaskLeave(const Event& event);
    void OnWFAStateChange(const Event& event);
    enum class TaskPhase { Enter, Activate, Deactivate, Leave };
    void HandleWFAProofing(const Event& event, TaskPhase phase);
    void LeaveWorkflowMode();
    bool ReturnToTaskPage(const HM::IP<HM::IWFActivity>& activity);
    void AnnounceProofingDone(LONG nTaskResult);
    afx_msg LRESULT OnProofStart(WPARAM nCommand, LPARAM argument);
    void NoteFileRead(UINT nIDFailure, const CString& strFile, bool bRead);
    afx_msg LRESULT OnUnreadableFile(WPARAM wParam, LPARAM lParam);
    afx_msg LRESULT OnReplaceProofingSettings(WPARAM, LPARAM);
    afx_msg LRESULT OnRestoreProofingSettings(WPARAM, LPARAM);
    afx_msg void OnProofreadText() { ProofreadText(); }

    // ---- EditorViewProofWalk.cpp ----
    enum class WalkResult { Nothing, Found, Stopped };
    WalkResult SearchOpenPage(UINT nKinds, LLERange* pFound);
    WalkResult SearchPage(int nPage, UINT nKinds, LLERange* pFound);
    bool MayHoldFlaggedWords(const CSmrtPage& page, UINT nKinds);
    afx_msg void OnNextSuspect();

    // ---- EditorViewVerifier.cpp ----
    afx_msg void OnToolsVerifier() { m_verifier.Toggle(); }
    afx_msg void OnToolsVerifierClose() { m_verifier.Close(); }
    afx_msg void OnUpdateToolsVerifier(CCmdUI* pCmdUI);
    afx_msg void OnUpdateVerifier(UINT nID) { m_verifier.RunCommand(nID); }
    afx_msg void OnUpdatePopupVerifierCommands(CCmdUI* pCmdUI);
    afx_msg void OnKillFocus(CWnd* pNewWnd);
    afx_msg void OnSize(UINT nType, int cx, int cy);
    afx_msg void OnMove(int x, int y);
    afx_msg LRESULT OnIdleUpdateCmdUI(WPARAM wParam, LPARAM lParam);

    // ---- EditorViewMarking.cpp ----
    void OnWFTextMark(const Event& event);
    bool MarkPage(HM::IHMParams& parameters, LONG nPage);
    template <class Treat>
    BOOL ForEachOccurrence(const LLEFindReplace& how, const std::vector<CString>& texts, int nKind,
                           Treat treat);
    BOOL RedactTexts(const LLEFindReplace& how, const std::vector<CString>& texts);
    BOOL Redact(int nWhat);
    bool HasPagesToRedact() const;
    afx_msg void OnRedactText() { RedactText(); }

    // ---- EditorViewOutput.cpp ----
    void ReturnToActivePage();
    afx_msg void OnFilePrint() { PrintText(FALSE, 0, 0); }
    afx_msg void OnFilePrintRange();

    // ---- EditorViewFiles.cpp ----
    afx_msg void OnFileOpen();
    afx_msg void OnFileClose();
    afx_msg void OnFileSave();
    afx_msg void OnFileSaveAs();
    afx_msg void OnUpdateFileOpen(CCmdUI* pCmdUI);
    afx_msg void OnUpdateOpenFile(CCmdUI* pCmdUI);
    CString AskForDocumentFile(BOOL bOpen);
    bool SaveDocumentFile(CString strPath, bool bChosen);
    bool WriteDocumentFile(const CString& strPath, bool bChosen);
    void ReleaseDocumentFile(); // writes its changes back, elsewhere if need be

    // ---- EditorViewPicture.cpp ----
    afx_msg void OnEditPictureWith();
    afx_msg void OnUpdateEditPictureWith(CCmdUI* pCmdUI);
    afx_msg void OnTimer(UINT_PTR nTimerID);
    void EndImageEdits();

    // The update handler of a command that has a test of its own.
    template <BOOL (CEditorView::*isEnabled)()>
    void EnableBy(CCmdUI* pCmdUI) {
        pCmdUI->Enable((this->*isEnabled)());
    }

    BOOL m_bPrintDialog = TRUE;
    BOOL m_bProofDoneDialog = TRUE;
    BOOL m_bSkillgraftEnabled = TRUE; // corrections train the recogniser
    BOOL m_bVoiceControl = FALSE;
    CString m_strImageEditorPath, m_strImageEditorName;
    std::vector<std::shared_ptr<CImageEdit>> m_imageEdits; // also on pages of other documents
    CCommandGroups m_arrCustomMenu;

    HM::IP<HM::IPage> m_pIPage;                // the open page
    std::shared_ptr<CDocumentFile> m_pDocFile; // shown instead of a framework document
    BOOL m_bReleasingDocFile = FALSE;          // it stays open while the person is asked
    std::unique_ptr<CSaveStateHelper> m_pSaveState;
    BOOL m_bFollowingActivePage = FALSE;
    BOOL m_bOwnImageChange = FALSE; // the page need not be opened again for it
    BOOL m_bEditToAnnounce = FALSE; // to other editors of the document
    BOOL m_bExporting = FALSE;

    CMyWFHelper m_wfHelper;
    CProofingSettingsHandler m_proofingSettings{*this};
    BOOL m_bProcessRunning = FALSE;  // between the framework's events for a run
    BOOL m_bWorkflowRunning = FALSE; // that, or a proofreading task on its own
    BOOL m_bRedactRequested = FALSE;

    std::unique_ptr<CProofDlg> m_pProofDlg;
    CUnreadableFiles m_unreadableFiles;
    const std::unique_ptr<CTrainingHandler> m_pTrainingHandler;
    BOOL m_bAskingToSaveTraining = FALSE;
    BOOL m_bMarkNonDictForProof = FALSE, m_bMarkersForProof = FALSE; // switched on for this page only

    CVerifierDriver m_verifier{*this};
};
