/*
 * Hands out, replaces and cuts the pixels of kernel pages. Requests go through CPage to the page's
 * picture; its pixels are cropped and scaled into a new buffer, which the caller gives back to
 * krnFree, while writes put a changed picture back through Attach. The row alignment and the area
 * mode are shared by all callers, whatever session number they pass, and the next krnGetImgArea
 * uses up the mode.
 */
#include "toolkit/kernel/PageImages.h"

#include "toolkit/store/KernelPages.h"
#include "toolkit/support/OrNothing.h"

#include <algorithm>
#include <utility>

using store::Picture;
using store::Pixels;

namespace {

constexpr int failed = -1;
constexpr int thumbnailSide = 256;
constexpr int longestSide = 32767;

struct AreaOptions {
    int first = 0, alignment = 4, last = 1;
};
AreaOptions options;
int areaMode = AREA_PLAIN;

// Rounds up to whole bytes: 10 pixels of one bit need (10 + 7) / 8 = 2.
int usedBytes(int width, int bits) { return (width * bits + 7) / 8; }

IMGINFO describe(const Picture& picture, SIZE size, int alignment) {
    const int bits = std::min(picture.depth(), 24);
    // Ten pixels of 24 bits use 30 bytes, which an alignment of 4 pads to 32.
    const int rowBytes = (usedBytes(size.cx, bits) + alignment - 1) / alignment * alignment;
    return {size.cx, size.cy, picture.xDpi, picture.yDpi, rowBytes, WORD(bits), WORD(picture.typeCode())};
}

bool isSound(SIZE size) {
    return std::min(size.cx, size.cy) > 0 && std::max(size.cx, size.cy) <= longestSide;
}

// Thin strokes survive: one pixel of ink is enough for the one that stands for it.
Pixels reducedKeepingInk(const Pixels& ink, SIZE size) {
    const size_t rowBytes = size_t(usedBytes(size.cx, 1));
    std::vector<BYTE> rows(rowBytes * size_t(size.cy));
    for (int y = 0; y < ink.height(); ++y)
        for (int x = 0; x < ink.width(); ++x)
            if (ink.isInk(x, y)) {
                // Meant for shrinking, where several pixels fall on one: from 10 columns to 3,
                // column 7 goes to 7 * 3 / 10 = 2. Enlarging this way would leave gaps.
                const size_t column = size_t(x * size.cx / ink.width()),
                             row = size_t(y * size.cy / ink.height());
                // The leftmost pixel is the highest bit: column 10 sets 0x20 in byte 1.
                rows[row * rowBytes + column / 8] |= BYTE(0x80 >> column % 8);
            }
    return Pixels::fromRows(rows.data(), size, 1, rowBytes);
}

Pixels resized(const Pixels& pixels, SIZE size, bool keepInk) {
    if (!pixels || (size.cx == pixels.width() && size.cy == pixels.height()))
        return pixels;
    // Ink is kept just for one-bit pixels that grow in neither direction; the rest is scaled and
    // brought back to the depth it had.
    if (keepInk && pixels.depth() == 1 && size.cx <= pixels.width() && size.cy <= pixels.height())
        return reducedKeepingInk(pixels, size);
    return pixels.scaled(size).inDepth(pixels.depth());
}

} // namespace

int krnGetImgInfo(int, HPAGE page, IMAGEINDEX image, IMGINFO* info) {
    const CImage picture = CPage(page).GetImage(image);
    if (!picture || !info)
        return failed;
    *info = describe(*picture, {picture->width(), picture->height()}, 4);
    return 0;
}

int krnGetImgArea(int, HPAGE page, IMAGEINDEX image, const RECT& area, const SIZE* size, IMGINFO* info,
                  BYTE*& buffer) {
    // Taken before any check, so a call that fails uses up the mode as well.
    const int mode = std::exchange(areaMode, AREA_PLAIN);
    CImage picture = CPage(page).GetImage(image);
    if (!picture || !info)
        return failed;
    if (mode == AREA_ONE_BIT)
        picture = picture->blackWhite();
    const RECT whole{0, 0, picture->width(), picture->height()};
    RECT part;
    if (!IntersectRect(&part, &area, &whole))
        return failed;
    // Without a size the clipped part sets it, not the requested area: columns -10 to 50 give a
    // width of 50.
    const SIZE wanted = size ? *size : SIZE{part.right - part.left, part.bottom - part.top};
    if (!isSound(wanted))
        return failed;
    const Pixels pixels =
        toolkit::orNothing([&] { return resized(picture->pixels().part(part), wanted, mode != AREA_PLAIN); });
    const IMGINFO result = describe(*picture, wanted, options.alignment);
    // The parentheses zero the buffer, padding included, and nothrow turns a lack of memory into
    // null. The caller's info and buffer are written after this last check, so a failure leaves
    // them alone.
    BYTE* const rows =
        pixels ? new (std::nothrow) BYTE[size_t(result.rowBytes) * size_t(result.height)]() : nullptr;
    if (!rows)
        return failed;
    pixels.toRows(rows, size_t(result.rowBytes));
    *info = result;
    buffer = rows;
    return 0;
}

int krnFree(BYTE* buffer) {
    delete[] buffer;
    return buffer ? 0 : failed;
}

int KernelGetAreaOptions(int, int* first, int* alignment, int* last) {
    *first = options.first;
    *alignment = options.alignment;
    *last = options.last;
    return 0;
}
int KernelSetAreaOptions(int, int first, int alignment, int last) {
    if (alignment != 2 && alignment != 4)
        return failed;
    // A refused alignment leaves all three values as they were.
    options = {first, alignment, last};
    return 0;
}
int KernelSetAreaMode(int, int mode) {
    areaMode = mode;
    return 0;
}

int krnPutImgArea(int, const IMGINFO* info, const BYTE* buffer, HPAGE page, int left, int top, int) {
    const CImage picture = Picture::find(page);
    if (!picture || !info || !buffer || !isSound({info->width, info->height}))
        return failed;
    const int bits = info->bitsPerPixel;
    // Rows may be longer than their pixels need but not shorter, or reading the last one would run
    // past its end.
    if ((bits != 1 && bits != 8 && bits != 24) || info->rowBytes < usedBytes(info->width, bits))
        return failed;
    const Pixels patch = Pixels::fromRows(buffer, {info->width, info->height}, bits, size_t(info->rowBytes));
    return CPage(page).Attach(picture->withPixels(picture->pixels().with(patch, {left, top})), II_PAGE);
}

CPage::CPage() : page(store::createKernelPage(nullptr)), owned(true) {}

CPage::~CPage() {
    // An existing page is only borrowed, which lets the functions above wrap one in a temporary
    // CPage without ending it.
    if (owned)
        store::freeKernelPage(page);
}

CImage CPage::GetImage(IMAGEINDEX image) const {
    const CImage picture = Picture::find(page);
    if (!picture || image == II_PAGE)
        return picture;
    return image == II_BLACKWHITE  ? picture->blackWhite()
           : image == II_THUMBNAIL ? picture->thumbnail(thumbnailSide)
                                   : nullptr;
}

int CPage::Attach(CImage picture, IMAGEINDEX image) {
    return image == II_PAGE && store::setEditedPicture(page, std::move(picture)) ? 0 : failed;
}

int ImgTransformRegion(const CImage& image, const RECT* rectangles, int count, const SIZE* size, WORD format,
                       DWORD, CImage& result) {
    if (!image || !rectangles || count <= 0)
        return failed;
    const std::span region(rectangles, size_t(count));
    RECT bounds{};
    // UnionRect ignores empty rectangles, so starting from zeros doesn't stretch the bounds to the
    // origin: columns 100-200 and 300-400 give 100-400.
    for (const RECT& rectangle : region)
        UnionRect(&bounds, &bounds, &rectangle);
    const SIZE own{bounds.right - bounds.left, bounds.bottom - bounds.top}, wanted = size ? *size : own;
    if (!isSound(own) || !isSound(wanted))
        return failed;
    const int depth = format == store::typeBlackWhite ? 1 : format == store::typeGrey ? 8 : 32;
    // Whitening comes before cropping, while the rectangles still match the image's coordinates.
    const Pixels pixels =
        resized(image->pixels().onlyWithin(region).part(bounds), wanted, false).inDepth(depth);
    const CImage made = Picture::from(pixels, image->xDpi, image->yDpi);
    if (!made)
        return failed;
    result = made;
    return 0;
}
