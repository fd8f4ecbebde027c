// What a long document costs the thumbnail view: nothing for what is out of sight, and no more a page than a
// short one.
#include "benchmarks/Ratio.h"

#include "controls/thumbnails/ResourceIds.h"
#include "controls/thumbnails/ThumbnailView.h"
#include "platform/core/Modules.h"
#include "toolkit/host/HostObjects.h"

#include <algorithm>

namespace {

struct Host : CPropertyNotifier, IFireTvcEvents {
    HRESULT put_EnableAlphaBlend(VARIANT_BOOL) override { return S_OK; }
    HRESULT get_EnableAlphaBlend(VARIANT_BOOL* value) override { return *value = VARIANT_TRUE, S_OK; }
    HRESULT put_BackgroundColor(OLE_COLOR) override { return S_OK; }
    HRESULT get_BackgroundColor(OLE_COLOR* value) override { return *value = 0, S_OK; }
    HRESULT get_EnableMulticolumn(VARIANT_BOOL* value) override { return *value = VARIANT_TRUE, S_OK; }
    void DropDone() override {}
    bool QueryDragEnabled(bool) override { return true; }
    bool QueryDropEnabled(IUnknown*, bool, int, int) override { return true; }
};

class Shown {
public:
    explicit Shown(int pageCount) : document(CreateHostDocument(application)) {
        const auto white = platform::Surface::create(80, 100, platform::PixelFormat::Rgb32);
        std::fill_n(white->memory(), white->size(), uint8_t(0xFF));
        const auto picture = std::make_shared<store::Picture>(*white, 100, 100);
        const auto model = StoreOf(document);
        store::PageList pages;
        for (int i = 0; i < pageCount; ++i)
            pages.push_back(model->newPage(picture));
        model->insert(-1, pages);

        frame.CreateEx(0, AfxRegisterWndClass(0), u"", WS_POPUP | WS_VISIBLE, CRect(0, 0, 420, 130), nullptr,
                       0);
        view->m_pFireEvents = &host;
        view->Create(nullptr, u"", 0, CRect(0, 0, 420, 130), &frame, 0);
        attach();
    }
    ~Shown() {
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
        view->UpdateWindow();
        view->SendMessage(WM_COMMAND, ID_TVC_UNSELECTALL);
        view->UpdateWindow();
    }
    // From the first page to the last, a screen at a time.
    void scrollThrough() {
        view->SendMessage(WM_VSCROLL, SB_TOP);
        for (int before = -1; before != view->GetScrollPos(SB_VERT);) {
            before = view->GetScrollPos(SB_VERT);
            view->SendMessage(WM_VSCROLL, SB_PAGEDOWN);
        }
    }

private:
    const CComPtr<IHApplication> application = CreateHostApplication();
    const CComPtr<IHDocument> document;
    Host host;
    CWnd frame;
    const std::shared_ptr<CThumbnailView> view = std::make_shared<CThumbnailView>(&host);
};

const Benchmark thumbnails([] {
    const HMODULE library = LoadLibrary(u"Lumeric.dll");
    {
        Shown hundred(100), thousand(1000), tenThousand(10000);
        ratio(
            "thumbnails-repaint", 1.2, [&] { tenThousand.repaint(); }, [&] { hundred.repaint(); });

        const auto costAPage = [&](const char* name, const std::function<void(Shown&)>& work) {
            ratio(
                name, 1.5, [&] { work(tenThousand); },
                [&] {
                    for (int i = 0; i < 10; ++i)
                        work(thousand);
                });
        };
        costAPage("thumbnails-attach", [](Shown& shown) {
            shown.detach();
            shown.attach();
        });
        costAPage("thumbnails-select-all", [](Shown& shown) { shown.selectAll(); });
        costAPage("thumbnails-scroll", [](Shown& shown) { shown.scrollThrough(); });
    }
    FreeLibrary(library);
});

} // namespace
