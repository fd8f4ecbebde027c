/*
 * Checks where a numbered set finds the value of a setting: its own comes first, then that of set
 * 0, then the preset given when the setting was declared. The second test checks that a set made
 * current by a scope stops being so when the scope ends.
 */
#include "toolkit/diagnostics/Settings.h"

#include <gtest/gtest.h>

#include <string>

namespace {

int numberIn(int sid, KSETTING setting) {
    int value = -99;
    KernelReadInt(sid, setting, &value);
    return value;
}

TEST(Settings, FallBackToSetZeroAndThePreset) {
    KSETTING number = nullptr, text = nullptr, other = nullptr;
    EXPECT_LT(KernelFindSetting(0, "Test.Number", &number, 0), 0);
    EXPECT_EQ(KernelDeclareInt(&number, 2, 0, "Test.Number", 0, 7, 0), 0);
    EXPECT_EQ(KernelFindSetting(0, "Test.Number", &other, 0), 0);
    EXPECT_EQ(other, number);
    EXPECT_LT(KernelDeclareText(&text, 0, "Test.Number", 0, u"x"), 0); // it is a number

    const int copy = KernelCopySID(0);
    EXPECT_GT(copy, 0);
    EXPECT_EQ(numberIn(copy, number), 7);
    KernelWriteInt(0, number, 8);
    EXPECT_EQ(numberIn(copy, number), 8);
    KernelWriteInt(copy, number, 9);
    EXPECT_EQ(numberIn(0, number), 8);
    // The 9 that the first copy holds goes along, although set 0 says 8.
    const int second = KernelCopySID(copy);
    EXPECT_EQ(numberIn(second, number), 9);
    EXPECT_EQ(KernelFreeSID(copy), 0);
    EXPECT_LT(KernelReadInt(copy, number, nullptr), 0);
    // The set is gone, so the read fails and the -99 stays.
    EXPECT_EQ(numberIn(copy, number), -99);
    EXPECT_EQ(KernelFreeSID(second), 0);
    EXPECT_LT(KernelFreeSID(0), 0);

    const WCHAR* read = nullptr;
    EXPECT_EQ(KernelDeclareText(&text, 0, "Test.Text", 0, u"preset"), 0);
    EXPECT_EQ(KernelReadText(0, text, &read), 0);
    EXPECT_EQ(std::u16string(read), u"preset");
    EXPECT_LT(KernelWriteInt(0, text, 1), 0);
}

TEST(Settings, ASwitchLastsAsLongAsItsScope) {
    const int set = KernelCopySID(0);
    {
        CSIDSwitch scope(set);
        CIntSetting mode("Test.Mode", 0, 251);
        mode = mode | 4;
        EXPECT_EQ(mode, 4);
    }
    EXPECT_EQ(kGetSID(), 0);
    // The 4 went to the set that was current inside the scope, so set 0 still gives the preset.
    EXPECT_EQ(CIntSetting("Test.Mode", 0, 251), 0);
    KernelFreeSID(set);
}

} // namespace
