// The picture of a page. It never changes: turning or editing gives a new one, so pages that are copies, undo
// steps and worker threads can share it. It keeps its pixels compressed; they are unpacked on demand into a
// cache with a limit (PictureCache.h). Every member may be called from any thread.
//
// Whatever needs the pixels fails, with null or false, when they turn out damaged or memory is short.
#pragma once

#include "platform/gdi/Surface.h"
#include "toolkit/store/Pixels.h"

#include <cstddef>
#include <memory>
#include <mutex>
#include <span>
#include <vector>

using HPAGE = struct HPAGE__*;

namespace store {

struct PageText;
class FileBytes;
struct PackedPixels;
struct StoredCopy;
struct Blackening;

// Zones and texts are measured in twips, 1440 to the inch.
inline int toTwips(int pixels, int dpi) { return MulDiv(pixels, 1440, dpi); }
inline int toPixels(int twips, int dpi) { return MulDiv(twips, dpi, 1440); }

// As the toolkit's records name pixel formats.
inline constexpr int typeBlackWhite = 0x0301, typeGrey = 0x0802, typeColour = 0x3003;

inline constexpr int smallestThumbnail = 256; // pixels a side; views scale it down

class Picture : public std::enable_shared_from_this<Picture> {
public:
    // Compressed pixels, and what is done to them after unpacking.
    struct Source {
        std::shared_ptr<const PackedPixels> packed;
        int quarters = 0; // turns to the right
        bool upsideDown = false;
        bool blackWhite = false;
        std::shared_ptr<const Blackening> blackening = {};
    };

    Picture(Source source, int xDpi, int yDpi);
    Picture(const platform::Surface& pixels, int xDpi, int yDpi);
    static std::shared_ptr<Picture> from(const Pixels& pixels, int xDpi, int yDpi);
    ~Picture();

    const int xDpi, yDpi;
    bool hasGuessedDpi() const; // the file that it came from states none
    // Of pages that the toolkit composed: what recognition finds on them. Set before the picture is shared.
    std::shared_ptr<const PageText> drawnFrom;

    int width() const;
    int height() const;
    int depth() const; // 1, 8 or 32
    int typeCode() const { return depth() == 1 ? typeBlackWhite : depth() == 8 ? typeGrey : typeColour; }
    SIZE sizeInTwips() const { return {toTwips(width(), xDpi), toTwips(height(), yDpi)}; }
    RECT inPixels(const RECT& twips) const;
    RECT inTwips(const RECT& pixels) const;

    Pixels pixels() const;
    bool isDamaged() const; // known only after unpacking was tried
    // `source`, in pixels of this picture, stretched over a part of a 24- or 32-bit surface; white outside
    // the picture. Costs about the same for a large picture as for a small one.
    bool draw(platform::Surface& target, const RECT& destination, const RECT& source) const;
    // The same on a new, white surface of 24 bits, bottom-up.
    std::shared_ptr<const platform::Surface> rendered(SIZE size, const RECT& destination,
                                                      const RECT& source) const;
    // The whole picture; cached, for views that paint it again and again.
    std::shared_ptr<const platform::Surface> renderedWhole(SIZE size, const RECT& destination) const;

    // For painting, which must not wait until a large picture is unpacked. The level says how often its
    // pixels are halved before they are drawn.
    int levelFor(const RECT& destination, const RECT& source) const;
    bool isAtHand(int level) const; // or never will be, since the picture is damaged
    bool unpack(int level) const;   // so that it is at hand; false on failure
    // As `rendered`, from coarser pixels that are at hand, or white.
    std::shared_ptr<const platform::Surface> sketched(SIZE size, const RECT& destination,
                                                      const RECT& source) const;

    std::shared_ptr<Picture> blackWhite() const; // never null
    // At most `longest` pixels a side, never larger than the picture.
    std::shared_ptr<Picture> thumbnail(int longest) const;
    bool hasThumbnail(int longest) const; // or never will, since the picture is damaged; waits for nobody
    // Quarter turns to the right, then upside down. Never null; `drawnFrom` is not copied.
    std::shared_ptr<Picture> turned(int quarters, bool upsideDown) const;
    std::shared_ptr<Picture> withResolution(int newXDpi, int newYDpi) const; // the same pixels
    std::shared_ptr<Picture> withPixels(const Pixels& pixels) const; // at this resolution; null on failure
    // For redaction: these rectangles (twips) and a small margin are black. The result has no derived picture
    // and no `drawnFrom`. So that many places can be blackened one by one, its pixels are compressed when
    // toBytes first asks for them. Until then it keeps the original ones in memory.
    std::shared_ptr<Picture> blackened(std::span<const RECT> places) const;
    std::shared_ptr<Picture> withoutOriginal() const; // of a blackened picture; null on failure
    // The same for pictures that differ in nothing but what these two have done. Nothing else is read there.
    uint64_t scan() const { return ownScan; }

    // For document files: this page's compressed pixels and resolution; empty on failure.
    std::vector<std::byte> toBytes() const;
    // Whether those bytes hold that text. Scanners write the file's name into it.
    bool mentions(std::u16string_view text) const;
    static std::shared_ptr<Picture> fromBytes(std::span<const std::byte> bytes); // checks them
    // Null before the first save.
    std::shared_ptr<const StoredCopy> storedCopy() const;
    void setStoredCopy(std::shared_ptr<const StoredCopy> copy) const;
    bool fetch() const; // the bytes, if they are still in a file only; false when they are damaged

    HPAGE token(); // for the recognition kernel (KernelPages.h); ends with the picture
    static std::shared_ptr<Picture> find(HPAGE token);

private:
    RECT beforeTurning(RECT area) const; // in pixels
    // From pixels that are that many times smaller than the picture's.
    void drawFrom(const Pixels& pixels, double smallerX, double smallerY, bool soft,
                  platform::Surface& target, const RECT& destination, const RECT& part) const;
    std::shared_ptr<const FileBytes> ownFile() const; // null when toBytes has to pack the pixels anew

    SIZE thumbnailSize(int longest) const;
    std::shared_ptr<Picture> keptThumbnail(SIZE size) const; // null when there is none of that size

    static uint64_t newScan();

    const Source source;
    uint64_t ownScan = newScan();
    mutable std::mutex thumbnailBeingMade;
    mutable std::mutex lock; // of the members below; held only for a moment
    mutable std::shared_ptr<Picture> ofBlackWhite, ofThumbnail;
    mutable std::shared_ptr<const StoredCopy> stored;
    HPAGE ownToken = nullptr;
};

} // namespace store
