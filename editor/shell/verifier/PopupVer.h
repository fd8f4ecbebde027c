// The verifier: the scan's ink for the text at the caret, with the current word in red. Created with WS_POPUP
// it is dynamic and floats above the word; as a child it is docked and shows a window into the page image.
// Make it with `new`; it deletes itself with its window, also when that cannot be created.
#pragma once

#include "editor/shell/verifier/VerifierGeometry.h"
#include "toolkit/docking/BmpButton.h"
#include "toolkit/framework/IP.h"
#include "toolkit/framework/Image.h"

class CPopupVer : public CWnd {
public:
    static constexpr int NO_ZOOM = -1, MIN_ZOOM = 25, MAX_ZOOM = 200;
    static constexpr int ZOOM_STEPS[] = {25, 50, 75, 100, 150, 200}; // as the zoom commands follow each other

    BOOL Create(LPCTSTR pszClassName, LPCTSTR pszTitle, DWORD dwStyle, const RECT& rect, CWnd* pParent,
                UINT nID, CCreateContext* pContext = nullptr) override;
    void PostNcDestroy() override;

    // With the direction 0, `nZoom` counts only while there is no zoom yet.
    void Update(const CVerifierText& text, int nZoom, int nZoomDir, HM::IP<HM::IImage> spImage);
    void EnableContent(BOOL bHasPage); // without a page it is blank and ignores updates
    void Uninitialize();               // lets go of the image and closes the tools

    void Zoom(int iZoomFactor);
    void ZoomIn();
    void ZoomOut();
    BOOL CanZoomIn() const { return m_nZoom < MAX_ZOOM; }
    BOOL CanZoomOut() const { return m_nZoom > MIN_ZOOM; }
    int GetZoom() const { return m_nZoom; }
    int GetZoomDir() const;                    // of the next click: 1 in, -1 out
    void RestoreZoom(int nZoom, int nZoomDir); // from the settings; a zoom out of range is none
    void SaveDynamicZoom() const;
    BOOL ShowHideCloseButton();
    static int GetButtonSide();

protected:
    afx_msg void OnDestroy();
    afx_msg void OnPaint();
    afx_msg void OnSize(UINT nType, int cx, int cy);
    afx_msg void OnMouseMove(UINT nFlags, CPoint point);
    afx_msg void OnLButtonDown(UINT nFlags, CPoint point);
    afx_msg int OnMouseActivate(CWnd* pDesktop, UINT nHitTest, UINT nMessage);
    afx_msg BOOL OnSetCursor(CWnd* pWnd, UINT nHitTest, UINT nMessage);
    afx_msg void OnTimer(UINT_PTR nTimerID);
    afx_msg void OnCloseVerifier();
    DECLARE_MESSAGE_MAP()

private:
    bool HasPicture() const { return m_bHasPage && m_bmpContent.m_hObject; }
    void Refresh();
    CVerifierLayout LayOut();
    void Compose(const CVerifierLayout& layout);
    void DrawPiece(CDC& dc, const CVerifierLayout::CPiece& piece);
    void ShowTools(CPoint ptCursor);
    void CloseTools();

    CVerifierText m_text;
    HM::IP<HM::IImage> m_spImage;
    CBitmap m_bmpContent; // composed once for each text and zoom
    CSize m_sizeBmp;
    int m_nZoom = NO_ZOOM;
    int m_nZoomDir = 0; // of the last step
    BOOL m_bDynamic = FALSE;
    CPoint m_ptViewOrg; // docked: the corner of what it shows of the image
    BOOL m_bHasPage = TRUE;
    BOOL m_bIgnoreMove = FALSE; // the move that follows a zooming click is not the user's
    HWND m_hToolsFrame = nullptr;
    CBmpButton m_btnClose;
};
