#include "toolkit/kernel/reading/cutouts/Accents.h"

#include "toolkit/kernel/reading/cutouts/Figures.h"
#include "toolkit/kernel/reading/words/PrintedSigns.h"
#include "toolkit/kernel/reading/words/Signs.h"

#include <algorithm>

namespace reading {
namespace {

enum Accent { None, Acute, Grave, TwoDots, Ring, Roof };

// A capital, and what it is with each accent. Wide accents, circumflex and tilde, are told by the language.
struct Capital {
    char16_t bare;
    std::u16string_view with[Roof + 1];
};

constexpr Capital capitals[] = {
    {u'A', {u"", u"Á", u"À", u"Ä", u"Å", u"ÂÃ"}}, {u'E', {u"", u"É", u"È", u"Ë", u"", u"Ê"}},
    {u'I', {u"", u"Í", u"Ì", u"Ï", u"", u"Î"}},   {u'N', {u"", u"", u"", u"", u"", u"Ñ"}},
    {u'O', {u"", u"Ó", u"Ò", u"Ö", u"", u"ÔÕ"}},  {u'U', {u"", u"Ú", u"Ù", u"Ü", u"", u"Û"}},
};

const Capital* capitalOf(char16_t unit) {
    const auto found = std::ranges::find_if(capitals, [&](const Capital& capital) {
        return unit == capital.bare ||
               std::ranges::any_of(capital.with, [&](auto letters) { return isOneOf(unit, letters); });
    });
    return found == std::end(capitals) ? nullptr : found;
}

// How far its upper half stands to the right of its lower one, as a share of its width.
double leanOf(const Pixels& ink, const RECT& accent) {
    const auto middleOf = [&](LONG top, LONG bottom) {
        double sum = 0, count = 0;
        for (LONG y = top; y < bottom; ++y)
            for (LONG x = accent.left; x < accent.right; ++x)
                if (ink.isInk(x, y)) {
                    sum += x;
                    ++count;
                }
        return sum / std::max(count, 1.0);
    };
    const LONG half = heightOf(accent) / 2;
    return (middleOf(accent.top, accent.top + half) - middleOf(accent.bottom - half, accent.bottom)) /
           widthOf(accent);
}

bool areTwoDots(const RECT& one, const RECT& other) {
    return std::abs(one.top - other.top) <= 1 && std::abs(one.bottom - other.bottom) <= 1 &&
           std::abs(widthOf(one) - widthOf(other)) <= 1 && 2 * heightOf(one) <= 3 * widthOf(one);
}

Accent shapeOf(const RECT& accent, const Pixels& ink) {
    constexpr double leaning = 0.25, level = 0.1;
    const int width = widthOf(accent), height = heightOf(accent);
    const double lean = leanOf(ink, accent);
    if (std::abs(lean) > leaning && width < 2 * height) // some tildes lean, too
        return lean > 0 ? Acute : Grave;
    if (std::abs(lean) > level)
        return None;
    return 4 * width <= 5 * height ? Ring : Roof;
}

// In many faces it touches the A, which is one stroke there, two around the ring's white, and one again.
bool hasRingOnTop(const RECT& letter, const Pixels& ink) {
    bool isOpen = false;
    for (LONG y = letter.top; y < letter.top + 2 * heightOf(letter) / 5; ++y) {
        const bool isSingle = Strokes(ink, letter, y).count == 1;
        if (isOpen && isSingle) // two dots would be two pieces
            return blobsOf(ink.part({letter.left, letter.top, letter.right, y})).size() == 1;
        isOpen = !isSingle;
    }
    return false;
}

// By what is near a capital, but no part of the line above or of the letters beside it.
Accent accentAbove(const RECT& letter, const Pixels& ink) {
    constexpr int lowest = 14; // pixels; the accents of lower capitals have no shape
    const int height = heightOf(letter);
    const RECT above =
        common({letter.left - height / 4, letter.top - height / 2, letter.right + height / 4, letter.top},
               ink.bounds());
    std::vector<RECT> pieces = blobsIn(ink, above);
    std::erase_if(pieces, [&](const RECT& piece) {
        return piece.top == above.top || piece.left == above.left || piece.right == above.right ||
               piece.bottom == above.bottom || 6 * (above.bottom - piece.bottom) > height;
    });
    const bool areLarge =
        std::ranges::all_of(pieces, [&](const RECT& piece) { return 8 * heightOf(piece) >= height; });
    if (height < lowest || !areLarge)
        return None;
    if (pieces.empty())
        return hasRingOnTop(letter, ink) ? Ring : None;
    if (pieces.size() > 1)
        return pieces.size() == 2 && areTwoDots(pieces[0], pieces[1]) ? TwoDots : None;
    const Accent accent = shapeOf(pieces[0], ink);
    return accent == Ring && 9 * heightOf(pieces[0]) < 2 * height ? None : accent; // of two dots
}

} // namespace

std::u16string accentedCapitals(const OpticalReader& reader) {
    std::u16string accented;
    for (const Capital& capital : capitals)
        for (const std::u16string_view letters : capital.with)
            std::ranges::copy_if(letters, std::back_inserter(accented),
                                 [&](char16_t unit) { return reader.hasLetter(unit); });
    return accented;
}

void correctAccents(Line& line, const std::u16string& accented, const Pixels& ink) {
    if (accented.empty())
        return;
    for (size_t i = 0; i < line.words.size(); ++i) {
        std::vector<Letter*> letters;
        for (Letter& letter : line.words[i].letters)
            if (!isOneOf(letter.unit, u"'’‘“”\"")) // these stand as high as accents
                letters.push_back(&letter);
        if (std::ranges::none_of(letters, [](const Letter* letter) { return capitalOf(letter->unit); }))
            continue;
        const RECT word = common(wholeWord(line, i, i, ink), ink.bounds());
        const std::vector<RECT> bodies = signsIn(word, ink, (heightOf(word) + 1) / 2); // without accents
        if (letters.size() != bodies.size())
            continue;
        for (size_t at = 0; at < letters.size(); ++at)
            if (const Capital* const capital = capitalOf(letters[at]->unit)) {
                std::u16string printed(capital->with[accentAbove(bodies[at], ink)]);
                std::erase_if(printed, [&](char16_t unit) { return !isOneOf(unit, accented); });
                if (printed.size() == 1)
                    letters[at]->unit = printed[0];
            }
    }
}

} // namespace reading
