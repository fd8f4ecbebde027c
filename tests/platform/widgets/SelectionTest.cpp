// The selection that all lists share, without windows.
#include "platform/widgets/Selection.h"

#include <gtest/gtest.h>

#include <vector>

namespace platform {

// GoogleTest looks this up through the namespace of RowRange, so it has to stand in platform. A
// failed comparison of range lists then shows rows as "1-4" instead of raw bytes.
void PrintTo(const RowRange& range, std::ostream* out) { *out << range.first << '-' << range.last; }

} // namespace platform

namespace {

using platform::RowRange;
using platform::RowSet;
using platform::Selection;

using Ranges = std::vector<RowRange>;

// The ranges go through add() one by one, so the lists in the tables keep them apart and a set
// starts out exactly as written.
RowSet setOf(const Ranges& ranges) {
    RowSet set;
    for (const RowRange& range : ranges)
        set.add(range);
    return set;
}

// Ranges include both ends. A row inserted at 3 into 1-4 is not selected itself and pushes the old
// rows 3 and 4 on, which leaves 1-2 and 4-5; deleting row 3 from that closes the gap to 1-4 again.
TEST(RowSet, KeepsRangesApartAndInOrder) {
    const struct {
        const char* name;
        Ranges before;
        // A plain function pointer, so the lambdas in the table can't capture anything.
        void (*change)(RowSet&);
        Ranges after;
    } cases[] = {
        {"neighbours join",
         {{1, 2}, {5, 6}},
         [](RowSet& s) {
             s.add({3, 4});
         },
         {{1, 6}}},
        {"a wide one swallows",
         {{1, 2}, {5, 6}, {9, 9}},
         [](RowSet& s) {
             // 0-7 covers the first two ranges whole. Row 9 stays apart, because row 8 between
             // them is not selected.
             s.add({0, 7});
         },
         {{0, 7}, {9, 9}}},
        {"one between others",
         {{1, 1}, {9, 9}},
         [](RowSet& s) {
             s.add({5, 5});
         },
         {{1, 1}, {5, 5}, {9, 9}}},
        {"a hole is cut",
         {{1, 9}},
         [](RowSet& s) {
             s.remove({4, 5});
         },
         {{1, 3}, {6, 9}}},
        {"ends are cut",
         {{1, 4}, {6, 9}},
         [](RowSet& s) {
             s.remove({3, 7});
         },
         {{1, 2}, {8, 9}}},
        {"a row comes in between", {{1, 4}}, [](RowSet& s) { s.insertRow(3); }, {{1, 2}, {4, 5}}},
        {"a row comes before", {{1, 4}}, [](RowSet& s) { s.insertRow(1); }, {{2, 5}}},
        {"a row goes and the rest joins", {{1, 2}, {4, 5}}, [](RowSet& s) { s.deleteRow(3); }, {{1, 4}}},
        {"a selected row goes", {{1, 4}, {8, 8}}, [](RowSet& s) { s.deleteRow(2); }, {{1, 3}, {7, 7}}},
    };
    for (const auto& each : cases) {
        RowSet set = setOf(each.before);
        each.change(set);
        EXPECT_EQ(set.ranges(), each.after) << each.name;
    }
}

TEST(RowSet, IsWalkedAndCounted) {
    const RowSet set = setOf({{2, 3}, {7, 7}});
    std::vector<int> rows;
    // next() gives the first selected row after the given one, so -1 starts before row 0; a
    // negative answer ends the walk.
    for (int row = set.next(-1); row >= 0; row = set.next(row))
        rows.push_back(row);
    EXPECT_EQ(rows, (std::vector{2, 3, 7}));
    EXPECT_EQ(set.count(), 3);
    // Taking away rows that were never selected, here 4 to 6, does no harm.
    EXPECT_EQ(set.without(setOf({{3, 7}})).ranges(), (Ranges{{2, 2}}));
}

// The focus is compared apart from the rows, since it can stand on a row that isn't selected:
// control and a click on 2 deselects it, yet the focus goes there. Shift keeps its starting point:
// from 4, a click on 6 gives 4-6, and one on 2 then gives 2-4, not 2-6.
TEST(Selection, FollowsClicksAndKeys) {
    // The values serve as bits: Shift is 1, Control is 2, and Both is 3, which holds the two. A
    // change of their order would break the tests with & below.
    enum Keys { None, Shift, Control, Both };
    struct Step {
        enum { Click, Move } what;
        int row;
        Keys keys;
    };
    const struct {
        const char* name;
        std::vector<Step> steps;
        Ranges rows;
        int focus;
    } cases[] = {
        {"a click takes all", {{Step::Click, 2, None}, {Step::Click, 5, None}}, {{5, 5}}, 5},
        {"control adds and takes away",
         {{Step::Click, 2, None}, {Step::Click, 5, Control}, {Step::Click, 2, Control}},
         {{5, 5}},
         2},
        {"shift reaches from the last click",
         {{Step::Click, 4, None}, {Step::Click, 6, Shift}, {Step::Click, 2, Shift}},
         {{2, 4}},
         2},
        {"both keep the rest",
         {{Step::Click, 0, None}, {Step::Click, 4, Control}, {Step::Click, 6, Both}},
         {{0, 0}, {4, 6}},
         6},
        {"arrows take the selection along", {{Step::Click, 1, None}, {Step::Move, 2, None}}, {{2, 2}}, 2},
        {"control moves the focus alone", {{Step::Click, 1, None}, {Step::Move, 3, Control}}, {{1, 1}}, 3},
        {"shift with arrows",
         {{Step::Click, 1, None}, {Step::Move, 2, Shift}, {Step::Move, 3, Shift}},
         {{1, 3}},
         3},
    };
    for (const auto& each : cases) {
        Selection selection;
        for (const Step& step : each.steps) {
            const bool shift = step.keys & Shift, control = step.keys & Control;
            if (step.what == Step::Click)
                selection.click(step.row, shift, control);
            else
                selection.move(step.row, shift, control);
        }
        EXPECT_EQ(selection.rows.ranges(), each.rows) << each.name;
        EXPECT_EQ(selection.focus, each.focus) << each.name;
    }
}

} // namespace
