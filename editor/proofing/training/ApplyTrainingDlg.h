// Asks to which other pages new training shall apply. DoModal returns IDC_APPLY_NONE, IDC_APPLY_FOLLOWING or
// IDC_APPLY_ALL.
#pragma once

#include "editor/dialogs/HLEDialog.h"
#include "editor/proofing/ResourceIds.h"
#include "platform/mfc/Controls.h"

class CApplyTrainingDlg : public CHLEDialog {
public:
    explicit CApplyTrainingDlg(CHLEView* pView); // the view is its parent
    ~CApplyTrainingDlg() override;

private:
    void DoDataExchange(CDataExchange* pDX) override;
    BOOL OnInitDialog() override;
    void OnOK() override;
    void OnCancel() override;

    CStatic m_stcIcon;
};
