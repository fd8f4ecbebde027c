#include "toolkit/engine/redaction/BareText.h"

#include "platform/core/Unicode.h"
#include "toolkit/engine/redaction/NameWords.h"
#include "toolkit/engine/redaction/Occurrences.h"
#include "toolkit/engine/tree/Words.h"

#include <algorithm>
#include <utility>

using namespace store;

namespace engine {

BareText::BareText(std::u16string_view text, DWORD findFlags) {
    for (const char16_t unit : text)
        add(unit, 0, findFlags);
}

BareText::BareText(const PageTree& tree, DWORD hidingFlags, DWORD findFlags) {
    for (const ParagraphPlace& place : tree.paragraphs()) {
        int position = place.start;
        for (const LLELetter& letter : place.paragraph->letters)
            if (letter.flags & hidingFlags)
                addLetter(u'\0', position++);
            else
                add(letter.unit, position++, findFlags);
        next = InNextParagraph;
    }
}

std::vector<LLERange> BareText::nearlyAs(const BareText& wanted, size_t misread, DWORD findFlags) const {
    const bool isNumber = hasFigure(wanted.letters);
    const auto printed = [&](const BareText& text, std::u16string_view passage) {
        const std::u16string signs = text.withGaps(passage);
        return isNumber ? asNumber(signs, findFlags) : signs;
    };
    const std::u16string own = printed(wanted, wanted.letters);
    std::vector<LLERange> found;
    for (size_t most = 1; most <= misread; ++most) // the nearest first: "12 B" is rather "12 8" than "12"
        for (const LLERange range : passagesThat(wanted.letters.size(), most, [&](std::u16string_view read) {
                 return read.find(wanted.letters) == read.npos && hasFigure(read) == isNumber &&
                        distanceBetween(printed(*this, read), own) <= most;
             }))
            if (!std::ranges::count(found, range.start, &LLERange::start))
                found.push_back(range);
    return found;
}

std::u16string BareText::withGaps(std::u16string_view passage) const {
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
        for (const char16_t part : comparable({&plain, 1}, findFlags))
            addLetter(part, position);
    } else if (isSpace(plain) || plain == u'\'' || plain == u'-') {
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
        if (figures.empty() || figures.back() != figure || former == unit)
            figures += figure;
        former = unit;
    }
    return figures;
}

size_t mostMisreadSigns(size_t letters) {
    constexpr size_t shortest = 4, middling = 6;
    return letters < shortest ? 0 : letters < middling ? 1 : 2;
}

} // namespace engine
