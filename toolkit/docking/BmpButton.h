// A flat push button that shows a picture. Create it with BS_OWNERDRAW.
#pragma once

#include "platform/mfc/Controls.h"

class CBmpButton : public CButton {
    DECLARE_DYNAMIC(CBmpButton)
public:
    enum Type { BITMAP_BUTTON = 0, CLOSE_BUTTON = 2 }; // the close button draws a cross of its own
    enum State { RELEASED = 0, HELD = 1 };

    void SetBmpButtonType(int type);
    // The picture, a bitmap resource; its transparent parts show the button. Does nothing without a change.
    void SetBmpNonAB(UINT bitmapId);
    void CenterImage() { centred = true; } // else it lies in the upper left corner
    void UseXPStyle() { flat = true; }     // a frame only under the pointer
    // A click leaves the focus with `window`, or for null with the window that had it.
    void KickBackFocus(HWND window);
    State GetButtonState() const { return GetState() & BST_PUSHED ? HELD : RELEASED; }

    void DrawItem(LPDRAWITEMSTRUCT item) override;

protected:
    afx_msg void OnLButtonDown(UINT flags, CPoint point);
    afx_msg void OnLButtonDblClk(UINT flags, CPoint point);
    afx_msg void OnLButtonUp(UINT flags, CPoint point);
    afx_msg void OnMouseMove(UINT flags, CPoint point);
    afx_msg void OnMouseLeave();
    DECLARE_MESSAGE_MAP()

private:
    void setHot(bool isHot);

    int type = BITMAP_BUTTON;
    UINT pictureId = 0;
    CImageList picture;
    bool centred = false, flat = false, hot = false, returnsFocus = false;
    HWND focusTarget = nullptr;
};
