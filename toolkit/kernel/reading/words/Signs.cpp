/*
 * Corrects signs that are easily taken for one another, in two passes that need different things.
 * The first goes through a single line with its ink at hand and judges shapes, so boxes and font
 * size must be in the pixels of that ink. The second goes through all elements without the ink: it
 * needs the size of each line and the face of each word, and decides by lengths, by what prevails
 * on the page and by known words. A sign that fails the tests stays what it was read as.
 */
#include "toolkit/kernel/reading/words/Signs.h"

#include "platform/core/Text.h"
#include "platform/core/Unicode.h"
#include "toolkit/kernel/reading/ink/Median.h"

#include <algorithm>

namespace reading {
namespace {

// Above a letter, and equally high; an acute is one stroke. The hook of an f or the caron of a "ď" beside it
// may hang over the letter.
bool hasTwoDots(const Pixels& ink, const RECT& letter) {
    const int height = heightOf(letter);
    const RECT around = common(grown(letter, height), ink.bounds());
    RECT own = letter;
    // The copy starts at the corner of the surroundings, so the letter's box has to move along
    // with it.
    OffsetRect(&own, -around.left, -around.top);
    const Pixels part = ink.part(around), clear = part.whitened(blobsOutside(part, {&own, 1}));
    const int row = height / 10;
    if (Strokes(clear, own, own.top + row).count != 2)
        return false;
    std::vector<RECT> pieces = blobsOf(clear.part(own));
    // Keeps the pieces that the row crosses, which leaves out the body of the letter where it is
    // separate. Rows count from the letter's top here.
    std::erase_if(pieces, [&](const RECT& piece) { return piece.top > row || piece.bottom <= row; });
    if (pieces.empty())
        return false;
    // Heights may differ by a quarter of the larger, or by one pixel in small print: 8 and 6 pass,
    // 8 and 5 don't.
    const auto [lowest, highest] = std::ranges::minmax(pieces, {}, heightOf);
    return heightOf(highest) - heightOf(lowest) <= std::max(1, heightOf(highest) / 4);
}

// How much of the ink stays where it was when the sign is turned upside down.
double symmetryOf(const Pixels& ink, const RECT& sign) {
    int kept = 0, all = 0;
    for (int y = sign.top; y < sign.bottom; ++y)
        for (int x = sign.left; x < sign.right; ++x)
            if (ink.isInk(x, y)) {
                ++all;
                // The right and bottom edges are exclusive, hence the 1 that is taken off in the
                // mirrored position.
                kept += ink.isInk(sign.left + sign.right - 1 - x, sign.top + sign.bottom - 1 - y);
            }
    return double(kept) / std::max(all, 1);
}

// Beside its slash a per cent sign has rings, of two strokes each; the 1 and the 2 of a half have one, and
// the 2 has a long foot. Quarters can't be told from each other, and stay what they were read as.
bool isHalf(const Pixels& ink, const RECT& sign) {
    constexpr int lowestJudged = 22; // pixels; in fewer the rings may be closed
    const int height = heightOf(sign);
    if (height < lowestJudged)
        return false;
    // The share of rows, within three tenths of the height, that cross at least three strokes: two
    // of a ring and one of the slash. In a sign 40 high these are the 12 rows from 4 to 15 for the
    // upper ring and from 24 to 35 for the lower.
    const auto shareOfRings = [&](int from) {
        int rings = 0;
        for (int y = sign.top + from; y < sign.top + from + 3 * height / 10; ++y)
            rings += Strokes(ink, sign, y).count >= 3;
        return rings / (0.3 * height);
    };
    int foot = 0;
    for (int y = sign.bottom - height / 8; y < sign.bottom; ++y)
        foot = std::max(foot, Strokes(ink, sign, y).longest);
    // Turned upside down, a per cent sign falls largely on itself, as its rings change places,
    // while a half doesn't. All four tests have to agree, since one alone may be misled by poor
    // print.
    return shareOfRings(height / 10) < 0.3 && shareOfRings(6 * height / 10) < 0.4 && foot > 0.3 * height &&
           symmetryOf(ink, sign) < 0.72;
}

// "20%" is one, whatever it looks like. The 1 or the 2 of a half is sometimes read apart.
void correctHalf(const Line& line, Word& word, size_t index, const Pixels& ink, double fontSize) {
    // Tries the sign together with its left neighbour, then with its right one, then alone. At
    // either end of the word the missing neighbour is replaced by the sign itself, so the indices
    // stay in range.
    for (const auto& [first, last] :
         {std::pair(index - std::min<size_t>(index, 1), index),
          std::pair(index, std::min(index + 1, word.letters.size() - 1)), std::pair(index, index)}) {
        const RECT sign =
            ownInk(line, united(word.letters[first].box, word.letters[last].box), ink, fontSize);
        // At most one letter may stand before the half, as in "2½". The width has to be between
        // 3/4 and 7/5 of the height, which is 30 to 56 for a height of 40, so a whole figure
        // beside a per cent sign is mostly too wide.
        if (first > 1 || 5 * widthOf(sign) > 7 * heightOf(sign) || 4 * widthOf(sign) < 3 * heightOf(sign) ||
            !isHalf(ink, sign))
            continue;
        word.letters[first].unit = u'½';
        word.letters[first].box = sign;
        // Removes the second part where two were joined; for a sign alone the range is empty.
        word.letters.erase(word.letters.begin() + ptrdiff_t(first) + 1,
                           word.letters.begin() + ptrdiff_t(last) + 1);
        return;
    }
}

bool isTimesSign(const Line& line, size_t wordIndex, size_t index, const Pixels& ink, double fontSize) {
    const Word& word = line.words[wordIndex];
    // Looks at the last or the first letter, so no word of the line may be empty.
    const auto isFigure = [](const Word& other, bool atEnd) {
        return platform::isDigit(atEnd ? other.letters.back().unit : other.letters.front().unit);
    };
    // The figures may be in the same word or in the ones beside it, so "3x4" and "3 x 4" are both
    // found.
    const bool behindFigure = index > 0 ? platform::isDigit(word.letters[index - 1].unit)
                                        : wordIndex > 0 && isFigure(line.words[wordIndex - 1], true);
    const bool beforeFigure =
        index + 1 < word.letters.size()
            ? platform::isDigit(word.letters[index + 1].unit)
            : wordIndex + 1 < line.words.size() && isFigure(line.words[wordIndex + 1], false);
    if (!behindFigure || !beforeFigure)
        return false;
    const RECT box = ownInk(line, word.letters[index].box, ink, fontSize);
    // A times sign hovers above the line, on which an x stands. At a font size of 50 its foot must
    // be more than 2 pixels up.
    return baselineAt(line, box) - box.bottom > 0.04 * fontSize;
}

bool isParagraphSign(const Line& line, const Letter& sign, const Pixels& ink, double fontSize) {
    const RECT box = ownInk(line, sign.box, ink, fontSize);
    // An 8 stands on the line, while a paragraph sign is higher and reaches below it. At a font
    // size of 50 it is 39 to 49 pixels high and ends at least 3 below.
    return heightOf(box) > 0.77 * fontSize && heightOf(box) < fontSize &&
           box.bottom - baselineAt(line, box) > 0.05 * fontSize;
}

// A point is square and stands on the line, as the figure before it does; a comma reaches below that. Where
// one touches its neighbours, or in few pixels, the library knows better.
char16_t pointBehind(const Letter& figure, const Letter& sign, const Pixels& ink, double fontSize) {
    constexpr double smallestJudged = 24; // pixels
    const int hanging = int(0.25 * fontSize);
    // One pixel more on each side shows whether a neighbour touches, and the room below takes in
    // the tail of a comma that the box may have cut off.
    const RECT room = common({sign.box.left - 1, sign.box.top, sign.box.right + 1, sign.box.bottom + hanging},
                             ink.bounds());
    const std::vector<RECT> pieces = blobsIn(ink, room);
    if (fontSize < smallestJudged || pieces.size() != 1 || pieces[0].left == room.left ||
        pieces[0].right == room.right)
        return sign.unit;
    const int width = widthOf(pieces[0]), height = heightOf(pieces[0]),
              below = pieces[0].bottom - figure.box.bottom;
    // At a font size of 40, a piece 5 wide and 6 high that ends level with the figure is a point,
    // and one 6 wide and 10 high that ends 4 lower is a comma. What lies between keeps its
    // reading.
    if (height < 0.19 * fontSize && 2 * height <= 3 * width && std::abs(below) <= 1)
        return u'.';
    return height > 0.2 * fontSize && 5 * height >= 7 * width && below > 0.08 * fontSize ? u',' : sign.unit;
}

// Swedish data don't know the "à" before a price, and make an "å" of it, or two letters. Its accent leans,
// unlike a ring, and is one piece, unlike two dots.
bool isGraveA(const std::vector<Word>& words, size_t index, const Pixels& ink) {
    const std::u16string text = words[index].text();
    // Only one or two of these letters before a word that starts with a figure are in question. A
    // lone "a" has no accent to judge.
    if (text.size() > 2 || text.find_first_not_of(u"åäa") != text.npos || text == u"a" ||
        index + 1 == words.size() || !platform::isDigit(words[index + 1].letters[0].unit))
        return false;
    const RECT place = common(words[index].box, ink.bounds());
    const std::vector<RECT> pieces = blobsIn(ink, place);
    if (pieces.size() != 2)
        return false;
    const RECT accent = std::ranges::min(pieces, {}, &RECT::top);
    const POINT middle = centreOf(accent);
    // A grave falls from the upper left to the lower right, so this quarter is nearly empty, while
    // a ring has about a fourth of its ink there. Up to an eighth is allowed.
    const RECT lowerLeft{accent.left, middle.y, middle.x, accent.bottom};
    return 2 * accent.bottom < place.top + place.bottom &&
           8 * ink.countInk(lowerLeft) <= ink.countInk(accent);
}

// How many more words have letters of one width than of several.
int evidenceOfTypewriter(const std::vector<Line>& lines) {
    int evidence = 0;
    for (const Line& line : lines)
        for (const Word& word : line.words)
            evidence += (word.face.spacing == Face::Fixed) - (word.face.spacing == Face::Proportional);
    return evidence;
}

char16_t dashFor(const Word& word, size_t index, int fontSize) {
    const Letter& sign = word.letters[index];
    int length = widthOf(sign.box), breadth = heightOf(sign.box);
    // Otherwise the thickness of the dash would be taken for its length.
    if (heightOf(word.box) > widthOf(word.box)) // the text runs upwards
        std::swap(length, breadth);
    const auto isLetter = [&](size_t at) {
        return at < word.letters.size() && platform::isLetter(word.letters[at].unit);
    };
    const bool joinsLetters = index > 0 && (isLetter(index - 1) || isLetter(index + 1)); // or ends a line
    const double share = double(length) / std::max(fontSize, 1);
    if (5 * breadth > fontSize || share > 1.2)
        return sign.unit;
    // At a size of 200, a length of 70 gives 0.35, which is a hyphen between letters but a dash
    // elsewhere; 130 gives 0.65 and a long dash.
    return share > 0.62 ? u'—' : share > (joinsLetters ? 0.4 : 0.33) ? u'–' : u'-';
}

// The hyphen of a typewriter may be as long as a dash.
void correctDashes(std::vector<Element>& elements, int evidenceOfPage) {
    for (Element& element : elements) {
        // The element's own words decide, and those of the page only where they are evenly split
        // or say nothing. Above 0 it is a typewriter's, and its dashes stay as they are.
        const int own = evidenceOfTypewriter(element.lines);
        for (Line& line : element.lines)
            for (Word& word : line.words)
                for (size_t i = 0; i < word.letters.size() && (own ? own : evidenceOfPage) <= 0; ++i)
                    if (isOneOf(word.letters[i].unit, u"-–—"))
                        word.letters[i].unit = dashFor(word, i, line.size);
        correctDashes(element.cells, evidenceOfPage);
    }
}

// So is the hyphen of some books. Where a word goes on in the next line, only its spelling tells.
void restoreHyphens(std::vector<Element>& elements, const KnownWord& isKnown) {
    for (Element& element : elements) {
        for (size_t i = 1; i < element.lines.size(); ++i) {
            Word &start = element.lines[i - 1].words.back(), &rest = element.lines[i].words.front();
            // These point into the letters of both words, so no letter may be added or removed
            // while they are in use.
            const std::span<Letter> beginning = bareWord(start), end = bareWord(rest);
            Letter& dash = start.letters.back();
            // The dash must directly follow the last letter, and the next line must begin with
            // one. For "read–" and "ing," the word that is looked up is "reading".
            const bool isBetweenLetters = !beginning.empty() && &beginning.back() + 1 == &dash &&
                                          !end.empty() && &end.front() == &rest.letters.front();
            if (dash.unit == u'–' && isBetweenLetters && isKnown(textOf(beginning) + textOf(end)))
                dash.unit = u'-';
        }
        restoreHyphens(element.cells, isKnown);
    }
}

template <class Change>
void changeWords(std::vector<Element>& elements, const Change& change) {
    forLines(elements, [&](Line& line) { std::ranges::for_each(line.words, change); });
}

// Calls for each apostrophe between letters.
template <class Use>
void forApostrophes(Word& word, Use use) {
    // Starts at the second letter and ends before the last, so both neighbours exist. The sign is
    // handed over by reference, which lets the caller change it.
    for (size_t i = 1; i + 1 < word.letters.size(); ++i)
        if (isOneOf(word.letters[i].unit, u"'’") && platform::isLetter(word.letters[i - 1].unit) &&
            platform::isLetter(word.letters[i + 1].unit))
            use(word.letters[i].unit);
}

// Straight ones are never taken for curved ones between letters.
void curveApostrophes(std::vector<Element>& elements) {
    int curved = 0, straight = 0, opening = 0, closing = 0;
    changeWords(elements, [&](Word& word) {
        forApostrophes(word, [&](char16_t unit) { curved += unit == u'’'; });
        for (const Letter& letter : word.letters) {
            curved += isOneOf(letter.unit, u"“”„");
            opening += letter.unit == u'«';
            closing += letter.unit == u'»';
            straight += letter.unit == u'"';
        }
    });
    // Two curved quotes against one straight turn all apostrophes between letters, while a tie
    // leaves them alone. Guillemets count only as far as they come in pairs.
    if (curved + std::min(opening, closing) > straight) // a single one may be a misread dot
        changeWords(elements, [](Word& word) { forApostrophes(word, [](char16_t& unit) { unit = u'’'; }); });
}

// What a letter may have been misread for.
std::u16string_view alternativesTo(char16_t unit) {
    // Plain vowels are in no row, so an accent may be exchanged for another but is neither added
    // nor taken away.
    for (const std::u16string_view accented :
         {u"áàâäãå", u"éèêë", u"íìîï", u"óòôöõ", u"úùûü", u"ÁÀÂÄÃÅ", u"ÉÈÊË", u"ÍÌÎÏ", u"ÓÒÔÖÕ", u"ÚÙÛÜ"})
        if (isOneOf(unit, accented))
            return accented;
    return {};
}

void takeKnownAccents(Word& word, const KnownWord& isKnown) {
    const std::span<Letter> letters = bareWord(word);
    const std::u16string text = textOf(letters);
    const bool isInDoubt =
        std::ranges::any_of(text, [](char16_t unit) { return !alternativesTo(unit).empty(); });
    if (!isInDoubt || text.size() < 2 || isKnown(text))
        return;
    // Changes one letter at most, and the first known word wins. "fór" becomes "för" if neither
    // "fòr" nor "fôr" is known; a word with two wrong accents stays as it is.
    for (size_t i = 0; i < text.size(); ++i)
        for (const char16_t other : alternativesTo(text[i])) {
            std::u16string changed = text;
            changed[i] = other;
            if (isKnown(changed)) {
                letters[i].unit = other;
                return;
            }
        }
}

bool isSingleBar(const RECT& sign, const Pixels& ink) {
    // An equals sign has two bars, and so two pieces of ink.
    return widthOf(sign) > 2 * heightOf(sign) && blobsOf(ink.part(common(sign, ink.bounds()))).size() == 1;
}

} // namespace

int baselineAt(const Line& line, const RECT& sign) {
    // Letters close by tell where the line runs at the sign even if it is skewed or bent. With
    // three feet at 100, 101 and 108 the median is 101, so one bad box does no harm.
    constexpr size_t neighbours = 3;
    std::vector<std::pair<int, int>> standing; // distance, foot
    for (const Word& word : line.words)
        for (const Letter& letter : word.letters)
            if (isOneOf(letter.unit, u"ABCDEFGHKLMNOPRSTUVWXYZabcdehikmnorstuvwxzÄÖÜäöüáéíóúàèâêôû"
                                     u"АБВГЕЖЗИКЛМНОПРСТХЧШЫЬЭЮЯавгежзиклмностхчшъыьэюя"))
                standing.emplace_back(std::abs(centreOf(letter.box).x - centreOf(sign).x), letter.box.bottom);
    std::ranges::sort(standing);
    std::vector<int> feet;
    for (const auto& [distance, foot] : std::span(standing).first(std::min(neighbours, standing.size())))
        feet.push_back(foot);
    return feet.empty() ? line.baseline : median(std::move(feet));
}

RECT ownInk(const Line& line, const RECT& box, const Pixels& ink, double fontSize) {
    const auto hasInk = [&](int row) { return ink.countInk({box.left, row, box.right, row + 1}) > 0; };
    // Starts about three tenths of the font size above the baseline, where most signs have ink,
    // and grows up and down to the first empty row. Ink of the lines above and below that got into
    // the box is left out this way; the width stays that of the box.
    const int middle = std::clamp(baselineAt(line, box) - int(0.3 * fontSize), int(box.top), int(box.bottom));
    RECT own{box.left, middle, box.right, middle};
    while (own.top > box.top && hasInk(own.top - 1))
        --own.top;
    while (own.bottom < box.bottom && hasInk(own.bottom))
        ++own.bottom;
    return own;
}

Strokes::Strokes(const Pixels& ink, const RECT& sign, int y) {
    for (int x = sign.left, run = 0; x < sign.right; ++x) {
        // A run is counted when it reaches its first pixel. Ink in the pattern 0110111 gives a
        // count of 2 and a longest run of 3.
        run = ink.isInk(x, y) ? run + 1 : 0;
        count += run == 1;
        longest = std::max(longest, run);
    }
}

std::span<Letter> bareWord(Word& word) {
    const auto isLetter = [](const Letter& letter) { return platform::isLetter(letter.unit); };
    const auto first = std::ranges::find_if(word.letters, isLetter);
    // The search from the end stops at the first letter, so a word without letters gives an empty
    // span. Signs between letters stay: "(don't)," becomes "don't".
    const auto end = std::find_if(word.letters.rbegin(), std::make_reverse_iterator(first), isLetter).base();
    return {first, end};
}

void correctSigns(Line& line, const Pixels& ink, double fontSize) {
    for (size_t w = 0; w < line.words.size(); ++w) {
        Word& word = line.words[w];
        // The accent may have been read as a letter of its own, so the whole word becomes one
        // letter with the box of the word.
        if (isGraveA(line.words, w, ink))
            word.letters = {{u'à', word.letters[0].confidence, word.box}};
        for (size_t i = 0; i < word.letters.size(); ++i) {
            // Refers into the letters, which correctHalf may erase from, so it must not be used
            // after that call. The loop asks for the size again at each turn for the same reason.
            char16_t& unit = word.letters[i].unit;
            // The first rule that applies is the only one tried for a letter, and cheap tests of
            // the reading come before those of the ink. In the last rule both strings have the
            // same order, so "é" at 1 becomes "ë" at 1.
            if (unit == u'x' && isTimesSign(line, w, i, ink, fontSize))
                unit = u'×';
            else if (unit == u'8' && i == 0 && isParagraphSign(line, word.letters[i], ink, fontSize))
                unit = u'§';
            else if (isOneOf(unit, u".,") && i > 0 && platform::isDigit(word.letters[i - 1].unit))
                unit = pointBehind(word.letters[i - 1], word.letters[i], ink, fontSize);
            else if (unit == u'=' && isSingleBar(word.letters[i].box, ink))
                unit = u'-';
            else if (unit == u'%')
                correctHalf(line, word, i, ink, fontSize);
            else if (const size_t accented = std::u16string_view(u"áéíóú").find(unit);
                     accented != std::u16string_view::npos && hasTwoDots(ink, word.letters[i].box))
                unit = u"äëïöü"[accented];
        }
    }
}

void settleSigns(std::vector<Element>& elements, const KnownWord& isKnown) {
    int evidence = 0;
    for (const Element& element : elements)
        evidence += evidenceOfTypewriter(element.lines);
    // Has to come before the hyphens are restored, because it may turn the hyphen at the end of a
    // line into the dash that is looked for there.
    correctDashes(elements, evidence);
    restoreHyphens(elements, isKnown);
    curveApostrophes(elements);
    changeWords(elements, [&](Word& word) { takeKnownAccents(word, isKnown); });
}

} // namespace reading
