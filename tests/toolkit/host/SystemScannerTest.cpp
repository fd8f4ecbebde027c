// Real scanners, in the person of the virtual one that SANE has for tests.
#include "platform/dialogs/Dialog.h"
#include "platform/robot/Robot.h"
#include "tests/ScratchFolder.h"
#include "tests/VirtualScanner.h"
#include "toolkit/host/BackgroundJob.h"
#include "toolkit/host/ChosenScanner.h"
#include "toolkit/host/HostObjects.h"
#include "toolkit/host/Hosting.h"
#include "toolkit/host/ScanFailures.h"
#include "toolkit/store/PictureFile.h"

#include <gtest/gtest.h>

#include <csignal>

#include <sys/resource.h>

namespace {

// The fixture runs against SANE's own test device and skips its tests where that isn't installed.
// Order matters: plugIn() must come before scanner() or scan(), because it creates the application
// both use, and scan() before pages(), which reads the document that scan() creates.
class SystemScanner : public testing::Test {
protected:
    void SetUp() override {
        if (!VirtualScanner::isInstalled())
            GTEST_SKIP();
    }
    // The device gets its settings before the application exists, so Init already meets the
    // scanner as the test wants it. An ASSERT in here leaves only this helper; the calling test
    // still goes on.
    void plugIn(const std::string& settings) {
        device.emplace(settings);
        application = CreateHostApplication();
        ASSERT_EQ(scanner().Init(0, CComBSTR(u"test:0")), S_OK);
    }

    ChosenScanner& scanner() { return ScannerOf(application); }

    // Every call starts a new document and replaces errors, so pages() and errors tell of the last
    // scan only and page counts don't add up over several scans.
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
    // isOpen follows the lifetime of this object, which lets a test see whether a batch has let go
    // of its scanner.
    struct Scanner final : OpenScanner {
        explicit Scanner(FakeLibrary& library) : library(library) { library.isOpen = true; }
        ~Scanner() override { library.isOpen = false; }
        HRESULT tell(ScanAbilities&) override { return S_OK; }
        HRESULT set(ScanSettings&) override { return S_OK; }
        // Uses up one answer for each side begun. A test must supply enough of them, since front()
        // on an empty deque is undefined.
        HRESULT beginSide() override {
            const HRESULT answer = library.answers.front();
            library.answers.pop_front();
            return answer;
        }
        // Four bytes come whatever toldSize says. At 8 bits they fill a side of 2 by 2 exactly: 0,
        // 255 above 255, 255.
        HRESULT readSide(ScannedSide& side) override {
            side = {.size = library.toldSize, .bits = 8, .resolution = 100};
            return side.rows.write(0, std::vector<uint8_t>{0, 255, 255, 255}) ? S_OK : E_FAIL;
        }
        FakeLibrary& library;
    };
    // This, and opening without an answer, lasts until somebody gives it up.
    std::vector<FoundScanner> find(const ScanGoesOn& goesOn) override {
        hang(goesOn);
        return {};
    }
    HRESULT open(const FoundScanner&, ScanGoesOn goesOn, std::unique_ptr<OpenScanner>& opened) override {
        if (answers.empty())
            return hang(goesOn);
        opened = std::make_unique<Scanner>(*this);
        return S_OK;
    }
    void rest() override {}
    static HRESULT hang(const ScanGoesOn& goesOn) {
        while (goesOn(0))
            Sleep(100);
        return E_ABORT;
    }

    // If this is empty when open() is called, the scanner hangs instead of opening.
    std::deque<HRESULT> answers; // of beginning a side
    SIZE toldSize{2, 2};
    bool isOpen = false;
};

} // namespace

TEST(ScanBatch, LosesNoSideThatCameBeforeAJam) {
    FakeLibrary library;
    const ScratchFolder folder;
    const std::u16string file = folder.file(u"side.bmp");
    // Tells which way up the saved side is: 1 for black at the top left, 2 for black at the
    // opposite corner, as after a half turn, and 0 for neither.
    const auto blackCorner = [&] {
        const store::Pixels pixels = store::loadPictures(file).pictures.at(0)->pixels();
        return pixels.colourAt(0, 0) == 0 ? 1 : pixels.colourAt(1, 1) == 0 ? 2 : 0;
    };
    // The first batch takes the first three, front, back and jam. The other three stay for the
    // one-sheet batch, which needs just two, so it must stop because of its setting and not
    // because the answers run out.
    library.answers = {S_OK, S_OK, SCAN_E_JAM, S_OK, S_OK, S_OK};
    ScanSettings settings{.source = SCAN_FEEDER, .duplex = SCAN_DUPLEXPAD};
    const auto batch = scanWith(library, {}, settings);
    EXPECT_EQ(batch->scanTo(file), S_OK);
    EXPECT_EQ(blackCorner(), 1);
    EXPECT_TRUE(batch->holdsSheet());
    EXPECT_TRUE(batch->hasMore());
    EXPECT_EQ(batch->scanTo(file), S_OK);
    EXPECT_EQ(blackCorner(), 2); // a back, which stands on its head in a pad
    EXPECT_FALSE(batch->holdsSheet()) << "takes a sheet in that nobody has asked for";
    EXPECT_TRUE(batch->hasMore());
    EXPECT_EQ(batch->scanTo(file), SCAN_E_JAM);
    // The batch itself is still alive here, so the scanner has to be closed by the failure and not
    // by the batch's destructor.
    EXPECT_FALSE(batch->hasMore() || library.isOpen);

    settings.feeder = SCAN_FEED_ONE;
    const auto oneSheet = scanWith(library, {}, settings);
    EXPECT_EQ(oneSheet->scanTo(file), S_OK);
    EXPECT_TRUE(oneSheet->hasMore());
    EXPECT_EQ(oneSheet->scanTo(file), S_OK);
    EXPECT_FALSE(oneSheet->hasMore() || library.isOpen);
}

TEST(ScanBatch, FailsWhenASideIsSmallerThanTold) {
    FakeLibrary library;
    const ScratchFolder folder;
    // At 8 bits, 2 by 3 needs six bytes but gets four; the others are a negative width and a
    // product far beyond 32 bits.
    for (const SIZE size : {SIZE{2, 3}, SIZE{-1, 2}, SIZE{INT_MAX, INT_MAX}}) {
        library.answers = {S_OK};
        library.toldSize = size;
        EXPECT_EQ(scanWith(library, {}, {})->scanTo(folder.file(u"side.bmp")), E_OUTOFMEMORY);
    }
}

// The side fits into memory, but its file may grow no longer.
TEST(ScanBatch, SaysThatTheDiskIsFull) {
    FakeLibrary library;
    const ScratchFolder folder;
    library.answers = {S_OK};
    rlimit usual;
    getrlimit(RLIMIT_FSIZE, &usual);
    // Only the soft limit drops, to 16 bytes. The hard one stays, so that the usual limit can be
    // set again.
    const rlimit full{16, usual.rlim_max};
    // By default this signal ends the process. When it is ignored, the write that passes the limit
    // fails with an error instead, which scanTo can report.
    const auto former = std::signal(SIGXFSZ, SIG_IGN);
    setrlimit(RLIMIT_FSIZE, &full);
    const HRESULT answer = scanWith(library, {}, {})->scanTo(folder.file(u"side.bmp"));
    // The limit holds for the whole process, so it is lifted before the signal is restored and
    // before an expectation may write anything.
    setrlimit(RLIMIT_FSIZE, &usual);
    std::signal(SIGXFSZ, former);
    EXPECT_EQ(reasonOfScan(answer), u"The disk is full.");
}

TEST(ScanBatch, WaitsForAScannerThatIsBusyButNotForEver) {
    platform::Robot robot; // its clock doesn't keep anybody waiting
    FakeLibrary library;
    const ScratchFolder folder;
    const auto scan = [&] { return scanWith(library, {}, {})->scanTo(folder.file(u"side.bmp")); };
    // S_OK is reached only if both earlier answers lead to another try.
    library.answers = {SCAN_E_BUSY, SCAN_E_WARMINGUP, S_OK};
    EXPECT_EQ(scan(), S_OK);
    // assign() drops what was left before. The batch has to give up before it has used all
    // thousand.
    library.answers.assign(1000, SCAN_E_BUSY);
    EXPECT_EQ(scan(), SCAN_E_BUSY);
}

TEST(ScannerSetup, AsksAScannerWhileOthersAreStillLookedForAndSaysThatNothingAnswers) {
    platform::Robot robot;
    FakeLibrary library;
    const CComPtr<IHApplication> application = CreateHostApplication();
    ChosenScanner& scanner = ScannerOf(application);
    scanner.library = &library;
    // With a scanner already chosen, the dialog has one to ask although find() never returns a
    // list. As there are no answers, open() hangs as well.
    scanner.choose({"fake:1", "Acme Scan 3"}, simulatedAbilities());
    // Has to be set up before RunWizard, as it works the dialog while that call is still running.
    robot.next(platform::Robot::Dialog, [&](platform::Seen dialog) {
        const auto notice = [&] { return dialog.child(u"Static", 1).text(); };
        const std::u16string silence = u"The scanner does not answer. Is it switched on and connected?";
        EXPECT_EQ(notice(), u"Looking for scanners...");
        robot.pass(30000);
        EXPECT_EQ(notice(), silence);
        robot.click(dialog.item(IDOK));
        robot.pass(100);
        EXPECT_EQ(notice(), u"Asking the scanner what it can do...");
        robot.pass(30000);
        EXPECT_EQ(notice(), silence);
        robot.click(dialog.item(IDCANCEL));
    });
    EXPECT_EQ(scanner.RunWizard(nullptr, nullptr), S_FALSE);
}

TEST_F(SystemScanner, OffersWhatItCanAndScansGlassAndStack) {
    plugIn("geometry_max 150\nresolution_max 400");
    LONG sources = 0, resolutions = 0, width = 0, height = 0;
    scanner().GetSupportedPaperSources(&sources);
    scanner().GetSupportedResolutions(&resolutions);
    scanner().GetMaxPaperSize(&width, &height);
    EXPECT_EQ(sources, SCAN_FLATBED | SCAN_FEEDER);
    EXPECT_EQ(resolutions, 0x7F);
    // Lengths count in 1/1200 inch: 150 / 25.4 * 1200 is 7086.6, rounded up.
    EXPECT_EQ(width, 7087); // 150 mm
    EXPECT_EQ(scanner().SetBrightness(0, 200), E_INVALIDARG);
    // This is A4 in the same unit, and 9921 is wider than the 7087 that the glass offers.
    EXPECT_EQ(scanner().SetPaperSize(9921, 14031), E_INVALIDARG);

    scanner().SetResolution(100);
    // Starts one inch from the left and is 2 inches wide and 1 high. At 100 dpi that makes 200 by
    // 100 pixels, and the turn to the right makes it 100 by 200. A millimetre is about 4 pixels,
    // hence the tolerance below.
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

TEST_F(SystemScanner, SaysThatItIsGone) {
    plugIn("");
    // Replaces the scanner that Init took with one that the test device doesn't have, so the
    // failure shows only when scanning begins.
    scanner().choose({"test:7", "Unplugged"}, simulatedAbilities());
    EXPECT_EQ(scan(), SCAN_E_NOANSWER);
    EXPECT_EQ(errors, "Sheet 1: The scanner does not answer. Is it switched on and connected?\n");
}

TEST_F(SystemScanner, StopsInTheMiddleOfASheet) {
    // Small reads and a high resolution stretch the scan over many steps, which leaves time to
    // cancel within the sheet.
    plugIn("read-limit true\nread-limit-size 100");
    scanner().SetResolution(1200);
    const std::shared_ptr<ScanBatch> batch = scanner().newBatch();
    HRESULT answer = S_OK;
    const ScratchFolder folder;
    // The job is declared after everything its function refers to, so it is destroyed first.
    const BackgroundJob job([&](const auto&) { answer = batch->scanTo(folder.file(u"sheet.bmp")); }, [] {});
    // Waits for the first progress, so that the cancel comes after reading has begun. isDone()
    // ends the loop if the scan fails before that.
    while (batch->percent() == 0 && !job.isDone())
        Sleep(1);
    batch->cancel();
    // The job's function writes answer, so it may be read only once the job has finished.
    job.waitAtMost(INFINITE);
    EXPECT_EQ(answer, E_ABORT);
}
