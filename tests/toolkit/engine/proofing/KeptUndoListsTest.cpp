#include "toolkit/engine/editing/KeptUndoLists.h"

#include "tests/toolkit/engine/proofing/ProofedPage.h"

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

TEST_F(KeptUndoLists, ReachBackToTheFirstDecisionButNotBeyondARedaction) {
    // c changes a suspect word, t types, r redacts
    const std::pair<std::string_view, const char*> cases[] = {{"t", "x a tbe tbe"},  {"cc", "a tbe tbe"},
                                                              {"tc", "x a tbe tbe"}, {"ctc", "a tbe tbe"},
                                                              {"crc", "█ the tbe"},  {"crt", "x █ the tbe"}};
    for (const auto& [actions, oldest] : cases) {
        open(u"a *tbe *tbe");
        for (const char action : actions)
            action == 'c' ? change() : action == 't' ? type() : redact();
        turnTo(stored.count() - 1);
        while (engine.DoCommand(LLC_UNDO)) {
        }
        EXPECT_EQ(text(), oldest) << actions;
    }
}

TEST_F(KeptUndoLists, EndWhenThePageIsWrittenTheBufferEmptiedOrAnotherDocumentOpened) {
    store::Document other;
    const std::function<void()> endings[] = {
        [&] { stored.pages.rbegin()[1]->text = recognised(u"read again"); },
        [&] { engine.EmptyUndoRedoBuffer(); },
        [&] {
            engine.Open(_LS_OBJID{other.id, 0});
        }};
    for (const auto& end : endings) {
        open(u"*tbe");
        change();
        open(u"next");
        end();
        turnTo(stored.count() - 2);
        EXPECT_EQ(engine.GetUndoLevels(), 0);
    }
}

TEST_F(KeptUndoLists, ThePageLeftFirstGivesWay) {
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
