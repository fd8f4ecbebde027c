// What a long document costs the thumbnail view: nothing for what is out of sight, and no more a page than a
// short one.
#include "benchmarks/Ratio.h"

#include "benchmarks/ShownThumbnails.h"
#include "platform/core/Modules.h"

#include <algorithm>

namespace {

const Benchmark thumbnails([] {
    const HMODULE library = LoadLibrary(u"Lumeric.dll");
    {
        const auto white = platform::Surface::create(80, 100, platform::PixelFormat::Rgb32);
        std::fill_n(white->memory(), white->size(), uint8_t(0xFF));
        // Every page shares this one picture, so the documents differ in their number of pages and
        // not in pixels held.
        const auto same = [picture = std::make_shared<store::Picture>(*white, 100, 100)](int) {
            return picture;
        };
        // All three views have the same small size and so show equally many pages. Repainting
        // 10000 pages may then cost at most 1.2 times as much as repainting 100.
        const CRect row(0, 0, 420, 130);
        ShownThumbnails hundred(100, row, same), thousand(1000, row, same), tenThousand(10000, row, same);
        ratio(
            "thumbnails-repaint", 1.2, [&] { tenThousand.repaint(); }, [&] { hundred.repaint(); });

        // Both sides handle 10000 pages: once 10000 against ten times 1000. Work that grows evenly
        // gives a ratio near 1, while work that grows with the square of the pages would give
        // about 10.
        const auto costAPage = [&](const char* name, const std::function<void(ShownThumbnails&)>& work) {
            ratio(
                name, 1.5, [&] { work(tenThousand); },
                [&] {
                    for (int i = 0; i < 10; ++i)
                        work(thousand);
                });
        };
        costAPage("thumbnails-attach", [](ShownThumbnails& shown) {
            shown.detach();
            shown.attach();
        });
        costAPage("thumbnails-select-all", [](ShownThumbnails& shown) { shown.selectAll(); });
        costAPage("thumbnails-scroll", [](ShownThumbnails& shown) { shown.scrollThrough(); });
    }
    // The block above has ended, so the views and documents are gone before the library is
    // unloaded.
    FreeLibrary(library);
});

} // namespace
