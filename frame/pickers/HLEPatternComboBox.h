// Picks a shading pattern of the text engine. The owner sets the colours and redraws.
#pragma once

#include "frame/pickers/SwatchComboBox.h"
#include "frame/text/HLEColors.h"

class CHLEPatternComboBox : public CHLESwatchComboBox {
public:
    COLORREF m_clrPattern = HLE_AUTO_TEXT; // automatic: black
    COLORREF m_clrBack = RGB(255, 255, 255);

    void Fill();

protected:
    void DrawSwatch(CDC& dc, CRect swatch, DWORD value) override;
};
