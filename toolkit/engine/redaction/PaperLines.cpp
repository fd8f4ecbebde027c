/*
 * Splits the paragraphs into pieces at their line ends, links pieces that lie side by side on
 * paper, and records the linked lines as `parts`. Only lines that begin in a paragraph with a torn
 * line are recorded, so no parts means that nothing is torn. textOf builds a text from the parts,
 * and rangesOf leads a passage of it back to the page. Both rest on the starts that the
 * constructor counts, so a change to what stands between parts must be made in the constructor and
 * in textOf alike.
 */
#include "toolkit/engine/redaction/PaperLines.h"

#include "toolkit/engine/LLEUtils.h"
#include "toolkit/engine/layout/Rectangles.h"
#include "toolkit/engine/tree/Words.h"

#include <algorithm>
#include <utility>

using namespace store;

namespace engine {
namespace {

// What the text has of a line in one place.
struct Piece {
    LLERange range; // without the blanks around it
    // `paragraph` is an index into tree.paragraphs().
    int paragraph, direction;
    RECT first{}, last{}; // its outermost words, turned so that the line runs horizontally
    // These point into the vector from piecesOf, which must not grow or be sorted once join has
    // set them.
    Piece *former = nullptr, *next = nullptr; // on paper

    // Negative where the two overlap.
    int gapTo(const Piece& other) const { return other.first.left - last.right; }
    int heightAt(const Piece& other) const { return std::max(heightOf(last), heightOf(other.first)); }
};

// From the line's end inwards up to a blank. Signs alone don't tell how high the line is.
template <class Iterator>
RECT outermostWord(Iterator letter, Iterator end, int direction) {
    RECT place{};
    for (bool hasLetter = false; letter != end && !(hasLetter && isSpace(letter->unit)); ++letter) {
        if (!isSpace(letter->unit))
            UnionRect(&place, &place, &letter->place);
        hasLetter |= isWordLetter(letter->unit) || isBlackened(*letter);
    }
    LLEUtils::ORIGINALtoHORIZONTAL(direction, place);
    return place;
}

std::vector<Piece> piecesOf(const PageTree& tree) {
    std::vector<Piece> pieces;
    for (const ParagraphPlace& place : tree.paragraphs()) {
        const Letters letters = place.paragraph->letters;
        for (size_t first = 0, end = 0; first < letters.size(); first = end) {
            // `end` passes the letter that ends the line, so the next line starts behind it.
            // Without such a letter the paragraph's end closes the line.
            while (end < letters.size() && !(letters[end++].flags & LETTER_LINEEND))
                ;
            size_t last = end;
            while (first < last && isSpace(letters[first].unit))
                ++first;
            while (first < last && isSpace(letters[last - 1].unit))
                --last;
            const Letters line = letters.subspan(first, last - first);
            const int direction = place.box->direction;
            if (!line.empty())
                pieces.push_back({{place.start + int(first), place.start + int(last)},
                                  int(&place - tree.paragraphs().data()),
                                  direction,
                                  outermostWord(line.begin(), line.end(), direction),
                                  outermostWord(line.rbegin(), line.rend(), direction)});
        }
    }
    return pieces;
}

// A drop cap or heading stands beside lines, but in none.
bool areOnOneLine(const RECT& one, const RECT& other) {
    const auto [lower, higher] = std::minmax({heightOf(one), heightOf(other)});
    return isOnLineOf(one, other) && isOnLineOf(other, one) && higher < 2 * lower;
}

// A small overlap is allowed: at a height of 20, gaps from -9 to 19 pass, and with Gaps::Any wider
// ones too. A piece of one word has the same `first` and `last`, so comparing their left edges
// also keeps it from following itself.
bool mayGoOn(const Piece& piece, const Piece& other, PaperLines::Gaps gaps) {
    const int gap = piece.gapTo(other), height = piece.heightAt(other);
    return piece.direction == other.direction && areOnOneLine(piece.last, other.first) &&
           other.first.left > piece.last.left && 2 * gap > -height &&
           (gap < height || gaps == PaperLines::Gaps::Any);
}

// Links each piece to the nearest one that may follow it. Pointers are sorted, not the pieces,
// because the constructor needs these in the order of the text.
void join(std::vector<Piece>& pieces, PaperLines::Gaps gaps) {
    const auto middleOf = [](const Piece* piece) { return platform::centreOf(piece->first).y; };
    std::vector<Piece*> fromTop;
    for (Piece& piece : pieces)
        fromTop.push_back(&piece);
    std::ranges::sort(fromTop, {}, middleOf);
    for (Piece& piece : pieces) {
        Piece* nearest = nullptr;
        for (auto other = std::ranges::lower_bound(fromTop, piece.last.top, {}, middleOf);
             other != fromTop.end() && middleOf(*other) < piece.last.bottom; ++other)
            if (mayGoOn(piece, **other, gaps) && (!nearest || (*other)->first.left < nearest->first.left))
                nearest = *other;
        // Two pieces may claim the same follower. The one that reaches further right gets it, and
        // at a tie the earlier claim stands. The other then ends its line, so that `former` and
        // `next` keep matching.
        if (!nearest || (nearest->former && nearest->former->last.right >= piece.last.right))
            continue;
        if (nearest->former)
            nearest->former->next = nullptr;
        nearest->former = &piece;
        piece.next = nearest;
    }
}

} // namespace

PaperLines::PaperLines(const PageTree& tree, Gaps gaps) {
    std::vector<Piece> pieces = piecesOf(tree);
    join(pieces, gaps);
    std::vector<bool> areTorn(tree.paragraphs().size());
    for (const Piece& piece : pieces)
        if (!piece.former && piece.next)
            areTorn[size_t(piece.paragraph)] = true;

    // `length` is the position in the new text. A blank or an end of line takes one: after 5
    // letters, a blank and 3 letters, the second part has started at 6 and the next line starts at
    // 10.
    int length = 0, paragraph = -1;
    const Piece* before = nullptr;
    for (const Piece& line : pieces) {
        if (line.former || !areTorn[size_t(line.paragraph)])
            continue;
        // The last part had ended a line and was counted with one position more, which now stands
        // for the paragraph's end.
        if (std::exchange(paragraph, line.paragraph) != line.paragraph && before)
            parts.back().end = End::Paragraph;
        for (const Piece* piece = &line; piece; before = std::exchange(piece, piece->next)) {
            // At a height of 20, a gap below 5 is a tear within a word and gets no blank.
            const bool isWithinWord =
                piece->next && 4 * piece->gapTo(*piece->next) < piece->heightAt(*piece->next);
            const End end = !piece->next ? End::Line : isWithinWord ? End::Nothing : End::Blank;
            // Neighbours in the vector that share a paragraph have nothing but blanks and line
            // ends between them.
            const bool goesOn = before && piece == before + 1 && piece->paragraph == before->paragraph;
            parts.push_back({piece->range, length, end, goesOn});
            length += piece->range.length() + (end != End::Nothing);
        }
    }
    if (before)
        parts.back().end = End::Paragraph;
}

TextRef PaperLines::textOf(const PageTree& tree) const {
    const auto box = std::make_shared<TextNode>(), body = std::make_shared<TextNode>();
    auto paragraph = std::make_shared<Paragraph>();
    for (const Part& part : parts) {
        std::vector<LLELetter>&letters = paragraph->letters, own = tree.letters(part.range);
        // Filling up keeps the starts of later parts right.
        own.resize(size_t(part.range.length())); // a person may have shortened the page meanwhile
        std::ranges::copy(own, std::back_inserter(letters));
        const DWORD lineEnd = part.end == End::Line ? LETTER_LINEEND : 0;
        // A piece that ended a line on the page may go on here.
        letters.back().flags = (letters.back().flags & ~LETTER_LINEEND) | lineEnd;
        if (part.end == End::Paragraph)
            box->paragraphs.push_back(std::exchange(paragraph, std::make_shared<Paragraph>()));
        else if (part.end != End::Nothing)
            letters.push_back({.unit = u' ', .flags = lineEnd, .format = letters.back().format});
    }
    body->kind = LayoutKind::Body;
    body->children = {box};
    const auto text = std::make_shared<PageText>();
    text->body = body;
    return text;
}

// With parts {100, 105} at 0 and {300, 303} at 6, the passage {4, 8} gives {104, 105} and {300,
// 302}. The blank at 5 was added by textOf and has no place on the page.
std::vector<LLERange> PaperLines::rangesOf(LLERange passage) const {
    std::vector<LLERange> ranges;
    auto part = std::ranges::upper_bound(parts, passage.start, {}, &Part::start);
    for (part = part == parts.begin() ? part : part - 1; part != parts.end() && part->start < passage.end;
         ++part) {
        const int toText = part->range.start - part->start;
        const LLERange range{std::max(passage.start + toText, part->range.start),
                             std::min(passage.end + toText, part->range.end)};
        if (range.length() <= 0)
            continue;
        // Extending the range takes in the blanks between both parts, too.
        if (part->goesOn && !ranges.empty())
            ranges.back().end = range.end;
        else
            ranges.push_back(range);
    }
    return ranges;
}

} // namespace engine
