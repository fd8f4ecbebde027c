// Choosing the languages in which pages are read, and the languages of the first start.
#include "sample/ReadingLanguages.h"
#include "sample/Export.h"
#include "tests/RecognitionData.h"
#include "tests/sample/SampleRig.h"
#include "toolkit/kernel/RecognitionSettings.h"

namespace {

// Checks that languages chosen in the dialog pass to new documents and later sessions, and that a
// first start takes them from the locale as far as recognition data are there. Each
// RecognitionData names the languages that can be read while it lives, so it comes before the
// dialog or start that asks. Settings 0 belong to the whole process, so both fixtures put them
// back to English afterwards.
constexpr int polish = 18;

std::vector<int> languagesOf(const Session& session) {
    return KernelLanguagesOf(StoreOf(session.document)->data.settingsId);
}

// The languages of new documents are the process's.
struct English {
    // Written out so that the fixtures can hold a const English without an initializer.
    English() {}
    ~English() { KernelSetLanguages(0, {LANGUAGE_ENGLISH}); }
};

struct ReadingLanguages : SampleRig {
    const English afterwards;
};

TEST_F(ReadingLanguages, AreKeptForNewDocuments) {
    const RecognitionData data{"eng", "pol"};
    open();
    const CComPtr<IHDocument> former = session.document;
    session.NewDocument();
    robot.next(Robot::Dialog, [&](Seen dialog) {
        const Seen list = dialog.child(u"SysListView32");
        EXPECT_TRUE(list.ticked(u"English"));
        EXPECT_FALSE(list.ticked(u"Polish"));
        robot.click(list.box(u"Polish"));
        robot.click(list.box(u"Czech"));
        // There are data for English and Polish only, so the click on Czech must leave it without
        // a tick.
        EXPECT_FALSE(list.ticked(u"Czech")) << "can't be read here";
        Robot::save(*dialog.picture(), "recognition-languages");
        robot.click(dialog.item(IDOK));
    });
    choose('O', u"Recognition Languages...");
    EXPECT_EQ(languagesOf(session), (std::vector{int(LANGUAGE_ENGLISH), polish}));
    // The choice must not reach back to a document that was already there.
    EXPECT_EQ(KernelLanguagesOf(StoreOf(former)->data.settingsId), std::vector{int(LANGUAGE_ENGLISH)});
    session.NewDocument();
    EXPECT_EQ(languagesOf(session), (std::vector{int(LANGUAGE_ENGLISH), polish}));
    // Takes Polish out of the process's settings, so the next session can only know it from what
    // was stored.
    KernelSetLanguages(0, {LANGUAGE_ENGLISH});
    const Session next;
    EXPECT_EQ(languagesOf(next), (std::vector{int(LANGUAGE_ENGLISH), polish}));
}

struct FirstStart : testing::Test {
    // The body runs after session has been made, so the locale counts only for the later
    // StartInDesktopLanguage.
    FirstStart() { setenv("LC_ALL", "de_AT.UTF-8", 1); }
    ~FirstStart() override { unsetenv("LC_ALL"); }
    // Declared before session and so destroyed after it, which makes the return to English the
    // last word.
    const English afterwards;
    Session session;
};

TEST_F(FirstStart, TakesTheDesktopsLanguageUntilThePersonChoosesAnother) {
    const RecognitionData data{"eng", "deu"};
    StartInDesktopLanguage(session);
    EXPECT_EQ(session.Language(), LANGUAGE_GERMAN);
    EXPECT_EQ(languagesOf(session), std::vector{int(LANGUAGE_GERMAN)});
    session.SetLanguage(LANGUAGE_FRENCH);
    // Starting again must not put the desktop's German over the language that was chosen.
    StartInDesktopLanguage(session);
    EXPECT_EQ(session.Language(), LANGUAGE_FRENCH);
}

TEST_F(FirstStart, ReadsInTheDesktopsLanguageOnceItsDataAreThere) {
    {
        const RecognitionData data{"eng"};
        StartInDesktopLanguage(session);
        EXPECT_EQ(session.Language(), LANGUAGE_GERMAN);
        // The program speaks German, but without German data the pages are read in English.
        EXPECT_EQ(languagesOf(session), std::vector{int(LANGUAGE_ENGLISH)});
    }
    const RecognitionData data{"eng", "deu"};
    Session next;
    StartInDesktopLanguage(next);
    EXPECT_EQ(next.Language(), LANGUAGE_GERMAN);
    EXPECT_EQ(languagesOf(next), std::vector{int(LANGUAGE_GERMAN)});
}

TEST_F(FirstStart, ReadsEnglishBesideALanguageInOtherLetters) {
    // Serbian has data for both scripts. sr_RS has to bring English along, while sr_Latn_RS is
    // read alone.
    const RecognitionData data{"eng", "rus", "ell", "ukr", "pol", "srp", "srp_latn"};
    for (const auto& [locale, isInOtherLetters] :
         {std::pair("ru_RU.UTF-8", true), std::pair("el_GR.UTF-8", true), std::pair("uk_UA.UTF-8", true),
          std::pair("sr_RS.UTF-8", true), std::pair("sr_Latn_RS", false), std::pair("pl_PL.UTF-8", false)}) {
        setenv("LC_ALL", locale, 1);
        StartInDesktopLanguage(session);
        const std::vector<int> languages = languagesOf(session);
        EXPECT_EQ(languages.size(), isInOtherLetters ? 2u : 1u) << locale;
        // The flag counts as 1 or 0: English is there once beside other letters and otherwise not
        // at all.
        EXPECT_EQ(std::ranges::count(languages, int(LANGUAGE_ENGLISH)), isInOtherLetters) << locale;
    }
}

TEST_F(FirstStart, ReadsRussianAloneWithoutEnglishData) {
    const RecognitionData data{"rus"};
    setenv("LC_ALL", "ru_RU.UTF-8", 1);
    StartInDesktopLanguage(session);
    // English is added only if its data are there, so Russian stands alone here.
    EXPECT_EQ(languagesOf(session), std::vector{int(LANGUAGE_RUSSIAN)});
}

} // namespace
