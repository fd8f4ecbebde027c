/*
 * Flattens the body of a stored page into one sequence of paragraphs and writes stretches of it as
 * plain text, CSV or RTF. flowOf gives each paragraph its position and the kind of break before
 * it, and the functions below build on that sequence. A break takes up one position, whatever
 * characters a format writes for it. LLEWriteText picks the format, while LLEGetLetters and
 * LLEGetZoneRange give letters and ranges in the same positions.
 */
#include "toolkit/engine/LLEPages.h"

#include "platform/core/Text.h"
#include "toolkit/store/LLEFormats.h"

#include <algorithm>
#include <functional>
#include <utility>

using namespace store;

namespace {

// What stands before a paragraph in the flow.
enum class Break { Start, Paragraph, Cell, Row };

// The pointers lead into the PageText, which must outlive the flow and stay unchanged meanwhile.
struct Flow {
    const Paragraph* paragraph;
    LONG zone;
    const TextNode* table; // the paragraph's table, if it is in one
    TextNode::Cell cell;
    Break before;
    int start; // position of its first letter
};

std::vector<Flow> flowOf(const PageText& text) {
    std::vector<Flow> flow;
    int position = 0;
    const std::function<void(const TextNode&, LONG, const TextNode*)> visit =
        [&](const TextNode& node, LONG zone, const TextNode* table) {
            // A node without a zone of its own takes that of the nearest node above it that has
            // one, or 0.
            zone = node.zone ? node.zone : zone;
            bool firstInCell = true;
            for (const auto& paragraph : node.paragraphs) {
                Break before = flow.empty() ? Break::Start : Break::Paragraph;
                // Cell and Row stand only between two paragraphs of the same table. The first
                // paragraph of a table that follows other text therefore keeps Break::Paragraph,
                // and so does a second paragraph within a cell.
                if (table && firstInCell && !flow.empty() && flow.back().table == table)
                    before = flow.back().cell.row == node.cell.row ? Break::Cell : Break::Row;
                // The break before a paragraph counts as one position: "ab" followed by "c" gives
                // the starts 0 and 3.
                position += before != Break::Start;
                flow.push_back({paragraph.get(), zone, table, node.cell, before, position});
                position += int(paragraph->letters.size());
                firstInCell = false;
            }
            for (const auto& child : node.children)
                visit(*child, zone, node.kind == LayoutKind::Table ? &node : table);
        };
    if (text.body)
        visit(*text.body, 0, nullptr);
    return flow;
}

LLERange whole(const std::vector<Flow>& flow) {
    return flow.empty() ? LLERange{0, 0}
                        : LLERange{0, flow.back().start + int(flow.back().paragraph->letters.size())};
}

// A paragraph's part within the range.
std::u16string partOf(const Flow& item, LLERange range) {
    std::u16string text;
    for (size_t i = 0; i < item.paragraph->letters.size(); ++i)
        if (const int position = item.start + int(i); position >= range.start && position < range.end)
            text += item.paragraph->letters[i].unit;
    return text;
}

bool touches(const Flow& item, LLERange range) {
    // The end is compared with >=, so that a paragraph counts even if the range begins right
    // behind its last letter and the break after it is written. For "ab" and "c", range {2, 4}
    // gives a line break and "c".
    return item.start < range.end && item.start + int(item.paragraph->letters.size()) >= range.start;
}

std::u16string plainText(const std::vector<Flow>& flow, LLERange range) {
    std::u16string text;
    bool first = true;
    for (const auto& item : flow) {
        if (!touches(item, range))
            continue;
        // The break before the first paragraph taken lies outside the output and is left out.
        if (!std::exchange(first, false))
            text += item.before == Break::Cell ? u"\t" : u"\r\n";
        text += partOf(item, range);
    }
    return text;
}

// A cell is quoted where its text would otherwise be taken for structure.
std::u16string csvCell(const std::u16string& cell) {
    // The semicolon is among these because some programs use it as the separator. Quotes inside
    // are doubled: a"b becomes "a""b".
    if (cell.find_first_of(u",;\"\r\n") == std::u16string::npos)
        return cell;
    std::u16string quoted = u"\"";
    for (const char16_t unit : cell)
        quoted += unit == u'"' ? std::u16string(u"\"\"") : std::u16string(1, unit);
    return quoted + u"\"";
}

std::u16string csvText(const std::vector<Flow>& flow, LLERange range) {
    // `cell` is held back until the next cell or line begins, because further paragraphs may still
    // belong to it.
    std::u16string text, cell;
    const Flow* former = nullptr;
    for (const auto& item : flow) {
        if (!touches(item, range))
            continue;
        const std::u16string part = partOf(item, range);
        if (former && item.before == Break::Paragraph && item.table && item.table == former->table) {
            cell += u"\r\n" + part; // another paragraph of the same cell
        } else {
            // The finished cell is followed by the break that stands before the current paragraph.
            // Outside tables this makes each paragraph a line of its own.
            if (former)
                text += csvCell(cell) + (item.before == Break::Cell ? u"," : u"\r\n");
            cell = part;
        }
        former = &item;
    }
    return former ? text + csvCell(cell) + u"\r\n" : text;
}

std::string rtfLetter(char16_t unit) {
    if (unit == u'\\' || unit == u'{' || unit == u'}')
        return std::string("\\") + char(unit);
    if (unit >= 0x20 && unit < 0x80)
        return std::string(1, char(unit));
    return "\\u" + std::to_string(int16_t(unit)) + "?";
}

// Letters of equal format share one group.
std::string rtfRuns(const Flow& item, LLERange range, std::vector<CString>& faces) {
    std::string text;
    int open = -1;
    for (size_t i = 0; i < item.paragraph->letters.size(); ++i) {
        const LLELetter& letter = item.paragraph->letters[i];
        if (const int position = item.start + int(i); position < range.start || position >= range.end)
            continue;
        if (letter.format != open) {
            const LLELetterFormat& format = LLEFormatOf(letter.format);
            // The index in `faces` is the font number in the document, so names may only be
            // appended. The list is shared by all paragraphs.
            auto face = std::find(faces.begin(), faces.end(), format.font.name);
            if (face == faces.end())
                face = faces.insert(faces.end(), format.font.name);
            text += open < 0 ? "{" : "}{";
            // RTF counts \fs in half points: a size of 1200 gives \fs24, which is 12 points. The
            // space at the end closes the last control word and is not shown as text.
            text += "\\f" + std::to_string(face - faces.begin()) + "\\fs" +
                    std::to_string(format.character.size / 50) + (format.character.style & 1 ? "\\b" : "") +
                    (format.character.style & 2 ? "\\i" : "") + (format.character.underline ? "\\ul" : "") +
                    (format.character.strikeOut ? "\\strike" : "") + " ";
            open = letter.format;
        }
        text += rtfLetter(letter.unit);
    }
    return open < 0 ? text : text + "}";
}

std::string rtfText(const std::vector<Flow>& flow, LLERange range) {
    // The default font comes first, so that it has the number 0 that \deff0 names.
    std::vector<CString> faces{LLEFontAttr().name};
    std::string body;
    const TextNode* table = nullptr;
    const auto beginRow = [&](const Flow& item) {
        body += "\\trowd";
        for (const auto& cell : item.table->children)
            if (cell->cell.row == item.cell.row)
                body += "\\cellx" + std::to_string(cell->shape.bound.right - item.table->shape.bound.left);
        body += "\r\n";
    };
    bool first = true;
    for (const auto& item : flow) {
        if (!touches(item, range))
            continue;
        // `table` still belongs to the former paragraph here. What is open is closed first, cell
        // before row, and only then does a new row begin. Text, a row with cells a and b, and text
        // again give: text, \par, \trowd, a, \cell, b, \cell, \row, text. No \par follows a table,
        // since \row has already ended it.
        const bool sameTable = !first && item.table && item.table == table;
        if (table && !(sameTable && item.before == Break::Paragraph))
            body += "\\cell";
        if (table && !(sameTable && item.before != Break::Row))
            body += "\\row\r\n";
        if (!first && (sameTable ? item.before == Break::Paragraph : !table))
            body += "\\par\r\n";
        if (item.table && !(sameTable && item.before != Break::Row))
            beginRow(item);
        body += (item.table ? "\\intbl " : "\\pard ") + rtfRuns(item, range, faces);
        table = item.table;
        first = false;
    }
    // The range ended inside a table, so its last cell and row are still open.
    if (table)
        body += "\\cell\\row\r\n";

    // The font table can be built only now, because rtfRuns collects the names while the body is
    // written.
    std::string fonts;
    for (size_t i = 0; i < faces.size(); ++i)
        fonts += "{\\f" + std::to_string(i) + " " + platform::narrow(faces[i].GetString()) + ";}";
    return "{\\rtf1\\ansi\\ansicpg1252\\deff0{\\fonttbl" + fonts + "}\r\n" + body + "}";
}

} // namespace

std::vector<LLELetter> LLEGetLetters(const PageText& text) {
    std::vector<LLELetter> letters;
    for (const auto& item : flowOf(text)) {
        // A separator fills the position that flowOf counts for the break, so the index of a
        // letter here equals its position on the page.
        if (item.before != Break::Start) {
            LLELetter separator;
            separator.unit = item.before == Break::Cell ? u'\t' : u'\n';
            letters.push_back(separator);
        }
        letters.insert(letters.end(), item.paragraph->letters.begin(), item.paragraph->letters.end());
    }
    return letters;
}

// The range runs from the first to the last paragraph of the zone and takes in whatever stands
// between them. A zone without paragraphs gives a default LLERange, which LLEWriteText would read
// as the whole page.
LLERange LLEGetZoneRange(const PageText& text, LONG zone) {
    LLERange range;
    for (const auto& item : flowOf(text)) {
        if (item.zone != zone)
            continue;
        range.start = range.start < 0 ? item.start : range.start;
        range.end = item.start + int(item.paragraph->letters.size());
    }
    return range;
}

BOOL LLEWriteText(const PageText& text, LLERange range, int code, std::vector<BYTE>& bytes) {
    const auto flow = flowOf(text);
    if (range == LLERange())
        range = whole(flow);
    std::string narrow;
    switch (code) {
    case LLE_ANSI:
        narrow = platform::narrow(plainText(flow, range));
        break;
    case LLE_CSV:
        narrow = platform::narrow(csvText(flow, range));
        break;
    case LLE_RTF:
        narrow = rtfText(flow, range);
        break;
    case LLE_UTF16:
        bytes.clear();
        // The low byte comes first, and no byte order mark is written.
        for (const char16_t unit : plainText(flow, range))
            bytes.insert(bytes.end(), {BYTE(unit), BYTE(unit >> 8)});
        return TRUE;
    default:
        // An unknown code leaves `bytes` as it was.
        return FALSE;
    }
    bytes.assign(narrow.begin(), narrow.end());
    return TRUE;
}
