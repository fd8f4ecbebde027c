// Composes a short text with the help of a character map. It keeps only what the kernel can learn.
#pragma once

#include "editor/dialogs/HLEDialog.h"
#include "editor/proofing/charmap/CharmapFrame.h"
#include "editor/view/controls/HLEUnicodeEdit.h"

class CCharMapBarDlg : public CHLEDialog {
public:
    CCharMapBarDlg(CHLEView* pView, CWnd* pParent);

    CString m_strLabel;
    LLEString m_strText; // what it begins with, and after OK the result
    int m_nMaxLength = 260;
    BOOL m_bAllowRepeats = TRUE; // of typed characters

protected:
    void DoDataExchange(CDataExchange* pDX) override;
    BOOL OnInitDialog() override;
    void OnOK() override;
    BOOL PreTranslateMessage(MSG* pMsg) override;

    afx_msg void OnChangeEdit();
    DECLARE_MESSAGE_MAP()

private:
    CHLEUnicodeEdit m_edit;
    CCharmapFrame m_frame;
    CCharMapBar m_bar{CCharMapBar::EMBEDDED};
    CFont m_font;
};
