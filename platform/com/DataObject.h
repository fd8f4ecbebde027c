// Data in several formats, rendered on demand, for the clipboard and for drag and drop.
#pragma once

#include "platform/com/Streams.h"

using CLIPFORMAT = WORD;
inline constexpr CLIPFORMAT CF_TEXT = 1, CF_BITMAP = 2, CF_METAFILEPICT = 3, CF_TIFF = 6, CF_OEMTEXT = 7,
                            CF_DIB = 8, CF_UNICODETEXT = 13, CF_ENHMETAFILE = 14, CF_HDROP = 15;

// The same text, whatever its case, has the same number, from 0xC000 on.
UINT RegisterClipboardFormatW(LPCWSTR name);
inline UINT RegisterClipboardFormat(LPCWSTR name) { return RegisterClipboardFormatW(name); }

inline constexpr DWORD TYMED_NULL = 0, TYMED_HGLOBAL = 1, TYMED_FILE = 2, TYMED_ISTREAM = 4,
                       TYMED_ISTORAGE = 8, TYMED_GDI = 16, TYMED_MFPICT = 32, TYMED_ENHMF = 64;
inline constexpr DWORD DVASPECT_CONTENT = 1, DVASPECT_THUMBNAIL = 2, DVASPECT_ICON = 4, DVASPECT_DOCPRINT = 8;
inline constexpr DWORD DATADIR_GET = 1, DATADIR_SET = 2;

inline constexpr HRESULT DV_E_FORMATETC = HRESULT(0x80040064);
inline constexpr HRESULT DV_E_LINDEX = HRESULT(0x80040068);
inline constexpr HRESULT DV_E_TYMED = HRESULT(0x80040069);
inline constexpr HRESULT DV_E_CLIPFORMAT = HRESULT(0x8004006A);
inline constexpr HRESULT DV_E_DVASPECT = HRESULT(0x8004006B);
inline constexpr HRESULT OLE_E_NOCONNECTION = HRESULT(0x80040004);

struct DVTARGETDEVICE;
struct tagFORMATETC {
    CLIPFORMAT cfFormat;
    DVTARGETDEVICE* ptd;
    DWORD dwAspect;
    LONG lindex;
    DWORD tymed;
};
using FORMATETC = tagFORMATETC;

struct tagSTGMEDIUM {
    DWORD tymed;
    union {
        HBITMAP hBitmap;
        HGLOBAL hMetaFilePict;
        HGLOBAL hGlobal;
        LPWSTR lpszFileName;
        IStream* pstm;
        IStorage* pstg;
    };
    IUnknown* pUnkForRelease; // who frees the medium; null: the receiver
};
using STGMEDIUM = tagSTGMEDIUM;

void ReleaseStgMedium(STGMEDIUM* medium);

INTERFACE_ID(IEnumFORMATETC, "00000103-0000-0000-c000-000000000046")
struct IEnumFORMATETC : IUnknown {
    virtual HRESULT Next(ULONG count, FORMATETC* formats, ULONG* done) = 0;
};

INTERFACE_ID(IAdviseSink, "0000010f-0000-0000-c000-000000000046")
struct IAdviseSink : IUnknown {
    virtual void OnViewChange(DWORD aspect, LONG index) = 0;
    virtual void OnClose() = 0;
};

INTERFACE_ID(IDataObject, "0000010e-0000-0000-c000-000000000046")
struct IDataObject : IUnknown {
    virtual HRESULT GetData(FORMATETC* format, STGMEDIUM* medium) = 0;
    virtual HRESULT QueryGetData(FORMATETC* format) = 0;
    // The list for DATADIR_SET is empty: no data object accepts data.
    virtual HRESULT EnumFormatEtc(DWORD direction, IEnumFORMATETC** formats) = 0;
};
using LPDATAOBJECT = IDataObject*;

namespace platform {

// S_OK when the offered format satisfies the request; otherwise the error says whether format, aspect or
// medium differs.
HRESULT matches(const FORMATETC& offered, const FORMATETC& asked);
CComPtr<IEnumFORMATETC> makeFormatList(std::vector<FORMATETC> formats);
inline FORMATETC globalFormat(UINT format) {
    return {CLIPFORMAT(format), nullptr, DVASPECT_CONTENT, -1, TYMED_HGLOBAL};
}
// A copy of global memory, byte by byte and of the same size; null for an unknown handle.
HGLOBAL copyGlobal(HGLOBAL memory);
std::vector<uint8_t> globalBytes(HGLOBAL memory);
HGLOBAL makeGlobal(std::span<const uint8_t> bytes);

} // namespace platform
