// Data for clipboard and drag, as sources that render on demand and as objects that read it, and both ends of
// a drag.
#pragma once

#include "platform/com/Clipboard.h"
#include "platform/com/DragDrop.h"
#include "platform/com/Values.h"
#include "platform/mfc/Wnd.h"

#include <memory>
#include <vector>

class COleDropSource;

// Data that others fetch. The object is reference-counted: its creator calls InternalRelease, or passes that
// reference to the clipboard.
class COleDataSource : public CCmdTarget {
    DECLARE_DYNAMIC(COleDataSource)
public:
    COleDataSource();
    ~COleDataSource() override;

    void Empty();
    // The source takes ownership of the data.
    void CacheGlobalData(CLIPFORMAT format, HGLOBAL data, FORMATETC* description = nullptr);
    // Only offers the format; the OnRender functions are called when the data is requested.
    void DelayRenderData(CLIPFORMAT format, FORMATETC* description = nullptr);

    void SetClipboard();
    static void FlushClipboard(); // renders this library's clipboard data, so that it outlives its source
    static COleDataSource* GetClipboardOwner(); // null when somebody else's data lies there

    DROPEFFECT DoDragDrop(DWORD effects = DROPEFFECT_COPY | DROPEFFECT_MOVE | DROPEFFECT_LINK,
                          LPCRECT startDrag = nullptr, COleDropSource* source = nullptr);

    virtual BOOL OnRenderGlobalData(FORMATETC*, HGLOBAL*) { return FALSE; }
    virtual BOOL OnRenderData(FORMATETC* format, STGMEDIUM* medium);
    // Further interfaces of the data, asked for by IID; without a reference for the caller.
    virtual IUnknown* GetInterfaceHook(const void*) { return nullptr; }

    DWORD InternalAddRef();
    DWORD InternalRelease();
    IDataObject* GetInterface(); // without a reference for the caller

private:
    class DataObject;
    struct Entry {
        FORMATETC format;
        STGMEDIUM medium; // TYMED_NULL: rendered when asked for
    };
    void add(CLIPFORMAT format, const FORMATETC* description, const STGMEDIUM& medium);

    std::unique_ptr<DataObject> m_object;
    std::vector<Entry> m_entries;
    LONG m_references = 1;
};

// Reads data that somebody else offers.
class COleDataObject {
public:
    COleDataObject() = default;
    COleDataObject(const COleDataObject&) = delete;
    COleDataObject& operator=(const COleDataObject&) = delete;
    ~COleDataObject() { Release(); }

    IDataObject* m_lpDataObject = nullptr;
    void Attach(IDataObject* data, BOOL autoRelease = TRUE);
    IDataObject* Detach();
    void Release();
    BOOL AttachClipboard();

    BOOL IsDataAvailable(CLIPFORMAT format, FORMATETC* description = nullptr);
    HGLOBAL GetGlobalData(CLIPFORMAT format, FORMATETC* description = nullptr); // the caller's
    BOOL GetData(CLIPFORMAT format, STGMEDIUM* medium, FORMATETC* description = nullptr);
    void BeginEnumFormats();
    BOOL GetNextFormat(FORMATETC* format);

private:
    bool m_autoRelease = false;
    CComPtr<IEnumFORMATETC> m_formats;
};

// Takes what is dropped on a window. The functions get points of its client area.
class COleDropTarget : public CCmdTarget {
    DECLARE_DYNAMIC(COleDropTarget)
public:
    COleDropTarget();
    ~COleDropTarget() override;

    BOOL Register(CWnd* window); // ends with the window
    virtual void Revoke();

    virtual DROPEFFECT OnDragEnter(CWnd* window, COleDataObject* data, DWORD keys, CPoint point);
    virtual DROPEFFECT OnDragOver(CWnd* window, COleDataObject* data, DWORD keys, CPoint point);
    virtual void OnDragLeave(CWnd* window);
    virtual BOOL OnDrop(CWnd* window, COleDataObject* data, DROPEFFECT effect, CPoint point);
    // -1: OnDrop decides, with the effect of the last OnDragOver.
    virtual DROPEFFECT OnDropEx(CWnd* window, COleDataObject* data, DROPEFFECT effect, DROPEFFECT effects,
                                CPoint point);
    // Called first on every move. DROPEFFECT_SCROLL in the result means that the window scrolls; without any
    // other effect, also that nothing can be dropped here meanwhile.
    virtual DROPEFFECT OnDragScroll(CWnd* window, DWORD keys, CPoint point);

    static constexpr int nScrollInset = 11; // how near the edge a window scrolls
    static constexpr UINT nScrollDelay = 50, nScrollInterval = 50;

protected:
    HWND m_hWnd = nullptr;
    IDataObject* m_lpDataObject = nullptr; // of the drag above the window
    UINT m_nTimerID = 0xFFFF; // how it scrolls: horizontal code in the low byte, vertical in the high one
    DWORD m_dwLastTick = 0;
    UINT m_nScrollDelay = 0;

private:
    class Target;
    CComPtr<Target> m_target; // may outlive this object, and then does nothing
};

// Watches a drag from where it started.
class COleDropSource : public CCmdTarget {
    DECLARE_DYNAMIC(COleDropSource)
public:
    COleDropSource();
    ~COleDropSource() override;

    virtual SCODE QueryContinueDrag(BOOL escape, DWORD keys);
    virtual SCODE GiveFeedback(DROPEFFECT effect);
    // Whether the press becomes a drag: the pointer leaves `m_rectStartDrag` or the button is held long
    // enough.
    virtual BOOL OnBeginDrag(CWnd* window);

protected:
    friend class COleDataSource;
    CRect m_rectStartDrag;
    BOOL m_bDragStarted = FALSE;
    DWORD m_dwButtonDrop = 0;   // the button whose release drops
    DWORD m_dwButtonCancel = 0; // the one whose press cancels

private:
    class Source;
    CComPtr<Source> m_source;
};
