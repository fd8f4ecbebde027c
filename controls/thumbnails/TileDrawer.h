// Paints one thumbnail tile at a time: shadow, surface, page image, number and icons, selection, focus and
// the marker of a drop. Its properties are set before each tile.
#pragma once

#include "platform/mfc/Graphics.h"
#include "toolkit/framework/IP.h"
#include "toolkit/framework/Image.h"

#include <memory>

class CPropertyNotifier;
class CTileLayoutMan;

enum EColorItem { ciSurface, ciHighlight, ciShadow, ciText, ciFrame, ciHighlightText };

class CTileDrawer {
public:
    CTileDrawer(CDC* pDC, int nWidth, int nHeight, CTileLayoutMan* pTLM, CPropertyNotifier* pNotifier);
    virtual ~CTileDrawer();
    CTileDrawer(const CTileDrawer&) = delete;
    CTileDrawer& operator=(const CTileDrawer&) = delete;

    virtual void DoBaseColorChange();
    // The picture that marks where dragged pages would land; without an image the marker is a mere line.
    virtual void GenerateDDOverlay(HM::IP<HM::IImage> image);
    virtual void ResetTileProperties();
    virtual void SetStatusProperties(int nStatus, bool bProofed, bool bBookmarked); // see CSmrtPage
    virtual void SetDDProperties(bool bDropBefore, bool bDropAfter);
    virtual void SetDisplayProperties(bool bFocused, bool bSelected, bool bViewingPage);
    virtual void SetPageProperties(int nPageNumber);
    void SetPictureReady(bool bReady) { m_bPictureReady = bReady; } // without it, the image isn't asked for
    // Draws over the existing contents. A tile without an image isn't drawn at all. `bActive`: the view has
    // the focus. `bOverlayOnly`: just the part of the drop marker that reaches beyond the end of a row.
    virtual void DrawTileToDC(HM::IP<HM::IImage> image, CDC* pDC, const RECT* pRect, bool bActive,
                              bool bOverlayOnly, bool bShowProgress, int nProgress);
    // For thumbnails of that size; tells the layout the new size of the tiles.
    virtual void RenderBitmapHost(CDC* pDC, int nWidth, int nHeight);
    virtual void DrawTile(HM::IP<HM::IImage> image, bool bOverlayOnly);

    void SetTileItemColor(EColorItem item, COLORREF refColor);

private:
    class CTileDC;
    class CWrapDC;

    void LoadAlphaBlend();
    void CreateSurfaces(CDC* pDC);
    bool IsAlphaBlending() const;
    void Blend(HDC hSource, CPoint ptSource, const CRect& rect, BYTE nAlpha);

    void DrawMarkerHalf(bool bHead);
    void DrawDropLines();
    void DrawTileShadow(const CRect& rectShadow);
    void DrawTileSurface(const HM::IP<HM::IImage>& image, const CRect& rectSurface);
    bool DrawImg(const HM::IP<HM::IImage>& image, CRect rectImg);
    void DrawInfo(CRect rectInfo);
    void DrawSelection(const CRect& rectSurface);
    void DrawFocus(CRect rectInfo);
    // Of the whole picture into `rectTarget`, with its proportions; `rectCovered` receives where it lies.
    static BOOL Render(const HM::IP<HM::IImage>& image, const HM::ImageInfo& info, const CRect& rectTarget,
                       CRect& rectCovered, CDC& dc);

    int m_nWidth;
    int m_nHeight;
    COLORREF m_clrHighlight;
    COLORREF m_clrSurface;
    COLORREF m_clrShadow;
    COLORREF m_clrText;
    COLORREF m_clrFrame;
    COLORREF m_clrHighlightText;
    CImageList m_ilStatus;

    CDC* m_pTileDC = nullptr; // the caller's, with its origin at the tile, while that is drawn
    CFont m_fontNumber;
    std::unique_ptr<CTileDC> m_pOverlayDC; // the picture of the dragged pages
    CRect m_rectOverlay;                   // its place there; empty: none
    std::unique_ptr<CWrapDC> m_pProgressDC;
    std::unique_ptr<CWrapDC> m_pSelectionDC;

    // Of the tile being drawn.
    bool m_bFocused;
    bool m_bSelected;
    bool m_bViewingPage;
    bool m_bDropBefore;
    bool m_bDropAfter;
    int m_nPageNumber;
    bool m_bPictureReady;
    int m_nStatus;
    bool m_bProofed;
    bool m_bBookmarked;
    bool m_bActive;
    bool m_bShowProgress;
    int m_nProgress; // percent
    CRect m_rectImg; // empty when there is no picture to see

    HMODULE m_hMsimg32 = nullptr;
    decltype(&::AlphaBlend) m_pAlphaBlendFunc = nullptr;
    CPropertyNotifier* const m_pNotifier;
    CTileLayoutMan* const m_pTLM;
};
