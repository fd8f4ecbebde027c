// The image of the document's active page with its zones, in the middle of the image frame. A person scrolls,
// zooms, and works on the zones with the tools of ImageTools.h. Pages, zones and what is selected live in the
// document; the view asks it to change and repaints on its events.
//
// Three kinds of coordinates: client pixels of the window; view pixels, those of the scaled image; and twips
// of the image, in which the document keeps its zones.
#pragma once

#include "controls/imageviewer/ImageCommands.h"
#include "controls/imageviewer/ImageMessages.h"
#include "controls/imageviewer/ImageTools.h"
#include "controls/imageviewer/ImgRender.h"
#include "frame/EventBridge.h"
#include "toolkit/framework/Workflow.h"

class CImgOleDataSource;
class CMiniImageFrame;

class CImageView : public CScrollView {
    DECLARE_DYNCREATE(CImageView)
public:
    CImageView();
    ~CImageView() override;

    // A host may end the control inside anything that the view asks, fires or shows. While a scope of this
    // kind stands, the object lives on, without its window and without a page.
    class CStay {
    public:
        explicit CStay(CImageView* pView) : m_pView(pView) { ++pView->m_nStays; }
        ~CStay() {
            if (--m_pView->m_nStays == 0 && m_pView->m_bGone)
                delete m_pView;
        }
        CStay(const CStay&) = delete;
        CStay& operator=(const CStay&) = delete;

    private:
        CImageView* const m_pView;
    };

    virtual void SetHollowmere(HM::IP<HM::IHollowmere> pHollowmere); // attaches; an empty handle detaches
    HM::IP<HM::IPage> GetActivePage() const { return m_pPage; }      // the one that is shown, or empty
    const HM::IP<HM::IDocument>& GetDocument() const { return m_pDocument; }

    // ---- switches of the control ----
    BOOL m_bMenuVisible = TRUE; // whether there is a context menu
    BOOL m_bPrintDialog = TRUE;
    void EnableChange(BOOL bEnable); // changing zones; off ends work on table lines and on the order
    void EnableCreate(BOOL bEnable); // drawing and deleting zones; off puts a drawing tool away
    void EnableProgress(BOOL bEnable);
    void EnableOverview(BOOL bEnable);
    // What a group holds in the context menu. FALSE when `iGroup` is no group.
    BOOL SetMenuGroup(int iGroup, const CCommandItems& items);

    // ---- coordinates and scrolling ----
    CRect& ViewDPToLP(CRect& rect) const; // client to view pixels, in place
    CPoint& ViewDPToLP(CPoint& point) const;
    CRect& ViewLPToDP(CRect& rect) const;
    CPoint& ViewLPToDP(CPoint& point) const;
    static void ScalePointFromTwips(CPoint& point, int dpiX, int dpiY, double zoom);
    void GetScrollRange(int bar, int* min, int* max);
    // `total` is the size of the scaled image. The direction that the zoom fits never scrolls.
    void SetScrollSizes(int mapMode, SIZE total, const SIZE& page = sizeDefault,
                        const SIZE& line = sizeDefault);
    void UpdateScrollSizes() { SetScrollSizes(MM_TEXT, m_render.GetScaledImageSize()); }
    BOOL OnScrollBy(CSize amount, BOOL doScroll = TRUE) override;

    // ---- painting and printing ----
    // The frame is told that the states of commands may have changed; null means the whole view.
    void InvalidateView(const RECT* rect = nullptr, BOOL erase = TRUE);
    void OnDraw(CDC* pDC) override;
    void OnPrepareDC(CDC* pDC, CPrintInfo* pInfo = nullptr) override;
    BOOL OnPreparePrinting(CPrintInfo* pInfo) override;
    void OnPrint(CDC* pDC, CPrintInfo* pInfo) override;
    BOOL IsPrintingEnabled();
    // With `bForceRange` those pages, counted from 0 and also backwards, without the dialog.
    void PrintImage(BOOL bForceRange, int nFromPage, int nToPage);

    // ---- zones ----
    LONG GetCurrentZone();                // position of the active zone, -1 without one
    void SetCurrentZone(long32 lID);      // it alone is selected then
    void SetHighlightRect(RECT rcHighLight); // in pixels of the image; scrolls it into view
    void SelectZones(); // placeholder

    CImgRender m_render;
};
