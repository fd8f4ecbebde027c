// A thumbnail view on a document, for the benchmarks.
#pragma once

#include "controls/thumbnails/ResourceIds.h"
#include "controls/thumbnails/ThumbnailView.h"
#include "toolkit/host/HostObjects.h"

#include <functional>

// Gives the view fixed answers, so a benchmark measures the view and not a real host: alpha
// blending, several columns, dragging and dropping are on, and whatever a setter brings is
// dropped.
struct ThumbnailsHost : CPropertyNotifier, IFireTvcEvents {
    HRESULT put_EnableAlphaBlend(VARIANT_BOOL) override { return S_OK; }
    HRESULT get_EnableAlphaBlend(VARIANT_BOOL* value) override { return *value = VARIANT_TRUE, S_OK; }
    HRESULT put_BackgroundColor(OLE_COLOR) override { return S_OK; }
    HRESULT get_BackgroundColor(OLE_COLOR* value) override { return *value = 0, S_OK; }
    HRESULT get_EnableMulticolumn(VARIANT_BOOL* value) override { return *value = VARIANT_TRUE, S_OK; }
    void DropDone() override {}
    bool QueryDragEnabled(bool) override { return true; }
    bool QueryDropEnabled(IUnknown*, bool, int, int) override { return true; }
};

// The document is filled before the view first sees it, so attaching meets all pages at once.
// Members that paint do it before they return, which puts the cost of painting inside the measured
// call.
class ShownThumbnails {
public:
    const CComPtr<IHApplication> application = CreateHostApplication();
    const CComPtr<IHDocument> document = CreateHostDocument(application);

    ShownThumbnails(int pageCount, const CRect& place,
                    const std::function<std::shared_ptr<store::Picture>(int page)>& pictureOf) {
        const auto model = StoreOf(document);
        store::PageList pages;
        for (int i = 0; i < pageCount; ++i)
            pages.push_back(model->newPage(pictureOf(i)));
        model->insert(-1, pages);

        frame.CreateEx(0, AfxRegisterWndClass(0), u"", WS_POPUP | WS_VISIBLE, place, nullptr, 0);
        view->m_pFireEvents = &host;
        view->Create(nullptr, u"", 0, place, &frame, 0);
        attach();
    }
    ~ShownThumbnails() {
        // The view lets go of the document while its window still exists. Destroying the frame
        // then destroys the child window, and with it the view, so nothing here deletes `view`.
        detach();
        frame.DestroyWindow();
    }

    void attach() {
        view->SetIHDocument(document);
        view->UpdateWindow();
    }
    void detach() { view->SetIHDocument(nullptr); }
    void repaint() { view->RedrawWindow(nullptr, nullptr, RDW_INVALIDATE | RDW_UPDATENOW); }
    void selectAll() {
        view->SendMessage(WM_COMMAND, ID_TVC_SELECTALL);
        // Without a paint between the two commands, both changes would merge into a single
        // repaint.
        view->UpdateWindow();
        view->SendMessage(WM_COMMAND, ID_TVC_UNSELECTALL);
        view->UpdateWindow();
    }
    // From the first page to the last, a screen at a time.
    void scrollThrough() {
        view->SendMessage(WM_VSCROLL, SB_TOP);
        // The -1 makes sure of a first page down. The loop ends when a page down leaves the
        // position as it was, which means the end is reached.
        for (int before = -1; before != view->GetScrollPos(SB_VERT);) {
            before = view->GetScrollPos(SB_VERT);
            view->SendMessage(WM_VSCROLL, SB_PAGEDOWN);
        }
    }

private:
    ThumbnailsHost host;
    CWnd frame;
    CThumbnailView* const view = new CThumbnailView(&host); // ends with its window
};
