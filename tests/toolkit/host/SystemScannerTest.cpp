// Real scanners, in the person of the virtual one that SANE has for tests.
#include "platform/dialogs/Dialog.h"
#include "platform/robot/Robot.h"
#include "tests/ScratchFolder.h"
#include "tests/VirtualScanner.h"
#include "toolkit/host/BackgroundJob.h"
#include "toolkit/host/HostObjects.h"
#include "toolkit/host/Hosting.h"
#include "toolkit/store/PictureFile.h"

#include <gtest/gtest.h>

#include <csignal>

namespace {

class SystemScanner : public testing::Test {
protected:
    void SetUp() override {
        if (!VirtualScanner::isInstalled())
            GTEST_SKIP();
    }
    void plugIn(const std::string& settings) {
        device.emplace(settings);
        application = CreateHostApplication();
        VirtualScanner::keepLoaded(scanner());
        ASSERT_EQ(scanner().Init(0, CComBSTR(u"test:0")), S_OK);
    }

    ChosenScanner& scanner() { return ScannerOf(application); }

    HRESULT scan() {
        document = CreateHostDocument(application);
        const CComPtr<IWFHandler> workflow = WorkflowOf(document);
        workflow->SelectStep(STEP_SCAN, nullptr, nullptr);
        const HRESULT result = workflow->Execute(EXECUTE_AND_WAIT);
        errors = platform::toUtf8(ErrorsOf(*workflow));
        return result;
    }
    const store::PageList& pages() { return StoreOf(document)->data.pages; }

    std::optional<VirtualScanner> device;
    CComPtr<IHApplication> application;
    CComPtr<IHDocument> document;
    std::string errors;
};

// Each side has a black pixel in its top left corner.
struct FakeLibrary final : ScannerLibrary {
    struct Scanner final : OpenScanner {
        ~Scanner() override { isOpen = false; }
        ScanAbilities abilities() override { return {}; }
        void set(ScanSettings&) override {}
        HRESULT beginSide() override {
            const HRESULT answer = answers.front();
            answers.pop_front();
            return answer;
        }
        HRESULT readSide(ScannedSide& side, const std::function<bool(int)>&) override {
            side = {.size = {2, 2}, .bits = 8, .rowBytes = 2, .resolution = 100, .rows = {0, 255, 255, 255}};
            return S_OK;
        }
    };
    std::vector<FoundScanner> find() override { return {}; }
    HRESULT open(const FoundScanner&, std::unique_ptr<OpenScanner>& opened) override {
        opened = std::make_unique<Scanner>();
        isOpen = true;
        return S_OK;
    }
    void rest() override {}

    static inline std::deque<HRESULT> answers; // of beginning a side
    static inline bool isOpen = false;
};

ScannerLibrary& fakeLibrary() {
    static FakeLibrary only;
    return only;
}

} // namespace

TEST(ScanBatch, LosesNoSideThatCameBeforeAJam) {
    const ScannerThread thread(fakeLibrary);
    const auto isOpen = [&] {
        thread.run([](ScannerLibrary&) {}); // after all that it still had to do
        return FakeLibrary::isOpen;
    };
    const ScratchFolder folder;
    const std::u16string file = folder.file(u"side.bmp");
    const auto blackCorner = [&] {
        const store::Pixels pixels = store::loadPictures(file).pictures.at(0)->pixels();
        return pixels.colourAt(0, 0) == 0 ? 1 : pixels.colourAt(1, 1) == 0 ? 2 : 0;
    };
    FakeLibrary::answers = {S_OK, S_OK, SCAN_E_JAM, S_OK, S_OK, S_OK};
    ScanSettings settings{.source = SCAN_FEEDER, .duplex = SCAN_DUPLEXPAD};
    const auto batch = scanWith(thread, {}, settings);
    EXPECT_EQ(batch->scanTo(file), S_OK);
    EXPECT_EQ(blackCorner(), 1);
    EXPECT_TRUE(batch->holdsSheet());
    EXPECT_TRUE(batch->hasMore());
    EXPECT_EQ(batch->scanTo(file), S_OK);
    EXPECT_EQ(blackCorner(), 2); // a back, which stands on its head in a pad
    EXPECT_FALSE(batch->holdsSheet()) << "takes a sheet in that nobody has asked for";
    EXPECT_TRUE(batch->hasMore());
    EXPECT_EQ(batch->scanTo(file), SCAN_E_JAM);
    EXPECT_FALSE(batch->hasMore() || isOpen());

    settings.feeder = SCAN_FEED_ONE;
    const auto oneSheet = scanWith(thread, {}, settings);
    EXPECT_EQ(oneSheet->scanTo(file), S_OK);
    EXPECT_TRUE(oneSheet->hasMore());
    EXPECT_EQ(oneSheet->scanTo(file), S_OK);
    EXPECT_FALSE(oneSheet->hasMore() || isOpen());
}

TEST(ScanBatch, WaitsForAScannerThatIsBusyButNotForEver) {
    platform::Robot robot; // its clock doesn't keep anybody waiting
    bool hangs = true;
    const ScannerThread thread(fakeLibrary);
    const ScratchFolder folder;
    const auto scan = [&] { return scanWith(thread, {}, {})->scanTo(folder.file(u"side.bmp")); };
    FakeLibrary::answers = {SCAN_E_BUSY, SCAN_E_WARMINGUP, S_OK};
    EXPECT_EQ(scan(), S_OK);
    FakeLibrary::answers.assign(1000, SCAN_E_BUSY);
    EXPECT_EQ(scan(), SCAN_E_BUSY);

    thread.runLater([&](ScannerLibrary&) {
        platform::wait([&] { return !hangs; }, platform::never, platform::Serve::Nothing);
    });
    EXPECT_EQ(scan(), SCAN_E_HELDUP);
    const platform::Change change;
    hangs = false;
}

TEST(ScannerThread, OutlivesAConnectionThatHasGone) {
    const ScannerThread thread(fakeLibrary);
    EXPECT_TRUE(thread.run([](ScannerLibrary&) {
        int ends[2];
        ASSERT_EQ(pipe(ends), 0);
        close(ends[0]);
        EXPECT_EQ(write(ends[1], "?", 1), -1);
        close(ends[1]);
    }));
}

TEST(ScannerSetup, SaysThatNothingAnswers) {
    platform::Robot robot;
    bool hangs = true;
    const CComPtr<IHApplication> application = CreateHostApplication();
    ChosenScanner& scanner = ScannerOf(application);
    scanner.thread().runLater([&](ScannerLibrary&) {
        platform::wait([&] { return !hangs; }, platform::never, platform::Serve::Nothing);
    });
    robot.next(platform::Robot::Dialog, [&](platform::Seen dialog) {
        const auto notice = [&] { return dialog.child(u"Static", 1).text(); };
        EXPECT_EQ(notice(), u"Looking for scanners...");
        robot.pass(30000);
        EXPECT_EQ(notice(), u"The scanner does not answer. Is it switched on and connected?");
        robot.click(dialog.item(IDCANCEL));
    });
    EXPECT_EQ(scanner.RunWizard(nullptr, nullptr), S_FALSE);
    const platform::Change change;
    hangs = false;
}

TEST_F(SystemScanner, OffersWhatItCanAndScansGlassAndStack) {
    plugIn("geometry_max 150\nresolution_max 400");
    LONG sources = 0, resolutions = 0, width = 0, height = 0;
    scanner().GetSupportedPaperSources(&sources);
    scanner().GetSupportedResolutions(&resolutions);
    scanner().GetMaxPaperSize(&width, &height);
    EXPECT_EQ(sources, SCAN_FLATBED | SCAN_FEEDER);
    EXPECT_EQ(resolutions, 0x7F);
    EXPECT_EQ(width, 7087); // 150 mm
    EXPECT_EQ(scanner().SetBrightness(0, 200), E_INVALIDARG);
    EXPECT_EQ(scanner().SetPaperSize(9921, 14031), E_INVALIDARG);

    scanner().SetResolution(100);
    scanner().SetScanArea(1200, 0, 2400, 1200);
    scanner().SetOrientation(SCAN_TURNRIGHT);
    EXPECT_EQ(scan(), S_OK);
    ASSERT_EQ(pages().size(), 1u);
    const store::Picture& page = *pages()[0]->picture;
    EXPECT_EQ(page.xDpi, 100);
    EXPECT_NEAR(page.width(), 100, 4); // the virtual scanner counts in whole millimetres
    EXPECT_NEAR(page.height(), 200, 4);

    scanner().SetPaperSource(SCAN_FEEDER);
    EXPECT_EQ(scan(), S_OK) << errors;
    EXPECT_EQ(errors, ""); // the end of the stack is none
    EXPECT_EQ(pages().size(), 10u);
    scanner().SetFeeder(SCAN_FEED_ONE);
    EXPECT_EQ(scan(), S_OK) << errors;
    EXPECT_EQ(pages().size(), 1u);
}

TEST_F(SystemScanner, IsAskedWhileOthersAreStillLookedFor) {
    platform::Robot robot;
    plugIn("");
    bool looks = true, isFound = false, answers = false;
    scanner().thread().runLater([&](ScannerLibrary&) {
        platform::wait([&] { return !looks; }, platform::never, platform::Serve::Nothing);
    });
    const auto set = [](bool& fact, bool value) {
        const platform::Change change;
        fact = value;
    };
    robot.next(platform::Robot::Dialog, [&](platform::Seen dialog) {
        scanner().thread().runLater([&](ScannerLibrary&) {
            set(isFound, true);
            platform::wait([&] { return answers; }, platform::never, platform::Serve::Nothing);
        });
        robot.click(dialog.item(IDOK));
        set(looks, false);
        platform::wait([&] { return isFound; });
        robot.pass(100);
        EXPECT_EQ(dialog.child(u"Static", 1).text(), u"Asking the scanner what it can do...");
        robot.click(dialog.item(IDCANCEL));
    });
    EXPECT_EQ(scanner().RunWizard(nullptr, nullptr), S_FALSE);
    set(answers, true);
    scanner().thread().run([](ScannerLibrary&) {}); // uses what ends here
    application.Release();                          // its thread goes by the robot's clock
}

TEST_F(SystemScanner, LeavesTheProgramItsSignalHandlers) {
    plugIn("");
    const auto former = std::signal(SIGTERM, [](int) {});
    EXPECT_EQ(scan(), S_OK) << errors;
    EXPECT_NE(std::signal(SIGTERM, former), SIG_DFL);
}

TEST_F(SystemScanner, SaysThatItIsGone) {
    plugIn("");
    scanner().choose({"test:7", "Unplugged"}, simulatedAbilities());
    EXPECT_EQ(scan(), SCAN_E_NOANSWER);
    EXPECT_EQ(errors, "Sheet 1: The scanner does not answer. Is it switched on and connected?\n");
}

TEST_F(SystemScanner, StopsInTheMiddleOfASheet) {
    plugIn("read-limit true\nread-limit-size 100");
    scanner().SetResolution(1200);
    const std::shared_ptr<ScanBatch> batch = scanner().newBatch();
    HRESULT answer = S_OK;
    const ScratchFolder folder;
    const BackgroundJob job([&](const auto&) { answer = batch->scanTo(folder.file(u"sheet.bmp")); }, [] {});
    while (batch->percent() == 0 && !job.isDone())
        Sleep(1);
    batch->cancel();
    job.waitAtMost(INFINITE);
    EXPECT_EQ(answer, E_ABORT);
}
