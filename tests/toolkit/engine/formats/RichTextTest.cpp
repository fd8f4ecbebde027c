/*
 * Checks the rich text reader against what the toolkit's own writer produces, a fixture file,
 * short handwritten bodies and damaged input. Texts are mostly compared by their outline, a string
 * with ¶ after a paragraph and <row,column+rows x columns text|...> for a table, and by the list
 * labels worked out from the page tree. Input that can't be read gives a null text. What is
 * accepted must also pass the page stream's reader.
 */
#include "platform/core/Files.h"
#include "tests/Fixture.h"
#include "tests/toolkit/engine/formats/SampleTexts.h"
#include "toolkit/engine/formats/Piece.h"
#include "toolkit/engine/formats/TextWriter.h"

namespace {

using namespace samples;

std::string richTextOf(const PageText& piece) { return engine::writePiece(piece, LLE_RTF, 0).value(); }
TextRef read(std::string_view bytes) { return engine::readRichText(bytesOf(bytes)); }
// Adds the header and the closing brace, so a body given here is refused for its own sake and not
// for a missing end.
TextRef readBody(const std::string& body) { return read("{\\rtf1 " + body + "}"); }

// Written by LibreOffice 7.4.
std::string foreignFile() {
    const auto bytes =
        platform::readFile(platform::fromUtf8(fixturePath("toolkit/engine/formats/libreoffice.rtf"))).value();
    return {reinterpret_cast<const char*>(bytes.data()), bytes.size()};
}

// Joins the labels in the order of the paragraphs. One outside a list adds nothing, so "•IV.V."
// can stand for four paragraphs.
std::string listLabels(const PageText& text) {
    const engine::PageTree tree(text);
    std::u16string labels;
    for (const auto& place : tree.paragraphs())
        labels += engine::listLabelOf(place);
    return platform::toUtf8(labels);
}

TEST(RichText, WhatWeWriteIsReadBackTheSame) {
    const PageText text = letter();
    const TextRef back = read(richTextOf(text));
    ASSERT_TRUE(back);
    ASSERT_EQ(outline(*back), outline(text));
    for (size_t i = 0; i < text.body->children.size(); ++i) {
        // A copy is changed, so that the shape can be evened out without touching the text that
        // was read.
        TextNode block = *back->body->children[i];
        if (!block.paragraphs.empty())
            block.shape = text.body->children[i]->shape; // flowing text has none
        expectSame(text.body->children[i], std::make_shared<TextNode>(block));
    }
    EXPECT_EQ(listLabels(*back), "•c)d)a)");
}

TEST(RichText, ReadsWhatLibreOfficeWrites) {
    const TextRef text = read(foreignFile());
    ASSERT_TRUE(text);
    EXPECT_EQ(outline(*text),
              "Grüße¶Plain italic red yellow under x2 Привет 😀 link.¶Apples¶Pears¶Third¶Fourth "
              "<0,0+1x2 Wide|0,2+2x1 Tall|1,0 a|1,1 b> picture End¶");
    EXPECT_EQ(listLabels(*text), "••c.d.");

    const engine::PageTree tree(text);
    // Finds the first occurrence, so a word looked up here must not appear earlier in the text,
    // even inside another word. A missing word gives npos, which becomes -1.
    const auto at = [&](std::u16string_view word) { return int(tree.string({0, tree.length()}).find(word)); };
    const auto look = [&](std::u16string_view word) { return LLEFormatOf(tree.letterAt(at(word)).format); };
    const auto format = [&](std::u16string_view word) {
        return tree.paragraphAt(at(word)).paragraph->format;
    };
    EXPECT_TRUE(look(u"Grüße").font.name == u"Liberation Sans");
    EXPECT_TRUE(look(u"Plain").font.name == u"Liberation Serif");
    EXPECT_EQ(look(u"Grüße").character.size, 1800);
    EXPECT_EQ(look(u"Grüße").character.style, LLE_STYLE_BOLD);
    EXPECT_EQ(look(u"italic").character.style, LLE_STYLE_ITALIC);
    EXPECT_EQ(COLORREF(look(u"red").character.textColour), RGB(255, 0, 0));
    EXPECT_EQ(COLORREF(look(u"yellow").character.background), RGB(255, 255, 0));
    EXPECT_EQ(look(u"under").character.underline, LLE_UNDERLINE_SINGLE);
    EXPECT_EQ(look(u"2").character.position, LLE_POSITION_SUPERSCRIPT);
    EXPECT_TRUE(LLELinkOf(tree.letterAt(at(u"link")).link) == u"https://example.org/a?b=1");
    // The full stop directly after the linked word shows that the link ends with its field.
    EXPECT_EQ(tree.letterAt(at(u".")).link, 0);
    EXPECT_EQ(format(u"Grüße").alignment, LLE_ALIGN_CENTRE);
    EXPECT_EQ(format(u"Plain").alignment, LLE_ALIGN_JUSTIFIED);
    EXPECT_EQ(format(u"Plain").lineSpacing, (LLELineSpacing{LLE_SPACING_MULTIPLE, 0, 115}));
    // The first line hangs out to the left of the others: it begins at 709 - 283 = 426.
    EXPECT_EQ(std::pair(format(u"Pears").left, format(u"Pears").firstLine), std::pair(709, -283));
    EXPECT_EQ(tree.paragraphAt(at(u"Wide")).box->border.fill, RGB(192, 192, 192));

    // The paragraphs before the table form the first block and the table the second, so the
    // picture is the third.
    const TextNode& photo = *text->body->children[2];
    EXPECT_TRUE(isSame(photo.shape, RECT{0, 0, 1200, 600}));
    expectSamePixels(*photo.pixels, *picture(8, 4));
}

TEST(RichText, ReadsTheWaysOfOtherWriters) {
    const struct {
        // In the outlines of tables, edges at 1800 and 1805 count as one column, or the merged row
        // would span three. A short row's last cell is widened to the edge of the table, which
        // gives 1,0+1x2.
        const char *name, *body, *outline;
    } cases[] = {
        {"nothing", "", ""},
        {"a last paragraph end", "a\\par", "a¶"},
        {"line ends of the file", "a\r\nb\\\nc\\line d", "ab¶c¶d"},
        {"the document's code page", "\\ansicpg1250 \\'e8", "č"},
        {"a font's character set", "{\\fonttbl\\f0 A;\\f1\\fcharset204 B;}\\'e4{\\f1\\'e4}\\'e4", "äдä"},
        {"two bytes a character", "{\\fonttbl{\\f0\\fcharset128 A;}}\\'82\\'a0\\'95\\\\", "あ表"},
        {"an unknown code page", "\\ansicpg7 \\'e4", "ä"},
        {"substitutes", "\\uc2\\u228 ae{\\uc0\\u246 x}\\u252\\'75\\'65!\\u223{y}", "äöxü!ßy"},
        {"hidden, deleted and capital text", "a{\\v b}{\\deleted c}{\\caps d}", "aD"},
        {"groups that are no text", "{\\*\\unknown a}{\\header b}{\\info{\\title c}}{\\unknown d}", "d"},
        {"binary data", "{\\*\\blob\\bin3 }{\\}a", "a"},
        {"a picture of another kind", "a{\\pict\\wmetafile8 0100}b", "ab"},
        {"a field that is no link", "{\\field{\\*\\fldinst PAGE}{\\fldrslt 7}}", "7"},
        {"a row defined after its cells",
         "\\intbl a\\par b\\cell c\\cell\\trowd\\cellx900\\cellx1800\\row\\pard d", "<0,0 a¶b|0,1 c> d"},
        {"cells merged by flags",
         "\\trowd\\clmgf\\cellx900\\clmrg\\cellx1800 a\\cell\\cell\\row\\trowd\\cellx900\\cellx1805 b\\cell "
         "c\\cell\\row",
         "<0,0+1x2 a|1,0 b|1,1 c>"},
        {"a short row", "\\trowd\\cellx900\\cellx1800 a\\cell b\\cell\\row\\trowd\\cellx900 c\\cell\\row",
         "<0,0 a|0,1 b|1,0+1x2 c>"},
        {"a row without definition or end", "a\\cell b\\cell", "<0,0 a|0,1 b>"},
        {"a table in a cell",
         "\\intbl a\\nestcell b\\nestcell{\\*\\nesttableprops\\nestrow}{\\nonesttables\\par}c\\cell\\row",
         "<0,0 a\tb\t¶c>"}};
    for (const auto& row : cases) {
        const TextRef text = readBody(row.body);
        // The first row expects an empty outline, so a refusal needs a word of its own to be told
        // from an empty text.
        EXPECT_EQ(text ? outline(*text) : "refused", row.outline) << row.name;
    }
}

TEST(RichText, NotesComeAtTheEndWithTheirNumbers) {
    // \chftn stands for the running number, in the text and in the note. A note without it still
    // gets its number, as in "1 Only here."; one with its own mark keeps that instead, and a
    // hidden reference takes its note with it. Notes come after "Last" although they are written
    // before it.
    const std::pair<const char*, const char*> cases[] = {
        {"One{\\super\\chftn{\\*\\footnote \\chftn\\pard\\plain Note.}} and two{\\super\\chftn {\\footnote "
         "\\pard "
         "{\\super\\chftn} Other\\par More.}}.\\par Last",
         "One1 and two2.¶Last¶1 Note.¶2 Other¶More.¶"},
        {"One{\\super *}{\\footnote {\\super *}Its own mark.}\\par", "One*¶*Its own mark.¶"},
        {"One{\\chftn}{\\footnote Only here.}", "One1¶1 Only here.¶"},
        {"{\\v\\chftn{\\footnote Hidden.}}One", "One"},
    };
    for (const auto& [body, expected] : cases)
        EXPECT_EQ(outline(*readBody(body)), expected) << body;
}

TEST(RichText, CellsKeepTheRoomOfTheirWords) {
    // The right edge comes out 160 beyond the room left for words, but not before \cellx1000.
    // Without padding that is 1000 + 160 = 1160; with 28 on each side 944 + 160 = 1104; with 108
    // on each side 784 + 160 = 944, so it stays at 1000.
    const std::pair<const char*, int> cases[] = {
        {"\\trowd", 1160}, {"\\trowd\\trgaph108", 1000}, {"\\trowd\\trgaph108\\clpadl28\\clpadr28", 1104}};
    for (const auto& [row, width] : cases) {
        const TextRef text = readBody(std::string(row) + "\\cellx1000\\cellx3000 word\\cell b\\cell\\row");
        EXPECT_EQ(text->body->children[0]->children[0]->shape.bound.right, width) << row;
    }
}

TEST(RichText, ListsThatBeginWithTheSameNumberStayApart) {
    // a and c belong to one list and b to another, so b begins at 1 and c goes on with 2.
    const PageText text = page({box({paragraph(u"a", {}, listItem(LLE_LIST_DECIMAL)),
                                     paragraph(u"b", {}, listItem(LLE_LIST_DECIMAL, 1)),
                                     paragraph(u"c", {}, listItem(LLE_LIST_DECIMAL))})});
    TextRef back = read(richTextOf(text));
    EXPECT_EQ(listLabels(*back), "1)1)2)");
    // Writing what was just read shows that the lists are still apart after a second round.
    back = read(richTextOf(*back));
    EXPECT_EQ(listLabels(*back), "1)1)2)");
}

TEST(RichText, ReadsListsOfTheOldStyle) {
    // The label text in \pntext is dropped and the label is worked out from \pn instead: \pnstart4
    // with \pnucrm and "." gives "IV.". c has no \pn of its own and counts on to "V."; \pard ends
    // the list before d.
    const TextRef text = readBody(
        "\\pard{\\pntext\\'B7\\tab}{\\*\\pn\\pnlvlblt{\\pntxtb\\'B7}}a\\par"
        "\\pard{\\*\\pn\\pnlvlbody\\pnstart4\\pnucrm{\\pntxta.}}b\\par{\\pntext V.\\tab}c\\par\\pard d");
    EXPECT_EQ(outline(*text), "a¶b¶c¶d");
    EXPECT_EQ(listLabels(*text), "•IV.V.");
}

TEST(RichText, RefusesWhatIsDamaged) {
    const auto repeated = [](const std::string& text, int times) {
        std::string all;
        while (times-- > 0)
            all += text;
        return all;
    };
    // In turn: nothing at all, no header, an open group, a closed inner group within an open outer
    // one, and a backslash with nothing after it.
    for (const char* bytes : {"", "plain text", "{\\rtf1 a", "{\\rtf1 {a}", "{\\rtf1 a\\"})
        EXPECT_FALSE(read(bytes)) << bytes;
    // The 5000 braces are balanced, so it is their depth that is refused. \bin99 promises more
    // bytes than follow, and the pictures hold characters that aren't hexadecimal digits.
    for (const std::string& body :
         std::vector<std::string>{"\\'4x", "\\bin99 a", "\\bin-1 a", "{\\pict\\pngblip 89zz}",
                                  "{\\pict\\pngblip 8\xFF}", repeated("{", 5000) + repeated("}", 5000),
                                  repeated("\\cell", 5000), repeated("\\cell\\row", 10001)})
        EXPECT_FALSE(readBody(body)) << body.substr(0, 30);
}

// The page stream's reader checks every range, so it judges what the rich text reader lets through.
TEST(RichText, WhateverIsAcceptedIsASoundText) {
    const auto isSound = [](const PageText& text) {
        return engine::readPageStream(bytesOf(engine::writePiece(text, LLE_PAGESTREAM, 0).value())) !=
               nullptr;
    };
    // The first number doesn't fit into 64 bits, the second is the smallest 32-bit integer, which
    // can't be negated in 32 bits, and zero would harm any division by it.
    for (const std::string number : {"99999999999999999999", "-2147483648", "0"}) {
        std::string body;
        for (const char* word : {"f",
                                 "fs",
                                 "cf",
                                 "s",
                                 "lang",
                                 "expnd",
                                 "charscalex",
                                 "fi",
                                 "sb",
                                 "sl",
                                 "slmult",
                                 "tx",
                                 "ls",
                                 "ilvl",
                                 "trleft",
                                 "trrh",
                                 "clbrdrt\\brdrs\\brdrw",
                                 "clshdng",
                                 "cellx",
                                 "u"})
            body += std::string("\\") + word + number;
        const TextRef text = readBody(body + " ab\\cell c\\cell\\row");
        // Wild numbers are no reason to refuse a text: it must be read, with its values brought
        // into range.
        EXPECT_TRUE(text && isSound(*text)) << number;
    }
    // The fixed seed repeats the same damage in each run.
    std::mt19937 random(1);
    for (const std::string& sound : {richTextOf(letter()), foreignFile()})
        for (int round = 0; round < 200; ++round) {
            const std::string bytes = mutated(sound, random);
            const TextRef text = read(bytes);
            // A refusal is as good as a sound text here. The bytes are printed because they are
            // what is needed to repeat a failure.
            ASSERT_TRUE(!text || isSound(*text)) << bytes;
        }
}

} // namespace
