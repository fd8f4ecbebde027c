// What reading finds on a page, before it becomes a text tree.
#pragma once

#include "toolkit/store/PageText.h"
#include "toolkit/store/TableGrid.h"

#include <functional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace reading {

inline constexpr char16_t bulletSign = u'•', boxSign = LLE_BOX, tickedBoxSign = LLE_TICKEDBOX;

inline constexpr int textPadding = 20; // twips around the ink of a text that was found

inline bool isOneOf(char16_t unit, std::u16string_view units) { return units.find(unit) != units.npos; }

using KnownWord = std::function<bool(const std::u16string& word)>; // to the page's dictionaries

// Boxes are pixels of the cutout as they come from the recognition library; `measure` makes them twips, and
// says so in `Line::isMeasured`.
struct Letter {
    char16_t unit;
    float confidence; // per cent
    RECT box;         // after measuring: on the page
    bool isRaised = false;
};

std::u16string textOf(std::span<const Letter> letters);

// What one word shows of its type face.
struct Face {
    double slant = 0;              // above 0: its strokes rather lean than stand upright
    int serifs = 0, bareStems = 0; // letters with and without a serif at their feet
    enum { Unclear, Fixed, Proportional } spacing = Unclear;
    double pitch = 0; // from letter to letter; 0 in a short word
};

// A word has letters, and a line that was read has words; whoever takes the last one away takes the word or
// the line with it. Nothing more is certain: the library may see more letters than are printed, or fewer,
// place them beside their ink, and read pale ones that count as paper beside darker print. So a word may have
// no ink at all.
struct Word {
    std::vector<Letter> letters;
    float confidence = 0;
    RECT box{};        // after measuring: upright, like that of its line
    double stroke = 0; // the mean width of its strokes
    Face face;
    int barBefore = 0; // twips of the gap before it that the bars of a redaction fill
    bool afterTab = false;
    bool afterLeader = false;      // that tab is filled with dots
    std::vector<int> emptyColumns; // where those begin that the line skips before this word

    std::u16string text() const { return textOf(letters); }
};

enum class Typeface { Serif, Sans, Typewriter };

struct Line {
    std::vector<Word> words;
    bool isMeasured = false;
    bool startsParagraph = false;
    bool standsAlone = false; // like a row of a form, whatever it says
    size_t markWords = 0;     // of a list's item: its mark, or its label, before the text
    RECT box{};               // after measuring: as if the cutout lay upright at the page's corner
    int barBehind = 0;        // the same behind its last word
    int baseline = 0;
    int size = 0;        // of its font
    int tallLetters = 0; // that tell this size
    int smallHeight = 0; // of the letters like x, whose share differs between faces; 0 without any
    Typeface typeface = Typeface::Serif; // settled by the whole page (Fonts.h)
    int pitch = 0;                       // of a typewriter

    RECT place() const; // on the page, after measuring
};

struct Element {
    store::LayoutKind kind = store::LayoutKind::TextBox;
    LLEShape shape; // twips
    LONG zone = 0;
    int direction = LLE_DIRECTION_HORIZONTAL;
    std::vector<Line> lines;
    bool hasTabs = false; // its lines have theirs already: they are rows of a longer list
    RECT frame{};         // the shape where the lines' boxes are; empty: it fits them closely
    // Of tables: a cell for each of the grid's, in its order.
    store::TableGrid grid;
    std::vector<Element> cells;
    int innerLines = LLE_LINE_SINGLE, outerLines = LLE_LINE_SINGLE;
};

// Calls for each line, those of tables' cells included.
template <class Use>
void forLines(std::vector<Element>& elements, const Use& use) {
    for (Element& element : elements) {
        for (Line& line : element.lines)
            use(line);
        forLines(element.cells, use);
    }
}

} // namespace reading
