// Printing through the control: which pages come in which order, and that everything is as before afterwards.
#include "tests/controls/imageviewer/HostedIvc.h"

#include "frame/control/ResourceIds.h"
#include "platform/core/Machine.h"
#include "platform/gdi/Printer.h"
#include "platform/gdi/Spooler.h"

namespace {

constexpr int toFileBox = 1040, allButton = 1056, selectionButton = 1057, pagesButton = 1058,
              fromField = 1152,
              toField = 1153; // of the system's dialog

// Does something as soon as messages are handled.
class Later : public CWindowImpl<Later> {
public:
    // The message waits in the queue until somebody fetches messages. In the tests that is the
    // printing itself, so the lines run in the middle of a job.
    explicit Later(std::function<void()> lines) : lines(std::move(lines)) {
        Create(nullptr, nullptr, nullptr, WS_POPUP);
        PostMessage(WM_APP);
    }
    // The window must go before the object that handles its messages. A message not yet handled
    // goes with it.
    ~Later() override { DestroyWindow(); }
    BEGIN_MSG_MAP(Later)
    MESSAGE_HANDLER(WM_APP, OnTime)
    END_MSG_MAP()

private:
    LRESULT OnTime(UINT, WPARAM, LPARAM, BOOL&) {
        lines();
        return 0;
    }
    const std::function<void()> lines;
};

// Sets up one printer and four pages that can be told apart on paper. At 100 dpi the sheet of 850
// by 1100 dots has 8.5 by 11 inches, and a page of 400 by 500 pixels has 4 by 5, so a pixel
// becomes a dot.
struct IvcPrintTest : IvcTest {
    HostedIvc host;

    IvcPrintTest() {
        // Jobs of an earlier test would be taken for those of this one.
        platform::forgetPrintJobs();
        platform::changeMachine([](platform::Machine& machine) {
            machine.printers = {{.name = u"Laser", .dpi = 100, .paper = {850, 1100}, .margin = {10, 10}}};
            machine.defaultPrinter = u"Laser";
        });
        for (int page = 0; page < 4; ++page) { // each has a darker spot of its own
            const auto surface = platform::Surface::create(400, 500, platform::PixelFormat::Rgb32);
            std::memset(surface->memory(), 0xFF, surface->size());
            for (int y = 0; y < 100; ++y)
                std::memset(surface->memory() + y * surface->stride(), 40 * (page + 1),
                            size_t(surface->stride()));
            pages.model().insert(
                -1, {pages.model().newPage(std::make_shared<store::Picture>(*surface, 100, 100))});
        }
        host.control->Attach(pages.host);
    }

    // "2 1 done": the pages of the last job, from 0.
    std::string printed() {
        const auto jobs = platform::printJobs();
        if (jobs.empty())
            return "";
        std::string text;
        // The spots have the greys 40, 80, 120 and 160. Adding 20 before the division rounds to
        // the nearest: 80 gives 100 / 40 = 2, less 1 is page 1. The pixel at 30, 30 lies within
        // the spot, clear of the margin of 10.
        for (const auto& page : jobs.back()->pages)
            text += std::to_string((GetRValue(page->pixel(30, 30)) + 20) / 40 - 1) + " ";
        using State = platform::PrintJob::State;
        text += jobs.back()->state == State::Done      ? "done"
                : jobs.back()->state == State::Aborted ? "aborted"
                                                       : "open";
        // Each call tells only of jobs since the last one, so an empty text means that none was
        // begun.
        platform::forgetPrintJobs();
        return text;
    }
    // The failure stays set until the machine is changed again.
    void fail(platform::PrinterFact::Failure step) {
        platform::changeMachine([=](platform::Machine& machine) { machine.printers[0].failure = step; });
    }
    // Nothing remains of a job.
    void expectRest() {
        // The host is disabled during a job, and afterwards its window must be the only one left.
        EXPECT_TRUE(host.window.IsWindowEnabled());
        EXPECT_EQ(robot.windows().size(), 1u);
    }
};

} // namespace

TEST_F(IvcPrintTest, PrintsRangesInTheirOrder) {
    host.put(u"Zoom", IVC_FIT_100);
    // Zoom and position are changed first, so that finding them unchanged afterwards proves
    // something.
    DORVRECT low{450, 0, 10, 10};
    host.control->EnsureVisible(&low);
    const auto scroll = host.get(u"ScrollYPos");
    // A range from high to low is printed backwards. Numbers outside the document are moved to the
    // nearest page, so 3 to 9 gives just page 3. 65536 must count as beyond the end: cut to 16
    // bits it would be 0, and the pages would be 0 1 2 instead of 3 2.
    const struct {
        LONG from, to;
        const char* pages;
    } rows[] = {{0, 0, "0 done"},    {1, 3, "1 2 3 done"},   {2, 0, "2 1 0 done"}, {3, 9, "3 done"},
                {-1, 1, "0 1 done"}, {65536, 2, "3 2 done"}, {9, 70000, "3 done"}};
    for (const auto& row : rows) {
        EXPECT_EQ(host.control->PrintImageEx(row.from, row.to), S_OK);
        EXPECT_EQ(printed(), row.pages) << row.from << " to " << row.to;
    }
    expectRest();
    EXPECT_EQ(host.get(u"ScrollYPos"), scroll);
    EXPECT_EQ(host.get(u"Zoom"), CComVariant(IVC_FIT_100));
}

TEST_F(IvcPrintTest, APageHasItsSizeOnPaper) {
    host.control->PrintImageEx(0, 0);
    const auto page = platform::printJobs().back()->pages[0];
    EXPECT_EQ(page->pixel(12, 12), RGB(40, 40, 40)); // 4 inches wide, from the corner that can be printed
    // The page begins at the margin of 10. Its 400 dots end at 409 and the 100 dark rows at 109,
    // so 407 and 107 are just inside and 412 and 112 just outside.
    EXPECT_EQ(page->pixel(407, 107), RGB(40, 40, 40));
    EXPECT_EQ(page->pixel(412, 107), RGB(255, 255, 255));
    EXPECT_EQ(page->pixel(407, 112), RGB(255, 255, 255));
}

// A page of 17 by 22 inches is twice as wide and high as the paper. Its only dark rows are the
// last ten, so finding them near the lower edge shows that nothing was cut off.
TEST_F(IvcPrintTest, APageThatTheSheetWouldCutOffIsPrintedSmaller) {
    const auto large = platform::Surface::create(1700, 2200, platform::PixelFormat::Rgb32);
    std::memset(large->memory(), 255, large->size());
    for (int y = 2190; y < 2200; ++y)
        std::memset(large->row(y), 0, large->stride());
    pages.model().insert(1, {pages.model().newPage(std::make_shared<store::Picture>(*large, 100, 100))});
    host.control->PrintImageEx(1, 1);
    const auto sheet = platform::printJobs().back()->pages[0];
    // Shrinking mixes neighbouring rows, so a grey below 200 is dark enough.
    const auto isDark = [&](int y) { return GetRValue(sheet->pixel(400, y)) < 200; };
    int lowest = sheet->height - 1;
    while (lowest > 0 && !isDark(lowest))
        --lowest;
    EXPECT_GT(lowest, sheet->height * 9 / 10);
    // At about half the size the ten rows become about five, so twelve rows higher it must be
    // white again.
    EXPECT_FALSE(isDark(lowest - 12)) << "all of it in the same measure";
}

// The orientation is chosen for each sheet, even within one job: the first page is upright and the
// second lies across.
TEST_F(IvcPrintTest, ThePaperLiesAsEachPage) {
    const auto across = platform::Surface::create(1000, 400, platform::PixelFormat::Rgb32);
    std::memset(across->memory(), 0, across->size());
    pages.model().insert(1, {pages.model().newPage(std::make_shared<store::Picture>(*across, 100, 100))});
    host.control->PrintImageEx(0, 1);
    const auto sheets = platform::printJobs().back()->pages;
    ASSERT_EQ(sheets.size(), 2u);
    EXPECT_EQ(sheets[0]->width, 850);
    EXPECT_EQ(sheets[1]->width, 1100);
    // 1000 dots from the margin of 10 end at 1009. Dark at 1005 means that the page wasn't made
    // smaller, as it fits across.
    EXPECT_EQ(sheets[1]->pixel(1005, 100), RGB(0, 0, 0));
}

// Goes through the choices of the print dialog, which counts pages from 1 while the control counts
// from 0.
TEST_F(IvcPrintTest, ThePersonChoosesThePages) {
    for (const int index : {1, 3})
        pages.model().setState(pages[index], pages[index].state | HM::PS_SELECTED);
    // Without this, page 0 could be part of the selection, which is to be 1 and 3 alone.
    pages.model().setState(pages[0], pages[0].state & ~HM::PS_SELECTED);
    const struct {
        std::function<void(Seen)> choose;
        const char* pages;
    } rows[] = {
        {[&](Seen dialog) {
             EXPECT_TRUE(dialog.item(pagesButton).checked());
             EXPECT_EQ(dialog.item(fromField).text(), u"1");
         },
         "0 done"},
        {[&](Seen dialog) { robot.click(dialog.item(allButton)); }, "0 1 2 3 done"},
        {[&](Seen dialog) { robot.click(dialog.item(selectionButton)); }, "1 3 done"},
        {[&](Seen dialog) {
             // A double click marks the number in the field, so that typing replaces it. The first
             // page stays 1, so the pages 1 to 3 are printed.
             robot.doubleClick(dialog.item(toField));
             robot.type(u"3");
         },
         "0 1 2 done"},
    };
    for (const auto& row : rows) {
        // Set up before printing, because PrintImage returns only after the dialog is closed.
        robot.next(Robot::Print, [&](Seen dialog) {
            row.choose(dialog);
            robot.click(dialog.item(IDOK));
        });
        host.control->PrintImage();
        EXPECT_EQ(printed(), row.pages);
    }
    for (const int index : {1, 3})
        pages.model().setState(pages[index], pages[index].state & ~HM::PS_SELECTED);
    robot.next(Robot::Print, [&](Seen dialog) {
        EXPECT_FALSE(dialog.item(selectionButton).enabled()) << "it would print nothing";
        robot.key(VK_ESCAPE);
    });
    host.control->PrintImage();
    EXPECT_EQ(printed(), "");
    host.put(u"EnablePrintDialog", CComVariant(VARIANT_FALSE, VT_BOOL));
    // Without the dialog the page is printed at once that the dialog would have proposed.
    host.control->PrintImage();
    EXPECT_EQ(printed(), "0 done");
    expectRest();
}

TEST_F(IvcPrintTest, TheHostMayForbidEachDialog) {
    const auto callback = platform::make<HelperCallback>();
    DWORD cookie;
    AtlAdvise(host.control, callback, IID_ICmnVisualUIHelperCallback, &cookie);
    callback->cancel = VARIANT_TRUE;
    host.control->PrintImage();
    // Taking the text also empties it, so the next check sees only what the second attempt adds.
    EXPECT_EQ(std::exchange(callback->heard, ""), "enter;");
    // The message box about the failed start counts as a dialog too, so the host is asked again
    // and it doesn't appear.
    fail(platform::PrinterFact::Failure::StartDocument);
    host.control->PrintImageEx(0, 0);
    EXPECT_EQ(callback->heard, "enter;") << "the message that it didn't start";
    EXPECT_EQ(printed(), "");
    expectRest();
}

// Lets each step of printing fail in turn. Up to the start of the document there is no job at all;
// later the job has to be aborted and keeps the pages that got through, so page 0 counts when its
// end fails.
TEST_F(IvcPrintTest, EndsWellAtEachFailure) {
    using Failure = platform::PrinterFact::Failure;
    const struct {
        Failure step;
        const char* pages;
    } rows[] = {{Failure::Context, ""},
                {Failure::StartDocument, ""},
                {Failure::StartPage, "aborted"},
                {Failure::EndPage, "0 aborted"}};
    for (const auto& row : rows) {
        fail(row.step);
        if (row.step != Failure::Context) // without a printer there is nothing to report
            robot.next(Robot::MessageBox, [&] {
                EXPECT_TRUE(host.window.IsWindowEnabled() || robot.active().text() == u"Image");
                robot.key(VK_RETURN);
            });
        host.control->PrintImageEx(0, 2);
        EXPECT_EQ(printed(), row.pages);
        expectRest();
    }
    // The spooler begins anew by itself.
    platform::setJobStatus(JOB_STATUS_RESTART);
    host.control->PrintImageEx(0, 0);
    EXPECT_EQ(printed(), "0 done");
    platform::setJobStatus(0);
}

// Presses Cancel in the progress window while the first page is under way. That page is still in
// the job, but the other three don't follow.
TEST_F(IvcPrintTest, ThePersonCancels) {
    std::u16string progress;
    const Later cancel([&] {
        EXPECT_FALSE(host.window.IsWindowEnabled());
        const Seen dialog = robot.windows().front();
        progress = dialog.item(IDC_PRINTING_PRINTER).text() + u", " + dialog.item(IDC_PRINTING_PORT).text() +
                   u", " + dialog.item(IDC_PRINTING_PAGE).text();
        // Sent and not posted, so the cancelling is done before printing continues.
        SendMessage(dialog, WM_COMMAND, IDCANCEL, 0);
    });
    host.window.SetFocus();
    const HWND focus = GetFocus();
    host.control->PrintImageEx(0, 3);
    EXPECT_EQ(GetFocus(), focus);
    EXPECT_EQ(progress, u"Laser, on LPT1:, Page 1");
    EXPECT_EQ(printed(), "0 aborted");
    expectRest();
    host.control->PrintImageEx(0, 1);
    EXPECT_EQ(printed(), "0 1 done") << "the next job isn't cancelled";
}

// The document or the whole viewer is taken away during a job, which must then stop after its
// first page.
TEST_F(IvcPrintTest, TheDocumentEndsMeanwhile) {
    const Later end([&] { host.control->Detach(); });
    host.control->PrintImageEx(0, 3);
    EXPECT_EQ(printed(), "0 aborted");
    host.control->Attach(pages.host);
    // This one is made after the first has done its work, so each job meets one interruption.
    const Later close([&] { host.activate(false); });
    host.control->PrintImageEx(0, 3);
    EXPECT_EQ(printed(), "0 aborted");
    expectRest();
}

// The call with page numbers gives up quietly without a default printer. PrintImage shows the
// dialog even though it is switched off, since there is no other way to learn the printer.
TEST_F(IvcPrintTest, WithoutADefaultPrinterSomebodyChooses) {
    platform::changeMachine([](platform::Machine& machine) { machine.defaultPrinter.clear(); });
    host.control->PrintImageEx(0, 1); // nobody may be there
    EXPECT_EQ(printed(), "");
    host.put(u"EnablePrintDialog", CComVariant(VARIANT_FALSE, VT_BOOL));
    robot.next(Robot::Print, [&](Seen dialog) {
        robot.choose(dialog.item(1139), u"Laser");
        robot.click(dialog.item(IDOK));
    });
    host.control->PrintImage();
    EXPECT_EQ(printed(), "0 done");
}

TEST_F(IvcPrintTest, PrintsIntoAFile) {
    // Cancelling comes first because jobs aren't forgotten between the rounds: the single job at
    // the end must be that of the second.
    for (const bool wanted : {false, true}) {
        robot.next(Robot::Print, [&](Seen dialog) {
            robot.click(dialog.item(toFileBox));
            robot.click(dialog.item(IDOK));
        });
        // The dialog for the file name follows the print dialog, so both reactions are set up in
        // this order before printing starts.
        robot.next(Robot::File, [&](Seen dialog) {
            EXPECT_EQ(dialog.text(), u"Print to File");
            robot.key(wanted ? VK_RETURN : VK_ESCAPE);
        });
        host.control->PrintImage();
        const auto jobs = platform::printJobs();
        ASSERT_EQ(jobs.size(), wanted ? 1u : 0u);
        if (wanted)
            EXPECT_TRUE(jobs[0]->output.ends_with(u"Output.pdf"));
    }
}
