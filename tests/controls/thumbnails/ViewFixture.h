// A thumbnail view in a plain window, on a document of its own.
#pragma once

#include "controls/thumbnails/PropertyNotifier.h"
#include "controls/thumbnails/ThumbnailView.h"
#include "platform/robot/Robot.h"
#include "tests/LoadedLibrary.h"
#include "toolkit/host/HostObjects.h"

// The control's part: properties that a test sets, and leave for every drag and drop.
struct ViewHost : CPropertyNotifier, IFireTvcEvents {
    // Both start out on; a test changes them by assigning the fields, and multicolumn has no
    // setter here at all.
    VARIANT_BOOL alphaBlend = VARIANT_TRUE, multicolumn = VARIANT_TRUE;

    HRESULT put_EnableAlphaBlend(VARIANT_BOOL value) override { return alphaBlend = value, S_OK; }
    HRESULT get_EnableAlphaBlend(VARIANT_BOOL* value) override { return *value = alphaBlend, S_OK; }
    HRESULT put_BackgroundColor(OLE_COLOR) override { return S_OK; }
    HRESULT get_BackgroundColor(OLE_COLOR* value) override { return *value = 0, S_OK; }
    HRESULT get_EnableMulticolumn(VARIANT_BOOL* value) override { return *value = multicolumn, S_OK; }
    void DropDone() override {}
    bool QueryDragEnabled(bool) override { return true; }
    bool QueryDropEnabled(IUnknown*, bool, int, int) override { return true; }
};

// The host part is a base, so it is complete before the view member receives it as this. Members
// end in reverse order: the view goes first, then the frame, the document and the application,
// with the library still loaded.
struct ViewFixture : ViewHost {
    platform::Robot robot;
    LoadedLibrary library;
    CComPtr<IHApplication> application = CreateHostApplication();
    CComPtr<IHDocument> document = CreateHostDocument(application);
    std::shared_ptr<HM::DocumentModel> model = StoreOf(document);
    CWnd frame;
    CThumbnailView view{this};

    // Of the view; white pages of 80 x 100 pixels.
    ViewFixture(int width, int height, int pageCount = 0) {
        // The pages are in the document before the view exists, so the view learns of them by
        // reading the document in SetIHDocument, not from news of an insertion.
        addPages(pageCount);
        frame.CreateEx(0, AfxRegisterWndClass(0), u"Frame", WS_POPUP | WS_VISIBLE, 50, 50, width, height,
                       nullptr, nullptr);
        view.m_pFireEvents = this;
        view.Create(nullptr, u"Tvc.Window", WS_CHILD | WS_VISIBLE, CRect(0, 0, width, height), &frame, 0);
        view.SetIHDocument(document);
        robot.idle();
    }
    ~ViewFixture() {
        // The view lets go of the document while it still has a window; destroying the frame then
        // takes the child window with it.
        view.SetIHDocument(nullptr);
        frame.DestroyWindow();
    }

    void addPages(int count) {
        const auto white = platform::Surface::create(80, 100, platform::PixelFormat::Rgb32);
        // Every byte is 0xFF, which is white whatever the order of the colour channels.
        std::fill_n(white->memory(), white->size(), uint8_t(0xFF));
        // One picture is shared by all the pages of a call.
        const auto picture = std::make_shared<store::Picture>(*white, 100, 100);
        store::PageList pages;
        for (int i = 0; i < count; ++i)
            pages.push_back(model->newPage(picture));
        // Place -1 appends. With a count of 0 the list is empty and no page is added.
        model->insert(-1, pages);
    }
    void resize(int width, int height) {
        // The frame keeps its size, so a view made larger than the frame is clipped at its edge.
        view.MoveWindow(0, 0, width, height);
        robot.idle();
    }
    platform::Seen seen() const { return view.m_hWnd; }
};
