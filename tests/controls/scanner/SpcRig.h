// The scanner control on the simulated scanner, which holds a sheet whose left half is red.
#pragma once

#include "controls/scanner/ResourceIds.h"
#include "controls/scanner/ScannerValues.h"
#include "controls/scanner/SpcSwitches.h"
#include "platform/core/Machine.h"
#include "platform/dialogs/PropertySheet.h"
#include "tests/controls/HostedControl.h"
#include "toolkit/host/ChosenScanner.h"
#include "toolkit/host/HostObjects.h"
#include "toolkit/support/Calls.h"

#include <filesystem>

#include <unistd.h>

// Hosts the control by its program identifier in a 900 x 700 window, through which the rig and the
// tests reach it.
struct HostedSpc : HostedControl<ISpc> {
    HostedSpc() : HostedControl(u"Lumeric.Spc", {0, 0, 900, 700}) {}
};

class SpcRig : public PropertyPagesTest<HostedSpc> {
protected:
    using Seen = platform::Seen;

    // The temporary folder is made and announced before the scanner is attached. The three pages
    // in the feeder share one picture, as the pointer is made once and copied. Its columns 0 to 40
    // of 83 are red and the rest white.
    SpcRig() {
        std::filesystem::create_directories(temporary);
        platform::changeMachine([&](platform::Machine& facts) {
            facts.temporaryFolder = platform::fromUtf8(temporary.string());
        });
        const auto sheet = platform::Surface::create(83, 117, platform::PixelFormat::Rgb32);
        for (int y = 0; y < sheet->height; ++y)
            for (int x = 0; x < sheet->width; ++x)
                sheet->setPixel(x, y, x < 41 ? RGB(255, 0, 0) : RGB(255, 255, 255));
        scanner.paper.assign(3, std::make_shared<store::Picture>(*sheet, 10, 10));
        scanner.SetResolution(75);
        EXPECT_EQ(host.control->Attach(scanner.identity()), S_OK);
    }
    // Injected call failures are dropped first, so that they don't reach the next test. The folder
    // must be checked before it is removed, or leftover scans would go unnoticed.
    ~SpcRig() override {
        toolkit::forgetCalls();
        EXPECT_TRUE(std::filesystem::is_empty(temporary)) << "a test scan was left behind";
        std::filesystem::remove_all(temporary);
    }

    // Opens the settings window, in which `lines` run and then the button is pressed.
    HRESULT show(int button, const std::function<void()>& lines) {
        // The answer is queued before ShowCtrl, which opens the dialog. It captures by reference,
        // so it has to run before show returns.
        robot.next(platform::Robot::Dialog, [&](Seen opened) {
            window = opened;
            lines();
            robot.click(item(button));
        });
        return host.control->ShowCtrl(LONG_PTR(host.window.m_hWnd));
    }
    Seen item(int id) const { return window.item(id); }
    // Does nothing in a window without a tab control, so the same lines serve both layouts.
    void openTab(LPCWSTR name) {
        if (GetDlgItem(window, AFX_IDC_TAB_CONTROL))
            robot.click(item(AFX_IDC_TAB_CONTROL).row(name));
    }
    // Home and then Shift+End select the old text, so typing replaces it.
    void type(int id, std::u16string_view text) {
        robot.click(item(id));
        robot.key(VK_HOME);
        robot.key(VK_END, {VK_SHIFT});
        robot.type(text);
    }
    CScannerValues values() { return CScannerValues::Read(scanner); }
    // Dereferences the entry unchecked, so `name` must have a value; the result is a copy that
    // outlives the temporary set.
    CScannerValues::Value value(CScannerValues::Name name) { return *values()[name]; }

    // The process number keeps test programs that run side by side out of each other's folder.
    const std::filesystem::path temporary =
        std::filesystem::temp_directory_path() / ("scanner-" + std::to_string(getpid()));
    const CComPtr<IHApplication> application = CreateHostApplication();
    // Refers to the scanner of `application`, which therefore has to be declared before it.
    ChosenScanner& scanner = ScannerOf(application);
    Seen window{nullptr};
};
