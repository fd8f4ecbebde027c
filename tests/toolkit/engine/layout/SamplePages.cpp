/*
 * Builds sample pages in memory from small parts: paragraph makes letters, box and element wrap
 * them in nodes, and page puts the nodes into a body of fixed size. Nodes are copied as they are
 * handed on, so a border, direction, picture or cell number has to be set before the node goes to
 * its parent; a later change would not reach the page. Letters refer to their looks by a number
 * from LLEFormatNumber, and restyling a word swaps that number. The lines of card alone are given
 * places letter by letter, through readLine; the other pages give places to their boxes.
 */
#include "tests/toolkit/engine/layout/SamplePages.h"

#include "toolkit/engine/layout/LetterStyle.h"
#include "toolkit/engine/layout/Rectangles.h"
#include "toolkit/store/Picture.h"

#include <algorithm>

using namespace store;

namespace samples {

namespace {

// 160 letters with a space at the end, so that copies can be joined without running two words
// together.
const std::u16string prose =
    u"The harbour lay quiet under a low sky, and the boats that had come in during the night were already "
    u"being unloaded by men who spoke little and worked steadily. ";

// The children are copied into nodes of their own, so one node can be passed to several parents
// and changed afterwards without touching what was built from it.
TextNode element(LayoutKind kind, const RECT& place, const std::vector<TextNode>& children = {}) {
    TextNode node;
    node.kind = kind;
    node.shape = place;
    for (const TextNode& child : children)
        node.children.push_back(std::make_shared<TextNode>(child));
    return node;
}

// Gives all sides the same line; a colour of 0 is black.
LLEBorderAttr framed(int style, int width, COLORREF colour = 0) {
    return {.scope = LLE_SCOPE_FRAME,
            .lines = std::vector<LLELineDesc>(LLE_SIDE_COUNT, {style, width, colour})};
}

// Changes the first place where the word occurs and no later one: "rn" in markedLetters meets the
// start of "rnodern" and leaves its second "rn" and the one in "learnt" alone. The word must occur
// in the paragraph, since the search result is used as it comes.
void change(Paragraph& paragraph, std::u16string_view word, const std::function<void(LLELetter&)>& how) {
    const auto first =
        std::search(paragraph.letters.begin(), paragraph.letters.end(), word.begin(), word.end(),
                    [](const LLELetter& letter, char16_t unit) { return letter.unit == unit; });
    std::for_each_n(first, word.size(), how);
}

// Replaces the whole format of the word and adds nothing to the old one, so a word shows just the
// effect named in the call.
void restyle(Paragraph& paragraph, std::u16string_view word, LLECharFormat format) {
    // A call that names no size would otherwise bring in the default size of LLECharFormat; 1100
    // is what paragraph uses when it is given no format.
    format.size = format.size == LLECharFormat().size ? 1100 : format.size;
    change(paragraph, word,
           [&](LLELetter& letter) { letter.format = LLEFormatNumber({.character = format}); });
}

Paragraph styledLetters() {
    Paragraph text = paragraph(u"Letters: bold, italic, underlined, twice, struck, H2O, x3, red, shaded, "
                               u"Small Capitals, spaced, narrow, large.",
                               {.after = 120});
    restyle(text, u"bold", {.style = LLE_STYLE_BOLD});
    restyle(text, u"italic", {.style = LLE_STYLE_ITALIC});
    restyle(text, u"underlined", {.underline = LLE_UNDERLINE_SINGLE});
    restyle(text, u"twice", {.underline = LLE_UNDERLINE_DOUBLE});
    restyle(text, u"struck", {.strikeOut = 1});
    // The first "2" in the text is that of "H2O"; the "3" of the next call is that of "x3".
    restyle(text, u"2", {.position = LLE_POSITION_SUBSCRIPT});
    restyle(text, u"3", {.position = LLE_POSITION_SUPERSCRIPT});
    restyle(text, u"red", {.textColour = RGB(200, 0, 0)});
    restyle(text, u"shaded", {.background = RGB(210, 230, 255)});
    restyle(text, u"Small Capitals", {.smallCapitals = 1});
    restyle(text, u"spaced", {.spacing = 60});
    restyle(text, u"narrow", {.scale = 700});
    restyle(text, u"large", {.size = 1800});
    return text;
}

Paragraph markedLetters() {
    // Besides the marked words it holds letters that are awkward to lay out: a replacement
    // character, two characters beyond U+FFFF that take two letters each, an accent that combines
    // with the "e" before it, and a soft hyphen.
    Paragraph text =
        paragraph(u"Marks: highlight, deleted, secret, \u2588\u2588\u2588\u2588, a link, rnodern, unknwn, "
                  u"re\uFFFDected, learnt, \U0010FF00, \U0001F600, cafe\u0301, hy\u00ADphen.",
                  {.after = 120});
    const std::pair<const char16_t*, DWORD> marks[] = {
        {u"highlight", LETTER_HIGHLIGHT},  {u"deleted", LETTER_STRIKEOUT},
        {u"secret", LETTER_REDACTIONMARK}, {u"\u2588\u2588\u2588\u2588", LETTER_REDACTED},
        {u"unknwn", LETTER_UNKNOWNWORD},   {u"learnt", LETTER_TRAINED}};
    // The flags are assigned, not added, which is enough here because the words do not overlap and
    // the letters start without marks.
    for (const auto& mark : marks)
        change(text, mark.first, [&](LLELetter& letter) { letter.flags = mark.second; });
    // Puts the doubt on two neighbouring letters inside a word, so it begins and ends at no word
    // boundary.
    change(text, u"rn", [](LLELetter& letter) { letter.confidence = LLE_DOUBT_MOST; });
    change(text, u"a link", [](LLELetter& letter) { letter.link = LLELinkNumber(u"https://example.org"); });
    return text;
}

// Red follows x and green follows y, so no two pixels are alike and a mirrored or shifted picture
// can be told from the right one. The largest values are 2 * 119 = 238 and 60 + 2 * 89 = 238,
// which still fit a byte.
std::shared_ptr<Picture> gradient() {
    const auto pixels = platform::Surface::create(120, 90, platform::PixelFormat::Rgb32);
    for (int y = 0; y < pixels->height; ++y)
        for (int x = 0; x < pixels->width; ++x)
            pixels->setPixel(x, y, RGB(2 * x, 60 + 2 * y, 200));
    return std::make_shared<Picture>(*pixels, 96, 96);
}

// Fields without children and table cells get a frame. Other fields with children get none, as the
// fields inside bring their own.
TextNode field(FormKind kind, const RECT& place, const std::vector<TextNode>& children = {}) {
    TextNode node = element(LayoutKind::Form, place, children);
    node.field = kind;
    if (children.empty() || kind == FormKind::Cell)
        node.border = framed(LLE_LINE_SINGLE, 15);
    // A line to write on keeps just the last of its four sides. The new list is complete before it
    // is assigned, so Line(0) still reads the full frame. The field must have no children, or
    // there would be no frame to take the line from.
    if (kind == FormKind::FillTextLine)
        node.border.lines = {{}, {}, {}, node.border.Line(0)};
    return node;
}

// Starts as a text box to get its paragraph and is then turned into a form field; as it does not
// go through field, it has no frame.
TextNode textField(const RECT& place, std::u16string_view text) {
    TextNode node = box(place, {paragraph(text)});
    node.kind = LayoutKind::Form;
    node.field = FormKind::Text;
    return node;
}

} // namespace

// Makes one letter for each UTF-16 unit, so a character beyond U+FFFF becomes two letters. The
// format number is fetched once and shared by the letters and emptyFormat; with an empty text it
// is emptyFormat that still holds the size and style.
Paragraph paragraph(std::u16string_view text, const LLEParaFormat& format, const LLECharFormat& letters) {
    Paragraph result{.format = format, .emptyFormat = LLEFormatNumber({.character = letters})};
    for (const char16_t unit : text)
        result.letters.push_back({.unit = unit, .format = result.emptyFormat});
    return result;
}

TextNode box(const RECT& place, const std::vector<Paragraph>& paragraphs) {
    TextNode node = element(LayoutKind::TextBox, place);
    for (const Paragraph& one : paragraphs)
        node.paragraphs.push_back(std::make_shared<Paragraph>(one));
    return node;
}

// Sets the letters side by side from the foot, as a reader of a scan would report them, and fits
// the box around them. The text must not be empty, because its last letter is marked as the end of
// the line.
TextNode readLine(std::u16string_view text, POINT foot, int size, const LLEParaFormat& format) {
    constexpr int margin = 20;
    Paragraph line = paragraph(text, format, {.size = size});
    // The whole line is measured in this one style, so marking letters afterwards, as card does,
    // leaves the places as they are.
    const engine::LetterStyle& style = engine::LetterStyle::of(line.emptyFormat);
    // Kept as a fraction so that rounding does not add up: from 0 with advances of 10.6 the
    // letters end at 10, 21 and 31, where adding whole widths would give 10, 20 and 30.
    float right = float(foot.x);
    RECT ink{foot.x, foot.y, foot.x, foot.y};
    for (LLELetter& letter : line.letters) {
        // The two values are shares of the letter size, measured up and down from the base line.
        const auto [above, below] = style.face.ink(letter.unit);
        const LONG left = LONG(right);
        right += style.advance({letter.unit});
        // A letter begins at the whole number where the one before it ended, so there are no gaps
        // or overlaps between neighbours.
        letter.place = {left, foot.y - LONG(above * style.size), LONG(right),
                        foot.y + LONG(below * style.size)};
        ink = engine::spanning(ink, letter.place);
    }
    line.letters.back().flags |= LETTER_LINEEND;
    // The line is copied into the box here, so places and flags have to be complete by now.
    TextNode read = box(engine::grown(ink, margin), {line});
    read.zone = -1;
    return read;
}

// The body covers the full page, not just the part within the margins; elements keep to the
// margins by their own places.
TextRef page(const std::vector<TextNode>& elements) {
    const auto text = std::make_shared<PageText>();
    text->size = {9000, 9000};
    text->margins = {600, 600, 600, 600};
    text->body = std::make_shared<TextNode>(element(LayoutKind::Body, {0, 0, 9000, 9000}, elements));
    return text;
}

// The number is rounded down to whole paragraphs: 16000 gives 32, 1200 gives 2, and less than 500
// gives a box without paragraphs.
TextRef longPage(int letters) {
    constexpr int each = 500;
    // Three copies of the prose are 480 letters, too few for the 499 wanted, hence four. The one
    // letter short of 500 leaves room for the paragraph's end.
    const Paragraph one = paragraph((prose + prose + prose + prose).substr(0, each - 1));
    return page({box({600, 600, 8400, 8400}, std::vector<Paragraph>(size_t(letters / each), one))});
}

TextRef letter() {
    // The box below is 8400 - 600 = 7800 wide, so this tab stands at its right edge and "7" and
    // "112" end one below the other.
    const LLEParaFormat contents{.tabs = {{7800, LLE_TAB_RIGHT, LLE_LEADER_DOTS}}};
    // The second tab lines up numbers at their decimal point, which is why "1,204.50" and "3.125"
    // differ in digits on both sides of it.
    const LLEParaFormat prices{
        .tabs = {{2500, LLE_TAB_CENTRE, LLE_LEADER_DASHES}, {5000, LLE_TAB_DECIMAL, LLE_LEADER_LINE}}};
    const LLEParaFormat bullet{.bullets = {.character = 0x27A2, .kind = LLE_LIST_BULLET}};
    const LLEParaFormat numbered{
        .firstLine = -420, .left = 780, .bullets = {.kind = LLE_LIST_SMALLROMAN, .after = u")"}};
    // Lists pair long items with short ones, so that wrapped lines and the step to the next item
    // both occur. Empty paragraphs stand in the middle and at the very end, where a layout can
    // easily lose them.
    return page({box(
        {600, 600, 8400, 8400},
        {paragraph(u"Harbour Office", {.alignment = LLE_ALIGN_CENTRE, .after = 120},
                   {.size = 1800, .style = LLE_STYLE_BOLD}),
         paragraph(u"12 March", {.alignment = LLE_ALIGN_RIGHT}), paragraph(u""),
         paragraph(prose + prose + u"Justified.",
                   {.alignment = LLE_ALIGN_JUSTIFIED, .firstLine = 400, .after = 120}),
         styledLetters(), markedLetters(), paragraph(u"Arrivals\t7", contents),
         paragraph(u"Departures and fees\t112", contents), paragraph(u"Coal\tsack\t1,204.50", prices),
         paragraph(u"Rope\tfathom\t3.125", prices), paragraph(prose, bullet), paragraph(u"Bullet", bullet),
         paragraph(u"First", numbered), paragraph(prose, numbered), paragraph(u"Third", numbered),
         paragraph(prose, {.before = 120, .lineSpacing = {LLE_SPACING_DOUBLE}}), paragraph(u"")})});
}

TextRef twoColumns() {
    TextNode left =
        box({900, 1300, 4400, 6000}, {paragraph(prose + prose, {.alignment = LLE_ALIGN_JUSTIFIED,
                                                                .after = 120,
                                                                .dropCap = {LLE_DROPCAP_INTEXT, 3, 60, 1}}),
                                      paragraph(u"Morning came late. " + prose,
                                                {.left = 500, .dropCap = {LLE_DROPCAP_INMARGIN, 2, 40, 1}})});
    TextNode right =
        box({4700, 1300, 8400, 6000},
            {paragraph(u"Around the picture. " + prose + prose + prose, {.alignment = LLE_ALIGN_JUSTIFIED})});
    // Cuts the upper right corner out of the column, which leaves lines of 1800 beside the picture
    // and 3700 below it. The hole is larger than the picture by 140 on the left and 90 at the
    // bottom, so text and picture do not touch.
    right.shape.Subtract(RECT{6500, 1300, 8400, 2750});
    TextNode picture = element(LayoutKind::Picture, {6640, 1340, 8400, 2660});
    picture.pixels = gradient();
    // The box is 400 wide and 4700 high; turned text runs along the height, so that is the length
    // its line is centred in.
    TextNode upwards = box({250, 1300, 650, 6000},
                           {paragraph(u"Upwards along the margin", {.alignment = LLE_ALIGN_CENTRE})});
    upwards.direction = LLE_DIRECTION_UPWARDS;
    // Just 2000 high, which is the length of a line here, so the text has to break into a second
    // one.
    TextNode downwards = box({7700, 6400, 8400, 8400}, {paragraph(u"Downwards in two lines of text")});
    downwards.direction = LLE_DIRECTION_DOWNWARDS;
    downwards.border = framed(LLE_LINE_DOTTED, 15);
    TextNode rounded = box({900, 6400, 4000, 7300}, {paragraph(u"Rounded, filled, with a shadow")});
    rounded.border = framed(LLE_LINE_SINGLE, 30, RGB(0, 70, 140));
    rounded.border.fill = RGB(255, 250, 220);
    // One corner stays square, so a mix of both kinds within one frame is drawn.
    rounded.border.roundedCorners = LLE_CORNER_TOPLEFT | LLE_CORNER_TOPRIGHT | LLE_CORNER_BOTTOMRIGHT;
    rounded.border.radius = 240;
    rounded.border.shadowCorner = LLE_CORNER_BOTTOMRIGHT;
    rounded.border.shadowDistance = 75;
    TextNode patterned = box({4400, 6400, 7400, 7300}, {paragraph(u"Double lines on a pattern")});
    patterned.border = framed(LLE_LINE_DOUBLE, 60);
    patterned.border.pattern = {17, RGB(200, 220, 200)};
    TextNode dashed = box({900, 7600, 7400, 8400}, {paragraph(u"Dashed")});
    dashed.border = framed(LLE_LINE_DASHED, 30);
    dashed.border.roundedCorners = LLE_CORNER_BOTTOMLEFT;
    dashed.border.radius = 360;

    // The text from page is copied into an object of its own, so that a footer can still be added
    // to it.
    auto text = std::make_shared<PageText>(
        *page({box({900, 600, 8400, 1100}, {paragraph(u"The Harbour", {}, {.size = 2000})}),
               element(LayoutKind::RuleLine, {900, 1140, 8400, 1170}), left, picture, right, upwards, rounded,
               patterned, dashed, downwards}));
    // The footer is a tree beside the body, not a child of it, and lies below 8400, where the
    // columns and boxes of the body end.
    text->footer = std::make_shared<TextNode>(
        element(LayoutKind::Footer, {0, 8500, 9000, 9000},
                {box({900, 8600, 8400, 8900}, {paragraph(u"Page 1", {.alignment = LLE_ALIGN_CENTRE})})}));
    return text;
}

TextRef table() {
    // Turns a cell's row, column and spans into its rectangle, so merged cells need no measures of
    // their own.
    const auto cell = [](TextNode::Cell place, const Paragraph& text, COLORREF fill = LLE_COLOUR_NONE,
                         int direction = LLE_DIRECTION_HORIZONTAL) {
        // These are edges, one more than there are columns or rows. "Imports" starts in row 1 and
        // spans 3, so it reaches from rows[1] = 1600 to rows[4] = 3100.
        constexpr int columns[] = {900, 1500, 4500, 6300, 8100}, rows[] = {1200, 1600, 2000, 2700, 3100};
        TextNode node = box({columns[place.column], rows[place.row], columns[place.column + place.columns],
                             rows[place.row + place.rows]},
                            {text});
        node.cell = place;
        node.border = framed(LLE_LINE_SINGLE, 15);
        node.border.fill = fill;
        node.direction = direction;
        return node;
    };
    const LLEParaFormat right{.alignment = LLE_ALIGN_RIGHT};
    const COLORREF grey = RGB(225, 230, 240);
    // The cells cover the grid of four by four without gap or overlap, merged ones counted over
    // their full span. The cell without text still holds an empty paragraph.
    return page(
        {box({900, 600, 8100, 900}, {paragraph(u"Above the table")}),
         element(LayoutKind::Table, {900, 1200, 8100, 3100},
                 {cell({0, 0, 1, 2}, paragraph(u"Goods"), grey),
                  cell({0, 2}, paragraph(u"Weight", right), grey),
                  cell({0, 3}, paragraph(u"Price", right), grey),
                  cell({1, 0, 3, 1, LLE_CELL_MIDDLE}, paragraph(u"Imports"), LLE_COLOUR_NONE,
                       LLE_DIRECTION_UPWARDS),
                  cell({1, 1}, paragraph(u"Coal, in sacks of a hundredweight, from the pits in the north")),
                  cell({1, 2, 1, 1, LLE_CELL_MIDDLE}, paragraph(u"420", right)),
                  cell({1, 3, 1, 1, LLE_CELL_BOTTOM}, paragraph(u"96", right)),
                  cell({2, 1}, paragraph(u"Rope")), cell({2, 2}, paragraph(u"")),
                  cell({2, 3}, paragraph(u"15", right)), cell({3, 1}, paragraph(u"Tar")),
                  cell({3, 2, 1, 2}, paragraph(u"sold out", {.alignment = LLE_ALIGN_CENTRE}))}),
         box({900, 3900, 8100, 4200}, {paragraph(u"Below the table")})});
}

TextRef form() {
    std::vector<TextNode> elements, cells;
    // 3000 / 375 makes eight elements that fill the comb exactly.
    for (int left = 2400; left < 5400; left += 375)
        elements.push_back(field(FormKind::CombElement, {left, 1700, left + 375, 2060}));
    // Set on one element alone, before the list is copied into the comb, so the comb is not
    // uniform.
    elements[3].inputLine = {1, u"-"};
    TextNode dotted = field(FormKind::FillTextLine, {2400, 1060, 8000, 1420});
    dotted.inputLine = {1, u"."};
    TextNode data = field(FormKind::Data, {2400, 3100, 5400, 3460}),
             graphic = field(FormKind::Graphic, {6400, 1700, 8000, 2900});
    data.formData.text = u"Customer number";
    graphic.pixels = gradient();
    for (int i = 0; i < 4; ++i) {
        // i / 2 is the row and i % 2 the column. The last cell, i = 3, ends at 4900 and 5700, the
        // lower right corner of the table.
        const RECT place{900 + i % 2 * 2000, 4800 + i / 2 * 450, 2900 + i % 2 * 2000, 5250 + i / 2 * 450};
        cells.push_back(field(FormKind::Cell, place,
                              {textField({place.left + 80, place.top + 80, place.right - 80, place.bottom},
                                         i < 2 ? u"Head" : u"")}));
        cells.back().cell = {i / 2, i % 2};
    }
    // The rectangle of a line holds its two ends, not an area: the first has no height, and the
    // second goes from 5700 up to 4800, so its top is greater than its bottom. Sorting the sides
    // would turn the rising line into a falling one.
    return page({field(
        FormKind::Form, {800, 600, 8100, 6000},
        {textField({900, 780, 2300, 1060}, u"Address"),
         field(FormKind::FillText, {2400, 700, 8000, 1420},
               {field(FormKind::FillTextLine, {2400, 700, 8000, 1060}), dotted}),
         textField({900, 1780, 2300, 2060}, u"Date"),
         field(FormKind::Comb, {2400, 1700, 5400, 2060}, elements), graphic,
         textField({900, 2450, 2300, 2750}, u"Member"), field(FormKind::CheckBox, {2400, 2440, 2680, 2720}),
         field(FormKind::CircleText, {3200, 2380, 4300, 2780}), data,
         field(FormKind::Line, {900, 3800, 8000, 3800}), field(FormKind::Line, {5400, 5700, 8000, 4800}),
         field(FormKind::Rectangle, {900, 4000, 8000, 4500}),
         field(FormKind::Table, {900, 4800, 4900, 5700}, cells)})});
}

TextRef card() {
    // The node's copy still points to the same paragraph as the original, so the paragraph is
    // copied, changed and put in its place.
    const auto changed = [](TextNode line, std::u16string_view word, const auto& how) {
        Paragraph text = *line.paragraphs.front();
        change(text, word, how);
        line.paragraphs = {std::make_shared<Paragraph>(std::move(text))};
        return line;
    };
    // Builds the letter anew and keeps nothing but its format, so the place that readLine gave it
    // is gone while its neighbours keep theirs. It also drops the flags, which is why the redacted
    // word must not hold the line's last letter.
    const auto redact = [](LLELetter& letter) {
        letter = {.unit = LLE_REDACTED, .flags = LETTER_REDACTED, .format = letter.format};
    };
    // Adds to the flags, so a mark for the end of the line would survive.
    const auto mark = [](LLELetter& letter) { letter.flags |= LETTER_REDACTIONMARK; };
    const auto doubt = [](LLELetter& letter) { letter.confidence = LLE_DOUBT_MOST; };
    // A filled box without words, put in the list between the line it lies over and the line that
    // begins beside it.
    TextNode label = box({5800, 1400, 6200, 2500}, {paragraph(u"")});
    label.border.fill = RGB(255, 250, 220);
    return page({readLine(u"No. 27", {3700, 930}, 2500),
                 changed(readLine(u"Contoso Ltd", {900, 2000}, 6800), u"Contoso", redact), label,
                 changed(readLine(u"Reg. 4711", {5200, 2200}, 2500), u"Reg. 4711", doubt),
                 readLine(u"2 Kingdom Street", {920, 2545}, 2500),
                 changed(readLine(u"Paddington", {920, 3350}, 5000), u"ddin", mark),
                 readLine(u"London", {920, 3730}, 2500)});
}

} // namespace samples
