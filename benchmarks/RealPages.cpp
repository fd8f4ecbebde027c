// What real scans cost in a window of 1200 x 900: opening many, painting their thumbnails, scrolling one,
// moving many.
#include "benchmarks/Ratio.h"

#include "benchmarks/ShownThumbnails.h"
#include "controls/imageviewer/ImageView.h"
#include "frame/pages/PageTransfer.h"
#include "platform/core/Files.h"
#include "platform/core/Modules.h"
#include "platform/core/Text.h"
#include "toolkit/host/ReadAhead.h"
#include "toolkit/kernel/ComposePage.h"
#include "toolkit/kernel/PageDraft.h"
#include "toolkit/store/PictureFile.h"

#include <pixman.h>
#include <unistd.h>

#include <filesystem>
#include <random>

namespace {

// Scans writes 200 picture files to a temporary folder, and every ratio here loads its pages from
// them. Opening is compared with loading ten pictures, painting thumbnails and scrolling with
// copying one window of pixels, moving pages with removing them, and reading a stack with reading
// one page. The folder is deleted with the Scans object, so that has to outlive whatever still
// loads from it.
const CRect window(0, 0, 1200, 900);
constexpr int distinctPages = 40, files = 200;

// A4 pages of 300 dpi, full of words, as PNG files.
class Scans {
public:
    Scans() {
        std::filesystem::create_directory(folder);
        // The generator keeps its default seed, so each run writes the same words.
        std::minstd_rand random;
        // The first 40 files are composed and the others copied from them: file 47 is a copy of
        // file 7. Going upwards makes sure that the original is there.
        for (int i = 0; i < files; ++i)
            if (i < distinctPages)
                write(path(i), random);
            else
                std::filesystem::copy_file(path(i % distinctPages), path(i));
    }
    ~Scans() { std::filesystem::remove_all(folder); }

    std::shared_ptr<store::Picture> load(int number) const { return store::loadPicture(path(number)); }

private:
    std::u16string path(int number) const { return (folder / (std::to_string(number) + ".png")).u16string(); }

    static void write(const std::u16string& path, std::minstd_rand& random) {
        std::u16string words;
        while (words.size() < 2100)
            words += random() % 6 ? char16_t(u'a' + random() % 26) : u' ';
        PageDraft draft;
        draft.text({1400, 1400, 10500, 15400}, words);
        std::shared_ptr<store::Picture> picture;
        // Only the picture is wanted; the composed text is dropped.
        KernelComposePage(*draft.finish(), 300, picture);
        const auto bytes = picture->toBytes(); // a few fields, then a PNG
        // 0x89 is the first byte of the PNG signature, so the file starts there. This holds as
        // long as no field before it contains that byte.
        platform::replaceFile(path, {std::ranges::find(bytes, std::byte(0x89)), bytes.end()});
    }

    // The process number keeps runs at the same time out of each other's folder.
    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("scans" + std::to_string(getpid()));
};

class ShownPage {
public:
    ShownPage(const Scans& scans, int count) {
        const auto model = StoreOf(document);
        store::PageList pages;
        for (int i = 0; i < count; ++i)
            pages.push_back(model->newPage(scans.load(i)));
        model->insert(-1, pages);
        frame.CreateEx(0, AfxRegisterWndClass(0), u"", WS_POPUP | WS_VISIBLE, window, nullptr, 0);
        view->m_render.SetScaleFactor(IVC_FIT_HORZ);
        view->Create(nullptr, u"", WS_CHILD | WS_VISIBLE, window, &frame, 0);
        view->SetHollowmere(model->root.p);
        // Paints at once, so that the first view of the page is part of the cost of opening.
        view->UpdateWindow();
    }
    ~ShownPage() { frame.DestroyWindow(); }

    // Down and up again by turns, always onto rows that were not scaled last.
    void scroll() {
        constexpr int step = 50, steps = 12;
        // Turns 0 to 11 go down by 50 each, 600 in all, and turns 12 to 23 go back up.
        view->OnScrollBy(CSize(0, turn++ / steps % 2 ? -step : step));
        view->UpdateWindow();
    }

private:
    const CComPtr<IHApplication> application = CreateHostApplication();
    const CComPtr<IHDocument> document = CreateHostDocument(application);
    CWnd frame;
    CImageView* const view = static_cast<CImageView*>(CImageView::CreateObject());
    int turn = 0;
};

std::shared_ptr<platform::Surface> whiteWindow() {
    const auto surface =
        platform::Surface::create(window.Width(), window.Height(), platform::PixelFormat::Rgb32);
    std::fill_n(surface->memory(), surface->size(), uint8_t(0xFF));
    return surface;
}

void copyWindow() {
    // Made on the first call and kept, so that later calls do nothing but copy.
    static const auto from = whiteWindow(), to = whiteWindow();
    pixman_image_composite32(PIXMAN_OP_SRC, from->image(), nullptr, to->image(), 0, 0, 0, 0, 0, 0, to->width,
                             to->height);
}

void measureMoving(const Scans& scans) {
    // Page numbers that leave 1 when divided by 10 are selected: 1, 11, 21 and so on, 1,000 of the
    // 10,000.
    constexpr int pageCount = 10000, every = 10;
    // The pages share 40 loaded pictures, page 47 using picture 7, so that 10,000 of them fit into
    // memory.
    std::vector<std::shared_ptr<store::Picture>> pictures;
    for (int i = 0; i < distinctPages; ++i)
        pictures.push_back(scans.load(i));
    ShownThumbnails shown(pageCount, window,
                          [&](int page) { return pictures[size_t(page % distinctPages)]; });
    const auto model = StoreOf(shown.document);
    // The pages as they were at first. Moving changes their order and removing takes some away, so
    // both sides start each round by putting this list back, along with each page's document and
    // state.
    const store::PageList order = model->data.pages;
    // Behind the model's back, so that it costs neither side anything.
    const auto prepare = [&] {
        model->data.pages = order;
        model->data.orderChanged();
        for (int i = 0; i < pageCount; ++i) {
            order[size_t(i)]->document = &model->data;
            order[size_t(i)]->state = HM::PS_IMAGE | (i % every == 1 ? HM::PS_SELECTED : 0);
        }
    };
    ratio(
        "thumbnails-move", 10,
        [&] {
            prepare();
            DropPages(*shown.document, *shown.document, pageCount, false);
            shown.repaint();
        },
        [&] {
            prepare();
            model->removeSelected();
            shown.repaint();
        });
}

// A stack is read on all cores.
void measureReading(const Scans& scans) {
    constexpr int stack = 16;
    const auto read = [&](int pages) {
        // Every call makes a new application and document, so nothing read in an earlier round is
        // found again. Loading the scans counts on both sides.
        const CComPtr<IHApplication> application = CreateHostApplication();
        const CComPtr<IHDocument> document = CreateHostDocument(application);
        const auto model = StoreOf(document);
        for (int i = 0; i < pages; ++i)
            model->insert(-1, {model->newPage(scans.load(i))});
        CComPtr<IWFHandler> workflow;
        document->GetWorkflowHost(&workflow);
        workflow->SelectStep(STEP_RECOGNIZE, nullptr, nullptr);
        workflow->Execute(EXECUTE_AND_WAIT);
    };
    // How many times all readers have to set to work, each taking a page: four readers need 16 / 4
    // = 4 rounds, which gives a limit of 6. From 16 readers on it is one round and a limit of 1.5.
    const double rounds = double(stack) / double(std::min<size_t>(ReadAhead::mostReaders(), stack));
    ratio(
        "pages-read-all", 1.5 * rounds, [&] { read(stack); }, [&] { read(1); });
}

const Benchmark realPages([] {
    if (!isWanted(
            {"pages-open", "thumbnails-paint", "imageviewer-scroll", "thumbnails-move", "pages-read-all"}))
        return;
    const HMODULE library = LoadLibrary(u"Lumeric.dll");
    {
        const Scans scans;
        // The ShownPage is a temporary, so closing it counts as well. A limit of 2 lets 200 opened
        // files cost as much as getting the pixels of twenty.
        ratio(
            "pages-open", 2, [&] { ShownPage(scans, files); },
            [&] {
                for (int i = 0; i < 10; ++i)
                    scans.load(i)->pixels();
            });
        {
            // 80 pages from files 0 to 79, the second forty being copies of the first.
            ShownThumbnails shown(distinctPages * 2, window, [&](int page) { return scans.load(page); });
            StoreOf(shown.document)->setThumbnails({150, 150}, RGB(255, 255, 255));
            ratio(
                "thumbnails-paint", 5, [&] { shown.repaint(); }, copyWindow);
        }
        {
            ShownPage shown(scans, 1);
            ratio(
                "imageviewer-scroll", 8, [&] { shown.scroll(); }, copyWindow);
        }
        measureMoving(scans);
        measureReading(scans);
    }
    // The block has ended, so the pages are gone and the folder of scans is deleted.
    FreeLibrary(library);
});

} // namespace
