/*
 * Replaces misread signs in recognised lines, going by the ink under them and the text around
 * them. correctLoneLetters and correctSigns take one line whose boxes are in pixels of the given
 * ink. In correctSigns the box of a sign is mostly cut down to its own ink first and then measured
 * against the baseline beside it, as a share of the type size. settleSigns works without ink: it
 * gathers evidence from the elements of a page, then changes units in place, down into the cells
 * of tables. A sign that meets no test keeps the unit it was read as.
 */
#include "toolkit/kernel/reading/Signs.h"

#include "platform/core/Text.h"
#include "platform/core/Unicode.h"
#include "toolkit/kernel/reading/Measure.h"

#include <algorithm>

namespace reading {
namespace {

bool isSmallLetter(char16_t unit) { return platform::isLetter(unit) && !platform::isCapital(unit); }

// A line may slant a little, so the letters beside a sign tell where it stands.
int baselineAt(const Line& line, const RECT& sign) {
    // With three feet the median outvotes one that is wrong: 100, 101 and 130 give 101.
    constexpr size_t neighbours = 3;
    std::vector<std::pair<int, int>> standing; // distance, foot
    for (const Word& word : line.words)
        for (const Letter& letter : word.letters)
            if (isOneOf(letter.unit, u"ABCDEFGHKLMNOPRSTUVWXYZabcdehikmnorstuvwxzÄÖÜäöüáéíóúàèâêôû"
                                     u"АБВГЕЖЗИКЛМНОПРСТХЧШЫЬЭЮЯавгежзиклмностхчшъыьэюя"))
                standing.emplace_back(std::abs(centreOf(letter.box).x - centreOf(sign).x), letter.box.bottom);
    // Pairs sort by distance first, so the nearest letters come to the front; the foot decides
    // between equal distances.
    std::ranges::sort(standing);
    std::vector<int> feet;
    // The minimum keeps the span within bounds when the line has fewer than three such letters.
    for (const auto& [distance, foot] : std::span(standing).first(std::min(neighbours, standing.size())))
        feet.push_back(foot);
    // Without any such letter there is nothing to take a median of, and the baseline of the whole
    // line has to do.
    return feet.empty() ? line.baseline : median(std::move(feet));
}

// The box of a letter may reach into the next line; this is the unbroken ink at the height of its middle.
RECT ownInk(const Line& line, const RECT& box, const Pixels& ink, double fontSize) {
    // One row of the box, in its full width, as a rectangle one pixel high.
    const auto hasInk = [&](int row) { return ink.countInk({box.left, row, box.right, row + 1}) > 0; };
    // The search starts about half the height of a small letter above the baseline. With a
    // baseline at 200 and a type size of 40 that is row 188. The clamp keeps the start inside the
    // box, on which both loops below rely to end at its edges.
    const int middle = std::clamp(baselineAt(line, box) - int(0.3 * fontSize), int(box.top), int(box.bottom));
    // Starts without any height. If the rows on both sides of the middle are blank it stays so,
    // and a caller that asks for a least height then rejects the sign.
    RECT own{box.left, middle, box.right, middle};
    while (own.top > box.top && hasInk(own.top - 1))
        --own.top;
    // Row own.bottom is the first one not yet taken, because the bottom of a RECT is exclusive;
    // above, it is the row before own.top that is tested.
    while (own.bottom < box.bottom && hasInk(own.bottom))
        ++own.bottom;
    return own;
}

// A bar reaches below the line, a letter stands on it.
char16_t letterForBar(const Line& line, const Word& word, size_t index, const Pixels& ink, double fontSize) {
    // Measured from the whole box, before it is cut down, since only its centre matters here.
    const int baseline = baselineAt(line, word.letters[index].box);
    const RECT box = ownInk(line, word.letters[index].box, ink, fontSize);
    // At index 0, index - 1 wraps round to the largest size_t, which fails the comparison and
    // gives a blank just as the end of the word does.
    const auto neighbour = [&](size_t at) { return at < word.letters.size() ? word.letters[at].unit : u' '; };
    // At a type size of 40 it stays a bar if it reaches more than 4 pixels below the baseline, or
    // is taller than 34 or lower than 24 pixels. Beside a digit it stays one whatever its height.
    if (box.bottom - baseline > 0.1 * fontSize || heightOf(box) > 0.85 * fontSize ||
        heightOf(box) < 0.6 * fontSize || platform::isDigit(neighbour(index - 1)) ||
        platform::isDigit(neighbour(index + 1)))
        return u'|';
    // After a small letter it is an l. At the start of a word, or after a capital or another sign,
    // it is an I.
    return isSmallLetter(neighbour(index - 1)) ? u'l' : u'I';
}

// One row of a sign from left to right.
struct Strokes {
    int count = 0, longest = 0;

    Strokes(const Pixels& ink, const RECT& sign, int y) {
        // A stroke is counted at its first pixel, where the run becomes 1, so one cut off by the
        // right edge counts too. The row 0110111 has a count of 2 and a longest run of 3.
        for (int x = sign.left, run = 0; x < sign.right; ++x) {
            run = ink.isInk(x, y) ? run + 1 : 0;
            count += run == 1;
            longest = std::max(longest, run);
        }
    }
};

// Above a letter; an acute is one stroke. The hook of an f beside it may hang over the letter.
bool hasTwoDots(const Pixels& ink, const RECT& letter) {
    const int height = heightOf(letter);
    // Blobs beside the letter must be in the cutout to be found and whitened, hence the margin of
    // one letter height, as far as the picture goes.
    const RECT around = common(grown(letter, height), ink.bounds());
    RECT own = letter;
    // The cutout has its origin at the corner of `around`, so the box has to move along with it.
    OffsetRect(&own, -around.left, -around.top);
    const Pixels part = ink.part(around);
    // The row is a tenth of the height below the top, which is row 4 of a box 40 pixels high.
    // Exactly two strokes are wanted; a row with one or three leaves the letter as it was read.
    return Strokes(part.whitened(blobsOutside(part, {&own, 1})), own, own.top + height / 10).count == 2;
}

// How much of the ink stays where it was when the sign is turned upside down.
double symmetryOf(const Pixels& ink, const RECT& sign) {
    int kept = 0, all = 0;
    for (int y = sign.top; y < sign.bottom; ++y)
        for (int x = sign.left; x < sign.right; ++x)
            if (ink.isInk(x, y)) {
                // Each inked pixel is compared with the one opposite the centre. The edges are
                // exclusive, hence the - 1: in a sign from 10 to 20, column 12 is paired with 17.
                ++all;
                kept += ink.isInk(sign.left + sign.right - 1 - x, sign.top + sign.bottom - 1 - y);
            }
    // A sign without ink gives 0 instead of a division by zero.
    return double(kept) / std::max(all, 1);
}

// Beside its slash a per cent sign has rings, of two strokes each; the 1 and the 2 of a half have one, and
// the 2 has a long foot. Quarters can't be told from each other, and stay what they were read as.
bool isHalf(const Pixels& ink, const RECT& sign) {
    constexpr int lowestJudged = 22; // pixels; in fewer the rings may be closed
    const int height = heightOf(sign);
    if (height < lowestJudged)
        return false;
    // The share of rows with three strokes or more, two of a ring and one of the slash, in a band
    // of three tenths of the height that begins `from` rows below the top.
    const auto shareOfRings = [&](int from) {
        int rings = 0;
        for (int y = sign.top + from; y < sign.top + from + 3 * height / 10; ++y)
            rings += Strokes(ink, sign, y).count >= 3;
        return rings / (0.3 * height);
    };
    // The longest run in the lowest eighth, which is the long foot of a 2 if there is one.
    int foot = 0;
    for (int y = sign.bottom - height / 8; y < sign.bottom; ++y)
        foot = std::max(foot, Strokes(ink, sign, y).longest);
    // At a height of 40 the bands are rows 4 to 15 and 24 to 35. Up to 3 rows of the upper and 4
    // of the lower may have three strokes, the foot must be longer than 12 pixels, and less than
    // 72 % of the ink may stay in place upside down, as a per cent sign is nearly the same both
    // ways.
    return shareOfRings(height / 10) < 0.3 && shareOfRings(6 * height / 10) < 0.4 && foot > 0.3 * height &&
           symmetryOf(ink, sign) < 0.72;
}

// "20%" is one, whatever it looks like. The 1 or the 2 of a half is sometimes read apart.
void correctHalf(const Line& line, Word& word, size_t index, const Pixels& ink, double fontSize) {
    // Tried together with the letter before, then with the one after, then alone, so that a 1 or 2
    // read apart is taken in before the sign is judged without it. At either end of the word the
    // pair shrinks to the sign itself, and no index leaves the word.
    for (const auto& [first, last] :
         {std::pair(index - std::min<size_t>(index, 1), index),
          std::pair(index, std::min(index + 1, word.letters.size() - 1)), std::pair(index, index)}) {
        const RECT sign =
            ownInk(line, united(word.letters[first].box, word.letters[last].box), ink, fontSize);
        // A half may begin only at the first or second letter of a word. Its width must lie
        // between 3/4 and 7/5 of its height, so 30 to 56 pixels at a height of 40; two whole
        // letters side by side are usually wider.
        if (first > 1 || 5 * widthOf(sign) > 7 * heightOf(sign) || 4 * widthOf(sign) < 3 * heightOf(sign) ||
            !isHalf(ink, sign))
            continue;
        word.letters[first].unit = u'½';
        word.letters[first].box = sign;
        // Erases the letters after the first up to `last`; for a sign judged alone the range is
        // empty. The pairs were made for the old length of the word, so the loop must not go on
        // after this.
        word.letters.erase(word.letters.begin() + ptrdiff_t(first) + 1,
                           word.letters.begin() + ptrdiff_t(last) + 1);
        return;
    }
}

// An x between figures that floats above the baseline. The figures may be in the same word, as in
// "3x4", or end and begin the neighbouring words, as in "3 x 4".
bool isTimesSign(const Line& line, size_t wordIndex, size_t index, const Pixels& ink, double fontSize) {
    const Word& word = line.words[wordIndex];
    // Reads the first or last letter of a neighbouring word, so that word must not be empty.
    const auto isFigure = [](const Word& other, bool atEnd) {
        return platform::isDigit(atEnd ? other.letters.back().unit : other.letters.front().unit);
    };
    const bool behindFigure = index > 0 ? platform::isDigit(word.letters[index - 1].unit)
                                        : wordIndex > 0 && isFigure(line.words[wordIndex - 1], true);
    const bool beforeFigure =
        index + 1 < word.letters.size()
            ? platform::isDigit(word.letters[index + 1].unit)
            : wordIndex + 1 < line.words.size() && isFigure(line.words[wordIndex + 1], false);
    if (!behindFigure || !beforeFigure)
        return false;
    const RECT box = ownInk(line, word.letters[index].box, ink, fontSize);
    // A letter x stands on the line. At a type size of 50 the foot of the sign has to be more than
    // 2 pixels above it.
    return baselineAt(line, box) - box.bottom > 0.04 * fontSize;
}

// An 8 stands on the line and is no taller than a capital. At a type size of 40 this asks for more
// than 30.8 but less than 40 pixels of height, and a foot more than 2 pixels below the baseline.
bool isParagraphSign(const Line& line, const Letter& sign, const Pixels& ink, double fontSize) {
    const RECT box = ownInk(line, sign.box, ink, fontSize);
    return heightOf(box) > 0.77 * fontSize && heightOf(box) < fontSize &&
           box.bottom - baselineAt(line, box) > 0.05 * fontSize;
}

// Read as a T, whose foot is narrower than its head. An underline reaches farther.
bool isCapitalIWithSerifs(const Line& line, const Letter& letter, const Pixels& ink, double fontSize) {
    constexpr int lowestJudged = 14; // pixels; in fewer all strokes are as wide
    const RECT box = ownInk(line, letter.box, ink, fontSize);
    // The same box with a third of its width added on both sides, to see whether the foot goes on
    // beyond the letter.
    RECT wide = box;
    InflateRect(&wide, widthOf(box) / 3, 0);
    wide = common(wide, ink.bounds());
    // A fifth of the height. At 40 pixels the head and the foot are judged in 8 rows each and the
    // stem in rows 16 to 23, clear of the serifs.
    const int edge = heightOf(box) / 5;
    const auto widest = [&](const RECT& area, int from, int to) {
        int longest = 0;
        for (int y = from; y < to; ++y)
            longest = std::max(longest, Strokes(ink, area, y).longest);
        return longest;
    };
    const int head = widest(box, box.top, box.top + edge), foot = widest(box, box.bottom - edge, box.bottom),
              stem = widest(box, box.top + 2 * edge, box.bottom - 2 * edge);
    // With a head of 20 pixels the foot needs at least 17, and with a foot of 18 the stem must
    // stay under 12. If the foot is longer in the wider box, it is an underline or touches a
    // neighbour.
    return heightOf(box) >= lowestJudged && 20 * foot >= 17 * head && 3 * stem < 2 * foot &&
           widest(wide, box.bottom - edge, box.bottom) == foot;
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
    // The braces matter: given a list, minmax returns values, while with two temporaries as
    // arguments it would return references to what is already gone.
    const auto [breadth, length] =
        std::minmax({widthOf(sign.box), heightOf(sign.box)}); // text may run upwards
    // One letter beside the sign is enough, but it must stand inside the word. The limit for a
    // dash is then higher, as this is where hyphens belong.
    const bool joinsLetters = index > 0 && index + 1 < word.letters.size() &&
                              (platform::isLetter(word.letters[index - 1].unit) ||
                               platform::isLetter(word.letters[index + 1].unit));
    const double share = double(length) / std::max(fontSize, 1);
    if (5 * breadth > fontSize || share > 1.2)
        return sign.unit;
    // At a type size of 50, a length of 32 is a share of 0.64 and gives a long dash. A length of
    // 18 is 0.36: a short dash between blanks, but a hyphen in "well-known".
    return share > 0.62 ? u'—' : share > (joinsLetters ? 0.4 : 0.33) ? u'–' : u'-';
}

// The hyphen of a typewriter may be as long as a dash.
void correctDashes(std::vector<Element>& elements, int evidenceOfPage) {
    for (Element& element : elements) {
        // The element's own words decide about its face; if they are evenly split or say nothing,
        // the page does. A sum above 0 means a typewriter, and its dashes stay as read. Cells are
        // judged by their own lines again, not by those of the table.
        const int own = evidenceOfTypewriter(element.lines);
        for (Line& line : element.lines)
            for (Word& word : line.words)
                for (size_t i = 0; i < word.letters.size() && (own ? own : evidenceOfPage) <= 0; ++i)
                    if (isOneOf(word.letters[i].unit, u"-–—"))
                        word.letters[i].unit = dashFor(word, i, line.size);
        correctDashes(element.cells, evidenceOfPage);
    }
}

// Goes down into the cells of tables. for_each works on a copy of `change`, so whatever that
// counts must be held by reference, as in curveApostrophes.
template <class Change>
void changeLines(std::vector<Element>& elements, const Change& change) {
    for (Element& element : elements) {
        std::ranges::for_each(element.lines, change);
        changeLines(element.cells, change);
    }
}

template <class Change>
void changeWords(std::vector<Element>& elements, const Change& change) {
    changeLines(elements, [&](Line& line) { std::ranges::for_each(line.words, change); });
}

// Calls for each apostrophe between letters.
template <class Use>
void forApostrophes(Word& word, Use use) {
    // Starts at the second letter and stops before the last, so both neighbours exist. `use` gets
    // the unit itself and may change it.
    for (size_t i = 1; i + 1 < word.letters.size(); ++i)
        if (isOneOf(word.letters[i].unit, u"'’") && platform::isLetter(word.letters[i - 1].unit) &&
            platform::isLetter(word.letters[i + 1].unit))
            use(word.letters[i].unit);
}

// Straight ones are never taken for curved ones between letters.
void curveApostrophes(std::vector<Element>& elements) {
    // Everything is counted before anything is changed, since one sign late on the page may still
    // tip the balance.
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
    // Guillemets count in pairs: one curved sign, two opening and one closing make 2, which
    // outweighs one straight quotation mark. Only apostrophes between letters are changed, not the
    // quotation marks.
    if (curved + std::min(opening, closing) > straight) // a single one may be a misread dot
        changeWords(elements, [](Word& word) { forApostrophes(word, [](char16_t& unit) { unit = u'’'; }); });
}

// What a letter may have been misread for.
std::u16string_view alternativesTo(char16_t unit, bool isFirst) {
    if (isFirst && unit == u'l')
        return u"I";
    for (const std::u16string_view accented :
         {u"áàâäãå", u"éèêë", u"íìîï", u"óòôöõ", u"úùûü", u"ÁÀÂÄÃÅ", u"ÉÈÊË", u"ÍÌÎÏ", u"ÓÒÔÖÕ", u"ÚÙÛÜ"})
        if (isOneOf(unit, accented))
            return accented;
    return {};
}

void takeKnownSpelling(Word& word, const std::function<bool(const std::u16string& word)>& isKnown) {
    const std::span<Letter> letters = bareWord(word);
    std::u16string text;
    // Words without an accent or a leading l are done without asking the dictionary.
    bool isInDoubt = false;
    for (const Letter& letter : letters) {
        isInDoubt |= !alternativesTo(letter.unit, text.empty()).empty();
        text += letter.unit;
    }
    if (!isInDoubt || text.size() < 2 || isKnown(text))
        return;
    // One letter is changed at a time, from the word as read, and the first known result wins.
    // "schòn" is tried as "schón", "schòn" and "schôn" before "schön". A word with two wrong
    // letters stays as it is.
    for (size_t i = 0; i < text.size(); ++i)
        for (const char16_t other : alternativesTo(text[i], i == 0)) {
            std::u16string changed = text;
            changed[i] = other;
            if (isKnown(changed)) {
                letters[i].unit = other;
                return;
            }
        }
}

// What is counted with Roman numerals, in small letters.
bool isCountedInRoman(const Word& word) {
    static constexpr std::u16string_view counted[] = {
        u"act",    u"annex",   u"appendix",  u"article",  u"book",     u"chapter",   u"class",   u"grade",
        u"level",  u"part",    u"phase",     u"schedule", u"section",  u"stage",     u"title",   u"type",
        u"volume", u"war",     u"abschnitt", u"akt",      u"anhang",   u"anlage",    u"artikel", u"band",
        u"buch",   u"kapitel", u"klasse",    u"stufe",    u"teil",     u"weltkrieg", u"annexe",  u"chapitre",
        u"livre",  u"partie",  u"tome",      u"allegato", u"capitolo", u"libro",     u"parte"};
    // The whole word must match, whatever its case; with a full stop attached it doesn't.
    return std::ranges::count(counted, std::u16string_view(platform::lower(word.text()))) > 0;
}

// "Part Ill": in most faces without serifs the numeral and the word look alike, so that only the word before
// it tells.
void correctNumerals(Line& line) {
    // Starts at the second word, as the first has none before it to tell.
    for (size_t i = 1; i < line.words.size(); ++i) {
        // Brackets or a full stop around the numeral don't matter. A word without letters gives an
        // empty span, for which the loop below changes nothing.
        const std::span<Letter> numeral = bareWord(line.words[i]);
        if (std::ranges::all_of(numeral,
                                [](const Letter& letter) { return isOneOf(letter.unit, u"IVXl"); }) &&
            isCountedInRoman(line.words[i - 1]))
            for (Letter& letter : numeral)
                letter.unit = letter.unit == u'l' ? u'I' : letter.unit;
    }
}

// The same letter as a capital and a small one, as "Vv" is; two equal units are not enough.
bool isInTwoCases(const Word& word) {
    const std::u16string text = word.text();
    return text.size() == 2 && text[0] != text[1] && platform::lower(text[0]) == platform::lower(text[1]);
}

// Not of letters that are one in print: "Il" is a word.
bool isReadForStrokes(const Word& word, std::span<const RECT> pieces, const Pixels& ink) {
    // A bar more than four times as high as wide and more than 80 % ink: 30 by 7 pixels needs over
    // 168 of its 210 inked.
    const auto isStroke = [&](const RECT& piece) {
        return heightOf(piece) > 4 * widthOf(piece) && 5 * ink.countInk(piece) > 4 * areaOf(piece);
    };
    return std::ranges::all_of(pieces, isStroke) &&
           std::ranges::none_of(word.letters,
                                [](const Letter& letter) { return isOneOf(letter.unit, u"Iil1|!/'’‘"); });
}

} // namespace

// Signs between two letters stay in, so "(don't)," gives "don't". The backward search ends at the
// first letter; without any letter both ends meet and the span is empty. It points into the word
// and is void once letters are added or erased.
std::span<Letter> bareWord(Word& word) {
    const auto isLetter = [](const Letter& letter) { return platform::isLetter(letter.unit); };
    const auto first = std::ranges::find_if(word.letters, isLetter);
    const auto end = std::find_if(word.letters.rbegin(), std::make_reverse_iterator(first), isLetter).base();
    return {first, end};
}

void correctLoneLetters(Line& line, const Pixels& ink) {
    constexpr size_t mostLetters = 3;
    // The tallest word of the line, the lone letter included, stands in for the height of a
    // capital.
    int highest = 0; // above the baseline
    for (const Word& word : line.words)
        highest = std::max(highest, line.baseline - int(word.box.top));
    for (Word& word : line.words) {
        if (word.letters.size() > mostLetters)
            continue;
        std::vector<RECT> pieces = blobsOf(ink.part(word.box));
        // The blobs were found in a cutout, and are moved back to where they are in the line's
        // ink.
        for (RECT& piece : pieces)
            OffsetRect(&piece, word.box.left, word.box.top);
        if (pieces.size() == 1 && isInTwoCases(word)) {
            char16_t& letter = word.letters[0].unit;
            // Reaching more than 80 % of that height makes it a capital: over 24 pixels where the
            // tallest word has 30.
            const bool isCapital = 10 * (line.baseline - pieces[0].top) > 8 * highest;
            letter = isCapital ? platform::upper(letter) : platform::lower(letter);
            word.letters[0].box = word.box;
            word.letters.resize(1);
        } else if (!pieces.empty() && pieces.size() <= mostLetters && isReadForStrokes(word, pieces, ink)) {
            constexpr float readable = 50; // but a person should look at it
            // The strokes become letters in this order, so they must run from left to right.
            std::ranges::sort(pieces, {}, &RECT::left);
            const float confidence = std::max(word.confidence, readable);
            word.letters.clear();
            for (const RECT& piece : pieces)
                word.letters.push_back({u'I', confidence, piece});
        }
    }
}

void correctSigns(Line& line, const Pixels& ink, double fontSize) {
    for (size_t w = 0; w < line.words.size(); ++w) {
        Word& word = line.words[w];
        // The size is asked for anew at each step, because correctHalf may take letters out of the
        // word.
        for (size_t i = 0; i < word.letters.size(); ++i) {
            // A reference into the word's letters, not to be used any more after correctHalf,
            // which may erase what it refers to.
            char16_t& unit = word.letters[i].unit;
            if (unit == u'|')
                unit = letterForBar(line, word, i, ink, fontSize);
            else if (unit == u'x' && isTimesSign(line, w, i, ink, fontSize))
                unit = u'×';
            else if (unit == u'T' && isCapitalIWithSerifs(line, word.letters[i], ink, fontSize))
                unit = u'I';
            else if (unit == u'8' && i == 0 && isParagraphSign(line, word.letters[i], ink, fontSize))
                unit = u'§';
            else if (unit == u'%')
                correctHalf(line, word, i, ink, fontSize);
            else if (const size_t accented = std::u16string_view(u"áéíóú").find(unit);
                     accented != std::u16string_view::npos && hasTwoDots(ink, word.letters[i].box))
                unit = u"äëïöü"[accented];
        }
    }
}

void settleSigns(std::vector<Element>& elements,
                 const std::function<bool(const std::u16string& word)>& isKnown) {
    // Counted from the lines of the elements themselves, without the cells of tables.
    int evidence = 0;
    for (const Element& element : elements)
        evidence += evidenceOfTypewriter(element.lines);
    correctDashes(elements, evidence);
    // Before the dictionary is asked, so that it gets words with the apostrophe they will keep.
    curveApostrophes(elements);
    changeLines(elements, correctNumerals);
    changeWords(elements, [&](Word& word) { takeKnownSpelling(word, isKnown); });
}

} // namespace reading
