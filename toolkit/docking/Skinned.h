// Frames and tool bars that a skin may paint. Without one they look like the system's own; what they add is
// tool bars whose pictures come one by one.
#pragma once

#include "platform/mfc/Bars.h"
#include "platform/mfc/Controls.h"

namespace platform {
struct Icon;
}

class CSkinnedFrameWnd : public CFrameWnd {
    DECLARE_DYNCREATE(CSkinnedFrameWnd)
};

class CSkinnedStatusBar : public CStatusBar {};
class CSkinnedHeaderCtrl : public CHeaderCtrl {};

class CSkinnedToolBar : public CToolBar {
    DECLARE_DYNAMIC(CSkinnedToolBar)
public:
    enum IMAGETYPE { TRANSPARENT_IMAGE };

    // Two bitmaps of one picture, for small and for large buttons. Pictures count from 0.
    BOOL AddBitmap(HINSTANCE module, LPCWSTR small, LPCWSTR large, int kind = TRANSPARENT_IMAGE);
    // The buttons of a tool bar resource, with their pictures from one of two strips, for small and for large
    // buttons.
    BOOL LoadToolBar(HINSTANCE module, UINT toolBarId, UINT smallStrip, UINT largeStrip);
    void DeleteBitmaps();
    void SetLargeButtons(BOOL large); // for the pictures that are added from now on

    HIMAGELIST GetPictures() const { return m_pictures; }

private:
    BOOL addPicture(std::shared_ptr<platform::Icon> small, std::shared_ptr<platform::Icon> large);

    CImageList m_pictures;
    BOOL m_large = FALSE;
};
