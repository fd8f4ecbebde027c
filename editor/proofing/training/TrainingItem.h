// One cell of the training-data grid: a learned shape above the text that it stands for.
#pragma once

#include "platform/mfc/Graphics.h"
#include "toolkit/engine/LLERecords.h"
#include "toolkit/learn/Learn.h"

#include <vector>

class CTrainingItem {
public:
    explicit CTrainingItem(HART hART);

    // Writes the deletion or the new text to the training data. A text that can't be learned is dropped.
    void Apply() const;

    // Sizes the cell, with its corner at (0, 0). The glyph shrinks to fit; the text does not.
    void Calculate(CDC* pDC, int nMaxWidth, int nMaxHeight);
    void SetItemPosition(POINT ptPos);
    void Draw(CDC* pDC) const;

    LLEString m_strText;
    CRect m_rcItem, m_rcBitmap, m_rcText; // in the grid's content
    bool m_bChanged = false, m_bDeleted = false;

private:
    void DrawBitmap(CDC* pDC) const;
    static void DrawUnicodeText(CDC* pDC, CRect& rc, const CString& text, BOOL bCalcOnly);

    HART m_hART;
    int m_nWidth, m_nHeight;
    int m_nBytesPerRow = 0;   // even, as bitmaps need it
    std::vector<BYTE> m_bits; // ink is 0; empty without a glyph
};
