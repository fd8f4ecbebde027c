/*
 * Lists the text engine's patterns by number and has the engine draw each swatch in the owner's
 * colours.
 */
#include "frame/pickers/HLEPatternComboBox.h"

#include "frame/control/ResourceIds.h"
#include "toolkit/engine/LLEUtils.h"

void CHLEPatternComboBox::Fill() {
    ResetContent();
    // The name ids must run in the order of the patterns.
    for (int pattern = 1; pattern <= LLE_PATTERN_COUNT; ++pattern)
        AddItem(UINT(IDS_PATTERN_FIRST + pattern - 1), DWORD(pattern));
}

void CHLEPatternComboBox::DrawSwatch(CDC& dc, CRect swatch, DWORD value) {
    const COLORREF foreground = m_clrPattern == HLE_AUTO_TEXT ? RGB(0, 0, 0) : m_clrPattern;
    LLEUtils::FillRect(dc, swatch, m_clrBack, {int(value), foreground});
}
