// The owner-drawn buttons that show the pictures of the training dialogs.
#pragma once

#include "platform/mfc/Controls.h"

// Draws a picture, which stays the dialog's, in a sunken frame.
class CPictureButton : public CButton {
public:
    static constexpr int FRAME = 2;

    virtual void SetBitmap(CBitmap* pBmp);
    void DrawItem(LPDRAWITEMSTRUCT lpDIS) override;

protected:
    virtual void DrawPicture(CDC& dc, CDC& picture, CSize size) = 0;
    CSize GetClientSize() const;
    afx_msg BOOL OnEraseBkgnd(CDC* pDC) { return TRUE; }
    DECLARE_MESSAGE_MAP()

    CBitmap* m_pBmp = nullptr;
};

// Magnifies by the largest whole factor that fits its place in the template, and takes the size of the
// result. A click posts MSG_ZOOMCLICKED with the picture's pixel to the parent.
class CBtnZoom : public CPictureButton {
public:
    void SetBitmap(CBitmap* pBmp) override;
    CRect GetRoom(); // its place in the template

private:
    void DrawPicture(CDC& dc, CDC& picture, CSize size) override;
    afx_msg void OnLButtonDown(UINT nFlags, CPoint point);
    DECLARE_MESSAGE_MAP()

    int m_nZoom = 0; // percent
    CRect m_rcOriginal;
};

// Takes the width of its picture, which grows on a fine screen, and stretches it to its own height.
class CBtnEnv : public CPictureButton {
public:
    void SetBitmap(CBitmap* pBmp) override;

private:
    void DrawPicture(CDC& dc, CDC& picture, CSize size) override;
};

// Shows its picture unscaled inside the frame.
class CBtnWordBitmap : public CPictureButton {
    void DrawPicture(CDC& dc, CDC& picture, CSize size) override;
};
