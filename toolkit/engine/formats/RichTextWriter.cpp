/*
 * Writes pages, or single pieces of text, as rich text. The text goes to `output` block by block,
 * while the fonts, colours and lists that it uses are collected and referred to by their position.
 * Their tables have to stand before the text but are complete only after it, so `beginning` is for
 * the end of the work. `takeWritten` lets a caller carry off finished text in between, and
 * `finish` puts head, remaining text and closing brace together. The collected entries must keep
 * their order, since written text already holds their numbers.
 */
#include "toolkit/engine/formats/RichTextWriter.h"

#include "toolkit/engine/formats/RichTextWords.h"
#include "toolkit/engine/tree/Nodes.h"
#include "toolkit/store/PackedPixels.h"
#include "toolkit/store/Picture.h"

#include <algorithm>
#include <utility>

using namespace store;

namespace engine {

namespace {

constexpr int widestBorder = 255; // that \brdrw can say
constexpr int tightest = 15;      // twips that a word may be wider elsewhere
constexpr COLORREF highlightColour = RGB(255, 255, 0);
constexpr int followedByTab = 0, followedByBlank = 1; // of \levelfollow

// The position serves as the number in the document, so values are appended and found again, not
// sorted.
template <class T>
int indexAdding(std::vector<T>& values, const T& value) {
    const size_t index = size_t(std::ranges::find(values, value) - values.begin());
    if (index == values.size())
        values.push_back(value);
    return int(index);
}

// Other flags, such as that of a line's end, may differ within a run without splitting it.
bool looksAlike(const LLELetter& one, const LLELetter& other) {
    return one.format == other.format && one.link == other.link &&
           !((one.flags ^ other.flags) & (LETTER_HIGHLIGHT | LETTER_STRIKEOUT));
}

// The address stands in quotation marks, and a backslash would begin a switch.
std::u16string linkInstruction(const CString& address) {
    // `units` escapes the result once more for rich text, so a single backslash in the address
    // ends up as four in the document.
    CString quoted = address;
    quoted.Replace(u"\\", u"\\\\");
    quoted.Replace(u"\"", u"%22");
    return u"HYPERLINK \"" + quoted.text() + u'"';
}

// Negative: exactly that height.
int lineSpacingParameter(const LLELineSpacing& spacing) {
    // 0 means that no \sl is written and the reader's single spacing holds. A multiple is in
    // hundredths: 150 gives 360.
    switch (spacing.rule) {
    case LLE_SPACING_DOUBLE:
        return rtf::singleLine * 2;
    case LLE_SPACING_ONEANDAHALF:
        return rtf::singleLine * 3 / 2;
    case LLE_SPACING_ATLEAST:
        return spacing.amount;
    case LLE_SPACING_EXACTLY:
        return -spacing.amount;
    case LLE_SPACING_MULTIPLE:
        return MulDiv(rtf::singleLine, spacing.multiple, 100);
    default:
        return 0;
    }
}

// Between the text and the lines beside it, as far as the narrowest cell has room for it: the words would
// break.
int cellGap(const TextNode& table, const Grid& grid) {
    // The gap can only shrink from here, since it is itself the upper limit of each clamp. A cell
    // 1000 wide with 900 of ink allows (1000 - 900) / 2 - 15 = 35.
    int gap = cellPadding.cx;
    for (const NodeRef& cell : table.children) {
        const CellBlock block = CellBlock::of(*cell);
        const int width = grid.columnEdges[size_t(block.right)] - grid.columnEdges[size_t(cell->cell.column)];
        // The extent of the ink over all lines of the cell. Blanks and letters without a width
        // don't count; a cell without ink leaves `left` above `right` and has no say.
        LONG left = INT32_MAX, right = INT32_MIN;
        for (const ParagraphRef& paragraph : cell->paragraphs)
            for (const LLELetter& letter : paragraph->letters)
                if (letter.unit != u' ' && letter.place.left < letter.place.right) {
                    left = std::min(left, letter.place.left);
                    right = std::max(right, letter.place.right);
                }
        if (left < right)
            gap = std::clamp((width - int(right - left)) / 2 - tightest, 0, gap);
    }
    return gap;
}

std::string hexadecimal(std::span<const std::byte> bytes) {
    constexpr size_t bytesInLine = 64;
    std::string digits;
    for (size_t i = 0; i < bytes.size(); ++i) {
        // Breaks the line after 64 bytes, which are 128 digits; readers skip line breaks between
        // them.
        if (i > 0 && i % bytesInLine == 0)
            digits += "\r\n";
        digits += {"0123456789abcdef"[int(bytes[i]) >> 4], "0123456789abcdef"[int(bytes[i]) & 15]};
    }
    return digits;
}

std::string escapedByte(size_t byte) { return "\\'" + hexadecimal(std::array{std::byte(byte)}); }

} // namespace

// ---- words and text ----

void RichTextWriter::word(std::string_view name) {
    // An empty name writes nothing, so the result of `wordOf` can be passed on unchecked. No blank
    // follows: the next thing must be a word, a brace or `text`.
    if (!name.empty())
        output.append("\\").append(name);
}

void RichTextWriter::word(std::string_view name, int parameter) {
    // The name must not be empty here, or the bare number would land in the text.
    word(name);
    output += std::to_string(parameter);
}

void RichTextWriter::wordUnlessZero(std::string_view name, int parameter) {
    // For words whose default after a reset is 0.
    if (parameter != 0)
        word(name, parameter);
}

void RichTextWriter::text(std::u16string_view text) {
    // The blank ends the control word before it and is not part of the text. Without it, letters
    // or digits would run into that word.
    output += ' ';
    units(text);
}

void RichTextWriter::units(std::u16string_view text) {
    for (const char16_t unit : text) {
        // The table comes first because it holds the backslash and the braces, which are printable
        // but must not stand bare. A name of letters needs a blank behind it; a symbol such as \~
        // is complete by itself.
        if (const std::string_view name = rtf::wordOf(rtf::characters, unit); !name.empty()) {
            word(name);
            output += name.size() > 1 ? " " : "";
        } else if (unit >= 0x20 && unit < 0x7F) {
            output += char(unit);
        } else {
            word("u", int16_t(unit));
            output += escapedByte(uint8_t(platform::narrow({&unit, 1}, rtf::westernCodePage).front()));
        }
    }
}

int RichTextWriter::fontNumber(const LLEFontAttr& font) { return indexAdding(fonts, font); }

int RichTextWriter::colourNumber(COLORREF colour) {
    // Entry 0 of the colour table is the automatic colour, so collected colours count from 1. A
    // value above white is no plain RGB colour and becomes the automatic one.
    return colour > RGB(255, 255, 255) ? 0 : indexAdding(colours, colour) + 1;
}

// ---- pieces and pages ----

void RichTextWriter::writePiece(const PageText& piece) { writeBlocks(piece); }

void RichTextWriter::writePage(const Section& section, const PageText& header, const PageText& body,
                               const PageText& footer) {
    const PageText& page = section.text;
    pictures = section.pictures;
    constexpr LONG enough = 720;
    // How far a paragraph may be widened to the right: up to 720 twips, but not beyond the paper.
    // `writeParagraph` uses this and the two values below.
    roomAtRight = std::min(page.margins.right, enough);
    textRight = page.size.cx - page.margins.right;
    rightMargin = page.margins.right;
    // \sect ends a section, so it stands between pages and not before the first.
    output += pageCount++ > 0 ? "\\sect\r\n\\sectd" : "\\sectd";
    wordUnlessZero("pgwsxn", page.size.cx);
    wordUnlessZero("pghsxn", page.size.cy);
    word("marglsxn", page.margins.left); // without it, other programs leave more than an inch
    word("margtsxn", page.margins.top);
    word("margrsxn", page.margins.right);
    word("margbsxn", page.margins.bottom);
    if (section.count.start) {
        // Remembered beyond this section, because a later one that doesn't restart goes on
        // counting from here.
        pagesStart = *section.count.start;
        word("pgnrestart");
        word("pgnstarts", pagesStart);
    }
    // Set for the header and footer only and cleared behind them, so that a matching number in the
    // body stays plain text.
    counted = section.count;
    for (const auto& [name, piece] : {std::pair("header", &header), std::pair("footer", &footer)}) {
        // A section without its own would repeat that of the section before it.
        const bool isEmpty = piece->body->children.empty();
        // Once any header or footer has been written, empty ones are written as well. Before that
        // there is nothing to repeat.
        if (isEmpty && !hasHeaderOrFooter)
            continue;
        hasHeaderOrFooter = true;
        // An empty one lies at the paper's edge, where it takes no room from the text.
        const NodeRef& part = piece == &header ? page.header : page.footer;
        // For an empty part, top 0 and a bottom at the paper's height make the distance 0 for
        // header and footer alike.
        const RECT place = isEmpty ? RECT{0, 0, 0, page.size.cy} : part->shape.bound;
        if (isEmpty || !IsRectEmpty(&place))
            word(std::string(name) + 'y', piece == &header ? place.top : page.size.cy - place.bottom);
        output.append("{\\").append(name);
        // An empty part has no blocks, for which `writeBlocks` returns false, yet it needs its one
        // paragraph.
        if (writeBlocks(*piece) || isEmpty)
            output += "\\par";
        output += "}";
    }
    counted = {};
    output += "\r\n";
    // A body that is empty or ends in a table gets a paragraph one point high, which takes hardly
    // any room.
    output += writeBlocks(body) ? "\\par" : "\\pard\\plain\\fs2\\par"; // a section ends in a paragraph
}

bool RichTextWriter::writeBlocks(const PageText& piece) {
    // `unwritten` looks into this tree and is shortened by whoever writes paragraphs. Blocks must
    // therefore be written in the order of the tree, each taking just its own share.
    const PageTree tree(piece);
    std::span<const ParagraphPlace> unwritten = tree.paragraphs();
    const TextNode* former = nullptr;
    for (const NodeRef& block : piece.body->children) {
        // A picture that continues a line follows a tab in the same paragraph. Any other block
        // first ends the paragraph that is still open; a table before it has left none open.
        const auto place = pictures.find(block->id.second);
        if (block->kind == LayoutKind::Picture && place != pictures.end() && place->second.continuesLine) {
            word("tab");
        } else if (former && former->kind != LayoutKind::Table) {
            output += "\\par\r\n";
        } else if (former && block->kind == LayoutKind::Table) { // rows in succession would be one table
            output += "\\pard\\plain\\par\r\n";
        }

        if (block->kind == LayoutKind::Table)
            writeTable(*block, unwritten);
        else if (block->kind == LayoutKind::Picture)
            writePicture(*block);
        else
            writeParagraphs(*block, unwritten);
        former = block.get();
    }
    // True if a last paragraph is still open, which the caller has to end.
    return former && former->kind != LayoutKind::Table;
}

// ---- paragraphs ----

void RichTextWriter::writeParagraphs(const TextNode& box, std::span<const ParagraphPlace>& unwritten) {
    // The last paragraph of the box is left open, because what ends it depends on the place: \cell
    // in a table, \par elsewhere.
    for (const ParagraphPlace& place : unwritten.first(box.paragraphs.size())) {
        writeParagraph(place);
        if (!place.endsBox())
            output += "\\par\r\n";
    }
    unwritten = unwritten.subspan(box.paragraphs.size());
}

void RichTextWriter::writeParagraph(const ParagraphPlace& place) {
    const Paragraph& paragraph = *place.paragraph;
    // Resets the formats of the paragraph before, so that only differences from the defaults need
    // writing. It must come ahead of the list words, which it would undo.
    output += place.table ? "\\pard\\plain\\intbl" : "\\pard\\plain";
    if (paragraph.format.bullets.kind != LLE_LIST_NONE)
        writeListItem(place);
    // The page's right margin ends at the ink. Set a little wider, the last column would wrap. An item of
    // several lines has only its number before the tab, and wraps at the margin; so does a short one when it
    // is gone on with.
    LLEParaFormat format = paragraph.format;
    const auto endsLine = [](const LLELetter& letter) { return letter.flags & LETTER_LINEEND; };
    LONG end = 0; // nothing: it was typed
    for (const LLELetter& letter : paragraph.letters)
        end = std::max(end, letter.place.right);
    // Widens a paragraph with a tab and fewer than two line ends, if it was typed or its ink comes
    // near the margin. With the text's right edge at 10800 and room of 720, ink that ends beyond
    // 10080 qualifies.
    if (!place.table && std::ranges::count(paragraph.letters, u'\t', &LLELetter::unit) &&
        std::ranges::count_if(paragraph.letters, endsLine) < 2 && (!end || end > textRight - roomAtRight))
        format.right -= roomAtRight;
    if (rightMargin && !place.table) // what leaves the paper is lost
        format.right = std::max(format.right, -int(*rightMargin));
    writeParagraphFormat(format);
    const std::vector<CountedNumber> numbers = countedNumbersIn(paragraph.letters);
    // Numbers are found by the address of their first letter, so equal digits elsewhere in the
    // paragraph are not mistaken for them.
    const auto numberAt = [&](const LLELetter& letter) {
        return std::ranges::find(numbers, &letter, [](const auto& number) { return number.digits.data(); });
    };
    // Each run is either one counted number or the longest stretch of letters that look alike up
    // to the next number. A run holds at least its first letter, so the loop moves on.
    for (auto run = paragraph.letters.begin(); run != paragraph.letters.end();) {
        const auto number = numberAt(*run);
        const bool isNumber = number != numbers.end();
        const auto end = isNumber ? run + ptrdiff_t(number->digits.size())
                                  : std::find_if(run, paragraph.letters.end(), [&](const LLELetter& letter) {
                                        return !looksAlike(letter, *run) || numberAt(letter) != numbers.end();
                                    });
        writeRun({run, end}, isNumber ? number->instruction : "");
        run = end;
    }
    // The paragraph's end gives an empty paragraph its height and a list number its look.
    writeLetterFormat({.format = firstFormat(paragraph)});
}

void RichTextWriter::writeParagraphFormat(const LLEParaFormat& format) {
    word(rtf::wordOf(rtf::alignments, format.alignment));
    wordUnlessZero("fi", format.firstLine);
    wordUnlessZero("li", format.left);
    wordUnlessZero("ri", format.right);
    wordUnlessZero("sb", format.before);
    wordUnlessZero("sa", format.after);
    // \slmult1 tells that the amount is a multiple of 240; for the other two rules it is a height
    // in twips.
    if (const int spacing = lineSpacingParameter(format.lineSpacing)) {
        const int rule = format.lineSpacing.rule;
        word("sl", spacing);
        word("slmult", rule != LLE_SPACING_ATLEAST && rule != LLE_SPACING_EXACTLY);
    }
    // Type and leader apply to the \tx that follows them, so they have to come first. A left tab
    // without a leader is \tx alone.
    for (const LLETab& tab : format.tabs) {
        word(rtf::wordOf(rtf::tabTypes, tab.type));
        word(rtf::wordOf(rtf::tabLeaders, tab.leader));
        word("tx", tab.position);
    }
}

void RichTextWriter::writeListItem(const ParagraphPlace& place) {
    // A copy for comparison: where a list starts, and the bullet character of a numbered one, must
    // not make two items differ.
    _LS_BULLETS format = place.paragraph->format.bullets;
    format.start = 0;
    if (format.IsNumbered())
        format.character = 0;
    // Only the latest list of this look can go on. Item 3 after item 2 continues it, while a
    // second 1 or a skipped number begins a new list; bullets always continue.
    const auto latest = std::ranges::find(lists.rbegin(), lists.rend(), format, &List::format);
    const bool continues =
        latest != lists.rend() && (!format.IsNumbered() || latest->last + 1 == place.number);
    List& list = continues ? *latest : lists.emplace_back(List{format, listLabelOf(place), place.number, 0});
    list.last = place.number;
    // Holds for the whole list once an item has a tab, also for items already written, since the
    // list table is written later.
    list.hasColumns |= std::ranges::count(place.paragraph->letters, u'\t', &LLELetter::unit) > 0;

    output += "{\\listtext"; // for readers that know no lists
    text(listLabelOf(place) + (list.hasColumns ? u' ' : u'\t'));
    output += "}\\ilvl0";
    // Counts from 1, as the numbers in `writeListTable` do.
    word("ls", int(&list - lists.data()) + 1);
}

std::vector<RichTextWriter::CountedNumber>
RichTextWriter::countedNumbersIn(std::span<const LLELetter> line) const {
    std::vector<CountedNumber> numbers;
    // Digits become a field only if the value is known and they really show it. Otherwise they
    // stay text, and no reader can change them.
    const auto add = [&](std::span<const LLELetter> digits, std::optional<int> value, std::string_view how) {
        if (value && valueOf(digits) == *value)
            numbers.push_back({digits, how});
    };
    // LibreOffice counts from 1 only, but shows a QUOTE as it was written.
    add(pageNumberIn(line), counted.printed,
        pagesStart == 1 ? "PAGE" : "QUOTE {\\field{\\*\\fldinst PAGE}{\\fldrslt}}");
    // The number of pages is looked for only beside a page number, as a lone matching number may
    // mean something else.
    if (!numbers.empty())
        add(numberOfPagesIn(line), counted.last, "NUMPAGES");
    return numbers;
}

void RichTextWriter::writeRun(std::span<const LLELetter> letters, std::string_view instruction) {
    // The run must not be empty. A link takes precedence over a counted number, as a run can hold
    // one field.
    const int link = letters.front().link;
    const bool isField = link || !instruction.empty();
    if (isField)
        output += "{\\field{\\*\\fldinst";
    if (link)
        text(linkInstruction(LLELinkOf(link)));
    else if (isField)
        output.append(" ").append(instruction);
    if (isField)
        output += "}{\\fldrslt";
    // A group of its own ends the letter formats with the run. Of the three closing braces of a
    // field, the first ends this group, the others the result and the field.
    output += "{";
    writeLetterFormat(letters.front());
    std::u16string shown;
    for (const LLELetter& letter : letters)
        shown += letter.unit == LLE_REJECTED ? rejection : letter.unit;
    text(shown);
    output += isField ? "}}}" : "}";
}

void RichTextWriter::writeLetterFormat(const LLELetter& letter) {
    const LLECharFormat& format = LLEFormatOf(letter.format).character;
    word("f", fontNumber(LLEFormatOf(letter.format).font));
    // Half points, rounded and at least 1: a size of 1050 gives 21.
    word("fs", std::max(MulDiv(format.size, 1, rtf::hundredthsOfHalfPoint), 1));
    // A format that is off passes an empty name and writes nothing; the reset before the paragraph
    // or the run's group has already cleared it.
    word(format.style & LLE_STYLE_BOLD ? "b" : "");
    word(format.style & LLE_STYLE_ITALIC ? "i" : "");
    word(format.strikeOut || (letter.flags & LETTER_STRIKEOUT) ? "strike" : "");
    word(format.smallCapitals ? "scaps" : "");
    if (format.underline != LLE_UNDERLINE_NONE)
        word(rtf::wordOf(rtf::underlines, format.underline));
    if (format.position != LLE_POSITION_NORMAL)
        word(rtf::wordOf(rtf::positions, format.position));
    wordUnlessZero("cf", colourNumber(COLORREF(format.textColour)));
    wordUnlessZero("chcbpat", colourNumber(COLORREF(format.background)));
    if (letter.flags & LETTER_HIGHLIGHT)
        word("highlight", colourNumber(highlightColour));
    wordUnlessZero("lang", rtf::languageIdOf(format.language));
    wordUnlessZero("expndtw", format.spacing);
    // From tenths of a percent to percent: 1500 gives 150.
    if (format.scale != LLECharFormat().scale)
        word("charscalex", MulDiv(format.scale, 1, 10));
}

// ---- tables and pictures ----

void RichTextWriter::writeTable(const TextNode& table, std::span<const ParagraphPlace>& unwritten) {
    const Grid grid(table);
    const std::vector<int> heights = grid.rowHeights();
    const int gap = cellGap(table, grid);
    // The format wants every row complete, so a cell that spans rows appears in each of them.
    std::vector<const TextNode*> cells; // of the row, with those that reach down into it
    auto next = table.children.begin();
    for (int row = 0; row < grid.rows(); ++row) {
        std::erase_if(cells, [&](const TextNode* cell) { return CellBlock::of(*cell).bottom <= row; });
        // Relies on the children being ordered by row: the walk stops at the first cell of another
        // row and goes on from there for the next.
        for (; next != table.children.end() && (*next)->cell.row == row; ++next)
            cells.push_back(next->get());
        // Cells left over from rows above stand ahead of the new ones until they are sorted;
        // \cellx edges must rise from left to right.
        std::ranges::sort(cells, {}, [](const TextNode* cell) { return cell->cell.column; });

        word("trowd");
        word("trgaph", gap);
        word("trleft", 0);
        word("trrh", heights[size_t(row)]);
        for (const TextNode* cell : cells) {
            // \clvmgf marks the first row of a spanning cell and \clvmrg each further one. A cell
            // of one row has neither.
            word(cell->cell.rows == 1 ? "" : cell->cell.row == row ? "clvmgf" : "clvmrg");
            writeCellFormat(*cell);
            word("cellx", grid.columnEdges[size_t(CellBlock::of(*cell).right)] - grid.columnEdges.front());
        }
        output += "\r\n";
        // As many \cell as \cellx, in the same order. A spanning cell gives its paragraphs in its
        // first row and is empty in the others, so that `unwritten` is used up once.
        for (const TextNode* cell : cells) {
            if (cell->cell.row == row && !cell->paragraphs.empty())
                writeParagraphs(*cell, unwritten);
            else
                output += "\\pard\\plain\\intbl";
            output += "\\cell";
        }
        output += "\\row\r\n";
    }
}

void RichTextWriter::writeCellFormat(const TextNode& cell) {
    word(rtf::wordOf(rtf::cellAlignments, cell.cell.alignment));
    word(rtf::wordOf(rtf::cellDirections, cell.direction));
    // The side has to come first, because the words for style, width and colour describe the side
    // named last.
    for (const rtf::Meaning& side : rtf::cellSides) {
        const LLELineDesc line = cell.border.Line(side.value);
        if (line.style == LLE_LINE_NONE)
            continue;
        word(side.word);
        word(rtf::wordOf(rtf::lineStyles, line.style));
        word("brdrw", std::clamp(line.width, 1, widestBorder));
        word("brdrcf", colourNumber(line.colour));
    }
    wordUnlessZero("clcbpat", colourNumber(cell.border.fill));
    const _LS_PATTERN& pattern = cell.border.pattern;
    // Numbers in the percentage table are written as \clshdng, hatches by their word. The two
    // ranges don't overlap, so one of these lines writes nothing.
    if (pattern.number > LLE_PATTERN_NONE) {
        word("clcfpat", colourNumber(pattern.colour));
        word(rtf::wordOf(rtf::hatches, pattern.number));
        if (size_t(pattern.number) < std::size(rtf::shadingPercentOfPattern))
            word("clshdng", 100 * rtf::shadingPercentOfPattern[pattern.number]);
    }
}

void RichTextWriter::writePicture(const TextNode& node) {
    const auto place = pictures.find(node.id.second);
    const bool continuesLine = place != pictures.end() && place->second.continuesLine;
    // A reset inside a continued line would lose the tab stops that its first picture has set.
    output += continuesLine ? "" : "\\pard\\plain";
    const Picture& picture = *node.pixels;
    const auto packed = PackedPixels::packForOthers(picture.pixels(), {picture.xDpi, picture.yDpi});
    if (!packed)
        return;
    const RECT& bound = node.shape.bound;
    if (place == pictures.end() || continuesLine) {
        // stands where the text does
    } else if (place->second.top) {
        constexpr int gap = 120;
        word("phmrg");
        word(place->second.left < 0 ? "posnegx" : "posx", place->second.left);
        word("pvpara");
        word("posy", *place->second.top);
        word("absw", bound.right - bound.left);
        word("dfrmtxtx", gap);
        word("dfrmtxty", 0);
    } else {
        // Sets a tab stop for each picture that continues this line; the \tab that `writeBlocks`
        // puts before such a picture leads to it.
        wordUnlessZero("li", place->second.left);
        for (const int left : place->second.next)
            word("tx", left);
    }
    output += packed->header.format == PictureHeader::Format::Jpeg ? "{\\pict\\jpegblip" : "{\\pict\\pngblip";
    // The first two sizes are in pixels, the goals in twips, so the picture is shown as large as
    // on the page whatever its resolution.
    word("picw", picture.width());
    word("pich", picture.height());
    word("picwgoal", bound.right - bound.left);
    word("pichgoal", bound.bottom - bound.top);
    output += "\r\n" + hexadecimal(*packed->file()) + "}";
}

// ---- what stands before the text ----

void RichTextWriter::writeFontTable() {
    output += "{\\fonttbl";
    for (const LLEFontAttr& font : fonts) {
        output += "{";
        // The position in the vector, which is the number that `fontNumber` gave out. The
        // semicolon below ends the name.
        word("f", int(&font - fonts.data()));
        word(rtf::wordOf(rtf::fontFamilies, font.family));
        word("fprq", font.pitch);
        text(font.name.text() + u';');
        output += "}";
    }
    output += "}\r\n";
}

void RichTextWriter::writeColourTable() {
    // The first semicolon is an entry without a colour, number 0, which stands for the automatic
    // one.
    output += "{\\colortbl;";
    for (const COLORREF colour : colours) {
        word("red", GetRValue(colour));
        word("green", GetGValue(colour));
        word("blue", GetBValue(colour));
        output += ";";
    }
    output += "}\r\n";
}

// A level's text has its length before it, and character 0 stands for the number.
void RichTextWriter::writeListLevel(const List& list) {
    const bool numbered = list.format.IsNumbered();
    // A bullet has no number, so its label is the whole text of the level.
    const std::u16string before = numbered ? list.format.before : list.firstLabel,
                         after = numbered ? list.format.after : u"";
    output += "{\\listlevel";
    word("levelnfc", rtf::numberFormatOfList[list.format.kind]);
    word("levelstartat", std::max(list.first, 1));
    // Behind a number that is wider than its indent, a tab would go on to the next column.
    output += "\\leveljc0";
    word("levelfollow", list.hasColumns ? followedByBlank : followedByTab);
    // For a number in parentheses the text is \'03(\'00): three characters, the second being the
    // number. \levelnumbers then holds \'02, its place counted from 1.
    output += "{\\leveltext" + escapedByte(before.size() + numbered + after.size());
    units(before);
    output += numbered ? escapedByte(0) : "";
    units(after);
    output += ";}{\\levelnumbers" + (numbered ? escapedByte(before.size() + 1) : "") + ";}}";
}

void RichTextWriter::writeListTable() {
    if (lists.empty())
        return;
    output += "{\\*\\listtable";
    // Paragraphs name an override by \ls, and the override names a list by \listid. Both numbers
    // are the list's position plus 1, which keeps the two tables and the text in step.
    for (int number = 1; number <= int(lists.size()); ++number) {
        output += "\r\n{\\list\\listsimple1";
        writeListLevel(lists[size_t(number - 1)]);
        word("listid", number);
        output += "}";
    }
    output += "}\r\n{\\*\\listoverridetable";
    for (int number = 1; number <= int(lists.size()); ++number) {
        output += "{\\listoverride";
        word("listid", number);
        word("listoverridecount", 0);
        word("ls", number);
        output += "}";
    }
    output += "}\r\n";
}

// Leaves `output` empty, while fonts, colours and lists stay collected for the head.
std::string RichTextWriter::takeWritten() { return std::exchange(output, {}); }

std::string RichTextWriter::beginning() {
    // Borrows `output` to write the head, then puts the text back. Call it when the text is
    // complete, or fonts, colours and lists used later would be missing from the tables.
    const std::string written = std::exchange(output, "{\\rtf1\\ansi\\ansicpg1252\\uc1\\deff0\r\n");
    writeFontTable();
    writeColourTable();
    writeListTable();
    return std::exchange(output, written);
}

// Either operand may be evaluated first: `beginning` restores the text, and the head doesn't
// depend on it. Text carried off earlier by `takeWritten` is not included.
std::string RichTextWriter::finish() { return beginning() + takeWritten() + "}"; }

} // namespace engine
