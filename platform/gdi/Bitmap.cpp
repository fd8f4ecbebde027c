/*
 * Brings pixels from resources, files and caller memory into surfaces, and hands these out as
 * bitmap and icon handles. Each source has its own row padding, row order and colour table, which
 * the surfaceFrom() overloads and the creating functions reconcile. Bitmaps are registered as
 * drawing objects, icons in a table of their own. Failure travels as a null surface, which
 * addBitmap() turns into a null handle, so callers can chain the steps. Surfaces are shared
 * pointers and outlast their handle while somebody still uses them.
 */
#include "platform/gdi/Bitmap.h"

#include "platform/core/Files.h"
#include "platform/core/Handle.h"
#include "platform/core/Lasting.h"
#include "platform/core/Machine.h"
#include "platform/core/Modules.h"
#include "platform/core/Templates.h"
#include "platform/gdi/BmpFile.h"
#include "platform/gdi/Copy.h"
#include "platform/gdi/Painter.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>

using namespace platform;

namespace {

HandleTable<Icon>& icons() {
    // Set up at the first use; later calls get the same table.
    static auto& table = lasting<HandleTable<Icon>>(iconHandles);
    return table;
}

// The depths that are cast to PixelFormat here. 8 is left out: surfaceFrom() widens such pixels to
// 32 bits, and the functions that create bitmaps refuse it.
bool known(UINT depth) { return depth == 1 || depth == 4 || depth == 24 || depth == 32; }

bool sensible(const BITMAPINFOHEADER& header) {
    // Longer headers pass because they begin with the same fields. INT32_MIN is excluded since its
    // absolute value does not fit an int, and callers take std::abs of the height.
    return header.biSize >= sizeof header && header.biCompression == BI_RGB && header.biHeight != INT32_MIN &&
           (known(header.biBitCount) || header.biBitCount == 8);
}

} // namespace

namespace platform {

// Answers with the number of bytes written. Without a buffer it gives the number it would write
// for `size`, and with a buffer that is too small 0.
int Bitmap::describe(int size, void* description) const {
    const int depth = int(surface->format);
    // Rows of an ordinary bitmap are reported with padding to 2 bytes, as CreateBitmap takes them:
    // 17 pixels of 1 bit give (17 + 15) / 16 * 2 = 4 bytes. A section reports its real stride,
    // because the caller works on that memory directly.
    const int wordPadded = (surface->width * depth + 15) / 16 * 2;
    DIBSECTION all{};
    all.dsBm = {0,
                surface->width,
                surface->height,
                section ? int(surface->stride()) : wordPadded,
                1,
                WORD(depth),
                section ? surface->memory() : nullptr};
    all.dsBmih.biSize = sizeof all.dsBmih;
    all.dsBmih.biWidth = surface->width;
    all.dsBmih.biHeight = surface->bottomUp ? surface->height : -surface->height;
    all.dsBmih.biPlanes = 1;
    all.dsBmih.biBitCount = WORD(depth);
    all.dsBmih.biSizeImage = DWORD(surface->size());
    // A section described into a buffer too small for a DIBSECTION still yields the BITMAP part.
    const int written = section && size >= int(sizeof all) ? int(sizeof all) : int(sizeof all.dsBm);
    if (!description)
        return written;
    if (size < written)
        return 0;
    // dsBm is the first member, so copying only the beginning of `all` gives a complete BITMAP.
    std::memcpy(description, &all, size_t(written));
    return written;
}

HBITMAP addBitmap(std::shared_ptr<Surface> surface) {
    // Lets callers pass on the result of a failed creation unchecked.
    if (!surface)
        return nullptr;
    auto bitmap = std::make_shared<Bitmap>();
    bitmap->surface = std::move(surface);
    return static_cast<HBITMAP>(addObject(std::move(bitmap)));
}

std::shared_ptr<Surface> surfaceOf(HBITMAP handle) {
    const auto bitmap = findObjectOf<Bitmap>(handle);
    return bitmap ? bitmap->surface : nullptr;
}

const RGBQUAD* coloursOf(const BITMAPINFO& description) {
    // Counts from the header's own size rather than from bmiColors, as a longer header pushes the
    // colours back.
    return reinterpret_cast<const RGBQUAD*>(reinterpret_cast<const BYTE*>(&description) +
                                            description.bmiHeader.biSize);
}

std::shared_ptr<Surface> surfaceFrom(const BITMAPINFO& description, const void* bits) {
    return surfaceFrom(description.bmiHeader, coloursOf(description), bits);
}

std::shared_ptr<Surface> surfaceFrom(const BITMAPINFOHEADER& header, const RGBQUAD* colours,
                                     const void* bits) {
    if (!bits || !sensible(header))
        return nullptr;
    const int depth = header.biBitCount, width = header.biWidth, height = std::abs(header.biHeight);
    const bool bottomUp = header.biHeight > 0;
    // Length of a full colour table: 2, 16 or 256 entries, and 0 for 24 and 32 bits.
    const size_t all = depth > 8 ? 0 : size_t(1) << depth;
    const auto colour = [&](size_t i) {
        // A biClrUsed of 0 means a full table. Otherwise entries past it are not in the caller's
        // memory and become black: with 4 bits and biClrUsed 3, entries 0 to 2 are read and 3 to
        // 15 are not.
        return i < header.biClrUsed || !header.biClrUsed
                   ? RGB(colours[i].rgbRed, colours[i].rgbGreen, colours[i].rgbBlue)
                   : RGB(0, 0, 0);
    };
    auto* const memory =
        static_cast<uint8_t*>(const_cast<void*>(bits)); // only read through the copying functions
    if (depth != 8) {
        // No pixels are copied here, so the caller's memory has to outlive the surface. The 8-bit
        // way below makes a copy instead.
        auto surface = Surface::on(memory, width, height, PixelFormat(depth), bottomUp);
        for (size_t i = 0; surface && i < all; ++i)
            surface->colours[i] = colour(i);
        return surface;
    }
    auto surface = Surface::create(width, height, PixelFormat::Rgb32);
    if (!surface)
        return nullptr;
    uint32_t table[256];
    // Each of the 256 colours is encoded once, which leaves one lookup per pixel.
    for (size_t i = 0; i < all; ++i)
        table[i] = surface->encode(colour(i));
    std::vector<uint32_t> row(size_t(width), 0);
    for (int y = 0; y < height; ++y) {
        // y counts from the top, so memory with the bottom row first is read from its end: of 4
        // rows, y 0 is row 3. Rows are padded to 4 bytes, thus 5 pixels take 8.
        const uint8_t* from = memory + size_t(bottomUp ? height - 1 - y : y) * size_t((width + 3) / 4 * 4);
        std::transform(from, from + width, row.begin(), [&](uint8_t index) { return table[index]; });
        surface->write(0, y, width, row.data());
    }
    return surface;
}

std::shared_ptr<Surface> surfaceFrom(const ImageTemplate& picture) {
    auto surface = known(picture.bits)
                       ? Surface::create(picture.width, picture.height, PixelFormat(picture.bits))
                       : nullptr;
    // The sizes must agree exactly, as the copy below runs over all of the template's pixels.
    if (!surface || picture.pixels.size() != surface->size())
        return nullptr;
    std::copy(picture.pixels.begin(), picture.pixels.end(), surface->memory());
    std::copy_n(picture.colours.begin(), std::min(picture.colours.size(), surface->colours.size()),
                surface->colours.begin());
    return surface;
}

HICON addIcon(std::shared_ptr<Icon> icon) { return handleFrom<HICON>(icons().add(std::move(icon))); }
std::shared_ptr<Icon> findIcon(HICON handle) { return icons().find(handle); }

std::shared_ptr<Icon> iconFrom(const ImageTemplate& picture) {
    const auto surface = surfaceFrom(picture);
    if (!surface)
        return nullptr;
    auto icon = std::make_shared<Icon>();
    // A 32-bit surface is used directly. It was made a moment ago for this icon alone, so writing
    // opacity into it disturbs nobody.
    icon->picture = surface->format == PixelFormat::Rgb32 ? surface : converted(*surface, PixelFormat::Rgb32);
    icon->hotSpot = {picture.hotX, picture.hotY};
    // Without opacity of its own the picture is made solid; whatever the fourth bytes held would
    // otherwise count as opacity when the icon is blended.
    if (!picture.hasAlpha)
        for (int y = 0; y < surface->height; ++y)
            for (int x = 0; x < surface->width; ++x)
                icon->picture->row(y)[x * 4 + 3] = 0xFF;
    return icon;
}

} // namespace platform

HBITMAP CreateBitmap(int width, int height, UINT planes, UINT bitsPerPixel, const void* bits) {
    auto surface = planes == 1 && known(bitsPerPixel)
                       ? Surface::create(width, height, PixelFormat(bitsPerPixel))
                       : nullptr;
    if (!surface)
        return nullptr;
    surface->usesContextColours = bitsPerPixel == 1;
    // Bytes in one row of the caller's data: 10 pixels of 24 bits give (240 + 15) / 16 * 2 = 30.
    // Rows are copied singly because the surface may pad its own differently.
    const size_t given = (size_t(width) * bitsPerPixel + 15) / 16 * 2;
    for (int y = 0; bits && y < height; ++y)
        std::memcpy(surface->row(y), static_cast<const uint8_t*>(bits) + given * size_t(y), given);
    return addBitmap(std::move(surface));
}

HBITMAP CreateCompatibleBitmap(HDC handle, int width, int height) {
    const auto context = findContext(handle);
    if (!context)
        return nullptr;
    // Only a memory context lends its bitmap's format, colour table and use of context colours. So
    // a memory context holding a 1-bit bitmap gives another 1-bit one; for other contexts the
    // result has 32 bits.
    const Surface* model = context->memory ? context->state.bitmap->surface.get() : nullptr;
    auto surface = Surface::create(width, height, model ? model->format : PixelFormat::Rgb32);
    if (surface && model) {
        surface->colours = model->colours;
        surface->usesContextColours = model->usesContextColours;
    }
    return addBitmap(std::move(surface));
}

HBITMAP CreateDIBSection(HDC, const BITMAPINFO* description, UINT, void** bits, HANDLE, DWORD) {
    // Cleared first, so that the caller finds null after each failure below.
    if (bits)
        *bits = nullptr;
    // 8 bits are refused although surfaceFrom() reads them: the caller writes straight into this
    // memory, so its layout must be the described one and cannot be converted.
    if (!description || !sensible(description->bmiHeader) || !known(description->bmiHeader.biBitCount))
        return nullptr;
    const BITMAPINFOHEADER& header = description->bmiHeader;
    auto surface = Surface::create(header.biWidth, std::abs(header.biHeight), PixelFormat(header.biBitCount),
                                   header.biHeight > 0);
    if (!surface)
        return nullptr;
    const RGBQUAD* const colours = coloursOf(*description);
    for (size_t i = 0; i < surface->colours.size(); ++i)
        if (i < header.biClrUsed || !header.biClrUsed)
            surface->colours[i] = RGB(colours[i].rgbRed, colours[i].rgbGreen, colours[i].rgbBlue);
    auto bitmap = std::make_shared<Bitmap>();
    bitmap->surface = std::move(surface);
    // From now on describe() reveals the address and stride of the pixels.
    bitmap->section = true;
    if (bits)
        *bits = bitmap->surface->memory();
    return static_cast<HBITMAP>(addObject(std::move(bitmap)));
}

static HBITMAP loadBitmapFile(LPCWSTR path) {
    const auto file = readFile(path);
    // A damaged file ends as a null handle like an unreadable one; the exception does not reach
    // the caller.
    try {
        return file ? addBitmap(surfaceFrom(readBmp(*file))) : nullptr;
    } catch (const BmpFault&) {
        return nullptr;
    }
}

HANDLE LoadImageW(HINSTANCE module, LPCWSTR name, UINT type, int, int, UINT flags) {
    // A name that is real text is accepted only as the path of a bitmap file. Resources are found
    // by number alone.
    if (!IS_INTRESOURCE(name))
        return type == IMAGE_BITMAP && flags & LR_LOADFROMFILE ? loadBitmapFile(name) : nullptr;
    const uint32_t id = handleNumber(name);
    const ResourceType kind = type == IMAGE_BITMAP ? ResourceType::Bitmap
                              : type == IMAGE_ICON ? ResourceType::Icon
                                                   : ResourceType::Cursor;
    const auto picture = readTemplate<ImageTemplate>(findResource(module, kind, id));
    if (!picture)
        return nullptr;
    if (type == IMAGE_BITMAP) {
        constexpr COLORREF greys[] = {RGB(128, 128, 128), RGB(192, 192, 192), RGB(223, 223, 223)};
        const COLORMAP map[] = {{greys[0], systemColour(COLOR_BTNSHADOW)},
                                {greys[1], systemColour(COLOR_BTNFACE)},
                                {greys[2], systemColour(COLOR_3DLIGHT)}};
        // The mapping function reads the resource again by its number; `picture` has then only
        // shown that it exists.
        return flags & LR_LOADMAP3DCOLORS ? CreateMappedBitmap(module, INT_PTR(id), 0, map, 3)
                                          : addBitmap(surfaceFrom(*picture));
    }
    const auto icon = iconFrom(*picture);
    if (!icon)
        return nullptr;
    icon->resourceId = int(id);
    icon->cursor = type == IMAGE_CURSOR;
    // Makes DestroyIcon leave the icon in the table.
    icon->shared = flags & LR_SHARED;
    return addIcon(icon);
}

HBITMAP CreateMappedBitmap(HINSTANCE module, INT_PTR id, UINT, const COLORMAP* map, int count) {
    const auto picture =
        readTemplate<ImageTemplate>(findResource(module, ResourceType::Bitmap, uint32_t(id)));
    const auto surface = picture ? surfaceFrom(*picture) : nullptr;
    if (!surface)
        return nullptr;
    const COLORMAP button[] = {{RGB(0, 0, 0), systemColour(COLOR_BTNTEXT)},
                               {RGB(128, 128, 128), systemColour(COLOR_BTNSHADOW)},
                               {RGB(192, 192, 192), systemColour(COLOR_BTNFACE)},
                               {RGB(255, 255, 255), systemColour(COLOR_BTNHIGHLIGHT)}};
    if (!map) {
        map = button;
        count = int(std::size(button));
    }
    const auto mapped = [&](COLORREF colour) {
        // The first match wins and its result is not looked up again, so a colour mapped to 128
        // grey is not mapped onward by the entry for that grey.
        const COLORMAP* found =
            std::find_if(map, map + count, [&](const COLORMAP& one) { return one.from == colour; });
        return found == map + count ? colour : found->to;
    };
    // With a colour table, changing its entries recolours the picture without touching a pixel.
    // Other formats need the pass over every pixel below.
    std::transform(surface->colours.begin(), surface->colours.end(), surface->colours.begin(), mapped);
    for (int y = 0; y < surface->height && !hasColourTable(surface->format); ++y)
        for (int x = 0; x < surface->width; ++x)
            surface->setPixel(x, y, mapped(surface->pixel(x, y)));
    return addBitmap(surface);
}

BOOL DestroyIcon(HICON handle) {
    const auto icon = findIcon(handle);
    // A shared icon stays but still counts as success; only an unknown handle gives FALSE.
    if (icon && !icon->shared)
        icons().remove(handle);
    return icon != nullptr;
}

BOOL DrawIconEx(HDC handle, int x, int y, HICON iconHandle, int width, int height, UINT, HBRUSH background,
                UINT) {
    const auto context = findContext(handle);
    const auto icon = findIcon(iconHandle);
    std::shared_ptr<Surface> picture = icon ? icon->picture : nullptr; // the system's cursors have none
    if (!context || !picture)
        return FALSE;
    if (width <= 0)
        width = picture->width;
    if (height <= 0)
        height = picture->height;
    if (width != picture->width || height != picture->height)
        picture = resized(icon->larger && width > picture->width ? *icon->larger : *picture, {width, height});
    if (!picture)
        return FALSE;
    // Has to come before the blending, so that the brush shows through wherever the icon is not
    // opaque.
    if (background) {
        const RECT place{x, y, x + width, y + height};
        FillRect(handle, &place, background);
    }
    // Only the corner is converted; the rows are then drawn one device pixel apart.
    const POINT corner = context->toDevice(POINT{x, y});
    paint(*context, [&](Painter& painter) {
        for (int line = 0; line < height; ++line)
            painter.blend({corner.x, corner.y + line, width},
                          reinterpret_cast<const uint32_t*>(picture->row(line)));
    });
    return TRUE;
}
