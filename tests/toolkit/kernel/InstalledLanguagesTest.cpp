/*
 * Lays out a home with three sets of recognition data and one hand-made dictionary, then asks
 * InstalledLanguages which languages can be read and which packages would bring what is lacking.
 */
#include "toolkit/kernel/InstalledLanguages.h"

#include "tests/RecognitionData.h"
#include "tests/toolkit/kernel/ScratchHome.h"
#include "toolkit/kernel/Speller.h"

#include <gtest/gtest.h>

TEST(InstalledLanguagesTest, TellsWhichPackagesBringTheRest) {
    constexpr int faroese = 8, polish = 18, manx = 84, simplifiedChinese = 121, traditionalChinese = 122;
    const RecognitionData data{"eng", "pol", "chi_sim"};
    const ScratchHome home;
    home.write(u"dictionaries/pl.aff", "SET UTF-8\n");
    home.write(u"dictionaries/pl.dic", "1\na\n");
    // Before the languages are looked up, so that nothing an earlier test loaded is counted, and
    // again at the end for the tests that follow.
    Speller::unloadAll();
    const InstalledLanguages installed;
    EXPECT_TRUE(installed.canRead(polish));
    EXPECT_TRUE(installed.canRead(simplifiedChinese));
    EXPECT_FALSE(installed.canRead(LANGUAGE_GERMAN));
    EXPECT_FALSE(installed.canRead(manx));
    EXPECT_FALSE(installed.canRead(LANGUAGE_NONE));
    // Both names are joined, so one comparison shows that neither data nor dictionary is lacking.
    EXPECT_EQ(installed.missingData(polish) + installed.missingDictionary(polish), "");
    EXPECT_EQ(installed.missingData(LANGUAGE_GERMAN), "tesseract-ocr-deu");
    EXPECT_EQ(installed.missingData(traditionalChinese), "tesseract-ocr-chi-tra");
    EXPECT_EQ(installed.missingDictionary(faroese), "myspell-fo");
    EXPECT_EQ(installed.dataNotice(manx) + installed.dictionaryNotice(manx), u"") << "nobody has them";
    EXPECT_NE(installed.dataNotice(LANGUAGE_GERMAN).find(u"tesseract-ocr-deu"), std::u16string::npos);
    Speller::unloadAll();
}
