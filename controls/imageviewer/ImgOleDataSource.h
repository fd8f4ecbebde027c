// The recognised text of the page that the image view shows, for dragging it into other programs. It is made
// when a drop target asks for it, in the form that it asks for.
//
// The receiver may keep the data object after the view is destroyed; it then has no text.
#pragma once

#include "frame/control/CmnVisual.h"
#include "platform/mfc/Ole.h"

class CImageView;

class CImgOleDataSource : public COleDataSource {
public:
    explicit CImgOleDataSource(CImageView* pView); // offers all formats for delayed rendering

    BOOL OnRenderGlobalData(FORMATETC* pFormat, HGLOBAL* phMemory) override;
    IUnknown* GetInterfaceHook(const void* piid) override;

private:
    class XVisualDataObject final : public IVisualDataObject { // shares the data source's reference count
    public:
        explicit XVisualDataObject(CImgOleDataSource& data) : m_data(data) {}
        HRESULT QueryInterface(REFIID iid, void** object) override;
        ULONG AddRef() override { return m_data.InternalAddRef(); }
        ULONG Release() override { return m_data.InternalRelease(); }
        HRESULT GetCurrentProcessId(LONG* Id) override;

    private:
        CImgOleDataSource& m_data;
    };

    CImageView* GetView() const; // null once its window has gone

    const HWND m_hWndView;
    XVisualDataObject m_visualDataObject{*this};
};
