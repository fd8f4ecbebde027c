/*
 * Fills a tool bar with pictures one at a time, in small or large size. AddBitmap takes a picture
 * from bitmaps of its own and LoadToolBar cuts it out of a strip; both end in addPicture, which
 * appends to the one image list that the bar shows. The index in that list ties a picture to its
 * button, so the order of adding matters and no place may be skipped.
 */
#include "toolkit/docking/Skinned.h"

#include "platform/core/Modules.h"
#include "platform/core/Templates.h"
#include "platform/gdi/Bitmap.h"
#include "platform/gdi/Surface.h"
#include "platform/user/Resource.h"

IMPLEMENT_DYNCREATE(CSkinnedFrameWnd, CFrameWnd)
IMPLEMENT_DYNAMIC(CSkinnedToolBar, CToolBar)

namespace {
const CSize smallPicture(16, 16), largePicture(24, 24), room(7, 6); // around a button's picture

std::optional<platform::ImageTemplate> readPicture(HINSTANCE module, uint32_t id) {
    return platform::readTemplate<platform::ImageTemplate>(
        platform::findResource(module, platform::ResourceType::Bitmap, id));
}

// One picture of a strip, with its opacity. Its width is a whole number of bytes in every depth.
std::shared_ptr<platform::Icon> iconIn(const std::optional<platform::ImageTemplate>& strip, int index) {
    // Pictures are as wide as the strip is high: 64 x 16 holds four, and index 4 would need 80
    // columns. Null also covers a strip that is missing or shorter than the other one.
    if (!strip || (index + 1) * strip->height > strip->width)
        return nullptr;
    platform::ImageTemplate square = *strip;
    square.width = strip->height;
    square.pixels.assign(square.stride() * square.height, 0);
    // 16 pixels of 4 bits take 8 bytes, so picture 2 starts at byte 16 of each row. The source and
    // the square have strides of their own, and bytes that pad a row stay 0.
    const size_t rowBytes = size_t(square.width) * strip->bits / 8;
    for (size_t y = 0; y < square.height; ++y)
        std::copy_n(&strip->pixels[y * strip->stride() + size_t(index) * rowBytes], rowBytes,
                    &square.pixels[y * square.stride()]);
    return platform::iconFrom(square);
}

} // namespace

BOOL CSkinnedToolBar::AddBitmap(HINSTANCE module, LPCWSTR small, LPCWSTR large, int) {
    const auto iconOf = [=](LPCWSTR name) {
        const auto picture = readPicture(module, platform::resourceId(name));
        return picture ? platform::iconFrom(*picture) : nullptr;
    };
    return addPicture(iconOf(small), iconOf(large));
}

BOOL CSkinnedToolBar::LoadToolBar(HINSTANCE module, UINT toolBarId, UINT smallStrip, UINT largeStrip) {
    const auto description = platform::findToolBar(module, toolBarId);
    const auto small = readPicture(module, smallStrip), large = readPicture(module, largeStrip);
    const auto& strip = m_large ? large : small;
    // Only the strip for the current size is required. All of this is checked before the old
    // pictures go, so a failure here leaves the bar unchanged, and the height can be divided by
    // below.
    if (!description || !strip || strip->height == 0)
        return FALSE;
    // The old list must go first: the new pictures count from 0, and a list keeps the picture size
    // it was created with.
    DeleteBitmaps();
    SetLargeButtons(m_large);
    for (int index = 0; index < strip->width / strip->height; ++index)
        addPicture(iconIn(small, index), iconIn(large, index));
    const std::vector<UINT> commands(description->commands.begin(), description->commands.end());
    return SetButtons(commands.data(), int(commands.size()));
}

BOOL CSkinnedToolBar::addPicture(std::shared_ptr<platform::Icon> small,
                                 std::shared_ptr<platform::Icon> large) {
    const auto icon = m_large ? large : small;
    if (icon && large)
        icon->larger = large->picture; // small buttons grow on a fine screen
    const CSize size = m_large ? largePicture : smallPicture;
    // The list is made for the first picture, in the size that is set at that moment. A later
    // SetLargeButtons does not change it until DeleteBitmaps has been called.
    if (!m_pictures && !m_pictures.Create(size.cx, size.cy, ILC_COLOR32 | ILC_MASK, 16, 16))
        return FALSE;
    // Sent every time, since the list may have just been made. The bar's window must exist by now.
    SendMessage(TB_SETIMAGELIST, 0, reinterpret_cast<LPARAM>(m_pictures.m_hImageList));
    // A missing picture takes its place all the same, or all that follow would be wrong.
    const HICON handle =
        platform::addIcon(icon ? icon
                               : std::make_shared<platform::Icon>(platform::Icon{platform::Surface::create(
                                     size.cx, size.cy, platform::PixelFormat::Rgb32)}));
    const int index = m_pictures.Add(handle);
    ::DestroyIcon(handle);
    // FALSE for a missing picture does not mean that nothing was added: the blank one has used up
    // an index.
    return icon && index >= 0;
}

void CSkinnedToolBar::DeleteBitmaps() {
    // The bar does not own the list, so it has to let go of it before the list is destroyed.
    SendMessage(TB_SETIMAGELIST, 0, 0);
    m_pictures.DeleteImageList();
}

void CSkinnedToolBar::SetLargeButtons(BOOL large) {
    m_large = large;
    const CSize picture = large ? largePicture : smallPicture;
    // Small buttons become 23 x 22 and large ones 31 x 30. MFC wants at least 7 more in width and
    // 6 in height than the picture has.
    SetSizes(picture + room, picture);
}
