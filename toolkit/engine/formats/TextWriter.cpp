/*
 * Turns the letters of page trees into the bytes of plain text, CSV, rich text and page streams.
 * The text formats share one path: letters become a UTF-16 string in which line ends and rejected
 * letters are already replaced, and the last step encodes that string. Rich text and page streams
 * leave this path early and go through writers of their own. Single pieces come back as one
 * string, while an export hands its output to `write` page by page and carries the count of
 * missing letters from page to page.
 */
#include "toolkit/engine/formats/TextWriter.h"

#include "toolkit/engine/LLEPages.h"
#include "toolkit/engine/formats/PageStream.h"
#include "toolkit/engine/formats/Piece.h"
#include "toolkit/engine/formats/RichTextWriter.h"
#include "toolkit/engine/formats/Section.h"
#include "toolkit/kernel/RecognitionSettings.h"

#include <map>

using namespace store;

namespace engine {

namespace {

constexpr std::u16string_view lineEnd = u"\r\n";

// The tilde remains if the call leaves the variable as it is.
char16_t rejectionCharacterOf(int sid) {
    WCHAR character = u'~';
    KernelGetRejectionChar(sid, &character);
    return character;
}

// A line break grows to two units and a soft hyphen vanishes, so positions in the result don't
// match positions in `letters`.
std::u16string plainText(std::span<const LLELetter> letters, char16_t rejection) {
    std::u16string text;
    for (const LLELetter& letter : letters) {
        if (letter.unit == u'\n')
            text += lineEnd;
        else if (letter.unit != LLE_SOFT_HYPHEN)
            text += letter.unit == LLE_REJECTED ? rejection : letter.unit;
    }
    return text;
}

// A text file has no tab stops, so a tab that was read as a row of dots becomes about as many dots again.
std::vector<LLELetter> withLeadersAsDots(const Paragraph& paragraph) {
    // A dotted tab 1400 twips wide gives 10 dots: the loop below then adds 21 letters, blanks and
    // dots in turn, with a blank at both ends. Below 140 twips there is no dot, and the tab stays
    // a tab.
    constexpr int dotPitch = 140, mostDots = 200; // twips
    std::vector<LLELetter> letters;
    auto stop = paragraph.format.tabs.begin();
    for (const LLELetter& letter : paragraph.letters) {
        // Tabs and stops are paired in order. The stop moves on inside the condition, so it does
        // so for tabs alone, and a tab beyond the last stop stays as it is.
        const bool dotted = letter.unit == u'\t' && stop != paragraph.format.tabs.end() &&
                            (stop++)->leader == LLE_LEADER_DOTS;
        const int dots =
            dotted ? std::min<int>((letter.place.right - letter.place.left) / dotPitch, mostDots) : 0;
        if (dots <= 0)
            letters.push_back(letter);
        else
            for (int i = 0; i <= 2 * dots; ++i)
                letters.push_back({letter.place, i % 2 ? u'.' : u' '});
    }
    return letters;
}

// Where the cells stand in the sense of their text: a table may lie on its side.
struct UprightTable {
    explicit UprightTable(const TextNode& table) {
        const Grid grid(table);
        const auto runs = [&](int direction) {
            return std::ranges::all_of(table.children,
                                       [&](const NodeRef& cell) { return cell->direction == direction; });
        };
        // A table counts as turned only if all its cells run the same way; with mixed directions
        // it keeps the rows and columns of the grid.
        const bool upwards = runs(LLE_DIRECTION_UPWARDS), downwards = runs(LLE_DIRECTION_DOWNWARDS);
        isTurned = upwards || downwards;
        rows = isTurned ? grid.columns() : grid.rows();
        columns = isTurned ? grid.rows() : grid.columns();
        for (const NodeRef& node : table.children) {
            // Example of three grid rows and two grid columns, so two upright rows of three: with
            // upward text the cell in grid row 2, column 0 gets (0, 3 - 2 - 1) = (0, 0), so the
            // lower left cell is read first. With downward text the cell in row 0, column 1 gets
            // (2 - 1 - 1, 0) = (0, 0), so the upper right one is.
            const TextNode::Cell& cell = node->cell;
            cells[upwards     ? std::pair(cell.column, columns - cell.row - cell.rows)
                  : downwards ? std::pair(rows - cell.column - cell.columns, cell.row)
                              : std::pair(cell.row, cell.column)] = node.get();
        }
    }
    bool isTurned;
    int rows, columns;
    // Ordered by row and then column, which textOf relies on. The pointers belong to the table's
    // tree, which must outlive this.
    std::map<std::pair<int, int>, const TextNode*> cells;
};

std::u16string cellText(const TextNode& cell, char16_t rejection) {
    std::u16string text;
    // The first paragraph is told by its address, so the loop variable has to stay a reference.
    for (const ParagraphRef& paragraph : cell.paragraphs)
        text.append(&paragraph == cell.paragraphs.data() ? u"" : lineEnd)
            .append(plainText(paragraph->letters, rejection));
    return text;
}

std::u16string textOf(const UprightTable& table, char16_t rejection) {
    std::u16string text;
    int row = 0;
    // Goes through the cells that exist, not through all places: a row with cells in columns 0 and
    // 2 alone gets a single tab between them. csvRows fills such places instead.
    for (const auto& [place, cell] : table.cells) {
        if (cell != table.cells.begin()->second)
            text += place.first == row ? u"\t" : lineEnd;
        text += cellText(*cell, rejection);
        row = place.first;
    }
    return text;
}

std::u16string textWithListLabels(const PageText& piece, char16_t rejection) {
    const PageTree tree(piece);
    std::u16string text;
    const auto& places = tree.paragraphs();
    for (auto place = places.begin(); place != places.end(); ++place) {
        const TextNode* const table = place->table;
        // A turned table is written as a whole when its first paragraph comes up, because the
        // order of its paragraphs in the tree isn't the order in which the upright table is read.
        if (table && place->box->direction != LLE_DIRECTION_HORIZONTAL && UprightTable(*table).isTurned) {
            text += textOf(UprightTable(*table), rejection);
            // Stops at the table's last paragraph, so that the separator written below is the one
            // behind the table.
            while (place + 1 != places.end() && place[1].table == table)
                ++place;
        } else {
            if (const std::u16string label = listLabelOf(*place); !label.empty())
                text += label + u' ';
            text += plainText(withLeadersAsDots(*place->paragraph), rejection);
        }
        if (place->separator)
            text += place->separator == u'\t' ? u"\t" : lineEnd;
    }
    return text;
}

ParagraphRef withListLabel(const ParagraphPlace& place) {
    const std::u16string label = listLabelOf(place);
    if (label.empty())
        return place.shared();
    // The paragraph is shared with the tree, so the label goes into a copy.
    const auto item = std::make_shared<Paragraph>(*place.paragraph);
    std::vector<LLELetter> letters;
    for (const char16_t unit : label + u' ')
        letters.push_back({.unit = unit});
    item->letters.insert(item->letters.begin(), letters.begin(), letters.end());
    return item;
}

// Quoted where the text would otherwise be taken for structure.
std::u16string csvField(const std::u16string& text) {
    // The text a,b becomes "a,b" in quotes, and say "hi" becomes "say ""hi""", with each inner
    // quotation mark doubled.
    if (text.find_first_of(u",;\"\r\n") == text.npos)
        return text;
    std::u16string quoted = u"\"";
    for (const char16_t unit : text)
        quoted.append(unit == u'"' ? 2 : 1, unit);
    return quoted + u'"';
}

// A tab leads to the next column.
std::u16string csvRow(const std::u16string& text) {
    std::u16string row;
    for (size_t start = 0;;) {
        // At the last field `tab` is npos, and the huge count that follows makes substr take all
        // that is left. Empty text still gives a line end, so an empty paragraph stays an empty
        // row.
        const size_t tab = text.find(u'\t', start);
        row += csvField(text.substr(start, tab - start));
        if (tab == text.npos)
            return row.append(lineEnd);
        row += u',';
        start = tab + 1;
    }
}

// Every row has every column: a merged cell stands in its first place and leaves the others empty.
std::u16string csvRows(const TextNode& node, char16_t rejection) {
    const UprightTable table(node);
    std::u16string text;
    for (int row = 0; row < table.rows; ++row)
        for (int column = 0; column < table.columns; ++column) {
            // A cell A merged over two of three columns, followed by B, gives A,,B.
            if (const auto cell = table.cells.find({row, column}); cell != table.cells.end())
                text += csvField(cellText(*cell->second, rejection));
            text += column + 1 < table.columns ? u"," : lineEnd;
        }
    return text;
}

std::u16string csvText(const PageText& piece, char16_t rejection) {
    const PageTree tree(piece);
    // Runs along with the blocks, since a list label can be found only from a paragraph's place in
    // the tree. Both must go through the body in the same order.
    auto place = tree.paragraphs().begin();
    std::u16string text;
    for (const NodeRef& block : piece.body->children) {
        if (block->kind == LayoutKind::Table)
            text += csvRows(*block, rejection);
        // The paragraphs of a table were written with its cells, so they are passed over here;
        // otherwise the next block would get the places of the cells.
        while (place != tree.paragraphs().end() && place->table)
            ++place;
        for (size_t i = 0; i < block->paragraphs.size(); ++i, ++place)
            text += csvRow(plainText(withListLabel(*place)->letters, rejection));
    }
    return text;
}

// Tells spreadsheets that it is UTF-8; without it they take the code page, which lacks most letters.
constexpr std::string_view utf8Mark = "\xEF\xBB\xBF";

std::string csvBytes(std::u16string_view text) { return std::string(utf8Mark) + platform::toUtf8(text); }

// The low byte goes first and no byte order mark is added: the letter A becomes 41 00 in
// hexadecimal.
std::string utf16Bytes(std::u16string_view text) {
    std::string bytes;
    for (const char16_t unit : text)
        bytes.append({char(unit), char(unit >> 8)});
    return bytes;
}

// A code page has no signs for boxes and bars, but what stands for them is no missing letter.
std::string ansiBytes(const std::u16string& text, int& missing) {
    std::u16string plain;
    for (const char16_t unit : text) {
        if (unit == LLE_REDACTED)
            plain += u'#';
        else if (unit == LLE_BOX || unit == LLE_TICKEDBOX)
            plain += unit == LLE_BOX ? u"[ ]" : u"[x]";
        else
            plain += unit;
    }
    const std::string bytes = platform::narrow(plain);
    // A letter that the code page lacks shows as a question mark that wasn't there before. "Why?
    // Ω" has one of its own; if two come out, one letter is missing. The sum goes on over several
    // calls, so an export gets the total of its pages.
    missing += int(std::ranges::count(bytes, '?') - std::ranges::count(plain, u'?'));
    return bytes;
}

bool writeRichText(const PageList& pages, char16_t rejection,
                   const std::function<bool(std::string_view)>& write, const std::function<bool()>& goesOn) {
    const RunningLines running(pages);
    const auto writePage = [&](RichTextWriter& writer, const Page& page, const Picture* picture) {
        const auto piece = [&](const NodeRef& part) { return pieceOfNode(part, picture); };
        const Section section = sectionOf(*page.text, running);
        const PageText& text = section.text;
        writer.writePage(section, piece(text.header), piece(text.body), piece(text.footer));
    };
    // The first run over the pages is there for beginning(), which has to be written before any
    // page but is complete only after the writer has met them all. Its pages are dropped and it
    // gets no pictures. Both runs must treat the pages alike, as the beginning of one stands
    // before the pages of the other.
    RichTextWriter whole(rejection);
    for (const PageRef& page : pages) {
        writePage(whole, *page, nullptr);
        whole.takeWritten();
    }
    if (!write(whole.beginning()))
        return false;
    RichTextWriter writer(rejection);
    for (const PageRef& page : pages) {
        if (!goesOn())
            return false;
        writePage(writer, *page, page->picture.get());
        if (!write(writer.takeWritten()))
            return false;
    }
    // Closes the outermost group of the rich text; a run that ends early leaves it open.
    return write("}");
}

} // namespace

// Any format other than LLE_ANSI comes out as UTF-16, and the count of missing letters is dropped.
std::string writeLetters(std::span<const LLELetter> letters, int format, int sid) {
    const std::u16string text = plainText(letters, rejectionCharacterOf(sid));
    int missing = 0;
    return format == LLE_ANSI ? ansiBytes(text, missing) : utf16Bytes(text);
}

std::optional<std::string> writePiece(const PageText& piece, int format, int sid) {
    switch (format) {
    case LLE_PAGESTREAM: {
        const auto bytes = writePageStream(piece);
        // An empty stream counts as failure and not as an empty piece.
        if (bytes.empty())
            return std::nullopt;
        return std::string(reinterpret_cast<const char*>(bytes.data()), bytes.size());
    }
    case LLE_ANSI:
    case LLE_UTF16:
        return writeLetters(LLEGetLetters(piece), format, sid);
    case LLE_CSV:
        return csvBytes(csvText(piece, rejectionCharacterOf(sid)));
    case LLE_RTF: {
        RichTextWriter writer(rejectionCharacterOf(sid));
        writer.writePiece(piece);
        return writer.finish();
    }
    default:
        return std::nullopt;
    }
}

std::string writeCopiedText(const PageTree& tree, std::span<const LLERange> ranges, int format, int sid) {
    std::vector<LLELetter> letters;
    for (const LLERange& range : ranges) {
        // A plain line feed will do here, as plainText makes CR LF of it.
        if (&range != &ranges.front())
            letters.push_back({.unit = u'\n'});
        for (const ParagraphPlace& place : tree.paragraphsIn(range)) {
            // Only a paragraph that lies wholly within the range gets its label; one that is cut
            // at either end goes without.
            const bool isWhole = place.start >= range.start && place.end() <= range.end;
            if (const std::u16string label = isWhole ? listLabelOf(place) : u""; !label.empty())
                for (const char16_t unit : label + u' ')
                    letters.push_back({.unit = unit});
            // The one position beyond the paragraph takes its separator along, but not past the
            // end of the range. For a paragraph from 10 to 20, a range up to 50 gives 10 to 21,
            // and a range up to 20 gives no separator.
            const auto own =
                tree.letters({std::max(place.start, range.start), std::min(place.end() + 1, range.end)});
            letters.insert(letters.end(), own.begin(), own.end());
        }
    }
    return writeLetters(letters, format, sid);
}

ExportResult writeExport(const PageList& pages, ExportFormat format, char16_t rejection,
                         const std::function<bool(std::string_view)>& write,
                         const std::function<bool()>& goesOn) {
    // The count of missing letters stays 0 for rich text.
    if (format == ExportFormat::RichText)
        return {writeRichText(pages, rejection, write, goesOn)};
    ExportResult result;
    const auto encoded = [&](const std::u16string& text) {
        return format == ExportFormat::Utf16  ? utf16Bytes(text)
               : format == ExportFormat::Ansi ? ansiBytes(text, result.missingLetters)
                                              : platform::toUtf8(text);
    };
    // Holds for the whole export, not for each page: a line end goes before every part with text
    // except the first, and empty headers or footers leave no blank line. CSV doesn't need it,
    // since its rows bring their own line ends.
    bool isFirst = true;
    // Written once for the file, which is why the pages below use csvText and not csvBytes.
    if (format == ExportFormat::Csv && !write(utf8Mark))
        return result;
    for (const PageRef& page : pages) {
        if (!goesOn())
            return result;
        std::u16string text;
        for (const NodeRef& part : {page->text->header, page->text->body, page->text->footer}) {
            const PageText piece = pieceOfNode(part, nullptr);
            if (format == ExportFormat::Csv)
                text += csvText(piece, rejection);
            else if (const std::u16string more = textWithListLabels(piece, rejection); !more.empty())
                text.append(std::exchange(isFirst, false) ? u"" : lineEnd).append(more);
        }
        if (!write(encoded(text)))
            return result;
    }
    // Each early return above leaves this false but keeps the letters counted so far.
    result.isComplete = true;
    return result;
}

} // namespace engine

// A default range stands for the whole text. If the format can't be written, `bytes` keeps its old
// content and the result is false.
BOOL LLEWriteText(const PageText& text, LLERange range, int code, std::vector<BYTE>& bytes) {
    const engine::PageTree tree(text);
    if (range == LLERange())
        range = {0, tree.length()};
    const auto written =
        code == LLE_ANSI || code == LLE_UTF16
            ? engine::writeLetters(tree.letters(range), code, kGetSID())
            : engine::writePiece(engine::pieceOfRange(tree, range, nullptr), code, kGetSID());
    if (written)
        bytes.assign(written->begin(), written->end());
    return written.has_value();
}
