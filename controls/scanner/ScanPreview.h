// Shows the paper, the last test scan and the scan area, which the person drags. Rectangles are in its client
// pixels.
#pragma once

#include "controls/scanner/Tracker.h"
#include "platform/mfc/Controls.h"

class CScanPreview : public CStatic {
public:
    static constexpr UINT areaChanged = 0x100; // notification in WM_COMMAND, after a drag

    const CRect& GetScanSource() const { return m_rcScanSource; }
    const CRect& GetScanArea() const { return m_tracker.GetShapeRect(); }
    void Reset(const CRect& rcPaper); // drops the test scan
    void SetScanArea(const CRect& rcArea);
    // Fits the picture into the present scan area, where it stays. False when it cannot be loaded.
    bool LoadBmpFile(LPCWSTR strPath);

protected:
    DECLARE_MESSAGE_MAP()

private:
    afx_msg void OnPaint();
    afx_msg BOOL OnSetCursor(CWnd* pWnd, UINT nHitTest, UINT message);
    afx_msg void OnLButtonDown(UINT nFlags, CPoint point);
    bool Track(CPoint point);
    bool ZoomBitmap(CBitmap& bitmap);

    CTracker m_tracker;
    CRect m_rcScanSource; // the paper
    CBitmap m_zoomed;
    CRect m_rcZoomed;
};
