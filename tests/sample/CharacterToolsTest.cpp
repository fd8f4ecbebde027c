// The character map and the training files, as the sample keeps them.
#include "editor/control/TecTypes.h"
#include "editor/proofing/charmap/ResourceIds.h"
#include "tests/ScratchFolder.h"
#include "tests/sample/SampleRig.h"
#include "toolkit/learn/TrainingSet.h"

namespace {

struct CharacterTools : SampleRig {
    void chooseWithFile(const std::u16string& line, const std::u16string& path) {
        // Both answers are queued before Alt+V, because the menu and the file dialog run modal
        // loops of their own, in which the robot must already know what to do.
        robot.next(Robot::Menu, [=, this](Seen menu) { robot.click(menu.row(line)); });
        robot.next(Robot::File, [=, this] {
            robot.type(path);
            robot.key(VK_RETURN);
        });
        robot.key('V', {VK_MENU});
        robot.idle();
    }
    ScratchFolder folder;
};

TEST_F(CharacterTools, AFloatingMapFloatsAgainInTheNextSession) {
    open();
    control<ITec>(Place::Text)->put_CharacterMapVisible(VARIANT_TRUE);
    robot.idle();
    // The double click on the bar makes the map float, which the test sees as a second window
    // beside the main one.
    SendMessageW(pane(Place::Text).item(IDD_CHARMAPBAR), WM_LBUTTONDBLCLK, 0, 0);
    robot.idle();
    ASSERT_EQ(robot.windows().size(), 2u);
    // Ends the first session. The map must then float at once after open(), without another double
    // click.
    window->DestroyWindow();
    open();
    ASSERT_EQ(robot.windows().size(), 2u);
    EXPECT_EQ(robot.windows().front().text(), u"Character Map");
}

TEST_F(CharacterTools, SavedTrainingIsLoadedForAnotherDocument) {
    open();
    const std::u16string file = folder.file(u"Dots.tre");
    // A single dot is enough: the set then holds one shape, which is counted after loading.
    learn::currentSet().add(learn::Glyph({{POINT{1, 1}}}), u".", {300, 300});
    chooseWithFile(u"Save Training...", file);
    robot.key('N', {VK_CONTROL});
    robot.idle();
    chooseWithFile(u"Load Training...", file);
    EXPECT_EQ(learn::currentSet().shapes().size(), 1u);
    CComBSTR name;
    VARIANT_BOOL embedded = VARIANT_FALSE;
    session.document->GetTrainingName(&name, &embedded);
    EXPECT_EQ(std::u16string(name), file);
}

TEST_F(CharacterTools, QuittingOffersToSaveTheTraining) {
    open();
    const auto answer = [&](int button) {
        // The button is captured by value, since the robot runs this after answer() has returned.
        robot.next(Robot::MessageBox, [=, this](Seen box) { robot.click(box.item(button)); });
    };
    learn::currentSet().add(learn::Glyph({{POINT{1, 1}}}), u".", {300, 300});
    answer(IDCANCEL);
    window->SendMessage(WM_CLOSE);
    MSG message;
    // Cancel must keep the program running, so no quit message may be waiting.
    EXPECT_FALSE(PeekMessageW(&message, nullptr, WM_QUIT, WM_QUIT, PM_NOREMOVE));

    const std::u16string file = folder.file(u"Dots.tre");
    answer(IDYES);
    robot.next(Robot::File, [&] {
        robot.type(file);
        robot.key(VK_RETURN);
    });
    window->SendMessage(WM_CLOSE);
    // Here the message is expected, and it is removed so that it cannot end a later message loop
    // in the same process.
    EXPECT_TRUE(PeekMessageW(&message, nullptr, WM_QUIT, WM_QUIT, PM_REMOVE));
    EXPECT_TRUE(learn::TrainingSet::load(file));
}

} // namespace
