// The process that holds the drivers: whatever happens to it or to the host, the other one isn't harmed.
#include "tests/Fixture.h"
#include "tests/ScratchFolder.h"
#include "tests/VirtualScanner.h"
#include "toolkit/host/ChosenScanner.h"
#include "toolkit/host/HostObjects.h"
#include "toolkit/host/Hosting.h"
#include "toolkit/host/ScannerProcesses.h"

#include <gtest/gtest.h>

#include <chrono>
#include <csignal>
#include <thread>

#include <fcntl.h>
#include <sys/wait.h>

namespace {

namespace fs = std::filesystem;
using Clock = std::chrono::steady_clock;

constexpr auto always = [](int) { return true; };

// Asks every 10 milliseconds for up to 30 seconds, as processes end in their own time. The fact is
// looked at before the first pause, so one that is true already costs nothing.
bool comesTrue(const std::function<bool()>& fact) {
    for (const auto start = Clock::now(); Clock::now() - start < std::chrono::seconds(30);) {
        if (fact())
            return true;
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
    }
    return false;
}

// The process that this one has started, also when it is dead; 0 without one.
pid_t driverOf(pid_t host) {
    // Entries that are no processes, or that vanish meanwhile, leave the parent at 0 and are
    // passed over. The kernel keeps 15 characters of a name, which is just the length of this one.
    for (const auto& entry : fs::directory_iterator("/proc")) {
        std::string id, name, state;
        pid_t parent = 0;
        std::ifstream(entry.path() / "stat") >> id >> name >> state >> parent;
        if (parent == host && name == "(lumeric-scanner)")
            return std::stoi(id);
    }
    return 0;
}

void signalDriver(int signal) {
    const pid_t driver = driverOf(getpid());
    // Without a driver the function ends here. A kill with 0 would signal the test's whole process
    // group.
    ASSERT_TRUE(driver);
    kill(driver, signal);
}

struct Drivers : testing::Test {
    // SANE looks for drivers in these folders, too.
    Drivers() {
        // SANE loads libsane-NAME.so.1 for each name in dll.conf, so the line and the link belong
        // together. They and the variable have to be there before a driver process starts, since
        // it inherits the environment.
        std::ofstream(virtualScannerFolder() / "dll.conf", std::ios::app) << "wilful\n";
        fs::create_symlink(programFolder() / "test-toolkit-host-sane-library.dll",
                           fs::path(drivers.path()) / "libsane-wilful.so.1");
        setenv("LD_LIBRARY_PATH", drivers.path().c_str(), true);
    }
    ~Drivers() override { unsetenv("LD_LIBRARY_PATH"); }

    std::unique_ptr<OpenScanner> open(const char* name, const ScanGoesOn& goesOn = always) {
        std::unique_ptr<OpenScanner> scanner;
        EXPECT_EQ(library.open({name, ""}, goesOn, scanner), S_OK) << name;
        return scanner;
    }
    // Scans one side with a device that behaves, to show that the library still works after
    // whatever a test did to the driver before.
    void expectScan() {
        const auto scanner = open("test:0");
        ScannedSide side;
        ASSERT_TRUE(scanner);
        EXPECT_EQ(scanner->beginSide(), S_OK);
        EXPECT_EQ(scanner->readSide(side), S_OK);
    }

    const VirtualScanner device;
    const ScratchFolder drivers;
    ScannerProcesses library{{.silence = 6000, .stopping = 500, .closing = 5000}};
};

TEST_F(Drivers, ThatCrashLeaveTheSheetsThatCameBefore) {
    const CComPtr<IHApplication> application = CreateHostApplication();
    const CComPtr<IHDocument> document = CreateHostDocument(application);
    ChosenScanner& scanner = ScannerOf(application);
    // The library belongs to the fixture and outlives the application, which is local to the test.
    scanner.library = &library;
    scanner.choose({"wilful:crashes", ""}, simulatedAbilities());
    scanner.SetPaperSource(SCAN_FEEDER);
    const CComPtr<IWFHandler> workflow = WorkflowOf(document);
    workflow->SelectStep(STEP_SCAN, nullptr, nullptr);
    workflow->Execute(EXECUTE_AND_WAIT);
    // Two sheets arrive and the driver crashes at the third. The error names that sheet, and the
    // two before it stay as pages.
    EXPECT_EQ(platform::toUtf8(ErrorsOf(*workflow)),
              "Sheet 3: The scanner does not answer. Is it switched on and connected?\n");
    EXPECT_EQ(StoreOf(document)->data.pages.size(), 2u);
    expectScan();
}

TEST_F(Drivers, ThatHangOrEndDoNotHinderTheNextScan) {
    // The scanner is a temporary and is closed at the end of this line, so the next scan starts
    // while the driver may still hang.
    EXPECT_EQ(open("wilful:hangs")->beginSide(), SCAN_E_NOANSWER);
    expectScan();
    const auto isGone = [] { return !driverOf(getpid()); };
    signalDriver(SIGKILL); // while it waits for the next scan
    // A dead process is still found until its parent has collected it, so this also waits for the
    // library to do that.
    EXPECT_TRUE(comesTrue(isGone));
    expectScan();
    // Here the process has to end without a signal from the test.
    library.rest();
    EXPECT_TRUE(comesTrue(isGone));
}

TEST_F(Drivers, ThatHangKeepNobodyWaitingAfterAStop) {
    // With SIGCHLD ignored, Linux collects ended children by itself, and waiting for one fails.
    // The library has to notice the end of its process in this case, too.
    const auto former = std::signal(SIGCHLD, SIG_IGN); // some hosts do
    for (const bool isStopped : {false, true}) {
        int questions = 0;
        // While the counter is 0 the answer is yes and nothing is counted, so opening takes no
        // part. Set to 1 before the scan, it goes to 2 and 3 with yes and to 4 with no: the third
        // question stops the scan.
        auto scanner = open("wilful:hangs", [&](int) { return questions == 0 || ++questions < 4; });
        // A stopped process doesn't act on a polite request to end, so in the second round only
        // SIGKILL helps.
        if (isStopped)
            signalDriver(SIGSTOP);
        questions = 1;
        EXPECT_EQ(scanner->beginSide(), E_ABORT);
        scanner.reset();
        expectScan();
    }
    std::signal(SIGCHLD, former);
}

TEST_F(Drivers, MayBringTheLampBackBeforeTheyClose) {
    open("wilful:parks").reset();
    const pid_t driver = driverOf(getpid());
    expectScan();
    // The same process has served the second scan, so it was given the time to finish closing.
    EXPECT_EQ(driverOf(getpid()), driver) << "was ended on the way";
}

TEST_F(Drivers, ThatHangWhileTheyCloseAreEnded) {
    ScannerProcesses impatient{{.closing = 500}};
    std::unique_ptr<OpenScanner> scanner;
    // Counted over both openings. The second has to wait for the driver that is stuck in closing,
    // and 300 questions give it about thirty seconds before the test fails.
    int questions = 0; // ten a second
    for (const char* name : {"wilful:stays", "test:0"}) {
        EXPECT_EQ(impatient.open(
                      {name, ""}, [&](int) { return ++questions < 300; }, scanner),
                  S_OK)
            << name;
        scanner.reset();
    }
}

TEST_F(Drivers, MayHaveProcessesOfTheirOwn) {
    auto scanner = open("wilful:forks");
    const pid_t driver = driverOf(getpid());
    EXPECT_EQ(scanner->beginSide(), S_OK);
    scanner.reset();
    expectScan();
    EXPECT_EQ(driverOf(getpid()), driver) << "hung, and was ended";

    int questions = 0;
    // Counts the questions and never stops the scan, as the count is above 0 after each one.
    scanner = open("wilful:forks", [&](int) { return ++questions; });
    EXPECT_EQ(scanner->beginSide(), S_OK);
    questions = 0;
    signalDriver(SIGKILL);
    ScannedSide side;
    EXPECT_EQ(scanner->readSide(side), SCAN_E_NOANSWER);
    // Fewer than 20 questions are less than about two seconds. The driver's own child may live on
    // after the driver was killed, so the host must not wait for that one to end.
    EXPECT_LT(questions, 20) << "waited for the other process";
}

TEST_F(Drivers, EndWithTheirHostAndHaveNothingElseOfIt) {
    const std::string file = drivers.path() + "/private";
    // Opened without O_CLOEXEC, so it would pass to the driver unless the library sees to it. The
    // pipe below has the flag and stays out of the driver.
    const int left = ::open(file.c_str(), O_CREAT | O_RDWR, 0600); // and not closed for other programs
    int ends[2];
    ASSERT_EQ(pipe2(ends, O_CLOEXEC), 0);
    // The child plays the host, so that it can be killed without ending the test. It reports
    // through the pipe once its driver is there and then hangs in beginSide.
    const pid_t host = fork();
    ASSERT_NE(host, -1);
    if (host == 0) {
        const auto scanner = open("wilful:hangs");
        if (write(ends[1], "!", 1) == 1)
            scanner->beginSide();
        // Leaves without destructors or the rest of the tests, which belong to the parent.
        _exit(0);
    }
    char sign = 0;
    ASSERT_EQ(read(ends[0], &sign, 1), 1);
    const pid_t driver = driverOf(host);
    const fs::path process = fs::path("/proc") / std::to_string(driver);
    ASSERT_TRUE(driver);
    EXPECT_EQ(fs::read_symlink(process / "cwd"), "/");
    for (const auto& each : fs::directory_iterator(process / "fd"))
        EXPECT_NE(fs::read_symlink(each), file);

    kill(driver, SIGTERM); // as a session does that ends, but the host may want to keep a sheet
    std::this_thread::sleep_for(std::chrono::milliseconds(300));
    // 0 means that the host is still running. Had its driver ended, beginSide would have returned
    // and the host would have left.
    EXPECT_EQ(waitpid(host, nullptr, WNOHANG), 0) << "lost its driver";
    // The host gets no chance to tidy up, so the driver has to notice by itself that it is alone.
    kill(host, SIGKILL);
    waitpid(host, nullptr, 0);
    EXPECT_TRUE(comesTrue([&] {
        std::string id, name, state;
        std::ifstream(process / "stat") >> id >> name >> state;
        // No state means that the process has gone altogether, and Z that it is dead but not yet
        // collected.
        return state.empty() || state == "Z"; // until its new parent looks
    }));
    for (const int each : {left, ends[0], ends[1]})
        close(each);
}

TEST_F(Drivers, AreNotStartedByHand) {
    const std::string program = programFolder() / "lumeric-scanner";
    // Started from a shell, without a host that has prepared a connection, the program must end
    // with an error.
    EXPECT_NE(std::system((program + " 1000 1000 2>/dev/null").c_str()), 0);
}

} // namespace
