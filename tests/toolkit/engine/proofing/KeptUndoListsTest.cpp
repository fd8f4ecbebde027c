/*
 * Checks when the undo and redo steps of a page outlast its being left for another page, and when
 * they are given up. The tests put pages into one stored document with open(), edit them through
 * commands of the engine and come back with turnTo(), which takes the place of a page in the order
 * of the open() calls.
 */
#include "toolkit/engine/editing/KeptUndoLists.h"

#include "tests/toolkit/engine/proofing/ProofedPage.h"
#include "toolkit/kernel/ComposePage.h"

namespace {

struct KeptUndoLists : ProofedPage {
    void change() { ASSERT_TRUE(proofing.ChangeSuspectWord(rangeOf(u"tbe"), u"the", FALSE, FALSE)); }
    void type() {
        placeCaret(0);
        ASSERT_TRUE(engine.DoCommand(LLC_TEXT, u"x ", 2));
    }
    void redact() {
        LLESelection& selection = *engine.GetSelectionHandler();
        selection.SetRange(selection.GetLLEObject(0), selection.GetLLEObject(1));
        ASSERT_TRUE(engine.DoCommand(LLC_REDACT, 1));
    }
    // The way in which the editor turns pages.
    void turnTo(int index) {
        engine.Destroy();
        engine.Open(_LS_OBJID{stored.id, 0});
        engine.OpenPage(index);
    }
};

TEST_F(KeptUndoLists, HoldAllStepsInBothDirections) {
    std::shared_ptr<store::Picture> picture;
    const store::TextRef drawn = KernelComposePage(*recognised(u"a *tbe tbe"), 72, picture);
    open(drawn, picture);
    const std::function<void()> steps[] = {[&] { type(); }, [&] { redact(); }, [&] { change(); }};
    std::vector<std::string> states{text()};
    for (const auto& step : steps) {
        step();
        states.push_back(text());
    }
    // One step is undone before the page is left, so it goes with two steps to undo and one to
    // redo, and both lists must come back.
    ASSERT_TRUE(engine.DoCommand(LLC_UNDO));
    open(u"a glance");
    turnTo(0);
    ASSERT_TRUE(engine.DoCommand(LLC_REDO));
    for (auto state = states.rbegin(); state != states.rend(); ++state) {
        EXPECT_EQ(text(), *state);
        engine.DoCommand(LLC_UNDO);
    }
    EXPECT_EQ(stored.at(0)->picture, picture);
}

TEST_F(KeptUndoLists, EndWhenThePageIsWrittenOrTheBufferEmptied) {
    const std::function<void()> endings[] = {
        [&] { stored.pages.rbegin()[1]->text = recognised(u"read again"); },
        [&] { engine.EmptyUndoRedoBuffer(); }};
    for (const auto& end : endings) {
        open(u"*tbe");
        change();
        open(u"next");
        end();
        // The last but one page is the one that was changed, since "next" was opened behind it.
        turnTo(stored.count() - 2);
        EXPECT_EQ(engine.GetUndoLevels(), 0);
    }
}

TEST_F(KeptUndoLists, LoseAStepOnceAnotherPageHasChangedWhatItChanged) {
    const auto addStyle = [&](LPCWSTR name) {
        const LLEParaStyle style{.name = name};
        ASSERT_TRUE(engine.DoCommand(LLC_ADDPARASTYLE, &style));
    };
    open(u"*tbe");
    type();
    addStyle(u"One");
    type();
    open(u"next");
    addStyle(u"Two");
    turnTo(0);
    // Undo goes from the newest step down. The second typing is still there, but the style below
    // it is blocked by the other page's style, and the first typing is lost with it.
    EXPECT_EQ(engine.GetUndoLevels(), 1);
    EXPECT_EQ(engine.GetParaStyles().size(), 3u);
}

TEST_F(KeptUndoLists, ThePageLeftFirstGivesWay) {
    // Makes mostSteps + 1 pages with one step each, one more than is kept, so page 0 loses its
    // step and page 1 does not.
    for (size_t page = 0; page <= engine::KeptUndoLists::mostSteps; ++page) {
        open(u"*tbe");
        change();
    }
    turnTo(1);
    EXPECT_EQ(engine.GetUndoLevels(), 1);
    turnTo(0);
    EXPECT_EQ(engine.GetUndoLevels(), 0);
}

} // namespace
