// Printing on the desktop's printers, through a print service of the test's own.
#include "desktop/Printers.h"

#include "platform/core/Machine.h"
#include "platform/gdi/Font.h"
#include "tests/ScratchFolder.h"

#include <gtest/gtest.h>

#include <csignal>
#include <fstream>
#include <functional>
#include <sstream>
#include <thread>

#include <sys/wait.h>
#include <unistd.h>

using namespace desktop;

namespace {

// Asks every 10 ms for up to 30 seconds. The condition is asked once more for the result, so it
// must bear being repeated after it has come true.
bool comesTrue(const std::function<bool()>& condition) {
    for (int i = 0; i < 3000 && !condition(); ++i)
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
    return condition();
}

// CUPS with a printer that has small paper, and takes jobs without printing them, and one that takes none.
class PrintService {
public:
    PrintService() {
        const std::string& place = folder.path();
        for (const char* name : {"ppd", "tmp"})
            std::filesystem::create_directory(place + "/" + name);
        // A5 paper of 420 by 595 points. The printable area leaves 9 points at the sides and 18
        // above and below.
        write("ppd/Laser.ppd", R"(*PPD-Adobe: "4.3"
*cupsFilter2: "application/pdf application/pdf 0 -"
*DefaultResolution: 600dpi
*OpenUI *PageSize: PickOne
*DefaultPageSize: A5
*PageSize A5: ""
*CloseUI: *PageSize
*ImageableArea A5: "9 18 411 577"
*PaperDimension A5: "420 595"
)");
        // Laser is stopped but accepts jobs, so they stay in the queue where the test can read
        // them. Closed is the reverse.
        write("printers.conf", R"(<DefaultPrinter Laser>
DeviceURI ipp://nowhere/
State Stopped
Accepting Yes
</DefaultPrinter>
<Printer Closed>
DeviceURI ipp://nowhere/
State Idle
Accepting No
</Printer>
)");
        write("cupsd.conf", "Listen " + socket() + "\n<Location />\nAllow all\n</Location>\n");
        // Moves the service's files into the scratch folder, away from the computer's own print
        // service.
        std::string places = "TempDir " + place + "/tmp\nPrintcap " + place + "/printcap\n";
        for (const char* name : {"ServerRoot", "CacheDir", "StateDir", "RequestRoot"})
            places += std::string(name) + " " + place + "\n";
        for (const char* name : {"AccessLog", "ErrorLog", "PageLog"})
            places += std::string(name) + " " + place + "/log\n";
        write("cups-files.conf", places);
        // With -f the service stays in the foreground, so this process number remains the one to
        // signal.
        if ((process = fork()) == 0) {
            execl("/usr/sbin/cupsd", "cupsd", "-f", "-c", (place + "/cupsd.conf").c_str(), "-s",
                  (place + "/cups-files.conf").c_str(), nullptr);
            // Reached when the service can't be started. _exit ends the child without running the
            // exit handlers it shares with the tests.
            _exit(1);
        }
        setenv("CUPS_SERVER", socket().c_str(), 1);
        setenv("DBUS_SYSTEM_BUS_ADDRESS", "unix:path=/nowhere", 1); // without the network's printers
        // The socket appears when the service listens. Before that, a question would find nobody.
        comesTrue([&] { return std::filesystem::exists(socket()); });
    }
    ~PrintService() { stop(); }

    // A halted process keeps its socket, so a program can still connect but gets no answer.
    void fallSilent() { kill(process, SIGSTOP); }
    void stop() {
        // Makes a second call, such as the destructor's, do nothing. It also matters for kill,
        // which takes zero or -1 for whole groups of processes.
        if (process <= 0)
            return;
        kill(process, SIGTERM);
        // A halted process can't act on SIGTERM until it continues.
        kill(process, SIGCONT);
        waitpid(std::exchange(process, 0), nullptr, 0);
    }
    std::string read(const std::string& name) const {
        return (std::ostringstream() << std::ifstream(folder.path() + "/" + name).rdbuf()).str();
    }

private:
    std::string socket() const { return folder.path() + "/socket"; }
    void write(const std::string& name, const std::string& text) const {
        std::ofstream(folder.path() + "/" + name) << text;
    }

    const ScratchFolder folder;
    pid_t process = 0;
};

void printLetter(const char16_t* printer) {
    const DEVMODE twice{DM_COPIES | DM_COLLATE, DMORIENT_PORTRAIT, 2, 1};
    const HDC context = CreateDC(nullptr, printer, nullptr, &twice);
    const DOCINFO job{sizeof job, u"Letter"};
    StartDoc(context, &job);
    StartPage(context);
    TextOutW(context, 0, 0, u"Greetings", 9);
    EndPage(context);
    EndDoc(context);
    DeleteDC(context);
}

TEST(Printers, TheDesktopsPrinterGetsTheJobAndFailuresAreTold) {
    PrintService service;
    std::u16string report;
    const Printers printers([&](std::u16string text) { report = std::move(text); });
    // Printers are found in the background, so the choice is asked for until there are three:
    // these two and "PDF file".
    ASSERT_TRUE(comesTrue([] {
        platform::tellPrinterChoice();
        return platform::machine().printers.size() == 3;
    }));
    const platform::PrinterFact& laser = *platform::findPrinter(u"Laser");
    EXPECT_EQ(laser.name, u"Laser");
    EXPECT_EQ(platform::machine().defaultPrinter, u"Laser");
    // At 300 dpi, 420 points are 420 * 300 / 72 = 1750 pixels and 595 are 2479. The margins of 9
    // and 18 points become 37.5, rounded to 38, and 75.
    EXPECT_EQ(std::make_tuple(laser.dpi, laser.paper.cx, laser.paper.cy), std::make_tuple(300, 1750, 2479));
    EXPECT_EQ(std::make_tuple(laser.margin.x, laser.margin.y), std::make_tuple(38, 75));

    // Jobs are sent in the background, so the report is read after this has come true.
    const auto isSent = [&] { return !printers.areSending(); };
    printLetter(u"Closed");
    ASSERT_TRUE(comesTrue(isSent));
    EXPECT_EQ(report, u"The pages could not be printed on Closed:\nThe printer takes no jobs at present.");
    printLetter(u"Laser");
    ASSERT_TRUE(comesTrue(isSent));
    // Ended before its files are read, and gone for the last job below.
    service.stop();
    EXPECT_EQ(report, u"The pages wait to be printed on Laser:\nThe printer has been stopped.");
    // CUPS names its files by job number. This is job 1, since the refused one got no number.
    const std::string pdf = service.read("d00001-001"), job = service.read("c00001");
    // One page in spite of two copies, as CUPS is asked to make them.
    EXPECT_NE(pdf.find("/Count 1/"), std::string::npos);
    EXPECT_NE(pdf.find("/MediaBox[0 0 420 595]"), std::string::npos);
    EXPECT_NE(job.find("Letter"), std::string::npos);
    // An IPP attribute: its name, the length 4 in two bytes, then the number 2 in four. The 12
    // keeps the zeros in the string.
    EXPECT_NE(job.find(std::string("copies\0\4\0\0\0\2", 12)), std::string::npos);

    printLetter(u"Laser");
    ASSERT_TRUE(comesTrue(isSent));
    EXPECT_EQ(report, u"The pages could not be printed on Laser:\n"
                      u"The computer's print service doesn't answer.");
}

TEST(Printers, NobodyWaitsForASilentService) {
    PrintService service;
    service.fallSilent();
    const auto start = std::chrono::steady_clock::now();
    {
        const Printers printers([](std::u16string) {});
        // The constructor must return with the PDF printer as the default, without waiting for the
        // service.
        EXPECT_EQ(platform::machine().defaultPrinter, u"PDF file");
        std::this_thread::sleep_for(std::chrono::milliseconds(100)); // it is being asked
    }
    // Covers the destructor too, which runs while the question is still open.
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(10)); // on a busy machine, too
}

} // namespace
