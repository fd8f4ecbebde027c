// From two scans to an exported text, as a person goes that road. The pages are really read.
#include "editor/control/TecTypes.h"
#include "tests/sample/SampleRig.h"
#include "toolkit/kernel/ImageFiles.h"

#include <regex>

namespace {

struct MainRoad : SampleRig {
    void scan(const std::u16string& name, const std::u16string& top, const std::u16string& bottom) {
        PageDraft draft({5000, 3000});
        draft.text({500, 400, 4800, 1000}, top, {14});
        draft.text({500, 2200, 4800, 2800}, bottom, {14});
        std::shared_ptr<store::Picture> picture;
        KernelComposePage(*draft.finish(), 200, picture);
        krnSaveImgF(0, files.folder.file(name).c_str(), FF_BMP, picture->token(), II_PAGE, 0);
    }
    void answerWithFile(const std::u16string& name) { answerFileDialog(robot, files.folder.file(name)); }
    void confirm(const std::u16string& message) {
        robot.next(Robot::MessageBox, [=, this](Seen box) {
            EXPECT_EQ(box.child(u"Static", 1).text().substr(0, message.size()), message);
            robot.key(VK_RETURN);
        });
    }
    // With the Find dialog, which leaves the focus in the editor.
    void select(const std::u16string& word) {
        robot.next(Robot::Dialog, [&] {
            robot.type(word);
            robot.key(VK_RETURN);
            robot.key(VK_ESCAPE);
        });
        robot.key('F', {VK_CONTROL});
        CComBSTR selected;
        control<ITec>(Place::Text)->get_SelText(&selected);
        ASSERT_EQ(selected.m_str, word);
    }

    WorkflowRig files;
};

TEST_F(MainRoad, LeadsFromScansToACorrectedAndRedactedText) {
    scan(u"1.bmp", u"The parcel came yesterdya.", u"A stamp in the margin");
    scan(u"2.bmp", u"The code is 4711 today.", u"Yours sincerely");
    open();

    // Load.
    for (const auto name : {u"1.bmp", u"2.bmp"}) {
        answerWithFile(name);
        choose('F', u"Add Pictures...");
        waitForTheRun();
    }

    // Draw a zone around the first line of the first page, and have the rest of that page ignored.
    const Seen viewer = pane(Place::Image);
    const SIZE size = viewer.size();
    choose('I', u"Ignore Background");
    choose('I', u"Draw Zones", u"Draw Text Zones");
    robot.drag({viewer.at(60, size.cy / 2 - 125), viewer.at(200, size.cy / 2 - 80),
                viewer.at(size.cx - 30, size.cy / 2 - 30)});

    // Recognise.
    choose('P', u"Recognize All Pages");
    waitForTheRun();

    // Proofread: the first suggestion is the right one.
    choose('V', u"Proofread...");
    robot.idle();
    confirm(u"Proofreading is complete");
    robot.key(VK_RETURN);
    robot.idle();

    // Format and redact.
    select(u"parcel");
    robot.key('B', {VK_CONTROL});
    select(u"4711");
    choose('V', u"Mark Text", u"Mark for Redaction");
    robot.next(Robot::Dialog, [&] {
        robot.key('R', {VK_MENU}); // without a copy
        robot.key(VK_RETURN);
    });
    confirm(u"Redaction is complete");
    choose('V', u"Mark Text", u"Redact Document");
    robot.idle();
    waitForTheRun();

    // Save, close without being asked, and open again.
    answerWithFile(u"letter.kwy");
    robot.key('S', {VK_CONTROL});
    robot.key('W', {VK_CONTROL});
    ASSERT_FALSE(session.HasPages());
    answerWithFile(u"letter.kwy");
    robot.key('O', {VK_CONTROL});
    waitForTheRun();

    // Export.
    for (const auto name : {u"letter.txt", u"letter.rtf"}) {
        answerWithFile(name);
        choose('F', u"Export Text...");
        waitForTheRun();
    }
    EXPECT_EQ(files.read(u"letter.txt"),
              "The parcel came yesterday.\r\nThe code is ████ today.\r\nYours sincerely");
    const std::string rich = files.read(u"letter.rtf");
    EXPECT_TRUE(std::regex_search(rich, std::regex(R"(\\b[\\ ][^{}]*parcel\})"))) << rich;
}

} // namespace
