/*
 * Builds words and lines from the single letters found in the ink, then measures how lines below
 * each other end, align and follow on. The constructor does the building in a fixed order: the
 * median letter height comes first, as later limits are multiples of it, then words, lines and
 * justified columns. The remaining public methods only read this state. They take a side as a list
 * of lines from the top and mostly answer by medians or by shares of lines, so that a single odd
 * line seldom decides.
 */
#include "toolkit/kernel/reading/sides/SheetLines.h"

#include "toolkit/kernel/reading/ink/Median.h"
#include "toolkit/kernel/reading/ink/Orientation.h"

namespace reading {

SheetLines::SheetLines(const Pixels& ink, int dpi)
    : ink(ink), letters(lettersOn(ink, lowestLetter(dpi) / 2, highestPrint(dpi))) {
    // piecesWithGaps measures a blank from the right edge of a piece to the next letter, so the
    // letters must come from the left.
    std::ranges::sort(letters, {}, &RECT::left);
    std::vector<int> heights;
    std::ranges::transform(letters, std::back_inserter(heights), heightOf);
    height = median(std::move(heights));
    // With a height of 20, letters less than 8 apart make a word, and below, those less than 30
    // apart a line.
    words = piecesWithGaps(2 * height / 5);
    addLargePrint(highestPrint(dpi) + 1);
    joinTitles();
    // Built from the letters again, not from the words, so the large print added above is in no
    // line.
    lines = piecesWithGaps(narrowest());
    // Dashes and rows of dots are no lines. At a height of 21, pieces of 13 are dropped and those
    // of 14 stay.
    std::erase_if(lines, [&](const Piece& line) { return 3 * heightOf(line.box) < 2 * height; });
    constexpr size_t fewLetters = 500; // may not have been straightened
    const double slant = letters.size() < fewLetters ? straighteningAngleOfList(ink, dpi) : 0;
    // On a slanting sheet the bases of one row differ more the farther apart its pieces stand. The
    // depths count from the base and stay right.
    for (Piece& line : lines)
        line.base += int(slant * centreOf(line.box).x);
    // Columns are found by their whole lines first, as joining needs their edges to tell which
    // parts make up a line.
    findJustifiedColumns();
    for (const RECT& column : justifiedColumns)
        joinLinesOf(column);
}

RECT SheetLines::titleIn(const RECT& region) const {
    Pieces tall;
    std::ranges::copy_if(words, std::back_inserter(tall),
                         [&](const Piece& word) { return isIn(word.box, region) && isTitle(word); });
    // Without a title this is the end, which is not read, as the loop below then has nothing to go
    // through.
    const auto first = std::ranges::min_element(tall, {}, topOf);
    RECT title{};
    for (const Piece& word : tall)
        if (areLevel(word.box, first->box))
            title = united(title, word.box);
    return title;
}

bool SheetLines::isClose(const Piece& above, const Piece& below) const {
    // At a height of 20 a blank of 49 is close and one of 50 isn't.
    return 2 * (below.box.top - above.box.bottom) < 5 * height;
}

bool SheetLines::standApart(const Piece& above, const Piece& below) const {
    // At a height of 20 this takes more than 24, so lines can stand apart and still be close.
    return 5 * (below.box.top - above.box.bottom) > 6 * height;
}

bool SheetLines::isStacked(const Pieces& side) const {
    size_t close = 0;
    for (size_t i = 0; i < side.size(); ++i)
        close += (i > 0 && isClose(side[i - 1], side[i])) ||
                 (i + 1 < side.size() && isClose(side[i], side[i + 1]));
    // Two thirds are enough, so a heading or a stray line does no harm. An empty side passes.
    return 3 * close >= 2 * side.size();
}

bool SheetLines::goesOn(const Pieces& side, size_t i) const {
    const RECT& line = side[i].box;
    // The last line never goes on. This comes first because the next line is read below.
    if (i + 1 == side.size() || !isClose(side[i], side[i + 1]))
        return false;
    // With a height of 20 and a next word of 60, less than 80 may be left free at the right. When
    // no first word is found its width is 0, and only less than 20 may be.
    return isFull(line) || (widthOf(line) > 18 * height &&
                            boundsOf(side).right - line.right < firstWordOf(side[i + 1].box) + height);
}

bool SheetLines::runsOn(const Pieces& side) const {
    size_t full = 0, followed = 0;
    for (size_t i = 0; i < side.size(); ++i) {
        full += goesOn(side, i);
        followed += i > 0 && goesOn(side, i - 1) && goesOn(side, i);
    }
    // Three lines in a row that go on give two followed ones. They suffice for a side of 7 lines,
    // as 15 >= 14, but not for one of 8.
    return followed >= 2 && 5 * full >= 2 * side.size();
}

bool SheetLines::runsOnBeside(const Pieces& text, const Pieces& labels) const {
    size_t within = 0;
    for (size_t i = 1; i < text.size(); ++i)
        within += isWithinEntry(text, i - 1) && std::ranges::any_of(labels, [&](const Piece& label) {
                      return areLevel(label.box, text[i].box);
                  });
    // Labels that start paragraphs aren't counted, as the line above them doesn't go on closely.
    // Of 8 labels, 2 within paragraphs are enough.
    return 4 * within >= labels.size();
}

int SheetLines::widthOfMost(const Pieces& side) {
    std::vector<int> widths;
    for (const Piece& line : side)
        widths.push_back(widthOf(line.box));
    return median(std::move(widths));
}

int SheetLines::usualBlank(const Pieces& text) const {
    std::vector<int> blanks;
    for (const Piece& line : text) {
        const WordsOfLine own = wordsOf(line.box);
        // Blanks of all lines are put together, so long lines weigh more, and the median passes
        // over single wide ones.
        for (size_t i = 1; i < own.size(); ++i)
            blanks.push_back(own[i].left - own[i - 1].right);
    }
    return median(std::move(blanks));
}

bool SheetLines::areFlush(const Pieces& side, LONG RECT::*edge) const {
    std::vector<LONG> edges;
    for (const Piece& line : side)
        edges.push_back(line.box.*edge);
    // Measured from the median edge and not the outermost, so up to a quarter of the lines may end
    // elsewhere.
    const auto isFlush = [&, middle = median(edges)](LONG other) { return areFlush(other, middle); };
    return 4 * std::ranges::count_if(edges, isFlush) >= 3 * std::ssize(edges);
}

bool SheetLines::areFigures(const Pieces& side) const {
    // The limit on the width keeps out justified paragraphs, whose right edges are flush as well.
    return widthOfMost(side) < 15 * height && areFlush(side, &RECT::right);
}

bool SheetLines::areNumbers(const Pieces& side) const {
    return 4 * std::ranges::count_if(side, [&](const Piece& line) { return isNumber(line); }) >=
           3 * std::ssize(side);
}

bool SheetLines::standAtBeginnings(const Pieces& labels, const Pieces& text) const {
    const auto [first, inner, last, only] = placesOf(labels, text);
    // Entries of one line count as beginnings here, but can't outweigh labels at last lines: first
    // 4, inner 3 and last 1 pass, with last 2 they fail.
    return first + only > 2 && first > 3 * last && first + only >= inner;
}

bool SheetLines::standAtEnds(const Pieces& labels, const Pieces& text) const {
    const auto [first, inner, last, only] = placesOf(labels, text);
    // Entries of one line are left out, since a label beside them is at the beginning as much as
    // at the end.
    return last > 2 && last > 3 * first && last >= inner;
}

size_t SheetLines::countLevel(const Pieces& side, const Pieces& other) const {
    // Counts lines of `side` only, so the order of the arguments matters: two lines level with the
    // same partner count twice, one line with two partners once.
    return size_t(std::ranges::count_if(side, [&](const Piece& line) {
        return std::ranges::any_of(other, [&](const Piece& partner) { return shareBase(line, partner); });
    }));
}

Pieces SheetLines::piecesWithGaps(int widest) const {
    Pieces pieces;
    std::vector<std::vector<RECT>> signs; // of each piece, without the dots on its i's
    for (const RECT& letter : letters) {
        const auto piece = std::ranges::find_if(pieces, [&](const Piece& piece) {
            // Letters that overlap the piece give a negative blank and join it too.
            return letter.left - piece.box.right < widest && areLevel(piece.box, letter);
        });
        // Taken before push_back makes the iterator invalid. For a new piece it is the index it
        // will get, as both lists grow together.
        const auto i = size_t(piece - pieces.begin());
        if (piece == pieces.end()) {
            pieces.push_back({letter, 0});
            signs.emplace_back();
        } else {
            piece->box = united(piece->box, letter);
        }
        if (2 * heightOf(letter) > height)
            addToSigns(signs[i], letter);
    }
    for (size_t i = 0; i < pieces.size(); ++i) { // some letters and many figures reach below
        // A piece of low marks alone, such as a dash, still needs a base, so its whole box serves
        // as its sign.
        if (signs[i].empty())
            signs[i].push_back(pieces[i].box);
        std::ranges::sort(signs[i], {}, &RECT::bottom);
        // Sorted from the highest end, so signs that hang low don't pull the base down. Of 16
        // signs the third counts, which leaves out two that end above the line; below 8 it is the
        // first.
        pieces[i].base = signs[i][signs[i].size() / 8].bottom;
        for (const RECT& sign : signs[i])
            pieces[i].depths.push_back(sign.bottom - pieces[i].base);
    }
    return pieces;
}

void SheetLines::addToSigns(std::vector<RECT>& signs, const RECT& letter) {
    // Signs 20 and 12 wide become one when they overlap by more than 3, a quarter of the narrower.
    if (!signs.empty() &&
        4 * (signs.back().right - letter.left) > std::min(widthOf(signs.back()), widthOf(letter)))
        signs.back() = united(signs.back(), letter);
    else
        signs.push_back(letter);
}

void SheetLines::addLargePrint(int lowest) {
    Pieces large;
    // Collected apart, so that large pieces are compared with the small print and not with each
    // other.
    for (const RECT& piece : lettersOn(ink, lowest, ink.height()))
        if (std::ranges::none_of(words, [&](const Piece& word) { return isIn(word.box, piece); }))
            large.push_back({piece, piece.bottom});
    std::ranges::move(large, std::back_inserter(words));
}

void SheetLines::joinTitles() {
    Pieces joined;
    // From the left, so that a title grows to the right word by word. It keeps the base of its
    // first word.
    std::ranges::sort(words, {}, [](const Piece& word) { return word.box.left; });
    for (Piece& word : words) {
        const auto title =
            std::ranges::find_if(joined, [&](const Piece& left) { return areOneTitle(left, word); });
        if (title != joined.end())
            title->box = united(title->box, word.box);
        else
            joined.push_back(std::move(word));
    }
    words = std::move(joined);
}

bool SheetLines::areOneTitle(const Piece& left, const Piece& right) const {
    const auto [lower, taller] = std::minmax({heightOf(left.box), heightOf(right.box)});
    // Heights of 40 and 60 fit together, as 80 > 60, with a blank of less than 60 between them.
    // One of the two must be a title by itself, or small print would be joined.
    return (isTitle(left) || isTitle(right)) && 2 * lower > taller &&
           right.box.left - left.box.right < taller && areLevel(left.box, right.box);
}

WordsOfLine SheetLines::wordsOf(const RECT& line) const {
    WordsOfLine own;
    for (const Piece& word : words)
        if (isIn(word.box, line))
            own.push_back(word.box);
    std::ranges::sort(own, {}, &RECT::left);
    return own;
}

bool SheetLines::isAsWide(const RECT& line, const RECT& column) const {
    return areFlush(line.left, column.left) && areFlush(line.right, column.right);
}

bool SheetLines::isFull(const RECT& line) const {
    return std::ranges::any_of(justifiedColumns, [&](const RECT& column) {
        return isAsWide(line, column) && overlapDown(line, column);
    });
}

std::vector<std::vector<RECT>> SheetLines::linesOfOneWidth() const {
    const int narrowestColumn = 8 * height, farthest = 20 * height; // past headings and cut lines
    std::vector<std::vector<RECT>> columns;
    Pieces sorted = lines;
    // From the top, so that the last line in a column is the one nearest above.
    std::ranges::sort(sorted, {}, topOf);
    for (const Piece& piece : sorted) {
        const RECT& line = piece.box;
        const auto column = std::ranges::find_if(columns, [&](const std::vector<RECT>& above) {
            // Compared with the first line of the column, so that small shifts from line to line
            // can't add up.
            return isAsWide(line, above.front()) && line.top - above.back().bottom < farthest;
        });
        if (column != columns.end())
            column->push_back(line);
        else if (widthOf(line) >= narrowestColumn)
            columns.push_back({line});
    }
    return columns;
}

// By those of their lines that no blank has cut.
void SheetLines::findJustifiedColumns() {
    for (const std::vector<RECT>& column : linesOfOneWidth()) {
        if (column.size() < fewestJustified)
            continue;
        std::vector<WordsOfLine> wordsOfLines;
        for (const RECT& line : column)
            wordsOfLines.push_back(wordsOf(line));
        const RECT bounds = united(column);
        const auto isLonger = [&](const Piece& line) { // as where some lines of a ragged text end alike
            return overlapDown(line.box, bounds) && areFlush(line.box.left, bounds.left) &&
                   line.box.right > bounds.right + height / 2;
        };
        // Of 12 lines in a column, 2 longer ones beside them are allowed and 3 are not.
        if (areJustified(wordsOfLines, height) &&
            4 * size_t(std::ranges::count_if(lines, isLonger)) < column.size())
            justifiedColumns.push_back(bounds);
    }
}

void SheetLines::joinLinesOf(const RECT& column) {
    const RECT around = grown(column, height);
    // Goes through a copy, since lines is changed on the way.
    for (const Piece& part : Pieces(lines)) {
        const auto isInLine = [&](const Piece& piece) {
            // A piece counts only when it lies wholly inside the column, give or take one height,
            // so lines that run across several columns stay out.
            return areaOf(common(piece.box, around)) == areaOf(piece.box) && areLevel(piece.box, part.box);
        };
        if (!isInLine(part) || isAsWide(part.box, column))
            continue;
        RECT whole{};
        for (const Piece& piece : lines)
            if (isInLine(piece))
                whole = united(whole, piece.box);
        // The parts must fill the column together and have even blanks, or cells of a table would
        // be joined to a line.
        if (!isAsWide(whole, column) || !hasEvenBlanks(wordsOf(whole), height))
            continue;
        const auto first = std::ranges::find_if(lines, isInLine);
        // The lines are ordered from the left, so the leftmost part takes the whole box. It keeps
        // its own base and depths.
        first->box = whole;
        lines.erase(std::remove_if(first + 1, lines.end(), isInLine), lines.end());
    }
}

int SheetLines::firstWordOf(const RECT& line) const {
    const auto word = std::ranges::find_if(words, [&](const Piece& word) {
        return std::abs(word.box.left - line.left) < height / 2 && areLevel(word.box, line);
    });
    return word == words.end() ? 0 : widthOf(word->box);
}

bool SheetLines::isWithinEntry(const Pieces& text, size_t i) const {
    // goesOn is false for the last line, which keeps the next index in range.
    return goesOn(text, i) && !standApart(text[i], text[i + 1]);
}

bool SheetLines::isNumber(const Piece& line) const {
    std::vector<RECT> own;
    std::ranges::copy_if(letters, std::back_inserter(own), [&](const RECT& letter) {
        return isIn(letter, line.box) && 2 * heightOf(letter) > heightOf(line.box);
    });
    int tallest = 0;
    for (const RECT& letter : own)
        tallest = std::max(tallest, heightOf(letter));
    return std::ranges::all_of(own, [&](const RECT& letter) {
        // With a tallest letter of 30, all must end at most 6 below the base and be at least 25
        // tall, except the outermost two. The letters come from the left, so those are the first
        // and last here.
        return 5 * (letter.bottom - line.base) <= tallest &&
               (6 * heightOf(letter) >= 5 * tallest || &letter == &own.front() || &letter == &own.back());
    });
}

SheetLines::Places SheetLines::placesOf(const Pieces& labels, const Pieces& text) const {
    Places places;
    for (size_t i = 0; i < text.size(); ++i)
        if (std::ranges::any_of(labels,
                                [&](const Piece& label) { return areLevel(label.box, text[i].box); })) {
            // Lines of the text are counted, not labels, so two labels beside one line count once.
            // The first line always begins an entry and the last always ends one.
            const bool begins = i == 0 || !isWithinEntry(text, i - 1), ends = !isWithinEntry(text, i);
            ++(begins ? ends ? places.only : places.first : ends ? places.last : places.inner);
        }
    return places;
}

bool SheetLines::standsOn(const Piece& line, int base) const {
    // At a height of 30 a sign may end from 5 above the base to 5 below it, or to 18 below in a
    // piece narrower than 90. A third of the signs is enough.
    const int lowest = widthOf(line.box) < 3 * height ? 3 * height / 5 : height / 6;
    return 3 * std::ranges::count_if(line.depths,
                                     [&](int depth) {
                                         const int below = line.base + depth - base;
                                         return 6 * below >= -height && below <= lowest;
                                     }) >=
           std::ssize(line.depths);
}

bool SheetLines::shareBase(const Piece& one, const Piece& other) const {
    // Near bases settle it. Otherwise the signs of either piece may stand on the base of the
    // other, as when hanging figures have moved one base down.
    return 3 * std::abs(one.base - other.base) <= height || standsOn(one, other.base) ||
           standsOn(other, one.base);
}

} // namespace reading
