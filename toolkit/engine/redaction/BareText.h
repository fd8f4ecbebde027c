// Nothing but the letters and figures of a text, as redaction compares them, with what parts them: a reader
// takes "07700 900461" and "07700900461" for the same number.
#pragma once

#include "toolkit/engine/tree/PageTree.h"

#include <string>
#include <vector>

namespace engine {

struct BareText {
    // By a blank, apostrophe or hyphen; by anything else; in the next paragraph or cell.
    enum Parting : char { Joined, Apart, FarApart, InNextParagraph };

    BareText(std::u16string_view text, DWORD findFlags);
    // A letter with one of these flags becomes a 0.
    BareText(const PageTree& tree, DWORD hidingFlags, DWORD findFlags);

    std::u16string letters;
    std::vector<int> positions;
    std::vector<Parting> partings; // from the letter before
    bool hasSigns = false;

    bool endsAt(size_t i) const { return i == letters.size() || partings[i]; }

    // Passages of whole words with so many letters, or a few less or more. Of those that begin with the same
    // word the first that `isWanted`, since the next word may seem to belong to it, too.
    template <class IsWanted>
    std::vector<LLERange> passagesThat(size_t count, size_t more, const IsWanted& isWanted) const {
        std::vector<LLERange> found;
        for (size_t first = 0; first < letters.size(); ++first) {
            const size_t longest = std::min(count + more, letters.size() - first);
            for (size_t length = std::max<size_t>(1, count - std::min(count, more));
                 partings[first] && length <= longest; ++length)
                if (endsAt(first + length) && isWanted(std::u16string_view(letters).substr(first, length))) {
                    found.push_back({positions[first], positions[first + length - 1] + 1});
                    break;
                }
        }
        return found;
    }

    // Passages of the page that lack the wanted text, but would be it with so many other signs at most. A gap
    // between words counts as a sign; signs that look the same in numbers are no others.
    std::vector<LLERange> nearlyAs(const BareText& wanted, size_t misread, DWORD findFlags,
                                   const PageTree& tree) const;

private:
    std::u16string withGaps(std::u16string_view passage) const; // of the letters
    void add(char16_t unit, int position, DWORD findFlags);
    void addLetter(char16_t letter, int position);

    Parting next = FarApart;
};

bool hasFigure(std::u16string_view letters);

// Equal for numbers that a reader takes for each other, also where one sign was read as two: "GB0O5".
std::u16string asNumber(std::u16string_view letters, DWORD findFlags);

// How many signs of a text recognition may have misread, added or left out without making another of it.
size_t mostMisreadSigns(std::u16string_view letters);

} // namespace engine
