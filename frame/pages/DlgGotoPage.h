// Asks which page to go to: the first, the last, one by its number, or the next whose note holds a text.
#pragma once

#include "frame/control/HelpDialog.h"
#include "platform/mfc/Controls.h"

class CDlgGotoPage : public CHelpDialog {
public:
    // `currentPage` counts from 0.
    CDlgGotoPage(UINT pageCount, UINT currentPage, CWnd* parent);

    // The user's choice, after DoModal has returned IDOK.
    enum Option { FirstPage, PageNumber, LastPage, NoteText };
    int m_nOption = PageNumber;
    int m_nPage = 0; // from 1; for all but NoteText
    CString m_strNote;

protected:
    BOOL OnInitDialog() override;
    void DoDataExchange(CDataExchange* exchange) override;
    afx_msg void OnUpdateGotoPageEditBox();
    afx_msg void OnChangeGotoPageEditBox();
    afx_msg void OnChangeGotoNoteEditBox();
    afx_msg void OnGotoOptionClicked(UINT id);
    DECLARE_MESSAGE_MAP()

private:
    void FocusEdit(CEdit& edit);

    CEdit m_editPage, m_editNote;
    CString m_strPage; // what the page field held last
    const UINT m_nPageCount;
    const UINT m_nCurrentPage; // from 0
};
