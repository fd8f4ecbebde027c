// A one-line label for any script.
#pragma once

#include "platform/mfc/Controls.h"
#include "toolkit/engine/LLERecords.h"

class CHLEUnicodeStatic : public CStatic {
public:
    void SetText(LPCWSTR pszText);
    // Where a run of characters is drawn, in client coordinates: `right` is its right edge.
    BOOL GetCharsRect(int nStart, int nCount, LPRECT pRect);

protected:
    afx_msg void OnPaint();
    DECLARE_MESSAGE_MAP()

private:
    LLEString m_text;
};
