// One document in the document view: its header, and the thumbnail control that shows its pages.
#pragma once

#include "controls/docmanager/documentview/DvcTypes.h"
#include "platform/atl/Host.h"
#include "platform/mfc/Graphics.h"
#include "toolkit/host/HostDocument.h"

#include <memory>

struct DVCENTRY {
    explicit DVCENTRY(IHDocument* pDocument) : spDocument(pDocument) {}

    const CComPtr<IHDocument> spDocument;
    CRect rcTitle, rcButton; // both empty for the only document
    bool bFlash = false;     // the bright phase of flashing

    CAxWindow pHost; // without a window while the document view has none
    // The thumbnails' own window, whose messages the document view sees first. A handler that calls out keeps
    // a copy of the pointer.
    std::shared_ptr<CContainedWindow> pView;
    DWORD dwCallbackCookie = 0;
    LPCWSTR pszSavedName = nullptr; // while the thumbnails hear that the document was saved under it

    static constexpr UINT_PTR nFlashTimer = 1964; // on pView
    static constexpr DWORD nViewMap = 1;          // of the owner's message maps

    // Makes the thumbnail control, hidden, in `hParent`. After a failure the entry has no windows.
    void CreateControl(HWND hParent, CMessageMap* pOwner, ICmnVisualUIHelperCallback* pCallback);
    void DestroyControl();

    bool IsView(HWND hWnd) const { return pView && pView->m_hWnd == hWnd; }
    void StartFlashing();
    void StopFlashing();
    CComBSTR GetTitle() const; // empty when it can't be read
};
