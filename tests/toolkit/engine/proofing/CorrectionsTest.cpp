/*
 * Checks what a corrected word does to the rest of a page: the places of its letters, redaction
 * marks, undo steps, the list of words to change throughout, and other words misread in the same
 * way. The tests open a page through the fixture, correct a word with ChangeSuspectWord or a
 * command, and compare the text and the words still in doubt. The text given to openChecked
 * carries signs of its own: "^" takes up no position, and "=" becomes a soft hyphen.
 */
#include "tests/toolkit/engine/proofing/ProofedPage.h"
#include "toolkit/kernel/ComposePage.h"
#include "toolkit/kernel/PageDraft.h"

#include <functional>

namespace {

using Corrections = ProofedPage;

TEST_F(Corrections, MatchingLettersKeepTheirPlaces) {
    openChecked(u"a ^rnod=ern b");
    // Positions are a 0, space 1, r 2, n 3, o 4. When "rn" becomes "m", the "o" moves to 3 and
    // must bring its place on the scan along, while the new "m" at 2 has none.
    const LLELetter o = letterAt(4);
    LLERange range = rangeOf(u"rnod\u00ADern");
    // The engine keeps a registered range up to date, which is why it fits the shorter word below.
    // It holds the address of a local variable, so the range has to be removed before the test
    // ends.
    engine.AddRange(&range);
    ASSERT_TRUE(proofing.ChangeSuspectWord(range, u"modern", FALSE, FALSE));
    EXPECT_EQ(text(), "a mod\u00ADern b"); // the line still ends where it does on the page
    EXPECT_EQ(range, rangeOf(u"mod\u00ADern"));
    EXPECT_FALSE(letterAt(2).hasPlace());
    EXPECT_EQ(letterAt(3).place.left, o.place.left);
    EXPECT_EQ(suspects(), "");

    EXPECT_EQ(engine.GetUndoCommand(0), LLC_CHANGEWORD);
    engine.DoCommand(LLC_UNDO);
    // Compares the whole letter, so undo must bring back its place and marks as well as the
    // character.
    EXPECT_EQ(letterAt(4), o);
    engine.RemoveRange(&range);
}

TEST_F(Corrections, WhatTheProofreaderWritesIsAccepted) {
    // An unknown word is accepted as it stands, an empty one deletes the word but leaves both
    // spaces around it, and a line break becomes a space.
    const std::pair<LPCWSTR, const char*> cases[] = {
        {u"Zorp", "a Zorp b"}, {u"", "a  b"}, {u"in\nto", "a in to b"}, {u"intoo!", "a intoo! b"}};
    for (const auto& [replacement, expected] : cases) {
        openChecked(u"a intoo b");
        ASSERT_TRUE(proofing.ChangeSuspectWord({2, 7}, replacement, FALSE, FALSE));
        EXPECT_EQ(text(), expected);
        EXPECT_EQ(suspects(), "");
    }
    // On a read-only page the call must fail as a whole, without even noting the word for later
    // changes.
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
    // Letter 1 is the new "m", which stands for the two marked letters "rn"; it must take over
    // their mark or the name would no longer be redacted in full.
    EXPECT_TRUE(letterAt(1).flags & LETTER_REDACTIONMARK);
}

TEST_F(Corrections, ChangeAllKeepsEachWordsPunctuation) {
    openChecked(u"(tbe, tbe\ntbem “tbe”");
    // The range holds "(tbe," with its signs. Where the correction was made, the new ";" is taken
    // over; the other words change without their signs, and "tbem" stays because it is a different
    // word.
    ASSERT_TRUE(proofing.ChangeSuspectWord({0, 5}, u"(the;", FALSE, TRUE));
    EXPECT_EQ(text(), "(the; the\ntbem “the”");
    EXPECT_EQ(engine.GetUndoLevels(), 1);
    EXPECT_EQ(engine.GetUndoCommand(0), LLC_CHANGEALL);

    openChecked(u"[tbe].");
    LLEString word = u"[tbe].", listed;
    EXPECT_EQ(LLEProofing::StripPunctuations(word), 3);
    // The list outlives the page it was filled on, and its entry is found by the bare word,
    // whatever signs surrounded it before.
    ASSERT_EQ(proofing.GetChangeAllList().Find(word, listed), 0);
    proofing.ChangeSuspectWord({0, 6}, listed, FALSE, FALSE);
    EXPECT_EQ(text(), "[the].");
}

TEST_F(Corrections, TheTestToolMendsTheSameMisreadingByItsSpelling) {
    const std::u16string page = u"tirne, rnodern *modern rnernory\nbarnq sorne";
    const std::string mended = "time, modern modern memory\nbarnq some";
    openChecked(page);
    LLEDebugSettings& debug = LLEDebugSettings::GetDebugSettings();
    debug.flags = LLE_DEBUG_RECORDING;
    placeCaret(2);
    ASSERT_TRUE(engine.DoCommand(LLC_CORRECT, u"time"));
    // The settings are shared by the whole program, so recording is switched off before a failed
    // assertion could leave the test.
    debug.flags = 0;
    EXPECT_EQ(text(), mended);
    EXPECT_EQ(suspects(), "modern barnq");
    EXPECT_EQ(engine.GetUndoLevels(), 1);
    // The records cover the words mended on their own, in the order of the text: modern, memory,
    // some. The word corrected by hand is not among them, so index 1 is "memory".
    ASSERT_EQ(debug.records.size(), 3u);
    const LLEDebugSettings::Record& record = debug.records[1];
    EXPECT_EQ(record.kind, LLE_RECORD_AUTOMATIC);
    EXPECT_EQ(record.source.text(), u"rnernory");
    EXPECT_EQ(record.target.text(), u"memory");
    EXPECT_EQ(engine.GetRangeFromObjects(record.begin, record.end), rangeOf(u"memory"));
}

// The scan says "letter winter water Koller"; "o" was read for each "e" of the last syllables.
TEST_F(Corrections, AProofreadersCorrectionMendsWhatWasInDoubtAndLooksAlike) {
    PageDraft draft({8000, 2000});
    draft.text({500, 500, 7500, 1500}, u"letter winter water Koller", {12, false, false, u"Arial"});
    std::shared_ptr<store::Picture> picture;
    // Printing the right words first gives both a picture and the places of the letters on it,
    // which the misread text then takes over.
    const store::TextRef printed = KernelComposePage(*draft.finish(), 300, picture);
    // Puts other characters into the printed letters without moving them. The text must be as long
    // as the printed one, and as the index starts anew in each paragraph, this suits a page with a
    // single paragraph.
    const auto readWithDoubts = [&](std::u16string_view text, std::initializer_list<size_t> doubtful) {
        const auto page = std::make_shared<store::PageText>(*printed);
        const std::function<store::NodeRef(const store::TextNode&)> misread =
            [&](const store::TextNode& node) {
                // Nodes and paragraphs are shared with the printed page, so they are copied on the
                // way down and the original stays as it was.
                const auto copy = std::make_shared<store::TextNode>(node);
                for (store::NodeRef& child : copy->children)
                    child = misread(*child);
                for (store::ParagraphRef& paragraph : copy->paragraphs) {
                    const auto changed = std::make_shared<store::Paragraph>(*paragraph);
                    for (size_t i = 0; i < changed->letters.size(); ++i)
                        changed->letters[i].unit = text[i];
                    for (const size_t i : doubtful)
                        changed->letters[i].confidence = 100;
                    paragraph = changed;
                }
                return copy;
            };
        page->body = misread(*printed->body);
        return page;
    };
    engine.SetProperties({LLE_PROPERTY_NONDICTIONARY});
    const size_t winter = 11, koller = 21; // their "o"
    open(readWithDoubts(u"lettor wintor wator Koller", {winter, koller}), picture);
    proofing.MarkNonDictionaryWords({0, 0});
    // With TRUE the correction spreads from "o" to "e" in "wintor", which was in doubt and looks
    // like an "e". "wator" stays since its "o" was not in doubt, and "Koller" since the picture
    // really shows an "o" there.
    ASSERT_TRUE(proofing.ChangeSuspectWord({0, 6}, u"letter", TRUE, FALSE));
    EXPECT_EQ(text(), "letter winter wator Koller");
    EXPECT_EQ(suspects(), "winter wator Koller") << "the proofreader sees what was changed";
    // The spread belongs to the same step as the correction, so a single undo takes back both.
    EXPECT_EQ(engine.GetUndoLevels(), 1);

    engine.DoCommand(LLC_UNDO);
    // With FALSE the same correction changes its own word and nothing else.
    ASSERT_TRUE(proofing.ChangeSuspectWord({0, 6}, u"letter", FALSE, FALSE));
    EXPECT_EQ(text(), "letter wintor wator Koller");
}

} // namespace
