/*
 * Finds printers and sends them documents through CUPS, with a limit on every wait for a silent
 * peer. Connection wraps an HTTP connection together with its patience, and Service adds the list
 * of printers, whose entries live as long as it does. findPrinters reports first what is known at
 * once, then asks the printers without a queue in parallel and reports again. sendToPrinter goes
 * through a fixed order: find the printer, wake it, create the job, send the document, finish it,
 * and then watch the job for a moment. The reason for a failure comes from CUPS's last error, so
 * it has to be read before the next request.
 */
#include "desktop/Cups.h"

#include "platform/core/Text.h"
#include "platform/core/Translation.h"
#include "platform/gdi/Printer.h"

#include <cups/cups.h>

#include <algorithm>
#include <chrono>
#include <future>
#include <memory>
#include <span>
#include <thread>
#include <utility>

namespace desktop {

namespace {

// To the service, or to a printer itself. Either may fall silent at any time, and is then given up.
class Connection {
public:
    // Patience is given in seconds and kept as a number of quarter seconds: 10 becomes 40.
    Connection(int patience, const std::atomic<bool>* isWanted, cups_dest_t* printer = nullptr)
        : patience(patience * asksPerSecond), isWanted(isWanted) {
        constexpr int longestConnecting = 3000; // milliseconds
        // CUPS takes a plain C function, so the lambda captures nothing and gets the object as
        // user data. The object must therefore stay where it is, and copying is deleted.
        const auto waits = [](http_t*, void* self) { return int(static_cast<Connection*>(self)->waits()); };
        const auto noPassword = [](const char*, http_t*, const char*, const char*, void*) -> const char* {
            return nullptr; // CUPS would ask for one in the terminal
        };
        cupsSetPasswordCB2(noPassword, nullptr);
        char path[HTTP_MAX_URI];
        connection = printer ? cupsConnectDest(printer, CUPS_DEST_FLAGS_DEVICE, longestConnecting, nullptr,
                                               path, sizeof path, nullptr, nullptr)
                             : httpConnect2(cupsServer(), ippPort(), nullptr, AF_UNSPEC, cupsEncryption(), 1,
                                            longestConnecting, nullptr);
        // Set once the connection exists; until then longestConnecting is the limit.
        if (connection)
            httpSetTimeout(connection, 1.0 / asksPerSecond, waits, this);
    }
    ~Connection() { httpClose(connection); }
    Connection(const Connection&) = delete;
    Connection& operator=(const Connection&) = delete;

    // A connection that was lost later keeps its pointer but has no socket, so both are checked.
    bool isOpen() const { return connection && httpGetFd(connection) >= 0; }
    operator http_t*() const { return connection; }

private:
    static constexpr int asksPerSecond = 4;
    // Called after each quarter second of silence; false gives the connection up. The count isn't
    // restored when an answer comes, so patience covers all the silences of a connection together.
    bool waits() { return --patience > 0 && (!isWanted || *isWanted); }

    int patience;
    const std::atomic<bool>* const isWanted;
    http_t* connection = nullptr;
};

// The service, with the printers that it knows.
class Service : public Connection {
public:
    explicit Service(int patience, const std::atomic<bool>* isWanted = nullptr)
        : Connection(patience, isWanted) {
        // A null connection would mean CUPS's own default one, which doesn't have the time limit
        // set above.
        if (isOpen())
            count = cupsGetDests2(*this, &known);
    }
    ~Service() { cupsFreeDests(count, known); }

    std::span<cups_dest_t> printers() const { return {known, size_t(count)}; }
    // The result points into the list, so it mustn't outlive the service, and it is null when
    // there is no such printer.
    cups_dest_t* find(const std::string& name) const {
        return cupsGetDest(name.c_str(), nullptr, count, known);
    }

    // Why the last request has failed.
    std::u16string reason() const {
        // CUPS keeps one last error for each thread, so this belongs on the thread of the failed
        // request, before any other.
        switch (cupsLastError()) {
        case IPP_STATUS_ERROR_INTERNAL:
        case IPP_STATUS_ERROR_SERVICE_UNAVAILABLE:
            return platform::tr(u"The computer's print service doesn't answer.");
        case IPP_STATUS_OK: // the list has come without the printer
        case IPP_STATUS_ERROR_NOT_FOUND:
            return platform::tr(u"The printer doesn't answer.");
        case IPP_STATUS_ERROR_NOT_ACCEPTING_JOBS:
            return platform::tr(u"The printer takes no jobs at present.");
        case IPP_STATUS_ERROR_FORBIDDEN:
        case IPP_STATUS_ERROR_NOT_AUTHENTICATED:
        case IPP_STATUS_ERROR_NOT_AUTHORIZED:
        case IPP_STATUS_ERROR_CUPS_AUTHENTICATION_CANCELED:
            return platform::tr(u"You aren't allowed to print there.");
        default:
            return platform::fromUtf8(cupsLastErrorString()); // in the person's language
        }
    }

private:
    cups_dest_t* known = nullptr;
    int count = 0;
};

using Details = std::unique_ptr<cups_dinfo_t, decltype(&cupsFreeDestInfo)>;
Details detailsOf(const Connection& connection, cups_dest_t& printer) {
    return {cupsCopyDestInfo(connection, &printer), cupsFreeDestInfo};
}

const char* optionOf(const cups_dest_t& printer, const char* name) {
    return cupsGetOption(name, printer.num_options, printer.options);
}

// Fine enough for the eye; where it can be, each dot is a whole number of the printer's.
int resolutionOf(const Connection& connection, cups_dest_t& printer, cups_dinfo_t* details) {
    constexpr int finest = 360;
    int down = 0;
    ipp_res_t unit{};
    ipp_attribute_t* const own = cupsFindDestDefault(connection, &printer, details, "printer-resolution");
    // The coarser direction counts for both. Without a default resolution, across is 0 and the
    // usual value is used.
    const int across = own ? ippGetResolution(own, 0, &down, &unit) : 0, least = std::min(across, down);
    // Divides by the smallest whole number that brings the result down to 360 or less: 600 gives
    // (600 + 359) / 360 = 2 and so 300, 1200 gives 4 and also 300, while 360 stays.
    return least > 0 && unit == IPP_RES_PER_INCH ? least / ((least + finest - 1) / finest)
                                                 : platform::PrinterFact().dpi;
}

// What was known before holds as long as the printer doesn't say anything else.
platform::PrinterFact formerFactsOf(const std::u16string& name) {
    const platform::PrinterFact* const former = platform::findPrinter(name);
    return former ? *former : platform::PrinterFact{.name = name, .port = u"CUPS:"};
}

void askForFacts(const Connection& connection, cups_dest_t& printer, platform::PrinterFact& facts) {
    constexpr int unitsPerInch = 2540; // CUPS measures paper in hundredths of a millimetre
    const Details details = detailsOf(connection, printer);
    const char* paper = optionOf(printer, "media"); // the person's choice comes first
    if (details && !paper)
        paper = ippGetString(cupsFindDestDefault(connection, &printer, details.get(), "media"), 0, nullptr);
    cups_size_t size{};
    // Without a paper size nothing is changed, not even the resolution, as the earlier paper and
    // margins are counted in dots of the earlier resolution.
    if (!paper || !cupsGetDestMediaByName(connection, &printer, details.get(), paper, 0, &size) ||
        size.width <= 0 || size.length <= 0)
        return;
    // Has to come first, as dots() reads it. A4 is 21000 by 29700 units; at 300 dots an inch that
    // makes 2480 by 3508.
    facts.dpi = resolutionOf(connection, printer, details.get());
    const auto dots = [&](int length) { return MulDiv(length, facts.dpi, unitsPerInch); };
    facts.paper = {dots(size.width), dots(size.length)};
    // There is one margin for each direction, so the larger of two opposite sides is taken, and
    // nothing falls where the printer can't print.
    facts.margin = {dots(std::max(size.left, size.right)), dots(std::max(size.top, size.bottom))};
}

// The service gives a printer in the network a queue when it is first used, and would wait a minute for one
// that is silent. One that sleeps may need more than one call.
bool isAwake(cups_dest_t& printer) {
    constexpr int patience = 10, calls = 3;
    if (optionOf(printer, "printer-uri-supported")) // it has a queue
        return true;
    // Each call makes a connection of its own and closes it again at once; what counts is whether
    // it opened.
    for (int i = 0; i < calls; ++i)
        if (Connection(patience, nullptr, &printer).isOpen())
            return true;
    return false;
}

// A job that was taken may still wait for somebody.
std::u16string obstacleTo(int job, const Service& service, const cups_dest_t& printer,
                          const std::atomic<bool>& isWanted) {
    // This state comes from the list that was fetched before the job was sent, so it needs no
    // further request.
    if (const char* state = optionOf(printer, "printer-state");
        state && state == std::to_string(IPP_PSTATE_STOPPED))
        return platform::tr(u"The printer has been stopped.");
    constexpr int looks = 12;
    // Twelve looks with a quarter second before each make three seconds, besides the time for the
    // answers. It ends sooner when nobody wants to know any more.
    for (int i = 0; i < looks && isWanted; ++i) {
        std::this_thread::sleep_for(std::chrono::milliseconds(250));
        ipp_t* const question = ippNewRequest(IPP_OP_GET_JOB_ATTRIBUTES);
        ippAddString(question, IPP_TAG_OPERATION, IPP_TAG_URI, "job-uri", nullptr,
                     ("ipp://localhost/jobs/" + std::to_string(job)).c_str());
        ippAddString(question, IPP_TAG_OPERATION, IPP_TAG_NAME, "requesting-user-name", nullptr, cupsUser());
        // cupsDoRequest frees the question itself, so only the answer needs an owner here.
        const std::unique_ptr<ipp_t, decltype(&ippDelete)> answer(cupsDoRequest(service, question, "/"),
                                                                  ippDelete);
        const auto find = [&](const char* name) {
            return ippFindAttribute(answer.get(), name, IPP_TAG_ZERO);
        };
        if (ippContainsString(find("job-state-reasons"), "cups-held-for-authentication"))
            return platform::tr(u"The printer asks for a name and a password. Please enter them in the "
                                u"computer's list of print jobs.");
        // The states above "stopped" are cancelled, aborted and completed, after which nothing
        // changes any more. A missing answer also ends the looking, without an obstacle.
        if (!answer || ippGetInteger(find("job-state"), 0) > IPP_JSTATE_STOPPED) // it is over
            break;
    }
    return {};
}

} // namespace

void findPrinters(const std::atomic<bool>& isWanted, const std::function<void(const FoundPrinters&)>& take) {
    constexpr int patience = 5;
    const Service service(patience, &isWanted);
    FoundPrinters found;
    std::vector<std::pair<size_t, cups_dest_t*>> unasked;
    for (cups_dest_t& printer : service.printers()) {
        const std::u16string name = platform::fromUtf8(printer.name);
        // Comes before instances are skipped, as the default may be an instance; its name is the
        // printer's all the same.
        if (printer.is_default)
            found.defaultPrinter = name;
        if (printer.instance) // the same with other options
            continue;
        found.all.push_back(formerFactsOf(name));
        if (optionOf(printer, "printer-uri-supported"))
            askForFacts(service, printer, found.all.back());
        else // the service knows only where it is
            unasked.emplace_back(found.all.size() - 1, &printer);
    }
    take(found);
    if (unasked.empty())
        return;

    std::vector<std::future<void>> answers; // at the same time, as some may be asleep
    // Each task has its own connection and writes to its own printer's entry, and the vector no
    // longer grows, so no lock is needed.
    for (const auto& each : unasked)
        answers.push_back(std::async(std::launch::async, [&, each] {
            const auto& [place, printer] = each;
            if (const Connection connection(patience, &isWanted, printer); connection.isOpen())
                askForFacts(connection, *printer, found.all[place]);
        }));
    // The destructor of a future from std::async waits for its task. Without this, the second
    // report could be read while tasks still write to it.
    answers.clear(); // waits for them
    take(found);
}

SpoolerAnswer sendToPrinter(const SpoolerJob& job, const DocumentWriter& write,
                            const std::atomic<bool>& isWanted) {
    constexpr int patience = 10;
    // Gets no isWanted: a document that is being sent is finished even when nobody is waiting, and
    // just the look at the job afterwards is cut short.
    const Service service(patience);
    const std::string title = platform::toUtf8(job.title);
    cups_dest_t* const printer = service.find(platform::toUtf8(job.printer));
    if (printer && !isAwake(*printer))
        return {false, platform::tr(u"The printer doesn't answer.")};
    const Details details = printer ? detailsOf(service, *printer) : Details(nullptr, nullptr);
    // Covers both a printer that isn't in the list and one whose details can't be had; reason()
    // tells them apart.
    if (!details)
        return {false, service.reason()};
    const auto ask = [&](const char* option, const std::string& value) {
        // Adding an option may move the array, so the new address and count go back into the
        // printer, whose list frees them in the end.
        printer->num_options = cupsAddOption(option, value.c_str(), printer->num_options, &printer->options);
    };
    ask(CUPS_COPIES, std::to_string(job.copies));
    ask("multiple-document-handling",
        job.collated ? "separate-documents-collated-copies" : "separate-documents-uncollated-copies");
    int number = 0;
    cupsCreateDestJob(service, printer, details.get(), &number, title.c_str(), printer->num_options,
                      printer->options);
    // The number stays 0 when no job was created, and then there is nothing to cancel.
    if (!number)
        return {false, service.reason()};

    const auto take = [&](const std::string& piece) {
        return cupsWriteRequestData(service, piece.data(), piece.size()) == HTTP_STATUS_CONTINUE;
    };
    // The steps depend on each other, so the first that fails skips the rest. The last argument,
    // 1, marks this as the job's final document, and a status below the redirections counts as
    // success.
    if (cupsStartDestDocument(service, printer, details.get(), number, title.c_str(), CUPS_FORMAT_PDF, 0,
                              nullptr, 1) == HTTP_STATUS_CONTINUE &&
        write(take) &&
        cupsFinishDestDocument(service, printer, details.get()) < IPP_STATUS_REDIRECTION_OTHER_SITE)
        return {true, obstacleTo(number, service, *printer, isWanted)};
    // Read before cancelling, which is a request too and would replace the error. The job already
    // exists by now and would otherwise be left behind without its whole document.
    const std::u16string why = service.reason();
    cupsCancelDestJob(service, printer, number);
    return {false, why};
}

} // namespace desktop
