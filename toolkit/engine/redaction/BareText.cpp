/*
 * Reduces a page or a wanted text to comparable letters and finds passages that nearly match it.
 * letters, positions and partings run in parallel and grow together in addLetter(); `next` holds
 * the parting that the following letter will get. nearlyAs() lets passagesThat() propose passages
 * of whole words and measures their distance with gaps counted, after turning signs that look
 * alike in numbers into the same figure.
 */
#include "toolkit/engine/redaction/BareText.h"

#include "platform/core/Unicode.h"
#include "toolkit/engine/redaction/NameWords.h"
#include "toolkit/engine/redaction/Occurrences.h"
#include "toolkit/engine/tree/Words.h"

#include <algorithm>
#include <utility>

using namespace store;

namespace engine {
namespace {

constexpr size_t shortNumber = 3; // figures

// As "2/15" is of "2/15/2010".
bool isPieceOfNumber(const PageTree& tree, LLERange range) {
    const auto goesOn = [&](int position, int step) {
        const char16_t sign = tree.letterAt(position).unit;
        return sign && !isSpace(sign) && platform::isDigit(tree.letterAt(position + step).unit);
    };
    return goesOn(range.start - 1, -1) || goesOn(range.end, 1);
}

} // namespace

BareText::BareText(std::u16string_view text, DWORD findFlags) {
    for (const char16_t unit : text)
        add(unit, 0, findFlags);
}

BareText::BareText(const PageTree& tree, DWORD hidingFlags, DWORD findFlags) {
    for (const ParagraphPlace& place : tree.paragraphs()) {
        // Hidden letters are counted as well, so positions stay those of the page. Their 0 also
        // keeps the letters on either side from adjoining.
        int position = place.start;
        for (const LLELetter& letter : place.paragraph->letters)
            if (letter.flags & hidingFlags)
                addLetter(u'\0', position++);
            else
                add(letter.unit, position++, findFlags);
        next = InNextParagraph;
    }
}

std::vector<LLERange> BareText::nearlyAs(const BareText& wanted, size_t misread, DWORD findFlags,
                                         const PageTree& tree) const {
    const size_t count = wanted.letters.size();
    const bool isNumber = hasFigure(wanted.letters), isShort = isNumber && count <= shortNumber;
    const auto printed = [&](const BareText& text, std::u16string_view passage) {
        const std::u16string signs = text.withGaps(passage);
        return isNumber ? asNumber(signs, findFlags) : signs;
    };
    const std::u16string own = printed(wanted, wanted.letters);
    // A start that an earlier round found keeps its range, so the nearer match wins.
    std::vector<LLERange> found;
    for (size_t most = 1; most <= misread; ++most) { // the nearest first: "12 B" is rather "12 8" than "12"
        // What is nearly a short text has as many signs: numbers like "48" are too many to stand for "482".
        const bool isLong = count >= 2 * (most + 1);
        // With one sign misread, a text of 4 letters is compared with passages of 3 to 5, one of 3
        // with passages of exactly 3. For two misread signs the length may vary from 6 letters on.
        for (const LLERange range : passagesThat(count, isLong ? most : 0, [&](std::u16string_view read) {
                 return read.find(wanted.letters) == read.npos && hasFigure(read) == isNumber &&
                        distanceBetween(printed(*this, read), own) <= most;
             }))
            if (!std::ranges::count(found, range.start, &LLERange::start) &&
                !(isShort && isPieceOfNumber(tree, range)))
                found.push_back(range);
    }
    return found;
}

std::u16string BareText::withGaps(std::u16string_view passage) const {
    // `passage` has to be a view into letters, for its address gives the index of its partings.
    // The parting before its first letter lies outside and is left out.
    const auto first = size_t(passage.data() - letters.data());
    std::u16string text;
    for (size_t i = 0; i < passage.size(); ++i) {
        if (i > 0 && partings[first + i])
            text += u' ';
        text += passage[i];
    }
    return text;
}

void BareText::add(char16_t unit, int position, DWORD findFlags) {
    const char16_t plain = plainSign(unit);
    if (platform::isLetter(plain) || platform::isDigit(plain) || platform::isCombiningMark(plain)) {
        // One sign may become several comparable letters. They share its position, and those after
        // the first are Joined.
        for (const char16_t part : comparable({&plain, 1}, findFlags))
            addLetter(part, position);
    } else if (isSpace(plain) || plain == u'\'' || plain == u'-') {
        // A blank after a comma leaves FarApart as it is, for the stronger parting wins.
        next = std::max(next, Apart);
    } else {
        next = FarApart;
        hasSigns = true;
    }
}

void BareText::addLetter(char16_t letter, int position) {
    letters += letter;
    positions.push_back(position);
    partings.push_back(std::exchange(next, Joined));
}

bool hasFigure(std::u16string_view letters) { return std::ranges::any_of(letters, platform::isDigit); }

std::u16string asNumber(std::u16string_view letters, DWORD findFlags) {
    std::u16string figures;
    char16_t former = 0;
    for (const char16_t unit : letters) {
        const char16_t figure = asFigure(unit, findFlags);
        // Where 0 and O both become the figure 0, "0O" gives one 0, but "00" keeps two, since
        // there the sign itself repeats.
        if (figures.empty() || figures.back() != figure || former == unit)
            figures += figure;
        former = unit;
    }
    return figures;
}

// Numbers of 3 or 4 signs allow 1 and longer ones 2; words of 4 or 5 letters allow 1 and longer
// ones 2. Shorter texts allow none.
size_t mostMisreadSigns(std::u16string_view letters) {
    const bool isNumber = hasFigure(letters);
    const size_t shortest = isNumber ? shortNumber : 4, middling = isNumber ? 5 : 6;
    return letters.size() < shortest ? 0 : letters.size() < middling ? 1 : 2;
}

} // namespace engine
