// Paints one thumbnail tile at a time: shadow, surface, page image, number and icons, selection, focus and
// the marker of a drop. Its properties are set before each tile.
#pragma once

#include "platform/mfc/Graphics.h"
#include "toolkit/framework/IP.h"
#include "toolkit/framework/Image.h"

class CPropertyNotifier;
class CTileLayoutMan;

enum EColorItem { ciSurface, ciHighlight, ciShadow, ciText, ciFrame, ciHighlightText };

class CTileDrawer {
public:
    CTileDrawer(CDC* pDC, int nWidth, int nHeight, CTileLayoutMan* pTLM, CPropertyNotifier* pNotifier);
    virtual ~CTileDrawer();

    virtual void DoBaseColorChange();
    // The picture that marks where dragged pages would land; without an image the marker is a mere line.
    virtual void GenerateDDOverlay(HM::IP<HM::IImage> image);
    virtual void ResetTileProperties();
    virtual void SetStatusProperties(int nStatus, bool bProofed, bool bBookmarked);
    virtual void SetDDProperties(bool bDropBefore, bool bDropAfter);
    virtual void SetDisplayProperties(bool bFocused, bool bSelected, bool bViewingPage);
    virtual void SetPageProperties(int nPageNumber);
    virtual void DrawTileToDC(HM::IP<HM::IImage> image, CDC* pDC, const RECT* pRect, bool bActive,
                              bool bOverlayOnly, bool bShowProgress, int nProgress);
    // For thumbnails of that size; tells the layout the new size of the tiles.
    virtual void RenderBitmapHost(CDC* pDC, int nWidth, int nHeight);
    virtual void DrawTileBackground();
    virtual void DrawTile(HM::IP<HM::IImage> image, bool bOverlayOnly);

    void SetTileItemColor(EColorItem item, COLORREF refColor);
};
