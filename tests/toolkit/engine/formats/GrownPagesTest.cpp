// Whatever somebody pastes, types or enlarges, until it leaves the paper: it can be drawn, printed and saved,
// and nothing is lost in a rich text. A few seeds run with the tests; LUMERIC_SEEDS=100-199 runs others.
#include "platform/gdi/Printer.h"
#include "tests/random/Seeds.h"
#include "tests/toolkit/engine/formats/SampleTexts.h"
#include "tests/toolkit/engine/layout/ShownPage.h"
#include "toolkit/engine/LLEPages.h"
#include "toolkit/engine/editing/Session.h"
#include "toolkit/engine/formats/PageStream.h"
#include "toolkit/engine/formats/Section.h"
#include "toolkit/engine/formats/TextWriter.h"
#include "toolkit/kernel/ComposePage.h"
#include "toolkit/kernel/PageDraft.h"

#include <random>

namespace {

using namespace samples;

// As read, with running lines, text, a table and a picture.
void addReadPage(Document& document, int number) {
    PageDraft draft;
    draft.text({1400, 700, 10500, 1000}, u"Harbour Office");
    draft.text({1400, 1800, 10500, 5000},
               u"The harbour lay quiet under a low sky, and the boats were already being "
               u"unloaded.\nMen who spoke little worked steadily.");
    draft.table({1400, 5400, 10500, 6400}, {{u"Boat", u"Fish"}, {u"Amalia", u"12"}}, {});
    draft.picture({1400, 7000, 4400, 9000});
    draft.text({1400, 9600, 10500, 12000},
               u"Nobody saw the barque go down. The light on the pier burned all night.");
    draft.text({5500, 15800, 6500, 16100}, u"Page " + platform::fromUtf8(std::to_string(number)));
    const auto page = document.pages.emplace_back(std::make_shared<Page>());
    page->id = {document.id, ++document.lastPageId};
    page->document = &document;
    page->text = KernelComposePage(*draft.finish(), 50, page->picture);
}

// Sorting makes two texts compare equal whatever the order of their parts, while a lost or doubled
// letter still shows. Units up to the space, such as tabs and line ends, are left out.
std::u16string lettersOf(const PageText& text) {
    std::u16string letters;
    for (const LLELetter& letter : LLEGetLetters(text))
        if (letter.unit > u' ')
            letters += letter.unit;
    std::ranges::sort(letters);
    return letters;
}

// Holds three stored pages and the engine document opened on them, and edits, draws and exports
// them step by step. Choices come from one generator seeded with the test parameter, so an added,
// dropped or moved call of below() changes what a seed does from there on.
class GrownPages : public testing::TestWithParam<unsigned> {
protected:
    GrownPages() {
        for (int number = 1; number <= 3; ++number)
            addReadPage(stored, number);
        document.SetProperties({faithfulFormat});
        document.Open(_LS_OBJID{stored.id, 0});
        document.OpenPage(1);
    }
    ~GrownPages() override { DeleteDC(printer); }

    // Gives 0 to count - 1. A count of zero would divide by zero, so callers rule it out with a
    // test for emptiness, + 1 or std::max.
    int below(size_t count) { return int(random() % count); }
    const engine::PageTree& tree() { return document.session().tree(); }
    _LS_OBJID anyElement() {
        const auto& elements = tree().text().body->children;
        return elements.empty() ? _LS_OBJID{} : elements[size_t(below(elements.size()))]->id;
    }

    void select() {
        LLESelection& selection = *document.GetSelectionHandler();
        const int start = below(size_t(tree().length() + 1));
        // Two times in three this is a mere caret; otherwise it reaches up to 19 places further
        // three times in four, or else to the end of the page. The short reach isn't cut to the
        // text: with a length of 10 and a start of 8, end can be 27.
        const int end = below(3) ? start : below(4) ? start + below(20) : tree().length();
        selection.SetRange(selection.GetLLEObject(start), selection.GetLLEObject(end));
    }

    BOOL paste(int format, std::string_view bytes) {
        return document.DoCommand(format == LLE_RTF ? LLC_RTF : LLC_PAGESTREAM, bytes.data(),
                                  int(bytes.size()));
    }

    // Makes one random change and returns what the command answers. Most arguments are drawn
    // before the switch, so a step uses up random numbers even for cases it doesn't take.
    BOOL grow() {
        // Both rows reach to 40000, nearly four times the 10500 at which the text of the read
        // pages ends, and the second asks for a height of at least 20000.
        const std::string table =
            R"({\rtf1 From\par\trowd\cellx9000\cellx40000\intbl wide\cell table\cell\row)"
            R"(\trowd\trrh20000\cellx9000\cellx40000\intbl tall\cell row\cell\row to})";
        const TextNode photo{
            .kind = LayoutKind::Picture, .shape = RECT{0, 0, 30000, 40000}, .pixels = picture(8, 12)};
        const LLECharFormat huge{.mask = LLE_CHAR_SIZE, .size = 14400};
        const LLEParaFormat apart{.mask = LLE_PARA_BEFORE | LLE_PARA_AFTER | LLE_PARA_LEFT,
                                  .left = below(9000),
                                  .before = below(9000),
                                  .after = below(9000)};
        LLETableAttr sizes = document.GetSelectionHandler()->GetContext().table.value_or(LLETableAttr());
        for (int& height : sizes.rowHeights)
            height = 1000 + below(9000);
        // left falls between -6000 and 17999 and top between -12000 and 27999, so a shape can
        // begin left of or above the origin; its width and height can be 0.
        const int left = below(24000) - 6000, top = below(40000) - 12000;
        const LLEShape shape(RECT{left, top, left + below(20000), top + below(20000)});
        const _LS_OBJID elements[] = {anyElement(), anyElement()};
        switch (below(13)) {
        case 0:
            return paste(LLE_RTF, table);
        case 1:
            return paste(LLE_PAGESTREAM,
                         *engine::writePiece(page({box({paragraph(u"A photo")}), photo}), LLE_PAGESTREAM, 0));
        case 2:
        case 3: { // all of the page
            LLESelection& selection = *document.GetSelectionHandler();
            selection.SetRange(selection.GetLLEObject(0), selection.GetLLEObject(tree().length()));
            // The copy is made while the whole page is selected; the select() after it chooses
            // where the copy goes.
            const UINT all = document.CreateClipboardData(LLE_DATA_FOR_COPY);
            select();
            DWORD size = 0;
            const void* data = nullptr;
            const int format = below(2) ? LLE_PAGESTREAM : LLE_RTF;
            // Pasting a page into itself can double it, and twenty doublings would make it a
            // million times as long, so beyond 4000 places the paste is given up.
            if (tree().length() > 4000 || !document.RenderClipboardData(all, format, size, data))
                return FALSE;
            // The bytes are copied first because data points to memory that isn't owned here, and
            // the paste changes the document.
            return paste(format, std::string(static_cast<const char*>(data), size));
        }
        case 4:
            return document.DoCommand(LLC_CHARFORMAT, &huge);
        case 5:
            return document.DoCommand(LLC_PARAFORMAT, &apart);
        case 6:
            return document.DoCommand(LLC_TABLESIZE, &sizes);
        case 7:
        case 8:
            return document.DoCommand(LLC_RESHAPE, elements[0], &shape);
        case 9:
            return document.DoCommand(below(2) ? LLC_FRAME : LLC_COLUMNS, elements, 2);
        case 10:
            return document.DoCommand(LLC_TOPART, LLE_PART_BODY + below(3), elements, 1);
        case 11:
            return document.DoCommand(LLC_TYPE, below(3) ? int('x') : LLE_KEY_ENTER,
                                      below(3) ? 0 : LLE_KEYSTATE_KEY);
        default:
            return document.DoCommand(LLC_UNDO);
        }
    }

    // Goes through the three formats and then puts back the faithful one, in which grow() edits.
    // What ObjectFromPoint finds isn't looked at; the call just has to return.
    void drawAndPrint() {
        for (const DWORD format : {faithfulFormat, formattedFormat, plainFormat}) {
            document.SetProperties({format});
            document.UpdateDocument();
            document.GetInvalidRect();
            const RECT whole = document.GetDocumentRect();
            const int x = below(size_t(std::max<LONG>(whole.right, 1))),
                      y = below(size_t(std::max<LONG>(whole.bottom, 1)));
            draw({x, y, x + 200, y + 200});
            document.ObjectFromPoint({x + 50, y + 50}, below(2));
            // The printer stays attached until the call with FALSE, so the page lengths and the
            // second drawing are made with it and the next format starts without it.
            document.SetAttribDC(printer, TRUE);
            CDWordArray ends;
            if (format != faithfulFormat)
                EXPECT_TRUE(document.CalculatePageLength(nullptr, ends));
            document.SetViewRect({0, 0, 200, 200});
            draw({0, 0, 200, 200});
            document.SetAttribDC(printer, FALSE);
        }
        document.SetProperties({faithfulFormat});
    }
    void draw(const RECT& part) {
        const auto window = platform::Surface::create(200, 200, platform::PixelFormat::Rgb32);
        const engine::SurfaceContext context(window);
        // Moves the corner of the part to the corner of the surface: for a part at 500, 300 the
        // origin becomes -500, -300 and that point lands on pixel 0, 0.
        SetViewportOrgEx(context, -part.left, -part.top, nullptr);
        document.Draw(context, part);
    }

    void save() {
        using enum engine::ExportFormat;
        for (const auto format : {Ansi, Utf16, Utf8, Csv, RichText}) {
            std::string file;
            EXPECT_TRUE(engine::writeExport(stored.pages, format, u'~', [&](std::string_view part) {
                            return file += part, true;
                        }).isComplete);
            if (format == RichText)
                EXPECT_TRUE(engine::readRichText(bytesOf(file)));
        }
        const engine::RunningLines running(stored.pages);
        // A section may arrange the text of its page anew, so the letters are compared sorted;
        // none may be missing or added.
        for (const PageRef& page : stored.pages)
            EXPECT_EQ(platform::toUtf8(lettersOf(engine::sectionOf(*page->text, running).text)),
                      platform::toUtf8(lettersOf(*page->text)));
        const auto bytes = engine::writePageStream(*stored.at(1)->text);
        const TextRef again =
            engine::readPageStream(std::span(reinterpret_cast<const BYTE*>(bytes.data()), bytes.size()));
        ASSERT_TRUE(again);
        EXPECT_EQ(outline(*again), outline(*stored.at(1)->text));
    }

    // Declared before document and so destroyed after it: the pages outlive the engine that has
    // them open.
    Document stored;
    LLEDocument document;
    std::mt19937 random{GetParam()};
    const HDC printer = CreateDCW(nullptr, u"Printer", nullptr, nullptr);
};

TEST_P(GrownPages, CanBeDrawnPrintedAndSaved) {
    // A failure ends the run, since later steps would build on a page that is already wrong; the
    // trace names the step.
    for (int step = 0; step < 20 && !HasFailure(); ++step) {
        SCOPED_TRACE(step);
        select();
        // The answer is ignored: after a refused command the page has to pass the same checks.
        grow();
        drawAndPrint();
        save();
    }
}

INSTANTIATE_TEST_SUITE_P(Seed, GrownPages, seeds(3), testing::PrintToStringParamName());

} // namespace
