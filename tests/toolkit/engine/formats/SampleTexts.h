// Texts for the tests of the formats, and two ways to compare texts: as a short outline, and field by field.
#pragma once

#include "toolkit/engine/formats/Readers.h"
#include "toolkit/engine/tree/PageTree.h"
#include "toolkit/store/Picture.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <random>

namespace samples {

using namespace store;

// Every letter gets the number that LLEFormatNumber gives for the look, and emptyFormat keeps it
// too, so a text without letters still has its look; letter() makes a blank line that way. A
// letter is one UTF-16 unit: 😀 becomes two letters.
inline Paragraph paragraph(std::u16string_view text, const LLELetterFormat& look = {},
                           const LLEParaFormat& format = {}) {
    Paragraph made{.format = format, .emptyFormat = LLEFormatNumber(look)};
    for (const char16_t unit : text)
        made.letters.push_back(
            {.unit = unit, .flags = unit == LLE_SOFT_HYPHEN ? LETTER_HYPHEN : 0, .format = made.emptyFormat});
    return made;
}

inline TextNode box(const std::vector<Paragraph>& paragraphs, const RECT& place = {}) {
    TextNode made{.shape = place};
    for (const Paragraph& one : paragraphs)
        made.paragraphs.push_back(std::make_shared<Paragraph>(one));
    return made;
}

// Copies only the children themselves: a copied child still points to the same paragraphs and
// grandchildren as the node it was made from. Replace such a part with a changed copy instead of
// changing it in place.
inline TextNode parent(LayoutKind kind, const std::vector<TextNode>& children, const RECT& place = {}) {
    TextNode made{.kind = kind, .shape = place};
    for (const TextNode& child : children)
        made.children.push_back(std::make_shared<TextNode>(child));
    return made;
}

// The width is the one that SectionTest calls paper, from which it works out what is flush right
// or centred, so the two numbers have to change together.
inline PageText page(const std::vector<TextNode>& elements) {
    return {.size = {11906, 16838}, .body = std::make_shared<TextNode>(parent(LayoutKind::Body, elements))};
}

// Columns are 2000 wide and rows 400 high. The place {0, 0, 1, 2}, which is row 0 and column 0
// over one row and two columns, gives the shape 0, 0, 4000, 400.
inline TextNode cell(const Paragraph& text, TextNode::Cell place) {
    TextNode made = box({text}, {place.column * 2000, place.row * 400, (place.column + place.columns) * 2000,
                                 (place.row + place.rows) * 400});
    made.cell = place;
    made.border = {.scope = LLE_SCOPE_CELL,
                   .lines = std::vector<LLELineDesc>(LLE_SIDE_COUNT, {LLE_LINE_SINGLE, 15, 0})};
    return made;
}

// Wide Wide Tall
// a    b    Tall
inline TextNode table() {
    // The numbers are row, column, rows, columns: Wide covers two columns of the top row, and Tall
    // stands in column 2 and reaches over both rows. outline() shows them as "0,0+1x2 Wide|0,2+2x1
    // Tall".
    TextNode wide = cell(paragraph(u"Wide"), {0, 0, 1, 2}),
             tall = cell(paragraph(u"Tall"), {0, 2, 2, 1, LLE_CELL_BOTTOM});
    wide.border.fill = RGB(200, 220, 255);
    wide.border.lines[LLE_SIDE_TOP] = {LLE_LINE_DOUBLE, 30, RGB(200, 0, 0)};
    tall.border.pattern = {5, RGB(0, 0, 0)};
    return parent(LayoutKind::Table,
                  {wide, tall, cell(paragraph(u"a"), {1, 0}), cell(paragraph(u"b"), {1, 1})},
                  {0, 0, 6000, 800});
}

// 20 dpi; red on the left, blue on the right.
inline std::shared_ptr<Picture> picture(int width, int height) {
    const auto surface = platform::Surface::create(width, height, platform::PixelFormat::Rgb32);
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x)
            surface->setPixel(x, y, x < width / 2 ? RGB(255, 0, 0) : RGB(0, 0, 255));
    return std::make_shared<Picture>(*surface, 20, 20);
}

// Without an id, as in text that was never edited, a numbered item without a start number counts on.
inline LLEParaFormat listItem(int kind, int start = 0, int id = 0) {
    // The first line hangs: it starts 360 to the left of the indent of 720, which leaves room for
    // the bullet or number.
    LLEParaFormat format{
        .firstLine = -360, .left = 720, .bullets = {.character = id, .kind = kind, .start = start}};
    // The field character has two uses: for a bullet it is the sign, which overwrites the id, and
    // for a number it stays the id that tells lists apart.
    if (kind == LLE_LIST_BULLET)
        format.bullets.character = u'•';
    else
        format.bullets.after[0] = u')';
    return format;
}

// All that rich text can say.
inline PageText letter() {
    const LLELetterFormat heading{{u"Liberation Sans", 0x20, 2},
                                  {.size = 1800, .style = LLE_STYLE_BOLD, .textColour = RGB(0, 0, 160)}};
    const LLEParaFormat spaced{.alignment = LLE_ALIGN_JUSTIFIED,
                               .firstLine = 400,
                               .left = 200,
                               .right = 300,
                               .before = 120,
                               .after = 240,
                               .lineSpacing = {LLE_SPACING_ONEANDAHALF},
                               .tabs = {{3000, LLE_TAB_CENTRE}, {8000, LLE_TAB_RIGHT, LLE_LEADER_DOTS}}};
    // Braces and backslashes have a meaning of their own in rich text and must be escaped; the
    // Cyrillic, the emoji and the soft hyphen do not fit into ASCII.
    Paragraph mixed = paragraph(u"{a\\b} Привет 😀 hy\u00ADphen ", {}, spaced);
    for (const LLECharFormat& format :
         std::vector<LLECharFormat>{{.style = LLE_STYLE_ITALIC, .underline = LLE_UNDERLINE_DOUBLE},
                                    {.strikeOut = 1, .background = RGB(255, 255, 0)},
                                    {.size = 1050, .position = LLE_POSITION_SUPERSCRIPT},
                                    {.language = 1, .spacing = 20, .scale = 1500, .smallCapitals = 1}})
        std::ranges::copy(paragraph(u"word ", {{}, format}).letters, std::back_inserter(mixed.letters));
    for (LLELetter linked : paragraph(u"link").letters) {
        linked.link = LLELinkNumber(u"https://example.org/a b\\c");
        mixed.letters.push_back(linked);
    }
    const TextNode photo{
        .kind = LayoutKind::Picture, .shape = RECT{0, 0, 1440, 720}, .pixels = picture(8, 4)};
    // everything() takes the box and the picture from here by index, 0 and 2, so new elements
    // belong at the end. Third and Fourth share the start 3 and the id -1: they are one list,
    // although Between interrupts it, and the id -2 begins another at 1.
    return page({box({paragraph(u"Grüße", heading, {.alignment = LLE_ALIGN_CENTRE}), mixed,
                      paragraph(u"Left\tMiddle\tRight", {}, spaced),
                      paragraph(u"", heading, {.lineSpacing = {LLE_SPACING_EXACTLY, 300}}),
                      paragraph(u"Apples", {}, listItem(LLE_LIST_BULLET)),
                      paragraph(u"Third", {}, listItem(LLE_LIST_SMALLLETTERS, 3, -1)), paragraph(u"Between"),
                      paragraph(u"Fourth", {}, listItem(LLE_LIST_SMALLLETTERS, 3, -1)),
                      paragraph(u"First again", {}, listItem(LLE_LIST_SMALLLETTERS, 1, -2))}),
                 table(), photo, box({paragraph(u"End", {}, {.alignment = LLE_ALIGN_RIGHT})})});
}

// The letter, and all that only our own formats can say.
inline PageText everything() {
    Paragraph read =
        paragraph(u"Read", {{u"Courier New"}, {}, 3}, {.dropCap = {LLE_DROPCAP_INTEXT, 3, 40, 1}});
    read.style = 2;
    read.letters[0].place = {100, 200, 180, 400};
    read.letters[1].confidence = 90;
    read.letters[2].flags = LETTER_SUSPECTWORD | LETTER_HIGHLIGHT | LETTER_TRAINED;
    read.letters[3].origin = LLE_ORIGIN_TRAINING;
    TextNode turned = box({read}, {0, 0, 900, 900});
    turned.id = {1, 7};
    turned.zone = 4;
    turned.direction = LLE_DIRECTION_UPWARDS;
    // The second rectangle makes the shape an L, so a format that kept only the bounding rectangle
    // would fail in isSame.
    turned.shape.Union(RECT{0, 900, 400, 1500});
    turned.source = RECT{50, 50, 950, 950};
    turned.border = {
        .scope = LLE_SCOPE_FRAME, .roundedCorners = 5, .radius = 60, .shadowCorner = 8, .shadowDistance = 40};

    // This line runs from right to left and has no height. Putting its corners in order would
    // change it, and dropping empty rectangles would lose it.
    const TextNode line{.kind = LayoutKind::Form, .shape = RECT{900, 100, 100, 100}, .field = FormKind::Line};
    const TextNode element{.kind = LayoutKind::Form, .field = FormKind::CombElement, .inputLine = {1, u"-"}};
    TextNode comb = parent(LayoutKind::Form, {element, element});
    comb.field = FormKind::Comb;
    comb.formData.text = u"Date";
    TextNode form = parent(LayoutKind::Form, {line, comb});
    form.field = FormKind::Form;

    PageText text = page({parent(LayoutKind::Frame, {turned, *letter().body->children[0]}), table(),
                          *letter().body->children[2], form});
    text.header = std::make_shared<TextNode>(parent(LayoutKind::Header, {box({paragraph(u"Top")})}));
    text.footer = std::make_shared<TextNode>(parent(LayoutKind::Footer, {box({paragraph(u"Bottom")})}));
    text.margins = {1000, 1100, 1200, 1300};
    text.tabOrder = {9, 8};
    text.origin = {5, 6};
    text.pose = 3;
    return text;
}

// "one¶two <0,0+1x2 Wide|0,2 Tall> picture": text boxes, tables and pictures, parted by blanks.
inline std::string outline(const TextNode& node) {
    // The first paragraph and the first child are known by their address, which works only while
    // the loops take them by reference. An empty paragraph still leaves its mark, as in
    // "one¶¶two".
    std::string text = node.kind == LayoutKind::Picture ? "picture" : "";
    for (const ParagraphRef& one : node.paragraphs) {
        std::u16string units;
        std::ranges::transform(one->letters, std::back_inserter(units), &LLELetter::unit);
        text += (&one == node.paragraphs.data() ? "" : "¶") + platform::toUtf8(units);
    }
    const bool isTable = node.kind == LayoutKind::Table;
    for (const NodeRef& child : node.children) {
        // The names follow the order in which Cell declares its fields. The outline leaves out the
        // alignment; expectSame compares it with the rest of the cell.
        const auto& [row, column, rows, columns, alignment] = child->cell;
        text += &child == node.children.data() ? "" : isTable ? "|" : " ";
        if (isTable)
            text += platform::toUtf8(platform::format(rows * columns > 1 ? u"%d,%d+%dx%d " : u"%d,%d ",
                                                      {row, column, rows, columns}));
        text += outline(*child);
    }
    return isTable ? "<" + text + ">" : text;
}
inline std::string outline(const PageText& text) { return outline(*text.body); }

// Compares the lists of rectangles, not the areas: the same area cut up differently, or listed in
// another order, counts as different.
inline bool isSame(const LLEShape& one, const LLEShape& other) {
    return std::ranges::equal(std::span(one.GetRectArray(), size_t(one.GetRectCount())),
                              std::span(other.GetRectArray(), size_t(other.GetRectCount())),
                              [](const RECT& a, const RECT& b) { return EqualRect(&a, &b); });
}

inline void expectSamePixels(const Picture& one, const Picture& other) {
    ASSERT_EQ(std::pair(one.width(), one.height()), std::pair(other.width(), other.height()));
    for (const int x : {0, one.width() - 1})
        EXPECT_EQ(one.pixels().colourAt(x, 0), other.pixels().colourAt(x, 0));
}

// Two null references are the same, as for two pages that both lack a header. Each level adds its
// outline to the trace, so a failure deep in the tree shows the path to it.
inline void expectSame(const NodeRef& one, const NodeRef& other) {
    ASSERT_EQ(bool(one), bool(other));
    if (!one)
        return;
    SCOPED_TRACE(outline(*one));
    const auto plainFields = [](const TextNode& node) {
        return std::tie(node.id, node.kind, node.zone, node.cell, node.direction, node.border, node.field,
                        node.formData, node.inputLine);
    };
    EXPECT_TRUE(plainFields(*one) == plainFields(*other));
    EXPECT_TRUE(isSame(one->shape, other->shape) && isSame(one->source, other->source));
    ASSERT_EQ(bool(one->pixels), bool(other->pixels));
    if (one->pixels)
        expectSamePixels(*one->pixels, *other->pixels);
    // The loops below index both nodes by the counts of the first, so different counts have to end
    // the comparison here.
    ASSERT_EQ(std::pair(one->paragraphs.size(), one->children.size()),
              std::pair(other->paragraphs.size(), other->children.size()));
    for (size_t i = 0; i < one->paragraphs.size(); ++i) {
        EXPECT_TRUE(one->paragraphs[i]->format == other->paragraphs[i]->format)
            << "format of paragraph " << i;
        EXPECT_TRUE(*one->paragraphs[i] == *other->paragraphs[i]) << "paragraph " << i;
    }
    for (size_t i = 0; i < one->children.size(); ++i)
        expectSame(one->children[i], other->children[i]);
}

inline void expectSame(const PageText& one, const PageText& other) {
    for (size_t i = 0; i < one.parts().size(); ++i)
        expectSame(*one.parts()[i], *other.parts()[i]);
    EXPECT_TRUE(std::tie(one.size.cx, one.size.cy, one.tabOrder, one.origin, one.pose) ==
                std::tie(other.size.cx, other.size.cy, other.tabOrder, other.origin, other.pose));
    EXPECT_TRUE(EqualRect(&one.margins, &other.margins));
}

// This is only a view: the text has to live as long as the span is used.
inline std::span<const BYTE> bytesOf(std::string_view text) {
    return {reinterpret_cast<const BYTE*>(text.data()), text.size()};
}

// One to three bytes changed, or stretches dropped or repeated.
inline std::string mutated(std::string bytes, std::mt19937& random) {
    // The length is given because the text begins with a zero byte, at which a string_view made
    // without it would end.
    constexpr std::string_view telling("\0\1\x7F\x80\xFF{}\\-9'", 11);
    // Erasing may empty the string, and a remainder by its size would then divide by zero.
    for (int changes = 1 + random() % 3; changes > 0 && !bytes.empty(); --changes) {
        const size_t at = random() % bytes.size(), length = random() % 40;
        // Three of the six values fall to the default, so about half of the changes write one of
        // the telling bytes. The numbers are plain remainders from mt19937, so a seed gives the
        // same text with each standard library.
        switch (random() % 6) {
        case 0:
            bytes.erase(at, length);
            break;
        case 1:
            bytes.insert(random() % bytes.size(), bytes.substr(at, length));
            break;
        case 2:
            bytes[at] = char(random());
            break;
        default:
            bytes[at] = telling[random() % telling.size()];
        }
    }
    return bytes;
}

} // namespace samples
