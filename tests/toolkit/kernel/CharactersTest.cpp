/*
 * Checks the conversions between Unicode, internal codes and code pages, the letters that the
 * chosen languages enable, and the language ids. Failure is a negative result in the conversions
 * and lookups here, so most checks look at the sign and not at a certain error.
 */
#include "toolkit/kernel/Characters.h"

#include "toolkit/diagnostics/Settings.h"
#include "toolkit/kernel/RecognitionSettings.h"

#include <gtest/gtest.h>

namespace {

TEST(Characters, OnlyReadableOnesHaveCodes) {
    WCHAR code = 0;
    // The code is converted back in its own variable, so a round trip must restore the sign
    // itself.
    for (const WCHAR unit : std::u16string_view(u"a ßłΩж€”")) {
        EXPECT_EQ(ChrConvUnicode2Internal(unit, &code), 0);
        EXPECT_EQ(ChrConvInternal2Unicode(&code), 0);
        EXPECT_EQ(code, unit);
    }
    // A tab, Hebrew, Chinese, an unassigned code, a private one and the replacement character are
    // refused.
    for (const WCHAR unit : std::u16string_view(u"\tא漢\u03A2\uE000\uFFFD"))
        EXPECT_LT(ChrConvUnicode2Internal(unit, &code), 0);
    // U2I differs from the checked conversion: even for refused signs it gives distinct codes, and
    // none is 0 for a zero.
    EXPECT_NE(U2I(0), 0);
    EXPECT_NE(U2I(u'漢'), U2I(u'字'));
}

TEST(Characters, TheCurrentLanguagesEnableLetters) {
    const auto enabledOf = [](std::u16string text) {
        std::erase_if(text, [](WCHAR unit) { return !ChrUIsEnabled(unit); });
        return text;
    };
    const int sid = KernelCopySID(0);
    int flags[LANGUAGE_COUNT] = {};
    flags[LANGUAGE_GERMAN] = flags[LANGUAGE_RUSSIAN] = 1;
    ASSERT_EQ(KernelSetLanguages(sid, flags), 0);
    // Setting languages for sid is not enough; until it is made current, only the ASCII signs
    // pass.
    EXPECT_EQ(enabledOf(u"aZ7,ÄßéЖ漢"), u"aZ7,");
    // The object needs a name, or it would be destroyed before the next line. Now Ä, ß and Ж pass,
    // while é belongs to neither German nor Russian.
    const CSIDSwitch current(sid);
    EXPECT_EQ(enabledOf(u"aZ7,ÄßéЖ漢"), u"aZ7,ÄßЖ");
}

TEST(Characters, GoThroughCodePages) {
    int page = 0;
    WCHAR unit = 0;
    BYTE code = 0, charset = 0;
    // Part of a name does not match, but blanks after a full one do no harm.
    EXPECT_LT(ChrFindCodePage("Windows", &page), 0);
    ASSERT_EQ(ChrFindCodePage("Windows Greek  ", &page), 0);
    EXPECT_EQ(ChrConvCP2Unicode(page, 0xD9, &unit), 0);
    EXPECT_EQ(unit, u'Ω');
    EXPECT_EQ(ChrConvUnicode_2_8O(u'Ж', &code, &charset), 0);
    EXPECT_EQ(code, 0xC6);
    // The Russian character set of Windows, in which Ж is 0xC6.
    EXPECT_EQ(charset, 204);
    EXPECT_LT(ChrConvUnicode_2_8O(u'漢', &code, &charset), 0);
}

TEST(Languages, HaveTheIdsOfTheSystem) {
    const std::pair<int, LANGID> cases[] = {{LANGUAGE_ENGLISH, 0x409},
                                            {LANGUAGE_SWEDISH, 0x41D},
                                            {LANGUAGE_ITALIAN, 0x410},
                                            {LANGUAGE_RUSSIAN, 0x419},
                                            {LANGUAGE_BRAZILIAN, 0x416}};
    LANGID id = 0;
    for (const auto& [language, expected] : cases) {
        EXPECT_EQ(ChrGetLanguageInfo(language, id), 0);
        EXPECT_EQ(id, expected);
    }
    // Both ends of the range are refused, as COUNT is one past the last language.
    EXPECT_LT(ChrGetLanguageInfo(LANGUAGE_NONE, id), 0);
    EXPECT_LT(ChrGetLanguageInfo(LANGUAGE_COUNT, id), 0);
}

} // namespace
