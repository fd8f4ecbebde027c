// A field that holds a length in twips and shows it in the user's unit, and its spin button.
#pragma once

#include "platform/mfc/Controls.h"

int HLEDefaultUnit();                                          // centimetres on a metric system, else inches
int HLEReadMeasure(const CWnd& field, int nUnit, int& nTwips); // as CHLEUnitEdit::GetValue

class CHLEUnitEdit : public CEdit {
public:
    void SetValue(int nTwips);
    int GetValue(int& nTwips) const; // an HLE_READ_RESULT; without a length nTwips is 0

    int m_nValue = 0; // what SetValue got last
    int m_nUnit = HLEDefaultUnit();
    BOOL m_bShowZero = TRUE;
    BOOL m_bSettingText = FALSE; // tells an EN_CHANGE of SetValue from typing
    int m_nDecimals = 1;
};

class CHLEUnitSpinCtrl : public CSpinButtonCtrl {
protected:
    afx_msg void OnLButtonUp(UINT nFlags, CPoint point);
    DECLARE_MESSAGE_MAP()
};
