// A workflow that is stopped, fails or is changed between its runs.
#include "tests/toolkit/host/WorkflowRig.h"

#include "platform/dialogs/MessageBox.h"
#include "tests/toolkit/framework/EventLog.h"
#include "toolkit/engine/LLEPages.h"
#include "toolkit/framework/ZoneModel.h"
#include "toolkit/framework/workflow/Templates.h"
#include "toolkit/host/Hosting.h"
#include "toolkit/host/RunRecord.h"

using namespace HM;

namespace {

// Says that there is an editor, and does what a test wants of it when texts are to be marked.
class Editor : public EventLog {
public:
    // Called with the page's index each time the editor is asked to mark a text. Tests replace it
    // to edit or turn the page at that moment.
    std::function<void(int page)> mark = [](int) {};

    // Answers two kinds of event. A question for an editor window gets 1, so that the run believes
    // there is one. A request to mark a page calls mark and then reports success.
    HRESULT Invoke(IP<_IEvent> event, const char* source, const void* row) override {
        event.query();
        CComPtr<IDSVar> value;
        for (const char* window : {EPN_PROOF_EDITORHWND, EPN_TM_EDITORHWND})
            if (SUCCEEDED(event->GetEventParam(window, &value)))
                value->SetAsLong(1);
        LONG page = -1;
        // The order matters: the page number is read first, and the last condition makes value
        // refer to the result. The answer below therefore goes into the result and not into the
        // page.
        if (SUCCEEDED(event->GetEventParam(EPN_TM_PAGE, &value)) && SUCCEEDED(value->GetLong(&page)) &&
            SUCCEEDED(event->GetEventParam(EPN_TM_RESULT, &value))) { // else it is only to show the page anew
            mark(page);
            value->SetAsLong(S_OK);
        }
        return S_OK;
    }
};

// The rig is a base class and is therefore ready before the members here, so the log can use its
// model. The editor is registered beside the log, and both hear the events of a run.
struct GoingOn : testing::Test, WorkflowRig {
    platform::Robot robot;
    const CComPtr<Editor> editor = new Editor;
    const CComPtr<EventLog> log = EventLog::on(model->root);

    GoingOn() {
        CComPtr<IUnknown> manager;
        model->root->GetEventManager(&manager);
        CComQIPtr<IEventManager>(manager)->RegisterEventHandler(editor.p, "editor");
    }

    // Starts or continues the run and lets it work until it ends, stops or needs the user. Tests
    // look at the state afterwards to tell which.
    void run() {
        EXPECT_EQ(handler->Execute(EXECUTE), S_OK);
        wait();
    }
    void wait() {
        robot.idle();
        robot.pass(100);
    }
    // Runs until that event has come as often.
    void runAndStopAt(const std::string& event, int occurrence) {
        // Counts from the number seen before this run: with three earlier events and an occurrence
        // of 1, it stops at the fourth. The count includes the event that is being announced.
        log->during = [=, this, before = count(event)](const std::string& name) {
            if (name == event && count(event) == before + occurrence)
                handler->Stop();
        };
        run();
        // Otherwise the function would stay in the log during later runs.
        log->during = nullptr;
        EXPECT_EQ(state(), RUN_STOPPED);
    }
    // Answers the first open task. Without one, at(0) throws and the test fails.
    void answer(LONG result) {
        EXPECT_EQ(handler->SignalStep(RunOf(document).tasks.at(0).step, result), S_OK);
        wait();
    }
    // The index of the page that waits for the user now, or -1 when no task is open.
    int pageInTurn() const {
        const auto& tasks = RunOf(document).tasks;
        return tasks.empty() ? -1 : model->data.indexOf(*tasks[0].page);
    }
    // Compares beginnings, because a line in the log goes on with the event's parameters.
    int count(const std::string& event) const {
        return int(
            std::ranges::count_if(log->lines, [&](const auto& line) { return line.starts_with(event); }));
    }
    void addPages(const std::vector<std::u16string>& texts) {
        for (const auto& text : texts)
            addPage(text);
    }
    // Choosing a single step replaces the loaded workflow, so tests call this before they load
    // their own.
    void recognizeAll() {
        handler->SelectStep(STEP_RECOGNIZE, nullptr, nullptr);
        EXPECT_EQ(handler->Execute(EXECUTE_AND_WAIT), S_OK);
    }
    // As a person does who corrects it.
    void replaceText(int page, const std::u16string& text) const {
        PageDraft draft({5000, 2000});
        draft.text({300, 300, 4700, 1500}, text);
        // Hands over the zones' present revision with the text, so that it isn't set as one made
        // for older zones.
        model->setText(*model->data.at(page), draft.finish(), model->data.at(page)->zones->revision);
    }
    // Ends each page with a semicolon, so a page without text still shows: "corrected;;three;"
    // means that the second one has none.
    std::u16string texts() const {
        std::u16string all;
        for (const store::PageRef& page : model->data.pages) {
            for (const LLELetter& letter : page->text ? LLEGetLetters(*page->text) : std::vector<LLELetter>())
                all += letter.unit;
            all += u';';
        }
        return all;
    }
    std::string exportTo(const std::u16string& name) const {
        return "export\n  sxpFileName=" + platform::toUtf8(folder.file(name)) + "\n";
    }
    // The workflow's file as somebody else writes it.
    void change(const std::string& steps) const { write(u"steps.xwf", "workflow 1\n" + steps); }
};

// Turns the first page when the run's description changes for that time.
struct TurnAtChange : Description::Observer {
    TurnAtChange(DocumentModel& model, int changes) : model(model), changes(changes) {}
    void descriptionChanged() override {
        // Turns once, at the given change. With 1 it is the first one; with 0 the counter goes
        // straight to -1 and the page isn't turned from here.
        if (--changes == 0)
            model.rotate(*model.data.at(0), 180);
    }
    DocumentModel& model;
    int changes;
};

// Stops the run when the wanted file has been begun.
struct StopAtFile : Description::Observer {
    StopAtFile(IWFHandler& handler, std::u16string file) : handler(handler), file(std::move(file)) {}
    // The newest item is the file that has just been begun. The run is empty until a test fills it
    // in, and the test must take this observer out before it is destroyed, because the description
    // keeps a plain pointer.
    void descriptionChanged() override {
        if (run && !run->items.empty() && run->items.back().label() == file)
            handler.Stop();
    }
    IWFHandler& handler;
    const std::u16string file;
    CComPtr<Description> run;
};

} // namespace

// Stops the loading at different files. At bad.png and at b.png just a.png is in, at c.png there
// are two. The next start must bring the rest, without a page twice and without leaving one out.
TEST_F(GoingOn, LoadsOnlyTheFilesThatAreLeft) {
    const std::vector files = {picture(u"a.png"), write(u"bad.png", "no picture"), picture(u"b.png"),
                               picture(u"c.png")};
    for (const auto& [atWork, loadedBefore] : {std::pair(u"bad.png", 1), {u"b.png", 1}, {u"c.png", 2}}) {
        // Passes a copy of the list, as removing pages changes the original.
        model->remove(store::PageList(model->data.pages));
        load("load\nrecognise\n");
        setInput(files);
        StopAtFile stopper(*handler, atWork);
        log->during = [&](const std::string& event) {
            if (event == EN_WFPROCBEGIN) {
                // The run's own description is available once the run has begun, so the observer
                // joins it at that event.
                stopper.run = RunOf(document).workflow;
                stopper.run->observers.push_back(&stopper);
            }
        };
        run();
        log->during = nullptr;
        // The stopper lives for one round of the loop, and its pointer must not stay behind in the
        // description.
        stopper.run->observers.clear();
        EXPECT_EQ(state(), RUN_STOPPED);
        EXPECT_EQ(model->data.count(), loadedBefore);
        run(); // a file dialog would be left unanswered
        std::u16string names;
        for (const auto& page : model->data.pages)
            names += platform::fileName(page->sourceFile);
        EXPECT_EQ(names, u"a.pngb.pngc.png");
        EXPECT_EQ(state(), RUN_FILE);
    }

    load("load\nrecognise\n");
    setInput(files);
    // The stop comes with the third page, when nothing is left to load. Three pages from the last
    // round and three from here make 6, so the next start must add none.
    runAndStopAt(EN_NEWPAGE, 3); // the last one is in
    run();
    EXPECT_EQ(model->data.count(), 6);
    setInput({files[0]}); // a new stack isn't taken for the rest of an old one
    run();
    EXPECT_EQ(model->data.count(), 7);
}

// One page is enhanced before the stop and two after it, 3 in all. The run after that starts from
// the finished state and enhances all three again.
TEST_F(GoingOn, EnhancesEachPageOnce) {
    addPages({u"one", u"two", u"three"});
    load("preprocess\n");
    runAndStopAt(EN_WFA_OPE, 1);
    run();
    EXPECT_EQ(count(EN_IMGPREPROC), 3);
    EXPECT_EQ(state(), RUN_FILE);
    run();
    EXPECT_EQ(count(EN_IMGPREPROC), 6) << "a new run";
}

// The template puts one zone on a page, and the user draws another on the first two pages. After
// the stop, the page in question comes up again, the confirmed one doesn't, and the template must
// not replace the drawn zones.
TEST_F(GoingOn, TheUserConfirmsZonesOnceAndSeesThePageInQuestion) {
    addPages({u"one", u"two", u"three"});
    store::Page whole{.state = 0};
    whole.zones->order.push_back(
        std::make_shared<store::Zone>(store::Zone{.id = 1, .data = {.shape = RECT{0, 0, 5000, 200}}}));
    ASSERT_TRUE(writeZoneTemplate(folder.file(u"all.zon"), whole));
    load("zone\n  atmZoneTemplateFile=" + platform::toUtf8(folder.file(u"all.zon")) + "\nrecognise\n");
    const auto drawSecondZone = [&](int page) {
        ZoneModel(model, model->data.at(page)).create({0, 250, 5000, 1900}, ZT_TEXT, false);
    };
    run();
    drawSecondZone(0);
    answer(UTRES_PAGEDONE);
    EXPECT_EQ(pageInTurn(), 1);
    EXPECT_EQ(model->data.active, 1);
    drawSecondZone(1);
    handler->Stop();
    wait();
    // As if the user had looked at another page in the pause. The next start has to make page 1
    // the active one again.
    model->goTo(0, true);

    run();
    EXPECT_EQ(pageInTurn(), 1);
    EXPECT_EQ(model->data.active, 1);
    answer(UTRES_PAGEDONE);
    EXPECT_EQ(pageInTurn(), 2);
    answer(UTRES_PAGEDONE);
    const auto zones = [&](int page) { return model->data.at(page)->zones->order.size(); };
    // Two zones where one was drawn, and the template's single zone on the third page.
    EXPECT_EQ(std::vector({zones(0), zones(1), zones(2)}), (std::vector<size_t>{2, 2, 1}));
}

// Text that the template leaves out on purpose must not be read because the first forms fitted.
TEST_F(GoingOn, PagesAfterTheLastTurnStillGetTheTemplatesZones) {
    addPages({u"one", u"two", u"three", u"four"});
    // State 0 is without the background flag, so recognition keeps to the template's zone, and
    // that lies where the pages have no text.
    store::Page upperHalf{.state = 0};
    upperHalf.zones->order.push_back(
        std::make_shared<store::Zone>(store::Zone{.id = 1, .data = {.shape = RECT{0, 1600, 5000, 2000}}}));
    ASSERT_TRUE(writeZoneTemplate(folder.file(u"form.zon"), upperHalf));
    load("zone\n  atmZoneTemplateFile=" + platform::toUtf8(folder.file(u"form.zon")) + "\nrecognise\n");
    run();
    // The first page is confirmed alone. The answer on the second page then ends the turns for the
    // whole document, and the remaining pages are worked through unasked.
    answer(UTRES_PAGEDONE);
    EXPECT_EQ(pageInTurn(), 1);
    log->during = [=, this, before = count(EN_WFA_OPE)](const std::string& event) {
        if (event == EN_WFA_OPE && count(event) == before + 2) // the page after this turn
            handler->Stop();
    };
    answer(UTRES_DOCUMENTDONE);
    log->during = nullptr;
    EXPECT_EQ(state(), RUN_STOPPED);
    // The stop came before the last page, so it has no zones yet. The template must still reach it
    // in the next run, although the turns are over; without the zone, "four" would be read.
    EXPECT_EQ(model->data.at(3)->zones->order.size(), 0u);
    run();
    EXPECT_EQ(pageInTurn(), -1) << "the turns are over";
    EXPECT_EQ(state(), RUN_FILE);
    EXPECT_EQ(texts(), u";;;;") << "no text in that zone";
}

// Three of four pages are read before the stop. The corrected first page must stay as it is. The
// second is read again because its zones changed, the third because it lost its text, and the
// fourth, still "old", because it had not come up yet.
TEST_F(GoingOn, ReadingAgainSparesThePagesThatWereReadBeforeTheStop) {
    addPages({u"one", u"two", u"three", u"four"});
    recognizeAll();
    replaceText(3, u"old");
    load("recognise\n  srcReRec=1\n");
    runAndStopAt(EN_WFA_OPE, 3);
    replaceText(0, u"corrected");
    ZoneModel(model, model->data.at(1))
        .replaceAll({{.shape = RECT{0, 1600, 5000, 2000}}}, false); // no text there
    // Two half turns leave the picture upright, so it can be read as before, but the text is gone
    // after the first.
    for (int turn = 0; turn < 2; ++turn)
        model->rotate(*model->data.at(2), 180); // takes its text
    run();
    EXPECT_EQ(texts(), u"corrected;;three;four;");
}

// Nobody can save during a run, so a careful person stops it, saves, and starts it again.
TEST_F(GoingOn, SavingInAPauseDoesNotEndTheWorkflow) {
    addPages({u"one", u"two", u"three"});
    recognizeAll();
    const std::string steps = "recognise\n  srcReRec=1\n";
    load(steps);
    runAndStopAt(EN_WFA_OPE, 2);
    replaceText(0, u"corrected");
    // Saves twice, since a second run in between must not push out the interrupted one either.
    for (int time = 0; time < 2; ++time) {
        handler->SelectStep(STEP_SAVE, nullptr, nullptr);
        handler->SetOutput(CComBSTR(folder.file(u"own.kwy").c_str()), nullptr);
        EXPECT_EQ(handler->Execute(EXECUTE_AND_WAIT), S_OK);
        EXPECT_EQ(state(), RUN_IDLE);
    }
    load(steps);
    EXPECT_EQ(state(), RUN_STOPPED);
    run();
    EXPECT_EQ(texts(), u"corrected;two;three;");
    EXPECT_EQ(state(), RUN_FILE);

    runAndStopAt(EN_WFA_OPE, 2);
    // Without another step chosen in between, loading the same steps means a fresh start, unlike
    // above.
    load(steps);
    EXPECT_EQ(state(), RUN_FILE) << "chosen anew, it begins anew";
}

// A cancelled turn stops the run without finishing its page, so page 1 comes up again. The second
// round has pages that were proofread already, and the place of the stop must not be mistaken for
// done because of that.
TEST_F(GoingOn, ClosingTheProofreaderStopsTheWorkflowAtThatPage) {
    addPages({u"one", u"two", u"three"});
    recognizeAll();
    for (const bool proofedBefore : {false, true}) {
        load("proofread\n");
        run();
        answer(UTRES_PAGEDONE);
        EXPECT_EQ(pageInTurn(), 1);
        answer(UTRES_CANCELLED);
        EXPECT_EQ(state(), RUN_STOPPED);
        run();
        EXPECT_EQ(pageInTurn(), 1) << proofedBefore;
        answer(UTRES_PAGEDONE);
        EXPECT_EQ(pageInTurn(), 2) << proofedBefore;
        answer(UTRES_PAGEDONE);
        EXPECT_EQ(state(), RUN_FILE);
    }
}

// The name is found on the first page and removed there, and then the run stops. The next start
// searches both pages again and no longer finds it. It must still count as found, while the name
// that was nowhere gets a notice.
TEST_F(GoingOn, ATextThatWasRedactedBeforeTheStopCountsAsFound) {
    addPages({u"Smith", u"two"});
    recognizeAll();
    int marked = 0;
    editor->mark = [&](int page) {
        ++marked;
        if (page == 0)
            replaceText(0, u"gone");
    };
    load("redact\n  atmRedactList=Smith\n  atmRedactList=Miller\n");
    runAndStopAt(EN_WFA_OPE, 1);
    run();
    // One page before the stop and both after it.
    EXPECT_EQ(marked, 3) << "all pages once more";
    // Gathers the notices alone, as results of other severities might also contain the names.
    const std::u16string notices = [&] {
        std::u16string all;
        for (const WorkResult& result : RunOf(document).workflow->results)
            all += result.severity == WFSEVERITY_NOTICE ? result.message : u"";
        return all;
    }();
    EXPECT_EQ(notices.find(u"Smith"), std::u16string::npos);
    EXPECT_NE(notices.find(u"Miller"), std::u16string::npos);
}

// That drops its text, and a name on it would stay unseen.
TEST_F(GoingOn, AListNamesAPageThatIsTurnedWhileItIsSearched) {
    addPages({u"Marlowe"});
    for (const int atChange : {0, 1, 2, 3}) { // 0: while the editor marks the text
        recognizeAll();
        editor->mark = [&](int) {
            if (atChange == 0)
                model->rotate(*model->data.at(0), 180);
        };
        load("redact\n  atmRedactList=Marlowe\n  atmRedactText=1\n");
        TurnAtChange turner(*model, atChange);
        log->during = [&](const std::string& event) {
            // Joins when the work on the page begins, so that the changes are counted from there
            // and not from the start of the run.
            if (event == EN_WFA_OPB)
                RunOf(document).workflow->observers.push_back(&turner);
        };
        run();
        log->during = nullptr;
        RunOf(document).workflow->observers.clear();
        EXPECT_TRUE(ErrorsOf(*handler).starts_with(u"Page 1: The page is not recognized and was left out."))
            << atChange;
    }
}

// The editor finds nothing in their texts any more, but their pictures may still show it.
TEST_F(GoingOn, PicturesThatWereRedactedBeforeTheStopAreReadAgain) {
    addPages({u"Marlowe", u"two"});
    recognizeAll();
    editor->mark = [&](int page) {
        if (page == 0)
            replaceText(0, u"gone");
    };
    load("redact\n  atmRedactList=Marlowe\n  atmRedactText=1\n");
    // Kept to compare pointers: a redacted picture is a new object. Holding it also prevents its
    // address from being used again for the new one.
    const auto picture = model->data.at(0)->picture;
    runAndStopAt(EN_WFA_OPE, 2); // all texts are done
    EXPECT_EQ(model->data.at(0)->picture, picture);
    change("redact\n  atmRedactList=Marlowe\n  atmRedactList=Miller\n  atmRedactText=1\n");
    // From here on the editor leaves the texts alone, so the name can be known just from before
    // the stop.
    editor->mark = [](int) {};
    runAndStopAt(EN_WFA_OPE, 2);
    run();
    EXPECT_NE(ErrorsOf(*handler).find(u"\"Marlowe\", which is black now too"), std::u16string::npos);
    EXPECT_NE(model->data.at(0)->picture, picture);
    EXPECT_EQ(state(), RUN_FILE);
}

// A bar would lie where the name was before.
TEST_F(GoingOn, APictureThatIsTurnedBeforeItIsReadAgainStaysAsItIs) {
    addPages({u"Marlowe"});
    recognizeAll();
    replaceText(0, u"edited");
    std::shared_ptr<store::Picture> turned;
    log->during = [&](const std::string& event) {
        // The second condition keeps the page from being turned again at later events.
        if (event == EN_WFA_OPE && !turned) {
            model->rotate(*model->data.at(0), 180);
            turned = model->data.at(0)->picture;
        }
    };
    load("redact\n  atmRedactList=Marlowe\n  atmRedactText=1\n");
    run();
    EXPECT_EQ(model->data.at(0)->picture, turned);
    EXPECT_NE(ErrorsOf(*handler).find(u"were not read again"), std::u16string::npos);
}

// The export fails as long as its folder doesn't exist. Each new start tries that step again and
// must not load the file once more, so a single page is left after four runs.
TEST_F(GoingOn, AFailedStepIsDoneAgainWithThePagesThatAreThere) {
    load("load\nrecognise\n" + exportTo(u"later/out.txt"));
    setInput({picture(u"scan.png")});
    for (int attempt = 0; attempt < 3; ++attempt) {
        run(); // a file dialog would be left unanswered
        EXPECT_EQ(state(), RUN_STOPPED);
    }
    CreateDirectoryW(folder.file(u"later").c_str(), nullptr);
    run();
    EXPECT_TRUE(platform::stampOf(folder.file(u"later/out.txt")));
    EXPECT_EQ(model->data.count(), 1);
    EXPECT_EQ(state(), RUN_FILE);
}

// Whoever cancels may have seen a mistake in the text. Loading anew would write the uncorrected pages, too.
TEST_F(GoingOn, ACancelledSaveDialogOpensAgainAtTheNextStart) {
    for (const char* const step : {"export\n", "save\n"}) {
        load(std::string("load\nrecognise\n") + step);
        setInput({picture(u"scan.png")});
        // Prepared before the run, because the dialog opens while the run is being waited for.
        robot.next(platform::Robot::File, [&] { robot.key(VK_ESCAPE); });
        const int before = model->data.count();
        run();
        EXPECT_EQ(state(), RUN_STOPPED);
        const std::u16string file = folder.file(*step == 'e' ? u"out.txt" : u"out.kwy");
        answerFileDialog(robot, file);
        run();
        EXPECT_TRUE(platform::stampOf(file));
        EXPECT_EQ(model->data.count(), before + 1);
        EXPECT_EQ(state(), RUN_FILE);
    }
}

// The file and converter given by the host serve the export step. They must still hold at the
// second start, after the missing folder has made the first one fail; the file dialog is then left
// to the save step.
TEST_F(GoingOn, AHostsOutputOutlastsAFailure) {
    addPages({u"one"});
    load("recognise\nexport\nsave\n");
    handler->SetOutput(CComBSTR(folder.file(u"later/out.rtf").c_str()), CComBSTR(CONVERTER_RTF));
    run();
    CreateDirectoryW(folder.file(u"later").c_str(), nullptr);
    answerFileDialog(robot, folder.file(u"own.kwy")); // of the last step
    run();
    EXPECT_TRUE(read(u"later/out.rtf").starts_with("{\\rtf"));
    EXPECT_NE(read(u"own.kwy"), "");
}

// The file is changed after it was loaded, and Execute runs what it contains now: out.txt is never
// written. The chosen page holds for the new form too, so the second page alone is exported.
TEST_F(GoingOn, AChangedWorkflowRunsInItsNewForm) {
    addPages({u"one", u"two"});
    load("recognise\n" + exportTo(u"out.txt"));
    change("recognise\n" + exportTo(u"new.txt"));
    handler->SetPage(1);
    run();
    EXPECT_EQ(read(u"out.txt"), "");
    EXPECT_EQ(read(u"new.txt"), "two") << "the chosen page";

    // In the first round the file is missing, in the second it is damaged. Starting fails both
    // times and leaves the state as it was.
    for (const bool damaged : {false, true}) {
        DeleteFileW(folder.file(u"steps.xwf").c_str());
        if (damaged)
            change("nonsense\n");
        EXPECT_TRUE(FAILED(handler->Execute(EXECUTE)));
        EXPECT_EQ(state(), RUN_FILE);
    }
}

// Its first steps come again, but nothing is loaded, enhanced or asked for twice.
TEST_F(GoingOn, AWorkflowThatIsChangedInAPauseKeepsWhatItsOldStepsHaveDone) {
    load("load\npreprocess\nzone\nrecognise\n");
    setInput({picture(u"a.png"), picture(u"b.png")});
    run();
    answer(UTRES_PAGEDONE);
    handler->Stop();
    wait();
    change("load\npreprocess\nzone\nrecognise\n" + exportTo(u"out.txt"));
    run();
    EXPECT_EQ(model->data.count(), 2);
    EXPECT_EQ(count(EN_IMGPREPROC), 2);
    EXPECT_EQ(pageInTurn(), 1);
    EXPECT_EQ(RunOf(document).workflow->activities.size(), 5u);
    answer(UTRES_PAGEDONE);

    load("load\npreprocess\n");
    setInput({picture(u"c.png"), picture(u"d.png")});
    // One of the two files is in when the run stops. The changed workflow loads just the other,
    // 2+1+1=4 pages, and goes on to recognise it.
    runAndStopAt(EN_NEWPAGE, 1);
    change("load\nrecognise\n");
    run();
    EXPECT_EQ(model->data.count(), 4);
    EXPECT_TRUE(model->data.at(3)->state & PS_RECOGNISED);
}

// A missing dictionary gives a warning that names the file and doesn't keep the run from starting.
// SetPage counts from 0 and the message from 1, so 8 is reported as page 9.
TEST_F(GoingOn, WhatTheRunMissesIsInItsResults) {
    addPages({u"one"});
    load("recognise\n  arcUDICT=" + platform::toUtf8(folder.file(u"gone.ud")) + "\n");
    EXPECT_EQ(handler->SetPage(8), E_INVALIDARG);
    EXPECT_EQ(ErrorsOf(*handler), u"Page 9: The document has no such page.\n");
    run();
    const auto& results = RunOf(document).workflow->results;
    ASSERT_FALSE(results.empty());
    EXPECT_EQ(results[0].severity, WFSEVERITY_WARNING);
    EXPECT_NE(results[0].message.find(u"gone.ud"), std::u16string::npos);
}
