/*
 * Draws, reduces, turns and redacts pictures that are kept as compressed pixels plus a recipe:
 * quarter turns, mirroring, black and white, bars. When pixels are needed, unpacked() carries out
 * the recipe and caches what it makes, one entry for each recipe and level of halving; draw()
 * picks the level that suits the scale. Turning and blackening hand out a new Picture with a
 * changed recipe over the same packed pixels. Thumbnails, the stored copy and the token are filled
 * in later, under a short lock.
 */
#include "toolkit/store/Picture.h"

#include "toolkit/store/KernelPages.h"
#include "toolkit/store/Leptonica.h"
#include "toolkit/store/PackedPixels.h"
#include "toolkit/store/PictureCache.h"
#include "toolkit/store/Stretch.h"
#include "toolkit/support/OrNothing.h"

#include <algorithm>
#include <atomic>
#include <cmath>

namespace store {

// Areas of the packed pixels, before they are turned.
struct Blackening {
    // The cache knows pixels with bars by the address of this object. If they stayed there, a
    // later Blackening at the same address would be given them.
    ~Blackening() { pictureCache().forget(this); }
    std::vector<RECT> areas;
};

namespace {

using platform::Surface;
using toolkit::orNothing;

// `level` says how often the pixels were halved.
PictureCache::Key keyOf(const Picture::Source& source, int level) {
    // The variant packs the rest of the recipe into bits: quarters, which must be 0 to 3, in the
    // lowest two, then mirroring, black and white, and the level from bit 4 up. One quarter, black
    // and white, halved twice gives 1 | 8 | 32 = 41.
    return {source.blackening ? static_cast<const void*>(source.blackening.get()) : source.packed.get(),
            source.quarters | source.upsideDown << 2 | source.blackWhite << 3 | level << 4};
}

Pixels cached(const Picture::Source& source, int level) {
    const auto found = std::static_pointer_cast<const Pixels>(pictureCache().find(keyOf(source, level)));
    return found ? *found : Pixels();
}

// A level is made from the next finer one, and the steps on the way are cached too. Null pixels
// are returned but not stored, so a later call tries again.
Pixels unpacked(const Picture::Source& source, int level) {
    Pixels pixels = cached(source, level);
    if (pixels)
        return pixels;
    // At level 0 the order matters: bars come before turning, because their areas are those of the
    // packed pixels, while black and white is made from the turned picture.
    if (level > 0)
        pixels = unpacked(source, level - 1).halved();
    else if (source.blackening) // the bars would mislead the parting of ink from paper
        pixels = unpacked({source.packed, 0, false, source.blackWhite}, 0)
                     .blackened(source.blackening->areas)
                     .turned(source.quarters, source.upsideDown);
    else if (source.blackWhite)
        pixels = unpacked({source.packed, source.quarters, source.upsideDown}, 0).blackWhite();
    else
        pixels = source.packed->unpack().turned(source.quarters, source.upsideDown);
    if (pixels)
        pictureCache().put(keyOf(source, level), std::make_shared<Pixels>(pixels), pixels.bytes());
    return pixels;
}

std::shared_ptr<const PackedPixels> packOrThrow(const Pixels& pixels, SIZE dpi, bool statesDpi = true) {
    auto packed = PackedPixels::pack(pixels, dpi, statesDpi);
    if (!packed)
        throw std::bad_alloc();
    return packed;
}

// Each area covers all that shows any of it in a picture reduced from `size` to `reduced`.
std::vector<RECT> scaled(const std::vector<RECT>& areas, SIZE size, SIZE reduced) {
    std::vector<RECT> result;
    for (const RECT& area : areas) {
        // Starts round down and ends round up. From 1000 pixels to 300, an area from 5 to 12 would
        // lie at 1.5 to 3.6 and becomes 1 to 4. The product could overflow 32 bits.
        const auto start = [](int at, int from, int to) { return int(int64_t(at) * to / from); };
        const auto end = [](int at, int from, int to) { return int((int64_t(at) * to + from - 1) / from); };
        result.push_back({start(area.left, size.cx, reduced.cx), start(area.top, size.cy, reduced.cy),
                          end(area.right, size.cx, reduced.cx), end(area.bottom, size.cy, reduced.cy)});
    }
    return result;
}

// Texts are redacted one by one, and views look at the page after each. So what they have asked for before is
// blackened too, instead of being made from the packed pixels again.
void passOnPixels(const Picture::Source& former, const Picture::Source& blackened,
                  const std::vector<RECT>& areas, SIZE size) {
    std::vector<Pixels> levels;
    // One slot for each level until the shorter side would vanish: 300 pixels give levels 0 to 8,
    // since 300 >> 8 is 1 and 300 >> 9 is 0. They must be taken before forget() below drops them.
    while (std::min(size.cx, size.cy) >> levels.size() > 0)
        levels.push_back(cached(former, int(levels.size())));
    if (former.blackening) // only undoing asks for it again
        pictureCache().forget(former.blackening.get());
    for (size_t level = 0; level < levels.size(); ++level) {
        if (!levels[level])
            continue;
        const SIZE reduced{levels[level].width(), levels[level].height()};
        // These areas are in the turned picture, as the cached pixels are.
        const Pixels black = store::blackened(std::move(levels[level]), scaled(areas, size, reduced));
        if (black)
            pictureCache().put(keyOf(blackened, int(level)), std::make_shared<Pixels>(black), black.bytes());
    }
}

void fillWhite(Surface& target, const RECT& part) {
    // The format's value serves as its bits per pixel. The loop tests left < right because a
    // negative width would become a huge size_t.
    const size_t bytes = size_t(target.format) / 8;
    const int left = std::max(0, part.left), right = std::min(target.width, part.right);
    for (int y = std::max(0, part.top); left < right && y < std::min(target.height, part.bottom); ++y)
        std::fill_n(target.row(y) + size_t(left) * bytes, size_t(right - left) * bytes, uint8_t(0xFF));
}

std::shared_ptr<Surface> whiteSurface(SIZE size) { // null on failure
    const auto result =
        orNothing([&] { return Surface::create(size.cx, size.cy, platform::PixelFormat::Rgb24, true); });
    if (result)
        fillWhite(*result, {0, 0, size.cx, size.cy});
    return result;
}

} // namespace

Picture::Picture(Source source, int xDpi, int yDpi) : xDpi(xDpi), yDpi(yDpi), source(std::move(source)) {}

Picture::Picture(const Surface& pixels, int xDpi, int yDpi)
    : Picture({packOrThrow(Pixels(pixels), {xDpi, yDpi})}, xDpi, yDpi) {}

std::shared_ptr<Picture> Picture::from(const Pixels& pixels, int xDpi, int yDpi) {
    return orNothing([&] {
        return std::make_shared<Picture>(Source{packOrThrow(pixels, {xDpi, yDpi})}, xDpi, yDpi);
    });
}

// Each new picture draws a number here; blackened() and withoutOriginal() then replace it with
// that of the picture they started from.
uint64_t Picture::newScan() {
    static std::atomic<uint64_t> last = 0;
    return ++last;
}

Picture::~Picture() {
    if (ownToken)
        removePictureToken(ownToken);
}

int Picture::width() const {
    return source.quarters % 2 ? source.packed->header.size.cy : source.packed->header.size.cx;
}
int Picture::height() const {
    return source.quarters % 2 ? source.packed->header.size.cx : source.packed->header.size.cy;
}
bool Picture::hasGuessedDpi() const { return !source.packed->statesDpi(); }
int Picture::depth() const { return source.blackWhite ? 1 : source.packed->header.depth; }
bool Picture::isDamaged() const { return source.packed->damaged; }

RECT Picture::inPixels(const RECT& twips) const {
    return {toPixels(twips.left, xDpi), toPixels(twips.top, yDpi), toPixels(twips.right, xDpi),
            toPixels(twips.bottom, yDpi)};
}

RECT Picture::inTwips(const RECT& pixels) const {
    return {toTwips(pixels.left, xDpi), toTwips(pixels.top, yDpi), toTwips(pixels.right, xDpi),
            toTwips(pixels.bottom, yDpi)};
}

Pixels Picture::pixels() const {
    return orNothing([&] { return unpacked(source, 0); });
}

int Picture::levelFor(const RECT& destination, const RECT& part) const {
    const double x = double(part.right - part.left) / (destination.right - destination.left);
    const double y = double(part.bottom - part.top) / (destination.bottom - destination.top);
    int level = 0;
    while (std::min({x, y, double(width()), double(height())}) >= 2 << level)
        ++level;
    return level;
}

bool Picture::draw(Surface& target, const RECT& destination, const RECT& part) const {
    // Nothing to draw counts as success, and no empty destination reaches the divisions below.
    if (IsRectEmpty(&destination) || IsRectEmpty(&part))
        return true;
    const int level = levelFor(destination, part);
    return orNothing([&] {
        const Pixels pixels = unpacked(source, level);
        if (pixels)
            drawFrom(pixels, 1 << level, 1 << level, false, target, destination, part);
        return bool(pixels);
    });
}

void Picture::drawFrom(const Pixels& pixels, double smallerX, double smallerY, bool soft, Surface& target,
                       const RECT& destination, const RECT& part) const {
    const double x = double(part.right - part.left) / (destination.right - destination.left);
    const double y = double(part.bottom - part.top) / (destination.bottom - destination.top);
    stretch(pixels, {x / smallerX, y / smallerY, part.left / smallerX, part.top / smallerY, soft}, target,
            destination);

    const auto targetX = [&](int at) {
        return std::clamp(destination.left + int(std::lround((at - part.left) / x)), destination.left,
                          destination.right);
    };
    const auto targetY = [&](int at) {
        return std::clamp(destination.top + int(std::lround((at - part.top) / y)), destination.top,
                          destination.bottom);
    };
    // Whitens what lies beyond the picture. If a destination from 0 to 200 shows -100 to 300 of a
    // picture 200 wide, x is 2, targetX(0) is 50 and targetX(200) is 150, so 0 to 50 and 150 to
    // 200 turn white. For a part inside the picture, clamping leaves these strips empty.
    fillWhite(target, {destination.left, destination.top, targetX(0), destination.bottom});
    fillWhite(target, {targetX(width()), destination.top, destination.right, destination.bottom});
    fillWhite(target, {destination.left, destination.top, destination.right, targetY(0)});
    fillWhite(target, {destination.left, targetY(height()), destination.right, destination.bottom});
}

std::shared_ptr<const Surface> Picture::rendered(SIZE size, const RECT& destination, const RECT& part) const {
    const auto result = whiteSurface(size);
    return result && draw(*result, destination, part) ? result : nullptr;
}

bool Picture::isAtHand(int level) const {
    constexpr size_t quicklyUnpacked = 4 << 20, quicklyHalved = 40 << 20; // bytes
    // An estimate of the unpacked bytes: 2480 by 3508 pixels take about 1 MB at depth 1, which
    // passes, but 8.7 MB at depth 8.
    if (isDamaged() || size_t(width()) * size_t(height()) / 8 * size_t(depth()) <= quicklyUnpacked ||
        cached(source, level))
        return true;
    Pixels finer;
    while (!finer && level > 0)
        finer = cached(source, --level);
    return finer && finer.bytes() <= quicklyHalved;
}

bool Picture::unpack(int level) const {
    return orNothing([&] { return bool(unpacked(source, level)); });
}

std::shared_ptr<const Surface> Picture::sketched(SIZE size, const RECT& destination, const RECT& part) const {
    const auto result = whiteSurface(size);
    if (!result || IsRectEmpty(&destination) || IsRectEmpty(&part))
        return result;
    const auto small = [&] {
        const std::lock_guard guard(lock);
        return ofThumbnail;
    }();
    Pixels pixels;
    // Looks only for levels coarser than the wanted one, the nearest first, and does not unpack
    // the picture itself.
    for (int level = levelFor(destination, part); !pixels && std::min(width(), height()) >> level > 0;)
        pixels = cached(source, ++level);
    if (!pixels && small)
        pixels = small->pixels();
    orNothing([&] {
        if (pixels)
            drawFrom(pixels, double(width()) / pixels.width(), double(height()) / pixels.height(), true,
                     *result, destination, part);
        return true;
    });
    return result;
}

std::shared_ptr<const Surface> Picture::renderedWhole(SIZE size, const RECT& destination) const {
    PictureCache::Key key = keyOf(source, 0);
    key.view = {size.cx, size.cy, destination.left, destination.top, destination.right, destination.bottom};
    if (size.cx <= 0) // would be the key of the pixels themselves
        return nullptr;
    // The cast is unchecked. Entries with a view hold a Surface, those without hold Pixels, so the
    // two must not share a key.
    if (const auto found = pictureCache().find(key))
        return std::static_pointer_cast<const Surface>(found);
    const auto result = rendered(size, destination, {0, 0, width(), height()});
    if (result)
        pictureCache().put(key, result, result->size());
    return result;
}

std::shared_ptr<Picture> Picture::blackWhite() const {
    const std::lock_guard guard(lock);
    if (!ofBlackWhite) {
        Source thresholded = source;
        thresholded.blackWhite = source.packed->header.depth > 1;
        ofBlackWhite = std::make_shared<Picture>(thresholded, xDpi, yDpi);
    }
    return ofBlackWhite;
}

SIZE Picture::thumbnailSize(int longest) const {
    // For a longest side of 256, 2480 by 3508 gives 181 by 256, while 100 by 50 keeps its size.
    const int side = std::max(width(), height()), shorter = std::min(side, longest);
    return {std::max(1, MulDiv(width(), shorter, side)), std::max(1, MulDiv(height(), shorter, side))};
}

std::shared_ptr<Picture> Picture::keptThumbnail(SIZE size) const {
    const std::lock_guard guard(lock);
    const bool fits = ofThumbnail && ofThumbnail->width() == size.cx && ofThumbnail->height() == size.cy;
    return fits ? ofThumbnail : nullptr;
}

bool Picture::hasThumbnail(int longest) const { return isDamaged() || keptThumbnail(thumbnailSize(longest)); }

// Looks for a kept thumbnail once without waiting and again under thumbnailBeingMade, as another
// thread may have made it meanwhile. largeOnes is taken before thumbnailBeingMade; the opposite
// order elsewhere could block both threads.
std::shared_ptr<Picture> Picture::thumbnail(int longest) const {
    const SIZE size = thumbnailSize(longest);
    if (const auto kept = keptThumbnail(size))
        return kept;
    // One after the other, or a stack of large colour scans would fill the memory.
    constexpr int64_t large = 40'000'000;
    static std::mutex largeOnes;
    std::unique_lock onlyLarge(largeOnes, std::defer_lock);
    if (int64_t(width()) * height() > large)
        onlyLarge.lock();
    const std::lock_guard once(thumbnailBeingMade);
    if (const auto kept = keptThumbnail(size))
        return kept;
    // The resolution shrinks with the pixels, so the paper size stays about the same: 300 dpi
    // becomes 300 * 256 / 3508, rounded to 22.
    const int side = std::max(width(), height()), shorter = std::max(size.cx, size.cy);
    const auto reduced = [&](int dpi) { return std::max(1, MulDiv(dpi, shorter, side)); };
    const auto made = orNothing([&] {
        // Bypasses the cache: scrolling through thumbnails must not evict the page that is being viewed.
        const bool isDerived = source.blackWhite || source.blackening;
        // Bars and black and white are applied at full size, so derived pictures do go through
        // unpacked(). For others the cache is only consulted; otherwise unpack() is given 3508 /
        // 256 = 13, and scaled() then brings the result to the exact size.
        Pixels whole = isDerived ? unpacked(source, 0) : cached(source, 0);
        if (!whole && !isDerived)
            whole = source.packed->unpack(side / shorter).turned(source.quarters, source.upsideDown);
        return from(whole.scaled(size), reduced(xDpi), reduced(yDpi));
    });
    const std::lock_guard guard(lock);
    // Only the size made last is kept. A failure stores null, so the next call tries again.
    return ofThumbnail = made;
}

std::shared_ptr<Picture> Picture::turned(int quarters, bool upsideDown) const {
    // The recipe turns first and mirrors last. From one quarter and mirrored, another quarter
    // gives (1 + 3) % 4 = 0. A negative argument, or one above 4 when mirrored, could make the
    // result negative.
    Source result = source;
    // Turning a mirrored picture to the right turns its source to the left.
    result.quarters = (source.quarters + (source.upsideDown ? 4 - quarters : quarters)) % 4;
    result.upsideDown ^= upsideDown;
    const auto picture = quarters % 2 ? std::make_shared<Picture>(result, yDpi, xDpi)
                                      : std::make_shared<Picture>(result, xDpi, yDpi);
    const std::lock_guard guard(lock);
    if (ofThumbnail)
        picture->ofThumbnail = ofThumbnail->turned(quarters, upsideDown);
    return picture;
}

// The cache key holds no resolution, so both pictures share their unpacked pixels. The thumbnail
// and the scan number are not handed on.
std::shared_ptr<Picture> Picture::withResolution(int newXDpi, int newYDpi) const {
    return std::make_shared<Picture>(source, newXDpi, newYDpi);
}

std::shared_ptr<Picture> Picture::withPixels(const Pixels& pixels) const {
    return orNothing([&] {
        return std::make_shared<Picture>(Source{packOrThrow(pixels, {xDpi, yDpi}, !hasGuessedDpi())}, xDpi,
                                         yDpi);
    });
}

std::shared_ptr<Picture> Picture::blackened(std::span<const RECT> places) const {
    constexpr int dotsPerMargin = 100; // the soft edges of letters lie outside their rectangles
    return orNothing([&]() -> std::shared_ptr<Picture> {
        // The first blackening tries to unpack the pixels, so that damage shows here as null and
        // not only when the page is drawn.
        if (!source.blackening && !unpacked({source.packed}, 0))
            return nullptr;
        std::vector<RECT> areas;
        // A copy, because the former picture still needs its own list. The new address also gives
        // the result cache entries of its own.
        const auto blackening = source.blackening ? std::make_shared<Blackening>(*source.blackening)
                                                  : std::make_shared<Blackening>();
        for (const RECT& place : places) {
            // Inflating an empty rectangle would turn it into a black spot.
            if (IsRectEmpty(&place))
                continue;
            RECT area = inPixels(place);
            // A hundredth of an inch: 3 pixels at 300 dpi, and 1 at 72 dpi, where the division
            // gives 0.
            InflateRect(&area, std::max(1, xDpi / dotsPerMargin), std::max(1, yDpi / dotsPerMargin));
            blackening->areas.push_back(beforeTurning(area));
            areas.push_back(area);
        }
        Source changed = source;
        changed.blackening = blackening;
        const auto result = std::make_shared<Picture>(changed, xDpi, yDpi);
        result->ownScan = ownScan;
        const SIZE size{width(), height()};
        passOnPixels(source, changed, areas, size);
        const std::lock_guard guard(lock);
        if (ofThumbnail) {
            const SIZE reduced{ofThumbnail->width(), ofThumbnail->height()};
            result->ofThumbnail = from(ofThumbnail->pixels().blackened(scaled(areas, size, reduced)),
                                       ofThumbnail->xDpi, ofThumbnail->yDpi);
        }
        return result;
    });
}

std::shared_ptr<const StoredCopy> Picture::storedCopy() const {
    const std::lock_guard guard(lock);
    return stored;
}

void Picture::setStoredCopy(std::shared_ptr<const StoredCopy> copy) const {
    const std::lock_guard guard(lock);
    stored = std::move(copy);
}

bool Picture::fetch() const {
    return toolkit::orNothing([&] { return source.packed->file() != nullptr; });
}

std::shared_ptr<Picture> Picture::withoutOriginal() const {
    // Must outlive the calls below: the pixels put in then stay with this thread, where
    // thumbnail() finds them, and push nothing out of the shared cache.
    const PictureCache::Work work;
    const Pixels whole = pixels();
    const auto result = withPixels(whole);
    if (!result)
        return nullptr;
    result->ownScan = ownScan;
    orNothing([&] { // views ask for the thumbnail next, and would unpack all again
        pictureCache().put(keyOf(result->source, 0), std::make_shared<Pixels>(whole), whole.bytes());
        return result->thumbnail(smallestThumbnail);
    });
    return result;
}

// Undoes the recipe backwards, mirroring first, then one quarter at a time, swapping the sides
// after each. If packed pixels of 100 by 200 were turned once, {0, 0, 10, 20} in the picture
// becomes {0, 190, 20, 200}.
RECT Picture::beforeTurning(RECT area) const {
    SIZE size{width(), height()};
    if (source.upsideDown)
        area = {area.left, size.cy - area.bottom, area.right, size.cy - area.top};
    for (int quarter = 0; quarter < source.quarters; ++quarter) {
        area = {area.top, size.cx - area.right, area.bottom, size.cx - area.left};
        std::swap(size.cx, size.cy);
    }
    return area;
}

// The picture must be owned by a shared_ptr, or the weak pointer is empty. Later calls return the
// same token, which the destructor removes.
HPAGE Picture::token() {
    const std::lock_guard guard(lock);
    if (!ownToken)
        ownToken = addPictureToken(weak_from_this());
    return ownToken;
}

} // namespace store
