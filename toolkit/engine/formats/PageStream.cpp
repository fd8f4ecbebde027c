/*
 * Turns a page's text into bytes and back through one description of the format. PageTransfer is a
 * template over the archive, so the same calls in the same order write a record or read it, and a
 * change to that order changes both directions at once. It goes from the page through its parts
 * down the tree of nodes to paragraphs and letters, while two Renumbering members remember which
 * formats and links have already passed. Whatever is read must pass the checks for soundness, and
 * a failure thrown as Damaged ends in an empty result.
 */
#include "toolkit/engine/formats/PageStream.h"

#include "toolkit/engine/formats/Readers.h"
#include "toolkit/engine/formats/StoredFormats.h"

#include <algorithm>
#include <unordered_map>
#include <utility>

using namespace store;

namespace engine {

namespace {

constexpr uint32_t signature = 0x31'53'50'4C;  // "LPS1"
constexpr uint32_t stylesMark = 0x31'53'54'53; // "STS1"
// node() calls itself for every level of children, so the limit keeps a damaged stream from using
// up the stack.
constexpr int deepestNode = 100;

// Formats and links have numbers that hold for one process only. The stream numbers them anew in the order of
// their first use, and the value follows where a number is new.
class Renumbering {
public:
    // The size before the insertion becomes the new index. Numbers 17, 42, 17 are written as 0
    // with its value, 1 with its value, then 0 alone.
    void transfer(ArchiveWriter& archive, int number, auto writeValue) {
        const auto [entry, isNew] = inStream.try_emplace(number, uint32_t(inStream.size()));
        archive(entry->second);
        if (isNew)
            writeValue();
    }
    // `readValue` sets the number.
    void transfer(ArchiveReader& archive, int& number, auto readValue) {
        uint32_t index = 0;
        archive(index);
        // An index equal to the size announces a new value. A greater one would skip some, which
        // the writer never does.
        archive.require(index <= inProcess.size());
        if (index == inProcess.size()) {
            readValue();
            inProcess.push_back(number);
        }
        number = inProcess[index];
    }

private:
    // Writing uses only this map and reading only the list below, whose places are the stream's
    // indexes.
    std::unordered_map<int, uint32_t> inStream;
    std::vector<int> inProcess;
};

// Row by row, without gaps or overlaps.
bool cellsFillGrid(const TextNode& table) {
    // Each entry is the first row still free in its column, and a cell must begin exactly there in
    // all its columns. If the first cell of a 2 by 2 table spans both rows, the entries go from 2
    // to 2, 1 and then to 2, 2. They are equal, so the grid is full.
    std::vector<int> filledRows; // of each column
    std::pair former(-1, -1);
    for (const NodeRef& child : table.children) {
        const TextNode::Cell& cell = child->cell;
        // Cells must come in strictly rising order of row, then column, so a repeated place is
        // refused too.
        if (std::pair(cell.row, cell.column) <= std::exchange(former, {cell.row, cell.column}))
            return false;
        filledRows.resize(std::max(filledRows.size(), size_t(cell.column + cell.columns)));
        for (int& filled : std::span(filledRows).subspan(size_t(cell.column), size_t(cell.columns)))
            if (std::exchange(filled, cell.row + cell.rows) != cell.row)
                return false;
    }
    // A table without cells is refused, and so is one whose columns end at different rows.
    return !filledRows.empty() && std::ranges::min(filledRows) == std::ranges::max(filledRows);
}

// The start is tested before the span, so the subtraction works on a value in range, and row +
// rows cannot pass the limit. cellsFillGrid relies on this when it sizes its list by these sums.
bool isSound(const TextNode::Cell& cell) {
    return isWithin(cell.row, 0, mostTableRows) && isWithin(cell.rows, 1, mostTableRows - cell.row) &&
           isWithin(cell.column, 0, mostTableColumns) &&
           isWithin(cell.columns, 1, mostTableColumns - cell.column) &&
           isWithin(cell.alignment, LLE_CELL_TOP, LLE_CELL_BOTTOM);
}

// A node holds other nodes or paragraphs, not both. Pictures and rule lines hold neither. The
// cells of a table must be plain text boxes, while those of a form's table may have nodes in them.
bool hasFittingContents(const TextNode& node) {
    const auto isTextBox = [](const NodeRef& cell) {
        return cell->kind == LayoutKind::TextBox && cell->children.empty();
    };
    if (!node.children.empty() && !node.paragraphs.empty())
        return false;
    if (node.kind == LayoutKind::Picture || node.kind == LayoutKind::RuleLine)
        return node.children.empty() && node.paragraphs.empty();
    if (node.kind == LayoutKind::Table)
        return cellsFillGrid(node) && std::ranges::all_of(node.children, isTextBox);
    return node.field != FormKind::Table || cellsFillGrid(node);
}

// Its children have been checked already.
bool isSound(const TextNode& node) {
    const bool knownField = node.field == FormKind::NoField ||
                            (node.field >= FormKind::Form && node.field <= FormKind::FillTextLine);
    const bool knownDirection = node.direction == LLE_DIRECTION_HORIZONTAL ||
                                node.direction == LLE_DIRECTION_DOWNWARDS ||
                                node.direction == LLE_DIRECTION_UPWARDS;
    return node.kind >= LayoutKind::Body && node.kind <= LayoutKind::Form && knownField && knownDirection &&
           isIdentifier(node.id.second) && isSound(node.cell) && hasFittingContents(node);
}

template <class Archive>
class PageTransfer {
public:
    explicit PageTransfer(Archive& archive) : archive(archive) {}

    void page(Stored<Archive, PageText> text) {
        transferMark(archive, signature);
        archive(text.size.cx, text.size.cy, text.margins, text.tabOrder, text.origin.first,
                text.origin.second);
        archive.require(isWithin(text.size.cx, 0, largestCoordinate) &&
                        isWithin(text.size.cy, 0, largestCoordinate));
        // A part may be missing, so a byte before each one tells whether its tree follows.
        for (auto* part : text.parts()) {
            BYTE present = *part != nullptr;
            archive(present);
            if (present)
                node(contentsOf(*part), 0);
        }
        styles(text.styles);
        transferInk(archive, markedInkMark, text.markedInk);
        // A text that is being read has no unmarked ink yet at this point, so reading goes through
        // addition() in either case.
        if (text.unmarkedInk.empty())
            archive.addition(text.pose);
        else
            archive(text.pose); // or an older version would take the mark for it
        transferInk(archive, unmarkedInkMark, text.unmarkedInk);
    }

private:
    // The record behind a pointer of the tree; reading makes it first.
    template <class Record>
    static Record& contentsOf(std::shared_ptr<const Record>& pointer) {
        // The tree holds its records as const. The reference returned here is the one chance to
        // fill the new record.
        const auto record = std::make_shared<Record>();
        pointer = record;
        return *record;
    }
    template <class Record>
    static const Record& contentsOf(const std::shared_ptr<const Record>& pointer) {
        // The pointer must not be null. page() makes sure of that with its `present` byte.
        return *pointer;
    }

    // Only pieces on the clipboard have them.
    void styles(Stored<Archive, std::shared_ptr<const StyleSheet>> sheet) {
        if constexpr (Archive::reads) {
            // Without the mark the sheet stays null and the stream goes on with what follows.
            if (archive.takeMark(stylesMark))
                transferStyles(archive, contentsOf(sheet));
        } else if (sheet) {
            transferMark(archive, stylesMark);
            transferStyles(archive, *sheet);
        }
    }

    void node(Stored<Archive, TextNode> own, int depth) {
        archive.require(depth < deepestNode);
        archive(own.id.first, own.id.second, own.kind, own.shape, own.source, own.zone, own.direction);
        archive(own.cell.row, own.cell.column, own.cell.rows, own.cell.columns, own.cell.alignment);
        archive(own.field, own.formData.text, own.inputLine.value, own.inputLine.text);
        transferBorder(archive, own.border);
        picture(own.pixels);
        archive.list(own.children, [&](auto& child) { node(contentsOf(child), depth + 1); });
        archive.list(own.paragraphs, [&](auto& shared) { paragraph(contentsOf(shared)); });
        // Only now are the children complete and checked, and the grid test needs their cells.
        if constexpr (Archive::reads)
            archive.require(isSound(own));
    }

    void picture(Stored<Archive, std::shared_ptr<Picture>> pixels) {
        if constexpr (Archive::reads) {
            // An empty block stands for no picture.
            if (const auto bytes = archive.block(); !bytes.empty()) {
                pixels = Picture::fromBytes(bytes);
                archive.require(pixels != nullptr);
            }
        } else {
            const auto bytes = pixels ? pixels->toBytes() : std::vector<std::byte>();
            // Written as an empty block, this picture would silently vanish on reading, so the
            // whole stream is given up instead.
            if (pixels && bytes.empty())
                throw Damaged();
            archive.block(bytes);
        }
    }

    void paragraph(Stored<Archive, Paragraph> own) {
        transferParaFormat(archive, own.format);
        archive(own.style);
        format(own.emptyFormat);
        archive.list(own.letters, [&](auto& letter) {
            archive(letter.unit, letter.place, letter.confidence, letter.flags, letter.origin);
            archive.require(letter.unit != u'\n');
            format(letter.format);
            link(letter.link);
        });
    }

    // When reading, the value is overwritten field by field and then registered, which gives the
    // number that holds in this process. When writing, the number only serves to look the value
    // up.
    void format(Stored<Archive, int> number) {
        formats.transfer(archive, number, [&] {
            LLELetterFormat value = LLEFormatOf(number);
            transferFont(archive, value.font);
            transferCharFormat(archive, value.character);
            archive(value.style);
            if constexpr (Archive::reads)
                number = LLEFormatNumber(value);
        });
    }

    // Links are counted apart from formats. Every letter passes through here, so letters without a
    // link share an entry too.
    void link(Stored<Archive, int> number) {
        links.transfer(archive, number, [&] {
            CString address = LLELinkOf(number);
            archive(address);
            if constexpr (Archive::reads)
                number = LLELinkNumber(address);
        });
    }

    Archive& archive;
    // They must last for the whole stream, as later letters refer to values written with earlier
    // ones. Each stream therefore needs a PageTransfer of its own.
    Renumbering formats, links;
};

} // namespace

// What was written before the failure is dropped, so the caller gets a whole stream or none.
std::vector<std::byte> writePageStream(const PageText& text) try {
    ArchiveWriter archive;
    PageTransfer(archive).page(text);
    return archive.take();
} catch (const Damaged&) {
    return {};
}

// Null when a check fails. The half-filled text is never handed out.
TextRef readPageStream(std::span<const BYTE> bytes) try {
    ArchiveReader archive(std::as_bytes(bytes));
    const auto text = std::make_shared<PageText>();
    PageTransfer(archive).page(*text);
    return text;
} catch (const Damaged&) {
    return nullptr;
}

} // namespace engine
