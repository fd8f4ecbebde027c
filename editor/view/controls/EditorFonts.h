// The fonts of the editor's controls.
#pragma once

#include "platform/mfc/Graphics.h"
#include "platform/user/System.h"

// A copy of `pBase` (10 points without one) in a face that has all scripts; -1 keeps the size.
void CreateDialogUnicodeFont(CFont& font, const CFont* pBase, int nPointSize = -1);
void CreateDialogUnicodeFont(CFont& font, LOGFONT base, int nPointSize = -1);

// A plain sans-serif font for the screen, or the system's when there is none. 900 makes text run upwards.
class CScreenFont : public CFont {
public:
    CScreenFont(LPCTSTR pszFace, int nPointSize, int nEscapement = 0);
};

NONCLIENTMETRICS GetSystemFonts();
TEXTMETRIC MeasureFont(CFont* pFont); // on the screen; null measures the system font
