// The sample of the font dialog: the font's name in the chosen format, between two marks of the base line.
#pragma once

#include "platform/mfc/Controls.h"
#include "toolkit/store/LLEFormats.h"

class CHLEFontPreview : public CButton {
public:
    // `font` has the face, size and style; `format` all the rest. They show at the next repaint.
    void SetFormat(const LOGFONT& font, const LLECharFormat& format);
    void DrawItem(LPDRAWITEMSTRUCT pItem) override;

private:
    LOGFONT GetScaledFont(CDC& dc) const;
    int DrawName(CDC& dc, const LOGFONT& font, const CPoint* pStart) const;
    void DrawLines(CDC& dc, int x, int y, int nWidth) const;

    LOGFONT m_font{};
    LLECharFormat m_format;
};
