// What the thumbnail view asks of the control around it: its properties, and to tell the host of drags and
// drops.
#pragma once

#include "platform/com/Ole.h"
#include "platform/com/Values.h"

class CPropertyNotifier {
public:
    virtual HRESULT put_EnableAlphaBlend(VARIANT_BOOL newVal) = 0;
    virtual HRESULT get_EnableAlphaBlend(VARIANT_BOOL* pVal) = 0;
    virtual HRESULT put_BackgroundColor(OLE_COLOR newVal) = 0;
    virtual HRESULT get_BackgroundColor(OLE_COLOR* pVal) = 0;
    virtual HRESULT get_EnableMulticolumn(VARIANT_BOOL* pVal) = 0;

protected:
    ~CPropertyNotifier() = default;
};

class IFireTvcEvents {
public:
    virtual void DropDone() = 0;
    virtual bool QueryDragEnabled(bool bPageMove) = 0;
    virtual bool QueryDropEnabled(IUnknown* pSrcDocument, bool bPageMove, int nPageCount, int nDropIndex) = 0;

protected:
    ~IFireTvcEvents() = default;
};
