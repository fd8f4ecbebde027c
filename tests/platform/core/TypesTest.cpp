/*
 * Checks plain value helpers against tables of expected results, then the order in which a handle
 * table gives out its numbers. The cases of a table run through the same assertions, so a new case
 * is one more row. The handle test is a single sequence, where the expected numbers depend on the
 * additions and removals before them.
 */
#include "platform/core/Types.h"
#include "platform/core/Handle.h"

#include <gtest/gtest.h>

TEST(Types, MulDivRoundsHalvesAwayFromZero) {
    const struct {
        int value, numerator, denominator, result;
    } cases[] = {
        {7, 1, 2, 4},
        {-7, 1, 2, -4},
        {7, -1, 2, -4},
        {7, 1, -2, -4},
        {10, 1, 3, 3},
        {11, 1, 3, 4},
        {5, 3, 0, -1},
        {2000000000, 3, 4, 1500000000},
        {1, 0, 5, 0},
        {INT32_MAX, 2, 1, -1},
        {INT32_MIN, 1, 1, INT32_MIN},
        {INT32_MIN, 1, INT32_MIN, 1},
    };
    for (const auto& c : cases)
        EXPECT_EQ(MulDiv(c.value, c.numerator, c.denominator), c.result)
            << c.value << " * " << c.numerator << " / " << c.denominator;
}

TEST(Types, WordsKeepTheirSigns) {
    EXPECT_EQ(GET_X_LPARAM(MAKELPARAM(WORD(-3), 7)), -3);
    EXPECT_EQ(GET_Y_LPARAM(MAKELPARAM(4, WORD(-9))), -9);
    EXPECT_EQ(HRESULT_FROM_WIN32(ERROR_FILE_NOT_FOUND), HRESULT(0x80070002));
}

TEST(Types, RectanglesCombine) {
    constexpr RECT none{0, 0, 0, 0};
    const struct {
        RECT one, other, common, both;
    } cases[] = {
        {{0, 0, 10, 10}, {5, 5, 20, 20}, {5, 5, 10, 10}, {0, 0, 20, 20}},
        {{0, 0, 10, 10}, {10, 0, 20, 10}, none, {0, 0, 20, 10}}, // the edge lies outside
        {{0, 0, 10, 10}, {-5, 0, 4, 10}, {0, 0, 4, 10}, {-5, 0, 10, 10}},
        {{0, 0, 10, 10}, {0, 6, 10, 30}, {0, 6, 10, 10}, {0, 0, 10, 30}},
        {{0, 0, 10, 10}, {0, 3, 10, 6}, {0, 3, 10, 6}, {0, 0, 10, 10}},
        {{2, 2, 8, 8}, {0, 0, 10, 10}, {2, 2, 8, 8}, {0, 0, 10, 10}},
        {{5, 5, 5, 9}, {1, 1, 2, 2}, none, {1, 1, 2, 2}}, // an empty one counts for nothing
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(testing::PrintToString(&c - cases));
        RECT result;
        EXPECT_EQ(IntersectRect(&result, &c.one, &c.other), !IsRectEmpty(&c.common));
        EXPECT_TRUE(EqualRect(&result, &c.common));
        UnionRect(&result, &c.one, &c.other);
        EXPECT_TRUE(EqualRect(&result, &c.both));
        // The destination may also be a source, so both inputs must be read before the result is
        // written.
        RECT inPlace = c.one;
        IntersectRect(&inPlace, &inPlace, &c.other);
        EXPECT_TRUE(EqualRect(&inPlace, &c.common));
    }
}

TEST(Handles, ReturnOnlyAfterTheWholeRange) {
    // Both ends belong to the range, which makes four handles, 100 to 103.
    platform::HandleTable<int> table({100, 103});
    const auto add = [&](int value) { return table.add(std::make_shared<int>(value)); };
    EXPECT_EQ(add(1), 100u);
    EXPECT_EQ(add(2), 101u);
    EXPECT_EQ(*table.remove(100u), 1);
    EXPECT_EQ(table.find(100u), nullptr);
    EXPECT_EQ(table.remove(100u), nullptr);
    EXPECT_EQ(add(3), 102u);
    EXPECT_EQ(add(4), 103u);
    EXPECT_EQ(add(5), 100u); // 101 is still in use, 100 was given back long ago
    EXPECT_EQ(add(6), 0u);   // full
    EXPECT_EQ(*table.find(101u), 2);
    int elsewhere = 0;
    EXPECT_EQ(table.find(&elsewhere), nullptr); // any pointer may be asked for
}
