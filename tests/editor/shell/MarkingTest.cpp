/*
 * Runs marking and redaction steps over documents on view in a hosted editor and compares three
 * things: the letters with their flags, the pixels of the picture, and the results of the run. A
 * step is written as text, loaded into the rig and executed; EXECUTE leaves the work to the
 * message loop, so robot.idle must follow, while EXECUTE_AND_WAIT returns the outcome. In these
 * tests S_FALSE goes with warnings and E_FAIL with errors, and notices leave S_OK. Pages whose
 * picture matters come from addRead, which keeps picture, text and remembered reading in agreement
 * until a test sets them at odds.
 */
#include "tests/editor/shell/ShellRig.h"

#include "platform/com/Connect.h"
#include "tests/toolkit/engine/redaction/Blackening.h"
#include "tests/toolkit/framework/EventLog.h"
#include "toolkit/engine/LLEPages.h"
#include "toolkit/engine/LLERedaction.h"
#include "toolkit/engine/tree/PageEditor.h"
#include "toolkit/framework/Objects.h"
#include "toolkit/framework/WorkingFile.h"
#include "toolkit/framework/ZoneModel.h"
#include "toolkit/framework/workflow/Description.h"
#include "toolkit/framework/workflow/RootProperties.h"
#include "toolkit/host/Documents.h"
#include "toolkit/kernel/ComposePage.h"
#include "toolkit/kernel/PageDraft.h"
#include "toolkit/kernel/ReadPage.h"
#include "toolkit/learn/TrainingSet.h"

namespace {

// Counts the calls for the user's attention; the other events are accepted and ignored, because
// the interface demands a method for each.
struct FlashCounter : platform::Object<IDocumentsEvents> {
    int count = 0;
    HRESULT DocumentAdded(IDispatch*) override { return S_OK; }
    HRESULT DocumentClosed(IDispatch*) override { return S_OK; }
    HRESULT FlashDocument(IDispatch*) override { return ++count, S_OK; }
    HRESULT DocumentRenamed(IDispatch*, BSTR) override { return S_OK; }
    HRESULT DocumentDeactivated(IDispatch*) override { return S_OK; }
    HRESULT DocumentActivated(IDispatch*) override { return S_OK; }
};

struct Marking : ShellTest {
    // The parameters are lines indented by two blanks that follow the step's name. EXECUTE returns
    // while work is still to be done, and robot.idle lets it finish. A failed ASSERT leaves this
    // helper alone; the calling test goes on.
    void runMarkStep(const std::string& parameters) {
        rig.load("redact\n" + parameters);
        ASSERT_EQ(rig.handler->Execute(EXECUTE), S_OK);
        robot.idle();
        EXPECT_NE(rig.state(), RUN_RUNNING);
    }
    // As in a host that attaches its only editor to the document on view.
    void goTo(IHDocument* next) {
        next->put_Active(VARIANT_TRUE);
        tec.control->Attach(next);
    }
    // Acts when messages are next taken after the event, of which the editor has not heard yet.
    void soonAfter(const std::string& awaited, std::function<void()> then) {
        // Held in a static member because a timer procedure is a plain function and can't capture
        // anything.
        act = std::move(then);
        log->during = [this, awaited](const std::string& event) {
            if (event != awaited)
                return;
            // Clears itself first, so that one event triggers one action. The assignment may
            // destroy this closure, so the lines below use none of its captures.
            log->during = {};
            SetTimer(nullptr, 0, 10, [](HWND, UINT, UINT_PTR id, DWORD) {
                KillTimer(nullptr, id);
                act();
            });
            // Outlasts the 10 ms of the timer while the event is still being delivered. The timer
            // is therefore due as soon as messages are taken again, before the editor gets to work
            // on a later one.
            Sleep(20);
        };
    }
    // Appends a page whose picture and text come from the same drawing, as if recognition had read
    // it without a mistake. LLERememberAsRead records that reading apart from the text, so a later
    // edit can be told from what was read. A test that changes the text to feign a misreading has
    // to call it again. The reference stays valid while the model keeps the page.
    store::Page& addRead(const std::u16string& text) {
        PageDraft draft({7000, 1400});
        draft.text({300, 300, 6700, 900}, text, {.points = 16});
        std::shared_ptr<store::Picture> picture;
        const store::TextRef drawn = KernelComposePage(*draft.finish(), 200, picture);
        const store::PageRef page = model.newPage(picture);
        model.insert(-1, {page});
        page->text = drawn;
        LLERememberAsRead(*page, *page->text);
        model.setState(*page, page->state | HM::PS_TEXT | HM::PS_RECOGNISED);
        return *page;
    }
    // The last run's warnings or errors, in lines.
    std::string warnings(LONG severity = HM::WFSEVERITY_WARNING) const {
        CComPtr<HM::IWFDescription> workflow;
        rig.handler->GetWorkflow(&workflow);
        std::u16string text;
        for (const HM::WorkResult& result : HM::Description::of(workflow)->results)
            if (result.severity == severity)
                text += result.object + u": " + result.message + u"\n";
        return platform::toUtf8(text);
    }
    // The page's text with '.' for every letter that lacks the mark.
    std::string marked(int index, DWORD mark) const {
        std::string text;
        for (const LLELetter& letter : LLEGetLetters(*document[index].text))
            text += letter.flags & mark ? char(letter.unit) : '.';
        return text;
    }

    const CComPtr<EventLog> log = EventLog::on(model.root);
    static inline std::function<void()> act;
};

// With case and whole words respected, "cat" matches letters 4 to 6 of "Cat cat cats" and neither
// "Cat" nor "cats". Pages with a match are bookmarked, so page 2 of the three is not. The step has
// to write into a read-only editor and must leave it read-only.
TEST_F(Marking, AStepMarksItsListsOnAllPages) {
    open({u"Cat cat cats", u"dog", u"a dog, a cat"});
    tec.control->put_ReadOnly(VARIANT_TRUE);
    runMarkStep("  atmHighlightList=cat\n  atmStrikeoutList=a\n  atmRedactList=cats\n  atmWholeWord=1\n"
                "  atmMatchCase=1\n  atmBookmarkPage=1\n");
    EXPECT_EQ(marked(0, LETTER_HIGHLIGHT), "....cat.....");
    EXPECT_EQ(marked(0, LETTER_REDACTIONMARK), "........cats");
    EXPECT_EQ(marked(2, LETTER_HIGHLIGHT | LETTER_STRIKEOUT), "a......a.cat");
    EXPECT_TRUE(has(0, HM::PS_BOOKMARKED) && !has(1, HM::PS_BOOKMARKED) && has(2, HM::PS_BOOKMARKED));
    EXPECT_TRUE(has(0, HM::PS_REDACTIONS) && !has(2, HM::PS_REDACTIONS));
    EXPECT_TRUE(tec.editorView().HasProperty(LLE_PROPERTY_READONLY));
}

// "ab" occurs three times and each occurrence is a step of its own. One undo therefore brings back
// the last alone: "██, ██ab".
TEST_F(Marking, AStepRedactsAtOnceWithAnUndoStepEach) {
    open({u"nothing", u"ab, abab"});
    runMarkStep("  atmRedactList=ab\n  atmRedactText=1\n");
    EXPECT_EQ(document.text(1), u"██, ████");
    tec.control->Undo();
    EXPECT_EQ(document.text(1), u"██, ██ab");
}

// Unpacking a large one would hold the window, which turns its texts black and paints the pictures on it.
TEST_F(Marking, AScanIsUnpackedBeforeTheEditorNeedsIt) {
    // The first round redacts a match; the second has no match in the text, but a page with a
    // picture area that the editor must paint. In both, the picture has to be unpacked before the
    // editor is asked for the page.
    for (const bool redacts : {true, false}) {
        open({u"other"});
        store::Page& page = addRead(u"a secret");
        if (!redacts) {
            PageDraft draft;
            draft.text({1000, 1000, 9000, 2000}, u"nothing");
            draft.picture({1000, 3000, 9000, 6000});
            page.text = draft.finish();
        }
        page.picture = std::make_shared<store::Picture>(
            *platform::Surface::create(2400, 2400, platform::PixelFormat::Rgb24, true), 200, 200);
        ASSERT_FALSE(page.picture->isAtHand(0));
        // Stays empty if the editor is never asked, and an empty optional is not equal to true, so
        // the check below fails in that case too. The first request alone is recorded.
        std::optional<bool> isAtHand; // when the editor is asked for the page
        log->during = [&](const std::string& event) {
            if (event == HM::EN_TEXTMARK && model.data.at(model.data.active).get() == &page && !isAtHand)
                isAtHand = page.picture->isAtHand(0);
        };
        runMarkStep(redacts ? "  atmRedactText=1\n  atmRedactList=secret\n" : "  atmRedactList=secret\n");
        EXPECT_EQ(isAtHand, true) << redacts;
        // The handler refers to locals of this round and must not outlive them.
        log->during = nullptr;
    }
}

TEST_F(Marking, APageIsRedactedThoughSomebodyGoesToAnotherMeanwhile) {
    open({u"a secret", u"other"});
    // The page is turned after the editor has been asked to mark and before it has taken its next
    // message. The work must stay with the page it was meant for and not move to the one on view.
    soonAfter(HM::EN_TEXTMARK, [&] { model.goTo(1, false); });
    runMarkStep("  atmRedactList=secret\n  atmRedactText=1\n");
    EXPECT_EQ(document.text(0), u"a ██████");
}

TEST_F(Marking, ADocumentIsRedactedWholeThoughSomebodyGoesToAnotherMeanwhile) {
    const CComPtr<IHDocument> other = CreateHostDocument(document.application);
    // The cases build on each other: "one", "two" and "six" go in turn from the same two pages, so
    // each expected text contains the bars of the rounds before. They differ in the event after
    // which the host leaves: during marking, at the end of a step, and at the end of a step that
    // precedes the redaction.
    const struct {
        const char* moment;
        std::string stepBefore, secret;
        std::u16string redacted;
    } cases[] = {
        {HM::EN_PSCHANGED, "", "one", u"███ ███ two six"}, // by the first "one"
        {HM::EN_WFA_OPE, "", "two", u"███ ███ ███ six"},
        {HM::EN_WFA_OPE, "preprocess\n", "six", u"███ ███ ███ ███"},
    };
    open({u"one one two six", u"one one two six"});
    // Gives the other document a page that could be bookmarked by mistake; the last check of the
    // test looks at it.
    StoreOf(other)->insert(-1, {StoreOf(other)->newPage(nullptr)});
    for (const auto& each : cases) {
        SCOPED_TRACE(each.secret);
        goTo(document.host);
        soonAfter(each.moment, [&] { goTo(other); });
        rig.load(each.stepBefore +
                 "redact\n  atmBookmarkPage=1\n  atmRedactText=1\n  atmRedactList=" + each.secret + "\n");
        ASSERT_EQ(rig.handler->Execute(EXECUTE), S_OK);
        robot.idle();
        // While the other document is on view the run waits instead of failing or working there.
        // Going back lets it finish the pages that are left.
        EXPECT_EQ(rig.state(), RUN_RUNNING);
        goTo(document.host);
        robot.idle();
        EXPECT_NE(rig.state(), RUN_RUNNING);
        EXPECT_EQ(warnings(HM::WFSEVERITY_ERROR) + warnings(HM::WFSEVERITY_NOTICE), "");
        EXPECT_EQ(document.text(0) + document.text(1), each.redacted + each.redacted);
    }
    EXPECT_FALSE(StoreOf(other)->data.at(0)->state & HM::PS_BOOKMARKED);
}

// A run that waits for its document can be ended by Stop. One that has lost its editor must end by
// itself and report what it left readable.
TEST_F(Marking, ARunEndsWhenItIsStoppedAndWhenItsEditorIsGone) {
    const CComPtr<IHDocument> other = CreateHostDocument(document.application);
    open({u"a secret", u"a secret"});
    goTo(document.host);
    const CComPtr<FlashCounter> flashes = new FlashCounter;
    DWORD cookie = 0;
    AtlAdvise(document.application, flashes, IID_IDocumentsEvents, &cookie);
    soonAfter(HM::EN_WFA_OPB, [&] { goTo(other); });
    rig.load("redact\n  atmRedactText=1\n  atmRedactList=secret\n");
    rig.handler->Execute(EXECUTE);
    robot.idle();
    EXPECT_EQ(rig.state(), RUN_RUNNING);
    EXPECT_EQ(flashes->count, 1); // else nobody knows that it waits
    rig.handler->Stop();
    robot.idle();
    EXPECT_EQ(rig.state(), RUN_STOPPED);

    goTo(document.host);
    // Page 1 is done when the editor goes, so the error names page 2 alone. runMarkStep also
    // checks that the run doesn't wait for an editor that will not come back.
    soonAfter(HM::EN_WFA_OPE, [&] { tec.control->Detach(); });
    runMarkStep("  atmRedactText=1\n  atmRedactList=secret\n");
    EXPECT_EQ(warnings(HM::WFSEVERITY_ERROR),
              "Page 2: Could not be redacted and can still be read: \"secret\".\n");
}

// Whoever undoes them must not pass them on by mistake.
TEST_F(Marking, WhatAListHasRedactedComesBackMarkedAlsoBehindOlderSteps) {
    // After typing the text is "xab, abab", with "ab" at letters 1, 5 and 7. Three undos bring the
    // occurrences back from the last to the first, each with its mark. The fourth takes away the
    // older "x", and the marks must survive that and move one letter to the left.
    open({u"ab, abab"});
    robot.type(u"x");
    runMarkStep("  atmRedactList=ab\n  atmRedactText=1\n");
    for (const char* left : {".......ab", ".....abab", ".ab..abab", "ab..abab"}) {
        tec.control->Undo();
        EXPECT_EQ(marked(0, LETTER_REDACTIONMARK), left);
        EXPECT_TRUE(has(0, HM::PS_REDACTIONS));
    }
    EXPECT_EQ(document.text(0), u"ab, abab");
    // Redoes the "x" and then the first occurrence, so letters 1 and 2 are black again and the two
    // later ones are still only marked.
    tec.control->Redo();
    tec.control->Redo();
    EXPECT_EQ(document.text(0), u"x██, abab");
    EXPECT_EQ(marked(0, LETTER_REDACTIONMARK), ".....abab");
}

TEST_F(Marking, ANameIsRedactedWholeAlsoWhenItsPartsAreListedBefore) {
    open({u"Ambrose Pettigrew, Pettigrew, a mark"});
    // Letters 32 to 35 are the word "mark". It is marked by hand and is on no list, so the step
    // must leave it marked and readable.
    tec.select(32, 4);
    tec.editorView().MarkText(LLE_MARK_REDACTION);
    // The parts overlap the whole name, and one comes before it in the list. The longest match has
    // to win: 7 + 1 + 9 = 17 bars include the blank between the words. Redacting part by part
    // would leave that blank and cost more than one undo step for the occurrence.
    runMarkStep("  atmRedactList=Pettigrew\n  atmRedactList=Ambrose Pettigrew\n  atmRedactList=ambrose\n"
                "  atmRedactText=1\n");
    EXPECT_EQ(document.text(0), u"█████████████████, █████████, a mark");
    EXPECT_EQ(marked(0, LETTER_REDACTIONMARK).substr(32), "mark");
    tec.control->Undo();
    tec.control->Undo();
    EXPECT_EQ(document.text(0), u"Ambrose Pettigrew, Pettigrew, a mark") << "a step for each occurrence";
}

TEST_F(Marking, UndoTakesAwayWhatWasMarkedBeforeThePageWasReadAnew) {
    open({u"nothing"});
    store::Page& page = addRead(u"seen by Lindqvist today");
    const store::TextRef read = page.text;
    // First the page is on view and the new reading still contains the name; then it is off view
    // and the new reading has lost it. Letters 8 to 16 are "Lindqvist" in both rounds.
    for (const bool isFound : {true, false}) {
        document.goTo(1);
        tec.select(8, 9);
        ASSERT_TRUE(tec.editorView().MarkText(LLE_MARK_REDACTION));
        document.goTo(isFound ? 1 : 0); // on view, or not
        engine::NodeIds ids{page.id.second, 1000};
        engine::PageEditor anew{engine::PageTree(read), ids};
        if (!isFound)
            anew.replace({8, 17}, {});
        model.setText(page, anew.tree().root(), 0);
        document.goTo(1);
        robot.idle();
        // In the second round the letters that carried the mark no longer exist, yet the page must
        // still count as marked. Undo then takes away the mark and not the new reading.
        EXPECT_TRUE(LLEHasRedactionMarks(*page.text));
        tec.control->Undo();
        EXPECT_FALSE(LLEHasRedactionMarks(*page.text) || has(1, HM::PS_REDACTIONS));
        EXPECT_EQ(document.text(1), isFound ? u"seen by Lindqvist today" : u"seen by  today");
        tec.control->Redo();
        EXPECT_TRUE(LLEHasRedactionMarks(*page.text));
        // Leaves the page without a mark for the next round.
        tec.control->Undo();
    }
}

// Highlighting and striking out want the text as listed, so "Lefèvre" doesn't match "Lefevre".
// Redaction ignores the missing apostrophe and accent, because a near match that stays readable
// does more harm than one marked too many.
TEST_F(Marking, OnlyRedactionAlsoTakesWhatIsNearlyTheText) {
    open({u"well, we'll, Lefevre"});
    runMarkStep("  atmHighlightList=we'll\n  atmStrikeoutList=Lefèvre\n  atmRedactList=we'll\n"
                "  atmRedactList=Lefèvre\n");
    EXPECT_EQ(marked(0, LETTER_HIGHLIGHT), "......we'll.........");
    EXPECT_EQ(marked(0, LETTER_STRIKEOUT), "....................");
    EXPECT_EQ(marked(0, LETTER_REDACTIONMARK), "well..we'll..Lefevre");
}

// "J.R. Smith" and "J. R. Smith" differ in a blank and both count as the listed name, with 10 and
// 11 bars. "100" lacks the sign of "$100", so it is reported as a doubt and left alone. A doubt
// gives S_FALSE but doesn't stop the export step behind it.
TEST_F(Marking, SignsAndBlanksDontFailAStepThatRedactedAll) {
    open({u"$100 and 100, J.R. Smith", u"J. R. Smith"});
    rig.load("redact\n  atmRedactList=$100\n  atmRedactList=J. R. Smith\n  atmRedactText=1\nexport\n");
    rig.handler->SetOutput(CComBSTR(rig.folder.file(u"out.txt").c_str()), CComBSTR(HM::CONVERTER_UTF8));
    EXPECT_EQ(rig.handler->Execute(EXECUTE_AND_WAIT), S_FALSE);
    EXPECT_EQ(document.text(0) + u"|" + document.text(1), u"████ and 100, ██████████|███████████");
    EXPECT_EQ(warnings(), "Page 1: May be \"$100\" and can still be read: \"100\".\n");
    EXPECT_NE(rig.read(u"out.txt"), "");
}

TEST_F(Marking, NothingIsExportedAfterARedactionThatFailed) {
    open({u"nothing", u"a secret", u"more secrets"});
    // The export step stands behind the redaction in the same run, so an output file would show
    // that the run went on after the failure.
    const auto runAndExport = [&](const std::string& parameters) {
        rig.load("redact\n  atmRedactList=secret\n" + parameters + "export\n");
        rig.handler->SetOutput(CComBSTR(rig.folder.file(u"out.txt").c_str()), CComBSTR(HM::CONVERTER_UTF8));
        return rig.handler->Execute(EXECUTE_AND_WAIT);
    };
    tec.editorView().SetZoneValidationMode(TRUE); // in which nothing can be marked
    // Marking without redacting has to fail as well: a mark that could not be set would otherwise
    // go unnoticed. Page 1 has no match and therefore no error.
    for (const char* parameters : {"  atmRedactText=1\n", ""}) {
        EXPECT_EQ(runAndExport(parameters), E_FAIL);
        EXPECT_EQ(warnings(HM::WFSEVERITY_ERROR),
                  "Page 2: Could not be redacted and can still be read: \"secret\".\n"
                  "Page 3: Could not be redacted and can still be read: \"secret\".\n");
    }
    tec.editorView().SetZoneValidationMode(FALSE);
    tec.control->Detach();
    EXPECT_EQ(runAndExport("  atmRedactText=1\n"), E_FAIL) << "without an editor";
    EXPECT_EQ(rig.read(u"out.txt"), "");

    tec.control->Attach(document.host);
    // The same pages succeed once an editor is attached that can mark. This shows that the earlier
    // failures came from the editor's state and not from the step.
    EXPECT_EQ(runAndExport("  atmRedactText=1\n"), S_OK);
    EXPECT_NE(rig.read(u"out.txt").find("a ██████"), std::string::npos);
}

// A host without a display would wait for the answer for ever.
TEST_F(Marking, NothingIsAskedAboutTrainingThatNobodyHasChanged) {
    open({u"Smith", u"two", u"Smith", u"four"});
    // Goes through the pages before the training exists and ends on the first, so that they have
    // been seen without it.
    for (const int page : {1, 2, 3, 0})
        document.goTo(page);
    tec.control->Detach();
    const POINT ink[] = {{0, 0}, {9, 9}};
    const std::u16string file = rig.folder.file(u"letters");
    learn::TrainingSet training;
    training.guid = HM::CLSID_RecA;
    training.add(learn::Glyph(ink), u"x", {150, 150});
    ASSERT_TRUE(training.save(file));
    document.host->TakeTraining(HM::EMBEDDED_TRAINING, CComBSTR(u"letters"), CComBSTR(file.c_str()));
    tec.control->Attach(document.host);
    // No answer is queued with the robot, so a question about the training would hold the run. The
    // second step meets the set after the first has changed it by itself. The two secrets leave 5
    // + 4 = 9 bars on pages 3 and 4.
    for (const char* const secret : {"Smith", "four"}) { // the first redaction takes the letters out
        rig.load("redact\n  atmRedactText=1\n  atmRedactList=" + std::string(secret) + "\n");
        rig.handler->Execute(EXECUTE_AND_WAIT);
    }
    EXPECT_EQ(document.text(2) + document.text(3), u"█████████");
}

TEST_F(Marking, WhatCouldNotBeRedactedIsShownBeforeWhatIsOnlyInDoubt) {
    open({u"100", u"a secret"});
    tec.editorView().SetZoneValidationMode(TRUE);
    // Window handles have 32 significant bits, so the cast to LONG loses nothing.
    HM::putLongProperty(model.root, HM::PROP_APPWINDOW, LONG(reinterpret_cast<intptr_t>(HWND(tec.frame()))));
    expectMessage();
    // Page 1 has a mere doubt and page 2 an error. The message must list them by weight and not by
    // page.
    runMarkStep("  atmRedactList=$100\n  atmRedactList=secret\n  atmRedactText=1\n");
    EXPECT_TRUE(said("Page 2: Could not be redacted and can still be read: \"secret\".\n"
                     "Page 1: May be \"$100\" and can still be read"));
}

// Covers four kinds of finding. The curly apostrophe counts as the listed one, so "O’Brien" is
// redacted. "Blumen-" may go on elsewhere, "Mar lowe" and "O'Bnen" look like misreadings, and all
// three are warnings. "O'Brian" is a notice about the whole document, since no page has it.
TEST_F(Marking, AStepNamesWhatTheUserMustLookAfter) {
    open({u"Mr O’Brien\nand Blumen-", u"Mar lowe, O'Bnen"});
    rig.load("redact\n  atmRedactList=O'Brien\n  atmRedactList=O'Brian\n  atmRedactList=Blumenthal\n"
             "  atmRedactList=Marlowe\n  atmRedactText=1\n");
    EXPECT_EQ(rig.handler->Execute(EXECUTE_AND_WAIT), S_FALSE);
    EXPECT_EQ(document.text(0), u"Mr ███████\nand Blumen-");
    EXPECT_EQ(warnings(), "Page 1: Paragraph 2 ends in a divided word, \"Blumen-\", which may be part of "
                          "\"Blumenthal\".\n"
                          "Page 2: May be \"O'Brien\" and can still be read: \"O'Bnen\".\n"
                          "Page 2: May be \"Marlowe\" and can still be read: \"Mar lowe\".\n");
    EXPECT_EQ(warnings(HM::WFSEVERITY_NOTICE), ": \"O'Brian\" was not found on any page.\n");
}

// Feigns two faults of recognition. The 'q' of the first "Lindqvist" becomes a 'g', and the second
// paragraph is missing from the text. The picture still shows both names, so the step can succeed
// only by looking at the picture as well.
TEST_F(Marking, AListAlsoTakesWhatOnlyThePictureShows) {
    open({u"nothing"});
    PageDraft draft({7000, 2400});
    draft.text({300, 300, 6700, 900}, u"seen by Lindqvist today", {.points = 16});
    draft.text({300, 1400, 6700, 2000}, u"signed Lindqvist", {.points = 16});
    std::shared_ptr<store::Picture> picture;
    const store::TextRef drawn = KernelComposePage(*draft.finish(), 200, picture);
    const store::PageRef page = model.newPage(picture);
    model.insert(-1, {page});
    engine::NodeIds ids{page->id.second, 1000};
    engine::PageEditor read{engine::PageTree(drawn), ids};
    // The position is searched for and not counted, and one letter from there on is changed. The
    // first match is meant, so the name in the second paragraph keeps its spelling until it is
    // removed.
    const int name = int(read.tree().string({0, INT32_MAX}).find(u"qvist"));
    read.changeLetters({name, name + 1}, [](LLELetter& letter) { letter.unit = u'g'; });
    read.replace(read.tree().clamped({read.tree().paragraphs()[1].start, INT32_MAX}), {});
    page->text = read.tree().root();
    LLERememberAsRead(*page, *page->text);
    model.setState(*page, page->state | HM::PS_TEXT | HM::PS_RECOGNISED);

    rig.load("redact\n  atmRedactList=Lindqvist\n  atmRedactText=1\n");
    EXPECT_EQ(rig.handler->Execute(EXECUTE_AND_WAIT), S_OK);
    EXPECT_EQ(warnings(), "");
    EXPECT_EQ(warnings(HM::WFSEVERITY_NOTICE),
              "Page 2: The picture still showed \"Lindqvist\", which is black now too.\n");
    EXPECT_EQ(document.text(1), u"seen by █████████ today\n");
    // The drawn text still knows where the last letter of the missing paragraph lies. Its
    // rectangle must be black throughout: the number of ink pixels equals width times height.
    const engine::PageTree truth(drawn);
    const RECT last = page->picture->inPixels(truth.letterAt(truth.length() - 1).place);
    EXPECT_EQ(page->picture->pixels().inDepth(1).countInk(last),
              int64_t(last.right - last.left) * (last.bottom - last.top));
}

TEST_F(Marking, AListTakesWhatIsPrintedWhateverAPersonHasMadeOfTheText) {
    open({u"nothing"});
    // Replaces letters the way a person would. Delete is pressed only when something is selected,
    // since it would otherwise take the letter after the caret. Typing nothing afterwards makes it
    // a plain deletion.
    const auto type = [&](LONG start, LONG deleted, const char16_t* text) {
        tec.select(start, deleted);
        if (deleted)
            robot.key(VK_DELETE);
        robot.type(text);
    };
    // What a person has typed stays unless it still is mostly the name: "Castello" in place of
    // "Castellane" remains, while replacing "llane" by 'r' gives "Caster", which becomes six bars.
    // The printed name has to go from the picture in either case. Where two letters are deleted,
    // the later one goes first, so that the earlier position still holds.
    const struct {
        const char16_t* printed;
        std::function<void()> edit;
        const char16_t* left;
        std::vector<std::string> list;
        const char* shown; // after the words of the text had gone; null: nothing
    } cases[] = {
        {u"seen by Lindqvist today",
         [&] { type(8, 9, u"Mrs W."); },
         u"seen by Mrs W. today",
         {"Lindqvist"},
         "Lindqvist"},
        {u"seen by Castellane today",
         [&] { type(8, 10, u"Castello"); },
         u"seen by Castello today",
         {"Castellane"},
         "Castellane"},
        {u"seen by Castellane today", // most of it is still the name
         [&] { type(13, 5, u"r"); },
         u"seen by ██████ today",
         {"Castellane"},
         "Castellane"},
        {u"seen by Li today", [&] { type(8, 2, u""); }, u"seen by  today", {"Li"}, "Li"},
        {u"seen by Zoe Lindqvist today",
         [&] { type(12, 0, u"Margaret "); },
         u"seen by ███ Margaret █████████ today",
         {"Zoe Lindqvist"},
         "Zoe Lindqvist"},
        {u"seen by Lindqvist today",
         [&] { type(17, 1, u""), type(7, 1, u""); },
         u"seen by█████████today",
         {"Lindqvist"},
         "Lindqvist"},
        {u"seen by Margaret Castellane today",
         [&] { type(8, 8, u"Mrs"); },
         u"seen by Mrs ██████████ today",
         {"Castellane", "Margaret Castellane"},
         "Margaret Castellane"},
        {u"ask howard.lindqvist@firm.example",
         [&] {
             // Replaces within a longer word, so the old name is gone from the text while the
             // picture shows it in lower case. The notice quotes it that way and not as the list
             // spells it.
             LONG count = 0;
             VARIANT_BOOL done = VARIANT_FALSE;
             tec.control->ReplaceAllText(CComBSTR(u"lindqvist"), CComBSTR(u"musterman"), TEC_FIND_DOWN,
                                         &count, &done);
         },
         u"ask howard.musterman@firm.example",
         {"Lindqvist"},
         "lindqvist"},
        {u"Lindqvist wrote letters",
         [&] {
             // Copies the name to letter 16, directly before "letters". It must go there too,
             // although whole words are asked for. The text showed both occurrences, so no notice
             // about the picture follows.
             tec.select(0, 9);
             tec.run(TEC_CMD_COPY);
             tec.select(16, 0);
             tec.run(TEC_CMD_PASTE);
         },
         u"█████████ wrote █████████letters",
         {"Lindqvist"},
         nullptr},
    };
    int index = 0;
    for (const auto& each : cases) {
        SCOPED_TRACE(platform::toUtf8(each.left));
        store::Page& page = addRead(each.printed);
        // The pages of earlier cases stay in the document, and each run goes over them again. As
        // exactly one notice is expected, a page that has been dealt with must not be reported a
        // second time.
        document.goTo(++index);
        each.edit();
        std::string parameters = "  atmRedactText=1\n  atmWholeWord=1\n";
        for (const std::string& name : each.list)
            parameters += "  atmRedactList=" + name + "\n";
        rig.load("redact\n" + parameters);
        EXPECT_EQ(rig.handler->Execute(EXECUTE_AND_WAIT), S_OK);
        EXPECT_EQ(warnings(HM::WFSEVERITY_NOTICE),
                  each.shown ? "Page " + std::to_string(index + 1) + ": The picture still showed \"" +
                                   each.shown + "\", which is black now too.\n"
                             : "");
        EXPECT_EQ(document.text(index), each.left);
        // Reads the blackened picture from scratch, independent of the text and of what the step
        // reports. The names in the list must not be found in that reading.
        const ReadingResult shown =
            KernelReadPage(ReadingJob(page.picture, {}, true, 0), [](int) { return true; });
        for (const std::string& name : each.list)
            EXPECT_FALSE(LLEContains(engine::PageTree(shown.text).string({0, INT32_MAX}),
                                     platform::fromUtf8(name), 0));
    }
}

TEST_F(Marking, AListThatOnlyMarksNamesWhatThePictureShowsBesideTheMarks) {
    open({u"nothing"});
    addRead(u"Castellane met Lindqvist today");
    document.goTo(1);
    // Letters 15 to 23 are "Lindqvist", which now stands in the picture alone. A step that only
    // marks can't set a mark there, so it has to warn.
    tec.select(15, 9);
    robot.type(u"him");
    rig.load("redact\n  atmRedactList=Castellane\n  atmRedactList=Lindqvist\n");
    EXPECT_EQ(rig.handler->Execute(EXECUTE_AND_WAIT), S_FALSE);
    EXPECT_EQ(warnings(), "Page 2: The picture still shows \"Lindqvist\".\n");
    // Two undos bring "Lindqvist" back. Letter 18 is its 'd', so the text becomes "Linbqvist" and
    // gives a doubt of its own besides the warning about the picture. The same loaded step is
    // simply executed again.
    tec.run(TEC_CMD_UNDO), tec.run(TEC_CMD_UNDO);
    tec.select(18, 1);
    robot.type(u"b");
    EXPECT_EQ(rig.handler->Execute(EXECUTE_AND_WAIT), S_FALSE);
    EXPECT_EQ(warnings(), "Page 2: The picture still shows \"Lindqvist\".\n"
                          "Page 2: May be \"Lindqvist\" and can still be read: \"Linbqvist\".\n");
}

TEST_F(Marking, AnyListNamesPagesWithWordsThatNobodyCanRead) {
    open({u"nothing"});
    // The first round proves that a readable page raises no warning; the second adds a page on
    // which two words can't be read. The warning is about the document and names page 3 in its
    // message, although those words are on no list.
    for (const bool isReadable : {true, false}) {
        store::Page& page = addRead(u"Castellane met Margaretha Thornbury today");
        if (!isReadable) { // but upside down
            const engine::PageTree read(page.text);
            RECT name = read.letterAt(15).place;
            // Grows the rectangle letter by letter until it covers "Margaretha Thornbury", letters
            // 15 to 34.
            for (const LLELetter& letter : read.letters({15, 35}))
                UnionRect(&name, &name, &letter.place);
            const RECT area = page.picture->inPixels(name);
            const store::Pixels pixels = page.picture->pixels();
            // Two quarter turns put this piece upside down in its own place. The picture then has
            // ink there that gives no words, and the rest of the line stays as it was.
            page.picture = page.picture->withPixels(
                pixels.with(pixels.part(area).turned(2, false), {area.left, area.top}));
            engine::NodeIds ids;
            engine::PageEditor text{read, ids};
            // Takes out the two names with the blank behind them, as if recognition had found
            // nothing there.
            text.replace({15, 36}, {});
            page.text = text.tree().root();
            LLERememberAsRead(page, *page.text);
        }
        for (const std::string how : {"", "  atmRedactText=1\n"}) {
            rig.load("redact\n  atmRedactList=Castellane\n" + how);
            EXPECT_EQ(rig.handler->Execute(EXECUTE_AND_WAIT), isReadable ? S_OK : S_FALSE) << how;
            EXPECT_EQ(warnings(), isReadable ? ""
                                             : ": Some words on page 3 can't be read (stamps, handwriting). "
                                               "Look at them before you pass the document on.\n")
                << how;
        }
    }
}

// Reading the whole page makes other words of it.
TEST_F(Marking, AListFindsItsNamesOnAPaperThatLiesTurnedBesideAnother) {
    open({u"nothing"});
    // Returns the picture and hands out the drawn text as well, because the place of a name is
    // looked up in it later.
    const auto sheetWith = [](const std::u16string& text, store::TextRef& drawn) {
        PageDraft draft({5000, 1000});
        draft.text({300, 300, 4700, 900}, text, {13, false, false, u"DejaVu Sans"});
        std::shared_ptr<store::Picture> picture;
        drawn = KernelComposePage(*draft.finish(), 200, picture);
        return picture;
    };
    store::TextRef letter, note;
    const auto upright = sheetWith(u"The ferry leaves at seven.", letter),
               other = sheetWith(u"pier please Thornbury bring", note);
    // Letters 12 to 20 are "Thornbury". The rectangle may start empty, since UnionRect leaves
    // empty rectangles out of account.
    RECT name{};
    for (const LLELetter& each : engine::PageTree(note).letters({12, 21}))
        UnionRect(&name, &name, &each.place);
    // A sheet 5000 twips wide is about 694 pixels at 200 dpi. The first paper therefore ends
    // before 800, and the second fits into 1600 by 1100 pixels whichever way it is turned: at most
    // 800 + 694 across and 300 + 694 down.
    constexpr POINT corner{800, 300};
    for (const int quarters : {1, 2, 3}) {
        SCOPED_TRACE(quarters);
        const store::Pixels glass =
            upright->pixels().part({0, 0, 1600, 1100}).with(other->pixels().turned(quarters, false), corner);
        const store::PageRef page = model.newPage(store::Picture::from(glass, 200, 200));
        model.insert(-1, {page});
        rig.load("recognise\nredact\n  atmRedactList=Thornbury\n  atmRedactText=1\n");
        EXPECT_TRUE(SUCCEEDED(rig.handler->Execute(EXECUTE_AND_WAIT)));
        EXPECT_EQ(warnings(HM::WFSEVERITY_NOTICE),
                  "Page 2: The picture still showed \"Thornbury\", which is black now too.\n");
        // Follows the name to where it lies on the glass: turned with its sheet while still in
        // twips, then converted to pixels, then moved by the corner.
        RECT there = other->inPixels(store::Turn::quarters(quarters, false, other->sizeInTwips()).of(name));
        OffsetRect(&there, corner.x, corner.y);
        const store::Pixels before = glass.inDepth(1);
        // Compares the ink before and after. None of the name may be left, and none of the other
        // words may be taken, so blackening the whole second paper would not do.
        const RedactedInk ink =
            blackeningOf(before, before.onlyWithin({&there, 1}), page->picture->pixels().inDepth(1));
        EXPECT_EQ(ink.nameLeft, 0);
        EXPECT_EQ(ink.restTaken, 0);
        // Keeps the next round's page at number 2, as the expected notice says.
        model.remove({page});
    }
}

// The name appears with its parts in reverse order and inside an address. Both are doubts and not
// matches, so they are warned about and left alone. The warnings quote the names as they were
// read, though "howard" has been replaced since.
TEST_F(Marking, AListNamesWhatMayBeANameThoughAPartOfItWasTypedOver) {
    open({u"nothing"});
    addRead(u"call Lindqvist, Howard today");
    addRead(u"ask howard.lindqvist@firm.example");
    LONG count = 0;
    VARIANT_BOOL done = VARIANT_FALSE;
    tec.control->ReplaceAllText(CComBSTR(u"howard"), CComBSTR(u"peter"), TEC_FIND_DOWN, &count, &done);
    rig.load("redact\n  atmRedactList=Howard Lindqvist\n  atmRedactText=1\n");
    EXPECT_EQ(rig.handler->Execute(EXECUTE_AND_WAIT), S_FALSE);
    EXPECT_EQ(warnings(),
              "Page 2: May be \"Howard Lindqvist\" and can still be read: \"Lindqvist, Howard\".\n"
              "Page 3: May be \"Howard Lindqvist\" and can still be read: "
              "\"howard.lindqvist@firm.example\".\n");
}

TEST_F(Marking, AListNamesWhatMayBeANameThoughOnlyAPartOfItWasRead) {
    open({u"nothing"});
    store::Page& page = addRead(u"call Howard: Lindqvist today");
    engine::NodeIds ids;
    engine::PageEditor read{engine::PageTree(page.text), ids};
    // Letters 5 to 12 are "Howard: ". The remembered reading is now "call Lindqvist today" while
    // the picture shows the whole. The warning has to name the word that recognition missed, not
    // the one it found.
    read.replace({5, 13}, {});
    page.text = read.tree().root();
    LLERememberAsRead(page, *page.text);
    rig.load("redact\n  atmRedactList=Howard Lindqvist\n  atmRedactText=1\n");
    EXPECT_EQ(rig.handler->Execute(EXECUTE_AND_WAIT), S_FALSE);
    EXPECT_EQ(warnings(), "Page 2: May be \"Howard Lindqvist\" and can still be read: \"Howard\".\n");
}

TEST_F(Marking, AListTakesANameThoughTheEdgeOfAZoneRunsThroughIt) {
    open({u"nothing"});
    store::Page& page = addRead(u"seen by Lindqvist today");
    // Letter 12 is the 'q' of "Lindqvist". The ignored zone created below ends at its left edge,
    // so recognition gets "qvist today" to read and the first four letters never reach the text.
    const RECT middle = engine::PageTree(page.text).letterAt(12).place;
    // The text and its flags are dropped so that the recognise step reads the page again, this
    // time with the zone in force.
    model.setState(page, page.state & ~(HM::PS_TEXT | HM::PS_RECOGNISED));
    page.text = nullptr;
    HM::ZoneModel(rig.model, model.data.at(1)).create({200, 200, middle.left, 1000}, HM::ZT_IGNORE, false);
    rig.load("recognise\nredact\n  atmRedactList=Lindqvist\n  atmRedactText=1\n");
    EXPECT_EQ(rig.handler->Execute(EXECUTE_AND_WAIT), S_OK);
    EXPECT_EQ(warnings(HM::WFSEVERITY_NOTICE),
              "Page 2: The picture still showed \"Lindqvist\", which is black now too.\n");
    // Five bars stand for "qvist". The notice shows that the rest of the name was found in the
    // picture.
    EXPECT_EQ(document.text(1), u"█████ today");
}

// Between them, "Howard" is read as "food".
TEST_F(Marking, AListTakesANameBetweenTheBarsOfAnEarlierOneThoughItWasTypedOver) {
    open({u"nothing"});
    addRead(u"Lindqvist Howard Lindqvist");
    // Returns the notices. The first run has none, since text and picture agree; the second must
    // find in the picture what the text no longer says.
    const auto redact = [&](const std::string& name) {
        rig.load("redact\n  atmRedactText=1\n  atmRedactList=" + name + "\n");
        EXPECT_EQ(rig.handler->Execute(EXECUTE_AND_WAIT), S_OK);
        return warnings(HM::WFSEVERITY_NOTICE);
    };
    EXPECT_EQ(redact("Lindqvist"), "");
    document.goTo(1);
    // Bars keep the length of the name, so "Howard" still starts at 9 + 1 = 10. "Peter" was typed
    // and remains, while the printed name below it goes.
    tec.select(10, 6);
    robot.type(u"Peter");
    EXPECT_EQ(redact("Howard"), "Page 2: The picture still showed \"Howard\", which is black now too.\n");
    EXPECT_EQ(document.text(1), u"█████████ Peter █████████");
}

TEST_F(Marking, AListTakesANameThoughPageAnalysisHasTornItsLine) {
    open({u"nothing"});
    store::Page& page = addRead(u"they asked whether Howard Lindqvist had left");
    engine::NodeIds ids{page.id.second, 1000};
    engine::PageEditor read{engine::PageTree(page.text), ids};
    const engine::PageTree whole = read.tree();
    // Splits the line into two boxes in the wrong order: letters 26 to the end first, then 0 to
    // 24. The name now runs from the end of the second box to the start of the first, so no single
    // paragraph contains it.
    read.changeNode(page.text->body->id, [&](store::TextNode& body) {
        // Copied before the children are cleared, because the original goes with them. Each new
        // box takes over its settings but needs an id of its own.
        const store::TextNode line = *body.children.front();
        body.children.clear();
        for (const LLERange part : {LLERange{26, whole.length()}, LLERange{0, 25}}) {
            const auto box = std::make_shared<store::TextNode>(line);
            box->id = ids.next();
            box->paragraphs = {
                std::make_shared<store::Paragraph>(store::Paragraph{.letters = whole.letters(part)})};
            body.children.push_back(box);
        }
    });
    page.text = read.tree().root();
    LLERememberAsRead(page, *page.text);
    // Marking alone and redacting must both cope with the torn name without a doubt or a notice.
    for (const char* parameter : {"", "  atmRedactText=1\n"}) {
        rig.load("redact\n  atmRedactList=Howard Lindqvist\n" + std::string(parameter));
        EXPECT_EQ(rig.handler->Execute(EXECUTE_AND_WAIT), S_OK);
        EXPECT_EQ(warnings() + warnings(HM::WFSEVERITY_NOTICE), "");
    }
    EXPECT_EQ(document.text(1), u"█████████ had left\nthey asked whether ██████");
    const ReadingResult shown =
        KernelReadPage(ReadingJob(page.picture, {}, true, 0), [](int) { return true; });
    const std::u16string left = engine::PageTree(shown.text).string({0, INT32_MAX});
    // Looks for pieces of the names, so that a name blackened in part would be noticed too.
    EXPECT_EQ(left.find(u"qvist"), left.npos);
    EXPECT_EQ(left.find(u"oward"), left.npos);
}

TEST_F(Marking, AListAlsoTakesWhatAPastedPictureShows) {
    open({u"nothing"});
    const auto logo = addRead(u"Howard Lindqvist & Sons").picture;
    store::Page& page = addRead(u"The logo of the firm.");
    // Puts the picture of page 2 into the text of page 3 as a node of half its size, 3500 by 700.
    // The name is then neither in the words of page 3 nor in its scan. On page 2 the text shows
    // it, so no notice is due there.
    engine::NodeIds ids{page.id.second, 1000};
    engine::PageEditor pasted{engine::PageTree(page.text), ids};
    const auto picture = std::make_shared<store::TextNode>(store::TextNode{
        .id = ids.next(), .kind = store::LayoutKind::Picture, .shape = RECT{0, 0, 3500, 700}});
    picture->pixels = logo;
    pasted.changeNode(page.text->body->id, [&](store::TextNode& body) { body.children.push_back(picture); });
    page.text = pasted.tree().root();

    rig.load("redact\n  atmRedactList=Lindqvist\n  atmRedactText=1\n");
    EXPECT_EQ(rig.handler->Execute(EXECUTE_AND_WAIT), S_OK);
    EXPECT_EQ(warnings(HM::WFSEVERITY_NOTICE),
              "Page 3: The picture still showed \"Lindqvist\", which is black now too.\n");
    // Fetches the picture from the page again, because the redacted one is reached through the
    // page's present text. "Howard" is on no list and must still be readable.
    const ReadingResult shown = KernelReadPage(
        ReadingJob(page.text->body->children.back()->pixels, {}, true, 0), [](int) { return true; });
    const std::u16string left = engine::PageTree(shown.text).string({0, INT32_MAX});
    EXPECT_EQ(left.find(u"qvist"), left.npos);
    EXPECT_NE(left.find(u"Howard"), left.npos);
}

// The first link hides the listed name in its address, behind harmless words at letters 4 to 12.
// The link has to go and the words may stay. The second link, at letter 21, shows that links
// aren't removed wholesale.
TEST_F(Marking, AListAlsoTakesTheAddressesOfLinks) {
    open({u"our solicitor or the court"});
    for (const auto& [start, length, address] : {std::tuple(4, 9, u"mailto:howard.lindqvist@firm.example"),
                                                 std::tuple(21, 5, u"www.court.example")}) {
        tec.select(start, length);
        LLECrossRefAttr link;
        link.type = LLE_CROSSREF_LINK;
        link.address = address;
        ASSERT_TRUE(tec.editorView().DoCommand(LLC_LINK, &link));
    }
    runMarkStep("  atmRedactList=Howard Lindqvist\n  atmRedactText=1\n");
    const auto letters = LLEGetLetters(*document[0].text);
    EXPECT_EQ(letters[4].link, 0);
    EXPECT_NE(letters[21].link, 0);
    EXPECT_EQ(document.text(0), u"our solicitor or the court");
}

TEST_F(Marking, AListAlsoTakesTheMisreadRestOfAName) {
    open({u"nothing"});
    store::Page& page = addRead(u"seen by Howard Lindqvist today");
    engine::NodeIds ids{page.id.second, 1000};
    engine::PageEditor read{engine::PageTree(page.text), ids};
    // The full name no longer matches the text, but the entry "Lindqvist" does. What is left,
    // "Howand", must then be recognised as the rest of the full name with the help of the picture.
    read.changeLetters({12, 13}, [](LLELetter& letter) { letter.unit = u'n'; }); // "Howand"
    page.text = read.tree().root();
    LLERememberAsRead(page, *page.text);

    // Puts the caret at the start of "today" once a step has ended, to see that work done after
    // that event doesn't move it.
    log->during = [&](const std::string& event) {
        if (event == HM::EN_WFA_OPE)
            tec.select(25);
    };
    rig.load("redact\n  atmRedactList=Howard Lindqvist\n  atmRedactList=Lindqvist\n  atmRedactText=1\n");
    EXPECT_EQ(rig.handler->Execute(EXECUTE_AND_WAIT), S_OK);
    EXPECT_EQ(tec.get(u"SelStart").lVal, 25) << "where somebody types";
    EXPECT_EQ(warnings(HM::WFSEVERITY_NOTICE),
              "Page 2: The picture still showed \"Howard Lindqvist\", which is black now too.\n");
    // The two words became black separately, so the blank between them remains.
    EXPECT_EQ(document.text(1), u"seen by ██████ █████████ today");
}

// Recognition may misread a figure each time, and be sure of it.
TEST_F(Marking, ANumberThatIsNowhereMayBeTheNearestOne) {
    open({u"nothing"});
    // The pages add up. In the first round "56900" is the closest thing to the listed number and
    // is named as a doubt. In the second, "56000" itself is found and redacted, so the other
    // page's number is no longer suspected.
    for (const bool isNowhere : {true, false}) {
        addRead(isNowhere ? u"paid 56900 to them" : u"or 56000 to us");
        rig.load("redact\n  atmRedactList=56000\n  atmRedactText=1\n");
        EXPECT_EQ(rig.handler->Execute(EXECUTE_AND_WAIT), isNowhere ? S_FALSE : S_OK);
        EXPECT_EQ(warnings(),
                  isNowhere ? "Page 2: May be \"56000\" and can still be read: \"56900\".\n" : "");
        EXPECT_EQ(warnings(HM::WFSEVERITY_NOTICE), "");
    }
}

// Marks don't hide anything in the output, so the warning comes although each step has done its
// work. It is gone once the marks have been turned into bars.
TEST_F(Marking, ExportingWhatIsOnlyMarkedWarns) {
    open({u"nothing", u"a secret"});
    for (const bool redacts : {false, true}) {
        rig.load(std::string("redact\n  atmRedactList=secret\n") + (redacts ? "  atmRedactText=1\n" : "") +
                 "export\n");
        rig.handler->SetOutput(CComBSTR(rig.folder.file(u"out.txt").c_str()), CComBSTR(HM::CONVERTER_UTF8));
        EXPECT_EQ(rig.handler->Execute(EXECUTE_AND_WAIT), redacts ? S_OK : S_FALSE);
        EXPECT_EQ(warnings(), redacts ? ""
                                      : "Page 2: Text that is marked for redaction is not redacted yet and "
                                        "stays readable in the output.\n");
    }
}

// Sends the editor the marking event by hand, with the parameters of a loaded step that is never
// executed. No run is there to collect the failure, so the editor has to tell the user itself.
// Zone validation is what makes the marking fail.
TEST_F(Marking, AFailedRedactionIsShownWhenTheStepAsksForNoResult) {
    open({u"a secret"});
    tec.editorView().SetZoneValidationMode(TRUE);
    rig.load("redact\n  atmRedactList=secret\n  atmRedactText=1\n");
    CComPtr<HM::IHMParams> parameters;
    CComPtr<HM::IWFDescription> workflow;
    CComPtr<IUnknown> step;
    rig.handler->GetWorkflow(&workflow);
    ASSERT_EQ(workflow->GetActivity(0, &step), S_OK);
    CComQIPtr<HM::IWFActivity>(step)->GetParams(&parameters);
    expectMessage();
    HM::fire(model.root, HM::ESN_ACT_TEXTMARK, HM::EN_TEXTMARK,
             {{HM::EPN_TM_PARAMS, CComPtr<IUnknown>(parameters.p)}, {HM::EPN_TM_ACTION, HM::TEXTMARK_MARK}});
    EXPECT_TRUE(said("page 1 could not be redacted"));
}

TEST_F(Marking, TheCommandRedactsWhatIsMarkedOnEveryPage) {
    open({u"a secret", u"nothing", u"one more secret"});
    EXPECT_FALSE(tec.enabled(TEC_CMD_MARKTEXT_REDACTDOCUMENT));
    runMarkStep("  atmRedactList=secret\n");
    tec.control->put_EnableRedactDocumentDialog(VARIANT_FALSE);
    expectMessage();
    // Put into the input queue with the present time, so that they are older than the message. A
    // user who was typing must not dismiss it unseen.
    for (const int key : {int('S'), VK_RETURN, VK_ESCAPE}) // typed before the message: they don't answer it
        platform::addInput(
            {.kind = platform::InputEvent::Kind::Key, .due = GetTickCount(), .down = true, .key = UINT(key)});
    tec.run(TEC_CMD_MARKTEXT_REDACTDOCUMENT); // returns when it is done, since a host may save next
    EXPECT_TRUE(said("Redaction is complete"));
    EXPECT_EQ(document.text(0), u"a ██████");
    // The third page is on view now, so the editor's own text shows its bars.
    EXPECT_EQ(tec.text(), u"one more ██████");
    EXPECT_FALSE(tec.enabled(TEC_CMD_MARKTEXT_REDACTDOCUMENT));
    snapshot("redacted");

    runMarkStep("  atmRedactList=more\n  atmRedactText=1\n"); // the command has left no parameter behind
    EXPECT_EQ(document.text(2), u"one ████ ██████");
}

TEST_F(Marking, ThePagesFlagFollowsMarksThroughUndoAndPaste) {
    open({u"a secret", u"other "});
    tec.select(2, 6);
    tec.editorView().MarkText(LLE_MARK_REDACTION);
    // Copies the text while it is marked but not yet redacted; the last part pastes it, and the
    // mark comes along.
    tec.select(2, 6);
    tec.control->Copy();
    // The flag follows the marks and not the secret: redacting uses the mark up and clears it, and
    // undoing that sets it again.
    ASSERT_TRUE(tec.editorView().RedactPage());
    tec.control->Undo();
    EXPECT_TRUE(has(0, HM::PS_REDACTIONS));
    tec.control->Redo();
    EXPECT_FALSE(has(0, HM::PS_REDACTIONS));

    tec.control->Undo();
    tec.control->Undo(); // the mark itself
    EXPECT_FALSE(has(0, HM::PS_REDACTIONS));
    tec.control->Redo();
    EXPECT_TRUE(has(0, HM::PS_REDACTIONS));

    // This page never had a mark of its own. The flag has to come from the pasted letters.
    model.goTo(1, false);
    tec.control->Paste();
    EXPECT_TRUE(has(1, HM::PS_REDACTIONS));
}

TEST_F(Marking, AMarkedNameThatWasDeletedIsRedactedAlsoWhenALaterEditWasUndone) {
    open({u"a secret", u"one more secret"});
    // Page 0 comes last, so that it is on view for the edits below.
    for (const auto& [page, start] : {std::pair(1, 9), std::pair(0, 2)}) {
        model.goTo(page, false);
        tec.select(start, 6);
        tec.run(TEC_CMD_MARKTEXT_MARKREDACT);
    }
    tec.select(2, 6);
    robot.key(VK_DELETE);
    robot.type(u"x");
    // Takes back the "x" and not the deletion, so the marked word is still missing from the text.
    // The page must keep its flag, since its ink has not been blackened and the command would
    // otherwise pass the page over.
    tec.control->Undo();
    EXPECT_TRUE(has(0, HM::PS_REDACTIONS));

    tec.control->put_EnableRedactDocumentDialog(VARIANT_FALSE);
    expectMessage();
    tec.run(TEC_CMD_MARKTEXT_REDACTDOCUMENT);
    EXPECT_TRUE(said("Redaction is complete"));
    EXPECT_FALSE(LLEHasRedactionMarks(*document[0].text)) << "its ink was left";
}

TEST_F(Marking, ThePersonIsToldThatPicturesCannotBeMarked) {
    PageDraft draft({6000, 3000});
    draft.text({300, 300, 5700, 900}, u"Yours sincerely");
    draft.picture({300, 1000, 2000, 1800});
    std::shared_ptr<store::Picture> picture;
    // The picture is still null here; composing fills it in on the next line, and the page gets it
    // after that. Inserted before open is called, this page has index 0 and "nothing" has index 1.
    const store::PageRef page = model.newPage(picture);
    page->text = KernelComposePage(*draft.finish(), 100, picture);
    page->picture = picture;
    page->state |= HM::PS_TEXT | HM::PS_RECOGNISED;
    model.insert(-1, {page});
    open({u"nothing"});
    const auto host = platform::make<HelperCallback>();
    DWORD cookie = 0;
    AtlAdvise(tec.control, host, IID_ICmnVisualUIHelperCallback, &cookie);
    // Selects the whole page, runs the command and returns the status text that the host was
    // given. The text is cleared after the page turn, so that it can come from this selection and
    // command alone.
    const auto mark = [&](int index, TECCOMMAND command) {
        model.goTo(index, false);
        robot.idle();
        host->status.clear();
        tec.run(TEC_CMD_SELECTALL);
        tec.run(command);
        robot.idle();
        return platform::toUtf8(host->status);
    };
    const std::string refusal = "Pictures can't be marked for redaction.";
    EXPECT_EQ(mark(0, TEC_CMD_MARKTEXT_MARKREDACT), refusal);
    // The refusal concerns the picture only: the 15 letters selected with it are marked all the
    // same.
    EXPECT_EQ(marked(0, LETTER_REDACTIONMARK).substr(0, 15), "Yours sincerely");
    tec.select(0, 5);
    robot.idle();
    EXPECT_NE(platform::toUtf8(host->status), refusal) << "it is about the former selection";
    EXPECT_NE(mark(0, TEC_CMD_MARKTEXT_HILITE), refusal);
    EXPECT_NE(mark(1, TEC_CMD_MARKTEXT_MARKREDACT), refusal);
}

TEST_F(Marking, ReplacingAllMarksTheUnseenPagesModifiedAndUnproofed) {
    open({u"a cat", u"a dog", u"a cat"});
    model.setState(document[2], document[2].state | HM::PS_PROOFED);
    tec.editorView().m_bFindMessages = FALSE;
    LONG count = 0;
    VARIANT_BOOL done = VARIANT_FALSE;
    // The replacement contains the search word, so a search that went on inside it would never
    // end. Each "a cat" has to become "a cat cat" exactly once.
    tec.control->ReplaceAllText(CComBSTR(u"cat"), CComBSTR(u"cat cat"), TEC_FIND_DOWN, &count, &done);
    EXPECT_EQ(document.text(0) + u"|" + document.text(2), u"a cat cat|a cat cat");
    // Page 3 was never shown, yet its flags and its word count must be kept up as for a page on
    // view. Page 2 has no match and stays unmodified.
    EXPECT_TRUE(has(2, HM::PS_MODIFIED) && !has(2, HM::PS_PROOFED) && !has(1, HM::PS_MODIFIED));
    EXPECT_EQ(document[2].statistics[HM::STAT_WORDS], 3) << "counted again";
}

TEST_F(Marking, AHostUndoesReplacingAllOnAllPagesWithoutAMessage) {
    open({u"a cat", u"a dog", u"a cat"});
    robot.type(u"my ");
    LONG count = 0;
    VARIANT_BOOL done = VARIANT_FALSE;
    tec.control->ReplaceAllText(CComBSTR(u"cat"), CComBSTR(u"dog"), TEC_FIND_DOWN, &count, &done);
    EXPECT_EQ(document.text(0) + u"|" + document.text(2), u"my a dog|a dog");
    // One undo takes the replacement back on both pages, though page 3 is not on view; the typed
    // "my " is older and needs the second undo.
    tec.control->Undo();
    EXPECT_EQ(document.text(0) + u"|" + document.text(2), u"my a cat|a cat");
    tec.control->Undo();
    EXPECT_EQ(tec.text(), u"a cat");
    model.goTo(2, false);
    // Redo is now called from the third page and brings its "dog" back. The first page has gone
    // one step further back in the meantime, so the common redo must leave it alone.
    tec.control->Redo();
    EXPECT_EQ(document.text(0) + u"|" + document.text(2), u"a cat|a dog") << "the first was changed since";
}

} // namespace
