// The overview: a small floating window with the whole page, on which a red rectangle marks what the image
// view shows. Dragging the rectangle scrolls the view.
#pragma once

#include "platform/mfc/Bars.h"
#include "platform/mfc/Frame.h"
#include "toolkit/framework/Document.h"

class CImageView;

class CMiniImageFrame : public CMiniFrameWnd {
    DECLARE_DYNCREATE(CMiniImageFrame)
public:
    CImageView* m_pView = nullptr;

    BOOL Create(CWnd* pParent);
    void LoadTexts();                      // in the current language
    void SetImage(HM::IP<HM::IPage> page); // hides the window for no page, or a page without an image
    BOOL IsReady() const { return m_bReady; }
    void SetVisible(BOOL bShow); // only a request: without an image it stays hidden
    void Notify();               // the view shows another part now

protected:
    afx_msg void OnPaint();
    afx_msg BOOL OnEraseBkgnd(CDC* pDC);
    afx_msg int OnMouseActivate(CWnd* pDesktop, UINT nHitTest, UINT message);
    afx_msg LRESULT OnNcHitTest(CPoint point);
    afx_msg BOOL OnSetCursor(CWnd* pWnd, UINT nHitTest, UINT message);
    afx_msg void OnLButtonDown(UINT nFlags, CPoint point);
    afx_msg void OnMouseMove(UINT nFlags, CPoint point);
    afx_msg void OnLButtonUp(UINT nFlags, CPoint point);
    afx_msg void OnSysCommand(UINT nID, LPARAM lParam);
    afx_msg void OnDestroy();
    DECLARE_MESSAGE_MAP()

private:
    void Show(); // without activating it

    HM::IP<HM::IImage> m_pImage;
    BOOL m_bReady = FALSE; // else the page is blank until PSChanged tells of its thumbnail
    BOOL m_bVisible = FALSE;
    bool m_bPlaced = false;
    CRect m_rcImage; // in its own pixels
    CRect m_rcView;  // what the view shows, in client coordinates
    CPoint m_ptDrag; // of the last step
};
