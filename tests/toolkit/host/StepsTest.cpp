// What the steps of a run do, and what they report.
#include "tests/toolkit/host/WorkflowRig.h"

#include "platform/com/Clipboard.h"
#include "platform/com/Texts.h"
#include "platform/core/Files.h"
#include "platform/dialogs/MessageBox.h"
#include "platform/gdi/Bitmap.h"
#include "platform/widgets/ClipboardText.h"
#include "tests/RecognitionData.h"
#include "tests/toolkit/framework/EventLog.h"
#include "toolkit/engine/LLECommands.h"
#include "toolkit/engine/LLEDocument.h"
#include "toolkit/engine/LLEPages.h"
#include "toolkit/engine/LLESelection.h"
#include "toolkit/framework/DocumentFiles.h"
#include "toolkit/framework/ZoneModel.h"
#include "toolkit/host/BackgroundJob.h"
#include "toolkit/host/Documents.h"
#include "toolkit/host/Hosting.h"
#include "toolkit/host/ReadAhead.h"
#include "toolkit/host/RunRecord.h"
#include "toolkit/host/Scanner.h"
#include "toolkit/host/TypingPause.h"
#include "toolkit/host/WorkflowRun.h"
#include "toolkit/kernel/RecognitionSettings.h"

#include <chrono>
#include <filesystem>
#include <thread>

using namespace HM;
using platform::Robot;
using platform::Seen;

namespace {

// Googletest builds a new fixture for each test, so pages, folder and handler start afresh every
// time. The robot plays the person: it types, answers dialogs and lets time pass.
struct Steps : testing::Test, WorkflowRig {
    Robot robot;

    void select(LONG kind) { EXPECT_EQ(handler->SelectStep(kind, nullptr, nullptr), S_OK); }
    // Execute(EXECUTE) returns before the run has ended. The run goes on while the robot is idle,
    // and the further 100 milliseconds let through what comes a little later. A dialog has to be
    // announced with robot.next before this call, since it opens within it.
    void run() {
        EXPECT_EQ(handler->Execute(EXECUTE), S_OK);
        robot.idle();
        robot.pass(100);
    }
};

// Answers the steps' question for the editor's window.
class Editor : public EventLog {
public:
    // An event without this parameter passes by untouched. For the one that has it, any value but
    // 0 will do as a window: it tells the step that somebody is there to proofread, and without it
    // the step is passed over.
    HRESULT Invoke(IP<_IEvent> event, const char*, const void*) override {
        event.query();
        if (CComPtr<IDSVar> window; SUCCEEDED(event->GetEventParam(EPN_PROOF_EDITORHWND, &window)))
            window->SetAsLong(1);
        return S_OK;
    }
    static void attachTo(IHollowmere* root) {
        CComPtr<IUnknown> manager;
        root->GetEventManager(&manager);
        CComQIPtr<IEventManager>(manager)->RegisterEventHandler(new Editor, "editor");
    }
};

// One object plays the list of sources, the source and the device: GetItem and GetDevice only hand
// out another interface of it. A test sets the fields before the run, ScanSheet counts `left`
// down, and the test reads back what the run did.
struct Feeder : platform::Object<IScanSources, IScanSource, IScanDevice> {
    std::u16string sheet;
    // The feeder jams as soon as `left` has come down to `jammed`. With 3 and 1, two sheets come
    // and the third one jams; -1 means that no sheet does.
    int left = 0, jammed = -1; // sheets
    bool holdsSheet = false;
    DWORD thread = 0;
    std::function<void()> takesNext;        // of a feeder that only then finds its stack at an end
    bool isSlow = false, cancelled = false; // the sheet comes when no other one is wanted
    DWORD work = 0;                         // on the sheet, once it is there; milliseconds

    HRESULT GetItem(LONG, IScanSource** source) override { return QueryInterface(source); }
    HRESULT GetDevice(IScanTarget*, IScanDevice** device) override { return QueryInterface(device); }
    // The jam is looked for before `left` is counted down, so a jammed sheet is neither used up
    // nor written. The picture is a copy of `sheet`, put under the path that the caller chose; if
    // it cannot be read or written, the scan fails.
    HRESULT ScanSheet(BSTR path, VARIANT_BOOL* more) override {
        thread = GetCurrentThreadId();
        if (left == jammed)
            return SCAN_E_JAM;
        // Only Cancel ends this wait. The sheet is delivered all the same afterwards, as from a
        // device that finishes the sheet it has begun.
        if (isSlow)
            platform::wait([&] { return cancelled; }, platform::never, platform::Serve::Nothing);
        *more = --left > 0 || takesNext ? VARIANT_TRUE : VARIANT_FALSE;
        const auto picture = platform::readFile(sheet);
        const bool isThere = picture && platform::replaceFile(path, *picture);
        Sleep(work);
        return isThere ? S_OK : E_FAIL;
    }
    // S_FALSE says that a sheet is still in the device. It may be called while ScanSheet waits in
    // its own thread, which `cancelled` then lets go on.
    HRESULT Cancel() override {
        const platform::Change change;
        cancelled = true;
        return holdsSheet ? S_FALSE : S_OK;
    }
    HRESULT TakeNextSheet() override {
        if (takesNext)
            takesNext();
        return left > 0 ? S_OK : S_FALSE;
    }
    HRESULT SetTarget(IScanTarget*) override { return S_OK; }
    HRESULT Prepare() override { return S_OK; }
    HRESULT RunWizard(BSTR, HWND) override { return E_NOTIMPL; }
    HRESULT GetCapabilities(LONG*) override { return E_NOTIMPL; }
    HRESULT GetColorMode(LONG*) override { return E_NOTIMPL; }
    HRESULT SetColorMode(LONG) override { return E_NOTIMPL; }
    HRESULT Update() override { return E_NOTIMPL; }
    HRESULT GetName(BSTR*) override { return E_NOTIMPL; }
};

// Paragraphs and children are shared, so none is changed in place: each is copied, marked and put
// back as a new object into this node, which is itself a copy. Whoever still holds the former text
// sees no marks.
store::NodeRef withEveryLetterMarked(store::TextNode node) {
    for (auto& paragraph : node.paragraphs) {
        store::Paragraph marked = *paragraph;
        for (LLELetter& letter : marked.letters)
            letter.flags |= LETTER_REDACTIONMARK;
        paragraph = std::make_shared<store::Paragraph>(marked);
    }
    for (auto& child : node.children)
        child = withEveryLetterMarked(*child);
    return std::make_shared<store::TextNode>(node);
}

// A server that has forgotten to name a file must not wait for ever.
TEST(StepsWithoutDisplay, FailWhereTheyWouldAsk) {
    // There is no robot here, so a dialog would find nobody to answer it and the run would never
    // end.
    WorkflowRig rig;
    const auto run = [&](LONG kind) {
        EXPECT_EQ(rig.handler->SelectStep(kind, nullptr, nullptr), S_OK);
        EXPECT_EQ(rig.handler->Execute(EXECUTE), S_OK);
        // The run moves on with the messages of this thread, so they are dispatched until it is no
        // longer running. The state is looked at before GetMessageW, which would otherwise wait
        // for a message that need not come.
        for (MSG message; rig.state() == RUN_RUNNING && GetMessageW(&message, nullptr, 0, 0);)
            DispatchMessageW(&message);
        return ErrorsOf(*rig.handler);
    };
    for (const LONG kind : {STEP_LOAD, STEP_OPEN})
        EXPECT_NE(run(kind), u"");
    rig.addPage(u"one");
    EXPECT_EQ(run(STEP_RECOGNIZE), u"");
    for (const LONG kind : {STEP_SAVE, STEP_EXPORT})
        EXPECT_NE(run(kind), u"");
    // Once the document has a file, saving needs no name. After that file has been overwritten by
    // somebody else, the step would have to ask again, so it fails and leaves their text alone.
    ASSERT_EQ(saveDocument(*rig.model, rig.folder.file(u"a.kwy")), S_OK);
    EXPECT_EQ(run(STEP_SAVE), u"");
    rig.write(u"a.kwy", "theirs");
    EXPECT_NE(run(STEP_SAVE), u"");
    EXPECT_EQ(rig.read(u"a.kwy"), "theirs");
}

} // namespace

TEST_F(Steps, WhatIsIncompleteIsReported) {
    // Runs one step to its end and gives its result together with whether an error text exists. On
    // the way it checks that EndedWell agrees with the result. `choose` comes after the selection
    // and before the run, where a host makes its settings.
    const auto outcome = [&](
                             LONG kind, const std::function<void()>& choose = [] {}) {
        select(kind);
        choose();
        const HRESULT result = handler->Execute(EXECUTE_AND_WAIT);
        EXPECT_EQ(EndedWell(*handler), result == S_OK);
        return std::pair(result, !ErrorsOf(*handler).empty());
    };
    EXPECT_FALSE(EndedWell(*handler)) << "nothing has run";
    EXPECT_EQ(outcome(STEP_RECOGNIZE), std::pair(E_FAIL, true)) << "there is no page";
    addPage(u"Harbour");
    // No page has a bookmark, so the choice is empty. That is a success without any text, unlike
    // the document without pages above.
    EXPECT_EQ(outcome(STEP_RECOGNIZE, [&] { handler->SelectPages(PS_BOOKMARKED, 0); }),
              std::pair(S_OK, false));
    EXPECT_EQ(outcome(STEP_PROOFREAD), std::pair(E_FAIL, true)) << "nobody is there to take the turn";
    // Only English data is there while this object lives. German is asked for besides, so the step
    // must not end with S_OK and has to say why.
    const RecognitionData english{"eng"};
    KernelSetLanguages(model->data.settingsId, {LANGUAGE_ENGLISH, LANGUAGE_GERMAN});
    const auto [result, isNamed] = outcome(STEP_RECOGNIZE);
    EXPECT_NE(result, S_OK);
    EXPECT_TRUE(isNamed) << "German was asked for";
}

TEST_F(Steps, BadFilesAreNamedAndTheOthersOpen) {
    // The run takes the window for its message boxes from the property store, where the host
    // leaves it as a LONG.
    const HWND owner = CreateWindowExW(0, u"Static", u"", WS_POPUP | WS_VISIBLE, 0, 0, 600, 400, nullptr,
                                       nullptr, nullptr, nullptr);
    CComPtr<IPropertyStore> properties;
    model->root->GetPropertyStore(&properties);
    properties->AddLong(PROP_APPWINDOW, LONG(reinterpret_cast<intptr_t>(owner)));
    select(STEP_LOAD);
    setInput(
        {picture(u"a.png"), write(u"bad.png", "no picture"), folder.file(u"gone.png"), picture(u"b.png")});
    // 0xFFFF is the item with the text of the box. Both bad files share one box, each on its own
    // line and in the order of the input.
    robot.next(Robot::MessageBox, [&](Seen box) {
        const std::u16string text = box.item(0xFFFF).text();
        EXPECT_TRUE(text.starts_with(u"bad.png: "));
        EXPECT_NE(text.find(u"\ngone.png: "), text.npos);
        robot.key(VK_RETURN);
    });
    run();
    EXPECT_EQ(model->data.count(), 2);
    EXPECT_EQ(reported(WFSEVERITY_ERROR), u"bad.png;gone.png;");

    // Only the first page gets a text, so the export has one page to write and one to leave out.
    model->setText(*model->data.at(0), PageDraft({5000, 2000}).finish(), 0);
    select(STEP_EXPORT);
    handler->SetOutput(CComBSTR(folder.file(u"a.txt").c_str()), nullptr);
    robot.next(Robot::MessageBox, [&](Seen box) {
        EXPECT_EQ(box.item(0xFFFF).text(), u"Page 2: The page is not recognized and was left out.");
        robot.key(VK_RETURN);
    });
    run();
    DestroyWindow(owner);
}

TEST_F(Steps, ReplacingWaitsForAPageAndIsOneUndoStep) {
    addPage(u"old");
    // This is a copy of the list with references to the pages themselves. Comparing it later shows
    // that the very same page is there, not one that merely looks like it.
    const store::PageList before = model->data.pages;
    select(STEP_LOAD);
    handler->SetMode(MODE_REPLACEDOCUMENT);
    setInput({folder.file(u"gone.png")});
    // The file does not exist, so no new page comes. The old one may go only when there is
    // something to take its place.
    EXPECT_EQ(handler->Execute(EXECUTE_AND_WAIT), E_FAIL);
    EXPECT_EQ(model->data.pages, before);

    // The step stays selected, but its mode has to be given for each run.
    handler->SetMode(MODE_REPLACEDOCUMENT);
    setInput({picture(u"a.png"), picture(u"b.png")});
    run();
    EXPECT_EQ(model->data.count(), 2);
    // A single undo takes both new pages away and brings the old one back; more than one step
    // would leave a mixture here.
    model->undo();
    EXPECT_EQ(model->data.pages, before);

    handler->SetMode(MODE_SELECTLOADED); // the former mode was for one run
    setInput({picture(u"a.png")});
    run();
    // The undo left one page, and without the mode of replacing, a.png is added behind it. Only
    // the loaded page is selected.
    ASSERT_EQ(model->data.count(), 2);
    EXPECT_EQ(model->selected(), store::PageList{model->data.at(1)});
}

TEST_F(Steps, CancellingTheFileDialogCancelsTheRun) {
    select(STEP_LOAD_RECOGNIZE_EXPORT);
    robot.next(Robot::File, [&] { robot.key(VK_ESCAPE); });
    run();
    // To cancel is a choice and no failure: the run has its own state for it and reports nothing
    // of any severity.
    EXPECT_EQ(state(), RUN_CANCELLED);
    EXPECT_EQ(reported(WFSEVERITY_ALL), u"");
}

TEST_F(Steps, ExportAsksWhereAndFollowsTheTypedExtension) {
    addPage(u"Letter");
    select(STEP_RECOGNIZE_EXPORT);
    answerFileDialog(robot, folder.file(u"out.rtf"));
    run();
    // No converter is named, so the extension typed in the dialog decides on the format: the file
    // begins as rich text.
    EXPECT_TRUE(read(u"out.rtf").starts_with("{\\rtf1"));
    EXPECT_TRUE(model->data.at(0)->state & PS_SAVED);

    addPage(u"Not read");
    select(STEP_EXPORT);
    // Two things go wrong at once and both are reported: the second page has no text yet, and the
    // folder of the file does not exist.
    handler->SetOutput(CComBSTR(folder.file(u"no/such/folder.txt").c_str()), nullptr);
    EXPECT_TRUE(FAILED(handler->Execute(EXECUTE_AND_WAIT)));
    EXPECT_EQ(reported(WFSEVERITY_ERROR | WFSEVERITY_WARNING), u"Page 2;folder.txt;");
}

// The second of two steps: nothing else in that bar reads the pages.
TEST_F(Steps, ConvertingReadsThePagesFirst) {
    addPage(u"Letter");
    select(STEP_CONVERT);
    handler->SetOutput(CComBSTR(folder.file(u"out.txt").c_str()), nullptr);
    EXPECT_EQ(handler->Execute(EXECUTE_AND_WAIT), S_OK);
    EXPECT_NE(read(u"out.txt").find("Letter"), std::string::npos);
}

TEST_F(Steps, TheConverterHoldsForOneRun) {
    addPage(u"Letter");
    select(STEP_RECOGNIZE);
    ASSERT_EQ(handler->Execute(EXECUTE_AND_WAIT), S_OK);
    // The first run may fail, as it must be able to with an unknown converter, so its result is
    // not looked at. What counts is the second one: without a converter of its own it writes plain
    // text by the extension and neither keeps the former converter nor fails because of it.
    for (const LPCWSTR converter : {HM::CONVERTER_RTF, LPCWSTR(u"no such converter")}) {
        select(STEP_EXPORT);
        handler->SetOutput(CComBSTR(folder.file(u"first").c_str()), CComBSTR(converter));
        handler->Execute(EXECUTE_AND_WAIT);
        select(STEP_EXPORT);
        handler->SetOutput(CComBSTR(folder.file(u"out.txt").c_str()), nullptr);
        EXPECT_EQ(handler->Execute(EXECUTE_AND_WAIT), S_OK);
        EXPECT_NE(read(u"out.txt").find("Letter"), std::string::npos);
        EXPECT_FALSE(read(u"out.txt").starts_with("{\\rtf"));
    }
}

TEST_F(Steps, AWorkflowFileCannotReplaceAFileOfAnotherKind) {
    addPage(u"Letter");
    // In a workflow an unindented line is a step and an indented one a parameter of the step above
    // it. The name `.profile` has no extension that fits a text, so one is added and the existing
    // file stays as it was.
    load("recognise\nexport\n  sxpFileName=" + platform::toUtf8(write(u".profile", "mine")) + "\n");
    run();
    EXPECT_EQ(read(u".profile"), "mine");
    EXPECT_NE(read(u".profile.txt").find("Letter"), std::string::npos);
}

// A workflow runs every day, with other documents. It replaces only its own last text for the same document.
TEST_F(Steps, AFixedFileReplacesNothingElse) {
    addPage(u"Letter");
    // `write` makes the foreign file and gives back its path, so the workflow meets a name that is
    // already taken.
    load("recognise\nexport\n  sxpFileName=" + platform::toUtf8(write(u"out.txt", "mine")) + "\n");
    // The first round moves aside to "out (2).txt". The second one finds its own unchanged text
    // there and replaces it, so no "out (3).txt" appears; `read` gives an empty text for a file
    // that does not exist. The other name is told as a text but not as a warning.
    for (int round = 0; round < 2; ++round) {
        run();
        EXPECT_EQ(read(u"out.txt"), "mine");
        EXPECT_EQ(read(u"out (2).txt"), "Letter");
        EXPECT_EQ(read(u"out (3).txt"), "");
        EXPECT_TRUE(ErrorsOf(*handler).starts_with(u"out (2).txt: ")) << "nobody would look there";
        EXPECT_EQ(reported(WFSEVERITY_WARNING), u"") << "nothing is missing";
    }
    // The file is no longer what the workflow wrote, so it now counts as somebody else's and the
    // next number is taken.
    write(u"out (2).txt", "corrected by hand");
    run();
    EXPECT_EQ(read(u"out (2).txt"), "corrected by hand");
    EXPECT_EQ(read(u"out (3).txt"), "Letter");

    // The host's own choice is obeyed.
    handler->SetOutput(CComBSTR(folder.file(u"out.txt").c_str()), nullptr);
    run();
    EXPECT_EQ(read(u"out.txt"), "Letter");
    EXPECT_EQ(reported(WFSEVERITY_WARNING), u"");
}

TEST_F(Steps, AFixedFileIsReplacedOnlyByATextThatLacksNoneOfItsPages) {
    // `first` is what out.txt holds after both runs, and `second` what `file` holds. Where the new
    // text contains all pages of the old one, `file` is out.txt itself and the two are the same.
    // Where a page is lacking, as after the removal of "one", out.txt keeps "one" and "two", and
    // the new text goes to "out (2).txt".
    const struct {
        const char* name;
        std::function<void(WorkflowRig& rig)> between;
        std::u16string file; // that the second run writes
        std::string first, second;
    } cases[] = {
        {"again", [](WorkflowRig&) {}, u"out.txt", "one\r\ntwo", "one\r\ntwo"},
        {"more", [](WorkflowRig& rig) { rig.addPage(u"three"); }, u"out.txt", "one\r\ntwo\r\nthree",
         "one\r\ntwo\r\nthree"},
        {"another batch", [](WorkflowRig& rig) { rig.addPage(u"three"), rig.handler->SetPage(2); },
         u"out (2).txt", "one\r\ntwo", "three"},
        {"fewer", [](WorkflowRig& rig) { rig.model->remove({rig.model->data.at(0)}); }, u"out (2).txt",
         "one\r\ntwo", "two"},
        {"undone", [](WorkflowRig& rig) { rig.model->remove({rig.model->data.at(0)}), rig.model->undo(); },
         u"out.txt", "one\r\ntwo", "one\r\ntwo"},
        {"another name",
         [](WorkflowRig& rig) {
             // The loaded workflow is rewritten on disk and not loaded again, yet the next run has
             // to follow its new contents.
             rig.write(u"steps.xwf", "workflow 1\nexport\n  sxpFileName=" +
                                         platform::toUtf8(rig.folder.file(u"new.txt")) + "\n");
         },
         u"new.txt", "one\r\ntwo", "one\r\ntwo"},
        {"a step more",
         [](WorkflowRig& rig) {
             // The added step moves the export from the second place to the third. It must still
             // know out.txt as its own file.
             rig.write(u"steps.xwf", "workflow 1\npreprocess\nrecognise\nexport\n  sxpFileName=" +
                                         platform::toUtf8(rig.folder.file(u"out.txt")) + "\n");
         },
         u"out.txt", "one\r\ntwo", "one\r\ntwo"},
    };
    for (const auto& [name, between, file, first, second] : cases) {
        SCOPED_TRACE(name);
        // This rig hides the one of the fixture: each case needs its own folder and document, or
        // the files of the case before would already take the names.
        WorkflowRig rig;
        rig.addPage(u"one");
        rig.addPage(u"two");
        rig.load("recognise\nexport\n  sxpFileName=" + platform::toUtf8(rig.folder.file(u"out.txt")) + "\n");
        EXPECT_EQ(rig.handler->Execute(EXECUTE_AND_WAIT), S_OK);
        between(rig);
        EXPECT_EQ(rig.handler->Execute(EXECUTE_AND_WAIT), S_OK) << "another name is no failure";
        EXPECT_EQ(rig.read(u"out.txt"), first);
        EXPECT_EQ(rig.read(file), second);
    }
}

TEST_F(Steps, TwoStepsWithTheSameFileKeepBothTexts) {
    addPage(u"one");
    // Both steps belong to one workflow and one document, so the file has to be remembered for
    // each step. Otherwise the second export would replace the text of the first. In the second
    // round each finds its own file again, and no third one appears.
    const std::string step = "export\n  sxpFileName=" + platform::toUtf8(folder.file(u"out.txt")) + "\n";
    load("recognise\n" + step + step);
    for (int round = 0; round < 2; ++round) {
        run();
        EXPECT_EQ(read(u"out.txt"), "one");
        EXPECT_EQ(read(u"out (2).txt"), "one");
        EXPECT_EQ(read(u"out (3).txt"), "");
    }
}

TEST_F(Steps, AWorkflowThatNamesNoWholePathWritesNothing) {
    addPage(u"one");
    // The first two paths are relative and would depend on the current folder; the last two name a
    // folder and not a file. All four are refused before anything is written, and the message
    // quotes the path as it was given.
    for (const std::u16string& path : {std::u16string(u"letters.txt"), std::u16string(u"sub/letters"),
                                       folder.file(u""), folder.file(u"..")})
        for (const std::string step : {"recognise\nexport\n", "save\n"}) {
            // The parameter stands after the last step and so belongs to the export or the save.
            load(step + "  sxpFileName=" + platform::toUtf8(path) + "\n");
            EXPECT_EQ(handler->Execute(EXECUTE_AND_WAIT), E_INVALIDARG);
            EXPECT_NE(ErrorsOf(*handler).find(u'"' + path + u'"'), std::u16string::npos);
        }
}

TEST_F(Steps, AFixedDocumentFileStaysTheDocuments) {
    addPage(u"one");
    // The foreign file is made once, before the rounds. Both rounds have to leave it alone.
    const std::string step = "save\n  sxpFileName=" + platform::toUtf8(write(u"out.kwy", "mine")) + "\n";
    for (int round = 0; round < 2; ++round) {
        load(step);
        run();
        EXPECT_EQ(read(u"out.kwy"), "mine");
        EXPECT_EQ(model->data.file, folder.file(u"out (2).kwy"));
        EXPECT_TRUE(ErrorsOf(*handler).starts_with(u"out (2).kwy: "));
        // Unlike an exported text, the document's file stays its own when the person changes the
        // document and saves it there. The second round therefore writes to "out (2).kwy" again
        // and takes no new number.
        model->setNote(*model->data.at(0), u"changed by hand");
        ASSERT_EQ(saveDocument(*model, model->data.file), S_OK);
    }
    addPage(u"two");
    // The file on disk still holds the removed page. This is no reason to move aside, since the
    // page was taken out of this very document.
    model->remove({model->data.at(0)});
    run();
    EXPECT_EQ(read(u"out (3).kwy"), "") << "the person has removed that page";

    write(u"steps.xwf",
          "workflow 1\nsave\n  sxpFileName=" + platform::toUtf8(folder.file(u"new.kwy")) + "\n");
    run();
    EXPECT_EQ(model->data.file, folder.file(u"new.kwy"));

    // Another document in its place.
    write(u"other.kwy", read(u"out (2).kwy"));
    // The contents are the same as before, but the window now holds a document from another file.
    // The file new.kwy was written for the former one, so the workflow moves on to "new (2).kwy".
    ASSERT_EQ(openDocument(*model, folder.file(u"other.kwy")), S_OK);
    run();
    EXPECT_EQ(model->data.file, folder.file(u"new (2).kwy"));
}

// The next batch in the same window must not replace the last one's file.
TEST_F(Steps, OtherPagesLeaveTheDocumentsFileAlone) {
    const auto loadPicture = [](WorkflowRig& rig, LONG mode) {
        rig.handler->SelectStep(STEP_LOAD, nullptr, nullptr);
        rig.handler->SetMode(mode);
        rig.setInput({rig.picture(u"a.png")});
        EXPECT_EQ(rig.handler->Execute(EXECUTE_AND_WAIT), S_OK);
    };
    // The list is copied, because removing changes the very list that would be handed over.
    const auto empty = [](WorkflowRig& rig) { rig.model->remove(store::PageList(rig.model->data.pages)); };
    const struct {
        const char* name;
        std::function<void(WorkflowRig& rig)> exchange;
    } cases[] = {
        {"loaded in their place", [&](WorkflowRig& rig) { loadPicture(rig, MODE_REPLACEDOCUMENT); }},
        {"loaded after them", [&](WorkflowRig& rig) { empty(rig), loadPicture(rig, 0); }},
        {"from another document",
         [&](WorkflowRig& rig) {
             empty(rig);
             // The second document lives in the same application, so its page can be moved over
             // directly, without a file in between.
             WorkflowRig other(rig.application, CreateHostDocument(rig.application));
             other.addPage(u"two");
             other.model->transfer({other.model->data.at(0)}, *rig.model, 0, true);
         }},
    };
    for (const auto& [name, exchange] : cases) {
        SCOPED_TRACE(name);
        WorkflowRig rig;
        // This is a reference: the file and the title looked at below are those of the moment,
        // after each save, undo or redo.
        const store::Document& data = rig.model->data;
        const std::u16string first = rig.folder.file(u"out.kwy"), second = rig.folder.file(u"out (2).kwy");
        const auto save = [&] {
            rig.load("save\n  sxpFileName=" + platform::toUtf8(first) + "\n");
            EXPECT_EQ(rig.handler->Execute(EXECUTE_AND_WAIT), S_OK);
        };
        // Saving names the document after its file. The title given here has to come back when the
        // document loses that file.
        rig.document->put_Title(CComBSTR(u"Document 1"));
        rig.addPage(u"one");
        const store::PageRef page = data.at(0);
        save();
        const std::string former = rig.read(u"out.kwy");

        // A replacement that brings no page changes nothing, so the document must still be tied to
        // its file afterwards.
        rig.handler->SelectStep(STEP_LOAD, nullptr, nullptr);
        rig.handler->SetMode(MODE_REPLACEDOCUMENT);
        rig.setInput({u"/missing.png"});
        EXPECT_NE(rig.handler->Execute(EXECUTE_AND_WAIT), S_OK);
        EXPECT_EQ(data.file, first) << "nothing has taken its place";

        exchange(rig);
        // With all its former pages gone, the document has no file any more. The next save meets
        // "out.kwy" as a foreign file and takes the next name.
        EXPECT_EQ(data.file, u"");
        EXPECT_EQ(data.title, u"Document 1");
        save();
        EXPECT_EQ(data.file, second);
        // The former batch is compared byte for byte. EXPECT_TRUE keeps a failure from printing
        // both files.
        EXPECT_TRUE(rig.read(u"out.kwy") == former);

        // The cases need different numbers of undo steps, so it goes on until the first page
        // belongs to a document again. File and title are part of what is undone.
        while (!page->document && rig.model->undo())
            ;
        EXPECT_EQ(data.file, first) << "its pages are back";
        EXPECT_EQ(data.title, u"out");
        // Redoing everything leads forward again to the second batch and so to the second file.
        while (rig.model->redo())
            ;
        EXPECT_EQ(data.file, second);
    }
}

TEST_F(Steps, AFileThatAnotherProgramChangedIsReplacedOnlyOnRequest) {
    addPage(u"one");
    const CComBSTR path(folder.file(u"a.kwy").c_str());
    // The path is set for each run, and the caller chooses the way: with EXECUTE_AND_WAIT nobody
    // can be asked, with EXECUTE a box may come.
    const auto save = [&](LONG wait) {
        select(STEP_SAVE);
        handler->SetOutput(path, nullptr);
        return handler->Execute(wait);
    };
    ASSERT_EQ(save(EXECUTE_AND_WAIT), S_OK);
    // Each round begins with an a.kwy that the document has just written. Their change then makes
    // the page unsaved, although nothing in the document was touched.
    for (const int answer : {IDCANCEL, IDNO, IDYES}) {
        EXPECT_FALSE(HasUnsavedChanges(document));
        write(u"a.kwy", "theirs");
        EXPECT_TRUE(HasUnsavedChanges(document)) << "closing would lose the page";
        EXPECT_EQ(save(EXECUTE_AND_WAIT), HM_E_CHANGED) << "there is nobody to ask";
        robot.next(Robot::MessageBox, [&](Seen box) {
            EXPECT_NE(box.item(0xFFFF).text().find(u"a.kwy"), std::u16string::npos);
            // No leads to a file dialog that opens within the click below, so its answer has to be
            // prepared first.
            if (answer == IDNO)
                answerFileDialog(robot, folder.file(u"b.kwy"));
            robot.click(box.item(answer));
        });
        save(EXECUTE);
        // The box waits until nobody types. If it came at once, this key would press its Yes
        // button and their file would be lost; 2000 milliseconds are enough for the pause and the
        // box.
        robot.key('Y'); // is meant for the text, and no answer
        robot.pass(2000);
        EXPECT_EQ(read(u"a.kwy") == "theirs", answer != IDYES);
        EXPECT_EQ(model->data.file, folder.file(answer == IDNO ? u"b.kwy" : u"a.kwy"));
        // Saving elsewhere and deleting a.kwy clears the way for the next round, whatever the
        // answer was. The save that follows makes a.kwy the document's file again.
        ASSERT_EQ(saveDocument(*model, folder.file(u"c.kwy")), S_OK);
        DeleteFileW(path);
        ASSERT_EQ(save(EXECUTE_AND_WAIT), S_OK); // a vanished file is no obstacle
    }
}

TEST_F(Steps, PagesAreUnsavedOnceTheirFileNoLongerHoldsThem) {
    namespace fs = std::filesystem;
    using namespace std::chrono_literals;
    const fs::path file = platform::nativePath(folder.file(u"a.kwy")),
                   other = platform::nativePath(folder.file(u"b.kwy"));
    // `isUnsaved` tells whether closing would now lose a page, and `savedAgain` what a save to the
    // same path gives. They differ for the renamed file: its page is held nowhere the document
    // knows of, but the free path can be written without asking.
    const struct {
        const char* name;
        std::function<void()> happens;
        bool isUnsaved;
        HRESULT savedAgain;
    } cases[] = {
        {"touched", [&] { fs::last_write_time(file, fs::file_time_type::clock::now() - 1h); }, false, S_OK},
        {"copied back",
         [&] {
             // The copy is another file with another time and the same bytes, so the contents
             // decide. By default fs::copy fails when the target exists: this case must come
             // before the one that renames, which leaves `other` behind.
             fs::copy(file, other);
             fs::remove(file);
             std::this_thread::sleep_for(10ms); // the clock of some file systems is coarse
             fs::copy(other, file);
         },
         false, S_OK},
        {"renamed", [&] { fs::rename(file, other); }, true, S_OK},
        {"cut short", [&] { fs::resize_file(file, fs::file_size(file) - 1); }, true, HM_E_CHANGED},
        {"replaced by another document",
         [&] {
             // Another document is written over the file. It is a sound one, so being readable is
             // not enough: it has to hold this document's page.
             WorkflowRig theirs;
             theirs.addPage(u"two");
             EXPECT_EQ(saveDocument(*theirs.model, file.u16string()), S_OK);
         },
         true, HM_E_CHANGED},
    };
    addPage(u"one");
    for (const auto& [name, happens, isUnsaved, savedAgain] : cases) {
        SCOPED_TRACE(name);
        // The former case may have left a changed file here, and saving over it would be refused
        // with HM_E_CHANGED.
        fs::remove(file);
        ASSERT_EQ(saveDocument(*model, file.u16string()), S_OK);
        EXPECT_FALSE(HasUnsavedChanges(document));
        happens();
        EXPECT_EQ(HasUnsavedChanges(document), isUnsaved);
        EXPECT_EQ(saveDocument(*model, file.u16string()), savedAgain);
    }
    model->remove(store::PageList(model->data.pages));
    EXPECT_FALSE(HasUnsavedChanges(document)) << "no page could be lost";
}

TEST_F(Steps, ReportsWaitUntilNobodyTypes) {
    int reports = 0;
    // Nobody has typed since this moment, so the first report comes at once, within the call.
    const DWORD begun = GetTickCount();
    const auto report = [&] { whenTypingPauses(begun, [&] { ++reports; }); };
    report();
    EXPECT_EQ(reports, 1);
    robot.pass(100);
    robot.key('A');
    report();
    // The second key starts the wait anew: 1800 milliseconds after 'A' but only 900 after 'B'
    // there is still no report. After 200 more, 1100 since the last key, it comes. The pause
    // therefore lies between 900 and 1100 milliseconds.
    robot.pass(900);
    robot.key('B');
    robot.pass(900);
    EXPECT_EQ(reports, 1);
    robot.pass(200);
    EXPECT_EQ(reports, 2);
}

TEST_F(Steps, AProofreaderAndAFileDialogComeOnlyWhenNobodyTypes) {
    Editor::attachTo(model->root);
    addPage(u"Harbour");
    select(STEP_RECOGNIZE);
    run();
    // The steps count from 0: zones, proofreading, export. The first two are ended by a signal,
    // and the step after each opens something that would take the keyboard from the person.
    load("zone\nproofread\nexport\n");
    run();
    for (const LONG step : {0, 1}) {
        robot.key('A');
        EXPECT_EQ(handler->SignalStep(step, UTRES_PAGEDONE), S_OK);
        robot.pass(900);
        // A step that has not begun cannot be signalled. So E_FAIL shows that 900 milliseconds
        // after the key the next step is still waiting; the S_OK in the next round shows that 200
        // more were enough.
        EXPECT_EQ(handler->SignalStep(step + 1, UTRES_PAGEDONE), E_FAIL);
        // After proofreading comes the export, which asks for a file. The answer is prepared
        // before the time passes in which the dialog opens.
        if (step == 1)
            robot.next(Robot::File, [&] { robot.key(VK_ESCAPE); });
        robot.pass(200);
    }
    EXPECT_EQ(state(), RUN_STOPPED);
}

TEST_F(Steps, ScansComeInTheOrderOfTheirNumbers) {
    const auto loadedFrom = [&](const std::vector<std::u16string>& names) {
        // Each call begins with an empty document, so the names read below are only those of this
        // load.
        model->remove(store::PageList(model->data.pages));
        std::vector<std::u16string> files, loaded;
        for (const auto& name : names)
            files.push_back(picture(name));
        select(STEP_LOAD);
        setInput(files);
        run();
        for (const auto& page : model->data.pages)
            loaded.push_back(platform::fileName(page->sourceFile));
        return loaded;
    };
    using Names = std::vector<std::u16string>;
    // The first list is in the order of the alphabet, as a folder gives it, and is sorted by
    // number. The second follows no such order, so somebody has chosen it and it is kept.
    EXPECT_EQ(loadedFrom({u"1.png", u"10.png", u"2.png"}), (Names{u"1.png", u"2.png", u"10.png"}));
    EXPECT_EQ(loadedFrom({u"2.png", u"10.png", u"1.png"}), (Names{u"2.png", u"10.png", u"1.png"}))
        << "chosen";
}

TEST_F(Steps, APictureFromTheClipboardHasItAsItsSource) {
    const BITMAPINFOHEADER header{
        .biSize = sizeof header, .biWidth = 40, .biHeight = 30, .biPlanes = 1, .biBitCount = 24};
    // A row of 40 pixels takes 120 bytes, which is a multiple of 4, so the rows need no padding
    // and 40 * 30 * 3 bytes hold the whole picture, all white.
    std::vector<uint8_t> bitmap(sizeof header + 40 * 30 * 3, 0xFF);
    std::memcpy(bitmap.data(), &header, sizeof header);
    OpenClipboard(nullptr);
    EmptyClipboard();
    // After this call the memory belongs to the clipboard and must not be freed here.
    SetClipboardData(CF_DIB, platform::makeGlobal(bitmap));
    CloseClipboard();
    load("paste\n");
    run();
    ASSERT_EQ(model->data.count(), 1);
    EXPECT_EQ(model->data.at(0)->sourceFile, u"CLP0.TMP"); // the page list shows "Clipboard"
}

TEST_F(Steps, ADocumentIsSavedAndOpenedInPlaceOrBehind) {
    addPage(u"one");
    const CComBSTR path(folder.file(u"a.kwy").c_str());
    select(STEP_SAVE);
    handler->SetOutput(path, nullptr);
    EXPECT_EQ(handler->Execute(EXECUTE_AND_WAIT), S_OK);
    // Without a mode the page from the file is added behind the one that is there, which gives 2.
    // With replacing, the same file leaves only its own page.
    for (const auto& [mode, count] : {std::pair(0, 2), {MODE_REPLACEDOCUMENT, 1}}) {
        select(STEP_OPEN);
        handler->SetMode(mode);
        handler->SetInput(CComVariant(), CComVariant(path.m_str));
        EXPECT_EQ(handler->Execute(EXECUTE_AND_WAIT), S_OK);
        EXPECT_EQ(model->data.count(), count);
    }
}

TEST_F(Steps, APageThatIsReadAfterSavingIsNotSaved) {
    addPage(u"one");
    ASSERT_EQ(saveDocument(*model, folder.file(u"a.kwy")), S_OK);
    handler->SelectStep(STEP_RECOGNIZE, nullptr, nullptr);
    ASSERT_EQ(handler->Execute(EXECUTE_AND_WAIT), S_OK);
    // Both flags are masked and compared at once: the page has been read, and the mark of the save
    // before it is gone, since the file does not hold the text.
    EXPECT_EQ(model->data.at(0)->state & (PS_RECOGNISED | PS_SAVED), PS_RECOGNISED);
}

TEST_F(Steps, WhatIsChangedWhileTheFileIsWrittenStaysUnsaved) {
    addPage(u"one");
    addPage(u"two");
    // The constructor takes a snapshot of the document, `write` puts that into the file, and
    // `finish` marks the pages. The changes below fall between the first two, so the file does not
    // contain them.
    DocumentSaving saving(*model, folder.file(u"a.kwy"));
    model->setNote(*model->data.at(1), u"later");
    ZoneModel(model, model->data.at(1)).create({100, 100, 900, 900}, ZT_TEXT, false);
    saving.write();
    EXPECT_EQ(saving.finish(*model), S_OK);
    EXPECT_TRUE(model->data.modified);
    // Only the page that is still as in the snapshot counts as saved. If the second were marked
    // too, its note and zone would be lost without a question on closing.
    EXPECT_TRUE(model->data.at(0)->state & PS_SAVED);
    EXPECT_FALSE(model->data.at(1)->state & PS_SAVED);
    // Opening the file shows what was written: the second page has neither the note nor the zone.
    ASSERT_EQ(openDocument(*model, folder.file(u"a.kwy")), S_OK);
    EXPECT_TRUE(model->data.at(1)->note.empty() && model->data.at(1)->zones->order.empty());
}

TEST_F(Steps, AStopDuringWritingKeepsTheOldTextFileAndAnnouncesTheEnd) {
    addPage(u"one");
    select(STEP_RECOGNIZE);
    run();
    const auto log = EventLog::on(model->root);
    // The log calls this while the event is being sent, so the stop arrives when the writing has
    // begun and not before the step.
    log->during = [&](const std::string& event) {
        if (event == EN_EXPORTDOC_BEGIN || event == EN_BEGINSAVE)
            handler->Stop();
    };
    for (const auto& [kind, end] :
         {std::pair<LONG, const char*>(STEP_EXPORT, EN_EXPORTDOC_END), {STEP_SAVE, EN_ENDSAVE}}) {
        select(kind);
        handler->SetOutput(CComBSTR(write(u"out", "old").c_str()), nullptr);
        run();
        // Whoever has heard of the beginning must hear of the end as well, even when the run is
        // stopped.
        EXPECT_NE(log->take().find(end), std::string::npos);
        EXPECT_EQ(read(u"out") == "old", kind == STEP_EXPORT); // saving is carried through
    }
}

TEST_F(Steps, ScanningEmptiesTheFeeder) {
    const auto feeder = platform::make<Feeder>();
    feeder->sheet = picture(u"sheet.png");
    feeder->left = 3;
    SetScanners(application, feeder);
    select(STEP_SCAN);
    run();
    EXPECT_EQ(model->data.count(), 3);
    // The feeder noted the thread that called ScanSheet. It must be another one, because a scan
    // blocks its caller.
    EXPECT_NE(feeder->thread, GetCurrentThreadId()) << "the window would stand still";

    feeder->left = 3;
    // The jam comes when one sheet is left, so two more pages join the three from before. The
    // message counts the sheets of this run and names the third.
    feeder->jammed = 1;
    select(STEP_SCAN);
    run();
    EXPECT_EQ(model->data.count(), 5) << "the sheets before the jam stay";
    EXPECT_EQ(ErrorsOf(*handler), u"Sheet 3: The paper is jammed in the scanner.\n");
}

TEST_F(Steps, ASheetIsAPageBeforeTheNextOneIsTakenIn) {
    const auto feeder = platform::make<Feeder>();
    std::vector<int> pages;
    feeder->sheet = picture(u"sheet.png");
    feeder->left = 3;
    // The count is noted each time the next sheet is asked for. It is asked for three times: after
    // the third page the feeder is found empty, which ends the run without an error.
    feeder->takesNext = [&] { pages.push_back(model->data.count()); };
    SetScanners(application, feeder);
    select(STEP_SCAN);
    run();
    EXPECT_EQ(pages, (std::vector{1, 2, 3}));
    EXPECT_EQ(model->data.count(), 3);
    EXPECT_EQ(ErrorsOf(*handler), u"") << "the end of the stack is none";
}

TEST_F(Steps, ASheetThatIsScannedWhenTheProgramEndsIsAPage) {
    const auto feeder = platform::make<Feeder>();
    feeder->sheet = picture(u"sheet.png");
    feeder->left = 3;
    // The sheet comes only after Cancel, so the run is surely in the middle of a scan when the
    // program is about to end.
    feeder->isSlow = true;
    SetScanners(application, feeder);
    int pages = 0;
    // With 0 the sheet is there soon after the cancelling, and endScanning can wait for it. With
    // 100000 it has to give up within 60000 milliseconds, but the sheet still becomes a page if
    // the program lives long enough.
    for (const DWORD work : {0, 100000}) { // a session would not wait so long
        // Cancel has set this in the round before; without the reset the sheet would come at once
        // and no scan would be under way.
        feeder->cancelled = false;
        feeder->work = work;
        select(STEP_SCAN);
        EXPECT_EQ(handler->Execute(EXECUTE), S_OK);
        robot.pass(1000);
        EXPECT_EQ(model->data.count(), pages);
        const auto start = robot.time();
        EXPECT_TRUE(RunOf(document).run->endScanning()) << work;
        EXPECT_LT(robot.time() - start, 60000u);
        robot.pass(work); // as a host may go on all the same
        EXPECT_EQ(model->data.count(), ++pages);
        EXPECT_EQ(state(), RUN_IDLE);
    }
}

TEST_F(Steps, AfterAStopThePersonHearsOfASheetThatIsInNoPicture) {
    const auto feeder = platform::make<Feeder>();
    feeder->sheet = picture(u"sheet.png");
    SetScanners(application, feeder);
    for (const bool holdsSheet : {false, true}) {
        feeder->left = 1000;
        feeder->holdsSheet = holdsSheet;
        select(STEP_SCAN);
        EXPECT_EQ(handler->Execute(EXECUTE), S_OK);
        // The stop must fall into a running scan. One page shows that it has begun, and with 1000
        // sheets the stack does not run out before.
        for (const int before = model->data.count(); model->data.count() == before;)
            robot.idle(1);
        handler->Stop();
        robot.idle();
        robot.pass(100);
        EXPECT_EQ(state(), RUN_IDLE);
        // `reported` puts a semicolon after each name. The notice about a held sheet belongs to no
        // page and has an empty name, so two semicolons stand at the end.
        EXPECT_EQ(reported(WFSEVERITY_NOTICE).ends_with(u";;"), holdsSheet); // of the step as a whole
    }
}

TEST_F(Steps, TheOutputLinkCopiesTheText) {
    addPage(u"one");
    addPage(u"two");
    // The third argument puts another kind of output in the place of the file. So no dialog asks
    // for a name, and the pages arrive as one text with a line break between them.
    handler->SelectStep(STEP_RECOGNIZE_EXPORT, nullptr,
                        CComBSTR(platform::guidText(STEPTYPE_SaveToClipboard).c_str()));
    run();
    EXPECT_EQ(platform::clipboardText(nullptr), u"one\r\ntwo");
}

TEST_F(Steps, ProofreadingGoesPageByPageAndResumesAfterAStop) {
    addPage(u"one");
    addPage(u"two");
    load("recognise\nproofread\n");
    run();
    EXPECT_EQ(state(), RUN_FILE) << "passed over without an editor";

    Editor::attachTo(model->root);
    // This object follows the run from the moment it is activated, so it has to be there before
    // the run whose steps it is asked about.
    const auto progress = create<IQVWFState>(CLSID_QVSteps);
    progress->Activate(model->root.p);
    run();
    // Both start with the opposite of what is expected, so a call that fills in nothing does not
    // pass.
    BYTE active = FALSE, pending = TRUE;
    progress->IsStepActive(CLSID_QVUIA, IID_WFUIA_Proof, &active);
    EXPECT_TRUE(active);
    // Step 1 is the proofreading. PAGEDONE ends it for the current page only, and the run goes on
    // to the second.
    handler->SignalStep(1, UTRES_PAGEDONE);
    robot.idle();
    progress->QueryPage(0, &pending);
    EXPECT_FALSE(pending);
    handler->StopWorkflow(0);
    robot.idle();
    EXPECT_EQ(state(), RUN_STOPPED);
    // The stop keeps what was done: the first page is proofread and the second is not.
    EXPECT_TRUE(model->data.at(0)->state & PS_PROOFED);
    EXPECT_FALSE(model->data.at(1)->state & PS_PROOFED);

    run();
    EXPECT_EQ(reported(WFSEVERITY_ALL), u"") << "recognition isn't repeated";
    // DOCUMENTDONE ends the step for all pages that are left, so the second one is marked without
    // a signal of its own.
    handler->SignalStep(1, UTRES_DOCUMENTDONE);
    robot.idle();
    EXPECT_EQ(state(), RUN_FILE);
    EXPECT_TRUE(model->data.at(1)->state & PS_PROOFED);
}

TEST_F(Steps, RecognitionGivesWordsTheirLanguageAndCountsUnknownOnesAsSuspect) {
    const int sid = model->data.settingsId;
    // The word is in no English dictionary but in this one, so it is not counted. The one suspect
    // word is "harhour", and even its letters get the language of the page.
    KernelSetUserDictionary(sid, write(u"own.words", "Portmarsh\n").c_str(), nullptr);
    addPage(u"the harhour of Portmarsh");
    select(STEP_RECOGNIZE);
    run();
    const store::Page& page = *model->data.at(0);
    EXPECT_EQ(page.statistics[STAT_SUSPECTWORDS], 1);
    for (const LLELetter& letter : LLEGetLetters(*page.text))
        EXPECT_EQ(LLEFormatOf(letter.format).character.language, LANGUAGE_ENGLISH);
}

TEST_F(Steps, PagesOnWhichNoTextWasFoundAreNamedThoughNothingHasFailed) {
    for (int i = 0; i < 2; ++i) {
        PageDraft draft({5000, 4000});
        draft.picture({600, 600, 4400, 3000});
        std::shared_ptr<store::Picture> picture;
        KernelComposePage(*draft.finish(), 200, picture);
        // The picture was composed from a draft. Without the link to it, recognition has only the
        // pixels to go by, and these hold no text.
        picture->drawnFrom = nullptr; // as scanned
        model->insert(-1, {model->newPage(picture)});
    }
    select(STEP_RECOGNIZE);
    EXPECT_EQ(handler->Execute(EXECUTE_AND_WAIT), S_OK);
    // The step succeeds, so only this text tells the person. It names both pages in one sentence.
    EXPECT_NE(ErrorsOf(*handler).find(u"No text was found on pages 1 and 2."), std::u16string::npos);
}

// The next pages are read from snapshots while this one is.
TEST_F(Steps, WhatIsChangedDuringAStepCountsForItsLaterPages) {
    for (const LPCWSTR text : {u"one", u"two", u"three", u"four"})
        addPage(text);
    std::shared_ptr<store::Picture> other;
    PageDraft draft({5000, 2000});
    draft.text({300, 300, 4700, 1500}, u"changed");
    KernelComposePage(*draft.finish(), 100, other);

    const auto log = EventLog::on(model->root);
    bool isFirst = true;
    // The first such event falls into the reading of an early page. The name is tested before the
    // exchange, so other events do not use up `isFirst`, and the changes are made once only.
    log->during = [&](const std::string& event) {
        if (event != EN_WFA_OPE || !std::exchange(isFirst, false))
            return;
        // The only zone is now a strip at the foot, from 1600 to 2000, where there is no text. The
        // third page gets another picture. A snapshot taken before must be dropped for both, which
        // gives "one", nothing, "changed" and "four".
        ZoneModel(model, model->data.pages[1]).replaceAll({{.shape = RECT{0, 1600, 5000, 2000}}}, false);
        model->setPicture(*model->data.pages[2], other);
    };
    select(STEP_RECOGNIZE);
    run();
    std::u16string read;
    for (const store::PageRef& page : model->data.pages)
        for (const LLELetter& letter : LLEGetLetters(*page->text))
            read += letter.unit;
    EXPECT_EQ(read, u"onechangedfour") << "the zone of the second page has no text";
}

TEST_F(Steps, CorrectedTextIsReadAgainOnlyOnRequest) {
    addPage(u"corrected");
    addPage(u"seen"); // also as proofread
    select(STEP_RECOGNIZE);
    run();
    const auto& pages = model->data.pages;
    // A copy of the list keeps the loop below independent of changes to the document's own list.
    const store::PageList both = pages;
    model->setState(*pages[0], pages[0]->state | PS_MODIFIED);
    model->setState(*pages[1], pages[1]->state | PS_PROOFED);
    const std::vector before{pages[0]->text, pages[1]->text};
    // A new zone asks for another reading of both pages, although it lies in a corner and takes no
    // text away.
    for (const store::PageRef& page : both)
        ZoneModel(model, page).create({0, 0, 100, 100}, ZT_IGNORE, false);

    run();
    // Corrected text is worth more than a new reading, so it stays, with a warning, and the page
    // is marked as pending. Being proofread does not protect a page: the second gets a new text.
    EXPECT_EQ(pages[0]->text, before[0]);
    EXPECT_NE(pages[1]->text, before[1]);
    EXPECT_EQ(reported(WFSEVERITY_WARNING), u"Page 1;");
    EXPECT_TRUE(pages[0]->state & PS_PENDING);

    // With this parameter the person gives the corrections up, so nothing is left to warn of.
    handler->SetParam(CComBSTR(CString(SP_RECOGNISEAGAIN)), CComVariant(true), 0);
    run();
    EXPECT_NE(pages[0]->text, before[0]);
    EXPECT_EQ(reported(WFSEVERITY_WARNING), u"");
}

TEST_F(Steps, WhatIsTypedWhileThePagesAreReadAgainStays) {
    for (const LPCWSTR text : {u"one", u"two", u"three"})
        addPage(text);
    select(STEP_RECOGNIZE);
    run();
    // Opens the page in an editor of its own and deletes the first letter, the range from object 0
    // to object 1.
    const auto type = [&](int page) {
        LLEDocument editor;
        editor.Open(_LS_OBJID{model->data.id, 0});
        editor.OpenPage(page);
        editor.GetSelectionHandler()->SetRange(editor.GetSelectionHandler()->GetLLEObject(0),
                                               editor.GetSelectionHandler()->GetLLEObject(1));
        EXPECT_TRUE(editor.DoCommand(LLC_DELETE));
    };
    const auto log = EventLog::on(model->root);
    bool isFirst = true;
    log->during = [&](const std::string& event) {
        // The event comes while the first page is being read, and only the first one counts, or
        // each further event would delete another letter.
        if (event != EN_WFA_OBJPROG || !std::exchange(isFirst, false))
            return;
        type(0); // which is being read
        type(2); // which will be
    };
    handler->SetParam(CComBSTR(CString(SP_RECOGNISEAGAIN)), CComVariant(true), 0);
    run();
    std::u16string read;
    for (const store::PageRef& page : model->data.pages)
        for (const LLELetter& letter : LLEGetLetters(*page->text))
            read += letter.unit;
    // "one" and "three" have lost a letter and keep that state, while "two" was read again. The
    // request covers the corrections known at the start and not those made during the run, so both
    // pages are reported.
    EXPECT_EQ(read, u"netwohree");
    EXPECT_EQ(reported(WFSEVERITY_WARNING), u"Page 1;Page 3;");
}

TEST_F(Steps, APageWhoseReadingIsStoppedStaysAsItWas) {
    addPage(u"one");
    const auto log = EventLog::on(model->root);
    log->during = [&](const std::string& event) {
        // The stop comes in the middle of the only page. A reading that is not complete leaves
        // nothing behind, so the page has no text at all.
        if (event == EN_WFA_OBJPROG)
            handler->Stop();
    };
    select(STEP_RECOGNIZE);
    run();
    EXPECT_EQ(state(), RUN_IDLE);
    EXPECT_FALSE(model->data.at(0)->text);
}

TEST_F(Steps, RedactingRemovesTheMarkedTextAndThePagesFlag) {
    addPage(u"secret");
    select(STEP_RECOGNIZE);
    run();
    store::Page& page = *model->data.at(0);
    // The text is shared and is therefore copied before its letters are marked. The flag of the
    // page is set by hand, since the marks were not made through an editor.
    const auto marked = std::make_shared<store::PageText>(*page.text);
    marked->body = withEveryLetterMarked(*marked->body);
    page.text = marked;
    model->setState(page, page.state | PS_REDACTIONS);
    // Kept to show that the step puts a new picture in its place: redacting the text alone would
    // leave the words in the picture.
    const auto picture = page.picture;

    select(STEP_REDACT);
    handler->SetParam(CComBSTR(CString(SP_REDACTDOCUMENT)), CComVariant(true), 0);
    EXPECT_EQ(handler->Execute(EXECUTE_AND_WAIT), S_OK);
    EXPECT_EQ(LLEGetLetters(*page.text)[0].unit, LLE_REDACTED);
    EXPECT_NE(page.picture, picture);
    EXPECT_FALSE(page.state & PS_REDACTIONS);
}

TEST_F(Steps, AStepsOwnLanguagesHoldForItsRunAndMissingOnesAreNamed) {
    const RecognitionData data{"eng"};
    const auto languageOfFirstWord = [&] {
        return LLEFormatOf(LLEGetLetters(*model->data.at(0)->text)[0].format).character.language;
    };
    addPage(u"Hafen");
    // The parameter belongs to this step of the workflow and asks for German, while the document's
    // settings say English.
    load("recognise\n  arcLANG=1\n");
    run();
    // The words count as German even though only English data is there. The warning names the
    // package that would bring the German data.
    EXPECT_EQ(languageOfFirstWord(), LANGUAGE_GERMAN);
    const std::vector<WorkResult>& results = RunOf(document).workflow->results;
    const auto warning = std::ranges::find(results, WFSEVERITY_WARNING, &WorkResult::severity);
    ASSERT_NE(warning, results.end());
    EXPECT_NE(warning->message.find(u"tesseract-ocr-deu"), std::u16string::npos);

    // The step's language was not written into the document's settings, so the next run without it
    // reads English again.
    EXPECT_EQ(KernelLanguagesOf(model->data.settingsId), std::vector{int(LANGUAGE_ENGLISH)});
    // The page already has a text; without this parameter the second run would leave it as it is
    // and prove nothing.
    handler->SetParam(CComBSTR(u"srcReRec"), CComVariant(true), 0);
    select(STEP_RECOGNIZE);
    run();
    EXPECT_EQ(languageOfFirstWord(), LANGUAGE_ENGLISH);
    EXPECT_EQ(reported(WFSEVERITY_WARNING), u"");
}

TEST_F(Steps, DamagedWorkflowFilesAreRefused) {
    // Each text breaks one rule: steps=2 above a single step, a last line without its end, a
    // parameter ahead of any step, a value that is no number, an unknown parameter, a converter
    // that is not accepted, and a name without a step.
    for (const char* text : {"steps=2\nload\n", "load", "  sliADVANCED=1\nload\n", "load\n  sliADVANCED=x\n",
                             "load\n  other=1\n", "export\n  sxpConvName=shell\n", "name=Nothing\n"})
        EXPECT_EQ(handler->Load(CComBSTR(write(u"bad", std::string("workflow 1\n") + text).c_str()), 0),
                  E_FAIL)
            << text;
}

TEST_F(Steps, TheCollectionKeepsItsDocumentsUntilTheyAreClosed) {
    CComPtr<IDocuments> documents;
    CComPtr<IDispatch> added;
    application->GetDocuments(&documents);
    documents->Add(&added);
    // Only the address is kept, without a reference. After the release the collection alone holds
    // the document, and the same address shows that it did not make a new one.
    const IDispatch* const identity = added;
    added.Release();
    ASSERT_EQ(documents->get_Item(1, &added), S_OK);
    EXPECT_EQ(added.p, identity);

    VARIANT_BOOL active = VARIANT_TRUE;
    document->put_Active(VARIANT_TRUE);
    // Only one document is active at a time: activating the second must take the mark from the
    // first.
    CComQIPtr<IHDocument>(added)->put_Active(VARIANT_TRUE);
    document->get_Active(&active);
    EXPECT_EQ(active, VARIANT_FALSE);
    CComQIPtr<IHDocument>(added)->Close();
    EXPECT_EQ(documents->get_Item(1, &added), E_INVALIDARG);
}

TEST(BackgroundJobs, RunBesideTheCallerUntilTheyAreCancelled) {
    // goesOn takes the percentage and answers whether to continue, so the job runs until it is
    // cancelled.
    BackgroundJob job(
        [](const BackgroundJob::Progress& goesOn) {
            while (goesOn(7))
                Sleep(1);
        },
        [] {});
    job.waitAtMost(20);
    EXPECT_FALSE(job.isDone());
    // The cancelling must come before the wait without a limit, which would otherwise never
    // return. The job has reported 7 many times, but repeated values arrive only once.
    job.cancel();
    job.waitAtMost(INFINITE);
    EXPECT_EQ(job.takePercents(), std::vector{7});
}

TEST(ReadAhead, APlanTakesTheRoomOfSeveralScans) {
    // A4 has 34,799,360 pixels here and A0 139,489,119, about 4.008 times as many. The result is
    // still exactly four scans, so large pages are counted in whole scans.
    const size_t scan = ReadAhead::bytesFor(4960, 7016);   // A4 at 600 dpi
    EXPECT_EQ(ReadAhead::bytesFor(14043, 9933), 4 * scan); // A0 at 300 dpi
}
