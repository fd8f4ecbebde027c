// The languages and marks that words get between recognition and the store.
#include "tests/toolkit/kernel/ScratchHome.h"
#include "toolkit/engine/LLEPages.h"
#include "toolkit/kernel/PageDraft.h"
#include "toolkit/kernel/RecognitionSettings.h"
#include "toolkit/kernel/Speller.h"

#include <gtest/gtest.h>

TEST(ReadText, OfTwoLanguagesAWordTakesItsParagraphsUnlessOnlyTheOtherKnowsIt) {
    ScratchHome home;
    home.write(u"dictionaries/de_DE.aff", "SET UTF-8\n");
    home.write(u"dictionaries/de_DE.dic", "4\ndoch\nwar\nnicht\nda\n");
    const int sid = KernelCopySID(0);
    const int flags[LANGUAGE_COUNT] = {1, 1};
    KernelSetLanguages(sid, flags);
    PageDraft draft;
    // "war" is a word in both languages and follows its paragraph: English in the first, German in
    // the second. "nicht" and "cat" are known to one language and keep it in either paragraph.
    // "qxz" is known to neither and takes the language of its paragraph as well.
    draft.text({300, 300, 9000, 3000}, u"the war ended nicht qxz\ndoch cat war nicht qxz");

    std::string languages; // capitals for unknown words
    for (const LLELetter& letter : LLEGetLetters(*LLECheckReadText(*draft.finish(), sid))) {
        const bool german = LLEFormatOf(letter.format).character.language == LANGUAGE_GERMAN;
        const char* const signs = letter.flags & LETTER_UNKNOWNWORD ? "EG" : "eg";
        languages += letter.unit <= u' ' ? char(letter.unit) : signs[german];
    }
    EXPECT_EQ(languages, "eee eee eeeee ggggg EEE\ngggg eee ggg ggggg GGG");
    // The German words come from the scratch folder, so they must not stay loaded for later tests.
    Speller::unloadAll();
}
