// The pixels of a page as the kernel hands them out: the same that the framework's images show. Image 2 is
// the page, 3 its black-and-white version, which recognition reads, 5 its thumbnail. 0 is success.
#pragma once

#include "toolkit/store/Picture.h"

struct IMGINFO {
    LONG width;
    LONG height;
    LONG xDpi;
    LONG yDpi;
    LONG rowBytes;
    WORD bitsPerPixel; // 1, 8 or 24
    WORD format;       // 0x0301 black and white, 0x0802 grey, 0x3003 colour
};

int krnGetImgInfo(int sid, HPAGE page, int image, IMGINFO* info);

// The part of `area` that lies on the image, scaled to `size` when there is one. Rows run from the top; of
// one bit a pixel, ink is 1. The buffer goes back to krnFree.
int krnGetImgArea(int sid, HPAGE page, int image, const RECT& area, const SIZE* size, IMGINFO* info,
                  BYTE*& buffer);
int krnFree(BYTE* buffer);

// `alignment`: rows are padded to 2 or 4 bytes. The other two are kept for whoever restores them.
int KernelGetAreaOptions(int sid, int* first, int* alignment, int* last);
int KernelSetAreaOptions(int sid, int first, int alignment, int last);

// For the next area only, since nobody sets it back.
enum KernelAreaMode { AREA_PLAIN = 0, AREA_KEEPS_INK = 1, AREA_ONE_BIT = 3 };
int KernelSetAreaMode(int sid, int mode);
