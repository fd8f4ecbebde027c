// Picks the corner to which a shadow falls.
#pragma once

#include "frame/pickers/SwatchComboBox.h"

class CHLECornerComboBox : public CHLESwatchComboBox {
public:
    enum Corner { None = 0, TopLeft = 1, TopRight = 2, BottomLeft = 4, BottomRight = 8 };
    void Fill();

protected:
    void DrawSwatch(CDC& dc, CRect swatch, DWORD value) override;
};
