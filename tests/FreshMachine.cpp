// Part of every test program: each test finds the machine as the first one did, also when all of them run in one
// process, as in a debugger.
#include "platform/core/Machine.h"
#include "platform/core/Registry.h"
#include "platform/gdi/Printer.h"
#include "toolkit/engine/tree/Words.h"
#include "toolkit/learn/TrainingSet.h"
#include "toolkit/support/Calls.h"

#include <gtest/gtest.h>

#include <cstdlib>

namespace {

class FreshMachine : public testing::EmptyTestEventListener {
public:
    // The programs installed here would show up in the editor's lists.
    FreshMachine() { setenv("XDG_DATA_DIRS", "/nonexistent", true); }

private:
    void OnTestStart(const testing::TestInfo&) override {
        machine = platform::machine();
        suspectThreshold = engine::suspectThreshold();
    }
    void OnTestEnd(const testing::TestInfo&) override {
        platform::changeMachine([&](platform::Machine& now) { now = machine; });
        forgetSettings();
        platform::onPrintJob(nullptr);
        platform::forgetPrintJobs();
        toolkit::forgetCalls();
        engine::setSuspectThreshold(suspectThreshold);
        learn::currentSet() = {};
    }

    static void forgetSettings() {
        WCHAR name[MAX_PATH];
        DWORD length = MAX_PATH;
        while (RegEnumKeyExW(HKEY_CURRENT_USER, 0, name, &length, nullptr, nullptr, nullptr, nullptr) ==
               ERROR_SUCCESS) {
            RegDeleteTreeW(HKEY_CURRENT_USER, name);
            length = MAX_PATH;
        }
    }

    platform::Machine machine;
    int suspectThreshold = 0;
};

const bool installed = [] {
    testing::UnitTest::GetInstance()->listeners().Append(new FreshMachine);
    return true;
}();

} // namespace
