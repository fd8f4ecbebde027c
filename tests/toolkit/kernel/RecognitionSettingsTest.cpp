/*
 * Checks the recognition settings that belong to a numbered set: a copied set takes languages of
 * its own, the languages come out in a fixed order for reading, and calls that fill a caller's
 * buffer refuse one that is too small. The tests that write do so in a copy of set 0, so that set
 * 0 still answers English.
 */
#include "toolkit/kernel/RecognitionSettings.h"

#include <gtest/gtest.h>

namespace {

tagLANGUAGES languageOf(int sid) {
    // No expectation here uses -99, so a call that leaves the variable alone can't pass for an
    // answer.
    auto language = tagLANGUAGES(-99);
    KernelGetLanguage(sid, &language);
    return language;
}

TEST(RecognitionSettings, ACopyHasLanguagesOfItsOwn) {
    const int sid = KernelCopySID(0);
    int flags[LANGUAGE_COUNT] = {};
    KernelSetLanguages(sid, flags);
    EXPECT_EQ(languageOf(sid), LANGUAGE_NONE);
    flags[LANGUAGE_DUTCH] = 1;
    KernelSetLanguages(sid, flags);
    EXPECT_EQ(languageOf(sid), LANGUAGE_DUTCH);
    flags[LANGUAGE_COUNT - 1] = 1;
    KernelSetLanguages(sid, flags);
    EXPECT_EQ(languageOf(sid), LANGUAGE_SEVERAL);
    EXPECT_EQ(KernelReadingLanguages(sid), (std::vector<std::string>{"nld", "chi_tra"}));
    EXPECT_EQ(languageOf(0), LANGUAGE_ENGLISH);

    KernelFreeSID(sid);
    EXPECT_LT(KernelGetLanguages(sid, flags), 0);
}

TEST(RecognitionSettings, EnglishIsTriedLastInWhateverOrderTheLanguagesAreNamed) {
    const std::vector<std::string> names{"deu", "fra", "eng"};
    EXPECT_EQ(KernelReadingLanguages({LANGUAGE_ENGLISH, LANGUAGE_GERMAN, LANGUAGE_FRENCH}), names);
    EXPECT_EQ(KernelReadingLanguages({LANGUAGE_FRENCH, LANGUAGE_ENGLISH, LANGUAGE_GERMAN}), names);
}

TEST(RecognitionSettings, NeverWriteBeyondABuffer) {
    const int sid = KernelCopySID(0);
    const KernelDictionaryName names[] = {"Law", "Medical"};
    ASSERT_EQ(KernelSetProfDictionaries(sid, names, 2), 0);
    KernelDictionaryName read[2];
    // One too few for the two names: the call fails but sets count to 2, with which the next one
    // succeeds.
    int count = 1;
    EXPECT_LT(KernelGetProfDictionaries(sid, read, count), 0);
    EXPECT_EQ(count, 2);
    EXPECT_EQ(KernelGetProfDictionaries(sid, read, count), 0);
    EXPECT_STREQ(read[1], "Medical");

    WCHAR file[6];
    KernelSetTrainingFile(sid, u"a.tre");
    // The name has five letters, and its closing zero needs the sixth place.
    EXPECT_LT(KernelGetTrainingFile(sid, file, 5), 0);
    EXPECT_EQ(KernelGetTrainingFile(sid, file, 6), 0);
    EXPECT_EQ(std::u16string(file), u"a.tre");
}

} // namespace
