// The sample's window under a person's hands: focus, menus, and what it remembers.
#include "sample/MainWindow.h"

#include "controls/imageviewer/IvcTypes.h"
#include "controls/workflow/bar/BarItems.h"
#include "desktop/Display.h"
#include "editor/control/TecTypes.h"
#include "platform/com/TypeTable.h"
#include "platform/core/Registry.h"
#include "platform/gdi/Region.h"
#include "platform/user/Mnemonic.h"
#include "platform/widgets/ListView.h"
#include "sample/Saving.h"
#include "sample/Settings.h"
#include "tests/sample/SampleRig.h"
#include "tests/toolkit/framework/EventLog.h"
#include "toolkit/framework/DocumentFiles.h"
#include "toolkit/host/ChosenScanner.h"
#include "toolkit/host/Documents.h"
#include "toolkit/host/Hosting.h"
#include "toolkit/host/RunRecord.h"
#include "toolkit/kernel/Languages.h"
#include "toolkit/kernel/PageDraft.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <map>

namespace {

// Drives the sample's main window with simulated keys, clicks and drags, and checks focus, menus,
// status text, saving, closing and what outlasts a restart. The fixture stores two pages that
// share one picture before it opens the window. Answers to dialogs are queued on the robot before
// the input that raises them, because a modal dialog keeps that input from returning until it is
// answered. Tests of remembered state destroy the window and call open() again within the same
// process. The Layout and Settings tests at the end need no window.
struct Sample : SampleRig {
    Sample() {
        const auto picture = std::make_shared<store::Picture>(
            *platform::Surface::create(200, 300, platform::PixelFormat::Rgb24), 100, 100);
        const auto model = StoreOf(session.document);
        model->open(u"", {model->newPage(picture), model->newPage(picture)}, 0);
        open();
    }
    // The focus is usually in a control inside the pane, so the pane is asked whether it contains
    // that window, not whether it is that window.
    bool focusIsIn(Place place) { return window->PaneAt(place).Contains(GetFocus()); }
    CComPtr<IIvc> viewer() { return control<IIvc>(Place::Image); }
    // Gives the open document unsaved work by changing the note of its first page, so the document
    // must have a page.
    void change(const std::u16string& note) {
        StoreOf(session.document)->setNote(*StoreOf(session.document)->data.at(0), note);
    }
    // Answers one message box, so a step that raises two needs two calls, in the order of the
    // boxes. The button is captured by value because the lambda runs after this method has
    // returned.
    void answer(int button) {
        robot.next(Robot::MessageBox, [=, this](Seen box) { robot.click(box.item(button)); });
    }
};

TEST_F(Sample, TheFocusGoesRoundWithF6AndComesBackAfterADialog) {
    EXPECT_TRUE(focusIsIn(Place::Documents));
    robot.key(VK_F6);
    EXPECT_TRUE(focusIsIn(Place::Image));
    robot.next(Robot::Dialog, [&] { robot.key(VK_ESCAPE); });
    robot.key('G', {VK_CONTROL}); // a dialog of the thumbnails
    EXPECT_TRUE(focusIsIn(Place::Image));
    robot.key(VK_F6, {VK_SHIFT});
    EXPECT_TRUE(focusIsIn(Place::Documents));
}

TEST_F(Sample, F6PassesOverTheWorkflowBarAndThePictureIsMarked) {
    // Samples a pixel just below the picture's pane, where the mark of the focus shows. Idling
    // first lets pending painting finish, or the old colour would be read.
    const auto frameOfPicture = [&] {
        robot.idle();
        const RECT picture = Seen(window->PaneAt(Place::Image).window).rectangle();
        return Seen(*window).pixel(picture.left + 50, picture.bottom + 1);
    };
    std::vector<Place> visited;
    // Taken while the focus is still on the documents, so this is the colour without the mark.
    const COLORREF plain = frameOfPicture();
    for (int i = 0; i < 4; ++i) {
        robot.key(VK_F6);
        visited.push_back(window->FocusedPane().row.place);
        // Compares both ways: the mark has to appear when the picture gets the focus and go again
        // when the focus moves on.
        EXPECT_EQ(frameOfPicture() != plain, visited.back() == Place::Image);
    }
    using enum Place;
    EXPECT_EQ(visited, (std::vector{Image, Text, PageList, Documents}));
}

TEST_F(Sample, AFloatingWindowPassesShortcutsOnAndClosesAlone) {
    const auto isOpen = [&] { return window->characters.IsWindow() != FALSE; };
    choose('O', u"Characters...");
    ASSERT_TRUE(isOpen());
    // Typed while the floating window is open, yet the main window has to carry it out: one
    // document becomes two.
    robot.key('N', {VK_CONTROL});
    EXPECT_EQ(session.Documents().size(), 2u);
    // Makes the floating window the active one again, so that Escape goes to it whatever the new
    // document did to the activation.
    SetActiveWindow(window->characters);
    robot.key(VK_ESCAPE);
    EXPECT_FALSE(isOpen());
    choose('O', u"Characters...");
    robot.key(VK_F4, {VK_MENU});
    EXPECT_FALSE(isOpen());
    choose('O', u"Characters...");
    // The same menu item works as a switch: the second choice closes what the first one opened.
    choose('O', u"Characters...");
    EXPECT_FALSE(isOpen());
    EXPECT_TRUE(window->IsWindow());
}

TEST_F(Sample, AControlTakesBackOnlyItsOwnStatusText) {
    const auto status = [&] { return Seen(*window).child(u"msctls_statusbar32").text(); };
    // Only the addresses of these two matter. They stand for two different owners of the status
    // text, and their values are not used.
    const int bar = 0, frame = 0;
    EXPECT_EQ(status(), u"Ready");
    window->ShowStatus(&frame, u"Draws text zones");
    window->ShowStatus(&bar, u"Starts the workflow");
    // The bar wrote last, so this text from the frame must not replace the bar's. Only when the
    // bar itself sends an empty text does the line return to Ready.
    window->ShowStatus(&frame, u"Ready");
    EXPECT_EQ(status(), u"Starts the workflow");
    window->ShowStatus(&bar, u"");
    EXPECT_EQ(status(), u"Ready");
}

TEST_F(Sample, TheBarRunsOnTheActiveDocumentAndGetsItsRoom) {
    // A second rig with a store and folder of its own. Its page supplies the sheet that lies in
    // the scanner, and its folder takes the output.
    WorkflowRig sheets;
    sheets.addPage(u"From the scanner");
    ScannerOf(session.application).paper = {sheets.model->data.at(0)->picture};
    // The new document becomes the active one, so the bar has to follow it instead of staying with
    // the document it started on.
    session.NewDocument();
    const Pane& bar = window->PaneAt(Place::WorkflowBar);
    bar.commands->ExecuteCommand(WBC_CMD_SOURCE_SCANGRAYSCALE);
    // Queued before the click, since the run asks for the output file on its way.
    answerFileDialog(robot, sheets.folder.file(u"out.txt"));
    robot.click(Seen(bar.window).at(50, 15));
    robot.pass(1000);
    EXPECT_NE(sheets.read(u"out.txt").find("From the scanner"), std::string::npos);

    const int top = Seen(window->PaneAt(Place::Image).window).rectangle().top;
    window->bar.SetMode(WBC_MODE_1_23);
    // In this mode the bar needs less height, and the picture's pane has to move up into the room
    // that is freed.
    EXPECT_LT(Seen(window->PaneAt(Place::Image).window).rectangle().top, top);
}

TEST_F(Sample, MenusShowTheControlsTextsInTheirLanguage) {
    // Opens the second menu by Alt and the mnemonic of its current title, so it works in each
    // language tested. The menu is modal, so the queued lambda has set found before the key call
    // returns.
    const auto editMenuHas = [&](std::u16string_view text) {
        bool found = false;
        robot.next(Robot::Menu, [&](Seen menu) {
            found = std::ranges::count(menu.rows(), text) == 1;
            robot.key(VK_ESCAPE);
        });
        robot.key(platform::upper(platform::mnemonicIn(MenuTitles()[1])), {VK_MENU});
        return found;
    };
    // The focus is on the documents at first, so the menu has no zone command. F6 moves it to the
    // picture, whose commands then appear.
    EXPECT_FALSE(editMenuHas(u"Select All Zones"));
    robot.key(VK_F6);
    EXPECT_TRUE(editMenuHas(u"Select All Zones"));
    window->SetLanguage(LANGUAGE_GERMAN);
    robot.idle();
    EXPECT_TRUE(editMenuHas(u"Alle Zonen auswählen"));
}

TEST_F(Sample, ThePanesFollowTheActiveDocument) {
    const auto rows = [&] {
        return Seen(window->PaneAt(Place::PageList).window).child(u"SysListView32").rows();
    };
    const CComPtr<IHDocument> first = session.document;
    // The two pages give three rows here, while a document without pages gives none. The row
    // counts therefore tell which document the list is showing.
    EXPECT_EQ(rows().size(), 3u);
    robot.key('N', {VK_CONTROL});
    EXPECT_NE(session.document, first);
    EXPECT_EQ(rows().size(), 0u);
    robot.click(Seen(window->PaneAt(Place::Documents).window).at(50, 10));
    EXPECT_EQ(session.document, first);
    EXPECT_EQ(rows().size(), 3u);
    // The digit picks the second document from the File menu. It is queued first because the open
    // menu holds up the Alt+F call.
    robot.next(Robot::Menu, [&] { robot.key('2'); });
    robot.key('F', {VK_MENU});
    EXPECT_EQ(rows().size(), 0u);
}

TEST_F(Sample, ADocumentThatAControlMakesHasThumbnailsAsLargeAsTheOthers) {
    const CComPtr<IHDocument> first = session.document;
    CComPtr<IDispatch> copy;
    // The document is made through the application's collection and not by session.NewDocument(),
    // so the thumbnail size can't come from that call.
    ASSERT_EQ(CComQIPtr<IDocuments>(session.application)->Add(&copy), S_OK);
    CComQIPtr<IHDocument>(copy)->put_Active(VARIANT_TRUE);
    ASSERT_NE(session.document, first);
    EXPECT_EQ(StoreOf(session.document)->data.thumbnailSize.cx, StoreOf(first)->data.thumbnailSize.cx);
}

TEST_F(Sample, CancellingToOpenLeavesNoEmptyDocument) {
    const CComPtr<IHDocument> first = session.document;
    robot.next(Robot::File, [&] { robot.key(VK_ESCAPE); });
    robot.key('O', {VK_CONTROL});
    // Leaves time for whatever opening does after the dialog has closed, so that an empty document
    // left behind would be counted.
    robot.pass(1000);
    EXPECT_EQ(session.Documents().size(), 1u);
    EXPECT_EQ(session.document, first);
}

TEST_F(Sample, ASavedDocumentWhosePagesWereDeletedIsOpenedAgain) {
    const ScratchFolder folder;
    const CComPtr<IHDocument> emptied = session.document;
    const auto model = StoreOf(emptied);
    ASSERT_EQ(HM::saveDocument(*model, folder.file(u"monday.kwy")), S_OK);
    // Hands over a copy of the list, because remove() takes pages out of data.pages itself.
    model->remove(store::PageList(model->data.pages));
    // Puts another document in front, so that opening the file has to find the emptied document
    // again and make it the active one.
    window->documents.New();
    window->documents.Open({folder.file(u"monday.kwy")});
    waitForTheRun();
    EXPECT_EQ(session.document, emptied);
    EXPECT_EQ(model->data.count(), 2);
}

TEST_F(Sample, DocumentsThatAreChosenTogetherOpenEachByItself) {
    const ScratchFolder folder;
    // Saves the same two pages under two names, which gives two files to choose together.
    for (const auto name : {u"monday.kwy", u"tuesday.kwy"})
        ASSERT_EQ(HM::saveDocument(*StoreOf(session.document), folder.file(name)), S_OK);
    // With the original closed, documents of two pages can only come from the files. It was just
    // saved, so closing it needs no answer.
    window->documents.Close(session.document);
    robot.next(Robot::File, [&] {
        // Several names go into the dialog's one field, each in quotation marks and parted by a
        // space.
        robot.type(u"\"" + folder.file(u"monday.kwy") + u"\" \"" + folder.file(u"tuesday.kwy") + u"\"");
        robot.key(VK_RETURN);
    });
    robot.key('O', {VK_CONTROL});
    robot.pass(1000);
    std::vector<std::u16string> titles;
    // Looks only at documents with two pages, so an empty one that is still open doesn't disturb
    // the comparison. The titles also have to keep the order of the names.
    for (const auto& document : session.Documents())
        if (StoreOf(document)->data.count() == 2)
            titles.push_back(StoreOf(document)->data.title);
    EXPECT_EQ(titles, (std::vector<std::u16string>{u"monday", u"tuesday"}));
}

TEST_F(Sample, UnsavedWorkIsDroppedOnlyOnRequest) {
    const CComPtr<IHDocument> first = session.document;
    change(u"unsaved");
    answer(IDCANCEL);
    // SendMessage returns only after the question has been answered, so the window can be checked
    // at once.
    window->SendMessage(WM_CLOSE);
    ASSERT_TRUE(window->IsWindow());

    answer(IDYES); // but then no file is named
    // The second answer belongs to the file dialog that follows the Yes. Cancelling it has to
    // cancel the closing too, or the work would be lost.
    robot.next(Robot::File, [&] { robot.key(VK_ESCAPE); });
    window->documents.Close(first);
    EXPECT_EQ(session.document, first);

    answer(IDNO);
    window->documents.Close(first);
    EXPECT_NE(session.document, first); // there is always one
    EXPECT_EQ(session.Documents().size(), 1u);
}

TEST_F(Sample, PagesThatComeWhileTheProgramAsksAboutAnotherDocumentAreAskedAboutToo) {
    const auto scanned = StoreOf(session.document);
    // This copy keeps hold of the pages after they are removed, so their picture can be used for
    // new ones.
    const store::PageList sheets = scanned->data.pages;
    // Emptied, so that the page which arrives during the question is what makes this document
    // worth asking about.
    scanned->remove(sheets);
    robot.key('N', {VK_CONTROL});
    StoreOf(session.document)->insert(-1, {StoreOf(session.document)->newPage(sheets[0]->picture)});
    // While the box about the new document is open, a page comes into the other one. The No
    // settles only the document that was asked about.
    robot.next(Robot::MessageBox, [&](Seen box) {
        scanned->insert(-1, {scanned->newPage(sheets[0]->picture)});
        robot.click(box.item(IDNO));
    });
    // Meant for the second question, the one about the scanned document. Cancel there has to stop
    // the whole closing.
    answer(IDCANCEL);
    window->SendMessage(WM_CLOSE);
    MSG message;
    // Looks for a posted WM_QUIT without taking it from the queue. One would mean that the program
    // was ending in spite of the Cancel.
    EXPECT_FALSE(PeekMessageW(&message, nullptr, WM_QUIT, WM_QUIT, PM_NOREMOVE));
}

TEST_F(Sample, SavingAsksForANameOnceAndAFailureKeepsTheDocumentOpen) {
    const ScratchFolder folder;
    const std::filesystem::path inner = platform::toUtf8(folder.file(u"inner"));
    std::filesystem::create_directory(inner);
    // The name is given without an extension, and the file is expected as notes.kwy.
    answerFileDialog(robot, folder.file(u"inner/notes"));
    robot.key('S', {VK_CONTROL});
    // remove() returns true only if there was a file, so this line checks the first save and also
    // clears the way for the second.
    EXPECT_TRUE(std::filesystem::remove(inner / "notes.kwy"));
    change(u"later");
    // No file dialog is answered here: the name from the first save has to serve again.
    robot.key('S', {VK_CONTROL});
    // Counts what was removed: the folder and the file written again make 2. Without the second
    // save it would be 1.
    EXPECT_EQ(std::filesystem::remove_all(inner), 2u);

    const CComPtr<IHDocument> first = session.document;
    change(u"later still");
    answer(IDYES);
    // Answers the report of the failure, which comes after the Yes to saving.
    answer(IDOK); // the folder has gone
    robot.key('W', {VK_CONTROL});
    EXPECT_EQ(session.document, first);
}

TEST_F(Sample, ClosingOffersToSavePagesWhoseFileHasGone) {
    const ScratchFolder folder;
    const std::u16string file = folder.file(u"notes.kwy");
    const CComPtr<IHDocument> first = session.document;
    ASSERT_EQ(HM::saveDocument(*StoreOf(first), file), S_OK);
    std::filesystem::remove(platform::nativePath(file));
    // Cancel comes first because the document must still be open for the second round. Yes then
    // writes the file again and closes the document.
    for (const int button : {IDCANCEL, IDYES}) {
        robot.next(Robot::MessageBox, [&](Seen box) {
            // 0xFFFF is the identifier of the box's message text, which has to name the file that
            // has gone.
            EXPECT_NE(box.item(0xFFFF).text().find(file), std::u16string::npos);
            robot.click(box.item(button));
        });
        robot.key('W', {VK_CONTROL});
        EXPECT_EQ(session.document == first, button == IDCANCEL);
        EXPECT_EQ(std::filesystem::exists(platform::nativePath(file)), button == IDYES);
    }
}

TEST_F(Sample, QuittingWaitsForAFileThatIsBeingWritten) {
    const ScratchFolder folder;
    change(u"saved at the last moment");
    answerFileDialog(robot, folder.file(u"notes"));
    ASSERT_TRUE(SaveDocument(*window, session.document)); // in the background
    // Still modified when SaveDocument returns, which shows that the writing isn't over and
    // MayQuit really has something to wait for.
    EXPECT_TRUE(StoreOf(session.document)->data.modified);
    EXPECT_TRUE(window->documents.MayQuit()) << "without a question";
    EXPECT_TRUE(std::filesystem::exists(platform::nativePath(folder.file(u"notes.kwy"))));
}

TEST_F(Sample, QuittingWaitsForATextThatIsBeingWritten) {
    const ScratchFolder folder;
    const auto model = StoreOf(session.document);
    PageDraft draft;
    draft.text({1000, 1000, 9000, 9000}, u"exported at the last moment");
    // Both pages get the same text directly, so the export step can run alone, without
    // recognition.
    for (const store::PageRef& page : model->data.pages)
        model->setText(*page, draft.finish(), 0);
    const CComPtr<IWFHandler> workflow = WorkflowOf(session.document);
    workflow->SelectStep(STEP_EXPORT, nullptr, nullptr);
    workflow->SetOutput(CComBSTR(folder.file(u"text.txt").c_str()), nullptr);
    ASSERT_EQ(workflow->Execute(EXECUTE), S_OK);
    model->data.modified = false; // nothing is asked, which would give the run time
    EXPECT_TRUE(window->documents.MayQuit());
    // A file that can't be read counts as empty, so a missing export fails the comparison instead
    // of reading an absent value.
    EXPECT_GT(platform::readFile(folder.file(u"text.txt")).value_or(std::vector<std::byte>()).size(), 0u);
}

TEST_F(Sample, SavingDuringAWorkflowSaysWhyItCannot) {
    const auto log = EventLog::on(StoreOf(session.document)->root);
    // Runs as each event is logged and acts only at the beginning of processing, so Ctrl+S arrives
    // while the workflow is under way.
    log->during = [&](const std::string& event) {
        if (event != HM::EN_WFPROCBEGIN)
            return;
        answer(IDOK); // without a question for a name
        robot.key('S', {VK_CONTROL});
    };
    session.Run(STEP_PREPROCESS, PAGES_ALL);
    waitForTheRun();
}

TEST_F(Sample, AFileThatIsNoDocumentLeavesNoEmptyOne) {
    const ScratchFolder folder;
    const CComPtr<IHDocument> former = session.document;
    // Tries a document and a picture that can't be read, because both kinds go through the same
    // command.
    for (const LPCWSTR name : {u"broken.kwy", u"broken.png"}) {
        // The span covers the literal's closing zero too, so 12 bytes are written. Neither file
        // can be read as what its extension says.
        platform::replaceFile(folder.file(name), std::as_bytes(std::span("no document")));
        answerFileDialog(robot, folder.file(name));
        answer(IDOK);
        robot.key('O', {VK_CONTROL});
        robot.pass(1000);
        EXPECT_EQ(session.Documents().size(), 1u) << platform::toUtf8(name);
        EXPECT_EQ(session.document, former);
    }
}

TEST_F(Sample, ANoteThatIsBeingTypedIsNotDroppedUnasked) {
    typeNote(u"Cover");
    answer(IDCANCEL);
    // Cancel keeps the program open, yet the typed text must already be in the page: the field is
    // closed before the question is asked.
    EXPECT_FALSE(window->documents.MayQuit());
    EXPECT_EQ(StoreOf(session.document)->data.at(0)->note, u"Cover");
    EXPECT_EQ(HWND(robot.focus()), HWND(pane(Place::PageList).child(u"SysListView32")));
}

TEST_F(Sample, CtrlSSavesTheNoteThatIsBeingTyped) {
    const ScratchFolder folder;
    const std::u16string file = folder.file(u"notes.kwy");
    // Gives the document a file, so that Ctrl+S below needs no dialog.
    ASSERT_EQ(HM::saveDocument(*StoreOf(session.document), file), S_OK);
    typeNote(u"Cover");
    // Has to select the text in the field and not the pages of the list. Only then does the next
    // typing replace Cover instead of adding to it.
    robot.key('A', {VK_CONTROL}); // the field's own key
    robot.type(u"Letter");
    robot.key('S', {VK_CONTROL});
    waitForTheRun();
    // Reads the file into a document of another application, so the note that is checked comes
    // from the disk and not from memory.
    const CComPtr<IHDocument> saved = CreateHostDocument(CreateHostApplication());
    ASSERT_EQ(HM::openDocument(*StoreOf(saved), file), S_OK);
    EXPECT_EQ(StoreOf(saved)->data.at(0)->note, u"Letter");
}

TEST_F(Sample, ZoomAndGapsAreAsTheyWereLeft) {
    const auto imageLeft = [&] { return Seen(window->PaneAt(Place::Image).window).rectangle().left; };
    const int before = imageLeft();
    // Starts 3 pixels left of the picture's pane, in the gap between the panes, and goes 100
    // pixels to the right: from before - 3 to before + 97.
    robot.drag({POINT{before - 3, 300}, POINT{before + 97, 300}});
    viewer()->ExecuteCommand(IVC_CMD_ZOOM_75);
    window->DestroyWindow();
    open();
    VARIANT_BOOL checked = VARIANT_FALSE, enabled;
    viewer()->GetCommandState(IVC_CMD_ZOOM_75, &checked, &enabled);
    EXPECT_TRUE(checked);
    EXPECT_EQ(imageLeft(), before + 100);
}

TEST_F(Sample, ThePageWhosePictureGetsTheFocusIsTheSelectedOne) {
    const auto model = StoreOf(session.document);
    const store::PageRef first = model->data.at(0), second = model->data.at(1);
    // Shows the second page but selects the first, then moves the focus from the list to the
    // picture. The list gets the focus first so that the picture's gain is a real change in each
    // call.
    const auto turnToPicture = [&](bool firstToo) { // while the second page is on view
        model->goTo(1, false);
        model->selectAll(false);
        model->setState(*first, first->state | HM::PS_SELECTED);
        if (firstToo)
            model->setState(*second, second->state | HM::PS_SELECTED);
        window->PaneAt(Place::PageList).window.SetFocus();
        robot.key(VK_SHIFT);
        window->PaneAt(Place::Image).window.SetFocus();
        robot.key(VK_SHIFT);
        return model->selected();
    };
    // A single selected page gives way to the page on view. A selection of several stays as it
    // was, as the next line checks.
    EXPECT_EQ(turnToPicture(false), store::PageList{second});
    EXPECT_EQ(turnToPicture(true), (store::PageList{first, second})) << "a choice of several";
}

TEST_F(Sample, ThePageListsColumnsKeepTheirWidthsOnEveryScreen) {
    // Looked up at each call, because the list is a new window after each restart.
    const auto list = [&] { return pane(Place::PageList).child(u"SysListView32"); };
    const auto width = [&](int column = 0) { return SendMessageW(list(), LVM_GETCOLUMNWIDTH, column, 0); };
    const LRESULT before = width();
    const RECT header = pane(Place::PageList).child(u"SysHeader32").rectangle();
    // The column's last pixel, where the header can be dragged. Left plus width would already be
    // the first pixel of the next column.
    const LONG edge = header.left + LONG(before) - 1, middle = (header.top + header.bottom) / 2;
    robot.drag({POINT{edge, middle}, POINT{edge + 60, middle}});
    EXPECT_EQ(width(), before + 60);
    robot.key('N', {VK_CONTROL});
    EXPECT_EQ(width(), before + 60);
    // This column isn't dragged, but its width has to follow the resolution as well.
    const LRESULT status = width(1);
    // Goes up and back again, so that a width scaled twice or not scaled back would show. A width
    // of 200 at 96 dpi becomes 300 at 144 and 200 again.
    for (const int dpi : {96, 144, 96}) {
        window->DestroyWindow();
        platform::changeMachine([=](platform::Machine& facts) { facts.dpi = dpi; });
        open();
        EXPECT_EQ(width(0), (before + 60) * dpi / 96);
        EXPECT_EQ(width(1), status * dpi / 96);
    }
}

TEST_F(Sample, TheWorkflowBarsButtonsFitTheScreenOfEachStart) {
    const auto width = [&] { return pane(Place::WorkflowBar).item(IDC_WORKFLOWBUTTON).size().cx; };
    const LONG usual = width();
    window->DestroyWindow();
    platform::changeMachine([](platform::Machine& facts) { facts.dpi = 144; });
    open();
    // 144 dpi is one and a half times 96, so a button of 100 pixels should be 150 wide, and 145 to
    // 155 is accepted.
    EXPECT_NEAR(width(), usual * 3 / 2, 5); // the gaps keep their pixels
}

// Uses the bare rig, so no pages are stored before the window opens.
TEST_F(SampleRig, AtTheFirstStartOnAFineScreenTheColumnsAreAsWideAsTheirTexts) {
    platform::changeMachine([](platform::Machine& facts) { facts.dpi = 144; });
    open();
    // 225 pixels at 144 dpi correspond to 150 at 96.
    EXPECT_EQ(SendMessageW(pane(Place::PageList).child(u"SysListView32"), LVM_GETCOLUMNWIDTH, 1, 0), 225);
}

TEST_F(Sample, DeleteSaysWhyPagesStayWhileAWorkflowIsStopped) {
    // Sets the state by hand, so no workflow has to be run and stopped.
    RunOf(session.document).state = RUN_STOPPED;
    for (const Place place : {Place::Documents, Place::PageList}) {
        // Clears the line, so the text found below was written for this pane and not for the one
        // before.
        window->ShowStatus(nullptr, u"");
        window->PaneAt(place).window.SetFocus();
        robot.key(VK_DELETE);
        EXPECT_TRUE(Seen(*window).child(u"msctls_statusbar32").text().starts_with(u"Pages can't be deleted"));
    }
    RunOf(session.document).state = RUN_IDLE;
    // With the run idle again, Delete asks first. The page list still has the focus from the
    // loop's last round, and No keeps the pages.
    answer(IDNO);
    robot.key(VK_DELETE);
}

// All that the editor's property pages show.
TEST_F(Sample, TheEditorsPropertiesAreAsTheyWereLeft) {
    const std::pair<DISPID, CComVariant> changes[] = {
        {DISPID_TEC_FORMAT, TEC_FMT_FORMATTEDTEXT},
        {DISPID_TEC_ZOOM, 150},
        {DISPID_TEC_MEASUREMENT, TEC_MMT_PICAS},
        {DISPID_TEC_NONPRINTINGCHARSVISIBLE, true},
        {DISPID_TEC_READINGORDERVISIBLE, true},
        {DISPID_TEC_HEADERFOOTERVISIBLE, true},
        {DISPID_TEC_CUSTOMMENUVISIBLE, true},
        {DISPID_TEC_HIGHLIGHTFILLABLEFIELDS, false},
        {DISPID_BORDERVISIBLE, true},
        {DISPID_TEC_RULERVISIBLE, false},
        {DISPID_TEC_FORMATTINGTOOLBARVISIBLE, false},
        {DISPID_TEC_MARKTEXTTOOLBARVISIBLE, true},
        {DISPID_TEC_CHARACTERMAPVISIBLE, true},
        {DISPID_TEC_PROOFINGBARVISIBLE, true},
        {DISPID_TEC_ENABLEWORDWRAP, false},
        {DISPID_TEC_READONLY, true},
        {DISPID_TEC_ENABLEPRINTDIALOG, false},
        {DISPID_TEC_MARKERSVISIBLE, false},
        {DISPID_TEC_ENABLENONDICTWORDMARKING, true},
        {DISPID_TEC_ENABLESKILLGRAFT, false},
        {DISPID_TEC_ENABLEVERIFIER, false},
        {DISPID_TEC_PROOFSTOPON, TEC_PROOF_REJECTCHAR},
        {DISPID_TEC_SUSPECTCHARCONFIDENCETHRESHOLD, 89},
        {DISPID_TEC_SUSPECTWORDCOLOR, 0x101010},
        {DISPID_TEC_NONDICTWORDCOLOR, 0x202020},
        {DISPID_TEC_REJECTCHARCOLOR, 0x303030},
        {DISPID_TEC_SUSPECTCHARCOLOR, 0x404040},
        {DISPID_TEC_MISSINGCHARCOLOR, 0x505050},
        {DISPID_TEC_LEARNTCHARCOLOR, 0x606060},
    };
    // Brings switches, choices, numbers and colours to one type so that they can be compared. A
    // true switch reads as -1, the value of VARIANT_TRUE.
    const auto value = [&](DISPID property) {
        CComVariant found;
        platform::getProperty(control<ITec>(Place::Text), property, &found);
        found.ChangeType(VT_I4);
        return found.lVal;
    };
    std::map<DISPID, LONG> left;
    for (const auto& [property, wanted] : changes) {
        const LONG before = value(property);
        platform::putProperty(control<ITec>(Place::Text), property, wanted);
        // Records what the control made of the value, not what was asked for, so a value that it
        // adjusts is still compared rightly after the restart.
        left[property] = value(property);
        // A wanted value equal to the former one would prove nothing about remembering, so each
        // has to make a difference.
        EXPECT_NE(left[property], before) << property;
    }
    window->DestroyWindow();
    open();
    for (const auto& [property, expected] : left)
        EXPECT_EQ(value(property), expected) << property;
}

TEST_F(Sample, TheOverviewComesBackAtTheWindowsLowerCorner) {
    // Takes the first window that isn't the main one, and gives an empty rectangle if there is
    // none.
    const auto place = [&] {
        robot.idle();
        const auto windows = robot.windows();
        const auto overview = std::ranges::find_if(windows, [&](Seen other) { return other != *window; });
        return overview == windows.end() ? RECT{} : overview->rectangle();
    };
    viewer()->put_OverviewVisible(VARIANT_TRUE);
    const RECT left = place();
    // Also fails if no overview was found, since the empty rectangle has its top at 0.
    ASSERT_GT(left.top, 0);
    window->DestroyWindow();
    open();
    EXPECT_EQ(place().left, left.left);
    EXPECT_EQ(place().bottom, platform::machine().workArea.bottom);
}

TEST_F(Sample, AFloatingBarStaysOnAShrinkingScreenAndRestsDuringADialog) {
    // Its right edge lies at 1000, well outside the area of 640 by 480 that comes next. It has to
    // end at 640 exactly, moved no further than needed.
    const Seen bar = CreateWindowEx(WS_EX_TOOLWINDOW, u"Static", u"Bar", WS_POPUP | WS_CAPTION | WS_VISIBLE,
                                    900, 800, 100, 50, *window, nullptr, nullptr, nullptr);
    platform::changeMachine([](platform::Machine& facts) { facts.workArea = {0, 0, 640, 480}; });
    desktop::FillScreen(*window);
    EXPECT_EQ(bar.rectangle().right, 640);
    // The bar belongs to the main window and has to be disabled with it while the box is open,
    // then enabled again.
    robot.next(Robot::MessageBox, [&] {
        EXPECT_FALSE(bar.enabled());
        robot.key(VK_RETURN);
    });
    window->Announce(u"Done");
    robot.idle();
    EXPECT_TRUE(bar.enabled());
}

TEST_F(Sample, ThePageListIsWholeAfterTheWindowHasGrown) {
    const auto look = [&] { return encodePng(*pane(Place::PageList).picture()); };
    const auto before = look();
    // Shrinks the screen by 100 pixels and gives them back, so the list ends at its first size and
    // must look as it did before.
    for (const LONG taller : {-100, 100}) {
        platform::changeMachine([=](platform::Machine& facts) { facts.workArea.bottom += taller; });
        desktop::FillScreen(*window);
        robot.idle();
    }
    // Compared outside EXPECT_EQ, which would print the bytes of both pictures on a failure.
    EXPECT_TRUE(look() == before);
}

TEST(Layout, PlacesNeverOverlapNorLeaveTheArea) {
    using enum Place;
    for (const SIZE size : {SIZE{1400, 900}, {480, 320}, {100, 90}}) {
        // The area begins at 20 and not at 0, so a layout that forgot the area's origin would be
        // found out.
        const RECT area{0, 20, size.cx, size.cy};
        platform::Region covered;
        for (const auto& [place, part] :
             Layout().Arrange(area, {WorkflowBar, Documents, Image, Text, PageList})) {
            // Each part is held against the union of all parts before it, which covers every pair.
            EXPECT_FALSE(covered.touches(part));
            covered |= platform::Region(part);
        }
        // Equal bounds mean that the parts reach all four edges and none goes beyond them. Gaps
        // between the parts are allowed.
        const RECT bounds = covered.bounds();
        EXPECT_TRUE(EqualRect(&bounds, &area)) << size.cx;
    }
}

TEST(Settings, ADamagedFileIsSetAside) {
    // The process number keeps test runs at the same time out of each other's folder.
    const std::filesystem::path folder = testing::TempDir() + "settings-" + std::to_string(getpid());
    std::filesystem::create_directories(folder / "lumeric");
    // The temporary stream closes at the end of the statement, so the 7 bytes are in the file
    // before the settings are opened.
    std::ofstream(folder / "lumeric/registry") << "rubbish";
    setenv("XDG_CONFIG_HOME", folder.c_str(), 1);
    // OpenSettings returns the path of the file it has set aside, or an empty text if the file
    // could be read, as the second call shows.
    EXPECT_TRUE(OpenSettings().ends_with(u"/lumeric/registry.damaged"));
    WriteSetting(u"Number", 7);
    ASSERT_TRUE(platform::saveRegistry());
    // Not saved, so opening the settings again has to drop the 8 and bring back the 7 from the
    // file.
    WriteSetting(u"Number", 8);
    EXPECT_EQ(OpenSettings(), u"");
    EXPECT_EQ(ReadSetting(u"Number", 0), 7);
    EXPECT_EQ(std::filesystem::file_size(folder / "lumeric/registry.damaged"), 7u);
    std::filesystem::remove_all(folder);
}

} // namespace
