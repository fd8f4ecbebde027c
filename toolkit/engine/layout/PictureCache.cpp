/*
 * Paints a picture by scaling it into a bitmap and copying that to the screen or other context.
 * Bitmaps of moderate size are made for the whole target and kept in a list, so a repeated draw at
 * the same size is a plain copy. Each such draw moves its entry to the front, then trims the list
 * from the back.
 */
#include "toolkit/engine/layout/PictureCache.h"

#include "platform/gdi/Copy.h"
#include "toolkit/engine/layout/Canvas.h"
#include "toolkit/engine/layout/Rectangles.h"

#include <algorithm>

using platform::PixelFormat;
using platform::Surface;

namespace engine {

namespace {

constexpr int64_t cacheLimit = 32 << 20; // bytes; of a larger picture only the visible part is scaled

// `part` of the picture as it lies over `target`.
std::shared_ptr<Surface> scaledPart(const store::Picture& picture, const RECT& source, const RECT& target,
                                    const RECT& part) {
    auto surface = Surface::create(widthOf(part), heightOf(part), PixelFormat::Rgb32);
    const auto x = [&](int at) {
        return source.left + MulDiv(at - target.left, widthOf(source), widthOf(target));
    };
    const auto y = [&](int at) {
        return source.top + MulDiv(at - target.top, heightOf(source), heightOf(target));
    };
    // Whole pixels of the picture around the part, and where exactly they fall: parts must join without a
    // seam.
    const RECT around =
        grown({x(part.left), y(part.top), x(part.right), y(part.bottom)}, same(part, target) ? 0 : 2);
    // The way back from picture to surface pixels. With source 0 to 100, target 0 to 300 and part
    // 100 to 200, x gives 33 to 67, grown to 31 to 69, which lands at -7 to 107 and so covers the
    // surface's 0 to 100.
    const auto left = [&](int at) {
        return target.left - part.left + MulDiv(at - source.left, widthOf(target), widthOf(source));
    };
    const auto top = [&](int at) {
        return target.top - part.top + MulDiv(at - source.top, heightOf(target), heightOf(source));
    };
    const RECT destination{left(around.left), top(around.top), left(around.right), top(around.bottom)};
    return surface && picture.draw(*surface, destination, around) ? surface : nullptr;
}

} // namespace

bool PictureCache::draw(HDC context, const RECT& target, const RECT& clip,
                        const std::shared_ptr<store::Picture>& picture, const RECT& source) {
    RECT part;
    if (!IntersectRect(&part, &target, &clip))
        return true;
    // Its width and height become divisors in scaledPart.
    if (IsRectEmpty(&source))
        return false;
    std::shared_ptr<Surface> scaled;
    if (int64_t(widthOf(target)) * heightOf(target) * 4 > cacheLimit) {
        scaled = scaledPart(*picture, source, target, part);
    } else {
        part = target;
        // The target's position is not compared, so a scrolled picture still matches. An expired
        // entry locks to null and cannot match a live picture.
        const auto kept = std::ranges::find_if(entries, [&](const Entry& entry) {
            return entry.picture.lock() == picture && same(entry.source, source) &&
                   entry.scaled->width == widthOf(target) && entry.scaled->height == heightOf(target);
        });
        if (kept != entries.end())
            entries.splice(entries.begin(), entries, kept);
        else if (auto made = scaledPart(*picture, source, target, target))
            entries.push_front({picture, source, std::move(made)});
        else
            return false;
        scaled = entries.front().scaled;
        int64_t bytes = 0;
        // Runs from the newest entry on; once the sum passes the limit, all older ones go too. The
        // bitmap about to be drawn is held by `scaled`.
        entries.remove_if([&](const Entry& entry) {
            return entry.picture.expired() || (bytes += int64_t(entry.scaled->size())) > cacheLimit;
        });
    }
    return scaled && BitBlt(context, part.left, part.top, widthOf(part), heightOf(part),
                            SurfaceContext(scaled), 0, 0, SRCCOPY);
}

} // namespace engine
