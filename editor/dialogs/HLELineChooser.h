// The three pickers with which a line is put together: style, width and colour. Each style remembers its own
// width and colour.
#pragma once

#include "editor/view/controls/HLELinePickers.h"
#include "frame/pickers/HLEColorComboBox.h"
#include "frame/text/HLELineDesc.h"

class CHLELineChooser {
public:
    explicit CHLELineChooser(COLORREF color); // of all styles at first

    void Attach(CDataExchange* pDX, int nStyleID, int nColorID, int nWidthID);
    void Fill(int nWidest);                // twips
    bool SetLine(const LLELineDesc& line); // false for a style that isn't offered
    void SelectWidthUpTo(int nTwips);      // only shows it; the line keeps its own
    const CHLELineDesc& GetLine() const { return m_styles[m_nStyle]; }

    // For the owner's WM_COMMAND. True when it was a choice in one of the pickers.
    bool OnCommand(WPARAM wParam, LPARAM lParam);

private:
    void ShowStyle();
    void RedrawSamples();

    CHLELineDesc m_styles[4];
    int m_nStyle = 0;
    CHLELineStyleList m_listStyle;
    CHLEColorComboBox m_comboColor;
    CHLELineSizeCombo m_comboWidth;
};
