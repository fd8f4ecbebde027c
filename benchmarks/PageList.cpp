// What a long document costs the page list: nothing for rows out of sight, and no more a page than a short
// one.
#include "benchmarks/Ratio.h"

#include "controls/docmanager/pagelist/Dmc.h"
#include "platform/atl/Host.h"
#include "platform/core/Modules.h"
#include "toolkit/host/HostObjects.h"

namespace {

class ShownPageList {
public:
    explicit ShownPageList(int pageCount) {
        const auto picture = std::make_shared<store::Picture>(
            *platform::Surface::create(80, 100, platform::PixelFormat::Rgb32), 100, 100);
        for (int i = 0; i < pageCount; ++i) {
            pages.push_back(model->newPage(picture));
            pages.back()->acquisitionTime = 1 + i % 7; // so that every page changes the totals
        }
        model->insert(-1, pages);

        RECT place{0, 0, 800, 300};
        window.Create(nullptr, place, nullptr, WS_POPUP | WS_VISIBLE);
        CComObject<CDmc>* made = nullptr;
        CComObject<CDmc>::CreateInstance(&made);
        control = made;
        window.AttachControl(control);
        attach();
    }
    ~ShownPageList() {
        control->Detach();
        window.DestroyWindow();
    }

    void repaint() {
        window.RedrawWindow(nullptr, nullptr, RDW_INVALIDATE | RDW_UPDATENOW | RDW_ALLCHILDREN);
    }
    void attach() {
        control->Attach(document);
        repaint();
    }
    // As from a scanner: a call for each page, after which the list has its row and the new totals.
    void receivePages() {
        model->open(u"", {}, -1);
        for (const store::PageRef& page : pages)
            model->insert(-1, {page});
        repaint();
    }

private:
    const CComPtr<IHApplication> application = CreateHostApplication();
    const CComPtr<IHDocument> document = CreateHostDocument(application);
    const std::shared_ptr<HM::DocumentModel> model = StoreOf(document);
    store::PageList pages;
    CAxWindow window;
    CComPtr<IDmc> control;
};

const Benchmark pageList([] {
    if (!isWanted({"pagelist-repaint", "pagelist-attach", "pagelist-arrive"}))
        return;
    const HMODULE library = LoadLibrary(u"Lumeric.dll");
    {
        ShownPageList hundred(100), thousand(1000), tenThousand(10000);
        ratio(
            "pagelist-repaint", 1.2, [&] { tenThousand.repaint(); }, [&] { hundred.repaint(); });

        const auto costAPage = [&](const char* name, void (ShownPageList::*work)()) {
            ratio(
                name, 2, [&] { (tenThousand.*work)(); },
                [&] {
                    for (int i = 0; i < 10; ++i)
                        (thousand.*work)();
                });
        };
        costAPage("pagelist-attach", &ShownPageList::attach);
        costAPage("pagelist-arrive", &ShownPageList::receivePages);
    }
    FreeLibrary(library);
});

} // namespace
