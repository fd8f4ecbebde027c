// The image view while a workflow runs: the person's task, progress, and what the control is asked for.
#include "tests/controls/imageviewer/ImageViewRig.h"

#include <filesystem>
#include <fstream>

namespace {

// Two pages of 200 x 800 pixels in a view of 300 x 400. The log is emptied after attaching, so
// each test starts with its own messages.
class ImageViewWorkflow : public ImageViewTest {
protected:
    ImageViewWorkflow() {
        pages.add(200, 800);
        pages.add(200, 800);
        frame.attach(pages);
        frame.take();
    }
    // Sends an event from the root of the document, which is how the view hears of a workflow
    // without one running.
    void fire(const char* source, const char* event, const std::vector<HM::EventParameter>& parameters = {}) {
        HM::fire(pages.model().root, source, event, parameters);
    }
    // Has to be called before the command that opens the box: run() doesn't return until the box
    // is closed. The button is captured by value because the robot clicks after this method has
    // returned.
    void answer(int button) {
        robot.next(Robot::MessageBox, [=, this](Seen box) { robot.click(box.item(button)); });
    }

    // Being a member of the derived class, the frame ends before the pages it shows.
    ViewFrame frame;
};

TEST_F(ImageViewWorkflow, ThePersonEndsHisTaskPageByPage) {
    // The process number keeps test runs at the same time from sharing a file.
    const auto file = std::filesystem::temp_directory_path() / ("zones" + std::to_string(getpid()));
    // The temporary stream closes at the end of the statement, so the file is complete when Load
    // reads it.
    std::ofstream(file) << "workflow 1\nzone\nrecognise\n";
    CComPtr<IWFHandler> handler;
    pages.host->GetWorkflowHost(&handler);
    EXPECT_EQ(handler->Load(CComBSTR(platform::fromUtf8(file.string()).c_str()), 0), S_OK);
    EXPECT_FALSE(frame.state(ID_IVC_PAGE_READY).enabled);
    handler->Execute(0, 2, 0);
    robot.idle();
    EXPECT_TRUE(frame.state(ID_IVC_PAGE_READY).enabled);

    frame.view->SetMenuGroup(ID_IVC_GRP_MAIN, {{ID_IVC_UNDO, TRUE}});
    // The menu is modal, so the robot is told beforehand what to check and to close it with
    // Escape. The view puts its two workflow commands and a separator above the Undo that the test
    // supplied.
    robot.next(Robot::Menu, [&](Seen menu) {
        EXPECT_EQ(menu.rows(), (std::vector<std::u16string>{u"Page Ready", u"Document Ready", u"", u"Undo"}));
        robot.key(VK_ESCAPE);
    });
    robot.rightClick(Seen(*frame.view));

    // Ends the first page's task; the second is then ended with Document Ready, after which the
    // workflow no longer runs.
    frame.run(ID_IVC_PAGE_READY);
    robot.idle();
    EXPECT_TRUE(frame.state(ID_IVC_DOCUMENT_READY).enabled);
    frame.run(ID_IVC_DOCUMENT_READY);
    robot.idle();
    EXPECT_FALSE(frame.state(ID_IVC_DOCUMENT_READY).enabled);
    // Starts as true, so a call that wrote nothing would fail the test.
    VARIANT_BOOL running = VARIANT_TRUE;
    handler->IsRunning(&running);
    EXPECT_EQ(running, VARIANT_FALSE);
    std::filesystem::remove(file);
}

TEST_F(ImageViewWorkflow, ProgressGrowsOverThePage) {
    // The band is read before idle() paints it; painting leaves nothing invalid, so the next step
    // is measured by itself.
    const auto invalid = [&] {
        const RECT band = Seen(*frame.view).invalid();
        robot.idle();
        return std::to_string(band.top) + ' ' + std::to_string(band.bottom);
    };
    frame.run(ID_IVC_ZOOM_50); // 100 x 400 pixels, 5 pixels from the top
    robot.idle();
    fire("WFActHost", "WFA_ObjProg", {{"prog", 20}});
    // 20 percent of 400 pixels are 80, from 5 to 85.
    EXPECT_EQ(invalid(), "5 85"); // the first step repaints only what it adds
    fire("WFActHost", "WFA_ObjProg", {{"prog", 50}});
    // The second step repaints the full height of the client area, though the progress itself
    // reaches just 5 + 200 = 205.
    EXPECT_EQ(invalid(), "0 400");
    EXPECT_TRUE(frame.view->m_render.m_bShowProgress);
    EXPECT_EQ(frame.view->m_render.m_nProgress, 50);
    // The end of the process hides the progress; no last step of 100 is needed.
    fire("WFProc", "WFProcEnd");
    EXPECT_FALSE(frame.view->m_render.m_bShowProgress);
    frame.view->EnableProgress(FALSE);
    fire("WFActHost", "WFA_ObjProg", {{"prog", 10}});
    EXPECT_FALSE(frame.view->m_render.m_bShowProgress);
}

TEST_F(ImageViewWorkflow, ProgressOfAnotherPageIsNotShown) {
    // The view shows page 0. Progress with its index is shown, and progress of page 1 takes the
    // display away again. Without an index it counts for the page in view, as the other tests use
    // it.
    fire("WFActHost", "WFA_ObjProg", {{"prog", 20}, {"Index", 0}});
    EXPECT_TRUE(frame.view->m_render.m_bShowProgress);
    fire("WFActHost", "WFA_ObjProg", {{"prog", 30}, {"Index", 1}});
    EXPECT_FALSE(frame.view->m_render.m_bShowProgress);
}

TEST_F(ImageViewWorkflow, PreprocessingTwiceTakesAQuestion) {
    // Page 0 is not preprocessed yet, so the request goes out with no question before it.
    frame.run(ID_IVC_PREPROCESS);
    EXPECT_EQ(frame.take(), "preprocess 0");
    pages.model().goTo(1, true);
    pages.model().setState(pages[1], pages[1].state | HM::PS_PREPROCESSED);
    answer(IDCANCEL);
    frame.run(ID_IVC_PREPROCESS);
    answer(IDOK);
    frame.run(ID_IVC_PREPROCESS);
    frame.forbidden = true;
    frame.run(ID_IVC_PREPROCESS);
    // In order: Cancel gives "enter; leave" and no request, OK adds "preprocess 1", and the
    // forbidden box ends at "enter", with neither a leave nor a request.
    EXPECT_EQ(frame.take(), "enter; leave; enter; leave; preprocess 1; enter");
    frame.workflowRuns = true;
    EXPECT_FALSE(frame.state(ID_IVC_PREPROCESS).enabled);
}

TEST_F(ImageViewWorkflow, RecognisingAgainTakesAQuestion) {
    // Mode 1 recognises after each edit, mode 0 collects the edits.
    const auto mode = [&] { return frame.view->m_render.GetUpdateMode(); };
    frame.run(ID_IVC_PROCESS_CMDS); // a page without text
    EXPECT_EQ(frame.take(), "recognise 0");
    EXPECT_EQ(mode(), 1);
    frame.recognised = 1; // it fails
    frame.run(ID_IVC_PROCESS_CMDS);
    EXPECT_EQ(frame.take(), "recognise 0");
    // A failed recognition drops the view back to collecting.
    EXPECT_EQ(mode(), 0);
    frame.recognised = 0;
    frame.run(ID_IVC_COLLECT_CMDS);
    pages[0].state |= HM::PS_RECOGNISED;
    pages.draw({100, 100, 900, 900});
    // Throws away the news of the new zone, so that the log holds just the question.
    frame.take();
    answer(IDNO);
    frame.run(ID_IVC_PROCESS_CMDS);
    EXPECT_EQ(frame.take(), "enter; leave");
    // No refuses this recognition but not the mode: it is on from here.
    EXPECT_EQ(mode(), 1);
}

TEST_F(ImageViewWorkflow, NewTemplatesAreHandedOn) {
    fire("ESN_ACT_IMGPREPROC", "EN_IMGPREPROCTEMPLATE", {{"EPN_PERPROCTEMPLATENAME", std::u16string()}});
    // An empty name is not passed to the control.
    EXPECT_EQ(frame.take(), "");
    fire("ESN_ACT_IMGPREPROC", "EN_IMGPREPROCTEMPLATE",
         {{"EPN_PERPROCTEMPLATENAME", std::u16string(u"Clean")}});
    EXPECT_EQ(frame.take(), "template Clean");
}

TEST_F(ImageViewWorkflow, ProgressMayComeFromAnotherThread) {
    std::thread sender([&] { fire("WFActHost", "WFA_ObjProg", {{"prog", 30}}); });
    // This thread keeps handling messages until the progress shows, and joins afterwards. Were it
    // to join first, a sender waiting for the view's thread would never finish.
    while (!frame.view->m_render.m_bShowProgress)
        robot.idle();
    sender.join();
    EXPECT_EQ(frame.view->m_render.m_nProgress, 30);
}

} // namespace
