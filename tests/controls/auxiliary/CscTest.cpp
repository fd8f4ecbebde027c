/*
 * Drives the character set control with the pointer and through its interface, and checks its
 * events, its size and its answers. The fixture hosts the control and connects a listener, so that
 * a click on the map travels through the control's event and ends as a character in `heard`. Tests
 * name a cell by its column in the first row.
 */
#include "controls/auxiliary/AuxiliaryTypes.h"
#include "editor/proofing/charmap/ResourceIds.h"
#include "tests/controls/HostedControl.h"
#include "toolkit/host/HostObjects.h"

using namespace platform;

namespace {

struct Listener final : Object<ICscEvents> {
    std::u16string heard;
    std::function<void()> then = [] {};
    HRESULT CharacterSelected(SHORT Char) override {
        heard += char16_t(Char);
        // Comes after the character is recorded, so `heard` is complete even if the callback
        // destroys the control.
        then();
        return S_OK;
    }
};

struct CharacterSetControl : testing::Test {
    CharacterSetControl() {
        DWORD cookie = 0;
        EXPECT_EQ(AtlAdvise(host.control, listener, IID_ICscEvents, &cookie), S_OK);
        SetFocus(host.window);
        robot.idle();
    }
    void pick(int column) {
        // Cells are 15 pixels wide, and 8 is about their middle: column 4 gives x = 68. The row
        // begins with the space, so column 1 is '!' and column 4 is '$'.
        const Spot spot = host.own().item(IDC_CHARMAP_MAP).at(column * 15 + 8, 8);
        robot.move(spot);
        robot.click(spot);
    }

    Robot robot;
    RegisteredLibrary library;
    const CComPtr<Listener> listener = make<Listener>();
    HostedControl<ICsc> host{u"Lumeric.Csc", {50, 50, 450, 200}};
};

TEST_F(CharacterSetControl, ReportsEachChosenCharacterOnce) {
    const auto application = CreateHostApplication();
    EXPECT_EQ(host.control->Attach(CreateHostDocument(application)), S_OK);
    // Column 1 comes twice, since choosing the same character again must be reported again.
    for (const int column : {1, 1, 4})
        pick(column);
    Robot::save(*robot.picture(), "character-set-control");
    EXPECT_EQ(listener->heard, u"!!$");
}

TEST_F(CharacterSetControl, MagnifiesTheCharacterOnWhichThePointerStops) {
    const Seen map = host.own().item(IDC_CHARMAP_MAP);
    for (const int column : {1, 9, 4}) {
        const Spot spot = map.at(column * 15 + 8, 8);
        robot.move(spot);
        EXPECT_NE(WindowFromPoint(spot), HWND(map)) << column; // the magnified one takes the click
    }
    // Once the pointer has left, column 4 (x = 68) must belong to the map again.
    robot.move(map.at(-100, -100));
    EXPECT_EQ(WindowFromPoint(map.at(68, 8)), HWND(map));
}

TEST_F(CharacterSetControl, MayBeDestroyedInsideItsEvent) {
    listener->then = [&] {
        // Gives up the test's reference and the window while the control is still inside its own
        // call to the listener.
        host.control.Release();
        host.window.DestroyWindow();
    };
    pick(1);
    EXPECT_EQ(listener->heard, u"!");
    EXPECT_TRUE(robot.windows().empty());
}

TEST_F(CharacterSetControl, TakesTheHeightOfWholeRows) {
    // Heights go in steps of 15 and stay below what was asked: 100 gives 85, and 101 gives 100.
    // The last two pairs show the limits, 22 at the least and 3010 at the most.
    for (const auto& [asked, taken] : {std::pair{100, 85}, {101, 100}, {5, 22}, {30'000, 3010}}) {
        SetWindowPos(host.own(), nullptr, 0, 0, 300, asked, SWP_NOMOVE | SWP_NOZORDER);
        EXPECT_EQ(host.own().size().cy, taken) << asked;
        EXPECT_EQ(host.own().item(IDC_CHARMAP_MAP).size().cy % 15, 1) << asked; // with the last line
    }
}

TEST_F(CharacterSetControl, TellsWhatCanBeRecognised) {
    VARIANT_BOOL readable = VARIANT_FALSE;
    EXPECT_EQ(host.control->IsCharacterOCRAble(u'é', &readable), S_OK);
    EXPECT_EQ(readable, VARIANT_TRUE);
    // `readable` is still true from the call before, so the control must write the false itself.
    host.control->IsCharacterOCRAble(u'漢', &readable);
    EXPECT_EQ(readable, VARIANT_FALSE);
    EXPECT_EQ(host.control->IsCharacterOCRAble(u'a', nullptr), E_POINTER);
}

} // namespace
