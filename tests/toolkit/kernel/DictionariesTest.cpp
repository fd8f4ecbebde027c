/*
 * Exercises the user's word lists, the professional dictionaries and the spellers, with files laid
 * out in a scratch home. A user dictionary is named in the settings, opened, changed, written and
 * closed, in that order; the changes reach the file by the write, which the test then reads back.
 */
#include "toolkit/kernel/Dictionaries.h"

#include "tests/toolkit/kernel/ScratchHome.h"
#include "toolkit/kernel/Speller.h"

#include <gtest/gtest.h>

using namespace std::string_literals;

namespace {

// The destructor's body runs before the members go, so the spellers are unloaded while the scratch
// home still exists.
struct Dictionaries : testing::Test {
    ~Dictionaries() override { Speller::unloadAll(); }
    ScratchHome home;
    const int sid = KernelCopySID(0);
};

TEST_F(Dictionaries, TheUsersWordsGoToAFileOrAStream) {
    EXPECT_LT(KernelOpenUserDictionary(sid), 0); // the settings name none
    // The second path names a stream inside a compound file, with bars between the parts; both
    // must behave alike.
    for (const std::u16string& path : {home.file(u"mine.txt"), home.file(u"letter.kwy|Embedded|Words")}) {
        KernelSetUserDictionary(sid, path.c_str(), nullptr);
        ASSERT_EQ(KernelOpenUserDictionary(sid), 0);
        EXPECT_EQ(KernelAddWord(sid, 0, u"Łódź", 0), 0);
        // Adding a known word or removing an absent one has a result of its own, apart from the
        // negative failures.
        EXPECT_EQ(KernelAddWord(sid, 0, u"Łódź", 0), KERNEL_WORD_KNOWN);
        EXPECT_EQ(KernelAddWord(sid, 0, u"gone", 0), 0);
        EXPECT_EQ(KernelRemoveWord(sid, 0, u"gone", 0), 0);
        EXPECT_EQ(KernelRemoveWord(sid, 0, u"gone", 0), KERNEL_WORD_ABSENT);
        // Word files hold one word a line, so a line break within a word would make two.
        EXPECT_LT(KernelAddWord(sid, 0, u"two\nlines", 0), 0);
        EXPECT_EQ(KernelWriteUserDictionary(sid, path.c_str(), 1), 0);
        // A failed write leaves the dictionary open, as the close after it still succeeds.
        EXPECT_LT(KernelWriteUserDictionary(sid, home.file(u"nowhere/mine.txt").c_str(), 1), 0);
        EXPECT_EQ(KernelCloseUserDictionary(sid), 0);
        EXPECT_LT(KernelAddWord(sid, 0, u"late", 0), 0);
        EXPECT_EQ(KernelReadWordFile(path), KernelWords{u"Łódź"});
    }
}

TEST_F(Dictionaries, ADamagedWordFileIsRefusedAndKept) {
    // The byte order mark, the empty line and the blanks around a word are dropped, and the last
    // word needs no line end.
    EXPECT_EQ(KernelReadWordFile(home.write(u"edited.txt", "\xEF\xBB\xBFone\r\n\r\n  two ")),
              (KernelWords{u"one", u"two"}));
    // In turn: bytes that are not UTF-8, UTF-16, a zero byte, and a line of 5000 signs. The suffix
    // s keeps the zero bytes, at which a plain literal would end.
    for (const std::string& contents :
         {"caf\xE9\n"s, "\xFF\xFEo\0n\0e\0"s, "a\0b"s, std::string(5000, 'x')}) {
        const std::u16string path = home.write(u"bad.txt", contents);
        KernelSetUserDictionary(sid, path.c_str(), nullptr);
        EXPECT_FALSE(KernelReadWordFile(path));
        EXPECT_LT(KernelOpenUserDictionary(sid), 0);
        // Writing must fail as well, or it would replace the user's damaged file with an empty
        // list.
        EXPECT_LT(KernelWriteUserDictionary(sid, path.c_str(), 1), 0);
        EXPECT_EQ(home.read(u"bad.txt"), contents);
    }
}

TEST_F(Dictionaries, ProfessionalOnesAreFoundByNameOnly) {
    KernelDictionaryName name;
    int handle = 0, count = -1;
    EXPECT_LT(ChkGetFirstLangExtDict(name, handle, count), 0);
    home.write(u"dictionaries/Medical.words", "stent");
    home.write(u"dictionaries/Law.words", "estoppel");
    // Lies beside the folder of dictionaries, so it is neither counted nor reached by a path.
    home.write(u"Outside.words", "secret");

    ASSERT_EQ(ChkGetFirstLangExtDict(name, handle, count), 0);
    EXPECT_EQ(count, 2);
    // Sorted by name, though Medical was written first.
    EXPECT_STREQ(name, "Law");
    EXPECT_EQ(ChkGetNextLangExtDict(handle, name), 0);
    EXPECT_STREQ(name, "Medical");
    EXPECT_NE(ChkGetNextLangExtDict(handle, name), 0);
    // Case is ignored: "LAW" finds Law.words.
    EXPECT_EQ(KernelReadProfDictionary(u"LAW"), KernelWords{u"estoppel"});
    EXPECT_FALSE(KernelReadProfDictionary(u"../Outside"));
}

TEST_F(Dictionaries, AnyInstalledLanguageIsSpelled) {
    constexpr int polish = 18, manx = 83;
    home.write(u"dictionaries/pl.aff", "SET ISO8859-2\nTRY \xF3\n");
    // The word łódź in ISO 8859-2. Its d is written as \x64 because a plain d after \xF3 would be
    // read as one more hexadecimal digit.
    home.write(u"dictionaries/pl.dic", "1\n\xB3\xF3\x64\xBC\n");
    const auto speller = Speller::of(polish);
    ASSERT_TRUE(speller);
    EXPECT_TRUE(speller->knows(u"łódź"));
    EXPECT_FALSE(speller->knows(u"лодка"));
    // The TRY line offers ó as a replacement, which turns łodź into the one known word.
    EXPECT_EQ(speller->suggest(u"łodź"), std::vector<std::u16string>{u"łódź"});
    EXPECT_FALSE(Speller::of(manx));
}

} // namespace
