// Lists the words that training has changed. The person accepts them, discards the training, or selects
// letters of one word to be trained too.
#pragma once

#include "editor/dialogs/HLEDialog.h"
#include "editor/proofing/training/TrainList.h"
#include "editor/proofing/training/TrainingControls.h"
#include "editor/view/controls/HLEUnicodeEdit.h"
#include "editor/view/controls/HLEUnicodeStatic.h"
#include "toolkit/framework/Image.h"

enum { CHECK_NONE, CHECK_ACCEPT, CHECK_DISCARD, CHECK_TRAIN_AGAIN };

// Each item's data is a CRecTrain. Changed letters are blue.
class CTrainListBox : public CListBox {
public:
    void DrawItem(LPDRAWITEMSTRUCT lpDIS) override;
    void MeasureItem(LPMEASUREITEMSTRUCT lpMIS) override;
};

class CCheckTrainingDlg : public CHLEDialog {
public:
    explicit CCheckTrainingDlg(CHLEView* pView); // the view is its parent

    void SetHPAGE(HPAGE hPage);
    void SetTrainList(const CRecTrainList* pTrainList);
    // The chosen word, the first visible one, and the letters selected in the chosen word.
    void SetCurSel(int nIndex, int nIndexTop, int nSel, int nSelLength);
    void GetCurSel(int* pnIndex, int* pnIndexTop, int* pnSel, int* pnSelLength) const;

    int m_nResult = CHECK_NONE;

private:
    BOOL OnInitDialog() override;
    void OnOK() override;
    void OnCancel() override;
    void FillList();
    void UpdateControls(int nIndex);
    int ShowContext(const CRecTrain& record);
    void CreateWordBitmap(const CRect& rectWord, CSize size);
    afx_msg HBRUSH OnCtlColor(CDC* pDC, CWnd* pWnd, UINT nCtlColor);
    afx_msg void OnTrainCont();
    afx_msg void OnSelChangeTrainList();
    afx_msg void OnSetFocusEdit();
    DECLARE_MESSAGE_MAP()

    int m_nIndex = 0, m_nIndexTop = 0, m_nSel = 0, m_nSelLength = 0;
    HPAGE m_hPage = nullptr;
    const CRecTrainList* m_pTrainList = nullptr;
    CFont m_font;
    CBitmap m_bmpWord;
    CBtnWordBitmap m_btnWord;
    CTrainListBox m_listTrain;
    CHLEUnicodeEdit m_editWord;
    CHLEUnicodeStatic m_stcContext;
};
