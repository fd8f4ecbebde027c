/*
 * Tests proofreading in the hosted editor: the walk from one suspect word to the next, the dialog
 * that takes a task through its pages, and the user dictionary with its undo. Signs in the page
 * texts mark what is suspect and are not part of the word, so "*dig" is found as "dig". A workflow
 * lays its own dictionary, marks and kernel settings over the user's, and several tests check that
 * these are taken away again when the run ends. After an action the robot idles, so that the
 * editor can react before the result is read.
 */
#include "tests/editor/shell/ShellRig.h"

#include "editor/proofing/ResourceIds.h"
#include "editor/shell/FrameResourceIds.h"
#include "tests/toolkit/framework/EventLog.h"
#include "toolkit/kernel/Dictionaries.h"

namespace {

struct ProofingRun : ShellTest {
    std::u16string next() {
        tec.run(TEC_CMD_NEXTSUSPECT);
        robot.idle();
        // Gives page and word, as in "2:dig", with one digit for the page. The parentheses matter:
        // a character added to the bare literal would move its pointer instead of making a string.
        return char16_t(u'0' + model.data.active) + (u":" + tec.selection());
    }
    Seen dialog() const {
        // The dialog is known by its button for finishing a page. Without one the result is a null
        // window, for which exists() is false.
        for (const Seen window : robot.windows())
            if (GetDlgItem(window, IDC_PROOF_PAGEDONE))
                return window;
        return nullptr;
    }
    void startWorkflow() {
        // The path tells the workflow's user dictionary from the user's own, which is empty in
        // these tests.
        rig.load("recognise\n  arcUDICT=/words/of/the/workflow\nproofread\n  aprMarkNDictW=1\n");
        // Does not wait for the end of the run, because the test still has to work the dialog.
        ASSERT_EQ(rig.handler->Execute(EXECUTE), S_OK);
        robot.idle();
    }
    CString userDictionary() const { return tec.editorView().GetProofing()->GetUserDictionary(); }
    bool hasMarkers() const { return tec.editorView().HasProperty(LLE_PROPERTY_MARKERS); }
};

TEST_F(ProofingRun, TheWalkGoesRoundTheDocumentOnce) {
    open({u"a c^ot sat", u"all is well", u"*dig and *bard"});
    addUnrecognisedPage();
    // The walk starts on a page without suspect words, goes on to page 2, wraps round to page 0
    // and ends where it began. Page 3 has not been recognised and is passed over.
    model.goTo(1, false);
    EXPECT_EQ(next(), u"2:dig");
    EXPECT_EQ(next(), u"2:bard");
    EXPECT_EQ(next(), u"0:cot");
    // A page counts as proofread when the whole walk is complete, not when its last word has been
    // reached.
    EXPECT_FALSE(has(0, HM::PS_PROOFED));
    tec.control->put_EnableProofReadDoneDialog(VARIANT_TRUE);
    // The box opens within the next step, so its answer has to be queued first.
    expectMessage();
    next();
    EXPECT_TRUE(said("Proofreading is complete"));
    EXPECT_TRUE(has(0, HM::PS_PROOFED) && has(1, HM::PS_PROOFED) && has(2, HM::PS_PROOFED));
    EXPECT_FALSE(has(3, HM::PS_PROOFED));
}

TEST_F(ProofingRun, WhatIsTypedWhileTheNextWordIsSoughtReplacesThatWord) {
    open({u"all is well", u"a *dig barked"});
    tec.editorView().SetFocus();
    // The key is already waiting when the search begins. It has to be held until "dig" on page 1
    // is selected; handled earlier it would change page 0.
    platform::addInput(
        {.kind = platform::InputEvent::Kind::Character, .due = GetTickCount(), .character = u'x'});
    next();
    EXPECT_EQ(document.text(0), u"all is well");
    EXPECT_EQ(document.text(1), u"a x barked");
}

TEST_F(ProofingRun, ACorrectionThatNoDictionaryKnowsIsNotAskedAbout) {
    open({u"a *qnick fox and a *dig"});
    tec.editorView().SetMarkNonDictWords(TRUE);
    EXPECT_EQ(next(), u"0:qnick");
    // Typed over the selected word, so it is the person's correction and the walk goes on to "dig"
    // although no dictionary has it.
    robot.type(u"Zzxq");
    EXPECT_EQ(next(), u"0:dig");
    // Here a word is inserted and none is corrected, so it is checked like the rest of the text.
    robot.key(VK_HOME, {VK_CONTROL});
    robot.type(u"Yyxq ");
    EXPECT_EQ(next(), u"0:Yyxq") << "a new word may be misspelt";
}

TEST_F(ProofingRun, TheProofBarCorrectsWordsAcrossPagesBesideTheirInk) {
    open({u"the *qnick fox", u"a lazy *dag"});
    tec.control->put_ProofingBarVisible(VARIANT_TRUE);
    tec.control->put_VerifierDynamic(VARIANT_FALSE);
    robot.click(tec.frame().item(IDC_PROOFBAR_FINDNEXT));
    EXPECT_EQ(tec.selection(), u"qnick");
    tec.control->ProofSetChangeTo(CComBSTR(u"quick"));
    // One click replaces the word and moves on to the next suspect one, which is on page 1.
    robot.click(tec.frame().item(IDC_PROOFBAR_CHANGE));
    robot.idle();
    snapshot("proof-bar");
    EXPECT_EQ(document.text(0), u"the quick fox");
    EXPECT_EQ(document.activePage(), 1);
    EXPECT_EQ(tec.selection(), u"dag");
}

TEST_F(ProofingRun, WhatThePersonAcceptsIsWorthSaving) {
    open({u"a *dig and *bard", u"a *dag", u"all is well"});
    const auto changes = [&](const std::function<void()>& act) {
        // Clears the flag first, so the result speaks for this one action.
        model.data.modified = false;
        act();
        robot.idle();
        return model.data.modified;
    };
    EXPECT_FALSE(changes([&] { next(); }));
    EXPECT_FALSE(changes([&] { next(); })) << "the walk ignores what it leaves behind";
    EXPECT_TRUE(changes([&] {
        tec.run(TEC_CMD_PROOFREADDLG);
        robot.idle();
        robot.click(dialog().item(IDC_PROOF_IGNORE));
    }));
    EXPECT_TRUE(changes([&] { robot.click(dialog().item(IDC_PROOF_PAGEDONE)); }));
}

// Opening a scan takes a while, so pages without such a word stay closed.
TEST_F(ProofingRun, TheWalkTurnsOnlyToPagesWithASuspectWord) {
    open({u"a *dig", u"all is well", u"all is well", u"and xqzzy"});
    tec.control->put_EnableNondictWordMarking(VARIANT_TRUE);
    EXPECT_EQ(next(), u"0:dig");
    // Listens only from here, so that reaching the first word does not count.
    const CComPtr<EventLog> log = EventLog::on(model.root);
    EXPECT_EQ(next(), u"3:xqzzy");
    const std::string heard = log->take();
    // The first and the last mention are the same one, so the page was turned once, straight from
    // 0 to 3.
    EXPECT_EQ(heard.find("ActPChanged"), heard.rfind("ActPChanged")) << heard;
}

TEST_F(ProofingRun, TheWalkStopsOnlyAtTheChosenKinds) {
    // The first word is suspect as well, but of a kind that the walk has been told to ignore.
    open({u"c~t and xqzzy"});
    tec.control->put_ProofStopOn(TEC_PROOF_NONDICTWORD);
    EXPECT_EQ(next(), u"0:xqzzy");
}

TEST_F(ProofingRun, TheCommandOpensTheDialogForEachPage) {
    open({u"a c~t", u"a d~g"});
    tec.run(TEC_CMD_PROOFREADDLG);
    robot.idle();
    for (const int index : {0, 1}) {
        ASSERT_TRUE(dialog().exists());
        EXPECT_EQ(model.data.active, index);
        // While the dialog is open, neither a second one nor a change of page may get in its way.
        EXPECT_FALSE(tec.enabled(TEC_CMD_PROOFREADDLG) || tec.editorView().CanSwitchPage());
        robot.click(dialog().item(IDC_PROOF_PAGEDONE));
        robot.idle();
        EXPECT_TRUE(has(index, HM::PS_PROOFED));
    }
    EXPECT_FALSE(dialog().exists());
    EXPECT_TRUE(tec.editorView().CanSwitchPage());
}

TEST_F(ProofingRun, TheUsersSettingsComeBackHoweverTheRunEnds) {
    // Destroying the window has to be the last ending, since the rounds before it leave an editor
    // that the next one uses.
    const std::function<void()> endings[] = {
        [&] { robot.click(dialog().item(IDC_PROOF_DOCUMENTDONE)); },
        [&] { robot.click(dialog().item(IDCANCEL)); },
        [&] { tec.control->Detach(); },
        [&] { tec.window.DestroyWindow(); },
    };
    const int usersSID = kGetSID();
    for (const auto& end : endings) {
        model.remove(model.data.pages);
        open({u"a c~t"});
        // The user has the markers off and the workflow turns them on, so the check after the end
        // can tell the two apart.
        tec.control->put_MarkersVisible(VARIANT_FALSE);
        const CLanguageSet languages = tec.editorView().GetLangDictionarySet();
        startWorkflow();
        ASSERT_TRUE(dialog().exists());
        EXPECT_TRUE(hasMarkers());
        EXPECT_EQ(userDictionary(), u"/words/of/the/workflow");
        EXPECT_EQ(tec.editorView().GetLangDictionarySet(), languages);
        // The run works on a copy of the user's kernel settings, with an id of its own.
        const int workingSID = kGetSID();
        EXPECT_NE(workingSID, usersSID);

        end();
        robot.idle();
        EXPECT_FALSE(dialog().exists());
        EXPECT_EQ(kGetSID(), usersSID);
        // Freeing the id again fails, which shows that the run has already done so.
        EXPECT_LT(KernelFreeSID(workingSID), 0) << "the copy is gone";
        // After the last ending there is no editor to ask.
        if (tec.window.IsWindow()) {
            EXPECT_TRUE(!hasMarkers() && tec.editorView().CanSwitchPage());
            EXPECT_EQ(userDictionary(), u"");
        }
        // Ends what the chosen ending may have left of the workflow, so that the next round can
        // start afresh.
        rig.handler->Stop();
        robot.idle();
    }
}

TEST_F(ProofingRun, MarksForOnePageAreNoSettings) {
    const auto marksUnknownWords = [&] { return tec.editorView().HasProperty(LLE_PROPERTY_NONDICTIONARY); };
    open({u"a c~t", u"a d~g"});
    // Marks unknown words on this page only. If the run took that for the user's setting, it would
    // bring the marks back at its end.
    command(ID_TEC_RECHECKPAGE);
    EXPECT_TRUE(marksUnknownWords());
    startWorkflow();
    robot.click(dialog().item(IDC_PROOF_PAGEDONE));
    robot.idle();
    // On the second page the marks come from the workflow's own aprMarkNDictW.
    EXPECT_TRUE(marksUnknownWords()) << "as the step wants";
    robot.click(dialog().item(IDC_PROOF_PAGEDONE));
    robot.idle();
    EXPECT_FALSE(marksUnknownWords());

    command(ID_TEC_RECHECKPAGE);
    model.remove(model.data.pages);
    tec.control->Detach();
    EXPECT_FALSE(marksUnknownWords());
}

TEST_F(ProofingRun, RecheckingAPageBringsBackWhatDocumentReadyHasPassed) {
    open({u"a c~t", u"a d~g"});
    startWorkflow();
    robot.click(dialog().item(IDC_PROOF_DOCUMENTDONE));
    robot.idle();
    model.goTo(1, false);
    robot.idle();
    const auto count = [&] { return tec.editorView().GetProofing()->GetSuspectWordCount(); };
    // Page 1 was not visited, but finishing the document has passed it too and cleared its suspect
    // word.
    EXPECT_TRUE(has(1, HM::PS_PROOFED));
    EXPECT_EQ(count(), 0);
    command(ID_TEC_RECHECKPAGE);
    EXPECT_FALSE(has(1, HM::PS_PROOFED));
    EXPECT_EQ(count(), 1);
}

TEST_F(ProofingRun, AnEditorThatIsAttachedDuringATaskTakesItOver) {
    open({u"a c~t", u"a d~g"});
    startWorkflow();
    // Attaching anew to the same document must bring back the dialog, the workflow's dictionary
    // and the lock on changing pages.
    tec.control->Attach(document.host);
    robot.idle();
    ASSERT_TRUE(dialog().exists());
    EXPECT_EQ(userDictionary(), u"/words/of/the/workflow");
    EXPECT_FALSE(tec.editorView().CanSwitchPage());
    for (const int index : {0, 1}) {
        robot.click(dialog().item(IDC_PROOF_PAGEDONE));
        robot.idle();
        EXPECT_TRUE(has(index, HM::PS_PROOFED));
    }
    EXPECT_EQ(userDictionary(), u"");
    EXPECT_TRUE(tec.editorView().CanSwitchPage());
}

TEST_F(ProofingRun, TheRunsOfTwoEditorsMayEndInTheOrderTheyBegan) {
    const int usersSID = kGetSID();
    open({u"a c~t"});
    startWorkflow();
    const RecognisedDocument otherDocument;
    const WorkflowRig other(otherDocument.application, otherDocument.host);
    const HostedTec second;
    otherDocument.add(u"a d~g");
    second.control->Attach(otherDocument.host);
    // Names no user dictionary, so the second editor must not pick up the one of the first.
    other.load("proofread\n");
    other.handler->Execute(EXECUTE);
    robot.idle();
    EXPECT_NE(second.editorView().GetSID(), tec.editorView().GetSID());
    EXPECT_EQ(second.editorView().GetProofing()->GetUserDictionary(), u"");

    // The run that began first ends first. The current settings must stay those of the second
    // editor; going back to the user's here would take them from a run that is still going on.
    rig.handler->Stop();
    robot.idle();
    EXPECT_EQ(kGetSID(), second.editorView().GetSID());
    other.handler->Stop();
    robot.idle();
    EXPECT_EQ(kGetSID(), usersSID);
}

TEST_F(ProofingRun, AWordGoesIntoTheUserDictionaryAndUndoTakesItOut) {
    open({u"xqzzy"});
    // Refused because no user dictionary has been set yet.
    EXPECT_FALSE(tec.editorView().AddToUserDictionary(u"xqzzy"));
    const std::u16string file = rig.folder.file(u"user.words");
    KernelSetUserDictionary(tec.editorView().GetSID(), file.c_str(), nullptr);
    for (const LPCWSTR refused : {u"", u"two words", u"(word", u"word."})
        EXPECT_FALSE(tec.editorView().AddToUserDictionary(refused));
    {
        // The block ends the undo group before Undo() is called, so the added word is a complete
        // step.
        const CHLEView::CUndoGroup step(&tec.editorView(), LLC_ADDWORD, LLE_GROUP_KEEPS_ACTION);
        EXPECT_TRUE(tec.editorView().AddToUserDictionary(u"xqzzy"));
    }
    EXPECT_EQ(KernelReadWordFile(file), KernelWords{u"xqzzy"});
    tec.control->Undo();
    EXPECT_EQ(KernelReadWordFile(file), KernelWords{});
}

TEST_F(ProofingRun, AddingAWordThatTheDictionaryHasCanBeUndoneWithoutLosingIt) {
    open({u"a *zorp"});
    // The word is in the file from the start, so adding it writes nothing that undo could take
    // out.
    const std::u16string file = rig.write(u"user.words", "zorp\n");
    KernelSetUserDictionary(tec.editorView().GetSID(), file.c_str(), nullptr);
    const auto addByMenu = [&] {
        robot.next(Robot::Menu, [&](Seen menu) { robot.click(menu.row(u"Add to Dictionary")); });
        // Letter 3 lies inside "zorp", which begins at letter 2.
        robot.rightClick(tec.letter(3));
        robot.idle();
        return tec.editorView().GetProofing()->GetSuspectWordCount() == 0;
    };
    EXPECT_TRUE(addByMenu());
    tec.control->Undo();
    EXPECT_EQ(KernelReadWordFile(file), KernelWords{u"zorp"});
    rig.write(u"user.words", ""); // by another program
    // Redo finds the word missing and adds it in earnest, so this time undo removes it. Whether
    // the word was there is thus decided anew at each redo.
    tec.control->Redo();
    EXPECT_EQ(KernelReadWordFile(file), KernelWords{u"zorp"});
    tec.control->Undo();
    EXPECT_EQ(KernelReadWordFile(file), KernelWords{});

    // The path treats a file as a folder, so nothing can be written there and the word stays
    // suspect.
    KernelSetUserDictionary(tec.editorView().GetSID(), (file + u"/none").c_str(), nullptr);
    expectMessage();
    EXPECT_FALSE(addByMenu());
    EXPECT_TRUE(said("could not be added"));
}

TEST_F(ProofingRun, AWordThatTwoDocumentsHaveAddedStaysUntilBothUndoIt) {
    open({u"zorp"});
    const RecognisedDocument otherDocument;
    const HostedTec second;
    otherDocument.add(u"zorp");
    second.control->Attach(otherDocument.host);
    const std::u16string file = rig.folder.file(u"shared.words");
    const auto add = [&](const HostedTec& editor) {
        KernelSetUserDictionary(editor.editorView().GetSID(), file.c_str(), nullptr);
        const CHLEView::CUndoGroup step(&editor.editorView(), LLC_ADDWORD, LLE_GROUP_KEEPS_ACTION);
        EXPECT_TRUE(editor.editorView().AddToUserDictionary(u"zorp"));
    };
    add(tec);
    add(second);
    // The first editor wrote the word, but the second has added it since, so it may go only when
    // that one has undone it too.
    tec.control->Undo();
    EXPECT_EQ(KernelReadWordFile(file), KernelWords{u"zorp"});
    second.control->Undo();
    EXPECT_EQ(KernelReadWordFile(file), KernelWords{});
}

} // namespace
