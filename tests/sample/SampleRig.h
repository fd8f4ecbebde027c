// The sample's window with the library that ships, under the robot's hands.
#pragma once

#include "controls/workflow/bar/ResourceIds.h"
#include "desktop/Display.h"
#include "platform/core/Modules.h"
#include "platform/robot/Robot.h"
#include "sample/ControlMenus.h"
#include "sample/MainWindow.h"
#include "tests/toolkit/host/WorkflowRig.h"

#include <gtest/gtest.h>

using platform::Robot;
using platform::Seen;

struct SampleRig : testing::Test {
    SampleRig() {
        const HMODULE library = LoadLibraryW(u"Lumeric.dll");
        reinterpret_cast<HRESULT (*)()>(GetProcAddress(library, "DllRegisterServer"))();
        robot.translate = [this](MSG& message) { return window->PreTranslate(message); };
    }
    void TearDown() override { window->DestroyWindow(); }

    void open() {
        RECT screen = platform::machine().workArea;
        window.emplace(session).Create(nullptr, screen);
        desktop::FillScreen(*window);
        window->ShowWindow(SW_SHOW);
        robot.idle();
    }
    Seen pane(Place place) { return Seen(window->PaneAt(place).window); }
    template <class Interface>
    CComPtr<Interface> control(Place place) {
        CComPtr<Interface> found;
        window->PaneAt(place).window.QueryControl(&found);
        return found;
    }
    // As a host does; the command must be enabled.
    void run(Place place, LONG command) {
        const MenuLine line = ControlMenus(*window).Line({place, command});
        EXPECT_TRUE(line.enabled) << "command " << command;
        line.run();
        robot.idle();
    }
    // Opens a menu by its letter and clicks the line, and the line of its submenu if one is named.
    void choose(char letter, std::u16string line, std::u16string inner = {}) {
        robot.next(Robot::Menu, [=, this](Seen menu) {
            robot.click(menu.row(line));
            if (!inner.empty())
                robot.click(robot.windows().front().row(inner));
        });
        robot.key(UINT(letter), {VK_MENU});
    }
    // In the first page's row; its field stays open.
    void typeNote(std::u16string text) {
        constexpr int noteColumn = 8; // of those that are shown at first
        const platform::Spot note = pane(Place::PageList).child(u"SysListView32").cellAt(0, noteColumn);
        robot.click(note);
        robot.pass(1000);
        robot.click(note);
        robot.type(text);
    }
    void startOnAllPages(const std::u16string& workflowFile) {
        window->bar.FileWritten(RES_TYPE_WORKFLOW, workflowFile.c_str());
        control<IWbc>(Place::WorkflowBar)->SelectWorkflow(CComBSTR(workflowFile.c_str()));
        robot.next(Robot::Dialog, [&](Seen dialog) {
            robot.click(dialog.item(IDC_WBC_START_ALL));
            robot.click(dialog.item(IDOK));
        });
        run(Place::WorkflowBar, WBC_CMD_START);
    }
    void waitForTheRun() {
        while (session.IsRunning())
            robot.pass(100);
    }

    Robot robot;
    Session session;
    std::optional<MainWindow> window;
};
