/*
 * Checks how page texts are written out as plain text, CSV and rich text. The tests build small
 * pages from the sample helpers and compare the bytes that come out: `written` takes a range of
 * one page, while `exported` takes whole pages and collects the file from the parts handed to a
 * callback. Rich text is either read back and compared as an outline or searched for single
 * control words.
 */
#include "toolkit/engine/formats/TextWriter.h"
#include "tests/toolkit/engine/formats/SampleTexts.h"
#include "toolkit/engine/LLEPages.h"
#include "toolkit/engine/formats/Piece.h"

namespace {

using namespace samples;
using engine::ExportFormat;

// A refused format only fails the check here and the bytes are still returned, so a test that
// expects a refusal calls LLEWriteText itself.
std::string written(const PageText& text, LLERange range, int format) {
    std::vector<BYTE> bytes;
    EXPECT_TRUE(LLEWriteText(text, range, format, bytes));
    return {bytes.begin(), bytes.end()};
}

// Also insists that the export is complete and that no letter was missing from the format. A text
// with letters that the format lacks therefore cannot go through here.
std::string exported(const std::vector<PageText>& texts, ExportFormat format) {
    PageList pages;
    for (const PageText& text : texts)
        pages.push_back(std::make_shared<Page>(
            Page{.picture = picture(80, 110), .text = std::make_shared<PageText>(text)}));
    std::string file;
    // The comma appends the part and then answers true; an answer of false would make the export
    // incomplete.
    const engine::ExportResult result =
        engine::writeExport(pages, format, u'~', [&](std::string_view part) { return file += part, true; });
    EXPECT_TRUE(result.isComplete);
    EXPECT_EQ(result.missingLetters, 0);
    return file;
}

TEST(TextWriter, ARangeTakesTheRowsAndPicturesThatItRunsAcross) {
    const TextNode photo{.kind = LayoutKind::Picture, .shape = RECT{0, 0, 1440, 1440}};
    // Positions: one 0, two 4, Wide 8, Tall 13, a 18, b 20, end 22.
    const PageText text = page({photo, box({paragraph(u"one")}), photo, box({paragraph(u"two")}), table(),
                                box({paragraph(u"end")})});
    // The end of a range is exclusive, and each break between paragraphs or cells takes one
    // position while a picture takes none. {6, 10} is thus the o at 6, the break at 7 and W and i
    // at 8 and 9.
    const struct {
        LLERange range;
        const char *piece, *plain;
    } cases[] = {{{1, 2}, "n", "n"},
                 {{2, 4}, "e picture ", "e\r\n"},
                 {{9, 11}, "id", "id"},
                 {{6, 10}, "o <0,0+1x2 Wi|0,2+2x1 |1,0 |1,1 >", "o\r\nWi"},
                 {{20, 23}, "<0,0+1x2 |0,2+2x1 |1,0 |1,1 b> e", "b\r\ne"},
                 {{0, 99},
                  "picture one picture two <0,0+1x2 Wide|0,2+2x1 Tall|1,0 a|1,1 b> end",
                  "one\r\ntwo\r\nWide\tTall\r\na\tb\r\nend"}};
    // The piece keeps the pictures and the whole grid of a table it touches, with empty cells for
    // what lies outside the range; the plain text has only the letters. An end of 99, far behind
    // the last letter at 24, means up to the end.
    for (const auto& row : cases) {
        EXPECT_EQ(outline(engine::pieceOfRange(engine::PageTree(text), row.range, picture(80, 110).get())),
                  row.piece);
        EXPECT_EQ(written(text, row.range, LLE_ANSI), row.plain);
    }
}

TEST(TextWriter, PlainTextHasNoSoftHyphensAndShowsRejectedLetters) {
    const PageText text = page({box({paragraph(u"ä\u00ADЖ\uFFFD")})});
    // The empty range stands for the whole text. Ж is not in the ANSI code page and becomes ?,
    // whereas the rejected letter U+FFFD becomes ~.
    EXPECT_EQ(written(text, {}, LLE_ANSI), "\xE4?~");
    // The length is given because the bytes contain zeros, at which the literal would otherwise
    // end. The low byte comes first: Ж is U+0416, hence 16 04.
    EXPECT_EQ(written(text, {}, LLE_UTF16), std::string("\xE4\0\x16\x04~\0", 6));
    EXPECT_EQ(exported({text}, ExportFormat::Utf8), "äЖ~");
    std::vector<BYTE> bytes;
    EXPECT_FALSE(LLEWriteText(text, {}, LLE_DIB, bytes));
}

TEST(TextWriter, CsvKeepsColumnsUnderMergedCellsAndQuotes) {
    TextNode twoLines = cell(paragraph(u"x"), {0, 0});
    // Two paragraphs of one cell must stay one field, so their line break goes inside the quotes.
    twoLines.paragraphs.push_back(twoLines.paragraphs[0]);
    const PageText text =
        page({box({paragraph(u"say \"1,5\"")}), table(), parent(LayoutKind::Table, {twoLines})});
    // Wide covers two columns and leaves the second field empty; Tall covers two rows and leaves
    // the last field of the next row empty. So a and b stay in their own columns.
    EXPECT_EQ(written(text, {}, LLE_CSV),
              "\xEF\xBB\xBF\"say \"\"1,5\"\"\"\r\nWide,,Tall\r\na,b,\r\n\"x\r\nx\"\r\n");
    EXPECT_EQ(exported({page({box({paragraph(u"Łódź")})})}, ExportFormat::Csv), "\xEF\xBB\xBFŁódź\r\n");
}

TEST(TextWriter, CsvHasAColumnForEachTab) {
    EXPECT_EQ(written(page({box({paragraph(u"Milk\t\t1,20")})}), {}, LLE_CSV),
              "\xEF\xBB\xBF" + std::string("Milk,,\"1,20\"\r\n"));
}

TEST(TextWriter, ATableThatLiesOnItsSideIsWrittenUpright) {
    const auto tableThatRuns = [](int direction) {
        TextNode table =
            parent(LayoutKind::Table, {cell(paragraph(u"a"), {0, 0}), cell(paragraph(u"b"), {0, 1}),
                                       cell(paragraph(u"c"), {1, 0, 1, 2})});
        // Each cell is copied, turned and put back in place of the old one; the table node itself
        // keeps its direction.
        for (NodeRef& own : table.children) {
            const auto turned = std::make_shared<TextNode>(*own);
            turned->direction = direction;
            own = turned;
        }
        return page({table, box({paragraph(u"x")})});
    };
    // Kept apart from the expected texts because a c or b directly after \xBF would be read as
    // another hex digit.
    const std::string mark = "\xEF\xBB\xBF";
    const PageText upwards = tableThatRuns(LLE_DIRECTION_UPWARDS),
                   downwards = tableThatRuns(LLE_DIRECTION_DOWNWARDS);
    // The cells are a and b above a c that spans both columns. For upward text the table takes a
    // quarter turn clockwise: the left column read from the bottom, c then a, becomes the first
    // row. The c now spans two rows, so the second row starts with an empty field. Downward text
    // turns the other way, and b above c comes first.
    EXPECT_EQ(exported({upwards}, ExportFormat::Csv), mark + "c,a\r\n,b\r\nx\r\n");
    EXPECT_EQ(exported({downwards}, ExportFormat::Csv), mark + "b,c\r\na,\r\nx\r\n");
    EXPECT_EQ(exported({upwards}, ExportFormat::Utf8), "c\ta\r\nb\r\nx");
    EXPECT_EQ(exported({downwards}, ExportFormat::Utf8), "b\tc\r\na\r\nx");
}

TEST(TextWriter, AnExportHoldsAllPagesWithHeadersFootersAndListNumbers) {
    PageText first = page({box(
        {paragraph(u"x", {}, listItem(LLE_LIST_DECIMAL)), paragraph(u"y", {}, listItem(LLE_LIST_DECIMAL))})});
    first.header = everything().header;
    first.footer = everything().footer;
    const PageText second = page({{.kind = LayoutKind::Picture, .shape = RECT{0, 0, 1440, 1440}}, table()});
    // Neither the empty page in the middle nor the picture leaves an empty line behind.
    EXPECT_EQ(exported({first, {}, second}, ExportFormat::Ansi),
              "Top\r\n1) x\r\n2) y\r\nBottom\r\nWide\tTall\r\na\tb");

    const std::string richText = exported({first, second}, ExportFormat::RichText);
    // Header, footer and list numbers are not among the letters of the body when the file is read
    // back.
    EXPECT_EQ(outline(*engine::readRichText(bytesOf(richText))),
              "x¶y picture <0,0+1x2 Wide|0,2+2x1 Tall|1,0 a|1,1 b> ¶");
    EXPECT_LT(richText.find("{\\header"), richText.find("Top"));
}

TextNode field(FormKind kind, const RECT& place, const std::vector<Paragraph>& text = {}) {
    TextNode made = box(text, place);
    made.kind = LayoutKind::Form;
    made.field = kind;
    return made;
}

TEST(TextWriter, AFormHasItsTicksBeforeTheirLabelsAndItsTablesAsTables) {
    TextNode ticked = field(FormKind::CheckBox, {100, 100, 300, 300});
    ticked.inputLine = {1, u"X"};
    TextNode table = field(FormKind::Table, {100, 1000, 4100, 1800});
    // The first entry fixes the tuple type, which lets the others be bare braces.
    for (const auto& [text, row, column] :
         {std::tuple(u"a", 0, 0), {u"b", 0, 1}, {u"c", 1, 0}, {u"d", 1, 1}}) {
        const TextNode made = cell(paragraph(text), {row, column});
        TextNode own = field(FormKind::Cell, made.shape.bound);
        own.cell = made.cell;
        own.border = made.border;
        // The letters sit in a text field inside the cell, so the writer has to look one level
        // below the cell.
        own.children = {
            std::make_shared<TextNode>(field(FormKind::Text, made.shape.bound, {paragraph(text)}))};
        table.children.push_back(std::make_shared<TextNode>(own));
    }
    // Each check box lies at the same height as the text to its right, and the two share a line in
    // the output.
    TextNode form = parent(LayoutKind::Form,
                           {ticked, field(FormKind::Text, {400, 100, 2000, 300}, {paragraph(u"Yes")}),
                            field(FormKind::CheckBox, {100, 500, 300, 700}),
                            field(FormKind::Text, {400, 500, 2000, 700}, {paragraph(u"No")}), table},
                           {0, 0, 6000, 6000});
    form.field = FormKind::Form;
    const PageText text = page({form});
    EXPECT_EQ(exported({text}, ExportFormat::Utf8), "☒ Yes\r\n☐ No\r\na\tb\r\nc\td");
    // The boxes are spelled out in ANSI, and this does not count as missing letters, since
    // `exported` accepts the file.
    EXPECT_EQ(exported({text}, ExportFormat::Ansi), "[x] Yes\r\n[ ] No\r\na\tb\r\nc\td");
    EXPECT_EQ(exported({text}, ExportFormat::Csv), "\xEF\xBB\xBF☒ Yes\r\n☐ No\r\na,b\r\nc,d\r\n");
    EXPECT_EQ(outline(*engine::readRichText(bytesOf(exported({text}, ExportFormat::RichText)))),
              "☒ Yes¶☐ No <0,0 a|0,1 b|1,0 c|1,1 d> ¶");
}

TEST(TextWriter, AnExportCountsTheLettersThatItsFormatLacks) {
    // Only the six Cyrillic letters are missing from ANSI; the é and the blanks are there.
    const PageList pages{std::make_shared<Page>(
        Page{.text = std::make_shared<PageText>(page({box({paragraph(u"Жил был é")})}))})};
    for (const auto& [format, missing] : {std::pair(ExportFormat::Ansi, 6), {ExportFormat::Utf8, 0}})
        EXPECT_EQ(
            engine::writeExport(pages, format, u'~', [](std::string_view) { return true; }).missingLetters,
            missing);
    const auto refused =
        engine::writeExport(pages, ExportFormat::Utf8, u'~', [](std::string_view) { return false; });
    EXPECT_FALSE(refused.isComplete) << "the disk is full";
}

TEST(TextWriter, TheNumbersOfAListAreInEveryFormat) {
    const PageText text = page({box({paragraph(u"x", {}, listItem(LLE_LIST_DECIMAL)),
                                     paragraph(u"y\t7", {}, listItem(LLE_LIST_DECIMAL))})});
    // The tab starts a new field, and the number stays in the first one. The literal is split so
    // that \xBF does not swallow the 1 as a hex digit.
    EXPECT_EQ(exported({text}, ExportFormat::Csv), "\xEF\xBB\xBF"
                                                   "1) x\r\n2) y,7\r\n");
    // A number that is wider than its indent must not push the columns to the right.
    EXPECT_NE(exported({text}, ExportFormat::RichText).find("\\levelfollow1"), std::string::npos);
}

// Another program sets letters a little wider and lines a little taller than they are on the scan.
TEST(TextWriter, RichTextLeavesRoomForWhatFitsOnTheSheet) {
    Paragraph price = paragraph(u"969.02");
    for (size_t i = 0; i < price.letters.size(); ++i)
        price.letters[i].place = {LONG(100 + i * 316), 0, LONG(100 + (i + 1) * 316),
                                  200}; // 1896 of 2000 twips
    PageText text = page(
        {parent(LayoutKind::Table, {cell(price, {0, 0}), cell(paragraph(u"x"), {0, 1})}, {0, 0, 4000, 400})});
    text.margins = {1000, 1000, 1000, 9000};
    const std::string richText = exported({text}, ExportFormat::RichText);
    EXPECT_NE(richText.find("\\margbsxn1440"), std::string::npos);
    // Half the gap between cells shrinks from the 80 of the sample table to 37: 1896 + 2 * 37 =
    // 1970 still fits into the column of 2000, where 1896 + 2 * 80 = 2056 would not.
    EXPECT_NE(richText.find("\\trgaph37"), std::string::npos);
    EXPECT_NE(exported({page({table()})}, ExportFormat::RichText).find("\\trgaph80"), std::string::npos);

    // Columns may reach into the margin; a clause of two lines wraps where the others do.
    Paragraph clause = paragraph(u"1.1\tA clause");
    text = page({box({clause})});
    text.margins = {1000, 1000, 1000, 1000};
    EXPECT_NE(exported({text}, ExportFormat::RichText).find("\\ri-720"), std::string::npos);
    Paragraph item = clause; // so does a short one that is gone on with
    for (LLELetter& letter : item.letters)
        letter.place = {1000, 1000, 3000, 1200};
    text.body = page({box({item})}).body;
    EXPECT_EQ(exported({text}, ExportFormat::RichText).find("\\ri-"), std::string::npos);
    // Letter 5 is the blank after A, so the clause now has two lines on the scan.
    clause.letters[5].flags = clause.letters.back().flags = LETTER_LINEEND;
    text.body = page({box({clause})}).body;
    EXPECT_EQ(exported({text}, ExportFormat::RichText).find("\\ri-"), std::string::npos);

    text.margins = {0, 0, 0, 1000}; // of a picture that ends where the text does
    // The paragraph asks for 200 twips beyond its box, but the right margin is 0.
    text.body = page({box({paragraph(u"A wide line", {}, {.right = -200})})}).body;
    const std::string narrow = exported({text}, ExportFormat::RichText);
    EXPECT_NE(narrow.find("\\marglsxn0\\margtsxn0\\margrsxn0"), std::string::npos);
    EXPECT_EQ(narrow.find("\\ri-"), std::string::npos) << "it would leave the paper";
}

TEST(TextWriter, RichTextHasPicturesWithTextAroundThem) {
    TextNode logo{.kind = LayoutKind::Picture, .shape = RECT{1000, 1000, 1700, 1700}};
    logo.id = {1, 1};
    PageText text = page({box({paragraph(u"Firm")}, {1900, 1200, 3000, 1400}), logo});
    text.margins = {1000, 1000, 1000, 1000};
    const std::string richText = exported({text}, ExportFormat::RichText);
    // The picture starts at the left margin, so its offset is 1000 - 1000 = 0, and its width is
    // 1700 - 1000 = 700. Its height is counted from the paragraph that follows, which is why the
    // frame has to come before the text.
    const size_t frame = richText.find("\\phmrg\\posx0\\pvpara\\posy0\\absw700");
    ASSERT_NE(frame, std::string::npos);
    EXPECT_LT(frame, richText.find("Firm"));
}

} // namespace
