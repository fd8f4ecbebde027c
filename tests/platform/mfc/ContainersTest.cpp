// The containers refuse every index that lies outside, and survive arguments that lie inside themselves.
#include "platform/mfc/Object.h"

#include <gtest/gtest.h>

namespace {

// Tells whether the call throws CInvalidArgException. Any other exception passes through and fails
// the test.
template <class Call>
bool refused(Call call) {
    try {
        call();
        return false;
    } catch (CInvalidArgException* exception) {
        // The framework throws pointers, and whoever catches one has to delete it.
        exception->Delete();
        return true;
    }
}

std::vector<int> contents(const CArray<int, int>& array) { return {array.begin(), array.end()}; }

} // namespace

TEST(Containers, ArrayRefusesIndicesOutside) {
    CArray<int, int> array;
    for (int i = 0; i < 3; ++i)
        array.Add(i);
    EXPECT_FALSE(refused([&] { array[2] = 2; }));
    EXPECT_TRUE(refused([&] { array[3] = 7; }));
    EXPECT_TRUE(refused([&] { array[-1] = 7; }));
    // Starts inside but would end at 4, beyond the three elements.
    EXPECT_TRUE(refused([&] { array.RemoveAt(2, 2); }));
    // Here 1 + INTPTR_MAX overflows, so a check that simply adds both numbers could be fooled.
    EXPECT_TRUE(refused([&] { array.RemoveAt(1, INTPTR_MAX); }));
    // None of the refused calls has changed the array.
    EXPECT_EQ(contents(array), (std::vector<int>{0, 1, 2}));
}

TEST(Containers, ArrayMayAddItsOwnElement) {
    CStringArray texts;
    texts.Add(u"a text too long to lie inside the object");
    for (int i = 0; i < 20; ++i)
        texts.Add(texts[0]); // moves while it reads
    EXPECT_EQ(texts[20], u"a text too long to lie inside the object");
}

TEST(Containers, MapVisitsEveryEntry) {
    CMap<CString, LPCWSTR, int, int> map;
    map.SetAt(u"one", 1);
    map.SetAt(u"two", 2);
    map.SetAt(u"three", 3);
    int value = 0, sum = 0;
    EXPECT_FALSE(map.Lookup(u"four", value));
    // GetNextAssoc moves the position on and makes it null after the last entry.
    for (POSITION at = map.GetStartPosition(); at;) {
        CString key;
        map.GetNextAssoc(at, key, value);
        sum += value;
    }
    // The order of a map is open, so the test adds the values up: 1 + 2 + 3.
    EXPECT_EQ(sum, 6);
}
