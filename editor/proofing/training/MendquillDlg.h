// A modal tool for trying out automatic correction (Mendquill) and the training data (Skillgraft): corrects a
// word or the page and lists what the engine changed, or compares the suspect words with an etalon.
#pragma once

#include "editor/proofing/training/Etalon.h"
#include "editor/view/controls/HLEUnicodeEdit.h"
#include "editor/view/controls/HLEUnicodeListBox.h"
#include "platform/mfc/Controls.h"
#include "platform/mfc/Dialog.h"

class CHLEView;
class LLETrainingDataHandler;

class CHLEMendquillDlg : public CDialog {
public:
    CHLEMendquillDlg(BOOL bTestMode, CHLEView* pView);
    ~CHLEMendquillDlg() override;

private:
    void DoDataExchange(CDataExchange* pDX) override;
    BOOL OnInitDialog() override;
    void OnOK() override; // runs the chosen mode; the dialog stays open
    BOOL CanRun();
    CString GetTrainingName() const;
    int GetSuspectWordCount() const;
    void ListRecords();
    void Run();
    BOOL LogSuspectWords(CString& log);
    BOOL GetEtalonWord(LLERange word, LLEString& reading);
    static int ProgressCallback(int nPosition, void* pDialog);
    void UseTrainingFile(CFileDialog& dlg, BOOL (LLETrainingDataHandler::*pfnUse)(const char*),
                         LPCWSTR pszFailure);

    afx_msg void UpdateControls();
    afx_msg void OnSelectRecord();
    afx_msg void OnTestMode();
    afx_msg void OnBrowseEtalon();
    afx_msg void OnClearTraining();
    afx_msg void OnOpenTraining();
    afx_msg void OnSaveTraining();
    afx_msg void OnTestCommand();
    afx_msg void OnSaveLog();
    DECLARE_MESSAGE_MAP()

    CHLEView* const m_pView;
    const BOOL m_bTestMode;
    LLEString m_strWord; // selected when the tool opened
    CString m_strEtalonPath, m_strTrainingPath;
    CEtalonData m_etalon;
    CTextData m_text;
    BOOL m_bFailed = FALSE;
    int m_nFirstRecord = 0; // the list line of the last run's first record

    CFont m_font;
    CHLEUnicodeListBox m_lstRecords;
    CHLEUnicodeEdit m_edtWord, m_edtCorrected;
    CProgressCtrl m_progress;
};
