/*
 * Follows an editor control through its life: created without a window, attached to a document,
 * sending events, and detached or destroyed by its host in the middle of a call. Tests with a
 * window work on the fixture's control and document; the first group uses bare objects. Events are
 * gathered by TecEvents, whose callback also lets a test act as a host from inside an event. That
 * callback is how the parameterised tests at the end take the editor away while its own code is
 * still on the stack. The statements between an action and robot.idle matter, because some results
 * are read only after that call.
 */
#include "editor/control/ResourceIds.h"
#include "frame/control/TraceScope.h"
#include "tests/ScratchFolder.h"
#include "tests/editor/control/TecListeners.h"
#include "toolkit/engine/LLEProofing.h"
#include "toolkit/kernel/RecognitionSettings.h"
#include "toolkit/support/Calls.h"
#include "toolkit/support/StartUp.h"

namespace {

// ---- the object ----

struct TecObjectTest : testing::Test {
    Robot robot;
    RegisteredLibrary library;
};

// The libraries are shared and stay started as long as one control lives. With two controls,
// releasing the first still leaves 1, 1, 1; releasing the second gives the all-zero value.
TEST_F(TecObjectTest, TheFirstControlStartsTheLibrariesAndTheLastStopsThem) {
    CComPtr<ITec> first = withoutWindow(), second = withoutWindow();
    EXPECT_TRUE(toolkit::defaultLocation(LOCATION_IMAGEBLOCK_INI).ends_with(u"VESKO.INI"));
    first.Release();
    EXPECT_EQ(toolkit::startedLibraries(), (toolkit::StartedLibraries{1, 1, 1}));
    second.Release();
    EXPECT_EQ(toolkit::startedLibraries(), toolkit::StartedLibraries{});

    // A start that fails halfway has to undo what it had begun, so the counts are zero again and
    // the failure code reaches the caller. The next creation succeeds, which shows that nothing is
    // left over from the failed one. Release has set first to null, as CoCreateInstance expects of
    // a CComPtr.
    toolkit::failCall("InitFormatter", E_ACCESSDENIED, 1);
    EXPECT_EQ(first.CoCreateInstance(CLSID_Tec), E_ACCESSDENIED);
    EXPECT_EQ(toolkit::startedLibraries(), toolkit::StartedLibraries{});
    EXPECT_EQ(first.CoCreateInstance(CLSID_Tec), S_OK);
}

TEST_F(TecObjectTest, EveryMethodAnswersWithoutAWindow) {
    const CComPtr<ITec> control = withoutWindow();
    // These methods are called by dispatch id with no argument, the next group with a single 0.
    // Without a window they have nothing to work on, and still have to answer S_OK.
    for (const DISPID id :
         {101, 102, 132, 157, 158, 159, 160, 161, 165, 167, 169, 171, 174, 178, 179, 183, 184, 201})
        EXPECT_EQ(platform::callMethod(control, id), S_OK) << id;
    for (const DISPID id : {170, 180, 182, 200})
        EXPECT_EQ(platform::callMethod(control, id, {0}), S_OK) << id;
    CComVariant found;
    // The search also succeeds as a call and reports through its result that nothing was found.
    EXPECT_EQ(platform::callMethod(control, 162, {u"text", 0}, &found), S_OK);
    EXPECT_EQ(found, no);
    EXPECT_EQ(CComQIPtr<IProvideClassInfo2>(control), nullptr);
    EXPECT_NE(CComQIPtr<IResourceUser>(control), nullptr);
}

// These lines are put together from tables.
TEST_F(TecObjectTest, TheLogNamesAccessorsTheirArgumentsAndTheirValues) {
    // The log is kept from before the control exists and taken after the last call, so the lines
    // of all calls below are in it.
    constexpr int channel = int(LogChannel::Editor);
    toolkit::keepLog(channel);
    const HostedTec tec;
    LONG zoom = 0;
    tec.control->put_Zoom(150);
    tec.control->get_Zoom(&zoom);
    tec.control->put_SelStart(3);
    tec.control->put_ActiveZone(2);
    tec.control->put_ZoneValidationMode(VARIANT_FALSE);
    // A number is no font name, so this call has to leave a complaint in the log.
    tec.control->put_SelFontName(CComVariant(3));
    // Null result pointers make the getters log both the address they were given, as in "Format =
    // 0x", and the complaint about it.
    tec.control->get_Format(nullptr);
    tec.control->get_SuspectCharColor(nullptr);
    tec.control->get_VerifierDynamic(nullptr);
    tec.control->get_LargeToolbarButtons(nullptr);
    tec.control->get_SelAlignment(nullptr);
    tec.control->get_SelLeftIndent(nullptr);
    SendMessageW(tec.own(), WM_SETMESSAGESTRING, 0, 0);

    std::string log;
    // The line break between entries keeps a searched text from matching across two of them. The
    // loop below asks just whether a text occurs, not in which order.
    for (const auto& line : toolkit::takeLog(channel))
        log += line.text + "\n";
    for (const char* text :
         {"Tec.get_Zoom: <lZoom = 150>", "Tec.put_SelStart", "Start = 3", "Start = 0x", "Tec.put_ActiveZone",
          "Zone = 2", "Tec.put_ZoneValidationMode", "Tec.put_SelFontName: Name parameter is invalid!",
          "Format = 0x", "Tec.get_Format: Format parameter is invalid!",
          "Tec.get_SuspectCharColor: clr parameter is invalid!",
          "Tec.get_VerifierDynamic: Enable parameter is invalid!", "Large = 0x",
          "Tec.get_LargeToolbarButtons: invalid parameter!", "Alignment = 0x", "Indent = 0x",
          "Tec.OnSetMessageString."})
        EXPECT_NE(log.find(text), std::string::npos) << text;
}

// ---- the document ----

TEST_F(TecTest, AFailedAttachLeavesTheDocumentAndARootIsEnough) {
    open({u"First"});
    // Neither null nor the control itself is a document. Both are refused before the present
    // document is let go, so its text is still there afterwards.
    EXPECT_EQ(tec.control->Attach(nullptr), E_INVALIDARG);
    EXPECT_EQ(tec.control->Attach(tec.control), E_INVALIDARG);
    EXPECT_EQ(tec.text(), u"First");
    tec.control->Detach();
    EXPECT_EQ(tec.text(), u"");
    // The root of the document's model is accepted in place of the host's document object.
    EXPECT_EQ(tec.control->Attach(document.model().root), S_OK);
    robot.idle();
    EXPECT_EQ(tec.text(), u"First");
}

TEST_F(TecTest, ADocumentAttachedBeforeTheWindowIsShownAndFollowed) {
    // The document is attached while the control has no window, so the editor created by the later
    // activation has to pick it up.
    tec.activate(false);
    document.add(u"Early");
    document.goTo(0);
    tec.control->Attach(document.host);
    tec.activate(true);
    robot.idle();
    EXPECT_EQ(tec.text(), u"Early");
    // The count is taken before the change is announced. More paints afterwards prove that the
    // control also listens to the document and did not merely show it once.
    const int paints = tec.view().paints();
    document.model().settingsChanged(HM::CD_DISPLAY);
    robot.idle();
    EXPECT_GT(tec.view().paints(), paints);
}

// ---- events ----

TEST_F(TecTest, EventsGoToScriptsFirstAndTheCharacterFollowsTheSelection) {
    open({u"Some t^ext"});
    // The ^ marks the letter after it and takes no position itself, so the word "text" is at 5 to
    // 8 and its suspect e at 6. Bold is set before the listener exists, which keeps that change
    // out of the list.
    tec.select(5, 4);
    tec.put(u"SelBold", yes);
    robot.idle();
    TecEvents events(tec.control);
    tec.put(u"SelStart", 6);
    robot.idle();
    EXPECT_EQ(events.take(), "script 1; selection; script 2 record; character e");
    EXPECT_EQ(events.character().Attributes, CHAR_BOLD);
    EXPECT_EQ(events.character().State, CHAR_SUSPECT);
    EXPECT_EQ(events.character().Size, 1200);
    EXPECT_GT(events.character().Bottom, events.character().Top);
    // Extending the selection over the e reports a selection but no character.
    robot.key(VK_RIGHT, {VK_SHIFT});
    EXPECT_EQ(events.take(), "script 1; selection");
    // The typed a replaces the selected e, giving "Some taxt". The caret is then at 7, before the
    // x, and that is the character reported.
    robot.type(u"a");
    EXPECT_EQ(events.take(), "script 1; selection; script 2 record; character x");

    tec.put(u"VerifierVisible", yes);
    robot.idle();
    EXPECT_NE(events.take().find("script 3; popup"), std::string::npos);
    SendMessageW(tec.view(), MSG_TRNFILECHANGE, 0, 0);
    EXPECT_EQ(events.take(), "script 4; training");
}

TEST_F(TecTest, AWordCanBeAddedToTheDictionaryThatTheHostSuppliesOnRequest) {
    const ScratchFolder folder;
    open({u"Text"});
    // Without a listener nobody could supply a dictionary, so adding is disabled. A listener alone
    // enables it, before any dictionary is there.
    EXPECT_FALSE(tec.editorView().IsAddToUserDictionaryEnabled());
    TecEvents events(tec.control);
    EXPECT_TRUE(tec.editorView().IsAddToUserDictionaryEnabled());
    // This plays the host's answer from inside the event: it creates an empty file, enters it
    // under the document's settings id and announces the change.
    events.onEach([&] {
        LONG settings = 0;
        document.host->GetSettingsId(&settings);
        platform::replaceFile(folder.file(u"words.ud"), {});
        KernelSetUserDictionary(settings, folder.file(u"words.ud").c_str(), "");
        document.model().settingsChanged(HM::CD_USERDICTIONARY);
    });
    // SendMessage returns after the event has been handled, so the next lines can look for the
    // dictionary without waiting.
    SendMessageW(tec.view(), MSG_USERDICTREQUIRED, 0, 0);
    EXPECT_EQ(events.take(), "script 5; dictionary");
    EXPECT_EQ(tec.editorView().GetProofing()->GetUserDictionary(), folder.file(u"words.ud").c_str());
}

TEST_F(TecTest, ASuppliedDictionaryAlsoReachesTheSettingsOfARunningWorkflow) {
    const ScratchFolder folder;
    const std::string longName(240, 'x'); // the path is longer than MAX_PATH
    std::filesystem::create_directory(folder.path() + "/" + longName);
    const std::u16string file = folder.file(platform::fromUtf8(longName) + u"/words.ud");
    open({u"The *qnick fox"});
    // The id is taken before the workflow starts. The supply function below keeps writing to these
    // settings of the document, even while the editor works with others.
    LONG settings = 0;
    document.host->GetSettingsId(&settings);
    tec.run(TEC_CMD_PROOFREADDLG);
    robot.idle();
    // If both ids were the same, the rest would prove nothing, so the test stops here.
    ASSERT_NE(tec.editorView().GetSID(), settings);

    TecEvents events(tec.control);
    const auto supply = [&] {
        platform::replaceFile(file, {});
        KernelSetUserDictionary(settings, file.c_str(), "");
        document.model().settingsChanged(HM::CD_USERDICTIONARY);
    };
    supply(); // unasked, it is for the time after the workflow
    robot.idle();
    EXPECT_FALSE(tec.editorView().IsUserDictionaryAvailable());
    // The same steps now run as the answer to the editor's request. AddToUserDictionary raises the
    // event, the dictionary becomes usable in the running workflow, and the word ends up in the
    // file.
    events.onEach(supply);
    EXPECT_TRUE(tec.editorView().AddToUserDictionary(u"qnick"));
    EXPECT_FALSE(platform::readFile(file).value().empty());
}

TEST_F(TecTest, AnUnspecificChangeOfResourcesRenewsTheProofingSettings) {
    const ScratchFolder folder;
    open({u"Text"});
    LONG settings = 0;
    document.host->GetSettingsId(&settings);
    platform::replaceFile(folder.file(u"words.ud"), {});
    // The dictionary is entered without announcing it through the document, so the editor can
    // learn of it just by the two calls below.
    KernelSetUserDictionary(settings, folder.file(u"words.ud").c_str(), "");
    const CComQIPtr<IResourceUser> user(tec.control);
    // The reference is taken before the calls and read after them, so the test counts on the
    // settings being renewed inside the same proofing object.
    const LLEProofing& proofing = *tec.editorView().GetProofing();
    // The specific type leaves the proofing settings as they were; the unknown type makes them be
    // read again.
    EXPECT_EQ(user->ResourceChanged(RES_TYPE_USERDICTIONARY, {}), S_OK);
    EXPECT_EQ(proofing.GetUserDictionary(), u"");
    EXPECT_EQ(user->ResourceChanged(RES_TYPE_UNKNOWN, {}), S_OK);
    EXPECT_EQ(proofing.GetUserDictionary(), folder.file(u"words.ud").c_str());
}

TEST_F(TecTest, TwoEditorsDoNotDisturbEachOther) {
    open({u"First editor"});
    TecEvents events(tec.control);
    {
        // At the end of this block the listener goes first, then the second editor, then its
        // document. The first editor has to work on undisturbed after that.
        RecognisedDocument otherDocument;
        otherDocument.add(u"Second editor");
        otherDocument.goTo(0);
        const HostedTec other({300, 300, 900, 700});
        other.control->Attach(otherDocument.host);
        robot.idle();
        TecEvents otherEvents(other.control);
        // The first six characters, "Second", become "Other", which gives "Other editor" in the
        // second document while the first listener hears nothing.
        other.put(u"SelLength", 6);
        other.put(u"SelText", u"Other");
        other.put(u"ReadOnly", yes);
        robot.idle();
        EXPECT_NE(otherEvents.take(), "");
        EXPECT_EQ(events.take(), "");
        tec.put(u"SelLength", 5);
        EXPECT_EQ(events.take(), "script 1; selection");
        EXPECT_EQ(otherEvents.take(), "");
        EXPECT_EQ(otherDocument.text(0), u"Other editor");
    }
    tec.put(u"SelLength", 3);
    EXPECT_EQ(events.take(), "script 1; selection");
    // The three selected characters "Fir" are replaced by "La", so "First editor" becomes "Last
    // editor".
    tec.put(u"SelText", u"La");
    EXPECT_EQ(document.text(0), u"Last editor");
}

// ---- a host that pulls the ground away ----

enum class Ending { Detach, Destroy };

struct TecEndingTest : TecTest, testing::WithParamInterface<Ending> {
    // Ends the editor in the way the test parameter names. Ending can itself raise events and lead
    // back here, and a null control then makes the inner call return at once.
    void end(HostedTec& editor) {
        if (!editor.control)
            return;
        // The member is emptied before the call, both for the check above and as the sign that the
        // host was called. The local pointer keeps the object until Detach or DestroyWindow has
        // returned.
        const CComPtr<ITec> control = std::exchange(editor.control, nullptr);
        if (GetParam() == Ending::Detach)
            control->Detach();
        else
            editor.window.DestroyWindow();
    }
    // Runs `steps` on a new editor.
    template <class Steps>
    void withEditor(Steps steps) {
        HostedTec editor({0, 0, 600, 400});
        document.goTo(0);
        editor.control->Attach(document.host);
        SetFocus(editor.view());
        // Events of attaching and focusing are over before the steps begin to listen, so they
        // cannot end the editor too early.
        robot.idle();
        steps(editor);
        // Work that was still waiting when the editor ended gets its turn here and must cope with
        // a control that is gone.
        robot.idle();
        EXPECT_EQ(editor.control, nullptr) << "the host was never called";
    }
};
INSTANTIATE_TEST_SUITE_P(, TecEndingTest, testing::Values(Ending::Detach, Ending::Destroy));

TEST_P(TecEndingTest, InsideAnEvent) {
    for (const auto page : {u"The *qnick fox|jumps", u"*Anothr page"})
        document.add(page);
    VARIANT_BOOL done = VARIANT_FALSE;
    LONG number = 0;
    CComBSTR word;
    CComVariant letters;
    // Every cause should raise at least one event. The calls go through the bare pointer, which
    // holds no reference, so once end has let go, the method finishes in an object that this test
    // no longer holds.
    const std::function<void(HostedTec&)> causes[] = {
        [&](HostedTec& editor) { editor.control.p->put_SelStart(3); },
        [&](HostedTec& editor) { editor.control.p->FindText(CComBSTR(u"page"), 0, &done); },
        [&](HostedTec& editor) {
            // Replacing a word by itself raises the events but leaves the text as it was for the
            // causes that follow.
            editor.control.p->ReplaceText(CComBSTR(u"fox"), CComBSTR(u"fox"), 0, &done);
        },
        [&](HostedTec& editor) { editor.control.p->ProofFindNext(&word, &letters, &number); },
        [&](HostedTec& editor) { editor.control.p->StartProofing(VARIANT_FALSE); },
        [&](HostedTec& editor) { editor.control.p->put_ZoneValidationMode(VARIANT_TRUE); },
        [&](HostedTec& editor) { editor.control.p->put_VerifierVisible(VARIANT_TRUE); },
        [&](HostedTec& editor) { editor.control.p->ExecuteCommand(TEC_CMD_SELECTALL); },
        [&](HostedTec& editor) { editor.control.p->Attach(document.host); },
        [&](HostedTec& editor) {
            robot.drag({editor.letter(1), editor.letter(6), editor.letter(9)});
        },
        [&](HostedTec& editor) { robot.doubleClick(editor.letter(6)); },
        [&](HostedTec&) { robot.key(VK_END); },
        [&](HostedTec&) { robot.type(u"x"); },
        [&](HostedTec&) { document.goTo(1); },
    };
    for (const auto& cause : causes)
        withEditor([&](HostedTec& editor) {
            SCOPED_TRACE(&cause - causes);
            // Both bars are hidden before listening starts, so that showing one of them is a real
            // change and the hiding itself is not heard.
            editor.put(u"VerifierVisible", no);
            editor.put(u"ProofingBarVisible", no);
            TecEvents events(editor.control);
            events.onEach([&] { end(editor); });
            cause(editor);
            robot.idle();
        });
}

TEST_P(TecEndingTest, InsideADialog) {
    document.add(u"The *qnick fox");
    for (const TECCOMMAND command :
         {TEC_CMD_FINDDLG, TEC_CMD_FONTDLG, TEC_CMD_PARADLG, TEC_CMD_TABSDLG, TEC_CMD_STYLEDLG,
          TEC_CMD_BULNUMDLG, TEC_CMD_LANGUAGEDLG, TEC_CMD_MARKTEXT_REDACTDOCUMENT})
        withEditor([&](HostedTec& editor) {
            SCOPED_TRACE(command);
            editor.put(u"EnableRedactDocumentDialog", yes);
            editor.select(0, 3);
            // Redaction needs a marked passage, here the first three letters.
            if (command == TEC_CMD_MARKTEXT_REDACTDOCUMENT)
                editor.run(TEC_CMD_MARKTEXT_MARKREDACT);
            // The robot's step is laid down first, because ExecuteCommand does not return until
            // the dialog has closed.
            robot.next(Robot::Dialog, [&](Seen dialog) {
                end(editor);
                // The dialog may already have gone with its editor. If it is still there, it is
                // confirmed, so that its result arrives at an editor that has ended.
                if (dialog.exists())
                    SendMessageW(dialog, WM_COMMAND, command == TEC_CMD_FINDDLG ? IDCANCEL : IDOK, 0);
            });
            editor.control.p->ExecuteCommand(command);
            robot.idle();
        });
    // No command, not even the confirmed redaction, may have changed the letters.
    EXPECT_EQ(document.text(0), u"The qnick fox");
}

} // namespace
