#include "toolkit/kernel/reading/SideBySide.h"

#include "tests/toolkit/kernel/Scans.h"
#include "toolkit/kernel/reading/Cutout.h"

namespace {

using namespace scans;
using namespace reading;

// What lies in no part isn't read, and what lies in two is cut.
TEST(SideBySide, EachPieceOfInkLiesInOnePart) {
    constexpr PageDraft::Look large{44, true, false, u"Arial"};
    const std::u16string title = u"INVOICE";
    const std::pair<POINT, std::u16string> cases[] = {
        {{800, 300}, title},   // above the address and the data beside it
        {{6400, 1050}, title}, // level with the address, above the data
        {{800, 3500}, title},  // below both
        {{800, 3900}, u"–"},
    };
    for (const auto& [place, text] : cases) {
        PageDraft draft({12000, 6400});
        draft.text({place.x, place.y, 11900, place.y + 1100}, text, large);
        int top = 1500;
        drawLines(draft, 800, top,
                  {u"Weir Bakery", u"Mr Hal Pelham", u"Harbour Street 12 / Flat 3", u"Northfield 80224",
                   u"United Kingdom"});
        top = 2200; // half a line apart
        drawLines(draft, 6400, top, {u"Customer 30204", u"Invoice 71105", u"Date 3 May 2027", u"Page 1"});
        const Cutout sheet(*scanOf(draft));
        const std::vector<Part> parts = partsOf(sheet.ink, sheet.dpi);
        EXPECT_GT(parts.size(), 1u) << place.y;
        for (const RECT& piece : blobsOf(sheet.ink))
            EXPECT_EQ(std::ranges::count_if(parts,
                                            [&](const Part& part) {
                                                return areaOf(common(part.place, piece)) == areaOf(piece);
                                            }),
                      1)
                << place.x << " " << place.y << " at " << piece.left << " " << piece.top;
    }
}

} // namespace
