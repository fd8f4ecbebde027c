// What nobody can look for: words that a picture shows and that reading has passed over or only guessed.
#include "toolkit/engine/LLERedaction.h"
#include "toolkit/engine/layout/Rectangles.h"
#include "toolkit/engine/redaction/PrintedWords.h"
#include "toolkit/engine/tree/PageTree.h"
#include "toolkit/kernel/UnreadLetters.h"

#include <algorithm>

using namespace store;

namespace engine {
namespace {

// Whether a black bar stands in the word or beside it. Reading makes letters of such bars.
bool touchesBar(const RECT& word, const Picture& picture, const Pixels& ink) {
    const RECT place = picture.inPixels(word);
    const int height = heightOf(place), top = place.top + height / 3, bottom = place.bottom - height / 3;
    int black = 0; // columns in a row
    for (int x = place.left - height / 2; x < place.right + height / 2 && 2 * black < height; ++x)
        black = ink.countInk({x, top, x + 1, bottom}) == bottom - top ? black + 1 : 0;
    return 2 * black >= height;
}

// Whether it stands on the lines of sheet music. Those of forms and tables aren't as close.
bool isOnStaff(const RECT& place, const Picture& picture, const Pixels& ink) {
    constexpr int fewestLines = 4, reach = 400, length = 220; // twips
    const int x = (place.left + place.right) / 2, y = (place.top + place.bottom) / 2;
    const RECT around = picture.inPixels({x - length / 2, y - reach, x + length / 2, y + reach});
    int lines = 0;
    bool wasLine = false;
    for (int row = around.top; row < around.bottom; ++row) {
        const bool isLine =
            10 * ink.countInk({around.left, row, around.right, row + 1}) > 9 * widthOf(around);
        lines += isLine && !wasLine;
        wasLine = isLine;
    }
    return lines >= fewestLines;
}

// Without the notes that were read as letters.
std::vector<PrintedWord> wordsBesideStaffs(const PageText& text, const std::vector<RECT>& pieces,
                                           const Picture& picture, const Pixels& ink) {
    std::vector<PrintedWord> words = printedWords(text, pieces);
    std::erase_if(words, [&](const PrintedWord& word) {
        return word.doubt >= someDoubt && isOnStaff(word.place, picture, ink);
    });
    return words;
}

bool standBeside(const RECT& one, const RECT& other) {
    const int gap = std::max(one.left, other.left) - std::min(one.right, other.right);
    return gap < std::max(heightOf(one), heightOf(other)) && isOnLineOf(one, other);
}

// Whether as many letters as a name has stand close to it on one baseline. A pen writes less evenly, and the
// bars of a barcode are all slim.
bool isInWord(const RECT& letter, const std::vector<RECT>& letters) {
    constexpr int leastLetters = 5;
    const int height = heightOf(letter);
    int count = 0;
    bool areSlim = true;
    for (const RECT& other : letters)
        if (10 * std::abs(other.bottom - letter.bottom) <= height &&
            std::abs(other.left - letter.left) < 3 * height && 3 * heightOf(other) > 2 * height &&
            2 * heightOf(other) < 3 * height) {
            ++count;
            areSlim &= 3 * widthOf(other) < heightOf(other);
        }
    return count >= leastLetters && !areSlim;
}

// The lines that have room for more words than these.
std::vector<RECT> linesWithoutWords(std::vector<RECT> lines, const std::vector<PrintedWord>& words) {
    constexpr int shortWord = 2; // times the line's height, which has room for accents
    std::erase_if(lines, [&](const RECT& line) {
        int room = widthOf(line);
        for (const PrintedWord& word : words)
            if (RECT both;
                !word.isDoubtful && isOnLineOf(line, word.place) && IntersectRect(&both, &word.place, &line))
                room -= widthOf(both) + heightOf(line) / 4; // with the blank behind it
        return room < shortWord * heightOf(line);
    });
    return lines;
}

// Whether a word that was surely read takes up most of the place.
bool isRead(const RECT& place, const std::vector<PrintedWord>& words) {
    return std::ranges::any_of(words, [&](const PrintedWord& word) {
        RECT both;
        return !word.isDoubtful && IntersectRect(&both, &word.place, &place) &&
               2 * widthOf(both) > widthOf(place) && isOnLineOf(place, word.place);
    });
}

// Whether another piece of about that height stands beside it on one baseline.
bool standsOnLine(const RECT& piece, const std::vector<RECT>& pieces) {
    const int height = heightOf(piece);
    return std::ranges::any_of(pieces, [&](const RECT& other) {
        const int gap = std::max(piece.left, other.left) - std::min(piece.right, other.right);
        return std::abs(gap) < height && 10 * std::abs(other.bottom - piece.bottom) <= height &&
               3 * heightOf(other) > 2 * height && 2 * heightOf(other) < 3 * height &&
               !EqualRect(&piece, &other);
    });
}

// Hatched drawings and the grain of wood are no print, which stands on lines, also on a page that lies on its
// side.
bool arePrint(const std::vector<RECT>& pieces, const std::vector<RECT>& letters) {
    const auto standOnLines = [&](const auto& turned) {
        std::vector<RECT> places;
        std::ranges::transform(letters, std::back_inserter(places), turned);
        return 6 * std::ranges::count_if(
                       pieces, [&](const RECT& piece) { return standsOnLine(turned(piece), places); }) >
               std::ssize(pieces);
    };
    return standOnLines([](const RECT& place) { return place; }) || standOnLines([](const RECT& place) {
               return RECT{place.top, place.left, place.bottom, place.right};
           }) ||
           standOnLines([](const RECT& place) {
               return RECT{place.top, -place.right, place.bottom, -place.left};
           });
}

// Where print and paper are nearly as dark, reading passes over whole lines, and their letters hang together.
// On scans that were read as a whole, up to 4 % of the pieces as high as letters belonged to no word.
bool lacksManyLetters(const std::vector<RECT>& pieces, const std::vector<PrintedWord>& known,
                      const std::vector<PrintedWord>& seen) {
    constexpr size_t fewest = 15;
    std::vector<int> heights;
    for (const PrintedWord& word : known)
        heights.push_back(heightOf(word.place));
    if (heights.empty())
        return false;
    const auto middle = heights.begin() + std::ssize(heights) / 2;
    std::ranges::nth_element(heights, middle);
    const auto isRead = [](const RECT& piece, const std::vector<PrintedWord>& words, int mostDoubt) {
        return std::ranges::any_of(words, [&](const PrintedWord& word) {
            return word.doubt <= mostDoubt &&
                   2 * platform::areaOf(platform::common(word.place, piece)) > platform::areaOf(piece);
        });
    };
    std::vector<RECT> letters, unread;
    for (const RECT& piece : pieces)
        if (2 * heightOf(piece) >= *middle && heightOf(piece) <= 2 * *middle) {
            letters.push_back(piece);
            if (!isRead(piece, known, LLE_DOUBT_MOST) && !isRead(piece, seen, someDoubt))
                unread.push_back(piece);
        }
    return unread.size() >= fewest && 12 * unread.size() > letters.size() && arePrint(unread, letters);
}

// A signature or a logo stands by itself, and on photographs a reader sees words that aren't there.
bool isInLine(const RECT& place, const std::vector<PrintedWord>& words) {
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
    return std::ranges::count_if(letters, isBeside) == 1 &&
           (hasWord([&](const RECT& word) {
                return 3 * (std::max(letter.left, word.left) - std::min(letter.right, word.right)) < height;
            }) ||
            (hasWord([&](const RECT& word) {
                 return word.right <= letter.left && letter.left - word.right < height;
             }) &&
             hasWord([&](const RECT& word) {
                 return word.left >= letter.right && word.left - letter.right < height;
             })));
}

// What stands at their places doesn't count.
class WordsThatStay {
public:
    explicit WordsThatStay(std::vector<RECT> places) : fromLeft(std::move(places)) {
        std::ranges::sort(fromLeft, {}, &RECT::left);
    }

    bool cover(const RECT& place) const { return 2 * widthWithin(place) > widthOf(place); }
    // Where a pen has spoilt a word that stands alone, it may hide more, unless it has only ringed it.
    bool explain(const RECT& place, const std::vector<PrintedWord>& words,
                 const std::vector<RECT>& pieces) const {
        return cover(place) && (isAmong(words, place) || isRinged(place, pieces));
    }

private:
    // A ring may have made one word of several.
    int widthWithin(const RECT& place) const {
        int width = 0, end = place.left;
        for (const RECT& word : fromLeft)
            if (const int right = std::min(word.right, place.right);
                right > end && platform::overlap(word, place) && isOnLineOf(place, word)) {
                width += right - std::max(int(word.left), end);
                end = right;
            }
        return width;
    }
    static bool isAmong(const std::vector<PrintedWord>& words, const RECT& place) {
        const RECT around = grown(place, 2 * heightOf(place), 0);
        return std::ranges::any_of(words, [&](const PrintedWord& word) {
            return !word.isDoubtful && !platform::overlap(word.place, place) &&
                   platform::overlap(word.place, around) && isOnLineOf(place, word.place);
        });
    }
    bool isRinged(const RECT& place, const std::vector<RECT>& pieces) const {
        return 3 * widthWithin(place) > 2 * widthOf(place) &&
               std::ranges::none_of(pieces, [&](const RECT& piece) {
                   return platform::overlap(piece, place) && heightOf(piece) > 2 * heightOf(place);
               });
    }

    std::vector<RECT> fromLeft;
};

// What neither reading of a redacted page surely has.
class UnreadPlaces {
public:
    UnreadPlaces(const PageText& text, const PageText* shown, const UnreadLetters& letters,
                 const Picture& picture, const std::vector<RECT>& others, const LLEOtherWordAt& otherWordAt)
        : letters(letters), picture(picture), ink(picture.blackWhite()->pixels()), staying(others),
          otherWordAt(otherWordAt), known(wordsOn(text)) {
        if (shown)
            seen = wordsOn(*shown);
        latest = shown ? seen : known;
        for (PrintedWord& word : latest)
            word.isDoubtful = word.isDoubtful && !staying.explain(word.place, known, letters.pieces);
    }

    bool areMostOfThePage() const {
        // Of a page that lies on its side, reading makes single signs.
        const auto doubtful =
            std::ranges::count_if(known, [](const PrintedWord& word) { return word.doubt >= someDoubt; });
        return 2 * doubtful > std::ssize(known) || !linesWithoutWords(letters.lightLines, seen).empty() ||
               lacksManyLetters(letters.pieces, known, seen);
    }
    bool haveNameUnderPen() {
        return letters.touched.size() > 1 &&
               std::ranges::any_of(letters.touched, [&](const RECT& letter) { return mayHoldName(letter); });
    }
    bool haveNameAmongGuesses() {
        const auto isKnown = [&](const RECT& place) {
            return std::ranges::any_of(
                known, [&](const PrintedWord& word) { return platform::overlap(word.place, place); });
        };
        return std::ranges::any_of(latest, [&](const PrintedWord& word) {
            return word.isDoubtful && !isRead(word.place, known) &&
                   (isKnown(word.place) || isInLine(word.place, known)) &&
                   !touchesBar(word.place, picture, ink) &&
                   mayHoldName(grown(word.place, 0, -heightOf(word.place) / 6)); // as high as its letters
        });
    }
    bool haveNameAmongLetters() {
        std::vector<RECT> unread = letters.all;
        std::erase_if(unread, [&](const RECT& letter) {
            return isRead(letter, seen) || staying.cover(letter) || isOnStaff(letter, picture, ink);
        });
        return std::ranges::any_of(unread, [&](const RECT& letter) {
            return ((isInLine(letter, known) && !isLoneLetter(letter, letters.all, latest)) ||
                    isInWord(letter, unread)) &&
                   mayHoldName(letter);
        });
    }

private:
    std::vector<PrintedWord> wordsOn(const PageText& text) const {
        return wordsBesideStaffs(text, letters.pieces, picture, ink);
    }

    bool mayHoldName(const RECT& place) {
        const auto holdsIt = [&](const RECT& other) {
            return 2 * platform::areaOf(platform::common(other, place)) > platform::areaOf(place);
        };
        if (std::ranges::any_of(otherWords, holdsIt))
            return false;
        const RECT word = otherWordAt(place, wordAround(place));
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
        RECT word = picture.inTwips({endOfWord(at, read, -1), at.top, endOfWord(at, read, 1) + 1, at.bottom});
        UnionRect(&word, &word, &place);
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
        for (int x = end; std::abs(x - end) <= height; x += step) {
            const auto isThere = [&](const RECT& word) { return word.left <= x && x < word.right; };
            if (const auto word = std::ranges::find_if(read, isThere); word != read.end()) {
                if (3 * std::abs(x - end) > height)
                    break;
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
    for (const PrintedWord& word : words)
        (word.isGuess ? guessed : read).push_back(word.place);
    UnreadLetters letters = KernelFindUnreadLetters(picture, read, guessed);
    letters.lightLines = linesWithoutWords(std::move(letters.lightLines), words);
    return letters;
}

bool LLELacksWords(const PageText& text, const UnreadLetters& letters) {
    constexpr ptrdiff_t leastLetters = 3;
    const PageTree tree(text);
    const auto isPicture = [](const NodePlace& place) { return place.node->kind == LayoutKind::Picture; };
    return std::ranges::any_of(tree.nodes(), isPicture) || !letters.lightLines.empty() ||
           !letters.touched.empty() || !letters.slanting.empty() ||
           std::ranges::any_of(letters.all, [&](const RECT& letter) {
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
    if (letters.slanting.size() >= fewestOfStamp)
        return true;
    UnreadPlaces places(text, shown, letters, picture, others, otherWordAt);
    return places.areMostOfThePage() || places.haveNameUnderPen() || places.haveNameAmongGuesses() ||
           places.haveNameAmongLetters();
}
