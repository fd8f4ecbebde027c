// What is pasted into a page as it was scanned.
#include "tests/toolkit/engine/layout/ShownPage.h"
#include "toolkit/engine/layout/PageView.h"
#include "toolkit/kernel/ComposePage.h"
#include "toolkit/kernel/PageDraft.h"

#include <gtest/gtest.h>

using namespace store;

namespace {

// The space at the end keeps the words apart where the text is put together with itself.
const std::u16string prose =
    u"The harbour lay quiet under a low sky, and the boats that had come in during the night were already "
    u"being unloaded by men who spoke little and worked steadily. ";

// As recognised: every letter has its place on the scan, and lines end where they did there.
ShownPage recognisedPage(DWORD format) {
    PageDraft draft({12000, 16000});
    draft.text({1000, 1000, 11000, 1600}, u"A heading");
    // Two columns of 4800 units stand between a heading and a table with text over the full width,
    // so an element can be pasted into narrow and wide places, and there is something below to
    // push down.
    draft.text({1000, 2000, 5800, 5000}, prose + prose + u"\n" + prose);
    draft.text({1000, 5100, 5800, 8000}, prose + prose);
    draft.text({6200, 2000, 11000, 5000}, prose + prose);
    draft.table({1000, 8200, 11000, 9000}, {{u"a", u"b"}, {u"c", u"d"}}, {});
    draft.text({1000, 9200, 11000, 12000}, prose + prose);
    std::shared_ptr<Picture> picture;
    const TextRef text = KernelComposePage(*draft.finish(), 100, picture);
    return ShownPage(text, format, picture);
}

std::vector<BYTE> copiedPicture(const RECT& place) {
    PageDraft draft({12000, 16000});
    draft.picture(place);
    std::shared_ptr<Picture> picture;
    const TextRef drawn = KernelComposePage(*draft.finish(), 100, picture);
    ShownPage source(drawn, faithfulFormat, picture);
    // A range that begins and ends at the same picture selects it; its number comes from the node
    // the composed page made for it.
    const LLEObject object{LLE_OBJECT_PICTURE, 0, 0, drawn->body->children[0]->id.second};
    source.selection().SetRange(object, object);
    DWORD size = 0;
    const void* data = nullptr;
    source.document.RenderClipboardData(source.document.CreateClipboardData(LLE_DATA_FOR_COPY),
                                        LLE_PAGESTREAM, size, data);
    // The bytes are copied into a vector while the source page still exists, as the pointer was
    // filled in by its document.
    return {static_cast<const BYTE*>(data), static_cast<const BYTE*>(data) + size};
}

// Pictures and tables that lie on text, or beyond the paper.
int misplacedElements(ShownPage& page) {
    const engine::PageLayout& layout = page.document.session().view().layout(engine::Needed::all());
    int count = 0;
    for (const engine::ShownNode& shown : layout.nodes) {
        const bool isTable = shown.node->kind == LayoutKind::Table;
        if (!isTable && !shown.isPicture())
            continue;
        count += shown.rect.right > layout.page.right;
        for (const engine::TextBlock& block : layout.blocks) {
            RECT both;
            // The text in a table's own cells lies within its rectangle by nature and is left out.
            const bool isOwn = layout.nodeOf(block).table == shown.node;
            count += !isOwn && IntersectRect(&both, &shown.rect, &block.extent);
        }
    }
    return count;
}

ShownPage pageWithNumber(DWORD format) {
    PageDraft draft({12000, 16000});
    // The number comes first in the text and is just 300 units wide, so whatever is pasted behind
    // it cannot take its width from that box.
    draft.text({10700, 500, 11000, 800}, u"3");
    draft.text({1000, 2000, 5800, 5000}, prose + prose);
    draft.text({6200, 2000, 11000, 5000}, prose + prose);
    std::shared_ptr<Picture> picture;
    const TextRef text = KernelComposePage(*draft.finish(), 100, picture);
    return ShownPage(text, format, picture);
}

} // namespace

TEST(Pasting, ElementsFitTheirColumnAndPushDownWhatTheyWouldCover) {
    // The table is 16000 units wide on paper of 12000, and the picture is 9000 wide where a column
    // has 4800, so both have to become narrower.
    const std::string wide = R"({\rtf1 \trowd\cellx6000\cellx16000\intbl wide\cell table\cell\row})";
    const std::vector<BYTE> pieces[] = {copiedPicture({0, 0, 9000, 2500}), {wide.begin(), wide.end()}};
    for (const DWORD format : {faithfulFormat, formattedFormat})
        for (const LPCWSTR place : {u"A heading", u" heading", u"The harbour", u"\nThe", u"sky", u"d\n"})
            for (const std::vector<BYTE>& piece : pieces) {
                ShownPage page = recognisedPage(format);
                // The page must start without misplaced elements, or the count after pasting would
                // not tell what pasting did.
                ASSERT_EQ(misplacedElements(page), 0);
                page.select(page.find(place), page.find(place));
                // The first piece is a page stream and the second is RTF, so the position in the
                // array decides which command reads it.
                ASSERT_TRUE(page.document.DoCommand(&piece == pieces ? LLC_PAGESTREAM : LLC_RTF, piece.data(),
                                                    int(piece.size())));
                // Pages that were edited as formatted are switched as well, because the places of
                // the elements are judged in the faithful view.
                page.document.SetProperties({faithfulFormat});
                EXPECT_EQ(misplacedElements(page), 0) << platform::toUtf8(place) << " " << &piece - pieces;
                page.document.DoCommand(LLC_UNDO);
                // Undo has to take back the pasted nodes even after the view has changed, which
                // leaves the page with as many nodes as it was made with.
                EXPECT_EQ(page.document.session().view().layout().nodes.size(), 11u);
            }
}

TEST(Pasting, BehindAPageNumberAnElementKeepsItsWidth) {
    const std::string table = R"({\rtf1 \trowd\cellx4000\cellx8000\intbl one\cell two\cell\row})";
    for (const DWORD format : {faithfulFormat, formattedFormat})
        for (const LPCWSTR place : {u"\nThe", u"sky"}) {
            ShownPage page = pageWithNumber(format);
            page.select(page.find(place), page.find(place));
            ASSERT_TRUE(page.document.DoCommand(LLC_RTF, table.data(), int(table.size())));
            page.document.SetProperties({faithfulFormat});
            EXPECT_EQ(misplacedElements(page), 0);
            const auto& nodes = page.document.session().tree().nodes();
            // The page has no table of its own, so the first one found is the pasted one. The
            // result is used without a check for the end, which relies on the command above having
            // succeeded.
            const RECT bound = std::ranges::find(nodes, LayoutKind::Table, [](const engine::NodePlace& at) {
                                   return at.node->kind;
                               })->node->shape.bound;
            // A table of 8000 units is narrowed in one case: pasted within the column of 4800
            // while the page is shown as faithful. Behind the number, or pasted in the formatted
            // view, it keeps its width.
            const bool fitsColumn = format == faithfulFormat && place[0] == u's';
            EXPECT_EQ(bound.right - bound.left < 8000, fitsColumn) << platform::toUtf8(place);
        }
}

TEST(Pasting, TextTypedAtTheRightMarginGrowsToTheLeftUnlessOthersBeginThere) {
    for (const bool isAddress : {false, true}) {
        PageDraft draft({12000, 16000});
        draft.text({10000, 500, 11000, 800}, u"Page 3");
        // The second line begins at the same left edge of 10000, which makes that edge one that
        // both lines share.
        if (isAddress)
            draft.text({10000, 1000, 11000, 1300}, u"Harbour");
        draft.text({1000, 2000, 11000, 5000}, prose + prose);
        std::shared_ptr<Picture> picture;
        const TextRef text = KernelComposePage(*draft.finish(), 100, picture);
        ShownPage page(text, faithfulFormat, picture);
        const RECT before = page.rectOf(u"Page");
        // Position 6 is right behind "Page 3", the first text on the page.
        page.select(6, 6);
        ASSERT_TRUE(page.document.DoCommand(LLC_TEXT, u" of the letter", -1));
        const RECT first = page.rectOf(u"Page"), last = page.rectOf(u"letter");
        // Alone, the line moves its beginning to the left and stays one line. With the other line
        // below, the beginning stays where it was and the last word goes to a new line.
        EXPECT_EQ(first.left < before.left, !isAddress);
        EXPECT_EQ(last.top == first.top, !isAddress);
        EXPECT_GT(first.left, before.left / 2); // and no further than it needs to
    }
}
