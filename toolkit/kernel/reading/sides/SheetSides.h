// What the texts on both sides of a white strip are to each other: the rows of a list, texts that only stand
// side by side, or one text with blanks below each other.
#pragma once

#include "toolkit/kernel/reading/sides/SheetStrips.h"

namespace reading {

class SheetSides : public SheetStrips {
public:
    using SheetStrips::SheetStrips;

    enum class Relation { Unclear, Texts, TextAndBox, TextAndList, Rows, Entries };

    // Never TextAndList, which takes a second strip to tell.
    Relation relationOf(const Strip& strip, const RECT& region) const;
    // Whether the other strip parts a list from a text, of which some lines may be level with rows by chance.
    bool standsBesideOther(const Strip& list, const Strip& other, const RECT& region) const;
    // That text flows around. It goes on closely above and below the box, or one of them where the sides are
    // surely apart; across the strip, and further out. Empty without any.
    RECT boxBeside(const Strip& strip, const RECT& region, bool areApart) const;
    // Such as the numbers of a list, or of the rows of a table: its other columns show better where it
    // begins.
    bool isBesideMarks(const Strip& strip) const { return widthOfMost(strip.left) < 3 * height; }
    // Page analysis takes such rows for paragraphs.
    bool hasFullRows(const Strip& strip) const;

private:
    struct Flow { // the lines that run across a strip
        RECT above{}, below{}, all{};
    };
    Flow flowAcross(const RECT& strip, const RECT& region) const;
    RECT boxAmong(const Pieces& side, const Pieces& text, const Flow& flow, bool isAtLeft,
                  const RECT& region) const;
    // Of a text in which blanks stand below each other.
    bool isBlankIn(const Pieces& text, const RECT& strip) const;
    // Behind the entries of a list stand several numbers, or one in nearly each line, or such as end below
    // each other without beginning so. Others may be dates, or count lines and paragraphs.
    bool areAmounts(const Strip& strip, const RECT& region) const;
    bool areWordsAndTexts(const Strip& strip) const;
    // Whether the strip goes on above or below, where a long entry hardly leaves room for it.
    bool isCutByEntry(const Strip& strip, const RECT& region) const;
    // Unlike the heading of a list it shares its height with several lines.
    bool hasTitleBesideLines(const RECT& strip, const RECT& region) const;
};

} // namespace reading
