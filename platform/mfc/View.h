// Views: windows that show a document in the middle of a frame, also on paper, and the one that scrolls.
#pragma once

#include "platform/com/DragDrop.h"
#include "platform/mfc/CommandIds.h"
#include "platform/mfc/Wnd.h"

class COleDataObject;
struct CPrintInfo;

// Views delete themselves when their window is destroyed.
class CView : public CWnd {
    DECLARE_DYNAMIC(CView)
public:
    virtual void OnDraw(CDC* context) = 0;
    virtual void OnPrepareDC(CDC* context, CPrintInfo* info = nullptr); // before each drawing
    virtual void OnInitialUpdate() { OnUpdate(nullptr, 0, nullptr); }
    virtual void OnUpdate(CView*, LPARAM, CObject*) { Invalidate(); }
    virtual void OnActivateView(BOOL activate, CView* active, CView* former);

    // Printing calls OnPreparePrinting (which shows the dialog by DoPreparePrinting), OnBeginPrinting, for
    // each page OnPrepareDC and OnPrint, OnEndPrinting.
    virtual BOOL OnPreparePrinting(CPrintInfo*) { return TRUE; }
    virtual void OnBeginPrinting(CDC*, CPrintInfo*) {}
    virtual void OnPrint(CDC* context, CPrintInfo*) { OnDraw(context); }
    virtual void OnEndPrinting(CDC*, CPrintInfo*) {}
    BOOL DoPreparePrinting(CPrintInfo* info); // the print dialog, or without it the default printer

    // A COleDropTarget that is registered for the view passes its calls on to these.
    virtual DROPEFFECT OnDragEnter(COleDataObject* data, DWORD keys, CPoint point) { return DROPEFFECT_NONE; }
    virtual DROPEFFECT OnDragOver(COleDataObject* data, DWORD keys, CPoint point) { return DROPEFFECT_NONE; }
    virtual void OnDragLeave() {}
    virtual BOOL OnDrop(COleDataObject* data, DROPEFFECT effect, CPoint point) { return FALSE; }
    virtual DROPEFFECT OnDropEx(COleDataObject* data, DROPEFFECT effect, DROPEFFECT effects, CPoint point) {
        return DROPEFFECT(-1);
    }
    virtual DROPEFFECT OnDragScroll(DWORD keys, CPoint point) { return DROPEFFECT_NONE; }

    BOOL PreCreateWindow(CREATESTRUCT& create) override;
    void PostNcDestroy() override { delete this; }

protected:
    afx_msg void OnDestroy();
    afx_msg void OnPaint();
    afx_msg int OnMouseActivate(CWnd* desktop, UINT hit, UINT message);
    afx_msg void OnFilePrint();
    afx_msg void OnFilePrintPreview();
    afx_msg LRESULT OnInitialUpdateMessage(WPARAM, LPARAM);
    DECLARE_MESSAGE_MAP()

private:
    bool beginPrinting(CDC& printer, CPrintInfo& info); // false when cancelled, or without a printer
};

class CScrollView : public CView {
    DECLARE_DYNAMIC(CScrollView)
public:
    static const SIZE sizeDefault; // zero: the sizes follow from the total

    // Where page or line is 0, a page is a tenth of the total and a line a tenth of a page. Only MM_TEXT.
    void SetScrollSizes(int mapMode, SIZE total, const SIZE& page = sizeDefault,
                        const SIZE& line = sizeDefault);
    CPoint GetScrollPosition() const { return GetDeviceScrollPosition(); }
    CPoint GetDeviceScrollPosition() const;
    CSize GetTotalSize() const { return m_totalLog; }
    void GetDeviceScrollSizes(int& mapMode, SIZE& total, SIZE& page, SIZE& line) const;
    void ScrollToPosition(POINT position);                        // clamped to the range of the bars
    void CheckScrollBars(BOOL& horizontal, BOOL& vertical) const; // which ones there are

    void OnPrepareDC(CDC* context, CPrintInfo* info = nullptr) override;
    virtual BOOL OnScroll(UINT codes, UINT position,
                          BOOL doScroll = TRUE);             // low byte horizontal, high byte vertical
    virtual BOOL OnScrollBy(CSize by, BOOL doScroll = TRUE); // TRUE when a position changes

protected:
    void UpdateBars(); // after a change of sizes, the client's or the total
    void ScrollToDevicePosition(POINT position);
    // The remaining client area and the bars that are needed, when `size` is the area without any bar.
    struct Room {
        CSize client;
        bool horizontal, vertical;
    };
    Room roomWithin(CSize size) const;

    int m_nMapMode = 0; // 0: no sizes were set yet
    CSize m_totalLog, m_totalDev, m_pageDev, m_lineDev;
    BOOL m_bCenter = FALSE; // what is smaller than the client area lies in its middle
    BOOL m_bInsideUpdate = FALSE;

    afx_msg void OnSize(UINT type, int width, int height);
    afx_msg void OnHScroll(UINT code, UINT position, CScrollBar* bar);
    afx_msg void OnVScroll(UINT code, UINT position, CScrollBar* bar);
    afx_msg BOOL OnMouseWheel(UINT flags, short delta, CPoint point);
    DECLARE_MESSAGE_MAP()

private:
    bool usable(int bar) const;
    int moved(int bar, int code, UINT position, int page, int line);
    void scrollFrom(int bar, UINT code, UINT position, CScrollBar* sender);
};
