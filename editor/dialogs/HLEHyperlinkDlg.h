// Inserts or edits a hyperlink. DoModal returns IDOK, IDCANCEL, or ID_TEC_HLINK_REMOVE to remove the link.
#pragma once

#include "editor/dialogs/HLEDialog.h"
#include "editor/view/controls/HLEUnicodeEdit.h"
#include "toolkit/store/LLEFormats.h"

class CHLEHyperlinkDlg : public CHLEDialog {
public:
    explicit CHLEHyperlinkDlg(CHLEView* pView);

    void SetCrossRefAttr(const LLECrossRefAttr& link) { m_attr = link; }
    void GetCrossRefAttr(LLECrossRefAttr& link) const { link = m_attr; }

    static CString NormalizeAddress(const CString& strTyped); // completes it to a URL where that can be done
    static CString GetDefaultBrowser();                       // the program's full path, or nothing

protected:
    BOOL OnInitDialog() override;
    void OnOK() override;
    afx_msg void OnAddressChanged();
    afx_msg void OnBrowseFile();
    afx_msg void OnBrowseWeb();
    afx_msg void OnRemove();
    DECLARE_MESSAGE_MAP()

private:
    LLECrossRefAttr m_attr;
    CString m_strShownText; // that the dialog opened with
    CString m_strLastAddress;
    CString m_strBrowser;
    CFont m_font;
    CHLEUnicodeEdit m_editText, m_editAddress;
};
