// The scanner's settings and the small controls, from the sample's menu.
#include "sample/Tools.h"
#include "controls/scanner/ResourceIds.h"
#include "controls/workflow/bar/BarItems.h"
#include "editor/proofing/charmap/ResourceIds.h"
#include "platform/gdi/Surface.h"
#include "sample/KeptChoices.h"
#include "sample/Saving.h"
#include "sample/Settings.h"
#include "sample/UnsavedWork.h"
#include "tests/VirtualScanner.h"
#include "tests/sample/SampleRig.h"
#include "toolkit/framework/DocumentFiles.h"
#include "toolkit/framework/workflow/AssistantDialog.h"
#include "toolkit/host/ChosenScanner.h"
#include "toolkit/kernel/RecognitionSettings.h"
#include "toolkit/learn/TrainingSet.h"

#include <csignal>

#include <sys/resource.h>

namespace {

// The answers to menus and dialogs are queued with robot.next before the key or click that brings
// them up, so the order of the queued lines has to follow the order in which the windows appear.
struct Tools : SampleRig {
    // Opens the menu with Alt+O, clicks the line, lets the caller work in the dialog and confirms
    // with OK. `lines` is captured by reference, so the dialog has to come up before this returns.
    void inDialog(const std::u16string& line, const std::function<void(Seen dialog)>& lines) {
        robot.next(Robot::Menu, [=, this](Seen menu) { robot.click(menu.row(line)); });
        robot.next(Robot::Dialog, [&](Seen dialog) {
            lines(dialog);
            robot.click(dialog.item(IDOK));
        });
        robot.key('O', {VK_MENU});
        robot.idle();
    }

    // The page goes into the model before the window is created, and F5 then starts the
    // recognition. The caller's rig has to belong to the session's document, as the window shows
    // that one.
    void openRecognised(WorkflowRig& rig) {
        rig.addPage(u"Harbour");
        rig.model->goTo(0, true);
        open();
        robot.key(VK_F5);
        waitForTheRun();
    }
};

TEST_F(Tools, TheWorkflowBarScansAsTheSettingsWindowSays) {
    open();
    const Seen bar = pane(Place::WorkflowBar);
    robot.choose(bar.item(IDC_SOURCEBOX), u"Scan Color");
    inDialog(u"Scanner Settings...", [&](Seen sheet) {
        robot.choose(sheet.item(IDC_SPC_RESOLUTION), u"100 dpi");
        // Ctrl+Tab turns to another tab of the property sheet, where the colour mode is looked up.
        robot.key(VK_TAB, {VK_CONTROL});
        robot.choose(sheet.item(IDC_SPC_COLORMODE), u"Black and white");
        // The double click selects the number that stands there, so that 50 replaces it instead of
        // being added to its digits.
        robot.doubleClick(sheet.item(IDC_SPC_BOTTOM));
        robot.type(u"50");
    });
    // The source box was set to Scan Color above, so this text shows that the settings window
    // changes the bar's choice as well.
    EXPECT_EQ(bar.item(IDC_SOURCEBOX).text(), u"Scan Black and White");
    robot.click(bar.item(IDC_SOURCEBUTTON));
    robot.idle();
    waitForTheRun();
    const store::Picture& page = *StoreOf(session.document)->data.pages.at(0)->picture;
    // At 100 dpi, 827 pixels are 210 mm, the width of an A4 sheet. 585 pixels are about 148.5 mm,
    // half of its 297 mm, which is what the 50 typed as the bottom edge leaves.
    EXPECT_EQ(std::tuple(page.width(), page.height(), page.xDpi, page.depth()), std::tuple(827, 585, 100, 1));
}

TEST_F(Tools, AChosenScannerIsThereAtTheNextStart) {
    // The window has to exist before the test may be skipped, since TearDown runs after a skip too
    // and destroys it.
    open();
    if (!VirtualScanner::isInstalled())
        GTEST_SKIP();
    const VirtualScanner device;
    robot.next(Robot::Menu, [=, this](Seen menu) { robot.click(menu.row(u"Choose Scanner...")); });
    robot.next(Robot::Dialog, [&](Seen dialog) {
        robot.pass(100); // which it doesn't while they are looked for
        robot.click(dialog.item(100).row(u"frontend-tester"));
        robot.click(dialog.item(IDOK));
    });
    robot.key('O', {VK_MENU});
    robot.idle();
    // The checks below would say nothing about keeping a choice if no scanner had been chosen
    // here.
    ASSERT_TRUE(ScannerOf(session.application).device());

    KeepChoices(session.application);
    // A second application object plays the next start. It learns of the scanner only through what
    // KeepChoices stored and RestoreChoices reads.
    const CComPtr<IHApplication> next = CreateHostApplication();
    RestoreChoices(next);
    EXPECT_EQ(ScannerOf(next).device()->name, "test:0");
    LONG width = 0, height = 0;
    ScannerOf(next).GetMaxPaperSize(&width, &height);
    // 200 / 25.4 * 1200 = 9448.8, rounded to 9449, so the size comes in 1/1200 inch.
    EXPECT_EQ(width, 9449); // 200 mm
}

TEST_F(Tools, TheProgramClosesOnlyAfterARunThatEndedWell) {
    open();
    WorkflowRig rig(session.application, session.document);
    rig.addPage(u"Harbour");
    // Takes the quit message out of the queue, so that each call tells only of the run just made.
    const auto quits = [] {
        MSG message;
        return PeekMessageW(&message, nullptr, WM_QUIT, WM_QUIT, PM_REMOVE) != 0;
    };
    // Starts the workflow, asks for the program to close while the run is still open, then stops
    // the run or declares the document ready. Whether the program quits is read only once the run
    // is over.
    const auto runAndClose = [&](const std::string& name, const std::string& steps, bool stops) {
        startOnAllPages(
            rig.write(platform::fromUtf8(name) + u".xwf", "workflow 1\nname=" + name + "\n" + steps));
        run(Place::WorkflowBar, WBC_CMD_QUERYCLOSEAPP);
        run(Place::WorkflowBar, stops ? WBC_CMD_STOP : WBC_CMD_DOCUMENTREADY);
        waitForTheRun();
        return quits();
    };
    EXPECT_FALSE(runAndClose("Stopped", "zone\n", true));
    // The save into a folder that doesn't exist ends in a message box, which has to be closed
    // before the run can end.
    robot.next(Robot::MessageBox, [&](Seen box) { robot.click(box.item(IDOK)); });
    EXPECT_FALSE(runAndClose("Failing", "zone\nrecognise\nsave\n  sxpFileName=/no/such/folder.kwy\n", false));
    rig.model->data.modified = false;
    const std::u16string yesterday = rig.write(u"a.kwy", "from yesterday"); // so this one gets another name
    EXPECT_TRUE(
        runAndClose("Fine", "zone\nsave\n  sxpFileName=" + platform::toUtf8(yesterday) + "\n", false));
    EXPECT_NE(rig.read(u"a (2).kwy"), "");
}

TEST_F(Tools, TheKeyboardReachesMenusAndPanesFromAFloatingControl) {
    open();
    choose('W', u"Show Viewer");
    // The viewer must have become the active window. Otherwise the next keys would reach the main
    // window directly and prove nothing about the way from a floating control.
    ASSERT_NE(GetActiveWindow(), window->m_hWnd);
    choose('W', u"Two-Step Bar");
    EXPECT_EQ(window->bar.Mode(), WBC_MODE_1_23);
    robot.key(VK_F6);
    EXPECT_TRUE(window->IsChild(GetFocus()));
}

TEST_F(Tools, TheExportFormatHoldsForTheNextSession) {
    open();
    inDialog(u"Export Format...", [&](Seen dialog) { robot.key('R', {VK_MENU}); });
    // A new session has to read the format from where the dialog left it. The temporary lives
    // until the end of the full expression, so its string is copied in time.
    EXPECT_EQ(std::u16string(Session().ExportFormat()), HM::CONVERTER_RTF);
}

TEST_F(Tools, TheBarAndTheMenuBothSaveInTheExportFormat) {
    WorkflowRig rig(session.application, session.document);
    openRecognised(rig);
    inDialog(u"Export Format...", [&](Seen dialog) { robot.key('R', {VK_MENU}); });

    // The name is given without an extension. That bar.rtf and menu.rtf are found below shows that
    // the chosen format supplies it.
    answerFileDialog(robot, rig.folder.file(u"bar"));
    robot.click(pane(Place::WorkflowBar).item(IDC_TARGETBUTTON));
    robot.idle();
    waitForTheRun();
    answerFileDialog(robot, rig.folder.file(u"menu"));
    choose('F', u"Export Text...");
    waitForTheRun();
    EXPECT_TRUE(rig.read(u"bar.rtf").starts_with("{\\rtf"));
    EXPECT_TRUE(rig.read(u"menu.rtf").starts_with("{\\rtf"));
}

TEST_F(Tools, OnlyTheSelectedPagesAreReadAgainAndOnlyOnRequest) {
    WorkflowRig rig(session.application, session.document);
    openRecognised(rig);
    const store::Page& page = *rig.model->data.at(0);
    // Keeps what the first run produced. Comparing page.text with it later tells whether a run has
    // replaced the text.
    const auto first = page.text;
    ASSERT_TRUE(first);

    // Even with this parameter set, recognising all pages leaves the page's text alone. Only F5
    // replaces it, after its question is answered with OK.
    rig.handler->SetParam(CComBSTR(CString(HM::SP_RECOGNISEAGAIN)), CComVariant(true), 0);
    choose('P', u"Recognize All Pages");
    waitForTheRun();
    EXPECT_EQ(page.text, first);

    robot.next(Robot::MessageBox, [&](Seen box) { robot.click(box.item(IDOK)); });
    robot.key(VK_F5);
    waitForTheRun();
    EXPECT_NE(page.text, first);
}

TEST_F(Tools, TheMenuReadsAgainAlsoWhereTheBarHasNoButtonForIt) {
    WorkflowRig rig(session.application, session.document);
    openRecognised(rig);
    const store::Page& page = *rig.model->data.at(0);
    // Asks twice against the same first text: Cancel has to leave it, OK has to replace it. Cancel
    // comes first, since after OK the text would differ whatever Cancel did.
    const auto readAgain = [&] {
        const auto first = page.text;
        for (const int answer : {IDCANCEL, IDOK}) {
            robot.next(Robot::MessageBox, [&](Seen box) {
                EXPECT_TRUE(
                    box.child(u"Static", 1).text().starts_with(u"Page 1 has been recognized already."));
                robot.click(box.item(answer));
            });
            robot.key(VK_F5);
            waitForTheRun();
            EXPECT_EQ(page.text != first, answer == IDOK);
        }
    };
    // This workflow consists of loading only, so the bar offers no recognition step while it is
    // selected. The two-step mode below is the second such case.
    const std::u16string workflow = rig.write(u"mine.xwf", "workflow 1\nname=mine\nload\n");
    window->bar.FileWritten(RES_TYPE_WORKFLOW, workflow.c_str());
    control<IWbc>(Place::WorkflowBar)->SelectWorkflow(CComBSTR(workflow.c_str()));
    readAgain();
    window->bar.SetMode(WBC_MODE_1_23);
    readAgain();
}

TEST_F(Tools, TheTwoStepBarReplacesUnsavedPagesOnlyOnRequest) {
    WorkflowRig rig(session.application, session.document);
    openRecognised(rig);
    window->bar.SetMode(WBC_MODE_1_23);
    // Loads a picture from the bar and returns whether the old page is still there. That page came
    // from the rig without a source file, while a loaded one has its file's name.
    const auto load = [&](int answer) { // 0: to no question
        if (answer)
            robot.next(Robot::MessageBox, [=, this](Seen box) { robot.click(box.item(answer)); });
        // The dialogs are queued in the order they come: the question, the name to save under
        // after Yes, then the picture. Cancel ends it after the question, and load(0) queues the
        // picture alone.
        if (answer == IDYES)
            answerFileDialog(robot, rig.folder.file(u"harbour"));
        if (answer != IDCANCEL)
            answerFileDialog(robot, rig.picture(u"next.png"));
        robot.click(pane(Place::WorkflowBar).item(IDC_SOURCEBUTTON));
        robot.idle();
        waitForTheRun();
        return rig.model->data.at(0)->sourceFile.empty();
    };
    EXPECT_TRUE(load(IDCANCEL));
    EXPECT_FALSE(load(IDNO));
    // Brings the replaced page back, so that the next case starts from recognised pages again.
    rig.model->undo();
    store::Page& page = *rig.model->data.at(0);
    rig.model->setState(page, page.state | HM::PS_SAVED); // its text was exported
    EXPECT_FALSE(load(0));
    rig.model->undo();
    // Without the mark the page counts as unsaved again, and the question has to return for the
    // last case.
    rig.model->setState(page, page.state & ~HM::PS_SAVED);
    EXPECT_FALSE(load(IDYES));
    // Yes has to save the old pages before the new picture takes their place, so the file must
    // open and its page must still have its text.
    EXPECT_EQ(HM::openDocument(*rig.model, rig.folder.file(u"harbour.kwy")), S_OK);
    EXPECT_TRUE(rig.model->data.at(0)->text);
}

TEST_F(Tools, TheScannerTakesAFoldersPicturesInTheOrderOfTheirNumbers) {
    // Nothing here looks at the window, but TearDown destroys it and needs one to be there.
    open();
    const ScratchFolder folder;
    // The width carries the number, so the order can be read from the pictures. Sorted as plain
    // text, "scan 10.png" would come before "scan 2.png" and give 1, 10, 2.
    for (const int number : {1, 2, 10})
        platform::savePng(*platform::Surface::create(number, 5, platform::PixelFormat::Rgb24),
                          platform::nativePath(folder.file(platform::format(u"scan %d.png", {number}))));
    std::vector<int> widths;
    for (const auto& picture : PaperIn(folder.file(u"")))
        widths.push_back(picture->width());
    EXPECT_EQ(widths, (std::vector{1, 2, 10}));
}

// A base class, since the registry's file has to be open before the library is registered.
struct KeptSettings {
    // The variable has to be set before the settings are opened, so that they are kept in the
    // scratch folder and not among those of the user who runs the tests.
    KeptSettings() {
        setenv("XDG_CONFIG_HOME", platform::nativePath(home.file(u"")).c_str(), 1);
        OpenSettings();
    }
    // As a member of the first base it is made before the window and session of the rig and
    // destroyed after them, so the folder outlasts whatever they still write.
    ScratchFolder home;
};
struct ToolsWithSettings : KeptSettings, Tools {
    // All pages of the active document go into a new one.
    static void moveTo(Session& session, const std::u16string& title) {
        // Fetched first, because AddDocument makes the new document the session's active one.
        const auto from = StoreOf(session.document);
        session.AddDocument(title);
        // A copy of the list is handed over, since the transfer takes the pages out of the
        // original list while it works through them.
        from->transfer(store::PageList(from->data.pages), *StoreOf(session.document), -1, false);
    }
};

TEST_F(ToolsWithSettings, TheAssistantListsTheTemplatesBesideTheSettings) {
    using HM::AssistantDialog;
    open();
    ASSERT_TRUE(platform::replaceFile(home.file(u"lumeric/templates/Corner.zon"), {}));
    answerFileDialog(robot, home.file(u"Mine"));
    robot.next(Robot::Dialog, [&](Seen dialog) {
        robot.doubleClick(dialog.item(AssistantDialog::typeList).row(u"Zone Images"));
        // The template appears last in the list, under its file name without the extension.
        EXPECT_EQ(dialog.item(AssistantDialog::firstChoice).rows().back(), u"Corner");
        robot.click(dialog.item(IDCANCEL));
    });
    window->workflows.Create(*window);
}

TEST_F(ToolsWithSettings, TheChosenWorkflowIsStillChosenAtTheNextStart) {
    const std::u16string file = home.file(u"lumeric/workflows/Night.xwf");
    const auto shown = [&] { return pane(Place::WorkflowBar).item(IDC_WORKFLOWBOX).text(); };
    open();
    // The text has 11 + 5 + 10 = 26 characters. Giving the length keeps the literal's closing null
    // out of the file.
    ASSERT_TRUE(platform::replaceFile(file, std::as_bytes(std::span("workflow 1\nload\nrecognise\n", 26))));
    window->bar.FileWritten(RES_TYPE_WORKFLOW, file.c_str());
    control<IWbc>(Place::WorkflowBar)->SelectWorkflow(CComBSTR(file.c_str()));
    // The workflow's text has no name line, so the box shows the name of the file. Checked here
    // already, so that the last check can't pass on a choice that was never made.
    ASSERT_EQ(shown(), u"Night");
    window->DestroyWindow();
    session.NewDocument(); // which starts from the kept choices
    // Builds a new main window in place of the destroyed one; it has to find the choice by itself.
    open();
    EXPECT_EQ(shown(), u"Night");
}

TEST_F(ToolsWithSettings, WhatWasUnsavedWhenTheSessionEndedIsThereAgain) {
    const std::u16string names[] = {u"Log", u"Mail"};
    for (const std::u16string& name : names) {
        session.NewDocument(); // the first one stays empty, which is nothing to keep
        WorkflowRig rig(session.application, session.document);
        rig.addPage(u"Harbour");
        rig.model->setNote(*rig.model->data.at(0), u"unsaved");
        rig.model->data.title = name;
        rig.model->data.file = home.file(name + u".kwy");
    }
    KeepUnsavedWork(session);
    // Opened only for TearDown, which destroys the window.
    open();

    Session next;
    OpenUnsavedWork(next);
    next.NewDocument();
    const auto documents = next.Documents();
    // Log and Mail came back, and NewDocument added the third. The empty first document of the old
    // session isn't among them.
    ASSERT_EQ(documents.size(), 3u);
    for (int i = 0; i < 2; ++i) {
        const auto model = StoreOf(documents[size_t(i)]);
        const store::Document& document = model->data;
        ASSERT_EQ(document.count(), 1);
        EXPECT_EQ(document.at(0)->note, u"unsaved");
        // The title, the file and the mark of change return too, although the file itself was
        // never written.
        EXPECT_EQ(std::tuple(document.title, document.file, document.modified),
                  std::tuple(names[i], home.file(names[i] + u".kwy"), true));
        // The copy keeps the old page, and with it the picture for the new page, after the
        // document has let go of it.
        const store::PageList pages = document.pages;
        model->remove(pages);
        model->insert(-1, {model->newPage(pages[0]->picture)});
        // Once its pages have been replaced, a document loses its old title and takes a numbered
        // one: Document 2 for i = 0 and Document 3 for i = 1, which leaves 4 for the new one.
        EXPECT_EQ(document.title, platform::format(u"Document %d", {i + 2})) << "other pages";
    }
    EXPECT_EQ(StoreOf(documents[2])->data.title, u"Document 4");

    Session later; // it comes once
    OpenUnsavedWork(later);
    EXPECT_FALSE(later.HasPages());
}

// In programs of their own, which end without notice: what they had open is offered from then on.
TEST_F(ToolsWithSettings, WorkThatWasOpenWhenTheProgramCrashedIsOffered) {
    WorkflowRig rig(session.application, session.document);
    rig.addPage(u"Harbour");
    rig.model->data.title = u"Harbour";
    KeepUnsavedWork(session);
    open();
    std::vector<int> answers;
    // Runs in the child process of EXPECT_EXIT, so only what it leaves in the settings folder
    // reaches the next call. The order of the calls below therefore matters.
    const auto startAndCrash = [&](bool loggedOut = false) { // returns whether it had pages before and after
        Session next;
        OpenUnsavedWork(next);
        const bool cameBack = next.HasPages();
        for (const int answer : answers)
            robot.next(Robot::MessageBox, [=, this](Seen box) {
                EXPECT_NE(box.child(u"Static", 1).text().find(u"\"Harbour\""), std::u16string::npos);
                robot.click(box.item(answer));
            });
        AskAboutUnsavedWork(nullptr, next);
        if (loggedOut)
            KeepUnsavedWork(next);
        // _Exit runs no destructors, so the session ends as in a crash. The code is 3 for pages
        // before and after the question, 1 for pages only after it, 0 for none. A failed check in
        // the child gives -1, which matches none of these and so isn't lost.
        std::_Exit(testing::Test::HasFailure() ? -1 : 2 * cameBack + next.HasPages());
    };
    const auto expect = [&](std::vector<int> given, int outcome, const char* why) {
        answers = std::move(given);
        EXPECT_EXIT(startAndCrash(), testing::ExitedWithCode(outcome), "") << why;
    };
    // Work kept at a proper end returns without a question: 2 * 1 + 1 = 3.
    expect({}, 3, "the session had ended");
    // That child crashed, so now there are questions. The first No declines to open the work, the
    // second declines to delete it, and it is offered again in the next call.
    expect({IDNO, IDNO}, 0, "kept for later");
    expect({IDYES}, 1, "opened");
    answers = {IDYES};
    // Opens the work once more but keeps it properly before the end, which is why the next start
    // gets it back unasked.
    EXPECT_EXIT(startAndCrash(true), testing::ExitedWithCode(1), "");
    expect({}, 3, "the session had ended again");
    expect({IDNO, IDYES}, 0, "deleted");
    expect({}, 0, "nothing is left");
}

TEST_F(ToolsWithSettings, UnsavedWorkThatCameBackGoesOnceItIsSavedDroppedOrEmptied) {
    WorkflowRig rig(session.application, session.document);
    open();
    // Plays one start of the program: the work is opened, `act` deals with it, and the session
    // ends on return. Whether there were pages is noted before `act` can remove them.
    const auto comesBack = [&](const std::function<void(Session&)>& act) {
        Session next;
        OpenUnsavedWork(next);
        const bool hasPages = next.HasPages();
        act(next);
        return hasPages;
    };
    // Each way has to leave nothing behind for the following start, be it by saving, giving up,
    // emptying, closing or moving the pages to a document that is saved.
    const std::function<void(Session&)> ways[] = {
        [&](Session& next) { HM::saveDocument(*StoreOf(next.document), home.file(u"Harbour.kwy")); },
        [](Session& next) { GiveUp(nullptr, next.document); },
        [](Session& next) {
            const auto model = StoreOf(next.document);
            model->remove(store::PageList(model->data.pages));
            KeepUnsavedWork(next);
        },
        [](Session& next) {
            // Held here because NewDocument changes next.document, and the emptied one still has
            // to be closed.
            const CComPtr<IHDocument> emptied = next.document;
            StoreOf(emptied)->remove(store::PageList(StoreOf(emptied)->data.pages));
            next.NewDocument();
            emptied->Close(); // as the document view does when no file is chosen for it
            KeepUnsavedWork(next);
        },
        [&](Session& next) {
            moveTo(next, u"Other");
            EXPECT_EQ(HM::saveDocument(*StoreOf(next.document), home.file(u"Other.kwy")), S_OK);
            KeepUnsavedWork(next);
        }};
    for (const auto& decide : ways) {
        rig.addPage(u"Harbour");
        KeepUnsavedWork(session);
        EXPECT_TRUE(comesBack(decide));
        // A second start that does nothing itself shows whether the first one really settled the
        // matter.
        EXPECT_FALSE(comesBack([](Session&) {}));
    }
}

// The files may grow no longer, as on a full disk.
TEST_F(ToolsWithSettings, WhatAFullDiskCannotTakeIsNamedAtTheNextStartAndTheFormerStateIsWhole) {
    // Lowers only the soft limit. The hard one stays as it was, so a process without special
    // rights can raise the limit again afterwards.
    const auto limitFiles = [](rlim_t size) {
        rlimit limit;
        getrlimit(RLIMIT_FSIZE, &limit);
        limit.rlim_cur = std::min(size, limit.rlim_max);
        setrlimit(RLIMIT_FSIZE, &limit);
    };
    const struct {
        const WCHAR* lost;
        std::function<void(Session& next)> change;
    } cases[] = {
        {u"Harbour",
         [](Session& next) {
             const auto model = StoreOf(next.document);
             model->setNote(*model->data.at(0), u"Cover");
         }},
        {u"Other", [](Session& next) { moveTo(next, u"Other"); }},
    };
    WorkflowRig rig(session.application, session.document);
    rig.addPage(u"Harbour");
    rig.model->data.title = u"Harbour";
    open();
    for (const auto& each : cases) {
        KeepUnsavedWork(session);
        // By default this signal ends the process when a file grows past the limit. Ignored, it
        // lets the write fail with an error that the program can handle.
        const auto former = std::signal(SIGXFSZ, SIG_IGN);
        {
            Session next;
            OpenUnsavedWork(next);
            ASSERT_TRUE(next.HasPages());
            each.change(next);
            limitFiles(0);
            KeepUnsavedWork(next);
            // Lifted again before the session ends, so that only KeepUnsavedWork meets the full
            // disk.
            limitFiles(RLIM_INFINITY);
        }
        std::signal(SIGXFSZ, former);
        Session last;
        OpenUnsavedWork(last);
        ASSERT_TRUE(last.HasPages());
        // The page is back as it was kept before the change: without the note "Cover" in the first
        // case, and not lost with the new document in the second.
        EXPECT_EQ(StoreOf(last.document)->data.at(0)->note, u"");
        robot.next(Robot::MessageBox, [&](Seen box) {
            // The name follows the colon directly, so it is the only one listed.
            EXPECT_TRUE(box.child(u"Static", 1).text().ends_with(std::u16string(u":\n") + each.lost));
            robot.click(box.item(IDOK));
        });
        AskAboutUnsavedWork(nullptr, last);
        // Gives up what came back, so that the next case starts with only what it keeps itself.
        GiveUp(nullptr, last.document);
    }
}

TEST_F(ToolsWithSettings, ASavedDocumentWhoseFileHasGoneWhenTheSessionEndsIsThereAgain) {
    WorkflowRig rig(session.application, session.document);
    rig.addPage(u"Harbour");
    open();
    const std::u16string file = home.file(u"Harbour.kwy");
    ASSERT_EQ(HM::saveDocument(*rig.model, file), S_OK);
    const auto comesBack = [&] {
        KeepUnsavedWork(session);
        Session next;
        OpenUnsavedWork(next);
        return next.HasPages();
    };
    // The saved file holds all there is, so nothing is kept. Once the file is deleted, the session
    // has the only copy and must keep it.
    EXPECT_FALSE(comesBack());
    DeleteFileW(file.c_str());
    EXPECT_TRUE(comesBack());
}

TEST_F(ToolsWithSettings, ANoteThatIsBeingTypedWhenTheSessionEndsIsThereAgain) {
    WorkflowRig rig(session.application, session.document);
    rig.addPage(u"Harbour");
    open();
    // The field is still open when the work is kept, so the text has to be fetched from there and
    // not only from the model.
    typeNote(u"Cover");
    KeepUnsavedWork(session);

    Session next;
    OpenUnsavedWork(next);
    ASSERT_TRUE(next.HasPages());
    EXPECT_EQ(StoreOf(next.document)->data.at(0)->note, u"Cover");
}

TEST_F(ToolsWithSettings, UnsavedTrainingIsThereAgainAfterTheSessionEnded) {
    WorkflowRig rig(session.application, session.document);
    rig.addPage(u"Harbour");
    open();
    learn::currentSet().add(learn::Glyph({{POINT{1, 1}}}), u".", {300, 300});
    KeepUnsavedWork(session);

    Session next;
    OpenUnsavedWork(next);
    // The training is looked up through the settings of the document that came back, so the link
    // between the two has to be restored as well.
    const auto training =
        learn::TrainingSet::load(KernelTrainingFileOf(StoreOf(next.document)->data.settingsId));
    ASSERT_TRUE(training);
    EXPECT_EQ(training->shapes().size(), 1u);
}

TEST_F(Tools, TheFontsChosenHoldForOpenDocumentsAndNewOnes) {
    constexpr int installedList = 100;
    open();
    inDialog(u"Fonts...", [&](Seen dialog) { robot.doubleClick(dialog.item(installedList).row(u"Arial")); });
    // One document is open before both choices, one is made between them and one after. Each has
    // to end up with both fonts, in the order they were chosen.
    session.NewDocument();
    inDialog(u"Fonts...",
             [&](Seen dialog) { robot.doubleClick(dialog.item(installedList).row(u"Courier New")); });
    session.NewDocument();
    for (const auto& document : session.Documents())
        EXPECT_EQ(KernelFontNames(StoreOf(document)->data.settingsId),
                  (std::vector<std::u16string>{u"Arial", u"Courier New"}));
}

TEST_F(Tools, TheCharactersAreSeenWhenTheirWindowOpens) {
    open();
    choose('O', u"Characters...");
    robot.idle();
    // A white point near the corner shows that the map has been painted without a further click.
    EXPECT_EQ(robot.window(u"Characters").item(IDC_CHARMAP_MAP).pixel(8, 8), RGB(255, 255, 255));
}

} // namespace
