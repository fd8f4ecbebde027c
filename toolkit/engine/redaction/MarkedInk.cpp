#include "toolkit/engine/redaction/MarkedInk.h"

#include "platform/core/Rectangles.h"
#include "toolkit/engine/LLERedaction.h"
#include "toolkit/engine/redaction/InkFinder.h"
#include "toolkit/engine/redaction/Redaction.h"
#include "toolkit/engine/tree/Unshared.h"
#include "toolkit/engine/tree/Words.h"

#include <algorithm>
#include <set>

using namespace store;

namespace engine {

namespace {

struct MarkedLetter {
    int position;
    RECT place; // empty for one that was typed where the text had nothing
    bool hasNoPlace() const { return IsRectEmpty(&place) != FALSE; }
};

// In paragraphs that the other text doesn't share.
std::vector<MarkedLetter> markedLettersIn(const PageTree& tree, const PageTree& other, LLERange typed) {
    const auto [own, others] = unsharedParagraphs(tree, other);
    std::set<const Paragraph*> shared;
    for (const ParagraphPlace& place : others)
        shared.insert(place.paragraph);
    std::vector<MarkedLetter> marked;
    for (const ParagraphPlace& place : own)
        if (!shared.contains(place.paragraph))
            for (int position = place.start; position < place.end(); ++position)
                if (const LLELetter& letter = place.paragraph->letters[size_t(position - place.start)];
                    letter.flags & LETTER_REDACTIONMARK && !isSpace(letter.unit) &&
                    (position < typed.start || position >= typed.end))
                    marked.push_back({position, letter.place});
    return marked;
}

std::vector<LLERange> rangesOf(const std::vector<MarkedLetter>& letters) {
    std::vector<LLERange> ranges;
    for (const MarkedLetter& letter : letters) {
        if (ranges.empty() || letter.position > ranges.back().end + 1) // else there is a blank at most
            ranges.push_back({letter.position, letter.position});
        ranges.back().end = letter.position + 1;
    }
    return ranges;
}

std::vector<RECT> inkIn(const PageTree& tree, const std::vector<LLERange>& ranges, const Page& page) {
    NodeIds ids;
    PageEditor former(tree, ids);
    if (wasStraightened(page))
        layOnInk(former, *page.picture);
    return inkOf(former.tree(), ranges, *page.picture);
}

} // namespace

void keepMarkedInk(PageEditor& changed, const PageTree& before, const Page& page, LLERange typedBefore,
                   LLERange typed) {
    std::vector<MarkedLetter> gone = markedLettersIn(before, changed.tree(), typedBefore);
    if (gone.empty() || !page.picture)
        return;
    const std::vector<MarkedLetter> left = markedLettersIn(changed.tree(), before, typed);
    const bool lacksTyped = std::ranges::count_if(left, &MarkedLetter::hasNoPlace) <
                            std::ranges::count_if(gone, &MarkedLetter::hasNoPlace);
    std::erase_if(gone, [&](const MarkedLetter& letter) {
        const auto isIt = [&](const MarkedLetter& other) { return EqualRect(&other.place, &letter.place); };
        return letter.hasNoPlace() ? !lacksTyped : std::ranges::any_of(left, isIt);
    });
    if (gone.empty())
        return;
    const std::vector<RECT> ink = inkIn(before, rangesOf(gone), page);
    changed.changePage([&](PageText& text) { std::ranges::copy(ink, std::back_inserter(text.markedInk)); });
}

void markInk(LLELetter& letter, const std::vector<RECT>& markedInk) {
    const POINT centre = platform::centreOf(letter.place);
    if (std::ranges::any_of(markedInk, [&](const RECT& ink) { return PtInRect(&ink, centre); }))
        letter.flags |= LETTER_REDACTIONMARK;
}

} // namespace engine

using namespace engine;

std::vector<RECT> LLEFindMarkedInk(const Page& page) {
    if (!page.text || !page.picture || !LLEHasRedactionMarks(*page.text))
        return {};
    const PageTree tree(page.text);
    std::vector<RECT> ink = inkIn(tree, markedForRedaction(tree), page);
    std::ranges::copy(page.text->markedInk, std::back_inserter(ink));
    return ink;
}

TextRef LLEWithInkMarked(const TextRef& text, const std::vector<RECT>& ink) {
    if (!text || ink.empty())
        return text;
    NodeIds ids;
    PageEditor editor(PageTree(text), ids);
    editor.changeLetters({0, editor.tree().length()}, [&](LLELetter& letter) { markInk(letter, ink); });
    editor.changePage([&](PageText& page) { page.markedInk = ink; }); // reading may have missed some of it
    return editor.tree().root();
}
