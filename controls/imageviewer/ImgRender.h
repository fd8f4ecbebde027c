// Draws a page's image with its zones for the image view: scaled by one of seven special factors, tinted by
// the kinds of the zones, with outlines, icons and the reading order. It remembers zoom and scroll position
// of each page while the document is shown.
//
// "View pixels" are those of the scaled image, counted from its top left corner.
#pragma once

#include "controls/imageviewer/IvcTypes.h"
#include "controls/imageviewer/PageZones.h"
#include "platform/mfc/View.h"

#include <array>
#include <map>
#include <memory>
#include <vector>

class CImageView;

// Columns of the table of zone colours.
enum : int { ZPID_SELECTED = 1, ZPID_NORMAL, ZPID_SELECTEDLINE, ZPID_NORMALLINE };

// The tints of the kinds of zones, for SetMask and GetMask.
enum : int {
    TINT_TEXT = 5,
    TINT_TABLE = 6,
    TINT_IMAGE = 7,
    TINT_AUTO = 8,
    TINT_IGNORE = 9,
    TINT_FORM = 11,
    TINT_VERTICALTEXT = 13,
    TINT_LEFTVERTICALTEXT = 14,
    TINT_RIGHTVERTICALTEXT = 15
};

class CImgRender {
public:
    struct CScaleRatio {
        int nDenominator = 0;
        int nNumerator = 0;
        double fScale = 0; // scaled size in proportion to the image's, in whole per cent
    };

    CImgRender();
    ~CImgRender();
    CImgRender(const CImgRender&) = delete;
    CImgRender& operator=(const CImgRender&) = delete;

    // ---- the page ----
    BOOL InitImgRendering(HM::IP<HM::IDocument> document, int pageIndex);
    void ExitImgRendering();  // also forgets how the pages were shown
    void ResetRenderParams(); // forgets the page, but not its image, the factor and what the host has set
    BOOL HasImage() const;

    // ---- scaling ----
    struct CScaling {
        CPoint offset;
        CScaleRatio ratio;
        CSize size; // of the scaled image
    };
    // Far beyond any image, and still safe to add to and subtract from: hosts may give any numbers.
    static constexpr LONG FARTHEST = 1 << 28;
    CScaling GetScaling(const CRect& client, int scale) const; // as it would be with that factor
    void UpdateScaling(CWnd* pView); // after a change of factor, image or the view's size
    int GetScaleFactor() const;      // IVCSPECZOOMFACTORS
    void SetScaleFactor(int scale);
    const CScaleRatio& GetScaleRatio() const { return m_ratio; }
    const CSize& GetImageSize() const;
    const CPoint& GetImgOffset() const; // from the corner of what scrolls to that of the image
    const CSize& GetScaledImageSize() const;
    const CSize& GetImageDPI() const;
    int GetHandleSize() const;                    // of the handles that zones are grabbed by, in view pixels
    CRect ScaleFromImage(const RECT& rect) const; // pixels of the image to view pixels

    // ---- painting: area, state and zones first, then Render ----
    void SetRenderArea(RECT rcRender); // in view pixels
    void SetFAZState(int FAZState);    // 1: what lies outside the zones is processed too
    void UpdateZoneList(HM::IP<HM::IUserZones> zones, HM::IP<HM::IZone> activeZone,
                        const std::vector<HM::IP<HM::IZone>>* pZoneOrder, const RECT* pHighlight);
    bool IsCustomDraw() const { return m_bCustomDraw; }
    void Render(CDC* pDC, CWnd* pView);             // `pView`, which may be null, is told of each stage
    BOOL IsComplete() const { return m_bComplete; } // else it has painted a coarse image
    // FALSE when the framework gives no picture.
    static BOOL Render(HM::IP<HM::IImage> image, HM::RenderRequest request, CDC* pDC);
    void Print(HM::IP<HM::IDocument> document, CDC* pDC, CPrintInfo* pInfo);

    // ---- changes of zones: HM::UPDATE_PROCESS or HM::UPDATE_COLLECT ----
    void SetUpdateMode(int mode, HM::IP<HM::IPage> page);
    int GetUpdateMode() const;

    // ---- how each page was shown ----
    void StoreRenderParams(CScrollView* pView, HM::IP<HM::IPage> page);
    void RestoreRenderParams(CImageView* pView, HM::IP<HM::IPage> page); // with scaling and scroll sizes

    // ---- tints ----
    void SetMask(int iIndex, COLORREF clr);
    COLORREF GetMask(int iIndex) const;
    static int GetZoneColor(int zoneType, int column);

    // Sets the recommended zone under the pointer; returns the previous one.
    HM::IP<HM::IZone> SetRecommendedZone(HM::IP<HM::IZone> zone) {
        return std::exchange(m_pRecommendedZone, std::move(zone));
    }

    // Set by the control.
    BOOL m_bArrowsVisible = FALSE;
    BOOL m_bZonesVisible = TRUE;
    BOOL m_bRecommendedZoneVisible = TRUE;
    BOOL m_bCustomDraw = FALSE;
    COLORREF m_crBackColor; // around the page
    // Set by the view.
    BOOL m_bReorderMode = FALSE;
    int m_nProgress = 0; // of recognition, in per cent
    BOOL m_bShowProgress = FALSE;
    BOOL m_bShowRecommended = FALSE; // the pointer has been still for long enough
    BOOL m_bWaitForImage = TRUE;     // else a coarse one is painted until PSChanged

private:
    struct CMask { // colours from 0 to 1
        double fBlue, fGreen, fRed;
        double fLighten;
        double fIntensity;
    };
    struct CRZone { // to be drawn
        HM::IP<HM::IZone> pZone;
        enum { PLAIN, SELECTED, ACTIVE }; // hosts get these numbers as the item state of custom drawing
        int nSelection = PLAIN;
        int nFlags = 0;     // its state, with ZS_RECOMMENDED for the recommended one
        BOOL bSkip = FALSE; // only its number is used: it is out of sight, or the host has drawn it
        int nIndex = -1;
        int nType = 0;
        LLEPolyShape shape; // in view pixels
        bool IsRecommended() const { return (nFlags & ZS_RECOMMENDED) != 0; }
    };
    // The surfaces of one paint: a copy of a part of the page, and a tint index for each of its pixels. A
    // host that takes part in the painting may cause a nested paint.
    struct CCanvas {
        CCanvas(CDC* pLike, const CRect& part);
        int GetImagePitch() const { return (rcPart.Width() * 3 + 3) / 4 * 4; }
        int GetMaskPitch() const { return ((rcPart.Width() + 1) / 2 + 3) / 4 * 4; }

        const CRect rcPart;        // in view pixels; both contexts draw in these
        CBitmap bmpImage, bmpMask; // declared before the contexts, which must be destroyed first
        CDC dcImage, dcMask;
        BYTE *pImageBits = nullptr, *pMaskBits = nullptr;
    };
    struct CPageViewParams {
        HM::IP<HM::IPage> pPage; // not its index, which changes when other pages go or move
        CPoint ptScroll;
        int nScaleFactor;
    };

    CRect GetPaintedPart() const { return CRect(CPoint(), m_sizeScaledImage) & m_rcRender; }
    void BuildTintTable(int iIndex);
    void AddZone(HM::IP<HM::IZone> zone, int moreFlags, int index, LONG activeId);
    BOOL IsOrderVisible() const { return m_bReorderMode || m_bArrowsVisible; }
    BOOL IsDrawn(const CRZone& zone) const;
    // The passes, in this order.
    void DrawImage(CCanvas& canvas);
    void CreateMask(CCanvas& canvas, CWnd* pView);
    void DrawZonePolygons(CCanvas& canvas);
    void DrawZoneIcons(CCanvas& canvas);
    void ApplyMask(CCanvas& canvas);
    void DrawZoneOrder(CCanvas& canvas, CWnd* pView);
    std::map<int, CRect> DrawZoneNumbers(CDC& dc); // returns the places that the arrows join, in their order
    void UpdateProgress(CCanvas& canvas);
    void DrawFrame(CDC* pDC);
    // Tells the view's window of a stage of the painting, and of the zone that it is about.
    LRESULT NotifyStage(CWnd* pView, CCanvas& canvas, DWORD stage, const CRZone* pZone = nullptr) const;

    // Drawing into the mask with one of these colours selects a tint.
    static const std::array<COLORREF, 16> m_palette;
    static const std::array<CMask, 16> m_defaultMasks;

    ULONG_PTR m_gdiplusToken = 0;
    std::array<CMask, 16> m_masks = m_defaultMasks;
    std::unique_ptr<BYTE[]> m_pTintTable; // [mask][old value][channel]
    HM::IP<HM::IZone> m_pRecommendedZone;
    HM::IP<HM::IImage> m_pImage;

    CRect m_rcRender;
    CPoint m_ptImgOffset;
    CSize m_sizeImage, m_sizeImageDPI, m_sizeScaledImage;
    CScaleRatio m_ratio;
    int m_nScaleFactor = IVC_FIT_IN_WINDOW;
    int m_nUpdateMode = HM::UPDATE_COLLECT;
    int m_nFAZState = 1;
    std::vector<CPageViewParams> m_listPageViewParams;

    std::vector<CRZone> m_listZones;
    const std::vector<HM::IP<HM::IZone>>* m_pZoneOrder = nullptr; // the view's
    CRect m_rcHighlight;                                          // in pixels of the image

    // Cache of the scaled image: while only zones change, it needn't be scaled again.
    HM::IP<HM::IDIB> m_pScaledImage;
    CRect m_rcScaledImage;
    BOOL m_bComplete = TRUE; // else the next painting asks for it again
};
