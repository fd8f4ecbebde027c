/*
 * Keeps pictures with an opacity for each pixel in a system image list that the object owns. Both
 * ways of adding, from a resource and from a pair of bitmaps, first make one strip of 32-bit
 * pixels, which addStrip cuts into pictures of the list's size. Drawing hands everything to the
 * system, which blends by the stored opacity.
 */
#include "toolkit/docking/AlphaImageList.h"

#include "platform/core/Modules.h"
#include "platform/core/Templates.h"
#include "platform/gdi/Surface.h"

#include <algorithm>

using platform::PixelFormat;
using platform::Surface;

namespace SKIN {

namespace {
// A pixel has four bytes, and the last of them is its opacity.
constexpr int pixelSize = 4, opacityByte = 3;
}

CAlphaImageList::CAlphaImageList(SIZE size)
    : size(size), images(ImageList_Create(size.cx, size.cy, ILC_COLOR32, 0, 1)) {}

CAlphaImageList::CAlphaImageList(const CAlphaImageList& other)
    : size(other.size), images(ImageList_Duplicate(other.images)) {}

// The parameter is already a copy. After the swap it holds the former list, which its destructor
// frees, so assigning an object to itself works too.
CAlphaImageList& CAlphaImageList::operator=(CAlphaImageList other) {
    size = other.size;
    std::swap(images, other.images);
    return *this;
}

CAlphaImageList::~CAlphaImageList() { ImageList_Destroy(images); }

int CAlphaImageList::LoadAlpha(HINSTANCE module, UINT bitmapId) {
    const auto picture = platform::readTemplate<platform::ImageTemplate>(
        platform::findResource(module, platform::ResourceType::Bitmap, bitmapId));
    const auto icon = picture ? platform::iconFrom(*picture) : nullptr;
    return icon ? addStrip(*icon->picture) : -1;
}

int CAlphaImageList::Add(HBITMAP colour, HBITMAP alpha) {
    const auto colours = platform::surfaceOf(colour), opacities = platform::surfaceOf(alpha);
    // Checked before anything is added, so a failure leaves the list as it was.
    if (!colours || !opacities)
        return -1;
    const auto strip = Surface::create(colours->width, colours->height, PixelFormat::Rgb32);
    for (int y = 0; y < strip->height; ++y)
        for (int x = 0; x < strip->width; ++x) {
            strip->setPixel(x, y, colours->pixel(x, y));
            // Written after the colour, so that setPixel cannot overwrite it. The channels of a
            // grey are equal, so green stands for all three: 255 is opaque, 0 is transparent.
            strip->row(y)[pixelSize * x + opacityByte] = GetGValue(opacities->pixel(x, y));
        }
    return addStrip(*strip);
}

// A picture of another size is centred, not scaled.
int CAlphaImageList::addStrip(const Surface& strip) {
    // New pictures go to the end, so the count before adding is the index of the first one.
    const int first = GetImageCount();
    const int width = std::min<int>(strip.width, size.cx), height = std::min<int>(strip.height, size.cy);
    // With a size of 16 x 16, a strip of 48 x 16 gives pictures from columns 0, 16 and 32. One 40
    // wide gives two, and its last 8 columns are dropped. One of 10 x 12 gives a single picture,
    // set 3 from the left and 2 from the top.
    for (int left = 0; left + width <= strip.width; left += width) {
        const auto picture = Surface::create(size.cx, size.cy, PixelFormat::Rgb32);
        for (int y = 0; y < height; ++y)
            std::copy_n(strip.row(y) + pixelSize * left, pixelSize * width,
                        picture->row(y + (size.cy - height) / 2) + pixelSize * ((size.cx - width) / 2));
        const HICON icon = platform::addIcon(std::make_shared<platform::Icon>(platform::Icon{picture}));
        // The list makes its own copy, so the icon can be destroyed at once.
        ImageList_AddIcon(images, icon);
        DestroyIcon(icon);
    }
    return first;
}

void CAlphaImageList::Draw(HDC context, int index, POINT corner, bool disabled) const {
    // Without a background colour the picture is blended with what the context already shows.
    // ILS_SATURATE takes the colour out of a disabled one.
    IMAGELISTDRAWPARAMS request{.cbSize = sizeof request,
                                .himl = images,
                                .i = index,
                                .hdcDst = context,
                                .x = corner.x,
                                .y = corner.y,
                                .rgbBk = CLR_NONE,
                                .rgbFg = CLR_NONE,
                                .fStyle = ILD_TRANSPARENT | ILD_DPISCALE,
                                .fState = disabled ? ILS_SATURATE : ILS_NORMAL};
    ImageList_DrawIndirect(&request);
}

} // namespace SKIN
