/*
 * Checks the ruler arithmetic without a window: which numbers and small ticks remain at a zoom,
 * and how far a table border may be dragged, compared with a plain recomputation of the moved
 * borders.
 */
#include "editor/view/rulers/RulerScale.h"

#include "frame/text/HLEMeasure.h"

#include <gtest/gtest.h>

TEST(RulerScale, NumbersAndTicksThinOutWithTheZoom) {
    const struct {
        int zoom;
        std::vector<int> numbers;
        bool smallTicks;
    } cases[] = {{100, {1, 2, 3, 5, 1}, true}, {25, {1, 2, 3, 5, 1}, false}, {10, {2}, false}};
    for (const auto& [zoom, numbers, smallTicks] : cases) {
        const CRulerScale scale{.nPageLength = 7 * 1440, .nZoom = zoom, .nUnit = HLE_INCHES};
        std::vector<int> shown;
        bool small = false;
        for (const CRulerTick& tick : CalcRulerTicks(scale, 1440, 5 * 1440)) {
            // Length 0 marks a tick that carries a number, length 2 a small one.
            if (tick.nLength == 0)
                shown.push_back(tick.nNumber);
            small |= tick.nLength == 2;
        }
        EXPECT_EQ(shown, numbers) << zoom;
        EXPECT_EQ(small, smallTicks) << zoom;
    }
}

// Against the rule itself: a place is allowed when the table that results is a proper one.
TEST(RulerScale, ABorderReachesExactlyThePlacesThatLeaveAProperTable) {
    const std::vector<int> borders{2, 6, 11, 15};
    constexpr int minCell = 3, end = 20;
    for (const bool following : {false, true})
        for (size_t index = 1; index < borders.size(); ++index)
            for (int place = -2; place < 25; ++place) {
                // For index 1, minCell gives 5 to 8 when the border moves alone (2 + 3 to 11 - 3).
                // With the following ones along, it may go to 11, where the last border, 15 + 5,
                // meets the end at 20.
                std::vector<int> moved = borders;
                for (size_t i = index; i < (following ? moved.size() : index + 1); ++i)
                    moved[i] += place - borders[index];
                bool proper = moved.back() <= end;
                for (size_t i = 1; i < moved.size(); ++i)
                    proper &= moved[i] - moved[i - 1] >= minCell;
                const CRulerLimits limits = CalcBorderLimits(borders, index, {0, end}, minCell, following);
                // Clamp leaves a place unchanged exactly when it lies within the limits.
                EXPECT_EQ(limits.Clamp(place) == place, proper) << index << " to " << place;
            }
}
