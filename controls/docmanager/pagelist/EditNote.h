// The field that lies over a Note cell while the note is edited in place.
#pragma once

#include "platform/mfc/Controls.h"
#include "toolkit/framework/Document.h"

class CEditNote : public CEdit {
public:
    BOOL Create(CListCtrl& list); // hidden, in the list's font

    // Opens over `rect` of the list with the whole note selected. FALSE when the note can't be read.
    BOOL Show(const HM::IP<HM::IDocument>& document, int nItem, const CRect& rect);
    // FALSE when the page refuses the note; the field then stays open with the text.
    BOOL Hide(bool bSave);
    // For a cell that moves or goes: saves if that is possible, and closes in any case.
    void Close();
    bool IsOpen() const { return bool(m_pPage); }
    int GetItem() const { return m_nItem; }

    void ClearSelectionOrCharacter();

    BOOL PreTranslateMessage(MSG* pMsg) override;

protected:
    afx_msg void OnKeyDown(UINT nChar, UINT nRepCnt, UINT nFlags);
    afx_msg void OnKillFocus(CWnd* pNewWnd);
    afx_msg UINT OnGetDlgCode();
    DECLARE_MESSAGE_MAP()

private:
    bool HandleKey(UINT nChar); // false: an ordinary key of a text field

    int m_nItem = -1;
    HM::IP<HM::IPage> m_pPage; // while open; its index may change
    CString m_strShown;        // the text when it opened
};
