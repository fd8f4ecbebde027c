// The pixels of a page: one picture for everybody, from which the black-and-white version, the thumbnail and
// every smaller view are made when they are first asked for. Pages that are copies share it.
#pragma once

#include "platform/gdi/Surface.h"

#include <array>
#include <memory>
#include <vector>

using HPAGE = struct HPAGE__*;

namespace store {

struct PageText;

// Zones and texts are measured in twips, 1440 to the inch.
inline int toTwips(int pixels, int dpi) { return MulDiv(pixels, 1440, dpi); }
inline int toPixels(int twips, int dpi) { return MulDiv(twips, dpi, 1440); }

class Picture : public std::enable_shared_from_this<Picture> {
public:
    // Takes a surface of any format; keeps it in 32 bits.
    Picture(const platform::Surface& pixels, int xDpi, int yDpi);
    ~Picture();
    Picture(const Picture&) = delete;
    Picture& operator=(const Picture&) = delete;

    const int xDpi, yDpi;
    std::shared_ptr<const PageText>
        drawnFrom; // of pages that the toolkit composed: what recognition finds on them

    int width() const { return levels[0]->width; }
    int height() const { return levels[0]->height; }
    SIZE sizeInTwips() const { return {toTwips(width(), xDpi), toTwips(height(), yDpi)}; }
    bool isGrey() const { return grey; }
    // As the toolkit's records name formats: black and white, grey, colour.
    int typeCode(bool oneBit) const { return oneBit ? 0x0301 : grey ? 0x0802 : 0x3003; }
    const std::shared_ptr<platform::Surface>& pixels() const { return levels[0]; }
    std::shared_ptr<Picture> blackWhite();
    // At most `longest` pixels a side, never larger than the picture.
    std::shared_ptr<Picture> thumbnail(int longest);

    // Quarter turns to the right, then upside down. What it was drawn from stays behind.
    std::shared_ptr<Picture> turned(int quarters, bool upsideDown) const;

    // `source`, in pixels of this picture, stretched over a part of `target`; white outside the picture.
    // Costs about the same for a large picture as for a small one.
    void draw(platform::Surface& target, const RECT& destination, const RECT& source);

    HPAGE token(); // for the recognition kernel; ends with the picture
    static std::shared_ptr<Picture> find(HPAGE token);

private:
    std::shared_ptr<platform::Surface> level(size_t number);

    std::vector<std::shared_ptr<platform::Surface>> levels; // each half as wide and high as the one before
    std::shared_ptr<Picture> ofBlackWhite, ofThumbnail;
    int thumbnailLongest = 0;
    bool grey = true;
    uint32_t number = 0;
};

// PNG; null for what is damaged or no picture. The resolution is the file's, else 300.
std::shared_ptr<Picture> loadPicture(const std::u16string& path);

} // namespace store
