/*
 * Checks which words of a page are marked for proofreading, what is suggested for them, and what
 * typing, ignoring, dictionaries and undo do to the marks. A test opens a page from markup, acts
 * through the proofing handler or through commands, and looks at the marks or suggestions that
 * result. A suspect word comes with the signs around it, such as "(tbe)".
 */
#include "tests/toolkit/engine/proofing/ProofedPage.h"
#include "tests/toolkit/kernel/ScratchHome.h"
#include "toolkit/kernel/Dictionaries.h"

namespace {

using SuspectWords = ProofedPage;

TEST_F(SuspectWords, HaveTheirKinds) {
    openChecked(u"A *sound w^ord, c~t and\n(tbe) rest");
    EXPECT_EQ(suspects(), "sound word, c\uFFFDt (tbe)");
    const std::pair<LPCWSTR, DWORD> cases[] = {{u"sound", LLE_SUSPECT_WORD},
                                               {u"word,", LLE_SUSPECT_CHAR},
                                               {u"c\uFFFDt", LLE_SUSPECT_REJECTED},
                                               {u"(tbe)", LLE_SUSPECT_NONDICTIONARY}};
    LLERange range;
    LLELetterArray letters;
    DWORD kinds = 0;
    for (const auto& [word, expected] : cases) {
        // An empty range one letter into the word is enough; the whole word comes back, signs
        // included.
        ASSERT_TRUE(proofing.GetSuspectWordInfo({rangeOf(word).start + 1, 0}, 0, range, letters, kinds));
        EXPECT_EQ(range, rangeOf(word));
        EXPECT_EQ(letters.GetSize(), lstrlen(word));
        EXPECT_EQ(kinds, expected);
    }
    EXPECT_FALSE(proofing.GetSuspectWordInfo(rangeOf(u"rest"), 0, range, letters, kinds));

    // The doubtful letter has a value of 100, so it counts as suspect at a threshold of 64 but no
    // longer at 101.
    ASSERT_TRUE(proofing.SetSuspectCharThreshold(101));
    EXPECT_TRUE(proofing.UpdateProofing(FALSE));
    EXPECT_EQ(suspects(), "sound c\uFFFDt (tbe)");
    proofing.SetSuspectCharThreshold(64);
    EXPECT_EQ(engine.modifications, 0);
    EXPECT_EQ(engine.GetUndoLevels(), 0);
}

TEST_F(SuspectWords, WhatIsRightIsNotMarked) {
    // The last three words must be marked, which shows that the check was running. "paris" fails
    // for its small first letter.
    openChecked(u"“Hello,” ISN’T and/or well-known well=known hy=phen 3rd 1,024.50 $5 etc. — "
                u"http://exmpl.org/zz me@exmpl.org l1ke well-knwon paris");
    EXPECT_EQ(suspects(), "l1ke well-knwon paris");
}

TEST_F(SuspectWords, ALanguageWithoutADictionaryHasNoUnknownWords) {
    openChecked(u"ta mee");
    // Shows that "mee" is marked to begin with; otherwise the empty result below would prove
    // nothing.
    ASSERT_EQ(suspects(), "mee");
    const auto manx = tagLANGUAGES(83);
    ASSERT_TRUE(proofing.SetDefaultLanguages(&manx, 1));
    EXPECT_EQ(suspects(), "");
    // LANGUAGE_COUNT lies one past the last language. The call is refused and leaves the earlier
    // choice in force.
    const auto none = tagLANGUAGES(LANGUAGE_COUNT);
    EXPECT_FALSE(proofing.SetDefaultLanguages(&none, 1));
    EXPECT_EQ(proofing.GetDefaultLanguages(), std::vector{manx});
}

TEST_F(SuspectWords, LookAlikesAreOfferedFirst) {
    open(u"rnodern (1ittle), w~rd vvi11 recieve");
    const std::pair<LPCWSTR, LPCWSTR> cases[] = {{u"rnodern", u"modern"},
                                                 {u"(1", u"(little),"},
                                                 {u"w\uFFFD", u"ward"},
                                                 {u"vv", u"will"},
                                                 {u"rec", u"receive"}};
    // The range may cover a part of a word: "(1" stands for "(1ittle)," and the suggestion keeps
    // the brackets and the comma. In "vvi11" two v make a w and the figures make "ll".
    for (const auto& [word, first] : cases) {
        CArray<LLEString> suggestions;
        ASSERT_TRUE(proofing.GetSuggestions(rangeOf(word), suggestions));
        ASSERT_GT(suggestions.GetSize(), 0);
        EXPECT_LE(suggestions.GetSize(), 10);
        EXPECT_EQ(suggestions[0].text(), first);
    }
}

TEST_F(SuspectWords, TheWordsNearbyDecideBetweenSuggestions) {
    open(u"If a symbol is new, you know: vou, svinbol, Ifa, simall, know");
    const std::pair<LPCWSTR, LPCWSTR> cases[] = {{u"vou", u"you,"},    {u"svinbol", u"symbol,"},
                                                 {u"Ifa", u"If a,"},   {u"simall", u"small,"},
                                                 {u"know", u"(none)"}, {u"is", u"(none)"}};
    // A word that is right, such as "know", still gives TRUE but an empty list, which the
    // comparison below shows as "(none)".
    for (const auto& [word, first] : cases) {
        CArray<LLEString> suggestions;
        ASSERT_TRUE(proofing.GetSuggestions(rangeOf(word), suggestions));
        EXPECT_EQ(suggestions.IsEmpty() ? u"(none)" : suggestions[0].text(), first);
    }
}

TEST_F(SuspectWords, LostBlanksAndWordsOnTheIgnoreAllListAreSuggestedToo) {
    open(u"in the end: neverin, Quillteather");
    proofing.GetIgnoreAllList().Add(u"Quillfeather");
    // "neverin" is taken apart at a lost blank. "Quillfeather" can be offered because it is on the
    // ignore-all list; a t was read for its f.
    for (const auto& [word, first] : {std::pair{u"neverin", u"never in,"}, {u"Quillt", u"Quillfeather"}}) {
        CArray<LLEString> suggestions;
        ASSERT_TRUE(proofing.GetSuggestions(rangeOf(word), suggestions));
        ASSERT_GT(suggestions.GetSize(), 0);
        EXPECT_EQ(suggestions[0].text(), first);
    }
}

TEST_F(SuspectWords, UmlautsAreLookAlikesOfTheirLetters) {
    open(u"Gebiihren Schafer StraBe Offnung");
    for (const auto& [word, meant] :
         {std::pair{u"Geb", u"Gebühren"}, {u"Sch", u"Schäfer"}, {u"Str", u"Straße"}, {u"Off", u"Öffnung"}}) {
        // Words on this list can be suggested, so the test needs no German dictionary.
        proofing.GetIgnoreAllList().Add(meant);
        CArray<LLEString> suggestions;
        ASSERT_TRUE(proofing.GetSuggestions(rangeOf(word), suggestions));
        ASSERT_GT(suggestions.GetSize(), 0) << platform::toUtf8(meant);
        EXPECT_EQ(suggestions[0].text(), meant);
    }
}

TEST_F(SuspectWords, FollowTyping) {
    openChecked(u"one *tw^o\nthre");
    proofing.IgnoreSuspectWord(rangeOf(u"thre"), FALSE);
    EXPECT_FALSE(proofing.IsUpdateProofingRequired());
    placeCaret(1);
    engine.DoCommand(LLC_TEXT, u"x", 1);
    // Looked up anew, because the letter typed above has moved the second paragraph by one.
    placeCaret(rangeOf(u"hre").start);
    engine.DoCommand(LLC_TEXT, u"x", 1);
    // "thre" was ignored, but as a changed word it is judged again. Undoing the typing brings the
    // ignored state back, so that "two" alone is left.
    EXPECT_EQ(suspects(), "oxne two txhre");
    while (engine.GetUndoLevels() > 0)
        engine.DoCommand(LLC_UNDO);
    EXPECT_EQ(suspects(), "two");
}

TEST_F(SuspectWords, IgnoringIsAStepOnlyAfterAnEdit) {
    openChecked(u"aaq bbq ccq ddq");
    EXPECT_TRUE(proofing.IgnoreSuspectWord(rangeOf(u"aaq"), FALSE));
    EXPECT_EQ(engine.GetUndoLevels(), 0);
    EXPECT_EQ(engine.modifications, 0);
    proofing.ChangeSuspectWord(rangeOf(u"bbq"), u"bar", FALSE, FALSE);
    // Two words ignored in a row make one step: with the change before them there are two levels,
    // and one undo brings both words back.
    proofing.IgnoreSuspectWord(rangeOf(u"ccq"), FALSE);
    proofing.IgnoreSuspectWord(rangeOf(u"ddq"), FALSE);
    EXPECT_EQ(suspects(), "");
    EXPECT_EQ(engine.modifications, 1);
    EXPECT_EQ(engine.GetUndoLevels(), 2);
    EXPECT_EQ(engine.GetUndoCommand(0), LLC_IGNOREWORD);
    engine.DoCommand(LLC_UNDO);
    EXPECT_EQ(suspects(), "ccq ddq");
    proofing.IgnoreAllSuspectWords();
    EXPECT_EQ(suspects(), "");
}

TEST_F(SuspectWords, IgnoreAllHoldsOnOtherPagesUntilTheListIsEmptied) {
    openChecked(u"Zorp, zorp\n(Zo=rp)");
    ASSERT_TRUE(proofing.IgnoreSuspectWord({0, 0}, TRUE));
    // Capitals count: the word on the list is "Zorp", so "zorp" stays marked, while the brackets
    // and the soft hyphen of the third word make no difference.
    EXPECT_EQ(suspects(), "zorp");
    EXPECT_EQ(proofing.GetIgnoreAllList().Find(u"Zo\u00ADrp"), 0);
    openChecked(u"Zorp blip zorp");
    EXPECT_EQ(suspects(), "zorp");

    engine.ClosePage();
    engine.OpenPage(0);
    proofing.GetIgnoreAllList().RemoveAll();
    // Tells whether the marks have changed: TRUE now that the list is empty, FALSE when it is
    // repeated below.
    EXPECT_TRUE(proofing.MarkNonDictionaryWords({0, 0}));
    EXPECT_EQ(suspects(), "Zorp, zorp (Zo\u00ADrp)");
    EXPECT_FALSE(proofing.MarkNonDictionaryWords({0, 0}));
}

TEST_F(SuspectWords, AWordThatWasAddedOnAnotherPageIsRightWhenThePageIsOpenedAgain) {
    const ScratchHome home;
    openChecked(u"Zorp blarg");
    openChecked(u"Zorp");
    // The dictionary changes while the second page is open, so the first page still has its old
    // mark for "Zorp" and must lose it on opening.
    proofing.SetUserDictionary(home.write(u"mine.txt", "Zorp\n").c_str());
    engine.ClosePage();
    engine.OpenPage(0);
    EXPECT_EQ(suspects(), "blarg");
}

TEST_F(SuspectWords, AnAddedNameIsRightWithItsPossessiveAndEitherApostrophe) {
    const ScratchHome home;
    openChecked(u"Zorp’s ZORP'S Zorps O'Blarg O’Blarg’s");
    proofing.SetUserDictionary(home.write(u"mine.txt", "Zorp\nO’Blarg\n").c_str());
    // The entry "Zorp" covers its possessive but not the plural.
    EXPECT_EQ(suspects(), "Zorps");
}

TEST_F(SuspectWords, RecheckingBringsBackAllThatWasIgnored) {
    openChecked(u"Zorp ^blip *the\nblup");
    proofing.IgnoreSuspectWord({0, 0}, TRUE);
    proofing.IgnoreSuspectWord({5, 5}, FALSE);
    proofing.IgnoreAllSuspectWords();
    EXPECT_EQ(suspects(), "");
    EXPECT_TRUE(proofing.RecheckPage());
    EXPECT_EQ(suspects(), "Zorp blip the blup");
    EXPECT_EQ(proofing.GetIgnoreAllList().GetSize(), 0);
    // The first call has already brought everything back, so there is nothing left to change.
    EXPECT_FALSE(proofing.RecheckPage());
}

TEST_F(SuspectWords, TheSearchGoesOnBehindAChangedWord) {
    open(u"*a *b *c");
    LLEString word;
    LLERange range;
    ASSERT_TRUE(proofing.FindNextSuspectWord(0, word, range));
    proofing.FindNextSuspectWord(0, word, range);
    // The search stands at "b". The new word is 13 letters longer and moves "c" from 4 to 17; the
    // search has to move along and not find "b" again.
    proofing.ChangeSuspectWord({0, 1}, u"something long", FALSE, FALSE);
    ASSERT_TRUE(proofing.FindNextSuspectWord(0, word, range));
    EXPECT_EQ(word.text(), u"c");
    EXPECT_FALSE(proofing.FindNextSuspectWord(0, word, range));
    open(u"*d");
    EXPECT_TRUE(proofing.FindNextSuspectWord(0, word, range));
    engine.ClosePage();
    EXPECT_FALSE(proofing.FindFirstSuspectWord(0, word, range));
    EXPECT_FALSE(proofing.IgnoreSuspectWord({0, 1}, FALSE));
}

TEST_F(SuspectWords, OwnDictionariesCountAndDamagedOnesAreRefused) {
    const ScratchHome home;
    home.write(u"dictionaries/Law.words", "usucapt\n");
    const std::u16string mine = home.write(u"mine.txt", "zorp\nBlarg\n");
    openChecked(u"Zorp ZORP BLARG blarg usucapt");
    EXPECT_TRUE(proofing.SetUserDictionary(mine.c_str()));
    // An entry in small letters also covers "Zorp" and "ZORP"; "Blarg" covers "BLARG" but not
    // "blarg".
    EXPECT_EQ(suspects(), "blarg usucapt");
    EXPECT_TRUE(proofing.SetVerticalDictionaries(u"Law;"));
    EXPECT_EQ(suspects(), "blarg");

    // These bytes cannot occur in UTF-8. The file is refused and the former dictionary stays in
    // use.
    EXPECT_FALSE(proofing.SetUserDictionary(home.write(u"bad.txt", "\xFF\xFE").c_str()));
    EXPECT_EQ(proofing.GetUserDictionary().text(), mine);
    EXPECT_EQ(suspects(), "blarg");
}

TEST_F(SuspectWords, AnAddedWordIsTakenBackByUndo) {
    struct Host {
        ScratchHome home;
        LLEProofing& proofing;
        bool refuses = false;
    } host{.proofing = proofing};
    // Captures nothing and gets its state through the context. It writes the dictionary anew: with
    // the one word when that is added, empty when undo takes it back.
    const LLEAddWordCallback store = [](BOOL add, LPCWSTR word, void* context) -> BOOL {
        Host& own = *static_cast<Host*>(context);
        const std::string words = add ? platform::toUtf8(word) : "";
        return !own.refuses && own.proofing.SetUserDictionary(own.home.write(u"mine.txt", words).c_str());
    };
    openChecked(u"zorp and zorp, blarg");
    // The bracket of BEGIN and END makes one undo step of the two commands.
    engine.DoCommand(LLC_BEGIN, LLC_ADDWORD, 1);
    EXPECT_TRUE(engine.DoCommand(LLC_ADDWORD, u"zorp", store, &host));
    EXPECT_TRUE(engine.DoCommand(LLC_WORDADDED, u"zorp"));
    engine.DoCommand(LLC_END);
    EXPECT_EQ(proofing.GetSuspectWordCount(), 1); // before any update
    EXPECT_EQ(engine.modifications, 0);

    ASSERT_TRUE(engine.DoCommand(LLC_UNDO));
    EXPECT_EQ(suspects(), "zorp zorp, blarg");
    ASSERT_TRUE(engine.DoCommand(LLC_REDO));
    EXPECT_EQ(suspects(), "blarg");
    // A refused word leaves no step behind, so the one level at the end is that of "zorp".
    host.refuses = true;
    EXPECT_FALSE(engine.DoCommand(LLC_ADDWORD, u"blarg", store, &host));
    EXPECT_EQ(engine.GetUndoLevels(), 1);
}

} // namespace
