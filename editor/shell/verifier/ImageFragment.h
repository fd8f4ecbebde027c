// Shows the page image around one word, for the proofreading dialog. A click zooms; Shift or Ctrl reverses
// the direction. Make it with `new`; it deletes itself with its window.
#pragma once

#include "editor/shell/verifier/VerifierGeometry.h"
#include "platform/mfc/Wnd.h"
#include "toolkit/framework/IP.h"
#include "toolkit/framework/Image.h"

#include <optional>

class CImageFragment : public CWnd {
    DECLARE_DYNCREATE(CImageFragment)
public:
    static constexpr double kImageFrag_ScaleMin = 0.25, kImageFrag_ScaleMax = 2.0;

    CImageFragment();
    ~CImageFragment() override;
    BOOL Create(DWORD dwStyle, const RECT& rect, CWnd* pParent, UINT nID, CCreateContext* pContext = nullptr);
    void PostNcDestroy() override { delete this; }

    // Rectangles are twips of the image. The fragment's ink is tinted, the marks are highlighted.
    void SetImageFragment(HM::IP<HM::IImage> spImage, const RECT& rcFragment, std::vector<CRect> marks,
                          COLORREF clrFragment, COLORREF clrMarks);
    void ClearImageFragment();
    void SetViewScale(double dScale);
    double GetViewScale() const { return m_dScale; }
    void DoZoomViewScale(BOOL bZoomOut);

    CImageFragment* m_pTwin = nullptr; // zooms with this one, and must live as long

protected:
    afx_msg int OnCreate(LPCREATESTRUCT pCreate);
    afx_msg void OnPaint();
    afx_msg BOOL OnEraseBkgnd(CDC*) { return TRUE; }
    afx_msg void OnSize(UINT nType, int cx, int cy);
    afx_msg void OnLButtonDown(UINT nFlags, CPoint point);
    afx_msg BOOL OnSetCursor(CWnd* pWnd, UINT nHitTest, UINT nMessage);
    afx_msg void OnTimer(UINT_PTR nTimerID);
    DECLARE_MESSAGE_MAP()

private:
    // What is painted, built once for each fragment, scale and window size.
    struct CPicture {
        std::vector<BYTE> bits;
        int nBitsPerPixel = 1;
        CRect extent;
        CRect source;                // the part of the extent that is drawn
        CRect destination, fragment; // in client coordinates, like the marks
        std::vector<CRect> marks;
    };

    BOOL LoadImage();
    BOOL LoadRawImageData(const CRect& rect, std::vector<BYTE>& bits) const;
    static void MakeGrayImage(CPicture& picture);
    void DisposeImage();
    CRect GetDrawingArea() const;
    void DrawImage(CDC* pDC, const CRect& area) const;
    void DrawNoImage(CDC* pDC, const CRect& area);
    void SetZoomCursor() const;

    CFont m_font;
    HM::IP<HM::IImage> m_spImage;
    CRect m_rcFragment;
    std::vector<CRect> m_arMarks;
    COLORREF m_clrFragment = RGB(255, 0, 0), m_clrMarks = RGB(255, 255, 0);
    double m_dScale = 1.0;   // window pixels for a pixel of the image
    BOOL m_bZoomOut = FALSE; // the direction of the next click
    std::optional<CPicture> m_picture;
};
