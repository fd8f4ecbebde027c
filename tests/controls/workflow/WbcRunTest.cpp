// Running from the workflow bar.
#include "controls/workflow/bar/PageList.h"
#include "platform/com/Clipboard.h"
#include "tests/controls/workflow/WbcRig.h"
#include "toolkit/framework/WorkingFile.h"
#include "toolkit/framework/ZoneModel.h"
#include "toolkit/framework/workflow/AssistantDialog.h"
#include "toolkit/framework/workflow/Templates.h"
#include "toolkit/host/ChosenScanner.h"
#include "toolkit/support/Calls.h"

using HM::AssistantDialog;

namespace {

bool contains(const std::string& text, const char* part) { return text.find(part) != std::string::npos; }

} // namespace

// What Clean returns is handed on to GetIndexes, so each row checks the two as a chain. Clean
// drops blanks, doubled separators and stray signs but keeps a repeated page: "3, 3" becomes
// "3,3", and the repeat goes only when the indexes are made.
TEST(PageList, CleansAndReadsWhatAHostNames) {
    const struct {
        LPCWSTR given, cleaned;
        // Pages count from one and indexes from zero. With five pages "2-4,7" gives 1, 2 and 3,
        // and page 7 falls away. An open end reaches the first or last page, "4-2" reads like
        // "2-4", and "4-99999999999" still ends at the last page although the number is too big
        // for a LONG.
        std::set<LONG> ofFivePages;
    } cases[] = {
        {u"2-4,7", u"2-4,7", {1, 2, 3}},
        {u"1,,2--3;x", u"1,2-3", {0, 1, 2}},
        {u"-3", u"-3", {0, 1, 2}},
        {u"5-", u"5-", {4}},
        {u"3, 3", u"3,3", {2}},
        {u"4-2", u"4-2", {1, 2, 3}},
        {u"1-2-4", u"1-2-4", {1, 2, 3}},
        {u"9,0", u"9,0", {}},
        {u"4-99999999999", u"4-99999999999", {3, 4}},
    };
    for (const auto& [given, cleaned, indexes] : cases) {
        EXPECT_EQ(PageList::Clean(given), cleaned);
        EXPECT_EQ(PageList::GetIndexes(cleaned, 5), indexes) << platform::toUtf8(given);
    }
    // A word that names a set of pages has to survive Clean, unlike the lone "x" in the table
    // above.
    EXPECT_EQ(PageList::GetNamedSet(PageList::Clean(u"current")), PAGES_ACTIVE);
}

// The answers to both dialogs are laid ready before the press, because the whole run, dialogs
// included, takes place inside it. Pages from addPages have no text yet, so finding their words in
// out.txt shows that recognition ran as well as saving.
TEST_F(WbcTest, StartFinishesThePagesThatAreThere) {
    addPages({u"First page", u"Second page"});
    answerDialog(IDD_WBC_AUTOSTART, IDC_WBC_AUTO_FINISH);
    // These checks are made while the file dialog is open, the one moment at which the test can
    // look at a bar in the middle of a run. After the press the buttons are back and Start is
    // enabled again.
    robot.next(Robot::File, [&] {
        EXPECT_TRUE(enabled(WBC_CMD_STOP));
        EXPECT_FALSE(part(IDC_BUTTONHOST).visible());
        EXPECT_FALSE(part(IDC_WORKFLOWBOX).enabled());
        snapshot(host.own(), "running");
        robot.type(rig.folder.file(u"out.txt"));
        robot.key(VK_RETURN);
    });
    press(IDC_WORKFLOWBUTTON);
    EXPECT_TRUE(contains(rig.read(u"out.txt"), "First page"));
    EXPECT_TRUE(contains(rig.read(u"out.txt"), "Second page"));
    // "enter;leave;" is twelve characters long. Comparing no more than these leaves room for
    // whatever the helper notes afterwards.
    EXPECT_EQ(helper->heard.substr(0, 12), "enter;leave;");
    EXPECT_TRUE(part(IDC_BUTTONHOST).visible());
    EXPECT_TRUE(enabled(WBC_CMD_START));
}

// Source, process and target are run one after the other on the same document, and each part
// relies on the pages, selection and text that the part before it has left.
TEST_F(WbcTest, EachButtonWorksAlone) {
    press(IDC_TARGETBUTTON); // disabled without pages
    robot.next(Robot::File, [&] {
        EXPECT_FALSE(part(IDC_SOURCEBUTTON).visible()); // the view stands in its place
        EXPECT_TRUE(part(IDC_WORKFLOWVIEW).visible() && part(IDC_PROCESSBUTTON).visible());
        robot.type(rig.picture(u"blank.png"));
        robot.key(VK_RETURN);
    });
    press(IDC_SOURCEBUTTON);
    // Three pages are needed below: index 0 is the loaded picture, 1 is "Left out" and 2 is
    // "Wanted". Without the first one at(2) would not exist, so the test stops here if loading
    // failed.
    ASSERT_EQ(pageCount(), 1);
    addPages({u"Left out", u"Wanted"});
    rig.model->selectAll(false);
    // The selected bit is added to the state the page already has, so its other flags stay. With
    // everything else deselected, the process button must give text to page 2 and leave page 1
    // without.
    rig.model->setState(*rig.model->data.at(2), rig.model->data.at(2)->state | HM::PS_SELECTED);
    press(IDC_PROCESSBUTTON);
    const auto text = rig.model->data.at(2)->text;
    EXPECT_TRUE(text && !rig.model->data.at(1)->text);

    expectMessage(IDCANCEL); // recognized already
    // The -1 is a mark that a new recognition would overwrite. It is still there at the end, so
    // neither the question answered with Cancel nor the host's own run has recognized the page
    // again.
    rig.model->data.at(2)->recognitionTime = -1;
    press(IDC_PROCESSBUTTON);
    rig.handler->SelectStep(STEP_RECOGNIZE, nullptr, nullptr); // the host's own run inherits no "again"
    rig.handler->SetPage(2);
    rig.handler->Execute(EXECUTE_AND_WAIT);
    EXPECT_EQ(rig.model->data.at(2)->recognitionTime, -1);

    answerFileDialog(robot, rig.folder.file(u"out.txt"));
    expectMessage(); // the pages that were left out
    press(IDC_TARGETBUTTON);
    EXPECT_TRUE(contains(rig.read(u"out.txt"), "Wanted"));
}

// The bar is moved to another document and back while the first one is still in its loading step.
// Its width has to follow the document in front, and on return the bar must again show the first
// one as running.
TEST_F(WbcTest, TheBarIsAsWideAsTheStepsOfTheDocumentInFront) {
    const LONG ownWidth = listener->size.cx;
    // The second document gets a workflow of four steps, which needs more room than the bar had
    // before.
    WorkflowRig other(rig.application, CreateHostDocument(rig.application));
    other.load("load\nrecognise\nexport\nsave\n");
    robot.next(Robot::File, [&] {
        EXPECT_EQ(bar.Attach(other.document), S_OK);
        EXPECT_GT(listener->size.cx, ownWidth);
        EXPECT_EQ(bar.Attach(rig.document), S_OK);
        EXPECT_EQ(listener->size.cx, ownWidth);
        EXPECT_TRUE(part(IDC_WORKFLOWVIEW).visible() && part(IDC_PROCESSBUTTON).visible());
        // Escape ends the file dialog, without which the press below would not return.
        robot.key(VK_ESCAPE);
    });
    press(IDC_SOURCEBUTTON);
}

// Recognition is done beforehand, so writing is the one thing left that can fail: nothing here
// makes the folder "missing". The error names the file without its folder, the page isn't marked
// as saved, and the button stays enabled for another try.
TEST_F(WbcTest, ATargetThatCannotBeWrittenIsToldOf) {
    addPages({u"One"});
    recognizeAll();
    rig.handler->SetOutput(CComBSTR(rig.folder.file(u"missing/out.txt").c_str()), nullptr);
    expectMessage();
    press(IDC_TARGETBUTTON);
    EXPECT_EQ(rig.reported(HM::WFSEVERITY_ERROR), u"out.txt;");
    EXPECT_FALSE(rig.model->data.at(0)->state & HM::PS_SAVED);
    EXPECT_TRUE(enabled(WBC_CMD_TARGET_START));
}

TEST_F(WbcTest, LinksCarryTheTextAndAMissingOneRunsNothing) {
    addPages({u"For the clipboard"});
    recognizeAll();
    // The bar offers one output link, so the number after it belongs to no entry. The command must
    // leave both the pages and the results of the last run alone.
    execute(WBC_CMD_FIRSTOUTPUTLINK_EXEC + 1);
    EXPECT_EQ(rig.reported(HM::WFSEVERITY_ALL), u"Page 1;"); // still those of recognition
    execute(WBC_CMD_FIRSTOUTPUTLINK_EXEC);
    // Running a link directly also makes it the chosen target, as if it had been picked from the
    // box.
    EXPECT_EQ(chosen(IDC_TARGETBOX), u"Copy to Clipboard");
    EXPECT_EQ(rig.reported(HM::WFSEVERITY_INFO), u"Clipboard;");
}

TEST_F(WbcTest, ScansInTheChosenColorMode) {
    addPages({u"Sheet"});
    ChosenScanner& scanner = ScannerOf(rig.application);
    // The scanner holds one sheet, a copy of the first page's picture, so a single scan takes the
    // document from one page to two.
    scanner.paper = {rig.model->data.at(0)->picture};
    execute(WBC_CMD_SOURCE_SCANGRAYSCALE_EXEC);
    LONG mode = 0;
    scanner.GetColorMode(&mode);
    EXPECT_EQ(mode, SCAN_GREY);
    EXPECT_EQ(pageCount(), 2);
    EXPECT_EQ(listener->heard, "changed ;");

    scanner.SetColorMode(SCAN_BLACKWHITE);
    // The mode was set behind the bar's back. The notice makes it ask the scanner again, and the
    // tick moves to black and white.
    resources->ResourceChanged(RES_TYPE_SCANNER, CComVariant());
    EXPECT_TRUE(checked(WBC_CMD_SOURCE_SCANBW));
    EXPECT_EQ(menu(WBC_GRP_INPUTSOURCES),
              (Menu{WBC_CMD_SOURCE_LOAD, WBC_CMD_SOURCE_CAMERA, WBC_CMD_SOURCE_SCANCOLOR,
                    WBC_CMD_SOURCE_SCANGRAYSCALE, WBC_CMD_SOURCE_SCANBW, WBC_CMD_FIRSTINPUTLINK}));
}

// Loading in this mode puts new pages in the place of the old ones. A cancelled dialog, an
// unreadable picture and a refusal by the host must each leave both old pages standing; the fourth
// try, with a good picture and no objection, leaves just the new one.
TEST_F(WbcTest, TheShortModeReplacesPagesOnlyWhenNewOnesCome) {
    addPages({u"One", u"Two"});
    host.put(u"Mode", LONG(WBC_MODE_1_23));
    robot.next(Robot::File, [&] { robot.key(VK_ESCAPE); });
    press(IDC_SOURCEBUTTON);
    EXPECT_EQ(pageCount(), 2);
    // A selected input takes the place of the file dialog, so from here on no dialog needs an
    // answer, only the message about the broken picture.
    host.put(u"SelectedInput", rig.write(u"broken.png", "no picture").c_str());
    expectMessage();
    press(IDC_SOURCEBUTTON);
    EXPECT_EQ(pageCount(), 2);
    host.put(u"SelectedInput", rig.picture(u"new.png").c_str());
    listener->documentAnswer = E_ABORT; // the host has asked the person
    press(IDC_SOURCEBUTTON);
    EXPECT_EQ(pageCount(), 2);
    // E_NOTIMPL stands for a host that has no opinion, and loading goes ahead. The input refused a
    // moment ago is still selected and needn't be set again.
    listener->documentAnswer = E_NOTIMPL;
    press(IDC_SOURCEBUTTON);
    EXPECT_EQ(pageCount(), 1);
    // A single undo brings both pages back, so removing the old ones and adding the new one count
    // as one change.
    rig.model->undo();
    EXPECT_EQ(pageCount(), 2);
    EXPECT_EQ(bar.put_SelectedInput(CComVariant(7)), E_INVALIDARG);
}

TEST_F(WbcTest, ConvertsTheNamedPagesAndNeverOthers) {
    addPages({u"One", u"Two", u"Three"});
    recognizeAll();
    bar.put_Mode(WBC_MODE_1_23);
    // The range reaches past the end of a document of three pages, so pages 2 and 3 are written.
    // Page 1 must not slip in.
    host.put(u"SelectedPagesOnOutput", u"2-7");
    answerFileDialog(robot, rig.folder.file(u"out.txt"));
    execute(WBC_CMD_TARGET_CONVERT_EXEC);
    EXPECT_TRUE(contains(rig.read(u"out.txt"), "Three") && !contains(rig.read(u"out.txt"), "One"));
    // No page is left to convert, and the run must not fall back to the whole document. The reason
    // can be read from the handler's errors instead.
    host.put(u"SelectedPagesOnOutput", u"9");
    press(IDC_TARGETBUTTON); // neither a message nor a file dialog stops an unattended run
    EXPECT_EQ(ErrorsOf(*rig.handler), u"Page 9: The document has no such page.\n");
}

// The zone step waits for a person, which gives the test time to look at the running bar, stop it
// and let it go on. Both pages are marked ready before the stop, yet recognition, the second step,
// must not have begun.
TEST_F(WbcTest, AWorkflowFileStopsGoesOnAndAsksToClose) {
    addPages({u"One", u"Two"});
    EXPECT_EQ(bar.SelectWorkflow(addWorkflow("Careful", "zone\nrecognise\n")), S_OK);
    answerDialog(IDD_WBC_WORKFLOWSTART, IDC_WBC_START_ALL);
    press(IDC_WORKFLOWBUTTON);
    EXPECT_EQ(
        menu(WBC_GRP_WORKFLOW),
        (Menu{WBC_CMD_STOP, line, WBC_CMD_PAGEREADY, WBC_CMD_DOCUMENTREADY, submenu, WBC_CMD_QUERYCLOSEDOC,
              WBC_CMD_QUERYCLOSEAPP, WBC_CMD_QUERYCLOSEMACHINE, endOfSubmenu, line, WBC_CMD_123,
              WBC_CMD_CREATEWORKFLOW, WBC_CMD_IMPORTWORKFLOW, WBC_CMD_FIRSTWORKFLOW}));
    // While a workflow runs no other can be chosen, whether or not the name given exists.
    EXPECT_EQ(bar.SelectWorkflow(CComBSTR(u"other")), E_ACCESSDENIED);
    execute(WBC_CMD_PAGEREADY);
    snapshot(host.own(), "file-running");
    rig.handler->SignalStep(0, HM::UTRES_PAGEDONE);
    // Stopping takes a moment. Between the request and its end neither Stop nor Start is enabled,
    // which is why the clock is moved on before the state is checked.
    commands->ExecuteCommand(WBC_CMD_STOP);
    EXPECT_FALSE(enabled(WBC_CMD_STOP) || enabled(WBC_CMD_START));
    robot.pass(500);
    ASSERT_EQ(rig.state(), RUN_STOPPED);
    EXPECT_FALSE(rig.model->data.at(0)->text);

    execute(WBC_CMD_QUERYCLOSEDOC);
    // Both wishes to close are given, first for the document and then for the application. The
    // host is asked once, for the application, and the document's tick is gone.
    execute(WBC_CMD_QUERYCLOSEAPP);
    execute(WBC_CMD_START); // without a question
    execute(WBC_CMD_DOCUMENTREADY);
    EXPECT_TRUE(rig.model->data.at(1)->text);
    EXPECT_EQ(listener->heard, "close application;");
    EXPECT_FALSE(checked(WBC_CMD_QUERYCLOSEDOC));
    EXPECT_EQ(chosen(IDC_WORKFLOWBOX), u"Careful");
}

// One of the two pages has passed the zone step when the run is stopped. The file then gains a
// step, and the run has to go on with the new list of steps while remembering which page was
// ready.
TEST_F(WbcTest, AWorkflowThatIsEditedInAPauseGoesOnWithItsPages) {
    addPages({u"One", u"Two"});
    const CComBSTR path = addWorkflow("Careful", "zone\n");
    bar.SelectWorkflow(path);
    answerDialog(IDD_WBC_WORKFLOWSTART, IDC_WBC_START_ALL);
    press(IDC_WORKFLOWBUTTON);
    rig.handler->SignalStep(0, HM::UTRES_PAGEDONE);
    execute(WBC_CMD_STOP);
    ASSERT_EQ(rig.state(), RUN_STOPPED);

    rig.write(u"Careful.xwf", "workflow 1\nname=Careful\nzone\nrecognise\n");
    // Writing the file isn't enough; this notice makes the bar read it again. Two stations of 150
    // with a gap of 5 make the view 305 wide.
    resources->ResourceChanged(RES_TYPE_WORKFLOW, CComVariant(path));
    EXPECT_EQ(part(IDC_WORKFLOWVIEW).size().cx, 2 * 150 + 5) << "its two stations";
    execute(WBC_CMD_START); // without a question
    // One page is reported ready here, since the other was done before the pause. If that had been
    // forgotten, the zone step would go on waiting and the pages would get no text.
    execute(WBC_CMD_PAGEREADY);
    EXPECT_TRUE(rig.model->data.at(0)->text && rig.model->data.at(1)->text);

    bar.SelectWorkflow(path); // begins anew
    EXPECT_EQ(rig.state(), RUN_FILE);
}

TEST_F(WbcTest, AVanishedWorkflowIsToldOfAndNothingElseRuns) {
    const CComBSTR path = addWorkflow("Gone", "load\n");
    bar.SelectWorkflow(path);
    robot.next(Robot::File, [&] { robot.key(VK_ESCAPE); });
    // The first start shows that the workflow runs while its file exists. After the file is
    // deleted the same command must give a message instead.
    execute(WBC_CMD_START);
    DeleteFileW(path);
    expectMessage();
    execute(WBC_CMD_START);
    // The choice falls back to the three steps but these aren't started: no answer is ready for
    // the file dialog they would open.
    EXPECT_TRUE(checked(WBC_CMD_123));
    expectMessage();
    EXPECT_EQ(bar.SelectWorkflow(path), E_FAIL);
}

TEST_F(WbcTest, StartAsksTheHostForADocument) {
    bar.Detach();
    // The host is asked but attaches nothing, so this press does no more than that. At the second
    // press it attaches a document during the question, and the run begins at once, as the file
    // dialog shows.
    press(IDC_WORKFLOWBUTTON);
    listener->onQueryDocument = [&] { bar.Attach(rig.document); };
    robot.next(Robot::File, [&] { robot.key(VK_ESCAPE); });
    press(IDC_WORKFLOWBUTTON);
    EXPECT_EQ(listener->heard, "document;document;");
}

TEST_F(WbcTest, AnAnswerAboutOneDocumentNeverRunsOnAnother) {
    addPages({u"One"});
    // The value is 1 and not VARIANT_TRUE, which is -1, so anything but zero has to count as a
    // refusal. The run ends before it begins, and no "leave" follows the "enter".
    helper->cancel = 1;
    execute(WBC_CMD_START);
    EXPECT_EQ(helper->heard, "enter;");
    helper->cancel = VARIANT_FALSE;
    robot.next(Robot::Dialog, [&](Seen dialog) {
        // The document is exchanged while the start dialog is open, and then OK is pressed. The
        // answer was meant for the first document, so it must start nothing on the new one, and
        // the first gets no text either.
        bar.Attach(CreateHostDocument(rig.application));
        robot.click(dialog.item(IDOK));
    });
    execute(WBC_CMD_START); // an error message would be left unanswered
    EXPECT_FALSE(rig.model->data.at(0)->text);
}

TEST_F(WbcTest, TheResultsNameWhatWentWrongInTheLastRun) {
    execute(WBC_CMD_WFRESULT);
    const Seen dialog = robot.window(u"Workflow Results"), list = dialog.item(IDC_WBC_RESULTLIST);
    // One file is a picture and the other is not, so the run yields one page and one error.
    rig.setInput({rig.picture(u"good.png"), rig.write(u"bad.png", "no picture")});
    expectMessage();
    execute(WBC_CMD_SOURCE_START);
    EXPECT_EQ(pageCount(), 1);
    EXPECT_EQ(list.rows(), Texts{u"Error"});
    EXPECT_EQ(list.cell(0, 1), u"bad.png");
    robot.click(dialog.item(IDC_WBC_INFORMATION));
    EXPECT_EQ(list.rows(), (Texts{u"Information", u"Error"}));
    // With information shown, the error moves from row 0 to row 1, and the selection has to move
    // along with it.
    EXPECT_EQ(list.selected(), 1);
    snapshot(dialog, "results");

    rig.handler->SelectStep(STEP_LOAD, nullptr, nullptr); // has no results yet
    // The flag decides whether the list keeps the rows it has or takes over the step's empty
    // results. Keeping comes first, because once the list is empty there would be nothing left to
    // keep.
    for (const bool inPlace : {true, false}) {
        SendMessageW(host.own(), WM_WBC_UPDATEWFRESULT, 0, inPlace);
        EXPECT_EQ(list.rows().empty(), !inPlace);
    }

    robot.next(Robot::File, [&] {
        EXPECT_EQ(list.rows(), Texts());
        robot.key(VK_ESCAPE);
    });
    execute(WBC_CMD_SOURCE_START);
    robot.click(dialog.item(IDC_WBC_WARNINGS));
    robot.key(VK_ESCAPE);
    EXPECT_FALSE(checked(WBC_CMD_WFRESULT));
}

TEST_F(WbcTest, TheAssistantMakesAWorkflowAndAStationOpensItsSettings) {
    listener->files[RES_TYPE_USERDICTIONARY] = {u"/words/medical.ud"};
    robot.next(Robot::Dialog, [&](Seen dialog) {
        robot.type(u"Read");
        robot.doubleClick(dialog.item(AssistantDialog::typeList).row(u"Recognize"));
        EXPECT_EQ(dialog.item(AssistantDialog::firstChoice).rows().size(), 2u); // none, and the host's file
        robot.click(dialog.item(IDOK));
    });
    robot.choose(box(IDC_WORKFLOWBOX), u"New Workflow...");
    EXPECT_EQ(chosen(IDC_WORKFLOWBOX), u"Read");

    robot.next(Robot::Menu, [&](Seen menu) { robot.click(menu.row(u"Edit Step...")); });
    robot.next(Robot::Dialog, [&](Seen dialog) {
        EXPECT_FALSE(dialog.item(AssistantDialog::addButton).enabled());
        // The typed text is added to the old name and makes "Read All". The host hears that
        // Read.xwf was changed, so a new name for the workflow doesn't rename its file.
        robot.click(dialog.item(AssistantDialog::nameField));
        robot.type(u" All");
        robot.click(dialog.item(IDOK));
    });
    robot.rightClick(part(IDC_WORKFLOWVIEW).at(60, 15));
    EXPECT_EQ(listener->heard, "created Read.xwf;changed Read.xwf;");
    EXPECT_EQ(chosen(IDC_WORKFLOWBOX), u"Read All");
}

TEST_F(WbcTest, ImportsWorkflowsOnly) {
    // A second rig lends its folder, so the imported files lie outside the host's own.
    const WorkflowRig elsewhere;
    answerFileDialog(robot, elsewhere.write(u"damaged.xwf", "nonsense"));
    expectMessage();
    execute(WBC_CMD_IMPORTWORKFLOW);
    answerFileDialog(robot, elsewhere.write(u"far.xwf", "workflow 1\nname=Far\nload\n"));
    execute(WBC_CMD_IMPORTWORKFLOW);
    EXPECT_EQ(listener->heard, "created far.xwf;");
    EXPECT_EQ(chosen(IDC_WORKFLOWBOX), u"Far");
    // The workflow is now found in the host's folder too: importing copies the file. The damaged
    // one was never announced.
    EXPECT_NE(rig.read(u"far.xwf"), "");
}

TEST_F(WbcTest, SavingKeepsAStoppedWorkflowAndTheChoices) {
    addPages({u"One"});
    execute(WBC_CMD_SOURCE_CAMERA);
    execute(WBC_CMD_PROCESS_LEGAL);
    bar.SelectWorkflow(addWorkflow("Halfway", "zone\nrecognise\n"));
    answerDialog(IDD_WBC_WORKFLOWSTART, IDC_WBC_START_CURRENT);
    commands->ExecuteCommand(WBC_CMD_START);
    const CComBSTR file(rig.folder.file(u"saved.kwy").c_str());
    // A running workflow can't be saved with its document. The same call succeeds as soon as the
    // run has stopped.
    EXPECT_EQ(bar.Save(file), E_ACCESSDENIED);
    execute(WBC_CMD_STOP);
    ASSERT_EQ(rig.state(), RUN_STOPPED);
    EXPECT_EQ(bar.Save(file), S_OK);
    robot.pass(500);

    const CComPtr<IHDocument> other = CreateHostDocument(rig.application);
    // Another document with other choices comes in between. What is seen after Load must therefore
    // come from the saved file and not from what the bar still held.
    bar.Attach(other);
    execute(WBC_CMD_SOURCE_LOAD);
    execute(WBC_CMD_PROCESS_TABLE);
    EXPECT_EQ(bar.Load(file), S_OK);
    robot.pass(500);
    EXPECT_EQ(chosen(IDC_WORKFLOWBOX), u"Halfway");
    execute(WBC_CMD_123);
    EXPECT_TRUE(checked(WBC_CMD_SOURCE_CAMERA) && checked(WBC_CMD_PROCESS_LEGAL) &&
                enabled(WBC_CMD_TARGET_START));
    CComBSTR name;
    // The stopped workflow travels inside the document, where it can be found under its name.
    other->GetEmbeddedName(HM::EMBEDDED_WORKFLOW, 0, &name);
    EXPECT_EQ(name, u"Halfway");
}

TEST_F(WbcTest, SavesTheDocumentAlsoWhenItsStoppedWorkflowCannotBeKept) {
    addPages({u"One"});
    bar.SelectWorkflow(addWorkflow("Halfway", "zone\nrecognise\n"));
    answerDialog(IDD_WBC_WORKFLOWSTART, IDC_WBC_START_CURRENT);
    commands->ExecuteCommand(WBC_CMD_START);
    execute(WBC_CMD_STOP);
    ASSERT_EQ(rig.state(), RUN_STOPPED);
    // The folder is a setting of the whole simulated machine, so the old value is put back, and
    // only after the clock has moved on, so that all of the saving meets the missing folder.
    const std::u16string former = platform::machine().temporaryFolder;
    platform::changeMachine([](platform::Machine& machine) { machine.temporaryFolder = u"/missing/"; });
    EXPECT_EQ(bar.Save(CComBSTR(rig.folder.file(u"saved.kwy").c_str())), S_OK);
    robot.pass(500);
    platform::changeMachine([&](platform::Machine& machine) { machine.temporaryFolder = former; });
    EXPECT_EQ(rig.reported(HM::WFSEVERITY_INFO), u"saved.kwy;");
}

TEST_F(WbcTest, TheChosenWorkflowFileOutlastsSavingAndComesBackOnOpening) {
    addPages({u"One"});
    bar.SelectWorkflow(addWorkflow("Reading", "preprocess\nrecognise\n"));
    const CComBSTR file(rig.folder.file(u"saved.kwy").c_str());
    bar.Save(file);
    robot.pass(500);
    EXPECT_EQ(chosen(IDC_WORKFLOWBOX), u"Reading");
    EXPECT_EQ(rig.reported(HM::WFSEVERITY_INFO), u"saved.kwy;") << "the last run's results stay";

    const CComPtr<IHDocument> other = CreateHostDocument(rig.application);
    bar.Attach(other);
    execute(WBC_CMD_123);
    bar.Load(file);
    robot.pass(500);
    EXPECT_EQ(chosen(IDC_WORKFLOWBOX), u"Reading");
    EXPECT_EQ(part(IDC_WORKFLOWVIEW).size().cx, 2 * 150 + 5) << "its two stations";
    answerDialog(IDD_WBC_WORKFLOWSTART, IDC_WBC_START_ALL);
    execute(WBC_CMD_START);
    EXPECT_TRUE(StoreOf(other)->data.at(0)->text);

    // A workflow that is merely chosen is looked for in its file when the document is opened. Once
    // the file is gone, the three steps take its place without a message.
    DeleteFileW(rig.folder.file(u"Reading.xwf").c_str());
    bar.Load(file);
    robot.pass(500);
    EXPECT_TRUE(checked(WBC_CMD_123));
}

TEST_F(WbcTest, TheAssistantWritesTemplatesThatTheHostHearsOfAndTheBarOffers) {
    addPages({u"One"});
    rig.document->put_Active(VARIANT_TRUE);
    robot.next(Robot::Dialog, [&](Seen dialog) {
        robot.type(u"Forms");
        robot.doubleClick(dialog.item(AssistantDialog::typeList).row(u"Zone Images"));
        expectMessage(); // no zones yet
        robot.click(dialog.item(AssistantDialog::createButton));
        // The zone is drawn while the assistant is open, so the same button that has just
        // complained can now write a template.
        HM::ZoneModel(rig.model, rig.model->data.at(0)).create({100, 100, 900, 900}, HM::ZT_TEXT, false);
        answerFileDialog(robot, rig.folder.file(u"Corner"));
        robot.click(dialog.item(AssistantDialog::createButton));
        // A damaged template is refused with a message, and "Corner" stays chosen.
        answerFileDialog(robot, rig.write(u"bad.zon", "?"));
        expectMessage();
        robot.click(dialog.item(AssistantDialog::browseButton));
        EXPECT_EQ(dialog.item(AssistantDialog::firstChoice).text(), u"Corner");
        snapshot(dialog, "assistant-template");

        robot.doubleClick(dialog.item(AssistantDialog::typeList).row(u"Enhance Images"));
        // The answer to the inner dialog has to be laid ready before the button further down opens
        // it. The space bar turns off straightening, which is read back from the written template
        // at the end.
        robot.next(Robot::Dialog, [&](Seen options) {
            robot.key(VK_SPACE);
            snapshot(options, "enhancement");
            answerFileDialog(robot, rig.folder.file(u"Gentle"));
            robot.click(options.item(IDOK));
        });
        robot.click(dialog.item(AssistantDialog::createButton));
        robot.click(dialog.item(IDOK));
    });
    execute(WBC_CMD_CREATEWORKFLOW);
    // Both templates are announced before the workflow that refers to them.
    EXPECT_EQ(listener->heard, "created Corner.zon;created Gentle.ipp;created Forms.xwf;");
    EXPECT_TRUE(contains(rig.read(u"Forms.xwf"), "Corner.zon") &&
                contains(rig.read(u"Forms.xwf"), "Gentle.ipp"));
    EXPECT_FALSE(HM::readEnhancementTemplate(rig.folder.file(u"Gentle.ipp")).value().straighten);
    EXPECT_EQ(BarSettings::ReadText(BarSettings::defaults, BarSettings::preprocessTemplateFolder),
              platform::splitPath(rig.folder.file(u"Gentle.ipp")).folder.c_str());

    robot.choose(box(IDC_PROCESSBOX), u"Corner");
    bar.AttachEngine(rig.application); // the host doesn't list the file, but new documents start with it
    bar.Attach(CreateHostDocument(rig.application));
    EXPECT_EQ(chosen(IDC_PROCESSBOX), u"Corner");
}

TEST_F(WbcTest, WithoutAScannerTheWizardComesFirst) {
    // Scan sources that have no scanner until their wizard has set one up. The test decides
    // through setsUp whether the next wizard succeeds; isSetUp holds what came of it.
    struct Scanners final : platform::Object<IScanSources> {
        ChosenScanner* scanner = nullptr;
        bool setsUp = false, isSetUp = false;
        HRESULT GetItem(LONG index, IScanSource** source) override {
            return isSetUp ? scanner->GetItem(index, source) : E_FAIL;
        }
        // The wizard reports S_OK even if the user gives up, so success shows only in whether
        // GetItem then finds a scanner.
        HRESULT RunWizard(BSTR name, HWND owner) override { return isSetUp = setsUp, S_OK; }
    };
    addPages({u"Sheet"});
    const CComPtr<Scanners> scanners = new Scanners;
    scanners->scanner = &ScannerOf(rig.application);
    scanners->scanner->paper = {rig.model->data.at(0)->picture};
    SetScanners(rig.application, scanners);
    resources->ResourceChanged(RES_TYPE_SCANNER, CComVariant());
    EXPECT_EQ(menu(WBC_GRP_INPUTSOURCES), (Menu{WBC_CMD_SOURCE_LOAD, WBC_CMD_SOURCE_CAMERA,
                                                WBC_CMD_SOURCE_SCAN, WBC_CMD_FIRSTINPUTLINK}));

    execute(WBC_CMD_SOURCE_SCAN_EXEC); // the user gives up
    EXPECT_EQ(helper->heard, "enter;leave;");
    EXPECT_EQ(pageCount(), 1);
    scanners->setsUp = true;
    // The failed try left scanning as the chosen source, so the plain start command leads to the
    // wizard again. This time the scan follows in the same run, and the menu gains the colour
    // modes.
    execute(WBC_CMD_SOURCE_START);
    EXPECT_EQ(listener->heard, "changed ;changed ;");
    EXPECT_EQ(menu(WBC_GRP_INPUTSOURCES),
              (Menu{WBC_CMD_SOURCE_LOAD, WBC_CMD_SOURCE_CAMERA, WBC_CMD_SOURCE_SCANCOLOR,
                    WBC_CMD_SOURCE_SCANGRAYSCALE, WBC_CMD_SOURCE_SCANBW, WBC_CMD_FIRSTINPUTLINK}));
    EXPECT_EQ(pageCount(), 2);
}

TEST_F(WbcTest, AScannerWithOtherColorModesHasAPlainEntry) {
    struct HalftoneScanner final : ChosenScanner {
        // The scanner knows none of the three modes that have entries of their own. The menu must
        // offer plain scanning, and the earlier choice of colour has to move over to it.
        HRESULT GetCapabilities(LONG* modes) override { return *modes = SCAN_HALFTONE, S_OK; }
    };
    execute(WBC_CMD_SOURCE_SCANCOLOR);
    const CComPtr<HalftoneScanner> scanner = new HalftoneScanner;
    SetScanners(rig.application, scanner);
    resources->ResourceChanged(RES_TYPE_SCANNER, CComVariant());
    EXPECT_EQ(menu(WBC_GRP_INPUTSOURCES), (Menu{WBC_CMD_SOURCE_LOAD, WBC_CMD_SOURCE_CAMERA,
                                                WBC_CMD_SOURCE_SCAN, WBC_CMD_FIRSTINPUTLINK}));
    EXPECT_TRUE(checked(WBC_CMD_SOURCE_SCAN));
}

TEST_F(WbcTest, TheSelectedInputMayBeADataObject) {
    const BITMAPINFOHEADER header{
        .biSize = sizeof header, .biWidth = 40, .biHeight = 30, .biPlanes = 1, .biBitCount = 24};
    // A row of 40 pixels takes 120 bytes, a multiple of four, so it needs no padding: 3600 bytes
    // of white follow the header of 40.
    std::vector<uint8_t> bitmap(sizeof header + 40 * 30 * 3, 0xFF);
    std::memcpy(bitmap.data(), &header, sizeof header);
    OpenClipboard(host.window);
    EmptyClipboard();
    // After this call the memory belongs to the clipboard and must not be freed here. Closing
    // comes next, so that OleGetClipboard can get at the picture.
    SetClipboardData(CF_DIB, platform::makeGlobal(bitmap));
    CloseClipboard();
    CComPtr<IDataObject> data;
    ASSERT_EQ(OleGetClipboard(&data), S_OK);

    addPages({u"One", u"Two"});
    bar.put_Mode(WBC_MODE_1_23);
    // The handler is an object but holds no data that could be loaded, so it is refused at once
    // and not at the next run.
    EXPECT_EQ(bar.put_SelectedInput(CComVariant(static_cast<IUnknown*>(rig.handler))), E_INVALIDARG);
    host.put(u"SelectedInput", static_cast<IUnknown*>(data));
    press(IDC_SOURCEBUTTON);
    ASSERT_EQ(pageCount(), 1);
    EXPECT_EQ(rig.model->data.at(0)->picture->height(), 30);
    robot.next(Robot::File, [&] { robot.key(VK_ESCAPE); }); // it served once
    press(IDC_SOURCEBUTTON);
}
