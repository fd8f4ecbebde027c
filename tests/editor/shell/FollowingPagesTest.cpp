/*
 * Drives a hosted text editor through its window and checks that it follows what happens around
 * it: page turns, recognition, training, a second view, the host's menus and help. The robot types
 * and clicks; the tests then compare the text on view, the stored text and the page's state flags.
 * Answers to modal windows are queued with robot.next before the call that opens them, since that
 * call doesn't return until they close. The second half lets the editor open a saved file by
 * itself, next to the host's own document.
 */
#include "tests/editor/shell/ShellRig.h"

#include "controls/imageviewer/IvcTypes.h"
#include "editor/proofing/ResourceIds.h"
#include "frame/control/EventParameters.h"
#include "platform/mfc/Ole.h"
#include "toolkit/learn/TrainingSet.h"
#include "toolkit/support/CompoundFile.h"
#include "toolkit/support/NotifyHandler.h"

using FollowingPages = ShellTest;

// A page without text leaves the editor not ready until recognition supplies some. Showing a page
// sets PS_CHECKED but must not count as a change.
TEST_F(FollowingPages, ShowsTheActivePageOnceItHasText) {
    open({u"first page"});
    addUnrecognisedPage();
    EXPECT_EQ(tec.text(), u"first page");
    EXPECT_TRUE(has(0, HM::PS_CHECKED));
    EXPECT_FALSE(has(0, HM::PS_MODIFIED));

    model.goTo(1, false);
    EXPECT_FALSE(tec.editorView().IsPageReady());
    run(STEP_RECOGNIZE);
    EXPECT_EQ(tec.text(), u"not read yet");
    model.rotate(document[1], HM::ROTATE_RIGHT); // which drops the text
    EXPECT_FALSE(tec.editorView().IsPageReady());
}

// Pages can be pasted only while the view that copied them owns the clipboard.
TEST_F(FollowingPages, TurningThePageLeavesAnotherViewsClipboardData) {
    open({u"first page", u"second page"});
    auto* const copied = new COleDataSource;
    // From here the clipboard keeps the data source, so the test holds a bare pointer and uses it
    // for comparison alone.
    copied->SetClipboard();
    model.goTo(1, false);
    EXPECT_EQ(tec.text(), u"second page");
    EXPECT_EQ(COleDataSource::GetClipboardOwner(), copied);
    COleDataSource::FlushClipboard();
}

TEST_F(FollowingPages, TwoEditorsOfOneDocumentShowTheSameText) {
    open({u"one two"});
    const HostedTec other({900, 0, 1280, 400});
    ASSERT_EQ(other.control->Attach(document.host), S_OK);
    SetFocus(tec.view());
    robot.idle();
    const auto shown = other.view().picture();
    robot.type(u"new and ");
    robot.idle();
    const auto now = other.view().picture();
    int changed = 0;
    // Each differing pixel in the upper 200 rows counts 1; the limit of 50 keeps a few stray ones
    // from passing for new text.
    for (int y = 0; y < 200; ++y)
        for (int x = 0; x < shown->width; ++x)
            changed += now->pixel(x, y) != shown->pixel(x, y);
    EXPECT_GT(changed, 50) << "without a click";
    EXPECT_EQ(other.text(), u"new and one two");

    // Letter 13 of "new and one two" is the 'w' of "two". The edit now runs the other way, from
    // the second editor to the first.
    robot.doubleClick(other.letter(13));
    EXPECT_EQ(other.selection(), u"two");
    robot.type(u"three");
    robot.idle();
    EXPECT_EQ(tec.text(), u"new and one three");

    tec.select(8, 3);
    tec.run(TEC_CMD_FONT_BOLD); // changes no number of the page
    robot.idle();
    other.select(8, 3);
    EXPECT_EQ(other.get(u"SelBold").boolVal, VARIANT_TRUE);
}

// Dragging normally moves text, but a read-only source must keep its own, so the drop has to copy.
// "take" lands before letter 2 of "here ", which gives "he" + "take" + "re ".
TEST_F(FollowingPages, TextDraggedFromAReadOnlyEditorStaysThere) {
    open({u"take this"});
    RecognisedDocument target;
    target.add(u"here ");
    const HostedTec other({900, 0, 1280, 400});
    ASSERT_EQ(other.control->Attach(target.host), S_OK);
    tec.control->put_ReadOnly(VARIANT_TRUE);
    tec.select(0, 4);
    robot.idle();
    robot.drag({tec.letter(1), tec.letter(7), other.letter(2)});
    EXPECT_EQ(target.text(0), u"hetakere ");
    EXPECT_EQ(document.text(0), u"take this");
}

TEST_F(FollowingPages, OpeningAFileReplacesThePage) {
    open({u"first page", u"second page"});
    model.goTo(1, false);
    ASSERT_EQ(HM::saveDocument(model, rig.folder.file(u"a.kwy")), S_OK);
    robot.type(u"later ");
    ASSERT_EQ(HM::openDocument(model, rig.folder.file(u"a.kwy")), S_OK);
    EXPECT_EQ(tec.text(), u"second page");
}

TEST_F(FollowingPages, AnEditReachesStateAndStatisticsAndSavingKeepsItsUndo) {
    open({u"first page"});
    run(STEP_SAVE, u"a.kwy");
    robot.type(u"my own ");
    robot.idle();
    EXPECT_FALSE(has(0, HM::PS_SAVED));
    EXPECT_EQ(document[0].edited, 1);
    EXPECT_EQ(document[0].statistics[HM::STAT_WORDS], 4);

    run(STEP_SAVE, u"a.kwy");
    EXPECT_TRUE(has(0, HM::PS_SAVED));
    // Saving in between must not cut the undo history: one step still takes back the whole typed
    // "my own ".
    tec.control->Undo();
    EXPECT_EQ(tec.text(), u"first page");
}

TEST_F(FollowingPages, NewTrainingIsOfferedToThePagesThatFollow) {
    open({u"one", u"two", u"three", u"four"});
    // Visits the pages that open has not shown and stops on page 1, so that the later jump to page
    // 3 has a page in between.
    for (const int index : {3, 2, 1})
        model.goTo(index, false);
    const POINT ink[] = {{0, 0}, {9, 9}};
    learn::currentSet().add(learn::Glyph(ink), u"x", {150, 150});
    const GUID trained = learn::currentSet().guid = HM::CLSID_RecA;

    int paints = 0;
    robot.next(Robot::Dialog, IDD_APPLYTRAINING, [&] {
        robot.key(VK_RETURN);
        // Counted while the dialog is being answered. One more paint is allowed from there to page
        // 3, so a page passed on the way must not be drawn.
        paints = tec.view().paints();
    });
    model.goTo(3, false);
    EXPECT_EQ(tec.view().paints(), paints + 1) << "the pages in between pass unseen";
    robot.idle();
    for (int index = 0; index < 4; ++index)
        EXPECT_TRUE(document[index].trainingGuid == trained && has(index, HM::PS_CHECKED)) << index;
    EXPECT_EQ(tec.text(), u"four");
    EXPECT_EQ(robot.windows().size(), 1u);
}

// The added shape is missing from the file, and leaving the file raises the question. No leaves 0
// shapes in it, Yes writes 1; the current set is emptied either way.
TEST_F(FollowingPages, ChangedTrainingReachesItsFileOnlyIfThePersonWants) {
    open({u"one"});
    const std::u16string file = rig.folder.file(u"letters.training");
    const POINT ink[] = {{0, 0}, {9, 9}};
    for (const int button : {IDNO, IDYES}) {
        ASSERT_TRUE(learn::TrainingSet().save(file));
        tec.editorView().SetTrainingFile(file.c_str(), FALSE);
        learn::currentSet().add(learn::Glyph(ink), u"x", {150, 150});
        robot.next(Robot::MessageBox, [&](Seen box) { robot.click(box.item(button)); });
        tec.editorView().SetTrainingFile(u"", FALSE);
        EXPECT_TRUE(learn::currentSet().shapes().empty());
        EXPECT_EQ(learn::TrainingSet::load(file)->shapes().size(), size_t(button == IDYES));
    }
}

TEST_F(FollowingPages, TrainingWithoutAFileIsReplacedOnlyAfterAQuestion) {
    open({u"one"});
    const std::u16string other = rig.folder.file(u"other"), saved = rig.folder.file(u"saved");
    ASSERT_TRUE(learn::TrainingSet().save(other));
    // Makes a set with one unsaved shape, then asks for another file. The result tells whether the
    // editor took that file.
    const auto trainAndLoadOther = [&] {
        const POINT ink[] = {{0, 0}, {9, 9}};
        tec.editorView().GetTrainingDataHandler()->Load("");
        learn::currentSet().add(learn::Glyph(ink), u"x", {150, 150});
        tec.editorView().SetTrainingFile(other.c_str(), FALSE);
        return tec.editorView().GetTrainingFile() == other;
    };
    const auto answer = [&](int button) {
        // The button is captured by value because the handler runs after this lambda has returned,
        // when its parameter no longer exists.
        robot.next(Robot::MessageBox, [&, button](Seen box) { robot.click(box.item(button)); });
    };
    answer(IDNO);
    EXPECT_TRUE(trainAndLoadOther());

    answer(IDYES);
    // Escape in the file dialog must not lose the set: the question comes again, and the second
    // Yes leads to a name. The answers are used in the order in which they are queued.
    robot.next(Robot::File, [&] { robot.key(VK_ESCAPE); });
    answer(IDYES);
    answerFileDialog(robot, saved);
    EXPECT_TRUE(trainAndLoadOther());
    EXPECT_EQ(learn::TrainingSet::load(saved)->shapes().size(), 1u);

    const auto host = platform::make<HelperCallback>();
    // With cancel set the question can't be put. Nobody can then agree to lose the shape, so the
    // other file is not taken.
    host->cancel = VARIANT_TRUE;
    DWORD cookie = 0;
    AtlAdvise(tec.control, host, IID_ICmnVisualUIHelperCallback, &cookie);
    EXPECT_FALSE(trainAndLoadOther()) << "the host allows no question";
    EXPECT_EQ(learn::currentSet().shapes().size(), 1u);
}

TEST_F(FollowingPages, ZoneValidationWalksTheBlocksOfAPageThatWasReadWithoutZones) {
    PageDraft draft({6000, 3000});
    draft.text({300, 300, 5700, 900}, u"First block");
    draft.picture({300, 1000, 2000, 1800});
    draft.text({300, 2000, 5700, 2600}, u"Second block");
    std::shared_ptr<store::Picture> picture;
    // The text that composing returns is ignored: the page gets the picture alone, so its blocks
    // must come from recognition.
    KernelComposePage(*draft.finish(), 100, picture);
    model.insert(-1, {model.newPage(picture)});
    open({});
    run(STEP_RECOGNIZE);
    tec.run(TEC_CMD_ZONE_TOGGLE_VALIDATION);
    EXPECT_EQ(tec.selection(), u"First block");
    robot.type(u"Corrected");
    // The next stop is the second text block; the picture between is passed over. As nothing
    // follows, the command is then disabled.
    tec.run(TEC_CMD_ZONE_NEXT);
    EXPECT_EQ(tec.selection(), u"Second block");
    EXPECT_FALSE(tec.enabled(TEC_CMD_ZONE_NEXT));
    EXPECT_EQ(document.text(0), u"Corrected\nSecond block");
}

TEST_F(FollowingPages, ZoneTextFromTheImageViewerBesideItIsNotDropped) {
    open({u"first page"});
    const HostedControl<IIvc> viewer(u"Lumeric.Ivc", {900, 0, 1280, 400});
    CComQIPtr<ICmnVisual>(viewer.control)->Int_Attach(document.host);
    LONG x = 0, y = 0;
    robot.idle();
    viewer.control->ConvImgToWindow(200, 80, &x, &y); // inside the zone
    const Seen scan = viewer.own().item(AFX_IDW_PANE_FIRST);
    robot.click(scan.at(x, y));
    robot.pass(1000);
    // Queued first because the drag runs its own message loop once the pointer moves. From inside
    // that loop the pointer goes on to letter 6 and lets go over the text.
    robot.next(Robot::Drag, [&] {
        robot.move(tec.letter(6));
        robot.release();
    });
    robot.press(scan.at(x, y));
    robot.move(tec.letter(3));
    EXPECT_EQ(document.text(0), u"first page");
}

TEST_F(FollowingPages, TheHostMayDestroyTheEditorInsideTheTrainingQuestion) {
    open({u"one", u"two"});
    const POINT ink[] = {{0, 0}, {9, 9}};
    learn::currentSet().add(learn::Glyph(ink), u"x", {150, 150});
    learn::currentSet().guid = HM::CLSID_RecA;
    // Destroys the editor while its own dialog is open and gives no answer. The page turn has to
    // finish all the same.
    robot.next(Robot::Dialog, [&] { tec.window.DestroyWindow(); });
    model.goTo(1, false);
    robot.idle();
    EXPECT_EQ(model.data.active, 1);
}

TEST_F(FollowingPages, ADraggedObjectIsAnnouncedInTwips) {
    struct Listener {
        std::string heard;
        void hear(const CFrameworkEvent& event) {
            for (const char* name : {HM::EPN_TEC_X, HM::EPN_TEC_Y, HM::EPN_TEC_CX})
                heard += std::to_string(EventLong(event, name, -1)) + " ";
        }
    } listener;
    const __event_info_class<Listener> events[] = {
        {HM::ESN_TEC, HM::EN_TEC_DRAWPOS, &Listener::hear, EventDelivery::Direct},
        {HM::ESN_TEC, HM::EN_TEC_DRAWRECT, &Listener::hear, EventDelivery::Direct},
        {}};
    CEventSubscription subscription(events, LogChannel::Editor);
    subscription.Register(model.root, &listener, nullptr, "listener", "test");
    open({u"one"});
    tec.control->put_Zoom(200);

    // At 96 dpi and a zoom of 200 a pixel is 7.5 twips, so 96 and 192 pixels become 720 and 1440.
    // The next call gives a position with -1 in it, gets no new mark, and the old place is
    // announced again. The rectangle is 288 - 96 = 192 pixels wide, hence 1440.
    const CPoint mark = tec.editorView().FollowPositionInImgView({-1, -1}, {96, 192});
    EXPECT_EQ(tec.editorView().FollowPositionInImgView(mark, {5, -1}), CPoint(-1, -1));
    tec.editorView().SetSeletedobjInImgView({96, 0, 288, 96});
    EXPECT_EQ(listener.heard, "720 1440 -1 720 1440 -1 720 0 1440 ");
}

TEST_F(FollowingPages, F1AsksTheHostForHelp) {
    open({u"one"});
    robot.key(VK_F1, {VK_SHIFT});
    EXPECT_FALSE(CNotifyHandler::GetInstance().takeLast());
    robot.key(VK_F1);
    const auto request = CNotifyHandler::GetInstance().takeLast();
    ASSERT_TRUE(request);
    EXPECT_EQ(std::tuple(request->code, request->window, request->data),
              std::tuple(100, HWND(tec.view()), 999u));
}

TEST_F(FollowingPages, TheHelpContextFollowsTheFormat) {
    const auto context = [&] {
        return SendMessageW(tec.view(), WM_HELPHITTEST, 0, MAKELPARAM(100, 100)) - 0x10000;
    };
    EXPECT_EQ(context(), 9931);
    open({u"one"});
    for (const TECFORMATS format : {TEC_FMT_PLAINTEXT, TEC_FMT_FORMATTEDTEXT, TEC_FMT_FACSIVIEW}) {
        tec.control->put_Format(format);
        EXPECT_EQ(context(), 9932 + format);
    }
}

TEST_F(FollowingPages, TheContextMenuHasTheHostsItems) {
    open({u"one"});
    CEditorView& view = tec.editorView();
    view.m_bDefaultMenu = FALSE;
    EXPECT_FALSE(view.OnTrackPopupMenu(nullptr, 0, 100, 200, &view, nullptr));
    EXPECT_FALSE(view.SetCustomMenuGroup(ID_TEC_GRP_LAST + 1, {}));
    // Two of these four entries may reach the menu. 4711 is a bare number, and this test gives
    // ID_TEC_GRP_VIEW no items.
    view.SetCustomMenuGroup(
        ID_TEC_GRP_MAIN,
        {{ID_TEC_SELECTALL, TRUE}, {4711, TRUE}, {ID_TEC_GRP_ZOOM, TRUE}, {ID_TEC_GRP_VIEW, TRUE}});
    // The group names itself as an item. Building the menu must stop there rather than nest
    // without end.
    view.SetCustomMenuGroup(ID_TEC_GRP_ZOOM, {{ID_TEC_GRP_ZOOM, TRUE}, {ID_TEC_ZOOM_50, TRUE}});
    command(ID_TEC_TOGGLE_CUSTOMMENU);
    robot.next(Robot::Menu, [&](Seen menu) {
        EXPECT_EQ(menu.rows().size(), 2u);
        robot.click(menu.row(0));
    });
    robot.rightClick(tec.view());
    EXPECT_EQ(tec.selection(), u"one");
}

// ---- a document file that the editor opens by itself ----

struct DocumentFiles : ShellTest {
    const std::u16string path = rig.folder.file(u"letter.kwy");

    DocumentFiles() {
        document.add(u"first page");
        document.add(u"second page");
        EXPECT_EQ(HM::saveDocument(model, path), S_OK);
    }
    // The dialog's answer is queued before the command that opens it. Typing starts at the top, so
    // one call turns "first page" into "my first page".
    void openAndType() {
        answerFileDialog(robot, path);
        command(ID_TEC_FILE_OPEN);
        SetFocus(tec.view());
        robot.type(u"my ");
    }
};

TEST_F(DocumentFiles, SaveAndSaveAsWriteTheFile) {
    openAndType();
    command(ID_TEC_FILE_SAVE);
    EXPECT_EQ(textInFile(path, 0), u"my first page");
    robot.type(u"very ");
    answerFileDialog(robot, rig.folder.file(u"copy.kwy"));
    command(ID_TEC_FILE_SAVEAS);
    command(ID_TEC_FILE_CLOSE);
    EXPECT_FALSE(tec.editorView().IsPageReady());
    EXPECT_EQ(textInFile(rig.folder.file(u"copy.kwy"), 0), u"my very first page");
    EXPECT_EQ(textInFile(path, 0), u"my first page");
}

TEST_F(DocumentFiles, APageWithoutAPictureGetsTheOneKeptBesideIt) {
    const auto picture = toolkit::readStream(path + u"|Document|Page1|Image");
    ASSERT_TRUE(picture);
    for (const std::u16string name : {u"ViewImage", u"OcrImage"}) {
        document[0].picture = nullptr;
        model.data.stamp = platform::stampOf(path); // the editor has written the file since
        ASSERT_EQ(HM::saveDocument(model, path), S_OK);
        ASSERT_TRUE(toolkit::writeStream(path + u"|Document|Page1|" + name, *picture));
        openAndType();
        command(ID_TEC_FILE_CLOSE);
        EXPECT_GT(toolkit::streamSize(path + u"|Document|Page1|Image").value_or(0), 0u);
    }
}

TEST_F(DocumentFiles, EveryWayOfClosingWritesTheChangesBack) {
    openAndType();
    command(ID_TEC_FILE_CLOSE);
    openAndType();
    tec.control->Attach(document.host);
    // The host's own page is untouched by what was typed into the file. Each of the three rounds
    // adds one "my " to the file.
    EXPECT_EQ(tec.text(), u"first page");
    tec.control->Detach();
    openAndType();
    tec.window.DestroyWindow();
    EXPECT_EQ(textInFile(path, 0), u"my my my first page");
}

// Two documents are in play: the host's, which is saved twice here, and the file that the editor
// has opened. Saving the first must not pull the second out of the editor.
TEST_F(DocumentFiles, SavingTheHostsDocumentLeavesTheFileOpen) {
    model.remove(model.data.pages);
    addUnrecognisedPage();
    open({});
    openAndType();
    ASSERT_EQ(HM::saveDocument(model, rig.folder.file(u"other.kwy")), S_OK);
    run(STEP_SAVE, u"other.txt", HM::CONVERTER_UTF8);
    EXPECT_EQ(tec.text(), u"my first page");
    command(ID_TEC_FILE_CLOSE);
}

TEST_F(DocumentFiles, FailuresAreReportedAndLoseNothing) {
    answerFileDialog(robot, rig.write(u"other.kwy", "no document"));
    expectMessage();
    command(ID_TEC_FILE_OPEN);
    EXPECT_TRUE(said("other.kwy could not be opened"));

    openAndType();
    // Without its folder the file can't be written back. The text has to stay in the editor, so
    // that a second close succeeds once the folder exists again.
    std::filesystem::remove_all(rig.folder.path());
    expectMessage();
    command(ID_TEC_FILE_CLOSE);
    EXPECT_TRUE(said("could not be saved"));
    EXPECT_EQ(tec.text(), u"my first page");
    std::filesystem::create_directory(rig.folder.path());
    command(ID_TEC_FILE_CLOSE);
    EXPECT_EQ(textInFile(path, 0), u"my first page");
}

TEST_F(DocumentFiles, ChangesThatCannotBeWrittenBackMayGoElsewhere) {
    const std::u16string elsewhere = platform::fromUtf8(testing::TempDir()) + u"elsewhere.kwy";
    const std::function<void()> endings[] = {[&] { tec.control->Attach(document.host); },
                                             [&] { tec.window.DestroyWindow(); }};
    for (const auto& end : endings) {
        ASSERT_EQ(HM::saveDocument(model, path), S_OK);
        openAndType();
        std::filesystem::remove_all(rig.folder.path());
        // Yes, Escape, Yes again, then a name: giving up on a name leads back to the question
        // instead of dropping the changes.
        robot.next(Robot::MessageBox, [&](Seen box) { robot.click(box.item(IDYES)); });
        robot.next(Robot::File, [&] { robot.key(VK_ESCAPE); });
        robot.next(Robot::MessageBox, [&](Seen box) { robot.click(box.item(IDYES)); });
        answerFileDialog(robot, elsewhere);
        end();
        EXPECT_EQ(textInFile(elsewhere, 0), u"my first page");
        std::filesystem::remove(platform::nativePath(elsewhere));
        std::filesystem::create_directory(rig.folder.path());
        // The second ending has destroyed the window; after the first, the host's document is
        // still attached and must go before the next round opens the file.
        if (IsWindow(tec.window))
            tec.control->Detach();
    }
}

TEST_F(DocumentFiles, TheHostMayDestroyTheEditorInsideTheQuestionForAnotherPlace) {
    openAndType();
    std::filesystem::remove_all(rig.folder.path());
    // Re-enters the control from within its own question, while Detach is still waiting: it is
    // attached and its window destroyed. The box may be gone by then, so its button is clicked
    // only if it exists.
    robot.next(Robot::MessageBox, [&](Seen box) {
        tec.control->Attach(document.host);
        tec.window.DestroyWindow();
        if (box.exists())
            robot.click(box.item(IDYES));
    });
    tec.control->Detach();
    EXPECT_TRUE(robot.windows().empty());
    std::filesystem::create_directory(rig.folder.path());
}

TEST_F(DocumentFiles, AnImpossibleNameIsRefused) {
    openAndType();
    // The bar separates a file from the streams inside it, as in path + "|Document|Page1|Image",
    // so a file name can't contain it. After the refusal the old file stays open and takes the
    // changes at closing.
    answerFileDialog(robot, rig.folder.file(u"a|b.kwy"));
    expectMessage();
    command(ID_TEC_FILE_SAVEAS);
    EXPECT_TRUE(said("can't contain the sign"));
    EXPECT_EQ(textInFile(path, 0), u"first page");
    command(ID_TEC_FILE_CLOSE);
    EXPECT_EQ(textInFile(path, 0), u"my first page");
}

TEST_F(DocumentFiles, AFileThatAnotherProgramHasChangedIsReplacedOnlyOnRequest) {
    openAndType();
    // Changes the open file behind the editor's back. A plain save must then refuse, while Save As
    // to the same name may replace it once the question is answered with Yes.
    rig.write(u"letter.kwy", "of another program");
    expectMessage();
    command(ID_TEC_FILE_SAVE);
    EXPECT_TRUE(said("could not be saved"));
    answerFileDialog(robot, path);
    robot.next(Robot::MessageBox, [&](Seen box) { robot.click(box.item(IDYES)); });
    command(ID_TEC_FILE_SAVEAS);
    EXPECT_EQ(textInFile(path, 0), u"my first page");
    command(ID_TEC_FILE_CLOSE);
}
