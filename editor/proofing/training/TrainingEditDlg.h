// The modal editor of the training data: learned shapes get another text or are deleted.
#pragma once

#include "editor/dialogs/HLEDialog.h"
#include "editor/proofing/training/TrainingGrid.h"

class CHLEView;

class CTrainingEditDlg : public CHLEDialog {
public:
    CTrainingEditDlg(CHLEView* pView, CWnd* pParent);
    ~CTrainingEditDlg() override;

private:
    BOOL OnInitDialog() override;
    void OnOK() override;
    void RefreshDlgTitle();
    afx_msg void OnItemChangedGrid(NMHDR* pNMHDR, LRESULT* pResult);
    DECLARE_MESSAGE_MAP()

    CTrainingGrid m_grid;
    CString m_strTitle; // the template's caption
    CString m_strName;  // of the training data
    BOOL m_bModified = FALSE;
};
