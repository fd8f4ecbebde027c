// The words and lines of a sheet by their ink alone, and what some lines below each other tell: whether they
// are running text, the figures of a list or labels. A `side` holds those at one side of a white strip.
#pragma once

#include "toolkit/kernel/reading/ink/JustifiedText.h"
#include "toolkit/kernel/reading/ink/Letters.h"

namespace reading {

struct Piece {
    RECT box;
    int base;                     // on which its letters stand
    std::vector<int> depths = {}; // at which each of them ends, below that
};

using Pieces = std::vector<Piece>; // from the top

inline LONG topOf(const Piece& piece) { return piece.box.top; }

inline bool isIn(const RECT& box, const RECT& region) {
    const POINT centre = centreOf(box);
    return centre.x >= region.left && centre.x < region.right && centre.y >= region.top &&
           centre.y < region.bottom;
}

inline RECT boundsOf(const Pieces& pieces) {
    RECT bounds{};
    for (const Piece& piece : pieces)
        bounds = united(bounds, piece.box);
    return bounds;
}

class SheetLines {
public:
    SheetLines(const Pixels& ink, int dpi);

    // Letters that reach below the line would make a word of the text seem large.
    bool isTitle(const Piece& piece) const { return 10 * (piece.base - piece.box.top) > 21 * height; }
    // The first line in the region that is much larger than others; empty without any.
    RECT titleIn(const RECT& region) const;
    int narrowest() const { return 3 * height / 2; }
    bool isClose(const Piece& above, const Piece& below) const;
    // Unlike the lines of a paragraph.
    bool standApart(const Piece& above, const Piece& below) const;
    // Most lines have another close above or below.
    bool isStacked(const Pieces& side) const;
    bool isFull(const RECT& line) const; // reaches from edge to edge of a justified column
    // A long line that ends where the next word has no room goes on in the next one.
    bool goesOn(const Pieces& side, size_t i) const;
    bool runsOn(const Pieces& side) const;
    // Whether labels stand within its paragraphs, not only before them.
    bool runsOnBeside(const Pieces& text, const Pieces& labels) const;
    static int widthOfMost(const Pieces& side);
    // Between most words of the text, which in typewriter faces is much.
    int usualBlank(const Pieces& text) const;
    bool areFlush(const Pieces& side, LONG RECT::*edge) const;
    // Numbers end below each other, and so do dates, while words don't.
    bool areFigures(const Pieces& side) const;
    bool areNumbers(const Pieces& side) const;
    bool standAtBeginnings(const Pieces& labels, const Pieces& text) const;
    bool standAtEnds(const Pieces& labels, const Pieces& text) const;
    size_t countLevel(const Pieces& side, const Pieces& other) const;

    const Pixels& ink;
    std::vector<RECT> letters;
    int height = 0; // of most letters
    Pieces words, lines;

private:
    WordsOfLine wordsOf(const RECT& line) const;
    bool areFlush(LONG one, LONG other) const { return 2 * std::abs(one - other) <= height; }
    bool isAsWide(const RECT& line, const RECT& column) const; // and stands as far left
    std::vector<std::vector<RECT>> linesOfOneWidth() const;    // below each other
    void findJustifiedColumns();
    void joinLinesOf(const RECT& column); // that wide blanks have cut

    // Beside how many first, inner, last and only lines of entries labels stand. Where a last line happens to
    // be full, the entry seems to go on.
    struct Places {
        size_t first = 0, inner = 0, last = 0, only = 0;
    };
    Pieces piecesWithGaps(int widest) const;
    // The upper ring of a "%" stands on nothing: its stroke begins above it and ends below.
    static void addToSigns(std::vector<RECT>& signs, const RECT& letter);
    // Titles and drawings are parted no more than words are. What lies around words is a frame.
    void addLargePrint(int lowest);
    // Between the words of a title stands as much white as between columns of small print.
    void joinTitles();
    bool areOneTitle(const Piece& left, const Piece& right) const;
    int firstWordOf(const RECT& line) const;
    bool isWithinEntry(const Pieces& text, size_t i) const;
    // Unlike small letters, figures are as tall as each other. A plus before or behind them is lower.
    bool isNumber(const Piece& line) const;
    Places placesOf(const Pieces& labels, const Pieces& text) const;
    // In some faces many figures hang below the line, be it the only one of a number. A star ends above it.
    bool standsOn(const Piece& line, int base) const;
    bool shareBase(const Piece& one, const Piece& other) const;

    std::vector<RECT> justifiedColumns;
};

} // namespace reading
