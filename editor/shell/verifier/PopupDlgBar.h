// The bar that holds the docked verifier. Docked, its height is changed by a splitter along its bottom edge.
#pragma once

#include "editor/shell/verifier/PopupVer.h"
#include "platform/mfc/Bars.h"

class CPopupDlgBar : public CDialogBar {
    DECLARE_DYNAMIC(CPopupDlgBar)
public:
    ~CPopupDlgBar() override { DestroyWindow(); }

    BOOL Create(CWnd* pParent, UINT nTemplateID, UINT nStyle, UINT nID);
    void Show(int nShow); // SW_SHOW or SW_HIDE
    void SetWidth(int cx) { m_sizeDocked.cx = cx + 4; }
    // Shows the bar. A zoom that the verifier has already stays.
    void Update(const CVerifierText& text, int nZoom, HM::IP<HM::IImage> spImage);
    BOOL CanTrackSplitter() const;
    CSize CalcDynamicLayout(int nLength, DWORD dwMode) override;

    // For the settings. It outlasts the window: a floating bar goes with the host's window, before its frame.
    struct CState {
        BOOL bFloating = FALSE;
        CPoint ptFloating{CW_USEDEFAULT, 0}; // where it floats, or did last
        int nZoom = CPopupVer::NO_ZOOM, nZoomDir = 0;
    };
    CState GetState() const;

    CSize m_sizeDocked, m_sizeFloating;
    CPopupVer* m_pPopupVer = nullptr; // null while the bar has no window

protected:
    void DoPaint(CDC* pDC) override;
    afx_msg void OnDestroy();
    afx_msg void OnSize(UINT nType, int cx, int cy);
    afx_msg BOOL OnSetCursor(CWnd* pWnd, UINT nHitTest, UINT nMessage);
    afx_msg void OnLButtonDown(UINT nFlags, CPoint point);
    afx_msg void OnMouseMove(UINT nFlags, CPoint point);
    afx_msg void OnLButtonUp(UINT nFlags, CPoint point);
    afx_msg void OnCaptureChanged(CWnd* pWnd);
    DECLARE_MESSAGE_MAP()

private:
    void InvertTracker();
    void EndTracking();

    CState m_lastState;
    BOOL m_bTracking = FALSE;
    int m_nTrackMin = 0, m_nTrackMax = 0, m_nTrackPos = 0; // on the screen
};
