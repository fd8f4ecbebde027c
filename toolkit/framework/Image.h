// Pictures of a page, and how to get them drawn at a size.
#pragma once

#include "platform/com/Unknown.h"
#include "platform/gdi/Bitmap.h"

// A page picture of the recognition kernel: a token, never an address.
using HPAGE = struct HPAGE__*;

namespace HM {

inline constexpr LONG IMG_BLACKWHITE = 1, IMG_PAGE = 2, IMG_THUMBNAIL = 3;

inline constexpr LONG eBW_Vanilla = 0x0301; // black and white

struct ImageInfo {
    LONG width;
    LONG height;
    LONG xDpi;
    LONG yDpi;
    LONG reserved;
    LONG colorScheme; // eBW_Vanilla, 0x0802 grey, 0x3003 colour
};

struct RenderRequest {
    RECT source;      // of the picture, in its pixels
    RECT destination; // its size is the size of the result
    LONG quality;     // 0 or 2
    BYTE reserved;
    double scale; // 1.0
    // 0: the source is stretched over the destination. 1: it is fitted in with its proportions and centred,
    // and `covered`, when given, receives that part in the destination's coordinates.
    BYTE fit;
    RECT* covered;
};

INTERFACE_ID(IDIB, "7c11beb7-3dc4-42fc-8a37-df21af344315")
struct IDIB : IUnknown {
    // 24 bits per pixel, bottom-up; valid while the object is held.
    virtual HRESULT GetBytes(const void** bytes) = 0;
    virtual HRESULT GetBitmapInfo(const BITMAPINFO** info) = 0;
};

INTERFACE_ID(IEngPage, "229c6a1d-8ab9-40cf-819f-ab2e815daac1")
struct IEngPage : IUnknown {
    virtual HRESULT GetHPAGE(HPAGE* page) = 0;
};

INTERFACE_ID(IImage, "b7223ca9-5d68-4fb3-b20a-76773f3c636e")
struct IImage : IUnknown {
    virtual HRESULT GetImageInfo(ImageInfo* info) = 0;
    virtual HRESULT GetType(LONG* kind) = 0;
    virtual HRESULT GetHPAGE(IEngPage** page) = 0;
    virtual HRESULT Render(RenderRequest request, IDIB** picture) = 0;
    // For painting, which must not wait for a scan to be unpacked. Not complete: the picture is coarse or
    // blank, and PSChanged tells when there is a better one.
    virtual HRESULT RenderSoFar(RenderRequest request, IDIB** picture, BOOL* complete) = 0;
};

} // namespace HM
