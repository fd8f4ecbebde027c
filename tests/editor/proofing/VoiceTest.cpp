/*
 * Checks voice control at two levels: spoken commands that drive the proofreading dialog, and the
 * wrapper around the speech engines on its own. A simulated microphone supplies the utterances and
 * counts the engine handles still open, which shows leaks. Recognition runs on another thread and
 * reports by posting messages, so the dialog tests must let messages be handled after speaking,
 * while the wrapper tests collect them from a plain window. Engine calls are made to fail, hang or
 * go missing to see that the editor stays usable and lets go of what it opened.
 */
#include "editor/proofing/voice/AsrSupport.h"
#include "editor/proofing/voice/VoiceGrammar.h"
#include "editor/proofing/voice/VoiceMessages.h"
#include "platform/core/Files.h"
#include "tests/editor/proofing/ProofingRig.h"
#include "toolkit/speech/DictationProduct.h"
#include "toolkit/speech/Microphone.h"
#include "toolkit/support/Calls.h"

#include <filesystem>

namespace {

struct VoiceTest : ProofingTest {
    // The grammar files have fixed names in the temporary folder, and tests run side by side.
    VoiceTest() { setenv("TMPDIR", folder.path().c_str(), 1); }
    // The folder belongs to the base and is deleted after this has run, so the variable doesn't
    // outlive the folder it names.
    ~VoiceTest() override { unsetenv("TMPDIR"); }

    void proofreadByVoice(std::initializer_list<std::u16string> pages) {
        open(pages);
        // Needs the view that open() provides, and has to come before start() so that the dialog
        // finds voice control switched on.
        tec.editorView().EnableVoiceControl(TRUE);
        start();
    }
    void say(toolkit::Microphone& microphone, const Texts& texts) {
        for (const std::u16string& text : texts)
            microphone.say(text);
        // The time allowed grows with the number of texts, as they are heard one after another.
        robot.pass(100 * texts.size());
    }
    void close() {
        press(IDCANCEL);
        EXPECT_FALSE(isOpen());
    }
};

// One wrapper, with a window that only collects its messages.
struct WrapperTest : ProofingTest {
    // Brings a wrapper to the point where it can listen, in the order the steps depend on. The
    // results differ in sense: Init() gives true for success, while Initialize() and the four
    // steps after Init() give true for failure. Those are joined by || so that the first failure
    // stops the rest.
    void prepare(int type) {
        const CString grammar = u"<Words>: one | two | three | four | five;";
        platform::replaceFile(folder.file(ASR_GRAMMAR_SOURCE), std::as_bytes(std::span(grammar.text())));
        asr = CAsrSupport::Create(type, tec.window);
        ASSERT_FALSE(asr->Initialize("/home/"));
        ASSERT_TRUE(asr->Init((path + "GRMAGENT.bnf").c_str(), (path + "GRMAGENT.grm").c_str(), 0));
        ASSERT_FALSE(asr->CreateCtxFromGrammar(path.c_str()) || asr->OpenRecognizer() || asr->LoadContext() ||
                     asr->OpenRecAcqChannel());
    }
    void finish() {
        // Closes in the reverse order of opening. These calls give true for success, and && stops
        // at the first that fails.
        EXPECT_TRUE(asr->CloseRecAcqChannel() && asr->DestroyCtxAndGrammar() && asr->CloseRecognizer() &&
                    asr->UnInitialize());
        EXPECT_EQ(microphone->openHandles(), 0);
    }
    Texts take(UINT message) {
        Texts texts;
        // Takes just the given kind of message out of the queue; others stay for a later call.
        for (MSG posted; PeekMessageW(&posted, tec.window, message, message, PM_REMOVE);)
            texts.push_back(TakeVoiceText(posted.lParam).text());
        return texts;
    }

    int count(UINT message) {
        int found = 0;
        for (MSG posted; PeekMessageW(&posted, tec.window, message, message, PM_REMOVE);)
            ++found;
        return found;
    }
    void expectBox(LPCWSTR text) {
        robot.next(Robot::MessageBox, [this, text](Seen box) {
            EXPECT_EQ(box.item(0xFFFF).text(), text);
            robot.click(box.item(IDOK));
        });
    }
    // Until the wrapper has dealt with so many utterances, whatever it made of them.
    void waitFor(int utterances) {
        // Messages are removed as they are counted, so the next wait starts from nothing. There is
        // no time limit: a wrapper that doesn't finish its utterances keeps the test waiting here.
        while ((utterances -= count(WM_VOICE_LEAVE)) > 0)
            Sleep(1);
    }
    // The same with DoRecognition running on a thread.
    void recogniseUntil(int utterances) {
        const auto recognise = [](void* wrapper) -> DWORD {
            static_cast<CAsrSupport*>(wrapper)->DoRecognition();
            return 0;
        };
        const HANDLE thread = CreateThread(nullptr, 0, recognise, asr.get(), 0, nullptr);
        waitFor(utterances);
        // Makes the loop on the thread return. The wait that follows matters too: the thread uses
        // the wrapper by a bare pointer and has to be gone before the wrapper is.
        asr->StopRec();
        WaitForSingleObject(thread, INFINITE);
        CloseHandle(thread);
    }

    // Declared before the wrapper and so destroyed after it. It is optional so that a test can
    // replace it by one that lacks an entry point.
    std::optional<toolkit::Microphone> microphone{std::in_place};
    const std::string path = folder.path() + "/";
    std::unique_ptr<CAsrSupport> asr;
};

} // namespace

TEST_F(VoiceTest, QueuedCommandsDriveTheDialog) {
    toolkit::Microphone microphone;
    proofreadByVoice({u"*aa the *qnick *hause *Zorb *Zorb *end"});
    // "mumble" is no command and must not disturb the ones around it. None of the three leaves the
    // first word.
    say(microphone, {u"resume", u"mumble", u"more"});
    EXPECT_EQ(word(), u"aa");
    EXPECT_TRUE(item(IDC_PROOF_PREVIEW).visible());
    // "ignore" passes "aa", "suggestion 1" with "change" corrects "qnick", and saying "house"
    // itself picks that suggestion for "hause". "ignore all" then passes both "Zorb" at once.
    say(microphone, {u"ignore", u"suggestion 1", u"change", u"house", u"change", u"ignore all"});
    EXPECT_EQ(tec.text(), u"aa the quick house Zorb Zorb end");
    EXPECT_EQ(word(), u"end");
    say(microphone, {u"close"});
    EXPECT_FALSE(isOpen());
    EXPECT_EQ(microphone.openHandles(), 0);
}

TEST_F(VoiceTest, WhatWasSaidToAWordIsNotDoneToTheNext) {
    toolkit::Microphone microphone;
    proofreadByVoice({u"*qnick *hause *end"});
    microphone.say(u"change");
    // Waits until the command lies in the dialog's queue without letting it be handled.
    while (robot.waiting(dialog()).empty())
        Sleep(1);
    // A sent message is dealt with at once, ahead of the posted one. The dialog is at "hause" by
    // the time it comes to the "change" that was said to "qnick", and has to drop it.
    SendMessageW(dialog(), WM_COMMAND, IDC_PROOF_IGNORE, 0);
    robot.pass(100);
    EXPECT_EQ(word(), u"hause");
    say(microphone, {u"change"});
    EXPECT_EQ(tec.text(), u"qnick house end");
    close();
}

TEST_F(VoiceTest, NothingIsDoneWhileAMessageWaitsForItsAnswer) {
    toolkit::Microphone microphone;
    proofreadByVoice({u"*aa *bb"});
    robot.next(Robot::MessageBox, [&](Seen box) {
        // The message box handles messages while it is open, so the command does reach the dialog.
        // Obeyed, it would end the proofreading behind the box.
        say(microphone, {u"document ready"});
        robot.click(box.item(IDOK));
    });
    MessageBoxW(dialog(), u"The word could not be added.", nullptr, MB_OK);
    say(microphone, {u"resume", u"ignore"});
    EXPECT_EQ(word(), u"bb");
    close();
}

TEST_F(VoiceTest, ManyWordsAndDialogsLeaveNothingOpen) {
    toolkit::Microphone microphone;
    std::u16string page;
    for (int i = 0; i < 30; ++i)
        page += u"*a ";
    proofreadByVoice({page, page});
    const int handles = microphone.openHandles();
    say(microphone, Texts(45, u"ignore"));
    // 45 times "ignore" passes the 30 words of the first page and 15 of the second, which leads to
    // word 16.
    EXPECT_EQ(item(IDC_PROOF_PROGRESS).text(), u"Word 16 of 30");
    EXPECT_EQ(microphone.openHandles(), handles);
    // The report of a dead thread may make the dialog start over, but it must end up with as many
    // handles as before.
    SendMessageW(dialog(), WM_VOICE_DEADTHREAD, 0, 0);
    EXPECT_EQ(microphone.openHandles(), handles);
    say(microphone, {u"document ready"});
    EXPECT_EQ(microphone.openHandles(), 0);
}

TEST_F(VoiceTest, TheDialogWorksWithoutAnEngineAndWithAFailingOne) {
    proofreadByVoice({u"*aa *bb *cc *dd *ee *ff"});
    // The first round has no engine at all; the loop then lets one call fail at a time, early or
    // late in the start. The button has to work in all four rounds.
    press(IDC_PROOF_IGNORE);
    close();
    toolkit::Microphone microphone;
    for (const char* function : {"vqr_audioinOpen", "vqr_audioinGetSamples", "vqr_asrRecLoadContext"}) {
        toolkit::failCall(function, E_FAIL);
        start();
        press(IDC_PROOF_IGNORE);
        close();
        EXPECT_EQ(microphone.openHandles(), 0) << function;
        toolkit::forgetCalls();
    }
    // Four of the six words were ignored, one in each round.
    EXPECT_EQ(suspects(), 2);
}

TEST_F(VoiceTest, ADictationProductIsPreferredAndGetsEachWordsCommandsOnce) {
    toolkit::Microphone microphone;
    toolkit::DictationProduct product;
    proofreadByVoice({u"*aa the *qnick *end"});
    // With a dictation product present the engine is not opened at all.
    EXPECT_EQ(microphone.openHandles(), 0);
    product.say(u"dictated text");
    product.say(u"ignore");
    robot.idle();
    // The commands are registered anew as the words change, and the old ones must go first: a
    // second entry under 100 would have a command carried out twice.
    EXPECT_EQ(product.commands().count(100), 1u);
    // After "ignore" the current word is "qnick", so the suggestion on offer is "quick" and no
    // longer one for "aa".
    EXPECT_EQ(product.commands().find(109)->second, u"quick");
    product.say(u"quick");
    product.say(u"change");
    robot.idle();
    EXPECT_EQ(tec.text(), u"aa the quick end");
    product.say(u"ignore"); // still waits when the dialog goes
    tec.editorView().EndProofing();
    EXPECT_EQ(product.liveObjects(), 0);
}

TEST_F(VoiceTest, AHalfWorkingDictationProductGivesWayToTheEngine) {
    toolkit::Microphone microphone;
    toolkit::DictationProduct product(7);
    toolkit::failCall("IVytDictCustom::Register", E_FAIL);
    proofreadByVoice({u"*aa *bb"});
    // The product fails after some of its objects have been made. They have to be released before
    // the engine takes over.
    EXPECT_EQ(product.liveObjects(), 0);
    say(microphone, {u"ignore"});
    EXPECT_EQ(word(), u"bb");
    close();
}

TEST_F(VoiceTest, SignsOfTheGrammarNeverComeFromThePage) {
    const CString suggestions[] = {u"it's", u"a;b", u"<x>", u"c|d"};
    // ";", "<", ">" and "|" have a meaning in the grammar, so a suggestion with one of them is
    // left out as a phrase. Its number stays, and it can still be chosen as "suggestion 2" to
    // "suggestion 4". The ";" at the end is the grammar's own.
    EXPECT_TRUE(MakeVoiceGrammar(suggestions)
                    .view()
                    .ends_with(u" | less\r\n | suggestion 1\r\n | it's\r\n | suggestion 2\r\n | suggestion "
                               u"3\r\n | suggestion 4;"));
}

TEST_F(WrapperTest, TheFirstEngineReportsOneUtteranceAStart) {
    prepare(ASR_MERLOW);
    const std::pair<toolkit::Utterance, Texts> cases[] = {
        {{u"one", 3001}, {u"one"}}, {{u"one", 3000}, {}}, {{u"other"}, {u"--- NO RECOGNITION ---"}}};
    for (const auto& [utterance, heard] : cases) {
        microphone->say({utterance});
        ASSERT_TRUE(asr->StartRec());
        waitFor(1);
        EXPECT_TRUE(asr->StopRec());
        EXPECT_EQ(take(WM_VOICE_RESULT), heard);
    }
    // The thread reports while its owner waits for it.
    microphone->reportOnce(audioin::HIGHWATERMARK);
    Texts errors;
    while (errors.empty()) { // it may be stopped before it has listened at all
        ASSERT_TRUE(asr->StartRec());
        Sleep(1);
        EXPECT_TRUE(asr->StopRec());
        errors = take(WM_VOICE_ERROR);
    }
    EXPECT_EQ(errors, Texts{u"AUDIOIN_HIGHWATERMARK ERROR:no error"});
    // Stopping straight after starting catches the thread at various early points; finish() then
    // shows whether a handle was left behind.
    for (int i = 0; i < 200; ++i)
        ASSERT_TRUE(asr->StartRec() && asr->StopRec());
    finish();
}

TEST_F(WrapperTest, TheSecondEngineListsFourAlternativesUntilItIsStopped) {
    prepare(ASR_QUINDLE);
    microphone->say({{u"one"}, {u"two", 10}, {u"three"}, {u"four"}, {u"five"}});
    microphone->say(u"two");
    recogniseUntil(2);
    // The first four alternatives are looked at, so "five" is out. "two" is among them but is
    // dropped for its low value of 10, which leaves three.
    EXPECT_EQ(take(WM_VOICE_RESULT), (Texts{u"one|three|four|", u"two|"}));
    finish();
}

TEST_F(WrapperTest, AnErrorEndsTheSecondEnginesLoopAlsoAfterAFinishedUtterance) {
    // Reports a finished utterance and an error in the same call. A loop that looked at the flag
    // alone would go on.
    const auto acquisit = [](quindle::Handle, const int16_t*, DWORD, BOOL* finished) {
        *finished = TRUE;
        return 1;
    };
    const HMODULE library = LoadLibraryW(quindle::RECOGNISER_LIBRARY);
    platform::findModule(library)->entries["vqr_asrRecAcquisit"] = reinterpret_cast<void*>(+acquisit);
    FreeLibrary(library);
    prepare(ASR_QUINDLE);
    expectBox(u"Function vqr_asrRecAcquisit returned: 'invalid handle'");
    // Runs on the test's own thread, with nobody to stop it, so it has to return because of the
    // error.
    asr->DoRecognition();
    finish();
}

TEST_F(WrapperTest, AGrammarThatDoesNotCompileIsAFailure) {
    prepare(ASR_QUINDLE);
    platform::replaceFile(folder.file(ASR_GRAMMAR_SOURCE), std::as_bytes(std::span(u"<Words>: a;b")));
    // Both boxes come from one call, and the handlers are queued in the order in which the boxes
    // appear.
    expectBox(u"Grammar compiler returns: 'syntax error'");
    expectBox(u"Function  vqr_asrGrmOpenFromText returned: 'syntax error'");
    EXPECT_TRUE(asr->CreateCtxFromGrammar(path.c_str()));
}

TEST_F(WrapperTest, TheSelfTimedLoopStartsAgainAfterEachUtterance) {
    prepare(ASR_MERLOW);
    ASSERT_TRUE(asr->StartRec());
    microphone->say(u"one");
    microphone->say(u"two");
    // StartRec() was called once for two utterances; the loop has to start the second round by
    // itself.
    recogniseUntil(2);
    EXPECT_EQ(take(WM_VOICE_RESULT), (Texts{u"one", u"two"}));
    EXPECT_EQ(count(WM_VOICE_DEADTHREAD), 0);
    finish();
}

TEST_F(WrapperTest, TheWatchdogReportsAnEngineThatHangsAndTheLoopOneThatFails) {
    prepare(ASR_MERLOW);
    // A hang of 5000 is still tolerated and one of 6000 is reported once. Either way the engine
    // recovers, and its result must not be lost.
    for (const auto& [milliseconds, reports] : {std::pair{5000u, 0}, {6000u, 1}}) {
        ASSERT_TRUE(asr->StartRec());
        microphone->hangOnce(milliseconds);
        microphone->say(u"one");
        recogniseUntil(1);
        EXPECT_EQ(count(WM_VOICE_DEADTHREAD), reports) << milliseconds;
        EXPECT_EQ(take(WM_VOICE_RESULT), Texts{u"one"});
    }
    ASSERT_TRUE(asr->StartRec());
    toolkit::failCall("vqr_asrRecAcquisit", E_FAIL);
    // Returns without StopRec(), since the failing call ends the loop, and this too is reported
    // once.
    asr->DoRecognition();
    EXPECT_EQ(count(WM_VOICE_DEADTHREAD), 1);
    asr->StopRec();
    take(WM_VOICE_ERROR);
    finish();
}

TEST_F(WrapperTest, AbsurdSizesOfTheEngineAreALackOfMemory) {
    prepare(ASR_QUINDLE);
    microphone->reportAbsurdSizes();
    microphone->say(u"one");
    recogniseUntil(1);
    // The first wrapper gives no result and raises no box, and it can still be closed properly.
    // The other kind, made below, fails as early as opening the recogniser.
    EXPECT_EQ(take(WM_VOICE_RESULT), Texts());
    finish();

    asr = CAsrSupport::Create(ASR_MERLOW, tec.window);
    ASSERT_FALSE(asr->Initialize("/home/"));
    ASSERT_TRUE(asr->Init((path + "GRMAGENT.bnf").c_str(), (path + "GRMAGENT.grm").c_str(), 0));
    expectBox(u"Not enough memory.");
    EXPECT_TRUE(asr->OpenRecognizer());
}

TEST_F(WrapperTest, TheEngineMayRunOutOfMemoryWhileItIsStopped) {
    prepare(ASR_MERLOW);
    microphone->reportAbsurdSizes();
    microphone->say(u"one");
    ASSERT_TRUE(asr->StartRec());
    // Waiting for this message makes the stop fall into the time when the text is being fetched.
    // The error must still be reported and the thread must still end.
    while (!count(WM_VOICE_ENTER)) // comes just before the engine is asked for the text
        Sleep(1);
    EXPECT_TRUE(asr->StopRec());
    EXPECT_EQ(take(WM_VOICE_ERROR), Texts{u"Not enough memory"});
    finish();
}

TEST_F(WrapperTest, AMissingEntryPointFailsItsOperationSilently) {
    // Put in place before prepare(), so that the wrapper finds the function missing from the
    // start. The other steps work, and finish() can close everything.
    microphone.emplace("_vqr_asrRecStart@8");
    prepare(ASR_MERLOW);
    EXPECT_FALSE(asr->StartRec());
    EXPECT_EQ(take(WM_VOICE_ERROR), Texts());
    finish();

    microphone.emplace("vqr_asrGrmClose");
    prepare(ASR_QUINDLE);
    EXPECT_FALSE(asr->DestroyCtxAndGrammar());
}

TEST_F(WrapperTest, AGrammarFileThatCannotBeReadIsReported) {
    prepare(ASR_QUINDLE);
    // The size of 1073741824 bytes is taken from the file before it is read, so it is the
    // allocation that fails.
    std::filesystem::resize_file(path + "GRMAGENT.bnf", 1 << 30); // a hole: it takes no room
    expectBox(u"Function malloc failed.");
    EXPECT_TRUE(asr->CreateCtxFromGrammar(path.c_str()));
    // With the file gone the failure comes one step earlier and has its own message; the call
    // gives true for failure both times.
    std::filesystem::remove(path + "GRMAGENT.bnf");
    expectBox(u"Open File Failed !");
    EXPECT_TRUE(asr->CreateCtxFromGrammar(path.c_str()));
}
