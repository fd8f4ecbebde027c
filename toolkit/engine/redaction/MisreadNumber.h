// Whether numbers on a page may be a listed one that recognition misread. Others come close to it, too, so
// the signs that differ have to look like a misreading.
#pragma once

#include "toolkit/engine/redaction/BareText.h"

#include <compare>

namespace engine {

// Years stand on most pages, and near each other: one of which recognition was sure is hardly another.
bool isYear(std::u16string_view text);

class MisreadNumber {
public:
    MisreadNumber(const PageTree& tree, const BareText& page, const BareText& wanted, DWORD findFlags);

    // Passages with so many signs changed, added or left out. A gap counts as a sign.
    std::vector<LLERange> find(size_t misread) const;
    size_t mostMisread() const;

private:
    struct Sign {
        char16_t unit;
        bool isDoubted = false;
    };
    using Signs = std::vector<Sign>;
    struct Passage {
        Signs signs;
        bool hasSignBefore, hasSignBehind; // which may have been a figure
    };
    struct Difference {
        size_t signs = 0;
        // To their having been misread: recognition was sure of a sign, or never takes the one for the other.
        int objections = 0;
        auto operator<=>(const Difference&) const = default;
        Difference with(bool isUsual, bool isDoubted) const {
            return {signs + 1, objections + !isUsual + !isDoubted};
        }
    };

    Signs signsOf(const BareText& text, std::u16string_view passage) const;
    bool isDoubtfulBetween(size_t former, size_t next) const; // letters of the page
    Difference differenceOf(const Passage& passage, size_t most) const;
    bool mayBeWanted(std::u16string_view passage, size_t misread) const;

    const PageTree& tree;
    const BareText &page, &wanted;
    const DWORD flags;
    const Signs own;
};

} // namespace engine
