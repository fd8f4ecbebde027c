// What nobody can look for: words that a picture shows and that reading has passed over or only guessed.
#include "platform/core/Unicode.h"
#include "toolkit/engine/LLERedaction.h"
#include "toolkit/engine/layout/Rectangles.h"
#include "toolkit/engine/proofing/PageWord.h"
#include "toolkit/engine/proofing/WordList.h"
#include "toolkit/kernel/UnreadLetters.h"

#include <algorithm>

using namespace store;

namespace engine {
namespace {

struct PrintedWord {
    RECT place{}; // of its part on one line
    int doubt = 0;
    bool isDoubtful = false; // nobody can look for it
    bool isGuess = false;    // perhaps of what a pen has run through
};

// How much doubt there is about a word. Rare names in clear print are read rightly, with some.
constexpr int someDoubt = 12, muchDoubt = 40;

// The letters' own. What a person has typed or confirmed is right.
int averageDoubt(Letters word) {
    ptrdiff_t doubt = 0;
    for (const LLELetter& letter : word) {
        if (letter.flags & (LETTER_IGNORED | LETTER_TYPED | LETTER_TRAINED | LETTER_REDACTED))
            return 0;
        doubt += letter.doubt();
    }
    return int(doubt / std::ssize(word));
}

// Only where most letters are doubtful.
int doubtOf(Letters word) {
    const auto doubtful = std::ranges::count_if(
        word, [](const LLELetter& letter) { return (letter.flags & LETTER_SUSPECTWORD) != 0; });
    return 2 * doubtful > std::ssize(word) ? averageDoubt(word) : 0;
}

bool mayBeAddress(const std::u16string& word) { // or a part of one
    return isAddress(word) || word.find(u'.') != word.npos;
}

bool isWordOfNoDictionary(Letters word, int doubt) {
    constexpr ptrdiff_t leastLetters = 4;
    const std::u16string core = WordParts(spellingOf(word)).core;
    return (doubt >= muchDoubt || !mayBeAddress(core)) &&
           std::ranges::count_if(
               core, [](char16_t unit) { return platform::isLetter(unit) || unit == LLE_REJECTED; }) >=
               leastLetters &&
           !WordList({}).isListed(core, LLEFormatOf(word.front().format).character.language);
}

// Whether the letters stand apart. What a pen has struck out or written hangs together.
bool isClearPrint(const RECT& word, const std::vector<RECT>& pieces) {
    return !pieces.empty() && std::ranges::none_of(pieces, [&](const RECT& piece) {
        RECT both;
        return IntersectRect(&both, &piece, &word) && 3 * widthOf(both) > 4 * heightOf(word) &&
               2 * heightOf(both) > heightOf(word);
    });
}

// `pieces` are those of the ink, as far as they are known.
std::vector<PrintedWord> printedWords(const PageText& text, const std::vector<RECT>& pieces = {}) {
    const PageTree tree(text);
    std::vector<PrintedWord> words;
    for (const ParagraphPlace& place : tree.paragraphs())
        for (const LLERange range : wordsOf(place.paragraph->letters, WordKind::Recognised)) {
            const Letters letters = lettersOf(place.paragraph->letters, range);
            const int doubt = doubtOf(letters);
            const bool isGuess = averageDoubt(letters) >= someDoubt;
            const bool isUnsure = doubt >= someDoubt && isWordOfNoDictionary(letters, doubt);
            RECT part{};
            const auto add = [&] {
                if (!IsRectEmpty(&part))
                    words.push_back({part, doubt,
                                     isUnsure && (doubt >= muchDoubt || !isClearPrint(part, pieces)),
                                     isGuess});
            };
            for (const LLELetter& letter : letters) {
                if (!letter.hasInk())
                    continue;
                if (!IsRectEmpty(&part) && !isOnLineOf(letter.place, part)) { // the word is divided
                    add();
                    part = {};
                }
                UnionRect(&part, &part, &letter.place);
            }
            add();
        }
    return words;
}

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

// Whether as many letters as a name has stand close to it on one baseline. A pen writes less evenly.
bool isInWord(const RECT& letter, const std::vector<RECT>& letters) {
    constexpr ptrdiff_t leastLetters = 5;
    const int height = heightOf(letter);
    return std::ranges::count_if(letters, [&](const RECT& other) {
               return 10 * std::abs(other.bottom - letter.bottom) <= height &&
                      std::abs(other.left - letter.left) < 3 * height && 3 * heightOf(other) > 2 * height &&
                      2 * heightOf(other) < 3 * height;
           }) >= leastLetters;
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

// Where print and paper are nearly as dark, reading passes over whole lines, and their letters hang together.
// On scans that were read as a whole, up to 4 % of the pieces as high as letters belonged to no word.
bool lacksManyLetters(const std::vector<RECT>& pieces, const std::vector<PrintedWord>& known,
                      const std::vector<PrintedWord>& seen) {
    constexpr ptrdiff_t fewest = 15;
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
    ptrdiff_t letters = 0, unread = 0;
    for (const RECT& piece : pieces)
        if (2 * heightOf(piece) >= *middle && heightOf(piece) <= 2 * *middle) {
            ++letters;
            unread += !isRead(piece, known, LLE_DOUBT_MOST) && !isRead(piece, seen, someDoubt);
        }
    return unread >= fewest && 12 * unread > letters;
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
                           const Picture& picture, const std::vector<RECT>& others) {
    constexpr size_t fewestOfStamp = 3; // of a name
    if (letters.touched.size() > 1 || letters.slanting.size() >= fewestOfStamp)
        return true;
    const Pixels ink = picture.blackWhite()->pixels();
    const auto wordsOn = [&](const PageText& page) {
        return wordsBesideStaffs(page, letters.pieces, picture, ink);
    };
    const std::vector<PrintedWord> known = wordsOn(text),
                                   seen = shown ? wordsOn(*shown) : std::vector<PrintedWord>();
    const std::vector<PrintedWord>& latest = shown ? seen : known;
    const WordsThatStay staying(others);
    const auto isKnown = [&](const RECT& place) {
        return std::ranges::any_of(
            known, [&](const PrintedWord& word) { return platform::overlap(word.place, place); });
    };
    const auto isUnreadable = [&](const PrintedWord& word) {
        return word.isDoubtful && !isRead(word.place, known) &&
               !staying.explain(word.place, known, letters.pieces) &&
               (isKnown(word.place) || isInLine(word.place, known)) && !touchesBar(word.place, picture, ink);
    };
    // Of a page that lies on its side, reading makes single signs.
    const auto doubtful =
        std::ranges::count_if(known, [](const PrintedWord& word) { return word.doubt >= someDoubt; });
    if (std::ranges::any_of(latest, isUnreadable) || 2 * doubtful > std::ssize(known) ||
        !linesWithoutWords(letters.lightLines, seen).empty() || lacksManyLetters(letters.pieces, known, seen))
        return true;
    std::vector<RECT> unread = letters.all;
    std::erase_if(unread, [&](const RECT& letter) {
        return isRead(letter, seen) || staying.cover(letter) || isOnStaff(letter, picture, ink);
    });
    return std::ranges::any_of(unread, [&](const RECT& letter) {
        return (isInLine(letter, known) && !isLoneLetter(letter, letters.all, latest)) ||
               isInWord(letter, unread);
    });
}
