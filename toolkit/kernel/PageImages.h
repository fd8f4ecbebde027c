// The pixels of a page as the kernel hands them out: the same that the framework's images show. Image 2 is
// the page, 3 its black-and-white version, which recognition reads, 5 its thumbnail. 0 is success.
#pragma once

#include "toolkit/store/Picture.h"

#include <memory>

using IMAGEINDEX = int;
inline constexpr IMAGEINDEX II_PAGE = 2, II_BLACKWHITE = 3, II_THUMBNAIL = 5;

struct IMGINFO {
    LONG width;
    LONG height;
    LONG xDpi;
    LONG yDpi;
    LONG rowBytes;
    WORD bitsPerPixel; // 1, 8 or 24
    WORD format;       // 0x0301 black and white, 0x0802 grey, 0x3003 colour
};

int krnGetImgInfo(int sid, HPAGE page, IMAGEINDEX image, IMGINFO* info);

// The part of `area` that lies on the image, scaled to `size` when there is one. Rows run from the top; of
// one bit per pixel, ink is 1. The buffer goes back to krnFree.
int krnGetImgArea(int sid, HPAGE page, IMAGEINDEX image, const RECT& area, const SIZE* size, IMGINFO* info,
                  BYTE*& buffer);
int krnFree(BYTE* buffer);

// `alignment`: rows are padded to 2 or 4 bytes. The other two are kept for whoever restores them.
int KernelGetAreaOptions(int sid, int* first, int* alignment, int* last);
int KernelSetAreaOptions(int sid, int first, int alignment, int last);

// Applies to the next area only, since callers never reset it.
enum KernelAreaMode { AREA_PLAIN = 0, AREA_KEEPS_INK = 1, AREA_ONE_BIT = 3 };
int KernelSetAreaMode(int sid, int mode);

// Rows as krnGetImgArea gives them go into image 2 and renew the other images. A page of a document shows the
// new pixels once it is handed this kernel page (IPage::SetHPAGE); its copies keep the old ones.
int krnPutImgArea(int sid, const IMGINFO* info, const BYTE* buffer, HPAGE page, int left, int top,
                  int reserved);

using CImage = std::shared_ptr<store::Picture>;

// A kernel page as an object: an existing one, or a new and empty one that ends with the object.
class CPage {
public:
    CPage();
    explicit CPage(HPAGE existing) : page(existing) {}
    ~CPage();
    CPage(const CPage&) = delete;
    CPage& operator=(const CPage&) = delete;

    operator HPAGE() const { return page; }
    CImage GetImage(IMAGEINDEX image) const;      // null when there is none
    int Attach(CImage picture, IMAGEINDEX image); // only image 2

private:
    const HPAGE page;
    const bool owned = false;
};

inline constexpr DWORD REGION_WHITE_OUTSIDE = 0x80000000;

// The bounds of the rectangles as a new image in `format` (see IMGINFO), scaled to `size` when there is one.
// What lies outside the rectangles is white.
int ImgTransformRegion(const CImage& image, const RECT* rectangles, int count, const SIZE* size, WORD format,
                       DWORD flags, CImage& result);
