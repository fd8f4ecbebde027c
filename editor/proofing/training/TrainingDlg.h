// Asks what a shape on the page stands for, and has it learned. DoModal returns IDOK when it was learned, and
// 0 when the letters have no shape that could be.
#pragma once

#include "editor/dialogs/HLEDialog.h"
#include "editor/proofing/training/TrainingControls.h"
#include "editor/view/controls/HLEUnicodeEdit.h"
#include "toolkit/learn/Learn.h"

class CTrainingDlg : public CHLEDialog {
public:
    explicit CTrainingDlg(CHLEView* pView); // the view is its parent

    // The letters from `nSel` on are to be trained.
    void SetLearnObject(HLEARNOBJECT hLearnObject, int nSel, int nSelLength);
    LLEString GetText() const { return m_strText; }

    HPAGE m_hPage = nullptr;
    HLEARNOBJECT m_hLearnObject = 0; // may be replaced meanwhile; the caller frees the one that it finds here
    HART m_hART = 0;

private:
    BOOL OnInitDialog() override;
    void OnOK() override;
    BOOL ChooseLetter();
    BOOL CreateLearnBitmaps();
    BOOL CreateZoomBitmap();
    void ConvertRunsToBitmap();
    BOOL CreateEnvBitmap();
    void FreshSuggestion();
    afx_msg void OnChangeEditLearn();
    afx_msg void OnCharmapButton();
    afx_msg LRESULT OnZoomClicked(WPARAM wParam, LPARAM lParam);
    DECLARE_MESSAGE_MAP()

    int m_nSel = 0, m_nSelLength = 0;
    LLEString m_strText;
    CRect m_rcZoom;  // the letter with a margin, in pixels of the page
    int m_cxEnv = 0; // the strip's width in the template
    CFont m_font;
    CBitmap m_bmpZoom, m_bmpEnv;
    CHLEUnicodeEdit m_editLearn, m_editSuggestion;
    CBtnEnv m_btnEnv;
    CBtnZoom m_btnZoom;
};
