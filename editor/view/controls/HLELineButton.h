// A push button with a picture that stays down while it is checked. It takes over a dialog's button by
// SubclassDlgItem, and reports a click as soon as the mouse button goes down.
#pragma once

#include "editor/view/controls/ButtonPicture.h"

class CHLELineButton : public CWnd {
public:
    void SetBitmap(UINT nBitmapID);
    void SetCheck(BOOL bPressed);

protected:
    afx_msg void OnPaint();
    afx_msg LRESULT OnFocusChanged(WPARAM, LPARAM);
    afx_msg void OnSysColorChange();
    afx_msg LRESULT OnSetCheck(WPARAM nCheck, LPARAM);
    afx_msg LRESULT OnGetCheck(WPARAM, LPARAM);
    afx_msg UINT OnGetDlgCode();
    afx_msg void OnLButtonDown(UINT nFlags, CPoint point);
    afx_msg void OnMouseMove(UINT nFlags, CPoint point);
    afx_msg void OnMouseLeave();
    DECLARE_MESSAGE_MAP()

private:
    BOOL m_bPressed = FALSE;
    CButtonPicture m_picture;
};
