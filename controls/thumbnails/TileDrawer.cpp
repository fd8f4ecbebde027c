/*
 * Draws one tile at a time: picture, shadow, the line with number and icons, the marks for
 * selection and focus, and the marker of a drop. The properties stay in the object between calls,
 * so for each tile a caller uses ResetTileProperties, then the setters, then DrawTileToDC. That
 * method moves the origin to the tile's corner, and the methods below it draw in tile coordinates
 * on m_pTileDC. Translucent colours and the picture of dragged pages come from surfaces as large
 * as a tile, which Blend lays over it if IsAlphaBlending permits.
 */
#include "controls/thumbnails/TileDrawer.h"

#include "controls/thumbnails/PropertyNotifier.h"
#include "controls/thumbnails/ResourceIds.h"
#include "controls/thumbnails/TileDrawerSurfaces.h"
#include "controls/thumbnails/TileLayoutMan.h"
#include "frame/control/Platform.h"
#include "frame/control/ScopedValue.h"
#include "frame/control/TraceScope.h"
#include "frame/pages/SmrtPage.h"
#include "frame/pages/StatusImages.h"
#include "platform/core/Files.h"
#include "platform/mfc/App.h"
#include "platform/user/System.h"

#include <algorithm>
#include <cmath>
#include <iterator>

constexpr LogChannel traceChannel = LogChannel::Thumbnails;

namespace {

using ground::onThisScreen;

int GetInfoHeight() { return onThisScreen(20); } // of the line with number and icons below the picture
int GetShadowWidth() { return onThisScreen(5); }
constexpr LPCWSTR szNumberFont = u"MS Sans Serif";

// Strengths of blending, of 255.
constexpr BYTE nMarkerAlpha = 192, nActiveTint = 79, nInactiveTint = 63, nProgressTint = 111;

} // namespace

// ---- life ----

CTileDrawer::CTileDrawer(CDC* pDC, int nWidth, int nHeight, CTileLayoutMan* pTLM,
                         CPropertyNotifier* pNotifier)
    : m_nWidth(nWidth), m_nHeight(nHeight), m_clrHighlight(GetSysColor(COLOR_HIGHLIGHT)),
      m_clrSurface(GetSysColor(COLOR_BTNFACE)), m_clrShadow(GetSysColor(COLOR_3DDKSHADOW)),
      m_clrText(GetSysColor(COLOR_BTNTEXT)), m_clrFrame(GetSysColor(COLOR_BTNSHADOW)),
      m_clrHighlightText(GetSysColor(COLOR_HIGHLIGHTTEXT)), m_pNotifier(pNotifier), m_pTLM(pTLM) {
    AFX_MANAGE_STATE(AfxGetStaticModuleState())
    TRACE_SCOPE("CTileDrawer.CTileDrawer",
                "pDC = 0x%x, nWidth = %i, nHeight = %i, pTLM = 0x%x, pNotifier = 0x%x", pDC, nWidth, nHeight,
                pTLM, pNotifier);
    m_fontNumber.CreateFont(8, 0, 0, 0, 0, FALSE, FALSE, FALSE, DEFAULT_CHARSET, 0, 0, 0, 0, szNumberFont);
    LoadAlphaBlend();
    CreateSurfaces(pDC);
    CreateStatusImages(m_ilStatus, IDB_TVC_BOOKMARK);
    ResetTileProperties();
}

CTileDrawer::~CTileDrawer() {
    // m_pAlphaBlendFunc points into this library, so it stays loaded for as long as the drawer
    // exists.
    if (m_hMsimg32)
        FreeLibrary(m_hMsimg32);
    TRACE_MESSAGE(Info, "CTileDrawer.~CTileDrawer Return ", 0);
}

// A system without the function switches the property off, so that the host sees it.
void CTileDrawer::LoadAlphaBlend() {
    VARIANT_BOOL bEnable = VARIANT_FALSE;
    m_pNotifier->get_EnableAlphaBlend(&bEnable);
    if (bEnable != VARIANT_TRUE)
        return;
    WCHAR szFolder[MAX_PATH];
    GetSystemDirectory(szFolder, MAX_PATH);
    // The full path makes the loader take the file from the system folder instead of searching for
    // the name.
    m_hMsimg32 = LoadLibrary(CString(szFolder) + u"\\msimg32.dll");
    if (!m_hMsimg32)
        return;
    m_pAlphaBlendFunc =
        reinterpret_cast<decltype(m_pAlphaBlendFunc)>(GetProcAddress(m_hMsimg32, "AlphaBlend"));
    m_pNotifier->put_EnableAlphaBlend(m_pAlphaBlendFunc ? VARIANT_TRUE : VARIANT_FALSE);
}

void CTileDrawer::CreateSurfaces(CDC* pDC) {
    const HDC hdc = pDC ? pDC->GetSafeHdc() : nullptr;
    // New surfaces replace the old ones, so the picture of dragged pages is lost with a change of
    // size, and GenerateDDOverlay has to draw it again.
    m_pOverlayDC = std::make_unique<CTileDC>(pDC, m_nWidth, m_nHeight);
    m_pProgressDC = std::make_unique<CWrapDC>(hdc, m_nWidth, m_nHeight, m_clrHighlight, TRUE);
    m_pSelectionDC = std::make_unique<CWrapDC>(hdc, m_nWidth, m_nHeight, m_clrHighlight, FALSE);
}

void CTileDrawer::RenderBitmapHost(CDC* pDC, int nWidth, int nHeight) {
    TRACE_MESSAGE(Detail, "TileDrawer.RenderBitmapHost: <nWidth = ", nWidth, "> <nHeight = ", nHeight, ">");
    m_nWidth = nWidth;
    // The height passed in leaves out the line for number and icons: without scaling, 120 by 120
    // becomes a tile of 120 by 140. The layout is only told the size here; SetThumbnailImgSize
    // recalculates it afterwards.
    m_nHeight = nHeight + GetInfoHeight();
    CreateSurfaces(pDC);
    m_pTLM->SetTileWidth(m_nWidth);
    m_pTLM->SetTileHeight(m_nHeight);
}

void CTileDrawer::DoBaseColorChange() {
    TRACE_MESSAGE(Detail, "TileDrawer.DoBaseColorChange.");
    // The surface is made with its colour, so a new highlight colour needs a new surface.
    m_pSelectionDC = std::make_unique<CWrapDC>(nullptr, m_nWidth, m_nHeight, m_clrHighlight, FALSE);
}

// ---- properties ----

void CTileDrawer::ResetTileProperties() {
    // m_rectOverlay is left alone, since it belongs to the whole drag and not to one tile. The
    // picture counts as ready unless the caller says otherwise.
    TRACE_MESSAGE(Detail, "TileDrawer.ResetTileProperties.");
    m_bFocused = m_bSelected = m_bViewingPage = false;
    m_bDropBefore = m_bDropAfter = false;
    m_nPageNumber = 0;
    m_bPictureReady = true;
    m_nStatus = CSmrtPage::STATUS_RECOGNISED;
    m_bProofed = m_bBookmarked = false;
    m_bActive = m_bShowProgress = false;
    m_nProgress = 0;
}

void CTileDrawer::SetStatusProperties(int nStatus, bool bProofed, bool bBookmarked) {
    TRACE_MESSAGE(Detail, "TileDrawer.SetStatusProperties.");
    m_nStatus = nStatus;
    m_bProofed = bProofed;
    m_bBookmarked = bBookmarked;
}

void CTileDrawer::SetDDProperties(bool bDropBefore, bool bDropAfter) {
    TRACE_MESSAGE(Detail, "TileDrawer.SetDDProperties.");
    m_bDropBefore = bDropBefore;
    m_bDropAfter = bDropAfter;
}

void CTileDrawer::SetDisplayProperties(bool bFocused, bool bSelected, bool bViewingPage) {
    TRACE_MESSAGE(Detail, "TileDrawer.SetDisplayProperties: <bFocused = ", bFocused,
                  "> <bSelected = ", bSelected, "> <bViewingPage = ", bViewingPage, ">");
    m_bFocused = bFocused;
    m_bSelected = bSelected;
    m_bViewingPage = bViewingPage;
}

void CTileDrawer::SetPageProperties(int nPageNumber) {
    TRACE_MESSAGE(Detail, "TileDrawer.SetPageProperties: <nPageNumber = ", nPageNumber, ">");
    m_nPageNumber = nPageNumber;
}

void CTileDrawer::SetTileItemColor(EColorItem item, COLORREF refColor) {
    TRACE_MESSAGE(Detail, "TileDrawer.SetTileItemColor: <EColorItem = ", item, "> <refColor = ", refColor,
                  ">");
    switch (item) {
    case ciHighlight:
        m_clrHighlight = refColor;
        DoBaseColorChange();
        break;
    case ciShadow:
        m_clrShadow = refColor;
        break;
    case ciText:
        m_clrText = refColor;
        break;
    case ciFrame:
        m_clrFrame = refColor;
        break;
    case ciHighlightText:
        m_clrHighlightText = refColor;
        break;
    default:
        m_clrSurface = refColor;
    }
}

// ---- translucent colours ----

bool CTileDrawer::IsAlphaBlending() const {
    VARIANT_BOOL bEnable = VARIANT_FALSE;
    // Asked each time, so the host can switch blending while the control runs. If the property was
    // off at construction, no function was loaded, and switching it on later still gives false.
    m_pNotifier->get_EnableAlphaBlend(&bEnable);
    if (bEnable != VARIANT_TRUE)
        return false;
    const auto pAlphaBlendFunc = m_pAlphaBlendFunc;
    TRACE_CHECK(pAlphaBlendFunc != NULL);
    return pAlphaBlendFunc != nullptr;
}

// Source and target have the same size, so nothing is stretched. The strength holds for the whole
// rectangle: 192 of 255 gives the source a share of about 75 percent. The function pointer is not
// checked here, so IsAlphaBlending must have returned true before.
void CTileDrawer::Blend(HDC hSource, CPoint ptSource, const CRect& rect, BYTE nAlpha) {
    m_pAlphaBlendFunc(*m_pTileDC, rect.left, rect.top, rect.Width(), rect.Height(), hSource, ptSource.x,
                      ptSource.y, rect.Width(), rect.Height(), BLENDFUNCTION{AC_SRC_OVER, 0, nAlpha, 0});
}

// ---- the tile ----

void CTileDrawer::DrawTileToDC(HM::IP<HM::IImage> image, CDC* pDC, const RECT* pRect, bool bActive,
                               bool bOverlayOnly, bool bShowProgress, int nProgress) {
    TRACE_MESSAGE(Detail, "TileDrawer.DrawTileToDC.");
    if (!image)
        return;
    // Cleared so that DrawSelection doesn't tint the place of the previous tile's picture if this
    // tile has none.
    m_rectImg.SetRectEmpty();
    m_bActive = bActive;
    m_bShowProgress = bShowProgress;
    m_nProgress = nProgress;

    const CScopedValue target(m_pTileDC, pDC);
    const int nSaved = pDC->SaveDC();
    // Clips before the origin moves, because pRect is in the caller's coordinates. The tile's
    // corner is added to the old origin, as OnDraw has already shifted its memory DC: if part and
    // tile both start at (200, 240), -200 + 200 and -240 + 240 give (0, 0).
    pDC->IntersectClipRect(pRect);
    pDC->SetViewportOrg(pDC->GetViewportOrg() + CSize(pRect->left, pRect->top));
    pDC->SelectObject(&m_fontNumber);
    DrawTile(image, bOverlayOnly);
    pDC->RestoreDC(nSaved);
}

void CTileDrawer::DrawTile(HM::IP<HM::IImage> image, bool bOverlayOnly) {
    TRACE_MESSAGE(Detail, "TileDrawer.DrawTile: <bOverlayOnly = ", bOverlayOnly, ">");
    if (!image)
        return;
    // Without a picture of dragged pages, or without blending, only DrawDropLines marks the place.
    const bool bMarker =
        (bOverlayOnly || m_bDropBefore || m_bDropAfter) && !m_rectOverlay.IsRectEmpty() && IsAlphaBlending();
    if (bOverlayOnly) {
        if (bMarker)
            DrawMarkerHalf(true);
        return;
    }

    // The end half goes under the surface, which covers what reaches beyond the margin; the head
    // half is drawn last and lies on top.
    if (bMarker && m_bDropAfter)
        DrawMarkerHalf(false);
    // The page being viewed looks pressed: it lies where the others have their shadow.
    const int nEdge = onThisScreen(5), nFarEdge = onThisScreen(15), nShadow = GetShadowWidth();
    // Without scaling, a tile of 120 by 140 has its raised surface from (5, 5) to (105, 125) and
    // its shadow from (10, 10) to (110, 130). The wider far edge leaves room for the shadow.
    const CRect rectRaised(nEdge, nEdge, m_nWidth - nFarEdge, m_nHeight - nFarEdge),
        rectLow = rectRaised + CSize(nShadow, nShadow);
    if (!m_bViewingPage)
        DrawTileShadow(rectLow);
    DrawTileSurface(image, m_bViewingPage ? rectLow : rectRaised);
    DrawDropLines();
    if (bMarker && m_bDropBefore)
        DrawMarkerHalf(true);
}

// The gap between two tiles shows the picture of the dragged pages: its first half at the end of the tile
// before, its second half at the head of the next tile.
void CTileDrawer::DrawMarkerHalf(bool bHead) {
    const CRect& rect = m_rectOverlay;
    CRect rectTarget;
    CPoint ptSource = rect.TopLeft();
    if (m_pTLM->GetColCount() == 1) {
        const int cy = rect.Height() / 2;
        rectTarget =
            CRect(CPoint((m_nWidth - rect.Width()) / 2, bHead ? 0 : m_nHeight - cy), CSize(rect.Width(), cy));
        if (bHead)
            ptSource.y = rect.bottom - cy;
    } else {
        // For an overlay 80 wide in a tile 120 wide, the end half takes the left 40 columns of the
        // picture to x 80 to 120, and the head half the right 40 columns to x 0 to 40. Of an odd
        // width the middle column is left out.
        const int cx = rect.Width() / 2;
        rectTarget = CRect(CPoint(bHead ? 0 : m_nWidth - cx, (m_nHeight - rect.Height()) / 2),
                           CSize(cx, rect.Height()));
        if (bHead)
            ptSource.x = rect.right - cx;
    }
    Blend(*m_pOverlayDC, ptSource, rectTarget, nMarkerAlpha);
}

void CTileDrawer::DrawDropLines() {
    const bool bOneColumn = m_pTLM->GetColCount() == 1;
    const int nThickness = onThisScreen(1);
    const CSize line = bOneColumn ? CSize(m_nWidth, nThickness) : CSize(nThickness, m_nHeight);
    const COLORREF clrLine = GetSysColor(COLOR_INFOBK);
    if (m_bDropBefore)
        m_pTileDC->FillSolidRect(CRect(CPoint(0, 0), line), clrLine);
    if (m_bDropAfter)
        m_pTileDC->FillSolidRect(CRect(CPoint(m_nWidth - line.cx, m_nHeight - line.cy), line), clrLine);
}

void CTileDrawer::DrawTileShadow(const CRect& rectShadow) {
    const int nWidth = GetShadowWidth();
    const CRect& rect = rectShadow; // only the part that the surface leaves in sight
    m_pTileDC->FillSolidRect(CRect(rect.right - nWidth, rect.top, rect.right, rect.bottom), m_clrShadow);
    m_pTileDC->FillSolidRect(CRect(rect.left, rect.bottom - nWidth, rect.right, rect.bottom), m_clrShadow);
}

void CTileDrawer::DrawTileSurface(const HM::IP<HM::IImage>& image, const CRect& rectSurface) {
    CRect rectImg = rectSurface, rectInfo = rectSurface;
    rectImg.bottom = rectInfo.top = rectSurface.bottom - GetInfoHeight();
    // The picture is drawn first, so the fill has to leave its place out. Without a picture the
    // hole is empty and sits in the top left corner: the first three rectangles then have no area,
    // and the fourth covers the whole surface.
    const CRect hole = DrawImg(image, rectImg) ? m_rectImg : CRect(rectSurface.TopLeft(), CSize());
    const CRect& all = rectSurface;
    for (const CRect& around :
         {CRect(all.left, all.top, all.right, hole.top), CRect(all.left, hole.top, hole.left, hole.bottom),
          CRect(hole.right, hole.top, all.right, hole.bottom),
          CRect(all.left, hole.bottom, all.right, all.bottom)})
        m_pTileDC->FillSolidRect(around, m_clrSurface);
    DrawInfo(rectInfo);
    DrawSelection(rectSurface);
    DrawFocus(rectInfo);
}

bool CTileDrawer::DrawImg(const HM::IP<HM::IImage>& image, CRect rectImg) {
    if (!m_bPictureReady)
        return false;
    rectImg.DeflateRect(onThisScreen(2), onThisScreen(2));
    HM::ImageInfo info{};
    if (const HRESULT hr = image->GetImageInfo(&info); hr != S_OK) {
        TRACE_MESSAGE(Error, "TileDrawer.DrawImg: function HM::IImage::GetImageInfo failed! HRESULT = ", hr);
        return false;
    }
    if (info.width <= 0 || info.height <= 0 || rectImg.IsRectEmpty())
        return false;

    // Fits the width, or the height if the picture would be too high, and centres it in the other direction.
    const int nRoomX = rectImg.Width(), nRoomY = rectImg.Height();
    // A room of 96 by 96 and a picture of 850 by 1100 give a height of 124, which is too much, so
    // the width becomes 96 * 96 / 124, cut to 74. The result is 74 by 96, moved 11 to the right.
    const float fHeight = std::trunc(float(nRoomX) * (float(info.height) / float(info.width)));
    const CSize size = fHeight > float(nRoomY) ? CSize(int(float(nRoomX) * (float(nRoomY) / fHeight)), nRoomY)
                                               : CSize(nRoomX, int(fHeight));
    m_rectImg = CRect(rectImg.TopLeft() + CSize((nRoomX - size.cx) / 2, (nRoomY - size.cy) / 2), size);
    // m_rectImg is both the target and the place for the covered part, so Render may change it;
    // the surface is then filled around what it holds.
    if (!Render(image, info, m_rectImg, m_rectImg, *m_pTileDC))
        return false;

    if (m_bShowProgress && IsAlphaBlending()) {
        CRect rectDone = m_rectImg;
        // The progress is a percentage, expected from 0 to 100: at 25, a picture 96 high is tinted
        // over its upper 24 rows.
        rectDone.bottom = rectDone.top + m_rectImg.Height() * m_nProgress / 100;
        Blend(*m_pProgressDC, CPoint(0, 0), rectDone, nProgressTint);
    }
    return true;
}

BOOL CTileDrawer::Render(const HM::IP<HM::IImage>& image, const HM::ImageInfo& info, const CRect& rectTarget,
                         CRect& rectCovered, CDC& dc) {
    TRACE_MESSAGE(Detail, "TileDrawer.Render.");
    const CRect rect = rectTarget; // may be the same as rectCovered
    const HM::RenderRequest request{.source = {0, 0, info.width, info.height},
                                    .destination = rect,
                                    .scale = 1.0,
                                    .fit = 1,
                                    .covered = &rectCovered};
    HM::IP<HM::IDIB> picture;
    if (FAILED(image->Render(request, picture.Out())) || !picture)
        return FALSE;
    const void* pBits = nullptr;
    const BITMAPINFO* pInfo = nullptr;
    picture->GetBytes(&pBits);
    picture->GetBitmapInfo(&pInfo);
    // Source and target are given the same size, so this relies on a picture that was already
    // rendered to the size of rect.
    if (pBits && pInfo)
        ::StretchDIBits(dc, rect.left, rect.top, rect.Width(), rect.Height(), 0, 0, rect.Width(),
                        rect.Height(), pBits, pInfo, DIB_RGB_COLORS, SRCCOPY);
    return TRUE;
}

void CTileDrawer::DrawInfo(CRect rectInfo) {
    rectInfo.DeflateRect(onThisScreen(2), onThisScreen(2));
    CString strNumber;
    strNumber.Format(u"%i", m_nPageNumber);
    // Room for five digits, so the box has the same width for short and long numbers.
    const int cxBox = m_pTileDC->GetTextExtent(u"22222", 5).cx;
    CRect rectBox = rectInfo;
    rectBox.left = rectInfo.right - cxBox + 1;
    if (m_bSelected)
        m_pTileDC->FillSolidRect(rectBox, m_bActive ? m_clrHighlight : m_clrFrame);
    m_pTileDC->SetBkMode(TRANSPARENT);
    m_pTileDC->SetTextColor(m_bSelected ? m_clrHighlightText : m_clrText);
    m_pTileDC->DrawText(strNumber, rectInfo, DT_RIGHT | DT_BOTTOM | DT_SINGLELINE);

    m_ilStatus.Draw(m_pTileDC, GetStatusImage(m_nStatus, m_bProofed, m_bViewingPage), rectInfo.TopLeft(),
                    ILD_TRANSPARENT | ILD_DPISCALE);
    // The bookmark starts half an image to the right of the status image and is drawn over it.
    if (m_bBookmarked)
        m_ilStatus.Draw(m_pTileDC, IMAGE_BOOKMARK,
                        rectInfo.TopLeft() + CSize(onThisScreen(STATUSIMAGE_WIDTH / 2), 0),
                        ILD_TRANSPARENT | ILD_DPISCALE);
}

void CTileDrawer::DrawSelection(const CRect& rectSurface) {
    if (!m_bSelected)
        return;
    // Progress has a tint of its own in the same place, so the selection leaves its tint out then.
    // The frame below is drawn in any case and shows the selection where blending is off.
    if (!m_bShowProgress && IsAlphaBlending())
        Blend(*m_pSelectionDC, CPoint(0, 0), m_rectImg, m_bActive ? nActiveTint : nInactiveTint);
    const COLORREF clrFrame = m_bActive ? m_clrHighlight : m_clrFrame;
    m_pTileDC->Draw3dRect(rectSurface, clrFrame, clrFrame);
}

void CTileDrawer::DrawFocus(CRect rectInfo) {
    if (!m_bFocused || !m_bActive)
        return;
    rectInfo.DeflateRect(1, 1);
    m_pTileDC->Draw3dRect(rectInfo, m_clrFrame, m_clrFrame);
}

// ---- the marker of a drop ----

void CTileDrawer::GenerateDDOverlay(HM::IP<HM::IImage> image) {
    TRACE_MESSAGE(Detail, "TileDrawer.GenerateDDOverlay.");
    if (!image) {
        // An empty rectangle switches the marker's picture off in DrawTile.
        m_rectOverlay.SetRectEmpty();
        return;
    }
    HM::ImageInfo info{};
    if (const HRESULT hr = image->GetImageInfo(&info); FAILED(hr)) {
        TRACE_MESSAGE(
            Error, "TileDrawer.GenerateDDOverlay: function HM::IImage::GetImageInfo failed! HRESULT = ", hr);
        return;
    }
    // Render gets m_rectOverlay for the part that the picture covers, and DrawMarkerHalf later
    // halves that rectangle and not the whole surface.
    Render(image, info, CRect(0, 0, m_nWidth - 4, m_nHeight - 4), m_rectOverlay, *m_pOverlayDC);
}
