#include "tests/toolkit/engine/proofing/ProofedPage.h"

namespace {

using Corrections = ProofedPage;

TEST_F(Corrections, MatchingLettersKeepTheirPlaces) {
    openChecked(u"a ^rnod=ern b");
    const LLELetter o = letterAt(4);
    LLERange range = rangeOf(u"rnod\u00ADern");
    engine.AddRange(&range);
    ASSERT_TRUE(proofing.ChangeSuspectWord(range, u"modern", FALSE, FALSE));
    EXPECT_EQ(text(), "a mod\u00ADern b"); // the line still ends where it does on the page
    EXPECT_EQ(range, rangeOf(u"mod\u00ADern"));
    EXPECT_FALSE(letterAt(2).hasPlace());
    EXPECT_EQ(letterAt(3).place.left, o.place.left);
    EXPECT_EQ(suspects(), "");

    EXPECT_EQ(engine.GetUndoCommand(0), LLC_CHANGEWORD);
    engine.DoCommand(LLC_UNDO);
    EXPECT_EQ(letterAt(4), o);
    engine.RemoveRange(&range);
}

TEST_F(Corrections, WhatTheProofreaderWritesIsAccepted) {
    const std::pair<LPCWSTR, const char*> cases[] = {
        {u"Zorp", "a Zorp b"}, {u"", "a  b"}, {u"in\nto", "a in to b"}, {u"intoo!", "a intoo! b"}};
    for (const auto& [replacement, expected] : cases) {
        openChecked(u"a intoo b");
        ASSERT_TRUE(proofing.ChangeSuspectWord({2, 7}, replacement, FALSE, FALSE));
        EXPECT_EQ(text(), expected);
        EXPECT_EQ(suspects(), "");
    }
    engine.SetProperties({LLE_PROPERTY_READONLY});
    EXPECT_FALSE(proofing.ChangeSuspectWord({0, 1}, u"x", FALSE, TRUE));
    EXPECT_EQ(proofing.GetChangeAllList().GetSize(), 0);
}

TEST_F(Corrections, AWordMarkedForRedactionStaysMarked) {
    open(u"Srnith");
    LLESelection& selection = *engine.GetSelectionHandler();
    selection.SetRange(selection.GetLLEObject(0), selection.GetLLEObject(6));
    ASSERT_TRUE(engine.DoCommand(LLC_MARK, 3));
    proofing.ChangeSuspectWord({0, 6}, u"Smith", FALSE, FALSE);
    EXPECT_TRUE(letterAt(1).flags & LETTER_REDACTIONMARK);
}

TEST_F(Corrections, ChangeAllKeepsEachWordsPunctuation) {
    openChecked(u"(tbe, tbe\ntbem “tbe”");
    ASSERT_TRUE(proofing.ChangeSuspectWord({0, 5}, u"(the;", FALSE, TRUE));
    EXPECT_EQ(text(), "(the; the\ntbem “the”");
    EXPECT_EQ(engine.GetUndoLevels(), 1);
    EXPECT_EQ(engine.GetUndoCommand(0), LLC_CHANGEALL);

    openChecked(u"[tbe].");
    LLEString word = u"[tbe].", listed;
    EXPECT_EQ(LLEProofing::StripPunctuations(word), 3);
    ASSERT_EQ(proofing.GetChangeAllList().Find(word, listed), 0);
    proofing.ChangeSuspectWord({0, 6}, listed, FALSE, FALSE);
    EXPECT_EQ(text(), "[the].");
}

TEST_F(Corrections, OneCorrectionMendsTheSameMisreading) {
    const std::u16string page = u"tirne, rnodern *modern rnernory\nbarnq sorne";
    const std::string mended = "time, modern modern memory\nbarnq some";
    openChecked(page);
    proofing.ChangeSuspectWord({0, 6}, u"time,", FALSE, FALSE);
    EXPECT_EQ(suspects(), "rnodern modern rnernory barnq sorne");
    engine.DoCommand(LLC_UNDO);
    proofing.ChangeSuspectWord({0, 6}, u"time,", TRUE, FALSE);
    EXPECT_EQ(text(), mended);

    openChecked(page);
    LLEDebugSettings& debug = LLEDebugSettings::GetDebugSettings();
    debug.flags = LLE_DEBUG_RECORDING;
    placeCaret(2);
    ASSERT_TRUE(engine.DoCommand(LLC_CORRECT, u"time"));
    debug.flags = 0;
    EXPECT_EQ(text(), mended);
    EXPECT_EQ(suspects(), "modern barnq");
    EXPECT_EQ(engine.GetUndoLevels(), 1);
    ASSERT_EQ(debug.records.size(), 3u);
    const LLEDebugSettings::Record& record = debug.records[1];
    EXPECT_EQ(record.kind, LLE_RECORD_AUTOMATIC);
    EXPECT_EQ(record.source.text(), u"rnernory");
    EXPECT_EQ(record.target.text(), u"memory");
    EXPECT_EQ(engine.GetRangeFromObjects(record.begin, record.end), rangeOf(u"memory"));
}

} // namespace
