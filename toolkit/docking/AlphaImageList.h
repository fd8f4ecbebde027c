// Pictures of one size that keep their opacity. A copy is a list of its own.
#pragma once

#include "platform/gdi/ImageList.h"

#include <utility>

namespace SKIN {

class CAlphaImageList {
public:
    explicit CAlphaImageList(SIZE size);
    CAlphaImageList(const CAlphaImageList& other);
    CAlphaImageList& operator=(CAlphaImageList other);
    ~CAlphaImageList();
    operator HIMAGELIST() const { return images; }

    // Both return the index of the first new picture, or -1. A bitmap that is as wide as several pictures
    // adds them all.
    int LoadAlpha(HINSTANCE module, UINT bitmapId); // a resource with an alpha channel
    int Add(HBITMAP colour, HBITMAP alpha);         // `alpha` is white where the picture is opaque

    int GetImageCount() const { return ImageList_GetImageCount(images); }
    void Draw(HDC context, int index, POINT corner, bool disabled) const;

private:
    int addStrip(const platform::Surface& strip);

    SIZE size;
    HIMAGELIST images;
};

} // namespace SKIN
