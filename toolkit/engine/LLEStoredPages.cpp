/*
 * Reads letters, word counts and the details of a single letter straight from stored page text,
 * without a session. Each entry point builds a PageTree of its own from the text and works on
 * that, so asking for the letters of a page one by one builds the tree anew every time. Indexes
 * run through the whole page; the helpers turn them into offsets within a paragraph where its
 * letters are needed.
 */
#include "toolkit/engine/LLEPages.h"

#include "toolkit/engine/tree/PageTree.h"
#include "toolkit/engine/tree/Words.h"

#include <algorithm>

using namespace engine;
using namespace store;

namespace {

int lookOf(const LLELetter& letter) {
    const LLECharFormat& format = LLEFormatOf(letter.format).character;
    // Each condition becomes a bool, so any set bit of a mask counts as true. The looks are
    // independent and add up, except that subscript and superscript are two values of one field
    // and cannot occur together.
    const std::pair<bool, int> looks[] = {{format.style & LLE_STYLE_BOLD, LLE_LOOK_BOLD},
                                          {format.style & LLE_STYLE_ITALIC, LLE_LOOK_ITALIC},
                                          {format.underline, LLE_LOOK_UNDERLINE},
                                          {format.strikeOut, LLE_LOOK_STRIKEOUT},
                                          {format.position == LLE_POSITION_SUBSCRIPT, LLE_LOOK_SUBSCRIPT},
                                          {format.position == LLE_POSITION_SUPERSCRIPT, LLE_LOOK_SUPERSCRIPT},
                                          {format.smallCapitals, LLE_LOOK_SMALLCAPITALS},
                                          {letter.link, LLE_LOOK_LINK},
                                          {letter.flags & LETTER_HIGHLIGHT, LLE_LOOK_HIGHLIGHTMARK},
                                          {letter.flags & LETTER_STRIKEOUT, LLE_LOOK_STRIKEOUTMARK},
                                          {letter.flags & LETTER_REDACTIONMARK, LLE_LOOK_REDACTIONMARK},
                                          {letter.flags & LETTER_REDACTED, LLE_LOOK_REDACTED}};
    int bits = 0;
    for (const auto& [has, bit] : looks)
        bits |= has ? bit : 0;
    return bits;
}

int stateOf(const LLELetter& letter, const ParagraphPlace& place, int offset) {
    // This offset is the paragraph's end, where no letter of its own stands. Leaving here keeps
    // the word search below within the letters.
    if (offset == place.length())
        return LLE_STATE_LINEEND;
    const Letters letters = place.paragraph->letters;
    // White space belongs to no word and gets an empty range, so it has no suspect kinds.
    const LLERange word =
        isSpace(letter.unit) ? LLERange{0, 0} : wordAt(letters, offset, WordKind::Recognised);
    // The kinds are gathered over the whole word, so every letter of it reports the same
    // suspicion. Halving moves the bits down by one place and drops the lowest: 6 becomes 3, and 1
    // becomes 0. White space without a place on the picture does not count as typed.
    return int(suspectKinds(letters.subspan(size_t(word.start), size_t(word.length()))) / 2) |
           (letter.hasPlace() || isSpace(letter.unit) ? 0 : LLE_STATE_TYPED) |
           (letter.flags & LETTER_TRAINED ? LLE_STATE_TRAINED : 0) |
           (letter.flags & LETTER_LINEEND ? LLE_STATE_LINEEND : 0);
}

// A paragraph's end ends a line too; the cells of a row share theirs.
int linesBefore(const PageTree& tree, int position) {
    int lines = 0;
    for (const ParagraphPlace& place : tree.paragraphsIn({0, position})) {
        const auto first = place.paragraph->letters.begin();
        // The last letter is left out because the paragraph's end is counted separately below; a
        // flag on that letter would count the same line twice. Take a paragraph from 0 to 10 with
        // line ends at letters 4 and 9, closed by a newline: position 12 gives 1 for letter 4 and
        // 1 for the paragraph, so 2. The inner maximum keeps the bounds valid for an empty
        // paragraph.
        const int inner = std::clamp(position - place.start, 0, std::max(place.length() - 1, 0));
        lines += int(std::count_if(first, first + inner,
                                   [](const LLELetter& letter) { return letter.flags & LETTER_LINEEND; }));
        // The strict comparison leaves the separator on the line that it ends.
        lines += place.end() < position && place.separator == u'\n';
    }
    return lines;
}

} // namespace

std::vector<LLELetter> LLEGetLetters(const PageText& text) {
    const PageTree tree(text);
    return tree.letters({0, tree.length()});
}

void LLECountText(const PageText& text, int counts[LLE_COUNT_SIZE]) {
    // The counts are set afresh, not added to what the caller had.
    std::fill_n(counts, LLE_COUNT_SIZE, 0);
    const PageTree tree(text);
    for (const ParagraphPlace& place : tree.paragraphs()) {
        const Letters letters = place.paragraph->letters;
        // Words are sought paragraph by paragraph, so none runs across a paragraph's end.
        // Characters are counted through the words, which leaves out the white space between them.
        for (const LLERange range : wordsOf(letters, WordKind::Recognised)) {
            const Letters word = letters.subspan(size_t(range.start), size_t(range.length()));
            ++counts[LLE_COUNT_WORDS];
            // Adds 1 at most, however many kinds of suspicion the word has.
            counts[LLE_COUNT_SUSPECTWORDS] += suspectKinds(word) != 0;
            counts[LLE_COUNT_CHARACTERS] += range.length();
            counts[LLE_COUNT_REJECTED] += int(std::ranges::count(word, LLE_REJECTED, &LLELetter::unit));
        }
    }
}

BOOL LLEGetCharacter(const PageText& text, int index, int info[LLE_INFO_SIZE]) {
    const PageTree tree(text);
    // Nothing is written to `info` for an index outside the text.
    if (index < 0 || index >= tree.length())
        return FALSE;
    const LLELetter letter = tree.letterAt(index);
    const LLECharFormat& format = LLEFormatOf(letter.format).character;
    const ParagraphPlace& place = tree.paragraphAt(index);
    info[LLE_INFO_UNIT] = letter.unit;
    // A letter without a place on the picture reports an all-zero rectangle.
    const RECT onPicture = letter.hasPlace() ? letter.place : RECT{};
    info[LLE_INFO_LEFT] = onPicture.left;
    info[LLE_INFO_TOP] = onPicture.top;
    info[LLE_INFO_RIGHT] = onPicture.right;
    info[LLE_INFO_BOTTOM] = onPicture.bottom;
    info[LLE_INFO_FONTSIZE] = format.size;
    info[LLE_INFO_TEXTCOLOUR] = format.textColour;
    info[LLE_INFO_BACKGROUND] = format.background;
    info[LLE_INFO_FORMAT] = lookOf(letter);
    info[LLE_INFO_STATE] = stateOf(letter, place, index - place.start);
    info[LLE_INFO_CONFIDENCE] = letter.doubt();
    info[LLE_INFO_LANGUAGE] = format.language;
    info[LLE_INFO_LINE] = linesBefore(tree, index);
    info[LLE_INFO_PARAGRAPH] = tree.paragraphIndexAt(index);
    return TRUE;
}
