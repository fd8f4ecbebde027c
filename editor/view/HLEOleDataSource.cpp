/*
 * Hands a data set of the engine to OLE by delayed rendering. OfferFormats announces clipboard
 * formats without producing bytes; when a receiver asks for one, OnRenderGlobalData translates it
 * back to the engine's format and copies the rendered bytes into global memory. The destructor
 * gives the data set back.
 */
#include "editor/view/HLEOleDataSource.h"

#include "editor/view/HLEView.h"
#include "platform/core/Files.h"

#include <algorithm>
#include <cstring>

namespace {

// Each entry but LLE_DIB needs a case of its own in GetClipFormat, or it would go out as CF_DIB.
constexpr int OFFERED_FORMATS[] = {LLE_PAGESTREAM, LLE_RTF, LLE_ANSI, LLE_UTF16, LLE_CSV, LLE_DIB};

} // namespace

CLIPFORMAT GetClipFormat(int nEngineFormat) {
    switch (nEngineFormat) {
    case LLE_PAGESTREAM:
        return CLIPFORMAT(HLEGlobals().m_cfPageStream);
    case LLE_RTF:
        return CLIPFORMAT(HLEGlobals().m_cfRtf);
    case LLE_CSV:
        return CLIPFORMAT(HLEGlobals().m_cfCsv);
    case LLE_ANSI:
        return CF_TEXT;
    case LLE_UTF16:
        return CF_UNICODETEXT;
    default:
        return CF_DIB;
    }
}

IMPLEMENT_DYNAMIC(CHLEOleDataSource, COleDataSource)

CHLEOleDataSource::CHLEOleDataSource(CHLEView* pView, UINT nDataID)
    : m_pView(pView), m_hView(pView->m_hWnd), m_nDataID(nDataID) {}

// The clipboard can hold this object longer than the view lives, so the saved handle is tested
// before m_pView is touched.
CHLEOleDataSource::~CHLEOleDataSource() {
    if (m_nDataID && ::IsWindow(m_hView))
        m_pView->GetLLEDocument().RemoveClipboardData(m_nDataID);
}

BOOL CHLEOleDataSource::OfferFormats(DWORD dwWanted) {
    const DWORD dwFormats = m_pView->GetLLEDocument().GetAvailableClipboardDataFormats(m_nDataID) & dwWanted;
    for (const int nFormat : OFFERED_FORMATS)
        if (dwFormats & nFormat)
            DelayRenderData(GetClipFormat(nFormat));
    return dwFormats != 0;
}

BOOL CHLEOleDataSource::OnRenderGlobalData(FORMATETC* pFormat, HGLOBAL* phGlobal) {
    if (!::IsWindow(m_hView))
        return FALSE;
    LLEDocument& document = m_pView->GetLLEDocument();
    // The search compares through GetClipFormat: CF_UNICODETEXT, for example, finds LLE_UTF16.
    const int* pnFormat = std::ranges::find(OFFERED_FORMATS, pFormat->cfFormat, GetClipFormat);
    DWORD dwSize = 0;
    const void* pBytes = nullptr;
    if (pnFormat == std::end(OFFERED_FORMATS) ||
        !document.RenderClipboardData(m_nDataID, *pnFormat, dwSize, pBytes))
        return FALSE;

    *phGlobal = ::GlobalAlloc(GMEM_MOVEABLE | GMEM_SHARE, dwSize);
    void* pBlock = ::GlobalLock(*phGlobal);
    if (pBlock) {
        std::memcpy(pBlock, pBytes, dwSize);
        ::GlobalUnlock(*phGlobal);
    }
    // pBytes points into this buffer, so it is freed after the copy, and also when allocation or
    // lock has failed.
    document.FreeClipboardDataBuffer();
    return pBlock != nullptr;
}
