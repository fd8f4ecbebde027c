// A small white surface to draw on, read back as rows of letters: what a test expects stands there as it
// looks.
#pragma once

#include "platform/gdi/Bitmap.h"
#include "platform/gdi/Copy.h"
#include "platform/gdi/Draw.h"
#include "platform/gdi/Surface.h"

#include <string>
#include <vector>

// Ties a surface to a bitmap that is selected into a context of its own. Tests draw through the
// context and read or set pixels through the surface, as both reach the same memory. It owns its
// handles, so it cannot be copied.
struct Canvas {
    Canvas(int width, int height, platform::PixelFormat format = platform::PixelFormat::Rgb32)
        : surface(platform::Surface::create(width, height, format)), bitmap(platform::addBitmap(surface)),
          context(CreateCompatibleDC(nullptr)) {
        former = SelectObject(context, bitmap);
        PatBlt(context, 0, 0, width, height, WHITENESS);
    }
    ~Canvas() {
        // A selected bitmap cannot be deleted, so the former one goes back first.
        SelectObject(context, former);
        DeleteObject(bitmap);
        DeleteDC(context);
    }
    Canvas(const Canvas&) = delete;
    Canvas& operator=(const Canvas&) = delete;

    // Black #, white ., red r, green g, blue b, anything else ?.
    std::vector<std::string> rows() const {
        std::vector<std::string> result;
        for (int y = 0; y < surface->height; ++y) {
            std::string row;
            for (int x = 0; x < surface->width; ++x)
                switch (surface->pixel(x, y)) {
                case RGB(0, 0, 0):
                    row += '#';
                    break;
                case RGB(255, 255, 255):
                    row += '.';
                    break;
                case RGB(255, 0, 0):
                    row += 'r';
                    break;
                case RGB(0, 255, 0):
                    row += 'g';
                    break;
                case RGB(0, 0, 255):
                    row += 'b';
                    break;
                // A shade that is off by one ends here, so comparing rows catches slightly wrong
                // colours too.
                default:
                    row += '?';
                }
            result.push_back(row);
        }
        return result;
    }
    // A raw copy in the format's own layout, for comparing pictures whose colours have no letter.
    std::vector<uint8_t> bytes() const { return {surface->memory(), surface->memory() + surface->size()}; }

    // Must stay ahead of bitmap, whose initialiser uses it.
    std::shared_ptr<platform::Surface> surface;
    HBITMAP bitmap;
    HDC context;
    HGDIOBJ former;
};

// Selected as long as it stands, then deleted.
struct Selected {
    Selected(HDC context, HGDIOBJ object)
        : context(context), object(object), former(SelectObject(context, object)) {}
    ~Selected() {
        // The order matters, as an object in use is not deleted. Passing a stock object is
        // allowed, since deleting one does nothing.
        SelectObject(context, former);
        DeleteObject(object);
    }
    Selected(const Selected&) = delete;
    Selected& operator=(const Selected&) = delete;

    HDC context;
    HGDIOBJ object;
    HGDIOBJ former;
};

// From 32 bits per pixel down to one; tests repeat their cases for each.
inline constexpr platform::PixelFormat allFormats[] = {
    platform::PixelFormat::Rgb32, platform::PixelFormat::Rgb24, platform::PixelFormat::Indexed4,
    platform::PixelFormat::Mono};
