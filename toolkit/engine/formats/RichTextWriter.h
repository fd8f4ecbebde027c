// Writes one rich text document, in 7-bit characters. Fonts, colours and lists are collected on the way, and
// stand before the text. So that photographs need not be in memory all at once, whoever writes many pages
// does so twice: first without pictures, for the beginning, then page by page.
#pragma once

#include "toolkit/engine/formats/Piece.h"
#include "toolkit/engine/formats/Section.h"

#include <optional>
#include <string>

namespace engine {

class RichTextWriter {
public:
    explicit RichTextWriter(char16_t rejection) : rejection(rejection) {}

    // The last paragraph stays open, so that pasting it adds no paragraph end.
    void writePiece(const store::PageText& piece);
    // With the size and margins of the section.
    void writePage(const Section& section, const store::PageText& header, const store::PageText& body,
                   const store::PageText& footer);
    std::string beginning();   // of a document with all that was written
    std::string takeWritten(); // since the last call
    std::string finish();      // the whole document

private:
    // Paragraphs that are numbered one after the other, or have the same bullet.
    struct List {
        _LS_BULLETS format;
        std::u16string firstLabel;
        int first, last;         // numbers
        bool hasColumns = false; // parted by tabs
    };

    struct CountedNumber {
        std::span<const LLELetter> digits;
        std::string_view instruction; // of the field that counts it
    };

    void word(std::string_view name); // nothing for an empty name
    void word(std::string_view name, int parameter);
    void wordUnlessZero(std::string_view name, int parameter);
    void text(std::u16string_view text); // after a control word
    void units(std::u16string_view text);

    bool writeBlocks(const store::PageText& piece); // returns whether a paragraph is open
    // These take the places of their paragraphs from the front of `unwritten`.
    void writeParagraphs(const store::TextNode& box, std::span<const ParagraphPlace>& unwritten);
    void writeTable(const store::TextNode& table, std::span<const ParagraphPlace>& unwritten);
    void writeParagraph(const ParagraphPlace& place);
    void writeParagraphFormat(const LLEParaFormat& format);
    void writeListItem(const ParagraphPlace& place);
    std::vector<CountedNumber> countedNumbersIn(std::span<const LLELetter> line) const;
    void writeRun(std::span<const LLELetter> letters, std::string_view instruction); // none for plain text
    void writeLetterFormat(const LLELetter& letter);
    void writeCellFormat(const store::TextNode& cell);
    void writePicture(const store::TextNode& node);
    void writeFontTable();
    void writeColourTable();
    void writeListLevel(const List& list);
    void writeListTable();

    int fontNumber(const LLEFontAttr& font);
    int colourNumber(COLORREF colour); // 0: automatic or none

    const char16_t rejection;
    std::string output;
    int pageCount = 0;
    bool hasHeaderOrFooter = false;
    CountedPage counted;                   // the present page, while its header and footer are written
    int pagesStart = 1;                    // the number from which it is counted
    std::map<LONG, PicturePlace> pictures; // of the present page
    LONG textRight = 0, roomAtRight = 0;   // where its text ends, and the room up to the paper's edge
    std::optional<LONG> rightMargin;
    std::vector<LLEFontAttr> fonts{LLEFontAttr()};
    std::vector<COLORREF> colours;
    std::vector<List> lists;
};

} // namespace engine
