// Part of every test program: each test finds the machine as the first one did, also when all of them run in
// one process, as in a debugger.
#include "platform/core/Machine.h"
#include "platform/core/Registry.h"
#include "platform/gdi/Printer.h"
#include "tests/Fixture.h"
#include "tests/VirtualScanner.h"
#include "toolkit/engine/tree/Words.h"
#include "toolkit/kernel/Settings.h"
#include "toolkit/learn/TrainingSet.h"
#include "toolkit/support/Calls.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>

namespace {

class FreshMachine : public testing::EmptyTestEventListener {
public:
    // Each test sees the fonts, recognition data and dictionaries that build.sh installs. Whatever else this
    // machine has, programs and scanners too, can neither help nor hinder it.
    FreshMachine() {
        const std::string installed = programFolder() / "installed";
        setenv("FONTCONFIG_FILE", fixturePath("fonts.conf").c_str(), true);
        setenv("TESSDATA_PREFIX", (installed + "/tessdata").c_str(), true);
        setenv("XDG_DATA_DIRS", installed.c_str(), true);
        setenv("CUPS_SERVER", "/nowhere", true); // no printers
        setenv("SANE_CONFIG_DIR", virtualScannerFolder().c_str(), true);
    }

private:
    void OnTestStart(const testing::TestInfo&) override {
        machine = platform::machine();
        folder = std::filesystem::current_path();
        suspectThreshold = engine::suspectThreshold();
    }
    void OnTestEnd(const testing::TestInfo&) override {
        platform::changeMachine([&](platform::Machine& now) { now = machine; });
        RegDeleteTreeW(HKEY_CURRENT_USER, u"Software");
        std::filesystem::current_path(folder);
        platform::onPrintJob(nullptr);
        platform::forgetPrintJobs();
        toolkit::forgetCalls();
        engine::setSuspectThreshold(suspectThreshold);
        learn::currentSet() = {};
        KernelForgetSettings();
    }

    platform::Machine machine;
    std::filesystem::path folder;
    int suspectThreshold = 0;
};

const bool installed = [] {
    testing::UnitTest::GetInstance()->listeners().Append(new FreshMachine);
    return true;
}();

} // namespace
