// The drop target of a view of pages. It hands every event of a drag to the view, and lets the view scroll
// while the pointer stays near its edge.
#pragma once

#include "platform/mfc/Ole.h"

class CPagesDataSource;

class CDropTargetNotifier {
public:
    virtual DROPEFFECT OnDragEnter(COleDataObject* data, DWORD keys, CPoint point) = 0;
    virtual void OnDragLeave() = 0;
    virtual DROPEFFECT OnDragOver(COleDataObject* data, DWORD keys, CPoint point) = 0;
    virtual DROPEFFECT OnDropEx(COleDataObject* data, DROPEFFECT effect, DROPEFFECT effects,
                                CPoint point) = 0;
    virtual BOOL OnDrop(COleDataObject* data, DROPEFFECT effect, CPoint point) = 0;
    // DROPEFFECT_SCROLL asks for the scrolling near the edges.
    virtual DROPEFFECT OnDragScroll(DWORD keys, CPoint point) = 0;
    // Low byte: line left 0, right 1; high byte: line up 0, down 1; 0xFF neither. Without `scroll` it only
    // tests whether scrolling is possible.
    virtual BOOL OnScrollDragDrop(WORD code, BOOL scroll) = 0;

    // What the commands of all page views have in common.
    virtual HRESULT DoPagesDragDrop(int runKind) = 0;
    virtual HRESULT CreatePagesDataSource(CPagesDataSource** source, CLIPFORMAT format, void* parameters) = 0;
    virtual HRESULT DoCopyOrCut(int runKind, BOOL copy) = 0;
    virtual HRESULT DoPaste(int pageIndex) = 0;

protected:
    ~CDropTargetNotifier() = default;
};

class CDropSourceNotifier {
public:
    virtual void ChangeCursor(DROPEFFECT effect) = 0;

protected:
    ~CDropSourceNotifier() = default;
};

// For the two notifiers: OnScrollDragDrop for a window with scroll bars, and the cursor for an effect.
BOOL ScrollDuringDrag(CWnd& window, WORD code, BOOL scroll);
void SetPageDragCursor(DROPEFFECT effect, bool bSeveralPages);

class CVisualDropTarget : public COleDropTarget {
public:
    void SetDropTargetNotifier(CDropTargetNotifier* notifier);
    // While it scrolls, OnDragLeave only means that nothing can be dropped for the moment.
    bool IsScrolling() const { return m_nTimerID != 0xFFFF; }

    DROPEFFECT OnDragEnter(CWnd* window, COleDataObject* data, DWORD keys, CPoint point) override;
    DROPEFFECT OnDragOver(CWnd* window, COleDataObject* data, DWORD keys, CPoint point) override;
    void OnDragLeave(CWnd* window) override;
    BOOL OnDrop(CWnd* window, COleDataObject* data, DROPEFFECT effect, CPoint point) override;
    DROPEFFECT OnDropEx(CWnd* window, COleDataObject* data, DROPEFFECT effect, DROPEFFECT effects,
                        CPoint point) override;
    DROPEFFECT OnDragScroll(CWnd* window, DWORD keys, CPoint point) override;

private:
    bool CanForward(CWnd* window) const { return window && IsWindow(window->GetSafeHwnd()) && m_pNotifier; }
    WORD FindScrollCode(CWnd& window, CPoint point);

    CDropTargetNotifier* m_pNotifier = nullptr;
};
