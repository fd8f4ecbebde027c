// What the editor puts on the clipboard or into a drag. The engine keeps the selected content as a data set
// and renders a format only when somebody asks for it.
#pragma once

#include "platform/mfc/Ole.h"

class CHLEView;

class CHLEOleDataSource : public COleDataSource {
    DECLARE_DYNAMIC(CHLEOleDataSource)
public:
    CHLEOleDataSource(CHLEView* pView, UINT nDataID); // takes the data set over
    ~CHLEOleDataSource() override;

    BOOL OfferFormats(DWORD dwWanted); // LLE_CLIPBOARDFORMAT bits; FALSE when the data set has none of them
    BOOL OnRenderGlobalData(FORMATETC* pFormat, HGLOBAL* phGlobal) override;

private:
    CHLEView* const m_pView; // valid while its window exists
    const HWND m_hView;
    const UINT m_nDataID;
};

CLIPFORMAT GetClipFormat(int nEngineFormat); // of an LLE_CLIPBOARDFORMAT
