// What a list may have left, looked for in a job that a test carries out as it likes.
#include "toolkit/host/LeftTexts.h"

#include "platform/core/Files.h"
#include "tests/ScratchFolder.h"
#include "toolkit/kernel/PageDraft.h"
#include "toolkit/kernel/RecognitionSettings.h"

#include <gtest/gtest.h>

#include <stdexcept>

namespace {

// pages() and activity() throw instead of answering, while the other questions get the answers of
// a run that is alive, has its pages and has not failed.
struct FakeRun final : StepContext {
    // Has to be set before the first lookFor, since calling an empty std::function throws.
    std::function<void(const BackgroundJob::Work& work)> carryOut;

    bool isAlive() const override { return true; }
    bool goesOn() const override { return true; }
    bool has(const store::PageRef&) const override { return true; }
    const store::PageList& pages() const override { throw std::logic_error("not asked for"); }
    HM::Activity& activity() const override { throw std::logic_error("not asked for"); }
    void beginItem(const store::Page&) override {}
    void endItem() override {}
    Outcome note(LONG, const std::u16string&) override { return Outcome::Done; }
    Outcome fail(HRESULT, const std::u16string&) override { return Outcome::Done; }
    bool hasFailed() const override { return false; }
    bool isEditorAway() const override { return false; }
    Outcome awaitEditor(std::function<Outcome()>) override { return Outcome::Done; }
    // Nothing is deferred: carryOut may run the work, leave it out or change things around it, and
    // then() follows in the same call whether or not the work ran.
    Outcome inBackground(Job, BackgroundJob::Work work, std::function<Outcome()> then) override {
        carryOut(work);
        return then();
    }
};

struct LeftTextsOfAList : testing::Test {
    FakeRun run;
    LeftTexts left{run};
    int reports = 0;

    static store::TextRef textOf(const std::u16string& text) {
        PageDraft draft;
        draft.text({1000, 1000, 10000, 16000}, text);
        return draft.finish();
    }
    // Each page gets one text as before, after and current, as if nothing had been hidden on it.
    // What is found are words one letter away from a listed name, as Marbowe is from Marlowe.
    void lookFor(const HM::Texts& names, const store::TextRef& text, size_t pages = 1) {
        std::vector<LeftTexts::Page> treated;
        while (treated.size() < pages) {
            const auto page = std::make_shared<store::Page>();
            page->text = text;
            treated.push_back({{page, text, text}, text});
        }
        // Taken before treated is moved from, so that a job can still change the first page.
        first = treated[0].treated.page;
        left.lookFor(std::move(treated),
                     {.texts = names, .hidingFlag = LETTER_REDACTED, .dictionaries = LLEWordListOf(0)}, [&] {
                         ++reports;
                         return StepContext::Outcome::Done;
                     });
    }
    std::u16string found() const {
        std::u16string words;
        for (const Doubt& doubt : left.on(0).doubts)
            words += doubt.word + u";";
        return words;
    }

    store::PageRef first;
};

// Whoever searched before or after the job would hold the window.
TEST_F(LeftTextsOfAList, AreLookedForInTheJobAlone) {
    run.carryOut = [](const auto&) {};
    lookFor({u"Marlowe"}, textOf(u"Ask Marbowe."));
    EXPECT_EQ(found(), u"");
    EXPECT_EQ(left.unsearchedPages().size(), 1u);
    // The callback given to the work answers whether to go on. The same LeftTexts serves both
    // searches, so the page left unsearched by the first must not be counted after the second.
    run.carryOut = [](const auto& work) { work([](int) { return true; }); };
    lookFor({u"Marlowe"}, textOf(u"Ask Marbowe."));
    EXPECT_EQ(found(), u"Marbowe;");
    EXPECT_TRUE(left.unsearchedPages().empty());
    EXPECT_EQ(reports, 2);
}

TEST_F(LeftTextsOfAList, AreThoseOfThePageAsItIsNow) {
    int jobs = 0;
    run.carryOut = [&](const auto& work) {
        work([](int) { return true; });
        // The page changes after the first job has searched it and before then() runs, so that
        // finding no longer fits. A second job has to search the new text, which then stays as it
        // is.
        if (++jobs == 1)
            first->text = textOf(u"Ask Narlowe.");
    };
    lookFor({u"Marlowe"}, textOf(u"Ask Marbowe."));
    EXPECT_EQ(found(), u"Narlowe;");
    EXPECT_EQ(jobs, 2);
}

// Where "Marlowe" stood the text has another word now, and the picture still shows "Marbowe".
TEST_F(LeftTextsOfAList, AreThoseInThePictureWhateverIsTypedMeanwhile) {
    const auto page = std::make_shared<store::Page>();
    const store::TextRef before = textOf(u"Marlowe asked Marbowe."),
                         after = textOf(u"███████ asked Marbowe.");
    page->picture = std::make_shared<store::Picture>(
        *platform::Surface::create(40, 40, platform::PixelFormat::Rgb32), 200, 200);
    // The page's current text has neither word, so Marbowe can only come from the text as it was
    // after the redaction.
    page->text = textOf(u"Whitcombe left.");
    run.carryOut = [](const auto& work) { work([](int) { return true; }); };
    left.lookFor({{{page, before, after}, after}},
                 {.texts = {u"Marlowe"}, .hidingFlag = LETTER_REDACTED, .dictionaries = LLEWordListOf(0)},
                 [] { return StepContext::Outcome::Done; });
    EXPECT_EQ(found(), u"Marbowe;");
}

// Settings are changed on the window's thread, as when another document is opened.
TEST_F(LeftTextsOfAList, AreLookedForWithoutTheSettings) {
    const ScratchFolder folder;
    const std::string words = "Marbowe\n";
    ASSERT_TRUE(platform::replaceFile(folder.file(u"user.words"), std::as_bytes(std::span(words))));
    KernelSetUserDictionary(0, folder.file(u"user.words").c_str(), nullptr);
    run.carryOut = [](const auto& work) {
        // Comes after lookFor has fetched its word list and before the search begins. Marbowe must
        // still count as a known word; a search that asked the settings now would name it beside
        // Narlowe.
        KernelSetUserDictionary(0, u"", nullptr);
        work([](int) { return true; });
    };
    lookFor({u"Marlowe"}, textOf(u"Ask Marbowe or Narlowe."));
    EXPECT_EQ(found(), u"Narlowe;");
}

// It would go on for a minute otherwise, or longer. What is quickly found is told all the same.
TEST_F(LeftTextsOfAList, AreNotAllLookedForAfterAStop) {
    run.carryOut = [](const auto& work) { work([](int) { return false; }); };
    lookFor({u"Marlowe"}, textOf(u"Ask Marbowe."));
    EXPECT_EQ(found(), u"Marbowe;");

    std::u16string text;
    HM::Texts names;
    // Three letters count up with i, so the names differ: 1000 gives 12, 38 % 26 = 12 and 1, hence
    // "Mmmrbow". The first 1500 also go into the text with an "e" added.
    for (char16_t i = 0; i < 5000; ++i) {
        const std::u16string name{u'M', char16_t(u'a' + i % 26),  char16_t(u'a' + i / 26 % 26),
                                  u'r', char16_t(u'a' + i / 676), u'o',
                                  u'w'};
        names.push_back(name);
        text += i < 1500 ? name + u"e " : u"";
    }
    lookFor(names, textOf(text), 50);
    EXPECT_FALSE(left.unsearchedPages().empty());
    EXPECT_EQ(reports, 2);
}

} // namespace
