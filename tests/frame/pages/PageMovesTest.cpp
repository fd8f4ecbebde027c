// Every small document, every choice of pages, every place: moving page by page gives what taking all of them
// out and putting them in at once gives.
#include "frame/pages/PageMoves.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <functional>
#include <numeric>

namespace {

using Pages = std::vector<int>;

// Each page is named by its first position, so a changed order can be read from the numbers.
Pages documentOf(int count) {
    Pages pages(static_cast<size_t>(count));
    std::iota(pages.begin(), pages.end(), 0);
    return pages;
}

// The bits of `choice` say which pages are taken: with three pages, 5 is binary 101 and gives
// pages 0 and 2. Choices are never empty and come in ascending order. A place equal to the count
// is behind the last page.
void forAllCases(const std::function<void(int count, const Pages& chosen, int place)>& check) {
    for (int count = 1; count <= 7; ++count)
        for (int choice = 1; choice < 1 << count; ++choice)
            for (int place = 0; place <= count; ++place) {
                Pages chosen;
                for (int page = 0; page < count; ++page)
                    if (choice >> page & 1)
                        chosen.push_back(page);
                check(count, chosen, place);
            }
}

// The pages without the chosen ones, and those in front of the first that stays at or behind `place`.
Pages takenOutAndPutIn(int count, const Pages& chosen, int place) {
    // With four pages, 0 and 2 chosen and place 3, page 1 comes first, then 0 and 2, then 3: 1, 0,
    // 2, 3.
    Pages result;
    const auto isChosen = [&](int page) { return std::count(chosen.begin(), chosen.end(), page) > 0; };
    for (int page = 0; page < place; ++page)
        if (!isChosen(page))
            result.push_back(page);
    result.insert(result.end(), chosen.begin(), chosen.end());
    for (int page = place; page < count; ++page)
        if (!isChosen(page))
            result.push_back(page);
    return result;
}

TEST(PageMoves, DropWithinADocument) {
    forAllCases([](int count, const Pages& chosen, int drop) {
        Pages pages = documentOf(count);
        for (const PageMove& move : MovesForDrop(chosen, drop)) {
            // Here the page goes in before it is taken out, so `to` counts with the page still in
            // place. From 1 to 3, 0123 becomes 01213 and then 0213. An insertion at or before
            // `from` pushes the old page one further, hence the added 1.
            const int page = pages[size_t(move.from)];
            pages.insert(pages.begin() + move.to, page);
            pages.erase(pages.begin() + move.from + (move.to <= move.from));
        }
        EXPECT_EQ(pages, takenOutAndPutIn(count, chosen, drop));
        // A step to from + 1 would change nothing either but counts as a move here, so a page that
        // stays must get from == to.
        const bool moves = std::ranges::any_of(MovesForDrop(chosen, drop),
                                               [](const PageMove& move) { return move.from != move.to; });
        EXPECT_EQ(moves, pages != documentOf(count)); // else there were steps to undo that show nothing
    });
}

TEST(PageMoves, CutAndPastedWithinADocument) {
    forAllCases([](int count, const Pages& chosen, int target) {
        if (target == count)
            return;
        Pages pages = documentOf(count);
        for (const PageMove& move : MovesForPaste(chosen, target, PastedPages::Moved, true)) {
            const int page = pages[size_t(move.from)];
            // Taken out first, so `to` counts without the page: 0123 becomes 0213 with from 1 and
            // to 2, where a drop needs 3.
            pages.erase(pages.begin() + move.from);
            pages.insert(pages.begin() + move.to, page);
        }
        EXPECT_EQ(pages, takenOutAndPutIn(count, chosen, target));
    });
}

TEST(PageMoves, CopiedWithinADocument) {
    forAllCases([](int count, const Pages& chosen, int target) {
        Pages pages = documentOf(count), expected = pages;
        for (const PageMove& copy : MovesForPaste(chosen, target, PastedPages::Copied, true)) {
            // Copies shift what is behind them: once page 0 of 012 is copied to the front, page 2
            // stands at 3.
            const int page = pages[size_t(copy.from)];
            pages.insert(pages.begin() + copy.to, page);
        }
        expected.insert(expected.begin() + target, chosen.begin(), chosen.end());
        EXPECT_EQ(pages, expected);
    });
}

TEST(PageMoves, FromAnotherDocument) {
    forAllCases([](int count, const Pages& chosen, int target) {
        for (const PastedPages kind : {PastedPages::Moved, PastedPages::Copied}) {
            // Seven pages with numbers of their own, so every target up to 7 exists and none can
            // be mistaken for a page of the source.
            Pages source = documentOf(count), pages = {70, 71, 72, 73, 74, 75, 76}, expected = pages;
            for (const PageMove& step : MovesForPaste(chosen, target, kind, false)) {
                const int page = source[size_t(step.from)];
                // Moved pages leave the source, so later positions there shrink; with copies they
                // stay as they were.
                if (kind == PastedPages::Moved)
                    source.erase(source.begin() + step.from);
                pages.insert(pages.begin() + step.to, page);
            }
            expected.insert(expected.begin() + target, chosen.begin(), chosen.end());
            EXPECT_EQ(pages, expected);
        }
    });
}

TEST(PageMoves, WithoutAViewingPageTheyGoToTheFront) {
    // A target of -1 stands for no viewing page, and the copy of page 2 goes to position 0.
    EXPECT_EQ(MovesForPaste({2}, -1, PastedPages::Copied, true), (std::vector<PageMove>{{2, 0}}));
}

} // namespace
