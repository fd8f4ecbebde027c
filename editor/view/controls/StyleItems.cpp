/*
 * Draws a list item that stands for a style: a glyph for its kind and then its title.
 * CListItemLook paints the background and sets the text colour first, and the glyph takes its
 * colour from there.
 */
#include "editor/view/controls/StyleItems.h"

#include "editor/view/controls/ListItemLook.h"
#include "editor/view/controls/ResourceIds.h"
#include "frame/control/Platform.h"
#include "frame/text/GrownCopy.h"

namespace {

constexpr int GLYPH_WIDTH = 10, GLYPH_HEIGHT = 15, TEXT_INDENT = 16; // on a screen of 96 dpi
constexpr DWORD BRUSH_WHERE_SOURCE_IS_BLACK = 0x00B8074A;

// In the text's colour.
void DrawKindGlyph(CDC& dc, CPoint corner, bool bParagraph) {
    CBitmap glyphs;
    CDC source;
    if (!glyphs.LoadBitmap(IDB_STYLE_KINDS) || !source.CreateCompatibleDC(&dc))
        return;
    // The text colour must be read before it is set to black below.
    CBrush brush(dc.GetTextColor());
    CBitmap* pFormerBitmap = source.SelectObject(&glyphs);
    const int nSaved = dc.SaveDC();
    dc.SelectObject(&brush);
    // If the glyphs are monochrome, these two colours decide how their bits are converted; black
    // and white keep the raster operation's distinction clear.
    dc.SetTextColor(RGB(0, 0, 0));
    dc.SetBkColor(RGB(255, 255, 255));
    CopyGrown(dc, corner, source, {{bParagraph ? GLYPH_WIDTH : 0, 0}, CSize(GLYPH_WIDTH, GLYPH_HEIGHT)},
              BRUSH_WHERE_SOURCE_IS_BLACK);
    // Restoring deselects the brush before its destructor deletes it; the next line does the same
    // for the bitmap.
    dc.RestoreDC(nSaved);
    source.SelectObject(pFormerBitmap);
}

} // namespace

void DrawStyleItem(const DRAWITEMSTRUCT& item, const CStyleDesc* pStyle, bool bEnabled) {
    const CListItemLook look(item, bEnabled);
    if (!pStyle)
        return;
    DrawKindGlyph(look.dc, CRect(item.rcItem).TopLeft(), pStyle->IsParagraph());
    look.dc.TextOut(item.rcItem.left + ground::onThisScreen(TEXT_INDENT), item.rcItem.top + 1,
                    pStyle->GetTitle());
}
