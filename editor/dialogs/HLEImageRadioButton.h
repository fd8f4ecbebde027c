// A radio button that is a picture in a sunken well, with its caption beside it. It keeps its own state and
// paints itself.
#pragma once

#include "editor/view/controls/ButtonPicture.h"

#include <vector>

class CHLEImageRadioButton : public CButton {
public:
    enum Parts : UINT { Everything = 1, CheckFrame = 2, FocusFrame = 4 };

    void SetImage(UINT nBitmapID);
    virtual void GetImageRect(CRect& rect) const;
    virtual void Draw(CDC& dc, UINT nParts);
    LRESULT WindowProc(UINT nMessage, WPARAM wParam, LPARAM lParam) override;

    int m_nUserValue = 0; // the owner's

protected:
    virtual void DrawCaption(CDC& dc, CRect area);

    afx_msg void OnPaint();
    afx_msg void OnLButtonDown(UINT nFlags, CPoint point);
    afx_msg void OnLButtonUp(UINT nFlags, CPoint point);
    afx_msg void OnKeyUp(UINT nKey, UINT nRepeat, UINT nFlags);
    afx_msg void OnSysColorChange();
    DECLARE_MESSAGE_MAP()

private:
    std::vector<HWND> GetGroup() const;
    bool IsOnImage(CPoint point) const;
    void SetStateBit(UINT nBit, bool bOn);
    void SetChecked(bool bChecked);
    void Click();
    void DrawWell(CDC& dc, CRect area) const;

    UINT m_nState = 0; // BST_ bits
    CButtonPicture m_picture;
};
