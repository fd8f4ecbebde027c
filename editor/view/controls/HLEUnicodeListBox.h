// A list of texts in any script. Create it with LBS_OWNERDRAWFIXED and without LBS_HASSTRINGS.
#pragma once

#include "platform/mfc/Controls.h"
#include "toolkit/engine/LLERecords.h"

class CHLEUnicodeListBox : public CListBox {
public:
    ~CHLEUnicodeListBox() override { DestroyWindow(); }

    int AddString(LPCWSTR pszText);      // the list keeps a copy
    LLEString GetText(int nIndex) const; // empty for an invalid index

    void DrawItem(LPDRAWITEMSTRUCT pItem) override;
    void MeasureItem(LPMEASUREITEMSTRUCT pItem) override;
    int CompareItem(LPCOMPAREITEMSTRUCT pItems) override;

protected:
    LRESULT WindowProc(UINT nMessage, WPARAM wParam, LPARAM lParam) override;
    afx_msg BOOL OnEraseBkgnd(CDC* pDC);
    afx_msg void OnEnable(BOOL bEnable);
    DECLARE_MESSAGE_MAP()

private:
    int CalcItemHeight() const;

    std::vector<std::unique_ptr<CString>> m_texts; // what the items' data point to
};
