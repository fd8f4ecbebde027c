// One paragraph broken into lines, in twips from the top left corner of its room. It depends on nothing but
// the paragraph and its setting, so it is kept for as long as both stay the same.
#pragma once

#include "toolkit/engine/layout/LetterStyle.h"
#include "toolkit/store/PageText.h"

#include <optional>
#include <string>
#include <vector>

namespace engine {

enum class Wrap {
    AtPageLines,  // where the lines of the scanned page end, however long they are
    AtWidth,      // as a word processor does
    AsPageAllows, // as the scanned page while its lines still fit, else at the width
};

struct ParagraphSetting {
    int width = 0;
    Wrap wrap = Wrap::AtWidth;
    int number = 0;                 // in its list
    std::optional<int> plainFormat; // of all letters; the paragraph's own format is ignored then
    bool showsSoftHyphens = false;
    bool hasMargin = true; // for drop caps and lines that hang out, which otherwise stand in the text
    struct Room {
        int top, left, right;
        bool operator==(const Room&) const = default;
    };
    std::vector<Room> room; // the parts of an irregular shape, top to bottom; empty: the whole width
    bool operator==(const ParagraphSetting&) const = default;
};

struct Line {
    int start = 0, end = 0; // letters, with the blanks that hang behind the last word
    int top = 0, height = 0;
    int baseLine = 0;
    float squeeze = 1; // below 1: condensed to fit
    int hyphen = -1;   // the soft hyphen that is drawn at its end

    int bottom() const { return top + height; }
};

class ParagraphLayout {
public:
    ParagraphLayout(store::ParagraphRef paragraph, ParagraphSetting setting);
    // Without looking at more than the first letter.
    static int estimatedHeight(const store::Paragraph& paragraph, const ParagraphSetting& setting);

    const store::ParagraphRef paragraph;
    const ParagraphSetting setting;

    struct Cell {
        float left = 0, right = 0;
    };
    std::vector<Cell> cells; // one for each letter, and one for the paragraph's end
    std::vector<Line> lines; // at least one
    struct Leader {
        int letter, kind;
    };
    std::vector<Leader> leaders; // of the tabs that have one
    struct Label {
        std::u16string text; // bullet or number; empty outside lists
        float left = 0;
    } label;
    struct DropCap {
        int letters = 0;
        float size = 1; // relative to the letters' own
        int baseLine = 0;
    } dropCap;

    int height = 0;          // with the space before and after
    int spaceBelow = 0;      // of it: what spacing adds below the letters of the last line
    int left = 0, right = 0; // of all cells
    int spill = 0;           // how far ink may reach beyond the lines

    int length() const { return int(paragraph->letters.size()); }
    const LetterStyle& styleAt(int letter) const; // the end has that of the last letter
    int lineIndexOf(int letter) const;
    int lineIndexAt(int y) const; // the nearest
    RECT rectOf(int letter) const;
    RECT rectOf(const Line& line) const; // of its letters; the last line's includes the paragraph's end

    struct Place {
        int letter; // the length: the end of an empty paragraph
        bool after;
    };
    Place placeAt(const Line& line, int x) const; // the nearest one for a caret
    // Before the blank that parts this line from the next, so that what is typed there stays on this one.
    Place endOf(const Line& line) const;
};

} // namespace engine
