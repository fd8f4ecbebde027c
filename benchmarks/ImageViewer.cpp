// What it costs the image viewer to show a large page again while a person drags one of its zones.
#include "benchmarks/Ratio.h"

#include "controls/imageviewer/ImageView.h"
#include "platform/core/Modules.h"
#include "toolkit/framework/ZoneModel.h"
#include "toolkit/host/HostObjects.h"

namespace {

// A page fitted to the width of the view, with fifty zones of all kinds.
class Shown {
public:
    Shown(int width, int height, int dpi) : document(CreateHostDocument(application)) {
        const auto surface = platform::Surface::create(width, height, platform::PixelFormat::Rgb32);
        // Of every 1,021 bytes the first 900 are white and the other 121 take the low byte of
        // their index: 900 gives 0x84. The length doesn't divide a row evenly, so the pattern
        // shifts from row to row.
        for (size_t i = 0; i < surface->size(); ++i)
            surface->memory()[i] = uint8_t(i % 1021 < 900 ? 0xFF : i);
        const auto model = StoreOf(document);
        page = model->newPage(std::make_shared<store::Picture>(*surface, dpi, dpi));
        model->insert(-1, {page});
        model->goTo(0, true);
        HM::ZoneModel zones(model, page);
        for (int i = 0; i < 50; ++i) {
            // Five columns and ten rows, with gaps of 200 between the zones. Zone 12 is in column
            // 2 and row 2, so left is 4900 and top 3700.
            const LONG left = 500 + i % 5 * 2200, top = 500 + i / 5 * 1600;
            // The kind is a single bit, which goes through nine places in turn: zone 12 gets 1 <<
            // 3.
            zones.create({left, top, left + 2000, top + 1400}, 1 << i % 9, false);
            // Every zone with an odd number is selected. This counts on the new zone being last in
            // the order.
            page->zones->order.back()->state |= i % 2 ? HM::ZS_SELECTED : 0;
        }

        const CRect place(0, 0, 1200, 900);
        frame.CreateEx(0, AfxRegisterWndClass(0), u"", WS_POPUP | WS_VISIBLE, place, nullptr, 0);
        view->m_render.SetScaleFactor(IVC_FIT_HORZ);
        view->Create(nullptr, u"", WS_CHILD | WS_VISIBLE, place, &frame, 0);
        view->SetHollowmere(model->root.p);
    }
    // The view is a child window of the frame and goes with it.
    ~Shown() { frame.DestroyWindow(); }

    void drag() {
        store::Zone& zone = *page->zones->order[12];
        // The shape is changed directly in the store, by -100 and +100 in turn, so two calls bring
        // the zone back. The view hears nothing of it and is told to repaint below.
        zone.data.shape.Offset(step = -step, 0);
        view->RedrawWindow(nullptr, nullptr, RDW_INVALIDATE | RDW_UPDATENOW);
    }
    void scaleAlone() {
        const double scale = view->m_render.GetScaleRatio().fScale;
        CRect client;
        view->GetClientRect(client);
        // The part of the page that fills the view, in the page's own pixels: at a scale of 0.25,
        // a view 1200 wide takes 4800 of them.
        const CRect source(0, 0, int(client.Width() / scale), int(client.Height() / scale));
        HM::IP<HM::IPage> shown = view->GetActivePage();
        HM::IP<HM::IImage> image;
        HM::IP<HM::IDIB> picture;
        shown->GetImage(HM::IMG_PAGE, image.Out());
        image->Render({source, client, 2, 0, 1.0, 0, nullptr}, picture.Out());
    }

private:
    const CComPtr<IHApplication> application = CreateHostApplication();
    const CComPtr<IHDocument> document;
    store::PageRef page;
    CWnd frame;
    CImageView* const view = static_cast<CImageView*>(CImageView::CreateObject());
    int step = 100;
};

const Benchmark imageViewer([] {
    const HMODULE library = LoadLibrary(u"Lumeric.dll");
    {
        // Both are the same sheet, 8.27 inches wide (4960 / 600 and 2480 / 300), so the second
        // ratio shows what four times the pixels cost.
        Shown large(4960, 7016, 600), half(2480, 3508, 300);
        ratio(
            "imageviewer-drag", 3, [&] { large.drag(); }, [&] { large.scaleAlone(); });
        ratio(
            "imageviewer-page-size", 1.5, [&] { large.scaleAlone(); }, [&] { half.scaleAlone(); });
    }
    FreeLibrary(library);
});

} // namespace
