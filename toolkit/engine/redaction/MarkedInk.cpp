/*
 * Remembers on the page where ink lies whose letters an edit has taken away, and puts redaction
 * marks on letters that stand on marked ink. keepDeletedInk compares the tree before an edit with
 * the changed one, in the paragraphs they don't share, and appends to two lists in the page's
 * text: unmarkedInk for letters without a redaction mark, markedInk for those with one.
 * LLEFindMarkedInk joins the ink of text that is still marked with the remembered markedInk.
 * LLEWithInkMarked goes the other way: it takes a list of ink and flags the letters whose centres
 * lie in it.
 */
#include "toolkit/engine/redaction/MarkedInk.h"

#include "platform/core/Rectangles.h"
#include "toolkit/engine/LLERedaction.h"
#include "toolkit/engine/redaction/InkFinder.h"
#include "toolkit/engine/redaction/Redaction.h"
#include "toolkit/engine/tree/Unshared.h"
#include "toolkit/engine/tree/Words.h"

#include <algorithm>
#include <functional>
#include <set>
#include <tuple>

using namespace store;

namespace engine {

namespace {

// The position counts in the tree that the letter was taken from, so positions of two trees can't
// be compared; places can.
struct MarkedLetter {
    int position;
    RECT place; // empty for one that was typed where the text had nothing
    bool hasNoPlace() const { return IsRectEmpty(&place) != FALSE; }
};

// In paragraphs that the other text doesn't share, without blanks.
void forEachLetterIn(const PageTree& tree, const PageTree& other,
                     const std::function<void(int position, const LLELetter& letter)>& use) {
    // A paragraph that is in both lists is the same object, so its letters are unchanged even if
    // its position isn't. It is told by its address.
    const auto [own, others] = unsharedParagraphs(tree, other);
    std::set<const Paragraph*> shared;
    for (const ParagraphPlace& place : others)
        shared.insert(place.paragraph);
    for (const ParagraphPlace& place : own)
        if (!shared.contains(place.paragraph))
            for (int position = place.start; position < place.end(); ++position)
                if (const LLELetter& letter = place.paragraph->letters[size_t(position - place.start)];
                    !isSpace(letter.unit))
                    use(position, letter);
}

std::vector<MarkedLetter> markedLettersIn(const PageTree& tree, const PageTree& other, LLERange typed) {
    std::vector<MarkedLetter> marked;
    forEachLetterIn(tree, other, [&](int position, const LLELetter& letter) {
        // With the default range {0, 0} no position is left out.
        if (letter.flags & LETTER_REDACTIONMARK && (position < typed.start || position >= typed.end))
            marked.push_back({position, letter.place});
    });
    return marked;
}

// Without those of a passage that is being typed: with every key they share its places anew.
std::vector<const LLELetter*> lettersWithInk(const PageTree& tree, const PageTree& other, LLERange typed) {
    // These point into the paragraphs of the tree and are good only as long as those live. In the
    // typed range a letter needs hasPlace(); elsewhere hasInk() is enough.
    std::vector<const LLELetter*> letters;
    forEachLetterIn(tree, other, [&](int position, const LLELetter& letter) {
        if (letter.hasPlace() || (letter.hasInk() && (position < typed.start || position >= typed.end)))
            letters.push_back(&letter);
    });
    return letters;
}

void keepUnmarkedInk(PageEditor& changed, const PageTree& before, LLERange typedBefore, LLERange typed) {
    const auto former = lettersWithInk(before, changed.tree(), typedBefore),
               now = lettersWithInk(changed.tree(), before, typed);
    const auto isInSamePlace = [](const LLELetter* one, const LLELetter* other) {
        return EqualRect(&one->place, &other->place) != FALSE;
    };
    // Most edits leave all but a few letters of a paragraph as they were.
    const auto [start, startNow] = std::ranges::mismatch(former, now, isInSamePlace);
    // The search from the back stops at `start`, so that no letter is matched twice. For places A
    // B C D before and A B D now, the front stops at C, the back matches D, and C alone is left
    // between them.
    const auto end = std::mismatch(former.rbegin(), std::reverse_iterator(start), now.rbegin(),
                                   std::reverse_iterator(startNow), isInSamePlace)
                         .first.base();
    // Marked letters are left to keepDeletedInk, which puts their ink in the other list.
    std::vector<RECT> gone;
    for (const LLELetter* letter : std::span(start, end))
        if (!(letter->flags & LETTER_REDACTIONMARK))
            gone.push_back(letter->place);
    if (gone.empty())
        return;
    // What was pasted and deleted again is known already.
    std::vector<RECT> known = before.text().unmarkedInk;
    // A letter that was only moved within the text still has its place here, so its ink isn't
    // taken for deleted.
    for (const LLELetter* letter : now)
        known.push_back(letter->place);
    const auto inOrder = [](const RECT& place) {
        return std::tuple(place.top, place.left, place.bottom, place.right);
    };
    // binary_search below needs this same order. The tuple has all four sides, so that only an
    // identical rectangle counts as known.
    std::ranges::sort(known, {}, inOrder);
    std::erase_if(gone, [&](const RECT& place) {
        return std::ranges::binary_search(known, inOrder(place), {}, inOrder);
    });
    if (!gone.empty())
        changed.changePage(
            [&](PageText& text) { std::ranges::copy(gone, std::back_inserter(text.unmarkedInk)); });
}

// Expects the letters in rising order. Positions 4, 5 and 7 become the one range 4 to 8, end
// excluded, if the blank at 6 is marked too; otherwise they become 4 to 6 and 7 to 8.
std::vector<LLERange> rangesOf(const std::vector<MarkedLetter>& letters, const PageTree& tree) {
    std::vector<LLERange> ranges;
    const auto continuesLast = [&](int position) {
        // No position equals INT32_MIN or the number after it, so the first letter always opens a
        // range and letterAt isn't asked for a position that doesn't exist.
        const int end = ranges.empty() ? INT32_MIN : ranges.back().end;
        return position == end ||
               (position == end + 1 && tree.letterAt(end).flags & LETTER_REDACTIONMARK); // a blank
    };
    for (const MarkedLetter& letter : letters) {
        if (!continuesLast(letter.position))
            ranges.push_back({letter.position, letter.position});
        ranges.back().end = letter.position + 1;
    }
    return ranges;
}

// The ranges are positions in `tree`. For a straightened page the letters are laid on the ink in
// an editor of its own, so the caller's tree stays as it is.
std::vector<RECT> inkIn(const PageTree& tree, const std::vector<LLERange>& ranges, const Page& page) {
    NodeIds ids;
    PageEditor former(tree, ids);
    if (wasStraightened(page))
        layOnInk(former, *page.picture);
    return inkOf(former.tree(), ranges, *page.picture);
}

} // namespace

void keepDeletedInk(PageEditor& changed, const PageTree& before, const Page& page, LLERange typedBefore,
                    LLERange typed) {
    if (!page.picture)
        return;
    keepUnmarkedInk(changed, before, typedBefore, typed);
    std::vector<MarkedLetter> gone = markedLettersIn(before, changed.tree(), typedBefore);
    if (gone.empty())
        return;
    const std::vector<MarkedLetter> left = markedLettersIn(changed.tree(), before, typed);
    // Letters without a place can't be told apart, so they are only counted. If 3 are gone and 2
    // are left, all 3 stay in `gone`; if as many are left, all are dropped from it.
    const bool lacksTyped = std::ranges::count_if(left, &MarkedLetter::hasNoPlace) <
                            std::ranges::count_if(gone, &MarkedLetter::hasNoPlace);
    std::erase_if(gone, [&](const MarkedLetter& letter) {
        const auto isIt = [&](const MarkedLetter& other) { return EqualRect(&other.place, &letter.place); };
        return letter.hasNoPlace() ? !lacksTyped : std::ranges::any_of(left, isIt);
    });
    if (gone.empty())
        return;
    std::vector<RECT> ink = inkIn(before, rangesOf(gone, before), page);
    std::erase_if(ink, [&](const RECT& place) {
        return std::ranges::any_of(before.text().markedInk,
                                   [&](const RECT& known) { return EqualRect(&known, &place); });
    });
    if (!ink.empty())
        changed.changePage(
            [&](PageText& text) { std::ranges::copy(ink, std::back_inserter(text.markedInk)); });
}

// Only adds the mark, never takes one away. PtInRect leaves out the right and bottom edges, so a
// centre at x = 20 isn't in ink that reaches from 10 to 20.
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
    // This has to cover the whole text, as the ink is given by place and not by position.
    editor.changeLetters({0, editor.tree().length()}, [&](LLELetter& letter) { markInk(letter, ink); });
    editor.changePage([&](PageText& page) { page.markedInk = ink; }); // reading may have missed some of it
    return editor.tree().root();
}
