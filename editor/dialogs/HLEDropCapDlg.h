// Edits the drop capital of a paragraph.
#pragma once

#include "editor/dialogs/HLEDialog.h"
#include "editor/dialogs/HLEImageRadioButton.h"
#include "editor/view/controls/HLEUnitEdit.h"
#include "frame/text/HLEMeasure.h"
#include "toolkit/store/LLEFormats.h"

class CHLEDropCapDlg : public CHLEDialog {
public:
    CHLEDropCapDlg(CHLEView* pView, CWnd* pParent);

    int m_nUnit = HLE_UNIT_COUNT; // the caller must set one, or the dialog is cancelled at once
    LLEDropCap m_dropCap;         // set before the run, read after OK

    BOOL PreTranslateMessage(MSG* pMessage) override;

protected:
    void DoDataExchange(CDataExchange* pDX) override;
    BOOL OnInitDialog() override;
    void OnOK() override;
    afx_msg void OnPositionClicked(UINT nID);
    afx_msg void OnDistanceSpin(NMHDR* pHeader, LRESULT* pResult);
    DECLARE_MESSAGE_MAP()

private:
    void ShowValues(const LLEDropCap& values);
    BOOL CheckCount(int nID, int nCount);

    CHLEImageRadioButton m_positions[3];
    CHLEUnitEdit m_editDistance;
    CHLEUnitSpinCtrl m_spinDistance;
    LLEDropCap m_edited;
};
