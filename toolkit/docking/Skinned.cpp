#include "toolkit/docking/Skinned.h"

#include "platform/core/Modules.h"
#include "platform/core/Templates.h"
#include "platform/gdi/Bitmap.h"
#include "platform/gdi/Surface.h"

IMPLEMENT_DYNCREATE(CSkinnedFrameWnd, CFrameWnd)
IMPLEMENT_DYNAMIC(CSkinnedToolBar, CToolBar)

namespace {
const CSize smallPicture(16, 16), largePicture(24, 24), room(7, 6); // around a button's picture
}

BOOL CSkinnedToolBar::AddBitmap(HINSTANCE module, LPCWSTR small, LPCWSTR large, int) {
    const auto id = uint32_t(reinterpret_cast<uintptr_t>(m_large ? large : small));
    const auto picture = platform::readTemplate<platform::ImageTemplate>(
        platform::findResource(module, platform::ResourceType::Bitmap, id));
    const auto icon = picture ? platform::iconFrom(*picture) : nullptr; // keeps its opacity
    const CSize size = m_large ? largePicture : smallPicture;
    if (!m_pictures && !m_pictures.Create(size.cx, size.cy, ILC_COLOR32 | ILC_MASK, 16, 16))
        return FALSE;
    SendMessage(TB_SETIMAGELIST, 0, reinterpret_cast<LPARAM>(m_pictures.m_hImageList));
    // A missing picture takes its place all the same, or all that follow would be wrong.
    const HICON handle =
        platform::addIcon(icon ? icon
                               : std::make_shared<platform::Icon>(platform::Icon{platform::Surface::create(
                                     size.cx, size.cy, platform::PixelFormat::Rgb32)}));
    const int index = m_pictures.Add(handle);
    ::DestroyIcon(handle);
    return icon && index >= 0;
}

void CSkinnedToolBar::DeleteBitmaps() {
    SendMessage(TB_SETIMAGELIST, 0, 0);
    m_pictures.DeleteImageList();
}

void CSkinnedToolBar::SetLargeButtons(BOOL large) {
    m_large = large;
    const CSize picture = large ? largePicture : smallPicture;
    SetSizes(picture + room, picture);
}
