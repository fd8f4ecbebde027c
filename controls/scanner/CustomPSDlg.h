// Asks for the width and height of the custom paper size. Sizes come and go in 1/1200 inch.
#pragma once

#include "frame/control/CmnVisual.h"
#include "platform/mfc/Controls.h"
#include "platform/mfc/Dialog.h"

class CCustomPSDlg : public CDialog {
public:
    explicit CCustomPSDlg(CWnd* pParent);

    void SetValues(CSize size, CSize maximum, eUnitType eUnit);
    CSize GetValues() const;

protected:
    DECLARE_MESSAGE_MAP()
    void DoDataExchange(CDataExchange* pDX) override;
    BOOL OnInitDialog() override;

private:
    afx_msg void OnBnOKClicked();
    afx_msg void OnChangeMeasuramentUnit();
    afx_msg BOOL OnHelpInfo(HELPINFO* pInfo);
    afx_msg void OnContextMenu(CWnd* pWnd, CPoint point);
    bool ValidateValues();
    double TypedLength(const CEdit& edit, double shown) const;

    CEdit m_editWidth, m_editHeight;
    CComboBox m_comboUnit;
    double m_width = 10, m_height = 10; // exactly, while the fields show two decimals
    CSize m_sizeMax{100, 100};
    eUnitType m_eUnit = UT_CENTIMETERS; // of the fields' texts
};
