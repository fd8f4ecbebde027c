// The host destroys or deactivates the viewer inside a call that the viewer makes. The sanitizers see whether
// frame, bars or view are used afterwards.
#include "tests/controls/imageviewer/HostedIvc.h"

namespace {

constexpr int mainBar = 0xE880;

// Each test runs twice: with true the host's window is destroyed, with false the control is only
// deactivated.
struct IvcLife : IvcTest, testing::WithParamInterface<bool> {
    IvcLife() { pages.add(400, 300); }

    void end(HostedIvc& host) {
        if (GetParam())
            host.window.DestroyWindow();
        else
            host.activate(false);
    }
};

// The viewer reports a status text when the mouse enters a button and when it leaves it, and the
// host ends the viewer within that call.
TEST_P(IvcLife, InsideTheStatusTextOfAButton) {
    for (const bool onLeaving : {false, true}) {
        HostedIvc host;
        host.control->Attach(pages.host);
        const auto callback = platform::make<HelperCallback>();
        DWORD cookie = 0;
        ASSERT_EQ(AtlAdvise(host.control, callback, IID_ICmnVisualUIHelperCallback, &cookie), S_OK);
        const HWND own = host.own();
        const Spot button = host.own().item(mainBar).at(12, 20), away = POINT{700, 500};
        // The first move happens before the callback has its lines, so only the second one can be
        // fatal.
        robot.move(onLeaving ? button : away);
        callback->onStatus = [&] {
            // Ending the viewer may lead to further reports, and it must not be ended again.
            if (IsWindow(own))
                end(host);
        };
        robot.move(onLeaving ? away : button);
        // Deactivating has to remove the viewer's window as well, not only destroying the host.
        EXPECT_FALSE(IsWindow(own)) << onLeaving;
    }
}

// Changes the bars in several ways while the host paints them itself, and ends the viewer from
// within a paint event.
TEST_P(IvcLife, InsideCustomPaintingWhileTheBarsChange) {
    const struct {
        const char* name;
        void (*act)(HostedIvc& host, Robot& robot);
    } cases[] = {
        {"hidden", [](HostedIvc& host, Robot&) { host.control->put_ToolbarVisible(VARIANT_FALSE); }},
        {"hidden and shown",
         [](HostedIvc& host, Robot&) {
             host.control->put_ToolbarVisible(VARIANT_FALSE);
             host.control->put_ToolbarVisible(VARIANT_TRUE);
         }},
        {"large", [](HostedIvc& host, Robot&) { host.control->put_LargeToolbarButtons(VARIANT_TRUE); }},
        {"border", [](HostedIvc& host, Robot&) { host.control->put_BorderVisible(VARIANT_TRUE); }},
        {"loaded",
         [](HostedIvc& host, Robot&) {
             const CComPtr<IStream> stream = platform::makeStream();
             const CComQIPtr<IPersistStreamInit> persist(host.control);
             persist->Save(stream, TRUE);
             stream->Seek({}, STREAM_SEEK_SET, nullptr);
             persist->Load(stream);
         }},
        {"torn off",
         [](HostedIvc& host, Robot& robot) {
             robot.drag({host.own().item(mainBar).at(12, -4), POINT{600, 400}}); // by its gripper
         }},
    };
    for (const auto& c : cases)
        for (const int fatalEvent : {0, 2}) { // a paint is two events
            SCOPED_TRACE(c.name + std::to_string(fatalEvent));
            // Otherwise the bar torn off in one round could float from the start in the next.
            RegDeleteTreeW(HKEY_CURRENT_USER, u"Software"); // the places of the bars
            // Declared before the host, so it is destroyed after it and the listener can still
            // reach it.
            Heard heard;
            HostedIvc host({300, 300});
            host.control->Attach(pages.host);
            host.control->put_EnableCustomDrawing(VARIANT_TRUE);
            DWORD cookie = 0;
            ASSERT_EQ(AtlAdvise(host.control, platform::make<DirectListener>(heard), IID_IIvcEvents, &cookie),
                      S_OK);
            // The first paints are over before counting begins, so those counted come from the
            // change.
            robot.idle();
            const HWND own = host.own();
            int events = 0;
            heard.onEvent = [&] {
                // Only paint events are counted, and as the number matches just once, the viewer
                // is ended once.
                if (heard.take().find("paint") != std::string::npos && events++ == fatalEvent)
                    end(host);
            };
            c.act(host, robot);
            robot.idle();
            // Each change must paint at least once, but not all need a second time. Then the
            // viewer may survive.
            EXPECT_TRUE(fatalEvent > 0 || !IsWindow(own));
        }
}

INSTANTIATE_TEST_SUITE_P(DestroyedOrDeactivated, IvcLife, testing::Bool());

} // namespace
