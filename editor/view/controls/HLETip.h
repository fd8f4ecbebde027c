// A small window that explains something. It takes the size of the text that SetWindowText gives it.
#pragma once

#include "platform/mfc/Wnd.h"

class CHLETip : public CWnd {
public:
    CHLETip();
    BOOL Create(int x, int y, CWnd* pParent, UINT nID); // a hidden child
    BOOL PreCreateWindow(CREATESTRUCT& cs) override;

protected:
    afx_msg LRESULT OnSetText(WPARAM, LPARAM pszText);
    afx_msg void OnPaint();
    DECLARE_MESSAGE_MAP()

private:
    CFont m_font;
};
