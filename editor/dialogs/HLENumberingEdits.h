// The two special fields of the dialog that customises a numbering.
#pragma once

#include "editor/view/controls/HLEUnicodeEdit.h"
#include "toolkit/store/LLEFormats.h"

// A number in the style of a list: 4, iv or D.
CString HLEFormatListNumber(int nKind, int nNumber);
// Decimal numbers are read in any kind. Gives an HLE_READ_RESULT.
int HLEParseListNumber(CString strText, int nKind, int& nNumber);

// The start number.
class CHLENumberingEdit : public CEdit {
public:
    void SetNumber(int nNumber);
    int GetNumber(int& nNumber) const; // as HLEParseListNumber

    int m_nKind = LLE_LIST_DECIMAL;
    int m_nLowest = 1;
};

// The number with the texts before and after it. Only those can be edited.
class CHLENumberingFormatEdit : public CHLEUnicodeEdit {
public:
    void SetParts(const CString& strBefore, const CString& strNumber, const CString& strAfter);
    void GetParts(CString& strBefore, CString& strNumber, CString& strAfter);

protected:
    afx_msg void OnProtected(NMHDR* pHeader, LRESULT* pResult);
    afx_msg void OnUpdate();
    afx_msg BOOL OnChange();
    DECLARE_MESSAGE_MAP()

private:
    void Protect(LONG nFirst, LONG nEnd, bool bOn);

    bool m_bTypingAtStart = false; // a character before the number has been let through
    bool m_bFormatting = false;    // the field is changing itself
};
