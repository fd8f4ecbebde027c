// The proofreading dialog: walks the suspect words of the page that the editor view has open, shows each in
// its line and on the scan, and applies what the person decides. Each group of members names its source file.
//
// The view owns the dialog and may delete it inside OnProofDone, so nothing touches a member after a call
// that can end the walk (SearchForNextWord, OnDone, OnCancel) without asking a CLifeGuard first.
#pragma once

#include "editor/dialogs/HLEDialog.h"
#include "editor/proofing/TrackedRanges.h"
#include "editor/proofing/charmap/CharmapFrame.h"
#include "editor/shell/SuggestionListCtrl.h"
#include "editor/view/controls/HLEUnicodeEdit.h"
#include "toolkit/engine/LLERecords.h"
#include "toolkit/framework/Document.h"

#include <memory>
#include <optional>
#include <vector>

class CAsrSupport;
class CEditorView;
class CImageFragment;
class CProofZyvSupport;
class LLEProofing;

class CProofDlg : public CHLEDialog {
public:
    CProofDlg(HM::IP<HM::IDocument> ipDocument, CEditorView* pView, CWnd* pParent);
    ~CProofDlg() override;

    // Returns at once in both forms; the modal one only disables the parent. The window appears with the
    // first word. Posting MSG_FINDFIRST starts the walk again.
    BOOL Show(BOOL bModal);
    void Hide();        // destroys the window
    void ReloadTexts(); // after the language has changed; the word and what was typed stay

    // The text from `nStart` to `nEnd` gives way to `strText`.
    struct CHANGE {
        int nStart, nEnd;
        LLEString strText;
    };
    static void GetChanges(LPCWSTR pszSrc, LPCWSTR pszDst, CArray<CHANGE>& arrChanges);

private:
    // What SetButtonStates does with Ignore and Ignore All, or with Change and Change All.
    enum : UINT {
        BUTTONS_KEEP = 0x10,
        BUTTONS_PLAIN = 0x04,
        BUTTONS_DEFAULT = BUTTONS_PLAIN | 0x02,
        BUTTONS_DISABLE = 0x08,
        BUTTONS_ENABLE = BUTTONS_DISABLE | 0x01,
    };
    static constexpr UINT WM_UPDATEMAP = WM_USER + 100;

    // ---- the window (DlgProof.cpp) ----
    void DoDataExchange(CDataExchange* pDX) override;
    BOOL OnInitDialog() override;
    void OnCancel() override;
    void CreateCharMap();
    void CreateFragments();
    void ReleaseParent();
    afx_msg void OnDestroy();
    afx_msg void OnActivate(UINT nState, CWnd* pWndOther, BOOL bMinimized);
    afx_msg LRESULT OnSetDefID(WPARAM wParam, LPARAM lParam);
    afx_msg LRESULT OnIsProofDlg(WPARAM wParam, LPARAM lParam);
    void ShowProgress();
    void SetResume(BOOL bResume);
    void EnableControls(BOOL bEnable);
    void SetButtonStates(UINT nIgnoreFlags, UINT nChangeFlags);
    void SetDefaultLook(CButton& button, UINT nFlags);
    HRESULT InstallHook();
    HRESULT UninstallHook();
    static LRESULT GetMsgHookProc(int nCode, WPARAM wParam, LPARAM lParam);
    DECLARE_MESSAGE_MAP()

    // ---- finding and showing words (DlgProofWalk.cpp) ----
    afx_msg LRESULT OnFindFirst(WPARAM wParam, LPARAM lParam);
    afx_msg void OnPageDone();
    afx_msg void OnDocumentDone();
    LLEProofing& Proofing() const;
    void ShowPageNumber();
    void SearchAnew();
    void SearchForNextWord(BOOL bFirst);
    BOOL FindWordToShow(const CLifeGuard& guard);
    void ReadWordTexts();
    void SelectNewWord();
    void ShowKind();
    void ReadContext();
    void TrackShownWord();
    BOOL IsShownPageOpen() const;
    BOOL FollowShownWord();
    void ShowContext();
    std::vector<int> FindSuspectLetters() const;
    void ShowWordImage();
    void AddSuggestions();
    void OnDone(BOOL bDocument);
    void ClearWord();
    COLORREF GetKindColor() const;
    void FormatAsWord(int nStart, int nEnd);
    LLEString GetCorrectWord(int* pRange, BOOL bRemoveNotSign);
    BOOL SameSuggestion(BOOL bIgnorePunctuation);

    // ---- the person's decisions (DlgProofChange.cpp) ----
    afx_msg void OnIgnore();
    afx_msg void OnIgnoreAll();
    afx_msg void OnChange();
    afx_msg void OnChangeAll();
    afx_msg void OnAddToUserDict();
    afx_msg void OnSuggestionItemChanged(NMHDR* pNMHDR, LRESULT* pResult);
    afx_msg void OnSuggestionClick(NMHDR* pNMHDR, LRESULT* pResult);
    afx_msg void OnSuggestionDblclk(NMHDR* pNMHDR, LRESULT* pResult);
    afx_msg void OnUpdateChangeTo();
    void KeepOneLine();
    void UpdateButtons();
    void IgnoreAndGoOn(BOOL bAll);
    void ChangeAndGoOn(BOOL bAll);
    BOOL AddWord(const LLEString& strAdd);
    BOOL GetSelectedSuggestion(LLEString& strSuggestion);
    BOOL IsTypedCorrection();
    void ChangeToSuggestion();
    void DoChange(BOOL bChangeAll);
    void ReplaceWord(const LLEString& strWord, const CString& strBefore, const CString& strAfter, BOOL bAll);
    LLEString WithUnreadableLetters(LLEString strWord) const;
    void RetypeLine(const CString& strLine);
    void DeleteWord(const CString& strLine, BOOL bAll);
    BOOL DoChangesInEditor(const CArray<CHANGE>& arrChanges);
    void UpdateUserDictName();

    // ---- layout and drawing (DlgProofLayout.cpp) ----
    afx_msg void OnSize(UINT nType, int cx, int cy);
    afx_msg void OnGetMinMaxInfo(MINMAXINFO* pMMI);
    afx_msg BOOL OnEraseBkgnd(CDC* pDC);
    afx_msg void OnDrawItem(int nIDCtl, LPDRAWITEMSTRUCT lpDIS);
    afx_msg void OnMore();
    afx_msg void OnLess();
    afx_msg LRESULT OnUpdateMap(WPARAM wParam, LPARAM lParam);
    void MeasureLimits();
    void MoveControls(int dx, int dy);
    int SwitchForm(int dx);
    void PlaceFragments(int dyBottom);
    void MoveKeepingSelection(const CRect& rcWindow);
    void GetImageRect(const LLELetterArray& letters, CArray<RECT, RECT&>& rects) const;

    // ---- voice control (../voice/DlgProofVoice.cpp) ----
    void StartVoice();
    void RefreshVoice();
    void StopVoice();
    void StartSpeechEngine();
    void ListenOrGiveUp();
    bool CreateAsrSupport(int nType);
    bool InitAsrSupport();
    bool InitASR();
    bool MakeRecognizer();
    void AddSuggestionsToASR();
    bool StartRecognition();
    bool StopRecognition();
    bool RemoveRecognizer();
    void ReleaseAsrSupport();
    bool CreateZyvSupport();
    bool StartZyv(const CStringArray& commands);
    bool StopZyv();
    void AddCommandsToZyv();
    void ReleaseZyv();
    std::vector<CString> GetListedSuggestions();
    void DecodeASRMessage(LPCWSTR pszText);
    void SetAsrAction(LPCWSTR pszText);
    void SelectSuggestionFromWord(LPCWSTR pszText);
    void SelectSuggestionFromNumber(LPCWSTR pszText);
    void SelectSuggestion(int nItem);
    afx_msg LRESULT OnMessStaVal(WPARAM wParam, LPARAM lParam);
    afx_msg LRESULT OnMessResultEnter(WPARAM wParam, LPARAM lParam);
    afx_msg LRESULT OnMessResult(WPARAM wParam, LPARAM lParam);
    afx_msg LRESULT OnMessResultLeave(WPARAM wParam, LPARAM lParam);
    afx_msg LRESULT OnMessDeadThread(WPARAM wParam, LPARAM lParam);
    afx_msg LRESULT OnMessErrorDisplay(WPARAM wParam, LPARAM lParam);

    CStatic m_stcKind, m_stcListLabel, m_stcUserDict, m_stcUserDictLabel, m_stcFullWidth, m_stcImagePlace,
        m_stcPagePreview, m_stcProgress;
    CHLEUnicodeEdit m_edtContext;
    CSuggestionListCtrl m_lstSuggestions;
    CButton m_btnChange, m_btnChangeAll, m_btnMore, m_btnLess, m_btnIgnore, m_btnIgnoreAll,
        m_btnAddToUserDict, m_btnPageDone, m_btnDocDone, m_btnClose;
    // The fragments delete themselves with their windows. The second one shows the rest of a word that goes
    // on in the next line.
    CImageFragment* m_pFragment = nullptr;
    CImageFragment* m_pFragment2 = nullptr;
    CCharmapFrame m_wndCharMapFrame; // the dialog works without it
    CCharMapBar m_wndCharMap{CCharMapBar::EMBEDDED | CCharMapBar::NO_MOUSE_DOCKING};
    CFont m_fontContext, m_fontList;
    HICON m_hIcon = nullptr;

    CEditorView* const m_pView;
    const HM::IP<HM::IDocument> m_ipDocument;
    const BOOL m_bSkillgraft; // a correction also trains the recogniser
    BOOL m_bModal = FALSE, m_bParentDisabled = FALSE, m_bHooked = FALSE;
    int m_cxClient = 0, m_cyClient = 0;
    int m_cxReduced = 0, m_cyMin = 0; // of the window
    int m_cxExpanded = 0;             // of the client area

    BOOL m_bSearching = FALSE;
    BOOL m_bResume = FALSE; // the person has left the dialog and may have edited the page
    int m_nTotalSuspects;
    WCHAR m_chRejected = u'~';

    // The word that is shown.
    LLELetterArray m_arrWordLetters;
    LLERange m_rngWord;
    LLEObject m_objBegin, m_objEnd;
    DWORD m_nWordKind = 0;
    int m_nTextDirection = LLE_DIRECTION_HORIZONTAL;
    LLEString m_strWord, m_strWordNoHyphen, m_strWordStripped, m_strWordNoHyphenStripped;
    int m_nSoftHyphens = 0, m_nRejected = 0;
    CArray<LLEString> m_arrSuggestions; // the list points into these
    HM::IP<HM::IImage> m_ipImage;

    // Its line. The part of the edit field that has another colour than the rest is the change-to text.
    LLELetterArray m_arrContextLetters;
    LLEString m_strContext;
    int m_nContextBegin = 0, m_nContextEnd = 0; // text positions of the page
    int m_nWordStart = 0, m_nWordEnd = 0;       // within m_strContext
    BOOL m_bSettingContext = FALSE;

    // The host may edit the page or turn it while the dialog is active. Empty while no word is shown.
    std::optional<CTrackedRanges> m_tracked; // the word and its line
    _LS_OBJID m_shownPage{};
    LLEString m_strShown; // the line with the letters beside it

    BOOL m_bTyped = FALSE;
    BOOL m_bSuggestionPending = FALSE; // selected in the list, but not yet in the line

    const BOOL m_bVoice;
    std::unique_ptr<CProofZyvSupport> m_pZyvSupport;
    bool m_bZyvStarted = false;
    std::unique_ptr<CAsrSupport> m_pAsrSupport;
    bool m_bListening = false; // the speech engine stops after each utterance
    UINT m_nAsrAction = 0;     // the string id of the command last heard
    HANDLE m_hAsrMutex = nullptr;
};
