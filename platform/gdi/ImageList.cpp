/*
 * Keeps lists of equally sized pictures behind handles and draws them into device contexts.
 * Bitmaps and icons are converted on entry to 32-bit surfaces with the opacity in the top byte, so
 * drawing needs no separate mask. The drawing functions all end in ImageList_DrawIndirect, which
 * picks the size, cuts out the part, changes colours if asked and blends row by row. A drag is one
 * shared record: BeginDrag fills it, DragEnter, DragMove and DragLeave change its place and
 * visibility, and EndDrag clears it for the next. Nothing here paints the drag picture;
 * dragImage() exposes the record for that.
 */
#include "platform/gdi/ImageList.h"

#include "platform/core/Handle.h"
#include "platform/core/Lasting.h"
#include "platform/core/Machine.h"
#include "platform/gdi/Painter.h"

#include <algorithm>
#include <utility>

using namespace platform;

namespace {

// Pictures are 32 bits deep whatever was asked for; the fourth byte is the opacity.
struct ListedPicture {
    std::shared_ptr<const Surface> usual;    // in the list's size
    std::shared_ptr<const Surface> original; // in the largest size that is known

    std::shared_ptr<const Surface> grown() const {
        const SIZE size = onThisScreen(SIZE{usual->width, usual->height});
        // If scaling leaves the width alone, the stored picture serves as it is. Otherwise the
        // largest known version is resized, which keeps more detail than enlarging the usual one.
        return size.cx == usual->width ? usual : resized(*original, size);
    }
};

struct Images {
    int width = 0;
    int height = 0;
    bool masked = false;
    // Used when a drawing call passes CLR_DEFAULT. CLR_NONE puts nothing beneath the picture.
    COLORREF background = CLR_NONE;
    std::vector<ListedPicture> pictures; // never changed, so copies of a list share them
};

HandleTable<Images>& lists() {
    static auto& table = lasting<HandleTable<Images>>(imageListHandles);
    return table;
}

DragImage drag;

// Also false for a null list, so callers can pass the result of a lookup unchecked.
bool holds(const std::shared_ptr<Images>& images, int index) {
    return images && index >= 0 && index < int(images->pictures.size());
}

// Cuts a strip into pictures and adds them. `opacity(x, y, colour)` says what shows.
template <class Opacity>
int addStrip(HIMAGELIST handle, HBITMAP bitmap, const Opacity& opacity) {
    const auto images = lists().find(handle);
    const auto strip = surfaceOf(bitmap);
    if (!images || !strip || strip->width < images->width)
        return -1;
    const int first = int(images->pictures.size());
    // Takes whole pictures only: a strip 70 wide cut at 16 gives four, and the last 6 columns are
    // ignored.
    for (int left = 0; left + images->width <= strip->width; left += images->width) {
        auto picture = Surface::create(images->width, images->height, PixelFormat::Rgb32);
        // A strip lower than the list's pictures fills just their upper rows; a higher one is cut
        // off.
        for (int y = 0; y < std::min(images->height, strip->height); ++y) {
            auto* row = reinterpret_cast<uint32_t*>(picture->row(y));
            for (int x = 0; x < images->width; ++x) {
                const COLORREF colour = strip->pixel(left + x, y);
                row[x] = picture->encode(colour) | (opacity(left + x, y, colour) ? 0xFF000000 : 0);
            }
        }
        // No larger version is known, so both members share one surface.
        images->pictures.push_back({picture, picture});
    }
    return first;
}

uint32_t mixed(uint32_t pixel, uint32_t colour, uint32_t share) { // weight, out of 4
    uint32_t result = pixel & 0xFF000000;
    // Each channel is weighted in quarters, and the opacity in the top byte is left alone. With a
    // share of 1, 200 mixed with 40 gives (200 * 3 + 40) / 4 = 160.
    for (int shift = 0; shift < 24; shift += 8)
        result |= ((pixel >> shift & 0xFF) * (4 - share) + (colour >> shift & 0xFF) * share) / 4 << shift;
    return result;
}

uint32_t greyed(uint32_t pixel) {
    // The weights add up to 256, so the shift brings the sum back to 0 to 255. Halving and adding
    // 128 then moves it into the paler half: black becomes 128 and white stays 255.
    const uint32_t grey = ((pixel >> 16 & 0xFF) * 77 + (pixel >> 8 & 0xFF) * 151 + (pixel & 0xFF) * 28) >> 8;
    const uint32_t pale = 128 + grey / 2;
    return (pixel & 0xFF000000) | pale << 16 | pale << 8 | pale;
}

} // namespace

const DragImage& platform::dragImage() { return drag; }

// Of the flags only ILC_MASK counts. The initial size and the growth step are ignored, as the
// vector grows by itself.
HIMAGELIST ImageList_Create(int width, int height, UINT flags, int, int) {
    if (width <= 0 || height <= 0 || width > INT16_MAX || height > INT16_MAX)
        return nullptr;
    auto images = std::make_shared<Images>();
    images->width = width;
    images->height = height;
    images->masked = flags & ILC_MASK;
    return handleFrom<HIMAGELIST>(lists().add(std::move(images)));
}

BOOL ImageList_Destroy(HIMAGELIST images) { return lists().remove(images) != nullptr; }

HIMAGELIST ImageList_Duplicate(HIMAGELIST handle) {
    const auto images = lists().find(handle);
    // The copy gets its own vector but shares the surfaces, so adding or replacing in one list
    // leaves the other unchanged.
    return images ? handleFrom<HIMAGELIST>(lists().add(std::make_shared<Images>(*images))) : nullptr;
}

int ImageList_GetImageCount(HIMAGELIST handle) {
    const auto images = lists().find(handle);
    return images ? int(images->pictures.size()) : 0;
}

BOOL ImageList_GetIconSize(HIMAGELIST handle, int* width, int* height) {
    const auto images = lists().find(handle);
    if (!images)
        return FALSE;
    *width = images->width;
    *height = images->height;
    return TRUE;
}

int ImageList_AddMasked(HIMAGELIST handle, HBITMAP picture, COLORREF transparent) {
    const auto images = lists().find(handle);
    const auto strip = surfaceOf(picture);
    if (!images || !strip)
        return -1;
    // CLR_DEFAULT takes the top left pixel of the strip as the transparent colour.
    if (transparent == CLR_DEFAULT)
        transparent = strip->pixel(0, 0);
    // Without ILC_MASK at creation every pixel is opaque, whatever its colour.
    return addStrip(handle, picture,
                    [&](int, int, COLORREF colour) { return !images->masked || colour != transparent; });
}

int ImageList_ReplaceIcon(HIMAGELIST handle, int index, HICON iconHandle) {
    const auto images = lists().find(handle);
    const auto icon = findIcon(iconHandle);
    if (!images || !icon || !icon->picture || (index != -1 && !holds(images, index)))
        return -1;
    auto picture = Surface::create(images->width, images->height, PixelFormat::Rgb32);
    // Scales by picking one source pixel for each target pixel, opacity included. From 32 to 16
    // wide, column 5 reads column 10.
    for (int y = 0; y < images->height; ++y)
        for (int x = 0; x < images->width; ++x)
            reinterpret_cast<uint32_t*>(picture->row(y))[x] =
                reinterpret_cast<const uint32_t*>(icon->picture->row(
                    y * icon->picture->height / images->height))[x * icon->picture->width / images->width];
    if (index == -1) {
        index = int(images->pictures.size());
        images->pictures.emplace_back();
    }
    // A version that is no wider than the list's picture is of no use for growing, so the scaled
    // picture then stands in for it.
    const auto& original = icon->larger ? icon->larger : icon->picture;
    // Puts in new surfaces rather than painting over the old ones, which duplicated lists may
    // still share.
    images->pictures[size_t(index)] = {picture, original->width > picture->width ? original : picture};
    return index;
}

BOOL ImageList_Draw(HIMAGELIST images, int index, HDC context, int x, int y, UINT style) {
    return ImageList_DrawEx(images, index, context, x, y, 0, 0, CLR_DEFAULT, CLR_DEFAULT, style);
}

BOOL ImageList_DrawEx(HIMAGELIST images, int index, HDC context, int x, int y, int width, int height,
                      COLORREF background, COLORREF foreground, UINT style) {
    // Fields not set below stay zero, so the part starts at the picture's corner and ILS_SATURATE
    // is off.
    IMAGELISTDRAWPARAMS parameters{};
    parameters.cbSize = sizeof parameters;
    parameters.himl = images;
    parameters.i = index;
    parameters.hdcDst = context;
    parameters.x = x;
    parameters.y = y;
    parameters.cx = width;
    parameters.cy = height;
    parameters.rgbBk = background;
    parameters.rgbFg = foreground;
    parameters.fStyle = style;
    return ImageList_DrawIndirect(&parameters);
}

BOOL ImageList_DrawIndirect(IMAGELISTDRAWPARAMS* parameters) {
    const auto context = findContext(parameters->hdcDst);
    const auto images = lists().find(parameters->himl);
    if (!context || !holds(images, parameters->i))
        return FALSE;
    const ListedPicture& listed = images->pictures[size_t(parameters->i)];
    // Holds a share of the surface while it is drawn, which matters for a grown picture that is in
    // no list.
    const auto shown = parameters->fStyle & ILD_DPISCALE ? listed.grown() : listed.usual;
    const Surface& picture = *shown;
    const int fromX = std::clamp(parameters->xBitmap, 0, picture.width),
              fromY = std::clamp(parameters->yBitmap, 0, picture.height);
    // A size of 0 or less means the whole picture, limited to what lies beyond the starting point:
    // 16 wide from column 4 leaves 12.
    const int width = std::min(parameters->cx > 0 ? parameters->cx : picture.width, picture.width - fromX);
    const int height = std::min(parameters->cy > 0 ? parameters->cy : picture.height, picture.height - fromY);
    const POINT corner = context->toDevice(POINT{parameters->x, parameters->y});

    const COLORREF background = parameters->rgbBk == CLR_DEFAULT ? images->background : parameters->rgbBk;
    const COLORREF foreground =
        parameters->rgbFg == CLR_DEFAULT ? systemColour(COLOR_HIGHLIGHT) : parameters->rgbFg;
    const uint32_t tint = foreground == CLR_NONE ? 0 : picture.encode(foreground);
    // The weight of the tint in quarters. ILD_BLEND50 wins if both blend flags are set, and
    // CLR_NONE turns tinting off.
    const uint32_t share = foreground == CLR_NONE             ? 0
                           : parameters->fStyle & ILD_BLEND50 ? 2
                           : parameters->fStyle & ILD_BLEND25 ? 1
                                                              : 0;
    const bool grey = parameters->fState & ILS_SATURATE;
    std::vector<uint32_t> row(grey || share ? size_t(width) : 0); // only for changed colours
    paint(*context, [&](Painter& painter) {
        // The background goes first, because blending leaves it visible through the transparent
        // pixels.
        if (background != CLR_NONE && !(parameters->fStyle & ILD_TRANSPARENT))
            painter.fill(RECT{corner.x, corner.y, corner.x + width, corner.y + height}, background);
        for (int y = 0; y < height; ++y) {
            const auto* from = reinterpret_cast<const uint32_t*>(picture.row(fromY + y)) + fromX;
            // Runs only when the row buffer exists. Greying comes before the tint, so the tint
            // keeps its colour.
            for (size_t x = 0; x < row.size(); ++x) {
                const uint32_t pixel = grey ? greyed(from[x]) : from[x];
                row[x] = share ? mixed(pixel, tint, share) : pixel;
            }
            painter.blend({corner.x, corner.y + y, width}, row.empty() ? from : row.data());
        }
    });
    return TRUE;
}

BOOL ImageList_BeginDrag(HIMAGELIST images, int index, int hotX, int hotY) {
    if (drag.images || !holds(lists().find(images), index))
        return FALSE;
    // The drag owns a duplicate of the list, so the caller may change or destroy its own
    // meanwhile. The picture stays hidden until DragEnter or DragShowNolock shows it.
    drag = {ImageList_Duplicate(images), index, {hotX, hotY}, nullptr, {0, 0}, false};
    return TRUE;
}
void ImageList_EndDrag() {
    // Destroys the duplicate made by BeginDrag. This must come before the reset, which forgets the
    // handle.
    ImageList_Destroy(drag.images);
    drag = {};
}
BOOL ImageList_DragEnter(HWND window, int x, int y) {
    drag.window = window;
    drag.position = {x, y};
    return ImageList_DragShowNolock(TRUE);
}
// A window that the drag has already left for another one can't hide the picture there.
BOOL ImageList_DragLeave(HWND window) { return window == drag.window && ImageList_DragShowNolock(FALSE); }
BOOL ImageList_DragMove(int x, int y) {
    drag.position = {x, y};
    return drag.images != nullptr;
}
BOOL ImageList_DragShowNolock(BOOL show) {
    // Without a drag the picture can't become visible, even if DragEnter is called.
    drag.visible = show && drag.images;
    return drag.images != nullptr;
}
HIMAGELIST ImageList_GetDragImage(POINT* position, POINT* hotSpot) {
    if (position)
        *position = drag.position;
    if (hotSpot)
        *hotSpot = drag.hotSpot;
    // The handle still belongs to the drag, and EndDrag destroys it.
    return drag.images;
}
