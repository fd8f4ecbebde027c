/*
 * Drives the proofreading dialog the way a user would, with keys, clicks and typed text, and
 * checks what reaches the page, the undo history and the user dictionary. A test lays out pages in
 * a small markup, opens the dialog on them, decides one word after another, and then compares the
 * document text, the count of suspect words left and the word shown next. Where a setting has to
 * be in place before the dialog looks for its first word, the pages are opened and the dialog
 * started in two separate steps. Parameterised tests cover edits by the host, edits across word
 * limits and decisions after a page change, and the last test checks the text comparison without a
 * dialog.
 */
#include "editor/proofing/charmap/ResourceIds.h"
#include "editor/proofing/dialog/DlgProof.h"
#include "platform/core/Files.h"
#include "platform/mfc/App.h"
#include "tests/editor/proofing/ProofingRig.h"
#include "tests/toolkit/kernel/ScratchHome.h"
#include "toolkit/host/WorkflowHandler.h"
#include "toolkit/kernel/Dictionaries.h"
#include "toolkit/kernel/RecognitionSettings.h"
#include "toolkit/kernel/Speller.h"
#include "toolkit/support/NotifyHandler.h"

TEST_F(ProofingTest, StopsAtEachKindOfDoubtWithItsLineAndSuggestions) {
    // In the markup a star makes the following word suspect, a tilde stands for an unreadable
    // letter and a caret marks the letter after it as suspect. The marks are not part of the text:
    // the line shows "jumps", and the unreadable letter appears as a tilde in the line but as
    // U+FFFD in the document.
    proofread({u"The *qnick brown f~x jum^ps"});
    EXPECT_EQ(dialog().text(), u"Proofreader - Page 1 of 1");
    EXPECT_EQ(word(), u"qnick");
    EXPECT_EQ(line(), u"The qnick brown f~x jumps");
    EXPECT_EQ(item(IDC_PROOF_KIND).text(), u"Suspect &word:");
    EXPECT_EQ(item(IDC_PROOF_PROGRESS).text(), u"Word 1 of 3");
    EXPECT_TRUE(item(IDC_PROOF_CONTEXT).focused());
    Robot::save(*dialog().picture(), "proof-dialog");

    robot.key(VK_RETURN); // the first suggestion
    EXPECT_EQ(item(IDC_PROOF_KIND).text(), u"&Word with an unreadable character:");
    press(IDC_PROOF_IGNORE);
    EXPECT_EQ(item(IDC_PROOF_KIND).text(), u"&Word with a suspect character:");
    EXPECT_EQ(item(IDC_PROOF_PROGRESS).text(), u"Word 3 of 3");
    press(IDC_PROOF_IGNORE);
    EXPECT_FALSE(isOpen());
    EXPECT_EQ(document.text(0), u"The quick brown f\uFFFDx jumps");
    // The page counts as proofread once its last doubt is decided, even though the ignored word
    // still holds an unreadable letter.
    EXPECT_TRUE(document[0].state & HM::PS_PROOFED);
}

TEST_F(ProofingTest, IgnoreAllAndChangeAllReachTheFollowingPages) {
    proofread({u"*Zorb saw *tbe cat, *tbe dog", u"*Zorb and (*tbe) *lsst", u"*Zorb."});
    // Zorb goes on the ignore list, which also settles it on pages 2 and 3. That is why the dialog
    // next stops at "tbe".
    press(IDC_PROOF_IGNOREALL);
    edit(u"tbe", u"the");
    press(IDC_PROOF_CHANGEALL);
    // Page 2 needs no stop for Zorb or for "tbe" in its brackets, since both lists have dealt with
    // them, so "lsst" is the first word left to decide.
    EXPECT_EQ(dialog().text(), u"Proofreader - Page 2 of 3");
    EXPECT_EQ(word(), u"lsst");
    press(IDC_PROOF_PAGEDONE);
    // Page 3 holds nothing but the ignored Zorb, so finishing page 2 ends the whole run.
    EXPECT_FALSE(isOpen());
    EXPECT_EQ(document.text(0), u"Zorb saw the cat, the dog");
    EXPECT_EQ(document.text(1), u"Zorb and (the) lsst");
}

TEST_F(ProofingTest, EachDecisionIsOneUndoStep) {
    // Seven words are suspect: aa, bb twice, cc, dd twice and ee. Ignoring aa leaves 6, ignoring
    // every bb leaves 4, the change of cc leaves 3 and the change of every dd leaves 1.
    proofread({u"*aa *bb *bb one *cc two *dd *dd *ee"});
    press(IDC_PROOF_IGNORE);
    press(IDC_PROOF_IGNOREALL);
    edit(u"cc", u"see");
    // The neighbour "one" is not suspect, but it is changed in the same line as cc. Both changes
    // are applied by one press and must come back with one undo.
    edit(u"one", u"1");
    press(IDC_PROOF_CHANGE);
    edit(u"dd", u"did");
    press(IDC_PROOF_CHANGEALL);
    EXPECT_EQ(tec.text(), u"aa bb bb 1 see two did did ee");

    // Listed from the latest decision to the earliest. The last two steps leave the text as it is,
    // because undoing an ignore only makes words suspect again: 4 to 6 for both bb, then 7 for aa.
    const std::pair<LPCWSTR, int> steps[] = {{u"aa bb bb 1 see two dd dd ee", 3},
                                             {u"aa bb bb one cc two dd dd ee", 4},
                                             {u"aa bb bb one cc two dd dd ee", 6},
                                             {u"aa bb bb one cc two dd dd ee", 7}};
    for (const auto& [text, left] : steps) {
        tec.control->Undo();
        EXPECT_EQ(tec.text(), text);
        EXPECT_EQ(suspects(), left);
    }
}

TEST_F(ProofingTest, UndoTakesAWordOffItsListAndRedoPutsItBack) {
    proofread({u"*Zorb saw *tbe *end", u"*Zorb and *tbe *last"});
    press(IDC_PROOF_IGNOREALL);
    edit(u"tbe", u"the");
    press(IDC_PROOF_CHANGEALL);
    tec.control->Undo();
    tec.control->Undo();
    // The two undos took back first the change of "tbe", then the ignoring of Zorb. The redo
    // restores the earlier decision alone, so on page 2 Zorb is passed and "tbe" is a stop again.
    tec.control->Redo();
    press(IDC_PROOF_PAGEDONE);
    EXPECT_EQ(word(), u"tbe") << "Zorb is on its list again, tbe is not";
}

TEST_F(ProofingTest, EachDecisionCanBeUndoneOnItsPageAfterTheDialogHasMovedOn) {
    const std::u16string dictionary = folder.file(u"Mine.ud");
    open({u"*Zorb *aa *tbe", u"*Zorb *tbe *Quux", u"*cc"});
    // The dictionary is set between opening and starting, so that the Add button has a file to
    // write to when the dialog comes up.
    KernelSetUserDictionary(tec.editorView().GetSID(), dictionary.c_str(), "");
    start();
    press(IDC_PROOF_IGNOREALL);
    press(IDC_PROOF_IGNORE);
    edit(u"tbe", u"the");
    // Besides changing page 1, this settles Zorb and "tbe" on page 2 without a stop, so the dialog
    // goes straight to Quux there.
    press(IDC_PROOF_CHANGEALL);
    press(IDC_PROOF_ADD);
    EXPECT_EQ(KernelReadWordFile(dictionary), KernelWords{u"Quux"});
    edit(u"cc", u"see");
    press(IDC_PROOF_CHANGE);
    ASSERT_FALSE(isOpen());

    const struct {
        int page;
        LPCWSTR text;
        int left;
    } steps[] = {
        {2, u"cc", 1},          {1, u"Zorb the Quux", 1}, {1, u"Zorb tbe Quux", 2}, {1, u"Zorb tbe Quux", 3},
        {0, u"Zorb aa tbe", 1}, {0, u"Zorb aa tbe", 2},   {0, u"Zorb aa tbe", 3}};
    for (const auto& [page, text, left] : steps) {
        // Undo works on the page being shown, so each step first goes to its page and lets pending
        // messages run.
        document.goTo(page);
        robot.idle();
        tec.run(TEC_CMD_UNDO);
        EXPECT_EQ(document.text(page), text);
        EXPECT_EQ(suspects(), left);
        // A page with a suspect word again must not keep its mark as proofread, whichever of its
        // decisions was undone.
        EXPECT_FALSE(document[page].state & HM::PS_PROOFED);
    }
    EXPECT_FALSE(tec.enabled(TEC_CMD_UNDO));
    // Undoing Add on page 2 also took Quux out of the dictionary file, not only out of the list in
    // memory.
    EXPECT_EQ(KernelReadWordFile(dictionary), KernelWords());
}

TEST_F(ProofingTest, ResumingOnAnEarlierPageLeadsBackToTheInterruptedOne) {
    proofread({u"*aa", u"*bb *cc", u"*dd"});
    edit(u"aa", u"wrong");
    press(IDC_PROOF_CHANGE);
    press(IDC_PROOF_IGNORE);
    // A click into the page text interrupts the dialog at "cc", and its Ignore button then serves
    // as Resume.
    robot.click(tec.letter(1));
    document.goTo(0);
    // This makes "aa" suspect again on a page the dialog had already finished, so resuming has to
    // start there.
    tec.run(TEC_CMD_UNDO);
    press(IDC_PROOF_IGNORE); // Resume
    EXPECT_EQ(dialog().text(), u"Proofreader - Page 1 of 3");
    EXPECT_EQ(word(), u"aa");
    press(IDC_PROOF_IGNORE);
    EXPECT_EQ(dialog().text(), u"Proofreader - Page 2 of 3");
    // The dialog returns to page 2 at "cc" and not at "bb", which was ignored before the
    // interruption.
    EXPECT_EQ(word(), u"cc");
    EXPECT_FALSE(document[1].state & HM::PS_PROOFED);
    press(IDC_PROOF_IGNORE);
    EXPECT_EQ(word(), u"dd");
}

TEST_F(ProofingTest, EachDialogStartsFromItsTemplate) {
    proofread({u"*aa", u"*bb"});
    const CRect first = dialog().rectangle();
    press(IDC_PROOF_MORE);
    // The size flag makes the two zeros irrelevant; only the position changes. Together with More
    // this alters both the place and the extent of the dialog.
    SetWindowPos(dialog(), nullptr, 10, 20, 0, 0, SWP_NOSIZE | SWP_NOZORDER);
    press(IDC_PROOF_IGNORE);
    EXPECT_EQ(word(), u"bb");
    // Going to the next page brings the dialog back at its first rectangle and without the
    // preview, so neither the move nor the expansion carries over.
    EXPECT_TRUE(first == dialog().rectangle());
    EXPECT_FALSE(item(IDC_PROOF_PREVIEW).visible());
}

namespace {

// One change made to the page behind the dialog's back, between typing in its line and pressing
// Change.
struct HostEdit {
    const char* what;
    std::function<void(ProofingTest&)> make;
    LPCWSTR before,
        after; // the text when Change is pressed first and, if that only found the word anew, again
};
struct HostEditTest : ProofingTest, testing::WithParamInterface<HostEdit> {};
// Lets the test framework print the case by its name. It is found through the type of its argument
// and so has to stay in the namespace of HostEdit.
void PrintTo(const HostEdit& edit, std::ostream* out) { *out << edit.what; }

// Replaces the text from start up to, but not including, end through the editor itself, so the
// dialog learns of it only from the page.
void replace(ProofingTest& test, int start, int end, LPCWSTR text) {
    test.tec.editorView().SetSelectionByTextPos(start, end, FALSE);
    test.tec.control->put_SelText(CComBSTR(text));
}

} // namespace

TEST_P(HostEditTest, ChangesNoOtherWordThanTheShownOne) {
    proofread({u"One day\n*tbe lazy dog\n*end"});
    edit(u"b", u"h");
    GetParam().make(*this);
    press(IDC_PROOF_CHANGE);
    EXPECT_EQ(tec.text(), GetParam().before);
    // The first press already changed the word and the dialog moved on. Otherwise it found the
    // word anew and dropped the typed text, so the correction is entered again.
    if (word() == u"end")
        return;
    edit(u"b", u"h");
    press(IDC_PROOF_CHANGE);
    EXPECT_EQ(tec.text(), GetParam().after);
}

INSTANTIATE_TEST_SUITE_P(
    Cases, HostEditTest,
    testing::Values(HostEdit{"above the line", [](ProofingTest& test) { replace(test, 0, 3, u"Some other"); },
                             u"Some other day\nthe lazy dog\nend", nullptr},
                    HostEdit{"in the line", [](ProofingTest& test) { replace(test, 12, 16, u"old"); },
                             u"One day\ntbe old dog\nend", u"One day\nthe old dog\nend"},
                    HostEdit{"joined with the word", [](ProofingTest& test) { replace(test, 7, 8, u""); },
                             u"One daytbe lazy dog\nend", u"One daythe lazy dog\nend"}));

namespace {
// The parameter is the control ID of the button pressed after the page was changed.
struct DecisionTest : ProofingTest, testing::WithParamInterface<int> {};
} // namespace

TEST_P(DecisionTest, ReachesNoWordOfAnotherPage) {
    proofread({u"*tbe dog", u"*cat here"});
    edit(u"b", u"h");
    // The dialog still shows "tbe" of page 1 with an edit pending. The button must neither carry
    // that edit to page 2 nor decide "cat" there; the dialog just moves on to it.
    document.goTo(1);
    press(GetParam());
    EXPECT_EQ(document.text(0), u"tbe dog");
    EXPECT_EQ(document.text(1), u"cat here");
    EXPECT_EQ(suspects(), 1);
    EXPECT_EQ(dialog().text(), u"Proofreader - Page 2 of 2");
    EXPECT_EQ(word(), u"cat");
}

INSTANTIATE_TEST_SUITE_P(Cases, DecisionTest,
                         testing::Values(IDC_PROOF_CHANGE, IDC_PROOF_IGNOREALL, IDC_PROOF_PAGEDONE));

TEST_F(ProofingTest, TheCharacterMapTypesIntoTheWordByMouseAndByKeys) {
    proofread({u"A *caf here"});
    // The horizontal offset is 53, which lies 8 into the fourth step of 15. The expected line
    // shows that the character there is the number sign.
    const Spot hash = Seen(dialog()).item(IDC_CHARMAP_MAP).at(3 * 15 + 8, 8);
    robot.move(hash);
    robot.click(hash);
    robot.move(item(IDC_PROOF_KIND).at(1, 1));
    robot.keyDown(VK_CONTROL);
    robot.keyDown(VK_TAB);
    // Control and Tab stay down while these keys are sent. End goes to the last character of the
    // map and Return types it, which adds the final letter behind the number sign.
    for (const UINT key : {VK_END, VK_RETURN})
        robot.key(key);
    robot.keyUp(VK_TAB);
    robot.keyUp(VK_CONTROL);
    EXPECT_EQ(line(), u"A caf#ÿ here");
    press(IDC_PROOF_CHANGE);
    EXPECT_EQ(document.text(0), u"A caf#ÿ here");
}

TEST_F(ProofingTest, ADamagedDictionaryIsReportedOnceAndTheFormerOneStays) {
    open({u"word"});
    const std::u16string good = folder.file(u"Good.ud"), damaged = folder.file(u"Damaged.ud");
    // The span covers the whole array, so the bytes after the embedded zero are written too. A
    // conversion from a plain character pointer would stop at that zero.
    platform::replaceFile(damaged, std::as_bytes(std::span("\xFF\0\1 no words")));
    tec.editorView().SetUserDictionary(good.c_str());
    // The answer is prepared before the call that brings up the message box, because a modal box
    // would otherwise hold up the test. The path is set twice but one answer is queued, as one
    // report is expected.
    robot.next(Robot::MessageBox, [&](Seen box) {
        EXPECT_NE(box.item(0xFFFF).text().find(damaged), std::u16string::npos);
        robot.click(box.item(IDOK));
    });
    for (int i = 0; i < 2; ++i) {
        tec.editorView().SetUserDictionary(damaged.c_str());
        robot.idle();
    }
    EXPECT_EQ(tec.editorView().GetProofing()->GetUserDictionary().text(), good);
}

TEST_F(ProofingTest, ADamagedLanguageDictionaryIsReportedOnceAndMarksNoWord) {
    const ScratchHome home;
    home.write(u"dictionaries/de_DE.aff", "SET UTF-8\n");
    // The affix file declares UTF-8, and the byte FF cannot occur in it, so this word list is
    // unreadable. The blank after D8 matters: without it the letter a would be read as part of the
    // hexadecimal escape.
    home.write(u"dictionaries/de_DE.dic", "\xFF\xD8 a picture");
    // Drops dictionaries loaded earlier, so that German is read from the scratch folder. The same
    // call at the end keeps the damaged one from later tests and runs while that folder still
    // exists.
    Speller::unloadAll();
    open({u"doch nicht"});
    robot.next(Robot::MessageBox, [&](Seen box) {
        EXPECT_TRUE(box.item(0xFFFF).text().ends_with(u"will not be used: German"));
        robot.click(box.item(IDOK));
    });
    const tagLANGUAGES german = LANGUAGE_GERMAN;
    for (int i = 0; i < 2; ++i) {
        tec.editorView().SetLangDictionary(&german, 1);
        robot.idle();
    }
    // Without a usable dictionary no word can be called unknown, so both German words stay
    // unmarked instead of all becoming suspect.
    tec.editorView().GetProofing()->MarkNonDictionaryWords({0, 0});
    EXPECT_EQ(suspects(), 0);
    Speller::unloadAll();
}

namespace {

struct LineEdit {
    const char* what;
    // Pairs of old and new text, applied to the dialog's line in order. Each pair works on the
    // result of the one before: once "tbe" is deleted, the next pair finds the two blanks left
    // behind.
    std::vector<std::pair<LPCWSTR, LPCWSTR>> edits;
    LPCWSTR result;
};
struct LineEditTest : ProofingTest, testing::WithParamInterface<LineEdit> {};
void PrintTo(const LineEdit& edit, std::ostream* out) { *out << edit.what; }

} // namespace

TEST_P(LineEditTest, ChangesExactlyThoseLetters) {
    proofread({u"One over *tbe lazy dog\n*End"});
    const std::u16string before = tec.text();
    const LLELetterArray former = letters();
    for (const auto& [from, to] : GetParam().edits)
        edit(from, to);
    press(IDC_PROOF_CHANGE);
    // The explicit string is needed because two plain character pointers cannot be added.
    EXPECT_EQ(document.text(0), GetParam().result + std::u16string(u"\nEnd"));

    // No case touches these letters, and each occurs once.
    const LLELetterArray now = letters();
    for (const char16_t unit : std::u16string(u"Ovyg")) {
        // Letters and text run in parallel, so an offset in the text is also the index of the
        // letter. The index may shift with the edit, but the place on the page must not: untouched
        // letters keep their rectangles.
        const CRect place = former[INT_PTR(before.find(unit))].place;
        EXPECT_FALSE(place.IsRectEmpty());
        EXPECT_TRUE(place == now[INT_PTR(tec.text().find(unit))].place) << char(unit);
    }
}

INSTANTIATE_TEST_SUITE_P(
    Cases, LineEditTest,
    testing::Values(LineEdit{"a letter of the word", {{u"b", u"h"}}, u"One over the lazy dog"},
                    LineEdit{"only beside the word", {{u"az", u"ac"}}, u"One over tbe lacy dog"},
                    LineEdit{"longer before, shorter after",
                             {{u"ne", u"nce all"}, {u"b", u"h"}, {u"laz", u"m"}},
                             u"Once all over the my dog"},
                    LineEdit{"joined with both neighbours",
                             {{u"b", u"h"}, {u"r ", u"r"}, {u" l", u""}},
                             u"One overtheazy dog"},
                    LineEdit{"split", {{u"b", u"o b"}}, u"One over to be lazy dog"},
                    LineEdit{"deleted", {{u"tbe ", u""}, {u"do", u"pi"}}, u"One over lazy pig"},
                    LineEdit{
                        "deleted and typed anew", {{u"tbe", u""}, {u"  ", u" a "}}, u"One over a lazy dog"}));

TEST_F(ProofingTest, ANeighbourThatIsTypedOverWithTheWordStaysMarkedForRedaction) {
    open({u"Call *tbe *Marl now"});
    // "Marl" starts at 9 and has four letters.
    tec.select(9, 4);
    ASSERT_TRUE(tec.editorView().DoCommand(LLC_MARK, LLE_MARK_REDACTION));
    start();
    edit(u"tbe Marl", u"the Marlowe");
    press(IDC_PROOF_CHANGE);
    EXPECT_FALSE(isOpen()) << "both words are decided";
    ASSERT_EQ(document.text(0), u"Call the Marlowe now");
    // The new text has 20 letters and "Marlowe" fills 9 to 15. The added letters take on the
    // redaction mark, while "the" and the blanks on both sides stay free of it.
    for (int i = 0; i < 20; ++i)
        EXPECT_EQ(bool(letters()[i].flags & LETTER_REDACTIONMARK), i >= 9 && i < 16) << i;
}

TEST_F(ProofingTest, PastedLineBreaksAndTabsBecomeBlanks) {
    proofread({u"Over *tbe dog"});
    const auto paste = [&](size_t start, size_t end, LPCWSTR text) {
        // Selects "tbe", letters 5 to 7, and the next message replaces the selection as a paste
        // would.
        SendMessageW(item(IDC_PROOF_CONTEXT), EM_SETSEL, start, LPARAM(end));
        SendMessageW(item(IDC_PROOF_CONTEXT), EM_REPLACESEL, TRUE, LPARAM(text));
    };
    paste(5, 8, u"\tthe\r\nold\r\n");
    // The typed letters land directly behind "old". So the break at the end of the pasted text
    // left no blank, the tab at its start added none to the one already there, and the inner break
    // became a single blank.
    robot.type(u"er");
    EXPECT_EQ(line(), u"Over the older dog");
    press(IDC_PROOF_CHANGE);
    EXPECT_EQ(document.text(0), u"Over the older dog");
}

TEST_F(ProofingTest, AnUnreadableLetterThatIsLeftAloneStaysOneOnItsPlace) {
    proofread({u"A f~r~st here"});
    const LLELetterArray former = letters();
    edit(u"r", u"nn");
    press(IDC_PROOF_CHANGE);
    EXPECT_EQ(document.text(0), u"A f\uFFFDnn\uFFFDst here");
    EXPECT_TRUE(CRect(former[3].place) == letters()[3].place);
    // One letter became two, so the second unreadable letter moves from index 5 to 6 while its
    // rectangle on the page stays the same.
    EXPECT_TRUE(CRect(former[5].place) == letters()[6].place);
}

TEST_F(ProofingTest, ChangeAllDeletesNothingWhenTheWordHasTheColourOfTheText) {
    open({u"*tbe cat *tbe dog"});
    LLEGlobals globals = tec.editorView().GetLLEDocument().GetGlobals();
    // With this colour the suspect word looks like the rest of the line, so the word cannot be
    // told from its neighbours by colour. It must be set before the dialog fills its line.
    globals.suspectWordColour = GetSysColor(COLOR_WINDOWTEXT);
    tec.editorView().GetLLEDocument().SetGlobals(globals);
    start();
    edit(u"b", u"h");
    // This neighbour is edited apart from the word, so both "tbe" are still changed, while "rat"
    // stays a change at this one place.
    edit(u"cat", u"rat");
    press(IDC_PROOF_CHANGEALL);
    EXPECT_EQ(document.text(0), u"the rat the dog");
}

TEST_F(ProofingTest, ChangeAllSparesEqualWordsWhenANeighbourWasTypedOverToo) {
    proofread({u"One over *tbe dog or *tbe cat or *tbe fox, *tbe end"});
    // The edit runs across the word and its neighbour, so no replacement for "tbe" alone can be
    // derived. Change All then acts as a single change, and the next "tbe" is still a stop.
    edit(u"over tbe", u"above the");
    press(IDC_PROOF_CHANGEALL);
    ASSERT_EQ(word(), u"tbe");
    edit(u"tbe cat", u"the rat");
    press(IDC_PROOF_CHANGEALL);
    edit(u"or tbe", u"nor");
    press(IDC_PROOF_CHANGEALL);
    // Three such edits reached just their own places: "nor" swallowed its word entirely, and the
    // last "tbe" is untouched.
    EXPECT_EQ(tec.text(), u"One above the dog or the rat nor fox, tbe end");
}

TEST_F(ProofingTest, ASuggestionGoesIntoTheLineByClickAndIntoThePageByDoubleClick) {
    proofread({u"A *hause, and *more"});
    const Seen list = item(IDC_PROOF_SUGGESTIONS);
    ASSERT_GE(list.rows().size(), 2u);
    const std::u16string first = CString(list.rows()[0]).Trim().text(),
                         second = CString(list.rows()[1]).Trim().text();
    robot.type(u"x");
    // The typed letter has altered the line while the first suggestion was still selected.
    // Clicking that same row must put it in again even though the selection does not change.
    robot.click(list.row(0));
    EXPECT_EQ(line(), u"A " + first + u" and more") << "it was selected before";
    robot.click(list.row(1));
    EXPECT_EQ(line(), u"A " + second + u" and more");
    EXPECT_EQ(tec.text(), u"A hause, and more");
    // Lets time pass, so that the earlier click on this row is not counted as part of the double
    // click.
    robot.pass(1000);
    robot.doubleClick(list.row(1));
    EXPECT_EQ(tec.text(), u"A " + second + u" and more");
    // The comma belongs to the word as it is shown, and the suggestions carry it along, so
    // applying one does not lose it.
    EXPECT_TRUE(second.ends_with(u','));
}

TEST_F(ProofingTest, AClickBesideTheSuggestionsLeavesTheLineReadyToBeApplied) {
    proofread({u"A *entnes here"});
    const Seen list = item(IDC_PROOF_SUGGESTIONS);
    // A point near the lower right corner of the list, clear of the rows.
    const Spot beside = list.at(CRect(list.rectangle()).Width() - 30, CRect(list.rectangle()).Height() - 8);
    robot.click(beside);
    // Such a click takes the selection away, and with the line unaltered there is nothing to
    // apply.
    EXPECT_FALSE(item(IDC_PROOF_CHANGE).enabled());
    robot.click(item(IDC_PROOF_CONTEXT));
    edit(u"tn", u"tri");
    robot.click(list.row(1));
    robot.click(beside);
    // Which text the line holds now is left open. What counts is that it differs from the original
    // and that Change puts exactly this text into the page.
    const std::u16string corrected = line();
    EXPECT_NE(corrected, u"A entnes here");
    press(IDC_PROOF_CHANGE);
    EXPECT_EQ(document.text(0), corrected);
}

TEST_F(ProofingTest, AnAddedWordIsKnownToTheNextEditor) {
    const std::u16string dictionary = folder.file(u"Mine.ud");
    // The text below has no marks of its own; its words become suspect because the dictionary does
    // not know them.
    tec.control->put_EnableNondictWordMarking(VARIANT_TRUE);
    open({u"Dear Zorblat, the Zorblat qnick"});
    KernelSetUserDictionary(tec.editorView().GetSID(), dictionary.c_str(), "");
    tec.editorView().UpdateProofingSettings();
    start();
    EXPECT_EQ(word(), u"Zorblat,");
    EXPECT_EQ(item(IDC_PROOF_USERDICT).text(), u"Mine");
    press(IDC_PROOF_ADD);
    // Adding the word also settles its second occurrence, which has no comma.
    EXPECT_EQ(word(), u"qnick");
    // Asks a separate engine with a document of its own, built anew at each call, so the answer
    // depends on the dictionary file and not on what the first editor remembers.
    const auto isKnown = [&] {
        RecognisedDocument other;
        other.add(u"Zorblat");
        LLEDocument engine;
        engine.Open(_LS_OBJID{other.model().data.id, 0});
        engine.OpenPage(0);
        engine.GetProofingHandler()->SetUserDictionary(dictionary.c_str());
        engine.GetProofingHandler()->MarkNonDictionaryWords({0, 0});
        return engine.GetProofingHandler()->GetSuspectWordCount() == 0;
    };
    EXPECT_TRUE(isKnown());
    tec.control->Undo();
    EXPECT_FALSE(isKnown());
}

TEST_F(ProofingTest, AWorkflowThatNamesNoDictionaryAddsToTheDocuments) {
    const std::u16string dictionary = folder.file(u"Mine.ud"), file = folder.file(u"Check.xwf");
    // The proofreading step names no dictionary, so the one set for the document must be used.
    platform::replaceFile(file,
                          std::as_bytes(std::span(std::string_view("workflow 1\nrecognise\nproofread\n"))));
    open({u"Dear *Zorblat and *more"});
    KernelSetUserDictionary(tec.editorView().GetSID(), dictionary.c_str(), "");
    CComPtr<IWFHandler> workflow;
    document.host->GetWorkflowHost(&workflow);
    ASSERT_EQ(workflow->Load(CComBSTR(file.c_str()), 0), S_OK);
    workflow->Execute(EXECUTE);
    robot.idle();
    ASSERT_TRUE(isOpen());
    EXPECT_EQ(item(IDC_PROOF_USERDICT).text(), u"Mine");
    press(IDC_PROOF_ADD);
    EXPECT_EQ(word(), u"more");
    EXPECT_TRUE(platform::readFile(dictionary));
    press(IDCANCEL);
}

TEST_F(ProofingTest, LeavingTheDialogMakesItResume) {
    proofread({u"Here *qnick and *brwn"});
    robot.click(tec.letter(1));
    EXPECT_EQ(item(IDC_PROOF_IGNORE).text(), u"&Resume");
    for (const int id : {IDC_PROOF_CHANGE, IDC_PROOF_IGNOREALL, IDC_PROOF_CONTEXT, IDC_PROOF_SUGGESTIONS})
        EXPECT_FALSE(item(id).enabled());
    robot.key(VK_HOME);
    robot.type(u"Now ");
    press(IDC_PROOF_IGNORE);
    EXPECT_EQ(item(IDC_PROOF_IGNORE).text(), u"&Ignore");
    // The text typed into the page moved the word by four letters. Resuming reads the line again
    // and finds the same word at its new place.
    EXPECT_EQ(line(), u"Now Here qnick and brwn");
    EXPECT_EQ(word(), u"qnick");
}

TEST_F(ProofingTest, InAReadOnlyEditorWordsCanOnlyBeIgnored) {
    tec.control->put_ReadOnly(VARIANT_TRUE);
    proofread({u"A *hause and *end"});
    EXPECT_FALSE(item(IDC_PROOF_CHANGE).enabled() || item(IDC_PROOF_CHANGEALL).enabled());
    // Return normally applies the selected suggestion. Here it passes the word instead, because
    // nothing may be changed.
    robot.key(VK_RETURN);
    EXPECT_EQ(word(), u"end");
}

TEST_F(ProofingTest, KindsOutsideTheStopMaskArePassed) {
    tec.control->put_ProofStopOn(4); // unreadable letters
    proofread({u"*qnick jum^ps f~x"});
    EXPECT_EQ(word(), u"f\uFFFDx");
}

TEST_F(ProofingTest, EscapeLeavesTheWordsSuspectAndDocumentReadyEndsAllPages) {
    proofread({u"*aa *bb", u"*cc"});
    robot.key(VK_ESCAPE);
    robot.idle();
    EXPECT_FALSE(isOpen());
    EXPECT_EQ(suspects(), 2);
    start();
    press(IDC_PROOF_DOCUMENTDONE);
    // The suspect word on page 2 was not visited; this button ends the run for it too.
    EXPECT_FALSE(isOpen());
}

TEST_F(ProofingTest, TheHostMayDetachWhileTheDialogWorks) {
    proofread({u"*aa *bb"});
    // A callback given as a plain function pointer cannot capture, so the control is reached
    // through a static. It is assigned separately because a static initialiser would run only
    // once, even if the test is repeated.
    static ITec* control;
    control = tec.control;
    const HLECallback detach = [](UINT code, LPARAM, va_list) {
        if (code == HLENotifySelectionChanged && control)
            std::exchange(control, nullptr)->Detach();
    };
    HLESetCallback(HLEGetCallbackMap(), detach, 0);
    press(IDC_PROOF_IGNORE);
    EXPECT_EQ(control, nullptr);
    EXPECT_FALSE(isOpen());
}

TEST_F(ProofingTest, TheModalFormDisablesItsParentUntilItIsHidden) {
    open({u"*aa"});
    // The call returns although the form is modal: the form blocks its parent by disabling it, and
    // EndProofing has to enable it again.
    ASSERT_TRUE(tec.editorView().StartProofing(TRUE, CWnd::FromHandle(tec.window)));
    robot.idle();
    EXPECT_FALSE(IsWindowEnabled(tec.window));
    tec.editorView().EndProofing();
    EXPECT_TRUE(IsWindowEnabled(tec.window));
}

TEST_F(ProofingTest, MoreShowsThePageAndLessRestoresEveryControl) {
    proofread({u"The quick brown fox|jumps *ovr the lazy dog"});
    // Collects the rectangles of all child windows in their stacking order, so the comparison
    // below notices a control that moved, changed size or changed its place in that order.
    const auto places = [&] {
        std::vector<CRect> result;
        for (HWND child = GetWindow(dialog(), GW_CHILD); child; child = GetWindow(child, GW_HWNDNEXT))
            result.push_back(Seen(child).rectangle());
        return result;
    };
    const std::vector<CRect> reduced = places();
    press(IDC_PROOF_MORE);
    EXPECT_TRUE(item(IDC_PROOF_PREVIEW).visible());
    EXPECT_GT(item(IDC_PROOF_PREVIEW).rectangle().left, item(IDC_PROOF_CONTEXT).rectangle().right);
    EXPECT_LT(item(IDC_PROOF_PREVIEW).rectangle().right, item(IDC_PROOF_IGNORE).rectangle().left);
    Robot::save(*dialog().picture(), "proof-dialog-expanded");
    press(IDC_PROOF_LESS);
    EXPECT_FALSE(item(IDC_PROOF_PREVIEW).visible());
    EXPECT_TRUE(places() == reduced);
}

TEST_F(ProofingTest, MoreFindsRoomForThePageOnAFineScreenToo) {
    // At 240 dots per inch everything is 2.5 times as large as at the usual 96. It is set before
    // the dialog opens, so that its layout is made for it.
    platform::changeMachine([](platform::Machine& facts) { facts.dpi = 240; });
    proofread({u"*aa"});
    press(IDC_PROOF_MORE);
    EXPECT_TRUE(item(IDC_PROOF_PREVIEW).visible());
}

TEST_F(ProofingTest, AWordBrokenOverTwoLinesHasTwoPicturesAndKeepsItsHyphen) {
    // The page is built with two lines and then rearranged into one paragraph. The nodes are
    // copied from the page down to the paragraph, altered and linked up again, instead of being
    // changed in place.
    document.add(u"A *con-\nstmct here");
    const auto text = std::make_shared<store::PageText>(*document[0].text);
    const auto body = std::make_shared<store::TextNode>(*text->body);
    const auto box = std::make_shared<store::TextNode>(*body->children[0]);
    const auto joined = std::make_shared<store::Paragraph>(*box->paragraphs[0]);
    joined->letters.back().unit = LLE_SOFT_HYPHEN;
    joined->letters.back().flags |= LETTER_HYPHEN;
    // The letters of the second line keep their places on the page, so the joined word covers two
    // separate areas and needs two pictures.
    std::ranges::copy(box->paragraphs[1]->letters, std::back_inserter(joined->letters));
    box->paragraphs = {joined};
    body->children = {box};
    text->body = body;
    document[0].text = text;
    proofread({});
    EXPECT_EQ(line(), u"A con\u00ACstmct here");
    EXPECT_TRUE(item(IDC_PROOF_FRAGMENT2).visible());
    Robot::save(*dialog().picture(), "proof-dialog-hyphen");
    edit(u"m", u"ru");
    press(IDC_PROOF_CHANGE);
    // The line shows the soft hyphen as U+00AC. Changing a letter behind it must write back
    // U+00AD, not the sign used for display.
    EXPECT_EQ(document.text(0), u"A con\u00ADstruct here");
}

TEST_F(ProofingTest, AVerticalWordHasOnePicture) {
    document.add(u"A *construct here");
    const auto text = std::make_shared<store::PageText>(*document[0].text);
    const auto body = std::make_shared<store::TextNode>(*text->body);
    const auto box = std::make_shared<store::TextNode>(*body->children[0]);
    const auto turned = std::make_shared<store::Paragraph>(*box->paragraphs[0]);
    for (LLELetter& letter : turned->letters) { // upwards, and a little askew
        const RECT was = letter.place;
        // The old horizontal position becomes the height, counted upwards. A letter from 1000 to
        // 1100 across and 500 to 600 down ends up 450 to 550 across and 4900 to 5000 down. The
        // twentieth shifts later letters further left, so the word's letters share no common edge
        // and must still make one picture.
        letter.place = {was.top - was.left / 20, 6000 - was.right, was.bottom - was.left / 20,
                        6000 - was.left};
    }
    box->direction = LLE_DIRECTION_UPWARDS;
    box->paragraphs = {turned};
    body->children = {box};
    text->body = body;
    document[0].text = text;
    proofread({});
    EXPECT_EQ(word(), u"construct");
    EXPECT_FALSE(item(IDC_PROOF_FRAGMENT2).visible());
}

TEST_F(ProofingTest, F1AsksTheHostForTheTopic) {
    proofread({u"*aa"});
    robot.key(VK_F1);
    EXPECT_EQ(CNotifyHandler::GetInstance().takeLast().value().data, 1010u);
}

TEST(ProofChanges, TurnEveryShortTextIntoEveryOther) {
    std::vector<CString> texts{u""};
    // The list grows while it is read, shortest texts first, and ends at the first text of four
    // letters. That gives 1 + 3 + 9 + 27 + 81 = 121 texts and 14641 pairs, including equal and
    // empty ones.
    for (size_t i = 0; texts[i].GetLength() < 4; ++i)
        for (const WCHAR unit : {u'a', u'b', u'\u4E00'})
            texts.push_back(texts[i] + unit);
    for (const CString& source : texts)
        for (const CString& target : texts) {
            CArray<CProofDlg::CHANGE> changes;
            CProofDlg::GetChanges(source, target, changes);
            std::u16string text = source.text();
            // The offsets refer to the source text, so the changes are applied from the last to
            // the first. Going forwards, a replacement of a different length would shift the
            // places of those that follow.
            for (INT_PTR i = changes.GetUpperBound(); i >= 0; --i)
                text.replace(size_t(changes[i].nStart), size_t(changes[i].nEnd - changes[i].nStart),
                             changes[i].strText.text());
            ASSERT_EQ(text, target.text());
        }
}
