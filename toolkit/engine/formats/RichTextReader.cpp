// Reads rich text into a piece: walks the groups in order, with a copy of the formats for each, and collects
// letters into paragraphs, paragraphs into tables or text boxes. Footnotes and endnotes come at the end.
// Headers, footers and drawings are not part of the flow and are passed over.
#include "toolkit/engine/formats/Readers.h"

#include "toolkit/engine/formats/Damaged.h"
#include "toolkit/engine/formats/Piece.h"
#include "toolkit/engine/formats/RichTextState.h"
#include "toolkit/engine/formats/RichTextTable.h"
#include "toolkit/engine/formats/RichTextWords.h"
#include "toolkit/engine/tree/Words.h"
#include "toolkit/store/PictureFile.h"

#include <algorithm>
#include <charconv>
#include <utility>

using namespace store;

namespace engine::rtf {

namespace {

// Both limits hold for the whole document, notes included. Beyond them checkInput refuses the
// document; it is not cut short.
constexpr size_t mostLetters = 4'000'000;
constexpr int mostParagraphs = 200'000;

// These names matter only for groups without a star; readGroup skips starred ones except \shppict.
// \listtext and \pntext hold ready-made labels, which would stand beside those made from the list
// format, and \nonshppict repeats the picture of \shppict.
constexpr std::string_view groupsOutsideTheFlow[] = {
    "fonttbl", "colortbl",   "stylesheet", "info",    "header",    "headerl",          "headerr",
    "headerf", "footer",     "footerl",    "footerr", "footerf",   "listtext",         "pntext",
    "fldinst", "nonshppict", "xe",         "tc",      "listtable", "listoverridetable"};

// From the instruction of a field, such as: HYPERLINK "https://example.org" \l "top". Empty for other fields
// and for links within the document.
std::u16string linkAddressOf(std::u16string_view instruction) {
    // The last word is the open one, and a blank outside quotes opens another only when that one
    // has letters, so runs of blanks count once. A doubled backslash gives a single one. HYPERLINK
    // "a.htm" \l "top" ends as four words and gives a.htm#top.
    std::vector<std::u16string> words(1);
    bool quoted = false;
    for (size_t i = 0; i < instruction.size(); ++i) {
        if (instruction[i] == u'"')
            quoted = !quoted;
        else if (instruction[i] == u' ' && !quoted)
            words.resize(words.size() + !words.back().empty());
        else
            words.back() += instruction[instruction.substr(i).starts_with(u"\\\\") ? ++i : i];
    }
    if (words.size() < 2 || !platform::sameText(words[0], u"HYPERLINK") || words[1] == u"\\l")
        return {};
    return words.size() >= 4 && words[2] == u"\\l" ? words[1] + u'#' + words[3] : words[1];
}

std::vector<std::byte> bytesOfPicture(const Item& group) {
    // Binary data is taken as it stands. Otherwise hex digits are gathered from all text items of
    // the group, without the line breaks and blanks between them. Nested groups are passed over,
    // so their digits do not mix with those of the picture.
    std::string digits;
    for (const Item& item : group.items) {
        if (item.kind == Item::Kind::Binary) {
            const auto bytes = std::as_bytes(std::span(item.text));
            return {bytes.begin(), bytes.end()};
        }
        if (item.kind == Item::Kind::Bytes)
            std::ranges::copy_if(item.text, std::back_inserter(digits),
                                 [](char digit) { return uint8_t(digit) > ' '; });
    }
    std::vector<std::byte> bytes;
    for (size_t i = 0; i + 2 <= digits.size(); i += 2) {
        uint8_t byte = 0;
        // Both characters must be hex digits, or the input counts as damaged. A single digit left
        // at the end is ignored.
        checkInput(std::from_chars(&digits[i], &digits[i] + 2, byte, 16).ptr == &digits[i] + 2);
        bytes.push_back(std::byte(byte));
    }
    return bytes;
}

// Null for the kinds of picture that cannot be shown here, such as metafiles.
NodeRef pictureOf(const Item& group) {
    if (!group.word("pngblip") && !group.word("jpegblip"))
        return nullptr;
    const LoadedPictures loaded = loadPictures(bytesOfPicture(group));
    if (loaded.pictures.empty())
        return nullptr;
    const auto node = std::make_shared<TextNode>();
    node->kind = LayoutKind::Picture;
    node->pixels = loaded.pictures.front();
    const auto extent = [&](std::string_view wanted, std::string_view percent, int natural) {
        // The wanted size counts if it is positive, else the picture's own, and then the
        // percentage: \picwgoal3000\picscalex50 gives 1500 twips. The product is made in 64 bits
        // so that it cannot overflow, and the clamp leaves at least 1 twip.
        const int twips = group.valueOf(wanted) > 0 ? group.valueOf(wanted) : natural;
        return int(std::clamp<int64_t>(int64_t(twips) * group.valueOf(percent, 100) / 100, 1, longestLength));
    };
    const SIZE natural = node->pixels->sizeInTwips();
    node->shape =
        RECT{0, 0, extent("picwgoal", "picscalex", natural.cx), extent("pichgoal", "picscaley", natural.cy)};
    return node;
}

// A level counts on until one above it does.
class ListCounter {
public:
    // Paragraphs that count together get the same id in `character`: levels 0, 1, 1, 0, 1 of one
    // numbered list get -1, -2, -2, -1, -3. Ids are negative, so 0 can mean that there is none
    // yet. `level` must be below listLevels, which ParagraphState sees to.
    _LS_BULLETS next(int list, int level, _LS_BULLETS format) {
        auto& ids = idsOfLevels[list];
        std::fill(ids.begin() + level + 1, ids.end(), 0);
        if (int& id = ids[size_t(level)]; format.IsNumbered())
            format.character = id = id ? id : --lastId;
        return format;
    }

private:
    std::map<int, std::array<int, listLevels>> idsOfLevels;
    int lastId = 0;
};

bool numbersItself(const Item& note) {
    return std::ranges::any_of(note.items, [](const Item& item) {
        return item.isGroup() ? numbersItself(item) : item.isWord() && item.text == "chftn";
    });
}

// Keeps the formats in a State that is copied for a group, so that the end of the group restores
// them by itself, while letters, table and notes belong to the whole walk. Letters gather until a
// word or a picture ends their paragraph, and takeParagraph() is the one place that empties them.
// The document is held by reference and `notes` points into it, so it must outlive the reader.
class Reader {
public:
    explicit Reader(const Item& document) : document(document), definitions(document) {}

    PageText read() {
        State state{LetterState(definitions)};
        readItems(document, state);
        // Asked before endParagraph() empties the letters. Without notes, a text that ends with
        // \par gets an empty last paragraph: "a\par" gives two paragraphs, "a" gives one. After a
        // table or a picture none is added.
        const bool isEnded = letters.empty();
        if (!isEnded)
            endParagraph(*stateOfLastLetters);
        if (!notes.empty()) {
            readNotes();
            endParagraph(
                State{LetterState(definitions)}); // what follows in the text is not part of the last one
        } else if (isEnded && table.isEmpty() && !afterPicture) {
            endParagraph(state);
        }
        endTable();
        return piece.finish();
    }

private:
    struct State {
        LetterState letters;
        ParagraphState paragraph;
        int link = 0;
    };

    struct Note {
        const Item* group;
        int number; // 0: it has a mark of its own
    };

    void readNotes() {
        isInNotes = true;
        // The loop relies on readGroup adding no note while isInNotes is set: growing `notes`
        // could move the elements that it walks over.
        for (const auto& [group, number] : notes) {
            noteNumber = number;
            numberToWrite = numbersItself(*group) ? 0 : number;
            State state{LetterState(definitions)};
            readItems(*group, state);
            if (numberToWrite > 0) // there was no text
                addText(u" ", state);
            if (!letters.empty())
                endParagraph(*stateOfLastLetters);
        }
    }

    void readItems(const Item& group, State& state) {
        for (const Item& item : group.items) {
            if (item.isGroup())
                readGroup(item, state);
            else if (item.isWord())
                readWord(item, state);
            else
                addText(item.characters(definitions.font(state.letters.font).codePage), state);
        }
    }

    void readGroup(const Item& group, State& around) {
        if (group.text == "pn") {
            // The \pn group describes the paragraph around it, so it changes the outer state and
            // not a copy.
            around.paragraph.format.bullets = definitions.oldStyleList(group);
        } else if (group.text == "footnote") {
            // A note has a number only if \chftn came in the text before it. The flag is used up
            // here, so that a following note with its own mark does not take the same number.
            if (!isInNotes && isShown(around))
                notes.push_back({&group, std::exchange(isNumbered, false) ? noteNumber : 0});
        } else if (group.text == "pict") {
            addPicture(pictureOf(group), around);
        } else if (group.starred ? group.text == "shppict"
                                 : std::ranges::count(groupsOutsideTheFlow, group.text) == 0) {
            State own = around;
            if (group.text == "field")
                for (const Item* instruction : group.groups("fldinst"))
                    own.link = LLELinkNumber(linkAddressOf(instruction->characters(definitions.codePage)));
            readItems(group, own);
        }
    }

    void readWord(const Item& word, State& state) {
        const std::string_view name = word.text;
        // A line break ends the paragraph too. The first of these words after a picture only
        // closes the paragraph in which the picture stood; without the flag, an empty paragraph
        // would follow each picture.
        if (name == "par" || name == "line") {
            if (!std::exchange(afterPicture, false))
                endParagraph(state);
        } else if (name == "sect" || name == "page" || name == "column") {
            // A break right after \par adds no empty paragraph.
            if (!letters.empty())
                endParagraph(state);
        } else if (name == "cell") {
            // Done even without letters, so that an empty cell still gets a paragraph.
            table.addParagraph(takeParagraph(state));
            table.endCell();
        } else if (name == "chftn") {
            if (isInNotes) {
                numberToWrite = noteNumber;
            } else if (isShown(state)) {
                addText(platform::fromUtf8(std::to_string(++noteNumber)), state);
                isNumbered = true;
            }
        } else if (name == "nestcell") { // a table in a cell becomes lines with tabs
            addText(u"\t", state);
        } else if (name == "row") {
            table.endRow();
        } else if (!state.letters.apply(word, definitions) && !state.paragraph.apply(word)) {
            table.apply(word, definitions);
        }
    }

    static bool isShown(const State& state) { return !state.letters.hidden && !state.letters.deleted; }

    int formatNumber(const LetterState& state) const {
        return LLEFormatNumber({definitions.font(state.font).attributes, state.format});
    }

    void addText(std::u16string text, const State& state) {
        std::erase_if(text, [](char16_t unit) { return unit < u' ' && unit != u'\t'; });
        if (text.empty() || !isShown(state))
            return;
        // Comes after the test for hidden text, which therefore does not use the number up. For
        // note 2, "See" becomes "2 See" and ". See" becomes "2. See".
        if (numberToWrite > 0) {
            const bool needsBlank = isWordLetter(text.front());
            text.insert(0, platform::fromUtf8(std::to_string(std::exchange(numberToWrite, 0))) +
                               (needsBlank ? u" " : u""));
        }
        checkInput((letterCount += text.size()) <= mostLetters);
        const int format = formatNumber(state.letters);
        for (const char16_t unit : state.letters.capitals ? platform::upper(text) : text)
            letters.push_back({.unit = unit,
                               .flags = unit == LLE_SOFT_HYPHEN ? LETTER_HYPHEN : 0,
                               .format = format,
                               .link = state.link});
        // The State of a group is gone once the group is read, but the paragraph may be ended
        // later, by read() or readNotes(), and should have the formats of its text.
        stateOfLastLetters = state;
        afterPicture = false;
    }

    // Pictures stand between paragraphs, and those of a table after it.
    void addPicture(NodeRef picture, const State& state) {
        if (!picture)
            return;
        if (isInTable(state)) {
            picturesOfTable.push_back(std::move(picture));
            return;
        }
        // The open paragraph goes out first, then the table, or the picture would come before what
        // it follows.
        if (!letters.empty())
            endParagraph(state);
        endTable();
        piece.add(std::move(picture));
        afterPicture = true;
    }

    bool isInTable(const State& state) const { return state.paragraph.inTable || table.isInRow(); }

    ParagraphRef takeParagraph(const State& state) {
        checkInput(++paragraphCount <= mostParagraphs);
        const ParagraphState& own = state.paragraph;
        const auto paragraph = std::make_shared<Paragraph>();
        paragraph->letters = std::exchange(letters, {});
        paragraph->format = own.format;
        paragraph->emptyFormat = formatNumber(state.letters);
        // A list from the list tables replaces bullets that a \pn group has set; 0 means no such
        // list.
        if (own.list != 0)
            paragraph->format.bullets =
                lists.next(own.list, own.listLevel, definitions.listLevel(own.list, own.listLevel));
        afterPicture = false;
        return paragraph;
    }

    void endParagraph(const State& state) {
        if (isInTable(state)) {
            table.addParagraph(takeParagraph(state));
        } else {
            // Only a paragraph or picture outside the table, or the end of the text, shows that
            // the table is over; after \row another row may follow.
            endTable();
            piece.add(takeParagraph(state));
        }
    }

    void endTable() {
        if (!table.isEmpty())
            piece.add(table.finish());
        for (NodeRef& picture : std::exchange(picturesOfTable, {}))
            piece.add(std::move(picture));
    }

    const Item& document;
    const Definitions definitions;
    PieceBuilder piece;
    TableCollector table;
    std::vector<NodeRef> picturesOfTable;
    ListCounter lists;
    std::vector<LLELetter> letters;          // of the open paragraph
    std::optional<State> stateOfLastLetters; // for a last paragraph without an end
    std::vector<Note> notes;
    int noteNumber = 0;        // the last one in the text, or that of the note that is being read
    bool isNumbered = false;   // and its note has not come yet
    bool isInNotes = false;    // which are read after the text
    int numberToWrite = 0;     // before the next text, and in its format; many writers give it one of its own
    bool afterPicture = false; // and nothing has followed it in its paragraph
    size_t letterCount = 0;
    int paragraphCount = 0;
};

} // namespace

} // namespace engine::rtf

store::TextRef engine::readRichText(std::span<const BYTE> bytes) try {
    // A named variable, because the reader keeps a reference to it until read() is done. Only
    // Damaged turns into null; other exceptions reach the caller.
    const rtf::Item document = rtf::parse({reinterpret_cast<const char*>(bytes.data()), bytes.size()});
    return std::make_shared<PageText>(rtf::Reader(document).read());
} catch (const Damaged&) {
    return nullptr;
}
