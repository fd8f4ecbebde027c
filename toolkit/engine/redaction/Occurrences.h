// Where a text stands on a page for somebody who reads it, for marking and redacting. Recognition changes
// what stands between letters: it divides words at the ends of lines, columns and boxes, mistakes
// apostrophes, hyphens and blanks for each other, and tears lines into boxes. A search in the letters alone
// would miss such a place.
#pragma once

#include "toolkit/engine/LLERedaction.h"
#include "toolkit/engine/redaction/SignPlaces.h"
#include "toolkit/engine/tree/PageTree.h"

#include <memory>
#include <string_view>

namespace engine {

// For comparing letters. Of `findFlags` LLE_FIND_MATCHCASE and LLE_FIND_TOREDACT count.
std::u16string comparable(std::u16string_view text, DWORD findFlags);
// Equal for comparable letters and figures that recognition takes for each other in numbers.
char16_t asFigure(char16_t unit, DWORD findFlags);

// A page on which many texts are looked for: what each search needs of it is made only once. For one thread
// at a time.
class SearchedPage {
public:
    SearchedPage(PageTree tree, DWORD findFlags); // of which those for finding texts to redact count
    ~SearchedPage();

    const PageTree& tree() const;
    DWORD findFlags() const;
    bool suits(DWORD findFlags) const;
    const LLEOccurrences& occurrencesOf(std::u16string_view text) const; // until the next call
    const SignPlaces<char16_t>& signs() const; // positions; 0 for soft hyphens and ends of paragraphs

private:
    struct Prepared;
    const std::unique_ptr<Prepared> prepared;
};
LLEOccurrences occurrencesOf(const PageTree& tree, std::u16string_view text, DWORD findFlags);

// Body: commands/FindReplace.cpp.
bool isReadable(const SearchedPage& page, const LLEString& what, DWORD hidingFlag);

} // namespace engine
