/*
 * Finds the labels that stand in a column to the left of paragraphs, and returns them as list
 * marks. Letters are first joined into pieces of lines. A piece with nothing before it and another
 * behind it makes a row, and rows whose labels and texts begin at the same two edges form a group.
 * A group of three or more counts if its texts behave like paragraphs of one column, judged by
 * where lines end and how far apart they are. Both steps build on the pieces being sorted from the
 * top.
 */
#include "toolkit/kernel/reading/parts/RowLabels.h"

#include "toolkit/kernel/reading/ink/Letters.h"
#include "toolkit/kernel/reading/ink/Median.h"

namespace reading {
namespace {

struct Row {
    RECT label, text;
};

// Lines of text, in parts where they have wide gaps. They stand alone when nothing is level with them at the
// left.
class Pieces {
public:
    explicit Pieces(const Cutout& sheet) : letters(sheet), height(letters.height) {
        // Needs the letters from left to right, since the gap has no lower limit: a letter far to
        // the left of a level piece would join it as well.
        for (const RECT& letter : letters.all) {
            const auto goesOn = [&](const RECT& piece) {
                return areLevel(piece, letter) && letter.left - piece.right < 2 * height;
            };
            if (const auto piece = std::ranges::find_if(all, goesOn); piece != all.end())
                *piece = united(*piece, letter);
            else
                all.push_back(letter);
        }
        // Done after joining, so that low letters still count within a line, while what is lower
        // than two thirds of a small letter can't be a piece alone.
        std::erase_if(all, [&](const RECT& piece) { return 3 * heightOf(piece) < 2 * height; });
        std::ranges::sort(all, {}, &RECT::top);
    }

    // Null if nothing is level on that side. The pointers lead into all, which must not change
    // while they are in use.
    const RECT* before(const RECT& piece) const { return nearest(piece, true); }
    const RECT* behind(const RECT& piece) const { return nearest(piece, false); }
    bool areFlush(LONG one, LONG other) const { return 2 * std::abs(one - other) <= height; }

    // A comma hangs so far below the line that it isn't level with it.
    RECT withCommas(const RECT& piece) const {
        RECT whole = piece;
        for (const RECT& sign : letters.between(piece.left, piece.right))
            if (overlapDown(sign, piece))
                whole = united(whole, sign);
        return whole;
    }

    int firstWordOf(const RECT& piece) const {
        LONG end = piece.left;
        for (const RECT& letter : letters.all)
            if (areLevel(letter, piece) && letter.left >= piece.left) {
                // A gap of more than two fifths of the height ends the word: at a height of 20
                // pixels, 8 still belong to it and 9 don't.
                if (5 * (letter.left - end) > 2 * height)
                    break;
                end = std::max(end, letter.right);
            }
        return end - piece.left;
    }

    // Must stay declared before height, which is initialised from it.
    const LineLetters letters;
    const int height;      // of most small letters
    std::vector<RECT> all; // from the top

private:
    const RECT* nearest(const RECT& piece, bool atLeft) const {
        // A piece can't find itself, since its gap to itself is negative.
        const RECT* found = nullptr;
        int least = INT32_MAX;
        for (const RECT& other : all)
            if (const int gap = atLeft ? piece.left - other.right : other.left - piece.right;
                gap >= 0 && gap < least && areLevel(piece, other)) {
                least = gap;
                found = &other;
            }
        return found;
    }
};

// Each begins a paragraph in the column of texts, some of which go on below, and nothing stands behind them.
// The lines of a column of running text stand beside any lines.
bool areLabels(const std::vector<Row>& rows, const Pieces& pieces) {
    const LONG textLeft = rows[0].text.left;
    std::vector<RECT> texts;
    LONG textRight = 0;
    // The column ends at the first gap of six heights or more. As the pieces come from the top,
    // those further down fail the same test.
    for (const RECT& piece : pieces.all)
        if (pieces.areFlush(piece.left, textLeft) && piece.bottom > rows[0].text.top &&
            (texts.empty() || piece.top - texts.back().bottom < 6 * pieces.height)) {
            texts.push_back(piece);
            textRight = std::max(textRight, piece.right);
        }
    const auto hasLabel = [&](const RECT& text) {
        return std::ranges::any_of(rows, [&](const Row& row) { return EqualRect(&row.text, &text); });
    };
    std::vector<int> pitches; // within the texts
    for (size_t i = 1; i < texts.size(); ++i)
        if (!hasLabel(texts[i]))
            pitches.push_back(texts[i].bottom - texts[i - 1].bottom);
    // Without a line that goes on below a labelled one, this may be a plain table. The texts must
    // also be at least as wide as the way from the labels to them.
    if (pitches.empty() || textRight - textLeft < textLeft - rows[0].label.left)
        return false;
    const int pitch = median(pitches);
    // The next line's first word would still have fitted, so the line was ended on purpose. With a
    // right edge at 1000, a height of 20 and a word of 60 pixels, this holds for lines that end
    // before 900.
    const auto endsEarly = [&](const RECT& text, const RECT& next) {
        return text.right + pieces.firstWordOf(next) + 2 * pieces.height < textRight;
    };
    size_t starts = 0, followed = 0;
    for (size_t i = 0; i < texts.size(); ++i)
        if (hasLabel(texts[i])) {
            // A wider pitch also begins a paragraph: where 50 pixels are usual, more than 60.
            starts += i == 0 || endsEarly(texts[i - 1], texts[i]) ||
                      5 * (texts[i].bottom - texts[i - 1].bottom) > 6 * pitch;
            followed += pieces.behind(texts[i]) != nullptr;
        }
    // Rows whose text lies outside the column count here, too, and lower the share of starts. Of
    // three rows all must start a paragraph and none may be followed; of five, four must and one
    // may.
    return 4 * starts >= 3 * rows.size() && 5 * followed <= rows.size();
}

} // namespace

std::vector<ListMark> findRowLabels(const Cutout& sheet) {
    constexpr size_t fewestRows = 3;
    const Pieces pieces(sheet);
    std::vector<std::vector<Row>> groups;
    for (const RECT& label : pieces.all) {
        const RECT* const text = pieces.before(label) ? nullptr : pieces.behind(label);
        if (!text || 3 * heightOf(label) < 2 * heightOf(*text))
            continue;
        // Compared with the group's first row only, so that small shifts from row to row can't add
        // up.
        const auto isLike = [&](const std::vector<Row>& group) {
            return pieces.areFlush(group[0].label.left, label.left) &&
                   pieces.areFlush(group[0].text.left, text->left);
        };
        const auto group = std::ranges::find_if(groups, isLike);
        (group == groups.end() ? groups.emplace_back() : *group).push_back({label, *text});
    }
    std::vector<ListMark> labels;
    for (const std::vector<Row>& rows : groups)
        if (rows.size() >= fewestRows && areLabels(rows, pieces))
            for (const Row& row : rows)
                labels.push_back({pieces.withCommas(row.label), row.text.left, true});
    return labels;
}

} // namespace reading
