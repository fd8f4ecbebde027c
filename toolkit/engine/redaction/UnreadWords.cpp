// What nobody can look for: words that a picture shows and that reading has passed over or only guessed.
#include "toolkit/engine/LLERedaction.h"
#include "toolkit/engine/layout/Rectangles.h"
#include "toolkit/engine/redaction/FalseLetters.h"
#include "toolkit/engine/redaction/WordsThatStay.h"
#include "toolkit/engine/tree/PageTree.h"
#include "toolkit/kernel/UnreadLetters.h"
#include "toolkit/support/Median.h"

#include <algorithm>

using namespace store;

namespace engine {
namespace {

// Without the notes that were read as letters.
std::vector<PrintedWord> wordsBesideStaffs(const PageText& text, const std::vector<RECT>& pieces,
                                           const Picture& picture, const Pixels& ink) {
    // Only doubtful words are tested against the staff. One that was read with little doubt stays,
    // even if it stands on one.
    std::vector<PrintedWord> words = printedWords(text, pieces);
    std::erase_if(words, [&](const PrintedWord& word) {
        return word.doubt >= someDoubt && isOnStaff(word.place, picture, ink);
    });
    return words;
}

bool standBeside(const RECT& one, const RECT& other) {
    // The higher of the two sets the limit: with heights of 200 and 240, the gap must be below
    // 240.
    return gapAcross(one, other) < std::max(heightOf(one), heightOf(other)) && isOnLineOf(one, other);
}

// The lines that have room for more words than these.
std::vector<RECT> linesWithoutWords(std::vector<RECT> lines, const std::vector<PrintedWord>& words) {
    constexpr int shortWord = 2; // times the line's height, which has room for accents
    std::erase_if(lines, [&](const RECT& line) {
        const int blank = heightOf(line) / 4; // behind a word
        int room = widthOf(line);
        // Doubtful words take up no room, so a line that was merely guessed still counts as one
        // without words.
        for (const PrintedWord& word : words)
            if (!word.isDoubtful && isOnLineOf(line, word.place) && platform::overlap(word.place, line))
                room -= widthOf(platform::common(word.place, line)) + blank;
        return room < shortWord * heightOf(line);
    });
    return lines;
}

// Whether a word that was surely read takes up most of the place.
bool isRead(const RECT& place, const std::vector<PrintedWord>& words) {
    return std::ranges::any_of(words, [&](const PrintedWord& word) {
        // Width decides, together with standing on the same line; how much of the height is
        // covered doesn't matter.
        return !word.isDoubtful && 2 * widthOf(platform::common(word.place, place)) > widthOf(place) &&
               isOnLineOf(place, word.place);
    });
}

// Where print and paper are nearly as dark, reading passes over whole lines, and their letters hang together.
// On scans that were read as a whole, up to 4 % of the pieces as high as letters belonged to no word.
bool lacksManyLetters(const std::vector<RECT>& pieces, const std::vector<PrintedWord>& known,
                      const std::vector<PrintedWord>& seen) {
    constexpr size_t fewest = 15;
    // The words give the usual height of letters on this page. Without any there is no measure,
    // and the answer is no.
    const std::vector<PrintedWord>& measured = known.empty() ? seen : known; // nothing may stand in the zones
    if (measured.empty())
        return false;
    std::vector<int> heights;
    for (const PrintedWord& word : measured)
        heights.push_back(heightOf(word.place));
    const int usual = toolkit::median(heights);
    const auto isIn = [](const RECT& piece, const std::vector<PrintedWord>& words, int mostDoubt) {
        return std::ranges::any_of(words, [&](const PrintedWord& word) {
            return word.doubt <= mostDoubt &&
                   2 * platform::areaOf(platform::common(word.place, piece)) > platform::areaOf(piece);
        });
    };
    std::vector<RECT> letters, unread;
    // Specks and large shapes would distort the share: with a usual height of 200, pieces from 100
    // to 400 count.
    for (const RECT& piece : pieces)
        if (2 * heightOf(piece) >= usual && heightOf(piece) <= 2 * usual) {
            letters.push_back(piece);
            // The first reading counts up to LLE_DOUBT_MOST, the second only up to someDoubt. A
            // piece must be missing from both.
            if (!isIn(piece, known, LLE_DOUBT_MOST) && !isIn(piece, seen, someDoubt))
                unread.push_back(piece);
        }
    // More than a twelfth must be unread, about twice the share named above: 15 of 179 pieces are
    // enough, 15 of 180 are not. The pieces must also pass arePrint.
    return unread.size() >= fewest && 12 * unread.size() > letters.size() && arePrint(unread, letters);
}

// A signature or a logo stands by itself, and on photographs a reader sees words that aren't there.
bool isInLine(const RECT& place, const std::vector<PrintedWord>& words) {
    // Next to a word 200 high, a place must be more than 100 and less than 600 high to count as
    // part of its line.
    return std::ranges::any_of(words, [&](const PrintedWord& word) {
        return word.doubt < muchDoubt && standBeside(place, word.place) &&
               heightOf(place) < 3 * heightOf(word.place) && 2 * heightOf(place) > heightOf(word.place);
    });
}

// Reading may place a word a letter short, or pass over an "a". Between two words there is no room for more.
bool isLoneLetter(const RECT& letter, const std::vector<RECT>& letters,
                  const std::vector<PrintedWord>& words) {
    const int height = heightOf(letter);
    const auto isBeside = [&](const RECT& other) { return standBeside(letter, other); }; // also itself
    const auto hasWord = [&](const auto& isNear) {
        return std::ranges::any_of(words, [&](const PrintedWord& word) {
            return !word.isDoubtful && isOnLineOf(letter, word.place) && isNear(word.place);
        });
    };
    // Either a word stands closer than a third of the letter's height, or the letter is shut in
    // between two words, each less than one height away.
    const auto touchesIt = [&](const RECT& word) { return 3 * gapAcross(letter, word) < height; };
    const auto endsBefore = [&](const RECT& word) {
        return word.right <= letter.left && letter.left - word.right < height;
    };
    const auto beginsBehind = [&](const RECT& word) {
        return word.left >= letter.right && word.left - letter.right < height;
    };
    // The count of 1 is the letter itself, so it has to be one of `letters`.
    return std::ranges::count_if(letters, isBeside) == 1 &&
           (hasWord(touchesIt) || (hasWord(endsBefore) && hasWord(beginsBehind)));
}

// Lines are taken for level. On a page that lies on its side, they run up or down.
bool liesOnItsSide(const PageText& text) {
    const PageTree tree(text);
    int64_t level = 0, others = 0; // letters
    // Letters are counted, not paragraphs, so a few turned captions don't outweigh the text. A tie
    // or an empty page counts as level.
    for (const ParagraphPlace& place : tree.paragraphs())
        (place.box->direction == LLE_DIRECTION_HORIZONTAL ? level : others) += place.length();
    return others > level;
}

UnreadLetters turned(UnreadLetters letters, const Turn& turn) {
    // Each list of places has to be named here. One left out would keep its old coordinates and no
    // longer fit the turned picture.
    for (std::vector<RECT>* places : {&letters.all, &letters.lightLines, &letters.pieces, &letters.touched,
                                      &letters.strokes, &letters.slanting})
        for (RECT& place : *places)
            place = turn.of(place);
    return letters;
}

// What neither reading of a redacted page surely has.
class UnreadPlaces {
public:
    UnreadPlaces(const PageText& text, const PageText* shown, const UnreadLetters& letters,
                 const Picture& picture, const std::vector<RECT>& others, const LLEOtherWordAt& otherWordAt)
        : letters(letters), picture(picture), ink(picture.blackWhite()->pixels()), staying(others),
          otherWordAt(otherWordAt), known(wordsOn(text)) {
        // Without a second reading `seen` stays empty, and tests against it then take nothing as
        // read.
        if (shown)
            seen = wordsOn(*shown);
        latest = shown ? seen : known;
        // Doubt is lifted where the words that stay explain the place. `known` and `seen` keep
        // their doubts, which the shares in areMostOfThePage need.
        for (PrintedWord& word : latest)
            word.isDoubtful = word.isDoubtful && !staying.explain(word.place, known, letters.pieces);
    }

    bool haveAny() {
        // The first test needs no further reading. The others may call otherWordAt, so they come
        // later, and each stops at the first place that may hold a name.
        return areMostOfThePage() || haveNameUnderPen() || haveNameAmongGuesses() || haveNameAmongLetters();
    }
    bool haveNameAmongLetters() {
        std::vector<RECT> unread = letters.all;
        // What remains belongs to no word surely read the second time, to nothing that stays and
        // to no staff.
        std::erase_if(unread, [&](const RECT& letter) {
            return isRead(letter, seen) || staying.cover(letter) || isOnStaff(letter, picture, ink);
        });
        return std::ranges::any_of(unread, [&](const RECT& letter) {
            // A letter by itself proves little. It must continue a line of known words without
            // being a lone letter, or form a word with other unread ones. mayHoldName comes last,
            // as it may have to ask otherWordAt.
            return ((isInLine(letter, known) && !isLoneLetter(letter, letters.all, latest)) ||
                    isInWord(letter, unread)) &&
                   mayHoldName(letter);
        });
    }

private:
    bool areMostOfThePage() const {
        // Of a page that lies on its side, reading makes single signs.
        const auto doubtful =
            std::ranges::count_if(known, [](const PrintedWord& word) { return word.doubt >= someDoubt; });
        // More than half of the words must be doubtful: 6 of 10 are enough, 5 are not. A page
        // without words passes this test, and the light lines and pieces decide.
        return 2 * doubtful > std::ssize(known) || !linesWithoutWords(letters.lightLines, seen).empty() ||
               lacksManyLetters(letters.pieces, known, seen);
    }
    bool haveNameUnderPen() {
        // One touched letter alone is not taken for a name under a pen.
        return letters.touched.size() > 1 &&
               std::ranges::any_of(letters.touched, [&](const RECT& letter) { return mayHoldName(letter); });
    }
    bool haveNameAmongGuesses() {
        const auto isKnown = [&](const RECT& place) {
            return std::ranges::any_of(
                known, [&](const PrintedWord& word) { return platform::overlap(word.place, place); });
        };
        // A doubtful word counts if the first reading didn't surely have it, but had something
        // there or in the same line. Words that touch a bar are left out.
        return std::ranges::any_of(latest, [&](const PrintedWord& word) {
            return word.isDoubtful && !isRead(word.place, known) &&
                   (isKnown(word.place) || isInLine(word.place, known)) &&
                   !touchesBar(word.place, picture, ink) &&
                   mayHoldName(grown(word.place, 0, -heightOf(word.place) / 6)); // as high as its letters
        });
    }
    std::vector<PrintedWord> wordsOn(const PageText& text) const {
        return wordsBesideStaffs(text, letters.pieces, picture, ink);
    }

    // True unless otherWordAt recognises another word there. Such words are remembered, so that
    // the remaining letters of the same word needn't be asked about again; that is why this method
    // changes the object.
    bool mayHoldName(const RECT& place) {
        const auto holdsIt = [&](const RECT& other) {
            return 2 * platform::areaOf(platform::common(other, place)) > platform::areaOf(place);
        };
        if (std::ranges::any_of(otherWords, holdsIt))
            return false;
        const RECT word = otherWordAt(place, wordAround(place));
        // An empty rectangle means that no other word was found, so the place stays under
        // suspicion.
        if (!IsRectEmpty(&word))
            otherWords.push_back(word);
        return IsRectEmpty(&word);
    }

    // The ink beside the place, up to blank paper or to words that were read. One that stands close may be a
    // part of the same word.
    RECT wordAround(const RECT& place) const {
        std::vector<RECT> read;
        for (const PrintedWord& word : latest)
            if (!word.isDoubtful && isOnLineOf(place, word.place))
                read.push_back(picture.inPixels(word.place));
        const RECT at = picture.inPixels(place);
        // endOfWord gives the last column that belongs to the word, hence the 1 added on the
        // right, where a rectangle ends one behind.
        RECT word = picture.inTwips({endOfWord(at, read, -1), at.top, endOfWord(at, read, 1) + 1, at.bottom});
        UnionRect(&word, &word, &place);
        // A copy, since `word` grows in the loop. Compared with the growing one, pieces of the
        // lines above and below could be drawn in, one after the other.
        const RECT line = word;
        for (const RECT& piece : letters.pieces)
            if (platform::overlap(piece, line) && heightOf(piece) < 2 * heightOf(place)) {
                word.top = std::min(word.top, piece.top);
                word.bottom = std::max(word.bottom, piece.bottom);
            }
        return word;
    }
    int endOfWord(const RECT& place, const std::vector<RECT>& read, int step) const {
        const int height = heightOf(place);
        int end = step < 0 ? place.left : place.right - 1;
        // Goes on until more than one height of blank columns lies behind the last ink. `end`
        // moves with each find, so the distance is measured anew from there.
        for (int x = end; std::abs(x - end) <= height; x += step) {
            const auto isThere = [&](const RECT& word) { return word.left <= x && x < word.right; };
            if (const auto word = std::ranges::find_if(read, isThere); word != read.end()) {
                // With a height of 30, a read word 10 columns away is taken in and one 11 away
                // ends the search before it.
                if (3 * std::abs(x - end) > height)
                    break;
                // Jumps to the far edge of the word, so that the search goes on behind it.
                x = end = step < 0 ? word->left : word->right - 1;
            } else if (ink.countInk({x, place.top, x + 1, place.bottom}) > 0) {
                end = x;
            }
        }
        return end;
    }

    const UnreadLetters& letters;
    const Picture& picture;
    const Pixels ink;
    const WordsThatStay staying;
    const LLEOtherWordAt& otherWordAt;
    // Has to be declared after the letters, the picture and the ink, for its initialiser calls
    // wordsOn, which uses all three.
    const std::vector<PrintedWord> known;  // from the text
    std::vector<PrintedWord> seen, latest; // by the second reading, if there was one; by the last one
    std::vector<RECT> otherWords;
};

} // namespace
} // namespace engine

using namespace engine;

UnreadLetters LLEFindUnreadLetters(const PageText& text, const Picture& picture) {
    const std::vector<PrintedWord> words = printedWords(text);
    std::vector<RECT> read, guessed;
    // Guessed words are handed over apart from those that were read, so that their letters can be
    // judged differently.
    for (const PrintedWord& word : words)
        (word.isGuess ? guessed : read).push_back(word.place);
    UnreadLetters letters = KernelFindUnreadLetters(picture, read, guessed);
    letters.lightLines = linesWithoutWords(std::move(letters.lightLines), words);
    return letters;
}

bool LLELacksWords(const PageText& text, const UnreadLetters& found) {
    constexpr ptrdiff_t leastLetters = 3;
    // Only heights, gaps and lines are compared below, which don't depend on where the turned page
    // begins, so no size is given for the turn.
    const UnreadLetters letters = liesOnItsSide(text) ? turned(found, Turn::quarters(1, false, {})) : found;
    const PageTree tree(text);
    const auto isPicture = [](const NodePlace& place) { return place.node->kind == LayoutKind::Picture; };
    return std::ranges::any_of(tree.nodes(), isPicture) || !letters.lightLines.empty() ||
           !letters.touched.empty() || !letters.slanting.empty() ||
           std::ranges::any_of(letters.all, [&](const RECT& letter) {
               // The letter counts itself, so two neighbours of similar height are enough. A lone
               // speck or a pair doesn't make a word.
               return std::ranges::count_if(letters.all, [&](const RECT& other) {
                          return standBeside(letter, other) && heightOf(other) < 3 * heightOf(letter) &&
                                 heightOf(letter) < 3 * heightOf(other);
                      }) >= leastLetters;
           });
}

bool LLEHasUnreadableWords(const PageText& text, const PageText* shown, const UnreadLetters& letters,
                           const Picture& picture, const std::vector<RECT>& others,
                           const LLEOtherWordAt& otherWordAt) {
    constexpr size_t fewestOfStamp = 3; // of a name
    // So many slanting letters settle it before any word is compared or otherWordAt is called.
    if (letters.slanting.size() >= fewestOfStamp)
        return true;
    if (UnreadPlaces(text, shown, letters, picture, others, otherWordAt).haveAny())
        return true;
    if (!liesOnItsSide(text))
        return false;
    // The first pass took the lines for level. On a page that lies on its side, everything is
    // turned by a quarter and the letters are tried again; `back` leads from there to the caller's
    // coordinates.
    const Turn turn = Turn::quarters(1, false, picture.sizeInTwips()), back = turn.reversed();
    const auto level = [&](const PageText* page) {
        return page ? turn.of(std::make_shared<PageText>(*page)) : nullptr;
    };
    const TextRef levelText = level(&text), levelShown = level(shown);
    const UnreadLetters levelLetters = turned(letters, turn);
    const auto levelPicture = picture.turned(1, false);
    // The picture must be turned the same way as the places, or the ink would be looked for beside
    // them.
    std::vector<RECT> levelOthers;
    for (const RECT& place : others)
        levelOthers.push_back(turn.of(place));
    // The caller's function knows the page as it lies, so places are turned back for it and its
    // answer is turned again. An empty answer is passed on untouched, because mayHoldName asks
    // just for that.
    const LLEOtherWordAt otherLevelWordAt = [&](const RECT& place, const RECT& around) {
        const RECT word = otherWordAt(back.of(place), back.of(around));
        return IsRectEmpty(&word) ? word : turn.of(word);
    };
    // Only single letters are tried here; the shares, pen strokes and guesses were weighed in the
    // first pass. The turned copies are locals that the object refers to, so they must live until
    // it has answered.
    return UnreadPlaces(*levelText, levelShown.get(), levelLetters, *levelPicture, levelOthers,
                        otherLevelWordAt)
        .haveNameAmongLetters();
}
