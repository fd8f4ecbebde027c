#include "toolkit/kernel/reading/parts/Logos.h"

#include "toolkit/kernel/reading/ink/Groups.h"
#include "toolkit/kernel/reading/ink/Letters.h"
#include "toolkit/kernel/reading/ink/Median.h"
#include "toolkit/kernel/reading/ink/Paper.h"
#include "toolkit/kernel/reading/words/Confidence.h"

#include <algorithm>

namespace reading {
namespace {

int smallestLogo(int dpi) { return dpi / 5; }

void keepLogos(std::vector<RECT>& groups, const Cutout& sheet) {
    const RECT inner = grown(sheet.frame, sheet.isWholePage ? -sheet.dpi / 10 : 0);
    std::erase_if(groups, [&](const RECT& group) {
        return std::min(widthOf(group), heightOf(group)) < smallestLogo(sheet.dpi) ||
               4 * areaOf(group) > areaOf(sheet.frame) || areaOf(common(group, inner)) < areaOf(group);
    });
}

// Even in the boldest face a stroke is thinner than a third of the letter's height.
bool isTooSolidForLetter(const Pixels& ink, const RECT& piece) {
    const int stroke = std::max(3, 2 * std::min(widthOf(piece), heightOf(piece)) / 5),
              least = std::max(stroke, heightOf(piece) / 3);
    return widthOf(piece) >= least && widthOf(piece) <= 3 * heightOf(piece) &&
           hasSolidSquare(ink.part(piece), least);
}

bool isBar(const Pixels& ink, const RECT& piece) { return 10 * ink.countInk(piece) > 9 * areaOf(piece); }

// Dots and commas are solid, too, and lower than the letters beside them: much lower than an "l", which may
// also be the next bar of a logo.
bool isPunctuation(const RECT& piece, const PieceMap& letters, const Pixels& ink) {
    const RECT around = grown(piece, 2 * heightOf(piece)); // quotation marks come in pairs
    return letters.anyIn(around, [&](const RECT& letter) {
        return 4 * heightOf(letter) > 5 * heightOf(piece) &&
               (4 * heightOf(letter) > 10 * heightOf(piece) || !isBar(ink, letter));
    });
}

// A bold i, r or t may be as solid as a sign, but stands in a word: beside what reaches as high and as low.
// The bars of a logo stand beside bars.
bool isBoldLetter(const Pixels& ink, const RECT& piece, const PieceMap& pieces) {
    const int height = heightOf(piece), tolerance = height / 4;
    const auto isSolid = [&](const RECT& one) { return hasSolidSquare(ink.part(one), heightOf(one) / 2); };
    const auto isNeighbour = [&](const RECT& other) {
        const int gap = std::max(other.left - piece.right, piece.left - other.right);
        return 2 * std::abs(gap) < height && other.top <= piece.top + tolerance &&
               other.bottom >= piece.bottom - tolerance && 2 * heightOf(other) < 5 * height &&
               !EqualRect(&other, &piece) && !isBar(ink, other) && !isSolid(other);
    };
    return !isSolid(piece) && pieces.anyIn(grown(piece, height), isNeighbour);
}

// As a warning triangle does, and no letter. A ring around a word is wide, or has other words close to it.
bool holdsPieces(const RECT& piece, const PieceMap& pieces) {
    constexpr int mostPieces = 2;
    if (4 * widthOf(piece) > 5 * heightOf(piece) || 4 * heightOf(piece) > 5 * widthOf(piece))
        return false;
    int close = 0, held = 0;
    const auto isOneTooMany = [&](const RECT& other) {
        close += !EqualRect(&other, &piece);
        held += areaOf(common(other, grown(piece, -2))) == areaOf(other);
        return close > held || held > mostPieces;
    };
    return !pieces.anyIn(grown(piece, heightOf(piece) / 8), isOneTooMany) && held > 0;
}

// Whether half of its words are sure, or known and not too doubtful.
bool saysSomething(const Line& line, const KnownWord& isKnown, size_t shortestWord, float leastConfidence) {
    constexpr size_t longWord = 4;
    const auto isSaid = [&](const Word& word) {
        const std::u16string text = word.text();
        return (text.size() >= shortestWord && word.confidence >= sureText) ||
               (text.size() >= longWord && word.confidence >= leastConfidence && isKnown(text));
    };
    return 2 * size_t(std::ranges::count_if(line.words, isSaid)) >= line.words.size();
}

// A word that no dictionary has, or whose language has none, is doubtful even where each letter is sure. Of
// scrawls the library is less sure.
bool hasSureLetters(const Word& word) {
    constexpr size_t longWord = 4;
    constexpr float sureLetter = 90, leastConfidence = 55;
    return word.letters.size() >= longWord && word.confidence >= leastConfidence &&
           std::ranges::all_of(word.letters,
                               [](const Letter& letter) { return letter.confidence >= sureLetter; });
}

// A pen goes up and down without leaving the paper. The row of a table on tinted ground is one piece, too,
// but has far more edges.
bool windsLikePen(const Pixels& ink, const RECT& piece) {
    constexpr double least = 1.05, most = 5;
    const double winding = windingOf(ink, piece);
    return winding >= least && winding <= most;
}

// The line of a pen is thin.
bool isPenned(const Pixels& ink, const RECT& piece, int letterHeight, int dpi) {
    return letterHeight > 0 && heightOf(piece) >= 3 * letterHeight && widthOf(piece) >= 5 * letterHeight &&
           2 * heightOf(piece) <= 3 * dpi && widthOf(piece) <= 5 * dpi && windsLikePen(ink, piece) &&
           !hasSolidSquare(ink.part(piece), std::max(3, heightOf(piece) / 5));
}

// The lines of print that reach into the place, with room for letters that the pen has touched.
std::vector<RECT> printedLinesIn(const RECT& place, std::vector<RECT> letters, int letterHeight) {
    constexpr ptrdiff_t fewestLetters = 3;
    std::erase_if(letters, [&](const RECT& letter) {
        return 2 * heightOf(letter) < letterHeight || 2 * heightOf(letter) > 5 * letterHeight ||
               widthOf(letter) > 3 * letterHeight ||
               areaOf(common(grown(place, 3 * letterHeight), letter)) == 0;
    });
    // Of a name that the pen runs through some letters may be free at each end only.
    const auto widthOfPlace = [&](const RECT&) { return widthOf(place); };
    std::vector<RECT> lines = groupsOf(
        letters,
        [&](const RECT& one, const RECT& other) { return areLevel(one, other) ? widthOf(place) : 0; },
        widthOfPlace);
    std::erase_if(lines, [&](const RECT& line) {
        const auto isIn = [&](const RECT& letter) { return areaOf(common(letter, line)) == areaOf(letter); };
        return std::ranges::count_if(letters, isIn) < fewestLetters;
    });
    for (RECT& line : lines)
        InflateRect(&line, 3 * letterHeight, letterHeight / 4);
    return lines;
}

// With the letters beside it that are as large. Where those of a title touch, they look like a pen's stroke.
RECT wholeLineAt(const RECT& place, std::vector<RECT> pieces) {
    std::erase_if(pieces, [&](const RECT& piece) {
        return 2 * heightOf(piece) < heightOf(place) || heightOf(piece) > 2 * heightOf(place);
    });
    pieces.insert(pieces.begin(), place);
    return groupsOf(pieces,
                    [](const RECT& one, const RECT& other) {
                        return areLevel(one, other) ? std::min(heightOf(one), heightOf(other)) : 0;
                    })
        .front();
}

// Strokes below a signature. They are nearly level, but bent, unlike the line to sign on.
std::vector<RECT> flourishesOn(const Cutout& sheet, int letterHeight) {
    std::vector<RECT> strokes = blobsOf(sheet.ink);
    std::erase_if(strokes, [&](const RECT& piece) {
        return widthOf(piece) < 3 * letterHeight || heightOf(piece) < sheet.dpi / 30 ||
               heightOf(piece) > 2 * letterHeight ||
               5 * sheet.ink.countInk(piece) > 2 * int64_t(widthOf(piece)) * letterHeight;
    });
    return strokes;
}

std::vector<RECT> piecesWithin(const RECT& area, std::vector<RECT> pieces) {
    std::erase_if(pieces, [&](const RECT& piece) { return areaOf(common(piece, area)) < areaOf(piece); });
    return pieces;
}

} // namespace

Signatures findSignatures(const Cutout& sheet, const RuleLines& rules, const TextReader& readLines,
                          const KnownWord& isKnown) {
    constexpr size_t shortestWord = 3; // loops may look like a word
    constexpr float leastConfidence = 50;
    constexpr size_t mostPlaces = 40; // an attendance list has as many; what fills a page is no handwriting
    const Cutout withoutLines = sheet.without(rules.mask);
    const int letterHeight = LineLetters(withoutLines).height;
    const Pixels ink = drawnOn(withoutLines.grey);
    const std::vector<RECT> pieces = blobsOf(ink);
    std::vector<RECT> penned = pieces;
    std::erase_if(penned, [&](const RECT& piece) { return !isPenned(ink, piece, letterHeight, sheet.dpi); });
    if (penned.empty())
        return {};
    const std::vector<RECT> print = blobsOf(withoutLines.ink.whitened(blobsWith(ink, penned)));
    // Of two names, the second may stand apart.
    const std::vector<RECT> places = groupsOf(penned, [](const RECT& one, const RECT& other) {
        return areLevel(one, other) ? std::max(heightOf(one), heightOf(other)) : 0;
    });
    if (places.size() > mostPlaces)
        return {};
    const std::vector<RECT> flourishes = flourishesOn(sheet, letterHeight);
    Signatures found;
    for (const RECT& place : places) {
        const std::vector<RECT> lines = printedLinesIn(place, print, letterHeight);
        const auto strokesIn = [&](const RECT& area) {
            return blobsWith(ink, piecesWithin(area, pieces)).whitened(lines);
        };
        const std::vector<RECT> below = piecesWithin(grown(place, 2 * letterHeight), flourishes);
        const Pixels strokes = joined(strokesIn(place), blobsWith(sheet.ink, below).whitened(lines));
        const RECT bounds = united(blobsOf(strokes));
        if (std::min(widthOf(bounds), heightOf(bounds)) < smallestLogo(sheet.dpi))
            continue; // letters of several lines that touch
        const RECT line = wholeLineAt(place, pieces);
        const Cutout alone =
            withoutLines.without(ink.whitened(joined(strokes, strokesIn(line)))).within(line);
        if (std::ranges::any_of(readLines(alone, OpticalReader::Layout::Block), [&](const Line& line) {
                return saysSomething(line, isKnown, shortestWord, leastConfidence);
            }))
            continue;
        found.places.push_back(bounds);
        found.strokes = found.strokes ? joined(found.strokes, strokes) : strokes;
    }
    return found;
}

std::vector<RECT> findLogos(const Cutout& sheet, int boxWidth) {
    std::vector<RECT> pieces = blobsOf(sheet.ink);
    std::erase_if(pieces, [&](const RECT& piece) { return heightOf(piece) < sheet.dpi / 12; });
    const PieceMap all(pieces);
    const auto isDrawn = [&](const RECT& piece) {
        return isTooSolidForLetter(sheet.ink, piece) ? !isBoldLetter(sheet.ink, piece, all)
                                                     : holdsPieces(piece, all);
    };
    std::vector<RECT> drawn, letters;
    for (const RECT& piece : pieces)
        (isDrawn(piece) ? drawn : letters).push_back(piece);
    const PieceMap beside(letters);
    std::erase_if(drawn, [&](const RECT& piece) { return isPunctuation(piece, beside, sheet.ink); });
    if (drawn.empty())
        return {};
    // Bars stand further apart than other parts of a logo. Beside it stands text.
    std::vector<RECT> logos = groupsOf(pieces, [&](const RECT& one, const RECT& other) {
        const auto [smaller, larger] = std::minmax({longerSideOf(one), longerSideOf(other)});
        return 3 * smaller > larger && isBar(sheet.ink, one) && isBar(sheet.ink, other) ? larger / 4
                                                                                        : smaller / 6;
    });
    std::erase_if(logos, [&](const RECT& logo) {
        return std::ranges::none_of(
            drawn, [&](const RECT& piece) { return areaOf(common(piece, logo)) == areaOf(piece); });
    });
    keepLogos(logos, sheet);
    std::erase_if(logos, [&](const RECT& logo) { return 4 * widthOf(logo) < 5 * boxWidth; });
    return logos;
}

void dropScrawls(std::vector<Element>& elements, const KnownWord& isKnown) {
    constexpr size_t mostWords = 4;
    std::vector<int> heights;
    for (const Element& element : elements)
        for (const Line& line : element.lines)
            heights.insert(heights.end(), line.words.size(), heightOf(line.place()));
    const int usual = median(std::move(heights));
    const auto saysNothing = [&](const Line& line) {
        return line.words.size() <= mostWords && !std::ranges::all_of(line.words, hasSureLetters) &&
               !saysSomething(line, isKnown, 1, 0);
    };
    std::vector<RECT> scrawls;
    for (const Element& element : elements)
        for (const Line& line : element.lines)
            if (heightOf(line.place()) > 2 * usual && saysNothing(line))
                scrawls.push_back(line.place());
    // Where a signature crosses the line to sign on, its loops below that are read apart.
    const auto isScrawl = [&](const Line& line) {
        const RECT place = line.place();
        return std::ranges::any_of(scrawls, [&](const RECT& scrawl) {
            return EqualRect(&scrawl, &place) ||
                   (areaOf(common(grown(scrawl, usual), place)) == areaOf(place) && saysNothing(line));
        });
    };
    std::erase_if(elements, [&](Element& element) {
        return std::erase_if(element.lines, isScrawl) > 0 && element.lines.empty();
    });
}

std::vector<RECT> logosLeftOver(const Cutout& sheet, const std::vector<Element>& elements) {
    std::vector<RECT> known; // on the page
    for (const Element& element : elements)
        if (element.lines.empty())
            known.push_back(element.shape.bound);
        else
            for (const Line& line : element.lines)
                known.push_back(line.place());
    const PieceMap elsewhere(known);
    const auto areKnown = [&](const RECT& pixels, double share) {
        const RECT place = sheet.onPage(pixels);
        double covered = 0;
        elsewhere.eachIn(place, [&](const RECT& other) { covered += double(areaOf(common(place, other))); });
        return covered > share * double(areaOf(place));
    };
    std::vector<RECT> pieces = blobsOf(sheet.ink);
    std::erase_if(pieces, [&](const RECT& piece) {
        return longerSideOf(piece) < sheet.dpi / 12 || areKnown(piece, 0.25);
    });
    std::vector<RECT> logos = groupsOf(pieces, [](const RECT& one, const RECT& other) {
        return std::max(longerSideOf(one), longerSideOf(other)) / 3;
    });
    keepLogos(logos, sheet);
    // A stamp or a ring across the text would show the words a second time.
    std::erase_if(logos, [&](const RECT& logo) { return areKnown(logo, 0.1); });
    return logos;
}

} // namespace reading
