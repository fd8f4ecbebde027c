/*
 * Checks how learned shapes correct a text, and how training data are saved and loaded. A test
 * puts a shape into the current training set, then reads a page or runs the training hook over
 * letters and compares the text; the others send the set to a file and back. The set is reached
 * through a global function and not held by the fixture, so it has to be emptied between tests.
 */
#include "tests/Fixture.h"
#include "tests/ScratchFolder.h"
#include "tests/toolkit/engine/proofing/ProofedPage.h"
#include "toolkit/engine/LLEPages.h"
#include "toolkit/kernel/ComposePage.h"
#include "toolkit/kernel/PageDraft.h"
#include "toolkit/kernel/ReadPage.h"
#include "toolkit/learn/Learn.h"
#include "toolkit/learn/TrainingSet.h"
#include "toolkit/store/PictureFile.h"

#include <fstream>

namespace {

struct Training : ProofedPage {
    // Loading an empty name empties the set, so no shape is left for the next test. The engine
    // belongs to the base and still lives here.
    ~Training() override { training.Load(""); }

    static store::TextRef read(const std::shared_ptr<store::Picture>& picture) {
        ReadingJob job(picture, {}, true, 0);
        job.applyTraining = LLETrainingHook(0);
        return KernelReadPage(job, [](int) { return true; }).text;
    }
    static HART learnSomething() {
        return learn::currentSet().add(learn::Glyph({{POINT{1, 1}}}), u".", {300, 300});
    }

    LLETrainingDataHandler& training = *engine.GetTrainingDataHandler();
};

// No dictionary has "doublespacing". The other words with a "d" are known.
TEST_F(Training, OneShapeOfARealScanCorrectsOnlyUnknownWords) {
    const auto picture =
        store::loadPictures(platform::fromUtf8(fixturePath("toolkit/engine/proofing/bullets.png")))
            .pictures.at(0);
    open(read(picture), picture);
    const std::u16string misread = engine.GetPageText().text();
    // Other letters "d" have to be on the page, or the test could not show that they are left
    // alone.
    ASSERT_GT(std::ranges::count(misread, u'd'), 5);
    const int first = int(misread.find(u"doublespacing"));
    ASSERT_GE(first, 0);
    EXPECT_FALSE(engine.IsCommandEnabled(LLC_CORRECTPAGE));

    struct Object {
        // The letter record follows the header in the same block, and sourceOffset says where it
        // begins.
        LearnObjectHeader header{.size = sizeof(Object), .sourceOffset = sizeof header};
        DWORD count = 1;
        ARTChar letter;
    };
    HLEARNOBJECT object = LearnAllocObject(sizeof(Object));
    new (LearnGetLetterRecord(object)) Object{.letter = {0, u'd', picture->inPixels(letterAt(first).place)}};
    HART shape = 0;
    ASSERT_EQ(CoreSetActualImage(picture->token()), 0);
    ASSERT_EQ(LearnNextValidLetter(&object, 0, 1), 0);
    // Teaches Þ for a shape that was read as d, so that a correction shows in the text.
    ASSERT_EQ(CoreDoLearn(&object, u'Þ', &shape), 0);
    LearnFreeObject(object);
    CoreSetActualImage(nullptr);

    // With every letter in doubt, the whole page is read again.
    std::u16string expected = misread;
    expected[size_t(first)] = u'Þ';
    proofing.SetSuspectCharThreshold(0);
    // A progress function that returns 0 stops the command, which must then leave the text as it
    // was.
    engine.GetProgress() = {[](int, void*) { return 0; }};
    EXPECT_FALSE(engine.DoCommand(LLC_CORRECTPAGE)); // stopped
    EXPECT_EQ(engine.GetPageText().text(), misread);
    engine.GetProgress() = {};
    EXPECT_TRUE(engine.DoCommand(LLC_CORRECTPAGE));
    proofing.SetSuspectCharThreshold(64);
    EXPECT_EQ(text(), platform::toUtf8(expected));
    EXPECT_TRUE(letterAt(first).flags & LETTER_TRAINED);
    // The stopped run left no step, and the correction of the whole page is one.
    EXPECT_EQ(engine.GetUndoLevels(), 1);

    // A new recognition knows the shape too.
    open(read(picture), picture);
    EXPECT_EQ(text(), platform::toUtf8(expected));
}

// In this font an "I" is an "l". One that was read as "|" teaches nothing about the others.
TEST_F(Training, WhatTheDictionaryKnowsStaysAsItWasRead) {
    PageDraft draft({8000, 2000});
    draft.text({500, 500, 7500, 1500}, u"It will fill Ivy Iqrx Illinois 1911", {12, false, false, u"Arial"});
    std::shared_ptr<store::Picture> picture;
    const store::TextRef printed = KernelComposePage(*draft.finish(), 300, picture);
    std::vector<LLELetter> letters = LLEGetLetters(*printed);
    // The places of the four capital I: in "It", "Ivy", "Iqrx" and "Illinois".
    for (const size_t misread : {0, 13, 17, 22})
        letters[misread].unit = u'|';
    const auto learnFrom = [&](size_t at, std::u16string_view misreadThere) {
        learn::currentSet().add(
            learn::glyphWithin(picture->blackWhite()->pixels(), picture->inPixels(letters[at].place)), u"I",
            {300, 300}, misreadThere);
    };
    // Takes a copy, so that each run starts from the same misread letters.
    const auto reread = [&](std::vector<LLELetter> again) {
        LLETrainingHook(0)(*picture->blackWhite(), again);
        std::u16string text;
        for (const LLELetter& letter : again)
            text += letter.unit;
        return text;
    };
    learnFrom(0, u"");
    EXPECT_EQ(reread(letters), u"|t will fill |vy |qrx |llinois 1911") << "nothing is known to be misread";
    training.Clear();
    // Now it is known what the shape was misread as. The "|" is corrected at all four places,
    // while an "l" stays although it looks the same.
    learnFrom(0, u"|");
    EXPECT_EQ(reread(letters), u"It will fill Ivy Iqrx Illinois 1911");

    for (LLELetter& letter : letters)
        letter.confidence = LLE_DOUBT_MOST;
    training.Clear();
    learnFrom(0, u"");
    // "will" and "fill" are in the dictionary and keep their l. "|llinois" is not, so its bar and
    // both l turn into I.
    EXPECT_EQ(reread(letters), u"It will fill Ivy Iqrx IIIinois 1911") << "in doubt, and in no dictionary";
}

TEST_F(Training, TheDataGoesToAFileOrAStreamAndBack) {
    const ScratchFolder folder;
    int loads = 0;
    const LLETrainingDataHandler::Listener count = [](LPARAM counter) { ++*reinterpret_cast<int*>(counter); };
    training.NotifyAdd(0, count, LPARAM(&loads));
    const GUID guid{1, 2, 3, {4}};
    for (const std::string& path : {folder.path() + "/ä.tre", folder.path() + "/a.kwy|Embedded|Training"}) {
        learnSomething();
        training.SetGuid(guid);
        EXPECT_FALSE(training.Save((folder.path() + "/nowhere/a.tre").c_str()));
        EXPECT_TRUE(training.IsModified());
        ASSERT_TRUE(training.Save(path.c_str()));
        EXPECT_FALSE(training.IsModified());
        // Emptied first, so that the data found below must have come from the path.
        ASSERT_TRUE(training.Load(""));
        EXPECT_FALSE(training.IsDataAvailable());

        ASSERT_TRUE(training.Load(path.c_str()));
        EXPECT_TRUE(training.IsDataAvailable());
        EXPECT_EQ(training.GetGuid(), guid);
        EXPECT_EQ(platform::toUtf8(training.GetFriendlyName()), path);
        EXPECT_EQ(bool(training.IsEmbedded()), path.ends_with("Training"));
    }
    // Loading nothing counts as well, which makes two loads for each of the two paths.
    EXPECT_EQ(loads, 4);
    training.SetFriendlyNameCallBack([](LPARAM) { return CString(u"Invoices"); }, 0);
    EXPECT_EQ(CString(training.GetFriendlyName()), u"Invoices");
    // Necessary, since the destructor of the fixture loads once more when `loads` is already gone.
    training.NotifyRemove(0, count);
}

TEST_F(Training, ADamagedFileLeavesTheDataAsItWas) {
    const ScratchFolder folder;
    const std::string path = folder.path() + "/bad.tre";
    // The stream is a temporary and closes at the end of the statement, so the file is complete
    // before it is loaded.
    std::ofstream(path) << "This is no training data, whatever its name says.";
    const HART shape = learnSomething();
    EXPECT_FALSE(training.Load(path.c_str()));
    EXPECT_EQ(LearnEnumTrainedLetters(0), shape);
    EXPECT_TRUE(training.IsModified());
}

} // namespace
