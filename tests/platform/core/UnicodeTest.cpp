/*
 * Checks where text may be wrapped, and that conversions fail rather than substitute a character.
 * Break positions count UTF-16 units, and the end of a text that isn't empty is one of them.
 */
#include "platform/core/Unicode.h"

#include <gtest/gtest.h>

using namespace platform;

namespace {

TEST(Unicode, FindsWhereLinesMayBreak) {
    // In the second case 5 lies behind both blanks and 8 is the end.
    const std::pair<std::u16string_view, std::vector<int>> cases[] = {
        {u"", {}},
        {u"one  two", {5, 8}},
        {u"well-known (yes)!", {5, 11, 17}},
        {u"10\u00A0kg net", {6, 9}}, // not at a no-break space
        {u"hy\u00ADphen", {3, 7}},
        {u"\U00020000\U00020001", {2, 4}}, // between ideographs, not inside a pair
    };
    for (const auto& [text, breaks] : cases)
        EXPECT_EQ(lineBreaks(text), breaks);
}

TEST(Unicode, RefusesWhatAnEncodingLacks) {
    EXPECT_EQ(encodeText(u"Łódź", "ISO8859-2"), "\xA3\xF3\x64\xBC");
    EXPECT_EQ(decodeText("\xC6", "windows-1251"), u"Ж");
    EXPECT_FALSE(encodeText(u"Ж", "windows-1252"));
    EXPECT_FALSE(decodeText("\xFF", "UTF-8"));
    EXPECT_FALSE(decodeText("a", "no such encoding"));
}

} // namespace
