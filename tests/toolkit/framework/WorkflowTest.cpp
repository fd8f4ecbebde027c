/*
 * Runs workflow steps through the handler of a host document and checks events, run states and
 * exported files. The fixture composes its pages from drafts and stores just their pictures, so
 * recognition has to read text that the test knows. Execute with -1 does the work before it
 * returns, while with 0 it queues the work, and robot.idle() then lets it proceed to its end or to
 * the next turn of the user. Turns are answered with SignalStep, which also needs robot.idle() to
 * take effect. The event log is shared by a whole test and emptied by take(), so each comparison
 * covers what came since the last one.
 */
#include "platform/robot/Robot.h"
#include "tests/toolkit/framework/EventLog.h"
#include "toolkit/engine/LLEPages.h"
#include "toolkit/engine/tree/PageTree.h"
#include "toolkit/framework/PageObjects.h"
#include "toolkit/framework/Zones.h"
#include "toolkit/host/HostObjects.h"
#include "toolkit/host/RunRecord.h"
#include "toolkit/kernel/ComposePage.h"
#include "toolkit/kernel/PageDraft.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

namespace {

// Host, model and log are each made from the one before, so their order matters. The robot comes
// first and therefore outlives them. The process id in the folder's name keeps test processes that
// run side by side out of each other's files.
struct Fixture {
    platform::Robot robot;
    CComPtr<IHDocument> host = CreateHostDocument(nullptr);
    std::shared_ptr<HM::DocumentModel> model = StoreOf(host);
    CComPtr<EventLog> log = EventLog::on(model->root);
    CComPtr<IWFHandler> handler;
    std::string folder = std::filesystem::temp_directory_path() / ("workflow" + std::to_string(getpid()));

    explicit Fixture(int pages = 1) {
        std::filesystem::create_directories(folder);
        for (int i = 0; i < pages; ++i) {
            PageDraft draft({8000, 6000});
            draft.text({500, 500, 7500, 1500}, u"First line");
            draft.table({500, 2500, 7500, 5000}, {{u"a", u"b;c"}, {u"1", u"2"}}, {12, true});
            std::shared_ptr<store::Picture> picture;
            // The model gets the picture and not the draft's text, so any text found later comes
            // from recognition.
            KernelComposePage(*draft.finish(), 150, picture);
            model->insert(-1, {model->newPage(picture)});
        }
        host->GetWorkflowHost(&handler);
        log->take();
    }
    ~Fixture() { std::filesystem::remove_all(folder); }

    // Selects the export step, which replaces the workflow chosen before, runs it to its end and
    // returns the file's bytes. It reads in binary mode so that line ends and zero bytes arrive
    // unchanged. All calls write to the same file name.
    std::string exported(const char16_t* converter) {
        const std::string file = folder + "/out";
        handler->SelectStep(7, nullptr, nullptr);
        handler->SetOutput(CComBSTR(platform::fromUtf8(file).c_str()), CComBSTR(converter));
        EXPECT_EQ(handler->Execute(-1, 2, 0), S_OK);
        std::ifstream stream(file, std::ios::binary);
        return {std::istreambuf_iterator<char>(stream), {}};
    }
};

// Pins the full order of events for one page, then the same recognised text in four output
// formats.
TEST(Workflow, RecognisingGivesTheTextThatWasDrawn) {
    Fixture f;
    f.handler->SelectStep(5, nullptr, nullptr);
    EXPECT_EQ(f.handler->Execute(-1, 2, 0), S_OK);
    EXPECT_EQ(
        f.log->take(),
        "WFProcBegin; WFA_InitDone; EN_RECIMG_QUERYEDITOR; ActStateXChg OldState=1 NewState=2 ActIndex=0; "
        "WFA_OPB ActIndex=0; "
        "WFA_ObjProg Index=0; WFA_ObjProg Index=0; "
        "PSChanged Index=0 OldState=image|background|selected "
        "NewState=image|recognised|text|proofing|background|selected; PStatisticsChanged "
        "Index=0; "
        "WFA_OPE ActIndex=0; ActStateXChg OldState=2 NewState=10 ActIndex=0; WFS_OPE ActIndex=0; WFProcEnd");
    // Tabs part the cells and line ends part the rows, with none after the last row. The CSV below
    // does end its last row.
    EXPECT_EQ(f.exported(u"converters.text.text"), "First line\r\na\tb;c\r\n1\t2");
    // The first three bytes are the UTF-8 byte order mark. The field with the semicolon is quoted
    // although commas part the fields.
    EXPECT_EQ(f.exported(u"converters.text.csv"), "\xEF\xBB\xBF"
                                                  "First line\r\na,\"b;c\"\r\n1,2\r\n");
    // Two bytes a letter, low byte first and no byte order mark. The length 4 is given because the
    // literal contains zero bytes, at which a plain C string would end.
    EXPECT_EQ(f.exported(u"converters.text.utext").substr(0, 4), std::string("F\0i\0", 4));
    const std::string rtf = f.exported(u"converters.text.rtf6");
    EXPECT_EQ(rtf.substr(0, 6), "{\\rtf1");
    // An unbalanced brace would make the RTF unreadable from there on.
    EXPECT_EQ(std::count(rtf.begin(), rtf.end(), '{'), std::count(rtf.begin(), rtf.end(), '}'));
    EXPECT_NE(rtf.find("\\cell\\row"), std::string::npos);
}

// The zone encloses the heading alone, and the background is switched off, so the table outside it
// must stay unread. What remains is "First line" with its blank, 10 letters, all in the range of
// zone 1, while zone 2 has an empty range.
TEST(Workflow, RecognitionFollowsTheZones) {
    Fixture f;
    CComPtr<HM::IZoneEditor> editor;
    HM::pageObject(*f.model, f.model->data.at(0))->GetZoneEditor(&editor);
    editor->Create(400, 400, 7600, 1600, HM::ZT_TEXT, {}, FALSE);
    editor->SetBackground(0, 1);
    f.handler->SelectStep(5, nullptr, nullptr);
    f.handler->Execute(-1, 2, 0);
    const auto text = f.model->data.at(0)->text;
    // Ends the test here if there is no text, since the lines below dereference it.
    ASSERT_TRUE(text);
    EXPECT_EQ(LLEGetLetters(*text).size(), 10u);
    EXPECT_EQ(engine::PageTree(text).zoneRange(1), (LLERange{0, 10}));
    EXPECT_EQ(engine::PageTree(text).zoneRange(2), LLERange());
}

// Execute with 0 returns once the run has begun, before any page is worked on. Until the run is
// over, choosing another step or starting again is denied, but pages may still be removed: of
// three pages two remain, and both get their text.
TEST(Workflow, RunsFromTheQueueAndRefusesChangesMeanwhile) {
    Fixture f(3);
    f.handler->SelectStep(5, nullptr, nullptr);
    EXPECT_EQ(f.handler->Execute(0, 2, 0), S_OK);
    EXPECT_EQ(f.log->take(), "WFProcBegin; WFA_InitDone");
    EXPECT_EQ(f.handler->SelectStep(7, nullptr, nullptr), E_ACCESSDENIED);
    EXPECT_EQ(f.handler->Execute(0, 2, 0), E_ACCESSDENIED);
    f.model->remove({f.model->data.at(1)}); // a page may go while it waits
    f.robot.idle();
    VARIANT_BOOL running = VARIANT_TRUE;
    f.handler->IsRunning(&running);
    EXPECT_EQ(running, VARIANT_FALSE);
    EXPECT_TRUE(f.model->data.at(0)->text && f.model->data.at(1)->text);
}

// Zoning stops at each page for the user. Result 1 ends the turn of the first page and brings up
// the second, and result 3 there lets the run go through to its end, with the second page
// recognised.
TEST(Workflow, ZoningGivesTheUserHisTurn) {
    Fixture f(2);
    const std::string file = f.folder + "/zones";
    // The temporary stream is closed at the end of this statement, so the file is complete when
    // Load reads it.
    std::ofstream(file) << "workflow 1\nzone\nrecognise\n";
    EXPECT_EQ(f.handler->Load(CComBSTR(platform::fromUtf8(file).c_str()), 0), S_OK);
    EXPECT_EQ(f.handler->Execute(-1, 2, 0), E_FAIL); // nobody could take his turn
    f.handler->Execute(0, 2, 0);
    f.robot.idle();
    CComPtr<IWFProcInfo> info;
    VARIANT_BOOL waits = VARIANT_FALSE;
    f.handler->GetProcInfo(&info);
    // Step -1 isn't one of the two steps in the file; the flag tells here that the run waits for
    // the user.
    info->GetStepFlag(-1, &waits);
    EXPECT_EQ(waits, VARIANT_TRUE);
    f.handler->SignalStep(0, 1);
    f.robot.idle();
    info->IsPageInTask(1, &waits);
    EXPECT_EQ(waits, VARIANT_TRUE);
    f.handler->SignalStep(0, 3);
    f.robot.idle();
    LONG state = 0;
    info->GetState(&state);
    EXPECT_EQ(state, RUN_FILE);
    EXPECT_TRUE(f.model->data.at(1)->text);
}

// Opens a zoning task on the first page.
void beginZoning(Fixture& f) {
    const std::string file = f.folder + "/zones";
    std::ofstream(file) << "workflow 1\nzone\nrecognise\n";
    f.handler->Load(CComBSTR(platform::fromUtf8(file).c_str()), 0);
    f.handler->Execute(0, 2, 0);
    f.robot.idle();
    f.log->take();
}

// SignalStep just notes the result and returns. The events and the change of state come when the
// queue runs, so a caller isn't overtaken by them inside its own call. Result 4 stops the run,
// which can then be continued until another step is chosen.
TEST(Workflow, ReportingOnlyKeepsTheResult) {
    Fixture f(2);
    beginZoning(f);
    CComPtr<IWFProcInfo> info;
    f.handler->GetProcInfo(&info);
    f.model->move({f.model->data.at(0)}, 2); // the task goes with its page
    CComVariant task;
    LONG state = 0;
    // The page was moved behind the second one, so its task is now found at index 1, still in
    // state 5, waiting for the user.
    info->GetPageState(1, &task, &state);
    EXPECT_EQ(state, 5);
    f.log->take();

    EXPECT_EQ(f.handler->SignalStep(1, 1), E_FAIL); // that step hasn't begun
    EXPECT_EQ(f.handler->SignalStep(0, 4), S_OK);
    EXPECT_EQ(f.log->take(), "");
    f.robot.idle();
    EXPECT_EQ(f.log->take(),
              "ActStateXChg OldState=5 NewState=2 ActIndex=0; WFA_UTLeave ActIndex=0; WFA_OPE ActIndex=0; "
              "ActStateXChg OldState=2 NewState=10 ActIndex=0; WFS_OPE ActIndex=0; WFProcEnd");
    info->GetState(&state);
    EXPECT_EQ(state, RUN_STOPPED) << "the next run goes on there";
    f.handler->SelectStep(5, nullptr, nullptr);
    info->GetState(&state);
    EXPECT_EQ(state, RUN_IDLE);
}

// A listener removes the first page just as the step begins on it. The run must go on to the next
// page instead of opening a turn for the removed one, so the page now at index 0 is the one that
// waits.
TEST(Workflow, NobodyIsAskedAboutAPageThatIsGone) {
    Fixture f(2);
    f.log->during = [&](const std::string& event) {
        // The count keeps the second page from being removed too when its own step begins.
        if (event == "WFA_OPB" && f.model->data.count() == 2)
            f.model->remove({f.model->data.at(0)});
    };
    beginZoning(f);
    CComPtr<IWFProcInfo> info;
    CComVariant task;
    LONG state = 0;
    f.handler->GetProcInfo(&info);
    info->GetPageState(0, &task, &state); // of the page that was the second
    EXPECT_EQ(state, 5);
}

// Releasing the handler and the host ends a run that is still queued. The info object may outlive
// both and then reports an idle run.
TEST(Workflow, EndsWithItsDocument) {
    Fixture f(2);
    CComPtr<IWFProcInfo> info;
    f.handler->GetProcInfo(&info);
    const std::weak_ptr<store::Picture> picture = f.model->data.at(0)->picture;
    f.handler->SelectStep(5, nullptr, nullptr);
    f.handler->Execute(0, 2, 0);
    f.log->take();
    f.handler = nullptr;
    f.host = nullptr;
    EXPECT_EQ(f.log->take(), "WFProcEnd");
    LONG state = 0;
    info->GetState(&state);
    EXPECT_EQ(state, RUN_IDLE);
    // Work that was still queued gets its chance here and must cope with a run that has ended.
    f.robot.idle();
    info = nullptr;
    f.model = nullptr;
    // With the info and the model gone as well, nobody may hold the picture any longer, else the
    // run has left a reference behind.
    EXPECT_TRUE(picture.expired());
}

// The zone is drawn while the page is being read, so the text that comes out doesn't take it into
// account. The page must therefore end as pending and not as up to date.
TEST(Workflow, EditsWhileReadingWaitForTheNextTime) {
    Fixture f;
    CComPtr<HM::IZoneEditor> editor;
    HM::pageObject(*f.model, f.model->data.at(0))->GetZoneEditor(&editor);
    f.log->during = [&](const std::string& event) {
        if (event != "WFA_ObjProg")
            return;
        f.log->during = nullptr;
        editor->Create(400, 400, 7600, 1600, HM::ZT_TEXT, {}, FALSE);
    };
    f.handler->SelectStep(5, nullptr, nullptr);
    f.handler->Execute(-1, 2, 0);
    EXPECT_TRUE(f.model->data.at(0)->state & HM::PS_PENDING);
}

// Undoing a zone edit normally clears the pending state, because the zones are again those that
// were recognised. Here the picture was cleaned after recognition, so the text stays outdated even
// when the zones are back.
TEST(Workflow, CleaningAPageOutdatesItsTextForGood) {
    Fixture f;
    f.handler->SelectStep(5, nullptr, nullptr);
    f.handler->Execute(-1, 2, 0);
    f.handler->SelectStep(8, nullptr, nullptr);
    f.handler->Execute(-1, 2, 0);
    CComPtr<HM::IZoneEditor> editor;
    HM::pageObject(*f.model, f.model->data.at(0))->GetZoneEditor(&editor);
    editor->Create(400, 400, 7600, 1600, HM::ZT_TEXT, {}, FALSE);
    editor->Undo();
    EXPECT_TRUE(f.model->data.at(0)->state & HM::PS_PENDING);
}

// A line end joins the pages' texts. In RTF the pages share one header: the search starts at 1 to
// pass over the one at the beginning and must find no second.
TEST(Workflow, SeveralPagesMakeOneText) {
    Fixture f(2);
    f.handler->SelectStep(5, nullptr, nullptr);
    f.handler->Execute(-1, 2, 0);
    EXPECT_EQ(f.exported(u"converters.text.text"),
              "First line\r\na\tb;c\r\n1\t2\r\nFirst line\r\na\tb;c\r\n1\t2");
    const std::string rtf = f.exported(u"converters.text.rtf6");
    EXPECT_EQ(rtf.find("{\\rtf1", 1), std::string::npos);
}

TEST(Workflow, DamagedFilesAreRefused) {
    Fixture f;
    const std::string file = f.folder + "/bad";
    // An empty file, another version number in the first line, and a step of an unknown name.
    for (const char* text : {"", "workflow 2\nzone\n", "workflow 1\nshell\n"}) {
        std::ofstream(file) << text;
        EXPECT_EQ(f.handler->Load(CComBSTR(platform::fromUtf8(file).c_str()), 0), E_FAIL) << text;
    }
}

// The page measures 8000 by 6000 twips. After a quarter turn its width is 6000, which at 150 dpi
// gives 6000*150/1440=625 pixels.
TEST(Workflow, TurningAPageTakesZonesAlongAndDropsTheText) {
    Fixture f;
    f.handler->SelectStep(5, nullptr, nullptr);
    f.handler->Execute(-1, 2, 0);
    const auto page = HM::pageObject(*f.model, f.model->data.at(0));
    CComPtr<HM::IZoneEditor> editor;
    page->GetZoneEditor(&editor);
    editor->Create(0, 0, 1000, 2000, HM::ZT_TEXT, {}, FALSE);
    EXPECT_TRUE(page->Rotate(90));
    const auto& record = *f.model->data.at(0);
    EXPECT_FALSE(record.text);
    EXPECT_EQ(record.picture->width(), 625);
    // Turning clockwise takes x,y to 6000-y,x. The zone 0,0,1000,2000 thus becomes
    // 4000,0,6000,1000.
    const RECT& turned = record.zones->order[0]->data.shape.bound;
    EXPECT_EQ(turned.right, 6000);
    EXPECT_EQ(turned.bottom, 1000);
    // Just a turn that isn't a multiple of 90 degrees is tried here, and it is refused.
    EXPECT_FALSE(page->Rotate(45));
}

} // namespace
